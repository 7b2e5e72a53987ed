/*
 * Gives text fields one way to take in text, whether it is dropped or pasted: find a format, ask
 * whether the field accepts it, then put the text in place of the selection. The nested drop
 * target turns the calls of a drag into these steps and remembers the format between them. Pasting
 * goes through the same steps with an empty data object instead of dragged data. The target is
 * registered when a window is attached and revoked when that window is destroyed.
 */
#include "services/drag_drop_edit.h"

#include "gui/edit_menu.h"
#include "services/data_conversions.h"

#include "platform/controls/controls.h"
#include "platform/controls/edit.h"
#include "platform/dialog/message_box.h"
#include "platform/framework/menu.h"
#include "platform/system/letters.h"

namespace client {

// --- Drops ----------------------------------------------------------------------------------------------------------

DROPEFFECT C_DragDropCtrl::C_CtrlDropTarget::OnDragEnter(CWnd* window, COleDataObject* data, DWORD keyState,
                                                         CPoint point)
{
    // Looked up once per entry into the window; the many calls of OnDragOver that follow use the
    // stored value.
    mFormat = mOwner.GetAcceptableFormat(*data);
    return OnDragOver(window, data, keyState, point);
}

DROPEFFECT C_DragDropCtrl::C_CtrlDropTarget::OnDragOver(CWnd*, COleDataObject*, DWORD keyState, CPoint)
{
    // Shift alone asks for a move; Shift with Ctrl, or neither, for a copy. The effect is chosen
    // only after CanDrop, which may change `moves`.
    bool moves = (keyState & (MK_SHIFT | MK_CONTROL)) == MK_SHIFT;
    if (!mFormat || !mOwner.CanDrop(mFormat, moves))
        return DROPEFFECT_NONE;
    return moves ? DROPEFFECT_MOVE : DROPEFFECT_COPY;
}

BOOL C_DragDropCtrl::C_CtrlDropTarget::OnDrop(CWnd*, COleDataObject* data, DROPEFFECT effect, CPoint point)
{
    return mOwner.DropData(*data, point, effect == DROPEFFECT_MOVE);
}

// --- The field ------------------------------------------------------------------------------------------------------

namespace {

// Deletes itself after the last message of its window, so it must be created with new.
class C_FieldOfDialog : public C_DragDropEdit
{
protected:
    void PostNcDestroy() override { delete this; }
};

} // namespace

void C_DragDropEdit::TakeFieldsOf(HWND dialog)
{
    for (HWND child = platform::GetWindow(dialog, GW_CHILD); child; child = platform::GetWindow(child, GW_HWNDNEXT))
        if (CompareNoCase(ClassNameOf(child), WC_EDIT) == 0 && !FromHandlePermanent(child))
            (new C_FieldOfDialog)->SubclassWindow(child);
}

bool C_DragDropEdit::HasSelection() const
{
    int start = 0, end = 0;
    GetSel(start, end);
    return start != end;
}

bool C_DragDropEdit::CanPaste() const
{
    bool moves = false;
    const UINT format = GetAcceptableFormat({});
    return format && CanDrop(format, moves);
}

UINT C_DragDropEdit::GetAcceptableFormat(const COleDataObject& data) const
{
    // Unicode is preferred, because CF_TEXT can hold only the characters of one code page.
    if (data.IsDataAvailable(CF_UNICODETEXT))
        return CF_UNICODETEXT;
    return data.IsDataAvailable(CF_TEXT) ? CF_TEXT : 0;
}

bool C_DragDropEdit::CanDrop(UINT, bool&) const
{
    return IsWritable();
}

bool C_DragDropEdit::DropData(const COleDataObject& data, const POINT&, bool)
{
    C_StringU text;
    GetDataObjectText(data, text);
    // The text passes through InOneLine unless the field can show several lines.
    if (!(GetStyle() & ES_MULTILINE))
        text = C_StringU(std::u16string_view(platform::InOneLine(text.GetView())));
    // The text replaces the selection or goes in at the caret; the point of the drop is not used.
    // TRUE lets the user undo it.
    ReplaceSel(text.GetText(), TRUE);
    SetFocus();
    return true;
}

void C_DragDropEdit::Paste()
{
    if (CanPaste())
        DropData({}, {}, false);
    else
        MessageBeep(MB_OK);
}

void C_DragDropEdit::PreSubclassWindow()
{
    CEdit::PreSubclassWindow();
    // The window handle is already attached here, which registration needs.
    mTarget.Register(this);
}

void C_DragDropEdit::OnDestroy()
{
    // Must happen while the window still exists, so before the base class handles the message.
    mTarget.Revoke();
    CEdit::OnDestroy();
}

// --- The menu -------------------------------------------------------------------------------------------------------

void C_DragDropEdit::OnContextMenu(CWnd*, CPoint point)
{
    CMenu menu;
    menu.Attach(platform::BuildMenu(GetEditMenuItems()));
    const auto enable = [&menu](UINT command, bool on) { menu.EnableMenuItem(command, on ? MF_ENABLED : MF_GRAYED); };
    enable(ID_EDIT_UNDO, CanUndo());
    enable(ID_EDIT_CUT, CanCut());
    enable(ID_EDIT_COPY, HasSelection());
    enable(ID_EDIT_PASTE, CanPaste());
    enable(kEditDelete, CanCut());
    // There is no mouse position then, so the menu opens at the top left corner of the field.
    if (point.x == -1 && point.y == -1) { // the menu was opened by the keyboard
        point = {0, 0};
        ClientToScreen(&point);
    }
    SetFocus();
    // The chosen command is sent to this window and arrives in OnCommand.
    menu.TrackPopupMenu(TPM_RIGHTBUTTON, point.x, point.y, this);
}

BOOL C_DragDropEdit::OnCommand(WPARAM wParam, LPARAM lParam)
{
    switch (LOWORD(wParam)) {
    case ID_EDIT_UNDO: Undo(); return TRUE;
    case ID_EDIT_CUT: Cut(); return TRUE;
    case ID_EDIT_COPY: Copy(); return TRUE;
    // Calls the Paste of this class, so the menu follows the same checks as CanPaste and beeps
    // when they fail.
    case ID_EDIT_PASTE: Paste(); return TRUE;
    case kEditDelete: Clear(); return TRUE;
    case ID_EDIT_SELECT_ALL: SetSel(0, -1); return TRUE;
    default: return CEdit::OnCommand(wParam, lParam);
    }
}

} // namespace client
