// Animated GIFs. A frame is decoded when it is shown first, and kept unless the animation is large.
#pragma once

#include "graphics/decoders/gif_file.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace client {

// One composed frame: blue, green, red, rows from the top, each padded to 4 bytes.
struct C_Image
{
    int32_t width = 0;
    int32_t height = 0;
    int32_t delay = 100; // ms until the next frame, 0 counts as 100
    PixelBlock pixels;   // only between decoding and the bitmap
    HBITMAP bitmap = 0;

    GifPicture picture; // what the file draws onto the frame before
    size_t codes = 0;   // where they stand in the file

    C_Image() = default;
    C_Image(const C_Image&) = delete;
    C_Image& operator=(const C_Image&) = delete;
    ~C_Image();
    void DropBitmap();

    int32_t GetStride() const { return (3 * width + 3) & ~3; }
    const uint8_t* Pixel(int32_t x, int32_t y) const
    {
        return pixels.data() + static_cast<size_t>(y) * GetStride() + 3 * x;
    }
};

struct S_AnimationFrames
{
    uint32_t width = 0;
    uint32_t height = 0;
    S_PaletteColour background;
    std::vector<std::unique_ptr<C_Image>> frames;

    // The number of frames. A file cut short keeps the frames before the cut.
    int32_t ParseGif(C_BitmapSource& source, COLORREF backgroundColour);

    // With its pixels or its bitmap. One that cannot be decoded is left out, and the next one takes its place. There
    // must be frames.
    C_Image& Decode(int32_t index);
    // Of a large animation only the first frame, to which everything returns, and this one stay.
    void KeepOnly(int32_t index);

private:
    bool ComposeNext();
    void Compose(C_Image& frame, const PixelBlock& indexes);
    void Clear(const GifPicture& picture, PixelBlock& pixels) const; // its place

    std::vector<uint8_t> mFile;
    PixelBlock mBelow;    // what the next frame is drawn onto
    size_t mComposed = 0; // frames, since the first one
    bool mbIsLarge = false;
};

// What an element keeps for playing.
struct S_AnimationHolder
{
    std::unique_ptr<S_AnimationFrames> frames;
    int32_t index = 0;
    int32_t loops = 0;
    bool playing = false; // set by the element
    DWORD lastChange = 0; // tick of the last frame change

    void Clear() { *this = {}; }
    // Index, loop count and tick stay as they are.
    int32_t Load(C_BitmapSource& source, COLORREF backgroundColour);
    // Goes on when the frame's time is over, and draws.
    void Step(HDC dc, int32_t x, int32_t y);
};

} // namespace client
