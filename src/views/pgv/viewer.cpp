/*
 * Shows the graph in a scrolling window and connects the server's records with the view, the
 * painter and the panels that lie over nodes. ReadGroups takes in the parts of a record that are
 * present, and UpdateLayout then runs the view's layout, sets the scroll range and places the
 * panels. The view works in canvas coordinates; the window, its panels and the mouse use client
 * coordinates, and the scroll position is the difference between them. Painting goes from the
 * farthest node to the nearest, with trackers and drag outlines on top.
 */
#include "views/pgv/viewer.h"

#include "forms/element_commands.h"
#include "views/pgv/node_panel.h"

#include "base/packing/digests.h"
#include "base/xml/xml_string.h"
#include "graphics/drawing/focus_line.h"
#include "graphics/drawing/frames.h"
#include "gui/lengths.h"
#include "platform/system/system_values.h"

#include <algorithm>
#include <unordered_map>

namespace client {

namespace {

// Tells which parts a record contains. ReadGroups reads them in an order of its own, which is not
// the order of these bits.
enum ViewerGroup : uint32_t {
    kNodeGroup = 0x10000,
    kCursorGroup = 0x20000,
    kViewpointGroup = 0x40000,
    kAxisGroup = 0x80000,
    kFlagGroup = 0x100000,
    kGridGroup = 0x200000,
    kLineSizeGroup = 0x400000,
    kBackgroundGroup = 0x800000,
    kDropGroup = 0x1000000,
};
constexpr uint8_t kBackgroundOnce = 0x40;
constexpr WidgetLength kUsualLine{10};
constexpr double kSmallestScale = 1e-6, kLargestScale = 1e6;
constexpr int32_t kViewpointChanged = 147;

constexpr S_WidgetCommand kViewerCommands[] = {
    OrderForEach<&C_Fe__ScrollSlave::ScrollAcrossWith>(41),
    OrderForEach<&C_Fe__ScrollSlave::ScrollDownWith>(42),
    Order<&C_Feme_PGV::SetScrollPosition>(113),
    Query<&C_Feme_PGV::QueryScrollPosition>(113),
};

} // namespace

constinit const S_WidgetCommands C_Feme_PGV::kCommands{kViewerCommands};

// --- Creation and records -------------------------------------------------------------------------------------------

C_Feme_PGV::C_Feme_PGV(C_Buffer& reader, C_Client__Form* form)
    : T_WindowElement(static_cast<I_Client__PanelWndAccessor*>(this), reader, form, COLOR_WINDOWTEXT, COLOR_WINDOW,
                      true)
    , C_Client__ContextMenu(static_cast<C_Client__Element&>(*this))
    , C_Fe_DelayedRenderDrag(static_cast<C_Client__Element&>(*this))
    , C_Fe_DelayedRenderDrop(static_cast<C_Client__Element&>(*this))
    , mView([this](int32_t graphicId) { return mPainter.GetGraphicSize(graphicId); })
    , mPainter(mView, GetController()->GetGraphicTable(), GetController()->GetFontCache())
{
    ReadChildAttributes(reader);
    ReadPanelExtras(kAllGroups, reader);
    // The view knows no images, so it asks the painter. Without this test, nodes with
    // kHitThroughImage could not be hit.
    mView.SetPixelTest([this](const Node& node, const POINT& inNode) { return mPainter.HasHoleAt(node, inNode); });
}

C_Feme_PGV::~C_Feme_PGV() = default;

void C_Feme_PGV::CreateElementWindow()
{
    // The style keeps the viewer from painting over the windows of its panels.
    CreateWindowOfClass(nullptr, WS_CLIPCHILDREN, GetId());
    SetDropWindow(this);
}

// The parts follow one another in the buffer, so their order and the protocol checks must match
// what the server writes, or all later values are misread. The viewpoint comes before the nodes,
// because these may take their size from the visible face. Changes that affect the layout run it
// once at the end, when all parts have been read.
void C_Feme_PGV::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    const int32_t protocol = GetProtocol();
    if (groups & kGridGroup)
        ReadPoint(reader, mGrid);
    if (groups & kLineSizeGroup && protocol >= since::kLineSizes)
        ReadPoint(reader, mLineSize);
    if (groups & kFlagGroup)
        reader.ReadUInt8(mViewerFlags);
    if (groups & kCursorGroup)
        mCursorNode = reader.ReadInt32Or(-1);
    if (groups & kViewpointGroup)
        ReadViewpoint(reader);
    if (groups & kAxisGroup) {
        bool directions[3];
        for (int axis = 0; axis < 3; ++axis)
            directions[axis] = reader.ReadBoolOr(mView.GetAxisDirection(axis));
        mView.SetAxisDirections(directions);
    }
    // A full record from an older server lacks this value, although kAllGroups includes its bit.
    // In a partial record the bit alone shows that the value is there.
    if (groups & kBackgroundGroup && (protocol >= since::kGraphBackgrounds || groups != kAllGroups))
        reader.ReadInt32(mBackgroundGraphic);
    if (groups & kDropGroup && protocol >= since::kDropStates)
        mGesture.ReadDropAnswer(reader);
    if (groups & kNodeGroup)
        ReadNodes(reader);
    constexpr uint32_t kLayoutGroups = kNodeGroup | kViewpointGroup | kAxisGroup | kLineSizeGroup;
    if (groups & kLayoutGroups) {
        UpdateLayout();
        mGesture.FollowMovedNode();
        for (C_Feme_PGVNodeWLPanel* panel : GetPanels()) { // they show their nodes as background
            panel->Invalidate();
            if (groups & kNodeGroup && panel->HasContentEdge())
                panel->InvalidateLayout(); // a node sent anew may have to grow again to fit its panel
        }
    } else {
        Invalidate(FALSE);
    }
    // Waits until the layout is done, so that the cursor is shown on nodes in their new places.
    if (groups & kCursorGroup)
        ShowNodeCursor();
}

