// The code in the README of the library for servers. Here it is compiled, and the parts that run on more than one
// thread are used.

#include "tests/client_run.h"
#include "tests/data.h"

#include "sample/elements/calendar.h"
#include "sample/elements/date_edit.h"
#include "sample/elements/file_button.h"
#include "sample/elements/menu_bar.h"
#include "sample/elements/process_panel.h"
#include "sample/elements/splitter.h"
#include "sample/elements/tree.h"
#include "sample/formats.h"
#include "sample/listener.h"
#include "sample/pictures.h"
#include "sample/processes.h"
#include "sample/services/file_dialog.h"

#include <gtest/gtest.h>

#include <cmath>
#include <list>
#include <regex>
#include <sstream>
#include <system_error>
#include <thread>
#include <unistd.h>

using namespace client;

namespace sample_readme_test {

using namespace sample;

// Compares the README's snippets with compiled code and plays one of its examples through. Nothing
// here calls the Use functions; their statements only have to compile and be found. HasTheSameCode
// reads sources as text and searches them for the snippets in the README's cpp blocks and tables,
// so a snippet and its copy, down to the names of these ids, have to change together. Desk is the
// part that runs: its server calls Start and Answer, and Answer starts a thread that reports
// progress through the same server. The other test creates twenty desks for one port and works
// with the first.
enum Id : int32_t {
    id = 1,
    kForm = 100,
    kText = 201,
    kList,
    kOpen,
    kSave,
    kName,
    kSecret,
    kPassword,
    kPieces,
    kMenu,
    kAsked,
    kFolders,
    kTea,
    kCoffee,
    kDesk,
    kLeft,
    kRight,
    kCustomer,
    kFrame,
    kPanel,
    kAsk,
    kDay,
    kStart,
    kSaved,
    kDialog,
    kListed,
    kLogo,
    kCopied,
    kPasted,
    kPrinted,
    kMailed,
    kRates,
    kFound,
    kConverted,
    kCount,
    kPlan,
};

// --- The table ------------------------------------------------------------------------------------------------------

[[maybe_unused]] void UseOptions(const Commands& start, const Server::Answer& answer, Commands& commands)
{
    const S_ServerOptions all[] = {{.port = 4711, .isPublic = true},
                                   {.packing = 0},
                                   {.port = 4711, .transport = Transport::Http, .login = "YW5uYTpzZWNyZXQ="}};
    Server server(start, answer, {.port = 4711});
    Server other(start, answer, all[0]);
    StartProcess(commands, kStart, 1, other.GetStartText());
}

[[maybe_unused]] void UseElements(const client::C_DateTime& date, const client::C_Date& monday,
                                  const client::C_DateTime& start, const client::C_DateTime& end)
{
    // The vector holds Element by value, so each entry has to end up as a plain Element. Another
    // kind of element fits in here only if it converts to Element too.
    std::vector<Element> elements{
        MaskEdit(id).Grows(),
        MaskEdit(id).MovesRight().MovesDown(),
        MaskEdit(id).Anchored({.right = Anchor::MovesAlong}),
        MaskEdit(id).Reports(MaskEdit::kLeaving).Reports(MaskEdit::kTyping).With(MaskEdit::kServerMenu),
        MaskEdit(kPassword, "", kSecret),
        MenuBar(kMenu).At(0, 0, 620, 22).Menu({{"&File", {{kOpen, "&Open^Ctrl+O"}}}}),
        MaskEdit(id).Without(MaskEdit::kColouredFrame).Reports(Element::kTooltips).Shortcut(Ctrl + Key::S),
        Label(id, Plain("Smith & Sons")),
        Label(id, "").Reports(Label::kClicks),
        Graphic(id, kLogo).Reports(Graphic::kClicks),
        Panel(kCustomer).At(10, 10, 200, 120),
        Panel(id).Reports(Panel::kClicks),
        GroupBox(kFrame, "Customer").In(kCustomer),
        PushButton(id, "Save", kLogo),
        PushButton(id, "Save", picture::kSave),
        FileButton(id),
        ProcessPanel(id),
        DateEdit(id, date, kDay),
        Table(kList, 3).Coloured({{}, {.back = 0xD0D0FF}, {}}),
        Table(kList, 3).Reports(Table::kColumnWidths).With(Table::kMovesColumns),
        Table(kList, 0).Without(Table::kTabLeaves),
        Calendar(kPlan, monday, monday.PlusDays(6), {{start, end, "Rehearsal"}}),
        TextColumn(id, "", 10, {}).ReadOnly().Reports(TextColumn::kSelecting),
        Tree(id).Reports(Tree::kDrops),
        Splitter(kDesk, kLeft, kRight).With(Splitter::kSideBySide).First(200),
        Label(id, "").In(kLeft),
        Element(id, 1).With({0x40}),
    };
    const Form forms[] = {Form(500, "Tools").Docks(kForm, Form::Edge::Right),
                          Form(200, "New").Modal().Shortcut(Key::Enter).Shortcut(Key::Escape),
                          Form(kForm, "Order").Size(620, 440).Scrolls(kDesk, 600, 360),
                          Form(kForm, "Order").With(Form::kCentred)};
}

[[maybe_unused]] void UseEvents(const S_Event& event, Update& update, Commands& commands, const std::string& text,
                                const std::vector<S_RowColours>& rows)
{
    // The menu is sent when it is asked for. Its entry carries kOpen, the same id that IsMenuItem
    // asks for below.
    if (event.IsMenuRequest() && event.element == kList)
        commands.Change(Update(kForm).Menu(kList, {{kOpen, "&Open"}}));
    RadioGroup drinks{kTea, kCoffee};
    // Braces forbid narrowing, so each entry has to be a real bool; a function that returned an
    // int would not compile here. Takes is the one test that is handed the update as well.
    const bool happened[] = {event.IsValueOf(id),
                             event.IsSelectionOf(kList),
                             event.IsCellOf(kPieces),
                             event.IsClick(id),
                             event.IsClick(kList),
                             event.IsMenuItem(kOpen),
                             event.IsAnswer(kAsked, kOpen),
                             event.IsWidthsOf(kList),
                             event.IsOrderOf(kList),
                             event.IsSelectionOf(kFolders),
                             event.IsDropOf(kFolders),
                             event.IsSelectionOf(id),
                             event.IsSelectionOf(kPlan),
                             event.IsValueOf(kPlan),
                             event.IsOn(),
                             drinks.Takes(event, update),
                             event.IsTipRequest(id),
                             event.IsShortcut(Ctrl + Key::S),
                             event.IsClick(kSave) || event.IsShortcut(Key::Enter),
                             event.IsAnswer(kAsk, kYes),
                             event.IsDone(kSaved),
                             event.HasFailed(kSaved),
                             event.IsFileOf(id),
                             event.GetDate().IsEmpty(),
                             std::isnan(event.GetDouble())};
    // Reads the remaining getters and uses the array, of which only the length, 25, is printed.
    // Lists are printed by their size.
    std::cout << event << std::size(happened) << event.GetRow() << event.GetEntry() << event.GetBytes()
              << event.GetText() << event.GetSelected().size() << event.GetWidths().size() << event.GetColumns().size()
              << event.GetColumn() << event.GetNodes().size() << event.texts.size() << GetFound(event).rows.size();
    update.Focus(id, "Not later than today");
    update.Set(kList, Table::RowColours(rows));
    update.Enabled(kSave, false);
    update.Visible(kSave, false);
    update.ReadOnly(kName);
    update.Set(kName, MaskEdit::Value("Anna"));
    update.Effect(kPanel, "SHIFT_L2R_STYLE1");
    commands.ShowTip(id, text);
    // The first id names the question, not an element: the choice is recognised with
    // IsAnswer(kAsked, kOpen), as in the array above. Message with kAsk and SaveFile with kSaved
    // pair up with their tests in the same way.
    commands.Popup(kAsked, {{kOpen, "&Open"}});
    commands.RaiseForm(kForm);
    commands.CloseForm(event.form);
}

[[maybe_unused]] void UseCommands(Commands& commands, const std::string& text, const std::string& csv)
{
    // The last entry also shows that what C_DateTime::Zero() returns converts to a C_Date without
    // a cast.
    const client::C_Date days[] = {client::C_Date::FromYmd(2026, 12, 24), client::C_Date(), C_Date::Empty(),
                                   C_DateTime::Zero()};
    FileDialog mExport{kDialog, "Export"};
    mExport.Open(commands, "%HOME%/Documents", "people.csv");
    // The assignment puts a fresh Commands in place of the caller's, so whatever is to be kept has
    // to be added after this line.
    commands = Commands().Language(kGerman);
    commands.Formats({{kSecret, format::kPassword}});
    commands.Formats({{kDay, format::kDate}});
    commands.Formats({{kDay, format::kShortDate}});
    commands.Change(Update(kForm).Caption(kText, "Saved"));
    commands.Message(kAsk, "Order", "Send it?", MessageKind::Question);
    commands.SaveFile(kSaved, "%HOME%/people.csv", csv);
    commands.ListFolder(kListed, "%HOME%/Pictures", "jpg");
    commands.PictureFile(kLogo, "logo.png");
    commands.CopyText(kCopied, text);
    commands.PasteText(kPasted);
    commands.Print(kPrinted, "<h1>Order 17</h1>");
    commands.Print(kPrinted, text, {.file = "%HOME%/order.pdf"});
    commands.Print(kPrinted, text, {.printer = "Office"});
    // An attached file is a pair of name and content: csv is the text itself, as in SaveFile
    // above, not a path.
    commands.SendMail(kMailed, {.to = "anna@example.org", .subject = "Order 17", .files = {{"order.csv", csv}}});
    commands.Download(kRates, "https://example.org/rates.csv");
    commands.Query(kFound, "Driver=SQLite3;Database=%HOME%/stock.db", "select * from stock");
    commands.OpenDocument("https://example.org");
    commands.RunProgram(kConverted, "convert a.png a.jpg");
    commands.CloseClient();
}

[[maybe_unused]] void UseData(Commands& commands, Update& update, int32_t row, const std::vector<int32_t>& graphics,
                              const std::string& photo, const client::C_Date& date)
{
    constexpr char kClub[] = "Driver=SQLite3;Database=%HOME%/club.db";
    constexpr int32_t kColumn = 300;
    // First the names of the columns, then the rows, each with its cells in the same order. So
    // rows[0][1], used at the end, is the photo of Anna.
    const S_Found found{{"name", "photo"}, {{"Anna", photo}}};
    int32_t last = 2000;
    // The date is captured by reference, so MakeForm may be called only while the caller's date
    // exists, as it is within this function.
    const auto MakeForm = [&date] { return Form(kForm, "Verein").Add(DateEdit(id, client::C_DateTime(date), kDay)); };
    const std::vector<std::string> names{"Anna", "Berta", "Carla"};
    // The three rows match the three names, and the selected 2 lies within them.
    update.Set(kList, Table::Rows(3)).Set(kName, TextColumn::Cells(names)).Set(kList, Table::Selected({2}));
    update.Set(kList, Table::Selected({row})).Focus(kName);
    update.Set(kList, Table::CellElements(kColumn, graphics));
    commands.Formats({{kPieces, format::kEuros}});
    // The closed form and the new one share the id kForm, so CloseForm has to stand before Show;
    // the other way round it would name the form just shown.
    commands.Language(kGerman).CloseForm(kForm).Show(MakeForm());
    // The two question marks take the two values in their order. Bytes sets the photo apart from a
    // plain text such as the name.
    commands.Query(kSaved, kClub, "insert into people values (?, ?)", {"Anna", Bytes{photo}});
    // The number is raised before it is used, so the first picture gets 2001 and each further call
    // would get a number of its own.
    commands.Picture(++last, found.rows[0][1]);
}

// --- Threads --------------------------------------------------------------------------------------------------------

struct Desk
{
    Commands Start();
    void Answer(const S_Event& event, Commands& commands);

