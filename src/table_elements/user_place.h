// Where the user is in a table: the rows that he has selected, the cell in which he is and what he types there, and the
// row that he presses. All of this stays at its numbers while the server changes the rows, unless they have moved: then
// it goes along. What is half typed or pressed in a row that is gone gets into no other one.
#pragma once

#include "table_elements/seen_rows.h"
#include "table_elements/table_events.h"

#include <optional>

namespace client {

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
    virtual S_ListRows GetListRows() const = 0;
    virtual bool SelectsRecords() const { return false; } // true: the selection does not depend on the rows
    // The rows that the server has chosen in this exchange; null: it has chosen nothing.
    virtual const C_IntDifferenceArray* GetServerChoice() const = 0;
    virtual std::vector<int32_t> TakeClickBack() = 0; // returns the rows that were selected before
};

class C_UserPlace
{
public:
    C_UserPlace(C_Gui_Table& grid, I_ServerRows& server)
        : seen(grid)
        , mGrid(grid)
        , mServer(server)
    {
    }

    C_SeenRows seen;
    std::optional<S_Click> click;  // the click that is reported when the button comes up
    int32_t editedRow = -1;        // the server's row in which the user has edited last
    bool choosesEditedRow = false; // the server's choice only says where that row is now, or that it is gone

    // The server changes rows, which the user sees only at the end of the exchange.
    bool Note();   // must be called before values or their number change; false: it was already
    void Follow(); // must be called when all new rows are there

private:
    struct S_Former // what was there before the exchange, with rows as the server counts them
    {
        std::vector<int32_t> selected;
        S_GridPlace cell;
        C_StringU entered; // in the row in which the user has edited last
        S_ClickedRows clicked;
        int32_t place = 0;     // of the cell, on the screen
        bool isTyping = false; // in the cell
    };

    void FollowSelection(const std::vector<int32_t>& former);
    void FollowCell(const S_Former& former, int32_t chosen);

    C_Gui_Table& mGrid;
    I_ServerRows& mServer;
    std::optional<S_Former> mFormer;
    C_MovedRows mRows;
};

} // namespace client
