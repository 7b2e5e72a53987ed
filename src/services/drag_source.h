// How a drag begins with the mouse, and the data that are made only when somebody asks for them. What the data are, the
// classes above say.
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

    // --- For the mouse handlers of the window. One drag can begin at a time. ---

    // The button went down on something that can be dragged. False when the window has no focus: then it cannot.
    bool PrepareDrag(const POINT& point);
    // True: the move was one towards a drag, or began it. `isDeferred`: the drag waits until the events before it are
    // sent; the caller sees to that. Handlers touch nothing afterwards: whatever a drag brings may delete the element.
    bool CheckDragStart(UINT keys, const POINT& point, bool startNow, bool& isDeferred);
    void ForgetDrag(); // the button went up, or the focus left
    bool IsDragPrepared() const;

    static void SuppressDrags();    // until the next press: what the person did meanwhile means something else
    static void StartPendingDrag(); // the events before it are sent

protected:
    bool mbDragsWithoutFocus = false;

    virtual CWnd* GetDragWindow() const = 0;
    virtual bool BeginDrag() { return false; }
    void DeferDrag(); // until the events before it are sent
    // Runs until the person lets go. Answers false when the owner is gone.
    bool StartDrag(DROPEFFECT allowed, const std::vector<UINT>& formats, const C_StringA& blobNames);
    // What the server is told of the drag, if anybody asks.
    virtual void OnDragFinished(C_Buffer& /*result*/) {}
    virtual HCURSOR ChooseCursor(DROPEFFECT /*effect*/, HCURSOR cursor) { return cursor; }
    int32_t GetLastDropTarget() const { return mLastDropTarget; }

    // The data, each in its format; false for none.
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
    const char* mDataKind = "";                       // of what was asked for last
    int32_t mLastDropTarget = -1;                     // the process; its drop's result overwrites the number
    std::shared_ptr<C_DelayedRenderDataSource> mData; // during a drag
};

} // namespace client
