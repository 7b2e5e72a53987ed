// The user works in a table as in a spreadsheet, in German or English: types quickly, goes on with Tab, Return and
// arrows, chooses from lists, pastes copied cells, sorts and scrolls. Meanwhile the server is slow, and repeats values
// that it knows. In the end, the server and the cells must have exactly the values that the user meant. Where the
// server sorts, locks, hides, adds and removes rows or columns during that, a value may be incomplete.
// SHEETS chooses other games (seeds.h).

#include "tests/control/game/hand.h"
#include "tests/control/game/sheet.h"
#include "tests/control/game/slow_server.h"

#include "sample/formats.h"
#include "table_elements/table.h"

#include "platform/exchange/clipboard.h"
#include "platform/system/code_pages.h"
#include "platform/window/input.h"
#include "platform/window/thread_queue.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <set>

namespace game {

namespace sheets {

using namespace sheet;
using sample::Commands;
using sample::S_Event;
using sample::Update;

constexpr int32_t kForm = 100, kFirstRows = 12, kFewestRows = 8, kMostRows = 18;

// --- The user, and the server ---------------------------------------------------------------------------------------

class Clerk : public SlowServer
{
public:
    Clerk(uint32_t seed, const Teller& tell)
        : SlowServer(seed, tell)
        , mbIsGerman(mDice.OneIn(2))
        , mbIsSlow(mDice.OneIn(2))
        , mbIsRestless(mDice.OneIn(3))
    {
        sample::Form form = sample::Form(kForm, "Sheet").Size(780, 200);
        form.Shortcut(sample::Key::Enter).Shortcut(sample::Key::Escape);
        form.Add(sample::Table(kTable, mRows).At(0, 0, 780, 200).Without(sample::Table::kTabLeaves));
        for (int32_t column = kText; column < kEnd; ++column) {
            for (int32_t row = 0; row < mRows; ++row)
                mMeant[{column, row}] = GetStart({column, row});
            form.Add(MakeColumn(column, GetKnown(column)));
        }
        mKnown = mMeant;
        Start(Commands()
                  .Formats({{kWhole, sample::format::kWhole},
                            {kDecimals, sample::format::kTwoDigits},
                            {kEuro, sample::format::kCurrency},
                            {kDay, mbIsGerman ? "1dd.MM.yyyy" : "1MM/dd/yyyy"},
                            {kMask, "1##-##"}})
                  .Show(form)
                  .Language(mbIsGerman ? sample::kGerman : sample::kEnglish),
              800, 230);
    }

private:
    using Place = std::pair<int32_t, int32_t>; // column, and row as the server counts it
    using Values = std::map<Place, std::string>;

    void Step() override
    {
        Decide();
        Do(std::exchange(mPlan, {}), 1000);
        ComeBack();
        if (mbMayStop && Table().GetEdit().GetCell())
            hand::Press(VK_ESCAPE);
        mbIsCalm = true;
        Run().Controller().SendHeartbeat(true);
        LiveFor(100);
        mbIsCalm = false;
        Blame(Compare());
    }

    C_Feme_Tabelle& Table() { return Run().Find<C_Feme_Tabelle>(kTable); }

    // --- What the user plans to do ---

    void Plan(const std::string& what, const std::function<void()>& act)
    {
        mPlan.push_back({static_cast<uint32_t>(60 + mDice.UpTo(120)), [=, this] {
                             Tell("  The user " + what);
                             ComeBack();
                             act();
                         }});
    }
    void PlanKey(const char* name, int key, std::initializer_list<int> held = {})
    {
        Plan(std::string("presses ") + name,
             [key, held = std::vector(held)] { held.empty() ? hand::Press(key) : hand::Press(key, {held.front()}); });
        // These commands would be dropped if they came too early, together with all later input.
        mPlan.back().isPatient = mbIsSlow && (key == VK_ESCAPE || key == VK_F2 || (key == VK_DOWN && held.size()));
    }
    void PlanTyping(const char16_t* text)
    {
        for (; *text; ++text)
            Plan("types " + platform::Utf8FromWide({text, 1}), [letter = *text] { hand::Type({&letter, 1}); });
    }
    const char16_t* InHisLanguage(const S_Entry& entry) const { return mbIsGerman ? entry.german : entry.english; }

