// What elements need of their form's tooltip.
#pragma once

#include "base/strings.h"

namespace client {

class I_FormToolTip
{
public:
    virtual ~I_FormToolTip() = default;

    virtual void AddTool(HWND window) = 0;
    virtual void RemoveTool(HWND window) = 0;
    virtual void Hide() = 0;
    virtual void ShowTipAt(const C_StringU& text, const POINT& place) = 0;
};

} // namespace client
