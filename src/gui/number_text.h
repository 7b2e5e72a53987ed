// A number while it is typed: its value, its text in the format's notation and the selection in it. It knows no window.
//
// The text follows every key at once. It keeps what the format alone would not show yet: leading zeros in front of
// which another digit may come, zeros behind the decimal character.
#pragma once

#include "gui/selection.h"

#include "base/values/display_format.h"

#include <bit>
#include <cmath>
#include <optional>

namespace client {

// The value of an empty field. It is sent with exactly these bits.
inline constexpr double kNoNumber = std::bit_cast<double>(uint64_t{0xFFF8000000000000});
inline bool EqualDoubleOrBothNaN(double a, double b)
{
    return a == b || (std::isnan(a) && std::isnan(b));
}

// The characters that can be typed into numbers. "." and "," both lead to the decimals, whatever the format writes
// there.
inline constexpr std::u16string_view kNumberKeys = u"0123456789.,+-";

int CountDigits(std::u16string_view text);

class C_Gui_NumberText
{
public:
    void SetFormat(const C_Format& format);
    const C_Format& GetFormat() const { return mFormat; }
    void SetEmptyText(const C_StringU& text) { mEmptyText = text; } // shown without a value

    double GetValue() const { return mValue; }
    void SetValue(double value) { Render(value); }
    double Round(double value) const;
    void Finish(); // what was typed takes its final form

    // The number, followed by the suffix that the format has. Selections lie in the number.
    C_StringU GetText() const;
    int GetNumberLength() const { return static_cast<int>(mNumber.size()); }
    const S_Selection& GetSelection() const { return mSelection; }
    void Select(S_Selection selection);

    // Digits in front of a position, counted from the start or from the decimal character.
    struct S_Place
    {
        int digits = 0;
        bool isDecimal = false;
    };
    void PlaceCaret(S_Place place);
    bool IsNumberSelected() const; // the next digit begins a new number

    int GetMaxIntegerDigits() const;
    int GetMaxDecimals() const;
    std::optional<std::u16string> Read(std::u16string_view text) const; // as ReadNumber
    void Enter(std::u16string_view number);                             // what Read has returned becomes the number

    // --- Keys, which all act on the selection ---

    void Type(char16_t key);
    void Backspace();
    void Delete();
    // Types the number that the text contains, else all its digits. A text without digits changes nothing.
    void Insert(std::u16string_view text);

private:
    // `zeros`: the number has at least so many leading zeros.
    void Render(double value, int zeros = 0);
    void TypeDigit(char16_t digit);
    void TypeDecimalSeparator();
    void TypeMinus(bool toggle = true);
    void TypePlus();
    S_Place CountPlacesBefore(int position) const;
    void PlaceCaretBehindInteger();

    char16_t GetPoint() const // in front of decimals
    {
        return mFormat.GetDecimalCharacter() ? char16_t{mFormat.GetDecimalCharacter()} : u'.';
    }
    bool TakesDecimals() const { return GetMaxDecimals() > 0 && mFormat.GetDecimalCharacter() != 0; }
    size_t PointOf(std::u16string_view number) const; // place of the decimal character, or the length
    int CountIntegerDigits(std::u16string_view number) const;
    double ParseText(std::u16string_view number, int& zeros) const;
    void ApplyText(const std::u16string& number);
    void SetSign(std::u16string_view sign);
    void EraseSelected(std::u16string& number, bool keepsPlaces) const;
    void DeleteRange(int start, int end, bool backspace);

    C_Format mFormat;
    double mValue = kNoNumber;
    std::u16string mNumber; // empty without a value
    C_StringU mEmptyText;
    S_Selection mSelection;
};

} // namespace client
