// A document of rich text: a row of paragraphs that never change. Changing a text means putting other paragraphs in the
// place of some. So undoing puts the old ones back, and a layout holds as long as its paragraph is there.
//
// Tables are no objects of their own. Paragraphs say how many tables they are in and whether a cell or a row ends with
// them; the end of a row is an empty paragraph that carries the format of the row.
#pragma once

#include "rich_text/formats.h"

#include <array>
#include <map>
#include <optional>
#include <string>
#include <string_view>

namespace client {

// Places count UTF-16 units from the beginning; the end of a paragraph counts as one.
using TextPlace = int32_t;

struct S_TextRange
{
    TextPlace begin = 0;
    TextPlace end = 0;

    bool IsEmpty() const { return begin >= end; }
    bool operator==(const S_TextRange&) const = default;
};

inline constexpr char16_t kObjectCharacter = 0xFFFC;
inline constexpr char16_t kLineBreak = 0x0B;
inline constexpr char16_t kPageBreak = 0x0C;
inline constexpr char16_t kColumnBreak = 0x0E;
inline constexpr char16_t kNoTextYet = 0x200B; // holds the place of an empty field; it is invisible

// A stretch of text with one look. It begins where the stretch before it ends.
struct S_TextRun
{
    int32_t end = 0;
    CharacterFormatPtr format;
};

// A mark has a place in the text but no width.
struct S_TextMark
{
    enum Kind : uint8_t { BookmarkStart, BookmarkEnd, Kept }; // Kept: an unknown group of a file, which is written back
    int32_t place = 0;
    Kind kind = BookmarkStart;
    std::u16string name;         // of Kept: the group as it stood in the file
    HtmlElementPtr element = {}; // around the mark; of a bookmark: the element with its name
};

enum class ParagraphEnd : uint8_t { Paragraph, Cell, Row };

// Where a paragraph came from in a page of the web.
struct S_HtmlOrigin
{
    HtmlElementPtr element; // shared by paragraphs that look alike
    size_t index = 0;       // of the paragraph in the page as it was read
};

struct S_Paragraph
{
    std::u16string text;         // without the paragraph's end
    std::vector<S_TextRun> runs; // none for an empty text
    std::vector<S_TextMark> marks;
    CharacterFormatPtr endFormat; // the look of the paragraph's end, and of what is typed into an empty paragraph
    ParagraphFormatPtr format;
    S_HtmlOrigin origin;
    ParagraphEnd end = ParagraphEnd::Paragraph;
    int16_t depth = 0;        // how many tables are around it
    RowFormatPtr row;         // only where a row ends
    SectionFormatPtr section; // only where a section ends

    int32_t GetLength() const { return static_cast<int32_t>(text.size()) + 1; }
    // Returns the format of the character at this offset.
    const CharacterFormatPtr& GetFormat(int32_t offset) const;
    size_t FindRun(int32_t offset) const;
    // Returns how many breaks of pages and columns the text begins with. The space above the paragraph is behind them.
    int32_t CountFirstBreaks() const;

    // `Copy` returns a part of the paragraph. `Append` adds another one, whose end and format replace those of this
    // one.
    std::shared_ptr<S_Paragraph> Copy(int32_t from, int32_t to) const;
    std::shared_ptr<S_Paragraph> CopyBefore(int32_t place) const; // the marks at this place go with what follows it
    void Append(const S_Paragraph& other);
    void AppendText(std::u16string_view added, const CharacterFormatPtr& look);
    void FreeSpareRoom(); // gives back memory that texts reserve while they grow
};

// A text that a word processor computes, such as a page number. The text that carries the field is its last result. A
// field of the application stands in one paragraph, and line breaks divide its lines: word processors would join them
// to one line if each was a paragraph.
struct S_TextField
{
    std::u16string instruction; // such as "HYPERLINK "https://..."" or "PAGE"; for a field of the application its name
    bool isNamed = false;       // a field of the application, whose text the server fills in
    bool isLocked = false;
    std::u16string attributes;                // of a link in a page, beside its target
    std::shared_ptr<const S_TextField> outer; // the field in which this one stands
    // For an object that another program made, such as a chart: its group of the file up to the text or picture that
    // shows it. Only that program understands it.
    std::string object;
    // The same part of the group for a field that belongs to a form or computes with other fields.
    std::string source;

