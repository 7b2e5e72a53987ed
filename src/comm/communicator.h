// The client's side of one connection: where events are written, when they go out, and what comes back.
//
// Elements do not send. They write records into the buffer that GetComBuffer hands out, and the communicator sends it
// when the rules allow, waits for the answer while the user interface stays alive, and goes on answering until the
// server asks no more.
#pragma once

#include "comm/channel_cipher.h"
#include "comm/connection.h"
#include "comm/event_socket.h"
#include "comm/transfer_status.h"
#include "comm/transport.h"

#include <deque>
#include <memory>
#include <optional>

namespace client {

// A drag that the server takes part in: where it begins and ends, and how far it is.
class C_DragDropController : public C_LibID
{
public:
    using C_LibID::C_LibID;

    int32_t GetDragElement() const { return mDragElement; }
    int32_t GetDropElement() const { return mDropElement; } // -1 for none
    void SetDragElement(int32_t id) { mDragElement = id; }
    void SetDropElement(int32_t id) { mDropElement = id; }

    enum DragDropState : int32_t {
        kNoDrag = 1,
        kDragRequested = 20,
        kWaitingForData = 30, // no answer rounds follow the first
        kDropping = 35,
        kDragLeft = 40,
        kDropFinished = 50,
        kDragAborted = 60,
    };
    DragDropState mDragDropState = kNoDrag;

