// Small dialogs that ask for one value.
#include "gui/dialogs/certificate_dialog.h"
#include "gui/dialogs/input_string_dialog.h"
#include "gui/dialogs/login_dialog.h"

#include "platform/testing/answers.h"
#include "platform/testing/captions.h"
#include "platform/testing/screen.h"

#include <gtest/gtest.h>

namespace client {
namespace {

TEST(InputStringDialog, TakesTheTextOverWithOkOnly)
{
    TestStage stage;
    C_InputStringDlg dialog(u"Dictionary", u"Name", u"old");
    const struct
    {
        const char* button;
        LONG_PTR answer;
    } cases[] = {{"Cancel", IDCANCEL}, {"OK", IDOK}};
    for (const auto& c : cases) {
        EXPECT_EQ(dialog.GetText(), u"old");
        Answers().Dialog([&](HWND shown) {
            EXPECT_EQ(WindowText(shown), u"Dictionary");
            EXPECT_TRUE(Screen().Find(u"Name"));
            Screen().Key(VK_END).Type(u"er").Click(c.button);
        });
        EXPECT_EQ(dialog.DoModal(), c.answer);
    }
    EXPECT_EQ(dialog.GetText(), u"older");
}

TEST(SmallDialogs, FitIntoTheirControlsInAllLanguages)
{
    TestStage stage;
    ExpectReadableInAllLanguages("login", [] { C_LoginDlg(u"Proxy").DoModal(); });
    ExpectReadableInAllLanguages("certificates", [] { C_CertificateDlg({}).DoModal(); });
    ExpectReadableInAllLanguages("name", [] { C_InputStringDlg(u"Order", u"Name", u"").DoModal(); });
}

} // namespace
} // namespace client
