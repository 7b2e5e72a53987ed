// Column borders that are dragged, columns that are moved, captions that are clicked.
#include "table/grid.h"

#include "base/records/since.h"
#include "graphics/drawing/frames.h"
#include "graphics/drawing/offscreen.h"
#include "graphics/drawing/picture_cursor.h"
#include "graphics/values/image_value.h"
#include "gui/lengths.h"

#include "platform/draw/bitmap.h"

#include <algorithm>

namespace client {

// A single proportional column fills the room, and cannot have another width.
bool C_Gui_TabHeader::CanResizeColumns() const
{
    int32_t sharing = 0;
    int32_t others = 0;
    for (const auto& entry : mEntries) {
        if (entry->TakesRoom() && entry->resizable && !entry->autoSize)
            ++(entry->proportional ? sharing : others);
    }
    return sharing != 1 || others > 0 || mTable.GetScroll().HasHorizontalBar();
}

int32_t C_Gui_TabHeader::FindResizeCandidate(CPoint point) const
{
    const int32_t entry = CanResizeColumns() ? ResizeGripFromPoint(point.x, point.y) : -1;
    if (entry < 0)
        return -1;
    // A border inside of a joined caption belongs to both of its columns.
    const C_Gui_TabHeaderInfo* next = GetEntry(entry + 1);
    if (GetEntry(entry)->joinMode != C_Gui_TabHeaderInfo::Join::None)
        return GetEntry(entry)->resizable && next && next->resizable ? entry : -1;
    const int32_t candidate = GetEntry(entry)->resizable ? entry : GroupStart(entry, false);
    return GetEntry(candidate)->resizable ? candidate : -1;
}

bool C_Gui_TabHeader::OnMouseMove(UINT flags, CPoint point)
{
    if (mbResizing) {
        mTable.GetMouse().HoldCursor();
        ResizeTo(point.x);
        return true;
    }
    if (mbMoving) {
        TrackMove(point);
        return true;
    }
    if (flags & MK_LBUTTON) {
        if (!StartsMove(point))
            return mbCaptured;
        mMovedIndex = GroupStart(ColumnFromX(mPressPoint.x), false);
        mMoveCursor = MakeMoveCursor();
        mbMoving = true;
        TrackMove(point);
        return true;
    }
    mResizeCandidate = FindResizeCandidate(point);
    if (mResizeCandidate >= 0)
        mTable.GetMouse().HoldCursor();
    if (mResizeCandidate >= 0 && GetEntry(mResizeCandidate)->GetWidth() <= 1)
        mTable.GetMouse().SetTableCursor(MakeOpenCursor());
    else
        mTable.GetMouse().SetCursorShape(mResizeCandidate >= 0 ? IDC_SIZEWE : 0);
    return mResizeCandidate >= 0 || point.y < mTable.GetDataRect().top;
}

// The cursor over a column that has no width left and can be pulled open again.
HCURSOR C_Gui_TabHeader::MakeOpenCursor()
{
    constexpr std::string_view kShape[] = {
        "WWW         ", //
        "WBW         ", //
        "WBW   WW    ", //
        "WBW   WBW   ", //
        "WBWWWWWBBW  ", //
        "WBBBBBBBBBW ", //
        "WBWWWWWBBW  ", //
        "WBW   WBW   ", //
        "WBW   WW    ", //
        "WBW         ", //
        "WWW         ", //
    };
    constexpr int32_t kSize = 32;
    constexpr int32_t kMiddle = 5;
    const int32_t dot = ScaleWidgetSize(100) / 100; // only whole multiples keep the shape
    C_OffscreenDC picture;
    if (!picture.CreateDrawingSurface(kSize * dot, kSize * dot))
        return 0;
    picture.Fill(kCursorKey);
    for (int32_t y = 0; y < static_cast<int32_t>(std::size(kShape)); ++y) {
        for (int32_t x = 0; x < static_cast<int32_t>(kShape[y].size()); ++x) {
            if (kShape[y][static_cast<size_t>(x)] != ' ')
                FillSolid(picture, x * dot, y * dot, dot, dot, kShape[y][static_cast<size_t>(x)] == 'W' ? 0xFFFFFF : 0);
        }
    }
    return SetGlobalBitmapCursor(picture.GetCurrentObject(OBJ_BITMAP), 0, kMiddle * dot);
}

void C_Gui_TabHeader::BeginPress(const CPoint& point)
{
    mTable.SetCapture();
    mbCaptured = true;
    mPressPoint = point;
}

void C_Gui_TabHeader::OnLButtonDown(UINT, CPoint point)
{
    BeginPress(point);
    mPressColumn = ColumnFromX(point.x);
    mPressLine = LineFromY(point.y);
    mResizeCandidate = FindResizeCandidate(point);
    if (mResizeCandidate < 0)
        return;
    C_Gui_TabHeaderInfo& entry = *GetEntry(mResizeCandidate);
    entry.actualWidth = entry.GetWidth();
    entry.widthOverride.reset();
    mResizeStartWidth = entry.actualWidth;
    mResizeStartX = point.x;
    mbResizing = true;
    mbLiteralWidths = false;
    HoldWidths();
}

// The columns up to the held border keep their widths, also when the server changes others before the mouse moves.
void C_Gui_TabHeader::HoldWidths()
{
    for (int32_t i = 0; i <= mResizeCandidate; ++i) {
        if (GetEntry(i)->TakesRoom())
            GetEntry(i)->requestedWidth = GetEntry(i)->actualWidth;
    }
}

void C_Gui_TabHeader::ResizeTo(int32_t x)
{
    GetEntry(mResizeCandidate)->actualWidth = Clamp(mResizeStartWidth + x - mResizeStartX);
    HoldWidths();
    Notify({.areWidthsNew = true});
    mTable.UpdateLayout();
    mTable.UpdateWindow();
}

int32_t C_Gui_TabHeader::Clamp(int32_t width) const
{
    constexpr int32_t kWidest = 32767;
    return std::clamp(width, 1, kWidest);
}

void C_Gui_TabHeader::OnLButtonUp(UINT, CPoint point)
{
    const bool wasResizing = std::exchange(mbResizing, false);
    if (mbMoving) {
        FinishMove();
    } else if (wasResizing) {
        KeepWidths();
    } else {
        ReportClick(point);
    }
    EndPress();
    ReportLayout(wasResizing);
}

void C_Gui_TabHeader::FitColumn(int32_t entry)
{
    AutoSizeColumn(entry, false);
    ReportLayout(false);
}

// The layout comes first: after a drag the columns share the room again, and the listener must see these widths.
void C_Gui_TabHeader::ReportLayout(bool wasResizing)
{
    mTable.UpdateLayout(true);
    Notify({.areWidthsNew = true, .byUser = true, .wasResizing = wasResizing});
}

void C_Gui_TabHeader::EndPress()
{
    mPressColumn = mPressLine = -1;
    mResizeCandidate = -1;
    if (std::exchange(mbCaptured, false))
        ReleaseCapture();
}

void C_Gui_TabHeader::KeepWidths()
{
    mbUserResized = true;
    for (const auto& entry : mEntries) {
        if (entry->TakesRoom())
            entry->requestedWidth = entry->actualWidth;
    }
}

void C_Gui_TabHeader::StopDrag()
{
    mbInterrupted |= std::exchange(mbResizing, false);
    if (mbMoving)
        CancelColumnMove();
    EndPress();
}

// The width to which the user has dragged the border so far stays.
void C_Gui_TabHeader::ReportInterruptedDrag()
{
    if (!std::exchange(mbInterrupted, false))
        return;
    KeepWidths();
    ReportLayout(true);
}

void C_Gui_TabHeader::CancelDrag()
{
    StopDrag();
    ReportInterruptedDrag();
}

void C_Gui_TabHeader::GiveUpDrag()
{
    if (mbResizing)
        ResizeTo(mResizeStartX);
    CancelDrag();
}

// A table that is hidden under the mouse loses the capture, and never hears that the button was released.
void C_Gui_TabHeader::OnCaptureLost()
{
    if (std::exchange(mbCaptured, false))
        CancelDrag();
}

void C_Gui_TabHeader::ReportClick(CPoint point)
{
    constexpr WidgetLength kEndWidth{22};
    const int32_t column = ColumnFromX(point.x);
    const int32_t line = LineFromY(point.y);
    if (column < 0 || line < 0 || column != mPressColumn || line != mPressLine)
        return;
    const C_Gui_TabHeaderInfo& entry = *GetEntry(column);
    const Line& clicked = entry.lines[static_cast<size_t>(line)];
    if (clicked.isEditable)
        return;
    const int32_t left = *entry.paintedX;
    const int32_t right = std::min(left + entry.GetWidth(), mLaidOutWidth);
    int32_t part = 0;
    if (point.x < left + kEndWidth)
        part = clicked.leftImage > 0 ? 1 : -1;
    else if (point.x > right - kEndWidth + 1)
        part = clicked.rightImage > 0 ? 2 : -2;
    mTable.OnHeaderClick(column, line, point, part);
}

// --- Moving a column ------------------------------------------------------------------------------------------------

bool C_Gui_TabHeader::StartsMove(CPoint point) const
{
    constexpr WidgetLength kReach{5};
    const int32_t bottom = mTable.GetTopBand() + mHeight;
    const bool isFar = std::abs(point.x - mPressPoint.x) > kReach || std::abs(point.y - mPressPoint.y) > kReach;
    const int32_t pressed = ColumnFromX(mPressPoint.x);
    return mbCaptured && isFar && pressed > 0 && mTable.GetProtocolVersion() >= since::kColumnOrder &&
           point.y < bottom && mPressPoint.y < bottom && GetEntry(GroupStart(pressed, false))->movable;
}

int32_t C_Gui_TabHeader::DropIndexAt(int32_t x) const
{
    const int32_t last = GetEntryCount() - 1;
    int32_t entry = ColumnFromX(x);
    if (entry < 0)
        return x < 0 ? 0 : last;
    entry = std::clamp(GroupStart(entry, true), 1, last);
    const C_Gui_TabHeaderInfo& info = *GetEntry(entry);
    return x - info.paintedX.value_or(0) < info.GetWidth() / 2 ? entry - 1 : GetMovedEnd(entry);
}

// The cursor shows the caption, with the arrow below it.
HCURSOR C_Gui_TabHeader::MakeMoveCursor()
{
    constexpr WidgetLength kArrowRoom{24}, kWidest{400};
    int32_t width = 0;
    for (int32_t entry = mMovedIndex; entry <= GetGroupEnd(mMovedIndex); ++entry)
        width += GetEntry(entry)->GetWidth();
    width = std::clamp<int32_t>(width, 1, kWidest);
    C_OffscreenDC picture;
    if (!picture.CreateDrawingSurface(width, mHeight + kArrowRoom))
        return 0;
    picture.Fill(kCursorKey);
    PaintEntry(picture, mMovedIndex, CRect(0, 0, width, mHeight));
    DrawIconEx(picture, width / 2, mHeight, LoadCursor(0, IDC_ARROW), 0, 0, 0, 0, DI_NORMAL);
    return SetGlobalBitmapCursor(picture.GetCurrentObject(OBJ_BITMAP), width / 2, mHeight);
}

void C_Gui_TabHeader::TrackMove(CPoint point)
{
    if (!(GetKeyState(VK_LBUTTON) & 0x8000) || (GetKeyState(VK_RBUTTON) & 0x8000)) {
        CancelColumnMove();
        return;
    }
    mTable.GetMouse().SetTableCursor(mMoveCursor);
    if (std::exchange(mDropIndex, DropIndexAt(point.x)) != mDropIndex)
        mTable.Invalidate();
}

void C_Gui_TabHeader::CancelColumnMove()
{
    mbMoving = false;
    mDropIndex = mMovedIndex = -1;
    mTable.GetMouse().SetCursorShape(0);
    mTable.Invalidate();
}

void C_Gui_TabHeader::FinishMove()
{
    const int32_t moved = mMovedIndex;
    const int32_t drop = mDropIndex;
    CancelColumnMove();
    const int32_t end = GetMovedEnd(moved);
    if (moved < 1 || drop < 0 || (drop >= moved - 1 && drop <= end))
        return;
    MoveEntry(moved, drop > moved ? drop - end + moved : drop + 1);
}

int32_t C_Gui_TabHeader::GetMovedEnd(int32_t entry) const
{
    while (GetEntry(entry + 1) && (GetEntry(entry + 1)->isMergedFollower || GetEntry(entry + 1)->isGroupMember))
        ++entry;
    return entry;
}

void C_Gui_TabHeader::MoveEntry(int32_t from, int32_t to)
{
    const int32_t count = GetMovedEnd(from) - from + 1;
    mTable.MoveColumns(from, count, to > from ? to + count - 1 : to - 1);
    mTable.OnColumnMoved(to);
}

} // namespace client
