// Tips that come from outside of a form: the server is asked for them, or shows them at once.
#pragma once

#include "forms/windows/form_tooltip.h"

namespace client {

// Implemented by elements with many parts that ask the server about the part under the mouse with records of their own.
class I_TooltipAsker
{
public:
    virtual ~I_TooltipAsker() = default;
    virtual void AskForTooltip(const POINT& point) = 0; // on the screen
};

void ShowTipAtMouse(I_FormToolTip& tooltip, const C_StringU& text); // until the user does something

} // namespace client
