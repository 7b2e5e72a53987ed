// The hands and eyes of tests: moves and clicks the mouse, types, waits, takes pictures, always along the whole way that real
// input takes.
#pragma once

#include "platform/system/clock.h"
#include "platform/window/window.h"

#include <memory>
#include <string>
#include <string_view>

namespace platform {

class TestScreen
{
public:
    // A window by its caption, wherever it stands; 0 when none is visible. A place can be given for all operations as a point
    // on the screen, as a window (its middle), or as a caption.
    HWND Find(std::u16string_view caption) const;

    struct Place
    {
        Place(POINT point) : point(point) {}
        Place(HWND window);
        Place(const char* caption);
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
    TestScreen& Type(std::u16string_view text);

    // Handles messages until nothing is left to do. All operations above end with it.
    TestScreen& Run();
    // Moves the test clock on and handles what that brings.
    TestScreen& Wait(DWORD milliseconds);

    // PNG of a window, or of the whole desktop.
    bool Picture(const std::string& file, HWND window = 0);
    COLORREF Pixel(POINT onScreen);
};

TestScreen& Screen();

// A clean platform for one test: display in memory, test clock, registry in memory, the values of a new system. At the end
// all windows of the thread are destroyed.
class TestStage
{
public:
    explicit TestStage(bool testFont = false);
    ~TestStage();
    TestStage(const TestStage&) = delete;
    TestStage& operator=(const TestStage&) = delete;

    TestClock& Clock() { return mClock; }

private:
    TestClock mClock;
};

} // namespace platform
