// How fast windows are created and changed, and how seldom an idle program wakes up.
#include "platform/display/memory.h"
#include "platform/draw/text.h"
#include "platform/system/system_values.h"
#include "platform/system/text.h"
#include "platform/window/input.h"
#include "platform/window/painting.h"
#include "platform/window/queue.h"
#include "platform/window/window.h"

#include <benchmark/benchmark.h>

#include <atomic>
#include <filesystem>
#include <fstream>
#include <functional>
#include <string>
#include <thread>
#include <unistd.h>

namespace platform {
namespace {

LRESULT LabelProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam)
{
    if (message != WM_PAINT)
        return DefWindowProc(window, message, wParam, lParam);
    PAINTSTRUCT paint;
    const HDC dc = BeginPaint(window, &paint);
    RECT client;
    GetClientRect(window, &client);
    FillRect(dc, &client, GetSysColorBrush(COLOR_BTNFACE));
    WCHAR text[64];
    const int length = GetWindowText(window, text, 64);
    DrawText(dc, text, length, &client, DT_SINGLELINE | DT_VCENTER);
    EndPaint(window, &paint);
    return 0;
}

void HandleAll()
{
    MSG message;
    while (PeekMessage(&message, 0, 0, 0, PM_REMOVE))
        DispatchMessage(&message);
}

HWND MakeForm(int labels, std::vector<HWND>* children = nullptr)
{
    WNDCLASS label;
    label.lpfnWndProc = LabelProcedure;
    label.lpszClassName = u"bench label";
    RegisterClass(&label);
    const HWND form =
        CreateWindow(nullptr, u"Form", WS_OVERLAPPEDWINDOW | WS_CLIPCHILDREN, 0, 0, 1200, 1000, 0, 0, 0, nullptr);
    std::vector<HWND> made;
    for (int i = 0; i < labels; ++i) {
        const std::u16string text = Format(u"Label %d", i);
        made.push_back(CreateWindow(u"bench label", text.c_str(), WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS, 0, 0, 0, 0,
                                    form, static_cast<HMENU>(i + 1), 0, nullptr));
    }
    for (int i = 0; i < labels; ++i)
        MoveWindow(made[static_cast<size_t>(i)], i % 10 * 116 + 4, i / 10 * 9 + 4, 112, 9, TRUE);
    ShowWindow(form, SW_SHOW);
    HandleAll();
    if (children)
        *children = made;
    return form;
}

// A form with 1,000 child windows with text is created, laid out and painted.
void windows_1000(benchmark::State& state)
{
    for (auto _ : state) {
        const HWND form = MakeForm(1000);
        state.PauseTiming();
        DestroyWindow(form);
        state.ResumeTiming();
    }
}
BENCHMARK(windows_1000)->Unit(benchmark::kMillisecond);

// One of its labels gets another text and is painted.
void window_repaint(benchmark::State& state)
{
    std::vector<HWND> labels;
    const HWND form = MakeForm(1000, &labels);
    int i = 0;
    for (auto _ : state) {
        SetWindowText(labels[500], ++i % 2 ? u"Changed" : u"Back");
        InvalidateRect(labels[500], nullptr, TRUE);
        HandleAll();
    }
    DestroyWindow(form);
}
BENCHMARK(window_repaint)->Unit(benchmark::kMillisecond);

// How often the kernel has run the threads of this process, except for the calling thread.
uint64_t ContextSwitches()
{
    uint64_t switches = 0;
    const std::string self = std::to_string(gettid());
    for (const auto& task : std::filesystem::directory_iterator("/proc/self/task")) {
        if (task.path().filename() == self)
            continue;
        std::ifstream status(task.path() / "status");
        for (std::string line; std::getline(status, line);)
            if (line.find("ctxt_switches:") != std::string::npos)
                switches += std::stoull(line.substr(line.find(':') + 1));
    }
    return switches;
}

// Shows a form with a caret; there is no input.
void ShowFormUntilQuit(std::atomic<DWORD>& thread)
{
    const HWND form = MakeForm(10);
    CreateCaret(form, 0, 1, 10);
    ShowCaret(form);
    thread = GetCurrentThreadId();
    MSG message;
    while (GetMessage(&message, 0, 0, 0))
        DispatchMessage(&message);
    DestroyWindow(form);
}

double CountIdleWakeUps()
{
    std::atomic<DWORD> thread = 0;
    std::thread program(ShowFormUntilQuit, std::ref(thread));
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    const uint64_t before = ContextSwitches();
    std::this_thread::sleep_for(std::chrono::seconds(10));
    const uint64_t counted = ContextSwitches() - before;
    PostThreadMessage(thread, WM_QUIT, 0, 0);
    program.join();
    return static_cast<double>(counted);
}

// How often an idle program's threads wake up in 10 s. It is counted once, and repetitions return the same number.
void idle_wakeups(benchmark::State& state)
{
    static const double counted = CountIdleWakeUps();
    for (auto _ : state) {
    }
    state.counters["value"] = counted;
    state.SetLabel("wakeups");
}
BENCHMARK(idle_wakeups)->Iterations(1)->Unit(benchmark::kSecond);

} // namespace
} // namespace platform
