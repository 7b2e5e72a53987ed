// Draws scroll bars from the pieces of a picture.
#pragma once

#include "graphics/gdi/owned.h"

#include "platform/window/scrolling.h"

#include <optional>

namespace client {

// Parts are named by their scroll codes: SB_LINEUP, SB_PAGEUP, SB_THUMBTRACK ...; -1 for none.
struct S_ScrollBarLook
{
    int hovered = -1;
    int pressed = -1;
    bool isMouseOver = false;
};

class C_ScrollBarSkin
{
public:
    explicit C_ScrollBarSkin(bool vertical);

    // If the picture is missing, the bar looks like those of the system.
    void Draw(HDC dc, const RECT& bar, const SCROLLINFO& info, const S_ScrollBarLook& look) const;

private:
    struct S_Piece;
    class Painter;

    const bool mbVertical;
    int mCell = 0; // width of the pieces in pixels
    GdiObjectOwner mBitmap;
    std::optional<BitmapDC> mSource;
};

inline constexpr int kShortestSkinnedThumb = 14;

} // namespace client
