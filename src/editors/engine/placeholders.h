// Names in braces that the server fills in. Their characters are protected, and a selection with a part of one includes
// all of it.
#pragma once

#include "rich_text/engine.h"

namespace client {

// These answer the place of the brace that begins or ends the placeholder around a character; nothing if there is none.
std::optional<TextPlace> FindFieldStart(const C_RichTextEngine& engine, TextPlace place);
std::optional<TextPlace> FindFieldEnd(const C_RichTextEngine& engine, TextPlace place);

// Extends the range so that no placeholder is cut at its ends.
S_TextRange ExtendOverPlaceholders(const C_RichTextEngine& engine, S_TextRange range);

void SelectWholePlaceholders(C_RichTextEngine& engine);

// Called before text is inserted, so that no placeholder is torn apart: one that is selected in part is selected as a
// whole, and a caret inside of one goes behind it.
void LeavePlaceholder(C_RichTextEngine& engine);

// Inserts a name in braces in place of the selection, or behind the placeholder in which the caret stands.
void InsertPlaceholder(C_RichTextEngine& engine, const std::u16string& name);

// Returns the word around the caret, or else the one before it. At most one blank may stand between that and the caret.
S_TextRange GetWordAtCaret(const C_RichTextEngine& engine);

} // namespace client
