// The user enters a plan by keys and mouse while the server is slow: quickly, with commands in between, and without
// waiting for answers. All input must count in its order, except for one piece: the client drops input that comes after
// 750 ms of waiting, or that was pressed before a question came. It drops it up to the user's first pause. Then the
// user sees the loss, and stops. PLANS chooses other games (seeds.h).

#include "tests/control/game/hand.h"
#include "tests/control/game/plan_desk.h"
#include "tests/control/game/slow_server.h"

#include "base/process/message_box.h"
#include "forms/form.h"
#include "forms/window_owners.h"
#include "forms/windows/form_tooltip.h"

#include "platform/dialog/message_box.h"
#include "platform/window/input.h"
#include "platform/window/thread_queue.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace game::plan {

namespace plans {

using sample::Commands;
using sample::Element;
using sample::Form;
using sample::MaskEdit;
using sample::S_Event;
using sample::Update;

constexpr int32_t kMessage = 7;
constexpr uint32_t kPatience = 750; // milliseconds of waiting, after which the client drops input
constexpr uint32_t kPause = 1000;   // milliseconds; input after such a pause counts again

// The next action of the user.
struct S_Step
{
    std::string what;
    uint32_t pause; // milliseconds before the action
    std::function<void(POINT point)> act;
    Texts expected;                                       // all values after the action
    std::function<std::optional<POINT>()> find = nullptr; // the point to click
    bool looks = false;                                   // he sees the screen before he acts
};

// --- The plan -------------------------------------------------------------------------------------------------------

class Planner
{
public:
    explicit Planner(const PlanDesk& desk)
        : mDesk(desk)
    {
    }

    std::vector<S_Step> Write(const Steps& steps)
    {
        for (size_t step = 0; step < steps.size(); ++step) {
            mDice = Dice(steps[step]);
            const char letter = kLetters[step];
            if (mGroup && mNext < mGroup->size() && !mDice.OneIn(3))
                PressTab();
            else if (!GoElsewhere(letter))
                break;
            Enter((*mGroup)[mNext++], letter);
            if (mDice.OneIn(5))
                Command();
        }
        return std::move(mDeeds);
    }

private:
    S_Step& Add(std::string what, int pause, std::function<void(POINT)> act)
    {
        mDeeds.push_back({std::move(what), static_cast<uint32_t>(pause), std::move(act), mTexts});
        return mDeeds.back();
    }

    void Press(std::string what, int key, std::initializer_list<int> held = {})
    {
        Add("presses " + std::move(what), 60 + mDice.UpTo(200), [key, keys = std::vector<int>(held)](POINT) {
            keys.empty() ? hand::Press(key) : hand::Press(key, {keys[0]});
        });
    }

    S_Step& Click(std::string what, std::function<std::optional<POINT>()> find)
    {
        S_Step& deed = Add("clicks " + std::move(what), 300 + mDice.UpTo(900), [](POINT point) { hand::Click(point); });
        deed.find = std::move(find);
        return deed;
    }

    void PressTab()
    {
        Press("Tab", VK_TAB);
        mbIsChosen = false;
    }

    // Goes to a place where the user has not been yet. Returns false when there is none.
    bool GoElsewhere(char letter)
    {
        if (mGroup)
            mGroup->erase(mGroup->begin(), mGroup->begin() + static_cast<std::ptrdiff_t>(mNext));
        mGroup = nullptr;
        std::vector<std::vector<S_Place>*> open;
        for (auto& group : mLeft)
            if (!group.empty())
                open.push_back(&group);
        if (open.empty())
            return false;
        mGroup = mDice.Pick(open);
        mNext = static_cast<size_t>(mDice.UpTo(mGroup->size()));
        const S_Place place = (*mGroup)[mNext];
        if (const int32_t page = place.GetPage(); page && std::exchange(mPage, page) != page) {
            Click("the tab of " + std::to_string(page), [&desk = mDesk, page] { return desk.FindTab(page); });
            if (mDice.OneIn(2)) {
                PressTab();
                return true;
            }
        }
        S_Step& click = Click(Name(place), [&desk = mDesk, place, letter] { return desk.Find(place, letter); });
        mbIsChosen = !place.IsCell() && !place.IsField();
        if (mbIsChosen)
            click.expected[place] = mTexts[place] = place.element == kBox ? '1' : letter;
        click.looks = place.element == kEntries; // a click on a row counts again, and nobody finds it unseen
        return true;
    }

