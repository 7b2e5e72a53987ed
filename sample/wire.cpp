#include "sample/wire.h"

#include "sample/door.h"

#include "comm/package_decoder.h"
#include "comm/shared_memory_link.h"

#include <arpa/inet.h>
#include <cstring>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

namespace sample {

using namespace client;

namespace {

void AppendInt32(std::vector<uint8_t>& bytes, int32_t value)
{
    for (int shift = 0; shift < 32; shift += 8)
        bytes.push_back(static_cast<uint8_t>(value >> shift));
}

// The frame of a package: [flag][int32 length][bytes][int32 unpacked size]. The last field only exists for packed ones;
// from kind 2 on, the length includes it.
std::vector<uint8_t> FrameOf(const S_Outgoing& package)
{
    const S_PackageFlag flag(package.flag);
    constexpr size_t kLengths = 9;
    std::vector<uint8_t> frame;
    frame.reserve(package.bytes.size() + kLengths);
    frame.push_back(package.flag);
    AppendInt32(frame, static_cast<int32_t>(package.bytes.size() + (flag.kind >= S_PackageFlag::kZip ? 4 : 0)));
    frame.insert(frame.end(), package.bytes.begin(), package.bytes.end());
    if (flag.kind != S_PackageFlag::kPlain)
        AppendInt32(frame, package.unpackedSize);
    return frame;
}

// The connection to one client.
class StreamWire : public Wire
{
public:
    bool Read(S_Incoming& package) override
    {
        package.prefix.clear();
        char first[4];
        while (true) {
            if (!ReadBytes(first, 4))
                return false;
            const int32_t lines = LinesAfter({first, 4});
            if (lines < 0)
                break;
            package.prefix.append(first, 4);
            if (lines == 0 && !ReadInto(package.prefix, 4))
                return false;
            for (int32_t line = 0; line < lines; ++line)
                do
                    if (!ReadInto(package.prefix, 1))
                        return false;
                while (package.prefix.back() != '\n');
        }
        int32_t size;
        std::memcpy(&size, first, 4);
        if (size < 0 || size > kLargestPackage)
            return false;
        package.bytes.resize(static_cast<size_t>(size));
        return ReadBytes(package.bytes.data(), package.bytes.size());
    }

