// Somebody enters a plan while the server is slow: what goes where, by keys and mouse, as quickly as people do it, and
// without waiting for answers. These change something, lock fields, ask, and move the keyboard. In the end, all that
// was planned stands where it should, up to a place at which the person could see that he had to stop.
//
//     PLANS=1-10000          all of these
//     PLANS=17               one, with its story

#include "tests/control/game/hand.h"
#include "tests/control/game/wire.h"

#include "tests/client_run.h"

#include "sample/elements/table.h"

#include "platform/system/code_pages.h"
#include "platform/testing/pace.h"
#include "platform/window/input.h"
#include "platform/window/thread_queue.h"
#include "table_elements/column_element.h"
#include "table_elements/table.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <iostream>
#include <map>
#include <sstream>

namespace game {

namespace {

using sample::Commands;
using sample::EditColumn;
using sample::Element;
using sample::Form;
using sample::MaskEdit;
using sample::S_Event;
using sample::Update;

enum Id : int32_t {
    kDesk = 100,
    kFirstField = 105,
    kTable = 110,
    kFirstColumn = 111,
    kSave = 130,
    kRemark = 131,
    kMenu = 132,
    kLetter = 400,
    kFirstLine = 405,
    kQuestion = 500,
    kAnswer = 505
};
constexpr int32_t kFields = 4, kColumns = 2, kRows = 3, kLines = 3, kBox = 7;

struct S_Place
{
    int32_t element = 0;
    int32_t row = -1; // of a column
    auto operator<=>(const S_Place&) const = default;

    bool IsCell() const { return row >= 0; }
};
using Texts = std::map<S_Place, std::string>;

// In the order of the Tab key. It stays in the table.
std::vector<std::vector<S_Place>> GetGroups()
{
    std::vector<std::vector<S_Place>> groups(3);
    for (int32_t i = 0; i < kFields; ++i)
        groups[0].push_back({kFirstField + i});
    for (int32_t row = 0; row < kRows; ++row)
        for (int32_t column = 0; column < kColumns; ++column)
            groups[1].push_back({kFirstColumn + column, row});
    for (int32_t i = 0; i < kLines; ++i)
        groups[2].push_back({kFirstLine + i});
    return groups;
}

std::string Name(const S_Place& place)
{
    return std::to_string(place.element) + (place.IsCell() ? " in row " + std::to_string(place.row) : "");
}

std::string Describe(const Texts& texts)
{
    std::string text;
    for (const auto& [place, value] : texts)
        if (!value.empty())
            text += Name(place) + ": \"" + value + "\"  ";
    return text;
}

class Plan : public Wire::Server
{
public:
    Plan(uint32_t seed, bool isTold)
        : mDice(seed)
        , mbIsTold(isTold)
    {
        const std::vector<std::string> empty(kRows);
        Form desk(kDesk, "Desk");
        desk.Size(300, 260);
        for (int32_t i = 0; i < kFields; ++i)
            desk.Add(MaskEdit(kFirstField + i).At(10, 10 + 25 * i, 100, 20).Reports(MaskEdit::kLeaving));
        desk.Add(sample::Table(kTable, kRows).At(120, 10, 170, 100));
        for (int32_t i = 0; i < kColumns; ++i)
            desk.Add(EditColumn(kFirstColumn + i, "Text", 60, empty).In(kTable));
        desk.Add(
            sample::MenuBar(kMenu).At(10, 230, 100, 21).Menu({{"&Order", {{1, "&All"}, {2, "&Bill"}, {3, "&Close"}}}}));
        desk.Add(sample::PushButton(kSave, "Save").At(10, 200, 80, 24));
        desk.Add(sample::Label(kRemark, "").At(100, 200, 100, 20));
        Form letter(kLetter, "Letter");
        letter.Size(200, 120);
        for (int32_t i = 0; i < kLines; ++i)
            letter.Add(MaskEdit(kFirstLine + i).At(10, 10 + 25 * i, 100, 20).Reports(MaskEdit::kLeaving));
        const Commands start = Commands().Fonts({"Arial 8"}).Show(desk).Show(letter);
        const sample::Server greeter(start);
        mRun.emplace(greeter, 310, 270);
        const HWND window = platform::GetAncestor(GetWindow({kFirstLine}), platform::GA_ROOT);
        platform::SetWindowPos(window, 0, 320, 0, 0, 0, platform::SWP_NOSIZE | platform::SWP_NOZORDER);
        auto wire = std::make_unique<Wire>(*this);
        wire->Know(start.GetNews());
        mRun->Controller().TakeTransport(std::move(wire));
        platform::Screen().Run();
        GoTo(platform::GetActiveWindow());
    }

