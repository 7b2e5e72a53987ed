// The connection to the runtime over HTTP, with proxies and foreign servers on the way.

#include "comm/http_transport.h"
#include "base/process/message_box.h"
#include "comm/start_parameters.h"
#include "comm/testing/frame.h"
#include "tests/control/web_server.h"

#include "platform/dialog/message_box.h"
#include "platform/testing/answers.h"
#include "platform/testing/screen.h"

#include <gmock/gmock.h>

using namespace client;

namespace {

// Runs the HTTP transport against small web servers, whose handlers play proxies, redirectors and
// foreign pages. Opening asks a redirector, whose answer names the place for packages; sending
// then posts packages there, and five zero bytes are answer enough for the sending to succeed.
// Some tests change what a handler answers between two calls, and the values they change are
// atomic. Hosts, ports and proxy have to be in the start parameters before Open, and Reopen asks
// for the place once more.
struct TransportClient : TestClient
{
    TransportClient() { SetProtocolVersion(1021); }
};

} // namespace

TEST(HttpTransport, LogsInToTheProxyWithDigests)
{
    TestStage stage;
    std::atomic<char> hour = '1'; // the proxy's nonce: a login is only valid for the current one
    WebServer proxy([&](const std::string& request) {
        const std::string nonce = std::string("nonce=\"") + hour.load() + "\"";
        // A request is let through when it names anna and carries the current nonce. Any other
        // gets a 407 with that nonce, which the transport has to use for its next try.
        if (request.find("Proxy-Authorization: Digest username=\"anna\"") == request.npos ||
            request.find(nonce) == request.npos)
            return WebServer::Answer("407 Who?", "",
                                     "Proxy-Authenticate: Digest realm=\"a\", stale=true, " + nonce + "\r\n");
        // Asking for the place has an empty body and gets the package port, 4711; a request with a
        // body is a package.
        const bool isPackage = request.find("Content-Length: 0\r\n") == request.npos;
        return WebServer::Answer("200 OK", isPackage ? std::string(5, '\0') : "4711\r\n");
    });
    // One answer is prepared for the login dialog. After the nonce has changed, the transport has
    // to log in again with the name and password typed here.
    Answers().Dialog([](HWND) { Screen().Type(u"anna").Key(VK_TAB).Type(u"secret").Key(VK_RETURN); });
    TransportClient client;
    client.GetStartParameters().host = u"far.example";
    client.GetStartParameters().port = 80;
    client.GetStartParameters().proxy = C_StringA(proxy.Place().c_str()).ToStringU();
    C_HttpTransport transport(client);
    EXPECT_TRUE(transport.Open());
    EXPECT_EQ(transport.GetPackagePort(), 4711);
    hour = '2';
    EXPECT_EQ(transport.Send({.records = std::vector<uint8_t>(20)}), I_Transport::Sent::Yes);
}

// The two wrong answers are the login page of a foreign network, and the empty page of a proxy whose server has gone.
TEST(HttpTransport, AnUnexpectedPageIsABreakdownNotTheEndOfTheSession)
{
    TestStage stage;
    std::atomic<const char*> page = "/srv/42\r\n";
    std::atomic<const char*> status = "200 OK";
    WebServer server([&](const std::string&) { return WebServer::Answer(status.load(), page.load()); });
    TransportClient client;
    client.GetStartParameters().host = u"localhost";
    // Place("") gives the port behind one leading character, which substr takes off before the
    // number is read.
    client.GetStartParameters().port = std::stoi(server.Place("").substr(1));
    client.GetStartParameters().noProxy = true;
    C_HttpTransport transport(client);
    ASSERT_TRUE(transport.Open());
    EXPECT_EQ(server.CountConnections(), 1);
    status = "404 Not Found";
    EXPECT_EQ(transport.Send({.records = std::vector<uint8_t>(20), .counter = 1}), I_Transport::Sent::No);
    // A package with a counter goes over the connection that Open made. The next one has no
    // counter and gets a new connection, so the count rises to 2.
    EXPECT_EQ(server.CountConnections(), 1);
    EXPECT_EQ(transport.Send({.records = std::vector<uint8_t>(20)}), I_Transport::Sent::No);
    EXPECT_EQ(client.miLastError, 404);
    EXPECT_EQ(server.CountConnections(), 2) << "a server that knows no counters must not get a package twice";
    status = "200 OK";
    // An empty page with status 200 is no reply either: the sending fails and the connection
    // counts as broken.
    page = "";
    EXPECT_EQ(transport.Send({.records = std::vector<uint8_t>(20)}), I_Transport::Sent::No);
    EXPECT_EQ(client.GetFeState(), TransportClient::kBroken);
    page = "<html>Welcome</html>";
    EXPECT_FALSE(transport.Reopen());
    page = "/srv/42\r\n";
    EXPECT_TRUE(transport.Reopen());
}

