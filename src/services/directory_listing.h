// Lists the contents of a folder of this machine as lines of text: one line for each entry, or six with details.
#pragma once

#include "base/text/string_list.h"

namespace client {

// `letters`, in any case: F files, D folders, + more details (twice: also which folders have no subfolders), 1 only the
// first entry, X drives, K and N the machines in the network. False for any other letter.
bool ReadDirectoryListing(const C_StringU& folder, const C_StringU& letters, const C_StringU& extension,
                          C_MultiStringList& listing, C_StringU& networkError);

} // namespace client
