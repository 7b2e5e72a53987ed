/*
 * Turns a string of option letters into a listing of a folder, the drives and the network, in this
 * order. All three sources add their entries through one C_Listing, which decides how many lines
 * an entry takes and when the listing is complete. The searches ask it after an entry and stop by
 * returning false from their callback. A missing network does not make the whole call fail; it is
 * told through the separate error text.
 */
#include "services/directory_listing.h"

#include "services/file_search.h"

#include "platform/system/clock.h"
#include "platform/system/letters.h"

#include <mntent.h>

namespace client {

namespace {

struct S_Options
{
    bool files = false;
    bool folders = false;
    bool onlyFirst = false;
    bool drives = false;
    bool network = false;
    int32_t details = 0;
};

bool ParseLetters(const C_StringU& letters, S_Options& options)
{
    for (const char16_t letter : letters.GetView()) {
        switch (letter) {
        case u'F':
        case u'f': options.files = true; break;
        case u'D':
        case u'd': options.folders = true; break;
        // The count matters: one plus fills in the detail lines, two also search each listed
        // folder for subfolders.
        case u'+': ++options.details; break;
        case u'1': options.onlyFirst = true; break;
        case u'X':
        case u'x': options.drives = true; break;
        case u'K':
        case u'k':
        case u'N':
        case u'n': options.network = true; break;
        default: return false;
        }
    }
    return true;
}

// The lines of one entry. Details that it does not have stay empty.
struct S_Lines
{
    C_StringU name;
    C_StringU kind;
    C_StringU place;
    C_StringU size;
    C_StringU created;
    C_StringU written;
};

class C_Listing
{
public:
    C_Listing(C_MultiStringList& lines, const S_Options& options)
        : mLines(lines)
        , mOptions(options)
    {
    }