TEST(HttpTransport, PackagesGoWhereTheRedirectorSays)
{
    TestStage stage;
    // Without the version header, the answer is appended to the start path /app. With version 8 it
    // becomes the CSID of a query on /app, and with version 1 it replaces the path altogether.
    const struct
    {
        const char *version, *where, *package; // of the header X-Sock-Ver; the answer; the request for a package
    } cases[] = {{"", "/srv/42\r\n", "POST /app/srv/42 "},
                 {"X-Sock-Ver: 8\r\n", "/42\r\n", "POST /app?CSID=42 "},
                 {"X-Sock-Ver: 1\r\n", "/srv/42\r\n", "POST /srv/42 "}};
    for (const auto& [version, where, package] : cases) {
        WebServer server([&](const std::string& request) {
            // The blank and HTTP behind /app mark the request to the redirector; the packages have
            // more behind /app, or another path.
            return WebServer::Answer("200 OK", request.starts_with("POST /app HTTP") ? where : std::string(5, '\0'),
                                     version);
        });
        TransportClient client;
        S_StartParameters& start = client.GetStartParameters();
        // The first host is not there, so the other one is taken.
        start.host = u"127.0.0.2";
        start.port = 1;
        start.backupHost = u"localhost";
        start.backupPort = std::stoi(server.Place("").substr(1));
        start.backupPath = u"/app";
        start.noProxy = start.identifyAsIos = true;
        C_HttpTransport transport(client);
        ASSERT_TRUE(transport.Open()) << version;
        EXPECT_EQ(transport.Send({.records = std::vector<uint8_t>(20)}), I_Transport::Sent::Yes);
        EXPECT_NE(server.GetHeard().find(package), std::string::npos) << server.GetHeard();
        EXPECT_NE(server.GetHeard().find("User-Agent: Quarn iClient/"), std::string::npos);
        EXPECT_EQ(server.GetHeard().find("127.0.0.2"), std::string::npos) << "packages go to the host that answered";
    }
}

TEST(HttpTransport, PackagesGoToTheFirstHostAgainWhenItIsBack)
{
    TestStage stage;
    std::atomic<const char*> page = "<html>Closed</html>";
    const auto serve = [](const std::string& request, const char* where) {
        return WebServer::Answer("200 OK", request.starts_with("POST /srv/") ? std::string(5, '\0') : where);
    };
    WebServer first([&](const std::string& request) { return serve(request, page); });
    WebServer other([&](const std::string& request) { return serve(request, "/srv/7\r\n"); });
    TransportClient client;
    S_StartParameters& start = client.GetStartParameters();
    // The two servers are reached under different names, so that the Host line shows which of them
    // the transport meant.
    start.host = u"localhost";
    start.port = std::stoi(first.Place("").substr(1));
    start.backupHost = u"127.0.0.1";
    start.backupPort = std::stoi(other.Place("").substr(1));
    start.noProxy = true;
    C_HttpTransport transport(client);
    // The first host answers with a page that is no place for packages, so Open goes on to the
    // backup host.
    ASSERT_TRUE(transport.Open());
    EXPECT_EQ(transport.Send({.records = std::vector<uint8_t>(20)}), I_Transport::Sent::Yes);
    EXPECT_THAT(other.GetHeard(), testing::HasSubstr("POST /srv/7 "));
    page = "/srv/42\r\n";
    ASSERT_TRUE(transport.Reopen());
    EXPECT_EQ(transport.Send({.records = std::vector<uint8_t>(20)}), I_Transport::Sent::Yes);
    EXPECT_THAT(first.GetHeard(), testing::ContainsRegex("POST /srv/42 [^\r]*\r\nHost: localhost:"));
}

