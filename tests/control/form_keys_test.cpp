// Keys that are a shortcut and also have another meaning.

#include "tests/client_run.h"

#include "sample/elements/combo_box.h"
#include "sample/elements/sub_form_combo.h"
#include "sample/elements/tab_control.h"
#include "sample/elements/tab_page.h"

#include <gtest/gtest.h>

using namespace client;
using namespace sample;

namespace form_keys_test {

enum Id : int32_t { kForm = 100, kField = 201, kNext, kClosedView = 210, kSubForm, kFirst, kLast, kPage = 220 };

class FormKeys : public testing::Test
{
protected:
    void Show(const Form& form)
    {
        mServer.emplace(Commands().Show(form));
        mRun.emplace(*mServer);
    }
    HWND Window(int32_t id) { return mRun->WindowOf(id); }
    // Waits for the next event with one of the two codes, and returns its code.
    int32_t NextOf(int32_t code, int32_t other)
    {
        S_Event event;
        // Events with other codes are dropped, so a later call cannot find them. -1 means that no
        // wanted event came before the wait ran out; a test that waits for one code passes -1 as
        // the other.
        do
            event = mServer->NextEvent(1000);
        while (event.code != code && event.code != other && event.code != -1);
        return event.code;
    }

    // Members are destroyed in reverse order: the client before the server that it was made with,
    // and both before the stage.
    TestStage mStage;
    std::optional<Server> mServer;
    std::optional<ClientRun> mRun;
};

TEST_F(FormKeys, EnterInAnOpenListOnlyChooses)
{
    Show(Form(kForm, "Order")
             .Add(TextCombo(kField, {"Apple", "Pear"}, "Apple").At(10, 10, 120, 21).Shortcut(sample::Key::Enter)));
    SetFocus(Window(kField));
    Screen().Key(VK_F4).Key(VK_DOWN).Key(VK_RETURN);
    EXPECT_EQ(NextOf(COM_SelectTrigger, COM_DoShortcut), COM_SelectTrigger);
    // An open list holds the mouse, so no capture means that it has closed.
    EXPECT_FALSE(GetCapture());
    EXPECT_EQ(NextOf(COM_SelectTrigger, COM_DoShortcut), -1);
    Screen().Key(VK_RETURN);
    EXPECT_EQ(NextOf(COM_SelectTrigger, COM_DoShortcut), COM_DoShortcut);
}

TEST_F(FormKeys, TabGoesRoundInWhatHasDroppedDown)
{
    Show(Form(kForm, "Order")
             .Add(SubFormCombo(kField, 200, 100).At(10, 10, 120, 22))
             .Add(sample::Panel(kClosedView).In(kField).At(0, 0, 100, 20))
             .Add(sample::Panel(kSubForm).In(kField).At(0, 0, 200, 100))
             .Add(MaskEdit(kFirst).In(kSubForm).At(10, 10, 100, 20))
             .Add(sample::Panel(kPage).In(kSubForm).At(0, 40, 200, 40))
             .Add(MaskEdit(kLast).In(kPage).At(10, 10, 100, 20))
             .Add(MaskEdit(kNext).At(10, 200, 100, 20)));
    SetFocus(Window(kField));
    Screen().Key(VK_F4).Wait(200);
    ASSERT_EQ(GetFocus(), Window(kFirst));
    // kNext lies outside the form that has dropped down, so Tab must go from kLast back to kFirst
    // and not there. kLast stands in a panel within that form and still belongs to the round.
    for (const int32_t next : {kLast, kFirst, kLast}) {
        Screen().Key(VK_TAB);
        EXPECT_EQ(GetFocus(), Window(next)) << next;
    }
    Screen().Key(VK_TAB, {VK_SHIFT}).Key(VK_TAB, {VK_SHIFT});
    EXPECT_EQ(GetFocus(), Window(kLast));
    // Takes away the field together with its open form and the element that has the focus. Tab
    // must then find the one field that remains.
    mRun->Take(Update(kForm).Remove(kField));
    Screen().Key(VK_TAB);
    EXPECT_EQ(GetFocus(), Window(kNext)) << "the field was removed while its form was open";
}

TEST_F(FormKeys, TheKeyThatDropsAFormDownIsNoShortcutInIt)
{
    Show(Form(kForm, "Order")
             .Add(SubFormCombo(kField, 200, 100).At(10, 10, 120, 22))
             .Add(sample::Panel(kClosedView).In(kField).At(0, 0, 100, 20))
             .Add(sample::Panel(kSubForm).In(kField).At(0, 0, 200, 100))
             .Add(MaskEdit(kFirst).In(kSubForm).At(10, 10, 100, 20).Shortcut(sample::Key::Down)));
    SetFocus(Window(kField));
    // One press opens the form and puts the focus into kFirst, whose shortcut is the same key.
    // That press must be used up by the opening; the next one is the shortcut.
    Screen().Key(VK_DOWN);
    EXPECT_EQ(GetFocus(), Window(kFirst));
    EXPECT_EQ(NextOf(COM_DoShortcut, -1), -1);
    Screen().Key(VK_DOWN);
    EXPECT_EQ(NextOf(COM_DoShortcut, -1), COM_DoShortcut);
}

TEST_F(FormKeys, AShortcutForAllLettersLeavesEditingKeysToTheField)
{
    constexpr auto kAnyCharacter = sample::Key(0xFFFD);
    Show(Form(kForm, "Order").Add(MaskEdit(kField, "Tea").At(10, 10, 120, 21).Shortcut(kAnyCharacter)));
    SetFocus(Window(kField));
    // Selects everything, copies "Tea" and deletes it. The copy is what the paste below brings
    // back.
    Screen().Key('A', {VK_CONTROL}).Key('C', {VK_CONTROL}).Key(VK_DELETE);
    EXPECT_EQ(NextOf(COM_DoShortcut, -1), -1);
    EXPECT_EQ(WindowText(Window(kField)), u"");
    Screen().Key('V', {VK_CONTROL});
    EXPECT_EQ(WindowText(Window(kField)), u"Tea");
    // A plain letter does both: it triggers the shortcut and still reaches the field.
    Screen().Type(u"s");
    EXPECT_EQ(NextOf(COM_DoShortcut, -1), COM_DoShortcut);
    EXPECT_EQ(WindowText(Window(kField)), u"Teas");
}

TEST_F(FormKeys, AShortcutGoesBeforeTheUnderlinedLetterOfAButton)
{
    Show(Form(kForm, "Order")
             .Add(MaskEdit(kField).At(10, 10, 120, 21).Shortcut(Alt + sample::Key::S))
             .Add(PushButton(kNext, "&Save").At(10, 40, 80, 24)));
    SetFocus(Window(kField));
    Screen().Key('S', {VK_MENU});
    EXPECT_EQ(NextOf(COM_DoShortcut, COM_PB_Clicked), COM_DoShortcut);
    EXPECT_EQ(NextOf(COM_DoShortcut, COM_PB_Clicked), -1);
}

TEST_F(FormKeys, TabsHaveTheShortcutsOfTheirPage)
{
    Show(Form(kForm, "Order")
             .Add(TabControl(kField, kPage).At(10, 10, 300, 100))
             .Add(TabPage(kPage, "Fruit").In(kField).Shortcut(sample::Key::F8))
             .Add(TabPage(kPage + 1, "Bread").In(kField)));
    SetFocus(Window(kField));
    Screen().Key(VK_F8);
    EXPECT_EQ(NextOf(COM_DoShortcut, -1), COM_DoShortcut);
    // Moves on to the second page, which has no shortcut of its own.
    Screen().Key(VK_RIGHT).Key(VK_F8);
    EXPECT_EQ(NextOf(COM_DoShortcut, -1), -1) << "of another page";
}

TEST_F(FormKeys, AltLeadsToTheMenuBarOfTheFormAlsoIfAnotherBarFollows)
{
    // The second bar is made without this attribute, so Alt must pass it over although it comes
    // later.
    constexpr sample::Look<MenuBar> kReachedWithAlt{0x2000};
    const auto bar = [](int32_t id, int32_t y) {
        return MenuBar(id).At(10, y, 200, 21).Menu({{"&File", {{1, "&Open"}}}});
    };
    constexpr int32_t kName = 300;
    Show(Form(kForm, "Order")
             .Add(bar(kField, 10))
             .Add(bar(kNext, 40).Without(kReachedWithAlt))
             .Add(MaskEdit(kName).At(10, 80, 120, 21)));
    SetFocus(Window(kName));
    // The conversion gives both values one type, which a list in a range-based loop needs.
    for (const int32_t id : {int32_t{kField}, kName}) { // pressed again, it leads back
        Screen().Key(VK_MENU);
        EXPECT_EQ(GetFocus(), Window(id));
    }
    // States the attributes anew without kReachedWithAlt. The bar stays visible and enabled, but
    // Alt must leave the focus where it is.
    mRun->Take(sample::Update(kForm).Attributes(kField, MenuBar::kVisible | MenuBar::kEnabled));
    Screen().Key(VK_MENU);
    EXPECT_EQ(GetFocus(), Window(kName)) << "the server does not want that any more";
}

TEST_F(FormKeys, EscapeThatTakesTheTextBackIsNoShortcutOfTheField)
{
    constexpr auto kAnyKey = sample::Key(0xFFFF);
    for (const auto key : {sample::Key::Escape, kAnyKey}) {
        Show(Form(kForm, "Order")
                 .Add(MaskEdit(kField, "Tea").At(10, 10, 120, 21).With(MaskEdit::kEscapeReverts).Shortcut(key)));
        SetFocus(Window(kField));
        // Escape needs a changed text, or there would be nothing to take back.
        Screen().Type(u"s");
        // With kAnyKey the letter itself may count as a shortcut. Its events are read away first,
        // so that what is found afterwards can come just from Escape.
        while (NextOf(COM_DoShortcut, -1) != -1) {
        }
        Screen().Key(VK_ESCAPE);
        EXPECT_EQ(NextOf(COM_DoShortcut, -1), -1) << static_cast<int>(key);
        // Show replaces the server before the client, so the old client has to go before the next
        // round begins.
        mRun.reset();
    }
}

} // namespace form_keys_test