    std::string Play()
    {
        Write();
        while (!mDeeds.empty())
            LiveFor(mDeeds.front().pause, false);
        Tell("The person has done all.");
        LiveFor(5000, false);
        return Judge();
    }

private:
    struct S_Deed
    {
        std::string what;
        uint32_t pause;
        std::function<void()> act;
        Texts expected; // when it has been carried out
        S_Place place;
        bool isPress = false;
    };

    // --- The plan ---

    void Write()
    {
        std::vector<std::vector<S_Place>> left = GetGroups();
        Texts texts;
        std::vector<S_Place>* group = nullptr;
        size_t next = 0;
        const int steps = 4 + mDice.UpTo(6);
        for (int step = 0; step < steps; ++step) {
            if (group && next < group->size() && !mDice.OneIn(3)) {
                Add(
                    "presses Tab", 60 + mDice.UpTo(200), [] { hand::Press(VK_TAB); }, texts, (*group)[next]);
            } else {
                std::vector<std::vector<S_Place>*> open;
                for (auto& one : left)
                    if (!one.empty() && (&one != group || next < one.size()))
                        open.push_back(&one);
                if (open.empty())
                    return;
                if (group)
                    group->erase(group->begin(), group->begin() + static_cast<std::ptrdiff_t>(next));
                std::erase_if(open, [](const auto* one) { return one->empty(); });
                if (open.empty())
                    return;
                group = mDice.Pick(open);
                next = static_cast<size_t>(mDice.UpTo(group->size()));
                const S_Place place = (*group)[next];
                Add(
                    "clicks " + Name(place), 300 + mDice.UpTo(900), [this, place] { Click(place); }, texts, place);
                mDeeds.back().isPress = true;
            }
            const S_Place place = (*group)[next++];
            const char letter = static_cast<char>('a' + step);
            for (int count = 1 + mDice.UpTo(3); count > 0; --count) {
                texts[place] += letter;
                Add(std::string("types ") + letter, 60 + mDice.UpTo(250),
                    [letter] {
                        const char16_t text = static_cast<char16_t>(letter);
                        hand::Type({&text, 1});
                    },
                    texts, {});
            }
        }
    }

    void Add(std::string what, int pause, std::function<void()> act, const Texts& expected, S_Place place)
    {
        mDeeds.push_back({std::move(what), static_cast<uint32_t>(pause), std::move(act), expected, place});
    }

    HWND GetWindow(const S_Place& place) { return mRun->Controller().FindElement(place.element)->GetHwnd(); }

    const C_TableColumnElement& GetColumn(const S_Place& cell)
    {
        return dynamic_cast<const C_TableColumnElement&>(*mRun->Controller().FindElement(cell.element));
    }

