// The interface of editors in which the server, a dialog or a key can search.
#pragma once

#include "syntax/syntax_editor.h"

namespace client {

class C_Fe__WinEditorFind
{
public:
    virtual ~C_Fe__WinEditorFind() = default;

    // `start` is the character from which to search; -1: from the selection.
    virtual bool FindText(const C_SyntaxEditor::S_Search& search, int32_t start) = 0;
};

} // namespace client
