// Somebody may come back to a field in which he was typing: from another program or a menu, or after the field has
// shown something else for a picture. He goes on where he was, unless the value is another one now.
#pragma once

#include "base/client.h"

#include "platform/framework/wnd.h"

#include <functional>

namespace client {

class C_Gui_WayBack
{
public:
    using Way = std::function<void()>; // puts the field into the state in which he left it

    // When the focus goes and comes. True: he is back where he was.
    void Leave(const CWnd& field, const CWnd* next, const Way& way);
    bool Return(const CWnd& field, const CWnd* former);
    void Forget() { mWay = nullptr; } // the next one begins anew, wherever he comes from

    // Around something else that the field shows.
    void Note(const Way& way);
    void Go();

private:
    Way mWay;
};

} // namespace client
