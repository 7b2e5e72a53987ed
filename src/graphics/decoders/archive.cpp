// Reads and writes rasters in records: the first record has the sizes and the alpha plane, the second the palette,
// pixels and mask. Rows go from the bottom up and have no padding.
#include "graphics/decoders/raw_image.h"

#include "base/records/archive.h"
#include "base/records/write_buffer.h"

#include <cstring>

namespace client {

namespace {

bool ReadRows(C_Buffer& buffer, uint8_t* rows, int32_t count, int32_t stride, int32_t bytes)
{
    // `stride` is the distance between rows in memory and `bytes` the length in the record. With
    // 16 and 15, the padding byte is stepped over and not read.
    for (int32_t i = 0; i < count; ++i, rows += stride)
        if (!buffer.ReadBytes(rows, bytes))
            return false;
    return true;
}

void WriteRows(C_WriteBuffer& writer, const uint8_t* rows, int32_t count, int32_t stride, int32_t bytes)
{
    for (int32_t i = 0; i < count; ++i, rows += stride)
        writer.WriteBytes(rows, bytes);
}

} // namespace

bool C_RawImage::ReadArchive(C_Buffer& buffer)
{
    *this = C_RawImage();
    int32_t width = 0, height = 0, bits = 0, colours = 0, resolutionX = 0, resolutionY = 0;
    int8_t hasMask = 0, hasAlpha = 0;
    // WriteArchive writes nothing for an empty image and ends no record, so this return does not
    // move to the next record either.
    if (!buffer.ReadInt32(width) || !buffer.ReadInt32(height) || width <= 0 || height <= 0)
        return false;
    // The results are not checked: a missing field keeps its 0, and 0 bits are rejected below.
    buffer.ReadInt32(bits);
    buffer.ReadInt32(colours);
    buffer.ReadInt8(hasMask);
    buffer.ReadInt32(resolutionX);
    buffer.ReadInt32(resolutionY);
    buffer.ReadInt8(hasAlpha);

    bool sound = IsPictureSize(width, height) && (bits == 1 || bits == 4 || bits == 8 || bits == 24);
    if (sound) {
        mWidth = width;
        mHeight = height;
        mBitsPerPixel = bits;
        SetResolution(resolutionX, resolutionY);
        if (hasAlpha) {
            // Creates the plane first, because the rows are read straight into it.
            CreateAlpha(255);
            sound = ReadRows(buffer, mAlpha.data(), height, GetAlphaStride(), width);
        }
    }
    // The record is skipped even after an error, so that the caller continues after this value.
    sound = buffer.NextRecord() && sound;
    // ReadPlanes relies on the sizes and bits set above, so it runs only if they were accepted.
    sound = sound && ReadPlanes(buffer, colours, hasMask);
    // Drops what was read so far, so a failure leaves an empty image and not half a picture.
    if (!sound)
        *this = C_RawImage();
    return sound;
}

bool C_RawImage::ReadPlanes(C_Buffer& buffer, int32_t colours, bool hasMask)
{
    // The most colours are 2, 16 or 256 for 1, 4 or 8 bits. A count of 0 stands for the full
    // palette there, so 4 bits with 0 colours reads 16 entries.
    const int32_t mostColours = mBitsPerPixel == 24 ? 256 : 1 << mBitsPerPixel;
    if (colours == 0 && mBitsPerPixel != 24)
        colours = mostColours;
    if (colours < 0 || colours > mostColours)
        return false;
    mPalette.resize(colours);
    for (S_PaletteColour& colour : mPalette)
        if (!buffer.ReadBytes(&colour, 3))
            return false;
    // Colours sent with a 24-bit image had to be read to reach the pixels, but are not kept.
    if (mBitsPerPixel == 24)
        mPalette.clear();

    mPixels = PixelBlock(static_cast<size_t>(GetStride()) * mHeight);
    if (!ReadRows(buffer, mPixels.data(), mHeight, GetStride(), GetRowBytes()))
        return false;
    if (!hasMask)
        return true;
    CreateMask(0);
    // The record starts with the bottom row, hence the countdown. A mask row has one bit per
    // pixel, rounded up to whole bytes: a width of 10 takes 2.
    for (int32_t y = mHeight - 1; y >= 0; --y)
        if (!buffer.ReadBytes(MaskRow(y), (mWidth + 7) >> 3))
            return false;
    return true;
}

void C_RawImage::WriteArchive(C_WriteBuffer& writer) const
{
    if (IsEmpty())
        return;
    writer.WriteInt32(mWidth);
    writer.WriteInt32(mHeight);
    writer.WriteInt32(mBitsPerPixel);
    writer.WriteInt32(GetColourCount());
    writer.WriteInt8(HasMask());
    writer.WriteInt32(mResolutionX);
    writer.WriteInt32(mResolutionY);
    // Without an alpha plane the flag is left out altogether, and ReadArchive keeps its 0.
    if (HasAlpha()) {
        writer.WriteInt8(1);
        WriteRows(writer, mAlpha.data(), mHeight, GetAlphaStride(), mWidth);
    }
    writer.EndRecord();

    // Palette, pixels and mask must keep the order in which ReadPlanes takes them. This second
    // record is not ended here.
    for (const S_PaletteColour& colour : mPalette)
        writer.WriteBytes(&colour, 3);
    WriteRows(writer, mPixels.data(), mHeight, GetStride(), GetRowBytes());
    for (int32_t y = mHeight - 1; HasMask() && y >= 0; --y)
        writer.WriteBytes(MaskRow(y), (mWidth + 7) >> 3);
}

} // namespace client
