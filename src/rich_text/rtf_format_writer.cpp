/*
 * Turns looks, borders, shading and paragraph formats into RTF control words. Running text comes
 * in through SwitchLook, which writes nothing while the look in mStory still holds; otherwise
 * WriteLook resets with \plain and states the look anew, and WriteFurtherLook adds the part that
 * character styles share. Colours, fonts and authors are written as numbers from mColours, mFonts
 * and mAuthors, which must agree with the tables in the file's head. Since some readers fill gaps
 * from the styles, many properties at their usual value are written where a style differs, so
 * mStory.lookOfStyle must be right before a look is written.
 */
#include "rich_text/rtf_parsing.h"
#include "rich_text/rtf_writing.h"

namespace client {

namespace {

// In the order of UnderlineStyle.
constexpr std::string_view kUnderlineWords[] = {"ul",       "ulw",      "uld",    "uldash",     "uldashd",
                                                "uldashdd", "ulldash",  "ulwave", "ululdbwave", "ulth",
                                                "ulthd",    "ulthdash", "ulhwave"};
// WriteBorder indexes this by the value of BorderStyle, so the order must match.
// BorderStyle::Other is looked up in kOtherBorders instead.
constexpr std::string_view kBorderStyleWords[] = {"brdrnone", "brdrs", "brdrth", "brdrdb", "brdrdot", "brdrdash"};

} // namespace

// The colour table begins with an empty entry, so the first listed colour, number 0, is written as
// 1. The automatic colour writes nothing here; where a style has a text colour,
// WriteWhatStylesHaveNot ends it with \cf0.
void C_RtfWriter::WriteColour(std::string_view word, COLORREF colour)
{
    if (colour != kAutomaticColour)
        mOut.Word(word, static_cast<int64_t>(mColours.Number(colour)) + 1);
}

void C_RtfWriter::WriteBorder(std::string_view side, const S_Border& border)
{
    if (!border)
        return;
    const std::string_view style = border.style == BorderStyle::Other
                                       ? kOtherBorders[border.otherKind]
                                       : kBorderStyleWords[static_cast<size_t>(border.style)];
    // The side comes first, because the words for style, width, distance and colour apply to the
    // border named last.
    mOut << "\\" << side << "\\" << style;
    mOut.Word("brdrw", border.width);
    mOut.WordUnless("brsp", border.distance, 0);
    WriteColour("brdrcf", border.colour);
}

void C_RtfWriter::WriteShading(const S_Shading& shading, std::string_view fill, std::string_view pattern,
                               std::string_view percent)
{
    WriteColour(fill, shading.fill);
    WriteColour(pattern, shading.pattern);
    mOut.WordUnless(percent, shading.percent, 0);
}

// --- Characters -----------------------------------------------------------------------------------------------------

void C_RtfWriter::WriteLookOfStyle(const S_TextStyle& style)
{
    S_CharacterFormat look = style.character;
    // Without a number, WriteLook writes no \cs, and WriteWhatStylesHaveNot does not compare the
    // look with a character style.
    look.styleNumber = 0;
    if (style.kind != S_TextStyle::Character) {
        WriteLook(look);
        return;
    }
    // What the style leaves open is as in the text around the words.
    if (style.saysFace)
        mOut.Word("f", static_cast<int64_t>(mFonts.Number(look.face)));
    // Sizes are in twentieths of a point, while \fs counts half points: 240 becomes \fs24, which
    // is 12 points.
    if (style.saysSize)
        mOut.Word("fs", look.size / 10);
    WriteFurtherLook(look);
}

void C_RtfWriter::WriteLook(const S_CharacterFormat& look)
{
    // \plain takes back the character properties in force, so it must come first. Font and size
    // are then stated in full, as the reader's defaults would hold otherwise.
    mOut << "\\plain";
    mOut.WordUnless("cs", look.styleNumber, 0); // the words that follow change the style's look
    mOut.Word("f", static_cast<int64_t>(mFonts.Number(look.face)));
    mOut.Word("fs", look.size / 10);
    WriteFurtherLook(look);
}

void C_RtfWriter::WriteFurtherLook(const S_CharacterFormat& look)
{
    static constexpr struct
    {
        uint32_t bit;
        std::string_view word;
    } kStyles[] = {
        {kBold, "b"},
        {kItalic, "i"},
        {kDoubleUnderlined, "uldb"},
        {kStruckOut, "strike"},
        {kSuperscript, "super"},
        {kSubscript, "sub"},
        {kHiddenText, "v"},
        {kCapitals, "caps"},
        {kSmallCapitals, "scaps"},
        {kProtectedText, "protect"},
        {kRightToLeft, "rtlch"},
        {kShadowed, "shad"},
        {kOutlined, "outl"},
        {kEmbossed, "embo"},
        {kEngraved, "impr"},
    };
    for (const auto& style : kStyles)
        mOut.WordIf(style.word, look.style & style.bit);
    // Not in the table above, because the word depends on the kind of line. Double underlining has
    // a bit of its own there.
    if (look.style & kUnderlined)
        mOut << "\\" << kUnderlineWords[static_cast<size_t>(look.underline)];
    WriteWhatStylesHaveNot(look);
    WriteColour("ulc", look.underlineColour);
    WriteBorder("chbrdr", look.border);
    WriteChange(look.inserted, "revised", "revauth", "revdttm");
    WriteChange(look.deleted, "deleted", "revauthdel", "revdttmdel");
    WriteColour("cf", look.colour);
    WriteColour("chcbpat", look.background);
    mOut.WordUnless("lang", look.language, 0);
    // \dn takes a positive amount, hence abs(): -60 gives \dn6, three points down.
    if (look.raised)
        mOut.Word(look.raised > 0 ? "up" : "dn", std::abs(look.raised) / 10);
    mOut.WordUnless("expndtw", look.spacing, 0);
    mOut.WordUnless("charscalex", look.scale, 100);
}

// Some programs take from the styles whatever a text does not state itself, so it also states what it does not have.
void C_RtfWriter::WriteWhatStylesHaveNot(const S_CharacterFormat& look)
{
    // Two styles can supply a property: the one in mStory.lookOfStyle and the look's own character
    // style, where number 0 stands for none. Either pointer may be null, and Any() passes over it.
    const auto own = look.styleNumber ? mDocument.styles.find(look.styleNumber) : mDocument.styles.end();
    const S_CharacterFormat* const styles[] = {mStory.lookOfStyle,
                                               own == mDocument.styles.end() ? nullptr : &own->second.character};
    const auto Any = [&styles](const auto& has) {
        return std::ranges::any_of(styles, [&has](const S_CharacterFormat* style) { return style && has(*style); });
    };
    static constexpr struct
    {
        uint32_t bits;
        std::string_view word;
    } kEnds[] = {
        {kBold, "b0"},
        {kItalic, "i0"},
        {kStruckOut, "strike0"},
        {kHiddenText, "v0"},
        {kCapitals, "caps0"},
        {kSmallCapitals, "scaps0"},
        {kProtectedText, "protect0"},
        {kShadowed, "shad0"},
        {kOutlined, "outl0"},
        {kEmbossed, "embo0"},
        {kEngraved, "impr0"},
        {kSuperscript | kSubscript, "nosupersub"},
        {kUnderlined | kDoubleUnderlined, "ulnone"},
    };
    // Text that is not bold in a bold style gets \b0; if neither style is bold, nothing is
    // written. Entries with two bits need both to be missing from the look, so raised text in a
    // style with \sub does not get \nosupersub.
    for (const auto& end : kEnds)
        mOut.WordIf(end.word,
                    !(look.style & end.bits) && Any([&end](const auto& style) { return style.style & end.bits; }));
    using Format = S_CharacterFormat;
    // The same rule for values: spacing 0 over a style with spacing 20 gives \expndtw0, but over a
    // style with spacing 0 nothing.
    const auto Ends = [&](std::string_view word, auto member, auto usual) {
        mOut.WordIf(word, look.*member == usual && Any([=](const Format& style) { return style.*member != usual; }));
    };
    Ends("cf0", &Format::colour, kAutomaticColour);
    Ends("chcbpat0", &Format::background, kAutomaticColour);
    Ends("up0", &Format::raised, 0);
    Ends("expndtw0", &Format::spacing, 0);
    Ends("charscalex100", &Format::scale, 100);
}

void C_RtfWriter::WriteChange(const std::shared_ptr<const S_TextChange>& change, std::string_view word,
                              std::string_view author, std::string_view time)
{
    if (!change)
        return;
    mOut << "\\" << word;
    // 0 refers to the entry "Unknown" with which WriteAuthors begins its table, so listed authors
    // count from 1.
    mOut.Word(author, change->author.empty() ? 0 : static_cast<int64_t>(mAuthors.Number(change->author)) + 1);
    mOut.Word(time, change->time);
}

void C_RtfWriter::SwitchLook(const CharacterFormatPtr& look, std::u16string_view text)
{
    const uint8_t kinds = KindsOfLetters(text);
    // Equal pointers save comparing the looks themselves. A kind of letter that the last words did
    // not cover forces new ones even for an equal look, such as Asian letters behind text without
    // them.
    if ((mStory.look == look || (mStory.look && *mStory.look == *look)) && (kinds & ~mStory.kinds) == 0)
        return;
    WriteLook(*look);
    WriteLookOfOthers(*look, kinds);
    mStory.look = look;
    // Replaces the former kinds instead of adding to them, since the \plain in WriteLook has taken
    // back what was stated for those.
    mStory.kinds = kinds;
}

// Word processors have words of their own for the looks of some kinds of letters.
void C_RtfWriter::WriteLookOfOthers(const S_CharacterFormat& look, uint8_t kinds)
{
    const auto font = static_cast<int64_t>(mFonts.Number(look.face));
    if (kinds & kAsianLetters) {
        // \dbch makes the following \af apply to Asian letters, and \loch goes back to the
        // ordinary ones.
        mOut << "\\dbch";
        mOut.Word("af", font);
        mOut << "\\loch";
    }
    if (kinds & kJoinedLetters) {
        mOut << "\\rtlch";
        mOut.Word("af", font);
        mOut.Word("afs", look.size / 10);
        mOut.WordIf("ab", look.style & kBold);
        mOut.WordIf("ai", look.style & kItalic);
        // Ends the part for right-to-left letters, unless the look itself runs that way and has to
        // stay so.
        mOut.WordIf("ltrch", !(look.style & kRightToLeft));
    }
}

// --- Paragraphs -----------------------------------------------------------------------------------------------------

// Some programs take lengths that are missing here from the paragraph's style.
void C_RtfWriter::WriteParagraphFormat(const S_ParagraphFormat& format, const S_ParagraphFormat& ofStyle)
{
    static constexpr std::string_view kAlignments[] = {"ql", "qc", "qr", "qj"};
    mOut << "\\" << kAlignments[static_cast<size_t>(format.alignment)];
    mOut.WordIf("rtlpar", format.rightToLeft);
    mOut.WordIf("ltrpar", !format.rightToLeft && ofStyle.rightToLeft);
    // Must stand in front of the indents, which may differ from those of the list.
    mOut.WordUnless("ls", format.list, 0);
    if (format.list || format.listLevel) // styles of headings may only state the level
        mOut.Word("ilvl", format.listLevel);
    using P = S_ParagraphFormat;
    static constexpr std::pair<std::string_view, int32_t P::*> kLengths[] = {
        {"li", &P::left}, {"ri", &P::right}, {"fi", &P::first}, {"sb", &P::before}, {"sa", &P::after}};
    for (const auto& [word, length] : kLengths) {
        // A zero is written if the style has another value. In a list, the three indents, whose
        // words have 'i' as second letter, are stated even as zero, or those of the list would
        // hold: \li0 is written, but \sb0 is not.
        if (format.*length != 0 || ofStyle.*length != 0 || (format.list && word[1] == 'i'))
            mOut.Word(word, format.*length);
    }
    WriteLineHeight(format, ofStyle);
    mOut.WordIf("keep", format.keepLines);
    mOut.WordIf("keepn", format.keepWithNext);
    mOut << (format.widowControl ? "\\widctlpar" : "\\nowidctlpar"); // programs differ in what holds without it
    mOut.WordIf("pagebb", format.pageBreakBefore);
    mOut.WordIf("hyphpar0", !format.dividesWords);
    mOut.WordIf("hyphpar", format.dividesWords && !ofStyle.dividesWords);
    mOut.WordIf("contextualspace", format.contextualSpacing);
    // Level 9 is body text, so it is written just to override a heading level of the style.
    if (format.outlineLevel != 9 || ofStyle.outlineLevel != 9)
        mOut.Word("outlinelevel", format.outlineLevel);
    static constexpr std::pair<std::string_view, S_Border S_Borders::*> kSides[] = {{"brdrt", &S_Borders::top},
                                                                                    {"brdrl", &S_Borders::left},
                                                                                    {"brdrb", &S_Borders::bottom},
                                                                                    {"brdrr", &S_Borders::right}};
    for (const auto& [word, side] : kSides) {
        // Covers an empty side when the format or its style has borders; WriteBorder then adds
        // nothing for that side.
        if (!(format.borders.*side) && (format.borders || ofStyle.borders)) // some programs leave room for it
            mOut << "\\" << word << "\\brdrnone";
        WriteBorder(word, format.borders.*side);
    }
    WriteBorder("brdrbtw", format.between);
    WriteShading(format.shading, "cbpat", "cfpat", "shading");
    for (const S_TabStop& tab : format.tabs)
        WriteTab(tab);
}

void C_RtfWriter::WriteLineHeight(const S_ParagraphFormat& format, const S_ParagraphFormat& ofStyle)
{
    // A multiple wins over a height. It counts 240 to a line, so 360 with \slmult1 means one and a
    // half lines, while \slmult0 makes the number a height.
    if (format.lineMultiple) {
        mOut.Word("sl", format.lineMultiple);
        mOut << "\\slmult1";
    } else if (format.lineHeight) {
        mOut.Word("sl", format.lineHeight);
        mOut << "\\slmult0";
    } else if (ofStyle.lineHeight || ofStyle.lineMultiple) {
        // Goes back to automatic line height where the style sets another.
        mOut << "\\sl0\\slmult1";
    }
}

void C_RtfWriter::WriteTab(const S_TabStop& tab)
{
    static constexpr std::string_view kKinds[] = {"", "\\tqc", "\\tqr", "\\tqdec", ""};
    // The words for kind and leader apply to the next \tx or \tb, so the place must be written
    // last.
    mOut << kKinds[tab.kind];
    switch (tab.leader) {
    case u'.': mOut << "\\tldot"; break;
    case 0xB7: mOut << "\\tlmdot"; break;
    case u'-': mOut << "\\tlhyph"; break;
    case u'_': mOut << "\\tlul"; break;
    case u'=': mOut << "\\tleq"; break;
    default: break;
    }
    mOut.Word(tab.kind == S_TabStop::Bar ? "tb" : "tx", tab.place);
}

} // namespace client
