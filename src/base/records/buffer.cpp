#include "base/records/buffer.h"

#include <algorithm>

namespace client {

namespace {

// The body of all empty buffers. The extra reference keeps it shared, so that the first write moves to a new body.
S_StringData* EmptyBody()
{
    static S_StringData* const body = S_StringData::Alloc(12);
    return AddStringReference(body);
}

} // namespace

C_Buffer::C_Buffer()
    : mBody(EmptyBody())
{
}

C_Buffer C_Buffer::WithCapacity(int32_t n)
{
    C_Buffer buffer;
    buffer.MoveToNewBody(n);
    return buffer;
}

C_Buffer C_Buffer::FromBytes(const void* bytes, int32_t n)
{
    C_Buffer buffer;
    if (n > 0)
        std::memcpy(buffer.GetFillBuffer(n).data(), bytes, static_cast<size_t>(n));
    return buffer;
}

std::span<uint8_t> C_Buffer::GetFillBuffer(int32_t n)
{
    MoveToNewBody(n);
    mBody->length.store(static_cast<uint32_t>(n), std::memory_order_relaxed);
    mPart = static_cast<uint32_t>(n); // this is received content
    return {Data(), static_cast<size_t>(n)};
}

C_StringA C_Buffer::CreateWithCapacity(int32_t capacity, int32_t used)
{
    C_StringA body = C_StringA::Sized(capacity);
    if (used < body.GetByteLength())
        body.SetLength(used, 0);
    return body;
}

// The copy of a buffer that was written is read from the first value on. It counts as received content, and a copy of
// that goes on where the original stands.
C_Buffer::C_Buffer(const C_Buffer& other)
    : mBody(AddStringReference(other.mBody))
    , mStart(other.mStart)
    , mPart(other.DataLength())
{
    if (!other.mPart)
        return;
    mLevel = other.mLevel;
    mRecordStart = other.mRecordStart;
    mPosition = other.mPosition;
}

C_Buffer& C_Buffer::operator=(const C_Buffer& other)
{
    return *this = C_Buffer(other);
}

C_Buffer::C_Buffer(C_Buffer&& other) noexcept
    : mBody(std::exchange(other.mBody, EmptyBody()))
    , mStart(std::exchange(other.mStart, 0u))
    , mPart(std::exchange(other.mPart, 0u))
    , mLevel(std::exchange(other.mLevel, 0))
    , mRecordStart(std::exchange(other.mRecordStart, 0u))
    , mPosition(std::exchange(other.mPosition, kHeader))
{
}

C_Buffer& C_Buffer::operator=(C_Buffer&& other) noexcept
{
    ReleaseStringBody(std::exchange(mBody, std::exchange(other.mBody, EmptyBody())));
    mStart = std::exchange(other.mStart, 0u);
    mPart = std::exchange(other.mPart, 0u);
    mLevel = std::exchange(other.mLevel, 0);
    mRecordStart = std::exchange(other.mRecordStart, 0u);
    mPosition = std::exchange(other.mPosition, kHeader);
    return *this;
}

void C_Buffer::Reset()
{
    // A buffer that is filled repeatedly keeps its memory, unless one large package made it huge.
    constexpr uint32_t kMostKept = 0x100000;
    if (MustMoveToWrite() || mBody->capacity > kMostKept) {
        *this = C_Buffer();
        return;
    }
    mBody->length.store(0, std::memory_order_relaxed);
    mLevel = 0;
    mRecordStart = 0;
    mPosition = kHeader;
}

void C_Buffer::ResetWithStartByte()
{
    Reset();
    WriteInt8(kStartByte);
}

void C_Buffer::SetStartByte(uint8_t marker)
{
    if (DataLength() <= kHeader)
        return;
    if (MustMoveToWrite())
        MoveToNewBody(DataLength());
    Store(Data() + kHeader, marker);
}

void C_Buffer::SetBytesFrom(const C_StringA& body)
{
    const auto length = static_cast<uint32_t>(body.GetByteLength());
    if (length == 0)
        return;
    if (MustMoveToWrite() || length > mBody->capacity)
        MoveToNewBody(length);
    std::memcpy(Data(), body.GetDataBytes(), length);
    mBody->length.store(std::max(length, DataLength()), std::memory_order_relaxed);
    mPart = DataLength();
}

void C_Buffer::MoveToNewBody(int64_t needed)
{
    const uint32_t length = DataLength();
    S_StringData* fresh = S_StringData::Alloc(std::max(needed, int64_t{length}));
    std::memcpy(fresh->buffer, GetData(), length);
    fresh->length.store(length, std::memory_order_relaxed);
    ReleaseStringBody(std::exchange(mBody, fresh));
    mStart = mPart = 0;
}

// --- Writing --------------------------------------------------------------------------------------------------------

bool C_Buffer::WriteBytes(const void* bytes, int64_t n)
{
    if (n <= 0)
        return true;
    uint8_t* const place = EnsureCapacity(n);
    std::memcpy(place, bytes, static_cast<size_t>(n));
    Advance(place, static_cast<uint32_t>(n));
    return true;
}

template <class Char> bool C_Buffer::WriteText(std::basic_string_view<Char> text)
{
    const size_t bytes = text.size() * sizeof(Char);
    uint8_t* const place = EnsureCapacity(static_cast<int64_t>(bytes + sizeof(Char)));
    std::memcpy(place, text.data(), bytes);
    Store(place + bytes, Char(0));
    Advance(place, static_cast<uint32_t>(bytes + sizeof(Char)));
    return true;
}

template bool C_Buffer::WriteText(std::string_view);
template bool C_Buffer::WriteText(std::u16string_view);

bool C_Buffer::WriteStringArrayA(const C_StringListA& list)
{
    WriteInt32(list.GetCount());
    for (const C_StringA& text : list)
        WriteStringA(text);
    return true;
}

bool C_Buffer::WriteStringArrayU(const C_StringList& list)
{
    WriteInt32(list.GetCount());
    for (const C_StringU& text : list)
        WriteStringU(text);
    return true;
}

bool C_Buffer::WriteBlobA(const C_StringA& bytes)
{
    WriteInt32(bytes.GetByteLength());
    return WriteBytes(bytes.GetDataBytes(), bytes.GetByteLength());
}

bool C_Buffer::WriteBlob(const C_Buffer& other)
{
    const C_Buffer keep = other; // `other` may be this buffer
    WriteInt32(keep.GetDataLength());
    return WriteBytes(keep.GetData(), keep.GetDataLength());
}

bool C_Buffer::WriteMultiString(const C_MultiString& text)
{
    WriteKind(text.GetKind());
    return text.GetKind() == C_MultiString::kNarrow ? WriteStringA(text.GetA()) : WriteStringU(text.GetU());
}

bool C_Buffer::WriteStringKindA(const C_StringA& text)
{
    WriteKind(C_MultiString::kNarrow);
    return WriteStringA(text);
}

bool C_Buffer::WriteStringAutoU(const C_StringU& text, bool mayNarrow)
{
    if (mayNarrow && text.IsCp1252())
        return WriteStringKindA(text.ToStringA());
    WriteKind(C_MultiString::kWide);
    return WriteStringU(text);
}

bool C_Buffer::WriteRect(const S_Rect4& rectangle)
{
    const int32_t values[] = {rectangle.left, rectangle.top, rectangle.right, rectangle.bottom};
    return WriteInt32Array(values, 4);
}

void C_Buffer::EndRecord()
{
    uint8_t* const place = EnsureCapacity(0);
    Advance(place, 0);
    Store(Data() + mRecordStart + 4, mLevel);
    // The next header becomes part of the data when its first value is written.
    mRecordStart = mPosition;
    mPosition = static_cast<uint32_t>(CheckSizeFitsInt(int64_t{mPosition} + kHeader));
}

// --- Reading --------------------------------------------------------------------------------------------------------

bool C_Buffer::ReadBool(bool& value)
{
    int16_t word;
    if (!Take(word))
        return false;
    value = word != 0;
    return true;
}

bool C_Buffer::ReadPointer(intptr_t& value)
{
    int32_t word;
    if (!Take(word))
        return false;
    value = word;
    return true;
}

template <class String> void C_Buffer::TakeCharacters(String& text, int32_t length)
{
    // All empty texts share one body, so a list of them takes little more memory than its bytes.
    static const String kEmpty(typename String::View{});
    const size_t size = sizeof(typename String::Character) * static_cast<size_t>(length);
    if (length == 0)
        text = kEmpty;
    else
        std::memcpy(text.GetFillBuffer(length), GetData() + mPosition, size);
    mPosition += static_cast<uint32_t>(size + sizeof(typename String::Character));
}

// Finds the next text in place.
bool C_Buffer::FindStringA(std::string_view& text) const
{
    if (!CanRead(1))
        return false;
    const char* start = reinterpret_cast<const char*>(GetData()) + mPosition;
    const void* end = std::memchr(start, 0, DataLength() - mPosition);
    if (!end)
        return false;
    text = {start, static_cast<const char*>(end)};
    return true;
}

bool C_Buffer::ReadStringA(C_StringA& text)
{
    std::string_view found;
    if (!FindStringA(found))
        return false;
    TakeCharacters(text, static_cast<int32_t>(found.size()));
    return true;
}

bool C_Buffer::ReadStringU(C_StringU& text)
{
    if (!CanRead(2))
        return false;
    // The 16-bit units may stand at odd addresses.
    uint32_t end = mPosition;
    while (Load<char16_t>(end) != 0) {
        end += 2;
        if (int64_t{end} + 2 > int64_t{DataLength()})
            return false;
    }
    TakeCharacters(text, static_cast<int32_t>((end - mPosition) / 2));
    return true;
}

bool C_Buffer::ReadStringA_NoCache(C_StringA& text)
{
    if (!ReadStringA(text))
        return false;
    text.MakeUnique();
    return true;
}

bool C_Buffer::ReadStringU_NoCache(C_StringU& text)
{
    if (!ReadStringU(text))
        return false;
    text.MakeUnique();
    return true;
}

bool C_Buffer::ReadStringArrayA(C_StringListA& list)
{
    uint32_t count;
    if (!Take(count))
        return false;
    list.RemoveAll();
    C_StringA text;
    for (; count > 0; --count) {
        if (!ReadStringA(text))
            return false;
        list.Add(text);
    }
    return true;
}

bool C_Buffer::ReadStringArrayU(C_StringList& list)
{
    uint32_t count;
    if (!Take(count))
        return false;
    list.RemoveAll();
    C_StringU text;
    for (; count > 0; --count) {
        if (!ReadStringU(text))
            return false;
        list.Add(text);
    }
    return true;
}

bool C_Buffer::ReadBytes(void* target, int32_t n)
{
    if (n < 0 || !CanRead(n))
        return false;
    std::copy_n(GetData() + mPosition, n, static_cast<uint8_t*>(target)); // memcpy allows no null target
    mPosition += static_cast<uint32_t>(n);
    return true;
}

bool C_Buffer::ReadBlobA(C_StringA& bytes)
{
    const int32_t n = ReadInt32Or(0);
    if (n <= 0 || !CanRead(n)) {
        bytes.Clear();
        return false;
    }
    bytes = C_StringA::FromBytes(GetData() + mPosition, n);
    mPosition += static_cast<uint32_t>(n);
    return true;
}

bool C_Buffer::ReadSubBuffer(C_Buffer& buffer)
{
    const int32_t n = ReadInt32Or(0);
    if (n <= 0 || !CanRead(n)) {
        buffer.Reset();
        if (n > 0)
            mPosition = DataLength(); // nobody knows where the next value begins
        return n <= 0;
    }
    // A small content has its own bytes, because it may be kept for long, and what it shares would stay with it.
    constexpr int32_t kShared = 64 << 10;
    if (n < kShared) {
        buffer = FromBytes(GetData() + mPosition, n);
    } else {
        const uint32_t start = mStart + mPosition;
        buffer = *this;
        buffer.mStart = start;
        buffer.mPart = static_cast<uint32_t>(n);
        buffer.mLevel = 0;
        buffer.mRecordStart = 0;
        buffer.mPosition = kHeader;
    }
    mPosition += static_cast<uint32_t>(n);
    return true;
}

bool C_Buffer::ReadMultiString(C_MultiString& text)
{
    text.Clear();
    bool isWide;
    if (!ReadBool(isWide))
        return false;
    if (!isWide) {
        C_StringA narrow;
        const bool complete = ReadStringA(narrow);
        text.SetA(narrow);
        return complete;
    }
    C_StringU wide;
    const bool complete = ReadStringU(wide);
    text.SetU(wide);
    return complete;
}

bool C_Buffer::ReadMultiStringA(C_StringA& text)
{
    bool isWide;
    if (!ReadBool(isWide))
        return false;
    if (!isWide)
        return ReadStringA(text);
    C_StringU wide;
    if (!ReadStringU(wide))
        return false;
    text = wide.ToStringA();
    return true;
}

bool C_Buffer::ReadMultiStringU(C_StringU& text, bool decodeMarks)
{
    bool isWide;
    if (!ReadBool(isWide))
        return false;
    if (isWide) {
        if (!ReadStringU(text))
            return false;
        if (decodeMarks)
            text.DecodeUtf16Bom();
        return true;
    }
    std::string_view narrow;
    if (!FindStringA(narrow))
        return false;
    mPosition += static_cast<uint32_t>(narrow.size()) + 1;
    constexpr std::string_view kUtf8Mark = "\xEF\xBB\xBF";
    if (decodeMarks && narrow.starts_with(kUtf8Mark))
        C_StringU::FromUtf8(narrow.data() + kUtf8Mark.size(), static_cast<int32_t>(narrow.size() - kUtf8Mark.size()),
                            text);
    else
        C_StringU::FromAnsi(narrow, text);
    return true;
}

bool C_Buffer::SkipMultiString()
{
    int16_t kind;
    if (!Take(kind))
        return false;
    if (kind == C_MultiString::kWide) {
        C_StringU wide;
        return ReadStringU(wide);
    }
    C_StringA narrow;
    return ReadStringA(narrow) && kind == C_MultiString::kNarrow;
}

bool C_Buffer::ReadRect(S_Rect4& rectangle)
{
    // Each side is read even if another one fails.
    const bool left = Take(rectangle.left);
    const bool top = Take(rectangle.top);
    const bool right = Take(rectangle.right);
    const bool bottom = Take(rectangle.bottom);
    return left && top && right && bottom;
}

int32_t C_Buffer::ReadInt32Or(int32_t missing)
{
    Take(missing);
    return missing;
}

int16_t C_Buffer::ReadInt16Or(int16_t missing)
{
    Take(missing);
    return missing;
}

uint16_t C_Buffer::ReadUInt16Or(uint16_t missing)
{
    Take(missing);
    return missing;
}

int8_t C_Buffer::ReadInt8Or(int8_t missing)
{
    Take(missing);
    return missing;
}

bool C_Buffer::ReadBoolOr(bool missing)
{
    ReadBool(missing);
    return missing;
}

int32_t C_Buffer::ReadCount(int32_t smallestEntry)
{
    const int64_t count = ReadInt32Or(0);
    const int64_t possible = std::max<int64_t>(GetBytesLeft(), 0) / std::max(smallestEntry, 1);
    return static_cast<int32_t>(std::clamp<int64_t>(count, 0, possible));
}

bool C_Buffer::NextRecord()
{
    const int64_t dataLength = DataLength();
    while (int64_t{mRecordStart} + kHeader <= dataLength) {
        const int32_t length = Load<int32_t>(mRecordStart);
        const int32_t level = Load<int32_t>(mRecordStart + 4);
        if (level < mLevel)
            return false;
        // A length that would keep the position where it is, or lead beyond the data, ends the reading for good.
        if (length < int32_t{kHeader} || int64_t{mRecordStart} + length > dataLength) {
            mRecordStart = static_cast<uint32_t>(dataLength);
            mPosition = mRecordStart + kHeader;
            return false;
        }
        mRecordStart += static_cast<uint32_t>(length);
        mPosition = mRecordStart + kHeader;
        if (level == mLevel)
            return int64_t{mPosition} < dataLength;
    }
    return false;
}

bool C_Buffer::IsRecordUsedUp() const
{
    return !CanRead(1);
}

} // namespace client
