/*
 * Keeps a list of tray icons, guarded by one lock, and shows them and their balloons through the
 * display. Shell_NotifyIcon checks a request against the list, merges it into the stored record,
 * shows the result and then stores it again. What the user does with an icon comes back through
 * Reporter as a message posted to the icon's window.
 */
#include "platform/dialog/tray_icon.h"

#include "platform/display/display.h"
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
    // Tray::lock must be held here and as long as the returned reference is used, because it is
    // the shared list itself.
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
    // Flags add up: an icon added with NIF_ICON (0x2) and later given a NIF_TIP (0x4) has 0x6.
    icon.uFlags |= from.uFlags;
}

// Sends the message that the window wants for its icon.
std::function<void(LPARAM what)> Reporter(const NOTIFYICONDATA& icon)
{
    return [window = icon.hWnd, message = icon.uCallbackMessage, id = icon.uID](LPARAM what) {
        if (message)
            PostMessage(window, message, id, what);
    };
}

void ShowIcon(const NOTIFYICONDATA& icon)
{
    const auto onButton = [report = Reporter(icon)](MouseButton button, bool down) {
        switch (button) {
        case MouseButton::Left: return report(down ? WM_LBUTTONDOWN : WM_LBUTTONUP);
        case MouseButton::Right: return report(down ? WM_RBUTTONDOWN : WM_RBUTTONUP);
        default: return report(down ? WM_MBUTTONDOWN : WM_MBUTTONUP);
        }
    };
    const TrayIcon shown{icon.hIcon, icon.szTip, onButton};
    GetDisplay().ShowTrayIcon(icon.hWnd, icon.uID, &shown);
}

void ShowBalloon(const NOTIFYICONDATA& icon)
{
    const auto onEnd = [report = Reporter(icon)](BalloonEnd end) {
        report(end == BalloonEnd::Clicked   ? NIN_BALLOONUSERCLICK
               : end == BalloonEnd::Expired ? NIN_BALLOONTIMEOUT
                                            : NIN_BALLOONHIDE);
    };
    GetDisplay().ShowBalloon(icon.hWnd, icon.uID,
                             {icon.szInfoTitle, icon.szInfo, icon.hIcon, static_cast<int>(icon.uTimeout), onEnd});
}

} // namespace

BOOL Shell_NotifyIcon(DWORD action, const NOTIFYICONDATA* wanted)
{
    if (!wanted || !IsWindow(wanted->hWnd) || action > NIM_DELETE)
        return FALSE;
    Tray& tray = TheTray();
    const auto isSame = [&](const NOTIFYICONDATA& icon) {
        return icon.hWnd == wanted->hWnd && icon.uID == wanted->uID;
    };
    NOTIFYICONDATA icon;
    icon.hWnd = wanted->hWnd;
    icon.uID = wanted->uID;
    {
        // The lock covers just this block, so it is not held while the display is called.
        const std::lock_guard guard(tray.lock);
        std::vector<NOTIFYICONDATA>& icons = ExistingIcons(tray);
        const auto known = std::ranges::find_if(icons, isSame);
        if ((known == icons.end()) != (action == NIM_ADD))
            return FALSE;
        // A change starts from the stored record, so fields without a flag keep their values; a
        // new icon starts from the defaults.
        if (action == NIM_MODIFY)
            icon = *known;
        else if (action == NIM_DELETE)
            icons.erase(known);
    }
    if (action == NIM_DELETE) {
        GetDisplay().ShowTrayIcon(icon.hWnd, icon.uID, nullptr);
        return TRUE;
    }
    TakeChanges(*wanted, icon);
    // The flags of this request decide, not the sum in icon, which would show an old balloon again
    // with each later change.
    if (wanted->uFlags & NIF_INFO)
        ShowBalloon(icon);
    ShowIcon(icon);
    const std::lock_guard guard(tray.lock);
    // The list may have changed while it was unlocked, so the old entry is looked up again.
    std::erase_if(tray.icons, isSame);
    tray.icons.push_back(icon);
    return TRUE;
}

std::vector<NOTIFYICONDATA> TrayIcons()
{
    Tray& tray = TheTray();
    const std::lock_guard guard(tray.lock);
    // The copy is made before the lock is released.
    return ExistingIcons(tray);
}

} // namespace platform
