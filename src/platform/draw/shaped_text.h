// Texts whose letters don't simply stand side by side: scripts that the typeface does not have, letters that join,
// marks above letters, lines that run to the left, emoji. Plain texts never come here.
#pragma once

#include "platform/draw/typeface.h"

#include <string>
#include <string_view>
#include <vector>

namespace platform {

inline namespace drawing {

class ShapedText
{
public:
    // Shaped texts are kept for a while. Every thread may call this.
    static std::shared_ptr<const ShapedText> For(const Typeface::Key& key, std::u16string_view text);

    ShapedText(const Typeface::Key& key, std::u16string_view text);

    // There is a place for each UTF-16 unit. A unit that belongs to the character before it has no width and stands at
    // that character's end.
    struct Place
    {
        int left = 0;
        int width = 0;
        bool runsLeft = false;
        int Begin() const { return runsLeft ? left + width : left; }
        int End() const { return runsLeft ? left : left + width; }
    };
    const std::vector<Place>& Places() const { return mPlaces; }
    int Width() const { return mWidth; }

    struct Picture
    {
        Glyph ink; // in the colour of the text
        struct Dot
        {
            int16_t x;
            int16_t y;
            uint32_t argb; // premultiplied
        };
        std::vector<Dot> colours; // pixels with colours of their own, as emoji have
    };
    const Picture& GetPicture() const;

private:
    int PlaceCluster(const std::vector<bool>& stops, const std::vector<size_t>& units, size_t begin, size_t end,
                     const Place& cluster);
    void Stretch();

    Typeface::Key mKey;
    std::u16string mText;
    std::vector<Place> mPlaces;
    int mWidth = 0;
    mutable std::atomic<const Picture*> mPicture = nullptr;
    mutable std::unique_ptr<const Picture> mOwnPicture;
};

} // namespace drawing

} // namespace platform
