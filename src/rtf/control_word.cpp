/*
 * Splits one control word or sign off RTF text and moves the caller's place behind it. Letters
 * come first, then an optional number, then one blank; a sign is one character and takes neither.
 * The views in the result point into the caller's text.
 */
#include "rtf/control_word.h"

#include <algorithm>
#include <limits>

namespace client {

namespace {

bool IsDigitAt(std::string_view text, size_t place)
{
    return place < text.size() && text[place] >= '0' && text[place] <= '9';
}

bool IsLetterAt(std::string_view text, size_t place) // some words have capitals behind their first letter
{
    return place < text.size() && S_RtfWord::IsRtfLetter(static_cast<char>(text[place] | 0x20));
}

} // namespace

int32_t ReadRtfNumber(std::string_view text, size_t& place)
{
    const bool isNegative = place < text.size() && text[place] == '-';
    place += isNegative;
    int64_t number = 0;
    // Limiting after each digit keeps the product within 64 bits, and surplus digits are still
    // passed over: 99999999999 gives 2147483647.
    for (; IsDigitAt(text, place); ++place)
        number = std::min<int64_t>(number * 10 + (text[place] - '0'), std::numeric_limits<int32_t>::max());
    return static_cast<int32_t>(isNegative ? -number : number);
}

S_RtfWord ReadRtfWord(std::string_view text, size_t& place)
{
    S_RtfWord word;
    const size_t begin = place;
    if (place >= text.size())
        return word;
    if (!S_RtfWord::IsRtfLetter(text[place])) {
        word.name = text.substr(place++, 1);
        return word;
    }
    while (IsLetterAt(text, place))
        ++place;
    word.name = text.substr(begin, place - begin);
    // A minus counts only before a digit: \li-720 has the number -720, while \emdash-x leaves the
    // minus in the text.
    if (IsDigitAt(text, place) || (place < text.size() && text[place] == '-' && IsDigitAt(text, place + 1))) {
        const size_t digits = place;
        word.number = ReadRtfNumber(text, place);
        word.digits = text.substr(digits, place - digits);
    }
    if (place < text.size() && text[place] == ' ')
        ++place;
    return word;
}

} // namespace client
