// The same exchange over every kind of connection, with every kind of package, and with old and new servers. Also what
// remains of it when the connection breaks.

#include "control/controller.h"

#include "base/process/message_box.h"
#include "comm/shared_memory_transport.h"
#include "comm/start_parameters.h"
#include "comm/testing/frame.h"
#include "sample/server.h"
#include "tests/free_port.h"

#include "platform/testing/answers.h"
#include "platform/testing/screen.h"
#include "platform/window/thread_queue.h"

#include <gtest/gtest.h>

#include <atomic>
#include <netinet/in.h>
#include <random>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

using namespace client;
using sample::Commands;
using sample::Fault;
using sample::S_Event;
using sample::S_ServerOptions;
using sample::Server;
using sample::Transport;

namespace {

// A frame with a status line.
struct StatusFrame : TestFrame
{
    void SetStatusText(const C_StringU& text) override { texts += text.ToStringA().GetText() + std::string("\n"); }
    bool Told(const char* text) const { return texts.find(text) != texts.npos; }
    std::string texts;
};

class Client
{
public:
    explicit Client(const Server& server, Transport kind = Transport::Socket)
        : mController(&mFrame, mFrame.m_hWnd)
    {
        RegisterAll();
        mFrame.SetCommunicator(&mController);
        const C_StringU text = C_StringA(server.GetStartText().c_str()).ToStringU();
        std::unique_ptr<I_Transport> transport;
        if (kind == Transport::Memory)
            transport = std::make_unique<C_SharedMemoryTransport>(
                mController, C_SharedMemoryLink::Open(text, C_SharedMemoryLink::kClient));
        else
            mController.GetStartParameters() = ParseStartParameters(text);
        mController.BeginWait();
        if (mController.C_Client__Communicator::Connect(std::move(transport)))
            mController.RunAnswerLoop();
    }

    // Sends an event that the server accepts without any form.
    void Report(int32_t timer)
    {
        C_Buffer* const buffer = mController.GetComBufferWhenFree();
        ASSERT_TRUE(buffer);
        buffer->WriteInt32(0);
        buffer->WriteInt32(0);
        buffer->WriteInt16(COM_TimerExpired);
        buffer->WriteInt32(timer);
        Screen().Run();
    }

    bool IsConnected() const { return mController.GetFeState() == C_DeskFrontController::kConnected; }
    void Reconnect()
    {
        for (int i = 0; i < 20 && !IsConnected(); ++i) {
            bool giveUp = false;
            if (!mController.Reconnect(giveUp) && !giveUp)
                mController.SetFeState(C_DeskFrontController::kBroken);
        }
        Screen().Run();
    }

    C_DeskFrontController& Controller() { return mController; }
    StatusFrame& GetFrame() { return mFrame; }

private:
    StatusFrame mFrame;
    C_DeskFrontController mController;
};

S_Event Timer(int32_t id)
{
    return {0, 0, COM_TimerExpired, {id}, {}};
}

// Waits for this number of events. If there is one more, it is added, so that comparisons fail.
std::vector<S_Event> Heard(Server& server, size_t count)
{
    std::vector<S_Event> events;
    while (events.size() < count) {
        const S_Event event = server.NextEvent(5000);
        if (event.code == -1)
            break;
        events.push_back(event);
    }
    const S_Event more = server.NextEvent();
    if (more.code != -1)
        events.push_back(more);
    return events;
}

} // namespace

