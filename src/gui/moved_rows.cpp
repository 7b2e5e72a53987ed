#include "gui/moved_rows.h"

#include "platform/system/clock.h"

#include <algorithm>
#include <numeric>
#include <ranges>
#include <unordered_map>
#include <unordered_set>

namespace client {

static bool AreCounts(const S_RowKeys& keys, size_t column, std::span<const int32_t> rows)
{
    const auto isCount = [&](int32_t row) { return row >= keys.rows || keys.isCount(column, row); };
    return keys.isCount && std::ranges::all_of(rows, isCount);
}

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
        areCounts.push_back(AreCounts(now, column, rows));
    }
}

namespace {

// Each step looks for the rows that those before it have not found.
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
        , mEnd(mRows.size())
    {
        for (size_t column = 0; column < now.columns; ++column) {
            if (!former.areCounts[column] || !AreCounts(now, column, mRows))
                mColumns.push_back(column);
        }
    }

    std::vector<int32_t> Run()
    {
        FindFromBothEnds();
        if (!HasPlacesBetween())
            return mPlaces; // the others have gone
        const std::optional<size_t> name = mNow.isIdentity ? std::nullopt : FindName();
        if (name && FindInOrder(*name))
            return mPlaces;
        if (!mColumns.empty())
            FindAlike(mColumns);
        if (name)
            FindAlike({&*name, 1});
        if (!mNow.isIdentity)
            FindBetweenNeighbours();
        return mPlaces;
    }

private:
    // Most rows stay in their places, from the beginning or up to the end.
    void FindFromBothEnds()
    {
        const auto isAt = [this](size_t i, int32_t place) {
            const auto isSame = [&](size_t column) { return mFormer.keys[column][i] == mNow.keyOf(column, place); };
            return IsFree(place) && std::ranges::all_of(mColumns, isSame);
        };
        for (; mFirst < mEnd && isAt(mFirst, mRows[mFirst]); ++mFirst)
            Take(mFirst, mRows[mFirst]);
        for (; mEnd > mFirst && isAt(mEnd - 1, mRows[mEnd - 1] + mShift); --mEnd)
            Take(mEnd - 1, mRows[mEnd - 1] + mShift);
    }

    bool HasPlacesBetween() const
    {
        const int32_t first = mFirst == 0 ? 0 : mRows[mFirst - 1] + 1;
        return first < (mEnd == mRows.size() ? mNow.rows : mRows[mEnd] + mShift);
    }

    // The first column in which all rows differ has their names.
    std::optional<size_t> FindName() const
    {
        const auto isName = [this](size_t column) {
            std::unordered_set<size_t> names{0};
            return std::ranges::all_of(mFormer.keys[column], [&](size_t key) { return names.insert(key).second; });
        };
        const auto name = std::ranges::find_if(mColumns, isName);
        return name == mColumns.end() ? std::nullopt : std::optional(*name);
    }

    // This is the usual case in long tables, which are not searched then.
    bool FindInOrder(size_t name)
    {
        for (size_t i = mFirst; i < mEnd; ++i) {
            const int32_t place = mRows[i] + mShift;
            if (!IsFree(place) || mFormer.keys[name][i] != mNow.keyOf(name, place))
                return false;
        }
        for (size_t i = mFirst; i < mEnd && mRows.size() > 1; ++i)
            Take(i, mRows[i] + mShift);
        return mRows.size() > 1;
    }

    // Finds those that are alike in these columns. Equal ones keep their order, unless some of them have come or gone.
    void FindAlike(std::span<const size_t> columns)
    {
        const auto join = [&](const auto& keyOf) {
            constexpr size_t kFactor = 1'000'003;
            size_t joined = 0;
            for (const size_t column : columns)
                joined = joined * kFactor + keyOf(column);
            return joined;
        };
        struct S_Equal
        {
            std::vector<size_t> former;
            std::vector<int32_t> now;
        };
        std::unordered_map<size_t, S_Equal> found;
        std::unordered_set<size_t> begins; // most rows have other values in the first column already
        for (size_t i = mFirst; i < mEnd; ++i) {
            const size_t key = join([&](size_t column) { return mFormer.keys[column][i]; });
            if (PlaceOf(i) >= 0 || key == 0)
                continue;
            found[key].former.push_back(i);
            begins.insert(mFormer.keys[columns.front()][i]);
        }
        for (int32_t place = 0; place < mNow.rows && !found.empty(); ++place) {
            if (!IsFree(place) || !begins.contains(mNow.keyOf(columns.front(), place)))
                continue;
            const auto equal = found.find(join([&](size_t column) { return mNow.keyOf(column, place); }));
            if (equal != found.end())
                equal->second.now.push_back(place);
        }
        for (const auto& [key, equal] : found) {
            for (size_t each = 0; equal.former.size() == equal.now.size() && each < equal.now.size(); ++each)
                Take(equal.former[each], equal.now[each]);
        }
    }

    // Rows that are still between the same ones may have changed.
    void FindBetweenNeighbours()
    {
        int32_t above = -1, aboveNow = -1;
        for (size_t i = 0; i < mRows.size(); ++i) {
            size_t next = i;
            while (next < mRows.size() && PlaceOf(next) < 0)
                ++next;
            const int32_t below = next == mRows.size() ? mFormer.count : mRows[next];
            const int32_t belowNow = next == mRows.size() ? mNow.rows : PlaceOf(next);
            for (; i < next; ++i) {
                const int32_t place = aboveNow + mRows[i] - above;
                if (belowNow - aboveNow == below - above && IsFree(place) && IsLike(i, place))
                    Take(i, place);
            }
            above = below;
            aboveNow = belowNow;
        }
    }

    // The row was empty, or has a new value. But where most of several values are new, there is another row.
    bool IsLike(size_t i, int32_t place) const
    {
        int32_t values = 0, valuesNow = 0, same = 0;
        for (const size_t column : mColumns) {
            const size_t key = mFormer.keys[column][i], keyNow = mNow.keyOf(column, place);
            values += key != 0;
            valuesNow += keyNow != 0;
            same += key != 0 && key == keyNow;
        }
        return same > 0 ? same * 2 >= values : values == 0 || std::max(values, valuesNow) == 1;
    }

    int32_t& PlaceOf(size_t i) { return mPlaces[static_cast<size_t>(mRows[i])]; }
    bool IsFree(int32_t place) const
    {
        return place >= 0 && place < mNow.rows && !mIsTaken[static_cast<size_t>(place)];
    }
    void Take(size_t i, int32_t place)
    {
        PlaceOf(i) = place;
        mIsTaken[static_cast<size_t>(place)] = true;
    }

    const S_NotedRows& mFormer;
    const std::vector<int32_t>& mRows; // those that were noted
    const S_RowKeys& mNow;
    const int32_t mShift;         // of rows behind those that have come or gone
    std::vector<size_t> mColumns; // without those that only count the rows
    std::vector<int32_t> mPlaces;
    std::vector<bool> mIsTaken;
    size_t mFirst = 0, mEnd; // noted rows before and behind these were found from both ends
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