    void Enter(const S_Place& place, char letter)
    {
        if (mbIsChosen)
            return;
        if (place.element == kBox) {
            mTexts[place] = '1';
            Press("Space", VK_SPACE);
            return;
        }
        const bool isText = place.IsCell() || place.IsField();
        for (int count = isText ? 1 + mDice.UpTo(3) : 1; count > 0; --count) {
            mTexts[place] += letter;
            Type(letter);
        }
    }

    // He makes no pause in which he could see a question.
    void Type(char letter)
    {
        Add(std::string("types ") + letter, 50 + mDice.UpTo(240), [letter](POINT) {
            const auto text = static_cast<char16_t>(letter);
            hand::Type({&text, 1});
        });
    }

    // Gives a command. The focus stays in its place, unless the command is the button "Save".
    void Command()
    {
        const bool isInLetter = (*mGroup)[0].element >= kLetter;
        const char letter = isInLetter ? '!' : "s5abc!"[mDice.UpTo(6)];
        if (letter >= 'a' && letter <= 'c')
            Press("Alt+O", 'O', {VK_MENU});
        mTexts[kOrders] += letter;
        switch (letter) {
        case 's': Press("Ctrl+S", 'S', {VK_CONTROL}); break;
        case '5': Press("F5", VK_F4 + 1); break;
        case '!':
            Click("Save", [&desk = mDesk] { return desk.Find({kSave}, 0); });
            mNext = mGroup->size();
            break;
        default: Type(letter);
        }
    }

    Dice mDice{0};
    const PlanDesk& mDesk;
    std::vector<S_Step> mDeeds;
    std::vector<std::vector<S_Place>> mLeft = mDesk.GetGroups();
    std::vector<S_Place>* mGroup = nullptr;
    size_t mNext = 0; // the next place in the group
    int32_t mPage = kFirstPage;
    bool mbIsChosen = false; // the click that led there has already chosen the value
    Texts mTexts;
};

// --- The execution of the plan --------------------------------------------------------------------------------------

class Plan : public SlowServer
{
public:
    Plan(uint32_t seed, const Teller& tell)
        : SlowServer(seed, tell)
    {
        Start(PlanDesk::Show(), 410, 270);
        platform::SetWindowPos(platform::GetAncestor(mDesk.GetWindow(kFirstLine), platform::GA_ROOT), 0, 420, 0, 0, 0,
                               platform::SWP_NOSIZE | platform::SWP_NOZORDER | platform::SWP_NOACTIVATE);
        platform::Screen().Run();
        GoTo(platform::GetActiveWindow());
    }

    std::string Play(const Steps& steps)
    {
        std::vector<S_Deed> deeds;
        for (const S_Step& deed : Planner(mDesk).Write(steps))
            deeds.push_back({deed.pause, [this, deed] { Act(deed); }});
        Do(std::move(deeds), 5000);
        return Judge();
    }

private:
    // Tells the client which window is in front, as a display does.
    void GoTo(HWND window)
    {
        if (std::exchange(mFront, window) != window)
            platform::DisplayInput().OnFocusChanged(window);
    }

    void Act(const S_Step& deed)
    {
        const std::optional<POINT> point = deed.find ? deed.find() : POINT{};
        const bool looks = deed.looks || deed.pause >= kPause || !mbIsTyping;
        if (!point || (looks && mbHasLost)) {
            Tell("The user sees that he has to stop.");
            return Stop();
        }
        if (deed.find && mDice.OneIn(5)) {
            Tell("  The user looks at another program");
            GoTo(0);
        }
        Tell("  The user " + deed.what);
        const HWND front =
            deed.find ? platform::GetAncestor(platform::WindowFromPoint(*point), platform::GA_ROOT) : mFront;
        if (mDice.OneIn(2)) // some window managers activate a window before it gets the click, others after it
            GoTo(front);
        deed.act(*point);
        GoTo(front);
        mbIsTyping = !deed.find;
        mStates.push_back(deed.expected);
        mNumbers.push_back(FindWaiting(true));
        if (!mbHasLost)
            mCounting = mStates.size();
    }

