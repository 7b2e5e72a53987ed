#include "forms/containers/grid_panel.h"

#include "forms/layout/geometry.h"

#include "base/records/buffer.h"
#include "forms/form.h"

#include "platform/system/system_values.h"

namespace client {

namespace {

enum GridAttribute : uint32_t {
    kInColumns = 0x1000,
    kRowsCentre = 0x2000, // elements in the middle of their row, or at its lower end
    kRowsBottom = 0x4000,
    kColumnsCentre = 0x40,
    kColumnsRight = 0x80,
};

constexpr int32_t kGridFrame = 4;

constexpr Axis Across(Axis axis)
{
    return axis == kHorizontal ? kVertical : kHorizontal;
}

} // namespace

// --- Records --------------------------------------------------------------------------------------------------------

void C_Feme_GridPanel::Complete(C_Buffer& reader)
{
    C_Feme_Panel::Complete(reader);
    ReadSpacing(reader);
}

uint32_t C_Feme_GridPanel::ApplyServerUpdate(C_Buffer& reader)
{
    const uint32_t groups = C_Feme_Panel::ApplyServerUpdate(reader);
    if (groups == kAllGroups) {
        ReadSpacing(reader);
        InvalidateLayout();
    }
    return groups;
}

void C_Feme_GridPanel::ReadSpacing(C_Buffer& reader)
{
    constexpr int32_t kWidest = 255;
    ReadInsets(reader, since::kGridInsets);
    for (int32_t& spacing : mSpacing) {
        reader.ReadInt32(spacing);
        spacing = std::min(spacing, kWidest);
    }
}

// --- Layout ---------------------------------------------------------------------------------------------------------

Axis C_Feme_GridPanel::GetFlow() const
{
    return mAttributeWord & kInColumns ? kVertical : kHorizontal;
}

int32_t C_Feme_GridPanel::GetRoom()
{
    constexpr int32_t kWithoutSize = 800;
    const Axis flow = GetFlow();
    const C_Client__MskAlignment* anchoring = GetAnchoring();
    int32_t room = 0;
    if (anchoring && anchoring->HasContentEdge(flow)) {
        const int32_t most = anchoring->GetMaximum(flow);
        room = std::max(most == -1 ? INT32_MAX : most, anchoring->GetMinimum(flow));
    } else {
        CalcBorder(*this, NearEdge(flow));
        CalcBorder(*this, FarEdge(flow));
        room = CalcSize(*this, flow);
    }
    if (room <= 0)
        room = kWithoutSize;
    room -= HasFrameStyle() ? kGridFrame : 0;
    const DWORD barAcross = flow == kHorizontal ? WS_VSCROLL : WS_HSCROLL;
    const bool losesRoom = !mbIgnoresBars && (C_Fe_ScrollView::GetStyle() & barAcross);
    return losesRoom ? room - GetSystemMetrics(SM_CXVSCROLL) : room;
}

// Nested grids are measured from the inside out. Their content is laid out only once, when their places are known.
static thread_local int measuring = 0;

// The size of an element that does not depend on its content. It may grow with the panel.
static int32_t GetOwnSize(const C_Client__Element& element, Edge farEdge, int32_t growth)
{
    const bool grows = element.GetEdgeMode(farEdge) == kModeBottomRight &&
                       element.GetEdgeMode(Opposite(farEdge)) != kModeBottomRight; // else the element only moves
    return std::max(element.GetServerRect()[farEdge] + (grows ? growth : 0), 0);
}

// Measures each child as if it stood alone in the corner: the server's places do not count here.
void C_Feme_GridPanel::MeasureChildren()
{
    const S_PanelLayoutData& data = GetLayoutData();
    int32_t growth[2]; // none if the panel takes its size from its elements
    for (const Axis axis : {kHorizontal, kVertical})
        growth[axis] = GetAnchoring() && GetAnchoring()->HasContentEdge(axis) ? 0 : data.delta[axis];
    ++measuring;
    for (C_Client__Element* child : GetChildren()) {
        S_ElementLayout& layout = child->GetLayout();
        layout.Reset(false);
        layout.SetDone(kLeft, 0);
        layout.SetDone(kTop, 0);
        for (const Edge edge : {kRight, kBottom}) {
            const EdgeMode mode = child->GetEdgeMode(edge);
            if (mode == kModeTopLeft || mode == kModeBottomRight || mode == kModeFix)
                layout.SetDone(edge, GetOwnSize(*child, edge, growth[AxisOf(edge)]));
        }
        CalcElementGeometry(*this, *child, true, true, nullptr);
    }
    --measuring;
}

void C_Feme_GridPanel::PlaceChildren()
{
    const Axis flow = GetFlow();
    const Axis across = Across(flow);
    const S_Rect4 none;
    const S_Rect4& insets = GetInsets() ? *GetInsets() : none;
    const int32_t nearInset[] = {insets.left, insets.top};
    const int32_t farInset[] = {insets.right, insets.bottom};
    const int64_t room = int64_t{GetRoom()} - farInset[flow];

    mLines = {{0, 0}}; // the panel shows its first line while it is scrolled to the inset above it
    int32_t position = nearInset[flow];
    int32_t offset = nearInset[across];
    int32_t thickness = 0;
    int32_t farthest[2] = {};
    const Children& children = GetChildren();
    for (int32_t i = 0; i < children.GetCount(); ++i) {
        S_ElementLayout& layout = children[i]->GetLayout();
        const int32_t size[] = {layout.Size(kHorizontal), layout.Size(kVertical)};
        if (i > mLines.back().firstChild && int64_t{position} + size[flow] > room) {
            AlignLine(mLines.back().firstChild, i, thickness);
            offset += thickness + mSpacing[across];
            mLines.push_back({offset, i});
            position = nearInset[flow];
            thickness = 0;
        }
        int32_t start[2];
        start[flow] = position;
        start[across] = offset;
        layout.SetRect({start[0], start[1], start[0] + size[0], start[1] + size[1]});
        thickness = std::max(thickness, size[across]);
        for (const Axis axis : {kHorizontal, kVertical})
            farthest[axis] = std::max(farthest[axis], start[axis] + size[axis]);
        position += size[flow] + mSpacing[flow];
    }
    AlignLine(mLines.back().firstChild, children.GetCount(), thickness);
    for (const Axis axis : {kHorizontal, kVertical})
        mContent[axis] = farthest[axis] + farInset[axis];
}

void C_Feme_GridPanel::AlignLine(int32_t first, int32_t last, int32_t thickness)
{
    const Axis across = Across(GetFlow());
    const bool centres = mAttributeWord & (across == kVertical ? kRowsCentre : kColumnsCentre);
    const bool toFarSide = mAttributeWord & (across == kVertical ? kRowsBottom : kColumnsRight);
    if (!centres && !toFarSide)
        return;
    for (int32_t i = first; i < last; ++i) {
        S_ElementLayout& layout = GetChildren()[i]->GetLayout();
        const int32_t space = thickness - layout.Size(across);
        const int32_t shift = centres ? space / 2 : space;
        layout.border[NearEdge(across)] += shift;
        layout.border[FarEdge(across)] += shift;
    }
}

void C_Feme_GridPanel::LayoutGridCells(bool withScrollBars, bool force)
{
    const C_Client__Controller* controller = GetController();
    if (!controller || controller->IsClosing() || GetForm()->IsDetached() || mbPlacing || !(force || IsShown()))
        return;
    mbPlacing = true;
    // Scroll bars take room from the content, which may then need other bars. Content that needs bars only while it has
    // none keeps them.
    constexpr int kFreePasses = 2; // an even number: otherwise two states would take turns
    constexpr DWORD kBars = WS_HSCROLL | WS_VSCROLL;
    const S_ElementLayout own = GetLayout();
    const bool hasBars = withScrollBars && m_hWnd && own.AllEdgesDone() && C_Fe_ScrollView::GetStyle() & kBars;
    for (int pass = hasBars ? -1 : 0;; ++pass) {
        mbIgnoresBars = pass < 0; // elements that do not fit beside the bars may fit without them
        mContent[kHorizontal] = mContent[kVertical] = 0;
        MeasureChildren();
        PlaceChildren();
        // While the content was measured, the panel's own size may have been worked out without it. That result is
        // dropped.
        if (!own.AllEdgesDone())
            GetLayout() = own;
        const DWORD bars = C_Fe_ScrollView::GetStyle() & kBars;
        const SIZE extent{mContent[kHorizontal], mContent[kVertical]};
        if (std::exchange(mbIgnoresBars, false) && NeedsScrollBars(*this, extent))
            continue;
        SetPanelContentSize(extent);
        if (!withScrollBars || !m_hWnd || !GetLayout().AllEdgesDone() || (bars && pass >= kFreePasses))
            break;
        AdjustScrollSizes(extent);
        if ((C_Fe_ScrollView::GetStyle() & kBars) == bars)
            break;
    }
    const POINT scroll = GetPanelScrollPosition();
    for (C_Client__Element* child : GetChildren()) {
        const S_Rect4 rect = child->GetLayout().GetRect();
        child->SetWindowRect(
            {rect.left - scroll.x, rect.top - scroll.y, rect.right - scroll.x, rect.bottom - scroll.y});
    }
    if (!measuring && GetLayout().AllEdgesDone())
        UpdateChildren(force);
    mbPlacing = false;
}

void C_Feme_GridPanel::RecalcLayout(bool adjustScrollSizes, bool includeHidden)
{
    LayoutGridCells(adjustScrollSizes, includeHidden);
}

// Whether a scroll bar across the flow is needed. A panel that grows with its elements needs none.
bool C_Feme_GridPanel::NeedsScrollBar()
{
    const Axis across = Across(GetFlow());
    if (GetAnchoring() && GetAnchoring()->HasContentEdge(across))
        return false;
    CalcBorder(*this, NearEdge(across));
    CalcBorder(*this, FarEdge(across));
    return mContent[across] + (HasFrameStyle() ? kGridFrame : 0) > CalcSize(*this, across) + 1;
}

bool C_Feme_GridPanel::MeasureContent(const S_AskedSize& asked, int32_t& width, int32_t& height)
{
    const bool wanted[] = {asked.horizontal, asked.vertical};
    int32_t size[2] = {};
    for (const Axis axis : {kHorizontal, kVertical}) {
        if (!wanted[axis])
            continue;
        size[axis] = mContent[axis] + (HasFrameStyle() ? kGridFrame : 0);
        if (axis == GetFlow() && NeedsScrollBar())
            size[axis] += GetSystemMetrics(SM_CXVSCROLL) + 1;
        ClampContentSize(*this, axis, size[axis]);
        GetLayout().contentSize[axis] = size[axis];
        GetLayout().isSizeKnown[axis] = true;
    }
    width = size[kHorizontal];
    height = size[kVertical];
    return true;
}

// --- Scrolling ------------------------------------------------------------------------------------------------------

// The server fills the lines that come into view, so it is told which one is the first now.
void C_Feme_GridPanel::ReportLineAt(int32_t position)
{
    int32_t line = -1;
    for (const S_Line& entry : mLines)
        line += entry.start <= position;
    if (line < 0 || line == mReportedLine)
        return;
    C_Buffer* buffer = Reports(kReportsScroll) ? GetController()->GetConnection().GetComBuffer() : nullptr;
    if (!buffer)
        return;
    mReportedLine = line;
    const C_Client__Element* first = GetChildren().GetAt(mLines[static_cast<size_t>(line)].firstChild);
    C_Buffer payload;
    payload.WriteInt32(line);
    payload.WriteInt32(first ? first->GetId() : -1);
    const POINT scroll = GetPanelScrollPosition();
    SendScrollTrigger(buffer, scroll.x, scroll.y, payload);
}

int32_t C_Feme_GridPanel::GetPositionAcross() const
{
    const POINT scroll = GetPanelScrollPosition();
    return Across(GetFlow()) == kHorizontal ? scroll.x : scroll.y;
}

// A thumb that is dragged is reported when the user lets it go.
void C_Feme_GridPanel::AfterScroll(Axis axis, int32_t before, UINT code)
{
    C_Feme_Panel::AfterScroll(axis, before, code);
    if (axis == Across(GetFlow()) && code == SB_ENDSCROLL)
        ReportLineAt(GetPositionAcross());
}

void C_Feme_GridPanel::OnHScroll(UINT code, UINT position, CWnd* bar)
{
    mbThumbMoves = code == SB_THUMBTRACK;
    C_Feme_Panel::OnHScroll(code, position, bar);
    mbThumbMoves = false;
}

void C_Feme_GridPanel::OnVScroll(UINT code, UINT position, CWnd* bar)
{
    mbThumbMoves = code == SB_THUMBTRACK;
    C_Feme_Panel::OnVScroll(code, position, bar);
    mbThumbMoves = false;
}

// By the scroll bar, by the wheel, or to the field that Tab leads to.
void C_Feme_GridPanel::OnScrolled(int dx, int dy)
{
    C_Feme_Panel::OnScrolled(dx, dy);
    if ((Across(GetFlow()) == kHorizontal ? dx : dy) != 0 && !mbPlacing && !mbThumbMoves)
        ReportLineAt(GetPositionAcross());
}

// Scrolls only across the lines, whatever the server says.
void C_Feme_GridPanel::SetScrollPosition(int32_t x, int32_t y)
{
    const bool isInColumns = GetFlow() == kVertical;
    C_Feme_Panel::SetScrollPosition(isInColumns ? x : -1, isInColumns ? -1 : y);
    ReportLineAt(isInColumns ? x : y);
}

} // namespace client
