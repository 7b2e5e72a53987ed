// A number or an amount of money, typed or chosen from a list.
#pragma once

#include "inputs/combo_box.h"

#include "gui/currency_edit.h"
#include "gui/number_edit.h"

namespace client {

template <class EditLine> class T_NumEditCombobox : public C_LineCombobox
{
public:
    using C_LineCombobox::C_LineCombobox;

    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    bool SaveRestoreValue(bool restore, S_UnsentValue& value) override;
    void ApplyFormat() override;
    void ApplyFormat2() override { ApplyFormat(); }
    void OnFormatIdChanged() override { ApplyFormat(); }

    int32_t GetItemCount() const override { return mItems.GetItemCount(); }
    C_StringU GetItemText(int32_t index) const override;

    bool HandleKey(UINT key) override;
    bool HandleCharacter(UINT character) override;
    void BeforePaste() override;

protected:
    C_Gui_EditLineBase& GetEditWindow() override { return mEdit; }
    C_TextDragDrop& GetTextDrag() override { return mEdit; }
    void ShowEditMenuAt(CPoint point) override { mEdit.ShowOwnMenu(point); }
    void AppendEditMenu(C_Gui__BmpMenuBase& menu) const override { mEdit.AppendOwnMenu(menu); }
    C_StringU GetValueText() const override;
    void ApplySelection(int32_t index) override;
    int32_t FindCurrentItem() const override;
    bool IsValueChanged() override;
    bool WriteChangedValue(C_Buffer& buffer, bool) override;
    void ShowActionValue(const C_StringU& text) override;

private:
    C_StringU GetLine(int32_t index) const;
    void ShowValue(double value, const C_StringU& text); // shows the text in place of the value, unless it is empty
    void DropShownText();                                // before the user types a number
    void TakeBack();                                     // as in the fields without a list

    T_ComboEdit<EditLine> mEdit{*this};
    double mLastValue = kNoNumber;    // the value that the server knows
    double mEnteredValue = kNoNumber; // the last value that the user completed or chose, or the server sent
    C_StringU mEnteredText;           // what was shown in its place
    C_Fe__NumListbase mItems;
    std::vector<C_StringU> mTexts; // the text shown for the value, then those for the entries
};

using C_Feme_NumEditCombobox = T_NumEditCombobox<C_Gui_NumEditline>;
using C_Feme_CurrencyCombobox = T_NumEditCombobox<C_Gui_CurrencyEditline>;

} // namespace client
