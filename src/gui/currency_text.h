// An amount of money while it is typed: its value, its text in the currency's notation and the selection in it. It
// knows no window.
//
// The text always is a whole amount. Decimals are overwritten, digits in front of them make room.
#pragma once

#include "gui/number_text.h"

#include "base/values/currency_format.h"

namespace client {

class C_Gui_CurrencyText
{
public:
    const C_CurrencyFormat& GetFormat() const { return mFormat; }
    void SetFormat(const C_CurrencyFormat& format);

    double GetValue() const { return mValue; } // also -0, of an amount whose minus came first
    void SetValue(double value);
    const C_StringU& GetText() const { return mText; }

    const S_Selection& GetSelection() const { return mSelection; }
    void Select(S_Selection selection);
    void SelectAll() { Select({0, GetLength()}); }

    // --- Keys, which all act on the selection ---

    void TypeDigit(char16_t digit);
    bool TypeDecimalSeparator(); // false: there are no decimals
    int GetMaxDecimals() const { return mFormat.decimals; }
    void TypeMinus(); // takes one back, too; in the place of everything it begins a new amount
    void TypePlus();
    void Backspace();
    void DeleteForward();
    void SetOverwriting(bool on) { mbOverwrites = on; }
    bool IsOverwriting() const { return mbOverwrites; }

    void Insert(std::u16string_view text); // in the place of the whole amount, an amount; else the digits in it
    void Clear();                          // the selection, which may leave nothing; without one the amount becomes 0

    bool CanUndo() const { return mUndo.has_value(); }
    void Undo(); // and back again

private:
    struct S_State
    {
        double value = kNoNumber;
        S_Selection selection;
    };

    int GetLength() const { return mText.GetLength(); }
    C_CurrencyFormat::S_Span GetSpan() const { return mFormat.FindNumberSpan(mText.GetView()); }
    size_t PointOf() const; // the end of the number, without decimals
    bool IsNumberSelected() const;
    void ReplaceSelected(std::u16string_view text);
    void ApplyAmountText(std::u16string_view text); // what is no amount changes nothing
    void RenderAmount(double value);
    void ChangeSign(double value);

    void PlaceCaret(size_t position) { Select({static_cast<int>(position), static_cast<int>(position)}); }
    void PlaceBehindDigits(int digits);
    void EraseDigit(size_t position, bool backwards);

    C_CurrencyFormat mFormat;
    double mValue = kNoNumber;
    C_StringU mText;
    S_Selection mSelection;
    std::optional<S_State> mUndo;
    bool mbOverwrites = false;
};

} // namespace client
