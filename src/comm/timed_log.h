// The text logs of HTTP requests and of embedded controls. Each line has its time and is written at once.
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

    // Takes ownership of the file. When the log is open already, it stays as it is and the new file is closed.
    void Open(std::FILE* file);
    bool IsOpen() const { return mFile != nullptr; }

    // An empty text writes an empty line. The number is left out when it is -1.
    void WriteLine(std::string_view text, int32_t number = -1, std::string_view extra = {});
    void Printf(const char* format, ...); // adds no line end

private:
    void WriteTime();

    std::mutex mLock;
    std::FILE* mFile = nullptr;
    bool mbHasDate = false;
};

extern C_TimedLog g_HttpLog;
extern C_TimedLog g_ActiveXLog;

} // namespace client
