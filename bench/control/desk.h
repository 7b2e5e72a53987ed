// A client that shows its forms on an X server.
#pragma once

#include "bench/control/many_elements.h"
#include "tests/platform/display_server.h"

#include "platform/display/display.h"
#include "platform/display/x11.h"
#include "platform/system/system_values.h"

#include <benchmark/benchmark.h>

#include <chrono>

namespace client {

// A client on an X server of its own.
class Desk
{
public:
    Desk()
        : mServer(sample::Commands())
    {
        if (!mDisplay.IsRunning() || !UseX11Display(mDisplay.Name().c_str()))
            return;
        mScreen = std::make_unique<ManyScreen>(mServer);
        FinishX11Drawing();
    }
    ~Desk()
    {
        mScreen.reset();
        SetDisplay(nullptr);
        ResetSystemValues();
    }
    ManyScreen& Screen() { return *mScreen; }

    // Measures the action. The time of its preparation does not count.
    template <class Prepare, class Action> void Measure(benchmark::State& state, Prepare prepare, Action action)
    {
        if (!mScreen)
            state.SkipWithError("no X server can be started here");
        for (auto _ : state) {
            prepare();
            FinishX11Drawing();
            const auto start = std::chrono::steady_clock::now();
            action();
            HandleMessages();
            FinishX11Drawing();
            state.SetIterationTime(std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
        }
    }
    template <class Action> void Measure(benchmark::State& state, Action action)
    {
        Measure(
            state, [] {}, action);
    }

private:
    const platform::VirtualServer mDisplay{"1920x1080x24"};
    const sample::Server mServer;
    std::unique_ptr<ManyScreen> mScreen;
};

} // namespace client
