// A font at one size: how wide its characters are, and how they look. Widths and pictures are made once and kept.
#pragma once

#include "platform/draw/glyph.h"
#include "platform/system/types.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <memory>
#include <string_view>
#include <vector>

namespace platform {

inline namespace drawing {

class ShapedText;

// Shared by all fonts that look the same, and safe to use from every thread.
class Typeface
{
public:
    static std::shared_ptr<const Typeface> For(const LOGFONT& font);

    struct Key
    {
        int file = 0;
        int size = 0;       // pixels of the em square
        int stretch = 0;    // width of the em square, if it differs from its height; otherwise 0
        int escapement = 0; // tenths of a degree, counter-clockwise
        bool cells = false; // every character in a cell of 8 x 16, for tests
        bool operator==(const Key&) const = default;
    };
    explicit Typeface(const Key& key);
    ~Typeface();
    Typeface(const Typeface&) = delete;
    Typeface& operator=(const Typeface&) = delete;

    int Ascent() const { return mAscent; }
    int Descent() const { return mDescent; }
    int Height() const { return mAscent + mDescent; }
    int Leading() const { return mLeading; } // space that documents put between lines
    int EmHeight() const { return mKey.size; }
    int EmWidth() const { return mKey.stretch ? mKey.stretch : mKey.size; }
    int AverageWidth() const { return mAverageWidth; }
    int MaximumWidth() const { return mMaximumWidth; }
    int UnderlineTop() const { return mUnderlineTop; } // from the baseline
    int StrikeOutTop() const { return mStrikeOutTop; }
    int LineThickness() const { return mLineThickness; }
    bool IsFixedPitch() const;

    int Width(char16_t character) const
    {
        const int width = OwnWidth(character);
        return width < 0 ? Width(std::u16string_view(&character, 1)) : width;
    }
    int Width(std::u16string_view text) const
    {
        const int width = PlainWidth(text);
        return width < 0 ? ShapedWidth(text) : width;
    }
    // The width of a text whose characters stand side by side, wherever it is cut; -1 for all others.
    int PlainWidth(std::u16string_view text) const
    {
        int64_t width = 0;
        int any = 0;
        const Page* page = nullptr; // most characters of a text are on the same page
        int number = -1;
        for (const char16_t character : text) {
            if (character >> 8 != number) {
                number = character >> 8;
                page = PageOf(number);
            }
            const int own = page->widths[character & 0xFF];
            any |= own;
            width += own;
        }
        return any < 0 ? -1 : static_cast<int>(std::min<int64_t>(width, 0x3FFFFFFF));
    }
    // Returns null for plain texts, whose characters stand side by side.
    std::shared_ptr<const ShapedText> Shape(std::u16string_view text) const;

    // How many characters from the beginning on fit into the width.
    size_t Fitting(std::u16string_view text, int width) const;
    // Where the caret stands before the character at `place`, and the place whose caret is nearest to `x`.
    int CaretAt(std::u16string_view text, size_t place) const;
    size_t PlaceAt(std::u16string_view text, int x) const;
    // The left and right edges of what these characters cover. There are several pairs when letters run in both
    // directions.
    std::vector<std::pair<int, int>> Covered(std::u16string_view text, size_t from, size_t to) const;

    // Null for characters without a picture, and for those that only have one in a shaped text.
    const Glyph* GlyphOf(char16_t character) const
    {
        if (character <= u' ')
            return nullptr;
        const Glyph* glyph = PageOf(character >> 8)->glyphs[character & 0xFF].load(std::memory_order_acquire);
        return glyph ? glyph : MakeGlyph(character);
    }

private:
    static constexpr int16_t kNeedsShaping = -1;
    struct Page
    {
        std::array<int16_t, 256> widths{}; // kNeedsShaping for characters that depend on others
        std::array<std::atomic<const Glyph*>, 256> glyphs{};
    };
    const Page* PageOf(int number) const
    {
        const Page* page = mPages[static_cast<size_t>(number)].load(std::memory_order_acquire);
        return page ? page : MakePage(number);
    }
    int OwnWidth(char16_t character) const { return PageOf(character >> 8)->widths[character & 0xFF]; }
    int ShapedWidth(std::u16string_view text) const;
    const Page* MakePage(int number) const;
    const Glyph* MakeGlyph(char16_t character) const;

    Key mKey;
    int mAscent = 0;
    int mDescent = 0;
    int mLeading = 0;
    int mAverageWidth = 0;
    int mMaximumWidth = 0;
    int mUnderlineTop = 0;
    int mStrikeOutTop = 0;
    int mLineThickness = 1;
    mutable std::array<std::atomic<Page*>, 256> mPages{};
};

} // namespace drawing

// The typeface to use: the font's own, or the one for tests (UseTestFont).
const Typeface& InUse(const std::shared_ptr<const Typeface>& own);

} // namespace platform
