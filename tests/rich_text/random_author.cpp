/*
 * Plays a user and a program that work on one rich text engine at random, and writes down what
 * came of it. Act draws an entry of kActs, runs it on the engine and adds the caret, the selection
 * and the cell to its outcome. The acts share that engine, so each meets the text, selection, undo
 * steps and read-only state that the former ones left. All chance comes from one Dice, so one
 * throw more or less changes everything that follows it.
 */
#include "tests/rich_text/random_author.h"

#include "tests/random_rtf.h"
#include "tests/rich_text/describe.h"
#include "tests/rich_text/picture_files.h"
#include "tests/rich_text/random_html.h"
#include "tests/rich_text/random_looks.h"

#include "platform/system/code_pages.h"
#include "rich_text/html_writer.h"
#include "rich_text/rtf_reader.h"

#include <sstream>

namespace client {

namespace {

// Holds what editing easily gets wrong: a letter of two characters (e with its accent), a break
// within a paragraph, tabs, lone blanks, and a letter that takes two bytes in UTF-8.
constexpr const char16_t* kWords[] = {u"e\u0301",   u"x_1", u"\v",          u"a",       u"word", u" ",
                                      u"two words", u"\t",  u"Stra\u00DFe", u"1.234,5", u"."};

using E = C_RichTextEngine;

TextPlace Anywhere(const E& e, Dice& dice)
{
    // UpTo stays below its bound, so the + 1 lets the end of the text be drawn as well.
    return dice.UpTo(e.GetLastPlace() + 1);
}

S_TextRange AnyRange(const E& e, Dice& dice)
{
    const TextPlace begin = Anywhere(e, dice);
    // At most 20 places long, often empty near the end of the text, and never past the last place.
    return {begin, std::min(begin + dice.UpTo(21), e.GetLastPlace())};
}

std::string Said(std::u16string_view text)
{
    return Utf8FromWide(text);
}

std::string Said(const S_TextRange& range)
{
    return std::to_string(range.begin) + '-' + std::to_string(range.end);
}

// What other programs copy has styles and lists of its own, or none.
std::string MakeCopied(Dice& dice)
{
    // The copied text has dice of its own and takes one seed from ours, so what it throws inside
    // does not shift the acts that follow.
    RandomRtf random(dice.NextSeed());
    return dice.Chance(40) ? random.Document() : random.Part();
}

// A bare pointer to characters would land here and not in the overload for text, as C++ prefers
// turning a pointer into a bool to making a view. Pass a string or a view.
std::string Said(bool done)
{
    return done ? "done" : "refused";
}

// The functions are plain pointers, so an act cannot capture anything and keeps its state in the
// engine. An entry that stands here twice has two chances to be drawn. Adding or moving entries
// changes which act a throw means.
constexpr struct
{
    const char* name;
    std::string (*act)(E&, Dice&);
} kActs[] = {
    {"types", [](E& e, Dice& dice) { return Said(e.Type(dice.Pick(kWords))); }},
    {"types", [](E& e, Dice& dice) { return Said(e.Type(dice.Pick(kWords))); }},
    {"types a line's end", [](E& e, Dice&) { return Said(e.TypeParagraph()); }},
    {"deletes backwards", [](E& e, Dice& dice) { return Said(e.DeleteBackwards(dice.Chance(40))); }},
    {"deletes forwards", [](E& e, Dice& dice) { return Said(e.DeleteForwards(dice.Chance(40))); }},
    {"deletes the selection", [](E& e, Dice&) { return Said(e.DeleteSelection()); }},
    {"pastes rich text", [](E& e, Dice& dice) { return Said(e.PasteRtf(MakeCopied(dice))); }},
    {"pastes a page", [](E& e, Dice& dice) { return Said(e.PasteHtml(RandomHtml(dice.NextSeed()).Part())); }},
    {"copies and pastes",
     [](E& e, Dice& dice) {
         // The selection is read first, before the caret goes to where the copy is pasted.
         const std::string copied = e.GetRtfText(e.GetSelection());
         e.SetCaret(Anywhere(e, dice));
         return Said(e.PasteRtf(copied));
     }},
    {"copies as a page and pastes",
     [](E& e, Dice& dice) {
         const S_TextRange range = AnyRange(e, dice);
         const std::string copied = WriteHtml(e.GetDocument(), range.begin, range.end);
         e.SetCaret(Anywhere(e, dice));
         // The page itself is part of the outcome, so a change in how HTML is written shows even
         // where pasting it gives the same text.
         return Said(e.PasteHtml(copied)) + ' ' + WithoutMadePictures(copied);
     }},
    {"copies plain text", [](E& e, Dice& dice) { return Said(e.GetPlainText(AnyRange(e, dice))); }},
    {"moves", // with one of the keys for it
     [](E& e, Dice& dice) {
         const auto move = static_cast<CaretMove>(dice.UpTo(14));
         e.Move(move, dice.Chance(40), 1000);
         return std::to_string(static_cast<int>(move));
     }},
    {"moves on",
     [](E& e, Dice& dice) {
         const auto move = static_cast<CaretMove>(dice.UpTo(8));
         // Runs down to 0 inclusive, so a throw of 0 moves once and one of 4 moves five times in
         // the same way.
         for (int times = dice.UpTo(5); times >= 0; --times)
             e.Move(move, false, 1000);
         return std::to_string(static_cast<int>(move));
     }},
    {"clicks",
     [](E& e, Dice& dice) {
         C_DocumentLayout& layout = e.GetLayout();
         // Any point of the layout may be hit, its right and lower edges included, whether text
         // stands there or not.
         e.SetCaret(layout.FindPlace(dice.UpTo(layout.GetWidth() + 1), dice.UpTo(layout.GetHeight() + 1)));
         return std::string();
     }},
    {"selects",
     [](E& e, Dice& dice) {
         const TextPlace anchor = Anywhere(e, dice);
         // The other end is either anywhere, and so perhaps before the anchor, or at most 12
         // places after it.
         e.Select(anchor, dice.Chance(50) ? Anywhere(e, dice) : std::min(anchor + dice.UpTo(13), e.GetLastPlace()));
         return std::string();
     }},
    {"selects a word",
     [](E& e, Dice& dice) {
         const S_TextRange word = e.FindWord(Anywhere(e, dice));
         e.Select(word.begin, word.end);
         return Said(e.GetSelectedText()) + Said(e.WithBlank(word));
     }},
    {"selects everything",
     [](E& e, Dice&) {
         e.SelectAll();
         return std::to_string(e.GetSelectedParts().size());
     }},
    {"drags a word elsewhere",
     [](E& e, Dice& dice) {
         const S_TextRange word = e.WithBlank(e.FindWord(Anywhere(e, dice)));
         // Copied before it is deleted, as the text is gone afterwards.
         const std::string copied = e.GetRtfText(word);
         e.Select(word.begin, word.end);
         // When the word may not be deleted, it is not pasted either, or it would stand in the
         // text twice.
         if (!e.DeleteSelection())
             return Said(false);
         // Drawn only now, since the text has become shorter and a place from before might lie
         // past its end.
         const TextPlace target = Anywhere(e, dice);
         e.SetCaret(target);
         e.PasteRtf(copied);
         // The caret is after what was pasted, so this selects just that for PartWords. If nothing
         // was pasted the selection is empty.
         e.Select(target, e.GetCaret());
         e.PartWords();
         return Said(e.GetSelection());
     }},
    {"writes a heading and goes on",
     [](E& e, Dice& dice) {
         e.ApplyStyle(e.FindOrMakeStyle(dice.Pick(E::GetUsualStyles())));
         e.Move(dice.Chance(80) ? CaretMove::LineEnd : CaretMove::LineStart, false);
         // The number is the style of the paragraph in which "text" was typed, which tells whether
         // the heading's style goes on after it.
         return Said(e.TypeParagraph()) + Said(e.Type(u"text")) + std::to_string(e.GetParagraphFormat().styleNumber);
     }},
    {"asks about a place",
     [](E& e, Dice& dice) {
         const TextPlace place = Anywhere(e, dice);
         return Said(e.GetParagraphRange(place)) + Said(e.IsProtected(place)) + Said(e.MayChange(AnyRange(e, dice)));
     }},
    {"undoes",
     [](E& e, Dice&) {
         e.Undo();
         return Said(e.CanUndo());
     }},
    {"does again",
     [](E& e, Dice&) {
         e.Redo();
         return Said(e.CanRedo());
     }},
    {"lets the program write",
     [](E& e, Dice& dice) {
         S_CharacterFormat look;
         ChangeLook(look, dice);
         // The look is drawn in both cases but used only in the second, which also brings a line's
         // end of two characters within the text.
         dice.Chance(50) ? e.InsertText(dice.Pick(kWords)) : e.InsertText(Anywhere(e, dice), u"one\r\ntwo", look);
         return std::string();
     }},
    {"lets the program insert", [](E& e, Dice& dice) { return Said(e.InsertRtf(MakeCopied(dice))); }},
    {"lets the program erase",
     [](E& e, Dice& dice) {
         e.Erase(AnyRange(e, dice));
         return std::string();
     }},
    {"changes letters",
     [](E& e, Dice& dice) {
         // The seed is drawn once, and each call begins new dice with it. So all runs of letters
         // get the same changes, and their number does not influence the throws of later acts.
         const auto change = [&, seed = dice.UpTo(1000)](S_CharacterFormat& format) {
             Dice same(static_cast<uint32_t>(seed)); // for all letters
             ChangeLook(format, same);
         };
         dice.Chance(70) ? e.ChangeCharacterFormat(change) : e.ChangeCharacterFormat(AnyRange(e, dice), change);
         return Said(e.GetCharacterFormat().face) + std::to_string(e.FormatOfNewText()->size);
     }},
    {"changes paragraphs",
     [](E& e, Dice& dice) {
         // Works as for letters: one seed for all paragraphs, however many are selected.
         e.ChangeParagraphFormat([&, seed = dice.UpTo(1000)](S_ParagraphFormat& format) {
             Dice same(static_cast<uint32_t>(seed));
             ChangeLook(format, same);
         });
         return std::to_string(e.GetParagraphFormats().size()) + ' ' + std::to_string(e.GetParagraphFormat().left);
     }},
    {"chooses the usual look",
     [](E& e, Dice& dice) {
         S_CharacterFormat look;
         ChangeLook(look, dice);
         e.SetDefaultFormat(look);
         return std::string();
     }},
    {"defines a style", [](E& e, Dice& dice) { return std::to_string(e.DefineStyle(MakeStyle(dice))); }},
    {"applies a style",
     [](E& e, Dice& dice) {
         // A number from 0 to 11 is taken whether or not the document has that many styles, so
         // unknown ones are tried, too.
         const int32_t style = dice.Chance(50) ? e.FindOrMakeStyle(dice.Pick(E::GetUsualStyles())) : dice.UpTo(12);
         e.ApplyStyle(style);
         return std::to_string(style);
     }},
    {"changes a style",
     [](E& e, Dice& dice) {
         const int32_t style = dice.UpTo(12);
         e.ChangeStyle(style, MakeStyle(dice));
         // The name is drawn apart from the style just changed, so it may belong to another one or
         // to none.
         return std::to_string(style) + ' ' + std::to_string(e.FindStyle(dice.Pick(kRandomNames)));
     }},
    {"deletes a style",
     [](E& e, Dice& dice) {
         e.DeleteStyle(dice.UpTo(12));
         return std::string();
     }},
    {"sets tabs",
     [](E& e, Dice& dice) {
         e.SetDefaultTab(dice.Between(200, 1500));
         return std::string();
     }},
    {"makes a list",
     [](E& e, Dice& dice) {
         static constexpr int32_t kKinds[] = {0, 0, 1, 2, 3, 4, 23, 23}; // equal ones may go on
         S_ListLevel level;
         level.numberKind = dice.Pick(kKinds);
         // The braces make a text of two characters, the number 0 and a dot. With parentheses it
         // would mean no dots at all, an empty text.
         level.text = level.numberKind == 23 ? std::u16string(u"\u2022") : std::u16string{0, u'.'};
         level.left = 360;
         // Takes back the 360 of the left edge, so the first line begins at 360 - 360 = 0 and the
         // other lines are indented.
         level.first = -360;
         e.SetList(dice.Chance(80) ? std::optional(level) : std::nullopt, dice.Chance(30));
         // -1 says that the selection has no list, as after the case above that passes none.
         return std::to_string(e.GetList() ? e.GetList()->numberKind : -1);
     }},
    {"moves an item",
     [](E& e, Dice& dice) {
         e.ChangeListLevel(dice.Between(-1, 2));
         return std::string();
     }},
    {"changes the page",
     [](E& e, Dice& dice) {
         // A copy, of which only three fields change, so the headers and all other settings go
         // back as they were.
         S_SectionFormat section = e.GetSection();
         section.columns = dice.Between(1, 3);
         section.left = dice.Between(300, 1500);
         section.landscape = dice.Chance(30);
         e.SetSection(section);
         return std::string();
     }},
    {"breaks the page",
     [](E& e, Dice&) {
         e.InsertPageBreak();
         return std::to_string(e.FindPageBreak().value_or(-1));
     }},
    {"removes a page break", [](E& e, Dice&) { return Said(e.RemovePageBreak()); }},
    {"makes a table",
     [](E& e, Dice& dice) {
         e.InsertTable(dice.Between(1, 3), dice.Between(1, 4), dice.Between(2000, 9000), dice.Chance(30));
         return std::string();
     }},
    {"goes to a cell",
     [](E& e, Dice& dice) {
         return Said(dice.Chance(50) ? e.GoToCell(dice.UpTo(3), dice.UpTo(4)) : e.GoToNextCell(dice.Chance(40)));
     }},
    {"selects cells",
     [](E& e, Dice& dice) {
         e.SelectCells(static_cast<CellScope>(dice.UpTo(4)));
         std::string parts;
         for (const S_TextRange& part : e.GetSelectedParts())
             parts += Said(part) + ' ';
         // Cells are copied only if whole cells are selected; otherwise the outcome has a 0.
         return parts + std::to_string(e.HasSelectedCells() ? e.CopySelectedCells().size() : 0);
     }},
    {"adds cells",
     [](E& e, Dice& dice) {
         dice.Chance(50) ? e.InsertRow(dice.Chance(50)) : e.InsertColumn(dice.Chance(50));
         return std::string();
     }},
    {"deletes cells",
     [](E& e, Dice& dice) {
         e.DeleteCells(static_cast<CellScope>(dice.UpTo(4)));
         return std::string();
     }},
    {"merges cells", [](E& e, Dice&) { return Said(e.MergeCells()); }},
    {"splits a cell", [](E& e, Dice& dice) { return Said(e.SplitCell(dice.Between(1, 3))); }},
    {"changes cells",
     [](E& e, Dice& dice) {
         // Changes every second cell like the dark squares of a chessboard: row 0 column 0, row 1
         // column 1. Unlike for letters, the dice are shared here, so each changed cell looks
         // different.
         e.ChangeCells(static_cast<CellScope>(dice.UpTo(4)), [&](S_CellFormat& cell, int32_t row, int32_t column) {
             if ((row + column) % 2 == 0)
                 ChangeLook(cell, dice);
         });
         return std::string();
     }},
    {"changes rows",
     [](E& e, Dice& dice) {
         // Drawn once, outside the function, so all rows get the same height.
         const int32_t height = dice.Between(-400, 900);
         e.ChangeRows(dice.Chance(50), [&](S_RowFormat& row) {
             row.height = height;
             row.isHeader = height % 2;
             // The remainder of a negative number is negative in C++ and would be no alignment.
             // For -301 this gives 301 % 3 = 1, while the -1 of the line above still counts as
             // true.
             row.alignment = static_cast<TextAlignment>(std::abs(height) % 3);
         });
         return std::string();
     }},
    {"inserts a field",
     [](E& e, Dice& dice) {
         e.InsertField(dice.Pick(kRandomNames), dice.Chance(20) ? u"" : dice.Pick(kWords));
         return std::string();
     }},
    {"works with a field",
     [](E& e, Dice& dice) {
         const TextPlace place = Anywhere(e, dice);
         const auto field = e.FindNextField(place);
         if (!field)
             return std::string();
         // Asked before the switch, as its cases may rename the field or turn it into text.
         std::string text = Said(field->range) + Said(e.GetFieldText(*field)) + Said(e.FindField(place).has_value());
         switch (dice.UpTo(4)) {
         case 0: text += ' ' + std::to_string(e.SetFieldText(*field, u"first\nsecond")); break;
         case 1: e.RenameField(*field, dice.Pick(kRandomNames)); break;
         case 2: e.ConvertFieldToText(*field); break;
         default: e.SetCaret(field->range.begin);
         }
         // Looks for the field as it was known before the change, which tells whether it can still
         // be found that way.
         return text + Said(e.FindField(field->field).has_value());
     }},
    {"makes a link",
     [](E& e, Dice& dice) {
         // No target, a plain one, and one with quotes and an ampersand, which HTML must write in
         // another way.
         static constexpr const char16_t* kTargets[] = {u"", u"http://a.example/", u"http://a.example/?b=\"c\"&d"};
         e.MakeLink(dice.Pick(kTargets));
         return std::string();
     }},
    {"sets a bookmark",
     [](E& e, Dice& dice) {
         e.SetBookmark(dice.Pick(kRandomNames));
         // The name looked for is drawn anew, so it may be another bookmark or none, which gives
         // -1.
         return std::to_string(e.FindBookmark(dice.Pick(kRandomNames)).value_or(-1));
     }},
    {"inserts an object",
     [](E& e, Dice& dice) {
         e.InsertObject(MakeObject(dice));
         return std::string();
     }},
    {"inserts a picture",
     [](E& e, Dice& dice) {
         const bool hasSize = dice.Chance(50);
         // The kinds go from 0 to 4, and 4 is the damaged file. Without a size both numbers are 0.
         e.InsertPicture(MakePictureFile(dice.UpTo(5u)), hasSize ? 900 : 0, hasSize ? 700 : 0);
         return std::string();
     }},
    {"writes a header",
     [](E& e, Dice& dice) {
         S_SectionFormat section = e.GetSection();
         const auto kind = static_cast<size_t>(dice.UpTo(static_cast<int>(kHeaderKinds)));
         C_RichTextEngine header;
         // The header is edited in an engine of its own, which starts from the old header or from
         // an empty story.
         header.LoadStory(e.GetDocument(), section.headers[kind] ? *section.headers[kind] : TextStory());
         header.Type(dice.Pick(kWords));
         header.SetList(S_ListLevel{.text = u"-"});
         header.ApplyStyle(header.DefineStyle(MakeStyle(dice)));
         // The new header uses a list and a style that were made in the other engine, so the
         // document takes over those tables before it gets the paragraphs that refer to them.
         e.TakeTables(header.GetDocument());
         // Stories are shared and constant, so the changed header becomes a new one and the old
         // one stays as it was for whoever still holds it.
         section.headers[kind] = std::make_shared<const TextStory>(header.GetDocument().GetParagraphs());
         e.SetSection(section);
         return Said(header.GetText({0, header.GetLastPlace()}));
     }},
    {"changes an object",
     [](E& e, Dice& dice) {
         // Takes the first object at or after a random place and stops there. Without one up to
         // the end, the outcome is empty.
         for (TextPlace place = Anywhere(e, dice); place <= e.GetLastPlace(); ++place) {
             if (!e.GetObject(place))
                 continue;
             dice.Chance(50) ? e.ResizeObject(place, 700, 300) : e.ReplaceObject(place, MakeObject(dice));
             const size_t paragraph = e.GetDocument().FindParagraph(place);
             const int32_t offset = place - e.GetDocument().GetStart(paragraph);
             // Fetched again from the document, as the object at this place may be another one
             // after the change. Formats are asked for by the place within the paragraph, hence
             // the offset.
             const auto object = e.GetDocument().GetParagraph(paragraph).GetFormat(offset)->object;
             return std::to_string(place) + ' ' + std::to_string(e.FindObject(object).value_or(-1));
         }
         return std::string();
     }},
    {"searches",
     [](E& e, Dice& dice) {
         static constexpr const char16_t* kParts[] = {u"a", u"WORD", u"or", u"\t", u"few more"};
         // From 0 to 7, which is each combination of three option bits. Replacing, further down,
         // draws from the lowest two only.
         const auto options = static_cast<uint32_t>(dice.UpTo(8));
         const auto found = e.Find(dice.Pick(kParts), options, Anywhere(e, dice));
         const auto bold = e.FindStyledRun(kBold, Anywhere(e, dice));
         return (found ? Said(*found) : "none") + ' ' + (bold ? Said(*bold) : "none");
     }},
    {"replaces",
     [](E& e, Dice& dice) {
         return std::to_string(e.ReplaceAll(u"word", u"replaced", static_cast<uint32_t>(dice.UpTo(4))));
     }},
    {"does several things at once",
     [](E& e, Dice&) {
         e.ChangeTogether([&] {
             e.InsertText(u"both ");
             e.TypeParagraph();
             e.InsertText(u"things");
         });
         return std::string();
     }},
    {"may only read for a while",
     [](E& e, Dice& dice) {
         // Lasts until this act is drawn again and decides otherwise. The acts in between run all
         // the same, and those that are refused say so in their outcome.
         e.SetReadOnly(dice.Chance(20));
         return Said(e.IsReadOnly());
     }},
};

} // namespace

std::string RandomAuthor::Act()
{
    const auto& [name, act] = mDice.Pick(kActs);
    // Runs before anything is asked of the engine, so the rest of the entry tells how things stand
    // after the act.
    const std::string outcome = act(mEngine, mDice);
    std::ostringstream text;
    // The last three are flags, written as 0 or 1 without blanks: 101 means modified, not typing,
    // and with cells selected.
    text << name << ' ' << outcome << ": " << mEngine.GetCaret() << ' ' << Said(mEngine.GetSelection()) << ' '
         << mEngine.IsModified() << mEngine.IsTyping() << mEngine.HasSelectedCells();
    // Outside a table there is no cell, and the entry ends after the flags.
    if (const auto cell = mEngine.GetCell())
        text << " cell " << cell->row << ' ' << cell->column << " of " << cell->rowCount << ' ' << cell->columnCount
             << " from " << cell->left << ' ' << cell->right;
    return text.str() + '\n';
}

} // namespace client
