// What is seen of a node: the picture of the side that is turned to the viewer, its label, its frame.
#pragma once

#include "views/pgv/view.h"

#include "forms/font_cache.h"
#include "graphics/cache/graphic_cache.h"
#include "platform/framework/gdi_objects.h"

#include <map>
#include <tuple>

namespace client {

// A picture that was put together for one node.
struct S_FaceImage
{
    std::shared_ptr<const C_FLib__PGVTexture> texture;
    int32_t viewpoint;
    C_GDIImage image;
};

// Fonts of labels, which may stand at any angle.
class C_LabelFonts
{
public:
    // The description's size is the height in pixels, before it is scaled. Tenths of a degree.
    HFONT GetFont(const C_MultiString& description, int32_t angle, double scale);

private:
    std::map<std::tuple<std::string, int32_t, int32_t>, CFont> mFonts;
};

// Graphics at the sizes that nodes have: mostly there are few of them, and scaling takes longer than drawing.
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
    void PaintBehindPanel(HDC dc, const C_Fe__PGVGrafikNode& node); // which has texts of its own
    void PaintFrame(HDC dc, const C_Fe__PGVGrafikNode& node) const;
    bool HasHoleAt(const C_Fe__PGVGrafikNode& node, const POINT& inNode);
    SIZE GetGraphicSize(int32_t graphicId) const;
    // Once or all over, of the front only. The canvas is that part of it which is to be painted.
    void PaintBackground(HDC dc, const RECT& canvas, int32_t graphicId, bool once);

private:
    const C_ImageValue* GetPlainGraphic(const C_Fe__PGVGrafikNode& node) const; // null for what must be put together
    C_GDIImage* GetFaceImage(const C_Fe__PGVGrafikNode& node);                  // of any size; null without one
    void Compose(C_GDIImage& image, const C_Fe__PGVGrafikNode& node, const SIZE& size);
    void PutGraphic(C_GDIImage& image, const S_PGVTextureFace& face, const SIZE& size);
    void PutPattern(C_GDIImage& image, const C_Fe__PGVGrafikNode& node);
    void CutOutline(C_GDIImage& image, const S_PGVTextureFace& face) const;
    bool PaintFace(HDC dc, const C_Fe__PGVGrafikNode& node); // false: there is none
    void PaintLabel(HDC dc, const C_Fe__PGVGrafikNode& node);
    C_GDIImage* GetScaledGraphic(int32_t id) const;

    C_Fe__PGVView& mView;
    C_Fe__GrafikCache& mGraphics;
    const C_Client__FontCache& mFonts;
    C_LabelFonts mLabelFonts;
    C_ScaledGraphics mScaled;
};

} // namespace client
