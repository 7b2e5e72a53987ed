// Starts drags with the mouse, and creates the dragged data only when a target asks for them. Derived classes supply
// the data.
#pragma once

#include "base/text/strings.h"
#include "platform/framework/drag_drop.h"

#include <memory>
#include <vector>

namespace client {

class C_Buffer;

class C_DelayedRenderDrag
{
public:
    C_DelayedRenderDrag() = default;
    virtual ~C_DelayedRenderDrag();
    C_DelayedRenderDrag(const C_DelayedRenderDrag&) = delete;
    C_DelayedRenderDrag& operator=(const C_DelayedRenderDrag&) = delete;

    // --- For the mouse handlers of the window. Only one drag can be in preparation at a time. ---

    // Call it when the button is pressed on something that can be dragged. False when the window has no focus and can't
    // start a drag without it.
    bool PrepareDrag(const POINT& point);
    // True when the move belongs to a drag or has started it. `isDeferred`: the drag starts only after earlier events
    // are sent, which the caller must cause. Handlers must not touch the element afterwards, because the drag may have
    // deleted it.
    bool CheckDragStart(UINT keys, const POINT& point, bool startNow, bool& isDeferred);
    void ForgetDrag(); // call it when the button is released or the focus is lost
    bool IsDragPrepared() const;

    static void SuppressDrags();    // until the next press; the last one was for something else, such as a menu
    static void StartPendingDrag(); // call it once earlier events are sent

protected:
    bool mbDragsWithoutFocus = false;

    virtual CWnd* GetDragWindow() const = 0;
    virtual bool BeginDrag() { return false; }
    void DeferDrag(); // until earlier events are sent
    // Runs until the user releases the button. False when this object was deleted meanwhile.
    bool StartDrag(DROPEFFECT allowed, const std::vector<UINT>& formats, const C_StringA& blobNames);
    // Passes on the result of the drag, for the server if it asks for it.
    virtual void OnDragFinished(C_Buffer& /*result*/) {}
    virtual HCURSOR ChooseCursor(DROPEFFECT /*effect*/, HCURSOR cursor) { return cursor; }
    int32_t GetLastDropTarget() const { return mLastDropTarget; }

    // Create the data in one format each; false when there are none.
    virtual bool RenderStringA(C_StringA& /*text*/) { return false; }
    virtual bool RenderStringU(C_StringU& /*text*/) { return false; }
    virtual bool RenderRtf(C_StringA& /*text*/) { return false; }
    virtual bool RenderGraphic(HGLOBAL& /*packedBitmap*/) { return false; }
    virtual bool RenderEmf(C_StringA& /*bytes*/) { return false; }
    virtual bool RenderBlob(int32_t /*index*/, C_StringA& /*bytes*/) { return false; }

private:
    class C_DelayedRenderDataSource;
    class C_DelayedRenderDropSource;

    HGLOBAL Render(UINT format);

    POINT mPressed{-1, -1};
    const char* mDataKind = "";                       // the kind that a target asked for last
    int32_t mLastDropTarget = -1;                     // process id; stored before the result of the drop overwrites it
    std::shared_ptr<C_DelayedRenderDataSource> mData; // set during a drag
};

} // namespace client
