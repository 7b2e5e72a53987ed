#include "comm/socket_transport.h"

#include "comm/package_decoder.h"
#include "comm/wire_bytes.h"

#include <cstring>

namespace client {

namespace {

constexpr int32_t kFull = 0x4C4C5546; // "FULL" in place of a length: the server takes no more clients

bool ReadInt32(C_EventSocket& socket, int32_t& value)
{
    uint8_t bytes[4];
    if (!socket.Receive(bytes))
        return false;
    std::memcpy(&value, bytes, sizeof value);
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
    mListener.OnClose(mError); // the listener reports the error to the user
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

I_Transport::Sent C_SocketTransport::Send(const S_OutgoingPackage& package)
{
    constexpr size_t kPiece = 1 << 18; // most packages fit into one piece
    C_WireBytes bytes(package, mCipher);
    mScratch.resize(std::min(bytes.GetSize(), kPiece));
    while (const size_t count = bytes.Read(mScratch)) {
        if (!mSocket->Send(std::span(mScratch).first(count)))
            return Sent::No;
    }
    return Sent::Yes;
}

I_Transport::S_Received C_SocketTransport::Receive(bool withCounter)
{
    S_Received received;
    uint8_t first[1];
    if (!mSocket->Receive(first))
        return received;
    received.bytesOnWire = 1;
    const S_PackageFlag flag(first[0]);
    if (flag.isEncrypted && !mCipher.IsKeyed() && !mCipher.UseChannelKey())
        return received;

    int32_t length;
    if (!ReadInt32(*mSocket, length))
        return received;
    if (length == kFull) {
        constexpr uint32_t kTooManyUsers = 10068;
        mListener.OnClose(kTooManyUsers);
        return received;
    }
    received.serverEnded = length == 0;
    // For these kinds the length includes the unpacked size, which takes the last four bytes.
    const int32_t payloadLength = flag.kind >= S_PackageFlag::kZip ? length - 4 : length;
    const int32_t counterLength = withCounter ? 4 : 0;
    if (length <= 0 || length > kLargestPackage || payloadLength < counterLength)
        return received;

    if (withCounter && !ReadInt32(*mSocket, received.counter))
        return received;
    C_Buffer package;
    const std::span<uint8_t> content = package.GetFillBuffer(payloadLength - counterLength);
    if (!mSocket->Receive(content))
        return received;
    received.bytesOnWire = 5 + payloadLength;
    if (flag.isEncrypted)
        mCipher.Apply(content);
    received.package = std::move(package);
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
