// Takes the steps that can be undone out of an editing component, and puts them into the one of another window.
#pragma once

#include "syntax/component/component.h"

namespace Scintilla::Internal {
class Document;
}

namespace client {

S_UndoHistory ReadUndoHistory(const Scintilla::Internal::Document& document);
// Returns false if the steps do not lead to this text. Then there is nothing to undo.
bool WriteUndoHistory(Scintilla::Internal::Document& document, const S_UndoHistory& history);

} // namespace client
