// The files of cached graphics: their names, and which are kept or deleted.
#include "graphics/cache/cache_folder.h"

#include "platform/system/clock.h"
#include "platform/system/paths.h"
#include "platform/system/registry.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstdlib>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

namespace client {

namespace {

namespace fs = std::filesystem;

// An empty drive C:, empty settings, and a temporary folder that no other run uses.
class CacheFolder : public testing::Test
{
protected:
    // The former drive and TMPDIR are saved before they are replaced, since the destructor puts
    // them back. Each test therefore starts with its own root, and what it stores on drive C:
    // lands there.
    CacheFolder()
    {
        // mkdtemp writes the final name over the X characters, so this must be a writable array
        // and not a pointer to a literal.
        char name[] = "/tmp/cache_folder_XXXXXX";
        mRoot = mkdtemp(name);
        mFormerDrive = DriveFolder('C');
        SetDrive('C', mRoot);
        SetRegistryFile("");
        const char* const temporary = getenv("TMPDIR");
        // Copied into a string, because setenv may make the pointer from getenv invalid.
        mFormerTemporary = temporary ? temporary : "";
        setenv("TMPDIR", mRoot.c_str(), true);
    }

    ~CacheFolder() override
    {
        // An empty former value stands for a variable that was not set, so it is removed again.
        mFormerTemporary.empty() ? unsetenv("TMPDIR") : setenv("TMPDIR", mFormerTemporary.c_str(), true);
        SetDrive('C', mFormerDrive);
        // remove_all deletes symbolic links themselves and does not follow them, which matters for
        // the test that links back to mRoot.
        fs::remove_all(mRoot);
    }

    void Set(const char16_t* name, DWORD type, const void* data, size_t size)
    {
        HKEY key = 0;
        RegCreateKeyEx(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Quarn.\\Quarn.Mendro", 0, nullptr, 0, KEY_WRITE, nullptr, &key,
                       nullptr);
        RegSetValueEx(key, name, 0, type, static_cast<const BYTE*>(data), static_cast<DWORD>(size));
        RegCloseKey(key);
    }
    // The size is in bytes and includes the final zero: "C:\\Cache" has 8 characters and takes 18
    // bytes.
    void Set(const char16_t* name, std::u16string text) { Set(name, REG_SZ, text.c_str(), 2 * text.size() + 2); }
    void Set(const char16_t* name, DWORD number) { Set(name, REG_DWORD, &number, 4); }

    // Starts the process folder from the current settings, so a test has to call Set first. mLines
    // is emptied before, and then holds only what this call reported.
    bool Init()
    {
        mLines.clear();
        return C_GrafikCacheFolder::InitCacheDirectory([this](const C_StringU& line) { mLines.push_back(line); });
    }

    // Creates a file of the given size, with its folders, and sets its access and modification
    // times to age seconds ago. Tests on age can thus work without waiting.
    void Make(const std::string& path, int64_t age = 0, size_t size = 1)
    {
        const fs::path file = mRoot + path;
        fs::create_directories(file.parent_path());
        std::ofstream(file) << std::string(size, 'x');
        const timespec times[] = {{UnixTime() - age, 0}, {UnixTime() - age, 0}};
        utimensat(AT_FDCWD, file.c_str(), times, AT_SYMLINK_NOFOLLOW);
    }
    // Looks at the link itself, so a symbolic link counts as present even if its target is gone.
    bool Has(const std::string& path) const { return fs::exists(fs::symlink_status(mRoot + path)); }

