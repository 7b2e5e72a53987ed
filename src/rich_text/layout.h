// Finds out where everything stands: lines in paragraphs, paragraphs and tables below each other, and all of it on
// pages. Only what has changed is laid out again.
//
// Everything is in twips. A flow begins at 0 and goes down as far as it must; pages are cut out of it.
#pragma once

#include "rich_text/lists.h"

#include <deque>
#include <limits>
#include <map>
#include <optional>
#include <span>
#include <tuple>
#include <utility>

namespace client {

class C_ColumnEdges;
class C_Hyphenator;
struct S_TableRow;

// A part of a line whose letters have one look and run one way.
struct S_TextStretch
{
    int32_t begin = 0;
    int32_t end = 0;
    int32_t left = 0;
    int32_t width = 0;
    bool runsLeft = false;
};

struct S_TextLine
{
    int32_t begin = 0;
    int32_t end = 0; // behind the blanks at which the line was broken
    int32_t left = 0;
    int32_t width = 0;
    int32_t top = 0; // from the paragraph's top
    int32_t height = 0;
    int32_t ascent = 0;
    int32_t hyphenWidth = 0; // of the hyphen where a word is divided; 0: none
};

// Room that a text leaves free for an object beside it.
struct S_Gap
{
    int32_t left = 0;
    int32_t top = 0;
    int32_t right = 0;
    int32_t bottom = 0;
    bool endsColumn = false; // no object: the column is narrower than others here

    bool operator==(const S_Gap&) const = default;
};

// How wide each character of a paragraph is.
using Advances = std::vector<uint16_t>;
using AdvancesPtr = std::shared_ptr<const Advances>;

// The letter widths of the paragraphs that were looked at last. Others are measured again when they are needed, since
// the widths of a long document would take as much room as its text.
class C_LastAdvances
{
public:
    AdvancesPtr Find(uint64_t number) const; // null: no longer kept
    uint64_t Keep(AdvancesPtr advances);     // returns a number by which Find finds them

private:
    std::deque<AdvancesPtr> mKept; // the newest last
    uint64_t mFirst = 1;
    size_t mSize = 0;
};

struct S_ParagraphLayout
{
    ParagraphPtr paragraph;
    std::u16string number; // the number or bullet in front of the first line
    CharacterFormatPtr numberFormat;
    int32_t numberLeft = 0;
    int32_t width = 0;
    int32_t height = 0; // of all lines, with the paragraph's borders
    std::vector<S_TextLine> lines;
    std::vector<S_TextStretch> stretches;               // of all lines; empty where all letters run to the right
    std::vector<S_Gap> gaps;                            // measured from the paragraph's upper left corner
    std::vector<std::pair<int32_t, int32_t>> ownWidths; // widths of tabs and objects, by their offsets
    std::shared_ptr<C_LastAdvances> lastAdvances;
    mutable uint64_t advancesNumber = 0; // by which lastAdvances finds the letter widths
    bool hasPlacedObjects = false;
    // Notes and breaks are looked for each time that pages are made.
    bool hasNotes = false;
    bool hasBreaks = false; // of pages or columns

    size_t FindLine(int32_t offset) const;
    std::span<const S_TextStretch> GetStretches(const S_TextLine& line) const; // from left to right, as they are seen
    int32_t GetWidthAt(int32_t y) const; // the width of the column in which a line is
    AdvancesPtr GetAdvances() const;
    int32_t GetTextWidth(int32_t begin, int32_t end) const;
    int32_t GetX(const S_TextLine& line, int32_t offset) const;
    std::pair<int32_t, int32_t> GetEdges(const S_TextLine& line,
                                         int32_t offset) const; // returns the left and right edge of a character
    int32_t FindOffset(const S_TextLine& line, int32_t x) const;
};

class C_FlowLayout;

// Where a text begins, and which way its lines run.
struct S_TextOrigin
{
    int32_t x = 0;
    int32_t y = 0;
    S_TextObject::TextDirection direction = S_TextObject::Across;

    // These convert between places in the text (along its lines, and below its first one) and places around it.
    std::pair<int32_t, int32_t> ToOutside(int32_t along, int32_t below) const;
    std::pair<int32_t, int32_t> ToInside(int32_t outerX, int32_t outerY) const;
};

struct S_CellLayout
{
    int32_t left = 0;
    int32_t width = 0;
    int32_t height = 0;    // of a merged cell: over all its rows
    bool isHidden = false; // the cell lies under a merged one
    S_TextOrigin origin;   // from the table's left edge and the row's top
    int32_t contentHeight = 0;
    std::unique_ptr<C_FlowLayout> content;
};

struct S_RowLayout
{
    S_RowLayout();
    S_RowLayout(S_RowLayout&&) noexcept;
    S_RowLayout& operator=(S_RowLayout&&) noexcept;
    ~S_RowLayout();

