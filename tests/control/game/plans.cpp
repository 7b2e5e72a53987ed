// Somebody enters a plan while the server is slow: what goes where, by keys and mouse, with commands in between, as
// quickly as people do it, and without waiting for answers. These change something, lock, hide and remove fields, ask,
// and move the keyboard. In the end, all that was planned stands where it should, up to a place at which the person
// could see that he had to stop.
//
//     PLANS=1-10000          all of these; each fourth also leads to a parallel process
//     PLANS=17               one, with its story

#include "tests/client_run.h"
#include "tests/control/game/hand.h"
#include "tests/control/game/plan_process.h"
#include "tests/control/game/seeds.h"

#include "sample/elements/process_panel.h"
#include "sample/processes.h"

#include "platform/testing/pace.h"
#include "platform/window/input.h"
#include "platform/window/thread_queue.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <iostream>
#include <set>
#include <sstream>

namespace game::plan {

namespace {

using sample::Commands;
using sample::Element;
using sample::Form;
using sample::MaskEdit;
using sample::S_Event;
using sample::Update;

constexpr int32_t kMessage = 7, kPopup = 8;
constexpr uint32_t kPatience = 750; // of the client, with menus that somebody opens while he waits

// What the person does next.
struct S_Deed
{
    std::string what;
    uint32_t pause; // before it
    std::function<void(POINT point)> act;
    Texts expected;                                       // when it has been carried out
    S_Place place;                                        // that it leads to
    std::function<std::optional<POINT>()> find = nullptr; // where it is clicked
    bool isCommand = false;                               // no text
    bool opensMenu = false;                               // which he cannot see when he waits long
};

// --- The plan -------------------------------------------------------------------------------------------------------

class Planner
{
public:
    Planner(Dice& dice, const PlanDesk& desk)
        : mDice(dice)
        , mDesk(desk)
    {
    }

    std::vector<S_Deed> Write()
    {
        const int steps = 4 + mDice.UpTo(6);
        for (int step = 0; step < steps; ++step) {
            const char letter = kLetters[static_cast<size_t>(step)];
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
    S_Deed& Add(std::string what, int pause, std::function<void(POINT)> act)
    {
        mDeeds.push_back({std::move(what), static_cast<uint32_t>(pause), std::move(act), mTexts, {}});
        return mDeeds.back();
    }

    void Press(std::string what, int key, std::initializer_list<int> held = {})
    {
        Add("presses " + std::move(what), 60 + mDice.UpTo(200), [key, keys = std::vector<int>(held)](POINT) {
            keys.empty() ? hand::Press(key) : hand::Press(key, {keys[0]});
        });
    }

    S_Deed& Click(std::string what, std::function<std::optional<POINT>()> find)
    {
        S_Deed& deed = Add("clicks " + std::move(what), 300 + mDice.UpTo(900), [](POINT point) { hand::Click(point); });
        deed.find = std::move(find);
        deed.isCommand = true;
        return deed;
    }

    void PressTab()
    {
        Press("Tab", VK_TAB);
        mDeeds.back().place = (*mGroup)[mNext];
        mbIsChosen = false;
    }

    // To a place where he has not been. False when there is none.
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
        S_Deed& click = Click(Name(place), [&desk = mDesk, place, letter] { return desk.Find(place, letter); });
        click.place = place;
        mbIsChosen = !place.IsCell() && !place.IsField();
        if (mbIsChosen)
            click.expected[place] = mTexts[place] = place.element == kBox ? '1' : letter;
        return true;
    }

    void Enter(const S_Place& place, char letter)
    {
        if (mbIsChosen)
            return;
        if (place.element == kBox) {
            mTexts[place] = '1';
            Press("Space", VK_SPACE);
            mDeeds.back().isCommand = true;
            return;
        }
        const bool isText = place.IsCell() || place.IsField();
        for (int count = isText ? 1 + mDice.UpTo(3) : 1; count > 0; --count) {
            mTexts[place] += letter;
            Type(letter);
            mDeeds.back().isCommand = !isText;
        }
    }

    void Type(char letter)
    {
        Add(std::string("types ") + letter, 60 + mDice.UpTo(250), [letter](POINT) {
            const auto text = static_cast<char16_t>(letter);
            hand::Type({&text, 1});
        });
    }

    // The keyboard stays where it is, but for the button.
    void Command()
    {
        const bool isInLetter = (*mGroup)[0].element >= kLetter;
        const char letter = isInLetter ? '!' : "s5abc!"[mDice.UpTo(6)];
        if (letter >= 'a' && letter <= 'c') {
            Press("Alt+O", 'O', {VK_MENU});
            mDeeds.back().isCommand = mDeeds.back().opensMenu = true;
        }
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
        mDeeds.back().isCommand = true;
    }

    Dice& mDice;
    const PlanDesk& mDesk;
    std::vector<S_Deed> mDeeds;
    std::vector<std::vector<S_Place>> mLeft = mDesk.GetGroups();
    std::vector<S_Place>* mGroup = nullptr;
    size_t mNext = 0; // place in the group
    int32_t mPage = kFirstPage;
    bool mbIsChosen = false; // by the click that led there
    Texts mTexts;
};

// --- How it goes ----------------------------------------------------------------------------------------------------

class Plan : public Wire::Server
{
public:
    // Such a plan goes a little differently each time, for the processes have threads.
    static bool HasProcess(uint32_t seed) { return seed % 4 == 0; }

