// The reading half of formatting.h: scanf, numbers from text, and dates as text.
#include "platform/system/code_pages.h"
#include "platform/system/formatting.h"
#include "platform/system/letters.h"

#include <algorithm>
#include <clocale>
#include <cstdlib>
#include <limits>

namespace platform {

namespace {

// Numbers and dates are handled in the "C" locale, so the decimal point stays a dot whatever
// locale the process has set. The object is made once and kept until exit.
locale_t PlainLocale()
{
    static const locale_t locale = newlocale(LC_ALL_MASK, "C", nullptr);
    return locale;
}

bool IsBlank(WCHAR character)
{
    return character == ' ' || (character >= '\t' && character <= '\r') || character == 0xA0;
}

// The longest number at the start of at most `width` characters; `taken` is its length, 0 for none.
double TakeDouble(const WCHAR* text, size_t width, size_t& taken)
{
    // Characters that can occur in a number, including hex digits, "inf" and "nan", are only
    // collected here; strtod_l then decides how many of them count. For "12abc" all five are
    // copied but 2 are taken.
    std::string ascii;
    size_t blanks = 0;
    while (IsBlank(text[blanks]))
        ++blanks;
    constexpr std::string_view kNumberCharacters = "0123456789+-.eEabcdfxpABCDFXPinfINFtyTY";
    for (const WCHAR* p = text + blanks; ascii.size() < width; ++p) {
        const WCHAR character = *p;
        if (character == 0 || character >= 0x80 ||
            kNumberCharacters.find(static_cast<char>(character)) == std::string_view::npos)
            break;
        ascii += static_cast<char>(character);
    }
    char* end = nullptr;
    const double value = strtod_l(ascii.c_str(), &end, PlainLocale());
    taken = static_cast<size_t>(end - ascii.c_str());
    // Leading blanks count only when a number follows: "  2.5 mm" gives 3 + 2 = 5, while text
    // without a number gives 0, so that wcstod can answer its start. The width does not include
    // these blanks.
    if (taken)
        taken += blanks;
    return value;
}

int DigitValue(WCHAR character)
{
    if (character >= '0' && character <= '9')
        return static_cast<int>(character - '0');
    if (character >= 'a' && character <= 'f')
        return static_cast<int>(character - 'a') + 10;
    if (character >= 'A' && character <= 'F')
        return static_cast<int>(character - 'A') + 10;
    // Larger than any base in use, so the comparison with the base in TakeInteger ends the number.
    return 99;
}

// With base 0 the text decides: 0x means 16, a leading 0 means 8. Returns false when there is no digit.
bool TakeInteger(const WCHAR*& p, size_t width, int base, uint64_t& value)
{
    const WCHAR* start = p;
    const auto left = [&] { return static_cast<size_t>(p - start) < width; };
    bool negative = false;
    if (left() && (*p == '-' || *p == '+'))
        negative = *p++ == '-';
    // The prefix is taken only if a hex digit follows and fits into the width too. Otherwise "0x"
    // is read as the number 0 and the scan stops at the x. The checks run from left to right, so
    // nothing behind the terminator is read.
    if ((base == 0 || base == 16) && left() && *p == '0' && (p[1] | 0x20) == 'x' && DigitValue(p[2]) < 16 &&
        width - static_cast<size_t>(p - start) > 2) {
        p += 2;
        base = 16;
    } else if (base == 0) {
        base = *p == '0' ? 8 : 10;
    }
    value = 0;
    bool any = false;
    for (; left() && DigitValue(*p) < base; ++p, any = true)
        value = value * static_cast<uint64_t>(base) + static_cast<uint64_t>(DigitValue(*p));
    // Negation wraps around: "-10" becomes 2^64 - 10, and its low 32 bits, which TakeNumber
    // stores, are -10 as a signed number.
    if (negative)
        value = 0 - value;
    return any;
}

// Walks through text and format together. mText is the shared reading position that each step
// moves forward, so an object serves for one scan.
class Scanner
{
public:
    explicit Scanner(const WCHAR* text)
        : mStart(text)
        , mText(text)
    {
    }

