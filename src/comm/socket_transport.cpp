#include "comm/socket_transport.h"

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

bool C_SocketTransport::Send(std::span<const uint8_t> bytes, const C_StringA& prefix, bool)
{
    const size_t start = static_cast<size_t>(prefix.GetLength());
    const auto size = static_cast<int32_t>(bytes.size());
    mScratch.resize(start + 4 + bytes.size());
    std::memcpy(mScratch.data(), prefix.GetText(), start);
    std::memcpy(mScratch.data() + start, &size, 4);
    std::memcpy(mScratch.data() + start + 4, bytes.data(), bytes.size());
    mCipher.Apply(std::span(mScratch).subspan(start + 4));
    return mSocket.Send(mScratch);
}

I_Transport::S_Received C_SocketTransport::Receive(bool withCounter)
{
    S_Received received;
    const std::span<const uint8_t> first = mSocket.Receive(1);
    if (first.empty())
        return received;
    const S_PackageFlag flag(first[0]);
    if (flag.isEncrypted && !mCipher.IsKeyed() && !mCipher.UseChannelKey())
        return received;

    int32_t length;
    if (!ReadInt32(mSocket, length) || length == kFull)
        return received;
    received.serverEnded = length == 0;
    // Of the later kinds the last four bytes of the length are the unpacked size.
    const int32_t payloadLength = flag.kind >= S_PackageFlag::kZip ? length - 4 : length;
    const int32_t counterLength = withCounter ? 4 : 0;
    if (length <= 0 || length > kLargestPackage || payloadLength < counterLength)
        return received;

    const std::span<const uint8_t> bytes = mSocket.Receive(payloadLength);
    if (bytes.size() != static_cast<size_t>(payloadLength))
        return received;
    if (withCounter)
        std::memcpy(&received.counter, bytes.data(), 4);
    received.bytesOnWire = 5 + payloadLength;

    // The next read reuses the socket's memory.
    C_Buffer payload = C_Buffer::FromBytes(bytes.data() + counterLength, payloadLength - counterLength);
    std::span<uint8_t> content(const_cast<uint8_t*>(payload.GetData()), static_cast<size_t>(payload.GetDataLength()));
    if (flag.isEncrypted)
        mCipher.Apply(content);
    if (flag.kind == S_PackageFlag::kPlain) {
        received.package = std::move(payload);
    } else {
        int32_t size;
        if (!ReadInt32(mSocket, size))
            return received;
        received.bytesOnWire += 4;
        received.package = UnpackPackage(flag.kind, content, size);
    }
    received.size = received.package.GetDataLength();
    return received;
}

} // namespace client
