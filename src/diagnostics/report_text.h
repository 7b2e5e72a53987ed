// Text in memory that the caller provides. Crash reports are written with it, because the heap may be broken: nothing
// here allocates or locks. Text that does not fit is cut.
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
    void Format(const char* format, ...) __attribute__((format(printf, 2, 3))); // as in the C library
    void PadLine(size_t column); // adds blanks up to that column of the last line

private:
    char* mMemory;
    size_t mCapacity; // without the terminator
    size_t mLength = 0;
};

} // namespace client
