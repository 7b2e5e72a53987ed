// The server changes a list while the user works with it. These find the rows again that he has seen.
#pragma once

#include "base/client.h"
#include "base/text/value_key.h"

#include <functional>
#include <map>
#include <optional>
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
    std::span<const S_ValueKey> GetKeys(size_t i) const { return {keys.data() + i * columns, columns}; }
    // Rows that have just changed go on to be known by what they were before.
    void TakeKeys(const S_NotedRows& former, std::span<const int32_t> rowsNow);

    std::vector<int32_t> rows; // all of them, in ascending order
    std::set<int32_t> sought;
    std::vector<S_ValueKey> keys; // row by row
    size_t columns = 0;
    int32_t count = 0; // of all rows
};

// Returns where each of the former rows is now; -1: it is gone, or was not noted. A row is where it has most in common
// with the former one, and it stays in its place unless there is more elsewhere.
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

// Nobody sees that rows have moved, and aims anew, in less than 0.3 s. Until then, a press is for the row that was
// there before.
class C_SeenRows
{
public:
    static constexpr DWORD kReaction = 300;
    static constexpr int32_t kBelowRows = -2; // in a view: there are no rows from here on
    using View = std::map<int32_t, int32_t>;  // rows by their upper edges

    // The user has seen `view` until now. `rowsNow` says where its rows have gone.
    void Add(View view, std::span<const int32_t> rowsNow);
    void Forget() { mViews.clear(); } // called when the user looks at other rows
    void AddRowsTo(std::vector<int32_t>& rows) const;
    struct S_Pressed
    {
        int32_t row;  // -1: it is gone
        int32_t down; // from its upper edge
    };
    std::optional<S_Pressed> Find(int32_t y, DWORD pressedAt); // nothing: the user has seen what is there now

private:
    struct S_View
    {
        View rows; // the numbers are those that they have now
        DWORD end;
    };
    std::vector<S_View> mViews;
};

// The same for a list of texts that are all equally high.
class C_SeenTexts
{
public:
    // Takes the texts that have come. `top` is the first text that was in view. Returns where the former ones are now.
    std::vector<int32_t> Take(const S_RowKeys& texts, int32_t top, int32_t height);
    std::optional<int32_t> Find(int32_t y, DWORD pressedAt)
    {
        const std::optional<C_SeenRows::S_Pressed> pressed = mSeen.Find(y, pressedAt);
        return pressed ? std::optional(pressed->row) : std::nullopt;
    }

private:
    S_NotedRows mTexts;
    C_SeenRows mSeen;
};

} // namespace client
