// Texts beside the document's own are written in a window of their own: headers, footers, and what stands in boxes.
#pragma once

#include "rich_text/engine.h"

namespace client {

// Of the section with the caret, beginning with one of them.
void ShowHeaderDialog(HWND owner, C_RichTextEngine& engine, HeaderKind first);
void ShowTextBoxDialog(HWND owner, C_RichTextEngine& engine, TextPlace box);

} // namespace client
