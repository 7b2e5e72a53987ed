// The selected characters of a text. If there are none, both ends are the caret's place.
#pragma once

namespace client {

struct S_Selection
{
    int start = 0;
    int end = 0;
    bool IsEmpty() const { return start == end; }
};

} // namespace client
