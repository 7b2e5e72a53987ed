/*
 * Keeps the search and the replace dialog for syntax editors, of which at most one exists at a
 * time: opening either destroys the other. A dialog is attached to an editor, reads its fields
 * through TakeSearch, lets the editor search and then moves off the selection. Closing only hides
 * it, so its place and choices last until it is destroyed. The histories outlive the dialogs, and
 * the functions at the end keep the dialogs in step with the editors they point at.
 */
#include "editors/find_dialogs.h"

#include "gui/monitors.h"
#include "resources/texts/script_editor.h"

#include "platform/controls/button.h"
#include "platform/controls/combo_box.h"
#include "platform/controls/controls.h"
#include "platform/dialog/message_box.h"

#include <algorithm>
#include <deque>

namespace client {

namespace {

// Both dialogs give their common controls the same ids, which lets the shared base class work on
// either.
enum Item : int {
    kFindText = 177,
    kFindNext = 178,
    kUp = 181,
    kDownwards = 182,
    kMatchCase = 191,
    kWholeWord = 193,
    kInSelection = 197,
    kInWholeFile = 198,
    kReplaceText = 240,
    kReplace = 241,
    kReplaceAll = 242,
};

constexpr DWORD kCombo = WS_TABSTOP | WS_VSCROLL | CBS_DROPDOWN | CBS_AUTOHSCROLL;
constexpr DWORD kCheck = WS_TABSTOP | BS_AUTOCHECKBOX;
// WS_GROUP starts a set of radio buttons, in which checking one clears the others. The second
// button lacks it, and kFindNext carries it again to end the set.
constexpr DWORD kFirstRadio = WS_TABSTOP | WS_GROUP | BS_AUTORADIOBUTTON;

constexpr DialogItem kFindItems[] = {
    {-1, WC_STATIC, 0, 7, 9, 62, 10, texts::kFindLabel},
    {kFindText, WC_COMBOBOX, kCombo, 71, 7, 188, 90, {}},
    {kWholeWord, WC_BUTTON, kCheck, 7, 32, 125, 12, texts::kWholeWord},
    {kMatchCase, WC_BUTTON, kCheck, 7, 48, 125, 12, texts::kLetterCase},
    {-1, WC_BUTTON, BS_GROUPBOX, 137, 27, 122, 34, texts::kDirection},
    {kUp, WC_BUTTON, kFirstRadio, 143, 41, 54, 12, texts::kBackwards},
    {kDownwards, WC_BUTTON, BS_AUTORADIOBUTTON, 199, 41, 56, 12, texts::kForwards},
    {kFindNext, WC_BUTTON, WS_TABSTOP | WS_GROUP | BS_DEFPUSHBUTTON, 266, 7, 66, 14, texts::kFindNext},
    {IDCANCEL, WC_BUTTON, WS_TABSTOP, 266, 25, 66, 14, texts::kCancel},
};
const DialogTemplate kFindLook{.title = texts::kSearchTitle, .width = 339, .height = 68, .items = kFindItems};

constexpr DialogItem kReplaceItems[] = {
    {-1, WC_STATIC, 0, 7, 9, 62, 10, texts::kFindLabel},
    {kFindText, WC_COMBOBOX, kCombo, 71, 7, 188, 90, {}},
    {-1, WC_STATIC, 0, 7, 26, 62, 10, texts::kReplaceLabel},
    {kReplaceText, WC_COMBOBOX, kCombo, 71, 24, 188, 90, {}},
    {kWholeWord, WC_BUTTON, kCheck, 7, 46, 125, 12, texts::kWholeWord},
    {kMatchCase, WC_BUTTON, kCheck, 7, 62, 125, 12, texts::kLetterCase},
    {-1, WC_BUTTON, BS_GROUPBOX, 137, 41, 122, 34, texts::kReplaceIn},
    {kInSelection, WC_BUTTON, kFirstRadio, 143, 55, 54, 12, texts::kInSelection},
    {kInWholeFile, WC_BUTTON, BS_AUTORADIOBUTTON, 199, 55, 56, 12, texts::kInWholeFile},
    {kFindNext, WC_BUTTON, WS_TABSTOP | WS_GROUP | BS_DEFPUSHBUTTON, 266, 7, 66, 14, texts::kFindNext},
    {kReplace, WC_BUTTON, WS_TABSTOP, 266, 24, 66, 14, texts::kReplaceOne},
    {kReplaceAll, WC_BUTTON, WS_TABSTOP, 266, 41, 66, 14, texts::kReplaceAll},
    {IDCANCEL, WC_BUTTON, WS_TABSTOP, 266, 58, 66, 14, texts::kCancel},
};
const DialogTemplate kReplaceLook{.title = texts::kReplace, .width = 340, .height = 81, .items = kReplaceItems};

std::unique_ptr<C_SearchDlg> g_SearchDialog;
std::unique_ptr<C_ReplaceDlg> g_ReplaceDialog;

// The newest text comes first. Both dialogs use the same texts to search for.
using History = std::deque<std::u16string>;
History g_FindHistory;
History g_ReplaceHistory;

// What the user types next replaces the text.
void ShowText(HWND dialog, int id, const char16_t* text)
{
    SetDlgItemText(dialog, id, text);
    // The selection runs from 0 to 0xFFFF, which stands for -1 and means the end of the text.
    SendDlgItemMessage(dialog, id, CB_SETEDITSEL, 0, static_cast<LPARAM>(MAKELONG(0, 0xFFFF)));
}

void FillCombo(HWND dialog, int id, const History& history, const std::u16string& text)
{
    // This also empties the edit field, so the text has to be set again after the list is filled.
    SendDlgItemMessage(dialog, id, CB_RESETCONTENT, 0, 0);
    for (const std::u16string& entry : history)
        SendDlgItemMessage(dialog, id, CB_ADDSTRING, 0, reinterpret_cast<LPARAM>(entry.c_str()));
    ShowText(dialog, id, text.c_str());
}

// Reads a field and moves its text to the front of the history. An equal entry is erased first, so
// if the list holds b, a, then using a gives a, b. The list grows by one entry at most, so
// dropping one keeps the limit of ten. An empty text is entered too.
std::u16string TakeText(HWND dialog, int id, History& history)
{
    constexpr size_t kLongest = 10;
    const std::u16string text = DlgItemText(dialog, id);
    std::erase(history, text);
    history.push_front(text);
    if (history.size() > kLongest)
        history.pop_back();
    FillCombo(dialog, id, history, text);
    return text;
}

// Also reaches a dialog that is hidden at the moment.
template <class Use> void ForEachDialog(Use use)
{
    if (g_SearchDialog)
        use(*g_SearchDialog);
    if (g_ReplaceDialog)
        use(*g_ReplaceDialog);
}

} // namespace

// --- What both dialogs share ----------------------------------------------------------------------------------------

void C_EditorFindDialog::ShowAt(const DialogTemplate& look, const C_StringU& text)
{
    // An empty argument keeps the former text. This comes before Create because OnInitDialog fills
    // the field from mText.
    if (!text.IsEmpty())
        mText = text;
    if (!m_hWnd) {
        Create(look);
        POINT pointer;
        GetCursorPos(&pointer);
        RECT place = WindowRect();
        // The pointer ends up 200 pixels right of the window's corner and 25 below it: with the
        // pointer at 500, 300 the window starts at 300, 275, unless the work area forces it
        // elsewhere.
        OffsetRect(&place, pointer.x - 200 - place.left, pointer.y - 25 - place.top);
        ClampRectToWorkArea(place, pointer);
        SetWindowPos(0, place.left, place.top, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    }
    ShowWindow(SW_SHOWNORMAL);
    BringWindowToTop();
    SetFindText(mText);
    GotoDlgCtrl(GetDlgItem(kFindText));
}

void C_EditorFindDialog::SetFindText(const C_StringU& text)
{
    mText = text;
    ShowText(m_hWnd, kFindText, text.GetText());
}

void C_EditorFindDialog::MoveOffSelection()
{
    const S_EditorRange selection = mEditor->GetSelection();
    const auto find = [this](unsigned message, intptr_t position) {
        return static_cast<LONG>(mEditor->Call(message, 0, position));
    };
    RECT found{find(SCI_POINTXFROMPOSITION, selection.begin), find(SCI_POINTYFROMPOSITION, selection.begin),
               find(SCI_POINTXFROMPOSITION, selection.end), find(SCI_POINTYFROMPOSITION, selection.end)};
    // The editor reports the top of a line, so the height of a line is added to cover the last
    // one: an end at 100 with lines of 16 gives 116.
    found.bottom += static_cast<LONG>(mEditor->Call(SCI_TEXTHEIGHT));
    mEditor->ClientToScreen(&found);
    RECT place = WindowRect();
    MoveOff(place, found);
    SetWindowPos(0, place.left, place.top, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

// WM_USER is answered here with a fixed number and goes no further; TRUE says that the result
// holds the answer.
BOOL C_EditorFindDialog::OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result)
{
    constexpr LRESULT kFindDialogSign = 0x46696E64;
    if (message != WM_USER)
        return CDialog::OnWndMsg(message, wParam, lParam, result);
    *result = kFindDialogSign;
    return TRUE;
}

// Runs inside Create, so the editor must already be attached. The check boxes start as the
// editor's last search had them.
BOOL C_EditorFindDialog::OnInitDialog()
{
    CDialog::OnInitDialog();
    FillCombo(m_hWnd, kFindText, g_FindHistory, std::u16string(mText.GetView()));
    CheckDlgButton(kMatchCase, mEditor->GetLastSearch().matchesCase);
    CheckDlgButton(kWholeWord, mEditor->GetLastSearch().isWholeWord);
    return FALSE;
}

void C_EditorFindDialog::OnCancel()
{
    if (mEditor->IsWindowVisible() && mEditor->IsWindowEnabled()) // the server may have hidden it meanwhile
        mEditor->SetFocus();
    EndDialog(IDCANCEL); // only hides the dialog
}

C_SyntaxEditor::S_Search C_EditorFindDialog::TakeSearch()
{
    // Taking the text also puts it into the shared history, refills the field and selects it,
    // ready for a new entry.
    mText = C_StringU(TakeText(m_hWnd, kFindText, g_FindHistory));
    GotoDlgCtrl(GetDlgItem(kFindText));
    return {mText, IsDlgButtonChecked(kMatchCase) != 0, IsDlgButtonChecked(kWholeWord) != 0};
}

// --- Finding --------------------------------------------------------------------------------------------------------

void C_SearchDlg::OpenFindDialog(C_SyntaxEditor& editor, const C_StringU& text)
{
    g_ReplaceDialog.reset();
    if (!g_SearchDialog)
        g_SearchDialog.reset(new C_SearchDlg(editor));
    g_SearchDialog->Attach(editor);
    g_SearchDialog->ShowAt(kFindLook, text);
}

BOOL C_SearchDlg::OnInitDialog()
{
    // Set once when the window is created, so a later choice of direction survives closing and
    // reopening.
    CheckDlgButton(kDownwards, TRUE);
    return C_EditorFindDialog::OnInitDialog();
}

BOOL C_SearchDlg::OnExecuteCommand(UINT id)
{
    if (id != kFindNext)
        return C_EditorFindDialog::OnExecuteCommand(id);
    const C_SyntaxEditor::S_Search search = TakeSearch();
    IsDlgButtonChecked(kDownwards) ? mEditor->FindNext(search) : mEditor->FindPrevious(search);
    // Comes after the search, since it goes by the selection that the search leaves.
    MoveOffSelection();
    return TRUE;
}

// --- Replacing ------------------------------------------------------------------------------------------------------

void C_ReplaceDlg::Open(C_SyntaxEditor& editor, const C_StringU& text)
{
    g_SearchDialog.reset();
    if (!g_ReplaceDialog)
        g_ReplaceDialog.reset(new C_ReplaceDlg(editor));
    g_ReplaceDialog->Attach(editor);
    g_ReplaceDialog->ShowAt(kReplaceLook, text);
    // Follows ShowAt, which creates the control and settles mText, whether it was passed now or
    // kept from before.
    g_ReplaceDialog->GetDlgItem(kInSelection)->EnableWindow(!g_ReplaceDialog->mText.IsEmpty());
}

BOOL C_ReplaceDlg::OnInitDialog()
{
    FillCombo(m_hWnd, kReplaceText, g_ReplaceHistory, {});
    CheckDlgButton(kInWholeFile, TRUE);
    return C_EditorFindDialog::OnInitDialog();
}

BOOL C_ReplaceDlg::OnExecuteCommand(UINT id)
{
    switch (id) {
    case kFindNext:
        mEditor->FindNext(TakeSearch());
        MoveOffSelection();
        return TRUE;
    case kReplace: Replace(false); return TRUE;
    case kReplaceAll: Replace(true); return TRUE;
    case kInSelection:
    case kInWholeFile:
        // Finding and replacing one at a time ignore this choice; only kReplaceAll heeds the
        // selection, so the other two buttons are disabled for it.
        for (const int button : {kFindNext, kReplace})
            GetDlgItem(button)->EnableWindow(id == kInWholeFile);
        return TRUE;
    default: return C_EditorFindDialog::OnExecuteCommand(id);
    }
}

void C_ReplaceDlg::Replace(bool all)
{
    // Both texts enter their histories even if the editor is read-only. TakeSearch moves the focus
    // to the search field, so it is put on the replacement again afterwards.
    const C_StringU by(TakeText(m_hWnd, kReplaceText, g_ReplaceHistory));
    const C_SyntaxEditor::S_Search search = TakeSearch();
    GotoDlgCtrl(GetDlgItem(kReplaceText));
    if (mEditor->IsReadOnly())
        return;
    if (all) {
        const bool isInSelection = IsDlgButtonChecked(kInSelection) != 0;
        mEditor->ReplaceAll(search, by, isInSelection ? std::optional(mEditor->GetSelection()) : std::nullopt);
        return;
    }
    // A selection that is no match is left alone, and the click only looks for the next one. To
    // turn cat into dog, the first click selects cat; the second replaces it and goes on to the
    // next.
    if (mEditor->IsSelected(search))
        mEditor->ReplaceSelectionU(by);
    mEditor->FindNext(search);
    MoveOffSelection();
}

// --- For editors ----------------------------------------------------------------------------------------------------

void AttachFindDialogs(C_SyntaxEditor& editor)
{
    ForEachDialog([&editor](C_EditorFindDialog& dialog) {
        // A dialog already attached to this editor keeps the text that the user may be typing.
        if (dialog.GetEditor() == &editor)
            return;
        dialog.Attach(editor);
        // An editor without a last search leaves the former text standing.
        if (!editor.GetLastSearch().text.IsEmpty())
            dialog.SetFindText(editor.GetLastSearch().text);
    });
}

void ShowSearchInDialogs(const C_SyntaxEditor& editor, const C_StringU& text)
{
    ForEachDialog([&](C_EditorFindDialog& dialog) {
        if (dialog.GetEditor() != &editor)
            return;
        dialog.SetFindText(text);
        dialog.MoveOffSelection();
    });
}

void CloseFindDialogsOf(const C_SyntaxEditor& editor)
{
    // The dialog holds on to its editor, so it is destroyed and not just hidden. Otherwise a later
    // command would call an editor that is gone.
    if (g_SearchDialog && g_SearchDialog->GetEditor() == &editor)
        g_SearchDialog.reset();
    if (g_ReplaceDialog && g_ReplaceDialog->GetEditor() == &editor)
        g_ReplaceDialog.reset();
}

} // namespace client
