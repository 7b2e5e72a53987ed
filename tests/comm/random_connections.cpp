// Random start texts, packages, exchanges and web requests. What comes of them must be the same as in an earlier run.

#include "tests/chance.h"
#include "tests/control/web_server.h"
#include "tests/outcomes.h"

#include "base/process/message_box.h"
#include "base/records/archived_values.h"
#include "comm/commands.h"
#include "comm/http_transport.h"
#include "comm/package_decoder.h"
#include "comm/recorder_action.h"
#include "comm/shared_memory_link.h"
#include "comm/start_parameters.h"
#include "comm/testing/frame.h"
#include "comm/timed_log.h"
#include "comm/web_requests.h"
#include "comm/wire_bytes.h"
#include "sample/packing.h"
#include "sample/record.h"

#include "platform/dialog/message_box.h"
#include "platform/system/clock.h"
#include "platform/system/resources.h"
#include "platform/testing/screen.h"

#include <gtest/gtest.h>

#include <regex>
#include <sstream>
#include <thread>

using namespace client;

namespace random_connections {

constexpr char kOutcomes[] = "comm/outcomes.txt";

std::string Narrow(const C_StringU& text)
{
    C_StringA utf8;
    C_StringU::ToUtf8(text, utf8);
    return std::string(utf8.GetView());
}

std::string Hex(std::span<const uint8_t> bytes)
{
    constexpr size_t kLongest = 200;
    if (bytes.size() > kLongest)
        return std::to_string(bytes.size()) + " bytes " + DigestOf(bytes.data(), bytes.size());
    std::string text;
    for (const uint8_t byte : bytes)
        for (const int digit : {byte >> 4, byte & 15})
            text += "0123456789abcdef"[digit];
    return text;
}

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

TEST(RandomConnections, ReadTheirStartTexts)
{
    const TestStage stage;
    const LANGID former = GetThreadUILanguage();
    for (uint32_t seed = 1; seed <= 20; ++seed) {
        Chance chance(seed);
        std::ostringstream story;
        for (int i = 0; i < 30; ++i) {
            std::string text;
            for (int count = 1 + chance.UpTo(6); count > 0; --count) {
                const auto& [key, values] = chance.One(kArguments);
                const std::string value = chance.Word(values);
                text += std::string(chance.OneIn(6) ? " /" : " -") + key + (value.empty() ? "" : "=" + value);
            }
            C_StringU wide;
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

std::vector<uint8_t> AnyBytes(Chance& chance, size_t longest)
{
    std::vector<uint8_t> bytes(static_cast<size_t>(chance.UpTo(longest + 1)));
    const int variety = chance.One({1, 3, 256});
    for (uint8_t& byte : bytes)
        byte = static_cast<uint8_t>(chance.UpTo(static_cast<size_t>(variety)));
    return bytes;
}

void Append(std::vector<uint8_t>& target, int32_t value)
{
    const auto* const first = reinterpret_cast<const uint8_t*>(&value);
    target.insert(target.end(), first, first + sizeof value);
}

// A reply as servers send it over HTTP. Some are spoiled.
std::vector<uint8_t> MakeReply(Chance& chance, std::span<const uint8_t> content, bool hasCounter)
{
    const int kind = chance.One({0, 1, 2, 3, 4});
    std::vector<uint8_t> packed = kind == 1 || kind == 3 ? sample::PackLz(content)
                                  : kind == 2            ? sample::PackZip(content)
                                                         : std::vector<uint8_t>(content.begin(), content.end());
    std::vector<uint8_t> body;
    if (hasCounter)
        Append(body, chance.UpTo(1000));
    body.insert(body.end(), packed.begin(), packed.end());
    const auto size = static_cast<int32_t>(content.size()) + (chance.OneIn(10) ? chance.UpTo(3) - 1 : 0);
    if (kind >= 2)
        Append(body, size);
    std::vector<uint8_t> reply{static_cast<uint8_t>(kind | (chance.OneIn(4) ? 0x80 : 0))};
    Append(reply, static_cast<int32_t>(body.size()) + (chance.OneIn(10) ? chance.UpTo(3) - 1 : 0));
    reply.insert(reply.end(), body.begin(), body.end());
    if (kind == 1)
        Append(reply, size);
    if (chance.OneIn(10))
        reply.resize(static_cast<size_t>(chance.UpTo(reply.size() + 1)));
    return reply;
}

TEST(RandomConnections, UnpackPackages)
{
    setenv("DESKFRONT_CHANNEL_KEY", "shared", 1);
    for (uint32_t seed = 1; seed <= 30; ++seed) {
        Chance chance(seed);
        std::ostringstream story;
        for (int i = 0; i < 20; ++i) {
            C_RC4Crypt cipher;
            if (chance.OneIn(3))
                cipher.SetSessionKey(sample::WrapSessionKey("key").c_str());
            const std::vector<uint8_t> content = AnyBytes(chance, chance.One({size_t{6}, size_t{100}, size_t{9000}}));
            const bool hasCounter = chance.OneIn(2);
            std::vector<uint8_t> reply = MakeReply(chance, content, hasCounter);
            story << HttpReplySize(reply) << ' '
                  << HttpReplySize(std::span(reply).first(std::min<size_t>(reply.size(), 4)));
            const I_Transport::S_Received received = DecodeHttpReply(reply, hasCounter, cipher);
            story << ": " << received.size << ' ' << received.counter << ' ' << received.bytesOnWire << ' '
                  << received.serverEnded << ' ' << Hex(received.package.GetBytes()) << '\n';

            // What the client sends is read in pieces, and again from the beginning.
            const std::string prefix = chance.Word("|RCNTname\n|RPC0a\nb\n");
            const S_OutgoingPackage outgoing{.records = content,
                                             .counter = hasCounter ? std::optional(chance.UpTo(9) - 1) : std::nullopt,
                                             .prefix = prefix.c_str()};
            C_WireBytes wire(outgoing, cipher);
            story << "  " << outgoing.GetSize() << ' ' << wire.GetSize();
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
    const size_t sizes[] = {1,          2,          4,          kChunk - 5,     kChunk - 4,     kChunk - 3,
                            kChunk - 1, kChunk,     kChunk + 1, 2 * kChunk - 5, 2 * kChunk - 4, 2 * kChunk - 3,
                            2 * kChunk, 5 * kChunk, 1'000'000};
    const auto make = [](size_t size, size_t factor) {
        std::vector<uint8_t> bytes(size);
        for (size_t i = 0; i < size; ++i)
            bytes[i] = static_cast<uint8_t>(i * factor >> 3);
        return bytes;
    };
    const auto client = C_SharedMemoryLink::Open(wide, C_SharedMemoryLink::kClient);
    ASSERT_TRUE(client);
    std::thread runtime([&] {
        const auto link = C_SharedMemoryLink::Open(wide, C_SharedMemoryLink::kRuntime);
        for (const size_t size : sizes) {
            EXPECT_TRUE(link->Receive({}) == make(size, 7)) << size;
            EXPECT_TRUE(link->Send(make(size, 5), {})) << size;
        }
    });
    for (const size_t size : sizes) {
        EXPECT_TRUE(client->Send(make(size, 7), {})) << size;
        EXPECT_TRUE(client->Receive({}) == make(size, 5)) << size;
    }
    runtime.join();
    EXPECT_FALSE(client->IsOpen());
    EXPECT_FALSE(client->Send(make(3, 1), {}));
    EXPECT_TRUE(client->Receive({}).empty());
}

// --- Exchanges ------------------------------------------------------------------------------------------------------

// A server and a line to it, both of which do anything that is possible.
class AnyTransport : public I_Transport
{
public:
    AnyTransport(Chance& chance, std::ostringstream& story)
        : mChance(chance)
        , mStory(story)
    {
    }
    bool IsConnected() const override { return true; }
    bool HasCounters() const override { return mbCounts; }
    bool IsHttp() const override { return mbHttp; }
    bool HoldsSession() const override { return mbHttp; }
    bool CanReopen() const override { return !mChance.OneIn(12); }
    bool Reopen() override { return Tell("reopens", !mChance.OneIn(4)); }
    Sent Send(const S_OutgoingPackage& package) override
    {
        mStory << "  sends " << package.counter.value_or(-9) << ' ' << package.prefix.GetText() << ' '
               << Hex(package.records) << (package.isHeartbeat ? " heartbeat\n" : "\n");
        const int fate = mChance.UpTo(16);
        return fate == 0 ? Sent::No : fate == 1 ? Sent::TooLarge : Sent::Yes;
    }
    S_Received Receive(bool withCounter) override
    {
        S_Received received;
        const int fate = mChance.UpTo(16);
        received.serverEnded = fate == 0;
        Screen().Wait(static_cast<DWORD>(mChance.One({0, 0, 3, 400, 1200})));
        if (fate < 2)
            return received;
        if (withCounter)
            received.counter = fate == 2 ? mCounter : ++mCounter;
        C_Buffer task;
        task.WriteInt32(mChance.UpTo(5)); // AnyClient::WaitForAndHandleServerCommand carries it out
        received.package = task;
        received.size = received.package.GetDataLength();
        received.bytesOnWire = received.size + 5;
        return received;
    }

    bool mbCounts = true, mbHttp = false;

private:
    bool Tell(const char* what, bool result)
    {
        mStory << "  " << what << ' ' << result << '\n';
        return result;
    }
    Chance& mChance;
    std::ostringstream& mStory;
    int32_t mCounter = 0;
};

class AnyFrame : public TestFrame
{
public:
    explicit AnyFrame(std::ostringstream& story)
        : mStory(story)
    {
    }
    void SetStatusText(const C_StringU& text) override
    {
        if (!text.IsEmpty())
            mStory << "  \"" << Narrow(text) << "\"\n";
    }

private:
    std::ostringstream& mStory;
};

class AnyClient : public C_Client__Communicator
{
public:
    AnyClient(AnyFrame& frame, Chance& chance, std::ostringstream& story)
        : C_Client__Communicator(&frame)
        , mChance(chance)
        , mStory(story)
    {
        frame.SetCommunicator(this);
    }

    // Carries out what AnyTransport::Receive has written.
    bool WaitForAndHandleServerCommand(bool waitForNotOOB, bool& uiChanged, bool& recordStep, bool) override
    {
        enum { kNothing, kQuestion, kChange, kAgain, kStep };
        uiChanged = false;
        if (GetFeState() == kBroken || GetRules().mPhase == SendPhase::Handling)
            return false;
        const SendPhase around = std::exchange(GetRules().mPhase, SendPhase::Handling);
        int32_t task = kQuestion;
        for (bool isDropped = false; task == kQuestion && !isDropped;) {
            C_Buffer package;
            const int32_t size = ReceivePackage(package, &isDropped);
            mStory << "  gets " << size << (isDropped ? " again\n" : "\n");
            if (size == 0) {
                SetFeState(kBroken);
                break;
            }
            task = package.ReadInt32Or(kNothing);
            ReportTransferTime(size);
            if (task == kQuestion) {
                MarkCommTime();
                ++GetRules().mOpenQuestions;
                if (mChance.OneIn(2))
                    SendOOBReturnInt(5, 7);
                else
                    SendOOBReturnBuffer(C_Buffer(), 8);
            }
        }
        GetRules().mPhase = around == SendPhase::Held ? around : SendPhase::Free;
        uiChanged = task == kChange;
        recordStep |= task == kStep;
        if (waitForNotOOB)
            ArmCommTimes();
        return task == kAgain;
    }
    void WaitWithMessagePump(bool uiChanged, bool recordStep) override
    {
        mStory << "  adapts " << uiChanged << recordStep << '\n';
        if (mChance.OneIn(6))
            Write(GetComBuffer(), 99);
    }
    void WriteFPCCacheData(C_Buffer& buffer) override
    {
        if (mChance.OneIn(5))
            buffer.WriteInt32(44);
    }
    void WriteGeometryReports(C_Buffer& buffer) override
    {
        if (mChance.OneIn(5))
            buffer.WriteInt32(55);
    }
    void OnServerTimer(int32_t id, const C_StringU& name, int32_t, int32_t data, bool flag) override
    {
        mStory << "  timer " << id << Narrow(name) << data << flag << '\n';
    }
    bool IsRecorderBusy() const override { return mbRecorderBusy; }
    bool IsReplaying() const override { return mbReplays; }
    void RedrawAllForms() override { mStory << "  redraws\n"; }
    void StartDelayedDrag() override { mStory << "  may drag\n"; }

    void Write(C_Buffer* buffer, int32_t code)
    {
        if (!buffer)
            return void(mStory << "  no buffer\n");
        buffer->WriteInt32(0);
        buffer->WriteInt32(0);
        buffer->WriteInt16(code);
    }

    bool mbRecorderBusy = false, mbReplays = false;

private:
    Chance& mChance;
    std::ostringstream& mStory;
};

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
         client.GetMainFrame()->SetServerTimer(chance.UpTo(900), chance.UpTo(3), u"Clock", u"", 0, 3, chance.OneIn(2));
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
         Screen().Wait(static_cast<DWORD>(chance.One({10, 600, 3000})));
     }},
};

TEST(RandomConnections, ExchangePackages)
{
    const MessageHandler former = SetMessageHandler([](HWND, const C_StringU&, const C_StringU&, UINT) { return 1; });
    for (uint32_t seed = 1; seed <= 120; ++seed) {
        const TestStage stage(true);
        const bool wasHtml5 = g_Html5Emulation;
        Chance chance(seed);
        std::ostringstream story;
        AnyFrame frame(story);
        {
            AnyClient client(frame, chance, story);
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
            auto transport = std::make_unique<AnyTransport>(chance, story);
            transport->mbCounts = !chance.OneIn(4);
            transport->mbHttp = chance.OneIn(4);
            client.Connect(std::move(transport));
            client.GetRules().SetAwaiting(false);
            frame.StartHeartbeatTimer();
            for (int i = 0; i < 40; ++i) {
                const auto& [name, act] = chance.One(kActs);
                story << name << '\n';
                act(client, chance);
                Screen().Run();
                const S_SendRules& rules = client.GetRules();
                story << "    " << int(rules.mPhase) << rules.mOpenQuestions << rules.mbIsAwaited << ' '
                      << client.GetFeState() << client.IsWaiting() << client.AreBuffersEmpty()
                      << client.HasUnansweredPackage() << client.IsSendDelayActive() << ' ' << client.GetLastWritten()
                      << ' ' << client.GetPackageCounter() << ' ' << client.GetBytesSent() << ' '
                      << client.GetBytesReceived() << ' ' << client.miReconnectFailures << client.GetSkippedSends()
                      << ' ' << client.GetHeartbeatInterval() << ' ' << frame.IsHeartbeatTimerRunning()
                      << frame.IsDelayedSendTimerRunning() << frame.mBreakdowns << '\n';
            }
            frame.SetCommunicator(nullptr);
        }
        g_Html5Emulation = wasHtml5;
        ExpectOutcome(kOutcomes, "exchanges " + std::to_string(seed), story.str());
    }
    SetMessageHandler(former);
}

// --- Web requests ---------------------------------------------------------------------------------------------------

// The variables of the system's proxy, which may be set where the tests run.
class ProxyVariables
{
public:
    ProxyVariables()
    {
        for (const char* name : kNames) {
            const char* const value = std::getenv(name);
            mFormer.push_back(value ? std::optional<std::string>(value) : std::nullopt);
        }
    }
    ~ProxyVariables()
    {
        for (size_t i = 0; i < mFormer.size(); ++i)
            Set(kNames[i], mFormer[i]);
    }
    void Choose(Chance& chance) const
    {
        for (const char* name : kNames) {
            const std::string value = chance.Word("||||proxy:80|http://anna:pw@proxy:81");
            Set(name, value.empty() ? std::nullopt : std::optional(value));
        }
    }

private:
    static constexpr const char* kNames[] = {"http_proxy", "https_proxy", "HTTPS_PROXY", "all_proxy",
                                             "ALL_PROXY",  "no_proxy",    "NO_PROXY"};
    static void Set(const char* name, const std::optional<std::string>& value)
    {
        value ? setenv(name, value->c_str(), 1) : unsetenv(name);
    }
    std::vector<std::optional<std::string>> mFormer;
};

TEST(RandomConnections, AskWebServers)
{
    const TestStage stage;
    const ProxyVariables variables;
    for (uint32_t seed = 1; seed <= 40; ++seed) {
        Chance chance(seed);
        std::string answer;
        WebServer server([&](const std::string&) { return answer; });
        const std::string place = server.Place();
        const auto without = [&](std::string text) { // the port differs from run to run
            for (size_t at; (at = text.find(place)) != text.npos;)
                text.replace(at, place.size(), "HERE");
            return text;
        };
        std::string story;
        size_t heard = 0;
        for (int i = 0; i < 8; ++i) {
            S_WebSettings settings{.proxy = u"DIRECT"};
            settings.sendsLogin = chance.OneIn(3);
            settings.user = chance.OneIn(2) ? u"anna" : u"";
            settings.password = chance.OneIn(2) ? u"pw" : u"";
            settings.timeout = chance.One({-1, 5000});
            settings.header.SetContentType(
                chance.Word("||text/plain|text/html FORCEASCII|a/b FORCEUNICODE|a/b FORCEUNICODE FORCEASCII").c_str());
            for (int lines = chance.UpTo(3); lines > 0; --lines)
                settings.header.lines.Add(
                    chance.Word("X-One: 1|Referer: me|Content-Length: 9|Transfer-Encoding: x|Accept: text/*").c_str());
            SetWebSettings(settings);
            const std::string status = chance.Word("200 OK|200 OK|200 OK|404 Not here|302 Found|500 Broken|401 Who?");
            const std::string page = chance.Word("||Hello|<html>A page</html>|Zero");
            answer = WebServer::Answer(
                status, page, chance.Word("||X-Two: 2\r\n|WWW-Authenticate: Basic realm=\"a\"\r\n|Location: /b\r\n"));
            const std::string path = chance.Word("/|/a b|/a?b=1#c|/long/path.txt");
            const std::string login = chance.OneIn(5) ? "user:pw@" : "";
            const std::string address =
                chance.OneIn(10) ? chance.Word("ftp://a/b|nothing||http:") : "http://" + login + place + path;
            const C_StringU url = C_StringA(address.c_str()).ToStringU();
            const C_StringA body = chance.Word("|note|a=1&b=2").c_str();
            const int kind = chance.UpTo(7);
            C_HTTP_Header own;
            if (chance.OneIn(2))
                own.lines.Add("X-One: own");
            if (chance.OneIn(3))
                own.contentType = "own/type";
            const bool isDone = kind == 0   ? ReadUrl(url, DocumentPart::Text)
                                : kind == 1 ? ReadUrl(url, DocumentPart::Bytes)
                                : kind == 4 ? ReadUrl(url, DocumentPart::Headers)
                                : kind == 2 ? UploadUrlText(url, body, chance.OneIn(2))
                                : kind == 3
                                    ? UploadUrlBlob(url, body, chance.OneIn(2))
                                    : ExecuteHttpRequest(url, chance.Word("|GET|POST|PUT|G T").c_str(), body, own);
            const S_WebResult& result = GetHttpState().result;
            story += std::to_string(kind) + (isDone ? " done " : " failed ") + std::to_string(result.status) + '\n' +
                     result.headers + std::string(result.body.begin(), result.body.end()) + '\n' +
                     result.errorText.GetText() + '\n' + server.GetHeard().substr(heard) + '\n';
            heard = server.GetHeard().size();
        }
        variables.Choose(chance);
        SetWebSettings({.proxy = sample::Text(chance.Word("|preconfig|DIRECT|[direct]|other:82"))});
        story += Narrow(DescribeProxySettings(chance.OneIn(3) ? u"PRECONFIG" : u""));
        ExpectOutcome(kOutcomes, "requests " + std::to_string(seed), without(story));
    }
    SetWebSettings({});
}

// --- Packages over HTTP ---------------------------------------------------------------------------------------------

// Collects the log of all HTTP connections, which stays open until the program ends.
std::string TakeHttpLog()
{
    static char* text = nullptr;
    static size_t size = 0, taken = 0;
    if (!text)
        g_HttpLog.Open(open_memstream(&text, &size));
    const std::string lines(text ? text + taken : "", size - taken);
    taken = size;
    return std::regex_replace(lines, std::regex("0x[0-9A-F]{8}"), "thread"); // its number differs
}

TEST(RandomConnections, TravelOverHttp)
{
    std::string told;
    const MessageHandler former = SetMessageHandler([&](HWND, const C_StringU& text, const C_StringU& caption, UINT) {
        told += "  told " + Narrow(caption) + ": " + Narrow(text) + '\n';
        return IDOK;
    });
    for (uint32_t seed = 1; seed <= 60; ++seed) {
        const TestStage stage;
        Chance chance(seed);
        TakeHttpLog();
        told.clear();
        std::string answer;
        WebServer server([&](const std::string&) { return answer; });
        const std::string port = server.Place("").substr(1);
        std::ostringstream story;
        AnyFrame frame(story);
        {
            AnyClient client(frame, chance, story);
            client.SetProtocolVersion(chance.One({100, 1021}));
            S_StartParameters& start = client.GetStartParameters();
            start.host = start.backupHost = u"localhost";
            start.port = chance.OneIn(4) ? 1 : std::stoi(port); // nobody listens at port 1
            start.backupPort = std::stoi(port);
            if (chance.OneIn(2))
                start.backupHost = u"";
            start.path = sample::Text(chance.Word("|/|/app"));
            start.login = sample::Text(chance.Word("||anna:pw@"));
            start.noProxy = true;
            start.forceHttp = chance.OneIn(2);
            start.identifyAsJava = chance.OneIn(6);
            start.identifyAsHtml = chance.OneIn(6);
            const auto prepare = [&](const char* pages) {
                const std::string status =
                    chance.Word("200 OK|200 OK|200 OK|200 OK|404 Not here|413 Too large|500 Broken");
                const std::string page = chance.OneIn(5)
                                             ? chance.Word("|<html>Welcome</html>|4711\n|" + std::string(150, 'x'))
                                             : chance.Word(pages);
                answer = WebServer::Answer(status, page, chance.Word("||X-Sock-Ver: 8\r\n|X-Sock-Ver: 1\r\n"));
            };
            const std::string places = "/srv/42\r\n|/7\r\n|" + port + "\r\n";
            C_HttpTransport transport(client);
            try {
                prepare(places.c_str());
                story << "opens " << transport.Open() << transport.IsConnected() << transport.HoldsSession() << '\n';
                for (int i = 0; i < 8 && transport.IsConnected(); ++i) {
                    if (chance.OneIn(5)) {
                        prepare(places.c_str());
                        story << "reopens " << transport.Reopen();
                    } else {
                        prepare("");
                        if (!chance.OneIn(4)) {
                            const std::vector<uint8_t> content = AnyBytes(chance, 50);
                            const std::vector<uint8_t> reply = MakeReply(chance, content, true);
                            answer = WebServer::Answer("200 OK", {reply.begin(), reply.end()});
                        }
                        const std::vector<uint8_t> records = AnyBytes(chance, 40);
                        S_OutgoingPackage package{.records = records};
                        if (chance.OneIn(2))
                            package.counter = i;
                        package.isHeartbeat = chance.OneIn(2);
                        story << "sends " << static_cast<int>(transport.Send(package));
                        const I_Transport::S_Received received = transport.Receive(true);
                        story << " gets " << received.size << ' ' << received.counter << ' ' << received.serverEnded;
                    }
                    story << ' ' << client.GetFeState() << ' ' << client.miLastError << ' ' << client.miLastHttpError
                          << '\n';
                }
            } catch (const platform::ProcessEnded& end) {
                story << "ends with " << end.exitCode << '\n';
            }
            frame.SetCommunicator(nullptr);
        }
        const std::string whole = story.str() + told + server.GetHeard() + TakeHttpLog();
        ExpectOutcome(kOutcomes, "http " + std::to_string(seed), std::regex_replace(whole, std::regex(port), "PORT"));
    }
    SetMessageHandler(former);
}

} // namespace random_connections
