#include "graphics/drawing/frames.h"

#include "graphics/drawing/shared_objects.h"
#include "graphics/values/colours.h"
#include "platform/draw/fills.h"
#include "platform/draw/scaled.h"
#include "platform/system/system_values.h"

#include <algorithm>
#include <array>

namespace client {

namespace {

struct S_Box
{
    int32_t x;
    int32_t y;
    int32_t width;
    int32_t height;

    int32_t Right() const { return x + width - 1; }
    int32_t Bottom() const { return y + height - 1; }
    S_Box Inner() const { return {x + 1, y + 1, width - 2, height - 2}; }
};

// Collects the many small rectangles of a border and draws them in one call.
class C_Pieces
{
public:
    explicit C_Pieces(HDC dc)
        : mDC(dc)
    {
    }
    ~C_Pieces() { platform::FillSolidRects(mDC, {mPieces.data(), mCount}); }
    C_Pieces(const C_Pieces&) = delete;
    C_Pieces& operator=(const C_Pieces&) = delete;

    void Add(int32_t x, int32_t y, int32_t width, int32_t height, COLORREF colour)
    {
        mPieces[mCount++] = {{x, y, x + width, y + height}, colour};
    }
    void AddPixel(int32_t x, int32_t y, COLORREF colour) { Add(x, y, 1, 1, colour); }

private:
    HDC mDC;
    size_t mCount = 0;
    std::array<platform::SolidRect, 16> mPieces; // two rings and eight corner pixels
};

S_Box BoxOf(const RECT& rect)
{
    return {rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top};
}

// Draws one line on each side; the later ones cover the corners.
template <class Fill> void DrawSides(const S_Box& box, Fill fill)
{
    fill(kTopBlends, box.x, box.y, box.width, 1);
    fill(kLeftBlends, box.x, box.y, 1, box.height);
    fill(kBottomBlends, box.x, box.Bottom(), box.width, 1);
    fill(kRightBlends, box.Right(), box.y, 1, box.height);
}

constexpr bool IsTopLeft(uint32_t side)
{
    return side & (kTopBlends | kLeftBlends);
}

void AddSides(C_Pieces& pieces, const S_Box& box, COLORREF topLeft, COLORREF bottomRight, COLORREF inner = 0,
              uint32_t blending = 0)
{
    DrawSides(box, [&](uint32_t side, int32_t x, int32_t y, int32_t width, int32_t height) {
        const COLORREF own = IsTopLeft(side) ? topLeft : bottomRight;
        pieces.Add(x, y, width, height, side & blending ? inner : own);
    });
}

// Where a blending side meets one that does not blend, the corner gets the colour of the latter.
template <class Paint> void DrawCorners(const S_Box& box, uint32_t sides, Paint paint)
{
    if (box.width <= 0 || box.height <= 0 || !(sides & kAnyBlends))
        return;
    struct Corner
    {
        SideFlag side;
        int32_t x;
        int32_t y;
        bool topLeft;
    };
    const Corner corners[] = {
        {kTopBlends, box.x, box.y, true},           {kTopBlends, box.Right(), box.y, true},
        {kBottomBlends, box.x, box.Bottom(), true}, {kBottomBlends, box.Right(), box.Bottom(), false},
        {kLeftBlends, box.x, box.y, true},          {kLeftBlends, box.x, box.Bottom(), true},
        {kRightBlends, box.Right(), box.y, true},   {kRightBlends, box.Right(), box.Bottom(), false},
    };
    for (const Corner& corner : corners) {
        if (!(sides & corner.side))
            paint(corner.x, corner.y, corner.topLeft);
    }
}

struct S_EdgeColours
{
    S_EdgeColours(COLORREF colour, bool raised)
        : topLeft(colour)
        , bottomRight(colour)
    {
        if (colour != kSystemEdge)
            return;
        topLeft = GetSysColor(raised ? COLOR_BTNHIGHLIGHT : COLOR_BTNSHADOW);
        bottomRight = GetSysColor(raised ? COLOR_BTNSHADOW : COLOR_BTNHIGHLIGHT);
    }

