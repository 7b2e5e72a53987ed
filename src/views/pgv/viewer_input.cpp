// Mouse and keyboard in the graph viewer: the user selects, moves and resizes nodes, and steps through them with Tab.
#include "views/pgv/viewer.h"

#include "views/pgv/node_panel.h"

#include "base/process/input_state.h"
#include "graphics/cache/graphic_cache.h"
#include "gui/lengths.h"
#include "platform/system/system_values.h"
#include "services/drag_cursor.h"

#include <algorithm>
#include <cstdlib>

namespace client {

namespace {

constexpr uint8_t kNodesAreEditable = 0x20;    // a bit of the viewer flags
constexpr uint32_t kSelectsOnPress = 0x4000;   // a bit of the attribute word
constexpr uint32_t kReportsNodeHover = 0x8000; // a bit of the event mask
constexpr uint32_t kReportsDropPlaces = 0x10000;
enum DropState : int32_t { kDropForbidden = 1, kDragCancelled = 2 };

using HitOrder = C_Fe__PGVView::HitOrder;

C_Fe__PGVGrafikNode* FirstMarked(const C_Fe__PGVView::Nodes& nodes)
{
    const auto found = std::ranges::find_if(nodes, &C_Fe__PGVGrafikNode::IsMarked);
    return found == nodes.end() ? nullptr : *found;
}

C_Fe__PGVGrafikNode* FirstSelectable(const C_Fe__PGVView::Nodes& nodes)
{
    const auto found = std::ranges::find_if(nodes, &C_Fe__PGVGrafikNode::IsSelectable);
    return found == nodes.end() ? nullptr : *found;
}

RECT GetGroupRect(const C_Fe__PGVView& view, const C_Fe__PGVGrafikNode& node)
{
    return view.GetCanvas().Project(node.GetGroupMin(), SubtractVector(node.GetGroupMax(), node.GetGroupMin()));
}

} // namespace

// --- Selection ------------------------------------------------------------------------------------------------------

bool C_Feme_PGV::IsEditable() const
{
    return mViewerFlags & kNodesAreEditable && !IsInsideReadOnly();
}

void C_Feme_PGV::ShowSelection()
{
    constexpr size_t kFew = 20;
    PlacePanels();
    std::vector<int32_t> changed = std::exchange(mShownSelection, GetSelection());
    changed.insert(changed.end(), mShownSelection.begin(), mShownSelection.end());
    if (changed.size() > kFew)
        return Invalidate(FALSE);
    for (const int32_t id : changed) {
        if (const Node* node = FindNode(id))
            InvalidateSelected(*node);
    }
}

// Repaints the node with its handles, and the nodes that come to the front with it.
void C_Feme_PGV::InvalidateSelected(const Node& node)
{
    InvalidateCanvas(C_Fe__PGVTracker(mView, node).GetOuterRect());
    if (!node.ComesWithItsTree())
        return;
    for (const Node* other : mView.GetAllNodes()) {
        if (other->IsInside(node))
            InvalidateCanvas(other->GetScreenRect());
    }
}

void C_Feme_PGV::Select(Node& node)
{
    const bool wakesPanel = node.HasPanel() && !node.IsMarked();
    mView.SelectNode(node);
    mFocusNode = node.GetId();
    ShowSelection();
    if (C_Feme_PGVNodeWLPanel* panel = wakesPanel ? FindPanel(node.GetId()) : nullptr)
        panel->FocusFirstChild();
}

void C_Feme_PGV::DeselectAll()
{
    if (mView.GetMarkedNodes().empty())
        return;
    mView.DeselectAll();
    mFocusNode = -1;
    ShowSelection();
}

// --- Pressing -------------------------------------------------------------------------------------------------------

void C_Feme_PGV::OnLButtonDown(UINT flags, CPoint point)
{
    C_Fe_ScrollView::OnLButtonDown(flags, point);
    if (!IsInsideEnabled())
        return;
    if (GetController()->GetFocusedElement() != this)
        platform::SetFocus(m_hWnd);
    HoldStep(GetController(), StepHold::Press); // the selection is recorded only at the release
    Press(ToCanvas(point));
}

void C_Feme_PGV::Press(const POINT& point)
{
    LoseGesture();
    mGesture.start = point;
    mDropState = 0;
    mDragImageGraphic = -1;
    SetCapture();
    const C_Fe__PGVView::Nodes marked = mView.GetMarkedNodes();
    Node* atBorder = nullptr;
    for (Node* node : marked) {
        const int32_t handle = node->IsSelectable() && IsEditable() ? C_Fe__PGVTracker(mView, *node).HitTest(point)
                                                                    : C_Fe__PGVTracker::kNone;
        if (handle == C_Fe__PGVTracker::kMiddle && !atBorder)
            atBorder = node;
        if (handle == C_Fe__PGVTracker::kMiddle || handle == C_Fe__PGVTracker::kNone)
            continue;
        mGesture.mode = Mode::Resizing;
        mGesture.node = node->GetId();
        mGesture.handle = handle;
        mGesture.from = mGesture.now = node->GetScreenRect();
        mbSelectionChanged = true; // servers expect a selection event for a click on a handle, too
        return;
    }

    const auto hits = mView.HitTest(point, marked.size() > 1 ? HitOrder::SelectedFirst : HitOrder::ByDepth);
    if (FirstSelectable(hits)) {
        Node* node = FirstMarked(hits);
        if (IsCtrlDown() && !IsAltDown() && node) {
            mView.DeselectNode(*node);
            mbSelectionChanged = true;
            mGesture.mode = Mode::Pressed; // the selection is sent when the button is released
            return ShowSelection();
        }
        const Node* former = node;
        const bool prefersTop = Reports(kReportsNodeHover) && !IsAltDown();
        const bool takesNext = !prefersTop && (!node || IsAltDown());
        if (prefersTop)
            node = FirstSelectable(hits);
        else if (takesNext)
            node = C_Fe__PGVView::PickNextStacked(hits, node);
        const bool isOnly = marked.size() == 1 && marked.front() == node;
        mGesture.mode = (isOnly && !prefersTop) || (takesNext && node == former) ? Mode::PressedAgain : Mode::Pressed;
        return PressNode(*node, point);
    }
    if (atBorder) { // the border may be the only part of the node that no panel covers
        mGesture.mode = Mode::Pressed;
        mGesture.node = atBorder->GetId();
        return;
    }
    DeselectAll();
    mbSelectionChanged = true;
    mGesture.mode = Mode::Band;
}

void C_Feme_PGV::PressNode(Node& node, const POINT& point)
{
    if (!node.IsMarked() && !IsCtrlDown())
        mView.DeselectAll();
    const bool wasMarked = node.IsMarked();
    mGesture.node = node.GetId();
    Select(node);
    mbSelectionChanged = true;
    const HWND control = wasMarked ? 0 : FindControlAt(point);
    POINT inControl = ToClient(point);
    MapWindowPoints(m_hWnd, control, &inControl, 1);
    C_Feme_PGVNodeWLPanel* const panel = control ? FindPanel(node.GetId()) : nullptr;
    const bool reachesControl = panel && !panel->IsPartOfNode(control, inControl);
    if (reachesControl)
        EndGesture();
    if (reachesControl || mAttributeWord & kSelectsOnPress)
        SendSelection(point);
    if (!reachesControl)
        return;
    // The click that selects a node also reaches the control under the mouse.
    platform::SendMessage(control, WM_LBUTTONDOWN, MK_LBUTTON, MAKELPARAM(inControl.x, inControl.y));
}

// Returns the control in a node's panel at this point, or 0.
HWND C_Feme_PGV::FindControlAt(const POINT& point) const
{
    POINT onScreen = ToClient(point);
    platform::ClientToScreen(m_hWnd, &onScreen);
    const HWND control = WindowFromPoint(onScreen);
    const bool isBeside = !control || control == m_hWnd || !platform::IsChild(m_hWnd, control) ||
                          dynamic_cast<C_Feme_PGVNodeWLPanel*>(CWnd::FromHandlePermanent(control));
    return isBeside ? 0 : control;
}

void C_Feme_PGV::ForwardMouse(HWND from, UINT message, WPARAM wParam, LPARAM lParam)
{
    POINT point{static_cast<int16_t>(LOWORD(lParam)), static_cast<int16_t>(HIWORD(lParam))};
    MapWindowPoints(from, m_hWnd, &point, 1);
    SendMessage(message, wParam, MAKELPARAM(point.x, point.y));
}

void C_Feme_PGV::OnRButtonDown(UINT flags, CPoint point)
{
    C_Fe_ScrollView::OnRButtonDown(flags, point);
    if (mGesture.mode != Mode::Idle)
        return EndGesture();
    if (!IsInsideEnabled())
        return;
    const POINT place = ToCanvas(point);
    const auto hits = mView.HitTest(place, HitOrder::SelectedFirst);
    if (Node* node = FirstMarked(hits) ? FirstMarked(hits) : FirstSelectable(hits)) {
        if (!node->IsMarked() && !IsCtrlDown())
            mView.DeselectAll();
        Select(*node);
    }
    if (!hits.empty())
        SendSelectNode();
    SendSelectPoint(mView.GetCanvas().ToSpace(place));
    POINT onScreen = point;
    ClientToScreen(&onScreen);
    SendMenuRequest(onScreen);
}

// Handles only the keyboard. The mouse has requested the menu when its button was pressed.
void C_Feme_PGV::OnContextMenu(CWnd* window, CPoint point)
{
    if (point.x == -1 && point.y == -1 && window == this && IsInsideEnabled())
        SendMenuRequest(point);
    else
        C_Fe_ScrollView::OnContextMenu(window, point);
}

void C_Feme_PGV::OnLButtonDblClk(UINT flags, CPoint point)
{
    constexpr int32_t kDoubleClicked = 157;
    C_Fe_ScrollView::OnLButtonDblClk(flags, point);
    C_Buffer* event = GetProtocol() >= since::kNodeDoubleClicks ? BeginEvent(kDoubleClicked) : nullptr;
    if (C_EventRecorder* recorder = event ? GetController()->GetRecorder() : nullptr)
        recorder->RecordTestEvent3(*event, *this, point.x, point.y);
}

// --- Moving ---------------------------------------------------------------------------------------------------------

void C_Feme_PGV::OnMouseMove(UINT flags, CPoint point)
{
    constexpr WidgetLength kStillAClick{4};
    C_Fe_ScrollView::OnMouseMove(flags, point);
    if (!(flags & MK_LBUTTON))
        LoseGesture();
    if (!IsInsideEnabled() || IsInsideReadOnly())
        return;
    const POINT place = ToCanvas(point);
    if (Reports(kReportsNodeHover)) {
        AwaitMouseLeave(m_hWnd);
        const auto hits = mView.HitTest(place, HitOrder::SelectedFirst);
        SendEnterLeave(hits.empty() ? nullptr : hits.front());
    }
    const POINT& start = mGesture.start;
    switch (mGesture.mode) {
    case Mode::Idle: break;
    case Mode::PressedAgain:
    case Mode::Pressed:
        if (std::abs(place.x - start.x) < kStillAClick && std::abs(place.y - start.y) < kStillAClick)
            break;
        BeginMoving();
        [[fallthrough]];
    case Mode::Moving:
    case Mode::Resizing: Track(place); break;
    case Mode::Band:
        SetDragOutlines({{std::min(start.x, place.x), std::min(start.y, place.y), std::max(start.x, place.x),
                          std::max(start.y, place.y)}});
        break;
    }
}

// Moves the whole group of the node, together with all other selected nodes. Nodes inside another moving node are left
// out, as they move with it anyway.
void C_Feme_PGV::BeginMoving()
{
    Node* pressed = FindNode(mGesture.node);
    mGesture.mode = Mode::Moving;
    mGesture.handle = C_Fe__PGVTracker::kMiddle;
    if (!pressed) {
        mGesture.node = -1;
        return;
    }
    Node& lead = pressed->FindGroupTop();
    mGesture.node = lead.GetId();
    mGesture.from = mGesture.now = lead.GetScreenRect();
    C_Fe__PGVView::Nodes movers{&lead};
    for (Node* marked : mView.GetMarkedNodes()) {
        Node& top = marked->FindGroupTop();
        const bool comesAnyway =
            std::ranges::any_of(movers, [&top](const Node* mover) { return top.IsInside(*mover); });
        if (comesAnyway || lead.IsInside(top))
            continue;
        std::erase_if(movers, [&top](const Node* mover) { return mover->IsInside(top); });
        movers.push_back(&top);
    }
    mGesture.movers.clear();
    for (const Node* mover : movers)
        mGesture.movers.push_back(mover->GetId());
}

void C_Feme_PGV::Track(const POINT& point)
{
    constexpr WidgetLength kStillNoCopy{5};
    const Node* node = FindNode(mGesture.node);
    if (!node)
        return;
    RECT rect = mGesture.from;
    const LONG dx = point.x - mGesture.start.x;
    const LONG dy = point.y - mGesture.start.y;
    const int32_t handle = mGesture.handle;
    const bool isMove = handle == C_Fe__PGVTracker::kMiddle;
    if (isMove && Reports(kReportsDrag) && DragOutside())
        return;
    if (!IsEditable())
        return; // nodes that cannot be moved can still be dragged out
    if (isMove)
        ShowMoveCursor();
    const auto isOneOf = [handle](std::initializer_list<int32_t> handles) {
        return std::ranges::find(handles, handle) != handles.end();
    };
    rect.left += isMove || isOneOf({0, 3, 7}) ? dx : 0;
    rect.right += isMove || isOneOf({1, 2, 5}) ? dx : 0;
    rect.top += isMove || isOneOf({0, 1, 4}) ? dy : 0;
    rect.bottom += isMove || isOneOf({2, 3, 6}) ? dy : 0;
    const SIZE image = mPainter.GetGraphicSize(node->GetFace(mView.GetViewpoint()).image.GetId());
    const bool isStill = std::abs(dx) <= kStillNoCopy && std::abs(dy) <= kStillNoCopy;
    const RECT now =
        isMove && isStill && IsCtrlDown()
            ? mGesture.from
            : C_Fe__PGVTracker(mView, *node).AdjustTrackRect(handle, rect, mGrid, image).value_or(mGesture.from);
    if (EqualRect(&now, &mGesture.now))
        return;
    mGesture.now = now;
    if (Reports(kReportsDropPlaces))
        SendDropPossible(point);

    std::vector<RECT> outlines;
    if (!isMove)
        outlines.push_back(now);
    for (const int32_t id : mGesture.movers) {
        if (const Node* mover = FindNode(id)) {
            RECT outline = GetGroupRect(mView, *mover);
            OffsetRect(&outline, now.left - mGesture.from.left, now.top - mGesture.from.top);
            outlines.push_back(outline);
        }
    }
    SetDragOutlines(std::move(outlines));
}

void C_Feme_PGV::ShowMoveCursor() const
{
    constexpr UINT kCopy = 155, kNotHere = 159;
    const UINT allowed = IsCtrlDown() ? kCopy : IDC_SIZEALL;
    const UINT id = mDropState == kDropForbidden ? kNotHere : allowed;
    C_Fe__GrafikCache& graphics = GetController()->GetGraphicTable();
    const C_StringA picture = mDragImageGraphic > 0 ? graphics.GetGraphicName(mDragImageGraphic) : C_StringA();
    SetCursor(BuildDragCursor(LoadCursor(0, id), graphics, picture));
}

void C_Feme_PGV::TakeDropState()
{
    const bool isMoving = mGesture.mode == Mode::Moving;
    if (mDropState == kDragCancelled && (isMoving || mGesture.mode == Mode::Resizing))
        EndGesture();
    else if (isMoving)
        ShowMoveCursor();
}

void C_Feme_PGV::FollowMovedNode()
{
    if ((mGesture.mode != Mode::Moving && mGesture.mode != Mode::Resizing) || mGesture.node < 0)
        return;
    const Node* node = FindNode(mGesture.node);
    if (!node)
        return EndGesture();
    const RECT former = std::exchange(mGesture.from, node->GetScreenRect());
    if (EqualRect(&former, &mGesture.from))
        return;
    POINT mouse;
    GetCursorPos(&mouse);
    ScreenToClient(&mouse);
    PostMessage(WM_MOUSEMOVE, MK_LBUTTON, MAKELPARAM(mouse.x, mouse.y)); // lets the outlines follow the node
}

bool C_Feme_PGV::DragOutside()
{
    POINT mouse;
    GetCursorPos(&mouse);
    if (WindowRect().PtInRect(mouse))
        return false;
    EndGesture();
    SendSelectNode();
    mbSelectionChanged = false;
    if (!BeginDrag())
        DeferDrag(); // the server is still busy
    return true;
}

// Repaints only the lines of the rectangles, one by one, as the area they enclose may be large.
void C_Feme_PGV::SetDragOutlines(std::vector<RECT> outlines)
{
    const std::vector<RECT> former = std::exchange(mGesture.outlines, std::move(outlines));
    for (const auto* list : {&former, &std::as_const(mGesture.outlines)}) {
        for (const RECT& outline : *list) {
            for (const RECT& line : {RECT{outline.left, outline.top, outline.right, outline.top + 1},
                                     RECT{outline.left, outline.bottom - 1, outline.right, outline.bottom},
                                     RECT{outline.left, outline.top, outline.left + 1, outline.bottom},
                                     RECT{outline.right - 1, outline.top, outline.right, outline.bottom}}) {
                InvalidateCanvas(line);
                UpdateWindow();
            }
        }
    }
}

void C_Feme_PGV::EndGesture()
{
    SetDragOutlines({});
    const Mode mode = std::exchange(mGesture, {}).mode;
    if (GetCapture() == this)
        ReleaseCapture();
    if ((mode == Mode::Moving || mode == Mode::Resizing) && Reports(kReportsDropPlaces))
        SendDropPossible({-1, -1}); // tells the server that the drag is over, however it ended
}

// Ends the gesture when another window will receive the release of the mouse button.
void C_Feme_PGV::LoseGesture()
{
    if (mGesture.mode == Mode::Idle)
        return;
    EndGesture();
    if (std::exchange(mbSelectionChanged, false))
        SendSelectNode();
}

void C_Feme_PGV::OnCaptureChanged(CWnd* next)
{
    C_Fe_ScrollView::OnCaptureChanged(next);
    if (next != this)
        LoseGesture();
}

void C_Feme_PGV::OnMouseLeave()
{
    C_Fe_ScrollView::OnMouseLeave();
    if (Reports(kReportsNodeHover))
        SendEnterLeave(nullptr);
}

BOOL C_Feme_PGV::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    if (hitTest != HTCLIENT)
        return C_Fe_ScrollView::OnSetCursor(window, hitTest, message);
    const POINT point = GetCursorOnCanvas();
    const S_AxisMap& axes = mView.GetCanvas().axes;
    for (const Node* node : IsEditable() ? mView.GetMarkedNodes() : C_Fe__PGVView::Nodes()) {
        const int32_t handle = C_Fe__PGVTracker(mView, *node).HitTest(point);
        const bool isLocked = node->IsLocked(axes.across.axis) && node->IsLocked(axes.down.axis);
        if (handle == C_Fe__PGVTracker::kNone || (handle == C_Fe__PGVTracker::kMiddle && isLocked))
            continue;
        SetCursor(LoadCursor(0, C_Fe__PGVTracker::GetCursorId(handle)));
        return TRUE;
    }
    return ShowNodeCursor() || C_Fe_ScrollView::OnSetCursor(window, hitTest, message);
}

