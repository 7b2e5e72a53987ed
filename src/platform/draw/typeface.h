// A font at one size: how wide its characters are, and how they look. Widths and pictures are made once and kept.
#pragma once

#include "platform/system/types.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <memory>
#include <string_view>
#include <vector>

namespace platform {

inline namespace drawing {

// A character as the pixels that get ink, counted from the top left corner of its picture. Most pixels around a letter
// are empty, and not looking at them makes half of the speed of all text.
struct Glyph
{
    struct Dot
    {
        int16_t x;
        int16_t y;
        uint16_t ink; // 1 to 256
    };
    int left = 0; // from the pen position to the picture
    int top = 0;  // from the baseline to the picture, less than 0 above it
    int width = 0;
    int height = 0;
    std::vector<Dot> dots;
};

// Shared by all fonts that look the same, and safe to use from every thread.
class Typeface
{
public:
    static std::shared_ptr<const Typeface> For(const LOGFONT& font);

    struct Key
    {
        int file = 0;
        int size = 0;       // pixels of the em square
        int stretch = 0;    // the same for the width, when that is another one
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
    int EmHeight() const { return mKey.size; }
    int AverageWidth() const { return mAverageWidth; }
    int MaximumWidth() const { return mMaximumWidth; }
    int UnderlineTop() const { return mUnderlineTop; } // from the baseline
    int StrikeOutTop() const { return mStrikeOutTop; }
    int LineThickness() const { return mLineThickness; }
    bool IsFixedPitch() const;

    int Width(char16_t character) const
    {
        const Page* page = mPages[character >> 8].load(std::memory_order_acquire);
        return (page ? page : MakePage(character >> 8))->widths[character & 0xFF];
    }
    int Width(std::u16string_view text) const
    {
        int64_t width = 0;
        for (const char16_t character : text)
            width += Width(character);
        return static_cast<int>(std::min<int64_t>(width, 0x3FFFFFFF));
    }

    // Null for characters without a picture.
    const Glyph* GlyphOf(char16_t character) const;

private:
    struct Page
    {
        std::array<int16_t, 256> widths{};
        std::array<std::atomic<const Glyph*>, 256> glyphs{};
    };
    const Page* MakePage(int number) const;
    const Glyph* MakeGlyph(char16_t character) const;

    Key mKey;
    int mAscent = 0;
    int mDescent = 0;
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
