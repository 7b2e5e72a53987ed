// Containers of all kinds in each other, with any options, while the server changes them and a user works in them.

#include "tests/any_elements.h"

#include "sample/elements/grid_panel.h"
#include "sample/elements/hover_form.h"
#include "sample/elements/reference_line.h"
#include "sample/elements/splitter.h"
#include "sample/elements/sub_form_combo.h"
#include "sample/elements/tab_control.h"
#include "sample/elements/tab_page.h"

namespace any_containers_test {

using any::S_Group;
using namespace sample;

// Builds the table of element kinds from which a seeded server makes containers and what goes in
// them, and plays it against a simulated user. Each small table pairs a group's bit with the
// fields written for it, as a list of words, and kKinds joins such tables to a function that makes
// the element. One seed drives both the server and the user, so a run is named by its seed alone.
constexpr S_Group kCaption[] = {{0x10000, "text"}};
constexpr S_Group kTabs[] = {{0x10000, "element yes"}, {0x20000, "stylesheet"}, {0x40000, "number"}};
constexpr S_Group kPage[] = {{0x10000, "text"},
                             {0x20000, "number"},
                             {0x40000, "picture"},
                             {0x100000, "colour colour"},
                             {0x200000, "stylesheet"}};
constexpr S_Group kBar[] = {{0x10000, "number"}, {0x20000, "picture"}};
constexpr S_Group kHover[] = {{0x10000, "colour"}};
constexpr S_Group kLine[] = {{0x10000, "elements"}};
constexpr S_Group kBox[] = {{0x10000, "one"}};

// Values go by position and the rest keep their defaults, so HoverForm writes 0 in the fifth place
// just to reach the sixth. No maker draws from the Chance it gets, so a kind starts out the same
// for the same id. A Splitter takes two more ids, as in 205, 1205 and 2205, so other ids must keep
// clear of those.
constexpr any::S_Kind kKinds[] = {
    {[](int32_t id, Chance&) -> Element { return Panel(id); }, any::kContainer, {}, true},
    {[](int32_t id, Chance&) -> Element { return GridPanel(id, 4); },
     "design design bars switch empty empty margins small small",
     {},
     true},
    {[](int32_t id, Chance&) -> Element { return TabControl(id); }, any::kContainer, kTabs, true},
    {[](int32_t id, Chance&) -> Element { return TabPage(id, ""); }, any::kContainer, kPage, true,
     client::COM_CreateRegister},
    {[](int32_t id, Chance&) -> Element { return Splitter(id, id + 1000, id + 2000); },
     "design design bars switch empty empty panes", kBar, true},
    {[](int32_t id, Chance&) -> Element { return HoverForm(id, 0); }, "", kHover, true, 0, false},
    {[](int32_t id, Chance&) -> Element { return Element(id, client::COM_CreateGroupboxPanel); }, any::kContainer, kBox,
     true},
    {[](int32_t id, Chance&) -> Element { return Element(id, client::COM_CreateGroupboxV12); }, any::kContainer, kBox,
     true},
    {[](int32_t id, Chance&) -> Element { return Element(id, client::COM_CreateGroupboxV12Border); }, "", kCaption,
     false, client::COM_CreateGroupboxV12},
    {[](int32_t id, Chance&) -> Element { return SubFormCombo(id, 150, 100); }, nullptr, {}, true},
    {[](int32_t id, Chance&) -> Element { return ReferenceLine(id, {}); }, "", kLine},
    {[](int32_t id, Chance&) -> Element { return GroupBox(id, ""); }, "", kCaption},
    {[](int32_t id, Chance&) -> Element { return MaskEdit(id, "Anna"); }, nullptr},
    {[](int32_t id, Chance&) -> Element { return Label(id, ""); }, "margins", any::kLabel},
    {[](int32_t id, Chance&) -> Element { return PushButton(id, ""); }, "margins hotkey", any::kButton},
    {[](int32_t id, Chance&) -> Element { return RadioButton(id, "&Radio"); }, nullptr},
};

class AnyContainers : public testing::TestWithParam<uint32_t>
{
};

TEST_P(AnyContainers, DoTheSameAsBefore)
{
    any::Elements server(GetParam(), kKinds);
    // The key holds the seed, as in "containers 7", so each run has an outcome of its own in a
    // file that the other form tests use too.
    ExpectOutcome("forms/outcomes.txt", "containers " + std::to_string(GetParam()),
                  any::Play(GetParam(), server, 24, any::User::AlsoAtEdges));
}

// Range leaves out its end, so the seeds are 1 to 40.
INSTANTIATE_TEST_SUITE_P(Visits, AnyContainers, testing::Range(1U, 41U));

} // namespace any_containers_test
