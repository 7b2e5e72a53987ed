// What other elements know of those that show web pages.
#pragma once

#include "base/text/string_u.h"

namespace client {

class I_FLibBS_WebBrowser
{
public:
    virtual ~I_FLibBS_WebBrowser() = default;
    virtual bool RunScript(const C_StringU& script) = 0; // false when it fails
    // Viewers and debuggers of the server learn what is dragged; no other page does.
    virtual bool IsViewer() const = 0;
};

// The text as a script writes it, with its quotation marks. Nothing in it can end it, or the script.
C_StringU QuoteForScript(const C_StringU& text);

} // namespace client
