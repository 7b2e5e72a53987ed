// The members of both string classes that handle line ends, byte-order marks and escapes.
#include "base/text/character_maps.h"
#include "base/text/strings.h"

#include "platform/system/text.h"

namespace client {

namespace {

// Bare line feeds and "^n" become CR LF.
template <class String> void Expand(String& string)
{
    using Char = typename String::Character;
    const auto text = string.GetView();
    constexpr Char kWanted[] = {'\n', '^', 0};
    // Most of the work is avoided here: with neither character present, the string isn't touched.
    if (text.find_first_of(kWanted) == text.npos)
        return;
    std::basic_string<Char> result;
    result.reserve(text.size() + text.size() / 8);
    const auto breakLine = [&] { result.append({Char('\r'), Char('\n')}); };
    for (size_t i = 0; i < text.size(); ++i) {
        // Looks back in the source, so the line feed of an existing CR LF isn't given a second CR.
        // "a^nb\n" becomes "a\r\nb\r\n".
        if (text[i] == Char('\n') && (i == 0 || text[i - 1] != Char('\r')))
            breakLine();
        else if (text[i] == Char('^') && i + 1 < text.size() && (text[i + 1] == Char('n') || text[i + 1] == Char('N')))
            breakLine(), ++i;
        else
            result.push_back(text[i]);
    }
    // The text is a view into the string, so the string may only be replaced after the loop.
    string = String(std::basic_string_view<Char>(result));
}

// Unlike Expand, this leaves "^n" as it is and returns a new string.
template <class String> String CompleteLineFeeds(const String& string)
{
    using Char = typename String::Character;
    const auto text = string.GetView();
    if (text.find(Char('\n')) == text.npos)
        return string;
    std::basic_string<Char> result;
    for (size_t i = 0; i < text.size(); ++i) {
        if (text[i] == Char('\n') && (i == 0 || text[i - 1] != Char('\r')))
            result.push_back(Char('\r'));
        result.push_back(text[i]);
    }
    return String(std::basic_string_view<Char>(result));
}

} // namespace

int32_t C_StringA::StripUtf8Bom()
{
    if (!GetView().starts_with("\xEF\xBB\xBF"))
        return 0;
    Delete(0, 3);
    return 1;
}

void C_StringA::ExpandLineBreaks()
{
    Expand(*this);
}

C_StringA C_StringA::LfToCrLf() const
{
    return CompleteLineFeeds(*this);
}

C_StringA C_StringA::CrToCrLf() const
{
    const View text = GetView();
    if (text.find('\r') == text.npos)
        return *this;
    std::string result;
    for (size_t i = 0; i < text.size(); ++i) {
        result.push_back(text[i]);
        // A CR at the very end counts as bare as well. "a\rb\r\n" becomes "a\r\nb\r\n", and a lone
        // line feed stays alone.
        if (text[i] == '\r' && (i + 1 == text.size() || text[i + 1] != '\n'))
            result.push_back('\n');
    }
    return C_StringA(std::string_view(result));
}

// Returns 3 for a mark in native byte order, 2 for a swapped one and 0 for none. The mark is
// removed in both cases, and a swapped text is turned to native order in place.
int32_t C_StringU::DecodeUtf16Bom()
{
    const char16_t first = IsEmpty() ? u'\0' : GetText()[0];
    if (first == 0xFEFF) {
        Delete(0, 1);
        return 3;
    }
    if (first != 0xFFFE)
        return 0;
    Delete(0, 1);
    // Swaps the two bytes of each unit: 0x4100 becomes 0x0041. The cast cuts off what the shift
    // moved above 16 bits.
    for (int32_t i = 0, length = GetLength(); i < length; ++i)
        Characters()[i] = static_cast<char16_t>(Characters()[i] << 8 | Characters()[i] >> 8);
    return 2;
}

void C_StringU::ExpandLineBreaks()
{
    Expand(*this);
}

C_StringU C_StringU::LfToCrLf() const
{
    return CompleteLineFeeds(*this);
}

// Drops control characters other than tab, LF and CR, and writes surrogates, U+FFFE and U+FFFF as
// hexadecimal references, such as "&#xd83d;" for 0xD83D. Ampersands and angle brackets pass
// unchanged. Returns whether the text was changed.
bool C_StringU::EscapeXmlChars()
{
    const auto isForbiddenControl = [](char16_t c) { return c < 0x20 && c != u'\t' && c != u'\n' && c != u'\r'; };
    const auto isWrittenOut = [](char16_t c) { return (c >= 0xD800 && c <= 0xDFFF) || c >= 0xFFFE; };
    const View text = GetView();
    if (std::none_of(text.begin(), text.end(), [&](char16_t c) { return isForbiddenControl(c) || isWrittenOut(c); }))
        return false;
    std::u16string result;
    for (const char16_t character : text) {
        if (isWrittenOut(character))
            result += platform::Format(u"&#x%04x;", character);
        else if (!isForbiddenControl(character))
            result.push_back(character);
    }
    AssignView(result);
    return true;
}

// Puts a caret before carets and bars and writes a line feed as "^n": "a|b\n" becomes "a^|b^n".
// Since carets are doubled, CaretUnescape restores the exact text.
C_StringU C_StringU::CaretEscape() const
{
    C_StringU result;
    result.Reserve(GetLength() + 1);
    for (const char16_t character : GetView()) {
        if (character == u'^' || character == u'|')
            result.AppendChar(u'^');
        if (character == u'\n')
            result.AppendText(u"^n");
        else
            result.AppendChar(character);
    }
    return result;
}

C_StringU C_StringU::CaretUnescape() const
{
    C_StringU result;
    result.Reserve(GetLength() + 1);
    const View text = GetView();
    for (size_t i = 0; i < text.size(); ++i) {
        // A caret makes the next character literal, except that n and N give a line feed. A caret
        // at the very end has nothing to escape and is dropped.
        if (text[i] != u'^')
            result.AppendChar(text[i]);
        else if (++i < text.size())
            result.AppendChar(text[i] == u'n' || text[i] == u'N' ? u'\n' : text[i]);
    }
    return result;
}

} // namespace client
