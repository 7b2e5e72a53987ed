// A visit is recorded, the server changes as it does between releases, and the visit is replayed: the replay must end
// where an element has moved or has another name, and say why.

#include "tests/client_run.h"
#include "tests/testlink/test_tool.h"

#include "forms/containers/tab_control.h"
#include "forms/containers/tab_page.h"
#include "sample/applications/recorder/comparison.h"
#include "sample/elements/panel.h"
#include "sample/elements/tab_control.h"
#include "sample/elements/tab_page.h"
#include "sample/elements/table.h"
#include "sample/elements/toolbar.h"
#include "sample/formats.h"
#include "table/grid.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace client;
using namespace sample;

namespace releases_test {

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
    kNew = 250
};
constexpr int32_t kDateFormat = 3;
const C_Date kFirstDay = C_Date::FromYmd(2026, 12, 24);

struct S_Release
{
    const char* what;
    const char* errors = "";  // the error numbers of the replay
    const char* told = "";    // what a tester reads about its end
    size_t heard = 7;         // the number of events until the replay ends
    int32_t otherNumbers = 0; // added to the number of each element
    bool hasNewField = false;
    bool hasPanel = false; // around the second field
    bool turnsButtons = false;
    bool turnsColumns = false;
    bool turnsRows = false;
    bool hasNewColumn = false;
    int32_t daysLater = 0;
    const char* save = "&Save";
    const char* coffee = "Coffee";
    const char* page = "Terms";
    const char* print = "Print";
    const char* about = "&About";
    const char* phone = "Phone"; // another name means another field
};

class Shop
{
public:
    explicit Shop(const S_Release& release)
        : mRelease(release)
    {
    }

    C_Date GetToday() const { return kFirstDay.PlusDays(mRelease.daysLater); }
    int32_t Id(int32_t id) const { return id + mRelease.otherNumbers; }
    Commands Start() const
    {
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
        const bool isOtherField = mRelease.phone != std::string("Phone");
        Form form(Id(kForm), "Shop");
        form.Size(400, 300).Menu({{"&Help", {{2, mRelease.about}}}});
        if (mRelease.hasNewField)
            form.Add(field(Id(kNew), 5));
        form.Add(label(Id(301), "Name", 0)).Add(field(Id(kName), 0));
        form.Add(label(Id(isOtherField ? kNew : 302), mRelease.phone, 1));
        if (mRelease.hasPanel)
            form.Add(Panel(Id(kNew + 2)).At(80, 35, 100, 20))
                .Add(MaskEdit(Id(kPhone)).In(Id(kNew + 2)).At(0, 0, 100, 20));
        else
            form.Add(field(Id(isOtherField ? kNew + 1 : kPhone), 1));
        const auto save = PushButton(Id(kSave), mRelease.save).At(200, 10, 80, 24);
        const auto remove = PushButton(Id(kDelete), "&Delete").At(200, 40, 80, 24);
        mRelease.turnsButtons ? form.Add(remove).Add(save) : form.Add(save).Add(remove);
        form.Add(PushButton(Id(kTea), "Tea  2.80").At(200, 70, 80, 24));
        form.Add(TabControl(Id(kPages), Id(kFirstPage)).At(10, 210, 200, 80))
            .Add(TabPage(Id(kFirstPage), "Prices").In(Id(kPages)))
            .Add(TabPage(Id(kSecondPage), mRelease.page).In(Id(kPages)))
            .Add(Toolbar(Id(kBar), {1}).At(220, 210, 100, 22).Menu({{1, mRelease.print, MenuLook::WithCaption}}));
        form.Add(Table(Id(kList), 3).At(10, 100, 300, 100));
        const auto articles = TextColumn(Id(kArticle), "Article", 100, turn(mArticles)).In(Id(kList));
        const auto pieces = NumberColumn(Id(kPieces), "Pieces", 80, turn(std::vector<double>{3, 1, 2}))
                                .In(Id(kList))
                                .Reports(NumberColumn::kLeaving);
        mRelease.turnsColumns ? form.Add(pieces).Add(articles) : form.Add(articles).Add(pieces);
        // These lines are delivered tomorrow and later.
        std::vector<C_DateTime> days;
        for (int32_t day = 1; day <= 3; ++day)
            days.emplace_back(kFirstDay.PlusDays(mRelease.daysLater + day));
        form.Add(DateColumn(Id(kDay), "Day", 80, turn(days), kDateFormat).In(Id(kList)));
        if (mRelease.hasNewColumn)
            form.Add(TextColumn(Id(kNew + 5), "Number", 60, {"1", "2", "3"}).In(Id(kList)));
        return Commands().Formats({{2, "1*"}, {kDateFormat, format::kDate}}).Show(form);
    }
    void Hear(const S_Event& event)
    {
        const auto article = [&] {
            return mArticles[static_cast<size_t>(mRelease.turnsRows ? 2 - event.GetRow() : event.GetRow())];
        };
        const std::pair<int32_t, const char*> buttons[] = {{kSave, "save"}, {kDelete, "delete"}, {kTea, "tea"}};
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
        if (event.IsCellOf(Id(kPieces)))
            mHeard.push_back(article() + ' ' + std::to_string(static_cast<int>(event.GetDouble())));
    }
    const std::vector<std::string>& GetHeard() const { return mHeard; }

private:
    const S_Release mRelease;
    const std::vector<std::string> mArticles{"Tea", mRelease.coffee, "Milk"};
    std::vector<std::string> mHeard;
};

