// A bar that can be docked: its caption, its docking and dragging, and the small frame in which it floats.
#include "platform/draw/scaled.h"
#include "platform/framework/docking.h"
#include "platform/framework/drag_outline.h"
#include "platform/system/system_values.h"
#include "platform/window/look.h"

#include <algorithm>
#include <cstdlib>

namespace platform {

namespace {

// The largest size that a window can have.
CSize PossibleSize(CSize size)
{
    constexpr int kLargest = 16000;
    return {std::clamp<int>(size.cx, 1, kLargest), std::clamp<int>(size.cy, 1, kLargest)};
}

CFont& CaptionFont()
{
    thread_local CFont font;
    if (!font.m_hObject) {
        NONCLIENTMETRICS metrics;
        SystemParametersInfo(SPI_GETNONCLIENTMETRICS, sizeof metrics, &metrics, 0);
        font.CreateFontIndirect(&metrics.lfSmCaptionFont);
    }
    return font;
}

} // namespace

struct CSizingControlBar::Drag
{
    CPoint grabbed, last; // places of the mouse, on the screen
    CRect start;          // place of the small frame, or where it would appear
    bool isMoving = false;
    CDockBar::Place target;
    DragOutline outline;

    CRect GetFloatingRect(CPoint point) const
    {
        CRect rect = start;
        rect.OffsetRect(point.x - grabbed.x, point.y - grabbed.y);
        return rect;
    }
};

// --- Creation and destruction ---------------------------------------------------------------------------------------

CSizingControlBar::CSizingControlBar() = default;
CSizingControlBar::~CSizingControlBar() = default;

BOOL CSizingControlBar::Create(const WCHAR* title, CFrameWnd& frame, CSize size, int id)
{
    mFrame = frame.m_hWnd;
    mFloating = PossibleSize(size);
    SetDockedSizes(size, size);
    if (!CWnd::Create(nullptr, title, WS_CLIPCHILDREN | WS_CLIPSIBLINGS, CRect({}, mFloating), &frame, id))
        return FALSE;
    Float({});
    return TRUE;
}

CFrameWnd& CSizingControlBar::GetFrame() const
{
    return *static_cast<CFrameWnd*>(CWnd::FromHandlePermanent(mFrame));
}

BOOL CSizingControlBar::DestroyWindow()
{
    if (mMiniFrame)
        return mMiniFrame->DestroyWindow();
    auto* dockBar = dynamic_cast<CDockBar*>(GetParent());
    const BOOL done = CControlBar::DestroyWindow(); // also deletes this object
    if (dockBar)
        dockBar->Refresh();
    return done;
}

void CSizingControlBar::OnDestroy()
{
    if (CMiniDockFrameWnd* frame = std::exchange(mMiniFrame, nullptr))
        frame->mBar = nullptr;
    else if (auto* dockBar = dynamic_cast<CDockBar*>(GetParent()))
        dockBar->Remove(*this);
    CControlBar::OnDestroy();
}

void CSizingControlBar::ShowBar(int command)
{
    mbShown = command != SW_HIDE;
    ShowWindow(mbShown ? SW_SHOWNA : SW_HIDE);
    if (mMiniFrame)
        mMiniFrame->ShowWindow(command);
    else if (auto* dockBar = dynamic_cast<CDockBar*>(GetParent()))
        dockBar->Refresh();
}

void CSizingControlBar::SetTitle(const WCHAR* title)
{
    SetWindowText(title);
    if (mMiniFrame)
        mMiniFrame->SetWindowText(title);
    else
        SendMessage(WM_NCPAINT, 1);
}

// --- Docking and floating -------------------------------------------------------------------------------------------

DWORD CSizingControlBar::GetDockedSide() const
{
    const auto* dockBar = dynamic_cast<const CDockBar*>(GetParent());
    return dockBar ? dockBar->mSide : 0;
}

// If the keyboard focus is in the bar, it stays there.
void CSizingControlBar::MoveInto(CWnd& parent)
{
    const HWND focus = platform::GetFocus();
    const bool hasFocus = focus && platform::IsChild(m_hWnd, focus);
    auto* former = dynamic_cast<CDockBar*>(GetParent());
    platform::SetParent(m_hWnd, parent);
    if (former && former != &parent) {
        former->Remove(*this);
        former->Refresh();
    }
    if (CMiniDockFrameWnd* frame = mMiniFrame; frame && frame != &parent) {
        mLastCorner = frame->WindowRect().TopLeft();
        frame->mBar = nullptr;
        mMiniFrame = nullptr;
        frame->DestroyWindow();
    }
    SetWindowPos(0, 0, 0, 0, 0, SWP_FRAMECHANGED | SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    if (hasFocus)
        platform::SetFocus(focus);
}

void CSizingControlBar::Dock(DWORD side, int index)
{
    CDockBar& dockBar = CDockBar::Get(GetFrame(), side);
    dockBar.Insert(*this, index);
    MoveInto(dockBar);
    dockBar.Refresh();
}

void CSizingControlBar::Float(CPoint corner)
{
    CRect rect = CMiniDockFrameWnd::AroundContent(CRect({}, mFloating));
    rect.MoveToXY(corner);
    mLastCorner = corner;
    if (mMiniFrame) {
        mMiniFrame->MoveWindow(rect);
        return;
    }
    auto* frame = new CMiniDockFrameWnd(*this);
    if (!frame->Create(nullptr, GetWindowText().c_str(), WS_SYSMENU | WS_THICKFRAME | WS_CLIPCHILDREN, rect,
                       &GetFrame()))
        return; // the small frame has deleted itself already
    const HWND focus = platform::GetFocus();
    const bool hasFocus = focus && platform::IsChild(m_hWnd, focus);
    MoveInto(*frame);
    mMiniFrame = frame;
    frame->RecalcLayout();
    if (mbShown)
        frame->ShowWindow(hasFocus ? SW_SHOWNORMAL : SW_SHOWNA);
}

void CSizingControlBar::SetFloatingSize(CSize size)
{
    mFloating = PossibleSize(size);
    if (!mMiniFrame)
        return;
    const CRect rect = CMiniDockFrameWnd::AroundContent(CRect({}, mFloating));
    mMiniFrame->SetWindowPos(0, 0, 0, rect.Width(), rect.Height(), SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void CSizingControlBar::SetDockedSizes(CSize horizontal, CSize vertical)
{
    horizontal = PossibleSize(horizontal);
    vertical = PossibleSize(vertical);
    mRooms[true] = {horizontal.cx, horizontal.cy};
    mRooms[false] = {vertical.cy, vertical.cx};
    if (auto* dockBar = dynamic_cast<CDockBar*>(m_hWnd ? GetParent() : nullptr))
        dockBar->Refresh();
}

// --- Dragging -------------------------------------------------------------------------------------------------------

void CSizingControlBar::BeginDrag(CPoint point)
{
    FocusContent(); // so that the bar gets the key that ends the drag
    if (!m_hWnd)
        return;
    mDrag = std::make_unique<Drag>();
    mDrag->grabbed = mDrag->last = point;
    if (mMiniFrame) {
        mDrag->start = mMiniFrame->WindowRect();
    } else {
        // The small frame appears with its caption under the mouse.
        const CRect own = WindowRect();
        CRect rect = CMiniDockFrameWnd::AroundContent(CRect({}, mFloating));
        const int along = std::clamp<int>(point.x - own.left, 0, rect.Width() * 3 / 4);
        rect.MoveToXY(point.x - along, point.y - GetSystemMetrics(SM_CYSMCAPTION) / 2 - GetSystemMetrics(SM_CXFRAME));
        mDrag->start = rect;
    }
    SetCapture();
}

void CSizingControlBar::OnMouseMove(UINT flags, CPoint point)
{
    if (!mDrag) {
        CControlBar::OnMouseMove(flags, point);
        return;
    }
    if (!(flags & MK_LBUTTON)) { // released while the program was busy: the bar stays where it is
        CPoint last = mDrag->last;
        ScreenToClient(&last);
        OnLButtonUp(flags, last);
        return;
    }
    ClientToScreen(&point);
    mDrag->last = point;
    const CSize moved = point - mDrag->grabbed;
    mDrag->isMoving |= std::max(std::abs(moved.cx), std::abs(moved.cy)) >= GetSystemMetrics(SM_CXDRAG);
    if (!mDrag->isMoving)
        return;
    mDrag->target = CDockBar::FindPlace(GetFrame(), *this, point);
    const CRect floating = mDrag->GetFloatingRect(point);
    if (mMiniFrame)
        mMiniFrame->SetWindowPos(0, floating.left, floating.top, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    const CRect undocked = mMiniFrame ? CRect() : floating;
    mDrag->outline.ShowAt(mDrag->target.side ? mDrag->target.outline : undocked);
}

void CSizingControlBar::OnLButtonUp(UINT flags, CPoint point)
{
    if (std::exchange(mbClosePressed, false)) {
        ReleaseCapture();
        ClientToScreen(&point);
        if (OnNcHitTest(point) == HTCLOSE)
            OnCloseButton();
        return;
    }
    if (!mDrag) {
        CControlBar::OnLButtonUp(flags, point);
        return;
    }
    ClientToScreen(&point);
    const std::unique_ptr<Drag> drag = std::move(mDrag);
    ReleaseCapture();
    if (!drag->isMoving)
        return;
    if (drag->target.side)
        Dock(drag->target.side, drag->target.index);
    else
        Float(drag->GetFloatingRect(point).TopLeft());
    OnUserPlaced();
}

// When the user cancels a drag, the bar returns to its former place.
void CSizingControlBar::OnCaptureChanged(CWnd* next)
{
    mbClosePressed = false;
    if (const std::unique_ptr<Drag> drag = std::move(mDrag); drag && mMiniFrame)
        mMiniFrame->MoveWindow(drag->start);
    CControlBar::OnCaptureChanged(next);
}

void CSizingControlBar::FocusContent()
{
    if (const HWND content = platform::GetWindow(m_hWnd, GW_CHILD))
        platform::SetFocus(content);
}

// --- Frame ----------------------------------------------------------------------------------------------------------

CRect CSizingControlBar::CaptionRect() const
{
    return {1, 1, WindowRect().Width() - 1, GetSystemMetrics(SM_CYSMCAPTION)};
}

CRect CSizingControlBar::CloseRect() const
{
    const CRect caption = CaptionRect();
    return {std::max(caption.right - caption.Height(), caption.left), caption.top, caption.right, caption.bottom};
}

void CSizingControlBar::MarkActive(bool active)
{
    if (std::exchange(mbActive, active) != active && m_hWnd && GetDockedSide())
        SendMessage(WM_NCPAINT, 1);
}

void CSizingControlBar::OnSize(UINT type, int cx, int cy)
{
    CControlBar::OnSize(type, cx, cy);
    if (mMiniFrame && cx > 0 && cy > 0 && !mMiniFrame->IsZoomed())
        mFloating = {cx, cy};
}

BOOL CSizingControlBar::OnEraseBkgnd(CDC* dc)
{
    dc->FillRect(ClientRect(), GetSysColorBrush(COLOR_BTNFACE));
    return TRUE;
}

void CSizingControlBar::OnNcCalcSize(BOOL, NCCALCSIZE_PARAMS* sizes)
{
    if (!GetDockedSide())
        return;
    RECT& rect = sizes->rgrc[0];
    rect = {rect.left + 1, rect.top + CaptionRect().bottom, rect.right - 1, rect.bottom - 1};
}

static void DrawCross(CDC& dc, const CRect& place, COLORREF colour)
{
    const int half = place.Height() / 5;
    const CPoint middle = place.CenterPoint();
    const CPen pen(PS_SOLID, 1, colour);
    const HGDIOBJ former = dc.SelectObject(pen);
    dc.MoveTo(middle.x - half, middle.y - half);
    dc.LineTo(middle.x + half + 1, middle.y + half + 1);
    dc.MoveTo(middle.x - half, middle.y + half);
    dc.LineTo(middle.x + half + 1, middle.y - half - 1);
    dc.SelectObject(former);
}

void CSizingControlBar::OnNcPaint()
{
    if (!GetDockedSide())
        return;
    CWindowDC dc(this);
    const CRect caption = CaptionRect();
    dc.FrameRect(CRect({}, WindowRect().Size()), GetSysColorBrush(COLOR_BTNSHADOW));
    dc.FillSolidRect(caption, mbActive ? look::kTitle : look::kInactiveTitle);
    const COLORREF colour = mbActive ? GetSysColor(COLOR_CAPTIONTEXT) : look::kInactiveTitleText;
    DrawCross(dc, CloseRect(), colour);

    CRect text = caption;
    text.left += Scaled(5);
    text.right = CloseRect().left - Scaled(2);
    const HGDIOBJ formerFont = dc.SelectObject(CaptionFont());
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(colour);
    dc.DrawText(GetWindowText(), &text, DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
    dc.SelectObject(formerFont);
}

LRESULT CSizingControlBar::OnNcHitTest(CPoint point)
{
    const CRect window = WindowRect();
    const CPoint at(point.x - window.left, point.y - window.top);
    if (!GetDockedSide() || at.y >= CaptionRect().bottom)
        return CControlBar::OnNcHitTest(point);
    return CloseRect().PtInRect(at) ? HTCLOSE : HTCAPTION;
}

void CSizingControlBar::OnNcLButtonDown(UINT hit, CPoint point)
{
    if (hit == HTCAPTION) {
        BeginDrag(point);
    } else if (hit == HTCLOSE) {
        mbClosePressed = true;
        SetCapture();
    } else {
        CControlBar::OnNcLButtonDown(hit, point);
    }
}

// --- The small frame ------------------------------------------------------------------------------------------------

CRect CMiniDockFrameWnd::AroundContent(const CRect& content)
{
    CRect rect = content;
    AdjustWindowRectEx(&rect, WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME, FALSE, WS_EX_TOOLWINDOW);
    return rect;
}

void CMiniDockFrameWnd::RecalcLayout(BOOL)
{
    if (mBar && mBar->GetParent() == this)
        mBar->MoveWindow(ClientRect());
}

// Keys that are not handled here are offered to the frame below.
BOOL CMiniDockFrameWnd::PreTranslateMessage(MSG* message)
{
    if (CMiniFrameWnd::PreTranslateMessage(message))
        return TRUE;
    const bool isKey = message->message >= WM_KEYFIRST && message->message <= WM_KEYLAST;
    return isKey && mBar && mBar->GetFrame().PreTranslateMessage(message);
}

void CMiniDockFrameWnd::OnActivate(UINT state, CWnd* other, BOOL minimized)
{
    CMiniFrameWnd::OnActivate(state, other, minimized);
    if (mBar)
        mBar->OnFrameActivated(state != WA_INACTIVE);
}

void CMiniDockFrameWnd::OnSetFocus(CWnd*)
{
    if (mBar)
        mBar->FocusContent();
}

void CMiniDockFrameWnd::OnClose()
{
    if (mBar)
        mBar->OnCloseButton();
}

void CMiniDockFrameWnd::OnGetMinMaxInfo(MINMAXINFO* info)
{
    CMiniFrameWnd::OnGetMinMaxInfo(info);
    if (!mBar)
        return;
    const CRect least = AroundContent(CRect({}, PossibleSize(mBar->mMinimum)));
    info->ptMinTrackSize = {std::max<LONG>(info->ptMinTrackSize.x, least.Width()),
                            std::max<LONG>(info->ptMinTrackSize.y, least.Height())};
}

void CMiniDockFrameWnd::OnExitSizeMove()
{
    CMiniFrameWnd::OnExitSizeMove();
    if (mBar)
        mBar->OnUserPlaced();
}

void CMiniDockFrameWnd::OnNcPaint()
{
    CMiniFrameWnd::OnNcPaint();
    COLORREF light, dark;
    if (!mBar || !mBar->GetFrameColours(light, dark))
        return;
    CWindowDC dc(this);
    CRect rect({}, WindowRect().Size());
    rect.DeflateRect(2, 2);
    for (int i = 0; i < 2; ++i) {
        dc.Draw3dRect(rect, light, dark);
        rect.DeflateRect(1, 1);
    }
}

LRESULT CMiniDockFrameWnd::OnNcHitTest(CPoint point)
{
    const LRESULT hit = CMiniFrameWnd::OnNcHitTest(point);
    const bool isEdge = hit >= HTLEFT && hit <= HTBOTTOMRIGHT;
    return isEdge && mBar && mBar->mbFixedSize ? LRESULT{HTBORDER} : hit;
}

void CMiniDockFrameWnd::OnNcLButtonDown(UINT hit, CPoint point)
{
    if (hit == HTCAPTION && mBar && !IsZoomed())
        mBar->BeginDrag(point);
    else
        CMiniFrameWnd::OnNcLButtonDown(hit, point);
}

} // namespace platform
