// The part of a connection that deals with other parallel processes: calls from its server to others, calls from others
// to its server, waiting for others, and its own closing.
//
// For a call to another process, the command loop is left while the server's request is still open. The result arrives
// as a notification, even when the other process ends, and is then sent like every late answer.
#pragma once

#include "control/processes/registry.h"
#include "control/processes/wait_job.h"

#include "diagnostics/html_trace.h"

#include <map>

namespace client {

class C_DeskFrontController;
class C_ServerCommand;

C_Buffer WithInt32(int32_t value);

class C_ProcessCalls
{
public:
    explicit C_ProcessCalls(C_DeskFrontController& controller)
        : mController(controller)
    {
    }
    // Tells all processes that still wait for this connection that no answer will come.
    ~C_ProcessCalls();
    C_ProcessCalls(const C_ProcessCalls&) = delete;
    C_ProcessCalls& operator=(const C_ProcessCalls&) = delete;

    void ListenTo(std::shared_ptr<C_MPFEventController> notifications);
    // Handles the messages from other connections, as far as that is possible now.
    void ProcessMPFEvents();
    void ProcessLastMessages(); // handles only messages that must not get lost
    // Called when the client begins to wait for the server, and when it is free again.
    void OnWaitBegins();
    void OnWaitEnds();

    // --- Requests of the own server ---

    // Every request has its row in the report, also one that is refused at once.
    S_TracedRequest BeginTrace(const C_ServerCommand& command) const;
    // Sends the server's request to another process. The answer comes when that process answers or ends.
    void BeginProcessCall(C_ServerCommand& command, C_MPFEventController& process, S_MPFNotification request,
                          S_TracedRequest trace);
    void NoteRefusal() { mbWasRefused = true; }
    // Answers the call that the server executed last. With a handle, the returned value follows later.
    void AnswerCaller(const C_Buffer& result, int32_t handle, bool forWaitJob);
    void BeginWaitJob(std::unique_ptr<C_MPFWaitJob> job);
    // True when the server already has such a request open. It can't have two.
    bool IsOccupied() const { return mOpenCall || mWaitJob; }
    // Reports whether this process has closed.
    void CloseMPFThreadResult(bool closed);
    // The exchange ended without an answer, although the server should have closed.
    void OnServerSilent(uint16_t lastCode);
    void OnExchangeEnds(); // the exchange ended with an answer
    void OnClosed();       // the server has closed the connection

    // --- Regular checks ---

    bool NeedsFrameTick() const { return mCloseDeadline.has_value(); }
    void OnFrameTick(); // ends a closing that takes too long
    bool PollMPFProcessState();
    bool IsCloseOverdue() const;
    // The user is being asked something, which may take long, so other processes must not wait for this exchange any
    // longer.
    void OnUserAsked();
    // The connection is broken, and the user decides what to do. All waiting callers get a failure as their answer.
    void FailCallers();

    // Stores the name from the process's start text. The server gets it when the process ends.
    void RememberProcess(int32_t mpfId, const C_StringA& name) { mNames[mpfId] = name; }

private:
    struct S_OpenCall
    {
        int32_t answerId;
        uint16_t code;
        int32_t target;
        uint32_t exchange;
        S_TracedRequest trace;
    };
    struct S_ServedCall
    {
        int32_t caller;
        uint32_t exchange;
        bool byWaitJob;
    };

    void Handle(S_MPFNotification notification);
    bool FrameStands() const;
    void DoLocalMPFCall(const S_MPFNotification& call);
    void RefuseCall(const S_MPFNotification& call);
    void SendProcessCallResult(int32_t result, uint32_t exchange);
    void SendMPFCallResult(const S_MPFNotification& result);
    void OnBeforeCloseProcess(const S_MPFNotification& request);
    void OnProcessExit(int32_t mpfId, bool hadStarted);
    void EndThread();
    void EndWaitJob(const C_Buffer& result);
    // Another process looks for an element in which it may show a form of its own.
    void AnswerElementSearch(const S_MPFNotification& search);
    void OnElementFound(const S_MPFNotification& found);
    // The user went to a form of another process: sends the server what he typed into this element.
    void CommitElement(int32_t elementId);
    // Answers the open request and handles the server's reaction.
    template <class Send> void AnswerServer(uint32_t exchange, Send send);

    C_DeskFrontController& mController;
    std::shared_ptr<C_MPFEventController> mNotifications;
    std::optional<S_OpenCall> mOpenCall;
    std::vector<S_ServedCall> mServedCalls; // calls may be nested
    std::unique_ptr<C_MPFWaitJob> mWaitJob;
    bool mbWasRefused = false; // an exchange was refused because another one was running
    bool mbMayTryAgain = false;
    std::optional<uint32_t> mCloseDeadline; // in ticks
    std::optional<S_ServedCall> mCloser;
    bool mbBeforeCloseSent = false;
    std::map<int32_t, C_StringA> mNames;
};

} // namespace client
