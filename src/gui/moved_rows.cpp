#include "gui/moved_rows.h"

#include "platform/system/letters.h"
#include "platform/window/typed_ahead.h"

#include <algorithm>

namespace client {

size_t GetWordsKey(std::u16string_view text)
{
    std::u16string words;
    std::ranges::copy_if(text, std::back_inserter(words), platform::IsLetter);
    return std::hash<std::u16string_view>()(words.empty() ? text : words);
}

C_MovedRows::C_MovedRows(const S_ListRows& former)
{
    for (int32_t row = 0; row < former.count; ++row)
        mFormer[row] = former.keyOf(row);
}

C_MovedRows::C_MovedRows(const S_ListRows& former, std::span<const int32_t> rows)
    : mFormerCount(former.count)
{
    for (const int32_t row : rows) {
        for (const int32_t one : {row - 1, row, row + 1}) {
            if (row >= 0 && one >= 0 && one < former.count && !mFormer.contains(one))
                mFormer[one] = former.keyOf(one);
        }
    }
}

bool C_MovedRows::IsAt(int32_t place, int32_t row) const
{
    const auto former = mFormer.find(row);
    return former == mFormer.end() || (place >= 0 && place < mNow.count && mNow.keyOf(place) == former->second);
}

int32_t C_MovedRows::Find(int32_t row) const
{
    const auto former = mFormer.find(row);
    if (former == mFormer.end())
        return -1;
    if (row == mChosen.first && IsAt(mChosen.second, row))
        return mChosen.second;
    // A row that is only changed, such as one in which the user has entered something, keeps its neighbours.
    if (IsAt(row, row) || (!mNow.areNodes && IsAt(row - 1, row - 1) && IsAt(row + 1, row + 1)))
        return row < mNow.count ? row : -1;
    if (mPlaces.empty()) {
        for (int32_t place = 0; place < mNow.count; ++place)
            mPlaces.emplace_back(mNow.keyOf(place), place);
        std::ranges::sort(mPlaces);
    }
    const auto isSame = [&](auto place) { return place != mPlaces.end() && place->first == former->second; };
    const auto below = std::ranges::lower_bound(mPlaces, std::pair(former->second, row));
    const auto above = below == mPlaces.begin() ? mPlaces.end() : below - 1;
    if (isSame(above) && (!isSame(below) || row - above->second <= below->second - row))
        return above->second;
    if (isSame(below))
        return below->second;
    return row == mChosen.first && mNow.count >= mFormerCount ? mChosen.second : -1;
}

std::vector<int32_t> C_MovedRows::FindAll(std::span<const int32_t> rows) const
{
    std::vector<int32_t> all;
    std::ranges::transform(rows, std::back_inserter(all), [this](int32_t row) { return Find(row); });
    std::erase(all, -1);
    return all;
}

void C_MovedRows::MoveClicks(HWND list, int32_t rowHeight, int32_t formerTop, int32_t top) const
{
    platform::MoveWaitingClicks(list, [&](POINT point) -> std::optional<LONG> {
        const int32_t line = point.y / rowHeight, row = formerTop + line, now = Find(row) - top;
        if (mFormer.contains(row) ? now == line : top + line >= mNow.count)
            return 0;
        return now < 0 ? std::nullopt : std::optional<LONG>((now - line) * rowHeight);
    });
}

} // namespace client
