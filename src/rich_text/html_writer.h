// Documents as HTML with the looks at their elements, so that it shows the same wherever it goes. Pictures
// are in it.
#pragma once

#include "rich_text/document.h"

#include <string>

namespace client {

std::string WriteHtml(const C_TextDocument& document, bool isWhite = false); // whatever the page says
std::string WriteHtml(const C_TextDocument& document, TextPlace from, TextPlace to);

} // namespace client
