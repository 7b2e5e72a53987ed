/*
 * Tries the helpers for folders, files and their facts on real files. A test usually writes into a
 * folder of its own, passes the path to a helper in its Windows form through UnmapPath, and then
 * compares the result with the file on disk. Where programs are opened or the user is asked, a
 * TestStage and prepared answers take their place and have to exist before the helper is called.
 * The tests share no files, so they can run in any order.
 */
#include "services/directory_listing.h"
#include "services/file_helpers.h"
#include "services/file_information.h"
#include "services/profiler_data.h"

#include "base/process/temporary_files.h"
#include "tests/services/own_folder.h"

#include "platform/system/paths.h"
#include "platform/testing/answers.h"
#include "platform/testing/stage.h"

#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <sys/stat.h>

using namespace client;

namespace {

// A file that cannot be opened gives an empty text as well, so an empty result does not prove that
// the file exists.
std::string Read(const std::string& path)
{
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

TEST(FileHelpers, TestingAFolderKeepsItsFiles)
{
    const TestStage stage;
    const OwnFolder folder;
    const C_StringU path(UnmapPath(folder.GetPath())); // C:\tmp\...
    // Both kinds of separators are mixed, and two levels are missing, so the helper has to create
    // one inside the other.
    EXPECT_TRUE(CreateDirectoryPath(path + u"/a\\b"));
    const std::string file = folder.Write("a/b/Test.txt", "mine");
    // A folder that is there already, here with a separator at the end, counts as success.
    EXPECT_TRUE(CreateDirectoryPath(path + u"\\a\\b\\"));
    EXPECT_EQ(Read(file), "mine");
    // One entry means that the helper has left nothing of its own in the folder.
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.GetPath() + "a/b"), {}), 1);
    // A file stands where a folder would be needed, so the path cannot be created.
    EXPECT_FALSE(CreateDirectoryPath(path + u"\\a\\b\\Test.txt\\c"));

    setenv("OFFICE_FOLDER", folder.GetPath().c_str(), 1);
    EXPECT_TRUE(IsExistingFile(u"%OFFICE_FOLDER%/a/b/Test.txt"));
    // Folders do not count as files, although the path exists.
    EXPECT_FALSE(IsExistingFile(u"%OFFICE_FOLDER%/a/b"));
    // The environment belongs to the whole process, so the variable must not stay for other tests.
    unsetenv("OFFICE_FOLDER");
}

TEST(FileHelpers, TextsThatAreOpenedAtOnceHaveTheirOwnFiles)
{
    const TestStage stage;
    // Both texts ask for the same name and extension, so the second would overwrite the first if
    // the files were not kept apart.
    for (const char* text : {"one", "two"})
        OpenAsTemporaryFile(u"text", u"txt", text);
    // The loop below uses both entries, so the test has to stop here if one is missing.
    ASSERT_EQ(stage.Programs().size(), 2u);
    for (const size_t index : {0, 1}) {
        const std::string file = MapPath(stage.Programs()[index].program);
        EXPECT_EQ(Read(file), index ? "two" : "one");
        // These files lie outside any folder of the test, so it has to remove them itself.
        std::filesystem::remove(file);
    }
}

TEST(FileHelpers, TooLargeFilesAreNotRead)
{
    const OwnFolder folder;
    const std::string file = folder.Write("large", "beginning");
    const C_StringU path(UnmapPath(file));
    bool isWhole = false;
    EXPECT_EQ(ReadWholeFile(path, &isWhole), "beginning");
    EXPECT_TRUE(isWhole);
    // 3 << 30 is 3221225472, more than a signed 32-bit number can hold, hence the suffix ll. The
    // file is refused as a whole: the result is empty and not a first part.
    std::filesystem::resize_file(file, 3ll << 30);
    EXPECT_EQ(ReadWholeFile(path, &isWhole), "");
    EXPECT_FALSE(isWhole);
}

TEST(FileHelpers, BrowsersFindFilesOfAllDrives)
{
    const TestStage stage;
    // The drive C: becomes the root. Spaces are encoded once, so an address that already has %20
    // keeps it, the part behind # stays, and a finished address comes back unchanged.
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
    const OwnFolder folder;
    // There is one answer for two files, so a second question would find none.
    Answers().Folder(UnmapPath(folder.GetPath()));
    // The folders in the name are dropped, so the file lands in the chosen folder and not two
    // levels above it.
    EXPECT_TRUE(SaveProfilerData(u"..\\..\\first.bin", u"+ SGVsbG8="));
    EXPECT_TRUE(SaveProfilerData(u"second.xml", u"<?XML?>")) << "without another question";
    // Without a name there is nothing to save to, so the call fails although the data are good.
    EXPECT_FALSE(SaveProfilerData(u"", u"SGVsbG8="));
    EXPECT_EQ(Read(folder.GetPath() + "first.bin"), "Hello");
    // The seven characters are written with two bytes each and no mark in front, which makes 14.
    EXPECT_EQ(std::filesystem::file_size(folder.GetPath() + "second.xml"), 14u);
}

