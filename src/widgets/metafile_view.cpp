/*
 * Places an enhanced metafile in a window and converts points between window pixels and units of
 * the drawing. Load takes the bounds from the header, LayOut derives the display rectangle from
 * them, and ToDrawing, ToClient and Draw rely on that rectangle. Zooming changes only mZoom, so
 * LayOut has to follow a load, a zoom step or a new window size. CentreOnSelection shifts what
 * LayOut has made and therefore comes after it.
 */
#include "widgets/metafile_view.h"

#include "graphics/drawing/shared_objects.h"
#include "gui/lengths.h"

#include <algorithm>

namespace client {

namespace {

int32_t Width(const RECT& rect)
{
    return rect.right - rect.left;
}
int32_t Height(const RECT& rect)
{
    return rect.bottom - rect.top;
}

// A size larger than the window gives a negative origin: 300 in a window of 200 runs from -50 to
// 250.
RECT Centred(double width, double height, int32_t clientWidth, int32_t clientHeight)
{
    const auto w = static_cast<int32_t>(width);
    const auto h = static_cast<int32_t>(height);
    const int32_t left = (clientWidth - w) / 2;
    const int32_t top = (clientHeight - h) / 2;
    return {left, top, left + w, top + h};
}

} // namespace

bool C_MetafileView::Load(const C_StringA& bytes)
{
    // The old file goes first, so bytes that are no metafile leave the view without a drawing.
    Free();
    mFile = SetEnhMetaFileBits(static_cast<UINT>(bytes.GetByteLength()), bytes.GetBytes().data());
    ENHMETAHEADER header;
    if (mFile && GetEnhMetaFileHeader(mFile, sizeof header, &header))
        mBounds = header.rclBounds;
    return mFile;
}

void C_MetafileView::Free()
{
    if (mFile)
        DeleteEnhMetaFile(std::exchange(mFile, HENHMETAFILE{0}));
}

void C_MetafileView::Clear()
{
    Free();
    mDisplay = {0, 0, 0, 0};
    mBaseScale = 1;
    mZoom = kFitted;
    mSelected = {kNoPoint, kNoPoint};
}

void C_MetafileView::LayOut(int32_t width, int32_t height, bool keepAspect)
{
    const double drawingWidth = Width(mBounds);
    const double drawingHeight = Height(mBounds);
    mDisplay = {0, 0, 0, 0};
    mBaseScale = 1;
    if (!mFile || width <= 0 || height <= 0 || drawingWidth <= 0 || drawingHeight <= 0)
        return;
    if (!IsFitted()) {
        mDisplay = Centred(drawingWidth * mZoom, drawingHeight * mZoom, width, height);
        return;
    }
    if (!keepAspect) {
        mDisplay = {0, 0, width, height};
        mBaseScale = drawingWidth / width;
        return;
    }
    // The tighter side decides. A drawing of 400 by 200 in a window of 200 by 200 gives max(2, 1)
    // = 2 and is shown as 200 by 100, with its top at 50.
    mBaseScale = std::max(drawingWidth / width, drawingHeight / height);
    mDisplay = Centred(drawingWidth / mBaseScale, drawingHeight / mBaseScale, width, height);
}

POINT C_MetafileView::ToDrawing(POINT client) const
{
    if (Width(mDisplay) <= 0 || Height(mDisplay) <= 0)
        return {0, 0};
    const double x = static_cast<double>(client.x - mDisplay.left) * Width(mBounds) / Width(mDisplay);
    const double y = static_cast<double>(client.y - mDisplay.top) * Height(mBounds) / Height(mDisplay);
    return {mBounds.left + static_cast<int32_t>(x), mBounds.top + static_cast<int32_t>(y)};
}

POINT C_MetafileView::ToClient(POINT drawing) const
{
    if (Width(mBounds) <= 0 || Height(mBounds) <= 0)
        return {0, 0};
    const double x = static_cast<double>(drawing.x - mBounds.left) * Width(mDisplay) / Width(mBounds);
    const double y = static_cast<double>(drawing.y - mBounds.top) * Height(mDisplay) / Height(mBounds);
    return {mDisplay.left + static_cast<int32_t>(x), mDisplay.top + static_cast<int32_t>(y)};
}

void C_MetafileView::BeginZoom()
{
    // Turns the fit into a zoom of the same size, so that the first step does not jump: 2 units
    // for a pixel become 0.5, and ZoomIn makes 0.7 of it.
    if (IsFitted())
        mZoom = 1 / mBaseScale;
}

void C_MetafileView::ZoomIn()
{
    BeginZoom();
    mZoom += 0.2;
}

void C_MetafileView::ZoomOut()
{
    BeginZoom();
    // The lower limit keeps the zoom positive, so it cannot meet the -1 of kFitted.
    mZoom = std::max(mZoom - 0.2, 0.2);
}

void C_MetafileView::CentreOnSelection(int32_t width, int32_t height)
{
    if (IsFitted() || !HasSelection())
        return;
    const POINT place = ToClient(mSelected);
    // In a window 200 wide, a point at 30 moves the rectangle by 70.
    OffsetRect(&mDisplay, width / 2 - place.x, height / 2 - place.y);
}

void C_MetafileView::Draw(HDC dc) const
{
    PlayEnhMetaFile(dc, mFile, &mDisplay);
}

void C_MetafileView::DrawSelection(HDC dc) const
{
    constexpr WidgetLength kArm{10};
    const HGDIOBJ former = SelectObject(dc, C_Pen_::GetPen(RGB(255, 0, 0)));
    const POINT place = ToClient(mSelected);
    MoveToEx(dc, place.x - kArm, place.y, nullptr);
    LineTo(dc, place.x + kArm, place.y);
    MoveToEx(dc, place.x, place.y - kArm, nullptr);
    LineTo(dc, place.x, place.y + kArm);
    SelectObject(dc, former);
}

} // namespace client