    size_t end = 0; // the paragraph that ends the row, counted from the table's first one
    int32_t top = 0;
    int32_t height = 0;
    RowFormatPtr format;
    std::vector<S_CellLayout> cells;
};

// A paragraph or a table.
struct S_FlowBlock
{
    size_t first = 0; // its first paragraph
    size_t count = 1;
    int32_t top = 0;
    int32_t height = 0;                                 // with the gaps around it
    int32_t textTop = 0;                                // from the block's top, below the gap
    std::shared_ptr<const S_ParagraphLayout> text;      // null: the block is a table
    std::shared_ptr<const S_ParagraphLayout> textAlone; // as it would be without objects beside it, once that was asked
    std::vector<S_RowLayout> rows;
    int32_t tableMoved = 0;            // to the right, beside an object
    std::shared_ptr<const void> table; // only an identity, which changes when the table is laid out again
};

// True for neighbours with the same border, which stand in one frame.
bool ShareFrame(const S_FlowBlock& one, const S_FlowBlock& other);

// The blocks that stood where a text is laid out again. Rows in which nothing has changed are taken from them.
struct S_FormerBlocks
{
    std::span<S_FlowBlock> blocks;
    size_t first = 0; // the first paragraph that was replaced
    size_t removed = 0;
    size_t added = 0;

    S_RowLayout* FindRow(size_t begin, size_t end) const; // by its present paragraphs; null: something in it is new
    bool MayKeepRow(const S_FlowBlock& block, size_t row) const;
};

// A picture or shape that is in no line.
struct S_PlacedObject
{
    CharacterFormatPtr format; // that holds the object
    size_t paragraph = 0;      // the paragraph to which the object belongs
    int32_t offset = 0;
    int32_t anchor = 0; // the top of that paragraph in the flow
    int32_t x = 0;      // its place in the flow
    int32_t y = 0;

    const S_TextObject& Get() const { return *format->object; }
};

// What the layout of a text must know besides the text.
struct S_LayoutContext
{
    const C_TextDocument* document = nullptr;
    SectionFormatPtr paper; // the page around the text, on which it begins at pageTop; null: no page is shown
    int32_t pageTop = 0;
    // The numbers of lists, by paragraph; empty if no paragraph is in a list.
    std::vector<std::u16string> numbers;
    std::vector<const S_ListLevel*> levels;
    // The widths of the body's sections, each with the paragraph up to which it holds.
    std::vector<std::pair<size_t, int32_t>> widths;
    std::vector<S_Gap> columnEdges; // where a column of the body is narrower than the widest of its section
    // Headers and footers show these numbers.
    int32_t page = 0;
    int32_t pageCount = 0;
    int32_t sectionPages = 0;
    int32_t note = 0;                         // the number of the note whose text is laid out
    std::vector<const S_TextObject*> notes;   // the notes of the body, in their order
    const C_Hyphenator* hyphenator = nullptr; // null: words stay whole
    char16_t decimalSeparator = u'.';         // decimal tabs align numbers at this character
    // Layouts that may still hold, when a table is laid out again.
    std::map<const S_Paragraph*, std::shared_ptr<const S_ParagraphLayout>> known;
    std::shared_ptr<C_LastAdvances> lastAdvances = std::make_shared<C_LastAdvances>();

    void CountLists(const TextStory& story);
    void CountNotes(const TextStory& story);
    int32_t GetWidth(size_t paragraph, int32_t usual) const;
    std::u16string GetObjectText(const S_TextObject& object) const;
    int32_t GetNoteNumber(const S_TextObject& note) const; // notes with marks of their own do not count
};

class C_FlowLayout
{
public:
    static constexpr int32_t kWhole = std::numeric_limits<int32_t>::max();
    // Whoever only asks whether the text is higher than `enough` needs no lines below that.
    void LayOut(const S_LayoutContext& context, const TextStory& story, size_t first, size_t end, int16_t depth,
                int32_t width, int32_t enough = kWhole);
    // Lays out anew where paragraphs were replaced.
    void Update(S_LayoutContext& context, const TextStory& story, size_t first, size_t removed, size_t added);
    // Lets the text flow around placed objects, after the flow has changed.
    void FlowAround(const S_LayoutContext& context, const TextStory& story);

