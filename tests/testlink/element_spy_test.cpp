// The window that says what the elements under the mouse are.

#include "tests/control/client_run.h"

#include "testlink/element_spy.h"

#include "platform/exchange/clipboard.h"

#include <gtest/gtest.h>

using namespace client;
using namespace sample;

namespace {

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
    C_UISpyWnd::ShowForWindow(Screen().Find(u"Print")); // as the frame does with each move of the mouse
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

} // namespace
