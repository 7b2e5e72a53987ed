// One graphic of the server in the cache. It is decoded only when it is needed.
#pragma once

#include "graphics/cache/cache_folder.h"
#include "graphics/values/image_value.h"

#include "base/records/archived_values.h"

#include <memory>

namespace client {

// An image and its last scaled copy, so that repeated painting at the same size does not scale again.
class C_SizedImage
{
public:
    explicit C_SizedImage(C_ImageValue image)
        : mImage(std::move(image))
    {
    }

    C_ImageValue& GetImageValue() { return mImage; }
    // Returns the empty image for a size below 1.
    C_GDIImage* GetAtSize(int32_t width, int32_t height);

private:
    C_ImageValue mImage;
    std::unique_ptr<C_GDIImage> mScaled;
};

// An image without pixels that exists as long as the process.
C_GDIImage* GetEmptyImage();

class C_Fe__GrafikSignature : public C_FLib__GrafikSignature
{
public:
    static constexpr int32_t kIdFromName = -2;

    explicit C_Fe__GrafikSignature(const C_GrafikCacheFolder& folder)
        : mFolder(folder)
    {
    }
    // Creates an entry without data, for a graphic of which only the name is known.
    C_Fe__GrafikSignature(const C_GrafikCacheFolder& folder, const C_StringA& graphicName, int32_t kind);

    bool HasData() const { return !rawData.IsNull() || representation; }
    bool IsEmf() const;
    C_BitmapValue* GetBitmapValue() const { return static_cast<C_BitmapValue*>(representation.get()); }

    // Decodes at the first call. Null for metafiles, and when there are no data.
    C_SizedImage* GetImage();
    void SetImage(C_ImageValue image) { mImage = std::make_unique<C_SizedImage>(std::move(image)); }

    // Keeps the server's data instead of the pixels, which need much more memory. False when the pixels must stay,
    // because the picture is not in the folder.
    bool ForgetPixels();
    DWORD GetLastUse() const { return mLastUse; }

    void SaveToDiskCache();
    // Damaged files are deleted and reported.
    void LoadFromDiskCache(const C_GrafikCacheFolder::Report& report);
    bool LoadById(int32_t id);

protected:
    std::unique_ptr<C_ArchivObject> CreateRepresentation() const override { return std::make_unique<C_BitmapValue>(); }

private:
    uint32_t FindTransparency() const;

    const C_GrafikCacheFolder& mFolder;
    uint32_t mTransparency = kTransparencyUnknown;
    std::unique_ptr<C_SizedImage> mImage;
    DWORD mLastUse = 0;
};

} // namespace client
