// The rich-text editor without a window: a document, its layout, a caret, and everything that can be done with them. A
// window hands it keys and clicks and lets it paint; conversions use it as it is.
//
// What the user does respects protected text and a read-only document; calls of the program change everything.
#pragma once

#include "rich_text/editing.h"
#include "rich_text/html_reader.h"
#include "rich_text/layout.h"

#include <optional>
#include <span>

namespace client {

enum class CaretMove {
    Left,
    Right,
    WordLeft,
    WordRight,
    Up,
    Down,
    PageUp,
    PageDown,
    LineStart,
    LineEnd,
    ParagraphUp,
    ParagraphDown,
    Start,
    End,
};

// A cell, and what is around it in its table. Where tables stand in each other, it is one of the innermost.
struct S_CellPlace
{
    size_t tableBegin = 0; // the first paragraph of the table
    int16_t depth = 0;
    int32_t row = 0;
    int32_t column = 0;
    int32_t rowCount = 0;
    int32_t columnCount = 0; // in the row of this cell
    // The cell's edges. Rows may have wider cells, so these, not the column numbers, say which cells are below each
    // other.
    int32_t left = 0;
    int32_t right = 0;
};

enum class CellScope { Cells, Row, Column, Table }; // Cells: the selected ones, or else the one with the caret

enum FindOption : uint32_t { kFindCase = 0x1, kFindWord = 0x2, kFindBackwards = 0x4 };

struct S_FoundField
{
    S_TextRange range;
    std::shared_ptr<const S_TextField> field;
};

class C_RichTextEngine
{
public:
    C_RichTextEngine();
    C_RichTextEngine(const C_RichTextEngine&) = delete;
    C_RichTextEngine& operator=(const C_RichTextEngine&) = delete;

    const C_TextDocument& GetDocument() const { return mDocument; }
    C_DocumentLayout& GetLayout() { return mLayout; }
    const C_DocumentLayout& GetLayout() const { return mLayout; }
    // Called after every change of the text or the caret.
    void SetListener(std::function<void()> listener) { mListener = std::move(listener); }
    // Carries out many changes of which the listener hears once and which are undone together.
    void ChangeTogether(const std::function<void()>& changes);

    // --- Whole documents ---

    // Reads RTF if the bytes begin as such, else plain text in code page 1252, also while read-only. The caller sets
    // the modified flag. Returns false with a message for what can't be read.
    bool LoadBytes(std::string_view bytes, std::string* message = nullptr);
    void LoadText(std::u16string_view text);
    void SetHtmlText(std::string_view text, const S_PageOrigin& origin = {});
    void ClearDocument();
    // A header or the text of a box is edited in an engine of its own. `LoadStory` gives it the text with the styles of
    // its document; `TakeTables` takes what was added to these back into the document.
    void LoadStory(const C_TextDocument& document, const TextStory& story);
    void TakeTables(const C_TextDocument& story);
    std::string GetRtfText() const;
    void SaveBitmapsAsPng(bool on) { mBitmapsAsPng = on; } // has priority over the server's setting
    std::string GetRtfText(S_TextRange range) const;
    std::u16string GetText(S_TextRange range) const;      // lines end with \n
    std::u16string GetPlainText(S_TextRange range) const; // for other programs, so numbers of lists are included

    bool IsModified() const { return mIsModified; }
    void SetModified(bool modified) { mIsModified = modified; }
    // Counts the changes since the engine was made. When the number differs, places found before no longer hold.
    uint32_t CountChanges() const { return mChanges; }
    bool IsReadOnly() const { return mIsReadOnly; }
    void SetReadOnly(bool readOnly) { mIsReadOnly = readOnly; }

    // --- Caret and selection ---

    TextPlace GetCaret() const { return mCaret; }
    S_TextRange GetSelection() const { return {std::min(mAnchor, mCaret), std::max(mAnchor, mCaret)}; }
    bool HasSelection() const { return mAnchor != mCaret; }
    bool HasOnlyObjects() const; // pictures and shapes beside the text are selected, but no letters
    void SetCaret(TextPlace place) { Select(place, place); }
    void Select(TextPlace anchor, TextPlace caret);
    void SelectAll(); // an empty last line is selected as well
    // Returns the selection, or the selected cells of a column, which stand apart. What is done to the selection is
    // done to each part.
    std::vector<S_TextRange> GetSelectedParts() const;
    std::u16string GetSelectedText() const;
    TextPlace GetLastPlace() const { return mDocument.GetLength() - 1; }
    void Move(CaretMove move, bool extends, int32_t pageHeight = 10000);
    // Word processors keep words apart that are moved with the mouse: the selected one gets a blank where it touches
    // another one, and where it was, no blank is left over.
    void PartWords();
    S_TextRange WithBlank(S_TextRange word) const;
    S_TextRange FindWord(TextPlace place) const;
    S_TextRange GetParagraphRange(TextPlace place) const; // without the paragraph's end

    // --- What the user types. False for what is refused. ---