void C_Feme_PGV::ReadViewpoint(C_Buffer& reader)
{
    const int32_t viewpoint = reader.ReadInt32Or(-1);
    const double parameter = reader.ReadInt32Or(-1);
    double common = 1;
    reader.ReadDouble(common);
    // The negated test also catches NaN.
    if (!(common > 0))
        common = 1;
    C_Point3D scale{common, common, common};
    if (GetProtocol() >= since::kScalesByAxis)
        ReadPoint(reader, scale);
    // An axis without a positive scale uses the common one: 2 with 0, 3 and -1 gives 2, 3 and 2.
    // The lower limit keeps the scale above zero, which matters because SetScale later relates the
    // next scale to this one.
    for (int axis = 0; axis < 3; ++axis)
        scale[axis] = std::clamp(scale[axis] > 0 ? scale[axis] : common, kSmallestScale, kLargestScale);
    mView.SetScale(scale);
    if (viewpoint >= 0 && viewpoint < kViewpoints && viewpoint != mView.GetViewpoint()) {
        mView.SetViewpoint(viewpoint);
        if (C_Buffer* event = BeginEvent(kViewpointChanged)) {
            event->WriteInt32(viewpoint);
            event->WriteInt32(static_cast<int32_t>(mViewpointParam)); // servers expect the former value here
        }
    }
    // Stored after the event, which has to carry the former value.
    mViewpointParam = parameter;
    mView.SetCutDistance(parameter);
}

void C_Feme_PGV::ReadNodes(C_Buffer& reader)
{
    mSelection.ReadNodes([&] {
        KeepUnsentPlaces([&] {
            // This number is not used, but must be read to reach the ones after it.
            reader.ReadInt32Or(0);
            Node& root = mView.GetRoot();
            root.SetNodeId(reader.ReadInt32Or(root.GetId()));
            root.ReadRecord(reader);
            // Needed before KeepUnsentPlaces goes on, as FindNode searches the list that Relayout
            // fills.
            mView.Relayout();
        });
    });
}

