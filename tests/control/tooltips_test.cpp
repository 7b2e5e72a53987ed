// Tooltips of elements when the mouse rests on them, and tips that the server shows.

#include "tests/client_run.h"

#include "forms/windows/form_tooltip.h"
#include "sample/elements/combo_box.h"
#include "sample/elements/sub_form_combo.h"
#include "sample/elements/table.h"

#include "platform/menu/menu.h"

#include <gtest/gtest.h>

using namespace client;
using sample::Commands;
using sample::Form;
using sample::PushButton;
using sample::S_Event;
using sample::Server;

namespace tooltips_test {

// A tip can come from the element's own text, from a question to the server, or from a command the
// server sends after a click. All of them appear in the one tooltip window of the form.
TEST(Tooltips, ComeFromTheServer)
{
    constexpr int32_t kRequest = 7;
    const TestStage stage;
    const Form form = Form(100, "Order")
                          .Add(PushButton(205, "Save").At(10, 40, 80, 24).Tip("<b>Saves</b> the order"))
                          .Add(PushButton(206, "Send").At(100, 40, 80, 24).Disabled().Tip("Nothing to send yet"))
                          .Add(PushButton(207, "Help").At(190, 40, 80, 24))
                          .Add(PushButton(208, "Price").At(10, 70, 80, 24).Reports(sample::Element::kTooltips));
    // The waits below rest on these two values: 110 ms is just past the 100 until a tip appears,
    // and 110 + 2000 ms is just past its end at 2100.
    C_Buffer delays;
    delays.WriteInt32(2000); // milliseconds until a tip disappears
    delays.WriteInt32(100);  // milliseconds until it appears
    C_Buffer tip;
    tip.WriteInt32(207);
    tip.WriteMultiString(C_MultiString(C_StringU(u"Look here")));
    // Answers both the click on Help and the question from Price with the same buffer, whose first
    // value is the number of Help. Help has no text of its own and no report for tooltips, so
    // resting on it brings nothing.
    Server server(Commands().Raw(COM_UpdateTooltipDelay, delays).Show(form),
                  [&](const S_Event& event, Commands& commands) {
                      if (event.code == COM_PB_Clicked || event.code == COM_TooltipTrigger)
                          commands.Ask(COM_OOB_ShowTooltip, kRequest, tip);
                  });
    ClientRun run(server);
    ASSERT_TRUE(run.HasStarted());
    const C_Gui_ToolTip& tooltip = run.Controller().FindForm(100)->GetToolTip()->GetWindow();

    Screen().Move("Save").Wait(110);
    EXPECT_TRUE(tooltip.IsShown());
    Screen().Wait(2000);
    EXPECT_FALSE(tooltip.IsShown());
    Screen().Move("Send").Wait(110);
    EXPECT_TRUE(tooltip.IsShown()) << "disabled elements have one too";
    Screen().Move("Help").Wait(110);
    EXPECT_FALSE(tooltip.IsShown());
    Screen().Move("Price").Wait(110);
    EXPECT_TRUE(tooltip.IsShown()) << "the server was asked for it";

    Screen().Click("Help");
    EXPECT_TRUE(tooltip.IsShown());
    // This point is below all the buttons, the lowest of which ends at 70 + 24 = 94. Leaving Help
    // has to hide the tip long before its 2000 ms are over.
    Screen().Move(POINT{20, 200});
    EXPECT_FALSE(tooltip.IsShown());
}

// An element takes its tip along: the tooltip window of form 400 has to show it, though the button
// was made in form 100.
TEST(Tooltips, WorkForElementsMovedToAnotherForm)
{
    const TestStage stage;
    const Server server(
        Commands()
            .Show(Form(100, "Order").Size(200, 100).Add(PushButton(205, "Save").At(10, 40, 80, 24).Tip("Saves it")))
            .Show(Form(400, "Note").Size(200, 100).Add(sample::Panel(410).At(0, 0, 200, 100))));
    ClientRun run(server);
    run.Take(sample::Update(100).MoveInto(205, 410));
    Screen().Move("Save").Wait(1000);
    EXPECT_TRUE(run.Controller().FindForm(400)->GetToolTip()->GetWindow().IsShown());
}

// No element here is given a tip, so the one that appears belongs to a cell whose name is too long
// for the column of width 60.
TEST(Tooltips, GoWithTheCellThatScrollsAway)
{
    constexpr DWORD kRest = 600;
    const TestStage stage;
    const std::vector<std::string> names(100, "A name that is longer than its column");
    const Server server(Commands().Show(Form(100, "People")
                                            .Size(300, 200)
                                            .Add(sample::Table(200, 100).At(0, 0, 300, 200))
                                            .Add(sample::TextColumn(201, "Name", 60, names).In(200).HasOwnWidth())));
    ClientRun run(server);
    const C_Gui_ToolTip& tooltip = run.Controller().FindForm(100)->GetToolTip()->GetWindow();
    Screen().Move(POINT{30, 100}).Wait(kRest);
    EXPECT_TRUE(tooltip.IsShown());
    // The mouse stays where it is and only the rows move below it. The old tip has to go at once,
    // and the next one needs a full rest again but no movement of the mouse.
    Screen().Wheel(-1);
    EXPECT_FALSE(tooltip.IsShown());
    Screen().Wait(kRest);
    EXPECT_TRUE(tooltip.IsShown()) << "that of the next one";
}

TEST(Tooltips, LeaveAnOpenListAlone)
{
    const TestStage stage;
    Server server(Commands().Show(
        Form(100, "Order")
            .Add(sample::TextCombo(205, {"Tea", "Coffee"}, "Tea").At(10, 40, 80, 21).Tip("What to drink"))));
    ClientRun run(server);
    const C_Gui_ToolTip& tooltip = run.Controller().FindForm(100)->GetToolTip()->GetWindow();
    const CRect field = run.Find(205).GetWindow()->WindowRect();
    // A point on the arrow at the right end of the field. While the list is open no tip may appear
    // there, even after a second; once Escape has closed the list, the text part shows it.
    const CPoint button(field.right - 8, field.top + 10);
    Screen().Move(button).Wait(100).Click(button).Wait(1000);
    EXPECT_FALSE(tooltip.IsShown());
    Screen().Key(VK_ESCAPE).Move(CPoint(field.left + 20, field.top + 10)).Wait(1000);
    EXPECT_TRUE(tooltip.IsShown());
}

TEST(Tooltips, TellWhatAMenuItemDoes)
{
    const TestStage stage;
    sample::S_MenuItem open{1, "&Open"};
    open.tip = "Opens it";
    const Server server(Commands().Show(Form(100, "Order").Menu({{"&File", {open, {2, "&Print"}}}})));
    ClientRun run(server);
    const C_Gui_ToolTip& tooltip = run.Controller().FindForm(100)->GetToolTip()->GetWindow();
    // Positions count from 0, unlike the item numbers 1 and 2: Print at 1 has no tip, Open at 0
    // has one. The steps are queued before the key press that opens the menu, because they must
    // run while it is open, and item is captured by value because the loop is over by then.
    for (const int item : {1, 0})
        Screen().Later([&, item] {
            CRect place;
            platform::GetMenuItemRect(run.Host(), platform::OpenMenu(), item, &place);
            Screen().Move(place.CenterPoint()).Wait(1000);
            EXPECT_EQ(tooltip.IsShown(), item == 0);
        });
    // The first Escape closes the File menu and the second leaves the menu bar.
    Screen().Later([] { Screen().Key(VK_ESCAPE).Key(VK_ESCAPE); }).Key('F', {VK_MENU});
}

// The button sits in the panel that drops down, yet its tip has to come in the tooltip window of
// form 100.
TEST(Tooltips, ComeInAFormThatHasDroppedDown)
{
    enum : int32_t { kField = 200, kClosedView, kSubForm, kInner };
    const TestStage stage;
    const Server server(
        Commands().Show(Form(100, "Order")
                            .Add(sample::SubFormCombo(kField, 200, 100).At(10, 10, 120, 22))
                            .Add(sample::Panel(kClosedView).In(kField).At(0, 0, 100, 20))
                            .Add(sample::Panel(kSubForm).In(kField).At(0, 0, 200, 100))
                            .Add(PushButton(kInner, "Save").In(kSubForm).At(10, 10, 80, 24).Tip("It"))));
    ClientRun run(server);
    const C_Gui_ToolTip& tooltip = run.Controller().FindForm(100)->GetToolTip()->GetWindow();
    run.Find(kField).SetFocus(false);
    Screen().Run().Key(VK_F4).Wait(1000).Move("Save").Wait(1000);
    EXPECT_TRUE(tooltip.IsShown());
}

} // namespace tooltips_test
