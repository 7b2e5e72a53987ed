#include "gui/moved_rows.h"

#include "platform/system/clock.h"
#include "platform/window/press_rule.h"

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

std::vector<int32_t> FindRowsAgain(const S_NotedRows& former, const S_RowKeys& now)
{
    const std::vector<int32_t>& rows = former.rows;
    std::vector<int32_t> places(static_cast<size_t>(former.count), -1);
    if (former.keys.size() != now.columns) { // nothing tells whether they have moved
        std::iota(places.begin(), places.end(), 0);
        return places;
    }
    std::vector<size_t> columns;
    for (size_t column = 0; column < now.columns; ++column) {
        if (!former.areCounts[column] || !AreCounts(now, column, rows))
            columns.push_back(column);
    }
    std::vector<bool> isTaken(static_cast<size_t>(now.rows));
    const auto placeOf = [&](size_t i) -> int32_t& { return places[static_cast<size_t>(rows[i])]; };
    const auto isFree = [&](int32_t place) {
        return place >= 0 && place < now.rows && !isTaken[static_cast<size_t>(place)];
    };
    const auto isAt = [&](size_t i, int32_t place) {
        const auto isSame = [&](size_t column) { return former.keys[column][i] == now.keyOf(column, place); };
        return isFree(place) && std::ranges::all_of(columns, isSame);
    };
    const auto take = [&](size_t i, int32_t place) {
        placeOf(i) = place;
        isTaken[static_cast<size_t>(place)] = true;
    };

    // Most rows stay in their places, from the beginning or up to the end.
    const int32_t more = now.rows - former.count;
    size_t first = 0, end = rows.size();
    for (; first < end && isAt(first, rows[first]); ++first)
        take(first, rows[first]);
    for (; end > first && isAt(end - 1, rows[end - 1] + more); --end)
        take(end - 1, rows[end - 1] + more);
    if ((first == 0 ? 0 : rows[first - 1] + 1) >= (end == rows.size() ? now.rows : rows[end] + more))
        return places; // the others have gone from between them

    // The first column in which they all differ has their names.
    const auto isName = [&](size_t column) {
        std::unordered_set<size_t> names{0};
        return std::ranges::all_of(former.keys[column], [&](size_t key) { return names.insert(key).second; });
    };
    const auto name = now.isIdentity ? columns.end() : std::ranges::find_if(columns, isName);
    const auto hasName = [&](size_t i, int32_t place) { return former.keys[*name][i] == now.keyOf(*name, place); };
    const auto isInOrder = [&] {
        for (size_t i = first; i < end; ++i) {
            if (!isFree(rows[i] + more) || !hasName(i, rows[i] + more))
                return false;
        }
        return rows.size() > 1;
    };
    if (name != columns.end() && isInOrder()) { // the usual case in long tables, which are not searched then
        for (size_t i = first; i < end; ++i)
            take(i, rows[i] + more);
        return places;
    }

    // Takes those that are alike in these columns. Equal ones keep their order, unless some of them have come or gone.
    const auto takeAlike = [&](std::span<const size_t> alike) {
        const auto join = [&](const auto& keyOf) {
            constexpr size_t kFactor = 1'000'003;
            size_t joined = 0;
            for (const size_t column : alike)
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
        for (size_t i = first; i < end; ++i) {
            const size_t key = join([&](size_t column) { return former.keys[column][i]; });
            if (placeOf(i) >= 0 || key == 0)
                continue;
            found[key].former.push_back(i);
            begins.insert(former.keys[alike.front()][i]);
        }
        for (int32_t place = 0; place < now.rows && !found.empty(); ++place) {
            if (!isFree(place) || !begins.contains(now.keyOf(alike.front(), place)))
                continue;
            const auto equal = found.find(join([&](size_t column) { return now.keyOf(column, place); }));
            if (equal != found.end())
                equal->second.now.push_back(place);
        }
        for (const auto& [key, equal] : found) {
            for (size_t each = 0; equal.former.size() == equal.now.size() && each < equal.now.size(); ++each)
                take(equal.former[each], equal.now[each]);
        }
    };
    if (!columns.empty())
        takeAlike(columns);
    if (name != columns.end())
        takeAlike({&*name, 1});

    // A row that is still between the same ones may have changed: it was empty, or has a new value. But where most of
    // several values are new, there is another row.
    const auto isLike = [&](size_t i, int32_t place) {
        int32_t values = 0, valuesNow = 0, same = 0;
        for (const size_t column : columns) {
            const size_t key = former.keys[column][i], keyNow = now.keyOf(column, place);
            values += key != 0;
            valuesNow += keyNow != 0;
            same += key != 0 && key == keyNow;
        }
        return same > 0 ? same * 2 >= values : values == 0 || std::max(values, valuesNow) == 1;
    };
    int32_t above = -1, aboveNow = -1;
    for (size_t i = 0; i < rows.size() && !now.isIdentity; ++i) {
        size_t next = i;
        while (next < rows.size() && placeOf(next) < 0)
            ++next;
        const int32_t below = next == rows.size() ? former.count : rows[next];
        const int32_t belowNow = next == rows.size() ? now.rows : placeOf(next);
        for (; i < next; ++i) {
            const int32_t place = aboveNow + rows[i] - above;
            if (belowNow - aboveNow == below - above && isFree(place) && isLike(i, place))
                take(i, place);
        }
        above = below;
        aboveNow = belowNow;
    }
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
    const DWORD seenAt = pressedAt - static_cast<DWORD>(platform::kReaction);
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
