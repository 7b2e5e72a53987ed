// The window that describes the elements under the mouse.

#include "tests/client_run.h"

#include "embedding/web/page_link.h"
#include "embedding/web/page_program.h"
#include "forms/user_tools.h"
#include "sample/elements/process_panel.h"
#include "sample/elements/reference_line.h"
#include "sample/processes.h"
#include "testlink/element_spy.h"

#include "platform/exchange/clipboard.h"
#include "platform/system/paths.h"

#include <gtest/gtest.h>

#include <fstream>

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
    const HWND spy = GetAncestor(Screen().Find(u"Prev"), GA_ROOT);
    int black = 0;
    for (LONG i = 0; i < 40'000; ++i)
        black += Screen().Pixel(OnScreen(spy, {10 + i % 400, 55 + i / 400})) == 0;
    EXPECT_GT(black, 100) << "the description of the element";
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

// It marks the borders of a form one after the other, in the order in which the client has found them.
TEST(ElementSpy, ShowsHowTheBordersWereFound)
{
    constexpr int32_t kSave = 201, kPrint = 202, kLine = 203;
    const TestStage stage;
    const Server server(Commands().Show(
        Form(100, "Order")
            .Size(300, 100)
            .Add(PushButton(kSave, "&Save").At(10, 10, 90, 26))
            .Add(ReferenceLine(kLine, {kSave}).With(ReferenceLine::kUpright | ReferenceLine::kAtFarBorders))
            .Add(PushButton(kPrint, "&Print")
                     .At(10, 10, 90, 26)
                     .Anchored({.left = {Anchor::FarEdgeOf, kLine}, .right = Anchor::KeepsSize}))));
    ClientRun run(server, 320, 200);
    C_UISpyWnd::Toggle();
    C_UISpyWnd::ShowForWindow(Screen().Find(u"Print"));
    const auto isMarked = [](POINT point) { return Screen().Pixel(point) == RGB(0, 0, 255); };
    constexpr POINT kLeftOfPrint{110, 20}, kRightOfPrint{199, 20}, kOnLine{100, 5};
    Screen().Run().Click("PG Next");
    EXPECT_TRUE(isMarked(kLeftOfPrint));
    EXPECT_FALSE(isMarked(kRightOfPrint));
    EXPECT_FALSE(isMarked(kOnLine));
    Screen().Click("RefLines");
    EXPECT_TRUE(isMarked(kOnLine));
    C_UISpyWnd::ShowForWindow(Screen().Find(u"Print"));
    Screen().Run().Click("Prev");
    EXPECT_TRUE(Screen().Find(u"203")) << "the line, which has no window";
    C_UISpyWnd::Toggle();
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

// --- A form in space -------------------------------------------------------------------------------------------------

// In place of the program that shows web pages: each page is loaded at once, and its text is kept.
class ShownPages
{
public:
    ShownPages()
    {
        C_PageLink::ForgetProgram();
        SetPageProgramStarter([this](const std::string&, const I_PageProgram::S_Listener& listener) {
            return std::make_unique<Program>(texts, listener);
        });
    }
    ~ShownPages()
    {
        C_PageLink::ForgetProgram();
        SetPageProgramStarter({});
    }

    std::vector<std::string> texts;

private:
    struct Program : I_PageProgram
    {
        Program(std::vector<std::string>& shown, const S_Listener& listener)
            : texts(shown)
            , onMessage(listener.onMessage)
        {
        }
        void Send(const pages::Message& message) override
        {
            if (message.say != pages::Say::Navigate)
                return;
            std::ifstream file(message.Text().substr(std::string_view("file://").size()));
            texts.emplace_back(std::istreambuf_iterator<char>(file), std::istreambuf_iterator<char>());
            onMessage({.say = pages::Say::Downloaded, .page = message.page, .ticket = message.ticket});
        }
        bool WaitUntil(const std::function<bool()>&, std::chrono::milliseconds) override { return false; }

        std::vector<std::string>& texts;
        std::function<void(pages::Message message)> onMessage;
    };
};

TEST(ElementSpy, ShowsAFormInSpace)
{
    const TestStage stage;
    ShownPages pages;
    const Server server(Commands().Show(
        Form(100, "Order").Size(300, 100).Add(PushButton(201, "&Save").At(10, 10, 90, 26)).Add(Label(202, "Tea"))));
    ClientRun run(server, 320, 200);
    C_UISpyWnd::Toggle();
    C_UISpyWnd::ShowForWindow(Screen().Find(u"Save"));
    Screen().Run().Click("X3D");
    ASSERT_EQ(pages.texts.size(), 1u);
    EXPECT_NE(pages.texts[0].find("201"), std::string::npos) << pages.texts[0];
    const HWND page = Screen().Find(u"X3DWBC"), window = GetAncestor(page, GA_ROOT);
    EXPECT_TRUE(platform::WindowText(window).starts_with(u"X3D:   "));
    const auto topOfPage = [page, window] {
        RECT rect;
        GetWindowRect(page, &rect);
        platform::MapWindowPoints(0, window, reinterpret_cast<POINT*>(&rect), 2);
        return rect.top;
    };
    EXPECT_LT(topOfPage(), 0) << "the page still builds its content";
    Screen().Wait(499);
    EXPECT_LT(topOfPage(), 0);
    Screen().Wait(1);
    EXPECT_EQ(topOfPage(), 23);

    Screen().Click("Refresh");
    EXPECT_EQ(pages.texts.size(), 2u);
    Screen().Click("Delayed").Wait(9000);
    EXPECT_TRUE(Screen().Find(u"1 ..."));
    EXPECT_EQ(pages.texts.size(), 2u);
    Screen().Wait(1000);
    EXPECT_TRUE(Screen().Find(u"Delayed"));
    Screen().Wait(3000);
    EXPECT_EQ(pages.texts.size(), 3u) << "once";
    Screen().Click("Open in IE");
    ASSERT_EQ(stage.Programs().size(), 1u);
    EXPECT_TRUE(stage.Programs()[0].program.ends_with(u".html"));

    const RECT chosen{30, 40, 430, 340};
    MoveWindow(window, chosen.left, chosen.top, 400, 300, TRUE);
    DestroyWindow(window);
    Screen().Click("X3D");
    RECT place;
    GetWindowRect(GetAncestor(Screen().Find(u"X3DWBC"), GA_ROOT), &place);
    EXPECT_TRUE(EqualRect(&place, &chosen));
    DestroyWindow(GetAncestor(Screen().Find(u"X3DWBC"), GA_ROOT));
    C_UISpyWnd::Toggle();
}

} // namespace element_spy_test