    bool IsInView(int32_t column, int32_t place) { return !Table().GetCellRect(column, place).IsRectEmpty(); }
    // Scrolls to the cell if it is not visible.
    platform::CRect ScrollTo(int32_t column, int32_t place)
    {
        if (!IsInView(column, place))
            Table().GetEdit().End(client::EditEnd::Scrolled); // as the wheel does
        Table().EnsureCellVisible(column, place);
        Table().UpdateWindow(); // the server must not say anything before the click
        platform::CRect cell = Table().GetCellRect(column, place);
        Table().ClientToScreen(&cell);
        return cell;
    }
    void PlanClick(platform::MouseButton button = platform::MouseButton::Left)
    {
        int32_t column = kText + mDice.UpTo(kEnd - kText);
        while (mClosed.contains(column))
            column = kText + mDice.UpTo(kEnd - kText);
        const int32_t place = (std::max(mAt.second, 0) + 1 + mDice.UpTo(mRows - 1)) % mRows; // another row
        const bool isLeft = button == platform::MouseButton::Left;
        Plan((isLeft ? "clicks " : "clicks with the right button ") + Name(column, place), [=, this] {
            if (Table().GetEdit().IsDropDownOpen() && IsInView(column, place)) // the open list may cover the cell
                hand::Press(VK_ESCAPE);
            const platform::CRect cell = ScrollTo(column, place);
            hand::Click({std::min(cell.left + 10, cell.right - 1), cell.CenterPoint().y}, button);
        });
        mPlan.back().pause += 600; // so that the next click is no double click
        mPlan.back().isPatient = true;
        mAt = {column, place};
        mbIsEditing = isLeft && column != kCheck;
        if (isLeft && column == kCheck)
            Toggle();
    }

    void Decide()
    {
        mOrder.clear();
        mTouched.clear();
        mSteps = {mMeant};
        for (int32_t place = 0; place < mRows; ++place)
            mOrder.push_back(Table().DisplayToRow(place));
        const auto [column, row] = Table().GetSelection().GetPlace();
        mAt = {column, row};
        mbIsEditing = Table().GetEdit().GetCell();
        if (std::exchange(mbPauses, false) && mbIsEditing && !Leave())
            return;
        if (column < 0 || mClosed.contains(mAt.first) || mDice.OneIn(3))
            PlanClick();
        for (int count = 1 + mDice.UpTo(4); count > 0; --count) {
            Enter();
            mbPauses = mbIsEditing && !Here().IsListOnly() && mDice.OneIn(10); // pauses in the middle of the input
            if (mbPauses || !Leave())
                break;
        }
    }

    std::string& Meant()
    {
        const Place place{mAt.first, mOrder[static_cast<size_t>(mAt.second)]};
        mTouched.insert(place);
        return mMeant[place];
    }

    void Toggle()
    {
        Meant() = Meant() == "0" ? "1" : "0";
        mSteps.push_back(mMeant);
    }

    int32_t Kind() const { return GetKind(mAt.first, mOrder[static_cast<size_t>(mAt.second)]); }
    const S_Column& Here() const { return Describe(Kind()); }
    static const std::string& GetStart(const Place& place)
    {
        return Describe(GetKind(place.first, place.second)).start;
    }

    void Enter()
    {
        const int32_t column = mAt.first;
        if (column == kCheck) {
            if (mDice.OneIn(2)) {
                PlanKey("Space", VK_SPACE);
                Toggle();
            }
            return;
        }
        const bool isListOnly = Here().IsListOnly();
        if (isListOnly && mDice.OneIn(3))
            return PickWithMouse();
        if (isListOnly || mDice.OneIn(2)) {
            const S_Entry& typed = mDice.Pick(GetTyped(Kind()));
            PlanTyping(InHisLanguage(typed));
            mbIsEditing = true;
            Meant() = typed.value.empty() ? platform::Utf8FromWide(InHisLanguage(typed)) : typed.value;
            return;
        }
        static constexpr void (Clerk::*kWays[])() = {&Clerk::ThinkBetter, &Clerk::Paste, &Clerk::Correct,
                                                     &Clerk::Clear,       &Clerk::Pick,  &Clerk::CopyCell};
        (this->*mDice.Pick(kWays))();
    }

