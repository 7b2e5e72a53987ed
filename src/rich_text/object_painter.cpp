/*
 * Paints the objects of a text: those that are shown as text, pictures, and shapes with the text
 * inside them. PaintObject picks one of these ways, and shapes go on to PaintShape, which paints
 * the fill, then the text, then the border of a plain box. Coordinates arrive in twips with y
 * growing downward, and mScale and the origin mX, mY turn them into pixels. Text in a box goes
 * back through PaintFlow, for upright text by way of a second painter on a turned bitmap. State
 * that is changed for a while, such as mIsBody or the objects selected into the device context, is
 * put back.
 */
#include "platform/draw/bitmap.h"
#include "platform/draw/text.h"
#include "rich_text/painter.h"
#include "rich_text/pictures.h"
#include "rich_text/shape_outline.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numbers>
#include <numeric>

namespace client {

void C_DocumentPainter::PaintObject(const S_TextObject& object, const S_CharacterFormat& format, int32_t x,
                                    int32_t baseline, int32_t width)
{
    S_LayoutContext none;
    none.document = mDocument;
    // An object that has a text, in the context of the page numbers if there are any, is painted
    // as that text and nothing else. Without numbers, a context that knows just the document must
    // do.
    const std::u16string shown = (mNumbers ? *mNumbers : none).GetObjectText(object);
    if (!shown.empty()) {
        SelectObject(mDC, FindFont(format));
        SetTextColor(mDC, format.colour == kAutomaticColour ? mOptions.textColour : format.colour);
        // Raised text has a smaller y, therefore the subtraction.
        TextOut(mDC, mX + Pixels(x), mY + Pixels(baseline - MeasureFont(format).raised), shown.data(),
                static_cast<int>(shown.size()));
        return;
    }
    // An object without a place stands in the line like a letter, so its lower edge follows the
    // font's depth and raising. For a placed object the given baseline is its lower edge already.
    if (!object.place) {
        const S_FontMeasures font = MeasureFont(format);
        baseline += object.GetDepth(font.ascent) - font.raised;
    }
    const int32_t top = baseline - object.height;
    // Each edge is converted by itself instead of adding a converted width, so objects that touch
    // in twips share a pixel edge.
    const RECT rect = {mX + Pixels(x), mY + Pixels(top), mX + Pixels(x + width), mY + Pixels(baseline)};
    if (object.kind == S_TextObject::Shape) {
        PaintShape(object, x, top, x + width, baseline);
        return;
    }
    RECT seen;
    // Nothing is drawn outside the clip, and the picture isn't even tried there.
    if (!IntersectRect(&seen, &rect, &mClip) || DrawPicture(mDC, rect, object))
        return;
    // A picture that can't be drawn is shown as a frame with its description.
    FrameRect(mDC, &rect, static_cast<HBRUSH>(GetStockObject(GRAY_BRUSH)));
    if (object.description.empty())
        return;
    SelectObject(mDC, FindFont(format));
    SetTextColor(mDC, 0x808080);
    // DrawText needs the alignment to the top left. The former one is put back because other text
    // painted with this device context depends on it.
    const UINT alignment = SetTextAlign(mDC, TA_LEFT | TA_TOP);
    RECT inner = {rect.left + 2, rect.top + 1, rect.right - 2, rect.bottom - 1};
    DrawText(mDC, object.description.data(), static_cast<int>(object.description.size()), &inner,
             DT_WORDBREAK | DT_NOPREFIX);
    SetTextAlign(mDC, alignment);
}

// --- Shapes ---------------------------------------------------------------------------------------------------------

namespace {

GdiObjectOwner PenOf(const S_TextObject& shape, int32_t width)
{
    // The line style is the index, so the order of this array must follow the enumeration.
    constexpr int kStyles[] = {PS_NULL, PS_SOLID, PS_DOT}; // in the order of LineStyle
    // An automatic line colour is black. The mask drops the high byte, which GDI would read as a
    // kind of palette reference.
    const COLORREF colour = shape.lineColour == kAutomaticColour ? 0 : shape.lineColour & 0xFFFFFF;
    return GdiObjectOwner(CreatePen(kStyles[shape.lineStyle], std::max(width, 1), colour));
}

GdiObjectOwner BrushOf(COLORREF colour)
{
    // An automatic fill means no fill at all, unlike an automatic line.
    return GdiObjectOwner(colour == kAutomaticColour ? GetStockObject(NULL_BRUSH)
                                                     : CreateSolidBrush(colour & 0xFFFFFF));
}

// Returns the distance between a box's text and one of its borders, which a file may state.
int32_t FindDistance(const S_TextObject& box, const std::string& property, int32_t usual)
{
    // The value follows the name directly, and atoi stops at the closing brace. 91440 / 635 gives
    // 144 twips. Negative values become 0 and large ones end at 7200 twips, which is five inches.
    constexpr int32_t kEmuOfTwip = 635, kMost = 7200;
    const std::string begin = "{\\sn " + property + "}{\\sv ";
    const size_t place = box.properties.find(begin);
    return place == std::string::npos
               ? usual
               : std::clamp(std::atoi(box.properties.c_str() + place + begin.size()) / kEmuOfTwip, 0, kMost);
}

} // namespace

void C_DocumentPainter::PaintShape(const S_TextObject& shape, int32_t left, int32_t top, int32_t right, int32_t bottom)
{
    // PaintOutline draws line and fill together, which is why shapes that go this way leave before
    // the border below. A plain box gets its fill here and its border after the text.
    if (shape.outline || shape.shape == S_TextObject::Ellipse)
        PaintOutline(shape, left, top, right, bottom);
    else if (shape.fill != kAutomaticColour && shape.shape != S_TextObject::Line)
        Fill(left, top, right, bottom, shape.fill);
    // Stretched text goes through a turned font only if the shape is turned. With 0 degrees it is
    // laid out like the text of any box.
    if (shape.outline && IsStretchedText(shape.outline->type) && shape.outline->degrees != 0)
        PaintTurnedCaption(shape, left, top, right, bottom);
    else if (!shape.story.empty())
        PaintBoxText(shape, left, top, right, bottom);
    if (shape.lineStyle == S_TextObject::NoLine || shape.outline || shape.shape == S_TextObject::Ellipse)
        return;
    // The thinnest border is one whole pixel: at 100 pixels per inch a pixel is 14.4 twips, so
    // this gives 15.
    const auto pixel = static_cast<int32_t>(std::ceil(1 / mScale));
    const int32_t width = std::max(shape.lineWidth, pixel);
    S_Border border;
    border.style = shape.lineStyle == S_TextObject::Dotted ? BorderStyle::Dotted : BorderStyle::Single;
    // The limit keeps the width within 16 bits.
    border.width = static_cast<int16_t>(std::min(width, 10000));
    border.colour = shape.lineColour;
    if (shape.shape != S_TextObject::Line) {
        // All four borders lie inside the rectangle, so the shape does not grow with its line.
        PaintBorder(border, left, top, right, top + width);
        PaintBorder(border, left, bottom - width, right, bottom);
        PaintBorder(border, left, top, left + width, bottom);
        // Text is painted before these borders, so they stay visible where the two meet.
        PaintBorder(border, right - width, top, right, bottom);
    } else if (bottom - top <= 2 * width) {
        // A line that is hardly higher than it is thick counts as level: with a width of 20, up to
        // a height of 40. The same test sideways finds upright lines, and what remains is slanted
        // and needs an outline.
        PaintBorder(border, left, bottom - width, right, bottom);
    } else if (right - left <= 2 * width) {
        PaintBorder(border, left, top, left + width, bottom);
    } else {
        PaintOutline(shape, left, top, right, bottom);
    }
}

void C_DocumentPainter::PaintOutline(const S_TextObject& shape, int32_t left, int32_t top, int32_t right,
                                     int32_t bottom)
{
    // Ellipses and slanted lines may come without an outline of their own, and this one takes its
    // place.
    S_ShapeOutline simple;
    constexpr int32_t kEllipse = 3, kLine = 20;
    simple.type = shape.shape == S_TextObject::Ellipse ? kEllipse : kLine;
    const GdiObjectOwner pen = PenOf(shape, Pixels(shape.lineWidth));
    // Arrowheads get a pen of one pixel, since a thick pen would widen them and blunt their tips.
    const GdiObjectOwner headPen = PenOf(shape, 1);
    const GdiObjectOwner brush = BrushOf(shape.fill);
    // Black must be passed for an automatic colour, because BrushOf would return an empty brush
    // and leave the heads hollow.
    const GdiObjectOwner headBrush = BrushOf(shape.lineColour == kAutomaticColour ? 0 : shape.lineColour);
    // RestoreDC at the end selects the former pen and brush again. That must happen before the
    // owners above go out of scope, as GDI does not delete a pen or brush that is still selected.
    SaveDC(mDC);
    for (const S_OutlinePart& part :
         FindOutline(shape.outline ? *shape.outline : simple, right - left, bottom - top, shape.lineWidth)) {
        std::vector<POINT> points;
        for (const S_OutlinePoint& point : part.points)
            points.push_back({mX + static_cast<int32_t>(std::lround((left + point.x) * mScale)),
                              mY + static_cast<int32_t>(std::lround((top + point.y) * mScale))});
        SelectObject(mDC, part.isArrowHead ? headPen.Get() : pen.Get());
        SelectObject(mDC, part.isArrowHead ? headBrush.Get() : brush.Get());
        // Polygon joins the last point to the first and fills the inside, Polyline does neither.
        if (part.isClosed)
            Polygon(mDC, points.data(), static_cast<int>(points.size()));
        else
            Polyline(mDC, points.data(), static_cast<int>(points.size()));
    }
    RestoreDC(mDC, -1);
}

// Paints the lines of a caption, turned around the middle of the shape.
void C_DocumentPainter::PaintTurnedCaption(const S_TextObject& shape, int32_t left, int32_t top, int32_t right,
                                           int32_t bottom)
{
    // The caption is the first paragraph of the story, and the format at its beginning holds for
    // all of it.
    if (shape.story.empty() || shape.story[0]->text.empty())
        return;
    const std::u16string& text = shape.story[0]->text;
    const S_CharacterFormat& look = *shape.story[0]->GetFormat(0);
    const S_FontMeasures font = MeasureFont(look);
    LOGFONT description = DescribeFont(look);
    // GDI counts tenths of a degree against the clock, while the shape's degrees go with it: 30
    // degrees become -300.
    description.lfEscapement = description.lfOrientation =
        static_cast<LONG>(std::lround(-shape.outline->degrees * 10)) % 3600;
    const GdiObjectOwner turned(CreateFontIndirect(&description));
    SaveDC(mDC);
    SelectObject(mDC, turned.Get());
    SetTextColor(mDC, ColourOf(look, false));
    const double angle = shape.outline->degrees * std::numbers::pi / 180;
    const int32_t height = font.ascent + font.descent;
    // This is the distance from the middle of the shape to the first baseline. With an ascent of
    // 200, a descent of 50 and two lines it is 200 - 250 * 2 / 2 = -50, and the second baseline
    // follows at 200, so the block is centred.
    int32_t below = font.ascent - height * (1 + static_cast<int32_t>(std::ranges::count(text, kLineBreak))) / 2;
    for (size_t begin = 0; begin <= text.size(); below += height) {
        // After the last line the end is the size of the text, so begin passes it by one and the
        // loop ends. A break at the very end still gives an empty last line.
        const size_t end = std::min(text.find(kLineBreak, begin), text.size());
        const std::u16string line = GetShownText(std::u16string_view(text).substr(begin, end - begin), look);
        std::vector<int32_t> advances(line.size());
        MeasureAdvances(line, look, font, advances.data());
        // Half the width to the left of the middle, so that each line is centred by itself.
        const int32_t along = -std::accumulate(advances.begin(), advances.end(), 0) / 2;
        // The start of the baseline is turned around the middle along with the letters. As y grows
        // downward, positive angles turn clockwise.
        const double x = (left + right) / 2 + along * std::cos(angle) - below * std::sin(angle);
        const double y = (top + bottom) / 2 + along * std::sin(angle) + below * std::cos(angle);
        TextOut(mDC, mX + static_cast<int32_t>(std::lround(x * mScale)),
                mY + static_cast<int32_t>(std::lround(y * mScale)), line.data(), static_cast<int>(line.size()));
        begin = end + 1;
    }
    RestoreDC(mDC, -1);
}

void C_DocumentPainter::PaintBoxText(const S_TextObject& box, int32_t left, int32_t top, int32_t right, int32_t bottom)
{
    const bool isUpright = box.direction != S_TextObject::Across;
    int32_t beside = FindDistance(box, "dxTextLeft", kBesideBoxText);
    int32_t behind = FindDistance(box, "dxTextRight", kBesideBoxText);
    int32_t above = FindDistance(box, "dyTextTop", kBesideBoxText / 2);
    int32_t below = FindDistance(box, "dyTextBottom", kBesideBoxText / 2);
    // The distances are captured by reference, so each call uses their present values. Lines of
    // upright text run along the height of the box. They get at least 100 twips, however narrow
    // the box is.
    const auto LayOut = [&] {
        const int32_t length = isUpright ? bottom - top : right - left;
        return std::make_unique<S_StoryLayout>(*mDocument, box.story, std::max(length - beside - behind, 100));
    };
    std::unique_ptr<S_StoryLayout> inner;
    // Such a shape has no room for letters in its corners.
    if (box.outline && !isUpright && !IsStretchedText(box.outline->type)) {
        // A shape 1400 wide gives up 200 more on each side. If the text then turns out too high,
        // all distances are dropped, also those stated by the file, and it is laid out again.
        beside += (right - left) / 7;
        behind += (right - left) / 7;
        above += (bottom - top) / 7;
        below += (bottom - top) / 7;
        inner = LayOut();
        if (inner->flow.GetHeight() > bottom - top - above - below) { // a small shape needs all of its room
            beside = behind = above = below = 0;
            inner.reset();
        }
    }
    if (!inner)
        inner = LayOut();
    // The text of a box isn't body text, so the flag is off while it is painted. It has to be set
    // back at the end, because the caller goes on with the body.
    const bool wasBody = std::exchange(mIsBody, false);
    if (isUpright) {
        PaintTurned(box.direction, left, top, right, bottom, [&](C_DocumentPainter& painter) {
            painter.PaintFlow(inner->flow, beside, above, 0, right - left);
        });
    } else {
        // Room that the text leaves is shared out by its place in the box. Text that is too high
        // leaves none and begins at the top.
        const int32_t rest = std::max(bottom - top - above - below - inner->flow.GetHeight(), 0);
        PaintFlow(inner->flow, left + beside, top + above + GetRoomAbove(box.textPlace, rest), top, bottom);
    }
    mIsBody = wasBody;
}

// Upright text is painted like other text, onto a copy of the background that is turned before and turned back after.
void C_DocumentPainter::PaintTurned(S_TextObject::TextDirection direction, int32_t left, int32_t top, int32_t right,
                                    int32_t bottom, const std::function<void(C_DocumentPainter&)>& paint)
{
    // The level picture lies on its side: its width is the height of the box and its height the
    // width of the box.
    const int32_t width = Pixels(bottom) - Pixels(top);
    const int32_t height = Pixels(right) - Pixels(left);
    const RECT place = {mX + Pixels(left), mY + Pixels(top), mX + Pixels(right), mY + Pixels(bottom)};
    constexpr int32_t kMost = 4000;
    // Boxes without a pixel, with a side over 4000 pixels or outside the clip aren't painted,
    // before any memory is taken for bitmaps.
    if (width <= 0 || height <= 0 || width > kMost || height > kMost || place.left >= mClip.right ||
        place.top >= mClip.bottom || place.right <= mClip.left || place.bottom <= mClip.top)
        return;
    const PixelBitmap upright(height, width);
    const PixelBitmap level(width, height);
    if (!level.pixels || !upright.pixels)
        return;
    const bool isDown = direction == S_TextObject::Down;
    // The same mapping serves both directions, so background that isn't painted over returns to
    // the pixels it came from.
    const auto ForEachPixel = [&](const auto& copy) {
        for (int32_t y = 0; y < height; ++y) {
            for (int32_t x = 0; x < width; ++x) {
                // In a box 20 wide and 100 high, the level corner (0, 0) lies at column 19, row 0
                // for text that runs down, and at column 0, row 99 for text that runs up.
                const int32_t column = isDown ? height - 1 - y : y;
                const int32_t row = isDown ? x : width - 1 - x;
                copy(level.pixels[y * width + x], upright.pixels[row * height + column]);
            }
        }
    };
    const BitmapDC uprightDC(upright.Get());
    BitBlt(uprightDC.Get(), 0, 0, height, width, mDC, place.left, place.top, SRCCOPY);
    ForEachPixel([](uint32_t& own, uint32_t turned) { own = turned; });
    {
        // This device context lives only for the painting and is gone before the pixels are read
        // again.
        const BitmapDC dc(level.Get());
        // The new painter takes pixels per inch, and mScale is pixels per twip, hence the 1440
        // twips of an inch. Document, numbers and the body flag must be handed on, and the clip is
        // the whole level picture.
        C_DocumentPainter painter(dc.Get(), mScale * 1440, mOptions);
        painter.mClip = {0, 0, width, height};
        painter.mDocument = mDocument;
        painter.mNumbers = mNumbers;
        painter.mIsBody = mIsBody;
        paint(painter);
    }
    ForEachPixel([](uint32_t own, uint32_t& turned) { turned = own; });
    BitBlt(mDC, place.left, place.top, height, width, uprightDC.Get(), 0, 0, SRCCOPY);
}

} // namespace client
