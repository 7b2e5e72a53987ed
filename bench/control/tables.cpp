// How long the user waits when working with a table of 100,000 rows and 6 columns: from the server's record to the
// picture.
#include "bench/control/many_elements.h"
#include "bench/control/many_rows.h"

#include "table/grid.h"

#include <benchmark/benchmark.h>

#include <malloc.h>

using namespace client;
using sample::Commands;
using sample::Server;

namespace {

// Measures what a table of many rows costs to show and to use. Two benchmarks write a record
// before their loop and show it inside; the others take a finished table from Orders and send it
// messages, changes or sort calls. Setup stands before the loops, so it isn't part of the measured
// time. Where an action leads to painting or to queued messages, these are handled in the same
// iteration and count as part of the wait.
constexpr int kRows = 100000;

// The table on the screen.
class Orders
{
public:
    explicit Orders(int rows = kRows)
        : server(Commands().Show(ManyRows(rows)))
    {
    }
    C_Gui_Table& Table() { return dynamic_cast<C_Gui_Table&>(*screen.Controller().FindElement(kTable)); }

    // Must be declared before screen, because members are constructed in this order and screen is
    // built from server.
    Server server;
    ManyScreen screen{server};
};

void table_100000(benchmark::State& state)
{
    Server server{Commands()};
    ManyScreen screen(server);
    const C_Buffer record = ManyRows(kRows).Write();
    for (auto _ : state) {
        screen.Show(record);
        // The form has to be gone before the next Show, but hiding it is not part of the wait, so
        // the clock stands still meanwhile.
        state.PauseTiming();
        screen.Hide();
        state.ResumeTiming();
    }
}
BENCHMARK(table_100000)->Unit(benchmark::kMillisecond);

// The bytes for each cell, including all that the table keeps of the record.
void table_100000_heap(benchmark::State& state)
{
    Server server{Commands()};
    ManyScreen screen(server);
    const C_Buffer record = ManyRows(kRows).Write();
    screen.Show(record); // the first form creates what all forms share
    screen.Hide();
    size_t bytes = 0;
    for (auto _ : state) {
        // uordblks counts the allocated bytes inside the heap, hblkhd those in blocks that malloc
        // maps separately. Large arrays often land in the latter, so the sum is needed.
        const size_t before = mallinfo2().uordblks + mallinfo2().hblkhd;
        screen.Show(record);
        bytes = mallinfo2().uordblks + mallinfo2().hblkhd - before;
        screen.Hide();
    }
    state.counters["value"] = static_cast<double>(bytes) / (kRows * kColumnsOfMany);
    state.SetLabel("bytes");
}
BENCHMARK(table_100000_heap)->Iterations(1);

void table_scroll(benchmark::State& state)
{
    Orders orders;
    C_Gui_Table& table = orders.Table();
    for (auto _ : state) {
        table.SendMessage(WM_VSCROLL, SB_PAGEDOWN, 0);
        table.UpdateWindow();
    }
}
BENCHMARK(table_scroll)->Unit(benchmark::kMillisecond);

// An arrow key is pressed in one of the last rows.
void table_key_end_1000000(benchmark::State& state)
{
    constexpr int kMany = 1'000'000;
    Orders orders(kMany);
    C_Gui_Table& table = orders.Table();
    table.SetFocus();
    for (const int key : {VK_DOWN, VK_END})
        table.SendMessage(WM_KEYDOWN, static_cast<WPARAM>(key));
    HandleMessages();
    int step = 0;
    for (auto _ : state) {
        // Up and down alternate, so the selection stays at the end: after 3 steps it is in row
        // 999,998, after 4 in row 999,999. The check below expects just this.
        table.SendMessage(WM_KEYDOWN, ++step % 2 ? VK_UP : VK_DOWN);
        HandleMessages();
    }
    if (table.GetSelection().GetRows() != std::vector{kMany - 1 - step % 2})
        state.SkipWithError("the last row was not reached");
}
BENCHMARK(table_key_end_1000000)->Unit(benchmark::kMillisecond);

// The server changes one of 100,000 numbers.
void cell_update(benchmark::State& state)
{
    constexpr int kChanged = 5;
    Orders orders;
    const auto change = [](double value) {
        return sample::S_Change{0x400000, [value](C_Buffer& buffer) {
                                    buffer.WriteBoolByte(true);
                                    buffer.WriteInt32(kRows);
                                    // One bit for each row, highest bit first: 100,000 / 32 + 1
                                    // gives 3,126 words, and only word 0 has a bit set, 0x80000000
                                    // >> 5 = 0x04000000. So exactly one number follows the bits.
                                    for (int word = 0; word < kRows / 32 + 1; ++word)
                                        buffer.WriteInt32(word == 0 ? static_cast<int32_t>(0x80000000U >> kChanged)
                                                                    : 0);
                                    buffer.WriteDouble(value);
                                }};
    };
    // Two records with different values take turns, so that each update really changes the number.
    const C_Buffer changes[] = {sample::Update(kManyForm).Set(kAmount, change(1)).Write(),
                                sample::Update(kManyForm).Set(kAmount, change(2)).Write()};
    size_t i = 0;
    for (auto _ : state)
        orders.screen.Change(changes[++i % 2]);
}
BENCHMARK(cell_update)->Unit(benchmark::kMillisecond);

void table_sort_100000(benchmark::State& state)
{
    Orders orders;
    C_Gui_Table& table = orders.Table();
    int32_t turn = 0;
    for (auto _ : state) {
        table.SortByColumn(++turn % 2 ? 2 : 1, C_Gui_Table::kAscending);
        table.UpdateWindow();
    }
}
BENCHMARK(table_sort_100000)->Unit(benchmark::kMillisecond);

} // namespace