    void ThinkBetter()
    {
        Meant(); // if the input is interrupted, the part typed so far may count
        PlanTyping(InHisLanguage(mDice.Pick(GetTyped(Kind()))));
        PlanKey("Escape", VK_ESCAPE);
        mbIsEditing = false;
    }

    void Paste()
    {
        const S_Entry& copied = mDice.Pick(GetCopied(Kind()));
        Plan("copies " + platform::Utf8FromWide(InHisLanguage(copied)),
             [text = InHisLanguage(copied)] { platform::SetClipboardText(text); });
        mPlan.back().isPatient = true;
        PlanKey("Ctrl+V", 'V', {VK_CONTROL});
        mbIsEditing = true;
        Meant() = copied.value;
    }

    // Changes a part of the existing value.
    void Correct()
    {
        constexpr size_t kLong = 20;
        std::string& value = Meant();
        const bool isText = Kind() == kText || Kind() == kSize, isWhole = Kind() == kPieces;
        if ((!isText && !isWhole && !Here().IsDate()) || value.empty() || value.size() > kLong)
            return;
        if (!mbIsEditing)
            PlanKey("F2", VK_F2);
        mbIsEditing = true;
        if (Here().IsDate()) {
            PlanKey("Right", VK_RIGHT);
            PlanKey("Right", VK_RIGHT);
            PlanTyping(u"27");
            value = PutInYear(value, 2027);
        } else if (isWhole) {
            PlanKey("End", VK_END);
            PlanTyping(u"5");
            const double former = std::stod(value);
            value = NumberText(former * 10 + (value.front() == '-' ? -5 : 5));
        } else if (mDice.OneIn(3)) {
            PlanKey("Home", VK_HOME);
            PlanTyping(u"no ");
            value.insert(0, "no ");
        } else if (mDice.OneIn(2)) {
            PlanKey("End", VK_END);
            PlanKey("Backspace", VK_BACK);
            value.pop_back();
            value.erase(value.find_last_not_of(' ') + 1);
        } else {
            PlanKey("End", VK_END);
            PlanTyping(u"es");
            value += "es";
        }
    }

    // An empty cell of this column has the amount 0.
    std::string GetEmpty() const { return Here().format == kEuro ? NumberText(0) : ""; }

    void Clear()
    {
        if (Kind() == kDue) // the editor of an empty cell proposes a date
            return;
        if (!mbIsEditing) // the first key opens the cell
            PlanKey("Delete", VK_DELETE);
        PlanKey("Delete", VK_DELETE);
        mbIsEditing = true;
        Meant() = GetEmpty();
    }

    void Pick()
    {
        const std::vector<std::string>& entries = Here().entries;
        if (entries.empty())
            return;
        const int32_t entry = mDice.UpTo(entries.size());
        PlanKey("Alt+Down", VK_DOWN, {VK_MENU});
        PlanKey("Page up", VK_PRIOR);
        for (int32_t i = 0; i < entry; ++i)
            PlanKey("Down", VK_DOWN);
        PlanKey("Return", VK_RETURN);
        mbIsEditing = mAt.first != kAny; // in columns with mixed kinds, the choice already ends the edit
        Meant() = Here().value == 'd' ? NumberText(std::stod(entries[static_cast<size_t>(entry)]))
                                      : entries[static_cast<size_t>(entry)];
    }

    void PickWithMouse()
    {
        const std::vector<std::string>& entries = Here().entries;
        if (entries.empty())
            return;
        const auto [column, place] = mAt;
        const auto entry = static_cast<size_t>(mDice.UpTo(entries.size()));
        const bool isListOnly = Here().IsListOnly();
        if (!isListOnly || !mbIsEditing) { // otherwise the list is open already
            Plan("clicks the button of the cell", [=, this] {
                const platform::CRect cell = ScrollTo(column, place);
                hand::Click({cell.right - 8, cell.CenterPoint().y});
            });
            mPlan.back().pause += 200; // time to move the mouse there
            mPlan.back().isPatient = true;
        }
        Plan("clicks entry " + std::to_string(entry), [=, this, count = entries.size()] {
            const platform::CRect cell = ScrollTo(column, place);
            RECT list{};
            platform::GetWindowRect(platform::WindowFromPoint({cell.left + 10, cell.bottom + 5}), &list);
            const auto height = static_cast<int32_t>((list.bottom - list.top) / count);
            hand::Click({cell.left + 10, list.top + height / 2 + static_cast<int32_t>(entry) * height});
        });
        mPlan.back().isPatient = true;
        mbIsEditing = !isListOnly && column != kAny;
        Meant() = Here().value == 'd' ? NumberText(std::stod(entries[entry])) : entries[entry];
    }