TEST(HttpTransport, OnlyHeartbeatsLostInARowAreABreakdown)
{
    TestStage stage;
    std::atomic<bool> isLost = false;
    WebServer server([&](const std::string& request) {
        const std::string reply(isLost ? 0 : 5, '\0');
        return WebServer::Answer("200 OK", request.starts_with("POST /srv/42 ") ? reply : "/srv/42\r\n");
    });
    TransportClient client;
    client.GetStartParameters().host = u"localhost";
    client.GetStartParameters().port = std::stoi(server.Place("").substr(1));
    client.GetStartParameters().noProxy = true;
    C_HttpTransport transport(client);
    ASSERT_TRUE(transport.Open());
    const auto beat = [&](int times) {
        for (; times > 0; --times)
            transport.Send({.records = std::vector<uint8_t>(20), .counter = 1, .isHeartbeat = true});
        return client.GetFeState();
    };
    // Nine lost heartbeats are borne, and nine answered ones set the count back to zero. After
    // nine more lost ones, 18 in all, the connection still holds; the tenth in a row breaks it.
    for (const bool lost : {true, false, true}) {
        isLost = lost;
        EXPECT_EQ(beat(9), TransportClient::kConnected);
    }
    EXPECT_EQ(beat(1), TransportClient::kBroken);
}

TEST(HttpTransport, TheUserIsToldWhyTheProgramCannotBegin)
{
    TestStage stage;
    std::string told;
    const MessageHandler former = SetMessageHandler([&](HWND, const C_StringU& text, const C_StringU&, UINT) {
        told = text.ToStringA().GetText();
        return IDOK;
    });
    const struct
    {
        const char *status, *page;
        const char* reason;
    } cases[] = {{"503 Closed for today", "", "503 Closed for today"},
                 {"200 OK", "<html>Welcome to our hotel</html>", "<html>Welcome to our hotel</html>"}};
    for (const auto& [status, page, reason] : cases) {
        WebServer server([&](const std::string&) { return WebServer::Answer(status, page); });
        TransportClient client;
        client.GetStartParameters().host = u"localhost";
        client.GetStartParameters().port = std::stoi(server.Place("").substr(1));
        client.GetStartParameters().noProxy = true;
        C_HttpTransport transport(client);
        // A server that answers with something else ends the program: the message shows its status
        // or page, and Open throws.
        EXPECT_THROW(transport.Open(), platform::ProcessEnded) << status;
        EXPECT_THAT(told, testing::HasSubstr(reason));
    }
    // Nobody is there at all.
    TransportClient client;
    client.GetStartParameters().host = u"localhost";
    client.GetStartParameters().port = 1;
    // With nobody at the port, Open returns false instead of ending the program, and the message
    // names the host.
    client.GetStartParameters().noProxy = client.GetStartParameters().forceHttp = true;
    C_HttpTransport transport(client);
    EXPECT_FALSE(transport.Open());
    EXPECT_THAT(told, testing::HasSubstr("localhost"));
    // The handler writes into told, which ends with this test, so it must not stay installed.
    SetMessageHandler(former);
}
