// Inside of the window module: the one input state of the program. The tree lock guards it.
#pragma once

#include "platform/window/messages.h"

#include <array>
#include <optional>

namespace platform {

constexpr int kTextWithoutKey = 231; // the key number of text that an input method or AltGr has made

struct Keyboard
{
    HWND focus = 0;
    HWND active = 0;
    uint32_t focusChanges = 0; // tells an outer change that an inner one has overtaken it
    uint32_t activeChanges = 0;
};

struct InputState : Keyboard
{
    HWND capture = 0;
    uint64_t capturedAt = 0;     // what had come by then is not for it
    HWND tracked = 0;            // wants to hear when the mouse leaves it
    HWND pressed = 0;            // got the last press; it may still have to handle it, and take the mouse
    HWND lastPressed = 0;        // the same after the release; it may still take the keyboard
    HWND hotFrame = 0;           // the mouse is over its title bar or its scroll bars,
    int hotPart = 0;             // there
    HWND shownFocus = 0;         // to whom the display last gave its focus, or was asked to
    bool inFront = true;         // the program has the display's focus
    HWND focusBefore = 0;        // who had the focus when the program lost the display's
    DWORD lastDeed = 0;          // when the person last pressed something
    uint64_t arrivals = 0;       // what came from the display until now
    uint64_t lastPressTaken = 0; // the newest that some thread has come to

    POINT pointer;
    std::optional<HWND> pointerOver; // what the display says lies there; nothing: it does not say
    std::optional<HWND> pointerMet;  // the window that the mouse found last; nothing: it never moved
    bool rearranged = false;         // another window may lie under the mouse now
    HCURSOR cursor = 0;
    std::array<BYTE, 256> keys{}; // now, as the display reports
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
