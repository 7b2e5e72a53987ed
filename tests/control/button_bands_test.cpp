// Toolbars and ribbons: their buttons choose items of the element's menu, by mouse and by keyboard.

#include "tests/client_run.h"

#include "forms/element_description.h"
#include "forms/element_queries.h"
#include "sample/elements/ribbon.h"
#include "sample/elements/toolbar.h"
#include "widgets/menu_band.h"
#include "widgets/rounded_bars.h"

#include "platform/menu/menu.h"
#include "platform/system/system_values.h"

#include <gtest/gtest.h>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::MenuLook;
using sample::Ribbon;
using sample::S_Event;
using sample::Server;
using sample::Toolbar;
using sample::Update;

namespace button_bands_test {

// Shows a form with a toolbar, a ribbon and a field, works on it with a simulated mouse and
// keyboard, and reads from the server which menu items were chosen. Both bands offer the same item
// numbers, so a choice is told apart by its element. A test takes a button's index, lets ButtonOf
// turn it into a point on the screen, acts there and compares NextChoice with Choice. Steps that
// have to happen inside an open menu are queued with Later before the click that opens it.
constexpr int32_t kForm = 100, kToolbar = 200, kRibbon = 201, kField = 202;
enum Item { kOpen = 1, kSave, kMore, kExport, kImport, kZoom, kWide };

// The & stands before the letter of an item, and the part after ^ is its shortcut. Neither belongs
// to the plain name: the tooltip of the first item is just Open.
const std::vector<sample::S_MenuItem> kItems = {
    {kOpen, "&Open^Ctrl+O", MenuLook::WithCaption, 2},
    {kSave, "&Save", MenuLook::Greyed, 3},
    {"&More", {{kExport, "&Export"}, {kImport, "&Import"}}, kMore},
    {kZoom, "&Zoom", MenuLook::WithCaption, 23},
};
// The gap takes a place in the count too. The arrow is button 1, the greyed Save button 3 and Zoom
// button 4, and the tests rely on these numbers.
const std::vector<int32_t> kButtons = {kOpen, Toolbar::Arrow(kMore), Toolbar::kGap, kSave, kZoom};

class ButtonBands : public testing::Test
{
protected:
    // In the ribbon, Read is button 0, the greyed Write button 1 and Many, which opens a menu,
    // button 3. A change of the groups moves these numbers.
    static Form MakeForm()
    {
        return Form(kForm, "Bands")
            .Add(Toolbar(kToolbar, kButtons).At(0, 0, 380, 22).Menu(kItems))
            .Add(Ribbon(kRibbon)
                     .At(0, 40, 380, 91)
                     .Menu({{"First",
                             {{kOpen, "&Read", MenuLook::LargeButton, 2},
                              {kSave, "&Write", MenuLook::WithCaption | MenuLook::Greyed}}},
                            {"Second",
                             {{"M&any", {{kExport, "&Export"}, {kImport, "&Import"}}, kMore, MenuLook::WithCaption}}}}))
            .Add(sample::MaskEdit(kField).At(10, 150, 100, 21));
    }

    // Drops events of other kinds on the way. The code -1 means that no choice came, which tests
    // also use to prove that a gesture had no effect.
    S_Event NextChoice()
    {
        S_Event event;
        do
            event = mServer.NextEvent(500);
        while (event.code != -1 && event.code != COM_MenuItemSelected);
        return event;
    }
    static S_Event Choice(int32_t element, int32_t item) { return {kForm, element, COM_MenuItemSelected, {item}, {}}; }

