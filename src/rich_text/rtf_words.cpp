// What each control word does. Unknown words are skipped, with their group if that is marked as optional.
#include "rich_text/rtf_parsing.h"

#include <algorithm>
#include <array>

namespace client {

namespace {

using R = C_RtfReader;
using Value = std::optional<int32_t>;

// Pairs a control word, written without its backslash and its number, with the function that
// carries it out. The tables are constexpr, so a function has to be a plain one, a template
// instance or a lambda without captures. An empty word marks a free slot in C_WordTable, so an
// entry must not have an empty name.
struct S_Word
{
    std::string_view word;
    RtfWordFunction function;
};

// --- Small helpers for the tables -----------------------------------------------------------------------------------

int16_t Short(int32_t number)
{
    // Numbers beyond 16 bits stop at the nearest end instead of wrapping round: 40000 becomes
    // 32767, where a bare cast would give -25536.
    return static_cast<int16_t>(std::clamp(number, -32768, 32767));
}

// Limits a length to what a page can have.
int32_t Length(Value value, int32_t missing = 0)
{
    constexpr int32_t kLongest = 100'000;
    // A missing number counts as "missing" and is limited as well. The bound also keeps later sums
    // harmlessly small for 32 bits: the width of a shape, its right end less its left one, can
    // reach 200,000 at the most.
    return std::clamp(value.value_or(missing), -kLongest, kLongest);
}

// A switch of the letters: without a number, or with one other than 0, it turns Bit on, and with 0
// off. Others are the bits that exclude this one, and they are cleared only when Bit is turned on.
// So "sub" ends superscript, but "sub0" leaves superscript as it is.
template <uint32_t Bit, uint32_t Others = 0> void Style(R& r, Value value)
{
    uint32_t& style = r.Look().style;
    style = value.value_or(1) ? (style & ~Others) | Bit : style & ~Bit;
}

// Each of these words replaces the line that was there, a double one too, so "uldb" followed by
// "ulwave" leaves a single wavy line. Style then sets the one bit again unless the number is 0.
// "uldb" itself does not come through here but uses Style directly.
template <UnderlineStyle Kind> void Underline(R& r, Value value)
{
    r.Look().style &= ~(kUnderlined | kDoubleUnderlined); // "ul0" ends any line
    Style<kUnderlined>(r, value);
    r.Look().underline = Kind;
}

// Notes that letters were inserted or deleted. Author and time arrive through words of their own,
// which leave isThere alone, so "deleted0" ends the mark without clearing the author or the time.
template <auto Member> void Changed(R& r, Value value)
{
    (r.Look().*Member).isThere = value.value_or(1) != 0;
}

// For words that stand for one fixed character. A number after the word is ignored.
template <char16_t Character> void Put(R& r, Value)
{
    r.Put(Character);
}

// These read shapes as old programs write them: their kind, and colours in three parts.
template <int32_t Type> void OldShape(R& r, Value)
{
    r.Shape().outline.type = Type;
    // Set only together with a kind: a drawing whose group names none of the old shapes does not
    // become drawable through these words.
    r.Shape().isDrawable = true;
}

// Each part of a colour comes in its own word and replaces one byte: red at shift 0, green at 8,
// blue at 16, as COLORREF orders them. From automatic, the parts 255, 128 and 0 give 0x0000FF,
// then 0x0080FF, which blue leaves unchanged.
template <auto Member, int Shift> void OldColour(R& r, Value value)
{
    COLORREF& colour = r.Shape().object.*Member;
    // The automatic colour is a marker and not a mixture, so its bits must not leak into the bytes
    // that are not stated yet. These count as 0 until their words come.
    const COLORREF former = colour == kAutomaticColour ? 0 : colour;
    // Only the lowest eight bits of the number are used, so it cannot spill into the neighbouring
    // parts: 256 counts as 0.
    colour = (former & ~(COLORREF{0xFF} << Shift)) | static_cast<COLORREF>(value.value_or(0) & 0xFF) << Shift;
}

// The place of the frame is dereferenced directly, here and in the words for its position, so
// Frame() has to return a format in which a place is present.
template <S_ObjectPlace::Side Side> void FrameAt(R& r, Value)
{
    r.Frame().place->side = Side;
}

template <TextAlignment Alignment> void Align(R& r, Value)
{
    r.Paragraph().alignment = Alignment;
}

// The type of the member decides how its number is read, so changing a type in a format struct
// also changes the range and the meaning of a missing number. A bool without a number becomes
// true, while other members become 0. Two bytes stop at the ends of int16_t, larger members at the
// limit of Length.
template <class T_Member> void Take(T_Member& member, Value value)
{
    if constexpr (std::is_same_v<T_Member, bool>)
        member = value.value_or(1) != 0;
    else if constexpr (sizeof(T_Member) == 2)
        member = Short(value.value_or(0));
    else
        member = Length(value);
}

template <auto Member> void OfParagraph(R& r, Value value)
{
    Take(r.Paragraph().*Member, value);
}

template <auto Member> void OfRow(R& r, Value value)
{
    Take(r.Row().*Member, value);
}

// These set measures of the section, or of all sections at once.
template <auto Member> void OfSection(R& r, Value value)
{
    Take(r.Section().*Member, value);
}

// The document may be in landscape, and some of its sections not.
template <auto Member> void SizeOfSection(R& r, Value value)
{
    S_SectionFormat& section = r.Section();
    // The new measure has to be stored before the test below, which compares the width with the
    // height.
    Take(section.*Member, value);
    // Can only end landscape, never begin it. In a landscape document of 15840 by 12240,
    // "pgwsxn12240" makes the section square for a moment and keeps the flag, then "pghsxn15840"
    // makes it higher than wide and clears it. Once cleared, it stays so until another word such
    // as "lndscpsxn" sets it.
    if (r.PageOfDocument().landscape)
        section.landscape = section.landscape && section.pageWidth >= section.pageHeight;
}

// The kinds are 0 for decimal numbers, 1 and 2 for large and small Roman ones, 3 and 4 for large
// and small letters. OldNumbers uses the same five values for paragraphs.
template <int32_t Kind> void PageNumbers(R& r, Value)
{
    r.Section().pageNumberKind = Kind;
}

// Writes the number twice, to the section being read and to the page of the document. With the
// second alone, a section that is already open would keep its former measure. With the first
// alone, SizeOfSection could not tell that the document is in landscape.
template <auto Member> void OfDocument(R& r, Value value)
{
    Take(r.Section().*Member, value);
    Take(r.PageOfDocument().*Member, value);
}

template <auto Member> void OfPicture(R& r, Value value)
{
    r.Picture().*Member = Length(value);
}

// Only for a metafile does the number after the word count: it is the mapping mode, 1 if missing.
// The other kinds leave metafileMapping as it was.
template <S_TextObject::PictureKind Kind> void PictureKind(R& r, Value value)
{
    r.Picture().pictureKind = Kind;
    if (Kind == S_TextObject::Metafile)
        r.Picture().metafileMapping = value.value_or(1);
}

// Puts an object into the text that carries nothing but its kind, such as the page number or the
// date. Its other members keep their defaults.
template <S_TextObject::Kind Kind> void Object(R& r, Value)
{
    S_TextObject object;
    object.kind = Kind;
    r.PutObject(std::move(object));
}

template <RtfTarget Target> void Begin(R& r, Value)
{
    r.BeginTarget(Target);
}

template <HeaderKind Kind> void Header(R& r, Value)
{
    r.BeginHeader(Kind);
}

void Skip(R& r, Value)
{
    r.SkipGroup();
}

// Not the same as leaving the word out of the tables: an unknown word in a group marked as
// optional would take the whole group with it. Listed with this function, "shppict" or "moMath"
// has no effect of its own, and what its group holds is still read.
void Nothing(R&, Value) {}

// Chooses the border that the following words describe and empties it, so that nothing of a former
// description remains. Side is a null pointer where a border has no sides to choose from, as with
// letters or the line between paragraphs.
template <R::BorderOf Of, S_Border S_Borders::*Side = nullptr> void BorderAt(R& r, Value)
{
    // Both have to be set before ChangeBorder is called, as it has no other way to learn which
    // border is meant.
    r.borderOf = Of;
    r.borderSide = Side;
    r.ChangeBorder([](S_Border& border) { border = {}; });
}

template <BorderStyle Kind> void BorderKind(R& r, Value)
{
    r.ChangeBorder([](S_Border& border) { border.style = Kind; });
}

// Negative numbers become 0 and large ones Most, so "brdrw300" gives a width of 255. Most has to
// fit into int16_t for the limit to hold after Short.
template <int16_t S_Border::*Member, int32_t Most> void OfBorder(R& r, Value value)
{
    const int16_t number = Short(std::clamp(value.value_or(0), 0, Most));
    r.ChangeBorder([number](S_Border& border) { border.*Member = number; });
}

// Kind and leader come before the position and are collected in nextTab. The tab itself is added
// by "tx" or "tb", so in "tqr", "tldot", "tx9000" the first two words describe the tab at 9000.
template <S_TabStop::Kind Kind> void TabKind(R& r, Value)
{
    r.nextTab.kind = Kind;
}

template <char16_t Leader> void TabLeader(R& r, Value)
{
    r.nextTab.leader = Leader;
}

template <S_CellFormat::Vertical Place> void CellVertical(R& r, Value)
{
    r.Cell().vertical = Place;
}

// The same function serves both directions: "across" for cells merged within a row, "down" for
// cells merged over several rows. First marks the cell that begins the merged area and Continued
// one that belongs to it.
template <CellMerge S_CellFormat::*Direction, CellMerge Merge> void Merged(R& r, Value)
{
    r.Cell().*Direction = Merge;
}

// Length supplies 0 for a missing number and Short then limits the rest to 16 bits. Which side a
// word really means is settled in kTableWords, where left and top are exchanged.
template <int16_t S_CellFormat::*Side> void CellPadding(R& r, Value value)
{
    r.Cell().*Side = Short(Length(value));
}

template <size_t Index> void InfoText(R& r, Value)
{
    // The position of a key is the Index that kGroupWords passes for its word, so both have to
    // change together: "doccomm" is InfoText<6> because it is the seventh key here.
    static constexpr std::array kKeys = {"title", "subject", "author", "keywords", "company", "category", "doccomm"};
    r.BeginTarget(RtfTarget::Info);
    r.infoKey = kKeys[Index];
}

// Says which letters the words "af", "afs", "ab" and "ai" are about from now on. It changes
// nothing visible by itself: after "dbch", "af5" sets the font of Asian letters, after "rtlch"
// that of joined ones.
template <LetterKinds Kind> void Naming(R& r, Value)
{
    r.Look().named = Kind;
}

// Changes the style of the kind of letters that was named last.
template <uint32_t Bit> void OtherStyle(R& r, Value value)
{
    S_RtfLook& look = r.Look();
    // Same rule as in Style: a missing number turns the bit on, 0 turns it off.
    const auto Changed = [&](uint32_t style) { return value.value_or(1) ? style | Bit : style & ~Bit; };
    if (look.named == kAsianLetters) {
        // asianStyle may be absent, and the first such word starts from no style at all. Even
        // "ab0" then leaves a value, 0, which is not the same as an absent one.
        look.asianStyle = Changed(look.asianStyle.value_or(0));
        return;
    }
    // Letters named as plain come here too, not only joined ones. The flag tells that something
    // was stated for joined letters, even if the number was 0.
    look.hasJoined = true;
    look.joinedStyle = Changed(look.joinedStyle);
}

// The distance between paragraphs in pages of the web.
constexpr int32_t kAutomaticDistance = 280;

// These words are only kept for other programs.
constexpr std::string_view kOthersOfSection[] = {
    "sbkodd",     "sbkeven",      "sbkcol",     "linemod",    "linex",     "linestarts",  "linerestart", "lineppage",
    "linecont",   "pgbrdrhead",   "pgbrdrfoot", "pgbrdrsnap", "vertalc",   "vertalb",     "vertalj",     "guttersxn",
    "margmirsxn", "sectunlocked", "rtlsect",    "sftnstart",  "sftnrstpg", "sftnrestart", "sftnrstcont", "sftnnar",
    "sftnnalc",   "sftnnauc",     "sftnnrlc",   "sftnnruc",   "sftnnchi",
};
// The position of a name becomes the Index of its function, and kOtherDocumentWords makes the
// entries from this list, so a new name needs no further line. A name that also stands in one of
// the tables above would replace the function given there, since C_WordTable adds these words
// last.
constexpr std::string_view kOthersOfDocument[] = {
    "margmirror",       "gutter",           "gutterprl",     "formprot",
    "allprot",          "readprot",         "annotprot",     "revprot",
    "enforceprot",      "protlevel",        "formshade",     "viewbksp",
    "ftnrstpg",         "ftnrestart",       "ftnnar",        "ftnnalc",
    "ftnnauc",          "ftnnrlc",          "ftnnruc",       "ftnnchi",
    "aftnstart",        "aftnnar",          "aftnnalc",      "aftnnauc",
    "aftnnrlc",         "aftnnruc",         "aftnnchi",      "enddoc",
    "aenddoc",          "endnotes",         "aendnotes",     "ftntj",
    "aftntj",           "rtldoc",           "hyphauto",      "hyphhotz",
    "hyphconsec",       "hyphcaps",         "expshrtn",      "noxlattoyen",
    "lnbrkrule",        "noultrlspc",       "useltbaln",     "ftnlytwnine",
    "nolnhtadjtbl",     "lyttblrtgr",       "nospaceforul",  "splytwnine",
    "alntblind",        "dntblnsbdb",       "lytcalctblwd",  "nobrkwrptbl",
    "allowfieldendsel", "snaptogridincell", "wrppunct",      "asianbrkrule",
    "newtblstyruls",    "nogrowautofit",    "utinl",         "noindnmbrts",
    "notvatxbx",        "notcvasp",         "indrlsweleven", "krnprsnet",
    "nocxsptable",      "notbrkcnstfrctbl", "felnbrelev",    "noafcnsttbl",
    "cachedcolbal",     "hwelev",           "afelev",        "spltpgpar",
};

template <size_t Index> void OtherOfSection(R& r, Value value)
{
    // Passes the number on as an optional and not as a plain value, so that a word without a
    // number stays distinct from one with 0.
    r.KeepWord(r.Section().others, kOthersOfSection[Index], value);
}

template <size_t Index> void OtherOfDocument(R& r, Value value)
{
    r.KeepWord(r.Document().others, kOthersOfDocument[Index], value);
}

template <size_t Index> void OtherBorder(R& r, Value)
{
    r.ChangeBorder([](S_Border& border) {
        border.style = BorderStyle::Other;
        // The index in kOtherBorders stands for the name of the border, so the order of that list
        // matters to whoever reads otherKind.
        border.otherKind = Index;
    });
}

template <int32_t Kind> void OldNumbers(R& r, Value)
{
    r.oldList.numberKind = Kind;
}

// The number is turned into a colour at once, so the table of colours has to be read by then. The
// words for letters, such as "cf" and "cb", store the number itself instead.
template <COLORREF S_Shading::*Colour> void OfParagraphShading(R& r, Value value)
{
    r.Paragraph().shading.*Colour = r.BackgroundOf(value.value_or(0));
}

template <COLORREF S_Shading::*Colour> void OfCellShading(R& r, Value value)
{
    r.Cell().shading.*Colour = r.BackgroundOf(value.value_or(0));
}

// Handles "up" (1) and "dn" (-1), whose number counts half points, 6 if missing. The size from
// "updnprop" is taken and reset to 0 in one step, so that it holds for one such word and not for
// later ones.
template <int Direction> void Raised(R& r, Value value)
{
    // The word before says how large the letters are, in hundredths of a percent. If that ends with 1, the program that
    // wrote the file also chose the height.
    const int32_t size = std::exchange(r.sizeOfRaised, 0);
    S_RtfLook& look = r.Look();
    // "updnprop5801" and "up6" give 5801, which ends with 1, so the text becomes ordinary
    // superscript without a height or size of its own. With "up0" there is nothing to raise, and
    // the lines below store a height of 0.
    if (size % 100 == 1 && value.value_or(6) != 0) {
        look.style |= Direction > 0 ? kSuperscript : kSubscript;
        return;
    }
    // Half points become twentieths of a point: "up6" gives 60 and "dn6" gives -60. The limit of
    // 1000 allows 10000 at the most, which fits into 16 bits.
    look.raised = Short(std::clamp(value.value_or(6), 0, 1000) * 10 * Direction);
    // "updnprop5800" gives 58 percent. Without that word the size is 0 and the letters keep their
    // full size. Values above 100 percent are cut to 100.
    look.percent = size < 100 ? 100 : Short(std::min(size / 100, 100));
}

// --- The words ------------------------------------------------------------------------------------------------------

constexpr S_Word kCharacterWords[] = {
    {"plain",
     [](R& r, Value) {
         // The reset has to come first, since the steps below change the fresh look: the other way
         // round it would wipe out what they set.
         r.ResetLook();
         if (r.Group().atEnd == RtfGroupEnd::ListLevel)
             r.Look().halfPoints = 0; // the number is as large as its text
         // Only in the text itself does the style of the paragraph come back after the reset.
         // Elsewhere, for instance in the table of styles, "plain" leaves the bare look.
         if (r.Group().target == RtfTarget::Story)
             r.UseStyle(r.Group().paragraph->styleNumber);
     }},
    {"b", Style<kBold>},
    {"i", Style<kItalic>},
    {"ul", Underline<UnderlineStyle::Plain>},
    {"ulw", Underline<UnderlineStyle::Words>},
    {"uld", Underline<UnderlineStyle::Dotted>},
    {"uldash", Underline<UnderlineStyle::Dashed>},
    {"uldashd", Underline<UnderlineStyle::DashDotted>},
    {"uldashdd", Underline<UnderlineStyle::DashDotDotted>},
    {"ulldash", Underline<UnderlineStyle::LongDashed>},
    {"ulwave", Underline<UnderlineStyle::Wavy>},
    {"ululdbwave", Underline<UnderlineStyle::DoubleWavy>},
    {"ulth", Underline<UnderlineStyle::Thick>},
    {"ulthd", Underline<UnderlineStyle::ThickDotted>},
    {"ulthdash", Underline<UnderlineStyle::ThickDashed>},
    {"ulthdashd", Underline<UnderlineStyle::ThickDashed>},
    {"ulthdashdd", Underline<UnderlineStyle::ThickDashed>},
    {"ulthldash", Underline<UnderlineStyle::ThickDashed>},
    {"ulhwave", Underline<UnderlineStyle::ThickWavy>},
    {"uldb", Style<kDoubleUnderlined, kUnderlined>},
    {"ulc", [](R& r, Value value) { r.Look().underlineColour = value.value_or(0); }},
    {"ulnone", [](R& r, Value) { r.Look().style &= ~(kUnderlined | kDoubleUnderlined); }},
    {"strike", Style<kStruckOut>},
    {"striked", Style<kStruckOut>},
    {"shad", Style<kShadowed>},
    {"outl", Style<kOutlined>},
    {"embo", Style<kEmbossed, kEngraved>},
    {"impr", Style<kEngraved, kEmbossed>},
    {"revised", Changed<&S_RtfLook::inserted>},
    {"revauth", [](R& r, Value value) { r.Look().inserted.author = Short(value.value_or(0)); }},
    {"revdttm", [](R& r, Value value) { r.Look().inserted.time = value.value_or(0); }},
    {"deleted", Changed<&S_RtfLook::deleted>},
    {"revauthdel", [](R& r, Value value) { r.Look().deleted.author = Short(value.value_or(0)); }},
    {"revdttmdel", [](R& r, Value value) { r.Look().deleted.time = value.value_or(0); }},
    {"super", Style<kSuperscript, kSubscript>},
    {"sub", Style<kSubscript, kSuperscript>},
    {"nosupersub", [](R& r, Value) { r.Look().style &= ~(kSuperscript | kSubscript); }},
    {"v", Style<kHiddenText>},
    {"caps", Style<kCapitals>},
    {"scaps", Style<kSmallCapitals>},
    {"protect", Style<kProtectedText>},
    {"rtlch",
     [](R& r, Value) {
         // Besides the direction, this names the joined letters, so that the words "af", "afs",
         // "ab" and "ai" after it go to them. "ltrch" undoes both.
         r.Look().style |= kRightToLeft;
         r.Look().named = kJoinedLetters;
     }},
    {"ltrch",
     [](R& r, Value) {
         r.Look().style &= ~kRightToLeft;
         r.Look().named = kPlainLetters;
     }},
    {"loch", Naming<kPlainLetters>},
    {"hich", Naming<kPlainLetters>},
    {"dbch", Naming<kAsianLetters>},
    {"af",
     [](R& r, Value value) {
         S_RtfLook& look = r.Look();
         // Chooses the font by the letters named last. After "loch", "hich" or "ltrch" neither
         // condition holds and the word has no effect, unlike "afs" and "ab", which then count for
         // joined letters.
         if (look.named == kAsianLetters)
             look.asianFont = value.value_or(0);
         if (look.named == kJoinedLetters) {
             look.joinedFont = value.value_or(0);
             look.hasJoined = true;
         }
     }},
    {"afs",
     [](R& r, Value value) {
         // The size counts half points, so a missing number means 24, or 12 points. It goes to the
         // Asian letters if they were named last and to the joined ones in every other case.
         S_RtfLook& look = r.Look();
         (look.named == kAsianLetters ? look.asianHalfPoints : look.joinedHalfPoints) = value.value_or(24);
         // A size for Asian letters says nothing about joined ones and must leave the flag as it
         // was. It is never cleared here.
         look.hasJoined = look.hasJoined || look.named != kAsianLetters;
     }},
    {"ab", OtherStyle<kBold>},
    {"ai", OtherStyle<kItalic>},
    {"f",
     [](R& r, Value value) {
         (r.Group().target == RtfTarget::Fonts ? r.fontNumber : r.Look().font) = value.value_or(0);
     }},
    {"fs", [](R& r, Value value) { r.Look().halfPoints = value.value_or(24); }},
    {"cf", [](R& r, Value value) { r.Look().colour = value.value_or(0); }},
    {"cb", [](R& r, Value value) { r.Look().background = value.value_or(0); }},
    {"chcbpat", [](R& r, Value value) { r.Look().background = value.value_or(0); }},
    {"highlight", [](R& r, Value value) { r.Look().background = value.value_or(0); }},
    {"cs",
     [](R& r, Value value) {
         // In the text this is all that happens: the letters remember the number of their style.
         // Within the table of styles the same word also opens a definition, so its number, its
         // kind and the place reached by the reader are noted.
         r.Look().styleNumber = Short(value.value_or(0));
         if (r.Group().target == RtfTarget::Styles) {
             r.styleNumber = value.value_or(0);
             r.endOfStyleWord = r.GetPlace();
             r.style.kind = S_TextStyle::Character;
         }
     }},
    {"lang", [](R& r, Value value) { r.Look().language = Short(value.value_or(0)); }},
    {"up", Raised<1>},
    {"dn", Raised<-1>},
    {"updnprop", [](R& r, Value value) { r.sizeOfRaised = value.value_or(0); }},
    {"expnd", [](R& r, Value value) { r.Look().spacing = Short(std::clamp(value.value_or(0), -1000, 1000) * 5); }},
    {"expndtw", [](R& r, Value value) { r.Look().spacing = Short(Length(value)); }},
    {"charscalex", [](R& r, Value value) { r.Look().scale = Short(std::clamp(value.value_or(100), 1, 600)); }},
};

// Words that put something into the text. Most stand for a single character, while "chpgn",
// "chdate" and "chtime" put an object that only states its kind. "uc" puts nothing: it stores in
// the group how many replacement characters belong to a "u", from 0 to 100.
constexpr S_Word kSymbolWords[] = {
    {"tab", Put<u'\t'>},
    {"line", [](R& r, Value) { r.BreakLine(); }},
    {"page", Put<kPageBreak>},
    {"column", Put<kColumnBreak>},
    {"emdash", Put<0x2014>},
    {"endash", Put<0x2013>},
    {"emspace", Put<0x2003>},
    {"enspace", Put<0x2002>},
    {"qmspace", Put<0x2005>},
    {"bullet", Put<0x2022>},
    {"lquote", Put<0x2018>},
    {"rquote", Put<0x2019>},
    {"ldblquote", Put<0x201C>},
    {"rdblquote", Put<0x201D>},
    {"zwj", Put<0x200D>},
    {"zwnj", Put<0x200C>},
    {"zwbo", Put<0x200B>},
    {"zwnbo", Put<0x2060>},
    {"ltrmark", Put<0x200E>},
    {"rtlmark", Put<0x200F>},
    {"chpgn", Object<S_TextObject::PageNumber>},
    {"chdate", Object<S_TextObject::Date>},
    {"chtime", Object<S_TextObject::Time>},
    {"chftn", [](R& r, Value) { r.PutNoteNumber(); }},
    {"u",
     [](R& r, Value value) {
         // Without a number there is no character to put. The number is handed on as read,
         // negative ones included, which RTF uses for UTF-16 units above 32767.
         if (value)
             r.PutUnicode(*value);
     }},
    {"uc", [](R& r, Value value) { r.Group().replacedCharacters = std::clamp(value.value_or(1), 0, 100); }},
};

constexpr S_Word kParagraphWords[] = {
    {"par",
     [](R& r, Value) {
         // Within a named field the end of a paragraph becomes a line break, so the field is not
         // torn apart over two paragraphs. Both parts of the test are needed, since outside of
         // fields the pointer is null.
         if (r.Group().field && r.Group().field->isNamed)
             r.Put(kLineBreak);
         else
             r.EndParagraph(ParagraphEnd::Paragraph);
     }},
    {"sect", [](R& r, Value) { r.EndSection(); }},
    {"pard", [](R& r, Value) { r.ResetParagraph(); }},
    {"ql", Align<TextAlignment::Left>},
    {"qc", Align<TextAlignment::Centre>},
    {"qr", Align<TextAlignment::Right>},
    {"qj", Align<TextAlignment::Justified>},
    {"qd", Align<TextAlignment::Justified>},
    {"li", OfParagraph<&S_ParagraphFormat::left>},
    {"lin", OfParagraph<&S_ParagraphFormat::left>},
    {"ri", OfParagraph<&S_ParagraphFormat::right>},
    {"rin", OfParagraph<&S_ParagraphFormat::right>},
    {"fi", OfParagraph<&S_ParagraphFormat::first>},
    {"sb", OfParagraph<&S_ParagraphFormat::before>},
    {"sa", OfParagraph<&S_ParagraphFormat::after>},
    {"sbauto",
     [](R& r, Value value) {
         // "sbauto0" does nothing, so the distance that "sb" gave remains.
         if (value.value_or(1))
             r.Paragraph().before = kAutomaticDistance;
     }},
    {"saauto",
     [](R& r, Value value) {
         // This looks at the distance before the paragraph, so it depends on "sbauto" having been
         // read: "sbauto1" and "saauto1" in this order give 280 before and 0 after, while
         // "saauto1" alone gives 280 after. With 0 the distance from "sa" remains.
         if (value.value_or(1)) // only the larger distance of both paragraphs counts
             r.Paragraph().after = r.Paragraph().before == kAutomaticDistance ? 0 : kAutomaticDistance;
     }},
    {"sl",
     [](R& r, Value value) {
         // 1000 means "as high as the highest character"
         r.Paragraph().lineHeight = value.value_or(0) == 1000 ? 0 : Length(value);
         // A new height ends a multiple set before. "slmult" comes after "sl" and may turn this
         // height into a multiple again.
         r.Paragraph().lineMultiple = 0;
     }},
    {"slmult",
     [](R& r, Value value) {
         // Moves the number of "sl" from the height to the multiple: "sl360" and "slmult1" first
         // give a height of 360, then a multiple of 360 and a height of 0, which is one and a half
         // lines, as 240 is one. A negative height gives a multiple of 0. With "slmult0" the
         // height stays.
         if (value.value_or(0) == 1) {
             r.Paragraph().lineMultiple = r.Paragraph().lineHeight > 0 ? r.Paragraph().lineHeight : 0;
             // Has to come after the line above, which still reads the height.
             r.Paragraph().lineHeight = 0;
         }
     }},
    {"keep", OfParagraph<&S_ParagraphFormat::keepLines>},
    {"keepn", OfParagraph<&S_ParagraphFormat::keepWithNext>},
    {"widctlpar", OfParagraph<&S_ParagraphFormat::widowControl>},
    {"nowidctlpar", [](R& r, Value) { r.Paragraph().widowControl = false; }},
    {"widowctrl", [](R& r, Value value) { r.PlainParagraph().widowControl = value.value_or(1) != 0; }},
    {"pagebb", OfParagraph<&S_ParagraphFormat::pageBreakBefore>},
    {"hyphpar", OfParagraph<&S_ParagraphFormat::dividesWords>},
    {"nohyphpar", [](R& r, Value) { r.Paragraph().dividesWords = false; }},
    {"contextualspace", OfParagraph<&S_ParagraphFormat::contextualSpacing>},
    {"outlinelevel", OfParagraph<&S_ParagraphFormat::outlineLevel>},
    {"rtlpar", OfParagraph<&S_ParagraphFormat::rightToLeft>},
    {"ltrpar", [](R& r, Value) { r.Paragraph().rightToLeft = false; }},
    {"s",
     [](R& r, Value value) {
         // The word has two meanings. In the text it applies a style to the paragraph, while in
         // the table of styles it opens the definition of one, so there the number and the reading
         // place are only recorded.
         if (r.Group().target != RtfTarget::Styles) {
             r.UseStyle(Short(value.value_or(0)));
             return;
         }
         r.Paragraph().styleNumber = Short(value.value_or(0));
         r.styleNumber = value.value_or(0);
         r.endOfStyleWord = r.GetPlace();
     }},
    {"ds",
     [](R& r, Value value) {
         // Styles of sections, and of tables below, only get a number and a kind. Unlike "s" and
         // "cs", they do not note the reading place.
         r.styleNumber = value.value_or(0);
         r.style.kind = S_TextStyle::Section;
     }},
    {"ts",
     [](R& r, Value value) {
         r.styleNumber = value.value_or(0);
         r.style.kind = S_TextStyle::Table;
     }},
    {"sbasedon", [](R& r, Value value) { r.BaseStyleOn(value.value_or(-1)); }},
    {"snext", [](R& r, Value value) { r.style.next = value.value_or(-1); }},
    {"ls",
     [](R& r, Value value) {
         // In the table of overrides, "ls" gives the number under which the override is known and
         // completes it. In a paragraph the same number is looked up, so the overrides have to be
         // read before the text that refers to them.
         if (r.Group().target == RtfTarget::ListOverrides)
             r.FinishListOverride(value.value_or(0));
         else
             r.Paragraph().list = r.FindList(value.value_or(0));
     }},
    {"ilvl", [](R& r, Value value) { r.Paragraph().listLevel = Short(std::clamp(value.value_or(0), 0, 8)); }},
    {"listtext", Begin<RtfTarget::ListText>},
    {"pntext", Begin<RtfTarget::ListText>},
    {"pn", [](R& r, Value) { r.BeginOldList(); }},
    {"pnlvlblt", OldNumbers<23>},
    {"pndec", OldNumbers<0>},
    {"pnucrm", OldNumbers<1>},
    {"pnlcrm", OldNumbers<2>},
    {"pnucltr", OldNumbers<3>},
    {"pnlcltr", OldNumbers<4>},
    {"pnstart", [](R& r, Value value) { r.oldList.start = std::max(value.value_or(1), 0); }},
    {"pnf", [](R& r, Value value) { r.Look().font = value.value_or(0); }},
    {"pntxtb", [](R& r, Value) { r.BeginOldNumberText(RtfTarget::BeforeOldNumber); }},
    {"pntxta", [](R& r, Value) { r.BeginOldNumberText(RtfTarget::BehindOldNumber); }},
    {"tx", [](R& r, Value value) { r.AddTab(Length(value)); }},
    {"tb",
     [](R& r, Value value) {
         // Set just before the tab is added, so a kind chosen earlier, by "tqr" for instance, does
         // not count for a bar.
         r.nextTab.kind = S_TabStop::Bar;
         r.AddTab(Length(value));
     }},
    {"tqc", TabKind<S_TabStop::Centre>},
    {"tqr", TabKind<S_TabStop::Right>},
    {"tqdec", TabKind<S_TabStop::Decimal>},
    {"tldot", TabLeader<u'.'>},
    {"tlmdot", TabLeader<0xB7>},
    {"tlhyph", TabLeader<u'-'>},
    {"tlul", TabLeader<u'_'>},
    {"tlth", TabLeader<u'_'>},
    {"tleq", TabLeader<u'='>},
    {"cbpat", OfParagraphShading<&S_Shading::fill>},
    {"cfpat", OfParagraphShading<&S_Shading::pattern>},
    {"shading",
     [](R& r, Value value) { r.Paragraph().shading.percent = Short(std::clamp(value.value_or(0), 0, 10000)); }},
};

// A word for a place comes first and the words for kind, width, distance and colour then apply to
// it: "brdrl", "brdrs", "brdrw10" describe the left border of a paragraph. The words for borders
// of whole rows choose Nothing, so that the description behind them does not end up in the border
// chosen before.
constexpr S_Word kBorderWords[] = {
    {"brdrl", BorderAt<R::BorderOf::Paragraph, &S_Borders::left>},
    {"brdrt", BorderAt<R::BorderOf::Paragraph, &S_Borders::top>},
    {"brdrr", BorderAt<R::BorderOf::Paragraph, &S_Borders::right>},
    {"brdrb", BorderAt<R::BorderOf::Paragraph, &S_Borders::bottom>},
    {"brdrbtw", BorderAt<R::BorderOf::BetweenParagraphs>},
    {"box", BorderAt<R::BorderOf::AroundParagraph>},
    {"chbrdr", BorderAt<R::BorderOf::Letters>},
    {"clbrdrl", BorderAt<R::BorderOf::Cell, &S_Borders::left>},
    {"clbrdrt", BorderAt<R::BorderOf::Cell, &S_Borders::top>},
    {"clbrdrr", BorderAt<R::BorderOf::Cell, &S_Borders::right>},
    {"clbrdrb", BorderAt<R::BorderOf::Cell, &S_Borders::bottom>},
    {"pgbrdrl", BorderAt<R::BorderOf::Page, &S_Borders::left>},
    {"pgbrdrt", BorderAt<R::BorderOf::Page, &S_Borders::top>},
    {"pgbrdrr", BorderAt<R::BorderOf::Page, &S_Borders::right>},
    {"pgbrdrb", BorderAt<R::BorderOf::Page, &S_Borders::bottom>},
    {"pgbrdropt",
     [](R& r, Value value) {
         // The number is a set of bits of which only this one is used: 32 and 42 (32 + 8 + 2)
         // measure the borders from the edge of the paper, 0 and 10 do not.
         constexpr int32_t kFromPaper = 32;
         r.Section().bordersFromPaper = value.value_or(0) & kFromPaper;
     }},
    // Borders of a row as a whole are ignored, since each cell states its own as well.
    {"trbrdrl", BorderAt<R::BorderOf::Nothing>},
    {"trbrdrt", BorderAt<R::BorderOf::Nothing>},
    {"trbrdrr", BorderAt<R::BorderOf::Nothing>},
    {"trbrdrb", BorderAt<R::BorderOf::Nothing>},
    {"trbrdrh", BorderAt<R::BorderOf::Nothing>},
    {"trbrdrv", BorderAt<R::BorderOf::Nothing>},
    {"brdrs", BorderKind<BorderStyle::Single>},
    {"brdrhair", BorderKind<BorderStyle::Single>},
    {"brdrth", BorderKind<BorderStyle::Thick>},
    {"brdrdb", BorderKind<BorderStyle::Double>},
    {"brdrdot", BorderKind<BorderStyle::Dotted>},
    {"brdrdash", BorderKind<BorderStyle::Dashed>},
    {"brdrdashsm", BorderKind<BorderStyle::Dashed>},
    {"brdrdashd", BorderKind<BorderStyle::Dashed>},
    {"brdrdashdd", BorderKind<BorderStyle::Dashed>},
    {"brdrnil", BorderKind<BorderStyle::None>},
    {"brdrnone", BorderKind<BorderStyle::None>},
    {"brdrtbl", BorderKind<BorderStyle::None>},
    {"brdrw", OfBorder<&S_Border::width, 255>},
    {"brsp", OfBorder<&S_Border::distance, 2000>},
    {"brdrcf",
     [](R& r, Value value) {
         // The colour is looked up once and copied into the lambda, so the border holds the colour
         // itself and not its number in the table.
         const COLORREF colour = r.ColourOf(value.value_or(0));
         r.ChangeBorder([colour](S_Border& border) { border.colour = colour; });
     }},
};

// A row is described from "trowd" on, cell by cell: the words starting with "cl" fill the cell
// that is open, and "cellx" finishes it with the position of its right edge. They must therefore
// stand before their "cellx". "intbl" raises the depth to at least 1 but keeps a deeper one, while
// "itap" sets it outright, from 0 to 30.
constexpr S_Word kTableWords[] = {
    {"trowd", [](R& r, Value) { r.ResetRow(); }},
    {"intbl", [](R& r, Value) { r.Group().tableDepth = std::max<int16_t>(r.Group().tableDepth, 1); }},
    {"itap", [](R& r, Value value) { r.Group().tableDepth = Short(std::clamp(value.value_or(0), 0, 30)); }},
    {"cell", [](R& r, Value) { r.EndCell(1); }},
    {"nestcell", [](R& r, Value) { r.EndCell(2); }},
    {"row", [](R& r, Value) { r.EndRow(); }},
    {"nestrow", [](R& r, Value) { r.EndRow(); }},
    {"nesttableprops", [](R& r, Value) { r.BeginNestedRow(); }},
    {"nonesttables", Skip},
    {"cellx", [](R& r, Value value) { r.FinishCell(Length(value)); }},
    {"trleft", OfRow<&S_RowFormat::left>},
    {"trgaph",
     [](R& r, Value value) {
         // One number for both sides: "trgaph108" gives 108 on the left and on the right.
         // "trpaddl" and "trpaddr" change one side each, and whichever word comes last counts.
         r.Row().paddingLeft = r.Row().paddingRight = Short(std::clamp(value.value_or(0), 0, 5000));
     }},
    {"trrh", OfRow<&S_RowFormat::height>},
    {"trhdr", OfRow<&S_RowFormat::isHeader>},
    {"trkeep", OfRow<&S_RowFormat::keepTogether>},
    {"rtlrow", OfRow<&S_RowFormat::rightToLeft>},
    {"trql", [](R& r, Value) { r.Row().alignment = TextAlignment::Left; }},
    {"trqc", [](R& r, Value) { r.Row().alignment = TextAlignment::Centre; }},
    {"trqr", [](R& r, Value) { r.Row().alignment = TextAlignment::Right; }},
    {"trpaddl", OfRow<&S_RowFormat::paddingLeft>},
    {"trpaddt", OfRow<&S_RowFormat::paddingTop>},
    {"trpaddr", OfRow<&S_RowFormat::paddingRight>},
    {"trpaddb", OfRow<&S_RowFormat::paddingBottom>},
    {"trautofit", [](R& r, Value value) { r.rowFitsTexts = value.value_or(1) != 0; }},
    {"clftsWidth",
     [](R& r, Value value) {
         // A cell fits its text only if "trautofit" has already allowed it for the row and the
         // width is of this kind. So "trautofit" has to come first, and "clftsWidth3" turns the
         // flag off again.
         constexpr int32_t kAutomatic = 1;
         r.Cell().fitsText = r.rowFitsTexts && value.value_or(0) == kAutomatic;
     }},
    {"clmgf", Merged<&S_CellFormat::across, CellMerge::First>},
    {"clmrg", Merged<&S_CellFormat::across, CellMerge::Continued>},
    {"clvmgf", Merged<&S_CellFormat::down, CellMerge::First>},
    {"clvmrg", Merged<&S_CellFormat::down, CellMerge::Continued>},
    {"clvertalt", CellVertical<S_CellFormat::Top>},
    {"clvertalc", CellVertical<S_CellFormat::Middle>},
    {"clvertalb", CellVertical<S_CellFormat::Bottom>},
    {"cltxbtlr", [](R& r, Value) { r.Cell().textUpwards = true; }},
    {"cltxtbrl", [](R& r, Value) { r.Cell().textDownwards = true; }},
    {"cltxtbrlv", [](R& r, Value) { r.Cell().textDownwards = true; }},
    // Word processors write the upper padding as the left one and the left one as the upper one.
    {"clpadl", CellPadding<&S_CellFormat::paddingTop>},
    {"clpadt", CellPadding<&S_CellFormat::paddingLeft>},
    {"clpadr", CellPadding<&S_CellFormat::paddingRight>},
    {"clpadb", CellPadding<&S_CellFormat::paddingBottom>},
    {"clcbpat", OfCellShading<&S_Shading::fill>},
    {"clcfpat", OfCellShading<&S_Shading::pattern>},
    {"clshdng", [](R& r, Value value) { r.Cell().shading.percent = Short(std::clamp(value.value_or(0), 0, 10000)); }},
};

// Two sets of words differ in their reach: "paperw", "margl" and the like set the document and the
// current section, "pgwsxn" and "marglsxn" the section alone. "colno" chooses a column before
// "colw" and "colsr" give its width, at least 1, and its gap, at least 0. "header" and "headerr"
// mean the same here, as do "footer" and "footerr".
constexpr S_Word kPageWords[] = {
    {"sectd", [](R& r, Value) { r.ResetSection(); }},
    {"sbknone", [](R& r, Value) { r.Section().onNewPage = false; }},
    {"paperw", OfDocument<&S_SectionFormat::pageWidth>},
    {"paperh", OfDocument<&S_SectionFormat::pageHeight>},
    {"margl", OfDocument<&S_SectionFormat::left>},
    {"margr", OfDocument<&S_SectionFormat::right>},
    {"margt", OfDocument<&S_SectionFormat::top>},
    {"margb", OfDocument<&S_SectionFormat::bottom>},
    {"landscape", OfDocument<&S_SectionFormat::landscape>},
    {"pgnstart", OfDocument<&S_SectionFormat::firstPageNumber>},
    {"pgwsxn", SizeOfSection<&S_SectionFormat::pageWidth>},
    {"pghsxn", SizeOfSection<&S_SectionFormat::pageHeight>},
    {"marglsxn", OfSection<&S_SectionFormat::left>},
    {"margrsxn", OfSection<&S_SectionFormat::right>},
    {"margtsxn", OfSection<&S_SectionFormat::top>},
    {"margbsxn", OfSection<&S_SectionFormat::bottom>},
    {"headery", OfSection<&S_SectionFormat::headerTop>},
    {"footery", OfSection<&S_SectionFormat::footerBottom>},
    {"lndscpsxn", OfSection<&S_SectionFormat::landscape>},
    {"titlepg", OfSection<&S_SectionFormat::hasTitlePage>},
    {"pgnstarts", OfSection<&S_SectionFormat::firstPageNumber>},
    {"pgnrestart", OfSection<&S_SectionFormat::restartsPageNumbers>},
    {"pgndec", PageNumbers<0>},
    {"pgnucrm", PageNumbers<1>},
    {"pgnlcrm", PageNumbers<2>},
    {"pgnucltr", PageNumbers<3>},
    {"pgnlcltr", PageNumbers<4>},
    {"cols", OfSection<&S_SectionFormat::columns>},
    {"colsx", OfSection<&S_SectionFormat::columnGap>},
    {"colno", [](R& r, Value value) { r.columnNumber = value.value_or(1); }},
    {"colw", [](R& r, Value value) { r.ColumnShare().first = std::max(Length(value), 1); }},
    {"colsr", [](R& r, Value value) { r.ColumnShare().second = std::max(Length(value), 0); }},
    {"linebetcol", OfSection<&S_SectionFormat::lineBetweenColumns>},
    {"binfsxn", OfSection<&S_SectionFormat::firstPaperSource>},
    {"binsxn", OfSection<&S_SectionFormat::paperSource>},
    {"header", Header<kHeader>},
    {"headerr", Header<kHeader>},
    {"headerl", Header<kLeftHeader>},
    {"headerf", Header<kFirstHeader>},
    {"footer", Header<kFooter>},
    {"footerr", Header<kFooter>},
    {"footerl", Header<kLeftFooter>},
    {"footerf", Header<kFirstFooter>},
    {"htmautsp", [](R& r, Value) { r.Document().sharesDistances = true; }},
    {"facingp", [](R& r, Value) { r.Document().hasFacingPages = true; }},
    {"ftnstart", [](R& r, Value value) { r.Document().firstNote = std::clamp(value.value_or(1), 1, 10000); }},
    {"deftab", [](R& r, Value value) { r.Document().defaultTab = std::clamp(value.value_or(720), 20, 20000); }},
};

// Words that start or describe the special groups of a file, and what is read within them. Some
// rely on earlier ones: "shpright" subtracts the left edge, so "shpleft100" has to come before
// "shpright500" to give a width of 400. "ansicpg" falls back to 1252 both for 0 and for a missing
// number, so the optional is only dereferenced when it holds one.
constexpr S_Word kGroupWords[] = {
    {"ansicpg", [](R& r, Value value) { r.codePage = value.value_or(0) ? *value : 1252; }},
    {"mac", [](R& r, Value) { r.codePage = 10000; }},
    {"pc", [](R& r, Value) { r.codePage = 437; }},
    {"pca", [](R& r, Value) { r.codePage = 850; }},
    {"deff", [](R& r, Value value) { r.defaultFont = value.value_or(0); }},
    {"deflang", [](R& r, Value value) { r.defaultLanguage = Short(value.value_or(0)); }},
    {"fonttbl", Begin<RtfTarget::Fonts>},
    {"fcharset", [](R& r, Value value) { r.charsetOfFont = value.value_or(0); }},
    {"cpg", [](R& r, Value value) { r.codePageOfFont = value.value_or(0); }},
    {"falt", [](R& r, Value) { r.Group().target = RtfTarget::OtherFont; }},
    {"fname", Skip},
    {"colortbl", Begin<RtfTarget::Colours>},
    {"revtbl", Begin<RtfTarget::Authors>},
    {"red", [](R& r, Value value) { r.colour.red = value.value_or(0); }},
    {"green", [](R& r, Value value) { r.colour.green = value.value_or(0); }},
    {"blue", [](R& r, Value value) { r.colour.blue = value.value_or(0); }},
    {"stylesheet", Begin<RtfTarget::Styles>},
    {"listtable", Begin<RtfTarget::Lists>},
    {"list",
     [](R& r, Value) {
         // Both start afresh, so that nothing of the list read before gets into this one. A level
         // of -1 means that none has begun yet.
         r.list = {};
         r.listLevel = -1;
     }},
    {"listname", Begin<RtfTarget::ListName>},
    {"listlevel", [](R& r, Value) { r.BeginListLevel(); }},
    {"levelnfc",
     [](R& r, Value value) {
         // Outside of a level there is nothing to change and the word is ignored. The words for
         // levels below check this in the same way. "levelnfc" and "levelnfcn" write the same
         // member, so the later one counts.
         if (auto* level = r.ListLevel())
             level->numberKind = value.value_or(0);
     }},
    {"levelnfcn",
     [](R& r, Value value) {
         if (auto* level = r.ListLevel())
             level->numberKind = value.value_or(0);
     }},
    {"levelstartat",
     [](R& r, Value value) {
         if (auto* level = r.ListLevel()) {
             level->start = value.value_or(1);
             // In the table of overrides, the start is also kept as the number at which this level
             // begins anew. The index relies on ListLevel() having found a level, since a
             // listLevel of -1 would turn into an enormous size_t.
             if (r.Group().target == RtfTarget::ListOverrides)
                 r.list.restartAt[static_cast<size_t>(r.listLevel)] = level->start;
         }
     }},
    {"leveljc",
     [](R& r, Value value) {
         // The number is limited before the cast, so that a file cannot produce a value outside of
         // 0 to 2: 7 becomes 2, and a missing number 0.
         if (auto* level = r.ListLevel())
             level->alignment = static_cast<S_ListLevel::Alignment>(std::clamp(value.value_or(0), 0, 2));
     }},
    {"levelfollow",
     [](R& r, Value value) {
         if (auto* level = r.ListLevel())
             level->follow = static_cast<decltype(level->follow)>(std::clamp(value.value_or(0), 0, 2));
     }},
    {"leveltext", Begin<RtfTarget::ListLevelText>},
    {"levelnumbers", Skip},
    {"listid",
     [](R& r, Value value) {
         // In a definition, "listid" completes the list under this number. In an override it only
         // names the list that is meant, and the number waits there until "ls" completes the
         // override.
         if (r.Group().target == RtfTarget::ListOverrides)
             r.overriddenList = value.value_or(0);
         else
             r.FinishList(value.value_or(0));
     }},
    {"listoverridetable", Begin<RtfTarget::ListOverrides>},
    {"listoverride",
     [](R& r, Value) {
         // An override collects its levels in the same members as a list, so they are emptied here
         // too. From -1, the first "lfolevel" leads to level 0.
         r.list = {};
         r.listLevel = -1;
     }},
    {"lfolevel", [](R& r, Value) { ++r.listLevel; }},
    {"info", [](R& r, Value) { r.Group().target = RtfTarget::Info; }},
    {"title", InfoText<0>},
    {"subject", InfoText<1>},
    {"author", InfoText<2>},
    {"keywords", InfoText<3>},
    {"company", InfoText<4>},
    {"category", InfoText<5>},
    {"doccomm", InfoText<6>},
    {"field", [](R& r, Value) { r.BeginField(); }},
    {"fldinst", Begin<RtfTarget::FieldInstruction>},
    {"fldrslt", [](R& r, Value) { r.BeginFieldResult(); }},
    {"fldlock",
     [](R& r, Value) {
         // The word is ignored where no field is open and the pointer is null.
         if (r.Group().field)
             r.Group().field->isLocked = true;
     }},
    {"datafield", [](R& r, Value) { r.KeepFieldSource(); }},
    {"formfield", [](R& r, Value) { r.KeepFieldSource(); }},
    {"bkmkstart", Begin<RtfTarget::BookmarkStart>},
    {"bkmkend", Begin<RtfTarget::BookmarkEnd>},
    {"footnote", [](R& r, Value) { r.BeginFootnote(); }},
    {"ftnalt", [](R& r, Value) { r.NoteStandsAtEnd(); }},
    {"docvar", [](R& r, Value) { r.KeepVariables(); }},
    {"userprops", [](R& r, Value) { r.KeepVariables(); }},
    {"background", [](R& r, Value) { r.KeepVariables(); }},
    {"atrfstart", [](R& r, Value) { r.KeepGroup(); }},
    {"atrfend", [](R& r, Value) { r.KeepGroup(); }},
    {"annotation", [](R& r, Value) { r.KeepGroup(); }},
    {"atnid", [](R& r, Value) { r.KeepGroup(); }},
    {"atnauthor", [](R& r, Value) { r.KeepGroup(); }},
    {"xe", [](R& r, Value) { r.KeepGroup(); }},
    {"tc", [](R& r, Value) { r.KeepGroup(); }},
    {"upr",
     [](R& r, Value) {
         // Such a group holds its text twice, first in the old encoding and then, behind "ud", in
         // Unicode. The target has to be saved before SkipGroup drops the first version. "ud" then
         // puts it back for its own group, which relies on inner groups taking over
         // targetOfUnicode.
         r.Group().targetOfUnicode = r.Group().target;
         r.SkipGroup();
     }},
    {"ud", [](R& r, Value) { r.Group().target = r.Group().targetOfUnicode; }},
    {"pict", Begin<RtfTarget::Picture>},
    {"shppict", Nothing},
    {"nonshppict", Skip},
    {"pngblip", PictureKind<S_TextObject::Png>},
    {"jpegblip", PictureKind<S_TextObject::Jpeg>},
    {"wmetafile", PictureKind<S_TextObject::Metafile>},
    {"emfblip", PictureKind<S_TextObject::EnhancedMetafile>},
    {"dibitmap", PictureKind<S_TextObject::Bitmap>},
    {"wbitmap", PictureKind<S_TextObject::OtherPicture>},
    {"picw", [](R& r, Value value) { r.pictureWidth = Length(value); }},
    {"pich", [](R& r, Value value) { r.pictureHeight = Length(value); }},
    {"picwgoal", OfPicture<&S_TextObject::width>},
    {"pichgoal", OfPicture<&S_TextObject::height>},
    {"piccropl", [](R& r, Value value) { r.pictureCropping.left = Length(value); }},
    {"piccropt", [](R& r, Value value) { r.pictureCropping.top = Length(value); }},
    {"piccropr", [](R& r, Value value) { r.pictureCropping.right = Length(value); }},
    {"piccropb", [](R& r, Value value) { r.pictureCropping.bottom = Length(value); }},
    {"picscalex", [](R& r, Value value) { r.pictureScaleX = value.value_or(100); }},
    {"picscaley", [](R& r, Value value) { r.pictureScaleY = value.value_or(100); }},
    {"picprop", Skip},
    {"blipuid", Skip},
    {"shpinst", Begin<RtfTarget::Shape>},
    {"do",
     [](R& r, Value) {
         // Has to come first, since Shape() is used right after it for the new drawing.
         r.BeginTarget(RtfTarget::Shape);
         r.Shape().isInText = true; // until a place is read
         // No fill is assumed until a colour is stated. OldColour then starts from 0 instead of
         // this marker.
         r.Shape().object.fill = kAutomaticColour;
     }},
    {"dobxpage", [](R& r, Value) { r.Shape().place.fromX = S_ObjectPlace::Paper; }},
    {"dobxmargin", [](R& r, Value) { r.Shape().place.fromX = S_ObjectPlace::Margins; }},
    {"dobypage", [](R& r, Value) { r.Shape().place.fromY = S_ObjectPlace::Paper; }},
    {"dobymargin", [](R& r, Value) { r.Shape().place.fromY = S_ObjectPlace::Margins; }},
    {"dodhgt", [](R& r, Value value) { r.Shape().object.order = value.value_or(0); }},
    {"dpx",
     [](R& r, Value value) {
         // Either coordinate is enough to take the drawing out of the line of text and give it a
         // place of its own.
         r.Shape().place.x = Length(value);
         r.Shape().isInText = false;
     }},
    {"dpy",
     [](R& r, Value value) {
         r.Shape().place.y = Length(value);
         r.Shape().isInText = false;
     }},
    {"dprect", OldShape<1>},
    {"dpellipse", OldShape<3>},
    {"dpline", OldShape<0>},
    {"dppolyline", OldShape<0>},
    {"dppolygon",
     [](R& r, Value value) {
         // Has the same type as a line of several points. The flag below is what tells the two
         // apart.
         OldShape<0>(r, value);
         r.Shape().isPolygon = true;
     }},
    {"dpptx", [](R& r, Value value) { r.Shape().oldPoints.emplace_back(Length(value), 0); }},
    {"dppty",
     [](R& r, Value value) {
         // "dpptx" adds a point with a y of 0 and this word completes it: "dpptx100" and "dppty50"
         // give (100, 50). A y without any point before it is dropped.
         if (!r.Shape().oldPoints.empty())
             r.Shape().oldPoints.back().second = Length(value);
     }},
    {"dplinew", [](R& r, Value value) { r.Shape().object.lineWidth = std::clamp(value.value_or(15), 0, 31680); }},
    {"dplinehollow", [](R& r, Value) { r.Shape().object.lineStyle = S_TextObject::NoLine; }},
    {"dplinedash", [](R& r, Value) { r.Shape().object.lineStyle = S_TextObject::Dotted; }},
    {"dplinedot", [](R& r, Value) { r.Shape().object.lineStyle = S_TextObject::Dotted; }},
    {"dplinecor", OldColour<&S_TextObject::lineColour, 0>},
    {"dplinecog", OldColour<&S_TextObject::lineColour, 8>},
    {"dplinecob", OldColour<&S_TextObject::lineColour, 16>},
    {"dpfillbgcr", OldColour<&S_TextObject::fill, 0>},
    {"dpfillbgcg", OldColour<&S_TextObject::fill, 8>},
    {"dpfillbgcb", OldColour<&S_TextObject::fill, 16>},
    {"dpfillpat",
     [](R& r, Value value) {
         // Pattern 0 discards the colour read so far, so it works only behind the colour words: a
         // "dpfillbgcr" after it would set a colour again. Other patterns leave the fill alone.
         if (value.value_or(0) == 0)
             r.Shape().object.fill = kAutomaticColour;
     }},
    {"shpleft", [](R& r, Value value) { r.Shape().place.x = Length(value); }},
    {"shpright", [](R& r, Value value) { r.Shape().object.width = Length(value) - r.Shape().place.x; }},
    {"shptop", [](R& r, Value value) { r.Shape().place.y = Length(value); }},
    {"shpbottom", [](R& r, Value value) { r.Shape().object.height = Length(value) - r.Shape().place.y; }},
    {"shpbxpage", [](R& r, Value) { r.Shape().place.fromX = S_ObjectPlace::Paper; }},
    {"shpbxmargin", [](R& r, Value) { r.Shape().place.fromX = S_ObjectPlace::Margins; }},
    {"shpbypage", [](R& r, Value) { r.Shape().place.fromY = S_ObjectPlace::Paper; }},
    {"shpbymargin", [](R& r, Value) { r.Shape().place.fromY = S_ObjectPlace::Margins; }},
    {"shpwr",
     [](R& r, Value value) {
         // Only 1 and 3 have a meaning of their own. Other numbers let the text run beside the
         // shape, and so does a missing one, since an empty optional equals neither.
         constexpr int32_t kTopAndBottom = 1, kNone = 3;
         r.Shape().place.around = value == kTopAndBottom ? S_ObjectPlace::Below
                                  : value == kNone       ? S_ObjectPlace::Through
                                                         : S_ObjectPlace::Beside;
     }},
    {"shpwrk", [](R& r, Value value) { r.Shape().place.sides = std::clamp(value.value_or(0), 0, 3); }},
    // These words describe frames around paragraphs.
    {"absw", [](R& r, Value value) { r.Frame().width = Length(value); }},
    {"absh", [](R& r, Value value) { r.Frame().height = Length(value); }},
    {"posx", [](R& r, Value value) { r.Frame().place->x = Length(value); }},
    {"posnegx", [](R& r, Value value) { r.Frame().place->x = Length(value); }},
    {"posxl", FrameAt<S_ObjectPlace::Left>},
    {"posxi", FrameAt<S_ObjectPlace::Left>},
    {"posxc", FrameAt<S_ObjectPlace::Centre>},
    {"posxr", FrameAt<S_ObjectPlace::Right>},
    {"posxo", FrameAt<S_ObjectPlace::Right>},
    {"posy", [](R& r, Value value) { r.Frame().place->y = Length(value); }},
    {"posnegy", [](R& r, Value value) { r.Frame().place->y = Length(value); }},
    {"phmrg", [](R& r, Value) { r.Frame().place->fromX = S_ObjectPlace::Margins; }},
    {"phpg", [](R& r, Value) { r.Frame().place->fromX = S_ObjectPlace::Paper; }},
    {"pvmrg", [](R& r, Value) { r.Frame().place->fromY = S_ObjectPlace::Margins; }},
    {"pvpg", [](R& r, Value) { r.Frame().place->fromY = S_ObjectPlace::Paper; }},
    {"dropcapli", [](R& r, Value) { r.Frame(); }},
    {"shpfblwtxt", [](R& r, Value value) { r.Shape().place.isBehindText = value.value_or(0) != 0; }},
    {"shpz", [](R& r, Value value) { r.Shape().object.order = value.value_or(0); }},
    {"sn", Begin<RtfTarget::ShapeProperty>},
    {"sv", Begin<RtfTarget::ShapeValue>},
    {"dpxsize", [](R& r, Value value) { r.Shape().object.width = Length(value); }},
    {"dpysize", [](R& r, Value value) { r.Shape().object.height = Length(value); }},
    {"shptxt", [](R& r, Value) { r.BeginShapeText(); }},
    {"dptxbxtext", [](R& r, Value) { r.BeginShapeText(); }},
    {"shprslt", Skip},
    {"object", [](R& r, Value) { r.BeginObject(); }},
    {"result", [](R& r, Value) { r.BeginObjectResult(); }},
    {"objdata", Skip},
    {"objclass", Skip},
    {"objname", Skip},
    {"objalias", Skip},
    {"objsect", Skip},
    {"moMath", Nothing},
    {"mmath", Nothing},
    {"mctrlPr", Skip},
    {"mmathPr", Skip},
    {"pnseclvl", Skip},
    {"filetbl", Skip},
    {"comment", Skip},
    {"private", Skip},
    {"template", Skip},
    {"ftnsep", [](R& r, Value) { r.KeepVariables(); }},
    {"ftnsepc", [](R& r, Value) { r.KeepVariables(); }},
    {"ftncn", [](R& r, Value) { r.KeepVariables(); }},
    {"aftnsep", [](R& r, Value) { r.KeepVariables(); }},
    {"aftnsepc", [](R& r, Value) { r.KeepVariables(); }},
    {"aftncn", [](R& r, Value) { r.KeepVariables(); }},
};

// Makes a word for each name in a list.
template <class Make, size_t... Index> constexpr auto MakeWords(Make make, std::index_sequence<Index...>)
{
    // The index has to be a template argument, as each entry needs its own function, so the
    // operator of the lambda is called with it explicitly. The size of the array follows from the
    // number of entries, which is why a list must hold at least one name.
    return std::array{make.template operator()<Index>()...};
}

// Name and function are made from the same index, so they cannot drift apart when a name is
// inserted into the list. The two tables below work alike.
constexpr auto kOtherBorderWords = MakeWords(
    []<size_t Index>() {
        return S_Word{kOtherBorders[Index], OtherBorder<Index>};
    },
    std::make_index_sequence<std::size(kOtherBorders)>());
constexpr auto kOtherSectionWords = MakeWords(
    []<size_t Index>() {
        return S_Word{kOthersOfSection[Index], OtherOfSection<Index>};
    },
    std::make_index_sequence<std::size(kOthersOfSection)>());
constexpr auto kOtherDocumentWords = MakeWords(
    []<size_t Index>() {
        return S_Word{kOthersOfDocument[Index], OtherOfDocument<Index>};
    },
    std::make_index_sequence<std::size(kOthersOfDocument)>());

// A hash table of all words, since a document may look up a million of them.
class C_WordTable
{
public:
    // Enters the tables one after another. If a word occurs twice, Find returns the slot it
    // already has and the later entry replaces the earlier one, so the order of the tables decides
    // which function wins.
    C_WordTable()
    {
        // The tables differ in length and therefore in type. Spans bring them under one type
        // without copying the entries.
        for (const std::span<const S_Word> words : std::initializer_list<std::span<const S_Word>>{
                 kCharacterWords, kSymbolWords, kParagraphWords, kBorderWords, kTableWords, kPageWords, kGroupWords,
                 kOtherBorderWords, kOtherSectionWords, kOtherDocumentWords}) {
            for (const S_Word& word : words)
                *Find(word.word) = word;
        }
    }

