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

// What a field tells its owner of the user's typing.
class C_Gui_TypedField
{
public:
    virtual ~C_Gui_TypedField() = default;

    // Callers enclose the showing of another value in these two, so that the user goes on typing where they were.
    void NoteTyping() { mWayBack.Note(FindWayBack()); }
    void GoOnTyping() { mWayBack.Go(); }
    // Whether the user has typed since the owner took note of the text. It may be the same again: "1" of "12".
    bool IsTyped() const { return mbTyped; }
    void ForgetTyping() { mbTyped = false; }

protected:
    virtual C_Gui_WayBack::Way FindWayBack() = 0; // to what is typed now

    C_Gui_WayBack mWayBack;
    bool mbTyped = false;
};

} // namespace client
