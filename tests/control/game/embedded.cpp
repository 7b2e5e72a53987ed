// Components of other programs: gauges that both the server and the user can turn. The server sends commands to the
// object in the element.

#include "tests/control/game/kinds.h"

#include "sample/applications/boiler/boiler.h"
#include "sample/commands.h"
#include "sample/elements/component.h"

#include "embedding/automation_calls.h"
#include "embedding/control_element.h"

namespace game {

using namespace sample;

namespace embedded {

constexpr int32_t kFirstObject = 100'000; // larger than the numbers of all elements
constexpr int32_t kTurned = 1;

// The object gets its own number beside the element's, so gauge 7 drives object 100007. The
// command of this kind computes the same sum; if the two differed, a changed value would not reach
// the object. The text must be a number, or std::stod throws.
Element MakeGauge(int32_t id, const std::string& value)
{
    return Component(id, "{6A1D5E10-3C7F-4B52-9E21-0C5A7B114201}", kFirstObject + id)
        .Library(Boiler::FindComponent("gauge"))
        .Property("Value", std::stod(value))
        .Hears(kTurned, "Turned");
}

std::string ShownPressure(const C_Client__Element& element)
{
    // The value is read from the object itself, so the test sees what the gauge holds and not what
    // was last sent to it.
    constexpr DISPID kValue = 1;
    auto& gauge = const_cast<C_Feme_ActiveXControl&>(dynamic_cast<const C_Feme_ActiveXControl&>(element));
    platform::Variant value;
    const platform::ComPtr<platform::IDispatch> object = gauge.GetControl().GetDispatch();
    if (!object || DispatchPropertyGet(kValue, object.Get(), &value) != platform::S_OK)
        return "nothing";
    return std::to_string(value.dblVal);
}

// There is no set function here: the server changes a gauge with a command to its object. The
// values go in tens from 0 to 100.
constexpr S_Kind kKinds[] = {
    {.name = "gauge",
     .height = 115,
     .make = MakeGauge,
     .choose = [](Dice& dice, const std::string&) { return std::to_string(static_cast<double>(dice.UpTo(11)) * 10); },
     .shown = ShownPressure,
     .told = [](const S_Event& event, const std::string&) -> std::optional<std::string> {
         return event.code == COM_AX_Control_Notify ? std::optional(std::to_string(event.GetDouble())) : std::nullopt;
     },
     .attributes = 0,
     .isAnswered = true,
     .textOf =
         [](const std::string& value) { // events have fewer digits
             // Both sides are rounded to hundredths before they are compared, so 33.333333 and
             // 33.33 both become "33.330000".
             constexpr double kDigits = 100;
             return std::to_string(std::round(std::stod(value) * kDigits) / kDigits);
         },
     .command =
         [](int32_t id, const std::string& value, int32_t request, Commands& commands) {
             commands.Ask(COM_AX_OOB_SetProperty, request,
                          Component::SetProperty(kFirstObject + id, "Value", std::stod(value)));
         }},
};

} // namespace embedded

const S_Cast kEmbedded{embedded::kKinds};

} // namespace game
