// Start parameters arrive as one text of blank-separated arguments: -key=value.
#pragma once

#include "base/records/containers.h"

namespace client {

// Empties the list and fills it. Also reads a call from the system's URL scheme, with its escapes.
void ParseCommandLineArgs(const C_StringU& text, C_StringPairList& list);

// Takes one argument from the front of the text; false when there is none.
bool NextCommandLineToken(C_StringU& text, C_StringU& key, C_StringU& value);

} // namespace client
