/*
 * Drives the pages that show whole weeks: it collects and lays out the cells, paints what the
 * month and the week have in common, and handles mouse, keys and scrolling. Changes set mbRebuild
 * or mbRelayout, and Rebuild does the work later, before painting or hit testing reads mCells.
 * Painting also records the choice it showed and which cells overflow, and later repaints and
 * clicks rely on both. Scrolling and keys first move the owner's range without sending it; it goes
 * out when the scrolling ends or the key is released.
 */
#include "views/appointments/weeks_page.h"

#include "views/appointments/calendar.h"

#include "graphics/cache/graphic_cache.h"
#include "graphics/drawing/frames.h"
#include "gui/lengths.h"
#include "platform/system/clock.h"
#include "platform/system/system_values.h"
#include "platform/system/text.h"
#include "platform/window/key_use.h"

#include <algorithm>

namespace client {

namespace {

constexpr int32_t kFirstScrollWeek = -52, kLastScrollWeek = 52; // counted from the current one
constexpr uint32_t kPatience = 900; // how long, in milliseconds, a drag must stay near an edge before the page scrolls

// How near to an edge, in pixels, a drag scrolls the page, and how near it scrolls fast.
constexpr int32_t kScrollsAtTop = 60, kScrollsFastAtTop = 40;
constexpr int32_t kScrollsAtBottom = 40, kScrollsFastAtBottom = 20;

// Returns a day and a time, given in seconds, as the number that travels to the server.
double ToMoment(const C_Date& day, int64_t seconds)
{
    // The time becomes the fraction seconds / 100000, so noon is .432. The limit of 86399 keeps
    // the foot of a cell within its own day, at 23:59:59.
    return day.ToPacked() + static_cast<double>(std::clamp<int64_t>(seconds, 0, 86399)) / 100000;
}

} // namespace

C_WeeksPage::C_WeeksPage(C_Feme_Termine& owner, const S_WeeksPageKind& kind)
    : C_AppointmentPage(owner)
    , mFirst(C_Date().GetMondayOfWeek())
    , mKind(kind)
    , mScrollAnchor(mFirst)
{
}

int C_WeeksPage::OnCreate(CREATESTRUCT* create)
{
    SCROLLINFO info;
    info.fMask = SIF_RANGE | SIF_PAGE | SIF_POS;
    info.nMin = kFirstScrollWeek;
    info.nMax = kLastScrollWeek;
    // The page size shortens the way of the thumb: with 5 weeks shown, the last position is 52 + 1
    // - 5 = 48, which SB_BOTTOM uses too.
    info.nPage = static_cast<UINT>(mKind.days / 7);
    SetScrollInfo(SB_VERT, &info);
    return CWnd::OnCreate(create);
}

// --- Painting -------------------------------------------------------------------------------------------------------

void C_WeeksPage::Rebuild()
{
    // The owner's range may have changed, so the first day is read again even if no flag is set.
    // New cells have no rectangles yet, and a rebuild therefore forces a layout.
    mFirst = mOwner.GetRangeStart().GetMondayOfWeek();
    if (std::exchange(mbRebuild, false)) {
        mCells = CollectDayCells(mOwner.GetSortedAppointments(), mFirst, mKind.days);
        mbRelayout = true;
    }
    if (std::exchange(mbRelayout, false))
        Layout(ClientRect());
}

void C_WeeksPage::Paint(HDC dc)
{
    const CRect client = ClientRect();
    FillSolid(dc, client, RGB(255, 255, 255));
    Rebuild();
    // OnChoiceChanged needs to know what is on screen, to repaint the cells that lose their mark.
    mPaintedChoice = GetChoice();
    const int depth = SaveDC(dc);
    SelectObject(dc, mOwner.GetSmallFont());
    SetTextColor(dc, 0);
    SetBkMode(dc, TRANSPARENT);
    PaintPage(dc, client);
    // While something is dragged over the page, four lines show where AutoScrollAtPoint begins to
    // scroll and where it speeds up.
    if (mOwner.IsDraggedOver())
        for (const LONG y : {client.top + kScrollsFastAtTop, client.top + kScrollsAtTop,
                             client.bottom - kScrollsFastAtBottom, client.bottom - kScrollsAtBottom})
            FillSolid(dc, client.left, y, client.Width(), 1, kBarColour);
    RestoreDC(dc, depth);
}

C_WeeksPage::S_Choice C_WeeksPage::GetChoice() const
{
    const C_Date& day = mOwner.GetCurrentDateTime();
    return {mOwner.HasCurrentDate() ? day : C_Date::Empty(), mOwner.GetSelectedAppointment()};
}

bool C_WeeksPage::S_Choice::IsIn(const S_DayCell& cell, const C_Date& date) const
{
    // An appointment can stand in the cells of several days, and selecting it concerns all of
    // them.
    return day == date || std::ranges::any_of(cell.appointments, [this](const S_TerminBereichInfo& info) {
               return info.appointment == appointment;
           });
}

void C_WeeksPage::OnChoiceChanged()
{
    // The cells are out of date here, so their areas cannot be used to limit the repainting.
    if (mbRebuild || mbRelayout)
        return Invalidate(FALSE);
    const S_Choice choice = GetChoice();
    for (int32_t i = 0; i < static_cast<int32_t>(mCells.size()); ++i) {
        const S_DayCell& cell = mCells[static_cast<size_t>(i)];
        if (!choice.IsIn(cell, GetDay(i)) && !mPaintedChoice.IsIn(cell, GetDay(i)))
            continue;
        RECT changed = cell.area;
        InflateRect(&changed, 1, 1); // includes the lines around the cell
        InvalidateRect(&changed, FALSE);
    }
}

void C_WeeksPage::PaintWeekNumber(HDC dc, const C_Date& monday, const RECT& area, int32_t points) const
{
    C_StringU number;
    number.Format(u"%d", mOwner.GetWeekNumber(monday));
    // `points` comes from the rows, which are scaled already.
    const int32_t onScreen = MulDiv(points, 96, GetScreenDpi());
    const HGDIOBJ font = SelectObject(dc, C_Font("Arial", onScreen).GetFont());
    const COLORREF colour = SetTextColor(dc, kBarColour);
    TEXTMETRIC metrics{};
    GetTextMetrics(dc, &metrics);
    RECT place = area; // the digits stand at its foot, as appointments begin above
    // Digits have no descenders. Moving the foot down by that much puts them right on the edge,
    // and DT_NOCLIP keeps them whole.
    place.bottom += metrics.tmDescent;
    DrawText(dc, number.GetText(), number.GetLength(), &place, DT_SINGLELINE | DT_BOTTOM | DT_NOCLIP);
    SetTextColor(dc, colour);
    SelectObject(dc, font);
}

C_StringU C_WeeksPage::FormatDay(HDC dc, const C_Date& day, const C_MultiString& longPattern, int32_t width) const
{
    const C_LaenderCache_Eintrag& country = mOwner.GetCountryEntry();
    const C_StringU text = day.Format(&country, longPattern).GetU();
    // The width is measured with the font selected in dc, so the caller must select it first.
    if (MeasureTextExtent(text, dc) < width)
        return text;
    return day.Format(&country, mOwner.GetShortDatePattern()).GetU();
}

// An appointment is shown only if a whole line of its text fits into the cell.
static bool HasRoom(const S_DayCell& cell, const S_TerminBereichInfo& info)
{
    return info.rect.top + kTextLine <= cell.area.bottom;
}

// Where not all appointments have room, a mark in the corner says that there are more.
void C_WeeksPage::PaintAppointments(HDC dc, S_DayCell& cell, const C_Date& day, const S_CellLook& look) const
{
    C_Fe__GrafikCache& graphics = mOwner.GetController()->GetGraphicTable();
    const C_Fe__Termin* selected = mOwner.GetSelectedAppointment();
    // Set anew at each painting and read by OnClick, which accepts a click on the marker only if
    // the cell overflows.
    cell.overflows = false;
    for (const S_TerminBereichInfo& info : cell.appointments) {
        const C_Fe__Termin& appointment = *info.appointment;
        // The rectangles are stacked downwards, so the appointments after this one have no room
        // either.
        if (!HasRoom(cell, info)) {
            cell.overflows = true;
            break;
        }
        const bool isSelected = &appointment == selected;
        const auto& lines = appointment.GetLines();
        const bool isBar = appointment.IsSpanning();
        RECT text = info.rect;
        if (isBar) {
            text = DrawAppointmentBar(dc, info.rect, appointment, day, isSelected);
        } else {
            if (isSelected)
                FillSolid(dc, info.rect, kBlockSelectionColour);
            text.top += look.textTop;
            text.left += 1;
        }
        if (appointment.HasGraphic()) {
            const int32_t side = isBar ? look.barImage : ScaleWidgetSize(16);
            if (C_GDIImage* image = graphics.GetGDIImage(appointment.graphic.GetId(), side, side))
                image->Draw(dc, text.left, isBar ? text.top : info.rect.top);
            text.left += kMonthHeader;
        }
        C_StringU line =
            appointment.GetTimeText(day, info.rect.right - info.rect.left >= ScaleWidgetSize(look.widthForEnd));
        if (!lines.empty())
            line.Append(lines.front());
        // A selected bar is white and keeps black text, while a selected block is blue and needs
        // white.
        const COLORREF colour = SetTextColor(dc, isSelected && !isBar ? RGB(255, 255, 255) : 0);
        DrawLineOfText(dc, line, text);
        // A bar shows one line. In a block, lines that would cross the foot of the cell are left
        // out.
        for (size_t i = 1; i < lines.size() && !isBar; ++i) {
            text.top += kTextLine;
            if (text.top + kTextLine <= cell.area.bottom)
                DrawLineOfText(dc, lines[i], text);
        }
        SetTextColor(dc, colour);
        // This block was drawn in part. Whatever follows starts lower still, so the loop can end.
        if (info.rect.bottom > cell.area.bottom) {
            cell.overflows = true;
            break;
        }
    }
    if (!cell.overflows)
        return;
    const RECT marker = GetOverflowMarker(cell.area);
    FillSolid(dc, marker, RGB(255, 255, 0));
    DrawRectFrameFromRect(dc, marker, GetLineColour());
    const int32_t rows = ScaleWidgetSize(4), above = ScaleWidgetSize(2);
    // Draws a triangle that points down. With rows = 4, its lines are 8, 6, 4 and 2 pixels wide,
    // and each starts one pixel further right.
    for (int32_t row = 0; row < rows; ++row)
        FillSolid(dc, marker.left + rows + row, marker.top + above + row, 2 * (rows - row), 1, 0);
}

// --- Mouse ----------------------------------------------------------------------------------------------------------

int32_t C_WeeksPage::CellFromPoint(const POINT& point)
{
    Rebuild(); // the server may have removed appointments since the last painting
    for (size_t i = 0; i < mCells.size(); ++i) {
        if (PtInRect(&mCells[i].area, point))
            return static_cast<int32_t>(i);
    }
    return -1;
}

C_Fe__Termin* C_WeeksPage::FindAppointment(int32_t cell, const POINT& point) const
{
    const S_DayCell& shown = mCells[static_cast<size_t>(cell)];
    for (const S_TerminBereichInfo& info : shown.appointments) {
        // Painting uses the same HasRoom test, so an appointment that was left out cannot be hit.
        if (PtInRect(&info.rect, point) && HasRoom(shown, info))
            return info.appointment;
    }
    return nullptr;
}

C_AppointmentPage::S_Hit C_WeeksPage::HitTest(const POINT& point)
{
    const int32_t cell = CellFromPoint(point);
    return cell < 0 ? S_Hit() : S_Hit{FindAppointment(cell, point), GetDay(cell)};
}

bool C_WeeksPage::OnClick(const POINT& point)
{
    constexpr int32_t kMarkerHit = -2; // the position that recordings use for a click on the marker
    const int32_t cell = mOwner.IsInsideReadOnly() ? -1 : CellFromPoint(point);
    if (cell < 0)
        return false;
    const C_Date day = GetDay(cell);
    const S_DayCell& shown = mCells[static_cast<size_t>(cell)];
    const RECT marker = GetOverflowMarker(shown.area);
    // The point is already inside the cell, so the marker's right and bottom edges need no test.
    const bool isOnMarker = shown.overflows && point.x > marker.left && point.y > marker.top;
    C_Fe__Termin* appointment = FindAppointment(cell, point);
    mOwner.SetCurrentDateTime(C_DateTime(day), true);
    if (isOnMarker) {
        mOwner.RecordChoice(C_DateTime(day), kMarkerHit);
        // Narrows the range to this day. Returning false then keeps OnLButtonDown from preparing a
        // drag.
        mOwner.SetDateRange(day, day, true);
        return false;
    }
    const int32_t position = appointment ? mOwner.GetAppointments().IndexOf(appointment) + 1 : -1;
    if (appointment)
        mOwner.SelectAppointment(position);
    mOwner.RecordChoice(C_DateTime(day), position);
    OnChoiceChanged();
    UpdateWindow();
    // A drag that starts with this click has to wait before it scrolls the page.
    mNextAutoScroll = GetTickCount() + kPatience;
    return appointment != nullptr;
}

void C_WeeksPage::OnLButtonDblClk(UINT flags, CPoint point)
{
    CWnd::OnLButtonDblClk(flags, point);
    if (const S_Hit hit = HitTest(point); hit.day.IsValid())
        mOwner.SendDoubleClick(hit.day, SelectForEvent(hit), -1);
}

// The marked day, and the selected appointment if it stands there. The point is below the day's number.
C_AppointmentPage::S_Hit C_WeeksPage::FindMark(POINT& point)
{
    Rebuild();
    const S_Choice choice = GetChoice();
    for (int32_t i = 0; i < static_cast<int32_t>(mCells.size()); ++i) {
        const S_DayCell& cell = mCells[static_cast<size_t>(i)];
        if (GetDay(i) != choice.day)
            continue;
        point = {cell.area.left + kMonthHeader, cell.area.top + kMonthHeader};
        // The selected appointment may stand on another day. The menu is then for the marked day
        // alone.
        const auto selected =
            std::ranges::find(cell.appointments, choice.appointment, &S_TerminBereichInfo::appointment);
        return {selected == cell.appointments.end() ? nullptr : selected->appointment, GetDay(i)};
    }
    return {};
}

void C_WeeksPage::OnContextMenu(CWnd*, CPoint point)
{
    CPoint inside;
    S_Hit hit = IsByKey(point) ? FindMark(inside) : S_Hit();
    // A key can open the menu while the marked day is not shown. The position then comes from the
    // owner, as it does for the mouse.
    if (hit.day.IsValid()) {
        point = inside;
        ClientToScreen(&point);
    } else {
        mOwner.DefaultPopupPosition(point);
        inside = point;
        ScreenToClient(&inside);
        hit = HitTest(inside);
    }
    if (hit.day.IsValid())
        mOwner.RequestMenu(point, hit.day, SelectForEvent(hit), -1);
}

void C_WeeksPage::AutoScrollAtPoint(const POINT& point, bool hasJustCome)
{
    constexpr uint32_t kFast = 100, kSlow = 500;
    const CRect client = ClientRect();
    const uint32_t now = GetTickCount();
    const int32_t fromTop = point.y - client.top;
    const int32_t fromBottom = client.bottom - point.y;
    int32_t weeks = 0;
    uint32_t pause = kSlow;
    if (fromTop > 0 && fromTop < kScrollsAtTop) {
        weeks = -1;
        pause = fromTop < kScrollsFastAtTop ? kFast : kSlow;
    } else if (fromBottom > 0 && fromBottom < kScrollsAtBottom) {
        weeks = 1;
        pause = fromBottom < kScrollsFastAtBottom ? kFast : kSlow;
    }
    if (!weeks || hasJustCome) {
        mNextAutoScroll = now + kPatience;
    } else if (static_cast<int32_t>(now - mNextAutoScroll) >= static_cast<int32_t>(pause)) {
        mNextAutoScroll = now;
        ScrollByWeeks(weeks);
        mOwner.FlushPendingRange(); // the server sends the appointments of these weeks only when it knows the range
    }
}

double C_WeeksPage::GetMomentAt(const POINT& point)
{
    const int32_t cell = CellFromPoint(point);
    if (cell < 0)
        return -1;
    const RECT& area = mCells[static_cast<size_t>(cell)].area;
    // In a cell 200 pixels high, a point 50 below the top gives 21600 seconds, or 6:00. The
    // product is taken in 64 bits so that it cannot overflow. The height is not 0, since the point
    // was found inside the cell.
    return ToMoment(GetDay(cell), int64_t{point.y - area.top} * 86400 / (area.bottom - area.top));
}

// --- Scrolling ------------------------------------------------------------------------------------------------------

void C_WeeksPage::ShowWeek(const C_Date& monday, int32_t scrollPosition, bool send)
{
    mLastScroll = GetMessageTime();
    mOwner.SetDateRange(monday, monday.PlusDays(mKind.days - 1), send);
    mFirst = monday;
    // mFirst already names the new week, but the cells still hold the old one.
    MarkForRebuild();
    SetScrollPos(scrollPosition);
    Invalidate(FALSE);
}

bool C_WeeksPage::ScrollByWeeks(int32_t weeks)
{
    if (GetMessageTime() - mLastScroll < mKind.pause)
        return false;
    // The range is not sent yet: OnMouseWheel, AutoScrollAtPoint and SB_ENDSCROLL see to that.
    ShowWeek(mFirst.PlusDays(7 * weeks), GetScrollPos() + weeks, false);
    return true;
}

void C_WeeksPage::OnVScroll(UINT code, UINT position, CWnd*)
{
    // The message carries 16 bits, so a position of -3 arrives as 65533.
    const auto thumb = static_cast<int16_t>(position); // positions before the anchor are negative
    const C_Date thisWeek = C_Date().GetMondayOfWeek();
    const int32_t page = mKind.weeksPerPage;
    switch (code) {
    case SB_LINEUP: ScrollByWeeks(-1); break;
    case SB_LINEDOWN: ScrollByWeeks(1); break;
    case SB_PAGEUP: ShowWeek(mFirst.PlusDays(-7 * page), GetScrollPos() - page, false); break;
    case SB_PAGEDOWN: ShowWeek(mFirst.PlusDays(7 * page), GetScrollPos() + page, false); break;
    case SB_THUMBPOSITION:
    case SB_THUMBTRACK: ShowWeek(mScrollAnchor.PlusDays(7 * thumb), thumb, false); break;
    case SB_TOP: ShowWeek(thisWeek.PlusDays(7 * kFirstScrollWeek), kFirstScrollWeek, false); break;
    case SB_BOTTOM: {
        const int32_t last = kLastScrollWeek + 1 - mKind.days / 7;
        ShowWeek(thisWeek.PlusDays(7 * last), last, false);
        break;
    }
    case SB_ENDSCROLL: {
        // When the scroll bar comes near one of its ends, it is centred again on the shown week, so that the user can
        // scroll on for years.
        const bool isNearEnd = GetScrollPos() < -40 || GetScrollPos() > 32;
        if (isNearEnd)
            mScrollAnchor = mFirst;
        // Dragging the thumb may pass many weeks, but the range is sent once, here at the end.
        ShowWeek(mFirst, isNearEnd ? 0 : GetScrollPos(), true);
        break;
    }
    default: break;
    }
}

BOOL C_WeeksPage::OnMouseWheel(UINT, SHORT delta, CPoint)
{
    const int32_t steps = TakeWheelSteps(delta);
    // Turning the wheel forward gives positive steps and goes to earlier weeks, hence the minus.
    // No SB_ENDSCROLL follows a turn of the wheel, so the range is sent at once.
    if (steps && mOwner.IsNavigationAllowed() && ScrollByWeeks(-steps))
        // The server then sends the appointments of these weeks.
        mOwner.SetDateRange(mFirst, mFirst.PlusDays(mKind.days - 1), true);
    return TRUE;
}

// --- Keys -----------------------------------------------------------------------------------------------------------

void C_WeeksPage::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    const auto step = std::ranges::find(mKind.keySteps, key, &S_WeeksPageKind::S_KeyStep::key);
    if (step == mKind.keySteps.end())
        return CWnd::OnKeyDown(key, repeat, flags);
    platform::UseKey();
    C_Date date = TakeKeyDate();
    date.AddMonths(step->months);
    date.AddDays(step->days);
    // The step has not been stored yet, so an invalid date leaves the current one as it was.
    if (!date.IsValid())
        return;
    mOwner.SetCurrentDateTime(C_DateTime(date), false);
    mPendingKeyDate = date;
    // Where navigation is not allowed, the current date moves but the shown weeks stay.
    if (mOwner.IsNavigationAllowed())
        BringIntoRange(date);
    OnChoiceChanged();
}

