// The protocol version that client and server agreed on. Readers and writers of records compare it before they read or
// write fields that later versions added.
#pragma once

#include "base/client.h"
#include "base/records/since.h"

namespace client {

class C_ProtokollVersion
{
public:
    static constexpr int32_t kUnknown = 0;
    static constexpr int32_t kBeingRead = -1; // while the server's answer to the first package is read

    int32_t GetProtocolVersion() const { return mProtocolVersion; }
    void SetProtocolVersion(int32_t version) { mProtocolVersion = version; }

private:
    int32_t mProtocolVersion = kUnknown;
};

// The highest number that the client offers.
inline constexpr int32_t kHighestProtocolVersion = 1021;
inline constexpr char16_t kClientVersionText[] = u"16.3.0\u00DF19";

} // namespace client
