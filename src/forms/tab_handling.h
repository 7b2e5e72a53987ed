// For elements in which the Tab key has something to do.
#pragma once

namespace client {

class C_Fe__GetHandleTab
{
public:
    virtual ~C_Fe__GetHandleTab() = default;
    virtual bool LeavesWithTab() const = 0; // Ctrl and Tab always do
};

} // namespace client