    void Click(const S_Place& place)
    {
        RECT rect{};
        if (place.IsCell()) {
            rect = GetColumn(place).GetTable()->GetCellRect(place.element - kFirstColumn + 1, place.row);
            platform::MapWindowPoints(GetWindow({kTable}), 0, reinterpret_cast<POINT*>(&rect), 2);
        } else {
            platform::GetWindowRect(GetWindow(place), &rect);
        }
        hand::Click({(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2});
        GoTo(platform::GetAncestor(GetWindow(place), platform::GA_ROOT));
    }

    // As displays tell it.
    void GoTo(HWND window)
    {
        if (std::exchange(mFront, window) != window)
            platform::DisplayInput().OnFocusChanged(window);
    }

    void DoSomethingElse(bool isBetweenPlaces)
    {
        constexpr uint32_t kTooLong = 750;
        if (isBetweenPlaces && mDice.OneIn(5)) {
            Tell("  The person looks at another program");
            const HWND window = mFront;
            GoTo(0);
            GoTo(window);
            mbWasAway = true;
        }
        if (mRun->Controller().GetWaitElapsed() > kTooLong && mDice.OneIn(10)) {
            Tell("  The person becomes impatient, and presses Alt+O");
            hand::Press('O', {VK_MENU});
            mbMayStop = true;
        }
    }

    // --- Time passes ---

    void LiveFor(uint32_t time, bool isWaiting)
    {
        constexpr uint32_t kLook = 50;
        const uint32_t begin = platform::GetTickCount();
        while (platform::GetTickCount() - begin < time) {
            const uint32_t left = time - (platform::GetTickCount() - begin);
            const uint32_t step = std::min({left, kLook, mDeeds.empty() ? kLook : mDeeds.front().pause});
            mStage.Clock().Advance(step);
            if (!mDeeds.empty() && (mDeeds.front().pause -= step) == 0)
                Act();
            if (isWaiting) {
                constexpr uint32_t kPatience = 750, kWaitPointer = 334;
                mRun->Controller().ContinueWaiting(FD_READ, platform::GetTickCount() - begin);
                mbSeesBusyPointer = mRun->Controller().GetWaitElapsed() >= kWaitPointer;
                mbMayStop |= mbHasPressed && mRun->Controller().GetWaitElapsed() >= kPatience;
            } else {
                mbSeesBusyPointer = false;
                mbHasPressed = std::exchange(mbWasAway, false); // that has events of its own, for which his click waits
                platform::Screen().Run();
            }
        }
    }

    void Act()
    {
        constexpr uint32_t kTimeToLook = 500;
        const S_Deed deed = std::move(mDeeds.front());
        mDeeds.erase(mDeeds.begin());
        const uint32_t now = platform::GetTickCount();
        const bool looks = now - std::exchange(mLastDeed, now) >= kTimeToLook && !mbSeesBusyPointer;
        if (mbIsLedElsewhere || mLocked.contains(deed.place) || (looks && (IsAsked() || !Agrees(GetShown(), mDone)))) {
            Tell("The person sees that he has to stop.");
            mDeeds.clear();
            return;
        }
        DoSomethingElse(deed.isPress);
        Tell("  The person " + deed.what);
        deed.act();
        mDone = deed.expected;
        mStates.push_back(deed.expected);
        mbHasPressed |= deed.isPress;
    }

    bool IsAsked() { return mRun->Controller().GetSpecialDialog() || mRun->Controller().FindForm(kQuestion); }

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
        else if (event.IsAnswerTo(kBox) && !mbIsOver)
            mFault = "a question was answered unseen";
        else if (event.code == COM_MenuItemSelected)
            mFault = "a text has chosen from the menu";
    }

    void KeepWaiting() override
    {
        if (mbIsOver)
            return;
        constexpr uint32_t kDelays[] = {50, 200, 500, 700, 1000, 1500, 3000};
        const uint32_t delay = mDice.Pick(kDelays);
        Tell("    The server needs " + std::to_string(delay) + " ms.");
        LiveFor(delay, true);
        Tell("    The server answers.");
    }

