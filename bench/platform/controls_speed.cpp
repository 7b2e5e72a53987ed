// The cost of plain controls: creation, layout, first painting and destruction.
#include "platform/controls/controls.h"
#include "platform/system/system_values.h"
#include "platform/window/queue.h"

#include <benchmark/benchmark.h>

namespace platform {
namespace {

// Builds a form with 1,000 controls of one class, paints it and destroys it, all within the
// measured time. Creating the windows only makes painting due; this loop then dispatches messages
// until the queue is empty, without waiting for new ones.
void PaintAll()
{
    MSG message;
    while (PeekMessage(&message, 0, 0, 0, PM_REMOVE))
        DispatchMessage(&message);
}

void MakeForm(benchmark::State& state, const WCHAR* className)
{
    RegisterControls();
    WNDCLASS windowClass;
    // Window classes accept a system colour index plus one in place of a brush, as 0 means no
    // background.
    windowClass.hbrBackground = COLOR_BTNFACE + 1;
    windowClass.lpszClassName = u"speed";
    RegisterClass(&windowClass);
    for (auto _ : state) {
        const HWND form =
            CreateWindow(u"speed", u"", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, 0, 0, 1000, 1000, 0, 0, 0, nullptr);
        // Ten columns and 100 rows: control 999 lies at 900, 990 and just fits into the form of
        // 1000 x 1000.
        for (int i = 0; i < 1000; ++i)
            CreateWindow(className, u"A label", WS_CHILD | WS_VISIBLE, i % 10 * 100, i / 10 * 10, 98, 10, form,
                         static_cast<HMENU>(i), 0, nullptr);
        PaintAll();
        DestroyWindow(form);
    }
    state.SetLabel("for 1000");
}

void form_of_1000_labels(benchmark::State& state)
{
    MakeForm(state, WC_STATIC);
}
BENCHMARK(form_of_1000_labels)->Unit(benchmark::kMillisecond);

void form_of_1000_buttons(benchmark::State& state)
{
    MakeForm(state, WC_BUTTON);
}
BENCHMARK(form_of_1000_buttons)->Unit(benchmark::kMillisecond);

void form_of_1000_fields(benchmark::State& state)
{
    MakeForm(state, WC_EDIT);
}
BENCHMARK(form_of_1000_fields)->Unit(benchmark::kMillisecond);

} // namespace
} // namespace platform
