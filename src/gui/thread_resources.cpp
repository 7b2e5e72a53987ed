/*
 * Loads, draws and scales the small pictures of one thread's widgets and keeps them for later
 * calls. The object registers itself for the thread that constructs it, and the free functions for
 * server graphics go through that registration. The server's pictures win over those among the
 * resources, which depend on the screen's scale and are made anew when it changes. The getters'
 * results stay owned by the object, and such a renewal ends them.
 */
#include "gui/thread_resources.h"

#include "base/process/client_settings.h"
#include "base/text/number_texts.h"
#include "base/text/string_list.h"
#include "graphics/cache/graphic_cache.h"
#include "graphics/drawing/fonts.h"
#include "resources/pictures.h"

#include <algorithm>

namespace client {

namespace {

thread_local C_Gui__ThreadIcons* current = nullptr;

constexpr ARGB kOutline = 0xFF808080;
constexpr ARGB kCross = 0xFF000000;
constexpr ARGB kDisabledCross = 0xFFC0C0C0;

std::unique_ptr<C_GDIImage> DrawTreeBox(TreeBox box, int32_t size)
{
    const bool isCollapsed = box == TreeBox::Collapsed || box == TreeBox::CollapsedDisabled;
    const bool isDisabled = box == TreeBox::CollapsedDisabled || box == TreeBox::ExpandedDisabled;
    const ARGB cross = isDisabled ? kDisabledCross : kCross;
    GpBitmapOwner bitmap = CreateGdiplusBitmap(size, size, PixelFormat32bppARGB);
    for (int32_t i = 0; i < size; ++i) {
        for (const GpPoint edge : {GpPoint{i, 0}, {i, size - 1}, {0, i}, {size - 1, i}})
            GdipBitmapSetPixel(bitmap.get(), edge.X, edge.Y, kOutline);
        // Keeps the cross clear of the outline by one pixel. In a box of 9 it runs from 2 to 6,
        // around the middle 4.
        if (i < 2 || i > size - 3)
            continue;
        GdipBitmapSetPixel(bitmap.get(), i, size / 2, cross);
        if (isCollapsed)
            GdipBitmapSetPixel(bitmap.get(), size / 2, i, cross);
    }
    return std::make_unique<C_GDIImage>(std::move(bitmap));
}

// The key of a picture that the server has sent in place of the usual one. It has its size, whatever the screen is.
constexpr WidgetPicture OfServer(WidgetPicture picture)
{
    // The numbers of WidgetPicture stay below 0x8000, so the top bit can mark the server's
    // pictures in the same map: 824 becomes 33592. Setting it twice changes nothing, which
    // GetPicture uses to tell the two kinds apart.
    return static_cast<WidgetPicture>(static_cast<uint16_t>(picture) | 0x8000);
}

// The picture at the size for this screen. It is scaled if none was drawn at that size.
std::unique_ptr<C_GDIImage> MakeScaledPicture(C_Gui__ThreadIcons& icons, UINT resourceId)
{
    std::unique_ptr<C_GDIImage> image = icons.MakeImage(0, resourceId);
    const int32_t width = image ? ScaleWidgetSize(image->GetWidth()) : 0;
    if (!image || width == image->GetWidth())
        return image;
    // A picture drawn for this width is preferred, as scaling blurs small shapes.
    if (const UINT drawn = FindPictureAtWidth(resourceId, width))
        return icons.MakeImage(0, drawn);
    return std::make_unique<C_GDIImage>(*image, width, ScaleWidgetSize(image->GetHeight()), Interpolation::Smooth);
}

C_ImageValueRepresentation* RepresentationOf(const C_ImageValue* image)
{
    return image ? &image->GetRepresentation() : nullptr;
}

} // namespace

int32_t ScaleWidgetSize(int32_t pixels)
{
    constexpr int32_t kDesignDpi = 96;
    // At 144 dpi, 16 pixels become 24. Fractions are dropped, so 5 pixels at 120 dpi become 6.
    // Below 96 dpi nothing shrinks.
    return g_ClientSettings.scalesForms ? pixels * std::max(platform::ScreenDpi(), kDesignDpi) / kDesignDpi : pixels;
}

int32_t GetTreeBoxSize()
{
    // The lowest bit makes an even size odd: at 192 dpi, 18 becomes 19.
    return std::max(ScaleWidgetSize(9), 9) | 1;
}

C_ImageValueRepresentation* GetThreadImageRepresentation(int32_t graphicId)
{
    return current ? RepresentationOf(current->GetGraphicTable().GetImageValue(graphicId)) : nullptr;
}

C_ImageValueRepresentation* GetThreadDisabledImageRepresentation(int32_t graphicId)
{
    return current ? RepresentationOf(current->GetGraphicTable().GetDisabledImageValue(graphicId)) : nullptr;
}

GpBitmapOwner LoadPngResource(UINT id)
{
    GpBitmap* bitmap = nullptr;
    GdipCreateBitmapFromResource(0, id, &bitmap);
    return GpBitmapOwner(bitmap);
}

C_Gui__ThreadIcons::C_Gui__ThreadIcons()
{
    current = this;
}

C_Gui__ThreadIcons::~C_Gui__ThreadIcons()
{
    // A later object on the same thread may have taken the place, and must keep it.
    if (current == this)
        current = nullptr;
}

C_Gui__ThreadIcons* C_Gui__ThreadIcons::GetCurrent()
{
    return current;
}

std::unique_ptr<C_GDIImage> C_Gui__ThreadIcons::MakeImage(int32_t graphicId, UINT resourceId)
{
    if (C_ImageValueRepresentation* image = GetGraphicTable().GetImageRepresentation(graphicId))
        return std::make_unique<C_GDIImage>(*image, image->GetWidth(), image->GetHeight());
    GpBitmapOwner bitmap = resourceId ? LoadPngResource(resourceId) : nullptr;
    return bitmap ? std::make_unique<C_GDIImage>(std::move(bitmap)) : nullptr;
}

C_GDIImage& C_Gui__ThreadIcons::GetTreeBox(TreeBox box)
{
    // The boxes fit one size only, so a change of scale drops all four, and each is drawn again
    // when asked for.
    if (const int32_t size = GetTreeBoxSize(); size != mTreeBoxSize) {
        for (auto& image : mTreeBoxes)
            image.reset();
        mTreeBoxSize = size;
    }
    auto& image = mTreeBoxes[static_cast<size_t>(box)];
    if (!image)
        image = DrawTreeBox(box, mTreeBoxSize);
    return *image;
}

C_GDIImage* C_Gui__ThreadIcons::GetCheckMark(bool onFilledBox, bool disabled)
{
    constexpr UINT kFirstMark = 10086;
    // Gives 0 to 3, in the order of the resources: plain, plain disabled, filled, filled disabled.
    // A disabled mark on a filled box is 3, thus picture 10089.
    const size_t index = 2 * size_t{onFilledBox} + size_t{disabled};
    auto& mark = mCheckMarks[index];
    if (!mark || mark->GetWidth() != GetMenuIconSize())
        mark = MakeScaledPicture(*this, kFirstMark + static_cast<UINT>(index));
    return mark.get();
}

C_GDIImage* C_Gui__ThreadIcons::GetSpaciousCheckMark(bool disabled)
{
    C_GDIImage* own = mSpaciousCheckMarks[disabled].get();
    return own ? own : GetCheckMark(false, disabled);
}

C_GDIImage* C_Gui__ThreadIcons::GetPicture(WidgetPicture picture)
{
    // An entry of the server can be null when its graphic was not found; then the usual picture
    // serves.
    if (const auto own = mPictures.find(OfServer(picture)); own != mPictures.end() && own->second)
        return own->second.get();
    constexpr int32_t kUnscaled = 1000;
    // A large sample shows even small changes of scale, which rounding would hide for a few
    // pixels.
    const int32_t scale = ScaleWidgetSize(kUnscaled);
    if (std::exchange(mPictureScale, scale) != scale)
        std::erase_if(mPictures, [](const auto& entry) { return entry.first != OfServer(entry.first); });
    // A null result stays in the map, so a missing picture is not looked for at every call.
    const auto [place, isNew] = mPictures.try_emplace(picture);
    if (isNew)
        place->second = MakeScaledPicture(*this, static_cast<UINT>(picture));
    return place->second.get();
}

bool C_Gui__ThreadIcons::SetTableSortSymbols(const C_StringA& text)
{
    // The server's order, which differs from that of the numbers in WidgetPicture.
    static constexpr WidgetPicture kOrder[] = {WidgetPicture::SortedUp, WidgetPicture::SortedUpSecond,
                                               WidgetPicture::SortedDown, WidgetPicture::SortedDownSecond};
    C_StringListA parts;
    parts.SplitTokensA(text, ";");
    if (parts.GetCount() != 4)
        return false;
    for (int32_t i = 0; i < 4; ++i)
        mPictures[OfServer(kOrder[i])] = MakeImage(ParseInt(parts[i].GetView()), 0);
    return true;
}

void C_Gui__ThreadIcons::SetMenuCheckImages(const C_StringA& text)
{
    C_StringListA parts;
    parts.SplitTokensA(text, ";");
    // A missing id counts as 0. Where no image results, GetSpaciousCheckMark falls back to the
    // usual mark.
    for (int32_t i = 0; i < 2; ++i) {
        auto& image = mSpaciousCheckMarks[static_cast<size_t>(i)];
        image = MakeImage(i < parts.GetCount() ? ParseInt(parts[i].GetView()) : 0, 0);
        if (image)
            image->ShrinkToIcon();
    }
}

} // namespace client
