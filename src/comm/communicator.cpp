#include "comm/communicator.h"

#include "comm/http_transport.h"
#include "comm/socket_transport.h"

#include "base/voice.h"

#include "platform/system/clock.h"
#include "platform/system/machine.h"
#include "platform/system/resources.h"
#include "platform/system/system_values.h"
#include "platform/window/painting.h"
#include "platform/window/queue.h"

#include <algorithm>
#include <atomic>
#include <cstring>
#include <sys/utsname.h>

namespace client {

namespace {

constexpr int32_t kFirstCountedVersion = 190;
constexpr int32_t kHeartbeatSize = 12;
constexpr int32_t kEmptyPackage = 9; // header and start byte
constexpr uint32_t kLongestSendDelay = 5000;
constexpr uint32_t kLongestBreak = 3600000;
constexpr uint32_t kPaintSlice = 16;
constexpr UINT kStopSign = 0x10;

constexpr uint8_t kRecords = 1; // markers in place of the start byte
constexpr uint8_t kWrapper = 0;

constexpr int32_t kFrontendStarted = 14;
constexpr int32_t kReturnsInt = 29;
constexpr int32_t kReturnsLong = 30;
constexpr int32_t kReturnsBuffer = 31;
constexpr int32_t kFrontendReConnected = 385;
constexpr int32_t kElementSnapshot = 388;
constexpr int32_t kUpdateFPCCacheDataContainer = 662;

std::atomic<int32_t> nextProcessNumber{0};

// The head of a record that no form sends.
void WriteHead(C_Buffer& buffer, int32_t code)
{
    buffer.WriteInt32(0);
    buffer.WriteInt32(0);
    buffer.WriteInt16(code);
}

bool IsEmptyPackage(const C_Buffer& buffer)
{
    return buffer.GetDataLength() <= kEmptyPackage;
}

C_StringU Seconds(uint32_t milliseconds)
{
    C_StringU text;
    text.Format(u"%d.%03d", static_cast<int>(milliseconds / 1000), static_cast<int>(milliseconds % 1000));
    return text;
}

C_StringU SystemVersionName()
{
    utsname name{};
    uname(&name);
    C_StringU text;
    C_StringU::FromUtf8(name.sysname, static_cast<int32_t>(std::strlen(name.sysname)), text);
    C_StringU release;
    C_StringU::FromUtf8(name.release, static_cast<int32_t>(std::strlen(name.release)), release);
    return text.Concat(u" ").Concat(release);
}

int32_t LanguageCode()
{
    switch (GetThreadUILanguage() & 0x3FF) {
    case LANG_GERMAN: return 49;
    case LANG_ENGLISH: return GetThreadUILanguage() == 0x0409 ? 1 : 44;
    case LANG_FRENCH: return 33;
    default: return 0;
    }
}

} // namespace

void C_Client__Communicator::ResetProcessNumbers()
{
    nextProcessNumber = 0;
}

C_Client__Communicator::C_Client__Communicator(I_MainFrame* frame)
    : C_DragDropController(nextProcessNumber++), C_Client__ComController(frame)
{
    EmptyBuffers();
}

C_Client__Communicator::~C_Client__Communicator() = default;

// --- Connecting -----------------------------------------------------------------------------------------------------

std::unique_ptr<I_Transport> C_Client__Communicator::ConnectSocket()
{
    auto transport = std::make_unique<C_SocketTransport>(*this, *this);
    if (transport->GetSocket().Connect(mStartParameters.host, mStartParameters.port))
        return transport;
    const DWORD error = GetLastError();
    if (!mStartParameters.backupHost.IsEmpty()) {
        transport = std::make_unique<C_SocketTransport>(*this, *this);
        if (transport->GetSocket().Connect(mStartParameters.backupHost, mStartParameters.backupPort))
            return transport;
    }
    SetLastError(error);
    return nullptr;
}

void C_Client__Communicator::ReportSocketFailure(uint32_t error)
{
    miLastError = static_cast<int32_t>(error);
    C_StringU text;
    text.Format(LoadText(10051).GetText(), mStartParameters.host.GetText(), mStartParameters.port,
                static_cast<int>(error), SystemErrorText(error).c_str());
    if (error == 0)
        text += LoadText(10053);
    if (error == WSAETIMEDOUT)
        text += LoadText(10052);
    PostMessage(GetMainFrame()->GetWindow(), kConnectionFailedMessage, 0, 0);
    C_StringU caption;
    if (GetMPFId() != 0)
        caption.Format(u"MPF-Process %d:  ", GetMPFId());
    caption.AppendFormat(u"Cannot connect to \"%s\"  -  errorcode: %i", mStartParameters.host.GetText(), static_cast<int>(error));
    ShowMessage(0, text, caption, kStopSign);
    GetMainFrame()->Terminate(1001, false);
}

// What the server reads before the first package.
void C_Client__Communicator::SendIdentity(I_Transport& transport)
{
    auto* socket = dynamic_cast<C_SocketTransport*>(&transport);
    if (!socket)
        return;
    C_StringA identity;
    if (mStartParameters.rseVersion) {
        identity.AppendBytes("FRSV", 4);
        identity.AppendBytes(&mStartParameters.rseVersion, 4);
    }
    if (!mStartParameters.forceAppHost.IsEmpty() && mStartParameters.rpcPort <= 0) {
        C_StringA host = mStartParameters.forceAppHost.ToStringA();
        const int32_t slash = host.FindChar('/');
        if (slash >= 0)
            host.SetAt(slash, '\n');
        identity.AppendBytes(slash >= 0 ? "FAH2" : "FAPH", 4);
        identity.AppendBytes(host.GetText(), host.GetLength());
        identity.AppendBytes("\n", 1);
    }
    if (identity.GetByteLength())
        socket->GetSocket().Send(identity.GetBytes());
}

bool C_Client__Communicator::Connect(std::unique_ptr<I_Transport> transport)
{
    const int32_t wanted = mStartParameters.heartbeatDelay;
    const bool isGiven = wanted != S_StartParameters::kDefaultHeartbeat;
    if (transport) {
        mTransport = std::move(transport);
        mHeartbeatDelay = isGiven ? wanted : 50;
    } else if (!IsConnected()) {
        if (!mStartParameters.forceHttp) {
            mTransport = ConnectSocket();
            if (mTransport) {
                mHeartbeatDelay = wanted;
                SendIdentity(*mTransport);
            } else {
                ReportSocketFailure(GetLastError());
            }
        }
        if (!mTransport) {
            mTransport = ConnectHttp(*this);
            mHeartbeatDelay = isGiven ? wanted : 60037;
        }
    }
    if (!IsConnected())
        return false;
    SendFirstPackage();
    return true;
}

void C_Client__Communicator::SendFirstPackage()
{
    const S_StartParameters& start = mStartParameters;
    C_Buffer package;
    package.ResetWithStartByte();
    WriteHead(package, kFrontendStarted);
    package.WriteStringAutoU(start.tokenText, true);
    const C_StringU version(kClientVersionText);
    const struct
    {
        bool applies;
        C_StringU version;
        const char* user;
        const char* system;
    } disguises[] = {
        {start.identifyAsJava, C_StringU(u"QuarnJE ").Concat(version), "qDF/Java", "Java"},
        {start.identifyAsHtml, version.Concat(u" Quarn.HTMLClient"), "qDF/HTML", "Html"},
        {start.identifyAsHtml5, version.Concat(u" Quarn.HTML5Client"), ".", "Quarn.HTML5Client"},
        {start.identifyAsIos, version.Concat(u" Quarn.iClient"), "qDF/iOS", "iOS"},
    };
    const auto* disguise = std::find_if(std::begin(disguises), std::end(disguises), [](const auto& d) { return d.applies; });
    if (disguise != std::end(disguises)) {
        package.WriteStringKindA(disguise->version.ToStringA());
        package.WriteStringKindA(disguise->user);
        package.WriteStringKindA(disguise->system);
    } else {
        package.WriteStringAutoU(version, true);
        package.WriteStringAutoU(C_StringU(std::u16string_view(AccountName())), true);
        package.WriteStringAutoU(SystemVersionName(), true);
    }
    package.WriteInt32(kHighestProtocolVersion);
    package.WriteInt32(100);
    package.WriteInt32(GetSystemMetrics(SM_CXDLGFRAME) + GetSystemMetrics(SM_CXBORDER));
    package.WriteInt32(GetSystemMetrics(SM_CYMENU));
    package.WriteInt32(GetSystemMetrics(SM_CYSMCAPTION));
    package.WriteInt32(24);
    package.WriteInt32(GetMPFId());
    package.WriteInt16(LanguageCode());
    package.SetStartByte(kRecords);
    SendPackage(package.GetBytes(), false);
}

void C_Client__Communicator::OnClose(uint32_t error)
{
    miLastError = static_cast<int32_t>(error);
    SetFeState(kBroken);
}

// --- Packages -------------------------------------------------------------------------------------------------------

bool C_Client__Communicator::FrameStands() const
{
    return GetMainFrame() && GetMainFrame()->HasWindow() && !GetMainFrame()->IsClosing();
}

bool C_Client__Communicator::SendPackage(std::span<const uint8_t> package, bool isHeartbeat, const C_StringA& prefix)
{
    mRules.mbCommStarted = true;
    if (mbCOMCloseReceived || !FrameStands() || !mTransport)
        return false;
    mTransferStart = GetTickCount();
    mTransferSize = static_cast<int32_t>(package.size());
    const bool withCounter = mActiveVersion >= kFirstCountedVersion && mTransport->HasCounters();
    if (!withCounter) {
        const bool sent = mTransport->Send(package, prefix, isHeartbeat);
        mBytesSent += sent ? mTransferSize : 0;
        return sent;
    }
    const int32_t counter = mbReconnecting ? -1 : ++mPackageCounter;
    mScratch.resize(package.size() + 4);
    std::memcpy(mScratch.data(), &counter, 4);
    std::memcpy(mScratch.data() + 4, package.data(), package.size());
    const bool sent = mTransport->Send(mScratch, prefix, isHeartbeat);
    if (sent) {
        mBytesSent += static_cast<int64_t>(mScratch.size());
        if (!mbReconnecting)
            mUnsentPackage.Clear();
    } else if (!mbReconnecting && mUnsentPackage.IsNull() && package.size() > kHeartbeatSize) {
        mUnsentPackage = C_StringA::FromBytes(mScratch.data(), static_cast<int32_t>(mScratch.size()));
    }
    return sent;
}

int32_t C_Client__Communicator::ReceivePackage(C_Buffer& package, bool* duplicate)
{
    while (true) {
        package.Reset();
        if (!mTransport)
            break;
        mActiveVersion = GetProtocolVersion();
        const bool withCounter = mActiveVersion >= kFirstCountedVersion && mTransport->HasCounters();
        I_Transport::S_Received received = mTransport->Receive(withCounter);
        mBytesReceived += received.bytesOnWire;
        mbServerEnded = received.serverEnded;
        if (received.size == 0)
            break;
        const int32_t last = mServerCounter;
        mServerCounter = received.counter;
        const bool isRepeated = received.counter != -1 && mLastServerCounter != -1 && received.counter <= mLastServerCounter;
        if (isRepeated && received.counter == mLastOOBCounter && !IsEmptyPackage(mLastOOBAnswer)) {
            // The server did not get the answer: it comes again, and then the package that follows.
            SendPackage(mLastOOBAnswer.GetBytes(), false);
            continue;
        }
        if (isRepeated) {
            if (mRules.mbMustSendOOBAnswer && duplicate)
                *duplicate = true;
            mServerCounter = last;
            mRules.mbCommStarted = false;
            return received.size;
        }
        mLastServerCounter = mServerCounter;
        NoteReceive();
        package = std::move(received.package);
        mRules.mbCommStarted = false;
        return received.size;
    }
    mRules.mbCommStarted = false;
    return 0;
}

bool C_Client__Communicator::SendOOB(int32_t code, int32_t answerId, const C_Buffer& value)
{
    NoteAnswered();
    mLastOOBAnswer.ResetWithStartByte();
    mLastOOBCounter = mServerCounter;
    WriteHead(mLastOOBAnswer, code);
    mLastOOBAnswer.WriteInt32(answerId);
    if (code == kReturnsBuffer)
        mLastOOBAnswer.WriteBlob(value);
    else
        mLastOOBAnswer.WriteBytes(value.GetData() + C_Buffer::kHeader, value.GetDataLength() - int32_t{C_Buffer::kHeader});
    mLastOOBAnswer.SetStartByte(kRecords);
    const bool sent = SendPackage(mLastOOBAnswer.GetBytes(), false);
    mRules.mbMustSendOOBAnswer = false;
    return sent;
}

bool C_Client__Communicator::SendOOBReturnInt(int32_t value, int32_t answerId)
{
    C_Buffer number;
    number.WriteInt32(value);
    return SendOOB(kReturnsInt, answerId, number);
}

bool C_Client__Communicator::SendOOBReturnLong(int32_t value, int32_t answerId)
{
    C_Buffer number;
    number.WriteInt32(value);
    return SendOOB(kReturnsLong, answerId, number);
}

bool C_Client__Communicator::SendOOBReturnBuffer(const C_Buffer& value, int32_t answerId)
{
    return SendOOB(kReturnsBuffer, answerId, value);
}

bool C_Client__Communicator::SendPendingRecords()
{
    if (mSnapshotRecords.GetDataLength() == 0 && mCacheRecords.GetDataLength() == 0)
        return false;
    C_Buffer package;
    package.ResetWithStartByte();
    if (mCacheRecords.GetDataLength() && GetProtocolVersion() > 861) {
        WriteHead(package, kUpdateFPCCacheDataContainer);
        package.WriteBlob(mCacheRecords);
        mCacheRecords.Reset();
    }
    if (mSnapshotRecords.GetDataLength() && GetProtocolVersion() > 194) {
        WriteHead(package, kElementSnapshot);
        package.WriteBlob(mSnapshotRecords);
        mSnapshotRecords.Reset();
    }
    package.SetStartByte(kRecords);
    SendPackage(package.GetBytes(), false);
    return true;
}

// --- Buffers --------------------------------------------------------------------------------------------------------

void C_Client__Communicator::EmptyBuffers()
{
    mComBuffer.ResetWithStartByte();
    mSecondBuffer.ResetWithStartByte();
}

// The rules see what other members know.
void C_Client__Communicator::SyncRules()
{
    mRules.mbClosed = mbCOMCloseReceived;
    mRules.mbBroken = GetFeState() != kConnected;
    mRules.mbSendDelayed = IsSendDelayActive();
}

C_Buffer* C_Client__Communicator::GetComBuffer(bool secondBuffer, int32_t delay)
{
    if (!mRules.MayWrite())
        return secondBuffer ? &mSecondBuffer : nullptr;
    if (!FrameStands()) {
        EmptyBuffers();
        return secondBuffer ? &mSecondBuffer : nullptr;
    }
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
    mRules.mbComBufferArmed = true;
    // Later records follow those that wait already.
    return IsEmptyPackage(mSecondBuffer) ? &mComBuffer : &mSecondBuffer;
}

C_Buffer* C_Client__Communicator::LockComBuffer()
{
    SyncRules();
    if (!mRules.MayLock() || !GetMainFrame())
        return nullptr;
    GetMainFrame()->StopDelayedSendTimer();
    mRules.mbComBufferIsLocked = true;
    mRules.mbComBufferArmed = true;
    return &mComBuffer;
}

void C_Client__Communicator::UnlockComBuffer()
{
    mRules.mbComBufferIsLocked = false;
    if (FrameStands())
        GetMainFrame()->DoSendComBuffer();
}

bool C_Client__Communicator::AreBuffersEmpty() const
{
    return IsEmptyPackage(mComBuffer) && IsEmptyPackage(mSecondBuffer);
}

void C_Client__Communicator::DelaySending()
{
    mSendDelay = 1;
    mSendDelayStart = GetTickCount();
}

bool C_Client__Communicator::IsSendDelayActive()
{
    if (mSendDelay == -1)
        return false;
    if (GetTickCount() - mSendDelayStart <= kLongestSendDelay)
        return true;
    mSendDelay = -1;
    if (IsEmptyPackage(mComBuffer))
        mRules.mbComBufferArmed = false;
    return false;
}

void C_Client__Communicator::OnDelayedSendTick()
{
    if (mSendDelay == -1 || !FrameStands())
        return;
    if (mSendDelay-- == 2) {
        GetMainFrame()->StartDoubleClickTimer();
        return;
    }
    GetMainFrame()->StopDelayedSendTimer();
    mSendDelay = -1;
    PostBufferMessage();
}

void C_Client__Communicator::PostBufferMessage()
{
    if (mRules.mbSendBufferMessageIsPosted || mbCOMCloseReceived || !GetMainFrame())
        return;
    mRules.mbSendBufferMessageIsPosted = true;
    PostMessage(GetMainFrame()->GetWindow(), kSendBufferMessage, 0, 0);
}

// --- Exchanges ------------------------------------------------------------------------------------------------------

void C_Client__Communicator::SendWithPendingRecords(C_Buffer& buffer, bool withCacheData)
{
    if (mbSendCommTimes)
        WriteCommTimes(buffer);
    C_Buffer pending;
    WriteGeometryReports(pending);
    if (withCacheData)
        WriteFPCCacheData(pending);

    GetMainFrame()->StopHeartbeatTimer();
    if (pending.GetDataLength()) {
        buffer.SetStartByte(kWrapper);
        C_Buffer package;
        package.ResetWithStartByte();
        package.WriteBlob(pending);
        package.WriteBlob(buffer);
        package.SetStartByte(kWrapper);
        buffer.ResetWithStartByte();
        SendPackage(package.GetBytes(), false);
    } else {
        const C_Buffer package = buffer;
        buffer.ResetWithStartByte();
        C_Buffer marked = package;
        marked.SetStartByte(kRecords);
        SendPackage(marked.GetBytes(), false);
    }
    ++mPackagesSent;
}

void C_Client__Communicator::RunAnswerRounds(S_Exchange& exchange)
{
    I_MainFrame& frame = *GetMainFrame();
    bool goesOn = WaitForAndHandleServerCommand(true, exchange.uiChanged, exchange.recordStep, true);
    frame.StartHeartbeatTimer();
    if (mDragDropState == kWaitingForData) {
        frame.StopHeartbeatTimer();
        return;
    }
    while (goesOn && !mbCOMCloseReceived) {
        frame.StopHeartbeatTimer();
        if (SendPendingRecords()) {
            bool uiChanged = false;
            goesOn = WaitForAndHandleServerCommand(true, uiChanged, exchange.recordStep, true);
            exchange.uiChanged |= uiChanged;
            frame.StartHeartbeatTimer();
        } else {
            // The heartbeat goes out only while its timer runs.
            frame.StartHeartbeatTimer();
            goesOn = SendHeartbeat(true);
        }
    }
}

void C_Client__Communicator::FinishExchange(const S_Exchange& exchange)
{
    const bool held = std::exchange(mRules.mbDoNotSendComBuffer, true);
    WaitWithMessagePump(exchange.uiChanged, exchange.recordStep);
    mRules.mbDoNotSendComBuffer = held;
}

void C_Client__Communicator::SendComBuffer()
{
    if (!FrameStands()) {
        EmptyBuffers();
        return;
    }
    SyncRules();
    if (mbCOMCloseReceived)
        return;
    mRules.mbSendBufferMessageIsPosted = false;
    if (!mRules.MaySend())
        return;
    if (IsEmptyPackage(mComBuffer)) {
        SendSecondBuffer();
        mRules.mbComBufferArmed = false;
        return;
    }
    const bool noIndicator = mRules.mbMustSendOOBAnswer;
    BeginWait(noIndicator, true);
    mRules.mbComBufferArmed = false;
    SendWithPendingRecords(mComBuffer, true);
    S_Exchange exchange;
    RunAnswerRounds(exchange);
    FinishExchange(exchange);
    SendSecondBuffer();
    EndWait(noIndicator);
}

void C_Client__Communicator::SendSecondBuffer()
{
    if (!FrameStands()) {
        EmptyBuffers();
        return;
    }
    SyncRules();
    if (!mRules.MaySendSecondBuffer() || IsEmptyPackage(mSecondBuffer))
        return;
    SendWithPendingRecords(mSecondBuffer, false);
    S_Exchange exchange;
    RunAnswerRounds(exchange);
    FinishExchange(exchange);
}

void C_Client__Communicator::RunAnswerLoop()
{
    if (!GetMainFrame())
        return;
    S_Exchange exchange;
    RunAnswerRounds(exchange);
    WaitWithMessagePump(exchange.uiChanged, exchange.recordStep);
    EndWait(false);
}

// --- Heartbeat ------------------------------------------------------------------------------------------------------

int32_t C_Client__Communicator::GetHeartbeatInterval()
{
    int32_t period = mbLongHeartbeats ? mHeartbeatDelay : std::min(mHeartbeatDelay, 1000);
    if (period > 9999 && GetMainFrame() && GetMainFrame()->CountLiveMPFThreads() > 0)
        period = 10000;
    if (mStartParameters.debug && period > 536)
        period = 537;
    return std::min(period, 600000);
}

bool C_Client__Communicator::SendHeartbeat(bool force)
{
    if (!FrameStands()) {
        EmptyBuffers();
        return false;
    }
    SyncRules();
    I_MainFrame& frame = *GetMainFrame();
    if ((!force && IsRecorderBusy()) || !mRules.MayBeat() || !frame.IsHeartbeatTimerRunning())
        return false;
    if (mRules.MustSendEventsFirst()) {
        PostBufferMessage();
        return false;
    }
    if (GetFeState() != kConnected)
        return false;
    const bool held = std::exchange(mRules.mbDoNotSendComBuffer, true);
    frame.StopHeartbeatTimer();
    if (!SendPendingRecords()) {
        C_Buffer package;
        package.WriteInt32(mHeartbeatValue);
        SendPackage(package.GetBytes(), true);
    }
    S_Exchange exchange;
    bool goesOn = false;
    if (GetFeState() == kConnected)
        goesOn = WaitForAndHandleServerCommand(false, exchange.uiChanged, exchange.recordStep, false);
    mRules.mbDoNotSendComBuffer = held;
    frame.StartHeartbeatTimer();
    if (!goesOn)
        FinishExchange(exchange);
    return goesOn;
}

// --- Reconnect ------------------------------------------------------------------------------------------------------

bool C_Client__Communicator::FailReconnect()
{
    ++miReconnectFailures;
    mbReconnecting = false;
    return false;
}

bool C_Client__Communicator::Reconnect(bool& giveUp)
{
    // A local runtime that is gone does not come back.
    const bool isOver = mStartParameters.noRestart || GetTickCount() - GetLastRoundTrip() > kLongestBreak ||
                        (mTransport && !mTransport->HasCounters());
    giveUp = isOver || mActiveVersion < kFirstCountedVersion;
    if (giveUp)
        return isOver ? false : FailReconnect();
    I_MainFrame& frame = *GetMainFrame();
    frame.StopHeartbeatTimer();
    const bool overHttp = IsHttp();
    mTransport.reset();
    mTransport = overHttp ? ConnectHttp(*this) : ConnectSocket();
    if (!IsConnected())
        return FailReconnect();
    SetFeState(kConnected);
    miReconnectFailures = 0;

    C_Buffer package;
    package.ResetWithStartByte();
    WriteHead(package, kFrontendReConnected);
    package.WriteBlobA(mUnsentPackage);
    package.SetStartByte(kRecords);
    C_StringA prefix;
    prefix.Format("RCNT%s\n%s\n", mServer.sessionName.GetText(), mServer.reconnectToken.GetText());
    mbReconnecting = true; // the package carries the counter -1 and is never kept itself
    const bool sent = SendPackage(package.GetBytes(), false, prefix);
    mbReconnecting = false;
    if (!sent)
        return FailReconnect();

    S_Exchange exchange;
    const bool goesOn = WaitForAndHandleServerCommand(true, exchange.uiChanged, exchange.recordStep, true);
    if (!IsConnected() || GetFeState() == kBroken || mbServerEnded) {
        giveUp = true;
        return false;
    }
    mUnsentPackage.Clear();
    frame.StartHeartbeatTimer();
    if (goesOn)
        RunAnswerRounds(exchange);
    WaitWithMessagePump(exchange.uiChanged, false);
    EndWait(false);
    PumpFramePaint();
    return true;
}

// --- Screen and status ----------------------------------------------------------------------------------------------

void C_Client__Communicator::PumpFramePaint()
{
    RedrawAllForms();
    const DWORD start = GetTickCount();
    MSG message;
    while (PeekMessage(&message, 0, WM_PAINT, WM_PAINT, PM_REMOVE)) {
        DispatchMessage(&message);
        if (message.time - start > kPaintSlice)
            break;
    }
}

void C_Client__Communicator::ReportTransferTime(int32_t receivedBytes)
{
    mLastReplyTime = GetTickCount() - mTransferStart;
    if (!GetMainFrame())
        return;
    const int32_t total = mTransferSize + receivedBytes;
    const bool inKilobytes = total > 1048575;
    C_StringU text;
    text.Format(LoadText(inKilobytes ? 10061 : 10060).GetText(), inKilobytes ? total >> 10 : total,
                Seconds(mLastReplyTime).GetText());
    GetMainFrame()->SetStatusText(text);
}

} // namespace client