void C_WeeksPage::BringIntoRange(const C_Date& date)
{
    const int32_t distance = date.GetJulianDay() - mOwner.GetRangeStart().GetMondayOfWeek().GetJulianDay();
    // Finds the smallest move in whole weeks. In the month, a distance of -1 gives -7 and one week
    // back, 34 gives 6 and no move, and 35 gives 7 and one week on.
    const int32_t beyond = distance < 0 ? distance - 6 : std::max(0, distance - mKind.days + 7);
    if (beyond / 7 == 0)
        return;
    mPendingStart = mOwner.GetRangeStart().PlusDays(beyond / 7 * 7);
    mOwner.SetDateRange(mPendingStart, mPendingStart.PlusDays(mKind.days - 1), false);
    MarkForRebuild();
}

void C_WeeksPage::OnKeyUp(UINT key, UINT repeat, UINT flags)
{
    // If the keys have moved the range, it goes out before the date that lies in it. The scroll
    // bar is then centred on the new weeks.
    if (const C_Date start = std::exchange(mPendingStart, C_Date::Empty()); start.IsValid()) {
        mOwner.SetDateRange(start, start.PlusDays(mKind.days - 1), true);
        mScrollAnchor = start.GetMondayOfWeek();
        SetScrollPos(0);
    }
    SendKeyDate();
    CWnd::OnKeyUp(key, repeat, flags);
}

} // namespace client
