// Keeps what the user has selected, is typing and sees in a tree, while the server's nodes are made anew.
#pragma once

#include "table/cell_edit.h"

#include <functional>
#include <vector>

namespace client {

class C_Feme_Tabelle;

class C_TreeWork
{
public:
    explicit C_TreeWork(C_Feme_Tabelle& table); // must be made before the nodes change

    // Must be called when the new nodes are there. `rowNow` returns the new number of a server row; -1: the row is
    // gone.
    void GoOn(const std::function<int32_t(int32_t row)>& rowNow);

private:
    void StayInPlace(int32_t topRow);

    C_Feme_Tabelle& mTable;
    int32_t mCount = 0;             // the number of nodes with a row
    std::vector<int32_t> mSelected; // this and the next two are rows of the server
    int32_t mColumn = -1;
    int32_t mRow = -1;
    int32_t mTopRow = -1; // the first row in view
    int32_t mTopOffset = 0;
    std::optional<S_CellTyping> mTyping;
};

} // namespace client
