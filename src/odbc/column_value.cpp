/*
 * Takes the values of one result column from the driver and writes them to an answer, each in the
 * form that its SQL type maps to. Bound columns share one block of memory: EmptyRows prepares it,
 * the driver fills it on a fetch, and WriteTo turns a row into the answer's format. A value that
 * IsCut finds too long is fetched again by ReadWhole, while late columns are read by ReadLate
 * after the fetch. Both use the same two members for long values, so such a value must be written
 * before the next one is read.
 */
#include "odbc/column_value.h"

#include "base/values/date.h"

namespace client {

namespace {

// For texts the C type given here is not used; GetCType takes the column's own text type instead.
struct S_FormTraits
{
    SQLSMALLINT cType;
    int32_t bytes; // 0: depends on the column's size
};

// Integers are read as doubles, because values may be larger than their column's type allows: sums, unsigned numbers,
// and everything in SQLite.
constexpr S_FormTraits kForms[] = {
    {SQL_C_DOUBLE, 8}, {SQL_C_DOUBLE, 8},     {SQL_C_SHORT, 2}, {SQL_C_FLOAT, 4},
    {SQL_C_DATE, 6},   {SQL_C_TIMESTAMP, 16}, {SQL_C_WCHAR, 0}, {SQL_C_BINARY, 0},
};

// Uses the form as an index, so the entries of kForms must keep the order of the enumerators: Date
// is number 4 and finds SQL_C_DATE with 6 bytes.
const S_FormTraits& GetTraits(ColumnForm form)
{
    return kForms[static_cast<size_t>(form)];
}

// The driver ends each text piece with a terminator that takes up room but is not part of the
// value. Binary data has none.
size_t GetTerminatorSize(SQLSMALLINT cType)
{
    switch (cType) {
    case SQL_C_WCHAR: return sizeof(SQLWCHAR);
    case SQL_C_CHAR: return sizeof(SQLCHAR);
    default: return 0;
    }
}

C_StringU FromUtf8(std::string_view bytes)
{
    C_StringU text;
    C_StringU::FromUtf8(bytes.data(), static_cast<int32_t>(bytes.size()), text);
    return text;
}

// Drivers return long values in pieces; `takePiece` gets the bytes of each, without the terminator of a text. The
// pieces grow, because some drivers prepare the whole value again for each of them.
template <class TakePiece>
SQLRETURN ReadPieces(SQLHSTMT statement, SQLUSMALLINT number, SQLSMALLINT cType, SQLLEN& length, TakePiece takePiece)
{
    constexpr size_t kFirstPiece = 20000;
    constexpr size_t kLargestPiece = 64 << 20;
    const size_t terminator = GetTerminatorSize(cType);
    std::vector<uint8_t> piece(kFirstPiece);
    int64_t total = 0;
    // Grows only after a cut piece: 20000, 80000, 320000 bytes and so on, up to 64 MiB. The
    // previous piece has been handed over by then, so its bytes may be overwritten.
    for (;; piece.resize(std::min(piece.size() * 4, kLargestPiece))) {
        const auto room = static_cast<int32_t>(piece.size() - terminator);
        SQLLEN left = 0;
        const SQLRETURN result =
            SQLGetData(statement, number, cType, piece.data(), static_cast<SQLLEN>(piece.size()), &left);
        // The value had already been delivered completely, so the total so far stands.
        if (result == SQL_NO_DATA)
            break;
        if (!IsSqlSuccess(result))
            return result;
        // NULL is a success without any call of `takePiece`; only `length` tells it from an empty
        // value.
        if (left == SQL_NULL_DATA) {
            length = SQL_NULL_DATA;
            return SQL_SUCCESS;
        }
        // The piece is also full when the driver does not know how much is left.
        const bool isCut = result == SQL_SUCCESS_WITH_INFO && (left < 0 || left > room);
        // For 50000 binary bytes, the first call reports 50000 left with room for 20000, so 20000
        // are taken. The second reports 30000 with room for 80000 and ends the loop. The clamp
        // turns a negative count into 0.
        const int32_t count = isCut ? room : static_cast<int32_t>(std::clamp<SQLLEN>(left, 0, room));
        takePiece(piece.data(), count);
        total += count;
        if (!isCut)
            break;
    }
    length = total;
    return SQL_SUCCESS;
}

// Impossible dates that EmptyRows puts into each row, so that a row the driver did not fill can't
// pass for a real date.
constexpr SQL_DATE_STRUCT kNoDate = {0, 13, 32};
constexpr SQL_TIMESTAMP_STRUCT kNoTimestamp = {0, 13, 32, 25, 60, 60, 0};

constexpr int32_t kNoDateOnWire = -1;

void WriteDate(C_Buffer& answer, const SQL_DATE_STRUCT& date)
{
    answer.WriteInt32(C_Date::FromYmd(date.year, date.month, date.day).ToPacked());
}

// Writes two numbers, the date and then the time of day. If any part is out of range, both are
// replaced, so that no valid date goes with a bad time.
void WriteTimestamp(C_Buffer& answer, const SQL_TIMESTAMP_STRUCT& time)
{
    constexpr int32_t kNanoseconds = 1000000; // per millisecond
    constexpr int32_t kEmptyDate = 1 << 16;
    const int32_t milliseconds = time.second * 1000 + static_cast<int32_t>(time.fraction / kNanoseconds);
    // The limit on the milliseconds also checks the seconds: 60 seconds give 60000. The hour 25 of
    // kNoTimestamp fails here too.
    const bool isValid = time.year >= 0 && time.hour <= 23 && time.minute <= 59 && milliseconds <= 59999;
    answer.WriteInt32(isValid ? C_Date::FromYmd(time.year, time.month, time.day).ToPacked() : kEmptyDate);
    // The hour is in the top byte, the minute in the next and the milliseconds in the low 16 bits,
    // where 59999 still fits. 13:45:30.250 becomes 13 << 24 | 45 << 16 | 30250.
    answer.WriteInt32(isValid ? time.hour << 24 | time.minute << 16 | milliseconds : 0);
}

// Writes short ASCII texts directly, which most are, without conversions through strings. False: the text must be
// converted.
bool WritePlainText(C_Buffer& answer, std::u16string_view text)
{
    constexpr size_t kLongest = 250;
    char characters[kLongest + 1];
    // Collects the bits of all characters, so one comparison after the loop shows whether any lies
    // outside ASCII.
    char16_t all = 0;
    if (text.size() > kLongest)
        return false;
    for (size_t i = 0; i < text.size(); ++i) {
        characters[i] = static_cast<char>(text[i]);
        all |= text[i];
    }
    // Nothing has been written to the answer yet, so the caller can still write the text in
    // another way.
    if (all >= 0x80)
        return false;
    characters[text.size()] = 0;
    answer.WriteInt16(C_MultiString::kNarrow);
    // The terminator is sent as well, so an empty text is one zero byte after the kind.
    return answer.WriteBytes(characters, static_cast<int64_t>(text.size()) + 1);
}

void WriteNumber(C_Buffer& answer, double value, bool isNull)
{
    // NULL travels as a NaN with exactly these bits, since the field has no separate mark for it.
    constexpr uint64_t kNull = 0xFFF8000000000000;
    answer.WriteDouble(isNull ? std::bit_cast<double>(kNull) : value);
}

} // namespace

// SQL_BIGINT falls to the default and is read as text, because a double can't hold every 64-bit
// integer exactly. Times of day become text as well.
ColumnForm GetColumnForm(int16_t sqlType)
{
    switch (sqlType) {
    case SQL_NUMERIC:
    case SQL_DECIMAL:
    case SQL_FLOAT:
    case SQL_DOUBLE: return ColumnForm::Double;
    case SQL_INTEGER:
    case SQL_SMALLINT:
    case SQL_TINYINT: return ColumnForm::Integer;
    case SQL_BIT: return ColumnForm::Bit;
    case SQL_REAL: return ColumnForm::Float;
    case SQL_DATE:
    case SQL_TYPE_DATE: return ColumnForm::Date;
    case SQL_TIMESTAMP:
    case SQL_TYPE_TIMESTAMP: return ColumnForm::Timestamp;
    case SQL_BINARY:
    case SQL_VARBINARY:
    case SQL_LONGVARBINARY: return ColumnForm::Binary;
    default: return ColumnForm::Text;
    }
}

int32_t ValueBufferBytes(int16_t sqlType, int32_t size)
{
    constexpr int32_t kBigInteger = 42;
    constexpr int32_t kTime = 40;
    constexpr int32_t kUnknown = 512;
    // Fixed-size forms ignore `size`, so the switch below only sees types that are read as text or
    // binary.
    if (const int32_t bytes = GetTraits(GetColumnForm(sqlType)).bytes)
        return bytes;
    switch (sqlType) {
    case SQL_BIGINT: return kBigInteger;
    case SQL_TIME:
    case SQL_TYPE_TIME: return kTime;
    case SQL_CHAR:
    case SQL_VARCHAR:
    case SQL_LONGVARCHAR:
    case SQL_WCHAR:
    case SQL_WVARCHAR:
    case SQL_WLONGVARCHAR:
    case SQL_BINARY:
    case SQL_VARBINARY:
    // Two bytes for each unit of the size: a column of size 50 gets 100 bytes.
    case SQL_LONGVARBINARY: return size * 2;
    default: return kUnknown;
    }
}

// `mForm` must be declared before `mRowBytes`, whose initial value is looked up with it.
C_ODBC_Value::C_ODBC_Value(const S_ColumnDescription& column, int32_t rowsPerBlock)
    : mName(column.name)
    , mSqlType(column.sqlType)
    , mForm(GetColumnForm(column.sqlType))
    , mbLate(column.isLate)
    , mTextType(column.textType)
    , mRowBytes(static_cast<size_t>(GetTraits(mForm).bytes))
    , mLengths(static_cast<size_t>(rowsPerBlock))
{
    constexpr size_t kLongestBound = 4096; // longer values are rare, and every row needs this much memory
    // With 8000 bytes per row, a column that can be read again gets only 4096, and others keep all
    // 8000 because a cut value would be lost. Late columns of any length keep 0 and need no block.
    if (mRowBytes == 0 && !mbLate)
        mRowBytes = std::min(static_cast<size_t>(column.bufferBytes), column.isReadAgain ? kLongestBound : SIZE_MAX);
    mRows.resize(mRowBytes * mLengths.size());
}

SQLSMALLINT C_ODBC_Value::GetCType() const
{
    return mForm == ColumnForm::Text ? mTextType : GetTraits(mForm).cType;
}

SQLRETURN C_ODBC_Value::Bind(SQLHSTMT statement, SQLUSMALLINT number)
{
    // Gives the driver the addresses of both arrays, with row n at n * mRowBytes, so neither may
    // be resized while the column is bound.
    return SQLBindCol(statement, number, GetCType(), mRows.data(), static_cast<SQLLEN>(mRowBytes), mLengths.data());
}

void C_ODBC_Value::EmptyRows()
{
    // Otherwise the row with this number in the new block would be written with the long value of
    // the old one.
    mWholeRow = -1;
    mLongText.Clear();
    mLongBytes.Clear();
    const auto fill = [this](const auto& nothing) {
        // A row size of 0 can't loop forever, since the block is then empty.
        for (size_t at = 0; at < mRows.size(); at += mRowBytes)
            std::memcpy(mRows.data() + at, &nothing, sizeof nothing);
    };
    if (mForm == ColumnForm::Date)
        fill(kNoDate);
    else if (mForm == ColumnForm::Timestamp)
        fill(kNoTimestamp);
    else if (mForm == ColumnForm::Text)
        fill(SQLWCHAR{0});
}

SQLRETURN C_ODBC_Value::ReadLate(SQLHSTMT statement, SQLUSMALLINT number)
{
    // A late column serves one row at a time, so its length and any fixed-size value go to row 0.
    if (IsOfAnyLength())
        return ReadLong(statement, number, mLengths[0]);
    return SQLGetData(statement, number, GetCType(), mRows.data(), static_cast<SQLLEN>(mRowBytes), mLengths.data());
}

SQLRETURN C_ODBC_Value::ReadLong(SQLHSTMT statement, SQLUSMALLINT number, SQLLEN& length)
{
    // The pieces are appended, so the previous value must be removed first.
    mLongText.Clear();
    mLongBytes.Clear();
    if (mForm == ColumnForm::Binary)
        return ReadLongBytes(statement, number, mLongBytes, length);
    if (mTextType == SQL_C_WCHAR)
        return ReadPieces(statement, number, mTextType, length, [this](const uint8_t* piece, int32_t count) {
            // The count is in bytes, two for each UTF-16 unit. The room of a piece is even, so no
            // unit is split.
            mLongText.AppendView({reinterpret_cast<const char16_t*>(piece), static_cast<size_t>(count) / 2});
        });
    std::string utf8; // converted as a whole, since a piece may end within a character
    const SQLRETURN result =
        ReadPieces(statement, number, mTextType, length, [&utf8](const uint8_t* piece, int32_t count) {
            utf8.append(reinterpret_cast<const char*>(piece), static_cast<size_t>(count));
        });
    mLongText = FromUtf8(utf8);
    return result;
}

bool C_ODBC_Value::IsCut(int32_t row) const
{
    // Late values are read in full, and fixed-size values fit their place by definition.
    if (mbLate || !IsOfAnyLength())
        return false;
    const SQLLEN length = mLengths[static_cast<size_t>(row)];
    // The driver reports the full length even when it cut the value. In a place of 4096 bytes,
    // UTF-16 text may take 4094; a length of 4096 means that it was cut. NULL is negative and not
    // counted as cut.
    return length == SQL_NO_TOTAL || length > static_cast<SQLLEN>(mRowBytes - GetTerminatorSize(GetCType()));
}

SQLRETURN C_ODBC_Value::ReadWhole(SQLHSTMT statement, SQLUSMALLINT number, int32_t row)
{
    // Tells WriteText and WriteBinary to take this row from the long value instead of the block.
    // Only one row at a time can be held so, and its entry in mLengths becomes the full length.
    mWholeRow = row;
    return ReadLong(statement, number, mLengths[static_cast<size_t>(row)]);
}

void C_ODBC_Value::WriteText(C_Buffer& answer, int32_t row) const
{
    // Declared outside the branches because `text` may point into it until the end of the method.
    C_StringU converted;
    std::u16string_view text;
    if (mbLate || row == mWholeRow) {
        text = mLongText.GetView();
    } else if (mTextType == SQL_C_WCHAR) {
        text = reinterpret_cast<const char16_t*>(GetRow(row));
    } else {
        // The conversion reads up to the terminator in the block, so the stored length is not
        // needed.
        converted = FromUtf8(reinterpret_cast<const char*>(GetRow(row)));
        text = converted.GetView();
    }
    // Some drivers return whole numbers with a decimal point at the end.
    if (mSqlType == SQL_BIGINT && text.ends_with(u'.'))
        text.remove_suffix(1);
    if (!WritePlainText(answer, text))
        answer.WriteStringAutoU(C_StringU(text), true);
}

void C_ODBC_Value::WriteBinary(C_Buffer& answer, int32_t row) const
{
    if (mbLate || row == mWholeRow)
        return void(answer.WriteBlobA(mLongBytes));
    // NULL has a negative length and is written like an empty value, as a length of 0 without
    // bytes.
    const auto length = static_cast<int32_t>(std::max<SQLLEN>(mLengths[static_cast<size_t>(row)], 0));
    answer.WriteInt32(length);
    answer.WriteBytes(GetRow(row), length);
}

void C_ODBC_Value::WriteTo(C_Buffer& answer, int32_t row) const
{
    const SQLLEN length = mLengths[static_cast<size_t>(row)];
    const bool isNull = length < 0;
    switch (mForm) {
    // Here a length of 0 counts as NULL too, unlike in the other number forms.
    case ColumnForm::Double: return WriteNumber(answer, Get<double>(row), length <= 0);
    case ColumnForm::Integer: return WriteNumber(answer, Get<double>(row), isNull);
    // Read as the 16-bit integer that kForms requests, then widened to a double like the other
    // numbers.
    case ColumnForm::Bit: return WriteNumber(answer, Get<int16_t>(row), isNull);
    case ColumnForm::Float: return WriteNumber(answer, Get<float>(row), isNull);
    case ColumnForm::Date:
        if (isNull)
            answer.WriteInt32(kNoDateOnWire);
        else
            WriteDate(answer, Get<SQL_DATE_STRUCT>(row));
        return;
    case ColumnForm::Timestamp:
        // Both halves are written, so that a NULL takes as much room in the answer as a value.
        if (isNull) {
            answer.WriteInt32(kNoDateOnWire);
            answer.WriteInt32(kNoDateOnWire);
        } else
            WriteTimestamp(answer, Get<SQL_TIMESTAMP_STRUCT>(row));
        return;
    case ColumnForm::Text:
        // Tests for SQL_NULL_DATA itself, because another negative length, such as SQL_NO_TOTAL,
        // still comes with a text.
        if (length == SQL_NULL_DATA)
            answer.WriteStringKindA({});
        else
            WriteText(answer, row);
        return;
    case ColumnForm::Binary: return WriteBinary(answer, row);
    }
}

// Appends to `bytes` without clearing it, which ReadLong therefore does beforehand. Empty pieces
// are skipped, so an empty value leaves `bytes` untouched.
SQLRETURN ReadLongBytes(SQLHSTMT statement, SQLUSMALLINT number, C_StringA& bytes, SQLLEN& length)
{
    return ReadPieces(statement, number, SQL_C_BINARY, length, [&bytes](const uint8_t* piece, int32_t count) {
        if (count > 0)
            bytes.AppendBytes(piece, count);
    });
}

} // namespace client
