// A letter in the editor with its toolbar, and what its writer does there.
//
// If LETTER_PICTURES names a folder, the tests write pictures of their steps there.
#pragma once

#include "tests/client_run.h"
#include "tests/pdf_text.h"

#include "sample/elements/mask_edit.h"
#include "sample/elements/rich_text.h"

#include "editors/rich_text_editor.h"
#include "platform/testing/answers.h"

#include <gtest/gtest.h>

namespace client::letter_test {

using sample::RichText;
using sample::S_Event;

class Letters : public ::testing::Test
{
protected:
    void Picture(const std::string& name)
    {
        if (const char* folder = std::getenv("LETTER_PICTURES"))
            Screen().Picture(std::string(folder) + "/" + std::to_string(++mPictures) + "-" + name + ".png");
    }
    // The other keys are pressed later, since the first one opens a menu that has a message loop of its own.
    static void Menu(int first, std::initializer_list<int> keys)
    {
        for (const int key : keys)
            Screen().Later([key] { Screen().Key(key); });
        Screen().Key(VK_MENU).Key(first);
    }
    static void Dialog(const std::function<void()>& part)
    {
        Answers().Dialog([part](HWND) { part(); });
    }
    static std::string TextOfPdf(const std::string& path) { return ReadPdf(path); }

    int mPictures = 0;
};

class LettersWithToolbar : public Letters
{
protected:
    void SetUp() override { ASSERT_TRUE(mElement); }
    HWND FindInBars(int id) const
    {
        HWND bar = GetWindow(mElement->GetHwnd(), GW_CHILD);
        while (bar && !GetDlgItem(bar, id))
            bar = GetWindow(bar, GW_HWNDNEXT);
        return GetDlgItem(bar, id);
    }

    TestStage mStage;
    sample::Server mServer{sample::Commands()
                               .Fonts({"Arial 11", "Georgia 14 bold"})
                               .Show(sample::Form(100, "Letter")
                                         .Size(680, 480)
                                         .Add(RichText(201, "").At(5, 5, 670, 440).With(RichText::kToolbar))
                                         .Add(sample::MaskEdit(202, "").At(5, 450, 100, 20)))};
    ClientRun mRun{mServer, 700, 520};
    C_Feme_RTFEdit* const mElement = dynamic_cast<C_Feme_RTFEdit*>(mRun.Controller().FindElement(201));
};

} // namespace client::letter_test