    // The number of the last input that the client has not handled yet, or of the first.
    static uint64_t FindWaiting(bool isLast)
    {
        const platform::TreeLock lock;
        std::vector<uint64_t> numbers{UINT64_MAX};
        for (const platform::RawInput& input : platform::Input().waiting)
            if (input.IsAction())
                numbers.insert(numbers.end() - 1, input.serial);
        return isLast && numbers.size() > 1 ? numbers[numbers.size() - 2] : numbers[0];
    }

    // --- The server ---

    void Learn(const S_Event& event) override
    {
        if (event.IsValueOf(event.element))
            mKnown[{event.element}] = event.GetText();
        else if (event.IsCellOf(event.element))
            mKnown[{event.element, event.GetRow()}] = event.GetText();
        else if (event.IsSelectionOf(kEntries))
            mKnown[{kEntries}] = event.GetText();
        else if (event.IsClick(kBox))
            mKnown[{kBox}] = event.IsOn() ? "1" : "";
        else if (event.IsClick(kSave))
            TakeOrder('!');
        else if (event.IsShortcut(sample::Ctrl + sample::Key::S))
            TakeOrder('s');
        else if (event.IsShortcut(sample::Key::F5))
            TakeOrder('5');
        else if (event.code == COM_MenuItemSelected)
            TakeOrder(static_cast<char>(event.GetItem()));
        else if (!mbIsOver && event.IsAnswerTo(kMessage))
            Blame("a question was answered unseen");
    }

    // When the server gets a command, it must have all values that were entered before it.
    void TakeOrder(char letter)
    {
        if (mbIsOver)
            return;
        const std::string& orders = mKnown[kOrders] += letter;
        const auto state = std::ranges::find_if(mStates, [&](const Texts& texts) {
            const auto entry = texts.find(kOrders);
            return entry != texts.end() && entry->second == orders;
        });
        if (state == mStates.end())
            Blame("nobody has given the order " + orders);
        else if (!Agrees(mKnown, *state) || !Agrees(*state, mKnown))
            Blame("with the order " + orders + " the server knows " + Describe(mKnown) + "\n  where the plan was " +
                  Describe(*state));
    }

    void KeepWaiting() override
    {
        if (mbIsOver)
            return;
        if (Run().Controller().GetWaitElapsed() == 0)
            mBeforeWait =
                static_cast<size_t>(std::ranges::lower_bound(mNumbers, FindWaiting(false)) - mNumbers.begin());
        SlowServer::KeepWaiting();
        // Only a wait for something that the user wants drops input. The user does not know about others.
        if (Run().Controller().GetRules().mbIsAwaited && Run().Controller().GetWaitElapsed() >= kPatience)
            LoseSince(mBeforeWait);
    }

    uint32_t ChooseDelay() override
    {
        constexpr uint32_t kDelays[] = {50, 200, 500, 700, 1000, 1500, 3000};
        return kDelays[mDice.UpTo(mbIsQuick ? 4 : 7)];
    }

    // The actions from this one on are dropped, and so is the rest of the input until a pause.
    void LoseSince(size_t deed)
    {
        if (mbHasLost || deed == mStates.size())
            return;
        mbHasLost = true;
        mCounting = deed;
    }

    // The input that is still waiting may be for the element that changes, so it is dropped. If none is waiting, the
    // user sees the change first.
    Commands Surprise(const std::string& how, Commands commands)
    {
        Tell("    It " + how);
        LoseSince(mBeforeWait);
        mbHasLost = mbMayHaveLost = true;
        return commands;
    }

    Commands Say() override
    {
        if (mbIsOver || IsDone() || mbHasLost)
            return {};
        const int32_t field = kFirstField + mDice.UpTo(kFields);
        switch (mbIsCalm ? 6 + mDice.UpTo(9) : mDice.UpTo(24)) {
        case 3:
        case 4:
        case 5: return Surprise("asks", Commands().Message(kMessage, "Order", "Go?", sample::MessageKind::YesNo));
        case 6:
        case 7: return Commands().Change(Update(kDesk).Caption(kRemark, "Remark " + std::to_string(mDice.UpTo(9))));
        case 8:
        case 9: {
            const auto known = mKnown.find({field});
            return known == mKnown.end() || field == mLastEcho
                       ? Commands()
                       : Commands().Change(Update(kDesk).Set(mLastEcho = field, MaskEdit::Value(known->second)));
        }
        default: return {};
        }
    }

