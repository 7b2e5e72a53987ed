#include "gui/tip_reader.h"

#include <algorithm>

namespace client {

namespace {

// Line ends and tabs in the text are left out: only tags make them.
bool IsLineEndOrTab(char16_t character)
{
    return character == u'\t' || character == u'\r' || character == u'\n';
}

std::u16string WithoutLineEnds(std::u16string_view text)
{
    std::u16string clean(text);
    std::erase_if(clean, IsLineEndOrTab);
    return clean;
}

std::u16string LowerCase(std::u16string_view text)
{
    std::u16string lower = WithoutLineEnds(text);
    for (char16_t& character : lower)
        character = character >= u'A' && character <= u'Z' ? static_cast<char16_t>(character + 32) : character;
    return lower;
}

int DigitOf(char16_t character)
{
    if (character >= u'0' && character <= u'9')
        return character - u'0';
    const int letter = (character | 0x20) - u'a';
    return letter >= 0 && letter < 6 ? letter + 10 : 16;
}

} // namespace

uint32_t ParseTipNumber(std::u16string_view text)
{
    int base = 10;
    if (text.starts_with(u"0x") || text.starts_with(u"0X")) {
        base = 16;
        text.remove_prefix(2);
    } else if (text.starts_with(u'0')) {
        base = 8;
    }
    uint64_t number = 0;
    for (const char16_t character : text) {
        const int digit = DigitOf(character);
        if (digit >= base)
            break;
        number = std::min<uint64_t>(number * static_cast<uint64_t>(base) + static_cast<uint64_t>(digit), UINT32_MAX);
    }
    return static_cast<uint32_t>(number);
}

uint32_t S_TipTag::GetAttribute(std::u16string_view attribute) const
{
    const auto found = std::ranges::find(attributes, attribute, &std::pair<std::u16string, std::u16string>::first);
    return found == attributes.end() ? 0 : ParseTipNumber(found->second);
}

C_StringU MakeTipText(C_StringU text)
{
    text.ReplaceText(u"<", u"&lt;");
    return text;
}

std::u16string C_TipReader::ReadRun()
{
    constexpr std::u16string_view kEntity = u"&lt;";
    std::u16string run;
    while (!mRest.empty()) {
        size_t length = 1;
        char16_t character = mRest.front();
        if (mRest.starts_with(u"<<")) {
            length = 2;
        } else if (character == u'<') {
            break;
        } else if (mRest.starts_with(kEntity)) {
            length = kEntity.size();
            character = u'<';
        }
        if (!IsLineEndOrTab(character))
            run += character;
        mRest.remove_prefix(length);
    }
    return run;
}

std::optional<S_TipTag> C_TipReader::ReadTag(bool (*isKnown)(std::u16string_view name), std::u16string& text)
{
    const size_t end = std::min(mRest.find_first_of(u"=> "), mRest.size() - 1);
    const char16_t last = mRest[end];
    text = WithoutLineEnds(mRest.substr(0, last == u' ' ? end : end + 1));
    mRest.remove_prefix(end + 1);
    if (last != u'=' && last != u'>')
        return {};
    S_TipTag tag;
    tag.name = LowerCase(std::u16string_view(text).substr(1, text.size() - 2));
    tag.isClosing = tag.name.starts_with(u'/');
    if (tag.isClosing)
        tag.name.erase(0, 1);
    if (!isKnown(tag.name))
        return {};
    if (last == u'=') {
        tag.value = ReadValue();
        ReadAttributes(tag);
    }
    return tag;
}

std::u16string C_TipReader::ReadValue()
{
    const char16_t mark = mRest.empty() ? u'\0' : mRest.front();
    const bool isQuoted = mark == u'"' || mark == u'\'';
    if (isQuoted)
        mRest.remove_prefix(1);
    const size_t length = std::min(isQuoted ? mRest.find(mark) : mRest.find_first_of(u" >"), mRest.size());
    const std::u16string_view value = mRest.substr(0, length);
    mRest.remove_prefix(std::min(isQuoted ? length + 1 : length, mRest.size()));
    return isQuoted ? std::u16string(value) : WithoutLineEnds(value);
}

void C_TipReader::ReadAttributes(S_TipTag& tag)
{
    while (!mRest.empty() && mRest.front() != u'>') {
        const size_t length = std::min(mRest.find_first_of(u"= >"), mRest.size());
        const std::u16string name = LowerCase(mRest.substr(0, length));
        mRest.remove_prefix(length);
        if (mRest.starts_with(u'=')) {
            mRest.remove_prefix(1);
            tag.attributes.emplace_back(name, ReadValue());
        } else if (mRest.starts_with(u' ')) {
            mRest.remove_prefix(1);
        }
    }
    mRest.remove_prefix(std::min<size_t>(1, mRest.size()));
}

} // namespace client
