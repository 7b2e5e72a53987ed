// One page of a tab control, with what its tab shows.
#pragma once

#include "forms/panel.h"

#include "base/archived_values.h"

namespace client {

class C_Feme_Registerseite : public C_Feme_Panel
{
public:
    using C_Feme_Panel::C_Feme_Panel;
    static C_Client__Element* Create(C_Buffer& reader, C_Client__Form* form);

    uint32_t ApplyServerUpdate(C_Buffer& reader) override;
    C_StringU GetCaption() const override { return mCaption; }
    bool UsesAlternateRect() const override { return false; }

private:
    void ReadPageAttributes(C_Buffer& reader, uint32_t groups);

    C_FLib__StyleSheet mStyleSheet;
    C_StringU mCaption;
    int32_t mPageIndex = -1; // its place among the tabs, as the server wants it
    int32_t mGraphicId = -1;
    COLORREF mSelectedTextColour = kNoColourWord;
    COLORREF mSelectedTabColour = kNoColourWord;
};

} // namespace client
