// What elements answer when a text is dragged out of them or dropped on them. Nobody carries drags out yet; whoever
// does asks here.
#pragma once

#include "base/strings.h"

namespace client {

class C_Fe_DelayedRenderDrag
{
public:
    virtual ~C_Fe_DelayedRenderDrag() = default;

    virtual C_StringU GetDragText() const { return {}; }           // empty: there is nothing to drag
    virtual bool IsDragAnnouncedToServer() const { return false; } // instead of being carried out here
};

class C_Fe_DelayedRenderDrop
{
public:
    enum class DropPlace { Nowhere, Here, Server };

    virtual ~C_Fe_DelayedRenderDrop() = default;

    virtual DropPlace GetDropPlace() const { return DropPlace::Nowhere; }
    virtual void OnTextDropped(const C_StringU& /*text*/, const POINT& /*point*/) {}
};

} // namespace client
