// The source of bytes for the image decoders.
#pragma once

#include "base/client.h"

#include <cstddef>
#include <cstdint>
#include <span>

namespace client {

class C_BitmapSource
{
public:
    virtual ~C_BitmapSource() = default;

    virtual bool HasData() const = 0;
    virtual bool ReadByte(uint8_t& value) = 0;
    // Reads all bytes or none. When fewer are left, it moves to the end and copies none.
    virtual bool Read(void* buffer, size_t count) = 0;
    virtual size_t ReadUpTo(void* buffer, size_t count) = 0;
    // Sets the position, counted from the start. An offset beyond the end changes nothing and returns false.
    virtual bool Seek(size_t offset) = 0;
    virtual size_t Tell() const = 0;
    virtual size_t Size() const = 0;
    // The unread bytes in memory; null when the source is not in memory.
    virtual const uint8_t* CurrentPointer() const = 0;

    // Reads little-endian numbers. When a byte is missing, the value does not change.
    bool ReadUInt8(uint32_t& value) { return ReadNumber(value, 1); }
    bool ReadUInt16(uint32_t& value) { return ReadNumber(value, 2); }
    bool ReadUInt32(uint32_t& value) { return ReadNumber(value, 4); }
    bool Skip(size_t count);

private:
    bool ReadNumber(uint32_t& value, size_t bytes);
};

// Reads from memory that the caller must keep.
class C_MemoryBitmapSource : public C_BitmapSource
{
public:
    explicit C_MemoryBitmapSource(std::span<const uint8_t> bytes)
        : mBytes(bytes)
    {
    }
    C_MemoryBitmapSource(const void* bytes, size_t size)
        : mBytes(static_cast<const uint8_t*>(bytes), size)
    {
    }

    bool HasData() const override { return !mBytes.empty(); }
    bool ReadByte(uint8_t& value) override;
    bool Read(void* buffer, size_t count) override;
    size_t ReadUpTo(void* buffer, size_t count) override;
    bool Seek(size_t offset) override;
    size_t Tell() const override { return mPosition; }
    size_t Size() const override { return mBytes.size(); }
    const uint8_t* CurrentPointer() const override { return mBytes.data() + mPosition; }

private:
    std::span<const uint8_t> mBytes;
    size_t mPosition = 0;
};

} // namespace client