std::optional<S_RecorderAction> Visit(Shop& shop, S_RecorderAction word, bool isVisit)
{
    const TestStage stage;
    SetPasswordKey();
    SetSubstituteNow(shop.GetToday().ToPacked(), 0);
    const Server server(shop.Start(), [&shop](const S_Event& event, Commands&) { shop.Hear(event); });
    Tool tool;
    tool.Begin(std::move(word));
    {
        ClientRun run(C_StringA(server.GetStartText() + tool.GetStartText()).ToStringU());
        if (isVisit) {
            const auto& list = dynamic_cast<C_Gui_Table&>(*run.Controller().FindElement(kList));
            POINT cell = list.GetCellRect(2, 1).CenterPoint();
            ClientToScreen(list.m_hWnd, &cell);
            Screen().Click("Tea  2.80").Click(run.Controller().FindElement(kPhone)->GetHwnd()).Type(u"4711");
            Screen().Click(cell).Type(u"12").Key(VK_RETURN).Wait(1000).Click("Save");
            auto& pages = dynamic_cast<C_Feme_Register&>(*run.Controller().FindElement(kPages));
            POINT tab =
                CRect(pages.GetTabRect(dynamic_cast<C_Feme_Registerseite&>(*run.Controller().FindElement(kSecondPage))))
                    .CenterPoint();
            ClientToScreen(pages.m_hWnd, &tab);
            Screen().Click(tab).Wait(1000).Click(run.Controller().FindElement(kBar)->GetHwnd()).Wait(1000);
            Answers().Menu("About");
            Screen().Key('H', {VK_MENU}).Wait(1000);
        }
    }
    SetSubstituteNow(0, 0);
    return tool.GetResult();
}

TEST(Releases, AReplayReportsWhereTheApplicationDiffers)
{
    constexpr char kMoved[] = "it stands elsewhere in the form", kNoRow[] = "its row is missing";
    const S_Release releases[] = {
        {.what = "the same"},
        {.what = "other numbers", .otherNumbers = 7000},
        {.what = "rows in another order", .turnsRows = true},
        {.what = "a field more", .errors = "3 10", .told = kMoved, .heard = 0, .hasNewField = true},
        {.what = "a field in a panel", .errors = "3 10", .told = kMoved, .heard = 1, .hasPanel = true},
        {.what = "buttons in another order", .errors = "3 10", .told = kMoved, .heard = 3, .turnsButtons = true},
        {.what = "the same, with other numbers",
         .errors = "3 10",
         .told = kMoved,
         .heard = 3,
         .otherNumbers = 7000,
         .turnsButtons = true},
        {.what = "columns in another order", .errors = "3 10", .told = kMoved, .heard = 2, .turnsColumns = true},
        {.what = "a column more", .errors = "19", .told = kNoRow, .heard = 2, .hasNewColumn = true},
        {.what = "another day", .errors = "19", .told = kNoRow, .heard = 2, .daysLater = 3},
        {.what = "another row", .errors = "19", .told = kNoRow, .heard = 2, .coffee = "Cocoa"},
        {.what = "another button",
         .errors = "6 10",
         .told = "\"Save\" was pressed, but now: it is missing, or has another name",
         .heard = 3,
         .save = "&Keep"},
        {.what = "another field in its place",
         .errors = "7 10",
         .told = "several elements could be meant",
         .heard = 1,
         .phone = "Mail"},
        {.what = "another page", .errors = "17", .heard = 4, .page = "Small print"},
        {.what = "another item in a bar", .errors = "17", .heard = 5, .print = "Burn"},
        {.what = "another item in the menu",
         .errors = "17",
         .told = "Cannot find menu item",
         .heard = 6,
         .about = "&Imprint"},
    };
    Shop first(releases[0]);
    const auto recorded = Visit(first, {u"QTD2IEP_ACTION", u"RECORD", {}}, true);
    ASSERT_TRUE(recorded);
    ASSERT_EQ(first.GetHeard(),
              (std::vector<std::string>{"tea", "phone 4711", "Coffee 12", "save", "page", "print", "about"}));
    for (const S_Release& release : releases) {
        SCOPED_TRACE(release.what);
        Shop shop(release);
        const auto replayed = Visit(shop, {u"QTD2IEP_REPLAY", u"", WithStart(recorded->lists, u"-start=shop")}, false);
        ASSERT_TRUE(replayed);
        EXPECT_EQ(GetErrors(*replayed), release.errors);
        std::ostringstream report;
        recorder::Compare(*recorded, *replayed, report);
        EXPECT_THAT(report.str(), testing::HasSubstr(release.told));
        std::vector<std::string> heard = first.GetHeard();
        heard.resize(release.heard);
        EXPECT_EQ(shop.GetHeard(), heard);
    }
}

} // namespace releases_test
