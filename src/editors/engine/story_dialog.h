// Texts beside the document's own are written in a window of their own: headers, footers, and texts in boxes.
#pragma once

#include "rich_text/engine.h"

namespace client {

// Shows the headers and footers of the section with the caret, beginning with one of them.
void ShowHeaderDialog(HWND owner, C_RichTextEngine& engine, HeaderKind first);
void ShowTextBoxDialog(HWND owner, C_RichTextEngine& engine, TextPlace box);

} // namespace client
