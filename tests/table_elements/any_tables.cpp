// Tables of all kinds, while the server changes them and a user works in them.
#include "tests/any_fields.h"
#include "tests/any_visit.h"
#include "tests/client_run.h"
#include "tests/outcomes.h"
#include "tests/table/table_user.h"
#include "tests/table_elements/any_table.h"

#include "table_elements/table.h"

#include "platform/dialog/dialog.h"
#include "platform/menu/menu.h"
#include "platform/system/system_values.h"
#include "platform/testing/answers.h"
#include "platform/window/thread_queue.h"

#include <gtest/gtest.h>

#include <mutex>
#include <sstream>

using namespace client;

namespace any_tables {

// Menus, dialogs and drags have loops of their own, which wait for the user. He gives up, or drops what
// he drags in the middle of the table.
void LeaveLoops(C_DeskFrontController& controller)
{
    Screen().Later([&] {
        LeaveLoops(controller);
        if (platform::OpenMenu() || platform::ModalDialog())
            Screen().Key(VK_ESCAPE);
        else if (controller.GetDragDropController().GetDragElement() != -1)
            platform::DisplayInput().OnMouseButton(platform::MouseButton::Left, false, {330, 190});
    });
}

// The server's changes come between the steps of the user, so that both always come in the same order.
std::string Work(uint32_t seed)
{
    constexpr RECT kScreen{0, 0, 660, 380};
    const TinySizes tiny(seed);
    const TestStage stage(true); // with letters that are the same on all systems
    SetMonitors({{kScreen, kScreen}});
    platform::Answers().LetBoxesAppear();
    sample::AnyTable any(seed);
    std::mutex lock;
    std::string heard;
    const sample::Server server(any.Start(), [&](const sample::S_Event& event, sample::Commands&) {
        std::ostringstream text;
        text << event;
        const std::lock_guard guard(lock);
        heard += text.str() + "; ";
    });
    ClientRun run(server, kScreen.right, kScreen.bottom);
    auto& table = run.Find<C_Feme_Tabelle>(sample::AnyTable::kTable);
    TableUser user(table, seed);
    LeaveLoops(run.Controller());
    std::string story;
    for (int step = 0; step < 30; ++step) {
        if (step % 4 == 0)
            run.Take(any.ChangeSomething());
        story += user.Act();
        // Waiting for the server takes some time on the clock, but never the same. So all timers end before the next
        // step.
        Screen().Wait(1000);
        table.Invalidate(); // it may have been painted in another order meanwhile
        Screen().Run();
        const std::vector<uint32_t> pixels = Screen().Pixels();
        if (const char* const folder = std::getenv("PICTURES"))
            Screen().Picture(folder + ("/" + std::to_string(seed) + "-" + std::to_string(step)) + ".png");
        const std::lock_guard guard(lock);
        std::ranges::replace(heard, '\n', ' ');
        story +=
            ": " + DigestOf(pixels.data(), pixels.size() * sizeof pixels[0]) + ' ' + std::exchange(heard, {}) + '\n';
    }
    Screen().DropSteps();
    return story;
}

class AnyTables : public testing::TestWithParam<int>
{
};

// Each test takes several tables, since starting a test takes time, too.
TEST_P(AnyTables, WorkAsBefore)
{
    for (int i = 0; i < 10; ++i) {
        const int seed = GetParam() * 10 + i;
        ExpectOutcome("table_elements/outcomes.txt", "any table " + std::to_string(seed),
                      Work(static_cast<uint32_t>(seed)));
    }
}

INSTANTIATE_TEST_SUITE_P(, AnyTables, testing::Range(0, 6));

// The same kinds of tables with a server that hears of everything, and has menus and tips.
class CuriousServer
{
public:
    explicit CuriousServer(uint32_t seed)
        : mTable(seed)
        , mChance(seed)
    {
        mTable.hasElements = false; // an element that stands in two places at once is painted again and again
        mTable.reportsAll = true;
    }
    sample::Commands Start() { return mTable.Start(); }
    sample::Commands Next() { return std::move(sample::Commands().Change(mTable.ChangeSomething())); }
    void Answer(const sample::S_Event& event, sample::Commands& commands)
    {
        if (event.IsMenuRequest())
            commands.Change(sample::Update(event.form).Menu(event.element, any::SomeMenu(mChance)));
        else if (event.code == COM_TooltipTrigger)
            commands.ShowTip(event.element, "A tip of the server");
    }

private:
    sample::AnyTable mTable;
    Chance mChance;
};

class ReportedTables : public testing::TestWithParam<uint32_t>
{
};

TEST_P(ReportedTables, DoTheSameAsBefore)
{
    const TinySizes tiny(GetParam());
    CuriousServer server(GetParam());
    ExpectOutcome("table_elements/outcomes.txt", "reported table " + std::to_string(GetParam()),
                  any::Play(GetParam(), server, 40));
}

INSTANTIATE_TEST_SUITE_P(Visits, ReportedTables, testing::Range(1U, 25U));

} // namespace any_tables