    // An unknown word leads to a free slot, whose function is the value-initialised one, and the
    // caller has to test for that. Find is not const because the constructor writes through its
    // result. Here the slot is only read, which the cast depends on, as the table itself is a
    // const object.
    RtfWordFunction operator[](std::string_view word) const
    {
        return const_cast<C_WordTable*>(this)->Find(word)->function;
    }

private:
    // Returns the slot that holds the word or, if there is none, the free slot where it belongs.
    // The constructor uses this to add words and operator[] to look them up, so both follow the
    // same path through the table.
    S_Word* Find(std::string_view word)
    {
        // The 32-bit FNV-1a hash. Letters are taken as unsigned, so that those above 127 give the
        // same hash whether or not char has a sign.
        uint32_t hash = 2166136261u;
        for (const char letter : word)
            hash = (hash ^ static_cast<unsigned char>(letter)) * 16777619u;
        // The shift binds more tightly than the exclusive or, so the upper bits are mixed into the
        // lower ones, and only the lowest ten decide the slot of 1024. When a slot holds another
        // word, the search goes on to the next, from the last one round to the first. It ends for
        // an unknown word only because some slot is free.
        for (size_t place = hash ^ hash >> 15;; ++place) {
            S_Word& slot = mSlots[place % mSlots.size()];
            if (slot.word.empty() || slot.word == word)
                return &slot;
        }
    }

    // Must have more slots than there are words in all tables together, or the search for an
    // unknown word would never end. Many free slots also keep the searches short. The names are
    // views of string literals, so nothing has to be copied or released.
    std::array<S_Word, 1024> mSlots{};
};

} // namespace

// The way into all the tables above. The comparison respects case, so "moMath" is found and
// "momath" is not.
RtfWordFunction FindRtfWord(std::string_view word)
{
    // Built at the first call and kept until the program ends. The language makes sure that this
    // happens once, even if several threads call at the same time.
    static const C_WordTable kWords;
    return kWords[word];
}

} // namespace client
