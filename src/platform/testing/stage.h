// A clean platform for one test: display, registry and clipboard are in memory, there is a test clock, and all settings
// have the values of a new system. Changes that the test makes with setters such as SetSysColor, SetSystemMetric,
// SetMonitors or SetDrive are undone at the end. SCREEN_DOTS=192 in the environment draws for a screen with that many
// dots per inch.
#pragma once

#include "platform/display/memory.h"
#include "platform/system/clock.h"
#include "platform/system/process.h"

#include <array>
#include <string>
#include <vector>

namespace platform {

// EndProcess throws this in tests, because the process must continue.
struct ProcessEnded
{
    DWORD exitCode = 0;
};

class TestStage
{
public:
    explicit TestStage(bool testFont = false); // all characters are 8 x 16 pixels
    // Destroys the windows of the thread. Steps that were never taken fail the test.
    ~TestStage();
    TestStage(const TestStage&) = delete;
    TestStage& operator=(const TestStage&) = delete;

    TestClock& Clock() { return mClock; }

    // These set what GetKeyState and GetCursorPos return, without an event.
    void SetKey(int key, bool down, bool toggled = false);

    // --- What the program did outside of the process ---

    const std::vector<ProgramStart>& Programs() const { return mPrograms; } // includes opened documents and addresses
    MemoryRecord TakeDisplayRecord() { return TakeMemoryRecord(); }         // presented pixels, beeps, cursors

private:
    TestClock mClock;
    std::vector<ProgramStart> mPrograms;
    ProgramStarter mFormerStarter;
    ProcessEndHook mFormerEndHook;
    std::array<std::string, 26> mDrives;
};

} // namespace platform
