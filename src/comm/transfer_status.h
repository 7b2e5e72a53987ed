// How much went over the wire and how long it took, for frames that show it.
#pragma once

#include "base/client.h"

namespace client {

class I_MainFrame;

class C_TransferStatus
{
public:
    explicit C_TransferStatus(I_MainFrame* frame)
        : mFrame(frame)
    {
    }

    void Start(int32_t size);
    void End(bool outOfBand);
    void Received(int32_t size);
    void Exchanged(int32_t receivedSize);

    uint32_t GetElapsed() const { return mElapsed; } // ms, of the last exchange

private:
    bool IsShown() const;

    I_MainFrame* const mFrame;
    int32_t mSize = 0;
    uint32_t mStart = 0;
    uint32_t mReceiveStart = 0;
    uint32_t mElapsed = 0;
};

// What is too large for the server stays here.
void TellOfRefusedData(int64_t bytes);

} // namespace client
