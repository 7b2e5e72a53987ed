// Where the user is in a table: the rows that he has selected, the cell in which he is and what he types there, the row
// that he presses, and those that he sees. The server may insert, remove and sort rows meanwhile. All of this then
// moves along with its row. Where the row is gone, it is given up: nothing is selected, typing is dropped, and a click
// does nothing.
#pragma once

#include "gui/moved_rows.h"
#include "table/cell_edit.h"
#include "table/selection.h"
#include "table_elements/table_events.h"

namespace client {

class C_Feme_Tabelle;

// Why a selection is reported, and how.
struct S_SelectionCause
{
    int32_t reason = kOtherSelection;
    bool maybeDoubleClick = false; // another click may still follow
    bool force = false;            // also reports a selection that has not changed
};

struct S_Click
{
    int32_t column = -1;
    int32_t row = -1; // as the server counts it, so that sorting does not change it
    S_SelectionCause cause;
};

class C_UserPlace
{
public:
    explicit C_UserPlace(C_Feme_Tabelle& table)
        : mTable(table)
    {
    }

    std::optional<S_Click> click; // the click that is reported when the button comes up
    S_Click toldClick;            // the last one that was reported

    // --- The server changes rows, which the user sees only at the end of the exchange ---

    void Note();       // must be called before values or their number change
    void LeaveCells(); // must be called before all cells are made anew, as those of trees are
    void Follow();     // must be called when all new rows are there
    bool IsNoted() const { return mFormer.has_value(); }

    // --- The user presses a row ---

    // Returns where that row is now; nothing: it is gone or out of sight, so the press does nothing.
    std::optional<CPoint> FindPressed(const CPoint& point, DWORD pressedAt);
    int32_t TakeShift() { return std::exchange(mShift, 0); } // how far the row was from there
    void ForgetView() { mSeen.Forget(); }                    // called when the user scrolls

private:
    // What was there before the exchange. Rows are those of the server.
    struct S_Former
    {
        S_RowKeys keys;
        std::vector<int32_t> selected;
        S_GridPlace cell;
        std::optional<S_CellTyping> typing;
        S_ClickedRows clicked;
        C_SeenRows::View view;
        std::vector<int32_t> order; // in which the client has sorted the rows
        int32_t topRow = -1;        // -1: the beginning of the table is in view, so new first rows come into view, too
        int32_t topOffset = 0;
        bool sawEnd = false;
        bool areCellsNew = false;
    };

    bool IsWorthNoting() const;
    void FollowClicks(S_ClickedRows clicked, std::span<const int32_t> now);
    void FollowSelection(const std::vector<int32_t>& former, std::span<const int32_t> now);
    void FollowCell(const S_Former& former, int32_t row);
    void FollowView(const S_Former& former, std::span<const int32_t> now);

    C_Feme_Tabelle& mTable;
    std::optional<S_Former> mFormer;
    bool mbNoted = false;
    C_SeenRows mSeen;
    int32_t mShift = 0;
};

} // namespace client
