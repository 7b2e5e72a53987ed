// The hidden frame window of a process with controls. Its connection is the main one: parallel processes live as long
// as it does.
#pragma once

#include "control/connection_frame.h"

namespace client {

class C_OCXMainFrame : public I_MainFrame2
{
public:
    C_OCXMainFrame() = default;
    ~C_OCXMainFrame() override;

    // Inside the control's window, or on its own. The start message follows when the caller posts it.
    bool CreateFrame(HWND controlWindow = 0);
    void SetStartText(const C_StringU& text) { mStartText = text; }
    const C_StringU& GetStartText() const { return mStartText; }

    // By the start text. False when there is nothing to start or nobody to talk to.
    bool StartByText();
    // With all parallel processes.
    void Close();
    // Closes all windows and ends the work of the frame, which may go as soon as it is no longer at work.
    void Leave();

    void Terminate(int32_t exitCode, bool endProcess) override;
    void ShowMPFFrames() override;
    void HideMPFFrames() override;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnCloseMessage() override;
    CWnd* GetDialogOwner() override { return GetTopLevelParent(); }
    void OnServerGone() override;
    void OnHousekeeping() override { PurgeEndedMPFThreads(); }

private:
    bool Connect(C_EventSocket* accepted) override;
    void ShowStartFailure();
    void EndSession(); // our own program ends with it

    C_StringU mStartText;
    HWND mControlWindow = 0;
    bool mbSessionEnded = false;
};

} // namespace client
