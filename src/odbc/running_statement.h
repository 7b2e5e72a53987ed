// The statement on which a driver works just now. Any thread can end it, and it ends when its time is over: many
// drivers ignore the time that they are given.
#pragma once

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <thread>

#include "odbc/odbc_api.h"

namespace client {

// How long a driver may take to end a statement after its time: it may have much to undo. Only tests are less patient.
inline std::chrono::seconds gDriverPatience{60};

// What runs on one thread. Where the other end of the line is dead, ending a statement may take for ever as well.
struct S_RunningPlace
{
    std::mutex lock; // held while a driver ends the statement, which must not be freed meanwhile
    SQLHSTMT statement = SQL_NULL_HSTMT;
    std::atomic<bool> isOverdue{false}; // its time is over, and the driver does not end it at once
    std::atomic<bool> isLost{false};    // it never will
};

class C_RunningStatement
{
public:
    C_RunningStatement(SQLHSTMT statement, int32_t seconds); // 0: takes its time
    ~C_RunningStatement();
    C_RunningStatement(const C_RunningStatement&) = delete;
    C_RunningStatement& operator=(const C_RunningStatement&) = delete;

    // Where statements of this thread can be found by others.
    static void SetPlace(std::shared_ptr<S_RunningPlace> place);
    // Nothing happens while no statement runs, nor between two steps of one: call again until the work is over. A
    // driver may take its time for this, too.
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
