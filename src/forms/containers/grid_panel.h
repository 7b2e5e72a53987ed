// A panel whose elements follow one another like the words of a text.
#pragma once

#include "forms/panel.h"

namespace client {

class C_Feme_GridPanel : public C_Feme_Panel
{
public:
    using C_Feme_Panel::C_Feme_Panel;
    static C_Client__Element* Create(C_Buffer& reader, C_Client__Form* form);

    uint32_t ApplyServerUpdate(C_Buffer& reader) override;

private:
    void ReadSpacing(C_Buffer& reader);

    int32_t mSpacing[2] = {}; // between elements, by axis
};

} // namespace client
