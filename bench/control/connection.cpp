// What a conversation with a server on this machine costs, and what silence costs.
#include "control/main_frame.h"

#include "sample/server.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <fcntl.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

using namespace client;
using sample::Commands;
using sample::Server;

namespace {

using RealClock = std::chrono::steady_clock;

class Client
{
public:
    explicit Client(const Server& server)
    {
        mFrame.CreateFrame();
        mFrame.SetStartText(C_StringA(server.GetStartText().c_str()).ToStringU());
        mFrame.StartByText();
        HandleMessages();
    }
    ~Client() { mFrame.Close(); }

    C_DeskFrontController& Controller() { return *mFrame.GetController(); }

    void HandleMessages()
    {
        MSG message;
        while (PeekMessage(&message, 0, 0, 0, PM_REMOVE))
            DispatchMessage(&message);
    }

    void Report()
    {
        C_Buffer* const buffer = Controller().GetComBuffer(false, -1);
        buffer->WriteInt32(0);
        buffer->WriteInt32(0);
        buffer->WriteInt16(COM_TimerExpired);
        buffer->WriteInt32(1);
        HandleMessages();
    }

private:
    C_OCXMainFrame mFrame;
};

template <class Exchange> double MedianMicroseconds(Exchange exchange)
{
    constexpr size_t kExchanges = 4000;
    std::vector<double> times;
    for (size_t i = 0; i < kExchanges; ++i) {
        const auto start = RealClock::now();
        exchange();
        times.push_back(std::chrono::duration<double, std::micro>(RealClock::now() - start).count());
    }
    std::ranges::nth_element(times, times.begin() + kExchanges / 2);
    return times[kExchanges / 2];
}

// 100 bytes there and back between two threads.
double MeasureLoopback()
{
    const SOCKET listener = ListenSocket(0);
    const SOCKET client = ConnectSocket("127.0.0.1", SocketPort(listener));
    WaitSocket(client, FD_CONNECT, 1000);
    const SOCKET server = AcceptSocket(listener);
    for (const SOCKET socket : {client, server})
        fcntl(socket, F_SETFL, fcntl(socket, F_GETFL) & ~O_NONBLOCK);
    std::thread echo([server] {
        char bytes[100];
        while (recv(server, bytes, sizeof bytes, MSG_WAITALL) == sizeof bytes)
            send(server, bytes, sizeof bytes, MSG_NOSIGNAL);
    });
    char bytes[100] = {};
    const double time = MedianMicroseconds([&] {
        send(client, bytes, sizeof bytes, MSG_NOSIGNAL);
        recv(client, bytes, sizeof bytes, MSG_WAITALL);
    });
    CloseSocket(client);
    echo.join();
    CloseSocket(server);
    CloseSocket(listener);
    return time;
}

// An event and its empty answer, in bare exchanges.
void roundtrip_vs_loopback(benchmark::State& state)
{
    Server server;
    Client client(server);
    double ratio = 0;
    for (auto _ : state)
        ratio = MedianMicroseconds([&] { client.Report(); }) / MeasureLoopback();
    state.counters["value"] = ratio;
    state.SetLabel("ratio");
}
BENCHMARK(roundtrip_vs_loopback)->Iterations(1);

void commands_100000(benchmark::State& state)
{
    Commands many;
    C_Buffer delay;
    delay.WriteInt32(1000);
    for (int i = 0; i < 100'000; ++i)
        many.Raw(COM_UpdateHeartbeatDelay, delay);
    Server server;
    Client client(server);
    for (auto _ : state) {
        state.PauseTiming();
        server.Send(many);
        state.ResumeTiming();
        client.Report();
    }
}
BENCHMARK(commands_100000)->Unit(benchmark::kMillisecond);

double CountIdleWakeUps()
{
    Server server;
    Client client(server);
    const DWORD thread = GetCurrentThreadId();
    std::thread end([thread] {
        std::this_thread::sleep_for(std::chrono::seconds(12));
        PostThreadMessage(thread, WM_QUIT, 0, 0);
    });
    rusage before{}, after{};
    const auto start = RealClock::now();
    MSG message;
    while (GetMessage(&message, 0, 0, 0)) {
        DispatchMessage(&message);
        const auto passed = RealClock::now() - start;
        if (passed < std::chrono::seconds(2)) // the start is over by then
            getrusage(RUSAGE_THREAD, &before);
    }
    getrusage(RUSAGE_THREAD, &after);
    end.join();
    return static_cast<double>(after.ru_nvcsw - before.ru_nvcsw);
}

// How often a client with nothing to do comes out of its sleep in 10 s. Repetitions show the first count again.
void idle_client_wakeups(benchmark::State& state)
{
    static const double counted = CountIdleWakeUps();
    for (auto _ : state) {
    }
    state.counters["value"] = counted;
    state.SetLabel("wakeups");
}
BENCHMARK(idle_client_wakeups)->Iterations(1);

} // namespace
