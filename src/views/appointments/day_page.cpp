/*
 * Draws one day as a scrolling grid of half hours below a header and the bars of long
 * appointments, and turns mouse and key input into choices that the owner keeps. The scroll bar
 * holds the state of the grid: its page size is the number of visible rows and its position is the
 * first of them. Painting and hit testing start with Rebuild, which renews the lists of indices
 * into the owner's sorted appointments when they are outdated. Positions handed to the owner count
 * in its unsorted list instead. A day chosen by key is held back until a key is released.
 */
#include "views/appointments/calendar.h"

#include "graphics/cache/graphic_cache.h"
#include "graphics/drawing/colour_words.h"
#include "graphics/drawing/frames.h"
#include "gui/lengths.h"
#include "platform/system/clock.h"
#include "platform/system/system_values.h"
#include "platform/window/key_use.h"

#include <algorithm>

namespace client {

namespace {

constexpr COLORREF kWhite = RGB(255, 255, 255), kGrey = RGB(128, 128, 128), kPaper = RGB(214, 211, 206);
// The other hours have the colour that marks today on the month page.
constexpr COLORREF kWorkingHours = RGB(255, 255, 214);
constexpr COLORREF kHourLine = RGB(239, 211, 156), kHalfHourLine = RGB(247, 231, 181);

} // namespace

// Gives the scroll bar a page size before the first layout, because GetVisibleRows and GetGridTop
// read it from there. UpdatePage later replaces the 16 rows with the number that fits.
int C_Fe_Tagesansicht::OnCreate(CREATESTRUCT* create)
{
    SCROLLINFO info;
    info.fMask = SIF_RANGE | SIF_PAGE | SIF_POS;
    info.nMax = kSlots - 1;
    info.nPage = info.nPos = 16; // the page opens at eight o'clock
    SetScrollInfo(SB_VERT, &info);
    return CWnd::OnCreate(create);
}

// --- Places ---------------------------------------------------------------------------------------------------------

int32_t C_Fe_Tagesansicht::GetVisibleRows() const
{
    SCROLLINFO info;
    info.fMask = SIF_PAGE;
    GetScrollInfo(SB_VERT, &info);
    return static_cast<int32_t>(info.nPage);
}

// Whole rows are counted up from the bottom edge, so pixels that do not fill a row are left above
// the grid. With rows of 20 pixels, a height of 500 and 16 visible rows, the grid would start at
// 180.
int32_t C_Fe_Tagesansicht::GetGridTop() const
{
    return ClientRect().bottom - kSlotHeight * GetVisibleRows();
}

void C_Fe_Tagesansicht::UpdatePage()
{
    const int32_t height = ClientRect().bottom;
    // Each bar takes its height away from the grid. With many bars or a low window the result can
    // be zero or negative, so the page size is clamped to at least one row.
    const int32_t rows = (height - kBarStep * static_cast<int32_t>(mLists.bars.size()) - kDayHeader) / kSlotHeight;
    SCROLLINFO info;
    info.fMask = SIF_PAGE | SIF_RANGE;
    info.nMax = kSlots - 1;
    // The position is not set here, but Windows moves it back if a larger page would reach past
    // the last row.
    info.nPage = static_cast<UINT>(std::clamp(rows, 1, kSlots));
    SetScrollInfo(SB_VERT, &info);
}

void C_Fe_Tagesansicht::Rebuild()
{
    // New lists always need a new layout, while a layout alone keeps the lists. Both flags are
    // cleared as they are read, so repeated calls cost nothing until one is set again.
    if (std::exchange(mbRebuild, false)) {
        mLists = BuildDayLists(mOwner.GetSortedAppointments(), mOwner.GetRangeStart());
        mbRelayout = true;
    }
    if (!std::exchange(mbRelayout, false))
        return;
    // This must come before the layout: a page that holds all rows hides the scroll bar, which
    // widens the client area that LayoutDay receives.
    UpdatePage();
    LayoutDay(mLists, mOwner.GetSortedAppointments(), ClientRect());
}

// The stored rectangle is relative to the top of its slot, so scrolling needs no new layout. With
// the scroll position at 16, a block of slot 18 is moved to two rows below the top of the grid,
// and one of slot 15 to one row above it. Bars, in contrast, are stored in window coordinates.
RECT C_Fe_Tagesansicht::PlaceBlock(const S_TerminDisplayInfo& info, size_t slot) const
{
    RECT rect = info.rect;
    OffsetRect(&rect, 0, GetGridTop() + kSlotHeight * (static_cast<int32_t>(slot) - GetScrollPos()));
    return rect;
}

// --- Painting -------------------------------------------------------------------------------------------------------

void C_Fe_Tagesansicht::Paint(HDC dc)
{
    // Must precede GetGridTop, since a changed number of bars changes the number of visible rows.
    Rebuild();
    const CRect client = ClientRect();
    const int32_t top = GetGridTop();
    const int depth = SaveDC(dc);
    SelectObject(dc, mOwner.GetLargeFont());
    SetTextColor(dc, 0);
    SetBkMode(dc, TRANSPARENT);
    FillSolid(dc, client, kPaper);
    PaintHeader(dc, client);
    // Fills the area between header and grid, including the pixels left over above the first row.
    // The bars are painted on top of it.
    FillSolid(dc, kTimeColumn, client.top + ScaleWidgetSize(16), client.right - kTimeColumn,
              top - client.top - ScaleWidgetSize(16), kGrey);
    PaintBars(dc, client);
    PaintHours(dc, client);
    PaintBlocks(dc, client);
    FillSolid(dc, kTimeColumn - 2, client.top, 1, client.Height(), kGrey);
    FillSolid(dc, kTimeColumn - 1, client.top, 1, client.Height(), GetLineColour());
    RestoreDC(dc, depth);
}

void C_Fe_Tagesansicht::PaintHeader(HDC dc, const RECT& client) const
{
    const RECT box{kTimeColumn, client.top, client.right, client.top + ScaleWidgetSize(16)};
    const int32_t width = box.right - box.left;
    FillSolid(dc, box.left, box.top, width, 1, kWhite);
    FillSolid(dc, box.left, box.top, 1, ScaleWidgetSize(16) - 1, kWhite);
    FillSolid(dc, box.left, box.bottom - 1, width, 1, kGrey);
    FillSolid(dc, box.right - 1, box.top, 1, ScaleWidgetSize(16), kGrey);

    const C_LaenderCache_Eintrag& country = mOwner.GetCountryEntry();
    const C_Date& day = mOwner.GetRangeStart();
    const C_StringU week = country.textsA[0].IsEmpty() ? C_StringU(u"Week") : country.textsA[0].GetU();
    C_StringU suffix;
    suffix.Format(u",     %s %i", week.GetText(), mOwner.GetWeekNumber(day));
    const auto write = [&](const C_MultiString& pattern) {
        return day.Format(&country, pattern).GetU().Concat(suffix);
    };
    C_StringU text = write(mOwner.GetLongDatePattern());
    // The week suffix counts towards the width, and the short pattern is used without measuring it
    // again.
    if (MeasureTextExtent(text, dc) > width - ScaleWidgetSize(8))
        text = write(mOwner.GetShortDatePattern());
    DrawLineOfText(dc, text, {box.left, box.top + 1, box.right, box.bottom}, DT_CENTER);
}

void C_Fe_Tagesansicht::PaintBars(HDC dc, const RECT&) const
{
    C_Fe__GrafikCache& graphics = mOwner.GetController()->GetGraphicTable();
    const C_Date& day = mOwner.GetRangeStart();
    for (const S_TerminDisplayInfo& bar : mLists.bars) {
        const C_Fe__Termin& appointment = *mOwner.GetSortedAppointments()[bar.index];
        // The selection is compared by address, so without a selected appointment no bar matches.
        RECT text = DrawAppointmentBar(dc, bar.rect, appointment, day, &appointment == mOwner.GetSelectedAppointment());
        if (appointment.HasGraphic()) {
            if (C_GDIImage* image =
                    graphics.GetGDIImage(appointment.graphic.GetId(), ScaleWidgetSize(14), ScaleWidgetSize(14)))
                image->Draw(dc, text.left, text.top);
            // The space is reserved even if the cache returns no image, so the text has the same
            // place with and without it.
            text.left += ScaleWidgetSize(18);
        }
        C_StringU line = appointment.GetTimeText(day);
        if (!appointment.GetLines().empty())
            line.Append(appointment.GetLines().front());
        --text.top;
        DrawLineOfText(dc, line, text);
    }
}

void C_Fe_Tagesansicht::PaintHours(HDC dc, const RECT& client) const
{
    const int32_t gridTop = GetGridTop();
    const int depth = SaveDC(dc);
    // At an odd scroll position the first hour begins above the grid. At 17 the loop starts with
    // hour 8, whose top lies one row higher, and the clipping keeps that half off the bars.
    IntersectClipRect(dc, client.left, gridTop, client.right, client.bottom);
    for (int32_t hour = GetScrollPos() / 2; hour < 24; ++hour) {
        const int32_t top = gridTop + kSlotHeight * (2 * hour - GetScrollPos());
        if (top >= client.bottom)
            break;
        PaintHour(dc, hour, top, client.right);
    }
    FillSolid(dc, kTimeColumn, gridTop, kTimeStrip, client.bottom - gridTop, RGB(255, 255, 255));
    FillSolid(dc, kTimeColumn + kTimeStrip - 1, gridTop, 1, client.bottom - gridTop, GetLineColour());
    RestoreDC(dc, depth);
}

void C_Fe_Tagesansicht::PaintHour(HDC dc, int32_t hour, int32_t top, int32_t right) const
{
    const int32_t left = kTimeColumn + kTimeStrip;
    const int32_t middle = top + kSlotHeight;
    // The end is exclusive: the last working half hour starts at 16:30.
    const bool isWorking = hour >= 8 && hour < 17;
    FillSolid(dc, left, top, right - left, 2 * kSlotHeight, isWorking ? kWorkingHours : kTodayColour);
    FillSolid(dc, left, top, right - left, 1, kHourLine);
    FillSolid(dc, left, middle, right - left, 1, kHalfHourLine);

    // The fonts are created on the first call and shared by all later ones. The last one stays
    // selected in the device context until PaintHours restores it.
    static const C_Font kHours("Arial", 18), kMinutes("Arial", 12);
    FillSolid(dc, ScaleWidgetSize(8), top, ScaleWidgetSize(44), 1, GetLineColour());
    // Both lines end at the same place, 8 + 44 = 36 + 16 = 52, so the half hour is a shorter mark
    // aligned on the right.
    FillSolid(dc, ScaleWidgetSize(36), middle, ScaleWidgetSize(16), 1, GetLineColour());
    C_StringU number;
    number.Format(u"%02d", hour);
    SelectObject(dc, kHours.GetFont());
    DrawLineOfText(dc, number,
                   {ScaleWidgetSize(8), top + ScaleWidgetSize(4), ScaleWidgetSize(36), top + 2 * kSlotHeight});
    SelectObject(dc, kMinutes.GetFont());
    DrawLineOfText(dc, u"00", {ScaleWidgetSize(34), top, ScaleWidgetSize(54), middle}, DT_CENTER | DT_BOTTOM);
}

void C_Fe_Tagesansicht::PaintBlocks(HDC dc, const RECT& client)
{
    const int32_t gridTop = GetGridTop();
    // One row more than the visible ones is included, and anything below the window is clipped.
    const size_t last = static_cast<size_t>(std::min(kSlots, GetScrollPos() + GetVisibleRows() + 1));
    const int depth = SaveDC(dc);
    IntersectClipRect(dc, client.left, gridTop, client.right, client.bottom);
    SelectObject(dc, mOwner.GetLargeFont());
    RECT selected{};
    // Starts at slot 0 rather than at the scroll position, because a block belongs to the slot in
    // which it begins. At position 16, a block from slot 14 that is four rows high still reaches
    // two rows into view.
    for (size_t slot = 0; slot < last; ++slot) {
        for (const S_TerminDisplayInfo& info : mLists.slots[slot]) {
            const RECT rect = PlaceBlock(info, slot);
            if (rect.bottom <= gridTop)
                continue;
            PaintBlock(dc, info, rect);
            if (mOwner.GetSortedAppointments()[info.index] == mOwner.GetSelectedAppointment())
                selected = rect;
        }
    }
    // The handles come after all blocks, so that no neighbour covers them, and after the clipping
    // is lifted, because they need a larger area. They are left out if the selected block was not
    // painted.
    RestoreDC(dc, depth);
    if (!IsRectEmpty(&selected))
        PaintHandles(dc, client, selected);
}

void C_Fe_Tagesansicht::PaintHandles(HDC dc, const RECT& client, const RECT& selected) const
{
    constexpr WidgetLength kHandle{4};
    const int depth = SaveDC(dc);
    // The area begins one handle height above the grid; otherwise the upper handle of a block in
    // the first visible row would be cut off.
    IntersectClipRect(dc, client.left, GetGridTop() - kHandle, client.right, client.bottom);
    for (const int32_t top : {selected.top - kHandle, selected.bottom}) {
        const RECT handle{selected.left, top, selected.right, top + kHandle};
        FillSolid(dc, handle, kBlockSelectionColour);
        DrawRectFrameFromRect(dc, handle, GetLineColour());
    }
    RestoreDC(dc, depth);
}

void C_Fe_Tagesansicht::PaintBlock(HDC dc, const S_TerminDisplayInfo& info, const RECT& rect) const
{
    const C_Fe__Termin& appointment = *mOwner.GetSortedAppointments()[info.index];
    FillSolid(dc, rect, RGB(255, 255, 255));
    DrawRectFrameFromRect(dc, rect, GetLineColour());
    const int32_t start = MinuteOf(appointment.start);
    const int32_t end = MinuteOf(appointment.end);
    // The strip shows the exact time inside a block that starts on a half hour. For 9:10 to 9:50,
    // the minutes 550 and 590, it begins 10/30 of a row below the top and ends 50/30 of a row
    // below it, as 590 - 540 = 50.
    const int32_t from = rect.top + kSlotHeight * (start % 30) / 30;
    const int32_t to = rect.top + kSlotHeight * (end - start / 30 * 30) / 30;
    // At least one pixel is drawn, even if the end is not later than the start.
    FillSolid(dc, rect.left, from, kTimeStrip, std::max(to - from, 1), kBlockSelectionColour);
    DrawRectFrame(dc, rect.left, rect.top, kTimeStrip, rect.bottom - rect.top, GetLineColour());

    constexpr WidgetLength kInset{2};
    RECT text{rect.left + kTimeStrip + kInset, rect.top + kInset, rect.right - 1, rect.bottom};
    if (appointment.HasGraphic()) {
        C_Fe__GrafikCache& graphics = mOwner.GetController()->GetGraphicTable();
        if (C_GDIImage* image =
                graphics.GetGDIImage(appointment.graphic.GetId(), ScaleWidgetSize(16), ScaleWidgetSize(16)))
            image->Draw(dc, text.left, text.top);
        text.left += ScaleWidgetSize(18);
    }
    std::vector<C_StringU> lines = appointment.GetLines();
    // The time is written only if the start or the end is off the half hour, as the edges of the
    // block show it otherwise.
    if (start % 30 || end % 30) {
        const C_StringU time = appointment.GetTimeText(appointment.start);
        const C_StringU title = lines.empty() ? C_StringU() : lines.front();
        const auto room = static_cast<size_t>((rect.bottom - text.top) / kTextLine);
        if (MeasureTextExtent(time.Concat(title), dc) <= text.right - text.left || lines.empty()) {
            // An appointment without text has no first line yet, so one is made to hold the time.
            lines.resize(std::max<size_t>(lines.size(), 1));
            lines.front() = time.Concat(title);
        } else if (room >
                   lines.size()) { // a narrow block shows the title rather than the time, which its strip shows as well
            // Needs a spare line: two lines of text get the time above them if there is room for
            // three, but not for two.
            lines.insert(lines.begin(), time);
        }
    }
    for (const C_StringU& line : lines) {
        DrawLineOfText(dc, line, text);
        text.top += kTextLine;
    }
}

// --- Mouse ----------------------------------------------------------------------------------------------------------

C_AppointmentPage::S_Hit C_Fe_Tagesansicht::HitTest(const POINT& point)
{
    Rebuild(); // the server may have removed appointments since the last painting
    S_Hit hit{nullptr, mOwner.GetRangeStart()};
    const auto take = [&](const S_TerminDisplayInfo& info, const RECT& rect) {
        if (PtInRect(&rect, point) && !hit.appointment)
            hit.appointment = mOwner.GetSortedAppointments()[info.index];
    };
    // Above the grid only bars count. Blocks that are scrolled partly out of the grid have
    // rectangles reaching up here, but are clipped when painted and must not be hit.
    if (point.y < GetGridTop()) {
        for (const S_TerminDisplayInfo& bar : mLists.bars)
            take(bar, bar.rect);
        return hit;
    }
    for (size_t slot = 0; slot < mLists.slots.size(); ++slot) {
        for (const S_TerminDisplayInfo& info : mLists.slots[slot])
            take(info, PlaceBlock(info, slot));
    }
    return hit;
}

bool C_Fe_Tagesansicht::OnClick(const POINT& point)
{
    if (mOwner.IsInsideReadOnly())
        return false;
    const S_Hit hit = HitTest(point);
    const int32_t row = std::clamp(RowAt(point.y), 0, kSlots - 2);
    // Two rows make an hour: row 19 gives 9:30.
    const C_DateTime time(hit.day, row / 2, row % 2 * 30, 0);
    // The index of a block refers to the sorted list, so the position is looked up in the unsorted
    // one, from which the owner reads its selection.
    const int32_t position = hit.appointment ? mOwner.GetAppointments().IndexOf(hit.appointment) + 1 : -1;
    mOwner.SelectAppointment(position);
    // Choosing an appointment leaves the current time as it was; only a click on a free place
    // moves it.
    if (!hit.appointment)
        mOwner.SetCurrentDateTime(time, true);
    mOwner.RecordChoice(time, position);
    RedrawNow();
    return hit.appointment;
}

C_Fe_Tagesansicht::S_Place C_Fe_Tagesansicht::GetPlace(const POINT& point)
{
    if (const S_Hit hit = HitTest(point); hit.appointment)
        return {mOwner.GetAppointments().IndexOf(hit.appointment) + 1, -1};
    // Asked after HitTest, whose rebuild can move the top of the grid. A point on the header or
    // between the bars yields neither a position nor a minute.
    if (point.y < GetGridTop())
        return {};
    return {-1, std::clamp(RowAt(point.y), 0, kSlots - 1) * 30};
}

void C_Fe_Tagesansicht::OnLButtonDblClk(UINT flags, CPoint point)
{
    CWnd::OnLButtonDblClk(flags, point);
    const S_Place place = GetPlace(point);
    mOwner.SendDoubleClick(mOwner.GetRangeStart(), place.position, place.minute);
}

// The selected appointment of this day, or the current time.
std::optional<C_Fe_Tagesansicht::S_Place> C_Fe_Tagesansicht::FindMark() const
{
    const C_Fe__Termin* const selected = mOwner.GetSelectedAppointment();
    const C_DateTime& current = mOwner.GetCurrentDateTime();
    const C_Date& day = mOwner.GetRangeStart();
    // An appointment that began on an earlier day or ends on a later one counts as well.
    if (selected && !selected->start.IsAfter(day) && !selected->end.IsBefore(day))
        return S_Place{mOwner.GetAppointments().IndexOf(selected) + 1, -1};
    // The minute is rounded down to its row: 9:50 is minute 590 and becomes 570.
    if (mOwner.HasCurrentDate() && static_cast<const C_Date&>(current) == day)
        return S_Place{-1, MinuteOf(current) / 30 * 30};
    return {};
}

void C_Fe_Tagesansicht::OnContextMenu(CWnd*, CPoint point)
{
    // This is asked before DefaultPopupPosition gets the point, because a menu opened by key comes
    // with the point (-1, -1) instead of a real place.
    const std::optional<S_Place> mark = IsByKey(point) ? FindMark() : std::nullopt;
    mOwner.DefaultPopupPosition(point);
    CPoint inside = point;
    ScreenToClient(&inside);
    // The mark is preferred to the place under the menu. The menu itself needs screen coordinates,
    // whereas GetPlace needs those of the window.
    const S_Place place = mark ? *mark : GetPlace(inside);
    mOwner.RequestMenu(point, mOwner.GetRangeStart(), place.position, place.minute);
}

void C_Fe_Tagesansicht::AutoScrollAtPoint(const POINT& point, bool hasJustCome)
{
    constexpr uint32_t kPause = 100;
    constexpr WidgetLength kZone{40};
    const int32_t top = GetGridTop();
    const int32_t bottom = ClientRect().bottom;
    const bool isNearTop = point.y > top && point.y < top + kZone;
    const bool isNearBottom = point.y > bottom - kZone && point.y < bottom;
    // The wait starts anew outside the edge zones and on arrival, so a drag that merely crosses an
    // edge does not scroll at once.
    if ((!isNearTop && !isNearBottom) || hasJustCome)
        mEdgeScroll.Begin();
    else if (mEdgeScroll.IsDue(kPause))
        ScrollBy(isNearTop ? -1 : 1);
}

double C_Fe_Tagesansicht::GetMomentAt(const POINT& point)
{
    constexpr int32_t kHalfHour = 1800; // seconds
    // Counts pixels from midnight, including the rows scrolled away, and multiplies first to keep
    // parts of a row. With rows of 20 pixels and position 16, a point 40 pixels into the grid
    // gives 360 * 1800 / 20 = 32400 seconds, which is 9:00.
    const int32_t seconds = (point.y + kSlotHeight * GetScrollPos() - GetGridTop()) * kHalfHour / kSlotHeight;
    // The digits after the point are the seconds of the day, not a fraction of it: 9:00 adds
    // 0.324. The upper limit of 23:59:59 keeps the moment on this day.
    return mOwner.GetRangeStart().ToPacked() + std::clamp(seconds, 0, 86399) / 100000.0;
}

// --- Scrolling and keys ---------------------------------------------------------------------------------------------

void C_Fe_Tagesansicht::ScrollBy(int32_t rows)
{
    // The sum may lie outside the range; Windows limits the position, so callers need not check.
    SetScrollPos(GetScrollPos() + rows);
    RedrawNow();
}

void C_Fe_Tagesansicht::OnVScroll(UINT code, UINT position, CWnd*)
{
    const int32_t rows = GetVisibleRows();
    const int32_t page = rows == 2 || rows == 3 ? 1 : rows - 2;
    switch (code) {
    case SB_LINEUP: ScrollBy(-1); break;
    case SB_LINEDOWN: ScrollBy(1); break;
    case SB_PAGEUP: ScrollBy(-page); break;
    case SB_PAGEDOWN: ScrollBy(page); break;
    // Moving by the whole number of rows reaches the end from any position.
    case SB_TOP: ScrollBy(-kSlots); break;
    case SB_BOTTOM: ScrollBy(kSlots); break;
    case SB_THUMBPOSITION:
    case SB_THUMBTRACK: ScrollBy(static_cast<int16_t>(position) - GetScrollPos()); break;
    default: break;
    }
}

BOOL C_Fe_Tagesansicht::OnMouseWheel(UINT, SHORT delta, CPoint)
{
    if (const int32_t steps = TakeWheelSteps(delta))
        ScrollBy(-steps);
    return TRUE;
}

void C_Fe_Tagesansicht::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    // The codes of the four arrow keys are consecutive, from left over up and right to down.
    if (key >= VK_LEFT && key <= VK_DOWN)
        platform::UseKey();
    if (key == VK_UP || key == VK_DOWN)
        return ScrollBy(key == VK_UP ? -1 : 1);
    if (key != VK_LEFT && key != VK_RIGHT)
        return CWnd::OnKeyDown(key, repeat, flags);
    const C_Date date = TakeKeyDate().PlusDays(key == VK_LEFT ? -1 : 1);
    if (!date.IsValid())
        return;
    // Neither this call nor the one for the range sends anything, so holding the key can run
    // through many days without an event for each. OnKeyUp sends what is pending.
    mOwner.SetCurrentDateTime(C_DateTime(date), false);
    mPendingKeyDate = date;
    mOwner.SetDateRange(date, date, false);
    Invalidate(FALSE);
}

void C_Fe_Tagesansicht::OnKeyUp(UINT key, UINT repeat, UINT flags)
{
    SendKeyDate();
    mOwner.FlushPendingRange();
    CWnd::OnKeyUp(key, repeat, flags);
}

} // namespace client
