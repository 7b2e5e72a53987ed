/*
 * Writes log lines to a file that is handed in once; until then WriteLine and Printf do nothing.
 * Both hold the lock from the time stamp to the flush, so lines of several threads do not mix.
 */
#include "comm/timed_log.h"

#include "base/text/strings.h"
#include "base/text/text_sniffing.h"

#include "platform/system/clock.h"
#include "platform/system/threads.h"

#include <cstdarg>

namespace client {

C_TimedLog g_HttpLog;
C_TimedLog g_ActiveXLog;

C_TimedLog::~C_TimedLog()
{
    if (mFile)
        std::fclose(mFile);
}

void C_TimedLog::Open(std::FILE* file)
{
    const std::scoped_lock guard(mLock);
    if (mFile && file)
        std::fclose(file);
    else if (file)
        mFile = file;
}

// Only the first line has the date.
void C_TimedLog::WriteTime()
{
    // The caller holds mLock and has found mFile set.
    SYSTEMTIME now;
    GetLocalTime(&now);
    if (!std::exchange(mbHasDate, true))
        std::fprintf(mFile, "%02i.%02i.%04i", now.wDay, now.wMonth, now.wYear);
    std::fprintf(mFile, " %02i:%02i:%02i,%03d  ", now.wHour, now.wMinute, now.wSecond, now.wMilliseconds);
}

void C_TimedLog::WriteLine(std::string_view text, int32_t number, std::string_view extra)
{
    if (!mFile)
        return;
    const std::scoped_lock guard(mLock);
    if (!text.empty()) {
        WriteTime();
        std::fprintf(mFile, "0x%08X   %s", GetCurrentThreadId(), AsUtf8(text).c_str());
        if (number != -1)
            std::fprintf(mFile, " %10d", number);
        if (!extra.empty())
            std::fprintf(mFile, "   %s", AsUtf8(extra).c_str());
    }
    // Reached for an empty text too, which drops the number and the extra text.
    std::fputc('\n', mFile);
    std::fflush(mFile);
}

void C_TimedLog::Printf(const char* format, ...)
{
    if (!mFile)
        return;
    const std::scoped_lock guard(mLock);
    WriteTime();
    C_StringA text;
    va_list arguments;
    va_start(arguments, format);
    text.FormatV(format, arguments);
    va_end(arguments);
    // The text is already formatted, so it goes out by fputs: fprintf would read a percent sign in
    // it as a placeholder.
    std::fputs(AsUtf8(text.GetView()).c_str(), mFile);
    std::fflush(mFile);
}

} // namespace client
