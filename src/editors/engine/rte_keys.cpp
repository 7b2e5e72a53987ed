// What each key does in a text.

#include "editors/engine/rte.h"

#include "base/process/input_state.h"
#include "platform/dialog/message_box.h"
#include "platform/window/key_use.h"

namespace client {

void CRte::OnSetFocus(CWnd* former)
{
    CWnd::OnSetFocus(former);
    PlaceCaret();
}

void CRte::OnKillFocus(CWnd* next)
{
    // Windows has one caret per message queue, so it must be given up before another window makes
    // its own. OnSetFocus puts it back.
    DestroyCaret();
    CWnd::OnKillFocus(next);
}

UINT CRte::OnGetDlgCode()
{
    // Claims the arrows, Tab and all other keys, which a dialog would otherwise use for moving
    // between its controls. A derived class may take flags away again.
    return DLGC_WANTARROWS | DLGC_WANTCHARS | DLGC_WANTALLKEYS | DLGC_WANTTAB;
}

// Forms send these messages instead of the keys.
LRESULT CRte::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    switch (message) {
    case WM_COPY:
        platform::UseKey();
        RunCommand(kRteCopy);
        return 0;
    case WM_CUT:
    case WM_PASTE:
        // In a read-only text the key is not marked as used, but the message still ends here with
        // 0. MayType is asked in either case and decides alone whether the command runs.
        if (!mEngine.IsReadOnly())
            platform::UseKey();
        if (MayType())
            RunCommand(message == WM_CUT ? kRteCut : kRtePaste);
        return 0;
    default: return CWnd::WindowProc(message, wParam, lParam);
    }
}

// Looks the key up in a table and returns false if it is not there, so that OnKeyDown can try the
// commands next.
bool CRte::MoveByKey(UINT key, bool isControl, bool isShift)
{
    static constexpr struct
    {
        int key;
        CaretMove plain;
        CaretMove withControl;
    } kMoves[] = {
        {VK_LEFT, CaretMove::Left, CaretMove::WordLeft},   {VK_RIGHT, CaretMove::Right, CaretMove::WordRight},
        {VK_UP, CaretMove::Up, CaretMove::ParagraphUp},    {VK_DOWN, CaretMove::Down, CaretMove::ParagraphDown},
        {VK_HOME, CaretMove::LineStart, CaretMove::Start}, {VK_END, CaretMove::LineEnd, CaretMove::End},
        {VK_PRIOR, CaretMove::PageUp, CaretMove::PageUp},  {VK_NEXT, CaretMove::PageDown, CaretMove::PageDown},
    };
    for (const auto& move : kMoves) {
        if (move.key == static_cast<int>(key)) {
            platform::UseKey();
            const S_TextRange former = mEngine.GetSelection();
            // The selection's fixed end is the one where the caret is not. With 5 to 9 selected
            // and the caret at 9, 5 + 9 - 9 gives 5; with the caret at 5 it gives 9. It has to be
            // worked out before Move changes the selection.
            const TextPlace anchor = former.begin + former.end - mEngine.GetCaret();
            // A page step is 20 less than the window's height, so a strip of the old view stays
            // visible: a height of 300 moves by 280. Very low windows still move by 20.
            mEngine.Move(isControl ? move.withControl : move.plain, isShift,
                         ToTwips(std::max(ClientRect().Height() - 20, 20)));
            // Only a move with Shift can stretch the selection over several cells.
            if (isShift)
                SelectCellsBetween(anchor, mEngine.GetCaret());
            OfferSelection();
            return true;
        }
    }
    return false;
}

bool CRte::RunCommandOfKey(UINT key, bool isControl, bool isShift)
{
    static constexpr struct
    {
        int key;
        bool control;
        bool shift;
        uint32_t command;
    } kCommandKeys[] = {
        {'A', true, false, kRteSelectAll},
        {'C', true, false, kRteCopy},
        {'X', true, false, kRteCut},
        {'V', true, false, kRtePaste},
        {'Z', true, false, kRteUndo},
        {'Y', true, false, kRteRedo},
        {'Z', true, true, kRteRedo},
        {VK_INSERT, true, false, kRteCopy},
        {VK_INSERT, false, true, kRtePaste},
        {VK_DELETE, false, true, kRteCut},
        {VK_TAB, true, false, kRteTabCharacter},
    };
    for (const auto& entry : kCommandKeys) {
        // Ctrl and Shift must match exactly, which is what keeps Ctrl+Z (undo) apart from
        // Ctrl+Shift+Z (redo).
        if (entry.key == static_cast<int>(key) && entry.control == isControl && entry.shift == isShift) {
            // Copying and selecting all leave the text as it is, so they run without MayType and
            // work in read-only texts. A new command that changes nothing has to be added here
            // too.
            const bool changes = entry.command != kRteCopy && entry.command != kRteSelectAll;
            if (!changes || !mEngine.IsReadOnly())
                platform::UseKey();
            if (!changes || MayType())
                RunCommand(entry.command);
            if (entry.command == kRteSelectAll)
                OfferSelection();
            // A known key counts as handled even if its command was refused, so OnKeyDown does not
            // try it further.
            return true;
        }
    }
    return false;
}

