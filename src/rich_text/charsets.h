// Texts in whatever character set a document says.
#pragma once

#include <string>
#include <string_view>

namespace client {

// `name` as the system's converter knows it, such as "CP1251". What has no character becomes U+FFFD; a set that nobody
// knows is taken for code page 1252.
std::u16string DecodeText(std::string_view bytes, const std::string& name);

// A page of the web in UTF-8: as its first bytes tell, else as it declares.
struct S_PageText
{
    std::string text;
    bool keepsBytes = true; // else others could take them for something else, unless they are ASCII
};
S_PageText DecodePage(std::string_view page);

// Of one in UTF-8. Every reader takes it for what it is, whatever the page says. Scripts stay: they know no such names.
std::string WriteInAscii(std::string_view page);

} // namespace client
