// Messages of the database pass-through that stand in the program and not in its resources, in German and English.
#pragma once

#include "base/text/string_a.h"

namespace client {

// The language of these texts, as a telephone country code.
extern int16_t g_TextLanguage;

// In the text language, or in the one that comes closest; null for an unknown id.
C_StringA GetBuiltinText(int32_t id);

} // namespace client
