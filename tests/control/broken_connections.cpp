// What remains of the exchange between client and server when the connection breaks or one of them ends.

#include "tests/control/connected_client.h"

#include "tests/free_port.h"

#include <random>
#include <thread>

namespace connections_test {

// Breaks the exchange between a client and a server at a chosen point and compares the events that
// the server heard with those that the user caused. A test arms a fault with Next, then provokes
// traffic with Report or by letting time pass on the Screen, and afterwards looks at the count of
// breakdowns. Reconnect tells by its result and by giveUp whether the session goes on, another try
// makes sense or the end is final. Heard takes the events away from the server, so a comparison
// covers those since the one before. The stage is declared first in each test, so it outlives the
// server and the client.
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
        // With this fault the first exchange still succeeds, so it takes a second event to run
        // into the broken connection.
        if (c.fault == Fault::HangUpAfter)
            client.Report(2); // this event is lost
        EXPECT_EQ(controller.GetFeState(), C_DeskFrontController::kBroken);
        EXPECT_EQ(client.GetFrame().mBreakdowns, 1);

        // Starts with the opposite of the expected value, so that the next checks prove that
        // Reconnect has written it.
        bool giveUp = true;
        EXPECT_TRUE(controller.Reconnect(giveUp));
        EXPECT_FALSE(giveUp);
        // Taken before the next event, while the request to reconnect is still the last package
        // that the server has.
        const std::string asked = server.GetPackages().back().prefix;
        EXPECT_TRUE(asked.starts_with("RCNT") && asked.ends_with("\ntoken\n")) << asked;
        client.Report(3);
        std::vector<S_Event> expected{Timer(1), Timer(3)};
        // For HangUpAfter the list becomes 1, 2, 3, in the other cases it stays 1, 3 because
        // nobody reported 2. Heard must give this list exactly, so a lost, repeated or overtaken
        // event shows here.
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
        // One fault for each exchange in turn: the first breaks the report, the other two break
        // the first two attempts to reconnect. The third attempt meets no fault.
        for (const Fault fault : {Fault::HangUp, Fault::HangUp, Fault::HangUpInAnswer})
            server.Next(fault);
        client.Report(1);
        // A failed attempt counts itself in miReconnectFailures and leaves giveUp false, which
        // tells the caller that another try makes sense.
        for (int32_t failures = 1; failures <= 2; ++failures) {
            bool giveUp = true;
            EXPECT_FALSE(client.Controller().Reconnect(giveUp));
            EXPECT_FALSE(giveUp);
            EXPECT_EQ(client.Controller().miReconnectFailures, failures);
            // Sets the state by hand, so that the next attempt starts from a broken connection as
            // the first one did.
            client.Controller().SetFeState(C_DeskFrontController::kBroken);
        }
        bool giveUp = true;
        EXPECT_TRUE(client.Controller().Reconnect(giveUp));
        client.Report(2);
        EXPECT_EQ(Heard(server, 2), (std::vector<S_Event>{Timer(1), Timer(2)}));
    }
}

// The timer falls due while the connection is broken. Its event must be kept back and sent after
// the reconnect, behind event 1, which was on its way when the connection broke.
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
    // The timer remembers why it could not send. The text contains the state as a number, so a new
    // numbering of the states changes it too.
    EXPECT_EQ(timer->memory.reason, u"CCC_GetFeState () != eOK, CCC_GetFeState () = 1");
    bool giveUp = true;
    ASSERT_TRUE(client.Controller().Reconnect(giveUp));
    Screen().Wait(500);
    EXPECT_EQ(Heard(server, 2), (std::vector<S_Event>{Timer(1), Timer(7)}));
}