    bool Type(std::u16string_view text);
    bool TypeParagraph();
    bool DeleteBackwards(bool word = false);
    bool DeleteForwards(bool word = false);
    bool DeleteSelection();
    bool PasteRtf(std::string_view rtf);
    bool PasteHtml(std::string_view page);
    bool IsProtected(TextPlace place) const; // true if the character at this place is protected
    bool MayChange(S_TextRange range) const; // false if read-only, or if protected text would be changed in part

    bool CanUndo() const { return !mIsReadOnly && mEditor.CanUndo(); }
    bool CanRedo() const { return !mIsReadOnly && mEditor.CanRedo(); }
    bool IsTyping() const { return mIsTyping; } // the user's last action was typing
    void Undo();
    void Redo();
    void ForgetSteps() { mEditor.ForgetSteps(); }
    C_DocumentEditor& GetEditor() { return mEditor; } // for changes that are undone together

    // --- Text by the program. The caret ends behind it. ---

    void InsertText(std::u16string_view text); // replaces the selection, with the format at the caret
    void InsertText(TextPlace place, std::u16string_view text, const S_CharacterFormat& format);
    bool InsertRtf(std::string_view rtf);
    bool InsertDocument(const C_TextDocument& part);
    void Erase(S_TextRange range);

    // --- Looks ---

    // Returns the format of text inserted at the caret: that of the text before it, but neither protected nor in a link
    // that ends there. Text that replaces a selection looks like its first letter, and a link stays a link.
    CharacterFormatPtr FormatOfNewText() const;
    // Returns the format of the text typed next, or of the first selected character.
    const S_CharacterFormat& GetCharacterFormat() const;
    // Changes the selected text, or without a selection what is typed next, until the caret moves.
    void ChangeCharacterFormat(const std::function<void(S_CharacterFormat&)>& change);
    void ChangeCharacterFormat(S_TextRange range, const std::function<void(S_CharacterFormat&)>& change);
    const S_ParagraphFormat& GetParagraphFormat() const;
    // Returns the formats of all paragraphs that ChangeParagraphFormat would change.
    std::vector<ParagraphFormatPtr> GetParagraphFormats() const;
    void ChangeParagraphFormat(const std::function<void(S_ParagraphFormat&)>& change);

    // Sets the format of plain texts and empty documents. An empty document takes it at once.
    void SetDefaultFormat(const S_CharacterFormat& format);

    int32_t DefineStyle(const S_TextStyle& style);     // replaces a style of the same name; returns the style's number
    int32_t FindStyle(std::u16string_view name) const; // -1: unknown
    // Normal and the headings exist in every document; each is made when it is first used.
    static std::span<const std::u16string_view> GetUsualStyles();
    int32_t FindOrMakeStyle(std::u16string_view name); // -1: unknown, and not one of the usual styles
    // Changes a style. Its paragraphs follow in everything in which they looked like it.
    void ChangeStyle(int32_t number, const S_TextStyle& style);
    void ApplyStyle(int32_t number);
    void DeleteStyle(int32_t number);

    void SetDefaultTab(int32_t width); // for the whole document; can't be undone

    // Puts the selected paragraphs into a list of this kind, or takes them out of theirs without a level. They continue
    // a list of the same kind right above them, unless `isNew`.
    void SetList(std::optional<S_ListLevel> level, bool isNew = false);
    const S_ListLevel* GetList() const; // the level at the caret; null: none
    void ChangeListLevel(int32_t steps);

    const S_SectionFormat& GetSection() const;
    void SetSection(const S_SectionFormat& format);
    void InsertPageBreak();
    std::optional<TextPlace> FindPageBreak() const; // the one at the caret or right before it
    bool RemovePageBreak();

    // --- Tables ---

    std::optional<S_CellPlace> GetCell(TextPlace place) const;
    std::optional<S_CellPlace> GetCell() const { return GetCell(mCaret); }
    // Returns the first and the last of the selected cells, which form a rectangle from the left edge of one to the
    // right edge of the other. Without selected cells both are the one with the caret.
    std::optional<std::pair<S_CellPlace, S_CellPlace>> GetSelectedCells() const;
    bool HasSelectedCells() const { return mSelectedCells.has_value(); }
    // Moves the caret to a cell of its table; false when there is no such cell.
    bool GoToCell(int32_t row, int32_t column);
    bool GoToNextCell(bool backwards);                       // behind the last cell it adds a row
    S_TextRange GetCellRange(const S_CellPlace& cell) const; // the cell's text without its end
    void SelectCells(CellScope scope);
    TextStory CopySelectedCells() const; // as a table of its own
    // `width` is that of all columns together. With `fitsTexts` the layout makes the columns as wide as their texts.
    void InsertTable(int32_t rows, int32_t columns, int32_t width, bool fitsTexts = false);
    void InsertRow(bool below);
    void InsertColumn(bool right);
    void DeleteCells(CellScope scope);
    bool MergeCells();
    bool SplitCell(int32_t columns);
    RowFormatPtr GetRowFormat(const S_CellPlace& cell) const;
    std::vector<RowFormatPtr> GetRowFormats(const S_CellPlace& cell) const; // of all rows in the table
    // Changes each cell in the scope. `change` also gets the cell's row and column.
    void ChangeCells(CellScope scope, const std::function<void(S_CellFormat&, int32_t, int32_t)>& change);
    void ChangeRows(bool all, const std::function<void(S_RowFormat&)>& change);