void C_Feme_PGV::KeepUnsentPlaces(const std::function<void()>& read)
{
    struct S_Place
    {
        int32_t node;
        C_Point3D position, size;
    };
    // Places are remembered by node id and not by pointer, because reading may replace the nodes.
    // Entries whose choice no longer exists are dropped first, so that the server's values apply
    // to those nodes.
    std::vector<S_Place> places;
    std::erase_if(mUnsentPlaces, [](const auto& entry) { return !entry.second.IsThere(); });
    for (const auto& [id, choice] : mUnsentPlaces) {
        if (const Node* node = FindNode(id))
            places.push_back({id, node->GetRelativePosition(), node->GetSize()});
    }
    read();
    for (const S_Place& place : places) {
        if (Node* node = FindNode(place.node)) {
            // The position was kept relative to the parent, so the node follows a parent that the
            // server has moved: 10, 5 under a parent now at 100, 50 gives 110, 55.
            node->MoveTo(AddVector(place.position, node->GetParent()->GetPosition()));
            node->SetSize(place.size);
            // Repeated for each place, since the next node may lie inside the one just moved.
            mView.Relayout();
        }
    }
}

void C_Feme_PGV::WriteXmlContent(C_XmlString& xml) const
{
    // The XML gets a digest of the selection and the nodes instead of the data itself. The two are
    // written in a fixed order, as another order would give another digest for the same state.
    C_Buffer content;
    mSelection.WriteTold(content);
    mView.GetRoot().WriteExport(content, GetController()->GetGraphicTable(), GetController()->GetFontCache());
    xml.WriteElementA(u"D", ComputeContentDigest(content));
}

// --- Layout ---------------------------------------------------------------------------------------------------------

void C_Feme_PGV::UpdateLayout()
{
    mView.SetClientSize(GetPanelClientSize());
    mView.Relayout();
    UpdateScrollSizes();
    PlacePanels();
    Invalidate(FALSE);
}

int32_t C_Feme_PGV::GetLineSize(const S_AxisMap::S_Axis& axis) const
{
    // Keeps the page size of ten lines, computed in UpdateScrollSizes, far below the 32-bit limit.
    // A result of 0 means that no line size is set.
    constexpr int32_t kLongest = 1'000'000;
    return std::clamp(ToPixel(mLineSize[axis.axis]), 0, kLongest);
}

void C_Feme_PGV::UpdateScrollSizes()
{
    const S_AxisMap& axes = mView.GetCanvas().axes;
    const auto orUsual = [](int32_t line) { return line > 0 ? line : kUsualLine; };
    const SIZE line{orUsual(GetLineSize(axes.across)), orUsual(GetLineSize(axes.down))};
    SetScrollSizes(mView.GetContentSize(), {10 * line.cx, 10 * line.cy}, line);
    ScrollToPosition(SnapToLines(GetScrollPosition())); // the content or its line size may have changed
    mView.SetClientSize(GetPanelClientSize());          // scroll bars reduce the client area
}

void C_Feme_PGV::OnSize(UINT type, int cx, int cy)
{
    T_WindowElement::OnSize(type, cx, cy);
    NoteResize();
    mView.SetClientSize(GetPanelClientSize()); // scroll bars may have appeared or disappeared
    PlacePanels();
    Invalidate(FALSE);
}

std::vector<C_Feme_PGVNodeWLPanel*> C_Feme_PGV::GetPanels() const
{
    std::vector<C_Feme_PGVNodeWLPanel*> panels;
    for (C_Client__Element* child : GetChildren()) {
        // The kind is what makes the cast valid; other children are skipped.
        if (child->GetContainerKind() == ContainerKind::WindowlessPanel)
            panels.push_back(static_cast<C_Feme_PGVNodeWLPanel*>(child));
    }
    return panels;
}

C_Feme_PGVNodeWLPanel* C_Feme_PGV::FindPanel(int32_t nodeId) const
{
    for (C_Feme_PGVNodeWLPanel* panel : GetPanels()) {
        if (panel->IsAttached() && panel->GetTag() == nodeId)
            return panel;
    }
    return nullptr;
}

