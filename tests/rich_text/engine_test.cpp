// The user works in the editor: typing, moving, deleting and searching.
#include "rich_text/engine.h"
#include "texts.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace client {
namespace {

// Typing is divided into undo steps at words. The four actions behind "one two" (a paragraph, "x"
// and Backspace twice) take four undos; the fifth removes "two" as a whole but leaves the blank,
// which belongs to the step of "one".
TEST(RichTextEngine, TypesAndUndoesWordByWord)
{
    C_RichTextEngine engine;
    // The loop runs over a string, because a loop over the bare literal would also type its
    // closing zero.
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
    // The text was the same before these undos, so the next undo is what shows that exactly four
    // steps lay behind the word.
    EXPECT_EQ(All(engine), u"one two");
    engine.Undo();
    EXPECT_EQ(All(engine), u"one ");
    engine.Redo();
    EXPECT_EQ(All(engine), u"one two");
    EXPECT_EQ(engine.GetCaret(), 7);
}

// "Title" begins at 0, "first" at 6, "second" at 12, and the text ends at 18. A copied range
// brings a line's look along if it contains the line's end: {0, 6} adds a second centred line,
// while {0, 5} is a bare word that takes on the look of its new line. Pasted at 14, "Title" joins
// the uncentred line that begins with "se", so the count stays 1.
TEST(RichTextEngine, LinesGoElsewhereWithTheirEndsAndLooks)
{
    constexpr char kText[] = "{\\rtf1{\\footer IBAN}\\pard\\qc Title\\par\\pard first\\par second\\par}";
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
        // Place 19 does not exist in the loaded text; a new paragraph behind "second" makes it.
        if (c.target == 19) {
            engine.SetCaret(18);
            engine.TypeParagraph();
        }
        const std::string copied = engine.GetRtfText(c.copied);
        EXPECT_EQ(copied.find("IBAN"), std::string::npos) << "spreadsheets would insert it, too";
        engine.SetCaret(c.target);
        ASSERT_TRUE(engine.PasteRtf(copied));
        EXPECT_EQ(All(engine), c.text) << c.about;
        EXPECT_EQ(std::ranges::count(engine.GetDocument().GetParagraphs(), TextAlignment::Centre,
                                     [](const ParagraphPtr& line) { return line->format->alignment; }),
                  c.centred)
            << c.about;
    }
}

// Undo puts the caret where it stood before the change, and redo where the change had left it.
// Backspace at 7 leads to 6, so undo must give 7 and redo 6.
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
        // Place 15 lies in "four", away from the work, so the caret cannot pass the check by
        // merely staying where it was.
        engine.SetCaret(15);
        engine.Undo();
        EXPECT_EQ(engine.GetCaret(), c.caret) << c.about;
        engine.SetCaret(15);
        engine.Redo();
        EXPECT_EQ(engine.GetCaret(), c.after) << c.about;
    }
}

// The box is the character at 3, "text" fills 4 to 8 and "end" begins at 9. Work on {3, 8} spares
// the box, so "new" lands at 4 and the caret at 7. The box goes if it is the whole selection, {3,
// 4}, or if the end of its line is selected with it, {3, 9}. Backspace at 4 selects it first.
TEST(RichTextEngine, ABoxBesideTheTextStaysUntilItIsSelectedAlone)
{
    using Engine = C_RichTextEngine;
    const struct
    {
        const char* about;
        S_TextRange selected;
        std::function<void(Engine&)> work;
        const char16_t* text;
        S_TextRange after;
    } cases[] = {
        {"Delete in front of it", {3, 3}, [](Engine& e) { e.DeleteForwards(); }, u"up\n\uFFFCext\nend", {4, 4}},
        {"Backspace behind it", {4, 4}, [](Engine& e) { e.DeleteBackwards(); }, u"up\n\uFFFCtext\nend", {3, 4}},
        {"Backspace once more", {3, 4}, [](Engine& e) { e.DeleteBackwards(); }, u"up\ntext\nend", {3, 3}},
        {"the line written anew", {3, 8}, [](Engine& e) { e.Type(u"new"); }, u"up\n\uFFFCnew\nend", {7, 7}},
        {"a part deleted", {3, 6}, [](Engine& e) { e.DeleteForwards(); }, u"up\n\uFFFCxt\nend", {4, 4}},
        {"the line divided", {3, 8}, [](Engine& e) { e.TypeParagraph(); }, u"up\n\uFFFC\n\nend", {5, 5}},
        {"the line deleted", {3, 9}, [](Engine& e) { e.DeleteForwards(); }, u"up\nend", {3, 3}},
        {"its own copy in its place",
         {3, 8},
         [](Engine& e) {
             // Both the copy and the selection that it replaces contain the box. The result must
             // have one, not the spared box and its copy.
             e.PasteRtf(e.GetRtfText({3, 8}));
         },
         u"up\n\uFFFCtext\nend",
         {8, 8}},
        {"another in its place", {3, 4}, [](Engine& e) { e.InsertObject({}); }, u"up\n\uFFFCtext\nend", {4, 4}},
    };
    for (const auto& c : cases) {
        Engine engine;
        ASSERT_TRUE(engine.LoadBytes("{\\rtf1 up\\par{\\shp{\\*\\shpinst\\shpright900\\shpbottom900"
                                     "{\\sp{\\sn shapeType}{\\sv 1}}}}text\\par end}"));
        engine.Select(c.selected.begin, c.selected.end);
        c.work(engine);
        EXPECT_EQ(All(engine), c.text) << c.about;
        EXPECT_EQ(engine.GetSelection(), c.after) << c.about;
        // One undo must be enough, even where the work both deletes a selection and inserts
        // something in its place.
        engine.Undo();
        EXPECT_EQ(All(engine), u"up\n\uFFFCtext\nend") << c.about;
    }
}

