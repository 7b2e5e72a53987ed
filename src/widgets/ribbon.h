// A band of large and small picture buttons in labelled groups, made from its own menu.
#pragma once

#include "forms/stand_in.h"

namespace client {

class C_Feme_RibbonWidget : public C_StandInElement
{
public:
    C_Feme_RibbonWidget(C_Buffer& reader, C_Client__Form* form);
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;

private:
    void ReadColours(C_Buffer& reader);

    COLORREF mCheckedColour = 0;
    COLORREF mHighlightColour = 0;
    COLORREF mLabelColour = 0;
    COLORREF mSeparatorColour = 0;
};

} // namespace client
