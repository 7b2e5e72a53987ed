// Paths with drive letters on a file system with case-sensitive names, line ends, and an error code for each real
// failure.
#include "platform/system/clock.h"
#include "platform/system/errors.h"
#include "platform/system/files.h"
#include "platform/system/shared_memory.h"
#include "platform/system/text.h"
#include "platform/system/threads.h"
#include "platform/system/whole_file.h"

#include <gtest/gtest.h>

#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace platform;

namespace {

// Each test has a drive of its own.
class Files : public testing::Test
{
protected:
    void SetUp() override
    {
        // mkdtemp overwrites the six X in place and returns the same memory, so pattern has to be
        // a string that can be written to. root keeps a copy.
        std::string pattern = "/tmp/system-files-XXXXXX";
        root = mkdtemp(pattern.data());
        SetDrive('X', root);
    }

    void TearDown() override
    {
        SetDrive('X', "");
        std::filesystem::remove_all(root);
    }

    // Goes by the real path and not through the drive, so that the letter case on the disk is
    // exactly the one that the test names.
    void Write(const std::string& name, const std::string& content) const
    {
        // A stream creates no folders, so the parents come first: "Temp/a.txt" gets its Temp here.
        std::filesystem::create_directories(std::filesystem::path(root + "/" + name).parent_path());
        std::ofstream(root + "/" + name, std::ios::binary) << content;
    }

