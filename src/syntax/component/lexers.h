// What colours the words of a text, for each language.
#pragma once

#include "syntax/component/component.h"

namespace Scintilla {
class ILexer5;
}

namespace client {

// Null for plain text. The editing component owns it then; the highlights stay elsewhere and may change.
Scintilla::ILexer5* MakeLexer(int language, const S_Highlights& highlights);

// What a word looks like while it does not stand out.
char ToPlainStyle(char style);
// Styles of the text from there on, which has none that stands out.
void HighlightStyles(const S_Highlights& highlights, intptr_t from, std::string& styles);

} // namespace client
