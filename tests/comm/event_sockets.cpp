// Connections whose waits can be cancelled, and how connections end.
#include "comm/event_socket.h"

#include <gtest/gtest.h>

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <thread>

using namespace client;

namespace {

// Checks how a socket connection waits, gives up and ends, over real connections on the local
// machine. The listener decides how long a wait goes on, starts the other side as soon as the port
// is known, and collects the errors with which connections close. The first test gets its peer
// from this listener, on a thread that must be joined before the listener goes; the other two open
// the other side themselves with plain socket functions.
class Listener : public I_EventSocketListener
{
public:
    bool ContinueWaiting(long, uint32_t elapsed) override { return elapsed < mPatience; }
    void OnListenPort(uint16_t port) override
    {
        mPeer = std::thread([port] {
            // The peer gets a listener of its own, so that its close is not counted in mCloses,
            // which the test's thread reads.
            Listener quiet;
            C_EventSocket peer(quiet);
            ASSERT_TRUE(peer.Connect(u"localhost", port));
            const std::vector<uint8_t> words(20000, 'w');
            EXPECT_TRUE(peer.Send(words));
        });
    }
    void OnAccept(C_EventSocket& listening) override { EXPECT_TRUE(listening.Accept()); }
    void OnClose(uint32_t error) override { mCloses.push_back(error); }

    uint32_t mPatience = 5000;
    std::vector<uint32_t> mCloses;
    std::thread mPeer;
};

} // namespace

TEST(EventSocket, ReceivesAllDataBeforeItReportsTheEnd)
{
    Listener listener;
    C_EventSocket socket(listener);
    ASSERT_TRUE(socket.ListenLocal());
    // The peer sends 20000 bytes; these 19996 leave four, which are still unread when the peer has
    // gone.
    std::vector<uint8_t> bytes(19996);
    EXPECT_TRUE(socket.Receive(bytes));
    EXPECT_TRUE(socket.IsConnected());
    listener.mPeer.join();
    bytes.resize(4);
    EXPECT_TRUE(socket.Receive(bytes));
    EXPECT_FALSE(socket.Receive(bytes));
    EXPECT_EQ(listener.mCloses, std::vector<uint32_t>{0});
    EXPECT_FALSE(socket.IsConnected());
    EXPECT_FALSE(socket.Send(std::vector<uint8_t>{1}));
}

TEST(EventSocket, LastWordsMayArriveTogetherWithTheEnd)
{
    Listener listener;
    const SOCKET listening = ListenSocket(0);
    C_EventSocket socket(listener);
    ASSERT_TRUE(socket.Connect(u"127.0.0.1", SocketPort(listening)));
    const SOCKET accepted = AcceptSocket(listening);
    std::thread peer([accepted] {
        std::this_thread::sleep_for(std::chrono::milliseconds(50)); // meanwhile, the client has begun to wait
        const int isOn = 1;
        setsockopt(accepted, IPPROTO_TCP, TCP_CORK, &isOn, sizeof isOn); // the words wait for the end
        SendSocket(accepted, std::vector<uint8_t>(4, 'w'));
        CloseSocket(accepted);
    });
    std::vector<uint8_t> bytes(4);
    EXPECT_TRUE(socket.Receive(bytes));
    EXPECT_FALSE(socket.Receive(bytes));
    EXPECT_EQ(listener.mCloses, std::vector<uint32_t>{0});
    peer.join();
    CloseSocket(listening);
}

TEST(EventSocket, EveryWaitCanBeGivenUp)
{
    Listener listener;
    listener.mPatience = 150;
    // Nothing accepts here. The system completes the connection from the queue of the listening
    // socket, so Connect succeeds.
    const SOCKET silent = ListenSocket(0);
    C_EventSocket socket(listener);
    ASSERT_TRUE(socket.Connect(u"127.0.0.1", SocketPort(silent)));
    uint8_t byte[1];
    EXPECT_FALSE(socket.Receive(byte));
    EXPECT_TRUE(socket.IsConnected());
    // 64 MiB are more than the socket buffers take, so Send has to wait until the patience of 150
    // is used up.
    const std::vector<uint8_t> flood(64 << 20);
    EXPECT_FALSE(socket.Send(flood)); // the other side reads nothing
    CloseSocket(silent);
}
