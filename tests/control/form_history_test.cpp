// A form must look the same, whether it was created that way or changed later.

#include "tests/client_run.h"

#include "graphics/drawing/snapshot.h"
#include "sample/box_picture.h"
#include "sample/elements/combo_box.h"
#include "sample/elements/grid_panel.h"
#include "sample/elements/hover_form.h"
#include "sample/elements/long_text.h"
#include "sample/elements/rich_text.h"
#include "sample/elements/spin_control.h"
#include "sample/elements/splitter.h"
#include "sample/elements/sub_form_combo.h"
#include "sample/elements/tab_control.h"
#include "sample/elements/tab_page.h"
#include "sample/elements/toolbar.h"
#include "sample/elements/tree.h"
#include "table_elements/table.h"
#include "table_elements/tree.h"

#include <gtest/gtest.h>

using namespace client;
using namespace sample;

namespace form_history_test {

// kForm + 1 is the number of the form's root panel: a label is moved into it, and a picture starts
// from it. Rows are numbered from 210 on and letters from 220 on, so a new constant must keep
// clear of both ranges.
enum { kForm = 100, kBox = 201, kFirst = 202, kPage = 203, kLast = 204, kPicture = 300 };
constexpr POINT kInBox{60, 50};

Commands Begin(const Form& form)
{
    return Commands().Fonts({"Arial 8", "Arial 16"}).Image(kPicture, "box", DrawBox(0xBFD9F2)).Show(form);
}

std::vector<uint32_t> TakePicture(ClientRun& run)
{
    // The change may have left the mouse elsewhere, as the wheel does at kInBox. The last pixel of
    // a form of 400 by 300 is a common place for it, and the wait lets what depends on the mouse
    // or on time come to rest.
    Screen().Move(POINT{399, 299}).Wait(1000);
    return Screen().Pixels(run.Host());
}

// The test shows `made`, applies `change`, and compares the picture with that of `same`, which
// gets no change. An empty `change` compares two forms just as they were created.
struct S_History
{
    const char* what;
    std::vector<Element> made;
    std::function<void(ClientRun& run)> change;
    std::vector<Element> same; // a new form that must look the same
};

Form With(const std::vector<Element>& elements)
{
    Form form = Form(kForm, "Form").Size(400, 300);
    for (const Element& element : elements)
        form.Add(element);
    return form;
}

std::function<void(ClientRun&)> Say(const Update& update)
{
    // Holds a copy of the update, because a caller may pass a temporary that is gone long before
    // the history runs.
    return [update](ClientRun& run) { run.Take(update); };
}

std::vector<Element> Rows(int count, const std::vector<Element>& around = {}, int32_t container = kBox)
{
    // The box is 80 high and the rows are 20 apart. Nine rows end at 5 + 20 * 8 + 16 = 181, so
    // there is something to scroll; three end at 61 and fit. What comes in `around` goes before
    // the rows, since it may be their container.
    std::vector<Element> rows{Panel(kBox).At(10, 10, 150, 80).Framed()};
    rows.insert(rows.end(), around.begin(), around.end());
    for (int i = 0; i < count; ++i)
        rows.push_back(Label(210 + i, "Row " + std::to_string(i)).In(container).At(5, 5 + 20 * i, 80, 16));
    return rows;
}

// An element that has only the given attributes.
struct Dressed : Element
{
    Dressed(const Element& element, Look<Element> look)
        : Element(element)
    {
        // Replaces the attributes that the element was made with and does not add to them. An
        // update of attributes also states a whole set, so both sides of a comparison end with the
        // same number.
        mLook.attributes = look.attributes;
    }
};

TEST(FormHistory, DoesNotChangeTheLook)
{
    const Element picture = Graphic(kBox, kPicture).At(10, 10, 150, 100);
    const auto note = [](int x, int y) { return Label(kFirst, "A word that is too long").In(kBox).At(x, y, 40, 16); };
    // The framed splitter names its bar colour, while the update that adds the frame sends
    // attributes alone. The bar must come out the same either way.
    const auto splitter = [](bool isFramed) {
        auto box = Splitter(kBox, kFirst, kLast).At(10, 10, 200, 100).With(Splitter::kSideBySide);
        return isFramed ? box.With(Splitter::kFramed).Colours(kNone, kNone, sample::kBarColour) : box;
    };
    const Element tabs =
        TabControl(kBox).At(10, 10, 100, 60).Anchored({.right = Anchor::FitsContent, .bottom = Anchor::FitsContent});
    const Element page = TabPage(kPage, "Page").In(kBox), inPage = Label(kLast, "Here").In(kPage).At(5, 5, 150, 90);
    // An update of attributes states the whole set and not a difference, so the updates below
    // repeat these bits.
    constexpr sample::Look<Element> kShown{5};

    const std::vector<Element> frame{GroupBox(kLast, "Group").In(kBox)};
    // This panel is 200 high in a box of 80, so the box scrolls because of the panel, while the
    // rows leave from within it.
    const std::vector<Element> windowless{Panel(kPage).In(kBox).At(0, 0, 100, 200).With({.exStyle = 0x8})};
    // The wheel leaves the box scrolled down. Then the rows 218 to 213 go, the last one first, and
    // 210 to 212 remain, as in Rows(3). The scroll position has to follow, or these would stand
    // higher than in a new form.
    const auto goToTheEndAndLoseRows = [](ClientRun& run) {
        Screen().Move(kInBox).Wheel(-20);
        for (int i = 8; i > 2; --i)
            run.Take(Update(kForm).Remove(210 + i));
    };

    // Ends at 400, the width that the form was made with, so that both pictures have the same
    // size. What has grown at 450 and 500 must shrink again.
    const auto resize = [](ClientRun& run) {
        for (const int width : {450, 500, 400})
            platform::MoveWindow(run.Host(), 0, 0, width, 300, TRUE);
    };
    constexpr char kLong[] = "A text that is so long that nobody sees all of it at once, wherever it stands";
    // The first two entries have no change. The transparent panel is compared with an empty form,
    // so it must leave no trace; the movable picture is compared with a fixed one, so nothing may
    // show that it can be moved.
    std::vector<S_History> histories = {
        {"a transparent panel", {Panel(kBox).At(10, 10, 100, 60).With(Panel::kTransparent)}, {}, {}},
        {"a picture that can be moved",
         {Graphic(kBox, kPicture).At(10, 10, 90, 60).Movable({0, 250, 0, 200})},
         {},
         {Graphic(kBox, kPicture).At(10, 10, 90, 60)}},
        {"a label leaves its picture", {picture, note(5, 5)}, Say(Update(kForm).Remove(kFirst)), {picture}},
        {"a label moves on its picture",
         {picture, note(5, 5)},
         Say(Update(kForm).Place(kFirst, 20, 60, 40, 16)),
         {picture, note(20, 60)}},
        {"rows go after the user has scrolled to them", Rows(9), goToTheEndAndLoseRows, Rows(3)},
        {"rows go from a group", Rows(9, frame), goToTheEndAndLoseRows, Rows(3, frame)},
        {"rows go from a panel without a window", Rows(9, windowless, kPage), goToTheEndAndLoseRows,
         Rows(3, windowless, kPage)},
        {"a panel becomes too small for its bars",
         {Panel(kBox).At(10, 10, 60, 50).Framed(), Panel(kPage).In(kBox).At(9, 9, 150, 90).Framed()},
         Say(Update(kForm).Place(kBox, 10, 10, 20, 20)),
         {Panel(kBox).At(10, 10, 20, 20).Framed(), Panel(kPage).In(kBox).At(9, 9, 150, 90).Framed()}},
        {"a label leaves a form that shows it under the mouse",
         {HoverForm(kBox, 0xF0FFFF).At(10, 10, 60, 50),
          Label(kFirst, "Here").In(kBox).At(5, 5, 50, 16).With(HoverForm::kShownUnderMouse)},
         Say(Update(kForm).MoveInto(kFirst, kForm + 1).Place(kFirst, 100, 10, 50, 16)),
         {HoverForm(kBox, 0xF0FFFF).At(10, 10, 60, 50), Label(kFirst, "Here").At(100, 10, 50, 16)}},
        {"a splitter gets its frame late",
         {splitter(false)},
         Say(Update(kForm).Attributes(kBox, kShown | Splitter::kSideBySide | Splitter::kFramed)),
         {splitter(true)}},
        {"a splitter gets its colour late",
         {splitter(false)},
         Say(Update(kForm).Colours(kBox, 0, 0xC0FFFF, 0x808080)),
         {splitter(false).Colours(0, 0xC0FFFF, 0x808080)}},
        {"the window of tabs that fit their content was larger for a while",
         {tabs, page, inPage},
         resize,
         {tabs, page, inPage}},
    };
    // Everything that fits its content follows it, whoever has changed it.
    const auto fits = [](Element element) {
        return element.Anchored({.right = Anchor::FitsContent, .bottom = Anchor::FitsContent});
    };
    const std::vector<Element> twoFaces[] = {
        {fits(HoverForm(kBox, 0xF0FFFF).At(10, 10, 150, 100).Framed()),
         Label(kFirst, "Here").In(kBox).At(5, 5, 50, 16).With(HoverForm::kShownElse),
         Label(kLast, "More").In(kBox).At(5, 30, 90, 60).With(HoverForm::kShownUnderMouse)},
        {fits(SubFormCombo(kBox, 90, 90).At(10, 10, 50, 20)), Panel(kFirst).In(kBox).At(0, 0, 70, 20),
         Panel(kLast).In(kBox).At(0, 0, 90, 90)}};
    for (const std::vector<Element>& elements : twoFaces)
        histories.push_back({"a form with two faces was larger for a while", elements, resize, elements});
    // Three layers fit their content: the label, the tab control around its page, and the panel
    // around that. A longer caption has to pass outwards through them, and a layer that worked out
    // its size too early would keep the old one.
    const auto tabsAround = [&](const char* text) {
        return std::vector<Element>{fits(Panel(kFirst).At(10, 10, 30, 30).Framed()),
                                    fits(TabControl(kBox).In(kFirst).At(5, 5, 50, 50)), page,
                                    fits(Label(kLast, text).In(kPage).At(5, 5, 10, 10))};
    };
    histories.push_back({"a text grows on a page in a panel", tabsAround("Tea"),
                         Say(Update(kForm).Caption(kLast, "Tea with milk")), tabsAround("Tea with milk")});
    // Each entry holds the element with its old value, the same element with the new one, and the
    // change that leads from the first to the second.
    const std::pair<std::array<Element, 2>, S_Change> longer[] = {
        {{TextCombo(kBox, {"Tea"}, "Tea"), TextCombo(kBox, {"Tea"}, kLong)}, TextCombo::Value(kLong)},
        {{SpinControl(kBox, 0, 99999, 1), SpinControl(kBox, 0, 99999, 12345)}, SpinControl::Value(12345)},
        {{MaskEdit(kBox, "Tea"), MaskEdit(kBox, "Coffee")}, MaskEdit::Value("Coffee")}};
    // The button comes first and takes the focus, so that no caret in the field disturbs the
    // comparison. The elements are copied because At changes them and the table is const.
    for (const auto& [elements, change] : longer)
        histories.push_back(
            {"a longer value",
             {PushButton(210, "OK").At(250, 90, 80, 24), fits(Element(elements[0]).At(10, 10, 20, 20))},
             Say(Update(kForm).Set(kBox, change)),
             {PushButton(210, "OK").At(250, 90, 80, 24), fits(Element(elements[1]).At(10, 10, 20, 20))}});
    const std::vector<Element> designed{Panel(kBox, Panel::Bars::Own).At(10, 10, 100, 60)};
    const S_Change design = Panel::DesignedFor(200, 90, Panel::Bars::Own);
    histories.push_back({"a panel gets a larger content",
                         designed,
                         Say(Update(kForm).Set(kBox, design)),
                         {Element(kBox, COM_CreatePanel).At(10, 10, 100, 60).Own([](C_Buffer& buffer) {
                             // The expected panel is created by a raw command that states the
                             // content of 200 by 90 from the beginning. These numbers must agree
                             // with those of `design`.
                             WriteContainerFields(buffer, 200, 90, static_cast<int32_t>(Panel::Bars::Own));
                         })}});
    // The last page is the open one. A control that shrinks from 300 to 100 must show the same
    // tabs as one that was created narrow with that page open.
    const auto threeTabs = [](int32_t width) {
        return std::vector<Element>{TabControl(kBox, kLast).At(10, 10, width, 80), TabPage(kFirst, "Customer").In(kBox),
                                    TabPage(kPage, "Delivery").In(kBox), TabPage(kLast, "Payment").In(kBox)};
    };
    histories.push_back(
        {"tabs get less room", threeTabs(300), Say(Update(kForm).Place(kBox, 10, 10, 100, 80)), threeTabs(100)});
    // Two buttons of 30 fit one above the other into a height of 70 but not into 50. So the second
    // one has to move when the grid shrinks, and must come back at 70.
    const std::vector<Element> column{GridPanel(kBox, 0).At(10, 10, 100, 70).With(GridPanel::kInColumns),
                                      PushButton(kFirst, "Tea").In(kBox).At(0, 0, 80, 30),
                                      PushButton(kLast, "Milk").In(kBox).At(0, 0, 80, 30)};
    const auto bendColumn = [](ClientRun& run) {
        for (const int32_t height : {50, 70})
            run.Take(Update(kForm).Place(kBox, 10, 10, 100, height));
    };
    histories.push_back({"a grid had too little room for a while", column, bendColumn, column});
    // The table is created 20 high and fits its content at the bottom, so closing the node must
    // also take away the height of the child row.
    const auto tree = [&](bool isOpen) {
        return std::vector<Element>{
            Tree(kBox).At(10, 10, 200, 20).Anchored({.bottom = Anchor::FitsContent}),
            NodeColumn(kFirst, "Name", 150,
                       {{.key = 1, .text = "Letters", .children = {{2, "March"}}, .isOpen = isOpen}})
                .In(kBox)};
    };
    const auto pressPlus = [](ClientRun& run) {
        auto& table = run.Find<C_Feme_Tabelle>(kBox);
        table.GetTreeStamp()->SetExpanded(0, false, true);
        Screen().Wait(100);
    };
    histories.push_back({"a node is closed", tree(true), pressPlus, tree(false)});
    // Writes font number 1 as a raw value. The expected elements name no font, so the case also
    // holds that they have number 1 by default.
    const S_Change smallFont{0x2000, [](C_Buffer& buffer) { buffer.WriteInt16(1); }};
    for (Element one : std::initializer_list<Element>{
             LongText(kBox, kLong).With(LongText::kScrollsAcross), MaskEdit(kBox, kLong), Label(kBox, kLong),
             PushButton(kBox, "Save"), CheckBox(kBox, "Choice", true), TextCombo(kBox, {"Tea", kLong}, kLong)}) {
        one.At(10, 10, 180, 60);
        const Element large = Element(one).Font(2);
        histories.push_back({"a smaller font", {large}, Say(Update(kForm).Set(kBox, smallFont)), {one}});
    }
    struct S_LateLook
    {
        std::vector<Element> elements; // the first one gets the attributes
        uint32_t attributes;
    };
    const Element other = PushButton(210, "OK").At(250, 10, 80, 24); // this button has the focus
    for (const auto& [elements, attributes] :
         std::initializer_list<S_LateLook>{{{MaskEdit(kBox, "Tea")}, 0x40080}, // aligned at the right and at the bottom
                                           {{NumberEdit(kBox, 7, kNone)}, 0x40080},
                                           {{TextCombo(kBox, {"Tea"}, "Tea")}, 0x80080},
                                           {{NumberCombo(kBox, {7}, 7, kNone)}, 0x80080},
                                           {{Label(kBox, kLong)}, 0x8080}, // wraps its text
                                           {{CheckBox(kBox, kLong, true)}, 0x8000},
                                           {{LongText(kBox, kLong)}, 0x100}, // has a horizontal scroll bar
                                           {{Graphic(kBox, kPicture)}, 0x1000},
                                           {{Graphic(kBox, kPicture)}, 0x4000},
                                           {{Splitter(kBox, kFirst, kLast)}, Splitter::kSideBySide.attributes},
                                           {{TabControl(kBox), page}, TabControl::kAtBottom.attributes}}) {
        // Gives the form before the change with 0, and the form after it with the attributes in
        // question. Just the first element is dressed; the page of the tab control follows as it
        // is.
        const auto with = [&](uint32_t more) {
            std::vector<Element> all{other,
                                     Dressed(Element(elements[0]).At(10, 10, 180, 60), {kShown.attributes | more})};
            all.insert(all.end(), elements.begin() + 1, elements.end());
            return all;
        };
        histories.push_back({"attributes come late", with(0),
                             Say(Update(kForm).Attributes(kBox, {kShown.attributes | attributes})), with(attributes)});
    }
    // The field has the focus here, so the caret must be in the right place, too.
    for (const Element& one : {Element(TextCombo(kBox, {"Tea"}, "Tea")), Element(MaskEdit(kBox, "Tea"))}) {
        const auto with = [&](uint32_t more) {
            return std::vector<Element>{Dressed(Element(one).At(10, 10, 180, 60), {kShown.attributes | more})};
        };
        histories.push_back({"a text that the user writes moves to the right", with(0),
                             Say(Update(kForm).Attributes(kBox, {kShown.attributes | 0x80})), with(0x80)});
    }
    for (const char* const former : {"", "Tea"})
        histories.push_back({"a long value comes late",
                             {other, TextCombo(kBox, {"Tea"}, former).At(10, 10, 80, 24)},
                             Say(Update(kForm).Set(kBox, TextCombo::Value(kLong))),
                             {other, TextCombo(kBox, {"Tea"}, kLong).At(10, 10, 80, 24)}});
    // The letters have different widths; for one of them it matters whether there is a scroll bar.
    const auto letters = [&other](const char* text) {
        std::vector<Element> all{other};
        // Two lines of four fields, with widths from 60 to 88. Field 7 stands at x = 10 + 3 * 95 =
        // 295 and y = 50 + 60 = 110, and ends at 383, inside the form.
        for (int i = 0; i < 8; ++i)
            all.push_back(RichText(220 + i, text)
                              .At(10 + i % 4 * 95, 50 + i / 4 * 60, 60 + 4 * i, 46)
                              .With(RichText::kScrollsDown));
        return all;
    };
    constexpr char kLongLetter[] = "{\\rtf1 one two three four five six seven eight nine}",
                   kLetter[] = "{\\rtf1 one two}";
    Update shorter(kForm);
    for (int i = 0; i < 8; ++i)
        shorter.Set(220 + i, RichText::Value(kLetter));
    histories.push_back({"letters become shorter", letters(kLongLetter), Say(shorter), letters(kLetter)});
    for (const auto& [what, made, change, same] : histories) {
        const auto look = [](const std::vector<Element>& elements, const std::function<void(ClientRun&)>& change) {
            // Each picture gets a stage, a server and a client of its own, so nothing carries over
            // between histories. The order matters: at the end the client goes first, then the
            // server that it talks to.
            const TestStage stage;
            const Server server(Begin(With(elements)));
            ClientRun run(server);
            // Calling an empty std::function would throw.
            if (change)
                change(run);
            return TakePicture(run);
        };
        // Several entries share one text, so the message adds the type of an element. It takes the
        // second one if there is one, because the first is often the button that holds the focus.
        // A form without elements gives 0.
        EXPECT_TRUE(look(made, change) == look(same, {}))
            << what << ", kind " << (made.empty() ? 0 : made[made.size() > 1].GetType());
    }
}

// Pictures of forms are taken for servers, for recordings, and for the effects of panels.
TEST(FormHistory, DoesNotChangePictures)
{
    const TestStage stage;
    const Server server(Begin(With({
        Panel(kBox).At(10, 10, 250, 200).Colours(0, 0xC0FFFF),
        Panel(kPage).In(kBox).At(10, 10, 100, 40).With(Panel::kTransparent),
        Graphic(kFirst, kPicture).In(kBox).At(20, 60, 90, 60),
        Label(kLast, "A word that is too long").In(kFirst).At(20, 15, 40, 16),
        Graphic(kLast + 1, kPicture).In(kBox).At(130, 60, 90, 60).Movable({0, 250, 0, 200}),
    })));
    ClientRun run(server);
    // The picture itself is not needed here. The call moves the mouse away and waits, so that the
    // screen is at rest before the comparison.
    TakePicture(run);
    const HWND root = run.WindowOf(kForm + 1);
    C_Gui__Snapshot picture(root, C_Gui__Snapshot::Area::Client);
    C_Gui__SnapshotEle::RenderTree(root, picture);
    int different = 0;
    POINT first{-1, -1};
    // The box reaches from 10 to 260 across and from 10 to 210 down, so these limits take in a
    // margin of 10 pixels around it.
    for (int y = 0; y < 220; ++y)
        for (int x = 0; x < 270; ++x) {
            // The count goes up for each wrong pixel, but `first` is set just by the one that
            // finds the count at 0, so the message tells where to look.
            if (GetPixel(picture.m_hDC, x, y) != Screen().Pixel(OnScreen(root, {x, y})) && different++ == 0)
                first = {x, y};
        }
    EXPECT_EQ(different, 0) << first.x << ", " << first.y;
}

TEST(FormHistory, AnUpdateOfAToolbarKeepsThePress)
{
    const TestStage stage;
    const std::vector<S_MenuItem> menu{{1, "&Open"}, {2, "&Save"}};
    Server server(Begin(With({Toolbar(kBox, {1, 2}).At(0, 0, 200, 30).Menu(menu)})));
    ClientRun run(server);
    // Presses without letting go, so that the update arrives in the middle of a click. It brings
    // the same menu again; a toolbar that rebuilt its buttons and forgot the press would report
    // nothing on release.
    Screen().Move(POINT{15, 15}).Press();
    run.Take(Update(kForm).Menu(kBox, menu));
    Screen().Release();
    S_Event event;
    do
        event = server.NextEvent(300);
    while (event.code != -1 && event.code != COM_MenuItemSelected);
    EXPECT_EQ(event, (S_Event{kForm, kBox, COM_MenuItemSelected, {1}, {}}));
}

} // namespace form_history_test
