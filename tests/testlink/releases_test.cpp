// A visit is recorded, the server changes as it does between releases, and the visit is replayed: the replay must end
// where something has moved, is missing or can't be used, and the test tool must say so in words that a tester
// understands.

#include "tests/client_run.h"
#include "tests/testlink/test_tool.h"

#include "forms/containers/tab_control.h"
#include "forms/containers/tab_page.h"
#include "platform/testing/answers.h"
#include "sample/applications/recorder/comparison.h"
#include "sample/elements/combo_box.h"
#include "sample/elements/panel.h"
#include "sample/elements/tab_control.h"
#include "sample/elements/tab_page.h"
#include "sample/elements/table.h"
#include "sample/elements/toolbar.h"
#include "sample/formats.h"
#include "table/grid.h"

#include <thread>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace client;
using namespace sample;

namespace releases_test {

// The numbers count up from 201, so kPhone is 202 and kQuestion 217. Start also uses 250, 251, 252
// and 255 by way of kNew, and 301 and 302 for labels; a new number must avoid all of these, since
// elements are told apart by number alone in add and Hear.
enum {
    kForm = 100,
    kName = 201,
    kPhone,
    kSave,
    kDelete,
    kTea,
    kNote,
    kList,
    kArticle,
    kPieces,
    kDay,
    kPages,
    kFirstPage,
    kSecondPage,
    kBar,
    kSize,
    kOrder,
    kQuestion,
    kNew = 250,
    kReceipt = 400,
    kThanks = 402
};
constexpr int32_t kDateFormat = 3;
// The rows of the table count their days from here. The text "26.12.2026" in the expected messages
// is this date plus two days, so both must change together.
const C_Date kFirstDay = C_Date::FromYmd(2026, 12, 24);

// The defaults describe the application that is recorded; a case names only what differs.
// Designated initializers must follow the order of declaration, so a moved field breaks the cases
// that name it together with another one.
struct S_Release
{
    const char* what;
    int end = 0;                    // the step at which the replay ends too early
    const char* told = "SUCCEEDED"; // what a tester reads
    // The default must equal neither an element's number nor a container's, because add compares
    // it with both and drops what matches.
    int32_t without = -1;           // the element with this number
    int32_t disabled = 0;
    int32_t hidden = 0;
    int32_t locked = 0;
    // One unit is enough for a case: the top of the button goes from 10 to 11, and the report must
    // mention it.
    int32_t lower = 0;        // how far the button stands below its former place
    // With 7000, the button kSave has the number 7203. The question and the menu items keep their
    // numbers, as they don't pass through Id.
    int32_t otherNumbers = 0; // added to the number of each element
    bool hasNewField = false;
    bool hasPanel = false; // around the second field
    bool turnsButtons = false;
    bool turnsColumns = false;
    bool turnsRows = false;
    bool hasNewColumn = false;
    bool hasOtherKind = false; // the second field takes numbers
    bool asksMore = false;
    bool asksNothing = false;
    bool hasNoReceipt = false;
    bool hangsUp = false;
    int daysLater = 0;
    int delay = 0; // ms until each answer
    const char* name = "Name";
    const char* save = "&Save";
    const char* coffee = "Coffee";
    const char* page = "Terms";
    const char* print = "Print";
    const char* about = "&About";
    const char* phone = "Phone"; // another name means another field
    const char* question = "Order now?";
    const char* receipt = "Receipt";
    std::vector<std::string> sizes{"Small", "Large"};
};

// The application behind the server in one release. Start builds the first form, then Visit hands
// each event to Hear, which only notes it, and to Answer, which only adds commands. Event numbers
// are compared by way of Id, so both work in a release with other numbers too.
class Shop
{
public:
    explicit Shop(const S_Release& release)
        : mRelease(release)
    {
    }

