// Finds the files of a folder by pattern.
#include "platform/system/errors.h"
#include "platform/system/file_object.h"
#include "platform/system/text.h"
#include "platform/system/threads.h"

#include <algorithm>
#include <dirent.h>

namespace platform {

namespace {

// A search works on a list of names taken once at its start, so files created later do not turn
// up. next is the index of the first name not yet tried.
class Search : public SystemObject
{
public:
    std::string folder;
    std::vector<std::string> names;
    size_t next = 0;
};

// Leaves data untouched when it returns false.
bool FillData(const std::string& folder, const std::string& name, FIND_DATA& data)
{
    const std::string path = folder + "/" + name;
    struct stat file = {};
    // stat follows a link and fails when its target is gone. lstat then describes the link itself,
    // so a dangling link is still listed.
    if (stat(path.c_str(), &file) != 0 && lstat(path.c_str(), &file) != 0)
        return false;
    data = {};
    FillFileData(path, file, data);
    // copy writes no terminator. The zeros set above and the limit of MAX_PATH - 1 characters
    // supply it.
    WideFromUtf8(name).copy(data.cFileName, MAX_PATH - 1);
    return true;
}

// Fills in the next entry. Files that have vanished since the search began are passed over.
bool FillNext(Search& search, FIND_DATA& data)
{
    // next moves on before the result is known, so a vanished file is tried once and not again.
    while (search.next < search.names.size())
        if (FillData(search.folder, search.names[search.next++], data))
            return true;
    return false;
}

// A folder that can't be opened gives an empty list, just as one without matches does;
// FindFirstFile tells the two apart afterwards.
std::vector<std::string> MatchingNames(const std::string& folder, const std::u16string& pattern)
{
    std::vector<std::string> names;
    DIR* entries = opendir(folder.c_str());
    if (!entries)
        return names;
    while (const dirent* entry = readdir(entries))
        if (MatchesPattern(WideFromUtf8(entry->d_name), pattern))
            names.emplace_back(entry->d_name);
    closedir(entries);
    // "." and ".." first, then by name without regard to case.
    std::ranges::sort(names, [](const std::string& a, const std::string& b) {
        const auto isDots = [](const std::string& name) { return name == "." || name == ".."; };
        if (isDots(a) != isDots(b))
            return isDots(a);
        const int order = CompareNoCase(WideFromUtf8(a), WideFromUtf8(b));
        // Names that differ only in case, such as "README" and "readme", are ordered by their
        // bytes, so the result does not depend on the order of readdir.
        return order != 0 ? order < 0 : a < b;
    });
    return names;
}

} // namespace

// On a mismatch the last star takes one character more; the stars before it need not change.
bool MatchesPattern(std::u16string_view name, std::u16string_view pattern)
{
    // This pattern also matches names without a dot, which the general rule below would refuse.
    if (pattern == u"*.*")
        return true;
    // With "*ab" and "aab" the star first takes nothing, "a" matches, and "b" fails against the
    // second "a". The star then takes one character, and "ab" matches from index 1.
    size_t n = 0, p = 0, starPattern = pattern.npos, starName = 0;
    while (n < name.size()) {
        if (p < pattern.size() && pattern[p] == '*') {
            starPattern = p++;
            starName = n;
        } else if (p < pattern.size() && (pattern[p] == '?' || ToLower(pattern[p]) == ToLower(name[n]))) {
            ++p;
            ++n;
        } else if (starPattern != pattern.npos) {
            p = starPattern + 1;
            n = ++starName;
        } else {
            return false;
        }
    }
    // The name is used up, so only stars may remain in the pattern: "ab" matches "ab**" but not
    // "ab?".
    return pattern.find_first_not_of(u'*', p) == pattern.npos;
}

HANDLE FindFirstFile(const WCHAR* pattern, FIND_DATA* data)
{
    if (!pattern || !data) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return INVALID_HANDLE_VALUE;
    }
    const std::u16string_view text(pattern);
    const size_t last = text.find_last_of(u"\\/:");
    const auto search = std::make_shared<Search>();
    // The separator stays with the folder: "C:\logs\*.txt" splits into "C:\logs\" and "*.txt".
    // Without a separator the search runs in the current folder.
    const std::u16string folder(text.substr(0, last == text.npos ? 0 : last + 1));
    search->folder = folder.empty() ? "." : MapPath(folder);
    search->names = MatchingNames(search->folder, std::u16string(text.substr(last == text.npos ? 0 : last + 1)));
    // The first entry is filled in before a handle exists, so a failed search leaves nothing to
    // close.
    if (!FillNext(*search, *data)) {
        struct stat file = {};
        const bool hasFolder = stat(search->folder.c_str(), &file) == 0 && S_ISDIR(file.st_mode);
        SetLastError(hasFolder ? ERROR_FILE_NOT_FOUND : ERROR_PATH_NOT_FOUND);
        return INVALID_HANDLE_VALUE;
    }
    return AddObject(search);
}

BOOL FindNextFile(HANDLE handle, FIND_DATA* data)
{
    const auto search = FindObjectAs<Search>(handle);
    if (!search)
        return FALSE;
    if (!data)
        return Fail(ERROR_INVALID_PARAMETER);
    return FillNext(*search, *data) ? TRUE : Fail(ERROR_NO_MORE_FILES);
}

BOOL FindClose(HANDLE handle)
{
    // The handle must yield a Search first, so other kinds of objects are not closed through this
    // function.
    return FindObjectAs<Search>(handle) && CloseHandle(handle);
}

} // namespace platform
