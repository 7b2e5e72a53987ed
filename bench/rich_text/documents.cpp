// A report of 200 pages is opened, laid out and edited.
#include "platform/draw/bitmap.h"
#include "platform/window/painting.h"
#include "rich_text/engine.h"
#include "rich_text/painter.h"

#include <benchmark/benchmark.h>

#include <malloc.h>

using namespace client;

namespace {

constexpr int kWidth = 800;
constexpr int kHeight = 1000;
constexpr double kDpi = 96;

// Words 7, 37 and 67 of a paragraph are bold, 9 and 54 red; the others are numbered, so that word
// 5 of paragraph 2 is word10. A chapter line goes before every twelfth paragraph. Nothing is
// random, so each run measures the same text.
std::string Report()
{
    std::string text =
        "{\\rtf1\\ansi{\\fonttbl{\\f0 Arial;}{\\f1 Times New Roman;}}{\\colortbl;\\red200\\green0\\blue0;}";
    for (int paragraph = 0; paragraph < 1750; ++paragraph) {
        if (paragraph % 12 == 0)
            text += "\\pard\\sb240\\plain\\f0\\b\\fs32 Chapter " + std::to_string(paragraph) + "\\par\n";
        text += "\\pard\\qj\\sa120\\plain\\f1\\fs24 ";
        for (int word = 0; word < 90; ++word)
            text += word % 30 == 7   ? "{\\b important} "
                    : word % 45 == 9 ? "{\\cf1 red} "
                                     : "word" + std::to_string(word * paragraph % 997) + " ";
        text += "\\par\n";
    }
    return text + "}";
}

const std::string& TheReport()
{
    // Built at the first call and kept until the program ends, so that a view of it, such as the
    // one MeasureKey gets, stays valid.
    static const std::string kReport = Report();
    return kReport;
}

const std::string& ThePage()
{
    // The same paragraphs as HTML, without chapters and red words: word 9 of paragraph 2 is plain
    // word18 here.
    static const std::string kPage = [] {
        std::string page;
        for (int paragraph = 0; paragraph < 1750; ++paragraph) {
            page += "<p>";
            for (int word = 0; word < 90; ++word)
                page += word % 30 == 7 ? "<b>important</b> " : "word" + std::to_string(word * paragraph % 997) + " ";
            page += "</p>\n";
        }
        return page;
    }();
    return kPage;
}

// Paints the part of the document that begins y pixels from its top. The layout is moved up by y
// for this: with 1500, pixel row 1500 of the document lands on row 0 of the bitmap.
void PaintTop(C_RichTextEngine& engine, HBITMAP bitmap, int32_t y)
{
    const BitmapDC dc(bitmap);
    const S_PaintOptions options;
    C_DocumentPainter(dc.Get(), kDpi, options).Paint(engine.GetLayout(), 0, -y, {0, 0, kWidth, kHeight});
}

HBITMAP Canvas()
{
    // The screen only lends its colour format; a bitmap made for a fresh memory DC would be
    // monochrome. The caller owns the bitmap and must delete it.
    const HDC screen = GetDC(0);
    const HBITMAP bitmap = CreateCompatibleBitmap(screen, kWidth, kHeight);
    ReleaseDC(0, screen);
    return bitmap;
}

} // namespace

static void rtf_open_200(benchmark::State& state) // until the first page is visible
{
    const HBITMAP canvas = Canvas();
    for (auto _ : state) {
        // The engine lives for one pass, so its destruction is timed too; the canvas is shared by
        // all passes.
        C_RichTextEngine engine;
        engine.LoadBytes(TheReport());
        PaintTop(engine, canvas, 0);
    }
    DeleteObject(canvas);
}
BENCHMARK(rtf_open_200)->Unit(benchmark::kMillisecond);

static void rtf_layout_200(benchmark::State& state)
{
    C_RichTextEngine engine;
    engine.LoadBytes(TheReport());
    engine.GetLayout().SetView(C_DocumentLayout::View::Pages, 0);
    for (auto _ : state) {
        // Loading is done before the loop, so that only the layout is timed.
        engine.GetLayout().ChangedAll();
        benchmark::DoNotOptimize(engine.GetLayout().GetPages().size());
    }
    state.counters["pages"] = static_cast<double>(engine.GetLayout().GetPages().size());
}
BENCHMARK(rtf_layout_200)->Unit(benchmark::kMillisecond);

