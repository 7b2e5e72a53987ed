/*
 * Describes the editors' menus as constant tables and builds the platform's menus from them. A row
 * is a command, a separator or a submenu that points to another table, so the last table holds the
 * whole menu bar as a tree. The context menu is cut out of the same tables by command number,
 * which makes the order of their rows matter twice. Two further lookups translate foreign command
 * numbers and find pictures for the editor's own.
 */
#include "editors/engine/rte_menus.h"

#include "editors/engine/rte.h"
#include "platform/dialog/dialog.h"
#include "platform/framework/command.h"
#include "resources/texts/editor_menus.h"

#include <algorithm>
#include <span>

namespace client {

namespace {

// Tells in which views a row appears: Both includes the view for finished documents, Editor leaves
// it out there.
enum class In : uint8_t { Both, Editor };

// A row with `entries` becomes a submenu and its command is not used. A row with neither entries
// nor a command becomes a separator, and its text is not used.
struct S_Entry
{
    uint32_t command; // 0: a separator, or a menu when there are entries
    UiText text;
    const WCHAR* key = nullptr; // the key's name in English menus
    std::span<const S_Entry> entries = {};
    // Rows are for the editor only unless they say otherwise, so a new command does not slip into
    // the view for finished documents.
    In in = In::Editor;
};

const S_Entry kFile[] = {
    {kEditorSaveAs, texts::kSaveAsCommand, {}, {}, In::Both},
    {kEditorPageSetup, texts::kPageSetup},
    {kEditorPreview, texts::kPrintPreview, {}, {}, In::Both},
    {kEditorPrint, texts::kPrintCommand, u"Ctrl+P", {}, In::Both},
};
// Used twice: as a submenu of the edit menu, and for its page break row alone in the context menu.
const S_Entry kClearMenu[] = {
    {kEditorContents, texts::kContents, u"Del"},
    {kEditorRemovePageBreak, texts::kPageBreak},
};
// The context menu takes the rows from undo to select all, so a row placed between them shows up
// there too. Separators carry a view as well: for finished documents only the second one stays,
// which leaves copy, select all, separator, find and go to, with no separator at the top.
const S_Entry kEdit[] = {
    {kRteUndo, texts::kUndo, u"Ctrl+Z"},
    {kRteRedo, texts::kRedo, u"Ctrl+Y"},
    {0},
    {kRteCut, texts::kCut, u"Ctrl+X"},
    {kRteCopy, texts::kCopy, u"Ctrl+C", {}, In::Both},
    {kRtePaste, texts::kPaste, u"Ctrl+V"},
    {kEditorPasteContents, texts::kPasteContents},
    {0, texts::kClear, {}, kClearMenu},
    {kRteSelectAll, texts::kSelectAll, u"Ctrl+A", {}, In::Both},
    {0, {}, {}, {}, In::Both},
    {kEditorFind, texts::kFindCommand, u"Ctrl+F", {}, In::Both},
    {kEditorReplace, texts::kReplaceCommand, u"Ctrl+H"},
    {kEditorGoTo, texts::kGoTo, u"Ctrl+G", {}, In::Both},
};
// The separator is marked for both views because commands remain on either side of it in each of
// them.
const S_Entry kView[] = {
    {kEditorNormalView, texts::kNormal, {}, {}, In::Both},
    {kRteWebLayout, texts::kWebLayout, {}, {}, In::Both},
    {kRtePageLayout, texts::kPrintLayout, {}, {}, In::Both},
    {0, {}, {}, {}, In::Both},
    {kEditorRuler, texts::kRuler},
    {kEditorToolbar, texts::kToolbar},
    {kEditorMenuBar, texts::kMenuBar, {}, {}, In::Both},
    {kRteShowMarks, texts::kShowParagraphMarkers, {}, {}, In::Both},
    {kRteShowGrid, texts::kShowGrid, {}, {}, In::Both},
    {kRteRefresh, texts::kRefresh},
};
const S_Entry kTextBox[] = {
    {kEditorTextBox, texts::kHorizontal},
    {kEditorTextBoxDown, texts::kVerticalTopToBottom},
    {kEditorTextBoxUp, texts::kVerticalBottomToTop},
};
const S_Entry kShapes[] = {
    {kEditorLine, texts::kLine},
    {kEditorRectangle, texts::kRectangle},
};
const S_Entry kNumberMenu[] = {
    {kEditorPageNumber, texts::kPageNumber},
    {kEditorPageCount, texts::kNumberOfPages},
    {kEditorSectionPages, texts::kPagesInSection},
};
// No row is marked for both views, as the whole menu is left out for finished documents. Whoever
// takes rows from here for such a view must not filter them.
const S_Entry kInsert[] = {
    {kRtePageBreak, texts::kPageBreak, u"Ctrl+Enter"},
    {0, texts::kPageNumbers, {}, kNumberMenu},
    {kEditorHeaders, texts::kHeaderAndFooter},
    {kEditorDate, texts::kDateAndTime},
    {0},
    {kEditorPicture, texts::kPicture},
    {0, texts::kTextBox, {}, kTextBox},
    {0, texts::kAutoShape, {}, kShapes},
    {0},
    {kEditorInsertFile, texts::kFile},
    {kEditorFileLink, texts::kFileAsLink},
    {kEditorInsertObject, texts::kObject},
};
// The first three rows, from font to bullets, also appear in the context menu, so they must stay
// together and in this order.
const S_Entry kFormat[] = {
    {kRteFont, texts::kFontCommand},
    {kEditorParagraph, texts::kParagraph},
    {kEditorBullets, texts::kBulletsAndNumbering},
    {kEditorColumns, texts::kMoreColumns},
    {kEditorBorders, texts::kBordersAndShading},
    {kEditorTabs, texts::kTabs},
    {kEditorObject, texts::kObjectCommand},
    {0},
    {kEditorStyles, texts::kEditStyles},
    {kEditorDeleteStyle, texts::kDeleteStyle},
    {0},
    {kEditorSpelling, texts::kSpellCheck, u"F7"},
    {kEditorLanguage, texts::kLanguage},
};
const S_Entry kTableInsert[] = {
    {kEditorInsertTable, texts::kTable},        {0},
    {kRteRowAbove, texts::kRowsAbove},          {kEditorRowBelow, texts::kRowsBelow},
    {kRteColumnLeft, texts::kColumnsToTheLeft}, {kEditorColumnRight, texts::kColumnsToTheRight},
};
const S_Entry kTableDelete[] = {
    {kEditorDeleteTable, texts::kTableChoice},
    {kEditorDeleteColumns, texts::kColumns},
    {kEditorDeleteRows, texts::kRows},
    {kEditorDeleteCells, texts::kCells},
};
const S_Entry kTableSelect[] = {
    {kEditorSelectTable, texts::kTableChoice},
    {kEditorSelectColumn, texts::kColumn},
    {kEditorSelectRow, texts::kRow},
};
const S_Entry kTableMenu[] = {
    {0, texts::kInsert, {}, kTableInsert},
    {0, texts::kDeleteChoice, {}, kTableDelete},
    {0, texts::kSelect, {}, kTableSelect},
    {0},
    {kEditorMergeCells, texts::kMergeCells},
    {kEditorSplitCell, texts::kSplitCell},
    {kEditorTableProperties, texts::kTableProperties},
};
// The menu bar from left to right. A submenu left out here takes its whole table with it, so
// finished documents get only the first three menus.
const S_Entry kMenus[] = {
    {0, texts::kFileChoice, {}, kFile, In::Both},
    {0, texts::kEdit, {}, kEdit, In::Both},
    {0, texts::kView, {}, kView, In::Both},
    {0, texts::kInsertChoice, {}, kInsert},
    {0, texts::kFormat, {}, kFormat},
    {0, texts::kTableChoice, {}, kTableMenu},
};

// Joins the tables to the shared template: picks a bar or a popup as the outer menu and supplies
// the filter, which the template also applies inside submenus.
HMENU BuildMenu(std::span<const S_Entry> entries, bool isResult, bool isPopup)
{
    return BuildEditorMenu(isPopup ? CreatePopupMenu() : CreateMenu(), entries,
                           [isResult](const S_Entry& entry) { return isResult && entry.in == In::Editor; });
}

// The entries from the first command to the last.
std::span<const S_Entry> Part(std::span<const S_Entry> entries, uint32_t first, uint32_t last)
{
    // Both limits are included and may be the same, which gives one row. If `first` is missing the
    // result is empty; if `last` is missing it runs to the table's end. From undo to select all in
    // kEdit makes nine rows, separator included.
    const auto from = std::ranges::find(entries, first, &S_Entry::command);
    const auto end = std::ranges::find(from, entries.end(), last, &S_Entry::command);
    return {from, end == entries.end() ? end : end + 1};
}

} // namespace

uint32_t ToEditorCommand(uint32_t command)
{
    // Several numbers may lead to one command, as with the two for find. A number must not stand
    // on the left twice, since the first match wins.
    static constexpr std::pair<uint32_t, uint32_t> kOthers[] = {
        {ID_EDIT_COPY, kRteCopy},
        {ID_EDIT_CUT, kRteCut},
        {ID_EDIT_PASTE, kRtePaste},
        {ID_EDIT_UNDO, kRteUndo},
        {ID_EDIT_REDO, kRteRedo},
        {ID_EDIT_FIND, kEditorFind},
        {634, kEditorFind},
        {ID_EDIT_REPLACE, kEditorReplace},
        {ID_FILE_PRINT, kEditorPrint},
        {kRteDelete, kEditorContents},
        {kRteSpelling, kEditorSpelling},
    };
    const auto found = std::ranges::find(kOthers, command, &std::pair<uint32_t, uint32_t>::first);
    // Unknown numbers come back unchanged, so the editor's own commands pass straight through.
    return found == std::end(kOthers) ? command : found->second;
}

int32_t GetEditorGraphic(uint32_t command)
{
    // The keys are the editor's own numbers; the usual ones have to go through ToEditorCommand
    // first.
    static constexpr std::pair<uint32_t, int32_t> kGraphics[] = {
        {kEditorPreview, 29}, {kEditorPrint, 28},     {kRteUndo, 24},          {kRteRedo, 25},
        {kRteCut, 19},        {kRteCopy, 20},         {kRtePaste, 21},         {kEditorContents, 22},
        {kEditorFind, 23},    {kRteFont, 26},         {kEditorParagraph, 27},  {kEditorBullets, 33},
        {kRteShowGrid, 30},   {kEditorSplitCell, 31}, {kEditorMergeCells, 32},
    };
    const auto found = std::ranges::find(kGraphics, command, &std::pair<uint32_t, int32_t>::first);
    return found == std::end(kGraphics) ? 0 : found->second;
}

HMENU BuildEditorMenu(bool isResult)
{
    return BuildMenu(kMenus, isResult, false);
}

// Starts with the edit commands and then adds parts depending on the arguments, each group behind
// a separator.
HMENU BuildEditorContextMenu(bool isResult, bool isInTable, bool hasFreePages)
{
    // For a finished document the filter leaves only copy and select all of these rows.
    const HMENU menu = BuildMenu(Part(kEdit, kRteUndo, kRteSelectAll), isResult, true);
    if (hasFreePages) {
        AppendMenu(menu, MF_SEPARATOR, 0, nullptr);
        // The filter is switched off here and for the next submenu, because their rows are for the
        // editor only. With `isResult` passed on, a finished document would get empty submenus.
        AppendMenu(menu, MF_POPUP | MF_STRING, BuildMenu(Part(kInsert, kRtePageBreak, kRtePageBreak), false, true),
                   texts::kInsertChoice.ForThread());
        AppendMenu(menu, MF_POPUP | MF_STRING,
                   BuildMenu(Part(kClearMenu, kEditorRemovePageBreak, kEditorRemovePageBreak), false, true),
                   texts::kClear.ForThread());
    }
    // What follows changes the text, so the menu of a finished document ends here.
    if (isResult)
        return menu;
    AppendMenu(menu, MF_SEPARATOR, 0, nullptr);
    // These rows go straight into the menu without a submenu. They have no key names, so the plain
    // text is enough as caption.
    for (const S_Entry& entry : Part(kFormat, kRteFont, kEditorBullets))
        AppendMenu(menu, MF_STRING, entry.command, entry.text.ForThread());
    if (isInTable) {
        AppendMenu(menu, MF_SEPARATOR, 0, nullptr);
        // `isResult` is false at this point, so the whole table menu is added.
        AppendMenu(menu, MF_POPUP | MF_STRING, BuildMenu(kTableMenu, isResult, true), texts::kTableChoice.ForThread());
    }
    return menu;
}

} // namespace client
