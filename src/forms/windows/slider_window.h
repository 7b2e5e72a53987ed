// Moving and sizing an element with the mouse. When the mouse comes to an edge that may be dragged, grips appear over
// the edges, and a picture of the element as soon as the user drags them. Only the release of the button changes the
// element and tells the server.
#pragma once

#include "forms/element.h"

#include "graphics/drawing/snapshot.h"

#include <memory>

namespace client {

// Edges under the mouse, as a set of kDragTop, kDragLeft, kDragRight and kDragBottom; all four and kMoves for the
// handle beside the top left corner. 0 for none.
inline constexpr uint32_t kMoves = 0x1000;
uint32_t HitTestSizingEdge(bool movable, const RECT& rect, const POINT& point);
UINT GetSizingCursor(uint32_t edges); // 0 for none
// Where a rectangle goes when the mouse drags these edges so far. Edges never cross.
RECT DragEdges(const RECT& rect, uint32_t edges, int32_t dx, int32_t dy);

class C_Fe__SliderWindow : public CWnd
{
public:
    // Nothing happens unless the point is at one of these edges, the form is in front, and no other slider is at work.
    static void StartSliding(C_Client__Element& element, uint32_t allowedEdges, const POINT& point);
    // Whether a slider holds the mouse only because that rests on an edge which could be dragged.
    static bool IsWaiting();

protected:
    void OnPaint() override;
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message) override;
    void OnLButtonDown(UINT flags, CPoint point) override;
    void OnLButtonUp(UINT flags, CPoint point) override;
    void OnMouseMove(UINT flags, CPoint point) override;
    void OnRButtonDown(UINT, CPoint) override { DestroyWindow(); }
    void OnCaptureChanged(CWnd*) override { DestroyWindow(); }
    void OnTimer(UINT_PTR timer) override;
    void PostNcDestroy() override;

private:
    C_Fe__SliderWindow(C_Client__Element& element, uint32_t allowedEdges);
    void Place();
    void UpdateEdges(const POINT& point);
    RECT GetGrip(uint32_t edge) const;
    void DrawHandle(HDC dc) const;
    void DrawPicture(HDC dc) const;
    void DrawGrips(HDC dc) const;
    bool IsMovable() const { return (mAllowed & kDragEdges) == kDragEdges; }
    bool HasGrips() const { return mbDragging || !(mStyle & kGripsOnlyInDrag); }
    bool HasHandle() const { return IsMovable() && HasGrips() && (!mbDragging || mEdges & kMoves); }

    const HWND mElementWindow;
    const uint32_t mStyle; // of the element
    const uint32_t mAllowed;
    const COLORREF mColour;
    C_Gui__Snapshot mPicture;
    const CRect mStart; // on the screen, as the next
    CRect mRect;
    CPoint mGrabbed;
    uint32_t mEdges = 0;
    bool mbDragging = false;
};

} // namespace client
