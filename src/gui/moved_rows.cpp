#include "gui/moved_rows.h"

#include "platform/system/clock.h"

#include <algorithm>
#include <numeric>
#include <ranges>
#include <unordered_map>

namespace client {

S_NotedRows::S_NotedRows(const S_RowKeys& now, std::vector<int32_t> noted)
    : rows(std::move(noted))
    , keys(now.columns)
    , count(now.rows)
{
    std::ranges::sort(rows);
    rows.erase(std::unique(rows.begin(), rows.end()), rows.end());
    std::erase_if(rows, [this](int32_t row) { return row < 0 || row >= count; });
    for (size_t column = 0; column < keys.size(); ++column) {
        for (const int32_t row : rows)
            keys[column].push_back(now.keyOf(column, row));
    }
}

namespace {

// What rows have in common: each value that is still there counts, its letters count three times more, and both count
// the less the more rows had them. A row of which less than a third is left is gone, unless only one value is new.
class C_RowSearch
{
public:
    C_RowSearch(const S_NotedRows& former, const S_RowKeys& now)
        : mFormer(former)
        , mRows(former.rows)
        , mNow(now)
        , mShift(now.rows - former.count)
        , mPlaces(static_cast<size_t>(former.count), -1)
        , mIsTaken(static_cast<size_t>(now.rows))
        , mRest(former.rows.size())
        , mValues(now.columns)
    {
        std::iota(mRest.begin(), mRest.end(), 0);
    }

    std::vector<int32_t> Run()
    {
        Do(&C_RowSearch::FindInOrder);
        if (!mNow.isIdentity)
            Do(&C_RowSearch::FindInPlace);
        Do(&C_RowSearch::FindMoved);
        if (!mNow.isIdentity)
            Do(&C_RowSearch::FindChanged);
        return mPlaces;
    }

private:
    void Do(void (C_RowSearch::*step)())
    {
        if (!mRest.empty())
            (this->*step)();
        std::erase_if(mRest, [this](size_t i) { return mPlaces[static_cast<size_t>(mRows[i])] >= 0; });
    }

    // Most rows are the same, and stand behind the one that was above them. So long tables are not searched for them.
    void FindInOrder()
    {
        int32_t shift = 0;
        for (const size_t i : mRest) {
            const auto isThere = [&](int32_t by) {
                bool isSame = IsFree(mRows[i] + by);
                for (size_t column = 0; isSame && column < mNow.columns; ++column)
                    isSame = mFormer.keys[column][i] == mNow.keyOf(column, mRows[i] + by);
                return isSame;
            };
            const int32_t shifts[] = {shift, 0, mShift};
            if (const auto found = std::ranges::find_if(shifts, isThere); found != std::end(shifts))
                Take(i, mRows[i] + (shift = *found));
        }
    }

    // Finds those that have lost less than they have kept of what no other row had. Nothing can be more like them.
    void FindInPlace()
    {
        for (size_t column = 0; column < mNow.columns; ++column) {
            mValues[column].reserve(2 * mRest.size());
            for (const size_t i : mRest) {
                for (const size_t key : {mFormer.keys[column][i].whole, mFormer.keys[column][i].letters})
                    mValues[column].try_emplace(key);
            }
            for (const S_ValueKey& keys : mFormer.keys[column])
                ForKnown(column, keys, [](S_Value& value) { ++value.rows; });
        }
        for (const size_t i : mRest) {
            const S_Match match = FindMostInCommon(i, {mRows[i] + mShift, mRows[i]});
            if (match.unique > match.lost && IsFree(match.place))
                Take(i, match.place);
        }
    }

    // Finds those that are the same elsewhere. Equal ones keep their order.
    void FindMoved()
    {
        const auto join = [this](const auto& keyOf) {
            size_t joined = 0;
            for (size_t column = 0; column < mNow.columns; ++column)
                joined = joined * 1'000'003 + keyOf(column).whole;
            return joined;
        };
        std::unordered_map<size_t, std::vector<size_t>> former;
        for (const size_t i : mRest | std::views::reverse)
            former[join([&](size_t column) { return mFormer.keys[column][i]; })].push_back(i);
        for (int32_t place = 0; place < mNow.rows; ++place) {
            if (!IsFree(place))
                continue;
            const auto equal = former.find(join([&](size_t column) { return mNow.keyOf(column, place); }));
            if (equal == former.end() || equal->second.empty())
                continue;
            Take(equal->second.back(), place);
            equal->second.pop_back();
        }
    }

    // Finds the others where any of their values is, unless another row has more in common with that place.
    void FindChanged()
    {
        constexpr size_t kMany = 4; // so many places of a value say nothing
        for (size_t column = 0; column < mNow.columns; ++column) {
            for (int32_t place = 0; place < mNow.rows; ++place) {
                ForKnown(column, mNow.keyOf(column, place), [&](S_Value& value) {
                    if (value.places.size() < kMany)
                        value.places.push_back(place);
                });
            }
        }
        std::vector<S_Match> matches;
        for (const size_t i : mRest) {
            std::vector<int32_t> places{mRows[i] + mShift, mRows[i]};
            for (size_t column = 0; column < mNow.columns; ++column) {
                ForKnown(column, mFormer.keys[column][i], [&](const S_Value& value) {
                    if (value.places.size() < kMany)
                        places.insert(places.end(), value.places.begin(), value.places.end());
                });
            }
            const S_Match match = FindMostInCommon(i, places);
            if (IsFree(match.place) && match.common * 2 >= match.lost)
                matches.push_back(match);
            else if (mShift == 0 && IsFree(mRows[i]) && Compare(i, mRows[i]).newValues == 1)
                matches.push_back(Compare(i, mRows[i]));
        }
        std::ranges::stable_sort(matches, std::greater(), &S_Match::common);
        for (const S_Match& match : matches) {
            if (IsFree(match.place))
                Take(match.i, match.place);
        }
    }

