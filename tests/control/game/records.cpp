// The user looks through many records by keys, wheel and mouse, and does not wait for the server. The client has only
// some of the records, and the server finds more or fewer of them meanwhile, or sorts them. In the end, the selection
// on the screen and that of the server must be the one that the user has made.
// SEARCHES chooses other games (seeds.h).

#include "tests/control/game/hand.h"
#include "tests/control/game/slow_server.h"

#include "sample/elements/database_table.h"

#include "platform/system/code_pages.h"
#include "platform/window/thread_queue.h"
#include "table_elements/db_table.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace game {

namespace records {

using sample::Commands;
using sample::DatabaseColumn;
using sample::DatabaseTable;
using sample::Form;
using sample::S_Event;
using sample::Update;

// Plays both a hasty user and a slow server against one table that holds only a window of the
// records. Each step is a burst of keys, wheel turns and clicks, then a calm time in which client
// and server catch up, then the judgement. The user's side is kept in mCurrent and mChosen, the
// server's in mKnown, and Judge() compares both with the rows of the table. Each row's text
// carries its record number and the number of the search, which shows whether a row is out of
// date.
enum Id : int32_t { kForm = 100, kPeople = 200, kName };

using Records = std::set<int32_t>;

std::string Write(const Records& records)
{
    if (records.empty())
        return "nothing";
    // The set is sorted and has no duplicates, so it is without gaps exactly when its span equals
    // its size. For 3, 4, 5 that is 5 - 3 + 1 = 3; for 3 and 5 it is 3 against 2, which gives "3
    // to 5 with gaps, 2".
    const bool isRange = *records.rbegin() - *records.begin() + 1 == std::ssize(records);
    std::string text = std::to_string(*records.begin()) + " to " + std::to_string(*records.rbegin());
    return isRange ? text : text + " with gaps, " + std::to_string(records.size());
}

class Search : public SlowServer
{
public:
    Search(uint32_t seed, const Teller& tell)
        : SlowServer(seed, tell)
        , mTotal(mDice.Pick(std::array{12, 60, 300, 5000}))
        , mPage(mDice.Pick(std::array{20, 50}))
    {
        const int32_t height = 120 + mDice.UpTo(60);
        const Commands start =
            Commands().Show(Form(kForm, "People")
                                .Size(300, height)
                                .Add(DatabaseTable(kPeople, mTotal, mPage).SelectsSeveral().At(0, 0, 300, height))
                                .Add(DatabaseColumn(kName, "Name", 200).In(kPeople)));
        Start(start, 310, height);
        Run().Controller().SendHeartbeat(true);
        platform::Screen().Run();
        mTable = &Run().Find<C_Feme_DBTabelle>(kPeople);
        // Needs mTable, and a table that already has rows to measure.
        FitRows();
    }

    // Makes the table as high as a whole number of rows, so that all pages have the same length.
    void FitRows()
    {
        // The distance between two row tops includes whatever lies between the rows. With a pitch
        // of 18 and a height of 150, the rest is 6, and 8 whole rows remain.
        const int32_t pitch = mTable->GetCellRect(1, 1).top - mTable->GetCellRect(1, 0).top;
        const int32_t rest = mTable->GetDataRect().Height() % pitch;
        RECT window{};
        platform::GetWindowRect(mTable->m_hWnd, &window);
        mTable->SetWindowPos(0, 0, 0, window.right - window.left, window.bottom - window.top - rest,
                             platform::SWP_NOMOVE | platform::SWP_NOZORDER);
        platform::Screen().Run();
        // Act() takes this as the length of a page.
        mVisible = mTable->GetDataRect().Height() / pitch;
    }

private:
    // --- The user ---

    void Step() override
    {
        mbIsCalm = false;
        // At most seven more actions, which ActAhead() may slip in during this step.
        mDeedsAhead = mDice.UpTo(8);
        for (int deeds = 1 + mDice.UpTo(8); deeds > 0; --deeds) {
            Act(true);
            LiveFor(static_cast<uint32_t>(30 + mDice.UpTo(300)));
        }
        Tell("The user looks.");
        // From here on Say() neither sorts nor finds records, and ActAhead() does nothing, so the
        // state can settle before Judge().
        mbIsCalm = true;
        LiveFor(3000);
        Judge();
    }

    void Choose(int32_t record)
    {
        mIsInSight = true;
        // The limits let Home and End be steps of the whole total: from record 5 of 60, End gives
        // 65 and so 59, Home gives -55 and so 0.
        mCurrent = std::clamp(record, 0, mTotal - 1);
        mChosen = {mCurrent};
    }

    // Adds an action of the user at a moment that the base class chooses. It passes false, so no
    // click happens, and LiveFor() is not entered from here.
    void ActAhead() override
    {
        if (mbIsCalm || mDeedsAhead == 0 || !mDice.OneIn(3))
            return;
        --mDeedsAhead;
        Act(false);
    }

