/*
 * Turns mouse presses, moves and releases into selecting, moving and resizing of nodes. Press
 * chooses the mode of the gesture, Move turns a press into a drag and tracks it, and Release
 * carries out the result. While a drag runs only outlines change; the new positions and sizes are
 * worked out and sent on release. The gesture keeps the ids of nodes, not pointers, and looks them
 * up again at each step, as a node may be gone by then. The flag mbSelectionChanged outlives the
 * gesture and holds a selection that is still to be reported.
 */
#include "views/pgv/gesture.h"

#include "views/pgv/node_panel.h"
#include "views/pgv/tracker.h"
#include "views/pgv/viewer.h"

#include "base/process/input_state.h"
#include "graphics/cache/graphic_cache.h"
#include "gui/lengths.h"
#include "platform/system/system_values.h"
#include "services/drag_cursor.h"

#include <algorithm>
#include <cstdlib>

namespace client {

namespace {

constexpr uint32_t kSelectsOnPress = 0x4000; // a bit of the attribute word
constexpr uint32_t kReportsDropPlaces = 0x10000;
constexpr int32_t kDropPlace = 557;
// Values of the drop state that ReadDropAnswer receives. Other values, such as the 0 set by Press,
// leave the drop allowed.
enum DropState : int32_t { kDropForbidden = 1, kDragCancelled = 2 };

using HitOrder = C_Fe__PGVView::HitOrder;

RECT GetGroupRect(const C_Fe__PGVView& view, const C_Fe__PGVGrafikNode& node)
{
    return view.GetCanvas().Project(node.GetGroupMin(), SubtractVector(node.GetGroupMax(), node.GetGroupMin()));
}

} // namespace

// --- Pressing -------------------------------------------------------------------------------------------------------

void C_NodeGesture::Press(const POINT& point)
{
    // A gesture still in progress must end and report its selection before its fields are
    // overwritten.
    Lose();
    mCurrent.start = point;
    // The answer to an earlier drag would otherwise still forbid the drop at the end of this one.
    mDropState = 0;
    mDragImageGraphic = -1;
    mViewer.SetCapture();
    const C_Fe__PGVView::Nodes marked = mView.GetMarkedNodes();
    Node* atBorder = nullptr;
    // Handles of marked nodes are tried before the nodes under the mouse. The first sizing handle
    // wins at once, while a hit on the middle is only remembered, because a later marked node may
    // still offer a sizing handle here.
    for (Node* node : marked) {
        const int32_t handle = node->IsSelectable() && mViewer.IsEditable()
                                   ? C_Fe__PGVTracker(mView, *node).HitTest(point)
                                   : C_Fe__PGVTracker::kNone;
        if (handle == C_Fe__PGVTracker::kMiddle && !atBorder)
            atBorder = node;
        if (handle == C_Fe__PGVTracker::kMiddle || handle == C_Fe__PGVTracker::kNone)
            continue;
        mCurrent.mode = Mode::Resizing;
        mCurrent.node = node->GetId();
        mCurrent.handle = handle;
        mCurrent.from = mCurrent.now = node->GetScreenRect();
        mbSelectionChanged = true; // servers expect a selection event for a click on a handle, too
        return;
    }

    const auto hits = mView.HitTest(point, marked.size() > 1 ? HitOrder::SelectedFirst : HitOrder::ByDepth);
    if (C_Fe__PGVView::FindSelectable(hits)) {
        Node* node = C_Fe__PGVView::FindMarked(hits);
        if (IsCtrlDown() && !IsAltDown() && node) {
            mView.DeselectNode(*node);
            mbSelectionChanged = true;
            mCurrent.mode = Mode::Pressed; // the selection is sent when the button is released
            return mSelection.Show();
        }
        const Node* former = node;
        // If the viewer reports hovering, a press without Alt takes the first selectable node.
        // Otherwise a marked node under the mouse is kept, and the next one in the stack is taken
        // only with Alt or if none is marked.
        const bool prefersTop = mViewer.Reports(kReportsNodeHover) && !IsAltDown();
        const bool takesNext = !prefersTop && (!node || IsAltDown());
        if (prefersTop)
            node = C_Fe__PGVView::FindSelectable(hits);
        else if (takesNext)
            node = C_Fe__PGVView::PickNextStacked(hits, node);
        const bool isOnly = marked.size() == 1 && marked.front() == node;
        // PressedAgain lets the release step on to the next node in the stack. Pressing the only
        // marked node gives this mode, but with A and B marked a press on A gives Pressed, and the
        // release reduces the selection to A.
        mCurrent.mode = (isOnly && !prefersTop) || (takesNext && node == former) ? Mode::PressedAgain : Mode::Pressed;
        return PressNode(*node, point);
    }
    if (atBorder) { // the border may be the only part of the node that no panel covers
        // The node is marked already, so the selection stays as it is and the press only prepares
        // a move.
        mCurrent.mode = Mode::Pressed;
        mCurrent.node = atBorder->GetId();
        return;
    }
    mSelection.DeselectAll();
    // The release thus reports the emptied selection even if the band catches no node.
    mbSelectionChanged = true;
    mCurrent.mode = Mode::Band;
}

void C_NodeGesture::PressNode(Node& node, const POINT& point)
{
    // A press on a marked node keeps the others marked, so that they can be dragged together.
    // ReleaseOnNode drops them if no drag follows.
    if (!node.IsMarked() && !IsCtrlDown())
        mView.DeselectAll();
    const bool wasMarked = node.IsMarked();
    mCurrent.node = node.GetId();
    mSelection.Select(node);
    mbSelectionChanged = true;
    // Only a press that newly marks the node is passed on to a control. Without a control the
    // mapping below yields screen coordinates, which are not used.
    const HWND control = wasMarked ? 0 : mViewer.FindControlAt(point);
    POINT inControl = mViewer.ToClient(point);
    MapWindowPoints(mViewer.m_hWnd, control, &inControl, 1);
    C_Feme_PGVNodeWLPanel* const panel = control ? mViewer.FindPanel(node.GetId()) : nullptr;
    const bool reachesControl = panel && !panel->IsPartOfNode(control, inControl);
    // Ends the gesture before the control gets the click, as the viewer would otherwise keep the
    // mouse capture. The selection has to be sent now, because the gesture will be idle when the
    // button goes up.
    if (reachesControl)
        End();
    if (reachesControl || mViewer.C_Client__Element::GetStyle(false) & kSelectsOnPress)
        SendSelection(point);
    if (!reachesControl)
        return;
    // The click that selects a node also reaches the control under the mouse.
    platform::SendMessage(control, WM_LBUTTONDOWN, MK_LBUTTON, MAKELPARAM(inControl.x, inControl.y));
}

// --- Moving ---------------------------------------------------------------------------------------------------------

void C_NodeGesture::Move(const POINT& point)
{
    constexpr WidgetLength kStillAClick{4};
    const POINT& start = mCurrent.start;
    switch (mCurrent.mode) {
    case Mode::Idle: break;
    case Mode::PressedAgain:
    case Mode::Pressed:
        // Both offsets must stay below the length. If it comes to 4 pixels, (3, -3) is still a
        // click and (4, 0) begins a move. Once the mode is Moving, going back to the start does
        // not make it a click again.
        if (std::abs(point.x - start.x) < kStillAClick && std::abs(point.y - start.y) < kStillAClick)
            break;
        BeginMoving();
        [[fallthrough]];
    case Mode::Moving:
    case Mode::Resizing: Track(point); break;
    case Mode::Band:
        // The mouse may be on any side of the start, so the corners are sorted. Release reads the
        // band from this outline.
        SetOutlines({{std::min(start.x, point.x), std::min(start.y, point.y), std::max(start.x, point.x),
                      std::max(start.y, point.y)}});
        break;
    }
}

// Moves the whole group of the node, together with all other selected nodes. Nodes inside another moving node are left
// out, as they move with it anyway.
void C_NodeGesture::BeginMoving()
{
    Node* pressed = mView.FindNode(mCurrent.node);
    mCurrent.mode = Mode::Moving;
    mCurrent.handle = C_Fe__PGVTracker::kMiddle;
    if (!pressed) {
        // The mode stays Moving, so the release does not count as a click, but there is no node to
        // track.
        mCurrent.node = -1;
        return;
    }
    Node& lead = pressed->FindGroupTop();
    mCurrent.node = lead.GetId();
    mCurrent.from = mCurrent.now = lead.GetScreenRect();
    C_Fe__PGVView::Nodes movers{&lead};
    for (Node* marked : mView.GetMarkedNodes()) {
        Node& top = marked->FindGroupTop();
        // Keeps the rule that no mover lies inside another. If C lies inside B and both are
        // marked, C may be added first and is erased when B comes. A group around the lead is
        // skipped instead, since the tracked rectangle belongs to the lead.
        const bool comesAnyway =
            std::ranges::any_of(movers, [&top](const Node* mover) { return top.IsInside(*mover); });
        if (comesAnyway || lead.IsInside(top))
            continue;
        std::erase_if(movers, [&top](const Node* mover) { return mover->IsInside(top); });
        movers.push_back(&top);
    }
    mCurrent.movers.clear();
    for (const Node* mover : movers)
        mCurrent.movers.push_back(mover->GetId());
}

void C_NodeGesture::Track(const POINT& point)
{
    constexpr WidgetLength kStillNoCopy{5};
    const Node* node = mView.FindNode(mCurrent.node);
    if (!node)
        return;
    // Each step starts from the original rectangle, so that corrections by AdjustTrackRect do not
    // add up.
    RECT rect = mCurrent.from;
    const LONG dx = point.x - mCurrent.start.x;
    const LONG dy = point.y - mCurrent.start.y;
    const int32_t handle = mCurrent.handle;
    const bool isMove = handle == C_Fe__PGVTracker::kMiddle;
    // DragOutside has reset the gesture when it returns true, so nothing below may run.
    if (isMove && mViewer.Reports(kReportsDrag) && DragOutside())
        return;
    if (!mViewer.IsEditable())
        return; // nodes that cannot be moved can still be dragged out
    if (isMove)
        ShowMoveCursor();
    const auto isOneOf = [handle](std::initializer_list<int32_t> handles) {
        return std::ranges::find(handles, handle) != handles.end();
    };
    // Handles 0 to 3 are the corners, clockwise from the upper left, and 4 to 7 the sides,
    // clockwise from the top. Handle 5 with dx = 10 moves the right side alone by 10.
    rect.left += isMove || isOneOf({0, 3, 7}) ? dx : 0;
    rect.right += isMove || isOneOf({1, 2, 5}) ? dx : 0;
    rect.top += isMove || isOneOf({0, 1, 4}) ? dy : 0;
    rect.bottom += isMove || isOneOf({2, 3, 6}) ? dy : 0;
    const SIZE image = mViewer.GetGraphicSize(node->GetFace(mView.GetViewpoint()).image.GetId());
    // With Ctrl held, a move this short leaves the node at its start, so the release sends
    // nothing.
    const bool isStill = std::abs(dx) <= kStillNoCopy && std::abs(dy) <= kStillNoCopy;
    const RECT now = isMove && isStill && IsCtrlDown() ? mCurrent.from
                                                       : C_Fe__PGVTracker(mView, *node)
                                                             .AdjustTrackRect(handle, rect, mViewer.GetGrid(), image)
                                                             .value_or(mCurrent.from);
    // Mouse moves that leave the adjusted rectangle unchanged cause neither an event nor a
    // repaint.
    if (EqualRect(&now, &mCurrent.now))
        return;
    mCurrent.now = now;
    if (mViewer.Reports(kReportsDropPlaces))
        SendDropPossible(point);

    std::vector<RECT> outlines;
    if (!isMove)
        outlines.push_back(now);
    // The outlines follow the adjusted rectangle of the lead, not the mouse. If the mouse went 10
    // pixels but the lead only 8, all of them shift by 8. The list is empty while resizing.
    for (const int32_t id : mCurrent.movers) {
        if (const Node* mover = mView.FindNode(id)) {
            RECT outline = GetGroupRect(mView, *mover);
            OffsetRect(&outline, now.left - mCurrent.from.left, now.top - mCurrent.from.top);
            outlines.push_back(outline);
        }
    }
    SetOutlines(std::move(outlines));
}

// Repaints only the lines of the rectangles, one by one, as the area they enclose may be large.
void C_NodeGesture::SetOutlines(std::vector<RECT> outlines)
{
    // The new outlines must be in place before the first repaint, as UpdateWindow paints at once.
    // The former lines are repainted too, which removes them.
    const std::vector<RECT> former = std::exchange(mCurrent.outlines, std::move(outlines));
    for (const auto* list : {&former, &std::as_const(mCurrent.outlines)}) {
        for (const RECT& outline : *list) {
            for (const RECT& line : {RECT{outline.left, outline.top, outline.right, outline.top + 1},
                                     RECT{outline.left, outline.bottom - 1, outline.right, outline.bottom},
                                     RECT{outline.left, outline.top, outline.left + 1, outline.bottom},
                                     RECT{outline.right - 1, outline.top, outline.right, outline.bottom}}) {
                mViewer.InvalidateCanvas(line);
                mViewer.UpdateWindow();
            }
        }
    }
}

void C_NodeGesture::ShowMoveCursor() const
{
    // An answer to a drop event can also arrive when no node is being moved; the cursor is then
    // left alone.
    if (mCurrent.mode != Mode::Moving)
        return;
    constexpr UINT kCopy = 155, kNotHere = 159;
    const UINT allowed = IsCtrlDown() ? kCopy : IDC_SIZEALL;
    const UINT id = mDropState == kDropForbidden ? kNotHere : allowed;
    C_Fe__GrafikCache& graphics = mViewer.GetController()->GetGraphicTable();
    const C_StringA picture = mDragImageGraphic > 0 ? graphics.GetGraphicName(mDragImageGraphic) : C_StringA();
    SetCursor(BuildDragCursor(LoadCursor(0, id), graphics, picture));
}

void C_NodeGesture::ReadDropAnswer(C_Buffer& reader)
{
    reader.ReadInt32(mDropState);
    reader.ReadInt32(mDragImageGraphic);
    // End resets the gesture, so a later release moves nothing and only reports a changed
    // selection.
    if (mDropState == kDragCancelled && (mCurrent.mode == Mode::Moving || mCurrent.mode == Mode::Resizing))
        End();
    else
        ShowMoveCursor();
}

void C_NodeGesture::SendDropPossible(const POINT& point)
{
    C_Buffer* event = mViewer.GetProtocol() >= since::kNodesUnderMouse ? mViewer.BeginEvent(kDropPlace) : nullptr;
    if (!event)
        return;
    event->WriteInt32(point.x);
    event->WriteInt32(point.y);
    mViewer.WriteNodesAt(*event, point);
}

void C_NodeGesture::FollowMovedNode()
{
    if ((mCurrent.mode != Mode::Moving && mCurrent.mode != Mode::Resizing) || mCurrent.node < 0)
        return;
    const Node* node = mView.FindNode(mCurrent.node);
    if (!node)
        return End();
    // Track adds the mouse distance to this rectangle. If a node at 100 was dragged by 20 and has
    // meanwhile moved to 150, its outline goes from 120 to 170 before adjustment.
    const RECT former = std::exchange(mCurrent.from, node->GetScreenRect());
    if (EqualRect(&former, &mCurrent.from))
        return;
    POINT mouse;
    GetCursorPos(&mouse);
    mViewer.ScreenToClient(&mouse);
    mViewer.PostMessage(WM_MOUSEMOVE, MK_LBUTTON, MAKELPARAM(mouse.x, mouse.y)); // lets the outlines follow the node
}

bool C_NodeGesture::DragOutside()
{
    POINT mouse;
    GetCursorPos(&mouse);
    if (mViewer.WindowRect().PtInRect(mouse))
        return false;
    // Releases the capture before the viewer starts its own drag. The selection is reported here
    // and the flag cleared, so that Release does not send it again.
    End();
    mSelection.Tell();
    mbSelectionChanged = false;
    mViewer.DragNodes();
    return true;
}

void C_NodeGesture::End()
{
    // Needs the old outlines to repaint them away, so it comes before the reset.
    SetOutlines({});
    // The reset precedes ReleaseCapture, which sends WM_CAPTURECHANGED at once. A handler that
    // calls Lose then finds the mode Idle and returns.
    const Mode mode = std::exchange(mCurrent, {}).mode;
    if (GetCapture() == mViewer.m_hWnd)
        ReleaseCapture();
    if ((mode == Mode::Moving || mode == Mode::Resizing) && mViewer.Reports(kReportsDropPlaces))
        SendDropPossible({-1, -1}); // tells the server that the drag is over, however it ended
}

// Ends the gesture when another window will receive the release of the mouse button.
void C_NodeGesture::Lose()
{
    if (mCurrent.mode == Mode::Idle)
        return;
    End();
    if (std::exchange(mbSelectionChanged, false))
        mSelection.Tell();
}

// --- Releasing ------------------------------------------------------------------------------------------------------

void C_NodeGesture::Release(const POINT& point)
{
    // End clears mCurrent, so the work below needs this copy.
    const S_Gesture gesture = mCurrent;
    const bool isForbidden = mDropState == kDropForbidden;
    if (gesture.mode != Mode::Idle)
        End();
    switch (gesture.mode) {
    case Mode::Band: {
        // Without a move there is no band, and the selection stays empty.
        if (gesture.outlines.empty())
            break;
        for (Node* node : mView.HitTestRect(gesture.outlines.front(), IsAltDown())) {
            if (node->IsSelectable())
                mView.SelectNode(*node);
        }
        mSelection.Show();
        break;
    }
    case Mode::PressedAgain:
    case Mode::Pressed:
        // ReleaseOnNode reads the mode from mCurrent, which End has just reset.
        mCurrent.mode = gesture.mode;
        ReleaseOnNode(point);
        mCurrent = {};
        break;
    case Mode::Moving:
    case Mode::Resizing:
        // Skips the move or resize only; a selection changed by the press is still sent below.
        if (isForbidden || EqualRect(&gesture.from, &gesture.now))
            break;
        gesture.mode == Mode::Moving ? MoveNodes(gesture) : ResizeNodes(gesture);
        break;
    case Mode::Idle: break; // nodes selected by the press stay selected when the drag is cancelled
    }
    if (mbSelectionChanged)
        SendSelection(point);
}

// A click without a move reduces the selection to one node, or selects the next node in the stack.
void C_NodeGesture::ReleaseOnNode(const POINT& point)
{
    const auto hits = mView.HitTest(point, HitOrder::ByDepth);
    const auto& marked = mView.GetMarkedNodes();
    Node* node = C_Fe__PGVView::FindMarked(hits);
    if (!node || IsCtrlDown())
        return;
    if (marked.size() > 1) {
        if (!mbSelectionChanged)
            return; // the press has already been reported
        mView.DeselectAll();
        mSelection.Select(*node);
    } else if (mCurrent.mode == Mode::PressedAgain) {
        Node* next = C_Fe__PGVView::PickNextStacked(hits, node);
        if (!next || next == node)
            return;
        mView.DeselectAll();
        mbSelectionChanged = true;
        mSelection.Select(*next);
    }
}

void C_NodeGesture::SendSelection(const POINT& point)
{
    mbSelectionChanged = false;
    mSelection.Tell();
    mViewer.SendSelectPoint(mView.GetCanvas().ToSpace(point));
}

// Moves all nodes by the same distance, each as far as its limits allow.
void C_NodeGesture::MoveNodes(const S_Gesture& gesture)
{
    const Node* lead = mView.FindNode(gesture.node);
    if (!lead)
        return;
    C_Point3D position = lead->GetPosition();
    C_Point3D size = lead->GetSize();
    mView.GetCanvas().Unproject(gesture.now, position, size);
    // The distance comes from the lead alone. If it goes from 10 to 25, a node at 40 gets the
    // target 55, which its own limits may then change.
    const C_Point3D distance = SubtractVector(position, lead->GetPosition());
    for (const int32_t id : gesture.movers) {
        Node* node = mView.FindNode(id);
        if (!node)
            continue;
        C_Point3D target = AddVector(node->GetPosition(), distance);
        size = node->GetSize();
        node->ConstrainMove(target, size);
        mViewer.SendPosSize(*node, &target, nullptr);
    }
    mViewer.UpdateLayout();
}

// Resizes all selected nodes by the same amount, or to the same size while Alt is held, each as far as its limits
// allow. Nodes inside another selected node keep their relative position.
void C_NodeGesture::ResizeNodes(const S_Gesture& gesture)
{
    const Node* lead = mView.FindNode(gesture.node);
    if (!lead)
        return;
    const S_Canvas& canvas = mView.GetCanvas();
    C_Point3D position = lead->GetPosition(), size = lead->GetSize();
    C_Point3D formerPosition = position, formerSize = size;
    canvas.Unproject(gesture.now, position, size);
    // Converting the starting rectangle in the same way makes a side that was not dragged compare
    // equal below. The stored position could differ from it by rounding to pixels.
    canvas.Unproject(gesture.from, formerPosition, formerSize);
    const C_Point3D moved = SubtractVector(position, lead->GetPosition());
    const C_Point3D grown = SubtractVector(size, lead->GetSize());
    const C_Fe__PGVView::Nodes marked = mView.GetMarkedNodes();
    for (Node* node : marked) {
        C_Point3D newSize = node->GetSize();
        for (int axis = 0; axis < 3; ++axis) {
            // Axes in which the lead did not change are left alone. If the lead grows from 100 to
            // 130, a node of 50 becomes 80, or 130 with Alt, before its limit applies.
            if (grown[axis] != 0)
                newSize[axis] = node->LimitSize(axis, IsAltDown() ? size[axis] : newSize[axis] + grown[axis]);
        }
        const bool isCarried =
            std::ranges::any_of(marked, [node](const Node* other) { return other != node && node->IsInside(*other); });
        if (IsAltDown() || isCarried) {
            mViewer.SendPosSize(*node, nullptr, &newSize);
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
        // ConstrainEdges may have shifted either edge, so the size is taken from them again.
        newSize = SubtractVector(to, from);
        mViewer.SendPosSize(*node, &from, &newSize);
    }
    mViewer.UpdateLayout();
}

} // namespace client
