/*
 * Builds the table of text styles for a syntax language from built-in style texts and the user's
 * own. ParseStyleTable picks the row for the language, then runs ReadStyles over both texts.
 * ReadStyles cuts a text into entries, finds the style that each one names and lets ReadAttributes
 * fill it in. The parsing helpers return views into the given text, and all state is in the vector
 * being filled.
 */
#include "syntax/appearance.h"

#include "base/text/number_texts.h"

#include <algorithm>
#include <charconv>

namespace client {

namespace {

// The position of a name is the number of its style and its index in the result, so the order must
// not change. "STRING" is number 3.
constexpr std::string_view kScriptNames[] = {
    "DEFAULT",
    "COMMENT",
    "WORD",
    "STRING",
    "CHARACTER",
    "OPERATOR",
    "NUMBER",
    "STRINGEOL",
    "IDENTIFIER",
    "UUID",
    "HIDDENUUID",
    "TEXTELEMENT",
    "HIGHLIGHTED_WORD",
    "MISSING_WORD",
    "OCCURRENCE_DEFAULT",
    "OCCURRENCE_STRING",
    "OCCURRENCE_COMMENT",
    "OCCURRENCE_WORD",
    "OCCURRENCE_CHARACTER",
    "TEXTELEMENT_INCOMMENT",
    "TYPECAST",
    "OCCURRENCE_TYPECAST",
};
constexpr std::string_view kCssNames[] = {
    "CSS_DEFAULT",
    "CSS_TAG",
    "CSS_CLASS",
    "CSS_PSEUDOCLASS",
    "CSS_UNKNOWN_PSEUDOCLASS",
    "CSS_OPERATOR",
    "CSS_IDENTIFIER",
    "CSS_UNKNOWN_IDENTIFIER",
    "CSS_VALUE",
    "CSS_COMMENT",
    "CSS_ID",
    "CSS_IMPORTANT",
    "CSS_DIRECTIVE",
    "CSS_DOUBLESTRING",
    "CSS_SINGLESTRING",
    "CSS_IDENTIFIER2",
    "CSS_ATTRIBUTE",
};
constexpr std::string_view kXmlNames[] = {
    "SGML_DEFAULT",
    "SGML_TAG",
    "SGML_TAGUNKNOWN",
    "SGML_ATTRIBUTE",
    "SGML_ATTRIBUTEUNKNOWN",
    "SGML_NUMBER",
    "SGML_DOUBLESTRING",
    "SGML_SINGLESTRING",
    "SGML_OTHER",
    "SGML_COMMENT",
    "SGML_ENTITY",
    "SGML_TAGEND",
    "SGML_XMLSTART",
    "SGML_XMLEND",
    "SGML_SCRIPT",
    "SGML_ASP",
    "SGML_ASPAT",
    "SGML_CDATA",
    "SGML_QUESTION",
    "SGML_VALUE",
    "SGML_XCCOMMENT",
    "SGML_SGML_DEFAULT",
    "SGML_SGML_COMMAND",
    "SGML_SGML_1ST_PARAM",
    "SGML_SGML_DOUBLESTRING",
    "SGML_SGML_SIMPLESTRING",
    "SGML_SGML_ERROR",
    "SGML_SGML_SPECIAL",
    "SGML_SGML_ENTITY",
    "SGML_SGML_COMMENT",
    "SGML_SGML_1ST_PARAM_COMMENT",
    "SGML_SGML_BLOCK_DEFAULT",
};

// Each entry is a name, a colon and attributes separated by commas. Entries without a colon,
// including empty ones, change nothing, so their styles stay unset.
constexpr std::string_view kScriptStyles =
    ";COMMENT:FG=#22AA55,FS=I;WORD:FG=#0000FF;STRING:FG=#880000;CHARACTER:FG=#880000;;NUMBER:FG=#000000;;"
    "IDENTIFIER:FG=FF0000;UUID:FG=#303030,BG=#F0D0D0;HIDDENUUID:FG=#303030,BG=#F0D0D0;"
    "TEXTELEMENT:FG=#303030,BG=#F0F0F0;HIGHLIGHTED_WORD:FG=#0000FF,FS=U;MISSING_WORD:FG=#880000,FS=U;"
    "OCCURRENCE_DEFAULT:FG=#000000,BG=#EDEDED;OCCURRENCE_STRING:FG=#880000,BG=#FFEDED;"
    "OCCURRENCE_COMMENT:FG=#22AA55,BG=#EDFDED,FS=I;OCCURRENCE_WORD:FG=#0000FF,BG=#F4FBFF;"
    "OCCURRENCE_CHARACTER:FG=#880000,BG=#FFEDED;TEXTELEMENT_INCOMMENT:FG=#22AA55,BG=#F0F0F0;"
    "TYPECAST:FG=#000080,FS=I;OCCURRENCE_TYPECAST:FG=#000080,BG=#EDFDED,FS=I";
constexpr std::string_view kCssStyles =
    "CSS_DEFAULT;CSS_TAG:FG=#0000FF,FS=B;CSS_CLASS:FG=#0000FF;CSS_PSEUDOCLASS:FG=#000088;"
    "CSS_UNKNOWN_PSEUDOCLASS:FG=#000088;CSS_OPERATOR;CSS_IDENTIFIER:FG=#000000;CSS_UNKNOWN_IDENTIFIER;"
    "CSS_VALUE:FG=FF0000;CSS_COMMENT:FG=#22AA55,FS=I;CSS_ID:FG=#303030,BG=#F0D0D0;"
    "CSS_IMPORTANT:FG=#000088,FS=B;CSS_DIRECTIVE:FG=#B200FF;CSS_DOUBLESTRING:FG=#880000;"
    "CSS_SINGLESTRING:FG=#880000;CSS_IDENTIFIER2:FG=#880000,BG=#FFEDED;"
    "CSS_ATTRIBUTE:FG=#22AA55,BG=#EDFDED,FS=I";
constexpr std::string_view kXmlStyles =
    "SGML_DEFAULT;SGML_TAG:FG=#000088,FS=B;SGML_TAGUNKNOWN:FG=#880000,FS=B;SGML_ATTRIBUTE:FG=#22AA55;"
    "SGML_ATTRIBUTEUNKNOWN:FG=#000000;SGML_NUMBER:FG=#000000;SGML_DOUBLESTRING:FG=#880000;"
    "SGML_SINGLESTRING:FG=#880000;SGML_OTHER;SGML_COMMENT:FG=#22AA55,FS=I;SGML_ENTITY;SGML_TAGEND;"
    "SGML_XMLSTART;SGML_XMLEND;SGML_SCRIPT;SGML_ASP;SGML_ASPAT;SGML_CDATA;SGML_QUESTION;SGML_VALUE;"
    "SGML_XCCOMMENT;SGML_SGML_DEFAULT;SGML_SGML_COMMAND;SGML_SGML_1ST_PARAM;"
    "SGML_SGML_DOUBLESTRING:FG=#880000;SGML_SGML_SIMPLESTRING:FG=#880000;SGML_SGML_ERROR;"
    "FG=#880000SGML_SGML_SPECIAL;SGML_SGML_ENTITY;SGML_SGML_COMMENT:FG=#22AA55,FS=I;"
    "SGML_SGML_1ST_PARAM_COMMENT;SGML_SGML_BLOCK_DEFAULT";

constexpr char Upper(char c)
{
    // Converts ASCII letters only and so does not depend on the locale.
    return c >= 'a' && c <= 'z' ? static_cast<char>(c - 32) : c;
}

bool IsSameKey(std::string_view first, std::string_view second)
{
    return std::ranges::equal(first, second, {}, Upper, Upper);
}

// Calls take(part) for each part until it returns false.
template <class Take> void ForEachPart(std::string_view text, char separator, Take take)
{
    while (true) {
        // Without a further separator, the part reaches to the end of the text. "a;b;" gives "a",
        // "b" and an empty part, and an empty text gives one empty part, so the callbacks must
        // cope with those.
        const size_t end = std::min(text.find(separator), text.size());
        if (!take(text.substr(0, end)) || end == text.size())
            return;
        text.remove_prefix(end + 1);
    }
}

bool Split(std::string_view text, char separator, std::string_view& first, std::string_view& second)
{
    const size_t middle = text.find(separator);
    // Exactly one separator is accepted. With none or two, as in "a=b=c", the outputs stay
    // untouched and the caller passes over the part.
    if (middle == std::string_view::npos || text.find(separator, middle + 1) != std::string_view::npos)
        return false;
    first = text.substr(0, middle);
    second = text.substr(middle + 1);
    return true;
}

// A text that is no colour gives a value for "not set", which shows as black.
COLORREF ReadColour(std::string_view text)
{
    constexpr COLORREF kNotSet = 0xFC000000;
    // Only "#RRGGBB", with 7 characters, and the form with two more digits in front, with 9, are
    // accepted.
    if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9))
        return kNotSet;
    const std::string_view digits = text.substr(text.size() - 6); // an alpha value in front is ignored
    uint32_t rgb = 0;
    std::from_chars(digits.data(), digits.data() + digits.size(), rgb, 16);
    // Swaps red and blue, as COLORREF holds red in its lowest byte: "#22AA55" becomes 0x55AA22.
    return (rgb & 0xFF) << 16 | (rgb & 0xFF00) | rgb >> 16;
}

