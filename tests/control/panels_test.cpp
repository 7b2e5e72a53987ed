// What a person does with panels: dragging their edges, and scrolling them with bars that come with the mouse.

#include "client_run.h"

#include "forms/slider_window.h"

#include "platform/framework/thread.h"

#include <gtest/gtest.h>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::Label;
using sample::Panel;
using sample::S_Event;
using sample::Server;

namespace {

TEST(Panels, HaveEdgesToDragAndBarsUnderTheMouse)
{
    constexpr int32_t kBarsUnderMouse = 3;
    const TestStage stage;
    const CWinApp application;
    const Form form = Form(100, "Order")
                          .Add(Panel(200).At(20, 20, 100, 80).Colours(0, 0xFFFFFF).Style(kDragRight | kDragBottom))
                          .Add(Panel(210, kBarsUnderMouse).At(200, 20, 100, 80))
                          .Add(Label(211, "Far down").In(210).At(0, 150, 90, 20));
    Server server(Commands().Fonts({"Arial 8"}).Show(form));
    server.Remember(form.GetElements());
    ClientRun run(server);
    ASSERT_TRUE(run.HasStarted());

    Screen().Move(POINT{118, 60});
    Screen().Drag(POINT{118, 60}, POINT{158, 60});
    S_Event event;
    do
        event = server.NextEvent(1000);
    while (event.code != COM_Msk_UpdatePosSize && event.code != -1);
    EXPECT_EQ(event.element, 200);

    Screen().Click(POINT{292, 92}); // the lower arrow
    const auto* panel = dynamic_cast<C_Client__PanelBase*>(run.Controller().FindElement(210));
    EXPECT_GT(panel->GetAccessor()->GetPanelScrollPosition().y, 0);
}

} // namespace
