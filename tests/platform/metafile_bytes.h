// Parts of random metafiles, and a place to play them.
#pragma once

#include "tests/outcomes.h"
#include "tests/platform/draw_canvas.h"
#include "tests/platform/drawing_dice.h"
#include "tests/platform/story.h"

#include "platform/draw/metafile.h"
#include "platform/draw/pictures.h"

#include <cstdlib>
#include <cstring>

namespace platform::metafiles {

inline constexpr int kWidth = 80, kHeight = 60;

class Bytes
{
public:
    template <class Value> Bytes& operator<<(const Value& value)
    {
        const auto* bytes = reinterpret_cast<const BYTE*>(&value);
        all.insert(all.end(), bytes, bytes + sizeof value);
        return *this;
    }
    template <class Value> void Replace(size_t at, const Value& value) { std::memcpy(&all[at], &value, sizeof value); }
    std::vector<BYTE> all;
};

struct Bitmap
{
    Bytes info;
    Bytes bits;
};

// Two colours in the mask of an icon or text, more in a picture.
inline Bitmap SomeBitmap(DrawingDice& dice)
{
    constexpr int kDepths[] = {1, 4, 8, 24, 32};
    BITMAPINFOHEADER header;
    header.biWidth = dice.Between(1, 9);
    header.biHeight = dice.Between(1, 9);
    header.biBitCount = static_cast<WORD>(dice.Pick(kDepths));
    header.biClrUsed = header.biBitCount <= 8 && dice.OneIn(2) ? 2 : 0;
    Bitmap bitmap;
    bitmap.info << header;
    const int colours = header.biClrUsed ? 2 : header.biBitCount <= 8 ? 1 << header.biBitCount : 0;
    for (int i = 0; i < colours; ++i)
        bitmap.info << (i == 0 ? 0u : i == 1 ? 0xFFFFFFu : dice.Colour());
    const int stride = (header.biWidth * header.biBitCount + 31) / 32 * 4;
    for (int i = 0; i < stride * header.biHeight; ++i)
        bitmap.bits << static_cast<BYTE>(colours == 2 && header.biBitCount > 1 ? dice.UpTo(2) : dice.UpTo(256));
    return bitmap;
}

inline constexpr DWORD kOperations[] = {SRCCOPY, SRCAND, SRCPAINT, SRCINVERT};

// Tells what the bytes are and what can be seen then, in stripes.
inline std::string Play(DrawingDice& dice, const std::vector<BYTE>& bytes)
{
    Story story;
    Canvas canvas(kWidth, kHeight, 0xFFFFE0);
    const HENHMETAFILE file = SetEnhMetaFileBits(static_cast<UINT>(bytes.size()), bytes.data());
    const auto [left, top, width, height] = dice.Numbers<4>(-10, 90);
    const RECT place = dice.OneIn(4) ? RECT{left, top, left + width, top + height} : RECT{0, 0, kWidth, kHeight};
    story << bytes.size() << DigestOf(bytes.data(), bytes.size()) << PlayEnhMetaFile(canvas.dc, file, &place);
    for (int y = 0; y < kHeight; y += 12)
        story << DigestOf(canvas.surface->Pixels(y), 12 * static_cast<size_t>(canvas.surface->Stride()));
    if (const char* const folder = std::getenv("PICTURES"))
        SavePng(*canvas.surface, canvas.surface->Rect(),
                folder + ("/" + DigestOf(bytes.data(), bytes.size())) + ".png");
    DeleteEnhMetaFile(file);
    return story.Text() + '\n';
}

} // namespace platform::metafiles
