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

struct S_TimerMemory;

// What the server tells about itself in the handshake.
struct S_ServerIdentity
{
    C_StringU versionText;
    C_StringA reconnectToken;
    C_StringA sessionName;
    C_StringA sessionKey; // takes effect once the handshake's answer is sent
    int32_t value = 0;
    C_StringA text;
    C_StringA rpcName; // the first package joins this session; empty: it begins one of its own
};

class C_Client__Communicator : public C_Connection, public C_RC4Crypt, public I_EventSocketListener
{
public:
    explicit C_Client__Communicator(I_MainFrame* frame);
    ~C_Client__Communicator() override;

    int32_t GetPackageCounter() const { return mPackageCounter; }

    // --- Connection ---

    // Connects by the given transport, else by socket, else by HTTP, and sends the first package.
    bool Connect(std::unique_ptr<I_Transport> transport = nullptr);
    bool IsConnected() const { return mTransport && mTransport->IsConnected(); }
    bool IsHttp() const { return mTransport && mTransport->IsHttp(); }
    // True when the server is gone for good. Can be asked while nothing is being received.
    bool HasServerLeft() { return mTransport && mTransport->HasPeerLeft(); }
    bool HoldsSession() const { return mTransport && mTransport->HoldsSession(); }
    bool HasUnansweredPackage() const { return mUnanswered.package.GetDataLength() > 0; }
    // Opens the same transport again after a break and repeats the package that got no answer. `giveUp` is set when
    // there is no use in trying again.
    virtual bool Reconnect(bool& giveUp);
    // Takes the connection of a local runtime that connected back.
    void TakeTransport(std::unique_ptr<I_Transport> transport) { mTransport = std::move(transport); }

    // --- Buffers ---

    C_Buffer* GetComBuffer(int32_t delay = -1) override;
    C_Buffer* GetComBufferWhenFree(int32_t delay = -1) override;
    bool AreBuffersEmpty() const override;
    // The number of the buffer with the latest event. IsUnsent tells whether that buffer still waits to be sent.
    int32_t GetLastWritten() const;
    bool IsUnsent(int32_t number) const { return number == mComNumber || number == mSecondNumber; }
    void PostBufferMessage();
    void SendComBuffer();
    // Sends the last events without waiting for the answer, since the client ends.
    void SendLastEvents();
    // The posted message came at a time when nothing may be sent.
    void SkipSend()
    {
        mbIsSendPosted = false;
        ++mSkippedSends;
    }

    void DelaySending() override;
    bool IsSendDelayActive() const;
    void CancelSendDelay() override { mSendDelayStart.reset(); }
    void OnDelayedSendTick() override;

    // --- Heartbeat ---

    bool SendHeartbeat(bool force);
    virtual int32_t GetHeartbeatInterval();
    // Sets the delay that the server or the start parameters ask for. It then holds for every kind of connection.
    void SetHeartbeatDelay(int32_t milliseconds)
    {
        mHeartbeatDelay = milliseconds;
        mbLongHeartbeats = true;
    }

    // --- Packages ---

    // Returns the size; 0 when no usable package came. `duplicate` is set when a repeated package was dropped while an
    // answer is due.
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
    virtual bool PollMPFProcessState() { return false; } // false: no parallel process is left to look after
    virtual void SetOnBreakpoint(bool onBreakpoint) { mRules.mbIsOnBreakpoint = onBreakpoint; }
    virtual void OnServerTimer(int32_t /*id*/, const C_StringU& /*name*/, const S_TimerMemory&) {}
    virtual void RedrawAllForms() {}
    virtual void StartDelayedDrag() {} // starts the drag that waited for earlier events to be sent
    // The server waits for the next step of a drag, so no answer rounds follow its first answer.
    virtual bool AwaitsDragStep() const { return false; }
    // IsRecorderBusy: a test recorder completes a step. IsReplaying: a recorded test is replayed, without delays.
    virtual bool IsRecorderBusy() const { return false; }
    virtual bool IsReplaying() const { return false; }
    // Keeps the text of a failed start for a test tool, which gets it in the end. False: the text must be shown to the
    // user.
    virtual bool RecordStartFailure(const C_StringU& /*text*/) { return false; }
    virtual void ReportStartFailures() {}
    // True while something needs the frame's busy tick, 10 times a second.
    virtual bool NeedsFrameTick() const { return false; }

    // Runs answer rounds after a package that the client sent outside SendComBuffer.
    void RunAnswerLoop();
    // Draws the frames of all forms and dispatches paint messages for up to 16 ms.
    void PumpFramePaint();
    void ReportTransferTime(int32_t receivedBytes) { mTransfer.Exchanged(receivedBytes); }
    uint32_t GetLastReplyTime() const { return mTransfer.GetElapsed(); }
    int64_t GetBytesSent() const { return mBytesSent; }
    int64_t GetBytesReceived() const { return mBytesReceived; }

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
    // The results of an exchange's rounds, kept until it is finished.
    struct S_Exchange
    {
        bool uiChanged = false;
        bool recordStep = false;
        int32_t refusedBytes = 0; // size of a package that was too large for the server or a proxy
    };

    C_Buffer* FindOpenBuffer(int32_t delay); // null: records wait in the second buffer, or are left out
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
    void FinishExchange(SendPhase adapting = SendPhase::Held); // the phase while the forms adapt to what has arrived
    void RunExchange(C_Buffer& events);
    std::optional<bool> Beat(bool force);
    bool TakeUpSession(bool& giveUp);
    bool SendReconnect();
    bool FailReconnect();
    bool MaySend() const;

    std::unique_ptr<I_Transport> mTransport;
    const std::unique_ptr<S_StartParameters> mStartParameters;
    S_ServerIdentity mServer;
    S_Exchange mExchange;

    C_Buffer mComBuffer;
    C_Buffer mSecondBuffer;
    int32_t mComNumber = 0; // changes each time the buffer is sent
    int32_t mSecondNumber = 1;
    C_Buffer mSnapshotRecords;
    C_Buffer mCacheRecords;
    C_Buffer mLastOOBAnswer;
    int32_t mLastOOBCounter = -1; // counter of the server's package that mLastOOBAnswer answered
    // Answers that the user gave during a break, while another package already waited for the reconnect.
    std::deque<C_Buffer> mHeldAnswers;

    int32_t mActiveVersion = 0; // protocol version at the last receive
    int32_t mPackageCounter = -1;
    int32_t mServerCounter = -1; // counter of the server's last package
    // The first package without an answer. It is sent again after a break; its counter tells the server whether it had
    // it already.
    struct
    {
        int32_t counter = -1;
        C_Buffer package;
    } mUnanswered;
    bool mbServerEnded = false;
    bool mbReconnecting = false;

    int32_t mHeartbeatDelay;
    bool mbLongHeartbeats = false;
    std::optional<uint32_t> mSendDelayStart; // the user's mouse action is not complete and may give more events
    bool mbIsSendPosted = false;
    bool mbFollowsUp = false; // is sending what elements have written while they adapted to an answer

    int64_t mBytesSent = 0;
    int64_t mBytesReceived = 0;
    C_TransferStatus mTransfer;
};

C_StringU SystemVersionName();

} // namespace client
