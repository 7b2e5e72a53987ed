// The test clock, events, threads and locks.
#include "platform/system/background_work.h"
#include "platform/system/biased_lock.h"
#include "platform/system/clock.h"
#include "platform/system/errors.h"
#include "platform/system/handles.h"
#include "platform/system/threads.h"

#include <gtest/gtest.h>

#include <chrono>
#include <poll.h>
#include <set>
#include <thread>
#include <unistd.h>

using namespace platform;

namespace {

// Reads the machine's steady clock past the platform layer, so that a test can measure how long it
// really took while the test clock jumps ahead.
int64_t RealMilliseconds()
{
    return std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::steady_clock::now().time_since_epoch())
        .count();
}

// The body is a plain function pointer, so the lambdas given here cannot capture anything. That is
// why the tests share locks, events and sums through static variables. The caller has to close the
// handle.
HANDLE StartThread(DWORD (*body)(void*), void* argument = nullptr)
{
    return CreateThread(nullptr, 0, body, argument, 0, nullptr);
}

} // namespace

TEST(HandleTable, ANumberComesBackAfterTwoMillionOthers)
{
    HandleTable<int> table;
    const uint32_t first = table.Add(7);
    EXPECT_EQ(*table.Find(first), 7);
    table.Remove(first);
    uint32_t others = 0;
    // 0 is no number that the table gives out, so the loop is entered. It ends when the first
    // number comes back, and that last round is counted, too.
    for (uint32_t next = 0; next != first; ++others) {
        next = table.Add(8);
        // The cast also catches numbers with the highest bit set, which would be negative and fail
        // the comparison.
        ASSERT_GE(static_cast<int32_t>(next), 0x100000);
        // Until the number is given out again, an old copy of it must find nothing, even though
        // the table keeps receiving new entries.
        ASSERT_TRUE(next == first || !table.Find(first));
        table.Remove(next);
    }
    EXPECT_GT(others, 2'000'000u);
    EXPECT_EQ(table.Count(), 0u);
}

TEST(TestClock, HoursPassWhenAllSleepAndNoneWhenAThreadWorks)
{
    const int64_t begin = RealMilliseconds();
    {
        // This start lies 256 ms before the 32-bit count overflows, so the wait of 5000 ms below
        // crosses that border.
        TestClock clock(0xFFFFFF00);
        const HANDLE night = StartThread([](void*) -> DWORD {
            Sleep(3'600'000);
            return GetTickCount();
        });
        const DWORD before = GetTickCount();
        // This sleep bypasses the layer. For the test clock this thread is still working, so the
        // time must stand still although the other thread sleeps.
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
        EXPECT_EQ(GetTickCount(), before);

        // Both threads now wait in the layer, and the clock jumps to the nearest deadline: this
        // one after 5 seconds, not the one after an hour.
        EXPECT_EQ(WaitForSingleObject(night, 5000), WAIT_TIMEOUT);
        EXPECT_EQ(GetTickCount() - before, 5000u); // the 32-bit tick count has wrapped around
        EXPECT_EQ(WaitForSingleObject(night, INFINITE), 0u);
        DWORD woken = 0;
        EXPECT_TRUE(GetExitCodeThread(night, &woken));
        // The subtraction is unsigned and therefore right across the overflow. The clock did not
        // move before the first wait, so the sleep began at the same tick as before.
        EXPECT_EQ(woken - before, 3'600'000u);
        CloseHandle(night);
        SYSTEMTIME now;
        GetSystemTime(&now);
        // The third number is the weekday: Friday, 15 March 2024, 11:00. One hour has passed, so
        // the test clock began at 10:00.
        EXPECT_EQ(now, (SYSTEMTIME{2024, 3, 5, 15, 11, 0, 0, 0}));
    }
    // More than an hour of test time has to pass in less than two real seconds.
    EXPECT_LT(RealMilliseconds() - begin, 2000);
}

