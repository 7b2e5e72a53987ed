// Connections between two programs of the same user, through a name in the file system.
#include "platform/net/local_socket.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace platform {
namespace {

ptrdiff_t CountOpenFiles()
{
    return std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {});
}

TEST(LocalSockets, CarryAllBytesUntilOneSideEnds)
{
    const ptrdiff_t openFiles = CountOpenFiles();
    const std::string path = testing::TempDir() + "local-socket-" + std::to_string(getpid());
    std::filesystem::remove(path);
    LocalSocket client;
    EXPECT_FALSE(client.Connect(path)) << "nobody listens yet";
    {
        LocalListener listener(path);
        EXPECT_FALSE(LocalListener(path).Accept(0).IsOpen()) << "the name is taken";
        EXPECT_FALSE(listener.Accept(0).IsOpen()) << "nobody calls";
        EXPECT_TRUE(std::filesystem::is_socket(path));
        ASSERT_TRUE(client.Connect(path));
        LocalSocket server = listener.Accept(10'000);
        ASSERT_TRUE(server.IsOpen());

        // More than the system takes at once.
        std::vector<uint8_t> sent(3'000'000), received(sent.size());
        for (size_t i = 0; i < sent.size(); ++i)
            sent[i] = static_cast<uint8_t>(i * 7 / 5);
        std::thread sender([&] { EXPECT_TRUE(client.Send(sent)); });
        EXPECT_TRUE(server.Receive(received));
        sender.join();
        EXPECT_EQ(received, sent);

        server.SetReceiveTimeout(1);
        EXPECT_FALSE(server.Receive({received.data(), 1})) << "nothing comes in time";
        std::thread waiting([&] { EXPECT_FALSE(client.Receive({received.data(), 1})); });
        client.Shutdown();
        waiting.join();
        EXPECT_FALSE(client.Send({sent.data(), 1}));
    }
    EXPECT_FALSE(std::filesystem::exists(path)) << "the listener takes its name away";
    client = {};
    EXPECT_EQ(CountOpenFiles(), openFiles);
}

TEST(LocalSockets, ConnectProgramsOfTheSameUserOnly)
{
    if (geteuid() != 0)
        GTEST_SKIP() << "Only the superuser can become somebody else.";
    const std::string path = "/tmp/local-socket-" + std::to_string(getpid());
    for (const uid_t user : {0, 65534}) {
        LocalListener listener(path);
        std::filesystem::permissions(path, std::filesystem::perms::all);
        const pid_t caller = fork();
        if (caller == 0) {
            LocalSocket socket;
            _exit(setuid(user) == 0 && socket.Connect(path) ? 0 : 1);
        }
        int status = 0;
        waitpid(caller, &status, 0);
        EXPECT_EQ(status == 0, user == 0);
        EXPECT_EQ(listener.Accept(10'000).IsOpen(), user == 0);
    }
}

TEST(LocalSockets, HaveNamesOfLimitedLength)
{
    const std::string start = "/tmp/" + std::to_string(getpid());
    LocalSocket client;
    for (const size_t length : {107, 108}) {
        const std::string path = start + std::string(length - start.size(), 'n');
        std::filesystem::remove(path);
        const LocalListener listener(path);
        EXPECT_EQ(client.Connect(path), length == 107) << length;
    }
}

} // namespace
} // namespace platform
