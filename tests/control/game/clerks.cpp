// A clerk works on the records of a table while the server is slow: chooses one, gives a command, chooses the next. He
// does not wait for answers, and looks at the screen only when it has not changed for a second. Each command must reach
// the record that he meant, or none. None may be lost while answers are quick, when he has waited for the answer, or
// when he has looked.
// CLERKS chooses other games (seeds.h).

#include "tests/control/game/hand.h"
#include "tests/control/game/slow_server.h"

#include "sample/elements/mask_edit.h"
#include "sample/elements/push_button.h"
#include "sample/elements/table.h"
#include "table_elements/table.h"
#include "widgets/push_button.h"

#include "platform/system/code_pages.h"
#include "platform/window/window.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <set>

namespace game::clerks {

using sample::Commands;
using sample::Form;
using sample::Key;
using sample::S_Event;

// There is a button and a key for each record, so that the server knows which one the clerk meant.
enum Id : int32_t { kDesk = 100, kRecords = 200, kNames = 201, kFirstButton = 300 };
constexpr int32_t kCount = 4;
constexpr int32_t kFirstKey = static_cast<int32_t>(Key::F5);

class Clerk : public SlowServer
{
public:
    Clerk(uint32_t seed, const Teller& tell)
        : SlowServer(seed, tell)
    {
        Form desk(kDesk, "Desk");
        desk.Size(400, 200).Add(sample::Table(kRecords, kCount).At(0, 0, 200, 180));
        desk.Add(sample::TextColumn(kNames, "Name", 150, {"Anna", "Bert", "Clara", "Dieter"}).In(kRecords));
        for (int32_t record = 0; record < kCount; ++record) {
            desk.Add(sample::PushButton(kFirstButton + record, "Delete").At(220, 10 + 30 * record, 100, 24));
            desk.Shortcut(static_cast<Key>(kFirstKey + record));
        }
        Start(Commands().Show(desk), 420, 220);
    }

private:
    void Step() override
    {
        const int32_t record = mDice.UpTo(kCount);
        std::vector<S_Deed> deeds{{100 + Pause(), [this, record] { Choose(record); }}};
        for (int32_t count = 1 + mDice.UpTo(2); count > 0; --count)
            deeds.push_back({200 + Pause(), [this, record, usesKey = mDice.OneIn(3)] { Command(record, usesKey); }});
        Do(std::move(deeds), Pause());
    }
    uint32_t Pause() { return static_cast<uint32_t>(mDice.UpTo(1500)); }

    C_Feme_Tabelle& GetTable() { return Run().Find<C_Feme_Tabelle>(kRecords); }

    void Choose(int32_t record)
    {
        mbHasHurried |= Run().Controller().IsWaiting();
        Tell("  The clerk chooses " + std::to_string(record));
        hand::Click(platform::OnScreen(GetTable().m_hWnd, GetTable().GetCellRect(1, record).CenterPoint()));
    }

    void Command(int32_t record, bool usesKey)
    {
        const bool isWaiting = Run().Controller().IsWaiting();
        const bool looks = !isWaiting && platform::GetTickCount() - mChanged >= 1000;
        if (looks && !mOwed.empty())
            Blame("a command for " + std::to_string(mOwed.front()) + " is lost");
        if (looks && GetTable().GetSelection().GetRows() != std::vector{record})
            return Choose(record);
        mbHasHurried = !looks && (mbHasHurried || isWaiting);
        if (mbIsQuick || !mbHasHurried)
            mOwed.push_back(record);
        Tell("  The clerk gives a command for " + std::to_string(record));
        if (usesKey)
            hand::Press(VK_F4 + 1 + record);
        else
            hand::Click(platform::OnScreen(Run().WindowOf(kFirstButton + record), {40, 12}));
    }

    // --- The server ---

    void Learn(const S_Event& event) override
    {
        if (event.IsSelectionOf(kRecords))
            mChosen = event.GetRow();
        for (int32_t record = 0; record < kCount; ++record) {
            if (!event.IsClick(kFirstButton + record) && !event.IsShortcut(static_cast<Key>(kFirstKey + record)))
                continue;
            if (const auto owed = std::ranges::find(mOwed, record); owed != mOwed.end())
                mOwed.erase(owed);
            if (record != mChosen)
                Blame("a command for " + std::to_string(record) + " has reached " + std::to_string(mChosen));
        }
    }
    uint32_t ChooseDelay() override
    {
        constexpr uint32_t kDelays[] = {150, 300, 700, 1000, 3000};
        return mbIsQuick ? kDelays[mDice.UpTo(3)] : mDice.Pick(kDelays);
    }
    void KeepWaiting() override
    {
        SlowServer::KeepWaiting();
        mChanged = platform::GetTickCount();
    }
    Commands Say() override { return {}; }

