// The box for alert(), confirm() and prompt() of a web page, and for logins. The form around the page stays usable, so
// that a page can't block it. Only a login lets it wait.
#pragma once

#include "embedding/web/page_message.h"

#include "base/text/string_u.h"

#include "platform/framework/dialog.h"

#include <functional>

namespace client {

class C_PageBox : public CDialog
{
public:
    struct S_Question
    {
        pages::DialogKind kind = pages::DialogKind::Message;
        C_StringU server; // of the page; empty when the page came from no server
        C_StringU message;
        C_StringU proposal;
        bool isAnother = false; // offers the user to refuse further boxes
    };
    struct S_Answer
    {
        bool isConfirmed = false;
        bool isLast = false;
        C_StringU text;
        C_StringU password;
    };

    C_PageBox(S_Question question, std::function<void(const S_Answer& answer)> onAnswer);
    void Open(const CWnd& page);
    bool IsOpen() const { return mbOpen; }

protected:
    BOOL OnInitDialog() override;
    void OnOK() override { Answer(true); }
    void OnCancel() override { Answer(false); }

private:
    void Answer(bool isConfirmed);

    const S_Question mQuestion;
    const std::function<void(const S_Answer& answer)> mOnAnswer;
    std::vector<DialogItem> mItems;
    DialogTemplate mTemplate;
    bool mbOpen = false;
    HWND mFormer = 0; // the window that was active before, perhaps a question of the server
};

} // namespace client