    bool Write(const S_Outgoing& package, size_t limit) override
    {
        const std::vector<uint8_t> frame = FrameOf(package);
        return Send({reinterpret_cast<const char*>(frame.data()), std::min(limit, frame.size())});
    }

protected:
    void Take(int client)
    {
        const int on = 1;
        setsockopt(client, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
        // Finds broken connections within seconds. Otherwise the server would wait for the old connection while its
        // client tries to connect again.
        constexpr int kSilence = 10, kBetween = 5, kQuestions = 3, kLimit = 1000 * (kSilence + kBetween * kQuestions);
        setsockopt(client, SOL_SOCKET, SO_KEEPALIVE, &on, sizeof on);
        setsockopt(client, IPPROTO_TCP, TCP_KEEPIDLE, &kSilence, sizeof kSilence);
        setsockopt(client, IPPROTO_TCP, TCP_KEEPINTVL, &kBetween, sizeof kBetween);
        setsockopt(client, IPPROTO_TCP, TCP_KEEPCNT, &kQuestions, sizeof kQuestions);
        setsockopt(client, IPPROTO_TCP, TCP_USER_TIMEOUT, &kLimit, sizeof kLimit);
        mSocket = client;
        mTaken = mArrived = 0;
    }

    bool ReadBytes(void* target, size_t n)
    {
        auto* place = static_cast<char*>(target);
        while (n > 0) {
            if (mTaken == mArrived && n > sizeof mBytes) { // large packages are read directly into their buffer
                const ssize_t got = recv(mSocket, place, n, MSG_WAITALL);
                return got == static_cast<ssize_t>(n);
            }
            if (mTaken == mArrived) {
                const ssize_t got = recv(mSocket, mBytes, sizeof mBytes, 0);
                if (got <= 0)
                    return false;
                mTaken = 0;
                mArrived = static_cast<size_t>(got);
            }
            const size_t count = std::min(n, mArrived - mTaken);
            std::memcpy(place, mBytes + mTaken, count);
            mTaken += count;
            place += count;
            n -= count;
        }
        return true;
    }

    bool ReadInto(std::string& text, size_t n)
    {
        const size_t size = text.size();
        text.resize(size + n);
        return ReadBytes(text.data() + size, n);
    }

    bool Send(std::string_view bytes)
    {
        while (!bytes.empty()) {
            const ssize_t sent = send(mSocket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
            if (sent <= 0)
                return false;
            bytes.remove_prefix(static_cast<size_t>(sent));
        }
        return true;
    }

    // Plain text lines before a package begin with one of these marks. Read as the size of a package, they would be too
    // large to be one. Returns the number of lines that follow; 0: a number follows, -1: no mark.
    static int32_t LinesAfter(std::string_view mark)
    {
        static constexpr std::pair<std::string_view, int32_t> kMarks[] = {
            {"FRSV", 0}, {"FAPH", 1}, {"FAH2", 2}, {"RPC0", 2}, {"RCNT", 2}};
        for (const auto& [name, lines] : kMarks)
            if (mark == name)
                return lines;
        return -1;
    }

    int mSocket = -1;

private:
    char mBytes[16 * 1024]; // bytes that were read ahead
    size_t mTaken = 0;
    size_t mArrived = 0;
};

class SocketWire : public StreamWire
{
public:
    explicit SocketWire(S_Listener listener)
        : mGuest(listener)
    {
    }

    bool Accept() override
    {
        const int client = mGuest.WaitForClient();
        if (client >= 0)
            Take(client);
        return client >= 0;
    }
    void HangUp() override { mGuest.HangUp(); }
    void Close() override { mGuest.Leave(); }
    void CallClient() override { mGuest.CallClient(); }
    std::string GetStartText() const override { return "-host=127.0.0.1 -port=" + std::to_string(mGuest.GetPort()); }
    std::string GetName() const override { return mGuest.GetName(); }

    // The client calls back at the address at which it has found the server.
    std::string GetCallAddress() const override
    {
        sockaddr_in address{};
        socklen_t size = sizeof address;
        char text[INET_ADDRSTRLEN] = "";
        getsockname(mSocket, reinterpret_cast<sockaddr*>(&address), &size);
        inet_ntop(AF_INET, &address.sin_addr, text, sizeof text);
        return std::string("http://") + text + ":" + std::to_string(mGuest.GetPort());
    }

private:
    Door::Guest mGuest;
};

// The HTTP redirector and the server behind it in one. The session continues when a connection ends.
class HttpWire : public StreamWire
{
public:
    HttpWire(S_Listener listener, S_RequestLimits limits)
        : mListener(OpenListener(listener))
        , mPort(listener.port)
        , mLimits(std::move(limits))
    {
    }
    ~HttpWire() override
    {
        CloseConnection();
        close(mListener);
    }

    bool Accept() override
    {
        const int accepted = accept4(mListener, nullptr, nullptr, SOCK_CLOEXEC);
        const std::scoped_lock guard(mLock);
        if (accepted < 0 || mbClosed) {
            if (accepted >= 0)
                close(accepted);
            return false;
        }
        Take(accepted);
        return true;
    }

    bool Read(S_Incoming& package) override
    {
        while (true) {
            std::string path;
            std::string body;
            bool isKnown = false;
            const bool arrived = ReadRequest(path, body, isKnown);
            mbIsOut = mbIsOut && path != kStart;
            if (!arrived || mbIsOut) {
                CloseConnection();
                if (!Accept())
                    return false;
                continue;
            }
            if (!isKnown) {
                Send("HTTP/1.1 401 Unauthorized\r\nWWW-Authenticate: Basic realm=\"app\"\r\nContent-Length: 13\r\n\r\n"
                     "<b>Who?</b>\r\n");
                continue;
            }
            if (body.size() > mLimits.largestBody) {
                Send("HTTP/1.1 413 Request Entity Too Large\r\nContent-Length: 17\r\n\r\n<b>Too large</b>\n");
                continue;
            }
            if (path == kStart) {
                Send("HTTP/1.1 200 OK\r\nX-Sock-Ver: 8\r\nContent-Length: 9\r\n\r\n/srv/42\r\n");
                continue;
            }
            if (path != std::string(kStart) + "?CSID=srv/42") {
                Send("HTTP/1.1 404 Not Found\r\nContent-Length: 0\r\n\r\n");
                continue;
            }
            // The plain text lines come first, then the size.
            size_t start = 0;
            if (const int32_t lines = LinesAfter(std::string_view(body).substr(0, 4)); lines > 0)
                for (int32_t line = 0; line < lines; ++line)
                    start = body.find('\n', start) + 1;
            if (body.size() < start + 4)
                return false;
            package.prefix = body.substr(0, start);
            package.bytes.assign(body.begin() + static_cast<ptrdiff_t>(start) + 4, body.end());
            return true;
        }
    }

    bool Write(const S_Outgoing& package, size_t limit) override
    {
        const std::vector<uint8_t> frame = FrameOf(package);
        std::string answer = "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(frame.size()) + "\r\n\r\n";
        answer.append(frame.begin(), frame.end());
        return Send(std::string_view(answer).substr(0, limit));
    }

    // Requests on other connections fail, too, until the client asks the redirector again.
    void HangUp() override
    {
        CloseConnection();
        mbIsOut = true;
    }

    void Close() override
    {
        const std::scoped_lock guard(mLock);
        mbClosed = true;
        shutdown(mListener, SHUT_RDWR);
        if (mSocket >= 0)
            shutdown(mSocket, SHUT_RDWR);
    }

    std::string GetStartText() const override
    {
        return "-noproxy -host=http://127.0.0.1:" + std::to_string(mPort) + kStart;
    }

private:
    static constexpr const char* kStart = "/app";

    bool ReadRequest(std::string& path, std::string& body, bool& isKnown)
    {
        std::string head;
        while (!head.ends_with("\r\n\r\n"))
            if (!ReadInto(head, 1))
                return false;
        const size_t begin = head.find(' ') + 1;
        path = head.substr(begin, head.find(' ', begin) - begin);
        isKnown =
            mLimits.login.empty() || head.find("Authorization: Basic " + mLimits.login + "\r\n") != std::string::npos;
        constexpr std::string_view kLength = "Content-Length: ";
        const size_t length = head.find(kLength);
        body.clear();
        return length == std::string::npos || ReadInto(body, std::stoul(head.substr(length + kLength.size())));
    }

    void CloseConnection()
    {
        const std::scoped_lock guard(mLock);
        if (mSocket >= 0)
            close(std::exchange(mSocket, -1));
    }

    const int mListener;
    const uint16_t mPort;
    const S_RequestLimits mLimits;
    std::mutex mLock;
    bool mbClosed = false;
    bool mbIsOut = false;
};

// Packages through shared memory on this machine. They have no flag and are never packed.
class MemoryWire : public Wire
{
public:
    MemoryWire()
    {
        static std::atomic<int> count{0};
        mName = "sample-" + std::to_string(getpid()) + "-" + std::to_string(++count);
        mLink = C_SharedMemoryLink::Open(C_StringA(mName.c_str()).ToStringU(), C_SharedMemoryLink::kRuntime);
    }

    bool Accept() override { return !mbClosed && !std::exchange(mbTaken, true); }
    bool Read(S_Incoming& package) override
    {
        package.bytes = mLink->Receive([this](uint32_t) { return !mbClosed; });
        return !package.bytes.empty();
    }
    bool Write(const S_Outgoing& package, size_t) override
    {
        return mLink && mLink->Send(package.bytes, [this](uint32_t) { return !mbClosed; });
    }
    void HangUp() override { mLink.reset(); }
    void Close() override { mbClosed = true; }
    std::string GetStartText() const override { return mName; }

private:
    std::string mName;
    std::unique_ptr<C_SharedMemoryLink> mLink;
    std::atomic<bool> mbClosed{false};
    bool mbTaken = false;
};

} // namespace

std::unique_ptr<Wire> MakeWire(Transport transport, S_Listener listener, S_RequestLimits limits)
{
    if (transport == Transport::Http)
        return std::make_unique<HttpWire>(listener, std::move(limits));
    if (transport == Transport::Memory)
        return std::make_unique<MemoryWire>();
    return std::make_unique<SocketWire>(listener);
}

} // namespace sample
