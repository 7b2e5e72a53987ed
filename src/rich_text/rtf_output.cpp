/*
 * Builds RTF in memory, piece by piece. The pieces share mIsAfterWord, which tells whether the
 * last one ended in a letter or digit, so that following text would be read as part of it. Text
 * uses up this flag before it passes its characters to Character, which escapes them; what comes
 * through the operator is added as it is.
 */
#include "rich_text/rtf_output.h"

#include "platform/system/code_pages.h"
#include "rich_text/document.h"

#include <cctype>
#include <charconv>

namespace client {

namespace {

constexpr char kHexDigits[] = "0123456789abcdef";

} // namespace

C_RtfOutput& C_RtfOutput::operator<<(std::string_view text)
{
    mText += text;
    mIsAfterWord = !text.empty() && std::isalnum(static_cast<unsigned char>(text.back()));
    return *this;
}

void C_RtfOutput::Word(std::string_view word, int64_t value)
{
    // Enough for the longest 64-bit number, 19 digits and a sign.
    char digits[24];
    const auto end = std::to_chars(digits, digits + sizeof digits, value).ptr;
    mText += '\\';
    mText += word;
    mText.append(digits, end);
    mIsAfterWord = true;
}

void C_RtfOutput::Text(std::u16string_view text)
{
    if (std::exchange(mIsAfterWord, false)) // without a blank, the text would become a part of the word
        mText += ' ';
    for (const char16_t character : text)
        Character(character);
}

void C_RtfOutput::Character(char16_t character)
{
    switch (character) {
    case u'\\':
    case u'{':
    case u'}':
        mText += '\\';
        mText += static_cast<char>(character);
        return;
    case u'\t': mText += "\\tab "; return;
    case kLineBreak: mText += "\\line "; return;
    case kPageBreak: mText += "\\page "; return;
    case kColumnBreak: mText += "\\column "; return;
    case 0xA0: mText += "\\~"; return;
    case 0xAD: mText += "\\-"; return;
    case 0x2011: mText += "\\_"; return;
    default: break;
    }
    if (character >= 0x20 && character < 0x7F) {
        mText += static_cast<char>(character);
    } else if (character >= 0x80 && HasAnsi(character)) {
        Byte(static_cast<unsigned char>(AnsiFromWide(character)));
    } else if (character >= 0x20) {
        Word("u", static_cast<int16_t>(character));
        mText += '?';
        mIsAfterWord = false;
    }
}

void C_RtfOutput::Byte(size_t value)
{
    // The escape has a fixed length, 13 giving \'0d, so no blank is needed behind it.
    mText += "\\'";
    mText += kHexDigits[value >> 4 & 15];
    mText += kHexDigits[value & 15];
    mIsAfterWord = false;
}

void C_RtfOutput::Hex(std::string_view bytes)
{
    constexpr size_t kBytesInLine = 64;
    for (size_t place = 0; place < bytes.size(); ++place) {
        // This also holds for the first byte, so a line break parts the digits from a word before
        // them.
        if (place % kBytesInLine == 0)
            mText += '\n';
        const auto byte = static_cast<unsigned char>(bytes[place]);
        mText += kHexDigits[byte >> 4];
        mText += kHexDigits[byte & 15];
    }
}

} // namespace client
