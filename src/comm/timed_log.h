// The text logs of HTTP requests and of embedded controls: each line with its time, written at once.
#pragma once

#include "base/text/strings.h"

#include <cstdio>
#include <mutex>
#include <string_view>

namespace client {

class C_TimedLog
{
public:
    ~C_TimedLog();

    // Takes the file over; a log that is open stays as it is and the file is closed.
    void Open(std::FILE* file);
    bool IsOpen() const { return mFile != nullptr; }

    // Without a text an empty line. The number -1 is left out.
    void WriteLine(std::string_view text, int32_t number = -1, std::string_view extra = {});
    void Printf(const char* format, ...); // no line end of its own

private:
    void WriteTime();

    std::mutex mLock;
    std::FILE* mFile = nullptr;
    bool mbHasDate = false;
};

extern C_TimedLog g_HttpLog;
extern C_TimedLog g_ActiveXLog;

} // namespace client
