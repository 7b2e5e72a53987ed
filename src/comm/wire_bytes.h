// A client package in the form in which it is sent: [prefix][int32 size][counter, records], with the last two
// encrypted. It is made piece by piece, so that a file of hundreds of megabytes needs no second copy.
#pragma once

#include "comm/channel_cipher.h"
#include "comm/transport.h"

#include "platform/net/http.h"

namespace client {

class C_WireBytes : public HttpBodySource
{
public:
    // Both arguments must stay in place until the package is sent.
    C_WireBytes(const S_OutgoingPackage& package, const C_RC4Crypt& cipher);

    size_t GetSize() const override { return mHead.size() + mPackage.records.size(); }
    void Rewind() override;
    size_t Read(std::span<uint8_t> target) override;

private:
    const S_OutgoingPackage& mPackage;
    const C_RC4Crypt& mCipher;
    std::vector<uint8_t> mHead; // everything before the records
    C_RC4Crypt mStream;         // continues the keystream from piece to piece
    size_t mRead = 0;
};

} // namespace client
