// The server needs long for an order. What somebody does meanwhile counts all the same, but for what he does in his
// impatience: from there on, all is in vain.

#include "tests/client_run.h"
#include "tests/control/game/hand.h"
#include "tests/control/game/plan_desk.h"
#include "tests/control/game/wire.h"

#include "sample/elements/table.h"

#include "platform/testing/pace.h"

#include <gtest/gtest.h>

namespace game::plan {

namespace {

// Which of its fields are set decides what the deed is: a place makes it a click, a key makes it a
// key press, and with neither the letter is typed. Element number 0 therefore stands for no click.
struct S_Deed
{
    // In milliseconds, counted from the deed before. It must be a positive multiple of the 50 ms
    // step in LiveFor: the subtraction there is unsigned, so 0 or 120 would wrap to a huge number
    // and the deed would not come up.
    uint32_t pause; // before it
    S_Place clicked;
    char letter = 'a'; // of the entry that is clicked, or typed
    int key = 0;
    int held = 0;
};
S_Deed Click(uint32_t pause, int32_t element, char entry = 'a')
{
    return {pause, {element}, entry};
}
S_Deed Type(uint32_t pause, char letter)
{
    return {pause, {}, letter};
}
S_Deed Press(uint32_t pause, int key, int held = 0)
{
    return {pause, {}, 0, key, held};
}

// Plays both the user and the server. The wire calls back into this class while the client waits,
// and these callbacks go on with the user's deeds. Orders heard are not cleared, so each case
// needs a new desk.
class SlowDesk : public Wire::Server
{
public:
    SlowDesk()
    {
        const sample::Commands start = PlanDesk::Show(false);
        const sample::Server greeter(start);
        mRun.emplace(greeter, 410, 270);
        auto wire = std::make_unique<Wire>(*this);
        // The wire did not send the first form itself, so it is told about it before the client
        // gets it.
        wire->Know(start.GetNews());
        mRun->Controller().TakeTransport(std::move(wire));
        platform::Screen().Run();
    }

    void SayNext(const sample::Commands& news) { mNews = news; }

    void Show(const std::vector<std::string>& articles, const std::vector<std::string>& pieces)
    {
        mRun->Take(Describe(articles, pieces));
    }
    // Row n of the table takes article n and number n, so both lists need the same order.
    static sample::Update Describe(const std::vector<std::string>& articles, const std::vector<std::string>& pieces)
    {
        return sample::Update(plan::kDesk)
            .Set(kFirstColumn, sample::EditColumn::Cells(articles))
            .Set(kFirstColumn + 1, sample::EditColumn::Cells(pieces));
    }
    // Each row adds its number and a space, as in "1 2 a ".
    std::string GetPieces()
    {
        std::string pieces;
        for (int32_t row = 0; row < kRows; ++row)
            pieces += *PlanDesk(mRun->Controller(), false).GetShown({kFirstColumn + 1, row}) + ' ';
        return pieces;
    }

