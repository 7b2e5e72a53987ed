// The server reads and writes files on the client's machine.

#include "tests/control/asking.h"

#include "services/file_helpers.h"

#include <csignal>
#include <filesystem>
#include <fstream>
#include <sys/resource.h>

using namespace client;

namespace file_commands_test {

class FileCommands : public Asking
{
protected:
    FileCommands()
    {
        char name[] = "/tmp/files-XXXXXX";
        mFolder = mkdtemp(name);
        SetDrive('F', mFolder.string());
    }
    ~FileCommands() override { std::filesystem::remove_all(mFolder); }

    void Write(const std::string& name, std::string_view content) { std::ofstream(mFolder / name) << content; }
    std::string Read(const std::string& name)
    {
        std::ifstream file(mFolder / name);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    C_StringU List(const char16_t* folder, const char* letters, const char16_t* extension = nullptr)
    {
        C_Buffer answer =
            Ask(COM_OOB_File_DirRead, Record(folder, letters, extension != nullptr, extension ? extension : u""));
        const int32_t status = answer.ReadInt32Or(-1);
        C_StringU text;
        answer.ReadMultiStringU(text);
        text.ReplaceChar(u'\n', u'|');
        return status == 0 ? text : C_StringU(u"refused");
    }

    std::filesystem::path mFolder;
};

TEST_F(FileCommands, ABlockAtATime)
{
    EXPECT_EQ(AskFor(COM_OOB_File_Open, u"F:\\new.bin", "rw"), Shown(Record(2)));
    EXPECT_EQ(AskFor(COM_OOB_File_Open, u"F:\\new.bin", "b"), Shown(Record(4)));
    EXPECT_EQ(AskFor(COM_OOB_File_Open, u"F:\\new.bin", "rb"), Shown(Record(2))) << "not found";
    EXPECT_EQ(AskFor(COM_OOB_File_Open, u"F:\\new.bin", "wb"), Shown(Record(0, 1)));
    EXPECT_EQ(AskFor(COM_OOB_File_Write, 1, 10, std::string("0123456789")), Shown(Record(0, 10)));
    EXPECT_EQ(AskFor(COM_OOB_File_Write, 1, 1000, std::string("more than there is")), Shown(Record(7)));
    EXPECT_EQ(AskFor(COM_OOB_File_Write, 9, 1, std::string("x")), Shown(Record(5)));
    EXPECT_EQ(AskFor(COM_OOB_File_Close, 1), Shown(Record(0)));
    EXPECT_EQ(AskFor(COM_OOB_File_Close, 1), Shown(Record(5)));
    EXPECT_EQ(Read("new.bin"), "0123456789");

    EXPECT_EQ(AskFor(COM_OOB_File_Open, u"F:\\NEW.bin", "BRW"), Shown(Record(0, 2)));
    EXPECT_EQ(AskFor(COM_OOB_File_Write, 2, 1, std::string("x")), Shown(Record(7))) << "was opened for reading";
    EXPECT_EQ(AskFor(COM_OOB_File_Read, 2, 3, 5), Shown(Record(0, 3, std::string("567"), 2)));
    EXPECT_EQ(AskFor(COM_OOB_File_Read, 2, 2000000000, -4), Shown(Record(0, 2, std::string("89"), 0)));
    EXPECT_EQ(AskFor(COM_OOB_File_Read, 2, 3), Shown(Record(6, 0, 0)));
    EXPECT_EQ(AskFor(COM_OOB_File_Read, 3, 3), Shown(Record(5)));

    Write("lines.txt", "a\r\nb\r\n");
    EXPECT_EQ(AskFor(COM_OOB_File_Open, u"F:\\lines.txt", "rt"), Shown(Record(0, 3)));
    EXPECT_EQ(AskFor(COM_OOB_File_Read, 3, 100), Shown(Record(0, 4, std::string("a\nb\n"), 0))) << "nothing remains";
    EXPECT_EQ(AskFor(COM_OOB_File_Open, u"F:\\", "rb"), Shown(Record(5))) << "a folder";
    // Reading a pipe could block for ever, and reading a device might never end.
    mkfifo((mFolder / "pipe").c_str(), 0600);
    std::filesystem::create_symlink("/dev/zero", mFolder / "zeros");
    for (const char16_t* name : {u"F:\\pipe", u"F:\\zeros"}) {
        EXPECT_EQ(AskFor(COM_OOB_File_Open, name, "rb"), Shown(Record(5)));
        EXPECT_EQ(AskFor(COM_OOB_File_64_Open, name, "R", ""), Shown(Record(5)));
        EXPECT_NE(AskFor(COM_OOB_File_CopyTo, name, u"F:\\copy"), Shown(Record(0)));
    }
}

TEST_F(FileCommands, AFullDiskIsReported)
{
    constexpr rlim_t kRoom = 16 << 20;
    for (const auto& [name, size] : {std::pair{"full", kRoom}, {"large", 2 * kRoom}}) {
        Write(name, "");
        std::filesystem::resize_file(mFolder / name, size);
    }
    signal(SIGXFSZ, SIG_IGN);
    rlimit former;
    getrlimit(RLIMIT_FSIZE, &former);
    const rlimit small{kRoom, former.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    EXPECT_EQ(AskFor(COM_OOB_File_64_Open, u"F:\\full", "A", "", int64_t{kRoom}), Shown(Record(0, 1, int64_t{kRoom})));
    EXPECT_EQ(AskFor(COM_OOB_File_Write, 1, 1, std::string("x")), Shown(Record(7)));
    EXPECT_EQ(AskFor(COM_OOB_File_Open, u"F:\\full", "ab"), Shown(Record(0, 2)));
    EXPECT_EQ(AskFor(COM_OOB_File_Write, 2, 1, std::string("x")), Shown(Record(0, 1))) << "not on the disk yet";
    EXPECT_EQ(AskFor(COM_OOB_File_Close, 2), Shown(Record(1)));

    // A copy that did not fit on the disk is deleted.
    EXPECT_NE(AskFor(COM_OOB_File_CopyTo, u"F:\\large", u"F:\\copy"), Shown(Record(0)));
    setrlimit(RLIMIT_FSIZE, &former);
    EXPECT_FALSE(std::filesystem::exists(mFolder / "copy"));
}

TEST_F(FileCommands, ABrokenTransferGoesOnWhereTheBlocksAreTheSame)
{
    const std::string sent = "aaaabbbbcccc";
    Write("part", "aaaabbXX");
    const auto hash = [&](std::string_view block) {
        Write("block", block);
        const HANDLE file = OpenFileWithRetry(u"F:\\block", GENERIC_READ, OPEN_EXISTING);
        const C_StringA text = (*HashFileBlocks(100, file, 1))[0];
        CloseHandle(file);
        return text;
    };
    EXPECT_EQ(hash(""), "E3B0C44298FC1C149AFBF4C8996FB92427AE41E4649B934CA495991B7852B855");

    C_Buffer answer = Ask(COM_OOB_File_64_ReattachingCheck, Record(u"F:\\part", 4, int64_t{12}));
    C_StringListA hashes;
    EXPECT_EQ(answer.ReadInt32Or(-1), 0);
    EXPECT_TRUE(answer.ReadStringArrayA(hashes));
    ASSERT_EQ(hashes.GetCount(), 3) << "two blocks, and the end behind them";
    EXPECT_EQ(hashes[0], hash(sent.substr(0, 4)));
    EXPECT_FALSE(hashes[1] == hash(sent.substr(4, 4)));
    EXPECT_EQ(hashes[2], hash(""));
    EXPECT_EQ(AskFor(COM_OOB_File_64_ReattachingCheck, u"F:\\none", 4, int64_t{12}), Shown(Record(0, 0)));
    EXPECT_EQ(AskFor(COM_OOB_File_64_ReattachingCheck, u"F:\\part", 0, int64_t{12}), Shown(Record(87)));

    EXPECT_EQ(AskFor(COM_OOB_File_64_Open, u"F:\\part", "a", "f", int64_t{4}), Shown(Record(0, 1, int64_t{8})));
    EXPECT_EQ(AskFor(COM_OOB_File_Write, 1, 8, sent.substr(4)), Shown(Record(0, 8)));
    EXPECT_EQ(AskFor(COM_OOB_File_Close, 1), Shown(Record(0)));
    EXPECT_EQ(Read("part"), sent);
    EXPECT_EQ(AskFor(COM_OOB_File_64_Open, u"F:\\none", "R", ""), Shown(Record(2)));
}

TEST_F(FileCommands, FoldersAreListedAsTheLettersSay)
{
    std::filesystem::create_directories(mFolder / "deep/inner");
    Write("b.txt", "12345");
    Write("a.doc", "");
    Write("deep/c.txt", "");
    Write("deep/notes.txt", "");
    Write("two\nlines", "");
    const struct
    {
        const char16_t* folder;
        const char* letters;
        const char16_t* extension;
        const char16_t* listing;
    } cases[] = {
        {u"F:", "F", nullptr, u"a.doc|b.txt"}, {u"F:\\", "fd", nullptr, u"a.doc|b.txt|deep"},
        {u"F:", "F", u"TXT", u"b.txt"},        {u"F:", "F1X", nullptr, u"a.doc"},
        {u"F:", "Z", nullptr, u"refused"},     {u"F:\\none", "FD", nullptr, u""},
    };
    for (const auto& [folder, letters, extension, listing] : cases)
        EXPECT_EQ(List(folder, letters, extension).ToStringA(), C_StringU(listing).ToStringA()) << letters;

    EXPECT_GE(List(u"", "X+").Find(u"F:\\|Fixed||||"), 0);
    C_StringList lines;
    lines.SplitAllU(List(u"F:\\deep", "D++"), u"|");
    ASSERT_EQ(lines.GetCount(), 6);
    EXPECT_EQ(lines[1], u"NoSubDir");
    EXPECT_EQ(lines[5].GetLength(), 19) << "a time";
    lines.SplitAllU(List(u"F:", "D++"), u"|");
    EXPECT_EQ(lines[1], u"") << "a folder with files in front of its subfolder and behind it";

    std::filesystem::resize_file(mFolder / "b.txt", int64_t{3} << 30);
    lines.SplitAllU(List(u"F:", "F+", u"txt"), u"|");
    EXPECT_EQ(lines[3], u"2147483647") << "the largest number that fits";
}

TEST_F(FileCommands, InformationIsAskedForByKeyword)
{
    std::filesystem::create_directories(mFolder / "deep");
    std::filesystem::create_symlink(mFolder, mFolder / "deep/loop.d");
    Write("b.txt", "12345");
    Write("deep/c.txt", "");
    const auto ask = [this](std::initializer_list<const char16_t*> paths, const char* flags) {
        C_StringList files, keywords;
        for (const char16_t* path : paths)
            files.Add(path);
        for (const char16_t* keyword : {u"size", u"FileExt", u"FILEVERSION"})
            keywords.Add(keyword);
        C_Buffer fields;
        fields.WriteStringArrayU(files);
        fields.WriteStringArrayU(keywords);
        fields.WriteStringA(flags);
        C_StringList lines;
        Ask(COM_OOB_File_GetInfo, fields).ReadStringArrayU(lines);
        return std::string(lines.JoinU(u"|").ToStringA().GetText());
    };
    EXPECT_EQ(ask({u"F:\\*.txt"}, ""), "b.txt|5|.txt|n/a");
    EXPECT_EQ(ask({u"F:\\*.txt"}, "recursive"), "F:\\b.txt|5|.txt|n/a|F:\\deep\\c.txt|0|.txt|n/a");
    EXPECT_EQ(ask({u"F:\\b.txt", u"F:\\*"}, ""), "b.txt|5|.txt|n/a|F:\\*|0|n/a|n/a");

    // The smallest valid program file for Windows: headers, and one section for resources with the version record.
    std::string program(0x200, '\0');
    program.replace(0, 2, "MZ").replace(0x3C, 1, "\x40").replace(0x40, 2, "PE").replace(0x46, 1, "\x01");
    program.replace(0x58, 5, ".rsrc").replace(0x58 + 17, 1, "\x01").replace(0x58 + 21, 1, "\x01");
    program.replace(0x110, 4, "\xBD\x04\xEF\xFE").replace(0x118, 3, std::string("\2\0\1", 3));
    program.replace(0x11C, 3, std::string("\4\0\3", 3));
    Write("tool.exe", program);
    EXPECT_EQ(ask({u"F:\\tool.exe"}, ""), "tool.exe|512|.exe|1.2.3.4");
}

TEST_F(FileCommands, NothingIsOverwrittenButByCopies)
{
    Write("a", "new");
    Write("b", "old");
    std::filesystem::create_directories(mFolder / "full/inner");
    EXPECT_EQ(AskFor(COM_OOB_File_DirRename, u"F:\\a", u"F:\\b"), Shown(Record(183)));
    EXPECT_EQ(AskFor(COM_OOB_File_CopyTo, u"F:\\a", u"F:\\b"), Shown(Record(0)));
    EXPECT_EQ(Read("b"), "new");
    EXPECT_EQ(AskFor(COM_OOB_File_DirDelete, u"F:\\full"), Shown(Record(145)));
    EXPECT_EQ(AskFor(COM_OOB_File_DirCreate, u"F:\\full"), Shown(Record(183)));
    EXPECT_EQ(AskFor(COM_OOB_File_Delete, u"F:\\b"), Shown(Record(0)));
    EXPECT_EQ(AskFor(COM_OOB_File_Delete, u"F:\\b"), Shown(Record(-1)));
    EXPECT_EQ(AskFor(COM_OOB_File_GetDate, u"F:\\b"), Shown(Record(-1)));

    struct stat file
    {
    };
    stat((mFolder / "full").c_str(), &file);
    EXPECT_EQ(AskFor(COM_OOB_File_GetDate, u"F:\\full\\"), Shown(Record(0, static_cast<int32_t>(file.st_mtime))));
}

} // namespace file_commands_test
