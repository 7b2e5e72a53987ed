#include "table_elements/tree.h"

#include "forms/element_commands.h"
#include "table/inspection.h"
#include "table_elements/tree_drop.h"

#include "gui/lengths.h"

namespace client {

namespace {

void KeepCellValue(C_Gui_TabField& cell, S_NodeCell& kept)
{
    if (const C_Gui_TabFieldValue* value = AsValueCell(&cell))
        kept.value = value->GetValue();
    if (kept.kind == S_NodeCell::kText || kept.kind == S_NodeCell::kShownNumber)
        kept.text = cell.GetText();
}

constexpr S_WidgetCommand kTreeCommands[] = {
    Switch<&C_Feme_TreeTree::AllowNodeDrag>(3),
};

} // namespace

constinit const S_WidgetCommands C_Feme_TreeTree::kCommands{kTreeCommands, &C_Feme_Tabelle::kCommands};

// --- Tables with a column of nodes ----------------------------------------------------------------------------------

// Selected nodes that go out of sight are deselected, and the node that hides them is selected. Returns false if there
// are none.
bool C_Feme_TableTree::SelectInPlaceOfDescendants(const C_Gui_TabFieldTableTreeNode& node)
{
    const int32_t place = node.GetRow();
    bool changed = false;
    for (int32_t row = place + 1; row < GetRowCount(); ++row) {
        const C_Gui_TabFieldTableTreeNode* below = GetTreeStamp()->GetNode(row);
        if (!below || below->GetDepth() <= node.GetDepth())
            break;
        changed |= IsRowSelected(row) && GetSelection().SetSelected(row, false, true);
    }
    if (changed)
        GetSelection().Select(place);
    mChoice->isDirty |= changed;
    return changed;
}

void C_Feme_TableTree::GoToClosedNode(const C_Gui_TabFieldTableTreeNode& node, int32_t reason)
{
    GetSelection().SetCurrent(node.GetColumn(), node.GetRow(), {.makeVisible = false, .select = false});
    mChoice->FireSelectionEvents(node.GetColumn(), node.GetRow(), {.reason = reason});
}

static bool IsLoadedByServer(const C_Gui_TabFieldTableTreeNode& node)
{
    constexpr int32_t kLoadedByServer = 0x20000000;
    return node.nodeFlags & kLoadedByServer;
}

bool C_Feme_TableTree::OpensWithAll(C_Gui_TabFieldTableTreeNode& node)
{
    if (!IsLoadedByServer(node) || node.isExpanded)
        return true;
    mEvents.SendNodeToggled(node.dataRow, true, true, GetRowText(*this, node.GetRow()));
    return false;
}

bool C_Feme_TableTree::OnNodeExpandChanging(C_Gui_TabFieldTableTreeNode& node, bool expand, bool recursive)
{
    if (!IsLoadedByServer(node))
        return true;
    if (mEvents.SendNodeToggled(node.dataRow, expand, recursive, GetRowText(*this, node.GetRow())) && !expand &&
        SelectInPlaceOfDescendants(node))
        GoToClosedNode(node, kNodeClicked);
    return false; // the server answers with the nodes to be shown
}

// Repeats recorded steps: nodes that open, alone or with all below them, and close.
bool C_Feme_TableTree::RunShortcutAction(const S_ShortcutEntry& entry)
{
    const ShortcutAction step = entry.action;
    if (step != ShortcutAction::UnfoldNode && step != ShortcutAction::FoldNode && step != ShortcutAction::ChooseNode &&
        step != ShortcutAction::UnfoldBranch)
        return C_Feme_Tabelle::RunShortcutAction(entry);
    if (!mReplay.SelectCell(entry) || !GetSelection().GetCurrent())
        return true;
    if (step == ShortcutAction::ChooseNode) {
        mReplay.RepeatSelection(entry.GetNumber(1));
        return true;
    }
    mChoice->isDirty = false; // the choice was reported in an event of its own
    if (GetTreeStamp())
        GetTreeStamp()->SetExpanded(GetSelection().GetPlace().row, step != ShortcutAction::FoldNode,
                                    step == ShortcutAction::UnfoldBranch);
    return true;
}

// --- Trees ----------------------------------------------------------------------------------------------------------

bool C_Feme_TreeTree::OnNodeExpandChanging(C_Gui_TabFieldTableTreeNode& node, bool expand, bool recursive)
{
    mEvents.SendNodeToggled(node.dataRow, expand, recursive, GetRowText(*this, node.GetRow()));
    if (!expand && (SelectInPlaceOfDescendants(node) || GetSelection().GetCurrent()))
        GoToClosedNode(node, kNodeToggled);
    return !node.GetChildren().empty();
}

// Keeps the state of the node, and of those that open below it, for later updates of the tree.
void C_Feme_TreeTree::OnNodeExpandChanged(C_Gui_TabFieldTableTreeNode& node, bool expand, bool recursive)
{
    if (C_Fe__TreeNode* known = mTreeColumn ? mTreeColumn->FindNode(&node) : nullptr)
        known->state = expand ? known->state | C_Fe__TreeNode::kExpanded : known->state & ~C_Fe__TreeNode::kExpanded;
    for (const auto& child : node.GetChildren()) {
        if (expand && recursive)
            OnNodeExpandChanged(*child, true, true);
    }
}

// Nodes come with their cells; only the styles of the table are still to be applied.
void C_Feme_TreeTree::FillCell(C_Gui_TabField& cell)
{
    if (const C_TableColumnElement* column = GetColumnElement(cell.GetColumn()))
        ApplyCellStyle(cell, *column, DisplayToRow(cell.GetRow()));
}

bool C_Feme_TreeTree::KeepNodeValue(const C_TableColumnElement& column, C_Gui_TabField& cell, int32_t row)
{
    C_Fe__TreeNode* node = mTreeColumn ? mTreeColumn->GetNode(row) : nullptr;
    const auto number = static_cast<size_t>(GetColumnNumber(column.GetGridIndex()) - 1);
    if (node && &column == mTreeColumn)
        node->text = cell.GetText();
    else if (node && number < node->GetExtras().cells.size())
        KeepCellValue(cell, node->EnsureExtras().cells[number]);
    return true;
}

S_CellLook C_Feme_TreeTree::GetCellLook(const C_TableColumnElement& column, int32_t row) const
{
    const C_Fe__TreeNode* node = mTreeColumn ? mTreeColumn->GetNode(row) : nullptr;
    const auto cell = static_cast<size_t>(GetColumnNumber(column.GetGridIndex()) - 1);
    if (!node || (&column != mTreeColumn && cell >= node->GetExtras().cells.size()))
        return {-1, -1, -1, -1};
    const C_Fe__TreeNode::S_Extras& extras = node->GetExtras();
    const S_NodeLook& look = &column == mTreeColumn ? extras.look : extras.cells[cell].look;
    return {look.textColour, look.backColour, look.fontId, look.formatId};
}

C_Gui_TabField* C_Feme_TreeTree::GetVirtualCell(int32_t column, int32_t row)
{
    auto* node = GetTreeStamp() ? dynamic_cast<C_Gui_TabFieldTreeTreeNode*>(GetTreeStamp()->GetNode(row)) : nullptr;
    return node ? node->GetCell(GetColumnNumber(column) - 1) : nullptr;
}

int32_t C_Feme_TreeTree::FindStyledPlace(int32_t styleRow) const
{
    const C_Gui_TabFieldTableTreeNode* node = GetTreeStamp() ? GetTreeStamp()->FindNode(styleRow) : nullptr;
    return node ? node->GetRow() : -1;
}

// Children stand below their parents as before, in the order of their texts.
void C_Feme_TreeTree::ApplySort(int32_t column, int32_t direction)
{
    C_Gui_TabStampTree* tree = GetTreeStamp();
    if (!mTreeColumn || !tree || column != tree->GetColumnIndex() || mbArranging)
        return;
    GetHeader().SetSortMarker(column, direction);
    if (direction == kNotSorted)
        ClearSort();
    const bool isAlone = mPlace.Note();
    mTreeColumn->RefreshCells(); // builds the tree from the server's order
    mPlace.Follow();
    if (isAlone) // else the server changes more, and the clicks follow at the end of that
        mPlace.seen.MoveClicks();
}

S_ListRows C_Feme_TreeTree::GetListRows() const
{
    const auto keyOf = [this](int32_t row) {
        const C_Fe__TreeNode* const node = mTreeColumn ? mTreeColumn->GetNode(row) : nullptr;
        return GetNodeKey(static_cast<size_t>(node ? node->GetId() : -1));
    };
    return {.count = GetRowCount(), .keyOf = keyOf, .areNodes = true};
}

void C_Feme_TreeTree::OnNodesChanged()
{
    C_Gui_TabStampTree* tree = GetTreeStamp();
    if (!tree)
        return;
    if (!mDragged.empty() && FindDragged().empty())
        ForgetNodeDrag();
    const int32_t column = tree->GetColumnIndex();
    const bool isDescending = GetHeader().GetEntry(column)->sortMarker == kDescending;
    mbArranging = true; // a changed number of rows asks for an order, which is just being made
    if (GetHeader().sortEntry != column)
        tree->RebuildTree();
    else
        tree->RebuildTree([&](const auto& a, const auto& b) {
            const int order = mTreeColumn->FindNode(&a)->text.CompareNoCase(mTreeColumn->FindNode(&b)->text);
            return isDescending ? -order : order;
        });
    mbArranging = false;
}

bool C_Feme_TreeTree::IsActive(const CPoint& point) const
{
    constexpr uint32_t kOnlyMarks = 0x1;
    using Part = C_Gui_TabStampTree::Part;
    if (!HasExStyle(kOnlyMarks) || !IsInsideEnabled())
        return C_Feme_TableTree::IsActive(point);
    const int32_t row = RowFromY(point.y);
    int32_t image = -1;
    return row < 0 || (mTreeColumn && mTreeColumn->HasMarks() && GetTreeStamp() &&
                       GetTreeStamp()->HitTestNode(row, point.x, &image) == Part::Image && image == 0);
}

int32_t C_Feme_TreeTree::GetStyleRow(int32_t row) const
{
    const C_Gui_TabFieldTableTreeNode* node = GetTreeStamp() ? GetTreeStamp()->GetNode(RowToDisplay(row)) : nullptr;
    return node ? node->key : -1;
}

// Empty if the server has removed one of the dragged nodes meanwhile, or has given them different parents.
std::vector<const C_Fe__TreeNode*> C_Feme_TreeTree::FindDragged() const
{
    std::vector<const C_Fe__TreeNode*> nodes;
    for (const int32_t key : mDragged) {
        const C_Fe__TreeNode* const node = mTreeColumn->GetRootNode().FindBelow(key);
        if (!node || (!nodes.empty() && node->GetParent() != nodes.front()->GetParent()))
            return {};
        nodes.push_back(node);
    }
    return nodes;
}

int32_t C_Feme_TreeTree::FindDropPlace(const CPoint& point) const
{
    int32_t percent = 0;
    const int32_t row = RowFromY(point.y, &percent);
    const C_Fe__TreeNode* under = mTreeColumn->FindNode(GetTreeStamp()->GetNode(row));
    const std::vector<const C_Fe__TreeNode*> dragged = FindDragged();
    return under && !dragged.empty()
               ? FindDropPosition(*dragged.front()->GetParent(), dragged, *under, percent, GetProtocol())
               : kNoDropHere;
}

void C_Feme_TreeTree::ForgetNodeDrag()
{
    mPressPoint.reset();
    if (std::exchange(mDragged, {}).empty())
        return;
    ReleaseCapture();
    GetMouse().SetCursorShape(0);
}

void C_Feme_TreeTree::OnKeyDown(UINT key, UINT repeat, UINT flags)
{
    if (key == VK_ESCAPE && !mDragged.empty())
        ForgetNodeDrag();
    else
        C_Feme_TableTree::OnKeyDown(key, repeat, flags);
}

void C_Feme_TreeTree::OnRButtonDown(UINT flags, CPoint point)
{
    ForgetNodeDrag();
    C_Feme_TableTree::OnRButtonDown(flags, point);
}

void C_Feme_TreeTree::OnKillFocus(CWnd* next)
{
    ForgetNodeDrag();
    C_Feme_TableTree::OnKillFocus(next);
}

void C_Feme_TreeTree::OnLButtonDown(UINT flags, CPoint point)
{
    constexpr uint32_t kDragsNodes = 0x2;
    C_Feme_TableTree::OnLButtonDown(flags, point);
    ForgetNodeDrag();
    // The selected nodes are dragged, so a press elsewhere drags nothing.
    if (mbDragsNodes.value_or(Reports(kDragsNodes)) && mTreeColumn && GetDataRect().PtInRect(point) &&
        IsRowSelected(GetSelection().GetClicked().pressed))
        mPressPoint = point;
}

void C_Feme_TreeTree::OnMouseMove(UINT flags, CPoint point)
{
    constexpr WidgetLength kStartDistance{3};
    if (!mDragged.empty())
        return TrackNodeDrag(point);
    if (!mPressPoint || flags != MK_LBUTTON)
        return C_Feme_TableTree::OnMouseMove(flags, point);
    const CSize moved = point - *mPressPoint;
    if (std::abs(moved.cx) > kStartDistance || std::abs(moved.cy) > kStartDistance) {
        for (const int32_t row : GetSelection().GetRows()) {
            const C_Fe__TreeNode* node = mTreeColumn->FindNode(GetTreeStamp()->GetNode(row));
            mDragged.push_back(node ? node->GetId() : -1);
        }
        // Only siblings go together, and servers up to 115 take one alone.
        if (FindDragged().empty() || (mDragged.size() > 1 && GetProtocol() < since::kDraggedNodes)) {
            mDragged.clear();
            mPressPoint.reset();
            return;
        }
        mEdgeScroll.Begin();
        SetCapture();
        TrackNodeDrag(point);
    }
}

void C_Feme_TreeTree::TrackNodeDrag(const CPoint& point)
{
    constexpr UINT kPause = 100; // in milliseconds, as the user cannot hit rows that fly by
    const int32_t top = GetScroll().GetTopRow(), row = RowFromY(point.y);
    const bool isAtEdge = row >= 0 && (row == top || row == GetScroll().GetLastVisibleRow());
    if (!isAtEdge) {
        mEdgeScroll.Begin();
    } else if (mEdgeScroll.IsDue(kPause)) {
        GetScroll().ScrollByRow(row != top);
        UpdateWindow();
    }
    SetTimer(kNodeDragTimer, kPause); // the table scrolls on while the mouse rests
    GetMouse().SetCursorShape(FindDropPlace(point) == kNoDropHere ? IDC_NO : IDC_SIZEALL);
}

void C_Feme_TreeTree::OnTimer(UINT_PTR id)
{
    if (id != kNodeDragTimer)
        return C_Feme_TableTree::OnTimer(id);
    CPoint point;
    GetCursorPos(&point);
    ScreenToClient(&point);
    if (mDragged.empty())
        KillTimer(kNodeDragTimer);
    else
        TrackNodeDrag(point);
}

void C_Feme_TreeTree::OnLButtonUp(UINT flags, CPoint point)
{
    mPressPoint.reset();
    if (mDragged.empty()) {
        C_Feme_TableTree::OnLButtonUp(flags, point);
        return;
    }
    if (const int32_t place = FindDropPlace(point); place != kNoDropHere)
        mEvents.SendNodesDropped(mDragged, place);
    ForgetNodeDrag();
}

// --- The column of the nodes ----------------------------------------------------------------------------------------

C_Feme_TreeColumn::~C_Feme_TreeColumn()
{
    if (auto* tree = dynamic_cast<C_Feme_TreeTree*>(GetTable()))
        tree->SetTreeColumn(nullptr);
}

void C_Feme_TreeColumn::Complete(C_Buffer& reader)
{
    C_TableColumnElement::Complete(reader);
    if (auto* tree = dynamic_cast<C_Feme_TreeTree*>(GetTable()))
        tree->SetTreeColumn(this);
    ReadNodes(reader);
}

uint32_t C_Feme_TreeColumn::ApplyServerUpdate(C_Buffer& reader)
{
    const uint32_t groups = C_TableColumnElement::ApplyServerUpdate(reader);
    ReadNodes(reader);
    return groups;
}

void C_Feme_TreeColumn::ReadNodes(C_Buffer& reader)
{
    const int32_t cellCount = std::max(reader.ReadInt32Or(0), 0);
    reader.ReadInt32Or(0); // this field is not used
    if (GetTable())
        GetTable()->GetPlace().Note();
    std::map<int32_t, std::pair<int32_t, C_StringU>> entered; // numbers and names, by the keys of the nodes
    for (const auto& [row, name] : GetUnsentValues())
        entered[GetNode(row) ? GetNode(row)->GetId() : -1] = {row, name};
    C_Fe__TreeNode::S_Reading reading{reader, GetProtocol(), cellCount};
    mRoot.ReadFromServer(reading);
    BuildTree();
    for (const auto& [key, value] : entered) {
        const C_Fe__TreeNode* const node = mRoot.FindBelow(key);
        if (!node)
            continue;
        EnterAgain(node->number, value.second);
        // A waiting event has the former number, which may be that of another node now. So both are sent again.
        for (int32_t number : {value.first, node->number}) {
            if (node->number != value.first)
                SendCellValue(GetTable()->RowToDisplay(number));
        }
    }
}

C_Fe__TreeNode* C_Feme_TreeColumn::FindNode(const C_Gui_TabFieldTableTreeNode* shown) const
{
    return GetNode(shown ? shown->dataRow : -1);
}

bool C_Feme_TreeColumn::HasMarks() const
{
    constexpr uint32_t kMarks = 0x40000000, kMarksOfTable = 0x100000;
    return GetProtocol() >= since::kTreeLooks
               ? mAttributeWord & kMarks
               : GetTable() && GetTable()->C_Client__Element::GetStyle(false) & kMarksOfTable;
}

void C_Feme_TreeColumn::BuildTree()
{
    C_Gui_TabStampTree* stamp = GetGridColumn() ? GetGridColumn()->GetStamp().AsTreeStamp() : nullptr;
    if (!stamp)
        return;
    mNodes.clear();
    ShowChildren(mRoot, stamp->ResetRoot());
    if (auto* tree = dynamic_cast<C_Feme_TreeTree*>(GetTable()))
        tree->OnNodesChanged();
}

namespace {

std::unique_ptr<C_Gui_TabField> MakeNodeCell(C_Gui_Table& table, const S_NodeCell& from)
{
    using Kind = C_Gui_TabField::Kind;
    if (from.kind == S_NodeCell::kNothing)
        return nullptr;
    std::unique_ptr<C_Gui_TabField> cell =
        MakeCell(table, ChooseFirst({{from.kind == S_NodeCell::kText, Kind::Text},
                                     {from.kind == S_NodeCell::kDate, Kind::Date},
                                     {from.kind == S_NodeCell::kCurrency, Kind::Currency}},
                                    Kind::Number));
    if (C_Gui_TabFieldValue* value = AsValueCell(cell.get()))
        value->SetValue(from.value);
    if (from.kind == S_NodeCell::kText || from.kind == S_NodeCell::kShownNumber)
        cell->SetText(from.text);
    if (from.imageId > 0)
        cell->EnsureStyle().hoverImageId = from.imageId;
    if (from.tag != 0)
        cell->SetCellType(from.tag);
    cell->SetFlag(C_Gui_TabField::kReadOnly, from.isReadOnly);
    cell->SetColours(static_cast<COLORREF>(from.look.textColour), static_cast<COLORREF>(from.look.backColour));
    cell->SetFontId(static_cast<uint16_t>(from.look.fontId));
    cell->SetFormatId(static_cast<uint16_t>(from.look.formatId));
    cell->SetFormatRef(from.extraValue);
    return cell;
}

} // namespace

void C_Feme_TreeColumn::ShowChildren(C_Fe__TreeNode& node, C_Gui_TabFieldTableTreeNode& shown)
{
    C_Gui_TabStampTree& stamp = *GetGridColumn()->GetStamp().AsTreeStamp();
    for (int32_t i = 0; i < node.GetChildCount(); ++i) {
        C_Fe__TreeNode& child = node.GetChild(i);
        auto made = std::make_unique<C_Gui_TabFieldTreeTreeNode>(stamp);
        made->SetText(child.text);
        made->dataRow = static_cast<int32_t>(mNodes.size());
        mNodes.push_back(&child);
        child.number = made->dataRow;
        made->key = child.lookupId > 0 ? child.lookupId : 0;
        made->isExpanded = child.state & C_Fe__TreeNode::kExpanded;
        made->isExpandable = child.state & C_Fe__TreeNode::kChildrenOnServer;
        made->isTextEditable = child.state & C_Fe__TreeNode::kTextEditable;
        if (HasMarks())
            made->SetImage(0, child.images[1]);
        if (child.images[0] > 0)
            made->SetImage(HasMarks() ? 1 : 0, child.images[0]);
        const auto& [look, cells] = child.GetExtras();
        made->SetColours(static_cast<COLORREF>(look.textColour), static_cast<COLORREF>(look.backColour));
        made->SetFontId(static_cast<uint16_t>(look.fontId));
        for (size_t cell = 0; cell < cells.size(); ++cell)
            made->SetCell(static_cast<int32_t>(cell), MakeNodeCell(*GetTable(), cells[cell]));
        ShowChildren(child, shown.AddChild(std::move(made)));
    }
}

} // namespace client
