// How long a table of 100,000 rows and 6 columns needs for what a person does all day.
#include "tests/table/sample_table.h"

#include <benchmark/benchmark.h>

#include <malloc.h>

using namespace client;

static constexpr int32_t kRows = 100000;

static void table_100000(benchmark::State& state)
{
    // Objects are destroyed in reverse order, so the table in the loop is gone before the
    // application and the stage.
    const TestStage stage;
    CWinApp application;
    for (auto _ : state) {
        Orders orders(kRows, 800, 600);
        // UpdateWindow paints at once instead of leaving WM_PAINT to a message loop, so that
        // painting is part of the pass.
        orders.UpdateWindow();
        benchmark::DoNotOptimize(orders.filled);
    }
}
BENCHMARK(table_100000)->Unit(benchmark::kMillisecond);

// Also with every cell in memory: bytes a cell, without the texts.
static void table_100000_heap(benchmark::State& state)
{
    const TestStage stage;
    CWinApp application;
    for (auto _ : state) {
        const size_t before = mallinfo2().uordblks;
        Orders orders(kRows, 800, 600);
        orders.UpdateWindow();
        const size_t shown = mallinfo2().uordblks;
        // Asking for a field is what brings the remaining cells into memory; the columns count
        // from 1, the rows from 0.
        for (int32_t column = 1; column <= 6; ++column) {
            for (int32_t row = 0; row < kRows; ++row)
                orders.GetField(column, row);
        }
        const size_t all = mallinfo2().uordblks;
        // Both are divided by all 600,000 cells, though only some of them have been shown:
        // 6,000,000 bytes give 10.
        state.counters["shown"] = double(shown - before) / (6.0 * kRows);
        state.counters["all"] = double(all - before) / (6.0 * kRows);
    }
}
BENCHMARK(table_100000_heap)->Iterations(1);

static void table_scroll(benchmark::State& state)
{
    const TestStage stage;
    CWinApp application;
    Orders orders(kRows, 800, 600);
    orders.UpdateWindow();
    for (auto _ : state) {
        orders.SendMessage(WM_VSCROLL, SB_PAGEDOWN, 0);
        orders.UpdateWindow();
    }
}
BENCHMARK(table_scroll)->Unit(benchmark::kMillisecond);

static void cell_update(benchmark::State& state)
{
    const TestStage stage;
    CWinApp application;
    Orders orders(kRows, 800, 600);
    orders.UpdateWindow();
    double value = 0;
    for (auto _ : state) {
        // The number rises in each pass, so that the cell never gets the one it was given just
        // before.
        orders.SetNumberCellValue(Orders::kAmount, 5, ++value);
        orders.UpdateWindow();
    }
}
BENCHMARK(cell_update)->Unit(benchmark::kMillisecond);

static void table_sort_100000(benchmark::State& state)
{
    const TestStage stage;
    CWinApp application;
    Orders orders(kRows, 800, 600);
    int32_t turn = 0;
    for (auto _ : state) {
        // Odd passes sort by customer and even ones by number, so that a pass doesn't repeat the
        // sort of the one before.
        orders.SortByColumn(++turn % 2 ? Orders::kCustomer : Orders::kNumber, C_Gui_Table::kAscending);
        orders.UpdateWindow();
    }
}
BENCHMARK(table_sort_100000)->Unit(benchmark::kMillisecond);