bool C_Feme_PGV::ShowNodeCursor() const
{
    constexpr uint8_t kCanBeLinked = 0x4, kCanBeOpened = 0x8; // bits of the viewer flags
    constexpr UINT kOpenOrLink = 150, kOpen = 151, kLink = 152;
    if (mCursorNode < 0)
        return false;
    const auto hits = mView.HitTest(GetCursorOnCanvas(), HitOrder::SelectedFirst);
    if (hits.empty() || hits.front()->GetId() != mCursorNode)
        return false;
    const bool isLinked = mViewerFlags & kCanBeLinked;
    const bool isOpened = mViewerFlags & kCanBeOpened;
    const UINT single = isLinked ? kLink : kOpen;
    SetCursor(LoadCursor(0, isLinked && isOpened ? kOpenOrLink : single));
    return true;
}

// --- Releasing ------------------------------------------------------------------------------------------------------

void C_Feme_PGV::OnLButtonUp(UINT flags, CPoint point)
{
    C_Fe_ScrollView::OnLButtonUp(flags, point);
    if (mGesture.mode != Mode::Idle)
        Release(ToCanvas(point));
    else if (mbSelectionChanged)
        SendSelection(ToCanvas(point)); // nodes selected by the press stay selected when the drag is cancelled
    ReleaseStep(GetController(), StepHold::Press);
}

