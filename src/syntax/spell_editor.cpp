/*
 * Draws lines under misspelt words in an editor and offers corrections in a menu. mChecked is the
 * one connected range of bytes that has been checked, and mUnchecked, if set, covers what was
 * edited since the last view update. OnTextModified only shifts and widens these ranges,
 * OnViewUpdate then checks the edited lines, and CheckVisibleLines adds what has scrolled into
 * view. CheckSpelling drops both ranges and starts again, which is also how the lines vanish when
 * checking is switched off.
 */
#include "syntax/spell_editor.h"

#include "syntax/dictionaries.h"
#include "syntax/spell_menu.h"

#include "platform/system/code_pages.h"

#include <algorithm>

namespace client {

namespace {

constexpr uintptr_t kMisspelt = 8; // the number of the lines under misspelt words

} // namespace

void C_SpellEditor::SetSpellChecking(bool on, bool byUser)
{
    mIsSpellChecking = on;
    if (on && byUser && !HasSpellChecker())
        ShowNoDictionariesMessage();
    // Needs the new value of mIsSpellChecking: it removes the old lines in either case but checks
    // again only if checking is on.
    CheckSpelling();
    OnSpellCheckingChanged(on, byUser);
}

void C_SpellEditor::CheckSpelling()
{
    Call(SCI_INDICSETSTYLE, kMisspelt, INDIC_PLAIN);
    Call(SCI_INDICSETFORE, kMisspelt, 0x0000FF);
    // Clearing and filling act on the current indicator, so it must be chosen first.
    Call(SCI_SETINDICATORCURRENT, kMisspelt);
    Call(SCI_INDICATORCLEARRANGE, 0, Call(SCI_GETLENGTH));
    mUnchecked = {};
    mChecked = {};
    CheckVisibleLines();
}

void C_SpellEditor::CheckRange(S_EditorRange range)
{
    Call(SCI_SETINDICATORCURRENT, kMisspelt);
    Call(SCI_INDICATORCLEARRANGE, static_cast<uintptr_t>(range.begin), range.end - range.begin);
    const std::u16string text = WideFromUtf8(GetBytes(range));
    const bool isEnd = range.end >= Call(SCI_GETLENGTH);
    // The words are given in UTF-16 units but the component counts bytes. If a letter of two bytes
    // comes first, unit 3 may be byte 4.
    const auto CountBytes = [&text](int32_t from, int32_t to) {
        return std::ssize(Utf8FromWide({text.data() + from, text.data() + to}));
    };
    int32_t reached = 0;
    intptr_t place = range.begin; // of `reached`, in bytes
    for (const auto& [begin, end] : FindMisspeltWords(text)) {
        if (isEnd && end == std::ssize(text)) // this word may not be complete yet
            break;
        // Converts only the stretch since the former word, which relies on the words coming in
        // ascending order.
        place += CountBytes(std::exchange(reached, begin), begin);
        Call(SCI_INDICATORFILLRANGE, static_cast<uintptr_t>(place), CountBytes(begin, end));
    }
}

// Checks only what can be seen, so that a long text takes no longer.
void C_SpellEditor::CheckVisibleLines()
{
    if (!mIsSpellChecking || !HasSpellChecker())
        return;
    const S_EditorRange visible = GetVisibleLines();
    // One range can't describe two separate pieces, so if the view doesn't touch what was checked,
    // the old range is given up.
    if (mChecked.IsEmpty() || visible.begin > mChecked.end || visible.end < mChecked.begin) {
        CheckRange(visible);
        mChecked = visible;
        return;
    }
    // Checks only the strip that is new. With 100 to 500 checked and 300 to 700 visible, that is
    // 500 to 700, and mChecked becomes 100 to 700.
    if (visible.begin < mChecked.begin)
        CheckRange({visible.begin, std::exchange(mChecked.begin, visible.begin)});
    if (visible.end > mChecked.end)
        CheckRange({std::exchange(mChecked.end, visible.end), visible.end});
}

// Lines that were checked before keep their marks, which move with the text.
void C_SpellEditor::OnTextModified(const S_EditorNotice& notice)
{
    if (!mIsSpellChecking)
        return;
    const bool isInserted = notice.changes & SC_MOD_INSERTTEXT;
    const auto Move = [&](intptr_t position) {
        if (isInserted)
            return position > notice.position ? position + notice.length : position;
        // A position inside deleted text falls back to its start. If 5 bytes go at 10, then 12
        // becomes 10, 30 becomes 25 and 8 stays.
        return position - std::clamp<intptr_t>(position - notice.position, 0, notice.length);
    };
    S_EditorRange range{notice.position, notice.position + (isInserted ? notice.length : 0)};
    // The earlier range is first moved to where its text is now, then both are joined.
    if (mUnchecked)
        range = {std::min(range.begin, Move(mUnchecked->begin)), std::max(range.end, Move(mUnchecked->end))};
    mUnchecked = range;
    mChecked = {Move(mChecked.begin), Move(mChecked.end)};
}

void C_SpellEditor::OnViewUpdate()
{
    if (const auto changed = std::exchange(mUnchecked, {})) {
        constexpr intptr_t kLarge = 10000;
        const intptr_t length = Call(SCI_GETLENGTH);
        // Whole lines are checked, so that no word is cut at the edge of the edit.
        const S_EditorRange range{GetLineOf(std::clamp<intptr_t>(changed->begin, 0, length)).begin,
                                  GetLineOf(std::clamp<intptr_t>(changed->end, 0, length)).end};
        // After a large edit, or one that doesn't touch the checked range, that range is forgotten
        // and only the visible lines are checked below.
        if (range.end - range.begin > kLarge || range.end < mChecked.begin || range.begin > mChecked.end) {
            mChecked = {};
        } else if (HasSpellChecker()) {
            CheckRange(range);
            mChecked = {std::min(mChecked.begin, range.begin), std::max(mChecked.end, range.end)};
        }
    }
    CheckVisibleLines();
}

BOOL C_SpellEditor::OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    if (message == WM_KEYDOWN && wParam == VK_F7 && OffersSpelling()) {
        SetSpellChecking(!mIsSpellChecking, true);
        return TRUE;
    }
    return C_SyntaxEditor::OnWndMsg(message, wParam, lParam, result);
}

