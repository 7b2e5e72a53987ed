/*
 * Adds to an edit control its own rules for the selection on focus and on clicks, clipboard keys
 * and menu commands, and room around the text. OnWndMsg() sees the messages first and passes on to
 * CEdit what it does not finish itself. SelectForFocus() stores a selection that
 * PlaceCaretOnFocus() prefers for a short time over the usual choice between selecting everything
 * and going behind the text. OnNcCalcSize() computes the insets that hit testing and painting use
 * afterwards, so these rely on its last run.
 */
#include "gui/edit_line.h"

#include "gui/bitmap_menu.h"

#include "base/process/input_state.h"
#include "graphics/drawing/fonts.h"
#include "graphics/drawing/frames.h"
#include "gui/lengths.h"
#include "gui/number_text.h"
#include "platform/exchange/marked_text.h"
#include "platform/system/clock.h"

#include <algorithm>

namespace client {

namespace {

constexpr UINT kPlaceCaret = WM_USER + 96;
constexpr UINT kDeleteCommand = 309;
constexpr int kEdge = 2;               // of WS_EX_CLIENTEDGE
// How long a selection from SelectForFocus() waits for the focus; after that, PlaceCaretOnFocus()
// drops it.
constexpr DWORD kSelectionLives = 100; // milliseconds

// The character on which the mouse button went down in the field with the focus; -1: none. One variable is enough for
// all fields, as there is one mouse.
thread_local int pressedCharacter = -1;

} // namespace

// --- Selection and focus --------------------------------------------------------------------------------------------

S_Selection C_Gui_EditLineBase::GetSelection() const
{
    S_Selection selection;
    GetSel(selection.start, selection.end);
    return selection;
}

C_StringU C_Gui_EditLineBase::GetSelectedText() const
{
    // Copy() leaves the clipboard as it is when this text is empty, so a password never gets
    // there.
    if (IsPassword())
        return {};
    const S_Selection selection = GetSelection();
    const std::u16string text = GetWindowText();
    // substr() throws if the start lies behind the end of the text, while a count that is too
    // large is merely cut.
    const auto start = std::min(static_cast<size_t>(selection.start), text.size());
    return C_StringU(std::u16string_view(text).substr(start, static_cast<size_t>(selection.end - selection.start)));
}

void C_Gui_EditLineBase::SelectForFocus(int start, int end)
{
    SetSel(start, end);
    mSavedSelection = {start, end};
    mSelectionDeadline = GetTickCount() + kSelectionLives;
}

bool C_Gui_EditLineBase::SelectAll()
{
    // A field without a size cannot scroll its text properly yet. PlaceCaretOnFocus() remembers
    // the failure, and OnSize() makes up for it.
    if (WindowRect().IsRectEmpty())
        return false;
    SetSel(0, 0); // scrolls a long text to its beginning
    // TRUE keeps the control from scrolling to the end of the selection, which would undo the line
    // above.
    SetSel(0, -1, TRUE);
    return true;
}

C_Gui_EditLineBase::S_Place C_Gui_EditLineBase::GetPlace() const
{
    if (platform::GetFocus() != m_hWnd)
        return {};
    const S_Selection selection = GetSelection();
    // Lets GoTo() follow the end of a text whose length changes. A caret behind "5" goes behind
    // "5.00" when the same number is written anew, instead of staying at 1.
    const bool isBehind = selection.end == GetSelectableLength();
    return {selection, IsSelectAllOnFocus() && selection.start == 0 && isBehind, isBehind, GetNumber()};
}

// Nobody goes on typing in another number than the one that was there.
void C_Gui_EditLineBase::GoTo(const S_Place& place)
{
    if (place.selection.end < 0)
        return;
    if (place.isAll || !EqualDoubleOrBothNaN(place.number, GetNumber()))
        SelectAll();
    else if (place.selection.IsEmpty())
        PlaceCaret(place.isBehind ? GetSelectableLength() : place.selection.end);
}

// Scrolls a long text to its beginning, unless the user types in it. The selection stays.
void C_Gui_EditLineBase::ShowBeginning()
{
    // The message takes a number of characters to scroll by, and a negative one goes left. The
    // length of the text is enough to reach the beginning from anywhere.
    if (platform::GetFocus() != m_hWnd)
        SendMessage(EM_LINESCROLL, static_cast<WPARAM>(-GetWindowTextLength()));
}

// The caret moves along with the text.
void C_Gui_EditLineBase::SetHorizontalPlacement(DWORD style)
{
    if (!ModifyStyle(ES_CENTER | ES_RIGHT, style))
        return;
    SendMessage(EM_LINESCROLL);
    Invalidate(FALSE);
}

void C_Gui_EditLineBase::PlaceCaretOnFocus()
{
    // The signed difference stays right when the tick count wraps to 0. With the deadline at 16
    // and the count still 16 before the wrap, it is -32, which is not late.
    const bool isLate = static_cast<int32_t>(GetTickCount() - mSelectionDeadline) > 0;
    if (isLate)
        mSavedSelection = {-1, -1};
    // A stored selection comes first, even if the field would otherwise select everything on
    // focus.
    if (mSavedSelection.start >= 0)
        SetSel(mSavedSelection.start, mSavedSelection.end);
    else if (!IsSelectAllOnFocus())
        PlaceCaretBehindText();
    else if (!SelectAll())
        mbSelectAllPending = true;
    CreateSmallCaret();
}

void C_Gui_EditLineBase::CreateSmallCaret()
{
    constexpr WidgetLength kLowField{14};
    const int height = ClientRect().Height();
    // Only the field with the focus may create a caret, since all windows of a thread share one.
    if (!mbOwnCaret || height >= kLowField || platform::GetFocus() != m_hWnd)
        return;
    // Replaces the control's caret by one that is as high as the field. A new caret is hidden and
    // has no place yet, so the selection is set again before it is shown.
    CreateCaret(m_hWnd, 0, ScaleWidgetSize(1), height);
    const S_Selection selection = GetSelection();
    SetSel(selection.start, selection.end); // moves the new caret to its place
    ShowCaret(m_hWnd);
}

void C_Gui_EditLineBase::OnSetFocus(CWnd* former)
{
    CEdit::OnSetFocus(former);
    // A user who comes back goes on typing where they were.
    if (mWayBack.Return(*this, former)) {
        const S_Selection selection = GetSelection();
        // Stores the selection that the field still has; otherwise PlaceCaretOnFocus() could
        // select everything.
        SelectForFocus(selection.start, selection.end);
    }
    PlaceCaretOnFocus();
}

void C_Gui_EditLineBase::OnKillFocus(CWnd* next)
{
    CEdit::OnKillFocus(next);
    ShowBeginning();
}

void C_Gui_EditLineBase::OnShowWindow(BOOL show, UINT status)
{
    CEdit::OnShowWindow(show, status);
    CreateSmallCaret();
}

void C_Gui_EditLineBase::OnSize(UINT type, int cx, int cy)
{
    CEdit::OnSize(type, cx, cy);
    if (GetWindowTextLength() > 0) {
        // The beginning of the text comes into view, unless the caret stands elsewhere in it.
        const S_Selection selection = GetSelection();
        if (selection.end > 0)
            SetSel(0, 0);
        // With everything selected, the selection is set without scrolling, so the beginning stays
        // in view. Any other selection scrolls the caret into view, and ShowBeginning() takes that
        // back only in a field without the focus.
        const bool isAll = selection.start == 0 && selection.end == GetWindowTextLength();
        SetSel(selection.start, selection.end, isAll);
        ShowBeginning();
    }
    // As long as the field has no area, the request stays pending for a later size.
    if (!mbSelectAllPending || cx <= 0 || cy <= 0)
        return;
    mbSelectAllPending = false;
    // Posted, so that the caret is placed only after the current size message is done. The focus
    // can leave before then, which is why OnWndMsg() tests it again.
    if (platform::GetFocus() == m_hWnd)
        PostMessage(kPlaceCaret);
}

// --- Mouse ----------------------------------------------------------------------------------------------------------

void C_Gui_EditLineBase::OnLButtonDown(UINT flags, CPoint point)
{
    // Must be read before CEdit handles the press, because that gives the field the focus.
    const bool hadFocus = platform::GetFocus() == m_hWnd;
    if (hadFocus)
        pressedCharacter = CharacterAt(point);
    CEdit::OnLButtonDown(flags, point);
    if (!hadFocus && IsSelectAllOnFocus()) {
        ReleaseCapture(); // else the smallest move of the mouse would select something else
        SelectAll();
    }
    if (!GetSelection().IsEmpty())
        pressedCharacter = -1; // a click with Shift or a triple click has selected text, which the release must not
                               // change
    AfterClick();
    Invalidate(FALSE);
}

void C_Gui_EditLineBase::OnLButtonUp(UINT flags, CPoint point)
{
    CEdit::OnLButtonUp(flags, point);
    const int pressed = std::exchange(pressedCharacter, -1);
    // A click that goes down and up on the same character puts the caret in front of it. If the
    // button comes up on another character, the selection made by dragging stays.
    if (pressed >= 0 && CharacterAt(point) == pressed)
        SetSel(pressed, pressed);
    AfterClick();
    Invalidate(FALSE);
}

void C_Gui_EditLineBase::OnLButtonDblClk(UINT flags, CPoint point)
{
    if (platform::GetFocus() == m_hWnd)
        CEdit::OnLButtonDblClk(flags, point);
    else
        SetFocus(); // the focus went elsewhere between the two clicks
}

// --- Clipboard ------------------------------------------------------------------------------------------------------

void C_Gui_EditLineBase::Copy()
{
    if (const C_StringU text = GetSelectedText(); !text.IsEmpty())
        SetClipboardText(text.GetView());
}

void C_Gui_EditLineBase::Paste()
{
    std::u16string text;
    if (GetClipboardText(text))
        InsertText(text);
}

bool C_Gui_EditLineBase::HandleControlCharacter(UINT character)
{
    // Ctrl with a letter arrives as 1 to 26. Ctrl+C is 3, and 3 + 64 gives 67, which is 'C'.
    constexpr UINT kBeforeLetters = 'A' - 1;
    switch (character + kBeforeLetters) {
    case 'A':
        SelectAll();
        OfferMarkedText(GetSelectedText().GetView()); // the middle mouse button pastes it, also in other programs
        return true;
    case 'C': Copy(); return true;
    case 'V':
        if (!IsLocked())
            Paste();
        return true;
    case 'X':
        // In a locked field Ctrl+X still copies, but removes nothing.
        if (IsLocked())
            Copy();
        else
            Cut();
        return true;
    case 'Z':
        if (OffersUndo() && !IsLocked())
            Undo();
        return true;
    default: return false;
    }
}

bool C_Gui_EditLineBase::HandleClipboardKey(UINT message, WPARAM key)
{
    switch (message) {
    case WM_KEYDOWN:
        // AltGr counts as Ctrl and Alt together and types letters of its own on some keyboards, so
        // these shortcuts require that Alt is up.
        if (key == VK_INSERT && IsCtrlDown() && !IsAltDown())
            Copy();
        else if (key == VK_INSERT && IsShiftDown())
            Paste();
        else if (key == 'A' && IsCtrlDown() && !IsAltDown())
            HandleControlCharacter('A' - '@');
        else
            return false;
        return true;
    case WM_CUT: Cut(); return true;
    case WM_COPY: Copy(); return true;
    case WM_PASTE: Paste(); return true;
    case WM_CLEAR: Clear(); return true;
    default: return false;
    }
}

BOOL C_Gui_EditLineBase::OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    // A printable character that the line does not take is not reported as an editing key; all
    // other messages are passed on for that decision.
    if (message != WM_CHAR || wParam < VK_SPACE || TakesCharacter(static_cast<char16_t>(wParam)))
        UseEditingKey(message, wParam, IsLocked());
    if (HandleBmpMenuMessage(message, wParam, lParam, *result))
        return TRUE;
    if (HandleClipboardKey(message, wParam)) {
        *result = 1;
        return TRUE;
    }
    if (message == WM_KILLFOCUS) { // before the text takes its final form
        mWayBack.Leave(*this, CWnd::FromHandlePermanent(wParam), FindWayBack());
        mbTyped = false;
    }
    if (message == WM_CHAR && wParam >= VK_SPACE) {
        // Typing is recognised by its effect. An "a" typed over a selected "a" leaves the text the
        // same but moves the start of the selection from 0 to 1, so both are compared.
        const std::u16string text = GetWindowText();
        const int start = GetSelection().start;
        const BOOL isHandled = CEdit::OnWndMsg(message, wParam, lParam, result);
        mbTyped |= GetSelection().start != start || GetWindowText() != text; // else the line takes no such letter
        return isHandled;
    }
    if (message == WM_CHAR && wParam != VK_BACK) // Ctrl+Z and Escape can take back what was typed
        mbTyped = false;
    if (message == kPlaceCaret) {
        if (platform::GetFocus() == m_hWnd)
            PlaceCaretOnFocus();
        *result = 1;
        return TRUE;
    }
    return CEdit::OnWndMsg(message, wParam, lParam, result);
}