    const bool mbIsQuick = mDice.OneIn(2); // all answers come before the client drops input
    int32_t mChosen = -1;
    uint32_t mChanged = 0;
    bool mbHasHurried = false;  // he has gone on without the answer, so a press may be lost
    std::vector<int32_t> mOwed; // the records of the commands that must reach the server
};
TEST(Clerks, ChangeNoWrongRecord)
{
    PlaySeeds<Clerk>("CLERKS", "1-100", 5);
}

// He enters customers from a heap of papers, and looks only at these: each customer is typed into a dialog of its own,
// which the server opens and closes. No text may get into another field, or to another customer. While answers are
// quick, all customers must arrive. When he turns over a paper, he sees whether a customer has stayed open, and stops.
// CUSTOMERS chooses other games.
class Customers : public SlowServer
{
public:
    Customers(uint32_t seed, const Teller& tell)
        : SlowServer(seed, tell)
    {
        Start(Commands().Show(Form(kDesk, "Desk").Size(400, 200).Shortcut(kNew)), 420, 220);
    }

    std::string Play(const Steps& steps)
    {
        std::vector<S_Deed> deeds;
        std::vector<std::string> customers;
        char letter = 'a'; // each field gets a letter of its own
        for (const uint32_t step : steps) {
            Dice dice(step);
            const auto press = [&](int key, bool isWithCtrl) {
                deeds.push_back({150 + static_cast<uint32_t>(dice.UpTo(100)), [this, key, isWithCtrl] {
                                     Tell("  The clerk presses " + std::to_string(key));
                                     isWithCtrl ? hand::Press(key, {VK_CONTROL}) : hand::Press(key);
                                 }});
            };
            if (dice.OneIn(3)) // he turns over a paper, and looks up
                deeds.push_back({1000, [this] {
                                     const auto& controller = Run().Controller();
                                     if (!controller.IsWaiting() && controller.FindForm(kCustomer))
                                         Stop();
                                 }});
            press('N', true);
            std::string& customer = customers.emplace_back();
            for (int field = 0; field < kFields; ++field, ++letter) {
                const std::string text(static_cast<size_t>(3 + dice.UpTo(3)), letter);
                for (const char16_t typed : text)
                    deeds.push_back({150 + static_cast<uint32_t>(dice.UpTo(100)), [this, typed] {
                                         Tell(std::string("  The clerk types ") + static_cast<char>(typed));
                                         hand::Type({&typed, 1});
                                     }});
                customer += text + ' ';
                if (field + 1 < kFields)
                    press(VK_TAB, false);
            }
            dice.OneIn(2) ? press('S', true) : press(VK_RETURN, false);
        }
        Do(std::move(deeds), 5000);
        if (mbIsQuick && mSaved != customers)
            Blame("not all customers were saved");
        return mFault;
    }

private:
    static constexpr int kFields = 3;
    static constexpr int32_t kCustomer = 400, kFirstField = 410;
    static constexpr Key kNew = sample::Ctrl + Key::N, kSave = sample::Ctrl + Key::S;

    void Learn(const S_Event& event) override
    {
        for (int i = 0; i < kFields; ++i)
            if (event.IsValueOf(kFirstField + i))
                mTexts[static_cast<size_t>(i)] = event.GetText();
        if (event.IsShortcut(kNew)) {
            Form form = Form(kCustomer, "Customer").Size(200, 120).Modal().Shortcut(Key::Enter).Shortcut(kSave);
            for (int i = 0; i < kFields; ++i)
                form.Add(
                    sample::MaskEdit(kFirstField + i).At(10, 10 + 25 * i, 100, 20).Reports(sample::MaskEdit::kLeaving));
            mAnswer.Show(form);
            mTexts = {};
        } else if (event.IsShortcut(Key::Enter) || event.IsShortcut(kSave)) {
            Save();
            mAnswer.CloseForm(kCustomer);
        }
    }

