// The rounded look of toolbars: small pictures, made of four colours, that lie side by side as bars with gradients.
#pragma once

#include "graphics/gdi/gdi_image.h"

#include <array>

namespace client {

class C_TBSkinImages
{
public:
    enum Piece {
        kLeftCap,
        kRightCap,
        kGroove,    // line between two buttons of a bar
        kRidge,     // the lighter lines at both sides of a groove
        kDarkLine,  // beside a checked button
        kArrowLine, // around the arrow of a menu
        kFace,
        kHotFace,
        kArrowFace, // of an arrow that follows a checked button
        kCheckedFace,
        kPieces
    };
    struct S_Colours
    {
        COLORREF base; // colour of buttons that are checked or under the mouse
        COLORREF background;
        COLORREF frame;
        COLORREF parent; // around the bars
        friend bool operator==(const S_Colours&, const S_Colours&) = default;
    };
    static constexpr COLORREF kDefaultBase = RGB(255, 183, 0);

    // Sizes at this screen.
    static int32_t GetBarHeight();
    static int32_t GetRowStep();
    static int32_t GetFaceWidth();  // of the pieces for buttons that are checked or under the mouse
    static int32_t GetArrowWidth(); // of a menu's arrow, and of plain faces

    explicit C_TBSkinImages(const S_Colours& colours);

    bool IsFor(const S_Colours& colours) const { return mColours == colours && mHeight == GetBarHeight(); }
    static int32_t GetWidth(Piece piece); // as it stands in a bar
    // Faces can be as wide as a button.
    void Draw(HDC dc, Piece piece, int32_t x, int32_t y, int32_t width) const;

private:
    const S_Colours mColours;
    const int32_t mHeight;
    std::array<std::unique_ptr<C_GDIImage>, kPieces> mImages;
};

} // namespace client
