// Text in memory that was there before. A crash report is written into it, since the heap may be broken by then:
// nothing here allocates or locks. What does not fit is cut.
#pragma once

#include "base/client.h"

#include <string_view>

namespace client {

class C_ReportText
{
public:
    constexpr C_ReportText(char* memory, size_t size)
        : mMemory(memory)
        , mCapacity(size - 1)
    {
    }
    template <size_t size>
    explicit constexpr C_ReportText(char (&memory)[size])
        : C_ReportText(memory, size)
    {
    }

    std::string_view GetView() const { return {mMemory, mLength}; }
    const char* GetText() const { return mMemory; }
    size_t GetLength() const { return mLength; }

    void Clear() { Cut(0); }
    void Cut(size_t length);

    void Append(std::string_view text);
    void Format(const char* format, ...) __attribute__((format(printf, 2, 3))); // of the C library
    void PadLine(size_t column); // with blanks, up to that column of the last line

private:
    char* mMemory;
    size_t mCapacity; // without the terminator
    size_t mLength = 0;
};

} // namespace client
