#include "gui/moved_rows.h"

#include "platform/window/typed_ahead.h"

#include <algorithm>
#include <numeric>
#include <unordered_map>

namespace client {

S_NotedRows::S_NotedRows(const S_RowKeys& now, std::vector<int32_t> noted, std::vector<int32_t> around)
    : rows(std::move(around))
    , sought(noted.begin(), noted.end())
    , columns(now.columns)
    , count(now.rows)
{
    std::ranges::copy(noted, std::back_inserter(rows));
    std::ranges::sort(rows);
    rows.erase(std::unique(rows.begin(), rows.end()), rows.end());
    std::erase_if(rows, [this](int32_t row) { return row < 0 || row >= count; });
    keys.reserve(rows.size() * columns);
    for (const int32_t row : rows) {
        for (size_t column = 0; column < columns; ++column)
            keys.push_back(now.keyOf(column, row));
    }
}

static std::vector<int32_t> Count(int32_t rows)
{
    std::vector<int32_t> all(static_cast<size_t>(rows));
    std::iota(all.begin(), all.end(), 0);
    return all;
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
        constexpr int32_t kLong = 5000;
        FindSame({0, mNow.rows - mFormer.count});
        FindSame({1, -1, 2, -2, 3, -3}); // some rows have come above while others have gone below
        std::erase_if(mRest, [this](size_t i) {
            const int32_t row = mFormer.rows[i];
            return Stays(i, FindBetweenNeighbours(row)) || (mNow.rows > kLong && !mFormer.sought.contains(row));
        });
        if (!mRest.empty())
            FindMostInCommon();
        return mPlaces;
    }

private:
    // Most rows are the same, and stand behind the one that was above them.
    void FindSame(std::initializer_list<int32_t> shifts)
    {
        int32_t shift = 0;
        std::erase_if(mRest, [&](size_t i) {
            const int32_t row = mFormer.rows[i];
            const auto isThere = [&](int32_t by) { return IsFree(row + by) && CountNewValues(i, row + by) == 0; };
            const auto found = isThere(shift) ? &shift : std::ranges::find_if(shifts, isThere);
            if (found == shifts.end())
                return false;
            Take(i, row + (shift = *found));
            return true;
        });
    }

    int32_t FindBetweenNeighbours(int32_t row) const // -1: they have moved apart
    {
        const int32_t above = row == 0 ? -1 : mPlaces[static_cast<size_t>(row) - 1];
        const int32_t below = row + 1 == mFormer.count ? mNow.rows : mPlaces[static_cast<size_t>(row) + 1];
        return (row == 0 || above >= 0) && below == above + 2 ? above + 1 : -1;
    }

    // A row with one new value, or with half of them, is the same one still.
    bool Stays(size_t i, int32_t place)
    {
        const int32_t mostNew = std::max(1, static_cast<int32_t>(mNow.columns) / 2);
        if (!IsFree(place) || mNow.isIdentity || CountNewValues(i, place) > mostNew)
            return false;
        Take(i, place);
        return true;
    }

    int32_t CountNewValues(size_t i, int32_t place) const
    {
        int32_t count = 0;
        for (size_t column = 0; column < mNow.columns; ++column)
            count += mFormer.GetKeys(i)[column] != mNow.keyOf(column, place);
        return count;
    }

    // Those that have most in common with a place find theirs first.
    void FindMostInCommon()
    {
        constexpr size_t kMany = 4;                        // so many places of a value say nothing
        const double mostLost = mNow.isIdentity ? 0 : 0.6; // a row that has lost more is gone
        FindValues();
        struct S_Match
        {
            double inCommon; // negative, so that most comes first
            int32_t way;
            size_t i;
            int32_t place;
            auto operator<=>(const S_Match&) const = default;
        };
        std::vector<S_Match> matches;
        for (const size_t i : mRest) {
            const int32_t row = mFormer.rows[i];
            std::set<int32_t> places{row};
            for (size_t column = 0; column < mValues.size(); ++column) {
                for (const size_t key : mFormer.GetKeys(i)[column].GetBoth()) {
                    if (const std::vector<int32_t>& found = mValues[column][key]; found.size() < kMany)
                        places.insert(found.begin(), found.end());
                }
            }
            for (const int32_t place : places) {
                if (!IsFree(place))
                    continue;
                if (const auto [inCommon, all] = Compare(i, place); all - inCommon <= mostLost * all)
                    matches.push_back({-inCommon, std::abs(place - row), i, place});
            }
        }
        std::ranges::sort(matches);
        for (const auto& [inCommon, way, i, place] : matches) {
            if (IsFree(place) && !IsFound(i))
                Take(i, place);
        }
        for (const size_t i : mRest) {
            if (!IsFound(i) && mNow.rows == mFormer.count)
                Stays(i, mFormer.rows[i]);
        }
    }

    void FindValues()
    {
        mValues.resize(mFormer.columns);
        for (const size_t i : mRest) {
            for (size_t column = 0; column < mValues.size(); ++column) {
                for (const size_t key : mFormer.GetKeys(i)[column].GetBoth())
                    mValues[column].try_emplace(key);
            }
        }
        for (int32_t place = 0; place < mNow.rows; ++place) {
            for (size_t column = 0; column < mValues.size(); ++column) {
                for (const size_t key : mNow.keyOf(column, place).GetBoth()) {
                    if (const auto value = mValues[column].find(key); value != mValues[column].end())
                        value->second.push_back(place);
                }
            }
        }
    }

    struct S_Common
    {
        double inCommon;
        double all; // what a row with the same values has in common
    };
    // Each value counts, its letters count three times more, and both count the less the more rows have them.
    S_Common Compare(size_t i, int32_t place) const
    {
        S_Common common{};
        for (size_t column = 0; column < mNow.columns; ++column) {
            const S_ValueKey former = mFormer.GetKeys(i)[column], now = mNow.keyOf(column, place);
            const auto add = [&](size_t key, size_t keyNow, double weight) {
                if (key == 0)
                    return;
                const size_t places = mValues[column].at(key).size();
                const bool mayCountRows = former.letters == 0 && places == 1 && place == mFormer.rows[i];
                weight /= static_cast<double>(std::max(places, size_t{1}));
                common.all += weight;
                if (key == keyNow)
                    common.inCommon += mayCountRows ? 0.99 * weight : weight;
            };
            add(former.whole, now.whole, 1);
            add(former.letters, now.letters, 3);
        }
        return common;
    }

    bool IsFree(int32_t place) const
    {
        return place >= 0 && place < mNow.rows && !mIsTaken[static_cast<size_t>(place)];
    }
    bool IsFound(size_t i) const { return mPlaces[static_cast<size_t>(mFormer.rows[i])] >= 0; }
    void Take(size_t i, int32_t place)
    {
        mPlaces[static_cast<size_t>(mFormer.rows[i])] = place;
        mIsTaken[static_cast<size_t>(place)] = true;
    }

    const S_NotedRows& mFormer;
    const S_RowKeys& mNow;
    std::vector<int32_t> mPlaces;
    std::vector<bool> mIsTaken;
    std::vector<size_t> mRest;                                             // noted rows that are not found yet
    std::vector<std::unordered_map<size_t, std::vector<int32_t>>> mValues; // by columns and keys: where they are now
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
