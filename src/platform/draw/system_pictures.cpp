// The system's own icons and cursors, drawn with shapes.
#include "platform/draw/flat.h"
#include "platform/draw/icons.h"

#include <iterator>

namespace platform {

namespace {

constexpr int kCanvasSize = 32;

// A picture that is drawn with the flat calls.
class Canvas
{
public:
    Canvas()
    {
        GdipCreateBitmapFromScan0(kCanvasSize, kCanvasSize, 0, PixelFormat32bppARGB, nullptr, &mImage);
        GdipGetImageGraphicsContext(mImage, &mGraphics);
        GdipSetSmoothingMode(mGraphics, SmoothingModeAntiAlias);
        GdipSetPixelOffsetMode(mGraphics, PixelOffsetModeHalf);
    }
    ~Canvas()
    {
        GdipDeleteGraphics(mGraphics);
        GdipDisposeImage(mImage);
    }
    Canvas(const Canvas&) = delete;
    Canvas& operator=(const Canvas&) = delete;

    void Disc(ARGB colour, float left, float top, float size)
    {
        Fill(colour, [&](GpBrush* brush) { GdipFillEllipse(mGraphics, brush, left, top, size, size); });
    }
    void Box(ARGB colour, float left, float top, float width, float height)
    {
        Fill(colour, [&](GpBrush* brush) { GdipFillRectangle(mGraphics, brush, left, top, width, height); });
    }
    template <size_t count> void Shape(ARGB colour, const GpPoint (&points)[count])
    {
        BYTE types[count] = {};
        std::fill(std::begin(types) + 1, std::end(types), PathPointTypeLine);
        GpPath* path = nullptr;
        GdipCreatePath2I(points, types, count, FillModeWinding, &path);
        Fill(colour, [&](GpBrush* brush) { GdipFillPath(mGraphics, brush, path); });
        GdipDeletePath(path);
    }
    void Line(ARGB colour, float width, float x1, float y1, float x2, float y2)
    {
        GpPen* pen = nullptr;
        GdipCreatePen1(colour, width, UnitPixel, &pen);
        GdipDrawLine(mGraphics, pen, x1, y1, x2, y2);
        GdipDeletePen(pen);
    }
    void Letter(ARGB colour, const WCHAR* text)
    {
        GpFontFamily* family = nullptr;
        GpFont* font = nullptr;
        GpStringFormat* format = nullptr;
        GdipGetGenericFontFamilySansSerif(&family);
        GdipCreateFont(family, 24, FontStyleBold, UnitPixel, &font);
        GdipCreateStringFormat(StringFormatFlagsNoWrap, 0, &format);
        GdipSetStringFormatAlign(format, StringAlignmentCenter);
        GdipSetStringFormatLineAlign(format, StringAlignmentCenter);
        const GpRectF all = {0, 0, kCanvasSize, kCanvasSize};
        Fill(colour, [&](GpBrush* brush) { GdipDrawString(mGraphics, text, -1, font, &all, format, brush); });
        GdipDeleteStringFormat(format);
        GdipDeleteFont(font);
        GdipDeleteFontFamily(family);
    }
    Picture Result()
    {
        Picture picture;
        picture.width = picture.height = kCanvasSize;
        picture.hasAlpha = true;
        picture.pixels.resize(kCanvasSize * kCanvasSize);
        for (int i = 0; i < kCanvasSize * kCanvasSize; ++i)
            GdipBitmapGetPixel(mImage, i % kCanvasSize, i / kCanvasSize, &picture.pixels[i]);
        return picture;
    }

private:
    template <class Draw> void Fill(ARGB colour, Draw draw)
    {
        GpBrush* brush = nullptr;
        GdipCreateSolidFill(colour, &brush);
        draw(brush);
        GdipDeleteBrush(brush);
    }

    GpImage* mImage = nullptr;
    GpGraphics* mGraphics = nullptr;
};

constexpr ARGB kWhite = 0xFFFFFFFF;
constexpr ARGB kBlack = 0xFF000000;
constexpr ARGB kBlue = 0xFF1A73C8;
constexpr ARGB kRed = 0xFFD13438;
constexpr ARGB kYellow = 0xFFFCC419;
constexpr ARGB kGrey = 0xFF7A8794;

} // namespace

Icon SystemIcon(UINT id)
{
    Canvas canvas;
    switch (id) {
    case IDI_HAND:
        canvas.Disc(kRed, 1, 1, 30);
        canvas.Line(kWhite, 4, 10, 10, 22, 22);
        canvas.Line(kWhite, 4, 22, 10, 10, 22);
        break;
    case IDI_QUESTION:
        canvas.Disc(kBlue, 1, 1, 30);
        canvas.Letter(kWhite, u"?");
        break;
    case IDI_ASTERISK:
        canvas.Disc(kBlue, 1, 1, 30);
        canvas.Box(kWhite, 14, 7, 4, 4);
        canvas.Box(kWhite, 14, 13, 4, 12);
        break;
    case IDI_EXCLAMATION:
        canvas.Shape(kYellow, {{16, 1}, {31, 30}, {1, 30}});
        canvas.Box(kBlack, 14, 11, 4, 10);
        canvas.Box(kBlack, 14, 23, 4, 4);
        break;
    case IDI_APPLICATION:
        canvas.Box(kGrey, 2, 4, 28, 24);
        canvas.Box(kBlue, 3, 5, 26, 5);
        canvas.Box(kWhite, 3, 10, 26, 17);
        break;
    default: return {};
    }
    return {canvas.Result(), {kCanvasSize / 2, kCanvasSize / 2}};
}

// Displays show cursors of their own for these numbers. The picture is for callers that draw a cursor themselves.
Icon SystemCursor(UINT id)
{
    constexpr UINT known[] = {IDC_ARROW,    IDC_IBEAM,    IDC_WAIT,        IDC_CROSS,  IDC_UPARROW,
                              IDC_SIZENWSE, IDC_SIZENESW, IDC_SIZEWE,      IDC_SIZENS, IDC_SIZEALL,
                              IDC_NO,       IDC_HAND,     IDC_APPSTARTING, IDC_HELP};
    if (std::find(std::begin(known), std::end(known), id) == std::end(known))
        return {};
    Canvas canvas;
    canvas.Shape(kBlack, {{0, 0}, {0, 18}, {4, 14}, {7, 21}, {10, 20}, {7, 13}, {13, 13}});
    canvas.Shape(kWhite, {{1, 3}, {1, 15}, {4, 12}, {8, 19}, {8, 18}, {5, 12}, {10, 12}});
    return {canvas.Result(), {0, 0}, id, false};
}

} // namespace platform