    // --- The end ---

    Texts GetShown()
    {
        Texts shown;
        for (const std::vector<S_Place>& group : mDesk.GetGroups())
            for (const S_Place& place : group)
                if (const auto text = mDesk.GetShown(place))
                    shown[place] = *text;
        shown[kOrders] = mKnown[kOrders];
        return shown;
    }

    static bool Agrees(const Texts& shown, const Texts& expected)
    {
        return std::ranges::all_of(shown, [&](const auto& entry) {
            const auto& [place, text] = entry;
            const auto wanted = expected.find(place);
            return text == (wanted == expected.end() ? "" : wanted->second);
        });
    }

    std::string Judge()
    {
        if (!mFault.empty())
            return mFault;
        mbIsOver = true;
        const Texts shown = GetShown();
        const auto isState = [&](size_t count) { return Agrees(shown, count == 0 ? Texts() : mStates[count - 1]); };
        bool isRight = isState(mCounting);
        for (size_t count = mCounting; mbMayHaveLost && count <= mStates.size(); ++count)
            isRight |= isState(count);
        if (!isRight)
            return "there is " + Describe(shown) + "\n  in place of " +
                   Describe(mCounting == 0 ? Texts() : mStates[mCounting - 1]);
        return {};
    }

    const bool mbIsQuick = mDice.OneIn(2); // true: the server always answers before the client drops input
    const bool mbIsCalm = mDice.OneIn(2);  // true: the server makes no changes that the user would have to notice
    PlanDesk mDesk{[this]() -> C_DeskFrontController& { return Run().Controller(); }};
    std::vector<Texts> mStates;     // the expected values after each action
    std::vector<uint64_t> mNumbers; // the numbers by which the client knows the inputs
    size_t mCounting = 0;           // the number of actions whose result must be there
    size_t mBeforeWait = 0;
    Texts mKnown;
    HWND mFront = 0; // the window that the display has in front
    int32_t mLastEcho = 0;
    bool mbIsTyping = false;
    bool mbHasLost = false;     // some of the input was dropped
    bool mbMayHaveLost = false; // it is possible that nothing was dropped, if the input came early enough
    bool mbIsOver = false;
};

TEST(Plans, InputCountsInOrderExceptForOneDroppedPiece)
{
    PlaySeeds<Plan>("PLANS", "1-400", 8);
}

// --- Single waits ---------------------------------------------------------------------------------------------------

class LongOrder : public SlowServer
{
public:
    LongOrder() { Start(PlanDesk::Show(), 410, 270); }

    // The server needs `delay` for the first command, and is quick afterwards. Returns the commands that it got, and
    // the text of the first field.
    std::string Do(uint32_t delay, std::vector<std::pair<uint32_t, std::function<void(LongOrder&)>>> deeds)
    {
        mDelay = delay;
        std::vector<S_Deed> all{{50, [this] { Click(kSave); }}};
        for (auto& [pause, act] : deeds)
            all.push_back({pause, [this, act] { act(*this); }});
        SlowServer::Do(std::move(all), 3000);
        return mOrders + ' ' + *mDesk.GetShown({kFirstField});
    }
    void Click(int32_t element) { hand::Click(*mDesk.Find({element}, 'a')); }
    bool ShowsTip() { return Run().Controller().FindForm(kDesk)->GetToolTip()->GetWindow().IsShown(); }

private:
    void Learn(const S_Event& event) override
    {
        mOrders += event.IsClick(kSave) ? "S" : event.IsShortcut(sample::Key::F5) ? "5" : "";
    }
    uint32_t ChooseDelay() override { return std::exchange(mDelay, 50); }
    Commands Say() override { return {}; }

