// What tables decide about keys that the form could send to the server.
#pragma once

#include "forms/shortcuts.h"

namespace client {

class C_Client__Element;

class I_TableKeys
{
public:
    virtual ~I_TableKeys() = default;
    // True for keys that an editor in a cell needs itself.
    virtual bool KeepsKey(const S_ShortcutKey& key, HWND editor) const = 0;
    virtual const C_Client__Element* GetCurrentColumn() const = 0; // which is told in place of the table; or null
};

} // namespace client
