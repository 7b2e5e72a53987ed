// What the system menu of a form offers beyond the form itself. Higher folders implement it.
#pragma once

#include "base/text/strings.h"

namespace client {

class C_Client__Element;

class I_UserTools
{
public:
    virtual ~I_UserTools() = default;
    virtual void ImportDictionaries() = 0; // for spelling; asks for what it needs
    virtual void ToggleUISpyWindow() = 0;  // says what the elements under the mouse are
    virtual void ShowScene(const C_Client__Element& element, const C_StringU& title) = 0; // its tree as boxes in space
};

} // namespace client
