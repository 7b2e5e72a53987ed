// Reads the version from programs and libraries for Windows, which users keep on shares.
#pragma once

#include "base/text/string_u.h"

namespace client {

struct S_FileVersion
{
    C_StringU file; // "1.2.3.4"; empty when the file has no version
    C_StringU product;
};
S_FileVersion ReadFileVersion(const C_StringU& path);

} // namespace client
