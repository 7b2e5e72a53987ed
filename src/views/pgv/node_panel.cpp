/*
 * Holds controls inside a node of a graph and lets the user handle the node through them. Place
 * sets the rectangle and whether the node is shown and selected, from which UpdateState derives
 * whether the window is visible and enabled. In return the panel reports the size of its content,
 * has the viewer paint the node as its background, and passes mouse messages on: WindowProc those
 * to the panel itself, PreTranslateMessage those to its controls.
 */
#include "views/pgv/node_panel.h"

#include "table/grid.h"
#include "views/pgv/viewer.h"

#include "gui/lengths.h"

#include "platform/system/system_values.h"

namespace client {

C_Feme_PGVNodeWLPanel::C_Feme_PGVNodeWLPanel(C_Buffer& reader, C_Client__Form* form)
    : T_WindowContainer(reader, form, COLOR_BTNTEXT, COLOR_BTNFACE, true)
{
    ReadChildAttributes(reader);
    ReadPanelExtras(kAllGroups, reader);
}

C_Feme_PGV* C_Feme_PGVNodeWLPanel::FindViewer() const
{
    C_Client__PanelBase* parent = GetParentElement();
    while (parent && !dynamic_cast<C_Feme_PGV*>(parent))
        parent = parent->GetParentElement();
    return dynamic_cast<C_Feme_PGV*>(parent);
}

void C_Feme_PGVNodeWLPanel::CreateElementWindow()
{
    CreateWindowOfClass(nullptr, WS_CLIPCHILDREN, GetId());
    C_Feme_PGV* viewer = FindViewer();
    // Must be set before PlacePanels, since UpdateState hides a panel that is not attached.
    mbAttached = viewer && viewer->AttachPanel(*this);
    if (mbAttached)
        viewer->PlacePanels();
}

void C_Feme_PGVNodeWLPanel::Place(const RECT& rect, HWND above, bool shown, bool active)
{
    // Read before the new rectangle is stored below. If only the position differs, the panel is
    // neither repainted nor laid out again.
    const S_Rect4 former = C_Client__Element::GetWindowRect();
    const bool hasNewSize =
        former.right - former.left != rect.right - rect.left || former.bottom - former.top != rect.bottom - rect.top;
    GetLayout().SetRect({rect.left, rect.top, rect.right, rect.bottom});
    SetOwnRect(GetLayout().GetRect());
    SetWindowPos(above, rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top, SWP_NOACTIVATE);
    mbNodeShown = shown;
    mbActive = active;
    UpdateState();
    if (hasNewSize) {
        Invalidate();
        // Calls the base version, because this class's own would ask the viewer to fit the node to
        // the panel, in answer to a size that has just been set.
        T_WindowContainer::RelayoutTwice(false);
    }
}

void C_Feme_PGVNodeWLPanel::SpareFrame(bool hasFrame)
{
    const CSize size = hasFrame ? WindowRect().Size() : CSize(0, 0);
    // The region leaves out one pixel on each side: a panel of 100 by 60 keeps columns 1 to 98 and
    // rows 1 to 58. It does not grow with the window, so it is set again when the size changes.
    // Windows owns it after the call, so it is not deleted here.
    if (std::exchange(mInsideFrame, size) != size)
        SetWindowRgn(m_hWnd, hasFrame ? CreateRectRgn(1, 1, size.cx - 1, size.cy - 1) : 0, TRUE);
}

void C_Feme_PGVNodeWLPanel::ApplyStyles(uint32_t oldAttributes)
{
    C_Client__PanelBase::ApplyStyles(oldAttributes);
    UpdateState();
}

// The first click selects the node, and only then are the controls in its panel enabled.
void C_Feme_PGVNodeWLPanel::UpdateState()
{
    if (!m_hWnd)
        return;
    EnableWindow(mbActive && IsInsideEnabled());
    ShowWindow(mbAttached && mbNodeShown && IsShown() ? SW_SHOWNA : SW_HIDE);
}

void C_Feme_PGVNodeWLPanel::OnSize(UINT type, int cx, int cy)
{
    T_WindowContainer::OnSize(type, cx, cy);
    NoteResize();
}

void C_Feme_PGVNodeWLPanel::RelayoutTwice(bool includeHidden)
{
    T_WindowContainer::RelayoutTwice(includeHidden);
    C_Feme_PGV* viewer = mbAttached ? FindViewer() : nullptr;
    const C_Client__MskAlignment* anchoring = GetAnchoring();
    // Only a panel whose width and height both depend on its content may resize the node. A failed
    // or empty measurement below leaves the node alone.
    if (!viewer || !anchoring || !anchoring->HasContentEdge(kHorizontal) || !anchoring->HasContentEdge(kVertical))
        return;
    int32_t width = 0;
    int32_t height = 0;
    if (MeasureContent({.horizontal = true, .vertical = true}, width, height) && width > 0 && height > 0)
        viewer->FitNodeToPanel(GetTag(), {width, height});
}

BOOL C_Feme_PGVNodeWLPanel::OnEraseBkgnd(CDC* dc)
{
    // The node is painted over this background, into the panel's own window. TRUE tells Windows
    // that nothing is left to erase.
    PaintChildrenBackground(m_hWnd, dc->m_hDC, GetStateBackColor(kGenericColours));
    if (C_Feme_PGV* viewer = mbAttached ? FindViewer() : nullptr)
        viewer->PaintNodeOf(*this, dc->m_hDC);
    return TRUE;
}

void C_Feme_PGVNodeWLPanel::OnPaint()
{
    CPaintDC dc(this); // only validates the window, as everything is painted with the background
}

static bool IsForViewer(UINT message)
{
    // The right button is absent because read-only controls keep their context menu; WindowProc
    // adds it for the panel's own area.
    return message == WM_MOUSEMOVE || message == WM_LBUTTONDOWN || message == WM_LBUTTONUP;
}

// Mouse messages that hit no control of the panel go to the viewer, as if they had hit the node.
LRESULT C_Feme_PGVNodeWLPanel::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    if (C_Feme_PGV* viewer = IsForViewer(message) || message == WM_RBUTTONDOWN ? FindViewer() : nullptr) {
        viewer->ForwardMouse(m_hWnd, message, wParam, lParam);
        return 0;
    }
    return T_WindowContainer::WindowProc(message, wParam, lParam);
}

