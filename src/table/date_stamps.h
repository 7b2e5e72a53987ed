// Columns of dates and times.
#pragma once

#include "table/button_stamps.h"

namespace client {

// What dates have in common, whatever drops down from their button.
class C_Gui_TabDateStamp : public C_Gui_TabStamp
{
public:
    using C_Gui_TabStamp::C_Gui_TabStamp;

    C_Gui_TabField::Kind GetCellKind() const override { return C_Gui_TabField::Kind::Date; }
    SortKind GetSortKind() const override { return SortKind::Dates; }
    bool IsEditable() const override { return true; }
    C_StringU MakeText(C_Gui_TabField& cell) override;
    CWnd* ShowEditor(const CRect& rect, C_Gui_TabField& cell, UINT key, bool openList) override;
    void MoveEditor(const CRect& rect) override;
    void RefreshEditor() override;
    void RefreshBehindInput() override;
    C_StringU GetEditorText() const override; // "2026 12 24"; "-1 -1 -1" without a date

protected:
    void PaintContent(const S_CellPaint& paint, C_Gui_TabField& cell) override;
    void TakeEditorValue(bool& changed) override;
    C_StringU FormatDate(const C_Gui_TabField& cell, double value) const; // the text that the cell shows for this date
    C_StringU GetPattern(const C_Gui_TabField& cell) const;
    virtual double GetProposal() const;                            // the date proposed for cells without a date
    CRect PlaceLine(CRect rect, const C_Gui_TabField& cell) const; // the place of the editor, which is one line high

    bool mbEditorArrows = false;
};

// Dates with a calendar. The arrows count the parts of the date up and down.
class C_Gui_TabStampDatum : public T_StampWithButton<C_Gui_TabDateStamp>
{
public:
    explicit C_Gui_TabStampDatum(C_Gui_Table& table, bool withArrows = false)
        : T_StampWithButton(table)
    {
        mbEditorArrows = withArrows;
    }

protected:
    void OpenList(C_Gui_Table& table, C_Gui_TabField& cell, const C_StringU& editorText) override;
    void CloseList(C_Gui_Table& table) override;
};

// Dates with a list to choose from. The entries are numbers.
class C_Gui_TabStampDateCombo : public T_StampWithButton<C_Gui_TabDateStamp>
{
public:
    using T_StampWithButton::T_StampWithButton;

    C_StringList GetListEntries(const C_Gui_TabField& cell) const override;
    void TakeChoice(int32_t index, const C_StringU& text) override;

protected:
    double GetProposal() const override; // proposes the first entry
};

} // namespace client
