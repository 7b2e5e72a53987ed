// The cost of icons and measured texts, which are part of every painting and every layout.
#include "graphics/drawing/fonts.h"
#include "graphics/drawing/offscreen.h"
#include "graphics/gdi/gdi_image.h"

#include <benchmark/benchmark.h>

#include <vector>

namespace client {

namespace {

// An icon of 16 x 16 pixels, half of which are partly transparent.
void icons_1000(benchmark::State& state)
{
    C_GDIImage icon;
    icon.CreateEmpty(16, 16, 0x80336699, PixelFormat32bppARGB);
    icon.FillRect(0, 0, 8, 16, 0x112233);
    C_OffscreenDC surface;
    surface.CreateDrawingSurface(800, 640);
    surface.Fill(0xFFFFFF);
    for (auto _ : state)
        for (int32_t i = 0; i < 1000; ++i)
            icon.Draw(surface, i % 50 * 16, i / 50 * 32);
}
BENCHMARK(icons_1000)->Unit(benchmark::kMillisecond);

// Different texts of a few words, wrapped at the width of a label. Each is measured again and again, as in layouts.
void text_blocks_1000(benchmark::State& state)
{
    const HFONT font = C_Font("Arial", 8).GetFont();
    std::vector<C_StringU> texts(1000);
    for (size_t i = 0; i < texts.size(); ++i)
        texts[i].Format(u"Delivery address of customer number %d, second line", static_cast<int32_t>(i));
    for (auto _ : state)
        for (const C_StringU& text : texts)
            benchmark::DoNotOptimize(MeasureTextBlock(text, font, 150, TextLines::Wrapped));
}
BENCHMARK(text_blocks_1000)->Unit(benchmark::kMillisecond);

} // namespace

} // namespace client
