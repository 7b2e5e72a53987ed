/*
 * Works out rectangles for the month, the week and the day from the sorted appointments and the
 * client area. For weeks, CollectDayCells fills the cells, then LayoutMonth or LayoutWeek sets
 * their areas and stacks the appointments below the headers. For a day, BuildDayLists chooses
 * bars, half hours and columns, and LayoutDay turns them into rectangles. New cells and lists have
 * empty rectangles until the layout step has run, and that step can be repeated alone when just
 * the size changes.
 */
#include "views/appointments/page_layout.h"

#include "graphics/drawing/fonts.h"
#include "platform/system/text.h"

#include <algorithm>

namespace client {

namespace {

// The sizes of appointments in the cells of a page.
struct S_CellMetrics
{
    int32_t left; // the lines at the sides of the cell
    int32_t right;
    WidgetLength bar;
    WidgetLength barGap;
    WidgetLength blockExtra; // added to the height of the text lines
    WidgetLength emptyBlock; // the height of a block without text
    WidgetLength blockGap;
};
constexpr S_CellMetrics kMonthMetrics{
    0, 2, WidgetLength{16}, WidgetLength{3}, WidgetLength{2}, WidgetLength{16}, WidgetLength{1}};
constexpr S_CellMetrics kWeekMetrics{
    1, 1, WidgetLength{14}, WidgetLength{2}, WidgetLength{0}, WidgetLength{14}, WidgetLength{2}};

void LayoutAppointments(S_DayCell& cell, const S_CellMetrics& metrics)
{
    int32_t top = cell.area.top + kMonthHeader;
    // Unscaled, a month block with two lines is 14 * 2 + 2 = 30 high, and the next one starts 31
    // below its top. Nothing stops at the foot of the cell: the painting code decides what is
    // still shown.
    for (S_TerminBereichInfo& info : cell.appointments) {
        int32_t height = metrics.bar;
        int32_t gap = metrics.barGap;
        if (!info.appointment->IsSpanning()) {
            const auto lines = static_cast<int32_t>(info.appointment->GetLines().size());
            height = lines > 0 ? kTextLine * lines + metrics.blockExtra : metrics.emptyBlock;
            gap = metrics.blockGap;
        }
        info.rect = {cell.area.left + metrics.left, top, cell.area.right - metrics.right, top + height};
        top += height + gap;
    }
}

// An appointment that ends after the half hour being laid out.
struct S_Open
{
    int32_t endMinute;
    int32_t column;
};

// Hands out the free columns, lowest first.
class FreeColumns
{
public:
    explicit FreeColumns(const std::vector<S_Open>& open)
    {
        for (const S_Open& entry : open)
            mUsed.push_back(entry.column);
        std::ranges::sort(mUsed);
    }
    // The used columns are sorted, so a single pass over them serves all calls. With columns 0 and
    // 2 in use, the first call returns 1 and the next returns 3.
    int32_t Take()
    {
        while (mNextUsed < mUsed.size() && mUsed[mNextUsed] <= mNext) {
            mNext += mUsed[mNextUsed] == mNext;
            ++mNextUsed;
        }
        return mNext++;
    }

private:
    std::vector<int32_t> mUsed;
    size_t mNextUsed = 0;
    int32_t mNext = 0;
};

} // namespace

int32_t MinuteOf(const C_DateTime& time)
{
    // The date is ignored, so results can be compared only within one day: 13:45 gives 825.
    return time.GetHour() * 60 + time.GetMinute();
}

// --- Weeks ----------------------------------------------------------------------------------------------------------

std::vector<S_DayCell> CollectDayCells(const C_Fe__TermineSortList& appointments, const C_Date& first, int32_t days)
{
    std::vector<S_DayCell> cells(static_cast<size_t>(days));
    const auto lists = appointments.CollectForDate(first, days);
    for (size_t day = 0; day < cells.size(); ++day) {
        for (C_Fe__Termin* appointment : lists[day])
            cells[day].appointments.push_back({appointment, {}});
    }
    return cells;
}

// client is declared before the other two members and so is set first, which their calculation
// needs. Unscaled, a height of 518 gives rows of (518 - 18) / 5 = 100.
S_MonthGrid::S_MonthGrid(const RECT& clientArea)
    : client(clientArea)
    , rowHeight((client.bottom - client.top - kMonthHeader) / 5)
    , columnWidth((client.right - client.left) / 6)
{
}

RECT S_MonthGrid::GetBackground(int32_t row, int32_t column) const
{
    const int32_t top = client.top + kMonthHeader;
    const int32_t height = client.bottom - top;
    RECT area;
    // Columns 5 and 6 have the same left edge. They reach to client.right and so take up what the
    // division by 6 leaves over: a width of 604 gives columns of 100 and a last one of 104.
    area.left = client.left + std::min(column, 5) * columnWidth;
    area.right = column < 5 ? area.left + columnWidth : client.right;
    area.top = top + row * rowHeight;
    area.bottom = area.top + rowHeight;
    if (column == 5)
        area.bottom = area.top + height / 10;
    if (column == 6) {
        // Sunday fills the lower half of its row. With 500 pixels below the header, row 1 has it
        // from 150 to 200.
        area.top = top + height * (2 * row + 1) / 10;
        area.bottom = area.top + height / 10;
    }
    return area;
}

void LayoutMonth(std::span<S_DayCell> cells, const RECT& client)
{
    const S_MonthGrid grid(client);
    for (size_t i = 0; i < cells.size(); ++i) {
        const auto column = static_cast<int32_t>(i % 7);
        RECT& area = cells[i].area;
        area = grid.GetBackground(static_cast<int32_t>(i / 7), column);
        if (column < 6) {
            ++area.left;
            --area.right;
        }
        LayoutAppointments(cells[i], kMonthMetrics);
    }
}

// Monday to Wednesday take thirds of the left half, Thursday and Friday thirds of the right, and
// Saturday and Sunday a sixth each. With a height of 600, Saturday runs from 400 to 500. Tops are
// counted from 0, so the client area must begin there.
void LayoutWeek(std::span<S_DayCell> cells, const RECT& client)
{
    const int32_t height = client.bottom - client.top;
    const int32_t middle = (client.left + client.right) / 2;
    for (size_t i = 0; i < cells.size(); ++i) {
        const auto day = static_cast<int32_t>(i);
        RECT& area = cells[i].area;
        if (day < 3)
            area = {client.left + 1, height * day / 3, middle - 1, height * day / 3 + height / 3};
        else if (day < 5)
            area = {middle + 2, height * (day - 3) / 3, client.right - 1, height * (day - 3) / 3 + height / 3};
        else
            area = {middle + 2, height * (day - 1) / 6, client.right - 1, height * (day - 1) / 6 + height / 6};
        LayoutAppointments(cells[i], kWeekMetrics);
    }
}

RECT GetOverflowMarker(const RECT& cell)
{
    return {cell.right - ScaleWidgetSize(16), cell.bottom - ScaleWidgetSize(8), cell.right, cell.bottom};
}

// --- A day ----------------------------------------------------------------------------------------------------------

// Appointments that overlap share the width. A group begins where no earlier appointment is still going on, and all
// blocks of a group get as many columns as its fullest half hour needs.
S_DayLists BuildDayLists(const C_Fe__TermineSortList& appointments, const C_Date& day)
{
    S_DayLists lists;
    const int32_t end = appointments.FindFirstOn(day.PlusDays(1));
    // The search for bars begins at 0, because an appointment that spans this day may have started
    // long before it.
    for (int32_t i = 0; i < end; ++i) {
        const C_Fe__Termin& appointment = *appointments[i];
        if (!appointment.end.IsBefore(day) && appointment.IsSpanning())
            lists.bars.push_back({.index = i});
    }

    int32_t next = appointments.FindFirstOn(day);
    std::vector<S_Open> open;
    int32_t groupStart = 0;
    int32_t columns = 0;
    // With 9:00 to 10:30, 9:30 to 10:00 and 10:00 to 11:00, the first block takes column 0, and
    // the other two use column 1 one after the other. All three get columns = 2.
    for (int32_t slot = 0; slot < kSlots; ++slot) {
        const int32_t slotEnd = 30 * (slot + 1);
        auto& list = lists.slots[static_cast<size_t>(slot)];
        if (open.empty()) {
            groupStart = slot;
            columns = 0;
        }
        FreeColumns free(open);
        const size_t former = open.size();
        for (; next < end; ++next) {
            const C_Fe__Termin& appointment = *appointments[next];
            if (appointment.IsSpanning())
                continue;
            if (MinuteOf(appointment.start) >= slotEnd)
                break;
            list.push_back({.index = next, .column = free.Take()});
            // A block that ends within this half hour still keeps its column to itself until the
            // next one, so that short blocks do not cover each other.
            if (const int32_t endMinute = MinuteOf(appointment.end); endMinute > slotEnd)
                open.push_back({endMinute, list.back().column});
        }
        if (!list.empty()) {
            // Counts the blocks that start here and those still going on from before. The loop
            // then updates the earlier blocks of the group too, so that all of them are equally
            // wide.
            columns = std::max(columns, static_cast<int32_t>(list.size() + former));
            for (int32_t i = groupStart; i <= slot; ++i) {
                for (S_TerminDisplayInfo& info : lists.slots[static_cast<size_t>(i)])
                    info.columns = columns;
            }
        }
        std::erase_if(open, [slotEnd](const S_Open& entry) { return entry.endMinute <= slotEnd; });
    }
    return lists;
}

// The indexes in the lists must still fit the appointments, so both have to come from the same
// state of the sorted list.
void LayoutDay(S_DayLists& lists, const C_Fe__TermineSortList& appointments, const RECT& client)
{
    for (size_t i = 0; i < lists.bars.size(); ++i) {
        const int32_t top = kDayHeader + kBarStep * static_cast<int32_t>(i);
        lists.bars[i].rect = {kTimeColumn + kTimeStrip, top, client.right - ScaleWidgetSize(4),
                              top + ScaleWidgetSize(16)};
    }
    for (auto& slot : lists.slots) {
        for (S_TerminDisplayInfo& info : slot) {
            const int32_t width = (client.right - kTimeColumn) / info.columns;
            const C_Fe__Termin& appointment = *appointments[info.index];
            // Counts the half hours touched: 9:10 to 10:05 gives 634 / 30 - 550 / 30 = 21 - 18 =
            // 3. An appointment from 9:00 to 9:00 gives 0 and still gets one row below.
            const int32_t rows = (MinuteOf(appointment.end) + 29) / 30 - MinuteOf(appointment.start) / 30;
            info.rect.left = kTimeColumn + width * info.column;
            info.rect.right = info.rect.left + width - (width > ScaleWidgetSize(10) ? ScaleWidgetSize(4) : 0);
            info.rect.top = 0;
            info.rect.bottom = kSlotHeight * std::max(rows, 1);
        }
    }
}

} // namespace client
