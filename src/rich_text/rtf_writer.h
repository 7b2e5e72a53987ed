// Writes documents as RTF that word processors read. Equal documents give equal bytes.
#pragma once

#include "rich_text/document.h"

#include <string>

namespace client {

std::string WriteRtf(const C_TextDocument& document);
std::string WriteRtf(const C_TextDocument& document, bool bitmapsAsPng); // the others do as the server wants
// Writes a part, for the clipboard and the server.
std::string WriteRtf(const C_TextDocument& document, TextPlace from, TextPlace to);

} // namespace client
