#include "comm/shared_memory_transport.h"

#include "comm/communicator.h"

namespace client {

I_Transport::Sent C_SharedMemoryTransport::Send(const S_OutgoingPackage& package)
{
    const auto keepWaiting = [this](uint32_t elapsed) { return mCommunicator.ContinueWaiting(FD_WRITE, elapsed); };
    if (mLink->Send(package.records, keepWaiting))
        return Sent::Yes;
    mCommunicator.SetFeState(C_Client__ComController::kBroken);
    return Sent::No;
}

I_Transport::S_Received C_SharedMemoryTransport::Receive(bool)
{
    S_Received received;
    const std::vector<uint8_t> bytes =
        mLink->Receive([this](uint32_t elapsed) { return mCommunicator.ContinueWaiting(FD_READ, elapsed); });
    mCommunicator.DeliverLetThroughClicks();
    received.size = static_cast<int32_t>(bytes.size());
    received.bytesOnWire = received.size + 4;
    if (bytes.empty())
        mCommunicator.SetFeState(C_Client__ComController::kBroken);
    else
        received.package = C_Buffer::FromBytes(bytes.data(), received.size);
    return received;
}

} // namespace client