    // Returns the number of stored fields, or -1 when the text ended before the first.
    int Scan(const WCHAR* format, va_list arguments)
    {
        // Each field needs a matching pointer among the arguments: to 32 bits for numbers and %n,
        // to a WCHAR buffer for %s. With "12" and "%d:%d" the first field is stored, the colon
        // meets the end of the text, and the answer is 1.
        int stored = 0;
        for (const WCHAR* f = format; *f; ++f) {
            if (IsBlank(*f)) {
                SkipBlanks();
                continue;
            }
            if (*f != '%') {
                // At the end of the text the terminator differs from any format character, so the
                // position cannot run past it.
                if (*mText != *f)
                    return Mismatch(stored);
                ++mText;
                continue;
            }
            size_t width = 0;
            for (++f; *f >= '0' && *f <= '9'; ++f)
                width = width * 10 + static_cast<size_t>(*f - '0');
            // Stores how many characters have been read so far. It is not counted as a field and
            // also works at the end of the text.
            if (*f == 'n') {
                *va_arg(arguments, int32_t*) = static_cast<int32_t>(mText - mStart);
                continue;
            }
            SkipBlanks();
            if (!*mText)
                return Mismatch(stored);
            // A width of 0, which also stands for none given, means no limit.
            if (!Take(*f, width ? width : SIZE_MAX, va_arg(arguments, void*)))
                return stored;
            ++stored;
        }
        return stored;
    }

private:
    // Only an exhausted text with nothing stored gives -1; a character that does not match gives
    // the count so far, even 0.
    int Mismatch(int stored) const { return stored == 0 && !*mText ? -1 : stored; }

    void SkipBlanks()
    {
        while (IsBlank(*mText))
            ++mText;
    }

    bool Take(WCHAR type, size_t width, void* target)
    {
        switch (type) {
        case 'd':
        case 'u': return TakeNumber(width, 10, target);
        case 'i': return TakeNumber(width, 0, target);
        case 'x':
        case 'X': return TakeNumber(width, 16, target);
        case 's': return TakeWord(width, static_cast<WCHAR*>(target));
        }
        // Any other type ends the scan with the fields stored until then.
        return false;
    }

    bool TakeNumber(size_t width, int base, void* target)
    {
        uint64_t value = 0;
        if (!TakeInteger(mText, width, base, value))
            return false;
        *static_cast<uint32_t*>(target) = static_cast<uint32_t>(value);
        return true;
    }

    bool TakeWord(size_t width, WCHAR* target)
    {
        // The buffer must have room for the terminator besides the characters, so "%9s" needs 10
        // elements. Without a width the word's length alone decides.
        const WCHAR* const start = mText;
        while (*mText && !IsBlank(*mText) && static_cast<size_t>(mText - start) < width)
            ++mText;
        *std::copy(start, mText, target) = 0;
        return mText != start;
    }

    const WCHAR* const mStart;
    const WCHAR* mText;
};

} // namespace

int Scan(const WCHAR* text, const WCHAR* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    const int stored = Scanner(text).Scan(format, arguments);
    va_end(arguments);
    return stored;
}

double wcstod(const WCHAR* text, WCHAR** end)
{
    // With null text `taken` stays 0, and `end` receives null as well.
    size_t taken = 0;
    const double value = text ? TakeDouble(text, SIZE_MAX, taken) : 0;
    if (end)
        *end = const_cast<WCHAR*>(text + taken);
    return value;
}

double strtodC(const char* text, char** end)
{
    return strtod_l(text, end, PlainLocale());
}

std::u16string FormatTime(const WCHAR* format, const std::tm& time)
{
    std::string pattern = Utf8FromWide(format);
    // The inner increment steps over the character after each percent sign, so in "%%#" the second
    // one is not mistaken for the start of a field.
    for (size_t i = 0; i + 1 < pattern.size(); ++i)
        if (pattern[i] == '%' && pattern[++i] == '#') // %#d leaves out leading zeros, which is %-d here
            pattern[i] = '-';
    pattern += ' '; // tells an empty answer from a buffer that was too small
    std::string buffer(pattern.size() * 4 + 64, 0);
    // strftime_l answers 0 when the buffer is too small, so it is doubled until the text fits. The
    // added blank makes every complete answer at least 1 long and is cut off at the end.
    size_t length = 0;
    while ((length = strftime_l(buffer.data(), buffer.size(), pattern.c_str(), &time, PlainLocale())) == 0)
        buffer.resize(buffer.size() * 2);
    return WideFromUtf8({buffer.data(), length - 1});
}

} // namespace platform
