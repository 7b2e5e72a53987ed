/*
 * Cuts the pieces of a scroll bar out of one bitmap and stretches or tiles them over the bar. The
 * constructor picks the bitmap by theme, direction and scaling, and mCell records which size was
 * found. Draw asks MeasureScrollBar where the parts lie, then paints arrows, track and thumb
 * through Painter, which turns positions along the bar into picture and screen coordinates. Piece
 * positions are written for the smallest picture and multiplied by the scale.
 */
#include "gui/scroll_bar_skin.h"

#include "gui/thread_resources.h"

#include "platform/draw/bitmap.h"
#include "platform/system/system_values.h"
#include "resources/pictures.h"

#include <algorithm>

namespace client {

// The picture has two columns of pieces: normal ones, and those under the mouse. For horizontal bars it is turned.
struct C_ScrollBarSkin::S_Piece
{
    int column;
    int start; // along the bar
    int length;
};

namespace {

struct S_Skin
{
    UINT vertical;
    UINT horizontal;
    // Width across the bar, and also the length of an arrow piece.
    int cell;
};
constexpr S_Skin kThemed{10098, 10097, 17};
constexpr S_Skin kPlain{10072, 10081, 16};

constexpr int kLength = 197; // of the picture, along the bar
constexpr int kColumn = 18;  // from one column to the next
constexpr int kLeastCell = 16;
constexpr int kCap = 5;
constexpr int kGripper = 10;

} // namespace

class C_ScrollBarSkin::Painter
{
public:
    Painter(const C_ScrollBarSkin& skin, HDC dc, const RECT& bar)
        : mSkin(skin)
        , mDC(dc)
        , mBar(bar)
    {
    }

    // How many times larger the picture is than the one for 96 dots an inch.
    int GetScale() const { return mSkin.mCell / kLeastCell; }

    void Stretch(const S_Piece& piece, int from, int to) const
    {
        const int scale = GetScale();
        // Columns lie side by side across the bar. In the turned picture for horizontal bars the
        // two coordinates change places.
        const int x = piece.column * kColumn * scale, start = piece.start * scale;
        const int across = mSkin.mCell, along = piece.length * scale;
        if (mSkin.mbVertical)
            StretchBlt(mDC, mBar.left, mBar.top + from, mBar.right - mBar.left, to - from, mSkin.mSource->Get(), x,
                       start, across, along, SRCCOPY);
        else
            StretchBlt(mDC, mBar.left + from, mBar.top, to - from, mBar.bottom - mBar.top, mSkin.mSource->Get(), start,
                       x, along, across, SRCCOPY);
    }

