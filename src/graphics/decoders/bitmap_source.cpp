/*
 * Serves the decoders bytes from a position that, for a source in memory, stays between 0 and the
 * size, so subtracting one from the other cannot wrap round. Number reading and skipping are built
 * on the virtual methods of the concrete source.
 */
#include "graphics/decoders/bitmap_source.h"

#include <algorithm>
#include <cstring>

namespace client {

bool C_BitmapSource::ReadNumber(uint32_t& value, size_t bytes)
{
    uint8_t raw[4] = {};
    if (!Read(raw, bytes))
        return false;
    // Bytes that were not asked for stay zero: 0x34 0x12, read as two bytes, give 0x1234.
    value = raw[0] | raw[1] << 8 | raw[2] << 16 | static_cast<uint32_t>(raw[3]) << 24;
    return true;
}

bool C_BitmapSource::Skip(size_t count)
{
    // Comparing with the bytes left comes first, so that Tell() + count cannot overflow.
    return count <= Size() - Tell() && Seek(Tell() + count);
}

bool C_MemoryBitmapSource::ReadByte(uint8_t& value)
{
    if (mPosition == mBytes.size())
        return false;
    value = mBytes[mPosition++];
    return true;
}

bool C_MemoryBitmapSource::Read(void* buffer, size_t count)
{
    if (count > mBytes.size() - mPosition) {
        mPosition = mBytes.size();
        return false;
    }
    ReadUpTo(buffer, count);
    return true;
}

size_t C_MemoryBitmapSource::ReadUpTo(void* buffer, size_t count)
{
    count = std::min(count, mBytes.size() - mPosition);
    if (count > 0)
        std::memcpy(buffer, mBytes.data() + mPosition, count);
    mPosition += count;
    return count;
}

bool C_MemoryBitmapSource::Seek(size_t offset)
{
    if (offset > mBytes.size())
        return false;
    mPosition = offset;
    return true;
}

} // namespace client
