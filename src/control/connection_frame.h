// The hidden frame window of any connection. It owns the connection with its forms, handles its messages, and asks the
// user what to do when the server is gone. Its timers are those of `comm/main_frame.h`. The frame of the main
// connection derives from it (`control/main_frame.h`), and so do those of the parallel processes
// (`processes/process_thread.h`).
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
    // Tells the server that the user leaves, and closes the connection with all its forms.
    void Close();
    // True while a function of the frame is on the stack: a wait for the server, or a question to the user.
    bool IsAtWork() const;

    // Called before a message reaches its window. It passes the message to the relays, then to the forms' shortcuts.
    // True: the message is done.
    bool FilterMessage(MSG& message);
    void OnStartDone() override;
    void OnElementFocused(int32_t elementId) override;
    int32_t CountLiveMPFThreads() override { return client::CountLiveMPFThreads(); }
    bool ShowMPFProcess(int32_t mpfId, HWND panel, int32_t elementId, COLORREF background) override;
    bool DetachMPFProcess(int32_t mpfId, int32_t elementId) override;
    void FindMPFElement(const C_StringA& processName, int32_t elementId, int32_t formId) override;

protected:
    // Sets the queue by which other connections reach this one. Must be called before the window is created.
    void SetNotifications(std::shared_ptr<C_MPFEventController> notifications)
    {
        mNotifications = std::move(notifications);
    }
    C_MPFEventController& GetNotifications() { return *mNotifications; }
    // Connects by the start parameters, or uses the connection of a runtime that connected back.
    enum class Opening { NobodyThere, Failed, Stands };
    Opening OpenConnection(HWND controlWindow, C_EventSocket* accepted);
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

    virtual void OnCloseMessage() = 0;
    virtual void OnConnectionBreakdown();
    // The owner of dialogs, which is disabled while they are open.
    virtual CWnd* GetDialogOwner() { return nullptr; }
    virtual void OnServerGone() = 0; // the server will not come back
    virtual void OnHousekeeping() {}

private:
    void DoConnectionBreakdown();
    void AfterFailedReconnect(bool serverGone);
    void RequestCloseOfForms();
    void Housekeep();
    void LeaveContainer(HWND pressed);

    std::shared_ptr<C_MPFEventController> mNotifications;
    std::unique_ptr<C_DeskFrontController> mController;
    std::unique_ptr<C_TestRecording> mRecording; // set when a test tool has started the client
    uint32_t mLastHousekeeping = 0;
};

} // namespace client
