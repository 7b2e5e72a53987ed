// Paints what is visible of a node: the image of the side that faces the viewer, the label and the frame.
#pragma once

#include "views/pgv/view.h"

#include "forms/font_cache.h"
#include "graphics/cache/graphic_cache.h"
#include "platform/framework/gdi_objects.h"

#include <map>
#include <tuple>

namespace client {

// An image that was composed for one node.
struct S_FaceImage
{
    std::shared_ptr<const C_FLib__PGVTexture> texture;
    int32_t viewpoint;
    C_GDIImage image;
};

// The fonts of labels, which may be written at any angle.
class C_LabelFonts
{
public:
    // The size in the description is the height in pixels before scaling. The angle is in tenths of a degree.
    HFONT GetFont(const C_MultiString& description, int32_t angle, double scale);

private:
    std::map<std::tuple<std::string, int32_t, int32_t>, CFont> mFonts;
};

// Keeps graphics at the sizes of the nodes. There are usually few different sizes, and scaling takes longer than
// drawing.
class C_ScaledGraphics
{
public:
    void Draw(HDC dc, const C_ImageValue& graphic, const RECT& rect);

private:
    struct S_Entry
    {
        C_ImageValue graphic;
        std::unique_ptr<C_GDIImage> image;
    };
    std::vector<S_Entry> mEntries;
    size_t mOldest = 0;
};

class C_NodePainter
{
public:
    C_NodePainter(C_Fe__PGVView& view, C_Fe__GrafikCache& graphics, const C_Client__FontCache& fonts)
        : mView(view)
        , mGraphics(graphics)
        , mFonts(fonts)
    {
    }

    void Paint(HDC dc, const C_Fe__PGVGrafikNode& node);
    // Leaves out the label, as the panel has texts of its own.
    void PaintBehindPanel(HDC dc, const C_Fe__PGVGrafikNode& node);
    void PaintFrame(HDC dc, const C_Fe__PGVGrafikNode& node) const;
    bool HasHoleAt(const C_Fe__PGVGrafikNode& node, const POINT& inNode);
    SIZE GetGraphicSize(int32_t graphicId) const;
    // Paints the graphic once or as tiles, and only when the graph is seen from the front. `canvas` is the part of the
    // canvas to paint.
    void PaintBackground(HDC dc, const RECT& canvas, int32_t graphicId, bool once);

private:
    const C_ImageValue* GetPlainGraphic(const C_Fe__PGVGrafikNode& node) const; // null if the image must be composed
    // May have another size than the node; null if it has no image.
    C_GDIImage* GetFaceImage(const C_Fe__PGVGrafikNode& node);
    void Compose(C_GDIImage& image, const C_Fe__PGVGrafikNode& node, const SIZE& size);
    void PutGraphic(C_GDIImage& image, const S_PGVTextureFace& face, const SIZE& size);
    void PutPattern(C_GDIImage& image, const C_Fe__PGVGrafikNode& node);
    void CutOutline(C_GDIImage& image, const S_PGVTextureFace& face) const;
    bool PaintFace(HDC dc, const C_Fe__PGVGrafikNode& node); // returns false if the node has no image
    void PaintLabel(HDC dc, const C_Fe__PGVGrafikNode& node);
    C_GDIImage* GetScaledGraphic(int32_t id) const;

    C_Fe__PGVView& mView;
    C_Fe__GrafikCache& mGraphics;
    const C_Client__FontCache& mFonts;
    C_LabelFonts mLabelFonts;
    C_ScaledGraphics mScaled;
};

} // namespace client
