#include "rich_text/rtf_writer.h"

#include "base/process/client_settings.h"
#include "platform/system/code_pages.h"
#include "rich_text/editing.h"
#include "rich_text/html_styles.h"
#include "rich_text/layout.h"
#include "rich_text/lists.h"
#include "rich_text/pictures.h"
#include "rich_text/rtf_parsing.h"
#include "rich_text/rtf_reader.h"
#include "rich_text/scripts.h"
#include "rich_text/shape_outline.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cmath>
#include <limits>
#include <utility>

namespace client {

namespace {

// Writes the words of a file. Those with a default are left out where it holds.
class C_RtfOutput
{
public:
    // Writes words, braces and everything else that is no text of the document.
    C_RtfOutput& operator<<(std::string_view text)
    {
        mText += text;
        mIsAfterWord = !text.empty() && std::isalnum(static_cast<unsigned char>(text.back()));
        return *this;
    }

    void Word(std::string_view word, int64_t value)
    {
        char digits[24];
        const auto end = std::to_chars(digits, digits + sizeof digits, value).ptr;
        mText += '\\';
        mText += word;
        mText.append(digits, end);
        mIsAfterWord = true;
    }
    void WordUnless(std::string_view word, int64_t value, int64_t usual)
    {
        if (value != usual)
            Word(word, value);
    }
    void WordIf(std::string_view word, bool isSet)
    {
        if (isSet)
            *this << "\\" << word;
    }

    void Text(std::u16string_view text)
    {
        if (std::exchange(mIsAfterWord, false)) // without a blank, the text would become a part of the word
            mText += ' ';
        for (const char16_t character : text)
            Character(character);
    }
    void Byte(size_t value)
    {
        mText += "\\'";
        mText += kDigits[value >> 4 & 15];
        mText += kDigits[value & 15];
        mIsAfterWord = false;
    }

    void Hex(std::string_view bytes)
    {
        constexpr size_t kBytesInLine = 64;
        for (size_t place = 0; place < bytes.size(); ++place) {
            if (place % kBytesInLine == 0)
                mText += '\n';
            const auto byte = static_cast<unsigned char>(bytes[place]);
            mText += kDigits[byte >> 4];
            mText += kDigits[byte & 15];
        }
    }

    std::string& Get() { return mText; }

private:
    void Character(char16_t character)
    {
        switch (character) {
        case u'\\':
        case u'{':
        case u'}':
            mText += '\\';
            mText += static_cast<char>(character);
            return;
        case u'\t': mText += "\\tab "; return;
        case kLineBreak: mText += "\\line "; return;
        case kPageBreak: mText += "\\page "; return;
        case kColumnBreak: mText += "\\column "; return;
        case 0xA0: mText += "\\~"; return;
        case 0xAD: mText += "\\-"; return;
        case 0x2011: mText += "\\_"; return;
        default: break;
        }
        if (character >= 0x20 && character < 0x7F) {
            mText += static_cast<char>(character);
        } else if (character >= 0x80 && HasAnsi(character)) {
            Byte(static_cast<unsigned char>(AnsiFromWide(character)));
        } else if (character >= 0x20) {
            Word("u", static_cast<int16_t>(character));
            mText += '?';
            mIsAfterWord = false;
        }
    }

    static constexpr char kDigits[] = "0123456789abcdef";
    std::string mText;
    bool mIsAfterWord = false;
};

template <class Value> class C_NumberedValues
{
public:
    size_t Number(const Value& value)
    {
        if (mLast < mValues.size() && mValues[mLast] == value)
            return mLast;
        mLast = static_cast<size_t>(std::ranges::find(mValues, value) - mValues.begin());
        if (mLast == mValues.size())
            mValues.push_back(value);
        return mLast;
    }
    const std::vector<Value>& Get() const { return mValues; }

private:
    std::vector<Value> mValues;
    size_t mLast = 0;
};

// In the order of UnderlineStyle.
constexpr std::string_view kUnderlineWords[] = {"ul",       "ulw",      "uld",    "uldash",     "uldashd",
                                                "uldashdd", "ulldash",  "ulwave", "ululdbwave", "ulth",
                                                "ulthd",    "ulthdash", "ulhwave"};
constexpr std::string_view kBorderStyleWords[] = {"brdrnone", "brdrs", "brdrth", "brdrdb", "brdrdot", "brdrdash"};

class C_RtfWriter
{
public:
    C_RtfWriter(const C_TextDocument& document, bool bitmapsAsPng)
        : mDocument(document)
        , mBitmapsAsPng(bitmapsAsPng)
    {
        mFonts.Number(document.defaultFormat->face);
    }

    std::string Write()
    {
        WriteBody();
        std::string body = std::move(mOut.Get());
        mOut = {};
        WriteStyles();
        std::string styles = std::move(mOut.Get());
        mOut = {};
        WriteLists();
        std::string lists = std::move(mOut.Get());
        mOut = {};

        mOut << "{\\rtf1\\ansi\\ansicpg1252\\deff0\\uc1";
        WriteFonts();
        WriteColours();
        WriteAuthors();
        mOut << styles << lists;
        WriteInfo();
        // Some programs treat blanks differently in files without a known generator.
        mOut << "{\\*\\generator DeskFront;}";
        mOut.Word("deftab", mDocument.defaultTab);
        mOut.WordIf("facingp", mDocument.hasFacingPages);
        mOut.WordIf("htmautsp", mDocument.sharesDistances);
        mOut.WordUnless("ftnstart", mDocument.firstNote, 1);
        // Some programs need these words before they read the page's colour.
        mOut << mDocument.others << mDocument.variables;
        mOut << body << "}";
        return std::move(mOut.Get());
    }

private:
    // --- Tables ---