    void Act(bool mayClick)
    {
        constexpr struct
        {
            const char* name;
            int key;
        } kKeys[] = {{"Up", VK_UP},     {"Down", VK_DOWN}, {"Page up", VK_PRIOR}, {"Page down", VK_NEXT},
                     {"Home", VK_HOME}, {"End", VK_END},   {"Up", VK_UP},         {"Down", VK_DOWN}};
        // Without a current record the keys have no known starting point, so the user must click
        // first. Where he may not click, he does nothing.
        if (mCurrent < 0 || (mayClick && mDice.OneIn(6)))
            return mayClick ? Click() : void();
        if (mDice.OneIn(6)) {
            const int notches = mDice.UpTo(9) - 4;
            RECT rect{};
            platform::GetWindowRect(mTable->m_hWnd, &rect);
            DisplayInput().OnMouseWheel(notches * WHEEL_DELTA,
                                        {(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2});
            // The wheel moves the view but not the selection, so mCurrent and mChosen stay.
            mIsInSight = false;
            return Tell("  The user turns the wheel by " + std::to_string(notches));
        }
        const auto& key = mDice.Pick(kKeys);
        const int times = mDice.OneIn(3) ? 1 + mDice.UpTo(30) : 1;
        // The expected record is limited after each press, not once at the end. With 12 records
        // and 8 visible rows, Page down from 6 gives 11 and stays there; a Page up after that
        // starts from 11.
        for (int i = 0; i < times; ++i) {
            hand::Press(key.key);
            const int32_t steps = key.key == VK_UP      ? -1
                                  : key.key == VK_DOWN  ? 1
                                  : key.key == VK_PRIOR ? -mVisible
                                  : key.key == VK_NEXT  ? mVisible
                                  : key.key == VK_HOME  ? -mTotal
                                                        : mTotal;
            Choose(mCurrent + steps);
        }
        Tell(std::string("  The user presses ") + key.name + ", " + std::to_string(times) + " times, and means " +
             std::to_string(mCurrent));
    }

    // Clicks on a row that is visible at that moment.
    void Click()
    {
        constexpr uint32_t kDoubleClick = 1000, kPause = 300;
        // Two clicks in quick succession would count as a double click, so the wait is longer
        // then. The table may change during the wait, so the row is chosen only afterwards.
        LiveFor(platform::GetTickCount() - mLastClick < kDoubleClick ? kDoubleClick : kPause);
        const int32_t row = mTable->GetScroll().GetTopRow() + mDice.UpTo(std::max(mVisible - 1, 1));
        if (row < 0 || row >= mTable->GetRowCount())
            return;
        const RECT cell = mTable->GetCellRect(1, row);
        const POINT point = OnScreen(mTable->m_hWnd, {cell.left + 30, (cell.top + cell.bottom) / 2});
        // The record is read before the click, as the click itself may change the table.
        const int32_t record = RecordAt(row);
        Tell("  The user clicks record " + std::to_string(record));
        mLastClick = platform::GetTickCount();
        hand::Click(point);
        Choose(record);
    }

    int32_t RecordAt(int32_t row) const
    {
        // "17 of search 2" gives 17 while mSearch is 2, and -1 once it is 3. An empty row gives -1
        // too.
        const std::string text = platform::Utf8FromWide(mTable->GetCellText(1, row).GetView());
        return text.ends_with(" of search " + std::to_string(mSearch)) ? std::stoi(text) : -1;
    }

    // --- The server ---

    void Learn(const S_Event& event) override
    {
        if (event.code == COM_DBTab_SelectionChanged) {
            // The event carries the whole selection, so it replaces the old one.
            const std::vector<int32_t> told = event.GetSelected();
            mKnown = {told.begin(), told.end()};
        }
        if (const auto wanted = DatabaseTable::GetWanted(event))
            mWanted = wanted;
    }

    uint32_t ChooseDelay() override { return mbIsCalm ? 50 : SlowServer::ChooseDelay(); }

    Commands Say() override
    {
        Update update(kForm);
        bool isNew = false;
        // Names the records from first up to, but not including, end. The text contains mSearch,
        // so a new search must be counted before this is called.
        const auto setNames = [&](int32_t first, int32_t end) {
            std::vector<std::string> names;
            for (int32_t i = first; i < end; ++i)
                names.push_back(std::to_string(i) + " of search " + std::to_string(mSearch));
            update.Set(kName, DatabaseColumn::Cells(names));
            isNew = true;
        };
        const bool isSorting = !mbIsCalm && mDice.OneIn(15);
        if (isSorting) {
            Tell("    It puts them into another order.");
            ++mSearch;
            mHasChanged = true;
            // The open wish was for rows in the old order. The new result brings its first two
            // pages along.
            mWanted.reset();
            mKnown.clear();
            // The server itself decides the selection after sorting, either nothing or one record,
            // and knows it at once without an event.
            if (mDice.OneIn(2))
                mKnown.insert(mDice.UpTo(mTotal));
            const int32_t end = std::min(2 * mPage, mTotal);
            update.Set(kPeople, DatabaseTable::Result(mTotal, end, {mKnown.begin(), mKnown.end()}, {0, 1}));
            setNames(0, end);
        } else if (mbIsFirst || mWanted) {
            const DatabaseTable::S_Wanted wanted =
                std::exchange(mWanted, {}).value_or(DatabaseTable::S_Wanted{0, 2 * mPage});
            // The end is limited first, then the start by the end. With 60 records, a wish for 40
            // to 80 gives 40 to 60, and one for 70 to 90 gives an empty window.
            const int32_t end = std::min(wanted.end, mTotal);
            const int32_t first = std::min(wanted.first, end);
            update.Set(kPeople, DatabaseTable::Window(first, end - first));
            setNames(first, end);
            mbIsFirst = false;
        } else if (!mbIsCalm && mDice.OneIn(6)) {
            isNew = true;
            mTotal += mDice.OneIn(3) ? 200 : 1;
            mHasChanged = true;
            Tell("    It has found more records: " + std::to_string(mTotal));
            // Only the total is sent, without rows. It is captured by value, so a later increase
            // does not alter this update.
            update.Set(kPeople, {0x100000, [total = mTotal](C_Buffer& buffer) { buffer.WriteInt32(total); }});
        }
        return isNew ? Commands().Change(update) : Commands();
    }

    // --- The end ---

    void Judge()
    {
        // The result has changed meanwhile, so the last record may have been another one when the user pressed End.
        if (std::exchange(mHasChanged, false)) {
            // The user's intention can no longer be worked out, so the server's selection and the
            // table's current row take its place. The checks below still demand that the two
            // agree.
            mChosen = mKnown;
            mIsInSight = false;
            const int32_t row = mTable->GetSelection().GetPlace().row;
            mCurrent = row >= 0 ? mTable->options.rowNumberOffset - 1 + row : -1;
            if (mCurrent >= 0 && !mChosen.contains(mCurrent))
                Blame("the current record is not selected");
        }
        if (mKnown != mChosen)
            Blame("the server knows " + Write(mKnown) + ", and the user means " + Write(mChosen));
        // The number of the first record that the table holds, counted from 0. With an offset of
        // 41, row 3 is record 43.
        const int32_t first = mTable->options.rowNumberOffset - 1;
        const int32_t rows = mTable->GetRowCount();
        for (int32_t row = 0; row < rows; ++row) {
            if (RecordAt(row) != first + row)
                Blame("row " + std::to_string(row) + " shows another record");
            if (mTable->IsRowSelected(row) != mChosen.contains(first + row))
                Blame("record " + std::to_string(first + row) + " is marked wrongly");
        }
        const int32_t top = first + mTable->GetScroll().GetTopRow(),
                      last = first + mTable->GetScroll().GetLastVisibleRow();
        // If more records follow, the view must end before the last row held. With rows 0 to 39 of
        // 300, seeing row 39 is already a fault.
        if (first + rows < mTotal && last >= first + rows - 1)
            Blame("there is an empty place below " + std::to_string(last));
        if (mIsInSight && (mCurrent < top || mCurrent > last))
            Blame("the current record is out of sight");
        const int32_t row = mTable->GetSelection().GetPlace().row;
        // Having no current row is right only if the current record lies outside the rows held.
        if (row < 0 ? first <= mCurrent && mCurrent < first + rows : first + row != mCurrent)
            Blame("the current record is " + std::to_string(row < 0 ? -1 : first + row) + ", not " +
                  std::to_string(mCurrent));
        Tell("He sees " + std::to_string(top) + " to " + std::to_string(last) + ", the current record is " +
             std::to_string(mCurrent));
    }

    int32_t mTotal;
    const int32_t mPage;
    int32_t mVisible = 0;
    int32_t mDeedsAhead = 0; // changes that the server will still make
    C_Feme_DBTabelle* mTable = nullptr;
    // Counted from 0 over all records, not over the rows held; -1 means none.
    int32_t mCurrent = -1;
    bool mIsInSight = false; // the current record must be visible, as the user has not scrolled since
    Records mChosen, mKnown;
    std::optional<DatabaseTable::S_Wanted> mWanted;
    uint32_t mLastClick = 0;
    // The first answer sends rows even if the client has not asked for them.
    bool mbIsFirst = true;
    bool mHasChanged = false;
    int32_t mSearch = 0;
    // True from the start, so that the constructor gets quick answers and no changes.
    bool mbIsCalm = true;
};

TEST(Searches, KeepWhatTheUserHasChosen)
{
    PlaySeeds<Search>("SEARCHES", "1-100", 3);
}

} // namespace records

} // namespace game