BOOL C_Gui_EditLineBase::OnExecuteCommand(UINT id)
{
    // The focus may have left while the menu was open. The server would not be told of changes made now.
    const bool isEdited = platform::GetFocus() == m_hWnd;
    // Commands that change the text count as handled here but do nothing; copying and selecting
    // still work.
    if (!isEdited && (id == ID_EDIT_CUT || id == ID_EDIT_PASTE || id == kDeleteCommand || id == ID_EDIT_UNDO))
        return TRUE;
    switch (id) {
    case ID_EDIT_COPY: Copy(); return TRUE;
    case ID_EDIT_CUT: Cut(); return TRUE;
    case ID_EDIT_PASTE: Paste(); return TRUE;
    case kDeleteCommand: Clear(); return TRUE;
    case ID_EDIT_SELECT_ALL: SelectAll(); return TRUE;
    case ID_EDIT_UNDO: Undo(); return TRUE;
    default: return CEdit::OnExecuteCommand(id);
    }
}

BOOL C_Gui_EditLineBase::OnUpdateCommand(CCmdUI* item)
{
    switch (item->m_nID) {
    case ID_EDIT_COPY:
    case ID_EDIT_SELECT_ALL: item->Enable(); return TRUE;
    case ID_EDIT_CUT:
    case ID_EDIT_PASTE:
    case kDeleteCommand: item->Enable(!IsLocked()); return TRUE;
    case ID_EDIT_UNDO: item->Enable(CanUndo()); return TRUE;
    default: return CEdit::OnUpdateCommand(item);
    }
}

