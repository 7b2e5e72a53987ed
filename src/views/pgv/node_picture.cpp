/*
 * Paints nodes and the background of the canvas. A face that is just a stretched graphic is drawn
 * from that graphic through a small cache of scaled copies; others are composed into an image of
 * the node's size, which is stored in the node and reused while texture, viewpoint and size stay
 * the same. GetFaceImage makes this choice, and both painting and the test for holes start from
 * it, so the user hits what he sees. The nodes must have been laid out and projected before, as
 * their screen rectangles are used throughout.
 */
#include "views/pgv/node_picture.h"

#include "graphics/drawing/frames.h"
#include "platform/draw/metafile.h"

#include <algorithm>
#include <numbers>

namespace client {

namespace {

// At 4 bytes per pixel, an image at this limit takes 256 MB; one of 8000 by 8000 is just allowed.
constexpr int64_t kMostPixels = 64000000;
constexpr uint32_t kClear = 0x00FFFFFF;

// Returns where the first tile of a pattern begins in the node, however far away the origin of the pattern is.
int32_t BeginTile(int64_t offset, int32_t tile)
{
    // The remainder of a negative number is not positive in C++, so the tile is added once more:
    // with tiles of 100, an offset of -30 gives 70 and one of 250 gives 50.
    return static_cast<int32_t>(tile > 0 ? (offset % tile + tile) % tile : offset);
}

} // namespace

// --- Fonts of labels ------------------------------------------------------------------------------------------------

HFONT C_LabelFonts::GetFont(const C_MultiString& description, int32_t angle, double scale)
{
    constexpr int32_t kRound = 3600;
    C_StringU face;
    int32_t size = 0;
    int16_t style = 0;
    int16_t rendering = 0;
    if (!ParseFontDescriptionW(description.GetU(), face, size, style, rendering)) {
        face = u"Arial";
        size = 10;
        style = 0;
    }
    style = std::max<int16_t>(style, 0);
    // Brings the angle into 0 to 3599 tenths of a degree, so that -900 and 2700 share one font.
    angle = (angle % kRound + kRound) % kRound;
    // Kept above 0, because CreateFont takes a height of 0 as a request for its default height,
    // which would enlarge labels that are scaled down to nothing.
    const int32_t height = std::clamp(ToPixel(size * scale), 1, 2000);
    // A new key adds an empty CFont, which is filled below. It stays in mFonts for later labels,
    // so callers must not delete the handle.
    CFont& font = mFonts[{std::string(face.ToStringA().GetText()) + char('A' + (style & 0xF)), height, angle}];
    if (!font.m_hObject)
        font.Attach(CreateFont(height, 0, angle, angle, style & kFontBold ? FW_BOLD : FW_NORMAL, style & kFontItalic,
                               style & kFontUnderline, style & kFontStrikeOut, DEFAULT_CHARSET, 0, 0,
                               ANTIALIASED_QUALITY, 0, face.GetText()));
    return font;
}

void C_NodePainter::PaintLabel(HDC dc, const C_Fe__PGVGrafikNode& node)
{
    const S_PGVTextureFace& face = node.GetFace(mView.GetViewpoint());
    if (!face.Has(kHasText) || face.text.IsEmpty())
        return;
    const C_MultiString description = face.textFontId == -1
                                          ? C_MultiString("Arial 10 B")
                                          : mFonts.GetFontText(static_cast<uint16_t>(face.textFontId));
    const HGDIOBJ former = SelectObject(dc, mLabelFonts.GetFont(description, face.textAngle, mView.GetVertFaceScale()));
    const C_StringU& text = face.text.GetU();
    const UINT format = face.textAlignment & 3;
    RECT size{};
    DrawText(dc, text.GetText(), text.GetLength(), &size, format | DT_CALCRECT);

    // The position applies to the box that encloses the turned text.
    const double angle = -(face.textAngle / 10) * std::numbers::pi / 180;
    // The corner at 0, 0 is covered by the start values. The angle has its sign turned, as y grows
    // downwards on the screen. Text of 100 by 20 at an angle of 900 runs straight up, and its box
    // reaches from 0 to 20 across and from -100 to 0 down.
    double left = 0, top = 0, right = 0, bottom = 0;
    for (const POINT& corner : {POINT{size.right, 0}, POINT{0, size.bottom}, POINT{size.right, size.bottom}}) {
        const double x = corner.x * std::cos(angle) - corner.y * std::sin(angle);
        const double y = corner.x * std::sin(angle) + corner.y * std::cos(angle);
        left = std::min(left, x);
        right = std::max(right, x);
        top = std::min(top, y);
        bottom = std::max(bottom, y);
    }
    const RECT& box = node.GetScreenRect();
    // Subtracting the near side of the turned box puts the box, not the origin of the text, in its
    // place. The position counts in ten-thousandths of the free room: the text above, at 5000 in a
    // node of 200 by 300, starts 90 from the left and 200 from the top.
    const auto place = [](LONG start, LONG extent, double from, double to, int16_t position) {
        return start - ToPixel(from) + ToPixel((extent - (to - from)) * position / 10000);
    };
    RECT area;
    area.left = place(box.left, box.right - box.left, left, right, face.textPosition[0]);
    area.top = place(box.top, box.bottom - box.top, top, bottom, face.textPosition[1]);
    area.right = area.left + size.right;
    area.bottom = area.top + size.bottom;

    const int depth = SaveDC(dc);
    IntersectClipRect(dc, box.left, box.top, box.right, box.bottom);
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, RGB(face.textColour[0], face.textColour[1], face.textColour[2]));
    DrawText(dc, text.GetText(), text.GetLength(), &area, format | DT_NOCLIP);
    RestoreDC(dc, depth);
    // Must follow RestoreDC, which would otherwise bring back the label's font, as that was
    // selected when the state was saved.
    SelectObject(dc, former);
}

