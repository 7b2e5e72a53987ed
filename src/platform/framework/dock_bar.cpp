// The edges of a frame: which bars are docked there, how they share the space, and how the user changes that.
#include "platform/draw/scaled.h"
#include "platform/framework/docking.h"
#include "platform/system/system_values.h"

#include <algorithm>
#include <cstdlib>
#include <numeric>

namespace platform {

namespace {

constexpr ScreenLength kBorder{5};
constexpr ScreenLength kLeast{40}; // pixels of a bar, and of what stays of the frame's own content

constexpr DWORD kSides[] = {CBRS_ALIGN_TOP, CBRS_ALIGN_LEFT, CBRS_ALIGN_RIGHT, CBRS_ALIGN_BOTTOM};

int IdOf(DWORD side)
{
    return CDockBar::kFirstId + static_cast<int>(std::ranges::find(kSides, side) - kSides);
}

DWORD OppositeOf(DWORD side)
{
    switch (side) {
    case CBRS_ALIGN_TOP: return CBRS_ALIGN_BOTTOM;
    case CBRS_ALIGN_LEFT: return CBRS_ALIGN_RIGHT;
    case CBRS_ALIGN_RIGHT: return CBRS_ALIGN_LEFT;
    default: return CBRS_ALIGN_TOP;
    }
}

// Returns the stripe along one edge of a rectangle.
CRect StripeAt(DWORD side, const CRect& rect, int thickness)
{
    switch (side) {
    case CBRS_ALIGN_TOP: return {rect.left, rect.top, rect.right, rect.top + thickness};
    case CBRS_ALIGN_LEFT: return {rect.left, rect.top, rect.left + thickness, rect.bottom};
    case CBRS_ALIGN_RIGHT: return {rect.right - thickness, rect.top, rect.right, rect.bottom};
    default: return {rect.left, rect.bottom - thickness, rect.right, rect.bottom};
    }
}

} // namespace

// --- The bars at an edge --------------------------------------------------------------------------------------------

CDockBar* CDockBar::Find(const CFrameWnd& frame, DWORD side)
{
    return dynamic_cast<CDockBar*>(CWnd::FromHandlePermanent(platform::GetDlgItem(frame.m_hWnd, IdOf(side))));
}

CDockBar& CDockBar::Get(CFrameWnd& frame, DWORD side)
{
    if (CDockBar* bar = Find(frame, side))
        return *bar;
    auto* bar = new CDockBar(side);
    bar->SetBarStyle(side);
    bar->Create(nullptr, nullptr, WS_CLIPCHILDREN | WS_CLIPSIBLINGS, {}, &frame, IdOf(side));
    // A frame places its bars in the order of its windows. The dock bars must be behind the toolbars and in this order,
    // so that the upper and the lower one get the full width.
    for (const DWORD next : {CBRS_ALIGN_TOP, CBRS_ALIGN_BOTTOM, CBRS_ALIGN_LEFT, CBRS_ALIGN_RIGHT}) {
        if (CDockBar* other = Find(frame, next))
            other->SetWindowPos(HWND_BOTTOM, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    }
    return *bar;
}

void CDockBar::Insert(CSizingControlBar& bar, int index)
{
    const auto former = std::ranges::find(mBars, &bar);
    if (former != mBars.end()) {
        if (former - mBars.begin() < index)
            --index;
        mBars.erase(former);
    }
    const int count = static_cast<int>(mBars.size());
    mBars.insert(mBars.begin() + (index < 0 ? count : std::min(index, count)), &bar);
}

void CDockBar::Remove(CSizingControlBar& bar)
{
    std::erase(mBars, &bar);
}

void CDockBar::Refresh()
{
    ShowWindow(GetShownBars().empty() ? SW_HIDE : SW_SHOWNA);
    GetParentFrame()->RecalcLayout();
    PlaceBars();
}

std::vector<CSizingControlBar*> CDockBar::GetShownBars() const
{
    std::vector<CSizingControlBar*> shown;
    std::ranges::copy_if(mBars, std::back_inserter(shown), [](const CSizingControlBar* bar) { return bar->mbShown; });
    return shown;
}

// --- Places ---------------------------------------------------------------------------------------------------------

int CDockBar::GetWantedThickness() const
{
    int thickness = 0;
    for (CSizingControlBar* bar : GetShownBars()) {
        const int chrome = IsHorizontal() ? bar->CaptionRect().bottom + 1 : 2;
        thickness = std::max(thickness, bar->RoomAt(IsHorizontal()).thickness + chrome);
    }
    return thickness + kBorder;
}

CSize CDockBar::CalcFixedLayout(BOOL, BOOL)
{
    const CFrameWnd& frame = *GetParentFrame();
    const CRect client = frame.ClientRect();
    const CDockBar* opposite = Find(frame, OppositeOf(mSide));
    const int others = (opposite && opposite->IsVisible() ? opposite->GetWantedThickness() : 0) + kLeast;
    const int room = (IsHorizontal() ? client.Height() : client.Width()) - others;
    const int thickness = std::min(GetWantedThickness(), std::max<int>(room, kLeast));
    return {thickness, thickness};
}

CRect CDockBar::GetInsets(const CFrameWnd& frame)
{
    const auto thicknessAt = [&frame](DWORD side) {
        CDockBar* bar = Find(frame, side);
        return bar && bar->IsVisible() ? bar->CalcFixedLayout(TRUE, bar->IsHorizontal()).cx : 0;
    };
    return {thicknessAt(CBRS_ALIGN_LEFT), thicknessAt(CBRS_ALIGN_TOP), thicknessAt(CBRS_ALIGN_RIGHT),
            thicknessAt(CBRS_ALIGN_BOTTOM)};
}

CRect CDockBar::GetInnerRoom() const
{
    const CRect client = ClientRect();
    const int thickness = (IsHorizontal() ? client.Height() : client.Width()) - kBorder;
    return StripeAt(mSide, client, std::max(thickness, 0));
}

// The bars share the space in proportion to the lengths that they want.
void CDockBar::PlaceBars()
{
    const std::vector<CSizingControlBar*> shown = GetShownBars();
    if (shown.empty())
        return;
    const CRect room = GetInnerRoom();
    const int whole = IsHorizontal() ? room.Width() : room.Height();
    int free = std::max(whole - kBorder * (static_cast<int>(shown.size()) - 1), 0);
    int64_t wanted = std::accumulate(shown.begin(), shown.end(), int64_t{0}, [this](int64_t sum, auto* bar) {
        return sum + bar->RoomAt(IsHorizontal()).length;
    });
    CRect rect = room;
    for (CSizingControlBar* bar : shown) {
        const int own = bar->RoomAt(IsHorizontal()).length;
        const int length = wanted > 0 ? static_cast<int>(int64_t{free} * own / wanted) : 0;
        free -= length;
        wanted -= own;
        (IsHorizontal() ? rect.right : rect.bottom) = (IsHorizontal() ? rect.left : rect.top) + length;
        bar->MoveWindow(rect);
        (IsHorizontal() ? rect.left : rect.top) += length + kBorder;
    }
}

void CDockBar::OnSize(UINT type, int cx, int cy)
{
    CControlBar::OnSize(type, cx, cy);
    PlaceBars();
}

BOOL CDockBar::OnEraseBkgnd(CDC* dc)
{
    dc->FillRect(ClientRect(), GetSysColorBrush(COLOR_BTNFACE));
    return TRUE;
}

int CDockBar::GetIndexAt(CPoint onScreen) const
{
    const auto isBefore = [&](const CSizingControlBar* bar) {
        const CPoint middle = bar->WindowRect().CenterPoint();
        return bar->mbShown && (IsHorizontal() ? middle.x < onScreen.x : middle.y < onScreen.y);
    };
    return static_cast<int>(std::ranges::find_if_not(mBars, isBefore) - mBars.begin());
}

CDockBar::Place CDockBar::FindPlace(const CFrameWnd& frame, CSizingControlBar& bar, CPoint point)
{
    constexpr ScreenLength kNear{30}; // pixels inside the edge
    constexpr ScreenLength kBeyond{12};
    CRect area;
    if (const HWND pane = platform::GetDlgItem(frame.m_hWnd, kFirstPane))
        platform::GetWindowRect(pane, &area);
    for (const DWORD side : kSides) {
        const CDockBar* there = Find(frame, side);
        if (!there || !there->IsVisible())
            continue;
        const CRect rect = there->WindowRect();
        if (bar.GetDockingSides() & side && rect.PtInRect(point))
            return {side, there->GetIndexAt(point), rect};
        area.UnionRect(area, rect);
    }
    CRect reach = area;
    reach.InflateRect(kBeyond, kBeyond);
    if (!reach.PtInRect(point))
        return {};
    const int distances[] = {point.y - area.top, point.x - area.left, area.right - point.x, area.bottom - point.y};
    int nearest = kNear;
    Place place;
    for (size_t i = 0; i < std::size(kSides); ++i) {
        if (!(bar.GetDockingSides() & kSides[i]) || distances[i] >= nearest)
            continue;
        nearest = distances[i];
        const CDockBar* there = Find(frame, kSides[i]);
        if (there && there->IsVisible()) {
            place = {kSides[i], there->GetIndexAt(point), there->WindowRect()};
            continue;
        }
        const bool horizontal = kSides[i] & (CBRS_ALIGN_TOP | CBRS_ALIGN_BOTTOM);
        const int thickness = bar.RoomAt(horizontal).thickness;
        place = {kSides[i], 0,
                 StripeAt(kSides[i], area, std::min(thickness, (horizontal ? area.Height() : area.Width()) / 2))};
    }
    return place;
}

// --- Borders --------------------------------------------------------------------------------------------------------

int CDockBar::FindBorder(CPoint point) const
{
    const std::vector<CSizingControlBar*> shown = GetShownBars();
    const int last = static_cast<int>(shown.size()) - 1;
    if (!GetInnerRoom().PtInRect(point))
        return last;
    ClientToScreen(&point);
    for (int i = 0; i < last; ++i) {
        const CRect bar = shown[static_cast<size_t>(i)]->WindowRect();
        const int beyond = IsHorizontal() ? point.x - bar.right : point.y - bar.bottom;
        if (beyond >= 0 && beyond < kBorder)
            return i;
    }
    return -1;
}

BOOL CDockBar::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    CPoint point;
    GetCursorPos(&point);
    ScreenToClient(&point);
    const int border = window == this && hitTest == HTCLIENT ? FindBorder(point) : -1;
    if (border < 0)
        return CControlBar::OnSetCursor(window, hitTest, message);
    const bool isInner = border + 1 == static_cast<int>(GetShownBars().size());
    SetCursor(LoadCursor(0, IsHorizontal() == isInner ? IDC_SIZENS : IDC_SIZEWE));
    return TRUE;
}

void CDockBar::OnLButtonDown(UINT, CPoint point)
{
    const std::vector<CSizingControlBar*> shown = GetShownBars();
    const int border = FindBorder(point);
    if (border < 0)
        return;
    // Each bar keeps its present length, so that the drag only changes the two bars beside the border.
    for (CSizingControlBar* bar : shown) {
        const CRect rect = bar->WindowRect();
        bar->RoomAt(IsHorizontal()).length = IsHorizontal() ? rect.Width() : rect.Height();
    }
    mDragged = border;
    mGrabbed = point;
    ClientToScreen(&mGrabbed);
    const bool isInner = border + 1 == static_cast<int>(shown.size());
    const CRect client = ClientRect();
    mStart = !isInner         ? shown[static_cast<size_t>(border)]->RoomAt(IsHorizontal()).length
             : IsHorizontal() ? client.Height()
                              : client.Width();
    SetCapture();
}

void CDockBar::OnMouseMove(UINT, CPoint point)
{
    ClientToScreen(&point);
    MoveBorder(point - mGrabbed);
}

void CDockBar::MoveBorder(CSize moved)
{
    const std::vector<CSizingControlBar*> shown = GetShownBars();
    if (mDragged < 0 || mDragged >= static_cast<int>(shown.size()))
        return;
    if (mDragged + 1 < static_cast<int>(shown.size())) {
        int& before = shown[static_cast<size_t>(mDragged)]->RoomAt(IsHorizontal()).length;
        int& behind = shown[static_cast<size_t>(mDragged) + 1]->RoomAt(IsHorizontal()).length;
        const int both = before + behind;
        before = std::clamp(mStart + (IsHorizontal() ? moved.cx : moved.cy), std::min<int>(kLeast, both / 2),
                            std::max(both - kLeast, both / 2));
        behind = both - before;
        PlaceBars();
        return;
    }
    const bool growsBackwards = mSide & (CBRS_ALIGN_RIGHT | CBRS_ALIGN_BOTTOM);
    const int outwards = IsHorizontal() ? moved.cy : moved.cx;
    const int wanted = std::max<int>(mStart + (growsBackwards ? -outwards : outwards), kLeast);
    for (CSizingControlBar* bar : shown)
        bar->RoomAt(IsHorizontal()).thickness = wanted - kBorder - (IsHorizontal() ? bar->CaptionRect().bottom + 1 : 2);
    GetParentFrame()->RecalcLayout();
}

void CDockBar::OnLButtonUp(UINT, CPoint)
{
    if (std::exchange(mDragged, -1) < 0)
        return;
    ReleaseCapture();
    for (CSizingControlBar* bar : GetShownBars())
        bar->OnUserPlaced();
}

void CDockBar::OnCaptureChanged(CWnd* next)
{
    MoveBorder({}); // the user has given the drag up
    mDragged = -1;
    CControlBar::OnCaptureChanged(next);
}

} // namespace platform
