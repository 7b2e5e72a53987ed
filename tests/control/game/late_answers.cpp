// Clicks, drags and turns of the wheel must have the same result with a slow server as with a quick one, and only once.
// Each is done to each kind of element with both servers. In the end, both must have the same events, and the pictures
// must be equal.
//
//     LATE=month         kinds whose names contain this, everywhere on them
//     LATE=              all kinds so

#include "tests/control/game/hand.h"
#include "tests/control/game/slow_server.h"

#include "sample/box_picture.h"

#include "platform/draw/bitmap.h"
#include "platform/system/system_values.h"
#include "platform/testing/answers.h"
#include "platform/window/thread_queue.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <iostream>

namespace game {

namespace late_answers {

using sample::Commands;
using sample::Element;
using sample::Form;
using sample::MaskEdit;
using sample::S_Event;

enum Id : int32_t { kDesk = 100, kField = 105, kThing = 200 };
constexpr POINT kInField{60, 20};
constexpr uint32_t kSlowly = 700; // milliseconds; the client still keeps input for that long

// --- Actions of the user --------------------------------------------------------------------------------------------

using S_Deed = SlowServer::S_Deed;
using Gesture = std::vector<S_Deed>;

S_Deed Move(uint32_t pause, POINT to)
{
    return {pause, [to] { platform::DisplayInput().OnMouseMove(to); }};
}

S_Deed Turn(POINT at)
{
    return {50, [at] { platform::DisplayInput().OnMouseWheel(-WHEEL_DELTA, at); }};
}

S_Deed Button(uint32_t pause, bool isDown, POINT at, MouseButton button = MouseButton::Left)
{
    return {pause, [=] { platform::DisplayInput().OnMouseButton(button, isDown, at); }};
}

Gesture Click(POINT at)
{
    return {Move(50, at), Button(100, true, at), Button(80, false, at)};
}

// The drag is a single move, since the client only gets the last one of several moves that come while it is busy.
Gesture Drag(POINT from, POINT to)
{
    return {Move(50, from), Button(100, true, from), Move(60, to), Button(60, false, to)};
}

struct S_Gesture
{
    const char* name;
    Gesture (*make)(POINT at);
    bool isDouble = false;
};
constexpr S_Gesture kGestures[] = {
    {"a click", Click},
    {"a double click",
     [](POINT at) {
         Gesture gesture = Click(at);
         gesture.insert(gesture.end(), {Button(100, true, at), Button(80, false, at)});
         return gesture;
     },
     true},
    {"a right click",
     [](POINT at) {
         return Gesture{Move(50, at), Button(100, true, at, MouseButton::Right),
                        Button(80, false, at, MouseButton::Right)};
     }},
    {"a drag to the right",
     [](POINT at) {
         return Drag(at, {at.x + 37, at.y});
     }},
    {"a drag down",
     [](POINT at) {
         return Drag(at, {at.x + 3, at.y + 31});
     }},
    {"a drag into the field", [](POINT at) { return Drag(at, kInField); }},
    {"the wheel",
     [](POINT at) {
         return Gesture{Move(50, at), Turn(at), Turn(at)};
     }},
};

// --- The form -------------------------------------------------------------------------------------------------------

struct S_Outcome
{
    std::vector<std::string> heard;
    std::string whereMouseIs;
    size_t picture = 0;
    bool operator==(const S_Outcome&) const = default;
};

// A form with the element, and a field that has the focus at the beginning.
class Desk : public SlowServer
{
public:
    Desk(const S_Kind& kind, uint32_t delay, sample::Report<> more = {})
        : mDelay(delay)
    {
        platform::SetMonitors({{kScreen, kScreen}});
        platform::Answers().LetBoxesAppear();
        const auto nothing = [](auto&) { return platform::Choice::Cancel; };
        platform::SetChoiceHooks({nothing, nothing, nothing, nothing});
        const Commands start =
            Commands()
                .Formats({{kNumberFormat, "2.#(10).##"}, {kDateFormat, "1dd.MM.yyyy"}, {kEuroFormat, "5<F/>"}})
                .Image(kPicture, "box", sample::DrawBox(0xBFD9F2))
                .Show(Describe(kind, more));
        Start(start, kScreen.right, kScreen.bottom);
    }

