/*
 * Converts between a font text such as "Arial 10BU" and its face, size and flags, and stores these
 * in a buffer. The narrow and wide parsers share one template and differ in the value that stands
 * for no flags: 0 for narrow text, -1 for wide text. Parsing runs backwards, because a face may
 * itself contain spaces and digits.
 */
#include "base/values/font_description.h"

#include "base/records/buffer.h"
#include "base/text/character_maps.h"

namespace client {

namespace {

// FormatFontDescription writes the style letters in the order of this table.
constexpr struct
{
    char letter;
    int16_t flag;
} kStyleLetters[] = {{'B', kFontBold},      {'U', kFontUnderline}, {'D', kFontD}, {'I', kFontItalic},
                     {'T', kFontStrikeOut}, {'P', kFontP},         {'X', kFontX}, {'H', kFontH}},
  kRenderingLetters[] = {{'W', kFontRenderW}, {'A', kFontSmooth}};

constexpr int32_t kLargestFont = 4095; // in points; larger text would be unreadable

// -1 has all bits set, so it must become 0 before a flag is added.
void AddFlag(int16_t& flags, int16_t flag)
{
    flags = static_cast<int16_t>((flags == -1 ? 0 : flags) | flag);
}

// Parses from the end of the text: style letters, then the size, then the face.
template <class String>
bool Parse(const String& text, int16_t none, String& face, int32_t& size, int16_t& style, int16_t& rendering)
{
    using Char = typename String::Character;
    const auto view = text.GetView();
    const auto isDigit = [](Char c) { return c >= Char('0') && c <= Char('9'); };
    int16_t readStyle = none;
    int16_t readRendering = none;

    size_t end = view.size();
    for (; end > 0 && !isDigit(view[end - 1]); --end) {
        // Going through the unsigned type keeps negative characters from passing as ASCII.
        // Characters beyond ASCII become '\0', which matches no letter.
        const auto character = static_cast<uint32_t>(static_cast<std::make_unsigned_t<Char>>(view[end - 1]));
        const char letter = character < 0x80 ? static_cast<char>(ToUpperA(static_cast<uint8_t>(character))) : '\0';
        for (const auto& known : kStyleLetters)
            if (known.letter == letter)
                AddFlag(readStyle, known.flag);
        for (const auto& known : kRenderingLetters)
            if (known.letter == letter)
                AddFlag(readRendering, known.flag);
        // In wide text "S" states a plain style: "Arial 10S" gives 0, while "Arial 10" gives -1.
        // It does not remove flags already found.
        if (letter == 'S' && none == -1)
            AddFlag(readStyle, 0);
    }
    size_t digits = end;
    while (digits > 0 && isDigit(view[digits - 1]))
        --digits;
    if (digits < end) {
        int32_t points = 0;
        // Limiting the value at each digit also prevents an overflow: "99999" ends as 4095.
        for (size_t i = digits; i < end; ++i)
            points = std::min(points * 10 + (view[i] - Char('0')), kLargestFont);
        size = points;
    }
    String name(view.substr(0, digits));
    name.TrimRightSpaces();
    name.TrimLeftSpaces();
    // Text without a digit ends here too, as the first loop has then consumed all of it. The size
    // may already be set, but face, style and rendering are still untouched.
    if (name.IsEmpty())
        return false;
    face = name;
    style = readStyle;
    rendering = readRendering;
    return true;
}

} // namespace

// When the text is not understood, the members keep their initial values; the size goes through a
// local for that reason.
C_FontDescription::C_FontDescription(const C_StringA& text)
{
    C_StringA name;
    int32_t points = 0;
    if (ParseFontDescriptionA(text, name, points, style, rendering)) {
        face = C_MultiString(name);
        size = points;
    }
}

const C_FontDescription& C_FontDescription::GetDefault()
{
    static const C_FontDescription description("MS Sans Serif", 8);
    return description;
}

// The order of the fields must match Read. Neither method closes a record, so that is left to the
// caller.
bool C_FontDescription::Write(C_Buffer& buffer)
{
    buffer.WriteMultiString(face);
    buffer.WriteInt32(size);
    buffer.WriteInt16(style);
    return buffer.WriteInt16(rendering);
}

bool C_FontDescription::Read(C_Buffer& buffer)
{
    buffer.ReadMultiString(face);
    buffer.ReadInt32(size);
    buffer.ReadInt16(style);
    return buffer.ReadInt16(rendering);
}

// Bold and italic at size 10 give "Arial 10BI". Rendering flags are not part of the text.
C_StringU FormatFontDescription(const C_MultiString& face, int32_t size, int16_t style)
{
    C_StringU text;
    text.Format(u"%s %d", face.GetU().GetText(), size);
    for (const auto& known : kStyleLetters)
        if (style & known.flag)
            text.AppendChar(static_cast<char16_t>(known.letter));
    return text;
}

bool ParseFontDescriptionA(const C_StringA& text, C_StringA& face, int32_t& size, int16_t& style, int16_t& rendering)
{
    return Parse(text, 0, face, size, style, rendering);
}

bool ParseFontDescriptionW(const C_StringU& text, C_StringU& face, int32_t& size, int16_t& style, int16_t& rendering)
{
    return Parse(text, -1, face, size, style, rendering);
}

// The kind of the text selects the parser, and so whether missing flags come back as 0 or -1. The
// face changes on success only.
bool ParseFontDescription(C_MultiString& face, const C_MultiString& text, int32_t& size, int16_t& style,
                          int16_t& rendering)
{
    if (text.GetKind() == C_MultiString::kWide) {
        C_StringU name;
        if (!ParseFontDescriptionW(text.GetU(), name, size, style, rendering))
            return false;
        face.SetU(name);
    } else {
        C_StringA name;
        if (!ParseFontDescriptionA(text.GetA(), name, size, style, rendering))
            return false;
        face.SetA(name);
    }
    return true;
}

// Uses the GDI+ FontStyle bits, so bold and underline give 1 + 4 = 5. Flags without a counterpart
// there are dropped.
int32_t FontStyleToGdiplus(int16_t style)
{
    return (style & kFontBold ? 1 : 0) | (style & kFontItalic ? 2 : 0) | (style & kFontUnderline ? 4 : 0) |
           (style & kFontStrikeOut ? 8 : 0);
}

} // namespace client
