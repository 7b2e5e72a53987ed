// The same exchange over every kind of connection, with every kind of package, and with old and new servers.

#include "tests/control/connected_client.h"

#include "base/process/message_box.h"
#include "comm/commands.h"
#include "tests/free_port.h"

#include "platform/display/display.h"
#include "platform/testing/answers.h"
#include "platform/window/thread_queue.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdlib>
#include <netinet/in.h>
#include <random>
#include <string>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>
#include <vector>

namespace connections_test {

// Runs a client against a scripted server in one process and compares the events that the server
// heard, in their order, with an expected list. A test queues commands with Send, and the client
// finds them in the answer to its next event or heartbeat, so Send has to come before the Report
// that is to fetch them. What the client sends back, such as the answer to a question, follows the
// reported event in the list from Heard. Faults given to Next disturb the exchanges that come
// afterwards. The stage is built first in every test, so it outlives the servers and clients.
TEST(Connection, WorksOverEachTransportWithServersOfEachVersion)
{
    // Set before a server or client exists, as both run in this process and share its environment.
    // The last argument replaces a value that the machine may already have.
    setenv("DESKFRONT_CHANNEL_KEY", "a text that both sides know", 1);
    const auto make = [](Transport transport, int32_t protocol, uint8_t packing = 0, const char* key = "") {
        S_ServerOptions made{.protocol = protocol};
        made.transport = transport;
        made.packing = packing;
        made.sessionKey = key;
        return made;
    };
    // Rows without further arguments use packing 0 and no key. Protocols, ways of packing and keys
    // are sampled rather than combined in full, so a new feature needs its own rows here.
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
        // A wrong version ends the whole test, including the remaining rows, because nothing below
        // would mean anything. The check on the key lets the row go on.
        ASSERT_EQ(client.Controller().GetProtocolVersion(), way.protocol);
        EXPECT_EQ(client.Controller().IsKeyed(), !way.sessionKey.empty());
        // The package is large enough to be packed well; the client ignores the filling.
        C_Buffer filling;
        filling.WriteBlobA(C_StringA(std::string(5000, 'x').c_str()));
        server.Send(Commands().Ask(COM_OOB_StillAlive, 77, filling));
        client.Report(1);
        client.Report(2);
        // The question was queued before timer 1, so it arrives with the answer to that event and
        // must be answered before timer 2. In {77, 1}, 77 is the number given to Ask and 1 is the
        // result.
        EXPECT_EQ(Heard(server, 3),
                  (std::vector<S_Event>{Timer(1), {0, 0, COM_OOB_Returns_int, {77, 1}, {}}, Timer(2)}));
        EXPECT_EQ(client.GetFrame().mBreakdowns, 0);
    }
}

TEST(Connection, TheStatusLineShowsTransfers)
{
    const TestStage stage;
    Server server;
    Client client(server);
    // The old texts are dropped first, so that each check sees what this one heartbeat has shown.
    const auto beat = [&] {
        client.GetFrame().texts.clear();
        client.Controller().SendHeartbeat(true);
    };
    beat();
    EXPECT_FALSE(client.GetFrame().Told("exchanged")) << "nobody waited for an empty answer";
    // Gives the next heartbeat something to bring back. With an empty answer, as just before, the
    // status line must stay silent.
    server.Send(Commands().Language(49).Language(49));
    beat();
    EXPECT_TRUE(client.GetFrame().Told("(transfer initiated by heartbeat)"));
    EXPECT_TRUE(client.GetFrame().Told("Bytes received  (in "));
    EXPECT_TRUE(client.GetFrame().Told("exchanged"));
    client.GetFrame().texts.clear();
    client.Report(1);
    EXPECT_TRUE(client.GetFrame().Told("exchanged"));
}

TEST(Connection, TheServerMayCollectHowLongItsAnswersTake)
{
    for (const bool collects : {false, true}) {
        const TestStage stage;
        Server server;
        Client client(server);
        C_Buffer fields;
        fields.WriteBoolByte(collects);
        server.Send(Commands().Ask(COM_OOB_CollectCommTimes, 77, fields));
        // The first round brings the client the setting. Further exchanges follow it, so that
        // there are times to report.
        for (int32_t timer = 1; timer <= 3; ++timer) {
            server.Send(Commands().Language(49));
            client.Report(timer);
        }
        const std::vector<S_Event> events = Heard(server, 4);
        // One comparison covers both passes: with the setting on, at least one such event must be
        // there, and with it off, none at all.
        EXPECT_EQ(std::ranges::count(events, COM_UpdateCommTimes, &S_Event::code) > 0, collects);
    }
}

TEST(Connection, PackagesForOtherMachinesArePacked)
{
    // A packing that is left out differs from a packing of 0: a public server packs if nothing is
    // said, but an explicit 0 turns this off.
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
        // The filling alone has 50,000 characters, so an unpacked package cannot stay below 5,000
        // bytes. As all the characters are equal, a packed one easily does.
        EXPECT_EQ(client.Controller().GetBytesReceived() < 5'000, isPacked) << options.isPublic;
    }
}

