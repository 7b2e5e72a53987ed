/*
 * Reads the styles that the server sends and defines them in an engine of rich text. The list
 * reads its styles, each style its looks by language, and each look its values; every level closes
 * a record of its own, and each `Write` gives out the fields in the order in which `Read` takes
 * them. The styles then wait in the list shared by the process until `ApplyStyleList` merges them
 * into the styles of a document.
 */
#include "editors/style_list.h"

#include "base/records/buffer.h"
#include "rich_text/engine.h"

#include <algorithm>

namespace client {

namespace {

// Bits of `paragraphFlags`, which is read from the record as it stands, so these values are part
// of the format.
enum ParagraphFlag : int32_t {
    kCentred = 0x1,
    kRightAligned = 0x2,
    kDoubleSpaced = 0x4,
    kLineAbove = 0x10,
    kLineBelow = 0x20,
    kLineLeft = 0x40,
    kLineRight = 0x80,
    kDoubleLines = 0x100,
    kThickLines = 0x200,
    kJustified = 0x800,
    kKeepsLines = 0x4000,
    kKeepsWithNext = 0x8000,
    kLineBetween = 0x10000,
};

// Takes the lines around paragraphs.
void TakeLines(int32_t flags, S_ParagraphFormat& paragraph)
{
    constexpr int16_t kThin = 15, kThick = 30;
    // Kind and thickness hold for all lines of a paragraph but draw none by themselves: 0x110
    // gives a double line of 15 above, 0x100 alone gives nothing.
    const auto Line = [flags](ParagraphFlag flag, int16_t distance) {
        return flags & flag ? S_Border{flags & kDoubleLines ? BorderStyle::Double : BorderStyle::Single,
                                       flags & kThickLines ? kThick : kThin, distance}
                            : S_Border{};
    };
    constexpr int16_t kBeside = 80, kAbove = 20;
    // The order is left, above, right, below.
    paragraph.borders = {Line(kLineLeft, kBeside), Line(kLineAbove, kAbove), Line(kLineRight, kBeside),
                         Line(kLineBelow, kAbove)};
    paragraph.between = Line(kLineBetween, kAbove);
}

constexpr int32_t kCharacterStyle = 1;

void ApplyStyleLook(const C_RtfStyleLanguage& look, S_TextStyle& style)
{
    constexpr uint32_t kFontStyles = 0x17F;
    // An empty face or a size of 0 leaves what the style had before; the values further down are
    // taken in any case.
    if (const C_StringU face = look.font.face.GetU(); !face.IsEmpty()) {
        style.character.face = face.GetView();
        style.saysFace = true;
    }
    if (look.font.size > 0) {
        style.character.size = look.font.size * 20;
        style.saysSize = true;
    }
    style.character.style = static_cast<uint16_t>(look.font.style) & kFontStyles;

    S_ParagraphFormat& paragraph = style.paragraph;
    const int32_t flags = look.paragraphFlags;
    // If several of these flags are set, the first in this order wins; none means left.
    paragraph.alignment = flags & kCentred        ? TextAlignment::Centre
                          : flags & kRightAligned ? TextAlignment::Right
                          : flags & kJustified    ? TextAlignment::Justified
                                                  : TextAlignment::Left;
    paragraph.keepLines = flags & kKeepsLines;
    paragraph.keepWithNext = flags & kKeepsWithNext;
    TakeLines(flags, paragraph);
    paragraph.left = look.left;
    paragraph.right = look.right;
    paragraph.first = look.first;
    paragraph.before = look.before;
    paragraph.after = look.after;
    if (look.spacingMode & 1) {
        paragraph.lineHeight = 0;
        // A spacing of 50 makes one and a half lines. The limits keep the result between 1 and 133
        // lines.
        paragraph.lineMultiple = (100 + std::clamp(look.lineSpacing, 0, 13200)) * kLineParts / 100;
    } else {
        paragraph.lineHeight = look.lineSpacing;
        paragraph.lineMultiple = flags & kDoubleSpaced ? 2 * kLineParts : 0;
    }
}

} // namespace

bool C_RtfStyleLanguage::Write(C_Buffer& buffer)
{
    buffer.WriteInt16(language);
    font.WriteNested(buffer);
    for (const int32_t value : {paragraphFlags, first, left, right, before, after, lineSpacing, spacingMode})
        buffer.WriteInt32(value);
    buffer.EndRecord();
    return true;
}

bool C_RtfStyleLanguage::Read(C_Buffer& buffer)
{
    buffer.ReadInt16(language);
    font.ReadNested(buffer);
    for (int32_t* value : {&paragraphFlags, &first, &left, &right, &before, &after, &lineSpacing, &spacingMode})
        buffer.ReadInt32(*value);
    return buffer.NextRecord();
}

bool C_RtfStyle::Write(C_Buffer& buffer)
{
    buffer.WriteStringU(C_StringU(name));
    buffer.WriteInt32(kind);
    buffer.WriteInt32(static_cast<int32_t>(languages.size()));
    // The key is not written, since each look carries its language, from which `Read` makes the
    // key again.
    for (auto& [code, look] : languages)
        look.WriteNested(buffer);
    buffer.EndRecord();
    return true;
}

bool C_RtfStyle::Read(C_Buffer& buffer)
{
    constexpr int32_t kSmallestEntry = 2;
    C_StringU text;
    buffer.ReadStringU(text);
    name = text.GetView();
    buffer.ReadInt32(kind);
    buffer.ReadList(kSmallestEntry, [&] {
        C_RtfStyleLanguage look;
        look.ReadNested(buffer);
        // Of two looks for the same language, the first one stays.
        languages.try_emplace(look.language, look);
    });
    return buffer.NextRecord();
}

const C_RtfStyleLanguage* C_RtfStyle::FindLanguage(int16_t language) const
{
    const auto found = languages.find(language);
    return found == languages.end() ? nullptr : &found->second;
}

bool C_RtfStyleList::Write(C_Buffer& buffer)
{
    buffer.WriteInt32(static_cast<int32_t>(mStyles.size()));
    for (auto& [name, style] : mStyles)
        style.WriteNested(buffer);
    buffer.EndRecord();
    return true;
}

bool C_RtfStyleList::Read(C_Buffer& buffer)
{
    constexpr int32_t kSmallestEntry = 10;
    buffer.ReadList(kSmallestEntry, [&] {
        C_RtfStyle style;
        style.ReadNested(buffer);
        // A style without a name is still read to its end, because the next one begins behind it.
        if (!style.name.empty())
            mStyles.try_emplace(style.name, style);
    });
    return buffer.NextRecord();
}

void C_RtfStyleList::ApplyStyleList(C_RichTextEngine& engine, int16_t language) const
{
    for (const auto& [name, entry] : mStyles) {
        // Fetched anew in each turn, because `DefineStyle` changes the styles of the document.
        const auto& known = engine.GetDocument().styles;
        const auto found = known.find(engine.FindStyle(name));
        S_TextStyle style;
        // Starting from the document's own style keeps what the look does not say, such as the
        // face. A new style starts from the default format.
        if (found != known.end())
            style = found->second;
        else
            style.character = *engine.GetDocument().defaultFormat;
        style.name = name;
        style.kind = entry.kind == kCharacterStyle ? S_TextStyle::Character : S_TextStyle::Paragraph;
        const C_RtfStyleLanguage* look = entry.FindLanguage(language);
        if (!look)
            look = entry.FindLanguage(mSecondLanguage);
        if (look)
            ApplyStyleLook(*look, style);
        engine.DefineStyle(style);
    }
}

C_RtfStyleList& GetRtfStyleList()
{
    static C_RtfStyleList list;
    return list;
}

} // namespace client
