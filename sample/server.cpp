#include "sample/server.h"

#include <arpa/inet.h>
#include <cstring>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

namespace sample {

using namespace client;

Server::Server(Commands start, Answer answer, int32_t protocol) : mAnswer(std::move(answer)), mProtocol(protocol)
{
    mListener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    if (bind(mListener, reinterpret_cast<sockaddr*>(&address), size) == 0 && listen(mListener, 1) == 0 &&
        getsockname(mListener, reinterpret_cast<sockaddr*>(&address), &size) == 0)
        mPort = ntohs(address.sin_port);
    mThread = std::thread([this, first = std::move(start)]() mutable { Run(std::move(first)); });
}

Server::~Server()
{
    shutdown(mListener, SHUT_RDWR);
    {
        const std::scoped_lock guard(mLock);
        if (mSocket >= 0)
            shutdown(mSocket, SHUT_RDWR);
    }
    if (mThread.joinable())
        mThread.join();
    close(mListener);
    if (mSocket >= 0)
        close(mSocket);
}

void Server::Send(Commands commands)
{
    const std::scoped_lock guard(mLock);
    mPending.push_back(std::move(commands));
}

S_Event Server::NextEvent(int milliseconds)
{
    std::unique_lock guard(mLock);
    mArrived.wait_for(guard, std::chrono::milliseconds(milliseconds), [this] { return !mEvents.empty(); });
    if (mEvents.empty())
        return {0, 0, -1, {}, {}};
    S_Event event = std::move(mEvents.front());
    mEvents.pop_front();
    return event;
}

void Server::Remember(const std::vector<Element>& elements)
{
    const std::scoped_lock guard(mLock);
    for (const Element& element : elements)
        mTypes[element.GetId()] = element.GetType();
}

bool Server::ReadBytes(void* target, size_t n)
{
    auto* place = static_cast<uint8_t*>(target);
    while (n > 0) {
        const ssize_t got = recv(mSocket, place, n, 0);
        if (got <= 0)
            return false;
        place += got;
        n -= static_cast<size_t>(got);
    }
    return true;
}

bool Server::ReadPackage(C_Buffer& body)
{
    int32_t size;
    if (!ReadBytes(&size, 4) || size < 0)
        return false;
    std::vector<uint8_t> bytes(static_cast<size_t>(size));
    if (!ReadBytes(bytes.data(), bytes.size()))
        return false;
    ++mPackages;
    const int32_t start = mbCounted ? 4 : 0;
    body = C_Buffer::FromBytes(bytes.data() + start, size - start);
    return true;
}

void Server::SendPackage(const C_Buffer& body)
{
    const std::span<const uint8_t> content = body.GetBytes();
    const int32_t size = static_cast<int32_t>(content.size()) + (mbCounted ? 4 : 0);
    std::vector<uint8_t> bytes{0};
    const auto append = [&bytes](const void* data, size_t n) {
        const auto* first = static_cast<const uint8_t*>(data);
        bytes.insert(bytes.end(), first, first + n);
    };
    append(&size, 4);
    if (mbCounted) {
        append(&mCounter, 4);
        ++mCounter;
    }
    append(content.data(), content.size());
    if (send(mSocket, bytes.data(), bytes.size(), MSG_NOSIGNAL) < 0)
        shutdown(mSocket, SHUT_RDWR);
}

bool Server::ShakeHands()
{
    C_Buffer hello;
    if (!ReadPackage(hello))
        return false;
    C_Buffer fields;
    fields.WriteStringKindA("Sample server");
    fields.WriteInt32(mProtocol);
    fields.WriteBoolByte(false);
    if (mProtocol >= 761)
        fields.WriteInt32(0);
    if (mProtocol >= 190) {
        fields.WriteStringA("token");
        fields.WriteStringA("session");
    }
    if (mProtocol >= 263 || (mProtocol >= 242 && mProtocol <= 249))
        fields.WriteStringA({}); // no cipher
    if (mProtocol >= 545) {
        fields.WriteInt32(0);
        fields.WriteStringA({});
    }
    SendPackage(Commands().Ask(COM_OOB_SetProtokollVersion, 1, fields).GetBuffer());
    C_Buffer answer;
    if (!ReadPackage(answer))
        return false;
    mbCounted = mProtocol >= 190;
    return true;
}

void Server::Run(Commands start)
{
    const int accepted = accept(mListener, nullptr, nullptr);
    if (accepted < 0)
        return;
    const int on = 1;
    setsockopt(accepted, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    {
        const std::scoped_lock guard(mLock);
        mSocket = accepted;
    }
    if (!ShakeHands())
        return;
    mbConnected = true;
    SendPackage(start.IsEmpty() ? Commands().Raw(COM_NOTHING__, {}).GetBuffer() : start.GetBuffer());
    Serve();
    mbConnected = false;
}

void Server::Serve()
{
    C_Buffer body;
    while (ReadPackage(body)) {
        Commands commands;
        std::vector<S_Event> events;
        {
            const std::scoped_lock guard(mLock);
            events = ReadEvents(body, mTypes);
            mEvents.insert(mEvents.end(), events.begin(), events.end());
            if (!mPending.empty()) {
                commands = std::move(mPending.front());
                mPending.pop_front();
            }
        }
        mArrived.notify_all();
        if (mAnswer && !events.empty())
            mAnswer(events, commands);
        SendPackage(commands.IsEmpty() ? Commands().Raw(COM_NOTHING__, {}).GetBuffer() : commands.GetBuffer());
    }
}

} // namespace sample