void C_Feme_PGV::Release(const POINT& point)
{
    const S_Gesture gesture = mGesture;
    const bool isForbidden = mDropState == kDropForbidden;
    EndGesture();
    switch (gesture.mode) {
    case Mode::Band: {
        if (gesture.outlines.empty())
            break;
        for (Node* node : mView.HitTestRect(gesture.outlines.front(), IsAltDown())) {
            if (node->IsSelectable())
                mView.SelectNode(*node);
        }
        ShowSelection();
        break;
    }
    case Mode::PressedAgain:
    case Mode::Pressed:
        mGesture.mode = gesture.mode;
        ReleaseOnNode(point);
        mGesture = {};
        break;
    case Mode::Moving:
    case Mode::Resizing:
        if (isForbidden || EqualRect(&gesture.from, &gesture.now))
            break;
        gesture.mode == Mode::Moving ? MoveNodes(gesture) : ResizeNodes(gesture);
        break;
    case Mode::Idle: break;
    }
    if (mbSelectionChanged)
        SendSelection(point);
}

// A click without a move reduces the selection to one node, or selects the next node in the stack.
void C_Feme_PGV::ReleaseOnNode(const POINT& point)
{
    const auto hits = mView.HitTest(point, HitOrder::ByDepth);
    const auto& marked = mView.GetMarkedNodes();
    Node* node = FirstMarked(hits);
    if (!node || IsCtrlDown())
        return;
    if (marked.size() > 1) {
        if (!mbSelectionChanged)
            return; // the press has already been reported
        mView.DeselectAll();
        Select(*node);
    } else if (mGesture.mode == Mode::PressedAgain) {
        Node* next = C_Fe__PGVView::PickNextStacked(hits, node);
        if (!next || next == node)
            return;
        mView.DeselectAll();
        mbSelectionChanged = true;
        Select(*next);
    }
}

