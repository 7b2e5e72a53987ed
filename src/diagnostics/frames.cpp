/*
 * Collects the return addresses on a thread's stack, through the unwinder or, when the start
 * address is not code, by scanning the stack for words that point to code. A walk from a signal
 * handler takes its start from the handler's context, and VisitFrame skips the frames before it.
 * For another thread, CaptureFramesOf sends a signal, the handler fills otherFrames, and the
 * atomic state passes that buffer between the two threads. PrepareFrameCapture must have installed
 * the handler before that.
 */
#include "diagnostics/frames.h"

#include "diagnostics/modules.h"

#include <atomic>
#include <csignal>
#include <ctime>
#include <sys/syscall.h>
#include <sys/uio.h>
#include <ucontext.h>
#include <unistd.h>
#include <unwind.h>

namespace client {

namespace {

struct Walk
{
    S_Frames& frames;
    uintptr_t start;
    bool hasStarted;
};

_Unwind_Reason_Code VisitFrame(_Unwind_Context* context, void* data)
{
    auto& walk = *static_cast<Walk*>(data);
    int isExact = 0;
    const uintptr_t address = _Unwind_GetIPInfo(context, &isExact);
    // Once the start is found, this stays true for all outer frames. If no frame has the start
    // address, nothing is stored.
    walk.hasStarted |= address == walk.start;
    if (walk.hasStarted && address != 0)
        walk.frames.Add({address, _Unwind_GetCFA(context), isExact != 0});
    return _URC_NO_REASON;
}

// Reads through the kernel, which returns an error where a direct access would crash.
bool ReadOwnMemory(uintptr_t address, void* target, size_t size)
{
    const iovec local{target, size};
    const iovec remote{reinterpret_cast<void*>(address), size};
    // A smaller count means that only a part could be read, which is a failure too.
    return process_vm_readv(getpid(), &local, 1, &remote, 1, 0) == static_cast<ssize_t>(size);
}

// Used when there is no unwind information for the caller. It takes all words on the stack that point to code, which
// may include some that are no return addresses.
void AddFromStack(S_Frames& frames, uintptr_t stackPointer)
{
    constexpr size_t kMostCallers = 32;
    constexpr size_t kDepth = 0x8000;
    uintptr_t word = 0;
    // Searches at most 32 KiB, which is 4096 words of 8 bytes. The limit for count includes the
    // frame that CaptureFrames stored before.
    for (uintptr_t at = stackPointer; at < stackPointer + kDepth && frames.count < kMostCallers; at += sizeof word) {
        if (!ReadOwnMemory(at, &word, sizeof word))
            return;
        // A return pops this word, so the caller's stack pointer is the address just above it.
        if (IsCode(word))
            frames.Add({word, at + sizeof word, false});
    }
}

// --- Other threads: a signal lets them capture themselves -----------------------------------------------------------

constexpr int kCaptureSignal = SIGURG; // the system ignores it by default, and nothing else in the client uses it

// The requester sets kWanted, the handler kWorking and then kDone, and the requester returns to
// kIdle after copying. The handler writes to otherFrames only during kWorking.
enum WalkState { kIdle, kWanted, kWorking, kDone };
std::atomic<int> state{kIdle};
std::atomic<pid_t> wantedThread{0};
S_Frames otherFrames;

void OnCaptureSignal(int, siginfo_t*, void* context)
{
    int expected = kWanted;
    // A signal that arrives after the requester gave up finds kIdle here and changes nothing.
    if (wantedThread != static_cast<pid_t>(syscall(SYS_gettid)) || !state.compare_exchange_strong(expected, kWorking))
        return;
    otherFrames.count = 0;
    CaptureFrames(otherFrames, S_StackStart::FromContext(context));
    state = kDone;
}

} // namespace

S_StackStart S_StackStart::FromContext(const void* context)
{
    const mcontext_t& machine = static_cast<const ucontext_t*>(context)->uc_mcontext;
#if defined(__x86_64__)
    return {static_cast<uintptr_t>(machine.gregs[REG_RIP]), static_cast<uintptr_t>(machine.gregs[REG_RSP])};
#elif defined(__aarch64__)
    return {machine.pc, machine.sp};
#endif
}

void S_Frames::Add(const S_Frame& frame)
{
    // The first 224 frames fill the array in order. After that the last 64 places are a ring:
    // frame number 224, counted from 0, replaces the one at 160, and number 225 the one at 161.
    frames[count < frames.size() ? count : kFirst + (count - kFirst) % kLast] = frame;
    ++count;
}

const S_Frame& S_Frames::Get(size_t index) const
{
    if (index < kFirst || count <= frames.size())
        return frames[index];
    // Starts at the oldest frame in the ring. With a count of 225, index 160 gives place 161, and
    // index 223 gives place 160, where the newest frame is.
    return frames[kFirst + (count - kFirst + index - kFirst) % kLast];
}

void CaptureFrames(S_Frames& frames, const S_StackStart& start)
{
    Walk walk{frames, start.address, false};
    if (walk.start == 0)
        walk.start = reinterpret_cast<uintptr_t>(__builtin_return_address(0));
    // Without a stack pointer there is nothing to scan, so the unwinder is the only way.
    if (start.stackPointer == 0 || IsCode(start.address)) {
        _Unwind_Backtrace(VisitFrame, &walk);
        return;
    }
    frames.Add({start.address, start.stackPointer, true});
    AddFromStack(frames, start.stackPointer);
}

bool StepBackToCode(const void* context)
{
    // The unwinder reads the registers from the signal's context, so they are changed there.
    mcontext_t& machine = const_cast<ucontext_t*>(static_cast<const ucontext_t*>(context))->uc_mcontext;
#if defined(__x86_64__)
    auto& address = machine.gregs[REG_RIP];
    auto& stackPointer = machine.gregs[REG_RSP];
    uintptr_t caller = 0;
    // A call pushes its return address before it jumps, so after a call to a bad address the
    // caller is on top of the stack. Raising the stack pointer by 8 completes the return.
    if (!IsCode(static_cast<uintptr_t>(address)) &&
        ReadOwnMemory(static_cast<uintptr_t>(stackPointer), &caller, sizeof caller) && IsCode(caller)) {
        address = static_cast<greg_t>(caller);
        stackPointer += sizeof caller;
    }
    return IsCode(static_cast<uintptr_t>(address));
#elif defined(__aarch64__)
    // Here a call leaves the return address in register 30, not on the stack, so the stack pointer
    // stays unchanged.
    if (!IsCode(machine.pc) && IsCode(machine.regs[30]))
        machine.pc = machine.regs[30];
    return IsCode(machine.pc);
#endif
}

bool CaptureFramesOf(pid_t thread, S_Frames& frames)
{
    constexpr int kPatience = 500; // milliseconds
    wantedThread = thread;
    int expected = kIdle;
    if (!state.compare_exchange_strong(expected, kWanted) ||
        syscall(SYS_tgkill, getpid(), thread, kCaptureSignal) != 0) {
        expected = kWanted;
        state.compare_exchange_strong(expected, kIdle);
        return false;
    }
    for (int waited = 0; waited < kPatience && state != kDone; ++waited) {
        const timespec pause{0, 1'000'000};
        clock_nanosleep(CLOCK_MONOTONIC, 0, &pause, nullptr);
    }
    expected = kWanted;
    // If the exchange succeeds, the handler never began, and a late signal will find kIdle. If the
    // handler is still working, state is left alone, so that no new request can use the buffer.
    if (state.compare_exchange_strong(expected, kIdle) || state != kDone)
        return false; // a hanging thread may still write to otherFrames
    // The copy must be finished before state becomes kIdle, because from then on a new request may
    // overwrite otherFrames.
    frames = otherFrames;
    state = kIdle;
    return true;
}

void PrepareFrameCapture()
{
    S_Frames frames;
    CaptureFrames(frames); // the first walk may allocate memory
    struct sigaction action
    {
    };
    action.sa_sigaction = OnCaptureSignal;
    action.sa_flags = SA_SIGINFO | SA_ONSTACK | SA_RESTART;
    sigaction(kCaptureSignal, &action, nullptr);
}

} // namespace client