    C_MenuBand& Band(int32_t id) { return mRun.Find<C_MenuBand>(id); }
    // Gives the middle of the button. A button without room has an empty rectangle, whose middle
    // would be a meaningless place to click, so this is reported with the index.
    POINT ButtonOf(int32_t id, int32_t index)
    {
        const RECT rect = Band(id).GetButtonScreenRect(index);
        EXPECT_FALSE(IsRectEmpty(&rect)) << index;
        return {(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
    }

    // The members depend on each other in this order: the client connects to a server that already
    // holds the form, and at the end it goes before the server and the stage do.
    TestStage mStage;
    Server mServer{Commands().Show(MakeForm())};
    ClientRun mRun{mServer};
};

TEST_F(ButtonBands, ChooseItemsWithTheMouse)
{
    for (const auto& [band, disabled] : {std::pair{kToolbar, 3}, std::pair{kRibbon, 1}}) {
        Screen().Click(ButtonOf(band, 0));
        EXPECT_EQ(NextChoice(), Choice(band, kOpen));
        // Two gestures without effect in one chain: a press that is released over another button,
        // then a click on the disabled one. A single check covers both.
        Screen()
            .Move(ButtonOf(band, 0))
            .Press()
            .Move(ButtonOf(band, disabled))
            .Release()
            .Click(ButtonOf(band, disabled));
        EXPECT_EQ(NextChoice().code, -1) << "let go over another one, and a disabled one";
        Screen().Move(ButtonOf(band, 0)).Press().Move(ButtonOf(band, disabled)).Move(ButtonOf(band, 0)).Release();
        EXPECT_EQ(NextChoice().code, -1) << "the mouse had left it";
    }
    // The letter is queued first, because the click opens the menu in which it chooses Import.
    Screen().Later([] { Screen().Key('I'); }).Click(ButtonOf(kToolbar, 1));
    EXPECT_EQ(NextChoice(), Choice(kToolbar, kImport));
    Screen().Later([] { Screen().Key('E'); }).Click(ButtonOf(kRibbon, 3));
    EXPECT_EQ(NextChoice(), Choice(kRibbon, kExport));
}

TEST_F(ButtonBands, TheirMenuOpensWhenTheirWindowIsInFront)
{
    mServer.Send(Commands().Show(Form(600, "Window").Size(100, 50)));
    Screen().Wait(1500);
    SetForegroundWindow(mRun.Controller().FindForm(600)->GetFormWindow()->m_hWnd);
    // This click only brings the ribbon's window to the front. The menu opens in the pause that
    // follows, where the queued letter finds it.
    Screen().Click(ButtonOf(kRibbon, 3));
    EXPECT_FALSE(OpenMenu());
    Screen().Later([] { Screen().Key('E'); }).Wait(100);
    EXPECT_EQ(NextChoice(), Choice(kRibbon, kExport));
}

TEST_F(ButtonBands, LightButtonsWhileTheMouseIsThere)
{
    constexpr int32_t kBar = 610;
    Form form(600, "Window");
    form.Size(200, 50).Add(Toolbar(kBar, {kMore, Toolbar::Arrow(kMore), kOpen}).At(0, 0, 200, 22).Menu(kItems));
    mServer.Send(Commands().Show(form));
    // Puts the mouse far away from the bar, so that the first picture shows it without light.
    Screen().Wait(1500).Move(POINT{399, 299});
    const HWND bar = Band(kBar).m_hWnd;
    const auto unlit = Screen().Wait(300).Pixels(bar);
    const auto lit = Screen().Move(ButtonOf(kBar, 0)).Pixels(bar);
    EXPECT_TRUE(lit != unlit);
    EXPECT_TRUE(Screen().Wait(300).Pixels(bar) == lit) << "with its arrow";
    CWnd cover;
    // The mouse stays where it is. The new window slips between it and the bar, so the bar has to
    // notice without any movement that it is no longer under the mouse.
    cover.CreateEx(WS_EX_TOPMOST, nullptr, u"", WS_POPUP | WS_VISIBLE, 0, 0, 600, 500, 0, 0);
    EXPECT_TRUE(Screen().Wait(300).Pixels(bar) == unlit) << "another window covers it";
}

TEST_F(ButtonBands, ChooseItemsWithTheirLetters)
{
    const HWND field = mRun.WindowOf(kField);
    Screen().Click(field).Key('R', {VK_MENU});
    EXPECT_EQ(NextChoice(), Choice(kRibbon, kOpen));
    // Alt+A opens the menu of the ribbon's Many, where Return takes the first item, Export.
    Screen().Later([] { Screen().Key(VK_RETURN); }).Key('A', {VK_MENU});
    EXPECT_EQ(NextChoice(), Choice(kRibbon, kExport)) << "from its menu";
    EXPECT_EQ(GetFocus(), field);
    EXPECT_FALSE(Band(kToolbar).TakesKey(u'M')) << "nobody sees this letter, so it is for a menu";

    // Pressed alone, Alt and F10 must leave the keyboard with the field. Each round types an a and
    // a space, so two rounds leave "a a ".
    for (const int key : {VK_MENU, VK_F10})
        Screen().Type(u"a").Key(key).Type(u" ");
    EXPECT_EQ(platform::WindowText(field), u"a a ") << "alone, they lead to menu bars only";
}

TEST_F(ButtonBands, ChooseNoButtonThatHasGoneMeanwhile)
{
    // Holds Zoom down twice, with Alt+Z and with the mouse on button 4. The server then removes it
    // before either is let go, and neither release may choose anything.
    Screen().Click(mRun.WindowOf(kField)).HoldKey(VK_MENU).HoldKey('Z').Move(ButtonOf(kToolbar, 4)).Press();
    mServer.Send(Commands().Change(Update(kForm).Set(kToolbar, Toolbar::Items({kOpen}))));
    Screen().Wait(1500).Release().LetKeyGo('Z').LetKeyGo(VK_MENU);
    EXPECT_EQ(NextChoice().code, -1);
    Screen().Click(ButtonOf(kToolbar, 0));
    EXPECT_EQ(NextChoice(), Choice(kToolbar, kOpen)) << "those that stay have their places";
}

TEST_F(ButtonBands, AreAsLongAsTheirButtons)
{
    constexpr int32_t kBar = 610;
    Form form(600, "Window");
    // The size of 30 by 5 is too small on purpose. Both anchors fit the content, so the bar must
    // grow to the right edge of its last button and to a height of 22.
    form.Add(Toolbar(kBar, kButtons)
                 .At(0, 0, 30, 5)
                 .Menu(kItems)
                 .Anchored({.right = sample::Anchor::FitsContent, .bottom = sample::Anchor::FitsContent}));
    mServer.Send(Commands().Show(form));
    Screen().Wait(1500);
    const RECT last = Band(kBar).GetButtonScreenRect(4);
    const CRect bar = Band(kBar).WindowRect();
    EXPECT_EQ(bar.right, last.right);
    EXPECT_EQ(bar.Height(), 22);
}

TEST_F(ButtonBands, AnArrowGoesIntoTheNextRowWithItsButton)
{
    // Save and More fill the first row, and the arrow would be left over. Since it belongs to
    // More, both move down together: button 0 stays above, 1 and 2 stand below.
    constexpr int32_t kBar = 610, kTwoButtons = 48; // without room for the arrow
    mServer.Send(Commands().Show(
        Form(600, "Window")
            .Add(Toolbar(kBar, {kSave, kMore, Toolbar::Arrow(kMore)}).At(0, 0, kTwoButtons, 44).Menu(kItems))));
    Screen().Wait(1500);
    EXPECT_GT(ButtonOf(kBar, 1).y, ButtonOf(kBar, 0).y);
    EXPECT_EQ(ButtonOf(kBar, 2).y, ButtonOf(kBar, 1).y);
}

// A letter for each piece: "(" and ")" are the round ends.
TEST(RoundedBars, HaveRoundEndsAndLinesBetweenTheirButtons)
{
    // In the left column b is a button, a an arrow and - a gap. A gap ends one bar and begins
    // another, so b-a gives (_) and then (_|_|). An arrow makes the same pieces alone as after a
    // button.
    const std::pair<const char*, const char*> cases[] = {
        {"b", "(_)"}, {"bb", "(_'|'_)"}, {"a", "(_|_|)"}, {"ba", "(_|_|)"}, {"b-a", "(_)(_|_|)"}};
    for (const auto& [buttons, pieces] : cases) {
        C_RoundedBars bars(1000);
        for (const char kind : std::string_view(buttons)) {
            if (kind == 'b')
                bars.AddButton(0, false, 0);
            else if (kind == 'a')
                bars.AddArrow(0);
            else
                bars.AddSeparator();
        }
        bars.Close();
        std::string made;
        // The kind of a piece is the index into this text, which must therefore follow the order
        // of the enumeration. Kind 0 becomes ( and kind 3 becomes '. Kinds 2 and 5 both appear as
        // a bar and look alike here.
        for (const C_RoundedBars::S_Piece& piece : bars.TakePieces())
            made += "()|':|_*vx"[piece.kind];
        EXPECT_EQ(made, pieces) << buttons;
    }
}

TEST_F(ButtonBands, HighlightTheButtonUnderTheMouse)
{
    constexpr int32_t kBar = 610;
    mServer.Send(Commands().Show(
        Form(600, "Window").Add(Toolbar(kBar, kButtons).At(0, 0, 380, 22).Menu(kItems).With(Toolbar::kRounded))));
    Screen().Wait(1500);
    SetForegroundWindow(mRun.Controller().FindForm(600)->GetFormWindow()->m_hWnd);
    // Form 600 is in front, while the other two bands belong to the form behind it. They must
    // light up as well.
    for (const int32_t band : {kBar, kToolbar, kRibbon}) {
        const std::vector<uint32_t> dark = Screen().Run().Pixels(Band(band).m_hWnd);
        Screen().Move(ButtonOf(band, 0));
        EXPECT_TRUE(Screen().Pixels(Band(band).m_hWnd) != dark) << band;
    }
}

TEST_F(ButtonBands, AButtonIsDisabledTogetherWithItsArrow)
{
    // The click goes to Open, which is enabled in both rounds. Only the item of the arrow beside
    // it is greyed in the second, and that must disable the button too.
    for (const MenuLook look : {MenuLook::Plain, MenuLook::Greyed}) {
        mRun.Take(Update(kForm)
                      .Menu(kToolbar, {{kOpen, "&Open"}, {"&More", {{kExport, "&Export"}}, kMore, look}})
                      .Set(kToolbar, Toolbar::Items({kOpen, Toolbar::Arrow(kMore)})));
        Screen().Wait(1000).Click(ButtonOf(kToolbar, 0));
        EXPECT_EQ(NextChoice().code, look == MenuLook::Plain ? COM_MenuItemSelected : -1);
    }
}

TEST_F(ButtonBands, ShowNoGroupThatTheServerHides)
{
    constexpr auto kHidden = static_cast<MenuLook>(C_Client__MenuItemV700::kHidden);
    // A path of group and caption. FindContextMenuItem gives an empty text for a path that it
    // cannot find, which serves here as the test for a hidden group.
    const std::vector<C_StringU> write{u"Second", u"&Write"};
    const auto show = [&](MenuLook look) {
        mRun.Take(Update(kForm).Menu(kRibbon, {{"First", {{kOpen, "&Read", MenuLook::LargeButton, 2}}},
                                               {"Second", {{kSave, "&Write", MenuLook::WithCaption}}, 0, look}}));
    };
    show(MenuLook::Plain);
    EXPECT_NE(Band(kRibbon).FindContextMenuItem(write), u"");
    show(kHidden);
    EXPECT_EQ(Band(kRibbon).FindContextMenuItem(write), u"");
}

TEST_F(ButtonBands, AMenuThatWaitedForTheServerOpensOnce)
{
    const Update incomplete = Update(kForm).Menu(kToolbar, kItems, false);
    const auto escape = [] { Screen().Key(VK_ESCAPE); };
    mRun.Take(incomplete);
    // The queued Escape closes the menu once it opens. If no steps are left afterwards, the menu
    // was there.
    Screen().Later(escape).Click(ButtonOf(kToolbar, 1));
    EXPECT_FALSE(Screen().HasSteps()) << "the server has nothing to add";
    // Now the Escape must stay in the queue, because the same news arrives without a click and may
    // not open the menu a second time.
    Screen().Later(escape);
    mRun.Take(incomplete);
    Screen().Run();
    EXPECT_TRUE(Screen().HasSteps()) << "nobody has clicked again";
    // Removes the Escape that was rightly left over, so that it does not act on anything later.
    Screen().DropSteps();
}

TEST_F(ButtonBands, ASecondClickOnTheButtonClosesItsMenu)
{
    for (const auto& [band, button] : {std::pair{kToolbar, 1}, std::pair{kRibbon, 3}}) {
        const POINT place = ButtonOf(band, button);
        // The second click hits the same place while the menu is open. It must close the menu
        // without opening it again, and the empty queue proves that it took place.
        Screen().Later([place] { Screen().Click(place); }).Wait(1000).Click(place);
        EXPECT_FALSE(OpenMenu()) << band;
        EXPECT_FALSE(Screen().HasSteps());
    }
}

TEST_F(ButtonBands, AMenuOffersButtonsThatDoNotFit)
{
    // At a width of 110 the last buttons of both bands find no room. They get an empty rectangle
    // and move into the menu behind kMoreButton.
    mServer.Send(Commands()
                     .Change(Update(kForm).Place(kToolbar, 0, 0, 110, 22))
                     .Change(Update(kForm).Place(kRibbon, 0, 40, 110, 91)));
    Screen().Wait(1500);
    for (const auto& [band, last] : {std::pair{kToolbar, 4}, std::pair{kRibbon, 3}}) {
        const RECT gone = Band(band).GetButtonScreenRect(last);
        EXPECT_TRUE(IsRectEmpty(&gone));
    }
    Screen().Later([] { Screen().Key('Z'); }).Click(ButtonOf(kToolbar, C_MenuBand::kMoreButton));
    EXPECT_EQ(NextChoice(), Choice(kToolbar, kZoom));
    Screen().Later([] { Screen().Key('A'); }).Later([] { Screen().Key('I'); });
    Screen().Click(ButtonOf(kRibbon, C_MenuBand::kMoreButton));
    EXPECT_EQ(NextChoice(), Choice(kRibbon, kImport));
}

TEST_F(ButtonBands, ShowTooltips)
{
    const auto tip = [this](int32_t band, int32_t index) {
        Screen().Move(ButtonOf(band, index));
        return Band(band).GetTooltipText();
    };
    EXPECT_EQ(tip(kToolbar, 0), u"Open");
    EXPECT_EQ(tip(kToolbar, 1), u"Open") << "the arrow beside it";
    // The tooltip of a greyed item carries a tag for its grey colour in front of the name.
    EXPECT_EQ(tip(kToolbar, 3), u"<ct=0x808080>Save");
    EXPECT_EQ(tip(kRibbon, 0), u"Read");
    for (const int32_t button : {0, 3, 4}) {
        Screen().Move(ButtonOf(kToolbar, button)).Wait(1000);
        EXPECT_TRUE(mRun.Find(kToolbar).GetForm()->GetToolTip()->GetWindow().IsShown()) << button;
    }
    EXPECT_TRUE(Band(kToolbar).GetWidgetLayoutInfo().HasPrefix(
        u"<Toolbar ElementID=\"200\"><TBItem Index=\"0\"><X>0</X><Y>0</Y><Width>"));
    const C_StringU buttons = Band(kRibbon).GetWidgetLayoutInfo();
    EXPECT_TRUE(buttons.HasPrefix(u"<FormElement ElementID=\"201\" Type=\"RibbonWidget\" Width=\""));
    // The layout is XML, so the & of the caption is written as a character reference.
    EXPECT_GE(buttons.Find(u"<Text>&#38;Write</Text></TBItem>"), 0) << buttons.ToStringA().GetText();

    const auto place = [this](int32_t band, std::vector<C_StringU> path) {
        return Band(band).FindContextMenuItem(path);
    };
    const RECT read = Band(kRibbon).GetButtonScreenRect(0);
    EXPECT_TRUE(place(kToolbar, {u"open"}).HasPrefix(u"0x0\u00B0")) << "in the toolbar";
    // An item is found by its full caption as well as by the plain name in small letters.
    EXPECT_EQ(place(kToolbar, {u"&Open^Ctrl+O"}), place(kToolbar, {u"open"}));
    EXPECT_EQ(place(kRibbon, {u"First", u"&Read"}), FormatSizeText(read)) << "on the screen";
    EXPECT_EQ(place(kRibbon, {u"Second", u"&Read"}), u"") << "it is in another group";
    EXPECT_EQ(place(kRibbon, {u"First", u"&Read", u"Export"}), u"") << "no menu is open";
    EXPECT_EQ(place(kToolbar, {u"Print"}), u"");

    C_XmlString xml;
    // Unlike the search by path, which needs an open menu, this description contains the items of
    // closed menus too.
    WriteElementXml(Band(kRibbon), xml, true);
    EXPECT_GE(xml.GetString().Find(u"Export"), 0)
        << "the menus of its buttons" << xml.GetString().ToStringA().GetText();
}

} // namespace button_bands_test
