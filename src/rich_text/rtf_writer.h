// Writes documents as RTF that word processors read. Equal documents give equal bytes.
#pragma once

#include "rich_text/document.h"

#include <string>

namespace client {

std::string WriteRtf(const C_TextDocument& document);
std::string WriteRtf(const C_TextDocument& document, bool bitmapsAsPng);            // the others do as the server wants
std::string WriteRtf(const C_TextDocument& document, TextPlace from, TextPlace to); // a part, with its headers
// Writes a part for the clipboard, without headers and footers, which spreadsheets would insert as text.
std::string WriteClipping(const C_TextDocument& document, TextPlace from, TextPlace to);

} // namespace client
