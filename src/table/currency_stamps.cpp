#include "table/currency_stamps.h"

#include "table/editors.h"

#include "base/text/number_texts.h"
#include "base/text/rounding.h"

#include <cmath>

namespace client {

C_StringU C_Gui_TabStampCurrencyEdit::MakeText(C_Gui_TabField& cell)
{
    const C_Gui_TabFieldCurrency* amount = AsCurrencyCell(&cell);
    if (!amount || std::isnan(amount->GetValue()))
        return {};
    const C_CurrencyFormat format = mTable.MakeCurrencyFormat(cell.GetFormatRef());
    return format.Format(RoundForDecimals(format.decimals, amount->GetValue()));
}

void C_Gui_TabStampCurrencyEdit::PaintContent(const S_CellPaint& paint, C_Gui_TabField& cell)
{
    PaintText(paint, cell, DT_SINGLELINE);
}

CWnd* C_Gui_TabStampCurrencyEdit::ShowEditor(const CRect& rect, C_Gui_TabField& cell, UINT key, bool)
{
    const C_Gui_TabFieldCurrency* amount = AsCurrencyCell(&cell);
    if (!amount)
        return nullptr;
    C_Gui_TabWgtCurrencyEditline& editor = mTable.GetEdit().GetCurrencyEditor();
    editor.Prepare(*this, cell, IsEditorReadOnly());
    editor.SetFormat(mTable.MakeCurrencyFormat(cell.GetFormatRef()));
    const double start = std::isnan(amount->GetValue()) ? mEmptyStart : amount->GetValue();
    editor.SetValue(kNoNumber);
    editor.Show(rect, key, [&] { editor.SetValue(RoundForDecimals(editor.GetFormat().decimals, start)); });
    return &editor;
}

void C_Gui_TabStampCurrencyEdit::RefreshEditor()
{
    const C_Gui_TabFieldCurrency* cell = AsCurrencyCell(mTable.GetEditedCell());
    C_Gui_TabWgtCurrencyEditline& editor = mTable.GetEdit().GetCurrencyEditor();
    if (!cell)
        return;
    const double value = std::isnan(cell->GetValue()) && !HasEditorInput() ? mEmptyStart : cell->GetValue();
    if (!EqualDoubleOrBothNaN(value, editor.GetValue()))
        editor.SetValue(value);
}

C_StringU C_Gui_TabStampCurrencyEdit::GetEditorText() const
{
    C_StringU text;
    text.Format(u"%G", mTable.GetEdit().GetCurrencyEditor().GetValue());
    return text;
}

void C_Gui_TabStampCurrencyEdit::TakeEditorValue(bool& changed)
{
    C_Gui_TabFieldCurrency* cell = AsCurrencyCell(mTable.GetEditedCell());
    const C_Gui_TabWgtCurrencyEditline& editor = mTable.GetEdit().GetCurrencyEditor();
    const bool isOnlyOffered = cell && std::isnan(cell->GetValue()) && !HasEditorInput();
    if (!cell || !editor.m_hWnd || (isOnlyOffered && editor.GetValue() == mEmptyStart) ||
        EqualDoubleOrBothNaN(RoundForDecimals(editor.GetFormat().decimals, cell->GetValue()), editor.GetValue()))
        return;
    changed = true;
    const int32_t row = cell->GetRow();
    cell->SetValue(editor.GetValue());
    mTable.OnCellValueChanged(mColumn, row);
}

C_StringList C_Gui_TabStampCurrencyCombo::GetListEntries(const C_Gui_TabField& cell) const
{
    const C_CurrencyFormat format = mTable.MakeCurrencyFormat(cell.GetFormatRef());
    C_StringList shown;
    for (const C_StringU& entry : entries)
        shown.Add(format.Format(ParseDoubleW(entry.GetText())));
    return shown;
}

void C_Gui_TabStampCurrencyCombo::TakeChoice(int32_t index, const C_StringU&)
{
    if (index < 0 || index >= entries.GetCount() || isListOnly || !CanTakeValue())
        return;
    MarkEditorInput();
    C_Gui_TabWgtCurrencyEditline& editor = mTable.GetEdit().GetCurrencyEditor();
    editor.SetValue(ParseDoubleW(entries[index].GetText()));
    const auto end = static_cast<int>(editor.GetFormat().FindNumberSpan(editor.GetWindowText()).end);
    editor.SetSel(end, end);
}

} // namespace client
