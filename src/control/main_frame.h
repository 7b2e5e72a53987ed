// The hidden frame window of the main connection, with which all parallel processes end. It only starts and ends the
// client. What it shares with the frames of the processes is in `connection_frame.h`, and the timers are in
// `comm/main_frame.h`.
#pragma once

#include "control/connection_frame.h"

namespace client {

class C_OCXMainFrame : public I_MainFrame2
{
public:
    C_OCXMainFrame() = default;
    ~C_OCXMainFrame() override;

    // Creates the window inside that of the control, or as a window of its own. To start the client, the caller posts
    // kStartClientMessage.
    bool CreateFrame(HWND controlWindow = 0);
    void SetStartText(const C_StringU& text) { mStartText = text; }
    const C_StringU& GetStartText() const { return mStartText; }

    // Starts by the start text. False when there is nothing to start, or the server can't be reached.
    bool StartByText();
    // Also ends all parallel processes.
    void Close();
    // Closes all windows. The frame can be deleted as soon as IsAtWork is false.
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
    void EndSession(int32_t exitCode); // also ends the client's own program

    C_StringU mStartText;
    HWND mControlWindow = 0;
    bool mbSessionEnded = false;
};

} // namespace client
