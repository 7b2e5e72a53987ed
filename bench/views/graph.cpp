// How long a large graph needs to appear, and how long one step needs when a node is dragged.
#include "tests/client_run.h"

#include "sample/box_picture.h"
#include "sample/elements/graph.h"
#include "views/pgv/viewer.h"

#include <benchmark/benchmark.h>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::S_GraphNode;

namespace {

constexpr int kNodes = 5000;
constexpr int kColumns = 50;
constexpr int32_t kPicture = 1001;

std::vector<S_GraphNode> MakeNodes()
{
    // 50 nodes in a row make 100 rows, with gaps of 10 between nodes. i / kColumns is a division
    // of integers and gives the row: node 123 is in row 2 and column 23, at x 1850 and y 90.
    std::vector<S_GraphNode> nodes;
    for (int i = 0; i < kNodes; ++i)
        nodes.push_back({.id = i + 1,
                         .text = "Node " + std::to_string(i),
                         .x = i % kColumns * 80.0 + 10,
                         .y = i / kColumns * 40.0 + 10,
                         .width = 70,
                         .height = 30,
                         .pictureId = kPicture});
    return nodes;
}

Commands ShowGraph(std::vector<S_GraphNode> nodes)
{
    return Commands()
        .Fonts({"Arial 14"})
        .Image(kPicture, "box", sample::DrawBox(0xBFD9F2))
        .Show(Form(100, "Plan").Size(1200, 900).Add(sample::Graph(200, std::move(nodes)).At(0, 0, 1200, 900)));
}

// The time from the received package to the picture.
void nodes_5000(benchmark::State& state)
{
    const TestStage stage;
    // The graph starts empty and both packages are written beforehand, so that only taking them in
    // is timed.
    const sample::Server server(ShowGraph({}));
    ClientRun run(server, 1200, 900);
    const C_Buffer full = sample::Update(100).Set(200, sample::Graph::Nodes(MakeNodes())).Write();
    const C_Buffer empty = sample::Update(100).Set(200, sample::Graph::Nodes({})).Write();
    const auto take = [&run](const C_Buffer& update) {
        // UpdateDialog gets a copy to read from, so that the package is whole again for the next
        // pass.
        C_Buffer reader = update;
        UpdateDialog(run.Controller(), reader);
        run.Controller().WaitWithMessagePump(true, false);
        MSG message;
        while (PeekMessage(&message, 0, 0, 0, PM_REMOVE))
            DispatchMessage(&message);
    };
    for (auto _ : state) {
        take(full);
        state.PauseTiming();
        // Emptied outside the timed part, so that each pass adds all nodes anew.
        take(empty);
        state.ResumeTiming();
    }
}
BENCHMARK(nodes_5000)->Unit(benchmark::kMillisecond);

void node_drag(benchmark::State& state)
{
    const TestStage stage;
    const sample::Server server(ShowGraph(MakeNodes()));
    ClientRun run(server, 1200, 900);
    const HWND viewer = run.Controller().FindElement(200)->GetHwnd();
    const auto send = [viewer](UINT message, int x, int y) {
        SendMessage(viewer, message, MK_LBUTTON, MAKELPARAM(x, y));
        // Paints after each message; otherwise several moves could be painted as one.
        UpdateWindow(viewer);
    };
    // By the places in MakeNodes this point is in node 606, in row 12 and column 6.
    send(WM_LBUTTONDOWN, 505, 505);
    int step = 0;
    for (auto _ : state) {
        ++step;
        // The points run through x 300 to 799 and y 300 to 599, and each differs from the one
        // before.
        send(WM_MOUSEMOVE, 300 + step % 500, 300 + step % 300);
    }
    send(WM_LBUTTONUP, 505, 505);
}
BENCHMARK(node_drag)->Unit(benchmark::kMillisecond);

} // namespace
