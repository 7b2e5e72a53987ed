// Asks the user for one line of text.
#pragma once

#include "base/text/string_u.h"

#include "platform/framework/dialog.h"

namespace client {

class C_InputStringDlg : public CDialog
{
public:
    C_InputStringDlg(const C_StringU& caption, const C_StringU& prompt, const C_StringU& text = {},
                     CWnd* owner = nullptr);

    // The user's text after OK, else the text from the beginning.
    const C_StringU& GetText() const { return mText; }

protected:
    BOOL OnInitDialog() override;
    void OnOK() override;

private:
    const C_StringU mCaption;
    const C_StringU mPrompt;
    C_StringU mText;
};

} // namespace client
