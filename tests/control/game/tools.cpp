// Forms that dock to the window of another form. The user undocks them, docks them elsewhere, and closes them.

#include "tests/control/game/kinds.h"

#include "forms/windows/docking_form.h"

namespace game {

namespace {

// The cast is to a reference, so an element of another type throws std::bad_cast instead of giving
// a null pointer.
const C_Fe_DockingForm& AsTool(const C_Client__Element& element)
{
    return dynamic_cast<const C_Fe_DockingForm&>(element);
}

// Measures the frame if the form has one, otherwise the form's own window. The rectangle stays all
// zero if the window cannot be measured.
RECT PlaceOf(const C_Client__Element& element)
{
    RECT rect{};
    platform::GetWindowRect(AsTool(element).GetFrameOrSelf().m_hWnd, &rect);
    return rect;
}

// Both the shown and the told value are written here, so they can be compared as text: 120 and 40
// give "120, 40".
std::string Write(int64_t left, int64_t top)
{
    return std::to_string(left) + ", " + std::to_string(top);
}

} // namespace

const S_Cast kTools{.hasWindows = true, .hasTools = true};

const S_Kind kTool{
    .name = "tool",
    .set = nullptr,
    .shown =
        [](const C_Client__Element& element) {
            const RECT place = PlaceOf(element);
            return Write(place.left, place.top);
        },
    .told = [](const sample::S_Event& event, const std::string&) -> std::optional<std::string> {
        constexpr size_t kWindowLeft = 6, kWindowTop = 7;
        return event.code == COM_Msk_UpdatePosSize
                   ? std::optional(Write(event.GetNumber(kWindowLeft), event.GetNumber(kWindowTop)))
                   : std::nullopt;
    },
    .isSeen = [](const C_Client__Element& element) { return AsTool(element).GetDockedSide() == 0; },
    .handles = [](const C_Client__Element& element) -> std::vector<POINT> {
        // Both points lie near the top edge. A window from 100, 50 with its right edge at 300
        // gives 130, 64 and 290, 60.
        const RECT place = PlaceOf(element);
        return {{place.left + 30, place.top + 14}, {place.right - 10, place.top + 10}};
    },
};

} // namespace game
