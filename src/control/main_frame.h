// The hidden frame window of a process with controls: it owns the connection and takes its timers and messages.
#pragma once

#include "control/controller.h"

#include "platform/framework/wnd.h"

namespace client {

class C_OCXMainFrame : public CWnd, public I_MainFrame
{
public:
    ~C_OCXMainFrame() override;

    bool CreateFrame();
    // The window that the first form fills.
    void SetControlWindow(HWND window) { mControlWindow = window; }
    void SetStartText(const C_StringU& text) { mStartText = text; }
    C_DeskFrontController* GetController() const { return mController.get(); }

    // By the start text. False when there is nothing to start or nobody to talk to.
    bool StartClient();
    // Ends the connection and everything that came over it.
    void Close();

    // Before a message reaches its window: relays, then the forms' keys. True: it ends here.
    bool FilterMessage(MSG& message);

    void Terminate(int32_t exitCode, bool endProcess) override;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    bool Connect();
    void ShowStartFailure();

    std::unique_ptr<C_DeskFrontController> mController;
    C_StringU mStartText;
    HWND mControlWindow = 0;
    bool mbServerClosed = false;
};

} // namespace client
