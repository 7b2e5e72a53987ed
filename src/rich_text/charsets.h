// Decodes texts from the character sets that documents declare.
#pragma once

#include <string>
#include <string_view>

namespace client {

// `name` is one that the system's converter knows, such as "CP1251". Bytes without a character become U+FFFD; an
// unknown set is taken for code page 1252.
std::u16string DecodeText(std::string_view bytes, const std::string& name);

// A page of the web in UTF-8. Its character set is found by its first bytes, or else by what it declares.
struct S_PageText
{
    std::string text;
    bool keepsBytes = true; // the page can be written back byte for byte; false: it is written in ASCII
};
S_PageText DecodePage(std::string_view page);

// Writes the characters of a UTF-8 page that are not ASCII as numbers, so that every reader understands them, whatever
// character set the page declares. Scripts and style sheets stay as they are, since they know no such numbers.
std::string WriteInAscii(std::string_view page);

} // namespace client
