#include "gui/sibling_bars.h"

#include "gui/scroll_view.h"

#include "platform/system/system_values.h"

#include <algorithm>
#include <vector>

namespace client {

namespace {

// The square where two bars meet.
class Corner : public CWnd
{
    BOOL OnEraseBkgnd(CDC* dc) override
    {
        const CRect client = ClientRect();
        return platform::FillRect(dc->m_hDC, &client, GetSysColorBrush(COLOR_BTNFACE)) != 0;
    }
};

} // namespace

void C_Gui_SiblingBars::Enable(int bar, bool on)
{
    S_Side& side = mSides[static_cast<size_t>(bar)];
    if (std::exchange(side.isEnabled, on) == on)
        return;
    if (!on)
        side.info.nPos = 0;
    if (mbMouseOver)
        Show(true);
}

SCROLLINFO C_Gui_SiblingBars::GetInfo(int bar) const
{
    const S_Side& side = mSides[static_cast<size_t>(bar)];
    SCROLLINFO info = side.info;
    info.nTrackPos = info.nPos;
    if (side.window && side.window->m_hWnd) {
        SCROLLINFO shown;
        shown.fMask = SIF_TRACKPOS;
        platform::GetScrollInfo(side.window->m_hWnd, SB_CTL, &shown);
        info.nTrackPos = shown.nTrackPos;
    }
    return info;
}

void C_Gui_SiblingBars::SetInfo(int bar, const SCROLLINFO& info)
{
    S_Side& side = mSides[static_cast<size_t>(bar)];
    if (info.fMask & SIF_RANGE) {
        side.info.nMin = info.nMin;
        side.info.nMax = info.nMax;
    }
    if (info.fMask & SIF_PAGE)
        side.info.nPage = info.nPage;
    if (info.fMask & SIF_POS)
        side.info.nPos = info.nPos;
    if (side.window && side.window->m_hWnd)
        platform::SetScrollInfo(side.window->m_hWnd, SB_CTL, &info, TRUE);
}

bool C_Gui_SiblingBars::Owns(const CWnd* window) const
{
    return window && (window == mCorner.get() || std::ranges::any_of(mSides, [window](const S_Side& side) {
                          return side.window.get() == window;
                      }));
}

// --- The windows ----------------------------------------------------------------------------------------------------

void C_Gui_SiblingBars::CreateBar(int bar)
{
    S_Side& side = mSides[static_cast<size_t>(bar)];
    if (!side.window)
        side.window = std::make_unique<C_Gui__SnapshotScrollbar>(bar == SB_VERT);
    if (side.window->m_hWnd || !side.window->CreateBar(platform::GetParent(mView.m_hWnd), &mView))
        return;
    side.info.fMask = SIF_RANGE | SIF_PAGE | SIF_POS;
    platform::SetScrollInfo(side.window->m_hWnd, SB_CTL, &side.info, FALSE);
}

void C_Gui_SiblingBars::Show(bool on)
{
    mbMouseOver = on;
    if (!mbShown)
        return;
    bool isEach = on;
    for (const int bar : {SB_HORZ, SB_VERT}) {
        const S_Side& side = mSides[static_cast<size_t>(bar)];
        const bool isSeen = on && side.isEnabled;
        isEach &= isSeen;
        if (isSeen)
            CreateBar(bar);
        else if (side.window && side.window->m_hWnd)
            side.window->ShowWindow(SW_HIDE);
    }
    if (isEach && !mCorner) {
        mCorner = std::make_unique<Corner>();
        mCorner->CreateEx(0, nullptr, nullptr, WS_CHILD | WS_CLIPSIBLINGS, 0, 0, 0, 0,
                          platform::GetParent(mView.m_hWnd), 0);
        mCorner->SetOwner(&mView);
    } else if (!isEach) {
        mCorner.reset();
    }
    Place();
}

void C_Gui_SiblingBars::PlaceWindow(CWnd& window, const CRect& rect)
{
    // The bars stand right above the view, and behind all windows that cover it.
    const HWND above = platform::GetWindow(mView.m_hWnd, GW_HWNDPREV);
    const UINT flags = SWP_NOACTIVATE | SWP_SHOWWINDOW | (above == window.m_hWnd ? SWP_NOZORDER : 0);
    window.SetWindowPos(above ? above : HWND_TOP, rect.left, rect.top, rect.Width(), rect.Height(), flags);
}

void C_Gui_SiblingBars::Place()
{
    if (!mbMouseOver || !mbShown)
        return;
    CRect view = mView.WindowRect();
    MapWindowPoints(0, platform::GetParent(mView.m_hWnd), &view);
    const int thickness = GetSystemMetrics(SM_CXVSCROLL);
    const CPoint inner(view.right - thickness, view.bottom - thickness);
    const bool isEach = IsEnabled(SB_HORZ) && IsEnabled(SB_VERT);
    if (IsEnabled(SB_HORZ))
        PlaceWindow(*mSides[SB_HORZ].window, {view.left, inner.y, isEach ? inner.x : view.right, view.bottom});
    if (IsEnabled(SB_VERT))
        PlaceWindow(*mSides[SB_VERT].window, {inner.x, view.top, view.right, isEach ? inner.y : view.bottom});
    if (mCorner)
        PlaceWindow(*mCorner, {inner.x, inner.y, view.right, view.bottom});
}

void C_Gui_SiblingBars::Destroy()
{
    mbMouseOver = false;
    for (S_Side& side : mSides) {
        if (side.window && side.window->m_hWnd)
            side.window->DestroyWindow();
    }
    mCorner.reset();
}

// --- Showing and hiding ---------------------------------------------------------------------------------------------

void C_Gui_SiblingBars::FollowMouse()
{
    static thread_local std::vector<HWND> hovered;
    if (GetKeyState(VK_LBUTTON) < 0)
        return; // the user may be dragging a thumb
    POINT cursor;
    const HWND under = GetCursorPos(&cursor) ? WindowFromPoint(cursor) : 0;
    std::vector<HWND> now;
    for (HWND window = under; window; window = platform::GetParent(window)) {
        CWnd* object = CWnd::FromHandlePermanent(window);
        auto* view = dynamic_cast<C_Gui_ScrollView*>(object);
        if (auto* owner = object ? dynamic_cast<C_Gui_ScrollView*>(object->GetOwner()) : nullptr;
            !view && owner && owner->GetSiblingBars() && owner->GetSiblingBars()->Owns(object))
            view = owner;
        if (view && view->GetSiblingBars())
            now.push_back(view->m_hWnd);
    }
    const auto show = [](HWND window, bool on) {
        auto* view = dynamic_cast<C_Gui_ScrollView*>(CWnd::FromHandlePermanent(window));
        C_Gui_SiblingBars* bars = view ? view->GetSiblingBars() : nullptr;
        if (bars && bars->mbMouseOver != on)
            bars->Show(on);
    };
    for (const HWND window : hovered) {
        if (std::ranges::find(now, window) == now.end())
            show(window, false);
    }
    for (const HWND window : now)
        show(window, true);
    hovered = std::move(now);
    if (hovered.empty())
        return;
    // Once the mouse is outside of all windows, only WM_MOUSELEAVE tells of it.
    AwaitMouseLeave(under);
}

} // namespace client
