// Forms without the system's frame: the user moves them by their upper part and sizes them by their edges, and the form
// draws its own thin line. Also what all frames show of the connection: that it is at a breakpoint, or broken.

#include "forms/panel.h"
#include "forms/windows/form_overlay.h"
#include "forms/windows/frame_form.h"

#include "base/process/client_settings.h"
#include "base/process/input_state.h"
#include "graphics/drawing/colour_words.h"
#include "gui/lengths.h"
#include "gui/monitors.h"

#include "platform/framework/menu.h"
#include "platform/system/system_values.h"

#include <cstdlib>

namespace client {

namespace {

constexpr WidgetLength kCaptionHeight{32}; // of the part that moves the window
constexpr WidgetLength kIconCorner{32};

constexpr COLORREF kBrokenColour = 0x1AB8E6;
constexpr COLORREF kBreakpointColour = 0x0000FF;
constexpr COLORREF kQuietColour = 0x838383;

// The hit code of the edge at a point, or HTCAPTION, HTCLIENT, HTNOWHERE.
int HitOwnFrame(const CRect& window, CPoint point)
{
    constexpr WidgetLength kOutside{5};
    constexpr WidgetLength kBand{16};
    constexpr WidgetLength kTopBand{10};
    CRect near = window;
    near.InflateRect(kOutside, kOutside);
    if (!near.PtInRect(point))
        return HTNOWHERE;
    enum { kNear, kInside, kFar };
    static constexpr int kEdges[][3] = {
        {HTTOPLEFT, HTTOP, HTTOPRIGHT}, {HTLEFT, HTCLIENT, HTRIGHT}, {HTBOTTOMLEFT, HTBOTTOM, HTBOTTOMRIGHT}};
    const auto sideOf = [](bool isNear, bool isFar) {
        if (isNear)
            return kNear;
        return isFar ? kFar : kInside;
    };
    const auto across = sideOf(point.x < near.left + kBand, point.x >= near.right - kBand);
    const auto down = sideOf(point.y < near.top + kTopBand, point.y >= near.bottom - kBand);
    const int edge = kEdges[down][across];
    return edge == HTCLIENT && point.y < window.top + kCaptionHeight ? HTCAPTION : edge;
}

bool IsEdge(LRESULT hit)
{
    return hit >= HTLEFT && hit <= HTBOTTOMRIGHT;
}

UINT CursorOf(int hit)
{
    switch (hit) {
    case HTLEFT:
    case HTRIGHT: return IDC_SIZEWE;
    case HTTOP:
    case HTBOTTOM: return IDC_SIZENS;
    case HTTOPLEFT:
    case HTBOTTOMRIGHT: return IDC_SIZENWSE;
    default: return IDC_SIZENESW;
    }
}

CPoint GetMouse()
{
    CPoint mouse;
    GetCursorPos(&mouse);
    return mouse;
}

} // namespace

// --- The part that moves a form during a wait -----------------------------------------------------------------------

class C_CaptionStrip : public CWnd
{
public:
    explicit C_CaptionStrip(C_Fe_Maske& form)
        : mForm(form)
    {
        CreateEx(WS_EX_TRANSPARENT, nullptr, nullptr, WS_CHILD | WS_CLIPSIBLINGS, {}, &form, 0);
    }

protected:
    LRESULT OnNcHitTest(CPoint) override
    {
        return mForm.GetOwnerController().GetConnection().IsWaiting() ? HTCAPTION : HTTRANSPARENT;
    }
    void OnNcLButtonDown(UINT, CPoint) override { mForm.BeginOwnDrag(); }
    void OnNcLButtonDblClk(UINT, CPoint) override {}
    BOOL OnEraseBkgnd(CDC*) override { return TRUE; }

private:
    C_Fe_Maske& mForm;
};

C_Fe_Maske::C_Fe_Maske(C_Client__Controller& controller)
    : T_FormWindow(controller)
{
}
C_Fe_Maske::~C_Fe_Maske() = default;

void C_Fe_Maske::ShowCaptionStrip(bool shown)
{
    if (!IsFrameless() || !m_hWnd)
        return;
    if (!mCaptionStrip)
        mCaptionStrip = std::make_unique<C_CaptionStrip>(*this);
    const UINT show = shown ? SWP_SHOWWINDOW : SWP_HIDEWINDOW;
    mCaptionStrip->SetWindowPos(HWND_TOP, 0, 0, ClientRect().Width(), kCaptionHeight, show | SWP_NOACTIVATE);
}

// --- Moving and sizing ----------------------------------------------------------------------------------------------

int C_Fe_Maske::HitOwnEdges(CPoint point) const
{
    const int hit = HitOwnFrame(WindowRect(), point);
    const bool isFixed =
        IsZoomed() || !MayDragBorder(hit) || GetOwnerController().GetConnection().GetRules().mbIsOnBreakpoint;
    return IsEdge(hit) && isFixed ? HTCLIENT : hit;
}

bool C_Fe_Maske::IsAtOwnIcon(CPoint point) const
{
    const CRect window = WindowRect();
    return mFormFlags & kStandardFrame && point.x - window.left < kIconCorner && point.y - window.top < kIconCorner &&
           !IsEdge(HitOwnEdges(point));
}

// The element under the mouse gets the press first; the drag begins afterwards.
void C_Fe_Maske::OnParentNotify(UINT message, LPARAM lParam)
{
    C_DeskfrontFrameWnd::OnParentNotify(message, lParam);
    if (!IsFrameless())
        return;
    const bool isFree = message == WM_RBUTTONDOWN || (message == WM_LBUTTONDOWN && !TakesPressUnderMouse());
    if (isFree && IsAtOwnIcon(GetMouse()))
        PostMessage(kOwnMenuMessage);
    else if (message == WM_LBUTTONDOWN)
        PostMessage(kOwnDragMessage);
}

void C_Fe_Maske::OnNcLButtonDown(UINT hit, CPoint point)
{
    if (IsFrameless())
        PostMessage(kOwnDragMessage);
    else
        C_DeskfrontFrameWnd::OnNcLButtonDown(hit, point);
}

// Labels and pictures along the upper edge are a part of the form's caption, unless the server wants to hear of clicks
// there.
bool C_Fe_Maske::TakesPressUnderMouse()
{
    constexpr uint32_t kReportsDoubleClick = 0x8;
    const CPoint mouse = GetMouse();
    const C_Client__Element* element = ElementFromPoint(mouse);
    if (!element) { // the toolbar, or a form that is docked
        const HWND under = WindowFromPoint(mouse);
        return under != m_hWnd && !(mCaptionStrip && under == mCaptionStrip->m_hWnd);
    }
    return element->Reports(kReportsSelect | kReportsDoubleClick) ||
           (IsInputUnderMouse() && element->GetContainerKind() != ContainerKind::Graphic);
}

void C_Fe_Maske::BeginOwnDrag()
{
    const CPoint mouse = GetMouse();
    const int hit = HitOwnEdges(mouse);
    if (GetKeyState(VK_LBUTTON) >= 0)
        return; // released already
    if (IsEdge(hit)) {
        platform::DefWindowProc(m_hWnd, WM_SYSCOMMAND, SC_SIZE | static_cast<WPARAM>(hit - HTLEFT + 1), 0);
        return;
    }
    if (hit != HTCAPTION || TakesPressUnderMouse() || GetCapture()) // GetCapture: a picture may follow the mouse itself
        return;
    if (mbSnapped) {
        RestoreUnderMouse(CSize(mBeforeSnap.Width(), mBeforeSnap.Height()));
    } else if (IsZoomed()) {
        mGrabbed = mouse; // OnMouseMove restores the window after a few pixels
        SetCapture();
    } else {
        platform::DefWindowProc(m_hWnd, WM_SYSCOMMAND, SC_MOVE, 0);
    }
}

// Gives the window its former size. The mouse keeps its place along the upper edge.
void C_Fe_Maske::RestoreUnderMouse(CSize size)
{
    const CPoint mouse = GetMouse();
    const CRect former = WindowRect();
    mbSnapped = false;
    CRect rect({mouse.x - size.cx * (mouse.x - former.left) / std::max(former.Width(), 1), former.top}, size);
    MoveIntoWorkArea(rect, mouse);
    MoveWindow(rect);
    ReportPlace();
}

void C_Fe_Maske::OnMouseMove(UINT flags, CPoint point)
{
    constexpr WidgetLength kTolerance{5};
    C_DeskfrontFrameWnd::OnMouseMove(flags, point);
    if (!IsFrameless() || GetCapture() != this)
        return;
    const CSize moved = GetMouse() - mGrabbed;
    if (std::max(std::abs(moved.cx), std::abs(moved.cy)) <= kTolerance)
        return;
    ReleaseCapture();
    const CRect former = WindowRect();
    ExecuteWindowOperation(kShowNormal);
    const CSize size = WindowRect().Size();
    MoveWindow(former);
    RestoreUnderMouse(size);
    platform::DefWindowProc(m_hWnd, WM_SYSCOMMAND, SC_MOVE, 0);
}

void C_Fe_Maske::OnLButtonUp(UINT flags, CPoint point)
{
    if (IsFrameless() && GetCapture() == this)
        ReleaseCapture();
    C_DeskfrontFrameWnd::OnLButtonUp(flags, point);
}

bool C_Fe_Maske::HandleOwnFrameMessage(const MSG& message)
{
    if (!IsFrameless() || !TakesInput())
        return false;
    const bool isHalf = message.message == WM_KEYUP && (message.wParam == VK_LEFT || message.wParam == VK_RIGHT);
    if (isHalf && GetKeyState(VK_LWIN) < 0) {
        SnapToHalf(message.wParam == VK_LEFT);
        return true;
    }
    const CPoint mouse = message.pt;
    if (message.message != WM_LBUTTONDBLCLK || !(mFormFlags & kStandardFrame) || !WindowRect().PtInRect(mouse) ||
        mouse.y >= WindowRect().top + kCaptionHeight || TakesPressUnderMouse())
        return false;
    if (IsAtOwnIcon(mouse)) {
        MSG menu; // the first press asked for the system menu, which must not open now
        PeekMessage(&menu, m_hWnd, kOwnMenuMessage, kOwnMenuMessage, PM_REMOVE);
        PostMessage(WM_SYSCOMMAND, SC_CLOSE);
        return true;
    }
    ExecuteWindowOperation(IsZoomed() ? kShowNormal : kShowMaximised);
    ReportPlace();
    return true;
}

// Moves the window to the left or the right half of the monitor, on to the next monitor, and back to where it was.
void C_Fe_Maske::SnapToHalf(bool toLeft)
{
    if (IsZoomed())
        ExecuteWindowOperation(kShowNormal); // the user could not size a maximised window
    const CRect window = WindowRect();
    const int32_t monitor = std::max(MonitorIndexFromPoint(window.CenterPoint()), 0);
    const CRect area = GetMonitorWorkArea(monitor);
    const auto halfOf = [](const CRect& area, bool left) {
        const int32_t middle = (area.left + area.right) / 2;
        return left ? CRect(area.left, area.top, middle, area.bottom)
                    : CRect(middle, area.top, area.right, area.bottom);
    };
    const bool isLeft = mbSnapped && window == halfOf(area, true);
    const bool isRight = mbSnapped && window == halfOf(area, false);
    CRect place;
    if (toLeft ? isRight : isLeft) {
        place = mBeforeSnap;
        place.OffsetRect(area.left, area.top);
        MoveIntoWorkArea(place, area.CenterPoint());
        mbSnapped = false;
    } else if (isLeft || isRight) {
        const int32_t count = GetMonitorCount();
        const int32_t next = (monitor + (toLeft ? count - 1 : 1)) % std::max(count, 1);
        place = halfOf(GetMonitorWorkArea(next), !toLeft);
        mbSnapped = true;
    } else {
        mBeforeSnap = window;
        mBeforeSnap.OffsetRect(-area.left, -area.top);
        place = halfOf(area, toLeft);
        mbSnapped = true;
    }
    MoveWindow(place); // OnWindowPosChanged reports it, as the Windows key is down
}

bool C_Fe_Maske::ShowOwnCursor()
{
    const int hit = IsFrameless() ? HitOwnEdges(GetMouse()) : HTCLIENT;
    if (!IsEdge(hit))
        return false;
    SetCursor(LoadCursor(0, CursorOf(hit)));
    return true;
}

// The menu opens below the corner with the icon, so that a double click there can still close the form.
void C_Fe_Maske::ShowOwnSystemMenu()
{
    if (GetOwnerController().GetConnection().IsWaiting())
        return;
    UpdateSystemMenu();
    CMenu menu(GetSystemMenu(m_hWnd, FALSE));
    const CRect window = WindowRect();
    const BOOL chosen =
        menu.TrackPopupMenu(TPM_RETURNCMD | TPM_RIGHTBUTTON, window.left, window.top + kIconCorner, this);
    if (chosen)
        PostMessage(WM_SYSCOMMAND, static_cast<WPARAM>(chosen));
}

// --- Lines ----------------------------------------------------------------------------------------------------------

void C_Fe_Maske::OnNcPaint()
{
    C_DeskfrontFrameWnd::OnNcPaint();
    C_Connection& connection = GetOwnerController().GetConnection();
    const COLORREF wordOfPanel = GetPanel() ? GetPanel()->GetFrameColor() : kNoColourWord;
    const bool hasOwnColour = wordOfPanel != kNoColourWord && wordOfPanel != kColourNotSet;
    const COLORREF own = hasOwnColour ? ResolveColorWord(wordOfPanel, wordOfPanel, true) : kQuietColour;
    // Nobody answers without a connection, or while the server stands at a breakpoint. The mark tells the user why.
    const bool isBroken = connection.GetFeState() != C_Connection::kConnected;
    const bool hasMark = isBroken || connection.GetRules().mbIsOnBreakpoint;
    const COLORREF mark = isBroken ? kBrokenColour : kBreakpointColour;
    if (IsZoomed() && IsFrameless())
        return;

    CWindowDC dc(this);
    const CRect whole({}, WindowRect().Size());
    const auto frame = [&dc, &whole](int32_t inset, COLORREF topLeft, COLORREF bottomRight) {
        CRect rect = whole;
        rect.DeflateRect(inset, inset);
        dc.Draw3dRect(rect, topLeft, bottomRight);
    };
    if (IsFrameless()) {
        const COLORREF plain = GetActiveWindow() == this ? own : kQuietColour;
        const COLORREF colour = hasMark ? mark : plain;
        frame(0, colour, colour);
        return;
    }
    if (hasOwnColour) {
        frame(2, own, own);
        if (mFormFlags & kStandardFrame)
            frame(3, own, own);
    }
    if (!hasMark)
        return;
    if (IsZoomed()) {
        const int32_t caption = GetSystemMetrics(SM_CYCAPTION);
        for (const int32_t y : {3, caption + 2, caption + 3})
            dc.FillSolidRect(CRect(2, y, whole.right - 2, y + 1), mark);
        return;
    }
    frame(2, mark, mark);
    frame(1, 0xA0A0FF, 0x000080);
}

// --- Overlays -------------------------------------------------------------------------------------------------------

void C_Fe_Maske::SetBreakpointOverlay(bool on, int32_t blinkPeriod)
{
    constexpr uint32_t kRed = 0x20FF0000;
    if (on == (mBreakpointOverlay != nullptr) || !m_hWnd)
        return;
    mBreakpointOverlay = on ? std::make_unique<C_FormOverlay>(*this, kRed) : nullptr;
    if (on && blinkPeriod > 0)
        mBreakpointOverlay->Blink(static_cast<UINT>(blinkPeriod));
}

void C_Fe_Maske::SetModalFadeOverlay(bool on)
{
    const auto colour = static_cast<uint32_t>(static_cast<int32_t>(g_ClientSettings.modalFadeColour));
    const bool wanted = on && colour >> 24 && m_hWnd;
    if (wanted != (mModalFade != nullptr))
        mModalFade = wanted ? std::make_unique<C_FormOverlay>(*this, colour) : nullptr;
}

void C_Fe_Maske::RemoveOverlays()
{
    mBreakpointOverlay.reset();
    mModalFade.reset();
    mCaptionStrip.reset();
}

void C_Fe_Maske::MoveOverlays()
{
    if (mBreakpointOverlay)
        mBreakpointOverlay->Follow();
    if (mModalFade)
        mModalFade->Follow();
}

} // namespace client
