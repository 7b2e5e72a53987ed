// One graphic of the server's library, as the cache keeps it: undecoded until somebody wants to see it.
#pragma once

#include "graphics/cache/cache_folder.h"
#include "graphics/values/image_value.h"

#include "base/records/archived_values.h"

#include <memory>

namespace client {

// An image and its last copy at another size, so that painting at one size never scales twice.
class C_SizedImage
{
public:
    explicit C_SizedImage(C_ImageValue image)
        : mImage(std::move(image))
    {
    }

    C_ImageValue& GetImageValue() { return mImage; }
    // The empty image for a size below 1.
    C_GDIImage* GetAtSize(int32_t width, int32_t height);

private:
    C_ImageValue mImage;
    std::unique_ptr<C_GDIImage> mScaled;
};

// Lives as long as the process, has no pixels.
C_GDIImage* GetEmptyImage();

class C_Fe__GrafikSignature : public C_FLib__GrafikSignature
{
public:
    static constexpr int32_t kIdFromName = -2;

    explicit C_Fe__GrafikSignature(const C_GrafikCacheFolder& folder)
        : mFolder(folder)
    {
    }
    // Without data, for a graphic that is only known by its name.
    C_Fe__GrafikSignature(const C_GrafikCacheFolder& folder, const C_StringA& graphicName, int32_t kind);

    bool HasData() const { return !rawData.IsNull() || representation; }
    bool IsEmf() const;
    C_BitmapValue* GetBitmapValue() const { return static_cast<C_BitmapValue*>(representation.get()); }
    uint32_t GetTransparency() const { return mTransparency; }

    // Decodes on first use. Null for metafiles and without data.
    C_SizedImage* GetImage();
    void SetImage(C_ImageValue image) { mImage = std::make_unique<C_SizedImage>(std::move(image)); }

    // Keeps what came from the server in place of the pixels, which take many times the room. False where they have to
    // stay: for pictures that are not in the folder.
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