    C_Date GetToday() const { return kFirstDay.PlusDays(mRelease.daysLater); }
    int32_t Id(int32_t id) const { return id + mRelease.otherNumbers; }
    // Builds the form from the release. Elements go through add, which applies the changes that
    // concern a single number; changes of order are made by the order of the calls to add.
    Commands Start() const
    {
        // Takes the list by value, so that mArticles itself keeps its order. Hear counts on that
        // when it turns a row number back into an article.
        const auto turn = [this](auto list) {
            if (mRelease.turnsRows)
                std::ranges::reverse(list);
            return list;
        };
        const auto label = [](int32_t id, const char* text, int32_t line) {
            return Label(id, text).At(10, 10 + 25 * line, 60, 20);
        };
        const auto field = [](int32_t id, int32_t line) {
            return MaskEdit(id).At(80, 10 + 25 * line, 100, 20).Reports(MaskEdit::kLeaving);
        };
        // One side is a std::string, so the texts are compared and not the addresses of two
        // literals.
        const bool isOtherField = mRelease.phone != std::string("Phone");
        Form form(Id(kForm), "Shop");
        form.Size(400, 300).Menu({{"&Help", {{2, mRelease.about}}}});
        // Takes a copy that it may change, and removes the release's offset first, so that the
        // fields of S_Release always hold the numbers of the enum.
        const auto add = [&](Element element) {
            const int32_t id = element.GetId() - mRelease.otherNumbers;
            if (id == mRelease.disabled)
                element.Disabled();
            if (id == mRelease.hidden)
                element.Hidden();
            if (id == mRelease.locked)
                element.ReadOnly();
            // Whatever lies directly in a missing container goes with it: without the table 207,
            // its columns have nowhere to go either. Only one level is looked at, which is as deep
            // as this form nests.
            if (id != mRelease.without && element.GetContainer() - mRelease.otherNumbers != mRelease.without)
                form.Add(element);
        };
        if (mRelease.hasNewField)
            add(field(Id(kNew), 5));
        add(label(Id(301), mRelease.name, 0));
        add(field(Id(kName), 0));
        // Another name means another field, so label and field get the numbers 250 and 251 instead
        // of 302 and 202. The replay can then find the old field neither by number nor by name.
        add(label(Id(isOtherField ? kNew : 302), mRelease.phone, 1));
        // The panel takes the former place and size of the field, and the field fills it. Thus the
        // container is what changes.
        if (mRelease.hasPanel) {
            add(Panel(Id(kNew + 2)).At(80, 35, 100, 20));
            add(MaskEdit(Id(kPhone)).In(Id(kNew + 2)).At(0, 0, 100, 20));
        } else if (mRelease.hasOtherKind) {
            add(TextCombo(Id(kPhone), {}).At(80, 35, 100, 20).With(TextCombo::kListOnly));
        } else {
            add(field(Id(isOtherField ? kNew + 1 : kPhone), 1));
        }
        const auto save = PushButton(Id(kSave), mRelease.save).At(200, 10 + mRelease.lower, 80, 24);
        const auto remove = PushButton(Id(kDelete), "&Delete").At(200, 40, 80, 24);
        // Only the order in which the buttons are added changes. Each keeps its own number, text
        // and coordinates, so a replay that went by the screen alone would notice nothing.
        for (const auto& button : {mRelease.turnsButtons ? remove : save, mRelease.turnsButtons ? save : remove})
            add(button);
        add(PushButton(Id(kTea), "Tea  2.80").At(200, 70, 80, 24));
        add(TabControl(Id(kPages), Id(kFirstPage)).At(10, 210, 200, 80));
        add(TabPage(Id(kFirstPage), "Prices").In(Id(kPages)));
        add(TabPage(Id(kSecondPage), mRelease.page).In(Id(kPages)));
        add(Toolbar(Id(kBar), {1}).At(220, 210, 100, 22).Menu({{1, mRelease.print, MenuLook::WithCaption}}));
        add(Table(Id(kList), 3).At(10, 100, 300, 100));
        const auto articles = TextColumn(Id(kArticle), "Article", 100, turn(mArticles)).In(Id(kList));
        const auto pieces = NumberColumn(Id(kPieces), "Pieces", 80, turn(std::vector<double>{3, 1, 2}))
                                .In(Id(kList))
                                .Reports(NumberColumn::kLeaving);
        if (mRelease.turnsColumns)
            add(pieces);
        add(articles);
        if (!mRelease.turnsColumns)
            add(pieces);
        // These lines are delivered tomorrow and later.
        std::vector<C_DateTime> days;
        // In the recorded release these are the 25th, 26th and 27th of December. With daysLater =
        // 3 they are the 28th, 29th and 30th, so the recorded row of the 26th no longer exists.
        for (int32_t day = 1; day <= 3; ++day)
            days.emplace_back(kFirstDay.PlusDays(mRelease.daysLater + day));
        add(DateColumn(Id(kDay), "Day", 80, turn(days), kDateFormat).In(Id(kList)));
        // The row of the coffee gains the value "2" here. A row is recognized by its values, so
        // the recorded one with three values isn't found any more.
        if (mRelease.hasNewColumn)
            add(TextColumn(Id(kNew + 5), "Number", 60, {"1", "2", "3"}).In(Id(kList)));
        add(TextCombo(Id(kSize), mRelease.sizes, "Small").At(300, 10, 90, 20).With(TextCombo::kListOnly));
        add(PushButton(Id(kOrder), "&Order").At(300, 40, 80, 24));
        return Commands().Formats({{2, "1*"}, {kDateFormat, format::kDate}}).Show(form);
    }
    // Answers with a question, the receipt or nothing. The usual way is a click on Order, the
    // question, Yes, the receipt, and a click on Thanks that closes it.
    void Answer(const S_Event& event, Commands& commands) const
    {
        if (event.IsClick(Id(kTea)) && mRelease.asksMore)
            commands.Message(kQuestion, "Shop", "With milk?", MessageKind::YesNo);
        if (event.IsClick(Id(kOrder)) && !mRelease.asksNothing)
            commands.Message(kQuestion, "Shop", mRelease.question, MessageKind::YesNo);
        // Without a question, the click itself counts as the order. The receipt then opens at
        // once, and the replay fails only where it has to answer.
        const bool isOrdered = mRelease.asksNothing ? event.IsClick(Id(kOrder)) : event.IsAnswer(kQuestion, kYes);
        if (isOrdered && !mRelease.hasNoReceipt)
            commands.Show(Form(Id(kReceipt), mRelease.receipt)
                              .Size(200, 100)
                              .Add(PushButton(Id(kThanks), "&Thanks").At(10, 10, 80, 24)));
        if (event.IsClick(Id(kThanks)))
            commands.CloseForm(Id(kReceipt));
    }
    // Notes events as short words in the order of their arrival, which the test compares with the
    // whole visit.
    void Hear(const S_Event& event)
    {
        // In turned rows, row 0 shows the last article, hence 2 - 0 = 2. Row 1 is the coffee
        // either way. The function is called only for cells of the table, so that the row lies
        // between 0 and 2.
        const auto article = [&] {
            return mArticles[static_cast<size_t>(mRelease.turnsRows ? 2 - event.GetRow() : event.GetRow())];
        };
        const std::pair<int32_t, const char*> buttons[] = {
            {kSave, "save"}, {kDelete, "delete"}, {kTea, "tea"}, {kOrder, "order"}, {kThanks, "thanks"}};
        for (const auto& [id, name] : buttons) {
            if (event.IsClick(Id(id)))
                mHeard.push_back(name);
        }
        if (event.code == COM_Reg_TabSelect)
            mHeard.push_back("page");
        if (event.IsMenuItem(1))
            mHeard.push_back("print");
        if (event.IsMenuItem(2))
            mHeard.push_back("about");
        if (event.code == COM_UpdateElement)
            mHeard.push_back((event.element == Id(kPhone) ? "phone " : "other field ") + event.GetText());
        if (event.IsValueOf(Id(kSize)) && event.code == COM_SelectTrigger)
            mHeard.push_back("size");
        if (event.IsAnswer(kQuestion, kYes))
            mHeard.push_back("yes");
        // The value arrives as a double; the cast makes 12.0 the text "12", where std::to_string
        // would write "12.000000".
        if (event.IsCellOf(Id(kPieces)))
            mHeard.push_back(article() + ' ' + std::to_string(static_cast<int>(event.GetDouble())));
    }
    int GetDelay() const { return mRelease.delay; }
    // The server ends at the click on Save, so the failure shows at the step behind it, step 6.
    bool IsEndedBy(const S_Event& event) const { return mRelease.hangsUp && event.IsClick(Id(kSave)); }
    const std::vector<std::string>& GetHeard() const { return mHeard; }

private:
    // Must be declared before mArticles, whose initializer reads the name of the coffee from it.
    const S_Release mRelease;
    const std::vector<std::string> mArticles{"Tea", mRelease.coffee, "Milk"};
    std::vector<std::string> mHeard;
};

// Runs one client against the shop and a test tool. With isVisit, the steps of a user are done
// here and recorded; otherwise nothing is clicked here, and the tool's word makes the client
// replay. The shop keeps what it heard beyond the call.
std::optional<S_RecorderAction> Visit(Shop& shop, S_RecorderAction word, bool isVisit)
{
    const TestStage stage;
    SetPasswordKey();
    // Shop and client must agree on today, else the dates in the table would depend on the day on
    // which the test runs.
    SetSubstituteNow(shop.GetToday().ToPacked(), 0);
    // The handler needs the server, which doesn't exist yet while its constructor takes the
    // handler. The pointer is set before a client starts, so no event can meet the null.
    Server* connected = nullptr;
    Server server(shop.Start(), [&](const S_Event& event, Commands& commands) {
        shop.Hear(event);
        shop.Answer(event, commands);
        if (shop.IsEndedBy(event))
            connected->Next(Fault::HangUp);
        // Sleeps inside the handler, which holds back the whole answer. A replay must wait for it
        // instead of going on with its next step.
        std::this_thread::sleep_for(std::chrono::milliseconds(shop.GetDelay()));
    });
    connected = &server;
    Tool tool;
    tool.Begin(std::move(word));
    {
        ClientRun run(C_StringA(server.GetStartText() + tool.GetStartText()).ToStringU());
        if (isVisit) {
            // The numbers of the enum are used without the shop's offset here, so a visit can be
            // recorded only from a release whose otherNumbers is 0.
            const auto& list = dynamic_cast<C_Gui_Table&>(*run.Controller().FindElement(kList));
            // This is the cell with the pieces of coffee, as "Coffee 12" in the expected list
            // shows. The rectangle counts from the table's corner, so it is converted before the
            // mouse goes there.
            POINT cell = list.GetCellRect(2, 1).CenterPoint();
            ClientToScreen(list.m_hWnd, &cell);
            Screen().Click("Tea  2.80").Click(run.Controller().FindElement(kPhone)->GetHwnd()).Type(u"4711");
            // The click on the cell takes the focus from the phone field, which reports when it is
            // left. That is why "phone 4711" is heard before "Coffee 12".
            Screen().Click(cell).Type(u"12").Key(VK_RETURN).Wait(1000).Click("Save");
            auto& pages = dynamic_cast<C_Feme_Register&>(*run.Controller().FindElement(kPages));
            POINT tab =
                CRect(pages.GetTabRect(dynamic_cast<C_Feme_Registerseite&>(*run.Controller().FindElement(kSecondPage))))
                    .CenterPoint();
            ClientToScreen(pages.m_hWnd, &tab);
            Screen().Click(tab).Wait(1000).Click(run.Controller().FindElement(kBar)->GetHwnd()).Wait(1000);
            // The choice must be ready before Alt+H opens the menu, as the test can't act while
            // the menu is open.
            Answers().Menu("About");
            Screen().Key('H', {VK_MENU}).Wait(1000);
            // The list stands at "Small", so one step down chooses "Large", the entry that a later
            // release lacks.
            Screen().Click(run.Controller().FindElement(kSize)->GetHwnd()).Key(VK_DOWN).Key(VK_RETURN).Wait(1000);
            Screen().Click("Order").Key('Y').Wait(1000).Click("Thanks").Wait(1000);
        }
    }
    // The substitute was set by a plain call and no object takes it back, so this must stay on the
    // way out.
    SetSubstituteNow(0, 0);
    return tool.GetResult();
}

// Records one visit to the unchanged shop, and replays it in each release. The visit hears eleven
// events, while the replay counts its own steps, up to 13 in these cases.
TEST(Releases, AReplayReportsWhereTheApplicationDiffers)
{
    constexpr char kMoved[] = "stands elsewhere in the form, or elements before it are new or missing",
                   kNoRow[] = "in the row \"Coffee\" \"1\" \"26.12.2026\" in the recording, but now its row is missing",
                   kOther[] = "shows something else";
    // The first entry must keep all defaults: it is the release that is recorded, and its own
    // replay has to succeed. Cases with an end stop at that step; the others run through, and
    // differ at most in what the forms show.
    const S_Release releases[] = {
        {.what = "the same"},
        {.what = "other numbers", .otherNumbers = 7000},
        {.what = "a slow server", .delay = 100},
        {.what = "entries in another order", .sizes = {"Large", "Small"}},
        // The replay reaches its end, and the forms look different.
        {.what = "rows in another order", .told = kOther, .turnsRows = true},
        {.what = "a column less", .told = "\"Day\" is missing", .without = kDay},
        {.what = "a button that stands lower", .told = "\"Save\" stands elsewhere, or has another size", .lower = 1},
        {.what = "a field of another kind", .told = "\"Phone\" is of another kind", .hasOtherKind = true},
        {.what = "another text before a field", .told = "\"Full name\" is new", .name = "Full name"},
        {.what = "another question", .told = "says \"Order it?\" instead of \"Order now?\"", .question = "Order it?"},
        {.what = "another title", .told = "\"Receipt\" says \"Bill\" instead of \"Receipt\"", .receipt = "Bill"},
        // The replay can't go on.
        {.what = "a field more", .end = 1, .told = kMoved, .hasNewField = true},
        {.what = "a button less", .end = 1, .told = kMoved, .without = kSave},
        {.what = "a field less", .end = 1, .told = kMoved, .without = kPhone},
        {.what = "a field in a panel", .end = 2, .told = kMoved, .hasPanel = true},
        {.what = "another field in its place", .end = 2, .told = "several elements could be meant", .phone = "Mail"},
        {.what = "a question more", .end = 2, .told = "but now a question is open", .asksMore = true},
        {.what = "a locked field",
         .end = 3,
         .told = "\"4711\" in the recording, but now it can only be read",
         .locked = kPhone},
        {.what = "columns in another order", .end = 3, .told = kMoved, .turnsColumns = true},
        {.what = "a column more", .end = 3, .told = kNoRow, .hasNewColumn = true},
        {.what = "another day", .end = 3, .told = kNoRow, .daysLater = 3},
        {.what = "another row", .end = 3, .told = kNoRow, .coffee = "Cocoa"},
        {.what = "no table", .end = 3, .told = "it is missing", .without = kList},
        {.what = "no pages", .end = 3, .told = kMoved, .without = kPages},
        {.what = "no bar", .end = 3, .told = kMoved, .without = kBar},
        {.what = "turned buttons", .end = 5, .told = kMoved, .turnsButtons = true},
        {.what = "turned buttons, other numbers", .end = 5, .told = kMoved, .otherNumbers = 7000, .turnsButtons = true},
        {.what = "another button", .end = 5, .told = "but now it is missing, or has another name", .save = "&Keep"},
        {.what = "a disabled button", .end = 5, .told = "but now it is disabled.\n", .disabled = kSave},
        {.what = "a hidden button", .end = 5, .told = "but now it is hidden.\n", .hidden = kSave},
        {.what = "another page", .end = 6, .told = "now there is no tabpage named 'Terms'", .page = "Small print"},
        {.what = "a server that ends", .end = 6, .told = "the server has ended", .hangsUp = true},
        {.what = "another item in a bar", .end = 7, .told = "now there is no menu item 'Print'", .print = "Burn"},
        {.what = "another item in the menu", .end = 8, .told = "no menu item 'About'", .about = "&Imprint"},
        {.what = "an entry less", .end = 10, .told = "\"Large\" in the recording, but now its row", .sizes = {"Small"}},
        {.what = "a question less", .end = 12, .told = "no question is open", .asksNothing = true},
        {.what = "a form that stays away", .end = 13, .told = "but now its form is not open", .hasNoReceipt = true},
    };
    Shop first(releases[0]);
    const auto recorded = Visit(first, {u"QTD2IEP_ACTION", u"RECORD", {}}, true);
    // The result is dereferenced in each round, so the test can't go on without it.
    ASSERT_TRUE(recorded);
    EXPECT_EQ(first.GetHeard(), (std::vector<std::string>{"tea", "phone 4711", "Coffee 12", "save", "page", "print",
                                                          "about", "size", "order", "yes", "thanks"}));
    for (const S_Release& release : releases) {
        SCOPED_TRACE(release.what);
        Shop shop(release);
        const auto replayed = Visit(shop, {u"QTD2IEP_REPLAY", u"", WithStart(recorded->lists, u"-start=shop")}, false);
        ASSERT_TRUE(replayed);
        std::ostringstream report;
        // The default of told doubles as the mark of a success: Compare must return true for
        // exactly the cases that leave it alone.
        EXPECT_EQ(recorder::Compare(*recorded, *replayed, report), std::string_view(release.told) == "SUCCEEDED");
        EXPECT_THAT(report.str(), testing::HasSubstr(release.told));
        // The colon belongs to the text that is searched for, so that "step 1: " doesn't match a
        // replay that ended at step 10, 12 or 13.
        const std::string end = "ended at step " + std::to_string(release.end) + ": ";
        EXPECT_EQ(report.str().find(end) != std::string::npos, release.end > 0) << report.str();
    }
}

} // namespace releases_test
