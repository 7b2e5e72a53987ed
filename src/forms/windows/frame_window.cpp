/*
 * Shows a form's icon and balloons in the tray. Each call builds its record anew in MakeTrayIcon,
 * where window and id identify the icon. The only state is mbTrayIconShown, which separates a
 * lasting icon from one added for a balloon.
 */
#include "forms/windows/frame_window.h"

#include "resources/pictures.h"

#include <algorithm>

namespace client {

namespace {

template <size_t size> void CopyText(WCHAR (&target)[size], const C_StringU& text)
{
    // Leaves room for the closing zero.
    const std::u16string_view source = text.GetView().substr(0, size - 1);
    std::ranges::copy(source, target);
    target[source.size()] = 0;
}

C_StringU Shortened(const C_StringU& text, size_t longest)
{
    constexpr std::u16string_view kDots = u"...";
    const std::u16string_view view = text.GetView();
    // The dots count towards the limit: with 48, a text of 60 keeps 45 characters.
    return view.size() <= longest ? text : C_StringU(view.substr(0, longest - kDots.size())).Concat(kDots.data());
}

} // namespace

// --- Tray -----------------------------------------------------------------------------------------------------------

NOTIFYICONDATA C_DeskfrontFrameWnd::MakeTrayIcon(UINT flags) const
{
    NOTIFYICONDATA icon;
    icon.hWnd = m_hWnd;
    icon.uID = static_cast<UINT>(GetTrayIconId());
    icon.uFlags = flags;
    icon.uCallbackMessage = kTrayMessage;
    const HICON own = static_cast<HICON>(SendMessage(WM_GETICON, 0));
    icon.hIcon = own ? own : LoadIcon(0, kTrayIcon);
    return icon;
}

void C_DeskfrontFrameWnd::ShowTrayIcon(const C_StringU& tip)
{
    NOTIFYICONDATA icon = MakeTrayIcon(NIF_MESSAGE | NIF_ICON | NIF_TIP);
    CopyText(icon.szTip, tip);
    // Modifying fails if there is no icon yet; then it is added.
    if (!Shell_NotifyIcon(NIM_MODIFY, &icon))
        Shell_NotifyIcon(NIM_ADD, &icon);
    mbTrayIconShown = true;
}

void C_DeskfrontFrameWnd::ShowTrayBalloon(C_StringU title, C_StringU text)
{
    constexpr UINT kTimeout = 10000;
    NOTIFYICONDATA icon = MakeTrayIcon(NIF_INFO);
    icon.uTimeout = kTimeout;
    CopyText(icon.szInfoTitle, Shortened(title, 48));
    // An empty text would remove the balloon instead of showing it.
    CopyText(icon.szInfo, text.IsEmpty() ? C_StringU(u" ") : Shortened(text, 200));
    if (Shell_NotifyIcon(NIM_MODIFY, &icon))
        return;
    icon.uFlags = NIF_MESSAGE | NIF_ICON | NIF_TIP | NIF_INFO;
    Shell_NotifyIcon(NIM_ADD, &icon);
}

void C_DeskfrontFrameWnd::RemoveTrayIcon()
{
    const NOTIFYICONDATA icon = MakeTrayIcon(0);
    Shell_NotifyIcon(NIM_DELETE, &icon);
    mbTrayIconShown = false;
}

void C_DeskfrontFrameWnd::OnTrayBalloonGone()
{
    // An icon that came only with the balloon goes with it.
    if (!mbTrayIconShown)
        RemoveTrayIcon();
}

void C_DeskfrontFrameWnd::OnDestroy()
{
    // Needs the window handle, so it comes first.
    RemoveTrayIcon();
    CFrameWnd::OnDestroy();
}

} // namespace client
