// Draws pictures and texts as they are, greyed, or in one colour.
#include "platform/draw/bitmap.h"
#include "platform/draw/blending.h"
#include "platform/draw/icons.h"
#include "platform/draw/text.h"
#include "platform/system/system_values.h"

#include <algorithm>
#include <mutex>
#include <string_view>

namespace platform {

namespace {

constexpr UINT kKind = 0xF;

struct Subject
{
    UINT kind;
    DRAWSTATEPROC callback;
    LPARAM data;
    WPARAM more;
};

std::u16string_view SubjectText(const Subject& subject)
{
    const auto* text = reinterpret_cast<const WCHAR*>(subject.data);
    if (!text)
        return {};
    return subject.more ? std::u16string_view(text, subject.more) : std::u16string_view(text);
}

SIZE SubjectSize(HDC dc, const Subject& subject)
{
    SIZE size;
    if (subject.kind == DST_ICON) {
        if (const auto icon = FindIcon(static_cast<HICON>(subject.data)))
            size = {icon->picture.width, icon->picture.height};
    } else if (subject.kind == DST_BITMAP) {
        if (const auto bitmap = FindGdiObject<Bitmap>(static_cast<HBITMAP>(subject.data)))
            size = {bitmap->surface->Width(), bitmap->surface->Height()};
    } else if (subject.kind != DST_COMPLEX) {
        const std::u16string_view text = SubjectText(subject);
        RECT rect;
        DrawText(dc, text.data(), static_cast<int>(text.size()), &rect,
                 DT_CALCRECT | DT_SINGLELINE | (subject.kind == DST_TEXT ? DT_NOPREFIX : 0));
        size = {rect.right, rect.bottom};
    }
    return size;
}

void DrawPlain(HDC dc, const Subject& subject, int x, int y, SIZE size)
{
    switch (subject.kind) {
    case DST_ICON: DrawIconEx(dc, x, y, static_cast<HICON>(subject.data), size.cx, size.cy, 0, 0, DI_NORMAL); break;
    case DST_BITMAP: {
        const HDC source = CreateCompatibleDC(dc);
        const HGDIOBJ former = SelectObject(source, static_cast<HBITMAP>(subject.data));
        BitBlt(dc, x, y, size.cx, size.cy, source, 0, 0, SRCCOPY);
        SelectObject(source, former);
        DeleteDC(source);
        break;
    }
    case DST_COMPLEX:
        if (subject.callback) {
            POINT former;
            OffsetViewportOrgEx(dc, x, y, &former);
            subject.callback(dc, subject.data, subject.more, size.cx, size.cy);
            SetViewportOrgEx(dc, former.x, former.y, nullptr);
        }
        break;
    default: {
        const std::u16string_view text = SubjectText(subject);
        RECT rect = {x, y, Sum(x, size.cx), Sum(y, size.cy)};
        const int former = SetBkMode(dc, TRANSPARENT);
        DrawText(dc, text.data(), static_cast<int>(text.size()), &rect,
                 DT_SINGLELINE | DT_NOCLIP | (subject.kind == DST_TEXT ? DT_NOPREFIX : 0));
        SetBkMode(dc, former);
    }
    }
}

// Returns the subject as grey pixels with alpha. It is drawn on white and on black: where both results are equal, the
// subject is opaque, and where they differ, the background shines through.
std::vector<uint32_t> GreyPicture(HDC dc, const Subject& subject, SIZE size)
{
    std::vector<uint32_t> looks[2];
    for (int i = 0; i < 2; ++i) {
        auto surface = std::make_shared<Surface>(size.cx, size.cy);
        const HDC temporary = CreateSurfaceDC(surface, {}, surface->Rect());
        SelectObject(temporary, GetCurrentObject(dc, OBJ_FONT));
        const RECT all = surface->Rect();
        FillRect(temporary, &all, GetStockObject(i ? WHITE_BRUSH : BLACK_BRUSH));
        DrawPlain(temporary, subject, 0, 0, size);
        DeleteDC(temporary);
        looks[i].assign(surface->Pixels(0), surface->Pixels(0) + static_cast<size_t>(size.cx) * size.cy);
    }
    std::transform(looks[0].begin(), looks[0].end(), looks[1].begin(), looks[0].begin(),
                   [](uint32_t onBlack, uint32_t onWhite) {
                       const int through = Brightness(onWhite) - Brightness(onBlack);
                       const uint32_t alpha = static_cast<uint32_t>(255 - std::clamp(through, 0, 255));
                       const uint32_t grey = std::min(static_cast<uint32_t>(Brightness(onBlack)), alpha);
                       return (alpha << 24) | (grey * 0x010101);
                   });
    return looks[0];
}

void LayOnContext(HDC dc, int x, int y, SIZE size, const std::vector<uint32_t>& picture)
{
    LayOver(*FindContext(dc), {x, y, Sum(x, size.cx), Sum(y, size.cy)}, picture);
}

// Paints the picture in one colour: dark parts are dense, light parts transparent.
std::vector<uint32_t> InColour(const std::vector<uint32_t>& picture, COLORREF colour)
{
    const uint32_t ink = SwapRedBlue(colour & kRgb) | ~kRgb;
    std::vector<uint32_t> result(picture.size());
    std::transform(picture.begin(), picture.end(), result.begin(),
                   [&](uint32_t pixel) { return Faded(ink, (pixel >> 24) - (pixel & 0xFF)); });
    return result;
}

} // namespace

BOOL DrawState(HDC dc, HBRUSH brush, DRAWSTATEPROC callback, LPARAM data, WPARAM more, int x, int y, int width,
               int height, UINT flags)
{
    if (!FindContext(dc))
        return FALSE;
    const Subject subject = {flags & kKind, callback, data, more};
    SIZE size = SubjectSize(dc, subject);
    size = {width > 0 ? width : size.cx, height > 0 ? height : size.cy};
    constexpr int kLargest = 4096;
    if (size.cx <= 0 || size.cy <= 0 || size.cx > kLargest || size.cy > kLargest)
        return FALSE;
    if (!(flags & (DSS_DISABLED | DSS_UNION | DSS_MONO))) {
        DrawPlain(dc, subject, x, y, size);
        return TRUE;
    }
    std::vector<uint32_t> picture = GreyPicture(dc, subject, size);
    const bool isPicture = subject.kind == DST_ICON || subject.kind == DST_BITMAP;
    if (flags & DSS_MONO) {
        LOGBRUSH ink;
        GetObject(brush, sizeof ink, &ink);
        LayOnContext(dc, x, y, size, InColour(picture, ink.lbColor));
    } else if (isPicture) {
        constexpr uint32_t kHalf = 128;
        for (uint32_t& pixel : picture)
            pixel = Faded(pixel, kHalf);
        LayOnContext(dc, x, y, size, picture);
    } else {
        LayOnContext(dc, x + 1, y + 1, size, InColour(picture, GetSysColor(COLOR_BTNHIGHLIGHT)));
        LayOnContext(dc, x, y, size, InColour(picture, GetSysColor(COLOR_BTNSHADOW)));
    }
    return TRUE;
}

} // namespace platform
