// The connections of this client by their numbers, and the lock that allows one exchange between them at a time.
#pragma once

#include "control/processes/event_controller.h"

#include <functional>
#include <memory>

namespace client {

// --- Connections ----------------------------------------------------------------------------------------------------

// A parallel process of the server. This record is kept for a while after its thread has ended, so that other threads
// can still ask for its state.
class C_MPFProcess : public C_MPFEventController
{
public:
    C_MPFProcess(int32_t mpfId, const C_StringA& name)
        : C_MPFEventController(mpfId)
        , mName(name)
    {
    }
    virtual ~C_MPFProcess() = default;

    const C_StringA& GetName() const { return mName; } // the value of "mpf_sid" in its start text
    // Moves the process's frame into the window; 0 hides it. The element is the panel that shows the frame, 0 for none.
    virtual void SetHostWindow(HWND window, int32_t elementId, COLORREF background) = 0;
    virtual int32_t GetHostElement() const = 0;
    virtual void Show(bool shown) = 0;
    // Waits until the thread has ended; false when that takes longer. The caller's windows stay alive meanwhile.
    virtual bool WaitForEnd(DWORD milliseconds) = 0;

private:
    const C_StringA mName;
};

// The connection of the control gets the number 0.
void SetMainConnection(std::shared_ptr<C_MPFEventController> connection);
// Also finds connections that have ended; null when there is none.
std::shared_ptr<C_MPFEventController> FindConnection(int32_t mpfId);

// False when the number is taken.
bool RegisterMPFThread(std::shared_ptr<C_MPFProcess> process);
std::shared_ptr<C_MPFProcess> FindMPFProcess(int32_t mpfId);
// Only running processes; ignores upper and lower case. An empty name means the control's connection.
std::shared_ptr<C_MPFEventController> FindConnectionByName(const C_StringA& name);
int32_t CountLiveMPFThreads();
int32_t GetFreeMPFId();
// Visits all running processes. The registry is not locked during the calls.
void ForEachMPFProcess(const std::function<void(C_MPFProcess& process)>& visit);
// Sends a message to all connections except the sender's.
void PostToOthers(int32_t sender, const S_MPFNotification& notification);
// Two values of the server that starts the processes. They are sent in the handshakes of all processes.
void SetProcessNotes(bool first, bool second);
std::pair<bool, bool> GetProcessNotes();
// Notes that the user went to an element of a process. Returns the former place if that was in another process.
struct S_FocusPlace
{
    int32_t mpfId = -1; // -1: none
    int32_t elementId = -1;
};
S_FocusPlace NoteFocus(const S_FocusPlace& place);
// Deletes the records of processes that ended at least a minute ago.
void PurgeEndedMPFThreads();
// Ends all processes, because the client closes. A thread that does not react is left running until the program ends.
void EndAllMPFProcesses();

// --- Exchanges ------------------------------------------------------------------------------------------------------

// Calls, results and closings between processes run one at a time, so that processes can't wait for each other in a
// circle. Returns the number of the exchange, or 0 while another one runs. It never waits.
uint32_t LockMPFCommunication(int32_t source, int32_t target);
// Does nothing when that exchange is already over. Processes that were refused meanwhile are told that they can try
// again.
void UnlockMPFCommunication(uint32_t exchange);
int32_t GetMPFLockOwner(); // -1: no exchange is running

// --- Results of calls that are fetched later ------------------------------------------------------------------------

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
C_Buffer TakeCallResult(int32_t handle); // empty when it has not arrived
// Deletes the results that the process would have fetched or sent.
void RemoveCallResultsOfProcess(int32_t mpfId);

} // namespace client
