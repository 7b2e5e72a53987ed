// Mouse and keyboard in the graph viewer. What happens while the mouse button is down is in gesture.cpp.
#include "views/pgv/viewer.h"

#include "views/pgv/node_panel.h"

#include "base/process/input_state.h"
#include "comm/commands.h"
#include "platform/system/system_values.h"

namespace client {

namespace {

constexpr uint8_t kNodesAreEditable = 0x20; // a bit of the viewer flags

using HitOrder = C_Fe__PGVView::HitOrder;

} // namespace

bool C_Feme_PGV::IsEditable() const
{
    return mViewerFlags & kNodesAreEditable && !IsInsideReadOnly();
}

// --- The mouse ------------------------------------------------------------------------------------------------------

void C_Feme_PGV::OnLButtonDown(UINT flags, CPoint point)
{
    C_Fe_ScrollView::OnLButtonDown(flags, point);
    if (!IsInsideEnabled())
        return;
    if (GetController()->GetFocusedElement() != this)
        platform::SetFocus(m_hWnd);
    HoldStep(GetController(), StepHold::Press); // the selection is recorded only at the release
    mGesture.Press(ToCanvas(point));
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
    if (mGesture.IsUnderWay())
        return mGesture.End();
    if (!IsInsideEnabled())
        return;
    const POINT place = ToCanvas(point);
    const auto hits = mView.HitTest(place, HitOrder::SelectedFirst);
    Node* const marked = C_Fe__PGVView::FindMarked(hits);
    if (Node* node = marked ? marked : C_Fe__PGVView::FindSelectable(hits)) {
        if (!node->IsMarked() && !IsCtrlDown())
            mView.DeselectAll();
        mSelection.Select(*node);
    }
    if (!hits.empty())
        mSelection.Tell();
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
    C_Fe_ScrollView::OnLButtonDblClk(flags, point);
    C_Buffer* event = GetProtocol() >= since::kNodeDoubleClicks ? BeginEvent(COM_DoubleClick) : nullptr;
    if (C_EventRecorder* recorder = event ? GetController()->GetRecorder() : nullptr)
        recorder->RecordTestEvent3(*event, *this, point.x, point.y);
}

void C_Feme_PGV::OnMouseMove(UINT flags, CPoint point)
{
    C_Fe_ScrollView::OnMouseMove(flags, point);
    if (!(flags & MK_LBUTTON))
        mGesture.Lose();
    if (!IsInsideEnabled() || IsInsideReadOnly())
        return;
    const POINT place = ToCanvas(point);
    if (Reports(kReportsNodeHover)) {
        AwaitMouseLeave(m_hWnd);
        const auto hits = mView.HitTest(place, HitOrder::SelectedFirst);
        SendEnterLeave(hits.empty() ? nullptr : hits.front());
    }
    mGesture.Move(place);
}

void C_Feme_PGV::OnCaptureChanged(CWnd* next)
{
    C_Fe_ScrollView::OnCaptureChanged(next);
    if (next != this)
        mGesture.Lose();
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

void C_Feme_PGV::OnLButtonUp(UINT flags, CPoint point)
{
    C_Fe_ScrollView::OnLButtonUp(flags, point);
    mGesture.Release(ToCanvas(point));
    ReleaseStep(GetController(), StepHold::Press);
}

void C_Feme_PGV::DragNodes()
{
    if (!BeginDrag())
        DeferDrag(); // the server is still busy
}

// --- Keys -----------------------------------------------------------------------------------------------------------

void C_Feme_PGV::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    if (key == VK_ESCAPE && mGesture.IsUnderWay())
        return mGesture.End();
    C_Fe_ScrollView::OnKeyDown(key, repeat, flags);
    if (key == VK_CONTROL)
        mGesture.ShowMoveCursor();
}

void C_Feme_PGV::OnKeyUp(UINT key, UINT repeat, UINT flags)
{
    C_Fe_ScrollView::OnKeyUp(key, repeat, flags);
    if (key == VK_CONTROL)
        mGesture.ShowMoveCursor();
}

void C_Feme_PGV::OnChar(UINT character, UINT repeat, UINT flags)
{
    CWnd* frame = GetForm()->GetFormWindow();
    if (character == VK_TAB && !mSelection.SelectNext(IsShiftDown()) && frame)
        frame->SendMessage(WM_CHAR, VK_TAB); // there is no other node to select, so the form moves the focus
    C_Fe_ScrollView::OnChar(character, repeat, flags);
}

} // namespace client
