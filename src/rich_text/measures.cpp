/*
 * Turns character formats into sizes and widths in twips. Typefaces are made once at a large fixed
 * size and kept in a shared cache, and results for a real size are scaled down from there.
 * MeasureFont comes first, and its result is passed to MeasureAdvances together with the same
 * format. GetShownText yields the characters that are measured and drawn, one for each unit of the
 * text, so that places in both strings agree.
 */
#include "rich_text/measures.h"

#include "base/text/character_maps.h"
#include "platform/draw/shaped_text.h"

#include <algorithm>
#include <map>
#include <mutex>

namespace client {

namespace {

// The size at which letters are measured. It is so large that rounding to whole pixels does not matter.
constexpr int32_t kMeasuredSize = 1000;

std::shared_ptr<const Typeface> FindTypeface(const std::u16string& face, bool isBold, bool isItalic)
{
    static std::mutex& lock = *new std::mutex;
    static auto& known = *new std::map<std::u16string, std::array<std::shared_ptr<const Typeface>, 4>>;
    constexpr size_t kMostFaces = 500;
    const std::scoped_lock guard(lock);
    // The whole cache is dropped when it has grown too large. Typefaces in use live on through the
    // shared pointers that callers hold. This must come before the reference below is taken, which
    // clearing would leave dangling.
    if (known.size() > kMostFaces)
        known.clear();
    // The four places are plain, bold, italic, and bold with italic.
    std::shared_ptr<const Typeface>& typeface = known[face][(isBold ? 1 : 0) + (isItalic ? 2 : 0)];
    if (!typeface) {
        LOGFONT font;
        // A negative height asks for the height of the characters, without the internal leading of
        // the cell.
        font.lfHeight = -kMeasuredSize;
        font.lfWeight = isBold ? 700 : 400;
        font.lfItalic = isItalic;
        std::copy_n(face.begin(), std::min(face.size(), std::size(font.lfFaceName) - 1), font.lfFaceName);
        typeface = Typeface::For(font);
    }
    return typeface;
}

// Returns the usual character for one that a picture font has in a place of its own.
char16_t FromPictureFont(char16_t character, const std::u16string& face)
{
    // The low byte is the place in the picture font: 0xF041 becomes 0x41, which is 'A', and in
    // Symbol that gives a capital alpha.
    const auto byte = static_cast<unsigned char>(character);
    if (face == u"Symbol") {
        static constexpr std::u16string_view kCapitals = u"ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ";
        static constexpr std::u16string_view kSmall = u"αβχδεφγηιϕκλμνοπθρστυϖωξψζ";
        if (byte >= 'A' && byte <= 'Z')
            return kCapitals[byte - 'A'];
        if (byte >= 'a' && byte <= 'z')
            return kSmall[byte - 'a'];
        // Characters from 0xA0 to 0xFE; the last rows are parts of large brackets.
        static constexpr std::u16string_view kFromA0 =
            u"\u20AC\u03D2\u2032\u2264\u2044\u221E\u0192\u2663\u2666\u2665\u2660\u2194\u2190\u2191\u2192\u2193"
            u"\u00B0\u00B1\u2033\u2265\u00D7\u221D\u2202\u2022\u00F7\u2260\u2261\u2248\u2026\u23D0\u23AF\u21B5"
            u"\u2135\u2111\u211C\u2118\u2297\u2295\u2205\u2229\u222A\u2283\u2287\u2284\u2282\u2286\u2208\u2209"
            u"\u2220\u2207\u00AE\u00A9\u2122\u220F\u221A\u22C5\u00AC\u2227\u2228\u21D4\u21D0\u21D1\u21D2\u21D3"
            u"\u25CA\u2329\u00AE\u00A9\u2122\u2211\u239B\u239C\u239D\u23A1\u23A2\u23A3\u23A7\u23A8\u23A9\u23AA"
            u"\u2022\u232A\u222B\u2320\u23AE\u2321\u239E\u239F\u23A0\u23A4\u23A5\u23A6\u23AB\u23AC\u23AD";
        // The row is indexed from 0xA0 on, so 0xA3 takes the entry at 3, the sign for less than or
        // equal.
        if (byte >= 0xA0 && byte < 0xA0 + kFromA0.size())
            return kFromA0[byte - 0xA0];
        static constexpr std::u16string_view kPlaces = u"\"$'*-@\\^`~";
        static constexpr std::u16string_view kSigns = u"\u2200\u2203\u220B\u2217\u2212\u2245\u2234\u22A5\u203E\u223C";
        // Both strings run in parallel: a character's place in the first is the place of its sign
        // in the second. They must keep the same length and order.
        if (const size_t place = kPlaces.find(byte); place != std::u16string_view::npos)
            return kSigns[place];
        return byte < 0x80 ? byte : u'\u2022';
    }
    static constexpr struct
    {
        unsigned char byte;
        char16_t character;
    } kDingbats[] = {
        {0x6C, 0x25CF}, {0x6E, 0x25A0}, {0x6F, 0x25A1}, {0x71, 0x2751}, {0x75, 0x25C6},
        {0x76, 0x2756}, {0x9F, 0x2022}, {0xA7, 0x25AA}, {0xA8, 0x25FB}, {0xD8, 0x27A2},
        {0xE0, 0x2192}, {0xF0, 0x21E8}, {0xFB, 0x2717}, {0xFC, 0x2713}, {0xFE, 0x2611},
    };
    // Every face other than Symbol is looked up here, and a character that isn't listed becomes a
    // bullet.
    for (const auto& sign : kDingbats) {
        if (sign.byte == byte)
            return sign.character;
    }
    return u'\u2022';
}

bool IsPictureCharacter(char16_t character)
{
    return character >= 0xF020 && character <= 0xF0FF;
}

} // namespace

S_FontMeasures MeasureFont(const S_CharacterFormat& format)
{
    S_FontMeasures font;
    font.typeface = FindTypeface(format.face, format.style & kBold, format.style & kItalic);
    font.size = format.size;
    font.raised = format.raised;
    // At a size of 240 the letters shrink to 160. Superscript rises by 80 and subscript sinks by
    // 30, both taken from the full size and added to what the format raises already.
    if (format.style & (kSuperscript | kSubscript)) {
        font.size = format.size * 2 / 3;
        font.raised += format.style & kSuperscript ? format.size / 3 : -format.size / 8;
    }
    // The leading is counted into the ascent, so it lies above the letters. The multiplication
    // comes first, as dividing first would lose nearly all precision.
    font.ascent = (font.typeface->Ascent() + font.typeface->Leading()) * font.size / kMeasuredSize;
    font.letterWidth = font.typeface->AverageWidth() * font.size / kMeasuredSize;
    font.descent = font.typeface->Descent() * font.size / kMeasuredSize;
    return font;
}

std::u16string GetShownText(std::u16string_view text, const S_CharacterFormat& format)
{
    std::u16string shown(text);
    const bool isCapital = format.style & (kCapitals | kSmallCapitals);
    for (char16_t& character : shown) {
        // Picture characters are tested first, so they are mapped by their font even in text that
        // is set in capitals.
        if (IsPictureCharacter(character))
            character = FromPictureFont(character, format.face);
        else if (isCapital)
            character = ToUpperW(character);
        else if (character == 0xAD) // a soft hyphen is only seen at the end of a line, where the painter draws it
            character = 0x200B;
    }
    return shown;
}

bool IsLowCapital(char16_t character, const S_CharacterFormat& format)
{
    // Digits and signs equal their own capital, so they keep the full height, as do letters that
    // are capitals already.
    return format.style & kSmallCapitals && !(format.style & kCapitals) && ToUpperW(character) != character;
}

void MeasureAdvances(std::u16string_view text, const S_CharacterFormat& format, const S_FontMeasures& font,
                     int32_t* advances)
{
    // Hidden text keeps its entries, with no width, so that places in the text still match places
    // in the array. The array must have room for text.size() numbers.
    if (format.style & kHiddenText) {
        std::fill_n(advances, text.size(), 0);
        return;
    }
    const Typeface& typeface = InUse(font.typeface);
    const int32_t size = font.size * format.scale / 100;
    // The text is copied only if GetShownText would change something in it.
    const bool isChanged = format.style & (kCapitals | kSmallCapitals) ||
                           std::ranges::any_of(text, IsPictureCharacter) ||
                           text.find(u'\xAD') != std::u16string_view::npos;
    const std::u16string changed = isChanged ? GetShownText(text, format) : std::u16string();
    const std::u16string_view shown = isChanged ? std::u16string_view(changed) : text;
    const std::shared_ptr<const ShapedText> shaped = typeface.Shape(shown);
    for (size_t place = 0; place < shown.size(); ++place) {
        // Without shaped text each unit gets the width it has alone.
        const int32_t width = shaped ? shaped->Places()[place].width : typeface.Width(shown[place]);
        // The original text must be asked here, because in the shown text the small letters are
        // capitals already. A width of 600 at size 240 gives 600 * 192 / 1000 = 115 for such a
        // letter, and the spacing is added unscaled.
        const int32_t own = IsLowCapital(text[place], format) ? size * kLowCapitals / 100 : size;
        advances[place] = width * own / kMeasuredSize + format.spacing;
    }
    // This comes last, so that tabs, breaks and objects don't keep the letter spacing either.
    for (size_t place = 0; place < text.size(); ++place) {
        if (text[place] < u' ' || text[place] == kObjectCharacter)
            advances[place] = 0;
    }
}

} // namespace client
