// A row of buttons for the entries of its own menu.
#pragma once

#include "forms/stand_in.h"

#include "base/difference_arrays.h"

namespace client {

class C_Feme_ToolbarWidget : public C_StandInElement
{
public:
    C_Feme_ToolbarWidget(C_Buffer& reader, C_Client__Form* form);
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;

private:
    C_IntDifferenceArray mItemValues; // menu entries, separators and drop-down arrows in their order
    COLORREF mSkinColour = 0xFFFFFF;
};

} // namespace client
