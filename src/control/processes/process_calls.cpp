/*
 * Passes calls between the connections of the client, on the thread of the connection that owns
 * the object. When the own server calls another process, BeginProcessCall keeps the request as the
 * open call and posts it there; the result comes back through Handle, and AnswerServer matches it
 * by its exchange number. In the other direction, DoLocalMPFCall hands a call to the own server,
 * directly or as the result of a wait job, and remembers the caller until AnswerCaller posts the
 * result. Each exchange holds a lock, which must be released on every path, also when one side has
 * gone.
 */
#include "control/processes/process_calls.h"

#include "control/controller.h"
#include "control/test_recording.h"

#include "comm/commands.h"

#include "platform/system/clock.h"
#include "platform/window/typed_ahead.h"

#include <algorithm>
#include <atomic>
#include <cstring>

namespace client {

namespace {

uint32_t NextCallId()
{
    // Shared by the threads of all connections, hence atomic. The first id is 1.
    static std::atomic<uint32_t> last{0};
    return ++last;
}

int32_t NextSequence()
{
    static std::atomic<int32_t> last{0};
    return ++last;
}

// From some protocol version on, a call that a server executes for another one has a sequence number at the end of its
// last record.
C_Buffer WithSequence(const C_Buffer& call, int32_t protocol)
{
    // Servers with an older protocol get the call unchanged.
    if (protocol < since::kInnerSequences)
        return call;
    const std::span<const uint8_t> former = call.GetBytes();
    std::vector<uint8_t> bytes(former.begin(), former.end());
    // Without even one whole header there is no record to extend, so the result holds the number
    // alone.
    if (bytes.size() < C_Buffer::kHeader)
        return WithInt32(NextSequence());
    const auto lengthAt = [&bytes](size_t record) {
        uint32_t length;
        // Copied and not read through a pointer, since a record may start at an address that isn't
        // aligned for an integer.
        std::memcpy(&length, bytes.data() + record, sizeof length);
        return length;
    };
    size_t last = 0;
    // Walks from record to record by their lengths. With records of 20 and 12 bytes and a header
    // no longer than 12, `last` goes from 0 to 20 and stops there, as the next would start at 32,
    // the end. The first test also stops at a length of 0, which would otherwise loop for ever.
    for (size_t next = lengthAt(0); next > last && next + C_Buffer::kHeader <= bytes.size(); next += lengthAt(last))
        last = next;
    // The length of the last record must include the number appended below: in the example it
    // grows from 12 to 16, and the whole call from 32 to 36 bytes.
    const uint32_t length = lengthAt(last) + sizeof(int32_t);
    std::memcpy(bytes.data() + last, &length, sizeof length);
    const int32_t sequence = NextSequence();
    bytes.resize(bytes.size() + sizeof sequence);
    std::memcpy(bytes.data() + bytes.size() - sizeof sequence, &sequence, sizeof sequence);
    return C_Buffer::FromBytes(bytes.data(), static_cast<int32_t>(bytes.size()));
}

} // namespace

C_Buffer WithInt32(int32_t value)
{
    C_Buffer buffer;
    buffer.WriteInt32(value);
    return buffer;
}

C_ProcessCalls::~C_ProcessCalls()
{
    // Must come before FailCallers, which would answer the same close request with a failure. A
    // connection that is gone counts as closed.
    CloseMPFThreadResult(true);
    FailCallers();
    // No result for the own request can be handled any more, so its lock is released here.
    if (mOpenCall)
        UnlockMPFCommunication(mOpenCall->exchange);
    if (mNotifications)
        mNotifications->Change([](auto& standing) { standing = {}; });
}

void C_ProcessCalls::ListenTo(std::shared_ptr<C_MPFEventController> notifications)
{
    mNotifications = std::move(notifications);
    // From now on other threads may call this connection, and ProcessMPFEvents takes its messages.
    // The pointer must not be null.
    mNotifications->Change([](auto& standing) { standing.isConnected = true; });
}

void C_ProcessCalls::OnWaitBegins()
{
    if (mNotifications)
        mNotifications->Change([](auto& standing) { standing.isBusy = true; });
}

void C_ProcessCalls::OnWaitEnds()
{
    if (!mNotifications)
        return;
    const S_SendRules& rules = mController.GetRules();
    // The end of a wait doesn't always make the connection idle: while the server expects an
    // answer or stands at a breakpoint, it is still reported as busy.
    const bool isBusy = rules.MustSendOOBAnswer() || rules.mbIsOnBreakpoint;
    mNotifications->Change([isBusy](auto& standing) { standing.isBusy = isBusy; });
    // Messages that could not be taken during the wait are still queued, and their wake-up message
    // may be used up already. So the thread is woken once more.
    if (mNotifications->HasNotifications())
        mNotifications->Wake();
}

void C_ProcessCalls::ProcessMPFEvents()
{
    // A handler may talk to the server. During that time new messages may arrive, and the connection may end.
    const auto notifications = mNotifications;
    while (notifications && notifications->IsConnected()) {
        // Determined anew for each message, because the handler before may have begun or ended a
        // wait. In a short wait calls stay queued, as the server may soon be free; after
        // kInputPatience they are taken, so that their senders get an answer.
        const auto moment = !mController.IsWaiting() ? C_MPFEventController::kIsFree
                            : mController.GetWaitElapsed() < platform::kInputPatience
                                ? C_MPFEventController::kBeginsToWait
                                : C_MPFEventController::kWaitsLong;
        std::optional<S_MPFNotification> next = notifications->Take(moment);
        if (!next)
            return;
        Handle(std::move(*next));
    }
}

void C_ProcessCalls::ProcessLastMessages()
{
    // When leaving, Take yields only recorder words, error lines and recorded steps. Calls and
    // close requests stay in the queue and are answered by other means.
    while (std::optional<S_MPFNotification> next = mNotifications->Take(C_MPFEventController::kIsLeaving))
        Handle(std::move(*next));
}

bool C_ProcessCalls::FrameStands() const
{
    const I_MainFrame* frame = mController.GetMainFrame();
    return frame && frame->HasWindow() && !frame->IsClosing();
}

void C_ProcessCalls::Handle(S_MPFNotification notification)
{
    switch (notification.kind) {
    case S_MPFNotification::kCall: DoLocalMPFCall(notification); break;
    case S_MPFNotification::kCallResult:
    case S_MPFNotification::kWaitJobResult: SendMPFCallResult(notification); break;
    case S_MPFNotification::kCloseRequest: OnBeforeCloseProcess(notification); break;
    case S_MPFNotification::kEnd: EndThread(); break;
    case S_MPFNotification::kCloseResult: SendProcessCallResult(notification.value, notification.exchange); break;
    case S_MPFNotification::kProcessEnded: OnProcessExit(notification.process, notification.flag); break;
    case S_MPFNotification::kLockIsFree:
        // A free lock matters only to a connection that was refused before. If its wait job is
        // running, the job ends with an empty result so that the server can try again; otherwise
        // the flag is kept for BeginWaitJob.
        mbMayTryAgain = std::exchange(mbWasRefused, false);
        if (mWaitJob && std::exchange(mbMayTryAgain, false)) {
            WriteHtmlTraceRow(mController.GetMPFId(), 1, kColorLogRow,
                              "firing mpCurrentLocalWaitJob       (C_DeskFrontController::DoLocalMPFNotify)\n");
            EndWaitJob({});
        }
        break;
    case S_MPFNotification::kEndWaitJob: EndWaitJob(notification.data); break;
    case S_MPFNotification::kFindElement: AnswerElementSearch(notification); break;
    case S_MPFNotification::kElementFound: OnElementFound(notification); break;
    case S_MPFNotification::kCommitElement: CommitElement(notification.value); break;
    case S_MPFNotification::kRecorderWord:
    case S_MPFNotification::kReplayedStep:
    case S_MPFNotification::kErrorLines:
    case S_MPFNotification::kRecordedStep: C_TestRecording::OnNotification(mController, notification); break;
    case S_MPFNotification::kKinds: break;
    }
}

// --- Requests of other processes ------------------------------------------------------------------------------------

// A process that waits for others still serves their calls. Otherwise two that call each other would wait for ever.
void C_ProcessCalls::DoLocalMPFCall(const S_MPFNotification& call)
{
    const int32_t ownId = mController.GetMPFId();
    const int32_t protocol = mController.GetProtocolVersion();
    WriteHtmlTraceRow(ownId, 1, kColorLogRow, "DoLocalMPFCall in MPFID %d, MPFC-Locked by %d\n", ownId,
                      GetMPFLockOwner());
    if (mWaitJob) {
        WriteHtmlTraceRow(ownId, 2, kColorLogRow, "There is a C_MPFWaitJob running for process with MPF-ID %d\n",
                          ownId);
        WriteHtmlTraceRow(ownId, 2, kColorLogRow,
                          "As mentioned above, this MPF process halts the execution of it's current Kelvane stack to "
                          "give other processes the possibility to execute something.\n");
        WriteHtmlTraceRow(ownId, 2, kColorLogRow,
                          "Now there is someone who want's to exeute something. The code to execute will be dumped "
                          "within the next 5 lines:\n");
        // Noted before the wait job ends, because EndWaitJob runs the answer loop, in which the
        // server may already deliver the result that AnswerCaller has to match.
        mServedCalls.push_back({call.process, call.exchange, true});
        // The waiting server gets the foreign call as the result of its wait, and so executes it.
        EndWaitJob(WithSequence(call.data, protocol));
        return;
    }
    const bool isConnected = mController.IsConnected() && mController.GetFeState() == mController.kConnected;
    // A call can only be forwarded while the frame stands, the connection is up and the buffer is
    // free. Otherwise it is refused at once instead of being queued behind other traffic.
    C_Buffer* const buffer = FrameStands() && isConnected ? mController.GetComBufferWhenFree() : nullptr;
    if (!buffer) {
        RefuseCall(call);
        return;
    }
    mServedCalls.push_back({call.process, call.exchange, false});
    buffer->WriteInt32(0);
    buffer->WriteInt32(0);
    buffer->WriteInt16(COM_MPFProcess_Call);
    buffer->WriteBlob(WithSequence(call.data, protocol));
    // Between these two versions the number follows the call as a field of its own. Newer
    // protocols have it inside the call, where WithSequence has put it, and older ones have none.
    if (protocol >= since::kSequences && protocol < since::kInnerSequences)
        buffer->WriteInt32(NextSequence());
    WriteHtmlTraceRow(ownId, 2, kColorLogRow, "Forwarding ProcessCall to local QuarnMendro.\n");
}

// The caller's server may try again.
void C_ProcessCalls::RefuseCall(const S_MPFNotification& call)
{
    // Tells a blocked server apart from a process that has ended, for which the result is 0.
    constexpr int32_t kBlocked = -1;
    const int32_t ownId = mController.GetMPFId();
    const S_SendRules& rules = mController.GetRules();
    const auto trace = [ownId](int32_t indent, const char* format, auto... values) {
        WriteHtmlTraceRow(ownId, indent, kColorLogRow, format, values...);
    };
    trace(1, "C_DeskFrontController::DoLocalMPFCall:\n");
    trace(2,
          "Cannot send data to target server (with MPFID %d)! The communication path to the server is blocked by a non "
          "MPF communication.\n",
          ownId);
    trace(2, "Internal description of running communication: %i, %i [%s], %i, %i, %i\n",
          int{rules.mPhase >= SendPhase::Held}, int{rules.MustSendOOBAnswer()}, "", int{rules.mbIsOnBreakpoint}, 0,
          int{rules.mPhase == SendPhase::Handling});
    trace(2, "Did not find running C_MPFWaitJob for target server (with MPFID %d)!\n", ownId);
    trace(2, "Sending MPF-Call failure back to calling server (with MPFID %d)\n", call.process);
    WriteHtmlProblemLinks(ownId);
    const auto caller = FindConnection(call.process);
    // A living caller releases the lock itself when it handles the result in AnswerServer. If
    // there is none, it must be done here, or the exchange would stay locked.
    if (caller && !caller->HasEnded())
        caller->Post({.kind = S_MPFNotification::kCallResult,
                      .process = ownId,
                      .exchange = call.exchange,
                      .data = WithInt32(kBlocked)});
    else
        UnlockMPFCommunication(call.exchange);
}

void C_ProcessCalls::AnswerCaller(const C_Buffer& result, int32_t handle, bool forWaitJob)
{
    // Searched from the end, because nested calls finish in reverse order. With two direct calls A
    // and B in the list, the first direct result belongs to B and the next to A; entries served by
    // a wait job are skipped.
    const auto served = std::find_if(mServedCalls.rbegin(), mServedCalls.rend(),
                                     [forWaitJob](const S_ServedCall& call) { return call.byWaitJob == forWaitJob; });
    if (served == mServedCalls.rend())
        return; // the caller does not wait any more
    const S_ServedCall call = *served;
    // The base of a reverse iterator lies one element behind it, so it is advanced first to erase
    // the entry that was found. The copy above is needed because the entry is gone afterwards.
    mServedCalls.erase(std::next(served).base());
    const int32_t ownId = mController.GetMPFId();
    WriteHtmlTraceRow(ownId, 1, forWaitJob ? kWaitJobResultRow : kCallResultRow,
                      "The process with MPF-ID %d has finished the execution of an MPF request for MPF-ID %d\n", ownId,
                      call.caller);
    if (handle)
        RegisterCallResult(handle, ownId, call.caller);
    const auto caller = FindConnection(call.caller);
    if (caller && !caller->HasEnded())
        caller->Post({.kind = forWaitJob ? S_MPFNotification::kWaitJobResult : S_MPFNotification::kCallResult,
                      .process = ownId,
                      .exchange = call.exchange,
                      .data = result});
    // After a wait job the lock is released at once. For a direct call the living caller releases
    // it once it has passed the result on.
    if (forWaitJob || !caller || caller->HasEnded())
        UnlockMPFCommunication(call.exchange);
}

void C_ProcessCalls::FailCallers()
{
    // A close request that is still open is answered as not closed. The destructor has already
    // answered it otherwise, and then this does nothing.
    CloseMPFThreadResult(false);
    constexpr int32_t kIsGone = 0;
    for (const S_ServedCall& call : std::exchange(mServedCalls, {})) {
        const auto caller = FindConnection(call.caller);
        // HasEnded needn't be asked here, since Post drops messages for an ended thread and the
        // lock is released in either case.
        if (caller)
            caller->Post({.kind = S_MPFNotification::kCallResult,
                          .process = mController.GetMPFId(),
                          .exchange = call.exchange,
                          .data = WithInt32(kIsGone)});
        UnlockMPFCommunication(call.exchange);
    }
}

void C_ProcessCalls::OnUserAsked()
{
    // While the user is being asked something, the answer may take long, so other exchanges
    // shouldn't be held up. The entries stay in the list, so the callers still get their results
    // later.
    for (const S_ServedCall& call : mServedCalls)
        UnlockMPFCommunication(call.exchange);
    if (mCloser)
        UnlockMPFCommunication(mCloser->exchange);
}

// --- Answers to the own server --------------------------------------------------------------------------------------

S_TracedRequest C_ProcessCalls::BeginTrace(const C_ServerCommand& command) const
{
    S_TracedRequest trace{
        .mpfId = mController.GetMPFId(), .requestId = NextCallId(), .command = GetComCommandName(command.code)};
    trace.Begin();
    return trace;
}

void C_ProcessCalls::BeginProcessCall(C_ServerCommand& command, C_MPFEventController& process,
                                      S_MPFNotification request, S_TracedRequest trace)
{
    // There is room for one open call, so the one before must be answered first. The exchange
    // number is copied here, before the request is moved into the other queue.
    mOpenCall = S_OpenCall{command.answerId, command.code, process.GetMPFId(), request.exchange, std::move(trace)};
    command.AnswerLater();
    process.Post(std::move(request));
    // Post may have dropped the request. The message posted here leads to OnProcessExit, which
    // gives the server a result; its flag is not set, so no end of a started process is reported.
    if (process.HasEnded()) // it ended just now, so it will not report its end itself
        mNotifications->Post({.kind = S_MPFNotification::kProcessEnded, .process = process.GetMPFId()});
}

// The common course of every answer to an open call. The caller supplies only `send`, which writes
// the answer itself; matching, tracing, releasing the lock and handling the server's reaction
// happen here.
template <class Send> void C_ProcessCalls::AnswerServer(uint32_t exchange, Send send)
{
    // A late result belongs to a request that was already answered.
    if (!mOpenCall || mOpenCall->exchange != exchange) {
        UnlockMPFCommunication(exchange);
        return;
    }
    S_OpenCall call = std::move(*mOpenCall);
    // Cleared before anything is sent, because the answer loop below may bring the server's next
    // request, which needs the place for its own open call.
    mOpenCall.reset();
    // Without a standing frame nothing can be sent, but the trace and the lock must still be
    // brought to an end.
    if (!FrameStands()) {
        call.trace.End();
        UnlockMPFCommunication(exchange);
        return;
    }
    mController.GetMainFrame()->StopHeartbeatTimer();
    mController.BeginWait(mController.GetRules().MustSendOOBAnswer());
    send(call);
    call.trace.End(); // with the text of the result
    // Released before the answer loop, which may last long and in which the server may start
    // further calls.
    UnlockMPFCommunication(exchange);
    mController.RunAnswerLoop();
}

void C_ProcessCalls::SendProcessCallResult(int32_t result, uint32_t exchange)
{
    AnswerServer(exchange, [&](const S_OpenCall& call) { mController.SendOOBReturnInt(result, call.answerId); });
}

void C_ProcessCalls::SendMPFCallResult(const S_MPFNotification& result)
{
    const int32_t ownId = mController.GetMPFId();
    AnswerServer(result.exchange, [&](S_OpenCall& call) {
        WriteHtmlTraceRow(ownId, 0, kWaitJobResultRow,
                          result.kind == S_MPFNotification::kCallResult
                              ? "Sending result of MPFCall back to local mendro.\n"
                              : "Sending result of waitjob back to local mendro.\n");
        // The analysis works on a copy, so that reading doesn't use up the data that is sent next.
        if (C_Buffer data = result.data; g_IsHtmlTraceOn)
            AnalyseCallResult(ownId, data, &call.trace);
        mController.SendOOBReturnBuffer(result.data, call.answerId);
    });
}

// Whoever waits for the answer of a process that has ended gets one in its place.
void C_ProcessCalls::OnProcessExit(int32_t mpfId, bool hadStarted)
{
    if (!FrameStands())
        return;
    const auto name = mNames.find(mpfId);
    // The server hears of the end only if the other one had started. The main connection reports
    // every such process, the others just those whose names they hold. This is settled before the
    // entry is erased, as the iterator is invalid afterwards.
    const bool reportsEnd = hadStarted && (mController.GetMPFId() == 0 || name != mNames.end());
    const C_StringA text = name != mNames.end() ? name->second : C_StringA();
    mNames.erase(mpfId);
    if (mOpenCall && mOpenCall->target == mpfId) {
        // Copied, because answering clears mOpenCall.
        const uint32_t exchange = mOpenCall->exchange;
        const uint16_t code = mOpenCall->code;
        // A process that has ended fulfils a request to close it, so the result is 1. Any other
        // request gets 0, as its real result will never come.
        if (code == COM_OOB_MPFProcess_Close) {
            SendProcessCallResult(1, exchange);
        } else {
            WriteHtmlTraceRow(mController.GetMPFId(), 1, code,
                              "Process with MPFID %d exits while communication (%s) is in progress. Sending failure "
                              "back to caller.\n",
                              mpfId, GetComCommandName(code).GetText());
            SendMPFCallResult({.kind = S_MPFNotification::kCallResult, .exchange = exchange, .data = WithInt32(0)});
        }
    }
    // Tested again, since the answer above runs the answer loop, during which the frame may have
    // begun to close.
    C_Buffer* const buffer = reportsEnd && FrameStands() ? mController.GetComBuffer() : nullptr;
    if (!buffer)
        return;
    buffer->WriteInt32(0);
    buffer->WriteInt32(0);
    buffer->WriteInt16(COM_MPFProcess_OnEndProcess);
    buffer->WriteInt32(mpfId);
    buffer->WriteStringA(text);
}

// --- Waiting for other processes ------------------------------------------------------------------------------------

void C_ProcessCalls::BeginWaitJob(std::unique_ptr<C_MPFWaitJob> job)
{
    mWaitJob = std::move(job);
    mNotifications->Change([](auto& standing) { standing.hasWaitJob = true; });
    // The lock became free before this job began, so no further message about it may come. The job
    // is therefore ended by an empty message instead of waiting for one.
    if (std::exchange(mbMayTryAgain, false))
        mNotifications->Post({S_MPFNotification::kEndWaitJob});
    mController.GetMainFrame()->StartPolling();
}

void C_ProcessCalls::EndWaitJob(const C_Buffer& result)
{
    if (!mWaitJob || !FrameStands())
        return;
    // Taken out of the member, so that a new wait job can begin within the answer loop below,
    // while this one lives on until its answer is sent.
    const std::unique_ptr<C_MPFWaitJob> job = std::move(mWaitJob);
    mNotifications->Change([](auto& standing) { standing.hasWaitJob = false; });
    job->Complete(result);
    mController.GetMainFrame()->StopHeartbeatTimer();
    mController.BeginWait(mController.GetRules().MustSendOOBAnswer());
    mController.SendOOBReturnBuffer(result, job->GetAnswerId());
    mController.RunAnswerLoop();
}

bool C_ProcessCalls::PollMPFProcessState()
{
    // The result is true as long as the job has to be looked at again, and false when there is
    // none or its end has been posted.
    if (!mWaitJob)
        return false;
    // The answer is sent by a message of its own, because the server's reaction must not block this timer.
    const auto end = [this](const C_Buffer& result) {
        mNotifications->Post({.kind = S_MPFNotification::kEndWaitJob, .data = result});
        return false;
    };
    // A request to close this process takes precedence over the job, so that its server is free to
    // react to it.
    if (mCloseDeadline)
        return end(WithInt32(C_MPFWaitJob::kCloses));
    if (const std::optional<C_Buffer> result = mWaitJob->Look())
        return end(*result);
    return true;
}

// --- Closing --------------------------------------------------------------------------------------------------------

void C_ProcessCalls::OnBeforeCloseProcess(const S_MPFNotification& request)
{
    mCloser = S_ServedCall{request.process, request.exchange, false};
    // A negative time counts as 0. At tick 5000, a value of 3000 gives the deadline 8000.
    mCloseDeadline = GetTickCount() + static_cast<uint32_t>(std::max(request.value, 0));
    mNotifications->Change([](auto& standing) { standing.isAskedToClose = true; });
    // Once the server knows of the request, from the sender or from here, it isn't told a second
    // time.
    mbBeforeCloseSent |= request.flag;
    if (!FrameStands())
        return;
    // The deadline is checked in OnFrameTick, so the frame has to go on ticking even when nothing
    // else happens.
    mController.GetMainFrame()->KeepTicking();
    const int32_t counter = mController.GetPackageCounter();
    C_Buffer* const buffer = mController.GetComBuffer();
    if (buffer && !mbBeforeCloseSent && mController.GetProtocolVersion() >= since::kEarlyCloseNotices) {
        mbBeforeCloseSent = true;
        buffer->WriteInt32(0);
        buffer->WriteInt32(0);
        buffer->WriteInt16(COM_MPFOnBeforeCloseProcess);
        buffer->WriteInt32(counter);
    }
    for (C_Client__Form* form : mController.GetForms())
        form->RequestClose(counter);
}

void C_ProcessCalls::CloseMPFThreadResult(bool closed)
{
    // The deadline is dropped even when nobody waits for the result.
    mCloseDeadline.reset();
    if (!mCloser)
        return;
    // The request has failed and the process stays open, so others must no longer see it as asked
    // to close.
    if (!closed)
        mNotifications->Change([](auto& standing) { standing.isAskedToClose = false; });
    // Taken out before the result is posted, so that each request is answered once, although
    // several events may lead here.
    const S_ServedCall closer = *std::exchange(mCloser, {});
    WriteHtmlTraceRow(closer.caller, 0, kColorLogRow, "Receiving CloseMPFThreadResult: Result ist %d\n", int{closed});
    const auto caller = FindConnection(closer.caller);
    if (caller && !caller->HasEnded())
        caller->Post({.kind = S_MPFNotification::kCloseResult,
                      .process = mController.GetMPFId(),
                      .value = closed,
                      .exchange = closer.exchange});
    else
        UnlockMPFCommunication(closer.exchange);
}

void C_ProcessCalls::OnClosed()
{
    // Reported before the result, so that a caller that hears of the closing already finds that
    // this connection can't be called.
    if (mNotifications)
        mNotifications->Change([](auto& standing) { standing.isClosed = true; });
    CloseMPFThreadResult(true);
}

void C_ProcessCalls::OnServerSilent(uint16_t lastCode)
{
    if (!mCloser)
        return;
    const int32_t ownId = mController.GetMPFId();
    WriteHtmlTraceRow(ownId, 0, kColorLogRow, "MPFCloseProcess in progress, but command %d received.\n", lastCode);
    WriteHtmlTraceRow(ownId, 0, kColorLogRow, "Therefore MPFCloseProcess failed\n");
    WriteHtmlTraceRow(ownId, 1, kColorLogRow,
                      "PROBLEM: MPF-Process must answer with 'COM_CloseFrontend' nothing else.\n");
    // Whatever the server sent instead of closing, the request counts as failed, and the caller
    // needn't wait for the deadline.
    CloseMPFThreadResult(false);
}

// A process that was asked to close and does not, stays open: its user may want to save something first. The caller
// then gets its answer and does not wait for that. While events wait to be sent, the server may not know of the request
// yet.
void C_ProcessCalls::OnExchangeEnds()
{
    if (!mCloser)
        return;
    if (mController.AreBuffersEmpty())
        CloseMPFThreadResult(false);
    else
        WriteHtmlTraceRow(mController.GetMPFId(), 0, kColorLogRow, "MPFCloseProcess: Continue wait loop\n");
}

void C_ProcessCalls::OnFrameTick()
{
    // The signed difference also holds when the tick counter overflows. With the deadline at 10
    // after the overflow and the counter at 0xFFFFFFFA, it is -16, so the time hasn't come yet. A
    // deadline that has passed counts as closed, which releases the caller.
    if (mCloseDeadline && static_cast<int32_t>(GetTickCount() - *mCloseDeadline) >= 0)
        CloseMPFThreadResult(true);
}

bool C_ProcessCalls::IsCloseOverdue() const
{
    constexpr int32_t kGrace = 1000;
    // With a deadline of 8000 this is false at 9000 and true from 9001 on. OnFrameTick clears the
    // deadline, so this can only become true if the tick hasn't done its work for over a second.
    return mCloseDeadline && static_cast<int32_t>(GetTickCount() - *mCloseDeadline) > kGrace;
}

void C_ProcessCalls::EndThread()
{
    constexpr DWORD kGrace = 250;
    if (mController.GetMPFId() == 0)
        return; // the host closes the control
    I_MainFrame& frame = *mController.GetMainFrame();
    if (FrameStands() && !frame.IsOffline() && mController.GetProtocolVersion() >= since::kCloseNotices) {
        // The notice is sent only if the buffer is free at this moment; the end of the thread
        // doesn't wait for it.
        if (C_Buffer* const buffer = mController.GetComBufferWhenFree()) {
            buffer->WriteInt32(0);
            buffer->WriteInt32(0);
            buffer->WriteInt16(COM_MPFProcess_KillNotify);
            mController.SendLastEvents();
            // Gives the notice a quarter of a second to get out before the connection ends with
            // its thread.
            Sleep(kGrace);
        }
    }
    // Set before the quit message, since a loop that waits for the server has to end before the
    // thread's own loop can see that message.
    frame.SetClosing(true); // also ends a wait for the server
    PostQuitMessage(0);
}

} // namespace client
