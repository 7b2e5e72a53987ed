// What the user does with the tabs.

#include "forms/containers/tab_control.h"

#include "comm/commands.h"

#include "platform/controls/tab.h"
#include "platform/controls/up_down.h"
#include "platform/system/system_values.h"
#include "platform/window/key_use.h"

namespace client {

namespace {

constexpr uint32_t kReportsDoubleClick = 0x8;

} // namespace

// --- The scroll bar in place of the arrows --------------------------------------------------------------------------

HWND C_Fe_TabCtrl::FindArrows() const
{
    // Children that the client made have a permanent CWnd and are passed over, the client's own
    // scroll bar among them. So a window of the client with the id 1 is not mistaken for the
    // arrows.
    for (HWND child = platform::GetWindow(m_hWnd, GW_CHILD); child; child = platform::GetWindow(child, GW_HWNDNEXT)) {
        if (!CWnd::FromHandlePermanent(child) && platform::GetDlgCtrlID(child) == 1)
            return child;
    }
    return 0;
}

// Runs again with each paint of the system's tabs, so it must give the same result when nothing
// has changed. The arrows stay alive behind the client's bar, since they hold the range and the
// position; the bar just mirrors them. Without arrows, or in the system's look, the bar is taken
// away again.
void C_Fe_TabCtrl::PlaceScrollBar(bool usesOwn)
{
    const HWND arrows = FindArrows();
    if (!arrows || !usesOwn) {
        if (mScrollBar)
            mScrollBar->DestroyWindow();
        mScrollBar.reset();
        return;
    }
    RECT place;
    platform::GetWindowRect(arrows, &place);
    MapWindowPoints(0, m_hWnd, &place);
    // A height of zero is the mark of an earlier call, which flattened the arrows below. Their
    // place is then known already; storing the flat rect would leave the bar without a height from
    // the second paint on.
    if (place.bottom > place.top) {
        // The control has laid itself out anew.
        mArrowPlace = place;
        platform::MoveWindow(arrows, place.left, place.top, place.right - place.left, 0, FALSE);
    }
    if (!mScrollBar) {
        mScrollBar = std::make_unique<C_Gui__SnapshotScrollbar>(false);
        mScrollBar->CreateBar(m_hWnd, this);
    }
    int last = 0;
    platform::SendMessage(arrows, UDM_GETRANGE32, 0, reinterpret_cast<LPARAM>(&last));
    SCROLLINFO info;
    info.fMask = SIF_ALL;
    info.nMax = last;
    info.nPage = 1;
    info.nPos = static_cast<int>(platform::SendMessage(arrows, UDM_GETPOS32, 0, 0));
    platform::SetScrollInfo(mScrollBar->m_hWnd, SB_CTL, &info, TRUE);
    mScrollBar->MoveWindow(mArrowPlace);
    // Shown without being activated, as this happens in the middle of painting.
    mScrollBar->ShowWindow(SW_SHOWNA);
}

// With arrows the limit is their stored left edge, so PlaceScrollBar must have run since they
// appeared; OnPaint sees to that before it draws a tab.
int C_Fe_TabCtrl::GetTabsEnd() const
{
    return FindArrows() ? static_cast<int>(mArrowPlace.left) : static_cast<int>(ClientRect().right);
}

// Steps of one tab count, and other scroll codes are ignored. The result is held between 0 and the
// arrows' last position: with a last position of 3, a step to the right from 3 stays at 3.
void C_Fe_TabCtrl::StepScrollBar(UINT code)
{
    const HWND arrows = FindArrows();
    if (!arrows || (code != SB_LINELEFT && code != SB_LINERIGHT))
        return;
    int last = 0;
    platform::SendMessage(arrows, UDM_GETRANGE32, 0, reinterpret_cast<LPARAM>(&last));
    const int former = static_cast<int>(platform::SendMessage(arrows, UDM_GETPOS32, 0, 0));
    ScrollArrowsTo(std::clamp(former + (code == SB_LINELEFT ? -1 : 1), 0, last));
}

int C_Fe_TabCtrl::GetArrowPosition() const
{
    const HWND arrows = FindArrows();
    return arrows ? static_cast<int>(platform::SendMessage(arrows, UDM_GETPOS32, 0, 0)) : 0;
}

void C_Fe_TabCtrl::ScrollArrowsTo(int position)
{
    const HWND arrows = FindArrows();
    if (!arrows)
        return;
    // Setting the position does not make the arrows tell their parent. The message that they would
    // send after a click is therefore sent by hand, with their handle, and it is this message that
    // moves the tabs.
    platform::SendMessage(arrows, UDM_SETPOS32, 0, position);
    SendMessage(WM_HSCROLL, MAKEWPARAM(SB_THUMBPOSITION, position), static_cast<LPARAM>(arrows));
}

int32_t C_Feme_Register::GetFirstTab() const
{
    return mStrip ? mStrip->GetFirstVisible() : GetArrowPosition();
}

void C_Feme_Register::ScrollToTab(int32_t tab)
{
    // A recorded action passes its number on unchecked, so a number that fits no tab is ignored
    // here.
    if (tab < 0 || tab >= static_cast<int32_t>(mTabs.size()))
        return;
    if (mStrip)
        mStrip->SetFirstVisible(tab);
    else
        ScrollArrowsTo(tab);
    Invalidate(FALSE);
}

// The control's own arrows report to it, too.
void C_Feme_Register::OnHScroll(UINT code, UINT position, CWnd* bar)
{
    // The message from ScrollArrowsTo comes back through this method, too. It carries the handle
    // of the arrows, not that of the client's bar, so it takes the other branch and does not step
    // again.
    if (bar && bar->m_hWnd == GetScrollBar())
        StepScrollBar(code);
    else
        T_WindowContainer::OnHScroll(code, position, bar);
    Invalidate(FALSE);
}

// --- Mouse ----------------------------------------------------------------------------------------------------------

// A disabled tab control lets the mouse through to the window behind it.
LRESULT C_Feme_Register::OnNcHitTest(CPoint point)
{
    return IsInsideEnabled() ? T_WindowContainer::OnNcHitTest(point) : HTTRANSPARENT;
}

C_Feme_Registerseite* C_Feme_Register::PageAtPoint(const POINT& point) const
{
    // Both kinds of tabs number them as mTabs does. A number outside that list, such as -1 for a
    // point beside the tabs, gives null.
    const int32_t tab = mStrip ? mStrip->HitTest(point) : HitTest(point);
    return tab >= 0 && tab < static_cast<int32_t>(mTabs.size()) ? mTabs[static_cast<size_t>(tab)] : nullptr;
}

RECT C_Feme_Register::GetTabRect(const C_Feme_Registerseite& page) const
{
    // For the system's tabs, a page without a tab keeps the empty rect, in which no point lies.
    const int32_t tab = TabOf(&page);
    RECT rect{};
    if (mStrip)
        rect = mStrip->GetTabRect(tab);
    else if (tab >= 0)
        GetItemRect(tab, &rect);
    return rect;
}

// The box exists just while its page is hot, and OnMouseMove makes a page hot if it is the current
// one and can be closed. A click at the same spot of another tab therefore chooses that page.
bool C_Feme_Register::IsOverCloseBox(const C_Feme_Registerseite& page, const POINT& point) const
{
    const RECT box = GetCloseBox(GetTabRect(page));
    return &page == mHotPage && PtInRect(&box, point);
}

// The server is told that the focus is in the page that was clicked, not in the one before it.
void C_Feme_Register::TakeKeyboardFor(const C_Feme_Registerseite& page)
{
    // WM_SETFOCUS arrives while SetFocus is still running, and WindowProc then reports
    // mCurrentPage. If page 2 is clicked while page 1 is current, reports are off for that moment,
    // so page 1 is not named. The former setting is put back afterwards.
    C_Client__Controller& controller = *GetController();
    const bool reports = controller.AreFocusReportsOn();
    controller.SetFocusReports(reports && &page == mCurrentPage);
    CWnd::SetFocus();
    controller.SetFocusReports(reports);
}

void C_Feme_Register::OnLButtonDown(UINT, CPoint point)
{
    // The focus is taken before the page is chosen, because TakeKeyboardFor compares the clicked
    // page with the one that is still current.
    C_Feme_Registerseite* page = PageAtPoint(point);
    if (page && page->IsInsideEnabled())
        TakeKeyboardFor(*page);
    if (mStrip)
        return mStrip->OnButtonDown(point);
    if (!page || !page->IsInsideEnabled())
        return;
    // Kept for OnLButtonUp, which closes a page if the button went down on the same tab.
    mPressedPage = page;
    if (!IsOverCloseBox(*page, point))
        ChoosePage(*page);
}

void C_Feme_Register::OnLButtonUp(UINT, CPoint point)
{
    const C_Feme_Registerseite* page = mStrip ? nullptr : PageAtPoint(point);
    // The release must be over the close box as well. The pressed page is merely compared here,
    // not used, and it is forgotten with the release on a tab.
    if (page && std::exchange(mPressedPage, nullptr) == page && IsOverCloseBox(*page, point))
        SendPageClose(*page);
}

void C_Feme_Register::OnLButtonDblClk(UINT flags, CPoint point)
{
    // The first click has chosen the page already. On the strip's buttons, a quick second click counts like the first.
    if (mStrip && !PageAtPoint(point))
        return OnLButtonDown(flags, point);
    const bool isWanted = GetProtocol() >= since::kTabDoubleClicks && Reports(kReportsDoubleClick);
    C_Buffer* event = isWanted ? BeginEvent(COM_DoubleClick) : nullptr;
    if (!event)
        return;
    event->WriteInt32(-1);
    event->WriteInt32(-1);
}

void C_Feme_Register::OnRButtonDown(UINT, CPoint point)
{
    if (mStrip)
        return mStrip->OnRightButtonDown(point);
    const C_Feme_Registerseite* page = PageAtPoint(point);
    OnTabClicked(TabOf(page), true);
}

void C_Feme_Register::OnTabClicked(int32_t tab, bool byRightButton)
{
    if (tab < 0)
        return;
    C_Feme_Registerseite& page = *mTabs[static_cast<size_t>(tab)];
    if (!byRightButton)
        return ChoosePage(page);
    if (!page.IsInsideEnabled() || !mCurrentPage)
        return;
    // The page comes to the front before its menu opens. The position is read from the cursor in
    // screen coordinates, as ShowMenuAt expects.
    if (&page != mCurrentPage)
        TurnTo(page);
    POINT cursor;
    GetCursorPos(&cursor);
    page.ShowMenuAt(cursor);
}

void C_Feme_Register::OnTabCloseClicked(int32_t tab)
{
    // The number must lie within mTabs; it is not checked here.
    SendPageClose(*mTabs[static_cast<size_t>(tab)]);
}

void C_Feme_Register::OnMouseMove(UINT flags, CPoint point)
{
    if (mStrip)
        return mStrip->OnMouseMove(point);
    T_WindowContainer::OnMouseMove(flags, point); // asks for a message when the mouse leaves
    C_Feme_Registerseite* page = PageAtPoint(point);
    SetHotPage(page && page == mCurrentPage && page->IsClosable() ? page : nullptr);
}

void C_Feme_Register::SetHotPage(C_Feme_Registerseite* page)
{
    if (mHotPage == page)
        return;
    // The exchange comes first in the list, so the loop sees the former hot page and then the new
    // one. Both tabs are repainted, one to lose its box and one to gain it; either may be null.
    for (const C_Feme_Registerseite* changed : {std::exchange(mHotPage, page), page}) {
        if (changed) {
            const RECT tab = GetTabRect(*changed);
            InvalidateRect(&tab, FALSE);
        }
    }
}

void C_Feme_Register::OnMouseLeave()
{
    if (mStrip)
        return mStrip->OnMouseLeave();
    T_WindowContainer::OnMouseLeave();
    SetHotPage(nullptr);
}

BOOL C_Feme_Register::OnCommand(WPARAM wParam, LPARAM lParam)
{
    const UINT command = LOWORD(wParam);
    // Commands in this range belong to the strip's menu; others go on to the container.
    if (!mStrip || command < C_Gui_TabControl::kFirstMenuCommand || command > C_Gui_TabControl::kLastMenuCommand)
        return T_WindowContainer::OnCommand(wParam, lParam);
    mStrip->OnMenuCommand(command);
    return TRUE;
}

// --- Keyboard -------------------------------------------------------------------------------------------------------

void C_Feme_Register::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    const bool isFarthest = key == VK_HOME || key == VK_END;
    if (key != VK_LEFT && key != VK_RIGHT && !isFarthest) {
        T_WindowContainer::OnKeyDown(key, repeat, flags);
        return;
    }
    if (!IsInsideEnabled())
        return; // the focus came here from a page
    platform::UseKey();
    if (isFarthest) {
        // A reversed copy lets one search serve both keys and leaves mTabs in order. With tabs A,
        // B and C, of which A is hidden, Home finds B and End finds C.
        Pages tabs = mTabs;
        if (key == VK_END)
            std::ranges::reverse(tabs);
        const auto page = std::ranges::find_if(
            tabs, [](const C_Feme_Registerseite* one) { return one->IsVisible() && one->IsInsideEnabled(); });
        if (page != tabs.end() && *page != mCurrentPage)
            TurnTo(**page);
    } else {
        SelectNextPage(key == VK_LEFT ? -1 : 1, false);
    }
    // Read again after the turn, as the current page may be another one now.
    if (mCurrentPage)
        mCurrentPage->OnFocusChange(nullptr);
}

// For the server the page has the focus, while the window with the tabs really has it.
LRESULT C_Feme_Register::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    // With a current page, the container's own handling of WM_SETFOCUS is bypassed: the message
    // goes straight to the system's control, and the page is reported instead. TakeKeyboardFor can
    // suppress that report. The repaint brings the focus mark onto the tab.
    if (message != WM_SETFOCUS || !mCurrentPage)
        return T_WindowContainer::WindowProc(message, wParam, lParam);
    UpdateFocusMarks(*this);
    const LRESULT result = C_Fe_TabCtrl::WindowProc(message, wParam, lParam);
    if (GetController()->AreFocusReportsOn())
        mCurrentPage->OnFocusChange(nullptr);
    Invalidate(FALSE);
    return result;
}

void C_Feme_Register::OnKillFocus(CWnd* next)
{
    T_WindowContainer::OnKillFocus(next);
    Invalidate(FALSE);
}

} // namespace client