    void Tile(const S_Piece& piece, int from, int to) const
    {
        const int whole = piece.length * GetScale();
        for (; from < to; from += whole) {
            // The last tile is cut off instead of squeezed: a piece of 32 over 70 pixels is drawn
            // as 32, 32 and 6. A rest smaller than one enlarged pixel still takes one from the
            // picture.
            const int length = std::min(whole, to - from);
            Stretch({piece.column, piece.start, std::max(length / GetScale(), 1)}, from, from + length);
        }
    }

private:
    const C_ScrollBarSkin& mSkin;
    const HDC mDC;
    const RECT& mBar;
};

C_ScrollBarSkin::C_ScrollBarSkin(bool vertical)
    : mbVertical(vertical)
{
    const S_Skin& skin = IsThemeActive() ? kThemed : kPlain;
    mCell = skin.cell;
    UINT picture = vertical ? skin.vertical : skin.horizontal;
    // Only whole multiples are used, so that all pieces begin on whole pixels.
    const int scale = ScaleWidgetSize(100) / 100;
    // The bitmap's width runs across a vertical bar, over both columns, but along a horizontal
    // one.
    if (const UINT larger = FindPictureAtWidth(picture, (vertical ? 2 * kColumn : kLength) * scale);
        larger && scale > 1) {
        picture = larger;
        // The cell grows only together with the picture, because GetScale derives the scale from
        // it. If no larger picture exists, the small one is used at scale 1.
        mCell *= scale;
    }
    mBitmap = GdiObjectOwner(LoadBitmap(0, picture));
    // If loading fails, mSource stays empty and Draw turns to DrawScrollBar.
    if (mBitmap)
        mSource.emplace(mBitmap.Get());
}

void C_ScrollBarSkin::Draw(HDC dc, const RECT& bar, const SCROLLINFO& info, const S_ScrollBarLook& look) const
{
    if (!mSource) {
        DrawScrollBar(dc, bar, mbVertical, info, true, look.pressed);
        return;
    }
    constexpr int kLeastForGripper = 20;
    constexpr S_Piece kTrack{0, 45, 64};
    constexpr S_Piece kPressedTrack{1, 63, 46};
    const int length = mbVertical ? bar.bottom - bar.top : bar.right - bar.left;
    const int thickness = mbVertical ? bar.right - bar.left : bar.bottom - bar.top;
    const ScrollBarParts parts = MeasureScrollBar(length, thickness, info, kShortestSkinnedThumb);
    const Painter painter(*this, dc, bar);
    const int scale = painter.GetScale(), cap = kCap * scale, gripperLength = kGripper * scale;
    const int former = SetStretchBltMode(dc, HALFTONE);

    const auto drawArrow = [&](int code, int start, int from, int to) {
        constexpr int kNext = 19; // the looks for pressed, and for a bar without the mouse, stand below the others
        const bool isPressed = look.pressed == code;
        const bool isHot = look.hovered == code;
        // The first arrow starts at 110 in column 0 when the mouse is over another part, and at
        // 129 when it is not over the bar. In column 1 it is 110 under the mouse and 129 when
        // pressed.
        const bool isPlain = !isPressed && !isHot;
        painter.Stretch(
            {isPlain ? 0 : 1, start + (isPressed || (isPlain && !look.isMouseOver) ? kNext : 0), mCell / scale}, from,
            to);
    };
    drawArrow(SB_LINEUP, 110, 0, parts.firstArrowEnd);
    drawArrow(SB_LINEDOWN, 148, parts.lastArrowStart, length);

    const auto trackFor = [&](int code) -> const S_Piece& { return look.pressed == code ? kPressedTrack : kTrack; };
    // Without a thumb both ends fall on the first arrow's end, so the first stretch of track is
    // empty and the second fills all the room.
    const int thumbStart = parts.hasThumb ? parts.thumbStart : parts.firstArrowEnd;
    const int thumbEnd = parts.hasThumb ? parts.thumbEnd : parts.firstArrowEnd;
    painter.Tile(trackFor(SB_PAGEUP), parts.firstArrowEnd, thumbStart);
    painter.Tile(trackFor(SB_PAGEDOWN), thumbEnd, parts.lastArrowStart);
    if (parts.hasThumb) {
        // The comparison gives 0 or 1, which is the column: a dragged thumb stays lit even when
        // the mouse has left it.
        const int column = look.hovered == SB_THUMBTRACK || look.pressed == SB_THUMBTRACK;
        painter.Stretch({column, 0, kCap}, thumbStart, thumbStart + cap);
        painter.Tile({column, 12, 32}, thumbStart + cap, thumbEnd - cap);
        // On a shorter thumb the gripper would crowd the caps. It is drawn after the middle
        // because it lies on top of it; on a thumb from 40 to 80 it covers 55 to 65.
        if (thumbEnd - thumbStart >= kLeastForGripper * scale) {
            const int gripper = (thumbStart + thumbEnd - gripperLength) / 2;
            painter.Stretch({column, 186, kGripper}, gripper, gripper + gripperLength);
        }
        painter.Stretch({column, 6, kCap}, thumbEnd - cap, thumbEnd);
    }
    // The DC belongs to the caller, so its stretch mode is put back.
    SetStretchBltMode(dc, former);
}

} // namespace client
