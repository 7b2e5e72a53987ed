// The window that describes the elements under the mouse.

#include "tests/client_run.h"

#include "forms/user_tools.h"
#include "sample/elements/process_panel.h"
#include "sample/processes.h"
#include "testlink/element_spy.h"

#include "platform/exchange/clipboard.h"

#include <gtest/gtest.h>

using namespace client;
using namespace sample;

namespace element_spy_test {

TEST(ElementSpy, FollowsTheMouseAndWalksTheTree)
{
    const TestStage stage;
    const Server server(Commands().Show(Form(100, "Order")
                                            .Size(300, 100)
                                            .Add(PushButton(201, "&Save").At(10, 10, 90, 26))
                                            .Add(PushButton(202, "&Print").At(110, 10, 90, 26))));
    ClientRun run(server, 320, 200);
    C_UISpyWnd::Toggle();
    ASSERT_TRUE(C_UISpyWnd::IsOn());
    C_UISpyWnd::ShowForWindow(Screen().Find(u"Print")); // the frame does this with each move of the mouse
    Screen().Run();
    EXPECT_TRUE(Screen().Find(u"202"));
    Screen().Click("Prev");
    EXPECT_TRUE(Screen().Find(u"201"));
    Screen().Click("Clpbrd");
    std::u16string copied;
    platform::GetClipboardText(copied);
    EXPECT_TRUE(copied.starts_with(u"Element  201: '"));
    Screen().Click("Play Geo");
    EXPECT_TRUE(Screen().Find(u"201"));
    C_UISpyWnd::Toggle();
    EXPECT_FALSE(C_UISpyWnd::IsOn());
    EXPECT_FALSE(Screen().Find(u"201"));
}

// The elements of a parallel process belong to another thread, and may only be used there.
TEST(ElementSpy, ShowsTheFormsOfParallelProcesses)
{
    enum { kForm = 100, kStart = 10, kRoom = 210, kStock = 300, kCount = 305, kLeft = 306 };
    const TestStage stage;
    const Server stock(Commands().Show(Form(kStock, "Stock")
                                           .Size(200, 100)
                                           .Add(PushButton(kCount, "&Count").At(10, 10, 90, 26))
                                           .Add(Label(kLeft, "40 crates").At(10, 50, 150, 20))));
    Commands start;
    start.Show(Form(kForm, "Order").Size(300, 200).Add(ProcessPanel(kRoom).At(10, 50, 280, 140)));
    StartProcess(start, kStart, 1, stock.GetStartText() + " -mpf_sid=stock");
    const Server desk(start, [](const S_Event& event, Commands& commands) {
        if (event.IsAnswerTo(kStart))
            commands.Change(Update(kForm).Set(kRoom, ProcessPanel::Process(event.GetAnswer())));
    });
    ClientRun run(desk);
    const auto waitFor = [](const char16_t* text) {
        constexpr int kPatience = 100;
        for (int i = 0; i < kPatience && !Screen().Find(text); ++i)
            Screen().Wait(50);
        return Screen().Find(text);
    };
    ASSERT_TRUE(waitFor(u"Count"));
    g_UserTools.toggleUISpyWindow();
    RECT count; // the part of the button that the spy window does not cover
    GetWindowRect(Screen().Find(u"Count"), &count);
    Screen().Move(POINT{count.left + 5, count.top + 10});
    EXPECT_TRUE(waitFor(u"305"));
    Screen().Click("Next");
    EXPECT_TRUE(waitFor(u"306"));
    Screen().Click("PG Next");
    Screen().Click("Parent");
    EXPECT_TRUE(waitFor(u"301"));
    g_UserTools.toggleUISpyWindow();
    EXPECT_FALSE(C_UISpyWnd::IsOn());
}

} // namespace element_spy_test
