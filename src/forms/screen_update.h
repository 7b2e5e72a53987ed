// Keeps windows still while a burst of commands changes them: new forms wait in a queue, drawing is switched off, and
// everything is shown and repainted once at the end.
#pragma once

#include "base/records/containers.h"

#include <deque>
#include <vector>

namespace client {

class C_Client__Element;
class C_Client__Form;

class C_Client__ScreenUpdate
{
public:
    virtual ~C_Client__ScreenUpdate() = default;

    // Shows the form's window with a show command, once all that the server is sending has arrived.
    void QueueShow(int32_t formId, int command) { mShows.push_back({formId, command}); }
    bool HasWindowOperations() const { return !mShows.empty(); }
    // Carries out the window operations collected.
    void FlushUpdates();

    // Only the id is kept, as the element may be deleted before it is repainted.
    void QueueRedraw(int32_t elementId);
    // Switches drawing on for every form, then repaints what is marked.
    void NotifyAll(bool force);
    // Repaints the element at once, with all that lies in it.
    static void UnlockItem(C_Client__Element& element);

protected:
    virtual const T_IdList<C_Client__Form>& GetItems() const = 0;
    virtual C_Client__Element* FindItem(int32_t elementId) const = 0;

private:
    struct S_Show
    {
        int32_t formId;
        int command;
    };
    std::deque<S_Show> mShows;
    std::vector<int32_t> mRedraws; // in ascending order
};

} // namespace client
