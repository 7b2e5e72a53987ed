// The record buffer in which every message to and from the server and every archived value travels.
//
// Its content is a row of records, each [int32 length with this header][int32 nesting level][values back to back], all
// little-endian. A value has no type tag: writer and reader agree on the order. Writing appends to the open record,
// whose length is kept current, so a buffer can be sent at any moment. Reading checks every value against the bytes
// that are there; a read that fails leaves its target and the position alone.
#pragma once

#include "base/records/rect4.h"
#include "base/text/string_list.h"

#include <bit>
#include <cstring>
#include <span>

namespace client {

static_assert(std::endian::native == std::endian::little);

class C_Buffer
{
public:
    static constexpr uint32_t kHeader = 8;
    static constexpr uint8_t kStartByte = 0xAD;

    C_Buffer();
    static C_Buffer WithCapacity(int32_t n);
    static C_Buffer FromBytes(const void* bytes, int32_t n);
    // Gives an empty buffer a content of n bytes, which the caller writes.
    std::span<uint8_t> GetFillBuffer(int32_t n);
    // Creates a string for raw bytes of which `used` are in use; null for a capacity of 0.
    static C_StringA CreateWithCapacity(int32_t capacity, int32_t used);

    // A copy shares the bytes. That of a buffer that was written reads from the first value on, that of a reader from
    // where it stands. Writing to either of them first gives it bytes of its own.
    C_Buffer(const C_Buffer& other);
    C_Buffer& operator=(const C_Buffer& other);
    C_Buffer(C_Buffer&& other) noexcept;
    C_Buffer& operator=(C_Buffer&& other) noexcept;
    ~C_Buffer() { ReleaseStringBody(mBody); }

    void Reset();
    // Every outgoing package begins with this byte. It is replaced by the package's marker before it is sent.
    void ResetWithStartByte();
    void SetStartByte(uint8_t marker);
    // Takes received content, from the first record on. The buffer must be fresh, because older bytes beyond the new
    // length stay in it.
    void SetBytesFrom(const C_StringA& body);

    const uint8_t* GetData() const { return static_cast<const uint8_t*>(mBody->buffer) + mStart; }
    int32_t GetDataLength() const { return static_cast<int32_t>(DataLength()); }
    std::span<const uint8_t> GetBytes() const { return {GetData(), DataLength()}; }
    uint32_t GetPosition() const { return mPosition; }
    int32_t GetLevel() const { return mLevel; }
    void SetLevel(int32_t level) { mLevel = level; }
    int32_t* GetLevelPtr() { return &mLevel; }
    bool SharesBytesWith(const C_Buffer& other) const { return mBody == other.mBody && mStart == other.mStart; }

    // --- Writing; these always return true ---

    bool WriteInt8(int32_t value) { return Append(static_cast<int8_t>(value)); }
    bool WriteInt16(int32_t value) { return Append(static_cast<int16_t>(value)); }
    bool WriteBoolByte(bool value) { return WriteInt16(value); } // takes 16 bits, as every reader expects
    bool WriteInt32(int32_t value) { return Append(value); }
    bool WriteInt64(int64_t value) { return Append(value); }
    bool WriteDouble(double value) { return Append(value); }
    bool WriteStringA(const C_StringA& text) { return WriteText(text.GetView()); }
    bool WriteStringU(const C_StringU& text) { return WriteText(text.GetView()); }
    bool WriteStringArrayA(const C_StringListA& list);
    bool WriteStringArrayU(const C_StringList& list);
    bool WriteBlobA(const C_StringA& bytes);
    bool WriteBlob(const C_Buffer& other);
    bool WriteBytes(const void* bytes, int64_t n);
    bool WriteInt32Array(const int32_t* values, int32_t n) { return WriteBytes(values, int64_t{n} * 4); }
    bool WriteMultiString(const C_MultiString& text); // in the form that the text's kind names
    bool WriteStringKindA(const C_StringA& text);
    bool WriteStringAutoU(const C_StringU& text, bool mayNarrow);
    bool WriteRect(const S_Rect4& rectangle);

    // Closes the open record with the buffer's nesting level and opens the next one.
    void EndRecord();

    // --- Reading; false: target and position are unchanged ---

    bool ReadInt8(int8_t& value) { return Take(value); }
    bool ReadUInt8(uint8_t& value) { return Take(value); }
    bool ReadInt16(int16_t& value) { return Take(value); }
    bool ReadUInt16(uint16_t& value) { return Take(value); }
    bool ReadBool(bool& value);
    bool ReadInt32(int32_t& value) { return Take(value); }
    bool ReadUInt32(uint32_t& value) { return Take(value); }
    bool ReadPointer(intptr_t& value); // 4 bytes in the record
    bool ReadInt64(int64_t& value) { return Take(value); }
    bool ReadDouble(double& value) { return Take(value); }
    bool ReadStringA(C_StringA& text);
    bool ReadStringU(C_StringU& text);
    // The text gets a body that no other text shares, even when it is empty, so it may be passed to another thread.
    bool ReadStringA_NoCache(C_StringA& text);
    bool ReadStringU_NoCache(C_StringU& text);
    bool ReadStringArrayA(C_StringListA& list);
    bool ReadStringArrayU(C_StringList& list);
    bool ReadBytes(void* target, int32_t n);
    bool ReadBlobA(C_StringA& bytes); // an empty one gives null and false
    // An empty one gives an empty buffer and true. A large one shares this buffer's bytes.
    bool ReadSubBuffer(C_Buffer& buffer);
    bool ReadMultiString(C_MultiString& text);
    bool ReadMultiStringA(C_StringA& text);
    bool ReadMultiStringU(C_StringU& text, bool decodeMarks = false);
    bool SkipMultiString();
    bool ReadRect(S_Rect4& rectangle);

