// Which records of a query a table holds, and which it asks for as the user scrolls. Records are counted over the whole
// result; rows are those of them that the table holds now.
#pragma once

#include "base/records/buffer.h"

#include <optional>
#include <set>

namespace client {

class C_RecordWindow
{
public:
    enum Mode : int16_t { kNothingNew = 0, kRequested = 1, kNewResult = 2 };

    struct S_Request
    {
        int32_t start;
        int32_t end; // the record behind the last one
        friend bool operator==(const S_Request&, const S_Request&) = default;
    };

    // A scroll bar counts only to 32767, so for longer results each of its steps stands for several records.
    struct S_ScrollBar
    {
        int32_t maximum = 0;
        int32_t position = 0;
        double recordsPerStep = 1;
    };

    void SetPageSize(int32_t size) { mPageSize = std::max(size, 1); }
    // A page has at least the rows that are seen at once.
    void MakeRoomFor(int32_t rows) { mPageSize = std::max(mPageSize, rows); }
    void SetTotal(int32_t records) { mTotal = std::max(records, 0); }
    int32_t GetTotal() const { return mTotal; }
    int32_t GetFirstRecord() const { return mFirst; }
    int32_t GetRequestedRecord() const { return mRequested; }
    int16_t GetMode() const { return mMode; }
    bool IsWaiting() const { return mbWaiting; }
    bool HasMore(int32_t rows) const { return rows < mTotal; }

    // Asks for what lies around the record that is to be on top. Nothing while an answer is on its way.
    std::optional<S_Request> Request(int32_t record);
    void TakeBackRequest() { mbWaiting = false; }
    bool WasRequested(int32_t record) const // returns whether the last request included the record
    {
        return record >= mRequestStart && record - mRequestStart < int64_t{mPageSize} * 2;
    }

    // What the server says about the rows that it sends.
    void Read(C_Buffer& reader);
    // Ends the waiting, and returns the row that is now on top; -1 when it stays.
    int32_t FinishRequest(int32_t rows);

    S_ScrollBar GetScrollBar(int32_t topRow) const;
    int32_t RecordAt(int32_t scrollPosition) const;
    C_StringU GetCounterText(int32_t scrollPosition) const; // the text beside the thumb while the user drags it

private:
    int32_t mPageSize = 1;
    int32_t mTotal = 0;
    int32_t mFirst = 0;
    int32_t mRequested = 0;
    int32_t mRequestStart = 0;
    int16_t mMode = kNothingNew;
    bool mbWaiting = false;
};

// The selected records, also those that are not loaded, and what the server knows of them.
class C_RecordSelection
{
public:
    const std::set<int32_t>& GetRecords() const { return mRecords; }
    void Select(int32_t record, bool selected);
    void Clear();
    void TakeFromServer(std::set<int32_t> records);
    void ForgetReported() { mReported.reset(); } // the next event describes the whole selection
    bool IsReported() const { return mReported == mRecords; }
    void Write(C_Buffer& event); // writes what has changed since the server heard of the selection

private:
    std::set<int32_t> mRecords;
    std::optional<std::set<int32_t>> mReported = std::set<int32_t>();
    bool mbCleared = false;
};

} // namespace client
