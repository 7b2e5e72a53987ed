// Helpers for work with files of this machine.
#pragma once

#include "base/text/string_list.h"

#include "platform/system/files.h"

#include <optional>

namespace client {

// Tries for half a second when another program holds the file open.
HANDLE OpenFileWithRetry(const C_StringU& path, DWORD access, DWORD disposition);

// The SHA-256 digest of each block as 64 upper-case hexadecimal digits, for `blocks` blocks at most. The last block may
// be empty. Nothing when the file can't be read.
std::optional<C_StringListA> HashFileBlocks(int32_t blockSize, HANDLE file, int64_t blocks);

// Creates all missing levels. True when files can be created in the folder.
bool CreateDirectoryPath(const C_StringU& path);

C_StringU GetPathDirectoryPart(const C_StringU& path); // with the drive and the last separator
C_StringU GetPathFileNamePart(const C_StringU& path);
// Percent-encodes all characters but letters, digits and those in `plain`: "a%20b".
C_StringA EscapeForAddress(std::string_view utf8, std::string_view plain);
// The address that browsers use: "file:///tmp/a%20b.html". Also converts an address with a drive,
// "file:///C:/tmp/a%20b.html".
C_StringU GetFileAddress(const C_StringU& path);
bool IsExistingFile(const C_StringU& path); // environment references are expanded; false for folders

// All that can be read; nothing when the file is larger than 512 MB.
C_StringA ReadWholeFile(const C_StringU& path, bool* isWhole = nullptr);

// The former contents stay until the new ones are complete; permissions and links stay for good.
bool WriteWholeFile(const C_StringU& path, std::span<const uint8_t> bytes);

bool HasWildcard(const C_StringU& path);

} // namespace client
