/*
 * Splits a GIF into frames and composes their pixels on demand. ParseGif walks through the file
 * and notes where each picture's compressed codes begin; Decode later runs ComposeNext until the
 * wanted frame is ready. A frame is drawn onto what its predecessors left in mBelow, so composing
 * goes in order, and going back means starting again at the first frame. The offsets in the frames
 * point into mFile, and mComposed is the index of the next frame to compose, so these must change
 * together.
 */
#include "graphics/decoders/animation.h"

#include <algorithm>
#include <cstring>

namespace client {

namespace {

// The GIF disposal methods: what happens to a picture before the next one is drawn.
constexpr int32_t kRestoresBackground = 2;
constexpr int32_t kRestoresPrevious = 3;

} // namespace

int32_t S_AnimationFrames::ParseGif(C_BitmapSource& source, COLORREF backgroundColour)
{
    constexpr int64_t kMostKept = 32 << 20; // in bytes
    // Blue comes first, as in the pixels, so that Clear can copy the three bytes directly.
    background = {GetBValue(backgroundColour), GetGValue(backgroundColour), GetRValue(backgroundColour)};
    frames.clear();
    mComposed = 0;
    mFile.resize(source.Size() - source.Tell());
    // Cuts the buffer to what was really read, so that a short read leaves no zeros at the end.
    mFile.resize(source.ReadUpTo(mFile.data(), mFile.size()));
    C_MemoryBitmapSource bytes(mFile);
    GifFile file(bytes);
    char signature[6];
    if (!bytes.Read(signature, 6) || std::memcmp(signature, "GIF", 3) != 0 || !file.ReadScreen())
        return 0;
    width = static_cast<uint32_t>(file.GetWidth());
    height = static_cast<uint32_t>(file.GetHeight());
    if (!IsPictureSize(width, height))
        return 0;
    for (GifPicture picture; file.Next(picture) == GifFile::Found::Picture;) {
        // The file object reads through `bytes`, so after Next the position is the start of this
        // picture's codes.
        const size_t codes = bytes.Tell();
        // A picture whose data break off ends the list; the frames before it are kept.
        if (!file.SkipSubBlocks())
            break;
        // Checked after the codes were skipped, so that the next picture is still found.
        if (!IsPictureSize(picture.width, picture.height))
            continue;
        auto frame = std::make_unique<C_Image>();
        frame->width = static_cast<int32_t>(width);
        frame->height = static_cast<int32_t>(height);
        frame->delay = picture.delay;
        frame->picture = picture;
        frame->codes = codes;
        frames.push_back(std::move(frame));
    }
    // Counts 4 bytes per pixel. At 800x600 a frame counts 1,920,000 bytes: 17 frames make
    // 32,640,000 and stay below the limit of 33,554,432, while 18 make the animation large.
    mbIsLarge = static_cast<int64_t>(width) * height * 4 * static_cast<int64_t>(frames.size()) > kMostKept;
    return static_cast<int32_t>(frames.size());
}

C_Image& S_AnimationFrames::Decode(int32_t index)
{
    while (true) {
        // Worked out anew in each round, because the list can shrink. If the last of 5 frames is
        // damaged, index 4 then leads to frame 3.
        const size_t wanted = std::min(static_cast<size_t>(index), frames.size() - 1);
        if (frames[wanted]->bitmap || frames[wanted]->pixels)
            return *frames[wanted];
        // mBelow holds only the state after the last composed frame. If 8 frames are composed and
        // frame 3 was freed, frames 0 to 3 are composed again.
        if (mComposed > wanted)
            mComposed = 0;
        if (ComposeNext()) {
            // Frees the frames passed on the way to the wanted one; mBelow has what the next one
            // needs.
            if (mbIsLarge && mComposed <= wanted)
                frames[mComposed - 1]->pixels = {};
        } else if (frames.size() > 1) {
            // A failed ComposeNext does not advance mComposed, so it is the index of the damaged
            // frame.
            frames.erase(frames.begin() + static_cast<ptrdiff_t>(mComposed));
        } else {
            return *frames[0]; // the only frame is damaged, so there is nothing to draw
        }
    }
}

bool S_AnimationFrames::ComposeNext()
{
    C_Image& frame = *frames[mComposed];
    // mBelow is made anew here, so setting mComposed to 0 is enough to start over.
    if (mComposed == 0) {
        mBelow = PixelBlock(static_cast<size_t>(frame.GetStride()) * height);
        GifPicture all;
        all.width = frame.width;
        all.height = frame.height;
        Clear(all, mBelow);
    }
    C_MemoryBitmapSource codes(mFile.data() + frame.codes, mFile.size() - frame.codes);
    PixelBlock indexes;
    bool isSound = false;
    if (!GifFile(codes).ReadIndexes(frame.picture, indexes, isSound) || !isSound)
        return false;
    Compose(frame, indexes);
    ++mComposed;
    return true;
}

void S_AnimationFrames::KeepOnly(int32_t index)
{
    for (size_t i = 1; mbIsLarge && i < frames.size(); ++i)
        if (i != static_cast<size_t>(index))
            frames[i]->DropBitmap();
}

void S_AnimationFrames::Compose(C_Image& frame, const PixelBlock& indexes)
{
    const GifPicture& picture = frame.picture;
    const size_t stride = frame.GetStride();
    frame.pixels = mBelow;
    // Clips to the screen: a picture 50 wide at left 80 on a screen 100 wide draws 20 columns. If
    // it starts beyond the edge, the limit is negative and nothing is drawn.
    const int32_t right = std::min(picture.width, frame.width - picture.left);
    const int32_t bottom = std::min(picture.height, frame.height - picture.top);
    for (int32_t y = 0; y < bottom; ++y) {
        // The index rows have the picture's full width, even where drawing is clipped, and no
        // padding.
        const uint8_t* index = indexes.data() + static_cast<size_t>(y) * picture.width;
        uint8_t* pixel = frame.pixels.data() + (picture.top + y) * stride + 3 * static_cast<size_t>(picture.left);
        for (int32_t x = 0; x < right; ++x, ++index, pixel += 3)
            if (*index != picture.transparentIndex)
                std::memcpy(pixel, &picture.palette[*index], 3);
    }
    // mBelow is left as it was before this frame, so the next one is drawn as if this one had not
    // been there.
    if (picture.disposal == kRestoresPrevious)
        return;
    mBelow = frame.pixels;
    if (picture.disposal == kRestoresBackground)
        Clear(picture, mBelow);
}

void S_AnimationFrames::Clear(const GifPicture& picture, PixelBlock& pixels) const
{
    // Must agree with C_Image::GetStride. A width of 5 gives 18, rounded down to 16 bytes.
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
