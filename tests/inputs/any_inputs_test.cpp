// Fields of all kinds, with any options and formats, while the server changes them and a user types in them.

#include "tests/any_elements.h"

#include "sample/elements/combo_box.h"
#include "sample/elements/date_edit.h"
#include "sample/elements/spin_control.h"
#include "sample/elements/sub_form_combo.h"

namespace any_inputs_test {

using any::S_Group;
using namespace sample;

// Runs sixty plays in which a server and a user act on fields of many kinds, and compares the
// outcome of each with the one stored in a file. The tables pair single bits with words for the
// data that belong to them, and kKinds joins such a table with a function that makes the element.
// The number of the test goes into the sizes, the elements and the play alike, and also names the
// stored outcome.
constexpr S_Group kText[] = {{0x20000, "format"}, {0x10000, "text"}, {0x40000, "text"}, {0x80000, "colour colour"}};
constexpr S_Group kNumber[] = {
    {0x10000, "double"}, {0x20000, "format"}, {0x40000, "text"}, {0x80000, "text yes"}, {0x100000, "colour colour"}};
// A bit has no common meaning across kinds: 0x40000 goes with colours here, but with a text in
// kNumber. A table can therefore not be reused just because the bits look alike.
constexpr S_Group kAmount[] = {{0x10000, "double"}, {0x80000, "text"}, {0x20000, "format"}, {0x40000, "colour colour"}};
constexpr S_Group kDate[] = {{0x10000, "day time"}, {0x20000, "format"}};
constexpr S_Group kSpin[] = {{0x10000, "number"}, {0x20000, "number"}, {0x40000, "number"}};
constexpr S_Group kTextCombo[] = {{0x10000, "format"},  {0x20000, "text"},       {0x40000, "colour colour"},
                                  {0x80000, "picture"}, {0x20000000, "numbers"}, {0x10000000, "texts"}};
constexpr S_Group kNumberCombo[] = {{0x20000, "format"},        {0x10000, "double"},   {0x40000, "text"},
                                    {0x80000, "colour colour"}, {0x100000, "picture"}, {0x20000000, "numbers"},
                                    {0x10000000, "doubles"},    {0x40000000, "text"}};
// The same as kNumberCombo, except that the entry for 0x40000 is left out.
constexpr S_Group kDateCombo[] = {{0x20000, "format"},   {0x10000, "double"},     {0x80000, "colour colour"},
                                  {0x100000, "picture"}, {0x20000000, "numbers"}, {0x10000000, "doubles"},
                                  {0x40000000, "text"}};
constexpr S_Group kSubForm[] = {{0x10000, "place"}, {0x20000, "picture"}};

// The lambdas capture nothing, so they can stand in a constant table. Combos of amounts share the
// groups of those of numbers, while combos of dates need their own.
constexpr any::S_Kind kKinds[] = {
    {[](int32_t id, Chance&) -> Element { return MaskEdit(id); }, "margins", kText},
    {[](int32_t id, Chance&) -> Element { return NumberEdit(id, 0, 1); }, "margins", kNumber},
    {[](int32_t id, Chance&) -> Element { return CurrencyEdit(id, 0, 3); }, "margins", kAmount},
    {[](int32_t id, Chance&) -> Element { return DateEdit(id, {}, 2); }, "margins", kDate},
    {[](int32_t id, Chance&) -> Element { return SpinControl(id, 0, 9, 1); }, "", kSpin},
    {[](int32_t id, Chance&) -> Element { return TextCombo(id, {}); }, "small margins", kTextCombo},
    {[](int32_t id, Chance&) -> Element { return NumberCombo(id, {}, 0, 1); }, "small margins", kNumberCombo},
    {[](int32_t id, Chance&) -> Element { return NumberCombo::OfAmounts(id, {}, 0, 3); }, "small margins",
     kNumberCombo},
    {[](int32_t id, Chance&) -> Element { return NumberCombo::OfDates(id, {}, {}, 2); }, "small margins", kDateCombo},
    {[](int32_t id, Chance&) -> Element { return SubFormCombo(id, 150, 100); }, "", kSubForm, true},
    {[](int32_t id, Chance&) -> Element { return Panel(id); }, any::kContainer, {}, true},
};

class AnyInputs : public testing::TestWithParam<uint32_t>
{
};

TEST_P(AnyInputs, DoTheSameAsBefore)
{
    // It has a name so that it lasts until the end of the test; an unnamed object would be gone
    // before the play begins.
    const TinySizes tiny(GetParam());
    any::Elements server(GetParam(), kKinds);
    // Test 7 looks for the entry "inputs 7", so a change to the range or to this text needs
    // matching entries in the file.
    ExpectOutcome("inputs/outcomes.txt", "inputs " + std::to_string(GetParam()),
                  any::Play(GetParam(), server, 24, any::User::AlsoAtEdges));
}

// The end of the range is not part of it: the numbers are 1 to 60.
INSTANTIATE_TEST_SUITE_P(Visits, AnyInputs, testing::Range(1U, 61U));

} // namespace any_inputs_test
