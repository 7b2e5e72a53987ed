// When a tip comes and goes. What it looks like: tooltip_look.cpp.

#include "gui/tooltip.h"

#include "gui/lengths.h"

#include "platform/menu/menu.h"
#include "platform/system/clock.h"
#include "platform/window/presses.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace client {

namespace {

enum TipTimer : UINT_PTR { kAutoPopTimer = 34, kMenuTimer = 35 };

constexpr WidgetLength kLeavesPlace{4}; // a movement that ends a tip at a given place

// The tip that is shown when the mouse has rested for a while. Its timer needs no window.
thread_local struct
{
    C_Gui_ToolTip* tip;
    UINT_PTR timer;
} tWaiting;

bool IsFurther(const POINT& a, const POINT& b, int32_t distance)
{
    return std::abs(a.x - b.x) > distance || std::abs(a.y - b.y) > distance;
}

} // namespace

bool IsDropDownWithTips(HWND window, HWND below)
{
    const auto* dropDown = dynamic_cast<C_Gui__TooltipDialogBase*>(CWnd::FromHandlePermanent(window));
    if (!dropDown || !dropDown->HasTips())
        return false;
    const HWND owner = platform::GetWindow(window, GW_OWNER);
    return owner == GetAncestor(below, GA_ROOT) || IsDropDownWithTips(owner, below);
}

C_Gui_ToolTip::C_Gui_ToolTip(C_Gui_TooltipLister& owner)
    : mOwner(owner)
{
    SetBalloonLayout(true);
}

C_Gui_ToolTip::~C_Gui_ToolTip()
{
    StopWaiting();
}

// --- Tools ----------------------------------------------------------------------------------------------------------

bool C_Gui_ToolTip::RemoveTool(HWND window)
{
    if (mKind == Kind::Tool && mTip.window == window)
        Forget();
    return mTools.erase(window) != 0;
}

HWND C_Gui_ToolTip::FindToolAtPoint(const POINT& point) const
{
    const HWND own = mOwner.GetToolAt(point);
    const HWND window = own ? own : WindowFromPoint(point);
    return mTools.contains(window) ? window : 0;
}

// --- Showing and hiding ---------------------------------------------------------------------------------------------

// The window is made when the first tip is shown, as most forms close without one. It takes neither the focus nor the
// mouse.
void C_Gui_ToolTip::EnsureWindow()
{
    if (!m_hWnd)
        CreateEx(WS_EX_TOPMOST | WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE | WS_EX_TRANSPARENT, nullptr, nullptr, WS_POPUP, 0,
                 0, 0, 0, mOwner.GetTipParent(), 0);
}

void C_Gui_ToolTip::StartTimer(UINT_PTR id, UINT milliseconds)
{
    EnsureWindow();
    SetTimer(id, milliseconds);
}

void C_Gui_ToolTip::AwaitRest()
{
    if (tWaiting.tip)
        tWaiting.tip->StopWaiting();
    const auto Show = [](HWND, UINT, UINT_PTR timer, DWORD) {
        C_Gui_ToolTip* const tip = tWaiting.tip;
        if (!tip || tWaiting.timer != timer) // a timer that was due already is still heard after its end
            return;
        tip->StopWaiting();
        tip->ShowNow();
    };
    tWaiting = {this, platform::SetTimer(0, 0, mOwner.GetTipDelay(), Show)};
}

void C_Gui_ToolTip::StopWaiting()
{
    if (tWaiting.tip == this)
        platform::KillTimer(0, std::exchange(tWaiting, {}).timer);
}

void C_Gui_ToolTip::HideWindow()
{
    StopWaiting();
    if (!m_hWnd)
        return;
    KillTimer(kAutoPopTimer);
    if (IsWindowVisible())
        ShowWindow(SW_HIDE);
    mShowTime = 0;
}

void C_Gui_ToolTip::HideTip()
{
    HideWindow();
    if (mKind != Kind::Tool)
        mKind = Kind::None;
}

void C_Gui_ToolTip::Forget()
{
    HideWindow();
    mKind = Kind::None;
    mShownTool = 0;
}

bool C_Gui_ToolTip::IsMouseOver() const
{
    POINT cursor;
    const CRect rect = IsShown() ? WindowRect() : CRect();
    return GetCursorPos(&cursor) && PtInRect(&rect, cursor);
}

void C_Gui_ToolTip::ShowTipAt(const C_StringU& text, const POINT& place, bool stays)
{
    mTip = {mOwner.GetTipParent(), text};
    mKind = Kind::Placed;
    mShownTool = 0;
    mReference = place;
    mbStays = stays;
    ShowNow();
}

void C_Gui_ToolTip::ShowNow()
{
    constexpr WidgetLength kTooLargeToPass{1000}; // tips of that size stay, as they take long to read
    HideWindow();
    if (mKind == Kind::None || (OpenMenu() && mKind != Kind::Menu))
        return;
    POINT cursor = mReference;
    GetCursorPos(&cursor);
    const bool isPlaced = mKind != Kind::Tool;
    const bool rests = cursor.x == mReference.x && cursor.y == mReference.y;
    // While a list or a calendar is open, it holds the mouse and covers the tools.
    const bool isDue = isPlaced || (rests && !GetCapture() && FindToolAtPoint(cursor) == mTip.window);
    if (isDue && ShowTip(isPlaced ? mReference : cursor)) {
        mShownTool = mKind == Kind::Tool ? mTip.window : 0;
        AwaitMouseLeave(WindowFromPoint(cursor));
        const UINT time = mbStays ? 0 : mOwner.GetAutoPopTime();
        if (time && mTextSize.cx < kTooLargeToPass && mTextSize.cy < kTooLargeToPass &&
            !(mTip.behaviour & kTipNeverEnds))
            StartTimer(kAutoPopTimer, time);
    }
    mReference = cursor;
}

