/*
 * Shows a small round window where the button was pressed and, on each tick of a timer, scrolls
 * the view by a part of the mouse's distance from it. Start creates the window, registers the
 * anchor for its thread and takes the mouse capture, so that clicks anywhere reach WindowProc.
 * Button presses, the wheel and a loss of capture lead to End, which destroys the window.
 * EndRunning does the same from outside through the registered pointer.
 */
#include "gui/auto_scroll.h"

#include "gui/scroll_view.h"

#include "gui/lengths.h"

#include "platform/draw/icons.h"
#include "platform/system/system_values.h"

#include <algorithm>
#include <cstdlib>

namespace client {

namespace {

constexpr UINT_PTR kTimer = 60424;
constexpr UINT kStep = 50; // milliseconds
constexpr WidgetLength kSize{32};

// Does not own the anchor. It stays set after End until the destructor runs, which is harmless
// because End tests the window handle.
thread_local C_Gui_MouseAnchor* t_Running = nullptr;

// The cursor's arrows show where the view moves, or may move while the mouse is over the anchor.
UINT GetCursorId(const C_Gui_ScrollView& view, int dx, int dy)
{
    constexpr UINT kBothWays = 31011, kUpAndDown = 31010, kToTheSides = 31009;
    if (dx == 0 && dy == 0 && !view.CanScroll(SB_HORZ))
        return kUpAndDown;
    if (dx == 0 && dy == 0)
        return view.CanScroll(SB_VERT) ? kBothWays : kToTheSides;
    // Rows follow dy and columns dx, each reduced to its sign. With dx -30 and dy 5 this is row 2,
    // column 0. The 0 in the middle is not reached, as the case without movement has returned
    // above.
    static constexpr UINT kCursors[3][3] = {{30998, 30999, 31000}, {31001, 0, 31003}, {31004, 31005, 31006}};
    return kCursors[std::clamp(dy, -1, 1) + 1][std::clamp(dx, -1, 1) + 1];
}

// How far a value lies outside of a range.
int Outside(int value, int from, int to)
{
    // The end is exclusive, like the right edge of a rectangle. For 100 to 132, a value of 90
    // gives -10, 131 gives 0 and 140 gives 9.
    return value - std::clamp(value, from, to - 1);
}

} // namespace

C_Gui_MouseAnchor::~C_Gui_MouseAnchor()
{
    // Another anchor may have started since, and its registration must stay.
    if (t_Running == this)
        t_Running = nullptr;
}

bool C_Gui_MouseAnchor::Start(const POINT& point)
{
    const bool horizontal = mView.CanScroll(SB_HORZ);
    const bool vertical = mView.CanScroll(SB_VERT);
    if (!horizontal && !vertical)
        return false;
    mStart = point;
    // The window is centred on the point. It is created and shown without activation, so the
    // keyboard focus stays where it was.
    CreateEx(WS_EX_TOPMOST | WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE, nullptr, nullptr, WS_POPUP, point.x - kSize / 2,
             point.y - kSize / 2, kSize, kSize, mView.m_hWnd, 0);
    // The system owns the region after this call, so it must not be deleted here.
    SetWindowRgn(m_hWnd, CreateEllipticRgn(0, 0, kSize + 1, kSize + 1), FALSE);
    ShowWindow(SW_SHOWNA);
    t_Running = this;
    SetCapture();
    SetTimer(kTimer, kStep);
    SetCursor(LoadCursor(0, GetCursorId(mView, 0, 0)));
    return true;
}

void C_Gui_MouseAnchor::End()
{
    if (m_hWnd)
        DestroyWindow();
}

void C_Gui_MouseAnchor::EndRunning()
{
    if (t_Running)
        t_Running->End();
}

LRESULT C_Gui_MouseAnchor::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_LBUTTONDOWN:
    case WM_RBUTTONDOWN:
    case WM_MBUTTONDOWN:
    case WM_MOUSEWHEEL:
    case WM_CAPTURECHANGED: End(); return 0;
    // A release within half a double-click distance of the start counts as a click and leaves the
    // anchor running. One farther away ends a drag.
    case WM_MBUTTONUP: {
        CPoint cursor;
        GetCursorPos(&cursor);
        const bool isClick = std::abs(cursor.x - mStart.x) <= GetSystemMetrics(SM_CXDOUBLECLK) / 2 &&
                             std::abs(cursor.y - mStart.y) <= GetSystemMetrics(SM_CYDOUBLECLK) / 2;
        if (!isClick)
            End();
        return 0;
    }
    default: return CWnd::WindowProc(message, wParam, lParam);
    }
}

void C_Gui_MouseAnchor::OnTimer(UINT_PTR)
{
    constexpr int kPart = 10; // a step scrolls by a tenth of the distance
    CPoint cursor;
    GetCursorPos(&cursor);
    const CRect anchor = WindowRect();
    // A direction in which the view can't scroll counts as no distance, so neither the cursor nor
    // the scrolling follows it.
    const int dx = mView.CanScroll(SB_HORZ) ? Outside(cursor.x, anchor.left, anchor.right) : 0;
    const int dy = mView.CanScroll(SB_VERT) ? Outside(cursor.y, anchor.top, anchor.bottom) : 0;
    SetCursor(LoadCursor(0, GetCursorId(mView, dx, dy)));
    // The division drops the remainder: 45 pixels outside scroll by 4 per tick, and fewer than 10
    // change the cursor but don't move the view.
    mView.OnScrollBy(dx / kPart, dy / kPart);
}

void C_Gui_MouseAnchor::OnPaint()
{
    constexpr WidgetLength kMiddle{16}, kDot{2}, kWide{4};
    constexpr WidgetLength kFar{11}; // from the middle to the tip of an arrow
    CPaintDC dc(this);
    platform::SelectObject(dc, GetStockObject(WHITE_BRUSH));
    platform::Ellipse(dc, 1, 1, kSize - 1, kSize - 1);
    platform::SelectObject(dc, GetStockObject(BLACK_BRUSH));
    platform::Ellipse(dc, kMiddle - kDot, kMiddle - kDot, kMiddle + kDot, kMiddle + kDot);
    // Side -1 draws the arrows up and left, 1 those down and right. Before scaling, side -1 has
    // its tip at 16 - 11 = 5 and its base at 9.
    for (const int side : {-1, 1}) {
        const int tip = kMiddle + side * kFar;
        const int base = tip - side * kWide;
        const POINT upright[] = {{kMiddle, tip}, {kMiddle - kWide, base}, {kMiddle + kWide, base}};
        const POINT level[] = {{tip, kMiddle}, {base, kMiddle - kWide}, {base, kMiddle + kWide}};
        if (mView.CanScroll(SB_VERT))
            platform::Polygon(dc, upright, 3);
        if (mView.CanScroll(SB_HORZ))
            platform::Polygon(dc, level, 3);
    }
}

} // namespace client
