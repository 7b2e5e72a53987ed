// Text fields: class "Edit".
#pragma once

#include "platform/window/messages.h"

#include <string>
#include <string_view>

namespace platform {

// Converts text that is pasted into a field of one line: line ends inside become blanks, and those around it are
// removed.
std::u16string InOneLine(std::u16string_view text);

// Says that a field uses the key of the message, if it is one with which text is edited.
void UseEditingKey(UINT message, WPARAM key, bool isLocked);

inline constexpr DWORD ES_LEFT = 0;
inline constexpr DWORD ES_CENTER = 0x1;
inline constexpr DWORD ES_RIGHT = 0x2;
inline constexpr DWORD ES_MULTILINE = 0x4;
inline constexpr DWORD ES_UPPERCASE = 0x8;
inline constexpr DWORD ES_LOWERCASE = 0x10;
inline constexpr DWORD ES_PASSWORD = 0x20;
inline constexpr DWORD ES_AUTOVSCROLL = 0x40;
inline constexpr DWORD ES_AUTOHSCROLL = 0x80; // without it, the field accepts no more text than it can show
inline constexpr DWORD ES_NOHIDESEL = 0x100;  // the selection is also visible without the focus
inline constexpr DWORD ES_READONLY = 0x800;
inline constexpr DWORD ES_WANTRETURN = 0x1000; // Enter starts a new line, even in a dialog
inline constexpr DWORD ES_NUMBER = 0x2000;     // only digits can be typed

// Sent to the parent as WM_COMMAND.
inline constexpr UINT EN_SETFOCUS = 0x100;
inline constexpr UINT EN_KILLFOCUS = 0x200;
inline constexpr UINT EN_CHANGE = 0x300;  // sent after the new text was drawn
inline constexpr UINT EN_UPDATE = 0x400;  // sent before the new text is drawn
inline constexpr UINT EN_MAXTEXT = 0x501; // the text was cut at the limit or at the width of the field

inline constexpr UINT EM_GETSEL = 0xB0;      // DWORD* start, DWORD* end, in order; also returns both in its halves
inline constexpr UINT EM_SETSEL = 0xB1;      // start, end; the caret is at the end; 0, -1: all; -1: nothing
inline constexpr UINT EM_GETRECT = 0xB2;     // RECT* in lParam: the rectangle of the text
inline constexpr UINT EM_SETRECT = 0xB3;     // null: the default rectangle
inline constexpr UINT EM_LINESCROLL = 0xB4;  // by characters, by lines
inline constexpr UINT EM_SCROLLCARET = 0xB5; // scrolls until the caret is visible
inline constexpr UINT EM_REPLACESEL = 0xBB;  // whether it can be undone, text; its line ends are kept
inline constexpr UINT EM_LIMITTEXT = 0xBD;   // for text from the user; 0: no limit
inline constexpr UINT EM_CANUNDO = 0xBF;
inline constexpr UINT EM_UNDO = 0xC0; // one step; a second call restores the change
inline constexpr UINT EM_EMPTYUNDOBUFFER = 0xC1;
inline constexpr UINT EM_SETPASSWORDCHAR = 0xC3; // 0: shows the text itself
inline constexpr UINT EM_GETPASSWORDCHAR = 0xC4;
inline constexpr UINT EM_GETFIRSTVISIBLELINE = 0xC5; // in a field of one line: its first visible character
inline constexpr UINT EM_SETREADONLY = 0xC6;
inline constexpr UINT EM_SETMARGINS = 0xC7;  // EC_ flags; left margin in the low half, right margin in the high half
inline constexpr UINT EM_POSFROMCHAR = 0xC9; // returns the point in its halves, signed; -1: no such character
// Point in lParam; returns the nearest character in the low half and its line in the high half; -1: outside.
inline constexpr UINT EM_CHARFROMPOS = 0xCA;

inline constexpr WPARAM EC_LEFTMARGIN = 1;
inline constexpr WPARAM EC_RIGHTMARGIN = 2;
inline constexpr WPARAM EC_USEFONTINFO = 0xFFFF;

} // namespace platform
