/*
 * Lays out, paints and operates a calendar of one to twelve month pages inside a window that
 * belongs to someone else. Layout picks the font size and fills mPages; mFirstMonth and a page's
 * index then give the month it shows. FindPart turns a point into a part of a page, and GetHotRect
 * turns such a part back into the area to repaint, so both must agree with the painting on rows
 * and columns. Days, arrows and the line for today act when the mouse button is released, months
 * and years open a menu when it is pressed. The choice in that menu comes back through
 * OnMenuCommand.
 */
#include "gui/calendar.h"

#include "gui/bitmap_menu.h"

#include "base/values/country_entry.h"
#include "graphics/drawing/fonts.h"
#include "graphics/drawing/frames.h"
#include "graphics/values/colours.h"
#include "gui/lengths.h"
#include "gui/thread_resources.h"

#include "platform/system/system_values.h"
#include "platform/window/glyphs.h"
#include "platform/window/look.h"

#include <algorithm>

namespace client {

namespace {

constexpr int32_t kCalendarRows = 9; // caption, weekdays, six weeks, today
constexpr int32_t kFirstWeek = 2;    // the row of the first week
constexpr int32_t kWeeks = 6;
constexpr WidgetLength kArrowWidth{12}, kBesideArrow{3};
constexpr int32_t kMostPages = 12;
// The ids of the twelve months run up to 32880 and those of the eleven years from 32889 to 32899.
// The ranges must not overlap, since OnMenuCommand tells months from years by the id alone.
constexpr UINT kFirstMonthId = 32869;
constexpr UINT kFirstYearId = 32889;
constexpr int32_t kYearsAround = 5;
constexpr COLORREF kTodayRing = RGB(255, 100, 100);

// Days of other months: on all pages but the last, and on the last.
constexpr COLORREF kOtherMonth[] = {0xC0C0C0, 0x7F7F7F};
constexpr COLORREF kMarkedBack = 0xE0E0E0;

// Only the lightness changes, hue and saturation stay. A `by` of 50 adds about 0.2 to a lightness
// between 0 and 1, and the result is clamped, so a light colour may end up white.
COLORREF Lighten(COLORREF colour, float by) // `by`: of 255; below 0: darker
{
    float hue, saturation, lightness;
    ColorRgbToHsl(GetRValue(colour), GetGValue(colour), GetBValue(colour), hue, saturation, lightness);
    uint8_t red, green, blue;
    ColorHslToRgb(hue, saturation, std::clamp(lightness + by / 255, 0.f, 1.f), red, green, blue);
    return RGB(red, green, blue);
}

void DrawCell(HDC dc, const RECT& cell, const C_StringU& text, COLORREF colour)
{
    RECT rect = cell;
    SetTextColor(dc, colour);
    DrawText(dc, text.GetText(), text.GetLength(), &rect, DT_SINGLELINE | DT_CENTER | DT_VCENTER | DT_NOPREFIX);
}

C_StringU NumberText(int32_t number)
{
    C_StringU text;
    text.Format(u"%d", number);
    return text;
}

void DrawRing(HDC dc, const RECT& cell, COLORREF line, COLORREF fill)
{
    // CLR_INVALID keeps the look of the cell: the inside takes the colour found in its middle. The
    // background must therefore be painted before the ring, and the text after it.
    if (fill == CLR_INVALID)
        fill = GetPixel(dc, (cell.left + cell.right) / 2, (cell.top + cell.bottom) / 2);
    const int32_t thickness = ScaleWidgetSize(1);
    RECT inner = cell;
    InflateRect(&inner, -thickness, -thickness);
    DrawSmoothEllipse(dc, cell, line);
    DrawSmoothEllipse(dc, inner, fill);
}

// `x` is the arrow's tip.
void DrawArrow(HDC dc, int32_t x, int32_t middle, Toward direction, COLORREF colour)
{
    const int32_t half = ScaleWidgetSize(5);
    // The box of the arrow extends from the tip to the right for a left arrow and to the left for
    // a right one.
    const int32_t left = direction == Toward::Left ? x : x - 2 * half;
    DrawChevron(dc, {left, middle - half, left + 2 * half, middle + half}, direction, colour);
}

} // namespace

// --- Months and pages -----------------------------------------------------------------------------------------------

int32_t C_Gui__KalenderWidget::GetRowHeight() const
{
    return GetFontHeight(mFont) - 1; // digits do not reach below their line
}

SIZE C_Gui__KalenderWidget::GetPageSize() const
{
    const int32_t height = GetRowHeight() * kCalendarRows;
    // The width follows from the height: rows of 13 pixels make a page 117 high and 135 wide, or
    // 154 wide with the additional column of week numbers.
    return {height * (mLook.hasWeekNumbers ? 154 : 135) / 117, height};
}

// Takes over only the face. The size comes from FitFont, which stops at its first and largest size
// here because any height is enough.
void C_Gui__KalenderWidget::SetFont(HFONT font)
{
    LOGFONT description;
    GetObject(font, sizeof description, &description);
    mFace = description.lfFaceName;
    FitFont(INT32_MAX);
}

// The texts shrink until a whole page fits.
void C_Gui__KalenderWidget::FitFont(int32_t height)
{
    constexpr int32_t kPoints = 8, kSmallest = 3;
    int32_t points = kPoints;
    // GetPageSize measures with mFont, so each size has to be set before it can be tested.
    do
        mFont = C_Font(mFace, points).GetFont();
    while (GetPageSize().cy > height && --points >= kSmallest);
    // If not even 3 points fit, `points` has dropped to 2 while mFont was made with 3. The limit
    // keeps the bold font at the same size.
    mBoldFont = C_Font(mFace, std::max(points, kSmallest)).GetBoldToggledFont();
}

void C_Gui__KalenderWidget::Layout(int32_t width, int32_t height)
{
    if (width <= 0 || height <= 0)
        return; // the window has no size yet
    FitFont(height);
    const SIZE page = GetPageSize();
    int32_t columns = std::clamp<int32_t>(width / page.cx, 1, kMostPages);
    int32_t rows = std::clamp<int32_t>(height / page.cy, 1, kMostPages);
    // The longer side gives way first, and columns if both are equal: 5 by 4 becomes 4 by 4 and
    // then 3 by 4, which is 12 pages.
    while (columns * rows > kMostPages)
        --(columns >= rows ? columns : rows);
    // A window narrower than one page gets a single column cut to its width.
    const int32_t pageWidth = std::min<int32_t>(page.cx, width);
    const int32_t left = (width - columns * pageWidth) / 2;
    // If the page is too high even in the smallest font, its caption stays visible and the bottom
    // is cut off.
    const int32_t top = std::max<int32_t>((height - rows * page.cy) / 2, 0);
    mPages.clear();
    // Pages are stored row by row. The search for the last page of a row relies on this: the next
    // entry then has another top.
    for (int32_t i = 0; i < columns * rows; ++i) {
        const int32_t x = left + i % columns * pageWidth;
        const int32_t y = top + i / columns * page.cy;
        mPages.push_back({x, y, x + pageWidth, y + page.cy});
    }
    InvalidateCalendar();
}

// The index may be CountPages(): that is the first month no longer shown, which serves as the end
// of a range.
C_Date C_Gui__KalenderWidget::GetMonth(int32_t page) const
{
    return mFirstMonth.PlusMonths(page);
}

void C_Gui__KalenderWidget::SetFirstMonth(const C_Date& date)
{
    if (!date.IsValid())
        return;
    const S_DateParts parts = date.GetParts();
    // mFirstMonth must be the first day of its month, because the comparisons of days with
    // GetMonth take it as the start of a page.
    mFirstMonth = C_Date::FromYmd(parts.year, parts.month, 1);
    InvalidateCalendar();
}

// The pages stay if one of them shows the day. Otherwise they move just far enough to show its month.
void C_Gui__KalenderWidget::SelectDate(const C_Date& date)
{
    // Both the former and the new day are repainted. An invalid date is accepted and leaves
    // nothing selected.
    InvalidateDay(mSelected);
    mSelected = date;
    if (date.IsValid()) {
        const int32_t day = date.GetJulianDay();
        if (day < mFirstMonth.GetJulianDay())
            SetFirstMonth(date);
        else if (day >= GetMonth(CountPages()).GetJulianDay())
            SetFirstMonth(date.PlusMonths(1 - CountPages()));
    }
    InvalidateDay(mSelected);
}

C_Date C_Gui__KalenderWidget::FindDayByKey(UINT key) const
{
    // Without a selection the keys count from today. The selection itself is not changed here; the
    // caller gets the day, or an empty date for other keys.
    const C_Date from = mSelected.IsValid() ? mSelected : C_Date();
    switch (key) {
    case VK_LEFT: return from.PlusDays(-1);
    case VK_RIGHT: return from.PlusDays(1);
    case VK_UP: return from.PlusDays(-7);
    case VK_DOWN: return from.PlusDays(7);
    case VK_PRIOR: return from.PlusMonths(-1);
    case VK_NEXT: return from.PlusMonths(1);
    default: return C_Date::Empty();
    }
}

void C_Gui__KalenderWidget::InvalidateDay(const C_Date& date)
{
    for (int32_t page = 0; page < CountPages() && date.IsValid(); ++page) {
        const int32_t day = date.GetJulianDay();
        // GetMonth(page + 1) is the end of the page's month, so a day matches one page at most.
        // Its copies among the filling days of other pages need no repainting, as they never look
        // selected.
        if (day < GetMonth(page).GetJulianDay() || day >= GetMonth(page + 1).GetJulianDay())
            continue;
        const RECT cell = GetHotRect({Part::Day, page, date});
        InvalidateCalendar(&cell);
    }
}

C_Date C_Gui__KalenderWidget::GetFirstCell(const C_Date& month) const
{
    C_Date first = month;
    // The formula takes weekday 1 as Sunday. A month that begins on a Wednesday, 4, goes back 3
    // days to Sunday or 2 to Monday. At most 6 days precede the month, so 6 weeks hold even 31
    // days.
    first.AddDays(-((month.GetWeekday() + (BeginsWithSunday() ? 6 : 5)) % 7));
    return first;
}

// Days of other months are shown only before the first page's month and after the last page's.
bool C_Gui__KalenderWidget::IsCellUsed(const C_Date& date, int32_t page) const
{
    const int32_t day = date.GetJulianDay();
    // Pages in the middle take only days of their own month. A single page is first and last at
    // once and takes all 42 cells.
    return (day >= GetMonth(page).GetJulianDay() || page == 0) &&
           (day < GetMonth(page + 1).GetJulianDay() || page == CountPages() - 1);
}

// --- Mouse ----------------------------------------------------------------------------------------------------------

// The arrows stand at the ends of the first row of pages.
C_Gui__KalenderWidget::Part C_Gui__KalenderWidget::FindPartOfCaption(int32_t index, const POINT& point) const
{
    const RECT& page = mPages[static_cast<size_t>(index)];
    // The test for the last page comes first, since there is no next entry to compare with.
    const bool isLastOfRow = index + 1 == CountPages() || mPages[static_cast<size_t>(index) + 1].top != page.top;
    // The arrow areas are tested before the texts and win where a narrow page makes them overlap.
    if (index == 0 && point.x < page.left + kArrowWidth)
        return Part::Back;
    if (isLastOfRow && page.top == mPages[0].top && point.x >= page.right - kArrowWidth)
        return Part::Forward;
    RECT month, year;
    MeasureCaption(index, month, year);
    if (PtInRect(&month, point))
        return Part::Month;
    return PtInRect(&year, point) ? Part::Year : Part::None;
}

C_Gui__KalenderWidget::S_Hit C_Gui__KalenderWidget::FindPart(const POINT& point) const
{
    const int32_t height = GetRowHeight();
    for (int32_t i = 0; i < CountPages(); ++i) {
        const RECT& page = mPages[static_cast<size_t>(i)];
        if (!PtInRect(&page, point))
            continue;
        const int32_t row = (point.y - page.top) / height;
        if (row == 0)
            return {FindPartOfCaption(i, point), i};
        if (row == kCalendarRows - 1)
            return {i == 0 ? Part::Today : Part::None, i};
        // The column of week numbers comes out as -1 and is rejected below. The divisor is kept at
        // 1 or more for pages without any width.
        const int32_t column = (point.x - page.left - 1) / std::max(GetCellWidth(page), 1) - (GetColumns() - 7);
        if (row < kFirstWeek || column < 0)
            return {};
        C_Date date = GetFirstCell(GetMonth(i));
        // Pixels left over at the right edge by the division of the width count as part of the
        // last column.
        date.AddDays((row - kFirstWeek) * 7 + std::min(column, 6));
        return IsCellUsed(date, i) ? S_Hit{Part::Day, i, date} : S_Hit{};
    }
    return {};
}

RECT C_Gui__KalenderWidget::GetHotRect(const S_Hit& hit) const
{
    // mHovered may date from before the last Layout and name a page that is gone.
    if (hit.page >= CountPages()) // there were more pages before
        return {};
    const RECT& page = mPages[static_cast<size_t>(hit.page)];
    const int32_t height = GetRowHeight();
    switch (hit.part) {
    case Part::Back:
    // Both arrows give the whole caption row, which covers either end of it.
    case Part::Forward: return {page.left, page.top, page.right, page.top + height};
    case Part::Today: return {page.left, page.bottom - height, page.right, page.bottom};
    case Part::Day: {
        // Reverses FindPart: the distance from the first cell gives the week as place / 7 and the
        // column as place % 7. A distance of 16 is the third week, third column.
        const int32_t place = hit.date.GetJulianDay() - GetFirstCell(GetMonth(hit.page)).GetJulianDay();
        const int32_t width = GetCellWidth(page);
        const int32_t x = page.left + 1 + (GetColumns() - 7 + place % 7) * width;
        const int32_t y = page.top + (kFirstWeek + place / 7) * height;
        return {x, y, x + width, y + height};
    }
    // Month and year look the same under the mouse, so they need no repainting.
    default: return {};
    }
}

void C_Gui__KalenderWidget::OnMouseMoved(const POINT& point)
{
    const S_Hit former = std::exchange(mHovered, FindPart(point));
    if (former == mHovered)
        return;
    // The former part has to lose its highlight and the new one gains it.
    for (const S_Hit& hit : {former, mHovered}) {
        if (const RECT changed = GetHotRect(hit); !IsRectEmpty(&changed))
            InvalidateCalendar(&changed);
    }
}

void C_Gui__KalenderWidget::OnMousePressed(const POINT& point, CWnd& window)
{
    const S_Hit hit = FindPart(point);
    if (hit.part != Part::Month && hit.part != Part::Year)
        return;
    // The command of the menu brings only an id, so the page and its month are stored before the
    // menu opens.
    mMenuPage = hit.page;
    mMenuMonth = GetMonth(hit.page);
    ShowMenu(hit.part == Part::Month, point, window);
}

void C_Gui__KalenderWidget::OnMouseReleased(const POINT& point)
{
    const S_Hit hit = FindPart(point);
    if (hit.part == Part::Back || hit.part == Part::Forward) {
        // The arrows move by one month, however many pages are shown.
        SetFirstMonth(mFirstMonth.PlusMonths(hit.part == Part::Back ? -1 : 1));
        OnDateShown();
    }
    if (hit.part != Part::Day && hit.part != Part::Today)
        return;
    // A date made without arguments is today's.
    const C_Date date = hit.part == Part::Today ? C_Date() : hit.date;
    SelectDate(date);
    OnDateSelected(date);
}

// --- Menus of months and years --------------------------------------------------------------------------------------

void C_Gui__KalenderWidget::ShowMenu(bool ofMonths, const POINT& point, CWnd& window)
{
    std::vector<C_StringU> texts;
    // Only one of the two loops runs, depending on `ofMonths`.
    for (int32_t i = 0; i < 12 && ofMonths; ++i)
        texts.push_back(GetCalendarCountry().longMonths[static_cast<size_t>(i)].GetU());
    for (int32_t i = -kYearsAround; i <= kYearsAround && !ofMonths; ++i)
        texts.push_back(NumberText(mMenuMonth.GetYear() + i));
    // Built only after `texts` is complete: a vector that still grows could move the strings whose
    // pointers are passed here.
    std::vector<MenuItem> entries;
    for (const C_StringU& text : texts)
        entries.push_back(
            {text.GetText(), (ofMonths ? kFirstMonthId : kFirstYearId) + static_cast<UINT>(entries.size())});
    CMenu source;
    source.Attach(BuildMenu(entries));
    C_Gui__BmpMenuItemList items;
    C_Gui__BmpMenu menu(items);
    menu.CreatePopupMenu();
    ConvertToBitmapMenu(
        nullptr, [](UINT) { return 0; }, source, menu);
    POINT place = point;
    window.ClientToScreen(&place);
    menu.Track(TPM_LEFTBUTTON, place, &window);
}

// The page on which the menu was opened shows what was chosen.
bool C_Gui__KalenderWidget::OnMenuCommand(UINT id)
{
    // A choice of month keeps the year of the page, and a choice of year keeps its month.
    const S_DateParts parts = mMenuMonth.GetParts();
    C_Date month = C_Date::Empty();
    if (id >= kFirstMonthId && id < kFirstMonthId + 12)
        month = C_Date::FromYmd(parts.year, static_cast<int32_t>(id - kFirstMonthId) + 1, 1);
    else if (id >= kFirstYearId && id <= kFirstYearId + 2 * kYearsAround)
        month = C_Date::FromYmd(parts.year + static_cast<int32_t>(id - kFirstYearId) - kYearsAround, parts.month, 1);
    // False tells the caller that the id is not from these menus. A date that cannot be formed
    // ends here too.
    if (!month.IsValid())
        return false;
    // The first month lies as many months earlier as there are pages before the clicked one: May
    // chosen on the page with index 2 makes March the first month.
    SetFirstMonth(month.PlusMonths(-mMenuPage));
    OnDateShown();
    return true;
}

// --- Painting -------------------------------------------------------------------------------------------------------

void C_Gui__KalenderWidget::Paint(HDC dc, COLORREF background, COLORREF pageColour) const
{
    // The former font is selected again at the end, so the device context goes back as it came.
    const HGDIOBJ former = SelectObject(dc, mFont);
    SetBkMode(dc, TRANSPARENT);
    RECT clip;
    GetClipBox(dc, &clip);
    FillSolid(dc, clip, background);
    for (int32_t i = 0; i < CountPages(); ++i) {
        const RECT& page = mPages[static_cast<size_t>(i)];
        FillSolid(dc, page, pageColour);
        PaintCaption(dc, i);
        PaintWeekdays(dc, page);
        PaintDays(dc, i);
    }
    // Only the first page has this line, as in FindPart. Layout must have placed at least one page
    // before.
    PaintTodayLine(dc, mPages[0]);
    SelectObject(dc, former);
}

C_StringU C_Gui__KalenderWidget::GetMonthName(const C_Date& month) const
{
    return GetCalendarCountry().longMonths[static_cast<size_t>(month.GetMonth() - 1)].GetU();
}

// Shared by painting and hit testing, so the clickable areas match the texts. On a page from 0 to
// 135, with texts of 40 and 24 pixels and a gap of 6, the month begins at 32 and the year at 78.
void C_Gui__KalenderWidget::MeasureCaption(int32_t page, RECT& month, RECT& year) const
{
    constexpr WidgetLength kGap{6};
    const RECT& rect = mPages[static_cast<size_t>(page)];
    const C_Date date = GetMonth(page);
    const int32_t monthWidth = MeasureTextWidth(GetMonthName(date), mFont);
    const int32_t yearWidth = MeasureTextWidth(NumberText(date.GetYear()), mFont);
    const int32_t x = (rect.left + rect.right - monthWidth - yearWidth - kGap) / 2;
    const int32_t bottom = rect.top + GetRowHeight();
    month = {x, rect.top, x + monthWidth + 1, bottom};
    year = {x + monthWidth + kGap, rect.top, x + monthWidth + kGap + yearWidth + 1, bottom};
}

void C_Gui__KalenderWidget::PaintCaption(HDC dc, int32_t page) const
{
    const RECT& rect = mPages[static_cast<size_t>(page)];
    const int32_t height = GetRowHeight();
    const int32_t middle = rect.top + height / 2;
    FillVerticalGradient(dc, rect.left + 1, rect.top, rect.right - rect.left - 2, height, mLook.captionBack,
                         Lighten(mLook.captionBack, 50));
    RECT month, year;
    MeasureCaption(page, month, year);
    DrawCell(dc, month, GetMonthName(GetMonth(page)), mLook.caption);
    DrawCell(dc, year, NumberText(GetMonth(page).GetYear()), mLook.caption);
    const auto colourOf = [&](Part part) {
        return mHovered.part == part ? GetSysColor(COLOR_HIGHLIGHT) : mLook.caption;
    };
    if (page == 0)
        DrawArrow(dc, rect.left + kBesideArrow, middle, Toward::Left, colourOf(Part::Back));
    // The same condition as in FindPartOfCaption: the arrow belongs to the last page of the first
    // row. Change both together.
    const auto next = static_cast<size_t>(page) + 1;
    if (rect.top == mPages[0].top && (next == mPages.size() || mPages[next].top != rect.top))
        DrawArrow(dc, rect.right - kBesideArrow, middle, Toward::Right, colourOf(Part::Forward));
}

void C_Gui__KalenderWidget::PaintWeekdays(HDC dc, const RECT& page) const
{
    const int32_t height = GetRowHeight();
    const int32_t width = GetCellWidth(page);
    const int32_t sunday = BeginsWithSunday() ? 0 : 6;
    const int32_t left = page.left + 1 + (mLook.hasWeekNumbers ? width : 0);
    for (int32_t i = 0; i < 7; ++i) {
        // The names begin with Sunday at 0. In weeks that begin with Monday, column 0 takes name 1
        // and column 6 wraps around to name 0.
        const auto weekday = static_cast<size_t>(BeginsWithSunday() ? i : (i + 1) % 7);
        const C_StringU name(GetCalendarCountry().shortWeekdays[weekday].GetU().GetView().substr(0, 2));
        const RECT cell{left + i * width, page.top + height, left + (i + 1) * width, page.top + 2 * height};
        DrawCell(dc, cell, name, i == sunday ? mLook.sunday : GetSysColor(COLOR_ACTIVECAPTION));
    }
    FillSolid(dc, {page.left + 1, page.top + 2 * height - 1, page.right - 1, page.top + 2 * height}, mLook.days);
    // The line runs beside the weekdays and the six weeks and ends where the row for today begins.
    if (mLook.hasWeekNumbers)
        FillSolid(dc, {left - 1, page.top + height, left, page.top + 8 * height}, mLook.captionBack);
}

void C_Gui__KalenderWidget::PaintDays(HDC dc, int32_t pageIndex) const
{
    const RECT& page = mPages[static_cast<size_t>(pageIndex)];
    const int32_t height = GetRowHeight();
    const int32_t width = GetCellWidth(page);
    const int32_t month = GetMonth(pageIndex).GetMonth();
    const int32_t sunday = BeginsWithSunday() ? 0 : 6;
    const bool isLast = pageIndex == CountPages() - 1;
    // Follows kOtherMonth: the filling days are pale on all pages but the last, and darker there.
    const COLORREF otherSunday = Lighten(mLook.sunday, isLast ? -64 : 80);
    const auto colourOf = [&](int32_t day, bool isOwn) {
        if (day == sunday)
            return isOwn ? mLook.sunday : otherSunday;
        return isOwn ? mLook.days : kOtherMonth[isLast];
    };
    // One date runs through all 42 cells and is never set back, so each week goes on where the
    // last one ended.
    C_Date date = GetFirstCell(GetMonth(pageIndex));
    for (int32_t week = 0; week < kWeeks; ++week) {
        RECT cell{page.left + 1, page.top + (kFirstWeek + week) * height, page.left + 1 + width,
                  page.top + (kFirstWeek + week + 1) * height};
        if (mLook.hasWeekNumbers) {
            DrawCell(dc, cell, NumberText(date.GetWeekNumber(BeginsWithSunday())), GetSysColor(COLOR_ACTIVECAPTION));
            OffsetRect(&cell, width, 0);
        }
        // Comparing the number of the month is enough, as six weeks cannot reach the same month of
        // another year.
        for (int32_t day = 0; day < 7; ++day, OffsetRect(&cell, width, 0), date.AddDays(1))
            PaintDay(dc, pageIndex, cell, date, colourOf(day, date.GetMonth() == month));
    }
}

void C_Gui__KalenderWidget::PaintDay(HDC dc, int32_t page, const RECT& cell, const C_Date& date, COLORREF colour) const
{
    // Days of the months around fill the first and the last weeks. They are never shown as selected or as today.
    const bool isOwn = date.GetMonth() == GetMonth(page).GetMonth();
    // The same date can also stand among the filling days of a neighbouring page, which must not
    // show a second selection.
    const bool isSelected = isOwn && date == mSelected;
    const bool isHovered = mHovered.part == Part::Day && mHovered.page == page && mHovered.date == date;
    // The order matters: the mark lies below the rings, and the ring for today takes its inside
    // from what is already there. A selected today thus keeps the selection's colour inside the
    // red ring.
    if (IsMarked(date.ToPacked()))
        FillSolid(dc, {cell.left, cell.top + 1, cell.right, cell.bottom}, kMarkedBack);
    if (isSelected)
        DrawRing(dc, cell, GetSysColor(COLOR_ACTIVECAPTION), GetSysColor(COLOR_ACTIVECAPTION));
    if (isOwn && date == C_Date())
        DrawRing(dc, cell, kTodayRing, CLR_INVALID);
    const HGDIOBJ former = SelectObject(dc, isHovered ? mBoldFont : mFont);
    DrawCell(dc, cell, NumberText(date.GetDay()), isSelected ? 0xFFFFFF : colour);
    SelectObject(dc, former);
}

void C_Gui__KalenderWidget::PaintTodayLine(HDC dc, const RECT& page) const
{
    const int32_t markWidth = ScaleWidgetSize(16);
    const C_LaenderCache_Eintrag& country = GetCalendarCountry();
    // A country entry without a pattern or without its own word falls back to the fixed ones.
    const C_MultiString pattern = country.shortDatePattern.IsEmpty() ? "dd.MM.yy" : country.shortDatePattern;
    C_StringU text = country.textsA[1].IsEmpty() ? C_StringU(u"Today") : country.textsA[1].GetU();
    text.AppendText(u": ");
    text.Append(C_Date().Format(&country, pattern).GetU());
    const int32_t top = page.bottom - GetRowHeight();
    // A small copy of the ring around today's cell, which explains that sign. The text begins to
    // the right of it.
    DrawRing(dc, {page.left + ScaleWidgetSize(3), top + 1, page.left + markWidth, page.bottom - 1}, kTodayRing,
             CLR_INVALID);
    RECT rect{page.left + markWidth + ScaleWidgetSize(4), top, page.right - 1, page.bottom};
    SetTextColor(dc, mLook.days);
    const HGDIOBJ former = SelectObject(dc, mHovered.part == Part::Today ? mBoldFont : mFont);
    DrawText(dc, text.GetText(), text.GetLength(), &rect, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
    SelectObject(dc, former);
}

} // namespace client