    PlanDesk mDesk{[this]() -> C_DeskFrontController& { return Run().Controller(); }};
    uint32_t mDelay = 50;
    std::string mOrders;
};

TEST(SlowAnswers, InputDuringAShortWaitCounts)
{
    const auto field = [](LongOrder& desk) { desk.Click(kFirstField); };
    const auto save = [](LongOrder& desk) { desk.Click(kSave); };
    const auto letter = [](LongOrder&) { hand::Type(u"a"); };
    const auto f5 = [](LongOrder&) { hand::Press(VK_F4 + 1); };
    const struct
    {
        const char* what;
        uint32_t delay;
        std::vector<std::pair<uint32_t, std::function<void(LongOrder&)>>> deeds;
        const char* outcome;
    } cases[] = {
        {"a quick answer", 700, {{100, field}, {100, letter}, {100, f5}}, "S5 a"},
        {"a slow one", 1500, {{100, field}, {100, letter}, {100, f5}}, "S "},
        {"a late click", 1500, {{1200, save}}, "S "},
        {"the rest of a sentence", 1500, {{1200, field}, {200, letter}, {200, letter}, {200, letter}}, "S "},
        {"what comes after a pause", 1500, {{1200, field}, {200, letter}, {600, field}, {200, letter}}, "S a"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(LongOrder().Do(c.delay, c.deeds), c.outcome) << c.what;
}

TEST(SlowAnswers, TheTipStaysAsLongAsInputIsDropped)
{
    const auto type = [](bool isTipShown) {
        return [isTipShown](LongOrder& desk) {
            EXPECT_EQ(desk.ShowsTip(), isTipShown);
            hand::Type(u"a");
        };
    };
    constexpr uint32_t kDelay = 1500;
    LongOrder().Do(kDelay,
                   {{1200, type(false)}, {200, type(true)}, {300, type(true)}, {300, type(true)}, {1100, type(false)}});
}

// The server hangs for 20 s, either after a click or while it gets what is typed.
class Hang : public SlowServer
{
public:
    explicit Hang(bool isWanted)
    {
        Form letter(kLetter, "Letter");
        letter.Size(200, 100).Add(MaskEdit(kFirstLine).At(10, 10, 100, 20).Reports(MaskEdit::kTyping));
        letter.Add(sample::PushButton(kSave, "Save").At(10, 40, 80, 24));
        Start(Commands().Show(Form(kDesk, "Desk")).Show(letter), 100, 100);
        mWindow = platform::GetAncestor(Run().WindowOf(kSave), platform::GA_ROOT);
        hand::Click(platform::OnScreen(Run().WindowOf(isWanted ? kSave : kFirstLine), {20, 10}));
    }

    // The user types something, then wants to close the window impatiently, and then need not.
    void Play(uint32_t pause, const std::function<void(HWND window)>& close)
    {
        int asked = 0;
        SetMessageHandler([&](auto&&...) { return ++asked, platform::IDNO; });
        const auto type = [] { hand::Type(u"a"); };
        const auto closeTwice = [this, close] { close(mWindow), close(mWindow); };
        Do({{100, type}, {pause, type}, {pause, type}, {100, closeTwice}}, 20'000);
        SetMessageHandler({});
        EXPECT_EQ(asked, 1);
        EXPECT_TRUE(platform::IsWindow(mWindow));
    }

private:
    void Learn(const S_Event& event) override { EXPECT_FALSE(event.IsCloseRequest()); }
    uint32_t ChooseDelay() override { return std::exchange(mDelay, 50); }
    Commands Say() override { return {}; }

    uint32_t mDelay = 20'000;
    HWND mWindow = 0;
};

void PressCloseButton(HWND window)
{
    RECT frame{};
    platform::GetWindowRect(window, &frame);
    POINT point{frame.right - 1, frame.top + 10};
    while (platform::SendMessage(window, platform::WM_NCHITTEST, 0, MAKELPARAM(point.x, point.y)) != platform::HTCLOSE)
        --point.x;
    hand::Click(point);
}

TEST(SlowAnswers, TheWindowCanBeClosedInAnyLongWait)
{
    const auto ask = [](HWND window) { platform::DisplayInput().OnCloseRequest(window); };
    for (const uint32_t pause : {1000, 4000}) {
        for (const bool isWanted : {true, false}) {
            Hang(isWanted).Play(pause, ask);
            Hang(isWanted).Play(pause, PressCloseButton);
        }
    }
}

} // namespace plans

} // namespace game::plan
