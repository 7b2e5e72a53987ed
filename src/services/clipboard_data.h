// What clipboard and drags exchange with the server: the names of what there is, or the data themselves.
#pragma once

#include "base/string_list.h"

namespace client {

struct C_QuarnKelvaneClipboardData
{
    void GetText(C_StringA& text) const; // one name a line

    int32_t kind = 0; // 0: names only
    C_StringListA names;
    C_StringListA values; // names of the data that came along
};

} // namespace client
