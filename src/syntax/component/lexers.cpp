// Colours and folds scripts and JavaScript. The component asks for the part of a text that is about to be shown.

#include "syntax/component/lexers.h"

#include "syntax/component/component_headers.h"

// clang-format off
#include <LexAccessor.h>
#include <DefaultLexer.h>
#include <LexerModule.h>
#include <WordList.h>
// clang-format on

#include <iterator>
#include <set>
#include <sstream>

// Turns a text into one style number per byte, then into one fold level per line. Lex cuts the
// text into tokens, lays the highlights over their styles and hands the result to the document.
// Fold reads those styles back to find the keywords, so the lines must have been through Lex
// first. Both continue from what the document keeps of the text above: Lex from its styles, Fold
// from the level and state of the line before. MakeLexer chooses by language number and takes XML
// and CSS from Lexilla.
extern Lexilla::LexerModule lmXML;
extern Lexilla::LexerModule lmCss;

namespace client {

namespace {

using Scintilla::IDocument;

// Numbers 14 to 18 and 21 are taken by kOccurrences. A new style needs a number that is free in
// both places, or ToPlainStyle would turn it into another style.
enum Style : char {
    kDefault = 0,
    kComment = 1,
    kKeyword = 2,
    kString = 3,
    kCharacter = 4,
    kOperator = 5,
    kNumber = 6,
    kIdentifierMark = 9,
    kHiddenMark = 10,
    kTextElement = 11,
    kWholeBlock = 12,
    kBrokenBlock = 13,
    kTextElementInComment = 19,
    kTypeCast = 20,
};

// A style, and that of the same word where it is highlighted as an occurrence.
constexpr std::pair<char, char> kOccurrences[] = {
    {kDefault, 14}, {kString, 15}, {kComment, 16}, {kKeyword, 17}, {kCharacter, 18}, {kTypeCast, 21},
};

constexpr bool IsDigit(char c)
{
    return c >= '0' && c <= '9';
}
constexpr char Lower(char c)
{
    return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c;
}
// Only ASCII letters count, so a byte of any other UTF-8 character ends a word.
constexpr bool IsWordCharacter(char c)
{
    return IsDigit(c) || (Lower(c) >= 'a' && Lower(c) <= 'z') || c == '_';
}
// Words that are joined by dots are one word.
constexpr bool CanBelongToWord(char c)
{
    return IsWordCharacter(c) || c == '.';
}
constexpr bool IsHexDigit(char c)
{
    return IsDigit(c) || (Lower(c) >= 'a' && Lower(c) <= 'f');
}
constexpr bool IsBlank(char c)
{
    // Where char is signed, bytes above 127 are negative. Without the cast, parts of UTF-8
    // characters would count as blanks.
    return static_cast<unsigned char>(c) <= 32;
}

struct S_ScriptLanguage
{
    const char* name;
    int number;
    int keywordSet; // the set with the operators has the next number
    bool isScript;  // "#" begins a comment; false: "//" and "/*" do
};

class C_ScriptLexer final : public Lexilla::DefaultLexer
{
public:
    // Both references are kept, not copied. The highlights must outlive the lexer, and a change to
    // them shows the next time Lex runs.
    C_ScriptLexer(const S_ScriptLanguage& language, const S_Highlights& highlights)
        : DefaultLexer(language.name, language.number)
        , mLanguage(language)
        , mHighlights(highlights)
    {
    }

    // Scintilla takes the result as the place from which the text needs new styles; -1 means that
    // nothing changed. For language 5, set 5 holds the keywords and set 6 the operators. TakeToken
    // looks words up in small letters, so both lists must use them.
    Sci_Position SCI_METHOD WordListSet(int set, const char* words) override
    {
        if (set == mLanguage.keywordSet)
            return mKeywords.Set(words) ? 0 : -1;
        // The component's own lists take "^" for the beginning of any word.
        std::istringstream list(words);
        std::set<std::string> operators(std::istream_iterator<std::string>(list), {});
        if (set != mLanguage.keywordSet + 1 || operators == mOperators)
            return -1;
        mOperators = std::move(operators);
        return 0;
    }
    Sci_Position SCI_METHOD PropertySet(const char* key, const char* value) override
    {
        const std::string_view name(key);
        bool* property = name == "fold"           ? &mFolds
                         : name == "fold.compact" ? &mFoldsBlankLines
                         : name == "operators"    ? &mColoursOperators
                                                  : nullptr;
        // Only the first character counts. Null or anything that does not begin with "1" switches
        // the property off.
        const bool isOn = value && *value == '1';
        if (!property || *property == isOn)
            return -1;
        *property = isOn;
        return 0;
    }
    const char* SCI_METHOD PropertyGet(const char*) override { return ""; }

