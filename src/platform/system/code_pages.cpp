/*
 * Converts text between 16-bit units and either code page 1252 or UTF-8, and guesses whether raw
 * bytes hold 16-bit text. The code page conversions map one byte to one unit, so lengths stay
 * equal. The UTF-8 conversions go through whole code points, which TakeUtf8 reads and AppendUtf8
 * writes, and the loops around them split and join surrogate pairs. Malformed input never stops a
 * conversion: a replacement character takes its place.
 */
#include "platform/system/code_pages.h"

#include <algorithm>
#include <cstring>
#include <iterator>

namespace platform {

namespace {

// Returns -1 for a character without a byte.
int ByteOf(WCHAR character)
{
    if (character < 0x80 || (character >= 0xA0 && character <= 0xFF))
        return character;
    const auto* found = std::ranges::find(kAnsiHighControls, character);
    // The place in the table gives the byte: 0x2122 is at index 25, so its byte is 0x99.
    return found == std::end(kAnsiHighControls) ? -1 : 0x80 + static_cast<int>(found - kAnsiHighControls);
}

constexpr char32_t kBad = 0xFFFD;

// Takes one character off the text. Overlong forms, surrogates and values beyond 0x10FFFF are invalid. Of an invalid
// character only the bytes are skipped that could have belonged together.
char32_t TakeUtf8(std::string_view text, size_t& position)
{
    const auto byte = [&](size_t i) { return static_cast<unsigned char>(text[i]); };
    // The caller must make sure that at least one byte is left. This byte is always consumed, so
    // loops over the text make progress even on bad input.
    const unsigned first = byte(position++);
    if (first < 0x80)
        return first;
    // The number of bytes that must follow. Stray continuation bytes, 0xC0, 0xC1 and everything
    // from 0xF5 up get 0 and are refused.
    const int more = first >= 0xC2 && first < 0xE0   ? 1
                     : first >= 0xE0 && first < 0xF0 ? 2
                     : first >= 0xF0 && first < 0xF5 ? 3
                                                     : 0;
    if (more == 0)
        return kBad;
    char32_t value = first & (0x3F >> more);
    for (int i = 0; i < more; ++i) {
        // The offending byte is not consumed, since it may begin the next character: E2 82 41
        // gives one U+FFFD and then "A".
        if (position >= text.size() || (byte(position) & 0xC0) != 0x80)
            return kBad;
        const unsigned next = byte(position);
        // Only the second byte can reveal these cases: too small after E0 or F0 means an overlong
        // form, too large after ED a surrogate, and too large after F4 a value beyond 0x10FFFF.
        if (i == 0 && ((first == 0xE0 && next < 0xA0) || (first == 0xED && next > 0x9F) ||
                       (first == 0xF0 && next < 0x90) || (first == 0xF4 && next > 0x8F)))
            return kBad;
        value = (value << 6) | (next & 0x3F);
        ++position;
    }
    return value;
}

void AppendUtf8(std::string& out, char32_t value)
{
    if (value < 0x80) {
        out += static_cast<char>(value);
        return;
    }
    // For 0x20AC this is 2, so the bytes are E2, 82 and AC.
    const int more = 1 + (value >= 0x800) + (value >= 0x10000);
    constexpr unsigned char kLead[] = {0, 0xC0, 0xE0, 0xF0};
    out += static_cast<char>(kLead[more] | (value >> (6 * more)));
    for (int i = more - 1; i >= 0; --i)
        out += static_cast<char>(0x80 | ((value >> (6 * i)) & 0x3F));
}

} // namespace

char AnsiFromWide(WCHAR character)
{
    const int byte = ByteOf(character);
    return byte < 0 ? '?' : static_cast<char>(byte);
}

bool HasAnsi(WCHAR character)
{
    return ByteOf(character) >= 0;
}

std::u16string WideFromAnsi(std::string_view text)
{
    std::u16string result(text.size(), 0);
    // The lambda picks the overload for a single byte; the bare name would be ambiguous here.
    std::ranges::transform(text, result.begin(), [](char byte) { return WideFromAnsi(byte); });
    return result;
}

std::string AnsiFromWide(std::u16string_view text)
{
    std::string result(text.size(), 0);
    std::ranges::transform(text, result.begin(), [](WCHAR character) { return AnsiFromWide(character); });
    return result;
}

std::u16string WideFromUtf8(std::string_view text)
{
    std::u16string result;
    // Enough for any input, as no sequence yields more units than it has bytes.
    result.reserve(text.size());
    for (size_t i = 0; i < text.size();) {
        const char32_t value = TakeUtf8(text, i);
        if (value < 0x10000) {
            result += static_cast<WCHAR>(value);
        } else {
            // 0xD7C0 is 0xD800 less 0x40, which takes off the 0x10000 that pairs leave out.
            // 0x1F600 becomes D83D and DE00.
            result += static_cast<WCHAR>(0xD7C0 + (value >> 10));
            result += static_cast<WCHAR>(0xDC00 + (value & 0x3FF));
        }
    }
    return result;
}

std::string Utf8FromWide(std::u16string_view text)
{
    std::string result;
    result.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        char32_t value = text[i];
        if (value >= 0xD800 && value < 0xE000) {
            // A high half counts only with a low half right after it, which is then skipped. Any
            // other half becomes U+FFFD.
            const bool pair = value < 0xDC00 && i + 1 < text.size() && (text[i + 1] & 0xFC00) == 0xDC00;
            value = pair ? ((value - 0xD7C0) << 10) + (text[++i] & 0x3FF) : kBad;
        }
        AppendUtf8(result, value);
    }
    return result;
}

BOOL IsTextUnicode(const void* bytes, int size, INT* tests)
{
    const auto* data = static_cast<const unsigned char*>(bytes);
    const int wanted = tests ? *tests : ~0;
    int passed = 0;
    // An odd last byte is ignored. Null data or fewer than two bytes pass no test.
    const int units = data ? size / 2 : 0;
    if (units > 0) {
        int zeroHighBytes = 0, zeroUnits = 0;
        for (int i = 0; i < units; ++i) {
            // The second byte of each unit is the high one. Units that are zero altogether are
            // counted apart, so that a block of zeros does not pass as text.
            zeroHighBytes += data[2 * i + 1] == 0 && data[2 * i] != 0;
            zeroUnits += data[2 * i + 1] == 0 && data[2 * i] == 0;
        }
        if (data[0] == 0xFF && data[1] == 0xFE)
            passed |= IS_TEXT_UNICODE_SIGNATURE;
        if (zeroHighBytes * 2 > units)
            passed |= IS_TEXT_UNICODE_STATISTICS;
        if (zeroHighBytes > 0 && zeroHighBytes + zeroUnits == units)
            passed |= IS_TEXT_UNICODE_ASCII16;
    }
    passed &= wanted;
    if (tests)
        *tests = passed;
    return passed != 0;
}

} // namespace platform
