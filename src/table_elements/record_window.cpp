#include "table_elements/record_window.h"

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
    const int64_t end = int64_t{mRequestStart} + int64_t{mPageSize} * 2;
    return S_Request{mRequestStart, static_cast<int32_t>(std::min<int64_t>(end, INT32_MAX))};
}

void C_RecordWindow::Read(C_Buffer& reader)
{
    mFirst = std::max(reader.ReadInt32Or(mFirst), 0);
    reader.ReadInt32Or(0); // used by nobody
    reader.ReadInt16(mMode);
    if (mMode == kNewResult)
        mRequested = mRequestStart = 0;
}

int32_t C_RecordWindow::Settle(int32_t rows)
{
    mbWaiting = false;
    const bool hasNewRows = mMode == kRequested || mMode == kNewResult;
    mMode = kNothingNew;
    if (!hasNewRows)
        return -1;
    return std::clamp(mRequested - mRequestStart, 0, std::max(rows - 1, 0));
}

C_RecordWindow::S_ScrollBar C_RecordWindow::GetScrollBar(int32_t topRow) const
{
    constexpr int32_t kAlwaysInSight = 1;
    const int32_t top = topRow + mFirst;
    const int32_t last = std::max(mTotal - kAlwaysInSight, 0);
    if (last <= kLongestBar)
        return {last, std::clamp(top, 0, last), 1};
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

// The last word about a record counts: it is in one of the lists only.
void C_SelectionChanges::Note(int32_t record, bool selected, bool wasSelected)
{
    (selected ? mRemoved : mAdded).erase(record);
    if (selected && (!wasSelected || mbReset))
        mAdded.insert(record);
    if (!selected && wasSelected)
        mRemoved.insert(record);
}

void C_SelectionChanges::Reset()
{
    mAdded.clear();
    mRemoved.clear();
    mbReset = true;
}

void C_SelectionChanges::Write(C_Buffer& event)
{
    event.WriteBoolByte(mbReset);
    for (const std::set<int32_t>* records : {&mAdded, &mRemoved}) {
        event.WriteInt32(static_cast<int32_t>(records->size()));
        for (const int32_t record : *records)
            event.WriteInt32(record);
    }
    Reset();
    mbReset = false;
}

} // namespace client
