// Which events a socket reports, how often, and with which error.
#include "platform/net/socket_events.h"
#include "platform/system/clock.h"

#include <gtest/gtest.h>

#include <chrono>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <string>
#include <sys/socket.h>
#include <thread>
#include <vector>

using namespace platform;

namespace {

// FD_ACCEPT is left out because only a listener is asked for it, in Pair.
constexpr long kAllEvents = FD_READ | FD_WRITE | FD_CONNECT | FD_CLOSE;

// The result is a view and copies nothing, so the text must live as long as it is used. A
// temporary as in Bytes("hello") lasts until the end of the whole statement, which is enough for a
// call.
std::span<const uint8_t> Bytes(const std::string& text)
{
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

// Turns both outcomes into one string that a test can compare: the bytes read, at most as many as
// asked for, or "error " and the error number. A count of 0 gives an empty string.
std::string Receive(SOCKET socket, size_t most = 100)
{
    std::vector<uint8_t> buffer(most);
    const int count = ReceiveSocket(socket, buffer);
    return count < 0 ? "error " + std::to_string(GetLastError()) : std::string(buffer.begin(), buffer.begin() + count);
}

struct Pair
{
    // The order of these members matters: the client needs the port of the listener, and members
    // are set up as they are declared. Port 0 lets the system choose a free one, which SocketPort
    // then finds out.
    SOCKET listener = ListenSocket(0);
    SOCKET client = ConnectSocket("127.0.0.1", SocketPort(listener));
    SOCKET server = INVALID_SOCKET;

    Pair()
    {
        // The connection is accepted only after the listener has reported it.
        EXPECT_EQ(WaitSocket(listener, FD_ACCEPT, 5000).events, FD_ACCEPT);
        server = AcceptSocket(listener);
    }
    ~Pair()
    {
        // A test that closes one of the sockets itself must set it to INVALID_SOCKET. Otherwise it
        // would be closed here a second time, when its number may already belong to something
        // else.
        for (SOCKET socket : {listener, client, server})
            if (socket != INVALID_SOCKET)
                CloseSocket(socket);
    }
};

} // namespace

TEST(Sockets, AConnectionReportsItsEvents)
{
    Pair pair;
    EXPECT_EQ(WaitSocket(pair.client, kAllEvents, 5000).events, FD_CONNECT | FD_WRITE);
    EXPECT_EQ(WaitSocket(pair.client, kAllEvents, 0).events, 0); // a ready write is only reported once
    // 10035 is WSAEWOULDBLOCK: the connection is open, but nothing has arrived.
    EXPECT_EQ(Receive(pair.client), "error 10035");

    SendSocket(pair.server, Bytes("hello"));
    EXPECT_EQ(WaitSocket(pair.client, kAllEvents, 5000).events, FD_READ);
    // Two of the five bytes are taken and "llo" stays behind, which must bring another FD_READ
    // without new data.
    EXPECT_EQ(Receive(pair.client, 2), "he");
    EXPECT_EQ(WaitSocket(pair.client, kAllEvents, 5000).events, FD_READ); // some data was not read yet

    SendSocket(pair.server, Bytes("!"));
    CloseSocket(pair.server);
    pair.server = INVALID_SOCKET;
    long events = 0;
    std::string text;
    // Reads a single byte per report, so that the close may be reported while bytes are still
    // waiting.
    while (!(events & FD_CLOSE)) {
        events = WaitSocket(pair.client, kAllEvents, 5000).events;
        // Ends the test when nothing comes for five seconds, as the loop would otherwise go on for
        // as long as FD_CLOSE is missing.
        ASSERT_NE(events, 0);
        if (events & FD_READ)
            text += Receive(pair.client, 1);
    }
    // Fetches what was still unread when the close was reported. Together with the bytes from the
    // loop above this must give "llo" and "!", with nothing lost or doubled.
    while (WaitSocket(pair.client, kAllEvents, 20).events == FD_READ)
        text += Receive(pair.client, 1);
    EXPECT_EQ(text, "llo!");
    EXPECT_EQ(WaitSocket(pair.client, kAllEvents, 0).events, 0); // the event is only reported once
}

TEST(Sockets, ASilentPeerEndsTheConnection)
{
    Pair pair;
    // Both ends are looked at, since one socket comes from ConnectSocket and the other from
    // AcceptSocket.
    for (const SOCKET socket : {pair.client, pair.server}) {
        int isOn = 0;
        int patience = 0;
        socklen_t size = sizeof isOn;
        getsockopt(socket, SOL_SOCKET, SO_KEEPALIVE, &isOn, &size);
        getsockopt(socket, IPPROTO_TCP, TCP_USER_TIMEOUT, &patience, &size);
        EXPECT_TRUE(isOn);
        // In milliseconds: sent data may stay unacknowledged for a minute before the system gives
        // up the connection.
        EXPECT_EQ(patience, 60000);
    }
}

TEST(Sockets, WriteIsReportedAgainAfterAFullBuffer)
{
    Pair pair;
    // Uses up the first FD_CONNECT and FD_WRITE, so that a later FD_WRITE can only mean that there
    // is room again.
    WaitSocket(pair.client, kAllEvents, 5000);
    const std::string block(1 << 20, 'x');
    size_t sent = 0;
    int count;
    // Sends blocks of 1 MiB until the call fails. A call may take just a part of its block, so the
    // counts are added up to tell the reader how much to expect.
    while ((count = SendSocket(pair.client, Bytes(block))) > 0)
        sent += static_cast<size_t>(count);
    EXPECT_EQ(GetLastError(), WSAEWOULDBLOCK);
    EXPECT_EQ(WaitSocket(pair.client, kAllEvents, 0).events, 0);
    // Reads in a thread of its own while this one waits for FD_WRITE. A wait without an event ends
    // the loop, so that join() returns even if bytes are missing.
    std::thread reader([&] {
        for (size_t left = sent; left > 0;) {
            if (WaitSocket(pair.server, FD_READ, 5000).events == 0)
                break;
            left -= Receive(pair.server, 1 << 20).size();
        }
    });
    EXPECT_EQ(WaitSocket(pair.client, kAllEvents, 5000).events, FD_WRITE);
    reader.join();
}

TEST(Sockets, FailuresSetTheErrorNumber)
{
    // Opened only to learn a port that was free a moment ago. Once the listener is closed, a
    // connection to that port is refused.
    const SOCKET listener = ListenSocket(0);
    const uint16_t port = SocketPort(listener);
    CloseSocket(listener);
    const SOCKET refused = ConnectSocket("127.0.0.1", port);
    const SocketEvents end = WaitSocket(refused, kAllEvents, 5000);
    // A refused connection ends with FD_CONNECT alone, without FD_WRITE or FD_CLOSE, and the
    // reason is in connectError.
    EXPECT_EQ(end.events, FD_CONNECT);
    EXPECT_EQ(end.connectError, WSAECONNREFUSED);
    CloseSocket(refused);

    // Names that end in ".invalid" are reserved and do not exist. This failure shows at once in
    // the result of the call, not later as an event.
    EXPECT_EQ(ConnectSocket("no-such-host.invalid", 80), INVALID_SOCKET);
    EXPECT_EQ(GetLastError(), WSAHOST_NOT_FOUND);

    Pair pair;
    WaitSocket(pair.client, FD_CONNECT, 5000);
    // Lingering for zero seconds makes the close reset the connection instead of ending it in the
    // usual way, so the client sees WSAECONNRESET.
    const linger hard{1, 0};
    setsockopt(pair.server, SOL_SOCKET, SO_LINGER, &hard, sizeof hard);
    CloseSocket(pair.server);
    pair.server = INVALID_SOCKET;
    const SocketEvents reset = WaitSocket(pair.client, FD_READ | FD_CLOSE, 5000);
    EXPECT_EQ(reset.events, FD_CLOSE);
    EXPECT_EQ(reset.closeError, WSAECONNRESET);
    EXPECT_EQ(SendSocket(pair.client, Bytes("x")), SOCKET_ERROR); // the call fails, without a signal
}

TEST(Sockets, HostsAreFoundByNameOrNumber)
{
    using Addresses = std::vector<std::string>;
    EXPECT_EQ(FindHostAddresses("127.0.0.1"), Addresses{"127.0.0.1"});
    EXPECT_EQ(FindHostAddresses("::1"), Addresses{"::1"});
    EXPECT_EQ(FindHostAddresses("[::1]"), Addresses{"::1"}) << "as in an address of the web";
    // Brackets with nothing between them count as a host that is not found, with an empty list and
    // an error number.
    EXPECT_EQ(FindHostAddresses("[]"), Addresses());
    EXPECT_EQ(GetLastError(), WSAHOST_NOT_FOUND);
}

// The receiver waits on a single descriptor. A wake-up from another thread ends the wait, which uses real time and not
// the test clock.
TEST(Sockets, WaitsCanBeWokenAndLastInRealTime)
{
    Pair pair;
    WaitSocket(pair.client, kAllEvents, 5000);
    // The other thread holds a share of the sleeper, so the object lives at least until that
    // thread is done with it.
    const auto self = Sleeper::Current().shared_from_this();
    self->SleepUntil(0); // an earlier test may have left a wake-up
    std::thread other([self] {
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        self->Wake();
    });
    // With INFINITE no time limit can end this wait. The result without events therefore comes
    // from Wake().
    EXPECT_EQ(WaitSocket(pair.client, kAllEvents, INFINITE).events, 0);
    other.join();

    TestClock clock;
    std::thread server([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        SendSocket(pair.server, Bytes("late"));
    });
    EXPECT_EQ(WaitSocket(pair.client, kAllEvents, 60'000).events, FD_READ);
    // The test clock has not moved, although the data took about 50 ms of real time to arrive.
    EXPECT_EQ(GetTickCount(), 1'000'000u);
    const auto begin = std::chrono::steady_clock::now();
    server.join();
    // Takes "late" out of the socket, as the next wait would otherwise end at once with FD_READ
    // instead of lasting its 30 ms.
    Receive(pair.client);
    EXPECT_EQ(WaitSocket(pair.client, kAllEvents, 30).events, 0);
    EXPECT_GE(std::chrono::steady_clock::now() - begin, std::chrono::milliseconds(30));
}
