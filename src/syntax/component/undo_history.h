// The steps that can be undone leave the editing component, and come back to it in another window.
#pragma once

#include "syntax/component/component.h"

namespace Scintilla::Internal {
class Document;
}

namespace client {

S_UndoHistory ReadUndoHistory(const Scintilla::Internal::Document& document);
// Answers false if the steps do not lead to this text. Then there is nothing to undo.
bool WriteUndoHistory(Scintilla::Internal::Document& document, const S_UndoHistory& history);

} // namespace client
