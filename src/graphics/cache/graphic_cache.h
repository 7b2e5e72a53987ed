// The graphics of one connection. The server names them by id, and elements get them here.
#pragma once

#include "graphics/cache/graphic_signature.h"

#include "base/records/containers.h"

#include <memory>
#include <vector>

namespace client {

class C_Fe__GrafikCache
{
public:
    // `report` gets a line for each damaged or outdated file.
    explicit C_Fe__GrafikCache(C_GrafikCacheFolder::Report report = [](const C_StringU&) {});
    ~C_Fe__GrafikCache();
    C_Fe__GrafikCache(const C_Fe__GrafikCache&) = delete;
    C_Fe__GrafikCache& operator=(const C_Fe__GrafikCache&) = delete;

    const C_GrafikCacheFolder& GetFolder() const { return mFolder; }

    // --- Lookups. Unknown ids, and those of 0 or less, give null or an empty text; 1 to 45 are built in. Results are
    // valid until the graphic is removed or has not been requested for a while. ---

    C_StringA GetGraphicName(int32_t id);
    C_ImageValue* GetImageValue(int32_t id);
    C_ImageValue FindImageByName(const C_StringA& name) const; // also searches the disk cache; empty when not found
    C_ImageValueRepresentation* GetImageRepresentation(int32_t id);
    // Scales the graphic. The empty image for sizes below 1, and for graphics that are no picture.
    C_GDIImage* GetGDIImage(int32_t id, int32_t width, int32_t height);
    C_ImageValue* GetDisabledImageValue(int32_t id); // greyed
    C_GDIImage* GetDisabledGDIImage(int32_t id, int32_t width, int32_t height);
    // The bytes of a metafile, an animation, or a picture that was not decoded yet. Null for built-in graphics.
    const C_StringA* GetLoadedData(int32_t id) const;
    const C_StringA* GetEmfData(int32_t id) const; // metafiles only
    HICON LoadIconFromCache(int32_t id, int32_t size) const;

    // --- Requests of the server. A record begins after the request id; the answer is not yet closed. ---

    void UpdateCache(C_Buffer& record);
    void CheckPresence(C_Buffer& answer, C_Buffer& record) const;
    bool RemoveGraphics(C_Buffer& record); // true: all forms must be painted again
    // The value becomes empty when there is no such file.
    void LoadBitmapByName(C_BitmapValue& value, const C_StringA& name) const;
    // Stores a snapshot in the folder and returns the marker for the answer. False: the answer must contain the pixels.
    bool StoreBitmapInCache(C_BitmapValue& value, C_StringA& marker) const;

    // --- Memory and disk space ---

    // Frees the pixels of pictures that were not requested for `idle` milliseconds; they are decoded again when needed.
    // Call it only while no element is working with pictures.
    void ForgetIdlePixels(DWORD idle);

    void OnHousekeepingTick(); // frees both, a little at a time
    void LimitCacheSize() const { mFolder.LimitCacheSize(mStartTime); }

private:
    struct C_DisabledCacheEntry : C_LibID
    {
        C_DisabledCacheEntry(int32_t id, C_ImageValue greyed)
            : C_LibID(id)
            , image(std::move(greyed))
        {
        }
        C_SizedImage image;
    };

    C_Fe__GrafikSignature* Find(int32_t id) const { return mSignatures.LookupById(id); }
    C_Fe__GrafikSignature* Resolve(int32_t id);
    C_Fe__GrafikSignature* LoadBuiltInGraphic(int32_t id);
    C_SizedImage* GetImage(int32_t id);
    C_SizedImage* GetDisabledImage(int32_t id);
    void Remove(int32_t id)
    {
        std::unique_ptr<C_Fe__GrafikSignature>(mSignatures.TakeById(id));
        std::unique_ptr<C_DisabledCacheEntry>(mDisabled.TakeById(id)); // the id may later stand for another picture
    }

    const C_GrafikCacheFolder::Report mReport;
    const C_GrafikCacheFolder mFolder;
    const int64_t mStartTime;
    T_D_IdList<C_Fe__GrafikSignature> mSignatures;
    T_D_IdList<C_DisabledCacheEntry> mDisabled;
    std::vector<int32_t> mPendingRemovals; // ids of graphics that are still shown until the next update
    uint32_t mLastFileCheck = 0;
    uint32_t mLastSweep;
};

} // namespace client
