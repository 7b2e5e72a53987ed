// The user drags texts between elements, also when the server wants to know about it.

#include "tests/client_run.h"

#include "sample/elements/calendar.h"
#include "sample/elements/combo_box.h"
#include "sample/elements/date_edit.h"
#include "sample/elements/long_text.h"
#include "sample/elements/tree.h"

#include "platform/controls/edit.h"
#include "platform/testing/answers.h"
#include "platform/window/thread_queue.h"

#include "table_elements/table.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::MaskEdit;
using sample::NumberEdit;
using sample::S_Event;
using sample::Server;

namespace {

// The tests share these numbers but not their roles: kNumber is a number field, then a column and
// then a masked field, and kLocked is read-only in the first test alone.
enum : int32_t { kFrom = 201, kTo = 202, kLocked = 203, kNumber = 204, kSecret = 205, kDate = 206 };

// Skips other events until a value arrives. The code -1 means that no event came in time; it ends
// the loop too, so a missing value fails the comparison instead of hanging the test.
S_Event NextValue(Server& server)
{
    S_Event event;
    do
        event = server.NextEvent(1000);
    while (event.code != COM_UpdateElement && event.code != -1);
    return event;
}

TEST(Drags, BringTextsFromFieldToField)
{
    TestStage stage;
    const auto form =
        Form(100, "Fields")
            .Size(300, 200)
            .Add(MaskEdit(kFrom, "12 apples").At(10, 10, 100, 20))
            .Add(MaskEdit(kTo, "pears").At(10, 40, 100, 20))
            .Add(MaskEdit(kLocked, "plums").At(10, 70, 100, 20).ReadOnly())
            .Add(NumberEdit(kNumber, 3, 1).At(10, 100, 100, 20))
            .Add(MaskEdit(kSecret, "secret", 2).At(10, 130, 100, 20))
            .Add(sample::DateEdit(kDate, C_DateTime(C_Date::FromYmd(2026, 12, 24)), 3).At(10, 160, 100, 21));
    // The number, secret and date fields name these formats by number, as their last argument.
    Server server(Commands().Formats({{1, "2.#(10)"}, {2, "1*"}, {3, "1dd.MM.yyyy"}}).Show(form));
    ClientRun run(server);
    const auto field = [&run](int32_t id) { return run.Controller().FindElement(id)->GetHwnd(); };
    const auto text = [&](int32_t id) { return Utf8FromWide(WindowText(field(id))); };
    // The point lies over the first letters of the field. A drag has to start on selected text, so
    // the selections in this test all begin at 0.
    const auto start = [&](int32_t id) {
        POINT point{4, 8};
        ClientToScreen(field(id), &point);
        return point;
    };

    platform::SetFocus(field(kFrom)); // the focus selects the whole text
    Screen().Run().Drag(start(kFrom), field(kTo));
    EXPECT_EQ(text(kTo), "12 apples");
    // The drag copies, so the source keeps its text.
    EXPECT_EQ(text(kFrom), "12 apples");
    // The server hears of the dropped text as of a typed one, as a new value of the target.
    EXPECT_EQ(NextValue(server), (S_Event{100, kTo, COM_UpdateElement, {}, {"12 apples"}}));
    // The field is read-only, so it keeps its own text.
    Screen().Drag(start(kFrom), field(kLocked));
    EXPECT_EQ(text(kLocked), "plums");

    // Only the selected text is dragged, and a number field takes the number in it.
    platform::SendMessage(field(kFrom), EM_SETSEL, 0, 2);
    Screen().Drag(start(kFrom), field(kNumber));
    // The field held 3 before. The result is 12 and not 312 or 123, as the number replaces the old
    // value.
    EXPECT_EQ(text(kNumber), "12");
    EXPECT_EQ(platform::GetFocus(), field(kNumber)) << "the user goes on where the text is now";
    // Pressing and releasing without a move is a click.
    platform::SetFocus(field(kFrom));
    // Focus selects the whole text, so the selection has to be set after it.
    platform::SendMessage(field(kFrom), EM_SETSEL, 0, 2);
    // The pause keeps this press from forming a double click with the one before.
    Screen().Wait(1000).Click(start(kFrom));
    // EM_GETSEL packs start and end into one value. 1 and 1 mean that the selection is gone and
    // the caret stands behind the first letter, where the click was.
    EXPECT_EQ(platform::SendMessage(field(kFrom), EM_GETSEL, 0, 0), MAKELPARAM(1, 1));

    platform::SetFocus(field(kSecret));
    Screen().Run().Drag(start(kSecret), field(kTo));
    // This is still the text of the first drag, so nothing came out of the secret field.
    EXPECT_EQ(text(kTo), "12 apples");

    platform::SetFocus(field(kDate));
    Screen().Run().Drag(start(kDate), field(kTo));
    // The target need not be empty, so the date is looked for inside its text and not compared
    // with the whole.
    EXPECT_NE(text(kTo).find("24.12.2026"), std::string::npos);
}

// A drag from another program, which sends nothing while the mouse does not move.
void DragFromOutside(platform::DragStep step, POINT point)
{
    std::atomic<bool> isDone{false};
    // The other program is played by a second thread. This thread goes on handling messages until
    // the call is over, since waiting in join at once would leave the drag without anyone to
    // answer it.
    std::thread other([&] {
        // The text is produced when the target asks for it, so the offer has to live until OnDrag
        // returns. It does, as it is local to the thread that makes the call.
        const DataOffer offer{{"text/plain"}, [](const std::string&) { return std::string("pears"); }};
        DisplayInput().OnDrag(step, point, offer, DROPEFFECT_COPY);
        isDone = true;
    });
    while (!isDone)
        Screen().Run();
    other.join();
}

// Tables tell their top row directly; for the others the number is read from the scroll state, so
// "0;7" gives 7. A state of another form leaves the count at 0.
int32_t CountScrolledSteps(const C_Client__Element& element)
{
    if (const auto* table = dynamic_cast<const C_Gui_Table*>(&element))
        return table->GetScroll().GetTopRow();
    int32_t steps = 0;
    std::sscanf(element.GetScrollStateString().GetText(), "0;%d", &steps);
    return steps;
}

// The list must not scroll when the mouse button is released, nor when the drag enters: the user means the row that is
// under the mouse then.
TEST(Drags, ScrollWhileTheyAreHeldAtAnEdge)
{
    constexpr sample::Report<> kTellsServer{0x80000};
    constexpr uint32_t kStep = 50, kTime = 2000;
    const C_Date monday = C_Date::FromYmd(2024, 2, 26);
    std::vector<sample::S_Node> nodes;
    for (int32_t key = 1; key < 100; ++key)
        nodes.push_back({key, "Node"});
    // Each builder has its own type, so the parameter is generic, and the return type turns them
    // all into elements that fit in one list. They share one place, so one point serves as the
    // edge for all cases.
    const auto place = [&](auto element) -> sample::Element {
        return element.At(10, 40, 250, 150).Reports({kTellsServer.events});
    };
    const struct
    {
        const char* name;
        std::vector<sample::Element> elements;
        // The patience is the time at the edge before the first step, the pause the time between
        // two steps.
        uint32_t patience, pause; // milliseconds
    } cases[] = {
        {"table", {place(sample::Table(kTo, 100)), sample::TextColumn(kNumber, "Tea", 100, {}).In(kTo)}, 300, kStep},
        {"tree", {place(sample::Tree(kTo)), sample::NodeColumn(kNumber, "Tea", 100, nodes).In(kTo)}, 300, kStep},
        {"day", {place(sample::Calendar(kTo, monday, monday, {}))}, 300, 100},
        {"month", {place(sample::Calendar(kTo, monday, monday.PlusDays(34), {}))}, 1000, 100},
    };
    for (const auto& c : cases) {
        for (const bool isFromOutside : {false, true}) {
            SCOPED_TRACE(testing::Message() << c.name << (isFromOutside ? ", from outside" : ""));
            TestStage stage;
            Form form = Form(100, "Fields").Size(300, 200).Add(MaskEdit(kFrom, "12 apples").At(10, 10, 100, 20));
            for (const sample::Element& element : c.elements)
                form.Add(element);
            const Server server(Commands().Show(form));
            ClientRun run(server);
            const C_Client__Element& target = *run.Controller().FindElement(kTo);
            // The target reaches from 40 to 190 in height, so 185 is just inside its lower edge.
            const POINT edge{50, 185};
            // An element need not start at 0, so only the difference from here on counts.
            const int32_t start = CountScrolledSteps(target);
            int32_t steps = 0;
            // Has to run before the drop: steps then holds what was scrolled while the drag was
            // held, and the last check compares it with the position after the drop.
            const auto look = [&] { steps = CountScrolledSteps(target) - start; };
            if (isFromOutside) {
                const std::vector<uint32_t> former = Screen().Run().Pixels();
                DragFromOutside(platform::DragStep::Move, edge);
                // The name is a plain pointer, so it is compared through a string_view, by its
                // letters and not by its address.
                if (c.name == std::string_view("month")) {
                    EXPECT_TRUE(Screen().Run().Pixels() != former) << "lines show where it will scroll";
                }
                // Time passes in 40 steps of 50 milliseconds, and the screen can handle the timers
                // that are due in each. No mouse event comes in between, so the scrolling has to
                // go on by itself.
                for (uint32_t time = 0; time < kTime; time += kStep)
                    Screen().Wait(kStep);
                look();
                DragFromOutside(platform::DragStep::Drop, edge);
            } else {
                const HWND field = run.Controller().FindElement(kFrom)->GetHwnd();
                platform::SetFocus(field);
                POINT text{4, 8};
                ClientToScreen(field, &text);
                // A drag inside the client runs its own loop and returns when the button is up.
                // What happens during it therefore has to be queued before the mouse starts it.
                Screen().Run().Later([&] { DisplayInput().OnMouseMove(edge); });
                for (uint32_t time = 0; time < kTime; time += kStep)
                    Screen().Later([&] { stage.Clock().Advance(kStep); });
                // Queued last, so it runs when the whole time has passed. It counts first and then
                // releases the button, which ends the drag.
                Screen().Later([&] {
                    look();
                    DisplayInput().OnMouseButton(MouseButton::Left, false, edge);
                });
                // The short move with the button down turns the press into a drag.
                Screen().Move(text).Press().Move(POINT{text.x + 20, text.y});
            }
            // The table should make (2000 - 300) / 50 = 34 steps, the day (2000 - 300) / 100 = 17
            // and the month (2000 - 1000) / 100 = 10. Two steps more or less are allowed for
            // timers that do not fall exactly on the steps of the clock.
            EXPECT_NEAR(steps, (kTime - c.patience) / c.pause, 2);
            EXPECT_EQ(CountScrolledSteps(target) - start, steps) << "the drop itself";
        }
    }
}

TEST(Drags, EndAlsoWhenTheServerTakesTheElementAway)
{
    TestStage stage;
    Server server(Commands().Show(Form(100, "Fields")
                                      .Size(300, 200)
                                      .Add(MaskEdit(kFrom, "12 apples").At(10, 10, 100, 20))
                                      .Add(MaskEdit(kTo, "pears").At(10, 40, 100, 20))
                                      .Add(MaskEdit(kLocked, "plums").At(10, 70, 100, 20))));
    ClientRun run(server);
    // Looks the element up at each call and expects to find it, so it must not be asked for kFrom
    // once the server has removed that field.
    const auto field = [&run](int32_t id) { return run.Controller().FindElement(id)->GetHwnd(); };
    platform::SetFocus(field(kFrom));
    POINT start{4, 8};
    ClientToScreen(field(kFrom), &start);
    const HWND target = field(kTo);
    Screen()
        .Run()
        .Later([&] {
            // Queued before the press, as the drag keeps control until it ends. The heartbeat
            // makes the client fetch the change, so the source vanishes while its text is being
            // dragged.
            server.Send(Commands().Change(sample::Update(100).Remove(kFrom)));
            run.Controller().SendHeartbeat(true);
        })
        .Move(start)
        .Press()
        .Move(target)
        .Release();
    EXPECT_FALSE(run.Controller().FindElement(kFrom));
    // The drag must leave no state behind. If the client still thought that it was dragging, or
    // might not send, later input would not reach the server.
    EXPECT_FALSE(run.Controller().IsDragDropPending());
    EXPECT_TRUE(run.Controller().GetRules().MaySend());
    // Proves it with real input: Ctrl+A selects the old text so that the typed one replaces it,
    // and Tab leaves the field, which sends the value.
    Screen().Wait(100).Click(target).Key('A', {VK_CONTROL}).Type(u"plums").Key(VK_TAB);
    EXPECT_EQ(NextValue(server), (S_Event{100, kTo, COM_UpdateElement, {}, {"plums"}}));
}

TEST(Drags, BeginAgainAfterAMenuOfTheServer)
{
    const TestStage stage;
    Server server(Commands().Show(Form(100, "Fields")
                                      .Size(300, 200)
                                      .Add(MaskEdit(kFrom, "12 apples").At(10, 10, 100, 20))
                                      .Add(MaskEdit(kTo, "pears").At(10, 40, 100, 20))));
    ClientRun run(server);
    // A menu waits for the user, so the answer has to be ready before the menu opens.
    Answers().CloseMenu();
    server.Send(Commands().Popup(7, {{1, "&Apples"}, {2, "&Beer"}}));
    run.Controller().SendHeartbeat(true);
    Screen().Run();
    EXPECT_EQ(Answers().Menus().size(), 1u);
    const POINT above = platform::OnScreen(run.WindowOf(kFrom), {8, 8});
    const POINT below = platform::OnScreen(run.WindowOf(kTo), {8, 8});
    // The double click selects the word to drag. The pause after it keeps the press of the drag
    // from counting as a further click.
    Screen().DoubleClick(below).Wait(1000).Drag(below, above);
    // Where in the text the word lands depends on the exact point, so the test asks just for a
    // change.
    EXPECT_NE(WindowText(run.WindowOf(kFrom)), u"12 apples");
}

TEST(Drags, BringRowsToFieldsAndToTheServer)
{
    enum : int32_t { kList = 210, kArticle = 211, kPieces = 212, kCombo = 213, kText = 214 };
    constexpr uint32_t kTellsServer = 0x80000;
    TestStage stage;
    const auto form = Form(100, "Rows")
                          .Size(300, 200)
                          .Add(sample::Table(kList, 3).At(10, 10, 200, 120))
                          .Add(sample::TextColumn(kArticle, "Article", 100, {"Tea", "Coffee", "Milk"}).In(kList))
                          .Add(sample::TextColumn(kPieces, "Pieces", 60, {"3", "5", "1"}).In(kList))
                          .Add(MaskEdit(kTo, "").At(10, 140, 100, 20))
                          .Add(MaskEdit(kNumber, "").At(120, 140, 100, 20).Reports({kTellsServer}))
                          .Add(sample::TextCombo(kCombo, {"Tea"}).At(10, 170, 100, 20).Reports({kTellsServer}))
                          .Add(sample::LongText(kText, "").At(120, 170, 100, 20));
    Server server(Commands().Show(form));
    ClientRun run(server);
    const auto* table = dynamic_cast<C_Feme_Tabelle*>(run.Controller().FindElement(kList));
    const auto field = [&run](int32_t id) { return run.Controller().FindElement(id)->GetHwnd(); };
    // Row 1 is the one with Coffee, so rows count from 0, while column 1 is the article, as the
    // later drag of a single column shows.
    POINT row = table->GetCellRect(1, 1).CenterPoint();
    ClientToScreen(table->m_hWnd, &row);

    for (const int32_t id : std::initializer_list<int32_t>{kTo, kCombo, kText}) {
        Screen().Wait(1000).Drag(row, field(id));
        // A row is dropped as the texts of its cells with two spaces between them. The combo box
        // takes it as a value too, although it reports the same events as kNumber.
        EXPECT_EQ(NextValue(server), (S_Event{100, id, COM_UpdateElement, {}, {"Coffee  5"}}));
        // Unlike a text dragged between fields, a row leaves the focus in the table.
        EXPECT_EQ(platform::GetFocus(), table->m_hWnd);
    }
    constexpr sample::Look<sample::Element> kRemembersColumn{0x4000000};
    // Visible and enabled are passed along with the new bit, so that the table keeps them.
    run.Take(sample::Update(100).Attributes(kList,
                                            sample::Element::kVisible | sample::Element::kEnabled | kRemembersColumn));
    Screen().Wait(1000).Drag(row, field(kTo));
    EXPECT_EQ(NextValue(server), (S_Event{100, kTo, COM_UpdateElement, {}, {"Coffee"}})) << "only from this column";
    Screen().Wait(1000).Drag(row, field(kNumber));
    // This field reports drops, so the client does not fill it in but tells the server, which
    // decides what the row means there.
    EXPECT_EQ(WindowText(field(kNumber)), u"");
    // Works like NextValue, but waits for drops: other events are skipped, and -1 ends the loop.
    const auto nextDrop = [&server] {
        S_Event event;
        do
            event = server.NextEvent(1000);
        while (event.code != COM_DAD_F2S_SimpleDrop && event.code != -1);
        return event;
    };
    constexpr int32_t kCopy = 1, kMove = 2;
    // The event names the process of the source, here the client's own, then the effect, the table
    // and the cell from which the row was dragged.
    EXPECT_EQ(nextDrop(), (S_Event{100,
                                   kNumber,
                                   COM_DAD_F2S_SimpleDrop,
                                   {static_cast<int32_t>(GetCurrentProcessId()), kMove, kList, 1, 1},
                                   {}}));
    // Another program has no element that the event could name.
    for (const platform::DragStep step : {platform::DragStep::Move, platform::DragStep::Drop})
        DragFromOutside(step, {125, 150});
    // A foreign drag has 0 for the process and no element or cell. Its effect is the copy that the
    // other program allowed.
    EXPECT_EQ(nextDrop(), (S_Event{100, kNumber, COM_DAD_F2S_SimpleDrop, {0, kCopy}, {}}));
    // Moving over the field and dropping on it give a single event together, so nothing is left in
    // the queue.
    EXPECT_EQ(server.NextEvent(1000).code, -1);
}

} // namespace
