/*
 * Lets the user resize or move an element with the mouse, through a window of its own laid over
 * the element. StartSliding creates it when the mouse is at an allowed edge; at first only narrow
 * grips are visible, and the slider ends when the mouse leaves them. A press turns it into a
 * stretched picture of the element that follows the mouse, and the release posts the new rectangle
 * to the element's window. mStart and mRect stay in screen coordinates throughout and are mapped
 * to the parent only for placing and posting. The slider owns itself and is deleted with its
 * window.
 */
#include "forms/windows/slider_window.h"

#include "forms/form.h"
#include "forms/window_owners.h"
#include "forms/windows/user_resize.h"

#include "graphics/drawing/colour_words.h"
#include "graphics/drawing/frames.h"
#include "gui/lengths.h"

#include "platform/draw/bitmap.h"

#include <algorithm>

namespace client {

namespace {

constexpr WidgetLength kHandle{14}; // a square outside of the top left corner
constexpr WidgetLength kBand{6};    // inside the edges
constexpr UINT_PTR kLookTimer = 18;

// At most one slider exists per thread. StartSliding sets this and PostNcDestroy clears it.
thread_local C_Fe__SliderWindow* t_Slider = nullptr;

COLORREF GetGripColour(const C_Client__Element& element)
{
    const COLORREF frame = element.GetFrameColor();
    const bool isSet = frame != kNoColourWord && frame != kColourNotSet;
    return isSet ? ResolveColorWord(frame, frame, true) : RGB(158, 191, 224);
}

CRect GetWindowRectOf(HWND window)
{
    CRect rect;
    GetWindowRect(window, &rect);
    return rect;
}

} // namespace

// Edges are caught 5 outside and 5 inside the rectangle. For one from 100 to 300 across, x from 95
// to 104 holds the left edge and 295 to 304 the right; a corner yields two edges. The handle is
// tested only for points beyond that zone, from 85 on.
uint32_t HitTestSizingEdge(bool movable, const RECT& rect, const POINT& point)
{
    constexpr WidgetLength kOutside{5};
    constexpr WidgetLength kBand{10};
    CRect near = rect;
    near.InflateRect(kOutside, kOutside);
    if (PtInRect(&near, point))
        return (point.x < near.left + kBand ? kDragLeft : 0U) | (point.x >= near.right - kBand ? kDragRight : 0U) |
               (point.y < near.top + kBand ? kDragTop : 0U) | (point.y >= near.bottom - kBand ? kDragBottom : 0U);
    const bool isAtHandle = point.x < near.left + kBand && point.x >= near.left - kBand && point.y < near.top + kBand &&
                            point.y >= near.top - kBand;
    return movable && isAtHandle ? kMoves | kDragEdges : 0;
}

UINT GetSizingCursor(uint32_t edges)
{
    const uint32_t horizontal = edges & (kDragLeft | kDragRight);
    const uint32_t vertical = edges & (kDragTop | kDragBottom);
    if (edges & kMoves)
        return IDC_SIZEALL;
    // Left with top, or right with bottom, makes both comparisons equal and gives the one
    // diagonal; a mixed pair such as left with bottom gives the other.
    if (horizontal && vertical)
        return (horizontal == kDragLeft) == (vertical == kDragTop) ? IDC_SIZENWSE : IDC_SIZENESW;
    if (horizontal)
        return IDC_SIZEWE;
    return vertical ? IDC_SIZENS : 0;
}

// The distances count from where the drag began, and rect is the rectangle of that moment. A
// dragged edge stops at the opposite one: with 100 to 300 and the left edge moved by 250, left
// becomes 300 and the width 0.
RECT DragEdges(const RECT& rect, uint32_t edges, int32_t dx, int32_t dy)
{
    RECT result = rect;
    if (edges & kMoves) {
        OffsetRect(&result, dx, dy);
        return result;
    }
    if (edges & kDragLeft)
        result.left = std::min(rect.left + dx, rect.right);
    if (edges & kDragTop)
        result.top = std::min(rect.top + dy, rect.bottom);
    if (edges & kDragRight)
        result.right = std::max(rect.right + dx, rect.left);
    if (edges & kDragBottom)
        result.bottom = std::max(rect.bottom + dy, rect.top);
    return result;
}

// --- Coming and going -----------------------------------------------------------------------------------------------

void C_Fe__SliderWindow::StartSliding(C_Client__Element& element, uint32_t allowedEdges, const POINT& point)
{
    const HWND window = element.GetHwnd();
    const CWnd* form = element.GetForm() ? element.GetForm()->GetFormWindow() : nullptr;
    const HWND front = GetForegroundWindow();
    // The form counts as in front also when its window lies inside the foreground window. An
    // element without a form never gets a slider.
    const bool isInFront = form && (front == form->m_hWnd || platform::IsChild(front, form->m_hWnd));
    const bool movable = (allowedEdges & kDragEdges) == kDragEdges;
    // kMoves is let through the mask because the hit test reports it only if all edges are
    // allowed.
    const uint32_t edges = HitTestSizingEdge(movable, GetWindowRectOf(window), point) & (allowedEdges | kMoves);
    // With a capture elsewhere or the left button already down, another mouse action is under way,
    // and taking the capture would break it.
    if (t_Slider || !isInFront || !edges || platform::GetCapture() || GetKeyState(VK_LBUTTON) < 0)
        return;
    auto* slider = new C_Fe__SliderWindow(element, allowedEdges);
    // Set before the window is created, as a failed creation already runs PostNcDestroy, which
    // clears it.
    t_Slider = slider;
    if (!slider->CreateEx(0, nullptr, u"SliderPanel", WS_CHILD | WS_CLIPSIBLINGS, 0, 0, 0, 0,
                          platform::GetParent(window), 1))
        return; // the slider has deleted itself
    slider->UpdateEdges(point);
    // UpdateEdges places the window only if the edges change, so this makes sure that it is shown.
    slider->Place();
    // Without the capture, moves beyond the narrow grips would not arrive, and OnMouseMove could
    // not end the slider.
    slider->SetCapture();
    slider->SetTimer(kLookTimer, 100);
}

bool C_Fe__SliderWindow::IsWaiting()
{
    return t_Slider && !t_Slider->mbDragging;
}

// The later members are built from mElementWindow and mStart, so those two must be declared before
// them in the class.
C_Fe__SliderWindow::C_Fe__SliderWindow(C_Client__Element& element, uint32_t allowedEdges)
    : mElementWindow(element.GetHwnd())
    , mStyle(element.GetStyleWord())
    , mAllowed(allowedEdges)
    , mColour(GetGripColour(element))
    , mPicture(mElementWindow, C_Gui__Snapshot::Area::Window)
    , mStart(GetWindowRectOf(mElementWindow))
    , mRect(mStart)
{
}

void C_Fe__SliderWindow::PostNcDestroy()
{
    t_Slider = nullptr;
    delete this;
}

// The server may hide the element, or move it before the user drags it. Then the slider ends.
void C_Fe__SliderWindow::OnTimer(UINT_PTR)
{
    // Once the drag has begun, only hiding the element ends the slider, as mStart then serves as
    // the fixed base of the drag.
    if (!platform::IsWindowVisible(mElementWindow) || (!mbDragging && GetWindowRectOf(mElementWindow) != mStart))
        DestroyWindow();
}

// The window is as large as the picture and its handle. Before the user drags, only the grips are there, and the
// element itself is seen between them.
void C_Fe__SliderWindow::Place()
{
    const int32_t beside = HasHandle() ? kHandle : 0;
    CRect place = mRect;
    MapWindowPoints(0, platform::GetParent(m_hWnd), &place);
    // The region counts from the corner of the slider, where the handle sits, so the picture
    // begins at beside.
    const HRGN shape = CreateRectRgn(beside, beside, beside + place.Width(), beside + place.Height());
    if (!mbDragging) {
        // A region minus itself is empty; the grips are then added one by one. A grip of width 0
        // adds nothing.
        CombineRgn(shape, shape, shape, RGN_DIFF);
        for (const uint32_t edge : {kDragLeft, kDragTop, kDragRight, kDragBottom}) {
            const RECT grip = GetGrip(edge);
            const GdiObjectOwner part(
                CreateRectRgn(beside + grip.left, beside + grip.top, beside + grip.right, beside + grip.bottom));
            CombineRgn(shape, shape, part.Get(), RGN_OR);
        }
    }
    if (beside) {
        const GdiObjectOwner handle(CreateRectRgn(0, 0, kHandle, kHandle));
        CombineRgn(shape, shape, handle.Get(), RGN_OR);
    }
    // The system owns the region from here on, so shape must not be deleted, unlike the parts
    // above.
    SetWindowRgn(m_hWnd, shape, FALSE);
    // With a handle, an element at 200, 100 in its parent gets a slider at 186, 86 that is 14
    // larger each way, so picture and element coincide.
    SetWindowPos(HWND_TOP, place.left - beside, place.top - beside, place.Width() + beside, place.Height() + beside,
                 SWP_NOACTIVATE | SWP_SHOWWINDOW);
    Invalidate();
}

void C_Fe__SliderWindow::UpdateEdges(const POINT& point)
{
    const uint32_t edges = HitTestSizingEdge(IsMovable(), mStart, point) & (mAllowed | kMoves);
    // Moves along the same edge change nothing, which spares a new region and a repaint each time.
    if (std::exchange(mEdges, edges) != edges)
        Place();
}

// The place of the grip in the picture; empty: there is none.
RECT C_Fe__SliderWindow::GetGrip(uint32_t edge) const
{
    const int32_t usual = mEdges & edge ? kBand : 1;
    // A held edge gets 6, another allowed one 1, and a forbidden one 0. In a picture 200 wide, the
    // held right grip goes from 194 to 200.
    const int32_t width = HasGrips() && (mAllowed & edge) ? usual : 0;
    RECT grip{0, 0, mRect.Width(), mRect.Height()};
    switch (edge) {
    case kDragLeft: grip.right = width; break;
    case kDragTop: grip.bottom = width; break;
    case kDragRight: grip.left = grip.right - width; break;
    default: grip.top = grip.bottom - width;
    }
    return grip;
}

// --- The mouse ------------------------------------------------------------------------------------------------------

BOOL C_Fe__SliderWindow::OnSetCursor(CWnd*, UINT, UINT)
{
    SetCursor(LoadCursor(0, GetSizingCursor(mEdges)));
    return TRUE;
}

void C_Fe__SliderWindow::OnLButtonDown(UINT, CPoint point)
{
    // The slider itself moves during the drag, so only screen coordinates give a steady distance.
    ClientToScreen(&point);
    mGrabbed = point;
    // The picture is drawn before Place, which from mbDragging on covers the whole element.
    C_Gui__SnapshotEle::RenderTree(mElementWindow, mPicture);
    mbDragging = true;
    Place();
}

void C_Fe__SliderWindow::OnMouseMove(UINT, CPoint point)
{
    ClientToScreen(&point);
    if (mbDragging) {
        // Counted from mStart and not from the last mRect, so an edge that was stopped follows
        // again as soon as the mouse comes back.
        mRect = DragEdges(mStart, mEdges, point.x - mGrabbed.x, point.y - mGrabbed.y);
        Place();
        return;
    }
    UpdateEdges(point);
    // Windows sends no WM_SETCURSOR while the mouse is captured, so the cursor is set here too.
    if (mEdges)
        SetCursor(LoadCursor(0, GetSizingCursor(mEdges)));
    else
        DestroyWindow();
}

void C_Fe__SliderWindow::OnLButtonUp(UINT, CPoint)
{
    if (mbDragging && IsWindow(mElementWindow)) {
        const HWND parent = platform::GetParent(mElementWindow);
        CRect rect = mRect;
        MapWindowPoints(0, parent, &rect);
        // A scrolled panel keeps its elements in unscrolled coordinates: 50 in the window with a
        // scroll position of 200 is posted as 250.
        const C_Client__Element* panel = FindElementOfWindow(parent);
        const C_Client__PanelBase* const container = panel ? panel->AsPanel() : nullptr;
        if (container && container->GetAccessor())
            OffsetRect(&rect, container->GetAccessor()->GetPanelScrollPosition().x,
                       container->GetAccessor()->GetPanelScrollPosition().y);
        // Here right and bottom are edges, not a width and height. The pointer is given up only
        // when the post succeeds; otherwise the rectangle is freed here.
        auto place = std::make_unique<S_Rect4>(S_Rect4{rect.left, rect.top, rect.right, rect.bottom});
        if (platform::PostMessage(mElementWindow, kUserResized, 0, reinterpret_cast<LPARAM>(place.get())))
            place.release();
    }
    DestroyWindow();
}

// --- The picture ----------------------------------------------------------------------------------------------------

void C_Fe__SliderWindow::OnPaint()
{
    CPaintDC dc(this);
    if (HasHandle()) {
        DrawHandle(dc);
        // From here on 0, 0 is the corner of the picture, so DrawPicture and DrawGrips need not
        // know of the handle.
        platform::SetViewportOrgEx(dc, kHandle, kHandle, nullptr);
    }
    DrawPicture(dc);
    if (HasGrips())
        DrawGrips(dc);
}

// Draws a cross, as the element can be moved in all directions.
void C_Fe__SliderWindow::DrawHandle(HDC dc) const
{
    constexpr WidgetLength kNear{3};
    constexpr WidgetLength kMiddle{6}, kThickness{2};
    const COLORREF dark = ShadeColor(mColour, -50);
    FillSolid(dc, 0, 0, kHandle, kHandle, ShadeColor(mColour, 75));
    DrawRectFrame(dc, 0, 0, kHandle, kHandle, dark);
    // The bars are 14 - 2 * 3 = 8 long and 2 thick; starting at 6, they leave 6 on either side.
    FillSolid(dc, kNear, kMiddle, kHandle - 2 * kNear, kThickness, dark);
    FillSolid(dc, kMiddle, kNear, kThickness, kHandle - 2 * kNear, dark);
}

void C_Fe__SliderWindow::DrawPicture(HDC dc) const
{
    constexpr BYTE kBrighter = 26; // a tenth of white
    platform::SetStretchBltMode(dc, HALFTONE);
    platform::StretchBlt(dc, 0, 0, mRect.Width(), mRect.Height(), mPicture.m_hDC, 0, 0, mStart.Width(), mStart.Height(),
                         SRCCOPY);
    if (!(mStyle & kRedWhileDragged) || !HasGrips())
        return;
    // One white pixel is stretched over the picture and mixed in at 26 of 255, so black becomes
    // about 26 and white stays.
    C_OffscreenDC white;
    white.CreateDrawingSurface(1, 1);
    white.Fill(RGB(255, 255, 255));
    platform::AlphaBlend(dc, 0, 0, mRect.Width(), mRect.Height(), white, 0, 0, 1, 1, {AC_SRC_OVER, 0, kBrighter, 0});
}

// A line goes along every edge that may be dragged, and a band inside those that the mouse holds. Bands that meet look
// like one.
void C_Fe__SliderWindow::DrawGrips(HDC dc) const
{
    // from and to count inwards from the edge, and inset shortens the strip at both ends.
    const auto fill = [&](uint32_t edges, int32_t from, int32_t to, int32_t inset, COLORREF colour) {
        const int32_t width = mRect.Width();
        const int32_t height = mRect.Height();
        if (edges & kDragLeft)
            FillSolid(dc, {from, inset, to, height - inset}, colour);
        if (edges & kDragTop)
            FillSolid(dc, {inset, from, width - inset, to}, colour);
        if (edges & kDragRight)
            FillSolid(dc, {width - to, inset, width - from, height - inset}, colour);
        if (edges & kDragBottom)
            FillSolid(dc, {inset, height - to, width - inset, height - from}, colour);
    };
    fill(mAllowed & ~mEdges, 0, 1, 0, mColour);
    fill(mEdges, 0, kBand, 0, mStyle & kRedWhileDragged ? RGB(255, 0, 0) : mColour);
    fill(mEdges, kBand - 1, kBand, 1, mColour);
    // Drawn last, so that where two bands meet it covers the inner lines that cross the corner. A
    // held band of 6 ends up as an outer line of 1, a light strip of 4 and an inner line of 1.
    fill(mEdges, 1, kBand - 1, 1, ShadeColor(mColour, 75));
}

} // namespace client
