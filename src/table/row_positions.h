// Where the rows of a table begin, counted in pixels from the first one. As long as all rows are alike nothing is
// stored for them; afterwards sums up to each row answer every question without a walk over the rows.
#pragma once

#include "base/client.h"

#include <vector>

namespace client {

class C_Gui_TabRowPositions
{
public:
    // All rows are shown and have the same pitch, which is the height with the line under the row.
    void Reset(int32_t count, int32_t pitch);
    // New rows get the given pitch.
    void SetCount(int32_t count, int32_t pitch);
    void SetPitch(int32_t row, int32_t pitch); // 0: the row is not shown

    int32_t GetCount() const { return mCount; }
    int32_t GetPitch(int32_t row) const { return mPitches.empty() ? mPitch : mPitches[static_cast<size_t>(row)]; }
    int32_t GetPosition(int32_t row) const; // for the row behind the last one, this is the height of all rows
    int32_t GetTotal() const { return GetPosition(mCount); }

    int32_t RowAt(int32_t y) const; // returns the shown row that covers y; -1 outside
    // The first shown row that begins at y or below; -1 without one.
    int32_t FirstRowFrom(int32_t y) const;

    int32_t GetShownCount() const { return GetDisplayNumber(mCount); }
    int32_t GetDisplayNumber(int32_t row) const; // the number of shown rows in front of this one
    int32_t NextShown(int32_t row) const;        // the next shown row behind this one; -1 without one
    int32_t PrevShown(int32_t row) const;        // the next shown row in front of this one; -1 without one

private:
    void Store(); // stores the pitch of each row
    void Sum() const;

    int32_t mCount = 0;
    int32_t mPitch = 0;
    std::vector<int32_t> mPitches; // empty while all rows are alike

    struct S_Sum
    {
        int32_t position;
        int32_t shown;
    };
    mutable std::vector<S_Sum> mSums; // the sums in front of each row, and behind the last one
    mutable int32_t mSummed = 0;      // the number of rows whose sums are up to date
};

} // namespace client
