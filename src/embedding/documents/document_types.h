// Which ending the file of a document gets, so that the desktop finds its program.
#pragma once

#include "base/text/string_a.h"

#include "platform/system/types.h"

namespace client {

// Of a class that nobody knows.
inline constexpr char16_t kUnknownExtension[] = u".ole";

// With its dot; empty for no class. The first bytes tell new spreadsheets from old ones.
C_StringU GetDocumentExtension(const GUID& classId, const C_StringA& bytes);

} // namespace client
