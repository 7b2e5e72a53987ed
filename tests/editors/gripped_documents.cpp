// The mouse takes hold of pictures, shapes, edges of columns and selected words in random documents, drags them, and
// lets go. The styles that a server offers are given to the same documents. What becomes of them is compared with an
// earlier run.
#include "tests/editors/random_orders.h"
#include "tests/outcomes.h"

#include "editors/engine/mouse_grips.h"
#include "rich_text/engine.h"
#include "sample/cup_picture.h"

#include "platform/testing/stage.h"

#include <gtest/gtest.h>

namespace client {
namespace {

// Puts in a table of one to three rows and one to four columns. Only its first cell gets text,
// because the caret stands there after the insertion.
void AddTable(C_RichTextEngine& engine, Chance& dice)
{
    engine.InsertTable(dice.Between(1, 3), dice.Between(1, 4), dice.One({3000, 8000}), dice.OneIn(2));
    engine.Type(dice.One({u"a", u"some words", u"wide enough for more than one line"}));
    if (dice.OneIn(2))
        engine.ChangeCells(CellScope::Cells, [&](S_CellFormat& cell, int32_t, int32_t) {
            // The draws are made inside the callback, so cells of one table can differ in their
            // padding. The type is named because the bare numbers would make it an int.
            cell.paddingLeft = dice.One<int16_t>({-1, 0, 200});
            cell.paddingRight = dice.One<int16_t>({-1, 0, 300});
        });
    if (dice.OneIn(3))
        engine.ChangeRows(dice.OneIn(2), [&](S_RowFormat& row) { row.left = dice.One({-108, 500}); });
    // Merging works on selected cells, so the row of the caret is selected first.
    if (dice.OneIn(3)) {
        engine.SelectCells(CellScope::Row);
        engine.MergeCells();
    }
    // Leaves the table, so that the next part of the document comes behind it and not into a cell.
    engine.SetCaret(engine.GetLastPlace());
}

// Puts in a rectangle, from tiny to large. Three of four get a place of their own on the page, the
// others keep the default.
void AddObject(C_RichTextEngine& engine, Chance& dice)
{
    S_TextObject object;
    object.kind = S_TextObject::Shape;
    object.shape = S_TextObject::Rectangle;
    object.width = dice.One({100, 1500, 4000});
    object.height = dice.One({100, 700, 2000});
    // The values in the braces are drawn from top to bottom, so changing their order would change
    // all documents. The casts cover the enum values 0 to 3, or 0 to 2 for around; a value added
    // behind them is not drawn until the limit grows.
    if (!dice.OneIn(4))
        object.place =
            S_ObjectPlace{.fromX = dice.One({S_ObjectPlace::Text, S_ObjectPlace::Margins, S_ObjectPlace::Paper}),
                          .fromY = dice.One({S_ObjectPlace::Text, S_ObjectPlace::Margins, S_ObjectPlace::Paper}),
                          .side = static_cast<S_ObjectPlace::Side>(dice.UpTo(4)),
                          .height = static_cast<S_ObjectPlace::Height>(dice.UpTo(4)),
                          .around = static_cast<S_ObjectPlace::Around>(dice.UpTo(3)),
                          .x = dice.One({0, 600}),
                          .y = dice.One({0, 400})};
    engine.InsertObject(object);
}

// One to three parts follow each other at the caret. Only one of the texts ends its paragraph, so
// a part may also begin in the line of the one before it.
void FillDocument(C_RichTextEngine& engine, Chance& dice)
{
    // Drawn once and kept, since hundreds of documents use the same picture.
    static const std::vector<uint8_t> cup = sample::DrawCup(0x8B4513);
    for (int count = dice.Between(1, 3); count > 0; --count) {
        switch (dice.UpTo(4)) {
        case 0: AddTable(engine, dice); break;
        case 1: AddObject(engine, dice); break;
        case 2: engine.InsertPicture({reinterpret_cast<const char*>(cup.data()), cup.size()}); break;
        default: engine.InsertText(dice.One({u"one two three\n", u"two, words. ", u"letters"}));
        }
    }
}

// A place where there may be something to take hold of: a letter, an object or its corner, or the edge of a column.
C_MouseGrip::S_Point FindPoint(C_RichTextEngine& engine, TextPlace place, Chance& dice)
{
    C_DocumentLayout& layout = engine.GetLayout();
    const C_DocumentLayout::S_Caret letter = layout.GetCaret(place);
    // Half way down the line, so the point is within the row of a table too.
    const int32_t y = letter.y + letter.height / 2;
    if (engine.GetObject(place)) {
        const C_DocumentLayout::S_Caret box = layout.GetObjectBox(place);
        // Half of the objects are selected first, which replaces the random selection made by
        // DragSomething.
        if (dice.OneIn(2))
            engine.Select(place, place + 1);
        // Either the middle of the object or its lower right corner.
        return dice.OneIn(2) ? C_MouseGrip::S_Point{box.x + box.width / 2, box.y + box.height / 2}
                             : C_MouseGrip::S_Point{box.x + box.width, box.y + box.height};
    }
    // Three of four places in a cell lead to an edge of its column, either exactly or somewhat
    // outside it. The rest count as plain letters.
    if (engine.GetCell(place) && !dice.OneIn(4)) {
        const auto [left, right] = layout.GetColumn(place);
        return {dice.OneIn(2) ? left - dice.One({0, 108, 200}) : right + dice.One({0, 108, 300}), y};
    }
    return {letter.x + 20, y};
}

// Builds a document, takes hold of something, drags and lets go, all from one seed. The story has
// the cursor, the targets on the way, the text and the selection afterwards.
std::string DragSomething(uint32_t seed)
{
    Chance dice(seed);
    C_RichTextEngine engine;
    FillDocument(engine, dice);
    const auto somewhere = [&] { return static_cast<TextPlace>(dice.UpTo(engine.GetLastPlace() + 1)); };
    // The selection is made before the point is chosen, so that the point may fall on selected
    // words.
    engine.Select(somewhere(), somewhere());
    const C_MouseGrip::S_Point from = FindPoint(engine, somewhere(), dice);
    // Often there is nothing to hold at the point. That goes into the story too, so a grip that
    // appears or vanishes is noticed.
    const auto grip = C_MouseGrip::Find(engine, from, 60);
    if (!grip)
        return "nothing";
    std::string story = "cursor " + std::to_string(grip->GetCursor());
    for (int steps = dice.Between(1, 3); steps > 0; --steps) {
        // Distances count from the first point and not from the last step: 800 and then 30 ends at
        // 30. The largest one leads far off the paper.
        const auto distance = [&] { return dice.One({0, 30, -44, 45, 800, -800, 3000, -40000}); };
        grip->DragTo({from.x + distance(), from.y + distance()});
        // A step without a target is written as -1.
        story += " to " + std::to_string(grip->GetTarget().value_or(-1));
    }
    // One drag in five is given up, and its text and selection are still told.
    dice.OneIn(5) ? grip->GiveUp() : grip->Drop(dice.OneIn(3));
    const S_TextRange selection = engine.GetSelection();
    story += '\n' + engine.GetRtfText() + "\nselected " + std::to_string(selection.begin) + '-' +
             std::to_string(selection.end);
    // After one step back, only a digest of the text is kept, which is enough to see a difference
    // and keeps the outcomes short.
    engine.Undo();
    return story + "\nbefore " + DigestOf(engine.GetRtfText().data(), engine.GetRtfText().size());
}

TEST(GrippedDocuments, ChangeAsBefore)
{
    const TestStage stage(true);
    std::string story;
    for (uint32_t seed = 1; seed <= 800; ++seed) {
        story += std::to_string(seed) + ' ' + DragSomething(seed) + '\n';
        // Each fifty seeds have an outcome of their own, from "grips 50" to "grips 800", and the
        // exchange empties the story for the next ones. The number of seeds has to stay a multiple
        // of 50, or the last ones would not be compared.
        if (seed % 50 == 0)
            ExpectOutcome("editors/outcomes.txt", "grips " + std::to_string(seed), std::exchange(story, {}));
    }
}

TEST(OfferedStyles, LookAsBefore)
{
    const TestStage stage(true);
    std::string story;
    for (uint32_t seed = 1; seed <= 200; ++seed) {
        Chance dice(seed);
        C_Buffer record;
        WriteStyles(record, dice);
        C_Buffer received = record;
        C_RtfStyleList styles;
        styles.ReadNested(received);
        styles.SetSecondLanguage(dice.One<int16_t>({-1, 1}));
        C_RichTextEngine engine;
        // The caret is now in the last paragraph, and the loop over the names goes upwards from
        // there: "three" gets Quote, "two" gets Small and "one" gets Title.
        engine.InsertText(u"one\ntwo\nthree");
        styles.ApplyStyleList(engine, dice.One<int16_t>({49, 44}));
        for (const auto name : {u"Quote", u"Small", u"Title"}) {
            // Selects from the beginning of the paragraph to the caret, so the style is applied to
            // a selection and not just at a caret.
            engine.Select(engine.GetParagraphRange(engine.GetCaret()).begin, engine.GetCaret());
            engine.ApplyStyle(engine.FindStyle(name));
            engine.Move(CaretMove::Up, false);
        }
        story += std::to_string(seed) + ' ' + engine.GetRtfText() + '\n';
    }
    ExpectOutcome("editors/outcomes.txt", "styles", story);
}

} // namespace
} // namespace client
