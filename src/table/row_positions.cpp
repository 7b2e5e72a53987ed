/*
 * Answers where rows begin and which row lies at a given place. While all rows are alike it only
 * multiplies and divides by one pitch; the first differing pitch makes Store() write them out.
 * From then on SetPitch() marks the sums behind a row as stale, and the next question that needs
 * them has Sum() bring them up to date.
 */
#include "table/row_positions.h"

#include <algorithm>

namespace client {

namespace {

int32_t LimitedPlace(int64_t value)
{
    return static_cast<int32_t>(std::min<int64_t>(value, INT32_MAX));
}

} // namespace

void C_Gui_TabRowPositions::Reset(int32_t count, int32_t pitch)
{
    mCount = count;
    mPitch = pitch;
    mPitches.clear();
    mSums.clear();
    mSummed = 0;
}

void C_Gui_TabRowPositions::SetCount(int32_t count, int32_t pitch)
{
    if (mPitches.empty() && (pitch == mPitch || mCount == 0)) {
        Reset(count, pitch);
        return;
    }
    // Has to run while mCount is still the old one: 3 rows of 20 grown to 5 with pitch 24 become
    // 20, 20, 20, 24, 24.
    Store();
    mPitches.resize(static_cast<size_t>(count), pitch);
    mCount = count;
    mSums.resize(static_cast<size_t>(count) + 1);
    mSummed = std::min(mSummed, count);
}

void C_Gui_TabRowPositions::SetPitch(int32_t row, int32_t pitch)
{
    if (row < 0 || row >= mCount || GetPitch(row) == pitch)
        return;
    Store();
    mPitches[static_cast<size_t>(row)] = pitch;
    // The sum in front of the row itself does not depend on its pitch and stays valid.
    mSummed = std::min(mSummed, row);
}

void C_Gui_TabRowPositions::Store()
{
    if (!mPitches.empty() || mCount == 0)
        return;
    mPitches.assign(static_cast<size_t>(mCount), mPitch);
    mSums.assign(static_cast<size_t>(mCount) + 1, {0, 0});
    mSummed = 0;
}

void C_Gui_TabRowPositions::Sum() const
{
    // Pitches 20, 0, 30 give the positions 0, 20, 20, 50 and the shown counts 0, 1, 1, 2.
    for (; mSummed < mCount; ++mSummed) {
        const auto row = static_cast<size_t>(mSummed);
        const S_Sum& sum = mSums[row];
        mSums[row + 1] = {LimitedPlace(int64_t{sum.position} + mPitches[row]), sum.shown + (mPitches[row] > 0)};
    }
}

int32_t C_Gui_TabRowPositions::GetPosition(int32_t row) const
{
    row = std::clamp(row, 0, mCount);
    if (mPitches.empty())
        return LimitedPlace(int64_t{row} * mPitch);
    if (row > mSummed)
        Sum();
    return mSums[static_cast<size_t>(row)].position;
}

int32_t C_Gui_TabRowPositions::GetDisplayNumber(int32_t row) const
{
    row = std::clamp(row, 0, mCount);
    if (mPitches.empty())
        return mPitch > 0 ? row : 0;
    if (row > mSummed)
        Sum();
    return mSums[static_cast<size_t>(row)].shown;
}

int32_t C_Gui_TabRowPositions::RowAt(int32_t y) const
{
    // GetTotal() also brings all sums up to date, which the search below relies on, and the check
    // rules out a division by a pitch of 0.
    if (y < 0 || y >= GetTotal())
        return -1;
    if (mPitches.empty())
        return y / mPitch;
    // Rows that are not shown end where they begin, so that the last one that begins at or above y covers it.
    const auto behind = std::upper_bound(mSums.begin(), mSums.end(), y,
                                         [](int32_t wanted, const S_Sum& sum) { return wanted < sum.position; });
    return static_cast<int32_t>(behind - mSums.begin()) - 1;
}

int32_t C_Gui_TabRowPositions::FirstRowFrom(int32_t y) const
{
    if (y <= 0)
        return NextShown(-1);
    const int32_t row = RowAt(y);
    return row < 0 || GetPosition(row) == y ? row : NextShown(row);
}

int32_t C_Gui_TabRowPositions::NextShown(int32_t row) const
{
    row = std::max(row, -1) + 1;
    if (row >= mCount)
        return -1;
    // A hidden row begins where the next shown one does, so RowAt() finds that one without a walk.
    // If none follows, the place is the total and the result -1.
    return GetPitch(row) > 0 ? row : RowAt(GetPosition(row));
}

int32_t C_Gui_TabRowPositions::PrevShown(int32_t row) const
{
    row = std::min(row, mCount) - 1;
    if (row < 0)
        return -1;
    return GetPitch(row) > 0 ? row : RowAt(GetPosition(row) - 1);
}

} // namespace client