void C_Gui_ToolTip::OnTimer(UINT_PTR id)
{
    if (id == kMenuTimer)
        FollowMenu();
    else if (id == kAutoPopTimer && !(mTip.behaviour & kTipStaysUnderMouse && IsMouseOver()))
        HideTip();
}

void C_Gui_ToolTip::OnKillFocus(CWnd* next)
{
    CWnd::OnKillFocus(next);
    HideTip();
}

// --- What the user does ---------------------------------------------------------------------------------------------

BOOL C_Gui_ToolTip::PreTranslateMessage(MSG* message)
{
    RelayEvent(*message);
    return CWnd::PreTranslateMessage(message);
}

void C_Gui_ToolTip::RelayEvent(const MSG& message)
{
    if (mKind == Kind::Menu)
        KillTimer(kMenuTimer); // the menu has closed
    if (message.message == WM_MOUSEMOVE) {
        OnMouseMoved(message.pt);
        return;
    }
    if (message.message == WM_MOUSELEAVE) {
        OnMouseLeft();
        return;
    }
    if (message.message == WM_MOUSEWHEEL && mKind == Kind::Tool && IsShown() && mTip.behaviour & kTipRestarts) {
        RestartTool(); // another part scrolls under the mouse
        return;
    }
    const bool isKey = message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN;
    const bool isWaiting = mKind == Kind::Tool && !mShownTool; // the tip may still come
    if (!isWaiting && (IsPress(message.message) || (isKey && mbHidesOnKey)))
        HideTip();
}

// Once the mouse has left the program's windows, no other message tells where it is.
void C_Gui_ToolTip::OnMouseLeft()
{
    POINT cursor;
    GetCursorPos(&cursor);
    const bool hasEnded = mKind == Kind::Tool ? !FindToolAtPoint(cursor) && !IsMouseOver()
                                              : mKind == Kind::Placed && IsFurther(cursor, mReference, kLeavesPlace);
    if (!hasEnded)
        return;
    Forget();
    mReference = cursor;
}

void C_Gui_ToolTip::OnMouseMoved(const POINT& point)
{
    if (point.x == mReference.x && point.y == mReference.y)
        return;
    if (mKind == Kind::Placed || mKind == Kind::Menu) {
        if (IsFurther(point, mReference, kLeavesPlace))
            Forget();
        return;
    }
    if (!mOwner.AreTipsAllowed())
        return;
    const CPoint former = mReference;
    mReference = point;
    const HWND tool = FindToolAtPoint(point);
    if (!tool) {
        if (!(mTip.behaviour & kTipStaysInside && IsMouseOver()))
            Forget();
    } else if (tool == mShownTool) {
        OnMouseMovedInside(former);
    } else {
        BeginTool(tool);
    }
}

// While a tip is shown, the next tool's comes at once.
void C_Gui_ToolTip::BeginTool(HWND tool)
{
    const bool atOnce = IsShown();
    Forget();
    mKind = Kind::Tool;
    mTip = {tool, {}};
    mTip.behaviour = mTools[tool];
    if (dynamic_cast<I_Gui_TipParts*>(CWnd::FromHandlePermanent(tool)))
        mTip.behaviour |= kTipRestarts; // another part may be under the mouse
    mbStays = false;
    if (atOnce)
        ShowNow();
    else
        AwaitRest();
}

void C_Gui_ToolTip::RestartTool()
{
    const HWND tool = mShownTool;
    Forget();
    BeginTool(tool);
}

void C_Gui_ToolTip::OnMouseMovedInside(const POINT& former)
{
    constexpr uint64_t kJustShown = 160; // milliseconds in which the hand comes to rest
    constexpr WidgetLength kHandMovement{3};
    if (IsShown() && mTip.behaviour & kTipStaysInside)
        return;
    if (mTip.behaviour & kTipRestarts) {
        RestartTool();
        return;
    }
    if (GetTickCount64() - mShowTime <= kJustShown)
        return;
    if (IsFurther(mReference, former, kHandMovement))
        HideWindow();
    else
        mReference = former;
}

// --- Menus ----------------------------------------------------------------------------------------------------------

void C_Gui_ToolTip::ShowMenuTip(const C_StringU& text)
{
    constexpr UINT kLook = 100; // milliseconds
    HideWindow();
    if (text.IsEmpty()) {
        if (m_hWnd)
            KillTimer(kMenuTimer);
        mKind = Kind::None;
        return;
    }
    GetCursorPos(&mMenuPoint);
    mMenuWindow = WindowFromPoint(mMenuPoint);
    mTip = {mOwner.GetTipParent(), text};
    mKind = Kind::Menu;
    mShownTool = 0;
    mbStays = false;
    StartTimer(kMenuTimer, kLook);
}

// An open menu takes all messages of the mouse, so a timer asks where the mouse is.
void C_Gui_ToolTip::FollowMenu()
{
    CPoint cursor;
    GetCursorPos(&cursor);
    const bool rests = cursor.x == mMenuPoint.x && cursor.y == mMenuPoint.y && WindowFromPoint(cursor) == mMenuWindow;
    if (rests && IsFurther(cursor, mReference, 0)) {
        mReference = cursor;
        AwaitRest();
    } else if (!rests) {
        StopWaiting();
        KillTimer(kAutoPopTimer);
        if (IsFurther(cursor, mReference, kLeavesPlace))
            HideWindow();
    }
    mMenuPoint = cursor;
}

} // namespace client
