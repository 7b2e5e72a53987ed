// Sends and receives packages: their counters, the answers to the server's requests, and what is repeated after a loss.

#include "comm/communicator.h"

#include "comm/commands.h"
#include "comm/package_marks.h"

#include "base/records/since.h"
#include "base/text/hex_dump.h"
#include "diagnostics/secrets.h"
#include "diagnostics/trace.h"

#include <algorithm>
#include <cstring>

namespace client {

namespace {

void TracePackage(std::span<const uint8_t> package, bool isHeartbeat)
{
    constexpr size_t kLongestDump = 4096;
    if (!g_MessageFlowLog.IsOn())
        return;
    std::vector<uint8_t> shown(package.begin(), package.end());
    HideSecrets(shown);
    DebugDumpInt("ComBuffer::Size", static_cast<uint32_t>(package.size()));
    DebugDumpBool("bIsHeartbeat_", isHeartbeat);
    C_StringA dump("pBuffer\n");
    HexDump(dump, shown.data(), static_cast<int32_t>(std::min(shown.size(), kLongestDump)), 4);
    if (package.size() > kLongestDump)
        dump.AppendFormat("\n    ...   (%d bytes total)\n", static_cast<int>(package.size()));
    DebugLogLine(dump.GetView());
}

// The package without its contents: an answer keeps its answer id with an empty value, and of events nothing is left.
C_Buffer WithoutContent(C_Buffer package)
{
    C_Buffer rest;
    rest.ResetWithStartByte();
    uint8_t marker = 0;
    int32_t form, element, answerId;
    uint16_t code = 0;
    if (package.ReadUInt8(marker) && marker == kRecords && package.ReadInt32(form) && package.ReadInt32(element) &&
        package.ReadUInt16(code) && code == COM_OOB_Returns_C_Buffer && package.ReadInt32(answerId)) {
        WriteHead(rest, code);
        rest.WriteInt32(answerId);
        rest.WriteBlob(C_Buffer());
    }
    rest.SetStartByte(kRecords);
    return rest;
}

} // namespace

bool C_Client__Communicator::FrameStands() const
{
    return GetMainFrame() && GetMainFrame()->HasWindow() && !GetMainFrame()->IsClosing();
}

bool C_Client__Communicator::SendPackage(const C_Buffer& package, bool isHeartbeat, const C_StringA& prefix)
{
    constexpr size_t kHeartbeatSize = 12;
    S_TraceScope trace("C_Client__Communicator::SendPackage");
    TracePackage(package.GetBytes(), isHeartbeat);
    if (mbCOMCloseReceived || !FrameStands() || !mTransport)
        return false;
    mRules.SetAwaiting(true);
    mTransfer.Start(package.GetDataLength());
    S_OutgoingPackage outgoing{.records = package.GetBytes(), .prefix = prefix, .isHeartbeat = isHeartbeat};
    if (mActiveVersion >= kFirstCountedVersion && mTransport->HasCounters()) {
        // The package of a reconnect is not counted, and never kept for a repeat.
        outgoing.counter = mbReconnecting ? -1 : ++mPackageCounter;
        if (!mbReconnecting && !HasUnansweredPackage() && package.GetBytes().size() > kHeartbeatSize)
            mUnanswered = {mPackageCounter, package};
    }
    const I_Transport::Sent sent =
        outgoing.GetSize() > size_t{kLargestPackage} ? I_Transport::Sent::TooLarge : mTransport->Send(outgoing);
    if (sent == I_Transport::Sent::TooLarge)
        return SendInPlaceOf(package, prefix);
    const bool isSent = sent == I_Transport::Sent::Yes;
    if (isSent)
        mBytesSent += static_cast<int64_t>(outgoing.GetSize());
    mRules.SetAwaiting(isSent);
    if (!isHeartbeat)
        mTransfer.End(mRules.MustSendOOBAnswer());
    DebugDumpBool("bRet", isSent);
    return isSent;
}

// The package was too large for the server or for a proxy, so the server never got it and still waits. It is sent again
// without its large contents, and the user is told.
bool C_Client__Communicator::SendInPlaceOf(const C_Buffer& refused, const C_StringA& prefix)
{
    const C_Buffer large = mbReconnecting ? mUnanswered.package : refused;
    const C_Buffer package = WithoutContent(large);
    mRules.SetAwaiting(false);
    if (package.GetDataLength() >= large.GetDataLength()) {
        SetFeState(kBroken); // even the empty package is refused
        return false;
    }
    mExchange.refusedBytes = std::max(mExchange.refusedBytes, large.GetDataLength());
    if (large.SharesBytesWith(mLastOOBAnswer))
        mLastOOBAnswer = package;
    if (mbReconnecting) {
        mUnanswered.package = package;
        return SendReconnect();
    }
    --mPackageCounter;
    if (large.SharesBytesWith(mUnanswered.package))
        mUnanswered = {};
    return SendPackage(package, false, prefix);
}

int32_t C_Client__Communicator::ReceivePackage(C_Buffer& package, bool* duplicate)
{
    S_TraceScope trace("C_Client__Communicator::ReceivePackage");
    while (true) {
        package.Reset();
        OnWaitTick(false);
        if (!mTransport)
            return 0;
        mActiveVersion = GetProtocolVersion();
        const bool withCounter = mActiveVersion >= kFirstCountedVersion && mTransport->HasCounters();
        I_Transport::S_Received received = mTransport->Receive(withCounter);
        mRules.SetAwaiting(false);
        mBytesReceived += received.bytesOnWire;
        mbServerEnded = received.serverEnded;
        if (received.size == 0) {
            if (!mTransport->HasCounters() || mTransport->IsHttp())
                PumpFramePaint(); // these transports wait without painting
            return 0;
        }
        mUnanswered = {};
        NoteReceive();
        const bool isRepeated = received.counter != -1 && mServerCounter != -1 && received.counter <= mServerCounter;
        if (!isRepeated) {
            mServerCounter = received.counter;
            package = std::move(received.package);
            mTransfer.Received(received.size);
            return received.size;
        }
        if (received.counter != mLastOOBCounter || IsEmptyPackage(mLastOOBAnswer)) {
            if (mRules.MustSendOOBAnswer() && duplicate)
                *duplicate = true;
            return received.size;
        }
        // A repeated request means that its answer got lost. The answer is sent again, then the next package is read.
        SendPackage(mLastOOBAnswer, false);
    }
}

// --- Answers to questions -------------------------------------------------------------------------------------------

bool C_Client__Communicator::SendOOB(int32_t code, int32_t answerId, const C_Buffer& value)
{
    NoteAnswered();
    mLastOOBAnswer.ResetWithStartByte();
    mLastOOBCounter = mServerCounter;
    WriteHead(mLastOOBAnswer, code);
    mLastOOBAnswer.WriteInt32(answerId);
    if (code == COM_OOB_Returns_C_Buffer)
        mLastOOBAnswer.WriteBlob(value);
    else
        mLastOOBAnswer.WriteBytes(value.GetData() + C_Buffer::kHeader,
                                  value.GetDataLength() - int32_t{C_Buffer::kHeader});
    mLastOOBAnswer.SetStartByte(kRecords);
    const bool isHeld = mbReconnecting || (GetFeState() != kConnected && HasUnansweredPackage());
    if (isHeld)
        mHeldAnswers.push_back(mLastOOBAnswer);
    const bool sent = !isHeld && SendPackage(mLastOOBAnswer, false);
    mRules.mOpenQuestions = std::max(mRules.mOpenQuestions - 1, 0);
    return sent;
}

bool C_Client__Communicator::SendOOBReturnInt(int32_t value, int32_t answerId)
{
    C_Buffer number;
    number.WriteInt32(value);
    return SendOOB(COM_OOB_Returns_int, answerId, number);
}

bool C_Client__Communicator::SendOOBReturnLong(int32_t value, int32_t answerId)
{
    C_Buffer number;
    number.WriteInt32(value);
    return SendOOB(COM_OOB_Returns_long, answerId, number);
}

bool C_Client__Communicator::SendOOBReturnBuffer(const C_Buffer& value, int32_t answerId)
{
    return SendOOB(COM_OOB_Returns_C_Buffer, answerId, value);
}

// --- Collected records ---------------------------------------------------------------------------------------------

bool C_Client__Communicator::SendPendingRecords()
{
    C_Buffer package;
    package.ResetWithStartByte();
    const auto append = [&](C_Buffer& records, int32_t code, int32_t firstVersion) {
        if (records.GetDataLength() == 0 || GetProtocolVersion() < firstVersion)
            return;
        WriteHead(package, code);
        package.WriteBlob(records);
        records.Reset();
    };
    append(mCacheRecords, COM_UpdateFPCCacheDataContainer, since::kCachedValues);
    append(mSnapshotRecords, COM_ElementSnapshot, since::kRecordedPictures);
    if (IsEmptyPackage(package))
        return false;
    package.SetStartByte(kRecords);
    SendPackage(package, false);
    return true;
}

} // namespace client
