// What the connection uses of its hidden frame window: the timers for heartbeats, delayed sending, the busy animation
// and the server, and what stays while connections come and go, such as data that a server leaves before it restarts.
// This class makes no window and knows no forms. `control/connection_frame.h` derives the window from it, and
// `control/main_frame.h` that of the main connection.
#pragma once

#include "base/records/containers.h"

#include "platform/window/messages.h"

#include <memory>
#include <utility>
#include <vector>

namespace platform {
class CWnd;
}

namespace client {

class C_Client__Communicator;

// Private messages to the frame window.
inline constexpr UINT kSendBufferMessage = WM_USER + 51;
inline constexpr UINT kConnectFailedMessage = WM_USER + 54;
inline constexpr UINT kStartClientMessage = WM_USER + 59;
inline constexpr UINT kDragFinishedMessage = WM_USER + 61; // wParam: the command code that answers the server
inline constexpr UINT kBreakdownMessage = WM_USER + 65;
inline constexpr UINT kShowContextMenuMessage = WM_USER + 68;
inline constexpr UINT kConnectionFailedMessage = WM_USER + 77;

// What a timer of the server keeps until it fires.
struct S_TimerMemory
{
    C_StringU reason;       // why it could not be told when it fired before
    int32_t firstStart = 0; // Unix time, in seconds; 0: now
    int32_t retries = 0;
    bool repeats = false; // as the server said, for recordings; the timer fires once all the same
};

class I_MainFrame
{
public:
    // A timer that the server asked for. It fires once.
    struct C_TimerDescription : public C_LibID
    {
        using C_LibID::C_LibID;
        C_StringU name;
        S_TimerMemory memory;
    };

    enum TimerId : ULONG_PTR {
        kHeartbeatTimer = 1,
        kDelayedSendTimer = 2,
        kBusyTimer = 5,
        kPopupMenuTimer = 6,
        kPollTimer = 7,
        kFirstServerTimer = 4096,
    };

    I_MainFrame() = default;
    virtual ~I_MainFrame();
    I_MainFrame(const I_MainFrame&) = delete;
    I_MainFrame& operator=(const I_MainFrame&) = delete;

    // A null window detaches the frame and stops its timers. Process -1 is the control.
    void AttachWindow(HWND window, int32_t mpfProcess);
    HWND GetWindow() const { return mWindow; }
    bool HasWindow() const;
    bool IsClosing() const { return mbClosing; }
    void SetClosing(bool closing) { mbClosing = closing; }
    int32_t GetMpfProcess() const { return mMpfProcess; }

    C_Client__Communicator* GetCommunicator() const { return mCommunicator; }
    bool IsOffline() const { return mbOffline; }
    // The forms stay open without a server.
    void EnterOfflineMode();

    // --- Timers ---

    // Returns whether the message goes on to other handlers.
    bool IMF_OnTimer(ULONG_PTR id);

    // An idle client wakes up only for its heartbeat. The busy tick runs for a second after each user action and each
    // change by the server, and while the connection waits or something needs it. The poll runs while there are
    // parallel processes. Code that starts something which needs one of these timers calls the function that starts it.
    void KeepTicking();
    void StartPolling();
    void StartHeartbeatTimer();
    void StopHeartbeatTimer() { StopTimer(mHeartbeat, kHeartbeatTimer); }
    bool IsHeartbeatTimerRunning() const { return mHeartbeat; }
    void StartDelayedSendTimer(int32_t milliseconds) { StartTimer(mDelayedSend, kDelayedSendTimer, milliseconds); }
    void StopDelayedSendTimer() { StopTimer(mDelayedSend, kDelayedSendTimer); }
    bool IsDelayedSendTimerRunning() const { return mDelayedSend; }
    ULONG_PTR SetServerTimer(int32_t period, int32_t id, const C_StringU& name, const S_TimerMemory& memory = {});
    const C_TimerDescription* FindServerTimer(int32_t id) const { return mTimers.LookupById(id); }

    // Handles the posted kSendBufferMessage.
    void DoSendComBuffer();

    // Registered windows are repainted with every busy tick.
    void RegisterWindow(HWND window);
    void UnregisterWindow(HWND window);
    void RepaintRegisteredWindows();

    // Forgets the registered windows and what is known of server timers, which fire all the same.
    void ResetTables();

    // A modal phase is on while its name is not empty.
    void SetClientName(const C_StringU& name);
    void ClearClientName() { mClientName.Clear(); }
    const C_StringU& GetClientName() const { return mClientName; }

    // The dialog about a broken connection, while it is shown; otherwise null.
    void SetBreakdownDialog(CWnd* dialog) { mBreakdownDialog = dialog; }
    CWnd* GetBreakdownDialog() const { return mBreakdownDialog; }

    // Data that the server leaves here before it restarts, and gets back with the next handshake.
    void SetRestartData(const C_StringA& data) { mRestartData = data; }
    C_StringA TakeRestartData() { return std::exchange(mRestartData, {}); }

    // Texts that the server of the control passes to the server of a parallel process, with the first handshake.
    void SetStartNotes(C_StringListA notes) { mStartNotes = std::move(notes); }
    C_StringListA TakeStartNotes() { return std::exchange(mStartNotes, {}); }

    // --- What each kind of frame implements ---

    virtual void Terminate(int32_t /*exitCode*/, bool /*endProcess*/) {}
    virtual int32_t CountLiveMPFThreads() { return 0; }
    virtual void ShowMPFFrames() {}
    virtual void HideMPFFrames() {}
    virtual void OnStartDone() {}
    virtual void OnElementFocused(int32_t /*elementId*/) {}
    virtual void OnPopupMenuTimer() {}
    virtual void SetStatusText(const C_StringU& /*text*/) {}

protected:
    void SetCommunicator(C_Client__Communicator* communicator) { mCommunicator = communicator; }

private:
    void StartTimer(bool& running, TimerId id, int32_t milliseconds);
    void StopTimer(bool& running, TimerId id);
    int32_t WhyNoHeartbeat() const;
    void OnHeartbeatTimer();
    void OnDelayedSendTimer();
    void OnBusyTimer();
    void OnPollTimer();
    bool NeedsTicks() const;
    void OnServerTimer(int32_t id);

    C_Client__Communicator* mCommunicator = nullptr;
    HWND mWindow = 0;
    int32_t mMpfProcess = -1;
    bool mbClosing = false;
    bool mbOffline = false;
    CWnd* mBreakdownDialog = nullptr;
    C_StringA mRestartData;
    C_StringListA mStartNotes;
    C_StringU mClientName;

    T_D_IdList<C_TimerDescription> mTimers;
    std::vector<HWND> mRegisteredWindows;

    bool mHeartbeat = false;
    bool mDelayedSend = false;
    bool mBusy = false;
    bool mPoll = false;
    bool mbInTimer = false;
    bool mbInBusyTick = false;
    int32_t mBusyTicks = 0;
    int32_t mQuietTicks = 0;
};

} // namespace client
