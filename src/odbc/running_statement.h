// The statement that a driver is executing at the moment. Any thread can cancel it. It is also cancelled when its time
// limit is over, because many drivers ignore the limit.
#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <thread>

#include "odbc/odbc_api.h"

namespace client {

// How long a driver may take to end a statement after its time limit; it may have much to roll back. Tests set a
// shorter time.
inline std::chrono::seconds gDriverPatience{60};

// The running statement of one thread. When the connection is dead, cancelling it may block for ever too.
struct S_RunningPlace
{
    std::mutex lock; // held while a driver cancels the statement, so that it is not freed meanwhile
    SQLHSTMT statement = SQL_NULL_HSTMT;
    std::atomic<bool> isOverdue{false}; // the time limit is over, and the driver did not end the statement at once
    std::atomic<bool> isLost{false};    // the driver does not react any more
};

class C_RunningStatement
{
public:
    C_RunningStatement(SQLHSTMT statement, int32_t seconds); // 0: no time limit
    ~C_RunningStatement();
    C_RunningStatement(const C_RunningStatement&) = delete;
    C_RunningStatement& operator=(const C_RunningStatement&) = delete;

    // Sets where other threads find the running statement of this thread.
    static void SetPlace(std::shared_ptr<S_RunningPlace> place);
    // Cancels the running statement. Has no effect when none runs at this moment, even between two steps of one, so it
    // must be repeated until the work is over. The driver may block this call.
    static void End(S_RunningPlace& place, const std::atomic<bool>& isOver);

private:
    void Watch(int32_t seconds);

    const std::shared_ptr<S_RunningPlace> mPlace;
    std::mutex mLock;
    std::condition_variable mDone;
    std::atomic<bool> mbDone{false};
    std::thread mWatcher;
};

} // namespace client
