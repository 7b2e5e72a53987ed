// Something that the server has this client do, and that may take long: the user sees that the client is busy, and
// after a while with what.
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
            mController.EndWait(false);
    }
    C_ClientWork(const C_ClientWork&) = delete;
    C_ClientWork& operator=(const C_ClientWork&) = delete;

    // To be asked again and again; false when nobody wants the result any more. The server may ask when the user did
    // nothing that he waits for: then his waiting begins here.
    bool Continue(const C_StringU& text)
    {
        if (!mController.IsWaiting()) {
            mController.BeginWait(false, true);
            mbBegan = true;
        }
        return mController.ContinueWorking(text);
    }

private:
    C_DeskFrontController& mController;
    bool mbBegan = false;
};

} // namespace client
