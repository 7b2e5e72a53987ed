// Lists, calendars and small forms that drop down from a field: where they open, and when they close.

#include "tests/control/value_input.h"

#include "sample/elements/combo_box.h"
#include "sample/elements/date_edit.h"
#include "sample/elements/sub_form_combo.h"
#include "sample/elements/table.h"

#include "graphics/drawing/snapshot.h"
#include "platform/system/system_values.h"
#include "platform/window/thread_queue.h"

namespace value_input_test {

// With most window managers, the click on a field is also the one that activates its window.
TEST_F(ValueInput, AClickInAListWorksWhenItMovesTheDisplaysFocus)
{
    // Both places lie below the field, whose lower edge is at 10 + 21 = 31, so each click goes to
    // what has dropped down: (30, 40) near the top of the list, (70, 90) inside the calendar.
    const std::pair<Element, POINT> cases[] = {
        {TextCombo(kField, {"Apple", "Pear"}), {30, 40}},
        {DateEdit(kField, C_DateTime(C_Date::FromYmd(2024, 2, 28)), kDate), {70, 90}},
    };
    for (const auto& [field, place] : cases) {
        mRun.reset();
        Show(Element(field).At(10, 10, 160, 21));
        SetFocus(Window());
        Screen().Key(VK_F4).Move(place);
        // WindowFromPoint can return a child window, so GA_ROOT climbs to its top-level window. If
        // that were the host, nothing would be open at this place, and the click below would prove
        // nothing.
        const HWND under = GetAncestor(WindowFromPoint(place), GA_ROOT);
        ASSERT_NE(under, mRun->Host());
        // The change of focus is reported before the click, in the order in which a display would
        // send them. A passive window is left out because it doesn't take the focus.
        if (!platform::IsPassive(platform::FindWindowObject(under)))
            DisplayInput().OnFocusChanged(under);
        Screen().Run().Click(place).Key(VK_TAB);
        // A code of -1 means that no event came. Any other code shows that the click chose
        // something which Tab then sent to the server.
        EXPECT_NE(Next().code, -1);
    }
}

TEST_F(ValueInput, LockingAFieldClosesItsList)
{
    const Element fields[] = {TextCombo(kField, {"Apple"}), DateEdit(kField, C_DateTime(C_Date()), kDate),
                              SubFormCombo(kField, 200, 100)};
    for (const Element& field : fields) {
        // Each look replaces the whole set of attributes: kVisible alone leaves the element
        // disabled, kEnabled alone leaves it hidden, and the third keeps both but adds kReadOnly.
        // The last two lock the panel around the field, which must close the list just as well.
        for (const auto& [closed, look] :
             {std::pair{kField, Element::kVisible}, std::pair{kField, Element::kEnabled},
              std::pair{kField, Element::kVisible | Element::kEnabled | Element::kReadOnly},
              std::pair{kAround, Element::kEnabled}, std::pair{kAround, Element::kVisible}}) {
            mRun.reset();
            Form form(100, "Order");
            form.Add(sample::Panel(kAround).At(0, 0, 300, 100)).Add(Element(field).In(kAround).At(10, 10, 120, 21));
            // This kind of field brings no content of its own: one child panel is the view in the
            // closed field, the other is what drops down.
            if (field.GetType() == COM_CreateSubmaskeCombobox)
                form.Add(sample::Panel(kClosedView).In(kField).At(0, 0, 100, 20))
                    .Add(sample::Panel(kSubForm).In(kField).At(0, 0, 200, 100));
            Show(form);
            // Only the sub form has an element kSubForm. For the text and date fields the pointer
            // is null, and isOpen then asks whether some window has captured the mouse, as an open
            // list does.
            const C_Client__Element* panel = mRun->Controller().FindElement(kSubForm);
            const auto isOpen = [panel] { return panel ? IsWindowVisible(panel->GetHwnd()) : GetCapture() != 0; };
            Screen().Wait(300).Click(RightEnd()).Wait(300);
            EXPECT_TRUE(isOpen());
            Apply(Update(100).Attributes(closed, look));
            Screen().Wait(300); // while it is open, a list captures the mouse again and again
            EXPECT_FALSE(isOpen()) << field.GetType() << ' ' << closed << ' ' << look.attributes;
        }
    }
}

TEST_F(ValueInput, TheButtonThatOpensAListAlsoClosesIt)
{
    const Element fields[] = {TextCombo(kField, {"Apple"}), DateEdit(kField, C_DateTime(C_Date()), kDate),
                              SubFormCombo(kField, 200, 100)};
    for (const Element& field : fields) {
        mRun.reset();
        Form form(100, "Order");
        form.Add(Element(field).At(10, 10, 120, 21));
        if (field.GetType() == COM_CreateSubmaskeCombobox)
            form.Add(sample::Panel(kClosedView).In(kField).At(0, 0, 100, 20))
                .Add(sample::Panel(kSubForm).In(kField).At(0, 0, 200, 100));
        Show(form);
        // The field ends at y = 10 + 21 = 31, so this point is 5 pixels below it: over the host
        // while the field is closed, over another top-level window while it is open.
        const POINT below{30, 36};
        for (const bool isOpen : {true, false, true, false}) {
            Screen().Wait(1000);
            // Press and release are both handed in before the client runs again. If the press
            // alone closed the list and the release were then taken for a new click, the list
            // would be open again and the second or fourth round would fail.
            for (const bool isDown : {true, false})
                DisplayInput().OnMouseButton(MouseButton::Left, isDown, RightEnd());
            Screen().Wait(300); // a busy client hears of the click only now
            EXPECT_EQ(GetAncestor(WindowFromPoint(below), GA_ROOT) != mRun->Host(), isOpen) << field.GetType();
        }
    }
}

// A menu can take the mouse before the user releases the button of a field.
TEST_F(ValueInput, TheKeyboardReturnsToTheFieldWhoseButtonLosesTheMouse)
{
    Show(Form(100, "Order")
             .Add(SubFormCombo(kField, 200, 100).At(10, 10, 120, 21))
             .Add(sample::Panel(kClosedView).In(kField).At(0, 0, 100, 20)));
    // The button stays pressed, so the field still holds the mouse when SetCapture gives it to
    // another window. The field has to end its press on losing the capture, as no release will
    // reach it.
    Screen().Move(RightEnd()).Press();
    SetCapture(Window(kNext));
    EXPECT_EQ(GetFocus(), Window());
    // The capture belongs to the thread and not to the form, so it is given back here before
    // another test begins.
    ReleaseCapture();
}

TEST_F(ValueInput, ASubFormMayOpenWhenItsClosedViewIsClicked)
{
    Show(Form(100, "Order")
             .Add(SubFormCombo(kField, 200, 100).At(10, 10, 120, 21).With(SubFormCombo::kOpensByClick))
             .Add(sample::Panel(kClosedView).In(kField).At(0, 0, 100, 20))
             .Add(sample::Panel(kSubForm).In(kField).At(0, 0, 200, 100)));
    // The right button comes first, while the panel is still closed. After the left click the
    // panel would be visible anyway, and the check for the right button would say nothing.
    for (const int button : {VK_RBUTTON, VK_LBUTTON}) {
        Screen().Wait(1000).Click(Window(kClosedView), button).Wait(300);
        EXPECT_EQ(IsWindowVisible(Window(kSubForm)) != 0, button == VK_LBUTTON);
    }
}

TEST_F(ValueInput, AFormThatDropsDownAgainBeginsAnew)
{
    // A second top-level window, placed at x = 500 away from the form, so that activating it takes
    // the activation from the host without any click on the form.
    CWnd elsewhere;
    elsewhere.CreateEx(0, nullptr, u"Elsewhere", WS_POPUP | WS_VISIBLE, 500, 0, 50, 50, 0, 0);
    const auto visitOther = [&] {
        platform::SetActiveWindow(elsewhere.m_hWnd);
        Screen().Run();
        platform::SetActiveWindow(mRun->Host());
        Screen().Run();
    };
    // The panel is 200 wide and 100 high and opens at a field at (10, 10), so (300, 250) is
    // outside both. No input field is hit, and the keyboard is expected back in the combo field.
    const auto clickBeside = [] { Screen().Click(POINT{300, 250}); };
    // Each way to leave the panel is paired with the id of the element that must have the keyboard
    // afterwards. Only the click on kNext moves it on to 209; the others return it to the field,
    // 201.
    const std::pair<std::function<void()>, const char*> endings[] = {{[] { Screen().Key(VK_ESCAPE); }, "201 "},
                                                                     {[&] { Screen().Click(Window(kNext)); }, "209 "},
                                                                     {clickBeside, "201 "},
                                                                     {visitOther, "201 "}};
    for (const auto& [leave, field] : endings) {
        mRun.reset();
        Show(Form(100, "Order")
                 .Add(SubFormCombo(kField, 200, 100).At(10, 10, 120, 22))
                 .Add(sample::Panel(kClosedView).In(kField).At(0, 0, 100, 20))
                 .Add(sample::Panel(kSubForm).In(kField).At(0, 0, 200, 100))
                 .Add(MaskEdit(kInner).In(kSubForm).At(10, 10, 100, 20))
                 .Add(MaskEdit(kAround).In(kSubForm).At(10, 40, 100, 20)));
        // The field has the keyboard before the first visit, which is why the first expected text
        // begins with "201 ".
        Screen().Click(Window());
        // Tab leaves the keyboard in the second input, 213, yet the next visit must begin in 212
        // again. The text must be "Bonn" and not "UlmBonn", so what is typed replaces the old
        // value. With Escape, the second visit gives "212 Bonn 213 201 ".
        const std::pair<const char16_t*, std::string> visits[] = {{u"Ulm", "201 212 Ulm 213 "},
                                                                  {u"Bonn", "212 Bonn 213 "}};
        for (const auto& [town, wanted] : visits) {
            Screen().Wait(1000).Click(RightEnd()).Wait(300).Type(town).Key(VK_TAB);
            leave();
            std::string heard; // the fields that had the keyboard, and what was typed
            // The loop reads until no event comes for a second, so a surplus change of focus also
            // ends up in the text and makes the comparison fail. Events of other kinds add
            // nothing.
            for (S_Event event; (event = mServer->NextEvent(1000)).code != -1;)
                heard += event.code == COM_SetFocus ? std::to_string(event.numbers[0]) + " "
                         : event.IsValueOf(kInner)  ? event.GetText() + " "
                                                    : "";
            EXPECT_EQ(heard, wanted + field);
            EXPECT_EQ(GetFocus(), Window(std::stoi(field)));
        }
    }
}

TEST_F(ValueInput, ASubFormDropsDown)
{
    Form form(100, "Order");
    form.Add(SubFormCombo(kField, 200, 100)
                 .At(10, 10, 120, 22)
                 .Framed()
                 .Reports(SubFormCombo::kOpening | SubFormCombo::kClosing))
        .Add(sample::Panel(kClosedView).In(kField).At(0, 0, 100, 20))
        .Add(sample::Panel(kSubForm).In(kField).At(0, 0, 200, 100))
        .Add(MaskEdit(kInner)
                 .In(kSubForm)
                 .At(10, 10, 100, 20)
                 .Without(MaskEdit::kColouredFrame)); // without this frame, the field stays white when it has the focus
    Show(form);
    EXPECT_FALSE(IsWindowVisible(Window(kInner)));
    Screen().Wait(300).Click(RightEnd());
    EXPECT_EQ(Next().code, COM_OpenTrigger);
    // Opening moves the keyboard into the first input of the panel without a click there, so the
    // letters typed next arrive in kInner.
    EXPECT_EQ(GetFocus(), Window(kInner));
    Screen().Type(u"ab");
    Screen().Wait(200); // until the panel is completely open
    const HWND window = mRun->Controller().FindForm(100)->GetFormWindow()->m_hWnd;
    C_Gui__Snapshot picture(window, C_Gui__Snapshot::Area::Window);
    C_Gui__SnapshotEle::RenderTree(window, picture);
    RECT inner, corner;
    GetWindowRect(Window(kInner), &inner);
    GetWindowRect(window, &corner);
    // The point is 5 pixels inside the lower right corner of the input, clear of the short text at
    // its left. Both rectangles are in screen coordinates, so subtracting the window's corner
    // gives the place in the picture.
    EXPECT_EQ(GetPixel(picture, inner.right - 5 - corner.left, inner.bottom - 5 - corner.top),
              GetSysColor(COLOR_WINDOW))
        << "pictures of the form show it";
    Screen().Key(VK_ESCAPE);
    EXPECT_FALSE(IsWindowVisible(Window(kInner)));
    // Escape closes the panel but keeps the input. The order matters to the server: it gets the
    // new value first and the closing trigger after it.
    EXPECT_EQ(Next(), (S_Event{100, kInner, COM_UpdateElement, {}, {"ab"}}));
    EXPECT_EQ(Next().code, COM_CloseTrigger);
}

TEST_F(ValueInput, TheLastRowOfASubFormIsAboveItsScrollBar)
{
    // The height of -1 lets the panel follow its content. The last row ends at 40 + 20 = 60,
    // exactly the panel's own height, while the first row, 200 wide in a panel of 100, calls for a
    // horizontal scroll bar. Without extra height for the bar, it would cover the last row.
    Form form(100, "Order");
    form.Add(SubFormCombo(kField, 100, -1).At(10, 10, 120, 22).Framed())
        .Add(sample::Panel(kClosedView).In(kField).At(0, 0, 100, 20))
        .Add(sample::Panel(kSubForm, sample::Panel::Bars::Own).In(kField).At(0, 0, 100, 60))
        .Add(MaskEdit(kInner).In(kSubForm).At(10, 10, 200, 20))
        .Add(MaskEdit(kInner + 1).In(kSubForm).At(10, 40, 60, 20));
    Show(form);
    Screen().Wait(300).Click(RightEnd()).Wait(200);
    RECT seen, last;
    GetClientRect(Window(kSubForm), &seen);
    GetWindowRect(Window(kInner + 1), &last);
    // GetClientRect leaves out the scroll bar and counts from the panel's own corner, so the row's
    // screen coordinates are converted to the same origin before the lower edges are compared.
    MapWindowPoints(0, Window(kSubForm), &last);
    EXPECT_GE(seen.bottom, last.bottom);
}

// Some servers create the content of the panel only when the user opens it.
TEST_F(ValueInput, ASubFormMayArriveWhileItOpens)
{
    constexpr int32_t kAsHighAsItsContent = -1;
    Form form(100, "Order");
    form.Add(
            SubFormCombo(kField, 200, kAsHighAsItsContent).At(10, 10, 120, 22).Framed().Reports(SubFormCombo::kOpening))
        .Add(sample::Panel(kClosedView).In(kField).At(0, 0, 100, 20))
        .Add(sample::Panel(kSubForm).In(kField).At(0, 0, 200, 100));
    Show(form);
    Screen().Wait(300).Click(RightEnd());
    EXPECT_EQ(Next().code, COM_OpenTrigger);
    Screen().Wait(200);
    RECT seen;
    GetWindowRect(Window(kSubForm), &seen);
    EXPECT_GT(seen.bottom - seen.top, 50) << "there is room already";
    const C_Buffer update = Update(100).Add(MaskEdit(kInner).In(kSubForm).At(10, 10, 100, 20)).Write();
    C_Buffer reader = update;
    UpdateDialog(mRun->Controller(), reader);
    mRun->Controller().WaitWithMessagePump(true, false);
    // Nothing is clicked after the update: the keyboard has to move into the new input by itself,
    // because the panel was already open when the input arrived.
    Screen().Wait(200).Type(u"ab");
    EXPECT_EQ(WindowText(Window(kInner)), u"ab");
}

TEST_F(ValueInput, ASubFormDropsDownInAnother)
{
    // The outer combo needs a view and a panel of its own, since kClosedView and kSubForm belong
    // to the inner one. The inner combo is kFirst + 1, which is 223.
    enum : int32_t { kOuterView = 220, kOuterForm, kFirst };
    Form form(100, "Order");
    form.Add(SubFormCombo(kField, 200, 150).At(10, 10, 120, 22).Framed())
        .Add(sample::Panel(kOuterView).In(kField).At(0, 0, 100, 20))
        .Add(sample::Panel(kOuterForm).In(kField).At(0, 0, 200, 150))
        .Add(MaskEdit(kFirst).In(kOuterForm).At(10, 10, 100, 20))
        .Add(SubFormCombo(kFirst + 1, 200, 60).In(kOuterForm).At(10, 40, 100, 22).Framed())
        .Add(sample::Panel(kClosedView).In(kFirst + 1).At(0, 0, 80, 20))
        .Add(sample::Panel(kSubForm).In(kFirst + 1).At(0, 0, 200, 60))
        .Add(MaskEdit(kInner).In(kSubForm).At(10, 10, 100, 20));
    Show(form);
    // Opens either combo by a click on its button, 8 pixels from the right edge at half height.
    // The place is read anew for each click, as the inner combo lies in a panel that drops down.
    const auto press = [this](int32_t id) {
        RECT rect;
        GetWindowRect(Window(id), &rect);
        Screen().Wait(300).Click(POINT{rect.right - 8, (rect.top + rect.bottom) / 2}).Wait(200);
    };
    press(kField);
    press(kFirst + 1);
    EXPECT_TRUE(IsWindowVisible(Window(kFirst))) << "the outer one stays";
    EXPECT_EQ(GetFocus(), Window(kInner));
    // Each Escape closes one level: the first hides the inner panel and leaves the outer one, the
    // second hides that too.
    Screen().Key(VK_ESCAPE);
    EXPECT_FALSE(IsWindowVisible(Window(kInner)));
    EXPECT_TRUE(IsWindowVisible(Window(kFirst)));
    Screen().Key(VK_ESCAPE);
    EXPECT_FALSE(IsWindowVisible(Window(kFirst)));
    press(kField);
    press(kFirst + 1);
    Screen().Click(Window(kNext));
    EXPECT_FALSE(IsWindowVisible(Window(kFirst))) << "who leaves the inner one for good leaves both";
}

// The first Escape ends the input in the inner element, and the next one closes the panel.
TEST_F(ValueInput, EscapeClosesTheInnerListBeforeTheSubForm)
{
    // The key goes with the element: F4 opens the list of the combo, F2 begins the input in a
    // table cell. It also serves below to tell the two cases apart, since only the table needs a
    // column and a selected cell.
    for (const auto& [inner, begin] : {std::pair{Element(TextCombo(kInner, {"Apple", "Pear"})), VK_F4},
                                       {Element(sample::Table(kInner, 3)), VK_F2}}) {
        mRun.reset();
        Form form(100, "Order");
        form.Add(SubFormCombo(kField, 200, 100).At(10, 10, 120, 22).Framed())
            .Add(sample::Panel(kClosedView).In(kField).At(0, 0, 100, 20))
            .Add(sample::Panel(kSubForm).In(kField).At(0, 0, 200, 100))
            .Add(Element(inner).In(kSubForm).At(10, 10, 150, 80));
        if (begin == VK_F2)
            form.Add(EditColumn(kInner + 1, "Name", 90, {"Tea", "Coffee", "Milk"}).In(kInner));
        Show(form);
        Screen().Wait(300).Click(RightEnd()).Wait(200);
        if (begin == VK_F2)
            Screen().Click(Window(kInner)); // the click selects a cell
        Screen().Key(begin).Key(VK_ESCAPE);
        EXPECT_TRUE(IsWindowVisible(Window(kInner))) << inner.GetType();
        Screen().Key(VK_ESCAPE);
        EXPECT_FALSE(IsWindowVisible(Window(kInner)));
        // F4 goes to whatever has the keyboard, so the panel opens again only if closing it gave
        // the keyboard back to the combo field.
        Screen().Wait(300).Key(VK_F4);
        EXPECT_TRUE(IsWindowVisible(Window(kInner))) << "the field has the keyboard again";
    }
}

// The window manager can move a window although a list is open.
TEST_F(ValueInput, ListsStayWithTheirField)
{
    const auto getTop = [](HWND window) {
        RECT place;
        GetWindowRect(window, &place);
        return place.top;
    };
    for (const Element& field :
         {Element(TextCombo(kField, {"Apple"})), Element(DateEdit(kField, C_DateTime(C_Date()), kDate))}) {
        mRun.reset();
        Show(Element(field).At(10, 10, 120, 21));
        Screen().Wait(300).Click(RightEnd());
        // An open list holds the capture, so GetCapture finds its window. The distance between the
        // two tops is kept rather than a position, because it must stay the same wherever the host
        // goes.
        const LONG below = getTop(GetCapture()) - getTop(Window());
        SetWindowPos(mRun->Host(), 0, 100, 50, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
        Screen().Wait(300);
        EXPECT_EQ(getTop(GetCapture()) - getTop(Window()), below);
    }
}

TEST_F(ValueInput, ListsOpenOnTheMonitorOfTheirField)
{
    constexpr RECT kLeft{0, 0, 800, 600}, kRight{800, 0, 1400, 500};
    SetMonitors({{kLeft, kLeft}, {kRight, kRight}});
    // The second entry is far wider than the field of 60 pixels, so a list that grows with its
    // entries could reach beyond an edge of the monitor.
    Show(TextCombo(kField, {"Apple", "A pear that is much longer than its field", "Plum"}).At(10, 10, 60, 21).Framed());
    // The field's lower edge is about 10 + 21 = 31 below the form's top. At y = 460 that is 491:
    // on the right monitor, which ends at 500, only 9 pixels remain and the list must open above.
    // The left one ends at 600, which leaves 109, enough to open below.
    const struct
    {
        POINT form;
        RECT monitor;
        bool above;
    } cases[] = {
        {{100, 100}, kLeft, false}, {{800, 100}, kRight, false}, {{800, 460}, kRight, true}, {{0, 460}, kLeft, false}};
    for (const auto& [form, monitor, above] : cases) {
        SetWindowPos(mRun->Host(), 0, form.x, form.y, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
        Screen().Wait(300).Click(RightEnd());
        RECT list, field, common;
        GetWindowRect(GetCapture(), &list);
        GetWindowRect(Window(), &field);
        // The part shared with the monitor equals the list only if no edge of the list sticks out.
        IntersectRect(&common, &list, &monitor);
        EXPECT_TRUE(common == list) << "wholly on its monitor";
        // The extra pixel allows a list above the field to overlap its upper border.
        EXPECT_EQ(list.bottom <= field.top + 1, above);
        Screen().Key(VK_ESCAPE);
    }
}

} // namespace value_input_test
