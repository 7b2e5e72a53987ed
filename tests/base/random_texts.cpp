// Random texts go through everything that base/text and base/xml can do with them, and through the arguments of the
// program.
#include "tests/base/random_texts.h"

#include "base/process/arguments.h"
#include "base/records/archived_values.h"
#include "base/text/base64.h"
#include "base/text/console_text.h"
#include "base/text/hex_dump.h"
#include "base/text/number_texts.h"
#include "base/text/rounding.h"
#include "base/text/server_texts.h"
#include "base/text/string_list.h"
#include "base/text/text_sniffing.h"
#include "base/text/written_numbers.h"
#include "base/values/font_description.h"
#include "base/xml/xml_string.h"

#include <gtest/gtest.h>

namespace client::random_texts {
namespace {

// Lets one template draw texts of either kind. The choice is made at compile time because the two
// functions yield different types; an ordinary branch would have to compile both returns.
template <class Text> Text Any(Dice& dice, int most = 8)
{
    if constexpr (std::is_same_v<Text, C_StringA>)
        return AnyTextA(dice, most);
    else
        return AnyTextU(dice, most);
}

// All random choices of a statement are made one after the other, since the order in which arguments are computed is
// left to the compiler.
//
// Changes a text by one operation after the other, as both kinds of strings can be changed.
template <class Text> std::string Edit(Dice& dice)
{
    using Char = typename Text::Character;
    using Operation = int32_t (*)(Dice&, Text&);
    // The entries are lambdas without captures, so they convert to plain function pointers.
    // Operations that only change the text return 0 by way of the comma operator, while searches
    // and comparisons return their result. The index of an entry goes into the story, so a new
    // entry changes the recorded outcomes.
    static constexpr Operation kOperations[] = {
        [](Dice& dice, Text& text) {
            // The place may be -1 or lie behind the end of a short text, so what the method does
            // with places out of range is part of the outcome.
            const int32_t place = dice.Between(-1, 9);
            return text.Insert(place, Any<Text>(dice, 2)), 0;
        },
        [](Dice& dice, Text& text) {
            const int32_t place = dice.Between(-1, 9);
            return text.Delete(place, dice.Between(-1, 4)), 0;
        },
        [](Dice& dice, Text& text) { return text.PadRight(Char('.'), dice.UpTo(20)), 0; },
        [](Dice& dice, Text& text) { return text.SetLength(dice.UpTo(20), Char('_')), 0; },
        [](Dice& dice, Text& text) { return text.SetAt(dice.Between(-1, 12), Char('!')), 0; },
        [](Dice&, Text& text) { return text.TrimRightSpaces(), 0; },
        [](Dice&, Text& text) { return text.TrimLeftSpaces(), 0; },
        [](Dice&, Text& text) { return text.Trim(), 0; },
        [](Dice&, Text& text) { return text.EnsureTrailingBackslash(), 0; },
        [](Dice& dice, Text& text) { return text.ReplaceChar(dice.OneIn(2) ? Char('a') : Char(' '), Char('x')); },
        [](Dice& dice, Text& text) {
            const Text old = Any<Text>(dice, 1);
            return text.Replace(old, Any<Text>(dice, 2));
        },
        [](Dice& dice, Text& text) {
            const int32_t start = dice.Between(-1, 5);
            return text = text.Mid(start, dice.Between(-1, 9)), 0;
        },
        [](Dice& dice, Text& text) { return text = text.Right(dice.Between(-1, 9)), 0; },
        [](Dice& dice, Text& text) { return text = text.Left(dice.Between(-1, 9)), 0; },
        [](Dice& dice, Text& text) { return text += Any<Text>(dice, 3), 0; },
        [](Dice& dice, Text& text) { return text = text.Concat(Any<Text>(dice, 3)), 0; },
        [](Dice&, Text& text) { return text.MakeUpper(), 0; },
        [](Dice&, Text& text) { return text.ExpandLineBreaks(), 0; },
        [](Dice&, Text& text) { return text = text.LfToCrLf(), 0; },
        [](Dice& dice, Text& text) { return text.FindNoCase(Any<Text>(dice, 1).GetText()); },
        [](Dice& dice, Text& text) {
            // The variable does two things: it fixes that the text is drawn before the start, and
            // it keeps the characters alive that GetText() points to.
            const Text wanted = Any<Text>(dice, 1);
            return text.FindFrom(wanted.GetText(), dice.Between(-1, 5));
        },
        [](Dice& dice, Text& text) { return int32_t{text.StartsWith(Any<Text>(dice, 1))}; },
        [](Dice& dice, Text& text) { return int32_t{text.EndsWith(Any<Text>(dice, 1))}; },
        [](Dice& dice, Text& text) { return text.Compare(Any<Text>(dice, 2)); },
        [](Dice& dice, Text& text) { return text.CompareNoCase(Any<Text>(dice, 2)); },
    };
    Text text = Any<Text>(dice);
    std::string story = Shown(text);
    // The six operations build on one another, so a text left empty or padded by one is the input
    // of the next. The story gives the operation, its result and the text after each, which shows
    // where two runs part.
    for (int i = 0; i < 6; ++i) {
        const int operation = dice.UpTo(std::size(kOperations));
        const int32_t result = kOperations[operation](dice, text);
        story += ShownAll(' ' + std::to_string(operation), result, text);
    }
    return story;
}

// A comma follows every entry, the last one included. A list without entries thus gives an empty
// text, while a list with one empty entry still gives a comma.
template <class List> std::string ShowEntries(const List& list)
{
    std::string entries;
    for (const auto& entry : list)
        entries += Shown(entry) + ',';
    return entries;
}

// Joins pieces that are often no number at all. "-", "25", "." and "9" give "-25.9", while
// "2147483647" followed by "1" goes beyond 32 bits.
std::string AnyNumber(Dice& dice)
{
    return Mix(dice,
               {"1", "25", "0", "9", "2147483647", " ", "\t", "-", "+", ".", ",", "e", "E5", "x", "(", "%", "%02X"}, 6);
}

// Puts random pieces behind a beginning that may announce RTF, HTML, XML or nothing. Braces are
// not balanced on purpose of the pieces alone: "{\rtf1", "x" and "}" make a closed document, but
// without the last piece the group stays open.
std::string AnyDocument(Dice& dice)
{
    // The beginning is drawn in a statement of its own, before the pieces. The view stays valid
    // because it refers to a literal.
    const std::string_view start = dice.Pick(std::initializer_list<std::string_view>{
        "", "{\\rtf1", "{\\rtf", "<", " <", "<?xml version='1'?>", "<!-- x -->", "<!DOCTYPE html>"});
    return std::string(start) + Mix(dice,
                                    {"<html>",
                                     "<HTML ",
                                     "<body>",
                                     "<div>",
                                     "<div ",
                                     "<p>",
                                     "<p ",
                                     "<head>",
                                     "<a>",
                                     "x",
                                     "\n",
                                     "\t",
                                     "{",
                                     "}",
                                     "{\\info x}",
                                     "{\\header x}",
                                     "{\\footerf x}",
                                     "{\\fonttbl{\\f0 A;}}",
                                     "\\par ",
                                     "\\pard",
                                     "\\page",
                                     "\\trowd",
                                     "\\fs-20 ",
                                     "{\\*\\x y}",
                                     "{\\*\\shppict }",
                                     "\\{",
                                     "\\'e4",
                                     "\\~",
                                     "{\\colortbl;\\}}",
                                     "\\shp",
                                     "{\\stylesheet}",
                                     "}"},
                                    5);
}

// --- Characters and conversions ---

std::string ConvertNarrow(Dice& dice)
{
    const C_StringA text = AnyTextA(dice);
    // The methods below change a text in place, so each works on its own copy and the original can
    // be shown beside the results.
    C_StringA lower = text, upper = text, plain = text;
    lower.MakeLower();
    upper.MakeUpper();
    // Both steps work on the same copy: the mark goes first, and the search then runs over what
    // remains.
    const int32_t mark = plain.StripUtf8Bom();
    const int32_t removed = plain.RemoveNoCase(AnyTextA(dice, 1).GetText());
    C_MultiString fromUtf8;
    C_StringA::Utf8ToMultiString(text, fromUtf8);
    // Only one argument here draws from the dice. A second one would let the compiler decide which
    // draw comes first, and the story would differ between compilers.
    return ShownAll(text, lower, upper, mark, removed, plain, fromUtf8, text.LeftOfBlank(), text.CrToCrLf(),
                    text.ToStringU(), ConsoleToAnsi(text), DiffersAsUtf8(text.GetText(), text.GetLength()),
                    CompareStringHandlesA(text, AnyTextA(dice)), text.ComparePdfNoCase());
}

std::string ConvertWide(Dice& dice)
{
    const C_StringU text = AnyTextU(dice);
    C_StringU marked = text, escaped = text, path = text;
    const int32_t mark = marked.DecodeUtf16Bom();
    const bool isEscaped = escaped.EscapeXmlChars();
    // The narrow text is appended after the backslashes are gone, so the story shows the join of
    // both kinds at the trimmed end.
    path.RemoveTrailingBackslashes();
    path.AppendA(AnyTextA(dice, 2));
    C_StringA utf8;
    C_StringU::ToUtf8(text, utf8);
    // The text goes to UTF-8 and back. Original and result both enter the story, which makes a
    // loss on the way visible.
    C_StringU again;
    C_StringU::FromUtf8(utf8.GetText(), utf8.GetLength(), again);
    return ShownAll(text, mark, marked, isEscaped, escaped, path, utf8, again, text.ToStringA(), text.IsCp1252(),
                    text.CaretEscape(), text.CaretUnescape(), text.LeftOfChar(u'^'), text.ConcatChar(u'x'),
                    text.EqualsTextA(text.ToStringA().GetText()), text.FindSemicolonFrom(dice.UpTo(4)));
}

std::string CompareKinds(Dice& dice)
{
    // Variables declared in one statement are initialised from left to right, so these draws keep
    // a fixed order, unlike draws among the arguments of a call.
    const C_StringA first = AnyTextA(dice, 3), second = AnyTextA(dice, 3);
    // In half the cases the wide text is the first one converted. Two texts drawn separately would
    // seldom be equal, and the mixed comparisons would hardly ever see a match.
    const C_StringU wide = dice.OneIn(2) ? first.ToStringU() : AnyTextU(dice, 3), other = AnyTextU(dice, 3);
    // The count runs from 0 to 4, so it can be nothing at all or more than a text has characters.
    const int32_t n = dice.UpTo(5);
    return ShownAll(
        CompareA(first.GetText(), second.GetText()), CompareAW(first.GetText(), wide.GetText()),
        CompareW(wide.GetText(), other.GetText()), CompareNoCaseA(first.GetText(), second.GetText()),
        CompareNoCaseAW(second.GetText(), wide.GetText()), CompareNoCaseWA(wide.GetText(), second.GetText()),
        CompareNoCaseW(wide.GetText(), other.GetText()), CompareNA(first.GetText(), second.GetText(), n),
        CompareNoCaseNA(first.GetText(), second.GetText(), n), CompareNoCaseNW(wide.GetText(), other.GetText(), n));
}

std::string JoinMultiStrings(Dice& dice)
{
    C_MultiString text = AnyText(dice, 4);
    // One time in four the other text is a copy, so that equality and a full match at the start
    // occur regularly.
    const C_MultiString other = dice.OneIn(4) ? text : AnyText(dice, 2);
    // Shown before the text is changed, since the comparisons refer to its state before appending.
    const std::string story = ShownAll(text, other, text.Equals(other), text.StartsWith(other));
    text.Append(other);
    // The Cyrillic letter has no place in code page 1252, the umlaut has one. The later change to
    // narrow text therefore meets both cases.
    text.AppendChar(dice.OneIn(2) ? u'\u0416' : u'\u00E4');
    C_StringA utf8;
    text.ToUtf8(utf8);
    const std::string joined = ShownAll(text, utf8, text.GetA(), text.GetU(), text.GetLength());
    // The conversion comes last because it changes the text itself; what was recorded in between
    // still shows it as it was joined.
    dice.OneIn(2) ? text.MakeNarrow() : text.MakeUnicode();
    return ShownAll(story, joined, text);
}

// --- Lists ---

std::string SplitTexts(Dice& dice)
{
    const C_StringA text = AnyTextA(dice);
    const C_StringU wide = AnyTextU(dice);
    C_StringListA blocks, tokens, lines;
    // The same text and the same separators go through different ways of splitting, so the stories
    // show how they differ on neighbouring separators and empty entries.
    blocks.SplitA(text, " ;,\n");
    tokens.SplitTokensA(text, " ;,\n");
    lines.SplitLinesA(text);
    // Has to be put together here, since the next two calls remove entries from the same lists,
    // which are then shown again.
    const std::string narrow = ShownAll(text, ShowEntries(blocks), ShowEntries(tokens), ShowEntries(lines),
                                        lines.JoinSemicolonA(), tokens.JoinA("--"), tokens.IndexOfNoCase("A"));
    lines.RemoveBlankEntries();
    tokens.TrimTrailingBlankEntries();
    C_StringList all, wideLines;
    all.SplitAllU(wide, u" ;,\n");
    wideLines.SplitLinesU(wide);
    C_MultiStringList several, full;
    several.SplitLines(AnyText(dice));
    full.SplitLinesSkipEmpty(AnyText(dice));
    return ShownAll(narrow, ShowEntries(lines), ShowEntries(tokens), wide, ShowEntries(all), ShowEntries(wideLines),
                    all.IndexOfNoCaseU(u"A"), all.IndexOfExactU(u"a"), all.JoinLinesU(), ShowEntries(several),
                    several.JoinLines(), ShowEntries(full));
}

std::string ReadArguments(Dice& dice)
{
    const std::u16string start = dice.OneIn(3) ? u"-QuarnURLScheme " : u"";
    // The pieces run together into switches, quotes and escapes: " -a=", "1" and " -B" give " -a=1
    // -B". Among the escapes, "%41" is an A, "%3d" an equals sign, "%00" a zero character, and
    // "%2" is incomplete.
    const std::u16string text = start + Mix(dice,
                                            {u" ", u" -a=", u"-B", u"/c", u"=", u"'", u"\"", u"x y", u"1", u"-", u"%2",
                                             u"%41", u"%3d", u"%00", u"quarn://h/?", u"/", u" -a=2", u"&"},
                                            9);
    // Braces guarantee that the two draws are made from left to right; parentheses would not.
    C_StringPairList list{dice.OneIn(2), dice.OneIn(2)};
    ParseCommandLineArgs(C_StringU(std::u16string_view(text)), list);
    // The names are asked for in the other case than the pieces write them, "A" for "-a" and "b"
    // for "-B", so the story records how case is treated.
    return ShownAll(text, ShowEntries(list), list.GetValue(u"A"), list.IsSwitchOn(u"b"),
                    list.FirstValueOf({u"c", u"a"}), list.ToCommandLine());
}

// --- Numbers, colours, fonts and keys ---

std::string ReadNumbers(Dice& dice)
{
    const std::string text = AnyNumber(dice);
    // All pieces are ASCII, so widening each character gives the same text, and the narrow and
    // wide functions can be compared on equal input.
    const std::u16string wide(text.begin(), text.end());
    // The number starts at 0, 1 or 2, so the story shows whether a failed reading leaves the
    // variable alone or sets it.
    int32_t number = dice.UpTo(3), wideNumber = 0, positive = 0;
    ParseIntA(text.c_str(), number);
    ParseIntW(wide.c_str(), wideNumber);
    ParseUnsignedA(text.c_str(), positive);
    return ShownAll(text, ParseInt(text, -7), ParseInt(wide, -7), ParseDoubleA(text.c_str()),
                    ParseDoubleW(wide.c_str()), number, wideNumber, positive, IsNumberTextA(text.c_str()),
                    IsNumberTextW(wide.c_str()), IsIntegerTextA(text.c_str()),
                    C_StringA(text.c_str()).IsNumberTextPointOrComma());
}

std::string ReadWrittenNumbers(Dice& dice)
{
    // Besides the usual signs there are a no-break space, an en dash and a full-width digit one,
    // which look like their plain counterparts but are other characters.
    const std::u16string text = Mix(dice, {u"1",      u"234", u"50", u"0",   u".", u",",  u"'", u" ", u"\u00A0", u"-",
                                           u"\u2013", u"(",   u")",  u"EUR", u"$", u"km", u"%", u"/", u"\uFF11", u"\t"},
                                    7);
    const char16_t point = dice.OneIn(2) ? u',' : u'.';
    // The group sign is drawn independently of the point, so both can be the same character, as
    // with a comma for each.
    const char16_t group = dice.Pick(std::initializer_list<char16_t>{0, u'.', u',', u'\'', u' '});
    // The whole text and the parts tried by the search are read by the same function with the same
    // signs. A question mark in the story stands for no number.
    const auto read = [&](std::u16string_view part) { return ReadNumber(part, point, group); };
    return ShownAll(text, point, group, read(text).value_or(u"?"), FindNumber(text, read).value_or(u"?"));
}

std::string RoundNumbers(Dice& dice)
{
    // The setting is global: on in three of four cases here, and switched off below so that it
    // does not reach other rows.
    SetRoundForDecimals(!dice.OneIn(4));
    const int32_t decimals = dice.UpTo(11);
    // Multiples of five make many values that end in a half step. 5 * 201 = 1005, divided by 1000,
    // gives 1.005, which lies between two results at two decimals and has no exact binary form.
    const int thousandths = 5 * dice.Between(-10000, 10000);
    const double value = thousandths / dice.Pick(std::initializer_list<double>{1, 1000, 10000, 1000000});
    const double rounded = RoundForDecimals(decimals, value);
    SetRoundForDecimals(false);
    char text[80];
    // Seventeen digits tell any two doubles apart, so even a difference in the last bit of the
    // result shows; fifteen keep the input readable.
    std::snprintf(text, sizeof text, "%d %.15g %.17g", decimals, value, rounded);
    return text;
}

std::string ReadFonts(Dice& dice)
{
    const std::string text = Mix(
        dice,
        {"Arial", "Segoe UI ", " 10", "8", "5000", " ", "B", "u", "I", "t", "D", "P", "x", "H", "W", "A", "S", "\xE4"},
        6);
    const C_FontDescription font{C_StringA(text.c_str())};
    C_MultiString face;
    // A font is read in two ways, by the class and by the function. The -2 makes visible which
    // outputs the function leaves untouched.
    int32_t size = -2;
    int16_t style = -2, rendering = -2;
    C_MultiString wide;
    // One piece is a byte outside ASCII, so the wide form needs a real conversion and not just
    // wider characters.
    wide.SetU(C_StringA(text.c_str()).ToStringU());
    const bool isFont =
        ParseFontDescription(face, dice.OneIn(2) ? wide : C_MultiString(text.c_str()), size, style, rendering);
    // The parts read from the text are also formatted again, which shows what a description looks
    // like after the way there and back.
    return ShownAll(text, font.face, font.size, font.style, font.rendering, isFont, face, size, style, rendering,
                    FormatFontDescription(font.face, font.size, font.style), FontStyleToGdiplus(font.style));
}

std::string ReadServerTexts(Dice& dice)
{
    const std::string colour = Mix(dice, {"#", "12", "aB", "FF", "0", "G"}, 6);
    C_MultiString path;
    const std::string start = Mix(
        dice, {"[CLIENT]", "[SERVER]", "[client:32KEY]", "[SERVER:64key]", "[CLIENT:64KEY]", "[SERVER:32KEY]", "A\\b"},
        2);
    path.SetA(C_StringA(start.c_str()));
    // The prefix is looked for in narrow and in wide texts, each in about half the cases.
    if (dice.OneIn(2))
        path.MakeUnicode();
    // Initialised because it is shown even if no prefix is found and nothing was stored in it.
    RegistryView view{};
    const bool isClient = ParseSideKeyPrefix(path, &view);
    C_StringA measured;
    const int32_t length = dice.UpTo(90);
    MakeTestText(length, false, measured);
    C_StringA randomText;
    MakeTestText(length, true, randomText);
    // The first test text is shown whole. Of the second only the length and whether it starts with
    // "[Begin]" are recorded, so its other characters may differ between runs.
    return ShownAll(colour, ParseHashColor(colour.c_str()), start, isClient, static_cast<int>(view), path, measured,
                    randomText.GetLength(), randomText.GetView().starts_with("[Begin]"));
}

std::string NameKeys(Dice& dice)
{
    // Mostly keys from 0 to 199; one time in eight a value from 0xFFF8 to 0xFFFF, the upper end of
    // what 16 bits hold.
    const uint32_t key =
        dice.OneIn(8) ? 0xFFF8 + static_cast<uint32_t>(dice.UpTo(8)) : static_cast<uint32_t>(dice.UpTo(200));
    // The shift binds more tightly than the bar, so the second draw lands above the key: key 65
    // with 5 gives 0x50041.
    const uint32_t code = key | static_cast<uint32_t>(dice.UpTo(8)) << 16;
    return ShownAll(code, FormatKeyName(code, dice.OneIn(3) ? u'\0' : u'K'));
}

// --- Bytes as texts ---

std::string EncodeBytes(Dice& dice)
{
    // Lengths go up to 39, and one time in four up to 299, so that longer output is reached as
    // well. No bytes at all is possible too.
    std::string bytes(static_cast<size_t>(dice.UpTo(dice.OneIn(4) ? 300 : 40)), '\0');
    for (char& byte : bytes)
        byte = static_cast<char>(dice.UpTo(256));
    // Both targets start with a character of their own, which shows whether a function appends to
    // its target or replaces it.
    C_StringA encoded("+"), decoded("<");
    Base64Encode(static_cast<int32_t>(bytes.size()), bytes.data(), encoded);
    // Drops the leading plus, as encoding appends behind it. With no bytes only the plus is there,
    // and the rest is validly empty.
    std::string text(encoded.GetView().substr(1));
    if (!text.empty() && dice.OneIn(2)) {
        // One more than the size, so the noise can also land behind the last character.
        const int place = dice.UpTo(text.size() + 1);
        text.insert(static_cast<size_t>(place), Mix(dice, {"\r\n", "\n", "=", "?", "A", " "}, 2));
    }
    const bool isRight = Base64DecodeLine((dice.OneIn(4) ? "+ " : "") + text, decoded);
    C_StringA dump("-");
    HexDump(dump, bytes.data(), static_cast<int32_t>(bytes.size()), dice.UpTo(4));
    return ShownAll(encoded, text, isRight, decoded, Base64DecodeToStringU(C_StringA(text.c_str())), dump);
}

// --- Documents ---

std::string LookAtDocuments(Dice& dice)
{
    std::string text = AnyDocument(dice);
    const std::u16string wide(text.begin(), text.end());
    // Everything that needs the whole document is computed before the loop below, which hands out
    // a writable pointer to the same text.
    const std::string kinds =
        ShownAll(text, LooksLikeHtmlA(text.c_str()), LooksLikeHtmlW(wide.c_str()), StartsWithXmlDeclA(text.c_str()),
                 IsXmlDocumentText(wide.c_str()), IsRtfWithoutContent(text.c_str(), false),
                 IsRtfWithoutContent(text.c_str(), true), ScanRtfForContent(text.c_str(), false));
    std::string lines;
    // The first call passes the text, the following ones a null pointer to go on from there. The
    // position is kept between calls, so no other text may be started before the loop ends.
    for (const char* line = NextLineA(text.data()); line; line = NextLineA(nullptr))
        lines += Shown(line);
    // The pieces are marks of UTF-16 and UTF-8, a plain letter, an umlaut in UTF-8 and as a single
    // byte, and a euro sign. A text can thus be valid UTF-8, contradict its mark, or be neither.
    const std::string plain = Mix(dice, {"\xFF\xFE", "\xEF\xBB\xBF", "a", "\xC3\xA4", "\xE4", "\xE2\x82\xAC"}, 4);
    return ShownAll(kinds, lines, plain, DecodePlainText(plain), AsUtf8(plain));
}

// Most of these documents show nothing, so that the search for content goes on.
std::string LookForContent(Dice& dice)
{
    // Zero to two closing braces: with balanced pieces, none leaves the document open, one closes
    // it, and two are one too many.
    const std::string end(static_cast<size_t>(dice.UpTo(3)), '}');
    const std::string text = "{\\rtf1" +
                             Mix(dice,
                                 {"{\\info x}",
                                  "{\\header x}",
                                  "{\\footerf x}",
                                  "{\\fonttbl{\\f0 A;}}",
                                  "{\\headerl{\\b x}}",
                                  "{\\colortbl;\\}}",
                                  "{\\revtbl y}",
                                  "{\\*\\x y}",
                                  "{\\stylesheet{a}}",
                                  "{\\*\\shppict }",
                                  "{\\*\\shppictx }",
                                  "{\\*\\a\\\\}",
                                  "\\pard",
                                  "\\fs-20 ",
                                  "\\b0",
                                  "\\~",
                                  "\n\r\t",
                                  "{",
                                  "}",
                                  "{}",
                                  "\\par ",
                                  "\\pard\\li5 ",
                                  "\\b-x",
                                  "{\\footer x"},
                                 7) +
                             end;
    // The same document is judged with both values of the flag, so a difference between them
    // stands side by side in the story.
    return ShownAll(text, IsRtfWithoutContent(text.c_str(), false), IsRtfWithoutContent(text.c_str(), true));
}

std::string WriteXml(Dice& dice)
{
    using Write = void (*)(Dice&, bool yes, C_XmlString&);
    // Every entry has the same signature, and the flag is drawn for each call even where an entry
    // ignores it.
    static constexpr Write kWrites[] = {
        [](Dice& dice, bool yes, C_XmlString& xml) {
            xml.WriteXmlDeclaration(yes ? u"UTF-8" : nullptr, dice.OneIn(2) ? u"yes" : nullptr);
        },
        [](Dice&, bool, C_XmlString& xml) { xml.WriteStartTag(u"tag"); },
        [](Dice& dice, bool, C_XmlString& xml) {
            C_StringList attributes;
            // There may be no attributes at all or an odd number of texts.
            for (int count = dice.UpTo(5); count > 0; --count)
                attributes.Add(AnyTextU(dice, 3));
            xml.WriteStartTagWithAttributes(u"some", attributes);
        },
        [](Dice& dice, bool, C_XmlString& xml) { xml.WriteStartTagWithName(u"named", AnyTextU(dice, 2)); },
        [](Dice&, bool yes, C_XmlString& xml) { xml.WriteEndTag(u"tag", yes); },
        [](Dice& dice, bool yes, C_XmlString& xml) { xml.WriteElementA(u"narrow", AnyTextA(dice, 3), yes); },
        [](Dice& dice, bool yes, C_XmlString& xml) { xml.WriteElementU(u"wide", AnyTextU(dice, 3), yes); },
        [](Dice& dice, bool yes, C_XmlString& xml) { xml.WriteElementInt(u"number", -dice.UpTo(99), yes); },
        [](Dice& dice, bool, C_XmlString& xml) { xml.WriteNumberElement(dice.NextSeed()); },
        [](Dice& dice, bool, C_XmlString& xml) { xml.WriteMultiString(AnyText(dice, 4)); },
        [](Dice& dice, bool, C_XmlString& xml) { xml.Write(u"<abc>", dice.Between(-1, 5)); },
    };
    // Braces keep the two draws in order here as well.
    C_XmlString xml{dice.OneIn(2) ? 100 : 0, dice.OneIn(2)};
    // The calls are chosen independently, so an end tag can come without its start tag; the story
    // records the text as written, not a well-formed document.
    for (int i = 0; i < 5; ++i) {
        const bool yes = dice.OneIn(2);
        dice.Pick(kWrites)(dice, yes, xml);
    }
    // The same text is escaped once as an attribute and once as content, so the two sets of rules
    // can be compared.
    C_StringU attribute = AnyTextU(dice, 4), text = attribute;
    EscapeXmlAttribute(attribute);
    EscapeXmlText(text);
    return ShownAll(xml.GetString(), attribute, text);
}

// Each row names a function that makes its story from the dice it is given. A function that
// changes a global setting, as the one for rounding does, has to put it back itself.
constexpr S_RandomRow kRows[] = {
    {"narrow texts are changed", Edit<C_StringA>},
    {"wide texts are changed", Edit<C_StringU>},
    {"narrow texts are converted", ConvertNarrow},
    {"wide texts are converted", ConvertWide},
    {"texts are compared", CompareKinds},
    {"texts of both kinds are joined", JoinMultiStrings},
    {"texts are split", SplitTexts},
    {"arguments", ReadArguments},
    {"numbers", ReadNumbers},
    {"written numbers", ReadWrittenNumbers},
    {"rounded numbers", RoundNumbers},
    {"font descriptions", ReadFonts},
    {"server texts", ReadServerTexts},
    {"names of keys", NameKeys},
    {"bytes as texts", EncodeBytes},
    {"documents", LookAtDocuments},
    {"documents without content", LookForContent},
    {"written XML", WriteXml},
};

TEST(RandomTexts, AllCharactersAreMappedAsBefore)
{
    std::string maps;
    // 256 pages of 256 characters cover all 65536 values of a char16_t; page 4 and index 0x16 give
    // 0x0416.
    for (int page = 0; page < 256; ++page) {
        std::u16string mapped;
        for (int i = 0; i < 256; ++i) {
            const auto character = static_cast<char16_t>(256 * page + i);
            mapped += {ToUpperW(character), ToLowerW(character), ToUpperChar(character)};
            // The narrow functions take a single byte, so they are asked on the first page only.
            // That page contributes five values for each character, the others three.
            if (page == 0)
                mapped += {ToUpperA(static_cast<uint8_t>(i)), ToLowerA(static_cast<uint8_t>(i))};
        }
        // The size is doubled because the digest counts bytes and each character has two. With one
        // line for each page, a difference points to the 256 characters it comes from.
        maps += DigestOf(mapped.data(), 2 * mapped.size()) + '\n';
    }
    ExpectOutcome("base/outcomes.txt", "characters are mapped", maps);
}

TEST(RandomTexts, ComeOutAsBefore)
{
    ExpectRows("base/outcomes.txt", kRows);
}

} // namespace
} // namespace client::random_texts
