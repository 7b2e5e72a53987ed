// Writes lists of which both client and server keep a copy. All entries are written, not only the changed ones.
#pragma once

#include "sample/record.h"

#include <string>

namespace sample {

// Writes a flag, the count, count / 32 + 1 mask words with all bits set, and then the entries
// through writeOne. 40 entries get 2 mask words, and so do 32; an empty list gets none.
template <class WriteOne> void WriteAll(C_Buffer& buffer, size_t count, WriteOne writeOne)
{
    buffer.WriteBoolByte(true);
    buffer.WriteInt32(static_cast<int32_t>(count));
    for (size_t i = 0; count > 0 && i < count / 32 + 1; ++i)
        buffer.WriteInt32(-1);
    for (size_t i = 0; i < count; ++i)
        writeOne(i);
}

inline void WriteNumbers(C_Buffer& buffer, const std::vector<int32_t>& numbers)
{
    WriteAll(buffer, numbers.size(), [&](size_t i) { buffer.WriteInt32(numbers[i]); });
}

inline void WriteDoubles(C_Buffer& buffer, const std::vector<double>& numbers)
{
    WriteAll(buffer, numbers.size(), [&](size_t i) { buffer.WriteDouble(numbers[i]); });
}

// Changes one of them.
inline void WriteOneText(C_Buffer& buffer, size_t count, size_t place, std::string_view utf8)
{
    // The entries go to a buffer of their own because their length in bytes is written before
    // them.
    C_Buffer texts;
    texts.WriteBoolByte(true);
    texts.WriteInt32(static_cast<int32_t>(count));
    // Only the bit of the changed entry is set, counted from the highest: place 33 gives word 1
    // the value 0x40000000. place has to be less than count.
    for (size_t i = 0; i < count / 32 + 1; ++i)
        texts.WriteInt32(i == place / 32 ? static_cast<int32_t>(0x80000000U >> place % 32) : 0);
    texts.WriteInt8(true); // UTF-16
    texts.WriteStringU(Text(utf8));
    buffer.WriteInt32(texts.GetDataLength());
    buffer.WriteBlob(texts);
}

inline void WriteTexts(C_Buffer& buffer, const std::vector<std::string>& utf8)
{
    C_Buffer texts;
    texts.WriteBoolByte(true);
    texts.WriteInt32(static_cast<int32_t>(utf8.size()));
    // Unlike WriteAll, this writes one mask word even for an empty list.
    for (size_t i = 0; i < utf8.size() / 32 + 1; ++i)
        texts.WriteInt32(-1);
    for (const std::string& text : utf8) {
        texts.WriteInt8(true); // UTF-16
        texts.WriteStringU(Text(text));
    }
    buffer.WriteInt32(texts.GetDataLength());
    buffer.WriteBlob(texts);
}

} // namespace sample