    int32_t GetHeight() const { return mBlocks.empty() ? 0 : mBlocks.back().top + mBlocks.back().height; }
    // Includes the objects for which cells have room, too: those beside the text, unless the file says it. Other ones,
    // such as fold marks and boxes in the margin, hang over what follows.
    int32_t GetHeightWithObjects() const;
    int32_t GetWidth() const { return mWidth; }
    const std::vector<S_FlowBlock>& GetBlocks() const { return mBlocks; }
    const std::vector<S_PlacedObject>& GetPlacedObjects() const { return mPlacedObjects; } // the lowest first
    size_t FindBlock(size_t paragraph) const;
    size_t FindBlockAt(int32_t y) const;

private:
    S_FlowBlock MakeBlock(const S_LayoutContext& context, const TextStory& story, size_t first,
                          const S_FormerBlocks& former = {}) const;
    void LayOutTable(const S_LayoutContext& context, const TextStory& story, S_FlowBlock& block,
                     const S_FormerBlocks& former) const;
    // `moved`: how far the table stands to the right of where its format has it.
    int32_t LayOutCells(const S_LayoutContext& context, const TextStory& story, const S_TableRow& source,
                        const C_ColumnEdges& edges, int32_t moved, const S_FormerBlocks& former,
                        S_RowLayout& row) const;
    void FinishCell(const S_LayoutContext& context, const TextStory& story, S_FlowBlock& block, size_t index,
                    size_t column) const;
    void Renumber(size_t fromBlock, size_t change);
    void Stack(size_t from);
    void StackBlock(size_t index);
    void MoveTable(S_FlowBlock& block, int32_t room, const std::vector<S_Gap>& gaps) const;
    // `former` is taken over if it has the same gaps.
    void FlowAround(const S_LayoutContext& context, const TextStory& story, S_FlowBlock& block,
                    const std::vector<S_Gap>& gaps, const std::shared_ptr<const S_ParagraphLayout>& former) const;

    std::vector<S_FlowBlock> mBlocks;
    std::vector<S_PlacedObject> mPlacedObjects;
    bool mHasPlacedObjects = false;
    bool mHasColumnEdges = false;
    bool mSharesDistances = false; // as the document has it
    size_t mFirst = 0;
    size_t mEnd = 0;
    int16_t mDepth = 0;
    int32_t mWidth = 0;
    int32_t mEnough = kWhole;
};

std::shared_ptr<const S_ParagraphLayout> LayOutParagraph(const S_LayoutContext& context, const ParagraphPtr& paragraph,
                                                         int32_t width, size_t index,
                                                         const std::vector<S_Gap>& gaps = {});

// A header, a footer or a note.
struct S_StoryLayout
{
    S_StoryLayout(const C_TextDocument& document, const TextStory& text, int32_t width,
                  const S_LayoutContext* numbers = nullptr);
    const TextStory& story;
    S_LayoutContext context;
    C_FlowLayout flow;
};

inline constexpr int32_t kBesideBoxText = 100; // between a box's text and its borders; half as much above and below
inline constexpr int32_t kAboveNotes = 120;
inline constexpr int32_t kAboveTable = 15; // so that the table's border touches no letter

// A part of the flow on a page.
struct S_PagePart
{
    int32_t from = 0; // the part's top in the flow
    int32_t to = 0;
    int32_t left = 0; // the part's place on the paper
    int32_t top = 0;
    int32_t width = 0;
    int32_t gapBefore = 0;      // between this column and the one to its left
    bool hasLineBefore = false; // a line stands in that gap
};

struct S_Page
{
    SectionFormatPtr section;
    SectionFormatPtr paper; // the same, with the margins as they are on this side of a sheet
    int32_t number = 0;     // the number that is printed
    int32_t sectionPage = 0;
    int32_t top = 0;                                            // the page's place in the stack of all pages
    std::vector<S_PagePart> parts;                              // one for each column
    std::vector<S_PagePart> repeatedRows;                       // the head rows of tables that continue on this page
    std::vector<std::pair<int32_t, const S_TextObject*>> notes; // with the notes' numbers
    int32_t notesHeight = 0;
    bool isBlank = false; // left blank, since the next section begins on the other side of a sheet
};

// A paragraph's lines and where they stand in the flow.
struct S_PlacedText
{
    const S_ParagraphLayout* text = nullptr;
    size_t paragraph = 0;
    S_TextOrigin origin;
};
S_PlacedText FindText(const C_FlowLayout& flow, size_t paragraph);
S_PlacedText FindTextAt(const C_FlowLayout& flow, int32_t x, int32_t y); // returns the nearest one

class C_DocumentLayout
{
public:
    enum class View {
        Continuous, // as wide as the text on the paper, but without pages
        Window,     // as wide as the window
        Pages,
    };
    static constexpr int32_t kPageGap = 300; // around pages

    explicit C_DocumentLayout(const C_TextDocument& document)
        : mDocument(document)
    {
        mContext.document = &document;
    }

