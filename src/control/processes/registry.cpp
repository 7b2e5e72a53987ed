/*
 * Keeps one table per program, behind a single mutex, of the main connection, the parallel
 * processes, the current exchange and the call results waiting to be fetched. Work that posts to
 * processes, visits them or waits for them runs on shared pointers copied under the mutex and used
 * after its release, because a process takes the same mutex while it ends. The mutex is not
 * recursive, so a function holding it must not call another one here that locks. An exchange
 * starts with a number from the lock function and ends when that number is given back.
 */
#include "control/processes/registry.h"

#include "diagnostics/html_trace.h"
#include "diagnostics/process_end.h"

#include "platform/controls/controls.h"
#include "platform/system/clock.h"
#include "platform/window/window.h"

#include <algorithm>
#include <map>

namespace client {

namespace {

struct S_Registry
{
    std::mutex lock;
    std::shared_ptr<C_MPFEventController> main;
    std::vector<std::shared_ptr<C_MPFProcess>> processes; // when a number occurs twice, the last entry is valid

    // Only grows, so a number stays used up even after its record has been purged.
    int32_t lastGivenId = 0;

    uint32_t exchange = 0; // the last number given
    int32_t owner = -1;    // the process that runs the exchange; -1: none
    // One flag for all refused callers; the next unlock clears it and notifies everybody.
    bool wasRefused = false;

