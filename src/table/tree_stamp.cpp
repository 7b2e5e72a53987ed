/*
 * Shows a hierarchy of nodes as the cells of one table column, and sorts, opens, measures, paints
 * and edits them. Parents own their children, while the column holds plain pointers to the same
 * nodes in depth-first order. RebuildTree brings the two into step: it sorts, flattens, computes
 * depths and line bits, and sets which rows are shown, so it has to run after nodes are added or
 * detached. Opening and closing keeps the rows and changes just their visibility. Hit testing and
 * painting add up the same widths from the left: level, button room, images, text.
 */
#include "table/tree_stamp.h"

#include "table/display_texts.h"
#include "table/editors.h"
#include "table/grid.h"

#include "base/process/client_settings.h"
#include "graphics/drawing/frames.h"
#include "graphics/values/image_value.h"
#include "gui/indicators.h"
#include "gui/thread_resources.h"

#include <algorithm>

namespace client {

namespace {

using Node = C_Gui_TabFieldTableTreeNode;

constexpr WidgetLength kImageSize{16};
// The image size of 16 plus the gap of 2; change the three together.
constexpr WidgetLength kImageRoom{18};
constexpr WidgetLength kGap{2}; // between the parts of a node
constexpr WidgetLength kAroundButton{4};
// The highest bit number of the 64-bit mLineBits. Deeper levels get no line.
constexpr int32_t kDeepestLine = 63;
constexpr COLORREF kLineColour = 0x7B7B7B;

bool IsIndicator(int32_t image)
{
    // Relies on the indicator ids forming one unbroken range from kUnchecked to kChosen. They
    // stand among the image ids of a node but are drawn as boxes or rings, not looked up as
    // pictures.
    return image >= Node::kUnchecked && image <= Node::kChosen;
}

} // namespace

C_Gui_TabStampTree::C_Gui_TabStampTree(C_Gui_Table& table)
    : C_Gui_TabStamp(table)
    , indent(ScaleWidgetSize(g_ClientSettings.treeIndent))
{
    markFlags = kMarkRow;
    // Done in the body, when the base and the members exist, because the constructor of the root
    // asks this stamp for its table and column.
    ResetRoot();
}

C_Gui_TabStampTree::~C_Gui_TabStampTree() = default;

// Destroys the whole tree, so node pointers and references obtained earlier are invalid
// afterwards. The old nodes go before the new root is made, and their destructors find the key map
// already empty.
C_Gui_TabStampTree::Node& C_Gui_TabStampTree::ResetRoot()
{
    mNodesByKey.clear();
    mOrder = S_TabOrder();
    mRoot.reset();
    mRoot = std::make_unique<Node>(*this);
    // The root has no row and no button to open it. Were it closed, UpdateRowStates would hide
    // each top-level node.
    mRoot->isExpanded = true;
    return *mRoot;
}

C_Gui_TabStampTree::Node* C_Gui_TabStampTree::GetNode(int32_t row) const
{
    C_Gui_TabField* cell = mTable.GetField(mColumn, row);
    // The kind is checked before the cast because the column may hold cells that are not nodes;
    // those yield null like a missing cell.
    return cell && cell->GetKind() == C_Gui_TabField::Kind::TreeNode ? static_cast<Node*>(cell) : nullptr;
}

C_Gui_TabStampTree::Node* C_Gui_TabStampTree::FindNode(int32_t key) const
{
    // Key 0 means no key: AddChild and Collect leave such nodes out of the map.
    const auto found = mNodesByKey.find(key);
    return found == mNodesByKey.end() ? nullptr : found->second;
}

// --- The rows of the hierarchy --------------------------------------------------------------------------------------

void C_Gui_TabStampTree::Collect(Node& node, const Node::Comparison& comparison, std::vector<C_Gui_TabField*>& cells)
{
    // The sortsChildren flag works once: it is cleared when a comparison is at hand and stays set
    // for a later rebuild when there is none. If the header sorts by this column, each level is
    // sorted regardless of the flag.
    if (comparison && (std::exchange(node.sortsChildren, false) || mTable.GetHeader().sortEntry == mColumn))
        node.SortChildren(comparison);
    size_t mostImages = 0;
    for (const auto& child : node.GetChildren()) {
        mostImages = std::max(mostImages, child->mImages.size());
        // The map is filled anew on each rebuild. If two nodes share a key, the one further down
        // in the tree wins.
        if (child->key != 0)
            mNodesByKey[child->key] = child.get();
        // A node comes before its descendants, so a subtree is one unbroken block of rows.
        cells.push_back(child.get());
        Collect(*child, comparison, cells);
    }
    // Fits into eight bits, since SetImage allows 64 slots at most. GetTextLeft uses it to align
    // the texts of siblings.
    node.mMostImages = static_cast<uint8_t>(mostImages);
}

// At each level a line runs down to the last node that is seen there.
void C_Gui_TabStampTree::AssignLineBits(Node& node, int32_t depth, uint64_t bits)
{
    // The root is passed as -1, so its children have depth 0. The stored depth is capped at the
    // 16-bit maximum while the recursion counts on.
    node.mDepth = static_cast<int16_t>(std::min<int32_t>(depth, INT16_MAX));
    node.mLineBits = bits;
    // Hidden nodes at the end do not count, or the line would run on to nothing. With three
    // children of which the last is hidden, count is 2: the first child gets the bit, the second
    // does not.
    size_t count = node.GetChildren().size();
    while (count > 0 && node.GetChildren()[count - 1]->isHidden)
        --count;
    // Bit n stands for the line at depth n, and descendants inherit it to continue the lines of
    // their ancestors. Past bit 63 the mask is 0, because a wider shift would be undefined.
    const uint64_t level = depth + 1 <= kDeepestLine ? uint64_t{1} << (depth + 1) : 0;
    for (size_t i = 0; i < node.GetChildren().size(); ++i)
        AssignLineBits(*node.GetChildren()[i], depth + 1, i + 1 < count ? bits | level : bits & ~level);
}

void C_Gui_TabStampTree::UpdateRowStates(const Node& node, bool shown)
{
    // Closed branches are walked too, since their rows must be marked as not shown. A row is shown
    // if it is not hidden itself and nothing above it is hidden or closed. Nodes without a data
    // row become read-only.
    for (const auto& child : node.GetChildren()) {
        const bool isShown = shown && !child->isHidden;
        if (C_Gui_TabRow* row = mTable.GetRow(child->GetRow())) {
            row->SetShown(isShown);
            row->SetFlag(C_Gui_TabRow::kReadOnly, child->dataRow == -1);
        }
        UpdateRowStates(*child, isShown && child->isExpanded);
    }
}

// Ignores case for A to Z alone; other letters compare by code unit. A text that ends first counts
// as 0 there and so sorts first: "Ab" against "abc" gives 0 - 99 = -99.
int CompareFieldTextAscending(C_Gui_TabField& first, C_Gui_TabField& second)
{
    const auto lower = [](char16_t unit) { return unit >= u'A' && unit <= u'Z' ? unit + 0x20 : +unit; };
    const std::u16string_view a = first.GetText().GetView();
    const std::u16string_view b = second.GetText().GetView();
    const auto [x, y] = std::ranges::mismatch(a, b, {}, lower, lower);
    return (x == a.end() ? 0 : lower(*x)) - (y == b.end() ? 0 : lower(*y));
}

int CompareFieldTextDescending(C_Gui_TabField& first, C_Gui_TabField& second)
{
    // Swaps the arguments instead of reversing the result list, so equal texts still give 0 and
    // the stable sort keeps their order in both directions.
    return CompareFieldTextAscending(second, first);
}

void C_Gui_TabStampTree::RestoreNodeOrder()
{
    // Passing a comparison overrides the sort marker of the header. Nodes without a data row have
    // -1 and come before their siblings. As in Collect, a level is reordered if its parent is
    // flagged or the header sorts by this column.
    RebuildTree([](const Node& first, const Node& second) { return first.dataRow - second.dataRow; });
}

void C_Gui_TabStampTree::RebuildTree(Node::Comparison comparison)
{
    const C_Gui_TabHeader& header = mTable.GetHeader();
    if (const C_Gui_TabHeaderInfo* entry = header.sortEntry == mColumn ? header.GetEntry(mColumn) : nullptr;
        entry && !comparison && entry->sortMarker != C_Gui_Table::kNotSorted)
        comparison =
            entry->sortMarker == C_Gui_Table::kDescending ? CompareFieldTextDescending : CompareFieldTextAscending;
    // Remembered before the cells are replaced, and restored by position at the end: the same row
    // number is selected, which may then hold another node.
    const auto [column, row] = mTable.GetSelection().GetPlace();
    // Without a column nothing is touched: keys, order and rows stay as they were.
    C_Gui_TabColumn* own = mTable.GetColumn(mColumn);
    if (!own)
        return;
    mNodesByKey.clear();
    std::vector<C_Gui_TabField*> cells;
    Collect(*mRoot, comparison, cells);
    AssignLineBits(*mRoot, -1, 0);
    // Taken now because the vector is moved into the column below.
    const size_t count = cells.size();
    cells.shrink_to_fit();
    own->SetFields(std::move(cells));
    // Must follow SetFields, since it finds the rows through the row numbers of the nodes.
    UpdateRowStates(*mRoot, mRoot->isExpanded);

    // Two inverse maps between places in the tree and data rows, with -1 for no counterpart. Nodes
    // with the data rows -1, 1, 0 give rowOfDisplay {-1, 1, 0} and displayOfRow {2, 1, -1}.
    mOrder.rowOfDisplay.assign(count, -1);
    mOrder.displayOfRow.assign(count, -1);
    for (size_t place = 0; place < count; ++place) {
        const int32_t data = GetNode(static_cast<int32_t>(place))->dataRow;
        mOrder.rowOfDisplay[place] = data;
        if (data >= 0 && data < static_cast<int32_t>(count))
            mOrder.displayOfRow[static_cast<size_t>(data)] = static_cast<int32_t>(place);
    }
    // Leaves some room under the last row of each subtree.
    for (int32_t i = 0; mTable.options.subtreeGap > 0 && i < static_cast<int32_t>(count); ++i) {
        // A subtree ends where the next row is less deep: with depths 0, 1, 1, 0 the third row
        // gets the gap. The very last row has no successor and gets none.
        const Node* next = GetNode(i + 1);
        const bool isLast = next && next->GetDepth() < GetNode(i)->GetDepth();
        mTable.GetRow(i)->SetExtraBottomSpace(isLast ? mTable.options.subtreeGap : 0);
    }
    mTable.UpdateLayout();
    // A negative column means that nothing was selected. The view does not scroll to the restored
    // place.
    if (column >= 0)
        mTable.GetSelection().SetCurrent(column, row, {.makeVisible = false});
}

void C_Gui_TabStampTree::SetState(Node& node, bool expanded)
{
    // Measures again just on a real change, and just for rows that were measured on their own.
    // Showing or hiding the children's rows is left to the caller.
    const bool changed = std::exchange(node.isExpanded, expanded) != expanded;
    // A cell may have one element while its node is open, and another one while it is closed.
    if (const C_Gui_TabRow* row = mTable.GetRow(node.GetRow());
        changed && row && row->Has(C_Gui_TabRow::kMeasuredAlone))
        mTable.GetRowHeights().MeasureRowAgain(node.GetRow());
}

void C_Gui_TabStampTree::ExpandAll(Node& node)
{
    SetState(node, true);
    for (const auto& child : node.GetChildren()) {
        // A child that does not open with the others keeps its state, and so does everything below
        // it.
        if (mTable.OpensWithAll(*child))
            ExpandAll(*child);
    }
}

bool C_Gui_TabStampTree::SetExpanded(int32_t row, bool expand, bool recursive)
{
    Node* node = GetNode(row);
    // Asking for the present state is refused unless the call is recursive: an open node may still
    // have closed descendants.
    if (!node || !node->HasButton() || (node->isExpanded == expand && !recursive))
        return false;
    // If the node has no children yet, the element has only now been asked for them.
    if (!mTable.OnNodeExpandChanging(*node, expand, recursive) || node->GetChildren().empty())
        return false;
    // Recursion applies to opening. Closing changes this node alone, so its descendants reappear
    // as they were when it opens again.
    if (expand && recursive)
        ExpandAll(*node);
    else
        SetState(*node, expand);
    // A node in a closed branch can be opened too; its children then stay out of sight until the
    // branch opens.
    UpdateRowStates(*node, expand && mTable.GetRow(row)->IsShown());
    mTable.Invalidate();
    // Comes last, so the handler sees the node and its rows in their new state.
    mTable.OnNodeExpandChanged(*node, expand, recursive);
    return true;
}

// Returns whether the key was used, so false leaves it to the caller.
bool C_Gui_TabStampTree::HandleKey(int32_t row, UINT key)
{
    const Node* node = GetNode(row);
    if (!node)
        return false;
    // The parent of a top-level node is the root, whose row is -1, so going left from there does
    // nothing and the key counts as unused.
    const auto goTo = [&](const Node* target) {
        return target && target->GetRow() >= 0 &&
               mTable.GetSelection().SetCurrent(mColumn, target->GetRow(), {.byUser = true});
    };
    const bool hasChildren = !node->GetChildren().empty();
    const bool hasButton = node->HasButton();
    switch (key) {
    // Two steps: the first press closes an open node, the next goes to its parent.
    case VK_LEFT: return node->isExpanded && hasChildren ? SetExpanded(row, false, false) : goTo(node->mParent);
    case VK_RIGHT:
        if (!node->isExpanded)
            return SetExpanded(row, true, false) || hasButton; // its children may come later
        return hasChildren && goTo(node->GetChildren().front().get());
    case VK_MULTIPLY: return SetExpanded(row, true, true);
    case VK_ADD: return SetExpanded(row, true, false);
    case VK_SUBTRACT: return SetExpanded(row, false, false);
    default: return false;
    }
}

// --- Where the parts of a node are; from the left edge of the content -----------------------------------------------

int32_t C_Gui_TabStampTree::GetLevelX(const Node& node) const
{
    // With an indent of 20, depth 2 begins at 40, or at 60 if the top level is indented as well.
    // The root's depth of -1 counts as 0.
    return indent * (std::max(node.GetDepth(), 0) + (indentsTopLevel ? 1 : 0));
}

int32_t C_Gui_TabStampTree::GetButtonRoom() const
{
    // Extra width for a button that is larger than one indent: a box of 13 with an indent of 8 and
    // a gap of 2 needs 7 more. Otherwise the button fits into the indent and nothing is added.
    return hasButtons && indent < GetTreeBoxSize() ? GetTreeBoxSize() - indent + kGap : 0;
}

int32_t C_Gui_TabStampTree::GetImageRoom(int32_t id) const
{
    // Fixed slots take their room even when the picture is missing; with free sizes a missing
    // picture takes none.
    if (hasFixedImageSlots || IsIndicator(id))
        return kImageRoom;
    const C_ImageValueRepresentation* image = mTable.GetImage(id);
    return image ? image->GetWidth() + kGap : 0;
}

int32_t C_Gui_TabStampTree::GetTextLeft(const Node& node) const
{
    int32_t x = GetLevelX(node) + GetButtonRoom() + kGap;
    for (const int32_t id : node.mImages)
        x += GetImageRoom(id);
    // The texts of siblings begin below each other.
    if (hasFixedImageSlots && node.mParent)
        x += (node.mParent->mMostImages - static_cast<int32_t>(node.mImages.size())) * kImageRoom;
    return x;
}

// Tests the horizontal position alone; the caller has already found the row. imageIndex is written
// just for Part::Image.
C_Gui_TabStampTree::Part C_Gui_TabStampTree::HitTestNode(int32_t row, int32_t x, int32_t* imageIndex) const
{
    const Node* node = GetNode(row);
    const CRect cell = mTable.GetCellRect(mColumn, row);
    if (!node || cell.IsRectEmpty())
        return Part::None;
    x -= cell.left + GetMargins().left;
    // The right end of the button's zone. The zone starts one indent before the level: with an
    // indent of 20, depth 1 and no extra room it covers 0 to 21, the gap of 2 included.
    int32_t end = GetLevelX(*node) + GetButtonRoom() + kGap;
    if (x < end - indent - GetButtonRoom() - kGap)
        return Part::None;
    if (x < end)
        return ShowsButton(*node) ? Part::Button : Part::None;
    for (size_t i = 0; i < node->mImages.size(); ++i) {
        end += GetImageRoom(node->mImages[i]);
        if (x < end) {
            if (imageIndex)
                *imageIndex = static_cast<int32_t>(i);
            return Part::Image;
        }
    }
    constexpr WidgetLength kBesideText{8};
    // The const_cast is needed because GetText is not a const method.
    const int32_t width = MeasureTextWidth(const_cast<Node*>(node)->GetText(), *node);
    return x < GetTextLeft(*node) + width + kBesideText ? Part::Text : Part::Beside;
}

// --- Measures and painting ------------------------------------------------------------------------------------------

int32_t C_Gui_TabStampTree::GetStandardHeight() const
{
    const S_CellMargins margins = GetMargins();
    // Room for a line of text, an image or the button, whichever is highest, so that rows are not
    // cut when just one of them is large.
    return std::max({C_Gui_TabStamp::GetStandardHeight(), margins.top + kImageSize + margins.bottom,
                     GetTreeBoxSize() + kAroundButton});
}

int32_t C_Gui_TabStampTree::MeasureContent(C_Gui_TabField& cell, int32_t width, bool focused, bool selected)
{
    const Node& node = static_cast<const Node&>(cell);
    // The text wraps in what remains to the right of the images, so a deeper node can become
    // higher at the same column width.
    int32_t height = C_Gui_TabStamp::MeasureContent(cell, width - GetTextLeft(node), focused, selected);
    for (const int32_t id : node.mImages) {
        // Pictures in fixed slots and indicators do not raise the height here; the minimum of
        // kImageSize below stands in for them.
        const C_ImageValueRepresentation* image = hasFixedImageSlots || IsIndicator(id) ? nullptr : mTable.GetImage(id);
        height = std::max(height, image ? image->GetHeight() : 0);
    }
    return std::max<int32_t>({height, kImageSize, GetTreeBoxSize() + kAroundButton});
}

int32_t C_Gui_TabStampTree::GetHeight(const Node& node, int32_t width) const
{
    // MeasureContent is neither const nor takes a const cell, hence the casts. Focus and selection
    // are passed on as they are now, so the height matches the state being painted.
    return const_cast<C_Gui_TabStampTree*>(this)->MeasureContent(const_cast<Node&>(node), width, mTable.HasFocus(),
                                                                 mTable.IsRowSelected(node.GetRow()));
}

// Button, pictures and text stand beside each other, also in rows that are higher than they.
CRect C_Gui_TabStampTree::PlaceNode(const Node& node, CRect content) const
{
    // Returns the part of the content in which all parts are centred. Centred cells use the whole
    // of it. For a node of height 20 in content of 60, the spare 40 is cut off above when aligned
    // to the bottom, else below.
    const int32_t alignment = GetAlignment();
    if (alignment & DT_VCENTER)
        return content;
    const int32_t room = std::max(content.Height() - GetHeight(node, content.Width()), 0);
    (alignment& DT_BOTTOM ? content.top += room : content.bottom -= room);
    return content;
}

int32_t C_Gui_TabStampTree::GetElementLeft(const C_Gui_TabField& cell) const
{
    constexpr WidgetLength kBeforeElement{3};
    // Measured from the edge of the cell, so the margin is added; GetTextLeft counts from the
    // content.
    return GetMargins().left + GetTextLeft(static_cast<const Node&>(cell)) + kBeforeElement;
}

int32_t C_Gui_TabStampTree::GetContentWidth(C_Gui_TabField& cell) const
{
    return GetTextLeft(static_cast<const Node&>(cell)) + C_Gui_TabStamp::GetContentWidth(cell) + 1;
}

void C_Gui_TabStampTree::PaintContent(const S_CellPaint& whole, C_Gui_TabField& cell)
{
    // The casts below hold for nodes alone, and the column may contain other cells.
    if (cell.GetKind() != C_Gui_TabField::Kind::TreeNode)
        return;
    const Node& node = static_cast<const Node&>(cell);
    S_CellPaint paint = whole;
    paint.content = PlaceNode(node, whole.content);
    const int32_t middle = paint.content.CenterPoint().y;
    const int32_t left = paint.content.left;
    const int32_t textLeft = left + GetTextLeft(node);
    // The row already has the colour of the selection, so the part left of the text is filled
    // again with the ordinary background, or that of alternate rows.
    if (paint.selected) { // only the text is marked, not the lines and pictures
        COLORREF text, back;
        mTable.GetCellColors(this, &cell, text, back);
        if (paint.alternate && IsPlainRgb(mTable.colours.alternateBack))
            back = mTable.colours.alternateBack;
        FillSolid(paint.dc,
                  CRect(paint.rect.left, paint.rect.top, std::min<int>(textLeft, paint.rect.right), paint.rect.bottom),
                  back);
    }
    // From back to front: boxes fill their areas, lines run over them, and the button covers the
    // crossing of the lines.
    PaintObjectBoxes(paint, node);
    PaintLines(paint, node, left, middle);
    if (ShowsButton(node))
        PaintNodeButton(paint.dc, GetButtonCentre(node, paint.content), node.isExpanded);
    PaintImages(paint, node);
    // An embedded element takes the place of the text, while lines, button and images remain.
    if (PaintEmbeddedElement(paint, cell))
        return;

    S_CellPaint text = paint;
    text.content.left = textLeft;
    if (text.content.IsRectEmpty())
        return;
    // The pictures may be higher than the text beside them.
    const int32_t height = C_Gui_TabStamp::MeasureContent(cell, text.content.Width(), paint.focused, paint.selected);
    if (text.content.Height() > height && !(GetAlignment() & DT_VCENTER)) {
        text.content.top += VerticalOffset(DT_VCENTER, text.content.Height(), height);
        text.content.bottom = text.content.top + height;
    }
    PaintText(text, cell, static_cast<UINT>(GetDrawTextMode()));
}

void C_Gui_TabStampTree::PaintLines(const S_CellPaint& paint, const Node& node, int32_t left, int32_t middle) const
{
    // An indent narrower than the button leaves no room for lines between the levels.
    if (!hasLines || indent < GetTreeBoxSize())
        return;
    // Nothing is above the first row, so its line starts at the node.
    const int32_t top = node.GetRow() == 0 ? middle : paint.rect.top;
    // Without an indent for the top level there is no space to draw level 0 in, so lines start at
    // level 1.
    const int32_t firstLevel = indentsTopLevel ? 0 : 1;
    const int32_t bottom = paint.rect.bottom + mTable.GetLineHeight();
    // The middle of the indent before a level. With an indent of 20 and firstLevel 1, level 2 lies
    // at left + 30, which is also the centre of the button when it needs no extra room.
    const auto x = [&](int32_t level) { return left + indent * (level - firstLevel) + indent / 2; };
    // The line to the children begins below the node, or at once if only its siblings have pictures.
    if (node.isExpanded && !node.GetChildren().empty()) {
        // The parent can be used unchecked: a node with a row has at least the root above it.
        const bool hasGap = node.mImages.empty() && node.mParent->mMostImages > 0;
        const int32_t first = hasGap ? middle : middle + GetHeight(node, paint.content.Width()) / 2;
        if (hasGap)
            FillSolid(paint.dc, left + GetLevelX(node), middle, indent, 1, kLineColour);
        FillSolid(paint.dc, x(node.GetDepth() + 1), first, 1, std::max(bottom - first, 0), kLineColour);
    }
    for (int32_t level = firstLevel; level <= std::min(node.GetDepth(), kDeepestLine); ++level) {
        // A set bit means that a later sibling follows at this level, so the line passes through
        // the whole row.
        if (node.mLineBits >> level & 1)
            FillSolid(paint.dc, x(level), top, 1, bottom - top, kLineColour);
    }
    if (node.GetDepth() < firstLevel)
        return;
    // The last sibling has no bit for its own level, so this piece joins it to the line above, and
    // the next one leads across to the node.
    FillSolid(paint.dc, x(node.GetDepth()), top, 1, middle - top + 1, kLineColour);
    FillSolid(paint.dc, x(node.GetDepth()), middle, indent / 2, 1, kLineColour);
}

CPoint C_Gui_TabStampTree::GetButtonCentre(const Node& node, const CRect& content) const
{
    // Half an indent before the level, moved right by half the extra room. With an indent of 8 and
    // 7 of extra room, a node at depth 1 has its button at 8 - 4 + 3 = 7.
    return CPoint(content.left + GetLevelX(node) - indent / 2 + GetButtonRoom() / 2, content.CenterPoint().y);
}

void C_Gui_TabStampTree::PaintNodeButton(HDC dc, const CPoint& centre, bool expanded) const
{
    // Index 0 is the picture of a closed node, 1 that of an open one. Without a picture the
    // standard expander is drawn.
    if (C_ImageValueRepresentation* image = mTable.GetImage(mTable.options.treeImages[expanded ? 1 : 0])) {
        image->Draw(dc, centre.x - image->GetWidth() / 2, centre.y - image->GetHeight() / 2);
        return;
    }
    const int32_t size = GetTreeBoxSize();
    DrawExpander(dc, centre.x - size / 2, centre.y - size / 2, expanded);
}

CRect C_Gui_TabStampTree::PlaceImage(int32_t id, int32_t x, const CRect& content) const
{
    CSize size(kImageSize, kImageSize);
    if (id == Node::kUnchecked || id == Node::kChecked) {
        x += ScaleWidgetSize(3);
        size = CSize(GetBoxSize() + 2, GetBoxSize() + 2);
    } else if (IsIndicator(id)) {
        x += ScaleWidgetSize(2);
        size = CSize(GetRingSize(), GetRingSize());
    } else if (const C_ImageValueRepresentation* image = mTable.GetImage(id); !image) {
        // The empty rectangle tells the callers that there is nothing to draw for this id.
        return {};
    } else if (!hasFixedImageSlots) {
        size = CSize(image->GetWidth(), image->GetHeight());
    }
    const int32_t y = content.CenterPoint().y - size.cy / 2;
    // A picture higher than the content starts at its top instead of above it: with the top at
    // 100, a height of 20 and a picture of 32, y would be 94 and becomes 100.
    return CRect(CPoint(x, IsIndicator(id) || hasFixedImageSlots ? y : std::max<int>(y, content.top)), size);
}

void C_Gui_TabStampTree::PaintImages(const S_CellPaint& paint, const Node& node) const
{
    int32_t x = paint.content.left + GetLevelX(node) + GetButtonRoom() + kGap;
    for (const int32_t id : node.mImages) {
        if (x >= paint.content.right - 1)
            break;
        const CRect place = PlaceImage(id, x, paint.content);
        // Moves on before the check for an empty place, so that a missing picture still keeps its
        // fixed slot.
        x += GetImageRoom(id);
        // Also guards the code below, which uses the image without a null check: PlaceImage
        // returns an empty place when there is none.
        if (place.IsRectEmpty())
            continue;
        S_Indicator indicator;
        // The place of a check box is 2 larger than the box itself, so its width cannot serve as
        // the size; for a ring the two agree.
        indicator.size = id <= Node::kChecked ? GetBoxSize() : place.Width();
        indicator.value = id == Node::kChecked || id == Node::kChosen;
        indicator.isEnabled = !IsCellReadOnly(&node);
        if (id == Node::kUnchecked || id == Node::kChecked)
            DrawCheckBox(paint.dc, place.left, place.top, indicator);
        else if (IsIndicator(id))
            DrawRadioRing(paint.dc, place.left, place.top, indicator);
        else if (C_ImageValueRepresentation* image = mTable.GetImage(id);
                 place.Size() != CSize(image->GetWidth(), image->GetHeight()))
            image->DrawStretched(paint.dc, place.left, place.top, place.Width(), place.Height());
        else
            image->Draw(paint.dc, place.left, place.top);
    }
}

// Repeats the layout used for painting, so the rectangles match what is on screen. They stay empty
// if the row has no node or no visible area.
C_Gui_TabStampTree::S_NodeParts C_Gui_TabStampTree::FindParts(int32_t row) const
{
    S_NodeParts parts;
    const Node* node = GetNode(row);
    CRect content = mTable.GetCellRect(mColumn, row);
    if (!node || content.IsRectEmpty())
        return parts;
    const S_CellMargins margins = GetMargins();
    // The extra space under the last row of a subtree is not part of the node and must not shift
    // its centre.
    content.DeflateRect(margins.left, margins.top, margins.right, margins.bottom + node->GetExtraBottomSpace());
    content = PlaceNode(*node, content);
    if (ShowsButton(*node)) {
        const int32_t size = GetTreeBoxSize();
        parts.button = CRect(GetButtonCentre(*node, content) - CSize(size / 2, size / 2), CSize(size, size));
    }
    int32_t x = content.left + GetLevelX(*node) + GetButtonRoom() + kGap;
    // The result has a fixed number of places; further images are left out.
    for (size_t i = 0; i < std::min(node->mImages.size(), std::size(parts.images)); ++i) {
        parts.images[i] = PlaceImage(node->mImages[i], x, content);
        parts.imageIds[i] = node->mImages[i];
        x += GetImageRoom(node->mImages[i]);
    }
    return parts;
}

// A box lies around a node and all below it, beside the node's button; those of ancestors enclose those of descendants.
void C_Gui_TabStampTree::PaintObjectBoxes(const S_CellPaint& paint, const Node& node) const
{
    // From the node up to its top-level ancestor, without the root; painted in reverse so that
    // inner boxes lie over outer ones.
    std::vector<const Node*> chain;
    for (const Node* each = &node; each && each != mRoot.get(); each = each->mParent)
        chain.push_back(each);
    const bool hasBoxes =
        std::any_of(chain.begin(), chain.end(), [](const Node* each) { return each->GetObjectBox(); });
    C_Gui_TabRow& row = *mTable.GetRow(node.GetRow());
    if (!hasBoxes) {
        // Removes what an earlier painting left on the row, in case its boxes have since been
        // taken away.
        row.SetDecoration(nullptr);
        return;
    }
    auto decoration = std::make_unique<C_Gui_TabObjBoxAppearance>();
    // The next visible row decides which boxes end here; closed and hidden nodes in between do not
    // count.
    const Node* below = GetNode(mTable.GetPositions().NextShown(node.GetRow()));
    const int32_t height = paint.rect.Height();
    int32_t top = 0;
    int32_t bottom = 0;
    int32_t x = paint.content.left + (indentsTopLevel ? indent : 0) - (indent - GetTreeBoxSize()) / 4;
    std::for_each(chain.rbegin(), chain.rend(), [&](const Node* owner) {
        const C_Gui_TabObjBoxAppearance* box = owner->GetObjectBox();
        // The position advances for ancestors without a box too, since each level takes one
        // indent.
        const int32_t left = std::max<int32_t>(std::exchange(x, x + indent), paint.rect.left);
        if (!box)
            return;
        const bool hasFrame = box->frameColour != kUnsetColour;
        bool endsHere = true;
        // The box ends in this row unless its owner is the next shown node or one of that node's
        // ancestors.
        for (const Node* next = below; next; next = next->mParent)
            endsHere &= next != owner;
        if (owner == &node)
            top += box->spacing;
        // Insets add up from the outside inwards. If two nested boxes with a spacing of 3 both end
        // here, the outer stops 3 above the bottom of the row and the inner 6.
        if (endsHere)
            bottom += box->spacing;
        if (box->backColour != kUnsetColour) {
            const COLORREF colour = paint.selected ? paint.background : box->backColour;
            // Records the same measures as are painted, counted from the top of the row, so the
            // row keeps a description of its boxes.
            decoration->bands.push_back({top, height - top - bottom, colour});
            FillSolid(paint.dc, left, paint.rect.top + top, paint.rect.right - left, height - top - bottom, colour);
        }
        if (!hasFrame)
            return;
        FillSolid(paint.dc, left, paint.rect.top + top, box->frameWidth, height - top - bottom, box->frameColour);
        decoration->ends.push_back({top, height - top - bottom, box->frameColour, box->frameWidth});
        const auto edge = [&](int32_t y) {
            decoration->frames.push_back({y, box->frameWidth, box->frameColour});
            FillSolid(paint.dc, left, paint.rect.top + y, paint.rect.right - left, box->frameWidth, box->frameColour);
        };
        // The upper edge belongs to the owner's own row and the lower edge to the last shown row
        // of its subtree; rows between them get the left side alone.
        if (owner == &node)
            edge(top);
        if (endsHere)
            edge(height - bottom - box->frameWidth);
    });
    row.SetDecoration(std::move(decoration));
}

// --- Editing --------------------------------------------------------------------------------------------------------

CWnd* C_Gui_TabStampTree::ShowEditor(const CRect& rect, C_Gui_TabField& cell, UINT key, bool)
{
    const Node& node = static_cast<const Node&>(cell);
    // The row must have been current before the press, so the click that selects a node does not
    // open the editor as well.
    if (!node.isTextEditable || !mTable.GetSelection().WasCurrentWhenPressed(cell.GetRow()))
        return nullptr;
    C_Gui_TabWgtMaskEditline& editor = mTable.GetEdit().GetMaskEditor();
    editor.SetLeftInset(kTextInset);
    editor.Prepare(*this, cell, isReadOnly);
    // The editor begins empty, and loading the text is handed to Show as a callback together with
    // the key.
    editor.BeginEmpty(FindMaskFor(cell, {}));
    CRect text = rect;
    text.left += GetTextLeft(node);
    editor.Show(text, key, [&] { editor.ShowText(FindMaskFor(cell, cell.GetText()), cell.GetText()); });
    return &editor;
}

void C_Gui_TabStampTree::RefreshEditor()
{
    // Skipped while the editor already holds the cell's text, so it is not loaded again without
    // need.
    if (C_Gui_TabField* cell = mTable.GetEdit().GetCell(); cell && GetEditorText() != cell->GetText())
        mTable.GetEdit().GetMaskEditor().ShowText(FindMaskFor(*cell, cell->GetText()), cell->GetText());
}

void C_Gui_TabStampTree::MoveEditor(const CRect& rect)
{
    CRect text = rect;
    // An empty rectangle is passed on unchanged, and the edited cell is not looked at in that
    // case.
    if (!rect.IsRectEmpty())
        text.left += GetTextLeft(static_cast<const Node&>(*mTable.GetEdit().GetCell()));
    C_Gui_TabStamp::MoveEditor(text);
}

C_StringU C_Gui_TabStampTree::GetEditorText() const
{
    return mTable.GetEdit().GetMaskEditor().GetCellText();
}

void C_Gui_TabStampTree::TakeEditorValue(bool& changed)
{
    // With no cell being edited, changed keeps the value that the caller gave it.
    if (C_Gui_TabField* cell = mTable.GetEdit().GetCell())
        TakeEditorText(*cell, changed);
}

// --- Nodes ----------------------------------------------------------------------------------------------------------

C_Gui_TabFieldTableTreeNode::C_Gui_TabFieldTableTreeNode(C_Gui_TabStampTree& stamp)
    : C_Gui_TabField(stamp.GetTable(), Kind::TreeNode)
    , mStamp(stamp)
{
    // A new node knows its column but has row -1 until RebuildTree puts it there. The root keeps
    // -1.
    SetPlace(stamp.GetColumnIndex(), -1);
}

C_Gui_TabFieldTableTreeNode::~C_Gui_TabFieldTableTreeNode()
{
    // The column holds plain pointers, so the node must take itself out before it goes. The column
    // may already be gone.
    if (C_Gui_TabColumn* column = GetTable().GetColumn(GetColumn()))
        column->DropField(*this);
    const auto found = mStamp.mNodesByKey.find(key);
    // Another node may have been registered under the same key since; its entry has to stay.
    if (found != mStamp.mNodesByKey.end() && found->second == this)
        mStamp.mNodesByKey.erase(found);
}

// Takes ownership. Set the key beforehand if the node is to be found by it before the next
// RebuildTree, which registers the keys again.
Node& C_Gui_TabFieldTableTreeNode::AddChild(std::unique_ptr<C_Gui_TabFieldTableTreeNode> child)
{
    child->mParent = this;
    if (child->key != 0)
        mStamp.mNodesByKey[child->key] = child.get();
    mChildren.Change().push_back(std::move(child));
    return *mChildren.Get().back();
}

std::unique_ptr<Node> C_Gui_TabFieldTableTreeNode::Detach()
{
    // The root and nodes already detached have no parent and yield null.
    if (!mParent)
        return nullptr;
    auto& siblings = mParent->mChildren.Change();
    const auto self =
        std::find_if(siblings.begin(), siblings.end(), [&](const auto& each) { return each.get() == this; });
    // Moved out before the erase, which would otherwise destroy the node. Column and key map still
    // point to it until the next RebuildTree or its destruction.
    std::unique_ptr<Node> node = std::move(*self);
    siblings.erase(self);
    mParent = nullptr;
    return node;
}

// Looks at open and closed alone, not at isHidden, and leaves out the node's own state.
bool C_Gui_TabFieldTableTreeNode::AreAncestorsExpanded() const
{
    for (const Node* node = mParent; node; node = node->mParent) {
        if (!node->isExpanded)
            return false;
    }
    return true;
}

bool C_Gui_TabFieldTableTreeNode::SetImage(int32_t slot, int32_t id)
{
    constexpr int32_t kMostImages = 64;
    const auto count = static_cast<int32_t>(mImages.size());
    // Clearing a slot beyond the end is refused, since there is nothing to clear.
    if (slot < 0 || slot >= kMostImages || (id < 0 && slot > count))
        return false;
    // Slots skipped over are filled with -1: setting slot 3 to 7 in {5} gives {5, -1, -1, 7}.
    // Clearing it again trims the list back to {5}.
    if (slot >= count)
        mImages.resize(static_cast<size_t>(slot) + 1, -1);
    mImages[static_cast<size_t>(slot)] = id;
    while (!mImages.empty() && mImages.back() < 1)
        mImages.pop_back();
    GetTable().CellChanged(*this);
    return true;
}

void C_Gui_TabFieldTableTreeNode::MoveImageSlot(int32_t from, int32_t to)
{
    const bool hasImage = from >= 0 && from < static_cast<int32_t>(mImages.size());
    // Copies first and clears afterwards: moving slot 1 to 0 in {5, 7} gives {7, 7}, then {7}. An
    // empty source clears the target. The same move is made in all descendants.
    SetImage(to, hasImage ? mImages[static_cast<size_t>(from)] : -1);
    SetImage(from, -1);
    for (const auto& child : GetChildren())
        child->MoveImageSlot(from, to);
}

void C_Gui_TabFieldTableTreeNode::SetObjectBox(COLORREF frame, int32_t frameWidth, COLORREF background, int32_t spacing)
{
    mObjectBox.reset();
    // Zero for both colours and the width removes the box, whatever the spacing.
    if (frame != 0 || frameWidth != 0 || background != 0) {
        mObjectBox = std::make_unique<C_Gui_TabObjBoxAppearance>();
        mObjectBox->frameColour = frame;
        mObjectBox->frameWidth = frameWidth;
        mObjectBox->backColour = background;
        mObjectBox->spacing = spacing;
    }
    GetTable().Invalidate();
}

void C_Gui_TabFieldTableTreeNode::SortChildren(const Comparison& comparison)
{
    if (GetChildren().empty())
        return;
    auto& children = mChildren.Change();
    // Sorts one level; Collect calls it for each node. Being stable, it leaves equal children in
    // their previous order.
    std::stable_sort(children.begin(), children.end(),
                     [&](const auto& first, const auto& second) { return comparison(*first, *second) < 0; });
}

void C_Gui_TabFieldTreeTreeNode::SetCell(int32_t index, std::unique_ptr<C_Gui_TabField> cell)
{
    if (index < 0)
        return;
    auto& cells = mCells.Change();
    // Grows with null cells: setting index 3 in an empty list leaves 0 to 2 null. A cell already
    // at the index is destroyed by the assignment.
    if (index >= static_cast<int32_t>(cells.size()))
        cells.resize(static_cast<size_t>(index) + 1);
    cells[static_cast<size_t>(index)] = std::move(cell);
}

} // namespace client
