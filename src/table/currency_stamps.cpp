/*
 * Formats amounts of money for cells, for the editor and for the list of choices. All three get
 * their format from the table by the format reference of the cell, so one column can show several
 * formats.
 */
#include "table/currency_stamps.h"

#include "table/editors.h"

#include "base/text/number_texts.h"
#include "base/text/rounding.h"

namespace client {

C_StringU C_Gui_TabStampCurrencyEdit::MakeText(C_Gui_TabField& cell)
{
    const C_Gui_TabFieldValue* amount = AsValueCell(&cell);
    if (!amount)
        return {};
    const C_CurrencyFormat format = mTable.MakeCurrencyFormat(cell.GetFormatRef());
    // Rounds to the decimals of the same format that then writes the text.
    return format.Format(RoundForDecimals(format.decimals, amount->GetValue()));
}

void C_Gui_TabStampCurrencyEdit::PaintContent(const S_CellPaint& paint, C_Gui_TabField& cell)
{
    PaintText(paint, cell, DT_SINGLELINE);
}

C_Gui_TabWgtCurrencyEditline& C_Gui_TabStampCurrencyEdit::GetEditor() const
{
    return mTable.GetEdit().GetCurrencyEditor();
}

void C_Gui_TabStampCurrencyEdit::TakeFormat(const C_Gui_TabField& cell)
{
    GetEditor().SetFormat(mTable.MakeCurrencyFormat(cell.GetFormatRef()));
}

C_StringList C_Gui_TabStampCurrencyCombo::GetListEntries(const C_Gui_TabField& cell) const
{
    const C_CurrencyFormat format = mTable.MakeCurrencyFormat(cell.GetFormatRef());
    C_StringList shown;
    // Adds one text for each entry, in the same order, because TakeChoice uses its index to look
    // into `entries`.
    for (const C_StringU& entry : entries)
        shown.Add(format.Format(ParseDoubleW(entry.GetText())));
    return shown;
}

void C_Gui_TabStampCurrencyCombo::TakeChoice(int32_t index, const C_StringU&)
{
    // CanTakeValue is asked last, only when there is an entry that could be taken.
    if (index < 0 || index >= entries.GetCount() || isListOnly || !CanTakeValue())
        return;
    MarkEditorInput();
    C_Gui_TabWgtCurrencyEditline& editor = GetEditor();
    // Reads the entry itself, not the formatted text, so nothing is lost to the rounding of the
    // format.
    editor.SetValue(ParseDoubleW(entries[index].GetText()));
    // Puts the caret behind the number and not behind the whole text, which may end with a
    // currency sign.
    const auto end = static_cast<int>(editor.GetFormat().FindNumberSpan(editor.GetWindowText()).end);
    editor.SetSel(end, end);
}

} // namespace client
