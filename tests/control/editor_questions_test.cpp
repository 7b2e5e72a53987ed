// A letter goes while its editor asks the user for a file, a font or a colour, and he answers too late.

#include "control/control_module.h"
#include "editors/engine/rte_menus.h"
#include "editors/rich_text_editor.h"
#include "sample/elements/html_text.h"
#include "sample/elements/mask_edit.h"
#include "sample/server.h"

#include "platform/dialog/choices.h"
#include "platform/dialog/dialog.h"
#include "platform/framework/control_host.h"
#include "platform/testing/answers.h"
#include "platform/testing/screen.h"

#include <gtest/gtest.h>

using namespace client;
using sample::Commands, sample::Form, sample::MaskEdit;

namespace editor_questions_test {

// Loses an editor while its own command is still running. ExecuteCommand opens a modal dialog, the
// prepared answer destroys the editor from inside that dialog, and the command must then return
// through an object whose window is gone.
class EditorQuestions : public testing::Test
{
protected:
    EditorQuestions()
    {
        mApplication.InitInstance();
        mWindow.CreateEx(0, nullptr, u"Host", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, 0, 0, 400, 300, 0, 0);
        SetChoiceHooks({}); // the real dialogs open
    }
    ~EditorQuestions() override { mApplication.ExitInstance(); }

    // The letter goes during each question. Then the user presses OK, if the dialog is still there, and goes on.
    void LoseLetters(
        const std::function<void(sample::Server& server, ControlHost& host)>& lose,
        const std::function<void()>& goOn = [] {})
    {
        constexpr uint32_t kTextColour = 12174;
        // The colour is asked for in an HTML text and the other two in a rich text, so both kinds
        // of editor go through this.
        for (const uint32_t command : {uint32_t{kEditorSaveAs}, uint32_t{kRteFont}, kTextColour}) {
            SCOPED_TRACE(command);
            Form letter = Form(100, "Letter").Size(380, 280);
            command == kTextColour ? letter.Add(sample::HtmlText(201, "<p>Dear Anna</p>").At(10, 10, 300, 200))
                                   : letter.Add(sample::RichText(201, "{\\rtf1 Dear Anna}").At(10, 10, 300, 200));
            sample::Server server(Commands().Show(letter));
            ControlHost host;
            const std::string start = server.GetStartText();
            host.SetProperty(u"CMDLN", {start.begin(), start.end()});
            host.Show(kControlProgId, mWindow.m_hWnd, {0, 0, 400, 300});
            Screen().Run().Click(POINT{100, 120}).Type(u"XYZ");
            auto* const editor = dynamic_cast<C_BaseRteEditCtrl*>(CWnd::GetFocus());
            ASSERT_TRUE(editor);
            // The handle is copied while the editor exists. Later only the handle is used, since
            // the editor object may be gone by then.
            const HWND window = editor->m_hWnd;
            bool wasAsked = false;
            // The answer must be registered before ExecuteCommand, which doesn't return until the
            // dialog has ended. wasAsked proves that the dialog really opened, as the checks
            // inside would otherwise be skipped unnoticed.
            Answers().Dialog([&](HWND dialog) {
                wasAsked = true;
                lose(server, host);
                EXPECT_FALSE(IsWindow(window));
                SendMessage(GetDlgItem(dialog, IDOK), BM_CLICK, 0, 0);
            });
            editor->ExecuteCommand(command);
            EXPECT_TRUE(wasAsked);
            // A modal dialog disables its owner while it is open, so the host's window must be
            // enabled again even though the editor that asked is gone.
            EXPECT_TRUE(IsWindowEnabled(mWindow.m_hWnd));
            EXPECT_FALSE(ModalDialog());
            goOn();
            // If the answer has already closed the host, this is a second call, which must do no
            // harm.
            host.Close();
        }
    }

    // Declared first, so it is built before the application and the window and destroyed after
    // them.
    const TestStage mStage;
    CQuarnDeskFrontApp mApplication;
    CWnd mWindow;
};

TEST_F(EditorQuestions, EndWhenTheServerShowsALoginInstead)
{
    LoseLetters(
        [](sample::Server& server, ControlHost&) {
            server.Send(Commands().CloseForm(100).Show(Form(200, "Login").Add(MaskEdit(210).At(10, 10, 80, 24))));
            Screen().Wait(60'000);
        },
        [] {
            // The letters are typed without a click, so they arrive only if the login's field got
            // the keyboard once the dialog had ended.
            Screen().Run().Type(u"Anna");
            EXPECT_EQ(WindowText(GetFocus()), u"Anna");
        });
}

TEST_F(EditorQuestions, EndWhenTheHostClosesTheControl)
{
    LoseLetters([](sample::Server&, ControlHost& host) {
        host.Close();
        Screen().Wait(10'000);
    });
}

} // namespace editor_questions_test
