// Keeps windows still while a burst of commands changes them: forms are locked, what is to happen to them waits in a
// queue, and everything is carried out and repainted once at the end.
#pragma once

#include "base/containers.h"

#include <deque>

namespace client {

class C_Client__Element;
class C_Client__Form;

class C_Client__ScreenUpdate
{
public:
    enum class Operation {
        Show,       // with a show command; then as Foreground
        Foreground, // makes the form's window the foreground window
        Unlock,
        ToTop,
        LayOutPanel, // the argument is the panel's id
    };

    virtual ~C_Client__ScreenUpdate() = default;

    void QueueWindowOperation(Operation operation, int32_t formId, int32_t argument = -1);
    bool HasWindowOperations() const { return !mQueue.empty(); }

    // Locks every open form; each is unlocked by an operation of its own.
    void LockNewItems();
    // Carries out the window operations collected.
    void FlushUpdates();
    // The same, then repaints what was held back.
    void ReleaseAll();

    void QueueRedraw(C_Client__Element* element) { mRedraws.InsertSorted(element); }
    void ForgetRedraw(C_Client__Element* element);
    // Switches drawing on for every form, then repaints what is marked.
    void NotifyAll(bool force);
    // Switches drawing off for every form that wants that.
    void RefreshAll();
    // Repaints the element at once, with all that lies in it.
    static void UnlockItem(C_Client__Element& element);

protected:
    virtual const T_IdList<C_Client__Form>& GetItems() const = 0;
    virtual C_Client__Element* FindItemElement(int32_t id) const = 0;

private:
    struct S_Update
    {
        Operation operation;
        int32_t formId;
        int32_t argument;
    };
    void Run(const S_Update& update);
    void Unlock(C_Client__Form& form);

    std::deque<S_Update> mQueue;
    T_IdList<C_Client__Element> mRedraws;
};

} // namespace client