TEST(Connection, WorksOverEachTransportWithServersOfEachVersion)
{
    setenv("DESKFRONT_CHANNEL_KEY", "a text that both sides know", 1);
    const auto make = [](Transport transport, int32_t protocol, uint8_t packing = 0, const char* key = "") {
        S_ServerOptions made{.protocol = protocol};
        made.transport = transport;
        made.packing = packing;
        made.sessionKey = key;
        return made;
    };
    const S_ServerOptions manners[] = {
        make(Transport::Socket, 1021),         make(Transport::Socket, 900),
        make(Transport::Socket, 500),          make(Transport::Socket, 219),
        make(Transport::Socket, 150),          make(Transport::Socket, 1021, 1),
        make(Transport::Socket, 1021, 2),      make(Transport::Socket, 1021, 3, "k1"),
        make(Transport::Socket, 245, 2, "k2"), make(Transport::Http, 1021),
        make(Transport::Http, 1021, 0, "k3"),  make(Transport::Http, 1021, 1, "k4"),
        make(Transport::Http, 1021, 2, "k5"),  make(Transport::Http, 1021, 3, "k6"),
        make(Transport::Http, 150, 1),         make(Transport::Memory, 1021),
    };
    for (const S_ServerOptions& way : manners) {
        SCOPED_TRACE("transport " + std::to_string(static_cast<int>(way.transport)) + " protocol " +
                     std::to_string(way.protocol) + " packing " + std::to_string(way.packing) + way.sessionKey);
        TestStage stage;
        Server server({}, {}, way);
        Client client(server, way.transport);
        ASSERT_EQ(client.Controller().GetProtocolVersion(), way.protocol);
        EXPECT_EQ(client.Controller().IsKeyed(), !way.sessionKey.empty());
        // The package is large enough to be packed well; the client ignores the filling.
        C_Buffer filling;
        filling.WriteBlobA(C_StringA(std::string(5000, 'x').c_str()));
        server.Send(Commands().Ask(COM_OOB_StillAlive, 77, filling));
        client.Report(1);
        client.Report(2);
        EXPECT_EQ(Heard(server, 3),
                  (std::vector<S_Event>{Timer(1), {0, 0, COM_OOB_Returns_int, {77, 1}, {}}, Timer(2)}));
        EXPECT_EQ(client.GetFrame().mBreakdowns, 0);
    }
}

TEST(Connection, ABreakdownNeitherLosesNorRepeatsEvents)
{
    const struct
    {
        Transport transport;
        Fault fault;
    } cases[] = {
        {Transport::Socket, Fault::HangUp},       {Transport::Socket, Fault::HangUpInAnswer},
        {Transport::Socket, Fault::HangUpAfter},  {Transport::Http, Fault::HangUp},
        {Transport::Http, Fault::HangUpInAnswer},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE("transport " + std::to_string(static_cast<int>(c.transport)) + " fault " +
                     std::to_string(static_cast<int>(c.fault)));
        TestStage stage;
        S_ServerOptions options;
        options.transport = c.transport;
        Server server({}, {}, options);
        Client client(server);
        server.Next(c.fault);
        client.Report(1);
        C_DeskFrontController& controller = client.Controller();
        if (c.fault == Fault::HangUpAfter)
            client.Report(2); // this event is lost
        EXPECT_EQ(controller.GetFeState(), C_DeskFrontController::kBroken);
        EXPECT_EQ(client.GetFrame().mBreakdowns, 1);

        bool giveUp = true;
        EXPECT_TRUE(controller.Reconnect(giveUp));
        EXPECT_FALSE(giveUp);
        const std::string asked = server.GetPackages().back().prefix;
        EXPECT_TRUE(asked.starts_with("RCNT") && asked.ends_with("\ntoken\n")) << asked;
        client.Report(3);
        std::vector<S_Event> expected{Timer(1), Timer(3)};
        if (c.fault == Fault::HangUpAfter)
            expected.insert(expected.begin() + 1, Timer(2));
        EXPECT_EQ(Heard(server, expected.size()), expected);
    }
}

