// Labels, and elements that are anchored to them: a field is placed after the longest of several labels, whose texts
// the server changes.

#include "tests/control/game/kinds.h"

#include "sample/elements/label.h"
#include "sample/elements/panel.h"
#include "sample/elements/reference_line.h"

#include "forms/panel_base.h"
#include "platform/system/code_pages.h"

#include <limits>

namespace game {

using namespace sample;

namespace labels {

// The lengths differ, down to no text at all, so a change can make another label the longest.
std::string ChooseCaption(Dice& dice, const std::string&)
{
    constexpr const char* kCaptions[] = {"", "Tea", "&Bread", "Apples and pears", "Sugar & salt", "Milk^nor cream"};
    return dice.Pick(kCaptions);
}

S_Change SetCaption(const std::string& value)
{
    // The writer keeps its own copy of the text, since it can run after the argument is gone.
    return {0x10000, [value](C_Buffer& buffer) { WriteText(buffer, value); }};
}

// The texts of the game are UTF-8, so what the label holds is converted before it is compared.
std::string ShownCaption(const C_Client__Element& element)
{
    return platform::Utf8FromWide(element.GetLabelText().GetView());
}

// --- Names and a field behind them ----------------------------------------------------------------------------------

constexpr int32_t kGap = 4;
// Distances from the number of the panel. They must match the order in kNames: in a panel 200, the
// names are 201 and 202, the line is 203, and the label behind it is 204.
enum Part : int32_t { kFirstName = 1, kSecondName, kLine, kBehind };

// The two names differ only in their row, so that they stand one below the other.
template <Part kPart>
constexpr S_Kind kName{
    .name = "name",
    .make = [](int32_t id, const std::string& value) -> Element {
        // The width of 10 is just a start, as the right edge follows the text.
        return Label(id, value).At(2, kPart == kFirstName ? 2 : 22, 10, 16).Anchored({.right = Anchor::FitsContent});
    },
    .choose = ChooseCaption,
    .set = SetCaption,
    .shown = ShownCaption,
    .attributes = Label::kVerticallyCentred.attributes, // this attribute only counts when the label is created
    .canBeHidden = true,
};

// In screen coordinates, so that the edges of different elements can be compared. The element must
// have a window.
RECT PlaceOf(const C_Client__Element& element)
{
    RECT rect{};
    platform::GetWindowRect(element.GetHwnd(), &rect);
    return rect;
}

constexpr S_Kind kNames[] = {
    kName<kFirstName>,
    kName<kSecondName>,
    {.name = "line behind the names",
     .make = [](int32_t id, const std::string&) -> Element {
         // Refers to the two names by their numbers, so it has to come directly after them.
         return ReferenceLine(id, {id - 2, id - 1})
             .With(ReferenceLine::kUpright | ReferenceLine::kAtFarBorders | ReferenceLine::kAtTheLast);
     },
     .attributes = 0},
    {.name = "what stands behind the names",
     .make = [](int32_t id, const std::string&) -> Element {
         // The left edge hangs on the line, and the width stays the same. When a longer caption
         // moves the line, this label moves along.
         return Label(id, "here")
             .At(kGap, 12, 30, 16)
             .Anchored({.left = {Anchor::FarEdgeOf, id - 1}, .right = Anchor::KeepsSize});
     },
     .choose = [](Dice&, const std::string&) { return std::string("behind"); },
     .set = [](const std::string&) -> S_Change {
         // Nothing to send: the value results from the layout alone, and the server expects
         // "behind" at all times.
         return {0, [](C_Buffer&) {}};
     },
     .shown =
         [](const C_Client__Element& element) {
             LONG end = std::numeric_limits<LONG>::min(); // a scrolled form has places left of the screen, too
             // Measures the windows themselves and does not ask the line, so a line in the wrong
             // place is noticed. Elements without a window have no edge to measure.
             for (const C_Client__Element* one : element.GetParentElement()->AsPanel()->GetChildren())
                 if (one != &element && one->GetHwnd())
                     end = std::max(end, PlaceOf(*one).right);
             // With names that end at 60 and 95, a left edge at 99 gives 4, the expected gap. At
             // 101, the result is "6 pixels behind", which differs from the known value and so
             // tells how far off it is.
             const LONG gap = PlaceOf(element).left - end;
             return gap == kGap ? std::string("behind") : std::to_string(gap) + " pixels behind";
         },
     .attributes = 0,
     .isSeen =
         [](const C_Client__Element& element) {
             // Names can be hidden, but the measurement above still counts their windows. The gap
             // is therefore not compared while one of them is invisible.
             for (const C_Client__Element* one : element.GetParentElement()->AsPanel()->GetChildren())
                 if (one->GetHwnd() && !platform::IsWindowVisible(one->GetHwnd()))
                     return false;
             return true;
         }},
};

// The attributes repeat what `make` sets, because the default in S_Kind is a different one. The
// panel has no value of its own, only its parts have.
const S_Kind kKinds[] = {
    {.name = "label",
     .height = 20,
     .make = [](int32_t id, const std::string& value) -> Element {
         // Clicks and mouse movements are reported too, so this label also causes events, unlike
         // the one in several lines.
         return Label(id, value).Reports(Label::kClicks | Label::kMouseOver);
     },
     .choose = ChooseCaption,
     .set = SetCaption,
     .shown = ShownCaption,
     .attributes = Label::kVerticallyCentred.attributes},
    {.name = "label in several lines",
     .height = 51,
     .make = [](int32_t id, const std::string& value) -> Element { return Label(id, value).With(Label::kWraps); },
     .choose = ChooseCaption,
     .set = SetCaption,
     .shown = ShownCaption,
     .attributes = Label::kWraps.attributes},
    {.name = "panel with names",
     .height = 51,
     .make = [](int32_t id, const std::string&) -> Element { return Panel(id).Framed(); },
     .parts = kNames},
};

} // namespace labels

// The declaration in kinds.h makes this constant visible to other files. It refers to the array of
// kinds without copying it.
const S_Cast kLabels{labels::kKinds};

} // namespace game