    // What the server has heard in the end, and what stands in the first field, the list and the box.
    std::string Do(std::vector<S_Deed> deeds)
    {
        mDeeds = std::move(deeds);
        // The first order starts everything. Act ignores the pause, so the 0 does no harm here.
        Act(Click(0, kSave));
        // The deeds may already be used up inside this call, while the client waits for its first
        // answer. The rest of the time lets late input and answers arrive.
        LiveFor(10'000, false);
        const PlanDesk desk(mRun->Controller(), false);
        return mOrders + " \"" + *desk.GetShown({kFirstField}) + *desk.GetShown({kEntries}) + *desk.GetShown({kBox}) +
               '"';
    }

private:
    void Act(const S_Deed& deed)
    {
        // The place is looked up when the deed is due, so the click goes to what is on the screen
        // at that moment.
        if (deed.clicked.element != 0)
            hand::Click(*PlanDesk(mRun->Controller(), false).Find(deed.clicked, deed.letter));
        else if (deed.held)
            hand::Press(deed.key, {deed.held});
        else if (deed.key)
            hand::Press(deed.key);
        else
            hand::Type({std::u16string(1, static_cast<char16_t>(deed.letter))});
    }

    // Calls can be nested: the client may begin to wait inside LetTimePass, and KeepWaiting then
    // calls this again. Both levels take from the same list, so no deed is done twice.
    void LiveFor(uint32_t time, bool isWaiting)
    {
        constexpr uint32_t kLook = 50;
        for (; time > 0; time -= kLook) {
            LetTimePass(mStage.Clock(), *mRun, kLook, isWaiting);
            // A deed with a pause of 300 is done in the sixth step, when the rest reaches 0. The
            // pause of the next one starts only then.
            if (mDeeds.empty() || (mDeeds.front().pause -= kLook) > 0)
                continue;
            Act(mDeeds.front());
            mDeeds.erase(mDeeds.begin());
        }
    }

    // A letter for each order, in the order of arrival. The click and the shortcut for saving get
    // different ones, so that the outcome tells them apart.
    void Hear(const sample::S_Event& event) override
    {
        if (event.IsClick(kSave))
            mOrders += 'S';
        else if (event.IsShortcut(sample::Ctrl + sample::Key::S))
            mOrders += 's';
        else if (event.IsShortcut(sample::Key::F5))
            mOrders += '5';
    }
    // Until an order has been heard, a wait lasts 1500 ms, which leaves room for all deeds of a
    // case: the longest one needs 900 + 100 + 100 = 1100. Later waits are short.
    void KeepWaiting() override { LiveFor(mOrders.empty() ? 1500 : 50, true); }
    // Hands the news over once; later answers are empty.
    sample::Commands Say() override { return std::exchange(mNews, {}); }
    void OnAnswerArrives() override {}

    // Declared before the run, which uses its clock, so it is also destroyed after it.
    TestStage mStage;
    const platform::HurryScope mHurry;
    std::optional<ClientRun> mRun;
    std::vector<S_Deed> mDeeds;
    std::string mOrders;
    sample::Commands mNews;
};

TEST(SlowAnswers, LetCountWhatIsMeant)
{
    // The codes of the function keys are consecutive.
    constexpr int kF5 = VK_F4 + 1;
    const struct
    {
        const char* what;
        std::vector<S_Deed> deeds;
        // Orders heard, then in quotes the first field, the list and the box.
        const char* outcome;
    } cases[] = {
        {"another order at once", {Press(300, 'S', VK_CONTROL), Press(200, kF5)}, "Ss5 \"\""},
        {"another order late", {Press(900, kF5), Click(50, kFirstField), Type(50, 'a')}, "S \"\""},
        {"the same order again", {Click(600, kSave), Click(50, kFirstField), Type(50, 'a')}, "S \"\""},
        {"another one twice", {Press(300, kF5), Press(200, kF5)}, "S5 \"\""},
        {"the button by its key late", {Press(900, VK_SPACE), Click(50, kFirstField), Type(50, 'a')}, "S \"\""},
        {"a text late", {Click(900, kFirstField), Type(50, 'a'), Type(50, 'b')}, "S \"ab\""},
        {"choices late", {Click(900, kEntries, 'n'), Type(100, 'b'), Click(100, kBox)}, "S \"b1\""},
        {"an order after other work", {Click(800, kFirstField), Type(50, 'a'), Press(50, kF5)}, "S5 \"a\""},
        {"a menu unseen", {Click(800, kFirstField), Type(50, 'a'), Press(50, 'O', VK_MENU), Type(50, 'b')}, "S \"a\""},
    };
    // What came before matters, not just the time. F5 after 900 ms is dropped along with the click
    // and the letter behind it, but F5 after 800 + 50 + 50 = 900 ms counts when the user has
    // worked in a field meanwhile.
    for (const auto& c : cases)
        EXPECT_EQ(SlowDesk().Do(c.deeds), c.outcome) << c.what;
}

// The user clicks the number of Milk in the third row and types over it, while the answer with the
// new table is still on its way. The input must follow Milk: if it moves to the first row, "3 1 2"
// becomes "a 1 2". If Beer has replaced it, the click and all input after it are dropped.
TEST(SlowAnswers, LeaveClicksToTheRowThatWasSeen)
{
    const struct
    {
        std::vector<std::string> articles, pieces;
        const char* outcome;
    } cases[] = {
        {{"Tea", "Coffee", "Milk"}, {"1", "2", "3"}, "1 2 a "},
        {{"Tea", "Coffee", "Milk"}, {"1", "2", "4"}, "1 2 a "},
        {{"Milk", "Tea", "Coffee"}, {"3", "1", "2"}, "a 1 2 "},
        {{"Tea", "Coffee", "Beer"}, {"1", "2", "4"}, "1 2 4 "},
    };
    for (const auto& [articles, pieces, outcome] : cases) {
        SlowDesk desk;
        desk.Show({"Tea", "Coffee", "Milk"}, {"1", "2", "3"});
        desk.SayNext(sample::Commands().Change(SlowDesk::Describe(articles, pieces)));
        // Row 2 is the third one, as rows count from 0. These deeds take 450 ms, so they end
        // within the first wait.
        const std::string entered =
            desk.Do({{300, {kFirstColumn + 1, 2}}, Type(50, 'a'), Click(50, kFirstField), Type(50, 'b')});
        EXPECT_EQ(desk.GetPieces(), outcome) << articles.back();
        EXPECT_EQ(entered, articles.back() == "Beer" ? "S \"\"" : "S \"b\"") << articles.back();
    }
}

} // namespace

} // namespace game::plan
