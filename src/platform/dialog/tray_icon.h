// Icons beside the clock. No desktop is asked to show them: their state is kept, and what a balloon says can be read.
#pragma once

#include "platform/system/types.h"

#include <string>
#include <vector>

namespace platform {

inline constexpr DWORD NIM_ADD = 0;
inline constexpr DWORD NIM_MODIFY = 1;
inline constexpr DWORD NIM_DELETE = 2;
inline constexpr UINT NIF_MESSAGE = 0x1; // which fields count
inline constexpr UINT NIF_ICON = 0x2;
inline constexpr UINT NIF_TIP = 0x4;
inline constexpr UINT NIF_INFO = 0x10;

struct NOTIFYICONDATA
{
    DWORD cbSize = sizeof(NOTIFYICONDATA);
    HWND hWnd = 0; // with the id it names the icon
    UINT uID = 0;
    UINT uFlags = 0;
    UINT uCallbackMessage = 0; // what the window hears; wParam is the id, lParam the mouse message
    HICON hIcon = 0;
    WCHAR szTip[128] = {};
    WCHAR szInfo[256] = {}; // a balloon
    UINT uTimeout = 0;
    WCHAR szInfoTitle[64] = {};
    DWORD dwInfoFlags = 0;
};
// Adding fails when the icon is there, the others when it is not.
BOOL Shell_NotifyIcon(DWORD action, const NOTIFYICONDATA* icon);

std::vector<NOTIFYICONDATA> TrayIcons(); // of windows that live
// As if somebody had clicked it: posts the icon's message.
void ClickTrayIcon(const NOTIFYICONDATA& icon, UINT mouseMessage);

} // namespace platform
