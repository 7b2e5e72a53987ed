// Pages behind each other, and a tab for each. The server numbers the pages and may ask for one; the user chooses with
// mouse or keyboard.
#pragma once

#include "forms/stand_in.h"

#include "base/archived_values.h"

namespace client {

class C_Feme_Register : public C_StandInContainer
{
public:
    C_Feme_Register(C_Buffer& reader, C_Client__Form* form);
    void ReadGroups(C_Buffer& reader, uint32_t groups) override;

private:
    C_FLib__StyleSheet mStyleSheet;
    int32_t mRequestedPage = -1;
    std::vector<int32_t> mUnreportedPages;
    int16_t mMinimumTabWidth = -1;
    int16_t mMaximumTabWidth = -1;
};

} // namespace client
