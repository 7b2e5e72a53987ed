// Bytes that objects write and read one after the other.
#pragma once

#include "platform/com/unknown.h"

#include <cstddef>
#include <vector>

namespace platform {

inline constexpr DWORD STREAM_SEEK_SET = 0;
inline constexpr DWORD STREAM_SEEK_CUR = 1;

class IStream : public IUnknown
{
public:
    static constexpr GUID IID = InterfaceId(0xC);
    virtual HRESULT Read(void* bytes, ULONG size, ULONG* read) = 0; // S_FALSE when there was less
    virtual HRESULT Write(const void* bytes, ULONG size, ULONG* written) = 0;
    virtual HRESULT Seek(LONGLONG move, DWORD origin, ULONGLONG* position) = 0;

protected:
    ~IStream() = default;
};

// One position serves both reading and writing, so a caller must Seek back to 0 before it reads
// what it has just written.
class ByteStream final : public ComObject<IStream>
{
public:
    ByteStream() = default;
    explicit ByteStream(std::vector<std::byte> bytes)
        : mBytes(std::move(bytes))
    {
    }

    HRESULT Read(void* bytes, ULONG size, ULONG* read) override;
    HRESULT Write(const void* bytes, ULONG size, ULONG* written) override;
    HRESULT Seek(LONGLONG move, DWORD origin, ULONGLONG* position) override;
    // The whole content, wherever the position is. The reference lasts only as long as the stream,
    // and a later Write changes what it shows.
    const std::vector<std::byte>& Bytes() const { return mBytes; }

private:
    std::vector<std::byte> mBytes;
    // May exceed the size of mBytes after a Seek; Read then finds nothing and Write fills the gap.
    size_t mPosition = 0;
};

} // namespace platform
