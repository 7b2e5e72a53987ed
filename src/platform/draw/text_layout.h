// Breaks a text into lines. DrawText and the anti-aliased calls use it; it needs no context.
#pragma once

#include "platform/draw/region.h"
#include "platform/draw/typeface.h"

#include <string>
#include <string_view>
#include <vector>

namespace platform {

inline constexpr std::u16string_view kEllipsis = u"...";

inline namespace drawing {

// A text without its prefixes: "Save &as &&" is "Save as &" with the a marked.
struct PlainText
{
    std::u16string_view text;
    std::vector<size_t> marked; // characters to underline

    explicit PlainText(std::u16string_view source)
        : text(source)
    {
    }
    static PlainText WithoutPrefixes(std::u16string_view source, std::u16string& storage);
};

} // namespace drawing

// Returns where a character of the plain text stands in the original.
size_t PlaceWithPrefixes(std::u16string_view source, size_t place);

inline namespace drawing {

struct TextLine
{
    size_t begin = 0;
    size_t end = 0; // without the blanks at which the line was broken
    int width = 0;
};

class TextLayout
{
public:
    TextLayout(const Typeface& face, std::u16string_view text, bool expandTabs)
        : mFace(face)
        , mText(text)
        , mTabWidth(expandTabs ? std::max(8 * face.AverageWidth(), 1) : 0)
    {
    }

    // These make one line of the whole text, one for each line break, or lines of whole words up to `limit` pixels. A
    // longer word sticks out.
    void InOneLine();
    void AtLineBreaks();
    void BetweenWords(int limit);

    // The width of the widest word.
    int WidestWord() const;
    // The width of a part that begins `x` pixels from the beginning of its line, from which tab stops are counted.
    int Width(size_t begin, size_t end, int x = 0) const;
    // How many characters from `begin` on fit into the width.
    size_t Fitting(size_t begin, size_t end, int width) const;

    const std::vector<TextLine>& Lines() const { return mLines; }
    std::vector<TextLine>& Lines() { return mLines; }
    int WidestLine() const;
    int Height() const { return Limited(int64_t{mFace.Height()} * static_cast<int64_t>(mLines.size())); }

    // Calls part(begin, end, x) for each piece of the line between tabs.
    template <class Part> void ForEachPart(const TextLine& line, Part part) const
    {
        size_t begin = line.begin;
        int x = 0;
        while (mTabWidth) {
            const size_t tab = mText.substr(0, line.end).find(u'\t', begin);
            if (tab == std::u16string_view::npos)
                break;
            part(begin, tab, x);
            x = AfterTab(x + mFace.Width(mText.substr(begin, tab - begin)));
            begin = tab + 1;
        }
        part(begin, line.end, x);
    }

private:
    int AfterTab(int x) const { return (x / mTabWidth + 1) * mTabWidth; }
    template <class Take> void ForEachParagraph(Take take);
    bool BreaksBefore(size_t place) const;
    void BreakParagraph(size_t begin, size_t end, int limit);

    const Typeface& mFace;
    std::u16string_view mText;
    int mTabWidth;
    std::vector<TextLine> mLines;
};

} // namespace drawing

} // namespace platform
