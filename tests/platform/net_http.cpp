// Requests to a small web server, and how its answers are read.
#include "platform/net/http.h"

#include <gtest/gtest.h>

#include <arpa/inet.h>
#include <atomic>
#include <cstring>
#include <map>
#include <poll.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

using namespace platform;

namespace {

// Answers each path with fixed bytes. The connection is kept after an answer with a length.
class WebServer
{
public:
    static constexpr const char* kHangsUp = "nothing, and the connection ends";
    static constexpr char kPause = '\a';
    using Answers = std::map<std::string, std::string>;
    explicit WebServer(Answers answers)
        : mAnswers(std::move(answers))
    {
        mListener = socket(AF_INET, SOCK_STREAM, 0);
        sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
        socklen_t size = sizeof address;
        bind(mListener, reinterpret_cast<sockaddr*>(&address), size);
        listen(mListener, 5);
        getsockname(mListener, reinterpret_cast<sockaddr*>(&address), &size);
        mUrl = "http://127.0.0.1:" + std::to_string(ntohs(address.sin_port));
        mThread = std::thread([this] { Serve(); });
    }
    ~WebServer()
    {
        mbStops = true;
        shutdown(mListener, SHUT_RDWR);
        mThread.join();
        close(mListener);
    }

    std::string Url(const std::string& path) const { return mUrl + path; }
    std::string TakeRequest() { return std::exchange(mRequest, {}); }
    int Connections() const { return mConnections; }
    int Requests() const { return mRequests; }

private:
    void Serve()
    {
        int connection;
        while ((connection = accept(mListener, nullptr, nullptr)) >= 0) {
            ++mConnections;
            while (ServeOne(connection)) {
            }
            close(connection);
        }
    }

    // True when another client is waiting: then a silent connection is closed.
    bool HasCaller() const
    {
        pollfd caller{mListener, POLLIN, 0};
        return poll(&caller, 1, 0) > 0;
    }

