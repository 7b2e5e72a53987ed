// Documents come as they are, or wrapped: a file that holds folders and streams, one of which is the document.
#pragma once

#include "base/text/string_a.h"

namespace client {

bool IsCompoundFile(const C_StringA& bytes);

// The document in it. Files of old word processors are such files themselves and come back whole. False for a damaged
// one.
bool UnwrapDocument(C_StringA& bytes);

} // namespace client
