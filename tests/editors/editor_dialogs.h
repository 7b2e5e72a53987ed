// An editor with a document in memory for which dialogs open, and the hands that fill these.
#pragma once

#include "editors/dialogs/dialogs.h"

#include "base/process/message_box.h"
#include "base/values/country_entry.h"

#include "platform/controls/combo_box.h"
#include "platform/controls/controls.h"
#include "platform/controls/tab.h"
#include "platform/framework/dialog.h"
#include "platform/framework/frame.h"
#include "platform/framework/thread.h"
#include "platform/testing/answers.h"
#include "platform/testing/screen.h"
#include "platform/testing/stage.h"

#include <gtest/gtest.h>

namespace client::editor_dialogs {

// The window and the engine are separate: dialogs get a plain edit control as their owner and
// change only mEngine, so tests read the results there.
class EditorDialogs : public ::testing::Test
{
protected:
    EditorDialogs()
    {
        // Lengths are typed with a comma, as in "1,5".
        mGermany.decimalSeparator = ',';
        mFormerHandler = SetMessageHandler(ShowMessageBox);
        mWindow.CreateEx(0, nullptr, u"Desk", WS_POPUP | WS_VISIBLE, 0, 0, 700, 500, 0, 0);
        mEditor = CreateWindowEx(0, WC_EDIT, u"", WS_CHILD | WS_VISIBLE, 0, 0, 700, 500, mWindow.m_hWnd, 0, 0, nullptr);
        SetFocus(mEditor);
    }
    ~EditorDialogs() override
    {
        // This destroys the editor too, as its child, even if a test has already done so itself.
        // The handler goes back last.
        mWindow.DestroyWindow();
        SetMessageHandler(mFormerHandler);
    }

    using Dialog = void (*)(HWND, C_RichTextEngine&, DialogCountry);
    // Fills these fields as the user would.
    void Answer(Dialog show, std::vector<std::pair<int, const char16_t*>> fields)
    {
        // The answer is queued before show, which returns only after the dialog has closed. The
        // fields are captured by copy.
        Answers().Dialog([=](HWND dialog) {
            for (const auto& [id, text] : fields)
                SetDlgItemText(dialog, id, text);
            SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
        });
        show(mEditor, mEngine, &mGermany);
    }

    // Declared first, so it is built before the windows and the engine and outlives them.
    TestStage mStage;
    MessageHandler mFormerHandler;
    CWinApp mApplication;
    struct : CFrameWnd
    {
        // The MFC frame deletes itself here, which must not happen to a member of the fixture.
        void PostNcDestroy() override {}
    } mWindow;
    HWND mEditor;
    C_LaenderCache_Eintrag mGermany;
    C_RichTextEngine mEngine;
};

inline void Choose(HWND dialog, int list, int entry)
{
    // CB_SETCURSEL doesn't notify the parent, so the dialog gets the message that a user's choice
    // would send.
    SendDlgItemMessage(dialog, list, CB_SETCURSEL, static_cast<WPARAM>(entry), 0);
    SendMessage(dialog, WM_COMMAND, MAKEWPARAM(static_cast<unsigned>(list), CBN_SELCHANGE), GetDlgItem(dialog, list));
}

inline void Click(HWND dialog, int button)
{
    SendMessage(GetDlgItem(dialog, button), BM_CLICK, 0, 0);
}

inline void TurnTo(HWND dialog, LRESULT page)
{
    constexpr int kTabs = 90;
    // TCM_SETCURSEL doesn't send TCN_SELCHANGE either, and without this notice the dialog would
    // keep showing the old page.
    SendDlgItemMessage(dialog, kTabs, TCM_SETCURSEL, static_cast<WPARAM>(page), 0);
    NMHDR notice{.hwndFrom = GetDlgItem(dialog, kTabs), .idFrom = kTabs, .code = TCN_SELCHANGE};
    SendMessage(dialog, WM_NOTIFY, kTabs, reinterpret_cast<LPARAM>(&notice));
}

} // namespace client::editor_dialogs
