/*
 * Finds the keywords that form one block with the keyword at a place in a script. FindKeywordBlock
 * reads the word at the place, lets FindOpening walk backwards to the word that opens the block,
 * and then reads forwards from there until the block closes. All of this rests on one table of
 * block kinds and on C_KeywordReader, which yields keywords in either direction. Backwards the
 * caller's predicate decides what is code. Forwards the reader passes over comments and texts
 * itself, so that walk has to begin at a place known to be code.
 */
#include "syntax/block_keywords.h"

#include <algorithm>
#include <array>
#include <optional>
#include <span>
#include <string>

namespace client {

namespace {

using Words = std::span<const std::string_view>;

constexpr std::string_view kIfParts[] = {"then", "else"}, kForParts[] = {"to", "do", "continue", "break"},
                           kForEachParts[] = {"do", "withkey", "in", "continue", "break"}, kCaseParts[] = {"is", "do"},
                           kWhileParts[] = {"do", "continue", "break"}, kRepeatParts[] = {"continue", "break"};
constexpr std::string_view kThen[] = {"then"}, kToDo[] = {"to", "do"}, kInDo[] = {"in", "do"}, kDo[] = {"do"};
constexpr std::string_view kOnceInIf[] = {"then", "else"}, kOnceInFor[] = {"to"};

struct S_Kind
{
    std::string_view opening;
    std::string_view closing;
    // Words that the block may have between its ends. `needed` and `once` only decide whether it
    // is complete, so a word in them has to be here as well to be collected.
    Words parts;
    Words needed;
    Words once; // words of which a second one is a mistake
};
// The words must be in lower case and begin with a letter, because IsKeyword uses that letter as
// an index, and Read refuses words of more than 8 letters. FOR and FOREACH share ENDFOR, so a
// closing word alone does not tell the kind.
constexpr S_Kind kKinds[] = {
    {"if", "endif", kIfParts, kThen, kOnceInIf},     {"for", "endfor", kForParts, kToDo, kOnceInFor},
    {"foreach", "endfor", kForEachParts, kInDo, {}}, {"while", "endwhile", kWhileParts, kDo, {}},
    {"repeat", "until", kRepeatParts, {}, {}},       {"case", "endcase", kCaseParts, {}, {}},
};

struct S_Keyword
{
    std::string text; // in lower case; it is short enough to need no memory of its own
    S_KeywordBlock::S_Word place;
};

bool IsIn(Words words, std::string_view word)
{
    return std::ranges::find(words, word) != words.end();
}

// Words that are joined by dots are one word, and a colon begins the name of a type.
constexpr bool IsEdge(char c)
{
    const bool isLetter = (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z');
    return !isLetter && !(c >= '0' && c <= '9') && c != '_' && c != '.' && c != ':';
}

// Most words of a script are no keywords, so their first letter decides at once.
bool IsKeyword(std::string_view word) // `word` is in lower case
{
    using Letters = std::array<std::vector<std::string_view>, 26>;
    static const Letters kByLetter = [] {
        Letters letters;
        const auto Add = [&letters](std::string_view keyword) {
            // Several kinds share words such as DO and BREAK, so a word that is there already is
            // left out.
            std::vector<std::string_view>& same = letters[static_cast<size_t>(keyword[0] - 'a')];
            if (!IsIn(same, keyword))
                same.push_back(keyword);
        };
        for (const S_Kind& kind : kKinds) {
            Add(kind.opening);
            Add(kind.closing);
            std::ranges::for_each(kind.parts, Add);
        }
        return letters;
    }();
    // An empty word gives -1 and a character before 'a' a negative number. Both become huge as
    // size_t, so the one comparison with 26 refuses them together with characters behind 'z'.
    const auto letter = static_cast<size_t>(word.empty() ? -1 : word[0] - 'a');
    return letter < kByLetter.size() && IsIn(kByLetter[letter], word);
}

std::string ToLower(std::string_view text)
{
    std::string word(text);
    std::ranges::transform(word, word.begin(), [](char l) { return l >= 'A' && l <= 'Z' ? l + 32 : l; });
    return word;
}

class C_KeywordReader
{
public:
    C_KeywordReader(std::string_view script, const IsCodeAt& isCode)
        : mScript(script)
        , mIsCode(isCode)
    {
    }

    // Returns the keyword in which a place is, or behind which it stands.
    std::optional<S_Keyword> At(size_t place) const
    {
        // A place right behind a word still counts: in "if x" the place 2 has 'f' before it, so
        // the walk goes back to 0 and reads "if".
        size_t begin = std::min(place, mScript.size());
        while (begin > 0 && !IsEdge(mScript[begin - 1]))
            --begin;
        const auto keyword = Read(begin, EndOfWord(begin));
        return keyword && mIsCode(begin) ? keyword : std::nullopt;
    }

    // Returns the nearest keyword that ends at or before a place. Each round skips edges and then
    // one word; if only edges are left, the word is empty and Read refuses it.
    std::optional<S_Keyword> Before(size_t place) const
    {
        while (place > 0) {
            size_t end = place;
            while (end > 0 && IsEdge(mScript[end - 1]))
                --end;
            place = end;
            while (place > 0 && !IsEdge(mScript[place - 1]))
                --place;
            const auto keyword = Read(place, end);
            if (keyword && mIsCode(place))
                return keyword;
        }
        return std::nullopt;
    }

    // Returns the next keyword. `place` must be outside of comments and texts, which are passed over.
    std::optional<S_Keyword> After(size_t place) const
    {
        while (place < mScript.size()) {
            const char c = mScript[place];
            if (c == '#') {
                // Without a further line break the comment goes to the end of the script, where
                // the loop stops.
                place = std::min(mScript.find('\n', place), mScript.size());
            } else if (c == '"' || c == '\'') {
                // Without a closing quote the minimum is the last character, so the place becomes
                // the script's end.
                place = std::min(mScript.find(c, place + 1), mScript.size() - 1) + 1;
            } else if (IsEdge(c)) {
                ++place;
            } else {
                const size_t end = EndOfWord(place);
                if (auto keyword = Read(place, end))
                    return keyword;
                place = end;
            }
        }
        return std::nullopt;
    }

private:
    size_t EndOfWord(size_t place) const
    {
        while (place < mScript.size() && !IsEdge(mScript[place]))
            ++place;
        return place;
    }
    std::optional<S_Keyword> Read(size_t begin, size_t end) const
    {
        constexpr size_t kLongest = 8;
        if (end <= begin || end - begin > kLongest)
            return std::nullopt;
        std::string word = ToLower(mScript.substr(begin, end - begin));
        if (!IsKeyword(word))
            return std::nullopt;
        return S_Keyword{std::move(word), {begin, end}};
    }

    // The script and the predicate are only referred to, so both must outlive the reader.
    std::string_view mScript;
    const IsCodeAt& mIsCode;
};

struct S_Opening
{
    const S_Kind* kind;
    S_KeywordBlock::S_Word place;
};

// Finds the opening word of the block around a keyword.
std::optional<S_Opening> FindOpening(const C_KeywordReader& reader, const S_Keyword& keyword)
{
    const std::string& word = keyword.text;
    const auto IsMember = [&word](const S_Kind& kind) { return word == kind.closing || IsIn(kind.parts, word); };
    const auto opened = std::ranges::find(kKinds, word, &S_Kind::opening);
    if (opened != std::end(kKinds))
        return S_Opening{&*opened, keyword.place};
    // Closing words met on the way back whose opening has not been passed yet. ENDFOR counts for
    // FOR and FOREACH alike, and the next opening of either takes one off both. Going back from
    // the ELSE in IF THEN FOR ENDFOR ELSE, ENDFOR makes both counts 1, FOR makes them 0 and is
    // skipped, and IF is returned.
    size_t depths[std::size(kKinds)] = {};
    for (auto former = reader.Before(keyword.place.begin); former; former = reader.Before(former->place.begin)) {
        for (size_t kind = 0; kind < std::size(kKinds); ++kind) {
            if (former->text == kKinds[kind].closing)
                ++depths[kind];
        }
        const auto kind = std::ranges::find(kKinds, former->text, &S_Kind::opening);
        if (kind == std::end(kKinds))
            continue;
        bool isClosed = false;
        for (size_t other = 0; other < std::size(kKinds); ++other) {
            if (kKinds[other].closing == kind->closing && depths[other] > 0) {
                --depths[other];
                isClosed = true;
            }
        }
        // An open block that cannot have the word is passed by, so an ELSE behind an unfinished
        // WHILE still finds its IF.
        if (!isClosed && IsMember(*kind))
            return S_Opening{&*kind, former->place};
    }
    return std::nullopt;
}

} // namespace

bool IsBlockKeyword(std::string_view word)
{
    return IsKeyword(ToLower(word));
}

S_KeywordBlock FindKeywordBlock(std::string_view script, size_t place, const IsCodeAt& isCode)
{
    const C_KeywordReader reader(script, isCode);
    const auto found = reader.At(place);
    if (!found)
        return {};
    const auto opening = FindOpening(reader, *found);
    if (!opening)
        return {false, {found->place}};

    const S_Kind& kind = *opening->kind;
    S_KeywordBlock block{false, {opening->place}};
    std::vector<std::string> seen;
    const auto IsSeen = [&seen](std::string_view word) { return std::ranges::find(seen, word) != seen.end(); };
    bool isWrong = false;
    std::vector<const S_Kind*> inside; // the blocks inside this one that have not ended yet
    for (auto keyword = reader.After(opening->place.end); keyword; keyword = reader.After(keyword->place.end)) {
        const std::string& word = keyword->text;
        const auto opened = std::ranges::find(kKinds, word, &S_Kind::opening);
        if (opened != std::end(kKinds)) {
            inside.push_back(&*opened);
            continue;
        }
        // A word belongs to the innermost block that can have it.
        const auto CanHave = [&word](const S_Kind* owner) {
            return word == owner->closing || IsIn(owner->parts, word);
        };
        const auto inner = std::find_if(inside.rbegin(), inside.rend(), CanHave);
        if (inner != inside.rend()) {
            // The closing word also removes unfinished blocks further inside: with a FOR and then
            // an IF open, ENDFOR drops both. base() points one behind the found block, hence
            // std::prev.
            if (word == (*inner)->closing)
                inside.erase(std::prev(inner.base()), inside.end());
            continue;
        }
        if (!CanHave(&kind))
            continue;
        block.words.push_back(keyword->place);
        if (word == kind.closing) {
            // An IF needs its THEN but no ELSE. If the script ends before the closing word, this
            // line is not reached and the block stays incomplete.
            block.isComplete = !isWrong && std::ranges::all_of(kind.needed, IsSeen);
            break;
        }
        // This has to come before the word joins `seen`, or the first THEN would already count as
        // a second one.
        isWrong = isWrong || (IsSeen(word) && IsIn(kind.once, word));
        seen.push_back(word);
    }
    return block;
}

} // namespace client