    void WriteFonts()
    {
        mOut << "{\\fonttbl";
        for (size_t number = 0; number < mFonts.Get().size(); ++number) {
            mOut << "{";
            mOut.Word("f", static_cast<int64_t>(number));
            // Fonts of signs get this character set, too. Their signs are written by their places, and other programs
            // would also take the words of fields and shapes in such a font for signs.
            mOut << "\\fnil\\fcharset0";
            mOut.Text(mFonts.Get()[number]);
            if (const auto others = mDocument.otherFaces.find(mFonts.Get()[number]);
                others != mDocument.otherFaces.end()) {
                mOut << "{\\*\\falt";
                mOut.Text(GetFirstFace(Utf8FromWide(others->second)));
                mOut << "}";
            }
            mOut << ";}";
        }
        mOut << "}";
    }

    void WriteColours()
    {
        mOut << "{\\colortbl;";
        for (const COLORREF colour : mColours.Get()) {
            mOut.Word("red", colour & 0xFF);
            mOut.Word("green", colour >> 8 & 0xFF);
            mOut.Word("blue", colour >> 16 & 0xFF);
            mOut << ";";
        }
        mOut << "}";
    }

    void WriteAuthors()
    {
        if (mAuthors.Get().empty())
            return;
        mOut << "{\\*\\revtbl{Unknown;}";
        for (const std::u16string& author : mAuthors.Get()) {
            mOut << "{";
            mOut.Text(author);
            mOut << ";}";
        }
        mOut << "}";
    }

    void WriteStyles()
    {
        if (mDocument.styles.empty())
            return;
        mOut << "{\\stylesheet";
        for (const auto& [number, style] : mDocument.styles) {
            const auto IsBase = [&, number = number, &style = style](int32_t base) {
                const auto found = mDocument.styles.find(base);
                return found != mDocument.styles.end() && base != number && found->second.kind == style.kind &&
                       StatesAllOf(style, found->second);
            };
            const int32_t substitute = style.basedOn > 0 && IsBase(0) ? 0 : -1;
            const int32_t base = IsBase(style.basedOn) ? style.basedOn : substitute;
            // Some programs base every style without a base on style 0.
            const int32_t assumed = number ? 0 : -1;
            const auto under = mDocument.styles.find(base >= 0 ? base : assumed);
            const bool hasUnder = under != mDocument.styles.end();
            mLookOfStyle = hasUnder && style.kind == S_TextStyle::Paragraph ? &under->second.character : nullptr;
            static constexpr std::string_view kWords[] = {"s", "*\\cs", "*\\ds", "*\\ts"};
            mOut << "{";
            if (number != 0 || style.kind != S_TextStyle::Paragraph)
                mOut.Word(kWords[style.kind], number);
            if (style.kind == S_TextStyle::Paragraph)
                WriteParagraphFormat(style.paragraph, hasUnder ? under->second.paragraph : S_ParagraphFormat());
            WriteLookOfStyle(style);
            if (base >= 0)
                mOut.Word("sbasedon", base);
            if (style.next >= 0)
                mOut.Word("snext", style.next);
            mOut.Text(style.name);
            mOut << ";}";
        }
        mOut << "}";
    }

    // True if a style can be written as based on `base`. Some programs take from the base whatever the style has in
    // common with style 0. And no word can take back some properties of a base, so it must not have them.
    bool StatesAllOf(const S_TextStyle& style, const S_TextStyle& base) const
    {
        using C = S_CharacterFormat;
        using P = S_ParagraphFormat;
        C plain;
        plain.face.clear(); // font and size are always written
        plain.size = 0;
        const auto IsStated = [](const auto& usual, const auto& own, const auto& former, auto... members) {
            return ((own.*members != usual.*members || former.*members == usual.*members) && ...);
        };
        const auto IsTaken = [](const auto& ofAll, const auto& own, const auto& former, auto... members) {
            return ((own.*members == ofAll.*members && former.*members != own.*members) || ...);
        };
        const auto normal = mDocument.styles.find(0);
        const bool isOfText = style.kind == S_TextStyle::Paragraph && normal != mDocument.styles.end();
        const S_TextStyle& ofAll = isOfText ? normal->second : base;
        return IsStated(plain, style.character, base.character, &C::border) &&
               IsStated(P(), style.paragraph, base.paragraph, &P::keepLines, &P::keepWithNext, &P::pageBreakBefore,
                        &P::contextualSpacing, &P::list, &P::borders, &P::shading, &P::tabs) &&
               !(ofAll.character.style & style.character.style & ~base.character.style) &&
               !IsTaken(ofAll.character, style.character, base.character, &C::face, &C::size, &C::colour,
                        &C::background, &C::raised, &C::spacing, &C::scale) &&
               !IsTaken(ofAll.paragraph, style.paragraph, base.paragraph, &P::alignment, &P::left, &P::right, &P::first,
                        &P::before, &P::after, &P::lineHeight, &P::lineMultiple);
    }

