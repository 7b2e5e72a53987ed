// Start parameters arrive as one text: arguments of the form -key=value, separated by blanks.
#pragma once

#include "base/records/containers.h"

namespace client {

// Replaces the contents of the list. The text may also be a URL of the client's own scheme, with its escapes.
void ParseCommandLineArgs(const C_StringU& text, C_StringPairList& list);

// Takes one argument from the front of the text. Returns false when there is none.
bool NextCommandLineToken(C_StringU& text, C_StringU& key, C_StringU& value);

} // namespace client
