// The paper sizes that print dialogs offer, for the whole process.
#pragma once

#include "base/records/containers.h"

namespace client {

struct S_PaperSize
{
    int32_t value;
    C_StringU name;
};

extern T_D_PtrArray<S_PaperSize> g_PaperSizes;

inline void ClearPaperSizes()
{
    g_PaperSizes.DeleteAll();
}

} // namespace client
