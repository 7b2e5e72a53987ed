// Where days and appointments stand on the pages of the calendar. No windows here.
#pragma once

#include "views/appointments/appointment.h"

#include "platform/system/types.h"

#include <array>
#include <span>

namespace client {

// The sizes of the pages grow with the resolution, as the texts do.
int32_t ToScreen(int32_t pixels);
inline int32_t GetTextLine()
{
    return ToScreen(14);
}
inline int32_t GetMonthHeader() // also of a day in it
{
    return ToScreen(18);
}
inline int32_t GetSlotHeight() // of half an hour
{
    return ToScreen(20);
}
inline int32_t GetTimeColumn() // its width
{
    return ToScreen(60);
}
inline int32_t GetRowsLeft() // beside the strip that shows exact times
{
    return GetTimeColumn() + 6;
}
inline int32_t GetDayHeader()
{
    return ToScreen(17);
}
inline int32_t GetBarStep() // of appointments that last for days
{
    return ToScreen(18);
}

// --- Weeks: a cell for each day -------------------------------------------------------------------------------------

struct S_TerminBereichInfo
{
    C_Fe__Termin* appointment;
    RECT rect; // may reach out of the cell, whose marker then leads to the day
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

// Five rows; Saturday and Sunday share the last of six columns.
struct S_MonthGrid
{
    explicit S_MonthGrid(const RECT& client);
    RECT GetBackground(int32_t row, int32_t column) const; // of a day, Monday first

    RECT client;
    int32_t rowHeight;
    int32_t columnWidth;
};
void LayoutMonth(std::span<S_DayCell> cells, const RECT& client);

// A diary: three days on the left side, the others on the right.
void LayoutWeek(std::span<S_DayCell> cells, const RECT& client);

// Where a click leads to the page of the day when not everything has room.
RECT GetOverflowMarker(const RECT& cell);

// --- A day: half hours under the bars of what spans it --------------------------------------------------------------

struct S_TerminDisplayInfo
{
    int32_t index = 0; // in the sorted list
    RECT rect{};
    int32_t columns = 1; // that share the width
    int32_t column = 0;
};

inline constexpr int32_t kSlots = 48;

struct S_DayLists
{
    std::array<std::vector<S_TerminDisplayInfo>, kSlots> slots; // by the half hour of their start
    std::vector<S_TerminDisplayInfo> bars;
};

S_DayLists BuildDayLists(const C_Fe__TermineSortList& appointments, const C_Date& day);
// The blocks of each half hour have their top at 0.
void LayoutDay(S_DayLists& lists, const C_Fe__TermineSortList& appointments, const RECT& client);

} // namespace client
