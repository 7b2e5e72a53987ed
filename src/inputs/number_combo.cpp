#include "inputs/number_combo.h"

#include "forms/format_cache.h"
#include "forms/recorded_step.h"

namespace client {

namespace {

constexpr uint32_t kNumberComboValue = 0x10000;
constexpr uint32_t kNumberComboFormat = 0x20000;
constexpr uint32_t kTextGroup = 0x40000;
constexpr uint32_t kNumberComboFocusColour = 0x80000;
constexpr uint32_t kNumberComboButtonImage = 0x100000;

// --- Where numbers and amounts differ ---

C_StringU FormatValue(const C_Format& format, double value)
{
    C_MultiString text;
    format.FormatValue(value, text);
    return text.GetU();
}
C_StringU FormatValue(const C_CurrencyFormat& format, double value)
{
    return format.Format(value);
}

void TakeFormat(C_NumEditline& edit, C_Client__Controller& controller, int32_t formatRef, uint16_t country)
{
    edit.SetFormat(controller.GetFormat(formatRef, country));
}
void TakeFormat(C_CurrencyEdit& edit, C_Client__Controller& controller, int32_t formatRef, uint16_t)
{
    edit.SetFormat(controller.GetFormatCache().GetCurrencyFormat(formatRef, controller));
}

std::vector<C_StringU> SplitLines(const C_StringU& text)
{
    std::vector<C_StringU> lines;
    for (std::u16string_view rest = text.GetView(); !rest.empty();) {
        const size_t end = std::min(rest.find(u'\n'), rest.size());
        lines.emplace_back(rest.substr(0, end));
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    return lines;
}

} // namespace

template <class EditLine> void T_NumEditCombobox<EditLine>::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    const int32_t protocol = GetProtocol();
    if (groups == kAllGroups)
        ReadSizes(reader);
    if (groups & kNumberComboFormat) {
        reader.ReadInt32(mFormatRef);
        ApplyFormat();
    }
    double value = mLastValue;
    mUnsentChoice.Read(value, groups, kNumberComboValue, [&reader](double& sent) { reader.ReadDouble(sent); });
    if (groups & kNumberComboValue)
        mCurrentIndex = -1;
    if (groups & kTextGroup && protocol >= since::kTextsOfNumbers) {
        C_StringU texts;
        reader.ReadMultiStringU(texts);
        mTexts = SplitLines(texts);
    }
    if (groups & kNumberComboFocusColour && protocol >= since::kFocusColours)
        ReadFocusColours(reader);
    if (groups & kNumberComboButtonImage && protocol >= since::kButtonPictures)
        ReadButtonImage(reader);
    const bool isChosen = ReadNumberList(mItems, reader, groups);
    if constexpr (requires { mEdit.SetEmptyText(mItems.GetEmptyText()); })
        mEdit.SetEmptyText(mItems.GetEmptyText());
    if (isChosen)
        return;
    if (groups & kNumberComboValue) {
        const double known = std::exchange(mLastValue, mEdit.Round(value));
        ShowValue(mLastValue, GetLine(0));
        if (!EqualDoubleOrBothNaN(mLastValue, known))
            mEnteredValue = mLastValue;
        mEnteredText = GetLine(0);
    } else if (groups & kTextGroup && !mUnsentChoice.IsThere()) {
        ShowValue(mEdit.GetValue(), GetLine(0)); // mLastValue stays: the server has sent no other value
    }
}

template <class EditLine> void T_NumEditCombobox<EditLine>::ApplyFormat()
{
    TakeFormat(mEdit, *GetController(), mFormatRef, GetFormatId());
}

template <class EditLine> C_StringU T_NumEditCombobox<EditLine>::GetLine(int32_t index) const
{
    return index < static_cast<int32_t>(mTexts.size()) ? mTexts[static_cast<size_t>(index)] : C_StringU();
}

template <class EditLine> void T_NumEditCombobox<EditLine>::ShowValue(double value, const C_StringU& text)
{
    mEdit.SetValue(value);
    mEdit.SetOverrideText(!text.IsEmpty(), text);
}

template <class EditLine> void T_NumEditCombobox<EditLine>::DropShownText()
{
    if (mEdit.HasOverrideText() && !IsListOnly() && !IsInsideReadOnly())
        ShowValue(kNoNumber, {});
}

template <class EditLine> void T_NumEditCombobox<EditLine>::TakeBack()
{
    if (mEdit.HasOverrideText() || EqualDoubleOrBothNaN(mEdit.GetValue(), mEnteredValue))
        return;
    ShowValue(mEnteredValue, mEnteredText);
    mEdit.PlaceCaretBehindText();
}

template <class EditLine> bool T_NumEditCombobox<EditLine>::HandleKey(UINT key)
{
    if (C_LineCombobox::HandleKey(key))
        return true;
    if (key == VK_DELETE || key == VK_BACK)
        DropShownText();
    return false;
}

template <class EditLine> bool T_NumEditCombobox<EditLine>::HandleCharacter(UINT character)
{
    constexpr UINT kCtrlZ = 26;
    if (C_LineCombobox::HandleCharacter(character))
        return true;
    if (character == kCtrlZ && !mEdit.OffersUndo() && !IsListOnly() && !IsInsideReadOnly())
        TakeBack();
    if (kNumberKeys.find(static_cast<char16_t>(character)) != kNumberKeys.npos)
        DropShownText();
    return false;
}

template <class EditLine> void T_NumEditCombobox<EditLine>::BeforePaste()
{
    std::u16string text;
    if (mEdit.HasOverrideText() && GetClipboardText(text) && CountDigits(text) > 0)
        DropShownText();
}

// --- List -----------------------------------------------------------------------------------------------------------

template <class EditLine> C_StringU T_NumEditCombobox<EditLine>::GetItemText(int32_t index) const
{
    const double value = mItems.GetItem(index);
    if (std::isnan(value))
        return mItems.GetEmptyText();
    const C_StringU text = GetLine(index + 1);
    return text.IsEmpty() ? FormatValue(mEdit.GetFormat(), mEdit.Round(value)) : text;
}

template <class EditLine> void T_NumEditCombobox<EditLine>::ApplySelection(int32_t index)
{
    mLastValue = mEnteredValue = mEdit.Round(mItems.GetItem(index));
    mEnteredText = GetLine(index + 1);
    ShowValue(mLastValue, mEnteredText);
}

template <class EditLine> int32_t T_NumEditCombobox<EditLine>::FindCurrentItem() const
{
    for (int32_t i = 0; mCurrentIndex < 0 && i < GetItemCount(); ++i) {
        if (EqualDoubleOrBothNaN(mEdit.Round(mItems.GetItem(i)), mEdit.GetValue()))
            return i;
    }
    return mCurrentIndex;
}

// --- Value ----------------------------------------------------------------------------------------------------------

template <class EditLine> C_StringU T_NumEditCombobox<EditLine>::GetValueText() const
{
    return FormatDoubleForRecording(mLastValue).ToStringU();
}

template <class EditLine> bool T_NumEditCombobox<EditLine>::IsValueChanged()
{
    return !mEdit.HasOverrideText() && !EqualDoubleOrBothNaN(mEdit.GetValue(), mLastValue);
}

template <class EditLine> bool T_NumEditCombobox<EditLine>::WriteChangedValue(C_Buffer& buffer, bool)
{
    const double value = mEdit.GetValue();
    mEdit.ForgetTyping();
    if (!mEdit.HasOverrideText() && !GetController()->GetConnection().GetRules().mbInPassing) {
        mEnteredValue = value;
        mEnteredText = {};
    }
    if (!IsValueChanged())
        return false;
    WriteUpdateElementRecord(buffer);
    buffer.WriteDouble(value);
    mLastValue = value;
    GetController()->RecordNumber(buffer, *this, value);
    return true;
}

template <class EditLine> void T_NumEditCombobox<EditLine>::ShowActionValue(const C_StringU& text)
{
    ShowValue(ParseRecordedDouble(text), {});
    mCurrentIndex = -1;
    if (!mTexts.empty())
        SelectItem(FindCurrentItem());                         // shows the entry's text in place of the value
    mLastValue = std::isnan(mEdit.GetValue()) ? 0 : kNoNumber; // so that the value counts as changed and is sent
}

template <class EditLine> bool T_NumEditCombobox<EditLine>::SaveRestoreValue(bool restore, S_UnsentValue& value)
{
    if (restore)
        mEdit.SetOverrideText(false, {}); // an entry's text, which typing replaces
    return (restore || !mEdit.HasOverrideText()) && SaveRestoreNumber(mEdit, mLastValue, restore, value);
}

template class T_NumEditCombobox<C_Gui_NumEditline>;
template class T_NumEditCombobox<C_Gui_CurrencyEditline>;

} // namespace client
