// Strings share their buffers, are edited in place, and are compared with the system's own character tables.
#include "base/fatal.h"
#include "base/text/character_maps.h"
#include "base/text/multi_string.h"
#include "base/text/number_texts.h"
#include "base/text/string_list.h"
#include "base/text/text_sniffing.h"

#include <gtest/gtest.h>

#include <cstring>
#include <iostream>

namespace client {
namespace {

TEST(Strings, ShareUntilOneOfThemChanges)
{
    C_StringA first("order");
    C_StringA second;
    // Appending to an empty string can take over the whole body of the other one; no characters
    // are copied until a change.
    second.Append(first);
    EXPECT_TRUE(second.SharesBodyWith(first));
    second.AppendText(" 7");
    EXPECT_EQ(first, "order");
    EXPECT_EQ(second, "order 7");

    EXPECT_TRUE(first.Mid(0).SharesBodyWith(first));
    EXPECT_TRUE(first.Mid(5, 1).IsNull());

    // The string starts out on the characters of a literal, which must not be written to, so SetAt
    // needs a copy of its own first.
    C_StringA constant = C_StringA::Constant(".Get");
    constant.SetAt(0, '!');
    EXPECT_EQ(constant, "!Get");

    C_StringA third = first;
    // The pointer leads to offset 2, and a zero there ends the text. It must come from an unshared
    // body, or "order" would be cut as well.
    std::memcpy(third.GetWritePointer(2), "\0", 1);
    EXPECT_EQ(third, "or");
    EXPECT_EQ(first, "order");
}

// Nothing in the client can count more bytes.
TEST(Strings, BeyondTwoGigabytesEndTheClientWithAReport)
{
    // EXPECT_EXIT runs this in a child process, so the handler installed here does not stay behind
    // for other tests.
    const auto allocate = [] {
        SetFatalErrorHandler(
            [](int32_t) { std::cerr << g_FatalSizeValue << " bytes are more than " << g_FatalSizeLimit << '\n'; });
        // 2 to the power of 31 is one more than the largest int32_t.
        S_StringData::RoundCapacity(int64_t{1} << 31);
    };
    // POSIX systems pass on only the low eight bits of an exit code, hence the mask.
    EXPECT_EXIT(allocate(), testing::ExitedWithCode(kExitSizeOverflow & 0xFF),
                "2147483648 bytes are more than 2147483647");
    // 0x18000000 is one and a half times the size asked for, and four bytes are taken off.
    EXPECT_EQ(S_StringData::RoundCapacity(0x10000000), 0x18000000u - 4) << "large texts don't double their room";
}

TEST(Strings, EditInPlace)
{
    C_StringU text(u"ab");
    // Writing behind the end fills the gap with blanks: the length is 2, so positions 2 to 4
    // become blanks.
    text.SetAt(5, u'c');
    EXPECT_EQ(text, u"ab   c");
    // Growing may move the buffer from which the inserted text is read, so the source has to
    // survive the move.
    text.Insert(1, text); // the inserted text is the string itself
    EXPECT_EQ(text, u"aab   cb   c");
    text.Delete(3, 100);
    EXPECT_EQ(text, u"aab");
    // The view points into the string that is being extended, the same danger as above.
    text.AppendView(text.GetView().substr(1));
    EXPECT_EQ(text, u"aabab");
    EXPECT_EQ(text.ReplaceText(u"ab", u"x"), 2);
    EXPECT_EQ(text, u"axx");
    // An empty search text gives -1 instead of a count, as it would match everywhere.
    EXPECT_EQ(text.ReplaceText(u"", u"x"), -1);
    // The first zero ends the text, so the second x is neither replaced nor counted.
    EXPECT_EQ(text.ReplaceChar(u'x', u'\0'), 1);
    EXPECT_EQ(text, u"a");

    C_StringA path;
    path.EnsureTrailingBackslash();
    EXPECT_EQ(path, "\\");
    C_StringA blanks(" \t ");
    blanks.Trim();
    EXPECT_TRUE(blanks.IsEmpty());
    // Trimming everything away leaves an empty text, which is not the same as a null one.
    EXPECT_FALSE(blanks.IsNull());
    EXPECT_EQ(C_StringA("four"), C_StringA("ffour").Right(4));
}

TEST(Strings, TakeAnEmptyTextToo)
{
    C_StringU text(u"old");
    // A length of 0 must still overwrite the target, or the old text would pass for the result.
    C_StringU::FromUtf8("", 0, text);
    EXPECT_EQ(text, u"");
}

TEST(Strings, CompareAndFindByTheirOwnMaps)
{
    EXPECT_EQ(CompareA("a", "ab"), -1);
    EXPECT_EQ(CompareA("ab", "a"), 1);
    // Narrow characters are compared by their Unicode values: byte 80 is U+20AC, which is above
    // U+00FF although the byte is smaller.
    EXPECT_GT(CompareA("\x80", "\xFF"), 0) << "the euro sign comes after all of Latin-1";
    // In code page 1252 the capital of FF is 9F, far away from the usual distance of 20 between
    // small and capital letters.
    EXPECT_EQ(CompareNoCaseA("\xFF\xE4", "\x9F\xC4"), 0);
    EXPECT_NE(CompareNoCaseA("\xDF", "S"), 0);
    EXPECT_EQ(CompareNoCaseAW("\x80", u"\u20AC"), 0);
    EXPECT_EQ(ToUpperW(u'\u03B1'), u'\u0391');
    // The division sign lies among the small letters. Taking off 20 without a check would turn it
    // into the multiplication sign U+00D7.
    EXPECT_EQ(ToUpperW(u'\u00F7'), u'\u00F7');

    EXPECT_TRUE(C_StringU(u"Gr\u00F6\u00DFe \u20AC").IsCp1252());
    // U+0080 would fit into a byte, but in code page 1252 the byte 80 already belongs to the euro
    // sign.
    EXPECT_FALSE(C_StringU(u"\u0080").IsCp1252());
    EXPECT_FALSE(C_StringU(u"\u2200").IsCp1252());
    // StartsWith ignores case, while HasPrefix is exact.
    EXPECT_TRUE(C_StringU(u"ABC").StartsWith(u"ab"));
    EXPECT_FALSE(C_StringU(u"ABC").HasPrefix(u"ab"));
    EXPECT_EQ(C_StringA("one TWO").FindNoCase("two"), 4);
    EXPECT_EQ(C_StringU().Find(u"a"), -1);

    // The literal is split because the e would otherwise be read as another digit of the hex
    // escape.
    C_StringA word("stra\xDF"
                   "e \xFC");
    word.MakeUpper();
    // The sharp s has no capital in this code page and stays as it is, so the length remains 8.
    EXPECT_EQ(word, "STRA\xDF"
                    "E \xDC");
    EXPECT_EQ(word.GetByteLength(), 8);
    // Text appended after a conversion must still be converted by the next call.
    word.AppendText("a");
    word.MakeUpper();
    EXPECT_EQ(word.Right(1), "A");
}

TEST(MultiStrings, KeepTheirKindAndConvertOnDemand)
{
    C_MultiString text("Gr\xFC");
    // This character fits code page 1252, so the text stays narrow. U+0100 does not, and adding it
    // turns the whole text wide without changing what is already there.
    text.AppendChar(u'\xDF');
    EXPECT_EQ(text.GetKind(), C_MultiString::kNarrow);
    EXPECT_EQ(text.GetU(), u"Gr\u00FC\u00DF");
    text.AppendChar(u'\u0100');
    EXPECT_EQ(text.GetKind(), C_MultiString::kWide);
    EXPECT_EQ(text.GetU(), u"Gr\u00FC\u00DF\u0100");

    EXPECT_EQ(C_MultiString("\x80"), C_MultiString(u"\u20AC"));
    // An empty C_StringU becomes narrow, but an empty wide literal keeps its kind.
    EXPECT_EQ(C_MultiString(C_StringU(u"")).GetKind(), C_MultiString::kNarrow);
    EXPECT_EQ(C_MultiString(u"").GetKind(), C_MultiString::kWide);

    C_MultiString decoded;
    C_MultiString::FromUtf8("\xC3\xA4", 2, decoded);
    EXPECT_EQ(decoded.GetA(), "\xE4");
    // The three bytes give U+2126, which code page 1252 lacks, so the result has to be wide. The
    // two bytes before gave U+00E4 and could stay narrow.
    C_MultiString::FromUtf8("\xE2\x84\xA6", 3, decoded);
    EXPECT_EQ(decoded.GetKind(), C_MultiString::kWide);
    // Only bytes outside ASCII read differently as UTF-8.
    EXPECT_TRUE(DiffersAsUtf8("\xC3\xA4", 2));
    EXPECT_FALSE(DiffersAsUtf8("ab", 2));
}

TEST(NumberTexts, ReadWhatTheyRead)
{
    // A minus counts wherever it stands and the digits around it are joined, so "1-2" gives -12
    // and "12.5-" gives -12.5.
    const struct
    {
        const char* text;
        double value;
    } doubles[] = {{"12.5", 12.5}, {" -0.25", -0.25}, {"", 0},        {"1-2", -12},
                   {"1e3", 1000},  {"12a", 12},       {"0.07", 0.07}, {"12.5-", -12.5}};
    for (const auto& c : doubles)
        EXPECT_EQ(ParseDoubleA(c.text), c.value) << c.text;

    // The whole-number reader treats an inner minus differently: after 12 the result is 0, but
    // after a plain 0 the minus still works as a sign and "0-5" gives -5.
    const struct
    {
        const char* text;
        int32_t value;
    } integers[] = {{"-42", -42}, {"12-3", 0}, {"12a", 12}, {"0-5", -5}, {"+ 7", 7}};
    for (const auto& c : integers) {
        int32_t value = 0;
        ParseIntA(c.text, value);
        EXPECT_EQ(value, c.value) << c.text;
    }

    // ParseInt takes the number at the beginning and ignores the rest. Too large values stop at
    // the limits of int32_t. Without a digit right behind the optional sign, as in "- 7", the
    // caller's default 5 comes back.
    const struct
    {
        const char* text;
        int32_t value;
    } beginnings[] = {{" 42 apples", 42},          {"-7", -7}, {"+7,5", 7}, {"99999999999", INT32_MAX},
                      {"-99999999999", INT32_MIN}, {"", 5},    {"- 7", 5},  {"x7", 5}};
    for (const auto& c : beginnings) {
        EXPECT_EQ(ParseInt(c.text, 5), c.value) << c.text;
        EXPECT_EQ(ParseInt(C_StringA(c.text).ToStringU().GetView(), 5), c.value) << c.text;
    }

    // A point needs a digit behind it but none before it. The plus-minus sign B1 is accepted in
    // front of 0.00 and refused in front of 1.
    const struct
    {
        const char* text;
        bool isNumber;
    } numbers[] = {{" -1.5e+10 ", true},
                   {"\xB1"
                    "0.00",
                    true},
                   {".5", true},
                   {"1.e5", true},
                   {"1.", false},
                   {"\xB1"
                    "1",
                    false},
                   {"1e", false},
                   {"1 2", false},
                   {"", false},
                   {".", false}};
    for (const auto& c : numbers)
        EXPECT_EQ(IsNumberTextA(c.text), c.isNumber) << c.text;
    EXPECT_TRUE(IsIntegerTextA("+12 "));
    EXPECT_FALSE(IsIntegerTextA("1.0"));
    EXPECT_FALSE(IsIntegerTextA(nullptr));
    EXPECT_TRUE(C_StringA("1,5").IsNumberTextPointOrComma());
    // One separator may be either sign, but a comma for thousands together with a point is no
    // number here.
    EXPECT_FALSE(C_StringA("1,234.5").IsNumberTextPointOrComma());

    C_StringA formatted("old");
    formatted.Format("%.2f", 3.14159);
    EXPECT_EQ(formatted, "3.14");
    // An empty result must replace the old text as well.
    formatted.Format("%s", "");
    EXPECT_TRUE(formatted.IsEmpty());
}

TEST(TextSniffing, KnowsDocumentsByTheirBeginning)
{
    // The page has to begin with the markup itself, so a leading blank is enough to refuse it.
    const struct
    {
        const char* text;
        bool isHtml;
    } pages[] = {{"<HTML><body>", true},
                 {"<!DOCTYPE html>\n<html>", true},
                 {"<?xml version='1.0'?><html>", true},
                 {"<?xml version='1.0'?><!DOCTYPE a><html>", false},
                 {"<div class='a'>", false},
                 {" <html>", false},
                 {"<!-- open", false}};
    for (const auto& c : pages)
        EXPECT_EQ(LooksLikeHtmlA(c.text), c.isHtml) << c.text;
    // The wide check accepts a beginning that the narrow one refuses in the table above, so the
    // two are not interchangeable.
    EXPECT_TRUE(LooksLikeHtmlW(u"<div class='a'>"));

    // Font tables, headers and info groups don't count as content, nor does a single \par, but two
    // of them, a page break, a table row or a picture do. An escaped brace doesn't close a group,
    // so "{\info a\}}" leaves one open, and an unfinished document is not reported as empty.
    const struct
    {
        const char* text;
        bool isEmpty;
    } documents[] = {{"", true},
                     {"{\\rtf1{\\fonttbl{\\f0 Arial;}}\\pard\\par}", true},
                     {"{\\rtf1{\\header Title}\\par}", true},
                     {"{\\rtf1 x}", false},
                     {"{\\rtf1\\par\\par}", false},
                     {"{\\rtf1\\page}", false},
                     {"{\\rtf1\\fi-360 \\li20\r\n}", true},
                     {"{\\rtf1{\\info{\\title a\\}b}}\\par}", true},
                     {"{\\rtf1{\\info a\\}}", false},
                     {"{\\rtf1\\trowd}", false},
                     {"{\\rtf1\\{}", false},
                     {"{\\rtf1{\\*\\shppict x}}", false},
                     {"{\\rtf1{\\fonttbl", false}};
    for (const auto& c : documents)
        EXPECT_EQ(IsRtfWithoutContent(c.text, false), c.isEmpty) << c.text;
    // With true as the second argument, a header counts as content.
    EXPECT_FALSE(IsRtfWithoutContent("{\\rtf1{\\header Title}\\par}", true));
}

TEST(TextSniffing, ReadsFilesOfAnyEncoding)
{
    // The same two characters as UTF-16 with a mark, UTF-8 with a mark, UTF-8 without one, and
    // code page 1252. The first needs its length of 6, because it contains zero bytes. In the
    // last, E4 followed by a is not valid UTF-8, which gives the code page away.
    const std::string_view cases[] = {{"\xFF\xFE\xE4\0a\0", 6},
                                      "\xEF\xBB\xBF\xC3\xA4"
                                      "a",
                                      "\xC3\xA4"
                                      "a",
                                      "\xE4"
                                      "a"};
    for (const std::string_view bytes : cases) {
        EXPECT_EQ(DecodePlainText(bytes), u"\u00E4a");
        EXPECT_EQ(AsUtf8(bytes), "\xC3\xA4"
                                 "a");
    }
}

TEST(TextSniffing, TurnsLineEndsAndEscapesOver)
{
    // ^N, ^n and a lone line feed all become CR LF. The pair that is already complete must not be
    // doubled, and ^e stays.
    C_StringA lines("^Na\r\nb\nc^nd^e");
    lines.ExpandLineBreaks();
    EXPECT_EQ(lines, "\r\na\r\nb\r\nc\r\nd^e");

    EXPECT_EQ(C_StringA("\na\r\nb\n").LfToCrLf(), "\r\na\r\nb\r\n");
    EXPECT_EQ(C_StringA("a\rb\r\nc\r").CrToCrLf(), "a\r\nb\r\nc\r\n");

    const C_StringU text(u"a|b^c\n");
    // The caret itself has to be doubled, or unescaping could not tell a caret of the text from an
    // escape.
    EXPECT_EQ(text.CaretEscape(), u"a^|b^^c^n");
    EXPECT_EQ(text.CaretEscape().CaretUnescape(), text);

    C_StringU marked(u"\uFFFE\u4100");
    EXPECT_EQ(marked.DecodeUtf16Bom(), 2);
    EXPECT_EQ(marked, u"A");

    // The control character is dropped and U+FFFF is spelled out. The result holds nothing
    // forbidden, so a second call reports no change.
    C_StringU forbidden(u"a\x01"
                        u"b\uFFFF");
    EXPECT_TRUE(forbidden.EscapeXmlChars());
    EXPECT_EQ(forbidden, u"ab&#xffff;");
    EXPECT_FALSE(forbidden.EscapeXmlChars());
}

TEST(StringLists, SplitByTheirThreeRules)
{
    const auto joined = [](const C_StringListA& list) { return list.JoinA("/"); };
    C_StringListA list;
    // SplitA drops empty entries, SplitTokensA keeps them except for the one behind the last
    // separator, and SplitLinesA keeps that one too.
    list.SplitA(";a;;b;", ";");
    EXPECT_EQ(joined(list), "a/b");
    list.SplitTokensA(";a;;b;", ";");
    EXPECT_EQ(joined(list), "/a//b");
    list.SplitLinesA("\n\na\n\nb\n");
    EXPECT_EQ(joined(list), "//a//b/");
    list.RemoveBlankEntries();
    // This join ends every entry with a semicolon, the last one included.
    EXPECT_EQ(list.JoinSemicolonA(), "a;b;");
    list.InsertAfterFirst("c");
    EXPECT_EQ(joined(list), "a/c/b");
    EXPECT_EQ(list.IndexOfNoCase("C"), 1);

    C_StringList wide;
    wide.SplitLinesU(u"\n\na\n\nb\n");
    // The wide line splitter differs from the narrow one: the empty lines at the start stay, but
    // the one between a and b and the one at the end are gone.
    EXPECT_EQ(wide.JoinU(u"/"), u"//a/b");
    wide.SplitAllU(u"a;", u";");
    EXPECT_EQ(wide.JoinU(u"/"), u"a/");

    C_MultiStringList mixed;
    mixed.Add("a");
    mixed.Add(u"\u0100");
    // One wide entry makes the joined text wide.
    EXPECT_EQ(mixed.JoinLines().GetU(), u"a\n\u0100");
    mixed.SplitLinesSkipEmpty("x\n\ny\n");
    EXPECT_EQ(mixed.GetCount(), 2);
    mixed.SplitLines(u"\u0100\n");
    EXPECT_EQ(mixed[1].GetKind(), C_MultiString::kWide) << "an empty line keeps the kind of its text";
    mixed.SplitLinesSkipEmpty(u"\u0100\n\nb");
    EXPECT_EQ(mixed.JoinLines().GetU(), u"\u0100\nb");
    mixed.SplitLines("a\n\nb");
    EXPECT_EQ(mixed.JoinLines().GetKind(), C_MultiString::kNarrow);
    EXPECT_EQ(mixed.JoinLines().GetA(), "a\n\nb");
}

} // namespace
} // namespace client
