/*
 * Expands printf formats into narrow or 16-bit strings with one set of templates. The public
 * functions hand over to AppendFormatted, which copies plain text and lets TakeField parse each
 * field before the appender for its type takes the value. All of them read from one shared
 * Arguments object, so width, precision and value must be taken in exactly that order. Numbers are
 * first built as ASCII and padded by AppendNumber, while texts and characters pass through
 * AppendText, which converts between the two widths. An invalid format cuts the output back to its
 * former length.
 */
#include "platform/system/formatting.h"

#include "platform/system/code_pages.h"
#include "platform/system/letters.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <string_view>
#include <type_traits>

namespace platform {

namespace {

constexpr int kWidestField = 1 << 20; // formats may come from outside

// Int32 and Wide differ only by name for text, where both select 16-bit characters. Integer fields
// read an int for every size but Int64.
enum class Size { Default, Char, Short, Int32, Int64, Wide, LongDouble };

// One %-field of a format.
struct Field
{
    bool left = false, plus = false, blank = false, alternate = false, zero = false;
    int width = 0;
    // -1 means that no precision was given. That differs from 0, which "%.f" and "%.0f" both set.
    int precision = -1;
    Size size = Size::Default;
    char type = 0;
};

// Owns a copy of the caller's list and pairs va_copy with va_end on every way out. It is passed by
// reference, so that each va_arg in a helper function also advances the list for the next field.
struct Arguments
{
    explicit Arguments(va_list source) { va_copy(list, source); }
    ~Arguments() { va_end(list); }
    va_list list;
};

// Moves p only on a full match. The end of the format differs from every prefix character, so the
// comparison stops there and reads nothing behind it.
template <class Char> bool TakePrefix(const Char*& p, const char* text)
{
    const size_t length = strlen(text);
    for (size_t i = 0; i < length; ++i)
        if (p[i] != static_cast<Char>(text[i]))
            return false;
    p += length;
    return true;
}

template <class Char> Size TakeSize(const Char*& p)
{
    // The first match wins, so longer prefixes must stand before their own beginnings: with "I"
    // ahead of "I32", the field "%I32d" would take 64 bits and leave "32d" behind.
    static constexpr struct
    {
        const char* prefix;
        Size size;
    } kSizes[] = {{"I64", Size::Int64}, {"I32", Size::Int32}, {"I", Size::Int64}, {"ll", Size::Int64},
                  {"l", Size::Int32},   {"hh", Size::Char},   {"h", Size::Short}, {"w", Size::Wide},
                  {"z", Size::Int64},   {"t", Size::Int64},   {"j", Size::Int64}, {"L", Size::LongDouble}};
    for (const auto& entry : kSizes)
        if (TakePrefix(p, entry.prefix))
            return entry.size;
    return Size::Default;
}

template <class Char> int TakeNumber(const Char*& p)
{
    int value = 0;
    // The limit applies after each digit, so value * 10 can't overflow however many digits follow.
    // "2000000" reaches 200000, then 2000000, and is cut to 1048576.
    for (; *p >= '0' && *p <= '9'; ++p)
        value = std::min(value * 10 + static_cast<int>(*p - '0'), kWidestField);
    return value;
}

template <class Char> Field TakeField(const Char*& p, Arguments& arguments)
{
    Field field;
    // Flags may come in any order and may repeat. A leading 0 is taken here as a flag, so "%08d"
    // has the zero flag and width 8.
    for (;; ++p) {
        if (*p == '-')
            field.left = true;
        else if (*p == '+')
            field.plus = true;
        else if (*p == ' ')
            field.blank = true;
        else if (*p == '#')
            field.alternate = true;
        else if (*p == '0')
            field.zero = true;
        else
            break;
    }
    if (*p == '*') {
        // A negative width from the arguments means left alignment: -8 becomes left with width 8.
        // The lower limit also keeps abs away from INT_MIN, whose positive value does not fit an
        // int.
        const int width = std::clamp(va_arg(arguments.list, int), -kWidestField, kWidestField);
        field.left |= width < 0;
        field.width = std::abs(width);
        ++p;
    } else {
        field.width = TakeNumber(p);
    }
    if (*p == '.') {
        ++p;
        if (*p == '*') {
            // A negative precision stays negative and so counts as not given.
            field.precision = std::min(va_arg(arguments.list, int), kWidestField);
            ++p;
        } else {
            field.precision = TakeNumber(p);
        }
    }
    field.size = TakeSize(p);
    // p stays on the type character. A wide character beyond ASCII becomes '?', since cutting it
    // to 8 bits could produce a type letter: 0x164 would turn into 0x64, which is 'd'.
    field.type = *p < 0x80 ? static_cast<char>(*p) : '?';
    return field;
}

template <class Char> void AppendAscii(std::basic_string<Char>& out, std::string_view text)
{
    // Widens each char by itself, which is right for ASCII only. Other text goes through Convert.
    out.append(text.begin(), text.end());
}

// Appends prefix, zeros and digits, filled up to the width of the field.
template <class Char>
void AppendNumber(std::basic_string<Char>& out, const Field& field, std::string_view prefix, size_t zeros,
                  std::string_view digits, bool zeroFill)
{
    // Zeros go between prefix and digits, spaces outside both. "%+06d" with 42 has length 3 and a
    // fill of 3, which gives "+00042". Left alignment overrides the zero flag.
    const size_t length = prefix.size() + zeros + digits.size();
    const size_t fill = static_cast<size_t>(field.width) > length ? static_cast<size_t>(field.width) - length : 0;
    if (zeroFill && !field.left)
        zeros += fill;
    else if (!field.left)
        out.append(fill, ' ');
    AppendAscii(out, prefix);
    out.append(zeros, '0');
    AppendAscii(out, digits);
    if (field.left)
        out.append(fill, ' ');
}

std::string_view Sign(const Field& field, bool negative)
{
    if (negative)
        return "-";
    if (field.plus)
        return "+";
    return field.blank ? " " : "";
}

// Returns the value as 64 bits, sign-extended for signed fields, so that the caller can handle all
// sizes alike.
uint64_t TakeArgument(const Field& field, Arguments& arguments, bool isSigned)
{
    if (field.size == Size::Int64)
        return va_arg(arguments.list, uint64_t);
    // Variable arguments narrower than int arrive promoted to int, so char and short are read as
    // int and cut down afterwards: 40000 under "%hd" becomes -25536, and 300 under "%hhu" becomes
    // 44.
    const int value = va_arg(arguments.list, int);
    if (isSigned) {
        const int64_t narrowed = field.size == Size::Char    ? static_cast<int8_t>(value)
                                 : field.size == Size::Short ? static_cast<int16_t>(value)
                                                             : value;
        return static_cast<uint64_t>(narrowed);
    }
    return field.size == Size::Char    ? static_cast<uint8_t>(value)
           : field.size == Size::Short ? static_cast<uint16_t>(value)
                                       : static_cast<uint32_t>(value);
}

template <class Char> void AppendInteger(std::basic_string<Char>& out, const Field& field, Arguments& arguments)
{
    const bool isSigned = field.type == 'd' || field.type == 'i';
    uint64_t value = TakeArgument(field, arguments, isSigned);
    const bool negative = isSigned && static_cast<int64_t>(value) < 0;
    if (negative)
        value = 0 - value;
    int base = 10;
    if (field.type == 'o')
        base = 8;
    else if (field.type == 'x' || field.type == 'X')
        base = 16;

    // The longest case, 64 bits in octal, needs 22 digits.
    char digits[32];
    const auto end = std::to_chars(digits, digits + sizeof digits, value, base).ptr;
    std::string text(digits, end);
    if (field.type == 'X')
        text = ToUpper(text);
    // A zero with precision 0 has no digits: "%.0d" gives nothing and "%+.0d" only the sign.
    if (value == 0 && field.precision == 0)
        text.clear();

    std::string_view prefix = isSigned ? Sign(field, negative) : "";
    if (field.alternate && base == 16 && value != 0)
        prefix = field.type == 'X' ? "0X" : "0x";
    const size_t wanted = static_cast<size_t>(std::max(field.precision, 0));
    size_t zeros = wanted > text.size() ? wanted - text.size() : 0;
    // In octal, # guarantees a leading 0 without doubling one: 8 gives "010", and a zero whose
    // digits were cleared above gives "0".
    if (field.alternate && base == 8 && zeros == 0 && (text.empty() || text[0] != '0'))
        zeros = 1;
    // A precision switches the zero flag off: "%08.3d" with 5 gives five spaces and "005".
    AppendNumber(out, field, prefix, zeros, text, field.zero && field.precision < 0);
}

template <class Char> void AppendPointer(std::basic_string<Char>& out, const Field& field, Arguments& arguments)
{
    const auto value = reinterpret_cast<uintptr_t>(va_arg(arguments.list, void*));
    char digits[17];
    // Takes four bits at a time from the top, shifting by 60, 56 and so on down to 0, so leading
    // zeros are kept.
    for (int i = 0; i < 16; ++i)
        digits[i] = "0123456789ABCDEF"[(value >> (60 - 4 * i)) & 15];
    AppendNumber(out, field, "", 0, {digits, 16}, false);
}

// Formats the magnitude with std::to_chars, which ignores the locale, and puts the sign into the
// prefix. Thus zero fill lands behind the sign: "%08.2f" with -3.5 gives "-0003.50".
template <class Char> void AppendFloat(std::basic_string<Char>& out, const Field& field, Arguments& arguments)
{
    const double value = field.size == Size::LongDouble ? static_cast<double>(va_arg(arguments.list, long double))
                                                        : va_arg(arguments.list, double);
    const char type = static_cast<char>(field.type | 0x20);
    const double size = std::fabs(value);
    // The limit belongs to the buffer below: the largest double has 309 digits before the point,
    // so with the point and 1100 decimals it needs 1410 of the 1500 characters.
    int precision = field.precision < 0 ? 6 : std::min(field.precision, 1100);
    if (type == 'g' && precision == 0)
        precision = 1;

    char digits[1500];
    char* const last = digits + sizeof digits;
    std::to_chars_result result{};
    if (type == 'a')
        result = field.precision < 0 ? std::to_chars(digits, last, size, std::chars_format::hex)
                                     : std::to_chars(digits, last, size, std::chars_format::hex, precision);
    else
        result = std::to_chars(digits, last, size,
                               type == 'f'   ? std::chars_format::fixed
                               : type == 'e' ? std::chars_format::scientific
                                             : std::chars_format::general,
                               precision);
    std::string text(digits, result.ptr);
    if (field.alternate && std::isfinite(value) && precision == 0 && text.find('.') == text.npos)
        text.insert(std::min(text.find('e'), text.size()), ".");
    // signbit also sees the sign of -0.0, which a comparison with 0 would miss.
    std::string prefix(Sign(field, std::signbit(value)));
    if (type == 'a' && std::isfinite(value))
        prefix += "0x";
    if (field.type < 'a') {
        text = ToUpper(text);
        prefix = ToUpper(prefix);
    }
    // Infinity and NaN are filled with spaces, since zeros before "inf" would make no number.
    AppendNumber(out, field, prefix, 0, text, field.zero && std::isfinite(value));
}

// Turns one character into exactly one, so AppendText can work out the fill from the source length
// before converting.
template <class Char, class Source> Char Convert(Source character)
{
    if constexpr (std::is_same_v<Char, Source>)
        return character;
    else if constexpr (std::is_same_v<Char, char>)
        return AnsiFromWide(character);
    else
        return WideFromAnsi(character);
}

template <class Char, class Source>
void AppendText(std::basic_string<Char>& out, const Field& field, const Source* text, size_t length)
{
    const size_t fill = static_cast<size_t>(field.width) > length ? static_cast<size_t>(field.width) - length : 0;
    // The zero flag fills text too: "%05s" with "ab" gives "000ab". Fill on the right is made of
    // spaces.
    if (!field.left)
        out.append(fill, field.zero ? '0' : ' ');
    if constexpr (std::is_same_v<Char, Source>)
        out.append(text, length);
    else
        std::transform(text, text + length, std::back_inserter(out), [](Source c) { return Convert<Char>(c); });
    if (field.left)
        out.append(fill, ' ');
}

template <class Char, class Source>
void AppendString(std::basic_string<Char>& out, const Field& field, const Source* text)
{
    // With a precision the text need not be terminated.
    const size_t most = field.precision < 0 ? SIZE_MAX : static_cast<size_t>(field.precision);
    if (!text) {
        AppendText(out, field, "(null)", std::min<size_t>(6, most));
        return;
    }
    size_t length = 0;
    // The limit must be tested first, or the character behind an unterminated text would be read.
    while (length < most && text[length])
        ++length;
    AppendText(out, field, text, length);
}

// Is the text or character of this field 16 bits wide?
template <class Char> bool IsWide(const Field& field)
{
    if (field.size == Size::Short)
        return false;
    if (field.size == Size::Int32 || field.size == Size::Wide)
        return true;
    const bool formatIsWide = !std::is_same_v<Char, char>;
    // Without a size, lower-case types follow the width of the format and upper-case ones the
    // opposite: "%S" in a narrow format takes wide text.
    return (field.type == 's' || field.type == 'c') == formatIsWide;
}

template <class Char> int AppendFormatted(std::basic_string<Char>& out, const Char* format, va_list source)
{
    if (!format)
        return -1;
    const size_t before = out.size();
    // The list is copied here, and it is the copy that the fields use up.
    Arguments arguments(source);
    for (const Char* p = format; *p; ++p) {
        if (*p != '%') {
            const Char* start = p;
            // Copies plain text up to the next % in one go. p stops on the last character copied,
            // because the loop itself steps on.
            while (p[1] && p[1] != '%')
                ++p;
            out.append(start, p + 1);
            continue;
        }
        ++p;
        const Field field = TakeField(p, arguments);
        switch (field.type) {
        case 'd':
        case 'i':
        case 'u':
        case 'x':
        case 'X':
        case 'o': AppendInteger(out, field, arguments); break;
        case 'e':
        case 'E':
        case 'f':
        case 'F':
        case 'g':
        case 'G':
        case 'a':
        case 'A': AppendFloat(out, field, arguments); break;
        case 'p': AppendPointer(out, field, arguments); break;
        case 'c':
        case 'C': {
            const int value = va_arg(arguments.list, int);
            if (IsWide<Char>(field)) {
                // Passed with length 1, so a character of value 0 is also appended.
                const WCHAR character = static_cast<WCHAR>(value);
                AppendText(out, field, &character, 1);
            } else {
                const char character = static_cast<char>(value);
                AppendText(out, field, &character, 1);
            }
            break;
        }
        case 's':
        case 'S':
            if (IsWide<Char>(field))
                AppendString(out, field, va_arg(arguments.list, const WCHAR*));
            else
                AppendString(out, field, va_arg(arguments.list, const char*));
            break;
        case 'n': // would write to memory
        case 0:   // the format ends inside a field
            // Removes what this call has added, so the text is as before. Returning here also
            // keeps the loop from stepping past the end of the format.
            out.resize(before);
            return -1;
        default: // "%%", and characters that name no field, stand for themselves
            // Appends the character from the format, not field.type, which is '?' for wide
            // characters beyond ASCII.
            out += *p;
        }
    }
    return static_cast<int>(out.size() - before);
}

} // namespace

int AppendFormatV(std::string& text, const char* format, va_list arguments)
{
    return AppendFormatted(text, format, arguments);
}

int AppendFormatV(std::u16string& text, const WCHAR* format, va_list arguments)
{
    return AppendFormatted(text, format, arguments);
}

std::string Format(const char* format, ...)
{
    std::string result;
    va_list arguments;
    va_start(arguments, format);
    // The result is not checked: after an invalid format the string is empty.
    AppendFormatted(result, format, arguments);
    va_end(arguments);
    return result;
}

std::u16string Format(const WCHAR* format, ...)
{
    std::u16string result;
    va_list arguments;
    va_start(arguments, format);
    AppendFormatted(result, format, arguments);
    va_end(arguments);
    return result;
}

} // namespace platform
