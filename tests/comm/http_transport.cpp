// The connection to the runtime over HTTP, with proxies and foreign servers on the way.

#include "comm/http_transport.h"
#include "comm/start_parameters.h"
#include "comm/testing/frame.h"
#include "tests/control/web_server.h"

#include "platform/testing/answers.h"
#include "platform/testing/screen.h"

#include <gtest/gtest.h>

using namespace client;

namespace {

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
        if (request.find("Proxy-Authorization: Digest username=\"anna\"") == request.npos ||
            request.find(nonce) == request.npos)
            return WebServer::Answer("407 Who?", "",
                                     "Proxy-Authenticate: Digest realm=\"a\", stale=true, " + nonce + "\r\n");
        const bool isPackage = request.find("Content-Length: 0\r\n") == request.npos;
        return WebServer::Answer("200 OK", isPackage ? std::string(5, '\0') : "4711\r\n");
    });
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
    client.GetStartParameters().port = std::stoi(server.Place("").substr(1));
    client.GetStartParameters().noProxy = true;
    C_HttpTransport transport(client);
    ASSERT_TRUE(transport.Open());
    EXPECT_EQ(server.CountConnections(), 1);
    status = "404 Not Found";
    EXPECT_EQ(transport.Send({.records = std::vector<uint8_t>(20), .counter = 1}), I_Transport::Sent::No);
    EXPECT_EQ(server.CountConnections(), 1);
    EXPECT_EQ(transport.Send({.records = std::vector<uint8_t>(20)}), I_Transport::Sent::No);
    EXPECT_EQ(client.miLastError, 404);
    EXPECT_EQ(server.CountConnections(), 2) << "a server that knows no counters must not get a package twice";
    status = "200 OK";
    page = "";
    EXPECT_EQ(transport.Send({.records = std::vector<uint8_t>(20)}), I_Transport::Sent::No);
    EXPECT_EQ(client.GetFeState(), TransportClient::kBroken);
    page = "<html>Welcome</html>";
    EXPECT_FALSE(transport.Reopen());
    page = "/srv/42\r\n";
    EXPECT_TRUE(transport.Reopen());
}
