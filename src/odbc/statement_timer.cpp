#include "odbc/statement_timer.h"

namespace client {

C_StatementTimer::C_StatementTimer(SQLHSTMT statement, int32_t seconds)
{
    if (seconds > 0)
        mWatcher = std::thread([this, statement, seconds] { Watch(statement, seconds); });
}

C_StatementTimer::~C_StatementTimer()
{
    {
        const std::scoped_lock guard(mLock);
        mbDone = true;
    }
    mDone.notify_one();
    if (mWatcher.joinable())
        mWatcher.join();
}

void C_StatementTimer::Watch(SQLHSTMT statement, int32_t seconds)
{
    constexpr std::chrono::seconds kGrace(1); // for the driver to end it itself, with a better message
    constexpr std::chrono::milliseconds kAgain(200);
    std::unique_lock guard(mLock);
    std::chrono::milliseconds wait = std::chrono::seconds(seconds) + kGrace;
    while (!mDone.wait_for(guard, wait, [this] { return mbDone; })) {
        SQLCancel(statement);
        wait = kAgain; // it may have been between two steps
    }
}

} // namespace client