// --- Sizes ----------------------------------------------------------------------------------------------------------

void C_ScaledGraphics::Draw(HDC dc, const C_ImageValue& graphic, const RECT& rect)
{
    constexpr size_t kMostEntries = 32;
    constexpr int64_t kMostKept = 1000000; // pixels
    const int32_t width = rect.right - rect.left;
    const int32_t height = rect.bottom - rect.top;
    C_ImageValueRepresentation& original = graphic.GetRepresentation();
    // Large results are not kept, as they would take too much memory, and a graphic that already
    // has the right size needs no copy.
    if (int64_t{width} * height > kMostKept || (original.GetWidth() == width && original.GetHeight() == height))
        return original.DrawStretched(dc, rect.left, rect.top, width, height);
    auto entry = std::ranges::find_if(mEntries, [&](const S_Entry& one) {
        return one.image->GetWidth() == width && one.image->GetHeight() == height && one.graphic.IsSharedWith(graphic);
    });
    if (entry == mEntries.end()) {
        if (mEntries.size() < kMostEntries)
            mEntries.emplace_back();
        // Slots are overwritten in the order they were filled, not by last use. While the list
        // grows, the counter keeps pace with it and picks the slot just added, provided that
        // mOldest starts at 0.
        entry = mEntries.begin() + static_cast<ptrdiff_t>(mOldest++ % kMostEntries);
        *entry = {graphic, std::make_unique<C_GDIImage>(original, width, height)};
    }
    entry->image->Draw(dc, rect.left, rect.top);
}

// --- The picture ----------------------------------------------------------------------------------------------------

SIZE C_NodePainter::GetGraphicSize(int32_t graphicId) const
{
    const C_ImageValue* value = mGraphics.GetImageValue(graphicId);
    return value ? SIZE{value->GetRepresentation().GetWidth(), value->GetRepresentation().GetHeight()} : SIZE{0, 0};
}

C_GDIImage* C_NodePainter::GetScaledGraphic(int32_t id) const
{
    const SIZE size = GetGraphicSize(id);
    const int32_t width = ToPixel(size.cx * mView.GetHorzFaceScale());
    const int32_t height = ToPixel(size.cy * mView.GetVertFaceScale());
    const bool isPicture = width > 0 && height > 0 && int64_t{width} * height <= kMostPixels;
    return isPicture ? mGraphics.GetGDIImage(id, width, height) : nullptr;
}

