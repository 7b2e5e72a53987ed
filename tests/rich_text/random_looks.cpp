/*
 * Turns rolls of a Dice into random looks for letters, paragraphs and cells, and into whole styles
 * and objects. For letters and paragraphs, one roll picks a small function from a table and that
 * function rolls again for its values; for cells a switch does the same. MakeStyle builds on these
 * changes, while MakeObject fills its fields directly. The Dice is passed by reference and is the
 * only state that is shared, so each roll affects what later calls get. Adding, removing or
 * reordering rolls or table entries therefore changes the results for the same dice.
 */
#include "tests/rich_text/random_looks.h"

namespace client {

namespace {

// A COLORREF holds red in its lowest byte, so 0xFF is pure red and 0xC08040 has blue 0xC0, green
// 0x80 and red 0x40.
constexpr COLORREF kColours[] = {kAutomaticColour, 0, 0xFF, 0x00C000, 0xC08040, 0xFFFFFF};

using LookChange = void (*)(S_CharacterFormat&, Dice&);
// The lambdas capture nothing, which lets them convert to plain function pointers and stand in a
// constexpr table. Several entries toggle flags instead of setting them, so a second change can
// take back the first.
constexpr LookChange kLooks[] = {
    [](S_CharacterFormat& look, Dice& dice) {
        static constexpr const char16_t* kFaces[] = {u"Arial", u"Times New Roman", u"Courier New"};
        look.face = dice.Pick(kFaces);
    },
    [](S_CharacterFormat& look, Dice& dice) { look.size = 20 * dice.Between(6, 40); },
    [](S_CharacterFormat& look, Dice& dice) { look.style ^= 1u << dice.UpTo(20); },
    [](S_CharacterFormat& look, Dice& dice) { look.style ^= dice.Chance(50) ? kBold : kItalic; },
    [](S_CharacterFormat& look, Dice& dice) { look.style ^= dice.Chance(50) ? kUnderlined : kStruckOut; },
    [](S_CharacterFormat& look, Dice& dice) { look.colour = dice.Pick(kColours); },
    [](S_CharacterFormat& look, Dice& dice) { look.background = dice.Pick(kColours); },
    [](S_CharacterFormat& look, Dice& dice) { look.raised = static_cast<int16_t>(dice.Between(-60, 60)); },
    [](S_CharacterFormat& look, Dice& dice) { look.spacing = static_cast<int16_t>(dice.Between(-20, 60)); },
    [](S_CharacterFormat& look, Dice& dice) { look.scale = static_cast<int16_t>(dice.Between(50, 200)); },
    [](S_CharacterFormat& look, Dice& dice) {
        // The flag is set, not toggled, so that the kind and colour of the line chosen here always
        // come with underlined letters.
        look.style |= kUnderlined;
        look.underline = static_cast<UnderlineStyle>(dice.UpTo(13));
        look.underlineColour = dice.Pick(kColours);
    },
    [](S_CharacterFormat& look, Dice& dice) { look.language = dice.Chance(50) ? 1031 : 0; },
};

S_Border MakeBorder(Dice& dice)
{
    // Values in braces are evaluated from left to right, so the rolls have a fixed order. As
    // arguments of an ordinary function call they would not.
    return {static_cast<BorderStyle>(dice.UpTo(7)), static_cast<int16_t>(dice.Between(5, 60)),
            static_cast<int16_t>(dice.UpTo(81)), dice.Pick(kColours), static_cast<uint8_t>(dice.UpTo(19))};
}

using ParagraphChange = void (*)(S_ParagraphFormat&, Dice&);
constexpr ParagraphChange kParagraphLooks[] = {
    [](S_ParagraphFormat& look, Dice& dice) { look.alignment = static_cast<TextAlignment>(dice.UpTo(4)); },
    [](S_ParagraphFormat& look, Dice& dice) { look.left = dice.UpTo(1501); },
    [](S_ParagraphFormat& look, Dice& dice) { look.right = dice.UpTo(1501); },
    [](S_ParagraphFormat& look, Dice& dice) { look.first = dice.Between(-400, 800); },
    [](S_ParagraphFormat& look, Dice& dice) { look.before = dice.UpTo(401); },
    [](S_ParagraphFormat& look, Dice& dice) { look.after = dice.UpTo(401); },
    [](S_ParagraphFormat& look, Dice& dice) {
        // A height and a multiple exclude each other here: this entry clears the multiple and the
        // next one clears the height, so the later change wins.
        look.lineHeight = dice.Between(-400, 600);
        look.lineMultiple = 0;
    },
    [](S_ParagraphFormat& look, Dice& dice) {
        look.lineMultiple = dice.Between(150, 480);
        look.lineHeight = 0;
    },
    [](S_ParagraphFormat& look, Dice& dice) { look.pageBreakBefore = dice.Chance(50); },
    [](S_ParagraphFormat& look, Dice&) { look.keepLines = !look.keepLines; },
    [](S_ParagraphFormat& look, Dice&) { look.keepWithNext = !look.keepWithNext; },
    [](S_ParagraphFormat& look, Dice&) { look.widowControl = !look.widowControl; },
    [](S_ParagraphFormat& look, Dice&) { look.contextualSpacing = !look.contextualSpacing; },
    [](S_ParagraphFormat& look, Dice&) { look.rightToLeft = !look.rightToLeft; },
    [](S_ParagraphFormat& look, Dice& dice) { look.outlineLevel = static_cast<int16_t>(dice.UpTo(10)); },
    [](S_ParagraphFormat& look, Dice& dice) { look.borders.top = look.borders.left = MakeBorder(dice); },
    [](S_ParagraphFormat& look, Dice& dice) { look.borders.bottom = look.between = MakeBorder(dice); },
    [](S_ParagraphFormat& look, Dice& dice) { look.shading.fill = dice.Pick(kColours); },
    [](S_ParagraphFormat& look, Dice& dice) {
        // The whole list is replaced, so a paragraph has one tab stop after this, however often it
        // is changed.
        look.tabs = {{dice.Between(300, 4000), static_cast<S_TabStop::Kind>(dice.UpTo(5)), u'.'}};
    },
};

} // namespace

void ChangeLook(S_CharacterFormat& format, Dice& dice)
{
    dice.Pick(kLooks)(format, dice);
}

void ChangeLook(S_ParagraphFormat& format, Dice& dice)
{
    dice.Pick(kParagraphLooks)(format, dice);
}

void ChangeLook(S_CellFormat& cell, Dice& dice)
{
    // Opposite sides get the same border because MakeBorder is called once and its result is
    // assigned to both.
    switch (dice.UpTo(6)) {
    case 0: cell.shading.fill = dice.Pick(kColours); break;
    case 1: cell.borders.left = cell.borders.right = MakeBorder(dice); break;
    case 2: cell.borders.top = cell.borders.bottom = MakeBorder(dice); break;
    case 3: cell.vertical = static_cast<S_CellFormat::Vertical>(dice.UpTo(3)); break;
    case 4: cell.paddingLeft = cell.paddingTop = static_cast<int16_t>(dice.UpTo(301)); break;
    default: cell.textUpwards = !cell.textUpwards;
    }
}

S_TextStyle MakeStyle(Dice& dice)
{
    S_TextStyle style;
    style.kind = dice.Chance(70) ? S_TextStyle::Paragraph : S_TextStyle::Character;
    style.name = dice.Pick(kRandomNames);
    // The value is not compared with any number of styles, so it can be -1 or name a style that
    // the document lacks.
    style.next = dice.Between(-1, 3);
    style.saysFace = dice.Chance(50);
    style.saysSize = dice.Chance(50);
    // Both looks are changed whatever the kind is, so a character style carries a changed
    // paragraph look, too.
    ChangeLook(style.character, dice);
    ChangeLook(style.paragraph, dice);
    return style;
}

S_TextObject MakeObject(Dice& dice)
{
    S_TextObject object;
    object.kind = static_cast<S_TextObject::Kind>(dice.UpTo(9));
    // The shape is rolled for every kind of object, not only for shapes, which keeps the number of
    // rolls the same for all kinds.
    object.shape = static_cast<S_TextObject::ShapeKind>(dice.Between(1, 3));
    object.width = dice.Between(100, 2000);
    object.height = dice.Between(100, 1500);
    object.fill = dice.Pick(kColours);
    object.description = u"described";
    // Without this the place stays as S_TextObject sets it. Designated values are evaluated in
    // their order, so x is rolled before y.
    if (dice.Chance(40))
        object.place = S_ObjectPlace{.x = dice.UpTo(2001), .y = dice.UpTo(901)};
    return object;
}

} // namespace client
