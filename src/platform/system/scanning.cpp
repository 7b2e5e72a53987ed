// The reading half of formatting.h: scanf, numbers from text, and dates as text.
#include "platform/system/code_pages.h"
#include "platform/system/formatting.h"
#include "platform/system/letters.h"

#include <algorithm>
#include <clocale>
#include <cstdlib>
#include <limits>
#include <type_traits>

namespace platform {

namespace {

locale_t PlainLocale()
{
    static const locale_t locale = newlocale(LC_ALL_MASK, "C", nullptr);
    return locale;
}

template <class Char> bool IsBlank(Char character)
{
    return character == ' ' || (character >= '\t' && character <= '\r') ||
           (sizeof(Char) == 2 && character == Char(0xA0));
}

// The longest number at the start of at most `width` characters; `taken` is its length, 0 for none.
template <class Char> double TakeDouble(const Char* text, size_t width, size_t& taken)
{
    std::string ascii;
    size_t blanks = 0;
    while (IsBlank(text[blanks]))
        ++blanks;
    constexpr std::string_view kNumberCharacters = "0123456789+-.eEabcdfxpABCDFXPinfINFtyTY";
    for (const Char* p = text + blanks; ascii.size() < width; ++p) {
        const Char character = *p;
        if (character <= 0 || character >= 0x80 ||
            kNumberCharacters.find(static_cast<char>(character)) == std::string_view::npos)
            break;
        ascii += static_cast<char>(character);
    }
    char* end = nullptr;
    const double value = strtod_l(ascii.c_str(), &end, PlainLocale());
    taken = static_cast<size_t>(end - ascii.c_str());
    if (taken)
        taken += blanks;
    return value;
}

template <class Char> int DigitValue(Char character)
{
    if (character >= '0' && character <= '9')
        return static_cast<int>(character - '0');
    if (character >= 'a' && character <= 'f')
        return static_cast<int>(character - 'a') + 10;
    if (character >= 'A' && character <= 'F')
        return static_cast<int>(character - 'A') + 10;
    return 99;
}

// Base 0 finds out by itself: 0x for 16, 0 for 8. False when there is no digit.
template <class Char> bool TakeInteger(const Char*& p, size_t width, int base, uint64_t& value)
{
    const Char* start = p;
    const auto left = [&] { return static_cast<size_t>(p - start) < width; };
    bool negative = false;
    if (left() && (*p == '-' || *p == '+'))
        negative = *p++ == '-';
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
    if (negative)
        value = 0 - value;
    return any;
}

// The characters between [ and ] of a format.
template <class Char> struct CharacterSet
{
    std::basic_string<Char> members; // pairs: first, last
    bool inverted = false;

    explicit CharacterSet(const Char*& p)
    {
        if (*p == '^') {
            inverted = true;
            ++p;
        }
        const Char* start = p;
        for (; *p && (*p != ']' || p == start); ++p) {
            const Char first = *p;
            if (p[1] == '-' && p[2] && p[2] != ']')
                p += 2;
            members += std::min(first, *p);
            members += std::max(first, *p);
        }
    }

    bool Has(Char character) const
    {
        for (size_t i = 0; i < members.size(); i += 2)
            if (character >= members[i] && character <= members[i + 1])
                return !inverted;
        return inverted;
    }
};

// Stores characters of the format's kind into a buffer of the argument's kind.
template <class Char> class TextTarget
{
public:
    TextTarget(void* buffer, bool wide)
        : mBuffer(buffer)
        , mWide(wide)
    {
    }

    void Put(Char character)
    {
        if (!mBuffer)
            return;
        if (mWide)
            static_cast<WCHAR*>(mBuffer)[mCount++] = ToWide(character);
        else
            static_cast<char*>(mBuffer)[mCount++] = ToNarrow(character);
    }

private:
    static WCHAR ToWide(char character) { return character ? WideFromAnsi(character) : u'\0'; }
    static WCHAR ToWide(WCHAR character) { return character; }
    static char ToNarrow(char character) { return character; }
    static char ToNarrow(WCHAR character) { return AnsiFromWide(character); }

    void* mBuffer;
    bool mWide;
    size_t mCount = 0;
};

enum class Size { Default, Char, Short, Int32, Int64 };

template <class Char> Size TakeSize(const Char*& p)
{
    switch (*p) {
    case 'h': return *++p == 'h' ? ++p, Size::Char : Size::Short;
    case 'l': return *++p == 'l' ? ++p, Size::Int64 : Size::Int32;
    case 'I':
        ++p;
        if (p[0] == '3' && p[1] == '2')
            return p += 2, Size::Int32;
        if (p[0] == '6' && p[1] == '4')
            p += 2;
        return Size::Int64;
    case 'L':
    case 'z':
    case 't':
    case 'j': return ++p, Size::Int64;
    }
    return Size::Default;
}

void StoreInteger(void* target, Size size, uint64_t value)
{
    if (size == Size::Char)
        *static_cast<uint8_t*>(target) = static_cast<uint8_t>(value);
    else if (size == Size::Short)
        *static_cast<uint16_t*>(target) = static_cast<uint16_t>(value);
    else if (size == Size::Int64)
        *static_cast<uint64_t*>(target) = value;
    else
        *static_cast<uint32_t*>(target) = static_cast<uint32_t>(value);
}

template <class Char> int ScanFormatted(const Char* text, const Char* format, va_list source)
{
    va_list arguments;
    va_copy(arguments, source);
    const Char* p = text;
    int stored = 0;
    bool ended = false; // the text was over when a field wanted it
    for (const Char* f = format; *f; ++f) {
        if (IsBlank(*f)) {
            while (IsBlank(*p))
                ++p;
            continue;
        }
        if (*f != '%' || f[1] == '%') {
            f += *f == '%';
            if (*p != *f) {
                ended = !*p;
                break;
            }
            ++p;
            continue;
        }
        ++f;
        const bool skip = *f == '*';
        f += skip;
        size_t width = 0;
        for (; *f >= '0' && *f <= '9'; ++f)
            width = width * 10 + static_cast<size_t>(*f - '0');
        const bool hasWidth = width > 0;
        if (!hasWidth)
            width = SIZE_MAX;
        const Size size = TakeSize(f);
        const Char type = *f;
        if (type == 'n') {
            if (!skip)
                StoreInteger(va_arg(arguments, void*), size, static_cast<uint64_t>(p - text));
            continue;
        }
        if (type != 'c' && type != 'C' && type != '[')
            while (IsBlank(*p))
                ++p;
        if (!*p) {
            ended = true;
            break;
        }
        void* target = skip ? nullptr : va_arg(arguments, void*);
        const bool formatIsWide = sizeof(Char) == 2;
        const bool wide = size == Size::Short   ? false
                          : size == Size::Int32 ? true
                                                : (type == 'C' || type == 'S') != formatIsWide;
        bool matched = true;
        switch (type) {
        case 'd':
        case 'u':
        case 'i':
        case 'x':
        case 'X':
        case 'o': {
            uint64_t value = 0;
            const int base = type == 'i' ? 0 : type == 'o' ? 8 : type == 'd' || type == 'u' ? 10 : 16;
            matched = TakeInteger(p, width, base, value);
            if (matched && target)
                StoreInteger(target, size, value);
            break;
        }
        case 'e':
        case 'f':
        case 'g':
        case 'E':
        case 'G': {
            size_t taken = 0;
            const double value = TakeDouble(p, width, taken);
            matched = taken > 0;
            p += taken;
            if (matched && target) {
                if (size == Size::Default)
                    *static_cast<float*>(target) = static_cast<float>(value);
                else
                    *static_cast<double*>(target) = value;
            }
            break;
        }
        case 'c':
        case 'C': {
            TextTarget<Char> out(target, wide);
            size_t left = hasWidth ? width : 1;
            for (; left > 0 && *p; --left)
                out.Put(*p++);
            matched = left == 0;
            break;
        }
        case 's':
        case 'S': {
            TextTarget<Char> out(target, wide);
            for (; width > 0 && *p && !IsBlank(*p); --width)
                out.Put(*p++);
            out.Put(0);
            break;
        }
        case '[': {
            ++f;
            const CharacterSet<Char> set(f);
            TextTarget<Char> out(target, wide);
            const Char* start = p;
            for (; width > 0 && *p && set.Has(*p); --width)
                out.Put(*p++);
            matched = p != start;
            if (matched)
                out.Put(0);
            break;
        }
        default: matched = false;
        }
        if (!matched)
            break;
        stored += !skip;
    }
    va_end(arguments);
    return stored == 0 && ended ? -1 : stored;
}

template <class Char> int64_t LeadingInteger(const Char* text)
{
    while (text && IsBlank(*text))
        ++text;
    uint64_t value = 0;
    if (text)
        TakeInteger(text, SIZE_MAX, 10, value);
    return static_cast<int64_t>(value);
}

} // namespace

int ScanV(const char* text, const char* format, va_list arguments)
{
    return ScanFormatted(text, format, arguments);
}

int ScanV(const WCHAR* text, const WCHAR* format, va_list arguments)
{
    return ScanFormatted(text, format, arguments);
}

int Scan(const char* text, const char* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    const int stored = ScanFormatted(text, format, arguments);
    va_end(arguments);
    return stored;
}

int Scan(const WCHAR* text, const WCHAR* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    const int stored = ScanFormatted(text, format, arguments);
    va_end(arguments);
    return stored;
}

double wcstod(const WCHAR* text, WCHAR** end)
{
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

int64_t wtoi64(const WCHAR* text)
{
    return LeadingInteger(text);
}

int wtoi(const WCHAR* text)
{
    constexpr int64_t kLeast = std::numeric_limits<int>::min(), kMost = std::numeric_limits<int>::max();
    return static_cast<int>(std::clamp(LeadingInteger(text), kLeast, kMost));
}

std::u16string FormatTime(const WCHAR* format, const std::tm& time)
{
    std::string pattern = Utf8FromWide(format);
    for (size_t i = 0; i + 1 < pattern.size(); ++i)
        if (pattern[i] == '%' && pattern[++i] == '#') // "without leading zeros"
            pattern[i] = '-';
    pattern += ' '; // tells an empty answer from a buffer that was too small
    std::string buffer(pattern.size() * 4 + 64, 0);
    size_t length = 0;
    while ((length = strftime_l(buffer.data(), buffer.size(), pattern.c_str(), &time, PlainLocale())) == 0)
        buffer.resize(buffer.size() * 2);
    return WideFromUtf8({buffer.data(), length - 1});
}

size_t wcsftime(WCHAR* buffer, size_t size, const WCHAR* format, const std::tm* time)
{
    const std::u16string text = FormatTime(format, *time);
    if (text.size() >= size)
        return 0;
    text.copy(buffer, text.size());
    buffer[text.size()] = 0;
    return text.size();
}

} // namespace platform
