// Sends requests like a server, and returns the answers as texts.
#pragma once

#include "odbc/sql_requests.h"

#include <gtest/gtest.h>
#include <numeric>

#include "odbc/engine.h"

namespace client {

// Builds requests field by field, calls the handlers directly and turns their answers into texts
// that tests can compare. A Server connects in its constructor and disconnects in its destructor;
// in between, its methods send one request each and leave the result in nativeError, error, isDone
// and changed, which the next request overwrites. The protocol decides which fields are written,
// and must suit what the handler reads. Number, Time, Date, Text and Binary make the parameters
// for ExecWith, and Wide makes texts from UTF-8.
inline C_StringU Wide(const char* utf8)
{
    C_StringU text;
    C_StringU::FromUtf8(utf8, static_cast<int32_t>(strlen(utf8)), text);
    return text;
}

// Turns the values in an answer into text, with one line for each row.
struct Server
{
    explicit Server(const std::string& connection, bool autocommit = true, bool isReadOnly = false,
                    bool isShared = false)
    {
        C_Buffer request;
        request.WriteMultiString(C_MultiString(connection.c_str()));
        // The order in the request differs from that of the constructor's parameters: read-only,
        // shared, autocommit.
        for (const bool flag : {isReadOnly, isShared, autocommit, false})
            request.WriteBoolByte(flag);
        C_Buffer answer;
        C_Buffer copy(request);
        HandleSqlConnect(copy, answer);
        C_Buffer reader(answer);
        ReadHead(reader);
        // Stays -1 if the connection failed; "error" then says why.
        connectionId = reader.ReadInt32Or(-1);
    }
    // Two copies of a Server would disconnect the same id twice, so keep one object for each
    // connection.
    ~Server() { Ask(HandleSqlDisconnect, connectionId); }

    // Reads the number and text of the error, with which most answers begin. -99 shows that not
    // even a number was there.
    void ReadHead(C_Buffer& answer)
    {
        nativeError = answer.ReadInt32Or(-99);
        C_StringU text;
        answer.ReadMultiStringU(text);
        C_StringA utf8;
        C_StringU::ToUtf8(text, utf8);
        error = utf8.GetText();
    }

    // Sends the id, the texts and one number, which is written even if the handler has no use for
    // it. The returned buffer stands behind the flag for success, where the handler's own data
    // begin.
    C_Buffer Ask(void (*handle)(C_Buffer&, C_Buffer&), int32_t id, const std::vector<C_MultiString>& texts = {},
                 int32_t last = 0)
    {
        C_Buffer request, answer;
        request.WriteInt32(id);
        for (const C_MultiString& text : texts)
            request.WriteMultiString(text);
        request.WriteInt32(last);
        C_Buffer copy(request);
        handle(copy, answer);
        C_Buffer reader(answer);
        ReadHead(reader);
        isDone = reader.ReadBoolOr(false);
        return reader;
    }

    // Returns the id of the statement, or, below -1, the negative number of changed rows.
    int32_t Exec(const C_MultiString& text, const char* options = "", int32_t rows = 50, bool late = false)
    {
        C_Buffer request, answer;
        request.WriteInt32(connectionId);
        request.WriteMultiString(text);
        // Older servers send no options but a single flag, so here any option at all turns it on.
        if (protocol >= 227)
            request.WriteStringA(options);
        else
            request.WriteBoolByte(*options != 0); // a dynamic cursor
        request.WriteBoolByte(false);
        if (protocol >= 220)
            request.WriteInt32(rows);
        if (protocol >= 803) {
            request.WriteInt32(blockBytes ? 3 : 1);
            request.WriteInt32(blockBytes);
        }
        if (protocol >= 518)
            request.WriteBoolByte(late);
        C_Buffer copy(request);
        HandleSqlExec(copy, answer, protocol);
        // Leftover bytes would mean that this layout and the handler disagree about the protocol.
        EXPECT_EQ(copy.GetBytesLeft(), 0);
        C_Buffer reader(answer);
        ReadHead(reader);
        isDone = reader.ReadBoolOr(false);
        const int32_t statement = reader.ReadInt32Or(-1);
        // Skips a flag to get to the number of changed rows.
        reader.ReadBoolOr(false);
        changed = reader.ReadInt32Or(-1);
        return statement;
    }

    int32_t Prepare(const C_MultiString& text)
    {
        C_Buffer request, answer;
        request.WriteInt32(connectionId);
        request.WriteMultiString(text);
        request.WriteStringA("");
        request.WriteBoolByte(false);
        C_Buffer copy(request);
        HandleSqlPrepare(copy, answer);
        C_Buffer reader(answer);
        ReadHead(reader);
        isDone = reader.ReadBoolOr(false);
        return reader.ReadInt32Or(-1);
    }

    // "count" replaces the true number of values in the request, so that a test can send a wrong
    // one.
    void ExecWith(int32_t statement, std::vector<C_ODBC_Parameter> values, std::optional<int32_t> count = {})
    {
        C_Buffer request, answer, records;
        for (C_ODBC_Parameter& value : values)
            value.Write(records);
        request.WriteInt32(statement);
        request.WriteBlob(records);
        request.WriteInt32(count.value_or(static_cast<int32_t>(values.size())));
        request.WriteInt32(1);
        request.WriteBoolByte(false);
        if (protocol >= 220)
            request.WriteInt32(50);
        if (protocol >= 803) {
            request.WriteInt32(1);
            request.WriteInt32(0);
        }
        request.WriteBoolByte(false);
        C_Buffer copy(request);
        HandleSqlExecParameter(copy, answer, protocol);
        EXPECT_EQ(copy.GetBytesLeft(), 0);
        C_Buffer reader(answer);
        ReadHead(reader);
        isDone = reader.ReadBoolOr(false);
        changed = reader.ReadInt32Or(-1);
    }