    void SCI_METHOD Lex(Sci_PositionU start, Sci_Position length, int, IDocument* document) override
    {
        // Strings may cross lines, so the work begins where the last run of one style began.
        auto from = static_cast<Sci_Position>(start);
        const Sci_Position end = from + length;
        if (from > 0) {
            // Plain styles are compared because a highlighted word inside a string has a number of
            // its own and would stop the walk halfway. The rest of the string would then be read
            // as code, and its closing quote as an opening one.
            const char style = ToPlainStyle(document->StyleAt(from - 1));
            while (from > 0 && style != kDefault && ToPlainStyle(document->StyleAt(from - 1)) == style)
                --from;
        }
        const char* all = document->BufferPointer();
        mText = {all, static_cast<size_t>(document->Length())};
        document->StartStyling(from);
        std::string styles;
        size_t place = static_cast<size_t>(from);
        // After each turn `styles` has one entry for every byte between `from` and `place`.
        // TakeToken may have added some of them, and resize fills the rest. The last token may
        // reach beyond `end` and is still styled as a whole.
        while (place < static_cast<size_t>(end)) {
            const char style = TakeToken(place, styles);
            styles.resize(place - static_cast<size_t>(from), style);
        }
        HighlightStyles(mHighlights, from, styles);
        document->SetStyles(static_cast<Sci_Position>(styles.size()), styles.data());
    }

    void SCI_METHOD Fold(Sci_PositionU start, Sci_Position length, int, IDocument* document) override;

private:
    char At(size_t place) const { return place < mText.size() ? mText[place] : ' '; }
    // `place` must not lie beyond the end of the text, or substr throws. The end itself is allowed
    // and matches no mark.
    bool Is(size_t place, std::string_view wanted) const { return mText.substr(place, wanted.size()) == wanted; }
    size_t EndOf(std::string_view mark, size_t from) const // returns the place behind the mark
    {
        const size_t found = mText.find(mark, from);
        // A string or comment that is never closed runs to the end of the text.
        return found == std::string_view::npos ? mText.size() : found + mark.size();
    }

    // Moves behind the next token and returns its style. The styles of parts that differ are added to `styles` already.
    char TakeToken(size_t& place, std::string& styles)
    {
        // Each way out must move `place` by at least one byte, or the loop in Lex would not end.
        // The order of the tests matters, since the first that fits wins.
        const char first = At(place);
        const char former = place > 0 ? mText[place - 1] : ' ';
        if (IsBlank(first))
            return ++place, kDefault;
        if (mLanguage.isScript && first == '#')
            return TakeComment(place, styles);
        if (!mLanguage.isScript && Is(place, "//")) {
            place = std::min(mText.find('\n', place), mText.size());
            return kComment;
        }
        if (!mLanguage.isScript && Is(place, "/*")) {
            place = EndOf("*/", place + 2);
            return kComment;
        }
        if (first == '"' || first == '\'') {
            place = EndOf({&first, 1}, place + 1);
            return first == '"' ? kString : kCharacter;
        }
        // ":=" is left to the operators below.
        if (first == ':' && At(place + 1) != '=') {
            place = EndOfTypeCast(place);
            return kTypeCast;
        }
        const bool coloursOperators = mColoursOperators || !mLanguage.isScript;
        if (const size_t end = coloursOperators ? EndOfSigns(place) : place; end > place) {
            place = end;
            return kOperator;
        }
        // Words are looked up only where they begin. In "12if" the number ends before the "i", but
        // the digit in front keeps "if" from becoming a keyword.
        if (!IsWordCharacter(former)) {
            size_t end = place;
            std::string word;
            while (end < mText.size() && word.size() < kLongestWord && CanBelongToWord(mText[end]))
                word += Lower(mText[end++]);
            // A word in both lists is an operator while operators are coloured, otherwise a
            // keyword.
            if (coloursOperators && mOperators.contains(word)) {
                place = end;
                return kOperator;
            }
            if (!word.empty() && mKeywords.InList(word.c_str())) {
                place = end;
                return kKeyword;
            }
        }
        if (const size_t end = EndOfIdentifierMark(place); end > place)
            return TakeMark(place, end, kTextElement, styles);
        if (IsDigit(first) && !IsWordCharacter(former)) {
            place = EndOfNumber(place);
            return kNumber;
        }
        if (!IsWordCharacter(first))
            return ++place, kDefault;
        while (place < mText.size() && IsWordCharacter(mText[place]))
            ++place;
        return kDefault;
    }

