// Ends a statement whose time is over. Many drivers ignore the time that they are given.
#pragma once

#include <condition_variable>
#include <mutex>
#include <thread>

#include "odbc/odbc_api.h"

namespace client {

class C_StatementTimer
{
public:
    C_StatementTimer(SQLHSTMT statement, int32_t seconds); // 0: takes its time
    ~C_StatementTimer();
    C_StatementTimer(const C_StatementTimer&) = delete;
    C_StatementTimer& operator=(const C_StatementTimer&) = delete;

private:
    void Watch(SQLHSTMT statement, int32_t seconds);

    std::mutex mLock;
    std::condition_variable mDone;
    bool mbDone = false;
    std::thread mWatcher;
};

} // namespace client
