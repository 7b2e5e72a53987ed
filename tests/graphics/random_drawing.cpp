// Frames, colours and texts with random measures, surfaces in memory, and pictures of random windows.
#include "tests/graphics/painted_sheet.h"
#include "tests/graphics/random_pictures.h"

#include "base/records/buffer.h"
#include "graphics/decoders/system_images.h"
#include "graphics/drawing/colour_words.h"
#include "graphics/drawing/fonts.h"
#include "graphics/drawing/offscreen.h"
#include "graphics/drawing/snapshot.h"
#include "graphics/gdi/gdi_image.h"
#include "graphics/values/colours.h"

#include "platform/controls/controls.h"
#include "platform/framework/wnd.h"
#include "platform/testing/screen.h"

#include <gtest/gtest.h>

namespace client::random_drawing {
namespace {

COLORREF AnyColour(Dice& dice)
{
    return dice.Pick(std::initializer_list<COLORREF>{0, 0xFFFFFF, 0x804020, 0x2040C0, 0x90D0F0, 0xC0C0C0, 0x808080});
}

// --- Frames ---

struct S_Frame
{
    int32_t x, y, width, height;
    COLORREF colour, inner, corner;
    uint32_t sides;
    bool yes;
    RECT GetRect() const { return {x, y, x + width, y + height}; }
};

std::string DrawFrames(Dice& dice)
{
    using Drawing = void (*)(HDC, const S_Frame&);
    static constexpr Drawing kDrawings[] = {
        [](HDC dc, const S_Frame& f) { FillSolid(dc, f.GetRect(), f.colour); },
        [](HDC dc, const S_Frame& f) { FillVerticalGradient(dc, f.x, f.y, f.width, f.height, f.colour, f.inner); },
        [](HDC dc, const S_Frame& f) { SetPixelOpaque(dc, f.x, f.y, f.colour); },
        [](HDC dc, const S_Frame& f) { DrawRectFrame(dc, f.x, f.y, f.width, f.height, f.colour); },
        [](HDC dc, const S_Frame& f) { DrawRectFrameFromRect(dc, f.GetRect(), f.colour); },
        [](HDC dc, const S_Frame& f) {
            const GdiObjectOwner brush(CreateSolidBrush(f.colour));
            FillFrameWithBrush(dc, f.x, f.y, f.width, f.height, brush.Get(), f.yes ? 1 : 3);
        },
        [](HDC dc, const S_Frame& f) { DrawFocusCorner(dc, f.x, f.y, f.yes, f.colour); },
        [](HDC dc, const S_Frame& f) { DrawTwoPenFrame(dc, f.x, f.y, f.width, f.height); },
        [](HDC dc, const S_Frame& f) { DrawEdgeRect(dc, f.x, f.y, f.width, f.height, f.yes); },
        [](HDC dc, const S_Frame& f) { DrawClientEdge(dc, f.GetRect()); },
        [](HDC dc, const S_Frame& f) {
            Draw3DBorder(dc, f.x, f.y, f.width, f.height, f.colour, f.inner, f.yes, f.sides);
        },
        [](HDC dc, const S_Frame& f) { Draw3DBorderInRect(f.GetRect(), dc, f.colour, f.inner, f.sides); },
        [](HDC dc, const S_Frame& f) {
            DrawRoundedBorder(dc, f.x, f.y, f.width, f.height, f.colour, f.inner, f.corner, f.sides);
        },
        [](HDC dc, const S_Frame& f) { Draw3DEdgeLines(dc, f.x, f.y, f.width, f.height, f.colour, f.inner, f.sides); },
        [](HDC dc, const S_Frame& f) {
            const GdiObjectOwner frame(CreateSolidBrush(f.colour)), inner(CreateSolidBrush(f.inner));
            DrawBrushFrame(dc, f.x, f.y, f.width, f.height, f.yes ? frame.Get() : 0, f.corner ? inner.Get() : 0,
                           f.sides);
        },
    };
    S_Frame frame{dice.UpTo(15),   dice.UpTo(10),   dice.Between(0, 24), dice.Between(0, 18),
                  AnyColour(dice), AnyColour(dice), AnyColour(dice),     0,
                  dice.OneIn(2)};
    if (dice.OneIn(4))
        frame.colour = kSystemEdge;
    if (dice.OneIn(2))
        frame.sides = static_cast<uint32_t>(dice.UpTo(16)) << 4;
    const int drawing = dice.UpTo(std::size(kDrawings));
    C_PaintedSheet sheet;
    kDrawings[drawing](sheet, frame);
    return ShownAll(drawing, frame.x, frame.y, frame.width, frame.height, frame.sides, frame.yes, sheet.Digest());
}

// --- Colours ---

std::string CalculateColours(Dice& dice)
{
    const COLORREF colour = dice.OneIn(3) ? AnyColour(dice) : dice.NextSeed() & 0xFFFFFF;
    const auto red = GetRValue(colour), green = GetGValue(colour), blue = GetBValue(colour);
    const int32_t amount = dice.Between(-255, 255);
    float hue = 0, saturation = 0, value = 0, angle = 0, strength = 0, lightness = 0;
    ColorRgbToHsv(red, green, blue, hue, saturation, value);
    ColorRgbToHsl(red, green, blue, angle, strength, lightness);
    const auto rounded = [](float number) { return static_cast<int32_t>(number * 1000 + (number < 0 ? -0.5F : 0.5F)); };
    uint8_t back[6] = {1, 2, 3, 4, 5, 6};
    const float turned = hue + static_cast<float>(dice.UpTo(4));
    ColorHsvToRgb(turned, saturation, value, back[0], back[1], back[2]);
    ColorHslToRgb(static_cast<float>(dice.UpTo(361)), strength, lightness, back[3], back[4], back[5]);
    constexpr COLORREF kWords[] = {kColourNotSet, 0xFFFFFFFF, 0xFD000005, 0xFD00000F,
                                   0xFD000012,    0xFD0000FF, 0x00102030, 0x05};
    const COLORREF word = dice.Pick(kWords), fallback = dice.Pick(kWords);
    S_ColourMatrix matrix;
    ColourMatrixSetIdentity(matrix);
    matrix.m[static_cast<size_t>(dice.UpTo(3))][static_cast<size_t>(dice.UpTo(3))] = dice.UpTo(3);
    ColourMatrixTranslate(matrix, amount, 5, -5);
    uint8_t pixels[8] = {red, green, blue, 77, 10, 20, 250, 99};
    ColourMatrixApply(matrix, pixels, 2, dice.OneIn(2) ? 3 : 4);
    return ShownAll(colour, amount, ShadeColor(colour, amount), ThemeShadeDark(colour), ThemeShadeSoft(colour),
                    ThemeShadeDeep(colour), ContrastColor(colour), BrightenColor(colour, amount), rounded(hue),
                    rounded(saturation), rounded(value), rounded(angle), rounded(strength), rounded(lightness),
                    DigestOf(back, sizeof back), word, ResolveColorWord(word, fallback, dice.OneIn(2)),
                    DigestOf(pixels, sizeof pixels));
}

// --- Texts ---

std::string DrawTexts(Dice& dice)
{
    C_Font font = C_Font::FromText(
        dice.Pick(std::initializer_list<const char*>{"Arial 8", "Arial 12B", "Arial 9IU", "Arial", "Arial 7T"}));
    const C_StringU text(std::u16string_view(
        Mix(dice, {u"Order", u" ", u"   x", u"\n", u"\r\n", u"\t", u"&", u"\u00E4", u"long words"}, 9)));
    constexpr UINT kFormats[] = {0,
                                 DT_SINGLELINE,
                                 DT_WORDBREAK,
                                 DT_CALCRECT,
                                 DT_CENTER,
                                 DT_RIGHT,
                                 DT_SINGLELINE | DT_VCENTER,
                                 DT_WORDBREAK | DT_BOTTOM,
                                 DT_WORDBREAK | DT_VCENTER,
                                 DT_WORDBREAK | DT_CALCRECT};
    const UINT format = dice.Pick(kFormats) | (dice.OneIn(2) ? DT_NOPREFIX : 0);
    const bool trims = dice.OneIn(2);
    const RECT room{dice.UpTo(9), dice.UpTo(9), dice.Between(5, 118), dice.Between(10, 78)};
    RECT plain = room, aligned = room;
    C_PaintedSheet first(120, 80), second(120, 80), third(120, 80);
    for (C_PaintedSheet* sheet : {&first, &second, &third})
        SelectObject(*sheet, dice.OneIn(4) ? font.GetBoldToggledFont() : font.GetFont());
    const int32_t height = DrawTextEx(text, first, plain, format, trims);
    const int32_t alignedHeight = DrawTextAligned(text, second, aligned, format & ~DT_CALCRECT);
    const SIZE drawn = DrawTextInRect(third, font.GetFont(), text, format, trims);
    const SIZE block = MeasureTextBlock(text, font.GetFont(), room.right, static_cast<TextLines>(dice.UpTo(3)));
    const UINT alignment = dice.Pick(std::initializer_list<UINT>{DT_LEFT, DT_CENTER, DT_RIGHT, DT_VCENTER, DT_BOTTOM});
    const int32_t slot = dice.OneIn(2) ? 0 : 16;
    return ShownAll(text.GetView(), format, trims, height, plain.right, plain.bottom, alignedHeight, aligned.top,
                    aligned.bottom, drawn.cx, drawn.cy, block.cx, block.cy, GetFontHeight(font.GetFont()),
                    MeasureTextWidth(text, font.GetFont()), MeasureTextExtent(text, first),
                    ComputeAlignedOffset(room.left, room.right, alignment, slot, 13), first.Digest(), second.Digest(),
                    third.Digest());
}

// --- Pictures of windows ---

class C_Part : public CWnd, public C_Gui__SnapshotEle
{
public:
    C_Part(Dice& dice, CWnd* parent, const RECT& rect, DWORD style)
        : mColour(AnyColour(dice))
        , mOption(dice.UpTo(8))
    {
        mbSkipInSnapshot = dice.OneIn(8);
        CreateEx(dice.OneIn(3) ? WS_EX_CLIENTEDGE : 0, nullptr, u"",
                 style | (parent ? WS_CHILD | WS_CLIPSIBLINGS : WS_POPUP), rect, parent, 1);
    }

private:
    void OnPaint() override
    {
        CPaintDC dc(this);
        FillSolid(dc, 2, 3, 10, 5, mColour);
    }
    BOOL OnEraseBkgnd(CDC* dc) override
    {
        FillSolid(dc->m_hDC, ClientRect(), 0xF0E0D0);
        return TRUE;
    }
    void BeforeSnapshotPaint(HDC dc) override { SetPixelOpaque(dc, 1, 1, 0xFF); }
    void AfterSnapshotPaint(HDC dc) override { SetPixelOpaque(dc, 4, 4, 0xFF00); }
    bool PaintIntoSnapshot(HDC dc) override
    {
        if (mOption == 1)
            FillSolid(dc, 5, 5, 9, 9, mColour);
        return mOption == 1;
    }
    bool DrawSnapshotFrame(HDC dc, const RECT& rect) override
    {
        if (mOption == 2)
            DrawRectFrameFromRect(dc, rect, mColour);
        return mOption == 2;
    }
    COLORREF GetSnapshotBackColor() const override { return mOption == 3 || mOption == 1 ? 0xC0FFC0 : kNoFill; }
    bool ChildrenTopFirst() const override { return mOption == 4; }
    bool IsChildInSnapshot(HWND child) const override
    {
        return mOption != 5 || !(platform::GetWindowLongPtr(child, GWL_STYLE) & WS_BORDER);
    }

