// Sends packages through memory shared with a runtime that the client started on this machine. They are neither counted
// nor encrypted.
#pragma once

#include "comm/shared_memory_link.h"
#include "comm/transport.h"

namespace client {

class C_Client__Communicator;

class C_SharedMemoryTransport : public I_Transport
{
public:
    C_SharedMemoryTransport(C_Client__Communicator& communicator, std::unique_ptr<C_SharedMemoryLink> link)
        : mCommunicator(communicator)
        , mLink(std::move(link))
    {
    }

    bool IsConnected() const override { return mLink != nullptr; }
    bool HasPeerLeft() override { return mLink && !mLink->IsOpen(); }
    bool HasCounters() const override { return false; }
    bool CanReopen() const override { return false; }
    bool Reopen() override { return false; }
    Sent Send(const S_OutgoingPackage& package) override;
    S_Received Receive(bool withCounter) override;

private:
    C_Client__Communicator& mCommunicator;
    std::unique_ptr<C_SharedMemoryLink> mLink;
};

} // namespace client
