// The user works in the editor: typing, moving, tables and fields.
#include "rich_text/engine.h"
#include "rich_text/rtf_writer.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace client {
namespace {

std::u16string All(const C_RichTextEngine& engine)
{
    return engine.GetText({0, engine.GetLastPlace()});
}

TEST(RichTextEngine, TypesAndUndoesWordByWord)
{
    C_RichTextEngine engine;
    for (const char16_t letter : std::u16string(u"one two"))
        EXPECT_TRUE(engine.Type(std::u16string_view(&letter, 1)));
    engine.TypeParagraph();
    engine.Type(u"x");
    engine.DeleteBackwards();
    engine.DeleteBackwards();
    EXPECT_EQ(All(engine), u"one two");
    engine.Undo();
    engine.Undo();
    engine.Undo();
    engine.Undo();
    EXPECT_EQ(All(engine), u"one two");
    engine.Undo();
    EXPECT_EQ(All(engine), u"one ");
    engine.Redo();
    EXPECT_EQ(All(engine), u"one two");
    EXPECT_EQ(engine.GetCaret(), 7);
}

TEST(RichTextEngine, LinesGoElsewhereWithTheirEndsAndLooks)
{
    constexpr char kText[] = "{\\rtf1\\pard\\qc Title\\par\\pard first\\par second\\par}";
    const struct
    {
        const char* about;
        S_TextRange copied;
        TextPlace target;
        const char16_t* text;
        int32_t centred; // the number of centred lines
    } cases[] = {
        {"a whole line", {0, 6}, 12, u"Title\nfirst\nTitle\nsecond", 2},
        {"a word", {0, 5}, 12, u"Title\nfirst\nTitlesecond", 1},
        {"lines into the middle of one", {0, 9}, 14, u"Title\nfirst\nseTitle\nfircond", 1},
        {"lines to an empty end", {0, 12}, 19, u"Title\nfirst\nsecond\nTitle\nfirst\n", 2},
    };
    for (const auto& c : cases) {
        C_RichTextEngine engine;
        ASSERT_TRUE(engine.LoadBytes(kText));
        if (c.target == 19) {
            engine.SetCaret(18);
            engine.TypeParagraph();
        }
        const std::string copied = engine.GetRtfText(c.copied);
        engine.SetCaret(c.target);
        ASSERT_TRUE(engine.PasteRtf(copied));
        EXPECT_EQ(All(engine), c.text) << c.about;
        EXPECT_EQ(std::ranges::count(engine.GetDocument().GetParagraphs(), TextAlignment::Centre,
                                     [](const ParagraphPtr& line) { return line->format->alignment; }),
                  c.centred)
            << c.about;
    }
}

TEST(RichTextEngine, UndoneAndDoneAgainLeavesTheCaretAtTheWork)
{
    const struct
    {
        const char* about;
        TextPlace caret;
        std::function<void(C_RichTextEngine&)> change;
        TextPlace after;
    } cases[] = {
        {"erased backwards", 7, [](C_RichTextEngine& e) { e.DeleteBackwards(); }, 6},
        {"erased forwards", 7, [](C_RichTextEngine& e) { e.DeleteForwards(true); }, 7},
        {"a look", 7, [](C_RichTextEngine& e) { e.ChangeParagraphFormat([](S_ParagraphFormat& f) { f.left = 500; }); },
         7},
        {"another line", 7, [](C_RichTextEngine& e) { e.TypeParagraph(); }, 8},
    };
    for (const auto& c : cases) {
        C_RichTextEngine engine;
        engine.LoadText(u"one two three\nfour");
        engine.SetCaret(c.caret);
        c.change(engine);
        EXPECT_EQ(engine.GetCaret(), c.after) << c.about;
        engine.SetCaret(15);
        engine.Undo();
        EXPECT_EQ(engine.GetCaret(), c.caret) << c.about;
        engine.SetCaret(15);
        engine.Redo();
        EXPECT_EQ(engine.GetCaret(), c.after) << c.about;
    }
}

TEST(RichTextEngine, AListThatTheFileDoesNotHaveIsReplaced)
{
    C_RichTextEngine engine;
    ASSERT_TRUE(engine.LoadBytes("{\\rtf1\\pard\\ls7 item\\par}"));
    EXPECT_EQ(engine.GetList(), nullptr);
    engine.SetList(S_ListLevel{.text = u"-"});
    ASSERT_NE(engine.GetList(), nullptr);
    EXPECT_EQ(engine.GetList()->text, u"-");
}

TEST(RichTextEngine, NewLinesGoOnAsTheLastOneLooked)
{
    C_RichTextEngine engine;
    engine.LoadText(u"old");
    engine.SetCaret(3);
    engine.ChangeCharacterFormat([](S_CharacterFormat& format) { format.size = 480; });
    engine.Type(u" new");
    engine.TypeParagraph();
    engine.SetCaret(0);
    engine.SetCaret(engine.GetLastPlace());
    engine.Type(u"line");
    EXPECT_EQ(engine.GetCharacterFormat().size, 480);
    engine.ChangeCharacterFormat([](S_CharacterFormat& format) { format.style = kBold; });
    engine.InsertPageBreak();
    engine.Type(u"page");
    EXPECT_EQ(engine.GetCharacterFormat().style, uint32_t{kBold});
    // "Select all" includes the empty last line.
    engine.TypeParagraph();
    engine.SelectAll();
    engine.ChangeCharacterFormat([](S_CharacterFormat& format) { format.size = 300; });
    engine.ChangeParagraphFormat([](S_ParagraphFormat& format) { format.alignment = TextAlignment::Right; });
    engine.SetCaret(engine.GetLastPlace());
    engine.Type(u"x");
    EXPECT_EQ(engine.GetCharacterFormat().size, 300);
    EXPECT_EQ(engine.GetParagraphFormat().alignment, TextAlignment::Right);
}

TEST(RichTextEngine, RefusesWhatIsProtected)
{
    C_RichTextEngine engine;
    ASSERT_TRUE(engine.LoadBytes("{\\rtf1 Dear {\\protect \\{Name\\}}, hello}"));
    struct
    {
        TextPlace place;
        bool types, deletesBack, deletesForward;
    } cases[] = {
        {0, true, false, true},    {5, true, true, false},  {6, false, false, false},
        {10, false, false, false}, {11, true, false, true},
    };
    for (const auto& c : cases) {
        engine.SetCaret(c.place);
        EXPECT_EQ(engine.DeleteBackwards(), c.deletesBack) << c.place;
        if (c.deletesBack)
            engine.Undo();
        engine.SetCaret(c.place);
        EXPECT_EQ(engine.DeleteForwards(), c.deletesForward) << c.place;
        if (c.deletesForward)
            engine.Undo();
        engine.SetCaret(c.place);
        EXPECT_EQ(engine.Type(u"x"), c.types) << c.place;
        if (c.types) {
            EXPECT_FALSE(engine.GetDocument().GetFormat(c.place)->style & kProtectedText) << c.place;
            engine.Undo();
        }
    }
    // Protected text can only be deleted as a whole, also together with the text around it.
    constexpr struct
    {
        S_TextRange selected;
        bool deletes;
    } kSelections[] = {{{5, 11}, true}, {{0, 12}, true}, {{7, 12}, false}, {{0, 8}, false}, {{6, 10}, false}};
    for (const auto& [selected, deletes] : kSelections) {
        engine.Select(selected.begin, selected.end);
        EXPECT_EQ(engine.DeleteSelection(), deletes) << selected.begin;
        if (deletes)
            engine.Undo();
    }
    engine.SetReadOnly(true);
    engine.SetCaret(0);
    EXPECT_FALSE(engine.Type(u"x"));
    engine.InsertText(u"by the program ");
    EXPECT_EQ(All(engine), u"by the program Dear {Name}, hello");
}

TEST(RichTextEngine, ReplacesEverythingAndKeepsTheCaretInItsPlace)
{
    C_RichTextEngine engine;
    engine.LoadText(u"a long, long way");
    engine.SetCaret(engine.GetLastPlace());
    EXPECT_EQ(engine.ReplaceAll(u"LONG", u"a", 0), 2);
    EXPECT_EQ(All(engine), u"a a, a way");
    EXPECT_EQ(engine.GetCaret(), engine.GetLastPlace());
    engine.Undo();
    EXPECT_EQ(All(engine), u"a long, long way");
    engine.Redo();
    EXPECT_EQ(All(engine), u"a a, a way");
}

TEST(RichTextEngine, MovesByLinesAsTheyAreSeen)
{
    C_RichTextEngine engine;
    engine.LoadText(u"a long line that is broken\nshort\n\nlast line here");
    engine.GetLayout().SetView(C_DocumentLayout::View::Window, 1500);
    engine.SetCaret(3);
    const auto Down = [&](int times) {
        for (int i = 0; i < times; ++i)
            engine.Move(CaretMove::Down, false);
        return engine.GetCaret();
    };
    const S_TextRange first{engine.GetLayout().GetLine(3).first, engine.GetLayout().GetLine(3).second};
    EXPECT_GT(Down(1), first.end);
    engine.Move(CaretMove::Up, false);
    EXPECT_EQ(engine.GetCaret(), 3);
    engine.Move(CaretMove::End, false);
    EXPECT_EQ(engine.GetCaret(), engine.GetLastPlace());
    engine.Move(CaretMove::WordLeft, true);
    EXPECT_EQ(engine.GetText(engine.GetSelection()), u"here");
    for (int i = 0; i < 50; ++i)
        engine.Move(CaretMove::Up, false);
    EXPECT_LE(engine.GetCaret(), first.end);
    // For every place, the coordinates of its caret lead back to the same place.
    for (TextPlace place = 0; place <= engine.GetLastPlace(); ++place) {
        const auto caret = engine.GetLayout().GetCaret(place);
        EXPECT_EQ(engine.GetLayout().FindPlace(caret.x, caret.y + 1), place);
    }
}

TEST(RichTextEngine, WorksInTables)
{
    C_RichTextEngine engine;
    engine.LoadText(u"above\nbelow");
    engine.SetCaret(6);
    engine.InsertTable(2, 3, 9000);
    EXPECT_EQ(engine.GetCell()->columnCount, 3);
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
    EXPECT_NEAR(engine.GetRowFormat(*engine.GetCell())->cells.back().right, 9000, 3);
    engine.DeleteCells(CellScope::Column);
    EXPECT_EQ(All(engine), u"above\na\tb\tc\nd\te\tf\nbelow");

    engine.GoToCell(0, 1);
    const TextPlace from = engine.GetCaret();
    EXPECT_EQ(engine.GetRtfText({from, from + 2}).find("\\cell"), std::string::npos) << "a copied cell is a text";
    engine.GoToCell(1, 2);
    engine.Select(from, engine.GetCaret());
    EXPECT_TRUE(engine.MergeCells());
    EXPECT_EQ(All(engine), u"above\na\tb\nc\ne\nf\nd\t\nbelow");
    EXPECT_EQ(engine.GetRowFormat(*engine.GetCell())->cells[1].down, CellMerge::First);
    engine.GoToCell(1, 0);
    engine.Move(CaretMove::Right, false);
    engine.Move(CaretMove::Right, false);
    EXPECT_FALSE(engine.GetCell()) << "nobody sees what is typed under a merged cell";
    engine.Move(CaretMove::Left, false);
    EXPECT_EQ(engine.GetCell()->column, 0);
    engine.GoToCell(0, 1);
    EXPECT_TRUE(engine.SplitCell(2));
    EXPECT_EQ(engine.GetCell()->columnCount, 3);

    const std::string written = engine.GetRtfText();
    while (engine.CanUndo())
        engine.Undo();
    EXPECT_EQ(All(engine), u"above\nbelow");
    while (engine.CanRedo())
        engine.Redo();
    EXPECT_TRUE(engine.GetRtfText() == written);
    engine.GoToCell(0, 0);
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
    EXPECT_TRUE(engine.MergeCells());
}

TEST(RichTextEngine, KeysLeadToWordsLinesAndWholeCharacters)
{
    constexpr const char16_t* kLines = u"a one,  two\n  next line\nlast";
    constexpr const char16_t* kSigns = u"x\U0001F600e\u0301y";
    const struct
    {
        const char16_t* text;
        S_TextRange selected; // the caret is at its end
        CaretMove move;
        bool extends;
        S_TextRange reached;
    } cases[] = {
        {kLines, {0, 0}, CaretMove::WordRight, false, {2, 2}},
        {kLines, {2, 2}, CaretMove::WordRight, false, {5, 5}},
        {kLines, {5, 5}, CaretMove::WordRight, true, {5, 8}},
        {kLines, {11, 11}, CaretMove::WordRight, false, {12, 12}},
        {kLines, {24, 24}, CaretMove::WordRight, false, {28, 28}},
        {kLines, {14, 14}, CaretMove::WordLeft, false, {12, 12}},
        {kLines, {12, 12}, CaretMove::WordLeft, false, {11, 11}},
        {kLines, {8, 8}, CaretMove::WordLeft, false, {5, 5}},
        {kLines, {2, 2}, CaretMove::WordLeft, true, {0, 2}},
        {kLines, {2, 5}, CaretMove::Left, false, {2, 2}},
        {kLines, {2, 5}, CaretMove::Right, false, {5, 5}},
        {kLines, {2, 5}, CaretMove::Right, true, {2, 6}},
        {kLines, {15, 15}, CaretMove::ParagraphUp, false, {12, 12}},
        {kLines, {12, 12}, CaretMove::ParagraphUp, false, {0, 0}},
        {kLines, {5, 5}, CaretMove::ParagraphDown, false, {12, 12}},
        {kLines, {25, 25}, CaretMove::ParagraphDown, false, {28, 28}},
        {kLines, {15, 15}, CaretMove::LineStart, false, {12, 12}},
        {kLines, {15, 15}, CaretMove::LineEnd, true, {15, 23}},
        {kLines, {3, 3}, CaretMove::Up, true, {0, 3}},
        {kLines, {3, 3}, CaretMove::Up, false, {3, 3}},
        {kLines, {25, 25}, CaretMove::Down, true, {25, 28}},
        {kLines, {15, 15}, CaretMove::Start, false, {0, 0}},
        {kLines, {15, 15}, CaretMove::End, true, {15, 28}},
        {kSigns, {1, 1}, CaretMove::Right, false, {3, 3}},
        {kSigns, {3, 3}, CaretMove::Right, false, {5, 5}},
        {kSigns, {5, 5}, CaretMove::Left, false, {3, 3}},
        {kSigns, {3, 3}, CaretMove::Left, false, {1, 1}},
    };
    for (const auto& c : cases) {
        C_RichTextEngine engine;
        engine.LoadText(c.text);
        engine.Select(c.selected.begin, c.selected.end);
        engine.Move(c.move, c.extends);
        EXPECT_EQ(engine.GetSelection().begin, c.reached.begin) << &c - cases;
        EXPECT_EQ(engine.GetSelection().end, c.reached.end) << &c - cases;
    }
}

TEST(RichTextEngine, FindsWholeWordsInBothDirections)
{
    C_RichTextEngine engine;
    engine.LoadText(u"The other\nthe end, THE");
    const struct
    {
        uint32_t options;
        TextPlace from, found;
    } cases[] = {
        {0, 0, 0},
        {0, 1, 5},
        {kFindCase, 0, 5},
        {kFindCase | kFindWord, 0, 10},
        {kFindWord, 1, 10},
        {kFindWord, 11, 19},
        {0, 20, -1},
        {kFindBackwards, 22, 19},
        {kFindBackwards, 19, 10},
        {kFindBackwards, 10, 5},
        {kFindBackwards | kFindWord, 10, 0},
        {kFindBackwards | kFindCase, 8, 5},
        {kFindBackwards, 2, -1},
    };
    for (const auto& c : cases)
        EXPECT_EQ(engine.Find(u"the", c.options, c.from).value_or(S_TextRange{-1, 0}).begin, c.found) << &c - cases;

    ASSERT_TRUE(engine.LoadBytes("{\\rtf1 name {\\protect \\{Name\\}} name}"));
    engine.SetCaret(2); // in the first one
    EXPECT_EQ(engine.ReplaceAll(u"name", u"x", 0), 2) << "a part of protected text stays";
    EXPECT_EQ(All(engine), u"x {Name} x");
    EXPECT_EQ(engine.GetCaret(), 0);
}

TEST(RichTextEngine, DroppedWordsStandApartAndLeaveNoBlanks)
{
    const struct
    {
        const char16_t* text;
        S_TextRange word;
        const char16_t* parted;
        S_TextRange selected;
    } drops[] = {
        {u"onetwo three", {0, 3}, u"one two three", {0, 3}},
        {u"one,two three", {4, 7}, u"one, two three", {5, 8}},
        {u"onetwo, three", {3, 6}, u"one two, three", {4, 7}},
        {u"onetwothree", {3, 6}, u"onetwothree", {3, 6}},
    };
    for (const auto& drop : drops) {
        C_RichTextEngine engine;
        engine.LoadText(drop.text);
        engine.Select(drop.word.begin, drop.word.end);
        engine.PartWords();
        EXPECT_EQ(All(engine), drop.parted);
        EXPECT_EQ(engine.GetSelection(), drop.selected);
    }
    C_RichTextEngine engine;
    engine.LoadText(u"one two, x");
    EXPECT_EQ(engine.WithBlank({0, 3}), (S_TextRange{0, 4}));
    EXPECT_EQ(engine.WithBlank({4, 7}), (S_TextRange{3, 7}));
    EXPECT_EQ(engine.WithBlank({5, 7}), (S_TextRange{5, 7}));
    EXPECT_EQ(engine.WithBlank({7, 8}), (S_TextRange{7, 8}));
}

TEST(RichTextEngine, ItemsMoveBetweenTheLevelsOfTheirList)
{
    C_RichTextEngine engine;
    engine.LoadText(u"plain\none\ntwo");
    engine.Select(6, 13);
    engine.ChangeParagraphFormat([](S_ParagraphFormat& format) { format.left = 500; });
    engine.SetList(S_ListLevel{0, 1, std::u16string(u"\0.", 2), {}, 0, 0, S_ListLevel::Tab});
    const S_ParagraphFormat item = engine.GetParagraphFormat();
    EXPECT_EQ(item.left, 1220) << "within the indent that it had";
    engine.SetCaret(12);
    engine.ChangeListLevel(1);
    EXPECT_EQ(engine.GetParagraphFormat().left, 1580);
    EXPECT_EQ(engine.GetParagraphFormat().first, item.first);
    EXPECT_EQ(engine.GetPlainText({0, 14}), u"plain\n1.\tone\n1.\ttwo\n");
    EXPECT_EQ(engine.GetPlainText({8, 14}), u"e\n1.\ttwo\n") << "a part of an item has no number";
    engine.SelectAll();
    engine.ChangeListLevel(-1);
    engine.ChangeListLevel(-1);
    EXPECT_EQ(engine.GetParagraphFormat().left, 0) << "the first line is no item";
    engine.SetCaret(12);
    EXPECT_EQ(engine.GetParagraphFormat(), item);
    EXPECT_EQ(engine.GetPlainText({0, 14}), u"plain\n1.\tone\n2.\ttwo\n");
    engine.SetCaret(10);
    EXPECT_TRUE(engine.DeleteBackwards()) << "takes away the number first";
    EXPECT_EQ(engine.GetParagraphFormat().left, 500);
    EXPECT_EQ(All(engine), u"plain\none\ntwo");

    // A text of another document brings its list along, unless the same one is here.
    C_RichTextEngine other;
    other.LoadText(u"x\ny");
    other.SelectAll();
    other.SetList(S_ListLevel{23, 1, u"-"});
    const std::string items = other.GetRtfText();
    for (int round = 0; round < 2; ++round) {
        engine.SetCaret(0);
        ASSERT_TRUE(engine.PasteRtf(items));
    }
    engine.SetCaret(0);
    EXPECT_EQ(engine.GetList()->text, u"-");
    EXPECT_EQ(engine.GetDocument().lists.size(), 2u);
}

TEST(RichTextEngine, RowsAndCellsKeepMergedOnesTogether)
{
    C_RichTextEngine engine;
    engine.InsertTable(3, 2, 6000);
    engine.Select(engine.GetCellRange({.depth = 1, .row = 0, .column = 0}).begin,
                  engine.GetCellRange({.depth = 1, .row = 1, .column = 0}).begin);
    ASSERT_TRUE(engine.MergeCells());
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
    engine.GoToCell(1, 1);
    engine.DeleteCells(CellScope::Row);
    EXPECT_EQ(merged(), "-fc--") << "it begins one row later";

    // The Tab key leads through the cells, but not into what is under a merged one.
    engine.GoToCell(2, 1);
    std::string way;
    for (const bool backwards : {true, true, true, true, true, false, false, false, false}) {
        EXPECT_TRUE(engine.GoToNextCell(backwards));
        way += std::to_string(engine.GetCell()->row) + std::to_string(engine.GetCell()->column) + ' ';
    }
    EXPECT_EQ(way, "11 10 01 00 00 01 10 11 21 ");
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
    EXPECT_FALSE(engine.SplitCell(1) || engine.SplitCell(64));
    EXPECT_FALSE(engine.DeleteBackwards() || engine.DeleteForwards()) << "cells are not joined";
    engine.SetCaret(engine.GetLastPlace());
    EXPECT_FALSE(engine.GetCell() || engine.GoToNextCell(false) || engine.MergeCells() || engine.SplitCell(2));
    EXPECT_FALSE(engine.DeleteForwards());
}

TEST(RichTextEngine, PicturesFitIntoTheirColumn)
{
    std::string bitmap("BM", 2);
    for (const uint32_t number : {58u, 0u, 54u, 40u, 1u, 1u, 0x00180001u, 0u, 4u, 0u, 0u, 0u, 0u, 0u})
        bitmap.append(reinterpret_cast<const char*>(&number), sizeof number);
    C_RichTextEngine engine;
    engine.GetLayout().SetView(C_DocumentLayout::View::Window, 3000);
    engine.InsertPicture("no picture");
    EXPECT_EQ(engine.GetLastPlace(), 0);
    for (const int32_t width : {2000, 6000}) {
        engine.SetCaret(0);
        engine.InsertPicture(bitmap, width, 1000);
        ASSERT_TRUE(engine.GetObject(0));
        EXPECT_EQ(engine.GetObject(0)->width, std::min(width, 3000));
        EXPECT_EQ(engine.GetObject(0)->height, width == 2000 ? 1000 : 500);
    }
    engine.ResizeObject(0, 0, 700);
    EXPECT_EQ(engine.GetObject(0)->width, 1);
    EXPECT_EQ(engine.GetObject(0)->height, 700);
    engine.ResizeObject(2, 5, 5); // no object
    EXPECT_FALSE(engine.GetObject(2));
}

TEST(RichTextEngine, ASelectedColumnIsAllThatChanges)
{
    C_RichTextEngine engine;
    engine.InsertTable(3, 3, 9000);
    for (const char16_t* text : {u"a", u"b", u"c", u"d", u"e", u"f", u"g", u"h", u"i"}) {
        engine.Type(text);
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
        if (letter.empty() || letter < u"a")
            continue;
        EXPECT_EQ(document.GetFormat(place)->style, isSelected ? kBold : 0u) << place;
        EXPECT_EQ(document.GetParagraph(document.FindParagraph(place)).format->alignment,
                  isSelected ? TextAlignment::Right : TextAlignment::Left);
    }
    ASSERT_TRUE(engine.PasteRtf("{\\rtf1 x}"));
    EXPECT_EQ(All(engine), u"a\tx\tc\nd\t\tf\ng\t\ti\n");
    engine.GoToCell(1, 0);
    engine.SelectCells(CellScope::Row);
    C_RichTextEngine copy;
    copy.LoadStory(engine.GetDocument(), engine.CopySelectedCells());
    EXPECT_EQ(All(copy), u"d\t\tf\n");
}

TEST(RichTextEngine, TablesStandBetweenTextsAndObjects)
{
    C_RichTextEngine engine;
    S_TextObject picture;
    picture.width = picture.height = 100;
    engine.InsertText(u"above ");
    engine.InsertObject(picture);
    engine.SetCaret(6);
    engine.InsertTable(1, 1, 3000);
    EXPECT_FALSE(engine.GetObject(6)) << "it stands below the table";
    engine.GoToCell(0, 0);
    EXPECT_FALSE(engine.DeleteBackwards()) << "what stands above is another text";
    engine.ClearDocument();
    engine.InsertTable(1, 1, 3000);
    engine.SetCaret(0);
    engine.TypeParagraph();
    engine.Type(u"Title");
    EXPECT_EQ(All(engine), u"Title\n\n");
    EXPECT_FALSE(engine.GetCell());

    // What is selected goes into the first cell.
    engine.LoadText(u"Dear Anna,\nthank you");
    engine.Select(5, 11);
    engine.InsertTable(1, 2, 3000);
    EXPECT_EQ(All(engine), u"Dear \nAnna,\t\nthank you");
    EXPECT_EQ(engine.GetText(engine.GetCellRange(*engine.GetCell())), u"Anna,");
}

TEST(RichTextEngine, APartOfADateIsOnlyText)
{
    C_RichTextEngine engine;
    ASSERT_TRUE(engine.LoadBytes("{\\rtf1 On {\\field{\\*\\fldinst DATE}{\\fldrslt 12.03.2026}}\\par}"));
    EXPECT_EQ(engine.GetRtfText({3, 8}).find("DATE"), std::string::npos);
    EXPECT_NE(engine.GetRtfText({0, 13}).find("DATE"), std::string::npos);
}

TEST(RichTextEngine, ADateThatTheUserChangesStaysAsItIs)
{
    using Engine = C_RichTextEngine;
    const struct
    {
        const char* about;
        S_TextRange selected;
        void (*change)(Engine&);
        const char16_t* text;
        bool isDate;
    } cases[] = {
        {"a part deleted", {9, 13}, [](Engine& e) { e.DeleteSelection(); }, u"On 12.03.!", false},
        {"the day corrected", {3, 5}, [](Engine& e) { e.Type(u"13"); }, u"On 13.03.2026!", false},
        {"a letter deleted", {13, 13}, [](Engine& e) { e.DeleteBackwards(); }, u"On 12.03.202!", false},
        {"text dropped in it", {9, 9}, [](Engine& e) { e.PasteRtf("{\\rtf1 x}"); }, u"On 12.03.x2026!", false},
        {"text behind it", {13, 13}, [](Engine& e) { e.Type(u"?"); }, u"On 12.03.2026?!", true},
        {"text before it", {3, 3}, [](Engine& e) { e.TypeParagraph(); }, u"On \n12.03.2026!", true},
    };
    for (const auto& c : cases) {
        Engine engine;
        ASSERT_TRUE(engine.LoadBytes("{\\rtf1 On {\\field{\\*\\fldinst DATE}{\\fldrslt 12.03.2026}}!\\par}"));
        engine.Select(c.selected.begin, c.selected.end);
        c.change(engine);
        EXPECT_EQ(All(engine), c.text) << c.about;
        EXPECT_EQ(engine.FindNextField(0).has_value(), c.isDate) << c.about;
        engine.Undo();
        EXPECT_EQ(All(engine), u"On 12.03.2026!") << c.about;
        EXPECT_TRUE(engine.FindNextField(0)) << c.about;
    }
}

TEST(RichTextEngine, FieldsHaveAnyNumberOfLines)
{
    C_RichTextEngine engine;
    engine.InsertField(u"address", u"Anna\nStreet 5");
    engine.Type(u"!");
    for (const char16_t* address : {u"Berta\nLane 7\nYork", u"", u"Carl", u"Dora\nSquare 9"}) {
        ASSERT_TRUE(engine.LoadBytes(engine.GetRtfText()));
        const auto field = engine.FindNextField(0);
        ASSERT_TRUE(field) << "an empty one stays as well";
        engine.SetFieldText(*field, address);
        EXPECT_EQ(engine.GetFieldText(*engine.FindNextField(0)), address);
        EXPECT_EQ(engine.GetPlainText({0, engine.GetLastPlace()}), std::u16string(address) + u"!");
        EXPECT_EQ(engine.GetDocument().GetParagraphs().size(), 1u) << "word processors join paragraphs of a field";
    }
    engine.ChangeParagraphFormat([](S_ParagraphFormat& format) { format.alignment = TextAlignment::Justified; });
    for (int round = 0; round < 2; ++round) {
        EXPECT_NE(engine.GetRtfText().find("Dora\\tab \\line Square"), std::string::npos) << "they stretch other lines";
        ASSERT_TRUE(engine.LoadBytes(engine.GetRtfText()));
        EXPECT_EQ(engine.GetPlainText({0, engine.GetLastPlace()}), u"Dora\nSquare 9!");
    }
}

TEST(RichTextEngine, WhatTheUserPutsIntoAFieldBelongsToIt)
{
    using Engine = C_RichTextEngine;
    const struct
    {
        const char* about;
        TextPlace caret;
        void (*change)(Engine&);
        const char16_t* filled; // when the server fills in the field again
    } cases[] = {
        {"a line in it", 4, [](Engine& e) { e.TypeParagraph(); }, u"Berta!"},
        {"a line behind it", 10, [](Engine& e) { e.TypeParagraph(), e.Type(u"x"); }, u"Berta\nx!"},
        {"more text, and a line", 10, [](Engine& e) { e.Type(u"x"), e.TypeParagraph(), e.Type(u"y"); }, u"Bertax\ny!"},
        {"a corrected letter, and a line", 10,
         [](Engine& e) { e.DeleteBackwards(), e.Type(u"x"), e.TypeParagraph(), e.Type(u"y"); }, u"Berta\ny!"},
        {"pasted paragraphs", 4, [](Engine& e) { e.PasteRtf("{\\rtf1 a\\par b\\par c}"); }, u"Berta!"},
        {"a pasted table", 4,
         [](Engine& e) { e.PasteRtf("{\\rtf1\\trowd\\cellx900\\cellx1800\\intbl a\\cell b\\cell\\row}"); }, u"Berta!"},
    };
    for (const auto& c : cases) {
        Engine engine;
        engine.LoadText(u"!");
        engine.InsertField(u"name", u"Anna Maier");
        engine.SetCaret(c.caret);
        c.change(engine);
        for (auto field = engine.FindNextField(0); field;)
            field = engine.FindNextField(engine.SetFieldText(*field, u"Berta"));
        EXPECT_EQ(All(engine), c.filled) << c.about;
    }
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
    for (auto field = engine.FindNextField(0); field;
         field = engine.FindNextField(engine.SetFieldText(*field, u"Anna Maier")))
        names += field->field->instruction + u" ";
    EXPECT_EQ(names, u"name price ");
    EXPECT_EQ(All(engine), u"Anna Maier\tAnna Maier\n");
}

TEST(RichTextEngine, ALinkStaysOneWhileItsTextIsCorrected)
{
    constexpr char kLetter[] = "{\\rtf1 see {\\field{\\*\\fldinst HYPERLINK x}{\\fldrslt our page}} now}";
    constexpr char kPage[] = "see <a href=x>our page</a> now";
    const struct
    {
        const char* about;
        S_TextRange selected;
        int32_t erased; // letters between the start and the caret
        const char16_t* link;
    } cases[] = {
        {"its last word", {8, 12}, 0, u"our shop"},
        {"its last letter", {11, 12}, 0, u"our pagshop"},
        {"all of it", {4, 12}, 0, u"shop"},
        {"from its middle on", {8, 14}, 0, u"our "},
        {"letters at its end are erased", {12, 12}, 2, u"our pashop"},
        {"behind it", {12, 12}, 0, u"our page"},
        {"before it", {4, 4}, 0, u"our page"},
    };
    for (const auto& c : cases) {
        for (const bool isPage : {false, true}) {
            C_RichTextEngine engine;
            isPage ? engine.SetHtmlText(kPage) : static_cast<void>(engine.LoadBytes(kLetter));
            engine.Select(c.selected.begin, c.selected.end);
            for (int32_t letter = 0; letter < c.erased; ++letter)
                engine.DeleteBackwards();
            for (const char16_t letter : std::u16string(u"shop"))
                engine.Type({&letter, 1});
            const auto link = engine.FindNextField(0);
            ASSERT_TRUE(link) << c.about;
            EXPECT_EQ(engine.GetText(link->range), c.link) << c.about;
            engine.Erase({0, link->range.begin});
            // After this, the text that followed the link begins the line.
            engine.Erase({0, link->range.end - link->range.begin});
            engine.Type(u"x");
            EXPECT_FALSE(engine.FindNextField(0)) << c.about;
        }
    }
}

TEST(RichTextEngine, NewTextIsNoFieldAndNoLinkThatItReplaces)
{
    const struct
    {
        const char* about;
        const char* text;
        int32_t end; // of the selection, which begins with the text
        bool isDeleted = false;
    } cases[] = {
        {"a field of a page", "<a href=\"$MIRAV~EFG$\" data-f=x>{salutation}</a>", 12},
        {"that and more", "<a href=\"$MIRAV~EFG$\" data-f=x>{salutation}</a> and more", 21},
        {"a link and more", "<a href=x>our page</a> and more", 17},
        {"a link that was deleted", "<a href=x>our page</a>", 8, true},
        {"a field of a letter", "{\\rtf1 {\\field{\\*\\fldinst customer}{\\fldrslt Smith}}, thanks}", 13},
        {"a link that was deleted", "{\\rtf1 {\\field{\\*\\fldinst HYPERLINK x}{\\fldrslt\\ul here}}}", 4, true},
    };
    for (const auto& c : cases) {
        C_RichTextEngine engine;
        c.text[0] == '<' ? engine.SetHtmlText(c.text) : static_cast<void>(engine.LoadBytes(c.text));
        engine.Select(0, c.end);
        if (c.isDeleted)
            engine.DeleteSelection();
        engine.Type(u"All new");
        EXPECT_FALSE(engine.FindNextField(0)) << c.about;
        const S_CharacterFormat& look = *engine.GetDocument().GetFormat(0);
        EXPECT_TRUE(look.colour == kAutomaticColour && !(look.style & kUnderlined)) << c.about;
    }
}

TEST(RichTextEngine, KeepsFieldsBookmarksAndLists)
{
    C_RichTextEngine engine;
    engine.LoadText(u"To , thanks");
    engine.SetCaret(3);
    engine.InsertField(u"customer", u"Smith");
    engine.InsertText(u"!");
    engine.Select(8, 9);
    engine.MakeLink(u"https://example.org/\"x");
    auto field = engine.FindNextField(0);
    ASSERT_TRUE(field);
    EXPECT_EQ(field->field->instruction, u"customer");
    EXPECT_EQ(engine.GetText(field->range), u"Smith");
    engine.ChangeCharacterFormat({3, 4}, [](S_CharacterFormat& format) {
        format.object = std::make_shared<const S_TextObject>(); // an object such as a signature
    });
    engine.SetFieldText(*field, u"Brown & Co");
    engine.SetCaret(0);
    engine.SetBookmark(u"begin");

    C_RichTextEngine other;
    ASSERT_TRUE(other.LoadBytes(engine.GetRtfText()));
    EXPECT_EQ(All(other), u"To Brown & Co!, thanks");
    field = other.FindNextField(0);
    ASSERT_TRUE(field);
    EXPECT_TRUE(field->field->isNamed);
    EXPECT_EQ(field->field->instruction, u"customer");
    EXPECT_EQ(field->range, (S_TextRange{3, 13}));
    const auto link = other.FindNextField(13);
    ASSERT_TRUE(link);
    EXPECT_EQ(link->field->GetLinkTarget(), u"https://example.org/\"x");
    EXPECT_EQ(other.FindBookmark(u"begin"), 0);
    other.ConvertFieldToText(*field);
    EXPECT_EQ(other.FindNextField(0)->range.begin, 13);

    other.SetList(S_ListLevel{0, 1, std::u16string(u"\0.", 2), {}, 0, 0, S_ListLevel::Tab});
    other.Move(CaretMove::End, false);
    other.TypeParagraph();
    EXPECT_TRUE(other.GetList());
    other.GetLayout().GetFlow();
    EXPECT_EQ(other.GetLayout().GetFlow().GetBlocks()[1].text->number, u"2.");
    other.TypeParagraph(); // an empty item ends the list
    EXPECT_FALSE(other.GetList());
}

TEST(RichTextEngine, TextsOfOthersKeepTheirStyles)
{
    C_RichTextEngine engine;
    ASSERT_TRUE(engine.LoadBytes("{\\rtf1{\\stylesheet{\\s1 Quote;}{\\s2 Title;}}\\pard\\s1 words\\par\\pard end}"));
    engine.Move(CaretMove::End, false);
    engine.InsertRtf(
        "{\\rtf1{\\stylesheet{\\s1 Title;}{\\s2\\sbasedon1 Address;}}\\pard\\s1 a\\par\\pard\\s2 b\\par c}");
    const auto& styles = engine.GetDocument().styles;
    const auto StyleAt = [&](size_t paragraph) {
        return styles.at(engine.GetDocument().GetParagraph(paragraph).format->styleNumber);
    };
    EXPECT_EQ(StyleAt(0).name, u"Quote");
    EXPECT_EQ(StyleAt(2).name, u"Address");
    EXPECT_EQ(styles.at(StyleAt(2).basedOn).name, u"Title");
}

TEST(RichTextEngine, TextsFollowTheirStyleUnlessTheyDiffer)
{
    C_RichTextEngine engine;
    ASSERT_TRUE(
        engine.LoadBytes("{\\rtf1{\\fonttbl{\\f0 Arial;}}{\\stylesheet{\\f0\\fs20 Normal;}{\\s1\\f0\\fs24 Quote;}}"
                         "\\pard\\s1\\f0\\fs24 said {\\fs40 loudly}\\par\\pard\\f0\\fs24 x}"));
    S_TextStyle style = engine.GetDocument().styles.at(1);
    style.character.size = 300;
    style.paragraph.left = 500;
    engine.ChangeStyle(1, style);
    const std::pair<TextPlace, int32_t> sizes[] = {{1, 300}, {7, 400}, {13, 240}};
    for (const auto& [place, size] : sizes) {
        engine.SetCaret(place);
        EXPECT_EQ(engine.GetCharacterFormat().size, size) << place;
        EXPECT_EQ(engine.GetParagraphFormat().left, place < 12 ? 500 : 0) << place;
    }
}

TEST(RichTextEngine, LinksLeadToPlacesInOtherDocuments)
{
    const std::pair<const char16_t*, const char16_t*> cases[] = {
        {u"HYPERLINK \"my offer.htm\" \\l \"prices\"", u"my offer.htm#prices"},
        {u"hyperlink \\o \"See \\\"there\\\"\" offer.htm", u"offer.htm"},
        {u"PAGE \"offer.htm\"", u""},
    };
    for (const auto& [instruction, target] : cases) {
        S_TextField field;
        field.instruction = instruction;
        EXPECT_EQ(field.GetLinkTarget(), target);
    }
}

TEST(RichTextEngine, StylesLeaveParagraphsInTheirLists)
{
    C_RichTextEngine engine;
    engine.LoadText(u"one");
    S_ListLevel bullet;
    bullet.text = u"\u2022";
    engine.SetList(bullet);
    const int16_t list = engine.GetParagraphFormat().list;
    engine.ApplyStyle(engine.FindOrMakeStyle(u"Heading 1"));
    EXPECT_NE(list, 0);
    EXPECT_EQ(engine.GetParagraphFormat().list, list);
    EXPECT_EQ(engine.GetParagraphFormat().outlineLevel, 0);
}

TEST(RichTextEngine, StylesOfWordsChangeWhatTheySay)
{
    C_RichTextEngine engine;
    ASSERT_TRUE(engine.LoadBytes("{\\rtf1{\\fonttbl{\\f0 Arial;}{\\f1 Georgia;}{\\f2 Courier New;}}"
                                 "{\\stylesheet{\\f1\\fs20 Normal;}{\\*\\cs1\\b Strong;}{\\*\\cs2\\f2 Code;}}"
                                 "\\pard\\f1\\fs20 some words\\par}"));
    engine.Select(5, 10);
    engine.ApplyStyle(engine.FindStyle(u"Strong"));
    const auto Look = [&] {
        const S_CharacterFormat& format = engine.GetCharacterFormat();
        return std::tuple(format.face, format.size, format.style);
    };
    EXPECT_EQ(Look(), std::tuple(std::u16string(u"Georgia"), 200, uint32_t{kBold}));
    engine.ApplyStyle(engine.FindStyle(u"Code"));
    EXPECT_EQ(Look(), std::tuple(std::u16string(u"Courier New"), 200, 0u));
    ASSERT_TRUE(engine.LoadBytes(engine.GetRtfText()));
    EXPECT_FALSE(engine.GetDocument().styles.at(1).saysFace);
    EXPECT_TRUE(engine.GetDocument().styles.at(2).saysFace);
    engine.Select(5, 10);
    engine.DeleteStyle(engine.FindStyle(u"Code"));
    EXPECT_EQ(engine.GetCharacterFormat().styleNumber, 0);
}

// A document that was created here must be written in the same way after it was read again.
TEST(RichTextEngine, HeadersAndStylesBeginAsTheLetterLooks)
{
    C_RichTextEngine engine;
    ASSERT_TRUE(engine.LoadBytes("{\\rtf1{\\fonttbl{\\f0 Times;}{\\f1 Arial;}}\\pard\\f1\\fs40\\b Title\\par"
                                 "\\plain\\f0\\fs18 the text of the letter\\par}"));
    C_RichTextEngine header;
    header.LoadStory(engine.GetDocument(), {});
    const S_CharacterFormat usual{.face = u"Times", .size = 180};
    EXPECT_EQ(header.GetCharacterFormat(), usual);
    EXPECT_EQ(engine.GetDocument().styles.at(engine.FindOrMakeStyle(u"Normal")).character, usual);
}

TEST(RichTextEngine, ItsDocumentsAreEqualWhenTheyAreReadAgain)
{
    C_RichTextEngine engine;
    const auto Check = [&](const char* about) {
        const std::string written = engine.GetRtfText();
        C_RichTextEngine again;
        ASSERT_TRUE(again.LoadBytes(written));
        const std::string second = again.GetRtfText();
        const size_t place = static_cast<size_t>(std::ranges::mismatch(written, second).in1 - written.begin());
        const size_t from = place > 60 ? place - 60 : 0;
        EXPECT_TRUE(written == second) << about << ":\n"
                                       << written.substr(from, 160) << "\n"
                                       << second.substr(from, 160);
    };
    engine.InsertField(u"customer", u"Anna");
    engine.Type(u" M");
    Check("a field");
    engine.TypeParagraph();
    engine.Type(u"Heading");
    engine.ApplyStyle(engine.FindOrMakeStyle(u"Heading 1"));
    engine.TypeParagraph();
    Check("styles");
    engine.InsertTable(2, 3, 9000);
    engine.Select(engine.GetCaret(), engine.GetCaret() + 1);
    engine.SelectCells(CellScope::Cells);
    engine.MergeCells();
    Check("a table");
    engine.ChangeCells(CellScope::Table, [](S_CellFormat& cell, int32_t, int32_t) { cell.shading.percent = 2000; });
    Check("shading");
    engine.SetCaret(engine.GetLastPlace());
    S_ListLevel bullet;
    bullet.text = u"\u2022";
    engine.SetList(bullet);
    engine.Type(u"one");
    Check("a list");
    engine.TypeParagraph();
    engine.TypeParagraph();
    S_TextObject number;
    number.kind = S_TextObject::PageNumber;
    engine.InsertObject(number);
    S_SectionFormat section = engine.GetSection();
    C_RichTextEngine header;
    header.LoadStory(engine.GetDocument(), {});
    header.Type(u"Page ");
    header.InsertObject(number);
    section.headers[kHeader] = std::make_shared<const TextStory>(header.GetDocument().GetParagraphs());
    engine.SetSection(section);
    Check("a header");
    S_TextObject box;
    box.kind = S_TextObject::Shape;
    box.width = box.height = 1440;
    box.story = header.GetDocument().GetParagraphs();
    engine.InsertObject(box);
    Check("a box");
}

} // namespace
} // namespace client