    RECT GetPlaceOfThing()
    {
        RECT place{};
        platform::GetWindowRect(Run().Controller().FindElement(kThing)->GetHwnd(), &place);
        return place;
    }

    // Returns the result of the gesture, and the result of a click into the field afterwards.
    std::vector<S_Outcome> Do(Gesture gesture)
    {
        const RECT thing = GetPlaceOfThing();
        std::vector<S_Outcome> outcomes{Carry(std::move(gesture))};
        POINT mouse;
        platform::GetCursorPos(&mouse);
        hand::Press(VK_ESCAPE); // closes menus and lists that have opened
        outcomes.push_back(Carry(Click(kInField)));
        // The element may still scroll then, until the button is released, so the pictures can't be compared.
        if (!PtInRect(&thing, mouse))
            outcomes[0].picture = outcomes[1].picture = 0;
        return outcomes;
    }

    S_Outcome Carry(Gesture gesture)
    {
        constexpr uint32_t kTimeToSee = 10'000;
        SlowServer::Do(std::move(gesture), kTimeToSee);
        return {std::exchange(mHeard, {}), mWhereMouseIs, TakePicture()};
    }

private:
    static Form Describe(const S_Kind& kind, sample::Report<> more)
    {
        Dice dice(3);
        const std::string value = kind.choose(dice, std::to_string(kThing));
        Form desk(kDesk, "Desk");
        desk.Size(400, 300).Add(MaskEdit(kField).At(10, 10, 100, 20).Reports(MaskEdit::kLeaving));
        constexpr uint32_t kClicks = 0x20004; // all bits with which elements report clicks
        const auto events = Element::kLeaving | sample::Report<>{kClicks} | more;
        desk.Add(kind.make(kThing, value).At(20, 50, 200, kind.height).Reports(events));
        int32_t id = kThing;
        for (const S_Kind& part : kind.parts) {
            ++id;
            if (!part.make || (part.isIn && !part.isIn(value)))
                continue;
            Element made = part.make(id, part.choose(dice, value));
            if (made.GetContainer() == 0)
                made.In(kThing);
            desk.Add(made);
        }
        return desk;
    }

    static size_t TakePicture()
    {
        const std::vector<uint32_t> pixels = platform::Screen().Pixels();
        return std::hash<std::string_view>()(
            {reinterpret_cast<const char*>(pixels.data()), pixels.size() * sizeof pixels[0]});
    }

    // Mouse positions are sent as often as there is time for it. So only the last one is compared.
    void Learn(const S_Event& event) override
    {
        const std::string text = testing::PrintToString(event);
        if (event.code == COM_HoverTrigger)
            mWhereMouseIs = text;
        else
            mHeard.push_back(text);
    }
    uint32_t ChooseDelay() override { return mDelay; }
    Commands Say() override { return {}; }

