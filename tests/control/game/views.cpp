// Calendars, pictures, and special buttons.

#include "tests/control/game/kinds.h"

#include "sample/elements/choices.h"
#include "sample/elements/file_button.h"

#include "widgets/radio_button.h"

namespace game {

using namespace sample;

namespace views {

// Takes everything from ChoiceOf except the creation command, so the client is told to make a
// toggle button.
class ToggleButton : public ChoiceOf<ToggleButton>
{
public:
    ToggleButton(int32_t id, std::string_view caption, bool isOn)
        : ChoiceOf(id, caption, isOn)
    {
        // The base constructor has already run here, so this value replaces the type that it may
        // have set.
        mType = COM_CreateToggleButton;
    }
};

// Values travel as text. For the toggle button "1" means on and any other text means off, in make
// as well as in set.
const S_Kind kKinds[] = {
    kMonth,
    kPlanner,
    kGroundOfPicture,
    kDrawing,
    {.name = "toggle button",
     .height = 20,
     .make = [](int32_t id, const std::string& value) -> Element { return ToggleButton(id, "Bold", value == "1"); },
     .choose = [](Dice& dice, const std::string&) { return std::to_string(dice.UpTo(2)); },
     .set = [](const std::string& value) { return ToggleButton::Value(value == "1"); },
     .shown =
         [](const C_Client__Element& element) {
             // The cast is to a reference, so an element of another class throws std::bad_cast
             // instead of giving a wrong value.
             return std::to_string(dynamic_cast<const C_Feme_RadioButton&>(element).GetValue());
         },
     .told = [](const S_Event& event, const std::string&) -> std::optional<std::string> {
         // Other events say nothing about the value, and the empty optional tells this apart from
         // "0".
         if (event.code != COM_RB_Clicked)
             return {};
         return std::to_string(event.GetNumber(1));
     },
     .attributes = 0},
    kRibbon,
    {.name = "file button",
     .height = 22,
     .make = [](int32_t id, const std::string&) -> Element { return FileButton(id); }},
};

} // namespace views

const S_Cast kViews{views::kKinds};

} // namespace game
