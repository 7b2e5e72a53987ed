/*
 * Builds text in a fixed block of memory and cuts what does not fit. After each operation mLength
 * is at most mCapacity and a zero follows the text, so the block needs one byte more than
 * mCapacity.
 */
#include "diagnostics/report_text.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <cstring>

namespace client {

void C_ReportText::Cut(size_t length)
{
    mLength = std::min(length, mLength);
    mMemory[mLength] = 0;
}

void C_ReportText::Append(std::string_view text)
{
    const size_t count = std::min(text.size(), mCapacity - mLength);
    std::memcpy(mMemory + mLength, text.data(), count);
    mLength += count;
    mMemory[mLength] = 0;
}

void C_ReportText::Format(const char* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    const int length = vsnprintf(mMemory + mLength, mCapacity - mLength + 1, format, arguments);
    va_end(arguments);
    // vsnprintf returns the length that the full text would need, even when it was cut. With
    // capacity 10 and 8 characters present, 5 more give 13, which is limited to 10. A negative
    // result adds nothing.
    mLength = std::min(mLength + static_cast<size_t>(std::max(length, 0)), mCapacity);
}

void C_ReportText::PadLine(size_t column)
{
    const size_t lineStart = GetView().rfind('\n') + 1; // npos + 1 is the start
    // A line that already reaches the column gets no spaces.
    while (mLength - lineStart < column && mLength < mCapacity)
        mMemory[mLength++] = ' ';
    mMemory[mLength] = 0;
}

} // namespace client
