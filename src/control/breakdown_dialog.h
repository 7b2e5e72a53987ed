// Asks the user what to do when the server can't be reached: try again, restart the client, keep the forms open to copy
// from them, or exit.
#pragma once

#include "control/controller.h"

#include "platform/framework/dialog.h"

#include <functional>

namespace client {

// Starts another process of this program with these parameters.
bool StartClientProcess(const C_StringU& parameters);
// Does the same in order to replace this process. A failure is shown to the user.
bool RestartClientProcess(const C_StringU& parameters, const C_StringU& executable = {});

class C_RestartOfflineDlg : public CDialog
{
public:
    C_RestartOfflineDlg(C_DeskFrontController& controller, CWnd* owner);

    // Waits a while for the network and then calls `goOn`; the windows show meanwhile that the client waits. When the
    // user has opened a menu or a dialog, the call does not wait for its end: the frame's timer makes it.
    void WaitThen(std::function<void()> goOn);
    static constexpr UINT_PTR kOverdueTimer = 8; // a timer of the frame
    void OnWaitOverdue() { GoOn(); }
    // False at the first failure: the client then reconnects without a question, since most breakdowns are short.
    bool MustAsk() const { return !mbReconnect && !mController.GetMainFrame()->IsClosing(); }
    bool IsReconnectRequested() const { return mbReconnect; }

protected:
    BOOL OnInitDialog() override;
    void OnClose() override;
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
    std::function<void()> mGoOn; // set until the wait is over
};

} // namespace client
