// A date, typed or chosen from a list of dates.
#pragma once

#include "inputs/date_field.h"

namespace client {

class C_Feme_DateCombobox : public C_Feme_BaseCombobox, public I_Gui__DateTimePicker
{
public:
    using C_Feme_BaseCombobox::C_Feme_BaseCombobox;

    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    bool SaveRestoreValue(bool restore, S_UnsentValue& value) override;
    void OnFormatIdChanged() override { mEdit.TakeFormat(mFormatRef); }
    void ApplyFormat2() override { mEdit.TakeFormat(mFormatRef); }

    int32_t GetItemCount() const override { return mItems.GetItemCount(); }
    C_StringU GetItemText(int32_t index) const override;

    C_Client__Element& GetElement() override { return *this; }
    bool IsEditable() const override { return IsInsideEnabled() && !IsInsideReadOnly() && !IsListOnly(); }
    bool HandleKey(UINT key) override { return C_Feme_BaseCombobox::HandleKey(key); }
    bool HandleCharacter(UINT character) override;
    bool HandleClick() override;
    void OnValueCommitted() override { OnTyped({}); }
    void OnDateTyped() override { OnTyped(mEdit.GetShownText()); }
    void OnEditFocus(bool gained, HWND other) override { C_Feme_BaseCombobox::OnEditFocus(gained, other); }

protected:
    CWnd& GetEditWindow() override { return mEdit; }
    bool CreateEdit() override { return mEdit.CreateLine(*this, kEditId, true); }
    C_StringU GetShownText() override { return mEdit.GetShownText(); }
    int32_t GetArrowWidth() const override { return mEdit.GetArrowWidth(); }
    void ApplyStyles(uint32_t oldAttributes) override;
    CRect PlaceEdit(const CRect& room) const override;
    void ShowEditMenuAt(CPoint) override {}
    C_StringU GetValueText() const override;
    void ApplySelection(int32_t index) override;
    int32_t FindCurrentItem() const override;
    bool IsValueChanged() override { return !EqualDoubleOrBothNaN(GetValue(), mLastValue); }
    bool WriteChangedValue(C_Buffer& buffer, bool) override;
    void ShowActionValue(const C_StringU& text) override;

private:
    double GetValue() const;
    void ShowValue(double value);

    C_Fe__DateEdit mEdit{*this};
    double mLastValue = kNoNumber;    // the value that the server knows
    double mEnteredValue = kNoNumber; // the last value that the user completed or the server sent
    C_Fe__NumListbase mItems;
};

} // namespace client
