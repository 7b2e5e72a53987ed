// Dialogs: windows of class "#32770" that are created from a table of controls. A modal dialog runs its own message
// loop until EndDialog is called, and disables its owner meanwhile. Tab and the arrow keys move between the controls,
// Enter presses the default button (IDOK when there is none), Escape sends IDCANCEL, and a letter marked with "&"
// selects its control.
#pragma once

#include "platform/controls/button.h"
#include "platform/system/ui_text.h"
#include "platform/window/window.h"

#include <functional>
#include <span>
#include <string>
#include <utility>

namespace platform {

// Positions and sizes are in dialog units: a quarter of the average character width, and an eighth of the line height.
struct DialogItem
{
    int id = 0;
    const WCHAR* className = nullptr; // see controls/controls.h
    DWORD style = 0; // WS_CHILD and WS_VISIBLE are added; WS_DISABLED and kDialogItemHidden are respected
    short x = 0;
    short y = 0;
    short width = 0;
    short height = 0;
    UiText text;
    DWORD exStyle = 0;
};
inline constexpr DWORD kTab = WS_TABSTOP;               // short for tables of items
inline constexpr DWORD kDialogItemHidden = WS_MINIMIZE; // the item is hidden at first

struct DialogTemplate
{
    UiText title;
    DWORD style = 0; // 0: a popup with caption, system menu and a frame that the user cannot resize
    short width = 0;
    short height = 0;
    std::span<const DialogItem> items; // in the order of the Tab key
    DWORD exStyle = 0;
    const WCHAR* face = u"MS Sans Serif";
    int points = 9;
    short x = 0; // relative to the owner's client area; a dialog at 0, 0 is centred over its owner
    short y = 0;
};

inline constexpr DWORD DS_MODALFRAME = 0x80;
inline constexpr DWORD DS_CONTROL = 0x400; // a page inside of another dialog
inline constexpr DWORD DS_CENTER = 0x800;
// The dialog opens while the user may be writing, and a wrong answer would lose his work. Without Alt, his keys do not
// move the focus, and Enter and Escape press the preset button, not one that he has pressed and pulled the mouse off.
inline constexpr DWORD DS_UNASKED = 0x4000;

// Returns true when the message is handled. For WM_INITDIALOG, true means that the first control gets the focus.
using DLGPROC = LRESULT (*)(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam);

struct DialogStart
{
    HWND owner = 0; // a modal dialog closes when it goes, as if cancelled; for templates with WS_CHILD: the parent
    DLGPROC procedure = nullptr;
    LPARAM parameter = 0; // is passed with WM_INITDIALOG
    // Called before the first message of the dialog's window, as with CallAtNextCreation.
    CREATIONPROC creation = nullptr;
    void* object = nullptr;
};
// Creates a modeless dialog. It is shown if its style has WS_VISIBLE.
HWND CreateDialogWindow(const DialogTemplate& dialog, const DialogStart& start);
// Runs a modal dialog. Returns the result that EndDialog got, or -1 when the window could not be created.
LONG_PTR RunDialog(const DialogTemplate& dialog, const DialogStart& start);
// Does the same with an existing window, and destroys it. Of its owners, only the end of the top-level one closes it.
LONG_PTR RunDialogWindow(HWND dialog, HWND owner);
// Ends a modal dialog. A modeless one is only hidden.
BOOL EndDialog(HWND dialog, LONG_PTR result);

// Message loops that serve a modeless dialog call this for every message. Returns true when it was a key for the dialog
// and is handled.
BOOL IsDialogMessage(HWND dialog, MSG* message);
// All message loops of the platform first pass their messages to this filter. When it returns true, the message is
// dropped.
using LoopFilter = BOOL (*)(MSG* message);
LoopFilter SetLoopFilter(LoopFilter filter); // returns the previous filter
bool AskLoopFilter(MSG* message);

LRESULT DefDlgProc(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam);
// With lParam 1, wParam is the control; with lParam 0, wParam 0 means the next control and 1 the previous one.
inline constexpr UINT WM_NEXTDLGCTL = 0x2C2;

BOOL MapDialogRect(HWND dialog, RECT* rect); // converts dialog units to pixels

BOOL SetDlgItemText(HWND dialog, int id, const WCHAR* text);
std::u16string DlgItemText(HWND dialog, int id);
int GetDlgItemText(HWND dialog, int id, WCHAR* text, int size);
LRESULT SendDlgItemMessage(HWND dialog, int id, UINT message, WPARAM wParam, LPARAM lParam);
BOOL CheckDlgButton(HWND dialog, int id, UINT check);
UINT IsDlgButtonChecked(HWND dialog, int id);

HWND ModalDialog(); // the innermost modal dialog of this thread; 0: none
// Handles the next message as the loop of that dialog would. Used by tests. Returns false when there is no message.
bool PumpDialogMessage();

// Called before the loop of a modal dialog begins, when its window is complete. When it returns true, the loop is left
// out, and the dialog ends with IDCANCEL unless EndDialog was called. Tests use it to act as the user.
using DialogHook = std::function<bool(HWND dialog)>;
DialogHook SetDialogHook(DialogHook hook);

} // namespace platform
