// How text looks: characters, paragraphs, rows of tables, sections. Lengths are in twips, 1440 an inch, where nothing
// else is said.
//
// Formats are values behind shared pointers to const: many texts share one, and whoever changes a format makes a new
// one. That is also what makes undoing cheap.
#pragma once

#include "base/client.h"

#include <algorithm>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace client {

inline constexpr int32_t kTwipsOfInch = 1440, kTwipsOfPoint = 20;
inline constexpr int32_t kLineParts = 240; // multiple spacing counts in these parts of a line

inline constexpr COLORREF kAutomaticColour = 0xFF000000; // the colour that the window or the paper has

struct S_TextField;
struct S_TextObject;
struct S_HtmlElement;
using HtmlElementPtr = std::shared_ptr<const S_HtmlElement>; // of the page that a text came from; null: none

enum CharacterStyle : uint32_t {
    kUnderlined = 0x1,
    kBold = 0x2,
    kItalic = 0x4,
    kStruckOut = 0x8,
    kSuperscript = 0x10,
    kSubscript = 0x20,
    kHiddenText = 0x40,
    kDoubleUnderlined = 0x100,
    kProtectedText = 0x200, // the user can't change it
    kSmallCapitals = 0x1000,
    kCapitals = 0x2000,
    kRightToLeft = 0x8000,
    kShadowed = 0x10000, // these four are kept in files but not drawn
    kOutlined = 0x20000,
    kEmbossed = 0x40000,
    kEngraved = 0x80000,
};

enum class BorderStyle : uint8_t { None, Single, Thick, Double, Dotted, Dashed, Other };

struct S_Border
{
    BorderStyle style = BorderStyle::None;
    int16_t width = 0;
    int16_t distance = 0; // between the line and the text
    COLORREF colour = kAutomaticColour;
    uint8_t otherKind = 0; // for the style Other: its place in the list of further kinds

    bool operator==(const S_Border&) const = default;
    explicit operator bool() const { return style != BorderStyle::None; }
    int32_t GetRoom() const { return *this ? width + distance : 0; } // that it takes beside a text
};

// The kind of line under text that is underlined once.
enum class UnderlineStyle : uint8_t {
    Plain,
    Words, // the blanks between words have no line
    Dotted,
    Dashed,
    DashDotted,
    DashDotDotted,
    LongDashed,
    Wavy,
    DoubleWavy,
    Thick,
    ThickDotted,
    ThickDashed,
    ThickWavy,
};

// A change that an author has marked and that is not accepted yet.
struct S_TextChange
{
    std::u16string author;
    int32_t time = 0; // in the form that files use
};

struct S_CharacterFormat
{
    std::u16string face = u"Arial";
    int32_t size = 240;
    uint32_t style = 0;
    COLORREF colour = kAutomaticColour;
    COLORREF background = kAutomaticColour;
    int16_t styleNumber = 0; // key in the document's table of styles
    int16_t language = 0;
    int16_t raised = 0; // height above the line; negative: below it
    int16_t spacing = 0;
    int16_t scale = 100; // width of the letters, in percent
    UnderlineStyle underline = UnderlineStyle::Plain;
    COLORREF underlineColour = kAutomaticColour; // automatic: the colour of the text
    S_Border border;                             // around the letters
    std::shared_ptr<const S_TextChange> inserted;
    std::shared_ptr<const S_TextChange> deleted;
    std::shared_ptr<const S_TextField> field;   // whose result this text is
    std::shared_ptr<const S_TextObject> object; // what stands in place of a single kObjectCharacter
    HtmlElementPtr element;

    bool operator==(const S_CharacterFormat&) const = default;
    // Returns the style with the lines that show changes: inserted text is underlined, deleted text struck out.
    uint32_t GetSeenStyle() const { return style | (inserted ? kUnderlined : 0u) | (deleted ? kStruckOut : 0u); }
};

struct S_Borders
{
    S_Border left, top, right, bottom;