    void WriteLists()
    {
        if (mDocument.lists.empty())
            return;
        mOut << "{\\*\\listtable";
        std::vector<int32_t> written;
        for (const auto& [number, list] : mDocument.lists) {
            if (std::ranges::find(written, list.id) != written.end())
                continue;
            written.push_back(list.id);
            mOut << "{\\list";
            mOut.Word("listtemplateid", list.id);
            const auto last = std::find_if(list.levels.rbegin(), list.levels.rend() - 1,
                                           [](const S_ListLevel& level) { return level != S_ListLevel(); });
            std::for_each(list.levels.begin(), last.base(),
                          [this](const S_ListLevel& level) { WriteListLevel(level); });
            mOut << "{\\listname";
            mOut.Text(list.name);
            mOut << ";}";
            mOut.Word("listid", list.id);
            mOut << "}";
        }
        mOut << "}{\\*\\listoverridetable";
        for (const auto& [number, list] : mDocument.lists) {
            mOut << "{\\listoverride";
            mOut.Word("listid", list.id);
            const auto last =
                std::find_if(list.restartAt.rbegin(), list.restartAt.rend(), [](int32_t start) { return start > 0; });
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
        mOut << "}";
    }

    void WriteListLevel(const S_ListLevel& level)
    {
        mOut << "{\\listlevel";
        mOut.Word("levelnfc", level.numberKind);
        mOut.Word("levelnfcn", level.numberKind);
        mOut << "\\leveljc0\\leveljcn0";
        mOut.Word("levelfollow", level.follow);
        mOut.Word("levelstartat", level.start);
        mOut << "{\\leveltext";
        mOut.Byte(level.text.size());
        for (const char16_t character : level.text) {
            if (character < 9)
                mOut.Byte(character);
            else
                mOut.Text(std::u16string_view(&character, 1));
        }
        mOut << ";}{\\levelnumbers";
        for (size_t place = 0; place < level.text.size(); ++place) {
            if (level.text[place] < 9)
                mOut.Byte(place + 1);
        }
        mOut << ";}";
        if (!level.face.empty())
            mOut.Word("f", static_cast<int64_t>(mFonts.Number(level.face)));
        mOut.Word("fi", level.first);
        mOut.Word("li", level.left);
        mOut << "}";
    }

    void WriteInfo()
    {
        if (mDocument.info.empty())
            return;
        mOut << "{\\info";
        for (const auto& [key, text] : mDocument.info) {
            mOut << "{\\" << key;
            mOut.Text(text);
            mOut << "}";
        }
        mOut << "}";
    }

    // --- Formats ---

    void WriteColour(std::string_view word, COLORREF colour)
    {
        if (colour != kAutomaticColour)
            mOut.Word(word, static_cast<int64_t>(mColours.Number(colour)) + 1);
    }

    void WriteLookOfStyle(const S_TextStyle& style)
    {
        S_CharacterFormat look = style.character;
        look.styleNumber = 0;
        if (style.kind != S_TextStyle::Character) {
            WriteLook(look);
            return;
        }
        // What the style leaves open is as in the text around the words.
        if (style.saysFace)
            mOut.Word("f", static_cast<int64_t>(mFonts.Number(look.face)));
        if (style.saysSize)
            mOut.Word("fs", look.size / 10);
        WriteFurtherLook(look);
    }

    void WriteLook(const S_CharacterFormat& look)
    {
        mOut << "\\plain";
        mOut.WordUnless("cs", look.styleNumber, 0); // the words that follow change the style's look
        mOut.Word("f", static_cast<int64_t>(mFonts.Number(look.face)));
        mOut.Word("fs", look.size / 10);
        WriteFurtherLook(look);
    }

    void WriteFurtherLook(const S_CharacterFormat& look)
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
        if (look.raised)
            mOut.Word(look.raised > 0 ? "up" : "dn", std::abs(look.raised) / 10);
        mOut.WordUnless("expndtw", look.spacing, 0);
        mOut.WordUnless("charscalex", look.scale, 100);
    }

    // Some programs take from the styles whatever a text does not state itself, so it also states what it does not
    // have.
    void WriteWhatStylesHaveNot(const S_CharacterFormat& look)
    {
        const auto own = look.styleNumber ? mDocument.styles.find(look.styleNumber) : mDocument.styles.end();
        const S_CharacterFormat* const styles[] = {mLookOfStyle,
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
        for (const auto& end : kEnds)
            mOut.WordIf(end.word,
                        !(look.style & end.bits) && Any([&end](const auto& style) { return style.style & end.bits; }));
        using Format = S_CharacterFormat;
        const auto Ends = [&](std::string_view word, auto member, auto usual) {
            mOut.WordIf(word,
                        look.*member == usual && Any([=](const Format& style) { return style.*member != usual; }));
        };
        Ends("cf0", &Format::colour, kAutomaticColour);
        Ends("chcbpat0", &Format::background, kAutomaticColour);
        Ends("up0", &Format::raised, 0);
        Ends("expndtw0", &Format::spacing, 0);
        Ends("charscalex100", &Format::scale, 100);
    }

    void WriteChange(const std::shared_ptr<const S_TextChange>& change, std::string_view word, std::string_view author,
                     std::string_view time)
    {
        if (!change)
            return;
        mOut << "\\" << word;
        mOut.Word(author, change->author.empty() ? 0 : static_cast<int64_t>(mAuthors.Number(change->author)) + 1);
        mOut.Word(time, change->time);
    }

    void WriteBorder(std::string_view side, const S_Border& border)
    {
        if (!border)
            return;
        mOut << "\\" << side << "\\"
             << (border.style == BorderStyle::Other ? kOtherBorders[border.otherKind]
                                                    : kBorderStyleWords[static_cast<size_t>(border.style)]);
        mOut.Word("brdrw", border.width);
        mOut.WordUnless("brsp", border.distance, 0);
        WriteColour("brdrcf", border.colour);
    }

    // Some programs take lengths that are missing here from the paragraph's style.
    void WriteParagraphFormat(const S_ParagraphFormat& format, const S_ParagraphFormat& ofStyle = {})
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
            if (format.*length != 0 || ofStyle.*length != 0 || (format.list && word[1] == 'i'))
                mOut.Word(word, format.*length);
        }
        if (format.lineMultiple) {
            mOut.Word("sl", format.lineMultiple);
            mOut << "\\slmult1";
        } else if (format.lineHeight) {
            mOut.Word("sl", format.lineHeight);
            mOut << "\\slmult0";
        } else if (ofStyle.lineHeight || ofStyle.lineMultiple) {
            mOut << "\\sl0\\slmult1";
        }
        mOut.WordIf("keep", format.keepLines);
        mOut.WordIf("keepn", format.keepWithNext);
        mOut << (format.widowControl ? "\\widctlpar" : "\\nowidctlpar"); // programs differ in what holds without it
        mOut.WordIf("pagebb", format.pageBreakBefore);
        mOut.WordIf("hyphpar0", !format.dividesWords);
        mOut.WordIf("hyphpar", format.dividesWords && !ofStyle.dividesWords);
        mOut.WordIf("contextualspace", format.contextualSpacing);
        if (format.outlineLevel != 9 || ofStyle.outlineLevel != 9)
            mOut.Word("outlinelevel", format.outlineLevel);
        static constexpr std::pair<std::string_view, S_Border S_Borders::*> kSides[] = {{"brdrt", &S_Borders::top},
                                                                                        {"brdrl", &S_Borders::left},
                                                                                        {"brdrb", &S_Borders::bottom},
                                                                                        {"brdrr", &S_Borders::right}};
        for (const auto& [word, side] : kSides) {
            if (!(format.borders.*side) && (format.borders || ofStyle.borders)) // some programs leave room for it
                mOut << "\\" << word << "\\brdrnone";
            WriteBorder(word, format.borders.*side);
        }
        WriteBorder("brdrbtw", format.between);
        WriteShading(format.shading, "cbpat", "cfpat", "shading");
        for (const S_TabStop& tab : format.tabs) {
            static constexpr std::string_view kKinds[] = {"", "\\tqc", "\\tqr", "\\tqdec", ""};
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
    }

