// Fields for texts and numbers: what a person types reaches the server when the focus moves on.

#include "client_run.h"

#include <gtest/gtest.h>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::MaskEdit;
using sample::NumberEdit;
using sample::S_Event;
using sample::Server;

namespace {

constexpr int32_t kMask = 1;
constexpr int32_t kAmount = 2;
constexpr int32_t kPassword = 3;

Form OrderForm()
{
    return Form(100, "Order")
        .Size(300, 200)
        .Add(MaskEdit(201, "12-3", kMask).At(10, 10, 100, 20).With(0x10).Reports(kReportsLeave))
        .Add(NumberEdit(202, 1234.5, kAmount).At(10, 40, 100, 20).With(0x90).Reports(kReportsLeave))
        .Add(MaskEdit(203, "", 0).At(10, 70, 100, 20).With(0x800).Colours(-1, -1, 0x3060C0))
        .Add(MaskEdit(204, "secret", kPassword).At(10, 100, 100, 20).With(0x10))
        .Add(MaskEdit(205, "locked", 0).At(120, 10, 100, 20).With(0x18))
        .Add(MaskEdit(206, "disabled", 0).At(120, 40, 100, 20).With(0x50).Disabled())
        .Add(MaskEdit(207, "middle", 0).At(120, 70, 100, 50).With(0x20010));
}

Commands Start(const Form& form)
{
    return Commands().Fonts({"Arial 8"}).Formats({{kMask, "1##-##"}, {kAmount, "2.#(10).##"}, {kPassword, "1*"}}).Show(form);
}

// What the fields say; places and activations are of no interest here.
S_Event NextFieldEvent(Server& server)
{
    S_Event event;
    do
        event = server.NextEvent(1000);
    while (event.code != COM_UpdateElement && event.code != COM_OutTrigger && event.code != -1);
    return event;
}

TEST(Fields, TypedValuesReachTheServerWhenTheFocusMoves)
{
    TestStage stage;
    const Form form = OrderForm();
    Server server(Start(form));
    server.Remember(form.GetElements());
    ClientRun run(server);
    ASSERT_TRUE(run.HasStarted());
    const auto field = [&run](int32_t id) { return run.Controller().FindElement(id)->GetHwnd(); };
    EXPECT_EQ(WindowText(field(201)), u"12-3");
    EXPECT_EQ(WindowText(field(202)), u"1,234.50");

    Screen().Click(field(201)).Key('A', {VK_CONTROL}).Type(u"98x7").Key(VK_TAB);
    EXPECT_EQ(GetFocus(), field(202));
    EXPECT_EQ(NextFieldEvent(server), (S_Event{100, 201, COM_UpdateElement, {}, {"98-7"}}));
    EXPECT_EQ(NextFieldEvent(server), (S_Event{100, 201, COM_OutTrigger, {202, 0, 1}, {}}));

    Screen().Type(u"77,5").Key(VK_TAB);
    EXPECT_EQ(NextFieldEvent(server), (S_Event{100, 202, COM_UpdateElement, {}, {"77.500000"}}));
    EXPECT_EQ(NextFieldEvent(server), (S_Event{100, 202, COM_OutTrigger, {203, 0, 1}, {}}));
    EXPECT_EQ(WindowText(field(202)), u"77.50");
}

} // namespace
