// How the user works with the bar between two panels.

#include "tests/client_run.h"

#include "sample/elements/splitter.h"

#include <gtest/gtest.h>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::MaskEdit;
using sample::Panel;
using sample::S_Event;
using sample::Server;
using sample::Splitter;

namespace splitter_test {

// Checks how a splitter divides its room between two panels while the user drags the bar, the
// server sends new lengths or the window changes its size. A test builds a form, hands it to a
// Server and starts a ClientRun on that server. It then acts as the user through Screen() and as
// the server through run.Take or server.Send, and reads the outcome from window rectangles and
// from the events that reach the server. The bar is 5 pixels thick, so beside a left panel of 100
// pixels a press at x = 102 hits its middle. A test that changes the lengths has to move these
// positions along.
constexpr int32_t kForm = 100, kSplitter = 200, kLeft = 201, kRight = 202, kInner = 300, kUpper = 301, kLower = 302;

Splitter Panes()
{
    return Splitter(kSplitter, kLeft, kRight).At(0, 0, 400, 300).With(Splitter::kSideBySide).Reports(Splitter::kMoves);
}

Form FormWith(const Splitter& panes)
{
    return Form(kForm, "Mail").Size(400, 300).Add(panes);
}

Commands Show(const Form& form)
{
    return Commands().Show(form);
}

// The left panel is 100 pixels wide.
Commands ShowTwoPanes()
{
    return Show(FormWith(Panes())).Change(sample::Update(kForm).Place(kLeft, 0, 0, 100, 300));
}

// Drops whatever else the client reports before the next message about a bar. The code -1 means
// that no event came in time, so the loop also ends when nothing is reported, and the caller then
// gets that event.
S_Event NextMove(Server& server)
{
    S_Event event;
    do
        event = server.NextEvent(1000);
    while (event.code != COM_UpdateElement && event.code != -1);
    return event;
}

TEST(Splitters, DraggingTheBarMovesTheContent)
{
    // The order of these three objects matters: they are destroyed in reverse, so the client goes
    // first, then the server that it talks to, and the stage last.
    const TestStage stage;
    // A chain of three layouts: the bar resizes the right panel, the inner splitter grows with
    // that panel, and the field grows with the lower part. The field is as wide as the 200 pixels
    // that its panel was designed for, so it has no gap at the right and must end up as wide as
    // the right panel.
    Server server(
        Show(
            FormWith(Panes().Grows())
                .Add(Splitter(kInner, kUpper, kLower).In(kRight).At(0, 0, 200, 300).Grows())
                .Add(
                    MaskEdit(303, "Wide").In(kLower).At(0, 0, 200, 20).Anchored({.right = sample::Anchor::MovesAlong})))
            .Change(sample::Update(kForm)
                        .Place(kLeft, 0, 0, 100, 300)
                        .Set(kRight, Panel::DesignedFor(200, 300))
                        .Set(kLower, Panel::DesignedFor(200, 150))));
    ClientRun run(server);
    ASSERT_TRUE(run.HasStarted());
    const auto widthOf = [&](int32_t id) {
        const S_Rect4& rect = run.Find(id).GetWindowRect();
        return rect.right - rect.left;
    };
    EXPECT_EQ(widthOf(kLeft), 100);
    const int32_t field = widthOf(303);
    EXPECT_EQ(field, widthOf(kRight));

    const HWND typedIn = run.WindowOf(303);
    // The click puts the keyboard into the field, which the check of the focus after Escape relies
    // on. The button stays down from here until the Release after Escape, so all moves in between
    // belong to one drag.
    Screen().Click(typedIn).Move(POINT{102, 50}).Press().Move(POINT{152, 50});
    EXPECT_EQ(widthOf(303), field - 50) << "while it is dragged, in one pass";
    // The distance counts from the press at 102 and not from the last position: 162 - 102 = 60.
    Screen().Wait(1000).Move(POINT{162, 50});
    EXPECT_EQ(widthOf(303), field - 60) << "however long it takes";
    // Escape comes while the button is still down. The later release must not bring the dragged
    // length back.
    Screen().Key(VK_ESCAPE).Release();
    EXPECT_EQ(widthOf(kLeft), 100);
    EXPECT_EQ(GetFocus(), typedIn);

    Screen().Drag(POINT{102, 50}, POINT{132, 50});
    EXPECT_EQ(widthOf(kLeft), 130);
    const S_Event event = NextMove(server);
    EXPECT_EQ(event.element, kSplitter);
    // Width and height of the left part, then of the right one. Of 400 pixels the bar takes 5,
    // which leaves 295 beside 100 and, in the next event, 265 beside 130.
    EXPECT_EQ(event.numbers, (std::vector<int64_t>{100, 300, 295, 300}));
    Screen().Move(POINT{132, 50}).Press().Release();
    EXPECT_EQ(NextMove(server).numbers, (std::vector<int64_t>{130, 300, 265, 300})) << "also when it stays";
}

TEST(Splitters, KeepTheKeyboardThatTheServerGaveThem)
{
    const TestStage stage;
    Server server(Show(FormWith(Panes()).Add(MaskEdit(303).In(kRight).At(20, 20, 100, 20)))
                      .Change(sample::Update(kForm).Place(kLeft, 0, 0, 100, 300)));
    ClientRun run(server);
    Screen().Click(run.WindowOf(303));
    // Here the server puts the keyboard on the splitter, whereas in the test before it was the
    // user who had clicked the field. That is why the drag must not hand the keyboard back to the
    // field, and the typed letter must not arrive there.
    run.Take(sample::Update(kForm).Focus(kSplitter));
    Screen().Drag(POINT{102, 50}, POINT{132, 50}).Type(u"b");
    EXPECT_EQ(GetFocus(), run.WindowOf(kSplitter));
    EXPECT_EQ(platform::WindowText(run.WindowOf(303)), u"") << "the server does not know of a way back to the field";
}

// Without this event, the server would go on with the lengths that it has set itself.
TEST(Splitters, ReportTheirLengthsWhenTheServerChangedThemDuringTheDrag)
{
    const TestStage stage;
    Server server(ShowTwoPanes());
    ClientRun run(server);
    Screen().Move(POINT{102, 50}).Press().Move(POINT{122, 50});
    // The server's 150 arrives while the user holds the bar at 120. The heartbeat makes the client
    // fetch it before the drag goes on.
    server.Send(Commands().Change(sample::Update(kForm).Place(kLeft, 0, 0, 150, 300)));
    run.Controller().SendHeartbeat(true);
    Screen().Run();
    // The mouse is back where it was pressed, so the drag as such has moved nothing. The event is
    // still due.
    Screen().Move(POINT{102, 50}).Release();
    EXPECT_EQ(NextMove(server).element, kSplitter);
}

TEST(Splitters, KeepTheUsersLengthsWhenAnOlderAnswerArrives)
{
    const TestStage stage;
    Server server(ShowTwoPanes());
    ClientRun run(server);
    // While the phase is Held, the client keeps the event of the drag to itself. The 100 pixels
    // that come next are therefore an answer from a server that does not know of the 130 yet, and
    // they must not undo what the user did.
    run.Controller().GetRules().mPhase = SendPhase::Held;
    Screen().Drag(POINT{102, 50}, POINT{132, 50});
    run.Take(sample::Update(kForm).Place(kLeft, 0, 0, 100, 300));
    run.Controller().GetRules().mPhase = SendPhase::Free;
    const S_Rect4& left = run.Find(kLeft).GetWindowRect();
    EXPECT_EQ(left.right - left.left, 130);
}

TEST(Splitters, EscapeLeadsBackToTheLengthThatTheServerGaveLast)
{
    const TestStage stage;
    Server server(ShowTwoPanes());
    ClientRun run(server);
    // This refers to the panel's own rectangle and not to a copy, so the same name shows 130
    // during the drag and 150 at the end. It can be used as long as the panel exists.
    const S_Rect4& left = run.Find(kLeft).GetWindowRect();
    Screen().Move(POINT{102, 50}).Press().Move(POINT{132, 50});
    EXPECT_EQ(left.right - left.left, 130);
    // This replaces the length to which Escape returns. Without it, Escape would lead back to 100.
    run.Take(sample::Update(kForm).Place(kLeft, 0, 0, 150, 300));
    Screen().Move(POINT{182, 50}).Key(VK_ESCAPE).Release();
    EXPECT_EQ(left.right - left.left, 150);
}

TEST(Splitters, LeaveTheirPartsTheColoursOfTheServer)
{
    const TestStage stage;
    Server server(ShowTwoPanes());
    ClientRun run(server);
    run.Take(sample::Update(kForm).Colours(kLeft, 0, 0x0000FF));
    // The left panel has a colour of its own and must keep it, while the right one has none and
    // shows that of the splitter. In the second round both are equal. The third round finds out
    // whether the left panel still knows its own colour after that.
    for (const int32_t colour : {0x00C000, 0x0000FF, 0xC00000}) { // once the same colour
        run.Take(sample::Update(kForm).Colours(kSplitter, 0, colour));
        Screen().Run();
        EXPECT_EQ(Screen().Pixel({50, 50}), 0x0000FFu);
        EXPECT_EQ(Screen().Pixel({300, 50}), static_cast<COLORREF>(colour));
    }
}

TEST(Splitters, ASinglePaneHasTheirFrame)
{
    const TestStage stage;
    Server server(Show(FormWith(Panes().Grows().With(Splitter::kFramed))));
    ClientRun run(server);
    for (const bool isAlone : {true, false}) {
        // The attributes replace the former ones as a whole, so kEnabled alone hides the left
        // panel. The second round shows it again, and the right one must then lose both the full
        // width and the sunken edge.
        const auto look = isAlone ? sample::Element::kEnabled : sample::Element::kEnabled | sample::Element::kVisible;
        server.Send(Commands().Change(sample::Update(kForm).Attributes(kLeft, look)));
        run.Controller().SendHeartbeat(true);
        Screen().Run();
        const HWND pane = run.WindowOf(kRight);
        RECT rect;
        GetWindowRect(pane, &rect);
        EXPECT_EQ(rect.right - rect.left == 400, isAlone);
        EXPECT_EQ((GetWindowLong(pane, GWL_EXSTYLE) & WS_EX_CLIENTEDGE) != 0, isAlone);
    }
}

TEST(Splitters, ShareTheRoomAsTheServerWants)
{
    // Each row starts with 100 and 295 of 400 pixels. Without a flag the first part keeps its 100,
    // and at 80 pixels it takes the 75 beside the bar and leaves 0. kKeepsParts keeps the ratio:
    // 600 * 100 / 400 = 150 and 80 * 100 / 400 = 20. kKeepsSecond keeps the 295, so the first part
    // gets 600 - 5 - 295 = 300. With kFramed, 11 pixels are lost instead of 5. The entry with T is
    // the inner splitter, whose height does not change with the width of the window.
    const struct
    {
        sample::Look<Splitter> look;
        const char* larger; // the lengths of the whole and of both parts, after the form has become wider
        const char* smaller;
    } cases[] = {
        {{}, "L:600x100x495;T:300x147x148;", "L:80x75x0;T:300x147x148;"},
        {Splitter::kKeepsParts, "L:600x150x445;T:300x147x148;", "L:80x20x55;T:300x147x148;"},
        {Splitter::kKeepsSecond, "L:600x300x295;T:300x147x148;", "L:80x0x75;T:300x147x148;"},
        {Splitter::kFramed, "L:600x100x489;T:296x147x144;", "L:80x69x0;T:296x147x144;"},
    };
    for (const auto& row : cases) {
        const TestStage stage;
        Server server(
            Show(FormWith(Panes().Grows().With(row.look))
                     .Add(Splitter(kInner, kUpper, kLower).In(kLeft).At(0, 0, 200, 300).Grows()))
                .Change(sample::Update(kForm).Place(kLeft, 0, 0, 100, 300).Set(kLeft, Panel::DesignedFor(200, 300))));
        ClientRun run(server);
        // Both widths are applied to the same client, so the small one follows from the state at
        // 600 and not from the 400 of the design.
        for (const auto& [width, lengths] : {std::pair{600, row.larger}, {80, row.smaller}}) {
            SetWindowPos(run.Host(), 0, 0, 0, width, 300, SWP_NOMOVE | SWP_NOZORDER);
            C_Buffer key;
            // The number after the colon is the id of the form, so it has to agree with kForm.
            key.WriteStringA("SPLITTER_TREE_LAYOUT:100");
            server.Send(Commands().Ask(COM_OOB_SystemGetString, 7, key));
            run.Controller().SendHeartbeat(true);
            S_Event event;
            // Resizing may cause other events, so only the answer with the number of the question,
            // 7, ends the wait, or -1 when none comes.
            do
                event = server.NextEvent(1000);
            while (event.code != -1 && !event.IsAnswerTo(7));
            C_StringA text;
            event.GetAnswerRecord().ReadStringA(text);
            EXPECT_STREQ(text.GetText(), lengths) << row.look.attributes;
        }
    }
}

TEST(Splitters, APartCanHaveAShareOfTheWhole)
{
    constexpr uint32_t kAnchoringGroup = 0x10, kOtherPlaceGroup = 0x80;
    const TestStage stage;
    Server server(Show(FormWith(Panes().Grows())));
    ClientRun run(server, 400, 300);
    const S_Rect4& left = run.Find(kLeft).GetWindowRect();
    const auto numbers = [](std::vector<int32_t> values) {
        // The values are captured by copy because the returned function runs after this one has
        // ended and its parameter is gone.
        return [values](C_Buffer& buffer) {
            for (const int32_t value : values)
                buffer.WriteInt32(value);
        };
    };
    constexpr int32_t kPartAtTheRight = static_cast<int32_t>(sample::Anchor::PartOfContainer) << 8;
    // With this anchor the width is a share in thousandths of a percent: 30000 is 30 %, which
    // gives 120 of 400 pixels and 180 of 600.
    run.Take(sample::Update(kForm)
                 .Set(kLeft, {kAnchoringGroup, numbers({-1, kPartAtTheRight, 0, 0, 0, 0, -1, -1})})
                 .Place(kLeft, 0, 0, 30000, 300));
    EXPECT_EQ(left.right - left.left, 120);
    SetWindowPos(run.Host(), 0, 0, 0, 600, 300, SWP_NOMOVE | SWP_NOZORDER);
    Screen().Run();
    EXPECT_EQ(left.right - left.left, 180);
    // The drag by 80 pixels turns 180 into 100. The new layout after it would bring back 180 if
    // the old share still counted.
    Screen().Drag(POINT{182, 50}, POINT{102, 50});
    run.Find<C_Client__PanelBase>(kSplitter).Relayout(false);
    EXPECT_EQ(left.right - left.left, 100) << "the user wants another one";
    // The other group of numbers gives a plain length again, so 90 means 90 pixels.
    run.Take(sample::Update(kForm).Set(kLeft, {kOtherPlaceGroup, numbers({0, 0, 90, 300})}));
    EXPECT_EQ(left.right - left.left, 90);
}

TEST(Splitters, GiveTheFirstPartMoreRoomUnderTheMouse)
{
    const TestStage stage;
    Server server(ShowTwoPanes());
    ClientRun run(server, 500, 300);
    // Sets the length that the first part gets while the mouse is over it, here 250 instead of
    // 100.
    run.Take(sample::Update(kForm).Set(kSplitter, {0x10000, [](C_Buffer& buffer) { buffer.WriteInt32(250); }}));
    const auto lengthAt = [&run](int x) {
        Screen().Move(POINT{x, 50});
        const S_Rect4& left = run.Find(kLeft).GetWindowRect();
        return left.right - left.left;
    };
    // The order of the positions matters. At 200 the mouse is beyond the 100 pixels at rest, but
    // the panel is still wide from the position before, so it stays at 250. Only at 300 does the
    // mouse leave it.
    for (const auto& [mouse, length] : {std::pair{50, 250}, {200, 250}, {300, 100}, {50, 250}, {450, 100}, {50, 250}})
        EXPECT_EQ(lengthAt(mouse), length) << mouse;
    // The panel is wide at this moment, so the bar lies at 250. The drag changes the wide length
    // to 270, and the length at rest stays 100.
    Screen().Drag(POINT{252, 50}, POINT{272, 50});
    EXPECT_EQ(lengthAt(350), 100);
    EXPECT_EQ(lengthAt(50), 270) << "the user wants more";
}

// The server sends the lengths of the last visit before it creates the form, and the window has another size than the
// form was made for.
TEST(Splitters, RestoreTheLengthsOfTheLastVisit)
{
    C_Buffer layout, lengths, pairs;
    C_StringListA texts;
    // The 100 before the equals sign is the id of the form. The first entry belongs to the outer
    // splitter and was made at a width of 600, which is also the width of the window below. So the
    // 150 must come out unchanged and not be scaled up from the design width of 400. The inner
    // splitter has only -1 here and gets its length from the pair of id and pixels.
    texts.Add("100=L:600x150x445;L:-1x-1x-1;");
    layout.WriteStringArrayA(texts);
    pairs.WriteInt32(kUpper);
    pairs.WriteInt32(70);
    lengths.WriteBlob(pairs);
    const TestStage stage;
    Server server(Commands()
                      .Raw(COM_SetSplitterTreeLayout, layout)
                      .Raw(COM_SetSplitPosAbsolute, lengths)
                      .Show(FormWith(Panes().Grows().With(Splitter::kKeepsParts))
                                .Add(Splitter(kInner, kUpper, kLower).In(kRight).At(0, 0, 200, 300).Grows())));
    ClientRun run(server, 600, 300);
    const S_Rect4& left = run.Find(kLeft).GetWindowRect();
    const S_Rect4& upper = run.Find(kUpper).GetWindowRect();
    EXPECT_EQ(left.right - left.left, 150);
    EXPECT_EQ(upper.bottom - upper.top, 70);
}

} // namespace splitter_test
