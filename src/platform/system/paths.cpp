#include "platform/system/paths.h"

#include "platform/system/errors.h"
#include "platform/system/text.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <dirent.h>
#include <fstream>
#include <map>
#include <mutex>
#include <unistd.h>
#include <unordered_map>
#include <vector>

namespace platform {

namespace {

struct Drive
{
    std::string folder; // without a slash at its end; the root is empty
    UINT type = DRIVE_FIXED;
};

// A path that cannot exist, because it lies below a file. Whatever uses it fails with "path not found".
constexpr const char* kImpossiblePath = "/dev/null/no-such-drive";

std::string WithoutEndSlash(std::string_view folder)
{
    while (!folder.empty() && folder.back() == '/')
        folder.remove_suffix(1);
    return std::string(folder);
}

class Settings
{
public:
    static Settings& Get()
    {
        static Settings* settings = new Settings;
        return *settings;
    }

    std::mutex lock;
    std::map<char, Drive> drives; // by capital letter, or '\\'
    std::string folder;

private:
    Settings()
    {
        const char* root = getenv("PLATFORM_DRIVE_C");
        drives['C'] = {WithoutEndSlash(root ? root : "/"), DRIVE_FIXED};
        drives['Z'] = {"", DRIVE_FIXED};
    }
};

const Drive* FindDrive(char letter)
{
    const auto& drives = Settings::Get().drives;
    const auto found = drives.find(ToUpper(letter));
    return found == drives.end() ? nullptr : &found->second;
}

// Takes the root off the path and returns its real folder, or nothing for a relative path.
std::string TakeRoot(std::u16string_view& path)
{
    std::lock_guard lock(Settings::Get().lock);
    const auto rootOf = [](char letter) {
        const Drive* drive = FindDrive(letter);
        return std::string(drive ? drive->folder : kImpossiblePath) += '/';
    };
    if (path.starts_with(u"\\\\?\\"))
        path.remove_prefix(4);
    if (path.size() >= 2 && path[1] == ':' && path[0] < 0x80) {
        const char letter = static_cast<char>(path[0]);
        path.remove_prefix(2);
        return rootOf(letter);
    }
    if (path.starts_with(u"\\\\")) {
        path.remove_prefix(2);
        return rootOf('\\');
    }
    if (path.starts_with(u"\\"))
        return rootOf('C');
    return path.starts_with(u"/") ? "/" : "";
}

bool Exists(const std::string& path)
{
    return access(path.c_str(), F_OK) == 0;
}

// The names in the folder that was searched last. They are kept because reading tens of thousands takes longer than
// writing a file, and every new file in such a folder needs a search.
class FolderNames
{
public:
    // Finds a name that differs from the one given in letter case only; the first in the alphabet when there are
    // several.
    std::string FindOtherCase(const std::string& folder, const std::string& name)
    {
        const std::lock_guard lock(mLock);
        if (!IsCurrent(folder))
            Read(folder);
        const std::u16string key = ToUpper(WideFromUtf8(name));
        std::string found;
        for (auto [entry, end] = mNames.equal_range(key); entry != end; ++entry)
            if ((found.empty() || entry->second < found) && Exists(folder + entry->second))
                found = entry->second;
        if (found.empty())
            mNames.emplace(key, name); // the caller is likely to create it
        return found;
    }

private:
    using RealClock = std::chrono::steady_clock;

    // The folder's own time is of no use, because each new file changes it. So the names of a large folder count as
    // current for a moment, in which the new files of other programs may be missed.
    bool IsCurrent(const std::string& folder) const
    {
        constexpr size_t kMany = 1000;
        constexpr std::chrono::milliseconds kMoment(200);
        return !folder.empty() && folder == mFolder && mNames.size() > kMany && RealClock::now() - mRead < kMoment;
    }

    void Read(const std::string& folder)
    {
        mFolder = folder;
        mNames.clear();
        if (DIR* entries = opendir(folder.empty() ? "." : folder.c_str())) {
            while (const dirent* entry = readdir(entries))
                mNames.emplace(ToUpper(WideFromUtf8(entry->d_name)), entry->d_name);
            closedir(entries);
        }
        mRead = RealClock::now();
    }