C_StringU TextOf(const COleDataObject& data)
{
    const HGLOBAL block = data.GetGlobalData(CF_UNICODETEXT);
    if (!block)
        return {};
    const auto* characters = static_cast<const char16_t*>(GlobalLock(block));
    // If the lock fails, the length is 0 and the null pointer is never read.
    const std::u16string_view all(characters, characters ? GlobalSize(block) / sizeof(char16_t) : 0);
    // The block can be larger than its text, so the text ends at the first null character. Without
    // one, find() returns npos and substr() takes everything.
    const C_StringU text(all.substr(0, all.find(u'\0')));
    GlobalUnlock(block);
    // The caller owns the block that GetGlobalData() returns.
    GlobalFree(block);
    return text;
}

// --- The room around the text ---------------------------------------------------------------------------------------

void C_Gui_EditLineBase::OnNcCalcSize(BOOL whole, NCCALCSIZE_PARAMS* sizes)
{
    // This rectangle comes in as the whole window and goes out as the client area. The room is
    // taken off first, then CEdit takes off the border.
    RECT& client = sizes->rgrc[0];
    const bool hasEdge = GetExStyle() & WS_EX_CLIENTEDGE;
    mTopInset = mLeftInset = 0;
    if (const std::optional<RECT> insets = GetNonClientInsets()) {
        mLeftInset = insets->left;
        mTopInset = insets->top;
        client = {client.left + insets->left, client.top + insets->top, client.right - insets->right,
                  client.bottom - insets->bottom};
    }
    if (mVerticalPlacement != kTop) {
        // What the edge and one line of text leave over. A height of 30 with the edge and a font
        // of 16 leaves 10, or 5 above a centred text. It is negative if the font is too high,
        // hence the later max().
        int free = client.bottom - client.top - (hasEdge ? 2 * kEdge : 0) - GetFontHeight(GetFont());
        if (mVerticalPlacement == kCentre)
            free /= 2;
        mTopInset += std::max(free, 0);
        client.top += std::max(free, 0);
    }
    // From here on the insets count from the outer edge of the window, so the 5 above becomes 7.
    // An inset of 0 stays 0, as the other methods read it as no room at all.
    if (hasEdge) {
        mTopInset += mTopInset > 0 ? kEdge : 0;
        mLeftInset += mLeftInset > 0 ? kEdge : 0;
    }
    CEdit::OnNcCalcSize(whole, sizes);
}

