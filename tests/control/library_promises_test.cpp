// What the library for servers promises: commands of other threads, choices that are shown, refused values, and
// mistakes that are told.

#include "tests/control/talk.h"

#include "sample/elements/configuration_box.h"
#include "sample/elements/spin_control.h"
#include "sample/elements/table.h"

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

enum Id : int32_t { kForm = 100, kOne = 200, kPart, kOther, kNext };

class Promises : public Talk
{
protected:
    std::string Cell(int column, int row)
    {
        return Utf8FromWide(dynamic_cast<C_Gui_Table&>(*Find(kOne)).GetCellText(column, row).GetView());
    }
    void ClickCell(int column, int row)
    {
        const auto& table = dynamic_cast<C_Gui_Table&>(*Find(kOne));
        RECT window;
        GetWindowRect(table.m_hWnd, &window);
        const POINT middle = table.GetCellRect(column, row).CenterPoint();
        Screen().Click(POINT{window.left + middle.x, window.top + middle.y});
    }
};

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
    const int32_t packages = mServer->GetPackageCount();
    mRun->Controller().SendHeartbeat(true);
    EXPECT_EQ(Text(kOne), "Second");
    EXPECT_EQ(mServer->GetPackageCount(), packages + 1);

    mServer->Send(Commands().Change(Update(kForm).Caption(kOne, "Old")));
    Screen().Click("Go").Wait(2000);
    EXPECT_EQ(Text(kOne), "Answer");
}

// The clock of the test stands still, so the client doesn't ask by itself.
TEST_F(Promises, AClientThatWaitsForNothingIsCalled)
{
    mServer.emplace(Commands().Show(Form(kForm, "Form").Add(Label(kOne, "").At(10, 10, 90, 16))), Server::Answer(),
                    S_ServerOptions{.callsClient = true});
    mRun.emplace(*mServer);
    for (const std::string news : {"First", "Second", "Third"}) {
        mServer->Send(Commands().Change(Update(kForm).Caption(kOne, news)));
        for (int i = 0; i < 2000 && Text(kOne) != news; ++i) {
            usleep(5000);
            Screen().Run();
        }
        EXPECT_EQ(Text(kOne), news);
    }
}

TEST_F(Promises, AChoiceInATableIsShown)
{
    const std::vector<std::string> drinks{"Tea", "Coffee", "Milk"};
    Start({Form(kForm, "Form")
               .Add(sample::Table(kOne, 3).At(10, 10, 200, 150))
               .Add(PickColumn(kPart, "Drink", 100, drinks, drinks).In(kOne))});
    ClickCell(1, 1);
    Screen().Key(VK_DOWN, {VK_MENU}).Key(VK_DOWN).Key(VK_RETURN).Wait(500);
    EXPECT_EQ(Cell(1, 0) + Cell(1, 1) + Cell(1, 2), "TeaMilkMilk");

    Start({Form(kForm, "Form")
               .Add(ConfigurationBox(kOne, 3, 3).At(10, 10, 200, 150))
               .Add(SymbolColumn(kPart, 20, {9, 9, 9}).In(kOne))
               .Add(ChoiceColumn(kOther, 22, {true, false, false}).In(kOne))
               .Add(OptionColumn(kNext, "Drink", 100, drinks).In(kOne))});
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
    Screen().Drag(POINT{100, 20}, POINT{250, 20});
    const S_Event event = Hear(COM_Msk_UpdatePosSize);
    EXPECT_THAT(event.GetColumns(), ElementsAre(kOther, kPart));
    EXPECT_THAT(event.GetWidths(), ElementsAre(50, 200));
}

TEST_F(Promises, ARefusedValueComesAgainWhenTheUserGoesOn)
{
    for (const Element& field : {Element(MaskEdit(kOne, "1")), Element(SpinControl(kOne, 0, 9, 1))}) {
        int refused = 0, saved = 0;
        Start({Form(kForm, "Form")
                   .Add(Element(field).At(10, 10, 90, 21))
                   .Add(PushButton(kOther, "Save").At(10, 40, 90, 24))},
              [&](const S_Event& event, Commands& commands) {
                  if (event.IsValueOf(kOne) && event.GetDouble() > 5) {
                      ++refused;
                      commands.Change(Update(kForm).Focus(kOne, "At most 5"));
                  }
                  if (event.IsClick(kOther) && ++saved == 5)
                      commands.CloseForm(kForm).Show(Form(300, "Next").Add(PushButton(305, "Go").At(10, 10, 90, 24)));
              });
        SetFocus(Window(kOne));
        Screen().Key('A', {VK_CONTROL}).Type(u"7").Click("Save").Wait(500);
        EXPECT_EQ(refused, 1) << field.GetType();
        Screen().Click("Save").Wait(500);
        EXPECT_EQ(refused, 2) << field.GetType();
        SetFocus(Window(kOne));
        Screen().Key('A', {VK_CONTROL}).Type(u"3").Click("Save").Wait(500).Click("Save").Wait(500);
        EXPECT_EQ(refused, 2) << field.GetType();
        EXPECT_EQ(saved, 4) << field.GetType();
        SetFocus(Window(kOne));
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
    };
    for (const auto& [commands, told] : cases) {
        EventReader reader;
        testing::internal::CaptureStderr();
        reader.Learn(commands.GetNews());
        const std::string heard = testing::internal::GetCapturedStderr();
        EXPECT_TRUE(*told ? heard.find(told) != heard.npos : heard.empty())
            << "expected: " << told << "\nis: " << heard;
    }
    // The form was closed before the other one opened.
    EventReader reader;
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
    const int other = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(server.GetPort()), .sin_addr = {}, .sin_zero = {}};
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    ASSERT_EQ(connect(other, reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
    ASSERT_EQ(send(other, "\xFF\0\0\0", 4, 0), 4); // announces a package that does not come
    std::vector<std::string> told;
    const MessageHandler former = SetMessageHandler([&](HWND, const C_StringU& text, const C_StringU&, UINT) {
        told.push_back(Utf8FromWide(text.GetView()));
        return 1;
    });
    {
        const ClientRun run(server);
        EXPECT_FALSE(run.HasStarted());
    }
    SetMessageHandler(former);
    close(other);
    ASSERT_EQ(told.size(), 1u);
    EXPECT_THAT(told[0], HasSubstr("busy with other users"));
}

} // namespace library_promises_test
