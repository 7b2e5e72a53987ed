// The hidden frame window of a process with controls: it owns the connection and takes its timers and messages.
#pragma once

#include "control/client_start.h"
#include "control/controller.h"

#include "platform/framework/wnd.h"

namespace client {

class C_OCXMainFrame : public CWnd, public I_MainFrame, public I_DeskFrontApp
{
public:
    C_OCXMainFrame() = default;
    ~C_OCXMainFrame() override;

    // Inside the control's window, or on its own. The start message follows when the caller posts it.
    bool CreateFrame(HWND controlWindow = 0);
    void SetStartText(const C_StringU& text) { mStartText = text; }
    const C_StringU& GetStartText() const { return mStartText; }
    C_DeskFrontController* GetController() const { return mController.get(); }

    // By the start text. False when there is nothing to start or nobody to talk to.
    bool StartByText();
    // Tells the server that the user leaves, and ends the connection with everything that came over it.
    void Close();
    // Something of the frame runs further up the stack: a wait for the server, or for the user's choice.
    bool IsAtWork() const;
    // Closes all windows and ends that work. The frame may go as soon as it is no longer at work.
    void Leave();

    // Before a message reaches its window: relays, then the forms' keys. True: it ends here.
    bool FilterMessage(MSG& message);

    void Terminate(int32_t exitCode, bool endProcess) override;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    bool Connect(C_EventSocket* accepted) override;
    void ShowStartFailure();
    void OnConnectionBreakdown();
    void DoConnectionBreakdown();
    void AfterFailedReconnect(bool serverGone);
    void RequestCloseOfForms();
    void Housekeep();
    void EndSession(); // the program ends with it
    void ForgetPendingFocus(const MSG& message);
    void LeaveContainer(HWND pressed);

    std::unique_ptr<C_DeskFrontController> mController;
    C_StringU mStartText;
    HWND mControlWindow = 0;
    uint32_t mLastHousekeeping = 0;
    bool mbSessionEnded = false;
};

} // namespace client
