#include "platform/framework/floating_toolbar.h"

#include "platform/controls/toolbar.h"
#include "platform/draw/scaled.h"
#include "platform/framework/drag_outline.h"
#include "platform/system/system_values.h"

#include <algorithm>
#include <cstdlib>

namespace platform {

namespace {

constexpr DWORD kOnlyDocked = CBRS_GRIPPER | CBRS_BORDER_BOTTOM; // a small frame has borders of its own

constexpr DWORD kMiniStyle = WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_CLIPCHILDREN;

// The small frame around the buttons, with room for the bar's name.
CRect AroundButtons(CSize buttons)
{
    CRect rect({}, CSize(std::max<int>(buttons.cx, 4 * GetSystemMetrics(SM_CYSMCAPTION)), buttons.cy));
    AdjustWindowRectEx(&rect, kMiniStyle, FALSE, WS_EX_TOOLWINDOW);
    return rect;
}

} // namespace

// The small frame leaves the keyboard and the buttons' commands to the frame below.
class CFloatingToolBar::MiniFrame final : public CMiniFrameWnd
{
public:
    explicit MiniFrame(CFloatingToolBar& bar)
        : mBar(bar)
    {
    }
    void RecalcLayout(BOOL) override
    {
        if (mBar.GetParent() == this)
            mBar.MoveWindow(ClientRect());
    }

protected:
    BOOL PreTranslateMessage(MSG* message) override
    {
        return CMiniFrameWnd::PreTranslateMessage(message) || mBar.mFrame->PreTranslateMessage(message);
    }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == kGiveFocusBack && platform::GetFocus() == m_hWnd && !mBar.mFrame->IsIconic())
            mBar.mFrame->SetFocus();
        return message == WM_COMMAND ? mBar.mFrame->SendMessage(message, wParam, lParam)
                                     : CMiniFrameWnd::WindowProc(message, wParam, lParam);
    }
    int OnMouseActivate(CWnd*, UINT, UINT) override { return MA_NOACTIVATE; }
    // The display may give this window the focus all the same. It is given back a moment later, because both windows
    // may only just be coming back to the screen.
    void OnSetFocus(CWnd*) override { PostMessage(kGiveFocusBack); }
    void OnClose() override { ShowWindow(SW_HIDE); }
    void OnNcLButtonDown(UINT hit, CPoint point) override
    {
        if (hit == HTCAPTION)
            mBar.Drag(point);
        else
            CMiniFrameWnd::OnNcLButtonDown(hit, point);
    }
    void OnNcLButtonDblClk(UINT, CPoint) override {} // a double click does not dock the bar

private:
    static constexpr UINT kGiveFocusBack = WM_USER + 1;

    CFloatingToolBar& mBar;
};

BOOL CFloatingToolBar::CreateBar(CWnd& parent, const WCHAR* title)
{
    mFrame = dynamic_cast<CFrameWnd*>(&parent);
    const DWORD handle = mFrame ? DWORD{CBRS_GRIPPER} : 0;
    if (!CreateEx(&parent, TBSTYLE_FLAT | TBSTYLE_WRAPABLE,
                  WS_CHILD | WS_VISIBLE | CBRS_ALIGN_TOP | CBRS_BORDER_BOTTOM | CBRS_BORDER_3D | handle))
        return FALSE;
    SetWindowText(title);
    return TRUE;
}

void CFloatingToolBar::OnDestroy()
{
    mMiniFrame = nullptr;
    CToolBar::OnDestroy();
}

// --- Sizes ----------------------------------------------------------------------------------------------------------