    Commands Say() override
    {
        if (std::exchange(mbCloses, false))
            return Commands().CloseForm(kQuestion);
        if (mbIsOver || mDeeds.empty() || IsAsked())
            return {};
        const int32_t field = kFirstField + mDice.UpTo(kFields);
        switch (mDice.UpTo(16)) {
        case 0: {
            Tell("    It locks " + std::to_string(field));
            mbMayStop = true;
            mLocked.insert({{field}, ""});
            return Commands().Change(Update(kDesk).Attributes(field, Element::kVisible | Element::kColouredFrame));
        }
        case 1:
            Tell("    It asks");
            mbMayStop = mbIsLedElsewhere = true;
            return Commands().Message(kBox, "Order", "Shall it go?", sample::MessageKind::YesNo);
        case 2:
            Tell("    It shows a form");
            mbMayStop = mbIsLedElsewhere = true;
            return Commands().Show(
                Form(kQuestion, "Question").Size(200, 100).Modal().Add(MaskEdit(kAnswer).At(10, 10, 100, 20)));
        case 3:
            Tell("    It moves the keyboard to " + std::to_string(field));
            mbMayStop = mbIsLedElsewhere = true;
            return Commands().Change(Update(kDesk).Focus(field));
        case 4:
        case 5:
        case 6: return Commands().Change(Update(kDesk).Caption(kRemark, "Remark " + std::to_string(mDice.UpTo(9))));
        case 7:
        case 8: {
            const auto known = mKnown.find({field});
            return known == mKnown.end() || field == mLastEcho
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
        const HWND focus = platform::GetFocus();
        for (const std::vector<S_Place>& group : GetGroups())
            for (const S_Place& place : group) {
                if (!place.IsCell()) {
                    shown[place] = platform::Utf8FromWide(platform::WindowText(GetWindow(place)));
                    continue;
                }
                C_Gui_Table& table = *GetColumn(place).GetTable();
                C_Gui_TabField* const cell = GetColumn(place).GetGridColumn()->GetField(table.RowToDisplay(place.row));
                shown[place] = cell ? platform::Utf8FromWide(cell->GetText().GetView()) : "";
                RECT rect = table.GetCellRect(place.element - kFirstColumn + 1, place.row);
                platform::MapWindowPoints(GetWindow({kTable}), 0, reinterpret_cast<POINT*>(&rect), 2);
                RECT editor{};
                platform::GetWindowRect(focus, &editor);
                const POINT middle{(editor.left + editor.right) / 2, (editor.top + editor.bottom) / 2};
                if (platform::IsChild(GetWindow({kTable}), focus) && platform::PtInRect(&rect, middle))
                    shown[place] = platform::Utf8FromWide(platform::WindowText(focus));
            }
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
        if (mRun->Controller().FindForm(kQuestion) && !platform::WindowText(GetWindow({kAnswer})).empty())
            return "a question has an answer that was typed before it";
        while (mRun->Controller().GetSpecialDialog()) {
            mRun->Controller().EndSpecialDialog(sample::kNo);
            platform::Screen().Run();
        }
        if (mRun->Controller().FindForm(kQuestion)) {
            mbCloses = true;
            mRun->Controller().SendHeartbeat(true);
        }
        platform::Screen().Wait(1000).Click("Save").Wait(100);
        const Texts shown = GetShown();
        for (const auto& [place, text] : shown)
            if (const auto known = mKnown.find(place); text != (known == mKnown.end() ? "" : known->second))
                return Name(place) + " shows \"" + text + "\", but the server knows something else";
        if (Agrees(shown, mDone) && mDeeds.empty())
            return {};
        const std::string state = Describe(shown) + "\n  where the plan was " + Describe(mDone);
        if (!mbMayStop)
            return "something is lost:  " + state;
        const bool isBeginning = Agrees(shown, {}) || std::ranges::any_of(mStates, [&](const Texts& expected) {
                                     return Agrees(shown, expected);
                                 });
        return isBeginning ? "" : "this is no beginning of the plan:  " + state;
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
    std::optional<ClientRun> mRun;
    std::vector<S_Deed> mDeeds; // that are still to come
    std::vector<Texts> mStates; // after each deed
    Texts mDone, mKnown, mLocked;
    uint32_t mLastDeed = 0;
    HWND mFront = 0; // for the display
    int32_t mLastEcho = 0;
    bool mbHasPressed = false;
    bool mbSeesBusyPointer = false;
    bool mbWasAway = false;        // at another program
    bool mbMayStop = false;        // he saw something
    bool mbIsLedElsewhere = false; // what was typed before that is still under way
    bool mbIsOver = false;
    bool mbCloses = false; // the question that is left
    std::string mFault;
};

TEST(Plans, ArriveAsTheyWereMeantUpToAPlaceThatThePersonSaw)
{
    constexpr uint32_t kUsualPlans = 300;
    const char* const wanted = std::getenv("PLANS");
    std::istringstream text(wanted ? wanted : "1-" + std::to_string(kUsualPlans));
    uint32_t first = 1, last = 0;
    char separator = 0;
    text >> first >> separator >> last;
    const bool isOne = separator != '-';
    std::vector<uint32_t> faulty;
    for (uint32_t seed = first; seed <= (isOne ? first : last); ++seed) {
        if (const std::string fault = Plan(seed, isOne).Play(); !fault.empty()) {
            std::cout << "PLANS=" << seed << ": " << fault << std::endl;
            faulty.push_back(seed);
        }
    }
    EXPECT_TRUE(faulty.empty()) << faulty.size() << " plans";
}

} // namespace

} // namespace game
