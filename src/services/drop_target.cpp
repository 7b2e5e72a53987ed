/*
 * Passes the drag events of one window on to the virtual handlers of a derived class. Formats and
 * blob names are read once when the drag enters and reused for each move, and the pressed keys are
 * translated into a copy or a move.
 */
#include "services/drop_target.h"

#include "services/data_conversions.h"
#include "services/drag_blocks.h"

#include "platform/window/input.h"

namespace client {

C_DelayedRenderDrop::C_DelayedRenderDrop()
    : mTarget(*this)
{
}

void C_DelayedRenderDrop::SetDropWindow(CWnd* window)
{
    // The old registration is removed first; with null the target then stays unregistered.
    mTarget.Revoke();
    if (window)
        mTarget.Register(window);
}

DROPEFFECT C_DelayedRenderDrop::C_DelayedRenderDropTarget::OnDragEnter(CWnd*, COleDataObject* data, DWORD keyState,
                                                                       CPoint point)
{
    AnnounceDropTarget();
    mFormats = data->Formats();
    mBlobNames.Clear();
    GetDataObjectBlobDescription(*data, mBlobNames);
    mbInside = true;
    const bool isCopy = !(keyState & MK_SHIFT) != !(keyState & MK_CONTROL);
    return mOwner.OnDragEnter(mFormats, isCopy ? DROPEFFECT_COPY : DROPEFFECT_MOVE, point);
}

DROPEFFECT C_DelayedRenderDrop::C_DelayedRenderDropTarget::OnDragOver(CWnd*, COleDataObject*, DWORD keyState,
                                                                      CPoint point)
{
    mbInside = true;
    const bool isCopy = keyState & MK_CONTROL;
    const DROPEFFECT possible =
        mOwner.OnDragOver(mFormats, mBlobNames, isCopy ? DROPEFFECT_COPY : DROPEFFECT_MOVE, point);
    if (!possible)
        return DROPEFFECT_NONE;
    // If the owner permits both effects, the drop moves without Ctrl and copies with it.
    return !isCopy && possible & DROPEFFECT_MOVE ? DROPEFFECT_MOVE : DROPEFFECT_COPY;
}

BOOL C_DelayedRenderDrop::C_DelayedRenderDropTarget::OnDrop(CWnd*, COleDataObject* data, DROPEFFECT effect,
                                                            CPoint point)
{
    // The drop may delete the element. Its destructor unregisters this target from the window, which the test below
    // detects.
    const HWND window = Window();
    mbInside = false;
    // From here until OnDrop returns, GetDroppedData gives access to the data, which
    // HandleDropRequest needs when the server asks for them. The object remains the caller's.
    mOwner.mDropped = data;
    const bool isDropped = mOwner.OnDrop(*data, effect, point);
    if (Find(window) == this)
        mOwner.mDropped = nullptr;
    return isDropped;
}

void C_DelayedRenderDrop::C_DelayedRenderDropTarget::OnDragLeave(CWnd*)
{
    mbInside = false;
    mOwner.OnDragLeave();
}

} // namespace client
