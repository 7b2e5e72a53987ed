// Bytes and values as texts: Base64, dumps, and the short texts that the server writes.
#include "base/packing/keyed_cipher.h"
#include "base/process/clock.h"
#include "base/text/base64.h"
#include "base/text/hex_dump.h"
#include "base/text/rounding.h"
#include "base/text/server_texts.h"
#include "base/values/country_codes.h"

#include "platform/system/clock.h"

#include <gtest/gtest.h>

namespace client {
namespace {

// Covers both directions: first fixed pairs for each amount of padding, then every length from 1
// to 70, where both calls must append to what the string already holds.
TEST(Base64, GoesThereAndBack)
{
    const struct
    {
        std::string_view bytes;
        // Lengths 3, 2 and 1 give no, one and two "=". The bytes FB FF BF split into the six-bit
        // values 62, 63, 62, 63, so the last row covers "+" and "/".
        const char* text;
    } cases[] = {{"abc", "YWJj"}, {"ab", "YWI="}, {"a", "YQ=="}, {"", ""}, {"\xFB\xFF\xBF", "+/+/"}};
    for (const auto& c : cases) {
        C_StringA text;
        Base64EncodeToStringA(static_cast<int32_t>(c.bytes.size()), c.bytes.data(), text);
        EXPECT_EQ(text, c.text);
        C_StringA bytes;
        // An empty line decodes to nothing and is reported as false, unlike a line with complete
        // groups.
        EXPECT_EQ(Base64DecodeLine(text.GetView(), bytes), !c.bytes.empty());
        EXPECT_EQ(bytes.GetView(), c.bytes);
    }

    // All lengths around the block sizes of both directions.
    std::string all;
    for (int i = 0; i < 70; ++i) {
        // Multiplying by 89 spreads the bytes over the whole range, including those that are
        // negative as char.
        all.push_back(static_cast<char>(i * 89));
        C_StringA text("kept ");
        Base64Encode(static_cast<int32_t>(all.size()), all.data(), text);
        // The data has i + 1 bytes here, so (i + 3) / 3 is the number of groups, rounded up. For i
        // = 3, four bytes need 6 / 3 = 2 groups, which makes 8 characters after the 5 of "kept ".
        EXPECT_EQ(text.GetLength(), 5 + (i + 3) / 3 * 4);
        C_StringA bytes("kept ");
        EXPECT_TRUE(Base64DecodeLine(text.GetView().substr(5), bytes));
        EXPECT_EQ(bytes.GetView().substr(5), all);
    }
}

TEST(Base64, ReadsLinesAsTheyCome)
{
    // A leading "+ " is skipped, but "+" without the blank is a digit. Line ends may follow a
    // group, not stand before the first or inside one. One "=" ends its group and reading goes on,
    // while "==" ends the line. After a failure the bytes of the complete groups before it remain.
    const struct
    {
        const char* text;
        bool complete;
        std::string_view bytes;
    } cases[] = {
        {"+ YWJj", true, "abc"},
        {"+WJj", true, "\xF9\x62\x63"},
        {"YWJj\r\nYWJj\r\n", true, "abcabc"},
        {"YWJjYW*j", false, "abc"},
        {"YWJjYWJ", false, "abc"},
        {"YW=jYWJj", true, "aabc"},
        {"YQ==YWJj", true, "a"},
        {"\r\nYWJj", false, ""},
        {"YW\nJj", false, ""},
        {"YWJj\xE4WJj", false, "abc"},
        {"=WJj", false, ""},
    };
    for (const auto& c : cases) {
        C_StringA bytes;
        EXPECT_EQ(Base64DecodeLine(c.text, bytes), c.complete) << c.text;
        EXPECT_EQ(bytes.GetView(), c.bytes) << c.text;
    }
    // The text holds the five bytes 41 00 C4 00 41. Pairs are read low byte first, giving U+0041
    // and U+00C4, and the fifth byte has no partner.
    EXPECT_EQ(Base64DecodeToStringU("QQDEAEE="), u"A\u00C4") << "an odd last byte is dropped";
}

TEST(HexDump, ShowsBytesBesideTheirCharacters)
{
    C_StringA dump;
    // Seventeen bytes are one more than a row holds. The second row is padded so that its
    // character column stays below the first, and the line feed appears there as a point.
    HexDump(dump, "0123456789abcdef\n", 17, 1);
    EXPECT_EQ(dump, "        \n\n"
                    " 00000000     30 31 32 33 34 35 36 37   38 39 61 62 63 64 65 66        0123456789abcdef\n"
                    " 00000010     0a                                                       .\n");
    dump.Clear();
    // Without bytes only the first line is written, with neither the blank line nor a row after
    // it.
    HexDump(dump, "", 0, 1);
    EXPECT_EQ(dump, "        \n");
}

TEST(ServerTexts, NameSidesColoursAndTests)
{
    RegistryView view{};
    C_MultiString path("[client:64key]Software");
    // The result tells whether the prefix names the client's side. The prefix is cut off the path,
    // and the key width goes to the view.
    EXPECT_TRUE(ParseSideKeyPrefix(path, &view));
    EXPECT_EQ(view, RegistryView::Bits64);
    EXPECT_EQ(path.GetA(), "Software");
    // The prefix is gone now, so this call must also set the view back to Default instead of
    // leaving the Bits64 of the call before.
    EXPECT_FALSE(ParseSideKeyPrefix(path, &view));
    EXPECT_EQ(view, RegistryView::Default);
    C_MultiString wide(u"[SERVER:32KEY]\u0100");
    // False here means the server's side, not a missing prefix: the width is still read and the
    // prefix removed, whatever its case.
    EXPECT_FALSE(ParseSideKeyPrefix(wide, &view));
    EXPECT_EQ(view, RegistryView::Bits32);
    EXPECT_EQ(wide.GetU(), u"\u0100");

    // A COLORREF has red in its lowest byte, so "#FF0000" becomes 0x0000FF. Of eight digits the
    // first two are dropped: 80 ff 80 01 gives 0x0180FF. Wrong digits count as zero, but a wrong
    // length or a missing "#" gives kNoColour.
    const struct
    {
        const char* text;
        COLORREF colour;
    } colours[] = {{"#FF0000", 0x0000FF},  {"#80ff8001", 0x0180FF}, {"#F00", kNoColour},
                   {"FF00000", kNoColour}, {"#xyzxyz", 0},          {nullptr, kNoColour}};
    for (const auto& c : colours)
        EXPECT_EQ(ParseHashColor(c.text), c.colour) << (c.text ? c.text : "null");

    C_StringA text;
    MakeTestText(12, false, text);
    EXPECT_EQ(text, "ABCDEFGHIJKL");
    // The two marks take 7 + 5 = 12 characters, so 13 is the first length with room for a letter
    // between them. It is H, the eighth, because the letters keep their places in the alphabet.
    MakeTestText(13, false, text);
    EXPECT_EQ(text, "[Begin]H[End]");
    MakeTestText(100, true, text);
    EXPECT_EQ(text.GetLength(), 100);
    EXPECT_TRUE(text.EndsWith("[End]"));
    C_StringA other;
    MakeTestText(100, true, other);
    EXPECT_NE(other, text);
    // The text still holds 100 characters here, so a negative length must empty it.
    MakeTestText(-5, true, text);
    EXPECT_TRUE(text.IsEmpty());
}

TEST(Countries, ReadTheirLanguage)
{
    EXPECT_TRUE(IsGermanSpeakingCountry(352));
    EXPECT_TRUE(IsEnglishSpeakingCountry(1));
    EXPECT_TRUE(IsSpanishSpeakingCountry(598));
    EXPECT_FALSE(IsSpanishSpeakingCountry(49));
}

TEST(Rounding, MovesValuesAwayFromZeroOnceSwitchedOn)
{
    EXPECT_EQ(RoundForDecimals(2, 0.285), 0.285);
    SetRoundForDecimals(true);
    // The amount added is 10 to the power of -(decimals + 5): 1e-7 for 2 decimals, 1e-13 for 8. It
    // takes the sign of the value, so -1 moves down. With 0 or 9 decimals the value stays as it
    // is.
    EXPECT_EQ(RoundForDecimals(2, 0.285), 0.285 + 1e-7);
    EXPECT_EQ(RoundForDecimals(8, -1), -1 - 1e-13);
    EXPECT_EQ(RoundForDecimals(9, 0.285), 0.285);
    EXPECT_EQ(RoundForDecimals(0, 0.285), 0.285);
    // The switch outlives this test, so it has to be turned off again for the tests that follow.
    SetRoundForDecimals(false);
}

TEST(Clock, CountsFromItsStart)
{
    // The test clock must be in place before StartClock, which takes the moment that later
    // readings are counted from.
    TestClock time;
    StartClock();
    EXPECT_EQ(GetClockMillis(), 0);
    time.Advance(1500);
    EXPECT_EQ(GetClockMillis(), 1500);
}

TEST(HexDigits, OfOtherCharactersAreZero)
{
    // These are the ASCII neighbours of the three digit ranges, where a comparison that is off by
    // one would show.
    for (const char digit : {'/', ':', '@', 'G', '`', 'g'})
        EXPECT_EQ(HexDigitValue(digit), 0) << digit;
    EXPECT_EQ(HexDigitValue('9') * 100 + HexDigitValue('a') + HexDigitValue('F'), 925);
}

TEST(Rc4, IsOneStreamOverAllPieces)
{
    const std::string_view key = "Key";
    const std::span keyBytes(reinterpret_cast<const uint8_t*>(key.data()), key.size());
    Rc4 cipher;
    cipher.SetKey(keyBytes);
    char text[] = "Plaintext";
    cipher.Apply(text, 4);
    // The second call goes on in the key stream where the first stopped. If it started again, the
    // last five bytes would differ from the vector.
    cipher.Apply(text + 4, 5);
    EXPECT_EQ(std::string_view(text, 9), "\xBB\xF3\x16\xE8\xD9\x40\xAF\x0A\xD3"); // the published test vector
    // Setting the key restarts the stream. Applying the same stream a second time undoes the
    // first.
    cipher.SetKey(keyBytes);
    cipher.Apply(text, 9);
    EXPECT_STREQ(text, "Plaintext");

    C_KeyedStreamCipher keyed("");
    // One class encrypts and the other decrypts, so the text comes back only if both produce the
    // same key stream.
    keyed.Apply(text, 9);
    // The key is the digest of the empty text.
    const uint8_t digest[] = {0x9C, 0x11, 0x85, 0xA5, 0xC5, 0xE9, 0xFC, 0x54, 0x61, 0x28,
                              0x08, 0x97, 0x7E, 0xE8, 0xF5, 0x48, 0xB2, 0x25, 0x8D, 0x31};
    cipher.SetKey(digest);
    cipher.Apply(text, 9);
    EXPECT_STREQ(text, "Plaintext");
}

} // namespace
} // namespace client