    Plan(uint32_t seed, bool isTold)
        : mDice(seed)
        , mbIsTold(isTold)
    {
        if (HasProcess(seed))
            mProcess = std::make_unique<PlanProcess>(mDice.NextSeed(), mbIsQuick ? 700 : 3000,
                                                     [this](const std::string& text) { Tell(text); });
        const Commands start = PlanDesk::Show(mProcess != nullptr);
        const sample::Server greeter(start);
        mRun.emplace(greeter, 410, mProcess ? 370 : 270);
        mDesk.emplace(mRun->Controller(), mProcess != nullptr);
        auto wire = std::make_unique<Wire>(*this);
        wire->Know(start.GetNews());
        mRun->Controller().TakeTransport(std::move(wire));
        if (mProcess) {
            mbStartsProcess = true;
            mRun->Controller().SendHeartbeat(true);
            mProcess->Begin();
            mRun->Controller().ActivateFormWindow();
        }
        platform::Screen().Run();
        for (const auto& [field, y] : {std::pair(kFirstLine, 0), std::pair(kFirstNote, 150)})
            platform::SetWindowPos(platform::GetAncestor(mDesk->GetWindow(field), platform::GA_ROOT), 0, 420, y, 0, 0,
                                   platform::SWP_NOSIZE | platform::SWP_NOZORDER | platform::SWP_NOACTIVATE);
        platform::Screen().Run();
        GoTo(platform::GetActiveWindow());
    }

    std::string Play()
    {
        mDeeds = Planner(mDice, *mDesk).Write();
        while (!mDeeds.empty())
            LiveFor(mDeeds.front().pause, false);
        Tell("The person has done all.");
        LiveFor(5000, false);
        return Judge();
    }

private:
    // As displays tell it.
    void GoTo(HWND window)
    {
        if (std::exchange(mFront, window) != window)
            platform::DisplayInput().OnFocusChanged(window);
    }

    void DoSomethingElse(bool isBetweenPlaces)
    {
        if (isBetweenPlaces && mDice.OneIn(5)) {
            Tell("  The person looks at another program");
            GoTo(0);
        }
        if (mRun->Controller().GetWaitElapsed() > kPatience && mDice.OneIn(10)) {
            Tell("  The person becomes impatient, and presses Alt+O");
            hand::Press('O', {VK_MENU});
            mbMayStop = true;
        }
    }

    // --- Time passes ---

