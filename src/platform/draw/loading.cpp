// Icons, cursors and bitmaps by number and from files.
#include "platform/draw/blending.h"
#include "platform/draw/icons.h"
#include "platform/draw/pictures.h"
#include "platform/draw/scaling.h"
#include "platform/system/resources.h"
#include "platform/system/system_values.h"

#include <algorithm>
#include <map>
#include <mutex>
#include <tuple>

namespace platform {

namespace {

// Filled by position in WantedSize and LoadIcon, so the order of the fields must stay as it is
// there.
struct Wanted
{
    UINT type = IMAGE_BITMAP;
    int width = 0; // 0: as it is stored
    int height = 0;
    int nearest = 0;        // size to take from a file with several sizes, if `width` is 0
    bool asSection = false; // a bitmap whose bytes callers copy: 24 bits when there is no alpha
};

// Width and height are settled separately: if just one is given, the other keeps its stored value
// and the proportions change.
void FitSize(Picture& picture, POINT& hotSpot, const Wanted& wanted)
{
    const int width = wanted.width > 0 ? wanted.width : picture.width;
    const int height = wanted.height > 0 ? wanted.height : picture.height;
    if (width == picture.width && height == picture.height)
        return;
    std::vector<uint32_t> scaled = ScaledPicture(picture, width, height);
    // ScaledPicture returns premultiplied colours, which are turned back before the picture takes
    // them over.
    std::transform(scaled.begin(), scaled.end(), scaled.begin(), Straight);
    // This needs the old size and so must come before the new one is stored. A hot spot at 8 in a
    // width of 32 moves to 12 in a width of 48.
    hotSpot = {hotSpot.x * width / picture.width, hotSpot.y * height / picture.height};
    picture.pixels = std::move(scaled);
    picture.width = width;
    picture.height = height;
}

HBITMAP MakeSection(const Picture& picture)
{
    BITMAPINFO info;
    info.bmiHeader.biWidth = picture.width;
    info.bmiHeader.biHeight = picture.height;
    info.bmiHeader.biBitCount = picture.hasAlpha ? 32 : 24;
    const HBITMAP handle = CreateDIBSection(0, &info, DIB_RGB_COLORS, nullptr);
    // If no section could be made, nothing is found under the handle, no row is stored, and the
    // handle is returned as it came.
    if (const auto bitmap = FindGdiObject<Bitmap>(handle))
        for (int y = 0; y < picture.height; ++y)
            StoreRow(*bitmap->surface, 0, y, picture.width,
                     picture.pixels.data() + static_cast<size_t>(y) * picture.width);
    return handle;
}

// Decodes, scales and wraps a picture, and returns 0 if the bytes can't be decoded. The size is
// used twice: first to choose among the pictures in a file, then to scale the chosen one if it
// doesn't fit.
HANDLE MakeImage(std::span<const std::byte> bytes, const Wanted& wanted, bool shared)
{
    Icon icon;
    if (!DecodePictureForSize(bytes, wanted.width ? wanted.width : wanted.nearest, &icon.picture, &icon.hotSpot))
        return 0;
    FitSize(icon.picture, icon.hotSpot, wanted);
    if (wanted.type == IMAGE_BITMAP)
        return wanted.asSection ? MakeSection(icon.picture) : CreateBitmapFromPicture(icon.picture);
    icon.isIcon = wanted.type == IMAGE_ICON;
    icon.shared = shared;
    return AddIcon(std::move(icon));
}

// The type serves as an index, so callers must have refused types above IMAGE_CURSOR. A number
// without a picture of its own kind is looked up among the PNG files.
std::span<const std::byte> FindPicture(UINT type, UINT id)
{
    constexpr ResourceKind kinds[] = {ResourceKind::Bitmap, ResourceKind::Icon, ResourceKind::Cursor};
    const std::span<const std::byte> file = FindResource(kinds[type], id);
    return file.empty() ? FindResource(ResourceKind::Png, id) : file;
}

// Icons and cursors that were loaded by number, each with the size that was asked for.
HANDLE LoadShared(UINT id, const Wanted& wanted)
{
    struct Loaded
    {
        std::mutex lock;
        std::map<std::tuple<UINT, UINT, int, int, const std::byte*>, HANDLE> handles;
    };
    // Allocated once and never destroyed, so it can still be used while other static objects are
    // torn down at exit.
    static Loaded& loaded = *new Loaded;
    const std::span<const std::byte> file = FindPicture(wanted.type, id);
    const std::scoped_lock lock(loaded.lock);
    // The address of the bytes is part of the key, so a number that leads to other bytes gets
    // another entry. A missing entry is created as 0, and a failed load leaves it so, which means
    // the next call tries again. The lock is held until the handle is stored, so two threads can't
    // load the same picture twice.
    HANDLE& handle = loaded.handles[{wanted.type, id, wanted.width, wanted.height, file.data()}];
    if (handle)
        return handle;
    // The program's own picture comes before a system one with the same number.
    if (!file.empty())
        return handle = MakeImage(file, wanted, true);
    Icon icon = wanted.type == IMAGE_ICON ? SystemIcon(id) : SystemCursor(id);
    // Must come before FitSize, which divides by the size of the picture.
    if (icon.picture.pixels.empty())
        return 0;
    FitSize(icon.picture, icon.hotSpot, wanted);
    icon.isIcon = wanted.type == IMAGE_ICON;
    icon.shared = true;
    return handle = AddIcon(std::move(icon));
}

Wanted WantedSize(UINT type, int width, int height, UINT flags)
{
    Wanted wanted = {type, width, height, 0, (flags & LR_CREATEDIBSECTION) != 0};
    // Fills in just the sides that are 0: a width of 48 without a height keeps the 48 and takes
    // the system's height. Bitmaps ignore the flag.
    if ((flags & LR_DEFAULTSIZE) && type != IMAGE_BITMAP) {
        const bool icon = type == IMAGE_ICON;
        if (!width)
            wanted.width = GetSystemMetrics(icon ? SM_CXICON : SM_CXCURSOR);
        if (!height)
            wanted.height = GetSystemMetrics(icon ? SM_CYICON : SM_CYCURSOR);
    }
    return wanted;
}

} // namespace

HICON LoadIcon(HINSTANCE, UINT id)
{
    // A width of 0 keeps the stored size, and the system's icon width merely chooses among
    // several. LoadCursor, by contrast, scales to the system's size.
    return LoadShared(id, {IMAGE_ICON, 0, 0, GetSystemMetrics(SM_CXICON)});
}

HCURSOR LoadCursor(HINSTANCE, UINT id)
{
    return LoadShared(id, WantedSize(IMAGE_CURSOR, 0, 0, LR_DEFAULTSIZE));
}

HBITMAP LoadBitmap(HINSTANCE instance, UINT id)
{
    return LoadImage(instance, id, IMAGE_BITMAP, 0, 0, 0);
}

HANDLE LoadImage(HINSTANCE, UINT id, UINT type, int width, int height, UINT flags)
{
    // Keeps the type within the table of FindPicture.
    if (type > IMAGE_CURSOR)
        return 0;
    const Wanted wanted = WantedSize(type, width, height, flags);
    // Icons and cursors by number are shared whatever the flags say, while each call for a bitmap
    // makes a new one.
    if (type != IMAGE_BITMAP)
        return LoadShared(id, wanted);
    const std::span<const std::byte> file = FindPicture(type, id);
    return file.empty() ? 0 : MakeImage(file, wanted, false);
}

HANDLE LoadImage(HINSTANCE, const WCHAR* file, UINT type, int width, int height, UINT flags)
{
    std::vector<std::byte> bytes;
    // The flag is tested before the file is read. Images from files are not shared, and each call
    // makes a new one.
    if (type > IMAGE_CURSOR || !(flags & LR_LOADFROMFILE) || !ReadPictureFile(file, &bytes))
        return 0;
    return MakeImage(bytes, WantedSize(type, width, height, flags), false);
}

} // namespace platform
