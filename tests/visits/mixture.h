// A server whose form has most kinds of elements. It changes them at random, in its own order for each seed.
#pragma once

#include "tests/dice.h"

#include "sample/elements/calendar.h"
#include "sample/elements/choices.h"
#include "sample/elements/combo_box.h"
#include "sample/elements/currency_edit.h"
#include "sample/elements/date_edit.h"
#include "sample/elements/graph.h"
#include "sample/elements/group_box.h"
#include "sample/elements/label.h"
#include "sample/elements/list_box.h"
#include "sample/elements/long_text.h"
#include "sample/elements/mask_edit.h"
#include "sample/elements/menu_bar.h"
#include "sample/elements/month_calendar.h"
#include "sample/elements/number_edit.h"
#include "sample/elements/panel.h"
#include "sample/elements/push_button.h"
#include "sample/elements/spin_control.h"
#include "sample/elements/splitter.h"
#include "sample/elements/tab_control.h"
#include "sample/elements/tab_page.h"
#include "sample/elements/table.h"
#include "sample/elements/tree.h"
#include "sample/formats.h"
#include "sample/server.h"

#include <random>
#include <set>

namespace sample {

// Every choice here draws from the one generator mRandom: first those for the main form, then
// those for the events as they come. The same seed and the same events in the same order therefore
// lead to the same changes. One more or one fewer draw anywhere shifts all that follow, and with
// them the recorded outcomes.
class Mixture
{
public:
    explicit Mixture(uint32_t seed)
        : mRandom(seed)
    {
    }

    Commands Start()
    {
        Commands commands;
        // The elements refer to a format by its number, as NumberEdit(kNumber, 12, kWhole) does,
        // so the formats go out in the same commands as the first form.
        commands.Formats({{kWhole, format::kWhole}, {kDay, format::kDate}, {kEuro, format::kCurrency}});
        return commands.Show(MainForm());
    }

    // The first condition that holds decides. Only an event that none of them takes can bring a
    // random change, and then in about one case of three.
    void Answer(const S_Event& event, Commands& commands)
    {
        // A request to close the main form does not get past this condition but falls through to
        // the later ones, so the visit never loses the form that ChangeSomething works on.
        if (event.IsCloseRequest() && event.form != kMain)
            Close(event.form, commands);
        else if (event.IsClick(kAsk))
            commands.Message(1, "Question", "Is that so?", MessageKind::Question);
        else if (event.IsClick(kOpenDialog))
            Open(SmallForm(kDialog).Modal(), commands);
        else if (event.IsClick(kOpenWindow))
            Open(SmallForm(kWindow), commands);
        else if (event.IsClick(kDialog + kDone) || event.IsClick(kWindow + kDone))
            Close(event.form, commands);
        else if (event.IsMenuRequest())
            commands.Change(Update(event.form).Menu(event.element, {{1, "&One"}, {2, "&Two"}, {3, "T&hree"}}));
        else if (OneIn(3))
            commands.Change(ChangeSomething());
    }

private:
    static constexpr int32_t kWhole = 1, kDay = 2, kEuro = 3;           // formats
    // The ids of the small forms are also the base for the ids of their elements: 302, 303, 304
    // and 309 in the dialog, 402, 403, 404 and 409 in the window. The elements of the main form
    // have 110 to 149, so no two ids are the same.
    static constexpr int32_t kMain = 100, kDialog = 300, kWindow = 400; // forms
    // An offset, not an id: Answer and SmallForm both add it to the id of the form.
    static constexpr int32_t kDone = 9;                                 // the button of the small forms
    // The order matters. ChangeSomething draws an id from kText up to, but not including, kLast,
    // and treats kArticles to kMarks and kPageOne to kPageThree as ranges. A new element belongs
    // before kLast, and a new column or page inside its range.
    enum {
        kMenu = 110,
        kText,
        kNumber,
        kAmount,
        kDate,
        kTyped,
        kListed,
        kSpin,
        kList,
        kCheck,
        kBusiness,
        kPrivate,
        kAsk,
        kOpenDialog,
        kOpenWindow,
        kLabel,
        kTable,
        kArticles,
        kNotes,
        kPicks,
        kPieces,
        kDays,
        kPrices,
        kMarks,
        kTree,
        kNodes,
        kTabs,
        kPageOne,
        kPageTwo,
        kPageThree,
        kInPage,
        kLong,
        kMonth,
        kGraph,
        kCalendar,
        kSplitter,
        kLeft,
        kRight,
        kLeftText,
        kRightText,
        kLast
    };

