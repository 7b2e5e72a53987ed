// A text, typed through an input mask or chosen from a list.
#pragma once

#include "inputs/combo_box.h"

namespace client {

class C_Feme_MaskEditCombobox : public C_Feme_BaseCombobox
{
public:
    using C_Feme_BaseCombobox::C_Feme_BaseCombobox;

    void ReadGroups(C_Buffer& reader, uint32_t groups) override;

private:
    C_StringU mValueText; // what the server knows
    C_Fe__MultistringListbase mItems;
};

} // namespace client
