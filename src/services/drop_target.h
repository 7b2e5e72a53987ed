// A window on which data from any program can be dropped. Derived classes decide what happens to them.
#pragma once

#include "base/text/strings.h"

#include "platform/framework/data_exchange.h"

#include <vector>

namespace client {

class C_DelayedRenderDrop
{
public:
    C_DelayedRenderDrop();
    virtual ~C_DelayedRenderDrop() = default;

    // There is one window at a time. Call it again when the window was recreated or replaced.
    void SetDropWindow(CWnd* window);
    HWND GetDropWindow() const { return mTarget.Window(); }
    bool IsDraggedOver() const { return mTarget.mbInside; }
    // Null except during a drop.
    const COleDataObject* GetDroppedData() const { return mDropped; }

protected:
    // Points are in client coordinates. `effect` is what the pressed keys ask for; the result is the effect that a drop
    // would have.
    virtual DROPEFFECT OnDragEnter(const std::vector<UINT>& /*formats*/, DROPEFFECT, const POINT&) { return 0; }
    virtual DROPEFFECT OnDragOver(const std::vector<UINT>& /*formats*/, const C_StringA& /*blobNames*/, DROPEFFECT,
                                  const POINT&)
    {
        return 0;
    }
    virtual bool OnDrop(const COleDataObject& /*data*/, DROPEFFECT, const POINT&) { return false; }
    virtual void OnDragLeave() {}

private:
    class C_DelayedRenderDropTarget : public COleDropTarget
    {
    public:
        explicit C_DelayedRenderDropTarget(C_DelayedRenderDrop& owner)
            : mOwner(owner)
        {
        }

        DROPEFFECT OnDragEnter(CWnd* window, COleDataObject* data, DWORD keyState, CPoint point) override;
        DROPEFFECT OnDragOver(CWnd* window, COleDataObject* data, DWORD keyState, CPoint point) override;
        BOOL OnDrop(CWnd* window, COleDataObject* data, DROPEFFECT effect, CPoint point) override;
        void OnDragLeave(CWnd* window) override;

        bool mbInside = false;

    private:
        C_DelayedRenderDrop& mOwner;
        std::vector<UINT> mFormats;
        C_StringA mBlobNames;
    };

    C_DelayedRenderDropTarget mTarget;
    const COleDataObject* mDropped = nullptr;
};

} // namespace client
