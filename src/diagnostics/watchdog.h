// Ends the process when a call hangs that cannot be ended otherwise. Each watchdog guards one kind of call, which may
// run on any thread and may be nested. Its thread checks once a minute while such a call runs, and shows a warning in
// the last minute before the time-out.
#pragma once

#include "base/text/string_u.h"

#include "platform/system/threads.h"

#include <atomic>
#include <vector>

namespace client {

class C_Watchdog
{
public:
    // The name appears in the messages. A time-out of 0 seconds switches the watchdog off.
    constexpr C_Watchdog(const char16_t* name, int32_t timeout)
        : mName(name)
        , mTimeout(timeout)
    {
    }

    // Called by the thread that makes the call, before and after it.
    void Start(const C_StringU& callName = C_StringU());
    void End();

private:
    struct S_Call
    {
        DWORD thread;
        int64_t start; // seconds since 1970
        C_StringU name;
    };

    bool StartThread();
    void Check(const S_Call& call);
    void WatchForEver();
    bool FindOldestCall(S_Call& call);

    const char16_t* const mName;
    const int32_t mTimeout;
    std::atomic<bool> mHasThread{false};
    HANDLE mWakeObject = 0;
    std::mutex mLock;
    std::vector<S_Call>* mCalls = nullptr; // in the order of their start; never deleted
};

inline constinit C_Watchdog g_AXWatchdog(u"AXWatchdog", 0);
inline constinit C_Watchdog g_SWWatchdog(u"SWWatchdog", 600);
inline constinit C_Watchdog g_RTFWatchdog(u"RTFWatchdog", 0);

inline void StartAXWatchdog(const C_StringU& callName) // calls into hosted controls
{
    g_AXWatchdog.Start(callName);
}

inline void StartSWWatchdog() // stack walks
{
    g_SWWatchdog.Start();
}

inline void StartRTFWatchdog() // calls into the text editor's engine
{
    g_RTFWatchdog.Start();
}

[[noreturn]] void KillOwnProcess(); // with code 0

} // namespace client
