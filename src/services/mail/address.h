// Who gets a mail, as servers write it: "Name <name@example.org>; cc: other@example.org".
#pragma once

#include "base/text/string_list.h"

#include <vector>

namespace client {

struct S_MailAddress
{
    C_StringA name; // may be empty
    C_StringA address;

    C_StringA Format() const; // for a header
    // Whatever could end a command or a header is refused.
    bool IsValid() const;
};

enum class E_RecipientKind { To, Cc, Bcc };

struct S_Recipient : S_MailAddress
{
    E_RecipientKind kind = E_RecipientKind::To;
};

S_MailAddress ParseMailAddress(const C_StringA& entry);
// The first one is always a "To"; without a word before them, the others are "Cc".
std::vector<S_Recipient> ParseRecipients(const C_StringListA& entries);

} // namespace client
