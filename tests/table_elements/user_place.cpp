// The user's place in a list whose rows change.
#include "tests/table/sample_table.h"

#include "table_elements/user_place.h"

#include "platform/display/display.h"
#include "platform/window/thread_queue.h"

#include <gtest/gtest.h>

namespace client {
namespace {

// A table that also answers for the rows of the server, so C_UserPlace can be tested without a
// server. mRows is what the server would say, while the row count of the table follows only in
// Change.
class List : public Orders, public I_ServerRows
{
public:
    using Rows = std::vector<std::u16string>;

    explicit List(Rows rows)
        : Orders(static_cast<int32_t>(rows.size()))
        , mRows(std::move(rows))
    {
    }

    // The place has to be noted while the old rows are still there and followed once both the
    // texts and the row count are new. The choice is not copied, so it must live as long as the
    // list may ask for it; without one, null replaces the choice of the last call.
    void Change(Rows rows, const C_IntDifferenceArray* choice = nullptr)
    {
        mChoice = choice;
        place.Note();
        mRows = std::move(rows);
        SetRowCount(static_cast<int32_t>(mRows.size()));
        place.Follow();
    }

    S_ListRows GetListRows() const override
    {
        // The function reads mRows when it is called, not when it is made, so it sees later
        // changes and must not outlive the list. A row outside the list makes at() throw.
        const auto keyOf = [this](int32_t row) { return GetRowKey({mRows.at(static_cast<size_t>(row)).c_str()}); };
        return {static_cast<int32_t>(mRows.size()), keyOf};
    }

    // This member is constructed before mRows and mChoice, which are declared below it. Its
    // constructor may keep the two references, but must not ask the list for rows yet.
    C_UserPlace place{*this, *this};

private:
    const C_IntDifferenceArray* GetServerChoice() const override { return mChoice; }
    std::vector<int32_t> TakeClickBack() override { return {}; }

    Rows mRows;
    const C_IntDifferenceArray* mChoice = nullptr;
};

// The user is in row 1, "Milk". If a row comes and another goes, the count stays 3 and only the
// text tells that the place is now row 2. If just the name changes between the same neighbours,
// the place stays in row 1. A change of the chosen rows has to be reported, an unchanged choice
// must not be.
TEST(UserPlace, StaysInItsRow)
{
    const struct
    {
        const char* change;
        List::Rows rows;
        std::vector<int32_t> chosen;
        bool isReported;
    } cases[] = {
        {"nothing", {u"Tea", u"Milk", u"Beer"}, {1}, false},
        {"its name changes", {u"Tea", u"Cream", u"Beer"}, {1}, false},
        {"a row comes above", {u"Wine", u"Tea", u"Milk", u"Beer"}, {2}, true},
        {"one comes and one goes", {u"Wine", u"Tea", u"Milk"}, {2}, true},
        {"it goes", {u"Tea", u"Beer"}, {}, true},
        {"the last rows go", {u"Tea"}, {}, true},
    };
    for (const auto& [change, rows, chosen, isReported] : cases) {
        const TestStage stage;
        List list({u"Tea", u"Milk", u"Beer"});
        list.GetSelection().SetCurrent(1, 1, {.byUser = true});
        // The log is emptied here, so that the look at it below finds only what the change has
        // added.
        list.TakeLog();
        list.Change(rows);
        EXPECT_EQ(list.GetSelection().GetRows(), chosen) << change;
        EXPECT_EQ(list.TakeLog().find("rows") != std::string::npos, isReported) << change;
    }
}

// A row that comes right above the last one could as well be the last one with another name. One that is sorted and has
// other words could be gone.
TEST(UserPlace, GoesAlongWithTheChoiceOfTheServer)
{
    for (const auto& [row, rows] : {std::pair(3, List::Rows{u"Tea", u"Milk", u"Wine", u"Beer"}),
                                    std::pair(1, List::Rows{u"Tea", u"Ale", u"Milk"}),
                                    std::pair(3, List::Rows{u"Tea", u"Ale", u"Milk"})}) { // there is no such row
        const TestStage stage;
        List list({u"Tea", u"Milk", u"Beer"});
        list.GetSelection().SetCurrent(1, 2, {.byUser = true});
        C_IntDifferenceArray choice;
        choice.SetAt(0, row);
        list.Change(rows, &choice);
        const bool isThere = row < list.GetRowCount();
        EXPECT_EQ(list.GetSelection().GetPlace().row, isThere ? row : -1);
        EXPECT_EQ(list.GetSelection().IsLost(), !isThere);
    }
}

// The first row stays, and covers half of the one below it.
TEST(UserPlace, KeepsClicksThatWaitInTheirRows)
{
    const TestStage stage;
    TestScreen screen;
    // All rows have the same text, so nothing but the position can tell them apart.
    List list(List::Rows(40, u"Tea"));
    list.GetField(1, 0)->SetFlag(C_Gui_TabField::kFixedRow, true);
    list.options.scrollsByPixels[1] = true;
    list.UpdateLayout(true);
    list.GetScroll().SetTopRow(3, true, 10);
    for (const int32_t row : {0, 4, 5}) {
        const CRect cell = list.GetCellRect(1, row);
        CPoint point(cell.left + 5, cell.bottom - 2);
        list.ClientToScreen(&point);
        // The clicks are only put into the queue here. The list changes before the run below
        // delivers them, and each must still reach the row that was under the mouse.
        for (const bool isDown : {true, false})
            platform::DisplayInput().OnMouseButton(MouseButton::Left, isDown, point);
        list.Change(List::Rows(40, u"Tea"));
        list.place.seen.MoveClicks();
        screen.Run();
        EXPECT_EQ(list.GetSelection().GetRows(), std::vector<int32_t>{row});
    }

    // The point is two pixels below the top of row 6. Once row 5 is scrolled to the top, that part
    // of row 6 lies under the fixed first row.
    CPoint point = list.GetCellRect(1, 6).TopLeft() + CPoint(30, 2);
    list.ClientToScreen(&point);
    for (const bool isDown : {true, false})
        platform::DisplayInput().OnMouseButton(MouseButton::Left, isDown, point);
    const auto scroll = [&] {
        list.GetScroll().SetTopRow(5, true, 10);
        return 0;
    };
    list.place.seen.Work([&] { return list.GetListRows(); }, scroll);
    screen.Run();
    // The 5 is left from the last round of the loop, so the check shows that the click selected
    // neither row 6 nor the row that covers it.
    EXPECT_EQ(list.GetSelection().GetRows(), std::vector<int32_t>{5}) << "the first row covers that part now";
}

} // namespace
} // namespace client
