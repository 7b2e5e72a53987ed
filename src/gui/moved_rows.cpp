#include "gui/moved_rows.h"

#include "platform/window/typed_ahead.h"

#include <algorithm>
#include <map>
#include <numeric>
#include <tuple>
#include <unordered_map>

namespace client {

static std::vector<int32_t> Count(int32_t rows)
{
    std::vector<int32_t> all(static_cast<size_t>(rows));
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

void S_NotedRows::TakeKeys(const S_NotedRows& former, std::span<const int32_t> rowsNow)
{
    for (size_t i = 0; i < former.rows.size() && former.columns == columns; ++i) {
        const auto [row, end] = std::ranges::equal_range(rows, FindIn(rowsNow, former.rows[i]));
        if (row != end)
            std::ranges::copy(former.GetKeys(i), keys.data() + static_cast<size_t>(row - rows.begin()) * columns);
    }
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
        , mRest(former.rows.size())
    {
        std::iota(mRest.begin(), mRest.end(), 0);
    }

    std::vector<int32_t> Run()
    {
        // Most rows are the same, and stand behind the one that was above them.
        int32_t shift = 0;
        std::erase_if(mRest, [&](size_t i) {
            const auto isThere = [&](int32_t by) { return TakeIfAlike(i, mFormer.rows[i] + by, 0); };
            return isThere(shift) || isThere(shift = 0) || isThere(shift = mNow.rows - mFormer.count);
        });
        std::erase_if(mRest, [this](size_t i) {
            const int32_t row = mFormer.rows[i];
            return Stays(i, FindBetweenNeighbours(row)) || !mFormer.sought.contains(row);
        });
        if (!mRest.empty())
            FindMostInCommon();
        return mPlaces;
    }

private:
    int32_t FindBetweenNeighbours(int32_t row) const // -1: they have moved apart
    {
        const int32_t above = row == 0 ? -1 : mPlaces[static_cast<size_t>(row) - 1];
        const int32_t below = row + 1 == mFormer.count ? mNow.rows : mPlaces[static_cast<size_t>(row) + 1];
        return below == above + 2 && (row == 0 || above >= 0) ? above + 1 : -1;
    }

    // A row with one new value is the same one still.
    bool Stays(size_t i, int32_t place) { return !mNow.isIdentity && TakeIfAlike(i, place, 1); }

    bool TakeIfAlike(size_t i, int32_t place, size_t mostNew)
    {
        size_t news = 0;
        for (size_t column = 0; column < mNow.columns && IsFree(place); ++column)
            news += mFormer.GetKeys(i)[column] != mNow.keyOf(column, place);
        return news <= mostNew && Take(i, place);
    }

    // Each value counts, and so do its letters, both the less the more rows have them. Those that have most in common
    // with a place find theirs first.
    void FindMostInCommon()
    {
        constexpr size_t kMany = 50;                        // so many places of a value say nothing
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
                    if (key == 0 || places.size() > kMany)
                        continue;
                    const double weight = 1.0 / static_cast<double>(std::max(places.size() * places.size(), size_t{1}));
                    const bool mayCountRows = value.letters == 0 && places.size() == 1; // if it is in its place
                    all += weight;
                    for (const int32_t place : places)
                        inCommon[place] += mayCountRows && place == row ? 0.99 * weight : weight;
                }
            }
            for (const auto& [place, common] : inCommon) {
                if (all - common <= mostLost * all)
                    matches.emplace_back(-common, std::abs(place - row), i, place);
            }
        }
        std::ranges::sort(matches);
        for (const auto& [inCommon, way, i, place] : matches) {
            if (!IsFound(i))
                Take(i, place);
        }
        for (const size_t i : mRest) {
            if (!IsFound(i) && mNow.rows == mFormer.count)
                Stays(i, mFormer.rows[i]);
        }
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
        for (int32_t place = 0; place < mNow.rows; ++place) {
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
    bool IsFound(size_t i) const { return mPlaces[static_cast<size_t>(mFormer.rows[i])] >= 0; }
    bool Take(size_t i, int32_t place)
    {
        if (!IsFree(place))
            return false;
        mPlaces[static_cast<size_t>(mFormer.rows[i])] = place;
        mIsTaken[static_cast<size_t>(place)] = true;
        return true;
    }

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

void MoveClicks(HWND list, const S_ListView& former, int32_t top, std::span<const int32_t> rowsNow)
{
    platform::MoveWaitingClicks(list, [&](POINT point) -> std::optional<LONG> {
        const int32_t row = former.top + point.y / former.height;
        if (row >= std::ssize(rowsNow))
            return 0;
        const int32_t now = FindIn(rowsNow, row);
        return now < 0 ? std::nullopt : std::optional<LONG>((now - top - row + former.top) * former.height);
    });
}

} // namespace client
