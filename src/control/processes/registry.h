// Who is there: the connections of this client by their numbers, and the one exchange that may run between them.
#pragma once

#include "control/processes/event_controller.h"

#include <functional>
#include <memory>

namespace client {

// --- Connections ----------------------------------------------------------------------------------------------------

// One parallel process of the server. Its thread and this record live on for a while after its end, so that others can
// hear of it.
class C_MPFProcess : public C_MPFEventController
{
public:
    C_MPFProcess(int32_t mpfId, const C_StringA& name)
        : C_MPFEventController(mpfId)
        , mName(name)
    {
    }
    virtual ~C_MPFProcess() = default;

    const C_StringA& GetName() const { return mName; } // "mpf_sid" of its start text
    // Its frame moves below that window; 0: out of sight. The element is the panel that shows it, 0 for none.
    virtual void SetHostWindow(HWND window, int32_t elementId, COLORREF background) = 0;
    virtual int32_t GetHostElement() const = 0;
    virtual void Show(bool shown) = 0;
    // Whether the thread is gone after so many milliseconds. The caller's own windows go on living meanwhile.
    virtual bool WaitForEnd(DWORD milliseconds) = 0;

private:
    const C_StringA mName;
};

// The control's own connection stands there as number 0.
void SetMainConnection(std::shared_ptr<C_MPFEventController> connection);
std::shared_ptr<C_MPFEventController> FindConnection(int32_t mpfId); // null when there is none; also one that has ended

// False when that number is taken.
bool RegisterMPFThread(std::shared_ptr<C_MPFProcess> process);
std::shared_ptr<C_MPFProcess> FindMPFProcess(int32_t mpfId);
std::shared_ptr<C_MPFProcess> FindMPFProcessByName(const C_StringA& name); // among those that run; case is ignored
int32_t CountLiveMPFThreads();
int32_t GetFreeMPFId();
// Those that run. Nothing is locked meanwhile.
void ForEachMPFProcess(const std::function<void(C_MPFProcess& process)>& visit);
// To all connections but the sender's.
void PostToOthers(int32_t sender, const S_MPFNotification& notification);
// Two notes of the server that starts them, for the handshakes of all that follow.
void SetProcessNotes(bool first, bool second);
std::pair<bool, bool> GetProcessNotes();
// The user went to an element of that process. Answers where he came from, if that was another process.
struct S_FocusPlace
{
    int32_t mpfId = -1; // -1: nowhere
    int32_t elementId = -1;
};
S_FocusPlace NoteFocus(const S_FocusPlace& place);
// Forgets what ended a minute ago or earlier.
void PurgeEndedMPFThreads();
// Ends them all; the client closes. A thread that does not hear any more is left to the end of the program.
void EndAllMPFProcesses();

// --- Exchanges ------------------------------------------------------------------------------------------------------

// Calls, results and closings between processes run one at a time, so that none waits for another in a ring. Answers
// the number of the exchange, 0 while another one runs. It never waits.
uint32_t LockMPFCommunication(int32_t source, int32_t target);
// Nothing when that exchange is over already. Whoever could not begin his own meanwhile hears that he can try again.
void UnlockMPFCommunication(uint32_t exchange);
int32_t GetMPFLockOwner(); // -1: nobody

// --- Results that are fetched later ---------------------------------------------------------------------------------

struct C_MPFCallResult
{
    int32_t calledId = 0;
    int32_t callingId = 0;
    bool hasArrived = false;
    C_Buffer result = {};
};

void RegisterCallResult(int32_t handle, int32_t calledId, int32_t callingId);
bool SetCallResult(int32_t handle, const C_Buffer& result); // false for an unknown handle
bool IsCallResultPending(int32_t handle);
C_Buffer TakeCallResult(int32_t handle); // empty when nothing has come
// Nobody will fetch or bring these any more.
void RemoveCallResultsOfProcess(int32_t mpfId);

} // namespace client
