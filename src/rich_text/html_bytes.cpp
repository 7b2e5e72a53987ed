/*
 * Gives the pieces of a parsed page the exact bytes that the page has for them. The strings of the
 * pieces are joined in document order and split into tokens, and so is the page; the two rows of
 * tokens are then paired, and the place of a paired token tells where a piece's share of the page
 * begins. Tokens compare by tag name or plain letters, so attributes, blanks and entities may
 * differ. Nothing is written before every share has shown the same letters as its piece, so a poor
 * pairing leaves the pieces untouched.
 */
#include "rich_text/html_bytes.h"

#include "rich_text/html_styles.h"

#include <algorithm>
#include <functional>
#include <tuple>

namespace client {

namespace {

// A tag, comment or text. What differs between two ways of writing it doesn't count.
struct S_Token
{
    size_t begin = 0;
    bool isText = false;
    // Hash of the tag's name or of the text's letters. Only this is compared, since the places
    // differ between the two strings.
    size_t key = 0;

    bool operator==(const S_Token& other) const { return key == other.key; }
};

// Covers ASCII alone: the bytes of other letters must not count, because one side may write them
// as entities.
bool IsLetter(char letter)
{
    return (letter >= 'a' && letter <= 'z') || (letter >= 'A' && letter <= 'Z');
}

// Without blanks, entities, and letters that either may write as such.
std::string PlainLetters(std::string_view text)
{
    std::string letters;
    for (size_t place = 0; place < text.size(); ++place) {
        // An entity has its semicolon within 12 characters of the ampersand. In "a&nbsp;b" the
        // find gives 5, the loop's own step then passes the semicolon, and "ab" remains. An
        // ampersand without one is dropped like other signs.
        const size_t end = text[place] == '&' ? text.substr(place, 12).find(';') : std::string_view::npos;
        if (end != std::string_view::npos)
            place += end;
        else if (IsLetter(text[place]) || (text[place] >= '0' && text[place] <= '9'))
            letters += text[place];
    }
    return letters;
}

size_t FindTagEnd(std::string_view html, size_t place)
{
    char quote = '\0';
    for (; place < html.size(); ++place) {
        const char letter = html[place];
        // A quote opens only right behind an equals sign, so a stray apostrophe in a tag can't
        // hide its end. Inside quotes a ">" is part of the value.
        if (quote ? letter == quote : (letter == '"' || letter == '\'') && html[place - 1] == '=')
            quote = quote ? '\0' : letter;
        else if (!quote && letter == '>')
            return place + 1;
    }
    return html.size();
}

std::vector<S_Token> Split(std::string_view html)
{
    std::vector<S_Token> tokens;
    // The "t" in front keeps a text apart from tags and comments, whose keys begin with "<" or
    // "!".
    const auto Add = [&](size_t begin, bool isText, const std::string& key) {
        tokens.push_back({begin, isText, std::hash<std::string>()((isText ? "t" : "") + key)});
    };
    const auto EndOf = [&](std::string_view mark, size_t from) {
        const size_t found = html.find(mark, from);
        return found == std::string_view::npos ? html.size() : found + mark.size();
    };
    // A "<" before a blank or digit, as in "a < b", belongs to the text. So does one at the very
    // end, hence a tag has at least one more character to read.
    const auto BeginsTag = [&](size_t from) {
        const char next = from + 1 < html.size() ? html[from + 1] : '\0';
        return html[from] == '<' && (IsLetter(next) || next == '/' || next == '!' || next == '?');
    };
    size_t place = 0;
    while (place < html.size()) {
        if (!BeginsTag(place)) {
            size_t end = place + 1;
            while (end < html.size() && !BeginsTag(end))
                ++end;
            const std::string_view text = html.substr(place, end - place);
            // Text of blanks alone makes no token, as it may be present on one side only.
            if (!Trimmed(text).empty())
                Add(place, true, PlainLetters(text));
            place = end;
            continue;
        }
        const size_t begin = place;
        const char next = html[place + 1];
        if (next == '!' || next == '?') {
            place = html.substr(place).starts_with("<!--") ? EndOf("-->", place) : EndOf(">", place);
            Add(begin, false, "!" + Lower(PlainLetters(html.substr(begin, place - begin))));
            continue;
        }
        // The search starts behind the second character so that the slash of an end tag stays in
        // the name: "</P>" gives "</p", while "<BR/>" and "<br>" both give "<br".
        const size_t nameEnd = std::min(html.find_first_of(" \t\r\n/>", begin + 2), html.size());
        const std::string name = Lower(html.substr(begin, nameEnd - begin));
        Add(begin, false, name);
        place = FindTagEnd(html, nameEnd);
        if (name == "<script" || name == "<style") { // what is in them has no tags
            const size_t end = std::min(html.find("</", place), html.size());
            if (!Trimmed(html.substr(place, end - place)).empty())
                Add(place, true, PlainLetters(html.substr(place, end - place)));
            place = end;
        }
    }
    return tokens;
}

constexpr size_t kNone = static_cast<size_t>(-1);

// For each token of one the same one of the other. What only one of them has is passed over.
std::vector<size_t> Match(const std::vector<S_Token>& tokens, const std::vector<S_Token>& others)
{
    // Bounds the search after a difference, which would otherwise compare nearly everything with
    // everything on unlike pages.
    constexpr size_t kFarthest = 60;
    std::vector<size_t> matches(tokens.size(), kNone);
    const auto IsSame = [&](size_t own, size_t other, size_t count) {
        // Reaching the end of either row counts as agreement, so that the last tokens can still be
        // paired with fewer than `count` left.
        for (size_t next = 0; next < count && own + next < tokens.size() && other + next < others.size(); ++next) {
            if (!(tokens[own + next] == others[other + next]))
                return false;
        }
        return own < tokens.size() && other < others.size();
    };
    size_t own = 0, other = 0;
    while (own < tokens.size() && other < others.size()) {
        if (tokens[own] == others[other]) {
            matches[own++] = other++;
            continue;
        }
        const auto FindNext = [&] {
            for (size_t distance = 1; distance < kFarthest; ++distance) {
                const size_t sure = distance <= 2 ? 1 : 3; // most often the end of an element is missing
                // Tries every split of the distance between the rows, skipping own tokens first.
                // With "</p", "<p" here and just "<p" there, distance 1 skips the "</p", which
                // stays kNone, and pairs the two "<p".
                for (size_t skipped = distance + 1; skipped-- > 0;) {
                    if (IsSame(own + skipped, other + distance - skipped, sure))
                        return std::pair(own + skipped, other + distance - skipped);
                }
            }
            // No agreement nearby: both rows end here and the remaining tokens stay unpaired.
            return std::pair(tokens.size(), others.size());
        };
        std::tie(own, other) = FindNext();
    }
    return matches;
}

// A piece comes before its parts, which gives the order of the page. The pointers lead into the
// pieces, so no piece may be added or removed while they are in use.
void Collect(HtmlPieces& pieces, std::vector<std::string*>& texts)
{
    for (S_HtmlPiece& piece : pieces) {
        if (piece.kind == S_HtmlPiece::Markup || piece.kind == S_HtmlPiece::Text)
            texts.push_back(&piece.html);
        Collect(piece.parts, texts);
    }
}

std::string TextIn(std::string_view html)
{
    std::string text;
    const std::vector<S_Token> tokens = Split(html);
    for (size_t index = 0; index < tokens.size(); ++index) {
        const size_t end = index + 1 < tokens.size() ? tokens[index + 1].begin : html.size();
        if (tokens[index].isText)
            text += PlainLetters(html.substr(tokens[index].begin, end - tokens[index].begin));
    }
    return text;
}

} // namespace

void TakeBytes(HtmlPieces& pieces, std::string_view page, bool isAscii)
{
    std::vector<std::string*> texts;
    Collect(pieces, texts);
    std::string whole;
    std::vector<size_t> begins;
    for (const std::string* text : texts) {
        begins.push_back(whole.size());
        whole += *text;
    }
    const std::vector<S_Token> tokens = Split(whole);
    const std::vector<S_Token> ofPage = Split(page);
    const std::vector<size_t> matches = Match(tokens, ofPage);
    std::vector<std::string> parts(texts.size());
    size_t end = page.size();
    size_t token = tokens.size();
    size_t place = end; // of the next token that both have
    // Goes backwards because a share ends where the next one begins. Matches ascend, so `place`
    // never passes `end`.
    for (size_t index = texts.size(); index-- > 0; end = place) {
        while (token > 0 && tokens[token - 1].begin >= begins[index]) {
            --token;
            // An unpaired token keeps the place of the paired one behind it. A piece without any
            // paired token thus gets an empty share, which passes the check below only if it has
            // no letters.
            place = matches[token] == kNone ? place : ofPage[matches[token]].begin;
        }
        // Whatever the page has before its first paired token goes to the first piece.
        if (index == 0)
            place = 0;
        parts[index] = page.substr(place, end - place);
        // So far only `parts` was filled, so leaving here changes no piece.
        if (TextIn(parts[index]) != TextIn(*texts[index]))
            return;
    }
    const auto IsAscii = [](const std::string& part) {
        return std::ranges::all_of(part, [](char byte) { return static_cast<unsigned char>(byte) < 0x80; });
    };
    for (size_t index = 0; index < texts.size(); ++index) {
        if (!isAscii || IsAscii(parts[index]))
            *texts[index] = std::move(parts[index]);
    }
}

} // namespace client