    const C_TextDocument& GetDocument() const { return mDocument; }
    // `fitsWindow`: the window can't be scrolled sideways, so no line of the continuous view is wider than it.
    void SetView(View view, int32_t windowWidth, bool fitsWindow = false);
    View GetView() const { return mView; }
    // Notes that paragraphs were replaced. They are laid out when the layout is next asked, since more changes may
    // follow.
    void Changed(size_t first, size_t removed, size_t added);
    void ChangedAll();

    void SetHyphenator(const C_Hyphenator* hyphenator)
    {
        if (std::exchange(mContext.hyphenator, hyphenator) != hyphenator)
            ChangedAll();
    }

    void SetDecimalSeparator(char16_t separator)
    {
        if (std::exchange(mContext.decimalSeparator, separator) != separator)
            ChangedAll();
    }

    // Shows header and footer also without pages: once, around the whole text.
    void ShowHeaders(bool show) { mShowsHeaders = show; }
    // Returns the header or footer that is shown around the whole text; null for none. Its height is that of its text.
    const TextStory* GetOuterStory(bool isFooter) const;
    int32_t GetOuterHeight(bool isFooter) const;

    const C_FlowLayout& GetFlow();
    const S_LayoutContext& GetContext() const { return mContext; }
    const std::vector<S_Page>& GetPages();
    int32_t GetWidth();     // of the pages, or of the lines
    int32_t GetTableEdge(); // where the widest table ends, which may be behind the lines; 0 where pages are shown
    int32_t GetHeight();
    // The layout in a window of another width. A text that is higher than `enough` is not laid out to its end.
    C_DocumentLayout InWindow(int32_t windowWidth, int32_t enough = C_FlowLayout::kWhole) const;
    // True if all lines are equally long in both, so that the texts look the same.
    bool HasLinesOf(const C_DocumentLayout& other) const { return GetLineWidths() == other.GetLineWidths(); }

    // The place and size of a caret as it is shown.
    struct S_Caret
    {
        int32_t x = 0;
        int32_t y = 0;
        int32_t height = 0;
        int32_t width = 0; // of a caret that lies flat, between upright letters
    };
    S_Caret GetCaret(TextPlace place);
    S_Caret GetObjectBox(TextPlace place); // the box of a picture or shape; empty if it stands in upright text
    TextPlace FindPlace(int32_t x, int32_t y);
    // Returns the picture or shape at this place that is in no line and not behind the text.
    std::optional<TextPlace> FindPlacedObject(int32_t x, int32_t y);
    // Returns the left and right edge of the column or cell in which a place is.
    std::pair<int32_t, int32_t> GetColumn(TextPlace place);
    // Returns the first and the last place of the line.
    std::pair<TextPlace, TextPlace> GetLine(TextPlace place);
    // Returns the first place of the line with this number, which counts from 1, or of the last line. Each cell has
    // lines of its own.
    TextPlace FindLine(int32_t number);
    size_t FindPage(TextPlace place);

private:
    struct S_Change
    {
        size_t first = 0;
        size_t removed = 0;
        size_t added = 0;
    };
    void LayOut();
    void LayOutChange(const S_Change& change);
    void FitColumns();
    void ToShown(int32_t& x, int32_t& y); // converts a place of the flow into one as shown
    const S_PagePart& FindPart(int32_t& x, int32_t& y);
    std::vector<std::pair<size_t, int32_t>> FindWidths() const;
    int32_t GetFlowWidth() const;
    std::tuple<View, int32_t, std::vector<std::pair<size_t, int32_t>>> GetLineWidths() const
    {
        return {mView, GetFlowWidth(), FindWidths()};
    }
    int32_t GetColumnWidth(const S_SectionFormat& section) const;
    int32_t GetNotesHeight();

    const C_TextDocument& mDocument;
    S_LayoutContext mContext;
    C_FlowLayout mFlow;
    std::vector<S_Page> mPages;
    View mView = View::Continuous;
    int32_t mWindowWidth = 9000;
    int32_t mEnough = C_FlowLayout::kWhole;
    bool mFitsWindow = false;
    bool mShowsHeaders = false;
    int32_t mNotesHeight = -1; // the notes below a document without pages; -1: not measured yet
    bool mIsLaidOut = false;
    std::optional<S_Change> mChange; // all changes since the last layout, as one
    bool mAreColumnsFitted = false;
};

// Returns the header or footer of a page; null for none.
const TextStory* FindHeader(const C_TextDocument& document, const S_Page& page, bool isFooter);
std::vector<S_Page> Paginate(const C_TextDocument& document, const C_FlowLayout& flow);

} // namespace client