    void WriteShading(const S_Shading& shading, std::string_view fill, std::string_view pattern,
                      std::string_view percent)
    {
        WriteColour(fill, shading.fill);
        WriteColour(pattern, shading.pattern);
        mOut.WordUnless(percent, shading.percent, 0);
    }

    void WriteRowFormat(const S_RowFormat& row)
    {
        mOut << "\\trowd";
        mOut.Word("trgaph", row.paddingLeft);
        mOut.Word("trleft", row.left);
        mOut.WordUnless("trrh", row.height, 0);
        mOut.WordIf("trhdr", row.isHeader);
        mOut.WordIf("trkeep", row.keepTogether);
        mOut.WordIf("rtlrow", row.rightToLeft);
        if (row.alignment != TextAlignment::Left)
            mOut << (row.alignment == TextAlignment::Centre ? "\\trqc" : "\\trqr");
        WritePadding("trpaddl", "trpaddfl", row.paddingLeft);
        WritePadding("trpaddt", "trpaddft", row.paddingTop);
        WritePadding("trpaddr", "trpaddfr", row.paddingRight);
        WritePadding("trpaddb", "trpaddfb", row.paddingBottom);
        const bool fitsTexts = std::ranges::any_of(row.cells, &S_CellFormat::fitsText);
        mOut.WordIf("trautofit1", fitsTexts);
        for (size_t index = 0; index < row.cells.size(); ++index) {
            const S_CellFormat& cell = row.cells[index];
            if (fitsTexts && !cell.fitsText) {
                mOut << "\\clftsWidth3";
                mOut.Word("clwWidth", cell.right - row.GetCellLeft(index));
            }
            mOut.WordIf("clftsWidth1", cell.fitsText);
            mOut.WordIf("clmgf", cell.across == CellMerge::First);
            mOut.WordIf("clmrg", cell.across == CellMerge::Continued);
            mOut.WordIf("clvmgf", cell.down == CellMerge::First);
            mOut.WordIf("clvmrg", cell.down == CellMerge::Continued);
            static constexpr std::string_view kPlaces[] = {"clvertalt", "clvertalc", "clvertalb"};
            mOut << "\\" << kPlaces[cell.vertical];
            WriteBorder("clbrdrt", cell.borders.top);
            WriteBorder("clbrdrl", cell.borders.left);
            WriteBorder("clbrdrb", cell.borders.bottom);
            WriteBorder("clbrdrr", cell.borders.right);
            mOut.WordIf("cltxbtlr", cell.textUpwards);
            mOut.WordIf("cltxtbrl", cell.textDownwards);
            WriteShading(cell.shading, "clcbpat", "clcfpat", "clshdng");
            WritePadding("clpadl", "clpadfl", cell.paddingTop); // all programs exchange these two words
            WritePadding("clpadt", "clpadft", cell.paddingLeft);
            WritePadding("clpadr", "clpadfr", cell.paddingRight);
            WritePadding("clpadb", "clpadfb", cell.paddingBottom);
            mOut.Word("cellx", cell.right);
        }
    }

    void WritePadding(std::string_view word, std::string_view unit, int16_t padding)
    {
        if (padding < 0)
            return;
        mOut.Word(word, padding);
        mOut.Word(unit, 3); // the unit 3 stands for twips
    }

    void WriteSection(const S_SectionFormat& section)
    {
        mOut << "\\sectd";
        mOut.WordIf("sbknone", !section.onNewPage);
        mOut.Word("pgwsxn", section.pageWidth);
        mOut.Word("pghsxn", section.pageHeight);
        mOut.Word("marglsxn", section.left);
        mOut.Word("margrsxn", section.right);
        mOut.Word("margtsxn", section.top);
        mOut.Word("margbsxn", section.bottom);
        mOut.Word("headery", section.headerTop);
        mOut.Word("footery", section.footerBottom);
        mOut.WordIf("lndscpsxn", section.landscape);
        mOut.WordIf("titlepg", section.hasTitlePage);
        if (section.restartsPageNumbers) {
            mOut.Word("pgnstarts", section.firstPageNumber);
            mOut << "\\pgnrestart";
        }
        static constexpr std::string_view kNumberKinds[] = {"", "\\pgnucrm", "\\pgnlcrm", "\\pgnucltr", "\\pgnlcltr"};
        mOut << kNumberKinds[section.pageNumberKind];
        if (section.columns > 1) {
            mOut.Word("cols", section.columns);
            mOut.Word("colsx", section.columnGap);
            for (size_t column = 0; column < section.columnShares.size(); ++column) {
                mOut.Word("colno", static_cast<int64_t>(column) + 1);
                mOut.Word("colw", section.columnShares[column].first);
                mOut.WordUnless("colsr", section.columnShares[column].second, 0);
            }
            mOut.WordIf("linebetcol", section.lineBetweenColumns);
        }
        mOut.WordIf("pgbrdropt32", section.bordersFromPaper);
        WriteBorder("pgbrdrt", section.pageBorders.top);
        WriteBorder("pgbrdrl", section.pageBorders.left);
        WriteBorder("pgbrdrb", section.pageBorders.bottom);
        WriteBorder("pgbrdrr", section.pageBorders.right);
        mOut << section.others;
        mOut.WordUnless("binfsxn", section.firstPaperSource, 0);
        mOut.WordUnless("binsxn", section.paperSource, 0);
        static constexpr std::string_view kHeaders[kHeaderKinds] = {"header",  "footer",  "headerl",
                                                                    "footerl", "headerf", "footerf"};
        for (int kind = 0; kind < kHeaderKinds; ++kind) {
            const std::shared_ptr<const TextStory> former = std::exchange(mHeaders[kind], section.headers[kind]);
            if (former == mHeaders[kind]) // headers hold until others come
                continue;
            mOut << "{\\" << kHeaders[kind];
            if (mHeaders[kind])
                WriteStory(*mHeaders[kind]);
            mOut << "}";
        }
    }