    bool operator==(const S_Borders&) const = default;
    explicit operator bool() const { return left || top || right || bottom; }
};

// The fill, covered with so much of the pattern's colour.
struct S_Shading
{
    COLORREF fill = kAutomaticColour;
    COLORREF pattern = kAutomaticColour;
    int16_t percent = 0; // in hundredths of a percent

    bool operator==(const S_Shading&) const = default;
    // Returns the mixed colour; automatic where nothing is painted.
    COLORREF GetColour() const;
};

enum class TextAlignment : uint8_t { Left, Centre, Right, Justified };

struct S_TabStop
{
    enum Kind : uint8_t { Left, Centre, Right, Decimal, Bar };
    int32_t place = 0;
    Kind kind = Left;
    char16_t leader = 0; // fills the gap before the stop; 0: nothing

    bool operator==(const S_TabStop&) const = default;
};

struct S_ParagraphFormat
{
    TextAlignment alignment = TextAlignment::Left;
    bool rightToLeft = false;
    bool keepLines = false;
    bool keepWithNext = false;
    bool widowControl = true;
    bool pageBreakBefore = false;
    bool dividesWords = true;
    bool contextualSpacing = false; // no gap between paragraphs of one style
    int32_t left = 0;
    int32_t right = 0;
    int32_t first = 0; // indent of the first line, added to `left`
    int32_t before = 0;
    int32_t after = 0;
    int32_t lineHeight = 0;   // a least height; negative: the exact height; 0: as the font needs
    int32_t lineMultiple = 0; // in 240ths of the font's height, 0 for one line
    int16_t styleNumber = 0;  // key in the document's table of styles
    int16_t outlineLevel = 9; // 0 to 8 for headings
    int16_t list = 0;         // key in the document's table of lists; 0: none
    int16_t listLevel = 0;
    std::u16string listText; // bullet or number as the document states it, used without an entry in the table of lists
    S_Borders borders;
    S_Border between; // drawn between neighbours with the same borders
    S_Shading shading;
    std::vector<S_TabStop> tabs; // sorted by their places

    bool operator==(const S_ParagraphFormat&) const = default;
    // True if lines may be lower than their letters, which then reach out of them.
    bool MayHaveLowLines() const { return lineHeight < 0 || (lineMultiple > 0 && lineMultiple < 240); }
};

enum class CellMerge : uint8_t { None, First, Continued };

struct S_CellFormat
{
    int32_t right = 0;     // from the text's left edge
    bool fitsText = false; // as wide as the texts of its column want, whatever `right` says
    S_Borders borders;
    S_Shading shading;
    enum Vertical : uint8_t { Top, Middle, Bottom } vertical = Top;
    CellMerge across = CellMerge::None;
    CellMerge down = CellMerge::None;
    // The distances between border and text; -1: as the row says.
    int16_t paddingLeft = -1;
    int16_t paddingTop = -1;
    int16_t paddingRight = -1;
    int16_t paddingBottom = -1;
    bool textUpwards = false;
    bool textDownwards = false;
    HtmlElementPtr element;

    bool operator==(const S_CellFormat&) const = default;
};

// Returns how much of the room around a text is above it.
constexpr int32_t GetRoomAbove(S_CellFormat::Vertical place, int32_t room)
{
    return room * place / S_CellFormat::Bottom;
}

struct S_RowFormat
{
    int32_t left = 0;   // from the text's left edge to the first cell
    int32_t height = 0; // a least height; negative: the exact height
    TextAlignment alignment = TextAlignment::Left;
    bool isHeader = false; // the row is repeated on every page
    bool keepTogether = false;
    bool rightToLeft = false;
    bool beginsTable = false; // a table of its own right behind another one, as in pages of the web
    int16_t paddingLeft = 108;
    int16_t paddingTop = 0;
    int16_t paddingRight = 108;
    int16_t paddingBottom = 0;
    std::vector<S_CellFormat> cells;
    HtmlElementPtr element;