    // These return the value, or `missing` when the record has no more values.
    int32_t ReadInt32Or(int32_t missing);
    int16_t ReadInt16Or(int16_t missing);
    uint16_t ReadUInt16Or(uint16_t missing);
    int8_t ReadInt8Or(int8_t missing);
    bool ReadBoolOr(bool missing);

    // Reads the count of a list whose entries take at least `smallestEntry` bytes each. The result is limited to what
    // the remaining data can hold, so that a wrong count can neither exhaust the memory nor cause an endless loop.
    int32_t ReadCount(int32_t smallestEntry);

    // Reads a list: its count, then readEntry() for each entry, until the record has no more data. Returns the number
    // of entries that were read.
    template <class ReadEntry> int32_t ReadList(int32_t smallestEntry, ReadEntry readEntry)
    {
        const int32_t count = ReadCount(smallestEntry);
        for (int32_t i = 0; i < count; ++i) {
            if (IsRecordUsedUp())
                return i;
            readEntry();
        }
        return count;
    }

    // Moves to the next record of this level and skips deeper ones. Returns false at the end of the data, and at a
    // record that is broken or belongs to a higher level.
    bool NextRecord();

    bool IsRecordUsedUp() const;
    int64_t GetBytesLeft() const { return int64_t{DataLength()} - int64_t{mPosition}; }

private:
    uint8_t* Data() { return static_cast<uint8_t*>(mBody->buffer); }
    uint32_t DataLength() const { return mPart ? mPart : mBody->length.load(std::memory_order_relaxed); }
    bool MustMoveToWrite() const { return mPart || mBody->IsShared(); }
    void MoveToNewBody(int64_t needed);

    // Makes room for `more` bytes at the position, in a body that is not shared, and returns that place. The open
    // record has level 0.
    uint8_t* EnsureCapacity(int64_t more)
    {
        const int64_t needed = int64_t{mPosition} + more;
        if (MustMoveToWrite() || needed > int64_t{mBody->capacity}) [[unlikely]]
            MoveToNewBody(needed);
        uint8_t* const data = Data();
        Store(data + mRecordStart + 4, int32_t{0});
        return data + mPosition;
    }

    // Moves the position behind the n bytes that were written at `place`.
    void Advance(uint8_t* place, uint32_t n)
    {
        const uint32_t position = mPosition + n;
        const uint32_t length = position - mRecordStart;
        mPosition = position;
        if (DataLength() < position)
            mBody->length.store(position, std::memory_order_relaxed);
        Store(place + n - length, length);
    }

    template <class Value> bool Append(Value value)
    {
        uint8_t* const place = EnsureCapacity(sizeof value);
        Store(place, value);
        Advance(place, sizeof value);
        return true;
    }

    template <class Value> static void Store(uint8_t* place, Value value) { std::memcpy(place, &value, sizeof value); }

    template <class Value> Value Load(uint32_t at) const
    {
        Value value;
        std::memcpy(&value, GetData() + at, sizeof value);
        return value;
    }

    // A value must begin inside the current record and end inside the data.
    bool CanRead(int64_t n) const
    {
        const int64_t length = DataLength();
        return int64_t{mPosition} + n <= length && int64_t{mRecordStart} + kHeader <= length &&
               int64_t{mPosition} < int64_t{mRecordStart} + Load<uint32_t>(mRecordStart);
    }

    template <class Value> bool Take(Value& value)
    {
        if (!CanRead(sizeof value))
            return false;
        value = Load<Value>(mPosition);
        mPosition += sizeof value;
        return true;
    }

    // Finds the next text without moving the position.
    bool FindStringA(std::string_view& text) const;
    // Takes `length` characters and their terminator, after the caller has checked that they are there.
    template <class String> void TakeCharacters(String& text, int32_t length);

    template <class Char> bool WriteText(std::basic_string_view<Char> text);
    bool WriteKind(C_MultiString::Kind kind) { return WriteInt16(kind); }

    S_StringData* mBody;
    uint32_t mStart = 0; // where the content begins in the body
    uint32_t mPart = 0;  // the length of the content when it is a part of what another buffer has received
    int32_t mLevel = 0;
    uint32_t mRecordStart = 0;
    uint32_t mPosition = kHeader;
};

} // namespace client
