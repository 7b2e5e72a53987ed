// The client's own scroll bar. It answers SetScrollInfo and its relatives with SB_CTL. Its owner window gets WM_HSCROLL
// and WM_VSCROLL, and asks for positions beyond 16 bits with SIF_TRACKPOS.
#pragma once

#include "gui/scroll_bar_skin.h"

#include "graphics/drawing/snapshot.h"

#include "platform/framework/wnd.h"

namespace client {

class C_Gui__SnapshotScrollbar : public CWnd, public C_Gui__SnapshotEle
{
public:
    explicit C_Gui__SnapshotScrollbar(bool vertical)
        : mbVertical(vertical)
        , mSkin(vertical)
    {
    }

    // The bar begins as a hidden child of `parent`.
    BOOL CreateBar(HWND parent, CWnd* owner);

protected:
    BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    void OnPaint() override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnLButtonDblClk(UINT flags, CPoint point) override;
    void OnLButtonUp(UINT flags, CPoint point) override;
    void OnMouseMove(UINT flags, CPoint point) override;
    void OnMouseLeave() override;
    BOOL OnMouseWheel(UINT flags, SHORT delta, CPoint point) override;
    void OnCaptureChanged(CWnd* next) override;
    void OnTimer(UINT_PTR id) override;

private:
    int GetLength() const;
    int GetThickness() const;
    int Along(const POINT& point) const { return mbVertical ? point.y : point.x; }
    int HitTest(const POINT& point) const;
    ScrollBarParts GetParts() const
    {
        return MeasureScrollBar(GetLength(), GetThickness(), GetShownInfo(), kShortestSkinnedThumb);
    }
    SCROLLINFO GetShownInfo() const; // with the thumb where it is dragged to

    void SetInfo(const SCROLLINFO& info);
    void GetInfo(SCROLLINFO& info) const;
    void Report(int code);
    void Repeat();
    void DragTo(const POINT& point);

    const bool mbVertical;
    const C_ScrollBarSkin mSkin;
    SCROLLINFO mInfo;
    S_ScrollBarLook mLook;
    int mDragStart = 0;         // where the mouse took the thumb
    int mDragStartPosition = 0; // where the bar stood then
    bool mbOutside = false;     // the mouse left the pressed part, so repeating waits
};

} // namespace client
