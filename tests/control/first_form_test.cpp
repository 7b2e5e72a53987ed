// A server sends a form, the user works with it, and the server's answers change it.

#include "tests/client_run.h"

#include "control/control_module.h"

#include "base/process/input_state.h"
#include "forms/windows/frame_form.h"
#include "sample/event_reader.h"

#include <gtest/gtest.h>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::Label;
using sample::PushButton;
using sample::S_Event;
using sample::Server;
using sample::Update;

namespace first_form_test {

TEST(FirstForm, AClickReachesTheServerAndItsAnswerIsSeen)
{
    TestStage stage;
    const Form form = Form(100, "Order")
                          .Add(Label(201, "Customer").At(10, 10, 200, 20))
                          .Add(PushButton(205, "Save").At(10, 40, 80, 24));
    Server server(Commands().Show(form), [](const S_Event& event, Commands& commands) {
        if (event.IsClick(205))
            commands.Change(Update(100).Caption(201, "Saved"));
    });
    ClientRun run(server);
    ASSERT_TRUE(run.HasStarted());
    ASSERT_TRUE(run.Controller().FindForm(100));

    const auto nextClick = [&] {
        S_Event event;
        do
            event = server.NextEvent(1000);
        while (event.code != COM_PB_Clicked && event.code != -1);
        return event;
    };
    Screen().Click("Save");
    EXPECT_EQ(nextClick(), (S_Event{100, 205, COM_PB_Clicked, {kLeftButtonDown}, {}}));
    Screen().Wait(100).Key(VK_RETURN);
    EXPECT_EQ(nextClick(), (S_Event{100, 205, COM_PB_Clicked, {0}, {}})) << "no mouse this time";
    Screen().Run();
    EXPECT_EQ(run.Find(201).GetLabelText(), u"Saved");

    int32_t held = 0;
    for (const Server::S_Package& package : server.GetPackages())
        held = sample::ReadInputState(package.body, held);
    EXPECT_EQ(held, 0) << "the server can ask for it at any time";
}

TEST(FirstForm, AFieldCanComeInACommandOfItsOwn)
{
    const TestStage stage;
    C_Buffer field;
    field.WriteInt32(100);
    sample::Element(sample::MaskEdit(201, "Tea").At(10, 10, 90, 20)).Write(field, 101);
    const Server server(Commands().Show(Form(100, "Order")).Raw(COM_CreateMaskEdit, field));
    ClientRun run(server);
    EXPECT_EQ(WindowText(run.WindowOf(201)), u"Tea");
}

TEST(FirstForm, AFormThatComesAgainReplacesTheFormer)
{
    TestStage stage;
    Server server(Commands().Show(Form(100, "Host")).Show(Form(101, "Old")).Show(Form(101, "New")));
    ClientRun run(server);
    EXPECT_EQ(run.Controller().GetForms().GetCount(), 2);
    EXPECT_TRUE(Screen().Find(u"New"));
    EXPECT_FALSE(Screen().Find(u"Old"));
}

// The server may spread commands over several packages, and the client asks for each of them. The layout must wait for
// the last one.
TEST(FirstForm, WhatChangesInSeveralPackagesIsLaidOutAtTheEnd)
{
    TestStage stage;
    Server server(Commands().Show(Form(100, "Order").Add(Label(201, "Customer").At(10, 10, 200, 20))));
    ClientRun run(server);
    server.Send(Commands().Change(Update(100).Remove(201)).Again());
    server.Send(Commands().Again());
    Screen().Wait(1100);
    EXPECT_FALSE(run.Controller().FindElement(201));
    EXPECT_FALSE(run.Controller().FindForm(100)->IsLayoutPending());
}

TEST(FirstForm, TheActivationOfANewFormIsReported)
{
    TestStage stage;
    const Form form = Form(100, "Order").Add(PushButton(205, "Find").At(10, 10, 80, 24));
    Server server(Commands().Show(form), [](const S_Event& event, Commands& commands) {
        if (event.IsClick(205))
            commands.Show(Form(101, "Search").Reports(Form::kActivation));
    });
    ClientRun run(server);
    Screen().Click("Find");
    S_Event event;
    do
        event = server.NextEvent(1000);
    while (event.code != COM_Form_Activated && event.code != -1);
    EXPECT_EQ(event.form, 101);
}

TEST(FirstForm, ATopmostWindowReportsMovesBySystemKeys)
{
    constexpr UINT kTrayMessage = WM_USER + 67;
    TestStage stage;
    Server server(Commands().Show(Form(100, "Host")).Show(Form(101, "Clock").Reports(Form::kMoves)));
    ClientRun run(server);
    auto& clock = dynamic_cast<C_Fe_Maske&>(*run.Controller().FindForm(101));
    clock.ExecuteWindowOperation(kAlwaysOnTop);
    clock.SendMessage(kTrayMessage, 101, WM_LBUTTONDOWN);
    EXPECT_TRUE(clock.GetExStyle() & WS_EX_TOPMOST);

    Screen().Run();
    while (server.NextEvent(10).code != -1) {
    }
    Screen().HoldKey(VK_LWIN);
    clock.MoveWindow(0, 0, 300, 200);
    Screen().LetKeyGo(VK_LWIN);
    EXPECT_EQ(server.NextEvent(1000).code, COM_Msk_UpdatePosSize);
}

TEST(FirstForm, TheServerCanPlaceAWindowInAnyState)
{
    TestStage stage;
    Server server(Commands().Show(Form(100, "Host")).Show(Form(101, "Window")));
    ClientRun run(server);
    auto& window = dynamic_cast<C_Fe_Maske&>(*run.Controller().FindForm(101));
    const struct
    {
        WindowOperation before;
        SIZE size;
        SIZE shown;
    } cases[] = {
        {kShowNormal, {220, 120}, {220, 120}},
        {kShowMinimised, {230, 130}, {230, 130}},
        {kShowMaximised, {240, 140}, {240, 140}},
        {kShowNormal, {0, 0}, {240, 140}}, // a place, but no size
    };
    for (const auto& [before, size, shown] : cases) {
        window.ExecuteWindowOperation(before);
        const C_Buffer update = sample::Update(101).PlaceForm(150, 160, size.cx, size.cy).Write();
        C_Buffer reader = update;
        UpdateDialog(run.Controller(), reader);
        const CRect content = window.ClientRect();
        EXPECT_EQ(content.Width(), shown.cx) << before;
        EXPECT_EQ(content.Height(), shown.cy) << before;
    }
}

TEST(FirstForm, AWindowHasTheSizesThatTheServerAllows)
{
    constexpr UINT kFromBottomRight = 8;
    const struct
    {
        Form::Sizes sizes;
        int32_t larger, smaller; // the width after the user has made the form 100 wider, and then 200 narrower
    } cases[] = {{Form::Sizes::FitContent, 200, 200},
                 {Form::Sizes::HoldContent, 300, 200},
                 {Form::Sizes::Any, 300, 100},
                 {Form::Sizes{3}, 300, 200}};
    for (const auto& [sizes, larger, smaller] : cases) {
        TestStage stage;
        const Form form =
            Form(101, "Window").Size(200, 100).Resizable(sizes).Add(Label(201, "").At(10, 10, 180, 50).Grows());
        Server server(Commands().Show(Form(100, "Host")).Show(form));
        ClientRun run(server);
        auto& window = dynamic_cast<C_Fe_Maske&>(*run.Controller().FindForm(101));
        const auto widthAfter = [&window](int32_t change) {
            RECT rect = window.WindowRect();
            rect.right += change;
            window.SendMessage(WM_SIZING, kFromBottomRight, reinterpret_cast<LPARAM>(&rect));
            window.MoveWindow(rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top);
            return window.ClientRect().Width();
        };
        EXPECT_EQ(widthAfter(100), larger) << static_cast<int>(sizes);
        EXPECT_EQ(widthAfter(-200), smaller) << static_cast<int>(sizes);
    }
}

TEST(FirstForm, KeysPressButtonsAndAskForHelp)
{
    TestStage stage;
    CQuarnDeskFrontApp application; // its message filter sees the keys first
    application.InitInstance();
    const Form form = Form(100, "Order")
                          .Add(sample::MaskEdit(201).At(10, 10, 80, 20))
                          .Add(PushButton(205, "&Save").At(10, 40, 80, 24))
                          .Add(PushButton(206, "&Ändern").At(10, 70, 80, 24).Shortcut(sample::Key::F1));
    Server server(Commands().Show(form));
    ClientRun run(server);
    for (const auto& [key, button] : {std::pair(u"s", 205), std::pair(u"ä", 206)}) {
        Screen().Click(POINT{20, 20}).HoldKey(VK_MENU).Type(key).LetKeyGo(VK_MENU);
        S_Event event;
        do
            event = server.NextEvent(1000);
        while (event.code != COM_PB_Clicked && event.code != -1);
        EXPECT_EQ(event.element, button);
    }
    Screen().Key(VK_F1, {VK_SHIFT}).Click("Ändern");
    const S_Event help = server.NextEvent(1000);
    EXPECT_EQ(help.code, COM_DoShortcut) << "and no click";
    Screen().Key(VK_F1, {VK_SHIFT}).Key(VK_ESCAPE).Wait(1000).Click("Ändern");
    EXPECT_TRUE(server.NextEvent(1000).IsClick(206)) << "Escape ends the question for help";
    application.ExitInstance();
}

} // namespace first_form_test