    bool operator==(const S_TextField&) const = default;
    // True if word processors compute the text anew whenever they open the letter, as they do with dates.
    bool IsComputed() const { return !isNamed && object.empty() && source.empty() && GetLinkTarget().empty(); }
    // Returns "PAGE" for " page \* MERGEFORMAT".
    std::u16string GetKeyword() const;
    // Returns the target of a link; empty for other fields.
    std::u16string GetLinkTarget() const;
};

// The place of a picture or shape that stands in no line: its distance from the left and upper edge of the column and
// the paragraph that it belongs to, of the text on the page, or of the paper.
struct S_ObjectPlace
{
    enum From : uint8_t { Text, Margins, Paper };
    enum Side : uint8_t { AtX, Left, Centre, Right };
    enum Around : uint8_t { Beside, Below, Through }; // where the text continues
    From fromX = Text;
    From fromY = Text;
    Side side = AtX;
    enum Height : uint8_t { AtY, Top, Middle, Bottom } height = AtY;
    Around around = Beside;
    bool isBehindText = false;
    bool hasRoomInCell = true; // a row is as high as what stands beside its text
    int32_t x = 0;
    int32_t y = 0;
    // Where text beside the object may stand, as files say it: on both sides, left, right, in the larger room.
    int32_t sides = 0;

    bool operator==(const S_ObjectPlace&) const = default;
};

struct S_OutlinePoint
{
    double x = 0;
    double y = 0;
};

struct S_OutlinePart
{
    std::vector<S_OutlinePoint> points;
    bool isClosed = true;
    bool isArrowHead = false;
};

// The outline of a shape that is no upright box or ellipse.
struct S_ShapeOutline
{
    int32_t type = 0; // its number in files
    bool flipsX = false;
    bool flipsY = false;
    double degrees = 0; // by which it is turned clockwise
    bool startsWithArrow = false;
    bool endsWithArrow = false;
    std::vector<S_OutlinePart> parts; // of a freely drawn shape, with coordinates from 0 to 1
};

// What is cut off on each side of a picture, as a part of the whole one. Below 0 there is room around the picture.
struct S_Cropping
{
    double left = 0;
    double top = 0;
    double right = 0;
    double bottom = 0;

    bool operator==(const S_Cropping&) const = default;
    // Returns the length of the whole picture from that of the part that is left of it.
    static double GetWhole(double length, double before, double behind)
    {
        constexpr double kLeast = 0.01;
        return length / std::max(1 - before - behind, kLeast);
    }
};

struct S_TextObject
{
    enum Kind : uint8_t { Picture, Footnote, NoteNumber, PageNumber, PageCount, SectionPages, Date, Time, Shape };
    enum PictureKind : uint8_t { Png, Jpeg, Metafile, EnhancedMetafile, Bitmap, OtherPicture };
    Kind kind = Picture;
    PictureKind pictureKind = OtherPicture;
    std::string data;  // of a picture: the bytes of its file
    int32_t width = 0; // the size on the paper, in twips
    int32_t height = 0;
    int32_t originalWidth = 0; // as the file states it: hundredths of millimetres for metafiles, else pixels
    int32_t originalHeight = 0;
    int32_t metafileMapping = 8;
    S_Cropping cropping;
    std::u16string instruction; // of a date or time: how it is written; of a picture: where its file is
    std::u16string attributes;  // of a picture in a page, beside its source and size
    std::u16string description; // shown while there is no picture
    enum InLine : uint8_t { OnLine, Middle, Top } inLine = OnLine; // its height among the letters
    TextStory story;                                               // of a footnote or text box
    std::u16string sign;                                           // the mark of a footnote that has no number
    bool isEndnote = false;
    enum ShapeKind : uint8_t { TextBox, Line, Rectangle, Ellipse } shape = TextBox;
    std::shared_ptr<const S_ShapeOutline> outline; // null: a plain one of its kind
    enum LineStyle : uint8_t { NoLine, Solid, Dotted } lineStyle = Solid;
    enum TextDirection : uint8_t { Across, Down, Up } direction = Across;
    S_CellFormat::Vertical textPlace = S_CellFormat::Top; // in the shape's box
    int32_t lineWidth = 15;
    COLORREF lineColour = kAutomaticColour;
    COLORREF fill = kAutomaticColour;   // automatic: no fill
    int32_t order = 0;                  // in the stack of shapes
    std::optional<S_ObjectPlace> place; // none: the object stands in the line, as a letter does
    std::string properties;             // further ones of a shape, as in its file

