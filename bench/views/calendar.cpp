// How long a calendar with many appointments needs to show the next page.
#include "tests/client_run.h"

#include "sample/elements/calendar.h"
#include "views/appointments/calendar.h"

#include <benchmark/benchmark.h>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::S_Appointment;

static void appointments_page(benchmark::State& state)
{
    constexpr int kAppointments = 10000;
    const C_Date monday = C_Date::FromYmd(2026, 1, 5);
    std::vector<S_Appointment> appointments;
    // The appointments go round the 365 days, so each day gets 27 or 28. They start between 7:00
    // and 18:30, odd ones at half past; number 1 lasts from 8:30 to 9:00. Every fiftieth ends a
    // day later.
    for (int i = 0; i < kAppointments; ++i) {
        const C_Date day = monday.PlusDays(i % 365);
        const int hour = 7 + i % 12;
        appointments.push_back({C_DateTime(day, hour, i % 2 * 30, 0),
                                C_DateTime(day.PlusDays(i % 50 == 0), hour + 1, 0, 0),
                                "Customer " + std::to_string(i) + "^nRoom " + std::to_string(i % 30)});
    }
    const TestStage stage;
    const sample::Server server(Commands().Show(
        Form(100, "Planner")
            .Size(1200, 900)
            .Add(sample::Calendar(200, monday, monday.PlusDays(34), appointments).At(0, 0, 1200, 900))));
    ClientRun run(server, 1200, 900);
    const auto* calendar = dynamic_cast<C_Feme_Termine*>(run.Controller().FindElement(200));
    HWND page = GetWindow(calendar->m_hWnd, GW_CHILD);
    // The page is the calendar's first visible child. The loop ends only when it finds one, so the
    // calendar must be showing a page by now.
    while (!IsWindowVisible(page))
        page = GetWindow(page, GW_HWNDNEXT);
    UINT direction = SB_PAGEDOWN;
    // Counts the turned pages in both directions: 9 forward, 9 back, and after 18 the first page
    // is there again.
    int turned = 0;
    for (auto _ : state) {
        SendMessage(page, WM_VSCROLL, direction, 0);
        UpdateWindow(page);
        if (++turned % 9 == 0) // after nine pages the direction changes, so that the pages stay within the year
            direction = direction == SB_PAGEDOWN ? SB_PAGEUP : SB_PAGEDOWN;
    }
}
BENCHMARK(appointments_page)->Unit(benchmark::kMillisecond);