    const COLORREF mColour;
    const int mOption;
};

std::string TakeSnapshots(Dice& dice)
{
    RegisterControls();
    C_Part form(dice, nullptr, {50, 60, 170, 140}, dice.OneIn(2) ? WS_VISIBLE : 0);
    std::vector<std::unique_ptr<C_Part>> parts;
    for (int count = dice.UpTo(6); count > 0; --count) {
        constexpr DWORD kStyles[] = {WS_VISIBLE,
                                     WS_VISIBLE,
                                     WS_VISIBLE | WS_BORDER,
                                     WS_VISIBLE | WS_VSCROLL,
                                     WS_VISIBLE | WS_HSCROLL | WS_VSCROLL,
                                     0};
        CWnd* const parent = parts.empty() || dice.OneIn(2) ? &form : static_cast<CWnd*>(parts.back().get());
        const int x = dice.Between(-5, 80), y = dice.Between(-5, 50);
        const RECT rect{x, y, x + dice.Between(5, 70), y + dice.Between(5, 50)};
        const DWORD style = dice.Pick(kStyles);
        parts.push_back(std::make_unique<C_Part>(dice, parent, rect, style));
    }
    const auto area = dice.OneIn(2) ? C_Gui__Snapshot::Area::Client : C_Gui__Snapshot::Area::Window;
    C_Gui__Snapshot picture(form, area);
    if (!parts.empty() && dice.OneIn(4))
        picture.StopBelow(*parts.back());
    if (dice.OneIn(3)) {
        C_GDIImage image;
        image.CreateEmpty(9, 7, 0x80FF2010, PixelFormat32bppARGB);
        const int x = dice.UpTo(60);
        picture.AddImage(image.ToGdiplusBitmap(), x, dice.UpTo(60));
    }
    C_Gui__SnapshotEle::RenderTree(form, picture);
    const C_BitmapValue value = picture.ToBitmapValue();
    return ShownAll(parts.size(), static_cast<int>(area), value.IsEmpty() ? "empty" : Describe(*value.GetImage()));
}

// --- Surfaces in memory ---

void PaintOnOwnSurface(Dice& dice, const CWnd&, HDC dc)
{
    C_OffscreenDC surface;
    const int width = dice.Between(0, 60), height = dice.Between(0, 40);
    surface.CreateDrawingSurface(width, height);
    surface.Fill(0x90D0F0);
    FillSolid(surface, 2, 3, 10, height, AnyColour(dice));
    if (dice.OneIn(2))
        surface.EnsureSize(dice.Between(0, 70), height);
    surface.ReplaceColour(0x90D0F0, AnyColour(dice));
    BlitExcludingChildWindows(surface, dc, surface.GetWidth(), surface.GetHeight());
}

void PaintInPlaceOfWindow(Dice& dice, const CWnd&, HDC dc)
{
    const RECT part{dice.UpTo(9), dice.UpTo(9), dice.Between(10, 60), dice.Between(10, 40)};
    C_OffscreenDC surface;
    const bool isPart = dice.OneIn(2), copiesScreen = dice.OneIn(2);
    surface.BeginPaint(dc, isPart ? &part : nullptr, copiesScreen);
    if (!copiesScreen)
        surface.Fill(AnyColour(dice));
    FillSolid(surface, 5, 6, 20, 7, AnyColour(dice));
}

void PaintOnSurfaceOfThread(Dice& dice, const CWnd& window, HDC dc)
{
    const bool copiesScreen = dice.OneIn(2);
    C_OffscreenDC& surface = GetThreadOffscreenDC(window.m_hWnd, AnyColour(dice), copiesScreen);
    FillSolid(surface, 5, 6, 20, 7, AnyColour(dice));
    BlitThreadSurface(dc, dice.Between(10, 90), 50);
}

std::string PaintOffScreen(Dice& dice)
{
    constexpr void (*kPaintings[])(Dice&, const CWnd&, HDC) = {PaintOnOwnSurface, PaintInPlaceOfWindow,
                                                               PaintOnSurfaceOfThread, PaintOnSurfaceOfThread};
    RegisterControls();
    const OffscreenLevel level; // else the thread has the surface of the test before
    C_Part window(dice, nullptr, {20, 30, 110, 90}, WS_VISIBLE);
    const C_Part child(dice, &window, {3, 3, 20, 15}, WS_VISIBLE);
    std::string story;
    for (int i = 0; i < 4; ++i) {
        const int width = dice.Between(10, 90);
        window.SetWindowPos(0, 20, 30, width, dice.Between(10, 60), SWP_NOZORDER);
        Screen().Wait(dice.OneIn(3) ? 11000 : 100); // a surface that is too large for long becomes smaller
        const HDC dc = GetDC(window.m_hWnd);
        const int painting = dice.UpTo(std::size(kPaintings));
        kPaintings[painting](dice, window, dc);
        ReleaseDC(window.m_hWnd, dc);
        const std::vector<uint32_t> pixels = Screen().Pixels(window.m_hWnd);
        story += ShownAll(" " + std::to_string(painting), width, DigestOf(pixels.data(), 4 * pixels.size()),
                          GetThreadOffscreenDC(window.m_hWnd, 0).GetWidth());
    }
    return story;
}

constexpr S_RandomRow kDrawings[] = {{"frames", DrawFrames},
                                     {"colours", CalculateColours},
                                     {"drawn texts", DrawTexts},
                                     {"snapshots", TakeSnapshots},
                                     {"surfaces", PaintOffScreen}};

TEST(RandomDrawing, LooksAsBefore)
{
    const TestStage stage(true);
    ExpectRows("graphics/outcomes.txt", kDrawings, 300);
}

} // namespace
} // namespace client::random_drawing
