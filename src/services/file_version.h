// Programs and libraries for Windows say which version they are of. Files of that kind lie on shares.
#pragma once

#include "base/text/string_u.h"

namespace client {

struct S_FileVersion
{
    C_StringU file; // "1.2.3.4"; empty when the file does not say
    C_StringU product;
};
S_FileVersion ReadFileVersion(const C_StringU& path);

} // namespace client