    // A missing file reads as an empty string, because a stream that did not open yields no
    // characters.
    std::string Read(const std::string& name) const
    {
        std::ifstream file(root + "/" + name, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    std::string root;
};

// The defaults let other handles use the file at the same time. A test that is about a conflict
// passes its own share, such as 0 or FILE_SHARE_READ.
HANDLE Open(const char16_t* path, DWORD disposition = OPEN_EXISTING, DWORD access = GENERIC_READ, DWORD share = 7)
{
    return CreateFile(path, access, share, nullptr, disposition);
}

} // namespace

TEST_F(Files, PathsFindWhatDiffersInLetterCaseOnly)
{
    Write("Temp/a.txt", "");
    Write("Temp/Übung/B.TXT", "");
    Write("temp2/x", "");
    // None of the three is spelled like the b.txt that is asked for below, so no exact match can
    // decide. 'B' comes before 'b' in byte order, which makes B.txt the expected one although it
    // is not created first.
    for (const char* const name : {"Twice/b.TXT", "Twice/B.txt", "Twice/b.Txt"})
        Write(name, "");
    // Parts that exist take their spelling from the disk, the others keep the caller's: TEMP\New
    // Name.Txt becomes Temp/New Name.Txt. Climbing with .. stops at the root of the drive, and a
    // backslash at the end is dropped.
    const struct
    {
        const char16_t* path;
        const char* real;
    } cases[] = {
        {u"X:\\Temp\\A.TXT", "/Temp/a.txt"},
        {u"x:/TEMP/./übung\\..\\ÜBUNG\\b.txt", "/Temp/Übung/B.TXT"},
        {u"X:\\TEMP\\New Name.Txt", "/Temp/New Name.Txt"},
        {u"X:\\twice\\b.txt", "/Twice/B.txt"}, // the first in the alphabet
        {u"X:\\Nowhere\\a.txt", "/Nowhere/a.txt"},
        {u"X:\\..\\..\\temp2", "/temp2"},
        {u"\\\\?\\X:\\temp\\", "/Temp"},
        {u"X:", "/"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(MapPath(c.path), root + c.real) << Utf8FromWide(c.path);
    EXPECT_EQ(MapPath(WideFromUtf8(root + "/Temp/a.txt")), root + "/Temp/a.txt");
    // This file could be named through drive C too, which stands for the whole tree, as /etc
    // shows. The drive whose folder is closer to the file has to win.
    EXPECT_EQ(UnmapPath(root + "/Temp/a.txt"), u"X:\\Temp\\a.txt");
    EXPECT_EQ(UnmapPath("/etc"), u"C:\\etc");
    EXPECT_EQ(GetDriveType(u"X:\\"), DRIVE_FIXED);
    EXPECT_EQ(GetDriveType(u"Q:\\"), DRIVE_NO_ROOT_DIR);
    EXPECT_EQ(MapPath(u"."), ".");
    // Bit 0 is drive A, so X is bit 23 and Z bit 25. The shift binds tighter than &, so no
    // brackets are needed around it.
    EXPECT_TRUE(GetLogicalDrives() & 1 << ('X' - 'A'));
    EXPECT_FALSE(GetLogicalDrives() & 1 << ('Z' - 'A')) << "it is the same as C";
    SetDrive('Z', root);
    EXPECT_TRUE(GetLogicalDrives() & 1 << ('Z' - 'A'));
    // Drives outlive the test, so Z goes back to the folder that C has and drops out of the list
    // again.
    SetDrive('Z', "/");
}

TEST_F(Files, TheUsersFoldersAreFoundUnderTheirLocalNames)
{
    // This has to be a copy: the memory that getenv points to may change with the next setenv.
    const std::string home = getenv("HOME") ? getenv("HOME") : "";
    setenv("HOME", root.c_str(), 1);
    setenv("XDG_CONFIG_HOME", (root + "/.config").c_str(), 1);
    // HOME is now the root of drive X, so X:\desktop means the user's desktop, which this file
    // calls Schreibtisch. Music has no entry here and keeps its name.
    Write(".config/user-dirs.dirs", "# written by the desktop\nXDG_DESKTOP_DIR=\"$HOME/Schreibtisch\"\n");
    EXPECT_EQ(MapPath(u"X:\\desktop\\a.txt"), root + "/Schreibtisch/a.txt");
    EXPECT_EQ(MapPath(u"X:\\Music\\a.txt"), root + "/Music/a.txt");
    // Local names count directly below the home folder only. Deeper down, desktop is a name like
    // others.
    EXPECT_EQ(MapPath(u"X:\\.config\\desktop\\a.txt"), root + "/.config/desktop/a.txt") << "a folder of that name";
    // A real folder with the name that was asked for goes before the entry in user-dirs.dirs, so
    // the same path now leads somewhere else.
    std::filesystem::create_directory(root + "/Desktop");
    EXPECT_EQ(MapPath(u"X:\\desktop\\a.txt"), root + "/Desktop/a.txt");
    unsetenv("XDG_CONFIG_HOME");
    setenv("HOME", home.c_str(), 1);
}

TEST_F(Files, TextStreamsKeepTheOldLineEnds)
{
    std::FILE* out = OpenStream(u"X:\\log.txt", "wt");
    ASSERT_TRUE(out);
    // The bytes FC and 80 are not valid UTF-8 here. They have to pass unchanged, while each '\n'
    // grows to "\r\n".
    fputs("f\xFCnf \x80\ntwo\n", out);
    fclose(out);
    EXPECT_EQ(Read("log.txt"), "f\xFCnf \x80\r\ntwo\r\n");

    // Both streams are open before either writes. The second must therefore append where the file
    // ends at the time of writing, not where it ended on opening, or "three" would be overwritten.
    // Flushing the first before the second writes fixes the order of the lines.
    std::FILE* first = OpenStream(u"X:\\LOG.TXT", "a");
    std::FILE* second = OpenStream(u"X:\\LOG.TXT", "a");
    fputs("three\n", first);
    fflush(first);
    fputs("lone\rCR\n", second);
    fclose(second);
    fclose(first);

    std::FILE* in = OpenStream(u"X:\\log.txt", "rt");
    std::string text;
    // fgetc returns an int so that EOF differs from each possible byte. Kept in a char, the byte
    // FF could look like the end.
    for (int c; (c = fgetc(in)) != EOF;)
        text += static_cast<char>(c);
    EXPECT_EQ(text, "f\xFCnf \x80\ntwo\nthree\nlone\rCR\n");
    // Going back to the start must also start the conversion afresh, so the first line comes
    // without its '\r' again. The '\r' in "lone\rCR" stayed in the text above, since no '\n'
    // follows it.
    rewind(in);
    char line[20];
    EXPECT_STREQ(fgets(line, sizeof line, in), "f\xFCnf \x80\n");
    fclose(in);

    std::FILE* binary = OpenStream(u"X:\\raw", "wb");
    fputs("a\nb", binary);
    fclose(binary);
    EXPECT_EQ(Read("raw"), "a\nb");
    EXPECT_FALSE(OpenStream(u"X:\\none", "r"));
    EXPECT_EQ(GetLastError(), ERROR_FILE_NOT_FOUND);
}

TEST_F(Files, EveryFailureHasItsNumber)
{
    Write("a.txt", "abc");
    Write("full/b.txt", "");
    Write("closed.txt", "");
    // On Linux the rights of the folder decide whether a file can be deleted, not those of the
    // file. DeleteFile must refuse this one with 5 all the same.
    chmod((root + "/closed.txt").c_str(), 0444);
    // This handle stays open for the whole table and shares reading only. The rows with 32 run
    // into it: writing and deleting are not shared, and a share of 0 does not allow for the
    // reading that already goes on. CREATE_NEW still gives 80, so the name is judged before the
    // sharing.
    const HANDLE held = Open(u"X:\\a.txt", OPEN_EXISTING, GENERIC_READ, FILE_SHARE_READ);
    const auto opens = [](HANDLE file) { return file != INVALID_HANDLE_VALUE; };
    char byte;
    // Offset 3 is just behind the three bytes of "abc". A read with a position of its own fails
    // there with 38, while a read at the file pointer succeeds with 0 bytes, as
    // ReadWriteMoveAndCut shows.
    OVERLAPPED behind{0, 0, 3, 0, 0};

    // The number tells which part of the path was at fault: missing.txt in an existing folder
    // gives 2, missing\a.txt gives 3, and so does a file that is used as a folder. A name already
    // taken gives 80 where a file is created or copied, but 183 for a new folder or a move.
    const struct
    {
        const char* what;
        DWORD error;
        std::function<bool()> call;
    } cases[] = {
        {"missing file", 2, [&] { return opens(Open(u"X:\\missing.txt")); }},
        {"missing folder", 3, [&] { return opens(Open(u"X:\\missing\\a.txt")); }},
        {"missing drive", 3, [&] { return opens(Open(u"Q:\\a.txt")); }},
        {"file as folder", 3, [&] { return opens(Open(u"X:\\a.txt\\b")); }},
        {"folder as file", 5, [&] { return opens(Open(u"X:\\full")); }},
        {"read-only file", 5, [&] { return opens(Open(u"X:\\closed.txt", OPEN_EXISTING, GENERIC_WRITE)); }},
        {"writing to a read-only file's name", 5, [&] { return DeleteFile(u"X:\\closed.txt"); }},
        {"what others read for oneself", 32, [&] { return opens(Open(u"X:\\a.txt", OPEN_EXISTING, GENERIC_READ, 0)); }},
        {"no sharing for writing", 32, [&] { return opens(Open(u"X:\\A.txt", OPEN_EXISTING, GENERIC_WRITE)); }},
        {"no sharing for deleting", 32, [&] { return DeleteFile(u"X:\\a.txt"); }},
        {"reading behind the end", 38, [&] { return ReadFile(held, &byte, 1, nullptr, &behind); }},
        {"new file that exists", 80, [&] { return opens(Open(u"X:\\a.txt", CREATE_NEW, GENERIC_WRITE)); }},
        {"copy that may not overwrite", 80, [&] { return CopyFile(u"X:\\a.txt", u"X:\\closed.txt", TRUE); }},
        {"unknown disposition", 87, [&] { return opens(Open(u"X:\\a.txt", 99)); }},
        {"full folder", 145, [&] { return RemoveDirectory(u"X:\\full"); }},
        {"folder that exists", 183, [&] { return CreateDirectory(u"X:\\FULL"); }},
        {"move onto a file", 183, [&] { return MoveFile(u"X:\\full\\b.txt", u"X:\\a.txt"); }},
        {"folder in a missing folder", 3, [&] { return CreateDirectory(u"X:\\p\\q"); }},
        {"dead handle", 6, [&] { return FlushFileBuffers(12345); }},
        {"no path", 3, [&] { return DeleteFile(nullptr); }},
        {"empty path", 3, [&] { return GetFileAttributes(u"") != INVALID_FILE_ATTRIBUTES; }},
        {"no target", 3, [&] { return CopyFile(u"X:\\a.txt", nullptr, FALSE); }},
        {"no stream", 3, [&] { return OpenStream(static_cast<const WCHAR*>(nullptr), "r") != nullptr; }},
        {"no pattern", 87, [&] { return opens(FindFirstFile(nullptr, nullptr)); }},
        {"nowhere to answer", 87, [&] { return GetFileSizeEx(held, nullptr); }},
    };
    for (const auto& c : cases) {
        // Without this, the number left by the row before could pass for the result of this one.
        SetLastError(0);
        EXPECT_FALSE(c.call()) << c.what;
        EXPECT_EQ(GetLastError(), c.error) << c.what;
    }
    EXPECT_FALSE(SystemErrorText(145).empty());
    // A number without a text gives an empty string and not some general words.
    EXPECT_TRUE(SystemErrorText(4711).empty());
    SetLastError(77);
    EXPECT_TRUE(CopyFile(u"X:\\a.txt", u"X:\\copy.txt", TRUE));
    EXPECT_EQ(GetLastError(), 77u); // success does not change the error code
    CloseHandle(held);
    // The same call failed with 32 while held was open. It also shows that the failed calls of the
    // table left the file in place.
    EXPECT_TRUE(DeleteFile(u"X:\\a.txt"));
}

TEST(Failures, SayWhatTheSystemFoundWrong)
{
    // The same errno means different things for files and for connections, hence two lists and two
    // functions: EACCES is 5 or 10013, EINVAL 87 or 10022, EAGAIN 32 or 10035. EDOM stands for
    // what neither function knows, and both answer 31.
    const struct
    {
        const char* what;
        DWORD number;
        std::vector<int> ofFiles, ofConnections;
    } cases[] = {
        {"nothing", 0, {0}, {0}},
        {"there is no such file", 2, {ENOENT}, {}},
        {"there is no such folder", 3, {ENOTDIR, ELOOP, ENAMETOOLONG}, {}},
        {"the user may not do that", 5, {EACCES, EPERM, EROFS, EISDIR}, {}},
        {"the file is not open", 6, {EBADF}, {}},
        {"there is no memory", 8, {ENOMEM, EMFILE, ENFILE}, {}},
        {"something unknown", 31, {EDOM}, {EDOM}},
        {"another program has it", 32, {EBUSY, ETXTBSY, EAGAIN}, {}},
        {"it was asked wrongly", 87, {EINVAL}, {}},
        {"the disk is full", 112, {ENOSPC, EDQUOT, EFBIG}, {}},
        {"the folder is not empty", 145, {ENOTEMPTY}, {}},
        {"the name is taken", 183, {EEXIST}, {}},
        {"the disk is on a computer that is out of reach",
         1208,
         {ESTALE, ENETDOWN, ENETUNREACH, EHOSTDOWN, EHOSTUNREACH, EREMOTEIO},
         {}},
        {"the user may not connect", 10013, {}, {EACCES}},
        {"a connection was asked for wrongly", 10022, {}, {EINVAL}},
        {"too many connections", 10024, {}, {EMFILE}},
        {"it is still under way", 10035, {}, {EAGAIN, EINPROGRESS, EALREADY}},
        {"no connection", 10038, {}, {ENOTSOCK}},
        {"an unknown protocol", 10043, {}, {EPROTONOSUPPORT, EAFNOSUPPORT}},
        {"the port is taken", 10048, {}, {EADDRINUSE}},
        {"the address is of another computer", 10049, {}, {EADDRNOTAVAIL}},
        {"there is no network", 10050, {}, {ENETDOWN}},
        {"no network leads there", 10051, {}, {ENETUNREACH}},
        {"the connection was given up", 10053, {}, {ECONNABORTED}},
        {"the other side has gone", 10054, {}, {ECONNRESET, EPIPE}},
        {"nobody is connected", 10057, {}, {ENOTCONN}},
        {"no answer in time", 10060, {}, {ETIMEDOUT}},
        {"nobody listens there", 10061, {}, {ECONNREFUSED}},
        {"the other computer is off", 10065, {}, {EHOSTDOWN, EHOSTUNREACH}},
    };
    for (const auto& c : cases) {
        // An empty list only means that the row does not check this function. The error may still
        // have a number there, in another row.
        for (const int error : c.ofFiles)
            EXPECT_EQ(ErrorFromErrno(error), c.number) << c.what << ": " << strerrorname_np(error);
        for (const int error : c.ofConnections)
            EXPECT_EQ(SocketErrorFromErrno(error), c.number) << c.what << ": " << strerrorname_np(error);
    }
}

TEST_F(Files, ReadWriteMoveAndCut)
{
    const HANDLE file = Open(u"X:\\data.bin", CREATE_ALWAYS, GENERIC_READ | GENERIC_WRITE);
    DWORD done = 0;
    EXPECT_TRUE(WriteFile(file, "0123456789", 10, &done));
    EXPECT_EQ(done, 10u);
    // Four back from the end of ten bytes is position 6, and SetEndOfFile cuts the file at the
    // file pointer.
    EXPECT_TRUE(SetFilePointerEx(file, -4, nullptr, FILE_END));
    EXPECT_TRUE(SetEndOfFile(file));
    LONGLONG size = 0;
    EXPECT_TRUE(GetFileSizeEx(file, &size));
    EXPECT_EQ(size, 6);
    // The pointer may go behind the end, and SetEndOfFile then makes the file longer. The size is
    // 4294967296, the first that needs more than 32 bits: its lower half is 0, so a lost upper
    // half would show.
    EXPECT_TRUE(SetFilePointerEx(file, 1LL << 32, nullptr, FILE_BEGIN));
    EXPECT_TRUE(SetEndOfFile(file));
    EXPECT_TRUE(GetFileSizeEx(file, &size));
    EXPECT_EQ(size, 1LL << 32);
    char buffer[4];
    // The pointer still stands at the new end, so there is nothing left to read.
    EXPECT_TRUE(ReadFile(file, buffer, 4, &done));
    EXPECT_EQ(done, 0u); // the end of the file is not an error
    CloseHandle(file);

    // A FILETIME counts steps of 100 ns from the year 1601. 1970 is 11'644'473'600 seconds after
    // that and 2000 another 946'684'800, together 12'591'158'400 seconds, times 10'000'000.
    const FILETIME written = MakeFileTime(125'911'584'000'000'000); // the first day of 2000
    // The first entry is the time of the last access, which stays as it is, the second the time of
    // the last change.
    const timespec times[] = {{0, UTIME_OMIT}, {946'684'800, 0}};
    EXPECT_EQ(utimensat(AT_FDCWD, (root + "/data.bin").c_str(), times, 0), 0);
    FILE_ATTRIBUTE_DATA data;
    EXPECT_TRUE(GetFileAttributesEx(u"X:\\DATA.BIN", 0, &data));
    EXPECT_EQ(data.ftLastWriteTime, written);
    // When letter case is ignored, the target exists already: it is the file itself. That must not
    // count as a name that is taken, which fails with 183.
    EXPECT_TRUE(MoveFile(u"X:\\data.bin", u"X:\\DATA.Bin")); // only changes upper and lower case
    EXPECT_TRUE(std::filesystem::exists(root + "/DATA.Bin"));
}

TEST_F(Files, NewContentKeepsOwnerPermissionsAndLinks)
{
    namespace fs = std::filesystem;
    const fs::path file = root + "/private.txt", link = root + "/link.txt", other = root + "/other.txt";
    Write("private.txt", "old");
    chmod(file.c_str(), 0600);
    // Only root can give a file to another user. Then the new content must leave it with user 1;
    // for others the owner is simply the user of the test.
    if (geteuid() == 0) {
        EXPECT_EQ(chown(file.c_str(), 1, 2), 0);
    }
    // The target is relative and is looked up from the folder of the link, not from the current
    // one.
    fs::create_symlink("private.txt", link);
    for (const char* content : {"new", "newer"}) { // at last the file has two names
        Write("public.txt", content);
        EXPECT_TRUE(CopyFile(u"X:\\public.txt", u"X:\\link.txt", FALSE));
        struct stat data = {};
        stat(file.c_str(), &data);
        // st_mode holds the kind of file as well, and the mask leaves the permissions. They have
        // to be those of the old target and not those of public.txt.
        EXPECT_EQ(data.st_mode & 0777, 0600u);
        EXPECT_EQ(data.st_uid, geteuid() == 0 ? 1 : geteuid());
        EXPECT_TRUE(fs::is_symlink(link));
        EXPECT_EQ(RealFileContent(file), content);
        // In the first round there is no other.txt yet, and nothing can be read. In the second it
        // is a hard link and must show "newer" too. A new file put in the place of private.txt
        // would leave "new" under the second name.
        EXPECT_EQ(RealFileContent(other), fs::exists(other) ? content : "");
        if (!fs::exists(other))
            fs::create_hard_link(file, other);
    }
    // The room is asked for on construction, so the failure shows as descriptor -1 before anything
    // is written. The loop at the end checks that this attempt has left no file either.
    EXPECT_EQ(FileReplacement(file, 0600, INT64_MAX).GetDescriptor(), -1) << "no disk has so much room";
    // Opening a pipe for reading normally waits until somebody writes to it, so the copy has to
    // refuse it rather than hang, and the old content must survive.
    mkfifo((root + "/pipe").c_str(), 0600);
    EXPECT_FALSE(CopyFile(u"X:\\pipe", u"X:\\link.txt", FALSE)) << "it can't be copied";
    EXPECT_EQ(RealFileContent(file), "newer");
    fs::remove(file);
    EXPECT_TRUE(CopyFile(u"X:\\public.txt", u"X:\\link.txt", FALSE));
    EXPECT_EQ(RealFileContent(file), "newer") << "the link names the new file";

    // The name is free on construction and taken before Finish, which cannot put a file in the
    // place of a folder. late is still alive in the loop below, so its temporary file must be gone
    // after Finish already and not only after the destructor.
    FileReplacement late(root + "/late", 0600, 1);
    fs::create_directory(root + "/late");
    EXPECT_FALSE(late.Finish()) << "a folder has taken the name";
    for (const auto& entry : fs::directory_iterator(root))
        EXPECT_EQ(entry.path().string().find(".new-"), std::string::npos) << entry.path() << " was left behind";
}

TEST_F(Files, FindsByPatternInAStableOrder)
{
    for (const char* name : {"b.TXT", "a.txt", "C.txt", "d.doc", "noext", "e.txt.bak"})
        Write(name, name);
    const auto find = [](const char16_t* pattern) {
        std::u16string names;
        FIND_DATA data;
        const HANDLE search = FindFirstFile(pattern, &data);
        // Without a search there is no handle to close, and the error code stays as FindFirstFile
        // set it for the checks that follow a call.
        if (search == INVALID_HANDLE_VALUE)
            return names;
        // FindFirstFile has already filled in the first match, so it is added before the next one
        // is asked for.
        do {
            names += std::u16string(data.cFileName) + u" ";
        } while (FindNextFile(search, &data));
        FindClose(search);
        return names;
    };
    // Sorted without regard to letter case; in byte order C.txt would come first.
    EXPECT_EQ(find(u"X:\\*.txt"), u"a.txt b.TXT C.txt ");
    // The pattern *.* takes in noext as well, which has no dot.
    EXPECT_EQ(find(u"x:\\*.*"), u". .. a.txt b.TXT C.txt d.doc e.txt.bak noext ");
    EXPECT_EQ(find(u"X:\\?.doc"), u"d.doc ");
    EXPECT_EQ(find(u"X:\\NOEXT"), u"noext ");
    EXPECT_EQ(find(u"X:\\noe*ext"), u"") << "each letter counts once";
    EXPECT_EQ(find(u"X:\\*.zip"), u"");
    EXPECT_EQ(GetLastError(), ERROR_FILE_NOT_FOUND);
    EXPECT_EQ(find(u"X:\\none\\*"), u"");
    // An existing folder without a match and a folder that does not exist are told apart by the
    // error code alone.
    EXPECT_EQ(GetLastError(), ERROR_PATH_NOT_FOUND);
}

TEST_F(Files, TemporaryPlacesBelongToTheUser)
{
    char16_t folder[MAX_PATH], name[MAX_PATH], other[MAX_PATH];
    const DWORD length = GetTempPath(MAX_PATH, folder);
    EXPECT_EQ(folder[length - 1], u'\\');
    // The length that is returned leaves out the final zero, but the room that is asked for
    // includes it.
    EXPECT_EQ(GetTempPath(3, name), length + 1);
    EXPECT_EQ(std::filesystem::status(MapPath(folder)).permissions(), std::filesystem::perms::owner_all);
    // With 0 as the number the function picks one itself and creates the file. That is why the
    // second call cannot return the same name, and why both files have to be deleted.
    EXPECT_NE(GetTempFileName(folder, u"abcd", 0, name), 0u);
    EXPECT_NE(GetTempFileName(folder, u"abcd", 0, other), 0u);
    EXPECT_NE(std::u16string(name), other);
    // The folder ends with a backslash, so the name starts at length. Of the prefix "abcd" three
    // letters count.
    EXPECT_TRUE(std::u16string_view(name).substr(length).starts_with(u"abc"));
    EXPECT_TRUE(DeleteFile(name) && DeleteFile(other));

    std::filesystem::create_directories(root + "/Work/Deep");
    // The current folder belongs to the whole process. It has to be put back before TearDown
    // deletes the folder below it.
    const auto before = std::filesystem::current_path();
    std::filesystem::current_path(root + "/Work");
    char16_t* filePart = nullptr;
    // deep\.. cancels out, and the rest is placed below the current folder, which lies on drive X.
    // filePart then points into name, at its last part.
    GetFullPathName(u"deep\\..\\a.txt", MAX_PATH, name, &filePart);
    EXPECT_EQ(std::u16string(name), u"X:\\Work\\a.txt");
    EXPECT_EQ(std::u16string(filePart), u"a.txt");
    // A relative path stays relative and only takes its spelling from the disk.
    EXPECT_EQ(MapPath(u"DEEP"), "Deep");
    std::filesystem::current_path(before);

    GetModuleFileName(0, name, MAX_PATH);
    EXPECT_TRUE(std::u16string_view(name).ends_with(u"\\test_platform"));
}

TEST_F(Files, OfOthersAreNotTrustedAsTemporaryFolder)
{
    // Runs in a process of its own, so TMPDIR stays as it was for the other tests. The name that
    // GetTempPath might use is taken by a folder that others can read, and the folder returned
    // must still be open to its owner alone.
    const auto find = [&] {
        const std::string usual = root + "/platform-" + std::to_string(getuid());
        setenv("TMPDIR", root.c_str(), 1);
        mkdir(usual.c_str(), 0755);
        char16_t folder[MAX_PATH];
        GetTempPath(MAX_PATH, folder);
        struct stat data = {};
        // _exit skips destructors and TearDown, so the child does not delete the folder of the
        // test that still runs in the parent.
        _exit(stat(MapPath(folder).c_str(), &data) == 0 && (data.st_mode & 0777) == 0700 ? 0 : 1);
    };
    EXPECT_EXIT(find(), testing::ExitedWithCode(0), "");
}

// Another process can open the memory block and keeps it alive. Afterwards nothing remains.
TEST_F(Files, SharedMemoryVanishesWithItsLastUser)
{
    // The process number keeps two runs of the tests at the same time from sharing one block.
    const std::u16string name = u"Local\\Test " + WideFromUtf8(std::to_string(getpid()));
    EXPECT_EQ(OpenFileMapping(FILE_MAP_READ, FALSE, name.c_str()), 0u);
    EXPECT_EQ(GetLastError(), ERROR_FILE_NOT_FOUND);

    const HANDLE block = CreateFileMapping(INVALID_HANDLE_VALUE, nullptr, PAGE_READWRITE, 0, 4096, name.c_str());
    // Success sets the code here: the failed call above had left ERROR_FILE_NOT_FOUND.
    EXPECT_EQ(GetLastError(), 0u);
    auto* view = static_cast<char*>(MapViewOfFile(block, FILE_MAP_WRITE, 0, 0, 0));
    strcpy(view, "from the parent");
    // A block that exists already still gives a valid handle, and only the error code tells it
    // from a new one. The handle is closed at once, or it would keep the block alive below.
    const HANDLE again = CreateFileMapping(INVALID_HANDLE_VALUE, nullptr, PAGE_READWRITE, 0, 4096, name.c_str());
    EXPECT_EQ(GetLastError(), ERROR_ALREADY_EXISTS);
    CloseHandle(again);

    // Through done the child tells that it has opened the block, through go the parent lets it
    // end. Both pipes have to exist before fork so that both processes hold their ends.
    int done[2], go[2];
    ASSERT_EQ(pipe(done) | pipe(go), 0);
    const pid_t child = fork();
    if (child == 0) {
        const HANDLE opened = OpenFileMapping(FILE_MAP_WRITE, FALSE, name.c_str());
        const auto* seen = static_cast<const char*>(MapViewOfFile(opened, FILE_MAP_READ, 0, 0, 0));
        const bool right = seen && strcmp(seen, "from the parent") == 0;
        [[maybe_unused]] auto count = write(done[1], "x", 1) + read(go[0], &done, 1);
        _exit(right ? 0 : 1);
    }
    char byte;
    ASSERT_EQ(read(done[0], &byte, 1), 1);
    // From here on the parent has neither handle nor view, and only the child keeps the block.
    CloseHandle(block);
    UnmapViewOfFile(view);
    const HANDLE kept = OpenFileMapping(FILE_MAP_READ, FALSE, name.c_str());
    EXPECT_NE(kept, 0u); // the child process still uses it
    CloseHandle(kept);
    ASSERT_EQ(write(go[1], "x", 1), 1);
    int status = 0;
    waitpid(child, &status, 0);
    EXPECT_EQ(status, 0);
    // The child ended without closing its handle or its view, and the name has to vanish even so.
    EXPECT_EQ(OpenFileMapping(FILE_MAP_READ, FALSE, name.c_str()), 0u);
    for (int end : {done[0], done[1], go[0], go[1]})
        close(end);

    Write("map.txt", "mapped");
    const HANDLE file = Open(u"X:\\map.txt");
    // A size of 0 means the whole file, and a length of 0 for the view means all up to the end.
    const HANDLE mapping = CreateFileMapping(file, nullptr, PAGE_READONLY, 0, 0, nullptr);
    const void* content = MapViewOfFile(mapping, FILE_MAP_READ, 0, 0, 0);
    // The view alone keeps the content reachable, so both handles may go before it is read.
    CloseHandle(mapping);
    CloseHandle(file);
    EXPECT_EQ(memcmp(content, "mapped", 6), 0);
    UnmapViewOfFile(content);
}