    // --- Text ---

    void WriteBody()
    {
        const S_SectionFormat& first = *mDocument.GetSection(0);
        mOut.Word("paperw", first.pageWidth);
        mOut.Word("paperh", first.pageHeight);
        mOut.Word("margl", first.left);
        mOut.Word("margr", first.right);
        mOut.Word("margt", first.top);
        mOut.Word("margb", first.bottom);
        mOut.WordIf("landscape", first.landscape);
        WriteSection(first);
        WriteStory(mDocument.GetParagraphs(), true);
    }

    // A note ends with its last paragraph, which gets no end of its own.
    void WriteStory(const TextStory& story, bool isBody = false, bool endsWithGroup = false)
    {
        C_ListCounter lists(mDocument);
        mFormat = nullptr;
        mLook = nullptr;
        mFields.clear();
        for (size_t index = 0; index < story.size(); ++index) {
            const S_Paragraph& paragraph = *story[index];
            if (paragraph.depth > 0 && BeginsRow(story, index))
                WriteRowFormat(*FindRowEnd(story, index));
            if (paragraph.end == ParagraphEnd::Row) {
                WriteRowEnd(paragraph);
                continue;
            }
            mBodyPlace = isBody && paragraph.depth == 0 ? std::optional(index) : std::nullopt;
            if (paragraph.section && paragraph.text.empty())
                mFormat = nullptr; // otherwise the paragraph before would seem to end the section
            WriteParagraph(paragraph, lists);
            if (paragraph.section && isBody) {
                // A paragraph without letters needs an end of its own, else some programs leave it out and put its
                // boxes into the next section.
                const bool hasLetters = paragraph.text.find_first_not_of(kObjectCharacter) != std::u16string::npos;
                const bool endsOpen = paragraph.text.empty() && paragraph.section->endsOpen;
                mOut << (hasLetters || endsOpen ? "\\sect\n" : "\\par\\sect\n");
                WriteSection(*mDocument.GetSection(index + 1));
                mFormat = nullptr;
                mLook = nullptr;
            } else if (paragraph.end == ParagraphEnd::Cell) {
                mOut << (paragraph.depth > 1 ? "\\nestcell{\\nonesttables\\par}\n" : "\\cell\n");
            } else if (index + 1 < story.size() || !endsWithGroup) {
                WriteParagraphEnd(*paragraph.endFormat);
            }
        }
        CloseFields(0);
    }

    void WriteParagraphEnd(const S_CharacterFormat& look)
    {
        if (!look.inserted && !look.deleted) {
            mOut << "\\par\n";
            return;
        }
        mOut << "{";
        WriteLook(look);
        mOut << "\\par}\n";
    }

    static bool BeginsRow(const TextStory& story, size_t index)
    {
        if (index == 0 || story[index - 1]->depth == 0)
            return true;
        return story[index - 1]->depth == 1 && story[index - 1]->end == ParagraphEnd::Row;
    }

    static const RowFormatPtr& FindRowEnd(const TextStory& story, size_t index)
    {
        while (story[index]->depth > 1 || story[index]->end != ParagraphEnd::Row)
            ++index;
        return story[index]->row;
    }

    void WriteRowEnd(const S_Paragraph& end)
    {
        if (end.depth > 1) {
            mOut << "{\\*\\nesttableprops";
            WriteRowFormat(*end.row);
            mOut << "\\nestrow}{\\nonesttables\\par}\n";
            mFormat = nullptr; // the next text must state again in which table it is
        } else {
            mOut << "\\row\n";
        }
    }

    void SwitchParagraph(const S_Paragraph& paragraph)
    {
        if (mFormat && *mFormat == *paragraph.format && mDepth == paragraph.depth)
            return;
        mOut << "\\pard";
        if (paragraph.depth > 0)
            mOut << "\\intbl";
        if (paragraph.depth > 1)
            mOut.Word("itap", paragraph.depth);
        const auto style = mDocument.styles.find(paragraph.format->styleNumber);
        if (style != mDocument.styles.end() || paragraph.format->styleNumber != 0)
            mOut.Word("s", paragraph.format->styleNumber); // also 0, since some programs stay with the former style
        const S_CharacterFormat* const look = style == mDocument.styles.end() ? nullptr : &style->second.character;
        if (std::exchange(mLookOfStyle, look) != look)
            mLook = nullptr;
        WriteParagraphFormat(*paragraph.format, look ? style->second.paragraph : S_ParagraphFormat());
        mFormat = paragraph.format;
        mDepth = paragraph.depth;
        mFieldsAroundFormat = mFields.size();
    }

