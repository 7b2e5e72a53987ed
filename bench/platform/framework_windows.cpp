// The cost of C++ objects for windows, with the same form as in the benchmark of plain windows.
#include "platform/framework/wnd.h"
#include "platform/system/system_values.h"
#include "platform/system/text.h"

#include <benchmark/benchmark.h>

namespace platform {
namespace {

// Creates a form with 1,000 child objects, places them, shows the form and dispatches messages
// until the queue is empty. Each label paints its background and its window text itself.
// DestroyWindow is not timed, but the destructors of the C++ objects run after the clock has
// resumed.
class Label : public CWnd
{
protected:
    void OnPaint() override
    {
        CPaintDC dc(this);
        CRect client = ClientRect();
        dc.FillRect(client, GetSysColorBrush(COLOR_BTNFACE));
        WCHAR text[64];
        // The 64 characters include the final zero; the longest text here, "Label 999", needs 10.
        const int length = platform::GetWindowText(m_hWnd, text, 64);
        dc.DrawText({text, static_cast<size_t>(length)}, client, DT_SINGLELINE | DT_VCENTER);
    }
};

void framework_windows_1000(benchmark::State& state)
{
    for (auto _ : state) {
        CWnd form;
        std::vector<Label> labels(1000);
        form.CreateEx(0, nullptr, u"Form", WS_OVERLAPPEDWINDOW | WS_CLIPCHILDREN, {0, 0, 1200, 1000}, nullptr, 0);
        for (int i = 0; i < 1000; ++i)
            labels[static_cast<size_t>(i)].Create(nullptr, Format(u"Label %d", i).c_str(), WS_VISIBLE | WS_CLIPSIBLINGS,
                                                  {}, &form, i + 1);
        // Label 999 ends at 1160, 904, within the form's 1200 x 1000.
        for (int i = 0; i < 1000; ++i)
            labels[static_cast<size_t>(i)].MoveWindow(i % 10 * 116 + 4, i / 10 * 9 + 4, 112, 9);
        form.ShowWindow(SW_SHOW);
        MSG message;
        while (PeekMessage(&message, 0, 0, 0, PM_REMOVE))
            DispatchMessage(&message);
        state.PauseTiming();
        form.DestroyWindow();
        state.ResumeTiming();
    }
}
BENCHMARK(framework_windows_1000)->Unit(benchmark::kMillisecond);

} // namespace
} // namespace platform
