#include "syntax/block_keywords.h"

#include <algorithm>
#include <optional>
#include <span>
#include <string>

namespace client {

namespace {

using Words = std::span<const std::string_view>;

constexpr std::string_view kIf[] = {"if"}, kCase[] = {"case"}, kWhile[] = {"while"}, kRepeat[] = {"repeat"},
                           kBothFors[] = {"for", "foreach"}; // they end alike
constexpr std::string_view kIfParts[] = {"then", "else"}, kForParts[] = {"to", "do", "continue", "break"},
                           kForEachParts[] = {"do", "withkey", "in", "continue", "break"}, kCaseParts[] = {"is", "do"},
                           kWhileParts[] = {"do", "continue", "break"}, kRepeatParts[] = {"continue", "break"};
constexpr std::string_view kThen[] = {"then"}, kToDo[] = {"to", "do"}, kInDo[] = {"in", "do"}, kDo[] = {"do"};
constexpr std::string_view kOnceInIf[] = {"then", "else"}, kOnceInFor[] = {"to"};

struct S_Kind
{
    std::string_view opening;
    std::string_view closing;
    Words openings; // that the closing word may end
    Words parts;
    Words needed;
    Words once; // a second one is a mistake
};
constexpr S_Kind kKinds[] = {
    {"if", "endif", kIf, kIfParts, kThen, kOnceInIf},
    {"for", "endfor", kBothFors, kForParts, kToDo, kOnceInFor},
    {"foreach", "endfor", kBothFors, kForEachParts, kInDo, {}},
    {"while", "endwhile", kWhile, kWhileParts, kDo, {}},
    {"repeat", "until", kRepeat, kRepeatParts, {}, {}},
    {"case", "endcase", kCase, kCaseParts, {}, {}},
};

struct S_Keyword
{
    std::string text; // in lower case
    S_KeywordBlock::S_Word place;
};

bool IsIn(Words words, std::string_view word)
{
    return std::ranges::find(words, word) != words.end();
}

bool IsKeyword(std::string_view word)
{
    return std::ranges::any_of(kKinds, [word](const S_Kind& kind) {
        return word == kind.opening || word == kind.closing || IsIn(kind.parts, word);
    });
}

constexpr bool IsEdge(char c)
{
    return static_cast<unsigned char>(c) < 33 || (c & 0x80) || c == ';';
}

std::string ToLower(std::string_view text)
{
    std::string word(text);
    std::ranges::transform(word, word.begin(), [](char l) { return l >= 'A' && l <= 'Z' ? l + 32 : l; });
    return word;
}

// Most places are on none; then nobody has to read the script.
bool IsOnKeyword(std::string_view script, size_t place)
{
    size_t begin = std::min(place, script.size());
    size_t end = begin;
    while (begin > 0 && !IsEdge(script[begin - 1]))
        --begin;
    while (end < script.size() && !IsEdge(script[end]))
        ++end;
    return IsKeyword(ToLower(script.substr(begin, end - begin)));
}

// Without those in comments and texts.
std::vector<S_Keyword> ReadKeywords(std::string_view script)
{
    std::vector<S_Keyword> keywords;
    for (size_t place = 0; place < script.size();) {
        const char c = script[place];
        if (c == '#') {
            place = std::min(script.find('\n', place), script.size());
        } else if (c == '"' || c == '\'') {
            place = std::min(script.find(c, place + 1), script.size() - 1) + 1;
        } else if (IsEdge(c)) {
            ++place;
        } else {
            const size_t begin = place;
            while (place < script.size() && !IsEdge(script[place]) && script[place] != '"' && script[place] != '\'')
                ++place;
            constexpr size_t kLongest = 8;
            if (place - begin > kLongest)
                continue;
            std::string word = ToLower(script.substr(begin, place - begin));
            if (IsKeyword(word))
                keywords.push_back({std::move(word), {begin, place}});
        }
    }
    return keywords;
}

// The opening word of the block around a keyword. Null: there is none.
const S_Kind* FindOpening(const std::vector<S_Keyword>& keywords, size_t& index)
{
    const std::string& word = keywords[index].text;
    const auto IsMember = [&word](const S_Kind& kind) { return word == kind.closing || IsIn(kind.parts, word); };
    const auto opened = std::ranges::find(kKinds, word, &S_Kind::opening);
    if (opened != std::end(kKinds))
        return &*opened;
    size_t depths[std::size(kKinds)] = {};
    while (index-- > 0) {
        const std::string& former = keywords[index].text;
        for (size_t kind = 0; kind < std::size(kKinds); ++kind) {
            if (former == kKinds[kind].closing)
                ++depths[kind];
        }
        const auto kind = std::ranges::find(kKinds, former, &S_Kind::opening);
        if (kind == std::end(kKinds))
            continue;
        bool isClosed = false;
        for (size_t other = 0; other < std::size(kKinds); ++other) {
            if (kKinds[other].closing == kind->closing && depths[other] > 0) {
                --depths[other];
                isClosed = true;
            }
        }
        if (!isClosed && IsMember(*kind))
            return &*kind;
    }
    return nullptr;
}

} // namespace

S_KeywordBlock FindKeywordBlock(std::string_view script, size_t place)
{
    if (!IsOnKeyword(script, place))
        return {};
    const std::vector<S_Keyword> keywords = ReadKeywords(script);
    const auto found = std::ranges::find_if(keywords, [place](const S_Keyword& keyword) {
        return keyword.place.begin <= place && place <= keyword.place.end;
    });
    if (found == keywords.end())
        return {};
    auto index = static_cast<size_t>(found - keywords.begin());
    const S_Kind* kind = FindOpening(keywords, index);
    if (!kind)
        return {false, {found->place}};

    S_KeywordBlock block{false, {keywords[index].place}};
    std::vector<std::string_view> seen;
    bool isWrong = false;
    int depth = 1;
    for (++index; index < keywords.size(); ++index) {
        const S_Keyword& keyword = keywords[index];
        if (IsIn(kind->openings, keyword.text)) {
            ++depth;
        } else if (keyword.text == kind->closing) {
            if (--depth > 0)
                continue;
            block.words.push_back(keyword.place);
            block.isComplete =
                !isWrong && std::ranges::all_of(kind->needed, [&](std::string_view word) { return IsIn(seen, word); });
            break;
        } else if (depth == 1 && IsIn(kind->parts, keyword.text)) {
            const bool isSecond = IsIn(seen, keyword.text);
            isWrong = isWrong || (isSecond && IsIn(kind->once, keyword.text));
            if (isSecond && keyword.text == "do")
                continue; // that of a loop inside
            seen.push_back(keyword.text);
            block.words.push_back(keyword.place);
        }
    }
    return block;
}

} // namespace client
