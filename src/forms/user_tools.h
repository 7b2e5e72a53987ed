// What the system menu of a form offers beyond the form itself. The folders above set it.
#pragma once

#include "base/text/strings.h"

namespace client {

class C_Client__Element;

struct S_UserTools
{
    void (*importDictionaries)(); // for spelling; asks for what it needs
    void (*toggleUISpyWindow)();  // says what the elements under the mouse are
    void (*showScene)(const C_Client__Element& element, const C_StringU& title); // its tree as boxes in space
};
inline S_UserTools g_UserTools;

} // namespace client
