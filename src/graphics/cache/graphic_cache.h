// The graphics of one connection. The server names images by id; elements ask here for what they draw.
#pragma once

#include "graphics/cache/graphic_signature.h"

#include "base/records/containers.h"

#include <memory>
#include <vector>

namespace client {

// What the cache needs of its controller.
class I_GrafikCacheOwner
{
public:
    virtual ~I_GrafikCacheOwner() = default;
    virtual void LockNewItems() = 0; // graphics are gone, so all forms paint anew
    virtual void AddMessageLine(const C_StringU& line) = 0;
};

class C_Fe__GrafikCache
{
public:
    explicit C_Fe__GrafikCache(I_GrafikCacheOwner* owner = nullptr);
    ~C_Fe__GrafikCache();
    C_Fe__GrafikCache(const C_Fe__GrafikCache&) = delete;
    C_Fe__GrafikCache& operator=(const C_Fe__GrafikCache&) = delete;

    const C_GrafikCacheFolder& GetFolder() const { return mFolder; }

    // --- Lookups. Ids of 0 or less and unknown ones give null or the empty text; 1 to 45 are built in. What they
    // answer lives until the graphic is removed, or until nobody has asked for it for a while. ---

    C_StringA GetGraphicName(int32_t id);
    C_ImageValue* GetImageValue(int32_t id);
    C_ImageValue FindImageByName(const C_StringA& name) const; // also one that only another client has; or empty
    C_ImageValueRepresentation* GetImageRepresentation(int32_t id);
    // At that size; the empty image for sizes below 1 and for graphics that are no picture.
    C_GDIImage* GetGDIImage(int32_t id, int32_t width, int32_t height);
    C_ImageValue* GetDisabledImageValue(int32_t id); // greyed
    C_GDIImage* GetDisabledGDIImage(int32_t id, int32_t width, int32_t height);
    // The bytes of a metafile, of an animation, or of a picture that nobody has looked at yet. No built-in graphics.
    const C_StringA* GetLoadedData(int32_t id) const;
    const C_StringA* GetEmfData(int32_t id) const; // metafiles only
    HICON LoadIconFromCache(int32_t id, int32_t size) const;

    // --- What the server asks for. The records stand behind request ids, and answers are open. ---

    void UpdateCache(C_Buffer& record);
    void CheckPresence(C_Buffer& answer, C_Buffer& record) const;
    void RemoveGraphics(C_Buffer& record);
    void LoadBitmapByName(C_BitmapValue& value, const C_StringA& name) const; // empty when there is none
    // Puts a snapshot into the folder; the marker takes its place in the answer. False: send the pixels.
    bool StoreBitmapInCache(C_BitmapValue& value, C_StringA& marker) const;

    // --- Upkeep ---

    // Pictures that nobody has asked for since so many milliseconds are decoded anew when somebody does. While no
    // element is at work.
    void ForgetIdlePixels(DWORD idle);

    int32_t DeleteOutdatedFiles() { return mFolder.DeleteOutdatedFiles(GetReport()); }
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

    C_GrafikCacheFolder::Report GetReport() const;
    C_Fe__GrafikSignature* Find(int32_t id) const { return mSignatures.LookupById(id); }
    C_Fe__GrafikSignature* Resolve(int32_t id);
    C_Fe__GrafikSignature* LoadBuiltInGraphic(int32_t id);
    C_SizedImage* GetImage(int32_t id);
    C_SizedImage* GetDisabledImage(int32_t id);
    void Remove(int32_t id)
    {
        std::unique_ptr<C_Fe__GrafikSignature>(mSignatures.TakeById(id));
        std::unique_ptr<C_DisabledCacheEntry>(mDisabled.TakeById(id)); // another picture may come under this id
    }

    I_GrafikCacheOwner* const mOwner;
    const C_GrafikCacheFolder mFolder;
    const int64_t mStartTime;
    T_D_IdList<C_Fe__GrafikSignature> mSignatures;
    T_D_IdList<C_DisabledCacheEntry> mDisabled;
    std::vector<int32_t> mPendingRemovals; // they stay on screen until the next update
};

} // namespace client
