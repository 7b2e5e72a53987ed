// The ways out of the process. At once, with a code; or through the crash report, when going on would do harm.
#pragma once

#include "base/text/string_u.h"

#include <atomic>

namespace client {

// Set before anything else on every way out: caches, brushes and timers then skip their cleaning up.
inline std::atomic<bool> g_ProcessTerminating{false};

// The last code of a fatal end; the crash report explains some of them.
inline std::atomic<int32_t> g_LastFatalCode{0};

enum E_ExitCode : int32_t {
    kExitAfterReport = 1,
    kExitWhileReporting = -3, // another error, during the report or while the process was ending
    // At once.
    kExitChildStart = 333,
    kExitConnection = 1001,
    kExitSharedMemory = 1003,
    kExitHttp = 1004,
    kExitSocket = 1005,
    kExitDrawingSurface = 1013,
    // Through the report. A size that does not fit is in base/fatal.h.
    kExitProvoked = 0,
    kExitWindowCreation = 1017,
    kExitThreadSlots = 1022,
    kExitDeltaDecoder = 1029,
};

[[noreturn]] void TerminateProcessNow(int32_t code);

// Writes the crash report, where one is installed, and ends.
[[noreturn]] void FatalErrorExit(int32_t code);

// Is this the client setting with which the server may provoke a report? Its name is a secret of the installation:
// without one there is no such setting.
bool IsFatalEndSetting(const C_StringU& name);

// For the success of every creation of a window. A failure is told without any window, then ends the process.
void CheckWindowCreated(bool success);

} // namespace client
