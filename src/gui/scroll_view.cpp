/*
 * Scrolls a view over content larger than its window, with the window's own bars or with separate
 * sibling bars. SetScrollSizes and OnSize lead to UpdateBars, which decides which bars are needed
 * and sets their extent. Bar messages, the wheel and easing compute a new position and end in
 * ScrollToPosition, which limits it, sets the bars and moves the window's content. The position is
 * not stored in the view but read back from the bars, so a bar must still be enabled when content
 * is scrolled back to its start.
 */
#include "gui/scroll_view.h"

#include "platform/system/system_values.h"

#include <algorithm>
#include <cstdlib>

namespace client {

namespace {

// Carries the target position in wParam and the bar in lParam.
constexpr UINT kEaseMessage = WM_USER + 98;

int PartOf(const SIZE& size, int bar)
{
    return bar == SB_HORZ ? size.cx : size.cy;
}

} // namespace

void C_Gui_ScrollView::SetScrollSizes(const SIZE& total, const SIZE& page, const SIZE& line)
{
    // A size of 0 stands for a tenth of the next larger one. A total of 1000 alone gives a page of
    // 100 and a line of 10, which is why mPage is set before mLine.
    const auto orTenth = [](LONG value, LONG whole) { return value ? value : whole / 10; };
    mTotal = total;
    mPage = {orTenth(page.cx, total.cx), orTenth(page.cy, total.cy)};
    mLine = {orTenth(line.cx, mPage.cx), orTenth(line.cy, mPage.cy)};
    // Before the window exists the sizes are only kept, and OnSize sets up the bars later.
    if (m_hWnd)
        UpdateBars();
}

bool C_Gui_ScrollView::CanScroll(int bar) const
{
    if (mSiblingBars)
        return mSiblingBars->IsEnabled(bar);
    return m_hWnd && GetStyle() & (bar == SB_HORZ ? WS_HSCROLL : WS_VSCROLL);
}

POINT C_Gui_ScrollView::GetScrollPosition() const
{
    // A disabled bar may still hold an old position, which must not shift the content.
    const auto position = [this](int bar) { return CanScroll(bar) ? GetScrollPos(bar) : 0; };
    return {position(SB_HORZ), position(SB_VERT)};
}

int C_Gui_ScrollView::GetLimit(int bar) const
{
    const SCROLLINFO info = GetBarInfo(bar);
    // nMax is the last unit, not the count: a total of 500 with a page of 200 has an nMax of 499
    // and a limit of 300.
    return CanScroll(bar) ? std::max(info.nMax - static_cast<int>(info.nPage) + 1, 0) : 0;
}

void C_Gui_ScrollView::ScrollToPosition(const POINT& position)
{
    const POINT former = GetScrollPosition();
    const int x = std::clamp<int>(position.x, 0, GetLimit(SB_HORZ));
    const int y = std::clamp<int>(position.y, 0, GetLimit(SB_VERT));
    // The content moves against the position: going from 100 to 130 shifts it by -30.
    const int dx = former.x - x;
    const int dy = former.y - y;
    if (dx == 0 && dy == 0)
        return;
    if (dx)
        SetBarPosition(SB_HORZ, x);
    if (dy)
        SetBarPosition(SB_VERT, y);
    ScrollWindow(dx, dy);
    // Reached only when the position has changed, with bars and window already moved.
    OnScrolled(dx, dy);
}

void C_Gui_ScrollView::OnScrollBy(int dx, int dy)
{
    const POINT position = GetScrollPosition();
    ScrollToPosition({position.x + dx, position.y + dy});
    // Paints the uncovered strip at once, so that quick steps in a row stay visible.
    UpdateWindow();
}

void C_Gui_ScrollView::OnPrepareDC(CDC* dc)
{
    CView::OnPrepareDC(dc);
    const POINT position = GetScrollPosition();
    // Lets drawing code use content coordinates: scrolled down by 300, a point at 320 appears at
    // 20.
    OffsetViewportOrgEx(dc->m_hDC, -position.x, -position.y, nullptr);
}

// --- The bars -------------------------------------------------------------------------------------------------------

void C_Gui_ScrollView::SetScrollBarKind(ScrollBarKind kind)
{
    // The old bars are gone before new ones are made for the same view.
    mSiblingBars.reset();
    if (kind != ScrollBarKind::Own)
        mSiblingBars = std::make_unique<C_Gui_SiblingBars>(*this, kind == ScrollBarKind::Sibling);
}

SCROLLINFO C_Gui_ScrollView::GetBarInfo(int bar) const
{
    if (mSiblingBars)
        return mSiblingBars->GetInfo(bar);
    SCROLLINFO info;
    info.fMask = SIF_ALL;
    GetScrollInfo(bar, &info);
    return info;
}

void C_Gui_ScrollView::SetBarInfo(int bar, const SCROLLINFO& info)
{
    if (mSiblingBars)
        mSiblingBars->SetInfo(bar, info);
    else
        SetScrollInfo(bar, &info);
}

void C_Gui_ScrollView::SetBarPosition(int bar, int position)
{
    SCROLLINFO info;
    info.fMask = SIF_POS;
    info.nPos = position;
    SetBarInfo(bar, info);
}

void C_Gui_ScrollView::SetBarExtent(int bar, int total, int page)
{
    SCROLLINFO info;
    // The position is left out of the mask, so UpdateBars has to bring it into the new range
    // beforehand.
    info.fMask = SIF_RANGE | SIF_PAGE;
    info.nMax = std::max(total - 1, 0);
    info.nPage = static_cast<UINT>(std::max(page, 0)); // the bars may take more than all the room
    SetBarInfo(bar, info);
}

void C_Gui_ScrollView::EnableBar(int bar, bool on)
{
    if (mSiblingBars)
        mSiblingBars->Enable(bar, on);
    else
        ShowScrollBar(static_cast<UINT>(bar), on);
}

// A bar takes room from the other direction, which may then need one too.
void C_Gui_ScrollView::UpdateBars()
{
    // Showing or hiding a window's own bar changes the client area and so calls OnSize, which
    // would start this again halfway through.
    if (mbUpdating)
        return;
    mbUpdating = true;
    const CRect client = ClientRect();
    // Bars that lie over the view take no room from it.
    const int thickness[] = {mSiblingBars ? 0 : GetSystemMetrics(SM_CYHSCROLL),
                             mSiblingBars ? 0 : GetSystemMetrics(SM_CXVSCROLL)};
    // Adding the bars that are shown now gives the room without bars, so the result does not
    // depend on the present state.
    const int width = client.Width() + (CanScroll(SB_VERT) ? thickness[SB_VERT] : 0);
    const int height = client.Height() + (CanScroll(SB_HORZ) ? thickness[SB_HORZ] : 0);
    bool needsHorizontal = mTotal.cx > width;
    const bool needsVertical = mTotal.cy > height - (needsHorizontal ? thickness[SB_HORZ] : 0);
    // Take room of 400 by 300, bars of 17 and content of 390 by 500. The width fits at first, but
    // the vertical bar leaves 383, so both bars are needed. No third check is necessary, since a
    // horizontal bar can be added here only if the vertical one is needed already.
    needsHorizontal = mTotal.cx > width - (needsVertical ? thickness[SB_VERT] : 0);

    // Content that fits again goes back to its start before its bar is hidden.
    const POINT position = GetScrollPosition();
    ScrollToPosition({needsHorizontal ? position.x : 0, needsVertical ? position.y : 0});
    const int pageWidth = width - (needsVertical ? thickness[SB_VERT] : 0);
    const int pageHeight = height - (needsHorizontal ? thickness[SB_HORZ] : 0);
    // Comes after the scrolling above: once a bar is off, its position reads as 0 and the content
    // would stay shifted.
    EnableBar(SB_HORZ, needsHorizontal);
    EnableBar(SB_VERT, needsVertical);
    // If the page has grown, the content moves back before the extent is set, because the system
    // would correct the bar's position without moving the content. At 800 of 1000, a page of 400
    // leads back to 600.
    if (needsHorizontal) {
        ScrollToPosition({std::min<LONG>(position.x, std::max<LONG>(mTotal.cx - pageWidth, 0)), GetScrollPosition().y});
        SetBarExtent(SB_HORZ, mTotal.cx, pageWidth);
    }
    if (needsVertical) {
        ScrollToPosition(
            {GetScrollPosition().x, std::min<LONG>(position.y, std::max<LONG>(mTotal.cy - pageHeight, 0))});
        SetBarExtent(SB_VERT, mTotal.cy, pageHeight);
    }
    mbUpdating = false;
}

void C_Gui_ScrollView::OnSize(UINT type, int cx, int cy)
{
    CView::OnSize(type, cx, cy);
    // Without a total size there is nothing to scroll.
    if (mTotal.cx || mTotal.cy)
        UpdateBars();
    if (mSiblingBars)
        mSiblingBars->Place();
}

void C_Gui_ScrollView::OnMove(int x, int y)
{
    CView::OnMove(x, y);
    if (mSiblingBars)
        mSiblingBars->Place();
}

void C_Gui_ScrollView::OnDestroy()
{
    // The anchor and the bars were made for this view, so they end while its window still exists.
    mAnchor.reset();
    if (mSiblingBars)
        mSiblingBars->Destroy();
    CView::OnDestroy();
}

// --- Scrolling ------------------------------------------------------------------------------------------------------

void C_Gui_ScrollView::ScrollBar(int bar, UINT code)
{
    if (!CanScroll(bar))
        return;
    POINT target = GetScrollPosition();
    // A reference into target, so that the cases change one direction and leave the other.
    LONG& value = bar == SB_HORZ ? target.x : target.y;
    switch (code) {
    case SB_LINEUP: value -= PartOf(mLine, bar); break;
    case SB_LINEDOWN: value += PartOf(mLine, bar); break;
    case SB_PAGEUP: value -= PartOf(mPage, bar); break;
    case SB_PAGEDOWN: value += PartOf(mPage, bar); break;
    case SB_THUMBTRACK: value = GetBarInfo(bar).nTrackPos; break; // the message has room for 16 bits only
    case SB_TOP: value = 0; break;
    // ScrollToPosition cuts this down to the limit, as it does with values below 0.
    case SB_BOTTOM: value = INT32_MAX; break;
    // The end of a drag needs no step, since SB_THUMBTRACK has already brought the view there.
    default: return;
    }
    // Positions are not negative, so -1 matches no target and an easing message still in the queue
    // does nothing.
    mEaseTarget[bar] = -1;
    ScrollToPosition(target);
    UpdateWindow();
}

void C_Gui_ScrollView::OnHScroll(UINT code, UINT, CWnd* bar)
{
    if (IsOwnBar(bar))
        ScrollBar(SB_HORZ, code);
}

void C_Gui_ScrollView::OnVScroll(UINT code, UINT, CWnd* bar)
{
    if (IsOwnBar(bar))
        ScrollBar(SB_VERT, code);
}

BOOL C_Gui_ScrollView::OnMouseWheel(UINT flags, SHORT delta, CPoint point)
{
    constexpr int kNotch = 120;
    constexpr UINT kPages = 0xFFFFFFFF;
    // The wheel scrolls sideways when there is no vertical bar to use.
    const int bar = CanScroll(SB_VERT) ? SB_VERT : SB_HORZ;
    if (flags & (MK_SHIFT | MK_CONTROL) || !CanScroll(bar))
        return CView::OnMouseWheel(flags, delta, point);
    // Stays at 3 if the system gives no value.
    UINT lines = 3;
    SystemParametersInfo(SPI_GETWHEELSCROLLLINES, 0, &lines, 0);
    const int page = PartOf(mPage, bar);
    int distance = delta > 0 ? -page : page;
    // Turning the wheel forward gives a positive delta and scrolls up. One notch of 120 with 3
    // lines of 20 moves by -60; partial notches move by their share, and no message moves further
    // than a page.
    if (lines != kPages)
        distance = std::clamp(-delta * static_cast<int>(lines) * PartOf(mLine, bar) / kNotch, -page, page);
    OnScrollBy(bar == SB_HORZ ? distance : 0, bar == SB_VERT ? distance : 0);
    return TRUE;
}

void C_Gui_ScrollView::OnMButtonDown(UINT flags, CPoint point)
{
    // Kept in a local until Start succeeds, so a refused press leaves mAnchor as it is.
    auto anchor = std::make_unique<C_Gui_MouseAnchor>(*this);
    ClientToScreen(&point);
    if (flags & (MK_SHIFT | MK_CONTROL) || !anchor->Start(point))
        CView::OnMButtonDown(flags, point);
    else
        mAnchor = std::move(anchor);
}

BOOL C_Gui_ScrollView::PreTranslateMessage(MSG* message)
{
    // Any key ends a running anchor, and the key then takes its normal way.
    if (message->message == WM_KEYDOWN || message->message == WM_SYSKEYDOWN)
        C_Gui_MouseAnchor::EndRunning();
    return CView::PreTranslateMessage(message);
}

// --- Easing ---------------------------------------------------------------------------------------------------------

void C_Gui_ScrollView::EaseTo(int bar, int position)
{
    mEaseTarget[bar] = position;
    // Each step is a message of its own, so other input is handled between the steps.
    PostMessage(kEaseMessage, static_cast<WPARAM>(position), bar);
}

void C_Gui_ScrollView::EaseStep(int bar, int target)
{
    const int current = GetScrollPos(bar);
    const int rest = target - current;
    // A newer target or a use of the bar has replaced this one, so its chain of messages ends
    // here.
    if (rest == 0 || target != mEaseTarget[bar])
        return;
    // A tenth of the rest makes the movement slow down: from 0 to 100 it goes by 10, 9, 8 and so
    // on. The minimum of 1 lets it arrive when the rest is below 10.
    const int step = std::max(std::abs(rest) / 10, 1);
    const int move = rest > 0 ? step : -step;
    OnScrollBy(bar == SB_HORZ ? move : 0, bar == SB_VERT ? move : 0);
    // A target beyond the limit is never reached. Stopping when nothing moved keeps the messages
    // from going on forever.
    if (GetScrollPos(bar) != current)
        EaseTo(bar, target);
}

LRESULT C_Gui_ScrollView::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    if (message != kEaseMessage)
        return CView::WindowProc(message, wParam, lParam);
    EaseStep(static_cast<int>(lParam), static_cast<int>(wParam));
    return 0;
}

} // namespace client
