// The recipients of a mail, in the form that servers use: "Name <name@example.org>; cc: other@example.org".
#pragma once

#include "base/text/string_list.h"

#include <vector>

namespace client {

struct S_MailAddress
{
    C_StringA name; // may be empty
    C_StringA address;

    C_StringA Format() const; // as written in a mail header
    // False for characters that could end a command or a header.
    bool IsValid() const;
};

enum class E_RecipientKind { To, Cc, Bcc };

struct S_Recipient : S_MailAddress
{
    E_RecipientKind kind = E_RecipientKind::To;
};

S_MailAddress ParseMailAddress(const C_StringA& entry);
// The first entry is always a "To". The others are "Cc" unless they begin with another kind.
std::vector<S_Recipient> ParseRecipients(const C_StringListA& entries);

} // namespace client
