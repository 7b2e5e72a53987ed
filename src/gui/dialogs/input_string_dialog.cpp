/*
 * Shows a prompt above an edit line and uses one string for both directions: it fills the line at
 * the start and is replaced only by OK, so after Cancel the caller reads the initial text again.
 */
#include "gui/dialogs/input_string_dialog.h"

#include "resources/texts/common.h"

#include "platform/controls/controls.h"
#include "platform/controls/edit.h"
#include "platform/dialog/message_box.h"

namespace client {

namespace {

constexpr int kPrompt = 644;
constexpr int kEdit = 645;

constexpr DialogItem kInputItems[] = {
    {kPrompt, WC_STATIC, 0, 7, 7, 226, 34, {}},
    {kEdit, WC_EDIT, WS_TABSTOP | WS_BORDER | ES_AUTOHSCROLL, 7, 44, 226, 14, {}},
    {IDOK, WC_BUTTON, WS_TABSTOP | BS_DEFPUSHBUTTON, 129, 66, 50, 14, texts::kOk},
    {IDCANCEL, WC_BUTTON, WS_TABSTOP, 183, 66, 50, 14, texts::kCancel},
};
const DialogTemplate kInputDialog{.width = 240, .height = 87, .items = kInputItems};

} // namespace

C_InputStringDlg::C_InputStringDlg(const C_StringU& caption, const C_StringU& prompt, const C_StringU& text,
                                   CWnd* owner)
    : CDialog(kInputDialog, owner)
    , mCaption(caption)
    , mPrompt(prompt)
    , mText(text)
{
}

BOOL C_InputStringDlg::OnInitDialog()
{
    SetWindowText(mCaption.GetText());
    SetDlgItemText(kPrompt, mPrompt.GetText());
    SetDlgItemText(kEdit, mText.GetText());
    // TRUE lets the dialog manager give the focus to the first tab stop, here the edit line.
    return TRUE;
}

void C_InputStringDlg::OnOK()
{
    // The line is read before the base class ends the dialog.
    mText = C_StringU(GetDlgItemText(kEdit).c_str());
    CDialog::OnOK();
}

} // namespace client