    void LiveFor(uint32_t time, bool isWaiting)
    {
        const uint32_t begin = platform::GetTickCount();
        while (platform::GetTickCount() - begin < time) {
            const bool isBeforeLook = mDice.OneIn(2);
            if (isBeforeLook)
                Live(time - (platform::GetTickCount() - begin));
            if (isWaiting) {
                LetOthersWork();
                mRun->Controller().ContinueWaiting(FD_READ, platform::GetTickCount() - begin);
                mPointer.Show(mRun->Controller().GetWaitElapsed() >= kWaitPointer);
            } else {
                mPointer.Show(false);
                mbCommandRuns = std::exchange(mbHasCommanded, false);
                platform::Screen().Later([this] { LiveInMenu(); });
                platform::Screen().Run();
                platform::Screen().DropSteps();
            }
            if (!isBeforeLook && platform::GetTickCount() - begin < time)
                Live(time - (platform::GetTickCount() - begin));
        }
    }

    // Until all other threads sleep.
    void LetOthersWork()
    {
        while (mProcess && Sleeper::Current().SleepUntil(Clock::Now() + 1))
            mRun->Controller().ContinueWaiting(FD_READ, 0);
    }

    // For a moment. Answers how long.
    uint32_t Live(uint32_t longest)
    {
        constexpr uint32_t kLook = 50;
        const uint32_t step = std::min({longest, kLook, mDeeds.empty() ? kLook : mDeeds.front().pause});
        mStage.Clock().Advance(step);
        if (!mDeeds.empty() && (mDeeds.front().pause -= step) == 0)
            Act();
        return step;
    }

    // Where he has no reason to expect that it still comes.
    bool MissesSomething(bool looksAtDesk)
    {
        const bool looksAtStock = mProcess && mProcess->GetPointer().LetsHimLook(mLastDeed);
        if (!looksAtDesk && !looksAtStock)
            return false;
        Texts shown = GetShown();
        std::erase_if(shown, [&](const auto& entry) { return !(IsAtStock(entry) ? looksAtStock : looksAtDesk); });
        return !Agrees(shown, mDone);
    }

    // A menu that is open has a loop of its own.
    void LiveInMenu()
    {
        constexpr uint32_t kUntilHeCloses = 2000;
        platform::Screen().Later([this] { LiveInMenu(); });
        mPointer.Show(false);
        if (mProcess)
            Sleeper::Current().SleepUntil(Clock::Now() + 1);
        mInMenu = mDeeds.empty() ? mInMenu + Live(kUntilHeCloses) : 0;
        if (!mDeeds.empty())
            Live(kUntilHeCloses);
        if (mInMenu < kUntilHeCloses)
            return;
        mInMenu = 0;
        Tell("  The person closes the menu");
        hand::Press(VK_ESCAPE);
    }

    void Act()
    {
        constexpr uint32_t kMoment = 100, kUntilHeGivesUp = 5000;
        const uint32_t now = platform::GetTickCount();
        const bool looks = mPointer.LetsHimLook(mLastDeed);
        const std::optional<POINT> point = mDeeds.front().find ? mDeeds.front().find() : POINT{};
        const bool misses = !point || MissesSomething(looks);
        const bool waits = mRun->Controller().IsWaiting() || (mProcess && mProcess->IsWaiting());
        if (misses && (waits || !point) && now - mLastDeed < kUntilHeGivesUp) {
            mDeeds.front().pause = kMoment; // it may still come
            return;
        }
        if ((mbIsLedElsewhere && (now >= mNoticesAt || mDeeds.front().isCommand)) ||
            mLocked.contains(mDeeds.front().place) || misses || (looks && IsAsked())) {
            Tell("The person sees that he has to stop.");
            mDeeds.clear();
            return;
        }
        mLastDeed = now;
        const S_Deed deed = std::move(mDeeds.front());
        mDeeds.erase(mDeeds.begin());
        DoSomethingElse(deed.find != nullptr);
        Tell("  The person " + deed.what);
        const HWND front =
            deed.find ? platform::GetAncestor(platform::WindowFromPoint(*point), platform::GA_ROOT) : mFront;
        if (mDice.OneIn(2)) // window managers differ
            GoTo(front);
        deed.act(*point);
        GoTo(front);
        NotePlace(deed);
        mDone = deed.expected;
        mStates.push_back(deed.expected);
        mbHasCommanded |= deed.isCommand;
        mbMayStop |= deed.opensMenu && mRun->Controller().GetWaitElapsed() >= kPatience;
    }

