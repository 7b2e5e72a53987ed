// The server reads, writes and changes random files. Its answers and the files that are left must be the same as in an
// earlier run.

#include "tests/control/random_server.h"

#include "platform/system/paths.h"

#include <filesystem>
#include <fstream>
#include <numeric>
#include <set>

using namespace client;
using namespace std::filesystem;

namespace random_files_test {

// Sends a client random file commands on a drive F: that is mapped to a temporary folder, and
// compares what comes of them with stored outcomes. Rows of kFileCommands pair a command with a
// function that writes its fields; RandomServer picks a row, lets it write and sends the result.
// Drive fills the folder before a seed runs and lists what is left after it. The choices of a seed
// come from one Chance, so a changed word list, row or order of draws can change the stored
// stories.
void WritePath(Chance& chance, C_Buffer& fields)
{
    WriteAnyText(chance, fields,
                 chance.Word("F:\\a.txt|F:\\b.bin|F:\\inner|F:\\inner\\c.txt|F:\\new|F:\\none\\x|F:|F:\\|F:/a.txt|"
                             "F:\\inner\\|"));
}
// The two paths are drawn independently, so source and target can be the same, or one can lie
// within the other, such as F:\inner and F:\inner\c.txt.
void WriteTwoPaths(Chance& chance, C_Buffer& fields)
{
    WritePath(chance, fields);
    WritePath(chance, fields);
}
// b.bin starts with 10 bytes, so 5 falls inside it, 20 and 3000 lie beyond its end, and -1 is no
// size at all.
void WriteSize(Chance& chance, C_Buffer& fields)
{
    fields.WriteInt64(chance.One({-1, 0, 1, 5, 20, 3000}));
}

constexpr S_RandomCommand kFileCommands[] = {
    {COM_OOB_File_GetDate, WritePath},
    {COM_OOB_File_Delete, WritePath},
    {COM_OOB_File_CopyTo, WriteTwoPaths},
    {COM_OOB_File_DirRename, WriteTwoPaths},
    {COM_OOB_File_DirCreate, WritePath},
    {COM_OOB_File_DirDelete, WritePath},
    {COM_OOB_File_64_Truncate, WritePath},
    {COM_OOB_File_DirRead,
     [](Chance& chance, C_Buffer& fields) {
         WriteAnyText(chance, fields, chance.Word("F:|F:\\|F:\\inner|F:\\inner\\|F:\\none|"));
         fields.WriteStringA(chance.Word("F|D|fd|FD1|1D|Q|").c_str());
         fields.WriteBoolByte(chance.OneIn(2));
         WriteAnyText(chance, fields, chance.Word("txt|bin||*"));
     }},
    {COM_OOB_File_GetInfo,
     [](Chance& chance, C_Buffer& fields) {
         C_StringList paths, words;
         // The loop runs down to 0 inclusive, so there is at least one path: a draw of 0 gives
         // one, a draw of 2 gives three.
         for (int i = chance.UpTo(3); i >= 0; --i)
             paths.Add(sample::Text(chance.Word("F:\\a.txt|F:\\*|F:\\*.txt|F:\\inner|F:\\none|F:\\?.bin")));
         for (int i = chance.UpTo(4); i >= 0; --i)
             words.Add(sample::Text(chance.Word("SIZE|filesize|FILENAME|FILEEXT|FILEDIR|LASTWRITETIME|FILEVERSION|"
                                                "PRODUCTVERSION|none|ATTRIBUTES")));
         fields.WriteStringArrayU(paths);
         fields.WriteStringArrayU(words);
         fields.WriteStringA(chance.Word("|RECURSIVE").c_str());
     }},
    {COM_OOB_File_Open,
     [](Chance& chance, C_Buffer& fields) {
         WritePath(chance, fields);
         fields.WriteStringA(chance.Word("rb|wb|ab|rt|wt|at|rwb|brw|b|r|x|").c_str());
     }},
    {COM_OOB_File_64_Open,
     [](Chance& chance, C_Buffer& fields) {
         WritePath(chance, fields);
         fields.WriteStringA(chance.Word("R|W|A|RW|a|x|").c_str());
         fields.WriteStringA(chance.Word("|F|f").c_str());
         WriteSize(chance, fields);
     }},
    {COM_OOB_File_Read,
     [](Chance& chance, C_Buffer& fields) {
         // The number isn't taken from the answer to an earlier Open, so a read can also name a
         // file that isn't open.
         fields.WriteInt32(1 + chance.UpTo(4));
         fields.WriteInt32(chance.One({0, 1, 5, 100, -1}));
         fields.WriteInt32(chance.One({0, 0, 2, -3, 100}));
     }},
    {COM_OOB_File_Write,
     [](Chance& chance, C_Buffer& fields) {
         fields.WriteInt32(1 + chance.UpTo(4));
         // Six bytes follow whatever this count says: 3 is too few, 6 fits, 7 asks for one more
         // than there is, and -1 is negative.
         fields.WriteInt32(chance.One({0, 3, 6, 7, -1}));
         fields.WriteBytes("ab\r\ncd", 6);
     }},
    {COM_OOB_File_Close, [](Chance& chance, C_Buffer& fields) { fields.WriteInt32(1 + chance.UpTo(4)); }},
    {COM_OOB_File_64_ReattachingCheck,
     [](Chance& chance, C_Buffer& fields) {
         WritePath(chance, fields);
         fields.WriteInt32(chance.One({0, 4, 5, 100, -1}));
         WriteSize(chance, fields);
     }},
};

// The drive F: in the state where each test begins.
class Drive
{
public:
    Drive()
    {
        create_directories(mFolder / "inner");
        std::ofstream(mFolder / "a.txt") << "One\r\ntwo\r\n";
        std::ofstream(mFolder / "b.bin") << "0123456789";
        std::ofstream(mFolder / "inner" / "c.txt") << "c";
        platform::SetDrive('F', mFolder.string());
    }
    ~Drive() { remove_all(mFolder); }

