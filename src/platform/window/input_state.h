// Internal: the input state of the program. The tree lock guards it.
#pragma once

#include "platform/window/messages.h"

#include <array>
#include <deque>
#include <functional>
#include <optional>

namespace platform {

constexpr int kTextWithoutKey = 231;    // key code of text that comes from an input method or AltGr
constexpr DWORD kTypingPause = 500;     // in ms; a user who goes on typing makes shorter pauses
constexpr int32_t kSlowestFocus = 1000; // in ms; the display takes no longer to give the focus to a new window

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
    HWND front = 0;                      // for Close and Switch: the window
    // These members are filled in when the event arrives.
    std::optional<HWND> over;
    DWORD time = 0;
    HWND under = 0;    // for presses: the window under the mouse
    HWND passedTo = 0; // the window to which the windows above it have let the mouse through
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
    HWND givenFocus = 0;   // the window that has the display's focus, as far as the display has told
    bool inFront = true;   // the program has the display's focus
    DWORD lastAction = 0;  // time of the user's last press of a key or button
    DWORD typingUntil = 0; // the user counts as typing until then
    // The last press gave a command, so what he types next is for what that brings.
    bool hasAsked = false;
    uint64_t arrivals = 0; // number of events from the display so far

    // A press that comes too early is dropped, and so is what the user types behind it, because it was meant for what
    // the press would have done. This ends when he pauses, or presses a mouse button while he is not typing.
    bool isDropping = false;
    bool dropsOnlyText = false;
    DWORD lastDropped = 0;           // time of the last dropped press
    DWORD lastDroppedKey = 0;        // the same of a key
    HWND aim = 0;                    // the window of the last dropped click; 0: none, or the click was a repeated one
    std::array<bool, 256> dropped{}; // keys and buttons that are still held after their press was dropped

    // A window that the server has brought to the front unasked. For a moment, the user cannot have seen it.
    HWND unasked = 0;
    DWORD unaskedSince = 0;
    bool unaskedIsNew = false; // false: it was there before, and only gets the keys of a window that was closed

    HWND question = 0; // the last one that has opened
    DWORD questionSince = 0;

    POINT pointer;
    // The window under the pointer as reported by the display; nothing: it reports none.
    std::optional<HWND> pointerOver;
    std::optional<HWND> lastUnderPointer; // the window that the mouse last reached; nothing: it has never moved
    bool rearranged = false;              // the window under the mouse may have changed without a movement
    HCURSOR cursor = 0;
    KeyTable keys{};       // the current state as reported by the display
    bool altAlone = false; // Alt is pressed, and nothing else was pressed since

    // The last click, to detect double clicks.
    struct Click
    {
        HWND window = 0;
        int button = 0;
        DWORD time = 0;
        POINT point;
    } lastClick;
};

InputState& Input();

} // namespace platform
