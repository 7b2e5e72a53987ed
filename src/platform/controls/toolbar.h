// A row of buttons with pictures: class "ToolbarWindow32".
#pragma once

#include "platform/window/messages.h"

#include <string>

namespace platform {

inline constexpr DWORD TBSTYLE_WRAPABLE = 0x200;
inline constexpr DWORD TBSTYLE_FLAT = 0x800;
inline constexpr DWORD TBSTYLE_LIST = 0x1000; // texts are beside the pictures
inline constexpr DWORD TBSTYLE_EX_DRAWDDARROWS = 1;

inline constexpr BYTE TBSTYLE_BUTTON = 0;
inline constexpr BYTE TBSTYLE_SEP = 1;
inline constexpr BYTE TBSTYLE_CHECK = 2;
inline constexpr BYTE TBSTYLE_GROUP = 4;
inline constexpr BYTE TBSTYLE_DROPDOWN = 8;

inline constexpr BYTE TBSTATE_CHECKED = 1;
inline constexpr BYTE TBSTATE_PRESSED = 2;
inline constexpr BYTE TBSTATE_ENABLED = 4;
inline constexpr BYTE TBSTATE_HIDDEN = 8;
inline constexpr BYTE TBSTATE_INDETERMINATE = 0x10;

struct TBBUTTON
{
    int iBitmap = 0; // for a separator: its width
    int idCommand = 0;
    BYTE fsState = TBSTATE_ENABLED;
    BYTE fsStyle = TBSTYLE_BUTTON;
    ULONG_PTR dwData = 0;
    const WCHAR* iString = nullptr;
};

// Sent as WM_NOTIFY for a click on a drop-down button or its arrow. Other buttons send WM_COMMAND.
inline constexpr UINT TBN_DROPDOWN = static_cast<UINT>(-710);
struct NMTOOLBAR
{
    NMHDR hdr;
    int iItem = 0; // the button's command
    TBBUTTON tbButton;
    int cchText = 0;
    WCHAR* pszText = nullptr;
    RECT rcButton;
};

inline constexpr UINT TB_ADDBUTTONS = 0x260; // count, const TBBUTTON*
inline constexpr UINT TB_DELETEBUTTON = 0x262;
inline constexpr UINT TB_BUTTONCOUNT = 0x263;
inline constexpr UINT TB_GETBUTTON = 0x264;   // index, TBBUTTON*; does not return the text
inline constexpr UINT TB_GETITEMRECT = 0x266; // index, RECT*
inline constexpr UINT TB_GETRECT = 0x267;     // command, RECT*
inline constexpr UINT TB_GETSTATE = 0x268;    // command; returns -1 when there is no such button
inline constexpr UINT TB_SETSTATE = 0x269;
inline constexpr UINT TB_CHECKBUTTON = 0x26B;
inline constexpr UINT TB_SETBUTTONSIZE = 0x26F; // width and height in the halves of lParam
inline constexpr UINT TB_SETBITMAPSIZE = 0x271;
inline constexpr UINT TB_SETIMAGELIST = 0x272; // the messages that set a list return the previous one
inline constexpr UINT TB_SETDISABLEDIMAGELIST = 0x275;
inline constexpr UINT TB_SETEXTENDEDSTYLE = 0x276;
inline constexpr UINT TB_HITTEST = 0x278;       // POINT*; negative: not on a button
inline constexpr UINT TB_GETMAXSIZE = 0x27A;    // SIZE*
inline constexpr UINT TB_SETBUTTONINFO = 0x27B; // index, const TBBUTTON*

} // namespace platform