// Cuts the answer after 0, 1, 2 and more bytes. Wherever that happens, the client must notice a
// breakdown instead of taking the part for the whole, and the server must hear the event once.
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
        // The last cut comes one byte before the end, after 57 or 18 bytes. If the format of an
        // answer grows, these sizes must grow with it, or the cuts in its last bytes go untested.
        const size_t size = transport == Transport::Http ? 58 : 19; // the size of the whole answer
        for (size_t bytes = 0; bytes < size; ++bytes) {
            server.Next(Fault::HangUpInAnswer, bytes);
            // Each cut has an event number of its own, so an event left over from an earlier round
            // cannot pass for this one.
            client.Report(++timer);
            // The rounds share one session, so the checks in this loop end the test at the first
            // failure instead of going on with a session in an unknown state.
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
    // The answer to a timer event carries a question. The client's reply {5, 1} is the proof that
    // this answer reached it in the end.
    Server server({}, [](const S_Event& event, Commands& commands) {
        if (event.code == COM_TimerExpired)
            commands.Ask(COM_OOB_StillAlive, 5);
    });
    Client client(server);
    // With 0 bytes the client sees nothing of the answer, with 10 only its beginning. In both
    // rounds the server must recognise the repeated package: it hears the timer once, yet gives
    // the answer again.
    for (const size_t bytes : {0, 10}) {
        server.Next(Fault::HangUpInAnswer, bytes);
        client.Report(1);
        client.Reconnect();
        EXPECT_EQ(Heard(server, 2), (std::vector<S_Event>{Timer(1), {0, 0, COM_OOB_Returns_int, {5, 1}, {}}})) << bytes;
    }
}

