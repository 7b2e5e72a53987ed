// All elements can be reached with Tab and Ctrl+Tab, in both directions, and the focus never gets stuck in one of them.

#include "tests/client_run.h"

#include "forms/window_owners.h"
#include "sample/applications/address_book/address_book.h"
#include "sample/applications/boiler/boiler.h"
#include "sample/applications/branches/branches.h"
#include "sample/applications/kinds/kinds.h"
#include "sample/applications/letter/letter.h"
#include "sample/applications/office/office.h"
#include "sample/applications/order_desk/order_desk.h"
#include "sample/applications/planner/planner.h"
#include "sample/applications/showroom/showroom.h"
#include "sample/applications/stock/stock.h"
#include "sample/applications/workplace/workplace.h"
#include "sample/applications/workshop/workshop.h"

#include <gtest/gtest.h>

#include <chrono>
#include <map>
#include <random>
#include <set>
#include <thread>

using namespace client;

namespace keyboard_walk_test {

// Columns are left out, since their table has the focus, and so are radio buttons, since a group has only one stop.
bool IsStop(const C_Client__Element& element)
{
    return element.GetForm() != &element &&
           element.GetForm()->IsFocusCandidate(const_cast<C_Client__Element&>(element)) &&
           !element.HasStyle(kNoTabStop) && !element.Is(kColumn) && !element.Is(kRadioButton) &&
           (!element.AsPanel() || element.Is(kOneTabStop));
}

// Goes some steps in one direction, then some in the other. Returns the windows that had the focus.
std::set<HWND> WalkAtRandom(const C_DeskFrontController& controller)
{
    constexpr int kSteps = 700, kTurns = 12, kTooLong = 12;
    std::mt19937 random(1);
    std::set<HWND> windows;
    std::set<int32_t> visited;
    std::map<std::pair<int32_t, bool>, int> stays; // the number of steps in an element, for each direction
    bool backwards = false;
    for (int step = 0; step < kSteps; ++step) {
        const auto where = [] {
            const C_Client__Element* element = FindElementAround(platform::GetFocus());
            return element ? element->GetId() : -1;
        };
        const int32_t id = where();
        visited.insert(id);
        windows.insert(platform::GetFocus());
        if (random() % kTurns == 0)
            backwards = random() % 3 == 0;
        const bool withCtrl = random() % 2;
        if (withCtrl)
            Screen().HoldKey(VK_CONTROL);
        if (backwards)
            Screen().HoldKey(VK_SHIFT);
        Screen().Key(VK_TAB).LetKeyGo(VK_SHIFT).LetKeyGo(VK_CONTROL);
        int& stay = stays[{id, backwards}];
        stay = where() != id ? 0 : stay + withCtrl;
        EXPECT_NE(stay, kTooLong) << "the keyboard is trapped in " << id << (backwards ? ", backwards" : "");
    }
    for (const C_Client__Element* element : controller.GetElements())
        EXPECT_TRUE(!IsStop(*element) || visited.contains(element->GetId())) << "never came to " << element->GetId();
    return windows;
}

// Goes once around the form that has the focus, by Tab, and by Ctrl+Tab where Tab writes. Each stop comes once, and
// looks different while it has the focus.
void WalkOneWay(const C_DeskFrontController& controller, bool backwards)
{
    constexpr int kTooLong = 100;
    const auto getFocused = [] { return FindElementAround(platform::GetFocus()); };
    const C_Client__Element* const first = getFocused();
    ASSERT_TRUE(first);
    std::set<const C_Client__Element*> visited;
    for (const C_Client__Element* element = first; visited.insert(element).second;) {
        const HWND window = element->GetHwnd();
        const std::vector<uint32_t> withFocus = Screen().Pixels(window);
        if (backwards)
            Screen().HoldKey(VK_SHIFT);
        // Tab goes around the nodes of a graph and into their fields, so only Ctrl+Tab leads back out of it.
        const bool isLeft = backwards && element->GetContainerKind() == ContainerKind::Other;
        for (int i = 0; i < kTooLong && !isLeft && getFocused() == element; ++i)
            Screen().Key(VK_TAB);
        if (getFocused() == element)
            Screen().Key(VK_TAB, {VK_CONTROL});
        Screen().LetKeyGo(VK_SHIFT).Wait(1000);
        const bool drawsItself = element->GetTypeCode() == COM_CreateAX_Control;
        EXPECT_TRUE(drawsItself || Screen().Pixels(window) != withFocus) << "no focus is seen in " << element->GetId();
        element = getFocused();
        ASSERT_TRUE(element);
        EXPECT_TRUE(element == first || !visited.contains(element)) << "came twice to " << element->GetId();
    }
    for (const C_Client__Element* element : controller.GetElements())
        EXPECT_TRUE(element->GetForm() != first->GetForm() || !IsStop(*element) || visited.contains(element))
            << "never came to " << element->GetId();
}

void WalkRound(const C_DeskFrontController& controller)
{
    for (const bool backwards : {false, true}) {
        SCOPED_TRACE(backwards ? "backwards" : "forwards");
        WalkOneWay(controller, backwards);
    }
}

template <class Application> class KeyboardWalk : public testing::Test
{
};
using Applications =
    testing::Types<sample::AddressBook, sample::Boiler, sample::Branches, sample::Kinds, sample::Letter, sample::Office,
                   sample::OrderDesk, sample::Planner, sample::Showroom, sample::Stock, sample::Workshop>;
TYPED_TEST_SUITE(KeyboardWalk, Applications);

TYPED_TEST(KeyboardWalk, LeadsEverywhere)
{
    const TestStage stage;
    TypeParam application;
    sample::Server server(application.Start(), [&](const sample::S_Event& event, sample::Commands& commands) {
        application.Answer(event, commands);
    });
    ClientRun run(server, 700, 520);
    WalkAtRandom(run.Controller());
}

TYPED_TEST(KeyboardWalk, ComesToEachFieldOnce)
{
    const TestStage stage;
    TypeParam application;
    sample::Server server(application.Start(), [&](const sample::S_Event& event, sample::Commands& commands) {
        application.Answer(event, commands);
    });
    ClientRun run(server, 700, 520);
    Screen().Wait(1000).Key(VK_TAB); // the first focus may be on a radio button that is not the stop of its group
    WalkRound(run.Controller());
}

TEST(KeyboardWalkOfTheOffice, ReachesEachFieldOfALetter)
{
    const TestStage stage;
    sample::Office application;
    sample::Server server(application.Start(), [&](const sample::S_Event& event, sample::Commands& commands) {
        application.Answer(event, commands);
    });
    ClientRun run(server, 700, 520);
    Screen().Wait(1000).Key('N', {VK_MENU}).Wait(1000); // a new letter
    ASSERT_TRUE(Screen().Find(u"Thank you for your letter."));
    WalkRound(run.Controller());
    platform::SetFocus(Screen().Find(u"Thank you for your letter.")); // in a form of its own
    Screen().Run();
    WalkRound(run.Controller());
}

// Each process has a thread of its own.
TEST(KeyboardWalkOfProcesses, LeadsThroughTheFormsOfAllProcesses)
{
    const TestStage stage;
    sample::Workplace application;
    sample::Server server(application.Start(), [&](const sample::S_Event& event, sample::Commands& commands) {
        application.Answer(event, commands);
    });
    ClientRun run(server, 700, 520);
    const auto isReady = [] {
        const HWND last = Screen().Find(u"Send it");
        return last && IsWindowVisible(last);
    };
    for (int i = 0; i < 500 && !isReady(); ++i) {
        run.Controller().SendHeartbeat(true);
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        Screen().Run();
    }
    const std::set<HWND> windows = WalkAtRandom(run.Controller());
    for (const char16_t* button : {u"Order 5 crates", u"Count them", u"Send it"})
        EXPECT_TRUE(windows.contains(Screen().Find(button))) << Utf8FromWide(button);
    EXPECT_EQ(windows.size(), 4u) << "and the name";
}

} // namespace keyboard_walk_test
