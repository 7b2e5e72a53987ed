#include "platform/dialog/tray_icon.h"

#include "platform/window/queue.h"
#include "platform/window/window.h"

#include <algorithm>
#include <mutex>

namespace platform {

namespace {

struct Tray
{
    std::mutex lock;
    std::vector<NOTIFYICONDATA> icons;
};

// Removes the icons of destroyed windows and returns the others.
std::vector<NOTIFYICONDATA>& ExistingIcons(Tray& tray)
{
    std::erase_if(tray.icons, [](const NOTIFYICONDATA& icon) { return !IsWindow(icon.hWnd); });
    return tray.icons;
}

Tray& TheTray()
{
    static Tray tray;
    return tray;
}

void TakeChanges(const NOTIFYICONDATA& from, NOTIFYICONDATA& icon)
{
    if (from.uFlags & NIF_MESSAGE)
        icon.uCallbackMessage = from.uCallbackMessage;
    if (from.uFlags & NIF_ICON)
        icon.hIcon = from.hIcon;
    if (from.uFlags & NIF_TIP)
        std::copy(std::begin(from.szTip), std::end(from.szTip), icon.szTip);
    if (from.uFlags & NIF_INFO) {
        std::copy(std::begin(from.szInfo), std::end(from.szInfo), icon.szInfo);
        std::copy(std::begin(from.szInfoTitle), std::end(from.szInfoTitle), icon.szInfoTitle);
        icon.uTimeout = from.uTimeout;
        icon.dwInfoFlags = from.dwInfoFlags;
    }
    icon.uFlags |= from.uFlags;
}

} // namespace

BOOL Shell_NotifyIcon(DWORD action, const NOTIFYICONDATA* wanted)
{
    if (!wanted || !IsWindow(wanted->hWnd))
        return FALSE;
    Tray& tray = TheTray();
    const std::lock_guard guard(tray.lock);
    std::vector<NOTIFYICONDATA>& icons = ExistingIcons(tray);
    const auto icon = std::find_if(icons.begin(), icons.end(), [&](const NOTIFYICONDATA& entry) {
        return entry.hWnd == wanted->hWnd && entry.uID == wanted->uID;
    });
    if ((icon == icons.end()) != (action == NIM_ADD))
        return FALSE;
    switch (action) {
    case NIM_ADD: {
        NOTIFYICONDATA added;
        added.hWnd = wanted->hWnd;
        added.uID = wanted->uID;
        TakeChanges(*wanted, added);
        icons.push_back(added);
        return TRUE;
    }
    case NIM_MODIFY: TakeChanges(*wanted, *icon); return TRUE;
    case NIM_DELETE: icons.erase(icon); return TRUE;
    default: return FALSE;
    }
}

std::vector<NOTIFYICONDATA> TrayIcons()
{
    Tray& tray = TheTray();
    const std::lock_guard guard(tray.lock);
    return ExistingIcons(tray);
}

} // namespace platform