    void WriteParagraph(const S_Paragraph& paragraph, C_ListCounter& lists)
    {
        const S_CharacterFormat& first = paragraph.runs.empty() ? *paragraph.endFormat : *paragraph.runs[0].format;
        CloseFields(CountCommonFields(FieldsAround(first)));
        SwitchParagraph(paragraph);
        const S_ListLevel* level = nullptr;
        if (const std::u16string number = lists.Next(*paragraph.format, &level); !number.empty()) {
            const CharacterFormatPtr& look = paragraph.runs.empty() ? paragraph.endFormat : paragraph.runs[0].format;
            S_CharacterFormat own = *look;
            own.object = nullptr;
            if (level && !level->face.empty())
                own.face = level->face;
            mOut << "{\\listtext";
            WriteLook(own);
            mOut.Text(number);
            mOut << "\\tab}";
        }

        int32_t begin = 0;
        size_t mark = 0;
        const auto WriteMarks = [&](int32_t place) {
            for (; mark < paragraph.marks.size() && paragraph.marks[mark].place <= place; ++mark)
                WriteMark(paragraph.marks[mark]);
        };
        for (const S_TextRun& run : paragraph.runs) {
            SwitchFields(*run.format, paragraph);
            while (begin < run.end) {
                WriteMarks(begin);
                int32_t end = run.end;
                if (mark < paragraph.marks.size())
                    end = std::min(end, paragraph.marks[mark].place);
                const auto text = std::u16string_view(paragraph.text)
                                      .substr(static_cast<size_t>(begin), static_cast<size_t>(end - begin));
                // Some programs take raised text for the number of a note until its group ends.
                const S_TextObject* const object = run.format->object.get();
                // The marks of changes also hold for a group.
                const bool hasGroup = (run.format->style & kSuperscript && (!object || !object->sign.empty())) ||
                                      run.format->inserted || run.format->deleted;
                const CharacterFormatPtr former = mLook;
                if (hasGroup)
                    mOut << "{";
                SwitchLook(run.format, run.format->object ? std::u16string_view() : text);
                if (run.format->object)
                    WriteObject(*run.format->object);
                else if (run.format->field && run.format->field->isNamed)
                    mOut.Text(EndLinesWithTabs(paragraph, begin, text));
                else if (!IsDrawnByReader(*run.format, text))
                    mOut.Text(text);
                if (hasGroup) {
                    mOut << "}";
                    mLook = former;
                }
                begin = end;
            }
        }
        // A table of contents is one field with many paragraphs, so fields may continue behind a paragraph.
        const bool mayGoOn = paragraph.end == ParagraphEnd::Paragraph && !paragraph.section;
        CloseFields(mayGoOn ? CountCommonFields(FieldsAround(*paragraph.endFormat)) : 0);
        SwitchParagraph(paragraph);
        WriteMarks(std::numeric_limits<int32_t>::max());
        if (paragraph.endFormat->style & kSuperscript || paragraph.endFormat->inserted ||
            paragraph.endFormat->deleted) {
            S_CharacterFormat level = *paragraph.endFormat;
            level.style &= ~kSuperscript;
            level.inserted = level.deleted = nullptr;
            WriteLook(level);
            mLook = nullptr;
        } else {
            SwitchLook(paragraph.endFormat);
        }
    }

    // The server fills a field line by line. In a justified paragraph, other programs would stretch these lines, but
    // not up to a tab.
    std::u16string EndLinesWithTabs(const S_Paragraph& paragraph, int32_t begin, std::u16string_view text) const
    {
        std::u16string ended;
        for (const char16_t character : text) {
            if (character == kLineBreak && mBodyPlace && paragraph.format->alignment == TextAlignment::Justified &&
                HasRoomForTab(paragraph, begin))
                ended += u'\t';
            ended += character;
            ++begin;
        }
        return ended;
    }

    // A tab without room would begin a further line.
    bool HasRoomForTab(const S_Paragraph& paragraph, int32_t lineBreak) const
    {
        S_LayoutContext context;
        context.document = &mDocument;
        const int32_t width = mDocument.GetSection(*mBodyPlace)->GetColumns().front().width;
        const auto place = static_cast<size_t>(lineBreak);
        const size_t begin = std::u16string_view(paragraph.text).substr(0, place).rfind(kLineBreak) + 1;
        const std::shared_ptr<S_Paragraph> line = paragraph.Copy(static_cast<int32_t>(begin), lineBreak);
        const size_t lines = LayOutParagraph(context, line, width, 0)->lines.size();
        const auto longer = std::make_shared<S_Paragraph>(*line);
        longer->AppendText(u"\t", paragraph.GetFormat(lineBreak));
        return LayOutParagraph(context, longer, width, 0)->lines.size() == lines;
    }

    // True for boxes to tick, for texts to be replaced, and for words with their reading above them, which the program
    // that opens the file draws itself.
    static bool IsDrawnByReader(const S_CharacterFormat& look, std::u16string_view text)
    {
        const std::u16string keyword = look.field ? look.field->GetKeyword() : std::u16string();
        return keyword == u"FORMCHECKBOX" ||
               ((keyword == u"EQ" || keyword == u"MACROBUTTON") && text == TextOfEmptyField(*look.field));
    }

    void SwitchLook(const CharacterFormatPtr& look, std::u16string_view text = {})
    {
        const uint8_t kinds = KindsOfLetters(text);
        if ((mLook == look || (mLook && *mLook == *look)) && (kinds & ~mKinds) == 0)
            return;
        WriteLook(*look);
        WriteLookOfOthers(*look, kinds);
        mLook = look;
        mKinds = kinds;
    }

    // Word processors have words of their own for the looks of some kinds of letters.
    void WriteLookOfOthers(const S_CharacterFormat& look, uint8_t kinds)
    {
        const auto font = static_cast<int64_t>(mFonts.Number(look.face));
        if (kinds & kAsianLetters) {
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
            mOut.WordIf("ltrch", !(look.style & kRightToLeft));
        }
    }

    void WriteMark(const S_TextMark& mark)
    {
        if (mark.kind == S_TextMark::Kept) {
            if (!mark.name.starts_with(u'<')) // marks with "<" belong to a page of the web
                mOut << AnsiFromWide(mark.name);
            return;
        }
        mOut << (mark.kind == S_TextMark::BookmarkStart ? "{\\*\\bkmkstart" : "{\\*\\bkmkend");
        mOut.Text(mark.name);
        mOut << "}";
    }

    static std::vector<const S_TextField*> FieldsAround(const S_CharacterFormat& text)
    {
        std::vector<const S_TextField*> fields;
        for (const S_TextField* field = text.field.get(); field; field = field->outer.get())
            fields.insert(fields.begin(), field);
        return fields;
    }

    size_t CountCommonFields(const std::vector<const S_TextField*>& wanted) const
    {
        return static_cast<size_t>(std::ranges::mismatch(mFields, wanted).in1 - mFields.begin());
    }

    // What was stated inside of a field no longer holds behind it.
    void CloseFields(size_t rest)
    {
        for (; mFields.size() > rest; mFields.pop_back()) {
            mOut << "}}";
            mLook = nullptr;
        }
        if (rest < mFieldsAroundFormat)
            mFormat = nullptr;
    }

