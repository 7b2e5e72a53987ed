// A clean platform for one test: display, registry and clipboard in memory, test clock, the values of a new system.
// Whatever the test changes by the modules' own setters (SetSysColor, SetSystemMetric, SetMonitors, SetDrive ...) is
// put back at the end. SCREEN_DOTS=192 in the environment draws for a screen of that many dots an inch.
#pragma once

#include "platform/display/memory.h"
#include "platform/system/clock.h"
#include "platform/system/process.h"

#include <array>
#include <string>
#include <vector>

namespace platform {

// EndProcess throws this in tests, so that the process goes on.
struct ProcessEnded
{
    DWORD exitCode = 0;
};

class TestStage
{
public:
    explicit TestStage(bool testFont = false); // all characters measure 8 x 16
    // Destroys the windows of the thread. Steps that were never taken fail the test.
    ~TestStage();
    TestStage(const TestStage&) = delete;
    TestStage& operator=(const TestStage&) = delete;

    TestClock& Clock() { return mClock; }

    // Without an event: what GetKeyState and GetCursorPos answer.
    void SetKey(int key, bool down, bool toggled = false);
    void SetPointer(POINT point);

    // --- What the program did to the world outside ---

    const std::vector<ProgramStart>& Programs() const { return mPrograms; } // also documents and addresses
    const std::vector<DWORD>& ExitCodes() const { return mExitCodes; }
    MemoryRecord TakeDisplayRecord() { return TakeMemoryRecord(); } // presented pixels, beeps, cursors

private:
    TestClock mClock;
    std::vector<ProgramStart> mPrograms;
    std::vector<DWORD> mExitCodes;
    ProgramStarter mFormerStarter;
    ProcessEndHook mFormerEndHook;
    std::array<std::string, 26> mDrives;
};

} // namespace platform
