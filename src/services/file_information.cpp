#include "services/file_information.h"

#include "services/file_helpers.h"
#include "services/file_search.h"
#include "services/file_version.h"

#include "platform/system/clock.h"

#include <filesystem>
#include <set>

namespace client {

namespace {

struct S_DevFindData
{
    FILE_ATTRIBUTE_DATA data;
    C_StringU directory; // with the last backslash
    C_StringU name;
};

FILE_ATTRIBUTE_DATA GetAttributesOf(const FIND_DATA& entry)
{
    return {entry.dwFileAttributes, entry.ftCreationTime, entry.ftLastAccessTime,
            entry.ftLastWriteTime,  entry.nFileSizeHigh,  entry.nFileSizeLow};
}

// --- Finding the files ----------------------------------------------------------------------------------------------

class C_Collector
{
public:
    C_Collector(const C_StringU& pattern, bool recursive)
        : mPattern(GetPathFileNamePart(pattern))
        , mbRecursive(recursive)
    {
    }

    void Collect(const C_StringU& directory)
    {
        // Links may lead back to a folder that is being searched.
        std::error_code error;
        const auto real = std::filesystem::canonical(MapPath(directory.IsEmpty() ? u"." : directory.GetText()), error);
        if (error || !mVisited.insert(real).second)
            return;
        SearchFiles(directory.Concat(mPattern), [&](const FIND_DATA& entry) {
            entries.push_back({GetAttributesOf(entry), directory, entry.cFileName});
            return true;
        });
        if (!mbRecursive)
            return;
        C_StringList folders;
        SearchFiles(directory.Concat(u"*"), [&](const FIND_DATA& entry) {
            if (IsFolder(entry))
                folders.Add(directory.Concat(entry.cFileName).Concat(u"\\"));
            return true;
        });
        for (const C_StringU& folder : folders)
            Collect(folder);
    }

    std::vector<S_DevFindData> entries;

private:
    const C_StringU mPattern;
    const bool mbRecursive;
    std::set<std::filesystem::path> mVisited;
};

S_DevFindData LookUp(const C_StringU& path)
{
    constexpr DWORD kIsPattern = 0xF0000000;
    S_DevFindData entry;
    if (HasWildcard(path)) {
        entry.name = path;
        entry.data.dwFileAttributes = kIsPattern;
        return entry;
    }
    entry.directory = GetPathDirectoryPart(path);
    entry.name = GetPathFileNamePart(path);
    GetFileAttributesEx(path.GetText(), 0, &entry.data);
    return entry;
}

// --- Properties of files --------------------------------------------------------------------------------------------

template <FILETIME FILE_ATTRIBUTE_DATA::*time> C_StringU GetTime(const S_DevFindData& entry)
{
    SYSTEMTIME calendar;
    C_StringU text;
    if (FileTimeToSystemTime(&(entry.data.*time), &calendar))
        text.Format(u"%02d/%02d/%04d %02d:%02d:%02d", calendar.wMonth, calendar.wDay, calendar.wYear, calendar.wHour,
                    calendar.wMinute, calendar.wSecond);
    return text;
}

C_StringU GetAttributes(const S_DevFindData& entry)
{
    C_StringU text;
    text.Format(u"%d", static_cast<int32_t>(entry.data.dwFileAttributes));
    return text;
}

C_StringU GetSize(const S_DevFindData& entry)
{
    C_StringU text;
    text.Format(u"%I64d", static_cast<int64_t>(uint64_t{entry.data.nFileSizeHigh} << 32 | entry.data.nFileSizeLow));
    return text;
}

C_StringU GetExtension(const S_DevFindData& entry)
{
    const C_StringU name = GetPathFileNamePart(entry.name);
    const size_t point = name.GetView().rfind(u'.');
    return point == std::u16string_view::npos ? C_StringU() : C_StringU(name.GetView().substr(point));
}

// Only programs and libraries for Windows have a version.
template <C_StringU S_FileVersion::*version> C_StringU GetVersion(const S_DevFindData& entry)
{
    return ReadFileVersion(entry.directory.Concat(entry.name)).*version;
}

constexpr struct
{
    const char16_t* keyword;
    C_StringU (*get)(const S_DevFindData& entry);
} kFacts[] = {
    {u"ATTRIBUTES", GetAttributes},
    {u"CREATIONTIME", GetTime<&FILE_ATTRIBUTE_DATA::ftCreationTime>},
    {u"LASTACCESSTIME", GetTime<&FILE_ATTRIBUTE_DATA::ftLastAccessTime>},
    {u"LASTWRITETIME", GetTime<&FILE_ATTRIBUTE_DATA::ftLastWriteTime>},
    {u"SIZE", GetSize},
    {u"FILESIZE", GetSize},
    {u"FILEVERSION", GetVersion<&S_FileVersion::file>},
    {u"PRODUCTVERSION", GetVersion<&S_FileVersion::product>},
    {u"FILENAME", [](const S_DevFindData& entry) { return entry.name; }},
    {u"FILEEXT", GetExtension},
    {u"FILEDIR", [](const S_DevFindData& entry) { return GetPathDirectoryPart(entry.name); }},
};

C_StringU GetFact(const S_DevFindData& entry, const C_StringU& keyword)
{
    for (const auto& [name, get] : kFacts) {
        if (keyword.CompareNoCase(name) != 0)
            continue;
        const C_StringU value = get(entry);
        return value.IsEmpty() ? C_StringU(u"n/a") : value;
    }
    return u"n/a";
}

} // namespace

C_StringList GetFileInfoList(const C_StringList& paths, const C_StringList& keywords, const C_StringA& flags)
{
    const bool isRecursive = flags.FindNoCase("RECURSIVE") >= 0;
    std::vector<S_DevFindData> entries;
    if (paths.GetCount() == 1 && HasWildcard(paths[0])) {
        C_Collector collector(paths[0], isRecursive);
        collector.Collect(GetPathDirectoryPart(paths[0]));
        entries = std::move(collector.entries);
    } else {
        for (const C_StringU& path : paths)
            entries.push_back(LookUp(path));
    }
    C_StringList lines;
    for (const S_DevFindData& entry : entries) {
        lines.Add(isRecursive ? entry.directory.Concat(entry.name) : entry.name);
        for (const C_StringU& keyword : keywords) {
            if (!keyword.IsEmpty())
                lines.Add(GetFact(entry, keyword));
        }
    }
    return lines;
}

} // namespace client