// A thread that waits outside of the platform layer, here for a join, must not stop the test clock.
TEST(TestClock, JumpsAlsoWhenAThreadWaitsOutsideTheLayer)
{
    TestClock clock;
    std::thread sleeper([] { Sleep(60'000); });
    sleeper.join();
    // A clock made without a start value begins at 1'000'000 ms; the sleep adds 60'000.
    EXPECT_EQ(GetTickCount(), 1'060'000u);
}

// The owner of the lock sleeps. The thread that waits for the lock must not keep the test clock from advancing.
TEST(TestClock, AWaitForALockIsASleep)
{
    TestClock clock;
    static CRITICAL_SECTION section;
    section.lock();
    // The owner may lock again without blocking itself, but needs as many unlocks before another
    // thread gets in.
    section.lock();
    const HANDLE other = StartThread([](void*) -> DWORD {
        section.lock();
        section.unlock();
        return GetTickCount();
    });
    // The other thread is blocked in lock() meanwhile. If that counted as work, this sleep would
    // never end.
    Sleep(10'000);
    section.unlock();
    EXPECT_EQ(WaitForSingleObject(other, 1000), WAIT_TIMEOUT); // it was locked twice and released once
    section.unlock();
    EXPECT_EQ(WaitForSingleObject(other, INFINITE), 0u);
    DWORD entered = 0;
    GetExitCodeThread(other, &entered);
    // 1'000'000 at the start, 10'000 of sleep and 1'000 of the wait that timed out. The last
    // unlock follows at once, without further test time.
    EXPECT_EQ(entered, 1'011'000u);
    CloseHandle(other);
}

TEST(Waits, EndWithTheFirstEventOrWithAll)
{
    TestClock clock;
    // The second argument chooses a manual reset, the third the state at the beginning.
    const HANDLE automatic = CreateEvent(nullptr, FALSE, FALSE);
    const HANDLE manual = CreateEvent(nullptr, TRUE, FALSE);
    const HANDLE all[] = {automatic, manual};

    EXPECT_EQ(WaitForMultipleObjects(2, all, FALSE, 0), WAIT_TIMEOUT);
    SetEvent(automatic);
    // The result is the index of the handle that ended the wait, here 0 for the automatic event.
    EXPECT_EQ(WaitForMultipleObjects(2, all, FALSE, 0), 0u);
    EXPECT_EQ(WaitForMultipleObjects(2, all, FALSE, 0), WAIT_TIMEOUT); // the first wait has reset the event

    SetEvent(manual);
    EXPECT_EQ(WaitForMultipleObjects(2, all, FALSE, 0), 1u);
    EXPECT_EQ(WaitForMultipleObjects(2, all, FALSE, 0), 1u); // a manual event stays set
    // The manual event is set and the automatic one is not, so waiting for both has to time out.
    EXPECT_EQ(WaitForMultipleObjects(2, all, TRUE, 50), WAIT_TIMEOUT);
    SetEvent(automatic);
    EXPECT_EQ(WaitForMultipleObjects(2, all, TRUE, 50), 0u);
    const HANDLE turned[] = {manual, automatic};
    // The successful wait for both has reset the automatic event, so it must be set again before
    // the handles are tried in the other order.
    SetEvent(automatic);
    EXPECT_EQ(WaitForMultipleObjects(2, turned, TRUE, 50), 0u);
    EXPECT_EQ(WaitForSingleObject(automatic, 0), WAIT_TIMEOUT); // a wait for all resets each of them

    for (HANDLE handle : all)
        EXPECT_TRUE(CloseHandle(handle));
    // A closed handle is refused at once instead of being waited for, and the reason is left in
    // GetLastError.
    EXPECT_EQ(WaitForSingleObject(manual, 0), WAIT_FAILED);
    EXPECT_EQ(GetLastError(), ERROR_INVALID_HANDLE);
    EXPECT_FALSE(CloseHandle(manual));
    EXPECT_FALSE(SetEvent(manual));
}

// Message queues use this: they wait for handles and for a condition of their own, and are woken through the thread's
// Sleeper.
TEST(Waits, ACallersConditionEndsAWait)
{
    static std::atomic<bool> arrived{false};
    // Current() belongs to the calling thread, so it has to be asked here and not in the poster.
    // The shared pointer keeps the Sleeper alive for as long as the poster may wake it.
    const auto self = Sleeper::Current().shared_from_this();
    const HANDLE never = CreateEvent(nullptr, FALSE, FALSE);
    std::thread poster([self] {
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        // The flag must be set before the wake-up. The other way round, the waiting thread could
        // wake, find the condition false and go back to a sleep without end.
        arrived = true;
        self->Wake();
    });
    // There is one handle, index 0, so 1, the number behind the last handle, stands for the
    // condition.
    EXPECT_EQ(WaitForHandlesOr({&never, 1}, false, kNever, [] { return arrived.load(); }), 1u);
    poster.join();
    CloseHandle(never);
}

TEST(Waits, AWakeUpThatComesWithDataIsNotLost)
{
    constexpr Deadline kLong = 5'000'000;
    int ends[2];
    ASSERT_EQ(pipe(ends), 0);
    ASSERT_EQ(write(ends[1], "x", 1), 1);
    // The wake-up is now pending together with readable data, and the next call sees both at once.
    Sleeper::Current().Wake();
    pollfd data{ends[0], POLLIN, 0};
    // The result counts the descriptors with data; the wake-up is not among them.
    EXPECT_EQ(Sleeper::Current().PollUntil({&data, 1}, Clock::Now() + kLong), 1);
    const Deadline begin = Clock::Now();
    // With no descriptors to watch, just the wake-up kept from before can end this call ahead of
    // its deadline.
    EXPECT_EQ(Sleeper::Current().PollUntil({}, begin + kLong), 0);
    EXPECT_LT(Clock::Now(), begin + kLong);
    close(ends[0]);
    close(ends[1]);
}

TEST(Waits, WhoeverAskedForWorkGivesUpWhenItTakesTooLong)
{
    const HANDLE end = CreateEvent(nullptr, TRUE, FALSE);
    int questions = 0;
    // The callback is asked again and again with the milliseconds waited so far, and false gives
    // the work up. Should 20 questions come before 120 ms are over, the count ends the wait and
    // the check below fails, so this also limits how often it asks. The event is captured by value
    // because the work goes on after the call has returned.
    EXPECT_FALSE(RunInBackground([end] { WaitForSingleObject(end, INFINITE); },
                                 [&](DWORD waited) { return waited < 120 && ++questions < 20; }));
    EXPECT_LT(questions, 20);
    // Lets the abandoned work come to its end.
    SetEvent(end);
    EXPECT_TRUE(RunInBackground([] {}, [](DWORD) { return true; }));
    CloseHandle(end);
}

TEST(Waits, AnIdleThreadIsNotWoken)
{
    static HANDLE end;
    end = CreateEvent(nullptr, FALSE, FALSE);
    const HANDLE idle = StartThread([](void*) -> DWORD { return WaitForSingleObject(end, INFINITE); });
    // Gives the new thread real time to reach its wait, so that its start is not counted among the
    // wake-ups.
    std::this_thread::sleep_for(std::chrono::milliseconds(20));
    const uint64_t before = Sleeper::WakeUps();
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    EXPECT_EQ(Sleeper::WakeUps(), before);
    SetEvent(end);
    EXPECT_EQ(WaitForSingleObject(idle, INFINITE), 0u);
    CloseHandle(idle);
    CloseHandle(end);
}

TEST(Threads, SuspendedUntilResumed)
{
    int mine = 0;
    DWORD id = 0;
    const HANDLE thread = CreateThread(
        nullptr, 0, [](void* argument) -> DWORD { return *static_cast<int*>(argument) + 1; }, &mine, CREATE_SUSPENDED,
        &id);
    EXPECT_NE(id, GetCurrentThreadId());
    EXPECT_EQ(WaitForSingleObject(thread, 5), WAIT_TIMEOUT);
    // The thread has not run yet and reads the variable after it is resumed. An exit code of 42
    // instead of 1 proves that.
    mine = 41;
    // The result is the suspend count from before the call.
    EXPECT_EQ(ResumeThread(thread), 1u);
    EXPECT_EQ(WaitForSingleObject(thread, INFINITE), 0u);
    DWORD exitCode = 0;
    GetExitCodeThread(thread, &exitCode);
    EXPECT_EQ(exitCode, 42u);
    CloseHandle(thread);
}

TEST(Threads, HaveTheUsualRoomAndTheirName)
{
    // The size travels back as a thread's exit code, so it is given in KiB to fit into 32 bits.
    static const auto room = [] {
        pthread_attr_t attributes;
        pthread_getattr_np(pthread_self(), &attributes);
        size_t size = 0;
        pthread_attr_getstacksize(&attributes, &size);
        pthread_attr_destroy(&attributes);
        return static_cast<DWORD>(size >> 10);
    };
    DWORD usual = 0, given = 0;
    // A plain std::thread supplies the size to compare with.
    std::thread([&] { usual = room(); }).join();
    const HANDLE thread = StartThread([](void*) -> DWORD {
        SetThreadName("reads all orders");
        char name[20] = "";
        pthread_getname_np(pthread_self(), name, sizeof name);
        // Linux keeps 15 characters of a thread's name and the closing zero, so the last of these
        // 16 letters is lost.
        EXPECT_STREQ(name, "reads all order");
        return room();
    });
    EXPECT_EQ(WaitForSingleObject(thread, INFINITE), 0u);
    GetExitCodeThread(thread, &given);
    EXPECT_EQ(given, usual);
    CloseHandle(thread);
}

// Many threads use one lock and one auto-reset event; no count may be lost or doubled.
TEST(Threads, LockAndEventUnderLoad)
{
    static CRITICAL_SECTION section;
    static int sum = 0;
    static HANDLE turn;
    // The event begins in the set state, so one thread can pass. It is reset by that thread's wait
    // and set again after the count, and so guards turns like a lock.
    turn = CreateEvent(nullptr, FALSE, TRUE);
    static int turns = 0;
    std::vector<HANDLE> threads;
    for (int i = 0; i < 8; ++i)
        threads.push_back(StartThread([](void*) -> DWORD {
            for (int n = 0; n < 2000; ++n) {
                section.lock();
                ++sum;
                section.unlock();
                if (n % 20 == 0) {
                    WaitForSingleObject(turn, INFINITE);
                    ++turns;
                    SetEvent(turn);
                }
            }
            return 0;
        }));
    EXPECT_EQ(WaitForMultipleObjects(8, threads.data(), TRUE, 60'000), 0u);
    EXPECT_EQ(sum, 16'000);
    // Each of the 8 threads takes a turn at every 20th of its 2000 rounds, 100 times.
    EXPECT_EQ(turns, 800);
    for (HANDLE thread : threads)
        CloseHandle(thread);
    CloseHandle(turn);
}

// One thread holds the lock most of the time, and others take it now and then. Each must see the changes of the last
// one.
TEST(Threads, ABiasedLockKeepsTheDataOfAllThreads)
{
    static BiasedLock lock;
    static int sum = 0;
    static std::atomic<bool> isOver = false;
    // The sum is read at the beginning and written at the end, with 20 nested locks in between. If
    // two threads were ever inside together, one visit would be overwritten and missing from the
    // total.
    static const auto visit = [] {
        const std::lock_guard guard(lock);
        const int before = sum;
        for (int i = 0; i < 20; ++i) { // holds the lock long enough for others to wait
            const std::lock_guard again(lock);
        }
        sum = before + 1;
    };
    constexpr int kOften = 500'000;
    const auto visitOften = [] {
        for (int i = 0; i < kOften; ++i)
            visit();
    };
    // The first half million visits happen before any other thread exists; the second half million
    // compete with the others.
    visitOften();
    std::vector<HANDLE> others;
    for (int i = 0; i < 2; ++i)
        others.push_back(StartThread([](void*) -> DWORD {
            DWORD count = 0;
            for (; !isOver; ++count) {
                visit();
                // The pauses vary from 0 to 99 microseconds, so that the visits fall on different
                // moments of the other thread's work.
                std::this_thread::sleep_for(std::chrono::microseconds(count % 100));
            }
            return count;
        }));
    visitOften();
    isOver = true;
    int visits = 2 * kOften;
    for (const HANDLE other : others) {
        // The sum is read below without the lock, which is allowed once the other threads have
        // ended.
        EXPECT_EQ(WaitForSingleObject(other, 60'000), 0u);
        DWORD count = 0;
        GetExitCodeThread(other, &count);
        visits += static_cast<int>(count);
        CloseHandle(other);
    }
    EXPECT_EQ(sum, visits);
}