    size_t EndOfTypeCast(size_t place) const
    {
        // A quote opens a name only directly behind a colon, and blanks inside it belong to the
        // cast. So :a:"b c" is taken whole, and the first blank after the closing quote ends it.
        char quote = 0;
        size_t end = place + 1;
        for (; end < mText.size(); ++end) {
            const char c = mText[end];
            if (quote) {
                if (c == quote)
                    quote = 0;
            } else if ((c == '"' || c == '\'') && mText[end - 1] == ':') {
                quote = c;
            } else if (!IsWordCharacter(c) && c != ':') {
                break;
            }
        }
        return end;
    }

    // Operators often stand without blanks between them, as in "a:=-b", so the longest one counts.
    size_t EndOfSigns(size_t place) const
    {
        // All operators are tried, as a shorter one may match first: with "<" and "<=" in the
        // list, "<=5" gives a length of 2. Those that begin with a letter are left to the word
        // lookup in TakeToken, so that "of" is not found in "office".
        size_t end = place;
        for (const std::string& signs : mOperators) {
            if (!IsWordCharacter(signs[0]) && Is(place, signs))
                end = std::max(end, place + signs.size());
        }
        return end;
    }

    // Identifiers of the server stand in a text as a paragraph sign and 32 digits.
    size_t EndOfIdentifierMark(size_t place) const
    {
        // The sign takes two bytes, so a mark is 34 bytes long. Returning `place` itself means
        // that there is none.
        constexpr size_t kDigits = 32;
        if (!Is(place, kMark) || place + 2 + kDigits > mText.size())
            return place;
        return std::ranges::all_of(mText.substr(place + 2, kDigits), IsHexDigit) ? place + 2 + kDigits : place;
    }

    // An identifier's name may follow between two degree signs, and is shown in its place.
    char TakeMark(size_t& place, size_t end, char nameStyle, std::string& styles) const
    {
        constexpr std::string_view kSign = "\xC2\xB0";
        const size_t close = Is(end, kSign) ? mText.find(kSign, end + kSign.size()) : std::string_view::npos;
        // The name must close in its own line. Without a further line break, find returns npos,
        // the largest value, and the second test is false.
        if (close == std::string_view::npos || close > mText.find('\n', end)) {
            place = end;
            return kIdentifierMark;
        }
        // `styles` must reach exactly to `place` here. With a name of three ASCII letters, 34
        // hidden entries are added, and the caller fills the other 7 bytes, the name and its two
        // signs, with the returned style.
        styles.append(end - place, kHiddenMark);
        place = close + kSign.size();
        return nameStyle;
    }

    // Names of identifiers are shown in comments, too.
    char TakeComment(size_t& place, std::string& styles) const
    {
        const size_t end = std::min(mText.find('\n', place), mText.size());
        const size_t first = place - styles.size(); // the place of the first style in `styles`
        for (size_t mark = mText.find(kMark, place); mark < end; mark = mText.find(kMark, mark + 1)) {
            size_t next = mark;
            // TakeMark writes into a string of its own because `styles` is not yet filled up to
            // the mark. A mark without a name keeps the style of the comment.
            std::string marked;
            const size_t close = EndOfIdentifierMark(mark);
            if (close == mark || TakeMark(next, close, kTextElementInComment, marked) != kTextElementInComment)
                continue;
            styles.resize(mark - first, kComment);
            styles += marked;
            styles.resize(next - first, kTextElementInComment);
            // The loop adds 1, so the search goes on right behind the name.
            mark = next - 1;
        }
        place = end;
        return kComment;
    }

    size_t EndOfNumber(size_t place) const
    {
        // A comma, dot or "e" belongs to the number only if a digit follows. "1.5e3" is one
        // number, but the dot in "7." is left for the next token.
        size_t end = place;
        while (end < mText.size() &&
               (IsDigit(mText[end]) ||
                ((mText[end] == ',' || mText[end] == '.' || mText[end] == 'e') && IsDigit(At(end + 1)))))
            ++end;
        return end;
    }

