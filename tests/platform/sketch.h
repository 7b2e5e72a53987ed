// What random drawings need: something to draw on, a source of copies, and random objects.
#pragma once

#include "tests/outcomes.h"
#include "tests/platform/drawing_dice.h"
#include "tests/platform/story.h"

#include "platform/draw/bitmap.h"
#include "platform/draw/gdi.h"
#include "platform/draw/pictures.h"
#include "platform/draw/surface.h"

namespace platform::sketches {

// The size of each bitmap and of the surface. With 61 dots, a row of 24 bits takes 183 bytes and
// is filled up to 184 in a DIB, so mistakes with the length of rows show.
inline constexpr int kWidth = 61, kHeight = 43;

class Damage : public DamageListener
{
public:
    // Grows to the rectangle around all that was drawn and is not reset here.
    void OnDrawn(const RECT& rect) override { all = Bounds(all, rect); }
    RECT all;
};

// Everything random comes from `dice`, so a seed gives the same drawing again. An added, removed
// or moved throw changes all that follow it.
class Sketch
{
public:
    explicit Sketch(uint32_t seed)
        : dice(seed)
    {
        source = CreateCompatibleDC(0);
        SelectObject(source, NewBitmap());
        // Counts when a coloured source is copied to a monochrome target: dots of this colour
        // become white, the others black.
        SetBkColor(source, dice.Colour());
        Scribble(source);
        if (dice.OneIn(2)) {
            target = CreateCompatibleDC(0);
            SelectObject(target, NewBitmap());
        } else {
            // A window that is partly covered by another one.
            Region visible(RECT{2, 1, kWidth - 3, kHeight - 2});
            // Leaves a hole in the middle, so the visible part is no single rectangle.
            visible.Subtract(RECT{20, 12, 31, 20});
            target = CreateSurfaceDC(std::make_shared<Surface>(kWidth, kHeight), {3, 2}, visible, damage, 7);
        }
        Scribble(target);
    }
    ~Sketch()
    {
        // The device contexts go first, because bitmaps from `objects` may still be selected in
        // them.
        DeleteDC(target);
        DeleteDC(source);
        for (const HGDIOBJ object : objects)
            DeleteObject(object);
    }
    Sketch(const Sketch&) = delete;
    Sketch& operator=(const Sketch&) = delete;

    // Takes over the object until the destructor deletes it, so the caller must not delete it.
    HGDIOBJ Keep(HGDIOBJ object)
    {
        objects.push_back(object);
        return object;
    }
    int Place() { return dice.Between(-6, 66); }
    // Width and height can be zero or negative, too: from x = 40 a width of -5 gives a right edge
    // of 35, left of the left one.
    RECT Box()
    {
        const auto [x, y, width, height] = dice.Numbers<4>(-6, 50);
        return {x, y, x + width, y + height};
    }

    // A bitmap of any depth, whose rows run up or down.
    HBITMAP NewBitmap()
    {
        constexpr int kDepths[] = {1, 4, 8, 24, 32};
        const int depth = dice.Pick(kDepths);
        if (dice.OneIn(2))
            return Keep(CreateBitmap(kWidth, kHeight, 1, static_cast<UINT>(depth), nullptr));
        // BITMAPINFO itself has room for one colour, so the palette follows the header here.
        struct
        {
            BITMAPINFOHEADER header;
            DWORD palette[256];
        } info = {};
        info.header.biWidth = kWidth;
        info.header.biHeight = dice.OneIn(2) ? kHeight : -kHeight;
        info.header.biBitCount = static_cast<WORD>(depth);
        // With 8 bits the palette has just 100 of 256 colours. Zero stands for as many as the
        // depth allows.
        info.header.biClrUsed = depth == 8 ? 100 : 0;
        for (DWORD i = 0; i < 256; ++i)
            info.palette[i] = i * 0x31507;
        void* bits = nullptr;
        return Keep(CreateDIBSection(0, reinterpret_cast<BITMAPINFO*>(&info), DIB_RGB_COLORS, &bits));
    }

    void Scribble(HDC dc)
    {
        for (int i = 0; i < 12; ++i) {
            const RECT box = Box();
            const HBRUSH brush = CreateSolidBrush(dice.Colour());
            FillRect(dc, &box, brush);
            DeleteObject(brush);
        }
    }

    // Takes in the whole surface, also the parts that are not visible, so drawing that strays
    // there changes the digest.
    std::string Seen()
    {
        const Picture picture = PictureOfSurface(*GetDCSurface(target));
        return DigestOf(picture.pixels.data(), picture.pixels.size() * sizeof(uint32_t));
    }

    DrawingDice dice;
    HDC target = 0;
    HDC source = 0;
    std::vector<HGDIOBJ> objects;
    // Made before the body of the constructor runs, which hands it to the target.
    std::shared_ptr<Damage> damage = std::make_shared<Damage>();
    Story story;
};

} // namespace platform::sketches
