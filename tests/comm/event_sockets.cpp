// Connections whose waits can be cancelled, and how connections end.
#include "comm/event_socket.h"

#include <gtest/gtest.h>

#include <thread>

using namespace client;

namespace {

class Listener : public I_EventSocketListener
{
public:
    bool ContinueWaiting(long, uint32_t elapsed) override { return elapsed < mPatience; }
    void OnListenPort(uint16_t port) override
    {
        mPeer = std::thread([port] {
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

TEST(EventSocket, EveryWaitCanBeGivenUp)
{
    Listener listener;
    listener.mPatience = 150;
    const SOCKET silent = ListenSocket(0);
    C_EventSocket socket(listener);
    ASSERT_TRUE(socket.Connect(u"127.0.0.1", SocketPort(silent)));
    uint8_t byte[1];
    EXPECT_FALSE(socket.Receive(byte));
    EXPECT_TRUE(socket.IsConnected());
    const std::vector<uint8_t> flood(64 << 20);
    EXPECT_FALSE(socket.Send(flood)); // the other side reads nothing
    CloseSocket(silent);
}
