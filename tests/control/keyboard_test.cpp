// Where the keyboard focus is while the server changes forms and the user is working.

#include "tests/control/talk.h"

#include "forms/text_focus.h"
#include "forms/window_owners.h"
#include "forms/windows/frame_form.h"
#include "platform/window/thread_queue.h"
#include "sample/elements/choices.h"
#include "sample/elements/label.h"
#include "sample/elements/spin_control.h"
#include "sample/elements/tab_control.h"
#include "sample/elements/tab_page.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <map>
#include <string>
#include <thread>
#include <utility>
#include <vector>

using namespace client;
using sample::Commands;
using sample::Element;
using sample::Form;
using sample::Label;
using sample::MaskEdit;
using sample::Panel;
using sample::PushButton;
using sample::SpinControl;
using sample::Update;

namespace keyboard_test {

// Those without a number count on from the one before: kPanel is 106, kStreet 107, kTown 108,
// kSend 109 and kNumber 406.
enum Id : int32_t {
    kDesk = 100,
    kName = 105,
    kPanel,
    kStreet,
    kTown,
    kSend,
    kLetter = 400,
    kText = 405,
    kNumber,
    kQuestion = 500,
    kAnswer = 505
};

// kName and kStreet report their text when the user leaves them, but kTown does not. Tests that
// wait for an event of the server rely on this difference.
Form Desk()
{
    return Form(kDesk, "Desk")
        .Add(MaskEdit(kName).At(10, 10, 100, 20).Reports(MaskEdit::kLeaving))
        .Add(Panel(kPanel).At(10, 40, 300, 60))
        .Add(MaskEdit(kStreet).In(kPanel).At(0, 0, 100, 20).Reports(MaskEdit::kLeaving))
        .Add(MaskEdit(kTown).At(10, 120, 100, 20));
}
Form Letter()
{
    return Form(kLetter, "Letter").Size(200, 100).Add(MaskEdit(kText).At(10, 10, 100, 20));
}
Form Question()
{
    return Form(kQuestion, "Question").Size(200, 100).Modal().Add(MaskEdit(kAnswer).At(10, 10, 100, 20));
}

class Keyboard : public Talk
{
protected:
    // Types a letter, and returns the field that has received it.
    int32_t Typed()
    {
        // The texts are compared before and after one key, so the result shows where input really
        // goes and not just which window has the focus. The letter stays in the field. A result of
        // -1 means that none of these fields has changed, as with a button or a read-only field.
        std::map<int32_t, std::string> before;
        // kNumber is not among them: a letter that goes there gives -1 as well.
        for (const int32_t id : {kName, kStreet, kTown, kText, kAnswer})
            before[id] = Find(id) ? Text(id) : "";
        Screen().Type(u"x");
        for (const auto& [id, text] : before) {
            if (Find(id) && Text(id) != text)
                return id;
        }
        return -1;
    }
};

TEST_F(Keyboard, FollowsTheFocusCommandsOfTheServer)
{
    // Naming a form brings it to the front, but naming an element of a form behind leaves the user
    // where he is. If two commands contradict each other, the last one counts: first to the
    // letter, then back to the desk, gives kName.
    const struct
    {
        const char* what;
        Commands commands;
        int32_t field;
    } cases[] = {
        {"to a form", Commands().Change(Update(kLetter).Focus(kLetter)), kText},
        {"to another form", Commands().Change(Update(kLetter).Focus(kDesk)), kName},
        {"to an element of a form that waits behind", Commands().Change(Update(kLetter).Focus(kStreet)), kText},
        {"to each other", Commands().Change(Update(kDesk).Focus(kLetter)).Change(Update(kLetter).Focus(kDesk)), kName},
    };
    for (const auto& [what, commands, field] : cases) {
        Start({Desk(), Letter()});
        // Each case begins with the user in the letter, so that staying there and going to the
        // desk can be told apart.
        Screen().Click(Window(kText));
        Say(commands);
        EXPECT_EQ(Typed(), field) << what;
    }
}

TEST_F(Keyboard, StartsInTheFirstFieldOfAFormThatBeginsWithTabs)
{
    // The tab control stands first in the form and could take the keyboard itself. Typing must
    // nevertheless reach the field inside its page.
    enum : int32_t { kTabs = 200, kPage = 210 };
    Start({Form(kDesk, "Desk")
               .Add(sample::TabControl(kTabs, kPage).At(10, 10, 330, 180))
               .Add(sample::TabPage(kPage, "Address").In(kTabs))
               .Add(MaskEdit(kName).In(kPage).At(10, 10, 100, 20))});
    EXPECT_EQ(Typed(), kName);
}

TEST_F(Keyboard, AnUnderlinedLetterOfALabelLeadsToTheFieldBehindIt)
{
    // The hidden label with W stands before the one of kTown and must be passed over. In "Stree&t
    // & number" only the first & marks a letter, as the second is followed by a space. Behind that
    // label comes a panel, so the way leads on to the field inside it.
    Start({Form(kDesk, "Desk")
               .Add(MaskEdit(kName).At(10, 10, 100, 20))
               .Add(Label(203, "&Width").At(200, 10, 100, 20).Without(Label::kVisible))
               .Add(Label(200, "Stree&t & number").At(10, 40, 100, 20))
               .Add(Panel(kPanel).At(10, 60, 300, 30))
               .Add(MaskEdit(kStreet).In(kPanel).At(0, 0, 100, 20))
               .Add(Label(201, "To&wn").At(10, 100, 100, 20))
               .Add(MaskEdit(kTown).At(10, 120, 100, 20))
               .Add(Label(202, "&Send to").At(10, 150, 100, 20))
               .Add(MaskEdit(kText).At(10, 170, 100, 20))
               .Add(PushButton(kSend, "&Send").At(120, 170, 80, 24))});
    const struct
    {
        int letter;
        int32_t field;
    } cases[] = {{'W', kTown}, {'T', kStreet}, {'X', kStreet}, {'S', -1}}; // no label has X, and the button has S
    // The cases build on each other: T leads to kStreet, and X, which belongs to nothing, must
    // leave the keyboard there.
    for (const auto& [letter, field] : cases) {
        Screen().Key(letter, {VK_MENU});
        EXPECT_EQ(Typed(), field) << static_cast<char>(letter);
    }
}

TEST_F(Keyboard, AnUnderlinedLetterOpensTheMenuOfTheWindowFirst)
{
    Start({Desk(), Letter().Menu({{"&Date", {{1, "&Print"}}}}).Add(Label(200, "&Day").At(10, 40, 50, 20))});
    // D belongs to both the menu and the label. The P is arranged before Alt+D is pressed, because
    // it has to arrive while the menu is open.
    Screen().Click(Window(kText)).Later([] { Screen().Key('P'); }).Key('D', {VK_MENU});
    EXPECT_EQ(Hear(COM_MenuItemSelected).numbers, std::vector<int64_t>{1});
}

TEST_F(Keyboard, LeavesHiddenAndLockedFieldsAfterSendingTheirText)
{
    // The three looks below each depart from this one: without visible, without enabled, or with
    // read-only added. With the field and its panel as targets that makes six runs.
    constexpr sample::Look<Element> kShown = Element::kVisible | Element::kEnabled;
    for (const int32_t id : {kStreet, kPanel}) {
        for (const auto look : {sample::Look<Element>(Element::kEnabled), sample::Look<Element>(Element::kVisible),
                                kShown | Element::kReadOnly}) {
            Start({Desk()});
            Screen().Click(Window(kStreet)).Type(u"Elm");
            Say(Update(kDesk).Attributes(id, look));
            // The text was typed before the change came, so it must still be sent although the
            // field can no longer be edited.
            EXPECT_EQ(Hear(COM_UpdateElement).GetText(), "Elm") << id << ' ' << look.attributes;
            EXPECT_EQ(Typed(), -1) << id << ' ' << look.attributes;
            // Although the field is hidden or locked, Tab goes on from its place in the order and
            // not from the start of the form, where it would find kName.
            Screen().Key(VK_TAB);
            EXPECT_EQ(Typed(), kTown);
            Screen().Key(VK_TAB, {VK_SHIFT});
            // A read-only field still takes the focus on the way back, so the letter changes
            // nothing and the result is -1. A hidden or disabled one is passed over, and kName is
            // next.
            EXPECT_EQ(Typed(), look.attributes & Element::kReadOnly.attributes ? -1 : kName);
            Say(Update(kDesk).Attributes(id, kShown));
        }
    }
}

TEST_F(Keyboard, SendsTheTextBeforeAMenuCommand)
{
    Start({Form(kDesk, "Desk"), Form(kLetter, "Letter")
                                    .Size(200, 100)
                                    .Menu({{"&Date", {{1, "&Print"}}}})
                                    .Add(MaskEdit(kText).At(10, 10, 100, 20).Reports(MaskEdit::kLeaving))});
    // Opening a menu does not take the user to another field, yet the text has to be sent, since
    // the server may need it to carry out the command.
    Screen().Click(Window(kText)).Type(u"Ann").Later([] { Screen().Key('P'); }).Key('D', {VK_MENU});
    EXPECT_EQ(Hear(COM_UpdateElement).GetText(), "Ann");
    EXPECT_TRUE(Hear(COM_MenuItemSelected).IsMenuItem(1));
}

TEST_F(Keyboard, AnUnderlinedLetterPressesTheButtonBesideTheField)
{
    enum : int32_t { kHere = 200, kThere = 210 };
    Form form(kDesk, "Desk");
    // Three buttons share the letter S, two in panels and one in the form. The one in the same
    // panel as the focused field must win: from field 201 it is button 202, from 211 it is 212.
    for (const int32_t id : {kHere, kThere})
        form.Add(Panel(id).At(10, id - 190, 300, 40))
            .Add(MaskEdit(id + 1).In(id).At(0, 0, 100, 20))
            .Add(PushButton(id + 2, "&Send").In(id).At(120, 0, 80, 24));
    form.Add(PushButton(220, "&Send").At(10, 200, 80, 24));
    for (const int32_t id : {kHere, kThere}) {
        Start({form});
        Find(id + 1)->SetFocus(false);
        Screen().Key('S', {VK_MENU});
        EXPECT_EQ(Hear(COM_PB_Clicked).element, id + 2);
    }
}

TEST_F(Keyboard, ArrowsLeadThroughRadioButtons)
{
    constexpr int32_t kFirst = 201;
    Form form(kDesk, "Desk");
    for (int32_t i = 0; i < 3; ++i)
        form.Add(sample::RadioButton(kFirst + i, "Tea", i == 0).At(10, 10 + 30 * i, 80, 24));
    Start({form});
    Find(kFirst)->SetFocus(false);
    Screen().Run();
    // From button 0 the keys lead to 1, 2, 1 and 0. Then Up goes round from the first to the last,
    // and Down from the last to the first.
    for (const auto& [key, button] :
         {std::pair{VK_DOWN, 1}, {VK_RIGHT, 2}, {VK_UP, 1}, {VK_LEFT, 0}, {VK_UP, 2}, {VK_DOWN, 0}}) {
        Screen().Key(key);
        EXPECT_EQ(platform::GetFocus(), Window(kFirst + button)) << key;
    }
}

// The user can still type into the pages of a read-only tab control. When it is hidden, the typed text must reach the
// server.
TEST_F(Keyboard, SendsTheTextBeforeLockedTabsAreHidden)
{
    enum : int32_t { kTabs = 200, kPage = 210, kOtherPage = 220 };
    // The control is locked by taking away "enabled" or by adding "read-only". It is then hidden
    // as a whole, or its page gives way to another, which makes four runs.
    constexpr sample::Look<Element> kLocked[] = {Element::kVisible,
                                                 Element::kVisible | Element::kEnabled | Element::kReadOnly};
    const sample::S_Change otherPage = sample::TabControl::Page(kOtherPage);
    const Update hidings[] = {Update(kDesk).Attributes(kTabs, Element::kEnabled), Update(kDesk).Set(kTabs, otherPage)};
    for (const auto locked : kLocked) {
        for (const Update& hiding : hidings) {
            Start({Form(kDesk, "Desk")
                       .Add(sample::TabControl(kTabs, kPage).At(10, 10, 330, 180))
                       .Add(sample::TabPage(kPage, "Address").In(kTabs))
                       .Add(sample::TabPage(kOtherPage, "Notes").In(kTabs))
                       .Add(MaskEdit(kName).In(kPage).At(10, 10, 100, 20))});
            // The click comes before the lock, so the field already has the keyboard when the
            // control is locked. It does not report on leaving, so the text has to be sent because
            // of the hiding.
            Screen().Click(Window(kName));
            Say(Update(kDesk).Attributes(kTabs, locked));
            Screen().Type(u"Ann");
            Say(hiding);
            EXPECT_EQ(Hear(COM_UpdateElement).GetText(), "Ann") << locked.attributes;
        }
    }
}

TEST_F(Keyboard, SendsTheTextBeforeTheFieldIsLockedWithItsPanel)
{
    constexpr sample::Look<MaskEdit> kOwnReadOnly{.style = 0x4};
    constexpr uint32_t kStyles = 0x20;
    Start({Form(kDesk, "Desk")
               .Add(Panel(kPanel).At(10, 40, 300, 60).ReadOnly())
               .Add(MaskEdit(kStreet).In(kPanel).At(0, 0, 100, 20).With(kOwnReadOnly))});
    Screen().Click(Window(kStreet)).Type(u"Elm");
    // The field can be typed into although its panel is read-only, thanks to the style it was
    // given at the start. The zeros take that style away, so the lock of the panel applies to it
    // too.
    Say(Update(kDesk).Set(kStreet, {kStyles, [](C_Buffer& buffer) { sample::WriteInt32s(buffer, {0, 0}); }}));
    EXPECT_EQ(Hear(COM_UpdateElement).GetText(), "Elm");
}

TEST_F(Keyboard, SendsTheTextBeforeTheFieldMovesIntoALockedPanel)
{
    Start({Desk()});
    // The panel is locked while the field is still outside it. Only the move passes the lock on to
    // the field, so nothing else announces that its text must be sent.
    Say(Update(kDesk).Attributes(kPanel, Element::kVisible | Element::kEnabled | Element::kReadOnly));
    Screen().Click(Window(kName)).Type(u"Ann");
    Say(Update(kDesk).MoveInto(kName, kPanel));
    EXPECT_EQ(Hear(COM_UpdateElement).GetText(), "Ann");
}

// The mouse may already be over another field of the question when the click is handled.
TEST_F(Keyboard, StaysInAQuestionWhenADisabledFormIsClicked)
{
    Start({Desk(), Letter(), Question()});
    MoveWindow(platform::GetAncestor(Window(kText), platform::GA_ROOT), 0, 0, 200, 100,
               true); // each window covers the other one
    Screen().Click(Window(kAnswer));
    const auto centre = [&](int32_t id) {
        RECT rect{};
        GetWindowRect(Window(id), &rect);
        return POINT{(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
    };
    // The four inputs are put in one after the other before Run handles them. With a usual click,
    // the press would be handled while the mouse is still over the letter.
    DisplayInput().OnMouseMove(centre(kText));
    DisplayInput().OnMouseButton(MouseButton::Left, true, centre(kText));
    DisplayInput().OnMouseMove(centre(kAnswer));
    DisplayInput().OnMouseButton(MouseButton::Left, false, centre(kAnswer));
    Screen().Run();
    EXPECT_EQ(Typed(), kAnswer);
}

TEST_F(Keyboard, TextTypedDuringAWaitStaysInItsField)
{
    // The handler runs while the client waits for its answer, hence on another thread.
    std::atomic<bool> hasThought = false;
    Start({Desk()}, [&](const sample::S_Event& event, Commands&) {
        // The keys below may cause further updates. The exchange lets only the first one through,
        // so they are not typed again.
        if (event.code != COM_UpdateElement || hasThought.exchange(true))
            return;
        for (const auto& [key, text] : {std::pair{int{'C'}, u"c"}, {int{'D'}, u"d"}, {VK_TAB, u""}, {int{'E'}, u"e"}}) {
            DisplayInput().OnKey(key, true, text, false);
            DisplayInput().OnKey(key, false, {}, false);
            // The clock of the test moves on by 100 ms for each key, while the real pause gives
            // the client time to take it in.
            mStage.Clock().Advance(100);
            std::this_thread::sleep_for(std::chrono::milliseconds(50));
        }
    });
    // The click on kTown makes kName send "ab", and the handler types during that wait. C and D go
    // to kTown. Tab leads from this last field round to kName and selects its text, so E replaces
    // "ab".
    Screen().Click(Window(kName)).Type(u"ab").Click(Window(kTown)).Run();
    EXPECT_EQ(Text(kTown), "cd");
    EXPECT_EQ(Text(kName), "e") << "by way of the Tab key";
}

// The letter is released while the server handles what was typed before, and that takes too long for further input.
TEST_F(Keyboard, AHotkeyPressesItsButtonDuringALongWait)
{
    Start({Desk().Add(PushButton(kSend, "&Send").At(10, 150, 80, 24))},
          [this](const sample::S_Event& event, Commands&) {
              if (!event.IsValueOf(kName))
                  return;
              // The letter goes up before Alt, as when a user lets go of a hotkey.
              for (const int key : {int{'S'}, VK_MENU})
                  DisplayInput().OnKey(key, false, {}, false);
              // Ten steps make a second on the clock of the test but about 200 ms in reality, so
              // the wait counts as long without slowing the test.
              for (int i = 0; i < 10; ++i) {
                  mStage.Clock().Advance(100);
                  std::this_thread::sleep_for(std::chrono::milliseconds(20));
              }
          });
    Screen().Click(Window(kName)).Type(u"ab");
    // The keys are only pressed here; the handler releases them. Pressing Alt+S makes kName send
    // its text, which is what starts the handler.
    DisplayInput().OnKey(VK_MENU, true, {}, false);
    DisplayInput().OnKey('S', true, u"s", false);
    Screen().Run();
    int clicks = 0;
    // All events are read until none comes for 500 ms, which gives the code -1. Stopping at the
    // first click would miss a button that is pressed twice.
    for (sample::S_Event event; (event = mServer->NextEvent(500)).code != -1;)
        clicks += event.IsClick(kSend);
    EXPECT_EQ(clicks, 1);
}

TEST_F(Keyboard, StaysInTheFormWhenTheFocusedElementIsRemoved)
{
    // The element goes away itself or together with the panel around it. In both cases the window
    // that had the focus no longer exists.
    for (const int32_t gone : {kStreet, kPanel}) {
        Start({Desk()});
        Screen().Click(Window(kStreet));
        Say(Update(kDesk).Remove(gone));
        EXPECT_TRUE(IsWindow(GetFocus()));
        // Which field comes next is left open. It matters that Tab still finds one, so the form
        // must have kept the keyboard.
        Screen().Key(VK_TAB);
        EXPECT_NE(Typed(), -1) << gone;
    }
}

TEST_F(Keyboard, MovesToTheFormThatReplacesAnother)
{
    Start({Desk()});
    Screen().Click(Window(kName));
    // The old form closes before the new one is shown, so in between there is no form that could
    // keep the keyboard.
    Say(Commands().CloseForm(kDesk).Show(Form(600, "Next").Add(MaskEdit(kTown).At(10, 10, 100, 20))));
    EXPECT_EQ(Typed(), kTown);
}

TEST_F(Keyboard, IsWhereTheServerHasPutItBehindADialog)
{
    Start({Desk()});
    Screen().Click(Window(kName));
    // The question takes the keyboard at once, so the wish for kTown must be remembered. After the
    // question closes it counts more than kName, where the user was before.
    Say(Commands().Change(Update(kDesk).Focus(kTown)).Show(Question()));
    EXPECT_EQ(Typed(), kAnswer);
    Say(Commands().CloseForm(kQuestion));
    EXPECT_EQ(Typed(), kTown);
}

// The form of a login closes in the exchange that shows the next one, whose pages come up only at its end.
TEST_F(Keyboard, GoesToTheFieldOfANewPageWhenALoginCloses)
{
    enum : int32_t { kTabs = 200, kPage = 210, kOtherPage = 220 };
    const struct
    {
        // With -1 no page is named, and the field of the first one must still be reached. In the
        // last case kStreet lies on a page that is not shown: the letter must not land there, nor
        // in kTown, which is visible.
        int32_t page, field, typed;
    } cases[] = {{-1, kName, kName}, {kOtherPage, kStreet, kStreet}, {kPage, kStreet, -1}};
    for (const auto& [page, field, typed] : cases) {
        Start({Question()});
        Say(Commands()
                .Show(Form(kDesk, "Desk")
                          .Add(sample::TabControl(kTabs, page).At(10, 10, 330, 180))
                          .Add(sample::TabPage(kPage, "Address").In(kTabs))
                          .Add(sample::TabPage(kOtherPage, "Notes").In(kTabs))
                          .Add(MaskEdit(kName).In(kPage).At(10, 10, 100, 20))
                          .Add(MaskEdit(kStreet).In(kOtherPage).At(10, 10, 100, 20))
                          .Add(MaskEdit(kTown).At(10, 200, 100, 20)))
                .Change(Update(kDesk).Focus(field))
                .CloseForm(kQuestion));
        EXPECT_EQ(Typed(), typed) << page;
    }
}

// The server has put it into a page that is not shown, of a form to which the user comes later.
TEST_F(Keyboard, GoesToAFieldThatTheUserSees)
{
    enum : int32_t { kTabs = 200, kPage = 210, kOtherPage = 220 };
    Start({Form(kDesk, "Desk")
               .Add(sample::TabControl(kTabs, kPage).At(10, 30, 330, 100))
               .Add(sample::TabPage(kPage, "Address").In(kTabs))
               .Add(sample::TabPage(kOtherPage, "Notes").In(kTabs))
               .Add(MaskEdit(kStreet).In(kOtherPage).At(10, 10, 100, 20))
               .Add(MaskEdit(kTown).At(10, 200, 100, 20)),
           Letter()});
    // The desk is left with kStreet as its field, on a hidden page, while the user goes to the
    // letter.
    Say(Commands().Change(Update(kDesk).Focus(kStreet)).Change(Update(kLetter).Focus(kText)));
    EXPECT_EQ(Typed(), kText);
    CRect desk;
    GetWindowRect(GetAncestor(Window(kTown), GA_ROOT), &desk);
    // The point is 30 to the right and 10 below the corner of the window, on its title and not on
    // an element. The form must therefore choose the field itself, and takes kTown because kStreet
    // cannot be seen.
    Screen().Click(POINT{desk.left + 30, desk.top + 10});
    EXPECT_EQ(Typed(), kTown);
}

TEST_F(Keyboard, ComesBackWhenTheLowerOfTwoQuestionsClosesFirst)
{
    // The letter is shown last and lies above the question. When the question closes, the letter
    // must stay usable, and when the letter closes in turn, the way back must lead past the closed
    // question to the desk.
    Start({Desk(), Question(), Letter().Modal()});
    for (const auto& [closed, field] : {std::pair{kQuestion, kText}, {kLetter, kName}}) {
        Say(Commands().CloseForm(closed));
        EXPECT_EQ(Typed(), field);
    }
}

TEST_F(Keyboard, ReturnsToTheFormInWhichTheUserWas)
{
    constexpr int32_t kClock = 600;
    Start({Desk(), Letter(), Form(kClock, "Clock").Size(200, 100)});
    // The clock lies above the others although the user is not in it. Going back to whichever
    // window is on top would therefore lead to the wrong form.
    dynamic_cast<C_Fe_Maske&>(*mRun->Controller().FindForm(kClock)).ExecuteWindowOperation(kAlwaysOnTop);
    for (const int32_t field : {kText, kName}) {
        SetForegroundWindow(GetAncestor(Window(field), GA_ROOT)); // as from the list of windows
        Screen().Run();
        Say(Commands().Show(Question()));
        Say(Commands().CloseForm(kQuestion));
        EXPECT_EQ(Typed(), field);
    }
}

TEST_F(Keyboard, GoesToTheNewFormBehindAQuestion)
{
    // The question is once a form of the server and once a message box. The note comes in the same
    // exchange, so it is where the user should go on afterwards.
    for (const bool isBox : {false, true}) {
        Start({Desk(), Letter()});
        Screen().Click(Window(kName)).Wait(1000); // so that both come unasked
        Commands commands;
        commands.Show(Form(600, "Note").Size(200, 100).Add(MaskEdit(kNumber).At(10, 10, 100, 20)));
        Say(isBox ? commands.Message(1, "Question", "Now?", sample::MessageKind::YesNo) : commands.Show(Question()));
        Screen().Wait(400); // he reads it
        if (isBox)
            Screen().Click("Yes");
        else
            Say(Commands().CloseForm(kQuestion));
        // Typed does not look at kNumber, so the focus is compared directly.
        EXPECT_EQ(FindElementAround(GetFocus()), Find(kNumber)) << isBox;
        Say(Commands().CloseForm(600));
        // When the note has gone, the keyboard returns to the desk, where the user was, and not to
        // the letter, which was opened later.
        EXPECT_EQ(Typed(), kName) << isBox;
    }
}

TEST_F(Keyboard, GoesToNoFormThatCameUnaskedBehindADialog)
{
    Start({Desk(), Letter()});
    Screen().Click(Window(kName));
    Say(Commands().Show(Question()));
    // Here the note comes in an exchange of its own while the question is open. Unlike a form that
    // comes together with the question, it must not take the keyboard when that closes.
    Say(Commands().Show(Form(600, "Note").Size(200, 100).Add(MaskEdit(kNumber).At(10, 10, 100, 20))));
    Say(Commands().CloseForm(kQuestion));
    EXPECT_EQ(Typed(), kName);
}

TEST_F(Keyboard, IsInTheFormToWhichTheUserGoesDuringALongWait)
{
    // The handler needs the window before it exists, so it holds a reference. The value is set
    // after Start and before the typing that makes the handler use it.
    HWND letter = 0;
    for (const bool opensForm : {false, true}) {
        Start({Desk(), Letter()}, [&](const sample::S_Event& event, Commands& commands) {
            if (!event.IsValueOf(kName))
                return;
            mStage.Clock().Advance(1000);
            // This reports the change of window as the display would, in the middle of the wait.
            DisplayInput().OnFocusChanged(letter);
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
            if (opensForm)
                commands.Show(Question());
        });
        letter = GetAncestor(Window(kText), GA_ROOT);
        // Tab alone would lead to kStreet. The user's change to the letter comes later and must
        // win, also when the answer opens a question in between.
        Screen().Click(Window(kName)).Type(u"a").Key(VK_TAB).Wait(1000);
        if (opensForm)
            Say(Commands().CloseForm(kQuestion));
        EXPECT_EQ(Typed(), kText) << opensForm;
    }
}

// If each event makes the server show another form, the client's stack must not grow with every form.
TEST_F(Keyboard, ManyFormsInARowDoNotGrowTheStack)
{
    constexpr int32_t kLast = 10000;
    // It is static so that the lambda below can reach it without a capture. The start values are
    // set apart from the declaration, since a static variable is initialised only once.
    static std::pair<uintptr_t, uintptr_t> stack;
    stack = {UINTPTR_MAX, 0};
    const auto former = std::exchange(g_OnTextFocus, [] {
        // The address of the frame shows how deep the stack is. The distance between the lowest
        // and the highest one is how much it has varied.
        const auto here = reinterpret_cast<uintptr_t>(__builtin_frame_address(0));
        stack = {std::min(stack.first, here), std::max(stack.second, here)};
    });
    const auto form = [](int32_t id) { return Form(id, "Next").Add(MaskEdit(id + 5).At(10, 10, 100, 20)); };
    Start({form(kDesk)}, [&](const sample::S_Event& event, Commands& commands) {
        // Each form answers its focus event with the next: 100, 200 and so on up to 10000, which
        // makes 100 forms.
        if (event.code == COM_SetFocus && event.form < kLast)
            commands.CloseForm(event.form).Show(form(event.form + kDesk));
    });
    Screen().Wait(100);
    g_OnTextFocus = former;
    EXPECT_TRUE(mRun->Controller().FindForm(kLast));
    // Spread over 100 forms, the limit leaves 2,000 bytes for each, too little for handling one
    // form inside the other.
    EXPECT_LT(stack.second - stack.first, 200'000u);
}

TEST_F(Keyboard, OnTheScreenIsWantedWhereTheUserCanType)
{
    static int wanted;
    const auto former = std::exchange(g_OnTextFocus, [] { ++wanted; });
    Start({Form(kDesk, "Order")
               .Add(PushButton(kName, "Save").At(10, 10, 100, 20))
               .Add(MaskEdit(kName + 1).At(10, 40, 100, 20))
               .Add(MaskEdit(kName + 2).At(10, 70, 100, 20).ReadOnly())
               .Add(MaskEdit(kName + 3).At(10, 100, 100, 20))});
    std::vector<int> counts;
    for (int i = 0; i < 4; ++i) {
        // Set back before each click, so that each count belongs to one element. The fields must
        // give exactly one call, the button and the read-only field none.
        wanted = 0;
        Screen().Click(Window(kName + i));
        counts.push_back(wanted);
    }
    g_OnTextFocus = former;
    EXPECT_EQ(counts, (std::vector{0, 1, 0, 1}));
}

TEST_F(Keyboard, ReturnsWithTheWindowThatTheUserRestores)
{
    Start({Desk(), Letter(), Form(600, "Note").Size(200, 100).Add(MaskEdit(kAnswer).At(10, 10, 100, 20))});
    const HWND letter = Screen().Find(u"Letter"), note = Screen().Find(u"Note");
    // The system command stands for the user minimising the window, and takes the letter along.
    SendMessage(note, WM_SYSCOMMAND, SC_MINIMIZE, 0);
    Screen().Run();
    EXPECT_TRUE(IsIconic(letter)) << "they go together";
    // Either window brings back both, but the keyboard goes to the one that was restored, not to
    // the one that was minimised.
    for (const auto& [window, field] : {std::pair{letter, kText}, {note, kAnswer}}) {
        SendMessage(note, WM_SYSCOMMAND, SC_MINIMIZE, 0);
        ShowWindow(window, SW_RESTORE);
        Screen().Run();
        EXPECT_EQ(Typed(), field);
        EXPECT_FALSE(IsIconic(letter) || IsIconic(note));
    }
}

TEST_F(Keyboard, ReturnsToNoFormThatWasMinimisedBefore)
{
    Start({Desk(), Letter(), Form(600, "Note").Size(200, 100).Add(MaskEdit(kAnswer).At(10, 10, 100, 20))});
    const HWND letter = Screen().Find(u"Letter"), note = Screen().Find(u"Note");
    SetActiveWindow(letter);
    // This minimises the note alone, without the system command that takes the others along. The
    // letter stays open, as the check below makes sure.
    ShowWindow(note, SW_SHOWMINNOACTIVE);
    Screen().Run();
    ASSERT_TRUE(IsIconic(note) && !IsIconic(letter));
    SendMessage(letter, WM_SYSCOMMAND, SC_MINIMIZE, 0);
    Screen().Run();
    EXPECT_TRUE(IsIconic(letter));
    // Only the windows that went down together with the letter may come back with it. The note was
    // down before and stays there.
    ShowWindow(letter, SW_RESTORE);
    Screen().Run();
    EXPECT_FALSE(IsIconic(letter));
    EXPECT_TRUE(IsIconic(note));
}

TEST_F(Keyboard, GoesToANewFormWhileTheOthersAreMinimised)
{
    Start({Desk(), Letter(), Form(600, "Note").Size(200, 100), Form(700, "Tools").With(Form::kNeverSeen)});
    const HWND letter = Screen().Find(u"Letter"), note = Screen().Find(u"Note");
    SendMessage(note, WM_SYSCOMMAND, SC_MINIMIZE, 0);
    Screen().Run();
    EXPECT_TRUE(IsIconic(letter) && IsIconic(note));
    // The form that is never seen must be left out when the others are minimised.
    EXPECT_FALSE(mRun->Controller().FindForm(700)->GetFormWindow()->IsIconic()) << "it would show as a small bar";
    SetActiveWindow(letter); // without other windows, a minimised one may keep the keyboard
    Say(Commands().Show(Form(kQuestion, "Question").Size(200, 100).Add(MaskEdit(kAnswer).At(10, 10, 100, 20))));
    EXPECT_FALSE(IsIconic(Screen().Find(u"Question")));
    EXPECT_EQ(Typed(), kAnswer);
    // The new form is shown alone and does not bring the others back.
    EXPECT_TRUE(IsIconic(letter) && IsIconic(note));
}

// A window manager may give the keyboard to the next window before it says that this one was minimised, or afterwards.
TEST_F(Keyboard, AllFormsGoWithTheOneThatTheManagerMinimises)
{
    Start({Desk(), Letter(), Form(600, "Note").Size(200, 100).Add(MaskEdit(kAnswer).At(10, 10, 100, 20))});
    const HWND letter = Screen().Find(u"Letter"), note = Screen().Find(u"Note");
    const auto giveFocus = [&] {
        platform::DisplayInput().OnFocusChanged(letter);
        Screen().Run();
    };
    for (const bool isFocusFirst : {false, true}) {
        if (isFocusFirst)
            giveFocus();
        // This is the report of the window manager, not a command of the client. The client has to
        // recognise from it that the other forms should follow, whether the focus moved before or
        // after.
        platform::DisplayInput().OnStateChanged(note, platform::ShownState::Normal, platform::ShownState::Minimised);
        Screen().Run();
        if (!isFocusFirst)
            giveFocus();
        EXPECT_TRUE(IsIconic(letter) && IsIconic(note)) << isFocusFirst;
        ShowWindow(note, SW_RESTORE);
        Screen().Run();
        EXPECT_FALSE(IsIconic(letter) || IsIconic(note)) << isFocusFirst;
        EXPECT_EQ(Typed(), kAnswer);
    }
    giveFocus();
    // The same two reports as before, but 2000 ms apart. The change of focus then counts as the
    // user's own, and minimising the note no longer takes the letter along.
    Screen().Wait(2000);
    platform::DisplayInput().OnStateChanged(note, platform::ShownState::Normal, platform::ShownState::Minimised);
    Screen().Run();
    EXPECT_FALSE(IsIconic(letter)) << "the user has left the other form before";
}

TEST_F(Keyboard, ReturnsToTheTextAfterAClickOnAnArrow)
{
    Start({Desk(), Letter().Add(SpinControl(kNumber, 0, 9, 1).At(10, 50, 100, 20))});
    EXPECT_EQ(Typed(), kText);
    Screen().Click(Window(kName));
    EXPECT_EQ(Typed(), kName);
    RECT number{};
    GetWindowRect(Window(kNumber), &number);
    // The user is on the desk, and the click leads to the letter by way of an arrow. The letter
    // typed next must go to kText, where he last was in that form, and not into the number.
    Screen().Click(POINT{number.right - 5, number.top + 5}, VK_RBUTTON); // the click is on an arrow of the spin control
    EXPECT_EQ(Typed(), kText);
}

// He need not wait until the dialog has gone.
TEST_F(Keyboard, GoesOnInTheFormBehindADialog)
{
    Start({Desk(), Question().Shortcut(sample::Key::Enter)}, [](const sample::S_Event& event, Commands& commands) {
        if (!event.IsShortcut(sample::Key::Enter))
            return;
        // The keys arrive while the dialog is still open, before the answer that closes it. They
        // must be kept for the form behind: Tab leads from kName to kStreet, and B goes there.
        for (const auto& [key, text] : {std::pair{VK_TAB, u"\t"}, {int{'B'}, u"b"}}) {
            DisplayInput().OnKey(key, true, text, false);
            DisplayInput().OnKey(key, false, {}, false);
        }
        commands.CloseForm(kQuestion);
    });
    Screen().Type(u"tea").Key(VK_RETURN).Wait(100);
    EXPECT_EQ(Text(kStreet), "b");
}

TEST_F(Keyboard, MovesToTheModalQuestion)
{
    for (const bool byMouse : {false, true}) {
        Start({Desk(), Letter(), Question()});
        const HWND question = Screen().Find(u"Question"), letter = Screen().Find(u"Letter");
        // The question is out of sight but still modal. Going to another form, by a click or by
        // restoring a window, must bring it back instead of leaving the user at a form that takes
        // no input.
        SendMessage(question, WM_SYSCOMMAND, SC_MINIMIZE, 0);
        Screen().Run();
        EXPECT_TRUE(IsIconic(question));
        if (byMouse)
            Screen().Click(Window(kName));
        else
            ShowWindow(letter, SW_RESTORE);
        Screen().Run();
        EXPECT_FALSE(IsIconic(question));
        EXPECT_EQ(Typed(), kAnswer);
    }
}

} // namespace keyboard_test