    std::mutex mLock;
    std::string mFolder;
    std::unordered_multimap<std::u16string, std::string> mNames; // by capital letters
    RealClock::time_point mRead;
};

std::string FindOtherCase(const std::string& folder, const std::string& name)
{
    static auto* names = new FolderNames;
    return names->FindOtherCase(folder, name);
}

// Paths with drive letters name the user's folders in English. Here these folders have names in the user's language,
// which the desktop keeps in lines like XDG_DESKTOP_DIR="$HOME/Schreibtisch".
std::string FindFolderOfUser(const std::string& folder, const std::string& name)
{
    static constexpr std::pair<const WCHAR*, const char*> kFolders[] = {
        {u"Desktop", "DESKTOP"},   {u"Documents", "DOCUMENTS"}, {u"Downloads", "DOWNLOAD"},
        {u"Pictures", "PICTURES"}, {u"Music", "MUSIC"},         {u"Videos", "VIDEOS"},
    };
    const auto* const known = std::ranges::find_if(
        kFolders, [wanted = WideFromUtf8(name)](const auto& entry) { return EqualNoCase(entry.first, wanted); });
    if (known == std::end(kFolders) || folder != WithoutEndSlash(HomeFolder()) + "/")
        return {};
    std::ifstream file(UserFolder("XDG_CONFIG_HOME", ".config") + "/user-dirs.dirs");
    const std::string start = std::string("XDG_") + known->second + "_DIR=\"$HOME/";
    for (std::string line; std::getline(file, line);)
        if (line.starts_with(start))
            return line.substr(start.size(), line.rfind('"') - start.size());
    return {};
}

std::string Resolve(std::u16string_view path, bool newLastPart)
{
    std::string result = TakeRoot(path);
    const bool relative = result.empty();
    std::vector<std::string> parts = SplitPath(path, relative);
    if (parts.empty())
        return relative ? "." : result;

    std::string plain = result;
    for (size_t i = 0; i < parts.size(); ++i)
        plain += (i ? "/" : "") + parts[i];
    if (Exists(plain))
        return plain;

    bool missing = false; // from the first missing part on everything is new
    for (size_t i = 0; i < parts.size(); ++i) {
        const bool last = i + 1 == parts.size();
        if (!missing && !(last && newLastPart) && !Exists(result + parts[i])) {
            std::string other = FindOtherCase(result, parts[i]);
            if (other.empty())
                other = FindFolderOfUser(result, parts[i]);
            if (other.empty())
                missing = true;
            else
                parts[i] = other;
        }
        result += parts[i];
        if (!last)
            result += '/';
    }
    return result;
}

} // namespace

std::vector<std::string> SplitPath(std::u16string_view path, bool isRelative)
{
    std::vector<std::string> parts;
    for (size_t start = 0; start < path.size();) {
        size_t end = start;
        while (end < path.size() && !IsSeparator(path[end]))
            ++end;
        const auto part = path.substr(start, end - start);
        start = end + 1;
        if (part.empty() || part == u".")
            continue;
        if (part != u".." || (isRelative && (parts.empty() || parts.back() == "..")))
            parts.push_back(Utf8FromWide(part));
        else if (!parts.empty())
            parts.pop_back();
    }
    return parts;
}

std::string MapPath(std::u16string_view path)
{
    return Resolve(path, false);
}

std::string MapPath(const WCHAR* path)
{
    return path && *path ? MapPath(std::u16string_view(path)) : kImpossiblePath;
}

std::string MapNewPath(std::u16string_view path)
{
    return Resolve(path, true);
}

std::u16string UnmapPath(std::string_view realPath)
{
    std::lock_guard lock(Settings::Get().lock);
    // Of all drives that hold the path, the one with the longest folder is taken; the first letter when several are as
    // long.
    char letter = 0;
    size_t covered = 0;
    for (const auto& [candidate, drive] : Settings::Get().drives) {
        const std::string& folder = drive.folder;
        const bool inside =
            realPath.starts_with(folder) && (realPath.size() == folder.size() || realPath[folder.size()] == '/');
        if (candidate != '\\' && inside && (letter == 0 || folder.size() > covered)) {
            letter = candidate;
            covered = folder.size();
        }
    }
    std::u16string result = WideFromUtf8(realPath);
    if (letter == 0)
        return result;
    result = WideFromUtf8(realPath.substr(covered));
    std::ranges::replace(result, u'/', u'\\');
    if (result.empty())
        result = u"\\";
    return std::u16string{static_cast<WCHAR>(letter), u':'} + result;
}

void SetDrive(char letter, std::string_view folder, UINT type)
{
    std::lock_guard lock(Settings::Get().lock);
    auto& drives = Settings::Get().drives;
    if (folder.empty())
        drives.erase(ToUpper(letter));
    else
        drives[ToUpper(letter)] = {WithoutEndSlash(folder), type};
}

std::string DriveFolder(char letter)
{
    std::lock_guard lock(Settings::Get().lock);
    const Drive* drive = FindDrive(letter);
    if (!drive)
        return "";
    return drive->folder.empty() ? "/" : drive->folder;
}

UINT GetDriveType(const WCHAR* root)
{
    const std::u16string path = root ? root : CurrentFolder();
    if (path.starts_with(u"\\\\"))
        return DRIVE_REMOTE;
    std::lock_guard lock(Settings::Get().lock);
    const Drive* drive =
        path.size() >= 2 && path[1] == ':' && path[0] < 0x80 ? FindDrive(static_cast<char>(path[0])) : nullptr;
    return drive ? drive->type : DRIVE_NO_ROOT_DIR;
}

DWORD GetLogicalDrives()
{
    std::lock_guard lock(Settings::Get().lock);
    const Drive* main = FindDrive('C');
    DWORD mask = 0;
    for (const auto& [letter, drive] : Settings::Get().drives) {
        const bool sameAsMain = letter == 'Z' && main && main->folder == drive.folder;
        if (letter >= 'A' && letter <= 'Z' && !sameAsMain)
            mask |= 1u << (letter - 'A');
    }
    return mask;
}

std::string SettingsFolder()
{
    std::lock_guard lock(Settings::Get().lock);
    std::string& folder = Settings::Get().folder;
    if (folder.empty())
        folder = UserFolder("XDG_CONFIG_HOME", ".config") + "/platform";
    return folder;
}

void SetSettingsFolder(std::string_view folder)
{
    std::lock_guard lock(Settings::Get().lock);
    Settings::Get().folder = folder;
}

} // namespace platform
