// What the editor's menus offer: what each command needs, and what it does.
#include "editors/engine/rte_control.h"

#include "editors/dialogs/dialogs.h"
#include "editors/engine/html_commands.h"
#include "editors/engine/placeholders.h"
#include "editors/engine/story_dialog.h"
#include "platform/dialog/dialog.h"
#include "resources/texts/editor_menus.h"

#include <algorithm>

namespace client {

// Ties the numbers of menu commands to the conditions under which they work and the functions that
// carry them out. Querying, ticking and running a command follow the same path: the number goes
// through ToEditorCommand, then the HTML commands are searched if the document is HTML, then the
// table in FindControlCommand, and what is in neither falls to CRte. The three methods must keep
// this order alike, or a menu would show the state of one command and run another. The menu
// functions at the end only ask these methods and pass the answers to the system.
struct C_BaseRteEditCtrl::S_Command
{
    // Compared with numbers that have already passed through ToEditorCommand.
    uint32_t id;
    // kPages: the command also works in a read-only document in which page breaks may be set.
    // kCaret: the command inserts something at the caret.
    enum Needs : uint8_t { kNothing = 0, kWritable = 1, kTable = 2, kPrinting = 4, kPages = 8, kCaret = 16 } needs;
    // A plain function pointer, so a lambda in the table may capture nothing and gets the editor
    // as its argument.
    void (*run)(C_BaseRteEditCtrl&);
    // A further condition beside `needs`, asked only when those are met. Null means that there is
    // none.
    bool (*isEnabled)(const C_BaseRteEditCtrl&) = nullptr;
    // Null means that the command never has a tick.
    bool (*isChecked)(const C_BaseRteEditCtrl&) = nullptr;
};

// Makes a function that fits `run` out of a dialog, as in Show<ShowFontDialog>. The dialog must
// accept the window, the engine and the country entry; one with other arguments, such as
// ShowHeaderDialog, needs a lambda of its own.
template <auto Dialog> void C_BaseRteEditCtrl::Show(C_BaseRteEditCtrl& editor)
{
    Dialog(editor.m_hWnd, editor.GetEngine(), editor.GetCountryEntry());
}

// Sets only the kind; the other members keep the defaults of S_TextObject.
template <S_TextObject::Kind Kind> void C_BaseRteEditCtrl::Insert(C_BaseRteEditCtrl& editor)
{
    S_TextObject object;
    object.kind = Kind;
    editor.GetEngine().InsertObject(object);
}

// Returns null for a number without a row, which tells the callers to look elsewhere. The table is
// static, so the pointer stays valid after the return.
const C_BaseRteEditCtrl::S_Command* C_BaseRteEditCtrl::FindControlCommand(uint32_t command)
{
    using View = C_DocumentLayout::View;
    using R = C_BaseRteEditCtrl;
    constexpr auto kNothing = S_Command::kNothing;
    constexpr auto kWritable = S_Command::kWritable;
    constexpr auto kPrinting = S_Command::kPrinting;
    // Joining two enumerators with | gives an integer, hence the casts. The values are 1 | 2 = 3
    // here, 1 | 16 = 17 for kInserts and 1 | 8 = 9 for kForPages; the page break adds kCaret to
    // the last and has 25.
    constexpr auto kInTable = static_cast<S_Command::Needs>(S_Command::kWritable | S_Command::kTable);
    constexpr auto kInserts = static_cast<S_Command::Needs>(S_Command::kWritable | S_Command::kCaret);
    constexpr auto kForPages = static_cast<S_Command::Needs>(S_Command::kWritable | S_Command::kPages);
    static constexpr auto kHasObject = [](const R& r) { return FindDrawingObject(r.GetEngine()).has_value(); };
    // A row lists the number, the needs, `run`, `isEnabled` and `isChecked`; what is left out at
    // the end is null, and a row with a tick but no condition writes nullptr between them. The row
    // for kRteRefresh adds the need for a writable document and then calls RunCommand.
    // ExecuteCommand would find the same row again there and never end.
    static constexpr S_Command kCommands[] = {
        {kEditorSaveAs, kPrinting, [](R& r) { r.SaveAs(); }},
        {kEditorBack, kNothing, [](R& r) { r.GoBack(); }, [](const R& r) { return r.CanGoBack(); }},
        {kEditorEditingView, kNothing, [](R& r) { r.Browse(false); }, [](const R& r) { return r.MayEditPage(); },
         [](const R& r) { return !r.IsBrowsing(); }},
        {kEditorBrowserView, kNothing, [](R& r) { r.Browse(true); }, [](const R& r) { return r.IsHtml(); },
         [](const R& r) { return r.IsBrowsing(); }},
        {kEditorPreview, kNothing, [](R& r) { r.ShowPreview(true); }, nullptr,
         [](const R& r) { return r.IsPreviewShown(); }},
        {kEditorPrint, kPrinting, [](R& r) { r.Print(); }},
        {kEditorPasteContents, kWritable, [](R& r) { r.PasteContents(); },
         [](const R& r) { return r.IsCommandAvailable(kRtePaste); }},
        {kEditorContents, kWritable, [](R& r) { r.RunCommand(kRteDelete); }},
        {kRtePageBreak, static_cast<S_Command::Needs>(kForPages | S_Command::kCaret),
         [](R& r) { r.InsertPageBreak(); }},
        {kEditorRemovePageBreak, kForPages, [](R& r) { r.ChangePages([&] { r.GetEngine().RemovePageBreak(); }); },
         [](const R& r) { return r.GetEngine().FindPageBreak().has_value(); }},
        {kEditorFind, kNothing, [](R& r) { r.ShowFindReplace(false); }},
        {kEditorReplace, kWritable, [](R& r) { r.ShowFindReplace(true); }},
        {kEditorNormalView, kNothing, [](R& r) { r.SetView(View::Continuous); }, nullptr,
         [](const R& r) { return !r.IsCommandChecked(kRteWebLayout) && !r.IsCommandChecked(kRtePageLayout); }},
        {kEditorMenuBar, kNothing, [](R& r) { r.ShowMenuBar(!r.IsMenuBarShown()); }, nullptr,
         [](const R& r) { return r.IsMenuBarShown(); }},
        {kEditorRuler, kNothing, [](R& r) { r.ShowRuler(!r.IsRulerShown()); }, nullptr,
         [](const R& r) { return r.IsRulerShown(); }},
        {kEditorToolbar, kNothing, [](R& r) { r.ShowToolbar(!r.IsToolbarShown()); }, nullptr,
         [](const R& r) { return r.IsToolbarShown(); }},
        {kEditorPicture, kInserts, [](R& r) { r.ChoosePicture(); }},
        {kEditorObject, kWritable, Show<ShowDrawingObjectDialog>, kHasObject},
        {kEditorTextBox, kInserts, [](R& r) { r.InsertShape(S_TextObject::TextBox); }},
        {kEditorTextBoxDown, kInserts, [](R& r) { r.InsertShape(S_TextObject::TextBox, S_TextObject::Down); }},
        {kEditorTextBoxUp, kInserts, [](R& r) { r.InsertShape(S_TextObject::TextBox, S_TextObject::Up); }},
        {kEditorLine, kInserts, [](R& r) { r.InsertShape(S_TextObject::Line); }},
        {kEditorRectangle, kInserts, [](R& r) { r.InsertShape(S_TextObject::Rectangle); }},
        {kEditorPageNumber, kInserts, Insert<S_TextObject::PageNumber>},
        {kEditorPageCount, kInserts, Insert<S_TextObject::PageCount>},
        {kEditorSectionPages, kInserts, Insert<S_TextObject::SectionPages>},
        {kEditorHeaders, kWritable, [](R& r) { ShowHeaderDialog(r.m_hWnd, r.GetEngine(), kHeader); }},
        {kEditorInsertFile, kInserts, [](R& r) { r.InsertFile(); }},
        {kEditorInsertObject, kInserts, [](R& r) { r.InsertDocumentFile(); }},
        {kEditorFileLink, kWritable, [](R& r) { r.InsertFileLink(); }},
        {kEditorParagraph, kWritable, Show<ShowParagraphDialog>},
        {kEditorTabs, kWritable, Show<ShowTabStopDialog>},
        {kEditorBullets, kWritable, Show<ShowBulletDialog>},
        {kEditorBorders, kWritable, Show<ShowBordersDialog>},
        {kEditorStyles, kWritable, Show<ShowStylesDialog>},
        {kEditorDeleteStyle, kWritable, Show<ShowDeleteStyleDialog>,
         [](const R& r) { return HasStylesToDelete(r.GetEngine()); }},
        {kEditorSpelling, kNothing, [](R& r) { r.SetSpellChecking(!r.IsSpellChecking()); }, nullptr,
         [](const R& r) { return r.IsSpellChecking(); }},
        {kEditorLanguage, kNothing, Show<ShowLanguageDialog>, [](const R& r) { return r.mbOffersLanguages; }},
        {kEditorPageSetup, kWritable, Show<ShowLayoutDialog>},
        {kEditorColumns, kWritable, Show<ShowColumnsDialog>},
        {kEditorTableProperties, kInTable, Show<ShowTablePropertiesDialog>},
        {kEditorDate, kInserts, Show<ShowDateTimeDialog>},
        {kEditorGoTo, kNothing, // the dialog stays open and keeps the focus
         [](R& r) { ShowGoToDialog(r.m_hWnd, r.GetEngine(), r.GetCountryEntry()); }},
        {kRteFont, kWritable, Show<ShowFontDialog>},
        {kRteRefresh, kWritable, [](R& r) { r.RunCommand(kRteRefresh); }},
        {kEditorInsertTable, kInserts, Show<ShowInsertTableDialog>},
        {kEditorRowBelow, kInTable, [](R& r) { r.GetEngine().InsertRow(true); }},
        {kEditorColumnRight, kInTable, [](R& r) { r.GetEngine().InsertColumn(true); }},
        {kEditorDeleteCells, kInTable, [](R& r) { r.GetEngine().DeleteCells(CellScope::Cells); }},
        {kEditorDeleteRows, kInTable, [](R& r) { r.GetEngine().DeleteCells(CellScope::Row); }},
        {kEditorDeleteColumns, kInTable, [](R& r) { r.GetEngine().DeleteCells(CellScope::Column); }},
        {kEditorDeleteTable, kInTable, [](R& r) { r.GetEngine().DeleteCells(CellScope::Table); }},
        {kEditorSelectTable, kInTable, [](R& r) { r.GetEngine().SelectCells(CellScope::Table); }},
        {kEditorSelectColumn, kInTable, [](R& r) { r.GetEngine().SelectCells(CellScope::Column); }},
        {kEditorSelectRow, kInTable, [](R& r) { r.GetEngine().SelectCells(CellScope::Row); }},
        {kEditorMergeCells, kInTable, [](R& r) { r.GetEngine().MergeCells(); },
         [](const R& r) {
             // Merging needs two different cells. With row 0, column 0 and row 0, column 1 the
             // command is enabled; if both ends are the same cell, or no cells are selected, it is
             // not.
             const auto cells = r.GetEngine().GetSelectedCells();
             return cells && (cells->first.row != cells->second.row || cells->first.column != cells->second.column);
         }},
        {kEditorSplitCell, kInTable, [](R& r) { r.GetEngine().SplitCell(2); }},
    };
    // The first row with the number wins, so a second row for it would have no effect.
    const auto found = std::ranges::find(kCommands, command, &S_Command::id);
    return found == std::end(kCommands) ? nullptr : &*found;
}

// In a read-only text the break goes before the line, so that it divides no word and replaces no selection.
void C_BaseRteEditCtrl::InsertPageBreak()
{
    C_RichTextEngine& engine = GetEngine();
    if (IsHtml()) { // pages of the web have lines, but no paper
        engine.Type(std::u16string(1, kLineBreak));
        return;
    }
    if (engine.IsReadOnly())
        engine.SetCaret(engine.GetLayout().GetLine(engine.GetCaret()).first);
    // The caret must be in its final place by now, because the break goes in there. Like the
    // removal in the table, the change runs inside ChangePages.
    ChangePages([&] { engine.InsertPageBreak(); });
}

// Answers for the menus and also guards ExecuteCommand, so a condition added here applies to both.
bool C_BaseRteEditCtrl::IsCommandEnabled(uint32_t command) const
{
    command = ToEditorCommand(command);
    const S_Command* own = FindControlCommand(command);
    // The preview leaves only the rows with kPrinting, which are saving under another name and
    // printing. Commands without a row are off as well.
    if (IsPreviewShown() && !(own && own->needs & S_Command::kPrinting))
        return false;
    // An HTML command hides a row with the same number, so that row's needs are not asked below.
    // It requires a window and a writable document, whatever its own condition says.
    if (const S_HtmlCommand* html = IsHtml() ? FindHtmlCommand(command) : nullptr)
        return m_hWnd && !GetEngine().IsReadOnly() && (!html->isEnabled || html->isEnabled(GetEngine()));
    if (!own)
        return IsCommandAvailable(command);
    // A read-only document counts as writable for rows with kPages if mbHasFreePages is set. The
    // page break, with needs of 25, then works, while the font, with 1, stays off.
    const bool isWritable = !GetEngine().IsReadOnly() || (own->needs & S_Command::kPages && mbHasFreePages);
    // Each need that is set must be met, and `isEnabled` comes last, so it can rely on a window
    // and on the needs of its row. Merging, with needs of 3, is refused outside a table before its
    // own condition is asked.
    return m_hWnd && (isWritable || !(own->needs & S_Command::kWritable)) &&
           !(own->needs & S_Command::kTable && !GetEngine().GetCell()) &&
           !(own->needs & S_Command::kPrinting && !mbPrintingAllowed) && (!own->isEnabled || own->isEnabled(*this));
}

bool C_BaseRteEditCtrl::IsCommandChecked(uint32_t command) const
{
    command = ToEditorCommand(command);
    if (const S_HtmlCommand* html = IsHtml() ? FindHtmlCommand(command) : nullptr)
        return html->isChecked && html->isChecked(GetEngine());
    // A row without `isChecked` answers false and does not ask CRte. The call to the base class
    // must name CRte, since without it this method would call itself.
    const S_Command* own = FindControlCommand(command);
    return own ? own->isChecked && own->isChecked(*this) : CRte::IsCommandChecked(command);
}

// Tests the command again whoever sends it, so that one shown in grey does nothing. The number
// passes through ToEditorCommand here and once more in IsCommandEnabled, so a translated number
// must come out of it unchanged.
void C_BaseRteEditCtrl::ExecuteCommand(uint32_t command)
{
    command = ToEditorCommand(command);
    if (!IsCommandEnabled(command))
        return;
    if (const S_HtmlCommand* html = IsHtml() ? FindHtmlCommand(command) : nullptr) {
        html->run(m_hWnd, GetEngine(), GetCountryEntry());
    } else if (const S_Command* own = FindControlCommand(command)) {
        // This has to come before `run`, which inserts at the caret. Commands without kCaret leave
        // the caret where it is.
        if (own->needs & S_Command::kCaret)
            LeavePlaceholder(GetEngine());
        own->run(*this);
    } else {
        RunCommand(command);
    }
}

// --- Menus ----------------------------------------------------------------------------------------------------------

static const UiText& CommandForObject(const S_TextObject* object)
{
    // Without an object the general wording is used. Among the shapes only the text box has its
    // own; lines and rectangles share the last one.
    if (!object)
        return texts::kObjectCommand;
    if (object->kind == S_TextObject::Picture)
        return texts::kPictureCommand;
    return object->shape == S_TextObject::TextBox ? texts::kTextBoxCommand : texts::kAutoShapeCommand;
}

void C_BaseRteEditCtrl::UpdateMenuItem(HMENU menu, int position) const
{
    // The system returns 0 for a separator and -1 for an item that opens a submenu; neither has a
    // state to set.
    const UINT command = GetMenuItemID(menu, position);
    if (command == 0 || command == static_cast<UINT>(-1))
        return;
    // The wording follows the object found. This must come before the two calls below, because
    // ModifyMenu replaces the whole item and would undo its grey state and tick.
    if (command == kEditorObject) {
        const auto place = FindDrawingObject(GetEngine());
        const S_TextObject* object = place ? GetEngine().GetObject(*place) : nullptr;
        ModifyMenu(menu, static_cast<UINT>(position), MF_BYPOSITION | MF_STRING, command,
                   CommandForObject(object).ForThread());
    }
    EnableMenuItem(menu, command, MF_BYCOMMAND | (IsCommandEnabled(command) ? MF_ENABLED : MF_GRAYED));
    CheckMenuItem(menu, command, MF_BYCOMMAND | (IsCommandChecked(command) ? MF_CHECKED : MF_UNCHECKED));
}

// Goes through the menu and its submenus to any depth. ModifyMenu replaces an item in place, so
// the positions hold during the loop.
void C_BaseRteEditCtrl::UpdateMenuPopup(HMENU menu) const
{
    for (int position = 0; position < GetMenuItemCount(menu); ++position) {
        // GetSubMenu returns null for an item that opens no submenu, which is then updated as a
        // command.
        if (const HMENU inner = GetSubMenu(menu, position))
            UpdateMenuPopup(inner);
        else
            UpdateMenuItem(menu, position);
    }
}

} // namespace client