    // --- Fields, bookmarks, objects ---

    std::optional<S_FoundField> FindField(TextPlace place) const; // the field around a place
    // The field at a place, or else the next one behind it.
    std::optional<S_FoundField> FindNextField(TextPlace place) const;
    std::optional<S_FoundField> FindField(const std::shared_ptr<const S_TextField>& field) const; // where it stands now
    void InsertField(std::u16string_view name, std::u16string_view text);
    std::u16string GetFieldText(const S_FoundField& field) const;
    TextPlace SetFieldText(const S_FoundField& field, std::u16string_view text); // returns the place behind the text
    void RenameField(const S_FoundField& field, std::u16string_view name);
    void ConvertFieldToText(const S_FoundField& field);
    void MakeLink(std::u16string_view target); // of the selected text or picture

    void SetBookmark(std::u16string_view name);
    std::optional<TextPlace> FindBookmark(std::u16string_view name) const;

    void InsertObject(const S_TextObject& object);
    // `width` and `height` are in twips; 0: the picture's own size.
    void InsertPicture(std::string_view file, int32_t width = 0, int32_t height = 0);
    const S_TextObject* GetObject(TextPlace place) const;
    // Where an object stands now. The server may have changed the text before it while a dialog was open.
    std::optional<TextPlace> FindObject(const std::shared_ptr<const S_TextObject>& object) const;
    void ResizeObject(TextPlace place, int32_t width, int32_t height);
    void ReplaceObject(TextPlace place, const S_TextObject& object);

    // Returns the next run of characters with all these styles at or behind a place, within one paragraph.
    std::optional<S_TextRange> FindStyledRun(uint32_t style, TextPlace from) const;
    std::optional<S_TextRange> Find(std::u16string_view text, uint32_t options, TextPlace from) const;
    int32_t ReplaceAll(std::u16string_view text, std::u16string_view by, uint32_t options);

private:
    using FieldPtr = std::shared_ptr<const S_TextField>;

    void Notify();
    void Take(C_TextDocument document);
    bool Paste(const C_TextDocument& part);
    // Puts the cells of a table into the selected ones, again and again until these are full. Without selected cells
    // they go into those from the caret on, and missing rows are added. Returns false, and changes no cell, where the
    // table has too few columns, or only one cell, which is then the frame of a text. One cell fills an empty frame.
    bool FillCells(const C_TextDocument& part);
    TextStory TakeLooks(const C_TextDocument& part);
    void ApplyCharacterStyle(int32_t number, const S_TextStyle& style);
    void AfterChange(TextPlace caret, FieldPtr field = nullptr);
    void PutCaret(TextPlace anchor, TextPlace caret);
    TextPlace PassObjects(TextPlace place) const; // returns the next letter that is not beside the text
    TextPlace NextPlace(TextPlace place, int32_t direction) const;
    TextPlace NextWord(TextPlace place, int32_t direction) const;
    TextPlace MoveVertically(int32_t distance);
    bool SkipsPlace(TextPlace place) const;
    bool IsBlank(TextPlace place) const;           // a letter, which no end of a paragraph is
    bool IsUnderMergedCell(TextPlace place) const; // text typed there would be invisible
    void FitColumns(std::pair<S_CellPlace, S_CellPlace>& cells) const;
    void FollowEdges(const std::vector<RowFormatPtr>& former);
    TextPlace EraseLetters(S_TextRange letters);
    TextPlace EraseSelected();
    // Called before something divides the paragraph. It divides no field: the caret goes behind the one in which it is,
    // and a field that is selected in part is selected as a whole.
    void LeaveFields();
    // Called before a part of the text changes. A date or the like that changes in part shall stay as the user leaves
    // it, so it becomes plain text.
    void FreeCutTexts(S_TextRange changed);
    void LeaveHeading(TextPlace place);
    // Gives the next paragraph, which is new, the style that follows this one's, as a text follows a heading.
    void TakeFollowingStyle(TextPlace endOfParagraph);
    int32_t EdgeAroundList(const S_ParagraphFormat& format) const; // where the text would stand without its list

    C_TextDocument mDocument;
    C_DocumentEditor mEditor;
    C_DocumentLayout mLayout;
    std::function<void()> mListener;
    TextPlace mAnchor = 0;
    TextPlace mCaret = 0;
    int32_t mWantedX = -1;          // where a caret that moves up and down wants to stand
    CharacterFormatPtr mNextFormat; // the look of what is typed next, when it was chosen without a selection
    FieldPtr mField;                // the field in which the user writes, which also takes text typed at its end
    std::optional<std::pair<S_CellPlace, S_CellPlace>> mSelectedCells;
    bool mHasAllSelected = false;
    bool mIsModified = false;
    uint32_t mChanges = 0;
    bool mIsReadOnly = false;
    bool mIsTyping = false; // the last action was typing
    std::optional<bool> mBitmapsAsPng;
};

} // namespace client
