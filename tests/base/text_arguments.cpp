// Start parameters, and the small tables of names and characters in base/.
#include "base/process/arguments.h"
#include "base/records/name_list.h"
#include "base/text/character_maps.h"
#include "base/values/rich_text_tables.h"

#include <gtest/gtest.h>

namespace client {
namespace {

TEST(Arguments, SplitIntoKeysAndValues)
{
    // A key without a value gets the text //////, and so does "-a=" when another key follows,
    // whereas "-last=" at the very end is dropped. Bare words are skipped. An opening quote
    // without its partner runs to the end of the text, and %00 in an address ends the value.
    const struct
    {
        const char16_t* text;
        const char16_t* pairs; // joined by "|"
    } cases[] = {
        {u"  ", u""},
        {u"-a=1 word /b -c='x y'", u"a|1|b|//////|c|x y"},
        {u"-a= -b=2", u"a|//////|b|2"},
        {u"-a='\"x' -b=2", u"a|\"x|b|2"},
        {u"-a=x\"y -b=\"open -c=3", u"a|x\"y|b|open -c=3"},
        {u"-a=1 -last=", u"a|1"},
        {u"='-a=b c' -d", u"d|//////"},
        {u"-QuarnURLScheme \"quarn://host/?x&-server=a%20b%00%zz/\"", u"server|a"},
        {u"-QuarnURLScheme 'quarn:-server=\"a%20b\"/'", u"server|a b"},
    };
    for (const auto& c : cases) {
        C_StringPairList list;
        ParseCommandLineArgs(c.text, list);
        EXPECT_EQ(list.JoinU(u"|"), c.pairs) << list.JoinU(u"|").ToStringA().GetText();
        C_StringPairList again;
        // Writing the list out and parsing it again must give the same pairs, so values with
        // blanks or quotes have to be quoted suitably.
        ParseCommandLineArgs(list.ToCommandLine(), again);
        EXPECT_EQ(again.JoinU(u"|"), list.JoinU(u"|"));
    }

    C_StringPairList list(false, true);
    // For a repeated key this list returns the later value, and keys are found in any case.
    ParseCommandLineArgs(u"-mode=1 -mode=2 -quiet", list);
    EXPECT_EQ(list.GetValue(u"MODE"), u"2");
    EXPECT_TRUE(list.IsSwitchOn(u"quiet"));
    EXPECT_EQ(list.FirstValueOf({u"", u"none", u"mode"}), u"2");

    // Each call takes one token off the front of text. Unlike the parser above, it keeps the dash
    // and returns bare words.
    C_StringU text(u"-a='x y' word"), key, value;
    for (const auto& [nextKey, nextValue] : {std::pair(u"-a", u"x y"), std::pair(u"word", u"")}) {
        EXPECT_TRUE(NextCommandLineToken(text, key, value));
        EXPECT_EQ(key, nextKey);
        EXPECT_EQ(value, nextValue);
    }
    EXPECT_FALSE(NextCommandLineToken(text, key, value));
}

TEST(RichTextTables, KeepTheFirstFontOfEachName)
{
    RtfFontTableInsert("Times", 1, 2, 3, 4);
    RtfFontTableInsert("Arial", 5, 6, 7, 8);
    RtfFontTableInsert("Times", 9, 9, 9, 9);
    RtfFontTableInsert("times", 10, 0, 0, 0);
    uint8_t value1 = 0, value2 = 0;
    int32_t value4 = 0;
    EXPECT_EQ(RtfFontTableFind("Times", &value1, &value2, nullptr, &value4), 1);
    // 124 means 1, 2 and 4 from the first "Times"; the later 9s were ignored.
    EXPECT_EQ(value1 * 100 + value2 * 10 + value4, 124);
    EXPECT_EQ(RtfFontTableFind(nullptr, &value1, nullptr, nullptr, nullptr), 0);

    RtfTextListAdd("first");
    RtfTextListAdd("first");
    // Unlike the fonts, equal texts are kept twice. Their indexes start at 0, so 2 is already
    // outside.
    EXPECT_EQ(RtfTextListCount(), 2);
    char buffer[4] = "-";
    EXPECT_EQ(RtfTextListGet(2, buffer, 4), 0);
    EXPECT_EQ(RtfTextListGet(1, buffer, 0), 0);
    EXPECT_STREQ(buffer, "-");
    EXPECT_EQ(RtfTextListGet(1, buffer, 4), 1);
    // Three characters and the terminator fill the four bytes.
    EXPECT_STREQ(buffer, "fir") << "never more than the buffer holds";
}

TEST(NameList, HoldsEachNameOnceInByteOrder)
{
    struct Argument
    {
        C_StringA name;
    };
    Argument a{"a"}, b{"b"}, c{"c"}, other{"b"}, euro{"\x80"}, last{"\xFF"};
    T_NameList<Argument> list;
    // The names go in unsorted. Bytes count as unsigned, so 80 follows c and FF comes last.
    for (Argument* entry : {&last, &c, &a, &euro, &b})
        EXPECT_EQ(list.InsertSortedByNameA(entry), entry);
    EXPECT_EQ(list.InsertSortedByNameA(&other), nullptr);
    EXPECT_EQ(list.FindByNameA(other), 1);
    EXPECT_EQ(list.FindByNameA(euro), 3);
    // With true, a missing name gives the place where it belongs, here between b at 1 and c at 2.
    EXPECT_EQ(list.FindSortedByNameA(Argument{"bb"}, true), 2);
    EXPECT_EQ(list.FindSortedByNameA(Argument{"bb"}, false), -1);

    EXPECT_EQ(ToUpperChar(u'\u00F7'), u'\u00F7');
    EXPECT_EQ(ToUpperChar(u'\u00FF'), u'\u0178');
}

} // namespace
} // namespace client
