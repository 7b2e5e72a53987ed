// The values of one result column: either for a block of rows that the driver returns at once, or for one row that is
// read in pieces after the fetch. Values are never cut off: one that is longer than its place in the block is read
// again as a whole.
#pragma once

#include "base/records/buffer.h"

#include <vector>

#include "odbc/odbc_api.h"

namespace client {

struct S_ColumnDescription
{
    C_MultiString name;
    int32_t bufferBytes = 0; // for one row
    int16_t sqlType = 0;
    bool isLate = false;                // not bound; read after each fetch
    bool isReadAgain = false;           // the driver can read a value again that does not fit its place
    SQLSMALLINT textType = SQL_C_WCHAR; // in which the driver returns texts
};

enum class ColumnForm : uint8_t { Double, Integer, Bit, Float, Date, Timestamp, Text, Binary };
ColumnForm GetColumnForm(int16_t sqlType);

// The bytes for one row of a column with that size.
int32_t ValueBufferBytes(int16_t sqlType, int32_t size);

class C_ODBC_Value
{
public:
    C_ODBC_Value(const S_ColumnDescription& column, int32_t rowsPerBlock);

    const C_MultiString& GetName() const { return mName; }
    int16_t GetSqlType() const { return mSqlType; }
    bool IsLate() const { return mbLate; }

    SQLRETURN Bind(SQLHSTMT statement, SQLUSMALLINT number);
    // Called before a block is fetched, so that no values of the previous block remain.
    void EmptyRows();
    SQLRETURN ReadLate(SQLHSTMT statement, SQLUSMALLINT number);

    // Whether the value is longer than its place in the block.
    bool IsCut(int32_t row) const;
    // Reads the whole value again, for WriteTo. The row must be the driver's current one.
    SQLRETURN ReadWhole(SQLHSTMT statement, SQLUSMALLINT number, int32_t row);

    void WriteTo(C_Buffer& answer, int32_t row) const;

private:
    template <class Value> Value Get(int32_t row) const
    {
        Value value;
        std::memcpy(&value, GetRow(row), sizeof value);
        return value;
    }
    const uint8_t* GetRow(int32_t row) const { return mRows.data() + static_cast<size_t>(row) * mRowBytes; }
    bool IsOfAnyLength() const { return mForm == ColumnForm::Text || mForm == ColumnForm::Binary; }
    SQLSMALLINT GetCType() const;
    SQLRETURN ReadLong(SQLHSTMT statement, SQLUSMALLINT number, SQLLEN& length);
    void WriteText(C_Buffer& answer, int32_t row) const;
    void WriteBinary(C_Buffer& answer, int32_t row) const;

    const C_MultiString mName;
    const int16_t mSqlType;
    const ColumnForm mForm;
    const bool mbLate;
    const SQLSMALLINT mTextType;
    size_t mRowBytes;
    std::vector<uint8_t> mRows;
    std::vector<SQLLEN> mLengths; // in bytes, or SQL_NULL_DATA
    int32_t mWholeRow = -1;       // the row whose value was read again
    C_StringU mLongText;
    C_StringA mLongBytes;
};

// Reads the whole value of a column, whatever its length. `length` becomes SQL_NULL_DATA or the number of bytes.
SQLRETURN ReadLongBytes(SQLHSTMT statement, SQLUSMALLINT number, C_StringA& bytes, SQLLEN& length);

} // namespace client