    struct S_Match
    {
        size_t i;
        int32_t place = -1;
        double common = -1;
        double unique = 0; // the part of it that no other row had
        double lost = 0;   // what the former row had besides
        int32_t newValues = 0;
    };

    // Returns the place that has most in common with the row: the first of several, but rather a free one.
    S_Match FindMostInCommon(size_t i, const std::vector<int32_t>& places) const
    {
        S_Match best{i};
        for (const int32_t place : places) {
            if (place < 0 || place >= mNow.rows || place == best.place)
                continue;
            const S_Match match = Compare(i, place);
            if (match.common > best.common || (match.common == best.common && !IsFree(best.place)))
                best = match;
        }
        return best;
    }

    S_Match Compare(size_t i, int32_t place) const
    {
        S_Match match{i, place, 0};
        for (size_t column = 0; column < mNow.columns; ++column) {
            const S_ValueKey former = mFormer.keys[column][i], now = mNow.keyOf(column, place);
            const auto add = [&](size_t key, size_t keyNow, double weight) {
                if (key == 0)
                    return;
                const int32_t rows = mValues[column].at(key).rows;
                (key == keyNow ? match.common : match.lost) += weight / rows;
                match.unique += key == keyNow && rows == 1 ? weight : 0;
            };
            add(former.whole, now.whole, 1);
            add(former.letters, now.letters, 3);
            match.newValues += former != now;
        }
        return match;
    }

    struct S_Value
    {
        int32_t rows = 0;            // how many had it
        std::vector<int32_t> places; // where it is now
    };

    // Calls `use` for the value and its letters, if a row that is not found yet had them.
    void ForKnown(size_t column, const S_ValueKey& keys, const auto& use)
    {
        for (const size_t key : {keys.whole, keys.letters}) {
            if (const auto value = mValues[column].find(key); value != mValues[column].end())
                use(value->second);
        }
    }

    bool IsFree(int32_t place) const
    {
        return place >= 0 && place < mNow.rows && !mIsTaken[static_cast<size_t>(place)];
    }
    void Take(size_t i, int32_t place)
    {
        mPlaces[static_cast<size_t>(mRows[i])] = place;
        mIsTaken[static_cast<size_t>(place)] = true;
    }

    const S_NotedRows& mFormer;
    const std::vector<int32_t>& mRows; // those that were noted
    const S_RowKeys& mNow;
    const int32_t mShift; // of rows behind those that have come or gone
    std::vector<int32_t> mPlaces;
    std::vector<bool> mIsTaken;
    std::vector<size_t> mRest;                                // noted rows that are not found yet
    std::vector<std::unordered_map<size_t, S_Value>> mValues; // by columns and keys
};

} // namespace

std::vector<int32_t> FindRowsAgain(const S_NotedRows& former, const S_RowKeys& now)
{
    if (former.keys.size() == now.columns)
        return C_RowSearch(former, now).Run();
    std::vector<int32_t> places(static_cast<size_t>(former.count)); // nothing tells whether they have moved
    std::iota(places.begin(), places.end(), 0);
    return places;
}

// --- What the user has seen -----------------------------------------------------------------------------------------

void C_SeenRows::Add(View view, std::span<const int32_t> rowsNow)
{
    constexpr size_t kMostViews = 30; // so many may pass while a press waits
    if (mViews.size() == kMostViews)
        mViews.erase(mViews.begin());
    mViews.push_back({std::move(view), GetTickCount()});
    for (S_View& each : mViews) {
        for (auto& [edge, row] : each.rows) {
            if (row != kBelowRows)
                row = FindIn(rowsNow, row);
        }
    }
}

void C_SeenRows::AddRowsTo(std::vector<int32_t>& rows) const
{
    for (const S_View& view : mViews)
        std::ranges::copy(std::views::values(view.rows), std::back_inserter(rows));
}

std::optional<C_SeenRows::S_Pressed> C_SeenRows::Find(int32_t y, DWORD pressedAt)
{
    constexpr DWORD kReaction = 300;
    const DWORD seenAt = pressedAt - kReaction;
    std::erase_if(mViews, [&](const S_View& view) { return static_cast<int32_t>(view.end - seenAt) <= 0; });
    if (mViews.empty())
        return {};
    const View& rows = mViews.front().rows;
    const auto below = rows.upper_bound(y);
    if (below == rows.begin() || std::prev(below)->second == kBelowRows)
        return {};
    const auto [edge, row] = *std::prev(below);
    return S_Pressed{row, y - edge};
}

std::vector<int32_t> C_SeenTexts::Take(const S_RowKeys& texts, int32_t top, int32_t height)
{
    constexpr int32_t kMostInView = 200;
    C_SeenRows::View view;
    for (int32_t row = top; row <= std::min(mTexts.count, top + kMostInView); ++row)
        view[(row - top) * height] = row < mTexts.count ? row : C_SeenRows::kBelowRows;
    std::vector<int32_t> rowsNow = FindRowsAgain(mTexts, texts);
    std::vector<int32_t> all(static_cast<size_t>(texts.rows));
    std::iota(all.begin(), all.end(), 0);
    mTexts = S_NotedRows(texts, std::move(all));
    mSeen.Add(std::move(view), rowsNow);
    return rowsNow;
}

} // namespace client
