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

// What stands between % and the type letter, and the letter.
template <class Char> struct ScanField
{
    bool skipped = false;
    size_t width = 0; // 0: none given
    Size size = Size::Default;
    Char type = 0;

    // Leaves p at the type letter.
    explicit ScanField(const Char*& p)
    {
        skipped = *p == '*';
        p += skipped;
        for (; *p >= '0' && *p <= '9'; ++p)
            width = width * 10 + static_cast<size_t>(*p - '0');
        size = TakeSize(p);
        type = *p;
    }

    size_t Limit() const { return width ? width : SIZE_MAX; }
    bool TakesBlanks() const { return type == 'c' || type == 'C' || type == '['; }

    // Whether the argument has 16-bit characters.
    bool IsWide() const
    {
        if (size == Size::Short || size == Size::Int32)
            return size == Size::Int32;
        return (type == 'C' || type == 'S') != (sizeof(Char) == 2);
    }
};

template <class Char> class Scanner
{
public:
    explicit Scanner(const Char* text)
        : mStart(text)
        , mText(text)
    {
    }

    // The number of stored fields, or -1 when the text was over before the first.
    int Scan(const Char* format, va_list arguments)
    {
        int stored = 0;
        for (const Char* f = format; *f; ++f) {
            if (IsBlank(*f)) {
                SkipBlanks();
            } else if (*f != '%' || f[1] == '%') {
                f += *f == '%';
                if (*mText != *f)
                    return Mismatch(stored);
                ++mText;
            } else {
                const ScanField<Char> field(++f);
                if (field.type == 'n') {
                    if (!field.skipped)
                        StoreInteger(va_arg(arguments, void*), field.size, static_cast<uint64_t>(mText - mStart));
                    continue;
                }
                if (!field.TakesBlanks())
                    SkipBlanks();
                if (!*mText)
                    return Mismatch(stored);
                if (!Take(field, f, field.skipped ? nullptr : va_arg(arguments, void*)))
                    return stored;
                stored += !field.skipped;
            }
        }
        return stored;
    }

private:
    int Mismatch(int stored) const { return stored == 0 && !*mText ? -1 : stored; }

    void SkipBlanks()
    {
        while (IsBlank(*mText))
            ++mText;
    }

    bool Take(const ScanField<Char>& field, const Char*& f, void* target)
    {
        switch (field.type) {
        case 'd':
        case 'u': return TakeInteger(field, 10, target);
        case 'i': return TakeInteger(field, 0, target);
        case 'o': return TakeInteger(field, 8, target);
        case 'x':
        case 'X': return TakeInteger(field, 16, target);
        case 'e':
        case 'f':
        case 'g':
        case 'E':
        case 'G': return TakeReal(field, target);
        case 'c':
        case 'C': return TakeCharacters(field, target);
        case 's':
        case 'S': return TakeText(field, target, [](Char character) { return !IsBlank(character); });
        case '[': {
            const CharacterSet<Char> set(++f);
            return TakeText(field, target, [&](Char character) { return set.Has(character); });
        }
        }
        return false;
    }

    bool TakeInteger(const ScanField<Char>& field, int base, void* target)
    {
        uint64_t value = 0;
        if (!platform::TakeInteger(mText, field.Limit(), base, value))
            return false;
        if (target)
            StoreInteger(target, field.size, value);
        return true;
    }

    bool TakeReal(const ScanField<Char>& field, void* target)
    {
        size_t taken = 0;
        const double value = TakeDouble(mText, field.Limit(), taken);
        mText += taken;
        if (taken && target) {
            if (field.size == Size::Default)
                *static_cast<float*>(target) = static_cast<float>(value);
            else
                *static_cast<double*>(target) = value;
        }
        return taken > 0;
    }

    // Exactly as many as the width says, and no terminator.
    bool TakeCharacters(const ScanField<Char>& field, void* target)
    {
        TextTarget<Char> out(target, field.IsWide());
        size_t left = field.width ? field.width : 1;
        for (; left > 0 && *mText; --left)
            out.Put(*mText++);
        return left == 0;
    }

    template <class Test> bool TakeText(const ScanField<Char>& field, void* target, Test belongs)
    {
        TextTarget<Char> out(target, field.IsWide());
        const Char* start = mText;
        for (size_t left = field.Limit(); left > 0 && *mText && belongs(*mText); --left)
            out.Put(*mText++);
        if (mText == start)
            return false;
        out.Put(0);
        return true;
    }

    const Char* mStart;
    const Char* mText;
};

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

int Scan(const char* text, const char* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    const int stored = Scanner(text).Scan(format, arguments);
    va_end(arguments);
    return stored;
}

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
