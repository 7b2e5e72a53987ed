// Commands: numbers that menus, toolbars and keys send, and how they find the object that carries them out.
//
// A command is offered to the active view, its frame and the application, in this order. Before it runs, and whenever a
// menu opens or a thread becomes idle, the same objects are asked whether it is enabled.
#pragma once

#include "platform/system/types.h"

namespace platform {

class CCmdUI;
class CWnd;

// Codes for OnCmdMsg; any other number is a control's notification.
inline constexpr int CN_COMMAND = 0;
inline constexpr int CN_UPDATE_COMMAND_UI = -1; // `extra` is the CCmdUI

enum StandardCommand : UINT {
    ID_FILE_SAVE_AS = 57603,
    ID_FILE_PRINT_SETUP = 57606,
    ID_FILE_PRINT = 57607,
    ID_FILE_PRINT_PREVIEW = 57609,
    ID_EDIT_COPY = 57634,
    ID_EDIT_CUT = 57635,
    ID_EDIT_FIND = 57636,
    ID_EDIT_PASTE = 57637,
    ID_EDIT_REPLACE = 57641,
    ID_EDIT_SELECT_ALL = 57642,
    ID_EDIT_UNDO = 57643,
    ID_EDIT_REDO = 57644,
};

class CCmdTarget
{
public:
    virtual ~CCmdTarget() = default;

    // Returns true when the message was handled, which ends the search. An object that passes messages on to others
    // does so here.
    virtual BOOL OnCmdMsg(UINT id, int code, void* extra);

protected:
    // The object's own commands. An object that carries out a command must also answer OnUpdateCommand for it, because
    // toolbars disable a button for which no object answers.
    virtual BOOL OnExecuteCommand(UINT /*id*/) { return FALSE; }
    virtual BOOL OnUpdateCommand(CCmdUI* /*item*/) { return FALSE; }
    // A notification of a control that the control itself did not take.
    virtual BOOL OnControlCommand(UINT /*id*/, int /*code*/) { return FALSE; }
};

// Asks whether a command is enabled or checked, and shows the answer: in a menu item, in a button, or nowhere.
class CCmdUI
{
public:
    explicit CCmdUI(UINT id = 0)
        : m_nID(id)
    {
    }
    virtual ~CCmdUI() = default;

    virtual void Enable(BOOL on = TRUE);
    virtual void SetCheck(int check = 1); // 0 off, 1 on, 2 neither
    virtual void SetText(const WCHAR* text);

    // Asks the target. Returns false when no object answered; the item is then disabled, if that is wanted.
    BOOL DoUpdate(CCmdTarget* target, BOOL disableIfNobodyAnswers);

    UINT m_nID = 0;
    UINT m_nIndex = 0; // place in the menu
    HMENU m_hMenu = 0;
    CWnd* m_pOther = nullptr; // the toolbar or status bar
    BOOL m_bEnableChanged = FALSE;
    BOOL m_bEnabled = TRUE;
};

} // namespace platform
