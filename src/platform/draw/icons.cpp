/*
 * Keeps icons and cursors in one table of handles and converts them from and to bitmaps. An icon
 * is built completely, then made constant and shared, so the lock protects only the table and
 * pictures are read without it. Creation merges mask and colours into one picture with alpha;
 * GetIconInfo splits it again. Drawing multiplies the colours by alpha, scales the result and lays
 * it over the context.
 */
#include "platform/draw/icons.h"

#include "platform/draw/blending.h"
#include "platform/draw/dib.h"
#include "platform/draw/pictures.h"
#include "platform/draw/scaling.h"
#include "platform/system/handles.h"
#include "platform/system/system_values.h"

#include <algorithm>
#include <mutex>

namespace platform {

namespace {

struct Icons
{
    std::mutex lock;
    HandleTable<std::shared_ptr<const Icon>> table;
};

Icons& AllIcons()
{
    // Never destroyed, so handles can still be looked up while the program shuts down.
    static Icons& icons = *new Icons;
    return icons;
}

// The upper half of the mask says where the icon is transparent, the lower one where it is white.
Picture FromMaskAlone(const Picture& mask)
{
    Picture picture;
    picture.width = mask.width;
    // A mask of 32 x 64 pixels makes an icon of 32 x 32, and each pixel's partner lies half the
    // array further on.
    picture.height = mask.height / 2;
    const size_t half = static_cast<size_t>(picture.width) * picture.height;
    for (size_t i = 0; i < half; ++i) {
        const bool transparent = Brightness(mask.pixels[i]) >= 128;
        const bool white = Brightness(mask.pixels[half + i]) >= 128;
        // Transparent and not white gives 0, a clear pixel; white and not transparent gives opaque
        // white. When both are true or both false, the pixel is opaque black.
        const uint32_t plain = white ? 0xFFFFFFFF : 0;
        picture.pixels.push_back(transparent != white ? plain : 0xFF000000); // also where it would invert the screen
    }
    return picture;
}

// The mask is used only when the colours have no alpha of their own.
void ApplyMask(Picture& picture, const Picture& mask)
{
    // A single pixel with a top byte other than 0 is enough to count as alpha.
    if (std::any_of(picture.pixels.begin(), picture.pixels.end(), [](uint32_t pixel) { return pixel >> 24; }))
        return;
    for (int y = 0; y < picture.height; ++y)
        for (int x = 0; x < picture.width; ++x) {
            // Pixels beyond the edge of a smaller mask count as not masked and so become opaque.
            const bool masked = x < mask.width && y < mask.height &&
                                Brightness(mask.pixels[static_cast<size_t>(y) * mask.width + x]) >= 128;
            if (!masked)
                picture.pixels[static_cast<size_t>(y) * picture.width + x] |= ~kRgb;
        }
}

} // namespace

HICON AddIcon(Icon icon)
{
    // By now the top byte of the pixels is meaningful, whether it came from the bitmap or from a
    // mask.
    icon.picture.hasAlpha = true;
    Icons& all = AllIcons();
    auto added = std::make_shared<const Icon>(std::move(icon));
    const std::scoped_lock lock(all.lock);
    return all.table.Add(std::move(added));
}

// The caller gets a share of the icon, which therefore outlives a DestroyIcon on another thread.
std::shared_ptr<const Icon> FindIcon(HICON handle)
{
    Icons& all = AllIcons();
    const std::scoped_lock lock(all.lock);
    // Points into the table, so the share must be copied while the lock is held.
    const auto* icon = all.table.Find(handle);
    return icon ? *icon : nullptr;
}

// The mask is required, the colour bitmap is not. Without colours the mask must hold both halves
// one above the other.
HICON CreateIconIndirect(const ICONINFO* info)
{
    const auto mask = info ? FindGdiObject<Bitmap>(info->hbmMask) : nullptr;
    if (!mask)
        return 0;
    Icon icon;
    icon.isIcon = info->fIcon;
    if (const auto colours = FindGdiObject<Bitmap>(info->hbmColor)) {
        icon.picture = PictureOfSurface(*colours->surface);
        ApplyMask(icon.picture, PictureOfSurface(*mask->surface));
    } else {
        icon.picture = FromMaskAlone(PictureOfSurface(*mask->surface));
    }
    // An icon's hot spot is its centre, whatever the caller gave: 16, 16 for 32 x 32. Only cursors
    // use the given point.
    icon.hotSpot = info->fIcon ? POINT{icon.picture.width / 2, icon.picture.height / 2}
                               : POINT{static_cast<LONG>(info->xHotspot), static_cast<LONG>(info->yHotspot)};
    return AddIcon(std::move(icon));
}

// Makes two new bitmaps at each call, which the caller has to delete. Even an icon made from a
// mask alone is returned with colours and a mask of single height.
BOOL GetIconInfo(HICON handle, ICONINFO* info)
{
    const std::shared_ptr<const Icon> icon = FindIcon(handle);
    if (!icon || !info)
        return FALSE;
    const Picture& picture = icon->picture;
    info->fIcon = icon->isIcon;
    info->xHotspot = static_cast<DWORD>(icon->hotSpot.x);
    info->yHotspot = static_cast<DWORD>(icon->hotSpot.y);
    info->hbmColor = CreateBitmapFromPicture(picture);
    info->hbmMask = CreateBitmap(picture.width, picture.height, 1, 1, nullptr);
    if (const auto mask = FindGdiObject<Bitmap>(info->hbmMask)) {
        std::vector<uint32_t> row(picture.width);
        for (int y = 0; y < picture.height; ++y) {
            const auto first = picture.pixels.begin() + static_cast<ptrdiff_t>(y) * picture.width;
            // Only fully clear pixels become white in the mask; a half transparent one counts as
            // covered.
            std::transform(first, first + picture.width, row.begin(),
                           [](uint32_t pixel) { return pixel >> 24 ? 0 : kRgb; });
            StoreRow(*mask->surface, 0, y, picture.width, row.data());
        }
    }
    return TRUE;
}

BOOL DestroyIcon(HICON handle)
{
    Icons& all = AllIcons();
    const std::scoped_lock lock(all.lock);
    const auto* icon = all.table.Find(handle);
    if (!icon)
        return FALSE;
    // A shared icon stays in the table, yet the call succeeds. Removing another one drops just the
    // table's share, so a drawing in progress can finish.
    if (!(*icon)->shared)
        all.table.Remove(handle);
    return TRUE;
}

BOOL DestroyCursor(HCURSOR cursor)
{
    return DestroyIcon(cursor);
}

bool GetCursorImage(HCURSOR cursor, CursorImage* image)
{
    const std::shared_ptr<const Icon> icon = FindIcon(cursor);
    if (!icon || !image)
        return false;
    *image = {icon->picture.width, icon->picture.height, icon->hotSpot, icon->systemId, icon->picture.pixels};
    return true;
}

// Multiplies by alpha before scaling; otherwise the colours hidden in clear pixels would bleed
// into the edges. At the original size the pixels need no scaling.
std::vector<uint32_t> ScaledPicture(const Picture& picture, int width, int height)
{
    std::vector<uint32_t> pixels(picture.pixels.size());
    std::transform(picture.pixels.begin(), picture.pixels.end(), pixels.begin(), Premultiplied);
    if (width == picture.width && height == picture.height)
        return pixels;
    return ScaleSmoothly({pixels.data(), picture.width, picture.width, picture.height}, width, height,
                         {0, 0, width, height});
}

BOOL DrawIconEx(HDC dc, int x, int y, HICON handle, int width, int height, UINT, HBRUSH background, UINT flags)
{
    Context* context = FindContext(dc);
    const std::shared_ptr<const Icon> icon = FindIcon(handle);
    if (!context || !icon)
        return FALSE;
    // Width and height are completed separately: one that is 0 or less becomes the system's icon
    // size with this flag, or the picture's own size without it.
    const bool systemSize = flags & DI_DEFAULTSIZE;
    if (width <= 0)
        width = systemSize ? GetSystemMetrics(SM_CXICON) : icon->picture.width;
    if (height <= 0)
        height = systemSize ? GetSystemMetrics(SM_CYICON) : icon->picture.height;
    // Bounds the memory for the scaled picture to 4096 x 4096 pixels of four bytes, 64 MiB.
    constexpr int kLargest = 4096;
    width = std::min(width, kLargest);
    height = std::min(height, kLargest);
    const RECT rect = {x, y, Sum(x, width), Sum(y, height)};
    // Has to come before the icon, whose clear parts let this colour show through.
    if (background)
        FillRect(dc, &rect, background);
    LayOver(*context, rect, ScaledPicture(icon->picture, width, height));
    return TRUE;
}

BOOL DrawIcon(HDC dc, int x, int y, HICON icon)
{
    // The zero sizes together with DI_DEFAULTSIZE select the system's icon size, not that of the
    // picture.
    return DrawIconEx(dc, x, y, icon, 0, 0, 0, 0, DI_NORMAL | DI_DEFAULTSIZE);
}

} // namespace platform