    bool operator==(const S_RowFormat&) const = default;
    int32_t GetCellLeft(size_t cell) const { return cell ? cells[cell - 1].right : left; }
    // Returns the right edge of a cell together with those that were merged into it.
    int32_t GetMergedRight(size_t cell) const
    {
        if (cells[cell].across == CellMerge::First)
            while (cell + 1 < cells.size() && cells[cell + 1].across == CellMerge::Continued)
                ++cell;
        return cells[cell].right;
    }
    // True if the cell above that ends at this edge reaches down into this row.
    bool ContinuesCell(int32_t right) const
    {
        const auto same = std::ranges::find(cells, right, &S_CellFormat::right);
        return same != cells.end() && same->down == CellMerge::Continued;
    }
};

struct S_Paragraph;
using ParagraphPtr = std::shared_ptr<const S_Paragraph>;
using TextStory = std::vector<ParagraphPtr>; // a continuous text: a body, a header, a note or a box

enum HeaderKind { kHeader, kFooter, kLeftHeader, kLeftFooter, kFirstHeader, kFirstFooter, kHeaderKinds };

// A column of text on a page, from the left edge of the text.
struct S_TextColumn
{
    int32_t left = 0;
    int32_t width = 0;
};

struct S_SectionFormat
{
    int32_t pageWidth = 11906; // A4
    int32_t pageHeight = 16838;
    int32_t left = 1417;
    int32_t top = 1417;
    int32_t right = 1417;
    int32_t bottom = 1134;
    int32_t headerTop = 708; // from the edge of the paper
    int32_t footerBottom = 708;
    int32_t columns = 1;
    int32_t columnGap = 708;
    // The width of each column and the gap behind it; empty where all columns are equally wide.
    std::vector<std::pair<int32_t, int32_t>> columnShares;
    int32_t firstPageNumber = 1;
    int32_t pageNumberKind = 0; // as in S_ListLevel
    int32_t firstPaperSource = 0;
    int32_t paperSource = 0;
    bool lineBetweenColumns = false;
    bool landscape = false;
    bool restartsPageNumbers = false;
    bool hasTitlePage = false; // the first page has a header and footer of its own
    bool onNewPage = true;
    bool endsOpen = false; // the file does not end its last paragraph, so some programs show no line for an empty one
    std::shared_ptr<const TextStory> headers[kHeaderKinds];
    S_Borders pageBorders;
    bool bordersFromPaper = false; // false: their distance is measured from the text
    std::string others;            // further words of a file, which are written back, such as those for line numbers

    bool operator==(const S_SectionFormat&) const = default;
    int32_t GetTextWidth() const { return std::max(pageWidth - left - right, 1); }
    std::vector<S_TextColumn> GetColumns() const; // returns at least one
};

using CharacterFormatPtr = std::shared_ptr<const S_CharacterFormat>;
using ParagraphFormatPtr = std::shared_ptr<const S_ParagraphFormat>;
using RowFormatPtr = std::shared_ptr<const S_RowFormat>;
using SectionFormatPtr = std::shared_ptr<const S_SectionFormat>;

// Keeps the formats that were used last, so that texts that look alike share one.
template <class Format> class T_LastFormats
{
public:
    std::shared_ptr<const Format> Share(const Format& wanted)
    {
        return Share(wanted, [](const Format&) { return true; });
    }
    template <class MayShare> std::shared_ptr<const Format> Share(const Format& wanted, MayShare mayShare)
    {
        constexpr size_t kRemembered = 16;
        auto known = std::ranges::find_if(mLast, [&](const auto& last) { return *last == wanted && mayShare(*last); });
        if (known == mLast.end()) {
            if (mLast.size() == kRemembered)
                mLast.pop_back();
            known = mLast.insert(mLast.end(), std::make_shared<const Format>(wanted));
        }
        std::rotate(mLast.begin(), known, known + 1);
        return mLast.front();
    }

private:
    std::vector<std::shared_ptr<const Format>> mLast; // the newest first
};

} // namespace client
