#include "base/values/currency_format.h"

#include "base/text/number_texts.h"
#include "base/text/written_numbers.h"
#include "base/values/country_entry.h"

#include "platform/system/code_pages.h"
#include "platform/system/formatting.h"
#include "platform/system/text.h"

#include <algorithm>
#include <cmath>

namespace client {

namespace {

using View = std::u16string_view;

// Resolves the character references in the text between two tags.
C_StringU Unescape(View text)
{
    static constexpr struct
    {
        View name;
        char16_t character;
    } kEntities[] = {{u"amp", u'&'}, {u"lt", u'<'}, {u"gt", u'>'}, {u"quot", u'"'}, {u"apos", u'\''}};
    C_StringU result;
    while (!text.empty()) {
        const size_t end = text.front() == u'&' ? text.find(u';') : View::npos;
        if (end == View::npos) {
            result.AppendChar(text.front());
            text.remove_prefix(1);
            continue;
        }
        const std::u16string name(text.substr(1, end - 1));
        text.remove_prefix(end + 1);
        unsigned code = 0;
        for (const auto& entity : kEntities)
            code = name == entity.name ? entity.character : code;
        if (code == 0 && platform::Scan(name.c_str(), u"#x%x", &code) < 1)
            platform::Scan(name.c_str(), u"#%u", &code);
        result.AppendChar(static_cast<char16_t>(code));
    }
    return result;
}

// Calls `take` for each element that holds only text.
template <class Take> void ReadElements(View xml, Take take)
{
    for (size_t tag = xml.find(u'<'); tag != View::npos; tag = xml.find(u'<', tag + 1)) {
        const size_t end = std::min(xml.find(u'>', tag), xml.size());
        const View inside = xml.substr(tag + 1, end - tag - 1);
        const View name = inside.substr(0, inside.find_first_of(u" \t\r\n/"));
        if (name.empty() || name.front() == u'?' || name.front() == u'!')
            continue;
        const size_t next = std::min(xml.find(u'<', end), xml.size());
        if (inside.ends_with(u'/'))
            take(name, C_StringU());
        else if (xml.substr(next).starts_with(u"</"))
            take(name, Unescape(xml.substr(std::min(end + 1, next), next - std::min(end + 1, next))));
    }
}

// Finds the number of the pattern that puts currency symbol and minus sign where the country does.
int32_t FindNegativePattern(int32_t signPosition, bool symbolFirst, bool blank, int32_t former)
{
    static constexpr int32_t kPatterns[][4] = {// both, symbol first, blank, neither
                                               {0, 0, 4, 4},
                                               {9, 1, 8, 5},
                                               {10, 3, 7, 7},
                                               {9, 1, 6, 6},
                                               {12, 2, 10, 7}};
    if (signPosition < 0 || signPosition > 4)
        return former;
    const int32_t column = (symbolFirst ? 0 : 2) + (blank ? 0 : 1);
    return kPatterns[signPosition][column];
}

} // namespace

// --- Settings -------------------------------------------------------------------------------------------------------

void C_CurrencyFormat::SetDecimals(int32_t count)
{
    constexpr int32_t kMost = 15; // a double has no more
    decimals = std::clamp(count, 0, kMost);
}

void C_CurrencyFormat::LoadFromLocaleTable(const C_LaenderCache_Eintrag& country, bool international)
{
    symbol = international ? country.currencyCode.ToStringU() : country.currencySign.GetU();
    groupSeparator = WideFromAnsi(static_cast<char>(country.currencyGroupSeparator));
    decimalSeparator = WideFromAnsi(static_cast<char>(country.currencyDecimalSeparator));
    SetDecimals(country.currencyDecimals);
    if (international) {
        positivePattern = 3;
        negativePattern = 8;
        return;
    }
    const auto& [plus, symbolFirst, blank, plusPosition] = country.positiveSign;
    positivePattern = (symbolFirst ? 0 : 1) + (blank ? 2 : 0);
    const auto& [minus, negativeSymbolFirst, negativeBlank, minusPosition] = country.negativeSign;
    negativePattern = FindNegativePattern(minusPosition, negativeSymbolFirst, negativeBlank, negativePattern);
}

void C_CurrencyFormat::InitializeFromXML(const C_StringU& xml)
{
    ReadElements(xml.GetView(), [this](View name, const C_StringU& value) { Set(name, value); });
}

void C_CurrencyFormat::Set(View name, const C_StringU& value)
{
    const C_StringU key(name);
    const auto is = [&key](const char16_t* known) { return key.CompareNoCase(known) == 0; };
    const int32_t number = ParseInt(value.GetView());
    int32_t size = 0, next = 0;
    if (is(u"CURRENCYSYMBOL"))
        symbol = value;
    else if (is(u"DECIMALDIGITS"))
        SetDecimals(number);
    else if (is(u"CURRENCYDECIMALSEPARATOR"))
        decimalSeparator = value[0];
    else if (is(u"CURRENCYTHOUSANDSEPARATOR"))
        groupSeparator = value[0];
    else if (is(u"GROUPING") && platform::Scan(value.GetText(), u"%i;%i", &size, &next) == 2 && size >= 0 && next == 0)
        groupSize = size;
    else if (is(u"POSITIVEFORMAT") && number >= 0 && number <= 3)
        positivePattern = number;
    else if (is(u"NEGATIVEFORMAT") && number >= 0 && number <= 15)
        negativePattern = number;
    else if (is(u"LEADINGZERO"))
        hasLeadingZero = !value.IsEmpty();
}

// --- Writing --------------------------------------------------------------------------------------------------------

C_StringU C_CurrencyFormat::Format(double amount) const
{
    if (std::isnan(amount))
        return {};
    std::u16string number = platform::Format(u"%.*f", decimals, std::fabs(amount));
    size_t point = std::min(number.find(u'.'), number.size());
    if (point < number.size())
        number[point] = GetPoint();
    if (!hasLeadingZero && number.front() == u'0' && point == 1 && point < number.size()) {
        number.erase(0, 1);
        --point;
    }
    const size_t filled = std::max(static_cast<size_t>(std::max(integerWidth, 0)), point) - point;
    if (groupSeparator && groupSize > 0) {
        const auto size = static_cast<size_t>(groupSize);
        for (size_t at = point; at > size;)
            number.insert(at -= size, 1, groupSeparator);
    }
    number.insert(0, filled, fillCharacter);
    // An amount that is rounded to zero has no minus. An exact -0 keeps it, because the user has typed a minus to begin
    // an amount.
    const bool isNegative = std::signbit(amount) && (amount == 0 || number.find_first_of(u"123456789") != View::npos);
    return C_StringU(View(
        platform::CurrencyText(number, symbol.GetView(), isNegative ? negativePattern : positivePattern, isNegative)));
}

// --- Reading --------------------------------------------------------------------------------------------------------

char16_t C_CurrencyFormat::GetPoint() const
{
    return decimalSeparator || decimals == 0 ? decimalSeparator : u' ';
}

// Hides the currency symbol, because it may contain a separator, as in "Fr.".
std::u16string C_CurrencyFormat::HideSymbol(View text) const
{
    std::u16string plain(text);
    const View sign = symbol.GetView();
    for (size_t at = plain.find(sign); !sign.empty() && at != View::npos; at = plain.find(sign, at + sign.size()))
        std::fill_n(plain.begin() + static_cast<ptrdiff_t>(at), sign.size(), u'X');
    return plain;
}

size_t C_CurrencyFormat::FindSeparator(View text) const
{
    return GetPoint() ? HideSymbol(text).rfind(GetPoint()) : View::npos;
}

C_CurrencyFormat::S_Span C_CurrencyFormat::FindNumberSpan(View shown) const
{
    const std::u16string text = HideSymbol(shown);
    const size_t last = text.find_last_of(kDigits);
    if (last == View::npos)
        return {};
    bool mayHavePoint = true;
    size_t start = last;
    for (; start > 0; --start) {
        const char16_t character = text[start - 1];
        const bool isPoint = mayHavePoint && GetPoint() && character == GetPoint();
        const bool isGroup = groupSeparator && character == groupSeparator;
        if (!IsLatinDigit(character) && !isPoint && !isGroup)
            break;
        mayHavePoint &= IsLatinDigit(character);
    }
    return {start, last + 1};
}

std::optional<double> C_CurrencyFormat::Parse(View text) const
{
    if (text.empty())
        return 0;
    const bool opens = text.find(u'(') != View::npos;
    const S_Span span = FindNumberSpan(text);
    if (opens != (text.find(u')') != View::npos) || span.IsEmpty())
        return {};
    const View before = text.substr(0, span.start);
    const View after = text.substr(span.end);
    std::u16string number(text.substr(span.start, span.end - span.start));
    if (groupSeparator)
        std::erase(number, groupSeparator);
    if (const size_t point = FindSeparator(number); point != View::npos)
        number[point] = u'.';
    if (std::ranges::count(number, u'.') > 1 || number.find_first_not_of(u"0123456789.") != View::npos)
        return {};
    const double value = ParseDoubleW(number.c_str());
    const bool isNegative = opens || before.find(u'-') != View::npos || after.find(u'-') != View::npos;
    return isNegative ? -value : value;
}

} // namespace client
