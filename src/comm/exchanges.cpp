// When events are sent, and what follows: the answer, further rounds while the server wants them, and heartbeats
// between exchanges.

#include "comm/communicator.h"

#include "comm/package_marks.h"
#include "comm/start_parameters.h"

#include "diagnostics/trace.h"

#include "platform/system/clock.h"
#include "platform/window/queue.h"

#include <algorithm>
#include <optional>

namespace client {

// --- Buffers --------------------------------------------------------------------------------------------------------

void C_Client__Communicator::EmptyBuffers()
{
    mComBuffer.ResetWithStartByte();
    mSecondBuffer.ResetWithStartByte();
    mComNumber += 2;
    mSecondNumber += 2;
}

int32_t C_Client__Communicator::GetLastWritten() const
{
    return IsEmptyPackage(mSecondBuffer) ? mComNumber : mSecondNumber;
}

bool C_Client__Communicator::MaySend() const
{
    return mRules.MaySend() && FrameStands() && !mbCOMCloseReceived && !mbReconnecting && GetFeState() == kConnected;
}

C_Buffer* C_Client__Communicator::GetComBuffer(int32_t delay)
{
    const S_TraceScope trace("C_Client__Communicator::GetComBuffer");
    C_Buffer* const buffer = FindOpenBuffer(delay);
    return buffer ? buffer : &mSecondBuffer;
}

C_Buffer* C_Client__Communicator::GetComBufferWhenFree(int32_t delay)
{
    const S_TraceScope trace("C_Client__Communicator::GetComBufferWhenFree");
    return FindOpenBuffer(delay);
}

C_Buffer* C_Client__Communicator::FindOpenBuffer(int32_t delay)
{
    DebugDumpInt("StartDelay", static_cast<uint32_t>(delay));
    if (!mRules.MayWrite())
        return nullptr;
    if (!FrameStands()) {
        EmptyBuffers();
        return nullptr;
    }
    if (IsReplaying())
        delay = std::min(delay, 0);
    I_MainFrame& frame = *GetMainFrame();
    if (!IsSendDelayActive()) {
        if (frame.IsDelayedSendTimerRunning()) {
            if (delay == -1) {
                frame.StopDelayedSendTimer();
                PostBufferMessage();
            }
        } else if (delay < 1) {
            PostBufferMessage();
        } else {
            frame.StartDelayedSendTimer(delay);
        }
    }
    mRules.mbIsAwaited |= !mRules.mbInPassing;
    // While the second buffer holds records, later ones are added there, so that they stay in order.
    return IsEmptyPackage(mSecondBuffer) ? &mComBuffer : &mSecondBuffer;
}

bool C_Client__Communicator::AreBuffersEmpty() const
{
    return IsEmptyPackage(mComBuffer) && IsEmptyPackage(mSecondBuffer);
}

void C_Client__Communicator::DelaySending()
{
    mSendDelayStart = GetTickCount();
}

bool C_Client__Communicator::IsSendDelayActive() const
{
    constexpr uint32_t kLongestSendDelay = 5000;
    return mSendDelayStart && GetTickCount() - *mSendDelayStart <= kLongestSendDelay;
}

void C_Client__Communicator::OnDelayedSendTick()
{
    if (!mSendDelayStart || !FrameStands())
        return;
    CancelSendDelay();
    GetMainFrame()->StopDelayedSendTimer();
    PostBufferMessage();
}

void C_Client__Communicator::PostBufferMessage()
{
    S_TraceScope trace("C_Client__Communicator::PostBufferMessage");
    if (mbIsSendPosted || mbCOMCloseReceived || !GetMainFrame())
        return;
    mbIsSendPosted = true;
    PostMessage(GetMainFrame()->GetWindow(), kSendBufferMessage, 0, 0);
}

// --- Exchanges ------------------------------------------------------------------------------------------------------

void C_Client__Communicator::SendWithPendingRecords(C_Buffer& buffer, bool withGeometry)
{
    if (mbSendCommTimes)
        WriteCommTimes(buffer);
    C_Buffer pending;
    WriteFPCCacheData(pending);
    if (withGeometry)
        WriteGeometryReports(pending);

    GetMainFrame()->StopHeartbeatTimer();
    C_Buffer package = std::move(buffer);
    buffer.ResetWithStartByte();
    (&buffer == &mComBuffer ? mComNumber : mSecondNumber) += 2;
    if (pending.GetDataLength()) {
        package.SetStartByte(kWrapper);
        const C_Buffer events = std::exchange(package, {});
        package.ResetWithStartByte();
        package.WriteBlob(pending);
        package.WriteBlob(events);
        package.SetStartByte(kWrapper);
    } else {
        package.SetStartByte(kRecords);
    }
    SendPackage(package, false);
}

bool C_Client__Communicator::Wait(bool forOrder)
{
    bool uiChanged = false;
    const bool goesOn = WaitForAndHandleServerCommand(forOrder, uiChanged, mExchange.recordStep, forOrder);
    mExchange.uiChanged |= uiChanged;
    return goesOn;
}

// Waits for the server's answer; true when the server wants another round.
bool C_Client__Communicator::WaitForOrder()
{
    const bool goesOn = Wait(true);
    // Heartbeats go out only while this timer runs.
    GetMainFrame()->StartHeartbeatTimer();
    return goesOn;
}

void C_Client__Communicator::RunAnswerRounds(bool goesOn)
{
    I_MainFrame& frame = *GetMainFrame();
    if (AwaitsDragStep()) {
        frame.StopHeartbeatTimer();
        return;
    }
    while (goesOn && !mbCOMCloseReceived) {
        frame.StopHeartbeatTimer();
        if (SendPendingRecords()) {
            goesOn = WaitForOrder();
        } else {
            frame.StartHeartbeatTimer();
            goesOn = Beat(true).value_or(false);
        }
    }
}

// Lets the forms adapt to what has arrived. What elements write meanwhile is sent at once. What the answer to that
// brings is sent by way of the message loop: a server may answer each event with the next form, and the user must be
// able to act in between.
void C_Client__Communicator::FinishExchange(SendPhase adapting)
{
    const S_Exchange exchange = std::exchange(mExchange, {});
    if (exchange.uiChanged)
        GetMainFrame()->KeepTicking();
    const SendPhase former = std::exchange(mRules.mPhase, std::max(mRules.mPhase, adapting));
    WaitWithMessagePump(exchange.uiChanged, exchange.recordStep);
    mRules.mPhase = former;
    OnAnswerShown();
    if (!AreBuffersEmpty() && !mbFollowsUp) {
        mbFollowsUp = true;
        SendComBuffer();
        mbFollowsUp = false;
    }
    if (exchange.refusedBytes)
        ReportRefusedData(exchange.refusedBytes);
}

void C_Client__Communicator::RunExchange(C_Buffer& events)
{
    const S_TraceScope trace("C_Client__Communicator::RunExchange");
    SendWithPendingRecords(events, &events == &mComBuffer);
    RunAnswerRounds(WaitForOrder());
    FinishExchange();
}

void C_Client__Communicator::SendComBuffer()
{
    S_TraceScope trace("C_Client__Communicator::SendComBuffer");
    if (!FrameStands()) {
        EmptyBuffers();
        return;
    }
    mbIsSendPosted = false;
    if (!MaySend() || IsSendDelayActive()) {
        DebugDumpInt("CCC_GetFeState", static_cast<uint32_t>(GetFeState()));
        DebugLogLine("Exit 3");
        return;
    }
    if (AreBuffersEmpty())
        return;
    BeginWait();
    if (!IsEmptyPackage(mComBuffer))
        RunExchange(mComBuffer);
    if (!IsEmptyPackage(mSecondBuffer) && MaySend())
        RunExchange(mSecondBuffer);
    EndWait();
    if (!AreBuffersEmpty() && MaySend())
        PostBufferMessage(); // events that the last answer caused
}

void C_Client__Communicator::SendLastEvents()
{
    if (MaySend() && !IsEmptyPackage(mComBuffer))
        SendWithPendingRecords(mComBuffer, false);
}

void C_Client__Communicator::RunAnswerLoop()
{
    if (!GetMainFrame())
        return;
    RunAnswerRounds(WaitForOrder());
    FinishExchange(SendPhase::Free);
    EndWait();
}

// --- Heartbeat ------------------------------------------------------------------------------------------------------

int32_t C_Client__Communicator::GetHeartbeatInterval()
{
    constexpr int32_t kShortest = 1000; // in ms, unless the server or a start parameter sets the delay
    constexpr int32_t kWithProcesses = 10000;
    constexpr int32_t kWithDebugger = 537;
    constexpr int32_t kLongest = 600000;
    int32_t period = mbLongHeartbeats ? mHeartbeatDelay : std::min(mHeartbeatDelay, kShortest);
    if (period >= kWithProcesses && GetMainFrame() && GetMainFrame()->CountLiveMPFThreads() > 0)
        period = kWithProcesses;
    if (mStartParameters->debug)
        period = std::min(period, kWithDebugger);
    return std::min(period, kLongest);
}

bool C_Client__Communicator::SendHeartbeat(bool force)
{
    const std::optional<bool> goesOn = Beat(force);
    if (goesOn == false)
        FinishExchange();
    return goesOn.value_or(false);
}

// Sends a heartbeat and returns whether the server wants another round. Returns nothing when no heartbeat may be sent
// now.
std::optional<bool> C_Client__Communicator::Beat(bool force)
{
    if (!FrameStands()) {
        EmptyBuffers();
        return {};
    }
    I_MainFrame& frame = *GetMainFrame();
    if ((!force && IsRecorderBusy()) || mbCOMCloseReceived || GetFeState() != kConnected ||
        mRules.mPhase >= SendPhase::Held || !frame.IsHeartbeatTimerRunning())
        return {};
    if (!IsEmptyPackage(mComBuffer) && mRules.MayWrite()) { // the events go first
        PostBufferMessage();
        return {};
    }
    const SendPhase former = std::exchange(mRules.mPhase, SendPhase::Held);
    frame.StopHeartbeatTimer();
    bool sent = SendPendingRecords();
    if (!sent) {
        C_Buffer package;
        package.WriteInt32(mHeartbeatValue);
        sent = SendPackage(package, true);
    }
    // Over HTTP a few heartbeats may fail without ending the session; then there is no answer to wait for.
    const bool goesOn = GetFeState() == kConnected && (sent || !IsHttp()) && Wait(false);
    mRules.mPhase = former;
    frame.StartHeartbeatTimer();
    return goesOn;
}

} // namespace client
