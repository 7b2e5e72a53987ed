// Documents from HTML, as tolerant as browsers are. Nothing is run and nothing is fetched.
#pragma once

#include "rich_text/document.h"

#include <functional>
#include <string>
#include <string_view>

namespace client {

// Of lines across the page that say nothing else.
inline constexpr int16_t kRuleWidth = 10;
inline constexpr COLORREF kRuleColour = 0x808080;

struct S_PageOrigin
{
    bool isConverted = false; // to UTF-8, whatever it says; it is written in ASCII
    // The files beside a page that was one itself. Nothing else is read, and nothing is fetched.
    std::function<std::string(const std::u16string& source)> files = {};
};
void ReadHtml(std::string_view text, C_TextDocument& document, const S_PageOrigin& origin = {});
// Cut out of a page, in UTF-8: blanks at its ends part words.
void ReadHtmlPart(std::string_view text, C_TextDocument& document);

// A link to this target is a field of the application: a name that the server fills in.
inline constexpr std::u16string_view kFieldLink = u"$MIRAV~EFG$";

// Of the levels 0 to 5, above the usual size.
constexpr int32_t GetHeadingSize(int32_t usual, int32_t level)
{
    constexpr int32_t kTwoPoints = 40;
    return usual + (6 - level) * kTwoPoints;
}

inline constexpr COLORREF kLinkColour = 0xFF0000; // as browsers have it
inline constexpr double kUsualLine = 1.15;        // the height of lines, by the font's size

} // namespace client
