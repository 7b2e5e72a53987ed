#include "odbc/running_statement.h"

namespace client {

namespace {

std::mutex g_Lock; // held while a driver ends the statement, which must not be freed meanwhile
SQLHSTMT g_Running = SQL_NULL_HSTMT;

void SetRunning(SQLHSTMT statement)
{
    const std::scoped_lock guard(g_Lock);
    g_Running = statement;
}

} // namespace

C_RunningStatement::C_RunningStatement(SQLHSTMT statement, int32_t seconds)
{
    SetRunning(statement);
    if (seconds > 0)
        mWatcher = std::thread([this, seconds] { Watch(seconds); });
}

C_RunningStatement::~C_RunningStatement()
{
    SetRunning(SQL_NULL_HSTMT);
    if (!mWatcher.joinable())
        return;
    {
        const std::scoped_lock guard(mLock);
        mbDone = true;
    }
    mDone.notify_one();
    mWatcher.join();
}

void C_RunningStatement::End(const std::atomic<bool>& isOver)
{
    const std::scoped_lock guard(g_Lock);
    if (g_Running && !isOver) // otherwise it is the next one
        SQLCancel(g_Running);
}

void C_RunningStatement::Watch(int32_t seconds)
{
    constexpr std::chrono::seconds kGrace(1); // for the driver to end it itself, with a better message
    constexpr std::chrono::milliseconds kAgain(200);
    std::unique_lock guard(mLock);
    std::chrono::milliseconds wait = std::chrono::seconds(seconds) + kGrace;
    while (!mDone.wait_for(guard, wait, [this] { return mbDone.load(); })) {
        End(mbDone);
        wait = kAgain;
    }
}

} // namespace client
