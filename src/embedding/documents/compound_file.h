// Some documents arrive inside a compound file, which contains folders and streams; one stream is the document.
#pragma once

#include "base/text/string_a.h"

namespace client {

bool IsCompoundFile(const C_StringA& bytes);

// Replaces the bytes by the document in them. Files of old word processors are compound files themselves and stay
// whole. False for a damaged file.
bool UnwrapDocument(C_StringA& bytes);

} // namespace client
