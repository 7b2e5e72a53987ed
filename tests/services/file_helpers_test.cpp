#include "services/file_helpers.h"
#include "services/profiler_data.h"

#include "platform/testing/answers.h"
#include "platform/testing/stage.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

using namespace client;

namespace {

std::string Read(const char* path)
{
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

TEST(FileHelpers, TestingAFolderKeepsItsFiles)
{
    const TestStage stage;
    const std::filesystem::path folder = "/tmp/file-helpers-test";
    EXPECT_TRUE(CreateDirectoryPath(u"C:\\tmp\\file-helpers-test/a\\b"));
    std::ofstream(folder / "a/b/Test.txt") << "mine";
    EXPECT_TRUE(CreateDirectoryPath(u"C:\\tmp\\file-helpers-test\\a\\b\\"));
    EXPECT_EQ(Read("/tmp/file-helpers-test/a/b/Test.txt"), "mine");
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder / "a/b"), {}), 1);
    EXPECT_FALSE(CreateDirectoryPath(u"C:\\tmp\\file-helpers-test\\a\\b\\Test.txt\\c"));
    std::filesystem::remove_all(folder);
}

TEST(FileHelpers, TooLargeFilesAreNotRead)
{
    const std::filesystem::path file = "/tmp/file-helpers-large";
    std::ofstream(file) << "beginning";
    bool isWhole = false;
    EXPECT_EQ(ReadWholeFile(u"C:\\tmp\\file-helpers-large", &isWhole), "beginning");
    EXPECT_TRUE(isWhole);
    std::filesystem::resize_file(file, 3ll << 30);
    EXPECT_EQ(ReadWholeFile(u"C:\\tmp\\file-helpers-large", &isWhole), "");
    EXPECT_FALSE(isWhole);
    std::filesystem::remove(file);
}

TEST(FileHelpers, BrowsersFindFilesOfAllDrives)
{
    const TestStage stage;
    const std::pair<const char16_t*, const char16_t*> cases[] = {
        {u"C:\\tmp\\a b.html", u"file:///tmp/a%20b.html"},
        {u"file:///C:/tmp/a%20b.html#end", u"file:///tmp/a%20b.html#end"},
        {u"file://C:\\tmp\\a.html", u"file:///tmp/a.html"},
        {u"file:///tmp/a.html", u"file:///tmp/a.html"},
    };
    for (const auto& [path, address] : cases)
        EXPECT_EQ(GetFileAddress(path), address);
}

TEST(FileHelpers, ProfilerDataStayInTheFolderThatTheUserChose)
{
    const TestStage stage;
    const std::filesystem::path folder = "/tmp/profiler-test";
    std::filesystem::create_directory(folder);
    Answers().Folder(u"C:\\tmp\\profiler-test");
    EXPECT_TRUE(SaveProfilerData(u"..\\..\\first.bin", u"+ SGVsbG8="));
    EXPECT_TRUE(SaveProfilerData(u"second.xml", u"<?XML?>")) << "without another question";
    EXPECT_FALSE(SaveProfilerData(u"", u"SGVsbG8="));
    EXPECT_EQ(Read("/tmp/profiler-test/first.bin"), "Hello");
    EXPECT_EQ(std::filesystem::file_size(folder / "second.xml"), 14u);
    std::filesystem::remove_all(folder);
}

} // namespace
