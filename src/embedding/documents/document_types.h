// Finds the file name extension for a document, so that the desktop opens the right program.
#pragma once

#include "base/text/string_a.h"

#include "platform/system/types.h"

namespace client {

// For unknown classes.
inline constexpr char16_t kUnknownExtension[] = u".ole";

// With its dot; empty when no class is given. `bytes` distinguish new from old spreadsheets.
C_StringU GetDocumentExtension(const GUID& classId, const C_StringA& bytes);

} // namespace client