    // Gives 0 to limit - 1; limit must be above 0, as it divides. The standard fixes the numbers
    // of std::mt19937, and a plain remainder keeps them the same with each library, which
    // std::uniform_int_distribution does not promise.
    int UpTo(int limit) { return static_cast<int>(mRandom() % static_cast<uint32_t>(limit)); }
    bool OneIn(int count) { return UpTo(count) == 0; }
    // A day of March 2024, so number must be 1 to 31.
    static client::C_DateTime Day(int number) { return client::C_DateTime(client::C_Date::FromYmd(2024, 3, number)); }

    // Some options differ from visit to visit.
    template <class Kind> Kind Vary(Kind kind)
    {
        // Each of the six options takes its draw whether it is then set or not. An element thus
        // uses six draws for any seed, and its options depend on its turn, not on what the
        // elements before it got.
        if (OneIn(2))
            kind.Reports(Element::kLeaving);
        if (OneIn(4))
            kind.Reports(Element::kTyping);
        if (OneIn(4))
            kind.Tip("A tip");
        if (OneIn(8))
            kind.ReadOnly();
        if (OneIn(8))
            kind.Disabled();
        if (OneIn(8))
            kind.With(Kind::kNotByTab);
        return kind;
    }

    // Each container is added before what is in it. The three buttons that Answer knows do not go
    // through Vary, so they are enabled at the start for every seed; ChangeSomething may still
    // disable or hide them later.
    Form MainForm()
    {
        Form form(kMain, "Mixture");
        // The same size as the screen that Play sets up.
        form.Size(900, 560).Shortcut(Ctrl + Key::S);
        form.Add(MenuBar(kMenu)
                     .At(0, 0, 880, 20)
                     .Menu({{"&File",
                             {{11, "&Open^Ctrl+O"}, {12, "&Save^Ctrl+S"}, {"&More", {{13, "&This"}, {14, "T&hat"}}}}},
                            {"&Help", {{15, "&About"}}}}));
        form.Add(Vary(MaskEdit(kText, "Text").At(10, 30, 120, 21).Framed()))
            .Add(Vary(NumberEdit(kNumber, 12, kWhole).At(140, 30, 80, 21).Framed()))
            .Add(Vary(CurrencyEdit(kAmount, 7.5, kEuro).At(230, 30, 90, 21).Framed()))
            .Add(Vary(DateEdit(kDate, Day(15), kDay).At(330, 30, 100, 21).Framed()))
            .Add(Vary(TextCombo(kTyped, {"Tea", "Coffee", "Cocoa"}, "Tea").At(440, 30, 100, 21).Framed()))
            .Add(Vary(TextCombo(kListed, {"Card", "Cash"}, "Cash").With(TextCombo::kListOnly).At(550, 30, 90, 21)))
            .Add(Vary(SpinControl(kSpin, 0, 9, 5).At(650, 30, 60, 21)))
            .Add(Vary(ListBox(kList, {"Red", "Green", "Blue", "White", "Black"}).At(720, 30, 150, 70)))
            .Add(Vary(CheckBox(kCheck, "&Check").At(10, 60, 80, 18)))
            .Add(Vary(RadioButton(kBusiness, "Business", true).At(100, 60, 90, 18)))
            .Add(Vary(RadioButton(kPrivate, "Private").At(200, 60, 90, 18)))
            .Add(PushButton(kAsk, "&Ask").At(300, 58, 80, 24))
            .Add(PushButton(kOpenDialog, "&Dialog").At(390, 58, 80, 24))
            .Add(PushButton(kOpenWindow, "&Window").At(480, 58, 80, 24))
            .Add(Label(kLabel, "Label").At(580, 60, 120, 18));
        // The 4 goes with the four cells that each column lists. ChangeSomething relies on it too:
        // it selects one of 0 to 3 and sends four new notes.
        form.Add(Vary(Table(kTable, 4).At(10, 110, 560, 130).With(Table::kMovesColumns)))
            .Add(TextColumn(kArticles, "Article", 90, {"Tea", "Coffee", "Cocoa", "Water"})
                     .In(kTable)
                     .With(TextColumn::kSortable))
            .Add(EditColumn(kNotes, "Note", 90, {"b", "a", "d", "c"}).In(kTable).With(EditColumn::kSortable))
            .Add(PickColumn(kPicks, "Pick", 70, {"x", "y", "x", "y"}, {"x", "y", "z"}).In(kTable))
            .Add(NumberColumn(kPieces, "Pieces", 60, {3, 1, 2, 4}).In(kTable).With(NumberColumn::kSortable))
            .Add(DateColumn(kDays, "Day", 90, {Day(1), Day(4), Day(2), Day(3)}, kDay).In(kTable))
            .Add(AmountColumn(kPrices, "Price", 80, {1.5, 2.5, 0.5, 7}, kEuro).In(kTable))
            .Add(CheckColumn(kMarks, "Mark", 50, {true, false, false, true}).In(kTable));
        form.Add(Vary(Tree(kTree).At(580, 110, 290, 130)))
            .Add(NodeColumn(kNodes, "Name", 200,
                            {{1, "Letters", {{2, "March"}, {3, "April"}}}, {4, "Bills", {{5, "Old"}}}})
                     .In(kTree));
        form.Add(TabControl(kTabs, kPageOne).At(10, 250, 420, 290).Framed())
            .Add(TabPage(kPageOne, "&First").In(kTabs))
            .Add(TabPage(kPageTwo, "&Second").In(kTabs).With(TabPage::kClosable))
            .Add(TabPage(kPageThree, "&Third").In(kTabs))
            .Add(Vary(MaskEdit(kInPage, "In a page").In(kPageOne).At(10, 10, 150, 21).Framed()))
            .Add(Vary(LongText(kLong, "Several lines\nof text").In(kPageOne).At(10, 40, 300, 150)))
            .Add(Vary(MonthCalendar(kMonth, client::C_Date::FromYmd(2024, 3, 15)).In(kPageTwo).At(10, 10, 250, 200)))
            .Add(Vary(
                Graph(kGraph, {{.id = 1, .text = "One", .x = 10, .y = 10}, {.id = 2, .text = "Two", .x = 130, .y = 80}})
                    .In(kPageThree)
                    .At(10, 10, 300, 200)));
        // The splitter itself brings the panes kLeft and kRight, which are not added as elements.
        // The two texts are put into them by these ids.
        return form
            .Add(Vary(Calendar(kCalendar, client::C_Date::FromYmd(2024, 3, 11), client::C_Date::FromYmd(2024, 3, 17),
                               {{Day(13), Day(14), "Fair"}})
                          .At(440, 250, 430, 180)))
            .Add(Splitter(kSplitter, kLeft, kRight).At(440, 440, 430, 100).With(Splitter::kSideBySide))
            .Add(Vary(MaskEdit(kLeftText, "Left").In(kLeft).At(5, 5, 100, 21).Framed()))
            .Add(Vary(MaskEdit(kRightText, "Right").In(kRight).At(5, 5, 100, 21).Framed()));
    }

