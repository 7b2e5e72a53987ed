// Work that this client does for the server and that may take long. The user sees that the client is busy, and after a
// while with what.
#pragma once

#include "control/controller.h"

namespace client {

class C_ClientWork
{
public:
    explicit C_ClientWork(C_DeskFrontController& controller)
        : mController(controller)
    {
    }
    ~C_ClientWork()
    {
        if (mbBegan)
            mController.EndWait();
    }
    C_ClientWork(const C_ClientWork&) = delete;
    C_ClientWork& operator=(const C_ClientWork&) = delete;

    // Call it repeatedly; false when the result is not wanted any more. When the server has asked without an action of
    // the user, the wait begins here.
    bool Continue(const C_StringU& text)
    {
        if (!mController.IsWaiting()) {
            mController.BeginWait();
            mbBegan = true;
        }
        return mController.ContinueWorking(text);
    }

private:
    C_DeskFrontController& mController;
    bool mbBegan = false;
};

} // namespace client