// The user can drag a node by the column captions of a table in it. Column borders, pictures and sort markers still
// work as in any table.
static bool IsGripOfNode(const C_Gui_Table& table, const POINT& point)
{
    constexpr WidgetLength kPictureRoom{22}, kMarkerRoom{21};
    const C_Gui_TabHeader& header = table.GetHeader();
    if (!header.IsShown() || header.IsActive() || point.y >= table.GetDataRect().top ||
        header.ResizeGripFromPoint(point.x) >= 0)
        return false;
    const C_Gui_TabHeaderInfo* entry = header.GetEntry(header.ColumnFromX(point.x));
    const int32_t line = header.LineFromY(point.y);
    // A point in the header that hits no caption is a grip as well.
    if (!entry || line < 0)
        return true;
    const int32_t left = *entry->paintedX;
    const int32_t right = std::min<int32_t>(left + entry->GetWidth(), table.GetDataRect().right);
    const bool hasPicture = entry->lines[static_cast<size_t>(line)].leftImage > 0;
    // If the two lengths come to 22 and 21 pixels, a caption painted from 100 to 180 is a grip up
    // to 159, and with a picture only from 122 on.
    return point.x <= right - kMarkerRoom && !(hasPicture && point.x < left + kPictureRoom);
}

// Read-only elements also belong to the node, but keep their own context menu.
bool C_Feme_PGVNodeWLPanel::IsPartOfNode(HWND control, const POINT& point)
{
    const C_Client__Element* element = FindChildByWindow(control);
    const auto* table = dynamic_cast<C_Gui_Table*>(CWnd::FromHandlePermanent(control));
    return (table && IsGripOfNode(*table, point)) || (element && element != this && element->IsInsideReadOnly());
}

BOOL C_Feme_PGVNodeWLPanel::PreTranslateMessage(MSG* message)
{
    // Runs before the message reaches the control, and returning TRUE below keeps it from getting
    // there. Messages to the panel itself are left to WindowProc.
    C_Feme_PGV* viewer = IsForViewer(message->message) && message->hwnd != m_hWnd ? FindViewer() : nullptr;
    const POINT point{GET_X_LPARAM(message->lParam), GET_Y_LPARAM(message->lParam)};
    if (!viewer || !IsPartOfNode(message->hwnd, point))
        return T_WindowContainer::PreTranslateMessage(message);
    constexpr UINT kMoveCursor = 30988;
    auto* table = dynamic_cast<C_Gui_Table*>(CWnd::FromHandlePermanent(message->hwnd));
    if (table && IsGripOfNode(*table, point))
        table->GetMouse().SetTableCursor(LoadCursor(0, kMoveCursor));
    viewer->ForwardMouse(message->hwnd, message->message, message->wParam, message->lParam);
    return TRUE;
}

} // namespace client
