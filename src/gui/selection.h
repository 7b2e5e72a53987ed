// The selected characters of a text; empty where the caret stands.
#pragma once

namespace client {

struct S_Selection
{
    int start = 0;
    int end = 0;
    bool IsEmpty() const { return start == end; }
};

} // namespace client
