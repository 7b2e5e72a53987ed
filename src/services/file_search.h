// Visits the entries that match a path with wildcards, except "." and "..".
#pragma once

#include "base/text/string_u.h"

#include "platform/system/files.h"

namespace client {

inline bool IsFolder(const FIND_DATA& entry)
{
    return entry.dwFileAttributes & FILE_ATTRIBUTE_DIRECTORY;
}

// Stops when the visitor returns false.
template <class Visitor> void SearchFiles(const C_StringU& pattern, Visitor visit)
{
    FIND_DATA entry;
    const HANDLE search = FindFirstFile(pattern.GetText(), &entry);
    if (search == INVALID_HANDLE_VALUE)
        return;
    bool goesOn = true;
    do {
        const std::u16string_view name = entry.cFileName;
        goesOn = name == u"." || name == u".." || visit(entry);
    } while (goesOn && FindNextFile(search, &entry));
    FindClose(search);
}

} // namespace client