    static constexpr std::string_view kMark = "\xC2\xA7";
    // Words of the languages are shorter, but a line without blanks may be endless.
    static constexpr size_t kLongestWord = 100;

    const S_ScriptLanguage& mLanguage;
    const S_Highlights& mHighlights;
    Lexilla::WordList mKeywords;
    std::set<std::string> mOperators; // signs, and words such as "of"
    std::string_view mText;           // only set while it is being coloured
    bool mFolds = false;
    bool mFoldsBlankLines = false;
    bool mColoursOperators = false;
};

namespace {

// Calls `take` with each keyword of a line, in small letters. Returns true if the line is blank.
bool ForEachKeyword(IDocument& document, std::string_view text, Sci_Position line, const auto& take)
{
    bool isBlank = true;
    const auto begin = static_cast<size_t>(document.LineStart(line));
    const auto end =
        std::min(static_cast<size_t>(std::max<Sci_Position>(document.LineStart(line + 1), 0)), text.size());
    for (size_t place = begin; place < end;) {
        isBlank = isBlank && IsBlank(text[place]);
        // A dot counts as part of the word, so the "if" in "a.if" opens no block, whatever its
        // style.
        const bool begins = place == 0 || !CanBelongToWord(text[place - 1]);
        // The style of the first byte decides. Words in comments and strings are passed over,
        // while highlighted keywords still count.
        if (!begins || ToPlainStyle(document.StyleAt(static_cast<Sci_Position>(place))) != kKeyword) {
            ++place;
            continue;
        }
        std::string word;
        while (place < text.size() && CanBelongToWord(text[place]))
            word += Lower(text[place++]);
        take(word);
    }
    return isBlank;
}

// How deep a line of a script is in its blocks.
struct S_FoldLevels
{
    int own = 0;
    int next = 0; // of the line below
    // A CASE holds parts that begin with IS. There is a bit for each open CASE that says whether such a part has begun:
    // the last bit is the innermost CASE, and a 1 stands before them all. Each line keeps this for the lines below.
    static constexpr int kNoCase = 1, kDeepest = 1 << 29;
    int cases = kNoCase;

