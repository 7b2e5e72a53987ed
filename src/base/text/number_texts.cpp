/*
 * Reads numbers from narrow and UTF-16 texts and checks whether a text is a number at all. Three
 * readers differ in their rules: one for floating point, one that continues a given value digit by
 * digit, and one that clamps to the 32-bit range. The checks use a small scanner that moves
 * forward over the text, so the order of its calls is the grammar.
 */
#include "base/text/number_texts.h"

#include "platform/system/text.h"

#include <algorithm>
#include <string>

namespace client {

namespace {

template <class Char> bool IsDecimal(Char character)
{
    return character >= Char('0') && character <= Char('9');
}

template <class Char> bool IsGap(Char character)
{
    return character == Char(' ') || character == Char('\t');
}

double ParseWithRuntime(const char* text)
{
    return strtodC(text, nullptr);
}

double ParseWithRuntime(const char16_t* text)
{
    return wcstod(text, nullptr);
}

// True for a plain decimal text: blanks, digits, at most one minus and one point.
template <class Char> bool IsPlainDecimal(const Char* text)
{
    // An empty text passes as well. Where the minus stands doesn't matter here; ParseDouble sorts
    // that out.
    int minus = 0;
    int point = 0;
    for (; *text; ++text) {
        if (*text == Char('-'))
            ++minus;
        else if (*text == Char('.'))
            ++point;
        else if (!IsDecimal(*text) && !IsGap(*text))
            return false;
    }
    return minus <= 1 && point <= 1;
}

template <class Char> double ParseDouble(const Char* text)
{
    if (!text)
        return 0;
    // Texts with an exponent, a plus or other characters go to the runtime as they are.
    if (!IsPlainDecimal(text))
        return ParseWithRuntime(text);
    // The C library finds the nearest number, so a value that is shown and read again stays the same to the last bit.
    std::string digits;
    bool negative = false;
    bool hasPoint = false;
    // Blanks are dropped, so "1 234.5" reads as 1234.5. A minus after the point ends the loop with
    // *text still on it, which the return below takes as the sign: "12.50-" gives -12.5. Without a
    // point the flag does this, and "12-" gives -12.
    for (; *text && !(hasPoint && *text == Char('-')); ++text) {
        hasPoint |= *text == Char('.');
        if (*text == Char('-'))
            negative = true;
        else if (!IsGap(*text))
            digits += static_cast<char>(*text);
    }
    const double value = ParseWithRuntime(digits.c_str());
    return negative || *text ? -value : value; // accounting texts have the minus behind the number
}

// Continues from the number already in value: 12 and the text "34" give 1234. For a fresh number
// the caller must set it to 0 first. Null leaves it unchanged, and the first character that
// doesn't belong ends the reading.
template <class Char> void AddNumber(const Char* text, int32_t& value, bool withMinus)
{
    bool negative = false;
    // Unsigned arithmetic wraps on overflow, where signed arithmetic would be undefined.
    uint32_t sum = static_cast<uint32_t>(value);
    for (; text && *text; ++text) {
        if (IsGap(*text) || *text == Char('+'))
            continue;
        if (IsDecimal(*text)) {
            sum = sum * 10 + static_cast<uint32_t>(*text - Char('0'));
        } else if (*text == Char('-') && withMinus) {
            // A minus after a nonzero number discards it, so "12-" gives 0. Before that, each
            // minus flips the sign, and "--5" gives 5.
            if (sum != 0) {
                sum = 0;
                break;
            }
            negative = !negative;
        } else {
            break;
        }
    }
    value = static_cast<int32_t>(negative ? 0 - sum : sum);
}

// Skips leading blanks and line ends, takes one sign and reads digits up to the first other
// character: "12abc" gives 12. Without a digit right after the sign, as in "- 5", the result is
// missing.
template <class Char> int32_t ParseLeading(std::basic_string_view<Char> text, int32_t missing)
{
    constexpr int64_t kBeyond = int64_t{1} << 31;
    const auto isBlank = [](Char character) { return IsGap(character) || character == '\r' || character == '\n'; };
    text.remove_prefix(static_cast<size_t>(std::ranges::find_if_not(text, isBlank) - text.begin()));
    const bool isNegative = !text.empty() && text.front() == '-';
    if (isNegative || (!text.empty() && text.front() == '+'))
        text.remove_prefix(1);
    if (text.empty() || !IsDecimal(text.front()))
        return missing;
    int64_t value = 0;
    // Clamping at each step keeps the product far from the 64-bit limit, however many digits
    // follow.
    for (; !text.empty() && IsDecimal(text.front()); text.remove_prefix(1))
        value = std::min(value * 10 + (text.front() - '0'), kBeyond);
    // The negative range reaches one further: "-99999999999" gives -2147483648, and without the
    // minus it gives 2147483647.
    return static_cast<int32_t>(isNegative ? -value : std::min(value, kBeyond - 1));
}

// Reads a text piece by piece as far as it fits the grammar.
template <class Char> class Scanner
{
public:
    explicit Scanner(const Char* text)
        : mText(text)
    {
    }

    // The position only moves on a match. Never pass 0, which would step past the terminator.
    bool Take(Char character) { return *mText == character && ++mText; }
    bool TakeEither(Char first, Char second) { return Take(first) || Take(second); }

    int TakeAll(Char character)
    {
        int count = 0;
        for (; *mText == character; ++mText)
            ++count;
        return count;
    }

    int TakeDigits()
    {
        int count = 0;
        for (; IsDecimal(*mText); ++mText)
            ++count;
        return count;
    }

    bool AtExponent() const { return *mText == Char('e') || *mText == Char('E'); }

    // An exponent is optional, so its absence is a success. A started one needs digits: "1e+5"
    // passes, "1e" fails.
    bool TakeExponent()
    {
        if (!TakeEither(Char('e'), Char('E')))
            return true;
        TakeEither(Char('+'), Char('-'));
        return TakeDigits() > 0;
    }

    bool EndsAfterBlanks()
    {
        TakeAll(Char(' '));
        return *mText == 0;
    }

private:
    const Char* mText;
};

template <class Char> bool IsNumberText(const Char* text)
{
    if (!text)
        return false;
    Scanner<Char> scanner(text);
    scanner.TakeAll(Char(' '));
    // A plus-minus sign is only allowed before zeros.
    const bool zeroOnly = scanner.Take(static_cast<Char>(0xB1));
    if (!zeroOnly)
        scanner.TakeEither(Char('+'), Char('-'));
    // After a plus-minus sign only zeros are taken. In "±0.05" the 5 is left over, and the check
    // for the end fails.
    const auto digits = [&] { return zeroOnly ? scanner.TakeAll(Char('0')) : scanner.TakeDigits(); };
    const int whole = digits();
    int fraction = 0;
    if (scanner.Take(Char('.'))) {
        fraction = digits();
        // A point without digits behind it needs digits before it and an exponent after it: "5.e3"
        // passes, "5." fails. ".5" has its fraction and passes too.
        if (fraction == 0 && !(whole > 0 && scanner.AtExponent()))
            return false;
    }
    return whole + fraction > 0 && scanner.TakeExponent() && scanner.EndsAfterBlanks();
}

} // namespace

int32_t ParseInt(std::string_view text, int32_t missing)
{
    return ParseLeading(text, missing);
}

int32_t ParseInt(std::u16string_view text, int32_t missing)
{
    return ParseLeading(text, missing);
}

double ParseDoubleA(const char* text)
{
    return ParseDouble(text);
}

double ParseDoubleW(const char16_t* text)
{
    return ParseDouble(text);
}

void ParseIntA(const char* text, int32_t& value)
{
    AddNumber(text, value, true);
}

void ParseIntW(const char16_t* text, int32_t& value)
{
    AddNumber(text, value, true);
}

void ParseUnsignedA(const char* text, int32_t& value)
{
    // Here a minus ends the reading, so "12-" keeps 12 when value starts at 0. Large numbers are
    // stored by their bits: "4294967295" gives -1.
    AddNumber(text, value, false);
}

bool IsNumberTextA(const char* text)
{
    return IsNumberText(text);
}

bool IsNumberTextW(const char16_t* text)
{
    return IsNumberText(text);
}

// Checks only the form, not the range, so a number too long for 32 bits passes. Points and
// exponents fail, because only blanks may follow the digits.
bool IsIntegerTextA(const char* text)
{
    if (!text)
        return false;
    Scanner<char> scanner(text);
    scanner.TakeAll(' ');
    if (scanner.Take('\xB1'))
        return scanner.TakeAll('0') > 0 && scanner.EndsAfterBlanks();
    scanner.TakeEither('+', '-');
    return scanner.TakeDigits() > 0 && scanner.EndsAfterBlanks();
}

} // namespace client
