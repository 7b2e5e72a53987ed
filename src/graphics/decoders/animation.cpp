#include "graphics/decoders/animation.h"

#include <algorithm>
#include <cstring>

namespace client {

namespace {

// What a picture leaves behind.
constexpr int32_t kRestoresBackground = 2;
constexpr int32_t kRestoresPrevious = 3;

} // namespace

int32_t S_AnimationFrames::ParseGif(C_BitmapSource& source, COLORREF backgroundColour)
{
    background = {GetBValue(backgroundColour), GetGValue(backgroundColour), GetRValue(backgroundColour)};
    frames.clear();
    char signature[6];
    GifFile file(source);
    if (!source.Read(signature, 6) || std::memcmp(signature, "GIF", 3) != 0 || !file.ReadScreen())
        return 0;
    width = static_cast<uint32_t>(file.GetWidth());
    height = static_cast<uint32_t>(file.GetHeight());
    if (!IsPictureSize(width, height))
        return 0;

    // For all frames together; a small file could otherwise ask for any amount of memory.
    int64_t left = 4 * gMaxPixels;
    const PixelBlock* below = nullptr;
    PixelBlock cleared;
    for (GifPicture picture; file.Next(picture) == GifFile::Found::Picture;) {
        const int64_t area = static_cast<int64_t>(picture.width) * picture.height;
        left -= std::max<int64_t>(area, static_cast<int64_t>(width) * height);
        if (left < 0)
            break;
        PixelBlock indexes;
        bool sound = false;
        if (!(IsPictureSize(picture.width, picture.height) ? file.ReadIndexes(picture, indexes, sound)
                                                           : file.SkipSubBlocks()))
            break;
        if (!sound)
            continue;
        frames.push_back(Compose(picture, indexes, below));
        if (picture.disposal == kRestoresBackground) {
            cleared = frames.back()->pixels;
            Clear(picture, cleared);
            below = &cleared;
        } else if (picture.disposal != kRestoresPrevious) {
            below = &frames.back()->pixels;
        }
    }
    return static_cast<int32_t>(frames.size());
}

std::unique_ptr<C_Image> S_AnimationFrames::Compose(const GifPicture& picture, const PixelBlock& indexes,
                                                    const PixelBlock* below) const
{
    auto canvas = std::make_unique<C_Image>();
    canvas->width = static_cast<int32_t>(width);
    canvas->height = static_cast<int32_t>(height);
    canvas->delay = picture.delay;
    const size_t stride = canvas->GetStride();
    if (below) {
        canvas->pixels = *below;
    } else {
        canvas->pixels = PixelBlock(stride * height);
        GifPicture all;
        all.width = canvas->width;
        all.height = canvas->height;
        Clear(all, canvas->pixels);
    }

    const int32_t right = std::min(picture.width, canvas->width - picture.left);
    const int32_t bottom = std::min(picture.height, canvas->height - picture.top);
    for (int32_t y = 0; y < bottom; ++y) {
        const uint8_t* index = indexes.data() + static_cast<size_t>(y) * picture.width;
        uint8_t* pixel = canvas->pixels.data() + (picture.top + y) * stride + 3 * static_cast<size_t>(picture.left);
        for (int32_t x = 0; x < right; ++x, ++index, pixel += 3)
            if (*index != picture.transparentIndex)
                std::memcpy(pixel, &picture.palette[*index], 3);
    }
    return canvas;
}

void S_AnimationFrames::Clear(const GifPicture& picture, PixelBlock& pixels) const
{
    const size_t stride = (3 * size_t{width} + 3) & ~size_t{3};
    const int32_t right = std::min(picture.left + picture.width, static_cast<int32_t>(width));
    const int32_t bottom = std::min(picture.top + picture.height, static_cast<int32_t>(height));
    for (int32_t y = picture.top; y < bottom; ++y)
        for (int32_t x = picture.left; x < right; ++x)
            std::memcpy(pixels.data() + static_cast<size_t>(y) * stride + 3 * static_cast<size_t>(x), &background, 3);
}

int32_t S_AnimationHolder::Load(C_BitmapSource& source, COLORREF backgroundColour)
{
    frames = std::make_unique<S_AnimationFrames>();
    return frames->ParseGif(source, backgroundColour);
}

} // namespace client
