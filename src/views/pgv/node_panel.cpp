#include "views/pgv/node_panel.h"

#include "views/pgv/viewer.h"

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
    mbAttached = viewer && viewer->AttachPanel(*this);
    if (mbAttached)
        viewer->UpdatePanels();
}

void C_Feme_PGVNodeWLPanel::Place(const RECT& rect, HWND above, bool shown, bool active)
{
    const S_Rect4 former = C_Client__Element::GetWindowRect();
    const bool hasNewSize =
        former.right - former.left != rect.right - rect.left || former.bottom - former.top != rect.bottom - rect.top;
    SetOwnRect({rect.left, rect.top, rect.right, rect.bottom});
    SetWindowPos(above, rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top, SWP_NOACTIVATE);
    mbNodeShown = shown;
    mbActive = active;
    UpdateState();
    if (hasNewSize)
        T_WindowContainer::RelayoutTwice(false);
}

void C_Feme_PGVNodeWLPanel::ApplyStyles(uint32_t oldAttributes)
{
    C_Client__PanelBase::ApplyStyles(oldAttributes);
    UpdateState();
}

// The first click selects the node; what is in a panel wakes up with it.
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
    if (!viewer || !anchoring || !anchoring->HasContentEdge(kHorizontal) || !anchoring->HasContentEdge(kVertical))
        return;
    int32_t width = 0;
    int32_t height = 0;
    if (MeasureContent(true, true, -1, -1, width, height) && width > 0 && height > 0)
        viewer->FitNodeToPanel(GetTag(), {width, height});
}

BOOL C_Feme_PGVNodeWLPanel::OnEraseBkgnd(CDC* dc)
{
    PaintChildrenBackground(m_hWnd, dc->m_hDC, GetStateBackColor(kGenericColours));
    return TRUE;
}

void C_Feme_PGVNodeWLPanel::OnPaint()
{
    CPaintDC dc(this); // the background is all there is
}

static bool IsForViewer(UINT message)
{
    return message == WM_MOUSEMOVE || message == WM_LBUTTONDOWN || message == WM_LBUTTONUP || message == WM_RBUTTONDOWN;
}

// Beside its controls a panel is a part of its node.
LRESULT C_Feme_PGVNodeWLPanel::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    if (C_Feme_PGV* viewer = IsForViewer(message) ? FindViewer() : nullptr) {
        viewer->ForwardMouse(m_hWnd, message, wParam, lParam);
        return 0;
    }
    return T_WindowContainer::WindowProc(message, wParam, lParam);
}

// And so is what cannot be changed.
BOOL C_Feme_PGVNodeWLPanel::PreTranslateMessage(MSG* message)
{
    C_Feme_PGV* viewer = IsForViewer(message->message) && message->hwnd != m_hWnd ? FindViewer() : nullptr;
    if (viewer) {
        const C_Client__Element* element = FindChildByWindow(message->hwnd);
        if (element && element != this && element->IsInsideReadOnly()) {
            viewer->ForwardMouse(message->hwnd, message->message, message->wParam, message->lParam);
            return TRUE;
        }
    }
    return T_WindowContainer::PreTranslateMessage(message);
}

} // namespace client
