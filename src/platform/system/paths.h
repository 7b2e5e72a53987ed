// Translates paths with drive letter, backslashes and any letter case into paths of the file system. Texts keep such
// paths as they are; only the file calls translate them.
#pragma once

#include "platform/system/types.h"

#include <string>
#include <string_view>
#include <vector>

namespace platform {

// The real path. Its root comes from the drive table; each part is the exact name or, when that is missing, one that
// differs in letter case only. A new last part keeps its spelling. Relative paths start at the current folder; one that
// begins with "\" starts at the root of C:, one that begins with "/" is real already.
std::string MapPath(std::u16string_view path);
// These are for the arguments of file calls: null and an empty text become a path that cannot exist.
std::string MapPath(const WCHAR* path);

// The same, but the last part keeps its spelling even when another one exists: for new names and patterns.
std::string MapNewPath(std::u16string_view path);

// The parts of a path, without "." and, as far as possible, without "..". Only a relative path can begin with "..".
std::vector<std::string> SplitPath(std::u16string_view path, bool isRelative);

// The reverse of MapPath, for paths that the system names: "/tmp/a" becomes "C:\tmp\a" under the drive table.
std::u16string UnmapPath(std::string_view realPath);

constexpr bool IsSeparator(WCHAR character)
{
    return character == '\\' || character == '/';
}

inline constexpr UINT DRIVE_NO_ROOT_DIR = 1;
inline constexpr UINT DRIVE_FIXED = 3;
inline constexpr UINT DRIVE_REMOTE = 4;
inline constexpr UINT DRIVE_CDROM = 5;
inline constexpr UINT DRIVE_RAMDISK = 6;

// The drive table. At start C: stands for the folder in the variable PLATFORM_DRIVE_C, by default the root.
// An empty folder removes the drive. \\host\share paths lie below the folder of the drive '\\', when there is one. Z:
// is the root unless it is set, so every file has a name.
void SetDrive(char letter, std::string_view folder, UINT type = DRIVE_FIXED);
std::string DriveFolder(char letter);

UINT GetDriveType(const WCHAR* root); // null: the current folder's drive
DWORD GetLogicalDrives();             // bit 0 is A:

std::u16string CurrentFolder();
// These are real paths. UserFolder returns the folder in the variable, or else the one of this name in the home folder.
std::string HomeFolder();
std::string UserFolder(const char* variable, const std::string& usualName);

// The account under which the program runs. Its name is a number if the machine does not know it.
struct S_Account
{
    std::string name;
    std::string home = "/";
};
S_Account ReadAccount();

// The folder in which the layer stores the user's settings (the registry). By default it is platform/ in the user's
// configuration.
std::string SettingsFolder();
void SetSettingsFolder(std::string_view folder);

} // namespace platform
