// Ends the process when a call hangs that nobody else can end. Each watchdog guards one kind of call; its thread looks
// once a minute while such a call runs, warns in the last minute, and sleeps otherwise.
#pragma once

#include "base/string_u.h"

#include "platform/system/threads.h"

#include <atomic>

namespace client {

class C_Watchdog
{
public:
    // The name stands in the messages. A time-out of 0 seconds switches the watchdog off.
    constexpr C_Watchdog(const char16_t* name, int32_t timeout)
        : mName(name)
        , mTimeout(timeout)
    {
    }

    // From whoever makes the call, before and after it.
    void Start(const C_StringU& callName = C_StringU());
    void End() { mCallStart = 0; }

    void SetTimeout(int32_t seconds) { mTimeout = seconds; }

private:
    bool StartThread();
    void Check(int64_t callStart);
    void WatchForEver();
    C_StringU DescribeCall();

    const char16_t* const mName;
    std::atomic<int32_t> mTimeout;
    std::atomic<int64_t> mCallStart{0}; // seconds since 1970; 0 while no call runs
    std::atomic<bool> mHasThread{false};
    HANDLE mWakeObject = 0;
    std::mutex mLock;
    C_StringU* mCallName = nullptr; // stays until the very end, as the thread does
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
