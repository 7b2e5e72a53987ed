#include "widgets/ribbon.h"

#include "platform/system/system_values.h"

namespace client {

C_Feme_RibbonWidget::C_Feme_RibbonWidget(C_Buffer& reader, C_Client__Form* form)
    : C_StandInElement(reader, form, false)
{
    SetDefaultColours(kColourNotSet, COLOR_BTNFACE);
    if (GetProtocol() < 700)
        ReadMenu(true, reader, GetProtocol(), false); // later servers send it with what all elements have
}

void C_Feme_RibbonWidget::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    constexpr uint32_t kColoursGroup = 0x10000;
    if (groups & kColoursGroup)
        ReadColours(reader);
}

void C_Feme_RibbonWidget::ReadColours(C_Buffer& reader)
{
    constexpr COLORREF kSystemColour = 0xFD000000;
    constexpr COLORREF kRgb = 0xFFFFFF;
    struct S_Colour
    {
        COLORREF& colour;
        COLORREF preset;
    };
    for (const S_Colour& entry : {S_Colour{mCheckedColour, RGB(181, 215, 247)},
                                  {mHighlightColour, RGB(206, 231, 247)},
                                  {mLabelColour, RGB(99, 101, 99)},
                                  {mSeparatorColour, RGB(231, 227, 231)}}) {
        COLORREF word = kNoColourWord;
        reader.ReadUInt32(word);
        if (word == kNoColourWord || word == kColourNotSet)
            entry.colour = entry.preset;
        else if ((word & ~kRgb) == kSystemColour)
            entry.colour = GetSysColor(static_cast<int>(word & kRgb));
        else
            entry.colour = word & kRgb;
    }
    reader.ReadInt32Or(0); // nobody uses it
}

} // namespace client