// A held key stops where it has selected a picture or shape beside the text. Who empties a line with it does not mean
// these.
static bool StopsHeldKey(const C_RichTextEngine& engine, UINT flags)
{
    // This bit is set when the key was already down before the message, so it tells repeats from
    // the first press.
    constexpr UINT kIsHeld = 0x4000;
    return flags & kIsHeld && engine.HasOnlyObjects();
}

void CRte::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    // Escape during a drag gives up the grip and frees the mouse; without a grip it takes the
    // normal way below.
    if (key == VK_ESCAPE && mGrip) {
        platform::KeepKey();
        mGrip->GiveUp();
        mGrip.reset();
        ReleaseCapture();
        return PlaceCaret();
    }
    // AltGr arrives as Ctrl and Alt together. Leaving out Alt keeps characters typed with AltGr
    // from starting commands.
    const bool isControl = IsCtrlDown() && GetKeyState(VK_MENU) >= 0;
    const bool isShift = IsShiftDown();
    if (MoveByKey(key, isControl, isShift) || RunCommandOfKey(key, isControl, isShift))
        return;
    // Shift+Delete does not get here, as the command table has already taken it for cutting. Ctrl
    // is handed on to DeleteForwards.
    if (key == VK_DELETE && MayType()) {
        if (!mEngine.IsReadOnly())
            platform::UseKey();
        // A held key that is stopped neither deletes nor beeps; the beep is only for a deletion
        // that the engine refused.
        if (!StopsHeldKey(mEngine, flags) && !mEngine.DeleteForwards(isControl))
            BeepWhenProtected();
        return;
    }
    if (isControl && (key == 'B' || key == 'I' || key == 'U') && !mEngine.IsReadOnly() && MayType()) {
        const uint32_t bit = key == 'B' ? kBold : key == 'I' ? kItalic : kUnderlined;
        // The state is read once before the change, so every format touched gets the same result:
        // if the bit is set it is cleared everywhere, otherwise it is set everywhere.
        const bool isSet = mEngine.GetCharacterFormat().style & bit;
        mEngine.ChangeCharacterFormat(
            [=](S_CharacterFormat& format) { format.style = isSet ? format.style & ~bit : format.style | bit; });
        return;
    }
    CWnd::OnKeyDown(key, repeat, flags);
}

// Called after a deletion that did nothing. It beeps only if something was selected or a protected
// place touches the caret, so Backspace at the start of an unprotected text stays silent.
void CRte::BeepWhenProtected()
{
    const TextPlace caret = mEngine.GetCaret();
    if (!mEngine.IsReadOnly() &&
        (mEngine.HasSelection() || mEngine.IsProtected(caret - 1) || mEngine.IsProtected(caret)))
        MessageBeep(static_cast<UINT>(-1));
}

void CRte::OnChar(UINT character, UINT repeat, UINT flags)
{
    // With Ctrl, letters give control characters such as that of Enter.
    const bool isTyped = character >= ' ' || !IsCtrlDown();
    // Ctrl+Backspace arrives as 0x7F, which counts as used. Escape does not, so it stays free for
    // others.
    const bool isUsed = (isTyped && character != VK_ESCAPE) || character == 0x7F;
    if (isUsed && !mEngine.IsReadOnly())
        platform::UseKey();
    // Deletes once per message, whatever the repeat count. For 0x7F, DeleteBackwards gets true,
    // just as DeleteForwards gets the state of Ctrl.
    if ((isTyped && character == '\b') || character == 0x7F) {
        if (MayType() && !StopsHeldKey(mEngine, flags) && !mEngine.DeleteBackwards(character == 0x7F))
            BeepWhenProtected();
        return;
    }
    if (!isTyped || !MayType())
        return;
    // The caret goes behind the selected object, so a picture at place 8 stays and the text starts
    // at 9.
    if (mEngine.HasOnlyObjects()) // what is typed does not replace them
        mEngine.SetCaret(mEngine.GetSelection().end);
    // A repeat count of 0 still types the character once; 3 types it three times.
    for (UINT count = 0; count < std::max(repeat, 1u); ++count) {
        if (character == '\r') {
            if (IsShiftDown())
                mEngine.Type(std::u16string(1, kLineBreak));
            else
                mEngine.TypeParagraph();
        } else if (character == '\t') {
            // The order matters: in a table Tab moves between cells even if the caret is at the
            // start of a list entry. Outside tables it changes the list level only there, and
            // elsewhere it types a tab.
            if (mEngine.GetCell())
                mEngine.GoToNextCell(IsShiftDown());
            else if (mEngine.GetList() && mEngine.GetParagraphRange(mEngine.GetCaret()).begin == mEngine.GetCaret())
                mEngine.ChangeListLevel(IsShiftDown() ? -1 : 1);
            else if (!IsShiftDown()) // Shift+Tab only goes back in tables and lists
                mEngine.Type(u"\t");
        } else if (character >= ' ') {
            // One UTF-16 unit per message; a character outside the basic plane comes as two
            // messages and is typed in two halves.
            const auto unit = static_cast<char16_t>(character);
            mEngine.Type(std::u16string_view(&unit, 1));
        } else {
            CWnd::OnChar(character, repeat, flags);
        }
    }
}

} // namespace client
