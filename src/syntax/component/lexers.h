// Lexers, which colour the words of a text for each language.
#pragma once

#include "syntax/component/component.h"

namespace Scintilla {
class ILexer5;
}

namespace client {

// Returns null for plain text. The component then owns the lexer; the highlights belong to the caller and may change.
Scintilla::ILexer5* MakeLexer(int language, const S_Highlights& highlights);

// Returns a style without its highlight.
char ToPlainStyle(char style);
// Adds the highlights to the styles of the text from `from` on.
void HighlightStyles(const S_Highlights& highlights, intptr_t from, std::string& styles);

} // namespace client