    // Closes the fields in which the next text is not, and opens those in which it is.
    void SwitchFields(const S_CharacterFormat& next, const S_Paragraph& paragraph)
    {
        const std::vector<const S_TextField*> wanted = FieldsAround(next);
        const size_t common = CountCommonFields(wanted);
        CloseFields(common);
        SwitchParagraph(paragraph);
        // A field without text looks like what is around it.
        if (common < wanted.size() && IsDrawnByReader(next, TextOfEmptyField(*next.field)))
            WriteLook(next);
        for (size_t index = common; index < wanted.size(); ++index) {
            const S_TextField& field = *wanted[index];
            if (!field.object.empty()) {
                mOut << field.object << "{\\result";
            } else if (!field.source.empty()) {
                mOut << field.source << "{\\fldrslt";
            } else {
                mOut << "{\\field" << (field.isLocked ? "\\fldlock" : "") << "{\\*\\fldinst";
                mOut.Text(field.isNamed ? u"MERGEFIELD \"" + field.instruction + u"\"" : field.instruction);
                mOut << "}{\\fldrslt";
            }
            mLook = nullptr;
            mFields.push_back(&field);
        }
    }

    void WriteObject(const S_TextObject& object)
    {
        switch (object.kind) {
        case S_TextObject::Picture: object.place ? WritePlacedPicture(object) : WritePicture(object); break;
        case S_TextObject::PageNumber: WriteComputed("PAGE"); break;
        case S_TextObject::PageCount: WriteComputed("NUMPAGES"); break;
        case S_TextObject::SectionPages: WriteComputed("SECTIONPAGES"); break;
        case S_TextObject::Date: mOut << "\\chdate "; break;
        case S_TextObject::Time: mOut << "\\chtime "; break;
        case S_TextObject::NoteNumber: mOut << "\\chftn "; break;
        case S_TextObject::Footnote:
            if (object.sign.empty())
                mOut << "\\chftn";
            else
                mOut.Text(object.sign);
            mOut << "{\\footnote" << (object.isEndnote ? "\\ftnalt" : "");
            WriteInnerStory(object.story, true);
            mOut << "}";
            break;
        case S_TextObject::Shape: WriteShape(object); break;
        }
    }

    void Property(std::string_view name, int64_t value)
    {
        mOut << "{\\sp{\\sn " << name << "}{\\sv " << std::to_string(value) << "}}";
    }

    void WritePlace(const S_TextObject& object)
    {
        const S_ObjectPlace place = object.place.value_or(S_ObjectPlace());
        static constexpr int32_t kWraps[] = {2, 1, 3};
        mOut.Word("shpleft", place.x);
        mOut.Word("shptop", place.y);
        mOut.Word("shpright", place.x + object.width);
        mOut.Word("shpbottom", place.y + object.height);
        if (object.place) {
            // Properties say from where the place is measured. The words for it would also hold for pictures in a box.
            mOut << "\\shpbxignore\\shpbyignore";
            mOut.Word("shpwr", kWraps[place.around]);
            if (place.around == S_ObjectPlace::Beside) // otherwise some programs go on below
                mOut.Word("shpwrk", place.sides);
            mOut.Word("shpfblwtxt", place.isBehindText);
        } else {
            mOut << "\\shpwr1";
        }
        if (object.order != 0 || (object.place && !mIsInside)) // what has no order would stand above everything
            mOut.Word("shpz", object.order);
    }

    void WritePlaceProperties(const S_TextObject& object)
    {
        if (!object.place) {
            Property("fPseudoInline", 1);
            return;
        }
        constexpr int32_t kFrom[] = {2, 0, 1};
        if (object.place->side != S_ObjectPlace::AtX)
            Property("posh", object.place->side);
        if (object.place->height != S_ObjectPlace::AtY)
            Property("posv", object.place->height);
        Property("posrelh", kFrom[object.place->fromX]);
        Property("posrelv", kFrom[object.place->fromY]);
        Property("fBehindDocument", object.place->isBehindText);
    }

    void WritePlacedPicture(const S_TextObject& picture)
    {
        constexpr int32_t kPictureFrame = 75;
        mOut << "{\\shp{\\*\\shpinst";
        WritePlace(picture);
        Property("shapeType", kPictureFrame);
        mOut << "{\\sp{\\sn pib}{\\sv ";
        WritePicture(picture);
        mOut << "}}";
        WritePlaceProperties(picture);
        const std::pair<std::string_view, double> kCropped[] = {{"cropFromLeft", picture.cropping.left},
                                                                {"cropFromTop", picture.cropping.top},
                                                                {"cropFromRight", picture.cropping.right},
                                                                {"cropFromBottom", picture.cropping.bottom}};
        for (const auto& [name, part] : kCropped) {
            if (part != 0)
                Property(name, std::lround(part * 65536));
        }
        mOut << picture.properties << "}}";
    }

    // True for a text that fills its shape, in the colour of the shape.
    static bool HasStretchedText(const S_TextObject& shape)
    {
        return shape.outline && IsStretchedText(shape.outline->type) && shape.story.size() == 1 &&
               !shape.story[0]->text.empty();
    }

    void WriteCaption(std::u16string_view text)
    {
        constexpr size_t kLineEnd = 13;
        mOut << "{\\sp{\\sn gtextUNICODE}{\\sv";
        for (size_t place = 0; place <= text.size(); ++place) {
            const size_t end = std::min(text.find(kLineBreak, place), text.size());
            mOut.Text(text.substr(place, end - place));
            if (end < text.size())
                mOut.Byte(kLineEnd);
            place = end;
        }
        mOut << "}}";
    }

