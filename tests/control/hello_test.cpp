// The first sample server, which runs as a program of its own beside the client.

#include "tests/client_run.h"

#include "sample/door.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <filesystem>

using namespace client;

namespace hello_test {

// The program prints the client's command line as its first line. The test passes it on and then
// operates the form.
TEST(Hello, ShowsItsFormAnswersAndEndsWithTheClient)
{
    const TestStage stage;
    const std::filesystem::path folder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    // The quotes keep a path with spaces together in the shell.
    FILE* const program = popen(("'" + (folder / "hello").string() + "'").c_str(), "r");
    ASSERT_TRUE(program);
    char line[200] = "";
    ASSERT_TRUE(std::fgets(line, sizeof line, program));
    {
        const ClientRun run(C_StringA(line).ToStringU());
        ASSERT_TRUE(run.HasStarted());
        Screen().Click("Press");
        EXPECT_TRUE(Screen().Find(u"Pressed 1 times"));
        Screen().Key(VK_RETURN);
        EXPECT_TRUE(Screen().Find(u"Pressed 2 times"));
    }
    // pclose waits for the program, which ends with its client. The client must therefore be gone
    // first, and the block above sees to that.
    EXPECT_EQ(pclose(program), 0);
}

// After a broken connection the client comes back, so the server waits for it. After CloseClient it ends.
TEST(Hello, WaitsForTheClientAfterABreakdown)
{
    using namespace std::chrono_literals;
    const TestStage stage;
    sample::Server server(sample::Commands().Show(sample::Form(100, "Order")), [](const auto& event, auto& commands) {
        if (event.IsCloseRequest())
            commands.CloseClient();
    });
    // The server already listens on this port, so a second listener must be refused.
    sample::S_Listener taken{.port = server.GetPort()};
    EXPECT_THROW(sample::OpenListener(taken), std::system_error);
    // Declared before the thread, so it still exists when the thread's destructor joins.
    std::atomic<bool> hasEnded{false};
    std::jthread waiting([&] {
        server.WaitForEnd();
        hasEnded = true;
    });
    {
        const ClientRun run(server);
        server.Next(sample::Fault::HangUpAfter);
        Screen().Wait(5000);
        EXPECT_TRUE(server.IsConnected());
        // The breakdown alone must not let WaitForEnd return.
        EXPECT_FALSE(hasEnded);
    }
    waiting.join();
}

TEST(Commands, ACopyCanBeContinued)
{
    const auto length = [](const sample::Commands& commands) {
        // The header exists once per buffer, however many commands follow, so it must not count in
        // the multiples below.
        return commands.GetBuffer().GetDataLength() - int32_t{C_Buffer::kHeader};
    };
    const sample::Commands first = sample::Commands().Raw(COM_NOTHING__);
    sample::Commands second = first;
    second.Raw(COM_NOTHING__);
    EXPECT_EQ(length(second), 2 * length(first));
    sample::Commands third;
    third = second;
    EXPECT_EQ(length(third.Raw(COM_NOTHING__)), 3 * length(first));
}

// Each answer brings one question more, before those that wait.
TEST(Commands, ThousandsOfQuestionsWaitForTheirTurn)
{
    constexpr int32_t kCount = 20'000;
    sample::Commands commands;
    for (int32_t i = 0; i < kCount; ++i)
        commands.Ask(COM_OOB_StillAlive, i);
    int32_t asked = 0;
    for (; !commands.IsEmpty(); ++asked) {
        // Cuts the commands after their first question. The number is read before commands gets
        // its new value.
        auto rest = commands.TakeRest();
        const bool isFirst = commands.GetRequest() >= 0;
        commands = isFirst ? sample::Commands().Ask(COM_OOB_StillAlive, -1) : sample::Commands();
        if (rest)
            commands.Add(std::move(*rest));
    }
    // Each of the 20,000 questions brings one more with the number -1, and those bring none, which
    // makes 40,000.
    EXPECT_EQ(asked, 2 * kCount);
}

} // namespace hello_test
