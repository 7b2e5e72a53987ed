#include "gui/moved_rows.h"

#include "platform/window/typed_ahead.h"

#include <algorithm>
#include <map>
#include <numeric>
#include <tuple>
#include <unordered_map>

namespace client {

static auto Count(auto rows)
{
    std::vector<decltype(rows)> all(static_cast<size_t>(rows));
    std::iota(all.begin(), all.end(), 0);
    return all;
}

S_NotedRows::S_NotedRows(const S_RowKeys& now, std::vector<int32_t> noted, std::vector<int32_t> around)
    : sought(noted.begin(), noted.end())
    , columns(now.columns)
    , count(now.rows)
{
    constexpr int32_t kLong = 5000;
    if (count <= kLong) { // all rows keep their places, so that none is taken for an equal one that is gone
        sought.insert(around.begin(), around.end());
        around = Count(count);
    }
    sought.erase(sought.begin(), sought.lower_bound(0));
    around.insert(around.end(), noted.begin(), noted.end());
    std::ranges::sort(around);
    for (const int32_t row : around) {
        if (row < 0 || row >= count || (!rows.empty() && row == rows.back()))
            continue;
        rows.push_back(row);
        for (size_t column = 0; column < columns; ++column)
            keys.push_back(now.keyOf(column, row));
    }
}

S_NotedRows::S_NotedRows(const S_RowKeys& now)
    : S_NotedRows(now, Count(now.rows))
{
}

namespace {

class C_RowSearch
{
public:
    C_RowSearch(const S_NotedRows& former, const S_RowKeys& now)
        : mFormer(former)
        , mNow(now)
        , mPlaces(static_cast<size_t>(former.count), -1)
        , mIsTaken(static_cast<size_t>(now.rows))
        , mRest(Count(former.rows.size()))
    {
    }

    std::vector<int32_t> Run()
    {
        // Most rows are the same, and stand behind the one that was above them.
        int32_t shift = 0;
        std::erase_if(mRest, [&](size_t i) {
            const auto isThere = [&](int32_t by) { return TakeIfAlike(i, mFormer.rows[i] + by, 0); };
            return isThere(shift) || isThere(shift = 0) || isThere(shift = mNow.rows - mFormer.count) ||
                   !mFormer.sought.contains(mFormer.rows[i]);
        });
        if (!mRest.empty())
            FindMostInCommon();
        return mPlaces;
    }

private:
    // A row that has moved may have another number, if that already stood in its new place.
    bool TakeIfAlike(size_t i, int32_t place, int32_t mostNew)
    {
        const size_t there = i + static_cast<size_t>(place - mFormer.rows[i]);
        const auto line = mFormer.GetKeys(there < mFormer.rows.size() && mFormer.rows[there] == place ? there : i);
        int32_t news = 0, more = 0;
        for (size_t column = 0; column < mNow.columns && IsFree(place); ++column) {
            const S_ValueKey value = mNow.keyOf(column, place);
            more += (value == mFormer.GetKeys(i)[column]) - (value == line[column]);
            news += value != mFormer.GetKeys(i)[column] && (value != line[column] || value.letters != 0);
        }
        return news <= mostNew && more >= 0 && Take(i, place);
    }

