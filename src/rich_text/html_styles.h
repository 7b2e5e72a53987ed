// Reads the values of styles and attributes in pages.
#pragma once

#include "rich_text/formats.h"

#include <algorithm>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace client {

inline constexpr int32_t kPixelTwips = 15;

// Returns the left edge of the texts in a list, where further paragraphs of an item stand, too.
constexpr int32_t GetListIndent(int32_t depth)
{
    return 720 + 360 * std::clamp(depth, 0, 8);
}

std::string_view Trimmed(std::string_view text);
std::string Lower(std::string_view text);

// Returns the first font of a list. A generic name such as "serif" becomes a usual font.
std::u16string GetFirstFace(std::string_view faces);
std::optional<COLORREF> ParseColour(std::string_view text);
// Returns twips. `em` is the size of the font, `whole` the length to which percentages refer.
std::optional<int32_t> ParseLength(std::string_view text, int32_t em, int32_t whole);

// Lengths for the four sides, as "1px 2px" gives them: above and below, then left and right. A side without a length is
// empty.
struct S_HtmlSides
{
    std::optional<int32_t> top, right, bottom, left;
};
S_HtmlSides ParseSides(std::string_view text, int32_t em);
// Takes a property such as "border" or "border-left".
void TakeBorders(std::string_view name, std::string_view value, S_Borders& borders);

// A kind of elements, such as "td.price".
struct S_StyleKind
{
    std::string element; // empty: any
    std::string ofClass;
    std::string id;
    bool isParent = false; // it must be the direct parent of what is named behind it

    int GetWeight() const { return !id.empty() * 100 + !ofClass.empty() * 10 + !element.empty(); }
};

// A rule of a page for all elements of a kind, or only for those in others: "table.prices td".
struct S_StyleRule
{
    S_StyleKind kind;
    std::vector<S_StyleKind> around; // the elements around it, the innermost first
    std::string style;

    int GetWeight() const;
};
// Adds the rules of a "style" element. Those with more weight stand last.
void ReadStyleRules(std::string_view sheet, std::vector<S_StyleRule>& rules);

// Calls take(name, value) for each "name: value" of a style. Names come in lower case.
template <class Take> void ForEachStyle(std::string_view style, Take take)
{
    while (!style.empty()) {
        const size_t end = std::min(style.find(';'), style.size());
        const std::string_view entry = style.substr(0, end);
        if (const size_t colon = entry.find(':'); colon != std::string_view::npos)
            take(Lower(Trimmed(entry.substr(0, colon))),
                 Trimmed(entry.substr(colon + 1, entry.find('!') - colon - 1))); // without "!important"
        style.remove_prefix(std::min(end + 1, style.size()));
    }
}

} // namespace client