bool C_SpellEditor::ShowSpellMenu(POINT point)
{
    // A copy is converted, because the menu needs the point in screen coordinates.
    POINT inside = point;
    ScreenToClient(&inside);
    const auto position =
        static_cast<uintptr_t>(Call(SCI_POSITIONFROMPOINT, static_cast<uintptr_t>(inside.x), inside.y));
    // Returns false without a menu if the point is on no marked word or the Ctrl key is held down.
    if (!mIsSpellChecking || GetKeyState(VK_CONTROL) < 0 ||
        !Call(SCI_INDICATORVALUEAT, kMisspelt, static_cast<intptr_t>(position)))
        return false;
    const S_EditorRange range{Call(SCI_INDICATORSTART, kMisspelt, static_cast<intptr_t>(position)),
                              Call(SCI_INDICATOREND, kMisspelt, static_cast<intptr_t>(position))};
    const std::u16string word = WideFromUtf8(GetBytes(range));

    const S_SpellAnswer answer = AskForSpelling(*this, point, word, !IsReadOnly());
    switch (answer.choice) {
    case S_SpellAnswer::SwitchOff: SetSpellChecking(false, true); break;
    case S_SpellAnswer::CheckAgain: CheckSpelling(); break;
    case S_SpellAnswer::Replace:
        if (WideFromUtf8(GetBytes(range)) != word) // the server has sent another text meanwhile
            break;
        SetSelection(range);
        ReplaceSelectionU(C_StringU(std::u16string_view(answer.word)));
        break;
    case S_SpellAnswer::Nothing: break;
    }
    return true;
}

} // namespace client