TEST(Connection, QuestionsCanBeNested)
{
    // The inner question has the number 6 and the outer one 5. The outer box stays open while the
    // inner question is asked and answered.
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
        // Nothing is reported here. The client fetches question 6 by itself during this wait,
        // which is why it lasts a little over a second.
        Screen().Wait(1010);
        EXPECT_EQ(client.GetFrame().mBreakdowns, breaks ? 1 : 0);
        EXPECT_FALSE(client.Controller().GetComBufferWhenFree()) << "the server waits for the answer to the first";
        if (breaks)
            // Frames set this state before they reconnect.
            client.Controller().SetFeState(C_DeskFrontController::kHttpError);
        // In the breaking pass, the user answers while the connection is down. The answer must be
        // kept until Reconnect, or the server would wait for it for ever.
        Screen().Click("Yes");
        bool giveUp = true;
        // Reconnect is called in the breaking pass alone, where it must succeed. In the other pass
        // both sides are false.
        EXPECT_EQ(breaks && client.Controller().Reconnect(giveUp), breaks);
        // The answers arrive in the order in which they were given, not asked: 6 comes before 5.
        // The list also shows that the break has neither lost nor doubled one of them.
        EXPECT_EQ(Heard(server, 3), (std::vector<S_Event>{Timer(1), alive, yes}));
        client.Report(2);
        EXPECT_EQ(Heard(server, 1), std::vector<S_Event>{Timer(2)});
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
    // This closes the later box, number 6. Box 5 is still open, so the buffer must not be free
    // yet, and the server hears the answer to 6 first.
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
        // Atomic, because the window counts on the thread of the test while the server's handler
        // reads the counters on another one.
        std::atomic<int> mPaints{0};
        std::atomic<int> mKeys{0};
    } window;
    window.CreateEx(0, nullptr, u"Window", WS_POPUP | WS_VISIBLE, 0, 0, 50, 50, 0, 0);
    window.SetFocus();
    // Lets the first painting happen now, so that it is not mistaken for the one that the handler
    // asks for.
    Screen().Run();

    bool isSlow = false;
    Server server({}, [&](const S_Event&, Commands&) {
        // Moves the clock of the stage instead of really waiting, far enough for the client to
        // treat the wait as a long one.
        if (isSlow)
            stage.Clock().Advance(800);
        DisplayInput().OnKey('A', true, u"a", false);
        DisplayInput().OnKey('A', false, {}, false);
        const int paints = window.mPaints;
        InvalidateRect(window.m_hWnd, nullptr, FALSE);
        // Gives the other thread up to 500 times 10 ms, or five seconds, to paint. The loop ends
        // at the first new painting, so the full time passes only on failure.
        for (int i = 0; i < 500 && window.mPaints == paints; ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        EXPECT_GT(window.mPaints, paints);
        // No key may arrive while the server is still thinking. The 1 in the slow round is the key
        // from the first round, which was delivered after its answer.
        EXPECT_EQ(window.mKeys, isSlow ? 1 : 0);
    });
    Client client(server);
    client.Report(1);
    EXPECT_EQ(window.mKeys, 1); // the key was held back until the answer had arrived
    isSlow = true;
    client.Report(2);
    EXPECT_EQ(window.mKeys, 1); // the client has dropped the key, as the wait was too long
}

// Such as a button that stops the server's work: the server may ask in its next package whether it was pressed.
TEST(Connection, ButtonsThatWorkDuringAWaitHearAClickJustBeforeTheAnswer)
{
    struct Button : CWnd
    {
        // Records whether the client was still waiting when the click came. A click that is held
        // back until after the answer leaves this false.
        void OnLButtonUp(UINT, CPoint) override { hasFired = controller->IsWaiting(); }
        // Must be set before a click can arrive, since the handler uses it without a check.
        const C_DeskFrontController* controller = nullptr;
        bool hasFired = false;
    };
    for (const Transport transport : {Transport::Http, Transport::Memory}) {
        const TestStage stage;
        Button button;
        button.CreateEx(0, nullptr, u"Stop", WS_POPUP | WS_VISIBLE, 0, 0, 50, 50, 0, 0);
        S_ServerOptions options;
        options.transport = transport;
        // The handler runs before the answer goes out, so the click falls at the very end of the
        // wait. The point {20, 30} lies within the button's 50 by 50 pixels.
        const auto click = [](const S_Event&, Commands&) {
            for (const bool isDown : {true, false})
                DisplayInput().OnMouseButton(MouseButton::Left, isDown, {20, 30});
        };
        Server server({}, click, options);
        Client client(server, transport);
        button.controller = &client.Controller();
        // Exempts this one window from the holding back of input during a wait. Without it, the
        // click would be treated like the key in the test above.
        client.Controller().LetWindowThrough(button.m_hWnd);
        client.Report(1);
        EXPECT_TRUE(button.hasFired) << static_cast<int>(transport);
        button.DestroyWindow();
    }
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
        // A real pause, in contrast to the advanced clock: the client's thread needs time to take
        // the movement in while it is still waiting.
        std::this_thread::sleep_for(std::chrono::milliseconds(60));
    });
    Client client(server);
    client.Report(1);
    Screen().Run();
    EXPECT_EQ(window.mMouse, CPoint(20, 30));
}