    void Take(std::string_view word);
};

// An example from level 5 with no CASE open: "case" makes next 6 and cases binary 10, and the
// first "is" makes them 7 and 11. An "is" in a later line puts own at 6 and leaves next at 7.
// "endcase" brings own and next to 5 and cases to 1.
void S_FoldLevels::Take(std::string_view word)
{
    const auto Is = [&word](std::initializer_list<std::string_view> words) {
        return std::ranges::find(words, word) != words.end();
    };
    if (Is({"if", "for", "foreach", "while", "try", "repeat"})) {
        ++next;
    } else if (word == "case") {
        ++next;
        // Shifts by one, or by nothing once 29 CASEs are open, so that the number cannot overflow.
        cases <<= cases < kDeepest;
    } else if (word == "is" && cases > kNoCase) {
        if (cases & 1)
            own = std::min(own, next - 1); // unless the block begins in this line
        else
            ++next;
        cases |= 1;
    } else if (Is({"else", "catch"})) {
        // next stays as it is, so this line ends the part above and is the header of the part
        // below.
        own = std::min(own, next - 1);
    } else if (Is({"endif", "endfor", "endwhile", "endtry", "until"})) {
        // The closing line gets the level of the opening one and stays visible when the block is
        // folded. An "if" and "endif" in one line cancel out.
        own = std::min(own, --next);
    } else if (word == "endcase") {
        // A part begun with IS is a level of its own, so two levels end together. A CASE without
        // such a part ends only one.
        next -= cases > kNoCase && cases & 1 ? 2 : 1;
        own = std::min(own, next);
        cases = std::max(cases >> 1, kNoCase);
    }
}

} // namespace

void C_ScriptLexer::Fold(Sci_PositionU start, Sci_Position length, int, IDocument* document)
{
    if (!mFolds || !mLanguage.isScript)
        return;
    constexpr int kBase = 0x400;
    constexpr int kBlankLine = 0x1000;
    constexpr int kHeader = 0x2000;
    const std::string_view text(document->BufferPointer(), static_cast<size_t>(document->Length()));
    const Sci_Position last = document->LineFromPosition(static_cast<Sci_Position>(start) + length);
    Sci_Position line = document->LineFromPosition(static_cast<Sci_Position>(start));
    // Only the first byte of the line is looked at, so an indented comment does not count.
    const auto IsCommentLine = [&](Sci_Position number) {
        const Sci_Position begin = document->LineStart(number);
        return begin >= 0 && begin < document->Length() && ToPlainStyle(document->StyleAt(begin)) == kComment;
    };
    S_FoldLevels levels;
    // The upper 16 bits of a level hold next, as packed below. This lets the work begin at any
    // line if the one above is done.
    levels.next = line > 0 ? document->GetLevel(line - 1) >> 16 : kBase;
    // A state that was never set is 0 and lacks the leading 1, so it is raised to kNoCase.
    if (line > 0)
        levels.cases = std::max(document->GetLineState(line - 1), S_FoldLevels::kNoCase);
    for (; line <= last; ++line) {
        levels.own = levels.next;
        const bool isBlank = ForEachKeyword(*document, text, line, [&](std::string_view word) { levels.Take(word); });
        if (IsCommentLine(line)) {
            // Three comment lines from level 5 get the levels 5, 6 and 6, and the line below is at
            // 5 again. A single one is first and last at once and changes nothing.
            const bool isFirst = line == 0 || !IsCommentLine(line - 1);
            const bool isLast = !IsCommentLine(line + 1);
            levels.next += (isFirst && !isLast) - (isLast && !isFirst);
        }
        // Surplus closing words must not sink below the base.
        levels.next = std::max(levels.next, kBase);
        levels.own = std::max(levels.own, kBase);
        // An "if" at the outermost level has own 0x400 and next 0x401, which gives 0x04010400, and
        // 0x04012400 with the header bit.
        int level = levels.own | levels.next << 16;
        if (levels.next > levels.own)
            level |= kHeader;
        if (isBlank && mFoldsBlankLines)
            level |= kBlankLine;
        if (level != document->GetLevel(line))
            document->SetLevel(line, level);
        document->SetLineState(line, levels.cases);
    }
}

constexpr S_ScriptLanguage kScript = {"script", 5, 5, true};
constexpr S_ScriptLanguage kJavaScript = {"javascript", 7, 7, false};

} // namespace

// Must undo whatever HighlightStyles can write, or Lex and Fold would misread highlighted text.
// Styles without a highlighted form come back unchanged.
char ToPlainStyle(char style)
{
    if (style == kWholeBlock || style == kBrokenBlock)
        return kKeyword;
    const auto found = std::ranges::find(kOccurrences, style, &std::pair<char, char>::second);
    return found == std::end(kOccurrences) ? style : found->first;
}

void HighlightStyles(const S_Highlights& highlights, intptr_t from, std::string& styles)
{
    const auto to = from + static_cast<intptr_t>(styles.size());
    const auto Change = [&](const std::vector<S_EditorRange>& ranges, auto change) {
        // Finds the first range that ends behind `from`, which needs the ranges sorted by their
        // ends. With `from` 10 and five styles, a range from 12 to 14 changes entries 2 and 3.
        auto range = std::ranges::upper_bound(ranges, from, {}, &S_EditorRange::end);
        for (; range != ranges.end() && range->begin < to; ++range) {
            for (intptr_t place = std::max(range->begin, from); place < std::min(range->end, to); ++place)
                change(styles[static_cast<size_t>(place - from)]);
        }
    };
    // The block goes first: it looks for kKeyword, which the occurrences would already have
    // replaced. A keyword in both keeps the style of the block.
    Change(highlights.block, [&](char& style) {
        if (style == kKeyword)
            style = highlights.isBlockComplete ? kWholeBlock : kBrokenBlock;
    });
    Change(highlights.occurrences, [](char& style) {
        const auto found = std::ranges::find(kOccurrences, style, &std::pair<char, char>::first);
        if (found != std::end(kOccurrences))
            style = found->second;
    });
}

// The caller owns the lexer and ends it with Release. The highlights reach only languages 5 and 7,
// and an unknown number gives null.
Scintilla::ILexer5* MakeLexer(int language, const S_Highlights& highlights)
{
    switch (language) {
    case 3: return lmXML.Create();
    case 5: return new C_ScriptLexer(kScript, highlights);
    case 7: return new C_ScriptLexer(kJavaScript, highlights);
    case 9: return lmCss.Create();
    default: return nullptr;
    }
}

} // namespace client
