// What the user is asked when the server is out of reach: try again, start anew, keep the forms to copy from, or leave.
#pragma once

#include "control/controller.h"

#include "platform/framework/dialog.h"

namespace client {

// Starts this program once more with those parameters.
bool StartClientProcess(const C_StringU& parameters);
// The same in place of this process; a message tells of a failure.
bool RestartClientProcess(const C_StringU& parameters, const C_StringU& executable = {});

class C_RestartOfflineDlg : public CDialog
{
public:
    C_RestartOfflineDlg(C_DeskFrontController& controller, CWnd* owner);

    // Gives the network some time, in which the windows show that the client waits. False: the user is to be asked;
    // most breakdowns are short, so the first one passes without that.
    bool PassesByWaiting();
    bool IsReconnectRequested() const { return mbReconnect; }

protected:
    BOOL OnInitDialog() override;
    BOOL OnExecuteCommand(UINT id) override;
    void OnTimer(UINT_PTR id) override;

private:
    void RequestReconnect();
    void GoOffline();
    void Wait(int steps);
    void TakeInput();
    void ShowFailure();

    C_DeskFrontController& mController;
    bool mbReconnect = false;
};

} // namespace client
