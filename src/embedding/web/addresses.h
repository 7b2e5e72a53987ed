// Addresses of web pages as texts.
#pragma once

#include "base/text/string_u.h"

#include <optional>

namespace client {

struct S_WebAddress
{
    std::u16string service; // in small letters
    std::u16string user;    // with the password, as it stands there
    std::u16string server;
    int32_t port = 0; // the usual one when none is given
    std::u16string path;
};
std::optional<S_WebAddress> SplitWebAddress(const C_StringU& text); // none when it is no address
bool IsSamePage(const C_StringU& first, const C_StringU& second);   // letter case and user do not count

bool IsWebAddress(const C_StringU& text); // else it is a document
// The name and password stand in front of the server, with every character that means something there written out.
C_StringU AddUser(const C_StringU& address, const C_StringU& user, const C_StringU& password);

} // namespace client
