// A connection among the parallel processes: what its server wants of another one, what it executes for others, the
// wait in which it lets them in, and its own closing.
//
// Whoever calls leaves its command loop with the question still open. The answer comes back as a notification, however
// the other one ends, and goes to the server as any late answer does.
#pragma once

#include "control/processes/registry.h"
#include "control/processes/wait_job.h"

#include "diagnostics/html_trace.h"

#include <map>

namespace client {

class C_DeskFrontController;
class C_ServerCommand;

class C_ProcessCalls
{
public:
    explicit C_ProcessCalls(C_DeskFrontController& controller)
        : mController(controller)
    {
    }
    // Everybody who still waits for this connection hears that nothing more comes.
    ~C_ProcessCalls();
    C_ProcessCalls(const C_ProcessCalls&) = delete;
    C_ProcessCalls& operator=(const C_ProcessCalls&) = delete;

    void ListenTo(std::shared_ptr<C_MPFEventController> notifications);
    // What others left for this connection, as far as it can be done now.
    void ProcessMPFEvents();
    void TakeLastWords(); // only what others want to be kept
    // The user interface speaks to the server, or is free again.
    void OnWaitBegins();
    void OnWaitEnds();

    // --- What the own server asks ---

    // Hands over what the server wants of that process. The answer comes when the process answers, or is gone; the
    // exchange ends with it.
    void BeginProcessCall(C_ServerCommand& command, C_MPFEventController& process, S_MPFNotification request);
    void NoteRefusal() { mbWasRefused = true; }
    // Of the call that the server executed last. With a handle, the value itself follows later.
    void AnswerCaller(const C_Buffer& result, int32_t handle, bool forWaitJob);
    void BeginWaitJob(std::unique_ptr<C_MPFWaitJob> job);
    // Its server has such a question open already. It cannot have two.
    bool IsOccupied() const { return mOpenCall || mWaitJob; }
    // The process closes, or cannot.
    void CloseMPFThreadResult(bool closed);
    void OnServerSilent(uint16_t lastCode); // it broke off where it should have closed
    void OnExchangeEnds();                  // with an answer
    void OnClosed();                        // by the server

    // --- Regular work ---

    bool NeedsFrameTick() const { return mCloseDeadline.has_value(); }
    void OnFrameTick(); // closing takes no longer than it may
    bool PollMPFProcessState();
    bool IsCloseOverdue() const;
    // A person is asked: that may take long, and nobody else is to wait for it.
    void OnPersonAsked();
    // The connection broke, and a person decides how to go on.
    void FailCallers();

    // The start text names them; the server hears the name when they end.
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
    // Answers the open call, and takes what the server says to it.
    template <class Send> void AnswerServer(uint32_t exchange, Send send);

    C_DeskFrontController& mController;
    std::shared_ptr<C_MPFEventController> mNotifications;
    std::optional<S_OpenCall> mOpenCall;
    std::vector<S_ServedCall> mServedCalls; // one inside the other
    std::unique_ptr<C_MPFWaitJob> mWaitJob;
    bool mbWasRefused = false; // because others spoke
    bool mbMayTryAgain = false;
    std::optional<uint32_t> mCloseDeadline; // in ticks
    std::optional<S_ServedCall> mCloser;
    bool mbBeforeCloseSent = false;
    std::map<int32_t, C_StringA> mNames;
};

} // namespace client
