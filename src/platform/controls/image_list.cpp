/*
 * Keeps lists of equally sized pictures behind handles, in one table that one mutex guards. Adding
 * turns a bitmap into pixels, settles which of them are transparent and cuts the strip into single
 * pictures. Drawing copies one picture out under the lock, then greys, premultiplies and blends
 * the copy after the lock is released. Stored pixels stay unpremultiplied, so that greying can
 * work on the real colours.
 */
#include "platform/controls/image_list.h"

#include "platform/draw/blending.h"
#include "platform/draw/icons.h"
#include "platform/draw/objects.h"
#include "platform/draw/pictures.h"
#include "platform/system/handles.h"

#include <algorithm>
#include <mutex>

namespace platform {

namespace {

using Pixels = std::vector<uint32_t>; // not premultiplied

struct ImageList
{
    int width = 0;
    int height = 0;
    std::vector<Pixels> images;
};

struct Lists
{
    std::mutex lock;
    HandleTable<std::unique_ptr<ImageList>> table;
};

Lists& AllImageLists()
{
    static Lists lists;
    return lists;
}

// Calls `work` with the image list, if it exists, while the lock is held.
template <class Result, class Work> Result With(HIMAGELIST handle, Result failure, Work work)
{
    // The mutex is not recursive: `work` must not call an ImageList function or With itself. The
    // list must not be used after `work` returns, as another thread may then destroy it.
    const std::lock_guard guard(AllImageLists().lock);
    std::unique_ptr<ImageList>* list = AllImageLists().table.Find(handle);
    return list ? work(**list) : failure;
}

Picture PictureOfBitmap(HBITMAP handle)
{
    const std::shared_ptr<Bitmap> bitmap = FindGdiObject<Bitmap>(handle);
    return bitmap ? PictureOfSurface(*bitmap->surface) : Picture();
}

// Cuts a strip into pictures of the list's size.
int AddStrip(HIMAGELIST handle, const Picture& strip)
{
    return With(handle, -1, [&](ImageList& list) {
        const int first = static_cast<int>(list.images.size());
        // A remainder narrower than one picture is dropped: with width 16, a strip of 40 pixels
        // gives pictures at 0 and 16, since 32 + 16 exceeds 40.
        for (int left = 0; left + list.width <= strip.width; left += list.width) {
            // The pixels start as 0, thus transparent, and stay so in the rows that a lower strip
            // does not reach.
            Pixels image(static_cast<size_t>(list.width) * static_cast<size_t>(list.height));
            for (int y = 0; y < std::min(list.height, strip.height); ++y)
                std::copy_n(strip.pixels.begin() + y * strip.width + left, list.width, image.begin() + y * list.width);
            list.images.push_back(std::move(image));
        }
        return static_cast<int>(list.images.size()) > first ? first : -1;
    });
}

uint32_t Greyed(uint32_t pixel)
{
    // Brightness 0 to 255 becomes 110 to 237, which is pale and still fits into one byte. The
    // alpha falls to six tenths, for example from 255 to 153.
    const auto light = static_cast<uint32_t>(Brightness(pixel) / 2 + 110);
    return (pixel >> 24) * 6 / 10 << 24 | light << 16 | light << 8 | light;
}

} // namespace

HIMAGELIST ImageList_Create(int width, int height, UINT, int, int)
{
    // A width of 0 would keep the loop in AddStrip from ever advancing.
    if (width <= 0 || height <= 0)
        return 0;
    const std::lock_guard guard(AllImageLists().lock);
    return AllImageLists().table.Add(std::make_unique<ImageList>(ImageList{width, height, {}}));
}

BOOL ImageList_Destroy(HIMAGELIST handle)
{
    const std::lock_guard guard(AllImageLists().lock);
    return AllImageLists().table.Remove(handle) != nullptr;
}

BOOL ImageList_GetIconSize(HIMAGELIST handle, int* width, int* height)
{
    return With(handle, FALSE, [&](ImageList& list) {
        if (width)
            *width = list.width;
        if (height)
            *height = list.height;
        return TRUE;
    });
}

int ImageList_Add(HIMAGELIST handle, HBITMAP bitmap, HBITMAP mask)
{
    Picture strip = PictureOfBitmap(bitmap);
    const Picture holes = PictureOfBitmap(mask);
    const bool hasAlpha =
        std::any_of(strip.pixels.begin(), strip.pixels.end(), [](uint32_t pixel) { return pixel >> 24; });
    // Without any alpha in the bitmap, the mask decides: where it is not black, the pixel stays
    // transparent. Both are compared by plain position, so they need the same width. Pixels beyond
    // the mask's end become opaque.
    for (size_t i = 0; i < strip.pixels.size() && !hasAlpha; ++i)
        strip.pixels[i] |= i < holes.pixels.size() && holes.pixels[i] & kRgb ? 0 : 0xFF000000;
    return AddStrip(handle, strip);
}

int ImageList_AddMasked(HIMAGELIST handle, HBITMAP bitmap, COLORREF transparent)
{
    Picture strip = PictureOfBitmap(bitmap);
    if (strip.pixels.empty())
        return -1;
    // A COLORREF has red in its lowest byte, while the pixels have blue there, so a given colour
    // is swapped before it is compared.
    const uint32_t hole = transparent == CLR_DEFAULT ? strip.pixels[0] & kRgb : SwapRedBlue(transparent) & kRgb;
    for (uint32_t& pixel : strip.pixels)
        pixel = (pixel & kRgb) == hole ? 0 : pixel | 0xFF000000;
    return AddStrip(handle, strip);
}

BOOL ImageList_Draw(HIMAGELIST handle, int index, HDC dc, int x, int y, UINT flags)
{
    Context* context = FindContext(dc);
    SIZE size;
    Pixels pixels;
    // Copies the picture, so that the slower blending does not hold the lock and the list may be
    // destroyed meanwhile.
    const bool found = With(handle, false, [&](ImageList& list) {
        if (index < 0 || index >= static_cast<int>(list.images.size()))
            return false;
        size = {list.width, list.height};
        pixels = list.images[static_cast<size_t>(index)];
        return true;
    });
    if (!found || !context)
        return FALSE;
    for (uint32_t& pixel : pixels)
        pixel = Premultiplied(flags & ILD_DISABLED ? Greyed(pixel) : pixel);
    LayOver(*context, {x, y, x + size.cx, y + size.cy}, pixels);
    return TRUE;
}

} // namespace platform
