// What forms ask tables about their current cell: who gets its keys, and where it is.
#pragma once

#include "forms/shortcuts.h"

namespace client {

class C_Client__Element;

class I_TableKeys
{
public:
    virtual ~I_TableKeys() = default;
    // True for keys that the window needs itself: an editor in a cell, or the table.
    virtual bool KeepsKey(const S_ShortcutKey& key, HWND window) const = 0;
    virtual const C_Client__Element* GetCurrentColumn() const = 0; // it is reported in place of the table; null: none
    // Takes the focus as a mouse press does, before the cell becomes the current one.
    virtual void TakeFocusFor(const C_Client__Element& column) = 0;
    virtual POINT GetCurrentCorner() const = 0; // of the cell, or of the table; on the screen
    // Carries out a focus change of the server at the end of the exchange; -1, -1 when it gave no values.
    virtual void ApplyPendingFocus(int32_t start, int32_t end) = 0;
};

I_TableKeys* TableKeysOf(const C_Client__Element* element);   // null for what is no table
C_Client__Element& OwnerOfColumn(C_Client__Element& element); // a column stands for its table

} // namespace client
