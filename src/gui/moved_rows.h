// The server changes a list while the user works with it. These find the rows again that he has seen.
#pragma once

#include "base/client.h"
#include "base/text/value_key.h"

#include <functional>
#include <set>
#include <span>
#include <vector>

namespace client {

// By what rows are known. Keys are read only where they are needed, as there may be hundreds of thousands of rows.
struct S_RowKeys
{
    int32_t rows = 0;
    size_t columns = 1;
    std::function<S_ValueKey(size_t column, int32_t row)> keyOf;
    bool isIdentity = false; // with another key, it is another row
};

// The rows that are to be found again, as they were before a change.
struct S_NotedRows
{
    S_NotedRows() = default;
    // Those around them, which the user has only seen, are not looked for all over a long list.
    S_NotedRows(const S_RowKeys& now, std::vector<int32_t> noted, std::vector<int32_t> around = {});
    explicit S_NotedRows(const S_RowKeys& now); // all of them
    std::span<const S_ValueKey> GetKeys(size_t i) const { return {keys.data() + i * columns, columns}; }

    std::vector<int32_t> rows; // all of them, in ascending order
    std::set<int32_t> sought;
    std::vector<S_ValueKey> keys; // row by row
    size_t columns = 0;
    int32_t count = 0; // of all rows
};

// Returns where each of the former rows is now; -1: it is gone, or was not noted. A row is where it has most in common
// with the former one, and it stays in its place unless there is more elsewhere. Each value counts the less, the more
// rows have it, and a row that has lost nearly all is gone.
std::vector<int32_t> FindRowsAgain(const S_NotedRows& former, const S_RowKeys& now);
inline int32_t FindIn(std::span<const int32_t> rowsNow, int32_t row) // also answers -1 for a row that was not there
{
    return row >= 0 && static_cast<size_t>(row) < rowsNow.size() ? rowsNow[static_cast<size_t>(row)] : -1;
}
// The same for several rows, without those that are gone.
std::vector<int32_t> FindAllIn(std::span<const int32_t> rowsNow, const auto& rows)
{
    std::vector<int32_t> found;
    for (const int32_t row : rows) {
        if (const int32_t now = FindIn(rowsNow, row); now >= 0)
            found.push_back(now);
    }
    return found;
}

// Clicks in a list whose rows are equally high, and which have waited while it changed, go along with their rows.
void MoveClicks(HWND list, int32_t rowHeight, int32_t formerTop, int32_t top, std::span<const int32_t> rowsNow);

} // namespace client