void ReadAttributes(std::string_view text, S_SyntaxAppearance& style)
{
    style.isSet = true;
    // Both colours are reset, so an entry with only FG also removes an earlier background. Bold,
    // italic and underline change only when FS is given: after the built-in "COMMENT", a user's
    // "COMMENT:FG=#000000" stays italic.
    style.foreground = style.background = S_SyntaxAppearance::kNone;
    ForEachPart(text, ',', [&](std::string_view part) {
        std::string_view key, value;
        // Returning true goes on with the next part, so an unreadable attribute does not spoil the
        // others.
        if (!Split(part, '=', key, value))
            return true;
        if (IsSameKey(key, "FG"))
            style.foreground = ReadColour(value);
        else if (IsSameKey(key, "BG"))
            style.background = ReadColour(value);
        else if (IsSameKey(key, "FS")) {
            // The letters may come in any order and case. "FS=bi" sets bold and italic and clears
            // underline.
            const auto Has = [value](char letter) { return std::ranges::find(value, letter, Upper) != value.end(); };
            style.isBold = Has('B');
            style.isItalic = Has('I');
            style.isUnderlined = Has('U');
        }
        return true;
    });
}

// The text ends at the name of another language, since the rest is not about this one.
void ReadStyles(std::string_view text, std::span<const std::string_view> names, std::vector<S_SyntaxAppearance>& styles)
{
    ForEachPart(text, ';', [&](std::string_view entry) {
        const size_t begin = std::min(entry.find_first_not_of(' '), entry.size());
        // Cuts off blanks at both ends: for " A:B " begin is 1 and the length is 3 + 1 - 1 = 3. In
        // an entry of blanks alone, begin is the size, so the result is empty whatever the length
        // comes to.
        entry = entry.substr(begin, entry.find_last_not_of(' ') + 1 - begin);
        std::string_view name, attributes;
        if (!Split(entry, ':', name, attributes))
            return true;
        // Names must match exactly, including case, unlike the keys of attributes.
        auto number = static_cast<size_t>(std::ranges::find(names, name) - names.begin());
        if (number == names.size()) {
            // A text that is no name may be the number of a style: "4" in the script table means
            // "CHARACTER". Number 0 is not accepted, so the first style can be reached by its name
            // only.
            number = static_cast<size_t>(std::max(ParseInt(name), 0));
            // This check also keeps the index below within the vector, which must have one element
            // for each name. For language 5, "WORD:FG=#FF0000;CSS_TAG:FG=#000000" changes WORD and
            // stops at CSS_TAG.
            if (number == 0 || number >= names.size())
                return false;
        }
        ReadAttributes(attributes, styles[number]);
        return true;
    });
}

// Ties a language number to its names and built-in styles. Both must belong together, since an
// unknown name would end the reading of the built-in text early.
struct S_Table
{
    int language;
    std::span<const std::string_view> names;
    std::string_view styles;
};
constexpr S_Table kTables[] = {
    {3, kXmlNames, kXmlStyles},
    {5, kScriptNames, kScriptStyles},
    {7, kScriptNames, kScriptStyles},
    {9, kCssNames, kCssStyles},
};

} // namespace

std::vector<S_SyntaxAppearance> ParseStyleTable(int language, std::string_view userStyles)
{
    const auto table = std::ranges::find(kTables, language, &S_Table::language);
    // An unknown language gives an empty table, so callers must check the size before they use an
    // index.
    if (table == std::end(kTables))
        return {};
    std::vector<S_SyntaxAppearance> styles(table->names.size());
    ReadStyles(table->styles, table->names, styles);
    // Comes second so that the user's entries override the built-in ones. Styles the user does not
    // name keep what the first reading gave them.
    ReadStyles(userStyles, table->names, styles);
    return styles;
}

} // namespace client
