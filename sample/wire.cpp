/*
 * Moves packages between the server and one client over a socket, over HTTP or through shared
 * memory, behind the common interface Wire. MakeWire chooses the transport; the caller then
 * accepts a client before it reads and writes. The socket and HTTP variants share the outgoing
 * frame and the marks of the plain text lines, while shared memory passes the bare bytes. The
 * socket variant reads ahead into a buffer of its own, and its reads all go through that buffer's
 * bookkeeping.
 */
#include "sample/wire.h"

#include "sample/door.h"
#include "sample/http_door.h"

#include "comm/package_decoder.h"
#include "comm/shared_memory_link.h"

#include <arpa/inet.h>
#include <cstring>
#include <sys/socket.h>
#include <unistd.h>

namespace sample {

using namespace client;

namespace {

// Appends the lowest byte first, whatever the byte order of the machine: 258 becomes 02 01 00 00.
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
    // One byte for the flag and four for each of the two numbers, so the frame is built without a
    // second allocation.
    constexpr size_t kLengths = 9;
    std::vector<uint8_t> frame;
    frame.reserve(package.bytes.size() + kLengths);
    frame.push_back(package.flag);
    // With 100 bytes of content, the length is 104 from kZip on and 100 below it, even where the
    // unpacked size follows.
    AppendInt32(frame, static_cast<int32_t>(package.bytes.size() + (flag.kind >= S_PackageFlag::kZip ? 4 : 0)));
    frame.insert(frame.end(), package.bytes.begin(), package.bytes.end());
    if (flag.kind != S_PackageFlag::kPlain)
        AppendInt32(frame, package.unpackedSize);
    return frame;
}

// Plain text lines before a package begin with one of these marks. Read as the size of a package, they would be too
// large to be one. Returns the number of lines that follow; 0: a number follows, -1: no mark.
int32_t LinesAfter(std::string_view mark)
{
    static constexpr std::pair<std::string_view, int32_t> kMarks[] = {
        {"FRSV", 0}, {"FAPH", 1}, {"FAH2", 2}, {"RPC0", 2}, {"RCNT", 2}};
    for (const auto& [name, lines] : kMarks)
        if (mark == name)
            return lines;
    return -1;
}

// The connection to one client.
class SocketWire : public Wire
{
public:
    explicit SocketWire(S_Listener listener)
        : mGuest(listener)
    {
    }

    bool Accept() override
    {
        mSocket = mGuest.WaitForClient();
        if (mSocket >= 0)
            WatchConnection(mSocket);
        // Drops what was read ahead from the previous connection; otherwise its rest would be
        // taken for the start of the new client's first package.
        mTaken = mArrived = 0;
        return mSocket >= 0;
    }
    bool Read(S_Incoming& package) override
    {
        package.prefix.clear();
        char first[4];
        // Several marked blocks can precede one package. The first four bytes that are no mark end
        // the loop and are the size of the package.
        while (true) {
            if (!ReadBytes(first, 4))
                return false;
            const int32_t lines = LinesAfter({first, 4});
            if (lines < 0)
                break;
            package.prefix.append(first, 4);
            // The number after this mark is four raw bytes and may contain a line break as a
            // value, so it is read by length and not up to the end of a line.
            if (lines == 0 && !ReadInto(package.prefix, 4))
                return false;
            // Goes byte by byte, as the length of a line is unknown and whatever follows its line
            // break belongs to the next block. The line breaks stay in the prefix. The buffer in
            // ReadBytes spares a system call per byte.
            for (int32_t line = 0; line < lines; ++line)
                do
                    if (!ReadInto(package.prefix, 1))
                        return false;
                while (package.prefix.back() != '\n');
        }
        int32_t size;
        std::memcpy(&size, first, 4);
        // Must come before the resize: a negative size would turn into a huge unsigned one. Size 0
        // is accepted and gives an empty package.
        if (size < 0 || size > kLargestPackage)
            return false;
        package.bytes.resize(static_cast<size_t>(size));
        return ReadBytes(package.bytes.data(), package.bytes.size());
    }

