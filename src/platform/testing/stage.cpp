#include "platform/testing/stage.h"

#include "platform/dialog/choices.h"
#include "platform/draw/bitmap.h"
#include "platform/draw/surface.h"
#include "platform/draw/text.h"
#include "platform/exchange/clipboard.h"
#include "platform/system/paths.h"
#include "platform/system/registry.h"
#include "platform/system/resources.h"
#include "platform/system/system_values.h"
#include "platform/testing/answers.h"
#include "platform/testing/screen.h"
#include "platform/window/input_state.h"
#include "platform/window/thread_queue.h"

#include <cstdlib>
#include <ctime>
#include <string_view>

namespace platform {

namespace {

void ForgetInput()
{
    ThreadQueue& queue = ThreadQueue::Current();
    queue.keys.fill(0);
    queue.messagePoint = {};
    const TreeLock lock;
    Input() = InputState();
}

// The times that a test expects hold wherever it runs.
void UseUtc()
{
    const char* const zone = std::getenv("TZ");
    if (zone && std::string_view(zone) == "UTC")
        return; // threads of the test before may still read the environment
    setenv("TZ", "UTC", 1);
    tzset();
}

// The icon of questions has a letter and is drawn only once, so that it must not depend on the test that is the first.
void DrawQuestionIcon()
{
    UseTestFont(true);
    LoadIcon(0, IDI_QUESTION);
}

void DestroyAllWindows()
{
    // Handlers may create new windows meanwhile, so this is repeated a limited number of times.
    for (int round = 0; round < 10; ++round)
        for (const HWND window : TopLevelHandles())
            DestroyWindow(window);
    MSG message;
    while (PeekMessage(&message, 0, 0, 0, PM_REMOVE)) {
    }
}

} // namespace

TestStage::TestStage(bool testFont)
{
    UseUtc();
    SetDisplay(CreateMemoryDisplay());
    TakeMemoryRecord();
    SetClipboard({});
    SetRegistryFile("");
    ResetSystemValues();
    if (const char* dots = std::getenv("SCREEN_DOTS"))
        SetScreenDpi({std::atoi(dots), std::atoi(dots)});
    DrawQuestionIcon();
    UseTestFont(testFont);
    ForgetInput();
    ForgetChosenFolder();
    SetThreadUILanguage(LANG_ENGLISH);
    for (size_t i = 0; i < mDrives.size(); ++i)
        mDrives[i] = DriveFolder(static_cast<char>('A' + i));
    mFormerStarter = SetProgramStarter([this](const ProgramStart& start) {
        mPrograms.push_back(start);
        return true;
    });
    mFormerEndHook = SetProcessEndHook([](DWORD exitCode) -> void { throw ProcessEnded{exitCode}; });
    Screen().Begin(&mClock);
    Answers().Begin();
    SetClipboard({});
}

TestStage::~TestStage()
{
    Answers().End();
    Screen().End();
    DestroyAllWindows();
    ForgetInput();
    SetProcessEndHook(mFormerEndHook);
    SetProgramStarter(mFormerStarter);
    for (size_t i = 0; i < mDrives.size(); ++i)
        if (const char letter = static_cast<char>('A' + i); DriveFolder(letter) != mDrives[i])
            SetDrive(letter, mDrives[i]);
    UseTestFont(false);
    SetScreenDpi({96, 96});
    ResetSystemValues();
}

void TestStage::SetKey(int key, bool down, bool toggled)
{
    const BYTE state = static_cast<BYTE>((down ? 0x80 : 0) | (toggled ? 1 : 0));
    const size_t index = static_cast<size_t>(key & 0xFF);
    ThreadQueue::Current().keys[index] = state;
    const TreeLock lock;
    Input().keys[index] = state;
}

} // namespace platform