    // Copies the cell into the one below.
    void CopyCell()
    {
        if (mAt.second + 1 == mRows || Meant().empty() || mAt.first == kAny)
            return;
        if (mbIsEditing)
            PlanKey("Escape", VK_ESCAPE);
        const std::string value = Meant();
        if (!Here().IsDate() && mDice.OneIn(2)) { // the editor of a date stays open, and the arrows are its own
            PlanKey("Ctrl+X", 'X', {VK_CONTROL});
            Meant() = GetEmpty();
        } else {
            PlanKey("Ctrl+C", 'C', {VK_CONTROL});
        }
        mSteps.push_back(mMeant);
        PlanKey("Down", VK_DOWN);
        ++mAt.second;
        PlanKey("Ctrl+V", 'V', {VK_CONTROL});
        mbIsEditing = true;
        Meant() = value;
    }

    // Returns false when the user must look where the current cell is afterwards.
    bool Leave()
    {
        mSteps.push_back(mMeant);
        auto& [column, place] = mAt;
        bool wasEditing = std::exchange(mbIsEditing, false);
        if (wasEditing && !Here().IsListOnly() && mDice.OneIn(10)) {
            Plan("looks at another program", [this] {
                mbIsAway = true;
                platform::DisplayInput().OnFocusChanged(0);
            });
            mPlan.back().isPatient = true;
            wasEditing = false;
        }
        const bool canGoDown = !wasEditing || !(Here().IsDate() || Here().IsListOnly());
        // A click beside an open list chooses nothing from it.
        switch (wasEditing && Here().IsListOnly() ? 10 * mDice.UpTo(2) : mDice.UpTo(13)) {
        case 0:
            PlanKey("Return", VK_RETURN);
            mShortcuts += !wasEditing; // the key is a shortcut of the form, and does nothing else
            return false;
        case 1:
            if (wasEditing) // a right click would not take over the value
                break;
            PlanClick(platform::MouseButton::Right);
            return false;
        case 2: {
            static constexpr int32_t kSorting[] = {kText, kNumber, kDate};
            const int32_t sorted = mDice.Pick(kSorting);
            if (mClosed.contains(sorted))
                break;
            Plan("clicks a caption", [=, this] {
                const platform::CRect cell = ScrollTo(sorted, Table().GetScroll().GetTopRow());
                hand::Click({cell.CenterPoint().x, cell.top - 10});
            });
            mPlan.back().isPatient = true;
            return false;
        }
        case 3:
            Plan("turns the wheel",
                 [this, notches = mDice.OneIn(2) ? 1 : -1] { platform::Screen().Move(Table().m_hWnd).Wheel(notches); });
            mPlan.back().isPatient = true;
            return false;
        case 4: PlanClick(); return true;
        case 5:
            if (wasEditing && Here().IsDate())
                break;
            PlanKey("Page down", VK_NEXT);
            return false;
        case 6:
        case 10:
            PlanKey("Shift+Tab", VK_TAB, {VK_SHIFT});
            GoOn(-1);
            return true;
        case 7:
        case 8:
            if (!canGoDown)
                break;
            PlanKey("Down", VK_DOWN);
            place = std::min(place + 1, mRows - 1);
            return true;
        default: break;
        }
        PlanKey("Tab", VK_TAB);
        GoOn(1);
        return true;
    }

    void GoOn(int32_t step) // to the next cell, or back
    {
        constexpr int32_t kColumns = kEnd - kText;
        int32_t cell = mAt.second * kColumns + mAt.first - kText;
        do {
            cell = (cell + step + mRows * kColumns) % (mRows * kColumns);
            mAt = {kText + cell % kColumns, cell / kColumns};
        } while (mClosed.contains(mAt.first));
    }

