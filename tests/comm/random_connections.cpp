// Random start texts, packages and exchanges. What comes of them must be the same as in an earlier run.

#include "tests/comm/random_exchange.h"

#include "base/process/message_box.h"
#include "base/records/archived_values.h"
#include "comm/package_decoder.h"
#include "comm/shared_memory_transport.h"
#include "comm/start_parameters.h"
#include "comm/wire_bytes.h"

#include "platform/system/resources.h"

#include <gtest/gtest.h>

#include <thread>

using namespace client;

namespace random_connections {

// --- Start texts ----------------------------------------------------------------------------------------------------

constexpr std::pair<const char*, const char*> kArguments[] = {
    {"host", "h|h:81|http://h|https://h/app|HTTP://h:7/a/b|anna:pw@h|::1|[::1]:9|h:x|/app|"},
    {"backuphost", "b|b:82|http://b/p|https://b|::2|b/"},
    {"port", "7|0|x|70000"},
    {"backupport", "8|0"},
    {"rpcport", "|9|0|x"},
    {"HBDelay", "9|10|11|600000|600001|x|"},
    {"Heartbeat", "9|77|600001"},
    {"optimizeformposition", "0|1|2|"},
    {"rseversion", "16|16.3|16.3.0|16.3.0w|256.0.0|255.255.255|-1.0.0|16.3.0\u00DF255|16.3.0\u00DF7|x|16w"},
    {"Profile", "|client|SERVER|other"},
    {"language", "49|41|43|1|44|33|39|34|52|0|x"},
    {"proxy", "p:80|DIRECT|u:secret@p:80"},
    {"ForceAppHost", "app/x|app"},
    {"apx", "One|"},
    {"kif", "Two"},
    {"ver", "3"},
    {"start", "Main|a b"},
    {"debug", "|cDbg"},
    {"preferX64", "|1"},
    {"forcehttp", "|0|1"},
    {"secure", "|0"},
    {"startupuispy", ""},
    {"startuptdcspy", ""},
    {"noproxy", "|0"},
    {"norestart", ""},
    {"nosharedmem", ""},
    {"IdentifyAsHTML", ""},
    {"IdentifyAsHTML5", ""},
    {"IdentifyAsJAVA", ""},
    {"IdentifyAsIOS", ""},
    {"other", "\"a b\"|x"},
};

// Each seed makes 30 start texts out of the words above, and the story holds what the parser made
// of them. The same seed has to give the same story, so a change to the words, to the order of the
// chance calls or to what is written makes it differ from the recorded outcome. A key may come
// twice in one text, which also tests which value wins.
TEST(RandomConnections, ReadTheirStartTexts)
{
    const TestStage stage;
    // The thread's language is part of the story and is set back at the end, so that it does not
    // carry over into later tests.
    const LANGID former = GetThreadUILanguage();
    for (uint32_t seed = 1; seed <= 20; ++seed) {
        Chance chance(seed);
        std::ostringstream story;
        for (int i = 0; i < 30; ++i) {
            std::string text;
            for (int count = 1 + chance.UpTo(6); count > 0; --count) {
                const auto& [key, values] = chance.One(kArguments);
                // The words of a value are divided by bars. An empty word, as before the first bar
                // of noproxy, gives the key without an equals sign: " -noproxy", but " -port=7".
                const std::string value = chance.Word(values);
                text += std::string(chance.OneIn(6) ? " /" : " -") + key + (value.empty() ? "" : "=" + value);
            }
            C_StringU wide;
            // Some versions contain a letter that takes two bytes in UTF-8, so the text is decoded
            // and not widened byte by byte.
            C_StringU::FromUtf8(text.data(), static_cast<int32_t>(text.size()), wide);
            const S_StartParameters r = ParseStartParameters(wide);
            story << text << "\n ";
            for (const C_StringU& value :
                 {r.login, r.host, r.path, r.backupHost, r.backupPath, r.application, r.ver, r.start, r.forceAppHost,
                  r.proxy, r.tokenText, r.commandLine, FormatRSEVersionParameter(r)}) {
                std::string shown = Narrow(value);
                std::ranges::replace(shown, '\n', '|');
                story << " '" << shown << '\'';
            }
            // The list needs one type for its members, so the others are made int; this also has
            // them written as numbers and not as characters.
            for (const int value : {r.port, r.rpcPort, r.backupPort, int{r.optimizeFormPosition}, r.heartbeatDelay,
                                    int{r.language}, int{GetThreadUILanguage()}})
                story << ' ' << value;
            story << ' ' << r.rseVersion << ' ';
            for (const bool value : {r.forceHttp, r.secure, r.startupUiSpy, r.startupTdcSpy, r.profile, r.profileClient,
                                     r.noProxy, r.noRestart, r.noSharedMem, r.identifyAsHtml, r.identifyAsHtml5,
                                     r.identifyAsJava, r.identifyAsIos, r.debug, r.preferX64})
                story << value;
            story << '\n';
        }
        ExpectOutcome(kOutcomes, "starts " + std::to_string(seed), story.str());
    }
    platform::SetThreadUILanguage(former);
}

// --- Packages -------------------------------------------------------------------------------------------------------

TEST(RandomConnections, UnpackPackages)
{
    setenv("DESKFRONT_CHANNEL_KEY", "shared", 1);
    for (uint32_t seed = 1; seed <= 30; ++seed) {
        Chance chance(seed);
        std::ostringstream story;
        for (int i = 0; i < 20; ++i) {
            C_RC4Crypt cipher;
            // Without a session key the cipher leaves the bytes as they are, so both plain and
            // encrypted packages occur.
            if (chance.OneIn(3))
                cipher.SetSessionKey(sample::WrapSessionKey("key").c_str());
            const std::vector<uint8_t> content = AnyBytes(chance, chance.One({size_t{6}, size_t{100}, size_t{9000}}));
            const bool hasCounter = chance.OneIn(2);
            std::vector<uint8_t> reply = MakeReply(chance, content, hasCounter);
            // The size is also asked for with at most four bytes, fewer than the flag and the
            // length take, as when just the start of a reply has come in.
            story << HttpReplySize(reply) << ' '
                  << HttpReplySize(std::span(reply).first(std::min<size_t>(reply.size(), 4)));
            const I_Transport::S_Received received = DecodeHttpReply(reply, hasCounter, cipher);
            story << ": " << received.size << ' ' << received.counter << ' ' << received.bytesOnWire << ' '
                  << received.serverEnded << ' ' << Hex(received.package.GetBytes()) << '\n';

            // What the client sends is read in pieces, and again from the beginning.
            const std::string prefix = chance.Word("|RCNTname\n|RPC0a\nb\n");
            // The prefix is passed as a bare pointer, so the string above has to outlive both this
            // package and the reader made from it.
            const S_OutgoingPackage outgoing{.records = content,
                                             .counter = hasCounter ? std::optional(chance.UpTo(9) - 1) : std::nullopt,
                                             .prefix = prefix.c_str()};
            C_WireBytes wire(outgoing, cipher);
            story << "  " << outgoing.GetSize() << ' ' << wire.GetSize();
            // Rewind comes after each round, so the second one reads the package from its start
            // again, with a piece size of its own that puts the cuts in other places.
            for (int round = 0; round < 2; ++round, wire.Rewind()) {
                std::vector<uint8_t> whole, piece(static_cast<size_t>(1 + chance.UpTo(300)));
                while (const size_t count = wire.Read(piece))
                    whole.insert(whole.end(), piece.begin(), piece.begin() + static_cast<ptrdiff_t>(count));
                story << ' ' << Hex(whole);
            }
            story << '\n';
        }
        ExpectOutcome(kOutcomes, "packages " + std::to_string(seed), story.str());
    }
}

// Packages of all sizes go through the shared memory, in chunks if they are large.
TEST(RandomConnections, ShareMemory)
{
    const std::string name = "random-memory-" + std::to_string(getpid());
    const C_StringU wide = C_StringA(name.c_str()).ToStringU();
    constexpr size_t kChunk = C_SharedMemoryLink::kChunk;
    // With the four bytes that are added on the way, a package of kChunk - 4 comes to exactly one
    // chunk, and kChunk - 3 is one byte too many. The same edge is tried at two chunks.
    const size_t sizes[] = {1,          2,          4,          kChunk - 5,     kChunk - 4,     kChunk - 3,
                            kChunk - 1, kChunk,     kChunk + 1, 2 * kChunk - 5, 2 * kChunk - 4, 2 * kChunk - 3,
                            2 * kChunk, 5 * kChunk, 1'000'000};
    // The factors tell the two directions apart. At index 3, factor 7 gives 21 >> 3 = 2 and factor
    // 5 gives 15 >> 3 = 1; before that the bytes are equal, so packages of one or two bytes look
    // the same both ways.
    const auto make = [](size_t size, size_t factor) {
        std::vector<uint8_t> bytes(size);
        for (size_t i = 0; i < size; ++i)
            bytes[i] = static_cast<uint8_t>(i * factor >> 3);
        return bytes;
    };
    auto ownEnd = C_SharedMemoryLink::Open(wide, C_SharedMemoryLink::kClient);
    // This check stands before the thread is started, because a failure leaves the test at once,
    // and a thread that has not been joined ends the program when it is destroyed.
    ASSERT_TRUE(ownEnd);
    const TestStage stage;
    TestClient client;
    C_SharedMemoryTransport transport(client, std::move(ownEnd));
    // The runtime's side does the same steps in mirrored order, so the two sides wait for each
    // other in turn. Its link lives in the thread's function and is destroyed when that returns.
    std::thread runtime([&] {
        const auto link = C_SharedMemoryLink::Open(wide, C_SharedMemoryLink::kRuntime);
        for (const size_t size : sizes) {
            EXPECT_TRUE(link->Receive({}) == make(size, 7)) << size;
            EXPECT_TRUE(link->Send(make(size, 5), {})) << size;
        }
    });
    for (const size_t size : sizes) {
        EXPECT_EQ(transport.Send({.records = make(size, 7)}), I_Transport::Sent::Yes) << size;
        const I_Transport::S_Received received = transport.Receive(false);
        EXPECT_TRUE(std::ranges::equal(received.package.GetBytes(), make(size, 5))) << size;
        EXPECT_EQ(received.size, static_cast<int32_t>(size));
        EXPECT_EQ(received.bytesOnWire, static_cast<int32_t>(size) + 4);
    }
    // After the join the runtime's link has gone, so the checks below meet a peer that has
    // certainly left. That alone does not break the connection; the next sending does.
    runtime.join();
    EXPECT_TRUE(transport.HasPeerLeft());
    EXPECT_EQ(client.GetFeState(), TestClient::kConnected);
    EXPECT_EQ(transport.Send({.records = make(3, 1)}), I_Transport::Sent::No);
    EXPECT_EQ(client.GetFeState(), TestClient::kBroken);
    // The state is set back so that the failure of Receive can be seen apart from that of Send.
    client.SetFeState(TestClient::kConnected);
    EXPECT_EQ(transport.Receive(false).size, 0);
    EXPECT_EQ(client.GetFeState(), TestClient::kBroken);
}

// --- Exchanges ------------------------------------------------------------------------------------------------------

constexpr std::pair<const char*, void (*)(AnyClient& client, Chance& chance)> kActs[] = {
    {"event",
     [](AnyClient& client, Chance& chance) {
         client.Write(client.GetComBuffer(chance.One({-1, 0, 300})), 1);
     }},
    {"event when free",
     [](AnyClient& client, Chance& chance) {
         client.Write(client.GetComBufferWhenFree(chance.One({-1, 0, 300})), 2);
     }},
    {"sends", [](AnyClient& client, Chance&) { client.SendComBuffer(); }},
    {"last events", [](AnyClient& client, Chance& chance) { chance.OneIn(4) ? client.SendLastEvents() : void(); }},
    {"heartbeat", [](AnyClient& client, Chance& chance) { client.SendHeartbeat(chance.OneIn(2)); }},
    {"delays", [](AnyClient& client, Chance&) { client.DelaySending(); }},
    {"delays no more", [](AnyClient& client,
                          Chance& chance) { chance.OneIn(2) ? client.CancelSendDelay() : client.OnDelayedSendTick(); }},
    {"delay of heartbeats",
     [](AnyClient& client, Chance& chance) {
         client.SetHeartbeatDelay(chance.One({50, 700, 20000, 900000}));
     }},
    {"debugger",
     [](AnyClient& client, Chance& chance) {
         client.GetStartParameters().debug = chance.OneIn(2);
         client.SetOnBreakpoint(chance.OneIn(2));
     }},
    {"reports",
     [](AnyClient& client, Chance& chance) {
         (chance.OneIn(2) ? client.GetSnapshotRecords() : client.GetCacheRecords()).WriteInt32(66);
     }},
    {"times", [](AnyClient& client, Chance& chance) { client.mbSendCommTimes = chance.OneIn(2); }},
    {"reconnects",
     [](AnyClient& client, Chance&) {
         bool giveUp = false;
         if (client.GetFeState() != AnyClient::kConnected)
             client.Reconnect(giveUp);
     }},
    {"server timer",
     [](AnyClient& client, Chance& chance) {
         client.GetMainFrame()->SetServerTimer(chance.UpTo(900), chance.UpTo(3), u"Clock",
                                               {.retries = 3, .repeats = chance.OneIn(2)});
     }},
    {"recorder",
     [](AnyClient& client, Chance& chance) {
         client.mbRecorderBusy = chance.OneIn(3);
         client.mbReplays = chance.OneIn(3);
     }},
    {"ticks", [](AnyClient& client, Chance&) { client.GetMainFrame()->KeepTicking(); }},
    {"skips", [](AnyClient& client, Chance&) { client.SkipSend(); }},
    {"waits",
     [](AnyClient&, Chance& chance) {
         // Time passes here, so timers can expire. A wait of 3000 outlasts the server timers set
         // above, which take at most 900, while one of 10 can end before them.
         Screen().Wait(static_cast<DWORD>(chance.One({10, 600, 3000})));
     }},
};

// Chooses what a run starts with. Just one of the four identities is set: the conditions are tried
// in turn and the first that holds decides, so Java comes up about half the time and HTML about a
// quarter.
void Prepare(AnyClient& client, Chance& chance, std::ostringstream& story)
{
    client.SetProtocolVersion(chance.One({100, 189, 190, 300, 861, 862, 1021}));
    S_StartParameters& start = client.GetStartParameters();
    start.tokenText = u"kif\nOrder";
    (chance.OneIn(2)   ? start.identifyAsJava
     : chance.OneIn(2) ? start.identifyAsHtml
     : chance.OneIn(2) ? start.identifyAsHtml5
                       : start.identifyAsIos) = true;
    client.GetServerIdentity().reconnectToken = "token";
    client.GetServerIdentity().sessionName = "name";
    if (chance.OneIn(4))
        client.GetServerIdentity().rpcName = "rpc";
    // The transport draws from the same chance and writes into the same story as the client, so
    // its doings are repeated with the seed. Its switches are set before Connect takes it over.
    auto transport = std::make_unique<AnyTransport>(chance, story);
    transport->mbCounts = !chance.OneIn(4);
    transport->mbHttp = chance.OneIn(4);
    client.Connect(std::move(transport));
    client.GetRules().SetAwaiting(false);
}

// Writes the state after an act as one line. Many values stand side by side without blanks, so
// their order matters as much as they do: moving one changes the recorded outcomes.
void Describe(AnyClient& client, const AnyFrame& frame, std::ostringstream& story)
{
    const S_SendRules& rules = client.GetRules();
    story << "    " << int(rules.mPhase) << rules.mOpenQuestions << rules.mbIsAwaited << ' ' << client.GetFeState()
          << client.IsWaiting() << client.AreBuffersEmpty() << client.HasUnansweredPackage()
          << client.IsSendDelayActive() << ' ' << client.GetLastWritten() << ' ' << client.GetPackageCounter() << ' '
          << client.GetBytesSent() << ' ' << client.GetBytesReceived() << ' ' << client.miReconnectFailures
          << client.GetSkippedSends() << ' ' << client.GetHeartbeatInterval() << ' ' << frame.IsHeartbeatTimerRunning()
          << frame.IsDelayedSendTimerRunning() << frame.mBreakdowns << '\n';
}

// Each of the 120 seeds runs 40 random acts against a client with a random transport. The state is
// written after each act, so a difference shows the first act that went another way.
TEST(RandomConnections, ExchangePackages)
{
    const MessageHandler former = SetMessageHandler([](HWND, const C_StringU&, const C_StringU&, UINT) { return 1; });
    for (uint32_t seed = 1; seed <= 120; ++seed) {
        const TestStage stage(true);
        // This switch is global and would carry over to the next seed, so it is put back once the
        // client has gone.
        const bool wasHtml5 = g_Html5Emulation;
        Chance chance(seed);
        std::ostringstream story;
        // The frame and the story are declared outside the block because the client is given both
        // and must end before them.
        AnyFrame frame(story);
        {
            AnyClient client(frame, chance, story);
            Prepare(client, chance, story);
            frame.StartHeartbeatTimer();
            for (int i = 0; i < 40; ++i) {
                const auto& [name, act] = chance.One(kActs);
                // The name is written first, so that what the transport adds during the act stands
                // below it.
                story << name << '\n';
                act(client, chance);
                Screen().Run();
                Describe(client, frame, story);
            }
            // The frame must not keep hold of the client, which ends with this block.
            frame.SetCommunicator(nullptr);
        }
        g_Html5Emulation = wasHtml5;
        // The comparison comes after the block, so the story also has whatever the client's end
        // may have added.
        ExpectOutcome(kOutcomes, "exchanges " + std::to_string(seed), story.str());
    }
    SetMessageHandler(former);
}

} // namespace random_connections