TEST(FileHelpers, FilesAbove4GigabytesHaveTheirWholeSize)
{
    const OwnFolder folder;
    const std::string file = folder.Write("film.mp4", "");
    // 5 << 30 is 5368709120. Cut to 32 bits it would be 1073741824, so a size that loses its upper
    // half is noticed.
    std::filesystem::resize_file(file, uint64_t{5} << 30); // takes no room on the disk
    C_StringList paths, keywords;
    paths.Add(C_StringU(std::u16string_view(UnmapPath(file))));
    keywords.Add(u"SIZE");
    EXPECT_EQ(GetFileInfoList(paths, keywords, "").JoinU(u" "), u"film.mp4 5368709120");

    C_MultiStringList lines;
    C_StringU error;
    ASSERT_TRUE(ReadDirectoryListing(C_StringU(UnmapPath(folder.GetPath())), u"F+", u"mp4", lines, error));
    ASSERT_EQ(lines.GetCount(), 6);
    // Listings hold sizes as signed 32-bit numbers, so a larger one is cut to the maximum instead
    // of wrapping round.
    EXPECT_EQ(lines[3].GetU(), u"2147483647") << "the largest number that listings can have";
}

TEST(FileHelpers, ListingsHaveAsManyDetailsAsTheServerWants)
{
    const OwnFolder folder;
    std::filesystem::create_directories(folder.GetPath() + "/plans");
    // One letter gives the name alone, and a plus adds five more lines. The second line stays
    // empty with one plus and tells with two whether there are folders inside.
    const std::pair<const char16_t*, std::vector<const char16_t*>> cases[] = {
        {u"D", {u"plans"}}, {u"D+", {u"plans", u""}}, {u"D++", {u"plans", u"NoSubDir"}}};
    for (const auto& [letters, first] : cases) {
        C_MultiStringList lines;
        C_StringU error;
        ASSERT_TRUE(ReadDirectoryListing(C_StringU(UnmapPath(folder.GetPath())), letters, {}, lines, error));
        ASSERT_EQ(lines.GetCount(), first.size() == 1 ? 1 : 6);
        for (size_t line = 0; line < first.size(); ++line)
            EXPECT_EQ(lines[static_cast<int32_t>(line)].GetU(), first[line]);
    }
}

TEST(FileHelpers, ExtensionsBeginAtTheLastPoint)
{
    const OwnFolder folder;
    C_StringList paths, keywords;
    for (const char* name : {"letter.2024.txt", "notes"})
        paths.Add(C_StringU(std::u16string_view(UnmapPath(folder.Write(name, "")))));
    keywords.Add(u"FILEEXT");
    // The list is flat: each name is followed by one value per keyword. The extension keeps its
    // point, and a name without one gives n/a.
    EXPECT_EQ(GetFileInfoList(paths, keywords, "").JoinU(u"|"), u"letter.2024.txt|.txt|notes|n/a");
}

TEST(FileHelpers, EachFactOfAProgramIsItsOwn)
{
    // Headers, and a section for resources that has the version record.
    std::string program(0x200, '\0');
    // The number at 0x3C leads to the PE header at 0x40, whose byte at 0x46 counts one section.
    // The size of the optional header stays 0, so the section table follows directly at 0x58.
    program.replace(0, 2, "MZ").replace(0x3C, 1, "\x40").replace(0x40, 2, "PE").replace(0x46, 1, "\x01");
    // These bytes are the second ones of the size and the position in the file, so both are 0x100
    // and the section fills the second half of the 0x200 bytes.
    program.replace(0x58, 5, ".rsrc").replace(0x58 + 17, 1, "\x01").replace(0x58 + 21, 1, "\x01");
    program.replace(0x110, 4, "\xBD\x04\xEF\xFE");
    // The length is given because the text contains zeros. Each pair has its lower half first: 2
    // and 1 are read as 1.2, then 4 and 3 as 3.4, and so on up to 7.8.
    program.replace(0x118, 16, std::string("\2\0\1\0\4\0\3\0\6\0\5\0\x8\0\7\0", 16));
    const OwnFolder folder;
    const std::string file = folder.Write("tool.exe", program);
    const timespec times[] = {{86400, 0}, {2 * 86400, 0}}; // read and written
    // Set after the file is written, as writing would change the times again.
    ASSERT_EQ(utimensat(AT_FDCWD, file.c_str(), times, 0), 0);
    C_StringList paths, keywords;
    paths.Add(C_StringU(std::u16string_view(UnmapPath(file))));
    // The times come first, as the file is read for its versions.
    for (const char16_t* keyword : {u"LastAccessTime", u"LastWriteTime", u"FileVersion", u"ProductVersion"})
        keywords.Add(keyword);
    // The days are one and two after the first of January 1970. All four values differ, so a
    // mix-up between read and written or between file and product would show.
    EXPECT_EQ(GetFileInfoList(paths, keywords, "").JoinU(u"|"),
              u"tool.exe|01/02/1970 00:00:00|01/03/1970 00:00:00|1.2.3.4|5.6.7.8");
}

} // namespace
