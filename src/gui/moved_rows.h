// Where the rows of a list are after the server has changed it. A row is its number, unless the rows have moved. Then
// it is the only one with the same text, or else the nearest one with the same words.
#pragma once

#include "base/client.h"
#include "base/text/string_u.h"

#include <functional>
#include <span>
#include <unordered_map>
#include <vector>

namespace client {

// What a row shows: what is equal has the same keys.
struct S_RowKey
{
    // Numbers may change in all rows: positions, totals, minutes. So they only count here if there is no word.
    size_t words = 0;
    size_t text = 0; // the words with their numbers
    size_t name = 0; // the words of the first column that has any; 0: none has
};

S_RowKey GetRowKey(const std::vector<C_StringU>& columns);
// For rows that are known by one value, such as the number of a node.
inline S_RowKey GetNodeKey(size_t identity)
{
    return {identity, identity};
}

// The rows as they are now.
struct S_ListRows
{
    int32_t count = 0;
    std::function<S_RowKey(int32_t row)> keyOf;
    bool areNodes = false; // a row with another key is another node, and no changed one
};

class C_MovedRows
{
public:
    // Called before the change, with the rows that matter; without them, all do.
    explicit C_MovedRows(const S_ListRows& former = {});
    C_MovedRows(const S_ListRows& former, std::span<const int32_t> rows);

    // Called once, after the change. `chosen`: the row that was chosen, and the one that the server chooses now. It is
    // the same one if it shows the same words, or if none does and no row is missing: then it was changed and sorted.
    void Follow(S_ListRows now, std::pair<int32_t, int32_t> chosen = {-1, -1})
    {
        mNow = std::move(now);
        mChosen = chosen.second < mNow.count ? chosen : std::pair(-1, -1);
    }
    int32_t Find(int32_t row) const;
    std::vector<int32_t> FindAll(std::span<const int32_t> rows) const; // without those that are gone
    // Clicks that have waited go along with their rows. This is for lists whose rows have the same height.
    void MoveClicks(HWND list, int32_t rowHeight, int32_t formerTop, int32_t top) const;

private:
    bool IsAt(int32_t place, int32_t row) const; // whether the words of that former row are there
    bool HasStayed(int32_t row, const S_RowKey& former) const;
    bool HasOwnName(const S_RowKey& now) const;
    void ReadAll() const;

    std::unordered_map<int32_t, S_RowKey> mFormer;
    int32_t mFormerCount = 0;
    S_ListRows mNow;
    std::pair<int32_t, int32_t> mChosen;
    // The keys of all rows as they are now, in order, with the rows. They are read as soon as a row may have moved.
    mutable std::vector<std::pair<size_t, int32_t>> mWords, mTexts;
    mutable std::unordered_map<size_t, int32_t> mNames; // how many rows have the same one
};

} // namespace client