// The protected "{Name}" fills 5 to 11, braces included. Typing is allowed at both edges but not
// between them. Backspace fails at 11 and Delete at 5, where the neighbour is protected; at 0
// Backspace fails because nothing is in front of it.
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
        // A successful change is taken back at once, so that the places in the table still fit the
        // text at the next check.
        if (c.deletesBack)
            engine.Undo();
        engine.SetCaret(c.place);
        EXPECT_EQ(engine.DeleteForwards(), c.deletesForward) << c.place;
        if (c.deletesForward)
            engine.Undo();
        engine.SetCaret(c.place);
        EXPECT_EQ(engine.Type(u"x"), c.types) << c.place;
        if (c.types) {
            // At 11 the new letter follows a protected brace. If it took over that format, the
            // user could not delete what he has just typed.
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
    // {7, 12} and {0, 8} cut through the range 5 to 11, and {6, 10} leaves out the braces, so
    // these three are refused.
    for (const auto& [selected, deletes] : kSelections) {
        engine.Select(selected.begin, selected.end);
        EXPECT_EQ(engine.DeleteSelection(), deletes) << selected.begin;
        if (deletes)
            engine.Undo();
    }
    // Keys do not remove a protected logo, nor do they select it.
    C_RichTextEngine letter;
    ASSERT_TRUE(letter.LoadBytes("{\\rtf1{\\protect{\\shp{\\*\\shpinst\\shpright900\\shpbottom900"
                                 "{\\sp{\\sn shapeType}{\\sv 1}}}}}}"));
    EXPECT_FALSE(letter.DeleteForwards());
    letter.SetCaret(1);
    EXPECT_FALSE(letter.DeleteBackwards());

    // Read-only stops Type, but InsertText still writes at the caret, so a program can fill in a
    // document that the user may not change.
    engine.SetReadOnly(true);
    engine.SetCaret(0);
    EXPECT_FALSE(engine.Type(u"x"));
    engine.InsertText(u"by the program ");
    EXPECT_EQ(All(engine), u"by the program Dear {Name}, hello");
}

// With options 0 the search ignores case, so "LONG" matches twice. Each replacement takes three
// characters away, and the caret at the end must follow from 16 to 10. Both replacements are a
// single step for undo and redo.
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
    // The pair holds the beginning and end of the seen line around place 3, not of its paragraph.
    // A caret beyond that end shows that Down has left the line.
    const S_TextRange first{engine.GetLayout().GetLine(3).first, engine.GetLayout().GetLine(3).second};
    EXPECT_GT(Down(1), first.end);
    engine.Move(CaretMove::Up, false);
    EXPECT_EQ(engine.GetCaret(), 3);
    engine.Move(CaretMove::End, false);
    EXPECT_EQ(engine.GetCaret(), engine.GetLastPlace());
    engine.Move(CaretMove::WordLeft, true);
    EXPECT_EQ(engine.GetText(engine.GetSelection()), u"here");
    // The text has 48 characters and so fewer than 50 lines. Steps beyond the top must leave the
    // caret in the first line.
    for (int i = 0; i < 50; ++i)
        engine.Move(CaretMove::Up, false);
    EXPECT_LE(engine.GetCaret(), first.end);
    // For every place, the coordinates of its caret lead back to the same place.
    for (TextPlace place = 0; place <= engine.GetLastPlace(); ++place) {
        const auto caret = engine.GetLayout().GetCaret(place);
        EXPECT_EQ(engine.GetLayout().FindPlace(caret.x, caret.y + 1), place);
    }
}

