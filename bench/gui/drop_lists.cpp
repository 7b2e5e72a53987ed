// How long the user waits until a long list has dropped down.
#include "gui/drop_list.h"

#include "graphics/drawing/fonts.h"

#include <benchmark/benchmark.h>

using namespace client;

namespace {

// Opens a drop list with 100,000 entries and measures the time until its messages are handled. The
// list asks this owner for the count and the texts; these are formatted in the constructor, so the
// measurement includes no formatting. The owner is created before the loop and outlives every list
// made from it.
class LongList : public I_Gui_DropListOwner
{
public:
    LongList()
    {
        for (int32_t i = 0; i < kEntries; ++i) {
            C_StringU text;
            text.Format(u"Customer %d", i);
            mTexts.push_back(text);
        }
    }
    int32_t GetItemCount() const override { return kEntries; }
    C_StringU GetItemText(int32_t index) const override { return mTexts[static_cast<size_t>(index)]; }
    void OnItemChosen(int32_t) override {}

private:
    static constexpr int32_t kEntries = 100'000;
    std::vector<C_StringU> mTexts;
};

void HandleMessages()
{
    MSG message;
    while (PeekMessage(&message, 0, 0, 0, PM_REMOVE))
        DispatchMessage(&message);
}

void combo_open_100000(benchmark::State& state)
{
    LongList entries;
    S_DropListLook look;
    look.font = C_Font("Arial", 8).GetFont();
    for (auto _ : state) {
        state.PauseTiming();
        // A new list each time, as the same one can't open again at once.
        auto list = std::make_unique<C_Gui_DropList>(entries);
        state.ResumeTiming();
        list->Open({100, 100, 300, 120}, look, false);
        // This is the text of the last entry, as the indexes run from 0 to 99,999.
        list->ShowText(u"Customer 99999");
        HandleMessages();
        state.PauseTiming();
        list.reset();
        // Handles what the destruction left in the queue, which would otherwise count in the next
        // iteration.
        HandleMessages();
        state.ResumeTiming();
    }
}
BENCHMARK(combo_open_100000)->Unit(benchmark::kMillisecond);

} // namespace
