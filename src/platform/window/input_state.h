// Internal: the input state of the program. The tree lock guards it.
#pragma once

#include "platform/window/messages.h"

#include <array>
#include <bitset>
#include <deque>
#include <functional>
#include <optional>

namespace platform {

constexpr int kTextWithoutKey = 231; // key code of text that comes from an input method or AltGr

class ThreadQueue;

using KeyTable = std::array<BYTE, 256>;

// An event from the display. The window that gets it is only determined when a thread takes the event.
struct RawInput
{
    enum Kind : uint8_t {
        Move,
        Button,
        Wheel,
        Key,
        Close, // the window manager asks a window to close
        Switch // the user has switched to another window or program
    } kind = Move;
    bool down = false;
    bool repeated = false;
    int key = 0; // virtual key; for buttons VK_LBUTTON and so on
    int delta = 0;
    POINT point;
    std::u16string text;
    std::function<void()> act = nullptr; // for Close and Switch: carries them out
    HWND receiver = 0; // if known: for Close and Switch, and when the windows above it have let the mouse through
    // These members are filled in when the event arrives.
    std::optional<HWND> over;
    uint64_t time = 0;
    HWND under = 0;      // for buttons: the window under the mouse
    HWND root = 0;       // the top-level window around it
    bool isGone = false; // it is for something in that window which is no longer there
    uint64_t serial = 0;
    KeyTable keys{};

    bool IsAction() const { return kind == Close || (down && (kind == Button || kind == Key)); }
    bool IsRelease() const { return !down && (kind == Button || kind == Key); }
};

struct InputState
{
    std::deque<RawInput> waiting;   // input for the windows of all threads, in the user's order
    ThreadQueue* handler = nullptr; // the thread that still handles the input that it took last
    HWND focus = 0;
    HWND active = 0;
    uint32_t focusChanges = 0; // lets an outer change detect an inner one
    uint32_t activeChanges = 0;
    HWND capture = 0;
    HWND tracked = 0;      // the window that waits for WM_MOUSELEAVE
    HWND hotFrame = 0;     // the window whose title bar or scroll bars are under the mouse
    int hotPart = 0;       // the part of hotFrame under the mouse
    HWND shownFocus = 0;   // the window that last got the display's focus, or should get it
    bool inFront = true;   // the program has the display's focus
    HWND left = 0;         // the window that was active when the display moved the focus on
    uint64_t leftAt = 0;   // when that was
    uint64_t arrivals = 0; // number of events from the display so far

    uint64_t lostAt = 0;      // when the last press was dropped in or after a long wait; 0: never
    HWND lostIn = 0;          // the list in which that was a click on a row
    HWND question = 0;        // the last window for NoteQuestion
    uint64_t askedAt = 0;     // when it was shown, or last refused a press
    std::bitset<256> dropped; // keys and buttons that are still held after their press was dropped

    POINT pointer;
    // The window under the pointer as reported by the display; nothing: it reports none.
    std::optional<HWND> pointerOver;
    std::optional<HWND> lastUnderPointer; // the window that the mouse last reached; nothing: it has never moved
    bool rearranged = false;              // the window under the mouse may have changed without a movement
    HCURSOR cursor = 0;
    KeyTable keys{};       // the current state as reported by the display
    bool altAlone = false; // Alt is pressed, and nothing else was pressed since
    RawInput lastClick;    // to detect double clicks
};

InputState& Input();

} // namespace platform
