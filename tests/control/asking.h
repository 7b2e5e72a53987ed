// A server that sends questions to the client, with helpers that write questions and answers as values.
#pragma once

#include "tests/client_run.h"

#include <gtest/gtest.h>

namespace client {

inline void WriteValue(C_Buffer& buffer, int32_t value)
{
    buffer.WriteInt32(value);
}
inline void WriteValue(C_Buffer& buffer, int64_t value)
{
    buffer.WriteInt64(value);
}
inline void WriteValue(C_Buffer& buffer, double value)
{
    buffer.WriteDouble(value);
}
inline void WriteValue(C_Buffer& buffer, bool value)
{
    buffer.WriteBoolByte(value);
}
inline void WriteValue(C_Buffer& buffer, const char* text) // without a byte for the kind of text
{
    buffer.WriteStringA(text);
}
inline void WriteValue(C_Buffer& buffer, const char16_t* text) // with a byte for the kind of text
{
    buffer.WriteMultiString(C_MultiString(text));
}
inline void WriteValue(C_Buffer& buffer, const C_StringU& text) // without a byte for the kind of text
{
    buffer.WriteStringU(text);
}
inline void WriteValue(C_Buffer& buffer, const std::string& bytes) // the bytes unchanged
{
    buffer.WriteBytes(bytes.data(), static_cast<int64_t>(bytes.size()));
}

template <class... Values> C_Buffer Record(const Values&... values)
{
    C_Buffer buffer;
    (WriteValue(buffer, values), ...);
    return buffer;
}

// The record as text, for the messages of failing tests.
inline std::string Shown(const C_Buffer& record)
{
    std::string text;
    const std::span<const uint8_t> bytes = record.GetBytes();
    for (const uint8_t byte : bytes.subspan(std::min<size_t>(C_Buffer::kHeader, bytes.size()))) {
        char hex[8];
        snprintf(hex, sizeof hex, byte >= ' ' && byte < 127 ? "%c" : "<%02X>", byte);
        text += hex;
    }
    return text;
}

class Asking : public ::testing::Test
{
protected:
    explicit Asking(int32_t protocol = sample::kProtocol)
        : mServer({}, {}, {.protocol = protocol})
        , mRun(mServer)
    {
    }

    template <class Fields> C_Buffer Ask(int32_t code, const Fields& fields)
    {
        constexpr int32_t kRequest = 77;
        sample::Commands commands;
        commands.Ask(code, kRequest, fields);
        mServer.Send(std::move(commands));
        mRun.Controller().SendHeartbeat(true);
        const sample::S_Event event = mServer.NextEvent(10000);
        EXPECT_EQ(event.numbers.empty() ? 0 : event.numbers[0], kRequest) << code;
        if (event.code == COM_OOB_Returns_C_Buffer) {
            const std::string& bytes = event.texts[0];
            return C_Buffer(C_Buffer::FromBytes(bytes.data(), static_cast<int32_t>(bytes.size())));
        }
        return Record(event.numbers.size() > 1 ? static_cast<int32_t>(event.numbers[1]) : -99);
    }
    template <class... Values> std::string AskFor(int32_t code, const Values&... values)
    {
        return Shown(Ask(code, Record(values...)));
    }

    TestStage mStage;
    sample::Server mServer;
    ClientRun mRun;
};

} // namespace client
