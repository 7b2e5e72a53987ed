#include "gui/moved_rows.h"

#include "platform/system/clock.h"
#include "platform/window/press_rule.h"

#include <algorithm>
#include <numeric>
#include <ranges>
#include <unordered_map>
#include <unordered_set>

namespace client {

size_t S_RowKeys::Get(size_t column, int32_t row) const
{
    constexpr size_t kFactor = 1'000'003;
    if (column < columns)
        return keyOf(column, row);
    size_t whole = 0;
    for (size_t each = 0; each < columns; ++each)
        whole = whole * kFactor + keyOf(each, row);
    return whole;
}

S_NotedRows::S_NotedRows(const S_RowKeys& now, std::vector<int32_t> noted)
    : rows(std::move(noted))
    , keys(now.columns + 1)
    , count(now.rows)
{
    std::ranges::sort(rows);
    rows.erase(std::unique(rows.begin(), rows.end()), rows.end());
    std::erase_if(rows, [this](int32_t row) { return row < 0 || row >= count; });
    for (size_t column = 0; column < keys.size(); ++column) {
        for (const int32_t row : rows)
            keys[column].push_back(now.Get(column, row));
    }
}

std::vector<int32_t> FindRowsAgain(const S_NotedRows& former, const S_RowKeys& now)
{
    const std::vector<int32_t>& rows = former.rows;
    const size_t whole = now.columns;
    std::vector<int32_t> places(static_cast<size_t>(former.count), -1);
    if (former.keys.size() != whole + 1) { // nothing tells whether they have moved
        std::iota(places.begin(), places.end(), 0);
        return places;
    }
    std::vector<bool> isTaken(static_cast<size_t>(now.rows));
    const auto isMissing = [&](size_t i) { return places[static_cast<size_t>(rows[i])] < 0; };
    const auto isFree = [&](int32_t place) {
        return place >= 0 && place < now.rows && !isTaken[static_cast<size_t>(place)];
    };
    const auto isAt = [&](size_t i, int32_t place, size_t column) {
        return isFree(place) && former.keys[column][i] == now.Get(column, place);
    };
    const auto take = [&](size_t i, int32_t place) {
        places[static_cast<size_t>(rows[i])] = place;
        isTaken[static_cast<size_t>(place)] = true;
    };

    // Most rows stay in their places, from the beginning or up to the end.
    const int32_t more = now.rows - former.count;
    size_t first = 0, end = rows.size();
    for (; first < end && isAt(first, rows[first], whole); ++first)
        take(first, rows[first]);
    for (; end > first && isAt(end - 1, rows[end - 1] + more, whole); --end)
        take(end - 1, rows[end - 1] + more);
    const int32_t begin = first == 0 ? 0 : rows[first - 1] + 1;
    const int32_t endNow = end == rows.size() ? now.rows : rows[end] + more;
    if (begin >= endNow)
        return places; // the others have gone from between them

    const auto columns = std::views::iota(size_t{0}, now.columns);
    // A single value may change, but where most of several are new, there is another row.
    const auto isLike = [&](size_t i, int32_t place) {
        int32_t values = 0, same = 0;
        for (const size_t column : columns) {
            values += former.keys[column][i] != 0;
            same += former.keys[column][i] != 0 && isAt(i, place, column);
        }
        return isFree(place) && (same > 0 ? same * 2 >= values : values <= int{more == 0});
    };
    const auto takeUnique = [&](size_t column, int32_t from, int32_t to) {
        constexpr int32_t kNowhere = -1, kSeveral = -2;
        const std::vector<size_t>& keys = former.keys[column];
        std::unordered_map<size_t, int32_t> found;
        std::unordered_set<size_t> begins; // most rows have other values in the first column already
        for (size_t i = first; i < end; ++i) {
            if (isMissing(i) && keys[i] != 0 && !found.emplace(keys[i], kNowhere).second)
                found[keys[i]] = kSeveral;
            begins.insert(former.keys[0][i]);
        }
        for (int32_t place = from; place < to && !found.empty(); ++place) {
            if (!isFree(place) || (column == whole && !begins.contains(now.Get(0, place))))
                continue;
            if (const auto alike = found.find(now.Get(column, place)); alike != found.end())
                alike->second = alike->second == kNowhere ? place : kSeveral;
        }
        for (size_t i = first; i < end; ++i) {
            if (isMissing(i) && keys[i] != 0 && found[keys[i]] >= 0)
                take(i, found[keys[i]]);
        }
    };
    // If all have kept a value by which they can be told apart, they are still in order.
    const auto isKept = [&](size_t column) {
        std::unordered_set<size_t> values{0};
        for (size_t i = first; i < end; ++i) {
            if (!isAt(i, rows[i] + more, column) || !values.insert(former.keys[column][i]).second)
                return false;
        }
        return true;
    };
    const bool isInOrder = std::ranges::any_of(columns, isKept);
    if (!isInOrder)
        takeUnique(whole, 0, now.rows);
    for (size_t i = first; i < end && !now.isIdentity; ++i) {
        if (isMissing(i) && (isInOrder || isLike(i, rows[i] + more)))
            take(i, rows[i] + more);
    }
    // If another row has the place now, a name or number tells where they are.
    for (size_t column = 0; column < now.columns && !now.isIdentity; ++column)
        takeUnique(column, begin, endNow);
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
