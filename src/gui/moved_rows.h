// Where the rows of a list are after the server has changed it. A row is its number. Only where the rows have moved, so
// that it and one of its neighbours both show other words, the nearest one with the same words is meant.
#pragma once

#include "base/client.h"

#include <functional>
#include <span>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace client {

// The rows as they are now.
struct S_ListRows
{
    int32_t count = 0;
    std::function<size_t(int32_t row)> keyOf; // rows with the same words have the same key
    bool areNodes = false;                    // the server tells them apart itself: no two of them have the same key
};

// The key of a row with this text. Numbers may change in all rows: positions, totals, minutes. So they only count where
// there is no word.
size_t GetWordsKey(std::u16string_view text);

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

    std::unordered_map<int32_t, size_t> mFormer; // keys by rows
    int32_t mFormerCount = 0;
    S_ListRows mNow;
    std::pair<int32_t, int32_t> mChosen;
    mutable std::vector<std::pair<size_t, int32_t>> mPlaces; // all keys with their rows, as soon as a row has moved
};

} // namespace client
