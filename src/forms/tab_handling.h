// For elements in which the Tab key has something to do.
#pragma once

namespace client {

class C_Fe__GetHandleTab
{
public:
    virtual ~C_Fe__GetHandleTab() = default;
    virtual bool LeavesWithTab() const = 0;
    virtual bool KeepsCtrlTab() const { return false; } // with which everybody else leaves
};

} // namespace client
