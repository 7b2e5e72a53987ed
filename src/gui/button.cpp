#include "gui/button.h"

#include "graphics/drawing/frames.h"
#include "graphics/gdi/gdi_image.h"
#include "graphics/gdi/snapshot_flag.h"
#include "graphics/values/colours.h"
#include "gui/lengths.h"

#include "platform/controls/button.h"
#include "platform/system/system_values.h"

#include <algorithm>

namespace client {

namespace {

constexpr WidgetLength kIcon{16};
constexpr WidgetLength kImageGap{4};

// The colour of a pressed button: more saturated and a little darker. Greys stay grey.
COLORREF Pressed(COLORREF colour)
{
    float hue, saturation, lightness;
    ColorRgbToHsl(GetRValue(colour), GetGValue(colour), GetBValue(colour), hue, saturation, lightness);
    uint8_t red, green, blue;
    if (saturation > 0)
        saturation = std::min(saturation + 0.1f, 1.0f);
    ColorHslToRgb(hue, saturation, std::max(lightness - 20.0f / 255, 0.0f), red, green, blue);
    return RGB(red, green, blue);
}

int32_t CaptionWidth(HDC dc, const C_StringU& caption)
{
    RECT rect{0, 0, 0, 0};
    DrawText(dc, caption.GetText(), caption.GetLength(), &rect, DT_SINGLELINE | DT_CALCRECT);
    return rect.right;
}

int32_t Width(const RECT& rect)
{
    return rect.right - rect.left;
}
int32_t Height(const RECT& rect)
{
    return rect.bottom - rect.top;
}

} // namespace

struct C_Gui_Button::S_Painting
{
    HDC dc;
    RECT rect;
    S_ButtonLook look;
    COLORREF back;     // fills the background, and the ring inside the frame
    COLORREF ring = 0; // colour between the frame and the two tones
    bool isEnabled;
    bool isPressed;
    bool hasFocus;
    bool hasDisabledBack; // the disabled background has its own colour; the caption then has no highlight
    int32_t shift = 0;    // moves a drop-down button's content to the right of its line
};

BOOL C_Gui_Button::Create(const WCHAR* caption, DWORD style, const RECT& rect, CWnd* parent, int id)
{
    return CButton::Create(caption, (style & ~BS_TYPEMASK) | BS_OWNERDRAW, rect, parent, id);
}

C_StringU C_Gui_Button::GetCaption() const
{
    return C_StringU(std::u16string_view(WindowText(m_hWnd)));
}

SIZE C_Gui_Button::GetImageSize() const
{
    const bool asIcon = GetLook().imagePlace == ImagePlace::WithCaption;
    const C_GDIImage* image = GetButtonImage(false, false);
    if (!image)
        return {0, 0};
    return asIcon ? SIZE{kIcon, kIcon} : SIZE{image->GetWidth(), image->GetHeight()};
}

void C_Gui_Button::DrawItem(DRAWITEMSTRUCT* item)
{
    mbCaptionCut = false;
    S_Painting painting{.dc = item->hDC, .rect = item->rcItem, .look = GetLook()};
    const S_ButtonLook& look = painting.look;
    painting.isEnabled = IsWindowEnabled();
    painting.isPressed = item->itemState & ODS_SELECTED && !t_SnapshotRendering;
    painting.hasFocus = item->itemState & ODS_FOCUS && !t_SnapshotRendering;
    painting.hasDisabledBack = !painting.isEnabled && look.disabledBack != S_ButtonLook::kNotSet &&
                               look.disabledBack != GetSysColor(COLOR_BTNFACE);
    // Without a font of its own, the button has the window's, which is selected already.
    const HGDIOBJ former = look.font ? SelectObject(painting.dc, look.font) : 0;
    SetBkMode(painting.dc, TRANSPARENT);

    PaintBackground(painting);
    if (look.imagePlace == ImagePlace::WithCaption)
        PaintCaption(painting);
    else
        PaintImageAndCaption(painting);
    PaintFrame(painting);
    PaintFocus(painting);
    if (former)
        SelectObject(painting.dc, former);
}

// --- Background and frame -------------------------------------------------------------------------------------------

void C_Gui_Button::PaintBackground(S_Painting& painting) const
{
    const S_ButtonLook& look = painting.look;
    COLORREF back = painting.hasDisabledBack ? look.disabledBack : look.back;
    if (look.isTwoTone) {
        COLORREF lower = painting.hasDisabledBack ? look.disabledBack : look.lower;
        painting.ring = BrightenColor(look.back, 16);
        if (painting.isPressed) {
            back = Pressed(back);
            lower = Pressed(lower);
        }
        RECT below = painting.rect;
        below.top += (Height(painting.rect) - 2) / 2 + 1;
        FillSolid(painting.dc, painting.rect, back);
        FillSolid(painting.dc, below, lower);
        painting.back = back;
        return;
    }
    if (look.hasFrame && look.frame != kSystemEdge) {
        if (look.isDropDown) {
            back = painting.isEnabled ? BrightenColor(look.frame, 100) : GetSysColor(COLOR_BTNFACE);
            painting.shift = 1;
        } else if (painting.isPressed) {
            back = BrightenColor(look.frame, 75);
        }
    }
    FillSolid(painting.dc, painting.rect, back);
    painting.back = back;
}

void C_Gui_Button::PaintFrame(const S_Painting& painting) const
{
    const S_ButtonLook& look = painting.look;
    const HDC dc = painting.dc;
    const int32_t x = painting.rect.left;
    const int32_t y = painting.rect.top;
    const int32_t width = Width(painting.rect);
    const int32_t height = Height(painting.rect);
    if (look.hasEdgeFrame) {
        DrawEdgeRect(dc, x, y, width, height, !painting.isPressed);
    } else if (!look.hasFrame) {
        return;
    } else if (look.frame == kSystemEdge) {
        Draw3DBorder(dc, x, y, width, height, look.frame, painting.back, !painting.isPressed, 0);
    } else if (look.isDropDown) {
        if (!look.hidesDropDownLine)
            FillSolid(dc, x, y, 1, height, look.frame);
    } else if (look.isTwoTone) {
        DrawRoundedBorder(dc, x, y, width, height, look.frame, painting.ring, look.around, look.frameSides);
    } else {
        Draw3DBorder(dc, x, y, width, height, look.frame, painting.back, false, look.frameSides);
    }
}

void C_Gui_Button::PaintFocus(const S_Painting& painting) const
{
    if (!painting.hasFocus || painting.look.hidesFocusRect)
        return;
    constexpr WidgetLength kInsideFrame{3}, kInset{2};
    const int32_t inset = painting.look.hasEdgeFrame || painting.look.hasFrame ? kInsideFrame : kInset;
    RECT rect = painting.rect;
    InflateRect(&rect, -inset, -inset);
    rect.right += 2 * painting.shift;
    SetBkColor(painting.dc, 0xFFFFFF);
    SetTextColor(painting.dc, 0);
    if (Width(rect) > 0 && Height(rect) > 0)
        DrawFocusRect(painting.dc, &rect);
}

// --- Content --------------------------------------------------------------------------------------------------------

void C_Gui_Button::PaintCaption(const S_Painting& painting)
{
    const S_ButtonLook& look = painting.look;
    const POINT offset = look.contentOffset;
    RECT area = painting.rect;
    if (look.usesEllipsis && (look.hasEdgeFrame || look.hasFrame))
        InflateRect(&area, -2, -2);
    const C_StringU caption = GetCaption();
    C_GDIImage* image = GetButtonImage(!caption.IsEmpty(), !painting.isEnabled);
    if (caption.IsEmpty()) {
        if (image)
            image->Draw(painting.dc, area.left + (Width(area) - image->GetWidth()) / 2 + offset.x + painting.shift,
                        area.top + (Height(area) - image->GetHeight()) / 2 + offset.y);
        return;
    }

    constexpr WidgetLength kBesideCaption{4};
    constexpr WidgetLength kIconRoom{10}; // half the width of the icon with its gap
    const int32_t width = CaptionWidth(painting.dc, caption);
    const bool isTooLong = width > Width(area) - (image ? 2 * kIconRoom : 0);
    if (isTooLong && !look.usesEllipsis)
        InflateRect(&area, -kBesideCaption, 0); // keeps the caption off the frame
    RECT rect = area;
    OffsetRect(&rect, offset.x, offset.y);
    if (image) {
        const int32_t x = isTooLong ? area.left : area.left + (Width(area) - width) / 2 - kIconRoom;
        image->Draw(painting.dc, x + offset.x, area.top + Height(area) / 2 - kIcon / 2 + offset.y);
        rect.left += isTooLong ? 2 * kIconRoom : kIconRoom;
        rect.right = isTooLong ? area.right : rect.right + kIconRoom;
    }
    DrawCaption(painting, caption, rect, DT_CENTER | DT_VCENTER);
}

void C_Gui_Button::PaintImageAndCaption(const S_Painting& painting)
{
    const S_ButtonLook& look = painting.look;
    constexpr WidgetLength kInsideFrame{4}, kInset{2}, kCaptionRise{2};
    const int32_t inset = look.hasFrame || look.hasEdgeFrame ? kInsideFrame : kInset;
    RECT rect = painting.rect;
    rect.left += inset + look.padding.left;
    rect.top += inset + look.padding.top;
    rect.right -= inset + look.padding.right;
    rect.bottom -= inset + look.padding.bottom;

    if (C_GDIImage* image = GetButtonImage(false, !painting.isEnabled))
        PaintImage(painting, *image, rect);
    const C_StringU caption = GetCaption();
    if (caption.IsEmpty() || Width(rect) <= 0 || Height(rect) <= 0)
        return;
    const bool isStacked = look.imagePlace == ImagePlace::Above || look.imagePlace == ImagePlace::Below;
    static constexpr UINT kStacked[] = {DT_CENTER, DT_CENTER | DT_VCENTER, DT_CENTER | DT_BOTTOM};
    static constexpr UINT kBeside[] = {DT_VCENTER, DT_CENTER | DT_VCENTER, DT_RIGHT | DT_VCENTER};
    UINT format = (isStacked ? kStacked : kBeside)[static_cast<size_t>(look.alignment)];
    rect.top -= kCaptionRise;
    DrawCaption(painting, caption, rect, format);
}

void C_Gui_Button::PaintImage(const S_Painting& painting, C_GDIImage& image, RECT& room)
{
    const int32_t width = image.GetWidth();
    const int32_t height = image.GetHeight();
    POINT place{room.left + (Width(room) - width) / 2, room.top + (Height(room) - height) / 2};
    switch (painting.look.imagePlace) {
    case ImagePlace::Above:
        place.y = room.top;
        room.top += height + kImageGap;
        break;
    case ImagePlace::Below:
        place.y = room.bottom - height;
        room.bottom -= height + kImageGap;
        break;
    case ImagePlace::Right:
        place.x = room.right - width;
        room.right -= width + kImageGap;
        break;
    default:
        place.x = room.left;
        room.left += width + kImageGap;
        break;
    }
    image.Draw(painting.dc, place.x, place.y);
}

void C_Gui_Button::DrawCaption(const S_Painting& painting, const C_StringU& caption, RECT rect, UINT format)
{
    const S_ButtonLook& look = painting.look;
    format |= DT_SINGLELINE;
    // A caption that is too long is aligned left, so that its beginning can be read.
    if (format & (DT_CENTER | DT_RIGHT) && CaptionWidth(painting.dc, caption) > Width(rect))
        format &= ~static_cast<UINT>(DT_CENTER | DT_RIGHT);
    if (look.usesEllipsis)
        format |= DT_END_ELLIPSIS | DT_MODIFYSTRING;
    const auto draw = [&](COLORREF colour, int32_t shift) {
        constexpr size_t kDots = 4; // three dots and the terminating zero
        std::u16string text(caption.GetView());
        text.resize(text.size() + kDots);
        SetTextColor(painting.dc, colour);
        RECT place = rect;
        OffsetRect(&place, shift, shift);
        DrawText(painting.dc, text.data(), caption.GetLength(), &place, format);
        mbCaptionCut = std::u16string_view(text.c_str()) != caption.GetView();
    };
    if (!painting.isEnabled && !painting.hasDisabledBack && look.disabledFore == S_ButtonLook::kDisabledText)
        draw(GetSysColor(COLOR_BTNHIGHLIGHT), 1);
    draw(painting.isEnabled ? look.fore : look.disabledFore, 0);
}

} // namespace client
