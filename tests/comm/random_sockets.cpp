// Random servers at the other end of a socket: how connections begin, what they carry, and how they end. What comes of
// them must be the same as in an earlier run.

#include "tests/comm/random_exchange.h"

#include "base/process/message_box.h"
#include "base/records/archived_values.h"
#include "comm/socket_transport.h"
#include "comm/start_parameters.h"
#include "sample/record.h"

#include <gtest/gtest.h>

#include <poll.h>

using namespace client;

namespace random_connections {

// Needs no thread: the system keeps a connection until it is accepted, and bytes until they are read.
class SocketServer
{
public:
    // Closes the listener only; the accepted connections are closed by Hear.
    ~SocketServer() { CloseSocket(mListener); }
    int32_t GetPort() const { return SocketPort(mListener); }

    // Answers what the client will ask on its new connection, and sends nothing more.
    void Answer(std::span<const uint8_t> replies)
    {
        pollfd entry{mListener, POLLIN, 0};
        // Waits without limit, so a client must have connected, or be about to; otherwise the test
        // hangs here.
        poll(&entry, 1, -1);
        mConnections.push_back(AcceptSocket(mListener));
        SendSocket(mConnections.back(), replies);
        // Ends the sending side only. The client finds the end after the last reply, while Hear
        // can still read what the client sent.
        ShutdownSocket(mConnections.back());
    }
    // Returns all that came over each connection. The client must have closed them.
    std::string Hear()
    {
        std::string story;
        // Taking the list out leaves it empty, so another call does not touch sockets that are
        // closed already.
        for (const SOCKET connection : std::exchange(mConnections, {})) {
            std::vector<uint8_t> heard;
            uint8_t bytes[4096];
            // The wait has no limit, but a close by the client wakes it as well; the count is then
            // zero or less and ends the loop. Longer data arrives in several rounds of at most
            // 4096 bytes.
            for (pollfd entry{connection, POLLIN, 0}; poll(&entry, 1, -1) > 0;) {
                const int count = ReceiveSocket(connection, bytes);
                if (count <= 0)
                    break;
                heard.insert(heard.end(), bytes, bytes + count);
            }
            CloseSocket(connection);
            story += "server heard " + Hex(heard) + '\n';
        }
        return story;
    }

private:
    // Port 0 lets the system choose a free port, so runs side by side do not collide. GetPort asks
    // for the choice afterwards.
    const SOCKET mListener = ListenSocket(0);
    std::vector<SOCKET> mConnections;
};

// Both tests below use it. Main and backup address are spoiled independently, so a client may get
// through at once, only by the backup, or not at all, as with port 1 and no backup host.
void SetStartParameters(S_StartParameters& start, Chance& chance, int32_t port)
{
    start.host = sample::Text(chance.Word("localhost|127.0.0.1"));
    start.port = chance.OneIn(3) ? 1 : port; // nobody listens at port 1
    start.backupHost = chance.OneIn(2) ? u"localhost" : u"";
    start.backupPort = chance.OneIn(4) ? 1 : port;
    start.rseVersion = static_cast<uint32_t>(chance.One({0, 0x10030000}));
    start.forceAppHost = sample::Text(chance.Word("|app|app/one/x"));
    start.noRestart = chance.OneIn(3);
}

// Puts the error of a close into the story at the point where it happens, between the sends and
// gets around it.
class NotingListener : public I_EventSocketListener
{
public:
    explicit NotingListener(std::ostringstream& story)
        : mStory(story)
    {
    }
    void OnClose(uint32_t error) override { mStory << "  closed " << error << '\n'; }

private:
    std::ostringstream& mStory;
};

void SendPackages(C_SocketTransport& transport, Chance& chance, bool hasCounter, std::ostringstream& story)
{
    // Sends one to four packages and counts down to 0: a draw of 3 gives the counters 3, 2, 1 and
    // 0.
    for (int i = chance.UpTo(4); i >= 0; --i) {
        // The longer choice can exceed the 4096 bytes that the server reads at once.
        const std::vector<uint8_t> records = AnyBytes(chance, chance.One({size_t{40}, size_t{9000}}));
        const std::string prefix = chance.Word("||RCNTname\ntoken\n");
        S_OutgoingPackage package{.records = records, .prefix = prefix.c_str()};
        // Otherwise the counter stays unset, which differs from a counter of 0.
        if (hasCounter)
            package.counter = i;
        story << "sends " << static_cast<int>(transport.Send(package)) << '\n';
    }
}

// Some are spoiled. At last, the session may end, or the server may be full.
std::vector<uint8_t> MakeReplies(Chance& chance, bool hasCounter)
{
    std::vector<uint8_t> replies;
    // At least one reply is made, and at most six.
    for (int i = chance.UpTo(6); i >= 0; --i) {
        // The content is a temporary that lives until the end of this statement, long enough for
        // the span through which MakeReply sees it.
        const std::vector<uint8_t> reply = MakeReply(chance, AnyBytes(chance, 60), hasCounter);
        replies.insert(replies.end(), reply.begin(), reply.end());
    }
    if (chance.OneIn(3)) {
        // Either number follows a byte 0, where a usual reply of kind 0 has the length of its
        // body.
        constexpr int32_t kEnd = 0, kFull = 0x4C4C5546;
        replies.push_back(0);
        Append(replies, chance.One({kEnd, kFull}));
    }
    return replies;
}

// Plays one seed from opening to closing and returns the client's side followed by the server's.
// The same seed must give the same text, so nothing that differs between runs, such as the port,
// may be written to the story.
std::string CarryPackages(uint32_t seed)
{
    Chance chance(seed);
    std::ostringstream story;
    NotingListener listener(story);
    SocketServer server;
    S_StartParameters start;
    SetStartParameters(start, chance, server.GetPort());
    C_RC4Crypt cipher;
    // Half of the runs go without a session key.
    if (chance.OneIn(2))
        cipher.SetSessionKey(sample::WrapSessionKey("key").c_str());
    {
        // The block ends the transport before Hear is called, which waits without limit for the
        // client to close its connections.
        C_SocketTransport transport(listener, cipher, start);
        // Opens once and reopens up to twice; a failure ends the run early, and then fewer
        // connections are left to hear.
        for (int connection = 0; connection < 3; ++connection) {
            const bool stands = connection == 0 ? transport.Open() : transport.Reopen();
            story << "opens " << stands << transport.IsConnected() << ' ' << transport.GetError() << '\n';
            if (!stands)
                break;
            // Drawn once for each connection and handed to sender, server and receiver alike, so
            // that they agree on whether packages begin with a counter.
            const bool hasCounter = chance.OneIn(2);
            transport.SendIdentity(chance.OneIn(2));
            SendPackages(transport, chance, hasCounter, story);
            // The packages are sent before the server accepts. This must come before the loop
            // below, which would otherwise wait for replies that nobody has sent.
            server.Answer(MakeReplies(chance, hasCounter));
            // Reads on past spoiled replies until the transport gives up the connection or finds
            // its end.
            while (transport.IsConnected()) {
                const I_Transport::S_Received received = transport.Receive(hasCounter);
                story << "gets " << received.size << ' ' << received.counter << ' ' << received.bytesOnWire << ' '
                      << received.serverEnded << ' ' << Hex(received.package.GetBytes()) << '\n';
            }
        }
    }
    return story.str() + server.Hear();
}

TEST(RandomSockets, CarryPackages)
{
    setenv("DESKFRONT_CHANNEL_KEY", "shared", 1); // other tests set it, too
    const TestStage stage;
    // Each seed has an entry of its own, so a difference points to the one run that shows it.
    for (uint32_t seed = 1; seed <= 80; ++seed)
        ExpectOutcome(kOutcomes, "sockets " + std::to_string(seed), CarryPackages(seed));
}

// The whole way from the start parameters to the server's first package, or to what the user is told.
std::string BeginSession(uint32_t seed, std::ostringstream& story)
{
    Chance chance(seed);
    SocketServer server;
    AnyFrame frame(story);
    // Kept because the flag is global: what one session leaves in it would otherwise reach the
    // next seed.
    const bool wasHtml5 = g_Html5Emulation;
    bool stands = false;
    {
        // As in CarryPackages, the block makes the client end before the server listens to the
        // closed connection.
        AnyClient client(frame, chance, story);
        S_StartParameters& start = client.GetStartParameters();
        SetStartParameters(start, chance, server.GetPort());
        start.tokenText = u"kif\nOrder";
        start.heartbeatDelay = chance.One({S_StartParameters::kDefaultHeartbeat, 50, 5000});
        (chance.OneIn(2)   ? start.identifyAsJava // the user's name and system differ from machine to machine
         : chance.OneIn(2) ? start.identifyAsHtml
         : chance.OneIn(2) ? start.identifyAsHtml5
                           : start.identifyAsIos) = true;
        client.GetServerIdentity().sessionName = "name";
        client.GetServerIdentity().rpcName = chance.OneIn(3) ? "rpc" : "";
        client.mbRecordsFailures = chance.OneIn(4);
        frame.SetClosing(chance.OneIn(6));
        // An end of the process arrives as an exception here. It becomes a line of the story,
        // stands remains false, and the state below is written all the same.
        try {
            stands = client.Connect({});
        } catch (const platform::ProcessEnded& end) {
            story << "ends with " << end.exitCode << '\n';
        }
        story << "connects " << stands << ' ' << client.GetHeartbeatInterval() << ' ' << client.miLastError << ' '
              << client.GetFeState() << g_Html5Emulation << '\n';
        // Without a connection, Answer would wait forever. The empty reply merely ends the
        // server's side.
        if (stands)
            server.Answer({});
        // The frame outlives the client, so it has to forget it before the block ends.
        frame.SetCommunicator(nullptr);
    }
    g_Html5Emulation = wasHtml5;
    story << server.Hear();
    return story.str();
}

TEST(RandomSockets, BeginSessions)
{
    std::ostringstream story;
    // Writes to the same stream as the session, so messages appear between the steps that caused
    // them. Returning at once spares the run a box that waits for a user.
    const MessageHandler former = SetMessageHandler([&](HWND, const C_StringU& text, const C_StringU& caption, UINT) {
        story << "  told " << Narrow(caption) << ": " << Narrow(text) << '\n';
        return 1;
    });
    for (uint32_t seed = 1; seed <= 60; ++seed) {
        const TestStage stage(true);
        // Without this, each outcome would contain those of the seeds before it.
        story.str({});
        ExpectOutcome(kOutcomes, "begins " + std::to_string(seed), BeginSession(seed, story));
    }
    // The handler refers to the local stream and must not stay installed after the test.
    SetMessageHandler(former);
}

} // namespace random_connections
