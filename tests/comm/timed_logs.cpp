// Logs whose lines begin with their time.
#include "comm/timed_log.h"

#include "platform/system/clock.h"
#include "platform/system/threads.h"

#include <gtest/gtest.h>

using namespace client;

TEST(TimedLogs, OnlyTheFirstLineHasTheDate)
{
    TestClock clock(1'000'000, {2020, 8, 4, 20, 8, 11, 12, 345});
    setenv("TZ", "UTC", 1);
    tzset();
    char* text = nullptr;
    size_t size = 0;
    {
        C_TimedLog log;
        log.WriteLine("too early");
        log.Printf("too early");
        EXPECT_FALSE(log.IsOpen());
        log.Open(open_memstream(&text, &size));
        EXPECT_TRUE(log.IsOpen());
        log.WriteLine("first");
        log.WriteLine({});
        log.WriteLine("second", 17, "more");
        log.WriteLine("nothing", 0);
        log.Printf("%s %d\n", "third", 3);
    }
    unsetenv("TZ");
    tzset();
    char thread[20];
    snprintf(thread, sizeof thread, "0x%08X", GetCurrentThreadId());
    EXPECT_EQ(std::string(text, size), "20.08.2020 08:11:12,345  " + std::string(thread) + "   first\n\n" +
                                           " 08:11:12,345  " + thread + "   second         17   more\n" +
                                           " 08:11:12,345  " + thread + "   nothing          0\n" +
                                           " 08:11:12,345  third 3\n");
    free(text);
}
