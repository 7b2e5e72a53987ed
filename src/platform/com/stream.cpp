// A stream in memory.
#include "platform/com/stream.h"

#include <algorithm>
#include <cstring>

namespace platform {

// Running out of bytes is not an error: Read copies what is left and returns S_FALSE. With 10
// bytes and the position at 8, a call for 4 copies 2.
HRESULT ByteStream::Read(void* bytes, ULONG size, ULONG* read)
{
    // A Seek may have put the position beyond the end, where the unsigned subtraction would wrap
    // to a huge count.
    const size_t left = mPosition < mBytes.size() ? mBytes.size() - mPosition : 0;
    const auto count = static_cast<ULONG>(std::min<size_t>(size, left));
    if (count)
        std::memcpy(bytes, mBytes.data() + mPosition, count);
    mPosition += count;
    if (read)
        *read = count;
    return count == size ? S_OK : S_FALSE;
}

HRESULT ByteStream::Write(const void* bytes, ULONG size, ULONG* written)
{
    // A write beyond the end fills the gap with zeros: 2 bytes at position 10 of a 4-byte stream
    // make 12 bytes.
    if (mBytes.size() < mPosition + size)
        mBytes.resize(mPosition + size);
    if (size)
        std::memcpy(mBytes.data() + mPosition, bytes, size);
    mPosition += size;
    if (written)
        *written = size;
    return S_OK;
}

HRESULT ByteStream::Seek(LONGLONG move, DWORD origin, ULONGLONG* position)
{
    // An origin that is neither SET nor CUR counts from the end.
    LONGLONG target = move;
    if (origin == STREAM_SEEK_CUR)
        target += static_cast<LONGLONG>(mPosition);
    else if (origin != STREAM_SEEK_SET)
        target += static_cast<LONGLONG>(mBytes.size());
    // The position may lie beyond the end, but not beyond the largest size of a stream.
    if (target < 0 || target > 0x7FFFFFFF)
        return E_INVALIDARG;
    mPosition = static_cast<size_t>(target);
    if (position)
        *position = mPosition;
    return S_OK;
}

} // namespace platform
