// A report of 200 pages is read as a tree of RTF words, and written again.
#include "rtf/document.h"

#include <benchmark/benchmark.h>

using namespace client;

namespace {

// Here words 7, 37 and 67 are bold and the others numbered with word * paragraph % 997, so each
// run reads the same text.
C_StringA Report()
{
    std::string text =
        "{\\rtf1\\ansi{\\fonttbl{\\f0 Arial;}{\\f1 Times New Roman;}}{\\colortbl;\\red200\\green0\\blue0;}\n";
    for (int paragraph = 0; paragraph < 1750; ++paragraph) {
        text += "\\pard\\qj\\sa120\\plain\\f1\\fs24 ";
        for (int word = 0; word < 90; ++word)
            text += word % 30 == 7 ? "{\\b important} " : "word" + std::to_string(word * paragraph % 997) + " ";
        text += "\\par\n";
    }
    return C_StringA(text + "}");
}

void CountBytes(benchmark::State& state, const C_StringA& text)
{
    // The library divides this by the time, so the result also tells bytes per second.
    state.SetBytesProcessed(state.iterations() * text.GetLength());
}

} // namespace

static void rtf_tree_read_200(benchmark::State& state)
{
    const C_StringA report = Report();
    for (auto _ : state) {
        // A new document for each pass, so that a tree is built from nothing and its destruction
        // is timed as well.
        C_RtfDocument document;
        C_MultiString message;
        benchmark::DoNotOptimize(document.Parse(report, message));
    }
    CountBytes(state, report);
}
BENCHMARK(rtf_tree_read_200)->Unit(benchmark::kMillisecond);

static void rtf_tree_write_200(benchmark::State& state)
{
    const C_StringA report = Report();
    C_RtfDocument document;
    C_MultiString message;
    // Read once outside the loop, so that only writing is timed.
    document.Parse(report, message);
    for (auto _ : state)
        benchmark::DoNotOptimize(document.Write().GetLength());
    CountBytes(state, report);
}
BENCHMARK(rtf_tree_write_200)->Unit(benchmark::kMillisecond);
