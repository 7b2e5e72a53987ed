// For elements that use the Tab key themselves.
#pragma once

namespace client {

class C_Fe__GetHandleTab
{
public:
    virtual ~C_Fe__GetHandleTab() = default;
    virtual bool LeavesWithTab() const = 0;
    virtual bool KeepsCtrlTab() const { return false; } // all other elements are left with it
};

} // namespace client
