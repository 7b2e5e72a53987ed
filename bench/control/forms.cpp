// How long the user waits for a form and for a changed text, and how long a click needs to leave the machine.
#include "bench/control/many_elements.h"

#include "sample/elements/splitter.h"

#include "platform/system/clock.h"

#include <benchmark/benchmark.h>

#include <chrono>
#include <malloc.h>
#include <sys/socket.h>
#include <sys/syscall.h>
#include <unistd.h>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::Server;

namespace {

using RealClock = std::chrono::steady_clock;
thread_local RealClock::time_point lastSent;

} // namespace

// Replaces the function of the C library, to note the time at which the bytes were sent.
extern "C" ssize_t send(int socket, const void* bytes, size_t size, int flags)
{
    const ssize_t sent = syscall(SYS_sendto, socket, bytes, size, flags, nullptr, 0);
    lastSent = RealClock::now();
    return sent;
}

namespace {

constexpr int kElements = 1000;

void form_1000(benchmark::State& state)
{
    Server server{Commands()};
    ManyScreen screen(server);
    const C_Buffer record = ManyElements(kElements, 25).Write();
    for (auto _ : state) {
        screen.Show(record);
        state.PauseTiming();
        screen.Hide();
        state.ResumeTiming();
    }
}
BENCHMARK(form_1000)->Unit(benchmark::kMillisecond);

// The mouse moves the bar by one step: the form is laid out and completely painted.
void splitter_drag_1000(benchmark::State& state)
{
    constexpr int kSplitter = 5000, kLeft = 5001, kRight = 5002;
    Form form(kManyForm, "Many");
    form.Size(1900, 1000)
        .Add(sample::Splitter(kSplitter, kLeft, kRight).At(0, 0, 1900, 1000).With(sample::Splitter::kSideBySide));
    for (int i = 0; i < kElements; ++i)
        form.Add(OneOfMany(i).In(kRight).At(i % 25 * 75, i / 25 * 24, 73, 22));
    Server server(Commands().Show(form).Change(sample::Update(kManyForm).Place(kLeft, 0, 0, 100, 1000)));
    ManyScreen screen(server);
    const HWND splitter = screen.Controller().FindElement(kSplitter)->GetHwnd();
    SendMessage(splitter, WM_LBUTTONDOWN, 0, MAKELPARAM(102, 500));
    int step = 0;
    for (auto _ : state) {
        SendMessage(splitter, WM_MOUSEMOVE, 0, MAKELPARAM(102 + ++step % 50, 500));
        HandleMessages();
    }
    SendMessage(splitter, WM_LBUTTONUP, 0, MAKELPARAM(102, 500));
}
BENCHMARK(splitter_drag_1000)->Unit(benchmark::kMillisecond);

void form_1000_heap(benchmark::State& state)
{
    Server server{Commands()};
    ManyScreen screen(server);
    const C_Buffer record = ManyElements(kElements, 25).Write();
    screen.Show(record); // the first form creates what all forms share
    screen.Hide();
    size_t bytes = 0;
    for (auto _ : state) {
        const size_t before = mallinfo2().uordblks;
        screen.Show(record);
        bytes = mallinfo2().uordblks - before;
        screen.Hide();
    }
    state.counters["value"] = static_cast<double>(bytes) / kElements;
    state.SetLabel("bytes");
}
BENCHMARK(form_1000_heap)->Iterations(1);

void label_update(benchmark::State& state)
{
    const Form form = ManyElements(kElements, 25);
    Server server(Commands().Show(form));
    ManyScreen screen(server);
    const C_Buffer changes[] = {sample::Update(kManyForm).Caption(kManyForm + 10, "one").Write(),
                                sample::Update(kManyForm).Caption(kManyForm + 10, "two").Write()};
    size_t i = 0;
    for (auto _ : state) {
        screen.Change(changes[++i % 2]);
    }
}
BENCHMARK(label_update)->Unit(benchmark::kMillisecond);

// The time from the mouse click until the operating system has the event.
void click_to_socket(benchmark::State& state)
{
    const Form form = ManyElements(kElements, 25);
    Server server(Commands().Show(form));
    ManyScreen screen(server);
    const HWND button = screen.Controller().FindElement(kManyForm + 11)->GetHwnd();
    for (auto _ : state) {
        const auto pressed = RealClock::now();
        SendMessage(button, WM_LBUTTONDOWN, 1, MAKELPARAM(5, 5));
        SendMessage(button, WM_LBUTTONUP, 0, MAKELPARAM(5, 5));
        HandleMessages(); // sends the click, and waits for the answer
        state.SetIterationTime(std::chrono::duration<double>(lastSent - pressed).count());
    }
}
BENCHMARK(click_to_socket)->Unit(benchmark::kMillisecond)->UseManualTime();

} // namespace
