#include "rich_text/measures.h"

#include "base/character_maps.h"
#include "platform/draw/shaped_text.h"

#include <algorithm>
#include <map>
#include <mutex>

namespace client {

namespace {

// Large enough that rounding to whole pixels is not seen.
constexpr int32_t kMeasuredSize = 1000;

std::shared_ptr<const Typeface> FindTypeface(const std::u16string& face, bool isBold, bool isItalic)
{
    static std::mutex& lock = *new std::mutex;
    static auto& known = *new std::map<std::u16string, std::array<std::shared_ptr<const Typeface>, 4>>;
    constexpr size_t kMostFaces = 500;
    const std::scoped_lock guard(lock);
    if (known.size() > kMostFaces)
        known.clear();
    std::shared_ptr<const Typeface>& typeface = known[face][(isBold ? 1 : 0) + (isItalic ? 2 : 0)];
    if (!typeface) {
        LOGFONT font;
        font.lfHeight = -kMeasuredSize;
        font.lfWeight = isBold ? 700 : 400;
        font.lfItalic = isItalic;
        std::copy_n(face.begin(), std::min(face.size(), std::size(font.lfFaceName) - 1), font.lfFaceName);
        typeface = Typeface::For(font);
    }
    return typeface;
}

// Characters that picture fonts have at places of their own.
char16_t FromPictureFont(char16_t character, const std::u16string& face)
{
    const auto byte = static_cast<unsigned char>(character);
    if (face == u"Symbol") {
        static constexpr std::u16string_view kCapitals = u"ΑΒΧΔΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ";
        static constexpr std::u16string_view kSmall = u"αβχδεφγηιϕκλμνοπθρστυϖωξψζ";
        if (byte >= 'A' && byte <= 'Z')
            return kCapitals[byte - 'A'];
        if (byte >= 'a' && byte <= 'z')
            return kSmall[byte - 'a'];
        static constexpr struct
        {
            unsigned char byte;
            char16_t character;
        } kSigns[] = {
            {0xA3, 0x2264}, {0xA5, 0x221E}, {0xAE, 0x2192}, {0xB0, 0xB0},   {0xB1, 0xB1},
            {0xB3, 0x2265}, {0xB4, 0xD7},   {0xB7, 0x2022}, {0xB9, 0x2260}, {0xBB, 0x2248},
            {0xC5, 0x2295}, {0xD6, 0x221A}, {0xE5, 0x2211},
        };
        for (const auto& sign : kSigns) {
            if (sign.byte == byte)
                return sign.character;
        }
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
    if (format.style & (kSuperscript | kSubscript)) {
        font.size = format.size * 2 / 3;
        font.raised += format.style & kSuperscript ? format.size / 3 : -format.size / 8;
    }
    font.ascent = (font.typeface->Ascent() + font.typeface->Leading()) * font.size / kMeasuredSize;
    font.descent = font.typeface->Descent() * font.size / kMeasuredSize;
    return font;
}

std::u16string GetShownText(std::u16string_view text, const S_CharacterFormat& format)
{
    std::u16string shown(text);
    const bool isCapital = format.style & (kCapitals | kSmallCapitals);
    for (char16_t& character : shown) {
        if (IsPictureCharacter(character))
            character = FromPictureFont(character, format.face);
        else if (isCapital)
            character = ToUpperW(character);
        else if (character == 0xAD) // shown where a line ends, which the line knows
            character = 0x200B;
    }
    return shown;
}

void MeasureAdvances(std::u16string_view text, const S_CharacterFormat& format, const S_FontMeasures& font,
                     int32_t* advances)
{
    if (format.style & kHiddenText) {
        std::fill_n(advances, text.size(), 0);
        return;
    }
    const Typeface& typeface = InUse(font.typeface);
    const int32_t size = font.size * format.scale / 100;
    const bool isChanged = format.style & (kCapitals | kSmallCapitals) ||
                           std::ranges::any_of(text, IsPictureCharacter) ||
                           text.find(u'\xAD') != std::u16string_view::npos;
    const std::u16string changed = isChanged ? GetShownText(text, format) : std::u16string();
    const std::u16string_view shown = isChanged ? std::u16string_view(changed) : text;
    const std::shared_ptr<const ShapedText> shaped = typeface.Shape(shown);
    for (size_t place = 0; place < shown.size(); ++place) {
        const int32_t width = shaped ? shaped->Places()[place].width : typeface.Width(shown[place]);
        advances[place] = width * size / kMeasuredSize + format.spacing;
    }
    for (size_t place = 0; place < text.size(); ++place) {
        if (text[place] < u' ' || text[place] == kObjectCharacter)
            advances[place] = 0;
    }
}

} // namespace client
