// What every connection's frame window does, the control's and that of each parallel process: it owns the connection,
// takes its timers and messages, and asks the user when the server is gone.
#pragma once

#include "control/client_start.h"
#include "control/controller.h"
#include "control/processes/registry.h"
#include "control/test_recording.h"

#include "forms/process_frames.h"
#include "platform/framework/wnd.h"

namespace client {

class I_MainFrame2 : public CWnd, public I_MainFrame, public I_DeskFrontApp, public I_ProcessFrames
{
public:
    ~I_MainFrame2() override;

    C_DeskFrontController* GetController() const { return mController.get(); }
    // Tells the server that the user leaves, and ends the connection with everything that came over it.
    void Close();
    // Something of the frame runs further up the stack: a wait for the server, or for the user's choice.
    bool IsAtWork() const;

    // Before a message reaches its window: relays, then the forms' keys. True: it ends here.
    bool FilterMessage(MSG& message);
    void OnStartDone() override;
    void OnElementFocused(int32_t elementId) override;
    int32_t CountLiveMPFThreads() override { return client::CountLiveMPFThreads(); }
    bool ShowMPFProcess(int32_t mpfId, HWND panel, int32_t elementId, COLORREF background) override;
    bool DetachMPFProcess(int32_t mpfId, int32_t elementId) override;
    void FindMPFElement(const C_StringA& processName, int32_t elementId, int32_t formId) override;

protected:
    // How others find this connection; before its window is made.
    void SetNotifications(std::shared_ptr<C_MPFEventController> notifications)
    {
        mNotifications = std::move(notifications);
    }
    C_TestRecording* GetRecording() const { return mRecording.get(); }
    C_MPFEventController& GetNotifications() { return *mNotifications; }
    // By the start parameters, or with the connection of a runtime that connected back.
    enum class Opening { NobodyThere, Failed, Stands };
    Opening OpenConnection(HWND controlWindow, C_EventSocket* accepted);
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

    virtual void OnCloseMessage() = 0;
    virtual void OnConnectionBreakdown();
    // In front of which dialogs stand; they close it to the user.
    virtual CWnd* GetDialogOwner() { return nullptr; }
    virtual void OnServerGone() = 0; // for good
    virtual void OnHousekeeping() {}

private:
    void DoConnectionBreakdown();
    void AfterFailedReconnect(bool serverGone);
    void RequestCloseOfForms();
    void Housekeep();
    void ForgetPendingFocus(const MSG& message);
    void LeaveContainer(HWND pressed);

    std::shared_ptr<C_MPFEventController> mNotifications;
    std::unique_ptr<C_DeskFrontController> mController;
    std::unique_ptr<C_TestRecording> mRecording; // of a client that a test tool started
    uint32_t mLastHousekeeping = 0;
};

} // namespace client
