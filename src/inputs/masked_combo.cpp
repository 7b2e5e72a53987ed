#include "inputs/masked_combo.h"

#include "forms/element_commands.h"

#include "base/xml/xml_string.h"

namespace client {

namespace {

constexpr uint32_t kMaskedComboFormat = 0x10000;
constexpr uint32_t kMaskedComboValue = 0x20000;
constexpr uint32_t kMaskedComboFocusColour = 0x40000;
constexpr uint32_t kMaskedComboButtonImage = 0x80000;

constexpr S_WidgetCommand kMaskedComboCommands[] = {
    Order<&C_Feme_MaskEditCombobox::ReplaceSelectedText>(15),
    Query<&C_Feme_MaskEditCombobox::QuerySelectedText>(35),
};

} // namespace

constinit const S_WidgetCommands C_Feme_MaskEditCombobox::kCommands{kMaskedComboCommands, &C_LineCombobox::kCommands};

void C_Feme_MaskEditCombobox::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    const int32_t protocol = GetProtocol();
    if (groups == kAllGroups)
        ReadSizes(reader);
    if (groups & kMaskedComboFormat)
        reader.ReadInt32(mFormatRef);
    mUnsentChoice.Read(mValueText, groups, kMaskedComboValue,
                       [&reader](C_StringU& sent) { reader.ReadMultiStringU(sent); });
    if (groups & kMaskedComboValue)
        mCurrentIndex = -1;
    if (groups & kMaskedComboFocusColour && protocol >= since::kFocusColours)
        ReadFocusColours(reader);
    if (groups & kMaskedComboButtonImage && protocol >= since::kButtonPictures)
        ReadButtonImage(reader);
    const C_StringU former = mItems.GetItem(mCurrentIndex);
    mItems.ReadList(reader, groups);
    const int32_t chosen = TakeChoice(mItems, groups, former != mItems.GetItem(mCurrentIndex));
    if (chosen >= 0) {
        if (!(groups & kMaskedComboValue))
            mValueText = mItems.GetItem(chosen);
        mCurrentIndex = mValueText == mItems.GetItem(chosen) ? chosen : -1;
    }
    if (chosen >= 0 || groups & (kMaskedComboValue | kMaskedComboFormat)) {
        ShowValueText(mValueText);
        mValueText = mEdit.BuildDisplayText(true);
    }
}

void C_Feme_MaskEditCombobox::OnTyped(const C_StringU& text)
{
    TakeLateFormat(mEdit, FindMask(*this, mFormatRef));
    C_LineCombobox::OnTyped(text);
}

void C_Feme_MaskEditCombobox::ShowValueText(const C_StringU& text)
{
    const C_StringU mask = FindMask(*this, mFormatRef);
    mEdit.SetFormat(FitsMask(text, mask) ? mask : C_StringU());
    mEdit.SetValueText(text);
}

void C_Feme_MaskEditCombobox::ApplySelection(int32_t index)
{
    ShowValueText(mItems.GetItem(index));
    mValueText = mEdit.BuildDisplayText(false);
}

bool C_Feme_MaskEditCombobox::WriteChangedValue(C_Buffer& buffer, bool keepTrailingBlanks)
{
    const C_StringU value = mEdit.BuildDisplayText(keepTrailingBlanks);
    mEdit.ForgetTyping();
    if (value == mValueText)
        return false;
    WriteUpdateElementRecord(buffer);
    buffer.WriteStringAutoU(value, false);
    mValueText = value;
    RecordEnteredText(*this, buffer, value, mEdit.IsPassword());
    return true;
}

bool C_Feme_MaskEditCombobox::SaveRestoreValue(bool restore, S_UnsentValue& value)
{
    return SaveRestoreText(mEdit, mValueText, restore, value);
}

void C_Feme_MaskEditCombobox::WriteXmlContent(C_XmlString& xml) const
{
    C_LineCombobox::WriteXmlContent(xml);
    if (mEdit.IsPassword())
        xml.WriteElementU(u"S0", u"password");
}

// --- Texts of the server --------------------------------------------------------------------------------------------

void C_Feme_MaskEditCombobox::ReplaceSelectedText(const C_MultiString& text)
{
    mPendingText = text.GetU();
    GetController()->RegisterNewElement(this);
}

void C_Feme_MaskEditCombobox::OnCreated(bool)
{
    GetController()->UnregisterNewElement(this);
    if (const C_StringU text = std::exchange(mPendingText, {}); !text.IsEmpty())
        mEdit.ReplaceSelection(text);
}

void C_Feme_MaskEditCombobox::QuerySelectedText(C_Buffer& answer) const
{
    answer.WriteStringAutoU(GetSelectedText(), true);
}

} // namespace client
