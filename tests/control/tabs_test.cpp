// How the user works with the pages of a tab control.

#include "tests/any_pictures.h"
#include "tests/client_run.h"

#include "sample/elements/tab_control.h"
#include "sample/elements/tab_page.h"

#include "base/xml/xml_string.h"
#include "forms/containers/tab_control.h"
#include "forms/windows/form_tooltip.h"
#include "gui/scroll_bar.h"
#include "platform/testing/answers.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>
#include <utility>
#include <vector>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::Label;
using sample::MaskEdit;
using sample::S_Event;
using sample::Server;
using sample::TabControl;
using sample::TabPage;

namespace tabs_test {

// Checks how a tab control turns its pages when the user clicks, types or scrolls and when the
// server changes, hides or removes them. A test shows a form, usually the one from MakeForm,
// starts a client on it and finds a tab by its rectangle, which is relative to the tab control and
// must be converted before the mouse can go there. Which page is open is seen from the visible
// fields or from GetCurrentPage. The events tell what the server learns, and several tests depend
// on their order, because client and server must agree on the open page in the end.
constexpr int32_t kForm = 100, kTabs = 200, kFirst = 210, kSecond = 220, kThird = 230;

// The caller chooses the open page and the look, and this function adds the place and the frame.
// Each page has one element of its own, so its visibility tells which page is open. The last
// caption is long so that the tabs need much room. Field 240 lies below the tab control, which
// ends at y = 190, and serves as a place for the keyboard outside of it.
Form MakeForm(TabControl tabs)
{
    return Form(kForm, "Customer")
        .Size(360, 240)
        .Add(tabs.At(10, 10, 330, 180).Framed())
        .Add(TabPage(kFirst, "Address").In(kTabs))
        .Add(MaskEdit(211, "Anna").In(kFirst).At(10, 10, 100, 20))
        .Add(TabPage(kSecond, "Orders").In(kTabs))
        .Add(MaskEdit(221, "Coffee").In(kSecond).At(10, 40, 100, 20))
        .Add(TabPage(kThird, "Notes that nobody has read for years").In(kTabs))
        .Add(Label(231, "None").In(kThird).At(10, 70, 100, 20))
        .Add(MaskEdit(240, "Behind").At(10, 200, 100, 20));
}

class Tabs : public testing::Test
{
protected:
    // Events with another code are taken from the queue and lost, so a test has to ask in the
    // order in which the events come. If none comes in time, the result has the code -1.
    S_Event NextEvent(Server& server, int32_t code)
    {
        S_Event event;
        do
            event = server.NextEvent(1000);
        while (event.code != code && event.code != -1);
        return event;
    }
    // As a member it outlives the server and the client, which are local to each test.
    const TestStage mStage;
};

TEST_F(Tabs, EachShowsItsOwnTip)
{
    Server server(Commands().Show(Form(kForm, "Customer")
                                      .Size(360, 240)
                                      .Add(TabControl(kTabs).At(10, 10, 330, 180))
                                      .Add(TabPage(kFirst, "Address").In(kTabs).Tip("Where"))
                                      .Add(TabPage(kSecond, "Orders").In(kTabs).Tip("What"))));
    ClientRun run(server);
    const C_Gui_ToolTip& tooltip = run.Controller().FindForm(kForm)->GetToolTip()->GetWindow();
    const auto& tabs = run.Find<C_Feme_Register>(kTabs);
    for (const int32_t page : {kFirst, kSecond}) {
        const CRect tab = tabs.GetTabRect(run.Find<C_Feme_Registerseite>(page));
        Screen().Move(OnScreen(tabs.m_hWnd, tab.CenterPoint()));
        // The tip must vanish as soon as the mouse reaches the next tab, and the new one comes
        // only after a delay. In the first round there is no tip yet.
        EXPECT_FALSE(tooltip.IsShown()) << "that of the tab before";
        Screen().Wait(600);
        EXPECT_TRUE(tooltip.IsShown());
    }
}

TEST_F(Tabs, ARightClickTurnsToNoDisabledPage)
{
    Server server(Commands().Show(MakeForm(TabControl(kTabs, kFirst))));
    ClientRun run(server);
    const auto& tabs = run.Find<C_Feme_Register>(kTabs);
    const CRect rect = tabs.GetTabRect(run.Find<C_Feme_Registerseite>(kSecond));
    const POINT tab = OnScreen(tabs.m_hWnd, rect.CenterPoint());
    // The disabled state comes first, while the first page is open. In the other order the second
    // page would be open already and the click could prove nothing.
    for (const bool isEnabled : {false, true}) {
        run.Take(isEnabled ? sample::Update(kForm).Attributes(kSecond, TabPage::kVisible | TabPage::kEnabled)
                           : sample::Update(kForm).Attributes(kSecond, TabPage::kVisible));
        // The pause keeps the second click on the same spot from counting as a double click.
        Screen().Wait(1000).Click(tab, VK_RBUTTON);
        EXPECT_EQ(IsWindowVisible(run.WindowOf(221)) != 0, isEnabled);
    }
}

TEST_F(Tabs, OfDisabledPagesHaveTextsInRelief)
{
    Server server(Commands().Show(Form(kForm, "Customer")
                                      .Size(360, 240)
                                      .Add(TabControl(kTabs, kSecond).At(10, 10, 330, 180).Colours(0, 0xC0C0C0))
                                      .Add(TabPage(kFirst, "Address").In(kTabs).Colours(0, 0xC0C0C0))
                                      .Add(TabPage(kSecond, "Orders").In(kTabs).Colours(0, 0xC0C0C0))));
    ClientRun run(server);
    // Finds the brightest point inside the first tab. The margins leave out its border, and the
    // red part is enough because the colours are greys. Dark text on the grey face cannot raise
    // this value, but the light edge of text in relief does.
    const auto lightest = [&] {
        const auto& tabs = run.Find<C_Feme_Register>(kTabs);
        CRect tab = tabs.GetTabRect(run.Find<C_Feme_Registerseite>(kFirst));
        MapWindowPoints(tabs.m_hWnd, 0, &tab);
        int lightest = 0;
        for (LONG y = tab.top + 5; y < tab.bottom - 3; ++y)
            for (LONG x = tab.left + 4; x < tab.right - 4; ++x)
                lightest = std::max<int>(lightest, GetRValue(Screen().Pixel({x, y})));
        return lightest;
    };
    const int face = lightest();
    // Without kEnabled the page is disabled but still visible. It is not the open one, so no other
    // page opens and changes the picture.
    run.Take(sample::Update(kForm).Attributes(kFirst, TabPage::kVisible));
    Screen().Run();
    EXPECT_GT(lightest(), face + 10);
}

TEST_F(Tabs, PagesAreChosenWithMouseAndKeyboard)
{
    Server server(Commands().Show(MakeForm(TabControl(kTabs, kFirst))));
    ClientRun run(server);
    ASSERT_TRUE(run.HasStarted());
    const auto& tabs = run.Find<C_Feme_Register>(kTabs);
    const auto windowOf = [&](int32_t id) { return run.WindowOf(id); };
    EXPECT_TRUE(IsWindowVisible(windowOf(211)));
    EXPECT_FALSE(IsWindowVisible(windowOf(221)));

    // The caption on the form is "Orders", so the search ignores upper and lower case.
    RECT tab = tabs.GetTabRect(*tabs.FindPageByCaption(u"orders"));
    MapWindowPoints(tabs.m_hWnd, 0, &tab);
    Screen().Click(POINT{tab.left + 10, tab.top + 10});
    EXPECT_TRUE(IsWindowVisible(windowOf(221)));
    EXPECT_FALSE(IsWindowVisible(windowOf(211)));
    EXPECT_EQ(NextEvent(server, COM_Reg_TabSelect).numbers, std::vector<int64_t>{kSecond});

    // The tab key goes from the tab into its page, on to the element after the tab control, and the same way back.
    constexpr std::pair<bool, int32_t> kWay[] = {{false, 221}, {false, 240}, {true, 221}, {true, kTabs}};
    // The click has left the keyboard on the tabs, where this way begins. It also ends there,
    // which the arrow key and Home below need, since in a field they would only move the cursor.
    for (const auto& [backwards, next] : kWay) {
        backwards ? Screen().Key(VK_TAB, {VK_SHIFT}) : Screen().Key(VK_TAB);
        EXPECT_EQ(platform::GetFocus(), windowOf(next)) << next;
    }
    const auto digest = [&run] { // by which a test finds out that another page is open
        C_XmlString xml;
        run.Find(kTabs).WriteXmlContent(xml);
        return xml.GetString();
    };
    const C_StringU former = digest();
    Screen().Key(VK_RIGHT);
    EXPECT_NE(digest(), former);
    EXPECT_TRUE(IsWindowVisible(windowOf(231)));
    EXPECT_EQ(NextEvent(server, COM_Reg_TabSelect).numbers, std::vector<int64_t>{kThird});
    Screen().Key(VK_HOME);
    EXPECT_TRUE(IsWindowVisible(windowOf(211)));
    EXPECT_EQ(NextEvent(server, COM_Reg_TabSelect).numbers, std::vector<int64_t>{kFirst});
}

TEST_F(Tabs, HaveMenusAndBoxesThatCloseThem)
{
    constexpr sample::Report<TabControl> kDoubleClicks{0x8};
    // This page is disabled and comes last, so the End key has to stop one page before it.
    constexpr int32_t kLast = 250;
    Server server(Commands().Show(Form(kForm, "Customer")
                                      .Add(TabControl(kTabs, kFirst).At(10, 10, 330, 180).Reports(kDoubleClicks))
                                      .Add(TabPage(kFirst, "Address").In(kTabs).With(TabPage::kClosable))
                                      .Add(TabPage(kSecond, "Orders").In(kTabs))
                                      .Add(TabPage(kThird, "Notes").In(kTabs))
                                      .Add(TabPage(kLast, "Locked").In(kTabs).Disabled())));
    ClientRun run(server);
    const auto& tabs = run.Find<C_Feme_Register>(kTabs);
    // The distance from the right edge decides what is hit: 8 pixels is the box for closing, if
    // the page has one, while 20 and 30 are beside it.
    const auto placeOf = [&](int32_t page, int fromRight) {
        const RECT tab = tabs.GetTabRect(run.Find<C_Feme_Registerseite>(page));
        return OnScreen(tabs.m_hWnd, {tab.right - fromRight, (tab.top + tab.bottom) / 2});
    };
    run.Take(sample::Update(kForm).Menu(kSecond, {{7, "&Look"}}));
    // The answer has to be prepared before the click, because the menu opens during the click and
    // waits for a choice.
    Answers().Menu("Look");
    Screen().Click(placeOf(kSecond, 20), VK_RBUTTON);
    EXPECT_EQ(tabs.GetCurrentPage()->GetId(), kSecond);
    EXPECT_TRUE(NextEvent(server, COM_MenuItemSelected).IsMenuItem(7));
    // The right click on the disabled page must not open it. End then goes to the third page.
    Screen().Click(placeOf(kLast, 20), VK_RBUTTON).Key(VK_END);
    EXPECT_EQ(tabs.GetCurrentPage()->GetId(), kThird) << "the last one that can be used";
    Screen().Key(VK_RIGHT);
    EXPECT_EQ(tabs.GetCurrentPage()->GetId(), kThird) << "nothing follows";

    // The first press is released beside the box, and the second page has no box.
    Screen()
        .Key(VK_HOME)
        .Move(placeOf(kFirst, 30))
        .Move(placeOf(kFirst, 8))
        .Press()
        .Move(placeOf(kFirst, 30))
        .Release();
    Screen().Wait(1000).Click(placeOf(kFirst, 8));
    // Two clicks at the place where a box would be. The pauses keep them from becoming a double
    // click, which would end the loop below too early.
    Screen().Wait(1000).Click(placeOf(kSecond, 8)).Wait(1000).Click(placeOf(kSecond, 8));
    Screen().Wait(1000).DoubleClick(placeOf(kThird, 20));
    std::vector<int64_t> closed;
    S_Event event;
    // Collects the requests to close until the double click arrives, which was the last action. So
    // the list shows that out of all the clicks before it only one asked to close a page. If the
    // double click is missing, -1 ends the loop.
    for (; event.code != COM_DoubleClick && event.code != -1; event = server.NextEvent(1000)) {
        if (event.code == COM_RequestCloseDialog)
            closed.push_back(event.GetNumber());
    }
    EXPECT_EQ(closed, std::vector<int64_t>{kFirst});
    EXPECT_EQ(event.numbers, (std::vector<int64_t>{-1, -1})) << "a double click";
    constexpr int32_t kHead = 19; // the length and kind of the package, the form, the element and the event
    // The two numbers take 4 bytes each, so the package must be 19 + 8 = 27 bytes long, with
    // nothing else in it.
    EXPECT_EQ(server.GetPackages().back().body.GetDataLength(), kHead + 8) << "other servers read both numbers";
}

// The first page has no box.
TEST_F(Tabs, OfAStripHaveMenusAndBoxes)
{
    Server server(Commands().Show(Form(kForm, "Customer")
                                      .Add(TabControl(kTabs, kFirst).At(10, 10, 330, 180).With(TabControl::kStrip))
                                      .Add(TabPage(kFirst, "Address").In(kTabs))
                                      .Add(TabPage(kSecond, "Orders").In(kTabs).With(TabPage::kClosable))));
    ClientRun run(server);
    run.Take(sample::Update(kForm).Menu(kSecond, {{7, "&Look"}}));
    const auto& tabs = run.Find<C_Feme_Register>(kTabs);
    const auto placeOf = [&](int32_t page) {
        const RECT tab = tabs.GetTabRect(run.Find<C_Feme_Registerseite>(page));
        // In a strip the box lies 7 pixels from the right edge.
        return OnScreen(tabs.m_hWnd, {tab.right - 7, (tab.top + tab.bottom) / 2});
    };
    Answers().Menu("Look");
    Screen().Click(placeOf(kSecond), VK_RBUTTON);
    EXPECT_TRUE(NextEvent(server, COM_MenuItemSelected).IsMenuItem(7));
    for (const int32_t page : {kFirst, kSecond})
        Screen().Wait(1000).Click(placeOf(page));
    // The first page was clicked before the second. If it had asked to close, its event would come
    // first and fail here, and the next line makes sure that nothing follows.
    EXPECT_EQ(NextEvent(server, COM_RequestCloseDialog).numbers, std::vector<int64_t>{kSecond});
    EXPECT_EQ(NextEvent(server, COM_RequestCloseDialog).code, -1);
}

TEST_F(Tabs, AreReportedOnceHoweverTheyAreClicked)
{
    for (const sample::Look<TabControl> look : {sample::Look<TabControl>{}, TabControl::kStrip}) {
        Server server(Commands().Show(MakeForm(TabControl(kTabs, kFirst).With(look))));
        ClientRun run(server);
        const auto& tabs = run.Find<C_Feme_Register>(kTabs);
        // The keyboard must be outside the tabs, or the click would bring no event about the
        // focus. The loop then removes all earlier events, so that the list below holds only those
        // of the double click.
        Screen().Click(run.WindowOf(240));
        while (server.NextEvent(10).code != -1) {
        }
        RECT tab = tabs.GetTabRect(*tabs.FindPageByCaption(u"orders"));
        MapWindowPoints(tabs.m_hWnd, 0, &tab);
        Screen().DoubleClick(POINT{tab.left + 10, tab.top + 10});
        std::vector<int32_t> codes;
        for (S_Event event = server.NextEvent(300); event.code != -1; event = server.NextEvent(300)) {
            codes.push_back(event.code);
            // The event about the focus also names the page and not the tab control.
            EXPECT_EQ(event.numbers.front(), kSecond) << event.code;
        }
        // Exactly two events in this order: the second press of the double click must not select
        // or report the page again.
        EXPECT_EQ(codes, (std::vector<int32_t>{COM_SetFocus, COM_Reg_TabSelect}));
        // Only the strip draws the frame that is looked for below.
        if (look.attributes != TabControl::kStrip.attributes)
            continue;
        const std::vector<uint32_t> pixels = Screen().Pixels(tabs.m_hWnd);
        // The mask removes the highest byte, which is not part of the colour. Both are greys, so
        // the order of red and blue does not matter.
        for (const uint32_t grey : {0xD0D0D0, 0x606060}) // the frame of the tab that has the focus
            EXPECT_GT(std::ranges::count(pixels, grey, [](uint32_t pixel) { return pixel & 0xFFFFFF; }), 20) << grey;
    }
}

TEST_F(Tabs, TheCurrentOneIsAlwaysScrolledIntoView)
{
    for (const sample::Look<TabControl> look : {sample::Look<TabControl>{}, TabControl::kStrip}) {
        Server server(Commands().Show(MakeForm(TabControl(kTabs, kFirst).With(look))));
        ClientRun run(server);
        const auto& tabs = run.Find<C_Feme_Register>(kTabs);
        // The control shrinks to nothing, then gets 20 pixels, then 170, and opens another page at
        // each step. Size and page come in one update, so the scrolling has to work with the new
        // width. At the end the third tab must be visible, although it comes after the others and
        // has the longest caption.
        for (const auto& [width, page] : {std::pair{0, kSecond}, {20, kFirst}, {170, kThird}}) {
            server.Send(Commands().Change(
                sample::Update(kForm).Place(kTabs, 10, 10, width, 180).Set(kTabs, TabControl::Page(page))));
            run.Controller().SendHeartbeat(true);
            Screen().Run();
            ASSERT_EQ(tabs.GetCurrentPage()->GetId(), page);
        }
        const RECT tab = tabs.GetTabRect(*tabs.GetCurrentPage());
        EXPECT_GT(tab.right - tab.left, 40);
    }
}

TEST_F(Tabs, HaveAScrollBarWheneverThereIsNoRoomForAll)
{
    const Server server(Commands().Show(MakeForm(TabControl(kTabs, kFirst).Without(TabControl::kSystemLook))));
    ClientRun run(server);
    auto& tabs = run.Find<C_Feme_Register>(kTabs);
    // At 150 pixels the tabs do not fit and a click on the arrow scrolls by one. At 330 they fit,
    // so the first tab must be back at the left. The third round would reach 2 instead of 1 if the
    // wide control had kept its position.
    for (const int32_t width : {150, 330, 150}) {
        run.Take(sample::Update(kForm).Place(kTabs, 10, 10, width, 180));
        const POINT arrow = OnScreen(tabs.m_hWnd, {width - 8, 10});
        Screen().Run().Click(arrow);
        // The comparison gives true or false, which count as 1 and 0 here: the index of the first
        // tab after one click, or without scrolling.
        EXPECT_EQ(tabs.GetFirstTab(), width == 150);
        // The result is null if no object of the program belongs to the window. The cast then
        // gives null too, which means that there is no scroll bar.
        const CWnd* const bar = CWnd::FromHandlePermanent(WindowFromPoint(arrow));
        EXPECT_EQ(dynamic_cast<const C_Gui__SnapshotScrollbar*>(bar) != nullptr, width == 150);
    }
    // Starts again from the left. The mouse is still on the arrow from the last round, so the
    // press needs no move.
    tabs.ScrollToTab(0);
    Screen().Wait(1000).Press().Wait(1500).Release();
    EXPECT_EQ(tabs.GetFirstTab(), 2) << "the arrow is held";
}

TEST_F(Tabs, IconsMoveUnlessTheyAreTooWide)
{
    constexpr int32_t kLamp = 4;
    for (const uint8_t width : {16, 40}) {
        std::vector<uint8_t> picture = any::DrawMovingSquare();
        // This byte is the only difference between the two pictures, so the width alone decides
        // whether the icon moves.
        picture[6] = width;
        const Server server(Commands()
                                .Image(kLamp, "Lamp", picture)
                                .Show(Form(kForm, "Customer")
                                          .Add(TabControl(kTabs, kFirst).At(10, 10, 330, 180))
                                          .Add(TabPage(kFirst, "Address", kLamp).In(kTabs))));
        ClientRun run(server);
        const auto& tabs = run.Find<C_Feme_Register>(kTabs);
        CRect tab = tabs.GetTabRect(run.Find<C_Feme_Registerseite>(kFirst));
        MapWindowPoints(tabs.m_hWnd, 0, &tab);
        // Takes the middle row of pixels of the tab five times, 100 milliseconds apart. Equal rows
        // count once in the set, so more than one entry means that the picture has changed.
        std::set<std::vector<COLORREF>> seen;
        for (int i = 0; i < 5; ++i) {
            std::vector<COLORREF> row;
            for (LONG x = tab.left; x < tab.right; ++x)
                row.push_back(Screen().Pixel({x, tab.CenterPoint().y}));
            seen.insert(row);
            Screen().Wait(100);
        }
        EXPECT_EQ(seen.size() > 1, width == 16);
    }
}

TEST_F(Tabs, TheCurrentOneOfAStripStaysMarkedWhenAnotherGoes)
{
    const Server server(Commands().Show(MakeForm(TabControl(kTabs, kSecond).With(TabControl::kStrip))));
    ClientRun run(server);
    const auto& tabs = run.Find<C_Feme_Register>(kTabs);
    // Asks for the rectangle each time, because the tabs move to the left when the first page
    // goes. The top row of pixels belongs only to the marked tab, and at the others the background
    // shows there.
    const auto colour = [&](int32_t page) {
        const RECT tab = tabs.GetTabRect(run.Find<C_Feme_Registerseite>(page));
        return Screen().Pixel(OnScreen(tabs.m_hWnd, {tab.left + 4, tab.top})); // the others are lower
    };
    const COLORREF marked = colour(kSecond);
    EXPECT_NE(colour(kThird), marked);
    run.Take(sample::Update(kForm).Remove(kFirst));
    EXPECT_EQ(colour(kSecond), marked);
    EXPECT_NE(colour(kThird), marked);
}

TEST_F(Tabs, FollowTheServer)
{
    Server server(Commands().Show(MakeForm(TabControl(kTabs).With(TabControl::kStrip))));
    ClientRun run(server);
    ASSERT_TRUE(run.HasStarted());
    const auto& tabs = run.Find<C_Feme_Register>(kTabs);
    // Applies an update directly, without a package from the server, and returns the id of the
    // page that is open afterwards, or -1 if there is none.
    const auto change = [&](const sample::Update& update) {
        const C_Buffer record = update.Write();
        C_Buffer reader = record; // reading begins at its first value
        UpdateDialog(run.Controller(), reader);
        run.Controller().WaitWithMessagePump(true, false);
        Screen().Run();
        return tabs.GetCurrentPage() ? tabs.GetCurrentPage()->GetId() : -1;
    };
    // The form names no page, so the client opens the first one by itself and has to tell the
    // server.
    EXPECT_EQ(NextEvent(server, COM_Reg_TabSelect).numbers, std::vector<int64_t>{kFirst})
        << "one tab has to be selected first";
    EXPECT_EQ(change(sample::Update(kForm).Set(kTabs, TabControl::Page(kThird))), kThird);
    EXPECT_EQ(change(sample::Update(kForm).Attributes(kThird, TabPage::kEnabled)), kFirst) << "a hidden page";
    Screen().Click(run.WindowOf(211));
    // The page is removed together with the field that has the keyboard. The keyboard must go to
    // the tabs, and the Tab key below then leads into the second page.
    EXPECT_EQ(change(sample::Update(kForm).Remove(kFirst)), kSecond);
    Screen().Key(VK_TAB);
    EXPECT_EQ(GetFocus(), run.WindowOf(221)) << "the Tab key goes on from the tabs";
    // A page that is shown again is at its old place.
    change(sample::Update(kForm).Attributes(kThird, TabPage::kEnabled | TabPage::kVisible));
    EXPECT_GT(tabs.GetTabRect(*tabs.FindPageByCaption(u"Notes that nobody has read for years")).left,
              tabs.GetTabRect(*tabs.FindPageByCaption(u"Orders")).left);
}

TEST_F(Tabs, ReportTheShownPageWhenTheServerSelectsAHiddenOne)
{
    Server server(Commands().Show(MakeForm(TabControl(kTabs, kFirst))));
    ClientRun run(server);
    // The second page is hidden, so the client stays on the first. The first is open all the time
    // and nothing changes on the screen, but the server now believes in its last selection. That
    // is why the event must come even so.
    server.Send(Commands().Change(sample::Update(kForm)
                                      .Attributes(kSecond, sample::Element::kEnabled)
                                      .Set(kTabs, TabControl::Page(kFirst))
                                      .Set(kTabs, TabControl::Page(kSecond))));
    run.Controller().SendHeartbeat(true);
    Screen().Run();
    EXPECT_EQ(NextEvent(server, COM_Reg_TabSelect).numbers, std::vector<int64_t>{kFirst});
}

TEST_F(Tabs, PagesStayUsableWhenTheTabsAreLocked)
{
    Server server(Commands().Show(MakeForm(TabControl(kTabs, kFirst).Disabled())));
    ClientRun run(server);
    const auto& tabs = run.Find<C_Feme_Register>(kTabs);
    RECT tab = tabs.GetTabRect(*tabs.FindPageByCaption(u"orders"));
    MapWindowPoints(tabs.m_hWnd, 0, &tab);
    Screen().Click(POINT{tab.left + 10, tab.top + 10});
    // The click on the second tab has no effect, because the tab control itself is disabled. The
    // elements on the open page do not inherit this.
    EXPECT_EQ(tabs.GetCurrentPage()->GetId(), kFirst);
    const HWND field = run.WindowOf(211);
    Screen().Click(field);
    EXPECT_EQ(platform::GetFocus(), field);
}

TEST_F(Tabs, AnUpdateSwitchesPagesWithoutShowingAThird)
{
    constexpr auto kShown = TabPage::kEnabled | TabPage::kVisible;
    Server server(Commands().Show(Form(kForm, "Customer")
                                      .Add(TabControl(kTabs, kFirst).At(10, 10, 330, 180))
                                      .Add(TabPage(kFirst, "Address").In(kTabs))
                                      .Add(TabPage(kSecond, "Orders").In(kTabs).Hidden().Disabled())
                                      .Add(TabPage(kThird, "Notes").In(kTabs))));
    ClientRun run(server);
    const auto& tabs = run.Find<C_Feme_Register>(kTabs);
    const auto change = [&](const sample::Update& update) {
        run.Take(update);
        Screen().Run();
        return tabs.GetCurrentPage() ? tabs.GetCurrentPage()->GetId() : -1;
    };
    // The server hides the current page and selects another one in the same update. No third page may appear in
    // between.
    EXPECT_EQ(change(sample::Update(kForm)
                         .Attributes(kFirst, TabPage::kEnabled)
                         .Attributes(kSecond, kShown)
                         .Set(kTabs, TabControl::Page(kSecond))),
              kSecond);
    // This update selects nothing. The first page is the only one left that can be seen, so the
    // client opens it by itself and reports it.
    EXPECT_EQ(change(sample::Update(kForm).Remove(kThird).Attributes(kSecond, {}).Attributes(kFirst, kShown)), kFirst);
    // This reads the first selection that was reported at all. An event about the second page,
    // which the server had selected itself, or about the third, which must never appear, would
    // have come before it.
    EXPECT_EQ(NextEvent(server, COM_Reg_TabSelect).numbers, std::vector<int64_t>{kFirst});
    // Now no page is visible, so none is open. The next update has to get out of this state, again
    // without naming a page.
    EXPECT_EQ(change(sample::Update(kForm).Attributes(kFirst, {})), -1);
    EXPECT_EQ(change(sample::Update(kForm).Remove(kFirst).Attributes(kSecond, kShown)), kSecond);
}

// The user selects a page while the client waits. The server's own selection was sent earlier, so the user's must win.
// Otherwise the server would go on with a page that is not visible.
TEST_F(Tabs, KeepAChoiceThatWasNotSentYet)
{
    Server server(Commands().Show(MakeForm(TabControl(kTabs, kFirst))));
    ClientRun run(server);
    const auto& tabs = run.Find<C_Feme_Register>(kTabs);
    // Has to come before the click, so that the choice is made but the server does not know of it
    // when its own selection arrives.
    run.Controller().GetRules().mPhase = SendPhase::Held;
    RECT tab = tabs.GetTabRect(*tabs.FindPageByCaption(u"orders"));
    MapWindowPoints(tabs.m_hWnd, 0, &tab);
    Screen().Click(POINT{tab.left + 10, tab.top + 10});
    run.Take(sample::Update(kForm).Set(kTabs, TabControl::Page(kFirst)));
    EXPECT_EQ(tabs.GetCurrentPage()->GetId(), kSecond);
    run.Controller().GetRules().mPhase = SendPhase::Free;
}

// Otherwise the server would go on with the page that it has removed.
TEST_F(Tabs, ReportTheShownPageWhenTheUnsentChoiceWasRemoved)
{
    Server server(Commands().Show(MakeForm(TabControl(kTabs, kFirst))));
    ClientRun run(server);
    const auto& tabs = run.Find<C_Feme_Register>(kTabs);
    run.Controller().GetRules().mPhase = SendPhase::Held;
    RECT tab = tabs.GetTabRect(*tabs.FindPageByCaption(u"orders"));
    MapWindowPoints(tabs.m_hWnd, 0, &tab);
    Screen().Click(POINT{tab.left + 10, tab.top + 10});
    // The page goes while the event about it is still waiting. The client falls back to the first
    // page.
    run.Take(sample::Update(kForm).Remove(kSecond));
    run.Controller().GetRules().mPhase = SendPhase::Free;
    run.Controller().SendHeartbeat(true);
    Screen().Run();
    // The event that was held back is still sent, although its page is gone. The one about the
    // first page must follow it, because the server goes by the last event.
    EXPECT_EQ(NextEvent(server, COM_Reg_TabSelect).numbers, std::vector<int64_t>{kSecond});
    EXPECT_EQ(NextEvent(server, COM_Reg_TabSelect).numbers, std::vector<int64_t>{kFirst});
}

} // namespace tabs_test
