// Acts as the user in tests: moves and clicks the mouse, types, waits and takes pictures. All input is handled like
// real input.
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
    // Returns a visible window by its caption (without "&"), anywhere on the screen, or 0.
    HWND Find(std::u16string_view caption) const;

    // Where to act: a point on the screen, the centre of a window, or that of the window with this caption.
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

    // Presses a key while others are held: Key('C', {VK_CONTROL}).
    TestScreen& Key(int key, std::initializer_list<int> held = {});
    TestScreen& HoldKey(int key); // called again, the key repeats itself
    TestScreen& LetKeyGo(int key);
    TestScreen& Type(std::u16string_view text); // uses the keys of a German keyboard

    // Handles messages until nothing is left to do on any thread. All operations above end with it.
    TestScreen& Run();
    // Advances the test clock and handles the resulting messages.
    TestScreen& Wait(DWORD milliseconds);

    // Adds a step for the moment when a loop of the program waits for the user, such as that of a dialog or a drag.
    // Each time, one step is taken.
    TestScreen& Later(std::function<void()> step);
    bool HasSteps() const { return !mSteps.empty(); }
    void DropSteps() { mSteps.clear(); } // drops steps for which no loop has waited

    // These show a window, even if others cover it, or the whole desktop: its pixels for comparisons, or a PNG file.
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

POINT OnScreen(HWND window, POINT inside); // the place on the screen of a point in the window

} // namespace platform