    // Tab leads on from a place that is locked before he gets there, as long as Tab has led him there, too.
    void NotePlace(const S_Deed& deed)
    {
        if (!deed.place.element)
            return;
        if (!deed.find && mbIsAtClicked)
            mLeftByTab.insert(mPlace);
        mPlace = deed.place;
        mbIsAtClicked = deed.find != nullptr;
    }

    bool IsAsked()
    {
        return mRun->Controller().GetSpecialDialog() || mRun->Controller().IsPopupMenuOpen() ||
               mRun->Controller().FindForm(kQuestion);
    }

    // --- The server ---

    void Hear(const S_Event& event) override
    {
        std::ostringstream text;
        text << event;
        Tell("    The server hears " + text.str());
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
        else if (!mbIsOver && (event.IsAnswerTo(kMessage) || (event.IsAnswerTo(kPopup) && event.GetAnswer() != -1)))
            mFault = "a question was answered unseen";
    }

    // All that was entered before it has to be there.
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
            mFault = "nobody has given the order " + orders;
        else if (Texts wanted = *state;
                 std::erase_if(wanted, IsAtStock), !Agrees(mKnown, wanted) || !Agrees(wanted, mKnown))
            mFault = "with the order " + orders + " the server knows " + Describe(mKnown) + "\n  where the plan was " +
                     Describe(wanted);
    }

    void KeepWaiting() override
    {
        if (mbIsOver || mbStartsProcess)
            return;
        constexpr uint32_t kDelays[] = {50, 200, 500, 700, 1000, 1500, 3000};
        const uint32_t delay = kDelays[mDice.UpTo(mbIsQuick ? 4 : 7)];
        Tell("    The server needs " + std::to_string(delay) + " ms.");
        mbCommandRuns |= mbHasCommanded;
        if (mRun->Controller().GetWaitElapsed() == 0)
            mbHasCommanded = false;
        LiveFor(delay, true);
        Tell("    The server answers.");
    }

    // Nobody can enter anything there from now on.
    void Lock(int32_t element, const std::string& how)
    {
        Tell("    It " + how + ' ' + std::to_string(element));
        const HWND window = mDesk->GetWindow(element);
        mbMayStop |= window == platform::GetFocus() || platform::IsChild(window, platform::GetFocus()); // he sees it go
        mLocked.insert({{element}, ""});
    }

    // Who is typing notices only after a moment, and has commanded nothing that could bring a question.
    void LeadElsewhere(const std::string& how, bool isQuestion)
    {
        constexpr uint32_t kReaction = 400;
        Tell("    It " + how);
        mbMayStop = mbIsLedElsewhere = true;
        mNoticesAt = platform::GetTickCount();
        if (isQuestion && !mbCommandRuns && !mbHasCommanded)
            mNoticesAt += static_cast<uint32_t>(mDice.UpTo(kReaction));
    }

    // They change their places.
    Commands Swap(int32_t a, int32_t b)
    {
        Tell("    It swaps " + std::to_string(a) + " and " + std::to_string(b));
        Update update(kDesk);
        for (const auto& [id, other] : {std::pair(a, b), std::pair(b, a)}) {
            RECT rect{};
            platform::GetWindowRect(mDesk->GetWindow(other), &rect);
            platform::MapWindowPoints(0, platform::GetParent(mDesk->GetWindow(other)), &rect);
            update.Place(id, rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top);
        }
        return Commands().Change(update);
    }