TEST(Connection, OverHttpTheUserMayHaveToLogIn)
{
    TestStage stage;
    S_ServerOptions options;
    options.transport = Transport::Http;
    options.login = "bWF4OmdlaGVpbQ=="; // "max:geheim" in Base64
    Server server({}, {}, options);
    // Prepared before the client is built, because building it already connects. The first dialog
    // gets a wrong password, so the client has to ask a second time.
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
    // Takes the port that the first server was given, so it can only be built after that one.
    Server second({}, {}, S_ServerOptions{.port = first.GetPort(), .transport = Transport::Http});
    sockaddr_in address{
        .sin_family = AF_INET, .sin_port = htons(first.GetPort()), .sin_addr = {htonl(INADDR_LOOPBACK)}};
    // This connection stays open without sending a request. A server that waited for its first
    // bytes would keep the clients below from being served.
    const int idle = socket(AF_INET, SOCK_STREAM, 0);
    ASSERT_EQ(connect(idle, reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
    Client anna(first), ben(first);
    anna.Report(1);
    ben.Report(2);
    anna.Report(3);
    // Both clients were given the first server, but it is already taken by one of them, so the
    // other ends up at the second. Events 1 and 3 must reach the same server although event 2 came
    // between them.
    EXPECT_EQ(Heard(first, 2), (std::vector<S_Event>{Timer(1), Timer(3)}));
    EXPECT_EQ(Heard(second, 1), std::vector<S_Event>{Timer(2)});

    first.Send(Commands().CloseClient());
    anna.Report(4);
    // The first server must have finished with its former client, or the next one would be passed
    // on as well.
    first.WaitForEnd();
    Client carl(first);
    carl.Report(5);
    EXPECT_EQ(Heard(first, 2), (std::vector<S_Event>{Timer(4), Timer(5)})) << "the next one is welcome";
    close(idle);
}

// Web servers often refuse requests above one megabyte.
TEST(Connection, OverHttpASizeThatIsRefusedFailsOnlyItsOwnRequest)
{
    TestStage stage;
    S_ServerOptions options;
    options.transport = Transport::Http;
    // The wish asks for 2,000,000 characters, twenty times this limit, so the answer cannot get
    // through while the small packages do.
    options.largestBody = 100'000;
    Server server({}, {}, options);
    Client client(server);
    C_Buffer wish;
    wish.WriteStringA("NONRANDOMTEXT:2000000");
    server.Send(Commands().Ask(COM_OOB_SystemGetString, 5, wish));
    C_StringU told;
    const MessageHandler former = SetMessageHandler([&](HWND, const C_StringU& text, const C_StringU&, UINT) {
        // Appends, so that a message shown twice would spoil the comparison.
        told += text;
        return IDOK;
    });
    client.Report(1);
    client.Report(2);
    // Put back before the checks, as the handler refers to a local variable of this test.
    SetMessageHandler(former);
    EXPECT_EQ(told, u"The server does not take data of this size (2 MB). They were not transferred.");
    // An empty text takes the place of the refused one. The question still gets its answer, so the
    // server can go on to timer 2.
    const S_Event nothing{0, 0, COM_OOB_Returns_C_Buffer, {5}, {""}};
    EXPECT_EQ(Heard(server, 3), (std::vector<S_Event>{Timer(1), nothing, Timer(2)}));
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
    // From index 3 on, every package must count one further than the one before, and repeated
    // answers are no exception.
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
    // Writes an event by hand: two zeros, the code and the number of the timer, the same order as
    // in S_Event.
    buffer->WriteInt32(0);
    buffer->WriteInt32(0);
    buffer->WriteInt16(COM_TimerExpired);
    buffer->WriteInt32(1);
    // Changes the phase without sending anything, so the event stays in the buffer until the
    // client's own heartbeat during the wait below.
    controller.GetRules().mPhase = SendPhase::Free;
    server.Next(Fault::HangUp);
    Screen().Wait(1010);
    // The event must have reached the server although the connection ended. The client still has
    // to notice the break, as the next check shows.
    EXPECT_EQ(Heard(server, 1), std::vector<S_Event>{Timer(1)});
    EXPECT_EQ(controller.GetFeState(), C_DeskFrontController::kBroken);
}

} // namespace connections_test