bool C_Feme_PGV::AttachPanel(C_Feme_PGVNodeWLPanel& panel)
{
    Node* node = FindNode(panel.GetTag());
    if (!node)
        return false;
    // A node has one panel at most, so the former one goes. The new panel must not count as
    // attached yet, or FindPanel could return it and it would be destroyed here.
    if (C_Feme_PGVNodeWLPanel* former = FindPanel(panel.GetTag()))
        RemovePanel(*former);
    node->SetHasPanel(true);
    return true;
}

// Places each panel over its node, stacked in the order of the nodes. Only panels of selected nodes are enabled. A
// panel whose node no longer exists is removed.
void C_Feme_PGV::PlacePanels()
{
    if (GetChildren().IsEmpty())
        return;
    // Starts with all attached panels and loses those that find their node. What is left over has
    // no node with a panel and is removed.
    std::unordered_map<int32_t, C_Feme_PGVNodeWLPanel*> panels;
    for (C_Feme_PGVNodeWLPanel* panel : GetPanels()) {
        if (panel->IsAttached())
            panels.emplace(panel->GetTag(), panel);
    }
    const POINT scroll = GetScrollPosition();
    // The paint order runs from near to far, so each panel is placed below the one before it.
    HWND above = HWND_TOP;
    for (const Node* node : mView.GetPaintOrder()) {
        const auto found = node->HasPanel() ? panels.find(node->GetId()) : panels.end();
        if (found == panels.end())
            continue;
        RECT place = node->GetScreenRect();
        OffsetRect(&place, -scroll.x, -scroll.y);
        found->second->Place(place, above, node->IsShown(), node->IsMarked());
        found->second->SpareFrame(node->GetFace(mView.GetViewpoint()).Has(kHasFrame));
        above = found->second->m_hWnd;
        panels.erase(found);
    }
    for (const auto& [id, panel] : panels)
        RemovePanel(*panel);
}

// If the focus was in the panel, the viewer takes it, so that the keyboard keeps working there.
void C_Feme_PGV::RemovePanel(C_Feme_PGVNodeWLPanel& panel)
{
    // Has to be found out before the window is destroyed, as the focus is no longer inside it
    // afterwards.
    const HWND focus = platform::GetFocus();
    const bool hasFocus = focus && platform::IsChild(panel.m_hWnd, focus);
    panel.DestroyWindow();
    if (hasFocus)
        platform::SetFocus(m_hWnd);
}

void C_Feme_PGV::FitNodeToPanel(int32_t nodeId, const SIZE& content)
{
    constexpr int64_t kMostPixels = 64000000;
    Node* node = FindNode(nodeId);
    // Multiplied in 64 bits, so that a huge content cannot overflow and pass the limit. 8000 by
    // 8000 is just allowed.
    if (!node || mView.GetViewpoint() != kFromFront || !node->GetFace(kFromFront).Has(kSizeFromPanel) ||
        int64_t{content.cx} * content.cy > kMostPixels)
        return;
    C_Point3D size = node->GetSize();
    // Without this, a panel that reports an unchanged size would cause another message to the
    // server and another layout.
    if (size.x == content.cx && size.y == content.cy)
        return;
    size.x = content.cx;
    size.y = content.cy;
    SendPosSize(*node, nullptr, &size);
    UpdateLayout();
}

// --- Scrolling ------------------------------------------------------------------------------------------------------

POINT C_Feme_PGV::SnapToLines(POINT position) const
{
    const S_AxisMap& axes = mView.GetCanvas().axes;
    // Rounds down to whole lines: 47 with a line of 20 becomes 40. A size of 0 leaves the position
    // as it is and avoids dividing by it.
    if (const int32_t line = GetLineSize(axes.across))
        position.x = position.x / line * line;
    if (const int32_t line = GetLineSize(axes.down))
        position.y = position.y / line * line;
    return position;
}

void C_Feme_PGV::SetScrollPosition(int32_t x, int32_t y)
{
    ScrollToPosition(SnapToLines({x, y}));
}

