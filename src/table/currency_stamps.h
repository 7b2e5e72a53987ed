// Columns of amounts of money.
#pragma once

#include "table/button_stamps.h"

#include "gui/number_text.h"

namespace client {

class C_Gui_TabStampCurrencyEdit : public C_Gui_TabStamp
{
public:
    using C_Gui_TabStamp::C_Gui_TabStamp;

    C_Gui_TabField::Kind GetCellKind() const override { return C_Gui_TabField::Kind::Currency; }
    SortKind GetSortKind() const override { return SortKind::Currencies; }
    bool IsEditable() const override { return true; }
    bool HasVariableHeight() const override { return false; }
    C_StringU MakeText(C_Gui_TabField& cell) override;
    CWnd* ShowEditor(const CRect& rect, C_Gui_TabField& cell, UINT key, bool openList) override;
    void RefreshEditor() override;
    C_StringU GetEditorText() const override;

protected:
    void PaintContent(const S_CellPaint& paint, C_Gui_TabField& cell) override;
    void TakeEditorValue(bool& changed) override;

    double mEmptyStart = kNoNumber; // what the editor begins with in an empty cell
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
    void TakeChoice(int32_t index, const C_StringU& text) override;
};

} // namespace client
