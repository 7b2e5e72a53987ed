// Columns of amounts of money.
#pragma once

#include "table/button_stamps.h"

namespace client {

// Shows and edits cells that hold amounts of money, as a plain field or with a list beside it. The
// bases bring the editing and the button; the overrides here supply the text, the editor and the
// format. The combo inherits all of these and adds only the list and what a choice does.
class C_Gui_TabStampCurrencyEdit : public T_TabValueStamp<C_Gui_TabWgtCurrencyEditline>
{
public:
    using T_TabValueStamp::T_TabValueStamp;

    // With this kind, C_Gui_TabColumn::MakeField makes a C_Gui_TabFieldCurrency for each row.
    C_Gui_TabField::Kind GetCellKind() const override { return C_Gui_TabField::Kind::Currency; }
    SortKind GetSortKind() const override { return SortKind::Currencies; }
    // Matches PaintContent, which draws a single line.
    bool HasVariableHeight() const override { return false; }
    C_StringU MakeText(C_Gui_TabField& cell) override;

protected:
    void PaintContent(const S_CellPaint& paint, C_Gui_TabField& cell) override;
    C_Gui_TabWgtCurrencyEditline& GetEditor() const override;
    void TakeFormat(const C_Gui_TabField& cell) override;
};

// Amounts with a list to choose from. The entries are numbers, shown as amounts.
class C_Gui_TabStampCurrencyCombo : public T_StampWithButton<C_Gui_TabStampCurrencyEdit>
{
public:
    explicit C_Gui_TabStampCurrencyCombo(C_Gui_Table& table, bool listOnly = false)
        : T_StampWithButton(table, listOnly)
    {
        mEmptyStart = 0;
    }

    C_StringList GetListEntries(const C_Gui_TabField& cell) const override;
    // The choice is found by its index alone; the text is not used.
    void TakeChoice(int32_t index, const C_StringU& text) override;
};

} // namespace client
