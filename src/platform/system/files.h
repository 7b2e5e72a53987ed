// Files and folders by handle and by path. Every call that fails sets the last error.
#pragma once

#include "platform/system/errors.h"
#include "platform/system/paths.h"
#include "platform/system/streams.h"
#include "platform/system/types.h"

#include <functional>
#include <string>

namespace platform {

inline constexpr DWORD MAX_PATH = 260;

inline constexpr DWORD GENERIC_READ = 0x80000000;
inline constexpr DWORD GENERIC_WRITE = 0x40000000;

inline constexpr DWORD FILE_SHARE_READ = 1;
inline constexpr DWORD FILE_SHARE_WRITE = 2;
inline constexpr DWORD FILE_SHARE_DELETE = 4;

inline constexpr DWORD CREATE_NEW = 1;
inline constexpr DWORD CREATE_ALWAYS = 2;
inline constexpr DWORD OPEN_EXISTING = 3;
inline constexpr DWORD OPEN_ALWAYS = 4;
inline constexpr DWORD TRUNCATE_EXISTING = 5;

inline constexpr DWORD FILE_ATTRIBUTE_READONLY = 1;
inline constexpr DWORD FILE_ATTRIBUTE_DIRECTORY = 0x10;
inline constexpr DWORD FILE_ATTRIBUTE_ARCHIVE = 0x20;
inline constexpr DWORD FILE_ATTRIBUTE_NORMAL = 0x80;
inline constexpr DWORD FILE_FLAG_DELETE_ON_CLOSE = 0x04000000;
inline constexpr DWORD INVALID_FILE_ATTRIBUTES = 0xFFFFFFFF;

inline constexpr DWORD FILE_BEGIN = 0;
inline constexpr DWORD FILE_CURRENT = 1;
inline constexpr DWORD FILE_END = 2;

// --- By handle ------------------------------------------------------------------------------------------------------

// Returns INVALID_HANDLE_VALUE on failure. An existing file under CREATE_NEW is error 80. Share modes hold only among
// the users of a file in this process.
HANDLE CreateFile(const WCHAR* path, DWORD access, DWORD share, void* security, DWORD disposition,
                  DWORD attributes = FILE_ATTRIBUTE_NORMAL, HANDLE pattern = 0);

// Gives the place to read or write, instead of the file pointer. The call still finishes before it returns.
struct OVERLAPPED
{
    ULONG_PTR Internal = 0;
    ULONG_PTR InternalHigh = 0;
    DWORD Offset = 0;
    DWORD OffsetHigh = 0;
    HANDLE hEvent = 0;
};

// At the end of the file ReadFile returns true with 0 bytes, but false with error 38 if a place was given.
BOOL ReadFile(HANDLE file, void* buffer, DWORD size, DWORD* done, OVERLAPPED* place = nullptr);
BOOL WriteFile(HANDLE file, const void* buffer, DWORD size, DWORD* done, OVERLAPPED* place = nullptr);
BOOL SetFilePointerEx(HANDLE file, LONGLONG distance, LONGLONG* position, DWORD method);
BOOL SetEndOfFile(HANDLE file);
BOOL GetFileSizeEx(HANDLE file, LONGLONG* size);
BOOL FlushFileBuffers(HANDLE file);

// --- By path --------------------------------------------------------------------------------------------------------

BOOL CopyFile(const WCHAR* source, const WCHAR* target, BOOL failIfExists);
BOOL MoveFile(const WCHAR* source, const WCHAR* target); // never onto something that exists
BOOL DeleteFile(const WCHAR* path);
BOOL CreateDirectory(const WCHAR* path, void* security = nullptr); // one level
BOOL RemoveDirectory(const WCHAR* path);                           // only an empty one
DWORD GetFileAttributes(const WCHAR* path);

struct FILE_ATTRIBUTE_DATA
{
    DWORD dwFileAttributes = 0;
    FILETIME ftCreationTime;
    FILETIME ftLastAccessTime;
    FILETIME ftLastWriteTime;
    DWORD nFileSizeHigh = 0;
    DWORD nFileSizeLow = 0;
};
BOOL GetFileAttributesEx(const WCHAR* path, int level, FILE_ATTRIBUTE_DATA* data);

// --- Finding --------------------------------------------------------------------------------------------------------

struct FIND_DATA : FILE_ATTRIBUTE_DATA
{
    WCHAR cFileName[MAX_PATH] = {};
};

// The last part of the path may hold * and ?, without regard to letter case. Entries come in the order of their names,
// "." and ".." first. FindFirstFile returns INVALID_HANDLE_VALUE when nothing matches.
HANDLE FindFirstFile(const WCHAR* pattern, FIND_DATA* data);
BOOL FindNextFile(HANDLE search, FIND_DATA* data);
BOOL FindClose(HANDLE search);
bool MatchesPattern(std::u16string_view name, std::u16string_view pattern);

// --- Places ---------------------------------------------------------------------------------------------------------

// These return the length, or the size needed (with terminator) when the buffer is too small.
DWORD GetTempPath(DWORD size, WCHAR* buffer); // ends in a backslash; a folder of the user's own
DWORD GetCurrentDirectory(DWORD size, WCHAR* buffer);
DWORD GetFullPathName(const WCHAR* path, DWORD size, WCHAR* buffer, WCHAR** filePart);
// Cuts the path when the buffer is too small, and then returns the size of the buffer.
DWORD GetModuleFileName(HMODULE module, WCHAR* buffer, DWORD size);
// With number 0 it creates an empty file under a name that was free; the buffer has MAX_PATH characters.
UINT GetTempFileName(const WCHAR* folder, const WCHAR* prefix, UINT number, WCHAR* buffer);

} // namespace platform
