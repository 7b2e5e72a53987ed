// Text fields: class "Edit".
#pragma once

#include "platform/window/messages.h"

#include <string>
#include <string_view>

namespace platform {

// What is pasted into fields of one line: blanks in the place of line ends, none for those around the text.
std::u16string InOneLine(std::u16string_view text);

inline constexpr DWORD ES_LEFT = 0;
inline constexpr DWORD ES_CENTER = 0x1;
inline constexpr DWORD ES_RIGHT = 0x2;
inline constexpr DWORD ES_MULTILINE = 0x4;
inline constexpr DWORD ES_UPPERCASE = 0x8;
inline constexpr DWORD ES_LOWERCASE = 0x10;
inline constexpr DWORD ES_PASSWORD = 0x20;
inline constexpr DWORD ES_AUTOVSCROLL = 0x40;
inline constexpr DWORD ES_AUTOHSCROLL = 0x80; // without it a text ends where the field ends
inline constexpr DWORD ES_NOHIDESEL = 0x100;  // the selection shows without the focus
inline constexpr DWORD ES_READONLY = 0x800;
inline constexpr DWORD ES_WANTRETURN = 0x1000; // Enter makes a new line, also in a dialog
inline constexpr DWORD ES_NUMBER = 0x2000;     // only digits can be typed

// Sent to the parent as WM_COMMAND.
inline constexpr UINT EN_SETFOCUS = 0x100;
inline constexpr UINT EN_KILLFOCUS = 0x200;
inline constexpr UINT EN_CHANGE = 0x300;  // the new text is on the screen
inline constexpr UINT EN_UPDATE = 0x400;  // before that
inline constexpr UINT EN_MAXTEXT = 0x501; // the limit, or the width of the field, cut what came in

inline constexpr UINT EM_GETSEL = 0xB0;      // DWORD* start, DWORD* end, ordered; answers both in its halves
inline constexpr UINT EM_SETSEL = 0xB1;      // start, end: the caret stands at the end; 0, -1: all; -1: nothing
inline constexpr UINT EM_GETRECT = 0xB2;     // RECT* in lParam: where the text stands
inline constexpr UINT EM_SETRECT = 0xB3;     // null: the usual one
inline constexpr UINT EM_LINESCROLL = 0xB4;  // characters, lines
inline constexpr UINT EM_SCROLLCARET = 0xB5; // moves the text until the caret can be seen
inline constexpr UINT EM_GETMODIFY = 0xB6;
inline constexpr UINT EM_SETMODIFY = 0xB7;
inline constexpr UINT EM_GETLINECOUNT = 0xB8;
inline constexpr UINT EM_LINEINDEX = 0xB9;  // first character of a line; -1: of the caret's
inline constexpr UINT EM_LINELENGTH = 0xBA; // of the line with this character
inline constexpr UINT EM_REPLACESEL = 0xBB; // can it be undone?, text, which keeps its line ends
inline constexpr UINT EM_GETLINE = 0xBC;    // line, buffer whose first word holds its size; no terminator
inline constexpr UINT EM_LIMITTEXT = 0xBD;  // for what the user brings in; 0: no limit
inline constexpr UINT EM_GETLIMITTEXT = 0xBE;
inline constexpr UINT EM_CANUNDO = 0xBF;
inline constexpr UINT EM_UNDO = 0xC0; // one step; undoing again brings it back
inline constexpr UINT EM_EMPTYUNDOBUFFER = 0xC1;
inline constexpr UINT EM_LINEFROMCHAR = 0xC2;
inline constexpr UINT EM_SETPASSWORDCHAR = 0xC3; // 0: the text itself
inline constexpr UINT EM_GETPASSWORDCHAR = 0xC4;
inline constexpr UINT EM_GETFIRSTVISIBLELINE = 0xC5; // of one line: the first visible character
inline constexpr UINT EM_SETREADONLY = 0xC6;
inline constexpr UINT EM_SETMARGINS = 0xC7; // EC_ flags; left in the low, right in the high half
inline constexpr UINT EM_GETMARGINS = 0xC8;
inline constexpr UINT EM_POSFROMCHAR = 0xC9; // the point in the halves of the answer, signed; -1: no such character
inline constexpr UINT EM_CHARFROMPOS = 0xCA; // point in lParam; nearest character below, line above; -1 outside

inline constexpr WPARAM EC_LEFTMARGIN = 1;
inline constexpr WPARAM EC_RIGHTMARGIN = 2;
inline constexpr WPARAM EC_USEFONTINFO = 0xFFFF;

} // namespace platform
