// Remembers the state of a field while the keyboard is elsewhere for a while, as in another program or a menu, or while
// the field shows something else for a picture. When the user comes back, typing goes on where it was, unless the value
// has changed.
#pragma once

#include "base/client.h"

#include "platform/framework/wnd.h"

#include <functional>

namespace client {

class C_Gui_WayBack
{
public:
    using Way = std::function<void()>; // puts the field into the state in which the user left it

    // To be called when the focus goes and comes. True: the former state is back.
    void Leave(const CWnd& field, const CWnd* next, const Way& way);
    bool Return(const CWnd& field, const CWnd* former);
    void Forget() { mWay = nullptr; } // the next focus begins anew, wherever it comes from

    // Callers enclose in these two what the field shows for a while.
    void Note(const Way& way);
    void Go();

private:
    Way mWay;
    HWND mTopWindow = 0; // in which the user left the field
};

} // namespace client