    const uint32_t mDelay;
    std::vector<std::string> mHeard;
    std::string mWhereMouseIs;
};

// --- The test -------------------------------------------------------------------------------------------------------

std::string Spell(const std::vector<S_Outcome>& outcomes)
{
    std::string text;
    for (const S_Outcome& outcome : outcomes) {
        for (const std::string& event : outcome.heard)
            text += "    " + event + '\n';
        if (!outcome.whereMouseIs.empty())
            text += "    " + outcome.whereMouseIs + '\n';
        text += "    and sees " + std::to_string(outcome.picture) + '\n';
    }
    return text;
}

std::vector<POINT> GetPointsIn(const RECT& place)
{
    constexpr LONG kStepX = 29, kStepY = 17;
    std::vector<POINT> points;
    for (LONG y = place.top + 6; y < place.bottom; y += kStepY)
        for (LONG x = place.left + 9; x < place.right; x += kStepX)
            points.push_back({x, y});
    return points;
}

void ExpectSameFromBoth(const S_Kind& kind, const S_Gesture& gesture, POINT at, uint32_t delay = kSlowly)
{
    const auto quick = Desk(kind, 0).Do(gesture.make(at));
    const auto slow = Desk(kind, delay).Do(gesture.make(at));
    // The first click of a double click may open something that covers the place of the second. With a slow server, the
    // second click is then dropped.
    if (slow == quick || (gesture.isDouble && slow == Desk(kind, 0).Do(Click(at))))
        return;
    ADD_FAILURE() << kind.name << ": " << gesture.name << " at " << at.x << ", " << at.y << ". The quick server hears\n"
                  << Spell(quick) << "and the slow one\n"
                  << Spell(slow);
}

bool TakesPart(const S_Kind& kind, std::string_view wanted)
{
    // This script changes its text when it gets the focus, so that other words are under the mouse.
    constexpr std::string_view kShifts = "script with names";
    return kind.make && kind.name != kShifts && std::string_view(kind.name).find(wanted) != std::string_view::npos;
}

std::vector<S_Kind> GetKinds()
{
    const char* const wanted = std::getenv("LATE");
    std::vector<S_Kind> all;
    for (const auto kinds : {GetFieldKinds(), GetTableKinds(), GetComboKinds(), kTrees.kinds, kTableTrees.kinds,
                             kBoxes.kinds, kBars.kinds, kEditors.kinds, kContainers.kinds, kCells.kinds, kViews.kinds,
                             kGraphs.kinds, kLabels.kinds, kDocuments.kinds})
        std::ranges::copy_if(kinds, std::back_inserter(all),
                             [&](const S_Kind& kind) { return TakesPart(kind, wanted ? wanted : ""); });
    return all;
}

TEST(LateAnswers, MouseAndKeysWorkAsWithQuickOnes)
{
    const bool isEverywhere = std::getenv("LATE");
    Dice dice(1);
    for (const S_Kind& kind : GetKinds()) {
        const std::vector<POINT> points = GetPointsIn(Desk(kind, 0).GetPlaceOfThing());
        for (const S_Gesture& gesture : kGestures)
            for (const POINT at : isEverywhere ? points : std::vector{dice.Pick(points)})
                ExpectSameFromBoth(kind, gesture, at);
    }
}

// The press is reported, and the button comes up when the client no longer keeps input.
TEST(LateAnswers, AClickIsCompleteWhenItsReleaseWaits)
{
    constexpr uint32_t kVerySlowly = 1500;
    const S_Kind& month = *std::ranges::find(kViews.kinds, std::string_view("month"), &S_Kind::name);
    for (const POINT at : GetPointsIn(Desk(month, 0).GetPlaceOfThing()))
        ExpectSameFromBoth(month, kGestures[0], at, kVerySlowly);
}

TEST(LateAnswers, ATextThatIsDraggedQuicklyArrives)
{
    const S_Kind& list = *std::ranges::find(GetFieldKinds(), std::string_view("list"), &S_Kind::name);
    Desk desk(list, kSlowly);
    const RECT place = desk.GetPlaceOfThing();
    EXPECT_THAT(desk.Carry(Drag({place.left + 20, place.top + 6}, kInField)).heard,
                testing::Contains("COM_UpdateElement(100, 105, \"Apple juice\")"));
}

// The element also reports typing and asks for tips, but repeated mouse positions must not cause events.
TEST(LateAnswers, DoNotRepeatMouseReports)
{
    for (const S_Kind& kind : GetKinds()) {
        Desk desk(kind, kSlowly, Element::kTyping | Element::kTooltips);
        const RECT place = desk.GetPlaceOfThing();
        const POINT middle{(place.left + place.right) / 2, (place.top + place.bottom) / 2};
        const S_Deed move = Move(900, {middle.x + 1, middle.y});
        Gesture gesture = Click(middle);
        gesture.push_back(move); // comes while the user waits
        desk.Carry(std::move(gesture));
        // Displays send the mouse position again whenever something below the mouse has changed.
        EXPECT_THAT(desk.Carry({move, move}).heard, testing::IsEmpty()) << kind.name;
    }
}

} // namespace late_answers

} // namespace game
