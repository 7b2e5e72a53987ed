// How long it takes until an X server shows a whole window.
#include "tests/platform/display_server.h"

#include "platform/display/display.h"
#include "platform/display/x11.h"
#include "platform/system/system_values.h"
#include "platform/window/queue.h"
#include "platform/window/window.h"

#include <benchmark/benchmark.h>

namespace platform {
namespace {

// Presents a whole window of 1920 x 1080 on a virtual X server and finishes the drawing in each
// iteration. Without a server the benchmark is skipped before a window exists.
void x11_present_1080p(benchmark::State& state)
{
    const VirtualServer server("1920x1080x24");
    if (!server.IsRunning() || !UseX11Display(server.Name().c_str())) {
        state.SkipWithError("no X server can be started here");
        return;
    }
    const RECT whole = {0, 0, 1920, 1080};
    const HWND window =
        CreateWindow(nullptr, u"", WS_POPUP | WS_VISIBLE, 0, 0, whole.right, whole.bottom, 0, 0, 0, nullptr);
    MSG message;
    while (PeekMessage(&message, 0, 0, 0, PM_REMOVE))
        DispatchMessage(&message);
    // Gets the first painting out of the way, so that it doesn't count in the first iteration.
    FinishX11Drawing();
    for (auto _ : state) {
        GetDisplay().Present(window, whole);
        FinishX11Drawing();
    }
    DestroyWindow(window);
    // The display is given up while the server still exists, as server is destroyed only on
    // return.
    SetDisplay(nullptr);
    ResetSystemValues();
}
// The X server works in a process of its own, so the CPU time of this one would leave out its
// share.
BENCHMARK(x11_present_1080p)->Unit(benchmark::kMillisecond)->UseRealTime();

} // namespace
} // namespace platform
