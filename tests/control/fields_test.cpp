// Fields for texts and numbers: the value that the user types reaches the server when the focus leaves the field.

#include "tests/client_run.h"

#include "base/values/country_entry.h"
#include "base/xml/xml_string.h"
#include "forms/element_commands.h"
#include "inputs/masked_edit.h"
#include "platform/exchange/clipboard.h"
#include "platform/system/system_values.h"
#include "platform/window/thread_queue.h"
#include "sample/elements/combo_box.h"
#include "sample/elements/date_edit.h"
#include "sample/elements/file_button.h"
#include "sample/elements/rich_text.h"
#include "sample/elements/spin_control.h"

#include <gtest/gtest.h>

using namespace client;
using sample::Commands;
using sample::Element;
using sample::Form;
using sample::MaskEdit;
using sample::NumberEdit;
using sample::S_Event;
using sample::Server;
using sample::Update;

namespace fields_test {

// The numbers under which Start sends the formats, and by which the fields refer to them. A field
// with the number 0 has no format.
constexpr int32_t kMask = 1;
constexpr int32_t kAmount = 2;
constexpr int32_t kPassword = 3;
constexpr int32_t kDay = 4;

// The form that many tests share. They rely on the tab order 201, 202, 203, 204, on 205 being
// read-only and on 206 being disabled. Only 201 and 202 report that the focus leaves them; the
// others still send a changed value, but no COM_OutTrigger.
Form OrderForm()
{
    return Form(100, "Order")
        .Size(300, 200)
        .Add(MaskEdit(201, "12-3", kMask)
                 .At(10, 10, 100, 20)
                 .With(MaskEdit::kFramed | MaskEdit::kEnterIsTab)
                 .Reports(MaskEdit::kLeaving))
        .Add(NumberEdit(202, 1234.5, kAmount)
                 .At(10, 40, 100, 20)
                 .With(NumberEdit::kFramed | NumberEdit::kRight | NumberEdit::kEscapeReverts)
                 .Reports(MaskEdit::kLeaving))
        .Add(MaskEdit(203, "", 0).At(10, 70, 100, 20).With(MaskEdit::kColouredFrame).Colours(-1, -1, 0x3060C0))
        .Add(MaskEdit(204, "secret", kPassword).At(10, 100, 100, 20).Framed())
        .Add(MaskEdit(205, "locked", 0).At(120, 10, 100, 20).Framed().ReadOnly())
        .Add(MaskEdit(206, "disabled", 0).At(120, 40, 100, 20).With(MaskEdit::kFramed | MaskEdit::kCentred).Disabled())
        .Add(MaskEdit(207, "middle", 0).At(120, 70, 100, 50).With(MaskEdit::kFramed | MaskEdit::kVerticallyCentred));
}

Commands Start(const Form& form)
{
    Commands commands;
    // The formats go before the form, so that they are known when the fields with these numbers
    // are created. The commands are returned so that a test can append further forms.
    commands.Formats({{kMask, "1##-##"}, {kAmount, "2.#(10).##"}, {kPassword, "1*"}, {kDay, "1dd.MM.yyyy"}}).Show(form);
    return commands;
}

// The next event of a field, without those about places and activations.
S_Event NextFieldEvent(Server& server)
{
    // When nothing more comes, the result is the event with the code -1. A test that waits for a
    // lacking event therefore fails at its comparison and does not hang. Clicks and shortcuts are
    // skipped too, so tests about these read the server's events directly.
    S_Event event;
    do
        event = server.NextEvent(1000);
    while (event.code != COM_UpdateElement && event.code != COM_OutTrigger && event.code != -1);
    return event;
}

TEST(Fields, TypedValuesReachTheServerWhenTheFocusMoves)
{
    TestStage stage;
    const Form form = OrderForm();
    Server server(Start(form));
    ClientRun run(server);
    ASSERT_TRUE(run.HasStarted());
    const auto field = [&run](int32_t id) { return run.WindowOf(id); };
    EXPECT_EQ(WindowText(field(201)), u"12-3");
    EXPECT_EQ(WindowText(field(202)), u"1,234.50");

    // The mask takes digits only: the x is dropped, and the 7 goes behind the dash, which gives
    // "98-7". Return moves on to 202 because the field has kEnterIsTab.
    Screen().Click(field(201)).Key('A', {VK_CONTROL}).Type(u"98x7").Key(VK_RETURN);
    EXPECT_EQ(GetFocus(), field(202));
    EXPECT_EQ(NextFieldEvent(server), (S_Event{100, 201, COM_UpdateElement, {}, {"98-7"}}));
    // The value comes before the report of leaving. Of the three numbers, the first is the element
    // that gets the focus, and the last is 1 if the value was changed and 0 if not.
    EXPECT_EQ(NextFieldEvent(server), (S_Event{100, 201, COM_OutTrigger, {202, 0, 1}, {}}));

    // Escape brings back the old amount because of kEscapeReverts. The next event expected is the
    // one for 77.5, so the input that was taken back must not be reported.
    Screen().Type(u"1").Key(VK_ESCAPE);
    EXPECT_EQ(WindowText(field(202)), u"1,234.50");
    Screen().Type(u"77,5").Key(VK_TAB);
    // The server gets the plain number with a point, whatever was typed and shown: the input
    // "77,5" is sent as "77.5" and displayed as "77.50".
    EXPECT_EQ(NextFieldEvent(server), (S_Event{100, 202, COM_UpdateElement, {}, {"77.5"}}));
    EXPECT_EQ(NextFieldEvent(server), (S_Event{100, 202, COM_OutTrigger, {203, 0, 1}, {}}));
    EXPECT_EQ(WindowText(field(202)), u"77.50");
}

TEST(Fields, NumbersWithoutAFormatKeepTheirDecimals)
{
    TestStage stage;
    // Start is not used here, so that no formats are sent at all. The number must appear with its
    // one decimal, neither rounded nor filled up nor grouped.
    Server server(Commands().Show(Form(100, "Order").Add(NumberEdit(201, 1234.5, 0).At(10, 10, 100, 20))));
    ClientRun run(server);
    EXPECT_EQ(WindowText(run.WindowOf(201)), u"1234.5");
}

TEST(Fields, AmountsArriveAsTheyAreShown)
{
    TestStage stage;
    const Form form = Form(100, "Order")
                          .Add(sample::CurrencyEdit(201, 12.5, 9).At(10, 10, 100, 20).Reports(MaskEdit::kLeaving))
                          .Add(MaskEdit(202, "", 0).At(10, 40, 100, 20))
                          .Add(sample::CurrencyEdit(203, 0, 9).At(10, 70, 100, 20));
    Commands commands;
    commands.Formats({{9, "5<F><DECIMALDIGITS>2</DECIMALDIGITS></F>"}}).Show(form);
    Server server(commands);
    ClientRun run(server);
    const HWND field = run.WindowOf(201);
    EXPECT_EQ(WindowText(field), u"12,50 EUR");
    Screen().Click(field).Type(u"-77,5").Key(VK_TAB);
    EXPECT_EQ(WindowText(field), u"-77,50 EUR");
    EXPECT_EQ(NextFieldEvent(server), (S_Event{100, 201, COM_UpdateElement, {}, {"-77.5"}}));
    EXPECT_EQ(NextFieldEvent(server), (S_Event{100, 201, COM_OutTrigger, {202, 0, 1}, {}}));
    // The input is undone before the focus leaves, so there is no COM_UpdateElement, and the last
    // number of the trigger is 0.
    Screen().Click(field).Type(u"5").Key('Z', {VK_CONTROL}).Key(VK_TAB);
    EXPECT_EQ(NextFieldEvent(server), (S_Event{100, 201, COM_OutTrigger, {202, 0, 0}, {}}));

    const HWND zero = run.WindowOf(203);
    // A minus sign must be kept while the amount is still zero, or nobody could begin a negative
    // amount with it. When the focus leaves, minus zero becomes plain zero.
    Screen().Click(zero).Type(u"-");
    EXPECT_EQ(WindowText(zero), u"-0,00 EUR");
    Screen().Key(VK_TAB);
    EXPECT_EQ(WindowText(zero), u"0,00 EUR");
}

// With kTyping, the server gets the text while the user is still typing. When the user undoes the input, the server
// must get the old text again.
TEST(Fields, UndoingATextThatWasReportedIsReported)
{
    const C_DateTime day(C_Date::FromYmd(2024, 5, 28));
    // One field of each kind that handles typing and undoing: masks, numbers, currencies, dates,
    // and a combo box of dates. All use the element number 201, since each gets a form of its own.
    const Element cases[] = {MaskEdit(201, "12", 0), NumberEdit(201, 12, kAmount), sample::CurrencyEdit(201, 12.5, 9),
                             sample::DateEdit(201, day, kDay), sample::NumberCombo::OfDates(201, {}, day, kDay)};
    for (const Element& field : cases) {
        TestStage stage;
        Server server(Start(Form(100, "Order").Add(Element(field).At(10, 10, 100, 20).Reports(Element::kTyping))));
        ClientRun run(server);
        SetFocus(run.WindowOf(201));
        // The window with the focus can be a child of the element's window, as in a combo box. The
        // text is therefore read from the window that really receives the keys.
        const HWND window = GetFocus();
        const std::u16string former = WindowText(window);
        // The wait gives the client time to report the text while the focus stays in the field.
        Screen().Key(VK_HOME).Type(u"7").Wait(400);
        EXPECT_EQ(NextFieldEvent(server).code, COM_UpdateElement);
        // Makes sure that the key had an effect. Otherwise the comparison with the former text
        // after undoing would prove nothing.
        EXPECT_NE(WindowText(window), former);
        Screen().Key('Z', {VK_CONTROL}).Wait(400);
        EXPECT_EQ(NextFieldEvent(server).code, COM_UpdateElement) << "the server has heard of it";
        EXPECT_EQ(WindowText(window), former);
    }
}

TEST(Fields, UndoTakesBackATextThatTheServerHasConfirmedWhileItWasTyped)
{
    // The dates are counted from the first of May: 27 days later is the 28th, which the field
    // shows at first, and 6 days later is the 7th, which the typed 7 makes of it. Likewise a 7
    // before "12" gives 712. So each answer equals what the user has just typed.
    const C_Date may = C_Date::FromYmd(2024, 5, 1);
    const std::pair<Element, sample::S_Change> cases[] = {
        {MaskEdit(201, "12", 0), MaskEdit::Value("712")},
        {sample::DateEdit(201, C_DateTime(may.PlusDays(27)), kDay),
         sample::DateEdit::Value(C_DateTime(may.PlusDays(6)))},
        {sample::NumberCombo(201, {}, 12, kAmount), sample::NumberCombo::Value(712)}};
    for (const auto& [field, answer] : cases) {
        TestStage stage;
        Server server(Start(Form(100, "Order").Add(Element(field).At(10, 10, 100, 20).Reports(Element::kTyping))));
        ClientRun run(server);
        SetFocus(run.WindowOf(201));
        const HWND window = GetFocus();
        const std::u16string former = WindowText(window);
        Screen().Key(VK_HOME).Type(u"7").Wait(400);
        // The server sends back the typed value. This must not become the text to which undoing
        // returns: the user still expects the one from before the typing.
        run.Take(sample::Update(100).Set(201, answer));
        EXPECT_NE(WindowText(window), former);
        Screen().Key('Z', {VK_CONTROL});
        EXPECT_EQ(WindowText(window), former);
    }
}

// Many keys do not reach the client through its host's message loop.
TEST(Fields, AreEditedInsideTheControlAsEverywhere)
{
    TestStage stage;
    Server server(Start(Form(100, "Order").Add(MaskEdit(201, "", 0).At(10, 10, 100, 20))));
    ClientRun run(server);
    const HWND field = run.WindowOf(201);
    // Backspace removes the b again. The low quotation mark does not fit into eight bits, so it
    // shows whether characters arrive whole.
    Screen().Click(field).Type(u"ab").Key(VK_BACK).Type(u"\u201E");
    EXPECT_EQ(WindowText(field), u"a\u201E");
}

TEST(Fields, PassingAFieldDoesNotChangeItsValue)
{
    TestStage stage;
    Form form(100, "Order");
    int32_t id = 200;
    // Values that a field could easily alter by writing back what it shows: blanks at the end, a
    // mask that is filled in part or not at all, and below a number with more decimals than its
    // format shows. The first one gets no mask, since it consists of letters.
    for (const char* value : {"ab  ", "12", "12-  ", "  -"}) {
        ++id;
        form.Add(MaskEdit(id, value, value[0] == 'a' ? 0 : kMask)
                     .At(10, 30 * (id - 200), 100, 20)
                     .Reports(MaskEdit::kLeaving));
    }
    form.Add(NumberEdit(++id, 1.23456, kAmount).At(10, 200, 100, 20).Reports(MaskEdit::kLeaving));
    Server server(Start(form));
    ClientRun run(server);
    Screen().Click(run.WindowOf(201));
    // Tab goes through all five fields, and from 205 back to 201. Each step must give a trigger
    // whose last number is 0. A COM_UpdateElement before it would be returned first and fail the
    // comparison.
    for (int32_t left = 201; left <= id; ++left) {
        Screen().Key(VK_TAB);
        EXPECT_EQ(NextFieldEvent(server),
                  (S_Event{100, left, COM_OutTrigger, {left == id ? 201 : left + 1, 0, 0}, {}}));
    }
}

TEST(Fields, TypedValuesReachTheServerBeforeAnotherWindowIsUsed)
{
    TestStage stage;
    // Makes a small form with one field, whose number is that of the form plus 5: 305 in the first
    // window and 405 in the second.
    const auto window = [](int32_t id, const char* caption) {
        return Form(id, caption)
            .Size(200, 60)
            .Add(MaskEdit(id + 5, "", 0).At(10, 10, 100, 20).Reports(MaskEdit::kLeaving));
    };
    const Form first = window(300, "First");
    Server server(
        Start(OrderForm().Menu({{"&File", {{1, "&Open"}}}, {2, "&Help"}})).Show(first).Show(window(400, "Second")));
    ClientRun run(server);
    const auto field = [&run](int32_t id) { return run.WindowOf(id); };
    // Moves the second window aside, so that both fields can be clicked. SWP_NOSIZE makes the two
    // zeros for the size meaningless.
    SetWindowPos(GetAncestor(field(405), GA_ROOT), 0, 450, 200, 0, 0, SWP_NOSIZE);
    // The first clicks move the focus between the windows without any input. They cause triggers
    // but no value, and the loop below skips those triggers.
    Screen().Click(field(305)).Click(field(405)).Click(field(305)).Type(u"new").Click(field(405));
    S_Event event;
    do
        event = NextFieldEvent(server);
    while (event.code == COM_OutTrigger);
    EXPECT_EQ(event, (S_Event{300, 305, COM_UpdateElement, {}, {"new"}}));
    EXPECT_EQ(NextFieldEvent(server), (S_Event{300, 305, COM_OutTrigger, {405, 0, 1}, {}}));
}

TEST(Fields, TypedValuesReachTheServerBeforeAShortcut)
{
    TestStage stage;
    Form form = OrderForm();
    Server server(Start(form.Shortcut(sample::Ctrl + sample::Key::S)));
    ClientRun run(server);
    Screen().Click(run.WindowOf(203)).Type(u"new").Key('S', {VK_CONTROL});
    S_Event event;
    S_Event before;
    // Keeps the event that came directly before the newest one. When the loop stops at the
    // shortcut, that must be the new value, so that the server handles the shortcut with what the
    // user has typed.
    do
        before = std::exchange(event, server.NextEvent(1000));
    while (event.code != COM_DoShortcut && event.code != -1);
    EXPECT_EQ(before, (S_Event{100, 203, COM_UpdateElement, {}, {"new"}}));
}

TEST(Fields, CutTheirTextAlsoWhenTheServerDoesTheCopying)
{
    TestStage stage;
    const Server server(Start(
        Form(100, "Order").Add(MaskEdit(201, "ab", 0).At(10, 10, 100, 20).Shortcut(sample::Ctrl + sample::Key::C))));
    ClientRun run(server);
    const HWND field = run.WindowOf(201);
    // The server has taken over Ctrl+C for this field, but not Ctrl+X. Cutting must still put the
    // text on the clipboard and empty the field.
    Screen().Click(field).Key('A', {VK_CONTROL}).Key('X', {VK_CONTROL});
    std::u16string text;
    EXPECT_TRUE(GetClipboardText(text));
    EXPECT_EQ(text, u"ab");
    EXPECT_EQ(WindowText(field), u"");
}

// The server does the copying, and says whether there is something to copy.
TEST(Fields, OfferToCopyWhenTheServerCan)
{
    constexpr uint32_t kShortcutGroup = 0x40;
    constexpr auto kCopy = sample::Ctrl + sample::Key::C;
    const TestStage stage;
    const Server server(Start(Form(100, "Order").Add(MaskEdit(201, "ab", 0).At(10, 10, 100, 20).Shortcut(kCopy))));
    ClientRun run(server);
    // The last round shows that copying is offered again after the server had switched it off.
    for (const bool isOff : {false, true, false}) {
        // The fields of this group are read in order: a value that leaves things as they were, the
        // shortcut, whether it is off, and -1 as the end of the list.
        run.Take(Update(100).Set(201, {kShortcutGroup, [=](C_Buffer& buffer) {
                                           constexpr int32_t kAsBefore = -1, kEnd = -1;
                                           sample::WriteInt32s(buffer, {kAsBefore, static_cast<int32_t>(kCopy)});
                                           buffer.WriteInt16(isOff);
                                           buffer.WriteInt32(kEnd);
                                       }}));
        EXPECT_EQ(run.Find<C_Gui_EditLineBase>(201).CanCopy(), !isOff);
    }
}

TEST(Fields, TakeMarkedTextFromTheMiddleMouseButton)
{
    const TestStage stage;
    using sample::Ctrl;
    using sample::Key;
    // The fields have no frames, so that the letters are where the mouse clicks.
    Server server(Start(Form(100, "Order")
                            .Size(400, 300)
                            .Shortcut(Ctrl + Key::C)
                            .Shortcut(Ctrl + Key::V)
                            .Add(MaskEdit(201, "Anna Miller", 0).At(10, 10, 150, 20).Without(MaskEdit::kColouredFrame))
                            .Add(MaskEdit(202, "Dear !", 0).At(10, 40, 150, 20).Without(MaskEdit::kColouredFrame))
                            .Add(sample::RichText(203, "{\\rtf1 \\pard  How are you?\\par}")
                                     .At(10, 70, 300, 100)
                                     .Without(sample::RichText::kColouredFrame))));
    ClientRun run(server);
    SetClipboardText(u"copied");
    const auto textOf = [&](int32_t id) { return run.Find(id).GetWindow()->GetWindowText(); };
    const CRect first = run.Find(201).GetWindow()->WindowRect();
    Screen().Click(first.CenterPoint()).Key(VK_END); // removes the selection, so that the mouse does not drag the text
    // The distances are in pixels from the corner of the field and depend on the width of the
    // letters: from 5 to 30 the mouse marks "Anna", and in the second field 33 lies between "Dear
    // " and the exclamation mark. Another font or size needs other numbers.
    Screen().Drag(first.TopLeft() + CPoint(5, 10), first.TopLeft() + CPoint(30, 10));
    const CRect second = run.Find(202).GetWindow()->WindowRect();
    Screen().Click(second.TopLeft() + CPoint(33, 10), VK_MBUTTON);
    EXPECT_EQ(textOf(202), u"Dear Anna!");

    const CRect letter = run.Find(203).GetWindow()->WindowRect();
    // Selects everything before the caret. In RTF the first blank after \pard only ends the
    // control word, so the second one belongs to the text. That is why " How are you?" arrives
    // with its blank.
    Screen().Click(letter.CenterPoint()).Key(VK_HOME, {VK_SHIFT, VK_CONTROL});
    // A click to the right of the text puts the marked text at its end.
    Screen().Click(CPoint(second.right - 5, second.top + 10), VK_MBUTTON);
    EXPECT_EQ(textOf(202), u"Dear Anna! How are you?");
    std::u16string copied;
    // The middle button has to leave the clipboard alone, so what was copied before is still
    // there.
    EXPECT_TRUE(GetClipboardText(copied) && copied == u"copied");
    // The form has shortcuts for Ctrl+C and Ctrl+V. If the marked text were transferred by means
    // of these keys, the server would hear of a shortcut that nobody pressed.
    for (S_Event event = server.NextEvent(10); event.code != -1; event = server.NextEvent(10))
        EXPECT_NE(event.code, COM_DoShortcut);
}

// If the server could answer between the two events, its answer might change the form under the mouse.
TEST(Fields, AValueAndTheClickThatEndsTheInputAreSentTogether)
{
    TestStage stage;
    Form form = OrderForm();
    form.Add(sample::PushButton(208, "Save").At(120, 140, 80, 24));
    form.Add(sample::CheckBox(209, "Express").At(10, 140, 80, 24));
    Server server(Start(form));
    ClientRun run(server);
    for (const auto& [button, code] : {std::pair{208, COM_PB_Clicked}, std::pair{209, COM_RB_Clicked}}) {
        const auto window = [&run](int32_t id) { return run.WindowOf(id); };
        // The second round needs another text: with "98-7" again, the value would be unchanged and
        // there would be nothing to report.
        Screen().Click(window(201)).Key('A', {VK_CONTROL}).Type(button == 208 ? u"98x7" : u"11x1");
        const int32_t before = server.GetPackageCount();
        // Pressing the button already ends the input in the field, but nothing may be sent before
        // the button is released. Then one package carries the value, the trigger and the click,
        // in this order.
        Screen().Move(window(button)).Press().Run();
        EXPECT_EQ(server.GetPackageCount(), before);
        Screen().Release().Run();
        EXPECT_EQ(server.GetPackageCount(), before + 1);
        EXPECT_EQ(NextFieldEvent(server).element, 201);
        EXPECT_EQ(NextFieldEvent(server).code, COM_OutTrigger);
        S_Event event;
        do
            event = server.NextEvent(1000);
        while (event.code != code && event.code != -1);
        EXPECT_EQ(event.element, button);
    }
}

TEST(Fields, ValuesLeftDuringAnExchangeFollowAfterIt)
{
    TestStage stage;
    const Form form = OrderForm();
    Server server(Start(form));
    ClientRun run(server);
    const HWND field = run.WindowOf(201);
    // Puts the client into the state in which it may not send, as during an exchange with the
    // server.
    run.Controller().GetRules().mPhase = SendPhase::Held;
    Screen().Click(field).Key('A', {VK_CONTROL}).Type(u"98x7").Key(VK_TAB, {VK_CONTROL}).Key(VK_TAB);
    EXPECT_EQ(NextFieldEvent(server).code, -1);
    run.Controller().GetRules().mPhase = SendPhase::Free;
    // Setting the phase alone sends nothing. The posted message makes the client look at what it
    // has kept, and Run lets it be handled.
    run.Controller().PostBufferMessage();
    Screen().Run();
    EXPECT_EQ(NextFieldEvent(server), (S_Event{100, 201, COM_UpdateElement, {}, {"98-7"}}));
    EXPECT_EQ(NextFieldEvent(server), (S_Event{100, 201, COM_OutTrigger, {202, 0, 1}, {}}));
}

TEST(Fields, GetTheFocusFromTheServerWithATip)
{
    TestStage stage;
    const Form form = OrderForm();
    Server server(Start(form));
    ClientRun run(server);
    C_DeskFrontController& controller = run.Controller();
    for (const char* tip : {"", "Too large"}) {
        // Without a tip the focus goes to 203, with one to 202, so that it really moves in both
        // rounds.
        const int32_t id = *tip ? 202 : 203;
        // The update also changes 207. If the tip were not read exactly to its end, the attributes
        // behind it would be misread; they must arrive as 5, that is enabled and visible.
        const C_Buffer update =
            Update(100).Focus(id, tip).Attributes(207, Element::kEnabled | Element::kVisible).Write();
        C_Buffer reader = update;
        UpdateDialog(controller, reader);
        controller.WaitWithMessagePump(true, false);
        Screen().Run();
        EXPECT_EQ(GetFocus(), controller.FindElement(id)->GetHwnd());
        EXPECT_EQ(controller.FindElement(207)->GetStyle(false), 5u) << "what stands behind the tip";
        EXPECT_EQ(controller.GetTooltipSettings().focusTip, C_StringA(tip).ToStringU());
    }
    // Removes the events of both rounds, so that the next one read below belongs to the typed 7.
    while (server.NextEvent(100).code != -1) {
    }
    Screen().Type(u"7");
    // The element that is to get the focus is created by the same update. The client can set the
    // focus only once the update has created it.
    const C_Buffer update = Update(100).Focus(208).Add(MaskEdit(208, "new", 0).At(120, 130, 100, 20)).Write();
    C_Buffer reader = update;
    UpdateDialog(controller, reader);
    controller.WaitWithMessagePump(true, false);
    EXPECT_EQ(GetFocus(), controller.FindElement(208)->GetHwnd()) << "a field of the same update";
    Screen().Run();
    EXPECT_EQ(NextFieldEvent(server), (S_Event{100, 202, COM_UpdateElement, {}, {"7"}})) << "typed until then";
}

TEST(Fields, KeepTheTypedTextWhenTheServerMovesTheFocus)
{
    constexpr int32_t kTyped = 411, kDisabled = 412, kInTool = 611;
    TestStage stage;
    Server server(Commands()
                      .Show(Form(100, "Desk"))
                      .Show(Form(400, "Order")
                                .Add(MaskEdit(kTyped).At(10, 10, 80, 20))
                                .Add(MaskEdit(kDisabled).At(10, 40, 80, 20).Disabled()))
                      .Show(Form(600, "Tool").Size(150, 100).Docks(400).Add(MaskEdit(kInTool).At(10, 10, 80, 20))));
    ClientRun run(server);
    const auto window = [&run](int32_t id) { return run.WindowOf(id); };
    const auto focus = [&](int32_t form, int32_t id) {
        run.Take(Update(form).Focus(id));
        Screen().Run();
    };
    SetFocus(window(kTyped));
    Screen().Type(u"a");
    // A disabled field cannot take the focus. It stays in the first field, which gets the b as
    // well, and nothing is reported yet: the first value that the server hears is "ab", not "a".
    focus(400, kDisabled);
    Screen().Type(u"b");
    // The target lies in a docked form, thus in another form than the typed text. The value must
    // be sent all the same, with the number of the form that is left.
    focus(600, kInTool);
    EXPECT_EQ(GetFocus(), window(kInTool));
    EXPECT_EQ(NextFieldEvent(server), (S_Event{400, kTyped, COM_UpdateElement, {}, {"ab"}}));
    Screen().Type(u"c");
    focus(400, kTyped);
    EXPECT_EQ(NextFieldEvent(server), (S_Event{600, kInTool, COM_UpdateElement, {}, {"c"}}));
}

TEST(Fields, SendTheirValuesInPanelsThatReportClicks)
{
    TestStage stage;
    const Form form = Form(100, "Order")
                          .Add(sample::Panel(210).At(10, 10, 200, 80).Reports(sample::Panel::kClicks))
                          .Add(MaskEdit(201, "", 0).In(210).At(10, 10, 100, 20))
                          .Add(MaskEdit(202, "", 0).In(210).At(10, 40, 100, 20))
                          .Add(MaskEdit(203, "", 0).At(10, 100, 100, 20));
    Server server(Start(form));
    ClientRun run(server);
    const auto field = [&run](int32_t id) { return run.WindowOf(id); };
    // The second click goes to a field that already has the focus, and the panel around it reports
    // clicks. Neither may keep the text from being typed and sent.
    Screen().Click(field(202)).Click(field(202)).Type(u"new").Key(VK_TAB);
    EXPECT_EQ(GetFocus(), field(203));
    EXPECT_EQ(NextFieldEvent(server), (S_Event{100, 202, COM_UpdateElement, {}, {"new"}}));
    // The point lies on the panel, to the right of its fields. Since this panel reports clicks,
    // the click ends the input in 203: the a is sent, and the b no longer gets there.
    Screen().Type(u"a").Click(POINT{180, 50}).Type(u"b");
    EXPECT_EQ(NextFieldEvent(server), (S_Event{100, 203, COM_UpdateElement, {}, {"a"}}));
    EXPECT_EQ(WindowText(field(203)), u"a");
}

TEST(Fields, KeepTheFocusWhenTheUserClicksBesideThem)
{
    TestStage stage;
    const Server server(Start(Form(100, "Order")
                                  .Add(sample::Panel(210).At(10, 10, 200, 80))
                                  .Add(MaskEdit(201, "", 0).In(210).At(10, 10, 100, 20))));
    ClientRun run(server);
    const HWND field = run.WindowOf(201);
    // The first point is on the panel, which does not report clicks, and the second on the form
    // below it. After both, the letters must still go to the field.
    Screen().Click(field).Type(u"ab").Click(POINT{180, 60}).Type(u"c").Click(POINT{180, 180}).Type(u"d").Wait(1000);
    // The field begins at 20, ten for the panel and ten within it. A click at 22 sets the caret
    // before the first letter, so the e comes first.
    Screen().Click(POINT{22, 30}).Type(u"e");
    EXPECT_EQ(WindowText(field), u"eabcd");
}

TEST(Fields, GetTheFocusBackWhenAltLedToAnotherWindow)
{
    TestStage stage;
    const Server server(Start(OrderForm().Menu({{"&File", {{1, "&Open"}}}})).Show(Form(400, "Window").Size(200, 60)));
    ClientRun run(server);
    const auto field = [&run](int32_t id) { return run.WindowOf(id); };
    const HWND other = Screen().Find(u"Window");
    SetWindowPos(other, 0, 450, 200, 0, 0, SWP_NOSIZE);
    // While Alt is held, the focus is in the menu. The key is then released in the other window,
    // so the menu does not get the release that would normally end this state.
    Screen().Click(field(203)).Type(u"a").HoldKey(VK_MENU);
    const HWND menu = GetFocus();
    SetActiveWindow(other);
    Screen().LetKeyGo(VK_MENU);
    SetActiveWindow(run.Host());
    SetFocus(menu); // hosts give the focus back to the window that had it
    Screen().Type(u"b");
    EXPECT_EQ(WindowText(field(203)), u"ab");
    Screen().Key(VK_TAB);
    // Tab goes on from 203, so the form has also kept the place of the field in its order.
    EXPECT_EQ(GetFocus(), field(204));
}

TEST(Fields, LeaveTheFocusToTheFormWhenTheyAreRemoved)
{
    struct
    {
        const char* what;
        Update update;
        // A removed field leaves no place from which to go on, so Tab begins with the first field.
        // A hidden or disabled one keeps its place, and Tab leads to the one after it.
        int32_t next; // the element after the tab key
    } cases[] = {
        {"removed", Update(100).Remove(203), 201},
        {"hidden", Update(100).Attributes(203, Element::kEnabled), 204},
        {"disabled", Update(100).Attributes(203, Element::kVisible), 204},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        TestStage stage;
        const Server server(Start(OrderForm().Menu({{"&File", {{1, "&Open"}}}, {2, "&Help"}})));
        ClientRun run(server);
        const auto field = [&run](int32_t id) { return run.WindowOf(id); };
        Screen().Click(field(203));
        run.Take(c.update);
        Screen().Type(u"lost");
        const C_Client__Element* left = run.Controller().FindElement(203);
        // The element is gone in the first case. In the other two it still exists, and its window
        // must not have received the letters.
        EXPECT_TRUE(!left || WindowText(left->GetHwnd()).empty());
        Screen().Key(VK_TAB);
        EXPECT_EQ(GetFocus(), field(c.next));
    }
}

TEST(Fields, AreAsWideAsTheirTextWhenTheServerWantsThat)
{
    TestStage stage;
    Form form(100, "Order");
    form.Add(NumberEdit(201, 5, 0).At(10, 10, 100, 20).Anchored({.right = sample::Anchor::FitsContent}))
        .Add(MaskEdit(202, "ab", 0).At(10, 40, 100, 20).Anchored({.right = sample::Anchor::FitsContent}));
    const Server server(Start(form));
    ClientRun run(server);
    for (const int32_t id : {201, 202}) {
        const HWND field = run.WindowOf(id);
        // Replaces the whole text, leaves the field with Tab and returns the width that it then
        // has in pixels. An empty string just clears the field.
        const auto width = [&](std::u16string_view typed) {
            Screen().Click(field).Key('A', {VK_CONTROL}).Key(VK_DELETE).Type(typed).Key(VK_TAB);
            RECT rect;
            GetWindowRect(field, &rect);
            return rect.right - rect.left;
        };
        const int one = width(u"1");
        EXPECT_GT(width(u"11111"), one);
        const int none = width(u"");
        // An empty field becomes narrower than one with a single character, but must keep some
        // width, or the user could not reach it with the mouse any more.
        EXPECT_TRUE(0 < none && none < one) << "can still be clicked: " << none;
    }
}

TEST(Fields, AndButtonsFitTheirContentFromTheBeginning)
{
    constexpr sample::Anchor kFits = sample::Anchor::FitsContent;
    const TestStage stage;
    Form form(100, "Order");
    // Adds one element of each of the five kinds, with the numbers id to id + 4. The spin control
    // has no text, so it gets one digit in place of the short text and eight in place of the long
    // one.
    const auto addAll = [&form](int32_t id, const std::string& text) {
        for (const Element& kind :
             {Element(sample::TextCombo(id, {text}, text)), Element(sample::PushButton(id + 1, text)),
              Element(sample::CheckBox(id + 2, text)), Element(sample::FileButton(id + 3)),
              Element(sample::SpinControl(id + 4, 0, 99999999, text == "Tea" ? 1 : 87654321))}) {
            // The elements of an initializer list are constant, so a copy is needed for setting
            // the place and the anchors.
            Element element = kind;
            // The given size of 3 by 3 is far too small for any content, so a usable size can come
            // only from the anchors.
            form.Add(element.At(10, 10, 3, 3).Anchored({.right = kFits, .bottom = kFits}));
        }
    };
    addAll(201, "Tea");
    addAll(301, "Tea with milk and sugar");
    const Server server(Start(form));
    ClientRun run(server);
    for (int32_t id = 201; id <= 205; ++id) {
        // The numbers of the two rows differ by 100, so 201 is compared with 301, the same kind
        // with the longer text. Nothing has been typed or updated before: the sizes must be right
        // from the start.
        const S_Rect4 shorter = run.Find(id).GetWindowRect(), longer = run.Find(id + 100).GetWindowRect();
        const int32_t width = shorter.right - shorter.left;
        EXPECT_TRUE(width > 20 && shorter.bottom - shorter.top > 10) << id;
        // The client gives all buttons for files the same text.
        EXPECT_GE(longer.right - longer.left, id == 204 ? width : width + 40) << id;
    }
}

TEST(Fields, TakeTextsThatAreDraggedThereIfTheyCanBeChanged)
{
    const std::vector<UINT> text{CF_UNICODETEXT}, picture{CF_BITMAP};
    TestStage stage;
    const Server server(Start(OrderForm()));
    ClientRun run(server);
    // An ordinary field takes the text, while the read-only 205 and the disabled 206 refuse it. A
    // picture is refused by all three.
    for (const auto& [id, effect] : {std::pair{203, DROPEFFECT_COPY}, {205, DROPEFFECT_NONE}, {206, DROPEFFECT_NONE}}) {
        auto& field = run.Find<C_Feme_MaskEdit>(id);
        EXPECT_EQ(field.OnSimpleDragOver(text, DROPEFFECT_COPY, {}), effect) << id;
        EXPECT_EQ(field.OnSimpleDragOver(picture, DROPEFFECT_COPY, {}), DROPEFFECT_NONE) << id;
        // For a drag that begins in the client itself, only whether it is accepted is compared, so
        // another effect than copying is allowed here.
        EXPECT_EQ(field.OnLocalDragOver(text, DROPEFFECT_COPY, {}) != DROPEFFECT_NONE, effect != DROPEFFECT_NONE) << id;
    }
}

// The server may select a part of a text that it sends only afterwards.
TEST(Fields, HaveTheTextSelectedThatTheServerWants)
{
    constexpr int32_t kSelect = 4;
    TestStage stage;
    const Server server(Start(OrderForm().Add(MaskEdit(208).At(120, 130, 100, 20))));
    ClientRun run(server);
    const HWND field = run.WindowOf(208);
    SetFocus(field);
    C_Buffer values;
    // Selects the first three characters while the field is still empty. The selection has to be
    // kept until the text arrives: then it covers "Tea", and the typed x replaces it.
    sample::WriteInt32s(values, {0, 3});
    C_Buffer order = values;
    Dispatch(run.Find(208), kSelect, order);
    run.Take(Update(100).Set(208, MaskEdit::Value("Tea and milk")));
    Screen().Type(u"x");
    EXPECT_EQ(WindowText(field), u"x and milk");
}

TEST(Fields, GetTheFocusBackWhenTheyAreShownAgain)
{
    TestStage stage;
    const Server server(Start(OrderForm()));
    ClientRun run(server);
    const HWND field = run.WindowOf(203);
    Screen().Click(field);
    // First the field is hidden while it has the focus, then shown again. The a of the first round
    // must be lost and the a of the second must arrive, so exactly one is left at the end.
    for (const auto look : {Element::kEnabled, Element::kEnabled | Element::kVisible}) {
        run.Take(Update(100).Attributes(203, look));
        Screen().Run().Type(u"a");
    }
    EXPECT_EQ(WindowText(field), u"a");
}

TEST(Fields, LightUpUnderTheMouse)
{
    TestStage stage;
    const Server server(
        Start(Form(100, "Order").Add(MaskEdit(201, "", 0).At(10, 10, 100, 20).Framed().With(MaskEdit::kHoverFrame))));
    ClientRun run(server);
    const HWND field = run.WindowOf(201);
    RECT frame;
    GetWindowRect(field, &frame);
    // The corner of the window belongs to its frame, so this pixel shows the frame's colour.
    const auto colour = [&] { return Screen().Pixel({frame.left, frame.top}); };
    const COLORREF normal = colour();
    Screen().Move(field);
    EXPECT_EQ(colour(), GetSysColor(COLOR_HIGHLIGHT));
    Screen().Move(POINT{frame.left, frame.bottom + 10});
    EXPECT_EQ(colour(), normal);
}

TEST(Fields, FollowTheServerAndCanRestoreItsValue)
{
    TestStage stage;
    const Form form = OrderForm();
    const Server server(Start(form));
    ClientRun run(server);
    C_DeskFrontController& controller = run.Controller();
    const auto element = [&](int32_t id) -> C_Client__Element& { return *controller.FindElement(id); };
    const auto shown = [&](int32_t id) { return WindowText(element(id).GetHwnd()); };
    // Sends a change of one element. Each bit in groups announces certain fields, which the
    // function must write completely and in the expected order: 0x10000 stands for the value,
    // 0x80000 for a text shown in its place and whether it is in use.
    const auto change = [&](int32_t id, uint32_t groups, sample::Fields fields) {
        const C_Buffer update = Update(100).Set(id, {groups, std::move(fields)}).Write();
        C_Buffer reader = update;
        UpdateDialog(controller, reader);
        controller.WaitWithMessagePump(true, false);
        Screen().Run();
    };

    // A text that does not fit its mask is shown without the mask.
    change(201, 0x10000, [](C_Buffer& buffer) { buffer.WriteStringAutoU(u"no mask", true); });
    EXPECT_EQ(shown(201), u"no mask");
    change(201, 0x10000, [](C_Buffer& buffer) { buffer.WriteStringAutoU(u"55-66", true); });
    // Coming from another field selects the whole text, so the 1 replaces all of it. What remains
    // of the mask is the empty second place and the dash.
    Screen().Click(element(202).GetHwnd()).Click(element(201).GetHwnd()).Type(u"1");
    EXPECT_EQ(shown(201), u"1 -");
    // Undoing returns to the value that the server sent last, not to the one with which the form
    // was opened.
    Screen().Key('Z', {VK_CONTROL});
    EXPECT_EQ(shown(201), u"55-66");
    auto& typed = dynamic_cast<C_Feme_MaskEdit&>(element(201));
    // Replaces the two digits before the dash by one. The empty place is kept as a blank, so that
    // 66 stays behind the dash.
    typed.SelectText(0, 2);
    typed.ReplaceSelectedText(u"7");
    EXPECT_EQ(shown(201), u"7 -66");

    // A value that is equal to the shown one does not move the caret.
    Screen().Click(element(203).GetHwnd()).Type(u"ab");
    change(203, 0x10000, [](C_Buffer& buffer) { buffer.WriteStringAutoU(u"ab", true); });
    Screen().Type(u"c");
    EXPECT_EQ(shown(203), u"abc");

    // When a value comes right after the focus, typing replaces it.
    Screen().Click(element(204).GetHwnd()).Click(element(202).GetHwnd());
    change(202, 0x10000, [](C_Buffer& buffer) { buffer.WriteDouble(55); });
    Screen().Type(u"3").Click(element(203).GetHwnd());
    change(203, 0x10000, [](C_Buffer& buffer) { buffer.WriteStringAutoU(u"other", true); });
    Screen().Type(u"x");
    EXPECT_EQ(shown(202), u"3.00");
    EXPECT_EQ(shown(203), u"x");

    // A text that replaces a number is not a value.
    change(202, 0x90000, [](C_Buffer& buffer) {
        // Both groups are set, so the number comes first and then the text with its switch. The
        // text is shown, but the number is remembered.
        buffer.WriteDouble(7);
        buffer.WriteStringAutoU(u"none", true);
        buffer.WriteBoolByte(true);
    });
    EXPECT_EQ(shown(202), u"none");
    change(202, 0x80000, [](C_Buffer& buffer) {
        // Switches the text off. The field then shows the 7 that came together with it, not the
        // amount from before.
        buffer.WriteStringAutoU({}, true);
        buffer.WriteBoolByte(false);
    });
    EXPECT_EQ(shown(202), u"7.00");

    // The content of a password field must not appear anywhere else.
    C_XmlString xml;
    element(204).WriteXmlContent(xml);
    EXPECT_EQ(xml.GetString().Find(u"secret"), -1);
    EXPECT_TRUE(dynamic_cast<C_Feme_MaskEdit&>(element(204)).GetSelectedText().IsEmpty());
}

TEST(Fields, TakeInputWhereAContainerHasAStateOfItsOwn)
{
    // Gives the inner panel 210 a state of its own, so that it does not take over the read-only
    // state of the panel 200 around it. Thus 201 refuses the letter and 211 accepts it.
    constexpr sample::Look<sample::Panel> kOwnReadOnly{.style = 0x4};
    TestStage stage;
    Server server(Commands().Show(Form(100, "Order")
                                      .Add(sample::Panel(200).At(0, 0, 300, 200).ReadOnly())
                                      .Add(MaskEdit(201).In(200).At(0, 0, 100, 20))
                                      .Add(sample::Panel(210).In(200).At(0, 30, 300, 50).With(kOwnReadOnly))
                                      .Add(MaskEdit(211).In(210).At(0, 0, 100, 20))));
    ClientRun run(server);
    for (const auto& [id, text] : {std::pair{201, u""}, {211, u"a"}}) {
        Screen().Click(run.WindowOf(id)).Type(u"a");
        EXPECT_EQ(WindowText(run.WindowOf(id)), text) << id;
    }
}

TEST(Fields, WriteNumbersAsTheLanguageDoes)
{
    constexpr int16_t kFrench = 33;
    TestStage stage;
    Server server(Start(OrderForm()));
    ClientRun run(server);
    const HWND amount = run.WindowOf(202);
    const auto send = [&](const Commands& commands) {
        server.Send(commands);
        run.Controller().SendHeartbeat(true);
        Screen().Run();
    };

    C_Buffer countries;
    // The number of countries, followed by each of them as a nested record.
    countries.WriteInt32(1);
    C_LaenderCache_Eintrag france(kFrench);
    france.decimalSeparator = ',';
    france.groupSeparator = '.';
    france.WriteNested(countries);
    send(Commands().Ask(COM_OOB_UpdateLaenderCache, 1, countries));
    // The table alone changes nothing on the screen, since another language is still in use. Only
    // the command for the language makes the field show the new separators.
    EXPECT_EQ(WindowText(amount), u"1,234.50");
    send(Commands().Language(kFrench));
    EXPECT_EQ(WindowText(amount), u"1.234,50");

    // One change for one country: the name of the property, the country, and the new value. As the
    // result shows, it replaces the separator of groups and leaves the decimal comma.
    C_Buffer change;
    change.WriteInt32(1);
    change.WriteStringA("nts");
    change.WriteInt16(kFrench);
    change.WriteStringU(u"'");
    send(Commands().Raw(COM_ModifyLaenderCache, change));
    // The language is in use already, so the field must show the change at once, without another
    // command for the language.
    EXPECT_EQ(WindowText(amount), u"1'234,50");
}

} // namespace fields_test
