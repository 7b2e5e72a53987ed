// How menu bars look.

#include "gui/menu_bar.h"

#include "gui/lengths.h"
#include "gui/thread_resources.h"

#include "graphics/drawing/colour_words.h"
#include "graphics/drawing/frames.h"
#include "graphics/gdi/snapshot_flag.h"
#include "graphics/values/colours.h"
#include "platform/system/system_values.h"

namespace client {

namespace {

// Marks an entry as not given: Change leaves such an entry alone, and DrawFace takes it as having
// no frame colour. With its top byte set it differs from white, which is 0xFFFFFF.
constexpr COLORREF kNoColour = 0xFFFFFFFF;
constexpr COLORREF kDisabledMenuText = 0x8D8D8D;
constexpr COLORREF kSelection = 0xB3E9FD;

COLORREF WithLightness(COLORREF colour, float lightness)
{
    float hue, saturation, former;
    uint8_t red, green, blue;
    ColorRgbToHsl(GetRValue(colour), GetGValue(colour), GetBValue(colour), hue, saturation, former);
    ColorHslToRgb(hue, saturation, lightness, red, green, blue);
    return RGB(red, green, blue);
}

COLORREF HotShade(COLORREF colour)
{
    return ShadeColor(ShadeColor(colour, -3), 10);
}

// Derives all menu colours but the text from one background. Its lightness is replaced by 0.97, so
// even a dark bar gets almost white menus, while the image column keeps the background itself.
S_MenuPalette MenusOn(COLORREF text, COLORREF background)
{
    S_MenuPalette menus;
    menus.imageColumn = background;
    menus.checkFill = ThemeShadeSoft(background);
    menus.checkFrame = ThemeShadeDeep(background);
    menus.text = text;
    menus.disabledText = kDisabledMenuText;
    menus.background = WithLightness(background, 0.97f);
    menus.selectedFill = menus.selectedFrame = kSelection;
    menus.separator = ThemeShadeDark(background);
    return menus;
}

// Four columns on the right of the rectangle, each lighter than the one before.
void DrawShadow(HDC dc, const RECT& rect)
{
    constexpr int32_t kColumns = 4;
    constexpr int32_t kFadeIn = 4; // rows
    for (int32_t i = 1; i <= kColumns; ++i) {
        // i = 1 is the outermost column, at rect.right + 3, and i = 4 touches the rectangle, at
        // rect.right.
        const int32_t x = rect.right + kColumns - i;
        for (int32_t y = rect.top + kFadeIn; y <= rect.bottom; ++y) {
            const int32_t row = y - rect.top;
            // Full strength is 255 - 30 * i, so 225 outside and 135 next to the rectangle. Rows 4
            // to 7 lead up to it: with i = 4 they give 231, 207, 183 and 159 before row 8 has 135.
            const int32_t light = row < 2 * kFadeIn ? 255 + (kFadeIn - 1 - row) * i * 6 : 255 - 30 * i;
            // The shadow scales what is already on the dc, so the background must have been
            // painted before.
            const COLORREF colour = GetPixel(dc, x, y);
            const auto darker = [light](BYTE channel) { return static_cast<BYTE>(channel * light / 255); };
            SetPixelV(dc, x, y, RGB(darker(GetRValue(colour)), darker(GetGValue(colour)), darker(GetBValue(colour))));
        }
    }
}

} // namespace

// --- Colours --------------------------------------------------------------------------------------------------------

S_MenuBarColours::S_MenuBarColours()
    : text(GetSysColor(COLOR_BTNTEXT))
    , background(GetSysColor(COLOR_BTNFACE))
    , lowerBackground(background)
{
}

S_MenuBarColours S_MenuBarColours::Light(COLORREF text, COLORREF background)
{
    S_MenuBarColours colours;
    colours.scheme = kLight;
    colours.text = text;
    colours.background = colours.lowerBackground = background;
    // Blue is the highest of the three bytes in a COLORREF: this is red 0xD5, green 0xE7 and blue
    // 0xF8, a light blue.
    colours.hot = colours.lowerHot = 0xF8E7D5;
    colours.frame = 0xE8B17A;
    colours.open = 0xEBEEF0;
    colours.menus = MenusOn(text, background);
    return colours;
}

S_MenuBarColours S_MenuBarColours::Flat(COLORREF text, COLORREF background)
{
    S_MenuBarColours colours;
    colours.scheme = kFlat;
    colours.text = text;
    colours.background = background;
    // Must be set before lowerHot and the menus, which are both derived from it.
    colours.lowerBackground = ShadeColor(background, -6);
    colours.hot = HotShade(background);
    colours.lowerHot = HotShade(colours.lowerBackground);
    colours.frame = colours.rowLine;
    colours.open = 0xEBEEF0;
    colours.menus = MenusOn(text, colours.lowerBackground);
    return colours;
}

// Applies the seven colours in order, and a later index refines what an earlier one set: index 4
// gives the selection's fill and frame one colour, then index 5 may replace the frame alone.
void S_MenuBarColours::Change(std::span<const COLORREF, 7> colours)
{
    const auto take = [&colours](size_t index, std::initializer_list<COLORREF*> entries) {
        const bool isGiven = colours[index] != kNoColour && colours[index] != kColourNotSet;
        for (COLORREF* entry : entries)
            *entry = isGiven ? colours[index] : *entry;
        return isGiven;
    };
    // The lower hot colour follows the lower background, except in the light scheme, where hot and
    // lowerHot go with the selection at index 4.
    if (take(0, {&lowerBackground}) && scheme != kLight)
        lowerHot = HotShade(lowerBackground);
    take(1, {&disabledText, &menus.disabledText});
    take(2, {&menus.background});
    take(3, {&menus.imageColumn, &menus.checkFill, &menus.checkFrame});
    if (take(4, {&menus.selectedFill, &menus.selectedFrame}) && scheme == kLight) {
        hot = lowerHot = colours[4];
        frame = ShadeColor(colours[4], -40);
    }
    take(5, {&menus.selectedFrame});
    // Derived anew even when no background was given, and before index 6, whose colour would
    // otherwise be overwritten.
    menus.separator = ThemeShadeDark(menus.background);
    take(6, {&menus.separator});
}

void C_Gui__MenuBar::SetColours(const S_MenuBarColours& colours)
{
    // Compared before the assignment, which makes the two schemes equal. Another scheme needs a
    // new layout, while the same one only has to be painted again.
    const bool isNewScheme = mColours.scheme != colours.scheme;
    mColours = colours;
    if (isNewScheme)
        RecalcLayout();
    else if (m_hWnd)
        Invalidate();
}

// --- Painting -------------------------------------------------------------------------------------------------------

void C_Gui__MenuBar::OnPaint()
{
    CPaintDC dc(this);
    const RECT client = ClientRect();
    FillSolid(dc, client, mColours.background);
    for (int32_t row = 0; mColours.scheme == S_MenuBarColours::kFlat && row < mRowCount; ++row) {
        const int32_t top = row * GetRowHeight();
        // The height is the difference of two scaled lengths, so the band ends exactly where the
        // line below it begins, whatever the rounding: if 10 became 13 and 20 became 25, it would
        // be 12 high, not 13.
        FillSolid(dc, 0, top + ScaleWidgetSize(10), client.right, ScaleWidgetSize(20) - ScaleWidgetSize(10),
                  mColours.lowerBackground);
        FillSolid(dc, 0, top + ScaleWidgetSize(20), client.right, 1, mColours.rowLine);
    }
    const HGDIOBJ former = SelectObject(dc, GetMenuFont());
    SetBkMode(dc, TRANSPARENT);
    for (int32_t i = 0; i < GetCount(); ++i)
        DrawEntry(dc, i);
    SelectObject(dc, former);
}

void C_Gui__MenuBar::DrawEntry(HDC dc, int32_t index) const
{
    const C_SAMBButton& entry = At(index);
    // The open entry and another one that is hot can both have a face. Disabled entries have none,
    // and neither does a snapshot.
    if ((index == mOpen || index == mHot) && !entry.isDisabled && !t_SnapshotRendering)
        DrawFace(dc, entry.rect, index == mOpen);
    SetTextColor(dc, entry.isDisabled || !IsWindowEnabled() ? mColours.disabledText : mColours.text);
    // The letters to press are underlined once the user is in the menus.
    const C_StringU& text = mOpen >= 0 ? entry.fullCaption : entry.caption;
    RECT place{entry.rect.left + ScaleWidgetSize(6), entry.rect.top + ScaleWidgetSize(2), entry.rect.right,
               entry.rect.bottom};
    // While a menu is open, "&" underlines the letter behind it; otherwise DT_NOPREFIX draws it as
    // an ordinary character. DT_NOCLIP lets a long caption pass the edge of `place`.
    DrawText(dc, text.GetText(), text.GetLength(), &place, DT_NOCLIP | DT_SINGLELINE | (mOpen >= 0 ? 0 : DT_NOPREFIX));
}

void C_Gui__MenuBar::DrawFace(HDC dc, const RECT& rect, bool isOpen) const
{
    constexpr WidgetLength kUpperHalf{9};
    constexpr COLORREF kOutline = 0x707070;
    const int32_t width = rect.right - rect.left;
    const int32_t height = rect.bottom - rect.top;
    const bool hasShadow = isOpen && !mbKeyboardMode;
    switch (mColours.scheme) {
    case S_MenuBarColours::kFlat:
        FillSolid(dc, rect.left, rect.top, width, kUpperHalf, mColours.hot);
        FillSolid(dc, rect.left, rect.top + kUpperHalf, width, height - kUpperHalf, mColours.lowerHot);
        DrawRoundedBorder(dc, rect.left, rect.top, width, height + 1, mColours.frame, mColours.background,
                          mColours.background, 0);
        break;
    case S_MenuBarColours::kLight:
        FillSolid(dc, rect, mColours.hot);
        DrawRectFrameFromRect(dc, rect, mColours.frame);
        // Leaves before the shadow, which the light scheme does not have.
        return;
    default:
        FillSolid(dc, rect, isOpen ? mColours.open : mColours.hot);
        if (isOpen)
            DrawRectFrame(dc, rect.left, rect.top, width, height + 1, kOutline); // the open menu covers the lower line
        else if (mColours.frame == kNoColour || mColours.frame == kColourNotSet)
            Draw3DEdgeLines(dc, rect.left, rect.top, width, height, kNoColour, mColours.background, 0);
        else
            DrawRectFrameFromRect(dc, rect, mColours.frame);
        break;
    }
    if (hasShadow)
        DrawShadow(dc, rect);
}

} // namespace client
