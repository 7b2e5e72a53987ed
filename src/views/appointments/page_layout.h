// Computes where days and appointments stand on the pages of the calendar, without any windows.
#pragma once

#include "views/appointments/appointment.h"

#include "gui/lengths.h"

#include "platform/system/types.h"

#include <array>
#include <span>

namespace client {

int32_t MinuteOf(const C_DateTime& time); // of the day

inline constexpr WidgetLength kTextLine{14};
inline constexpr WidgetLength kMonthHeader{18}; // also the height of a day's header in the month
inline constexpr WidgetLength kSlotHeight{20};  // the height of half an hour
inline constexpr WidgetLength kTimeColumn{60};  // the width of the column with the hours
inline constexpr WidgetLength kTimeStrip{6};    // the strip that shows exact times, left of the blocks
inline constexpr WidgetLength kDayHeader{17};
inline constexpr WidgetLength kBarStep{18}; // the distance between the bars of two appointments

// --- Weeks: a cell for each day -------------------------------------------------------------------------------------

struct S_TerminBereichInfo
{
    C_Fe__Termin* appointment;
    RECT rect; // may reach beyond the cell, which then shows a marker that leads to the page of the day
};

struct S_DayCell
{
    RECT area;
    bool overflows = false;
    std::vector<S_TerminBereichInfo> appointments;
};

inline constexpr int32_t kMonthDays = 35;
inline constexpr int32_t kWeekDays = 7;

std::vector<S_DayCell> CollectDayCells(const C_Fe__TermineSortList& appointments, const C_Date& first, int32_t days);

// The month has five rows of weeks. Saturday and Sunday share the last of its six columns.
struct S_MonthGrid
{
    explicit S_MonthGrid(const RECT& client);
    RECT GetBackground(int32_t row, int32_t column) const; // the area of a day; column 0 is Monday

    RECT client;
    int32_t rowHeight;
    int32_t columnWidth;
};
void LayoutMonth(std::span<S_DayCell> cells, const RECT& client);

// The week looks like a diary, with three days on the left side and four on the right.
void LayoutWeek(std::span<S_DayCell> cells, const RECT& client);

// The marker in a cell that is too small for its appointments. A click there leads to the page of the day.
RECT GetOverflowMarker(const RECT& cell);

// --- A day: half hours under the bars of what spans it --------------------------------------------------------------

struct S_TerminDisplayInfo
{
    int32_t index = 0; // the index in the sorted list
    RECT rect{};
    int32_t columns = 1; // how many columns share the width
    int32_t column = 0;
};

inline constexpr int32_t kSlots = 48;

struct S_DayLists
{
    std::array<std::vector<S_TerminDisplayInfo>, kSlots> slots; // by the half hour in which they start
    std::vector<S_TerminDisplayInfo> bars;
};

S_DayLists BuildDayLists(const C_Fe__TermineSortList& appointments, const C_Date& day);
// Sets the rectangles. The top of a block is 0, as it depends on how far the page is scrolled.
void LayoutDay(S_DayLists& lists, const C_Fe__TermineSortList& appointments, const RECT& client);

} // namespace client