    Commands Say() override
    {
        if (std::exchange(mbStartsProcess, false)) {
            Commands start;
            sample::StartProcess(start, 0, PlanProcess::kNumber, mProcess->GetStartText());
            start.Change(Update(kDesk).Set(kStockPanel, sample::ProcessPanel::Process(PlanProcess::kNumber)));
            return start;
        }
        if (std::exchange(mbCloses, false))
            return Commands().CloseForm(kQuestion);
        if (mbIsOver || mDeeds.empty() || IsAsked())
            return {};
        const int32_t field = kFirstField + mDice.UpTo(kFields);
        constexpr int32_t kLockable[] = {
            kFirstField, kFirstField + 1, kFirstField + 2, kFirstField + 3, kFirstPageField, kEntries, kBox};
        const int32_t lockable = mDice.Pick(kLockable);
        const auto isGone = [&](int32_t element) { return !mRun->Controller().FindElement(element); };
        switch (mbIsCalm ? 7 + mDice.UpTo(9) : mDice.UpTo(24)) {
        case 0:
            if (isGone(lockable))
                return {};
            Lock(lockable, "locks");
            return Commands().Change(Update(kDesk).Attributes(lockable, Element::kVisible | Element::kColouredFrame));
        case 1:
            if (isGone(lockable))
                return {};
            Lock(lockable, "hides");
            return Commands().Change(Update(kDesk).Attributes(lockable, Element::kEnabled | Element::kColouredFrame));
        case 2:
            if (isGone(lockable))
                return {};
            Lock(lockable, "removes");
            return Commands().Change(Update(kDesk).Remove(lockable));
        case 3:
            LeadElsewhere("asks", true);
            return Commands().Message(kMessage, "Order", "Shall it go?", sample::MessageKind::YesNo);
        case 4:
            LeadElsewhere("shows a form", false);
            return Commands().Show(
                Form(kQuestion, "Question").Size(200, 100).Modal().Add(MaskEdit(kAnswer).At(10, 10, 100, 20)));
        case 5:
            LeadElsewhere("lets him choose", true);
            return Commands().Popup(kPopup, {{1, "&All"}, {2, "&Yes"}, {3, "&No"}});
        case 6:
            if (isGone(field))
                return {};
            LeadElsewhere("moves the keyboard to " + std::to_string(field), false);
            return Commands().Change(Update(kDesk).Focus(field));
        case 7:
        case 8: return Commands().Change(Update(kDesk).Caption(kRemark, "Remark " + std::to_string(mDice.UpTo(9))));
        case 9: {
            const int32_t other = kFirstField + mDice.UpTo(kFields);
            return other == field || isGone(other) || isGone(field) ? Commands() : Swap(field, other);
        }
        case 10:
        case 11: {
            const auto known = mKnown.find({field});
            return known == mKnown.end() || field == mLastEcho || isGone(field)
                       ? Commands()
                       : Commands().Change(Update(kDesk).Set(mLastEcho = field, MaskEdit::Value(known->second)));
        }
        default: return {};
        }
    }
    void OnAnswerArrives() override {}

    // --- The end ---

    Texts GetShown()
    {
        Texts shown;
        for (const std::vector<S_Place>& group : mDesk->GetGroups())
            for (const S_Place& place : group)
                if (const auto text = mDesk->GetShown(place))
                    shown[place] = *text;
        shown[kOrders] = mKnown[kOrders];
        return shown;
    }

    // A locked field may have taken some of it.
    bool Agrees(const Texts& shown, const Texts& expected) const
    {
        return std::ranges::all_of(shown, [&](const auto& entry) {
            const auto& [place, text] = entry;
            const auto wanted = expected.find(place);
            return mLocked.contains(place) || text == (wanted == expected.end() ? "" : wanted->second);
        });
    }