const C_ImageValue* C_NodePainter::GetPlainGraphic(const C_Fe__PGVGrafikNode& node) const
{
    const S_PGVTextureFace& face = node.GetFace(mView.GetViewpoint());
    // Plain means that nothing but the size of the graphic changes, so no image has to be composed
    // for the node.
    const bool isPlain = face.Has(kImageStretched) && !face.Has(kHasColourAdjustments) && !face.Has(kHasOutline) &&
                         !GetGraphicSize(face.pattern.GetId()).cx;
    return isPlain ? mGraphics.GetImageValue(face.image.GetId()) : nullptr;
}

C_GDIImage* C_NodePainter::GetFaceImage(const C_Fe__PGVGrafikNode& node)
{
    const int32_t viewpoint = mView.GetViewpoint();
    const S_PGVTextureFace& face = node.GetFace(viewpoint);
    const RECT& rect = node.GetScreenRect();
    const SIZE size{rect.right - rect.left, rect.bottom - rect.top};
    if (size.cx <= 0 || size.cy <= 0 || !GetGraphicSize(face.image.GetId()).cx)
        return nullptr;
    // The graphic comes back in its own size, not that of the node, so PaintFace and HasHoleAt do
    // the scaling. The limit on pixels below does not apply to it.
    if (const C_ImageValue* graphic = GetPlainGraphic(node))
        return &graphic->GetRepresentation();
    if (int64_t{size.cx} * size.cy > kMostPixels)
        return nullptr;
    std::unique_ptr<S_FaceImage>& made = node.GetFaceImage();
    // Comparing the pointer is enough, since a node keeps its texture while the server sends an
    // equal one. The viewpoint counts because it selects the face.
    if (!made || made->texture != node.GetTexture() || made->viewpoint != viewpoint ||
        made->image.GetWidth() != size.cx || made->image.GetHeight() != size.cy) {
        made.reset(new S_FaceImage{node.GetTexture(), viewpoint, C_GDIImage(face.image.GetId())});
        Compose(made->image, node, size);
    }
    return &made->image;
}

void C_NodePainter::Compose(C_GDIImage& image, const C_Fe__PGVGrafikNode& node, const SIZE& size)
{
    const S_PGVTextureFace& face = node.GetFace(mView.GetViewpoint());
    image.CreateEmpty(size.cx, size.cy, kClear, PixelFormat32bppARGB);
    // The order matters: colours are shifted before the pattern is added, so the pattern keeps its
    // own, and the outline comes last, so that it cuts the pattern too.
    PutGraphic(image, face, size);
    if (face.Has(kHasColourAdjustments))
        image.ShiftColours(face.colourAdjustments[0], face.colourAdjustments[1], face.colourAdjustments[2]);
    PutPattern(image, node);
    if (face.Has(kHasOutline))
        CutOutline(image, face);
}

void C_NodePainter::PutGraphic(C_GDIImage& image, const S_PGVTextureFace& face, const SIZE& size)
{
    if (face.Has(kImageStretched)) {
        if (C_GDIImage* graphic = mGraphics.GetGDIImage(face.image.GetId(), size.cx, size.cy))
            image.DrawIntoImage(*graphic, 0, 0, false);
        return;
    }
    C_GDIImage* graphic = GetScaledGraphic(face.image.GetId());
    // Anchors run from 0 to 8 through three rows of three; another number leaves the graphic out.
    // Anchor 5 means column 2 of row 1: in a node of 100 by 80, a graphic of 40 by 30 lands at x =
    // 60, y = 25.
    if (!graphic || face.imageAnchor < 0 || face.imageAnchor > 8)
        return;
    const auto place = [](int32_t third, int32_t whole, int32_t part) {
        switch (third) {
        case 0: return 0;
        case 1: return whole / 2 - part / 2;
        default: return whole - part;
        }
    };
    image.DrawIntoImage(*graphic, place(face.imageAnchor % 3, size.cx, graphic->GetWidth()),
                        place(face.imageAnchor / 3, size.cy, graphic->GetHeight()), face.Has(kImageRepeats));
}

