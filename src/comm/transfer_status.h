// Sizes and times of the packages, as status texts for frames that show them.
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

    uint32_t GetElapsed() const { return mElapsed; } // in ms, of the last exchange

private:
    I_MainFrame* const mFrame;
    int32_t mSize = 0;
    uint32_t mStart = 0;
    uint32_t mReceiveStart = 0;
    uint32_t mElapsed = 0;
};

// Tells the user that data was too large for the server and was not sent.
void ReportRefusedData(int64_t bytes);

} // namespace client
