// The connection breaks while somebody works.

#include "tests/control/client_run.h"

#include "base/voice.h"
#include "platform/system/code_pages.h"
#include "platform/testing/answers.h"

#include <gtest/gtest.h>

#include <thread>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::Mishap;

namespace {

class Breakdown : public ::testing::Test
{
protected:
    Breakdown()
        : mServer(std::make_unique<sample::Server>(
              Commands()
                  .Fonts({"Arial 8"})
                  .Show(Form(100, "Order").Add(sample::PushButton(205, "Save").At(10, 40, 80, 24)))))
        , mRun(*mServer)
    {
    }

    TestStage mStage;
    std::unique_ptr<sample::Server> mServer;
    ClientRun mRun;
};

TEST_F(Breakdown, AShortOnePassesWithoutAQuestion)
{
    mServer->Next(Mishap::HangUp);
    Screen().Click("Save").Wait(6000);
    EXPECT_EQ(mRun.Controller().GetFeState(), C_DeskFrontController::kConnected);
    EXPECT_FALSE(mRun.Frame().IsOffline());
    EXPECT_EQ(GetFocus(), Screen().Find(u"Save"));
    EXPECT_FALSE(GetDlgItem(mRun.Controller().FindForm(100)->GetFormWindow()->m_hWnd, 59903));
}

TEST_F(Breakdown, ALongOneLetsTheUserChoose)
{
    mServer.reset();
    std::vector<std::string> captions;
    for (const char* choice : {"Reconnect", "Offline"})
        Answers().Dialog([&captions, choice](HWND dialog) {
            captions.push_back(Utf8FromWide(WindowText(dialog)));
            Screen().Click(choice);
        });
    Screen().Click("Save").Wait(20000);
    ASSERT_EQ(captions.size(), 2u);
    EXPECT_EQ(captions[0], "Connection failure 1   (Errorcode: 10061)");
    EXPECT_EQ(captions[1], "Connection failure 2   (Errorcode: 10061)");
    EXPECT_TRUE(mRun.Frame().IsOffline());
    EXPECT_TRUE(Screen().Find(u"Save")); // to copy from

    constexpr int kBadge = 59903;
    const HWND form = mRun.Controller().FindForm(100)->GetFormWindow()->m_hWnd;
    const HWND badge = GetDlgItem(form, kBadge);
    ASSERT_TRUE(badge);
    EXPECT_EQ(GetWindow(form, GW_CHILD), badge); // above everything
    const auto lamp = [badge] {
        POINT point{17, 51};
        ClientToScreen(badge, &point);
        return Screen().Pixel(point);
    };
    const COLORREF before = lamp();
    Screen().Wait(1000);
    EXPECT_NE(lamp(), before);
}

bool HasProgramEnded()
{
    MSG message;
    return PeekMessage(&message, 0, WM_QUIT, WM_QUIT, PM_REMOVE);
}

TEST_F(Breakdown, TheUserMayEndTheProgram)
{
    mServer.reset();
    Answers().Dialog([](HWND) { Screen().Click("Exit"); });
    Screen().Click("Save").Wait(20000);
    EXPECT_TRUE(mStage.Programs().empty());
    EXPECT_TRUE(HasProgramEnded());
}

TEST(Start, AServerThatHangsUpAtOnceIsNamed)
{
    TestStage stage;
    const std::unique_ptr<sample::Wire> wire = sample::MakeWire(sample::Road::Socket);
    std::thread server([&] {
        if (wire->Accept())
            wire->HangUp();
    });
    std::vector<std::string> texts;
    const Voice former = SetVoice([&](HWND, const C_StringU& text, const C_StringU&, UINT) {
        texts.push_back(Utf8FromWide(text.GetView()));
        return 1;
    });
    ClientRun run(C_StringA(wire->GetStartText().c_str()).ToStringU());
    SetVoice(former);
    server.join();
    EXPECT_FALSE(run.HasStarted());
    ASSERT_EQ(texts.size(), 1u);
    EXPECT_TRUE(texts[0].starts_with("Target destination server:    127.0.0.1:")) << texts[0];
    EXPECT_TRUE(HasProgramEnded());
}

TEST_F(Breakdown, TheClientMayStartAnew)
{
    mServer.reset();
    Answers().Dialog([](HWND) { Screen().Click("Restart"); });
    Screen().Click("Save").Wait(20000);
    ASSERT_EQ(mStage.Programs().size(), 1u);
    EXPECT_TRUE(std::ranges::any_of(mStage.Programs()[0].arguments,
                                    [](const std::u16string& text) { return text.starts_with(u"-port="); }));
    EXPECT_TRUE(HasProgramEnded());
}

} // namespace
