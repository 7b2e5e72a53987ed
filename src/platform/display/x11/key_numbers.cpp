/*
 * Symbols that X numbers in the same order as the virtual keys, such as letters and digits, are
 * converted by their distance from the start of their run, and others are looked up in a table.
 * The result depends on the symbol alone, so Keyboard chooses the layout and level to ask about.
 * It keeps the numbers in bytes and takes 0 as no key, so numbers here must lie between 1 and 255.
 */
#include "platform/display/x11/key_numbers.h"

#include <X11/keysym.h>

namespace platform::x11 {

namespace {

struct Known
{
    unsigned long symbol;
    int number;
};

// Symbols may share a number, as both Shift keys do, but the search takes the first match, so a
// second entry for the same symbol has no effect.
constexpr Known kKnown[] = {
    {XK_BackSpace, 8},
    {XK_Tab, 9},
    {XK_ISO_Left_Tab, 9},
    {XK_Clear, 12},
    {XK_Return, 13},
    {XK_Pause, 19},
    {XK_Break, 19},
    {XK_Escape, 27},
    {XK_space, 32},
    {XK_Print, 44},
    {XK_Sys_Req, 44},
    {XK_Scroll_Lock, 145},
    {XK_Help, 47},
    {XK_Cancel, 3},

    {XK_Shift_L, 16},
    {XK_Shift_R, 16},
    {XK_Control_L, kCtrlKey},
    {XK_Control_R, kCtrlKey},
    {XK_Alt_L, kAltKey},
    {XK_Alt_R, kAltKey},
    {XK_Meta_L, kAltKey},
    {XK_Meta_R, kAltKey},
    {XK_Caps_Lock, kCapsLockKey},
    {XK_Num_Lock, kNumLockKey},
    {XK_Super_L, 91},
    {XK_Super_R, 92},
    {XK_Menu, 93},

    {XK_Prior, 33},
    {XK_Next, 34},
    {XK_End, 35},
    {XK_Home, 36},
    {XK_Left, 37},
    {XK_Up, 38},
    {XK_Right, 39},
    {XK_Down, 40},
    {XK_Insert, 45},
    {XK_Delete, 46},

    // The number pad without Num Lock.
    {XK_KP_Prior, 33},
    {XK_KP_Next, 34},
    {XK_KP_End, 35},
    {XK_KP_Home, 36},
    {XK_KP_Left, 37},
    {XK_KP_Up, 38},
    {XK_KP_Right, 39},
    {XK_KP_Down, 40},
    {XK_KP_Insert, 45},
    {XK_KP_Delete, 46},
    {XK_KP_Begin, 12},
    {XK_KP_Enter, 13},
    {XK_KP_Tab, 9},
    {XK_KP_Space, 32},
    {XK_KP_Multiply, 106},
    {XK_KP_Add, 107},
    {XK_KP_Subtract, 109},
    {XK_KP_Decimal, 110},
    {XK_KP_Separator, 110},
    {XK_KP_Divide, 111},

    {XK_plus, 187},
    {XK_equal, 187},
    {XK_comma, 188},
    {XK_minus, 189},
    {XK_period, 190},
    // German keys, and the keys in the same place on an English keyboard.
    {XK_udiaeresis, 186},
    {XK_semicolon, 186},
    {XK_numbersign, 191},
    {XK_slash, 191},
    {XK_odiaeresis, 192},
    {XK_grave, 192},
    {XK_dead_grave, 192},
    {XK_ssharp, 219},
    {XK_bracketleft, 219},
    {XK_dead_circumflex, 220},
    {XK_asciicircum, 220},
    {XK_backslash, 220},
    {XK_dead_acute, 221},
    {XK_acute, 221},
    {XK_bracketright, 221},
    {XK_adiaeresis, 222},
    {XK_apostrophe, 222},
    {XK_less, 226},
};

} // namespace

int KeyNumber(unsigned long symbol)
{
    const auto between = [&](unsigned long first, unsigned long last) { return symbol >= first && symbol <= last; };
    // Needs a symbol that `between` has accepted, as the subtraction is unsigned. XK_c lies 2
    // after XK_a, so it gives 'A' + 2, which is 67.
    const auto after = [&](unsigned long first, int number) { return static_cast<int>(symbol - first) + number; };
    if (between(XK_a, XK_z))
        return after(XK_a, 'A');
    if (between(XK_A, XK_Z))
        return after(XK_A, 'A');
    if (between(XK_0, XK_9))
        return after(XK_0, '0');
    // Digits of the number pad stay distinct from the others: XK_KP_5 gives 101, but XK_5 gives
    // 53.
    if (between(XK_KP_0, XK_KP_9))
        return after(XK_KP_0, 96);
    if (between(XK_F1, XK_F24))
        return after(XK_F1, 112);
    for (const Known& known : kKnown)
        if (known.symbol == symbol)
            return known.number;
    return 0;
}

} // namespace platform::x11
