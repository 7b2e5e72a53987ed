// The windows of forms: what they do alike, whatever frame they have.
#pragma once

#include "forms/windows/form_base.h"

#include "base/process/input_state.h"

namespace client {

// Joins a window class with the form logic, so that each kind of frame handles messages and keys
// alike. Messages pass through the form first and reach the base window only if the form has no
// use for them.
template <class Window> class T_FormWindow : public Window, public C_Fe_FormBase
{
public:
    using C_Fe_FormBase::C_Fe_FormBase;

    CWnd* GetWindow() const override { return const_cast<T_FormWindow*>(this); }
    CWnd* GetFormWindow() const override { return const_cast<T_FormWindow*>(this); }

protected:
    // The wait cursor is checked first, so that no later handler can replace it. The pending
    // shortcut is sent from a message of its own.
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == WM_SETCURSOR && !GetOwnerController().GetConnection().IsCursorFree())
            return TRUE; // the cursor shows that the client waits
        if (message == kSendShortcutMessage) {
            SendPendingShortcut();
            return 0;
        }
        LRESULT result = 0;
        return HandleMenuMessage(message, wParam, lParam, result) ? result
                                                                  : Window::WindowProc(message, wParam, lParam);
    }
    void OnChar(UINT character, UINT repeat, UINT flags) override
    {
        // Tab moves the focus and Enter is dropped here; other characters go on to the window.
        if (character == VK_TAB)
            MoveFocusByTab(IsShiftDown());
        else if (character != VK_RETURN)
            Window::OnChar(character, repeat, flags);
    }
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override
    {
        if (!MoveFocusInRadioGroup(key))
            Window::OnKeyDown(key, repeat, flags);
    }
};

} // namespace client
