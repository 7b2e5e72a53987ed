// What lies in a folder of this machine, as lines of text: one for each object, or six with details.
#pragma once

#include "base/text/string_list.h"

namespace client {

// The letters, in any case: F files, D folders, + more details (twice: also which folders hold no others), 1 only the
// first object, X drives, K and N what the network offers. False for any other letter.
bool ReadDirectoryListing(const C_StringU& folder, const C_StringU& letters, const C_StringU& extension,
                          C_MultiStringList& listing, C_StringU& networkError);

} // namespace client