LRESULT C_Gui_EditLineBase::OnNcHitTest(CPoint point)
{
    if (mTopInset == 0 && !GetNonClientInsets())
        return CEdit::OnNcHitTest(point);
    if (!(GetExStyle() & WS_EX_CLIENTEDGE))
        return HTCLIENT;
    CRect inner = WindowRect();
    InflateRect(&inner, -kEdge, -kEdge);
    // The room is outside the client area for Windows. HTCLIENT makes a press there reach the
    // text, while the edge itself remains a border.
    return PtInRect(&inner, point) ? HTCLIENT : HTBORDER;
}

bool C_Gui_EditLineBase::GetTextInsets(RECT& insets) const
{
    if (mTopInset == 0 && mLeftInset == 0)
        return false;
    const int edge = GetExStyle() & WS_EX_CLIENTEDGE ? kEdge : 0;
    // Takes the edge off again, so that 7 becomes 5.
    insets = {mLeftInset > 0 ? mLeftInset - edge : mLeftInset, mTopInset > 0 ? mTopInset - edge : mTopInset, 0, 0};
    return true;
}

void C_Gui_EditLineBase::PaintInsets(HDC dc, COLORREF colour) const
{
    const std::optional<RECT> insets = GetNonClientInsets();
    if (mTopInset == 0 && !insets)
        return;
    const CRect window = WindowRect();
    const int edge = GetExStyle() & WS_EX_CLIENTEDGE ? kEdge : 0;
    // Together with `height` this is the right and lower limit inside the edge, not a size: a
    // window 100 wide with an edge of 2 gives 98.
    const int width = window.Width() - edge;
    const int height = window.Height() - edge;
    // An inset of 0 gives a rectangle without any area. Below the text only the given insets need
    // paint, since the space left by the vertical placement there belongs to the client area.
    FillSolid(dc, {edge, edge, width, std::max(mTopInset, edge)}, colour);
    FillSolid(dc, {edge, edge, std::max(mLeftInset, edge), height}, colour);
    if (insets) {
        FillSolid(dc, {width - insets->right, edge, width, height}, colour);
        FillSolid(dc, {edge, height - insets->bottom, width, height}, colour);
    }
}

} // namespace client