// The buttons tell how many rows they need only once they have their width.
CSize CFloatingToolBar::MeasureRows(int width)
{
    const CRect own = WindowRect();
    if (own.Width() != width)
        SetWindowPos(0, 0, 0, width, own.Height(), SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    return CToolBar::CalcFixedLayout(TRUE, TRUE);
}

CSize CFloatingToolBar::CalcFixedLayout(BOOL stretch, BOOL horizontal)
{
    const int width = GetParent()->ClientRect().Width();
    return width > 0 ? MeasureRows(width) : CToolBar::CalcFixedLayout(stretch, horizontal);
}

// The small frame is as long as the buttons, but no longer than the frame below.
void CFloatingToolBar::FitMiniFrame()
{
    if (!mMiniFrame)
        return;
    const CSize size = AroundButtons(MeasureRows(mFrame->ClientRect().Width())).Size();
    mMiniFrame->SetWindowPos(0, 0, 0, size.cx, size.cy, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    mMiniFrame->RecalcLayout(TRUE);
}

// The place at the upper edge of the frame, on the screen.
CRect CFloatingToolBar::GetDockedRect() const
{
    CRect rect = mFrame->ClientRect();
    rect.bottom = rect.top + WindowRect().Height();
    mFrame->ClientToScreen(&rect);
    return rect;
}

// --- Docking and floating -------------------------------------------------------------------------------------------

void CFloatingToolBar::Dock()
{
    if (MiniFrame* const former = std::exchange(mMiniFrame, nullptr)) {
        SetBarStyle(GetBarStyle() | kOnlyDocked);
        platform::SetParent(m_hWnd, *mFrame);
        SetWindowPos(HWND_TOP, 0, 0, 0, 0, SWP_FRAMECHANGED | SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
        former->DestroyWindow();
    }
    ShowWindow(SW_SHOWNA);
    if (mFrame)
        mFrame->RecalcLayout();
}

void CFloatingToolBar::Float(CPoint corner)
{
    if (!mMiniFrame) {
        auto* frame = new MiniFrame(*this);
        if (!frame->Create(nullptr, GetWindowText().c_str(), kMiniStyle, {}, mFrame))
            return; // the small frame has deleted itself already
        mMiniFrame = frame;
        SetBarStyle(GetBarStyle() & ~kOnlyDocked);
        platform::SetParent(m_hWnd, *frame);
        SetWindowPos(0, 0, 0, 0, 0, SWP_FRAMECHANGED | SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
        FitMiniFrame();
        mFrame->RecalcLayout();
    }
    mMiniFrame->SetWindowPos(HWND_TOP, corner.x, corner.y, 0, 0, SWP_NOSIZE | SWP_NOACTIVATE | SWP_SHOWWINDOW);
}

// The bar follows the mouse until the button is released; Escape leaves everything as it was.
void CFloatingToolBar::Drag(CPoint grabbed)
{
    constexpr ScreenLength kNear{12};
    CRect start = mMiniFrame ? mMiniFrame->WindowRect() : AroundButtons(CToolBar::CalcFixedLayout(TRUE, TRUE));
    if (!mMiniFrame) // the caption appears under the mouse
        start.MoveToXY(grabbed.x - 10, grabbed.y - GetSystemMetrics(SM_CYSMCAPTION) / 2);
    const CRect docked = GetDockedRect();
    CRect near = docked;
    near.InflateRect(kNear, kNear);
    DragOutline outline;
    bool isMoving = false;
    MSG message;
    SetCapture();
    while (GetCapture() == this && GetInnerMessage(&message)) {
        if (message.message == WM_KEYDOWN && message.wParam == VK_ESCAPE) {
            if (mMiniFrame)
                mMiniFrame->MoveWindow(start);
            break;
        }
        const bool isReleased = message.message == WM_LBUTTONUP;
        if (!isReleased && message.message != WM_MOUSEMOVE) {
            TranslateMessage(&message);
            DispatchMessage(&message);
            continue;
        }
        const CPoint point = message.pt;
        const CSize moved = point - grabbed;
        isMoving |= std::max(std::abs(moved.cx), std::abs(moved.cy)) >= GetSystemMetrics(SM_CXDRAG);
        CRect floating = start;
        floating.OffsetRect(moved.cx, moved.cy);
        const bool docks = near.PtInRect(point);
        if (isReleased) {
            ReleaseCapture();
            if (isMoving && docks)
                Dock();
            else if (isMoving)
                Float(floating.TopLeft());
            return;
        }
        if (!isMoving)
            continue;
        if (mMiniFrame)
            Float(floating.TopLeft());
        const CRect undocked = mMiniFrame ? CRect() : floating; // a bar that floats already moves itself
        outline.ShowAt(docks ? docked : undocked);
    }
    if (m_hWnd && GetCapture() == this)
        ReleaseCapture();
}

LRESULT CFloatingToolBar::OnNcHitTest(CPoint point)
{
    CRect client = ClientRect();
    ClientToScreen(&client);
    const bool isOnHandle = GetBarStyle() & CBRS_GRIPPER && point.x < client.left;
    return isOnHandle ? LRESULT{HTCAPTION} : CToolBar::OnNcHitTest(point);
}

void CFloatingToolBar::OnNcLButtonDown(UINT hit, CPoint point)
{
    if (hit == HTCAPTION)
        Drag(point);
    else
        CToolBar::OnNcLButtonDown(hit, point);
}

} // namespace platform
