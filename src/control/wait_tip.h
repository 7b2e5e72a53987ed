// Tells the user what he is waiting for, at the form in which he works. A user who gets no answer for long wants to
// know whether his computer is the cause.
#pragma once

#include "base/text/string_u.h"

namespace client {

class C_Client__Controller;

class C_WaitTip
{
public:
    explicit C_WaitTip(C_Client__Controller& controller)
        : mController(controller)
    {
    }
    void Show(const C_StringU& text); // the text may change while it is shown
    void Hide();
    bool IsShown() const { return mForm != -1; }

private:
    C_Client__Controller& mController;
    int32_t mForm = -1;
    C_StringU mText;
};

} // namespace client
