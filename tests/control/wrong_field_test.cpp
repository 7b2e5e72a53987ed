// A window shows the forms of two processes, and the server of each is sometimes slow. The user does not wait: he
// clicks fields of both, types into them, and saves. Input may be lost, but no text may get into another field. Once
// both servers are quick again, he can type into each field. BRANCHES chooses other games (game/seeds.h).

#include "tests/control/game/hand.h"
#include "tests/control/game/slow_server.h"

#include "sample/elements/process_panel.h"
#include "sample/processes.h"

#include "control/processes/registry.h"

#include "platform/system/code_pages.h"
#include "platform/system/sleeper.h"
#include "platform/window/thread_calls.h"

#include <gtest/gtest.h>

#include <atomic>
#include <map>

namespace game::branches {

using namespace sample;

constexpr int32_t kDesk = 100, kBranch = 200, kPanel = 150;
constexpr int32_t kParts[] = {5, 6, 7}; // two fields and a button; their numbers are added to that of the form
constexpr int32_t kSave = 7;
constexpr uint32_t kDelays[] = {50, 200, 600, 1000, 1500, 3000};

Form MakeForm(int32_t id)
{
    Form form(id, "Form");
    form.Size(180, 120).Add(PushButton(id + kSave, "Save").At(10, 70, 80, 24));
    for (const int32_t field : {5, 6})
        form.Add(MaskEdit(id + field).At(10, 25 * field - 115, 100, 20).Reports(MaskEdit::kLeaving));
    return form;
}

// The second process has a thread of its own, on which its server answers.
class Branch : public Wire::Server
{
public:
    explicit Branch(uint32_t seed)
        : mDice(seed)
    {
    }

    void Connect(std::map<int32_t, HWND>& windows)
    {
        mFrame = FindMPFProcess(1)->GetWindow();
        const DWORD thread = platform::GetWindowThreadProcessId(mFrame, nullptr);
        bool isConnected = false;
        const auto connect = [&] {
            mController = dynamic_cast<I_MainFrame2&>(*platform::CWnd::FromHandlePermanent(mFrame)).GetController();
            if (mController->IsWaiting()) // a heartbeat still needs the former connection
                return;
            auto wire = std::make_unique<Wire>(*this);
            wire->Know(Commands().Show(MakeForm(kBranch)).GetNews());
            mController->TakeTransport(std::move(wire));
            for (const int32_t part : kParts)
                windows[kBranch + part] = mController->FindElement(kBranch + part)->GetHwnd();
            isConnected = true;
        };
        while (!isConnected) {
            ASSERT_TRUE(platform::RunOnThread(thread, connect, platform::INFINITE));
            platform::Sleep(10);
        }
    }

    std::atomic<bool> isQuick = false;

private:
    void Hear(const S_Event&) override {}
    void KeepWaiting() override
    {
        const uint32_t begin = platform::GetTickCount();
        const uint32_t delay = isQuick ? kDelays[0] : mDice.Pick(kDelays);
        while (platform::GetTickCount() - begin < delay && mController->ContinueWaiting(FD_READ, 0))
            platform::Sleep(10);
    }
    Commands Say() override { return {}; }
    void OnAnswerArrives() override {}
    bool HasClient() override { return platform::IsWindow(mFrame); }

    Dice mDice;
    HWND mFrame = 0;
    C_DeskFrontController* mController = nullptr;
};

// Each field gets a letter of its own.
constexpr std::pair<int32_t, char16_t> kFields[] = {
    {kDesk + 5, u'a'}, {kDesk + 6, u'b'}, {kBranch + 5, u'c'}, {kBranch + 6, u'd'}};

class Branches : public SlowServer
{
public:
    Branches(uint32_t seed, const Teller& tell)
        : SlowServer(seed, tell)
        , mBranch(seed)
    {
        const sample::Server greeter(Commands().Show(MakeForm(kBranch)));
        Commands start;
        start.Show(MakeForm(kDesk).Size(400, 260).Add(ProcessPanel(kPanel).At(200, 10, 190, 130)));
        StartProcess(start, 1, 1, greeter.GetStartText());
        Start(start, 410, 270);
        Run().Take(Update(kDesk).Set(kPanel, ProcessPanel::Process(1)));
        for (const int32_t part : kParts)
            mWindows[kDesk + part] = Run().WindowOf(kDesk + part);
        mBranch.Connect(mWindows);
    }

    std::string Play(const Steps& steps)
    {
        std::vector<S_Deed> deeds;
        for (const uint32_t step : steps) {
            Dice dice(step);
            const auto pause = [&](int longest) { return static_cast<uint32_t>(60 + dice.UpTo(longest)); };
            const auto& [field, letter] = dice.Pick(kFields);
            deeds.push_back({pause(1200), [this, field] { Click(field); }});
            for (int count = 1 + dice.UpTo(4); count > 0; --count)
                deeds.push_back({pause(250), [this, letter] { Type(letter); }});
            if (dice.OneIn(2))
                deeds.push_back({pause(900), [this, form = dice.OneIn(2) ? kDesk : kBranch] { Click(form + kSave); }});
        }
        Do(std::move(deeds), 5000);
        for (const auto& [field, letter] : kFields)
            if (const std::string text = GetText(field); text.find_first_not_of(static_cast<char>(letter)) != text.npos)
                Blame("field " + std::to_string(field) + " has the text " + text);
        mBranch.isQuick = true;
        for (const auto& [field, letter] : kFields) {
            Do({{1000, [this, field] { Click(field); }}, {200, [this] { Type(u'x'); }}}, 1000);
            if (GetText(field).find('x') == std::string::npos)
                Blame("field " + std::to_string(field) + " stays deaf");
        }
        return mFault;
    }

private:
    std::string GetText(int32_t field) { return platform::Utf8FromWide(platform::WindowText(mWindows[field])); }
    void Click(int32_t part)
    {
        Tell("  The user clicks " + std::to_string(part));
        hand::Click(platform::OnScreen(mWindows[part], {20, 10}));
    }
    void Type(char16_t letter)
    {
        Tell(std::string("  The user types ") + static_cast<char>(letter));
        hand::Type({&letter, 1});
    }

    // --- The server of the first process ---

    void Learn(const S_Event&) override {}
    Commands Say() override { return {}; }
    uint32_t ChooseDelay() override { return mBranch.isQuick ? kDelays[0] : mDice.Pick(kDelays); }
    void ActAhead() override // lets the other process go on, too
    {
        while (platform::Sleeper::Current().SleepUntil(platform::Clock::Now() + 1)) {
        }
    }

    Branch mBranch;
    std::map<int32_t, HWND> mWindows;
};

TEST(Branches, TextGetsIntoNoOtherFieldWhileAServerIsSlow)
{
    PlaySeeds<Branches>("BRANCHES", "1-100", 10);
}

} // namespace game::branches
