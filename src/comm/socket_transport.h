// Packages over a socket. The client sends [int32 size][bytes], the server [flag][int32 size][bytes][int32 unpacked
// size].
#pragma once

#include "comm/channel_cipher.h"
#include "comm/event_socket.h"
#include "comm/start_parameters.h"
#include "comm/transport.h"

namespace client {

class C_SocketTransport : public I_Transport
{
public:
    // All three arguments must outlive the transport.
    C_SocketTransport(I_EventSocketListener& listener, C_RC4Crypt& cipher, const S_StartParameters& start);

    // Connects to the host, then to the backup host. GetError tells the error of the first attempt.
    bool Open();
    uint32_t GetError() const { return mError; }
    // Sends what the server reads before the first package.
    void SendIdentity(bool namesApplication);
    C_EventSocket& GetSocket() { return *mSocket; }

    bool IsConnected() const override { return mSocket->IsConnected(); }
    bool HasPeerLeft() override { return mStart.noRestart && mSocket->HasPeerClosed(); }
    bool Reopen() override;
    Sent Send(const S_OutgoingPackage& package) override;
    S_Received Receive(bool withCounter) override;

private:
    bool ConnectTo(const C_StringU& host, int32_t port);

    I_EventSocketListener& mListener;
    C_RC4Crypt& mCipher;
    const S_StartParameters& mStart;
    std::unique_ptr<C_EventSocket> mSocket;
    uint32_t mError = 0;
    std::vector<uint8_t> mScratch; // the piece that is being sent
};

} // namespace client