    // The question of the server that the next step of the drag answers; -1 when it does not wait.
    int32_t mDragAnswerId = -1;
    int32_t mDefaultDropImage = -1; // a graphic beside the mouse
    bool mbDropTaken = false;       // by the server, the last one

private:
    int32_t mDragElement = -1;
    int32_t mDropElement = -1;
};

// What the server says of itself when it fixes the protocol.
struct S_ServerIdentity
{
    C_StringU versionText;
    C_StringA reconnectToken;
    C_StringA sessionName;
    C_StringA sessionKey; // until the answer is out
    int32_t value = 0;
    C_StringA text;
    C_StringA rpcName; // names the first package's session; empty for one of its own
};

class C_Client__Communicator : public C_DragDropController,
                               public C_Connection,
                               public C_RC4Crypt,
                               public I_EventSocketListener
{
public:
    explicit C_Client__Communicator(I_MainFrame* frame);
    ~C_Client__Communicator() override;

    // Which parallel process this is; 0 for the control's own connection.
    int32_t GetMPFId() const { return GetId(); }
    int32_t GetPackageCounter() const { return mPackageCounter; }

    // --- Connection ---

    // By the transport given, else by socket, else by HTTP. Sends the first package.
    bool Connect(std::unique_ptr<I_Transport> transport = nullptr);
    bool IsConnected() const { return mTransport && mTransport->IsConnected(); }
    bool IsHttp() const { return mTransport && mTransport->IsHttp(); }
    // While nobody reads what it sends
    bool HasServerLeft() { return mTransport && mTransport->HasPeerLeft(); }
    bool HoldsSession() const { return mTransport && mTransport->HoldsSession(); }
    bool HasUnansweredPackage() const { return mUnanswered.package.GetDataLength() > 0; }
    // After a break: the same way again, then the package that got no answer. `giveUp`: the server will not have us.
    virtual bool Reconnect(bool& giveUp);
    // A local runtime that connected back.
    void TakeTransport(std::unique_ptr<I_Transport> transport) { mTransport = std::move(transport); }

    // --- Buffers ---

    C_Buffer* GetComBuffer(bool secondBuffer, int32_t delay) override;
    C_Buffer* LockComBuffer();
    void UnlockComBuffer();
    bool AreBuffersEmpty() const override;
    // The number of the buffer that got the last event, and whether that still waits to be sent.
    int32_t GetLastWritten() const;
    bool IsUnsent(int32_t number) const { return number == mComNumber || number == mSecondNumber; }
    void PostBufferMessage();
    void SendComBuffer();
    // Without waiting for an answer: nobody will be there to read it.
    void SendLastWords();
    void SendSecondBuffer();
    void CountSkippedSend() { ++mSkippedSends; }

    void DelaySending() override;
    bool IsSendDelayActive();
    void CancelSendDelay();
    void OnDelayedSendTick() override;

    // --- Heartbeat ---

    bool SendHeartbeat(bool force);
    virtual int32_t GetHeartbeatInterval();
    // As the server or the start parameters wish, whatever comes over the connection by itself.
    void SetHeartbeatDelay(int32_t milliseconds)
    {
        mHeartbeatDelay = milliseconds;
        mbLongHeartbeats = true;
    }

    // --- Packages ---

    // The size; 0 when nothing usable came. `duplicate` tells that a repeated package was dropped while an answer is
    // due.
    virtual int32_t ReceivePackage(C_Buffer& package, bool* duplicate);
    bool SendOOBReturnInt(int32_t value, int32_t answerId) override;
    bool SendOOBReturnLong(int32_t value, int32_t answerId) override;
    bool SendOOBReturnBuffer(const C_Buffer& value, int32_t answerId) override;
    bool SendPendingRecords(); // snapshots and cached values; false when there are none

    C_Buffer& GetSnapshotRecords() { return mSnapshotRecords; }
    C_Buffer& GetCacheRecords() { return mCacheRecords; }

    // --- What the controller does ---

    virtual bool WaitForAndHandleServerCommand(bool waitForNotOOB, bool& uiChanged, bool& recordStep,
                                               bool showWaitStatus) = 0;
    virtual void WaitWithMessagePump(bool /*uiChanged*/, bool /*recordStep*/) {}
    virtual void WriteGeometryReports(C_Buffer& /*buffer*/) {}
    virtual void WriteFPCCacheData(C_Buffer& /*buffer*/) {}
    virtual void OnHousekeepingTick(bool /*full*/) {}
    virtual void OnFrameTick() {}
    virtual void OnBusyFormsTick() {}
    virtual bool PollMPFProcessState() { return false; } // false: there is nothing more to look after
    virtual void SetOnBreakpoint(bool onBreakpoint) { mRules.mbIsOnBreakpoint = onBreakpoint; }
    virtual void OnServerTimer(int32_t, const C_StringU&, int32_t, int32_t, bool) {}
    virtual void RedrawAllForms() {}
    virtual void ForgetClickElement() {}
    virtual void StartDelayedDrag() {} // the drag that waited for the events before it
    // What a test recorder does: completes a step; replays, which knows no delays.
    virtual bool IsRecorderBusy() const { return false; }
    virtual bool IsReplaying() const { return false; }
    // Takes the texts of a failed start, which a test tool gets in the end. False: the person has to read them.
    virtual bool RecordStartFailure(const C_StringU& /*text*/) { return false; }
    virtual void ReportStartFailures() {}
    // Something needs the frame's busy tick, 10 times a second.
    virtual bool NeedsFrameTick() const { return false; }

    // Runs answer rounds after a package that this side sent by itself.
    void RunAnswerLoop();
    // Draws the frames of all forms and dispatches what that needs, for 16 ms.
    void PumpFramePaint();
    void ReportTransferTime(int32_t receivedBytes) { mTransfer.Exchanged(receivedBytes); }
    uint32_t GetLastReplyTime() const { return mTransfer.GetElapsed(); }
    int64_t GetBytesSent() const { return mBytesSent; }
    int64_t GetBytesReceived() const { return mBytesReceived; }

    // For the version that a server names when it will not have this client.
    static constexpr int32_t GetVersionLimit() { return 100; }

    S_StartParameters& GetStartParameters() override { return *mStartParameters; }
    S_ServerIdentity& GetServerIdentity() { return mServer; }

    int32_t mHeartbeatValue = -1;
    bool mbSendCommTimes = false;

    // I_EventSocketListener
    void OnClose(uint32_t error) override;

protected:
    bool SendPackage(const C_Buffer& package, bool isHeartbeat, const C_StringA& prefix = {});
    void SendFirstPackage();

private:
    // What the rounds of an exchange brought, until it is finished.
    struct S_Exchange
    {
        bool uiChanged = false;
        bool recordStep = false;
        int32_t refusedBytes = 0; // of a package that was too large for somebody on the way
    };

    bool ConnectBySocket();
    bool ConnectByHttp();
    void ReportSocketFailure(uint32_t error);

    bool FrameStands() const;
    bool SendInPlaceOf(const C_Buffer& refused, const C_StringA& prefix);
    void EmptyBuffers();
    bool SendOOB(int32_t code, int32_t answerId, const C_Buffer& value);
    void SendWithPendingRecords(C_Buffer& buffer, bool withGeometry);
    bool Wait(bool forOrder);
    bool WaitForOrder();
    bool SendHeldAnswers(bool goesOn);
    void RunAnswerRounds(bool goesOn);
    void FinishExchange();
    std::optional<bool> Beat(bool force);
    bool TakeUpSession(bool& giveUp);
    bool SendReconnect();
    bool FailReconnect();
    void SyncRules();

    std::unique_ptr<I_Transport> mTransport;
    const std::unique_ptr<S_StartParameters> mStartParameters;
    S_ServerIdentity mServer;
    S_Exchange mExchange;

    C_Buffer mComBuffer;
    C_Buffer mSecondBuffer;
    int32_t mComNumber = 0; // another one each time that the buffer has gone out
    int32_t mSecondNumber = 1;
    C_Buffer mSnapshotRecords;
    C_Buffer mCacheRecords;
    C_Buffer mLastOOBAnswer;
    int32_t mLastOOBCounter = -1; // of the server's package that it answered
    // Given by the user during a break, when another package already waited for the reconnect.
    std::deque<C_Buffer> mHeldAnswers;

    int32_t mActiveVersion = 0; // as of the last receive
    int32_t mPackageCounter = -1;
    int32_t mServerCounter = -1; // of its last package
    // The server knows by the counter after a break whether it had the package already.
    struct
    {
        int32_t counter = -1;
        C_Buffer package;
    } mUnanswered;
    bool mbServerEnded = false;
    bool mbReconnecting = false;

    int32_t mHeartbeatDelay;
    bool mbLongHeartbeats = false;
    int32_t mSendDelay = -1;
    uint32_t mSendDelayStart = 0;

    int64_t mBytesSent = 0;
    int64_t mBytesReceived = 0;
    int32_t mPackagesSent = 0;
    C_TransferStatus mTransfer;
};

C_StringU SystemVersionName();

} // namespace client
