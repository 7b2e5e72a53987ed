// How amounts of money are written and read: the currency's symbol, its place, separators and decimals.
#pragma once

#include "base/text/string_u.h"

#include <optional>

namespace client {

class C_LaenderCache_Eintrag;

class C_CurrencyFormat
{
public:
    // Uses the country's own notation, or with `international` the currency code behind the number.
    void LoadFromLocaleTable(const C_LaenderCache_Eintrag& country, bool international);
    // The elements may come in any order and depth. Unknown elements and senseless values are ignored.
    void InitializeFromXML(const C_StringU& xml);

    C_StringU Format(double amount) const; // empty for NaN; -0 keeps its minus
    // Returns nothing when the text is no amount; an empty text is 0. Words around the number are skipped.
    std::optional<double> Parse(std::u16string_view text) const;

    // Where the number is in a text: from the first digit or separator to behind the last digit. Empty when there is
    // none.
    struct S_Span
    {
        size_t start = 0;
        size_t end = 0;
        bool IsEmpty() const { return start == end; }
    };
    S_Span FindNumberSpan(std::u16string_view text) const;
    size_t FindSeparator(std::u16string_view text) const; // npos when there is none

    bool operator==(const C_CurrencyFormat& other) const = default;

    C_StringU symbol = u"EUR";
    int32_t decimals = 2;
    char16_t decimalSeparator = u',';
    char16_t groupSeparator = 0; // 0: digits are not grouped
    int32_t groupSize = 3;
    int32_t positivePattern = 3; // numbered as in platform::CurrencyText
    int32_t negativePattern = 8;
    bool hasLeadingZero = true; // show a zero in front of the decimal separator
    int32_t integerWidth = 0;   // shorter numbers are padded to this width
    char16_t fillCharacter = u' ';
    // Colours of the fields in which amounts are edited; those without a value use the normal colours.
    std::optional<COLORREF> backgroundColour;
    std::optional<COLORREF> positiveColour;
    std::optional<COLORREF> negativeColour;

private:
    char16_t GetPoint() const; // the decimal separator that is searched for; 0: none
    std::u16string HideSymbol(std::u16string_view text) const;
    void SetDecimals(int32_t count);
    void Set(std::u16string_view name, const C_StringU& value);
};

} // namespace client
