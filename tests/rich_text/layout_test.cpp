// Where texts are placed: in columns that fit their content, rotated, and beside pictures.
#include "rich_text/engine.h"
#include "rich_text/measures.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>
#include <string>
#include <string_view>
#include <tuple>
#include <utility>
#include <vector>

namespace client {
namespace {

// Builds documents by typing, by editing calls or from RTF, and asks the layout where carets,
// boxes, columns and pages came to stand. The layout belongs to the engine and brings itself up to
// date when a position is asked for, so tests may change the text and ask again through the same
// reference. SetView chooses a window of a given width or pages. Flows consist of blocks, a table
// block has rows and cells, and a cell holds a flow of its own. Measures are twentieths of a
// point, and positions that depend on the font are mostly compared with one another.
TEST(Layout, ColumnsAreAsWideAsTheirTexts)
{
    C_RichTextEngine engine;
    engine.InsertTable(2, 2, 9000, true);
    // The column's width is seen from where the text of the second cell begins. The place is
    // looked up at each call, because typing in the first cell moves it.
    const auto SecondColumn = [&] {
        S_CellPlace cell = *engine.GetCell(0);
        cell.column = 1;
        return engine.GetLayout().GetCaret(engine.GetCellRange(cell).begin).x;
    };
    const int32_t empty = SecondColumn();
    engine.Type(u"Description");
    const int32_t wide = SecondColumn();
    EXPECT_GT(wide, empty);
    // The table was made 9000 wide with two columns. A column that follows its text stays far
    // below the half of that.
    EXPECT_LT(wide, 2000);
    // The column must be wide enough for the word to stay on one line.
    EXPECT_EQ(engine.GetLayout().GetFlow().GetBlocks()[0].rows[0].cells[0].content->GetBlocks()[0].text->lines.size(),
              1u);
    int32_t narrowest = wide;
    for (int32_t room = wide; room < 2 * wide; ++room) { // including the exact width that the words need
        engine.GetLayout().SetView(C_DocumentLayout::View::Window, room);
        narrowest = std::min(narrowest, SecondColumn());
    }
    // If the word failed to fit by a single unit at some width, the column could shrink and break
    // it. The smallest result over all widths shows that, wherever it happens.
    EXPECT_GT(narrowest, wide / 2);
    // Two thousand letters without a blank can't be broken between words, so the column asks for
    // far more room than the page has.
    engine.Type(std::u16string(2000, u'x'));
    EXPECT_LT(SecondColumn(), engine.GetLayout().GetWidth()) << "the table stays on the page";
}

TEST(Layout, FontsOfSignsShowUsualCharacters)
{
    const struct
    {
        const char16_t* face;
        std::u16string_view text; // the places of the signs in their font
        // A sign at U+F041 is place 0x41 of its font, which in Symbol is Alpha, U+0391. In the
        // last case U+F021 and U+F0FF have no counterpart and are shown as a bullet, whereas the
        // plain letter a and U+F01F, which lies before the first sign, are passed on unchanged.
        std::u16string_view shown;
    } cases[] = {
        {u"Symbol", u"\uF041\uF05A\uF061\uF07A", u"\u0391\u0396\u03B1\u03B6"},
        {u"Symbol", u"\uF0A0\uF0FE\uF0FF\uF022\uF07E\uF031", u"\u20AC\u23AD\u2022\u2200\u223C1"},
        {u"Wingdings", u"\uF06C\uF0FE\uF0A7\uF021\uF0FFa\uF01F", u"\u25CF\u2611\u25AA\u2022\u2022a\uF01F"},
    };
    for (const auto& [face, text, shown] : cases) {
        S_CharacterFormat look;
        look.face = face;
        EXPECT_EQ(GetShownText(text, look), shown);
    }
}

TEST(Layout, ATabAtTheEdgeTakesNoWordAlong)
{
    // The paragraph and the offsets at which its lines end. "a price" and the tab fill 0 to 8, so
    // in the second case the tab stays behind its word and b alone goes to the next line, ending
    // at 9. In the third the first line ends at 14, right behind "price", and the tab opens the
    // second one.
    const std::pair<const char*, std::vector<int32_t>> cases[] = {
        {"\\tx4000 a price\\tab ", {8}}, // the stop is beyond the edge
        {"\\tx4000 a price\\tab b", {8, 9}},
        {"a longer price\\tab b", {14, 16}},
    };
    for (const auto& [text, ends] : cases) {
        C_RichTextEngine engine;
        ASSERT_TRUE(engine.LoadBytes("{\\rtf1\\deftab1400\\pard\\fs24" + std::string(text) + "\\par}"));
        // The window is 2000 wide, so the stop at 4000 cannot be reached on the line.
        engine.GetLayout().SetView(C_DocumentLayout::View::Window, 2000);
        std::vector<int32_t> found;
        for (const S_TextLine& line : engine.GetLayout().GetFlow().GetBlocks()[0].text->lines)
            found.push_back(line.end);
        EXPECT_EQ(found, ends) << text;
    }
}

TEST(Layout, ALetterheadIsOnThePageOfItsText)
{
    C_RichTextEngine engine;
    // The box is 7000 wide and 1800 high, stands at the top of its paragraph, and by \shpwr1 has
    // text above and below but not beside it.
    const std::string box = "{\\shp{\\*\\shpinst\\shpleft0\\shptop0\\shpright7000\\shpbottom1800\\shpwr1"
                            "\\shpbxcolumn\\shpbypara{\\sp{\\sn shapeType}{\\sv 1}}}}";
    for (const bool isOnSecondPage : {false, true}) {
        // \pagebb puts the second paragraph on a new page. \sb600 asks for space above it.
        ASSERT_TRUE(engine.LoadBytes("{\\rtf1 " + std::string(isOnSecondPage ? "first\\par\\pard\\pagebb" : "") +
                                     "\\sb600 " + box + "Dear Anna,\\par}"));
        C_DocumentLayout& layout = engine.GetLayout();
        layout.SetView(C_DocumentLayout::View::Pages, 0);
        const S_Page& page = layout.GetPages().back();
        // The box takes one place in the text, at its anchor. "first" and its paragraph end are
        // six places, so on the second page it is at 6.
        const TextPlace place = isOnSecondPage ? 6 : 0;
        ASSERT_TRUE(engine.GetObject(place));
        // The box stands at the upper edge of the page's text, and the line of its paragraph
        // begins below it, at least 1800 further down.
        EXPECT_EQ(layout.GetObjectBox(place).y, page.top + page.parts[0].top);
        EXPECT_GE(layout.GetCaret(place + 1).y, layout.GetObjectBox(place).y + 1800);
        // The page must begin no later than the anchor. Otherwise the box would be drawn on one
        // page and its paragraph would belong to another.
        EXPECT_LE(page.parts[0].from, layout.GetFlow().GetPlacedObjects()[0].anchor);
    }
}

TEST(Layout, ABoxBehindAPageBreakStaysThereWhileTheUserWrites)
{
    C_RichTextEngine engine;
    const std::string box = "{\\shp{\\*\\shpinst\\shpleft0\\shptop0\\shpright7000\\shpbottom1800\\shpwr1"
                            "\\shpbxcolumn\\shpbypara{\\sp{\\sn shapeType}{\\sv 1}}}}";
    ASSERT_TRUE(engine.LoadBytes("{\\rtf1 " + box + "a\\page " + box + "b\\par c\\par}"));
    C_DocumentLayout& layout = engine.GetLayout();
    // The first box is at 0, a at 1 and the page break at 2.
    constexpr TextPlace kSecondBox = 3;
    const int32_t place = layout.GetObjectBox(kSecondBox).y;
    EXPECT_GT(place, layout.GetCaret(kSecondBox - 2).y) << "below the text before the break";
    EXPECT_GE(layout.GetCaret(kSecondBox + 1).y, place + 1800);
    // The first letter goes below the second box and the next one above it, so the box is once
    // behind and once before the part that is laid out again.
    for (const TextPlace caret : {engine.GetLastPlace(), 1}) {
        engine.SetCaret(caret);
        engine.Type(u"x");
        // Typing at 1 moves the box one place further in the text, but not on the paper.
        EXPECT_EQ(layout.GetObjectBox(kSecondBox + (caret == 1)).y, place);
    }
}

// Only changed parts are laid out again, and only when the layout is needed.
TEST(Layout, ChangedDocumentsStandAsIfTheyWereNew)
{
    C_RichTextEngine engine;
    C_DocumentLayout& layout = engine.GetLayout();
    // Flattens the whole layout into a list of tuples, so that two states can be compared at once:
    // objects, blocks with their numbers, rows, and cells with the origin of their text.
    const auto Describe = [&] {
        std::vector<std::tuple<size_t, size_t, int32_t, int32_t, std::u16string>> all;
        // A lambda cannot call itself by name and therefore gets itself as an argument. It has to
        // go down into cells, as each holds a flow that may contain further tables.
        const auto AddAll = [&all](const auto& self, const C_FlowLayout& flow) -> void {
            for (const S_PlacedObject& placed : flow.GetPlacedObjects())
                all.emplace_back(placed.paragraph, placed.offset, placed.x, placed.y, u"object");
            for (const S_FlowBlock& block : flow.GetBlocks()) {
                all.emplace_back(block.first, block.count, block.top, block.height,
                                 block.text ? block.text->number : u"");
                for (const S_RowLayout& row : block.rows) {
                    all.emplace_back(row.end, row.cells.size(), row.top, row.height, u"row");
                    for (const S_CellLayout& cell : row.cells) {
                        all.emplace_back(cell.isHidden, 0, cell.left, cell.width, u"cell");
                        all.emplace_back(0, 0, cell.origin.x, cell.origin.y, u"text");
                        self(self, *cell.content);
                    }
                }
            }
        };
        AddAll(AddAll, layout.GetFlow());
        return all;
    };
    // The generator starts from its fixed default, so it gives the same numbers in each run and a
    // failing round can be repeated.
    std::minstd_rand random;
    const auto Number = [&](int32_t below) { return static_cast<int32_t>(random() % static_cast<uint32_t>(below)); };
    // The document begins with a numbered list. A change above then alters numbers in paragraphs
    // that were not edited themselves.
    engine.SetList(S_ListLevel{0, 1, std::u16string(u"\0.", 2), {}, 0, 0, S_ListLevel::Tab});
    for (int32_t round = 0; round < 200; ++round) {
        // One to four changes are made before the layout is asked for, so it has to cope with
        // several changed parts at once.
        for (int32_t change = Number(4); change >= 0; --change) {
            engine.Select(Number(engine.GetLastPlace() + 1), Number(engine.GetLastPlace() + 1));
            // Eight of the 14 numbers have a case of their own. The other six insert text, so the
            // document grows in spite of the deletions.
            switch (Number(14)) {
            case 0: engine.InsertTable(Number(4) + 1, 2, 3000, Number(3) == 0); break;
            case 1: engine.DeleteSelection(); break;
            case 2: engine.Undo(); break;
            case 3: engine.InsertRow(Number(2) == 0); break;
            case 4: engine.DeleteCells(CellScope::Row); break;
            case 5: engine.MergeCells(); break;
            case 6:
                engine.ChangeCells(CellScope::Cells, [&](S_CellFormat& cell, int32_t, int32_t) {
                    cell.vertical = S_CellFormat::Bottom;
                    cell.textUpwards = Number(3) == 0;
                });
                break;
            case 7: engine.InsertObject({.width = 300, .height = 300, .place = S_ObjectPlace()}); break;
            default:
                // Gives up the selection made above, so the text is added and does not replace
                // what was selected.
                engine.SetCaret(engine.GetCaret());
                engine.InsertText(u"a few words\nand");
                break;
            }
        }
        const auto changed = Describe();
        // Throws away what was kept from before. The second description is thus made from scratch,
        // and the first, made from changed parts alone, has to equal it.
        layout.ChangedAll();
        // The same document is used in the next round, so after a difference the test ends at once
        // and names the round that caused it.
        ASSERT_EQ(changed, Describe()) << round;
    }
}

TEST(Layout, PastedNotesAndListsNumberTheOtherParagraphsAnew)
{
    const std::string note = "\\chftn{\\footnote n}", list = "{\\*\\listtable{\\list{\\listlevel\\levelnfc0{\\leveltext"
                                                             "\\'02\\'00.;}}\\listid7}}{\\*\\listoverridetable"
                                                             "{\\listoverride\\listid7\\ls1}}";
    std::string notes;
    // Eight notes come first, so the one behind "ninth" is the last with a single digit. A further
    // note pasted before it makes it 10, which is wider and pushes the "!" to the right.
    for (int count = 0; count < 8; ++count)
        notes += note;
    const struct
    {
        // In the second letter the notes and the "ninth" are in different rows of a table. In the
        // third the paste is below the text that moves: it brings the definition of list 1, which
        // the letter refers to without having it.
        std::string letter, pasted;
        bool atEnd = false;
    } cases[] = {
        {notes + "\\par ninth" + note + "!", "tenth" + note},
        {"\\trowd\\cellx5000\\intbl" + notes + "\\cell\\row\\intbl ninth" + note + "!\\cell\\row\\pard",
         "tenth" + note},
        {"a\\par\\ls1 first!", list + "\\ls1 second\\par", true},
    };
    for (const auto& c : cases) {
        C_RichTextEngine engine;
        ASSERT_TRUE(engine.LoadBytes("{\\rtf1 " + c.letter + "\\par}"));
        C_DocumentLayout& layout = engine.GetLayout();
        const auto FindEnd = [&] { return layout.GetCaret(engine.Find(u"!", 0, 0)->begin).x; };
        // Also needed to have a layout made before the paste. Without it everything would be laid
        // out for the first time below, and nothing old could be left standing.
        const int32_t before = FindEnd();
        engine.SetCaret(c.atEnd ? engine.GetLastPlace() : 0);
        ASSERT_TRUE(engine.PasteRtf("{\\rtf1 " + c.pasted + "}"));
        const int32_t changed = FindEnd();
        layout.ChangedAll();
        EXPECT_EQ(changed, FindEnd()) << c.letter;
        // Makes sure that the paste moved the "!" at all, as two equal but unchanged positions
        // would prove nothing.
        EXPECT_NE(changed, before) << c.letter;
    }
}

TEST(Layout, ACaretInUprightTextStandsWhereAClickLeads)
{
    C_RichTextEngine engine;
    engine.InsertTable(1, 3, 3000);
    // Text runs upwards in the first column, downwards in the second and as usual in the third.
    engine.ChangeCells(CellScope::Table, [](S_CellFormat& cell, int32_t, int32_t column) {
        cell.textUpwards = column == 0;
        cell.textDownwards = column == 1;
    });
    for (const char16_t* text : {u"Quantity", u"Price", u"x"}) {
        engine.Type(text);
        engine.GoToNextCell(false);
    }
    C_DocumentLayout& layout = engine.GetLayout();
    // "Quantity" and its end take the places 0 to 8, "Price" and its end 9 to 14, and x is at 15.
    for (TextPlace place = 0; place < 16; ++place) {
        const C_DocumentLayout::S_Caret caret = layout.GetCaret(place);
        // Clicks on the middle of the caret. In turned text the caret lies flat and has a width,
        // so the middle is sought sideways, while in usual text its width is 0 and the middle is
        // half its height down.
        EXPECT_EQ(layout.FindPlace(caret.x + caret.width / 2, caret.y + (caret.width ? 0 : caret.height / 2)), place);
        EXPECT_EQ(caret.width > 0, place < 15);
    }
    EXPECT_GT(layout.GetCaret(0).y, layout.GetCaret(8).y) << "upwards";
    EXPECT_LT(layout.GetCaret(9).y, layout.GetCaret(14).y) << "downwards";
}

TEST(Layout, AColumnHasRoomForAllLinesOfItsUprightTexts)
{
    std::vector<int32_t> widths;
    for (const char* text : {"one", "one\\par two\\par three"}) {
        C_RichTextEngine engine;
        // \clftsWidth1 lets the cell find its own width, and \cltxbtlr turns its text upwards.
        ASSERT_TRUE(engine.LoadBytes("{\\rtf1\\trowd\\trautofit1\\clftsWidth1\\cltxbtlr\\cellx3000\\intbl " +
                                     std::string(text) + "\\cell\\row}"));
        widths.push_back(engine.GetLayout().GetFlow().GetBlocks()[0].rows[0].cells[0].width);
    }
    // Lines of turned text stand side by side, so three of them need about three times the width
    // of one. More than twice is asked for, which leaves room for the cell's margins.
    EXPECT_GT(widths[1], 2 * widths[0]);
}

TEST(Layout, TextMakesRoomForAPictureAndTakesItBack)
{
    C_RichTextEngine engine;
    // The long word gives lines that fill the width, so its line ends show whether the box takes
    // room from them.
    engine.LoadText(u"one\n" + std::u16string(300, u'x') + u" two\nthree");
    const int32_t usual = engine.GetLayout().GetHeight();
    S_TextObject box;
    box.kind = S_TextObject::Shape;
    box.shape = S_TextObject::Rectangle;
    box.width = 3000;
    box.height = 1000;
    // Having a place makes the box stand free instead of in the line. Just x is set, so it begins
    // at the top and covers 5000 to 8000 across and 0 to 1000 down.
    box.place.emplace().x = 5000;
    engine.SetCaret(0);
    engine.InsertObject(box);
    C_DocumentLayout& layout = engine.GetLayout();
    // With the box at 0 the long word begins at 5, so place 6 is in its first line. That line must
    // end left of the box although the box is anchored in the paragraph above.
    EXPECT_LT(layout.GetCaret(layout.GetLine(6).second).x, 5000) << "beside it, in the paragraph below";
    EXPECT_GT(layout.GetHeight(), usual);
    // The point lies within the box, and the result is the place of its anchor. It is an optional,
    // so place 0 counts as found in the checks below.
    EXPECT_EQ(layout.FindPlacedObject(6000, 500), 0);

    // The text now runs through the box, and the same line reaches past its left edge again.
    box.place->around = S_ObjectPlace::Through;
    engine.ReplaceObject(0, box);
    EXPECT_GT(layout.GetCaret(layout.GetLine(6).second).x, 5000);
    engine.Select(0, 1);
    engine.DeleteSelection();
    // Not merely less than before but the height from the beginning: the lines that had made way
    // must be laid out again.
    EXPECT_EQ(layout.GetHeight(), usual);
    EXPECT_FALSE(layout.FindPlacedObject(6000, 500));

    // Brings back the deleted box, which the layout has to find again at the same point.
    engine.Undo();
    EXPECT_TRUE(layout.FindPlacedObject(6000, 500));
    engine.LoadText(u"next");
    EXPECT_FALSE(layout.FindPlacedObject(6000, 500)) << "the next letter has none";
}

TEST(Layout, TablesStandBesideABoxWhereTheyHaveRoom)
{
    // Returns where the text of the table's first cell begins and whether it was moved down. The
    // box is 3000 high, so a caret below 2000 means that the table found no room beside it. Place
    // 2 is the a: the box is at 0 and its paragraph end at 1. \trgaph0 takes away the cell
    // margins, so x is the edge of the table itself.
    const auto FirstCell = [](int boxLeft, int boxRight, int tableWidth) {
        C_RichTextEngine engine;
        const std::string letter = "{\\rtf1{\\shp{\\*\\shpinst\\shpleft" + std::to_string(boxLeft) +
                                   "\\shptop0\\shpright" + std::to_string(boxRight) +
                                   "\\shpbottom3000\\shpbypara\\shpwr2{\\sp{\\sn shapeType}{\\sv 1}}}}\\par"
                                   "\\trowd\\trgaph0\\cellx" +
                                   std::to_string(tableWidth) + "\\pard\\intbl a\\cell\\row\\pard b\\par}";
        EXPECT_TRUE(engine.LoadBytes(letter));
        const auto caret = engine.GetLayout().GetCaret(2);
        return std::pair(caret.x, caret.y > 2000);
    };
    EXPECT_EQ(FirstCell(5000, 9000, 3000), std::pair(0, false));
    // The box ends at 3000, and the table begins 140 further right.
    EXPECT_EQ(FirstCell(0, 3000, 3000), std::pair(3140, false));
    EXPECT_EQ(FirstCell(5000, 9000, 9000), std::pair(0, true)) << "below it";
}

TEST(Layout, APictureInACellStaysThereAndWithItsParagraph)
{
    C_RichTextEngine engine;
    ASSERT_TRUE(
        engine.LoadBytes("{\\rtf1 one\\par two\\par three\\par\\trowd\\cellx3000\\pard\\intbl"
                         "{\\shp{\\*\\shpinst\\shpright900\\shpbottom900\\shpwr2{\\sp{\\sn shapeType}{\\sv 1}}}}"
                         "\\cell\\row\\pard four\\par}"));
    const auto FindParagraph = [&] {
        // The table is the last block but one, since "four" follows it. Counting from the end
        // stays right when the paragraphs above are deleted.
        const S_FlowBlock& table = engine.GetLayout().GetFlow().GetBlocks().end()[-2];
        return table.rows[0].cells[0].content->GetPlacedObjects()[0].paragraph;
    };
    // Paragraphs are counted through the whole document although the cell has its own flow: "one",
    // "two" and "three" are 0 to 2.
    EXPECT_EQ(FindParagraph(), 3u);
    const auto GetY = [&](TextPlace place) { return engine.GetLayout().GetCaret(place).y; };
    // Place 14 is the picture's, behind "one", "two" and "three" with their ends, and the last
    // place is that of "four", below the row.
    EXPECT_GE(GetY(engine.GetLastPlace()), GetY(14) + 900) << "the row is as high as the picture";
    // Removes "one" and "two" with their ends. The cell itself did not change, but the number kept
    // in its layout has to fall from 3 to 1.
    engine.Select(0, 8);
    engine.DeleteSelection();
    EXPECT_EQ(FindParagraph(), 1u) << "the lines above it are gone";
}

TEST(Layout, RowsHaveNoRoomForWhatStandsOutsideOfTheirCells)
{
    // The height of a one-row table whose cell contains nothing but a shape at the given place.
    const auto GetHeight = [](std::string place) {
        C_RichTextEngine engine;
        EXPECT_TRUE(engine.LoadBytes("{\\rtf1\\trowd\\cellx3000\\pard\\intbl{\\shp{\\*\\shpinst" + place +
                                     "\\shpwr2{\\sp{\\sn shapeType}{\\sv 1}}}}\\cell\\row\\pard four\\par}"));
        engine.GetLayout().SetView(C_DocumentLayout::View::Pages, 0);
        return engine.GetLayout().GetFlow().GetBlocks()[0].height;
    };
    EXPECT_GE(GetHeight("\\shpright900\\shpbottom900"), 900);
    EXPECT_LT(GetHeight("\\shptop4000\\shpright900\\shpbottom4900"), 900) << "far below the cell's text";
    // With fLayoutInCell at 0 the shape is not laid out within the cell, so the row does not grow,
    // though size and offset are those of the first check.
    EXPECT_LT(GetHeight("\\shpright900\\shpbottom900{\\sp{\\sn fLayoutInCell}{\\sv 0}}"), 900);
    EXPECT_LT(GetHeight("\\shpleft-900\\shpright-600\\shpbottom900"), 900) << "a mark in the margin";
    EXPECT_LT(GetHeight("\\shpleft4000\\shpright4900\\shpbottom900"), 900) << "beside the table";
}

// Hebrew with a number and a Latin word, in two formats and over several lines.
TEST(Layout, CaretsStandBesideTheirLettersWhicheverWayTheyRun)
{
    // One round of the text is 20 places: Hebrew at 0 to 3, the number at 5 to 7, bold Hebrew at 9
    // to 11, Latin at 13 to 15 and Hebrew again at 17 and 18.
    constexpr char kLine[] = "\\u1513?\\u1500?\\u1493?\\u1501? 123 {\\b\\u1506?\\u1493?\\u1500?} abc \\u1513?\\u1501? ";
    C_RichTextEngine engine;
    std::string text = "{\\rtf1\\rtlpar ";
    for (int count = 0; count < 12; ++count)
        text += kLine;
    ASSERT_TRUE(engine.LoadBytes(text + "\\par}"));
    C_DocumentLayout& layout = engine.GetLayout();
    EXPECT_GT(layout.GetCaret(0).x, layout.GetCaret(2).x) << "it begins at the right";
    EXPECT_GT(layout.GetCaret(9).x, layout.GetCaret(11).x);
    EXPECT_LT(layout.GetCaret(5).x, layout.GetCaret(6).x) << "numbers do not";
    EXPECT_LT(layout.GetCaret(13).x, layout.GetCaret(14).x);
    // Both words run their own way inside, but their order follows the paragraph: the Latin word
    // comes later and thus stands further left.
    EXPECT_LT(layout.GetCaret(13).x, layout.GetCaret(9).x);
    // A click beside the beginning of a letter places the caret there.
    const S_ParagraphLayout& paragraph = *FindText(layout.GetFlow(), 0).text;
    ASSERT_GT(paragraph.lines.size(), 1u);
    for (const S_TextLine& line : paragraph.lines) {
        // The last character of each line is left out, as the place behind it belongs to the next
        // line.
        for (int32_t offset = line.begin; offset + 1 < line.end; ++offset) {
            const auto [left, right] = paragraph.GetEdges(line, offset);
            // A quarter of the letter's width from the edge where it begins is nearer to that edge
            // than to the other, so the click must give the letter's own offset and not the next
            // one.
            const int32_t inside = (right - left) / 4;
            // A letter that begins at its right edge runs to the left, and its click is measured
            // from there.
            const bool runsLeft = paragraph.GetX(line, offset) == right;
            EXPECT_EQ(paragraph.FindOffset(line, runsLeft ? right - inside : left + inside), offset);
        }
    }
}

// Measurements that were not used for a while are dropped, and made again when they are needed.
TEST(Layout, LettersOfALongTextStandWhereTheirLinesWereMade)
{
    // Paragraphs whose lines are not simply filled from the left: justified, with tabs and a
    // field, centred with a note and with hidden, raised and small letters, and from right to
    // left.
    const std::string paragraphs[] = {
        "\\pard\\qj ",
        "\\pard\\qj\\tx2000\\tqr\\tx5000 Sum\\tab of\\tab 12 {\\b more}\\line next{\\field{\\*\\fldinst PAGE}} \\tab ",
        "\\pard\\qc{\\footnote note}{\\caps capitals }{\\scaps small }{\\v hidden }{\\super high }",
        "\\pard\\rtlpar\\qj \\u1513?\\u1500?\\u1493?\\u1501? 123 \\u1506?\\u1493? abc ",
    };
    for (const std::string& begin : paragraphs) {
        std::string text = "{\\rtf1{\\fonttbl{\\f0 Arial;}}" + begin;
        // Squares give words of different lengths, from word0 to word3481, so the lines differ in
        // the room that is left over.
        for (int word = 0; word < 60; ++word)
            text += "word" + std::to_string(word * word) + ' ';
        C_RichTextEngine engine;
        ASSERT_TRUE(engine.LoadBytes(text + "\\par}"));
        C_DocumentLayout& layout = engine.GetLayout();
        std::vector<int32_t> made;
        // Keeps the x of each place while the text is short and its measurements are fresh.
        for (TextPlace place = 0; place < engine.GetLastPlace(); ++place)
            made.push_back(layout.GetCaret(place).x);
        text += "\\par\\pard ";
        // A hundred long paragraphs have to be measured behind the first one, which gives the
        // layout reason to drop what it measured before.
        for (int paragraph = 0; paragraph < 100; ++paragraph)
            text += std::string(1000, 'x') + "\\par ";
        ASSERT_TRUE(engine.LoadBytes(text + "}"));
        for (size_t place = 0; place < made.size(); ++place)
            ASSERT_EQ(layout.GetCaret(static_cast<TextPlace>(place)).x, made[place]) << begin << place;
    }
}

TEST(Layout, TextGoesOnBelowColumns)
{
    std::string letter = "{\\rtf1\\sectd\\cols2\\colsx700 {\\footnote below the page}";
    for (int line = 0; line < 20; ++line)
        letter += "line\\par ";
    C_RichTextEngine engine;
    // \sbknone lets the next section go on upon the same page, so its text has to find its place
    // below both columns.
    ASSERT_TRUE(engine.LoadBytes(letter + "last\\sect\\sectd\\sbknone\\sb200 below\\par}"));
    C_DocumentLayout& layout = engine.GetLayout();
    layout.SetView(C_DocumentLayout::View::Pages, 0);
    ASSERT_EQ(layout.GetPages().size(), 1u);
    const std::vector<S_PagePart>& parts = layout.GetPages()[0].parts;
    // Two columns of the first section and, below them, the part of the second.
    ASSERT_EQ(parts.size(), 3u);
    const auto HeightOf = [](const S_PagePart& part) { return part.to - part.from; };
    // 21 lines make 11 and 10, so the columns may differ by about one line.
    EXPECT_NEAR(HeightOf(parts[0]), HeightOf(parts[1]), 300) << "21 lines";
    // The first column is the higher one, and the text begins below it with the 200 of \sb200
    // between them.
    EXPECT_EQ(parts[2].top, parts[0].top + HeightOf(parts[0]) + 200);
}

TEST(Layout, NotesOfTheSecondColumnStandBelowBoth)
{
    std::string letter = "{\\rtf1\\sectd\\cols2 ";
    for (int line = 0; line < 250; ++line)
        letter += line % 40 == 39 ? "line{\\footnote one\\par two\\par three}\\par " : "line\\par ";
    C_RichTextEngine engine;
    ASSERT_TRUE(engine.LoadBytes(letter + "last}"));
    C_DocumentLayout& layout = engine.GetLayout();
    layout.SetView(C_DocumentLayout::View::Pages, 0);
    int32_t number = 0;
    for (const S_Page& page : layout.GetPages()) {
        for (const auto& note : page.notes)
            EXPECT_EQ(note.first, ++number);
        // A part must end above the notes even when they belong to the other column, because the
        // room for them is taken from the whole page.
        for (const S_PagePart& part : page.parts)
            EXPECT_LE(part.top + part.to - part.from,
                      page.section->pageHeight - page.section->bottom - page.notesHeight);
    }
    EXPECT_EQ(number, 6);
    EXPECT_EQ(layout.GetPages().size(), 3u);
}

TEST(Layout, ATableHasItsHeadInEachColumnAlsoAboveNotes)
{
    std::string letter = "{\\rtf1\\sectd\\cols2 \\trowd\\trhdr\\cellx3000\\intbl head\\cell\\row ";
    for (int row = 0; row < 250; ++row) {
        letter += "\\trowd\\cellx3000\\intbl row";
        letter += row % 40 == 39 ? "{\\footnote one\\par two\\par three}\\cell\\row " : "\\cell\\row ";
    }
    C_RichTextEngine engine;
    ASSERT_TRUE(engine.LoadBytes(letter + "\\pard last}"));
    C_DocumentLayout& layout = engine.GetLayout();
    layout.SetView(C_DocumentLayout::View::Pages, 0);
    // Each part of a page is one column here. The head is a row of the table in the first column
    // and has to be listed in repeatedRows for the others, so with this 1 both counts must be
    // equal.
    size_t columns = 0, heads = 1; // the first column has the head itself
    for (const S_Page& page : layout.GetPages()) {
        columns += page.parts.size();
        heads += page.repeatedRows.size();
    }
    EXPECT_GE(columns, 5u);
    EXPECT_EQ(heads, columns);
}

TEST(Layout, ChaptersBeginOnTheirSideOfTheSheet)
{
    C_RichTextEngine engine;
    // "one" is on page 1. The next section wants an odd page, so page 2 is left blank and "three"
    // is on page 3, and "four" follows on the even page 4.
    ASSERT_TRUE(engine.LoadBytes("{\\rtf1\\margl2000\\margr1000\\margmirror one\\par\\sect\\sectd\\sbkodd "
                                 "three\\par\\sect\\sectd\\sbkeven four\\par}"));
    C_DocumentLayout& layout = engine.GetLayout();
    layout.SetView(C_DocumentLayout::View::Pages, 0);
    const std::vector<S_Page>& pages = layout.GetPages();
    ASSERT_EQ(pages.size(), 4u);
    for (const S_Page& page : pages)
        EXPECT_EQ(page.isBlank, page.number == 2);
    // With \margmirror the margins change sides: the left one is 2000 on odd pages and 1000, the
    // right margin's value, on even ones.
    EXPECT_EQ(pages[2].parts[0].left, 2000);
    EXPECT_EQ(pages[3].parts[0].left, 1000);
    // Paragraph 1 is "three". Its caret must be on the third page and not on the blank one before
    // it.
    const C_DocumentLayout::S_Caret caret = layout.GetCaret(engine.GetDocument().GetStart(1));
    EXPECT_GT(caret.y, pages[2].top);
    EXPECT_LT(caret.y, pages[3].top);
}

TEST(Layout, EachColumnHasItsOwnWidth)
{
    // The widths fill the page exactly: 11000 less two margins of 1000 is 9000, which is 2500 +
    // 500 + 6000.
    std::string text =
        "{\\rtf1\\paperw11000\\margl1000\\margr1000\\cols2\\colno1\\colw2500\\colsr500\\colno2\\colw6000 ";
    for (int word = 0; word < 3000; ++word)
        text += word % 500 ? "word " : "\\par ";
    C_RichTextEngine engine;
    ASSERT_TRUE(engine.LoadBytes(text + "}"));
    // Loads what the engine wrote itself, so the widths must pass through the writer and the
    // reader before they are measured.
    ASSERT_TRUE(engine.LoadBytes(engine.GetRtfText())) << "and writes them";
    C_DocumentLayout& layout = engine.GetLayout();
    layout.SetView(C_DocumentLayout::View::Pages, 0);
    TextPlace place = 0;
    int32_t columns = 0;
    int32_t lastWidth = 0;
    int32_t widest = 0;
    while (place < engine.GetLastPlace()) {
        const auto [left, right] = layout.GetColumn(place);
        EXPECT_TRUE(right - left == 2500 || right - left == 6000);
        // The widths alternate, so each change from one line to the next means a new column.
        // lastWidth begins at 0, which makes the first line count as well.
        columns += right - left != std::exchange(lastWidth, right - left);
        const TextPlace end = layout.GetLine(place).second;
        EXPECT_LE(layout.GetCaret(end).x, right);
        widest = std::max(widest, layout.GetCaret(end).x - left);
        // The place behind a line's end is in the next line, so the loop goes through the text
        // line by line.
        place = end + 1;
    }
    EXPECT_GT(widest, 5000) << "text fills the wide one";
    // Two columns for each page, less one if the last page has text in its first column alone.
    EXPECT_EQ(columns,
              static_cast<int32_t>(layout.GetPages().size() * 2 - (layout.GetPages().back().parts.size() == 1)));
}

TEST(Layout, RowsStayWholeOnTheirPage)
{
    C_RichTextEngine engine;
    engine.InsertTable(60, 1, 9000);
    for (int row = 0; row < 60; ++row) {
        engine.GoToCell(row, 0);
        // Each row gets three paragraphs, so a page break could fall inside a row if nothing held
        // it together.
        engine.Type(u"a");
        engine.TypeParagraph();
        engine.TypeParagraph();
    }
    C_DocumentLayout& layout = engine.GetLayout();
    layout.SetView(C_DocumentLayout::View::Pages, 0);
    ASSERT_GE(layout.GetPages().size(), 3u);
    const auto& blocks = layout.GetFlow().GetBlocks();
    const S_FlowBlock& table = *std::ranges::find_if(blocks, [](const S_FlowBlock& block) { return !block.text; });
    for (const S_Page& page : layout.GetPages())
        EXPECT_TRUE(std::ranges::any_of(table.rows, [&](const S_RowLayout& row) {
            // Row tops are relative to their table, so its own top is added to compare them with
            // where the page begins in the flow.
            return table.top + row.top == page.parts.front().from;
        })) << page.parts.front().from;
}

TEST(Layout, RowsHigherThanAPageGoOnOnTheNextOne)
{
    C_RichTextEngine engine;
    engine.InsertTable(1, 2, 9000);
    // All lines go into the first cell, which makes a single row of 151 lines that cannot be kept
    // whole.
    for (int line = 0; line < 150; ++line)
        engine.TypeParagraph();
    engine.GetLayout().SetView(C_DocumentLayout::View::Pages, 0);
    const std::vector<S_Page>& pages = engine.GetLayout().GetPages();
    ASSERT_GE(pages.size(), 3u);
    for (size_t page = 0; page < pages.size(); ++page) {
        const S_PagePart& part = pages[page].parts.front();
        EXPECT_LE(part.to - part.from, 16838) << "nothing is cut off";
        // Each page goes on exactly where the one before it ended, so no line is lost or shown
        // twice. The first page has none before it and is compared with itself.
        EXPECT_EQ(part.from, page ? pages[page - 1].parts.front().to : part.from);
    }
}

} // namespace
} // namespace client
