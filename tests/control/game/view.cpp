/*
 * Walks the elements of a main form once, stores what the user has changed in their appearance
 * under the element ids, and later applies it to the elements with the same ids in another
 * controller's form. Each kind of content has a small record whose constructor reads a control and
 * whose GiveTo writes to a fresh one. Ids that the new form lacks, or that belong to another type
 * there, are skipped. The order of writing matters: tabs and splitters come first because they
 * change the space for everything else, then contents such as tables and texts, and scroll
 * positions last, as earlier steps could move them.
 */
#include "tests/control/game/view.h"

#include "tests/control/game/board.h"

#include "editors/engine/rte_control.h"
#include "forms/containers/splitter.h"
#include "forms/containers/tab_control.h"
#include "forms/containers/tab_page.h"
#include "forms/shortcuts.h"
#include "gui/calendar.h"
#include "syntax/spell_editor.h"
#include "table/tree_stamp.h"
#include "table_elements/table.h"
#include "views/pgv/viewer.h"

#include "platform/system/code_pages.h"
#include "platform/testing/screen.h"

#include <sstream>

namespace game {

// Null means that the rows have no tree, either because the grid is no table element or because it
// has no tree stamp. S_Table then keeps the order of rows instead of open nodes.
static C_Gui_TabStampTree* FindTree(const C_Gui_Table& table)
{
    const auto* const element = dynamic_cast<const C_Feme_Tabelle*>(&table);
    return element ? element->GetTreeStamp() : nullptr;
}

View::S_Table::S_Table(const C_Gui_Table& table)
    : widths(table.GetHeader().GetLayoutString())
    , sortEntry(table.GetHeader().sortEntry)
    , previousSortEntry(table.GetHeader().previousSortEntry)
    , order(table.GetSortOrder())
    , selected(table.GetSelection().GetRows())
    , cell(table.GetSelection().GetPlace())
    , firstColumn(table.GetHeader().GetFirstVisibleEntry())
    , columnOffset(table.GetHeader().GetScrollOffset())
    , topRow(table.GetScroll().GetTopRow())
    , topRowOffset(table.GetScroll().GetTopRowOffset())
{
    if (const C_Gui_TabStampTree* tree = FindTree(table))
        for (int32_t i = 0; i < table.GetRowCount(); ++i)
            openNodes.push_back(tree->IsExpanded(i));
    for (int32_t i = 0; i < table.GetColumnCount(); ++i) {
        const C_Gui_TabHeaderInfo& entry = *table.GetHeader().GetEntry(i);
        // A filter is an editable second line of the header. The size is checked first because
        // headers may have just the caption.
        const bool hasFilter = entry.lines.size() > 1 && entry.lines[1].isEditable;
        columns.push_back({table.GetColumn(i)->GetTag(), entry.requestedWidth, entry.sortMarker,
                           hasFilter ? entry.lines[1].caption : C_StringU()});
    }
}

void View::S_Table::GiveTo(C_Gui_Table& table) const
{
    // Columns are matched by their tags, as their indexes change when the user moves them. The
    // search starts at 1, so the first column is never in the list. Recorded columns that the new
    // table lacks are left out.
    std::vector<C_Gui_TabColumn*> inOrder;
    for (const S_Column& column : columns)
        for (int32_t i = 1; i < table.GetColumnCount(); ++i)
            if (table.GetColumn(i)->GetTag() == column.tag)
                inOrder.push_back(table.GetColumn(i));
    table.ReorderColumns(inOrder);
    C_Gui_TabHeader& header = table.GetHeader();
    bool isSized = false; // true when the user has dragged a column border
    // After the reordering, the same index means the same column in both tables, so this loop must
    // not come before it. The smaller count protects both sides if the tables differ.
    for (int32_t i = 0; i < std::min<int32_t>(std::ssize(columns), table.GetColumnCount()); ++i) {
        C_Gui_TabHeaderInfo& entry = *header.GetEntry(i);
        entry.sortMarker = columns[static_cast<size_t>(i)].sortMarker;
        // Only a recorded filter touches the second line; at() throws if the new header has none.
        if (const C_StringU& filter = columns[static_cast<size_t>(i)].filter; !filter.IsEmpty())
            entry.lines.at(1).caption = filter;
        isSized |= entry.requestedWidth != columns[static_cast<size_t>(i)].width;
    }
    // The widths are one string for the whole header, so a single differing column is enough to
    // set them all.
    if (isSized)
        header.SetLayoutString(widths);
    header.sortEntry = sortEntry;
    header.previousSortEntry = previousSortEntry;
    if (C_Gui_TabStampTree* const tree = FindTree(table)) {
        // The nodes must be in their recorded order before openNodes is applied, since it refers
        // to them by index. The second rebuild below makes the changed flags take effect.
        tree->RebuildTree(); // sorts the nodes by the column that the header marks
        for (int32_t i = 0; i < std::min<int32_t>(std::ssize(openNodes), table.GetRowCount()); ++i)
            if (C_Gui_TabStampTree::Node* const node = tree->GetNode(i))
                node->isExpanded = openNodes[static_cast<size_t>(i)];
        tree->RebuildTree();
    } else if (std::ssize(order.rowOfDisplay) == table.GetRowCount()) {
        // The recorded order counts from the unsorted rows, so any present order is undone first.
        // With another number of rows the list would not fit, and the order is left alone.
        table.RestoreOrder();
        table.ReorderRows(order.rowOfDisplay);
        table.SetSortOrder(order);
    }
    table.GetSelection().Clear();
    // The table may be locked by now, but must accept the cell.
    const bool isInteractive = std::exchange(table.options.isInteractive, true);
    // Does not scroll or select, because the selected rows and the scroll position are set
    // separately below.
    table.GetSelection().SetCurrent(cell.column, cell.row, {.makeVisible = false, .select = false});
    table.options.isInteractive = isInteractive;
    for (const int32_t place : selected)
        table.GetSelection().Select(place);
    // The scroll range depends on the sizes of rows and columns, so the layout is brought up to
    // date before the positions are set, and once more after them.
    table.UpdateLayout(true);
    header.SetScrollState(firstColumn, columnOffset);
    table.GetScroll().SetTopRow(topRow, true, topRowOffset);
    table.UpdateLayout(true);
}

static constexpr unsigned kSetXOffset = 2397, kGetXOffset = 2398; // messages of the editing component

View::S_Script::S_Script(const C_SpellEditor& editor)
    : anchor(editor.Call(SCI_GETANCHOR))
    , caret(editor.Call(SCI_GETCURRENTPOS))
    , firstLine(editor.Call(SCI_GETFIRSTVISIBLELINE))
    , across(editor.Call(kGetXOffset))
    , seenWidth(editor.Call(SCI_GETSCROLLWIDTH))
    , isSpellChecking(editor.IsSpellChecking())
{
    for (intptr_t line = 0; line < editor.Call(SCI_GETLINECOUNT); ++line)
        marks.push_back(editor.Call(SCI_MARKERGET, static_cast<uintptr_t>(line)));
}

void View::S_Script::GiveTo(C_SpellEditor& editor) const
{
    // Selecting scrolls the caret into view, so the first line and the horizontal offset must be
    // set afterwards.
    editor.Call(SCI_SETSEL, static_cast<uintptr_t>(anchor), caret);
    editor.Call(SCI_SETSCROLLWIDTH, static_cast<uintptr_t>(seenWidth));
    editor.Call(SCI_SETFIRSTVISIBLELINE, static_cast<uintptr_t>(firstLine));
    editor.Call(kSetXOffset, static_cast<uintptr_t>(across));
    // Each entry is a bit mask of the markers on a line. For 5, binary 101, markers 0 and 2 are
    // added, and the loop ends at 3, where no bits are left. Markers that the new editor already
    // has are not removed.
    for (size_t line = 0; line < marks.size(); ++line)
        for (int mark = 0; marks[line] >> mark; ++mark)
            if (marks[line] >> mark & 1)
                editor.Call(SCI_MARKERADD, line, mark);
    if (editor.IsSpellChecking() != isSpellChecking) // the dictionary may be missing
        editor.SetSpellChecking(isSpellChecking, false);
}

// The text of a letter has a window of its own beside the toolbar and the ruler.
static C_BaseRteEditCtrl* FindLetter(const C_Client__Element& element)
{
    // Looks only at direct children. FromHandlePermanent gives null for windows without a lasting
    // MFC object, and the cast passes that on, so foreign windows are simply skipped.
    for (HWND part = platform::GetWindow(element.GetHwnd(), platform::GW_CHILD); part;
         part = platform::GetWindow(part, platform::GW_HWNDNEXT))
        if (auto* const letter = dynamic_cast<C_BaseRteEditCtrl*>(CWnd::FromHandlePermanent(part)))
            return letter;
    return nullptr;
}

// looks in S_Letter has one entry for each of these in the same order, so the two are matched by
// index.
constexpr uint32_t kLooks[] = {kEditorNormalView, kRteWebLayout, kRtePageLayout, kEditorRuler,    kEditorToolbar,
                               kEditorMenuBar,    kRteShowMarks, kRteShowGrid,   kEditorSpelling, kEditorPreview};

// The place of the first character moves as the text scrolls, so begin stands for the scroll
// position in both directions. The end of a line or cell is not part of the selection's range, but
// shows in the last selected part, which then reaches further.
View::S_Letter::S_Letter(C_BaseRteEditCtrl& editor)
    : selection(editor.GetEngine().GetSelection())
    , nextFormat(editor.GetEngine().GetCharacterFormat())
    , hasEndSelected(editor.GetEngine().GetSelectedParts().back().end > selection.end)
    , begin(editor.GetPlaceRect(0))
{
    for (const uint32_t look : kLooks)
        looks.push_back(editor.IsCommandChecked(look));
}

void View::S_Letter::GiveTo(C_BaseRteEditCtrl& editor) const
{
    // The commands switch a state over, so one is executed only where the state differs. This
    // comes first, because bars and views move the text and would spoil the scrolling below.
    for (size_t i = 0; i < looks.size(); ++i)
        if (editor.IsCommandChecked(kLooks[i]) != looks[i])
            editor.ExecuteCommand(kLooks[i]);
    C_RichTextEngine& engine = editor.GetEngine();
    engine.Select(selection.begin, selection.end);
    // The range alone cannot include the end mark. Inside a table cell the selection is widened to
    // cells, elsewhere to the whole text.
    if (hasEndSelected)
        engine.GetCell() ? engine.SelectCells(CellScope::Cells) : engine.SelectAll();
    const C_TextDocument& document = engine.GetDocument();
    const bool isInText = !document.GetParagraph(document.FindParagraph(engine.GetCaret())).text.empty();
    if (isInText && !engine.HasSelection()) // an empty line stores its own format
        engine.ChangeCharacterFormat([this](S_CharacterFormat& format) { format = nextFormat; });
    // Scrolls by the difference between the two places. If the text began at -120 in the old
    // window and begins at 0 now, it scrolls down by 120.
    const RECT now = editor.GetPlaceRect(0);
    editor.ScrollBy(now.left - begin.left, now.top - begin.top);
}

View::S_Graph::S_Graph(const C_Feme_PGV& graph)
{
    // Goes through the list backwards to get the order from back to front. With 7 in front of 3
    // and the focus on 7, the result is "3*7P*".
    const auto& marked = graph.GetView().GetMarkedNodes(); // the node in front comes first
    for (auto node = marked.rbegin(); node != marked.rend(); ++node)
        selected += std::to_string((*node)->GetId()) + ((*node)->GetId() == graph.GetFocusNode() ? "P*" : "*");
}

void View::S_Graph::GiveTo(C_Feme_PGV& graph) const
{
    // Selects the nodes through the same shortcut action that plays recorded steps, so the text
    // must keep its syntax.
    S_ShortcutEntry entry{.action = ShortcutAction::ChooseInGraph};
    entry.parameters.Add(C_StringU(platform::WideFromUtf8(selected)));
    ExecuteShortcutAction(graph, entry);
}

// An element without a scroll state counts as not scrolled. The "0;0" makes GiveTo set the new one
// back to the start, too.
static C_StringA ScrollStateOf(const C_Client__Element& element)
{
    const C_StringA state = element.GetScrollStateString();
    return state.IsEmpty() ? "0;0" : state;
}

View::View(C_DeskFrontController& controller)
{
    // The root is added here because Note looks only at the children of a container. The main form
    // must exist, as the pointer is not checked.
    C_Client__PanelBase& root = *controller.FindForm(Board::kMainForm)->GetRootPanel();
    mScrolled.emplace_back(root.GetId(), ScrollStateOf(root));
    Note(root);
}

void View::Note(const C_Client__PanelBase& container)
{
    for (C_Client__Element* child : container.GetChildren()) {
        // Panels are always recorded, other elements only if they have a scroll state. The entry
        // is made before the recursion below, which puts outer elements before inner ones.
        if (child->AsPanel() || !child->GetScrollStateString().IsEmpty())
            mScrolled.emplace_back(child->GetId(), ScrollStateOf(*child));
        if (const auto* script = dynamic_cast<const C_SpellEditor*>(child))
            mScripts.emplace(child->GetId(), *script);
        if (C_BaseRteEditCtrl* const letter = FindLetter(*child))
            mLetters.emplace(child->GetId(), *letter);
        if (const auto* const graph = dynamic_cast<const C_Feme_PGV*>(child))
            mGraphs.emplace(child->GetId(), *graph);
        if (const auto* splitter = dynamic_cast<const C_Feme_Splitter*>(child)) {
            // The length of the first pane is measured along the axis: its width if the splitter
            // is horizontal, otherwise its height.
            const S_Rect4& first = splitter->GetChildren()[0]->GetWindowRect();
            mSplits[child->GetId()] =
                splitter->GetAxis() == kHorizontal ? first.right - first.left : first.bottom - first.top;
        }
        if (const auto* calendar = dynamic_cast<const C_Gui__KalenderWidget*>(child))
            mMonths[child->GetId()] = calendar->GetFirstMonth();
        if (const auto* page = dynamic_cast<const C_Feme_Registerseite*>(child))
            mTabs[page->GetId()] = page->GetTabIndex();
        if (const auto* tabs = dynamic_cast<const C_Feme_Register*>(child))
            mFirstTabs[tabs->GetId()] = tabs->GetFirstTab();
        // A table is recorded as a whole, and its children are not visited even if it is a panel
        // as well.
        if (const auto* table = dynamic_cast<const C_Gui_Table*>(child))
            mTables.emplace(child->GetId(), *table);
        else if (const C_Client__PanelBase* panel = child->AsPanel())
            Note(*panel);
    }
}

void View::GiveTo(C_DeskFrontController& controller) const
{
    for (const auto& [id, place] : mTabs) {
        if (auto* const page = dynamic_cast<C_Feme_Registerseite*>(controller.FindElement(id))) {
            page->SetTabIndex(place);
            page->GetTabControl()->OnTabsChanged();
            page->GetTabControl()->OnCreated(true);
        }
    }
    // Needs the final order of the tabs, which the loop above has set.
    for (const auto& [id, tab] : mFirstTabs)
        if (auto* const tabs = dynamic_cast<C_Feme_Register*>(controller.FindElement(id)))
            tabs->ScrollToTab(tab);
    for (const auto& [id, length] : mSplits)
        if (auto* const splitter = dynamic_cast<C_Feme_Splitter*>(controller.FindElement(id)))
            splitter->SetPaneLength(C_Feme_Splitter::kLeading, length);
    for (const auto& [id, month] : mMonths)
        if (auto* const calendar = dynamic_cast<C_Gui__KalenderWidget*>(controller.FindElement(id)))
            calendar->SetFirstMonth(month);
    for (const auto& [id, graph] : mGraphs)
        if (auto* const fresh = dynamic_cast<C_Feme_PGV*>(controller.FindElement(id)))
            graph.GiveTo(*fresh);
    for (const auto& [id, table] : mTables)
        if (auto* const fresh = dynamic_cast<C_Gui_Table*>(controller.FindElement(id)))
            table.GiveTo(*fresh);
    // Tables that fit their content follow the widths that their columns have now.
    if (C_Client__Form& form = *controller.FindForm(Board::kMainForm); form.IsLayoutPending())
        form.SetPendingGeometry();
    constexpr DWORD kUntilBarsFit = 100; // a script gets its horizontal scroll bar a moment after the first painting
    // Without scripts there is nothing to wait for, so the time is 0.
    Screen().Wait(mScripts.empty() ? 0 : kUntilBarsFit);
    for (const auto& [id, script] : mScripts)
        if (auto* const fresh = dynamic_cast<C_SpellEditor*>(controller.FindElement(id)))
            script.GiveTo(*fresh);
    Screen().Run();
    // The element may exist without a text window inside it, so both are checked before the record
    // is applied.
    for (const auto& [id, letter] : mLetters)
        if (const C_Client__Element* const fresh = controller.FindElement(id); fresh && FindLetter(*fresh))
            letter.GiveTo(*FindLetter(*fresh));
    // Splits the state at the semicolons: "0;120" becomes 0 and 120. Outer elements are scrolled
    // first, and pending messages are handled after each one, so that an inner element is set only
    // when its surroundings have settled.
    for (const auto& [id, text] : mScrolled) {
        std::vector<int32_t> state;
        std::istringstream numbers(text.GetText());
        for (std::string number; std::getline(numbers, number, ';');)
            state.push_back(std::stoi(number));
        if (C_Client__Element* const fresh = controller.FindElement(id))
            fresh->RestoreScrollState(state);
        Screen().Run();
    }
}

} // namespace game
