// Basic functions that each form uses thousands of times: handles, formatting, letter case, and waking a thread.
#include "platform/system/clock.h"
#include "platform/system/handles.h"
#include "platform/system/text.h"
#include "platform/system/threads.h"

#include <benchmark/benchmark.h>

#include <atomic>
#include <vector>

using namespace platform;

// One look-up in a table with a thousand handles.
static void handle_lookup(benchmark::State& state)
{
    HandleTable<int> table;
    std::vector<uint32_t> handles;
    for (int i = 0; i < 1000; ++i)
        handles.push_back(table.Add(i));
    size_t next = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(table.Find(handles[next]));
        next = next == 999 ? 0 : next + 1;
    }
}
BENCHMARK(handle_lookup);

static void format_text(benchmark::State& state)
{
    std::u16string text;
    for (auto _ : state) {
        text = Format(u"%02d.%02d.%04d %s: %.2f", 24, 12, 2024, u"order", 1234.5);
        benchmark::DoNotOptimize(text.data());
    }
}
BENCHMARK(format_text);

// One thread wakes another with an event and waits for its answer.
static void thread_round_trip(benchmark::State& state)
{
    static HANDLE ask, answer;
    static std::atomic<bool> stop;
    ask = CreateEvent(nullptr, FALSE, FALSE);
    answer = CreateEvent(nullptr, FALSE, FALSE);
    stop = false;
    const HANDLE partner = CreateThread(
        nullptr, 0,
        [](void*) -> DWORD {
            while (WaitForSingleObject(ask, INFINITE) == 0 && !stop)
                SetEvent(answer);
            return 0;
        },
        nullptr, 0, nullptr);
    for (auto _ : state) {
        SetEvent(ask);
        WaitForSingleObject(answer, INFINITE);
    }
    stop = true;
    SetEvent(ask);
    WaitForSingleObject(partner, INFINITE);
    for (HANDLE handle : {ask, answer, partner})
        CloseHandle(handle);
}
BENCHMARK(thread_round_trip);
