// How amounts of money are written and read: the currency's symbol, its place, separators and decimals.
#pragma once

#include "base/text/string_u.h"

#include <optional>

namespace client {

class C_LaenderCache_Eintrag;

class C_CurrencyFormat
{
public:
    // As the country writes its own money, or with the international code behind the number.
    void LoadFromLocaleTable(const C_LaenderCache_Eintrag& country, bool international);
    // Elements in any order and at any depth; those that are unknown or make no sense change nothing.
    void InitializeFromXML(const C_StringU& xml);

    C_StringU Format(double amount) const; // nothing for an empty amount; also -0 has a minus
    // Nothing when the text is no amount; an empty one is 0. Words around the number are passed over.
    std::optional<double> Parse(std::u16string_view text) const;

    // The number in a text, from the first digit or separator to behind the last digit; empty when there is none.
    struct S_Span
    {
        size_t start = 0;
        size_t end = 0;
        bool IsEmpty() const { return start == end; }
    };
    S_Span FindNumberSpan(std::u16string_view text) const;
    size_t FindSeparator(std::u16string_view text) const; // npos without one

    bool operator==(const C_CurrencyFormat& other) const = default;

    C_StringU symbol = u"EUR";
    int32_t decimals = 2;
    char16_t decimalSeparator = u',';
    char16_t groupSeparator = 0; // 0: no groups
    int32_t groupSize = 3;
    int32_t positivePattern = 3; // as CurrencyText counts them
    int32_t negativePattern = 8;
    bool hasLeadingZero = true; // in front of the separator
    int32_t integerWidth = 0;   // shorter numbers are filled up to it
    char16_t fillCharacter = u' ';
    // Of the lines in which amounts are edited; without one they look like others.
    std::optional<COLORREF> backgroundColour;
    std::optional<COLORREF> positiveColour;
    std::optional<COLORREF> negativeColour;

private:
    char16_t GetPoint() const; // in the text; 0 when there is none
    std::u16string HideSymbol(std::u16string_view text) const;
    void SetDecimals(int32_t count);
    void Set(std::u16string_view name, const C_StringU& value);
};

} // namespace client
