#include "rtf/text_codec.h"

#include "platform/system/code_pages.h"
#include "rtf/control_word.h"

namespace client {

namespace {

bool IsHexEscape(std::u16string_view text)
{
    const auto IsDigit = [](char16_t character) { return character < 0x80 && HexDigitOf(char(character)) >= 0; };
    return text.size() >= 4 && text.starts_with(u"\\'") && IsDigit(text[2]) && IsDigit(text[3]);
}

} // namespace

C_StringA RtfEncodeText(const C_StringU& text, int32_t replacements)
{
    constexpr char16_t kFirstWithoutByte = 255;
    const std::u16string_view source = text.GetView();
    std::string raw;
    raw.reserve(source.size() + 1);
    for (size_t place = 0; place < source.size(); ++place) {
        const char16_t character = source[place];
        if (character == u'\\' && IsHexEscape(source.substr(place))) {
            raw += '\\'; // the text contains an escape already, so the backslash stays as it is
        } else if (character == u'\\' || character == u'{' || character == u'}') {
            raw += '\\';
            raw += static_cast<char>(character);
        } else if (character == 0xA0) {
            raw += "\\~";
        } else if (character < kFirstWithoutByte) {
            raw += static_cast<char>(character);
        } else {
            raw += "\\u" + std::to_string(uint32_t{character});
            raw.append(replacements > 0 ? static_cast<size_t>(replacements) : 0, '?');
            if (replacements <= 0)
                raw += ' '; // a blank ends the number
        }
    }
    return C_StringA(std::string_view(raw));
}

C_StringU RtfDecodeText(std::string_view raw, int32_t replacements)
{
    std::u16string text;
    text.reserve(raw.size());
    int32_t toSkip = 0; // how many characters replace the last \u
    const auto Put = [&](char16_t character) {
        if (toSkip > 0)
            --toSkip;
        else if (character)
            text += character;
    };
    for (size_t place = 0; place < raw.size();) {
        const char character = raw[place++];
        if (character == '\n')
            continue;
        if (character != '\\' || place == raw.size()) {
            Put(platform::WideFromAnsi(character));
            continue;
        }
        const char sign = raw[place++];
        if (sign == '\'' && place + 2 <= raw.size()) {
            const auto Digit = [&] { return std::max(HexDigitOf(raw[place++]), 0); };
            const int high = Digit();
            Put(static_cast<char16_t>(high * 16 + Digit()));
        } else if (sign == 'u') {
            text += static_cast<char16_t>(ReadRtfNumber(raw, place));
            place += place < raw.size() && raw[place] == ' ';
            toSkip = replacements;
        } else {
            Put(sign == '~' ? 0xA0 : platform::WideFromAnsi(sign));
        }
    }
    return C_StringU(std::u16string_view(text));
}

} // namespace client