    // Gives everything the time of one day in the past, since answers with the present would differ each time.
    void Age() const
    {
        // A command may have deleted the folder itself. With an error code the iterator then
        // starts at its end and the loop does nothing, where the other form would throw.
        std::error_code ignored;
        const auto past = std::chrono::file_clock::from_sys(std::chrono::sys_seconds(std::chrono::seconds(1614950055)));
        for (const auto& entry : recursive_directory_iterator(mFolder, ignored))
            last_write_time(entry, past, ignored);
        // The iterator visits what is in the folder but not the folder itself.
        last_write_time(mFolder, past, ignored);
    }
    std::string Show() const
    {
        // The order in which a folder is read isn't specified; the set sorts the lines, so the
        // story doesn't depend on it.
        std::set<std::string> lines;
        std::error_code ignored;
        for (const auto& entry : recursive_directory_iterator(mFolder, ignored)) {
            std::string content = "a folder";
            // For a folder the condition fails and the text set above stays; an empty file gives
            // an empty content.
            if (std::ifstream file(entry.path()); entry.is_regular_file())
                content.assign(std::istreambuf_iterator<char>(file), {});
            lines.insert(entry.path().lexically_relative(mFolder).string() + ": " + content + '\n');
        }
        return std::accumulate(lines.begin(), lines.end(), std::string());
    }

private:
    const path mFolder = testing::TempDir() + "random-files-" + std::to_string(getpid());
};

TEST(RandomCommands, UseFiles)
{
    for (uint32_t seed = 1; seed <= 80; ++seed) {
        const TestStage stage(true);
        // Made before the server and so destroyed after it: the client is gone when the folder is
        // removed.
        const Drive drive;
        RandomServer server(seed);
        for (int i = 0; i < 25; ++i) {
            // Repeated before each command, since the one before may have left files with the
            // present time.
            drive.Age();
            server.SayOneOf(kFileCommands);
        }
        server.Tell(drive.Show());
        ExpectOutcome("control/outcomes.txt", "files " + std::to_string(seed), server.GetStory());
    }
}

} // namespace random_files_test
