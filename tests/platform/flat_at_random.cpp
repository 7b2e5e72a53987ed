// Uses the anti-aliased calls at random: images, shapes and texts on windows and on other images. The pixels and all
// that the calls return are compared with earlier runs.
#include "tests/platform/draw_canvas.h"
#include "tests/platform/drawing_dice.h"
#include "tests/platform/random_groups.h"
#include "tests/platform/story.h"

#include "platform/draw/flat.h"
#include "platform/testing/stage.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace platform::flat {

namespace {

// Takes a Sketch through 45 random steps for each seed and compares the story of it with earlier
// runs. The Sketch holds what the steps share: dice, story, window canvas, three images and the
// current graphics. A step throws the dice, makes its calls and writes their statuses and results
// into the story, and Draw then adds digests of the pixels from Seen. The graphics may belong to
// images[0], so the steps that replace images touch only the other two. Each throw shifts those
// after it, so the order of throws is part of the recorded outcome.
constexpr int kWidth = 61, kHeight = 43;
constexpr PixelFormat kFormats[] = {PixelFormat24bppRGB, PixelFormat32bppRGB, PixelFormat32bppARGB,
                                    PixelFormat32bppARGB, 0x30101};

// The graphics that are drawn on are those of a window or of the first image.
class Sketch
{
public:
    // The images come first, because Begin may make the graphics from images[0].
    explicit Sketch(uint32_t seed)
        : dice(seed)
    {
        for (GpImage*& image : images)
            Renew(image);
        Begin();
    }
    // The graphics go before the images, since they may still draw on images[0].
    ~Sketch()
    {
        GdipDeleteGraphics(graphics);
        for (GpImage* const image : images)
            GdipDisposeImage(image);
    }
    // A copy would delete the same graphics and images a second time.
    Sketch(const Sketch&) = delete;
    Sketch& operator=(const Sketch&) = delete;

    void Begin()
    {
        GdipDeleteGraphics(graphics);
        // If the creation below fails, the graphics stay null and do not point to what was just
        // deleted.
        graphics = nullptr;
        story << Status(dice.OneIn(2) ? GdipCreateFromHDC(canvas.dc, &graphics)
                                      : GdipGetImageGraphicsContext(images[0], &graphics));
    }
    // Takes the slot by reference and empties it before the new image is made, so a failed
    // creation leaves null there. In the constructor the slots are still null when they are
    // disposed of.
    void Renew(GpImage*& image)
    {
        GdipDisposeImage(image);
        image = nullptr;
        const auto [width, height] = dice.Numbers<2>(1, 40);
        // Large enough for the largest image: 40 pixels of 4 bytes are 160 bytes, which fit into a
        // row of 164, and there are at most 40 rows.
        std::vector<BYTE> rows(164 * 40);
        for (BYTE& byte : rows)
            byte = static_cast<BYTE>(dice.OneIn(3) ? 255 : dice.UpTo(256));
        const PixelFormat format = dice.Pick(kFormats);
        story << Status(
            GdipCreateBitmapFromScan0(width, height, 164, format, dice.OneIn(9) ? nullptr : rows.data(), &image));
    }
    // The dice give colours without a top byte, so the alpha can simply be added by "or": 0x808080
    // with 0x80000000 becomes 0x80808080. Opaque stands twice in the list and is thus picked twice
    // as often as each other alpha.
    ARGB Colour()
    {
        constexpr ARGB kAlphas[] = {0xFF000000, 0xFF000000, 0x80000000, 0x20000000, 0};
        const ARGB colour = dice.Colour();
        return colour | dice.Pick(kAlphas);
    }
    // Halves and quarters of pixels, too.
    REAL Place() { return static_cast<REAL>(dice.Between(-20, 250)) / 4; }
    GpRectF Box()
    {
        // Separate declarations keep the four throws in order. Values run from -5 to 62.5, so
        // boxes may have negative sizes and reach beyond the window, which is 61 wide.
        const REAL x = Place(), y = Place(), width = Place(), height = Place();
        return {x, y, width, height};
    }
    GpImage* Image() { return dice.Pick(images); }

