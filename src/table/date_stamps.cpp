/*
 * Shows and edits dates that cells hold as doubles, with NaN for no date. Cell text is made by
 * FormatDate with the pattern from GetPattern. For an edit, ShowEditor fills the table's shared
 * date editor from the cell, and TakeEditorValue later writes a changed date back. If the cell
 * changes in between, RefreshEditor or RefreshBehindInput carries its date into the editor. The
 * combo variant keeps its entries as numbers in text form and formats them just for display.
 */
#include "table/date_stamps.h"

#include "table/date_editor.h"
#include "table/grid.h"

#include "base/text/number_texts.h"
#include "base/values/date.h"
#include "gui/number_text.h"

#include <cmath>

namespace client {

C_StringU C_Gui_TabDateStamp::GetPattern(const C_Gui_TabField& cell) const
{
    const C_StringU pattern = mTable.GetDatePattern(cell.GetFormatRef(), cell.GetFormatId());
    return pattern.IsEmpty() ? C_StringU(u"TT.MM.YY") : pattern;
}

C_StringU C_Gui_TabDateStamp::FormatDate(const C_Gui_TabField& cell, double value) const
{
    if (std::isnan(value))
        return {};
    const C_DateTime date = C_DateTime::FromDouble(value);
    // A number that gives no valid date shows as empty text, just like NaN.
    if (!date.IsValid())
        return {};
    return date.Format(&mTable.GetCountryEntry(cell.GetFormatId()), C_MultiString(GetPattern(cell))).GetU();
}

C_StringU C_Gui_TabDateStamp::MakeText(C_Gui_TabField& cell)
{
    const C_Gui_TabFieldDatum* date = AsDateCell(&cell);
    return date ? FormatDate(cell, date->GetDate()) : C_StringU();
}

void C_Gui_TabDateStamp::PaintContent(const S_CellPaint& paint, C_Gui_TabField& cell)
{
    PaintText(paint, cell, DT_SINGLELINE);
}

CWnd* C_Gui_TabDateStamp::ShowEditor(const CRect& rect, C_Gui_TabField& cell, UINT key, bool)
{
    const C_Gui_TabFieldDatum* date = AsDateCell(&cell);
    if (!date)
        return nullptr;
    C_Gui_TabWgtDateEditline& editor = mTable.GetEdit().GetDateEditor();
    editor.Prepare(*this, cell,
                   {.pattern = GetPattern(cell), .isLocked = IsEditorReadOnly(), .hasArrows = mbEditorArrows});
    // A proposal is asked for only if the cell has no date. Otherwise kNoNumber leads to SetDate
    // below, so a proposal cannot replace an existing date.
    const double proposal = std::isnan(date->GetDate()) ? GetProposal() : kNoNumber;
    if (std::isnan(proposal))
        editor.SetDate(date->GetDate());
    else
        editor.Propose(proposal);
    editor.Show(PlaceLine(rect, cell), key);
    return &editor;
}

void C_Gui_TabDateStamp::MoveEditor(const CRect& rect)
{
    // An empty rectangle is passed on as it is, because PlaceLine would give it the height of a
    // text line.
    C_Gui_TabStamp::MoveEditor(rect.IsRectEmpty() ? rect : PlaceLine(rect, *mTable.GetEdit().GetCell()));
}

CRect C_Gui_TabDateStamp::PlaceLine(CRect rect, const C_Gui_TabField& cell) const
{
    constexpr int32_t kAboveText = 1; // the control leaves this room above its text
    const int32_t height = mTable.GetTextHeight(mTable.GetEditFontId(cell));
    // With a text height of 16 and an offset of 3, the top moves down by 2 and the editor becomes
    // 18 high. In a row lower than the text, a negative offset counts as 0, so the editor starts 1
    // above the cell.
    rect.top += std::max(VerticalOffset(GetAlignment(), rect.Height(), height), 0) - kAboveText;
    rect.bottom = rect.top + height + 2 * kAboveText;
    return rect;
}

double C_Gui_TabDateStamp::GetProposal() const
{
    return kNoNumber;
}

double C_Gui_TabStampDateCombo::GetProposal() const
{
    return entries.IsEmpty() || entries[0].IsEmpty() ? kNoNumber : ParseDoubleW(entries[0].GetText());
}

void C_Gui_TabDateStamp::RefreshEditor()
{
    const C_Gui_TabFieldDatum* cell = AsDateCell(mTable.GetEdit().GetCell());
    C_Gui_TabWgtDateEditline& editor = mTable.GetEdit().GetDateEditor();
    // The cell is still empty while the editor shows a proposal, so the two differ. Without this
    // check, a refresh would replace the proposal with the cell's NaN.
    const bool keepsProposal = cell && std::isnan(cell->GetDate()) && editor.IsProposal();
    if (cell && !keepsProposal && !EqualDoubleOrBothNaN(cell->GetDate(), editor.GetDate()))
        editor.SetDate(cell->GetDate());
}

// What is typed may be no date in the end. Then the cell keeps its own, and not the one that it had before.
void C_Gui_TabDateStamp::RefreshBehindInput()
{
    if (const C_Gui_TabFieldDatum* cell = AsDateCell(mTable.GetEdit().GetCell()))
        mTable.GetEdit().GetDateEditor().SetDateBehindInput(cell->GetDate());
}

C_StringU C_Gui_TabDateStamp::GetEditorText() const
{
    const double value = mTable.GetEdit().GetDateEditor().GetDate();
    if (std::isnan(value))
        return u"-1 -1 -1";
    const C_DateTime date = C_DateTime::FromDouble(value);
    C_StringU text;
    // The numbers are not padded: 5 March 2026 gives "2026 3 5".
    text.Format(u"%i %i %i", date.GetYear(), date.GetMonth(), date.GetDay());
    return text;
}

void C_Gui_TabDateStamp::TakeEditorValue(bool& changed)
{
    C_Gui_TabFieldDatum* cell = AsDateCell(mTable.GetEdit().GetCell());
    const C_Gui_TabWgtDateEditline& editor = mTable.GetEdit().GetDateEditor();
    if (!cell || !editor.WasChanged() || editor.IsProposalCovered())
        return;
    const double value = editor.GetDate();
    // Two NaN values count as equal here, so an editor left empty over an empty cell reports no
    // change.
    if (EqualDoubleOrBothNaN(value, cell->GetDate()))
        return;
    changed = true;
    const int32_t row = cell->GetRow();
    cell->SetDate(value);
    // The table is told after the cell has its new date, so whoever reacts to the call can read it
    // there.
    mTable.OnCellValueChanged(mColumn, row);
}

void C_Gui_TabStampDatum::OpenList(C_Gui_Table& table, C_Gui_TabField& cell, const C_StringU&)
{
    CRect anchor = table.GetCellRect(cell.GetColumn(), cell.GetRow());
    table.ClientToScreen(&anchor);
    if (cell.HasDatePart())
        table.GetEdit().GetDateEditor().OpenCalendar(anchor);
}

void C_Gui_TabStampDatum::CloseList(C_Gui_Table& table)
{
    table.GetEdit().GetDateEditor().CloseCalendar();
}

C_StringList C_Gui_TabStampDateCombo::GetListEntries(const C_Gui_TabField& cell) const
{
    C_StringList shown;
    // Each entry gives one line, even if its text comes out empty, because TakeChoice uses the
    // index of the line to find the entry.
    for (const C_StringU& entry : entries)
        shown.Add(FormatDate(cell, ParseDoubleW(entry.GetText())));
    return shown;
}

void C_Gui_TabStampDateCombo::TakeChoice(int32_t index, const C_StringU&)
{
    if (index < 0 || index >= entries.GetCount() || isListOnly || !CanTakeValue())
        return;
    MarkEditorInput();
    // The date comes from the number in the entry and not from the shown text, so a pattern that
    // leaves out part of the date loses nothing.
    mTable.GetEdit().GetDateEditor().Choose(ParseDoubleW(entries[index].GetText()));
}

} // namespace client
