// Searching and replacing beside an editor. There is one dialog of each kind, and one at a time; it follows the
// keyboard from editor to editor.
#pragma once

#include "syntax/syntax_editor.h"

#include "platform/framework/controls.h"
#include "platform/framework/dialog.h"

namespace client {

inline constexpr UINT kTextEditorFind = 32888; // command of the editors' menus

// What both dialogs have in common.
class C_EditorFindDialog : public CDialog
{
public:
    void Attach(C_SyntaxEditor& editor) { mEditor = &editor; }
    C_SyntaxEditor* GetEditor() const { return mEditor; }
    void SetFindText(const C_StringU& text);
    void MoveOffSelection(); // so that the user sees the text that was found

protected:
    explicit C_EditorFindDialog(C_SyntaxEditor& editor)
        : mEditor(&editor)
    {
    }
    void ShowAt(const DialogTemplate& look, const C_StringU& text);
    C_SyntaxEditor::S_Search TakeSearch(); // as the fields say; its text is added to the history

    BOOL OnInitDialog() override;
    // Returns WM_USER, by which the dialog is recognised.
    BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    void OnCancel() override;

    C_SyntaxEditor* mEditor;
    C_StringU mText; // the text to search for
};

class C_SearchDlg : public C_EditorFindDialog
{
public:
    static void OpenFindDialog(C_SyntaxEditor& editor, const C_StringU& text);

protected:
    using C_EditorFindDialog::C_EditorFindDialog;
    BOOL OnInitDialog() override;
    BOOL OnExecuteCommand(UINT id) override;
};

class C_ReplaceDlg : public C_EditorFindDialog
{
public:
    static void Open(C_SyntaxEditor& editor, const C_StringU& text);

protected:
    using C_EditorFindDialog::C_EditorFindDialog;
    BOOL OnInitDialog() override;
    BOOL OnExecuteCommand(UINT id) override;

private:
    void Replace(bool all);
};

// Editors call these when they get the keyboard, when a search of the server has found something, and when they end.
void AttachFindDialogs(C_SyntaxEditor& editor);
void ShowSearchInDialogs(const C_SyntaxEditor& editor, const C_StringU& text);
void CloseFindDialogsOf(const C_SyntaxEditor& editor);

} // namespace client
