// Inside of the window module: the one input state of the program. The tree lock guards it.
#pragma once

#include "platform/window/messages.h"

#include <array>
#include <deque>
#include <functional>
#include <optional>

namespace platform {

constexpr int kTextWithoutKey = 231; // the key number of text that an input method or AltGr has made

class ThreadQueue;

using KeyTable = std::array<BYTE, 256>;

// What a display reported, before it is known which window it goes to: that is found out when a thread takes it.
struct RawInput
{
    enum Kind : uint8_t {
        Move,
        Button,
        Wheel,
        Key,
        Close, // of a window, by the window manager
        Switch // the user went to another window or program
    } kind = Move;
    bool down = false;
    bool repeated = false;
    int key = 0; // virtual key; for buttons VK_LBUTTON and so on
    int delta = 0;
    POINT point;
    std::u16string text;
    std::function<void()> act = nullptr; // what closing and switching do
    HWND front = 0;                      // and for which window
    // Filled in on arrival.
    std::optional<HWND> over;
    DWORD time = 0;
    DWORD pause = 0; // since the user last pressed something
    HWND under = 0;  // for presses: what was pressed
    HWND meant = 0;  // what lies above it has let the mouse through
    uint64_t serial = 0;
    KeyTable keys{};

    bool IsDeed() const { return kind == Close || (down && (kind == Button || kind == Key)); }
};

struct InputState
{
    std::deque<RawInput> waiting;   // for the windows of all threads, in the user's order
    ThreadQueue* handler = nullptr; // is handling what it took last
    HWND focus = 0;
    HWND active = 0;
    uint32_t focusChanges = 0; // tells an outer change that an inner one has overtaken it
    uint32_t activeChanges = 0;
    HWND capture = 0;
    HWND tracked = 0;      // wants to hear when the mouse leaves it
    HWND hotFrame = 0;     // the mouse is over its title bar or its scroll bars,
    int hotPart = 0;       // there
    HWND shownFocus = 0;   // to whom the display last gave its focus, or was asked to
    bool inFront = true;   // the program has the display's focus
    HWND focusBefore = 0;  // who had the focus when the program lost the display's
    DWORD lastDeed = 0;    // when the user last pressed something
    DWORD typingUntil = 0; // unless he types on
    uint64_t arrivals = 0; // what came from the display until now

    POINT pointer;
    std::optional<HWND> pointerOver; // what the display says lies there; nothing: it does not say
    std::optional<HWND> pointerMet;  // the window that the mouse found last; nothing: it never moved
    bool rearranged = false;         // another window may lie under the mouse now
    HCURSOR cursor = 0;
    KeyTable keys{};              // now, as the display reports
    bool altAlone = false;        // Alt is down, and nothing else was pressed since

    // For double clicks.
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
