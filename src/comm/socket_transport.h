// Packages over a socket: [int32 size][bytes] there, [flag][int32 size][bytes][int32 unpacked size] back.
#pragma once

#include "comm/channel_cipher.h"
#include "comm/event_socket.h"
#include "comm/transport.h"

namespace client {

class C_SocketTransport : public I_Transport
{
public:
    C_SocketTransport(I_EventSocketListener& listener, C_RC4Crypt& cipher) : mSocket(listener), mCipher(cipher) {}

    C_EventSocket& GetSocket() { return mSocket; }
    bool IsConnected() const override { return mSocket.IsConnected(); }
    bool Send(std::span<const uint8_t> bytes, const C_StringA& prefix, bool isHeartbeat) override;
    S_Received Receive(bool withCounter) override;

private:
    C_EventSocket mSocket;
    C_RC4Crypt& mCipher;
    std::vector<uint8_t> mScratch; // size and bytes go out in one piece
};

} // namespace client
