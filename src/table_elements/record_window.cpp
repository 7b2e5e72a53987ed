/*
 * Asks for the part of a long query result that the user scrolls to, and tells the server which
 * records are selected. One request at a time is open: Request closes the gate, Read takes over
 * what the answer says, and FinishRequest opens the gate again and turns the mode into the row to
 * put on top. The selection is kept beside the set that was last exchanged, so that an event can
 * carry just the difference.
 */
#include "table_elements/record_window.h"

#include <algorithm>

namespace client {

namespace {

constexpr int32_t kLongestBar = 0x7FFF;

} // namespace

std::optional<C_RecordWindow::S_Request> C_RecordWindow::Request(int32_t record)
{
    if (mbWaiting)
        return std::nullopt;
    mbWaiting = true;
    mRequested = std::max(record, 0);
    mRequestStart = std::max(mRequested - mPageSize, 0);
    mMode = kRequested;
    // Added in 64 bits, as the sum may exceed an int32. With pages of 20, record 50 asks for 30 to
    // 70, and record 5 for 0 to 40.
    const int64_t end = int64_t{mRequestStart} + int64_t{mPageSize} * 2;
    return S_Request{mRequestStart, static_cast<int32_t>(std::min<int64_t>(end, INT32_MAX))};
}

void C_RecordWindow::Read(C_Buffer& reader)
{
    mFirst = std::max(reader.ReadInt32Or(mFirst), 0);
    reader.ReadInt32Or(0); // this field is not used
    reader.ReadInt16(mMode);
    if (mMode == kNewResult)
        mRequested = mRequestStart = 0;
}

int32_t C_RecordWindow::FinishRequest(int32_t rows)
{
    mbWaiting = false;
    const bool hasNewRows = mMode == kRequested || mMode == kNewResult;
    mMode = kNothingNew;
    if (!hasNewRows)
        return -1;
    // If record 50 was asked for from 30 on, row 20 comes on top. If only 10 rows arrived it is
    // row 9, and without rows it is 0.
    return std::clamp(mRequested - mRequestStart, 0, std::max(rows - 1, 0));
}

C_RecordWindow::S_ScrollBar C_RecordWindow::GetScrollBar(int32_t topRow) const
{
    constexpr int32_t kAlwaysInSight = 1;
    const int32_t top = topRow + mFirst;
    const int32_t last = std::max(mTotal - kAlwaysInSight, 0);
    if (last <= kLongestBar)
        return {last, std::clamp(top, 0, last), 1};
    // 65534 records give a scale of 2: top record 1000 stands at 500, and RecordAt leads from 500
    // back to 1000.
    const double scale = mTotal / static_cast<double>(kLongestBar);
    return {kLongestBar, std::clamp(static_cast<int32_t>(top / scale), 0, kLongestBar), scale};
}

int32_t C_RecordWindow::RecordAt(int32_t scrollPosition) const
{
    const double record = scrollPosition * GetScrollBar(0).recordsPerStep;
    return static_cast<int32_t>(std::clamp<double>(record, 0, mTotal));
}

C_StringU C_RecordWindow::GetCounterText(int32_t scrollPosition) const
{
    const int32_t number = std::min(RecordAt(scrollPosition) + 1, mTotal);
    return C_StringA((std::to_string(number) + " / " + std::to_string(mTotal)).c_str()).ToStringU();
}

// --- Selection ------------------------------------------------------------------------------------------------------

void C_RecordSelection::Select(int32_t record, bool selected)
{
    if (selected)
        mRecords.insert(record);
    else
        mRecords.erase(record);
}

void C_RecordSelection::Clear()
{
    mRecords.clear();
    mbCleared = true;
}

void C_RecordSelection::TakeFromServer(std::set<int32_t> records)
{
    mRecords = std::move(records);
    mReported = mRecords;
    mbCleared = false;
}

void C_RecordSelection::Write(C_Buffer& event)
{
    // The exchange stands first, so the mark is used up even if nothing is reported.
    const bool beginsAnew = std::exchange(mbCleared, false) || !mReported;
    const std::set<int32_t> known = beginsAnew ? std::set<int32_t>() : *mReported;
    event.WriteBoolByte(beginsAnew);
    const auto writeMissing = [&event](const std::set<int32_t>& records, const std::set<int32_t>& in) {
        std::vector<int32_t> missing;
        std::ranges::set_difference(records, in, std::back_inserter(missing));
        event.WriteInt32(static_cast<int32_t>(missing.size()));
        for (const int32_t record : missing)
            event.WriteInt32(record);
    };
    // First what was added, then what was removed: from {1, 2} to {2, 5}, these are 5 and 1.
    writeMissing(mRecords, known);
    writeMissing(known, mRecords);
    mReported = mRecords;
}

} // namespace client