    // Writes one line, or six with details. Empty details are written too, because a reader can
    // only find the next entry by counting lines.
    void Add(const S_Lines& lines)
    {
        // A line feed in a name would shift all following lines.
        if (lines.name.FindChar(u'\n') >= 0)
            return;
        mLines.Add(lines.name);
        if (mOptions.details > 0) {
            for (const C_StringU* line : {&lines.kind, &lines.place, &lines.size, &lines.created, &lines.written})
                mLines.Add(*line);
        }
    }
    // Looks at the list rather than at a counter of its own. An entry that Add left out therefore
    // does not end the search, but lines that were in the list beforehand count as well.
    bool IsComplete() const { return mOptions.onlyFirst && mLines.GetCount() > 0; }

private:
    C_MultiStringList& mLines;
    const S_Options& mOptions;
};

// Gives text such as "2024-03-09 07:05:00", or an empty string when the time can't be converted.
C_StringU FormatLocalTime(const FILETIME& time)
{
    FILETIME local;
    SYSTEMTIME calendar;
    C_StringU text;
    if (FileTimeToLocalFileTime(&time, &local) && FileTimeToSystemTime(&local, &calendar))
        text.Format(u"%04i-%02i-%02i %02i:%02i:%02i", calendar.wYear, calendar.wMonth, calendar.wDay, calendar.wHour,
                    calendar.wMinute, calendar.wSecond);
    return text;
}

bool HasSubfolder(const C_StringU& folder)
{
    bool hasOne = false;
    SearchFiles(folder.Concat(u"\\*"), [&hasOne](const FIND_DATA& entry) {
        // The search ends at the first folder, so the value from the last entry seen is the
        // answer. Without any entry it stays false.
        hasOne = IsFolder(entry);
        return !hasOne;
    });
    return hasOne;
}

void ListFolder(const C_StringU& folder, const C_StringU& extension, const S_Options& options, C_Listing& listing)
{
    // `folder` must end with a backslash, since the pattern is only appended: "C:\logs\" and "txt"
    // give "C:\logs\*.txt". The extension filters folders as well as files.
    C_StringU pattern = folder.Concat(u"*");
    if (!extension.IsEmpty())
        pattern = pattern.Concat(u".").Concat(extension);
    pattern.ExpandEnvironmentStrings();
    SearchFiles(pattern, [&](const FIND_DATA& entry) {
        const bool isFolder = IsFolder(entry);
        // True means to go on with the next entry; only a complete listing ends the search.
        if (!(isFolder ? options.folders : options.files))
            return true;
        S_Lines lines{.name = entry.cFileName};
        if (options.details > 0) {
            lines.created = FormatLocalTime(entry.ftCreationTime);
            lines.written = FormatLocalTime(entry.ftLastWriteTime);
            // Larger sizes are cut to 2147483647. A file of 3 GB has the high part 0 and the low
            // part 3221225472, which the minimum limits; one of 5 GB has the high part 1, so its
            // low part is not used at all. Folders get no size, and the search for subfolders,
            // which costs one more search per folder, runs only with two pluses.
            if (!isFolder) // servers read 32 bits with a sign
                lines.size.Format(u"%i", entry.nFileSizeHigh
                                             ? INT32_MAX
                                             : static_cast<int32_t>(std::min<DWORD>(entry.nFileSizeLow, INT32_MAX)));
            else if (options.details > 1 && !HasSubfolder(folder.Concat(entry.cFileName)))
                lines.kind = u"NoSubDir";
        }
        listing.Add(lines);
        return !listing.IsComplete();
    });
}

// --- Drives ---------------------------------------------------------------------------------------------------------

// The name of the remote file system that is mounted in the drive's folder.
C_StringU GetRemoteName(char letter)
{
    // This text stays as the result when the table of mounts can't be opened or has no entry for
    // the folder.
    C_StringU name = u"ERROR_NOT_CONNECTED";
    const std::string folder = DriveFolder(letter);
    std::FILE* const mounts = setmntent("/proc/self/mounts", "r");
    mntent mount;
    char texts[8192];
    // The loop doesn't stop at a match: a later mount on the same folder hides the earlier one, so
    // the last match counts. The strings of `mount` lie in `texts` and are overwritten by the next
    // round.
    while (mounts && getmntent_r(mounts, &mount, texts, sizeof texts)) {
        if (folder == mount.mnt_dir)
            C_StringU::FromUtf8(mount.mnt_fsname, static_cast<int32_t>(strlen(mount.mnt_fsname)), name);
    }
    if (mounts)
        endmntent(mounts);
    return name;
}

void ListLogicalDrives(C_Listing& listing)
{
    // The order follows the values that GetDriveType returns, from 0 to 6, so it must not be
    // changed. Higher values are shown as the first text.
    constexpr const char16_t* kKinds[] = {u"Unknown", u"NoRootDir", u"Removeable", u"Fixed",
                                          u"Remote",  u"CD-Rom",    u"Ramdisk"};
    const DWORD drives = GetLogicalDrives();
    for (char letter = 'A'; letter <= 'Z' && !listing.IsComplete(); ++letter) {
        // Bit 0 stands for A, so a mask of 0x0C lists C and D.
        if (!(drives >> (letter - 'A') & 1))
            continue;
        S_Lines lines;
        lines.name.Format(u"%c:\\", letter);
        const UINT kind = GetDriveType(lines.name.GetText());
        lines.kind = kKinds[kind < std::size(kKinds) ? kind : 0];
        if (kind == DRIVE_REMOTE)
            lines.place = GetRemoteName(letter);
        listing.Add(lines);
    }
}

// --- The network ----------------------------------------------------------------------------------------------------

// Other machines are folders below the folder that stands for the network, and their shares are folders in these. Only
// machines that are mounted there are found.
bool ListNetwork(const C_StringU& server, C_Listing& listing, C_StringU& error)
{
    constexpr int32_t kNoNetwork = 1222;
    // A backslash in place of a drive letter asks for the folder that stands for the network.
    if (DriveFolder('\\').empty()) {
        error.Format(u"%s failed with error %d", u"WNetOpenEnum", kNoNetwork);
        return false;
    }
    SearchFiles(server.Concat(u"*"), [&](const FIND_DATA& entry) {
        if (IsFolder(entry)) {
            // `server` is either "\\", whose entries are machines and are listed with the two
            // backslashes in front, or "\\name\", whose entries are shares and are listed by their
            // bare names.
            const bool isServer = server.GetLength() == 2;
            listing.Add({.name = isServer ? server.Concat(entry.cFileName) : C_StringU(entry.cFileName)});
        }
        return !listing.IsComplete();
    });
    return true;
}

bool IsServer(const C_StringU& folder) // the form "\\name\"
{
    const std::u16string_view text = folder.GetView();
    // The first backslash after the leading two must be the last character. "\\srv\" has 6
    // characters and its next backslash at 5, so it is a server; "\\srv\share\" also has one at 5
    // but 12 characters, so it is an ordinary folder. The minimum length rules out an empty name.
    return text.starts_with(u"\\\\") && text.size() > 3 && text.find(u'\\', 2) == text.size() - 1;
}

} // namespace

bool ReadDirectoryListing(const C_StringU& folder, const C_StringU& letters, const C_StringU& extension,
                          C_MultiStringList& listing, C_StringU& networkError)
{
    S_Options options;
    // An unknown letter ends the call before anything is added to the listing.
    if (!ParseLetters(letters, options))
        return false;
    C_Listing lines(listing, options);
    if (!folder.IsEmpty() && (options.files || options.folders)) {
        C_StringU path = folder;
        // IsServer and both listing functions rely on this backslash.
        path.EnsureTrailingBackslash();
        if (options.folders && IsServer(path))
            ListNetwork(path, lines, networkError);
        else
            ListFolder(path, extension, options, lines);
    }
    // With the letter 1, a later source is asked only if the earlier ones found nothing.
    if (options.drives && !lines.IsComplete())
        ListLogicalDrives(lines);
    if (options.network && !lines.IsComplete())
        ListNetwork(u"\\\\", lines, networkError);
    return true;
}

} // namespace client