// Moves all nodes by the same distance, each as far as its limits allow.
void C_Feme_PGV::MoveNodes(const S_Gesture& gesture)
{
    const Node* lead = FindNode(gesture.node);
    if (!lead)
        return;
    C_Point3D position = lead->GetPosition();
    C_Point3D size = lead->GetSize();
    mView.GetCanvas().Unproject(gesture.now, position, size);
    const C_Point3D distance = SubtractVector(position, lead->GetPosition());
    for (const int32_t id : gesture.movers) {
        Node* node = FindNode(id);
        if (!node)
            continue;
        C_Point3D target = AddVector(node->GetPosition(), distance);
        size = node->GetSize();
        node->ConstrainMove(target, size);
        SendPosSize(*node, &target, nullptr);
    }
    UpdateLayout();
}

// Resizes all selected nodes by the same amount, or to the same size while Alt is held, each as far as its limits
// allow. Nodes inside another selected node keep their relative position.
void C_Feme_PGV::ResizeNodes(const S_Gesture& gesture)
{
    const Node* lead = FindNode(gesture.node);
    if (!lead)
        return;
    const S_Canvas& canvas = mView.GetCanvas();
    C_Point3D position = lead->GetPosition(), size = lead->GetSize();
    C_Point3D formerPosition = position, formerSize = size;
    canvas.Unproject(gesture.now, position, size);
    canvas.Unproject(gesture.from, formerPosition, formerSize);
    const C_Point3D moved = SubtractVector(position, lead->GetPosition());
    const C_Point3D grown = SubtractVector(size, lead->GetSize());
    const C_Fe__PGVView::Nodes marked = mView.GetMarkedNodes();
    for (Node* node : marked) {
        C_Point3D newSize = node->GetSize();
        for (int axis = 0; axis < 3; ++axis) {
            if (grown[axis] != 0)
                newSize[axis] = node->LimitSize(axis, IsAltDown() ? size[axis] : newSize[axis] + grown[axis]);
        }
        const bool isCarried =
            std::ranges::any_of(marked, [node](const Node* other) { return other != node && node->IsInside(*other); });
        if (IsAltDown() || isCarried) {
            SendPosSize(*node, nullptr, &newSize);
            continue;
        }
        C_Point3D from = AddVector(node->GetPosition(), moved);
        for (int axis = 0; axis < 3; ++axis) {
            // The user drags the left or upper side, so the opposite one stays in place.
            if (position[axis] != formerPosition[axis])
                from[axis] += node->GetSize()[axis] + grown[axis] - newSize[axis];
        }
        C_Point3D to = AddVector(from, newSize);
        node->ConstrainEdges(from, to);
        newSize = SubtractVector(to, from);
        SendPosSize(*node, &from, &newSize);
    }
    UpdateLayout();
}

