/*
 * Holds the commands of the page editor and its menu. A command is found by its number in
 * kCommands; its action changes the engine's text, while optional tests read the engine to tell
 * whether a look is already set or whether the command has anything to work on. The menu is built
 * from nested tables of entries that refer to the same numbers, along with others that kCommands
 * doesn't contain. State lives in the engine alone, so the actions work on whatever selection it
 * has at the time.
 */
#include "editors/engine/html_commands.h"

#include "editors/dialogs/html_dialogs.h"
#include "editors/engine/rte.h"
#include "editors/engine/rte_menus.h"
#include "resources/texts/editor_menus.h"

#include "platform/dialog/choices.h"
#include "platform/dialog/dialog.h"
#include "rich_text/html_reader.h"

#include <algorithm>
#include <span>

namespace client {

namespace {

using Engine = C_RichTextEngine;

// --- Looks ----------------------------------------------------------------------------------------------------------

template <uint32_t style> void Toggle(HWND, Engine& engine, DialogCountry)
{
    // The state is read once and then applied to the whole selection, so a mixed selection ends up
    // uniform, all set or all cleared, instead of each part being flipped for itself.
    const bool isSet = engine.GetCharacterFormat().style & style;
    engine.ChangeCharacterFormat(
        [isSet](S_CharacterFormat& format) { format.style = isSet ? format.style & ~style : format.style | style; });
}
template <uint32_t style> bool Has(const Engine& engine)
{
    return engine.GetCharacterFormat().style & style;
}

constexpr char16_t kTypewriter[] = u"Courier New"; // the font for "code", "kbd", "samp" and "tt" in pages

void UseTypewriter(HWND, Engine& engine, DialogCountry)
{
    engine.ChangeCharacterFormat([](S_CharacterFormat& format) { format.face = kTypewriter; });
}

void UsePlainText(HWND, Engine& engine, DialogCountry)
{
    const S_CharacterFormat usual = *engine.GetDocument().defaultFormat;
    engine.ChangeCharacterFormat([&usual](S_CharacterFormat& format) {
        S_CharacterFormat plain = usual;
        // Field and object aren't looks: they tie the characters to content such as an embedded
        // document, which would be lost if the whole format were replaced.
        plain.field = format.field;
        plain.object = format.object;
        format = plain;
    });
}

void ChooseTextColour(HWND owner, Engine& engine, DialogCountry)
{
    const COLORREF now = engine.GetCharacterFormat().colour;
    // The automatic colour is a marker and no colour that the dialog could show, so the dialog
    // starts with black.
    ColorQuestion question{owner, now == kAutomaticColour ? 0 : now};
    if (ChooseColor(question))
        engine.ChangeCharacterFormat([&question](S_CharacterFormat& format) { format.colour = question.colour; });
}

template <TextAlignment alignment> void Align(HWND, Engine& engine, DialogCountry)
{
    engine.ChangeParagraphFormat([](S_ParagraphFormat& format) { format.alignment = alignment; });
}
template <TextAlignment alignment> bool IsAligned(const Engine& engine)
{
    return engine.GetParagraphFormat().alignment == alignment;
}

// --- Paragraphs -----------------------------------------------------------------------------------------------------

constexpr int16_t kNoHeading = 9;

// Makes a heading. Level 0 is the largest; kNoHeading makes an ordinary paragraph.
template <int16_t level> void MakeHeading(HWND, Engine& engine, DialogCountry)
{
    // Level 5 is the last, so level 6 from the menu becomes 5 as well. The same cap goes into the
    // size and the outline level, which keeps the two in step.
    static constexpr int16_t kSmallest = 5;
    constexpr int32_t kGap = 120;
    constexpr bool isHeading = level < kNoHeading;
    const int32_t usual = engine.GetDocument().defaultFormat->size;
    const int32_t size = isHeading ? GetHeadingSize(usual, std::min(level, kSmallest)) : usual;
    const C_EditStep step(engine.GetEditor(), engine.GetCaret());
    engine.ChangeParagraphFormat([size](S_ParagraphFormat& format) {
        format.outlineLevel = isHeading ? std::min(level, kSmallest) : kNoHeading;
        // The gap grows with the heading: a size of 360 gives 240 before and after. Ordinary
        // paragraphs get a fixed 120.
        format.before = format.after = isHeading ? size * 2 / 3 : kGap;
        format.keepWithNext = isHeading;
    });
    const S_TextRange selection = engine.GetSelection();
    // Extends the selection to whole paragraphs, so that a caret or a few selected letters still
    // change the type of the entire heading.
    const S_TextRange range{engine.GetParagraphRange(selection.begin).begin,
                            engine.GetParagraphRange(selection.end).end};
    engine.ChangeCharacterFormat(range, [size](S_CharacterFormat& format) {
        format.size = size;
        // Going back to an ordinary paragraph clears bold everywhere in it, even on words that
        // were bold before they became a heading.
        format.style = isHeading ? format.style | kBold : format.style & ~uint32_t{kBold};
    });
}
template <int16_t level> bool IsHeading(const Engine& engine)
{
    return engine.GetParagraphFormat().outlineLevel == level;
}

void Indent(HWND, Engine& engine, DialogCountry)
{
    constexpr int32_t kIndent = 600; // in twips
    // Works as a switch: a left margin of 0 becomes 600, and 600 becomes 0 again. The right margin
    // moves along but stops at 0.
    const int32_t by = engine.GetParagraphFormat().left >= kIndent ? -kIndent : kIndent;
    engine.ChangeParagraphFormat([by](S_ParagraphFormat& format) {
        format.left += by;
        format.right = std::max(format.right + by, 0);
    });
}

template <int32_t kind> void MakeList(HWND, Engine& engine, DialogCountry)
{
    const S_ListLevel* now = engine.GetList();
    S_ListLevel level;
    level.numberKind = kind;
    // The character 0 stands where the number goes, with a full stop behind it. The string is
    // built from single characters because a plain literal would end at that 0.
    level.text = kind == S_ListLevel().numberKind ? std::u16string(u"\u2022") : std::u16string{u'\0', u'.'};
    // Choosing the kind that is already there takes the list away; choosing the other kind
    // replaces it.
    engine.SetList(now && now->numberKind == kind ? std::nullopt : std::optional(level));
}
template <int32_t kind> bool IsList(const Engine& engine)
{
    return engine.GetList() && engine.GetList()->numberKind == kind;
}
template <int16_t level> void SetListLevel(HWND, Engine& engine, DialogCountry)
{
    // The engine takes a difference: from level 1 to level 3 it is 2, and the level that is
    // already set gives 0. Outside a list nothing happens.
    if (engine.GetList())
        engine.ChangeListLevel(level - engine.GetParagraphFormat().listLevel);
}

void InsertRule(HWND, Engine& engine, DialogCountry)
{
    // The rule goes behind the selection, which stays in the text. MayChange is asked before
    // anything is touched, so a refusal leaves caret and text alone.
    const TextPlace caret = engine.GetSelection().end;
    if (!engine.MayChange({caret, caret}))
        return;
    const C_EditStep step(engine.GetEditor(), engine.GetCaret());
    engine.SetCaret(caret);
    if (engine.GetParagraphRange(caret).begin != caret) // the text behind the caret goes below the line
        engine.TypeParagraph();
    C_TextDocument page;
    page.defaultFormat = engine.GetDocument().defaultFormat;
    // Reading a tiny page gives the rule the same paragraph format as any rule that ReadHtml finds
    // in a page.
    ReadHtml("<hr>", page);
    // Looked up only now, because TypeParagraph may have moved the caret to a new paragraph. The
    // rule is inserted before that one, replacing 0 paragraphs, and takes over its depth.
    const size_t below = engine.GetDocument().FindParagraph(engine.GetCaret());
    auto rule = std::make_shared<S_Paragraph>(page.GetParagraph(0));
    rule->origin = {};
    rule->depth = engine.GetDocument().GetParagraph(below).depth;
    engine.GetEditor().Replace(below, 0, {std::move(rule)});
    engine.SetCaret(engine.GetDocument().GetStart(below + 1));
}

// --- Tables ---------------------------------------------------------------------------------------------------------

bool IsInTable(const Engine& engine)
{
    return engine.GetCell().has_value();
}

template <bool behind> void InsertColumn(HWND, Engine& engine, DialogCountry)
{
    engine.InsertColumn(behind);
}
template <bool behind> void InsertRow(HWND, Engine& engine, DialogCountry)
{
    engine.InsertRow(behind);
}
template <CellScope scope> void Delete(HWND, Engine& engine, DialogCountry)
{
    engine.DeleteCells(scope);
}

void ChooseBorderColour(HWND owner, Engine& engine, DialogCountry)
{
    // The dialog starts with black whatever the borders show. The chosen colour goes to all four
    // sides of the cells in the whole table, not just the selected ones.
    ColorQuestion question{owner, 0};
    if (!ChooseColor(question))
        return;
    engine.ChangeCells(CellScope::Table, [&question](S_CellFormat& cell, int32_t, int32_t) {
        for (S_Border* border : {&cell.borders.left, &cell.borders.top, &cell.borders.right, &cell.borders.bottom})
            border->colour = question.colour;
    });
}

// --- Commands -------------------------------------------------------------------------------------------------------

enum : uint32_t {
    // Headings take the seven numbers from 12112 to 12118 and list levels those from 12138 to
    // 12144, so new commands must stay out of both ranges. FindHtmlCommand stops at the first
    // match, so a number used twice would hide the later row.
    kFirstHeading = 12112,
    kQuote = 12119,
    kPreformatted = 12121,
    kTypewriterText = 12122,
    kAddress = 12123,
    kParagraphDialog = 12124,
    kAlignLeft = 12125,
    kAlignRight = 12126,
    kAlignCentre = 12127,
    kJustify = 12128,
    kBoldText = 12129,
    kItalicText = 12130,
    kUnderlinedText = 12131,
    kSuper = 12132,
    kSub = 12133,
    kStrike = 12134,
    kPlainText = 12135,
    kNumbered = 12136,
    kBulleted = 12137,
    kFirstListLevel = 12138,
    kExample = 12148,
    kKeyboard = 12149,
    kSample = 12150,
    kVariable = 12151,
    kNormalType = 12152,
    kRule = 12153,
    kRuleLook = 12154,
    kPicture = 12155,
    kLink = 12156,
    kInsertTable = 12166,
    kRowAbove = 12167,
    kRowBelow = 12168,
    kDeleteRow = 12169,
    kColumnLeft = 12170,
    kColumnRight = 12171,
    kDeleteColumn = 12172,
    kTextColour = 12174,
    kFontSize = 12175,
    kEditLink = 12176,
    kInsertName = 12301,
    kBordersDialog = 701,
    kBorderColour = 786,
};
// MakeList writes the bullet only for the default kind of S_ListLevel, so kBulletList has to equal
// that default; otherwise the bulleted list would get the text of a numbered one.
constexpr int32_t kBulletList = 23, kNumberList = 0;

// A row has a number, an action, an optional test whether the look is set, and an optional test
// whether the command applies. Several numbers share an action, such as the five that set the
// typewriter font; these have no test of state, as the text keeps only the font and not which
// command set it.
constexpr S_HtmlCommand kCommands[] = {
    {kFirstHeading, MakeHeading<0>, IsHeading<0>},
    {kFirstHeading + 1, MakeHeading<1>, IsHeading<1>},
    {kFirstHeading + 2, MakeHeading<2>, IsHeading<2>},
    {kFirstHeading + 3, MakeHeading<3>, IsHeading<3>},
    {kFirstHeading + 4, MakeHeading<4>, IsHeading<4>},
    {kFirstHeading + 5, MakeHeading<5>, IsHeading<5>},
    {kFirstHeading + 6, MakeHeading<6>}, // pages have six levels
    {kQuote, Indent},
    {kPreformatted, UseTypewriter},
    {kTypewriterText, UseTypewriter},
    {kAddress, Toggle<kItalic>},
    {kParagraphDialog, MakeHeading<kNoHeading>, IsHeading<kNoHeading>},
    {kAlignLeft, Align<TextAlignment::Left>, IsAligned<TextAlignment::Left>},
    {kAlignRight, Align<TextAlignment::Right>, IsAligned<TextAlignment::Right>},
    {kAlignCentre, Align<TextAlignment::Centre>, IsAligned<TextAlignment::Centre>},
    {kJustify, Align<TextAlignment::Justified>, IsAligned<TextAlignment::Justified>},
    {kBoldText, Toggle<kBold>, Has<kBold>},
    {kItalicText, Toggle<kItalic>, Has<kItalic>},
    {kUnderlinedText, Toggle<kUnderlined>, Has<kUnderlined>},
    {kSuper, Toggle<kSuperscript>, Has<kSuperscript>},
    {kSub, Toggle<kSubscript>, Has<kSubscript>},
    {kStrike, Toggle<kStruckOut>, Has<kStruckOut>},
    {kPlainText, UsePlainText},
    {kNumbered, MakeList<kNumberList>, IsList<kNumberList>},
    {kBulleted, MakeList<kBulletList>, IsList<kBulletList>},
    {kFirstListLevel, SetListLevel<0>},
    {kFirstListLevel + 1, SetListLevel<1>},
    {kFirstListLevel + 2, SetListLevel<2>},
    {kFirstListLevel + 3, SetListLevel<3>},
    {kFirstListLevel + 4, SetListLevel<4>},
    {kFirstListLevel + 5, SetListLevel<5>},
    {kFirstListLevel + 6, SetListLevel<6>},
    {kExample, UseTypewriter},
    {kKeyboard, UseTypewriter},
    {kSample, UseTypewriter},
    {kVariable, Toggle<kItalic>},
    {kNormalType, UsePlainText},
    {kRule, InsertRule},
    {kRuleLook, ShowHtmlRuleDialog, nullptr, IsHtmlRule},
    {kPicture, ShowHtmlPictureDialog},
    {kLink, ShowHtmlLinkDialog},
    {kInsertTable, ShowInsertPageTableDialog},
    {kRowAbove, InsertRow<false>, nullptr, IsInTable},
    {kRowBelow, InsertRow<true>, nullptr, IsInTable},
    {kDeleteRow, Delete<CellScope::Row>, nullptr, IsInTable},
    {kColumnLeft, InsertColumn<false>, nullptr, IsInTable},
    {kColumnRight, InsertColumn<true>, nullptr, IsInTable},
    {kDeleteColumn, Delete<CellScope::Column>, nullptr, IsInTable},
    {kTextColour, ChooseTextColour},
    {kFontSize, ShowHtmlFontSizeDialog},
    {kEditLink, ShowHtmlLinkEditDialog, nullptr, IsHtmlLink},
    {kInsertName, ShowHtmlNameDialog},
    {kBordersDialog, ShowTableBorderDialog, nullptr, IsInTable},
    {kBorderColour, ChooseBorderColour, nullptr, IsInTable},
};

// --- Menus ----------------------------------------------------------------------------------------------------------

struct S_HtmlEntry
{
    uint32_t command; // 0: a separator, or a menu when there are entries
    UiText text;
    const WCHAR* key = nullptr; // the key's name in English menus
    std::span<const S_HtmlEntry> entries = {};
    // Unmarked entries are left out of the menu of a result. A marked entry also needs marked
    // menus above it, or it goes with them.
    bool isInResults = false;
};

const S_HtmlEntry kHtmlFile[] = {
    {kEditorSaveAs, texts::kSaveAsCommand, {}, {}, true},
    {kEditorPrint, texts::kPrintCommand, u"Ctrl+P", {}, true},
};
const S_HtmlEntry kHtmlEdit[] = {
    {kRteUndo, texts::kUndo, u"Ctrl+Z"},
    {kRteCut, texts::kCut, u"Ctrl+X"},
    {kRteCopy, texts::kCopy, u"Ctrl+C", {}, true},
    {kRtePaste, texts::kPaste, u"Ctrl+V"},
    {kRteSelectAll, texts::kSelectAll, u"Ctrl+A", {}, true},
    {kEditorFind, texts::kFindCommand, u"Ctrl+F", {}, true},
    {kEditorReplace, texts::kReplaceCommand, u"Ctrl+H"},
};
// The separator is unmarked too, so in results just the entries for the menu bar and the paragraph
// marks remain.
const S_HtmlEntry kHtmlView[] = {
    {kEditorEditingView, texts::kEditor},
    {kEditorBrowserView, texts::kBrowser},
    {0},
    {kEditorToolbar, texts::kToolbar},
    {kEditorRuler, texts::kRuler},
    {kEditorMenuBar, texts::kHtmlMenuBar, {}, {}, true},
    {kRteShowMarks, texts::kShowParagraphMarkers, {}, {}, true},
    {kRteRefresh, texts::kRefresh},
};
const S_HtmlEntry kHtmlInsert[] = {
    {kLink, texts::kLink},
    {kInsertName, texts::kName},
    {kPicture, texts::kImage},
    {kRule, texts::kHorizontalSeparator},
};
const S_HtmlEntry kHtmlFont[] = {
    {kPlainText, texts::kNormal},
    {kBoldText, texts::kBold},
    {kUnderlinedText, texts::kUnderline},
    {kItalicText, texts::kItalic},
    {kSuper, texts::kSuperscribe},
    {kSub, texts::kSubscribe},
    {kStrike, texts::kStrike},
    {0},
    {kNormalType, texts::kNormalType},
    {kExample, texts::kExample},
    {kKeyboard, texts::kKeyboard},
    {kSample, texts::kSample},
    {kVariable, texts::kVariable},
    {kTypewriterText, texts::kTypewriter},
    {0},
    {kFontSize, texts::kSize},
    {kTextColour, texts::kColor},
};
const S_HtmlEntry kHtmlAlignment[] = {
    {kAlignLeft, texts::kLeft},
    {kAlignRight, texts::kRight},
    {kAlignCentre, texts::kCenter},
    {kJustify, texts::kJustify},
};
const S_HtmlEntry kHtmlHeader[] = {
    {kFirstHeading, texts::kHeader1},     {kFirstHeading + 1, texts::kHeader2}, {kFirstHeading + 2, texts::kHeader3},
    {kFirstHeading + 3, texts::kHeader4}, {kFirstHeading + 4, texts::kHeader5}, {kFirstHeading + 5, texts::kHeader6},
    {kFirstHeading + 6, texts::kHeader7},
};
const S_HtmlEntry kHtmlList[] = {
    {kBulleted, texts::kEnumerations},     {kNumbered, texts::kNumeric},          {0},
    {kFirstListLevel, texts::kLevel1},     {kFirstListLevel + 1, texts::kLevel2}, {kFirstListLevel + 2, texts::kLevel3},
    {kFirstListLevel + 3, texts::kLevel4}, {kFirstListLevel + 4, texts::kLevel5}, {kFirstListLevel + 5, texts::kLevel6},
    {kFirstListLevel + 6, texts::kLevel7},
};
const S_HtmlEntry kOther[] = {
    {kQuote, texts::kBlockQuote},
    {kAddress, texts::kAddress},
    {kPreformatted, texts::kPreformat},
};
// In spite of its name, kParagraphDialog opens no dialog: it runs MakeHeading<kNoHeading> and
// turns headings back into ordinary paragraphs.
const S_HtmlEntry kParagraphs[] = {
    {kParagraphDialog, texts::kNormal},   {0, texts::kAlignment, {}, kHtmlAlignment},
    {0, texts::kHeader, {}, kHtmlHeader}, {0, texts::kList, {}, kHtmlList},
    {0, texts::kOther, {}, kOther},
};
// The link entry here edits an existing link and depends on IsHtmlLink, whereas the one in
// kHtmlInsert has the same text but no such test.
const S_HtmlEntry kHtmlFormat[] = {
    {0, texts::kFontTitle, {}, kHtmlFont},
    {0, texts::kParagraphTitle, {}, kParagraphs},
    {kRuleLook, texts::kHorizontalRule},
    {kEditLink, texts::kLink},
};
const S_HtmlEntry kHtmlTableInsert[] = {
    {kInsertTable, texts::kTable},  {kColumnLeft, texts::kInsertColumn}, {kColumnRight, texts::kAppendColumn},
    {kRowAbove, texts::kInsertRow}, {kRowBelow, texts::kAppendRow},
};
const S_HtmlEntry kHtmlTableDelete[] = {
    {kDeleteColumn, texts::kColumn},
    {kDeleteRow, texts::kRow},
};
const S_HtmlEntry kTableLooks[] = {
    {kBordersDialog, texts::kBorder},
    {kBorderColour, texts::kBorderColor},
};
const S_HtmlEntry kTables[] = {
    {0, texts::kInsert, {}, kHtmlTableInsert},
    {0, texts::kDeleteChoice, {}, kHtmlTableDelete},
    {0, texts::kTablePropertiesTitle, {}, kTableLooks},
};
// Three of the six menus are marked, so a result gets file, edit and view, each cut down by the
// marks of its own entries.
const S_HtmlEntry kHtmlMenus[] = {
    {0, texts::kFileChoice, {}, kHtmlFile, true}, {0, texts::kEdit, {}, kHtmlEdit, true},
    {0, texts::kView, {}, kHtmlView, true},       {0, texts::kInsertChoice, {}, kHtmlInsert},
    {0, texts::kFormat, {}, kHtmlFormat},         {0, texts::kTableChoice, {}, kTables},
};

HMENU BuildEntries(std::span<const S_HtmlEntry> entries, bool isResult, bool isTop)
{
    // The function answers true for entries that are to be left out, which happens only in
    // results.
    return BuildEditorMenu(isTop ? CreateMenu() : CreatePopupMenu(), entries,
                           [isResult](const S_HtmlEntry& entry) { return isResult && !entry.isInResults; });
}

} // namespace

const S_HtmlCommand* FindHtmlCommand(uint32_t id)
{
    // The menus also contain kRte and kEditor numbers, which have no row here; for these the
    // result is nullptr, and the caller must handle them elsewhere.
    const auto found = std::ranges::find(kCommands, id, &S_HtmlCommand::id);
    return found == std::end(kCommands) ? nullptr : &*found;
}

HMENU BuildHtmlMenu(bool isResult)
{
    return BuildEntries(kHtmlMenus, isResult, true);
}

} // namespace client
