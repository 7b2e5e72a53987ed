// Names in braces that the server fills in. Their characters are protected, and whoever selects a part of one gets all
// of it.
#pragma once

#include "rich_text/engine.h"

namespace client {

// The place of the brace that begins or ends the placeholder around a character; nothing where there is none.
std::optional<TextPlace> FindFieldStart(const C_RichTextEngine& engine, TextPlace place);
std::optional<TextPlace> FindFieldEnd(const C_RichTextEngine& engine, TextPlace place);

// Whole placeholders at both ends.
S_TextRange ExtendOverPlaceholders(const C_RichTextEngine& engine, S_TextRange range);

void SelectWholePlaceholders(C_RichTextEngine& engine);

// For what is to be inserted: no placeholder is torn apart, but one that is selected in part is replaced as a whole,
// and a caret in one goes behind it.
void LeavePlaceholder(C_RichTextEngine& engine);

// A name in braces in the place of the selection; where one stands already, behind it.
void InsertPlaceholder(C_RichTextEngine& engine, const std::u16string& name);

// What stands between blanks around the caret, or right before it.
S_TextRange GetWordAtCaret(const C_RichTextEngine& engine);

} // namespace client
