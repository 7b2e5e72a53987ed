#include "inputs/currency_edit.h"

#include "forms/format_cache.h"

namespace client {

namespace {

constexpr uint32_t kCurrencyValue = 0x10000;
constexpr uint32_t kCurrencyFormat = 0x20000;
constexpr uint32_t kCurrencyFocusColour = 0x40000;
constexpr uint32_t kCurrencyPlaceholder = 0x80000;

} // namespace

void C_Feme_CurrencyEdit::ReadGroups(C_Buffer& reader, uint32_t groups)
{
    const int32_t protocol = GetProtocol();
    ReadValue(reader, groups, kCurrencyValue);
    if (groups & kCurrencyPlaceholder && protocol >= since::kAmountPlaceholders)
        ReadPlaceholder(reader);
    if (groups & kCurrencyFormat) {
        reader.ReadInt32(mFormatRef);
        ApplyFormat();
    }
    if (groups & kCurrencyFocusColour && protocol >= since::kFocusColours)
        ReadFocusColours(reader);
    if (groups & (kCurrencyValue | kCurrencyFormat))
        ShowServerValue();
}

void C_Feme_CurrencyEdit::ApplyFormat()
{
    SetFormat(GetController()->GetFormatCache().GetCurrencyFormat(mFormatRef, *GetController()));
}

void C_Feme_CurrencyEdit::ApplyStyles(uint32_t oldAttributes)
{
    T_NumberElement::ApplyStyles(oldAttributes);
    SetMargins(HasFrameStyle(), HasFrameStyle());
}

void C_Feme_CurrencyEdit::OnChar(UINT character, UINT repeat, UINT flags)
{
    constexpr UINT kCtrlZ = 26;
    if (character == kCtrlZ)
        C_Gui_CurrencyEditline::OnChar(character, repeat, flags); // Ctrl+Z undoes one step, not all that was typed
    else
        T_NumberElement::OnChar(character, repeat, flags);
}

} // namespace client
