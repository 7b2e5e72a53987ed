/*
 * Loads, creates, changes and stores a picture that several values may share. Load and Read start
 * with a new image and drop it on failure. Changes skip empty values and otherwise go through
 * GetImageForChange, which copies the image if another value also holds it. Write and Read finish
 * their record even without an image, so the buffer moves on in either case.
 */
#include "graphics/values/bitmap_value.h"

#include "base/records/write_buffer.h"

namespace client {

bool C_BitmapValue::Load(const void* bytes, size_t length)
{
    mImage = std::make_shared<C_RawImage>();
    C_MemoryBitmapSource source(bytes, length);
    if (!mImage->LoadAnyFormat(source))
        mImage.reset();
    return mImage != nullptr;
}

void C_BitmapValue::Create(int32_t width, int32_t height, uint8_t fill)
{
    mImage = std::make_shared<C_RawImage>(width, height, fill);
}

void C_BitmapValue::MakeUnique()
{
    if (mImage && mImage.use_count() > 1)
        mImage = std::make_shared<C_RawImage>(*mImage);
}

void C_BitmapValue::Overlay(const C_BitmapValue& other)
{
    if (IsEmpty() || other.IsEmpty())
        return;
    // This extra reference keeps the source alive and, if `other` is this value or shares its
    // image, forces a copy, so the overlay never reads the image it changes.
    const std::shared_ptr<C_RawImage> source = other.mImage;
    GetImageForChange()->Overlay(*source);
}

void C_BitmapValue::SetTransparentColour(uint8_t red, uint8_t green, uint8_t blue)
{
    if (!IsEmpty())
        GetImageForChange()->SetTransparentColour(red, green, blue);
}

void C_BitmapValue::ReplaceColour(uint8_t red, uint8_t green, uint8_t blue, uint8_t newRed, uint8_t newGreen,
                                  uint8_t newBlue)
{
    const S_PaletteColour from = {blue, green, red}, to = {newBlue, newGreen, newRed};
    if (!IsEmpty() && from != to)
        GetImageForChange()->ReplaceColour(from, to);
}

bool C_BitmapValue::Write(C_Buffer& buffer)
{
    if (!IsEmpty()) {
        EnsureMask();
        C_WriteBuffer writer(buffer);
        mImage->WriteArchive(writer);
    }
    buffer.EndRecord();
    return true;
}

bool C_BitmapValue::Read(C_Buffer& buffer)
{
    mImage = std::make_shared<C_RawImage>();
    if (!mImage->ReadArchive(buffer))
        mImage.reset();
    buffer.NextRecord();
    return mImage != nullptr;
}

} // namespace client
