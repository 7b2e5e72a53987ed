// A date, typed or chosen from a list of dates.
#pragma once

#include "inputs/combo_box.h"

namespace client {

class C_Feme_DateCombobox : public C_Feme_BaseCombobox
{
public:
    using C_Feme_BaseCombobox::C_Feme_BaseCombobox;

    void ReadGroups(C_Buffer& reader, uint32_t groups) override;

private:
    double mLastValue = -1; // what the server knows
    C_Fe__NumListbase mItems;
};

} // namespace client
