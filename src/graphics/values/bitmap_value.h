// The value in which images travel: in records to and from the server, in clipboard and drag data, in files of the
// cache.
#pragma once

#include "graphics/decoders/raw_image.h"

#include "base/records/archive.h"

#include <memory>
#include <vector>

namespace client {

// Copies share one image; whoever changes it takes a copy of his own first. Without an image, or with one of no size,
// the value is empty, and all operations on it do nothing.
class C_BitmapValue : public C_ArchivObject
{
public:
    bool IsEmpty() const { return !mImage || mImage->IsEmpty(); }
    int32_t GetWidth() const { return IsEmpty() ? 0 : mImage->GetWidth(); }
    int32_t GetHeight() const { return IsEmpty() ? 0 : mImage->GetHeight(); }
    const C_RawImage* GetImage() const { return mImage.get(); }
    bool SharesImageWith(const C_BitmapValue& other) const { return mImage == other.mImage; }

    // Any format that the decoders know. On failure the value is empty.
    bool Load(const void* bytes, size_t length);
    void Create(int32_t width, int32_t height, uint8_t fill); // 24 bits, every byte set to fill

    void MakeUnique();
    C_RawImage* GetImageForChange()
    {
        MakeUnique();
        return mImage.get();
    }
    void Overlay(const C_BitmapValue& other); // top left corners together
    void SetTransparentColour(uint8_t red, uint8_t green, uint8_t blue);
    void ReplaceColour(uint8_t red, uint8_t green, uint8_t blue, uint8_t newRed, uint8_t newGreen, uint8_t newBlue);

    // Two records of the buffer's level; an empty value is one record without fields. WriteNested puts them a level
    // deeper, as requests for bitmaps and cache files have them.
    bool Write(C_Buffer& buffer) override;
    bool Read(C_Buffer& buffer) override; // says whether the value holds an image now

protected:
    // A mask for those who know no alpha. The shared image gets it, since it changes no pixel.
    void EnsureMask()
    {
        if (!IsEmpty() && mImage->HasAlpha() && !mImage->HasMask())
            mImage->AlphaToMask();
    }

private:
    std::shared_ptr<C_RawImage> mImage;
};

// A picture from the resources, null when there is none.
std::unique_ptr<C_BitmapValue> LoadBitmapResourceValue(UINT id);

// Header, colour table and rows of a bitmap in one block, as the clipboard hands bitmaps on. Empty on failure.
std::vector<uint8_t> BitmapToPackedDIB(HBITMAP bitmap);
// The same as the content of a .bmp file.
std::vector<uint8_t> PackedDIBToBmpFileImage(const std::vector<uint8_t>& packed);

} // namespace client