// Load balancers behave like this when their server is away.
TEST(Connection, AReconnectMayBreakOffToo)
{
    for (const Transport transport : {Transport::Socket, Transport::Http}) {
        TestStage stage;
        S_ServerOptions options;
        options.transport = transport;
        Server server({}, {}, options);
        Client client(server);
        for (const Fault fault : {Fault::HangUp, Fault::HangUp, Fault::HangUpInAnswer})
            server.Next(fault);
        client.Report(1);
        for (int32_t failures = 1; failures <= 2; ++failures) {
            bool giveUp = true;
            EXPECT_FALSE(client.Controller().Reconnect(giveUp));
            EXPECT_FALSE(giveUp);
            EXPECT_EQ(client.Controller().miReconnectFailures, failures);
            client.Controller().SetFeState(C_DeskFrontController::kBroken);
        }
        bool giveUp = true;
        EXPECT_TRUE(client.Controller().Reconnect(giveUp));
        client.Report(2);
        EXPECT_EQ(Heard(server, 2), (std::vector<S_Event>{Timer(1), Timer(2)}));
    }
}

TEST(Connection, ATimerOfTheServerWaitsForTheConnection)
{
    TestStage stage;
    Server server;
    Client client(server);
    client.GetFrame().SetServerTimer(100, 7, u"Poll", {.repeats = true});
    server.Next(Fault::HangUp);
    client.Report(1);
    Screen().Wait(1000);
    const I_MainFrame::C_TimerDescription* timer = client.GetFrame().FindServerTimer(7);
    ASSERT_TRUE(timer);
    EXPECT_EQ(timer->text2, u"CCC_GetFeState () != eOK, CCC_GetFeState () = 1");
    bool giveUp = true;
    ASSERT_TRUE(client.Controller().Reconnect(giveUp));
    Screen().Wait(500);
    EXPECT_EQ(Heard(server, 2), (std::vector<S_Event>{Timer(1), Timer(7)}));
}

TEST(Connection, TheStatusLineShowsTransfers)
{
    const TestStage stage;
    Server server;
    Client client(server);
    const auto beat = [&] {
        client.GetFrame().texts.clear();
        client.Controller().SendHeartbeat(true);
    };
    beat();
    EXPECT_FALSE(client.GetFrame().Told("exchanged")) << "nobody waited for an empty answer";
    server.Send(Commands().Language(49).Language(49));
    beat();
    EXPECT_TRUE(client.GetFrame().Told("(transfer initiated by heartbeat)"));
    EXPECT_TRUE(client.GetFrame().Told("Bytes received  (in "));
    EXPECT_TRUE(client.GetFrame().Told("exchanged"));
    client.GetFrame().texts.clear();
    client.Report(1);
    EXPECT_TRUE(client.GetFrame().Told("exchanged"));
}