// The memory of a document that is laid out.
static void MeasureHeap(benchmark::State& state, void (*load)(C_RichTextEngine&))
{
    const auto show = [load](C_RichTextEngine& engine) {
        load(engine);
        benchmark::DoNotOptimize(engine.GetLayout().GetHeight());
    };
    {
        // It also makes load build its static text, which would otherwise count as memory of the
        // measured engine.
        C_RichTextEngine first; // creates what all documents share
        show(first);
    }
    size_t bytes = 0;
    for (auto _ : state) {
        // malloc counts large blocks that it maps on their own in hblkhd and not in uordblks, so
        // only the sum has them all.
        const size_t before = mallinfo2().uordblks + mallinfo2().hblkhd;
        C_RichTextEngine engine;
        show(engine);
        // Read while the engine still lives, since the end of the pass frees it.
        bytes = mallinfo2().uordblks + mallinfo2().hblkhd - before;
    }
    state.counters["value"] = static_cast<double>(bytes) / 1024;
    state.SetLabel("KB");
}

static void rtf_heap_200(benchmark::State& state)
{
    MeasureHeap(state, [](C_RichTextEngine& engine) { engine.LoadBytes(TheReport()); });
}
BENCHMARK(rtf_heap_200)->Iterations(1);

static void html_heap_200(benchmark::State& state)
{
    MeasureHeap(state, [](C_RichTextEngine& engine) { engine.SetHtmlText(ThePage()); });
}
BENCHMARK(html_heap_200)->Iterations(1);

// A key press in the middle of the document, until the result is visible.
static void MeasureKey(benchmark::State& state, std::string_view text, C_DocumentLayout::View view)
{
    const HBITMAP canvas = Canvas();
    C_RichTextEngine engine;
    engine.LoadBytes(text);
    engine.GetLayout().SetView(view, 0);
    engine.SetCaret(engine.GetLastPlace() / 2);
    for (auto _ : state) {
        // Each pass leaves one more letter in the document, so it grows slowly during the
        // measurement.
        engine.Type(u"x");
        const C_DocumentLayout::S_Caret caret = engine.GetLayout().GetCaret(engine.GetCaret());
        // The caret is in 1/1440 inch: 30000 becomes 2000 pixels, and 500 less puts it in the
        // middle of the bitmap, with y at 1500.
        PaintTop(engine, canvas, static_cast<int32_t>(caret.y * kDpi / 1440) - kHeight / 2);
    }
    DeleteObject(canvas);
}

static void rtf_key(benchmark::State& state)
{
    MeasureKey(state, TheReport(), C_DocumentLayout::View::Continuous);
}
BENCHMARK(rtf_key)->Unit(benchmark::kMillisecond);

static void rtf_key_pages(benchmark::State& state)
{
    MeasureKey(state, TheReport(), C_DocumentLayout::View::Pages);
}
BENCHMARK(rtf_key_pages)->Unit(benchmark::kMillisecond);

static void rtf_key_table_2000(benchmark::State& state)
{
    std::string text = "{\\rtf1{\\fonttbl{\\f0 Arial;}}";
    for (int row = 0; row < 2000; ++row) {
        text += "\\trowd\\cellx2000\\cellx4000\\cellx6000\\cellx8000 ";
        for (int column = 0; column < 4; ++column)
            text += "\\pard\\intbl cell " + std::to_string(row) + "\\cell ";
        text += "\\row ";
    }
    MeasureKey(state, text + "\\pard end\\par}", C_DocumentLayout::View::Continuous);
}
BENCHMARK(rtf_key_table_2000)->Unit(benchmark::kMillisecond);

static void rtf_replace_10000(benchmark::State& state) // replaces a word that occurs throughout the document
{
    std::string text = "{\\rtf1\\ansi{\\fonttbl{\\f0 Arial;}}";
    for (int paragraph = 0; paragraph < 1000; ++paragraph) {
        for (int part = 0; part < 10; ++part)
            text += "Twenty words around the next order of our customer in number " + std::to_string(part) + ". ";
        text += "\\par\n";
    }
    const HBITMAP canvas = Canvas();
    C_RichTextEngine engine;
    engine.LoadBytes(text + "}");
    PaintTop(engine, canvas, 0);
    bool turn = false;
    for (auto _ : state) {
        // The words swap roles in each pass, so that there is again something to replace: first
        // order becomes parcel, then parcel becomes order.
        turn = !turn;
        // 1,000 paragraphs with 10 sentences each, and the word once in a sentence: 10,000.
        if (engine.ReplaceAll(turn ? u"order" : u"parcel", turn ? u"parcel" : u"order", 0) != 10'000)
            state.SkipWithError("other words were replaced");
        PaintTop(engine, canvas, 0);
    }
    DeleteObject(canvas);
}
BENCHMARK(rtf_replace_10000)->Unit(benchmark::kMillisecond);