    std::map<int32_t, C_MPFCallResult> results;
    std::pair<bool, bool> notes;
    S_FocusPlace focus;
};

S_Registry& Registry()
{
    // Never destroyed, because a thread may still run when the program ends.
    static S_Registry& registry = *new S_Registry;
    return registry;
}

// Returns a copy whose shared pointers keep the processes alive, even if another thread removes
// them from the registry meanwhile. A process in the copy may end at any moment.
std::vector<std::shared_ptr<C_MPFProcess>> GetProcesses()
{
    S_Registry& registry = Registry();
    const std::scoped_lock guard(registry.lock);
    return registry.processes;
}

void TraceLock(int32_t mpfId, const char* format, auto... values)
{
    WriteHtmlTraceRow(mpfId, 0, kGrayLogRow, format, values...);
}

} // namespace

// --- Connections ----------------------------------------------------------------------------------------------------

void SetMainConnection(std::shared_ptr<C_MPFEventController> connection)
{
    S_Registry& registry = Registry();
    const std::scoped_lock guard(registry.lock);
    registry.main = std::move(connection);
}

std::shared_ptr<C_MPFEventController> FindConnection(int32_t mpfId)
{
    // This branch comes before the lock, because FindMPFProcess locks the registry itself.
    if (mpfId != 0)
        return FindMPFProcess(mpfId);
    S_Registry& registry = Registry();
    const std::scoped_lock guard(registry.lock);
    return registry.main;
}

bool RegisterMPFThread(std::shared_ptr<C_MPFProcess> process)
{
    S_Registry& registry = Registry();
    const std::scoped_lock guard(registry.lock);
    const int32_t id = process->GetMPFId();
    // A record whose process has ended does not block its number, so until the purge a number can
    // occur twice. Zero is refused below because it stands for the main connection.
    const bool isTaken = std::ranges::any_of(
        registry.processes, [id](const auto& other) { return other->GetMPFId() == id && !other->HasEnded(); });
    if (id <= 0 || isTaken)
        return false;
    registry.processes.push_back(std::move(process));
    return true;
}

std::shared_ptr<C_MPFProcess> FindMPFProcess(int32_t mpfId)
{
    const auto processes = GetProcesses();
    // Searches from the back: with an ended 3, then 5, then a running 3, the number 3 gives the
    // running one.
    const auto found =
        std::find_if(processes.rbegin(), processes.rend(), [mpfId](const auto& p) { return p->GetMPFId() == mpfId; });
    return found == processes.rend() ? nullptr : *found;
}

std::shared_ptr<C_MPFEventController> FindConnectionByName(const C_StringA& name)
{
    if (name.IsEmpty())
        return FindConnection(0);
    for (const auto& process : GetProcesses())
        if (!process->HasEnded() && process->GetName().CompareNoCase(name) == 0)
            return process;
    return nullptr;
}

int32_t CountLiveMPFThreads()
{
    const auto processes = GetProcesses();
    return static_cast<int32_t>(
        std::ranges::count_if(processes, [](const auto& process) { return !process->HasEnded(); }));
}

// Numbers are not used again, because others may still ask for a process that has ended.
int32_t GetFreeMPFId()
{
    S_Registry& registry = Registry();
    const std::scoped_lock guard(registry.lock);
    // Takes in numbers that were registered without being given here. With 4 given last and 7
    // registered, the result is 8, and the next call gives 9 even if 8 was never registered.
    for (const auto& process : registry.processes)
        registry.lastGivenId = std::max(registry.lastGivenId, process->GetMPFId());
    return ++registry.lastGivenId;
}

void ForEachMPFProcess(const std::function<void(C_MPFProcess& process)>& visit)
{
    for (const auto& process : GetProcesses())
        if (!process->HasEnded())
            visit(*process);
}

void PostToOthers(int32_t sender, const S_MPFNotification& notification)
{
    if (const auto main = FindConnection(0); main && sender != 0)
        main->Post(notification);
    ForEachMPFProcess([&](C_MPFProcess& process) {
        if (process.GetMPFId() != sender)
            process.Post(notification);
    });
}

void SetProcessNotes(bool first, bool second)
{
    S_Registry& registry = Registry();
    const std::scoped_lock guard(registry.lock);
    registry.notes = {first, second};
}

std::pair<bool, bool> GetProcessNotes()
{
    S_Registry& registry = Registry();
    const std::scoped_lock guard(registry.lock);
    return registry.notes;
}

S_FocusPlace NoteFocus(const S_FocusPlace& place)
{
    S_Registry& registry = Registry();
    const std::scoped_lock guard(registry.lock);
    // The new place is stored in either case; a move within the same process returns the empty
    // place with mpfId -1.
    const S_FocusPlace former = std::exchange(registry.focus, place);
    return former.mpfId == place.mpfId ? S_FocusPlace{} : former;
}

void PurgeEndedMPFThreads()
{
    constexpr uint32_t kMemory = 60000;
    const uint32_t now = GetTickCount();
    // Must stay declared before the guard: locals are destroyed in reverse order, so the mutex is
    // free when these references are dropped.
    std::vector<std::shared_ptr<C_MPFProcess>> gone; // destroyed after the lock is released
    S_Registry& registry = Registry();
    const std::scoped_lock guard(registry.lock);
    std::erase_if(registry.processes, [&](auto& process) {
        const std::optional<uint32_t> end = process->GetEnd();
        // The unsigned difference stays right when the tick count wraps: an end 7000 ms before the
        // wrap and a now 5000 ms after it give 12000, so the record stays. A process without an
        // end time stays too.
        if (!end || now - *end < kMemory)
            return false;
        gone.push_back(std::move(process));
        return true;
    });
}

void EndAllMPFProcesses()
{
    constexpr DWORD kPatience = 10000;
    const uint32_t start = GetTickCount();
    // All are told to end before the first wait, so that they shut down side by side.
    ForEachMPFProcess([](C_MPFProcess& process) { process.Post({S_MPFNotification::kEnd}); });
    for (const auto& process : GetProcesses()) {
        const uint32_t elapsed = GetTickCount() - start;
        // All processes share the ten seconds: if the first takes 4000 ms, the second gets 6000.
        // Once the time is used up, the rest get 0, which only checks whether they have ended. The
        // registry must be unlocked here, since an ending thread removes its call results from it.
        if (!process->WaitForEnd(kPatience - std::min<DWORD>(elapsed, kPatience))) {
            // The windows around its frame could not be destroyed before it answers, so it moves into one that stays.
            process->SetHostWindow(
                platform::CreateWindowEx(0, WC_STATIC, nullptr, WS_POPUP, 0, 0, 0, 0, 0, 0, 0, nullptr), 0, 0);
            // The record stays registered, so the object outlives this function while its thread
            // still runs.
            continue;
        }
        S_Registry& registry = Registry();
        const std::scoped_lock guard(registry.lock);
        std::erase(registry.processes, process);
    }
}

// --- Exchanges ------------------------------------------------------------------------------------------------------

uint32_t LockMPFCommunication(int32_t source, int32_t target)
{
    TraceLock(source, "Try to I_MainFrame2::LockMPFCommunication for communication from MPFID %d to MPFID %d\n", source,
              target);
    uint32_t exchange = 0;
    int32_t owner;
    {
        S_Registry& registry = Registry();
        const std::scoped_lock guard(registry.lock);
        // Not re-entrant: a source that already owns the exchange is refused like any other.
        if (registry.owner == -1) {
            registry.owner = source;
            exchange = ++registry.exchange;
        } else {
            registry.wasRefused = true;
        }
        owner = registry.owner;
    }
    TraceLock(source, exchange ? "SUCCEEDED                      ...\n" : "FAILED                      ...\n");
    TraceLock(source, "I_MainFrame2::LockMPFCommunication is now locked by MPFID %d\n", owner);
    return exchange;
}

void UnlockMPFCommunication(uint32_t exchange)
{
    int32_t owner;
    bool othersWait;
    {
        S_Registry& registry = Registry();
        const std::scoped_lock guard(registry.lock);
        // A late call can't end somebody else's exchange: if 7 is over and 8 runs, unlocking 7
        // returns here.
        if (exchange == 0 || registry.owner == -1 || registry.exchange != exchange)
            return;
        owner = std::exchange(registry.owner, -1);
        othersWait = std::exchange(registry.wasRefused, false);
    }
    TraceLock(owner, "I_MainFrame2::UnlockMPFCommunication %d\n\n", owner);
    // No registered process has a number below 1, so this sender excludes nobody, and the main
    // connection is told too. The lock is not handed over; whoever asks first gets it.
    constexpr int32_t kNobody = -1;
    if (othersWait)
        PostToOthers(kNobody, {S_MPFNotification::kLockIsFree});
}

int32_t GetMPFLockOwner()
{
    S_Registry& registry = Registry();
    const std::scoped_lock guard(registry.lock);
    return registry.owner;
}

// --- Results of calls that are fetched later ------------------------------------------------------------------------

void RegisterCallResult(int32_t handle, int32_t calledId, int32_t callingId)
{
    S_Registry& registry = Registry();
    const std::scoped_lock guard(registry.lock);
    // Replaces an entry with the same handle, including a result that was not fetched.
    registry.results[handle] = {calledId, callingId};
}

bool SetCallResult(int32_t handle, const C_Buffer& result)
{
    S_Registry& registry = Registry();
    const std::scoped_lock guard(registry.lock);
    const auto found = registry.results.find(handle);
    if (found == registry.results.end())
        return false;
    found->second.result = result;
    found->second.hasArrived = true;
    return true;
}

bool IsCallResultPending(int32_t handle)
{
    S_Registry& registry = Registry();
    const std::scoped_lock guard(registry.lock);
    const auto found = registry.results.find(handle);
    // False also for an unknown handle, so it does not prove that a result is there.
    return found != registry.results.end() && !found->second.hasArrived;
}

C_Buffer TakeCallResult(int32_t handle)
{
    S_Registry& registry = Registry();
    const std::scoped_lock guard(registry.lock);
    const auto found = registry.results.find(handle);
    if (found == registry.results.end())
        return {};
    C_Buffer result = std::move(found->second.result);
    // The entry goes even if nothing has arrived; SetCallResult then returns false for this
    // handle.
    registry.results.erase(found);
    return result;
}

void RemoveCallResultsOfProcess(int32_t mpfId)
{
    S_Registry& registry = Registry();
    const std::scoped_lock guard(registry.lock);
    std::erase_if(registry.results, [mpfId](const auto& entry) {
        const C_MPFCallResult& result = entry.second;
        // If 3 called 5 and 5 ends, an arrived result stays for 3 to fetch, while a pending one is
        // dropped. If 3 ends, the entry goes in both cases.
        return result.callingId == mpfId || (result.calledId == mpfId && !result.hasArrived);
    });
}

} // namespace client
