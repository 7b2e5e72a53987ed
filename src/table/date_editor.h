// The field that a table lays over its dates, with the calendar that drops down from it. The arrow keys change the
// parts of the date; with Ctrl they lead to the next cell.
#pragma once

#include "table/cell_editor.h"

#include "gui/date_edit.h"
#include "gui/drop_calendar.h"
#include "gui/number_text.h"

namespace client {

class C_Gui_TabWgtDateEditline : public T_CellEditor<C_Gui__DateTimePickerEditline>, private I_Gui_DropCalendarOwner
{
public:
    using T_CellEditor::T_CellEditor;

    struct S_Use
    {
        C_StringU pattern;
        bool isLocked = false;  // the date can only be chosen from a list
        bool hasArrows = false; // arrows count the parts of the date up and down
    };
    void Prepare(C_Gui_TabStamp& stamp, const C_Gui_TabField& cell, const S_Use& use);
    void Show(const CRect& rect, UINT key);
    void SetDate(double value); // NaN: no date
    void SetDateBehindInput(double value);
    double GetDate() const;
    void Choose(double value);  // takes the date as if the user had typed it
    void Propose(double value); // becomes the value when the user leaves with Return or Tab
    // Also true if a part is still being typed.
    bool WasChanged() const { return mbChanged || !EqualDoubleOrBothNaN(GetDate(), mShown); }
    bool IsProposal() const { return mbProposal && !WasChanged(); }
    // True: the user has typed something else over the proposal, but no date. So the cell stays empty.
    bool IsProposalCovered() const { return mbProposal && GetDate() == mShown && GetShownText() != mProposed; }

    void CutAll() override { SendMessage(WM_CUT); }

    void OpenCalendar(const RECT& anchor); // `anchor` is the place of the cell on the screen
    void CloseCalendar() { mCalendar.Close(); }

protected:
    const C_LaenderCache_Eintrag& GetDateCountry() const override { return mTable.GetCountryEntry(mFormatId); }
    bool IsEditable() const override { return !mUse.isLocked; }
    void OnEmptied() override
    {
        mbChanged = true;
        mStamp->MarkEditorInput();
    }
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnChar(UINT character, UINT repeat, UINT flags) override;
    UINT OnGetDlgCode() override { return DLGC_WANTALLKEYS; }
    BOOL OnReflectedNotify(NMHDR* header, LRESULT* result) override;
    BOOL OnMouseWheel(UINT flags, SHORT delta, CPoint point) override
    {
        return mCalendar.IsOpen() || T_CellEditor::OnMouseWheel(flags, delta, point);
    }

private:
    const C_LaenderCache_Eintrag& GetCalendarCountry() const override { return GetDateCountry(); }
    bool BeginsWithSunday() const override;
    void OnDayChosen(const C_Date& date) override;
    bool LetsPressThrough() const override { return true; }

    C_Gui__DateTimeKalenderControl mCalendar{*this};
    S_Use mUse;
    uint16_t mFormatId = 0;
    double mShown = 0; // the date that the editor showed at first
    bool mbChanged = false;
    bool mbProposal = false;
    C_StringU mProposed; // as it was shown
};

} // namespace client
