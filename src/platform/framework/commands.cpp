// How commands and notifications reach the object that handles them.
#include "platform/framework/command.h"
#include "platform/framework/wnd.h"
#include "platform/menu/menu.h"

namespace platform {

// Sorts a message by its code into one of the three handlers, whose answer ends or continues the
// search. `extra` is used only for updates and must then point to a CCmdUI.
BOOL CCmdTarget::OnCmdMsg(UINT id, int code, void* extra)
{
    switch (code) {
    case CN_COMMAND: return OnExecuteCommand(id);
    case CN_UPDATE_COMMAND_UI: return OnUpdateCommand(static_cast<CCmdUI*>(extra));
    default: return OnControlCommand(id, code);
    }
}

void CCmdUI::Enable(BOOL on)
{
    m_bEnableChanged = TRUE;
    m_bEnabled = on;
    // Without a menu the answer is only recorded in the fields, which is all that CWnd::OnCommand
    // needs.
    if (m_hMenu)
        EnableMenuItem(m_hMenu, m_nIndex, MF_BYPOSITION | (on ? MF_ENABLED : MF_DISABLED | MF_GRAYED));
}

void CCmdUI::SetCheck(int check)
{
    // A menu item knows only two states here, so 2 is shown as a check mark like 1.
    if (m_hMenu)
        CheckMenuItem(m_hMenu, m_nIndex, MF_BYPOSITION | (check ? MF_CHECKED : MF_UNCHECKED));
}

void CCmdUI::SetText(const WCHAR* text)
{
    MENUITEMINFO info;
    info.fMask = MIIM_STRING;
    info.dwTypeData = const_cast<WCHAR*>(text);
    if (m_hMenu)
        SetMenuItemInfo(m_hMenu, m_nIndex, TRUE, &info);
}

BOOL CCmdUI::DoUpdate(CCmdTarget* target, BOOL disableIfNobodyAnswers)
{
    // Cleared first, because the same object may be asked about one command after another.
    m_bEnableChanged = FALSE;
    const BOOL answered = target->OnCmdMsg(m_nID, CN_UPDATE_COMMAND_UI, this);
    // A handler that called Enable but reported the message as unhandled keeps its setting.
    if (!answered && disableIfNobodyAnswers && !m_bEnableChanged)
        Enable(FALSE);
    return answered;
}

BOOL CWnd::OnCommand(WPARAM wParam, LPARAM lParam)
{
    const auto control = static_cast<HWND>(lParam);
    if (control) {
        // The message holds only the lower half of the control's number.
        const int id = platform::GetDlgCtrlID(control);
        // A control numbered 70000 arrives as 4464, the lower half of 70000, and the whole number
        // is passed on. If the halves differ, the sender used a number of its own, and that one
        // counts.
        const bool whole = LOWORD(id) == LOWORD(wParam);
        // A clicked button sends the code 0, which equals CN_COMMAND, so the click runs as a
        // command.
        return OnCmdMsg(whole ? static_cast<UINT>(id) : LOWORD(wParam), HIWORD(wParam), nullptr);
    }
    // A menu item or button may show an outdated state, so the command runs only if it is enabled at this moment.
    CCmdUI state(LOWORD(wParam));
    // With FALSE, a command for which no object answers stays enabled and is still offered below.
    state.DoUpdate(this, FALSE);
    // A disabled command counts as handled, so it goes no further.
    return !state.m_bEnabled || OnCmdMsg(state.m_nID, CN_COMMAND, nullptr);
}

// --- Messages reflected to the control ------------------------------------------------------------------------------

BOOL CWnd::Reflect(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    // Writes the result only when the control took the message; otherwise the caller's value
    // stays.
    const auto answer = [result](BOOL taken, LRESULT value) {
        if (taken)
            *result = value;
        return taken;
    };
    const auto control = [](auto word) { return FromHandlePermanent(static_cast<HWND>(word)); };

    switch (message) {
    case WM_COMMAND: {
        CWnd* wnd = control(lParam);
        return wnd && answer(wnd->OnReflectedCommand(HIWORD(wParam)), 0);
    }
    case WM_NOTIFY: {
        auto* header = reinterpret_cast<NMHDR*>(lParam);
        CWnd* wnd = header ? control(header->hwndFrom) : nullptr;
        return wnd && wnd->OnReflectedNotify(header, result);
    }
    case WM_DRAWITEM: {
        auto* item = reinterpret_cast<DRAWITEMSTRUCT*>(lParam);
        // For a menu, hwndItem holds a menu and not a window, so it must not be looked up.
        CWnd* wnd = item->CtlType == ODT_MENU ? nullptr : control(item->hwndItem);
        return wnd && answer(wnd->OnReflectedDrawItem(item), TRUE);
    }
    case WM_MEASUREITEM: {
        auto* item = reinterpret_cast<MEASUREITEMSTRUCT*>(lParam);
        const MSG* current = GetCurrentMessage();
        // This structure names the control only by its number, so the control is searched for in
        // the window that is receiving the current message.
        CWnd* wnd = item->CtlType == ODT_MENU || !current
                        ? nullptr
                        : control(platform::GetDlgItem(current->hwnd, static_cast<int>(item->CtlID)));
        return wnd && answer(wnd->OnReflectedMeasureItem(item), TRUE);
    }
    default: { // the colours of a control
        CWnd* wnd = control(lParam);
        if (!wnd)
            return FALSE;
        CDC dc(static_cast<HDC>(wParam));
        // The colour messages are numbered in a row, so the difference is the kind of control:
        // WM_CTLCOLOREDIT, 0x133, less 0x132 gives 1.
        const HBRUSH brush = wnd->OnReflectedCtlColor(&dc, message - WM_CTLCOLORMSGBOX);
        return answer(brush != 0, brush);
    }
    }
}

} // namespace platform
