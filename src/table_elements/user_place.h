// Where the user is in a table: the rows that he has selected, the cell in which he is and what he types there, the row
// that he presses, and those that he sees. The server may insert, remove and sort rows meanwhile. All of this then
// moves along with its row, and so do values that he has entered and nodes that he has opened. Where the row is gone,
// it is given up: nothing is selected, typing is dropped, and a click does nothing.
#pragma once

#include "gui/moved_rows.h"
#include "table/cell_edit.h"
#include "table/selection.h"
#include "table_elements/column_element.h"
#include "table_elements/table_events.h"

#include "platform/system/clock.h"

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

    // --- The server changes rows, which the user sees only at the end of the exchange ---

    void Note();   // must be called before values or their number change
    void Follow(); // must be called when all new rows are there

    // --- The user presses a row ---

    // Returns where that row is now; nothing: it is gone or out of sight, so the press does nothing.
    std::optional<CPoint> FindPressed(const CPoint& point, DWORD pressedAt);
    int32_t TakeShift() { return std::exchange(mShift, 0); } // how far the row was from there
    void ForgetView() { mSeen.Forget(); }                    // called when the user scrolls
    bool IsForEditor(const CPoint& point); // false: an editor has just come there, and the press is for another row

    // --- The user works ---

    void OnMouseMove() { mMovedAt = GetTickCount(); }
    bool IsInUse() const; // also while the user aims, or pauses only to see what he did

private:
    // What was there before the exchange. Rows are those of the server.
    struct S_Former
    {
        S_NotedRows rows;
        std::vector<int32_t> selected;
        S_GridPlace cell;
        std::vector<S_EnteredValue> entered;
        // The nodes that the user has opened or closed, with the flags and texts that the server has sent for them.
        std::vector<std::tuple<int32_t, int32_t, C_StringU>> turnedNodes;
        S_ClickedRows clicked;
        C_SeenRows::View view;
        std::vector<int32_t> inView; // none at the beginning of the table, where new first rows come into view, too
        std::vector<int32_t> order;  // in which the client has sorted the rows
        bool sawEnd = false;
    };

    void FollowNodes(const S_Former& former, std::span<const int32_t> now);
    void FollowEntered(const S_Former& former, std::span<const int32_t> now);
    void FollowClicks(S_ClickedRows clicked, std::span<const int32_t> now);
    std::vector<int32_t> FindPlaces(const std::vector<int32_t>& former, std::span<const int32_t> now) const;
    void FollowSelection(const std::vector<int32_t>& former, std::span<const int32_t> now);
    void FollowCell(const S_GridPlace& former, int32_t row);
    void FollowView(const S_Former& former, std::span<const int32_t> now);

    C_Feme_Tabelle& mTable;
    std::optional<S_Former> mFormer;
    C_SeenRows mSeen;
    int32_t mShift = 0;
    DWORD mMovedAt = 0;
};

} // namespace client
