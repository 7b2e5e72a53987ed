// What the user is asked when the server is out of reach: try again, start anew, keep the forms to copy from, or leave.
#pragma once

#include "control/controller.h"

#include "platform/framework/dialog.h"

#include <functional>

namespace client {

// Starts this program once more with those parameters.
bool StartClientProcess(const C_StringU& parameters);
// The same in place of this process; a message tells of a failure.
bool RestartClientProcess(const C_StringU& parameters, const C_StringU& executable = {});

class C_RestartOfflineDlg : public CDialog
{
public:
    C_RestartOfflineDlg(C_DeskFrontController& controller, CWnd* owner);

    // Gives the network some time, in which the windows show that the client waits, and goes on then. Whoever opens a
    // menu or chooses a file meanwhile holds up nothing: it goes on while that is open.
    void WaitThen(std::function<void()> goOn);
    static constexpr UINT_PTR kOverdueTimer = 8; // of the frame
    void OnWaitOverdue() { GoOn(); }
    // Most breakdowns are short, so the first one passes without a question.
    bool MustAsk() const { return !mbReconnect && !mController.GetMainFrame()->IsClosing(); }
    bool IsReconnectRequested() const { return mbReconnect; }

protected:
    BOOL OnInitDialog() override;
    BOOL OnExecuteCommand(UINT id) override;
    void OnTimer(UINT_PTR id) override;

private:
    void RequestReconnect();
    void GoOffline();
    void Wait(int steps);
    void GoOn();
    void TakeInput();
    void ShowFailure();

    C_DeskFrontController& mController;
    bool mbReconnect = false;
    std::function<void()> mGoOn; // until the wait is over
};

} // namespace client
