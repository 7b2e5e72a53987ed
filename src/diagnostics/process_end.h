// The ways to end the process: at once with an exit code, or with a crash report when continuing would do harm.
#pragma once

#include "base/text/string_u.h"

#include <atomic>

namespace client {

// Set first on every way out. Caches, brushes and timers then skip their cleanup.
inline std::atomic<bool> g_ProcessTerminating{false};

// The exit code of the last fatal end. The crash report explains some of these codes.
inline std::atomic<int32_t> g_LastFatalCode{0};

enum E_ExitCode : int32_t {
    kExitAfterReport = 1,
    kExitWhileReporting = -3, // another error came while the report was written or the process was ending
    // These end the process at once.
    kExitChildStart = 333,
    kExitConnection = 1001,
    kExitSharedMemory = 1003,
    kExitHttp = 1004,
    kExitSocket = 1005,
    kExitDrawingSurface = 1013,
    // These write a report first. The code for a size that does not fit is in base/fatal.h.
    kExitProvoked = 0,
    kExitWindowCreation = 1017,
    kExitThreadSlots = 1022,
    kExitDeltaDecoder = 1029,
};

[[noreturn]] void TerminateProcessNow(int32_t code);

// Writes the crash report if one is installed, and ends the process.
[[noreturn]] void FatalErrorExit(int32_t code);

// True for the client setting with which the server may provoke a report. Its name is a secret of the installation.
// When the installation defines none, there is no such setting.
bool IsFatalEndSetting(const C_StringU& name);

// Must be called with the result of every creation of a window. A failure is painted directly on the screen, and then
// ends the process.
void CheckWindowCreated(bool success);

} // namespace client
