// Small things that everybody needs who works with files of this machine.
#pragma once

#include "base/text/string_list.h"

#include "platform/system/files.h"

#include <optional>

namespace client {

// Tries for half a second while another program holds the file.
HANDLE OpenFileWithRetry(const C_StringU& path, DWORD access, DWORD disposition);

// The SHA-256 digest of each block, as 64 upper-case hexadecimal characters, up to so many blocks. The last one may be
// that of no bytes at all. Nothing when the file cannot be read.
std::optional<C_StringListA> HashFileBlocks(int32_t blockSize, HANDLE file, int64_t blocks);

// Makes all missing levels. True when a file can be made in the folder.
bool CreateDirectoryPath(const C_StringU& path);

C_StringU GetPathDirectoryPart(const C_StringU& path); // with drive and last separator
C_StringU GetPathFileNamePart(const C_StringU& path);
// "a%20b": all signs that mean something in an address are written as numbers, but for the plain ones.
C_StringA EscapeForAddress(std::string_view utf8, std::string_view plain);
// "file:///tmp/a%20b.html", as browsers know it; also for an address that names a drive, "file:///C:/tmp/a%20b.html".
C_StringU GetFileAddress(const C_StringU& path);
bool IsExistingFile(const C_StringU& path); // with environment references; folders are none

// What can be read of it; nothing when it is larger than 512 MB.
C_StringA ReadWholeFile(const C_StringU& path, bool* isWhole = nullptr);

bool WriteWholeFile(const C_StringU& path, std::span<const uint8_t> bytes); // in the place of what was there

bool HasWildcard(const C_StringU& path);

} // namespace client
