// Reads documents from HTML, as tolerantly as browsers do. No script is run and nothing is fetched.
#pragma once

#include "rich_text/document.h"

#include <functional>
#include <string>
#include <string_view>

namespace client {

// The usual look of lines across the page.
inline constexpr int16_t kRuleWidth = 10;
inline constexpr COLORREF kRuleColour = 0x808080;

struct S_PageOrigin
{
    bool isConverted = false; // the text is in UTF-8 already, whatever it declares; it is kept in ASCII
    // Returns the contents of a file beside a page that was a file itself. No other files are read, and nothing is
    // fetched.
    std::function<std::string(const std::u16string& source)> files = {};
    std::shared_ptr<const void> owner = {}; // of the text, so that the document need not copy it
};
void ReadHtml(std::string_view text, C_TextDocument& document, const S_PageOrigin& origin = {});
// Reads a part that was cut out of a page, in UTF-8. Blanks at its ends count, since they separate words.
void ReadHtmlPart(std::string_view text, C_TextDocument& document);

// A link to this target is a field of the application, whose text the server fills in.
inline constexpr std::u16string_view kFieldLink = u"$MIRAV~EFG$";

// Returns the size of a heading with a level from 0 to 5. All are larger than the usual text.
constexpr int32_t GetHeadingSize(int32_t usual, int32_t level)
{
    constexpr int32_t kTwoPoints = 40;
    return usual + (6 - level) * kTwoPoints;
}

inline constexpr COLORREF kLinkColour = 0xFF0000; // as browsers have it
inline constexpr double kUsualLine = 1.15;        // the height of lines, by the font's size

} // namespace client
