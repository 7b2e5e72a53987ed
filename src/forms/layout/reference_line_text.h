// Describes a reference line in words, for finding out why it stands where it does.
#pragma once

#include "base/text/strings.h"

namespace client {

class C_Client__Element;

C_StringA DumpReferenceLine(const C_Client__Element& line, bool isIndented); // by its level in the tree

} // namespace client
