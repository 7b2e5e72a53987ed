// A column keeps the texts that the server sent, whatever changes come and whenever the texts are read.
#include "base/records/buffer.h"
#include "base/records/received_texts.h"

#include <gtest/gtest.h>

#include <random>

namespace client {
namespace {

// A server list and a client column are kept in step through records: changes go into the server's
// array, Write puts them into a buffer, and the client reads a copy of it. Rows are then compared
// one by one, in some steps only after several records have piled up. A second test feeds the
// client a record that breaks off.
TEST(ReceivedTexts, AreThoseOfTheServerAfterEachChange)
{
    std::mt19937 random(3);
    // Gives 0 to limit - 1. The limit must not be 0, which is why the row to enter is drawn from
    // the count plus one; that also allows a row just past the end.
    const auto upTo = [&](int limit) { return static_cast<int>(random() % static_cast<unsigned>(limit)); };
    const auto anyText = [&]() -> C_MultiString {
        const std::string digits(static_cast<size_t>(upTo(60)), static_cast<char>('a' + upTo(26)));
        return upTo(3) ? C_MultiString(digits.c_str())
                       : C_MultiString(C_StringA(digits.c_str()).ToStringU() + u"\u0100");
    };
    C_DifferenceMultiStringArray server;
    C_ReceivedTexts client;
    for (int step = 0; step < 500; ++step) {
        for (int change = upTo(step % 50 ? 5 : 200); change > 0; --change)
            server.SetAt(upTo(100), anyText());
        if (step % 100 == 99) { // the server sends a new list
            server = {};
            // Both sides must start anew together, or the client would keep rows that the server
            // no longer has.
            client = {};
            server.SetAt(upTo(100), "only");
        }
        C_Buffer record;
        server.Write(record);
        C_Buffer reader = record;
        client.Read(reader);
        if (step % 3 == 0) // several changes may come before the texts are read
            continue;
        ASSERT_EQ(client.GetCount(), server.GetCount());
        // The user enters a text, which both sides store.
        if (const int entered = upTo(server.GetCount() + 1); step % 7 == 0) {
            // Entering a text must not change which rows count as having come with the last
            // record.
            const int32_t firstThatCame = client.GetLastRead().FindFrom(0);
            server.SetAt(entered, u"entered");
            client.SetAt(entered, u"entered");
            ASSERT_EQ(client.GetLastRead().FindFrom(0), firstThatCame) << "the cells are filled only now";
        }
        for (int row = 0; row < server.GetCount(); ++row)
            ASSERT_EQ(client.GetAt(row), server[row].GetU()) << step << " " << row;
    }
    EXPECT_TRUE(client.GetAt(1000).IsEmpty());
}

TEST(ReceivedTexts, AreEmptyWhereTheRecordEndsTooEarly)
{
    C_Buffer inner;
    inner.WriteBoolByte(true);
    // Three texts are announced, but the data ends within the second.
    inner.WriteInt32(3);
    inner.WriteInt32(-1);
    inner.WriteInt8(0);
    inner.WriteStringA("one");
    inner.WriteInt8(1);
    inner.WriteInt16('x');
    C_Buffer record;
    record.WriteInt32(0);
    record.WriteBlob(inner);
    C_ReceivedTexts texts;
    // The second pass reads the same record into a column that already holds texts.
    for (int times = 0; times < 2; ++times) {
        C_Buffer reader = record;
        texts.Read(reader);
        EXPECT_EQ(texts.GetAt(0), u"one");
        EXPECT_TRUE(texts.GetAt(2).IsEmpty());
    }
}

} // namespace
} // namespace client