    std::string mRoot;
    std::string mFormerDrive;
    std::string mFormerTemporary;
    std::vector<C_StringU> mLines;
};

const uint8_t kBytes[] = {1, 2, 3};

} // namespace

// The first two characters of a name become folders and the rest is the file name, so abcdef goes
// to a\\b\\cdef. A suffix keeps the transparency: .a for partly, .t for fully transparent pixels,
// none for opaque. Names that are too short for this or contain path characters get an empty path,
// and must be neither written nor found.
TEST_F(CacheFolder, NamesCannotLeaveTheFolder)
{
    Set(u"FeCacheDir", u"C:\\Cache");
    ASSERT_TRUE(Init());
    const C_GrafikCacheFolder& folder = C_GrafikCacheFolder::GetProcessFolder();
    struct
    {
        const char* name;
        uint32_t transparency;
        const char16_t* path;
    } cases[] = {
        {"abcdef", kPartlyTransparentPixels, u"C:\\Cache\\_V10\\a\\b\\cdef.a"},
        {"Logo", kOpaque, u"C:\\Cache\\_V10\\L\\o\\go"},
        {"x y.png", kFullyTransparentPixels, u"C:\\Cache\\_V10\\x\\ \\y.png.t"},
        {"ab", 0, u""},
        {"", 0, u""},
        {"..x", 0, u""},
        {"ab../../../etc", 0, u""},
        {"ab/c", 0, u""},
        {"ab\\c", 0, u""},
        {"C:x", 0, u""},
        {"ab\nc", 0, u""},
    };
    for (auto& c : cases) {
        const bool valid = *c.path;
        EXPECT_EQ(folder.BuildPathForWriting(c.name, c.transparency), c.path) << c.name;
        EXPECT_EQ(folder.WriteFile(c.name, c.transparency, kBytes), valid) << c.name;
        // Left without a value on purpose of the check: BuildCacheFilePath has to set it for
        // refused names too.
        uint32_t found;
        EXPECT_EQ(folder.BuildCacheFilePath(c.name, found), c.path) << c.name;
        EXPECT_EQ(found, valid ? c.transparency : kTransparencyUnknown) << c.name;
        EXPECT_EQ(folder.ReadFile(c.name).has_value(), valid) << c.name;
    }
    // The disk itself is checked as well: a name with ../ must not have created anything beside
    // the cache.
    for (const auto& entry : fs::directory_iterator(mRoot))
        EXPECT_EQ(entry.path().filename(), "Cache");
}

TEST_F(CacheFolder, BeginsWhereTheLastSessionEnded)
{
    EXPECT_TRUE(Init()); // the cache is in the user's temporary folder
    const C_StringU chosen = C_GrafikCacheFolder::GetProcessFolder().GetDirectory();
    EXPECT_TRUE(chosen.GetView().ends_with(u"FeCacheDir\\_V10\\"));

    // Empties the settings, so that nothing from the first call decides where the second one puts
    // the cache.
    SetRegistryFile("");
    Set(u"Dir", u"C:\\Program");
    EXPECT_TRUE(Init());
    EXPECT_EQ(RegistryText(HKEY_LOCAL_MACHINE, u"SOFTWARE\\Quarn.\\Quarn.Mendro", u"FeCacheDir"),
              u"C:\\Program\\FeCacheDir");
    // The folder stored by the call before has precedence over the new Dir, so the cache stays
    // where it was.
    Set(u"Dir", u"C:\\Elsewhere");
    EXPECT_TRUE(Init());
    EXPECT_EQ(C_GrafikCacheFolder::GetProcessFolder().GetDirectory(), u"C:\\Program\\FeCacheDir\\_V10\\");
}

TEST_F(CacheFolder, FilesOfOldVersionsAreDeletedInSmallSteps)
{
    Set(u"FeCacheDir", u"C:\\Cache");
    // These files lie directly in the version folder, not two folders down as the current layout
    // wants, and so count as outdated.
    for (int i = 0; i < 30; ++i)
        Make("/Cache/_V10/old" + std::to_string(i));
    Make("/Cache/_V10/a/b/c");
    ASSERT_TRUE(Init());
    EXPECT_TRUE(C_GrafikCacheFolder::HasOutdatedFiles());
    const auto ignore = [](const C_StringU&) {};
    // One call deletes at most seven files: 30 = 4 * 7 + 2, and then nothing is left to do.
    for (int expected : {7, 7, 7, 7, 2, 0})
        EXPECT_EQ(C_GrafikCacheFolder::GetProcessFolder().DeleteOutdatedFiles(ignore), expected);
    EXPECT_TRUE(Has("/Cache/_V10/a/b/c"));
}

TEST_F(CacheFolder, KeepsItsLimitsByAge)
{
    constexpr int64_t day = 86400;
    Set(u"FeCacheDir", u"C:\\Cache");
    Set(u"FeCacheSize", DWORD(0)); // counts as 1 MiB
    ASSERT_TRUE(Init());
    const auto limit = [] { C_GrafikCacheFolder::GetProcessFolder().LimitCacheSize(UnixTime()); };
    Make("/outside", 400 * day);
    // Three files of 500,000 bytes exceed 1,048,576. Without the oldest there are 1,000,000, which
    // fit.
    Make("/Cache/_V10/a/b/year", 400 * day, 500000);
    Make("/Cache/_V10/a/b/half", 200 * day, 500000);
    Make("/Cache/_V10/a/b/new", 0, 500000);
    // Both links lead out of the cache, the second one to a folder that contains the cache itself.
    // Following them would reach /outside, which is old enough to be deleted.
    fs::create_symlink(mRoot + "/outside", mRoot + "/Cache/_V10/link");
    fs::create_directory_symlink(mRoot, mRoot + "/Cache/_V10/folder");
    limit();
    EXPECT_FALSE(Has("/Cache/_V10/a/b/year"));
    EXPECT_TRUE(Has("/Cache/_V10/a/b/half")); // two files are within the limit
    EXPECT_TRUE(Has("/outside"));

    Set(u"FeCacheCount", DWORD(10)); // counts as 1000
    // With half and new from above there are now 1002 files for a limit of 1000.
    for (int i = 0; i < 1000; ++i)
        Make("/Cache/_V10/a/c/" + std::to_string(i), i < 500 ? 7200 : 0);
    limit();
    EXPECT_FALSE(Has("/Cache/_V10/a/b/half"));
    EXPECT_FALSE(Has("/Cache/_V10/a/c/0")); // it was not used in this session
    EXPECT_TRUE(Has("/Cache/_V10/a/c/999"));

    // If this session alone has filled the cache, those of its files go that it has not used for the longest time.
    for (int i = 0; i < 4; ++i)
        Make("/Cache/_V10/a/d/" + std::to_string(i), 40 - 10 * i, 150000);
    limit();
    EXPECT_FALSE(Has("/Cache/_V10/a/d/2"));
    EXPECT_TRUE(Has("/Cache/_V10/a/d/3")); // the files are within three quarters of the limit now
}

TEST_F(CacheFolder, KilledWritersLeaveOnlyWholeFiles)
{
    // Large enough that writing takes a while, so the signal can arrive in the middle of a file.
    const std::vector<uint8_t> bytes(3'000'000, 7);
    const C_GrafikCacheFolder folder(u"C:\\Cache", true);
    fs::create_directories(mRoot + "/Cache");
    for (int round = 0; round < 10; ++round) {
        int ready[2];
        ASSERT_EQ(pipe(ready), 0);
        const pid_t child = fork();
        if (child == 0) {
            // The child writes new files until it is killed. It must never return from here, or it
            // would go on with the test and remove the folder of its parent.
            for (int i = 0;; ++i) {
                folder.WriteFile(("pic" + std::to_string(round) + "-" + std::to_string(i)).c_str(), kOpaque, bytes);
                if (i == 0 && write(ready[1], "", 1) != 1)
                    _exit(1);
            }
        }
        // With the parent's copy of this end closed, read returns 0 if the child dies early, and
        // does not wait for ever.
        close(ready[1]);
        char first = 1;
        EXPECT_EQ(read(ready[0], &first, 1), 1); // on any machine, one file has been written by then
        close(ready[0]);
        // The delay grows from 0 to 6300 microseconds, so that the rounds hit different moments of
        // writing.
        usleep(700 * round);
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
    }
    size_t files = 0;
    // All names begin with p, which is their first folder. Any regular file found there, whatever
    // its name, must have its full size.
    for (const auto& entry : fs::recursive_directory_iterator(mRoot + "/Cache/p"))
        if (entry.is_regular_file()) {
            ++files;
            EXPECT_EQ(entry.file_size(), bytes.size());
        }
    EXPECT_GT(files, 0u);
}

} // namespace client
