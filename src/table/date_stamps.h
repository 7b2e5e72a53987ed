// Columns of dates and times.
#pragma once

#include "table/button_stamps.h"

namespace client {

class C_DateTime;

class C_Gui_TabStampDatum : public C_Gui_TabStamp
{
public:
    using C_Gui_TabStamp::C_Gui_TabStamp;

    C_Gui_TabField::Kind GetCellKind() const override { return C_Gui_TabField::Kind::Date; }
    SortKind GetSortKind() const override { return SortKind::Dates; }
    bool IsEditable() const override { return true; }
    int32_t GetDrawTextMode() const override { return DT_SINGLELINE; }
    C_StringU MakeText(C_Gui_TabField& cell) override;
    CWnd* ShowEditor(const CRect& rect, C_Gui_TabField& cell, UINT key, bool openList) override;
    void RefreshEditor() override;
    C_StringU GetEditorText() const override; // "2026 12 24"; "-1 -1 -1" without a date

protected:
    void PaintContent(const S_CellPaint& paint, C_Gui_TabField& cell) override;
    void TakeEditorValue(bool& changed) override;
    C_StringU FormatDate(const C_Gui_TabField& cell, double value) const; // as the cell shows it
    C_StringU GetPattern(const C_Gui_TabField& cell) const;
};

// With a list of dates, which the entries name as numbers.
class C_Gui_TabStampDateCombo : public T_StampWithButton<C_Gui_TabStampDatum>
{
public:
    using T_StampWithButton::T_StampWithButton;

    C_StringList GetListEntries(const C_Gui_TabField& cell) const override;
    void TakeChoice(int32_t index, const C_StringU& text) override;
};

} // namespace client
