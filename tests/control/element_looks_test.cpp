// Whatever the server sets for an element, and whatever the user does with it, can be seen at once and as a whole.

#include "tests/client_run.h"
#include "tests/different_pictures.h"

#include "forms/element_commands.h"
#include "sample/elements/file_button.h"
#include "sample/elements/list_box.h"
#include "sample/elements/month_calendar.h"
#include "sample/elements/ribbon.h"
#include "sample/elements/table.h"
#include "sample/elements/toolbar.h"
#include "sample/pictures.h"
#include "table/grid.h"
#include "widgets/menu_band.h"

#include "platform/system/system_values.h"

#include <gtest/gtest.h>

using namespace client;
using sample::Commands;
using sample::Element;
using sample::Form;
using sample::Graphic;
using sample::GroupBox;
using sample::kNone;
using sample::Label;
using sample::PushButton;
using sample::Server;
using sample::Update;

namespace element_looks_test {

// Puts many variants of an element side by side on one form and expects their pictures to differ,
// so that a setting without a visible effect stands out. A test lists its looks: a description, an
// element and, where needed, an act on the running client. ExpectDifferentPictures builds the
// form, connects a client to a sample server and goes through the looks in order: act, picture,
// then mouse and keyboard back to a neutral place. The acts find their element by its number,
// which comes from a shared counter that the fixture resets before a test.
constexpr int32_t kForm = 100, kField = 110, kFirst = 200;
// The lowest byte is red and the third one blue, as in a COLORREF, so 0x0000FF is red and 0xFF0000
// is blue, the reverse of the order used on web pages.
constexpr int32_t kRed = 0x0000FF, kGreen = 0x00C000, kBlue = 0xFF0000;
using Bits = sample::Look<Element>;

// One picture to be taken. The description and the element are enough; with an empty act the
// element is pictured just as the server sent it.
struct S_Look
{
    // Only the pointer is kept, so the text must outlive the list of looks. The tests pass
    // literals.
    const char* what;
    Element element;
    // Runs on the live client just before the picture and gets the number of the element above,
    // not that of a part. What it leaves behind, such as a mouse button held down, is undone only
    // after the picture.
    std::function<void(ClientRun&, int32_t id)> act = {};
    std::vector<Element> parts = {}; // such as the columns of a table
};

// Elements are numbered in the order in which they are made.
int32_t gNext;
// Hands out 200, 201, 202 and so on. The entries of a braced list are evaluated from left to
// right, so the numbers follow the order of the looks. Call it once per element, since two
// elements with one number could not be told apart on the form.
int32_t Next()
{
    return gNext++;
}

// All looks stand on one form and share one client, so a look must not leave a trace that shows in
// a later picture. The width and height are those of a single element, and the form grows with the
// number of looks.
void ExpectDifferentPictures(const std::vector<S_Look>& looks, int width = 120, int height = 40)
{
    constexpr int kColumns = 6;
    // Rounds down and adds one, which is enough for any number of looks: 17 need 3 rows, while 18
    // get 4, the last of them empty.
    const int rows = static_cast<int>(looks.size()) / kColumns + 1;
    // With the default size a cell is 130 by 50, so 18 looks make a form of 780 by 240. The extra
    // 40 makes up for the strip at the top in which the field stands.
    const int formWidth = kColumns * (width + 10), formHeight = rows * (height + 10) + 40;
    Form form(kForm, "Looks");
    // The field belongs to no look. It is there to hold the keyboard while other elements are
    // pictured, and it ends at y = 20, above the first row of looks at y = 30.
    form.Size(formWidth, formHeight).Add(sample::MaskEdit(kField).At(0, 0, 60, 20));
    for (int i = 0; const S_Look& look : looks) {
        // Look 7 comes into column 1 of row 1, at 130, 80. A copy is placed, so the look in the
        // list stays as the test wrote it.
        form.Add(
            Element(look.element).At(i % kColumns * (width + 10), 30 + i / kColumns * (height + 10), width, height));
        // Parts get no place in the grid, because they stand inside an element that they name as
        // their parent with In(). They follow that element directly, so the parent is on the form
        // before them.
        for (const Element& part : look.parts)
            form.Add(part);
        ++i;
    }
    const TestStage stage;
    // Font(2) in the looks means the second of these, the bold Courier New, which is easy to tell
    // from the Arial of the first.
    const Server server(Commands().Fonts({"Arial 8", "Courier New 12 B"}).Show(form));
    ClientRun run(server, formWidth, formHeight);
    DifferentPictures pictures;
    for (const S_Look& look : looks) {
        const int32_t id = look.element.GetId();
        // An empty std::function would throw when called, so looks without an act are passed over
        // here.
        if (look.act)
            look.act(run, id);
        // The picture is taken while the act still has its effect: the mouse is where the act left
        // it, a button may be down and the element may have the keyboard.
        pictures.Take(look.what, run.WindowOf(id));
        // Leaves the element before the mouse button goes up, since letting go above a push button
        // would click it. The point is at the right end of the top strip, beside the field and
        // above the looks, so nothing is under the mouse when the next act begins.
        Screen().Move(POINT{formWidth - 1, 1}).Release();
        // Takes the keyboard away from the look just pictured. Otherwise the one after it could
        // show the loss of the focus, and looks meant to be without the keyboard might have it.
        platform::SetFocus(run.WindowOf(kField));
    }
    // With PICTURES set to a folder, the whole form is saved there under the name of the running
    // test, for a person to look at. By then the acts of mouse and keyboard are undone, while
    // updates sent by the server still show.
    if (const char* folder = std::getenv("PICTURES"))
        Screen().Picture(std::string(folder) + "/" + testing::UnitTest::GetInstance()->current_test_info()->name() +
                         ".png");
}

void Hover(ClientRun& run, int32_t id)
{
    Screen().Move(run.WindowOf(id));
}
// Leaves the mouse button down on purpose, so that the picture shows the pressed state.
// ExpectDifferentPictures lets go of it afterwards.
void Press(ClientRun& run, int32_t id)
{
    Screen().Move(run.WindowOf(id)).Press();
}
void Focus(ClientRun& run, int32_t id)
{
    platform::SetFocus(run.WindowOf(id));
}
// Makes an act out of a change, which then reaches the client as an update of the form, the way a
// server would send it. The change is captured by value, because the act runs long after the call
// to Tell has returned.
auto Tell(sample::S_Change change)
{
    return [change](ClientRun& run, int32_t id) { run.Take(Update(kForm).Set(id, change)); };
}
// Makes an act that hands a command with a single number directly to the element in the client,
// without an update of the form around it.
auto Order(int32_t command, int32_t value)
{
    return [=](ClientRun& run, int32_t id) {
        C_Buffer order;
        order.WriteInt32(value);
        C_Buffer reader = order;
        Dispatch(run.Find(id), command, reader);
    };
}

// The same with margins, which are the first fields of its own.
Element Inset(const Element& plain, std::initializer_list<int32_t> margins)
{
    // Replaces the function that writes the element's own fields. Both captures are copies, as it
    // runs after Inset has returned; the margins go into a vector because the array behind an
    // initializer_list would be gone by then.
    return Element(plain).Own([plain, margins = std::vector(margins)](C_Buffer& buffer) {
        // Lets the plain element write its fields into a buffer of their own first, so that
        // everything behind the margins can be taken over unchanged.
        C_Buffer fields;
        plain.WriteOwnFields(fields);
        // Four margins skip the buffer's header and 16 bytes. The plain element must have written
        // at least that many bytes of fields, or the subspan would begin behind its end.
        const auto bytes = fields.GetBytes().subspan(C_Buffer::kHeader + margins.size() * sizeof(int32_t));
        for (const int32_t margin : margins)
            buffer.WriteInt32(margin);
        buffer.WriteBytes(bytes.data(), static_cast<int64_t>(bytes.size()));
    });
}

class ElementLooks : public testing::Test
{
protected:
    // Starts at 200 again for each test, so the numbers do not depend on which tests ran before
    // and stay clear of the form's 100 and the field's 110.
    void SetUp() override { gNext = kFirst; }
};

TEST_F(ElementLooks, Labels)
{
    const char* longText = "A caption that is longer than its label";
    // These bits are typed for Element, so a label is turned into a plain Element before it takes
    // them. For the label at the bottom the vertical centring is removed first, so that it does
    // not carry both positions.
    constexpr Bits kBottom{0x40000}, kDots{0x80000};
    ExpectDifferentPictures({
        {"a label", Label(Next(), "Name")},
        {"centred", Label(Next(), "Name").With(Label::kCentred)},
        {"at the right", Label(Next(), "Name").With(Label::kRight)},
        {"at the top", Label(Next(), "Name").Without(Label::kVerticallyCentred)},
        {"at the bottom", Element(Label(Next(), "Name").Without(Label::kVerticallyCentred)).With(kBottom)},
        {"too long", Label(Next(), longText)},
        {"too long, with dots", Element(Label(Next(), longText)).With(kDots)},
        {"too long, in several lines", Label(Next(), longText).With(Label::kWraps)},
        {"disabled", Label(Next(), "Name").Disabled()},
        {"coloured", Label(Next(), "Name").Colours(kRed, kGreen)},
        {"in another font", Label(Next(), "Name").Font(2)},
        {"with a frame", Label(Next(), "Name").Framed()},
        {"with margins", Inset(Label(Next(), "Name"), {20, 0, 0, 0})},
        {"with margins above", Inset(Label(Next(), "Name"), {0, 10, 0, 0})},
        {"centred between margins", Inset(Label(Next(), "Name").With(Label::kCentred), {0, 0, 20, 0})},
        {"moved up and to the right by an order", Label(Next(), "Name"),
         [](ClientRun& run, int32_t id) {
             // A look has one act and one picture, so both orders go into the same act and are
             // seen together.
             Order(16, 2)(run, id);
             Order(156, 0)(run, id);
         }},
        {"moved down and to the middle", Label(Next(), "Name"),
         [](ClientRun& run, int32_t id) {
             Order(16, 1)(run, id);
             Order(156, 2)(run, id);
         }},
        {"with another caption", Label(Next(), "Name"),
         [](ClientRun& run, int32_t id) { run.Take(Update(kForm).Caption(id, "Town")); }},
    });
}

TEST_F(ElementLooks, PushButtons)
{
    using namespace sample::picture;
    constexpr Bits kOpenLeft{.exStyle = 0x10}, kMiddle{0x200040}, kFar{0x400080};
    // A function instead of one shared button, because each call has to draw a new number from
    // Next().
    const auto save = [](int32_t picture = kNone) { return PushButton(Next(), "Save", picture); };
    // The looks under the mouse, pressed and with the keyboard start from the same button as the
    // first one, so any difference in their pictures comes from the act alone.
    ExpectDifferentPictures({
        {"a button", save()},
        {"in one tone", save().Without(PushButton::kTwoTones)},
        {"with the system's frame", save().With(PushButton::kFramed)},
        {"without a frame", save().Without(PushButton::kColouredFrame)},
        {"open at the left", Element(save()).With(kOpenLeft)},
        {"coloured", save().Colours(kRed, kGreen, kBlue)},
        {"in another font", save().Font(2)},
        {"disabled", save().Disabled()},
        {"under the mouse", save(), Hover},
        {"pressed", save(), Press},
        {"with the keyboard", save(), Focus},
        {"with a picture", save(kSave)},
        {"disabled with a picture", save(kSave).Disabled()},
        {"with a picture alone", PushButton(Next(), "", kSave)},
        {"with a new picture", save(), Tell({0x20000, [](C_Buffer& buffer) { buffer.WriteInt32(kOpen); }})},
        {"with another caption", save(),
         [](ClientRun& run, int32_t id) { run.Take(Update(kForm).Caption(id, "Send")); }},
        {"picture at the left", save(kSave).With(PushButton::kPictureLeft)},
        {"picture at the left, disabled", save(kSave).With(PushButton::kPictureLeft).Disabled()},
        {"picture at the right", save(kSave).With(PushButton::kPictureRight)},
        {"picture above", save(kSave).With(PushButton::kPictureAbove)},
        {"picture below", save(kSave).With(PushButton::kPictureBelow)},
        {"caption in the middle", Element(save(kSave).With(PushButton::kPictureLeft)).With(kMiddle)},
        {"caption at the far end", Element(save(kSave).With(PushButton::kPictureLeft)).With(kFar)},
        {"with margins", Inset(save(kSave).With(PushButton::kPictureLeft), {15, 0, 0, 0})},
        {"with margins below", Inset(save(kSave).With(PushButton::kPictureLeft), {0, 0, 0, 9})},
        {"for files", sample::FileButton(Next())},
        {"for files, in another font", sample::FileButton(Next()).Font(2)},
    });
}

TEST_F(ElementLooks, ChecksAndChoices)
{
    using sample::CheckBox;
    using sample::RadioButton;
    constexpr Bits kFlat{0x10}, kLined{0x800}, kThemed{0x10000}, kMiddle{0x100000}, kBottom{0x200000};
    const char* longText = "A caption that is longer than its box";
    // The boxes below are created either unchecked or with true. The state that is neither of the
    // two therefore arrives as an update: value(2) on a box that allows three states.
    const auto value = [](int32_t number) { return Tell(CheckBox::Value(number)); };
    ExpectDifferentPictures({
        {"a box", CheckBox(Next(), "Paid")},
        {"checked", CheckBox(Next(), "Paid", true)},
        {"neither", CheckBox(Next(), "Paid").With(CheckBox::kThreeStates), value(2)},
        {"flat", Element(CheckBox(Next(), "Paid")).With(kFlat)},
        {"with a line around it", Element(CheckBox(Next(), "Paid")).With(kLined).Colours(kNone, kNone, kRed)},
        {"with the client's pictures", Element(CheckBox(Next(), "Paid")).With(kThemed)},
        {"with the client's picture of a check", Element(CheckBox(Next(), "Paid", true)).With(kThemed)},
        {"in the middle", Element(CheckBox(Next(), "Paid")).With(kMiddle)},
        {"at the bottom", Element(CheckBox(Next(), "Paid")).With(kBottom)},
        {"coloured", CheckBox(Next(), "Paid").Colours(kRed, kGreen)},
        {"in another font", CheckBox(Next(), "Paid").Font(2)},
        {"disabled", CheckBox(Next(), "Paid").Disabled()},
        {"checked and disabled", CheckBox(Next(), "Paid", true).Disabled()},
        {"with the keyboard", CheckBox(Next(), "Paid"), Focus},
        {"under the mouse", CheckBox(Next(), "Paid"), Hover},
        {"pressed", CheckBox(Next(), "Paid"), Press},
        {"too long", CheckBox(Next(), longText)},
        {"too long, with dots", CheckBox(Next(), longText).With(CheckBox::kCutsCaption)},
        {"in several lines", CheckBox(Next(), longText).With(CheckBox::kSeveralLines)},
        {"with another caption", CheckBox(Next(), "Paid"),
         [](ClientRun& run, int32_t id) { run.Take(Update(kForm).Caption(id, "Sent")); }},
        {"a choice", RadioButton(Next(), "Paid")},
        {"chosen", RadioButton(Next(), "Paid", true)},
        {"chosen and disabled", RadioButton(Next(), "Paid", true).Disabled()},
    });
}

// A group box fills the panel in which it stands.
TEST_F(ElementLooks, GroupBoxes)
{
    std::vector<S_Look> looks;
    // Makes a panel and the box in it, for example as 200 and 201. The panel is the element of the
    // look, so it gets the place in the grid and is the window that is pictured, while the box
    // comes along as its part.
    const auto add = [&](const char* what, const char* name, auto change,
                         std::function<void(ClientRun&, int32_t)> act = {}) {
        const int32_t panel = Next(), box = Next();
        GroupBox made(box, name);
        // The box is put into its panel before the change is made, and all of this happens before
        // the copy in the list is taken; a later change to the local box would be lost.
        change(made.In(panel));
        // The act is called with the panel's number but is meant for the box, so it is wrapped to
        // pass the box's number on. An empty act must stay empty: a wrapper around it would count
        // as an act and throw when called.
        looks.push_back(
            {what, sample::Panel(panel), act ? [=](ClientRun& run, int32_t) { act(run, box); } : act, {made}});
    };
    const auto plain = [](GroupBox&) {};
    add("a box", "Address", plain);
    add("without a name", "", plain);
    add("without a frame", "Address", [](GroupBox& box) { box.Without(GroupBox::kColouredFrame); });
    add("with the system's frame", "Address", [](GroupBox& box) { box.With(GroupBox::kFramed); });
    add("coloured", "Address", [](GroupBox& box) { box.Colours(kRed, kGreen, kBlue); });
    add("disabled", "Address", [](GroupBox& box) { box.Disabled(); });
    add("in another font", "Address", [](GroupBox& box) { box.Font(2); });
    add("with another name", "Address", plain,
        [](ClientRun& run, int32_t id) { run.Take(Update(kForm).Caption(id, "Payment")); });
    ExpectDifferentPictures(looks);
}

TEST_F(ElementLooks, ListsAndMonths)
{
    using sample::ListBox;
    using sample::MonthCalendar;
    // Fourteen entries are meant to be more than a box of 150 pixels can show, so that the list
    // has to scroll, while two fit easily.
    const std::vector<std::string> few{"Tea", "Milk"}, many{"Tea", "Milk", "Rum",  "Salt", "Corn", "Beer", "Wine",
                                                            "Oil", "Eggs", "Rice", "Fish", "Lime", "Plum", "Pear"};
    const C_Date day = C_Date::FromYmd(2026, 12, 24);
    // Makes a month with colours that can only be given among its own fields. These replace what
    // the calendar would write itself, so the day has to be written again and an empty list closes
    // them. A colour left out is kNone, so the looks built with it differ in a single colour.
    const auto month = [day](int32_t caption = kNone, int32_t back = kNone, int32_t sunday = kNone) {
        return Element(MonthCalendar(Next(), day)).Own([=](C_Buffer& buffer) {
            sample::WriteInt32s(buffer, {caption, back, sunday, 0, day.ToPacked()});
            sample::WriteNumbers(buffer, {});
        });
    };
    // The days are chosen so that no two looks coincide: the plain month shows the 24th, the other
    // day is the 23rd, the 25th is marked from the start and the 26th afterwards.
    ExpectDifferentPictures(
        {
            {"a list", ListBox(Next(), few)},
            {"with a choice", ListBox(Next(), few, {1})},
            {"with two", ListBox(Next(), few, {0, 1}).With(ListBox::kSeveral)},
            {"that scrolls", ListBox(Next(), many)},
            {"coloured", ListBox(Next(), few).Colours(kRed, kGreen, kBlue)},
            {"in another font", ListBox(Next(), few).Font(2)},
            {"disabled", ListBox(Next(), few).Disabled()},
            {"with the keyboard", ListBox(Next(), few), Focus},
            {"with other entries", ListBox(Next(), few), Tell(ListBox::Entries({"Rum"}))},
            {"a month", MonthCalendar(Next(), day)},
            {"with the keyboard", MonthCalendar(Next(), day), Focus},
            {"another day", MonthCalendar(Next(), day), Tell(MonthCalendar::Value(day.PlusDays(-1)))},
            {"with marked days", MonthCalendar(Next(), day, {day.PlusDays(1)})},
            {"with marked days afterwards", MonthCalendar(Next(), day),
             Tell(MonthCalendar::MarkedDays({day.PlusDays(2)}))},
            {"with numbers of weeks", MonthCalendar(Next(), day).With(MonthCalendar::kWeekNumbers)},
            {"with a green page", MonthCalendar(Next(), day).Colours(kNone, kGreen)},
            {"with red days", MonthCalendar(Next(), day).Colours(kRed, kNone)},
            {"without a frame", MonthCalendar(Next(), day).Without(MonthCalendar::kColouredFrame)},
            {"disabled", MonthCalendar(Next(), day).Disabled()},
            {"in another font", MonthCalendar(Next(), day).Font(2)},
            {"with a red name", month(kRed)},
            {"on green", month(kNone, kGreen)},
            {"with blue Sundays", month(kNone, kNone, kBlue)},
        },
        170, 150);
}

TEST_F(ElementLooks, Pictures)
{
    using sample::picture::kSave;
    constexpr Bits kAspect{0x102000}, kFits{0x4000000};
    const auto picture = [] { return Graphic(Next(), kSave); };
    // The four sides are separate bits, so a vertical and a horizontal one can be joined: kBottom
    // | kRight is 0xA0000 and stands for the corner.
    enum : int32_t {
        kStretch = 1,
        kWithAspect,
        kTile,
        kTop = 0x10000,
        kBottom = 0x20000,
        kLeft = 0x40000,
        kRight = 0x80000
    };
    // Makes an act that begins a shape with the mouse and does not finish it. The kind is captured
    // as a pointer, so it must be a literal or live as long as the looks.
    const auto draw = [](const char* kind, int held = 0) {
        return [=](ClientRun& run, int32_t id) {
            C_Buffer shape;
            shape.WriteStringA(kind);
            C_Buffer order = shape;
            // The order tells the picture which shape the mouse will draw, so it has to come
            // before the button is pressed.
            Dispatch(run.Find(id), 151, order);
            const HWND window = run.WindowOf(id);
            // The key goes down before the mouse does and stays down until the last move, so the
            // whole drag is made with it.
            if (held)
                Screen().HoldKey(held);
            // Drags 40 to the left and 25 up. The sides are unequal on purpose: with equal ones a
            // free line would already run at 45 degrees and a rectangle would be a square, and
            // holding Shift would change nothing. The button stays down, so the shape is still
            // being drawn in the picture.
            Screen().Move(OnScreen(window, {70, 30})).Press().Move(OnScreen(window, {30, 5}));
            if (held)
                Screen().LetKeyGo(held);
        };
    };
    ExpectDifferentPictures({
        {"a picture", picture()},
        {"disabled", picture().Disabled()},
        {"disabled afterwards, beside a line", picture().Framed(),
         [](ClientRun& run, int32_t id) { run.Take(Update(kForm).Enabled(id, false)); }},
        {"with a frame", picture().Framed()},
        {"stretched", picture().With(Graphic::kStretched)},
        {"as large as there is room", Element(picture()).With(kFits | kAspect)},
        {"tiled", picture().With(Graphic::kTiled)},
        {"at the top", picture(), Order(17, kTop)},
        {"at the bottom", picture(), Order(17, kBottom)},
        {"at the left", picture(), Order(17, kLeft)},
        {"in the lower right corner", picture(), Order(17, kBottom | kRight)},
        {"another one", picture(), Tell(Graphic::Picture(sample::picture::kOpen))},
        {"another one under the mouse", picture(),
         [](ClientRun& run, int32_t id) {
             // The update comes first, so the element already has its second picture when the
             // mouse arrives.
             run.Take(Update(kForm).Set(id, Graphic::PictureUnderMouse(sample::picture::kHome)));
             Hover(run, id);
         }},
        {"with the keyboard", picture().Reports(Graphic::kClicks), Focus},
        {"with a line that is being drawn", picture(), draw("LINE")},
        {"with a line at 45 degrees", picture(), draw("LINE", VK_SHIFT)},
        {"with a rectangle", picture(), draw("RECTANGLE")},
        {"with a square", picture(), draw("RECTANGLE", VK_SHIFT)},
    });
}

TEST_F(ElementLooks, BarsOfButtons)
{
    using namespace sample::picture;
    using sample::MenuLook;
    using sample::Ribbon;
    using sample::Toolbar;
    // Inside this test kLocked is the item with number 4 and hides the picture of the same name,
    // which is why that picture is written with its full namespace below.
    enum Item { kPrintAll = 1, kSort, kMore, kLocked };
    const auto items = [](MenuLook sort = MenuLook::Plain) {
        return std::vector<sample::S_MenuItem>{
            {kPrintAll, "&Print", MenuLook::WithCaption, kPrint},
            {kSort, "&Sort", sort, kAscending},
            {"&More", {{9, "Export"}}, kMore},
            {kLocked, "&Lock", MenuLook::Greyed, sample::picture::kLocked},
        };
    };
    // Numbers of items in the order of the bar, which is not that of the menu: the arrow of More
    // comes second, and Sort follows after a gap.
    const std::vector<int32_t> buttons{kPrintAll, Toolbar::Arrow(kMore), Toolbar::kGap, kSort, kLocked};
    const auto bar = [&](MenuLook sort = MenuLook::Plain) { return Toolbar(Next(), buttons).Menu(items(sort)); };
    // The button is counted by its place from 0 and not by the number of its item: over(0) is
    // Print, whose number is 1. The place is asked for only when the act runs, since there is no
    // window before that.
    const auto over = [](int32_t button, bool isPressed = false) {
        return [=](ClientRun& run, int32_t id) {
            const CRect place = run.Find<C_MenuBand>(id).GetButtonScreenRect(button);
            Screen().Move(place.CenterPoint());
            if (isPressed)
                Screen().Press();
        };
    };
    // As the looks below use them, the four colours are for checked buttons, the button under the
    // mouse, the names of groups and the lines. A list must have all four, because the loop writes
    // as many as it gets and the number behind them would otherwise move forward.
    const auto ribbon = [&](MenuLook sort, std::initializer_list<int32_t> colours = {kNone, kNone, kNone, kNone}) {
        return Element(Ribbon(Next()).Menu({{"First",
                                             {{kPrintAll, "&Print", MenuLook::LargeButton, kPrint},
                                              {kSort, "&Sort", sort, kAscending}}},
                                            {"Second", {{"&More", {{9, "Export"}}, kMore, MenuLook::WithCaption}}}}))
            .Own([colours = std::vector(colours)](C_Buffer& buffer) {
                for (const int32_t colour : colours)
                    buffer.WriteInt32(colour);
                buffer.WriteInt32(0);
            });
    };
    // A colour given by its index in the system's table instead of by its parts:
    // COLOR_HIGHLIGHTTEXT is 14, which makes 0xFD00000E. The literal does not fit into a signed
    // number and is cast for that reason.
    constexpr int32_t kHighlightedText = static_cast<int32_t>(0xFD000000) | COLOR_HIGHLIGHTTEXT;
    ExpectDifferentPictures(
        {
            {"a toolbar", bar()},
            {"with a checked button", bar(MenuLook::Checked)},
            {"under the mouse", bar(), over(0)},
            {"pressed", bar(), over(0, true)},
            {"under the mouse in its colour", bar().Lit(kGreen), over(0)},
            {"checked in its colour", bar(MenuLook::Checked).Lit(kBlue)},
            {"with red texts", bar().Colours(kRed, kNone)},
            {"with red lines", bar().Colours(kNone, kNone, kRed)},
            {"on green", bar().Colours(kNone, kGreen)},
            {"with a frame", bar().Framed()},
            {"with pictures only", bar().With(Toolbar::kPicturesOnly)},
            {"disabled", bar().Disabled()},
            {"round", bar().With(Toolbar::kRounded)},
            {"round and checked", bar(MenuLook::Checked).With(Toolbar::kRounded)},
            {"round under the mouse", bar().With(Toolbar::kRounded), over(0)},
            {"round under the mouse in its colour", bar().With(Toolbar::kRounded).Lit(kGreen), over(0)},
            {"round and disabled", bar().With(Toolbar::kRounded).Disabled()},
            {"round and coloured afterwards", bar().With(Toolbar::kRounded),
             [](ClientRun& run, int32_t id) { run.Take(Update(kForm).Colours(id, kNone, kGreen)); }},
            {"a ribbon", ribbon(MenuLook::Plain)},
            {"with a small caption", ribbon(MenuLook::WithCaption)},
            {"with a checked button", ribbon(MenuLook::Checked)},
            {"checked in green", ribbon(MenuLook::Checked, {kGreen, kNone, kNone, kNone})},
            {"checked in a colour of the system", ribbon(MenuLook::Checked, {kHighlightedText, kNone, kNone, kNone})},
            {"with red names", ribbon(MenuLook::Plain, {kNone, kNone, kRed, kNone})},
            {"with red lines", ribbon(MenuLook::Plain, {kNone, kNone, kNone, kRed})},
            {"under the mouse", ribbon(MenuLook::Plain), over(0)},
            {"under the mouse in green", ribbon(MenuLook::Plain, {kNone, kGreen, kNone, kNone}), over(0)},
            {"a small one under the mouse", ribbon(MenuLook::Plain), over(1)},
            {"one with a menu under the mouse", ribbon(MenuLook::Plain), over(3)},
            {"its arrow under the mouse", ribbon(MenuLook::Plain),
             [](ClientRun& run, int32_t id) {
                 const CRect place = run.Find<C_MenuBand>(id).GetButtonScreenRect(3);
                 // Three pixels inside the right edge is where the arrow is. The look before this
                 // one aims at the centre of the same button, so the two show its halves lit
                 // separately.
                 Screen().Move(POINT{place.right - 3, place.CenterPoint().y});
             }},
            {"with more room", ribbon(MenuLook::Plain).With(Ribbon::kPadded)},
            {"on green", ribbon(MenuLook::Plain).Colours(kNone, kGreen)},
            {"with red texts", ribbon(MenuLook::Plain).Colours(kRed, kNone)},
            {"disabled", ribbon(MenuLook::Plain).Disabled()},
        },
        300, 95);
}

// The look of cells in the second row, as the server sends it: the column's number or -1 for all, what is given, and
// that.
sample::S_Change Style(int32_t height, int32_t column, uint32_t given, std::function<void(C_Buffer&)> values = {})
{
    // What the values write must match the bits in given, in kind and in number: two colours for
    // 0xC00000, one int16 for 0x1000000, four lines for 0x8000000, and nothing for 0. Anything
    // else would shift the end marks that follow.
    return {0x8000000, [=](C_Buffer& buffer) {
                constexpr int32_t kEnd = -2, kRow = 1;
                sample::WriteInt32s(buffer, {0, kRow, height, column, static_cast<int32_t>(given), kEnd});
                if (values)
                    values(buffer);
                buffer.WriteInt32(kEnd);
                buffer.WriteBoolByte(false);
            }};
}

TEST_F(ElementLooks, Tables)
{
    using sample::Table;
    using sample::TextColumn;
    constexpr Bits kWordsWrap{0x20000}, kCaptionsWrap{0x40000}, kAtTop{.style = 0x2000}, kAtBottom{.style = 0x4000},
        kWithoutMarks{.style = 0x20000};
    // kRow is passed as the column and means the whole row; which row it is, Style decides by
    // itself. kUsual goes in as the height wherever the height is not what the look is about.
    constexpr int32_t kHigh = 40, kUsual = -1, kRow = -1;
    constexpr uint32_t kColours = 0xC00000, kFont = 0x1000000, kBorders = 0x8000000, kEmpty = 0x20000008;
    using Column = std::function<void(TextColumn&)>;
    std::vector<S_Look> looks;
    // The columns have the numbers behind that of their table.
    const auto add = [&](const char* what, auto change, std::function<void(ClientRun&, int32_t)> act = {},
                         const Column& changeColumn = {}) {
        // With the columns drawn right after it, a table numbered 200 has the columns 201 and 202,
        // and the next table is 203. The acts rely on this when they reach the columns as id + 1
        // and id + 2.
        const int32_t id = Next();
        Table table(id, 3);
        // The texts serve several looks at once: the caption has two lines, the long value has no
        // room in a width of 80 and can wrap, and it stands in two rows in succession so that
        // equal values can be joined in one cell.
        TextColumn article(Next(), "Article\nof the shop", 80,
                           {"Tea", "Coffee with a lot of sugar", "Coffee with a lot of sugar"});
        article.In(id).HasOwnWidth();
        if (changeColumn)
            changeColumn(article);
        // The changes take an Element, so they work on this copy, and it is the copy that goes
        // into the list.
        Element element = table;
        change(element);
        looks.push_back({what, element, act, {article, TextColumn(Next(), "Town", 50, {"Ulm", "Bonn", "Rio"}).In(id)}});
    };
    const auto plain = [](Element&) {};
    const auto with = [](auto bits) { return [=](Element& table) { table.With(bits); }; };
    // Selects the second row. Without the keyboard the focus remains in the field, where the look
    // before has left it, so the same selection can be seen in both its states.
    const auto chosen = [](bool hasKeyboard) {
        return [=](ClientRun& run, int32_t id) {
            run.Take(Update(kForm).Set(id, Table::Selected({1})));
            if (hasKeyboard)
                Focus(run, id);
        };
    };
    // All colours of the table, of which one is set.
    const auto coloured = [](int which, std::function<void(ClientRun&, int32_t)> act, int32_t colour = kRed) {
        return [=](ClientRun& run, int32_t id) {
            run.Take(Update(kForm).Set(id, {0x40000000, [=](C_Buffer& buffer) {
                                                for (int i = 0; i < 12; ++i)
                                                    buffer.WriteInt32(i == which ? colour : kNone);
                                            }}));
            if (act)
                act(run, id);
        };
    };
    const auto overRow = [](ClientRun& run, int32_t id) {
        const auto& table = run.Find<C_Gui_Table>(id);
        // The cell's place is relative to the table's window, while the mouse moves in coordinates
        // of the screen.
        Screen().Move(OnScreen(table.m_hWnd, table.GetCellRect(1, 1).CenterPoint()));
    };
    const auto colours = [](C_Buffer& buffer) { sample::WriteInt32s(buffer, {kRed, kGreen}); };

    add("a table", plain);
    add("without lines", [](Element& table) { table.Without(Table::kRowLines); });
    add("with lines between columns", with(Table::kLines));
    add("with numbers of rows", with(Table::kRowNumbers));
    add("coloured", [](Element& table) { table.Colours(kRed, kGreen, kBlue); });
    add("in another font", [](Element& table) { table.Font(2); });
    add("with words that wrap", with(kWordsWrap));
    add("with captions that wrap", with(kCaptionsWrap));
    add("with a selected row", plain, chosen(false));
    add("with a selected row and the keyboard", plain, chosen(true));
    add("without marks", with(kWithoutMarks), chosen(true));
    add("with a red selection", plain, coloured(1, chosen(true)));
    add("with red texts in the selection", plain, coloured(0, chosen(true)));
    add("with a red selection without the keyboard", plain, coloured(3, chosen(false)));
    add("with red texts in it", plain, coloured(2, chosen(false)));
    add("with a green row under the mouse", plain, coloured(4, overRow, kGreen));
    add("with a red text under the mouse", plain, coloured(10, overRow));
    add("with every other row in blue", plain, coloured(5, {}, kBlue));
    add("on red", plain, coloured(8, {}));
    add("with red lines in the header", plain, coloured(9, {}));
    add("with a higher row", plain, Tell(Style(kHigh, kRow, 0)));
    // The row is 40 high here and in the next look, because in a row that just fits its text the
    // top and the bottom would be nearly the same place.
    add("with its texts above", with(kAtTop), Tell(Style(kHigh, kRow, 0)));
    add("with its texts below", with(kAtBottom), Tell(Style(kHigh, kRow, 0)));
    add("with a coloured row", plain, Tell(Style(kUsual, kRow, kColours, colours)));
    // The number of the first column limits the style to a single cell. It is known only from the
    // id that the act receives, so Tell is called inside the act.
    add("with a coloured cell", plain,
        [=](ClientRun& run, int32_t id) { Tell(Style(kUsual, id + 1, kColours, colours))(run, id); });
    add("with a row in another font", plain,
        Tell(Style(kUsual, kRow, kFont, [](C_Buffer& buffer) { buffer.WriteInt16(2); })));
    for (size_t side = 0; side < 4; ++side) {
        static const char* const kSides[] = {"with a thick line 1", "with a thick line 2", "with a thick line 3",
                                             "with a thick line 4"};
        add(kSides[side], plain, [=](ClientRun& run, int32_t id) {
            const auto border = [=](C_Buffer& buffer) {
                // Sends a value for each of the four lines, and only one is not 0: for side 2 they
                // are 0, 0, 0x30000FF, 0.
                for (size_t i = 0; i < 4; ++i)
                    buffer.WriteInt32(i == side ? 0x3000000 | kRed : 0);
            };
            Tell(Style(kUsual, id + 1, kBorders, border))(run, id);
        });
    }
    add("with an empty row", plain, Tell(Style(kUsual, kRow, kEmpty)));
    add("with a hidden row", plain, Tell(Table::Hidden({false, true, false})));
    const Column sortable = [](TextColumn& article) { article.With(TextColumn::kSortable); };
    // Sorted counts columns from 0, whereas Order below wants their numbers, so 0 here is the
    // column that has been made sortable.
    add("in an order", plain, Tell(Table::Sorted(0, 1)), sortable);
    add("in the other order", plain, Tell(Table::Sorted(0, 2)), sortable);
    add("with its columns in another order", plain, [](ClientRun& run, int32_t id) {
        Tell(Table::Order({id + 2, id + 1}))(run, id);
    });

    // For looks in which the first column is changed before the form is shown, so no act is
    // needed.
    const auto column = [&](const char* what, const Column& change) { add(what, plain, {}, change); };
    column("with texts at the right", [](TextColumn& article) { article.Right(); });
    column("with red texts", [](TextColumn& article) { article.Colours(kRed, kNone); });
    column("with a green column", [](TextColumn& article) { article.Colours(kNone, kGreen); });
    column("with a column in another font", [](TextColumn& article) { article.Font(2); });
    column("with equal values in one cell",
           [](TextColumn& article) { article.With(sample::Look<TextColumn>{.style = 0x2000}); });
    column("with room of its own around the texts",
           [](TextColumn& article) { article.With(sample::Look<TextColumn>{.style = 0x4000000}); });
    add("with another caption", plain,
        [](ClientRun& run, int32_t id) { run.Take(Update(kForm).Set(id + 1, TextColumn::Caption("Drinks"))); });
    add("with a picture in a caption", plain, [](ClientRun& run, int32_t id) {
        // The first of the three numbers is the picture in the caption. The next look sends the
        // same one as the third, where it lies behind the text.
        run.Take(Update(kForm).Set(id + 1, {0x20000, [](C_Buffer& buffer) {
                                                sample::WriteInt32s(buffer, {sample::picture::kSave, kNone, kNone});
                                            }}));
    });
    add("with a picture behind a caption", plain, [](ClientRun& run, int32_t id) {
        run.Take(Update(kForm).Set(id + 1, {0x20000, [](C_Buffer& buffer) {
                                                sample::WriteInt32s(buffer, {kNone, kNone, sample::picture::kSave});
                                            }}));
    });
    ExpectDifferentPictures(looks, 170, 110);
}

} // namespace element_looks_test
