// An amount of money while it is typed: its value, its text in the currency's notation and the selection in it. It
// knows no window.
//
// The text always is a whole amount. Decimals that are typed overwrite those that are there; digits in front of them
// are inserted.
#pragma once

#include "gui/number_text.h"

#include "base/values/currency_format.h"

namespace client {

class C_Gui_CurrencyText
{
public:
    const C_CurrencyFormat& GetFormat() const { return mFormat; }
    void SetFormat(const C_CurrencyFormat& format);

    double GetValue() const { return mValue; } // -0 when only a minus was typed so far
    void SetValue(double value);
    double Round(double value) const;
    void Finish(); // "-0,00" is only the beginning of an amount
    const C_StringU& GetText() const { return mText; }

    const S_Selection& GetSelection() const { return mSelection; }
    void Select(S_Selection selection);
    void SelectAll() { Select({0, GetLength()}); }
    bool IsNumberSelected() const;
    std::optional<std::u16string> Read(std::u16string_view text) const; // as ReadNumber
    void Enter(std::u16string_view number);                             // what Read has returned becomes the amount

    // --- Keys, which all act on the selection ---

    void Type(char16_t key);
    void Backspace();
    void Delete();
    void SetOverwriting(bool on) { mbOverwrites = on; }
    bool IsOverwriting() const { return mbOverwrites; }

    // If the whole number is selected: the amount in the text, else the digits in it. A text with several numbers is no
    // amount.
    void Insert(std::u16string_view text);
    void Clear(); // deletes the selection; without one the amount becomes 0

    bool CanUndo() const { return mUndo.has_value(); }
    void Undo(); // a second call undoes the first

private:
    struct S_State
    {
        double value = kNoNumber;
        S_Selection selection;
    };

    char16_t GetPoint() const { return mFormat.decimalSeparator ? mFormat.decimalSeparator : u' '; } // before decimals
    void TypeDigit(char16_t digit);
    void TypeDecimalSeparator();
    void TypeMinus(); // removes a minus, too; if the whole number is selected, it begins a new amount
    void TypePlus();
    int GetLength() const { return mText.GetLength(); }
    C_CurrencyFormat::S_Span GetSpan() const { return mFormat.FindNumberSpan(mText.GetView()); }
    size_t PointOf() const; // place of the decimal separator, or the end of the number
    void ReplaceSelected(std::u16string_view text);
    void ApplyAmountText(std::u16string_view text); // a text that is no amount changes nothing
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
