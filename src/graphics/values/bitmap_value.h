// The form in which images are exchanged and stored: in records of the server, in clipboard and drag data, and in the
// files of the cache.
#pragma once

#include "graphics/decoders/raw_image.h"

#include "base/records/archive.h"

#include <memory>
#include <vector>

namespace client {

// Copies share one image, which is copied before a change. Without an image, or with one of no size, the value is
// empty, and operations do nothing.
class C_BitmapValue : public C_ArchivObject
{
public:
    bool IsEmpty() const { return !mImage || mImage->IsEmpty(); }
    int32_t GetWidth() const { return IsEmpty() ? 0 : mImage->GetWidth(); }
    int32_t GetHeight() const { return IsEmpty() ? 0 : mImage->GetHeight(); }
    const C_RawImage* GetImage() const { return mImage.get(); }
    bool SharesImageWith(const C_BitmapValue& other) const { return mImage == other.mImage; }

    // Accepts every format that the decoders know. After a failure the value is empty.
    bool Load(const void* bytes, size_t length);
    void Create(int32_t width, int32_t height, uint8_t fill); // 24 bits; every byte is set to `fill`

    void MakeUnique();
    C_RawImage* GetImageForChange()
    {
        MakeUnique();
        return mImage.get();
    }
    void Overlay(const C_BitmapValue& other); // aligned at the top left corner
    void SetTransparentColour(uint8_t red, uint8_t green, uint8_t blue);
    void ReplaceColour(uint8_t red, uint8_t green, uint8_t blue, uint8_t newRed, uint8_t newGreen, uint8_t newBlue);

    // Writes two records at the current level of the buffer; an empty value is one record without fields. WriteNested
    // puts them one level deeper, as requests for bitmaps and cache files have them.
    bool Write(C_Buffer& buffer) override;
    bool Read(C_Buffer& buffer) override; // true when the value contains an image afterwards

protected:
    // Adds a mask for readers that don't know alpha. The shared image may get it, since its pixels don't change.
    void EnsureMask()
    {
        if (!IsEmpty() && mImage->HasAlpha() && !mImage->HasMask())
            mImage->AlphaToMask();
    }

private:
    std::shared_ptr<C_RawImage> mImage;
};

// Loads a picture from the resources; null when there is none.
std::unique_ptr<C_BitmapValue> LoadBitmapResourceValue(UINT id);

// Returns header, colour table and rows in one block, the clipboard's form of bitmaps. Empty on failure.
std::vector<uint8_t> BitmapToPackedDIB(HBITMAP bitmap);
// Returns the block as the content of a .bmp file.
std::vector<uint8_t> PackedDIBToBmpFileImage(const std::vector<uint8_t>& packed);

} // namespace client
