// Menus of a form: the user opens them by mouse and key, the server completes them, and the user chooses items.

#include "tests/client_run.h"

#include "forms/element_queries.h"
#include "forms/windows/frame_form.h"
#include "forms/windows/inner_form.h"
#include "sample/elements/toolbar.h"
#include "sample/lists.h"

#include "platform/system/system_values.h"
#include "platform/testing/answers.h"
#include "platform/window/thread_queue.h"

#include <gtest/gtest.h>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::S_Event;
using sample::Server;
using sample::Update;

namespace menus_test {

// Plays a user and a server around the menus of a form and checks which events the server
// receives. A click or key that opens a menu returns only when the menu is closed, so what happens
// meanwhile is queued first with Later, and the queued steps run in their order while the menu is
// open. Dynamic menus and those of the server go a longer way: the client asks, the server answers
// with a change, and then the menu opens. The events carry the ids of items and not their
// captions.
constexpr int32_t kBar = 300;
constexpr int32_t kDynamicBar = 302;
constexpr int32_t kLabel = 301;
constexpr int32_t kField = 303;
constexpr int32_t kPicture = 304;
constexpr int32_t kButton = 305;
constexpr int32_t kToolbar = 306; // its letter is that of a menu, which goes first

// Holds one form with the elements whose menus are tested, and a server that answers through
// Answer. The dynamic bar is added first and kBar second, which the query for the position in
// TestToolsFindTheirItems relies on. Both bars start with the same menus, so the element in an
// event tells which one was used.
class Menus : public ::testing::Test
{
protected:
    Menus()
        : mForm(Form(100, "Menus")
                    .Add(sample::MenuBar(kDynamicBar).At(0, 30, 300, 21).Menu(kMenus).MenuIsDynamic())
                    .Add(sample::MenuBar(kBar).At(0, 0, 300, 21).Menu(kMenus))
                    .Add(sample::Label(kLabel, "Here").At(10, 100, 100, 20).With(sample::Label::kServerMenu))
                    .Add(sample::Graphic(kPicture, 1).At(10, 160, 60, 60))
                    .Add(sample::PushButton(kButton, "Go").At(150, 130, 60, 21))
                    .Add(sample::Toolbar(kToolbar, {11})
                             .At(80, 160, 200, 22)
                             .Menu({{11, "&Fax", sample::MenuLook::WithCaption}}))
                    .Add(sample::MaskEdit(kField).At(10, 130, 100, 21).With(sample::MaskEdit::kServerMenu)))
        , mServer(Commands().Show(mForm), Answer)
        , mRun(mServer)
    {
    }

    // The server sends the content of a menu when the client asks for it.
    static void Answer(const S_Event& event, Commands& commands)
    {
        // Item 8 is only in the second change, so a test that chooses it shows that the later menu
        // won. The question about element 0, the form itself, must be tried before the general
        // one, which would send a new menu instead.
        if (event.code == COM_RequestContextMenu)
            commands
                .Change(Update(100).Menu(event.element, {{6, "&Wait"}}))
                // The second change replaces the first one.
                .Change(Update(100).Menu(event.element, {{7, "&Look"}, {8, "&Touch"}}));
        else if (event.code == COM_FullEvaluateFormMenu && event.element == 0)
            commands.Change(Update(event.form)); // the menu of the form does not change
        else if (event.code == COM_FullEvaluateFormMenu)
            commands.Change(Update(100).Menu(event.element, {{"&New", {{9, "&Fresh"}}}}));
    }

    // Waits for the next chosen item or answer to a question and drops the other events. When
    // nothing comes in time it returns the event with code -1, so that a missing choice fails the
    // comparison instead of blocking the test. A test that forbids other events must read them
    // with NextEvent itself.
    S_Event NextChoice()
    {
        S_Event event;
        // Skips the answer to the setting of the menu colours.
        do
            event = mServer.NextEvent(1000);
        while (event.code != -1 && event.code != COM_MenuItemSelected &&
               (event.code != COM_OOB_Returns_int || event.IsAnswerTo(0)));
        return event;
    }

    POINT In(int32_t element, int32_t x, int32_t y)
    {
        RECT rect;
        GetWindowRect(mRun.WindowOf(element), &rect);
        return {rect.left + x, rect.top + y};
    }

    // View is greyed and Help has no items, and the key tests count on both: the arrow from File
    // passes over View to Edit, and the one from Edit passes over Help to File. Captions must keep
    // their letters, as the tests press them.
    static inline const std::vector<sample::S_MenuItem> kMenus = {
        {"&File", {{1, "&Open^Ctrl+O"}, {2, "&Save"}, {"&More", {{3, "Print && &Export"}}}}},
        {"&View", {{6, "&Zoom"}}, 0, sample::MenuLook::Greyed},
        {"&Edit", {{4, "&Copy"}, {5, "&Paste"}}},
        {10, "&Help"},
    };