    int orders = 0; // each user has his own
    // Both functions keep the address of this Desk, so a Desk must stay where it was created and
    // outlive its server's calls.
    Server server{[this] { return Start(); },
                  [this](const S_Event& event, Commands& commands) { Answer(event, commands); },
                  {.port = 4711, .isPublic = true}};
    // Has to stay below server: members are destroyed in reverse order, and the destructor of a
    // jthread waits for its thread. So the thread, which sends through server, has ended before
    // server goes.
    std::jthread counting;
};

// Stands in for the real work. It returns at once, so the progress runs through quickly in the
// test.
void CountShelf(int) {}

Commands Desk::Start()
{
    return Commands().Show(Form(kForm, "Stock")
                               .Add(Label(kText, "Not counted").At(10, 10, 100, 16))
                               .Add(PushButton(kCount, "Count").At(10, 40, 90, 24)));
}

void Desk::Answer(const S_Event& event, Commands& commands)
{
    if (event.IsClick(kCount)) {
        // While the button is disabled, no second click can start another count. Assigning to
        // counting while its thread still worked would hold up Answer until that thread had ended.
        commands.Change(Update(kForm).Enabled(kCount, false));
        // Captures only this and not commands, a reference that need not be valid once Answer has
        // returned. From the thread everything goes through server.Send.
        counting = std::jthread([this] {
            for (int shelf = 1; shelf <= 10; ++shelf) {
                CountShelf(shelf);
                // Shelf 1 gives "10 %" and shelf 10 gives "100 %", the text the test waits for.
                server.Send(Commands().Change(Update(kForm).Caption(kText, std::to_string(shelf * 10) + " %")));
            }
            // Sent after the last percentage, so an enabled button together with "100 %" means
            // that the count is over.
            server.Send(Commands().Change(Update(kForm).Enabled(kCount)));
        });
    }
}

// Tries the port by opening a listener with the same options as Desk and closing it at once. A
// std::system_error counts as occupied, whatever its cause; other exceptions pass through. The
// answer holds only for the moment of the call.
bool IsPortFree()
{
    S_Listener place{.port = 4711, .isPublic = true};
    try {
        close(OpenListener(place));
        return true;
    } catch (const std::system_error&) {
        return false;
    }
}

TEST(SampleReadme, SeveralUsersShareAPortAndSeeTheProgressOfTheirWork)
{
    const TestStage stage;
    // Waits for at least a minute if the port stays occupied, 6000 times 10 ms, and then goes on
    // regardless. This has to happen before the desks exist, as they use the port themselves.
    for (int i = 0; i < 6000 && !IsPortFree(); ++i) // the same test of another build may be using it
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    // A list leaves its elements in place, which the captured addresses in Desk need. The order
    // matters too: run is destroyed before the desks, and stage after them.
    std::list<Desk> desks(20);
    const ClientRun run(desks.front().server);
    Screen().Click("Count");
    // Both conditions are needed: the button is enabled before the click as well, and "100 %"
    // appears shortly before it is enabled again.
    const auto isCounted = [] { return Screen().Find(u"100 %") && IsWindowEnabled(Screen().Find(u"Count")); };
    // Gives up after 2000 rounds, at least 10 seconds of sleep. The check after the loop then
    // tells success from a timeout.
    for (int i = 0; i < 2000 && !isCounted(); ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        Screen().Wait(1000);
    }
    EXPECT_TRUE(isCounted());
}

// --- The text -------------------------------------------------------------------------------------------------------

std::string WithoutSpaces(std::string text)
{
    // Lets a statement that is wrapped here match its single line in the README. Blanks within
    // quotes go as well, on both sides: "Send it?" becomes "Sendit?". Tabs stay and have to agree.
    std::erase_if(text, [](char character) { return character == ' ' || character == '\n'; });
    return text;
}

TEST(SampleReadme, HasTheSameCode)
{
    // A snippet may come from any of the three files. Comments are part of the searched text: a
    // README line that ends in one needs the same comment in the source, and a comment put into
    // the middle of a wrapped statement would separate it from a snippet that quotes it whole.
    const std::string built = WithoutSpaces(ReadTestData("control/sample_readme_test.cpp") +
                                            ReadTestData("../sample/applications/hello.cpp") +
                                            ReadTestData("../sample/elements/reference_line.h"));
    std::istringstream lines(ReadTestData("../sample/README.md"));
    const std::regex code("`([^`]+)`");
    // Names of files and of functions without their arguments are no code that could be copied.
    const auto isCode = [](const std::string& text) {
        // Either of the two characters is enough, not the pair. So CloseClient() is checked, while
        // sample/formats.h and Set(...) are passed over.
        return text.find_first_of("({") != text.npos && text.find("...") == text.npos;
    };
    int32_t count = 0;
    bool isBlock = false;
    const auto check = [&](const std::string& text) {
        // Does not end the test, so one run lists all the snippets that are missing. An empty line
        // in a block is found at once and counts too.
        EXPECT_NE(built.find(WithoutSpaces(text)), std::string::npos) << text;
        ++count;
    };
    for (std::string line; std::getline(lines, line);) {
        // A fence is never checked itself. Only "```cpp" opens a block; the closing fence and
        // those of other languages switch the check off. Outside a block only table rows are
        // searched for code between backticks, where a pipe is written with a backslash that is
        // removed before the comparison.
        if (line.starts_with("```"))
            isBlock = line == "```cpp";
        else if (isBlock)
            check(line);
        else if (line.starts_with("| "))
            for (std::sregex_iterator found(line.begin(), line.end(), code), end; found != end; ++found)
                if (isCode(found->str(1)))
                    check(std::regex_replace(found->str(1), std::regex(R"(\\\|)"), "|"));
    }
    // Without this the test would pass even if hardly any snippet were recognised, for instance
    // after a change to the README's layout.
    EXPECT_GT(count, 150);
}

} // namespace sample_readme_test