    COLORREF topLeft;
    COLORREF bottomRight;
};

void AddCorners(C_Pieces& pieces, const S_Box& box, const S_EdgeColours& colours, uint32_t sides)
{
    DrawCorners(box, sides, [&](int32_t x, int32_t y, bool topLeft) {
        pieces.AddPixel(x, y, topLeft ? colours.topLeft : colours.bottomRight);
    });
}

} // namespace

void FillSolid(HDC dc, const RECT& rect, COLORREF colour)
{
    platform::FillSolidRect(dc, rect, colour);
}

void FillSolid(HDC dc, int32_t x, int32_t y, int32_t width, int32_t height, COLORREF colour)
{
    FillSolid(dc, RECT{x, y, x + width, y + height}, colour);
}

void SetPixelOpaque(HDC dc, int32_t x, int32_t y, COLORREF colour)
{
    FillSolid(dc, x, y, 1, 1, colour);
}

void FillVerticalGradient(HDC dc, int32_t x, int32_t y, int32_t width, int32_t height, COLORREF from, COLORREF to)
{
    for (int32_t row = 0; row < height; ++row) {
        const auto channel = [&](int32_t first, int32_t last) {
            return static_cast<BYTE>(first + (last - first) * row / height);
        };
        FillSolid(dc, x, y + row, width, 1,
                  RGB(channel(GetRValue(from), GetRValue(to)), channel(GetGValue(from), GetGValue(to)),
                      channel(GetBValue(from), GetBValue(to))));
    }
}

void DrawRectFrame(HDC dc, int32_t x, int32_t y, int32_t width, int32_t height, COLORREF colour)
{
    C_Pieces pieces(dc);
    AddSides(pieces, {x, y, width, height}, colour, colour);
}

void DrawRectFrameFromRect(HDC dc, const RECT& rect, COLORREF colour)
{
    C_Pieces pieces(dc);
    AddSides(pieces, BoxOf(rect), colour, colour);
}

void FillFrameWithBrush(HDC dc, int32_t x, int32_t y, int32_t width, int32_t height, HBRUSH brush, int32_t thickness)
{
    const int32_t right = x + width;
    const int32_t bottom = y + height;
    const RECT strips[] = {
        {x, y, right, y + thickness},
        {x, y, x + thickness, bottom},
        {x, bottom - thickness, right, bottom},
        {right - thickness, y, right, bottom},
    };
    for (const RECT& strip : strips)
        FillRect(dc, &strip, brush);
}

void DrawFocusCorner(HDC dc, int32_t x, int32_t y, bool small, COLORREF colour)
{
    if (colour == kSystemEdge)
        colour = GetSysColor(COLOR_BTNSHADOW);
    for (int32_t size = platform::Scaled(small ? 2 : 4), row = 0; row < size; ++row)
        FillSolid(dc, x, y + row, size - row, 1, colour);
}

void DrawTwoPenFrame(HDC dc, int32_t left, int32_t top, int32_t width, int32_t height)
{
    static const HPEN dots = CreatePen(PS_DOT, 1, 0x606060);
    const HGDIOBJ brush = SelectObject(dc, GetStockObject(NULL_BRUSH));
    const HGDIOBJ pen = SelectObject(dc, C_Pen_::GetPen(0xD0D0D0));
    Rectangle(dc, left, top, left + width, top + height);
    SelectObject(dc, dots);
    Rectangle(dc, left, top, left + width, top + height);
    SelectObject(dc, pen);
    SelectObject(dc, brush);
}

void DrawEdgeRect(HDC dc, int32_t x, int32_t y, int32_t width, int32_t height, bool raised)
{
    struct Look
    {
        int outerTopLeft, outerBottomRight, innerTopLeft, innerBottomRight;
    };
    static constexpr Look kSunken{COLOR_BTNSHADOW, COLOR_BTNHIGHLIGHT, COLOR_3DDKSHADOW, COLOR_3DLIGHT};
    static constexpr Look kRaised{COLOR_BTNHIGHLIGHT, COLOR_3DDKSHADOW, COLOR_3DLIGHT, COLOR_BTNSHADOW};
    const Look& look = raised ? kRaised : kSunken;
    const S_Box box{x, y, width, height};
    C_Pieces pieces(dc);
    AddSides(pieces, box, GetSysColor(look.outerTopLeft), GetSysColor(look.outerBottomRight));
    AddSides(pieces, box.Inner(), GetSysColor(look.innerTopLeft), GetSysColor(look.innerBottomRight));
}

void DrawClientEdge(HDC dc, const RECT& rect)
{
    const S_Box box = BoxOf(rect);
    DrawEdgeRect(dc, box.x, box.y, box.width, box.height, false);
}

void Draw3DBorder(HDC dc, int32_t x, int32_t y, int32_t width, int32_t height, COLORREF colour, COLORREF inner,
                  bool raised, uint32_t sides)
{
    const S_Box box{x, y, width, height};
    const S_EdgeColours colours(colour, raised);
    C_Pieces pieces(dc);
    AddSides(pieces, box, colours.topLeft, colours.bottomRight, inner, sides);
    AddSides(pieces, box.Inner(), inner, inner);
    AddCorners(pieces, box, colours, sides);
}

void Draw3DBorderInRect(const RECT& rect, HDC dc, COLORREF colour, COLORREF inner, uint32_t sides)
{
    const S_Box box = BoxOf(rect);
    Draw3DBorder(dc, box.x, box.y, box.width, box.height, colour, inner, false, sides);
}

void DrawRoundedBorder(HDC dc, int32_t x, int32_t y, int32_t width, int32_t height, COLORREF colour, COLORREF inner,
                       COLORREF corner, uint32_t sides)
{
    const S_Box box{x, y, width, height};
    const S_EdgeColours colours(colour, false);
    C_Pieces pieces(dc);
    AddSides(pieces, box, colours.topLeft, colours.bottomRight, inner, sides);
    const S_Box ring = box.Inner();
    AddSides(pieces, ring, inner, inner);

    struct Corner
    {
        int32_t x, y, innerX, innerY;
        uint32_t sides;
    };
    const Corner corners[] = {
        {box.x, box.y, ring.x, ring.y, kLeftBlends | kTopBlends},
        {box.Right(), box.y, ring.Right(), ring.y, kRightBlends | kTopBlends},
        {box.x, box.Bottom(), ring.x, ring.Bottom(), kLeftBlends | kBottomBlends},
        {box.Right(), box.Bottom(), ring.Right(), ring.Bottom(), kRightBlends | kBottomBlends},
    };
    for (const Corner& place : corners) {
        pieces.AddPixel(place.x, place.y, corner);
        if (!(sides & place.sides))
            pieces.AddPixel(place.innerX, place.innerY, BrightenColor(colours.topLeft, 50));
    }
}

void Draw3DEdgeLines(HDC dc, int32_t x, int32_t y, int32_t width, int32_t height, COLORREF colour, COLORREF inner,
                     uint32_t sides)
{
    constexpr COLORREF kRaised = 0xFC000000;
    const S_Box box{x, y, width, height};
    const bool raised = colour == kRaised;
    const S_EdgeColours colours(raised ? kSystemEdge : colour, raised);
    C_Pieces pieces(dc);
    AddSides(pieces, box, colours.topLeft, colours.bottomRight, inner == kSystemEdge ? colours.topLeft : inner, sides);
    AddCorners(pieces, box, colours, sides);
}

void DrawBrushFrame(HDC dc, int32_t x, int32_t y, int32_t width, int32_t height, HBRUSH frame, HBRUSH inner,
                    uint32_t sides)
{
    const S_Box box{x, y, width, height};
    const HBRUSH topLeft = frame ? frame : GetSysColorBrush(COLOR_BTNSHADOW);
    const HBRUSH bottomRight = frame ? frame : GetSysColorBrush(COLOR_BTNHIGHLIGHT);
    const auto fill = [dc](HBRUSH brush, int32_t left, int32_t top, int32_t w, int32_t h) {
        const RECT rect{left, top, left + w, top + h};
        FillRect(dc, &rect, brush);
    };
    DrawSides(box, [&](uint32_t side, int32_t left, int32_t top, int32_t w, int32_t h) {
        const HBRUSH own = IsTopLeft(side) ? topLeft : bottomRight;
        fill(inner && sides & side ? inner : own, left, top, w, h);
    });
    if (!inner)
        return;
    DrawCorners(box, sides, [&](int32_t left, int32_t top, bool) { fill(topLeft, left, top, 1, 1); });
    DrawSides(box.Inner(),
              [&](uint32_t, int32_t left, int32_t top, int32_t w, int32_t h) { fill(inner, left, top, w, h); });
}

} // namespace client
