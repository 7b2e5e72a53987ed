// A helper program runs in a process of its own and exchanges messages with this one. Here it is a script that sends
// back what it gets.
#include "platform/system/helper_program.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <unistd.h>
#include <vector>

namespace platform {
namespace {

// Runs small shell scripts as helper programs and checks what comes back. MakeScript writes the
// script, and Listener gives the HelperProgram two callbacks that record each message and each end
// through Note, under the lock. Await blocks the test until enough of both have arrived, or fails
// after a minute. The callbacks hold a pointer to the fixture, so a HelperProgram must not outlive
// it.
class Helper : public testing::Test
{
protected:
    ~Helper() override { std::filesystem::remove(mScript); }

    std::string MakeScript(const std::string& command)
    {
        std::ofstream(mScript) << "#!/bin/sh\n" << command << '\n';
        std::filesystem::permissions(mScript, std::filesystem::perms::owner_all);
        return mScript;
    }
    HelperProgram::Listener Listener()
    {
        return {[this](std::string message) { Note([&] { mHeard.push_back(std::move(message)); }); },
                [this] { Note([&] { ++mEnds; }); }};
    }
    void Note(const auto& change)
    {
        const std::lock_guard guard(mLock);
        change();
        mChanged.notify_all();
    }
    bool Await(size_t messages, int ends)
    {
        std::unique_lock guard(mLock);
        return mChanged.wait_for(guard, std::chrono::seconds(60),
                                 [&] { return mHeard.size() >= messages && mEnds >= ends; });
    }

    const std::string mScript = testing::TempDir() + "helper-" + std::to_string(getpid());
    std::mutex mLock;
    std::condition_variable mChanged;
    std::vector<std::string> mHeard;
    int mEnds = 0;
};

TEST_F(Helper, GetsAndSendsMessagesOfAllSizes)
{
    std::vector<std::string> sent;
    // Each message has a letter of its own, so a mix-up would show. With the four bytes of its
    // length, the one of 2^18 - 4 fills exactly 2^18 bytes.
    for (const size_t size : {0, 1, 5, 1 << 18, (1 << 18) - 4, 3'000'000, 7})
        sent.push_back(std::string(size, static_cast<char>('a' + sent.size())));
    const auto countOpenFiles = [] { return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {}); };
    const ptrdiff_t openFiles = countOpenFiles();
    {
        HelperProgram helper(MakeScript("exec cat <&3 >&3"), {}, Listener());
        for (const std::string& message : sent)
            helper.Send(message);
        ASSERT_TRUE(Await(sent.size(), 0));
        EXPECT_TRUE(mHeard == sent);
        EXPECT_EQ(mEnds, 0);
    }
    // The destructor must have reported the end and closed its files before it returned.
    EXPECT_EQ(mEnds, 1);
    EXPECT_EQ(countOpenFiles(), openFiles);
}

TEST_F(Helper, GetsVariablesAndNoOtherOpenFiles)
{
    setenv("HELPER_SAMPLE", "old", 1);
    // dup2 gives a number that stays open across exec unless somebody closes it.
    const int open = dup2(0, 50); // the helper must not keep files of this program open
    // The length of the message comes first, as four bytes.
    HelperProgram helper(MakeScript("test -e /proc/self/fd/50 && files=more || files=none\n"
                                    "text=\"$HELPER_SAMPLE $HELPER_OTHER $files\"\n"
                                    "printf \"\\\\0$(printf %o ${#text})\\\\0\\\\0\\\\0%s\" \"$text\" >&3"),
                         {{"HELPER_SAMPLE", "new"}, {"HELPER_OTHER", "a=b"}}, Listener());
    ASSERT_TRUE(Await(1, 1)) << "it ends by itself";
    // These are 12 characters, 14 in octal, so the script sent the bytes 12, 0, 0, 0, the lowest
    // first.
    EXPECT_EQ(mHeard[0], "new a=b none");
    close(open);
    unsetenv("HELPER_SAMPLE");
}

TEST_F(Helper, IsKilledWhenItDoesNotEnd)
{
    const std::string file = mScript + "-number";
    {
        // Closing descriptor 3 counts as the end of the connection, yet the process sleeps on, so
        // the destructor has to kill it.
        HelperProgram stubborn(MakeScript("echo $$ > " + file + "; exec 3>&-; sleep 600"), {}, Listener());
        EXPECT_TRUE(Await(0, 1));
    }
    pid_t process = 0;
    std::ifstream(file) >> process;
    std::filesystem::remove(file);
    ASSERT_GT(process, 1);
    // Signal 0 only asks whether the process exists. A killed child that nobody has waited for
    // would still be found.
    EXPECT_EQ(kill(process, 0), -1);
}

TEST_F(Helper, TellsItsEndOnce)
{
    {
        HelperProgram missing(mScript + "-none", {}, Listener());
        EXPECT_TRUE(Await(0, 1));
        missing.Send("nobody hears this");
    }
    EXPECT_EQ(mEnds, 1);
    // A message that cannot be so long ends the connection.
    HelperProgram wrong(MakeScript("printf '\\001\\000\\000\\020x' >&3; sleep 60"), {}, Listener());
    // The bytes 1, 0, 0, 16 announce 268435457 bytes. mEnds still counts the end of the first
    // helper, hence 2.
    EXPECT_TRUE(Await(0, 2));
    EXPECT_TRUE(mHeard.empty());
}

} // namespace
} // namespace platform
