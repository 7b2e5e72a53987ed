/*
 * Checks how two sides keep one text in step by records. A record of kind 1 carries the whole
 * text, and one of kind 2 builds the new text from blocks of 512 bytes of the known one and from
 * literal bytes. The first test writes records by hand and feeds them to a reader, also broken
 * ones. The second lets a client write them and a server read them, so both must start from the
 * same text.
 */
#include "editors/content_sync.h"

#include <gtest/gtest.h>

namespace client {
namespace {

std::string ToText(const DocumentBytes& bytes)
{
    return {bytes.begin(), bytes.end()};
}

// A change that makes a document of the given length from the text that both sides have.
C_Buffer Change(int32_t length, std::initializer_list<int32_t> words)
{
    // Numbers from 0xFC to 0xFF are written as one byte, since they are commands, and the others
    // as four. Change(3, {0xFD, 2}) gives 2, 0 and 3, then the byte FD, the number 2 and the end
    // byte FF. A count from 252 to 255 can't be passed this way.
    C_Buffer record;
    record.WriteInt32(2) && record.WriteInt16(0) && record.WriteInt32(length);
    for (const int32_t word : words)
        word > 0xFB && word <= 0xFF ? record.WriteInt8(word) : record.WriteInt32(word);
    record.WriteInt8(0xFF);
    return C_Buffer(record);
}

TEST(Documents, TakeTheServersChangesOrStayTheSame)
{
    // The text has 515 bytes: block 0 is the 512 letters "a" and block 1 is the short rest "bcd".
    const std::string known = std::string(512, 'a') + "bcd";
    C_EditorContentSync content;
    C_Buffer whole;
    whole.WriteInt32(1) && whole.WriteInt16(1) && whole.WriteInt32(static_cast<int32_t>(known.size()));
    whole.WriteBytes(known.data(), static_cast<int64_t>(known.size()));
    C_Buffer received(whole);
    ASSERT_TRUE(content.ReadContent(received));
    EXPECT_TRUE(content.GetContentFlag());

    constexpr int32_t kLiteral = 0xFC, kBlock = 0xFD, kBlocks = 0xFE;
    const struct
    {
        const char* about;
        C_Buffer record;
    } broken[] = {
        {"a block that is not there", Change(3, {kBlock, 2})},
        {"a block before the text", Change(3, {kBlock, -1})},
        {"more than was said", Change(3, {kBlocks, 0, 1})},
        {"less than was said", Change(600, {kBlocks, 0, 1})},
        {"characters that are not there", Change(900, {kLiteral, 900})},
    };
    // A refused record must leave the text as it was, even if its first commands could be carried
    // out. The same reader therefore serves all cases.
    for (const auto& c : broken) {
        C_Buffer record(c.record);
        EXPECT_FALSE(content.ReadContent(record)) << c.about;
        EXPECT_EQ(ToText(*content.GetText()), known) << c.about;
    }

    // Block 1 gives 3 bytes and the literal 4, which makes the 7 announced. The four letters are
    // packed into one number with "x" lowest, because numbers are written with the low byte first.
    C_Buffer change = Change(7, {kBlock, 1, kLiteral, 4, 'x' | 'y' << 8 | 'z' << 16 | '!' << 24});
    EXPECT_TRUE(content.ReadContent(change));
    EXPECT_EQ(ToText(*content.GetText()), "bcdxyz!");

    C_Buffer empty;
    // A length of 0 is complete without any command, even without the end byte.
    empty.WriteInt32(2) && empty.WriteInt16(0) && empty.WriteInt32(0);
    C_Buffer nothing(empty);
    EXPECT_TRUE(content.ReadContent(nothing));
    EXPECT_EQ(ToText(*content.GetText()), "");
}

TEST(Documents, GoToTheServerWithoutWhatItHas)
{
    // The letters are the same in each run. 2000 of them make three full blocks and a rest of 464.
    std::string known;
    for (uint32_t number = 1; known.size() < 2000; number = number * 48271 % 2147483647)
        known += static_cast<char>('a' + number % 26);
    const struct
    {
        const char* about;
        std::string text;
        // The size of the record must stay below this. With "more at the end", only the last block
        // is new, 464 + 4 bytes, so 520 leaves room for the commands.
        int32_t most; // bytes
    } cases[] = {
        {"nothing new", known, 20},
        {"a letter more in the second part", known.substr(0, 700) + "!" + known.substr(700), 600},
        {"the beginning has gone", known.substr(3), 560},
        {"more at the end", known + "more", 520},
        {"the end has gone", known.substr(0, 1030), 60},
        {"the parts have changed places", known.substr(1024, 512) + known.substr(0, 1024), 50},
        {"all of it is new", std::string(900, '!'), 960},
        {"empty", "", 40},
    };
    for (const auto& c : cases) {
        C_EditorContentSync client, server;
        for (C_EditorContentSync* side : {&client, &server}) {
            C_Buffer whole;
            whole.WriteInt32(1) && whole.WriteInt16(1) && whole.WriteInt32(static_cast<int32_t>(known.size()));
            whole.WriteBytes(known.data(), static_cast<int64_t>(known.size()));
            C_Buffer received(whole);
            ASSERT_TRUE(side->ReadContent(received));
        }
        client.SetText(std::span(reinterpret_cast<const uint8_t*>(c.text.data()), c.text.size()));
        // Writing makes the text the known one, so the second record only names blocks and stays
        // below 20 bytes.
        for (const int32_t most : {c.most, 20}) { // the second time, the server has it
            C_Buffer record;
            client.WriteContent(record);
            EXPECT_LT(record.GetDataLength(), most) << c.about;
            C_Buffer received(record);
            server.ReadContent(received);
            EXPECT_EQ(ToText(*server.GetText()), c.text) << c.about;
        }
        // After this the next record holds the whole text, although the server already has it.
        client.SendWhole();
        C_Buffer whole;
        client.WriteContent(whole);
        EXPECT_GE(whole.GetDataLength(), static_cast<int32_t>(c.text.size())) << c.about;
    }
}

} // namespace
} // namespace client
