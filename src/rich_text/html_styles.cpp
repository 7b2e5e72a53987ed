/*
 * Turns the text of attributes and style sheets into values for the document: colours, lengths in
 * twips, fonts, borders and weighted rules. The parsers for single values hand back an empty
 * result for text they cannot read, so that callers can fall back on a value of their own.
 * TakeBorders changes borders in place instead, so the properties of a style have to come in their
 * written order. A sheet first loses its comments, is then cut at its braces, and its selectors
 * become rules sorted by weight.
 */
#include "rich_text/html_styles.h"

#include "platform/system/code_pages.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <utility>
#include <vector>

namespace client {

std::string_view Trimmed(std::string_view text)
{
    // For text of blanks alone, begin is the size and the last search returns npos. npos + 1 is 0,
    // so the length wraps to a huge number, which substr cuts to nothing.
    const size_t begin = std::min(text.find_first_not_of(" \t\r\n"), text.size());
    return text.substr(begin, text.find_last_not_of(" \t\r\n") + 1 - begin);
}

std::string Lower(std::string_view text)
{
    std::string lower(text);
    for (char& letter : lower) {
        if (letter >= 'A' && letter <= 'Z')
            letter = static_cast<char>(letter + 0x20);
    }
    return lower;
}

std::u16string GetFirstFace(std::string_view faces)
{
    std::string_view face = Trimmed(faces.substr(0, faces.find(',')));
    // A closing quote goes only if it matches the opening one, and a lone quote leaves an empty
    // name.
    while (!face.empty() && (face.front() == '"' || face.front() == '\''))
        face = face.substr(1, face.size() - 1 - (face.size() > 1 && face.back() == face.front()));
    return face == "monospace"    ? u"Courier New"
           : face == "serif"      ? u"Times New Roman"
           : face == "sans-serif" ? u"Arial"
                                  : WideFromUtf8(face);
}

namespace {

constexpr struct
{
    std::string_view name;
    // A COLORREF holds red in the lowest byte, the reverse of the web's order: orange, #FFA500,
    // stands here as 0x00A5FF.
    COLORREF colour;
} kColourNames[] = {
    {"black", 0},
    {"white", 0xFFFFFF},
    {"red", 0x0000FF},
    {"green", 0x008000},
    {"blue", 0xFF0000},
    {"yellow", 0x00FFFF},
    {"gray", 0x808080},
    {"grey", 0x808080},
    {"silver", 0xC0C0C0},
    {"maroon", 0x000080},
    {"purple", 0x800080},
    {"fuchsia", 0xFF00FF},
    {"magenta", 0xFF00FF},
    {"lime", 0x00FF00},
    {"olive", 0x008080},
    {"navy", 0x800000},
    {"teal", 0x808000},
    {"aqua", 0xFFFF00},
    {"cyan", 0xFFFF00},
    {"orange", 0x00A5FF},
    {"pink", 0xCBC0FF},
    {"brown", 0x2A2AA5},
    {"darkred", 0x00008B},
    {"darkblue", 0x8B0000},
    {"darkgreen", 0x006400},
    {"lightgray", 0xD3D3D3},
    {"lightgrey", 0xD3D3D3},
    {"darkgray", 0xA9A9A9},
    {"lightblue", 0xE6D8AD},
    {"gold", 0x00D7FF},
};

std::optional<COLORREF> ParseHexColour(std::string_view value) // such as "#FF8000" or "#F80"
{
    const size_t digits = value.size() == 4 ? 1 : 2;
    if (value.size() != 4 && value.size() < 7)
        return std::nullopt;
    const auto Part = [&](size_t index) {
        const std::string_view text = value.substr(1 + index * digits, digits);
        int number = 0;
        std::from_chars(text.data(), text.data() + text.size(), number, 16);
        // A single digit stands for itself twice, and times 17 does that: F gives 255, and 8 gives
        // 136, as 88 would.
        return digits == 1 ? number * 17 : number;
    };
    return RGB(Part(0), Part(1), Part(2));
}

std::optional<COLORREF> ParseColourNumbers(std::string_view value) // such as "rgb(255, 128, 0)"
{
    int parts[3] = {};
    size_t place = value.find('(');
    for (int& part : parts) {
        // Without a bracket place is npos; the limit turns it into the end of the text, where no
        // digit is found and the result is empty.
        place = value.find_first_of("0123456789", std::min(place, value.size()));
        if (place == std::string_view::npos)
            return std::nullopt;
        place = static_cast<size_t>(std::from_chars(value.data() + place, value.data() + value.size(), part).ptr -
                                    value.data());
    }
    return RGB(std::clamp(parts[0], 0, 255), std::clamp(parts[1], 0, 255), std::clamp(parts[2], 0, 255));
}

} // namespace

std::optional<COLORREF> ParseColour(std::string_view text)
{
    std::string value = Lower(Trimmed(text));
    // This has to come before the cut at the first blank, which would break "rgb(255, 128, 0)"
    // apart. It also takes "rgba", whose fourth number is not read.
    if (value.starts_with("rgb"))
        return ParseColourNumbers(value);
    value.resize(std::min(value.find(' '), value.size())); // a background may also name a picture
    if (value.starts_with('#'))
        return ParseHexColour(value);
    for (const auto& entry : kColourNames) {
        if (entry.name == value)
            return entry.colour;
    }
    return std::nullopt;
}

std::optional<int32_t> ParseLength(std::string_view text, int32_t em, int32_t whole)
{
    text = Trimmed(text);
    double number = 0;
    const auto end = std::from_chars(text.data(), text.data() + text.size(), number);
    if (end.ec != std::errc())
        return std::nullopt;
    const std::string unit = Lower(std::string_view(end.ptr, static_cast<size_t>(text.data() + text.size() - end.ptr)));
    // Twips are twentieths of a point: "12pt" gives 240, and "50%" of a whole of 9000 gives 4500.
    // A missing or unknown unit counts as pixels, so "10" and "10px" both give 150.
    const double twips = unit == "pt"    ? number * 20
                         : unit == "em"  ? number * em
                         : unit == "rem" ? number * 240
                         : unit == "ex"  ? number * em / 2
                         : unit == "%"   ? number * whole / 100
                         : unit == "in"  ? number * 1440
                         : unit == "cm"  ? number * 1440 / 2.54
                         : unit == "mm"  ? number * 144 / 2.54
                         : unit == "pc"  ? number * 240
                                         : number * kPixelTwips;
    // The limits apply before rounding, so that a huge number on a page still fits into 32 bits.
    return static_cast<int32_t>(std::lround(std::clamp(twips, -100'000.0, 100'000.0)));
}

namespace {

// Splits a value into words. A colour in brackets is one word.
std::vector<std::string> WordsOf(std::string_view value)
{
    std::vector<std::string> words;
    bool isInside = false, isNew = true;
    for (const char character : value) {
        // The closing bracket ends the state but is no blank, so it still joins its word: "1px
        // solid rgb(1, 2, 3)" gives three words.
        isInside = character == '(' || (isInside && character != ')');
        if (!isInside && Trimmed({&character, 1}).empty()) {
            isNew = true;
            continue;
        }
        if (std::exchange(isNew, false))
            words.emplace_back();
        words.back() += character;
    }
    return words;
}

// The words may come in whatever order. One that is no style, colour or length, such as "thin",
// changes nothing.
void TakeBorderWord(std::string_view text, S_Border& border)
{
    static constexpr struct
    {
        std::string_view name;
        BorderStyle style;
    } kStyles[] = {{"none", BorderStyle::None},     {"hidden", BorderStyle::None},   {"solid", BorderStyle::Single},
                   {"double", BorderStyle::Double}, {"dotted", BorderStyle::Dotted}, {"dashed", BorderStyle::Dashed},
                   {"groove", BorderStyle::Single}, {"ridge", BorderStyle::Single},  {"inset", BorderStyle::Single},
                   {"outset", BorderStyle::Single}};
    constexpr int16_t kNoWidth = -1; // no line is drawn even if a style follows
    const std::string word = Lower(text);
    const auto style = std::ranges::find(kStyles, std::string_view(word), [](const auto& entry) { return entry.name; });
    if (style != std::end(kStyles)) {
        // After a width of 0 the style stays None, so "0 solid" draws no line. A style without a
        // width gets 10 twips.
        if (border.width != kNoWidth)
            border.style = style->style;
        if (border.width == 0)
            border.width = 10;
    } else if (const auto colour = ParseColour(word))
        border.colour = *colour;
    else if (const auto width = ParseLength(word, 240, 0)) {
        border.width = *width <= 0 ? kNoWidth : static_cast<int16_t>(std::min(*width, 255));
        if (border.width == kNoWidth)
            border.style = BorderStyle::None;
    }
}

} // namespace

S_HtmlSides ParseSides(std::string_view text, int32_t em)
{
    std::vector<std::optional<int32_t>> lengths;
    for (const std::string& word : WordsOf(text))
        lengths.push_back(ParseLength(word, em, 9000));
    if (lengths.empty())
        return {};
    // Missing sides copy their opposite: "1px 2px 3px" gives top 15, right 30, bottom 45 and left
    // 30. An unreadable word such as "auto" keeps its position and leaves its side empty.
    const std::optional<int32_t> top = lengths[0];
    const std::optional<int32_t> right = lengths.size() > 1 ? lengths[1] : top;
    return {top, right, lengths.size() > 2 ? lengths[2] : top, lengths.size() > 3 ? lengths[3] : right};
}

void TakeBorders(std::string_view name, std::string_view value, S_Borders& borders)
{
    static constexpr struct
    {
        std::string_view name;
        S_Border S_Borders::*side;
    } kSides[] = {{"-top", &S_Borders::top},
                  {"-right", &S_Borders::right},
                  {"-bottom", &S_Borders::bottom},
                  {"-left", &S_Borders::left}};
    const std::vector<std::string> words = WordsOf(value);
    if (!name.starts_with("border") || words.empty())
        return;
    name.remove_prefix(std::string_view("border").size());
    // The name is taken apart from the left: "border-left-color" leaves "-left-color" and then
    // "-color", while "border-left" leaves nothing, which means the shorthand.
    const auto only = std::ranges::find_if(kSides, [&](const auto& side) { return name.starts_with(side.name); });
    if (only != std::end(kSides))
        name.remove_prefix(only->name.size());
    const bool isPart = name == "-width" || name == "-style" || name == "-color";
    if (!isPart && !name.empty())
        return; // other properties, such as "border-collapse" and "border-radius"
    for (size_t index = 0; index < std::size(kSides); ++index) {
        S_Border& border = borders.*kSides[index].side;
        if (only != std::end(kSides) && only != &kSides[index])
            continue;
        if (isPart) { // there may be one word for all sides, or two, three or four, clockwise
            // With two or three words the left side shares word 1 with the right one. With two,
            // the bottom shares word 0 with the top.
            const size_t opposite = index == 3 && words.size() > 1 ? 1 : 0;
            const size_t word = index < words.size() ? index : opposite;
            TakeBorderWord(words[word], border);
            continue;
        }
        // The shorthand forgets what earlier properties said, except for the distance. It starts
        // as a single line, so that a colour alone gives one, too.
        border = {BorderStyle::Single, 10, border.distance, 0};
        for (const std::string& word : words)
            TakeBorderWord(word, border);
        if (!border)
            border = {.distance = border.distance};
    }
}

namespace {

std::string WithoutComments(std::string_view sheet)
{
    std::string text;
    for (size_t begin; (begin = sheet.find("/*")) != std::string_view::npos;) {
        text += sheet.substr(0, begin);
        const size_t end = sheet.find("*/", begin + 2);
        sheet.remove_prefix(end == std::string_view::npos ? sheet.size() : end + 2);
    }
    return text.append(sheet);
}

std::optional<S_StyleKind> ParseKind(std::string_view word)
{
    S_StyleKind kind;
    // The suffix drops away, so "a:link" means the same as "a". Other pseudo-classes, attributes,
    // siblings and "*" make the selector unreadable, so its rule is dropped rather than applied
    // too widely.
    if (word.ends_with(":link"))
        word.remove_suffix(std::string_view(":link").size());
    if (word.empty() || word.find_first_of("+~:[*") != std::string_view::npos)
        return std::nullopt;
    std::string* part = &kind.element;
    for (const char letter : word) {
        if (letter == '.' || letter == '#') {
            part = letter == '.' ? &kind.ofClass : &kind.id;
            if (!part->empty()) // a second class is not supported
                return std::nullopt;
        } else {
            *part += letter;
        }
    }
    kind.element = Lower(kind.element);
    return kind;
}

std::optional<S_StyleRule> ParseSelector(std::string_view selector)
{
    S_StyleRule rule;
    // Reads from left to right and puts each kind in front, so the innermost ends up first. In
    // "table.prices > td" the '>' marks table.prices as a parent, then td goes before it and
    // finally moves into kind.
    while (!(selector = Trimmed(selector)).empty()) {
        const bool isParent = selector.starts_with('>');
        const size_t end = isParent ? 1 : std::min(selector.find_first_of(" \t\r\n>"), selector.size());
        const auto kind = isParent ? std::nullopt : ParseKind(selector.substr(0, end));
        selector.remove_prefix(end);
        if (isParent && !rule.around.empty())
            rule.around.front().isParent = true;
        else if (kind)
            rule.around.insert(rule.around.begin(), *kind);
        else
            return std::nullopt;
    }
    if (rule.around.empty())
        return std::nullopt;
    rule.kind = rule.around.front();
    rule.around.erase(rule.around.begin());
    return rule;
}

} // namespace

int S_StyleRule::GetWeight() const
{
    // Weights add up along the chain: "table.prices td" has 11 for the table and 1 for the cell,
    // so its 12 beats the 1 of a plain "td".
    int weight = kind.GetWeight();
    for (const S_StyleKind& outer : around)
        weight += outer.GetWeight();
    return weight;
}

constexpr size_t kMostRules = 500; // each element is compared with all of them

static void ReadRules(std::string_view sheet, std::vector<S_StyleRule>& rules, bool isForPrinters);

// Of the rules for printers, only the breaks between pages count. They do not change what the editor shows.
static void ReadPageBreaks(std::string_view sheet, std::vector<S_StyleRule>& rules)
{
    std::vector<S_StyleRule> printed;
    // A list of its own allows the other styles to be left out. The flag keeps nested blocks for
    // printers unread.
    ReadRules(sheet, printed, true);
    for (S_StyleRule& rule : printed) {
        std::string breaks;
        ForEachStyle(rule.style, [&](const std::string& name, std::string_view value) {
            // Matches "page-break-before" as well as "break-after", but not "word-break", which
            // has no hyphen behind it.
            if (name.find("break-") != std::string::npos)
                breaks.append(name).append(":").append(value).append(";");
        });
        if (!breaks.empty() && rules.size() < kMostRules)
            rules.push_back({std::move(rule.kind), std::move(rule.around), std::move(breaks)});
    }
}

void ReadStyleRules(std::string_view sheet, std::vector<S_StyleRule>& rules)
{
    ReadRules(sheet, rules, false);
}

static void ReadRules(std::string_view sheet, std::vector<S_StyleRule>& rules, bool isForPrinters)
{
    // The views below point into this copy, so it has to live until the end. Comments go first
    // because they may hold braces.
    const std::string text = WithoutComments(sheet);
    std::string_view rest = text;
    while (true) {
        const size_t open = rest.find('{');
        if (open == std::string_view::npos)
            break;
        std::string_view selectors = Trimmed(rest.substr(0, open));
        size_t close = open;
        // Rules for other devices contain rules in braces themselves.
        for (int depth = 0; close < rest.size(); ++close) {
            depth += (rest[close] == '{') - (rest[close] == '}');
            if (depth == 0)
                break;
        }
        const std::string_view style = rest.substr(open + 1, std::max(close, open + 1) - open - 1);
        rest.remove_prefix(std::min(close + 1, rest.size()));
        if (selectors.starts_with("<!--"))
            selectors = Trimmed(selectors.substr(4));
        if (!isForPrinters && selectors.starts_with("@media") && selectors.ends_with("print"))
            ReadPageBreaks(style, rules);
        while (!selectors.empty() && !selectors.starts_with('@')) {
            const size_t end = std::min(selectors.find(','), selectors.size());
            // Selectors in a list stand on their own: "h1, a:hover, h2" still gives rules for h1
            // and h2. Once the list is full, further rules are dropped.
            if (auto rule = ParseSelector(selectors.substr(0, end)); rule && rules.size() < kMostRules) {
                rule->style = style;
                rules.push_back(std::move(*rule));
            }
            selectors.remove_prefix(std::min(end + 1, selectors.size()));
        }
    }
    // Rules of equal weight keep their order, so the later one still wins if they are applied from
    // first to last.
    std::ranges::stable_sort(rules, {}, &S_StyleRule::GetWeight);
}

} // namespace client