// --- Keys -----------------------------------------------------------------------------------------------------------

void C_Feme_PGV::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    if (key == VK_ESCAPE && mGesture.mode != Mode::Idle)
        return EndGesture();
    C_Fe_ScrollView::OnKeyDown(key, repeat, flags);
    if (key == VK_CONTROL && mGesture.mode == Mode::Moving)
        ShowMoveCursor();
}

void C_Feme_PGV::OnKeyUp(UINT key, UINT repeat, UINT flags)
{
    C_Fe_ScrollView::OnKeyUp(key, repeat, flags);
    if (key == VK_CONTROL && mGesture.mode == Mode::Moving)
        ShowMoveCursor();
}

void C_Feme_PGV::OnChar(UINT character, UINT repeat, UINT flags)
{
    CWnd* frame = GetForm()->GetFormWindow();
    if (character == VK_TAB && !SelectNextNode(IsShiftDown()) && frame)
        frame->SendMessage(WM_CHAR, VK_TAB); // there is no other node to select, so the form moves the focus
    C_Fe_ScrollView::OnChar(character, repeat, flags);
}

bool C_Feme_PGV::SelectNextNode(bool backwards)
{
    const auto& marked = mView.GetMarkedNodes();
    C_Fe__PGVView::Nodes nodes;
    std::ranges::copy_if(mView.GetAllNodes(), std::back_inserter(nodes),
                         [](const Node* node) { return node->IsSelectable() && node->IsShown(); });
    if (marked.size() > 1 || nodes.empty())
        return false;
    size_t next = 0;
    if (!marked.empty()) {
        const auto current = std::ranges::find(nodes, marked.front());
        const size_t last = nodes.size() - 1;
        if (current == nodes.end())
            next = backwards ? last : 0;
        else
            next = (static_cast<size_t>(current - nodes.begin()) + (backwards ? last : 1)) % nodes.size();
    }
    mView.DeselectAll();
    Select(*nodes[next]);
    SendSelectNode();
    return true;
}

} // namespace client
