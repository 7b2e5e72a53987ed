// Trees. The value of their column has a part for each node from the top, with "|" after it: a dot for each level, the
// key, "+" if it is open or "-" if it is closed, and the text. The user drags nodes among their siblings, and the
// server moves them there.

#include "tests/control/game/lists.h"

#include "tests/control/game/hand.h"

#include "sample/elements/tree.h"

#include "platform/system/code_pages.h"
#include "platform/window/window.h"
#include "table_elements/tree.h"

#include <algorithm>

namespace game {

using namespace sample;

namespace trees {

constexpr int32_t kWidth = 140, kDrop = 323;
constexpr int32_t kAnswered[] = {kDrop};

// Writes each node before its children, so an open node 1 "Ada" with the child 2 "Ben" gives
// "1+Ada|.2 Ben|". A node without children gets a space as its state, and its isOpen is not read.
// A node with children must have isOpen set, since it is dereferenced.
std::string Write(const std::vector<S_Node>& nodes, size_t depth = 0)
{
    std::string value;
    for (const S_Node& node : nodes) {
        const char* const state = node.children.empty() ? " " : *node.isOpen ? "+" : "-";
        value += std::string(depth, '.') + std::to_string(node.key) + state + node.text + '|';
        value += Write(node.children, depth + 1);
    }
    return value;
}

// Reads the nodes of one level, and all nodes below them.
std::vector<S_Node> Read(std::string_view& value, size_t depth = 0)
{
    // The view is shared by all levels of the recursion, and each node read is cut off its front.
    // A level ends at the first node with another number of dots, which is left for a caller. In
    // "1+Ada|.2 Ben|3 Cleo|" the inner call takes node 2, stops at node 3, and the outer loop goes
    // on with it.
    std::vector<S_Node> nodes;
    while (!value.empty() && value.find_first_not_of('.') == depth) {
        const size_t end = value.find('|');
        // A key is exactly one digit, followed by the state and the text. For ".2 Ben|" at depth
        // 1, end is 6, so the text starts at 3 and has 6 - 1 - 2 = 3 characters.
        nodes.push_back({.key = value[depth] - '0',
                         .text = std::string(value.substr(depth + 2, end - depth - 2)),
                         .isOpen = value[depth + 1] == '+',
                         .canBeRenamed = true});
        value.remove_prefix(end + 1);
        nodes.back().children = Read(value, depth + 1);
    }
    return nodes;
}

// Takes the view by value, because Read needs one that it can use up.
std::vector<S_Node> NodesOf(std::string_view value)
{
    return Read(value);
}

// Counts place down over the nodes in the order in which Write lists them, including those below
// closed nodes. The reference carries the count through the recursion: with node 1, its child 2
// and then node 3, place 2 finds node 3. Afterwards place is used up, and the result is null if
// there are too few nodes.
S_Node* FindNode(std::vector<S_Node>& nodes, int64_t& place)
{
    for (S_Node& node : nodes) {
        if (place-- == 0)
            return &node;
        if (S_Node* const found = FindNode(node.children, place))
            return found;
    }
    return nullptr;
}

std::string ChooseNodes(Dice& dice, const std::string&)
{
    constexpr const char* kTexts[] = {"Ada", "Ben", "Cleo", "two words"};
    std::string keys = "1234567";
    std::vector<S_Node> nodes;
    // There are at most as many nodes as keys, and each key is erased once used, so keys are
    // unique and do not run out.
    for (int count = 1 + dice.UpTo(keys.size()); count > 0; --count) {
        std::vector<S_Node>* siblings = &nodes;
        // Goes down along the last node of each level and stops early at an empty one. New nodes
        // are thus added only at the end of the tree. The pointer is found anew for every node, as
        // push_back may move the vectors' contents.
        for (int depth = dice.UpTo(3); depth > 0 && !siblings->empty(); --depth)
            siblings = &siblings->back().children;
        const auto key = keys.begin() + dice.UpTo(keys.size());
        siblings->push_back({.key = *key - '0', .text = dice.Pick(kTexts), .isOpen = dice.OneIn(2)});
        keys.erase(key);
    }
    return Write(nodes);
}

// All dragged nodes have the same parent.
bool MoveNodes(std::vector<S_Node>& siblings, const std::vector<int32_t>& keys, int32_t behind)
{
    const auto isDragged = [&keys](const S_Node& node) { return std::ranges::count(keys, node.key) > 0; };
    // Searches for the level that holds the dragged nodes, and stops at the first subtree where
    // the move succeeded. The result is false if no level has them.
    if (std::ranges::none_of(siblings, isDragged))
        return std::ranges::any_of(siblings, [&](S_Node& node) { return MoveNodes(node.children, keys, behind); });
    const auto isBehind = [behind](const S_Node& node) { return node.key == behind; };
    auto place = std::ranges::find_if(siblings, isBehind);
    // If no sibling has the key in behind, the nodes go to the front.
    place = place == siblings.end() ? siblings.begin() : place + 1;
    // Gathers the dragged nodes on both sides of place without changing their order or that of the
    // others. Dragging 1 and 5 behind 3 in 1 2 3 4 5 turns the first part into 2 3 1 and the
    // second into 5 4, which gives 2 3 1 5 4.
    std::stable_partition(siblings.begin(), place, std::not_fn(isDragged));
    std::stable_partition(place, siblings.end(), isDragged);
    return true;
}

void OpenAll(std::vector<S_Node>& nodes)
{
    for (S_Node& node : nodes) {
        node.isOpen = true;
        OpenAll(node.children);
    }
}

std::optional<std::string> ToldNodes(const S_Event& event, const std::string& known)
{
    std::vector<S_Node> nodes = NodesOf(known);
    // A drop that moves nothing falls through to the check of the codes below, which returns
    // nothing for it.
    if (event.code == kDrop && MoveNodes(nodes, event.GetNodes(), event.GetRow()))
        return Write(nodes);
    const bool opens = event.code == COM_TREE_NodeExpand;
    if (!opens && event.code != COM_TREE_NodeCollapse && event.code != COM_TAB_ContentChanged)
        return {};
    // opens serves as an index: the place of the node is number 1 when a node opens, but number 0
    // for the other events.
    int64_t place = event.GetNumber(opens);
    S_Node* const node = FindNode(nodes, place);
    if (!node) // the node was removed while the client had a question
        return {};
    if (event.code == COM_TAB_ContentChanged)
        node->text = event.GetText();
    else
        node->isOpen = opens;
    // When a node opens, number 0 tells whether everything below it opens as well.
    if (opens && event.GetNumber() != 0)
        OpenAll(node->children);
    return Write(nodes);
}

// Builds the same structure from the grid's nodes that NodesOf builds from text, so Write can
// produce comparable values. The grid's nodes have no key, which is why the column is asked for
// its own node.
std::vector<S_Node> ShownBelow(const C_Feme_TreeColumn& column, const C_Gui_TabFieldTableTreeNode& node)
{
    std::vector<S_Node> nodes;
    for (const auto& child : node.GetChildren())
        nodes.push_back({.key = column.FindNode(child.get())->GetId(),
                         .text = platform::Utf8FromWide(child->GetText().GetView()),
                         .children = ShownBelow(column, *child),
                         .isOpen = child->isExpanded});
    return nodes;
}

std::string ShownNodes(const C_Client__Element& element)
{
    const auto& column = dynamic_cast<const C_Feme_TreeColumn&>(element);
    // The root is only the container of the top nodes and does not appear in the value.
    return Write(ShownBelow(column, column.GetGridColumn()->GetStamp().AsTreeStamp()->GetRoot()));
}

constexpr S_Kind kColumns[] = {
    {.name = "column of nodes",
     .make = [](int32_t id, const std::string& value) -> Element {
         return NodeColumn(id, "Nodes", ColumnWidth(id, kWidth), NodesOf(value));
     },
     .choose = ChooseNodes,
     .set = [](const std::string& value) { return NodeColumn::Nodes(NodesOf(value)); },
     .shown = ShownNodes,
     .told = ToldNodes,
     .holdsTyping = true,
     .attributes = 0,
     .isAnswered = true,
     .answeredCodes = kAnswered},
};

constexpr S_Kind kKinds[] = {
    {.name = "tree",
     .height = 85,
     .make = [](int32_t id, const std::string&) -> Element { return Tree(id).Framed().Reports(Tree::kDrops); },
     .attributes = Element::kColouredFrame.attributes | Table::kLines.attributes,
     .parts = kColumns,
     .remark = [](Dice&, int32_t id, const std::string&) { return Table::CellTips(id + 1, {"Tip"}); },
     .handles = FindColumnBorders},
};

} // namespace trees

// Opens, closes and drags nodes.
std::string ActOnNodes(Dice& dice, std::span<const HWND> windows)
{
    constexpr S_Key kKeys[] = {
        {"Left", VK_LEFT}, {"Right", VK_RIGHT}, {"+", VK_ADD}, {"-", VK_SUBTRACT}, {"*", VK_MULTIPLY}};
    // Some turns go to the actions of ordinary tables, since trees have columns and cells too.
    if (dice.OneIn(3))
        return ActOnTables(dice, windows);
    RECT rect{};
    GetWindowRect(dice.Pick(windows), &rect);
    // The height is at least 1 even for an empty window, so that the dice always have a place to
    // choose.
    const LONG height = std::max<LONG>(rect.bottom - rect.top, 1), x = rect.left + 40;
    const POINT from{x, rect.top + dice.UpTo(height)}, to{x, rect.top + dice.UpTo(height)};
    if (dice.OneIn(2)) {
        // The click must come before the key, which then acts on the node that the click has
        // chosen.
        hand::Click(from);
        return "clicks at " + std::to_string(x) + ", " + std::to_string(from.y) + " and " + PressOneOf(dice, kKeys);
    }
    // Both points have the same x, so the drag is vertical. They may also coincide, and then
    // nothing moves.
    hand::Drag(from, to);
    return "drags a node from " + std::to_string(from.y) + " to " + std::to_string(to.y);
}

const S_Cast kTrees{.kinds = trees::kKinds, .act = ActOnNodes, .hasAnchors = true, .holdsButton = true};

} // namespace game
