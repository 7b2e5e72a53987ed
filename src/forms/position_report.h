// Where an element is, as the server's cache keeps it.
#pragma once

#include "base/buffer.h"

namespace client {

class C_Client__Element;

struct S_PosSize
{
    static constexpr int32_t kKind = 0;

    int32_t elementId = 0;
    int32_t inPanel[2] = {};  // relative to the form's root panel, with its scroll position
    int32_t inWindow[2] = {}; // relative to the client area of the top-level window
    int32_t size[2] = {};

    void Write(C_Buffer& buffer) const;
    int32_t Hash() const;
};

// A hash over what a report says, so that it goes out only when that changed.
int32_t HashReport(const int32_t* values, int32_t count);

S_PosSize GetElementPosSize(const C_Client__Element& element);

} // namespace client
