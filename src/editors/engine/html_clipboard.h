// Formatted text on the clipboard as browsers take and give it: a page of the web, and where in it the text stands.
#pragma once

#include "rich_text/engine.h"

namespace client {

platform::UINT HtmlClipboardFormat();
std::string MakeHtmlClipping(const C_RichTextEngine& engine, S_TextRange range);
// Returns the page, or the part of it that was copied; empty for anything else.
std::string_view TakeHtmlClipping(std::string_view clipping);

} // namespace client
