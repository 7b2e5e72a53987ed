#include "comm/socket_transport.h"

#include "comm/large_memory.h"
#include "comm/package_decoder.h"

#include <cstring>

namespace client {

namespace {

constexpr int32_t kFull = 0x4C4C5546; // "FULL" in place of a length: the server takes no more clients

bool ReadInt32(C_EventSocket& socket, int32_t& value)
{
    const std::span<const uint8_t> bytes = socket.Receive(4);
    if (bytes.size() != 4)
        return false;
    std::memcpy(&value, bytes.data(), 4);
    return true;
}

} // namespace

C_SocketTransport::C_SocketTransport(I_EventSocketListener& listener, C_RC4Crypt& cipher,
                                     const S_StartParameters& start)
    : mListener(listener)
    , mCipher(cipher)
    , mStart(start)
    , mSocket(std::make_unique<C_EventSocket>(listener))
{
}

bool C_SocketTransport::ConnectTo(const C_StringU& host, int32_t port)
{
    SetLastError(0);
    mSocket = std::make_unique<C_EventSocket>(mListener);
    return mSocket->Connect(host, port);
}

bool C_SocketTransport::Open()
{
    if (ConnectTo(mStart.host, mStart.port))
        return true;
    mError = GetLastError();
    return !mStart.backupHost.IsEmpty() && ConnectTo(mStart.backupHost, mStart.backupPort);
}

bool C_SocketTransport::Reopen()
{
    if (Open())
        return true;
    mListener.OnClose(mError); // the user is told why
    return false;
}

void C_SocketTransport::SendIdentity(bool namesApplication)
{
    C_StringA identity;
    if (mStart.rseVersion) {
        identity.AppendBytes("FRSV", 4);
        identity.AppendBytes(&mStart.rseVersion, 4);
    }
    if (namesApplication && !mStart.forceAppHost.IsEmpty()) {
        C_StringA host = mStart.forceAppHost.ToStringA();
        const int32_t slash = host.FindChar('/');
        if (slash >= 0)
            host.SetAt(slash, '\n');
        identity.AppendBytes(slash >= 0 ? "FAH2" : "FAPH", 4);
        identity.AppendBytes(host.GetText(), host.GetLength());
        identity.AppendBytes("\n", 1);
    }
    if (identity.GetByteLength())
        mSocket->Send(identity.GetBytes());
}

bool C_SocketTransport::Send(std::span<const uint8_t> bytes, const C_StringA& prefix, bool)
{
    const size_t start = static_cast<size_t>(prefix.GetLength());
    const auto size = static_cast<int32_t>(bytes.size());
    mScratch.resize(start + 4 + bytes.size());
    std::memcpy(mScratch.data(), prefix.GetText(), start);
    std::memcpy(mScratch.data() + start, &size, 4);
    std::memcpy(mScratch.data() + start + 4, bytes.data(), bytes.size());
    mCipher.Apply(std::span(mScratch).subspan(start + 4));
    const bool sent = mSocket->Send(mScratch);
    GiveBackLargeMemory(mScratch);
    return sent;
}

I_Transport::S_Received C_SocketTransport::Receive(bool withCounter)
{
    S_Received received;
    const std::span<const uint8_t> first = mSocket->Receive(1);
    if (first.empty())
        return received;
    const S_PackageFlag flag(first[0]);
    if (flag.isEncrypted && !mCipher.IsKeyed() && !mCipher.UseChannelKey())
        return received;

    int32_t length;
    if (!ReadInt32(*mSocket, length) || length == kFull)
        return received;
    received.serverEnded = length == 0;
    // Of the later kinds the last four bytes of the length are the unpacked size.
    const int32_t payloadLength = flag.kind >= S_PackageFlag::kZip ? length - 4 : length;
    const int32_t counterLength = withCounter ? 4 : 0;
    if (length <= 0 || length > kLargestPackage || payloadLength < counterLength)
        return received;

    const std::span<uint8_t> bytes = mSocket->Receive(payloadLength);
    if (bytes.size() != static_cast<size_t>(payloadLength))
        return received;
    if (withCounter)
        std::memcpy(&received.counter, bytes.data(), 4);
    received.bytesOnWire = 5 + payloadLength;

    const std::span<uint8_t> content = bytes.subspan(static_cast<size_t>(counterLength));
    if (flag.isEncrypted)
        mCipher.Apply(content);
    // The next read reuses the socket's memory.
    received.package = C_Buffer::FromBytes(content.data(), static_cast<int32_t>(content.size()));
    if (flag.kind != S_PackageFlag::kPlain) {
        int32_t size;
        if (!ReadInt32(*mSocket, size))
            size = -1;
        received.bytesOnWire += 4;
        received.package = UnpackPackage(flag.kind, C_Buffer(received.package).GetBytes(), size);
    }
    received.size = received.package.GetDataLength();
    return received;
}

} // namespace client
