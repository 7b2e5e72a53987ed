// Icons in the notification area, and balloons, which are messages of the desktop.
#pragma once

#include "platform/system/types.h"
#include "platform/window/messages.h"

#include <string>
#include <vector>

namespace platform {

inline constexpr DWORD NIM_ADD = 0;
inline constexpr DWORD NIM_MODIFY = 1;
inline constexpr DWORD NIM_DELETE = 2;
inline constexpr UINT NIF_MESSAGE = 0x1; // these flags say which fields are valid
inline constexpr UINT NIF_ICON = 0x2;
inline constexpr UINT NIF_TIP = 0x4;
inline constexpr UINT NIF_INFO = 0x10;
inline constexpr UINT NIN_BALLOONHIDE = WM_USER + 3;
inline constexpr UINT NIN_BALLOONTIMEOUT = WM_USER + 4;
inline constexpr UINT NIN_BALLOONUSERCLICK = WM_USER + 5;

struct NOTIFYICONDATA
{
    DWORD cbSize = sizeof(NOTIFYICONDATA);
    HWND hWnd = 0; // identifies the icon together with uID
    UINT uID = 0;
    UINT uFlags = 0;
    UINT uCallbackMessage = 0; // the message that the window gets; wParam is the id, lParam the mouse message or NIN_
    HICON hIcon = 0;
    WCHAR szTip[128] = {};
    WCHAR szInfo[256] = {}; // text of a balloon
    UINT uTimeout = 0;
    WCHAR szInfoTitle[64] = {};
    DWORD dwInfoFlags = 0;
};
// Adding fails when the icon already exists; the other actions fail when it does not. A balloon that the desktop cannot
// show is reported as hidden.
BOOL Shell_NotifyIcon(DWORD action, const NOTIFYICONDATA* icon);

std::vector<NOTIFYICONDATA> TrayIcons(); // the icons of windows that still exist

} // namespace platform