    // Builds either small form; the caller makes the dialog modal. Its three varied elements use
    // 18 draws, even if Open then finds that the form is already there.
    Form SmallForm(int32_t id)
    {
        return Form(id, id == kDialog ? "Dialog" : "Window")
            .Size(260, 150)
            .Add(Vary(MaskEdit(id + 2, "Name").At(10, 10, 120, 21).Framed()))
            .Add(Vary(NumberEdit(id + 3, 5, kWhole).At(10, 40, 120, 21).Framed()))
            .Add(Vary(TextCombo(id + 4, {"One", "Two"}, "Two").At(10, 70, 120, 21).Framed()))
            .Add(PushButton(id + kDone, "D&one").At(160, 100, 80, 24));
    }

    void Open(const Form& form, Commands& commands)
    {
        // The insertion fails for a form that is already open, so a second click on its button
        // shows nothing new.
        if (mOpen.insert(form.GetId()).second)
            commands.Show(form);
    }
    void Close(int32_t form, Commands& commands)
    {
        // Sends the command only if the form was open. Forgetting it here lets the next click open
        // it again.
        if (mOpen.erase(form))
            commands.CloseForm(form);
    }

    // Changes the main form, even when the event came from a small one.
    Update ChangeSomething()
    {
        Update update(kMain);
        // 39 ids are possible, 111 to 149; the menu bar, 110, is left out.
        const int32_t id = kText + UpTo(kLast - kText);
        // Columns, nodes, pages and panes belong to a container, so the changes meant for a whole
        // element pass them by.
        const bool isPart = (id >= kArticles && id <= kMarks) || id == kNodes || (id >= kPageOne && id <= kPageThree) ||
                            id == kLeft || id == kRight;
        // OneIn stands last, so it draws only with tiny sizes on and for an element that is no
        // part. Width and height can come out as 0.
        if (TinySizes::AreOn() && !isPart && OneIn(3))
            return update.Place(id, UpTo(600), UpTo(400), UpTo(kTiny), UpTo(kTiny));
        // The default case stands for 13 alone, so a new case needs a higher limit here. For a
        // part, cases 0 to 3 return an update without any change.
        switch (UpTo(14)) {
        case 0: return isPart ? update : update.Enabled(id, OneIn(2));
        case 1: return isPart ? update : update.Visible(id, OneIn(2));
        case 2: return isPart ? update : update.ReadOnly(id, OneIn(2));
        case 3: return isPart ? update : update.Focus(id);
        case 4: return update.Set(kText, MaskEdit::Value("New " + std::to_string(UpTo(100))));
        case 5: return update.Set(kNumber, NumberEdit::Value(UpTo(1000)));
        // Counted from 0, the columns at 0 and 3 are Article and Pieces, both sortable.
        case 6: return update.Set(kTable, Table::Sorted(OneIn(2) ? 0 : 3, UpTo(3)));
        // The last value is always false, so no draw hides all the columns.
        case 7: return update.Set(kTable, Table::Hidden({OneIn(2), OneIn(2), OneIn(2), false}));
        case 8: return update.Set(kTable, Table::Selected({UpTo(4)}));
        case 9: return update.Set(kNotes, EditColumn::Cells({"n", std::to_string(UpTo(50)), "m", "o"}));
        case 10: return update.Set(kTabs, TabControl::Page(kPageOne + UpTo(3)));
        case 11: return update.Caption(kLabel, "Label " + std::to_string(UpTo(100)));
        // This combo box is kListOnly, so only its two entries are used.
        case 12: return update.Set(kListed, TextCombo::Value(OneIn(2) ? "Card" : "Cash"));
        default: return update.Set(kList, ListBox::Selected({UpTo(5)}));
        }
    }

    std::mt19937 mRandom;
    // The ids of the small forms that were shown and not yet closed; the main form is never among
    // them.
    std::set<int32_t> mOpen;
};

} // namespace sample
