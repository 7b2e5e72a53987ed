// The server's name has several addresses, and the first machine is switched off.
#include "comm/event_socket.h"

#include "platform/net/http.h"

#include <gtest/gtest.h>

#include <arpa/inet.h>
#include <dlfcn.h>
#include <netdb.h>
#include <string_view>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

using namespace client;

namespace {

constexpr const char *kOff = "127.0.0.2", *kOn = "127.0.0.1";

sockaddr_in AddressOf(const char* digits, uint16_t port)
{
    sockaddr_in address{AF_INET, htons(port), {}, {}};
    inet_pton(AF_INET, digits, &address.sin_addr);
    return address;
}

} // namespace

// Replaces the system's function, also for libcurl.
extern "C" int getaddrinfo(const char* name, const char* service, const addrinfo* wish, addrinfo** result)
{
    static const auto real = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    if (!name || std::string_view(name) != "two-machines.test")
        return real(name, service, wish, result);
    const int failure = real(kOff, service, wish, result);
    addrinfo* last = failure ? nullptr : *result;
    while (last && last->ai_next)
        last = last->ai_next;
    return failure ? failure : real(kOn, service, wish, &last->ai_next);
}

namespace {

// Answers one request on the second machine. The first one does not accept connections, and does not refuse them
// either.
class TwoMachines
{
public:
    TwoMachines()
    {
        const SOCKET answering = ListenSocket(0);
        mPort = SocketPort(answering);
        mThread = std::thread([answering] {
            SOCKET connection = INVALID_SOCKET;
            while ((connection = AcceptSocket(answering)) == INVALID_SOCKET)
                std::this_thread::sleep_for(std::chrono::milliseconds(10));
            constexpr std::string_view kAnswer = "HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nok";
            SendSocket(connection, {reinterpret_cast<const uint8_t*>(kAnswer.data()), kAnswer.size()});
            std::this_thread::sleep_for(std::chrono::milliseconds(200));
            CloseSocket(connection);
            CloseSocket(answering);
        });
        const sockaddr_in address = AddressOf(kOff, mPort);
        mSockets[0] = socket(AF_INET, SOCK_STREAM, 0);
        bind(mSockets[0], reinterpret_cast<const sockaddr*>(&address), sizeof address);
        listen(mSockets[0], 0);
        for (size_t i = 1; i < std::size(mSockets); ++i) { // the queue for connections is full
            mSockets[i] = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK, 0);
            connect(mSockets[i], reinterpret_cast<const sockaddr*>(&address), sizeof address);
        }
    }
    ~TwoMachines()
    {
        mThread.join();
        for (const int socket : mSockets)
            close(socket);
    }
    uint16_t GetPort() const { return mPort; }

private:
    uint16_t mPort = 0;
    int mSockets[4] = {};
    std::thread mThread;
};

} // namespace

TEST(SeveralAddresses, WebServersAreReachedThroughTheNext)
{
    const TwoMachines machines;
    HttpSettings settings;
    settings.proxyUse = HttpSettings::Proxy::None;
    settings.connectTimeout = 2000;
    settings.receiveTimeout = 1500;
    HttpSession session(std::move(settings));
    HttpAnswer answer;
    HttpRequest request;
    request.url = "http://two-machines.test:" + std::to_string(machines.GetPort()) + "/";
    EXPECT_TRUE(session.Send(request, answer)) << GetLastError();
    EXPECT_EQ(answer.status, 200);
}

TEST(SeveralAddresses, ServersAreReachedThroughTheNext)
{
    const TwoMachines machines;
    I_EventSocketListener listener;
    C_EventSocket socket(listener);
    ASSERT_TRUE(socket.Connect(u"two-machines.test", machines.GetPort()));
    uint8_t bytes[8];
    EXPECT_TRUE(socket.Receive(bytes));
}
