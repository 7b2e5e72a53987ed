#include "platform/draw/text_layout.h"

#include <algorithm>

namespace platform {

namespace {

bool IsBlank(char16_t character)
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
        if (source[i] == u'&' && i + 1 < source.size())
            ++i;
    return i;
}

int TextLayout::Width(size_t begin, size_t end, int x) const
{
    if (!mTabWidth)
        return mFace.Width(mText.substr(begin, end - begin));
    const int start = x;
    for (size_t i = begin; i < end; ++i)
        x = mText[i] == u'\t' ? AfterTab(x) : std::min(x + mFace.Width(mText[i]), 0x3FFFFFFF);
    return x - start;
}

size_t TextLayout::Fitting(size_t begin, size_t end, int width) const
{
    int x = 0;
    for (size_t i = begin; i < end; ++i) {
        x = mTabWidth && mText[i] == u'\t' ? AfterTab(x) : x + mFace.Width(mText[i]);
        if (x > width)
            return i - begin;
    }
    return end - begin;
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
    TextLine line = {begin, begin, 0};
    size_t place = begin;
    while (place < end) {
        // The next word with the blanks before it.
        size_t word = place;
        while (word < end && IsBlank(mText[word]))
            ++word;
        size_t next = word;
        while (next < end && !IsBlank(mText[next]))
            ++next;
        const int width = Width(place, next, line.width);
        if (line.end > line.begin && line.width + width > limit) {
            mLines.push_back(line);
            // Blanks at the end of a paragraph hang over instead of beginning a line.
            if (word == end)
                return;
            line = {word, word, 0};
            place = word;
            continue;
        }
        line.end = next;
        line.width += width;
        place = next;
    }
    mLines.push_back(line);
}

int TextLayout::WidestWord() const
{
    int widest = 0;
    size_t begin = 0;
    while (begin < mText.size()) {
        const size_t end = std::min(mText.find_first_of(u" \t\r\n", begin), mText.size());
        widest = std::max(widest, mFace.Width(mText.substr(begin, end - begin)));
        begin = end + 1;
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
