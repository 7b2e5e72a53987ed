// The cost of an exchange with a server on this machine, and of an idle connection.
#include "control/main_frame.h"

#include "comm/event_socket.h"
#include "sample/server.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>
#include <fcntl.h>
#include <sched.h>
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
        C_Buffer* const buffer = Controller().GetComBufferWhenFree();
        buffer->WriteInt32(0);
        buffer->WriteInt32(0);
        buffer->WriteInt16(COM_TimerExpired);
        buffer->WriteInt32(1);
        HandleMessages();
    }

private:
    C_OCXMainFrame mFrame;
};

// Sends 100 bytes to another thread and back, through the same kind of socket as between client and server.
class Loopback : I_EventSocketListener
{
public:
    Loopback()
    {
        const SOCKET listener = ListenSocket(0);
        mClient.Connect(u"127.0.0.1", SocketPort(listener));
        mServer = AcceptSocket(listener);
        CloseSocket(listener);
        fcntl(mServer, F_SETFL, fcntl(mServer, F_GETFL) & ~O_NONBLOCK);
        mEcho = std::thread([this] {
            char bytes[kSize];
            while (recv(mServer, bytes, kSize, MSG_WAITALL) == kSize)
                send(mServer, bytes, kSize, MSG_NOSIGNAL);
        });
    }
    ~Loopback()
    {
        mClient.Close();
        mEcho.join();
        CloseSocket(mServer);
    }
    void Exchange()
    {
        uint8_t bytes[kSize] = {};
        mClient.Send(bytes);
        mClient.Receive(bytes);
    }

private:
    static constexpr int kSize = 100;
    C_EventSocket mClient{*this};
    SOCKET mServer;
    std::thread mEcho;
};

// Keeps this thread and the threads that it starts on one processor. Waking a thread on another processor takes longer
// than an exchange, and the system distributes threads at random.
class OneProcessor
{
public:
    OneProcessor()
    {
        sched_getaffinity(0, sizeof mAll, &mAll);
        cpu_set_t one;
        CPU_ZERO(&one);
        CPU_SET(static_cast<size_t>(sched_getcpu()), &one);
        sched_setaffinity(0, sizeof one, &one);
    }
    ~OneProcessor() { sched_setaffinity(0, sizeof mAll, &mAll); }

private:
    cpu_set_t mAll;
};

double MedianOf(std::vector<double>& times)
{
    const auto middle = times.begin() + std::ssize(times) / 2;
    std::ranges::nth_element(times, middle);
    return *middle;
}

// The time of an event with its empty answer, divided by that of a bare exchange. Both are measured alternately, so
// that other programs slow down both.
void roundtrip_vs_loopback(benchmark::State& state)
{
    constexpr int kExchanges = 4000;
    const OneProcessor processor;
    Server server;
    Client client(server);
    Loopback loopback;
    double ratio = 0;
    for (auto _ : state) {
        std::vector<double> times[2];
        for (int i = 0; i < 2 * kExchanges; ++i) {
            const auto start = RealClock::now();
            i % 2 ? loopback.Exchange() : client.Report();
            times[i % 2].push_back(std::chrono::duration<double>(RealClock::now() - start).count());
        }
        ratio = MedianOf(times[0]) / MedianOf(times[1]);
    }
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
        if (passed < std::chrono::seconds(2)) // the start of the client is over by then
            getrusage(RUSAGE_THREAD, &before);
    }
    getrusage(RUSAGE_THREAD, &after);
    end.join();
    return static_cast<double>(after.ru_nvcsw - before.ru_nvcsw);
}

// How often an idle client wakes up in 10 s. It is counted once, and repetitions return the same number.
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
