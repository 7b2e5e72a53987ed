#include "gui/moved_rows.h"

#include "platform/system/clock.h"
#include "platform/window/press_rule.h"

#include <algorithm>
#include <numeric>
#include <unordered_map>

namespace client {

using Keys = std::vector<size_t>;

static Keys JoinColumns(const std::vector<Keys>& columns)
{
    constexpr size_t kFactor = 1'000'003;
    Keys rows(columns.empty() ? 0 : columns.front().size());
    for (const Keys& column : columns) {
        for (size_t row = 0; row < rows.size(); ++row)
            rows[row] = rows[row] * kFactor + column[row];
    }
    return rows;
}

std::vector<int32_t> FindRowsAgain(const S_RowKeys& former, const S_RowKeys& now)
{
    const Keys before = JoinColumns(former.columns), after = JoinColumns(now.columns);
    std::vector<int32_t> rows(before.size(), -1);
    if (former.columns.size() != now.columns.size()) { // nothing tells whether they have moved
        std::iota(rows.begin(), rows.end(), 0);
        return rows;
    }
    std::vector<bool> isTaken(after.size());
    const auto take = [&](size_t row, size_t place) {
        rows[row] = static_cast<int32_t>(place);
        isTaken[place] = true;
    };
    // Most rows stay in their places, from the beginning or up to the end.
    size_t first = 0, end = before.size(), endNow = after.size();
    for (; first < std::min(end, endNow) && before[first] == after[first]; ++first)
        take(first, first);
    while (std::min(end, endNow) > first && before[end - 1] == after[endNow - 1])
        take(--end, --endNow);
    const bool isAsLong = before.size() == after.size();
    for (size_t row = first; isAsLong && row < end; ++row) {
        if (before[row] == after[row])
            take(row, row);
    }

    const auto takeUnique = [&](const Keys& keys, const Keys& keysNow) {
        struct S_Owners
        {
            int before = 0, after = 0;
            size_t row = 0, place = 0;
        };
        std::unordered_map<size_t, S_Owners> owners(end - first);
        for (size_t row = first; row < end; ++row) {
            if (rows[row] >= 0 || keys[row] == 0)
                continue;
            S_Owners& found = owners[keys[row]];
            ++found.before;
            found.row = row;
        }
        for (size_t place = first; place < endNow && !owners.empty(); ++place) {
            const auto found = owners.find(keysNow[place]);
            if (found == owners.end() || isTaken[place])
                continue;
            ++found->second.after;
            found->second.place = place;
        }
        for (const auto& [key, found] : owners) {
            if (found.before == 1 && found.after == 1)
                take(found.row, found.place);
        }
    };
    takeUnique(before, after);
    if (former.isIdentity)
        return rows;

    // The others have changed. A single value may do so, but where all of several are new, there is another row.
    const auto takeInPlace = [&] {
        for (size_t row = first; row < std::min(end, after.size()); ++row) {
            int values = 0, same = 0;
            for (size_t column = 0; column < now.columns.size(); ++column) {
                const size_t value = former.columns[column][row];
                values += value != 0;
                same += value != 0 && value == now.columns[column][row];
            }
            if (rows[row] < 0 && !isTaken[row] && (same > 0 || values <= int{isAsLong}))
                take(row, row);
        }
    };
    if (isAsLong)
        takeInPlace();
    // If another row has the place now, a name or number tells where they are.
    for (size_t column = 0; column < now.columns.size(); ++column)
        takeUnique(former.columns[column], now.columns[column]);
    takeInPlace();
    return rows;
}

S_RowKeys ReadTextKeys(int32_t count, const TextOfRow& textOf)
{
    Keys keys;
    for (int32_t row = 0; row < count; ++row)
        keys.push_back(std::hash<std::u16string_view>()(textOf(row).GetView()));
    return {{std::move(keys)}, true};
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

std::vector<int32_t> C_SeenTexts::Take(S_RowKeys texts, int32_t top, int32_t height)
{
    constexpr int32_t kMostInView = 200;
    const auto former = static_cast<int32_t>(mKeys.columns[0].size());
    C_SeenRows::View view;
    for (int32_t row = top; row <= std::min(former, top + kMostInView); ++row)
        view[(row - top) * height] = row < former ? row : C_SeenRows::kBelowRows;
    const S_RowKeys keys = std::exchange(mKeys, std::move(texts));
    std::vector<int32_t> rowsNow = FindRowsAgain(keys, mKeys);
    mSeen.Add(std::move(view), rowsNow);
    return rowsNow;
}

} // namespace client
