// A key does one thing: it either does something where the user is, or it is a shortcut of the form. None is lost.

#include "tests/client_run.h"

#include "sample/elements/calendar.h"
#include "sample/elements/combo_box.h"
#include "sample/elements/date_edit.h"
#include "sample/elements/graph.h"
#include "sample/elements/list_box.h"
#include "sample/elements/long_text.h"
#include "sample/elements/month_calendar.h"
#include "sample/elements/rich_text.h"
#include "sample/elements/spin_control.h"
#include "sample/elements/splitter.h"
#include "sample/elements/sub_form_combo.h"
#include "sample/elements/tab_control.h"
#include "sample/elements/tab_page.h"
#include "sample/elements/table.h"
#include "sample/elements/tree.h"
#include "sample/formats.h"

#include "editors/rich_text_editor.h"
#include "platform/controls/combo_box.h"
#include "platform/exchange/clipboard.h"

#include <gtest/gtest.h>

using namespace client;
using namespace sample;

namespace one_key_test {

// The tests also use kOther + 1 and kOther + 2 for pages and panels, so these numbers must stay
// free.
enum Id : int32_t { kForm = 100, kField = 201, kOther = 240, kPanel = 250 };
// The numbers under which the fixture registers the formats with the server; the fields refer to
// them.
constexpr int32_t kDate = 1, kNumber = 2, kEuro = 3; // formats

// The keys that are tried in each element. The name is what the lists of uses below refer to, so
// it must be one word, and the shortcut must be the same key as the one pressed.
const struct
{
    const char* name;
    int key;
    bool isWithCtrl;
    sample::Key shortcut;
} kKeys[] = {
    {"Enter", VK_RETURN, false, sample::Key::Enter},
    {"Escape", VK_ESCAPE, false, sample::Key::Escape},
    {"Backspace", VK_BACK, false, sample::Key::Backspace},
    {"Delete", VK_DELETE, false, sample::Key::Delete},
    {"Left", VK_LEFT, false, sample::Key::Left},
    {"Right", VK_RIGHT, false, sample::Key::Right},
    {"Up", VK_UP, false, sample::Key::Up},
    {"Down", VK_DOWN, false, sample::Key::Down},
    {"Copy", 'C', true, Ctrl + sample::Key::C},
    {"Paste", 'V', true, Ctrl + sample::Key::V},
    {"Cut", 'X', true, Ctrl + sample::Key::X},
    {"Undo", 'Z', true, Ctrl + sample::Key::Z},
    {"Letter", 'N', false, sample::Key::N},
    {"F5", VK_F5, false, sample::Key::F5},
};

// Every name is followed by a space, also the last one: the lists are joined as they are, and the
// test looks for the name with its space.
const std::string kEdits = "Backspace Delete Left Right Copy Paste Cut ";
const std::string kText = kEdits + "Up Down Enter Letter ";
const std::string kArrows = "Left Right Up Down ";
// Holds all names of kKeys. A key that is added there has to be added here too, or the cases with
// an open list or calendar expect it at the form.
const std::string kAll = kText + "Escape Undo F5 ";

// The elements with the keys they use themselves. The table copies the strings above when it is
// built, so these must be defined before it.
const struct
{
    const char* name;
    std::function<void(Form&)> add;
    std::vector<int> opens; // keys that the user presses first
    std::string uses;       // all others are for the form
} kCases[] = {
    {"text field", [](Form& form) { form.Add(MaskEdit(kField, "Tea").At(10, 10, 120, 21)); }, {}, kEdits + "Letter "},
    {"read-only field",
     [](Form& form) { form.Add(MaskEdit(kField, "Tea").At(10, 10, 120, 21).ReadOnly()); },
     {},
     kEdits},
    {"number", [](Form& form) { form.Add(NumberEdit(kField, 12, kNumber).At(10, 10, 120, 21)); }, {}, kEdits},
    {"amount", [](Form& form) { form.Add(CurrencyEdit(kField, 12, kEuro).At(10, 10, 120, 21)); }, {}, kEdits},
    {"date",
     [](Form& form) {
         form.Add(DateEdit(kField, C_DateTime(C_Date::FromYmd(2024, 3, 12)), kDate).At(10, 10, 120, 21));
     },
     {},
     kEdits + "Up Down Letter "},
    {"date with its calendar",
     [](Form& form) {
         // While the calendar is open, even F5 and Undo are kept from the form.
         form.Add(DateEdit(kField, C_DateTime(C_Date::FromYmd(2024, 3, 12)), kDate).At(10, 10, 120, 21));
     },
     {VK_F4},
     kAll},
    {"spin control", [](Form& form) { form.Add(SpinControl(kField, 0, 99, 12).At(10, 10, 120, 21)); }, {}, kEdits},
    {"combo box",
     [](Form& form) {
         // Up is missing from the list: "Apple" is the first entry, so there is nothing above it
         // to go to.
         form.Add(TextCombo(kField, {"Apple", "Pear"}, "Apple").At(10, 10, 120, 21));
     },
     {},
     kEdits + "Down Letter "},
    {"combo box without a field",
     [](Form& form) {
         // "Nut" is here because the key for "Letter" is N, which can choose an entry that begins
         // with it.
         form.Add(TextCombo(kField, {"Apple", "Nut"}, "Apple").With(TextCombo::kListOnly).At(10, 10, 120, 21));
     },
     {},
     kEdits + "Down Letter "},
    {"read-only combo box without a field",
     [](Form& form) {
         // Read-only takes away Down and the letter, while the editing keys still count as used.
         form.Add(
             TextCombo(kField, {"Apple", "Nut"}, "Apple").With(TextCombo::kListOnly).ReadOnly().At(10, 10, 120, 21));
     },
     {},
     kEdits},
    {"combo box with its list",
     [](Form& form) {
         form.Add(TextCombo(kField, {"Apple", "Pear"}, "Apple").At(10, 10, 120, 21));
     },
     {VK_F4},
     kAll},
    {"combo box with numbers",
     [](Form& form) {
         // N is no part of a number, so here the letter is left to the form.
         form.Add(NumberCombo(kField, {10, 20}, 10, kNumber).At(10, 10, 120, 21));
     },
     {},
     kEdits + "Down "},
    {"button", [](Form& form) { form.Add(PushButton(kField, "Cancel").At(10, 10, 120, 24)); }, {}, "Enter "},
    {"check box", [](Form& form) { form.Add(CheckBox(kField, "Paid").At(10, 10, 120, 21)); }, {}, ""},
    {"radio buttons",
     [](Form& form) {
         // The second button gives the arrows somewhere to go.
         form.Add(RadioButton(kField, "Tea", true).At(10, 10, 120, 21));
         form.Add(RadioButton(kOther, "Coffee").At(10, 40, 120, 21));
     },
     {},
     kArrows},
    {"list",
     [](Form& form) {
         form.Add(ListBox(kField, {"Tea", "Cocoa", "Milk"}, {1}).At(10, 10, 120, 70));
     },
     {},
     kArrows},
    {"read-only list that scrolls",
     [](Form& form) {
         // Fifty entries do not fit into a height of 70. Up and Down scroll although nothing can
         // be chosen, and Left and Right go to the form, unlike in the list above.
         form.Add(ListBox(kField, std::vector<std::string>(50, "Tea"), {1}).At(10, 10, 120, 70).ReadOnly());
     },
     {},
     "Up Down "},
    {"table",
     [](Form& form) {
         form.Add(Table(kField, 2).At(10, 10, 200, 90));
         form.Add(TextColumn(kOther, "Article", 90, {"Tea", "Cocoa"}).In(kField));
     },
     {VK_DOWN, VK_UP},
     kArrows},
    {"table with fields",
     [](Form& form) {
         // Differs from the case before in its column, whose cells can be edited; that is why the
         // letter is used here too.
         form.Add(Table(kField, 2).At(10, 10, 200, 90));
         form.Add(EditColumn(kOther, "Article", 90, {"Tea", "Cocoa"}).In(kField));
     },
     {VK_DOWN, VK_UP},
     kArrows + "Letter "},
    {"edited cell",
     [](Form& form) {
         // F2 opens the cell. From then on Enter and Escape belong to it, while Undo and F5 still
         // reach the form.
         form.Add(Table(kField, 2).At(10, 10, 200, 90));
         form.Add(EditColumn(kOther, "Article", 90, {"Tea", "Cocoa"}).In(kField));
     },
     {VK_DOWN, VK_F2},
     kText + "Escape "},
    {"emptied date in a cell",
     [](Form& form) {
         // Delete is pressed before the keys are tried, so Backspace and Delete find nothing to
         // remove and must still be kept from the form.
         const C_DateTime day(C_Date::FromYmd(2024, 3, 12));
         form.Add(Table(kField, 2).At(10, 10, 200, 90));
         form.Add(DateColumn(kOther, "Day", 90, {day, day}, kDate).In(kField));
     },
     {VK_DOWN, VK_F2, VK_DELETE},
     kText + "Escape "},
    {"tree",
     [](Form& form) {
         form.Add(Tree(kField).At(10, 10, 200, 90));
         form.Add(NodeColumn(kOther, "Folder", 160, {{1, "Letters", {{2, "March"}}}, {4, "Bills"}}).In(kField));
     },
     {VK_DOWN},
     kArrows},
    {"tabs",
     [](Form& form) {
         // Tabs lie side by side, so Up and Down are for the form.
         form.Add(TabControl(kField, kOther).At(10, 10, 200, 90));
         form.Add(TabPage(kOther, "Person").In(kField));
         form.Add(TabPage(kOther + 1, "Address").In(kField));
     },
     {},
     "Left Right "},
    {"days of a month",
     [](Form& form) { form.Add(MonthCalendar(kField, C_Date::FromYmd(2024, 3, 12)).At(10, 10, 176, 150)); },
     {},
     kArrows},
    {"appointments of a day",
     [](Form& form) {
         const C_Date day = C_Date::FromYmd(2024, 3, 12);
         form.Add(Calendar(kField, day, day, {}).At(10, 10, 200, 150));
     },
     {},
     kArrows},
    {"appointments of some weeks",
     [](Form& form) {
         // From Monday, 11 March, 34 days further is Sunday, 14 April: five whole weeks.
         const C_Date day = C_Date::FromYmd(2024, 3, 11);
         form.Add(Calendar(kField, day, day.PlusDays(34), {}).At(10, 10, 200, 150));
     },
     {},
     kArrows},
    {"graph", [](Form& form) { form.Add(Graph(kField, {{.id = 1, .text = "Order"}}).At(10, 10, 200, 90)); }, {}, ""},
    {"script", [](Form& form) { form.Add(LongText(kField, "if ready\n  ring", "if").At(10, 10, 200, 90)); }, {}, kText},
    {"long text",
     [](Form& form) { form.Add(LongText(kField, "Ring twice.\nThe bell is old.").At(10, 10, 200, 90)); },
     {},
     kText},
    {"letter",
     [](Form& form) { form.Add(RichText(kField, "{\\rtf1 Dear Anna,\\par thank you.\\par}").At(10, 10, 200, 90)); },
     {},
     kText},
};

// Runs one client against one server. Say brings commands to the client, and TakeShortcuts fetches
// what the server got in return, so a test presses keys between calls of these two.
class OneKey : public testing::Test
{
protected:
    // The commands must be with the server before the heartbeat; Run then lets the client work
    // them off, so that the form is there when the method returns.
    void Say(const Commands& commands)
    {
        mServer.Send(commands);
        mRun.Controller().SendHeartbeat(true);
        Screen().Run();
    }
    // The shortcuts that the server has heard of until now.
    int TakeShortcuts()
    {
        // The question serves as a mark: shortcuts reported before its answer are counted, and the
        // answer ends the loop. Each call uses a new number, so a late answer to an earlier
        // question is not taken for it. The events are used up, and the next call starts from
        // zero.
        int count = 0;
        Say(Commands().Ask(COM_OOB_StillAlive, ++mQuestion));
        for (S_Event event = mServer.NextEvent(2000); event.code != -1 && !event.IsAnswerTo(mQuestion);
             event = mServer.NextEvent(2000))
            count += event.code == COM_DoShortcut;
        return count;
    }