    // Each value counts, and so do its letters, both the less the more rows have them. Those that have most in common
    // with a place find theirs first.
    void FindMostInCommon()
    {
        const double mostLost = mNow.isIdentity ? 0 : 0.75; // a row that has lost more is gone
        const auto values = FindValues();
        std::vector<std::tuple<double, int32_t, size_t, int32_t>> matches;
        for (const size_t i : mRest) {
            const int32_t row = mFormer.rows[i];
            std::map<int32_t, double> inCommon{{row, 0}}; // by places
            double all = 0;
            for (size_t column = 0; column < mNow.columns; ++column) {
                const S_ValueKey value = mFormer.GetKeys(i)[column];
                for (const size_t key : value.GetBoth()) {
                    const std::vector<int32_t>& places = values[column].at(key);
                    if (key == 0 || std::ssize(places) > kMany)
                        continue;
                    const double weight = 1.0 / static_cast<double>(std::max(places.size() * places.size(), size_t{1}));
                    const bool mayCountRows = value.letters == 0 && places.size() == 1; // if it is in its place
                    all += weight;
                    for (const int32_t place : places)
                        inCommon[place] += mayCountRows && place == row ? 0.99 * weight : weight;
                }
            }
            for (const auto& [place, common] : inCommon) {
                const int32_t way = std::min(std::abs(place - row), std::abs(place - row - mNow.rows + mFormer.count));
                if (all - common <= mostLost * all)
                    matches.emplace_back(-common, way, i, place);
            }
        }
        std::ranges::sort(matches);
        for (const auto& [inCommon, way, i, place] : matches)
            Take(i, place);
        for (const size_t i : mRest) // a row with one new value is the same one still
            TakeIfAlike(i, mFormer.rows[i], mNow.rows == mFormer.count && !mNow.isIdentity);
    }

    // Where the values of the rest are now, by columns and keys.
    std::vector<std::unordered_map<size_t, std::vector<int32_t>>> FindValues() const
    {
        std::vector<std::unordered_map<size_t, std::vector<int32_t>>> values(mFormer.columns);
        for (const size_t i : mRest) {
            for (size_t column = 0; column < values.size(); ++column) {
                for (const size_t key : mFormer.GetKeys(i)[column].GetBoth())
                    values[column].try_emplace(key);
            }
        }
        // Between rows that are in their places, the rest is not far away.
        const int32_t first = mFormer.rows[mRest.front()], last = mFormer.rows[mRest.back()];
        const bool isNear = mNow.rows == mFormer.count && IsInPlace(first - 1) && IsInPlace(last + 1);
        const int32_t end = isNear ? std::min(last + kMany, mNow.rows) : mNow.rows;
        for (int32_t place = isNear ? std::max(first - kMany, 0) : 0; place < end; ++place) {
            for (size_t column = 0; column < values.size(); ++column) {
                for (const size_t key : mNow.keyOf(column, place).GetBoth()) {
                    if (const auto value = values[column].find(key); value != values[column].end())
                        value->second.push_back(place);
                }
            }
        }
        return values;
    }

    bool IsFree(int32_t place) const
    {
        return place >= 0 && place < mNow.rows && !mIsTaken[static_cast<size_t>(place)];
    }
    bool IsInPlace(int32_t row) const { return row < 0 || row == mFormer.count || FindIn(mPlaces, row) == row; }
    bool Take(size_t i, int32_t place)
    {
        int32_t& now = mPlaces[static_cast<size_t>(mFormer.rows[i])];
        if (now >= 0 || !IsFree(place))
            return false;
        now = place;
        mIsTaken[static_cast<size_t>(place)] = true;
        return true;
    }

    static constexpr int32_t kMany = 50; // so many places of a value say nothing
    const S_NotedRows& mFormer;
    const S_RowKeys& mNow;
    std::vector<int32_t> mPlaces;
    std::vector<bool> mIsTaken;
    std::vector<size_t> mRest; // noted rows that are not found yet
};

} // namespace

std::vector<int32_t> FindRowsAgain(const S_NotedRows& former, const S_RowKeys& now)
{
    // Rows with other columns tell nothing about whether they have moved.
    return former.columns == now.columns ? C_RowSearch(former, now).Run() : Count(former.count);
}

void MoveClicks(HWND list, int32_t rowHeight, int32_t formerTop, int32_t top, std::span<const int32_t> rowsNow)
{
    platform::MoveWaitingClicks(list, [&](POINT point) -> std::optional<LONG> {
        const int32_t row = formerTop + point.y / rowHeight;
        if (row >= std::ssize(rowsNow))
            return 0;
        const int32_t now = FindIn(rowsNow, row);
        return now < 0 ? std::nullopt : std::optional<LONG>((now - top - row + formerTop) * rowHeight);
    });
}

} // namespace client
