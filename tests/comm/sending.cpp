// When events are sent and when they wait. There is no server: the transport only records what it gets.
#include "comm/commands.h"
#include "comm/start_parameters.h"
#include "comm/testing/frame.h"

#include "platform/system/clock.h"
#include "platform/testing/screen.h"

#include <gtest/gtest.h>

using namespace client;

namespace {

class NotingTransport : public I_Transport
{
public:
    explicit NotingTransport(std::vector<C_Buffer>& packages)
        : mPackages(packages)
    {
    }
    bool IsConnected() const override { return true; }
    bool HasCounters() const override { return true; }
    bool Reopen() override { return true; }
    Sent Send(const S_OutgoingPackage& package) override
    {
        mPackages.push_back(C_Buffer::FromBytes(package.records.data(), static_cast<int32_t>(package.records.size())));
        return Sent::Yes;
    }
    S_Received Receive(bool) override { return {}; }

private:
    std::vector<C_Buffer>& mPackages;
};

class Client : public TestClient
{
public:
    Client()
    {
        Connect(std::make_unique<NotingTransport>(mPackages));
        GetRules().SetAwaiting(false);
        mPackages.clear();
    }

    bool WaitForAndHandleServerCommand(bool, bool&, bool&, bool) override
    {
        if (mWhileWaiting)
            mWhileWaiting();
        GetRules().SetAwaiting(false);
        return false;
    }
    void WriteFPCCacheData(C_Buffer& buffer) override
    {
        if (mCached)
            buffer.WriteInt32(mCached);
    }

    // The first code in each package that was sent; -1 for a heartbeat, 0 for a wrapper.
    std::vector<int32_t> Sent()
    {
        std::vector<int32_t> codes;
        for (C_Buffer& package : mPackages) {
            uint8_t marker = 0;
            int32_t ignored;
            uint16_t code = 0;
            package.ReadUInt8(marker);
            if (marker == 1 && package.ReadInt32(ignored) && package.ReadInt32(ignored))
                package.ReadUInt16(code);
            codes.push_back(marker == 0xFF ? -1 : code);
        }
        mPackages.clear();
        return codes;
    }

    std::vector<C_Buffer> mPackages;
    int32_t mCached = 0;
    std::function<void()> mWhileWaiting;
};

void Write(C_Buffer* buffer, int32_t code)
{
    ASSERT_TRUE(buffer);
    buffer->WriteInt32(0);
    buffer->WriteInt32(0);
    buffer->WriteInt16(code);
}

} // namespace

TEST(Sending, OnlyTheSecondBufferIsOpenWhileSomethingHoldsTheFirst)
{
    TestStage stage;
    Client client;
    const S_SendRules holds[] = {{.mPhase = SendPhase::Held},
                                 {.mPhase = SendPhase::Handling},
                                 {.mOpenQuestions = 1},
                                 {.mbIsOnBreakpoint = true}};
    for (const S_SendRules& hold : holds) {
        client.GetRules() = hold;
        EXPECT_FALSE(client.GetComBufferWhenFree(0));
        Write(client.GetComBuffer(0), 7);
        client.SendComBuffer();
        EXPECT_EQ(client.Sent(), std::vector<int32_t>{});
        client.GetRules() = {};
        client.SendComBuffer();
        EXPECT_EQ(client.Sent(), std::vector<int32_t>{7});
    }
    // Records are sent after those that are waiting already.
    Write(client.GetComBufferWhenFree(0), 1);
    client.GetRules().mbIsOnBreakpoint = true;
    Write(client.GetComBuffer(0), 2);
    client.GetRules().mbIsOnBreakpoint = false;
    Write(client.GetComBufferWhenFree(0), 3);
    Screen().Run();
    EXPECT_EQ(client.Sent(), (std::vector<int32_t>{1, 2}));
    EXPECT_TRUE(client.AreBuffersEmpty());
    EXPECT_EQ(client.mFrame.mSendMessages, 1);
}

TEST(Sending, EventsWaitForTheirDelay)
{
    TestStage stage;
    Client client;
    client.DelaySending();
    Write(client.GetComBufferWhenFree(0), 1);
    stage.Clock().Advance(5000);
    client.SendComBuffer();
    EXPECT_EQ(client.Sent(), std::vector<int32_t>{});
    stage.Clock().Advance(1);
    client.SendComBuffer();
    EXPECT_EQ(client.Sent(), std::vector<int32_t>{1});

    Write(client.GetComBufferWhenFree(300), 2); // sent by the timer
    Screen().Run();
    EXPECT_EQ(client.Sent(), std::vector<int32_t>{});
    Screen().Wait(301);
    EXPECT_EQ(client.Sent().front(), 2);
}

