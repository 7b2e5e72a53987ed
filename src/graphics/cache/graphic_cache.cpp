/*
 * Finds graphics by id and hands them out as names, image values, GDI images in a wanted size,
 * greyed versions or icons. Most getters go through Resolve, which loads a built-in graphic at its
 * first use, while the const ones that take an id look only at what is already there. Greyed
 * versions are kept in a list of their own and go when the original gives up its pixels.
 * OnHousekeepingTick must be called regularly, as it alone starts the release of idle pixels and
 * the deletion of outdated files.
 */
#include "graphics/cache/graphic_cache.h"

#include "base/process/client_settings.h"
#include "base/process/registry_access.h"
#include "graphics/drawing/fonts.h"
#include "resources/pictures.h"

#include "platform/draw/bitmap.h"
#include "platform/system/clock.h"

namespace client {

namespace {

// The resource ids of the built-in graphics 1 to 45.
constexpr uint16_t kBuiltInGraphics[] = {
    10010, 10003, 10004, 10015, 10007, 10006, 10005, 10008, 10009, //
    10016, 10011, 10012, 10013, 10014, 10020, 10021, 10018, 10019, //
    10024, 10026, 10027, 10028, 10029, 10030, 10031, 10032, 10033, //
    10034, 10035, 10036, 10037, 10038, 10039, 10073, 10074, 10075, //
    10052, 10076, 10077, 10078, 10079, 10064, 10065, 10066, 10067,
};
static_assert(std::size(kBuiltInGraphics) == 45);

// Loads the picture in the size that fits the widgets on this screen.
std::unique_ptr<C_BitmapValue> LoadForScreen(UINT picture)
{
    constexpr int32_t kDesignDpi = 96;
    auto value = LoadBitmapResourceValue(picture);
    // The first picture is loaded to learn its design width. At 144 dpi a width of 16 asks for one
    // of 16 * 144 / 96 = 24; if there is none, the first is kept.
    if (value && g_ClientSettings.scalesForms)
        if (const UINT drawn = FindPictureAtWidth(picture, value->GetWidth() * GetScreenDpi() / kDesignDpi))
            value = LoadBitmapResourceValue(drawn);
    return value;
}

} // namespace

C_Fe__GrafikCache::C_Fe__GrafikCache(C_GrafikCacheFolder::Report report)
    : mReport(std::move(report))
    , mFolder(C_GrafikCacheFolder::GetProcessFolder())
    , mStartTime(UnixTime())
    , mLastSweep(GetTickCount())
{
}

C_Fe__GrafikCache::~C_Fe__GrafikCache() = default;

C_Fe__GrafikSignature* C_Fe__GrafikCache::Resolve(int32_t id)
{
    if (id <= 0)
        return nullptr;
    C_Fe__GrafikSignature* signature = Find(id);
    // An entry already listed under the id comes before the built-in graphic of the same number.
    return signature ? signature : LoadBuiltInGraphic(id);
}

C_Fe__GrafikSignature* C_Fe__GrafikCache::LoadBuiltInGraphic(int32_t id)
{
    // Ids start at 1, and Resolve has already turned away smaller ones; a new caller must do the
    // same, or the index below becomes negative.
    if (id > static_cast<int32_t>(std::size(kBuiltInGraphics)))
        return nullptr;
    const auto value = LoadForScreen(kBuiltInGraphics[id - 1]);
    if (!value)
        return nullptr;
    value->SetTransparentColour(0, 128, 128);
    C_StringA name;
    name.Format("%d", id);
    auto signature = std::make_unique<C_Fe__GrafikSignature>(mFolder, name, C_Fe__GrafikSignature::kRawBytes);
    signature->SetId(id);
    signature->SetImage(C_ImageValue(*value, id));
    // The list takes over ownership, so the next Resolve finds the entry and nothing is loaded
    // twice.
    return mSignatures.InsertSorted(signature.release());
}

void C_Fe__GrafikCache::ForgetIdlePixels(DWORD idle)
{
    const DWORD now = GetTickCount();
    for (C_Fe__GrafikSignature* signature : mSignatures) {
        // The unsigned difference stays right when the tick count wraps to 0. The greyed version
        // is taken out and destroyed together with the pixels, so pointers to either must not be
        // kept across a tick.
        if (now - signature->GetLastUse() >= idle && signature->ForgetPixels())
            std::unique_ptr<C_DisabledCacheEntry>(mDisabled.TakeById(signature->GetId()));
    }
}

void C_Fe__GrafikCache::OnHousekeepingTick()
{
    constexpr uint32_t kFilePeriod = 2000; // ms
    constexpr uint32_t kShortestPeriod = 30000;
    // Read once per process, in seconds: 60 gives 60000 ms, while 10 is raised to 30000.
    static const uint32_t period =
        std::max(RegReadDwordValue(kMachineSettings, u"2\\GCDelay", 60) * 1000, kShortestPeriod);
    const uint32_t now = GetTickCount();
    if (C_GrafikCacheFolder::HasOutdatedFiles() && now - mLastFileCheck >= kFilePeriod) {
        mLastFileCheck = now;
        // Zero deleted files end the checks for good; until then there is one small batch every
        // two seconds at most.
        if (mFolder.DeleteOutdatedFiles(mReport) == 0)
            C_GrafikCacheFolder::ForgetOutdatedFiles();
    }
    if (now - mLastSweep >= period) {
        mLastSweep = now;
        // The same period is the interval and the idle limit, so unused pixels live for about one
        // to two periods.
        ForgetIdlePixels(period);
    }
}

C_StringA C_Fe__GrafikCache::GetGraphicName(int32_t id)
{
    const C_Fe__GrafikSignature* signature = Resolve(id);
    return signature ? signature->name : C_StringA();
}

C_SizedImage* C_Fe__GrafikCache::GetImage(int32_t id)
{
    C_Fe__GrafikSignature* signature = Resolve(id);
    return signature ? signature->GetImage() : nullptr;
}

C_ImageValue* C_Fe__GrafikCache::GetImageValue(int32_t id)
{
    C_SizedImage* image = GetImage(id);
    return image ? &image->GetImageValue() : nullptr;
}

C_ImageValue C_Fe__GrafikCache::FindImageByName(const C_StringA& name) const
{
    const auto known = std::ranges::find(mSignatures, name, &C_Fe__GrafikSignature::name);
    C_Fe__GrafikSignature file(mFolder, name, C_Fe__GrafikSignature::kRawBytes);
    C_SizedImage* image = nullptr;
    if (known != mSignatures.end())
        image = (*known)->GetImage();
    else if (file.LoadById(file.GetId()))
        image = file.GetImage();
    // Returned by value, because an image read from the disk belongs to the local signature and
    // ends with it.
    return image ? image->GetImageValue() : C_ImageValue();
}

C_ImageValueRepresentation* C_Fe__GrafikCache::GetImageRepresentation(int32_t id)
{
    C_ImageValue* value = GetImageValue(id);
    return value ? &value->GetRepresentation() : nullptr;
}

C_GDIImage* C_Fe__GrafikCache::GetGDIImage(int32_t id, int32_t width, int32_t height)
{
    const C_Fe__GrafikSignature* signature = Resolve(id);
    // Null means an unknown graphic or a metafile, which has no GDI image; a known one whose image
    // can't be had gives the empty image.
    if (!signature || signature->IsEmf())
        return nullptr;
    C_SizedImage* image = GetImage(id);
    return image ? image->GetAtSize(width, height) : GetEmptyImage();
}

C_SizedImage* C_Fe__GrafikCache::GetDisabledImage(int32_t id)
{
    C_ImageValue* value = GetImageValue(id); // also marks the original as used
    if (C_DisabledCacheEntry* entry = mDisabled.LookupById(id))
        return &entry->image;
    if (!value)
        return nullptr;
    C_ImageValue greyed = *value;
    // The copy must have its own representation first, or greying would also change the original.
    greyed.MakeUnique();
    greyed.GetRepresentation().MakeDisabled();
    return &mDisabled.InsertSorted(new C_DisabledCacheEntry(id, std::move(greyed)))->image;
}

C_ImageValue* C_Fe__GrafikCache::GetDisabledImageValue(int32_t id)
{
    C_SizedImage* image = GetDisabledImage(id);
    return image ? &image->GetImageValue() : nullptr;
}

C_GDIImage* C_Fe__GrafikCache::GetDisabledGDIImage(int32_t id, int32_t width, int32_t height)
{
    const C_Fe__GrafikSignature* signature = Resolve(id);
    if (!signature || signature->IsEmf())
        return nullptr;
    C_SizedImage* image = GetDisabledImage(id);
    return image ? image->GetAtSize(width, height) : GetEmptyImage();
}

// Uses Find and not Resolve, so a built-in graphic that nobody has used yet gives null.
const C_StringA* C_Fe__GrafikCache::GetLoadedData(int32_t id) const
{
    const C_Fe__GrafikSignature* signature = id > 0 ? Find(id) : nullptr;
    return signature && !signature->rawData.IsNull() ? &signature->rawData : nullptr;
}

const C_StringA* C_Fe__GrafikCache::GetEmfData(int32_t id) const
{
    const C_Fe__GrafikSignature* signature = id > 0 ? Find(id) : nullptr;
    return signature && signature->IsEmf() ? &signature->rawData : nullptr;
}

HICON C_Fe__GrafikCache::LoadIconFromCache(int32_t id, int32_t size) const
{
    const C_Fe__GrafikSignature* signature = id > 0 ? Find(id) : nullptr;
    if (!signature)
        return 0;
    uint32_t transparency;
    const C_StringU path = mFolder.BuildCacheFilePath(signature->name, transparency);
    // Without a file in the cache the path has no extension and LoadImage returns 0. The icon is
    // not shared, so the caller has to destroy it.
    return path.IsEmpty() ? 0 : LoadImage(0, path.GetText(), IMAGE_ICON, size, size, LR_LOADFROMFILE);
}

} // namespace client
