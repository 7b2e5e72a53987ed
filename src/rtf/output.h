// Where documents are written to. They are written twice: once to count the bytes, then into a buffer of that size.
#pragma once

#include <cctype>
#include <charconv>
#include <cstdint>
#include <cstring>
#include <string_view>
#include <utility>

namespace client {

class C_RtfSink
{
public:
    // Without a buffer it only counts. Compact documents leave out the look of text that looks like the text before it.
    explicit C_RtfSink(bool compact, char* buffer = nullptr)
        : isCompact(compact)
        , mBuffer(buffer)
    {
    }

    // Writes words, braces and everything else that is no text of the document.
    void EmitRtfString(std::string_view text)
    {
        Put(text);
        if (!text.empty())
            mIsAfterWord = std::isalnum(static_cast<unsigned char>(text.back()));
    }

    void EmitWord(std::string_view name, std::string_view digits = {})
    {
        Put("\\");
        Put(name);
        Put(digits);
        mIsAfterWord = name.front() >= 'a' && name.front() <= 'z';
    }
    void EmitWord(std::string_view name, int64_t number)
    {
        char digits[24];
        EmitWord(name, {digits, std::to_chars(digits, digits + sizeof digits, number).ptr});
    }
    void EmitWordIf(bool isSet, std::string_view name)
    {
        if (isSet)
            EmitWord(name);
    }
    void EmitUnless(int32_t unset, std::string_view name, int32_t number)
    {
        if (number != unset)
            EmitWord(name, number);
    }
    void EmitIndex(std::string_view name, int32_t index) // of a table's entry; negative ones are not written
    {
        if (index >= 0)
            EmitWord(name, index);
    }

    // Writes text with its escapes. A blank ends the word before it, which would otherwise take in the text.
    void EmitText(std::string_view text)
    {
        if (text.empty())
            return;
        if (std::exchange(mIsAfterWord, false))
            Put(" ");
        Put(text);
    }

    int64_t GetLength() const { return mLength; }

    const bool isCompact;

private:
    void Put(std::string_view text)
    {
        if (mBuffer && !text.empty())
            std::memcpy(mBuffer + mLength, text.data(), text.size());
        mLength += static_cast<int64_t>(text.size());
    }

    char* const mBuffer;
    int64_t mLength = 0;
    bool mIsAfterWord = false;
};

} // namespace client
