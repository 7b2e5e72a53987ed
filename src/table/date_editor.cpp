/*
 * Runs the field in which a date is edited, and joins three ways to a value: typing, the calendar
 * and a list. Prepare has to come first, as it creates the window that the other methods use.
 * SetDate notes the date that the field then shows; later comparisons with it, together with
 * mbChanged and mbProposal, tell whether the user has entered something. Keys go to the calendar
 * first, then to the list, and only then to the control or to the next cell.
 */
#include "table/date_editor.h"

#include "table/drop_down.h"

#include "base/process/input_state.h"

#include "platform/controls/date_picker.h"

#include <cmath>

namespace client {

void C_Gui_TabWgtDateEditline::Prepare(C_Gui_TabStamp& stamp, const C_Gui_TabField& cell, const S_Use& use)
{
    BeginUse(stamp, cell);
    if (m_hWnd && use.hasArrows != mUse.hasArrows) // the control can get arrows only when it is created
        DestroyWindow();
    mUse = use;
    mFormatId = cell.GetFormatId();
    if (!m_hWnd)
        CreateLine(mTable, 1, use.hasArrows);
    SetFont(mTable.GetFont(mTable.GetEditFontId(cell)), FALSE);
    SetFormat(use.pattern);
    ForgetFocus(); // the editor was last used in another cell
}

void C_Gui_TabWgtDateEditline::Show(const CRect& rect, UINT key)
{
    SetWindowPos(HWND_TOP, rect.left, rect.top, rect.Width(), rect.Height(), SWP_SHOWWINDOW);
    SetFocus();
    // Passes the key that opened the editor on as a character, so that it is not lost. Smaller
    // codes, such as Return, only open the editor.
    if (key >= VK_SPACE)
        SendMessage(WM_CHAR, key);
}

void C_Gui_TabWgtDateEditline::SetDate(double value)
{
    SetValue(C_DateTime::FromDouble(value)); // NaN shows no date
    // Reads the date back from the control, so that a value which the control stores differently
    // does not count as a change.
    mShown = GetDate();
    // Both marks are cleared here, so Choose and Propose must set theirs after SetDate.
    mbChanged = mbProposal = false;
}

static double NumberOf(const C_DateTime& value)
{
    return value.IsValid() ? value.ToDouble(false) : kNoNumber;
}

void C_Gui_TabWgtDateEditline::SetDateBehindInput(double value)
{
    if (!EqualDoubleOrBothNaN(NumberOf(GetFormerValue()), mShown))
        return; // the user has changed that date, too
    NoteTyping();
    // SetDate clears the mark, but what the user has already typed must still count as a change.
    const bool wasChanged = mbChanged;
    SetDate(value);
    mbChanged = wasChanged;
    GoOnTyping();
}

double C_Gui_TabWgtDateEditline::GetDate() const
{
    return NumberOf(GetValue());
}

void C_Gui_TabWgtDateEditline::Choose(double value)
{
    SetDate(value);
    mbChanged = true;
}

void C_Gui_TabWgtDateEditline::Propose(double value)
{
    SetDate(value);
    mbProposal = true;
    // Keeps the text as well, because IsProposalCovered looks for a field whose date is still the
    // same while its text differs.
    mProposed = GetShownText();
}

// --- Calendar -------------------------------------------------------------------------------------------------------

void C_Gui_TabWgtDateEditline::OpenCalendar(const RECT& anchor)
{
    const C_DateTime date = GetValue();
    mCalendar.Open(anchor, date.IsValid() ? C_Date(date) : C_Date::Empty(), GetFont());
}

bool C_Gui_TabWgtDateEditline::BeginsWithSunday() const
{
    constexpr uint16_t kAmerica = 1;
    return mFormatId == kAmerica;
}

void C_Gui_TabWgtDateEditline::OnDayChosen(const C_Date& date)
{
    mStamp->MarkEditorInput();
    const double former = GetDate();
    // The calendar gives only a day, so the time of the former date is kept: 45000.75 and the day
    // 45010 give 45010.75.
    const double timeOfDay = former >= 0 ? former - std::floor(former) : 0; // NaN also gives 0
    // The value must be in place before End accepts it.
    Choose(date.ToPacked() + timeOfDay);
    End(EditEnd::Accepted);
}

// --- Keys -----------------------------------------------------------------------------------------------------------

BOOL C_Gui_TabWgtDateEditline::OnReflectedNotify(NMHDR* header, LRESULT* result)
{
    if (header->code != DTN_DATETIMECHANGE)
        return C_Gui__DateTimePickerEditline::OnReflectedNotify(header, result);
    mbChanged = true;
    // Lets the calendar follow a date that is typed beside it.
    mCalendar.SelectDate(GetValue());
    if (IsInUse())
        mStamp->MarkEditorInput();
    return TRUE;
}

void C_Gui_TabWgtDateEditline::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    if (!IsInUse())
        return;
    const bool isForCalendar = mCalendar.IsOpen() && mCalendar.HandleKey(key);
    if (isForCalendar && key == VK_ESCAPE) // other ways to close the calendar keep what was typed beside it
        End(EditEnd::Escaped);
    if (isForCalendar || GetList().HandleKey(key)) {
        mbKeyTaken = key == VK_RETURN || key == VK_ESCAPE; // the character that follows the key is dropped, too
        return;
    }
    // VK_LEFT to VK_DOWN are the four arrow keys, whose codes follow each other. With Ctrl these
    // keys lead out of the cell; other keys with Ctrl do nothing further here.
    const bool leads = key == VK_PRIOR || key == VK_NEXT || (key >= VK_LEFT && key <= VK_DOWN);
    if (!IsCtrlDown() && !(GetShownText().IsEmpty() && (key == VK_UP || key == VK_DOWN))) // there is no part to change
        C_Gui__DateTimePickerEditline::OnKeyDown(key, repeat, flags);
    else if (leads && End(EditEnd::Accepted)) {
        platform::UseKey();
        mTable.MoveByKey(key);
    }
}

void C_Gui_TabWgtDateEditline::OnChar(UINT character, UINT repeat, UINT flags)
{
    // The exchange stands first, so that the mark is cleared even when the editor is not in use
    // and cannot swallow a later character.
    if (std::exchange(mbKeyTaken, false) || !IsInUse())
        return;
    if (mUse.isLocked && TypeIntoList(character))
        return;
    // Return and Tab turn a proposal into a change. This must come before EndByCharacter, which
    // may end the input.
    mbChanged |= mbProposal && (character == VK_TAB || character == VK_RETURN);
    if (EndByCharacter(character))
        return;
    if (character == kUndo) {
        DropTyping();
        mTable.GetEdit().RefreshEditor();
    }
    C_Gui__DateTimePickerEditline::OnChar(character, repeat, flags);
    // Comes after the control has handled the character, so that the list follows the new text.
    GetList().FollowTyping(GetShownText().GetView());
}

} // namespace client
