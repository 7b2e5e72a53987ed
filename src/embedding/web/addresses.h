// Splits and compares the addresses of web pages.
#pragma once

#include "base/text/string_u.h"

#include <optional>

namespace client {

struct S_WebAddress
{
    std::u16string service; // in lower case
    std::u16string user;    // with the password, still percent-encoded
    std::u16string server;
    int32_t port = 0; // the default port when the address has none
    std::u16string path;
};
std::optional<S_WebAddress> SplitWebAddress(const C_StringU& text); // nothing when it is no address
bool IsSamePage(const C_StringU& first, const C_StringU& second);   // ignores upper and lower case, and the user

bool IsWebAddress(const C_StringU& text); // otherwise the text is a document
// True for browsers, letters and calls. Other kinds of addresses could start any program.
bool IsForUsersPrograms(const C_StringU& address);
// Inserts name and password before the server, percent-encoded where needed.
C_StringU AddUser(const C_StringU& address, const C_StringU& user, const C_StringU& password);

} // namespace client
