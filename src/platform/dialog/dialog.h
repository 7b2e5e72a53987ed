// Dialogs: windows of class "#32770" that are made from a table of controls.
//
// A modal dialog runs a loop of its own until EndDialog, and its owner is disabled meanwhile. Tab and the arrow keys
// walk between the controls, Enter presses the default button (IDOK when there is none), Escape means IDCANCEL, "&"
// letters choose their control.
#pragma once

#include "platform/controls/button.h"
#include "platform/system/ui_text.h"
#include "platform/window/window.h"

#include <functional>
#include <span>
#include <string>
#include <utility>

namespace platform {

// Places are in dialog units: a quarter of the average character's width, an eighth of the line height.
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
// The item begins invisible.
inline constexpr DWORD kDialogItemHidden = WS_MINIMIZE;

struct DialogTemplate
{
    UiText title;
    DWORD style = 0; // 0: a popup with caption, system menu and a frame that cannot be dragged
    short width = 0;
    short height = 0;
    std::span<const DialogItem> items; // in the order of the Tab key
    DWORD exStyle = 0;
    const WCHAR* face = u"MS Sans Serif";
    int points = 9;
    short x = 0; // from the owner's client area; a dialog at 0, 0 stands in the middle of its owner
    short y = 0;
};

inline constexpr DWORD DS_SETFONT = 0x40;
inline constexpr DWORD DS_MODALFRAME = 0x80;
inline constexpr DWORD DS_CONTROL = 0x400; // a page inside another dialog
inline constexpr DWORD DS_CENTER = 0x800;

// The resource tables keep templates under numbers: the record of ResourceKind::Dialog is a DialogTemplate.
void RegisterDialogs(std::span<const std::pair<UINT, const DialogTemplate*>> dialogs);
const DialogTemplate* FindDialogTemplate(UINT id);

// A true answer: the message is done. For WM_INITDIALOG it means that the first control gets the focus.
using DLGPROC = LRESULT (*)(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam);

struct DialogStart
{
    HWND owner = 0; // or, for templates with WS_CHILD, the parent
    DLGPROC procedure = nullptr;
    LPARAM parameter = 0; // comes with WM_INITDIALOG
    // Called before the first message of the dialog's window, as by CallAtNextCreation.
    BIRTHPROC birth = nullptr;
    void* object = nullptr;
};
// Modeless. It appears when the style has WS_VISIBLE.
HWND CreateDialogWindow(const DialogTemplate& dialog, const DialogStart& start);
// Modal. Answers what EndDialog was given; -1 when there was no window.
LONG_PTR RunDialog(const DialogTemplate& dialog, const DialogStart& start);
// The same for a window that exists already and plays the part of a dialog: shows it, runs it and destroys it.
LONG_PTR RunDialogWindow(HWND dialog, HWND owner);
// A modeless dialog is only hidden.
BOOL EndDialog(HWND dialog, LONG_PTR result);

// Loops that carry a modeless dialog ask this for every message; true: it was a key of the dialog and is done.
BOOL IsDialogMessage(HWND dialog, MSG* message);
// All loops of this layer show their messages here before anybody else sees them; true swallows one.
using LoopFilter = BOOL (*)(MSG* message);
LoopFilter SetLoopFilter(LoopFilter filter); // answers the former one
bool AskLoopFilter(MSG* message);

LRESULT DefDlgProc(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam);
inline constexpr UINT WM_NEXTDLGCTL = 0x2C2; // a window and 1, or forwards (0) and backwards (1)

BOOL MapDialogRect(HWND dialog, RECT* rect); // from dialog units to pixels

BOOL SetDlgItemText(HWND dialog, int id, const WCHAR* text);
std::u16string DlgItemText(HWND dialog, int id);
int GetDlgItemText(HWND dialog, int id, WCHAR* text, int size);
LRESULT SendDlgItemMessage(HWND dialog, int id, UINT message, WPARAM wParam, LPARAM lParam);
BOOL CheckDlgButton(HWND dialog, int id, UINT check);
UINT IsDlgButtonChecked(HWND dialog, int id);

HWND ModalDialog(); // the thread's innermost one that runs; 0 for none
// For test screens: does with the next message what that dialog's loop would do. False when none is there.
bool PumpDialogMessage();

// Asked before a modal dialog's loop begins, when its window is complete. True: it does not wait for the user, and ends
// with IDCANCEL when EndDialog was not called. Tests play the user here.
using DialogHook = std::function<bool(HWND dialog)>;
DialogHook SetDialogHook(DialogHook hook);

} // namespace platform
