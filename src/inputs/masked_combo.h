// A text, typed through an input mask or chosen from a list.
#pragma once

#include "inputs/combo_box.h"

#include "gui/masked_edit.h"

namespace client {

using C_Fe__ComboMaskEdit = T_ComboEdit<C_Gui_MaskEditline>;

class C_Feme_MaskEditCombobox : public C_LineCombobox
{
public:
    using C_LineCombobox::C_LineCombobox;
    static const S_WidgetCommands kCommands;

    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    bool SaveRestoreValue(bool restore, S_UnsentValue& value) override;
    void WriteXmlContent(C_XmlString& xml) const override;
    C_StringU GetSelectedText() const { return mEdit.GetSelectedText(); }

    void ReplaceSelectedText(const C_MultiString& text); // the text is replaced at the end of the exchange
    void OnCreated(bool uiChanged) override;
    void QuerySelectedText(C_Buffer& answer) const;

    int32_t GetItemCount() const override { return mItems.GetItemCount(); }
    C_StringU GetItemText(int32_t index) const override { return mItems.GetItem(index); }

    void OnTyped(const C_StringU& text) override;

protected:
    C_Gui_EditLineBase& GetEditWindow() override { return mEdit; }
    C_TextDragDrop& GetTextDrag() override { return mEdit; }
    bool ShowsArrow() const override { return IsListOnly() || IsInsideReadOnly(); }
    void ShowEditMenuAt(CPoint point) override { mEdit.ShowOwnMenu(point); }
    void AppendEditMenu(C_Gui__BmpMenuBase& menu) const override { mEdit.AppendOwnMenu(menu); }
    C_StringU GetValueText() const override { return mEdit.IsPassword() ? C_StringU() : mValueText; }
    void ApplySelection(int32_t index) override;
    int32_t FindCurrentItem() const override { return mCurrentIndex; }
    bool IsValueChanged() override { return mEdit.BuildDisplayText(true) != mValueText; }
    bool WriteChangedValue(C_Buffer& buffer, bool keepTrailingBlanks) override;
    void ShowActionValue(const C_StringU& text) override
    {
        ShowValueText(text);
        mEdit.ShowTypedText(text);
        mValueText = text.IsEmpty() ? u" " : u""; // so that the text counts as changed and is sent
    }

private:
    void ShowValueText(const C_StringU& text); // with the mask, unless the text does not fit it

    C_Fe__ComboMaskEdit mEdit{*this};
    C_StringU mValueText; // the text that the server knows
    C_Fe__MultistringListbase mItems;
    C_StringU mPendingText;
};

} // namespace client
