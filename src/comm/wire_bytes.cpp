#include "comm/wire_bytes.h"

#include <algorithm>
#include <cstring>

namespace client {

C_WireBytes::C_WireBytes(const S_OutgoingPackage& package, const C_RC4Crypt& cipher)
    : mPackage(package)
    , mCipher(cipher)
{
    Rewind();
}

void C_WireBytes::Rewind()
{
    mRead = 0;
    mStream = mCipher;
    const auto prefix = mPackage.prefix.GetView();
    mHead.assign(prefix.begin(), prefix.end());
    const auto append = [this](int32_t value) {
        const size_t end = mHead.size();
        mHead.resize(end + sizeof value);
        std::memcpy(mHead.data() + end, &value, sizeof value);
        return std::span(mHead).subspan(end);
    };
    append(static_cast<int32_t>(mPackage.GetSize()));
    if (mPackage.counter)
        mStream.ApplyOn(append(*mPackage.counter));
}

size_t C_WireBytes::Read(std::span<uint8_t> target)
{
    const size_t fromHead = std::min(target.size(), mHead.size() - std::min(mRead, mHead.size()));
    std::copy_n(mHead.begin() + static_cast<ptrdiff_t>(std::min(mRead, mHead.size())), fromHead, target.begin());
    mRead += fromHead;
    const std::span<uint8_t> rest = target.subspan(fromHead);
    const std::span<const uint8_t> records = mPackage.records.subspan(mRead - std::min(mRead, mHead.size()));
    const size_t fromRecords = mRead < mHead.size() ? 0 : std::min(rest.size(), records.size());
    std::copy_n(records.begin(), fromRecords, rest.begin());
    mStream.ApplyOn(rest.first(fromRecords));
    mRead += fromRecords;
    return fromHead + fromRecords;
}

} // namespace client
