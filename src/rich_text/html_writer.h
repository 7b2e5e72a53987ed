// Writes documents as HTML. Styles stand at the elements and pictures in the page itself, so that it looks the same
// everywhere.
#pragma once

#include "rich_text/document.h"

#include <string>

namespace client {

// isWhite: the background is white, whatever the page says
std::string WriteHtml(const C_TextDocument& document, bool isWhite = false);
std::string WriteHtml(const C_TextDocument& document, TextPlace from, TextPlace to);

} // namespace client
