#include "inputs/masked_edit.h"

#include "forms/element_commands.h"

#include "base/process/input_state.h"

namespace client {

namespace {

constexpr uint32_t kMaskedEditValue = 0x10000;
constexpr uint32_t kMaskedEditFormat = 0x20000;
constexpr uint32_t kMaskedEditPlaceholder = 0x40000;
constexpr uint32_t kMaskedEditFocusColour = 0x80000;

constexpr S_WidgetCommand kMaskedEditCommands[] = {
    Order<&C_Feme_MaskEdit::SelectText>(4),
    Order<&C_Feme_MaskEdit::ReplaceSelectedText>(15),
    Query<&C_Feme_MaskEdit::QuerySelectedText>(35),
};

} // namespace

constinit const S_WidgetCommands C_Feme_MaskEdit::kCommands{kMaskedEditCommands, &T_EditElement::kCommands};

void C_Feme_MaskEdit::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    const int32_t protocol = GetProtocol();
    const C_StringU known = mServerValue;
    if (groups & kMaskedEditFormat)
        reader.ReadInt32(mFormatRef);
    mUnsentChoice.Read(mServerValue, groups, kMaskedEditValue,
                       [&reader](C_StringU& value) { reader.ReadMultiStringU(value); });
    if (groups & kMaskedEditPlaceholder && protocol >= since::kPlaceholders)
        ReadPlaceholder(reader);
    if (groups & kMaskedEditFocusColour && protocol >= since::kFocusColours)
        ReadFocusColours(reader);
    if (groups & (kMaskedEditValue | kMaskedEditFormat)) {
        ApplyValueText(mServerValue);
        // Otherwise blanks and literals at the end would count as the user's change.
        mServerValue = BuildDisplayText(true);
        if (mServerValue != known)
            mEnteredValue = mServerValue;
    }
}

void C_Feme_MaskEdit::ApplyValueText(const C_StringU& text)
{
    const C_StringU format = FindMask(*this, mFormatRef);
    SetFormat(FitsMask(text, format) ? format : C_StringU());
    const C_Gui_MaskText& mask = GetMaskText();
    SetValueText(text, mask.IsInputPosition(0) ? 0 : std::max(mask.NextInputPosition(0), 0));
}

void C_Feme_MaskEdit::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    if (key == VK_TAB && IsCtrlDown())
        OnChar(VK_TAB, repeat, flags); // moves the focus on
    else
        T_EditElement::OnKeyDown(key, repeat, flags);
}

void C_Feme_MaskEdit::OnKeyUp(UINT key, UINT repeat, UINT flags)
{
    TakeLateFormat(*this, FindMask(*this, mFormatRef));
    T_EditElement::OnKeyUp(key, repeat, flags); // may open a menu, and the server may close the form meanwhile
}

// --- Value ----------------------------------------------------------------------------------------------------------

bool C_Feme_MaskEdit::WriteChangedValue(C_Buffer& buffer, bool keepTrailingBlanks)
{
    GetController()->RegisterGeometryReport(this);
    const C_StringU value = BuildDisplayText(keepTrailingBlanks);
    if (!IsStillTyped())
        mEnteredValue = value;
    if (value == mServerValue)
        return false;
    WriteUpdateElementRecord(buffer);
    buffer.WriteStringAutoU(value, true);
    mServerValue = value;
    RecordEnteredText(*this, buffer, value, IsPassword());
    return true;
}

bool C_Feme_MaskEdit::SaveRestoreValue(bool restore, S_UnsentValue& value)
{
    return SaveRestoreText(*this, mServerValue, restore, value);
}

void C_Feme_MaskEdit::WriteElementInfo(C_Buffer& buffer)
{
    T_EditElement::WriteElementInfo(buffer);
    if (GetProtocol() < since::kMaskSelections)
        return;
    buffer.WriteInt32(GetSelection().start);
    buffer.WriteInt32(GetSelection().end);
}

// --- Selection by the server ----------------------------------------------------------------------------------------

void C_Feme_MaskEdit::SelectText(int32_t start, int32_t end)
{
    mPendingSelection = {start, end};
    SetSel(start, end);
    GetController()->RegisterNewElement(this);
}

void C_Feme_MaskEdit::OnCreated(bool)
{
    GetController()->UnregisterNewElement(this);
    const S_Selection selection = std::exchange(mPendingSelection, {-1, -1});
    if (selection.start >= 0)
        SetSel(selection.start, selection.end);
}

void C_Feme_MaskEdit::QuerySelectedText(C_Buffer& answer) const
{
    answer.WriteStringAutoU(GetSelectedText(), true);
}

} // namespace client
