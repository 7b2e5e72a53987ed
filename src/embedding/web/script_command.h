// Runs scripts of the server in the web pages of its forms.
#pragma once

#include "base/text/string_u.h"

namespace client {

class C_Client__Controller;

// "[JAVASCRIPT:42]alert(1)" runs alert(1) in the web page with the id 42. False when the text has another form, when
// there is no such page, or when the script fails.
bool RunJavaScriptCommand(const C_Client__Controller& controller, const C_StringU& text);

} // namespace client