    // The order matters: the server is built from the form and the client from the server, and
    // they are destroyed the other way round.
    TestStage mStage;
    Form mForm;
    Server mServer;
    ClientRun mRun;
};

TEST_F(Menus, ItemsAreChosenWithTheMouse)
{
    // The bar is 21 pixels high, so y = 50 lies 29 pixels down in the open menu, on its second
    // item.
    Screen().Later([this] { Screen().Click(In(kBar, 50, 50)); }).Click(In(kBar, 10, 10));
    EXPECT_EQ(NextChoice(), (S_Event{100, kBar, COM_MenuItemSelected, {2}, {}}));

    // When a menu is open, moving the mouse over the bar opens the other menus.
    const POINT edit = In(kBar, 90, 10);
    for (const bool clicksToo : {false, true}) {
        Screen().Later([edit] { Screen().Move(edit).Wait(150); });
        if (clicksToo)
            Screen().Later([edit] { Screen().Click(edit); });
        Screen().Later([edit] { Screen().Click(POINT{edit.x, edit.y + 25}); }).Click(In(kBar, 10, 10));
        EXPECT_EQ(NextChoice(), (S_Event{100, kBar, COM_MenuItemSelected, {4}, {}}));
    }
}

TEST_F(Menus, HiddenAndLockedOnesTakeNoKeys)
{
    const HWND field = mRun.WindowOf(kField);
    const auto show = [this](sample::Look<> look) {
        // Attributes replaces the whole set, so this one is sent each time. Otherwise the bar
        // might ignore the key for lack of it, and the checks would prove nothing about hidden or
        // locked bars.
        constexpr uint32_t kReachedWithAlt = 0x2000;
        mRun.Take(Update(100).Attributes(kBar, {look.attributes | kReachedWithAlt}));
    };
    // kEnabled alone hides the bar and kVisible alone locks it. Each round first gives it both and
    // lets Alt reach it, so that it has the focus at the moment it is changed.
    for (const auto look : {sample::Element::kEnabled, sample::Element::kVisible}) {
        show(sample::Element::kVisible | sample::Element::kEnabled);
        platform::SetFocus(field);
        Screen().Key(VK_MENU);
        EXPECT_EQ(GetFocus(), mRun.WindowOf(kBar));
        show(look);
        EXPECT_EQ(GetFocus(), field) << "the user types on";
        Screen().Key(VK_MENU);
        EXPECT_EQ(GetFocus(), field) << look.attributes;
    }
}

TEST_F(Menus, TestToolsFindTheirItems)
{
    const C_Client__Element& bar = mRun.Find(kBar);
    const auto where = [&bar](const char16_t* path) { return QueryProperty(bar, {ElementProperty::MenuItem, path}); };
    const POINT corner = In(kBar, 2, 0);
    // The answer starts with the place of the item on the screen: a corner at x = 12 and y = 34
    // gives "12x34" and a degree sign.
    const std::string start = std::to_string(corner.x) + 'x' + std::to_string(corner.y) + "\u00B0";
    EXPECT_TRUE(where(u"[MENUITEM]file").HasPrefix(sample::Text(start)));
    // A double slash stands for one slash within a name, so "Save//Print" is a single step of the
    // path and "Fi//le" looks for a menu called "Fi/le".
    EXPECT_TRUE(where(u"[MENUITEM]Fi//le").IsEmpty());
    EXPECT_EQ(ParseMenuPath(u"[MENUITEM]File/Save//Print"), (std::vector<C_StringU>{u"File", u"Save/Print"}));
    EXPECT_TRUE(where(u"[MENUITEM]File/Save").IsEmpty()) << "not open";
    C_StringU save;
    // The query has to run in the first step, while the menu is open. The second step closes the
    // menu so that the click can return.
    Screen().Later([&] { save = where(u"[MENUITEM]File/Save"); }).Later([] { Screen().Key(VK_ESCAPE); });
    Screen().Click(In(kBar, 10, 10));
    EXPECT_FALSE(save.IsEmpty());

    const auto number = [&bar](ElementProperty property) { return QueryProperty(bar, {property, {}}); };
    EXPECT_EQ(number(ElementProperty::Id), sample::Text(std::to_string(kBar)));
    EXPECT_EQ(number(ElementProperty::Position), u"1") << "it is the second element";

    S_ElementFilter filter{.criteria = {{ElementProperty::TypeName, u"Menubar"}}};
    EXPECT_TRUE(MatchesFilter(*bar.GetParentElement(), filter, 1));
    EXPECT_EQ(filter.found.size(), 1u);
    // A new filter, as found still holds the bar of the first search. With findsAll the search
    // goes on after the first match and finds both bars.
    filter = {.criteria = filter.criteria, .findsAll = true};
    EXPECT_TRUE(MatchesFilter(*bar.GetParentElement(), filter, 1));
    EXPECT_EQ(filter.found.size(), 2u);
    EXPECT_FALSE(MatchesFilter(*bar.GetParentElement(), filter, 0)) << "only the panel itself";
}

TEST_F(Menus, ItemsAreChosenWithKeys)
{
    const HWND field = mRun.WindowOf(kField);
    for (const int key : {VK_MENU, VK_F10}) {
        // The key activates the bar at File, and the arrow moves on to Edit. Down opens that menu
        // on "Copy", the queued Down goes to "Paste" and Return chooses it: id 5.
        Screen().Click(field).Key(key).Key(VK_RIGHT);
        Screen().Later([] { Screen().Key(VK_DOWN); }).Later([] { Screen().Key(VK_RETURN); }).Key(VK_DOWN);
        EXPECT_EQ(NextChoice(), (S_Event{100, kBar, COM_MenuItemSelected, {5}, {}})) << key;
        EXPECT_EQ(GetFocus(), field) << key;
    }

    // The mouse can also choose among the captions when the bar was activated by key.
    Screen().Key(VK_MENU).Move(In(kBar, 90, 10));
    Screen().Later([] { Screen().Key(VK_RETURN); }).Key(VK_DOWN);
    EXPECT_EQ(NextChoice(), (S_Event{100, kBar, COM_MenuItemSelected, {4}, {}}));

    // F opens File, M its part "More", and E chooses "Print & Export": the "&&" is a shown
    // character, so the letter of the item is E.
    Screen().Later([] { Screen().Key('M'); }).Later([] { Screen().Key('E'); }).Key('F', {VK_MENU});
    EXPECT_EQ(NextChoice(), (S_Event{100, kBar, COM_MenuItemSelected, {3}, {}}));

    Screen().Click(field).Key('H', {VK_MENU});
    EXPECT_EQ(NextChoice(), (S_Event{100, kBar, COM_MenuItemSelected, {10}, {}}));
    EXPECT_EQ(GetFocus(), field) << "no menu, but a command";

    // From the last menu, the arrow key goes to the first one. The keys are pressed faster than the menus open.
    const auto press = [](std::initializer_list<int> keys) {
        // The keys are put into the input without letting the screen run between them, so all six
        // events are waiting before the next menu can open.
        for (const int key : keys)
            for (const bool down : {true, false})
                DisplayInput().OnKey(key, down, {}, false);
    };
    // From Edit the arrow goes on to File, where Down moves from "Open" to "Save", id 2. From File
    // it goes to Edit and ends on "Paste", id 5.
    for (const auto& [first, item] : {std::pair{'E', 2}, {'F', 5}}) {
        Screen().Later([&] { press({VK_RIGHT, VK_DOWN, VK_RETURN}); }).Key(first, {VK_MENU});
        EXPECT_EQ(NextChoice(), (S_Event{100, kBar, COM_MenuItemSelected, {item}, {}}));
    }
}

TEST_F(Menus, TheFocusGoesToNoOtherFieldWhenItsOwnIsHiddenMeanwhile)
{
    const HWND field = mRun.Controller().FindElement(kField)->GetHwnd();
    // The button has the focus before the field, so it is the one that a wrong return of the focus
    // could reach. Alt then moves the focus to the bar.
    Screen().Click("Go").Click(field).Key(VK_MENU);
    mRun.Take(Update(100).Attributes(kField, sample::Element::kEnabled));
    Screen().Key(VK_ESCAPE);
    EXPECT_TRUE(IsChild(GetFocus(), field)) << "the panel around it";
    mRun.Take(Update(100).Attributes(kField, sample::Element::kVisible | sample::Element::kEnabled));
    EXPECT_EQ(GetFocus(), field);
}

TEST_F(Menus, TheKeyThatChoosesDoesNothingElse)
{
    // Return would press the focused button if the key that chooses the item reached it.
    Screen().Click("Go");
    // Clears the events of that click, so that the next one can only come from the keys.
    while (mServer.NextEvent(100).code != -1) {
    }
    Screen().Later([] { Screen().Key(VK_RETURN); }).Key('E', {VK_MENU});
    EXPECT_EQ(mServer.NextEvent(1000), (S_Event{100, kBar, COM_MenuItemSelected, {4}, {}})) << "no click on the button";
}

TEST_F(Menus, CloseWhenTheUserChangesTheWindow)
{
    CWnd other;
    other.CreateEx(0, nullptr, u"Other", WS_POPUP | WS_VISIBLE, 500, 0, 100, 100, 0, 0);
    SetActiveWindow(mRun.Host());
    // No step closes the menu. If the change of the window did not do it, the click would not
    // return.
    Screen().Later([&other] { other.SetActiveWindow(); }).Click(In(kBar, 10, 10));
    EXPECT_FALSE(OpenMenu());
    EXPECT_EQ(GetActiveWindow(), other.m_hWnd);
}

TEST_F(Menus, TheServerCompletesThemBeforeTheyOpen)
{
    // "Fresh" with the id 9 is not in kMenus but comes from Answer, so choosing it proves that the
    // client waited for the server.
    Screen().Later([this] { Screen().Click(In(kDynamicBar, 30, 30)); }).Click(In(kDynamicBar, 10, 10));
    EXPECT_EQ(NextChoice(), (S_Event{100, kDynamicBar, COM_MenuItemSelected, {9}, {}}));

    for (const int32_t element : {kLabel, kPicture}) {
        // These menus open at the mouse, at (5, 5), so (40, 35) is 30 pixels further down, on the
        // second item, "Touch".
        Screen().Later([=, this] { Screen().Click(In(element, 40, 35)); }).Click(In(element, 5, 5), VK_RBUTTON);
        EXPECT_EQ(NextChoice(), (S_Event{100, element, COM_MenuItemSelected, {8}, {}}));
    }

    // Fields add their editing commands to the server's menu.
    Answers().Menu("Touch");
    Screen().Click(In(kField, 5, 5), VK_RBUTTON);
    EXPECT_EQ(NextChoice(), (S_Event{100, kField, COM_MenuItemSelected, {8}, {}}));
    EXPECT_EQ(Answers().Menus().back().items.size(), 2u + 8u);
}

TEST(OwnMenus, OpenWhereTheServerHasNoAnswer)
{
    TestStage stage;
    Server server(Commands().Show(
        Form(100, "Order").Add(sample::MaskEdit(201, "Tea").At(10, 10, 100, 21).With(sample::MaskEdit::kServerMenu))));
    ClientRun run(server);
    // The server has no function that answers, so the client's question stays open and the field
    // has to show its own menu after a while. The second round shows that an unanswered question
    // does not block the next one.
    for (size_t count = 1; count < 3; ++count) {
        Answers().CloseMenu();
        Screen().Click(run.WindowOf(201), VK_RBUTTON).Wait(1000);
        EXPECT_EQ(Answers().Menus().size(), count);
    }
}

TEST(OwnMenus, OpenAtTheirFieldForAKeyWhereverTheMouseIs)
{
    TestStage stage;
    Server server(Commands().Show(Form(100, "Order").Add(sample::MaskEdit(201, "Tea").At(10, 10, 100, 21))));
    ClientRun run(server);
    const HWND field = run.WindowOf(201);
    Screen().Click(field).Move(POINT{350, 250});
    const POINT inField = OnScreen(field, {30, 15});
    // First the field itself is at this point, so that another window found there later must be
    // the menu. The mouse is far away, at (350, 250), and must not decide the place.
    EXPECT_EQ(WindowFromPoint(inField), field);
    Answers().MenuPart([&] {
        EXPECT_NE(WindowFromPoint(inField), field);
        Screen().Key(VK_ESCAPE);
    });
    Screen().Key(VK_APPS);
    EXPECT_EQ(Answers().Menus().size(), 1u);
}

TEST(OwnMenus, OpenInsteadOfTheMenuOfAnEarlierQuestion)
{
    constexpr int32_t kTea = 201, kMilk = 202;
    const auto field = [](int32_t id, int32_t y) {
        return sample::MaskEdit(id, "Tea").At(10, y, 100, 21).With(sample::MaskEdit::kServerMenu);
    };
    TestStage stage;
    Server server(Commands().Show(Form(100, "Order").Add(field(kTea, 10)).Add(field(kMilk, 40))),
                  [count = 0](const S_Event& event, Commands& commands) mutable {
                      // The first two questions get menus for their own fields. The third comes
                      // from kTea, but its answer changes kMilk, so kTea does not get what it
                      // asked for.
                      if (event.code == COM_RequestContextMenu) // the third one gets no answer
                          commands.Change(Update(100).Menu(++count < 3 ? event.element : kMilk, {{7, "&Look"}}));
                  });
    ClientRun run(server);
    Answers().CloseMenu();
    for (const int32_t id : {kTea, kMilk}) // only the menu of the last one opens
        PostMessage(run.WindowOf(id), WM_CONTEXTMENU, static_cast<WPARAM>(run.WindowOf(id)), 0);
    Screen().Wait(1000);
    ASSERT_EQ(Answers().Menus().size(), 1u);
    EXPECT_EQ(Answers().Menus()[0].items[0], u"Look");

    Answers().CloseMenu();
    Screen().Click(run.WindowOf(kTea), VK_RBUTTON).Wait(1000);
    ASSERT_EQ(Answers().Menus().size(), 2u);
    EXPECT_NE(Answers().Menus()[1].items[0], u"Look");
}

TEST(OwnMenus, OpenAlsoWhenTheServerRemovesAnotherFieldMeanwhile)
{
    constexpr int32_t kTea = 201, kMilk = 202;
    const auto field = [](int32_t id, int32_t y) {
        return sample::MaskEdit(id, "Tea").At(10, y, 100, 21).With(sample::MaskEdit::kServerMenu);
    };
    TestStage stage;
    Server server(Commands().Show(Form(100, "Order").Add(field(kTea, 10)).Add(field(kMilk, 40))),
                  [](const S_Event& event, Commands& commands) {
                      if (event.code == COM_RequestContextMenu)
                          commands.Change(Update(100).Menu(kTea, {{7, "&Look"}})).Change(Update(100).Remove(kMilk));
                  });
    ClientRun run(server);
    Answers().CloseMenu();
    Screen().Click(run.WindowOf(kTea), VK_RBUTTON);
    EXPECT_EQ(Answers().Menus().size(), 1u);
}

// The server may send the menus of a form with each answer.
TEST_F(Menus, StayOpenWhenTheServerSendsThemAgain)
{
    auto other = kMenus;
    other.front() = {"&File", {{1, "&Open"}, {2, "&Save"}, {12, "&Close"}}};
    const auto say = [this](const Commands& commands) {
        mServer.Send(commands);
        mRun.Controller().SendHeartbeat(true);
    };
    // First the same menus come again, then different ones. In both rounds the open menu must
    // stay, and "S" must still choose from it.
    for (const auto& menus : {kMenus, other}) {
        Screen()
            .Later([&] { say(Commands().Change(Update(100).Menu(kBar, menus))); })
            .Later([] { Screen().Key('S'); })
            .Click(In(kBar, 10, 10));
        EXPECT_EQ(NextChoice(), (S_Event{100, kBar, COM_MenuItemSelected, {2}, {}}));
        Screen().Wait(1000); // so that the next click is no double click
    }
    Screen().Later([] { Screen().Key('C'); }).Click(In(kBar, 10, 10));
    EXPECT_EQ(NextChoice(), (S_Event{100, kBar, COM_MenuItemSelected, {12}, {}})) << "the new ones come afterwards";

    // What comes last counts, also when the menu was like that before.
    Screen()
        .Wait(1000)
        .Later([&] { say(Commands().Change(Update(100).Menu(kBar, kMenus))); })
        .Later([&] { say(Commands().Change(Update(100).Menu(kBar, other))); })
        .Later([] { Screen().Key(VK_ESCAPE).Key(VK_ESCAPE); })
        .Click(In(kBar, 10, 10));
    Screen().Wait(1000);
    // The bar had the menus of other already when both changes came. If the client dropped the
    // second one as no change, those of kMenus would remain, and they have no item 12. Commands of
    // the window are the item ids plus kFirstMenuCommand.
    EXPECT_FALSE(mRun.Controller().FindElement(kBar)->GetItemPath(12 + kFirstMenuCommand).IsEmpty());

    other.front() = {"&File", {{1, "&Open"}, {2, "&Save"}, {12, "&Leave"}}};
    say(Commands().Change(Update(100).Menu(kBar, other)));
    Screen().Run().Later([] { Screen().Key('L'); }).Click(In(kBar, 10, 10));
    EXPECT_EQ(NextChoice(), (S_Event{100, kBar, COM_MenuItemSelected, {12}, {}})) << "it has another name";

    // But when its field is deleted, a menu must close.
    for (const bool isOpenedByKey : {false, true}) {
        say(Commands().Show(Form(400, "Note").Size(200, 100).Add(sample::MaskEdit(405, "tea").At(10, 10, 100, 20))));
        // The step closes the form while the menu of its field is open. Nothing presses Escape, so
        // the menu has to go by itself.
        Screen().Wait(1000).Click(mRun.WindowOf(405)).Later([&] { say(Commands().CloseForm(400)); });
        if (isOpenedByKey)
            Screen().Key(VK_APPS);
        else
            Screen().Click(mRun.WindowOf(405), VK_RBUTTON);
        EXPECT_FALSE(OpenMenu());
        EXPECT_FALSE(mRun.Controller().FindElement(405));
    }
}

TEST_F(Menus, AFieldsMenuHasNoEffectAfterTheFocusHasMoved)
{
    const auto field = [](int32_t id, int32_t y) { return sample::MaskEdit(id, "tea").At(10, y, 100, 20); };
    mServer.Send(Commands()
                     .Language(sample::kEnglish)
                     .Show(Form(400, "Note").Size(200, 100).Add(field(405, 10)).Add(field(406, 40))));
    mRun.Controller().SendHeartbeat(true);
    const HWND window = mRun.WindowOf(405);
    for (const bool goesOn : {true, false}) {
        Screen()
            .Run()
            .Later([&] {
                // Only this differs between the rounds. In the second one the focus stays, and the
                // same key must cut the text, which shows that "T" reaches the command at all.
                if (goesOn)
                    mServer.Send(Commands().Change(Update(400).Focus(406)));
                mRun.Controller().SendHeartbeat(true);
            })
            .Later([] { Screen().Key('T'); }) // "T" chooses the command "Cut"
            .Click(window, VK_RBUTTON);
        EXPECT_EQ(WindowText(window), goesOn ? u"tea" : u"");
        Screen().Wait(1000);
    }
}

TEST_F(Menus, StandBelowTheCaptionOfAWindow)
{
    constexpr int32_t kWindow = 400;
    constexpr int32_t kDynamic = 500; // the client asks the server before it opens this menu
    mServer.Send(Commands()
                     .Show(Form(kWindow, "Window").Menu(kMenus))
                     .Show(Form(kDynamic, "Dynamic").Menu(kMenus).MenuIsDynamic()));
    Screen().Wait(1500);
    for (const int32_t form : {kDynamic, kWindow}) {
        const CWnd* window = mRun.Controller().FindForm(form)->GetFormWindow();
        SetForegroundWindow(window->m_hWnd);
        RECT client;
        window->GetClientRect(&client);
        window->ClientToScreen(&client);
        // The menu of a window is not part of its client area, so its captions have a y above
        // client.top.
        const POINT file{client.left + 10, client.top - 8};
        Screen().Later([file] { Screen().Click(POINT{file.x + 40, file.y + 40}); }).Click(file);
        EXPECT_EQ(NextChoice(), (S_Event{form, 0, COM_MenuItemSelected, {2}, {}}));
        // The mouse opens the other menu on its way to the click that should open it.
        const POINT edit{file.x + 80, file.y};
        Screen()
            .Later([edit] { Screen().Move(edit); })
            .Later([edit] { Screen().Click(edit); })
            .Later([] { Screen().Key('P'); })
            .Click(file);
        EXPECT_EQ(NextChoice(), (S_Event{form, 0, COM_MenuItemSelected, {5}, {}}));
        Screen().Later([] { Screen().Key('P'); }).Key('E', {VK_MENU});
        EXPECT_EQ(NextChoice(), (S_Event{form, 0, COM_MenuItemSelected, {5}, {}}));
        for (const int key : {VK_MENU, VK_F10}) {
            Screen().Later([] { Screen().Key(VK_RETURN); }).Key(key);
            EXPECT_EQ(NextChoice(), (S_Event{form, 0, COM_MenuItemSelected, {1}, {}})) << key;
        }
    }
}

TEST_F(Menus, TheServerChangesTheStateOfItems)
{
    constexpr int32_t kWindow = 400, kPrint = 2;
    using Item = C_Client__MenuItemV700;
    mServer.Send(Commands().Show(Form(kWindow, "Window").Menu({{"&File", {{1, "&Open"}, {kPrint, "&Print"}}}})));
    mRun.Controller().SendHeartbeat(true);
    Screen().Run();
    SetForegroundWindow(Screen().Find(u"Window"));
    for (const uint32_t state : {uint32_t{Item::kDisabled}, uint32_t{Item::kChecked}, 0u}) {
        C_Buffer update, fields;
        sample::WriteInt32s(update, {kWindow, 0, 1, kPrint, static_cast<int32_t>(state), 0, 0, 0});
        fields.WriteBlob(update);
        mServer.Send(Commands().Raw(COM_UpdateDialog, fields));
        mRun.Controller().SendHeartbeat(true);
        Screen().Run();
        // A disabled item does not close the menu when its letter is pressed, so the two Escapes
        // leave the menu and then the bar.
        Screen().Later([] { Screen().Key('P').Key(VK_ESCAPE).Key(VK_ESCAPE); }).Key('F', {VK_MENU});
        EXPECT_EQ(NextChoice().IsMenuItem(kPrint), state != Item::kDisabled) << state;
    }
}

// The key is released when the server has closed the dialog already.
TEST_F(Menus, AShortcutOnF10OpensNoMenu)
{
    constexpr int32_t kDialog = 400;
    const HWND field = mRun.WindowOf(kField);
    Screen().Click(field);
    mServer.Send(Commands().Show(Form(kDialog, "Dialog").Modal().Shortcut(sample::Key::F10)));
    // The key goes down in the dialog and comes up in the form below it. The loop makes sure that
    // the server has the shortcut before it closes the dialog.
    Screen().Wait(1500).HoldKey(VK_F10);
    S_Event event;
    do
        event = mServer.NextEvent(1000);
    while (event.code != -1 && !event.IsShortcut(sample::Key::F10));
    EXPECT_NE(event.code, -1);
    mServer.Send(Commands().CloseForm(kDialog));
    Screen().Wait(1500).LetKeyGo(VK_F10);
    EXPECT_EQ(GetFocus(), field);
}

// The toolbar is in the control, and in a window of its own. It must not cover the form's content.
TEST(Toolbars, HaveItemsOfTheMenu)
{
    const TestStage stage;
    // The id of the menu "Edit", 11, with the highest bit set. As a signed number this is
    // -2147483637.
    constexpr auto kArrowToEdit = static_cast<int32_t>(0x80000000u + 11);
    const std::vector<sample::S_MenuItem> menus = {
        {"&File", {{1, "&Open^Ctrl+O"}, {2, "&Save", sample::MenuLook::Greyed}}, 10},
        {"&Edit", {{4, "&Copy", sample::MenuLook::Greyed}, {5, "&Paste"}}, 11}, // its arrow can be used all the same
    };
    const Form inside = Form(500, "Inside").Menu(menus).Toolbar({1, 2, Form::kToolbarGap, 4, kArrowToEdit});
    const Form window =
        Form(600, "Window").Menu(menus).Toolbar({1, 2, Form::kToolbarGap, 4, kArrowToEdit}).Size(300, 200);
    Server server(Commands().Show(inside).Show(window));
    ClientRun run(server);
    ASSERT_TRUE(dynamic_cast<C_Fe_OCXForm*>(run.Controller().FindForm(500)));
    for (const int32_t id : {500, 600}) {
        auto* form = dynamic_cast<C_Fe_FormBase*>(run.Controller().FindForm(id));
        const C_FormToolbar& bar = form->GetToolbar();
        SetForegroundWindow(GetAncestor(bar.m_hWnd, GA_ROOT));
        const auto centreOf = [&bar](int button) {
            CRect rect;
            bar.GetItemRect(button, &rect);
            bar.ClientToScreen(&rect);
            return POINT{rect.left + 8, rect.top + 8};
        };
        Screen().Move(centreOf(1)).Wait(600);
        EXPECT_TRUE(form->GetToolTip()->GetWindow().IsShown());
        EXPECT_EQ(bar.GetTipAt(centreOf(0)), u"Open");
        Screen().Click(centreOf(0)).Click(centreOf(1));
        const auto next = [&server] {
            S_Event event;
            do
                event = server.NextEvent(300);
            while (event.code != -1 && event.code != COM_MenuItemSelected);
            return event;
        };
        EXPECT_EQ(next(), (S_Event{id, 0, COM_MenuItemSelected, {1}, {}}));
        EXPECT_EQ(next().code, -1) << "a disabled item";
        const POINT arrow = centreOf(3);
        // 20 pixels further right is the arrow beside the greyed "Copy". It opens the menu "Edit",
        // where "P" chooses "Paste".
        Screen().Later([] { Screen().Key('P'); }).Click(POINT{arrow.x + 20, arrow.y});
        EXPECT_EQ(next(), (S_Event{id, 0, COM_MenuItemSelected, {5}, {}}));
    }
    // The content keeps the full size that the form asked for, so the toolbar must find its room
    // outside of it.
    const CRect panel = run.Controller().FindForm(600)->GetRootPanel()->GetWindow()->WindowRect();
    EXPECT_EQ(panel.Size(), CSize(300, 200));
}

TEST(Toolbars, UpdatesDuringAPressKeepTheClick)
{
    const TestStage stage;
    const std::vector<sample::S_MenuItem> menus = {{"&File", {{1, "&Open"}, {2, "&Save"}}}};
    Server server(
        Commands().Show(Form(100, "Order")).Show(Form(600, "Window").Size(300, 200).Menu(menus).Toolbar({1, 2})));
    ClientRun run(server);
    const C_FormToolbar& bar = dynamic_cast<C_Fe_FormBase&>(*run.Controller().FindForm(600)).GetToolbar();
    CRect save;
    bar.GetItemRect(1, &save);
    bar.ClientToScreen(&save);
    // Only pressed: the release comes after the update, and both together must count as one click.
    Screen().Move(save.CenterPoint()).Press();

    constexpr int32_t kMenuAndToolbar = 0x18;
    C_Buffer again;
    sample::WriteInt32s(again, {600, kMenuAndToolbar});
    // The same menu and buttons as before. A bar that made its buttons anew would forget which one
    // is pressed.
    sample::WriteMenu(again, menus);
    sample::WriteNumbers(again, {1, 2});
    sample::WriteInt32s(again, {0, 0, 0, 0});
    C_Buffer command;
    command.WriteBlob(again);
    server.Send(Commands().Raw(COM_UpdateDialog, command));
    run.Controller().SendHeartbeat(true);
    Screen().Run().Release();
    S_Event event;
    do
        event = server.NextEvent(300);
    while (event.code != -1 && event.code != COM_MenuItemSelected);
    EXPECT_EQ(event, (S_Event{600, 0, COM_MenuItemSelected, {2}, {}}));
}

TEST(Toolbars, AreTornOffAndComeBack)
{
    constexpr int kShowToolbar = 110; // an item of the system menu
    const TestStage stage;
    const Form window = Form(600, "Window").Menu({{"&File", {{1, "&Open"}, {2, "&Save"}}}}).Toolbar({1, 2});
    Server server(Commands().Show(Form(100, "Order")).Show(Form(window).Size(300, 200)));
    ClientRun run(server);
    auto& form = dynamic_cast<C_Fe_Maske&>(*run.Controller().FindForm(600));
    const C_FormToolbar& bar = form.GetToolbar();
    const auto contentHeight = [&form] { return form.GetRootPanel()->GetWindow()->WindowRect().Height(); };
    // Both points are fixed while the bar is docked: handle is a place on its grip left of the
    // buttons, and later also the place where it is dropped to dock again.
    const CPoint handle = bar.WindowRect().TopLeft() + CPoint(4, 8);
    const CPoint below = handle + CPoint(60, 120);

    Screen().Drag(handle, below);
    EXPECT_TRUE(bar.IsFloating());
    EXPECT_GT(contentHeight(), 200);
    Screen().Click(bar.WindowRect().TopLeft() + CPoint(8, 8));
    EXPECT_EQ(server.NextEvent(300), (S_Event{600, 0, COM_MenuItemSelected, {1}, {}}));

    SendMessage(GetParent(bar.m_hWnd), WM_CLOSE, 0, 0);
    EXPECT_FALSE(bar.IsWindowVisible());
    // The bar comes back docked and not floating, as the height of 200 shows. Only then is handle
    // right for the next drag.
    form.SendMessage(WM_SYSCOMMAND, kShowToolbar);
    EXPECT_TRUE(bar.IsWindowVisible());
    EXPECT_EQ(contentHeight(), 200);

    Screen().Drag(handle, below);
    Screen().Drag(bar.WindowRect().TopLeft() + CPoint(4, -8), handle);
    EXPECT_FALSE(bar.IsFloating());
    EXPECT_EQ(contentHeight(), 200);
}

TEST(Toolbars, HaveTextsBelowLargePictures)
{
    const TestStage stage;
    Server server(Commands()
                      .Show(Form(100, "Order"))
                      .Show(Form(600, "Window")
                                .Menu({{"&File", {{1, "&Open", sample::MenuLook::Plain, 5}}, 10}})
                                .Toolbar({1})
                                .With(Form::kLargeToolbar)));
    ClientRun run(server);
    const C_FormToolbar& bar = dynamic_cast<C_Fe_FormBase*>(run.Controller().FindForm(600))->GetToolbar();
    CRect button;
    bar.GetItemRect(0, &button);
    bar.ClientToScreen(&button);
    // Counts the pixels in the lowest 12 rows of the button that differ from the face of a button,
    // which is where the text stands. The button is measured once, so both counts cover the same
    // area.
    const auto countInked = [&button] {
        int inked = 0;
        for (int x = button.left; x < button.right; ++x)
            for (int y = button.bottom - 12; y < button.bottom; ++y)
                inked += Screen().Pixel({x, y}) != GetSysColor(COLOR_BTNFACE);
        return inked;
    };
    const int former = countInked();
    EXPECT_GT(former, 20);
    run.Take(Update(600).Menu(0, {{"&File", {{1, "&Open more", sample::MenuLook::Plain, 5}}, 10}}));
    Screen().Run();
    EXPECT_GT(countInked(), former);
}

TEST_F(Menus, TheServerOpensOneAtTheMouse)
{
    constexpr int32_t kRequest = 12;
    // The answer carries the number of the request and the id of the item, or -1 when the user
    // closes the menu: {12, 4} for "No".
    const auto ask = [&](int key) {
        mServer.Send(Commands().Popup(kRequest, {{3, "&Yes"}, {4, "&No"}}));
        Screen().Later([key] { Screen().Key(key); }).Click(In(kLabel, 5, 5));
        Screen().Wait(1500);
        return NextChoice().numbers;
    };
    EXPECT_EQ(ask('N'), (std::vector<int64_t>{kRequest, 4}));
    EXPECT_EQ(ask(VK_ESCAPE), (std::vector<int64_t>{kRequest, -1}));
    EXPECT_EQ(Answers().Menus().back().items, (std::vector<std::u16string>{u"Yes", u"No"}));

    CFrameWnd other;
    other.CreateEx(0, nullptr, u"Other", WS_POPUP | WS_VISIBLE, 500, 0, 100, 100, 0, 0);
    SetForegroundWindow(other.m_hWnd);
    mServer.Send(Commands().Popup(kRequest, {{3, "&Yes"}}));
    // This step runs while the menu is open: the client must have come to the front for it,
    // although another window was there.
    Screen().Later([this] {
        EXPECT_EQ(GetForegroundWindow(), mRun.Host());
        Screen().Key(VK_ESCAPE);
    });
    mRun.Controller().SendHeartbeat(true);
    Screen().Run();
}

TEST_F(Menus, TheServerOpensOneAtATime)
{
    mServer.Send(Commands().Popup(12, {{3, "&Yes"}, {4, "&No"}}));
    Screen()
        .Later([this] {
            // The second menu is refused while the first is open, so its answer {13, -1} arrives
            // before {12, 4}. Both have an item with the letter N: the id 4, not 6, shows which
            // one took the key.
            mServer.Send(Commands().Popup(13, {{5, "&Old"}, {6, "&New"}}));
            Screen().Wait(1500).Key('N');
        })
        .Click(In(kLabel, 5, 5))
        .Wait(1500);
    EXPECT_EQ(NextChoice().numbers, (std::vector<int64_t>{13, -1}));
    EXPECT_EQ(NextChoice().numbers, (std::vector<int64_t>{12, 4}));
    mServer.Send(Commands().Ask(COM_OOB_StillAlive, 14));
    Screen().Click("Go");
    EXPECT_EQ(NextChoice().numbers, (std::vector<int64_t>{14, 1})) << "both sides are where they were";
}

TEST_F(Menus, TheServerClosesTheClientBehindOne)
{
    mServer.Send(Commands().Popup(12, {{3, "&Yes"}}));
    Screen()
        .Later([this] {
            // The command arrives while the menu is still open. It must be noted all the same,
            // which is checked when Escape has closed the menu.
            mServer.Send(Commands().CloseClient());
            Screen().Wait(1500).Key(VK_ESCAPE);
        })
        .Click(In(kLabel, 5, 5))
        .Wait(1500);
    EXPECT_TRUE(mRun.Controller().mbCOMCloseReceived);
}

} // namespace menus_test