void C_NodePainter::PutPattern(C_GDIImage& image, const C_Fe__PGVGrafikNode& node)
{
    const S_PGVTextureFace& face = node.GetFace(mView.GetViewpoint());
    C_GDIImage* pattern = GetScaledGraphic(face.pattern.GetId());
    const GpBitmapOwner pixels = pattern ? pattern->ToGdiplusBitmap() : nullptr;
    if (!pixels)
        return;
    int64_t x = face.patternOffsetX;
    int64_t y = face.patternOffsetY;
    if (face.Has(kPatternFromOrigin)) {
        // Counts the pattern from the origin of the graph, so that it runs on across neighbouring
        // nodes. With tiles of 100 and no offset, a node at x = 250 starts a tile at 50, which is
        // 300 in the graph.
        x = BeginTile(x - ToPixel(node.GetPosition().x), pattern->GetWidth());
        y = BeginTile(y - ToPixel(node.GetPosition().y), pattern->GetHeight());
    }
    image.BurnTiled(pixels.get(), face.Has(kPatternRepeats), static_cast<int32_t>(x), static_cast<int32_t>(y));
}

// Makes everything outside the outline transparent.
void C_NodePainter::CutOutline(C_GDIImage& image, const S_PGVTextureFace& face) const
{
    if (face.points.GetCount() < 2)
        return;
    const S_AxisMap& axes = mView.GetCanvas().axes;
    const bool isAlong[] = {mView.GetAxisDirection(axes.across.axis), mView.GetAxisDirection(axes.down.axis)};
    std::vector<GpPoint> points;
    // The points are fractions of the face, mirrored where an axis runs the other way: at a width
    // of 200, 0.25 gives 50 or else 150.
    for (const C_Point3D* point : face.points)
        points.push_back({ToPixel(image.GetWidth() * (isAlong[0] ? point->x : 1 - point->x)),
                          ToPixel(image.GetHeight() * (isAlong[1] ? point->y : 1 - point->y))});
    std::vector<BYTE> types(points.size(), PathPointTypeLine);
    types.front() = PathPointTypeStart;

    // The image is cleared and then drawn back through the outline, which needs a copy of its
    // pixels. If the copy, path or graphics cannot be made, the image stays uncut.
    const GpBitmapOwner copy = image.ToGdiplusBitmap(PixelFormat32bppARGB);
    GpPath* path = nullptr;
    GpGraphics* graphics = nullptr;
    GdipCreatePath2I(points.data(), types.data(), static_cast<INT>(points.size()), FillModeAlternate, &path);
    GdipGetImageGraphicsContext(image.GetGdiplusBitmap(), &graphics);
    if (copy && path && graphics) {
        GdipGraphicsClear(graphics, kClear);
        GdipSetClipPath(graphics, path, CombineModeReplace);
        GdipDrawImageRectI(graphics, copy.get(), 0, 0, image.GetWidth(), image.GetHeight());
    }
    GdipDeleteGraphics(graphics);
    GdipDeletePath(path);
}

bool C_NodePainter::HasHoleAt(const C_Fe__PGVGrafikNode& node, const POINT& inNode)
{
    C_GDIImage* image = GetFaceImage(node);
    // Without an image the node has no holes, so it can be hit anywhere in its rectangle.
    if (!image)
        return false;
    const RECT& rect = node.GetScreenRect();
    // A plain graphic has its own size, so the point is converted: 120 in a node 200 wide is pixel
    // 30 of a graphic 50 wide.
    const auto scale = [](LONG place, int32_t picture, LONG size) {
        return static_cast<int32_t>(int64_t{place} * picture / std::max<LONG>(size, 1));
    };
    return !image->IsOpaqueAt(scale(inNode.x, image->GetWidth(), rect.right - rect.left),
                              scale(inNode.y, image->GetHeight(), rect.bottom - rect.top));
}

void C_NodePainter::Paint(HDC dc, const C_Fe__PGVGrafikNode& node)
{
    if (PaintFace(dc, node)) // a node without an image has no label either
        PaintLabel(dc, node);
    // Drawn last, over image and label, and also for a node without an image.
    PaintFrame(dc, node);
}

