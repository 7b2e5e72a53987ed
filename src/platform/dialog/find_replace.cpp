/*
 * Asks for a search text in a modeless dialog and reports each request to the owner. FindText and
 * ReplaceText differ only in their template; OpenSearch creates the window, and Procedure fills it
 * from the caller's FINDREPLACE and keeps the pointer in GWL_USERDATA. NotifyOwner writes the
 * user's input back to that same record and sends it, so dialog and owner share it until the
 * message with FR_DIALOGTERM.
 */
#include "platform/dialog/find_replace.h"

#include "platform/controls/controls.h"
#include "platform/controls/edit.h"
#include "platform/dialog/dialog.h"
#include "platform/dialog/dialog_texts.h"
#include "platform/dialog/message_box.h"
#include "platform/window/queue.h"

namespace platform {

namespace {

enum SearchItem { kFind = 100, kReplace, kWholeWord, kMatchCase, kUp, kDown, kReplaceNow, kReplaceAll };

// WS_GROUP on kUp starts the pair of radio buttons, and WS_GROUP on IDOK ends it, so that checking
// one direction unchecks the other.
const DialogItem kFindItems[] = {
    {-1, WC_STATIC, 0, 7, 9, 46, 10, texts::kFindWhat},
    {kFind, WC_EDIT, kTab | WS_BORDER | ES_AUTOHSCROLL, 55, 7, 120, 13},
    {kWholeWord, WC_BUTTON, kTab | BS_AUTOCHECKBOX, 7, 28, 105, 11, texts::kMatchWholeWordOnly},
    {kMatchCase, WC_BUTTON, kTab | BS_AUTOCHECKBOX, 7, 42, 105, 11, texts::kMatchCase},
    {kUp, WC_BUTTON, kTab | WS_GROUP | BS_AUTORADIOBUTTON, 115, 28, 60, 11, texts::kUpwards},
    {kDown, WC_BUTTON, BS_AUTORADIOBUTTON, 115, 42, 60, 11, texts::kDownwards},
    {IDOK, WC_BUTTON, kTab | WS_GROUP | BS_DEFPUSHBUTTON, 182, 6, 64, 14, texts::kFindNext},
    {IDCANCEL, WC_BUTTON, kTab, 182, 24, 64, 14, texts::kCancel},
};
const DialogItem kReplaceItems[] = {
    {-1, WC_STATIC, 0, 7, 9, 46, 10, texts::kFindWhat},
    {kFind, WC_EDIT, kTab | WS_BORDER | ES_AUTOHSCROLL, 55, 7, 120, 13},
    {-1, WC_STATIC, 0, 7, 26, 46, 10, texts::kReplaceWith},
    {kReplace, WC_EDIT, kTab | WS_BORDER | ES_AUTOHSCROLL, 55, 24, 120, 13},
    {kWholeWord, WC_BUTTON, kTab | BS_AUTOCHECKBOX, 7, 46, 105, 11, texts::kMatchWholeWordOnly},
    {kMatchCase, WC_BUTTON, kTab | BS_AUTOCHECKBOX, 7, 60, 105, 11, texts::kMatchCase},
    {IDOK, WC_BUTTON, kTab | BS_DEFPUSHBUTTON, 182, 6, 64, 14, texts::kFindNext},
    {kReplaceNow, WC_BUTTON, kTab, 182, 23, 64, 14, texts::kReplaceNow},
    {kReplaceAll, WC_BUTTON, kTab, 182, 40, 64, 14, texts::kReplaceAll},
    {IDCANCEL, WC_BUTTON, kTab, 182, 57, 64, 14, texts::kCancel},
};
const DialogTemplate kFindDialog = {texts::kFind, WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_VISIBLE, 253, 60, kFindItems};
const DialogTemplate kReplaceDialog = {texts::kReplace, WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_VISIBLE, 253, 78,
                                       kReplaceItems};

void NotifyOwner(HWND dialog, FINDREPLACE& question, DWORD wish)
{
    static const UINT message = RegisterWindowMessage(FINDMSGSTRING);
    const auto box = [&](int id, DWORD flag) { return IsDlgButtonChecked(dialog, id) ? flag : 0; };
    const bool up = IsDlgButtonChecked(dialog, kUp);
    // The flags are built anew, so no earlier wish remains. Find Next with Down and Match Case
    // checked gives 0x8 | 0x1 | 0x4 = 0xD.
    question.flags = wish | (up ? 0 : FR_DOWN) | box(kWholeWord, FR_WHOLEWORD) | box(kMatchCase, FR_MATCHCASE);
    question.find = DlgItemText(dialog, kFind);
    question.replace = DlgItemText(dialog, kReplace);
    // The record is filled before this call, because the owner reads it while handling the
    // message.
    SendMessage(question.owner, message, 0, reinterpret_cast<LPARAM>(&question));
}

// Without a text, the buttons are disabled.
void EnableButtons(HWND dialog)
{
    const BOOL some = GetWindowTextLength(GetDlgItem(dialog, kFind)) > 0;
    // The casts give the list a single element type. An empty replacement is allowed, since only
    // kFind is tested.
    for (const int id : {IDOK, static_cast<int>(kReplaceNow), static_cast<int>(kReplaceAll)})
        EnableWindow(GetDlgItem(dialog, id), some);
}

LRESULT Procedure(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam)
{
    if (message == WM_INITDIALOG) {
        auto& question = *reinterpret_cast<FINDREPLACE*>(lParam);
        SetWindowLong(dialog, GWL_USERDATA, lParam);
        SetDlgItemText(dialog, kFind, question.find.c_str());
        SetDlgItemText(dialog, kReplace, question.replace.c_str());
        CheckDlgButton(dialog, kWholeWord, (question.flags & FR_WHOLEWORD) != 0);
        CheckDlgButton(dialog, kMatchCase, (question.flags & FR_MATCHCASE) != 0);
        CheckDlgButton(dialog, question.flags & FR_DOWN ? kDown : kUp, BST_CHECKED);
        EnableButtons(dialog);
        return TRUE;
    }
    // The pointer is 0 before WM_INITDIALOG and again after WM_DESTROY; messages at those times
    // are left to the dialog window.
    auto* question = reinterpret_cast<FINDREPLACE*>(GetWindowLong(dialog, GWL_USERDATA));
    if (!question)
        return FALSE;
    if (message == WM_DESTROY) {
        // The pointer is cleared first, because the owner may free the record while it handles
        // FR_DIALOGTERM, and later messages must not reach it.
        SetWindowLong(dialog, GWL_USERDATA, 0);
        NotifyOwner(dialog, *question, FR_DIALOGTERM);
        return TRUE;
    }
    if (message != WM_COMMAND)
        return FALSE;
    switch (LOWORD(wParam)) {
    // Any notification of the field leads here, not just a change of its text.
    case kFind: EnableButtons(dialog); break;
    case IDOK: NotifyOwner(dialog, *question, FR_FINDNEXT); break;
    case kReplaceNow: NotifyOwner(dialog, *question, FR_REPLACE); break;
    case kReplaceAll: NotifyOwner(dialog, *question, FR_REPLACEALL); break;
    // WM_DESTROY sends the last notice, so it also goes out when the dialog is destroyed in
    // another way.
    case IDCANCEL: DestroyWindow(dialog); break;
    default: break;
    }
    return TRUE;
}

HWND OpenSearch(FINDREPLACE* question, const DialogTemplate& dialog)
{
    if (!question || !IsWindow(question->owner))
        return 0;
    return CreateDialogWindow(dialog, {question->owner, Procedure, reinterpret_cast<LPARAM>(question)});
}

} // namespace

HWND FindText(FINDREPLACE* question)
{
    return OpenSearch(question, kFindDialog);
}

HWND ReplaceText(FINDREPLACE* question)
{
    return OpenSearch(question, kReplaceDialog);
}

} // namespace platform
