// What the library for servers promises: commands of other threads, choices that are shown, refused values, and
// mistakes that are told.

#include "tests/control/talk.h"

#include "sample/applications/address_book/address_book.h"
#include "sample/applications/boiler/boiler.h"
#include "sample/applications/letter/letter.h"
#include "sample/applications/order_desk/order_desk.h"
#include "sample/applications/planner/planner.h"
#include "sample/applications/showroom/showroom.h"
#include "sample/applications/stock/stock.h"
#include "sample/elements/configuration_box.h"
#include "sample/elements/spin_control.h"
#include "sample/elements/table.h"
#include "sample/formats.h"

#include "base/process/message_box.h"
#include "platform/system/code_pages.h"
#include "platform/testing/answers.h"
#include "table_elements/table.h"

#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <sys/socket.h>
#include <unistd.h>

using namespace client;
using namespace sample;
using ::testing::ElementsAre;
using ::testing::HasSubstr;

namespace library_promises_test {

// The later names count on from kOne: kPart is 201, kOther 202 and kNext 203. The messages
// expected in AreTold spell these numbers out, so a new name in the middle or another start value
// breaks them.
enum Id : int32_t { kForm = 100, kOne = 200, kPart, kOther, kNext };

class Promises : public Talk
{
protected:
    // Columns count from 1 in the order in which they were added, and rows from 0. The cast to a
    // reference throws if kOne is no table, so a wrong form ends the test instead of yielding an
    // empty text.
    std::string Cell(int column, int row)
    {
        return Utf8FromWide(dynamic_cast<C_Gui_Table&>(*Find(kOne)).GetCellText(column, row).GetView());
    }
    // The rectangle of a cell counts from the corner of the table's window, while the mouse works
    // in places of the screen. The corner is therefore added to the middle of the cell.
    void ClickCell(int column, int row)
    {
        const auto& table = dynamic_cast<C_Gui_Table&>(*Find(kOne));
        RECT window;
        GetWindowRect(table.m_hWnd, &window);
        const POINT middle = table.GetCellRect(column, row).CenterPoint();
        Screen().Click(POINT{window.left + middle.x, window.top + middle.y});
    }
};

// Commands sent from outside an answer wait on the server until the client asks. They must arrive
// in the order in which they were sent, and before the answer to the event that fetches them.
TEST_F(Promises, AllThatWaitsGoesWithTheNextPackage)
{
    Start(
        {Form(kForm, "Form").Add(Label(kOne, "").At(10, 10, 90, 16)).Add(PushButton(kOther, "Go").At(10, 40, 90, 24))},
        [](const S_Event& event, Commands& commands) {
            if (event.IsClick(kOther))
                commands.Change(Update(kForm).Caption(kOne, "Answer"));
        });
    for (const char* news : {"First", "Second"})
        mServer->Send(Commands().Change(Update(kForm).Caption(kOne, news)));
    // Both captions wait by now. One heartbeat must fetch them together, so the count rises by 1
    // and not by 2, and the later text is the one that stays.
    const int32_t packages = mServer->GetPackageCount();
    mRun->Controller().SendHeartbeat(true);
    EXPECT_EQ(Text(kOne), "Second");
    EXPECT_EQ(mServer->GetPackageCount(), packages + 1);

    // "Old" still waits when the click reaches the server. It has to be applied before the answer
    // to the click; in the other order the label would end with "Old".
    mServer->Send(Commands().Change(Update(kForm).Caption(kOne, "Old")));
    Screen().Click("Go").Wait(2000);
    EXPECT_EQ(Text(kOne), "Answer");
}

// The clock of the test stands still, so the client doesn't ask by itself.
TEST_F(Promises, AClientThatWaitsForNothingIsCalled)
{
    // The server is built by hand here because callsClient has to be set in its options.
    mServer.emplace(Commands().Show(Form(kForm, "Form").Add(Label(kOne, "").At(10, 10, 90, 16))), Server::Answer(),
                    S_ServerOptions{.callsClient = true});
    mRun.emplace(*mServer);
    // The call comes through a real connection, which the standing clock of the test doesn't move.
    // So this sleeps in real time, 2000 times 5 ms or 10 seconds at most, and lets the client work
    // in between. It stops as soon as the text is right.
    const auto expect = [this](const std::string& news) {
        for (int i = 0; i < 2000 && Text(kOne) != news; ++i) {
            usleep(5000);
            Screen().Run();
        }
        EXPECT_EQ(Text(kOne), news);
    };
    // Each text is awaited before the next is sent, so the client must be called again after every
    // delivery and not just once.
    for (const std::string news : {"First", "Second", "Third"}) {
        mServer->Send(Commands().Change(Update(kForm).Caption(kOne, news)));
        expect(news);
    }
    // A package takes only one question.
    for (const std::string news : {"Fourth", "Fifth", "Sixth"})
        mServer->Send(Commands().Change(Update(kForm).Caption(kOne, news)).CopyText(1, news));
    // Nobody waited between these three, and each carries a question of its own. The last text
    // appears only if the packages that were held back follow without another call of Send.
    expect("Sixth");
}

TEST_F(Promises, DatesAreShownAsTheCountryWritesThem)
{
    // Stands for a start without any language command. The dates are then expected as in German.
    constexpr int16_t kNone = 0;
    const struct
    {
        int16_t language;
        const char* text;
    } cases[] = {{kNone, "24.12.2026"}, {kEnglish, "24/12/2026"}, {kGerman, "24.12.2026"}, {kFrench, "24/12/2026"}};
    const C_DateTime day(C_Date::FromYmd(2026, 12, 24));
    for (const auto& [language, text] : cases) {
        Commands start;
        if (language != kNone)
            start.Language(language);
        // The client goes before its server is replaced, as emplace destroys the old server first.
        mRun.reset();
        // The format is the same in all cases, so only the language can make the difference
        // between 24.12.2026 and 24/12/2026.
        mServer.emplace(start.Formats({{1, format::kShortDate}})
                            .Show(Form(kForm, "Form")
                                      .Add(sample::Table(kOne, 1).At(10, 10, 200, 60))
                                      .Add(DateColumn(kPart, "Day", 100, {day}, 1).In(kOne))));
        mRun.emplace(*mServer);
        Screen().Run();
        EXPECT_EQ(Cell(1, 0), text) << language;
    }
}

TEST_F(Promises, AChoiceInATableIsShown)
{
    const std::vector<std::string> drinks{"Tea", "Coffee", "Milk"};
    Start({Form(kForm, "Form")
               .Add(sample::Table(kOne, 3).At(10, 10, 200, 150))
               .Add(PickColumn(kPart, "Drink", 100, drinks, drinks).In(kOne))});
    // Row 1 holds "Coffee". Alt and Down open its list, the next Down goes on to "Milk", and
    // Return takes it. Rows 0 and 2 show that no other cell changed.
    ClickCell(1, 1);
    Screen().Key(VK_DOWN, {VK_MENU}).Key(VK_DOWN).Key(VK_RETURN).Wait(500);
    EXPECT_EQ(Cell(1, 0) + Cell(1, 1) + Cell(1, 2), "TeaMilkMilk");

    Start({Form(kForm, "Form")
               .Add(ConfigurationBox(kOne, 3, 3).At(10, 10, 200, 150))
               .Add(SymbolColumn(kPart, 20, {9, 9, 9}).In(kOne))
               .Add(ChoiceColumn(kOther, 22, {true, false, false}).In(kOne))
               .Add(OptionColumn(kNext, "Drink", 100, drinks).In(kOne))});
    // The click goes to the text in column 3, yet the mark in column 2 has to move: its cells read
    // "100" before and "001" after, so the mark of row 0 is taken away as well.
    ClickCell(3, 2);
    Screen().Wait(500);
    EXPECT_EQ(Cell(2, 0) + Cell(2, 1) + Cell(2, 2), "001");
}

TEST_F(Promises, WidthsComeWithTheirColumns)
{
    Start({Form(kForm, "Form")
               .Add(sample::Table(kOne, 1)
                        .At(10, 10, 300, 150)
                        .With(sample::Table::kMovesColumns)
                        .Reports(sample::Table::kColumnWidths))
               .Add(TextColumn(kPart, "Wide", 200, {"x"}).In(kOne).HasOwnWidth())
               .Add(TextColumn(kOther, "Slim", 50, {"x"}).In(kOne).HasOwnWidth())});
    // "Wide" reaches from 10 to 210 in the form and "Slim" from there to 260. The drag takes the
    // head of "Wide" and drops it on "Slim", which makes "Slim" the first column.
    Screen().Drag(POINT{100, 20}, POINT{250, 20});
    const S_Event event = Hear(COM_Msk_UpdatePosSize);
    // Both lists follow the new order, so a width belongs to the column at the same index: 50 to
    // kOther and 200 to kPart. Widths in the old order would come as 200, 50.
    EXPECT_THAT(event.GetColumns(), ElementsAre(kOther, kPart));
    EXPECT_THAT(event.GetWidths(), ElementsAre(50, 200));
}

TEST_F(Promises, ARefusedValueComesAgainWhenTheUserGoesOn)
{
    // The same talk runs with a field for text and with one that has a range. The loop variable is
    // const, so a copy of it gets its place in the form.
    for (const Element& field : {Element(MaskEdit(kOne, "1")), Element(SpinControl(kOne, 0, 9, 1))}) {
        int refused = 0, saved = 0;
        Start({Form(kForm, "Form")
                   .Add(Element(field).At(10, 10, 90, 21))
                   .Add(PushButton(kOther, "Save").At(10, 40, 90, 24))},
              [&](const S_Event& event, Commands& commands) {
                  // The server refuses a value above 5 by sending the user back to the field with
                  // a hint. It doesn't change the value.
                  if (event.IsValueOf(kOne) && event.GetDouble() > 5) {
                      ++refused;
                      commands.Change(Update(kForm).Focus(kOne, "At most 5"));
                  }
                  // The count rises with every click on "Save", whether the value was refused or
                  // not. The && keeps other events from counting, and the fifth click replaces the
                  // form.
                  if (event.IsClick(kOther) && ++saved == 5)
                      commands.CloseForm(kForm).Show(Form(300, "Next").Add(PushButton(305, "Go").At(10, 10, 90, 24)));
              });
        SetFocus(Window(kOne));
        // Select all lets the typed 7 replace the 1. The click on "Save" leaves the field, which
        // reports the value.
        Screen().Key('A', {VK_CONTROL}).Type(u"7").Click("Save").Wait(500);
        EXPECT_EQ(refused, 1) << field.GetType();
        // Nothing was typed since, but the 7 still stands in the field and was refused. It has to
        // be reported again, or the server would save without having its objection heard.
        Screen().Click("Save").Wait(500);
        EXPECT_EQ(refused, 2) << field.GetType();
        SetFocus(Window(kOne));
        // An accepted value is reported once. The second "Save" must not bring the 3 again, and
        // these two clicks raise the count to 4.
        Screen().Key('A', {VK_CONTROL}).Type(u"3").Click("Save").Wait(500).Click("Save").Wait(500);
        EXPECT_EQ(refused, 2) << field.GetType();
        EXPECT_EQ(saved, 4) << field.GetType();
        SetFocus(Window(kOne));
        // The 8 is refused, and the same click is the fifth "Save", which closes the form. "Go" in
        // the next form must not bring back a value whose field no longer exists.
        Screen().Key('A', {VK_CONTROL}).Type(u"8").Click("Save").Wait(500).Click("Go").Wait(500);
        EXPECT_EQ(refused, 3) << "the form is gone";
    }
}

TEST(Mistakes, AreTold)
{
    const Form one = Form(100, "One").Add(Label(kOne, "")), two = Form(300, "Two").Add(Label(kOne, ""));
    const Form tables = Form(100, "Tables")
                            .Add(sample::Table(kOne, 1))
                            .Add(TextColumn(kPart, "", 10, {""}).In(kOne))
                            .Add(sample::Table(kOther, 1))
                            .Add(TextColumn(kNext, "", 10, {""}).In(kOther));
    // A case with an empty text must leave stderr empty; the others must contain the text
    // somewhere in what is printed. The second case frees element 200 before form 300 brings it,
    // and the third repeats a font under its old number, so both are silent.
    const struct
    {
        Commands commands;
        const char* told;
    } cases[] = {
        {Commands().Show(one).Show(two), "Form 300 has an element 200, and so has form 100"},
        {Commands().Show(one).Change(Update(100).Remove(kOne)).Show(two), ""},
        {Commands().Fonts({"Arial 9"}).Fonts({"Arial 9", "Arial 12"}), ""},
        {Commands().Fonts({"Arial 9"}).Fonts({"Arial 12"}), "The font 1 is \"Arial 9\" already"},
        {Commands().Formats({{1, "a"}, {2, "b"}}).Formats({{2, "c"}}), "The format 2 is \"b\" already"},
        {Commands().Show(tables).Change(Update(100).Set(kOne, sample::Table::Order({kPart}))), ""},
        {Commands().Show(tables).Change(Update(100).Set(kOne, sample::Table::Order({kNext}))),
         "Table 200 has no column 203"},
        {Commands().Show(tables).Change(Update(100).Set(kOne, sample::Table::CellTips(kOther, {""}))),
         "Table 200 has no column 202"},
        {Commands().Show(Form(100, "Tables").Add(sample::Table(kOne, 1)).Add(TextColumn(kPart, "", 10, {""}))),
         "Column 201 stands in no table"},
    };
    for (const auto& [commands, told] : cases) {
        // A reader remembers forms, fonts and formats from earlier packages, so each case needs a
        // new one.
        EventReader reader;
        testing::internal::CaptureStderr();
        reader.Learn(commands.GetNews());
        const std::string heard = testing::internal::GetCapturedStderr();
        EXPECT_TRUE(*told ? heard.find(told) != heard.npos : heard.empty())
            << "expected: " << told << "\nis: " << heard;
    }
    // The form was closed before the other one opened.
    EventReader reader;
    // One reader learns three packages here. Closing form 100 has to free its element 200 for form
    // 300, although the two commands arrive in different packages.
    reader.Learn(Commands().Show(one).GetNews());
    testing::internal::CaptureStderr();
    reader.Learn(Commands().CloseForm(100).GetNews());
    reader.Learn(Commands().Show(two).GetNews());
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
}

TEST(Mistakes, ABusyServerSaysSo)
{
    const TestStage stage;
    const Server server(Commands().Show(Form(kForm, "Form")));
    // A plain socket plays another user who keeps the server occupied. It stays open until the
    // client has given up.
    const int other = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(server.GetPort()), .sin_addr = {}, .sin_zero = {}};
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    ASSERT_EQ(connect(other, reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
    // The length is given as 4 because a length taken from the text would end at its first zero
    // byte.
    ASSERT_EQ(send(other, "\xFF\0\0\0", 4, 0), 4); // announces a package that does not come
    std::vector<std::string> told;
    // Collects the message instead of showing it, and returns at once, so nobody has to press a
    // button. The handler refers to a local list, so the former one must be back before the test
    // ends.
    const MessageHandler former = SetMessageHandler([&](HWND, const C_StringU& text, const C_StringU&, UINT) {
        told.push_back(Utf8FromWide(text.GetView()));
        return 1;
    });
    {
        // The block ends the client before the handler is put back, so a message from its end
        // would be collected too.
        const ClientRun run(server);
        EXPECT_FALSE(run.HasStarted());
    }
    SetMessageHandler(former);
    close(other);
    ASSERT_EQ(told.size(), 1u);
    EXPECT_THAT(told[0], HasSubstr("busy with other users"));
}

// --- The samples in windows that are smaller than their forms ------------------------------------------------------

template <class Desk> class SmallWindows : public ::testing::Test
{
};
using Desks = ::testing::Types<sample::AddressBook, sample::Boiler, sample::Letter, sample::OrderDesk, sample::Planner,
                               sample::Showroom, sample::Stock>;
TYPED_TEST_SUITE(SmallWindows, Desks);

// The form scrolls as a whole: its panel has no bars of its own, and no element lies on another.
TYPED_TEST(SmallWindows, ScrollAndCoverNothing)
{
    const TestStage stage;
    // The desk stands before the server, whose answers refer to it, and so it is destroyed after
    // the server.
    TypeParam desk;
    const sample::Server server(desk.Start(), [&desk](const sample::S_Event& event, sample::Commands& commands) {
        desk.Answer(event, commands);
    });
    ClientRun run(server, 300, 200);
    Screen().Run();
    const HWND root = run.WindowOf(101), panel = GetWindow(root, GW_CHILD);
    EXPECT_FALSE(GetWindow(panel, GW_HWNDNEXT)) << "an element stands beside the panel";
    EXPECT_EQ(GetWindowLong(panel, GWL_STYLE) & (WS_HSCROLL | WS_VSCROLL), 0);
    std::vector<std::pair<HWND, RECT>> places;
    for (HWND window = GetWindow(panel, GW_CHILD); window; window = GetWindow(window, GW_HWNDNEXT)) {
        RECT place, common;
        GetWindowRect(window, &place);
        // Each window is compared with those before it, so every pair is checked once. Windows
        // that only touch share nothing: a right edge at 90 and a left edge at 90 give an empty
        // intersection.
        for (const auto& [other, taken] : places)
            EXPECT_FALSE(IntersectRect(&common, &place, &taken))
                << GetDlgCtrlID(window) << " and " << GetDlgCtrlID(other) << " share a place of "
                << common.right - common.left << " x " << common.bottom - common.top;
        places.emplace_back(window, place);
    }
}

} // namespace library_promises_test