    void WriteShape(const S_TextObject& shape)
    {
        constexpr int32_t kKinds[] = {202, 20, 1, 3};
        constexpr int64_t kEmuOfTwip = 635;
        const S_TextObject usual;
        mOut << "{\\shp{\\*\\shpinst";
        WritePlace(shape);
        Property("shapeType", shape.outline ? shape.outline->type : kKinds[shape.shape]);
        WritePlaceProperties(shape);
        const bool isStretched = HasStretchedText(shape);
        const COLORREF fill = isStretched ? shape.story[0]->GetFormat(0)->colour : shape.fill;
        if (fill != kAutomaticColour)
            Property("fillColor", fill);
        if (!isStretched)
            Property("fFilled", fill != kAutomaticColour);
        if (shape.lineColour != kAutomaticColour)
            Property("lineColor", shape.lineColour);
        if (shape.lineWidth != usual.lineWidth)
            Property("lineWidth", shape.lineWidth * kEmuOfTwip);
        if (shape.lineStyle != S_TextObject::Solid)
            Property(shape.lineStyle == S_TextObject::Dotted ? "lineDashing" : "fLine",
                     shape.lineStyle == S_TextObject::Dotted ? 2 : 0);
        if (shape.direction != S_TextObject::Across)
            Property("txflTextFlow", shape.direction == S_TextObject::Down ? 1 : 2);
        mOut << shape.properties;
        if (isStretched) {
            WriteCaption(shape.story[0]->text);
        } else if (!shape.story.empty()) {
            mOut << "{\\shptxt";
            WriteInnerStory(shape.story);
            mOut << "}";
        }
        mOut << "}}";
    }

    void WriteComputed(std::string_view keyword) { mOut << "{\\field{\\*\\fldinst " << keyword << "}{\\fldrslt 1}}"; }

    void WriteInnerStory(const TextStory& story, bool endsWithGroup = false)
    {
        const ParagraphFormatPtr format = mFormat;
        const int16_t depth = mDepth;
        const CharacterFormatPtr look = mLook;
        const uint8_t kinds = mKinds;
        const S_CharacterFormat* const lookOfStyle = mLookOfStyle;
        const size_t fieldsAroundFormat = mFieldsAroundFormat;
        const std::vector<const S_TextField*> fields = std::exchange(mFields, {});
        const bool isInside = std::exchange(mIsInside, true);
        const std::optional<size_t> bodyPlace = mBodyPlace;
        WriteStory(story, false, endsWithGroup);
        mBodyPlace = bodyPlace;
        mIsInside = isInside;
        mFields = fields;
        mFieldsAroundFormat = fieldsAroundFormat;
        mKinds = kinds;
        mLookOfStyle = lookOfStyle;
        mFormat = format;
        mDepth = depth;
        mLook = look;
    }

    void WritePicture(const S_TextObject& picture)
    {
        static constexpr std::string_view kKinds[] = {"pngblip", "jpegblip",  "wmetafile",
                                                      "emfblip", "dibitmap0", "wbitmap0"};
        const std::string png = mBitmapsAsPng && picture.pictureKind == S_TextObject::Bitmap
                                    ? MakePngOfBitmap(picture.data)
                                    : std::string();
        mOut << "{\\pict\\" << kKinds[png.empty() ? picture.pictureKind : S_TextObject::Png];
        if (picture.pictureKind == S_TextObject::Metafile)
            mOut << std::to_string(picture.metafileMapping);
        mOut.Word("picw", picture.originalWidth);
        mOut.Word("pich", picture.originalHeight);
        // Some programs only crop pictures that they also scale, but do not scale pictures of objects.
        const S_Cropping& cropping = picture.cropping;
        const bool isOfObject = !mFields.empty() && !mFields.back()->object.empty();
        const int32_t scale = cropping == S_Cropping() || isOfObject ? 100 : 50;
        const double width = S_Cropping::GetWhole(picture.width, cropping.left, cropping.right) * 100 / scale;
        const double height = S_Cropping::GetWhole(picture.height, cropping.top, cropping.bottom) * 100 / scale;
        const auto Length = [](double twips) { return static_cast<int32_t>(std::lround(twips)); };
        mOut.Word("picwgoal", Length(width));
        mOut.Word("pichgoal", Length(height));
        mOut.WordUnless("piccropl", Length(width * cropping.left), 0);
        mOut.WordUnless("piccropt", Length(height * cropping.top), 0);
        mOut.WordUnless("piccropr", Length(width * cropping.right), 0);
        mOut.WordUnless("piccropb", Length(height * cropping.bottom), 0);
        mOut.WordUnless("picscalex", scale, 100);
        mOut.WordUnless("picscaley", scale, 100);
        mOut.Hex(png.empty() ? picture.data : png);
        mOut << "}";
    }

    const C_TextDocument& mDocument;
    const bool mBitmapsAsPng;
    C_RtfOutput mOut;
    C_NumberedValues<std::u16string> mFonts;
    C_NumberedValues<COLORREF> mColours;
    C_NumberedValues<std::u16string> mAuthors;
    // What the file stated last, so that it need not be repeated.
    ParagraphFormatPtr mFormat;
    int16_t mDepth = 0;
    std::optional<size_t> mBodyPlace; // of the paragraph, unless it stands in a table, a box or a note
    CharacterFormatPtr mLook;
    const S_CharacterFormat* mLookOfStyle = nullptr;         // of the paragraph's style; null: none
    uint8_t mKinds = kPlainLetters;                          // kinds of letters for which the look was stated
    std::shared_ptr<const TextStory> mHeaders[kHeaderKinds]; // of the section before
    std::vector<const S_TextField*> mFields;                 // the fields around the text, the outermost first
    size_t mFieldsAroundFormat = 0;                          // in which the paragraph's format was stated
    bool mIsInside = false;                                  // true in the text of a box or note
};

} // namespace

std::string WriteRtf(const C_TextDocument& document)
{
    return WriteRtf(document, g_ClientSettings.rtfSaveBitmapsAsPng != 0);
}

std::string WriteRtf(const C_TextDocument& document, bool bitmapsAsPng)
{
    return C_RtfWriter(document, bitmapsAsPng).Write();
}

std::string WriteRtf(const C_TextDocument& document, TextPlace from, TextPlace to)
{
    C_TextDocument part = document;
    part.Replace(0, part.GetParagraphs().size(), CopyText(document, from, to));
    part.lastSection = document.GetSection(document.FindParagraph(from));
    return WriteRtf(part);
}

} // namespace client