    // Returns one answer, such as "7 | text | <3 bytes>".
    std::string Next(int32_t statement)
    {
        C_Buffer request, answer;
        request.WriteInt32(statement);
        C_Buffer copy(request);
        HandleSqlNext(copy, answer, protocol);
        C_Buffer reader(answer);
        const int32_t columns = reader.ReadInt32Or(-99);
        // -1 columns mark the end of the rows, and a last head follows.
        if (columns == -1) {
            ReadHead(reader);
            return "end";
        }
        std::string rows;
        // Before protocol 220 an answer has no number of rows and holds exactly one.
        const int32_t count = protocol >= 220 ? reader.ReadInt32Or(-1) : 1;
        std::vector<int16_t> types(static_cast<size_t>(columns));
        for (int32_t row = 0; row < count; ++row) {
            for (int32_t i = 0; i < columns; ++i) {
                ReadHead(reader);
                int16_t& type = types[static_cast<size_t>(i)];
                // The type of a column comes only with its value in the first row, so it is
                // remembered for the other rows.
                if (row == 0)
                    reader.ReadInt16(type);
                rows += (i ? " | " : "") + ReadValue(reader, type);
            }
            rows += "\n";
        }
        // Each value had a head of its own; this last one is what the caller finds in "error".
        ReadHead(reader);
        EXPECT_TRUE(reader.ReadBoolOr(false));
        EXPECT_EQ(reader.GetBytesLeft(), 0);
        return rows;
    }

    static std::string ReadValue(C_Buffer& reader, int16_t type)
    {
        const auto number = [&reader] { return std::to_string(reader.ReadInt32Or(-99)); };
        switch (GetColumnForm(type)) {
        case ColumnForm::Date: return number();
        case ColumnForm::Timestamp: {
            const std::string date = number();
            return date + "," + number();
        }
        case ColumnForm::Binary: {
            C_StringA bytes;
            reader.ReadBlobA(bytes);
            // With the sum, bytes of the right number but the wrong content are noticed.
            const size_t sum = std::accumulate(bytes.GetBytes().begin(), bytes.GetBytes().end(), size_t{0});
            return "<" + std::to_string(bytes.GetByteLength()) + " bytes, " + std::to_string(sum) + ">";
        }
        case ColumnForm::Text: {
            C_StringU text;
            reader.ReadMultiStringU(text);
            C_StringA utf8;
            C_StringU::ToUtf8(text, utf8);
            // The length counts UTF-16 units, so an emoji counts as 2.
            return text.GetLength() < 100 ? utf8.GetText() : "<" + std::to_string(text.GetLength()) + " characters>";
        }
        default: {
            double value = 0;
            reader.ReadDouble(value);
            char shown[40];
            // 16 digits show 19.99 as it was written; 17 would show 19.989999999999998. A null
            // comes out as a nan.
            snprintf(shown, sizeof shown, "%.16g", value);
            return shown;
        }
        }
    }

    // Reads a list of names; the buffer then stands after it.
    static std::vector<std::string> ReadNames(C_Buffer&& reader) { return ReadNames(reader); }
    // Names are read like text values, so one of 100 or more characters would show up as its
    // length.
    static std::vector<std::string> ReadNames(C_Buffer& reader)
    {
        std::vector<std::string> names;
        for (int32_t left = reader.ReadInt32Or(0); left > 0; --left)
            names.push_back(ReadValue(reader, SQL_VARCHAR));
        return names;
    }

    // Can be changed between requests; the next one is written and read by the new number.
    int32_t protocol = 900;
    int32_t blockBytes = 0; // as many bytes of rows come at once; 0: as many rows as the request says
    int32_t connectionId = -1;
    int32_t nativeError = 0;
    std::string error;
    bool isDone = false;
    // Set by Exec and ExecWith alone, so it survives other requests.
    int32_t changed = 0;
};

inline C_ODBC_Parameter Number(double value)
{
    C_ODBC_Parameter parameter;
    // mKinds has one bit for each kind of value and tells which member counts. A parameter left as
    // it was constructed is sent for null.
    parameter.mKinds = 1;
    parameter.mNumber = value;
    return parameter;
}
inline C_ODBC_Parameter Time(const SQL_TIMESTAMP_STRUCT& value)
{
    C_ODBC_Parameter parameter;
    parameter.mKinds = 2;
    parameter.mTimestamp = value;
    return parameter;
}
inline C_ODBC_Parameter Date(const SQL_DATE_STRUCT& value)
{
    C_ODBC_Parameter parameter;
    parameter.mKinds = 4;
    parameter.mDate = value;
    return parameter;
}
inline C_ODBC_Parameter Text(const C_MultiString& value, bool keepsEmpty = false)
{
    C_ODBC_Parameter parameter;
    parameter.mKinds = 8;
    parameter.mText = value;
    // Lets an empty text arrive as one and not as null.
    parameter.mbKeepsEmptyText = keepsEmpty;
    return parameter;
}
inline C_ODBC_Parameter Binary(int32_t length)
{
    C_ODBC_Parameter parameter;
    parameter.mKinds = 16;
    // Each byte is 1, so the sum that ReadValue shows must equal the length.
    parameter.mBytes = C_StringA::FromBytes(std::string(static_cast<size_t>(length), '\1').data(), length);
    return parameter;
}

} // namespace client