void C_NodePainter::PaintBehindPanel(HDC dc, const C_Fe__PGVGrafikNode& node)
{
    PaintFace(dc, node);
    PaintFrame(dc, node);
}

bool C_NodePainter::PaintFace(HDC dc, const C_Fe__PGVGrafikNode& node)
{
    C_GDIImage* image = GetFaceImage(node);
    if (!image)
        return false;
    const RECT& rect = node.GetScreenRect();
    if (const C_ImageValue* graphic = GetPlainGraphic(node))
        mScaled.Draw(dc, *graphic, rect);
    else
        image->Draw(dc, rect.left, rect.top);
    return true;
}

void C_NodePainter::PaintFrame(HDC dc, const C_Fe__PGVGrafikNode& node) const
{
    if (node.GetFace(mView.GetViewpoint()).Has(kHasFrame))
        DrawRectFrameFromRect(dc, node.GetScreenRect(), 0);
}

// --- The background -------------------------------------------------------------------------------------------------

void C_NodePainter::PaintBackground(HDC dc, const RECT& canvas, int32_t graphicId, bool once)
{
    if (mView.GetViewpoint() != kFromFront || graphicId <= 0)
        return;
    const int32_t width = mView.GetCanvas().width;
    const int32_t height = mView.GetCanvas().height;
    const bool isAlong[] = {mView.GetAxisDirection(0), mView.GetAxisDirection(1)};
    if (const C_StringA* bytes = mGraphics.GetEmfData(graphicId)) {
        const HENHMETAFILE file =
            SetEnhMetaFileBits(static_cast<UINT>(bytes->GetByteLength()), bytes->GetBytes().data());
        ENHMETAHEADER header;
        if (file && GetEnhMetaFileHeader(file, sizeof header, &header)) {
            const RECT& bounds = header.rclBounds;
            const int32_t w = ToPixel((bounds.right - bounds.left) * mView.GetHorzFaceScale());
            const int32_t h = ToPixel((bounds.bottom - bounds.top) * mView.GetVertFaceScale());
            RECT target{0, 0, w, h};
            // Windows mirrors a picture whose target has its left beyond its right: with a canvas
            // 800 wide and a picture of 300, it runs from 800 to 500.
            if (!isAlong[0])
                target = {width, 0, width - w, h}; // mirrored
            if (!isAlong[1]) {
                // With only the vertical axis turned, the picture moves to the bottom but stays
                // upright; it is flipped only if both are turned. At a height of 600 and h = 200,
                // that is 400 to 600 against 600 to 400.
                target.top = isAlong[0] ? height - h : height;
                target.bottom = isAlong[0] ? height : height - h;
            }
            PlayEnhMetaFile(dc, file, &target);
        }
        if (file)
            DeleteEnhMetaFile(file);
        return;
    }
    C_GDIImage* image = once ? GetScaledGraphic(graphicId) : nullptr;
    if (image)
        return image->Draw(dc, 0, 0);
    const SIZE tile = GetGraphicSize(graphicId);
    image = tile.cx > 0 && tile.cy > 0 ? mGraphics.GetGDIImage(graphicId, tile.cx, tile.cy) : nullptr;
    if (!image)
        return;
    // The tiles start from the border at which the axis begins.
    const auto first = [](int32_t from, int32_t step, bool along, int32_t extent) {
        // Finds the start of the tile that contains the given place, so that a partial repaint
        // keeps the tiles where they were. With the axis turned, an extent of 250 and tiles of 100
        // put the origin at -50, so that a tile ends exactly at 250; a repaint from 120 then
        // starts at 50.
        const int32_t origin = along ? 0 : extent % step - step;
        return origin + (from - origin) / step * step;
    };
    const int32_t x = first(canvas.left, tile.cx, isAlong[0], width);
    const int32_t y = first(canvas.top, tile.cy, isAlong[1], height);
    image->DrawTiled(dc, x, y, canvas.right - x, canvas.bottom - y);
}

} // namespace client