TEST(Sending, EventsDuringABreakdownAreSentAfterIt)
{
    TestStage stage;
    Client client;
    client.mWhileWaiting = [&] {
        client.GetRules().mPhase = SendPhase::Handling;
        Write(client.GetComBuffer(0), 2);
        client.GetRules().mPhase = SendPhase::Free;
        client.SetFeState(Client::kBroken);
    };
    Write(client.GetComBufferWhenFree(0), 1);
    client.SendComBuffer();
    EXPECT_EQ(client.Sent(), std::vector<int32_t>{1});
    client.mWhileWaiting = {};
    client.SetFeState(Client::kConnected);
    client.SendComBuffer();
    EXPECT_EQ(client.Sent(), std::vector<int32_t>{2});
}

TEST(Sending, AllAnswersOfABreakdownAreSentAfterIt)
{
    TestStage stage;
    Client client;
    client.SetProtocolVersion(1021);
    C_Buffer nothing;
    client.ReceivePackage(nothing, nullptr); // from now on, packages have numbers
    Write(client.GetComBufferWhenFree(0), 1);
    client.SendComBuffer();
    client.SetFeState(Client::kBroken);
    client.SendOOBReturnInt(5, 7);
    client.SendOOBReturnInt(6, 8);
    EXPECT_EQ(client.Sent(), std::vector<int32_t>{1});
    bool givesUp = false;
    EXPECT_TRUE(client.Reconnect(givesUp));
    EXPECT_EQ(client.Sent(), (std::vector<int32_t>{COM_FrontendReConnected, COM_OOB_Returns_int, COM_OOB_Returns_int}));
}

TEST(Sending, CollectedReportsAreSentWithTheEvents)
{
    TestStage stage;
    Client client;
    client.mCached = 44;
    Write(client.GetComBufferWhenFree(0), 1);
    client.SendComBuffer();
    ASSERT_EQ(client.mPackages.size(), 1u);
    C_Buffer wrapper = client.mPackages[0];
    uint8_t marker = 9;
    C_Buffer cached, events;
    EXPECT_TRUE(wrapper.ReadUInt8(marker) && wrapper.ReadSubBuffer(cached) && wrapper.ReadSubBuffer(events));
    EXPECT_EQ(marker, 0);
    EXPECT_EQ(cached.ReadInt32Or(0), 44);
    EXPECT_EQ(events.GetBytes()[8], 0);
    EXPECT_EQ(events.GetDataLength(), 19);
}

TEST(Sending, HeartbeatsWaitForEvents)
{
    TestStage stage;
    Client client;
    client.SetHeartbeatDelay(1000);
    EXPECT_FALSE(client.SendHeartbeat(false)); // the connection has not started yet
    client.mFrame.StartHeartbeatTimer();
    client.SendHeartbeat(false);
    EXPECT_EQ(client.Sent(), std::vector<int32_t>{-1});

    client.GetCacheRecords().WriteInt32(1);
    client.SetProtocolVersion(861);
    client.SendHeartbeat(false);
    EXPECT_EQ(client.Sent(), std::vector<int32_t>{-1});
    client.SetProtocolVersion(862);
    client.SendHeartbeat(false);
    EXPECT_EQ(client.Sent(), std::vector<int32_t>{COM_UpdateFPCCacheDataContainer});

    Write(client.GetComBufferWhenFree(0), 5);
    EXPECT_FALSE(client.SendHeartbeat(false));
    EXPECT_EQ(client.Sent(), std::vector<int32_t>{});
    Screen().Run();
    EXPECT_EQ(client.Sent(), std::vector<int32_t>{5});

    Screen().Wait(3010); // the timer sends the heartbeats
    EXPECT_EQ(client.Sent(), (std::vector<int32_t>{-1, -1, -1}));
    client.GetRules().mPhase = SendPhase::Held;
    Screen().Wait(3010);
    EXPECT_EQ(client.Sent(), std::vector<int32_t>{});
}

TEST(Sending, HeartbeatsKeepTheirInterval)
{
    TestStage stage;
    Client client;
    const struct
    {
        int32_t delay;
        int32_t processes;
        bool debug;
        int32_t interval;
    } cases[] = {
        {5000, 0, false, 5000},   {50, 0, false, 50},   {30000, 1, false, 10000},
        {30000, 0, false, 30000}, {5000, 0, true, 537}, {900000, 0, false, 600000},
    };
    for (const auto& c : cases) {
        client.SetHeartbeatDelay(c.delay);
        client.mFrame.mProcesses = c.processes;
        client.GetStartParameters().debug = c.debug;
        EXPECT_EQ(client.GetHeartbeatInterval(), c.interval) << c.delay;
    }
}
