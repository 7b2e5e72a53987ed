// Tells the user about an error in the application on the server. The user can describe what led to it, and save the
// report or send it by mail. The server gets its answer when the window closes.
#pragma once

#include "forms/controller.h"

#include "editors/engine/rte.h"
#include "gui/tooltip.h"
#include "platform/framework/controls.h"
#include "platform/framework/toolbar.h"
#include "syntax/syntax_editor.h"

#include <functional>

namespace client {

struct S_ErrorReport;

struct S_ServerError
{
    C_StringU text;
    C_StringA subjectTag;   // appended to the subject of a mail
    bool showsText = false; // false: the user only learns that there was an error
    C_StringA keywords;     // keywords of the script language, for colouring the text
    C_StringA recipients;
    int32_t patience = 0; // in s, until the window closes by itself; 0: it stays open
    C_StringA data;       // for the developers
    C_StringA serverInformation;
};

class C_Fe__ErrorDlg : public C_Client__SpecialDialog, private C_Gui_TooltipLister
{
public:
    using Answer = std::function<void(int32_t result)>;

    // The dialog deletes itself and then calls `answer`. Null, without an answer, when the window can't be created.
    static C_Fe__ErrorDlg* Show(C_Client__Controller& controller, const S_ServerError& error,
                                const C_StringU& mailSubject, Answer answer);
    void EndWithResult(int32_t result) override; // does nothing when the user keeps the window open
    bool HasEnded() const override { return mHasEnded; }
    const C_StringU& GetText() const override { return mError.text; }

protected:
    int OnCreate(CREATESTRUCT* create) override;
    void OnSize(UINT type, int cx, int cy) override;
    void OnTimer(UINT_PTR id) override;
    void OnClose() override;
    void OnContextMenu(CWnd* window, CPoint point) override;
    BOOL OnExecuteCommand(UINT id) override;
    BOOL OnUpdateCommand(CCmdUI* item) override;
    BOOL OnEraseBkgnd(CDC* dc) override;
    BOOL PreTranslateMessage(MSG* message) override;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void PostNcDestroy() override { delete this; }

private:
    C_Fe__ErrorDlg(C_Client__Controller& controller, const S_ServerError& error, const C_StringU& mailSubject,
                   Answer answer);

    HWND GetTipParent() const override { return m_hWnd; }
    C_StringU GetTipText(HWND tool) override;

    void ShowDetails();
    void Place();
    bool MayDropComment();
    std::u16string GetComment() const;
    S_ErrorReport MakeReport() const;
    void Save();
    void Mail();
    bool SendMail(const std::u16string& comment);
    void AppendSystemInformation();

    C_Client__Controller& mController;
    const S_ServerError mError;
    const C_StringU mMailSubject;
    Answer mAnswer;
    C_StringA mRecipients; // from the server, or else from the settings of this installation
    bool mHasEnded = false;
    bool mIsSaved = false;
    bool mIsSent = false;

    CToolBar mToolBar;
    C_Gui_ToolTip mTips{*this};
    C_SyntaxEditor mDetails;
    CStatic mLabel;
    CFont mLabelFont;
    CRte mComment;
};

} // namespace client