    void ComeBack()
    {
        if (std::exchange(mbIsAway, false))
            platform::DisplayInput().OnFocusChanged(GetAncestor(Table().m_hWnd, GA_ROOT));
    }

    // --- The server ---

    std::vector<std::string> GetKnown(int32_t column) const
    {
        std::vector<std::string> values;
        for (int32_t row = 0; row < mRows; ++row)
            values.push_back(mKnown.contains({column, row}) ? mKnown.at({column, row}) : GetStart({column, row}));
        return values;
    }

    void Learn(const S_Event& event) override
    {
        const int32_t column = event.element - kTable;
        mShortcuts -= event.code == client::COM_DoShortcut;
        if (column < kText || column >= kEnd)
            return;
        const Place place{column, static_cast<int32_t>(event.numbers.empty() ? 0 : event.GetNumber())};
        if (event.code == client::COM_TAB_ContentChanged) {
            const char value = Describe(GetKind(column, place.second)).value;
            mKnown[place] = value == 't'   ? event.GetText()
                            : value == 'd' ? NumberText(std::stod(event.GetText()))
                                           : std::to_string(event.GetNumber(1));
        } else if (event.code == client::COM_CB_SelectionChanged && Describe(column).IsListOnly()) {
            mKnown[place] = Describe(column).entries.at(static_cast<size_t>(event.GetNumber(1)));
            mToAnswer = column;
        }
    }

    uint32_t ChooseDelay() override { return mDice.Pick(std::array{10U, 50U, 200U, 500U}); }

    Commands Say() override
    {
        Update update(kForm);
        const auto repeat = [&](int32_t column) { update.Set(kTable + column, MakeCells(column, GetKnown(column))); };
        const int32_t column = kText + mDice.UpTo(kEnd - kText);
        if (const int32_t chosen = std::exchange(mToAnswer, 0)) {
            repeat(chosen);
        } else if (mDice.OneIn(4)) {
            Tell("    It repeats column " + std::to_string(column));
            repeat(column);
        } else if (const Place place{column, mDice.UpTo(mRows)}; mDice.OneIn(4) && !mTouched.contains(place)) {
            Tell("    It changes " + Name(column, place.second));
            TakeStart(place);
            repeat(column);
        } else {
            return Disturb(column);
        }
        return Commands().Change(update);
    }

    void TakeStart(const Place& place)
    {
        mMeant[place] = mKnown[place] = GetStart(place);
        for (Values& step : mSteps)
            step[place] = GetStart(place);
    }

    // These changes may make the user look again for the current cell.
    Commands Disturb(int32_t column)
    {
        if (!mbIsCalm && (!mbIsRestless || !mDice.OneIn(3)))
            return {};
        Update update(kForm);
        if (mRows < kMostRows && mDice.OneIn(6)) {
            Tell("    It adds a row");
            ++mRows;
            update.Set(kTable, sample::Table::Rows(mRows));
            for (int32_t all = kText; all < kEnd; ++all) {
                TakeStart({all, mRows - 1});
                update.Set(kTable + all, MakeCells(all, GetKnown(all)));
            }
        } else if (mRows > kFewestRows && mDice.OneIn(6)) {
            Tell("    It takes the last row away");
            update.Set(kTable, sample::Table::Rows(--mRows));
            const auto isGone = [this](const auto& entry) { return entry.first.second == mRows; };
            for (Values* values : {&mMeant, &mKnown})
                std::erase_if(*values, isGone);
            for (Values& step : mSteps)
                std::erase_if(step, isGone);
            std::erase_if(mTouched, [this](const Place& place) { return place.second == mRows; });
        } else if (mDice.OneIn(6)) {
            const bool isOpen = mClosed.erase(column) || !mClosed.insert(column).second;
            const bool isHidden = !isOpen && mDice.OneIn(2);
            Tell((isOpen     ? "    It opens column "
                  : isHidden ? "    It hides column "
                             : "    It locks column ") +
                 std::to_string(column));
            update.Attributes(kTable + column, GetLook(column, !isHidden, !isOpen));
        } else if (Describe(column).sorts && mDice.OneIn(2)) {
            Tell("    It sorts by column " + std::to_string(column));
            update.Set(kTable, sample::Table::Sorted(column - kText, 1 + mDice.UpTo(2)));
        } else if (mbIsCalm && mDice.OneIn(6)) {
            const int32_t row = mDice.UpTo(mRows);
            Tell("    It selects row " + std::to_string(row));
            update.Set(kTable, sample::Table::Selected({row}));
        } else {
            return {};
        }
        if (!mbIsCalm) // input that came before is still on its way
            Stop();
        mbMayStop |= !mbIsCalm || Table().GetEdit().GetCell();
        return Commands().Change(update);
    }

