// Commands: numbers that menus, toolbars and keys send, looking for whoever carries them out.
//
// A command runs through the objects that may care: the active view, its frame, the application. Before it runs, and
// whenever a menu opens or a thread becomes idle, the same way is asked whether it is enabled.
#pragma once

#include "platform/system/types.h"

namespace platform {

class CCmdUI;
class CWnd;

// What OnCmdMsg is about; any other number is a control's notification.
inline constexpr int CN_COMMAND = 0;
inline constexpr int CN_UPDATE_COMMAND_UI = -1; // `extra` is the CCmdUI
inline constexpr int CN_EVENT = -2;

// Commands with a fixed number.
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

    // True: handled, the search ends. Objects that know others ask them here, before or after themselves.
    virtual BOOL OnCmdMsg(UINT id, int code, void* extra);

protected:
    // The object's own commands. Whoever carries one out also answers the question about it: toolbars disable a button
    // that nobody speaks for.
    virtual BOOL OnExecuteCommand(UINT id);
    virtual BOOL OnUpdateCommand(CCmdUI* item);
    // A notification of a control that the control itself did not take.
    virtual BOOL OnControlCommand(UINT id, int code);
};

// The question "how does this command stand?", and the place where the answer shows: a menu item, a button, or nothing.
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
    virtual void SetRadio(BOOL on = TRUE) { SetCheck(on); }
    virtual void SetText(const WCHAR* text);

    // The answer is no answer: the search goes on.
    void ContinueRouting() { m_bContinueRouting = TRUE; }
    // Asks. False when nobody answered; the item is disabled then, if that is wanted.
    BOOL DoUpdate(CCmdTarget* target, BOOL disableIfNobodyAnswers);

    UINT m_nID = 0;
    UINT m_nIndex = 0; // place in the menu or toolbar
    HMENU m_hMenu = 0;
    CWnd* m_pOther = nullptr; // the toolbar or status bar
    BOOL m_bEnableChanged = FALSE;
    BOOL m_bContinueRouting = FALSE;
    BOOL m_bEnabled = TRUE;
};

} // namespace platform