TEST(Connection, PackagesForOtherMachinesArePacked)
{
    const struct
    {
        S_ServerOptions options;
        bool isPacked;
    } cases[] = {{{}, false}, {{.isPublic = true}, true}, {{.isPublic = true, .packing = 0}, false}};
    for (const auto& [options, isPacked] : cases) {
        TestStage stage;
        Server server({}, {}, options);
        Client client(server);
        C_Buffer filling;
        filling.WriteBlobA(C_StringA(std::string(50'000, 'x').c_str()));
        server.Send(Commands().Ask(COM_OOB_StillAlive, 77, filling));
        client.Report(1);
        EXPECT_EQ(Heard(server, 2).size(), 2u) << "the question was understood";
        EXPECT_EQ(client.Controller().GetBytesReceived() < 5'000, isPacked) << options.isPublic;
    }
}

TEST(Connection, AnAnswerMayBreakOffAnywhere)
{
    setenv("DESKFRONT_CHANNEL_KEY", "a text that both sides know", 1);
    for (const Transport transport : {Transport::Socket, Transport::Http}) {
        TestStage stage;
        S_ServerOptions options;
        options.transport = transport;
        options.packing = 3;
        options.sessionKey = "key";
        Server server({}, {}, options);
        Client client(server);
        int32_t timer = 0;
        const size_t size = transport == Transport::Http ? 58 : 19; // the size of the whole answer
        for (size_t bytes = 0; bytes < size; ++bytes) {
            server.Next(Fault::HangUpInAnswer, bytes);
            client.Report(++timer);
            ASSERT_EQ(client.Controller().GetFeState(), C_DeskFrontController::kBroken) << bytes;
            bool giveUp = true;
            ASSERT_TRUE(client.Controller().Reconnect(giveUp)) << bytes;
            ASSERT_EQ(Heard(server, 1), std::vector<S_Event>{Timer(timer)}) << bytes;
        }
    }
}

// After a reconnect, the client sends the unanswered package again.
TEST(Connection, AnAnswerThatBrokeOffComesAgain)
{
    TestStage stage;
    Server server({}, [](const S_Event& event, Commands& commands) {
        if (event.code == COM_TimerExpired)
            commands.Ask(COM_OOB_StillAlive, 5);
    });
    Client client(server);
    for (const size_t bytes : {0, 10}) {
        server.Next(Fault::HangUpInAnswer, bytes);
        client.Report(1);
        client.Reconnect();
        EXPECT_EQ(Heard(server, 2), (std::vector<S_Event>{Timer(1), {0, 0, COM_OOB_Returns_int, {5, 1}, {}}})) << bytes;
    }
}

TEST(Connection, ALocalRuntimeMayDie)
{
    TestStage stage;
    S_ServerOptions options;
    options.transport = Transport::Memory;
    Server server({}, {}, options);
    Client client(server, Transport::Memory);
    server.Next(Fault::HangUp);
    client.Report(1);
    EXPECT_EQ(client.GetFrame().mBreakdowns, 1);
    bool giveUp = false;
    EXPECT_FALSE(client.Controller().Reconnect(giveUp));
    EXPECT_TRUE(giveUp);
}

// Events, questions, boxes, broken connections and pauses come in a random order.
TEST(Connection, EachMessageArrivesOnceInRandomSessions)
{
    constexpr int32_t kProtocols[] = {1021, 900, 500, 219};
    for (uint32_t story = 0; story < 60; ++story) {
        SCOPED_TRACE(story);
        TestStage stage;
        S_ServerOptions options{.protocol = kProtocols[story % 4]};
        options.transport = story % 3 ? Transport::Socket : Transport::Http;
        Server server({}, {}, options);
        Client client(server);
        std::vector<int32_t> said, asked, heard, answered;
        const auto closeABox = [&asked] {
            return std::ranges::any_of(asked, [](int32_t id) {
                const HWND box = Screen().Find(C_StringA(("Box " + std::to_string(id)).c_str()).ToStringU().GetView());
                return box && SendMessage(box, WM_CLOSE, 0, 0) == 0;
            });
        };
        std::minstd_rand random(story + 1);
        for (int32_t id = 100; id < 114; ++id) {
            switch (random() % 7) {
            case 0:
            case 1:
                if (client.IsConnected() && client.Controller().GetRules().MayWrite()) {
                    said.push_back(id);
                    client.Report(id);
                }
                break;
            case 2:
                asked.push_back(id);
                server.Send(Commands().Ask(COM_OOB_StillAlive, id));
                break;
            case 3:
                asked.push_back(id);
                server.Send(Commands().Message(id, "Box " + std::to_string(id), "?", sample::MessageKind::YesNo));
                break;
            case 4: server.Next(options.transport == Transport::Http ? Fault::HangUp : Fault::HangUpAfter); break;
            case 5: closeABox(); break;
            case 6: client.Reconnect(); break;
            }
            Screen().Wait(random() % 2 * 1010);
        }
        for (int quiet = 0; quiet < 20; ++quiet) {
            client.Reconnect();
            Screen().Wait(1010);
            if (closeABox())
                quiet = 0;
        }
        for (S_Event event = server.NextEvent(5); event.code != -1; event = server.NextEvent(5))
            (event.code == COM_TimerExpired ? heard : answered).push_back(static_cast<int32_t>(event.numbers[0]));
        std::ranges::sort(answered);
        EXPECT_EQ(heard, said);
        EXPECT_EQ(answered, asked);
    }
}

TEST(Connection, AQuestionToTheUserOutlivesABreak)
{
    TestStage stage;
    Server server;
    Client client(server);
    server.Send(Commands().Message(5, "Order", "Shall it go?", sample::MessageKind::YesNo));
    server.Next(Fault::HangUpAfter);
    client.Report(1);
    Screen().Wait(1010);
    ASSERT_EQ(client.GetFrame().mBreakdowns, 1);
    bool giveUp = true;
    EXPECT_TRUE(client.Controller().Reconnect(giveUp));
    EXPECT_FALSE(client.Controller().GetComBufferWhenFree()) << "the server waits for this answer only";
    Screen().Click("Yes");
    EXPECT_EQ(Heard(server, 2), (std::vector<S_Event>{Timer(1), {0, 0, COM_OOB_Returns_int, {5, sample::kYes}, {}}}));
}

TEST(Connection, QuestionsCanBeNested)
{
    const S_Event alive{0, 0, COM_OOB_Returns_int, {6, 1}, {}};
    const S_Event yes{0, 0, COM_OOB_Returns_int, {5, sample::kYes}, {}};
    for (const bool breaks : {false, true}) {
        SCOPED_TRACE(breaks);
        TestStage stage;
        Server server;
        Client client(server);
        server.Send(Commands().Message(5, "Order", "Shall it go?", sample::MessageKind::YesNo));
        client.Report(1);
        server.Send(Commands().Ask(COM_OOB_StillAlive, 6));
        if (breaks)
            server.Next(Fault::HangUp); // the connection ends after the client has answered this question
        Screen().Wait(1010);
        EXPECT_EQ(client.GetFrame().mBreakdowns, breaks ? 1 : 0);
        EXPECT_FALSE(client.Controller().GetComBufferWhenFree()) << "the server waits for the answer to the first";
        if (breaks)
            // Frames set this state before they reconnect.
            client.Controller().SetFeState(C_DeskFrontController::kHttpError);
        Screen().Click("Yes");
        bool giveUp = true;
        EXPECT_EQ(breaks && client.Controller().Reconnect(giveUp), breaks);
        EXPECT_EQ(Heard(server, 3), (std::vector<S_Event>{Timer(1), alive, yes}));
        client.Report(2);
        EXPECT_EQ(Heard(server, 1), std::vector<S_Event>{Timer(2)});
    }
}

// The close button of a window manager sends a message, not a click.
TEST(Connection, ABoxStaysOpenWhileItsAnswerCannotBeSent)
{
    TestStage stage;
    bool isClosed = false;
    Server server({}, [&](const S_Event& event, Commands&) {
        if (event.code != COM_OOB_Returns_int || std::exchange(isClosed, true))
            return;
        stage.Clock().Advance(800);
        PostMessage(Screen().Find(u"Order"), WM_SYSCOMMAND, SC_CLOSE, 0);
        std::this_thread::sleep_for(std::chrono::milliseconds(60));
    });
    Client client(server);
    server.Send(Commands().Message(5, "Order", "Shall it go?", sample::MessageKind::YesNo));
    client.Report(1);
    server.Send(Commands().Ask(COM_OOB_StillAlive, 6));
    Screen().Wait(1010);
    EXPECT_TRUE(isClosed);
    Screen().Click("Yes");
    EXPECT_EQ(Heard(server, 3), (std::vector<S_Event>{Timer(1),
                                                      {0, 0, COM_OOB_Returns_int, {6, 1}, {}},
                                                      {0, 0, COM_OOB_Returns_int, {5, sample::kYes}, {}}}));
}

TEST(Connection, AnEmptyPackageIsAlwaysABreakdown)
{
    for (const bool afterAnswer : {false, true}) {
        TestStage stage;
        Server server;
        Client client(server);
        if (afterAnswer)
            server.Send(Commands().Ask(COM_OOB_StillAlive, 6));
        server.Next(Fault::EndSession);
        if (afterAnswer)
            Screen().Wait(1010);
        else
            client.Report(1);
        EXPECT_EQ(client.GetFrame().mBreakdowns, 1) << afterAnswer;
    }
}

TEST(Connection, TwoBoxesAreBothAnswered)
{
    TestStage stage;
    Server server;
    Client client(server);
    server.Send(Commands().Message(5, "Order", "Shall it go?", sample::MessageKind::YesNo));
    client.Report(1);
    server.Send(Commands().Message(6, "Stock", "One is left.", sample::MessageKind::Information));
    Screen().Wait(1010);
    Screen().Click("OK");
    EXPECT_FALSE(client.Controller().GetComBufferWhenFree());
    Screen().Click("Yes");
    client.Report(2);
    EXPECT_EQ(Heard(server, 4), (std::vector<S_Event>{Timer(1),
                                                      {0, 0, COM_OOB_Returns_int, {6, IDOK}, {}},
                                                      {0, 0, COM_OOB_Returns_int, {5, sample::kYes}, {}},
                                                      Timer(2)}));
}

TEST(Connection, WindowsLiveWhileTheServerThinks)
{
    TestStage stage;
    struct Window : CWnd
    {
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            mPaints += message == WM_PAINT;
            mKeys += message == WM_KEYDOWN;
            return CWnd::WindowProc(message, wParam, lParam);
        }
        std::atomic<int> mPaints{0};
        std::atomic<int> mKeys{0};
    } window;
    window.CreateEx(0, nullptr, u"Window", WS_POPUP | WS_VISIBLE, 0, 0, 50, 50, 0, 0);
    window.SetFocus();
    Screen().Run();

    bool isSlow = false;
    Server server({}, [&](const S_Event&, Commands&) {
        if (isSlow)
            stage.Clock().Advance(800);
        DisplayInput().OnKey('A', true, u"a", false);
        DisplayInput().OnKey('A', false, {}, false);
        const int paints = window.mPaints;
        InvalidateRect(window.m_hWnd, nullptr, FALSE);
        for (int i = 0; i < 500 && window.mPaints == paints; ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        EXPECT_GT(window.mPaints, paints);
        EXPECT_EQ(window.mKeys, isSlow ? 1 : 0);
    });
    Client client(server);
    client.Report(1);
    EXPECT_EQ(window.mKeys, 1); // the key was held back until the answer had arrived
    isSlow = true;
    client.Report(2);
    EXPECT_EQ(window.mKeys, 1); // the client has dropped the key, as the wait was too long
}

// Otherwise an element stays highlighted that the mouse has left, or still believes that a mouse button is down.
TEST(Connection, TheMousePositionIsUpdatedAfterALongWait)
{
    TestStage stage;
    struct Window : CWnd
    {
        void OnMouseMove(UINT, CPoint point) override { mMouse = point; }
        CPoint mMouse;
    } window;
    window.CreateEx(0, nullptr, u"Window", WS_POPUP | WS_VISIBLE, 0, 0, 50, 50, 0, 0);
    Server server({}, [&](const S_Event&, Commands&) {
        stage.Clock().Advance(800);
        DisplayInput().OnMouseMove({20, 30});
        std::this_thread::sleep_for(std::chrono::milliseconds(60));
    });
    Client client(server);
    client.Report(1);
    Screen().Run();
    EXPECT_EQ(window.mMouse, CPoint(20, 30));
}

TEST(Connection, TheClientDoesNotReconnectAfterARefusal)
{
    TestStage stage;
    Server server;
    Client client(server);
    server.Next(Fault::HangUp);
    client.Report(1);
    server.Next(Fault::EndSession);
    client.Controller().GetStartParameters().noRestart = true;
    bool giveUp = false;
    EXPECT_FALSE(client.Controller().Reconnect(giveUp));
    EXPECT_TRUE(giveUp);
    client.Controller().GetStartParameters().noRestart = false;
    giveUp = false;
    EXPECT_FALSE(client.Controller().Reconnect(giveUp));
    EXPECT_TRUE(giveUp);
}

TEST(Connection, ARestartedServerRefusesTheOldSession)
{
    TestStage stage;
    const S_ServerOptions options{.port = FreePort()};
    auto server = std::make_unique<Server>(Commands(), Server::Answer(), options);
    Client client(*server);
    server.reset();
    client.Report(1);
    Server anew({}, {}, options);
    bool giveUp = false;
    EXPECT_FALSE(client.Controller().Reconnect(giveUp));
    EXPECT_TRUE(giveUp);
    Client other(anew);
    other.Report(2);
    EXPECT_EQ(Heard(anew, 1), std::vector<S_Event>{Timer(2)}) << "the next one is welcome";
}

TEST(Connection, OverHttpAFewFailedHeartbeatsAreNoBreakdown)
{
    TestStage stage;
    S_ServerOptions options;
    options.transport = Transport::Http;
    auto server = std::make_unique<Server>(Commands(), Server::Answer(), options);
    Client client(*server);
    const int32_t before = server->GetPackageCount();
    Screen().Wait(2010);
    EXPECT_EQ(server->GetPackageCount(), before + 2);
    server.reset();
    Screen().Wait(9000);
    EXPECT_EQ(client.GetFrame().mBreakdowns, 0);
    Screen().Wait(1000);
    EXPECT_EQ(client.GetFrame().mBreakdowns, 1);
}

TEST(Connection, OverHttpTheUserMayHaveToLogIn)
{
    TestStage stage;
    S_ServerOptions options;
    options.transport = Transport::Http;
    options.login = "bWF4OmdlaGVpbQ=="; // "max:geheim" in Base64
    Server server({}, {}, options);
    for (const char16_t* password : {u"falsch", u"geheim"})
        Answers().Dialog([password](HWND) { Screen().Type(u"max").Key(VK_TAB).Type(password).Key(VK_RETURN); });
    Client client(server);
    client.Report(1);
    EXPECT_EQ(Heard(server, 1), std::vector<S_Event>{Timer(1)});
}

// A web server keeps its connections open, and sends the requests of any client over any of them.
TEST(Connection, OverHttpServersShareAPort)
{
    TestStage stage;
    Server first({}, {}, S_ServerOptions{.transport = Transport::Http});
    Server second({}, {}, S_ServerOptions{.port = first.GetPort(), .transport = Transport::Http});
    sockaddr_in address{
        .sin_family = AF_INET, .sin_port = htons(first.GetPort()), .sin_addr = {htonl(INADDR_LOOPBACK)}};
    const int idle = socket(AF_INET, SOCK_STREAM, 0);
    ASSERT_EQ(connect(idle, reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
    Client anna(first), ben(first);
    anna.Report(1);
    ben.Report(2);
    anna.Report(3);
    EXPECT_EQ(Heard(first, 2), (std::vector<S_Event>{Timer(1), Timer(3)}));
    EXPECT_EQ(Heard(second, 1), std::vector<S_Event>{Timer(2)});

    first.Send(Commands().CloseClient());
    anna.Report(4);
    first.WaitForEnd();
    Client carl(first);
    carl.Report(5);
    EXPECT_EQ(Heard(first, 2), (std::vector<S_Event>{Timer(4), Timer(5)})) << "the next one is welcome";
    close(idle);
}

TEST(Connection, AFaultOfTheApplicationEndsOnlyOneSession)
{
    TestStage stage;
    Server server({}, [](const S_Event& event, Commands&) {
        if (event == Timer(1))
            throw std::out_of_range("There is no such order.");
        if (event == Timer(2))
            throw 404;
    });
    for (const int32_t fault : {1, 2}) {
        Client anna(server);
        anna.Report(fault);
        server.WaitForEnd();
        bool giveUp = false;
        EXPECT_FALSE(anna.Controller().Reconnect(giveUp));
        EXPECT_TRUE(giveUp);
    }
    Client ben(server);
    ben.Report(3);
    EXPECT_EQ(Heard(server, 3), (std::vector<S_Event>{Timer(1), Timer(2), Timer(3)}));
}

// Web servers often refuse requests above one megabyte.
TEST(Connection, OverHttpASizeThatIsRefusedFailsOnlyItsOwnRequest)
{
    TestStage stage;
    S_ServerOptions options;
    options.transport = Transport::Http;
    options.largestBody = 100'000;
    Server server({}, {}, options);
    Client client(server);
    C_Buffer wish;
    wish.WriteStringA("NONRANDOMTEXT:2000000");
    server.Send(Commands().Ask(COM_OOB_SystemGetString, 5, wish));
    C_StringU told;
    const MessageHandler former = SetMessageHandler([&](HWND, const C_StringU& text, const C_StringU&, UINT) {
        told += text;
        return IDOK;
    });
    client.Report(1);
    client.Report(2);
    SetMessageHandler(former);
    EXPECT_EQ(told, u"The server does not take data of this size (2 MB). They were not transferred.");
    const S_Event nothing{0, 0, COM_OOB_Returns_C_Buffer, {5}, {""}};
    EXPECT_EQ(Heard(server, 3), (std::vector<S_Event>{Timer(1), nothing, Timer(2)}));
    EXPECT_EQ(client.GetFrame().mBreakdowns, 0);
}

TEST(Connection, AnAnnouncedEndIsNoBreakdown)
{
    TestStage stage;
    Server server;
    Client client(server);
    server.Send(Commands().CloseClient());
    server.Next(Fault::HangUpAfter);
    client.Report(1);
    EXPECT_TRUE(client.Controller().mbCOMCloseReceived);
    Screen().Wait(5000);
    EXPECT_EQ(client.GetFrame().mBreakdowns, 0);
}

TEST(Connection, RepeatedQuestionsGetTheSameAnswerOrNone)
{
    TestStage stage;
    Server server;
    Client client(server);
    server.Send(Commands().Ask(COM_OOB_StillAlive, 5));
    server.Next(Fault::Repeat); // repeats a command before the answer to the first event
    server.Next(Fault::Repeat); // repeats the question instead of going on after the client's answer
    client.Report(1);
    client.Report(2);
    const S_Event alive{0, 0, COM_OOB_Returns_int, {5, 1}, {}};
    EXPECT_EQ(Heard(server, 4), (std::vector<S_Event>{Timer(1), alive, alive, Timer(2)}));
    const std::vector<Server::S_Package> packages = server.GetPackages();
    for (size_t i = 3; i < packages.size(); ++i)
        EXPECT_EQ(packages[i].counter, packages[i - 1].counter + 1);
}

TEST(Connection, OverHttpAnEventAfterAHeartbeatIsSent)
{
    TestStage stage;
    S_ServerOptions options;
    options.transport = Transport::Http;
    Server server({}, {}, options);
    Client client(server);
    C_DeskFrontController& controller = client.Controller();
    controller.GetRules().mPhase = SendPhase::Held; // as during an exchange
    C_Buffer* const buffer = controller.GetComBuffer();
    buffer->WriteInt32(0);
    buffer->WriteInt32(0);
    buffer->WriteInt16(COM_TimerExpired);
    buffer->WriteInt32(1);
    controller.GetRules().mPhase = SendPhase::Free;
    server.Next(Fault::HangUp);
    Screen().Wait(1010);
    EXPECT_EQ(Heard(server, 1), std::vector<S_Event>{Timer(1)});
    EXPECT_EQ(controller.GetFeState(), C_DeskFrontController::kBroken);
}
