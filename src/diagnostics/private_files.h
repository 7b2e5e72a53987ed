// Files and folders that only their owner may read: logs and reports tell much about a user's work.
#pragma once

#include "base/text/string_u.h"

#include <sys/types.h>

namespace client {

// Makes what is missing. Folders that were there before stay as they are.
bool MakePrivateFolders(const C_StringU& folder);

// The folder "_Logs\\" + below: in the installation folder, or among the temporary files where the user cannot write
// there. Empty when there is no place at all. Without an installation folder logs lie where the program was started.
C_StringU MakeLogFolder(const C_StringU& below);

// A file descriptor, or -1. `flags` are those of open. A link, or a file that somebody else put there, is refused.
int OpenPrivateFile(const char* realPath, int flags);
int OpenPrivateFile(const C_StringU& path, int flags);

bool WriteWhole(int file, const void* bytes, size_t size);

} // namespace client
