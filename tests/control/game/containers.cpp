// Containers that have a value.

#include "tests/control/game/kinds.h"

#include "sample/elements/tab_control.h"

#include "forms/containers/tab_control.h"
#include "forms/containers/tab_page.h"

namespace game {

using sample::Element;
using sample::S_Event;
using sample::TabControl;

const S_Kind kTabs = {
    "tab control",
    0,
    [](int32_t id, const std::string& value) -> Element { return TabControl(id, std::stoi(value)); },
    [](Dice& dice, const std::string& id) { return std::to_string(std::stoi(id) + 1 + dice.UpTo(2)); },
    [](const std::string& value) { return TabControl::Page(std::stoi(value)); },
    [](const C_Client__Element& element) {
        return std::to_string(dynamic_cast<const C_Feme_Register&>(element).GetCurrentPage()->GetId());
    },
    [](const S_Event& event, const std::string&) {
        return event.code == COM_Reg_TabSelect ? std::optional(std::to_string(event.GetNumber())) : std::nullopt;
    },
    false,
    0,
};

} // namespace game
