// Graphs. Their value has a part for each node, with "|" after it: the number, "*" if it is selected, "-" if it is
// collapsed, the place and the size, both with their depth. Two of the nodes contain fields.

#include "tests/control/game/lists.h"

#include "sample/elements/graph.h"

#include "views/pgv/viewer.h"

#include <algorithm>

namespace game {

using namespace sample;

namespace graphs {

// kGroup is the only node with a child, kInGroup. The numbers have one digit each, so sorting the
// written texts also sorts the nodes by number.
enum Node : int32_t { kFirstWithField = 1, kSecondWithField = 2, kPlain = 3, kGroup = 4, kInGroup = 5 };

struct S_Box
{
    int32_t id = 0;
    bool isSelected = false;
    // Is set for kGroup only, and means that kInGroup is not shown.
    bool hidesOthers = false;
    double x = 0, y = 0, z = 0, width = 0, height = 0, depth = 1;
    // Is meant for sending only: Write leaves it out, so boxes that come from Read have false
    // here.
    bool isAsBefore = false;
};
using Boxes = std::vector<S_Box>;

// Sorts the parts, so that the same nodes give the same text in whatever order they come. A
// selected, collapsed group at 30, 50 becomes "4*-30,50,0,64,30,1". As %g rounds to six
// significant digits, tiny errors from unscaling rarely show.
std::string Write(const Boxes& boxes)
{
    Cells cells;
    for (const S_Box& box : boxes) {
        char text[100];
        std::snprintf(text, sizeof text, "%d%c%c%g,%g,%g,%g,%g,%g", int{box.id}, box.isSelected ? '*' : ' ',
                      box.hidesOthers ? '-' : ' ', box.x, box.y, box.z, box.width, box.height, box.depth);
        cells.emplace_back(text);
    }
    std::ranges::sort(cells);
    return Join(cells);
}

Boxes Read(const std::string& value)
{
    Boxes boxes;
    for (const std::string& cell : Split(value)) {
        S_Box& box = boxes.emplace_back();
        char selected = 0, hides = 0;
        // %c does not skip blanks, so each mark takes exactly one character. This keeps the "-" of
        // a collapsed node apart from the sign of a negative x: "4 --5" is collapsed at -5, but "4
        // -5" is only at -5.
        std::sscanf(cell.c_str(), "%d%c%c%lf,%lf,%lf,%lf,%lf,%lf", &box.id, &selected, &hides, &box.x, &box.y, &box.z,
                    &box.width, &box.height, &box.depth);
        box.isSelected = selected == '*';
        box.hidesOthers = hides == '-';
    }
    return boxes;
}

// Returns null if there is no such node. The pointer leads into the vector, so adding or erasing
// boxes can make it invalid.
S_Box* Find(Boxes& boxes, int64_t id)
{
    const auto found = std::ranges::find(boxes, id, &S_Box::id);
    return found == boxes.end() ? nullptr : &*found;
}

// Serves as isIn for the panel and the field in this node, which depend on the node being in the
// graph's value.
template <int32_t kNode> bool Has(const std::string& value)
{
    Boxes boxes = Read(value);
    return Find(boxes, kNode);
}

std::vector<S_GraphNode> NodesOf(const Boxes& boxes)
{
    std::vector<S_GraphNode> nodes;
    for (const S_Box& box : boxes) {
        // kInGroup becomes a child of the node added last, so it must come directly after kGroup
        // and never without it. The values keep to this, since both are added and removed together
        // and the parts are sorted.
        std::vector<S_GraphNode>& siblings = box.id == kInGroup ? nodes.back().children : nodes;
        siblings.push_back({.id = box.id,
                            .text = "",
                            .x = box.x,
                            .y = box.y,
                            .width = box.width,
                            .height = box.height,
                            .z = box.z,
                            .isCollapsed = box.hidesOthers,
                            .isSelected = box.isSelected,
                            .isAsBefore = box.isAsBefore,
                            .depth = box.depth});
    }
    return nodes;
}

S_Box ChooseBox(Dice& dice, int32_t id)
{
    constexpr int32_t kStep = 10;
    S_Box box{.id = id, .isSelected = dice.OneIn(4), .width = 64, .height = 30};
    box.x = kStep * dice.UpTo(8);
    box.y = kStep * dice.UpTo(11);
    // The other nodes keep 64 by 30, which is just enough for the fields that MakeFieldInNode puts
    // into two of them.
    if (id == kPlain || id == kInGroup)
        box.width = box.height = 20;
    // This place is relative to the group. The node ends at 25, 25, so it fits into the 64 by 30
    // that a group has at first.
    if (id == kInGroup)
        box.x = box.y = 5;
    box.hidesOthers = id == kGroup && dice.OneIn(3);
    return box;
}

std::string ChooseBoxes(Dice& dice, const std::string&)
{
    Boxes boxes;
    for (const int32_t id : {kFirstWithField, kSecondWithField, kPlain, kGroup})
        if (!dice.OneIn(8))
            boxes.push_back(ChooseBox(dice, id));
    if (Find(boxes, kGroup))
        boxes.push_back(ChooseBox(dice, kInGroup));
    return Write(boxes);
}

// Adds, removes or changes one node.
std::string AlterBoxes(Dice& dice, const std::string& known, S_Change& change)
{
    Boxes boxes = Read(known);
    // All nodes count as unchanged at first. A box from ChooseBox has false here, so just the
    // replaced or added one is sent as new.
    for (S_Box& box : boxes)
        box.isAsBefore = true;
    const int32_t id = 1 + dice.UpTo(kGroup);
    const S_Box next = ChooseBox(dice, id);
    S_Box* const box = Find(boxes, id);
    if (box && dice.OneIn(4)) {
        // Without its group, kInGroup would have no parent in NodesOf, so it has to go as well.
        std::erase_if(boxes, [id](const S_Box& one) { return one.id == id || (id == kGroup && one.id == kInGroup); });
    } else if (box) {
        *box = next;
    } else {
        boxes.push_back(next);
        if (id == kGroup)
            boxes.push_back(ChooseBox(dice, kInGroup));
        // Restores the order that Read would give for the written value.
        std::ranges::sort(boxes, {}, &S_Box::id);
    }
    // The change and the returned value are made from the same boxes, so what is sent and what is
    // expected agree.
    change = Graph::Nodes(NodesOf(boxes));
    return Write(boxes);
}

// Changes the side from which the graph is seen, its scale, its axes, its grid, and whether nodes can be moved.
S_Change LookAnotherWay(Dice& dice, int32_t, const std::string&)
{
    const auto doubles = [](std::initializer_list<double> values) {
        // The values are copied into a vector because the array behind an initializer list is gone
        // by the time the buffer is written.
        return [values = std::vector<double>(values)](C_Buffer& buffer) {
            for (const double value : values)
                buffer.WriteDouble(value);
        };
    };
    constexpr uint32_t kView = 0x40000, kAxes = 0x80000, kFlags = 0x100000, kGrid = 0x200000, kLines = 0x400000;
    const double step = 10 * dice.UpTo(3), scale = 1 + dice.UpTo(2);
    switch (dice.UpTo(6)) {
    case 0:
        // Each axis is one bit of the number and is written as a byte of its own: 5 gives true,
        // false, true.
        return {kAxes, [axes = dice.UpTo(8)](C_Buffer& buffer) {
                    for (const int axis : {1, 2, 4})
                        buffer.WriteBoolByte(axes & axis);
                }};
    case 1: return {kFlags, [flags = dice.OneIn(3) ? 0 : 0x20](C_Buffer& buffer) { buffer.WriteInt8(flags); }};
    case 2: return {kGrid, doubles({step, step, step})};
    case 3: return {kLines, doubles({step, step, step})};
    default:
        return {kView, [side = dice.OneIn(2) ? 0 : dice.UpTo(6),
                        scales = doubles({scale, scale, scale, scale})](C_Buffer& buffer) {
                    WriteInt32s(buffer, {side, INT32_MAX});
                    scales(buffer);
                }};
    }
}

std::string ShownBoxes(const C_Client__Element& element)
{
    const C_Fe__PGVView& view = dynamic_cast<const C_Feme_PGV&>(element).GetView();
    Boxes boxes;
    for (const C_Fe__PGVGrafikNode* node : view.GetAllNodes()) {
        // Values hold unscaled numbers. Without this, a new scale from LookAnotherWay would look
        // as if nodes had moved or grown.
        const C_Point3D place = UnscaleVector(node->GetRelativePosition(), view.GetScale());
        const C_Point3D size = UnscaleVector(node->GetSize(), view.GetScale());
        boxes.push_back({node->GetId(), node->IsMarked(), false, place.x, place.y, place.z, size.x, size.y, size.z});
        // A collapsed group is recognised by its hidden inner node. Find must succeed here, so
        // GetAllNodes() has to give the group before that node.
        if (node->GetId() == kInGroup)
            Find(boxes, kGroup)->hidesOthers = !node->IsShown();
    }
    return Write(boxes);
}

// The centre and the lower right corner of each selected node, where it can be dragged.
std::vector<POINT> FindGrips(const C_Client__Element& element)
{
    const auto& graph = dynamic_cast<const C_Feme_PGV&>(element);
    std::vector<POINT> grips;
    for (const C_Fe__PGVGrafikNode* node : graph.GetView().GetMarkedNodes()) {
        const RECT& rect = node->GetScreenRect();
        grips.push_back({(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2});
        grips.push_back({rect.right + 3, rect.bottom + 3});
    }
    // The rectangles do not take scrolling into account: with a scroll position of 0, 20, a centre
    // at 62, 65 is at 62, 45 in the window.
    const POINT scroll = graph.GetScrollPosition();
    for (POINT& grip : grips) {
        grip = {grip.x - scroll.x, grip.y - scroll.y};
        platform::ClientToScreen(graph.m_hWnd, &grip);
    }
    return grips;
}

std::optional<std::string> ToldBoxes(const S_Event& event, const std::string& known)
{
    Boxes boxes = Read(known);
    if (event.code == COM_PGV_SelectNode) {
        // The event names the whole selection, so a node that it does not name loses its mark.
        for (S_Box& box : boxes)
            box.isSelected = std::ranges::count(event.GetSelected(), box.id) > 0;
        return Write(boxes);
    }
    S_Box* const box = event.code == COM_PGV_PosSizeChanged ? Find(boxes, event.GetNumber(0)) : nullptr;
    if (!box) // the node was removed while the client was waiting
        return {};
    constexpr int64_t kPlace = 4, kSize = 8;
    size_t next = 0;
    // Reads the texts one after the other. With both bits set, the place is in texts 0 to 2 and
    // the size in 3 to 5; with kSize alone, the size is in 0 to 2. The place must therefore be
    // read first.
    const auto number = [&] { return std::stod(event.GetText(next++)); };
    if (event.GetNumber(2) & kPlace) {
        box->x = number();
        box->y = number();
        box->z = number();
    }
    if (event.GetNumber(2) & kSize) {
        box->width = number();
        box->height = number();
        box->depth = number();
    }
    return Write(boxes);
}

// --- The fields in nodes ---------------------------------------------------------------------------------------------

template <int32_t kNode>
constexpr S_Kind kPanelInNode{
    .name = "panel in a node",
    .make = [](int32_t id, const std::string&) -> Element { return NodePanel(id, id + 1 - 2 * kNode, kNode); },
    .attributes = 0,
    .isIn = Has<kNode>,
};

// Takes over a usual kind of field and changes only what depends on the node. The field belongs to
// the element before it, id - 1, which has to be the panel of the same node.
template <int32_t kNode, size_t kPlace> S_Kind MakeFieldInNode()
{
    S_Kind kind = GetFieldKinds()[kPlace];
    kind.make = [](int32_t id, const std::string& value) -> Element {
        // With a margin of 5 on each side, 54 by 20 fills a node of 64 by 30.
        return GetFieldKinds()[kPlace].make(id, value).At(5, 5, 54, 20).In(id - 1);
    };
    kind.canBeHidden = true;
    kind.isIn = Has<kNode>;
    return kind;
}

// These are indexes into GetFieldKinds(), so they depend on its order.
constexpr size_t kTextField = 0, kCombo = 3;
// The order matters, as the ids are counted from it. If the graph is 10, the panels are 11 and 13
// and the fields 12 and 14. A panel finds the graph by id + 1 - 2 * kNode: 11 + 1 - 2 and 13 + 1 -
// 4 both give 10.
const S_Kind kParts[] = {kPanelInNode<kFirstWithField>, MakeFieldInNode<kFirstWithField, kTextField>(),
                         kPanelInNode<kSecondWithField>, MakeFieldInNode<kSecondWithField, kCombo>()};

const S_Kind kKinds[] = {
    {.name = "graph",
     .height = 144,
     .make = [](int32_t id, const std::string& value) -> Element { return Graph(id, NodesOf(Read(value))); },
     .choose = ChooseBoxes,
     .set = [](const std::string& value) { return Graph::Nodes(NodesOf(Read(value))); },
     .shown = ShownBoxes,
     .told = ToldBoxes,
     .parts = kParts,
     .remark = LookAnotherWay,
     .handles = FindGrips,
     .alter = AlterBoxes},
};

} // namespace graphs

const S_Cast kGraphs{.kinds = graphs::kKinds, .holdsButton = true};

} // namespace game