    bool ServeOne(int connection)
    {
        std::string request;
        size_t wanted = std::string::npos;
        while (request.size() < wanted) {
            timeval patience{0, 20000};
            setsockopt(connection, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
            char bytes[4096];
            const ssize_t count = recv(connection, bytes, sizeof bytes, 0);
            if (count == 0 || (count < 0 && (mbStops || HasCaller())))
                return false;
            request.append(bytes, count > 0 ? static_cast<size_t>(count) : 0);
            const size_t head = request.find("\r\n\r\n");
            if (head == std::string::npos)
                continue;
            const size_t length = request.find("Content-Length: ");
            wanted = head + 4 + (length < head ? std::stoul(request.substr(length + 16)) : 0);
        }
        mRequest = request;
        ++mRequests;
        const size_t path = request.find(' ') + 1;
        const std::string& answer = mAnswers[request.substr(path, request.find(' ', path) - path)];
        if (answer == kHangsUp)
            return false;
        for (const char byte : answer) {
            if (byte == kPause)
                std::this_thread::sleep_for(std::chrono::milliseconds(100));
            else
                send(connection, &byte, 1, MSG_NOSIGNAL);
        }
        // After an empty answer the connection stays open until the client closes it.
        return answer.empty() ||
               (answer.find("Length") != std::string::npos && answer.find("close") == std::string::npos);
    }

    Answers mAnswers;
    std::string mUrl;
    std::string mRequest;
    int mListener;
    std::atomic<int> mConnections{0};
    std::atomic<int> mRequests{0};
    std::atomic<bool> mbStops{false};
    std::thread mThread;
};

std::string BodyText(const std::vector<uint8_t>& body)
{
    return {body.begin(), body.end()};
}

} // namespace

TEST(Http, AnAnswerThatIsTooLargeIsRefusedAsSuch)
{
    WebServer server(WebServer::Answers{{"/", "HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\nhello"}});
    for (const size_t largest : {4, 5}) {
        HttpSettings settings;
        settings.largestBody = largest;
        HttpSession session(settings);
        HttpAnswer answer;
        const bool isAnswered = session.Send({.url = server.Url("/")}, answer);
        EXPECT_EQ(isAnswered ? 0 : GetLastError(), largest < 5 ? ERROR_MORE_DATA : 0);
    }
}

TEST(Http, ASlowAnswerIsTakenAsLongAsSomethingComes)
{
    const std::string pieces = "a\a\a\a\ab\a\a\a\ac\a\a\a\ad";
    WebServer server(WebServer::Answers{{"/", "HTTP/1.1 200 OK\r\nContent-Length: 4\r\n\r\n" + pieces}});
    HttpSettings settings;
    settings.receiveTimeout = 1000;
    HttpAnswer answer;
    EXPECT_TRUE(HttpSession(settings).Send({.url = server.Url("/")}, answer)) << GetLastError();
    EXPECT_EQ(BodyText(answer.body), "abcd");
}

TEST(Http, EachAnswerIsReturnedUnchanged)
{
    const std::string head = "HTTP/1.1 ";
    WebServer server({
        {"/plain", head + "200 OK\r\nContent-Length: 5\r\nX-Sock-Ver: 8\r\n\r\nhello"},
        {"/moved", head + "302 Found\r\nLocation: /plain\r\nContent-Length: 0\r\n\r\n"},
        {"/missing", head + "404 Not Found\r\nContent-Length: 4\r\n\r\ngone"},
        {"/open", head + "200 OK\r\n\r\nuntil the end"},
        {"/broken", head + "200 OK\r\nContent-Length: 50\r\nConnection: close\r\n\r\nhalf"},
        {"/cut", head + "200 OK\r\nContent-Le"},
        {"/silent", ""},
    });
    const struct
    {
        const char* path;
        DWORD error;
        int status;
        const char* body;
    } cases[] = {
        {"/plain", 0, 200, "hello"},
        {"/moved", 0, 302, ""},
        {"/missing", 0, 404, "gone"},
        {"/open", 0, 200, "until the end"},
        {"/broken", ERROR_INTERNET_CONNECTION_ABORTED, 0, "half"},
        {"/cut", ERROR_INTERNET_CONNECTION_ABORTED, 0, ""},
        {"/silent", ERROR_INTERNET_OPERATION_CANCELLED, 0, ""},
    };
    HttpSession session;
    for (const auto& c : cases) {
        HttpRequest request{.url = server.Url(c.path)};
        request.keepWaiting = [](DWORD milliseconds) { return milliseconds < 300; };
        HttpAnswer answer;
        const bool answered = session.Send(request, answer);
        EXPECT_EQ(answered ? 0 : GetLastError(), c.error) << c.path;
        EXPECT_EQ(answer.status, c.status) << c.path;
        EXPECT_EQ(BodyText(answer.body), c.body) << c.path;
    }
    EXPECT_EQ(server.Connections(), 4); // connections are reused unless the server closes them
}

TEST(Http, ARequestThatMayHaveArrivedIsNotRepeated)
{
    WebServer server({{"/plain", "HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n"}, {"/order", WebServer::kHangsUp}});
    HttpSession session;
    HttpAnswer answer;
    EXPECT_TRUE(session.Send({.url = server.Url("/plain")}, answer));
    const std::vector<uint8_t> order(100, 'x');
    EXPECT_FALSE(session.Send({.method = "POST", .url = server.Url("/order"), .body = order}, answer));
    EXPECT_EQ(GetLastError(), ERROR_INTERNET_FORCE_RETRY);
    EXPECT_EQ(server.Requests(), 2);
    EXPECT_TRUE(session.Send({.url = server.Url("/plain")}, answer));
    EXPECT_FALSE(session.SendOrRepeat({.method = "POST", .url = server.Url("/order"), .body = order}, answer));
    EXPECT_EQ(GetLastError(), ERROR_INTERNET_CONNECTION_ABORTED) << "of the new connection";
    EXPECT_EQ(server.Requests(), 5);
    EXPECT_TRUE(session.Send({.url = server.Url("/plain")}, answer));
    EXPECT_FALSE(session.SendOrRepeat(
        {.method = "POST", .url = server.Url("/order"), .body = order, .takesNewConnection = true}, answer));
    EXPECT_EQ(server.Requests(), 7);
}

// Proxies may close a connection at any time, unless they announce that it is kept. A request with a body is only sent
// over a connection that is sure to exist.
TEST(Http, BodiesAreSentToProxiesOnlyOverKeptConnections)
{
    const std::string head = "HTTP/1.1 200 OK\r\nContent-Length: 0\r\n";
    WebServer proxy(
        {{"http://shop/quiet", head + "\r\n"}, {"http://shop/kept", head + "Connection: Keep-Alive\r\n\r\n"}});
    HttpSession session({.proxyUse = HttpSettings::Proxy::Given, .proxy = proxy.Url("").substr(7)});
    const std::vector<uint8_t> order(100, 'x');
    for (const auto& [url, connections] :
         {std::pair{"http://shop/quiet", 1}, {"http://shop/kept", 2}, {"http://shop/kept", 2}}) {
        HttpAnswer answer;
        EXPECT_TRUE(session.Send({.method = "POST", .url = url, .body = order}, answer)) << url;
        EXPECT_EQ(proxy.Connections(), connections) << url;
    }
}

TEST(Http, RequestsHaveExactlyTheGivenHeaders)
{
    WebServer server(WebServer::Answers{{"/in?a=b%20c", "HTTP/1.1 200 OK\r\nContent-Length: 2\r\nX-A:  b \r\n\r\nok"}});
    HttpSession session({.userAgent = "Agent/1", .proxyUse = HttpSettings::Proxy::None});
    const std::string body(100'000, 'x');
    HttpRequest request{.method = "POST", .url = server.Url("/in?a=b c")};
    request.body = {reinterpret_cast<const uint8_t*>(body.data()), body.size()};
    request.headers.Add("X-Kind: one");
    request.headers.AddIfNew("x-kind: two");
    request.headers.Replace("X-KIND: three\r\nX-Forged: yes");
    HttpAnswer answer;
    ASSERT_TRUE(session.Send(request, answer)) << GetLastError();
    EXPECT_EQ(answer.GetHeader("x-a"), "b ");
    const std::string host = server.Url("").substr(7);
    EXPECT_EQ(server.TakeRequest(),
              "POST /in?a=b%20c HTTP/1.1\r\nHost: " + host +
                  "\r\nUser-Agent: Agent/1\r\nX-KIND: threeX-Forged: yes\r\nContent-Length: 100000\r\n\r\n" + body);
}

TEST(Http, TheReceiverCanStopTheTransfer)
{
    const std::string head = "HTTP/1.1 200 OK\r\nContent-Length: ";
    WebServer server({{"/whole", head + "5\r\n\r\nhello"}, {"/endless", head + "50\r\n\r\nhello"}});
    HttpSession session;
    const struct
    {
        const char* path;
        int connections;
    } cases[] = {{"/whole", 1}, {"/endless", 1}, {"/whole", 2}};
    for (const auto& c : cases) {
        std::string text;
        HttpRequest request{.url = server.Url(c.path)};
        request.takeBody = [&](std::span<const uint8_t> bytes) {
            text.append(bytes.begin(), bytes.end());
            return text.size() < 5;
        };
        HttpAnswer answer;
        EXPECT_TRUE(session.Send(request, answer)) << c.path;
        EXPECT_EQ(text, "hello");
        EXPECT_EQ(server.Connections(), c.connections) << c.path;
    }
}

TEST(Http, AddressesAndFailures)
{
    const std::optional<HttpAddress> address = CrackHttpUrl("https://host.example/a b?c");
    ASSERT_TRUE(address);
    EXPECT_TRUE(address->secure);
    EXPECT_EQ(address->host, "host.example");
    EXPECT_EQ(address->port, 443);
    EXPECT_EQ(address->path, "/a%20b?c");

    EXPECT_EQ(CrackHttpUrl("http://me:secret@[::1]:81/")->host, "[::1]");

    const struct
    {
        const char* url;
        DWORD error;
    } cases[] = {
        {"ftp://127.0.0.1/", ERROR_INTERNET_UNRECOGNIZED_SCHEME},
        {"http://", ERROR_INTERNET_INVALID_URL},
        {"http://127.0.0.1:1/", ERROR_INTERNET_CANNOT_CONNECT},
        {"http://nobody.invalid/", ERROR_INTERNET_NAME_NOT_RESOLVED},
    };
    HttpSession session;
    for (const auto& c : cases) {
        HttpAnswer answer;
        EXPECT_FALSE(session.Send({.url = c.url}, answer)) << c.url;
        EXPECT_EQ(GetLastError(), c.error) << c.url;
    }
}
