// The hands and eyes of tests: move and click the mouse, type, wait, take pictures, always along the whole way that
// real input takes.
#pragma once

#include "platform/draw/surface.h"
#include "platform/testing/stage.h"
#include "platform/window/window.h"

#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

class TestScreen
{
public:
    // A visible window by its caption, "&" left out, wherever it stands; 0 when there is none.
    HWND Find(std::u16string_view caption) const;

    // Where to do something: a point on the screen, the middle of a window, or of the window with that caption.
    struct Place
    {
        Place(POINT point)
            : point(point)
        {
        }
        Place(HWND window);
        Place(const char* caption); // UTF-8
        Place(const char16_t* caption);
        POINT point;
    };

    TestScreen& Move(Place to);
    TestScreen& Press(int button = VK_LBUTTON);
    TestScreen& Release(int button = VK_LBUTTON);
    TestScreen& Click(Place at, int button = VK_LBUTTON);
    TestScreen& DoubleClick(Place at);
    TestScreen& Drag(Place from, Place to);
    TestScreen& Wheel(int notches); // up is positive

    // A key with others held down: Key('C', {VK_CONTROL}).
    TestScreen& Key(int key, std::initializer_list<int> held = {});
    TestScreen& HoldKey(int key);
    TestScreen& LetKeyGo(int key);
    TestScreen& Type(std::u16string_view text); // with the keys of a German keyboard

    // Handles messages until nothing is left to do, on other threads neither. All operations above end with it.
    TestScreen& Run();
    // Moves the test clock on and handles what that brings.
    TestScreen& Wait(DWORD milliseconds);

    // Done when a loop of the program, such as that of a dialog or of a drag, waits for the person. One step each time.
    TestScreen& Later(std::function<void()> step);
    bool HasSteps() const { return !mSteps.empty(); }
    void DropSteps() { mSteps.clear(); } // that no loop waited for

    // A window, whatever lies over it, or the whole desktop: its pixels, to be compared, and a PNG of it.
    std::vector<uint32_t> Pixels(HWND window = 0);
    bool Picture(const std::string& file, HWND window = 0);
    COLORREF Pixel(POINT onScreen);

private:
    std::unique_ptr<Surface> TakePicture(HWND window);
    friend class TestStage;
    void Begin(TestClock* clock);
    void End();
    static bool ActWhenIdle(bool mayWait);
    void TakeStep();
    void HandleAll();
    bool WaitForOthers();

    TestClock* mClock = nullptr;
    DWORD mThread = 0;
    std::deque<std::function<void()>> mSteps;
    int64_t mLastAction = 0; // real time of the last step or message
    uint64_t mTaken = 0;
};

TestScreen& Screen();

} // namespace platform