    bool Write(const S_Outgoing& package, size_t limit) override
    {
        const std::vector<uint8_t> frame = FrameOf(package);
        // The limit counts from the start of the frame, so a limit of 5 sends just the flag and
        // the length.
        return SendAll(mSocket, {reinterpret_cast<const char*>(frame.data()), std::min(limit, frame.size())});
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
        // Asks for the local end of the connection, which is the address that the client has
        // reached.
        getsockname(mSocket, reinterpret_cast<sockaddr*>(&address), &size);
        inet_ntop(AF_INET, &address.sin_addr, text, sizeof text);
        return std::string("http://") + text + ":" + std::to_string(mGuest.GetPort());
    }

private:
    // Fills the target completely or returns false. If 6 bytes are wanted and 4 are left in the
    // buffer, it copies 4, receives again and copies the other 2.
    bool ReadBytes(void* target, size_t n)
    {
        auto* place = static_cast<char*>(target);
        while (n > 0) {
            // The buffer must be empty here, or the bytes read ahead would be skipped. With
            // MSG_WAITALL a shorter result means that the connection ended or failed, so no second
            // attempt follows.
            if (mTaken == mArrived && n > sizeof mBytes) { // large packages are read directly into their buffer
                const ssize_t got = recv(mSocket, place, n, MSG_WAITALL);
                return got == static_cast<ssize_t>(n);
            }
            if (mTaken == mArrived) {
                const ssize_t got = recv(mSocket, mBytes, sizeof mBytes, 0);
                // 0 means that the other side has closed the connection, a negative number an
                // error.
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
        // The text grows first, and the bytes are then received straight into its new end. After a
        // failure the new part is incomplete, and Read gives up.
        const size_t size = text.size();
        text.resize(size + n);
        return ReadBytes(text.data() + size, n);
    }

    Door::Guest mGuest;
    int mSocket = -1;
    char mBytes[16 * 1024]; // bytes that were read ahead
    // The bytes from mTaken up to mArrived are still unread; if both are equal, the buffer is
    // empty. mTaken never passes mArrived.
    size_t mTaken = 0;
    size_t mArrived = 0;
};

// Each package is a request, and its answer the next package of the server.
class HttpWire : public Wire
{
public:
    HttpWire(S_Listener listener, const S_RequestLimits& limits)
        : mGuest(listener, limits)
    {
    }

    bool Accept() override { return mGuest.WaitForClient(); }
    bool Read(S_Incoming& package) override
    {
        const std::optional<std::string> body = mGuest.Read();
        if (!body)
            return false;
        // The plain text lines come first, then the size.
        size_t start = 0;
        // After the loop, start is the position behind the last line. For a body that begins with
        // "FAPH 1" and a line break, that is 7: the size takes places 7 to 10, and the package
        // starts at 11. Without a mark the loop does not run and start stays 0.
        for (int32_t line = LinesAfter(std::string_view(*body).substr(0, 4)); line > 0; --line)
            start = body->find('\n', start) + 1;
        if (body->size() < start + 4)
            return false;
        package.prefix = body->substr(0, start);
        package.bytes.assign(body->begin() + static_cast<ptrdiff_t>(start) + 4, body->end());
        return true;
    }
    bool Write(const S_Outgoing& package, size_t limit) override
    {
        const std::vector<uint8_t> frame = FrameOf(package);
        // Hands over the whole frame together with the limit, unlike the socket, where the frame
        // is cut before sending.
        return mGuest.Answer({reinterpret_cast<const char*>(frame.data()), frame.size()}, limit);
    }
    void HangUp() override { mGuest.HangUp(); }
    void Close() override { mGuest.Leave(); }
    bool HearsTheEnd() const override { return false; }
    std::string GetStartText() const override
    {
        return "-noproxy -host=http://127.0.0.1:" + std::to_string(mGuest.GetPort()) + "/app";
    }
    std::string GetName() const override { return mGuest.GetName(); }

private:
    HttpDoor::Guest mGuest;
};

// Packages through shared memory on this machine. They have no flag and are never packed.
class MemoryWire : public Wire
{
public:
    MemoryWire()
    {
        static std::atomic<int> count{0};
        // The process id separates the servers on this machine, the counter the wires within one
        // process. The client gets this name as its start text.
        mName = "sample-" + std::to_string(getpid()) + "-" + std::to_string(++count);
        mLink = C_SharedMemoryLink::Open(C_StringA(mName.c_str()).ToStringU(), C_SharedMemoryLink::kRuntime);
    }

    // Succeeds a single time, as a link serves one client; later calls return false at once
    // instead of waiting.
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
    // Close may run in another thread while Receive or Send waits. Both are given a function that
    // reads this flag, hence the atomic.
    std::atomic<bool> mbClosed{false};
    bool mbTaken = false;
};

} // namespace

// The limits apply to HTTP alone, and shared memory needs no listener either.
std::unique_ptr<Wire> MakeWire(Transport transport, S_Listener listener, const S_RequestLimits& limits)
{
    if (transport == Transport::Http)
        return std::make_unique<HttpWire>(listener, limits);
    if (transport == Transport::Memory)
        return std::make_unique<MemoryWire>();
    return std::make_unique<SocketWire>(listener);
}

} // namespace sample
