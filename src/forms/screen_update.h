// Keeps windows still while a burst of commands changes them: new forms wait in a queue, drawing is switched off, and
// everything is shown and repainted once at the end.
#pragma once

#include "base/containers.h"

#include <deque>

namespace client {

class C_Client__Element;
class C_Client__Form;

class C_Client__ScreenUpdate
{
public:
    virtual ~C_Client__ScreenUpdate() = default;

    // Shows the form's window, with a show command, when all that the server says now has arrived.
    void QueueShow(int32_t formId, int command) { mShows.push_back({formId, command}); }
    bool HasWindowOperations() const { return !mShows.empty(); }
    // Carries out the window operations collected.
    void FlushUpdates();

    void QueueRedraw(C_Client__Element* element) { mRedraws.InsertSorted(element); }
    void ForgetRedraw(C_Client__Element* element);
    // Switches drawing on for every form, then repaints what is marked.
    void NotifyAll(bool force);
    // Repaints the element at once, with all that lies in it.
    static void UnlockItem(C_Client__Element& element);

protected:
    virtual const T_IdList<C_Client__Form>& GetItems() const = 0;

private:
    struct S_Show
    {
        int32_t formId;
        int command;
    };
    std::deque<S_Show> mShows;
    T_IdList<C_Client__Element> mRedraws;
};

} // namespace client
