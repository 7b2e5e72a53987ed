// A graph with three nodes, the last of which holds a panel with a field, and the events that the server hears of it.
#pragma once

#include "sample/elements/graph.h"
#include "tests/client_run.h"

#include <gtest/gtest.h>

namespace graphs_test {

using namespace client;
using sample::Commands;
using sample::Form;
using sample::Graph;
using sample::S_Event;
using sample::S_GraphNode;
using sample::Server;

// Events with other codes are dropped on the way, so a test must ask in the order in which the
// events are sent. Code -1 means that none came in time; it ends the loop and also serves to show
// that an event was not sent.
inline S_Event NextOf(Server& server, int32_t code)
{
    S_Event event;
    do
        event = server.NextEvent(1000);
    while (event.code != code && event.code != -1);
    return event;
}

constexpr int32_t kNodesSelected = 143, kMovedOrResized = 324;

inline Commands ShowGraph(std::vector<S_GraphNode> nodes)
{
    return Commands()
        .Fonts({"Arial 14", "Arial 8"})
        .Show(Form(100, "Plan")
                  .Size(700, 500)
                  .Add(Graph(200, std::move(nodes)).At(0, 0, 700, 500).Without(Graph::kColouredFrame))
                  .Add(sample::NodePanel(300, 200, 7))
                  .Add(sample::MaskEdit(301, "Anna")
                           .In(300)
                           .At(70, 5, 100, 20)
                           .Font(2)
                           .Grows()
                           .Without(sample::MaskEdit::kColouredFrame)));
}

// y counts from the bottom of the graph, which is 500 high, and gives the lower edge of a node:
// node 1, 40 high, lies at 60 to 100 on the screen, and node 7 at 300 to 400.
inline const std::vector<S_GraphNode> kPlan = {
    {.id = 1, .text = "Order", .x = 40, .y = 400, .tip = "What is wanted"},
    {.id = 2, .text = "Check", .x = 200, .y = 400},
    {.id = 7, .text = "", .x = 40, .y = 100, .width = 200, .height = 100},
};

} // namespace graphs_test
