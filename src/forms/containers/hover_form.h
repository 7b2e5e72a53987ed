// A panel that shows more while the mouse is over it, or while somebody types in what it showed then. Each child says
// in which of the two states it is there.
#pragma once

#include "forms/panel.h"

namespace client {

class C_Feme_SubmaskeHoverSubmaske : public C_Feme_Panel
{
public:
    C_Feme_SubmaskeHoverSubmaske(C_Buffer& reader, C_Client__Form* form);
    static C_Client__Element* Create(C_Buffer& reader, C_Client__Form* form);

    uint32_t ApplyServerUpdate(C_Buffer& reader) override;

private:
    void ReadColour(C_Buffer& reader, uint32_t groups);

    COLORREF mHoverColour = 0; // the background of the other state
};

} // namespace client
