// A value that the server sends for a marker of a prepared statement.
#pragma once

#include "base/records/archive.h"

#include "odbc/odbc_api.h"

namespace client {

class C_ODBC_Parameter : public C_ArchivObject
{
public:
    enum Kind : uint8_t { kNull, kNumber, kTimestamp, kDate, kText, kBinary };
    Kind GetKind() const;

    bool Write(C_Buffer& buffer) override;
    bool Read(C_Buffer& buffer) override;

    int32_t mKinds = 0; // one bit for each kind except kNull; the lowest bit counts
    double mNumber = 0;
    SQL_TIMESTAMP_STRUCT mTimestamp{};
    SQL_DATE_STRUCT mDate{};
    C_MultiString mText;
    C_StringA mBytes;
    bool mbKeepsEmptyText = false; // otherwise it counts as null
};

} // namespace client