    static int Status(GpStatus status) { return static_cast<int>(status); }

    // Gives a digest of the whole window and two characters for each row of images[0]. That keeps
    // the story short and still shows which row of the image differs. If the image cannot be
    // locked, its part is left out.
    std::string Seen()
    {
        std::string seen = DigestOf(canvas.surface->Pixels(0), size_t{kHeight} * canvas.surface->Stride());
        BitmapData data;
        if (GdipBitmapLockBits(images[0], nullptr, ImageLockModeRead, PixelFormat32bppARGB, &data) == GpStatus::Ok) {
            // The row number is made signed before it is multiplied, because a stride may be
            // negative.
            for (UINT y = 0; y < data.Height; ++y)
                seen += DigestOf(static_cast<BYTE*>(data.Scan0) + static_cast<ptrdiff_t>(y) * data.Stride,
                                 size_t{data.Width} * 4)
                            .substr(0, 2);
            // Without this the image would stay busy for the steps that follow.
            GdipBitmapUnlockBits(images[0], &data);
        }
        return seen;
    }

    DrawingDice dice;
    Story story;
    Canvas canvas{kWidth, kHeight, 0xC0E0F0};
    // Starts with nulls, because Renew disposes of whatever a slot holds.
    std::array<GpImage*, 3> images{};
    GpGraphics* graphics = nullptr;
};

// The steps below are not members of Sketch, so they need this short name for themselves.
int Status(GpStatus status)
{
    return static_cast<int>(status);
}

// Modes and clips belong to the graphics, so this step also puts them back to their defaults.
void BeginAnew(Sketch& s)
{
    s.Begin();
}

void SetModes(Sketch& s)
{
    s.story << Status(GdipSetInterpolationMode(s.graphics, s.dice.OneIn(2) ? InterpolationModeNearestNeighbor
                                                                           : InterpolationModeHighQuality))
            << Status(GdipSetPixelOffsetMode(s.graphics, s.dice.Between(3, 4)))
            << Status(GdipSetSmoothingMode(s.graphics, s.dice.Between(0, 4)));
}

void Clip(Sketch& s)
{
    // Sides are at least 20 long and corners lie between -5 and 20, so each rectangle by itself
    // covers part of the window: from -5 it still reaches 15.
    const POINT corner = s.dice.Point(-5, 20), size = s.dice.Point(20, 60);
    s.story << Status(GdipSetClipRectI(s.graphics, corner.x, corner.y, size.x, size.y, s.dice.Between(0, 2)));
}

// One or two figures. Some begin with a point that is no start.
GpPath* SomePath(Sketch& s)
{
    std::vector<GpPoint> points;
    std::vector<BYTE> types;
    // The count may be 0, which asks for a path without points. After the first point, one in five
    // begins another figure.
    for (int count = s.dice.UpTo(9); count > 0; --count) {
        const POINT point = s.dice.Point(-6, 60);
        points.push_back({point.x, point.y});
        types.push_back(types.empty() || s.dice.OneIn(5) ? PathPointTypeStart : PathPointTypeLine);
    }
    if (!types.empty() && s.dice.OneIn(9))
        types[0] = PathPointTypeLine;
    // Stays null when the call refuses the points. Callers pass it on all the same and record what
    // the next call says; they also delete the path.
    GpPath* path = nullptr;
    s.story << Status(GdipCreatePath2I(points.data(), types.data(), static_cast<INT>(points.size()),
                                       s.dice.Between(FillModeAlternate, FillModeWinding), &path));
    return path;
}

void ClipToPath(Sketch& s)
{
    GpPath* const path = SomePath(s);
    // The path is deleted after it was used, because operands of << are evaluated from left to
    // right since C++17. Many steps rely on this order.
    s.story << Status(GdipSetClipPath(s.graphics, path, s.dice.Between(0, 1))) << Status(GdipDeletePath(path));
}

void Clear(Sketch& s)
{
    s.story << Status(GdipGraphicsClear(s.graphics, s.Colour()));
}

void Fill(Sketch& s)
{
    GpSolidFill* brush = nullptr;
    // Thrown for each kind of shape, although a path makes no use of it.
    const GpRectF box = s.Box();
    s.story << Status(GdipCreateSolidFill(s.Colour(), &brush));
    switch (s.dice.UpTo(4)) {
    case 0: s.story << Status(GdipFillRectangle(s.graphics, brush, box.X, box.Y, box.Width, box.Height)); break;
    case 1:
        // The casts cut towards zero: -1.25 becomes -1 and 62.5 becomes 62.
        s.story << Status(GdipFillRectangleI(s.graphics, brush, static_cast<INT>(box.X), static_cast<INT>(box.Y),
                                             static_cast<INT>(box.Width), static_cast<INT>(box.Height)));
        break;
    case 2: s.story << Status(GdipFillEllipse(s.graphics, brush, box.X, box.Y, box.Width, box.Height)); break;
    default: {
        GpPath* const path = SomePath(s);
        s.story << Status(GdipFillPath(s.graphics, brush, path));
        GdipDeletePath(path);
    }
    }
    s.story << Status(GdipDeleteBrush(brush));
}

void Outline(Sketch& s)
{
    GpPen* pen = nullptr;
    const ARGB colour = s.Colour();
    const GpRectF box = s.Box();
    // From -0.25 to 5, so negative and zero widths are tried as well.
    const REAL width = static_cast<REAL>(s.dice.Between(-1, 20)) / 4;
    s.story << Status(GdipCreatePen1(colour, width, s.dice.Between(UnitPixel, UnitPoint), &pen));
    // Only arcs use these angles, but they are thrown in each case. The sweep may exceed a full
    // turn in both directions.
    const auto [start, sweep] = s.dice.Numbers<2>(-400, 400);
    switch (s.dice.UpTo(4)) {
    // For a line, the width and height of the box serve as the coordinates of its other end.
    case 0: s.story << Status(GdipDrawLine(s.graphics, pen, box.X, box.Y, box.Width, box.Height)); break;
    case 1: s.story << Status(GdipDrawRectangle(s.graphics, pen, box.X, box.Y, box.Width, box.Height)); break;
    case 2: s.story << Status(GdipDrawEllipse(s.graphics, pen, box.X, box.Y, box.Width, box.Height)); break;
    default:
        s.story << Status(GdipDrawArc(s.graphics, pen, box.X, box.Y, box.Width, box.Height, static_cast<REAL>(start),
                                      static_cast<REAL>(sweep)));
    }
    s.story << Status(GdipDeletePen(pen));
}

// --- Images ---------------------------------------------------------------------------------------------------------

void DrawImage(Sketch& s)
{
    const auto [x, y, width, height] = s.dice.Numbers<4>(-10, 50);
    // May be images[0] while the graphics draw on that same image.
    GpImage* const image = s.Image();
    s.story << Status(s.dice.OneIn(2) ? GdipDrawImageI(s.graphics, image, x, y)
                                      : GdipDrawImageRectI(s.graphics, image, x, y, width, height));
}

void DrawPartOfImage(Sketch& s)
{
    // Stays null half of the time. The drawing and the disposal below then get null, and their
    // statuses are recorded.
    GpImageAttributes* attributes = nullptr;
    const ARGB edge = s.Colour();
    const auto [x, y, fromX, fromY] = s.dice.Numbers<4>(-10, 30);
    // Sizes from -20 to 50 include zero and negative ones, for the target as well as for the
    // source.
    const auto [width, height, fromWidth, fromHeight] = s.dice.Numbers<4>(-20, 50);
    const int unit = s.dice.OneIn(9) ? UnitPoint : UnitPixel;
    if (s.dice.OneIn(2))
        s.story << Status(GdipCreateImageAttributes(&attributes))
                << Status(GdipSetImageAttributesWrapMode(attributes, s.dice.Between(0, WrapModeClamp), edge, FALSE));
    s.story << Status(GdipDrawImageRectRectI(s.graphics, s.Image(), x, y, width, height, fromX, fromY, fromWidth,
                                             fromHeight, unit, attributes, nullptr, nullptr))
            << Status(GdipDisposeImageAttributes(attributes));
}

void DrawCached(Sketch& s)
{
    GpCachedBitmap* cached = nullptr;
    const POINT at = s.dice.Point(-10, 50);
    s.story << Status(GdipCreateCachedBitmap(s.Image(), s.graphics, &cached))
            << Status(GdipDrawCachedBitmap(s.graphics, cached, at.x, at.y)) << Status(GdipDeleteCachedBitmap(cached));
}

void RenewImage(Sketch& s)
{
    // Leaves out images[0], which the current graphics may be drawing on.
    s.Renew(s.images[static_cast<size_t>(s.dice.Between(1, 2))]);
}

void CloneArea(Sketch& s)
{
    // Corner and size together reach up to 24, while an image may be a single pixel, so some areas
    // lie partly or wholly outside.
    const auto [x, y, width, height] = s.dice.Numbers<4>(0, 12);
    GpImage* clone = nullptr;
    const PixelFormat format = s.dice.Pick(kFormats);
    s.story << Status(GdipCloneBitmapAreaI(x, y, width, height, format, s.Image(), &clone));
    // The old image goes only now, because it may have been the source of the clone. After a
    // failure the slot keeps what it had.
    if (clone)
        GdipDisposeImage(std::exchange(s.images[2], clone));
}

void TouchPixels(Sketch& s)
{
    GpImage* const image = s.Image();
    // Recorded after each read, even a failed one, so it needs a value from the start.
    ARGB colour = 0;
    for (int i = 0; i < 4; ++i) {
        // Reading uses (x, y) and writing the swapped (y, x). Coordinates from -1 to 30 miss many
        // of the images, which have sides from 1 to 40.
        const POINT at = s.dice.Point(-1, 30);
        s.story << Status(GdipBitmapGetPixel(image, at.x, at.y, &colour)) << colour
                << Status(GdipBitmapSetPixel(image, at.y, at.x, s.Colour()));
    }
}

void Describe(Sketch& s)
{
    UINT width = 0, height = 0, flags = 0;
    REAL across = 0, down = 0;
    GpImage* const image = s.Image();
    s.story << Status(GdipGetImageWidth(image, &width)) << width << Status(GdipGetImageHeight(image, &height)) << height
            << Status(GdipGetImageFlags(image, &flags)) << flags
            << Status(GdipGetImageHorizontalResolution(image, &across)) << across
            << Status(GdipGetImageVerticalResolution(image, &down)) << down;
}

// While bits are locked, the image is busy for all others.
void LockBits(Sketch& s)
{
    const auto [x, y, width, height] = s.dice.Numbers<4>(0, 15);
    const GpRect area = {x, y, width, height};
    BitmapData data;
    GpImage* const image = s.Image();
    const PixelFormat format = s.dice.Pick(kFormats);
    // Null asks for the whole image. Otherwise the area may reach outside.
    const GpRect* const part = s.dice.OneIn(3) ? nullptr : &area;
    const auto mode = static_cast<UINT>(s.dice.Between(1, 3));
    const GpStatus status = GdipBitmapLockBits(image, part, mode, format, &data);
    s.story << Status(status);
    // Nothing was locked, so there is no data to look at and nothing to unlock.
    if (status != GpStatus::Ok)
        return;
    ARGB colour = 0;
    HBITMAP bitmap = 0;
    // All of these calls come while the bits are locked, and the story keeps the answer of each.
    s.story << data.Width << data.Height << data.Stride << data.Format
            << Status(GdipBitmapGetPixel(image, 0, 0, &colour)) << Status(GdipBitmapSetPixel(image, 0, 0, 0))
            << Status(GdipDrawImageI(s.graphics, image, 0, 0)) << Status(GdipGraphicsClear(s.graphics, 0xFF0000FF))
            << Status(GdipCreateHBITMAPFromBitmap(image, &bitmap, 0));
    // The bytes of a row that hold pixels, without the padding at its end: 5 pixels of 24 bits use
    // 15 bytes, though the stride is a multiple of 4.
    const size_t used = data.Width * (format == PixelFormat24bppRGB ? 3 : 4);
    for (UINT row = 0; row < data.Height; ++row) {
        BYTE* const bytes = static_cast<BYTE*>(data.Scan0) + static_cast<ptrdiff_t>(row) * data.Stride;
        s.story << DigestOf(bytes, used).substr(0, 2);
        // Changes one byte a row after its digest was taken, so that a later look at the image
        // tells whether unlocking wrote the bits back.
        bytes[s.dice.UpTo(static_cast<int>(used))] ^= 0x5A;
    }
    // The second call finds the image unlocked already, and its status is recorded too.
    s.story << Status(GdipBitmapUnlockBits(image, &data)) << Status(GdipBitmapUnlockBits(image, &data));
}

// Images become bitmaps, icons and files, and are read again.
void Convert(Sketch& s)
{
    GpImage* const image = s.Image();
    // Stays null for icons, which are only drawn, and after failed conversions; images[1] is then
    // kept.
    GpImage* made = nullptr;
    switch (s.dice.UpTo(3)) {
    case 0: {
        HBITMAP bitmap = 0;
        s.story << Status(GdipCreateHBITMAPFromBitmap(image, &bitmap, s.Colour()))
                << Status(GdipCreateBitmapFromHBITMAP(bitmap, 0, &made)) << DeleteObject(bitmap);
        break;
    }
    case 1: {
        HICON icon = 0;
        const POINT at = s.dice.Point(-5, 40);
        s.story << Status(GdipCreateHICONFromBitmap(image, &icon))
                << DrawIconEx(s.canvas.dc, at.x, at.y, icon, 0, 0, 0, 0, DI_NORMAL) << DestroyIcon(icon);
        break;
    }
    default: {
        UINT count = 0, size = 0;
        ImageCodecInfo encoder;
        std::vector<std::byte> file;
        s.story << Status(GdipGetImageEncodersSize(&count, &size)) << count
                << Status(GdipGetImageEncoders(count, size, &encoder)) << encoder.MimeType << encoder.FilenameExtension
                << Status(GdipSaveImageToBytes(image, &file, s.dice.OneIn(2) ? nullptr : &encoder.Clsid))
                << Status(GdipCreateBitmapFromBytes(file, &made));
    }
    }
    // Replaced only at the end, because the image that was converted may be images[1] itself.
    if (made)
        GdipDisposeImage(std::exchange(s.images[1], made));
}

// --- Texts ----------------------------------------------------------------------------------------------------------

void PutText(Sketch& s)
{
    constexpr std::u16string_view kTexts[] = {u"",           u"a", u"two words", u"x\ny", u"a long text in lines",
                                              u"wwwwwwwwwww"};
    constexpr const char16_t* kFaces[] = {u"Arial", u"Tahoma", u"No such face"};
    const std::u16string text(s.dice.Pick(kTexts));
    // -1 lets the calls find the end of the text by its terminating zero.
    const auto length = s.dice.OneIn(2) ? -1 : static_cast<INT>(text.size());
    GpFontFamily* family = nullptr;
    GpFont* font = nullptr;
    GpStringFormat* format = nullptr;
    GpSolidFill* brush = nullptr;
    GdipCreateSolidFill(s.Colour(), &brush);
    // One of the faces does not exist. If no family comes back, the font is asked for with null,
    // and so on down to the drawing.
    s.story << Status(s.dice.OneIn(4) ? GdipGetGenericFontFamilySansSerif(&family)
                                      : GdipCreateFontFamilyFromName(s.dice.Pick(kFaces), nullptr, &family));
    const auto [size, style] = s.dice.Numbers<2>(0, 15);
    s.story << Status(
        GdipCreateFont(family, static_cast<REAL>(size), style, s.dice.Between(UnitPixel, UnitPoint), &font));
    constexpr INT kFlags[] = {0, StringFormatFlagsNoWrap, StringFormatFlagsNoClip,
                              StringFormatFlagsNoWrap | StringFormatFlagsNoClip};
    // Otherwise the format stays null, and the calls below that take one get null.
    if (s.dice.OneIn(2))
        s.story << Status(GdipCreateStringFormat(s.dice.Pick(kFlags), 0, &format))
                << Status(GdipSetStringFormatAlign(format, s.dice.Between(StringAlignmentNear, StringAlignmentFar)))
                << Status(
                       GdipSetStringFormatLineAlign(format, s.dice.Between(StringAlignmentNear, StringAlignmentFar)));
    GpRectF box = s.Box();
    // The corner is kept, but the text gets a box without any size.
    if (s.dice.OneIn(3))
        box.Width = box.Height = 0;
    GpRectF bounds;
    INT characters = 0, lines = 0;
    s.story << Status(GdipDrawString(s.graphics, text.c_str(), length, font, &box, format, brush))
            << Status(GdipMeasureString(s.graphics, text.c_str(), length, font, &box, format, &bounds, &characters,
                                        &lines))
            << bounds.X << bounds.Y << bounds.Width << bounds.Height << characters << lines;

    // Braces evaluate their contents from left to right, unlike the arguments of a function, so
    // two throws may stand here. The second range can start or have a length at -1, or reach past
    // the end of the text.
    const CharacterRange ranges[] = {{0, 1}, {s.dice.Between(-1, 5), s.dice.Between(-1, 9)}};
    GpRegion* regions[2] = {};
    for (GpRegion*& region : regions)
        GdipCreateRegion(&region);
    // The format may get a single range, while two regions are handed over below in either case.
    s.story << Status(GdipSetStringFormatMeasurableCharacterRanges(format, s.dice.Between(1, 2), ranges))
            << Status(GdipMeasureCharacterRanges(s.graphics, text.c_str(), length, font, box, format, 2, regions));
    for (GpRegion* const region : regions) {
        s.story << Status(GdipGetRegionBounds(region, s.graphics, &bounds)) << bounds.X << bounds.Y << bounds.Width
                << bounds.Height;
        GdipDeleteRegion(region);
    }
    s.story << Status(GdipDeleteStringFormat(format)) << Status(GdipDeleteFont(font))
            << Status(GdipDeleteFontFamily(family));
    GdipDeleteBrush(brush);
}

// Names go into the story in front of what the step records. Fill, outline and text stand twice
// among the 20 entries, so each is picked in one of ten throws. A new entry changes the picks and
// with them the recorded outcomes.
constexpr struct
{
    const char* name;
    void (*act)(Sketch&);
} kSteps[] = {
    {"begin", BeginAnew},
    {"modes", SetModes},
    {"clip", Clip},
    {"clip to path", ClipToPath},
    {"clear", Clear},
    {"fill", Fill},
    {"fill", Fill},
    {"outline", Outline},
    {"outline", Outline},
    {"image", DrawImage},
    {"part of image", DrawPartOfImage},
    {"cached", DrawCached},
    {"renew", RenewImage},
    {"clone", CloneArea},
    {"pixels", TouchPixels},
    {"describe", Describe},
    {"lock", LockBits},
    {"convert", Convert},
    {"text", PutText},
    {"text", PutText},
};

std::string Draw(uint32_t seed)
{
    Sketch sketch(seed);
    for (int i = 0; i < 45; ++i) {
        const auto& [name, act] = sketch.dice.Pick(kSteps);
        sketch.story << name;
        act(sketch);
        // The pixels are added after each step, so the first line that differs names the step that
        // caused it.
        sketch.story << sketch.Seen() << '\n';
    }
    // With PICTURES set to a folder, the final window of each seed is saved there, for example as
    // flat-7.png, to be looked at.
    if (const char* const folder = std::getenv("PICTURES"))
        SavePng(*sketch.canvas.surface, sketch.canvas.surface->Rect(),
                folder + ("/flat-" + std::to_string(seed)) + ".png");
    return sketch.story.Text();
}

} // namespace

class FlatDrawings : public testing::TestWithParam<int>
{
};

TEST_P(FlatDrawings, AreAsBefore)
{
    // Must stand before Draw runs, since each Sketch makes a canvas and calls the platform.
    const TestStage stage(true);
    ExpectGroup("flat drawing", GetParam(), 20, Draw);
}

// The end of the range is excluded, so the groups are 0 to 4.
INSTANTIATE_TEST_SUITE_P(All, FlatDrawings, testing::Range(0, 5));

} // namespace platform::flat
