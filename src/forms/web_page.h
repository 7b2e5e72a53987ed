// What other elements know of elements that show web pages.
#pragma once

#include "base/text/string_u.h"

namespace client {

class I_FLibBS_WebBrowser
{
public:
    virtual ~I_FLibBS_WebBrowser() = default;
    virtual bool RunScript(const C_StringU& script) = 0; // false when it fails
    // True for viewers and debuggers of the server. Only these learn what is dragged.
    virtual bool IsViewer() const = 0;
};

// Writes a text as a string of a script, with its quotation marks. Nothing in the text can end the string or the
// script.
C_StringU QuoteForScript(const C_StringU& text);

} // namespace client
