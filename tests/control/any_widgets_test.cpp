// Widgets of all kinds, with any options, while the server changes them and a user works with them.

#include "tests/any_elements.h"

#include "sample/elements/file_button.h"
#include "sample/elements/list_box.h"
#include "sample/elements/month_calendar.h"
#include "sample/elements/ribbon.h"
#include "sample/elements/toolbar.h"

namespace any_widgets_test {

using any::S_Group;
using namespace sample;

// Plays random visits with widgets of many kinds and compares what happens with recorded outcomes.
// The tables pair option bits with the kinds of values that belong to them, and kKinds joins them
// to functions that create the elements. any::Elements draws on kKinds, and any::Play lets server
// and user act on the result. The parameter of the test is the seed throughout, so a failing visit
// can be repeated by its number.
constexpr uint32_t kMovable = 0x80000;

constexpr S_Group kChoice[] = {{0x10000, "text"}, {0x20000, "small"}, {0x40000, "stylesheet"}};
// The third entry refers to the bit of the fourth through kMovable; both numbers must stay equal.
constexpr S_Group kPicture[] = {{0x10000, "picture"},
                                {0x20000, "picture"},
                                {0x40000, "small number small number one one", kMovable},
                                {0x80000, "picture"}};
constexpr S_Group kCaption[] = {{0x10000, "text"}};
constexpr S_Group kList[] = {{0x20000000, "numbers"}, {0x10000000, "texts"}};
constexpr S_Group kMonth[] = {{0x10000, "day"}, {0x20000, "days"}, {0x40000, "colour colour colour colour", 0, true}};
constexpr S_Group kMenuBar[] = {{0x10000, "tone tone tone tone tone tone tone noColour"}};
constexpr S_Group kToolbar[] = {{0x10000, "items"}, {0x20000, "colour"}};
constexpr S_Group kRibbon[] = {{0x10000, "colour colour colour colour small"}};

// The lambdas capture nothing, so they can stand in a constexpr table as plain functions. Those
// with a menu draw it from the chance they are given. A new row or another order may change what a
// seed picks, and with it the recorded outcomes.
constexpr any::S_Kind kKinds[] = {
    {[](int32_t id, Chance&) -> Element { return Label(id, ""); }, "margins", any::kLabel},
    {[](int32_t id, Chance&) -> Element { return PushButton(id, ""); }, "margins hotkey", any::kButton},
    {[](int32_t id, Chance&) -> Element { return CheckBox(id, ""); }, "margins", kChoice},
    {[](int32_t id, Chance&) -> Element { return Element(id, client::COM_CreateToggleButton); }, "margins", kChoice},
    {[](int32_t id, Chance&) -> Element { return Graphic(id, 1); }, any::kContainer, kPicture, true},
    {[](int32_t id, Chance&) -> Element { return GroupBox(id, ""); }, "", kCaption},
    {[](int32_t id, Chance&) -> Element { return ListBox(id, {}); }, "", kList},
    {[](int32_t id, Chance&) -> Element { return MonthCalendar(id, {}); }, "colour colour colour colour", kMonth},
    {[](int32_t id, Chance& chance) -> Element { return MenuBar(id).Menu(any::SomeMenu(chance)); }, "", kMenuBar},
    {[](int32_t id, Chance& chance) -> Element { return Toolbar(id, {}).Menu(any::SomeMenu(chance)); }, "", kToolbar},
    {[](int32_t id, Chance& chance) -> Element { return Ribbon(id).Menu(any::SomeMenu(chance)); }, "", kRibbon},
    {[](int32_t id, Chance&) -> Element { return FileButton(id); }, ""},
    {[](int32_t id, Chance&) -> Element { return Panel(id); }, any::kContainer, {}, true},
};

class AnyWidgets : public testing::TestWithParam<uint32_t>
{
};

TEST_P(AnyWidgets, DoTheSameAsBefore)
{
    const TinySizes tiny(GetParam());
    any::Elements server(GetParam(), kKinds);
    // The seed is part of the key: visit 7 is compared with the entry "widgets 7".
    ExpectOutcome("control/outcomes.txt", "widgets " + std::to_string(GetParam()),
                  any::Play(GetParam(), server, 24, any::User::AlsoAtEdges));
}

// The end of the range is excluded, so the seeds are 1 to 60.
INSTANTIATE_TEST_SUITE_P(Visits, AnyWidgets, testing::Range(1U, 61U));

} // namespace any_widgets_test
