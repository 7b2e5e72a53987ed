/*
 * Stands between the rich text control and the element that holds it. Window messages are first
 * checked against the owner's answers here and then go on to the base classes, which do the
 * editing. A right click settles the selection before the context menu opens, so the menu acts on
 * what is under the mouse. That menu goes to the owner only if no spelling menu was shown.
 */
#include "editors/engine/rte_edit.h"

#include "forms/controller.h"
#include "forms/form.h"

namespace client {

const C_LaenderCache_Eintrag* C_Fe__RteEdit::GetCountryEntry() const
{
    const C_Client__Element& element = *mOwner.GetElement();
    return &element.GetController()->GetCountryEntry(element.GetFormatId());
}

void C_Fe__RteEdit::OnSetFocus(CWnd* former)
{
    CRte::OnSetFocus(former);
    mOwner.OnEditorFocus();
}

void C_Fe__RteEdit::OnLButtonDown(UINT flags, CPoint point)
{
    // The owner hears of the press even when it ignores the mouse, so this must stay before the
    // check.
    mOwner.OnEditorClick();
    if (!mOwner.IgnoresMouse())
        C_BaseRteEditCtrl::OnLButtonDown(flags, point);
}

void C_Fe__RteEdit::OnLButtonDblClk(UINT flags, CPoint point)
{
    if (!mOwner.IgnoresMouse())
        C_BaseRteEditCtrl::OnLButtonDblClk(flags, point);
}

void C_Fe__RteEdit::OnRButtonDown(UINT flags, CPoint point)
{
    if (mOwner.IgnoresMouse())
        return;
    SetFocus();
    const TextPlace place = FindPlaceAt(point);
    // A click inside the selection keeps it, both ends included: with 5 to 9 selected, place 9
    // changes nothing, while 12 moves the caret there.
    const S_TextRange selection = GetEngine().GetSelection();
    if (const auto object = FindObjectAt(point))
        GetEngine().Select(*object, *object + 1);
    else if (place < selection.begin || place > selection.end)
        GetEngine().SetCaret(place);
    CRte::OnRButtonDown(flags, point);
}

void C_Fe__RteEdit::OnContextMenu(CWnd*, CPoint point)
{
    if (mOwner.IgnoresMouse())
        return;
    if (point.x == -1 && point.y == -1) { // the menu was opened with the keyboard
        const RECT caret = GetPlaceRect(GetEngine().GetCaret());
        point = CPoint(caret.left, caret.bottom);
        ClientToScreen(&point);
    }
    if (!ShowSpellMenu(point))
        mOwner.OnEditorContextMenu(point);
}

void C_Fe__RteEdit::OnChar(UINT character, UINT repeat, UINT flags)
{
    const bool isTab = character == VK_TAB && GetKeyState(VK_CONTROL) >= 0; // Ctrl+I gives the same character
    if (isTab && mOwner.TabLeavesEditor()) {
        // Without a form window the Tab is dropped, not typed.
        if (const CWnd* form = mOwner.GetElement()->GetForm()->GetFormWindow())
            form->SendMessage(WM_CHAR, VK_TAB);
        return;
    }
    CRte::OnChar(character, repeat, flags);
}

UINT C_Fe__RteEdit::OnGetDlgCode()
{
    // Only the Tab flag is taken away. The flag for all keys stays, so a Tab can still arrive as a
    // character, which OnChar then has to pass on.
    return CRte::OnGetDlgCode() & ~(mOwner.TabLeavesEditor() ? DLGC_WANTTAB : 0u);
}

} // namespace client