void C_Feme_PGV::QueryScrollPosition(C_Buffer& answer) const
{
    const POINT position = GetScrollPosition();
    answer.WriteInt32(position.x);
    answer.WriteInt32(position.y);
}

void C_Feme_PGV::FinishScrolling()
{
    ScrollToPosition(SnapToLines(GetScrollPosition()));
    // Read again, because the view may have stopped short of the requested position. Linked views
    // are told the line and not the pixels, 3 for position 60 with lines of 20; without a line
    // size the number is in pixels.
    const POINT position = GetScrollPosition();
    const S_AxisMap& axes = mView.GetCanvas().axes;
    mScrollSync.PostHorzScroll(position.x / std::max(GetLineSize(axes.across), 1), 0);
    mScrollSync.PostVertScroll(position.y / std::max(GetLineSize(axes.down), 1), 0);
}

void C_Feme_PGV::OnHScroll(UINT code, UINT position, CWnd* bar)
{
    C_Fe_ScrollView::OnHScroll(code, position, bar);
    FinishScrolling();
}

void C_Feme_PGV::OnVScroll(UINT code, UINT position, CWnd* bar)
{
    C_Fe_ScrollView::OnVScroll(code, position, bar);
    FinishScrolling();
}

// If the server has set a line size, each notch of the wheel scrolls by one line. Otherwise it scrolls as in other
// views.
BOOL C_Feme_PGV::OnMouseWheel(UINT flags, SHORT delta, CPoint point)
{
    if (GetLineSize(mView.GetCanvas().axes.down) > 0 && CanScroll(SB_VERT) && !(flags & (MK_SHIFT | MK_CONTROL))) {
        // Fine wheels send less than a whole notch, so the rest is kept for the next message:
        // three times 50 makes one line of 120 and leaves 30. Each message sent here passes
        // through OnVScroll, which snaps the position and tells the linked views.
        mWheelRest += delta;
        for (; mWheelRest >= WHEEL_DELTA; mWheelRest -= WHEEL_DELTA)
            SendMessage(WM_VSCROLL, SB_LINEUP);
        for (; mWheelRest <= -WHEEL_DELTA; mWheelRest += WHEEL_DELTA)
            SendMessage(WM_VSCROLL, SB_LINEDOWN);
        return TRUE;
    }
    const BOOL result = C_Fe_ScrollView::OnMouseWheel(flags, delta, point);
    FinishScrolling();
    return result;
}

void C_Feme_PGV::FollowHorzScroll(int32_t line, int32_t)
{
    // Uses this view's own line size. It does not go through FinishScrolling, which would post the
    // position back to the view that it came from.
    SetScrollPosition(line * std::max(GetLineSize(mView.GetCanvas().axes.across), 1), GetScrollPosition().y);
}

void C_Feme_PGV::FollowVertScroll(int32_t line, int32_t)
{
    SetScrollPosition(GetScrollPosition().x, line * std::max(GetLineSize(mView.GetCanvas().axes.down), 1));
}

LRESULT C_Feme_PGV::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    if (mScrollSync.HandleSyncMessage(message, wParam, lParam))
        return 0;
    return T_WindowElement::WindowProc(message, wParam, lParam);
}

// --- Painting -------------------------------------------------------------------------------------------------------

POINT C_Feme_PGV::ToCanvas(POINT client) const
{
    const POINT scroll = GetScrollPosition();
    return {client.x + scroll.x, client.y + scroll.y};
}

POINT C_Feme_PGV::ToClient(POINT canvas) const
{
    const POINT scroll = GetScrollPosition();
    return {canvas.x - scroll.x, canvas.y - scroll.y};
}

POINT C_Feme_PGV::GetCursorOnCanvas() const
{
    POINT point;
    GetCursorPos(&point);
    ScreenToClient(&point);
    return ToCanvas(point);
}

void C_Feme_PGV::InvalidateCanvas(const RECT& area)
{
    const POINT scroll = GetScrollPosition();
    RECT rect = area;
    OffsetRect(&rect, -scroll.x, -scroll.y);
    InvalidateRect(&rect, FALSE);
}

