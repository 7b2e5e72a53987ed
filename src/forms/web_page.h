// What other elements know of those that show web pages.
#pragma once

#include "base/text/string_u.h"

namespace client {

class I_FLibBS_WebBrowser
{
public:
    virtual ~I_FLibBS_WebBrowser() = default;
    virtual bool RunScript(const C_StringU& script) = 0; // false when it fails
};

} // namespace client