// Nothing is left to connect to when a runtime behind the memory transport has ended, so Reconnect
// must fail and ask the caller to give up.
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
    // The number of the story selects the protocol by its remainder of 4 and the transport by its
    // remainder of 3. Story 6, for example, runs protocol 500 over HTTP. Twelve stories in a row
    // meet each pair once, so 60 stories meet it five times.
    for (uint32_t story = 0; story < 60; ++story) {
        SCOPED_TRACE(story);
        TestStage stage;
        S_ServerOptions options{.protocol = kProtocols[story % 4]};
        options.transport = story % 3 ? Transport::Socket : Transport::Http;
        Server server({}, {}, options);
        Client client(server);
        std::vector<int32_t> said, asked, heard, answered;
        // Tries the boxes in the order in which they were asked and stops at the first that is on
        // the screen and answers WM_CLOSE with 0. One call therefore closes one box at most, and
        // the result tells whether it did.
        const auto closeABox = [&asked] {
            return std::ranges::any_of(asked, [](int32_t id) {
                const HWND box = Screen().Find(C_StringA(("Box " + std::to_string(id)).c_str()).ToStringU().GetView());
                return box && SendMessage(box, WM_CLOSE, 0, 0) == 0;
            });
        };
        // A fixed seed makes a failing story repeatable. Without the + 1, stories 0 and 1 would be
        // the same, since this generator turns a seed of 0 into 1.
        std::minstd_rand random(story + 1);
        for (int32_t id = 100; id < 114; ++id) {
            switch (random() % 7) {
            case 0:
            case 1:
                // Only events reported while the client may write are noted in said, because the
                // comparison at the end expects each of them at the server.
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
            // Either no pause or one of 1010, as the remainder is taken before the multiplication.
            Screen().Wait(random() % 2 * 1010);
        }
        // Lets the session come to rest. Each round repairs the connection and gives waiting
        // messages time to arrive. A closed box sets the count back, so at least 19 more rounds
        // follow it.
        for (int quiet = 0; quiet < 20; ++quiet) {
            client.Reconnect();
            Screen().Wait(1010);
            if (closeABox())
                quiet = 0;
        }
        for (S_Event event = server.NextEvent(5); event.code != -1; event = server.NextEvent(5))
            (event.code == COM_TimerExpired ? heard : answered).push_back(static_cast<int32_t>(event.numbers[0]));
        // The boxes were answered in the order of their closing, while asked grew with id and is
        // sorted already. The timer events stay unsorted, so that their comparison checks the
        // order too.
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
    // Gives the client time to notice the break by itself, without another event from the user.
    Screen().Wait(1010);
    ASSERT_EQ(client.GetFrame().mBreakdowns, 1);
    bool giveUp = true;
    EXPECT_TRUE(client.Controller().Reconnect(giveUp));
    EXPECT_FALSE(client.Controller().GetComBufferWhenFree()) << "the server waits for this answer only";
    Screen().Click("Yes");
    EXPECT_EQ(Heard(server, 2), (std::vector<S_Event>{Timer(1), {0, 0, COM_OOB_Returns_int, {5, sample::kYes}, {}}}));
}

// The close button of a window manager sends a message, not a click.
TEST(Connection, ABoxStaysOpenWhileItsAnswerCannotBeSent)
{
    TestStage stage;
    bool isClosed = false;
    // Acts on the first reply only: std::exchange returns the former value, so later replies find
    // true and leave. It asks the box to close while the client still waits for the answer to this
    // reply.
    Server server({}, [&](const S_Event& event, Commands&) {
        if (event.code != COM_OOB_Returns_int || std::exchange(isClosed, true))
            return;
        stage.Clock().Advance(800);
        PostMessage(Screen().Find(u"Order"), WM_SYSCOMMAND, SC_CLOSE, 0);
        // Holds the answer back in real time, so that the client has to deal with the posted
        // message during its wait.
        std::this_thread::sleep_for(std::chrono::milliseconds(60));
    });
    Client client(server);
    server.Send(Commands().Message(5, "Order", "Shall it go?", sample::MessageKind::YesNo));
    client.Report(1);
    server.Send(Commands().Ask(COM_OOB_StillAlive, 6));
    Screen().Wait(1010);
    EXPECT_TRUE(isClosed);
    Screen().Click("Yes");
    // The reply to question 6 comes first although the box was asked earlier. The close message
    // came when nothing could be sent, so the box had to stay for the click on Yes.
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
        // In the first round an event of the user meets the end of the session. In the second the
        // client has a question to answer during the pause, without any help from the user.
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

TEST(Connection, TheClientDoesNotReconnectAfterARefusal)
{
    TestStage stage;
    Server server;
    Client client(server);
    server.Next(Fault::HangUp);
    client.Report(1);
    // Armed after the break, so that it is the attempt to reconnect that meets it.
    server.Next(Fault::EndSession);
    client.Controller().GetStartParameters().noRestart = true;
    bool giveUp = false;
    EXPECT_FALSE(client.Controller().Reconnect(giveUp));
    EXPECT_TRUE(giveUp);
    // The next attempt has no fault of its own, and a restart is no longer forbidden. The refusal
    // must be final all the same.
    client.Controller().GetStartParameters().noRestart = false;
    giveUp = false;
    EXPECT_FALSE(client.Controller().Reconnect(giveUp));
    EXPECT_TRUE(giveUp);
}

TEST(Connection, ARestartedServerRefusesTheOldSession)
{
    TestStage stage;
    // Both servers use this one port, so that the old client finds the new server at the address
    // it knows.
    const S_ServerOptions options{.port = FreePort()};
    auto server = std::make_unique<Server>(Commands(), Server::Answer(), options);
    Client client(*server);
    // The old server must be gone before the new one opens the same port.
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
    // The two packages in 2010 show a heartbeat each second. Nine of them fail in this pause
    // without harm, and the tenth in the next pause makes the breakdown.
    Screen().Wait(9000);
    EXPECT_EQ(client.GetFrame().mBreakdowns, 0);
    Screen().Wait(1000);
    EXPECT_EQ(client.GetFrame().mBreakdowns, 1);
}

TEST(Connection, AFaultOfTheApplicationEndsOnlyOneSession)
{
    TestStage stage;
    // Throws an exception of the standard library for one event and a bare number for the other. A
    // handler for std::exception alone would miss the second.
    Server server({}, [](const S_Event& event, Commands&) {
        if (event == Timer(1))
            throw std::out_of_range("There is no such order.");
        if (event == Timer(2))
            throw 404;
    });
    for (const int32_t fault : {1, 2}) {
        Client anna(server);
        anna.Report(fault);
        // The attempt to reconnect should meet a session that has ended, not one that is still
        // ending.
        server.WaitForEnd();
        bool giveUp = false;
        EXPECT_FALSE(anna.Controller().Reconnect(giveUp));
        EXPECT_TRUE(giveUp);
    }
    Client ben(server);
    ben.Report(3);
    EXPECT_EQ(Heard(server, 3), (std::vector<S_Event>{Timer(1), Timer(2), Timer(3)}));
}

// CloseClient tells the client that the end is coming and sets mbCOMCloseReceived. The connection
// that breaks afterwards must then not be counted, even after a pause long enough for several
// heartbeats.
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

} // namespace connections_test
