// Programs and documents are really started here, by scripts in a folder of the test. One of them stands for the
// desktop, which opens documents and addresses.
#include "platform/system/errors.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include "platform/system/process.h"
#include "platform/system/text.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <thread>
#include <unistd.h>

namespace platform {
namespace {

class StartedPrograms : public testing::Test
{
protected:
    void SetUp() override
    {
        std::filesystem::create_directories(mFolder + "/place");
        for (const char* const name : {"/tool", "/xdg-open"})
            MakeScript(name);
        setenv("PATH", (mFolder + ":" + mPath).c_str(), 1);
    }
    void TearDown() override
    {
        setenv("PATH", mPath.c_str(), 1);
        std::filesystem::remove_all(mFolder);
    }

    // The script writes its name, its folder and its arguments, and renames the file when it is complete.
    void MakeScript(const std::string& name)
    {
        std::ofstream(mFolder + name) << "#!/bin/sh\n{ echo \"${0##*/} in ${PWD##*/}\"; printf '%s\\n' \"$@\"; } > "
                                      << mFolder << "/writing\nmv " << mFolder << "/writing " << mFolder << "/heard\n";
        std::filesystem::permissions(mFolder + name, std::filesystem::perms::owner_all);
    }
    std::string TakeHeard()
    {
        const std::string file = mFolder + "/heard";
        for (int i = 0; i < 3000 && !std::filesystem::exists(file); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        std::ifstream stream(file);
        const std::string text{std::istreambuf_iterator<char>(stream), {}};
        std::filesystem::remove(file);
        return text;
    }
    std::u16string Path(const std::string& name) const { return UnmapPath(mFolder + name); }

    const std::string mPath = getenv("PATH");
    const std::string mFolder = testing::TempDir() + "programs-" + std::to_string(getpid());
};

TEST_F(StartedPrograms, GetTheirFolderAndArguments)
{
    const std::u16string place = Path("/place");
    EXPECT_EQ(ShellExecute(0, nullptr, u"tool", {u"a b", Path("/tool"), u"Q:\\x"}, place.c_str()), 33);
    EXPECT_EQ(TakeHeard(), "tool in place\na b\n" + mFolder + "/tool\nQ:\\x\n");
    // Servers name programs with the ending of another system.
    EXPECT_EQ(ShellExecute(0, nullptr, Path("/tool.exe").c_str(), {u"1"}, place.c_str()), 33);
    EXPECT_EQ(TakeHeard(), "tool in place\n1\n");
    EXPECT_TRUE(
        CreateProcess(u"tool.EXE", nullptr, nullptr, nullptr, FALSE, 0, nullptr, place.c_str(), nullptr, nullptr));
    EXPECT_EQ(TakeHeard(), "tool in place\n\n");
    MakeScript("/other.exe");
    EXPECT_EQ(ShellExecute(0, nullptr, Path("/other.exe").c_str(), {u"2"}, place.c_str()), 33);
    EXPECT_EQ(TakeHeard(), "other.exe in place\n2\n");
}

TEST_F(StartedPrograms, OfTheDesktopOpenDocumentsAndAddresses)
{
    std::ofstream(mFolder + "/order.pdf") << "x";
    const std::u16string place = Path("/place");
    EXPECT_EQ(ShellExecute(0, u"open", Path("/order.pdf").c_str(), {}, place.c_str()), 33);
    EXPECT_EQ(TakeHeard(), "xdg-open in place\n" + mFolder + "/order.pdf\n");
    EXPECT_EQ(ShellExecute(0, u"open", place.c_str(), {}, place.c_str()), 33);
    EXPECT_EQ(TakeHeard(), "xdg-open in place\n" + mFolder + "/place\n");
    for (const std::u16string address : {u"https://example.org/?a=b", u"mailto:anna@example.org"}) {
        EXPECT_EQ(ShellExecute(0, nullptr, address.c_str()), 33);
        const std::string heard = TakeHeard();
        EXPECT_EQ(heard.substr(heard.find('\n')), "\n" + Utf8FromWide(address) + "\n");
    }
    EXPECT_EQ(ShellExecute(0, u"open", Path("/none.pdf").c_str()), static_cast<int>(ERROR_FILE_NOT_FOUND));
    EXPECT_EQ(ShellExecute(0, u"open", u"no-such-program"), static_cast<int>(ERROR_FILE_NOT_FOUND));
    EXPECT_FALSE(OpenUrl(u"https://a\x7F"));
}

// Lines end with CR LF in the file, wherever the buffers of the stream end.
TEST(TextStreams, KeepLinesThatCrossTheirBuffers)
{
    const std::string file = testing::TempDir() + "lines-" + std::to_string(getpid());
    const std::u16string path = UnmapPath(file);
    for (const size_t length : {4093, 4094, 4095, 4096, 4097, 8191}) {
        const std::string text = std::string(length, 'a') + "\nb\r\rc\n";
        std::FILE* stream = OpenStream(path.c_str(), "w");
        fputs(text.c_str(), stream);
        fclose(stream);
        EXPECT_EQ(std::filesystem::file_size(file), text.size() + 2);
        stream = OpenStream(path.c_str(), "r");
        std::string read(text.size() + 5, '\0');
        read.resize(fread(read.data(), 1, read.size(), stream));
        fclose(stream);
        EXPECT_TRUE(read == text) << length;
        // A CR that is no line end stays, also as the last byte of a buffer.
        std::ofstream(file) << std::string(length, 'a') + "\rb";
        stream = OpenStream(path.c_str(), "r");
        read.assign(length + 5, '\0');
        read.resize(fread(read.data(), 1, read.size(), stream));
        fclose(stream);
        EXPECT_TRUE(read == std::string(length, 'a') + "\rb") << length;
    }
    std::ofstream(file) << std::string(4096, '\n') + "a\r"; // the buffer still holds line ends of before
    std::FILE* const stream = OpenStream(path.c_str(), "r");
    std::string read(5000, '\0');
    read.resize(fread(read.data(), 1, read.size(), stream));
    fclose(stream);
    EXPECT_TRUE(read.ends_with("\na\r"));
    std::filesystem::remove(file);
}

// The memory of the machine is a file system of its own, to which files can only be copied.
TEST(FilesOfOtherDisks, AreMovedWithTheirContent)
{
    const std::string from = testing::TempDir() + "moved-" + std::to_string(getpid());
    const std::string to = "/dev/shm/moved-" + std::to_string(getpid());
    std::ofstream(from) << "content";
    EXPECT_TRUE(MoveFile(UnmapPath(from).c_str(), UnmapPath(to).c_str()));
    EXPECT_FALSE(std::filesystem::exists(from));
    EXPECT_EQ(std::filesystem::file_size(to), 7u);
    std::ofstream(from) << "other";
    EXPECT_FALSE(MoveFile(UnmapPath(from).c_str(), UnmapPath(to).c_str())) << "what is there stays";
    EXPECT_EQ(std::filesystem::file_size(to), 7u);
    EXPECT_EQ(std::filesystem::file_size(from), 5u);
    std::filesystem::remove(from);
    std::filesystem::remove(to);
}

} // namespace
} // namespace platform