    // --- Checks
    // ---------------------------------------------------------------------------------------------------------

    std::string GetShown(const Place& place)
    {
        C_Gui_TabField* cell = Table().GetField(place.first, Table().RowToDisplay(place.second));
        if (client::AsNumberCell(cell))
            return NumberText(client::AsNumberCell(cell)->GetValue());
        if (client::AsCurrencyCell(cell))
            return NumberText(client::AsCurrencyCell(cell)->GetValue());
        return client::AsDateCell(cell) ? NumberText(client::AsDateCell(cell)->GetDate())
                                        : platform::Utf8FromWide(cell->GetText().GetView());
    }

    std::string Compare()
    {
        std::string fault = CompareWith(mMeant);
        const bool mayStop = std::exchange(mbMayStop, false);
        while (mayStop && !fault.empty() && !mSteps.empty()) {
            mMeant = std::move(mSteps.back());
            mSteps.pop_back();
            if (CompareWith(mMeant).empty() || WasInTheMiddle())
                fault.clear();
        }
        const int shortcuts = mayStop ? std::exchange(mShortcuts, 0) & 0 : mShortcuts;
        return !fault.empty()  ? fault
               : shortcuts > 0 ? "a shortcut is lost"
               : shortcuts < 0 ? "a key of a cell was one of the form, too"
                               : "";
    }

    // True when a value was only typed in part.
    bool WasInTheMiddle()
    {
        for (const Place& place : mTouched) {
            Values half = mMeant;
            half[place] = GetShown(place);
            if (CompareWith(half).empty()) {
                mMeant = std::move(half);
                return true;
            }
        }
        return false;
    }

    std::string CompareWith(const Values& meant)
    {
        const C_Gui_TabField* const edited = Table().GetEdit().GetCell();
        for (const auto& [place, value] : meant) {
            if (mbPauses && edited && Place(edited->GetColumn(), Table().DisplayToRow(edited->GetRow())) == place)
                continue;
            const std::string shown = GetShown(place);
            if (shown != value || mKnown[place] != value)
                return Name(place.first, Table().RowToDisplay(place.second)) + " should be \"" + value +
                       "\", shows \"" + shown + "\", and the server has \"" + mKnown[place] + '"';
        }
        return {};
    }

    static std::string Name(int32_t column, int32_t place)
    {
        return std::string(Describe(column).caption) + " in row " + std::to_string(place);
    }

    const bool mbIsGerman, mbIsSlow, mbIsRestless;
    std::vector<S_Deed> mPlan;   // the next actions
    std::vector<int32_t> mOrder; // the rows as the server counts them, from the top
    int32_t mRows = kFirstRows;
    Values mMeant, mKnown;
    std::vector<Values> mSteps; // the meant values after each action since the user last looked
    std::set<int32_t> mClosed;  // the hidden and the locked columns
    std::set<Place> mTouched;   // the cells that were changed since the user last looked
    int32_t mToAnswer = 0;      // the column from whose list a value was chosen
    Place mAt;                  // the current cell after all planned actions: a column, and a place from the top
    bool mbIsEditing = false;
    bool mbIsAway = false; // true until the next action in this window
    bool mbPauses = false; // true while the user pauses in the middle of the input
    bool mbIsCalm = false; // true when no event or answer is on its way
    // The server has changed what the user sees, who may therefore have to begin again somewhere.
    bool mbMayStop = false;
    int mShortcuts = 0; // shortcuts of the form that the server has not received yet
};

TEST(Sheets, CellsHaveTheEnteredValues)
{
    PlaySeeds<Clerk>("SHEETS", "1-50", 20);
}

} // namespace sheets

} // namespace game
