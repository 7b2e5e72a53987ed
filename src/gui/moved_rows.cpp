/*
 * Follows list rows through a change by comparing hashed keys of what they show. The constructor
 * notes keys of the former rows, Follow takes the new rows, and Find then looks for a former row:
 * first at the chosen place, then at its old number, then by its whole text, and last by the
 * nearest equal words. The sorted keys of all new rows are read only once one of these steps needs
 * them, and are then kept, so one object serves a single change.
 */
#include "gui/moved_rows.h"

#include "platform/system/letters.h"
#include "platform/window/typed_ahead.h"

#include <algorithm>

namespace client {

S_RowKey GetRowKey(const std::vector<C_StringU>& columns)
{
    constexpr size_t kFactor = 31;
    const std::hash<std::u16string_view> hash;
    S_RowKey key;
    for (const C_StringU& text : columns) {
        std::u16string words;
        std::ranges::copy_if(text.GetView(), std::back_inserter(words), platform::IsLetter);
        // A column without letters adds 0 to the words. For "12" and "Anna 3" the words and the
        // name both come from "Anna" alone, while the text also covers 12 and 3.
        const size_t column = words.empty() ? 0 : hash(words);
        key.name = key.name ? key.name : column;
        key.words = key.words * kFactor + column;
        key.text = key.text * kFactor + hash(text.GetView());
    }
    // Without a letter in any column, rows would all look alike, so here the numbers have to
    // count.
    if (key.words == 0)
        key.words = key.text;
    return key;
}

C_MovedRows::C_MovedRows(const S_ListRows& former)
    : mFormerCount(former.count)
{
    for (int32_t row = 0; row < former.count; ++row)
        mFormer[row] = former.keyOf(row);
}

C_MovedRows::C_MovedRows(const S_ListRows& former, std::span<const int32_t> rows)
    : mFormerCount(former.count)
{
    for (const int32_t row : rows) {
        // The neighbours are noted too, because HasStayed judges a changed row by whether those
        // beside it are still in place.
        for (const int32_t one : {row - 1, row, row + 1}) {
            if (row >= 0 && one >= 0 && one < former.count && !mFormer.contains(one))
                mFormer[one] = former.keyOf(one);
        }
    }
}

bool C_MovedRows::IsAt(int32_t place, int32_t row) const
{
    // A former row that was not noted counts as being there. So the first row, whose upper
    // neighbour would be -1, can still pass as unmoved.
    const auto former = mFormer.find(row);
    return former == mFormer.end() ||
           (place >= 0 && place < mNow.count && mNow.keyOf(place).words == former->second.words);
}

void C_MovedRows::ReadAll() const
{
    if (!mWords.empty())
        return;
    for (int32_t row = 0; row < mNow.count; ++row) {
        const S_RowKey key = mNow.keyOf(row);
        mWords.emplace_back(key.words, row);
        mTexts.emplace_back(key.text, row);
        ++mNames[key.name];
    }
    std::ranges::sort(mWords);
    std::ranges::sort(mTexts);
}

bool C_MovedRows::HasOwnName(const S_RowKey& now) const
{
    ReadAll();
    return now.name != 0 && mNames[now.name] == 1;
}

bool C_MovedRows::HasStayed(int32_t row, const S_RowKey& former) const
{
    const S_RowKey now = mNow.keyOf(row);
    if (now.words == former.words) // when rows come or go, numbers tell apart those with the same words
        return mNow.count == mFormerCount || now.text == former.text;
    if (mNow.areNodes)
        return false;
    // A row that is only changed keeps its neighbours, such as one in which the user has entered something.
    if (IsAt(row - 1, row - 1) && IsAt(row + 1, row + 1))
        return true;
    // Where a neighbour has come to its place, the rows have moved. Else a row that has kept its name has another
    // state.
    const auto hasCome = [&](int32_t neighbour) { return mFormer.contains(neighbour) && IsAt(row, neighbour); };
    // With no row missing and neither neighbour moved here, the same name is enough, provided that
    // no other row has it now.
    return mNow.count >= mFormerCount && !hasCome(row - 1) && !hasCome(row + 1) && now.name == former.name &&
           HasOwnName(now);
}

int32_t C_MovedRows::Find(int32_t row) const
{
    const auto noted = mFormer.find(row);
    if (noted == mFormer.end())
        return -1;
    if (row == mChosen.first && IsAt(mChosen.second, row))
        return mChosen.second;
    const S_RowKey& former = noted->second;
    if (row < mNow.count && HasStayed(row, former))
        return row;
    ReadAll();
    const auto texts = std::ranges::equal_range(mTexts, former.text, {}, &std::pair<size_t, int32_t>::first);
    if (texts.size() == 1)
        return texts.front().second;
    if (row >= mNow.count && IsAt(row - 1, row - 1))
        return -1; // the last one has gone, and not another one with the same words
    const auto isSame = [&](auto place) { return place != mWords.end() && place->first == former.words; };
    // `below` is the first place at or after the old number with the same words, if there is one,
    // and `above` the entry before it. For old row 5 and equal words at 3 and 7, both are 2 away,
    // and 3 wins.
    const auto below = std::ranges::lower_bound(mWords, std::pair(former.words, row));
    const auto above = below == mWords.begin() ? mWords.end() : below - 1;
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
