#include "odbc/running_statement.h"

namespace client {

namespace {

std::shared_ptr<S_RunningPlace>& OwnPlace()
{
    thread_local auto place = std::make_shared<S_RunningPlace>();
    return place;
}

void SetRunning(S_RunningPlace& place, SQLHSTMT statement)
{
    const std::scoped_lock guard(place.lock);
    place.statement = statement;
}

} // namespace

C_RunningStatement::C_RunningStatement(SQLHSTMT statement, int32_t seconds)
    : mPlace(OwnPlace())
{
    SetRunning(*mPlace, statement);
    if (seconds > 0)
        mWatcher = std::thread([this, seconds] { Watch(seconds); });
}

C_RunningStatement::~C_RunningStatement()
{
    SetRunning(*mPlace, SQL_NULL_HSTMT);
    if (!mWatcher.joinable())
        return;
    {
        const std::scoped_lock guard(mLock);
        mbDone = true;
    }
    mDone.notify_one();
    mWatcher.join();
    mPlace->isOverdue = mPlace->isLost = false;
}

void C_RunningStatement::SetPlace(std::shared_ptr<S_RunningPlace> place)
{
    OwnPlace() = std::move(place);
}

void C_RunningStatement::End(S_RunningPlace& place, const std::atomic<bool>& isOver)
{
    const std::scoped_lock guard(place.lock);
    if (place.statement && !isOver) // otherwise a later statement would be cancelled
        SQLCancel(place.statement);
}

void C_RunningStatement::Watch(int32_t seconds)
{
    constexpr std::chrono::seconds kGrace(1); // so that the driver can end it first, with a better message
    constexpr std::chrono::seconds kUsual(1); // for the driver to end it after it was asked to
    constexpr std::chrono::milliseconds kAgain(200);
    std::unique_lock guard(mLock);
    const auto isDone = [this] { return mbDone.load(); };
    if (mDone.wait_for(guard, std::chrono::seconds(seconds) + kGrace, isDone))
        return;
    // Cancelling may block for ever, so another thread does it.
    const auto isOver = std::make_shared<std::atomic<bool>>(false);
    std::thread([place = mPlace, isOver, kAgain] {
        while (!*isOver) {
            End(*place, *isOver);
            std::this_thread::sleep_for(kAgain);
        }
    }).detach();
    if (!mDone.wait_for(guard, kUsual, isDone)) {
        mPlace->isOverdue = true;
        mPlace->isLost = !mDone.wait_for(guard, gDriverPatience, isDone);
        mDone.wait(guard, isDone);
    }
    *isOver = true;
}

} // namespace client
