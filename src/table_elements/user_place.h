// Where the user is in a table: the rows that he has selected, the cell in which he is and what he types there, the row
// that he presses, and those that he sees. The server may insert, remove and sort rows meanwhile. All of this then
// moves along with its row. Where the row is gone, it is given up: nothing is selected, typing is dropped, and a click
// does nothing.
#pragma once

#include "gui/moved_rows.h"
#include "table/grid.h"
#include "table_elements/table_events.h"

#include <functional>
#include <map>
#include <optional>

namespace client {

// Why a selection is reported, and how.
struct S_SelectionCause
{
    int32_t reason = kOtherSelection;
    bool maybeDoubleClick = false; // another click may still follow
};

struct S_Click
{
    int32_t column = -1;
    int32_t row = -1; // as the server counts it, so that sorting does not change it
    S_SelectionCause cause;
};

// What C_UserPlace has to know of the rows beyond what the grid shows.
class I_ServerRows
{
public:
    virtual ~I_ServerRows() = default;
    virtual S_RowKeys GetRowKeys() const = 0;             // by which they are found again
    virtual bool SelectsRecords() const { return false; } // true: the selection does not depend on the rows
    // The rows that the server has chosen in this exchange; null: it has chosen nothing.
    virtual const C_IntDifferenceArray* GetServerChoice() const = 0;
    virtual bool IsChoiceUnsent() const = 0; // true: the server does not know yet what the user has chosen
    virtual void DropClick() = 0;            // its row is gone, so it is not reported
    // Adds the rows in which the user has entered values or opened nodes. The function puts that back where they are.
    virtual std::function<void(std::span<const int32_t> rowsNow)> NoteEntered(std::vector<int32_t>& rows) = 0;
};

class C_UserPlace
{
public:
    C_UserPlace(C_Gui_Table& grid, I_ServerRows& server)
        : mGrid(grid)
        , mServer(server)
    {
    }

    // Both rows are those of the server.
    std::optional<S_Click> click; // the click that is reported when the button comes up
    int32_t editedRow = -1;       // where the user has edited last

    // The server changes rows, which the user sees only at the end of the exchange.
    void Note();       // must be called before values or their number change
    void Follow();     // must be called when all new rows are there
    void MoveClicks(); // must be called when they are in their places; takes clicks along that have waited
    // Called when the user has changed a row, which is known by its new values from now on.
    void OnEntered() { mKnownUntil = 0; }
    void OnChosen() { mServersUntil = 0; } // called when the server hears what the user has chosen

private:
    // What was there before the exchange. Rows are those of the server.
    struct S_Former
    {
        std::vector<int32_t> known; // what its rows are in mKnown; empty: the same
        std::vector<int32_t> selected;
        S_GridPlace cell;
        S_ClickedRows clicked;
        std::function<void(std::span<const int32_t>)> putEnteredBack;
        int32_t place = 0, top = 0; // of the cell and of the view, on the screen
        bool sawEnd = false;
    };

    void FollowClicks(S_ClickedRows clicked, std::span<const int32_t> now);
    void FollowSelection(const std::vector<int32_t>& former);
    void FollowCell(const S_Former& former, int32_t row);
    void FollowView(const S_Former& former);

    C_Gui_Table& mGrid;
    I_ServerRows& mServer;
    std::optional<S_Former> mFormer;
    std::map<int32_t, int32_t> mSeen; // the rows that the user sees, by their upper edges
    // A server may send each column on its own. So rows are known by what they were before the first one came.
    S_NotedRows mKnown;
    std::vector<int32_t> mKnownNow; // where they are now
    std::vector<int32_t> mChosen;   // which of them the user has chosen; one that is gone may come back
    std::vector<int32_t> mChosenNow;
    uint64_t mKnownUntil = 0;
    uint64_t mServersUntil = 0; // until then, the choice is the server's
};

} // namespace client