// In kLines the comma is at 5, "two" at 8, the first break at 11, "next" at 14 and the end at 28.
// Moves by words stop at words, at punctuation and on both sides of a break: 5 leads over the
// comma and two blanks to 8, and 11 to 12, in front of the indent. Left or Right without extending
// goes to the edge of a selection, not one character on.
TEST(RichTextEngine, KeysLeadToWordsLinesAndWholeCharacters)
{
    constexpr const char16_t* kLines = u"a one,  two\n  next line\nlast";
    // Places count UTF-16 units. The emoji takes 1 and 2, and "e" with its combining accent 3 and
    // 4, so the caret must pass over 2 and 4.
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
        // The selection is reported in order even when the caret is at its beginning: WordLeft
        // from 2 gives {0, 2}. As c refers into the array, the pointer difference is the index of
        // the failing case.
        EXPECT_EQ(engine.GetSelection().begin, c.reached.begin) << &c - cases;
        EXPECT_EQ(engine.GetSelection().end, c.reached.end) << &c - cases;
    }
}

// Without regard to case, "the" begins at 0, 5 (in "other"), 10 and 19. Forwards a match may begin
// at the starting place; backwards it must end there or earlier, so 19 leads to 10, and 8 still
// finds 5. The search does not start over at the other end: 20 forwards finds nothing.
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
    // The protected "Name" would match as well, but it is passed over without stopping the other
    // replacements. The caret stood inside a replaced word and goes to its beginning.
    EXPECT_EQ(engine.ReplaceAll(u"name", u"x", 0), 2) << "a part of protected text stays";
    EXPECT_EQ(All(engine), u"x {Name} x");
    EXPECT_EQ(engine.GetCaret(), 0);
}

// PartWords adds a blank on the side where the dropped word touches its neighbour, and the
// selection moves along: a blank in front of {4, 7} makes it {5, 8}. No blank is put before a
// comma, and a word dropped between letters on both sides stays as it is.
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
    // The blank behind a word is taken first. "two" has a comma there, so it takes the blank in
    // front. A part of a word, {5, 7}, and the comma, {7, 8}, take none.
    EXPECT_EQ(engine.WithBlank({0, 3}), (S_TextRange{0, 4}));
    EXPECT_EQ(engine.WithBlank({4, 7}), (S_TextRange{3, 7}));
    EXPECT_EQ(engine.WithBlank({5, 7}), (S_TextRange{5, 7}));
    EXPECT_EQ(engine.WithBlank({7, 8}), (S_TextRange{7, 8}));
}

TEST(RichTextEngine, PicturesFitIntoTheirColumn)
{
    // Two letters and fourteen numbers of four bytes make 58 bytes, the size that the first number
    // states. The bytes are copied as they lie in memory, which fits the format on a little-endian
    // machine.
    std::string bitmap("BM", 2);
    for (const uint32_t number : {58u, 0u, 54u, 40u, 1u, 1u, 0x00180001u, 0u, 4u, 0u, 0u, 0u, 0u, 0u})
        bitmap.append(reinterpret_cast<const char*>(&number), sizeof number);
    C_RichTextEngine engine;
    engine.GetLayout().SetView(C_DocumentLayout::View::Window, 3000);
    engine.InsertPicture("no picture");
    EXPECT_EQ(engine.GetLastPlace(), 0);
    // The column is 3000 wide. A width of 2000 fits, but 6000 is halved and the height with it,
    // from 1000 to 500. Each picture goes in at 0, in front of the earlier one, so GetObject(0) is
    // the new one.
    for (const int32_t width : {2000, 6000}) {
        engine.SetCaret(0);
        engine.InsertPicture(bitmap, width, 1000);
        ASSERT_TRUE(engine.GetObject(0));
        EXPECT_EQ(engine.GetObject(0)->width, std::min(width, 3000));
        EXPECT_EQ(engine.GetObject(0)->height, width == 2000 ? 1000 : 500);
    }
    // Resizing does not keep the proportions, and a width of 0 becomes 1.
    engine.ResizeObject(0, 0, 700);
    EXPECT_EQ(engine.GetObject(0)->width, 1);
    EXPECT_EQ(engine.GetObject(0)->height, 700);
    engine.ResizeObject(2, 5, 5); // no object
    EXPECT_FALSE(engine.GetObject(2));
}

TEST(RichTextEngine, ItsDocumentsAreEqualWhenTheyAreReadAgain)
{
    C_RichTextEngine engine;
    // The document is written, read and written again, and both texts must agree byte for byte.
    // The document grows between the calls, so a later check covers the earlier contents, too.
    const auto Check = [&](const char* about) {
        const std::string written = engine.GetRtfText();
        C_RichTextEngine again;
        // A failed ASSERT leaves just this lambda; the test goes on with its next step.
        ASSERT_TRUE(again.LoadBytes(written));
        const std::string second = again.GetRtfText();
        // The first difference is never beyond the end of either text, so both calls of substr
        // below stay in range, even if one text is the beginning of the other.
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
    // This is a copy. The header takes effect when SetSection hands the changed copy back.
    S_SectionFormat section = engine.GetSection();
    C_RichTextEngine header;
    // A second engine edits the header as a story of its own, starting empty but with the first
    // engine's document at hand. Its paragraphs then serve for both the header and the box.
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
