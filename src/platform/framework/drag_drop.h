// Dragging data with the mouse, inside the program and to or from others.
#pragma once

#include "platform/com/unknown.h"
#include "platform/framework/data_exchange.h"

namespace platform {

inline constexpr HRESULT DRAGDROP_S_USEDEFAULTCURSORS = 0x00040102;

// Gives feedback on a drag that began here.
class COleDropSource
{
public:
    virtual ~COleDropSource() = default;
    // Shows what a drop would do now, and returns S_OK. DRAGDROP_S_USEDEFAULTCURSORS leaves that to the usual cursors.
    virtual HRESULT GiveFeedback(DROPEFFECT /*effect*/) { return DRAGDROP_S_USEDEFAULTCURSORS; }
};

// Must be called once, so that the drop targets also get data that is dragged here from other programs.
void TakeDragsOfOthers();

} // namespace platform
