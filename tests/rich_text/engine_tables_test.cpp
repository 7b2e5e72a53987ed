// The user works in tables.
#include "rich_text/engine.h"
#include "texts.h"

#include <gtest/gtest.h>

namespace client {
namespace {

// Edits tables through the caret and the cell selection and compares the text that remains. In
// that text a tab parts two cells and a line break ends a row or a paragraph within a cell, so a
// lost or extra cell shows at once. Most cell commands work on the cell at the caret, which makes
// the order of GoToCell, SelectCells and the command matter. Rows and columns count from 0. Where
// a text is not enough, the tests read the row formats, whose right edges and merge marks say
// which cells belong together.
TEST(RichTextEngine, WorksInTables)
{
    C_RichTextEngine engine;
    engine.LoadText(u"above\nbelow");
    engine.SetCaret(6);
    engine.InsertTable(2, 3, 9000);
    EXPECT_EQ(engine.GetCell()->columnCount, 3);
    // Moving on from the last cell, behind "f", adds an empty row. That is why three rows are
    // counted below and one is deleted again.
    for (const char16_t* text : {u"a", u"b", u"c", u"d", u"e", u"f"}) {
        engine.Type(text);
        engine.GoToNextCell(false);
    }
    EXPECT_EQ(All(engine), u"above\na\tb\tc\nd\te\tf\n\t\t\nbelow");
    EXPECT_EQ(engine.GetCell()->rowCount, 3);
    engine.DeleteCells(CellScope::Row);
    engine.GoToCell(0, 1);
    engine.InsertColumn(true);
    engine.Type(u"new");
    EXPECT_EQ(All(engine), u"above\na\tb\tnew\tc\nd\te\t\tf\nbelow");
    // A new column takes its width from the others and the table does not grow. Rounding may move
    // the last edge by a few units.
    EXPECT_NEAR(engine.GetRowFormat(*engine.GetCell())->cells.back().right, 9000, 3);
    engine.DeleteCells(CellScope::Column);
    EXPECT_EQ(All(engine), u"above\na\tb\tc\nd\te\tf\nbelow");

    engine.GoToCell(0, 1);
    const TextPlace from = engine.GetCaret();
    // The range holds "b" and the end of its cell. That end must not be written as a cell, or
    // pasting one word would bring a table along.
    EXPECT_EQ(engine.GetRtfText({from, from + 2}).find("\\cell"), std::string::npos) << "a copied cell is a text";
    engine.GoToCell(1, 2);
    engine.Select(from, engine.GetCaret());
    EXPECT_TRUE(engine.MergeCells());
    // The four texts become paragraphs of the upper left cell. The second row keeps an empty
    // covered cell, seen as the tab after "d".
    EXPECT_EQ(All(engine), u"above\na\tb\nc\ne\nf\nd\t\nbelow");
    EXPECT_EQ(engine.GetRowFormat(*engine.GetCell())->cells[1].down, CellMerge::First);
    engine.GoToCell(1, 0);
    engine.Move(CaretMove::Right, false);
    // The first step goes behind "d". The next would enter the covered cell, so it leads out of
    // the table to "below".
    engine.Move(CaretMove::Right, false);
    EXPECT_FALSE(engine.GetCell()) << "nobody sees what is typed under a merged cell";
    engine.Move(CaretMove::Left, false);
    EXPECT_EQ(engine.GetCell()->column, 0);
    engine.GoToCell(0, 1);
    EXPECT_TRUE(engine.SplitCell(2));
    EXPECT_EQ(engine.GetCell()->columnCount, 3);

    // Undoing all steps and repeating them has to give the same RTF, so widths and merge marks are
    // restored too, not only the letters.
    const std::string written = engine.GetRtfText();
    while (engine.CanUndo())
        engine.Undo();
    EXPECT_EQ(All(engine), u"above\nbelow");
    while (engine.CanRedo())
        engine.Redo();
    EXPECT_TRUE(engine.GetRtfText() == written);
    engine.GoToCell(0, 0);
    // Place 8 is in the second cell; the whole table goes wherever in it the caret stands, and the
    // texts around it stay.
    engine.SetCaret(8);
    engine.DeleteCells(CellScope::Table);
    EXPECT_EQ(All(engine), u"above\nbelow");
}

// The table has a title over all columns, two rows below it, and a total whose first cell spans two columns.
TEST(RichTextEngine, ColumnsAreWhatStandsBelowEachOther)
{
    constexpr char kTable[] = "{\\rtf1\\trowd\\cellx3000\\intbl T\\cell\\row"
                              "\\trowd\\cellx1000\\cellx2000\\cellx3000 a\\cell b\\cell c\\cell\\row"
                              "\\trowd\\cellx1000\\cellx2000\\cellx3000 d\\cell e\\cell f\\cell\\row"
                              "\\trowd\\cellx2000\\cellx3000 S\\cell 9\\cell\\row\\pard end}";
    // Columns are found by their edges, not by counting cells. Deleting the one with "a" narrows
    // "S" from two columns to one, while the title over all of them stays. DeleteCells removes
    // cells; SelectCells with DeleteSelection only empties them. Merging from "e" to "S" also
    // takes in "d", because "S" reaches under both columns.
    const struct
    {
        const char* about;
        TextPlace caret;
        std::function<void(C_RichTextEngine&)> change;
        const char16_t* text;
    } cases[] = {
        {"a column goes", 3, [](C_RichTextEngine& e) { e.DeleteCells(CellScope::Column); },
         u"T\nb\tc\ne\tf\nS\t9\nend"},
        {"a column comes", 3, [](C_RichTextEngine& e) { e.InsertColumn(true); }, u"T\na\t\tb\tc\nd\t\te\tf\nS\t9\nend"},
        {"the last column", 7,
         [](C_RichTextEngine& e) {
             e.SelectCells(CellScope::Column);
             e.DeleteSelection();
         },
         u"T\na\tb\t\nd\te\t\nS\t\nend"},
        {"all of it", 3,
         [](C_RichTextEngine& e) {
             e.SelectCells(CellScope::Table);
             e.DeleteSelection();
         },
         u"\n\t\t\n\t\t\n\t\nend"},
        {"wider cells are merged as well", 12,
         [](C_RichTextEngine& e) {
             e.Select(e.Find(u"e", 0, 0)->begin, e.Find(u"S", 0, 0)->begin);
             EXPECT_TRUE(e.MergeCells());
         },
         u"T\na\tb\tc\nd\ne\nS\tf\n\t9\nend"},
    };
    for (const auto& c : cases) {
        C_RichTextEngine engine;
        ASSERT_TRUE(engine.LoadBytes(kTable));
        engine.SetCaret(c.caret);
        c.change(engine);
        EXPECT_EQ(All(engine), c.text) << c.about;
        for (const int32_t column : {0, 1}) { // it must still be one table
            if (const auto cell = engine.GetCell(0); cell && cell->rowCount > 1) {
                // The number picks a row here. The first two rows must end at the same right edge
                // as the last one, or the change has broken the table apart.
                EXPECT_EQ(engine.GetRowFormats(*cell)[static_cast<size_t>(column)]->cells.back().right,
                          engine.GetRowFormats(*cell).back()->cells.back().right)
                    << c.about;
            }
        }
        engine.Undo();
    }

    C_RichTextEngine engine;
    engine.InsertTable(2, 2, 4000);
    engine.Select(engine.GetCellRange({.depth = 1, .row = 1, .column = 0}).begin,
                  engine.GetCellRange({.depth = 1, .row = 1, .column = 1}).begin);
    ASSERT_TRUE(engine.MergeCells());
    engine.GoToCell(0, 1);
    engine.SelectCells(CellScope::Column);
    // The cell below spans both columns, so the selected column has to widen to a full rectangle
    // before it can be merged.
    EXPECT_TRUE(engine.MergeCells());
}

TEST(RichTextEngine, RowsAndCellsKeepMergedOnesTogether)
{
    C_RichTextEngine engine;
    engine.InsertTable(3, 2, 6000);
    engine.Select(engine.GetCellRange({.depth = 1, .row = 0, .column = 0}).begin,
                  engine.GetCellRange({.depth = 1, .row = 1, .column = 0}).begin);
    ASSERT_TRUE(engine.MergeCells());
    // Writes one letter per row for its first cell: "f" begins a merged cell, "c" continues it
    // from above and "-" stands alone. The caret must be in the table, since its cell is read anew
    // on each call.
    const auto merged = [&] {
        std::string kinds;
        for (const RowFormatPtr& row : engine.GetRowFormats(*engine.GetCell()))
            kinds += "-fc"[static_cast<size_t>(row->cells[0].down)];
        return kinds;
    };
    EXPECT_EQ(merged(), "fc-");
    engine.GoToCell(0, 1);
    engine.InsertRow(true);
    EXPECT_EQ(merged(), "fcc-") << "a row inside of it";
    engine.GoToCell(2, 1);
    engine.InsertRow(true);
    EXPECT_EQ(merged(), "fcc--") << "one below it";
    engine.GoToCell(0, 1);
    engine.InsertRow(false);
    EXPECT_EQ(merged(), "-fcc--") << "one above it";
    // Row 1 holds the beginning of the merged cell. When it is deleted, the next row must become
    // the beginning, or it would continue a cell that is gone.
    engine.GoToCell(1, 1);
    engine.DeleteCells(CellScope::Row);
    EXPECT_EQ(merged(), "-fc--") << "it begins one row later";

    // The Tab key leads through the cells, but not into what is under a merged one.
    engine.GoToCell(2, 1);
    std::string way;
    // From row 2, column 1 the way back skips the covered cell 20 and reaches 11. The fifth step
    // finds no cell before 00 and stays there, still returning true. Going forward, 20 is skipped
    // again between 11 and 21.
    for (const bool backwards : {true, true, true, true, true, false, false, false, false}) {
        EXPECT_TRUE(engine.GoToNextCell(backwards));
        way += std::to_string(engine.GetCell()->row) + std::to_string(engine.GetCell()->column) + ' ';
    }
    EXPECT_EQ(way, "11 10 01 00 00 01 10 11 21 ");
    // The table now has rows 0 to 4 and columns 0 and 1, so these are the first numbers outside of
    // it on each side.
    EXPECT_FALSE(engine.GoToCell(5, 0) || engine.GoToCell(0, 2) || engine.GoToCell(-1, 0) || engine.GoToCell(0, -1));
    engine.SetReadOnly(true);
    engine.GoToCell(4, 1);
    EXPECT_TRUE(engine.GoToNextCell(false));
    EXPECT_EQ(engine.GetCell()->rowCount, 5) << "readers add no rows";
    engine.SetReadOnly(false);

    engine.GoToCell(0, 0);
    engine.Type(u"x");
    engine.InsertColumn(false);
    EXPECT_EQ(engine.GetText(engine.GetCellRange({.depth = 1, .row = 0, .column = 1})), u"x");
    EXPECT_EQ(engine.GetCell()->column, 0);
    // One part is no split, and 64 are too many; both are refused.
    EXPECT_FALSE(engine.SplitCell(1) || engine.SplitCell(64));
    // The caret is in the new, empty cell, so neither key has a letter to delete, and the borders
    // to its neighbours must hold.
    EXPECT_FALSE(engine.DeleteBackwards() || engine.DeleteForwards()) << "cells are not joined";
    engine.SetCaret(engine.GetLastPlace());
    EXPECT_FALSE(engine.GetCell() || engine.GoToNextCell(false) || engine.MergeCells() || engine.SplitCell(2));
    EXPECT_FALSE(engine.DeleteForwards());
}

TEST(RichTextEngine, ASelectedColumnIsAllThatChanges)
{
    C_RichTextEngine engine;
    engine.InsertTable(3, 3, 9000);
    for (const char16_t* text : {u"a", u"b", u"c", u"d", u"e", u"f", u"g", u"h", u"i"}) {
        engine.Type(text);
        // Going on after "i" would add a fourth row.
        if (*text != u'i')
            engine.GoToNextCell(false);
    }
    engine.GoToCell(0, 1);
    engine.SelectCells(CellScope::Column);
    EXPECT_EQ(engine.GetSelectedText(), u"b\ne\nh\n");
    engine.ChangeCharacterFormat([](S_CharacterFormat& format) { format.style |= kBold; });
    engine.ChangeParagraphFormat([](S_ParagraphFormat& format) { format.alignment = TextAlignment::Right; });
    const C_TextDocument& document = engine.GetDocument();
    for (TextPlace place = 0; place < engine.GetLastPlace(); ++place) {
        const std::u16string letter = document.GetText(place, place + 1);
        const bool isSelected = letter == u"b" || letter == u"e" || letter == u"h";
        // The ends of cells and rows are tabs and line breaks, which come before "a". They are
        // left out, as only the letters are compared.
        if (letter.empty() || letter < u"a")
            continue;
        EXPECT_EQ(document.GetFormat(place)->style, isSelected ? kBold : 0u) << place;
        EXPECT_EQ(document.GetParagraph(document.FindParagraph(place)).format->alignment,
                  isSelected ? TextAlignment::Right : TextAlignment::Left);
    }
    // Words go into the first selected cell and the others are emptied. Pasted cells, in contrast,
    // fill the whole selection, as the next test shows.
    ASSERT_TRUE(engine.PasteRtf("{\\rtf1 x}"));
    EXPECT_EQ(All(engine), u"a\tx\tc\nd\t\tf\ng\t\ti\n");
    engine.GoToCell(1, 0);
    engine.SelectCells(CellScope::Row);
    C_RichTextEngine copy;
    copy.LoadStory(engine.GetDocument(), engine.CopySelectedCells());
    EXPECT_EQ(All(copy), u"d\t\tf\n");
}

TEST(RichTextEngine, PastedCellsGoIntoThoseFromTheCaretOn)
{
    const std::string row = "\\trowd\\cellx1000\\cellx2000\\cellx3000\\intbl ";
    const std::string table = "{\\rtf1" + row + "a\\cell b\\cell c\\cell\\row d\\cell e\\cell f\\cell\\row\\pard end}";
    const std::string merged = "\\trowd\\clmgf\\cellx1000\\clmrg\\cellx2000\\cellx3000\\intbl ";
    // Pasted cells replace those from the caret on, and rows that do not fit are added below.
    // Cells that exceed the columns stand as a table within the cell instead, before its "b",
    // unless the surplus is empty and can be dropped. Merged source cells count as one, so "Y"
    // lands in the second column. Protected text stays and the cell meant for it is skipped, while
    // a single cell fills all the selected ones.
    const struct
    {
        const char* about;
        int32_t row, column;
        std::string cells;
        const char16_t* text;
        const char16_t* selected = nullptr; // the text up to which cells are selected
        bool isProtected = false;           // the "e"
    } cases[] = {
        {"a row", 1, 0, row + "X\\cell Y\\cell\\cell\\row", u"a\tb\tc\nX\tY\t\nend"},
        {"more cells than columns", 0, 1, row + "X\\cell Y\\cell Z\\cell\\row", u"a\tX\tY\tZ\nb\tc\nd\te\tf\nend"},
        {"an empty cell too much", 0, 1, row + "X\\cell Y\\cell\\cell\\row", u"a\tX\tY\nd\te\tf\nend"},
        {"more rows", 1, 2, row + "X\\cell\\row Y\\cell\\row", u"a\tb\tc\nd\te\tX\n\t\tY\nend"},
        {"merged cells", 0, 0, merged + "X\\cell\\cell Y\\cell\\row", u"X\tY\tc\nd\te\tf\nend"},
        {"selected cells", 0, 0, row + "X\\cell\\row", u"X\tX\tc\nX\tX\tf\nend", u"e"},
        {"beside protected text", 1, 0, row + "X\\cell Y\\cell Z\\cell\\row", u"a\tb\tc\nX\te\tZ\nend", nullptr, true},
        {"text with its table", 1, 1, "T\\par " + row + "X\\cell\\row", u"a\tb\tc\nd\tT\nX\ne\tf\nend"},
        {"only words", 1, 1, "X", u"a\tb\tc\nd\tXe\tf\nend"},
    };
    for (const auto& c : cases) {
        C_RichTextEngine engine;
        ASSERT_TRUE(engine.LoadBytes(table));
        if (c.isProtected)
            engine.ChangeCharacterFormat(*engine.Find(u"e", kFindWord, 0),
                                         [](S_CharacterFormat& format) { format.style |= kProtectedText; });
        engine.GoToCell(c.row, c.column);
        if (c.selected) {
            engine.Select(engine.GetCaret(), engine.Find(c.selected, 0, 0)->begin);
            // The range ends before the "e". Selecting cells widens it to whole ones, so "e" is
            // filled as well.
            engine.SelectCells(CellScope::Cells);
        }
        const TextPlace caret = engine.GetCaret();
        ASSERT_TRUE(engine.PasteRtf("{\\rtf1" + c.cells + "}"));
        EXPECT_EQ(All(engine), c.text) << c.about;
        // However many cells were filled or rows added, pasting is one step, and undoing it also
        // returns the caret.
        engine.Undo();
        EXPECT_EQ(All(engine), u"a\tb\tc\nd\te\tf\nend") << c.about;
        EXPECT_EQ(engine.GetCaret(), caret) << c.about;
    }
}

TEST(RichTextEngine, ALetterInATableOfOneCellStaysWhenCellsArePastedIntoIt)
{
    C_RichTextEngine engine;
    ASSERT_TRUE(engine.LoadBytes("{\\rtf1\\trowd\\cellx9000\\intbl Dear Anna,\\cell\\row\\pard Yours}"));
    // Place 10 is behind "Dear Anna,". A table of one cell serves as a frame around a letter, so
    // the pasted cell goes into it as an inner table and does not replace the text. An empty
    // paragraph follows the inner table.
    engine.SetCaret(10);
    ASSERT_TRUE(engine.PasteRtf("{\\rtf1\\trowd\\cellx1000\\intbl X\\cell\\row}"));
    EXPECT_EQ(All(engine), u"Dear Anna,\nX\n\nYours");
    ASSERT_TRUE(engine.LoadBytes("{\\rtf1\\trowd\\cellx9000\\intbl\\cell\\row\\pard Yours}"));
    ASSERT_TRUE(engine.PasteRtf("{\\rtf1\\trowd\\cellx1000\\intbl X\\cell\\row}"));
    EXPECT_EQ(All(engine), u"X\nYours") << "an empty cell is filled";
    ASSERT_TRUE(engine.Type(u"!"));
    EXPECT_EQ(All(engine), u"X!\nYours") << "and the user goes on behind it";
    ASSERT_TRUE(engine.LoadBytes("{\\rtf1\\trowd\\cellx9000\\intbl\\cell\\row\\pard Yours}"));
    // Two rows are more than the single empty cell can take. They do not add a row to the frame
    // but form a table of their own inside it, hence depth 2.
    ASSERT_TRUE(engine.PasteRtf("{\\rtf1\\trowd\\cellx1000\\intbl X\\cell\\row\\intbl Y\\cell\\row}"));
    EXPECT_EQ(engine.GetDocument().GetParagraph(0).depth, 2) << "a column of cells stands in the frame";
}

TEST(RichTextEngine, TablesStandBetweenTextsAndObjects)
{
    C_RichTextEngine engine;
    S_TextObject picture;
    picture.width = picture.height = 100;
    engine.InsertText(u"above ");
    engine.InsertObject(picture);
    // The caret is between the text and the picture, so the table splits their paragraph and the
    // picture moves to the part below.
    engine.SetCaret(6);
    engine.InsertTable(1, 1, 3000);
    EXPECT_FALSE(engine.GetObject(6)) << "it stands below the table";
    engine.GoToCell(0, 0);
    EXPECT_FALSE(engine.DeleteBackwards()) << "what stands above is another text";
    engine.ClearDocument();
    engine.InsertTable(1, 1, 3000);
    engine.SetCaret(0);
    // With a table at the very start there is no line above it to type in. A new paragraph at
    // place 0 makes one, and the caret goes there, outside the table.
    engine.TypeParagraph();
    engine.Type(u"Title");
    EXPECT_EQ(All(engine), u"Title\n\n");
    EXPECT_FALSE(engine.GetCell());

    // What is selected goes into the first cell.
    engine.LoadText(u"Dear Anna,\nthank you");
    // The range {5, 11} is "Anna," with the end of its paragraph. The cell has an end of its own,
    // so no empty line follows the name in it.
    engine.Select(5, 11);
    engine.InsertTable(1, 2, 3000);
    EXPECT_EQ(All(engine), u"Dear \nAnna,\t\nthank you");
    EXPECT_EQ(engine.GetText(engine.GetCellRange(*engine.GetCell())), u"Anna,");
}

TEST(RichTextEngine, FieldsInCellsAreWhole)
{
    C_RichTextEngine engine;
    engine.InsertTable(1, 2, 6000);
    for (const char16_t* name : {u"name", u"price"}) {
        engine.InsertField(name, u"unknown");
        engine.GoToCell(0, 1);
    }
    std::u16string names;
    // "Anna Maier" is longer than "unknown" and moves the second field, so the search goes on from
    // the returned place. Both names must come out once, though the fields touch at the border of
    // their cells.
    for (auto field = engine.FindNextField(0); field;
         field = engine.FindNextField(engine.SetFieldText(*field, u"Anna Maier")))
        names += field->field->instruction + u" ";
    EXPECT_EQ(names, u"name price ");
    EXPECT_EQ(All(engine), u"Anna Maier\tAnna Maier\n");
}

} // namespace
} // namespace client