void C_Feme_PGV::OnPaint()
{
    // Created before the early return below, since this is what marks the window as painted;
    // otherwise Windows would keep sending WM_PAINT.
    CPaintDC dc(this);
    RECT area = dc.m_ps.rcPaint;
    area.left &= ~1; // starts at even coordinates, so that dotted lines continue without a break
    area.top &= ~1;
    C_OffscreenDC surface;
    if (IsRectEmpty(&area) || !surface.BeginPaint(dc.m_hDC, &area))
        return;
    const POINT scroll = GetScrollPosition();
    const int depth = surface.SaveDC();
    // From here on everything is drawn in canvas coordinates, so the area is moved the opposite
    // way to match.
    OffsetViewportOrgEx(surface.m_hDC, -scroll.x, -scroll.y, nullptr);
    OffsetRect(&area, scroll.x, scroll.y);
    PaintCanvas(surface.m_hDC, area);
    surface.RestoreDC(depth);
}

void C_Feme_PGV::PaintCanvas(HDC dc, const RECT& area)
{
    FillSolid(dc, area, GetStateBackColor(kGenericColours));
    mPainter.PaintBackground(dc, area, mBackgroundGraphic, mViewerFlags & kBackgroundOnce);
    const C_Fe__PGVView::Nodes& nodes = mView.GetPaintOrder();
    // The list begins with the nearest node, so it is painted backwards and near nodes cover far
    // ones.
    for (size_t i = nodes.size(); i-- > 0;) {
        if (!nodes[i]->IsShown() || !C_Fe__PGVView::Touches(*nodes[i], area))
            continue;
        if (nodes[i]->HasPanel())
            mPainter.PaintFrame(dc, *nodes[i]); // the panel itself paints the rest of the node
        else
            mPainter.Paint(dc, *nodes[i]);
    }
    for (const Node* node : mView.GetMarkedNodes()) {
        const C_Fe__PGVTracker tracker(mView, *node);
        // Tested by the outer rectangle, as the border with the handles may need painting where
        // the node itself does not.
        const RECT outer = tracker.GetOuterRect();
        RECT common;
        if (node->IsShown() && !node->GetFace(mView.GetViewpoint()).Has(kHasNoTracker) &&
            IntersectRect(&common, &outer, &area))
            tracker.Draw(dc, node->GetId() == GetFocusNode(), IsEditable());
    }
    for (const RECT& outline : mGesture.GetOutlines())
        DrawFocusRect(dc, &outline);
}

void C_Feme_PGV::PaintNodeOf(const C_Feme_PGVNodeWLPanel& panel, HDC dc)
{
    const Node* node = FindNode(panel.GetTag());
    if (!node)
        return;
    const int depth = SaveDC(dc);
    // The panel lies exactly over its node, so the node's top left corner has to fall on the
    // origin of the panel's DC.
    OffsetViewportOrgEx(dc, -node->GetScreenRect().left, -node->GetScreenRect().top, nullptr);
    mPainter.PaintBehindPanel(dc, *node);
    RestoreDC(dc, depth);
}

void C_Feme_PGV::OnNcPaint()
{
    Default();
    if (!HasFrameStyle())
        return;
    CWindowDC dc(this);
    DrawBorder(kGenericColours, dc.m_hDC);
    DrawFocusLine(dc.m_hDC, m_hWnd);
}

C_StringU C_Feme_PGV::GetTooltipText() const
{
    // The first hit decides, with selected nodes before others. If its visible face has no
    // tooltip, the one of the front face is used; if no node is hit, the viewer's own.
    const auto hits = mView.HitTest(GetCursorOnCanvas(), C_Fe__PGVView::HitOrder::SelectedFirst);
    if (hits.empty())
        return C_Client__Element::GetTooltipText();
    const C_StringU& tip = hits.front()->GetFace(mView.GetViewpoint()).tooltip;
    return tip.IsEmpty() ? hits.front()->GetFace(kFromFront).tooltip : tip;
}

} // namespace client