    void Save()
    {
        std::string& customer = mSaved.emplace_back();
        std::set<int> owners; // whose letters there are
        for (int i = 0; i < kFields; ++i) {
            const std::string& text = mTexts[static_cast<size_t>(i)];
            customer += text + ' ';
            for (const char letter : text)
                owners.insert((letter - 'a') % kFields == i ? (letter - 'a') / kFields : -1);
        }
        if (owners.size() > 1 || owners.contains(-1))
            Blame("a customer has a wrong text: " + customer);
    }

    uint32_t ChooseDelay() override
    {
        constexpr uint32_t kDelays[] = {150, 300, 600, 1000, 1500};
        return kDelays[mDice.UpTo(mbIsQuick ? 3 : 5)];
    }
    Commands Say() override { return std::exchange(mAnswer, {}); }

    const bool mbIsQuick = mDice.OneIn(2); // all answers come before the client drops input
    std::array<std::string, kFields> mTexts;
    std::vector<std::string> mSaved;
    Commands mAnswer;
};

TEST(Customers, GetNoTextOfOthers)
{
    PlaySeeds<Customers>("CUSTOMERS", "1-100", 8);
}

class Typist : public SlowServer
{
public:
    explicit Typist(uint32_t delay)
        : mDelay(delay)
    {
        Form desk(kDesk, "Desk");
        desk.Size(200, 100).Add(sample::MaskEdit(kNames).At(10, 10, 150, 20).Reports(sample::MaskEdit::kTyping));
        Start(Commands().Show(desk), 220, 120);
    }
    std::string Type(std::string_view text)
    {
        std::vector<S_Deed> deeds;
        for (const char letter : text)
            deeds.push_back({200, [letter] { hand::Type(std::u16string(1, static_cast<char16_t>(letter))); }});
        Do(std::move(deeds), 3000);
        return platform::Utf8FromWide(platform::WindowText(Run().WindowOf(kNames)));
    }

private:
    void Learn(const S_Event&) override {}
    uint32_t ChooseDelay() override { return mDelay; }
    Commands Say() override { return {}; }

    const uint32_t mDelay;
};

TEST(SlowAnswers, ToEachLetterLoseNoneOfThem)
{
    constexpr std::string_view kText = "thequickbrownfoxjumps";
    for (const uint32_t delay : {150, 300, 600})
        EXPECT_EQ(Typist(delay).Type(kText), kText) << delay;
}

// The server asks whether a button was pressed while it was working.
class Stopper : public SlowServer
{
public:
    explicit Stopper(uint32_t delay)
        : mDelay(delay)
    {
        Form desk(kDesk, "Desk");
        for (int32_t i = 0; i < 3; ++i)
            desk.Add(sample::PushButton(kFirstButton + i, "Go").At(10, 10 + 30 * i, 80, 24));
        Start(Commands().Show(desk), 200, 120);
        GetStop().SetFireWhenBusy(true);
    }
    // Presses an ordinary button just before the other one. Returns how many of the two had an effect.
    int Play()
    {
        std::vector<S_Deed> deeds;
        for (int32_t i = 0; i < 3; ++i)
            deeds.push_back({100, [this, i] {
                                 hand::Click(platform::OnScreen(Run().WindowOf(kFirstButton + i), {40, 12}));
                             }});
        Do(std::move(deeds), 3000);
        return mSaved + GetStop().HasFiredWhenBusy();
    }
    // A timer has begun the server's work, so the user waits for nothing, and only stops it.
    bool StopsTimer()
    {
        Do({{100, [this] { Run().Controller().OnServerTimer(1, u"Import", {}); }},
            {1000,
             [this] {
                 hand::Click(platform::OnScreen(Run().WindowOf(kFirstButton + 2), {40, 12}));
             }}},
           3000);
        return GetStop().HasFiredWhenBusy();
    }

private:
    C_Feme_PushButton& GetStop() { return Run().Find<C_Feme_PushButton>(kFirstButton + 2); }
    void Learn(const S_Event& event) override { mSaved += event.IsClick(kFirstButton + 1); }
    uint32_t ChooseDelay() override { return mDelay; }
    Commands Say() override { return {}; }

    const uint32_t mDelay;
    int mSaved = 0;
};

TEST(SlowAnswers, DoNotKeepTheUserFromStoppingTheServer)
{
    EXPECT_EQ(Stopper(700).Play(), 2);
    EXPECT_EQ(Stopper(1500).Play(), 1) << "the ordinary button has waited too long";
    EXPECT_TRUE(Stopper(1500).StopsTimer());
}

} // namespace game::clerks
