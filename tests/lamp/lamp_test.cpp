// The lamp is the example in src/README.md that explains how to add a kind of element. scripts/follow-readme.py does
// what stands there, and here the lamp is used.

#include "forms/element_commands.h"
#include "sample/elements/lamp.h"

#include "tests/client_run.h"

#include <gtest/gtest.h>

namespace client {
namespace {

TEST(Lamp, FollowsTheCommandsOfTheServer)
{
    constexpr int32_t kGreen = 0x00FF00, kLamp = 201, kBehind = 202;
    constexpr uint32_t kCommandGroup = 0x8000;
    constexpr int32_t kTurnOn = 216, kEnd = -1;
    RegisterAll();
    TestStage stage;
    sample::Server server(
        sample::Commands().Show(sample::Form(100, "Machine")
                                    .Add(sample::Lamp(kLamp, kGreen).At(10, 10, 40, 40).Reports(sample::Lamp::kClicks))
                                    .Add(sample::Label(kBehind, "Behind it").At(10, 60, 80, 20))));
    ClientRun run(server);
    C_Client__Element* const lamp = run.Controller().FindElement(kLamp);
    ASSERT_TRUE(lamp && run.Controller().FindElement(kBehind));
    const POINT middle = TestScreen::Place(lamp->GetHwnd()).point;
    EXPECT_EQ(Screen().Pixel(middle), COLORREF{kGreen});

    Screen().Click(middle);
    EXPECT_EQ(server.NextEvent().code, COM_SetFocus);
    EXPECT_EQ(server.NextEvent().code, COM_SelectTrigger);

    server.Send(
        sample::Commands().Change(sample::Update(100).Set(kLamp, {kCommandGroup, [](C_Buffer& buffer) {
                                                                      sample::WriteInt32s(buffer, {kTurnOn, kEnd});
                                                                  }})));
    run.Controller().SendHeartbeat(true);
    Screen().Run();
    EXPECT_NE(Screen().Pixel(middle), COLORREF{kGreen});
    C_Buffer question;
    const C_Buffer answer = AnswerQuery(*lamp, kTurnOn, question);
    EXPECT_EQ(C_Buffer(answer).ReadInt32Or(-1), 0);
}

} // namespace
} // namespace client
