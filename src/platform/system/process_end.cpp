// How the process ends, on purpose or not.
#include "platform/system/errors.h"
#include "platform/system/files.h"
#include "platform/system/process.h"
#include "platform/system/signal_stack.h"

#include <atomic>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <exception>
#include <fcntl.h>
#include <mutex>
#include <unistd.h>
#include <utility>

namespace platform {

namespace {

std::mutex gHookLock;
ProcessEndHook gEndHook;
// Atomic rather than guarded by gHookLock, because a signal handler reads it and must not wait for
// a lock.
std::atomic<UnhandledExceptionFilter> gExceptionFilter{nullptr};

constexpr int kFatalSignals[] = {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT};

void WriteExitFile(DWORD exitCode)
{
    const char* path = getenv("PLATFORM_EXIT_FILE");
    if (!path || !*path)
        return;
    const int file = open(path, O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0666);
    if (file < 0)
        return;
    char text[16];
    // The code is written as a signed number: 0xFFFFFFFF becomes -1.
    const int length = snprintf(text, sizeof text, "%d\n", static_cast<int>(exitCode));
    [[maybe_unused]] auto written = write(file, text, static_cast<size_t>(length));
    close(file);
}

void Report(const FatalError& error)
{
    // The filter can be null here, since the terminate handler stays installed after the filter is
    // removed.
    if (const UnhandledExceptionFilter filter = gExceptionFilter.load())
        filter(error);
}

void OnSignal(int signal, siginfo_t* information, void* context)
{
    const char* name = sigdescr_np(signal);
    Report({signal, information->si_code, information->si_addr, name ? name : "", context});
    // The process dies of the signal itself, so that a debugger or the shell sees it.
    std::signal(signal, SIG_DFL);
    raise(signal);
}

[[noreturn]] void OnTerminate()
{
    FatalError error;
    error.what = "terminate";
    if (const std::exception_ptr current = std::current_exception()) {
        try {
            std::rethrow_exception(current);
        } catch (const std::exception& exception) {
            error.what = exception.what();
        } catch (...) {
            error.what = "unknown exception";
        }
    }
    Report(error);
    // Without this, abort would enter OnSignal and report the same failure a second time.
    std::signal(SIGABRT, SIG_DFL);
    abort();
}

} // namespace

ProcessEndHook SetProcessEndHook(ProcessEndHook hook)
{
    std::lock_guard lock(gHookLock);
    return std::exchange(gEndHook, std::move(hook));
}

void EndProcess(DWORD exitCode)
{
    // The hook is copied and runs outside the lock, so it may call SetProcessEndHook itself. If it
    // throws, nothing below runs.
    ProcessEndHook hook;
    {
        std::lock_guard lock(gHookLock);
        hook = gEndHook;
    }
    if (hook)
        hook(exitCode);
    // _exit does not flush the buffers of stdio. This stays out of EndBrokenProcess because it
    // takes a lock.
    fflush(stdout);
    EndBrokenProcess(exitCode);
}

void EndBrokenProcess(DWORD exitCode)
{
    WriteExitFile(exitCode);
    const int status = static_cast<int>(exitCode & 0xFF);
    // Code 256 has the low byte 0 and would look like success, so it becomes 255; 259 becomes 3.
    _exit(status == 0 && exitCode != 0 ? 255 : status);
}

UnhandledExceptionFilter SetUnhandledExceptionFilter(UnhandledExceptionFilter filter)
{
    struct sigaction action = {};
    if (filter) {
        static thread_local SignalStack stack;
        action.sa_sigaction = OnSignal;
        // SA_ONSTACK uses a separate stack where the thread has one, as an overflowed stack cannot
        // hold the handler's frame. SA_NODEFER leaves the signal unblocked, so a failure inside
        // the filter enters OnSignal again.
        action.sa_flags = SA_SIGINFO | SA_ONSTACK | SA_NODEFER;
        std::set_terminate(OnTerminate);
    } else {
        action.sa_handler = SIG_DFL;
    }
    for (int signal : kFatalSignals)
        sigaction(signal, &action, nullptr);
    return gExceptionFilter.exchange(filter);
}

} // namespace platform
