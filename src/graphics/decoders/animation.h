// Animated GIFs. Each frame is decoded when it is first shown, and kept unless the animation is large.
#pragma once

#include "graphics/decoders/gif_file.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace client {

// One finished frame: blue, green, red, rows from the top, each padded to 4 bytes.
struct C_Image
{
    int32_t width = 0;
    int32_t height = 0;
    int32_t delay = 100; // ms until the next frame, 0 counts as 100
    PixelBlock pixels;   // set only between decoding and the creation of the bitmap
    HBITMAP bitmap = 0;

    GifPicture picture; // the part that the file draws onto the previous frame
    size_t codes = 0;   // offset of the frame's compressed data in the file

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

    // Returns the number of frames. A truncated file keeps the frames before its end.
    int32_t ParseGif(C_BitmapSource& source, COLORREF backgroundColour);

    // Returns the frame with its pixels or its bitmap. A frame that can't be decoded is removed, and the next one takes
    // its place. Requires at least one frame.
    C_Image& Decode(int32_t index);
    // For a large animation, frees all frames but this one and the first, with which every loop begins.
    void KeepOnly(int32_t index);

private:
    bool ComposeNext();
    void Compose(C_Image& frame, const PixelBlock& indexes);
    // Fills the picture's area with the background colour.
    void Clear(const GifPicture& picture, PixelBlock& pixels) const;

    std::vector<uint8_t> mFile;
    PixelBlock mBelow;    // the pixels onto which the next frame is drawn
    size_t mComposed = 0; // number of frames composed since the first one
    bool mbIsLarge = false;
};

// The animation of an element, and how far it has been played.
struct S_AnimationHolder
{
    std::unique_ptr<S_AnimationFrames> frames;
    int32_t index = 0;
    int32_t loops = 0;
    bool playing = false; // set by the element
    DWORD lastChange = 0; // tick of the last frame change

    void Clear() { *this = {}; }
    // Keeps the index, the loop count and the time.
    int32_t Load(C_BitmapSource& source, COLORREF backgroundColour);
    // Shows the next frame if the current one's time is over, and draws.
    void Step(HDC dc, int32_t x, int32_t y);
};

} // namespace client
