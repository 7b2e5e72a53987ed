/*
 * Paints one of two small pictures into a bitmap in memory through the flat GDI+ functions and
 * returns the encoded bytes. DrawOfficePicture creates a Drawing, places lines and shapes on a
 * grid of 32 x 32 and calls ToPng last. Pens and brushes live for a single call, while the bitmap
 * and its graphics object live as long as the Drawing.
 */
#include "sample/applications/office/pictures.h"

#include "sample/scale.h"

#include "platform/draw/flat.h"

#include <memory>

namespace sample {

namespace {

using namespace platform;

constexpr ARGB kSheet = 0xFFFFFFFF, kBlue = 0xFF2B7CD3, kGlass = 0xFFD8ECFB, kWood = 0xFFE8A33D;
constexpr float kSide = 32;

// Makes a type without data out of a flat delete function, so that unique_ptr can free GDI+
// objects. unique_ptr skips it for null, so a failed creation leaves nothing to free.
template <auto Delete> struct Deleter
{
    template <class T> void operator()(T* object) const { Delete(object); }
};
using Pen = std::unique_ptr<GpPen, Deleter<GdipDeletePen>>;
using Brush = std::unique_ptr<GpBrush, Deleter<GdipDeleteBrush>>;

// Draws with coordinates for a picture of 32 x 32 pixels, whatever its real size.
class Drawing
{
public:
    // The factor comes from the side in whole pixels: if Scaled turns 32 into 48, it is 1.5, and x
    // = 2 lands on 3.
    Drawing()
        : mScale(static_cast<float>(Scaled(static_cast<int32_t>(kSide))) / kSide)
    {
        const int32_t side = Scaled(static_cast<int32_t>(kSide));
        GpImage* image = nullptr;
        GdipCreateBitmapFromScan0(side, side, 0, PixelFormat32bppARGB, nullptr, &image);
        mImage.reset(image);
        GpGraphics* graphics = nullptr;
        GdipGetImageGraphicsContext(image, &graphics);
        mGraphics.reset(graphics);
        GdipSetSmoothingMode(graphics, SmoothingModeAntiAlias);
    }

    void Line(ARGB colour, float width, float x1, float y1, float x2, float y2)
    {
        // The temporary pen lives until the end of the full expression, so it is still there while
        // GDI+ draws with it.
        GdipDrawLine(mGraphics.get(), MakePen(colour, width).get(), x1 * mScale, y1 * mScale, x2 * mScale, y2 * mScale);
    }
    void Box(ARGB fill, ARGB frame, float x, float y, float width, float height)
    {
        GdipFillRectangle(mGraphics.get(), MakeBrush(fill).get(), x * mScale, y * mScale, width * mScale,
                          height * mScale);
        // The frame follows the fill because half of its width lies inside the rectangle and must
        // cover the fill's edge.
        GdipDrawRectangle(mGraphics.get(), MakePen(frame, 2).get(), x * mScale, y * mScale, width * mScale,
                          height * mScale);
    }
    void Disc(ARGB fill, ARGB frame, float x, float y, float side)
    {
        GdipFillEllipse(mGraphics.get(), MakeBrush(fill).get(), x * mScale, y * mScale, side * mScale, side * mScale);
        GdipDrawEllipse(mGraphics.get(), MakePen(frame, 3).get(), x * mScale, y * mScale, side * mScale, side * mScale);
    }

    std::vector<uint8_t> ToPng() const
    {
        UINT count = 0, size = 0;
        GdipGetImageEncodersSize(&count, &size);
        std::vector<ImageCodecInfo> encoders(count);
        GdipGetImageEncoders(count, size, encoders.data());
        std::vector<std::byte> bytes;
        GdipSaveImageToBytes(mImage.get(), &bytes, &encoders.front().Clsid);
        const auto* first = reinterpret_cast<const uint8_t*>(bytes.data());
        return {first, first + bytes.size()};
    }

private:
    Pen MakePen(ARGB colour, float width) const
    {
        GpPen* pen = nullptr;
        GdipCreatePen1(colour, width * mScale, UnitPixel, &pen);
        return Pen(pen);
    }
    static Brush MakeBrush(ARGB colour)
    {
        GpBrush* brush = nullptr;
        GdipCreateSolidFill(colour, &brush);
        return Brush(brush);
    }

    const float mScale;
    // Must stay above mGraphics: members are destroyed in reverse order, so the graphics object
    // goes before the bitmap it paints into.
    std::unique_ptr<GpImage, Deleter<GdipDisposeImage>> mImage;
    std::unique_ptr<GpGraphics, Deleter<GdipDeleteGraphics>> mGraphics;
};

} // namespace

std::vector<uint8_t> DrawOfficePicture(OfficePicture which)
{
    Drawing drawing;
    if (which == OfficePicture::Letter) {
        drawing.Box(kSheet, kBlue, 2, 7, 28, 19);
        drawing.Line(kBlue, 2, 3, 8, 16, 18);
        drawing.Line(kBlue, 2, 29, 8, 16, 18);
    } else {
        // The handle comes first, so that the opaque disc, which reaches to about 19.4 on the
        // diagonal, covers its blunt start at 19.
        drawing.Line(kWood, 5, 19, 19, 29, 29);
        drawing.Disc(kGlass, kBlue, 3, 3, 18);
    }
    return drawing.ToPng();
}

} // namespace sample
