// Chooses the folder of the cache and keeps it within its size limits.
#include "graphics/cache/cache_folder.h"

#include "platform/system/clock.h"
#include "platform/system/files.h"
#include "platform/system/registry.h"

#include <algorithm>
#include <atomic>
#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>

namespace client {

namespace {

namespace fs = std::filesystem;

constexpr char16_t kSettings[] = u"SOFTWARE\\Quarn.\\Quarn.Mendro";

// Stands for "no disk cache" until InitCacheDirectory replaces it as a whole.
C_GrafikCacheFolder g_ProcessFolder;
std::atomic<bool> g_HasOutdatedFiles{false};

// Also creates missing parent folders.
bool MakeFolder(const C_StringU& directory)
{
    std::error_code error;
    const fs::path path = MapPath(directory.GetView());
    fs::create_directories(path, error);
    // create_directories also returns false when the folder is already there, so the outcome is
    // judged by whether a folder exists now.
    return fs::is_directory(path, error);
}

C_StringU TextSetting(const char16_t* setting)
{
    return C_StringU(RegistryText(HKEY_LOCAL_MACHINE, kSettings, setting).c_str());
}

int32_t NumberSetting(const char16_t* setting, DWORD missing)
{
    return static_cast<int32_t>(RegistryNumber(HKEY_LOCAL_MACHINE, kSettings, setting, missing));
}

// Failure is silent: without the right to write to the machine's settings, the folder is still
// used, but the next session has to search for it again.
void WriteTextSetting(const char16_t* setting, const C_StringU& text)
{
    HKEY key = 0;
    if (RegCreateKeyEx(HKEY_LOCAL_MACHINE, kSettings, 0, nullptr, 0, KEY_WRITE, nullptr, &key, nullptr) != 0)
        return;
    // The size is in bytes and includes the final zero: a text of 3 characters takes 2 * (3 + 1) =
    // 8.
    RegSetValueEx(key, setting, 0, REG_SZ, reinterpret_cast<const BYTE*>(text.GetText()), 2 * (text.GetLength() + 1));
    RegCloseKey(key);
}

C_StringU TemporaryFolder()
{
    WCHAR path[MAX_PATH];
    const DWORD length = GetTempPath(MAX_PATH, path);
    // GetTempPath returns 0 on failure and the needed length when the buffer is too small. Both
    // end in an empty text, which ChooseDirectory skips.
    return length > 0 && length < 256 ? C_StringU(path) : C_StringU();
}

// Tries the configured folder, then the one in "Dir", then the temporary folder, and takes the
// first that exists or can be created. Whether it can be written to is tested later, by
// TestCacheWritable. Empty when all of them fail.
C_StringU ChooseDirectory()
{
    C_StringU directory = TextSetting(u"FeCacheDir");
    if (!directory.IsEmpty()) {
        directory.EnsureTrailingBackslash();
        directory += u"_V10\\";
        if (MakeFolder(directory))
            return directory;
    }
    for (C_StringU base : {TextSetting(u"Dir"), TemporaryFolder()}) {
        if (base.IsEmpty())
            continue;
        base.EnsureTrailingBackslash();
        base += u"FeCacheDir";
        directory = base.ConcatText(u"\\_V10\\");
        if (MakeFolder(directory)) {
            // The base is stored without "_V10", because the branch above appends that itself.
            // From "C:\Apps" the setting becomes "C:\Apps\FeCacheDir", and the cache lies in
            // "C:\Apps\FeCacheDir\_V10\".
            WriteTextSetting(u"FeCacheDir", base); // the next session tries this folder first
            return directory;
        }
    }
    return C_StringU();
}

constexpr char16_t kStars[] = u"**********************************************************";

// The receiver inserts each line above the previous one, so the last line is sent first.
void ReportParagraph(const C_GrafikCacheFolder::Report& report, std::initializer_list<C_StringU> lines)
{
    for (auto line = std::rbegin(lines); line != std::rend(lines); ++line)
        report(*line);
}

// Visits every file in and below the folder, but no links.
template <class Visit> void VisitFiles(const std::string& folder, Visit visit)
{
    std::error_code error;
    // An error ends the walk quietly, so visitors may have seen only a part of the files. A file
    // that vanishes between listing and lstat is skipped.
    for (fs::recursive_directory_iterator entry(folder, error), end; !error && entry != end; entry.increment(error)) {
        struct stat status;
        if (lstat(entry->path().c_str(), &status) == 0 && S_ISREG(status.st_mode))
            visit(entry->path(), status);
    }
}

// Returns up to `most` files that are directly in the folder.
std::vector<fs::path> OutdatedFiles(const std::string& folder, size_t most)
{
    // Current files lie two folders deeper, so a regular file at this level doesn't belong to the
    // present layout. The limit ends the listing early, which matters in folders with thousands of
    // files.
    std::vector<fs::path> files;
    std::error_code error;
    for (fs::directory_iterator entry(folder, error), end; !error && entry != end && files.size() < most;
         entry.increment(error))
        if (fs::symlink_status(entry->path(), error).type() == fs::file_type::regular)
            files.push_back(entry->path());
    return files;
}

// Deletes the least recently used files until the rest is within these limits.
void DeleteOldestFiles(const std::string& folder, int64_t mostBytes, int64_t mostFiles)
{
    struct S_File
    {
        int64_t lastUse;
        int64_t size;
        fs::path path;
    };
    std::vector<S_File> files;
    int64_t bytes = 0;
    VisitFiles(folder, [&](const fs::path& path, const struct stat& status) {
        files.push_back({status.st_atime, status.st_size, path});
        bytes += status.st_size;
    });
    // Ascending by last use, so the loop starts with the file unused for longest. With a limit of
    // 75 bytes and files of 50, 40 and 30, oldest first, only the first goes, as 70 are left.
    std::ranges::sort(files, {}, &S_File::lastUse);
    auto left = static_cast<int64_t>(files.size());
    for (const S_File& file : files) {
        if (bytes <= mostBytes && left <= mostFiles)
            return;
        std::error_code error;
        fs::remove(file.path, error);
        bytes -= file.size;
        --left;
    }
}

} // namespace

const C_GrafikCacheFolder& C_GrafikCacheFolder::GetProcessFolder()
{
    return g_ProcessFolder;
}

bool C_GrafikCacheFolder::InitCacheDirectory(const Report& report)
{
    g_HasOutdatedFiles = false;
    // Reset first, so that after any failure below the process works without a disk cache and not
    // with an earlier folder.
    g_ProcessFolder = C_GrafikCacheFolder();
    const C_StringU directory = ChooseDirectory();
    if (directory.IsEmpty()) {
        report(u"Can not create graphic cache directory.");
        return false;
    }
    report(u"using graphic cache directory:");
    report(directory);
    // Starts as not writable; TestCacheWritable sets the flag on this local object, and only then
    // is it copied to the process folder. A folder that can only be read is accepted too.
    C_GrafikCacheFolder folder(directory, false);
    if (folder.TestCacheWritable(report))
        g_ProcessFolder = folder;
    return g_ProcessFolder.IsSet();
}

// False when the folder can't even be read.
bool C_GrafikCacheFolder::TestCacheWritable(const Report& report)
{
    // Another user may have placed a link of this name that leads out of the cache.
    const std::string test = mRealPath + "Test";
    std::error_code error;
    // A test file left by an earlier session must go as well, since O_EXCL refuses an existing
    // name and the folder would seem to be write-protected.
    fs::remove(test, error);
    const int file = open(test.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_NOFOLLOW | O_CLOEXEC, 0600);
    mWritable = file >= 0;
    if (mWritable)
        close(file);
    if (mWritable) {
        fs::remove(test, error);
    } else if (fs::directory_iterator(mRealPath, error); error) {
        ReportParagraph(report, {u"", kStars, u"**   Quarn.DeskFront kann verschiedene Daten in einem Cache ",
                                 u"**   zwischenspeichern. Dieser Cache kann die Performance ",
                                 u"**   erhöhen, er ist aber auf diesem System zur Zeit nicht",
                                 u"**   aktiviert. Um diesen Cache einzurichten, starten Sie",
                                 u"**   Quarn.DeskFront mit dem einzigen Parameter \"-CacheCreate\"!", kStars});
        return false;
    } else {
        ReportParagraph(report, {u"", kStars, u"**   Der Datencache von Quarn.DeskFront ist im Augenblick",
                                 u"**   schreibgeschützt. Für eine optimale Performance",
                                 u"**   erlauben Sie schreibenden Zugriff auf", C_StringU(u"**   ").Concat(mDirectory),
                                 kStars});
    }
    // Asking for 26 is enough to tell whether there are more than 25, without listing the whole
    // folder. Up to 25 such files are tolerated and don't start the deletion.
    if (OutdatedFiles(mRealPath, 26).size() > 25) {
        ReportParagraph(report, {u"Der Ordner für den Grafikcache enthält Dateien,",
                                 u"die von dieser Quarn.DeskFront Version nicht mehr benutzt werden können.",
                                 u"Quarn.DeskFront wird diese Dateien im Hintergrund löschen."});
        g_HasOutdatedFiles = true;
    }
    return true;
}

bool C_GrafikCacheFolder::HasOutdatedFiles()
{
    return g_HasOutdatedFiles;
}

void C_GrafikCacheFolder::ForgetOutdatedFiles()
{
    g_HasOutdatedFiles = false;
}

int32_t C_GrafikCacheFolder::DeleteOutdatedFiles(const Report& report) const
{
    int32_t deleted = 0;
    std::error_code error;
    // At most seven files per call keep each call short; the caller repeats it. A result of 0 also
    // comes when the files found can't be deleted, so it is a fit signal to stop.
    if (IsSet())
        for (const fs::path& file : OutdatedFiles(mRealPath, 7))
            deleted += fs::remove(file, error);
    if (deleted > 0) {
        C_StringU line;
        line.Format(u"Grafikcache: %i veraltete Dateien gelöscht...", deleted);
        report(line);
    }
    return deleted;
}

int64_t C_GrafikCacheFolder::GetDirectorySize(int64_t& count) const
{
    int64_t size = 0;
    count = 0;
    VisitFiles(mRealPath, [&](const fs::path&, const struct stat& status) {
        size += status.st_size;
        ++count;
    });
    return size;
}

void C_GrafikCacheFolder::DeleteFilesOlderThan(int64_t unixTime) const
{
    VisitFiles(mRealPath, [&](const fs::path& path, const struct stat& status) {
        std::error_code error;
        // An access time of 0 would make a file older than any limit, so the time of its last
        // status change is used in its place.
        if ((status.st_atime ? status.st_atime : status.st_ctime) < unixTime)
            fs::remove(path, error);
    });
}

void C_GrafikCacheFolder::LimitCacheSize(int64_t sessionStart) const
{
    if (!IsSet())
        return;
    // Zero or negative settings are raised to 1 MB and 1000 files. The product is computed in 64
    // bits because 2048 MB would already exceed 32.
    const int64_t mostBytes = int64_t{std::max(NumberSetting(u"FeCacheSize", 256), 1)} * 1048576;
    const int64_t mostFiles = std::max(NumberSetting(u"FeCacheCount", 0x7FFFFFFF), 1000);
    const auto holds = [&] {
        int64_t count;
        // The size must be asked for first, since that call fills in the count. Each check walks
        // the whole folder.
        return GetDirectorySize(count) < mostBytes && count < mostFiles;
    };

    constexpr int64_t day = 86400;
    for (const int64_t age : {365 * day, 180 * day, 30 * day, day}) {
        if (holds())
            return;
        DeleteFilesOlderThan(UnixTime() - age);
    }
    // MarkUsed doesn't renew times up to 600 seconds old, so a file read in this session may bear
    // a time from before its start. The hour of tolerance keeps such files.
    if (!holds())
        DeleteFilesOlderThan(sessionStart - 3600);
    // Going down to three quarters, 192 MB for a limit of 256, leaves room to write before the
    // limit is reached again.
    if (!holds())
        DeleteOldestFiles(mRealPath, mostBytes * 3 / 4, mostFiles * 3 / 4);
}

} // namespace client
