/*
 * Paints a single week like a diary, with Monday to Wednesday on the left and the other four days
 * on the right. C_WeeksPage builds mCells and calls PaintPage, which lays down today's colour, the
 * week number and the lines before PaintDay draws the caption and the appointments of a cell. The
 * lines use the same fractions of the height as LayoutWeek, so the two must change together.
 */
#include "views/appointments/calendar.h"

#include "graphics/drawing/frames.h"
#include "gui/lengths.h"
#include "platform/system/system_values.h"

namespace client {

namespace {

constexpr S_WeeksPageKind::S_KeyStep kWeekKeySteps[] = {
    {VK_PRIOR, -7, 0}, {VK_NEXT, 7, 0},  {VK_HOME, 0, -1}, {VK_END, 0, 1},
    {VK_LEFT, -1, 0},  {VK_RIGHT, 1, 0}, {VK_UP, -1, 0},   {VK_DOWN, 1, 0},
};
// With a pause of 100, ScrollByWeeks refuses a step that comes less than 100 ms after the last
// scroll, as can happen with a fast wheel.
constexpr S_WeeksPageKind kWeekKind{.days = kWeekDays, .weeksPerPage = 1, .pause = 100, .keySteps = kWeekKeySteps};

// The pattern "d. MMMM yyyy" becomes "dddd, d. MMMM yyyy". One that already has the weekday is
// returned unchanged, so that the name does not appear twice.
C_MultiString WithWeekday(const C_StringU& pattern)
{
    if (pattern.Find(u"dddd") >= 0 || pattern.Find(u"TTTT") >= 0)
        return pattern;
    return C_StringU(u"dddd, ").Concat(pattern);
}

} // namespace

C_Fe_Wochenansicht::C_Fe_Wochenansicht(C_Feme_Termine& owner)
    : C_WeeksPage(owner, kWeekKind)
{
}

void C_Fe_Wochenansicht::PaintPage(HDC dc, const RECT& client)
{
    const int32_t width = client.right - client.left;
    const int32_t height = client.bottom - client.top;
    const int32_t middle = (client.left + client.right) / 2;
    const C_Date today;
    for (int32_t i = 0; i < kWeekDays; ++i) {
        if (mFirst.PlusDays(i) == today)
            FillSolid(dc, mCells[static_cast<size_t>(i)].area, kTodayColour);
    }
    // The number stands in Monday's cell, the top third of the left half. A height of 600 gives it
    // a size of 80.
    PaintWeekNumber(dc, mFirst, {client.left, client.top, middle, client.top + height / 3}, 2 * height / 15);
    FillSolid(dc, middle, client.top, 1, height, GetLineColour());
    FillSolid(dc, client.left, client.top + height / 3, width, 1, GetLineColour());
    FillSolid(dc, client.left, client.top + height * 2 / 3, width, 1, GetLineColour());
    FillSolid(dc, middle, client.top + height * 5 / 6, client.right - middle, 1, GetLineColour());

    const C_MultiString pattern = WithWeekday(mOwner.GetLongDatePattern().GetU());
    for (int32_t i = 0; i < kWeekDays; ++i)
        PaintDay(dc, mCells[static_cast<size_t>(i)], mFirst.PlusDays(i), pattern);
}

void C_Fe_Wochenansicht::PaintDay(HDC dc, S_DayCell& cell, const C_Date& day, const C_MultiString& pattern)
{
    const RECT& area = cell.area;
    const int32_t width = area.right - area.left;
    const int32_t captionHeight = ScaleWidgetSize(15);
    const int depth = SaveDC(dc);
    IntersectClipRect(dc, area.left, area.top, area.right, area.bottom);
    const bool isCurrent = IsCurrentDay(day);
    FillVerticalGradient(dc, area.left, area.top + 2, width, captionHeight,
                         GetSysColor(isCurrent ? COLOR_HIGHLIGHT : COLOR_BTNFACE),
                         isCurrent ? kCurrentDayEnd : RGB(224, 224, 224));
    const COLORREF colour = SetTextColor(dc, isCurrent ? RGB(255, 255, 255) : 0);
    DrawLineOfText(dc, FormatDay(dc, day, pattern, width),
                   {area.left, area.top + 2, area.right - ScaleWidgetSize(3), area.top + 2 + captionHeight}, DT_RIGHT);
    SetTextColor(dc, colour);
    // Covers the lowest row of the gradient. Unscaled, that is row 16 of the cell, and the
    // appointments start at row 18.
    FillSolid(dc, area.left + 1, area.top + 1 + captionHeight, width - 2, 1, RGB(128, 128, 128));
    PaintAppointments(dc, cell, day, {.barImage = ScaleWidgetSize(12), .textTop = 0, .widthForEnd = 0});
    RestoreDC(dc, depth);
}

} // namespace client