    std::string Judge()
    {
        if (!mFault.empty())
            return mFault;
        mbIsOver = true;
        if (mRun->Controller().FindForm(kQuestion) && !mDesk->GetShown({kAnswer})->empty())
            return "a question has an answer that was typed before it";
        while (mRun->Controller().GetSpecialDialog()) {
            mRun->Controller().EndSpecialDialog(sample::kNo);
            platform::Screen().Run();
        }
        if (mRun->Controller().FindForm(kQuestion)) {
            mbCloses = true;
            mRun->Controller().SendHeartbeat(true);
        }
        platform::Screen().Wait(1000).Click("Save").Wait(mProcess ? 5000 : 100);
        const Texts shown = GetShown();
        if (mProcess)
            mKnown.merge(mProcess->GetKnown());
        for (const auto& [place, text] : shown)
            if (const auto known = mKnown.find(place); text != (known == mKnown.end() ? "" : known->second))
                return Name(place) + " shows \"" + text + "\", but the server knows something else";
        if (Agrees(shown, mDone) && mDeeds.empty())
            return {};
        const std::string state = Describe(shown) + "\n  where the plan was " + Describe(mDone);
        if (!mbMayStop && !NeedsLocked() && !(mProcess && mProcess->HasKeptWaiting()))
            return "something is lost:  " + state;
        // Who has to stop at one process may go on at the other.
        Texts atDesk = shown;
        std::erase_if(atDesk, IsAtStock);
        Texts atStock = shown;
        std::erase_if(atStock, [](const auto& entry) { return !IsAtStock(entry); });
        return IsBeginning(atDesk) && IsBeginning(atStock) ? "" : "this is no beginning of the plan:  " + state;
    }

    // An order does not go without what was entered before it in vain, and Tab does not lead on from where he never
    // was.
    bool NeedsLocked() const
    {
        const auto orders = [](const Texts& texts) {
            const auto entry = texts.find(kOrders);
            return entry == texts.end() ? "" : entry->second;
        };
        if (std::ranges::any_of(mLeftByTab, [this](const S_Place& place) { return mLocked.contains(place); }))
            return true;
        const auto first = std::ranges::find_if(mStates, [this](const Texts& texts) {
            return std::ranges::any_of(texts, [this](const auto& entry) { return mLocked.contains(entry.first); });
        });
        return first != mStates.end() && orders(*first) != orders(mStates.back());
    }

    static bool IsAtStock(const Texts::value_type& entry) { return entry.first.element >= kStock; }

    bool IsBeginning(const Texts& shown) const
    {
        return Agrees(shown, {}) ||
               std::ranges::any_of(mStates, [&](const Texts& expected) { return Agrees(shown, expected); });
    }

    void Tell(const std::string& text) const
    {
        if (mbIsTold)
            std::cout << platform::GetTickCount() << ": " << text << std::endl;
    }

    TestStage mStage;
    const platform::HurryScope mHurry;
    Dice mDice;
    const bool mbIsTold;
    const bool mbIsQuick = mDice.OneIn(2); // the server, as far as people drop nothing
    const bool mbIsCalm = mDice.OneIn(2);  // and does nothing that they would have to see
    bool mbStartsProcess = false;
    std::unique_ptr<PlanProcess> mProcess;
    std::optional<ClientRun> mRun;
    std::optional<PlanDesk> mDesk;
    std::vector<S_Deed> mDeeds; // that are still to come
    std::vector<Texts> mStates; // after each deed
    Texts mDone, mKnown, mLocked;
    S_Place mPlace;
    bool mbIsAtClicked = false;
    std::set<S_Place> mLeftByTab; // where a click had led him
    SeenPointer mPointer;
    uint32_t mLastDeed = 0;
    uint32_t mNoticesAt = 0; // that he is led elsewhere
    uint32_t mInMenu = 0;    // without a thing to do there
    HWND mFront = 0;         // for the display
    int32_t mLastEcho = 0;
    bool mbHasCommanded = false; // since the wait began
    bool mbCommandRuns = false;
    bool mbMayStop = false;        // he saw something
    bool mbIsLedElsewhere = false; // what was typed before that is still under way
    bool mbIsOver = false;
    bool mbCloses = false; // the question that is left
    std::string mFault;
};

TEST(Plans, ArriveAsTheyWereMeantUpToAPlaceThatThePersonSaw)
{
    PlaySeeds("PLANS", 400, [](uint32_t seed, bool isTold) { return Plan(seed, isTold).Play(); });
}

} // namespace

} // namespace game::plan
