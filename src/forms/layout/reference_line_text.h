// Describes a reference line in words, for finding out why it stands where it does.
#pragma once

#include "base/text/strings.h"

namespace client {

class C_Client__Element;

enum LineAttribute : uint32_t {
    kVerticalLine = 0x1000, // positions along x
    kFollowsFarBorders = 0x2000,
    kTakesMaximum = 0x4000,
};

C_StringA GetCommandName(const C_Client__Element& element); // of the command that creates it

C_StringA DumpReferenceLine(const C_Client__Element& line, bool isIndented); // by its level in the tree

} // namespace client
