#include "platform/draw/text_layout.h"

#include <algorithm>

namespace platform {

namespace {

bool IsSpaceOrTab(char16_t character)
{
    return character == u' ' || character == u'\t';
}

} // namespace

PlainText PlainText::WithoutPrefixes(std::u16string_view source, std::u16string& storage)
{
    PlainText plain(source);
    if (source.find(u'&') == std::u16string_view::npos)
        return plain;
    storage.reserve(source.size());
    for (size_t i = 0; i < source.size(); ++i) {
        if (source[i] == u'&') {
            if (++i == source.size())
                break;
            if (source[i] != u'&')
                plain.marked.push_back(storage.size());
        }
        storage += source[i];
    }
    plain.text = storage;
    return plain;
}

size_t PlaceWithPrefixes(std::u16string_view source, size_t place)
{
    size_t i = 0;
    for (; i < source.size() && place > 0; ++i, --place)
        if (source[i] == u'&')
            ++i;
    return i;
}

int TextLayout::Width(size_t begin, size_t end, int x) const
{
    const std::u16string_view text = mText.substr(0, end);
    const int start = x;
    while (mTabWidth) {
        const size_t tab = text.find(u'\t', begin);
        if (tab == text.npos)
            break;
        x = AfterTab(std::min(x + mFace.Width(text.substr(begin, tab - begin)), 0x3FFFFFFF));
        begin = tab + 1;
    }
    return std::min(x + mFace.Width(text.substr(begin)), 0x3FFFFFFF) - start;
}

size_t TextLayout::Fitting(size_t begin, size_t end, int width) const
{
    const std::u16string_view text = mText.substr(0, end);
    int x = 0;
    for (size_t place = begin;;) {
        const size_t tab = mTabWidth ? std::min(text.find(u'\t', place), end) : end;
        const std::u16string_view part = text.substr(place, tab - place);
        const size_t fitting = mFace.Fitting(part, width - x);
        x += mFace.Width(part);
        if (fitting < part.size() || tab == end)
            return place + fitting - begin;
        x = AfterTab(x);
        if (x > width)
            return tab - begin;
        place = tab + 1;
    }
}

void TextLayout::InOneLine()
{
    mLines = {{0, mText.size(), Width(0, mText.size())}};
}

// CR LF, LF and CR end a line; a break at the very end begins no further one.
template <class Take> void TextLayout::ForEachParagraph(Take take)
{
    size_t begin = 0;
    while (begin < mText.size()) {
        const size_t end = std::min(mText.find_first_of(u"\r\n", begin), mText.size());
        take(begin, end);
        begin = mText.substr(end, 2) == u"\r\n" ? end + 2 : end + 1;
    }
}

void TextLayout::AtLineBreaks()
{
    mLines.clear();
    ForEachParagraph([&](size_t begin, size_t end) { mLines.push_back({begin, end, Width(begin, end)}); });
}

void TextLayout::BetweenWords(int limit)
{
    mLines.clear();
    ForEachParagraph([&](size_t begin, size_t end) { BreakParagraph(begin, end, limit); });
}

void TextLayout::BreakParagraph(size_t begin, size_t end, int limit)
{
    // The width of a line is the sum of its words, unless it has tabs, or letters of other scripts, which may take less
    // room together than word by word. Such a line is measured as a whole.
    bool isSum = true;
    const auto add = [&](const TextLine& line) {
        mLines.push_back({line.begin, line.end, isSum ? line.width : Width(line.begin, line.end)});
    };
    TextLine line = {begin, begin, 0};
    size_t place = begin;
    while (place < end) {
        // Finds the next word together with the blanks before it.
        size_t word = place;
        while (word < end && IsSpaceOrTab(mText[word]))
            ++word;
        size_t next = word;
        while (next < end && !IsSpaceOrTab(mText[next]) && (next == word || !BreaksBefore(next)))
            ++next;
        const std::u16string_view added = mText.substr(place, next - place);
        const bool hasTab = mTabWidth && added.find(u'\t') != added.npos;
        const int plain = hasTab ? -1 : mFace.PlainWidth(added);
        isSum &= plain >= 0;
        int width = std::min(line.width + (plain >= 0 ? plain : Width(place, next, line.width)), 0x3FFFFFFF);
        if (width > limit && !isSum)
            width = Width(line.begin, next);
        if (line.end > line.begin && width > limit) {
            add(line);
            // Blanks at the end of a paragraph reach beyond the limit; they don't begin a new line.
            if (word == end)
                return;
            line = {word, word, 0};
            place = word;
            isSum = true;
            continue;
        }
        line.end = next;
        line.width = width;
        place = next;
    }
    add(line);
}

// Chinese and Japanese texts have no blanks between words. They may break before any character, except where
// punctuation belongs to its neighbour.
bool TextLayout::BreaksBefore(size_t place) const
{
    constexpr std::u16string_view kStaysBehind =
        u"\u3001\u3002\u300D\u300F\u3011\u30FC\uFF01\uFF09\uFF0C\uFF1A\uFF1B\uFF1F";
    constexpr std::u16string_view kStaysBefore = u"\u300C\u300E\u3010\uFF08";
    const auto isOfThem = [](char16_t character) {
        return (character >= 0x2E80 && character < 0xA4D0) || (character >= 0xF900 && character < 0xFB00) ||
               (character >= 0xFF00 && character < 0xFFE0);
    };
    return (isOfThem(mText[place]) || isOfThem(mText[place - 1])) &&
           kStaysBehind.find(mText[place]) == kStaysBehind.npos &&
           kStaysBefore.find(mText[place - 1]) == kStaysBefore.npos;
}

int TextLayout::WidestWord() const
{
    int widest = 0;
    size_t begin = 0;
    while (begin < mText.size()) {
        size_t end = begin;
        while (end < mText.size() && !IsSpaceOrTab(mText[end]) && mText[end] != u'\r' && mText[end] != u'\n' &&
               (end == begin || !BreaksBefore(end)))
            ++end;
        widest = std::max(widest, mFace.Width(mText.substr(begin, end - begin)));
        begin = std::max(end, begin + 1);
    }
    return widest;
}

int TextLayout::WidestLine() const
{
    int widest = 0;
    for (const TextLine& line : mLines)
        widest = std::max(widest, line.width);
    return widest;
}

} // namespace platform
