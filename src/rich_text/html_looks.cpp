/*
 * Turns element names, attributes and style declarations into the current look, `mLook`, which
 * holds a character format, a paragraph format and whether blanks are kept. Values are written
 * straight over or added to what the look already has, so the order of calls and of declarations
 * decides which one wins. TakeStyle handles what applies to letters and passes the rest on to
 * TakeBlockStyle for blocks; shorthands are broken into single properties and sent through the
 * same two methods. Values that can't be read mostly leave the look as it was.
 */
#include "rich_text/html_parsing.h"

#include "base/text/number_texts.h"
#include "platform/system/code_pages.h"

#include <algorithm>
#include <cmath>

namespace client {

void C_HtmlReader::TakeDefaults(const std::string& name)
{
    static constexpr struct
    {
        std::string_view name;
        uint32_t style;
    } kStyles[] = {
        {"b", kBold},      {"strong", kBold},      {"th", kBold},       {"i", kItalic},        {"em", kItalic},
        {"cite", kItalic}, {"address", kItalic},   {"var", kItalic},    {"u", kUnderlined},    {"ins", kUnderlined},
        {"s", kStruckOut}, {"strike", kStruckOut}, {"del", kStruckOut}, {"sup", kSuperscript}, {"sub", kSubscript},
    };
    // Bits are added to those already set, so an "i" inside a "b" is both bold and italic.
    for (const auto& entry : kStyles) {
        if (entry.name == name)
            mLook.character.style |= entry.style;
    }
    if (name == "a") {
        mLook.character.style |= kUnderlined;
        mLook.character.colour = kLinkColour;
    }
    if (name == "code" || name == "tt" || name == "kbd" || name == "samp" || name == "pre")
        mLook.character.face = u"Courier New";
    // Relative to the size in force, so nesting goes on shrinking: 240 becomes 200, then 166.
    if (name == "small")
        mLook.character.size = mLook.character.size * 5 / 6;
    if (name == "big")
        mLook.character.size = mLook.character.size * 6 / 5;
    if (name == "center")
        mLook.paragraph.alignment = TextAlignment::Centre;
    if (name == "pre")
        mLook.keepsBlanks = true;
    if (name == "blockquote" || name == "dd") {
        // Added to the present indent, so that nested quotations move further in. A "dd" moves in
        // on the left only.
        mLook.paragraph.left += 600;
        mLook.paragraph.right += name == "dd" ? 0 : 600;
    }
    if (name == "p" || name == "blockquote" || name == "pre")
        mLook.paragraph.before = mLook.paragraph.after = 120;
    if (name.size() == 2 && name[0] == 'h' && name[1] >= '1' && name[1] <= '6') {
        const int level = name[1] - '1';
        // Starts from the document's default size, not the surrounding one, so a heading inside
        // small text keeps its size. Levels count from 0 here, as outlineLevel does.
        mLook.character.size = GetHeadingSize(mDocument.defaultFormat->size, level);
        mLook.character.style |= kBold;
        // Needs the size set just above: a heading of 480 gets gaps of 320.
        mLook.paragraph.before = mLook.paragraph.after = mLook.character.size * 2 / 3;
        mLook.paragraph.outlineLevel = static_cast<int16_t>(level);
        mLook.paragraph.keepWithNext = true;
    }
}

// Alignment follows the direction only if it stood at the edge where lines used to begin: Left
// becomes Right on turning to "rtl", while centred and justified text stays. Repeating the present
// direction does nothing, or it would turn the text back.
void C_HtmlReader::TakeDirection(std::string_view text)
{
    const std::string value = Lower(Trimmed(text));
    S_ParagraphFormat& paragraph = mLook.paragraph;
    if ((value != "rtl" && value != "ltr") || paragraph.rightToLeft == (value == "rtl"))
        return;
    const TextAlignment former = paragraph.rightToLeft ? TextAlignment::Right : TextAlignment::Left;
    paragraph.rightToLeft = !paragraph.rightToLeft;
    if (paragraph.alignment == former)
        paragraph.alignment = paragraph.rightToLeft ? TextAlignment::Right : TextAlignment::Left;
}

void C_HtmlReader::TakeAlignment(std::string_view text)
{
    const std::string value = Lower(Trimmed(text));
    // "start" gets past this line only in text from right to left. Giving "start" before or after
    // the direction comes to the same, since TakeDirection moves the alignment along.
    if (value == "left" || (value == "start" && !mLook.paragraph.rightToLeft))
        mLook.paragraph.alignment = TextAlignment::Left;
    else if (value == "center")
        mLook.paragraph.alignment = TextAlignment::Centre;
    else if (value == "right" || value == "start" || value == "end")
        mLook.paragraph.alignment = TextAlignment::Right;
    else if (value == "justify")
        mLook.paragraph.alignment = TextAlignment::Justified;
}

// `isBlock` says whether the element makes paragraphs of its own; without it, margins, borders,
// alignment and the like are ignored.
void C_HtmlReader::TakeStyle(std::string_view style, bool isBlock)
{
    S_CharacterFormat& character = mLook.character;
    S_ParagraphFormat& paragraph = mLook.paragraph;
    const auto Switch = [&](uint32_t bit, bool on) {
        character.style = on ? character.style | bit : character.style & ~bit;
    };
    ForEachStyle(style, [&](const std::string& name, std::string_view value) {
        const std::string word = Lower(value);
        // Percentages of a font size refer to the present size, others to 9000 twips: 150% of 240
        // is 360, and a margin of 50% is 4500. The size is read afresh for each declaration, so an
        // earlier font-size counts for those after it.
        const auto length = ParseLength(value, character.size, name == "font-size" ? character.size : 9000);
        if (name == "color") {
            character.colour = ParseColour(value).value_or(character.colour);
        } else if (name == "background-color" || name == "background") {
            // A background without a readable colour leaves the former one. Blocks fill the whole
            // paragraph, other elements only the ground behind their letters.
            if (const auto colour = ParseColour(value))
                (isBlock ? paragraph.shading.fill : character.background) = *colour;
        } else if (name == "font-family") {
            TakeFaces(value);
        } else if (name == "font-size") {
            static constexpr struct
            {
                std::string_view name;
                int32_t size;
            } kSizes[] = {{"xx-small", 140}, {"x-small", 150}, {"small", 200},   {"medium", 240},
                          {"large", 280},    {"x-large", 360}, {"xx-large", 480}};
            const auto named = std::ranges::find(kSizes, word, [](const auto& entry) { return entry.name; });
            if (named != std::end(kSizes))
                character.size = named->size;
            else if (length && *length > 0)
                character.size = std::min(*length, 32'000);
        } else if (name == "font-weight") {
            // Comparing as strings works because both sides have three digits: "700" is bold,
            // "500" is not. Any other word, such as "normal", takes boldness away, even that which
            // TakeDefaults gave.
            Switch(kBold, word == "bold" || word == "bolder" || (word.size() == 3 && word >= "600" && word <= "900"));
        } else if (name == "font-style") {
            Switch(kItalic, word == "italic" || word == "oblique");
        } else if (name == "text-decoration" || name == "text-decoration-line") {
            // Both bits follow the one value, so "none" also removes the line that TakeDefaults
            // puts under links.
            Switch(kUnderlined, word.find("underline") != std::string::npos);
            Switch(kStruckOut, word.find("line-through") != std::string::npos);
        } else if (name == "vertical-align") {
            Switch(kSuperscript, word == "super");
            Switch(kSubscript, word == "sub");
        } else if (name == "text-transform") {
            Switch(kCapitals, word == "uppercase");
        } else if (name == "font-variant") {
            Switch(kSmallCapitals, word.find("small-caps") != std::string::npos);
        } else if (name == "display" && word == "none") {
            // Hiding is only ever switched on here: another value of "display" inside a hidden
            // element must not bring its text back.
            Switch(kHiddenText, true);
        } else if (name == "white-space") {
            mLook.keepsBlanks = word.starts_with("pre");
        } else if (name == "font") {
            FontShorthand(value);
        } else if (isBlock) {
            TakeBlockStyle(name, value, length);
        }
    });
}

void C_HtmlReader::TakeFaces(std::string_view faces)
{
    const std::u16string face = GetFirstFace(faces);
    if (face.empty())
        return;
    mLook.character.face = face;
    // The names behind the first comma are kept as substitutes for the face. The first list seen
    // for a face stays; later ones don't replace it.
    if (const size_t others = faces.find(','); others != std::string_view::npos && !mDocument.otherFaces.contains(face))
        mDocument.otherFaces[face] = WideFromUtf8(Trimmed(faces.substr(others + 1)));
}

// Rewrites the shorthand as single declarations: "italic bold 12pt/14pt Arial" becomes
// font-style:italic, font-weight:bold, font-size:12pt and font-family:Arial. The line height
// behind the slash is dropped.
void C_HtmlReader::FontShorthand(std::string_view value)
{
    std::string styles;
    while (!value.empty()) {
        const size_t end = std::min(value.find(' '), value.size());
        const std::string word = Lower(value.substr(0, end));
        value = Trimmed(value.substr(end));
        // The size begins with a digit but has something else too, which tells "12pt" from a
        // weight such as "700". All that follows it is the list of faces, blanks included.
        if (word.find_first_of("0123456789") == 0 && word.find_first_not_of("0123456789") != std::string::npos) {
            styles += "font-size:" + word.substr(0, word.find('/')) + ";font-family:" + std::string(value);
            break;
        }
        styles += word == "italic" ? "font-style:italic;" : "font-weight:" + word + ";";
    }
    TakeStyle(styles, false);
}

// `length` is the value already measured, or empty if it is none. Shorthands hand it over with an
// empty `value`, so branches reached that way must use `length` alone.
void C_HtmlReader::TakeBlockStyle(const std::string& name, std::string_view value, std::optional<int32_t> length)
{
    S_ParagraphFormat& paragraph = mLook.paragraph;
    if (name == "text-align") {
        TakeAlignment(value);
    } else if (name == "direction") {
        TakeDirection(value);
    } else if (name == "margin" || name == "padding") {
        const S_HtmlSides sides = ParseSides(value, mLook.character.size);
        TakeBlockStyle(name + "-left", "", sides.left);
        TakeBlockStyle(name + "-right", "", sides.right);
        TakeBlockStyle(name + "-top", "", sides.top);
        TakeBlockStyle(name + "-bottom", "", sides.bottom);
    } else if (name.starts_with("border")) {
        // Stands before the test for a length, since a border's value may also hold a style and a
        // colour.
        TakeBorders(name, value, paragraph.borders);
    } else if (!length) {
        return;
    } else if (name == "margin-left") {
        // Counts from the outer indent and so replaces the element's own default, whereas padding
        // is added. With 600 outside, a margin of 300 gives 900, and a padding of 100 then makes
        // 1000.
        paragraph.left = mOuterLeft + *length;
    } else if (name == "margin-right") {
        paragraph.right = mOuterRight + *length;
    } else if (name == "padding-left") { // the border stands at this distance from the text
        paragraph.left += *length;
        // The distance has only 16 bits and can't be negative, hence the limits.
        paragraph.borders.left.distance = static_cast<int16_t>(std::clamp(*length, 0, 5000));
    } else if (name == "padding-right") {
        paragraph.right += *length;
        paragraph.borders.right.distance = static_cast<int16_t>(std::clamp(*length, 0, 5000));
    } else if (name == "margin-top" || name == "padding-top") {
        // A margin replaces the gap, with 0 as the least; padding can only raise it. From 120, a
        // margin of 60 gives 60, but a padding of 60 leaves 120.
        paragraph.before = std::max(*length, name[0] == 'm' ? 0 : paragraph.before);
    } else if (name == "margin-bottom" || name == "padding-bottom") {
        paragraph.after = std::max(*length, name[0] == 'm' ? 0 : paragraph.after);
    } else if (name == "text-indent") {
        paragraph.first = *length;
    } else if (name == "line-height") {
        // A factor refers to the font's size, while lines are usually a little higher than that.
        const bool isPercent = value.ends_with('%');
        const bool isFactor = isPercent || value.find_first_not_of("0123456789.") == std::string_view::npos;
        // A bare number is read as a percentage of a hundredfold base, so "1.5" and "150%" both
        // give 1500 and thus the factor 1.5.
        const double factor =
            *ParseLength(std::string(value) + (isPercent ? "" : "%"), 0, isPercent ? 1000 : 100'000) / 1000.0;
        // A factor equal to kUsualLine makes 240, one plain line. Each form clears the other, so
        // that a former height can't linger beside a new multiple.
        paragraph.lineMultiple = isFactor ? static_cast<int32_t>(std::lround(factor * 240.0 / kUsualLine)) : 0;
        paragraph.lineHeight = isFactor ? 0 : *length;
    }
}

void C_HtmlReader::Font(const xmlNode* node)
{
    TakeFaces(AttributeOf(*node, "face"));
    mLook.character.colour = ParseColour(AttributeOf(*node, "color")).value_or(mLook.character.colour);
    if (std::string size = AttributeOf(*node, "size"); !size.empty()) {
        static constexpr int32_t kSizes[] = {160, 200, 240, 280, 360, 480, 720};
        const bool isRelative = size[0] == '+' || size[0] == '-';
        // Signed sizes count from 3, whatever size surrounds the element: "+1" is the fourth
        // entry, 280. The clamp keeps the index inside the table, so "+9" gives 720.
        const int32_t number = ParseInt(size) + (isRelative ? 3 : 0);
        mLook.character.size = kSizes[std::clamp(number, 1, 7) - 1];
    }
}

} // namespace client
