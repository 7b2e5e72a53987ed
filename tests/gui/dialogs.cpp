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

// Opens each dialog modally, plays the user from a function laid down beforehand, and checks what
// the dialog holds after it has closed. The function has to be given to Answers before DoModal,
// which returns only when the dialog is gone. The last test opens the dialogs by way of a helper
// that goes through the languages.
TEST(InputStringDialog, TakesTheTextOverWithOkOnly)
{
    TestStage stage;
    C_InputStringDlg dialog(u"Dictionary", u"Name", u"old");
    const struct
    {
        const char* button;
        LONG_PTR answer;
    } cases[] = {{"Cancel", IDCANCEL}, {"OK", IDOK}};
    // One dialog object is shown twice. The first round types "er" and cancels, and the check at
    // the start of the second round proves that the text is still "old".
    for (const auto& c : cases) {
        EXPECT_EQ(dialog.GetText(), u"old");
        Answers().Dialog([&](HWND shown) {
            EXPECT_EQ(WindowText(shown), u"Dictionary");
            EXPECT_TRUE(Screen().Find(u"Name"));
            // End puts the caret behind "old" and drops a selection, so the typed letters are
            // added instead of replacing the text.
            Screen().Key(VK_END).Type(u"er").Click(c.button);
        });
        EXPECT_EQ(dialog.DoModal(), c.answer);
    }
    EXPECT_EQ(dialog.GetText(), u"older");
}

TEST(CertificateDialog, TellsWhichOneIsChosen)
{
    TestStage stage;
    const std::vector<platform::StoredCertificate> certificates = {{.subject = "Anna", .issuer = "Bank"},
                                                                   {.subject = "Eva", .issuer = "Post"}};
    // Each entry holds the presses of Down, the number of certificates offered and the expected
    // subject. One press moves from Anna to Eva, and with an empty list nothing can be chosen.
    for (const auto& [keys, count, chosen] : {std::tuple{0, 2, "Anna"}, {1, 2, "Eva"}, {0, 0, ""}}) {
        const std::vector<platform::StoredCertificate> offered(certificates.begin(), certificates.begin() + count);
        C_CertificateDlg dialog(offered);
        // The structured binding is copied into a variable of the lambda, since a binding itself
        // can't be captured before C++20.
        Answers().Dialog([&, keys = keys](HWND) {
            for (int i = 0; i < keys; ++i)
                Screen().Key(VK_DOWN);
            Screen().Click("OK");
        });
        dialog.DoModal();
        // The result is null if nothing was chosen, which counts as an empty subject here.
        EXPECT_EQ(dialog.GetChosen() ? dialog.GetChosen()->subject : "", chosen);
    }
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
