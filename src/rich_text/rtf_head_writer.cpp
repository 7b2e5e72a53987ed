/*
 * Writes the tables at the head of an RTF file, to which the text refers by number: fonts,
 * colours, authors of changes, styles and lists, and also the document's info. A position in
 * mFonts, mColours or mAuthors is the number used elsewhere, shifted by one for colours and
 * authors, whose tables begin with a fixed entry. WriteStyle asks FindBase for a base that can be
 * stated, and StatesAllOf refuses one whose properties would show through. Lists take two steps:
 * WriteList describes a list id once, and WriteListOverride writes the entries that paragraphs
 * name with \ls.
 */
#include "platform/system/code_pages.h"
#include "rich_text/html_styles.h"
#include "rich_text/rtf_writing.h"

namespace client {

void C_RtfWriter::WriteFonts()
{
    mOut << "{\\fonttbl";
    for (size_t number = 0; number < mFonts.Get().size(); ++number) {
        mOut << "{";
        mOut.Word("f", static_cast<int64_t>(number));
        // Fonts of signs get this character set, too. Their signs are written by their places, and other programs
        // would also take the words of fields and shapes in such a font for signs.
        mOut << "\\fnil\\fcharset0";
        mOut.Text(mFonts.Get()[number]);
        // The substitute belongs inside the font's own group, in front of the semicolon that ends
        // the name. Just the first of the other faces is written.
        if (const auto others = mDocument.otherFaces.find(mFonts.Get()[number]); others != mDocument.otherFaces.end()) {
            mOut << "{\\*\\falt";
            mOut.Text(GetFirstFace(Utf8FromWide(others->second)));
            mOut << "}";
        }
        mOut << ";}";
    }
    mOut << "}";
}

void C_RtfWriter::WriteColours()
{
    // The semicolon right behind \colortbl is the empty entry 0, the automatic colour. WriteColour
    // adds 1 to its numbers because of it.
    mOut << "{\\colortbl;";
    for (const COLORREF colour : mColours.Get()) {
        // COLORREF has red in its lowest byte: 0x00FF8000 gives red 0, green 128 and blue 255.
        mOut.Word("red", colour & 0xFF);
        mOut.Word("green", colour >> 8 & 0xFF);
        mOut.Word("blue", colour >> 16 & 0xFF);
        mOut << ";";
    }
    mOut << "}";
}

void C_RtfWriter::WriteAuthors()
{
    if (mAuthors.Get().empty())
        return;
    // "Unknown" is entry 0, which WriteChange uses for changes without an author.
    mOut << "{\\*\\revtbl{Unknown;}";
    for (const std::u16string& author : mAuthors.Get()) {
        mOut << "{";
        mOut.Text(author);
        mOut << ";}";
    }
    mOut << "}";
}

void C_RtfWriter::WriteStyles()
{
    if (mDocument.styles.empty())
        return;
    mOut << "{\\stylesheet";
    for (const auto& [number, style] : mDocument.styles)
        WriteStyle(number, style);
    mOut << "}";
}

void C_RtfWriter::WriteStyle(int32_t number, const S_TextStyle& style)
{
    const int32_t base = FindBase(number, style);
    // Some programs base every style without a base on style 0.
    const int32_t assumed = number ? 0 : -1;
    // Without a base, the style is compared with style 0, so that differences from it are stated
    // too. Style 0 itself is compared with nothing, as -1 is no style.
    const auto under = mDocument.styles.find(base >= 0 ? base : assumed);
    const bool hasUnder = under != mDocument.styles.end();
    const bool isOfParagraphs = style.kind == S_TextStyle::Paragraph;
    // WriteLookOfStyle reaches WriteWhatStylesHaveNot, which compares with this look, so it must
    // be set first.
    mStory.lookOfStyle = hasUnder && isOfParagraphs ? &under->second.character : nullptr;
    static constexpr std::string_view kWords[] = {"s", "*\\cs", "*\\ds", "*\\ts"};
    mOut << "{";
    // A paragraph style without a number is style 0 to a reader, so the word can be left out
    // there.
    if (number != 0 || !isOfParagraphs)
        mOut.Word(kWords[style.kind], number);
    if (isOfParagraphs)
        WriteParagraphFormat(style.paragraph, hasUnder ? under->second.paragraph : S_ParagraphFormat());
    WriteLookOfStyle(style);
    if (base >= 0)
        mOut.Word("sbasedon", base);
    if (style.next >= 0)
        mOut.Word("snext", style.next);
    mOut.Text(style.name);
    mOut << ";}";
}

// Returns the number of the style on which this one is written as based; -1: none.
int32_t C_RtfWriter::FindBase(int32_t number, const S_TextStyle& style) const
{
    // A base must exist, be another style of the same kind, and have nothing that this style
    // cannot override.
    const auto IsBase = [&](int32_t base) {
        const auto found = mDocument.styles.find(base);
        return found != mDocument.styles.end() && base != number && found->second.kind == style.kind &&
               StatesAllOf(style, found->second);
    };
    // If style 5 is based on style 3, but 3 is missing or unsuitable, style 0 is tried instead. A
    // style whose basedOn is not above 0 gets no such substitute.
    if (IsBase(style.basedOn))
        return style.basedOn;
    return style.basedOn > 0 && IsBase(0) ? 0 : -1;
}

// True if a style can be written as based on `base`. Some programs take from the base whatever the style has in
// common with style 0. And no word can take back some properties of a base, so it must not have them.
bool C_RtfWriter::StatesAllOf(const S_TextStyle& style, const S_TextStyle& base) const
{
    using C = S_CharacterFormat;
    using P = S_ParagraphFormat;
    C plain;
    plain.face.clear(); // font and size are always written
    plain.size = 0;
    // For properties that no word takes back: if the base has one, the style must have a value of
    // its own. A base with keepLines is refused for a style without it.
    const auto IsStated = [](const auto& usual, const auto& own, const auto& former, auto... members) {
        return ((own.*members != usual.*members || former.*members == usual.*members) && ...);
    };
    // True if a value equals that of style 0 but not that of the base. With left indents of 0 in
    // style 0, 720 in the base and 0 in the style, some programs would show 720.
    const auto IsTaken = [](const auto& ofAll, const auto& own, const auto& former, auto... members) {
        return ((own.*members == ofAll.*members && former.*members != own.*members) || ...);
    };
    const auto normal = mDocument.styles.find(0);
    const bool isOfText = style.kind == S_TextStyle::Paragraph && normal != mDocument.styles.end();
    // Taking the base itself for `ofAll` makes the checks against style 0 pass, since a value
    // cannot equal the base's and also differ from it.
    const S_TextStyle& ofAll = isOfText ? normal->second : base;
    return IsStated(plain, style.character, base.character, &C::border) &&
           IsStated(P(), style.paragraph, base.paragraph, &P::keepLines, &P::keepWithNext, &P::pageBreakBefore,
                    &P::contextualSpacing, &P::list, &P::borders, &P::shading, &P::tabs) &&
           !(ofAll.character.style & style.character.style & ~base.character.style) &&
           !IsTaken(ofAll.character, style.character, base.character, &C::face, &C::size, &C::colour, &C::background,
                    &C::raised, &C::spacing, &C::scale) &&
           !IsTaken(ofAll.paragraph, style.paragraph, base.paragraph, &P::alignment, &P::left, &P::right, &P::first,
                    &P::before, &P::after, &P::lineHeight, &P::lineMultiple);
}

void C_RtfWriter::WriteLists()
{
    if (mDocument.lists.empty())
        return;
    mOut << "{\\*\\listtable";
    std::vector<int32_t> written;
    for (const auto& [number, list] : mDocument.lists) {
        // Several numbers may share one list id. The first of them supplies the levels, and the
        // others get just an override entry.
        if (std::ranges::find(written, list.id) != written.end())
            continue;
        written.push_back(list.id);
        WriteList(list);
    }
    mOut << "}{\\*\\listoverridetable";
    for (const auto& [number, list] : mDocument.lists)
        WriteListOverride(number, list);
    mOut << "}";
}

void C_RtfWriter::WriteList(const S_TextList& list)
{
    mOut << "{\\list";
    mOut.Word("listtemplateid", list.id);
    // Leaves out unused levels at the end. Stopping at rend() - 1 keeps level 0 even if it is
    // unused, and last.base() points behind the last level to write: with levels 0 and 2 in use,
    // three are written.
    const auto last = std::find_if(list.levels.rbegin(), list.levels.rend() - 1,
                                   [](const S_ListLevel& level) { return level != S_ListLevel(); });
    std::for_each(list.levels.begin(), last.base(), [this](const S_ListLevel& level) { WriteListLevel(level); });
    mOut << "{\\listname";
    mOut.Text(list.name);
    mOut << ";}";
    mOut.Word("listid", list.id);
    mOut << "}";
}

// Paragraphs refer to these entries, of which several may continue the same list.
void C_RtfWriter::WriteListOverride(int32_t number, const S_TextList& list)
{
    mOut << "{\\listoverride";
    mOut.Word("listid", list.id);
    const auto last =
        std::find_if(list.restartAt.rbegin(), list.restartAt.rend(), [](int32_t start) { return start > 0; });
    // Counts up to the last level that restarts: {0, 3, 0} gives 2, with an empty entry for level
    // 0 to keep the positions. Without a restart, last is rend() and the count is 0.
    const auto levels = static_cast<size_t>(list.restartAt.rend() - last);
    mOut.Word("listoverridecount", static_cast<int64_t>(levels));
    for (size_t level = 0; level < levels; ++level) {
        mOut << "{\\lfolevel";
        if (list.restartAt[level] > 0) {
            mOut << "\\listoverridestartat";
            mOut.Word("levelstartat", list.restartAt[level]);
        }
        mOut << "}";
    }
    mOut.Word("ls", number);
    mOut << "}";
}

void C_RtfWriter::WriteListLevel(const S_ListLevel& level)
{
    mOut << "{\\listlevel";
    mOut.Word("levelnfc", level.numberKind);
    mOut.Word("levelnfcn", level.numberKind);
    mOut.Word("leveljc", level.alignment);
    mOut.Word("leveljcn", level.alignment);
    mOut.Word("levelfollow", level.follow);
    mOut.Word("levelstartat", level.start);
    mOut << "{\\leveltext";
    // The text begins with its length. Characters below 9 are no letters but stand for the number
    // of that level, so they go out as bytes.
    mOut.Byte(level.text.size());
    for (const char16_t character : level.text) {
        if (character < 9)
            mOut.Byte(character);
        else
            mOut.Text(std::u16string_view(&character, 1));
    }
    mOut << ";}{\\levelnumbers";
    // Lists where the numbers stand, counted from 1 because the length byte comes first. For "(",
    // 0, ")" the length is 3 and the one position is 2.
    for (size_t place = 0; place < level.text.size(); ++place) {
        if (level.text[place] < 9)
            mOut.Byte(place + 1);
    }
    mOut << ";}";
    if (!level.face.empty())
        mOut.Word("f", static_cast<int64_t>(mFonts.Number(level.face)));
    mOut.WordUnless("fs", level.size / 10, 0);
    // WriteFurtherLook is used without WriteLook, so that no \plain takes back the font and size
    // just written, and a level that states neither gets none.
    S_CharacterFormat look;
    look.style = level.style;
    look.colour = level.colour;
    WriteFurtherLook(look);
    mOut.Word("fi", level.first);
    mOut.Word("li", level.left);
    mOut << "}";
}

void C_RtfWriter::WriteInfo()
{
    if (mDocument.info.empty())
        return;
    mOut << "{\\info";
    for (const auto& [key, text] : mDocument.info) {
        // The key is written as a control word as it stands, so it must be one that \info knows,
        // such as title.
        mOut << "{\\" << key;
        mOut.Text(text);
        mOut << "}";
    }
    mOut << "}";
}

} // namespace client
