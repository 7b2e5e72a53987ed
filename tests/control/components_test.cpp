// Component controls in forms, and the server's commands to them.

#include "comm/commands.h"
#include "embedding/com_element.h"
#include "sample/applications/boiler/boiler.h"
#include "sample/elements/component.h"
#include "tests/client_run.h"

#include <gtest/gtest.h>

using namespace client;

namespace components_test {

// Runs form components inside a client window against a sample server that lives in the same test,
// then compares the component's state or the events the server hears. Each test sets up its stage,
// then the server, then the client run; locals are destroyed in reverse, so the client ends before
// the server it talks to. Input goes through the screen helper, while some commands go directly to
// the controller.
TEST(Boiler, IsTurnedByBothSides)
{
    const TestStage stage;
    sample::Boiler boiler;
    // The handler holds the boiler by reference, so the boiler is declared first and outlives the
    // server.
    const sample::Server server(boiler.Start(), [&boiler](const sample::S_Event& event, sample::Commands& commands) {
        boiler.Answer(event, commands);
    });
    ClientRun run(server, 560, 290);
    for (int i = 0; i < 5; ++i)
        Screen().Click("Heat");
    EXPECT_EQ(boiler.GetPressure(), 90);
    // The scale begins at the bottom left and ends at the bottom right.
    Screen().Click(POINT{60, 170}).Wait(100);
    // A click on the scale gives a value that depends on pixels, hence bounds here instead of the
    // exact number used for the button.
    EXPECT_LT(boiler.GetPressure(), 10);
    Screen().Key(VK_UP).Wait(100);
    EXPECT_GT(boiler.GetPressure(), 4);

    const auto pressure = boiler.GetPressure();
    constexpr int32_t kGauge = 201;
    // Only the visible attribute is passed, so the gauge stays on screen but is disabled.
    const C_Buffer locked = sample::Update(100).Attributes(kGauge, sample::Element::kVisible).Write();
    C_Buffer reader = locked; // reading begins at its first value
    UpdateDialog(run.Controller(), reader);
    run.Controller().WaitWithMessagePump(true, false);
    // This point is higher than the earlier click at 170, so an enabled gauge would take another
    // value.
    Screen().Key(VK_UP).Click(POINT{60, 100}).Wait(100);
    EXPECT_EQ(boiler.GetPressure(), pressure) << "by nobody while it is disabled";
}

// The commands in its menu need the focus.
TEST(Components, HaveTheFocusAfterARightClick)
{
    enum { kName = 201, kGauge = 202 };
    const TestStage stage;
    sample::Server server(sample::Commands().Show(
        sample::Form(100, "Form")
            .Add(sample::MaskEdit(kName).At(10, 10, 100, 20).Reports(sample::MaskEdit::kLeaving))
            .Add(sample::Component(kGauge, "{6A1D5E10-3C7F-4B52-9E21-0C5A7B114201}", 1000)
                     .Library(sample::Boiler::FindComponent("gauge"))
                     .At(10, 40, 150, 150))));
    ClientRun run(server);
    Screen().Click(run.WindowOf(kName)).Type(u"Anna");
    // Queued before the right click, because the open menu would otherwise hold up the test with
    // nobody to close it.
    Screen().Later([] { Screen().Key(VK_ESCAPE); }); // closes the menu of the gauge
    Screen().Click(run.WindowOf(kGauge), VK_RBUTTON);
    sample::S_Event event;
    // Skips unrelated events; code -1 means that none came in time and ends the loop.
    do
        event = server.NextEvent(1000);
    while (event.code != COM_UpdateElement && event.code != -1);
    EXPECT_EQ(event.GetText(), "Anna");
    EXPECT_EQ(run.Controller().GetFocusedElement(), run.Controller().FindElement(kGauge));
}

// The component asks with an event whether it may, and the server has no time to answer.
TEST(Components, MayNotSaveOrCloseWhenTheServerSaysSo)
{
    // The using-declaration makes the two getters callable from the test.
    struct Document : C_Fe_ActiveXElement
    {
        explicit Document(C_ActivexController& owner)
            : C_Fe_ActiveXElement(static_cast<IDispatch*>(nullptr), nullptr, 7, &owner)
        {
        }
        using C_Fe_ActiveXElement::GetCloseEventId, C_Fe_ActiveXElement::GetSaveEventId;
    };
    const TestStage stage;
    sample::Server server(sample::Commands().Show(sample::Form(100, "Form")));
    ClientRun run(server);
    const auto* const document = new Document(run.Controller().GetActivexController()); // the controller deletes it
    // The suffix 7 matches the id given to the document's constructor. The values differ, so
    // mixing up save and close would show.
    server.Send(sample::Commands().Setting("AXCancelOnBeforeSave:7", "8").Setting("AXCancelOnBeforeClose:7", "6"));
    run.Controller().SendHeartbeat(true);
    Screen().Run();
    EXPECT_EQ(document->GetSaveEventId(), 8);
    EXPECT_EQ(document->GetCloseEventId(), 6);
}

TEST(Components, MissingOnesAreReportedToTheServer)
{
    const TestStage stage;
    sample::Server server(sample::Commands().Show(
        sample::Form(100, "Form").Add(sample::Component(201, "No.Such.Gauge", 1000).At(10, 10, 100, 100))));
    const ClientRun run(server);
    sample::S_Event event;
    do
        event = server.NextEvent(1000);
    while (event.code != COM_AX_Control_CreateFailed && event.code != -1);
    // The loop also ends on -1, so the code is checked again before the details.
    EXPECT_EQ(event.code, COM_AX_Control_CreateFailed);
    EXPECT_EQ(event.element, 201);
    EXPECT_NE(event.GetNumber(), 0);
    EXPECT_NE(event.GetText(), "");
}

} // namespace components_test
