// What colours the words of a text, for each language.
#pragma once

namespace Scintilla {
class ILexer5;
}

namespace client {

// Null for plain text. The editing component owns it then.
Scintilla::ILexer5* MakeLexer(int language);

} // namespace client
