// Pages as they came, to the byte. The parser's tree knows no places in the page, so they are found by what stands
// there.
#pragma once

#include "rich_text/html_source.h"

#include <string_view>

namespace client {

// The pieces hold the page as the parser understood it, in the order in which they are written. Afterwards each has its
// own part of the page, or all are as they were, where the two can't be compared. `isAscii`: so are parts with other
// bytes.
void TakeBytes(HtmlPieces& pieces, std::string_view page, bool isAscii);

} // namespace client
