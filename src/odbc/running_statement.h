// The statement on which a driver works just now. Any thread can end it, and it ends when its time is over: many
// drivers ignore the time that they are given.
#pragma once

#include <atomic>
#include <condition_variable>
#include <mutex>
#include <thread>

#include "odbc/odbc_api.h"

namespace client {

class C_RunningStatement
{
public:
    C_RunningStatement(SQLHSTMT statement, int32_t seconds); // 0: takes its time
    ~C_RunningStatement();
    C_RunningStatement(const C_RunningStatement&) = delete;
    C_RunningStatement& operator=(const C_RunningStatement&) = delete;

    // Nothing happens while no statement runs, nor between two steps of one: call again until the work is over. A
    // driver may take its time for this, too.
    static void End(const std::atomic<bool>& isOver);

private:
    void Watch(int32_t seconds);

    std::mutex mLock;
    std::condition_variable mDone;
    std::atomic<bool> mbDone{false};
    std::thread mWatcher;
};

} // namespace client
