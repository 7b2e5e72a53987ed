/*
 * Paints a page of five weeks as a grid of six columns, with Saturday and Sunday stacked in the
 * last one, and sets how keys and scrolling move it. The base class C_WeeksPage builds the cells,
 * prepares the device context and then calls PaintPage. From there the header is drawn first, then
 * row after row: the backgrounds, the week number on top of them, and the days over both.
 * S_MonthGrid gives the backgrounds, while the rectangles of the appointments come from mCells,
 * which must be laid out for the same client area.
 */
#include "views/appointments/calendar.h"

#include "base/values/date_patterns.h"
#include "graphics/drawing/frames.h"
#include "gui/lengths.h"
#include "platform/system/system_values.h"

namespace client {

namespace {

// An entry holds a key, then the days and the months by which it moves the current date. Up and
// Down go by 7 days, which is one row.
constexpr S_WeeksPageKind::S_KeyStep kMonthKeySteps[] = {
    {VK_PRIOR, 0, -1}, {VK_NEXT, 0, 1},  {VK_HOME, 0, -12}, {VK_END, 0, 12},
    {VK_LEFT, -1, 0},  {VK_RIGHT, 1, 0}, {VK_UP, -7, 0},    {VK_DOWN, 7, 0},
};
// The page shows five weeks but pages by four, so that one week stays in view. A pause of 0 lets
// ScrollByWeeks accept steps without a wait.
constexpr S_WeeksPageKind kMonthKind{.days = kMonthDays, .weeksPerPage = 4, .pause = 0, .keySteps = kMonthKeySteps};

constexpr COLORREF kOddMonth = RGB(224, 224, 224);
constexpr COLORREF kShadow = RGB(128, 128, 128);

} // namespace

C_Fe_Monatsansicht::C_Fe_Monatsansicht(C_Feme_Termine& owner)
    : C_WeeksPage(owner, kMonthKind)
{
}

void C_Fe_Monatsansicht::PaintPage(HDC dc, const RECT& client)
{
    const S_MonthGrid grid(client);
    PaintHeader(dc, grid);
    for (int32_t row = 0; row < kMonthDays / 7; ++row) {
        // The week number may be wider than the first column, so all seven backgrounds of the row
        // must be filled before it.
        for (int32_t column = 0; column < 7; ++column)
            FillSolid(dc, grid.GetBackground(row, column), GetBackColour(row * 7 + column));
        const int32_t top = grid.GetBackground(row, 0).top;
        // With rows of 100 pixels, the number gets a size of (200 - 32) / 3 = 56.
        PaintWeekNumber(dc, mFirst.PlusDays(row * 7), {client.left, top, client.right, top + grid.rowHeight},
                        (2 * grid.rowHeight - 32) / 3);
        for (int32_t column = 0; column < 7; ++column)
            PaintDay(dc, grid, row, column);
    }
}

void C_Fe_Monatsansicht::PaintHeader(HDC dc, const S_MonthGrid& grid) const
{
    const C_LaenderCache_Eintrag& country = mOwner.GetCountryEntry();
    const RECT& client = grid.client;
    const int32_t bottom = client.top + kMonthHeader;
    FillSolid(dc, client.left, client.top, client.right - client.left, kMonthHeader, GetSysColor(COLOR_BTNFACE));
    FillSolid(dc, client.left, client.top, client.right - client.left, 1, RGB(255, 255, 255));
    FillSolid(dc, client.left, bottom - 1, client.right - client.left, 1, kShadow);
    for (int32_t column = 0; column < 6; ++column) {
        const RECT below = grid.GetBackground(0, column);
        C_StringU name;
        if (column < 5) {
            const auto weekday = static_cast<size_t>(column + 1); // Sunday is the first
            name = country.longWeekdays[weekday].GetU();
            if (MeasureTextExtent(name, dc) > grid.columnWidth - 4)
                name = country.shortWeekdays[weekday].GetU();
            FillSolid(dc, below.right - 2, client.top + 2, 1, kMonthHeader - 4, kShadow);
            FillSolid(dc, below.right - 1, client.top + 2, 1, kMonthHeader - 4, RGB(255, 255, 255));
        } else {
            name = country.shortWeekdays[6].GetU();
            name.AppendChar(u'/');
            name.Append(country.shortWeekdays[0].GetU());
        }
        DrawLineOfText(dc, name, {below.left, client.top + 2, below.right, bottom}, DT_CENTER);
    }
}

COLORREF C_Fe_Monatsansicht::GetBackColour(int32_t index) const
{
    const C_Date day = mFirst.PlusDays(index);
    if (day == C_Date())
        return kTodayColour;
    // Neighbouring months differ in parity, December and January included, so the colour changes
    // where a month begins.
    return day.GetMonth() % 2 == 1 ? kOddMonth : RGB(255, 255, 255);
}

void C_Fe_Monatsansicht::PaintDay(HDC dc, const S_MonthGrid& grid, int32_t row, int32_t column)
{
    const int32_t index = row * 7 + column;
    S_DayCell& cell = mCells[static_cast<size_t>(index)];
    const C_Date day = mFirst.PlusDays(index);
    const RECT area = grid.GetBackground(row, column);
    const int depth = SaveDC(dc);
    IntersectClipRect(dc, area.left, area.top, area.right, area.bottom);
    // In the top row the header's lower edge already closes the cells. Sunday needs the line there
    // too, to part it from Saturday.
    if (row > 0 || column == 6)
        FillSolid(dc, area.left, area.top, area.right - area.left, 1, GetLineColour());
    if (column < 5)
        FillSolid(dc, area.right - 2, area.top, 1, area.bottom - area.top, GetLineColour());

    const bool isCurrent = IsCurrentDay(day);
    // For a background from 0 to 100, the cell ends at 99 and this header at 97, which leaves the
    // separator at 98 free. Saturday and Sunday have no separator.
    const RECT header{cell.area.left + 1, cell.area.top + 1, cell.area.right - 1 - (column < 5),
                      cell.area.top + ScaleWidgetSize(15)};
    FillVerticalGradient(dc, header.left, header.top, header.right - header.left, header.bottom - header.top,
                         GetSysColor(isCurrent ? COLOR_HIGHLIGHT : COLOR_BTNFACE),
                         isCurrent ? kCurrentDayEnd : GetBackColour(index));
    constexpr WidgetLength kMargin{3};
    // The columns name the weekday already.
    const C_MultiString pattern = WithoutWeekday(mOwner.GetLongDatePattern().GetU());
    const COLORREF colour = SetTextColor(dc, isCurrent ? RGB(255, 255, 255) : 0);
    DrawLineOfText(dc, FormatDay(dc, day, pattern, header.right - header.left - kMargin),
                   {header.left, header.top, header.right - kMargin, header.bottom}, DT_RIGHT);
    SetTextColor(dc, colour);
    PaintAppointments(dc, cell, day, {.barImage = ScaleWidgetSize(14), .textTop = 1, .widthForEnd = 100});
    RestoreDC(dc, depth);
}

} // namespace client
