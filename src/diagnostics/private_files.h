// Files and folders that only their owner can read, because logs and reports contain much of a user's work.
#pragma once

#include "base/text/string_u.h"

#include <sys/types.h>

namespace client {

// Creates missing folders. The rights of existing folders do not change.
bool MakePrivateFolders(const C_StringU& folder);

// Returns the folder "_Logs\\" + below. It is in the installation folder, or in the folder for temporary files when the
// user cannot write there. Without an installation folder it is in the current folder. Returns nothing when no place
// works.
C_StringU MakeLogFolder(const C_StringU& below);

// Returns a file descriptor or -1. `flags` are those of open. Links and files of other users are refused.
int OpenPrivateFile(const char* realPath, int flags);
int OpenPrivateFile(const C_StringU& path, int flags);

bool WriteWhole(int file, const void* bytes, size_t size);

} // namespace client
