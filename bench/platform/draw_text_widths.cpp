// Column widths and shortened texts need the widths of the same texts again and again.
#include "platform/draw/surface.h"
#include "platform/draw/text.h"

#include <benchmark/benchmark.h>

#include <string>

namespace platform {

static void text_widths_10000(benchmark::State& state)
{
    const HDC dc = CreateScreenDC();
    std::vector<std::u16string> texts;
    for (int i = 0; i < 100; ++i)
        texts.push_back(u"Order " + std::u16string(static_cast<size_t>(i % 20 + 1), u'ä') + u" of 12 March");
    int sum = 0;
    for (auto _ : state)
        for (int i = 0; i < 10000; ++i) {
            const std::u16string& text = texts[static_cast<size_t>(i) % texts.size()];
            SIZE size;
            GetTextExtentPoint32(dc, text.data(), static_cast<int>(text.size()), &size);
            sum += size.cx;
        }
    benchmark::DoNotOptimize(sum);
    DeleteDC(dc);
}
BENCHMARK(text_widths_10000)->Unit(benchmark::kMillisecond);

// The cost of 1,000 labels in a form: for each a device context, a filled background, and a line of text.
static void draw_1000_labels(benchmark::State& state)
{
    const auto surface = std::make_shared<Surface>(1000, 800);
    const HFONT font = CreateFont(-12, 0, 0, 0, FW_NORMAL, 0, 0, 0, DEFAULT_CHARSET, 0, 0, 0, 0, u"Tahoma");
    for (auto _ : state)
        for (int i = 0; i < 1000; ++i) {
            const int x = i % 10 * 100;
            const int y = i / 10 * 8;
            const HDC dc = CreateSurfaceDC(surface, {x, y}, RECT{x, y, x + 96, y + 20});
            RECT rect = {0, 0, 96, 20};
            FillRect(dc, &rect, GetSysColorBrush(15));
            const HGDIOBJ former = SelectObject(dc, font);
            SetBkMode(dc, TRANSPARENT);
            DrawText(dc, u"Customer number", -1, &rect, DT_SINGLELINE | DT_VCENTER);
            SelectObject(dc, former);
            ReleaseSurfaceDC(dc);
        }
    DeleteObject(font);
}
BENCHMARK(draw_1000_labels)->Unit(benchmark::kMillisecond);

} // namespace platform
