// The rows that the user sees in a table. What he clicks while the client is busy is meant for these: when they move,
// his clicks go along.
#pragma once

#include "gui/moved_rows.h"
#include "table/grid.h"

#include <map>

namespace client {

class C_SeenRows
{
public:
    explicit C_SeenRows(C_Gui_Table& grid)
        : mGrid(grid)
    {
    }

    void Note(const S_ListRows& rows); // must be called before rows change or move
    void Follow(S_ListRows now, std::pair<int32_t, int32_t> chosen = {-1, -1}) { mRows.Follow(std::move(now), chosen); }
    // Called instead of both when rows keep their numbers and words, but are sorted, hidden or made higher.
    void NoteOrder(const S_ListRows& rows);
    void MoveClicks(); // must be called when they are in their places
    // Handles input. The user may have clicked again before he sees that this has sorted or scrolled the rows, or has
    // opened a node.
    LRESULT Work(const std::function<S_ListRows()>& getRows, const std::function<LRESULT()>& work);

private:
    struct S_Row
    {
        int32_t edge;   // the upper one
        int32_t number; // as the server counts them
    };

    C_Gui_Table& mGrid;
    C_MovedRows mRows;
    std::map<int32_t, S_Row> mSeen; // by their lower edges
};

} // namespace client