    TestStage mStage;
    // The order of these members matters: the client is built with the server, so it must be
    // declared after it, and it is destroyed before it.
    Server mServer{
        Commands().Formats({{kDate, format::kDate}, {kNumber, format::kTwoDigits}, {kEuro, format::kEnglishCurrency}})};
    ClientRun mRun{mServer, 500, 400};
    int32_t mQuestion = 0;
};

// For each element, the form has all keys as shortcuts. A key the element uses must not arrive at
// the server; any other must arrive once and change nothing on the screen or in the clipboard.
TEST_F(OneKey, DoesOneThingInEachElement)
{
    for (const auto& [name, add, opens, uses] : kCases) {
        // Tells whether the next key needs a fresh form. A used key may have changed the element,
        // so the form is built anew; an unused one leaves it fit for the next key. For the button,
        // Enter gets one form, and the 13 keys from Escape to F5 share a second.
        bool isNew = true;
        for (const auto& [keyName, key, isWithCtrl, shortcut] : kKeys) {
            if (isNew) {
                Form form(kForm, "Order");
                for (const auto& each : kKeys)
                    form.Shortcut(each.shortcut);
                add(form.Size(300, 200));
                Say(Commands().Show(form));
                SetFocus(mRun.WindowOf(kField));
                for (const int first : opens)
                    Screen().Key(first);
                // Set after the opening keys, so that a later difference can come from the tested
                // key alone.
                SetClipboardText(u"new");
                // Throws away shortcuts from the opening keys and from the Escape that ended the
                // round before, which would otherwise be counted for this key.
                TakeShortcuts();
            }
            // From here on the flag says that the element uses this key, which also makes the next
            // round build a new form.
            isNew = uses.find(std::string(keyName) + " ") != uses.npos;
            // The picture is taken just for keys that must do nothing, since it is compared in
            // that case alone.
            const std::vector<uint32_t> before = isNew ? std::vector<uint32_t>() : Screen().Pixels(mRun.Host());
            isWithCtrl ? Screen().Key(key, {VK_CONTROL}) : Screen().Key(key);
            // The bool counts as a number: 0 shortcuts for a used key, exactly 1 for another.
            EXPECT_EQ(TakeShortcuts(), !isNew) << keyName << " in: " << name;
            std::u16string copied;
            if (isNew) {
                // Closes a list, menu or edited cell that the key may have left open, before the
                // form goes away.
                Screen().Key(VK_ESCAPE);
                Say(Commands().CloseForm(kForm));
            } else {
                EXPECT_TRUE(GetClipboardText(copied) && copied == u"new") << keyName << " in: " << name;
                EXPECT_TRUE(Screen().Pixels(mRun.Host()) == before) << keyName << " in: " << name;
            }
        }
        // After a used last key the form is already closed; otherwise it is still open and would
        // be in the way of the next element.
        if (!isNew)
            Say(Commands().CloseForm(kForm));
    }
}

// Follows keys whose press and release are torn apart by another key, by a change of focus or by
// the mouse, where a wrong judgement would send a shortcut too many or too few.
TEST_F(OneKey, IsJudgedByWhatItDidItself)
{
    Say(Commands().Show(Form(kForm, "Order")
                            .Shortcut(sample::Key::N)
                            .Shortcut(Ctrl + sample::Key::S)
                            .Add(MaskEdit(kField).At(10, 10, 120, 21).With(MaskEdit::kEnterIsTab))
                            .Add(MaskEdit(kOther).At(10, 40, 120, 21).Shortcut(sample::Key::Enter))
                            .Add(sample::Panel(kPanel).At(150, 10, 80, 60).With(sample::Panel::kDragRight))));
    SetFocus(mRun.WindowOf(kField));
    // N is pressed before Shift and released after Shift went down. The field gets a small n, and
    // the form, which has N as a shortcut, must not get the key as well.
    Screen().HoldKey('N').HoldKey(VK_SHIFT).LetKeyGo('N').LetKeyGo(VK_SHIFT);
    EXPECT_EQ(WindowText(mRun.WindowOf(kField)), u"n");
    EXPECT_EQ(TakeShortcuts(), 0) << "the next key was pressed before this one was released";
    // Enter moves the focus to kOther, which has Enter as its own shortcut. The release arrives
    // there and must not set it off.
    Screen().Key(VK_RETURN);
    EXPECT_EQ(GetFocus(), mRun.WindowOf(kOther));
    EXPECT_EQ(TakeShortcuts(), 0) << "pressed in one field and released in the next";
    // Now the key is pressed and released in kOther, so its shortcut counts.
    Screen().Key(VK_RETURN);
    EXPECT_EQ(TakeShortcuts(), 1);
    // The panel is 80 wide, so 79 is its last column, the edge that can be dragged.
    Screen().Move(OnScreen(mRun.WindowOf(kPanel), {79, 30}));
    EXPECT_TRUE(GetCapture());
    // A captured mouse alone does not mean that the key was used; the shortcut has to arrive.
    Screen().Key('S', {VK_CONTROL});
    EXPECT_EQ(TakeShortcuts(), 1) << "the mouse rests on an edge";
}

// What Escape closes or ends is something else than the dialog around it.
TEST_F(OneKey, EndsOnlyWhatIsOpen)
{
    // Each case adds an element and brings it into a state that Escape ends: an open list, a
    // preview, a menu or a drag whose button is still held.
    const struct
    {
        const char* name;
        std::function<void(Form&)> add;
        std::function<void(ClientRun&)> open;
    } cases[] = {
        {"list in a toolbar",
         [](Form& form) { form.Add(RichText(kField, "").At(0, 0, 390, 200).With(RichText::kToolbar)); },
         [](ClientRun& run) {
             constexpr int kSizeBox = 13;
             HWND bar = GetWindow(run.WindowOf(kField), GW_CHILD);
             // Looks through the child windows for the bar that contains the box, since the bar
             // need not be the first child.
             while (bar && !GetDlgItem(bar, kSizeBox))
                 bar = GetWindow(bar, GW_HWNDNEXT);
             SetFocus(GetDlgItem(bar, kSizeBox));
             Screen().Key(VK_F4);
         }},
        {"preview", [](Form& form) { form.Add(RichText(kField, "").At(0, 0, 390, 200)); },
         [](ClientRun& run) { run.Find<C_Feme_RTFEdit>(kField).GetEditor().ShowPreview(true); }},
        {"menu bar",
         [](Form& form) {
             // The field is there to hold the focus, which the test gives to kField before Alt
             // starts the menu.
             form.Add(MaskEdit(kField).At(10, 50, 100, 21));
             form.Add(sample::MenuBar(kOther).At(0, 0, 200, 21).Menu({{"&File", {{1, "&Print"}}}}));
         },
         [](ClientRun&) { Screen().Key(VK_MENU); }},
        {"bar between panels",
         [](Form& form) {
             form.Add(Splitter(kOther, kOther + 1, kOther + 2).At(0, 0, 200, 100).With(Splitter::kSideBySide));
             form.Add(MaskEdit(kField).In(kOther + 1).At(10, 10, 60, 21));
         },
         [](ClientRun& run) {
             // 99 is about the middle of the width of 200, where the bar between the panels lies.
             // The button stays down, so the drag is still going on when Escape comes.
             const HWND panels = run.WindowOf(kOther);
             Screen().Move(OnScreen(panels, {99, 50})).Press().Move(OnScreen(panels, {120, 50}));
         }},
        {"node that is dragged",
         [](Form& form) {
             form.Add(Graph(kField, {{.id = 1, .text = "Idea", .x = 20, .y = 20, .width = 80, .height = 36}})
                          .At(0, 0, 250, 150));
         },
         [](ClientRun& run) {
             // The node covers 20 to 100 across and 20 to 56 down, so 50, 35 lies inside it. The
             // button is not released here.
             const HWND graph = run.WindowOf(kField);
             Screen().Move(OnScreen(graph, {50, 35})).Press().Move(OnScreen(graph, {90, 70}));
         }},
    };
    for (const auto& [name, add, open] : cases) {
        Form form(kForm, "Order");
        form.Size(400, 250).Shortcut(sample::Key::Escape);
        add(form);
        Say(Commands().Show(form));
        // Comes before open, because some cases move the focus on or start from where it is.
        SetFocus(mRun.WindowOf(kField));
        open(mRun);
        // The first Escape ends what is open, and the form must not hear of it.
        Screen().Run().Key(VK_ESCAPE);
        EXPECT_EQ(TakeShortcuts(), 0) << name;
        // The button is let go first, for the cases with a drag. With nothing left to end, the
        // second Escape belongs to the form; this also proves that the shortcut works at all.
        Screen().Release().Key(VK_ESCAPE);
        EXPECT_EQ(TakeShortcuts(), 1) << name;
        Say(Commands().CloseForm(kForm));
    }
}

} // namespace one_key_test