    // Returns how far the object reaches below the line, among letters with this ascent.
    int32_t GetDepth(int32_t ascent) const
    {
        if (inLine == Middle)
            return height / 2;
        return inLine == Top ? std::max(height - ascent, 0) : 0;
    }
    bool operator==(const S_TextObject&) const = default;
};

struct S_TextStyle
{
    enum Kind : uint8_t { Paragraph, Character, Section, Table };
    Kind kind = Paragraph;
    std::u16string name;
    int32_t basedOn = -1;
    int32_t next = -1;
    S_CharacterFormat character;
    bool saysFace = true; // false for a style of characters that leaves the text its font
    bool saysSize = true;
    S_ParagraphFormat paragraph;

    bool operator==(const S_TextStyle&) const = default;
};

struct S_ListLevel
{
    int32_t numberKind = 23; // 0 for 1 2 3, 1 I II, 2 i ii, 3 A B, 4 a b, 23 bullets, 255 nothing
    int32_t start = 1;
    std::u16string text; // characters below 9 stand for the number of that level
    std::u16string face; // of the bullet
    // How the number looks. What is 0 or automatic is as in its text.
    uint32_t style = 0;
    int32_t size = 0;
    COLORREF colour = kAutomaticColour;
    enum Alignment : uint8_t { Left, Centre, Right } alignment = Left; // at the beginning of the first line
    int32_t left = 0;
    int32_t first = 0;
    enum Follow : uint8_t { Tab, Space, Nothing } follow = Tab;

    bool operator==(const S_ListLevel&) const = default;
};

struct S_TextList
{
    int32_t id = 0; // of the list in the file; several entries may continue the same one
    std::u16string name;
    std::array<S_ListLevel, 9> levels;
    std::array<int32_t, 9> restartAt{}; // 0: the numbers of that level continue
};

struct S_HtmlPiece;

class C_TextDocument
{
public:
    C_TextDocument(); // with one empty paragraph

    const TextStory& GetParagraphs() const { return mParagraphs; }
    const S_Paragraph& GetParagraph(size_t index) const { return *mParagraphs[index]; }
    // Puts other paragraphs in the place of `count` ones and returns the former ones. A document never becomes empty.
    TextStory Replace(size_t first, size_t count, TextStory others);

    TextPlace GetLength() const { return GetStart(mParagraphs.size()); }
    TextPlace GetStart(size_t paragraph) const; // one behind the last paragraph: the length
    size_t FindParagraph(TextPlace place) const;

    std::u16string GetText(TextPlace from, TextPlace to) const; // paragraphs end with \n, cells with \t
    const CharacterFormatPtr& GetFormat(TextPlace place) const;
    // True for a picture or shape that stands beside the text. It belongs to its paragraph and is no letter there.
    bool IsBesideText(TextPlace place) const;
    // Returns the font and the size that most of the text has, in which headers, boxes and styles begin.
    CharacterFormatPtr GetUsualFormat() const;

    // Returns the section in which a paragraph is.
    const SectionFormatPtr& GetSection(size_t paragraph) const;

    std::map<int32_t, S_TextStyle> styles;
    std::map<int32_t, S_TextList> lists;        // by the numbers with which paragraphs refer to them
    std::map<std::string, std::u16string> info; // "title", "author"
    std::string variables;                      // with the properties that users have named, as in the file
    SectionFormatPtr lastSection;               // of the last section, which no paragraph ends
    CharacterFormatPtr defaultFormat;
    // Fonts to use where one is missing, as styles of pages list them: "Helvetica, Arial".
    std::map<std::u16string, std::u16string> otherFaces;
    int32_t defaultTab = 720;
    bool hasFacingPages = false;
    bool sharesDistances = false; // only the larger one of the two distances between paragraphs counts
    int32_t firstNote = 1;        // the number of the first footnote
    COLORREF pageColour = kAutomaticColour;
    std::string others; // further words of a file for the whole document, which are written back
    // The page of the web that the document was read from, with all that it held.
    std::shared_ptr<const std::vector<S_HtmlPiece>> source;

private:
    TextStory mParagraphs;
    // Where each paragraph begins. Only the first mStartsKnown entries are up to date.
    mutable std::vector<TextPlace> mStarts;
    mutable size_t mStartsKnown = 0;
};

} // namespace client
