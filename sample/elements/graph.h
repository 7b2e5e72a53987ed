#pragma once

#include "sample/element.h"
#include "sample/node_pictures.h"
#include "sample/scale.h"

#include "base/records/archive.h"

#include <optional>

namespace sample {

// A box in a graph. Its coordinates are relative to its parent; y grows upwards, and boxes with a larger z are in
// front.
struct S_GraphNode
{
    int32_t id;
    std::string text; // the text on the box; a node without text is only a frame
    double x = 0;
    double y = 0;
    double width = 100;
    double height = 40;
    double z = 0;
    int32_t pictureId = kNone;
    int16_t font = 1; // an id of Commands::Fonts; the size of a label is in pixels
    bool isCollapsed = false;
    bool isSelected = false;
    std::string tip;
    std::vector<S_GraphNode> children;
    bool isAsBefore = false; // true: the client keeps the node as it is, also where the user has moved it
    double depth = 1;
    double lowest = INT32_MIN; // the user can't move the node below this x or y
    bool fitsPanel = false;    // the node takes the size of the NodePanel in it
};

// Boxes that the user selects, moves and resizes. A NodePanel puts other elements into a box.
class Graph : public ElementOf<Graph>
{
public:
    enum class Side : int32_t { Front, Right, Behind, Left, Above, Below };

    static constexpr Report<Graph> kHover{0x8000}; // an event when the mouse is over another node
    // An event when the mouse button is pressed; otherwise when it is released.
    static constexpr Look<Graph> kTellsOnPress{0x4000};

    static constexpr S_EventFields kEvents[] = {{client::COM_PGV_SelectNode, "entry:N b", Happening::Selection},
                                                {147, "ii"},
                                                {client::COM_SelectTrigger, "iddd", Happening::Click},
                                                {client::COM_DoubleClick, "", Happening::DoubleClick},
                                                {client::COM_PGV_PosSizeChanged, "entry:i bP"},
                                                {556, "i"},
                                                {557, "iiv"}};

    Graph(int32_t id, std::vector<S_GraphNode> nodes, Side side = Side::Front)
        : ElementOf(id, client::COM_CreatePixelGraphicViewer)
        , mNodes(std::move(nodes))
        , mSide(side)
    {
        Framed();
    }

    Graph& FixNodes() // the user can't move the nodes
    {
        mbFixed = true;
        return *this;
    }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        WriteInt32s(buffer, {kNone, kNone, kNone, 0});
        WriteInt32s(buffer, {0});                             // no snap points
        WriteDoubles(buffer, {0, 0, 0, kNone, kNone, kNone}); // no grid, default lines
        buffer.WriteInt8(mbFixed ? 0 : 0x20);                 // 0x20: the user can move nodes
        WriteInt32s(buffer, {kNone, static_cast<int32_t>(mSide), INT32_MAX});
        const double scale = Scaled(100) / 100.0; // pixels for one unit
        WriteDoubles(buffer, {scale, scale, scale, scale});
        for (const bool isAlong : {true, false, true})
            buffer.WriteBoolByte(isAlong);
        WriteInt32s(buffer, {kNone, 0, kNone});
        WriteNodes(buffer, mNodes);
    }

    static S_Change Nodes(std::vector<S_GraphNode> nodes)
    {
        return {0x10000, [nodes](C_Buffer& buffer) { WriteNodes(buffer, nodes); }};
    }

    // The new place or size of a node after the user has changed it. What did not change has no value.
    struct S_Moved
    {
        int32_t id;
        std::optional<double> x, y, width, height;
    };
    static std::optional<S_Moved> GetMoved(const S_Event& event)
    {
        constexpr int64_t kHasPlace = 4, kHasSize = 8;
        if (event.code != client::COM_PGV_PosSizeChanged)
            return {};
        S_Moved moved{static_cast<int32_t>(event.GetNumber())};
        const auto get = [&event](size_t index) { return std::strtod(event.GetText(index).c_str(), nullptr); };
        size_t next = 0; // place and size have three numbers each, the last one for the depth
        if (event.GetNumber(2) & kHasPlace)
            moved.x = get(0), moved.y = get(1), next = 3;
        if (event.GetNumber(2) & kHasSize)
            moved.width = get(next), moved.height = get(next + 1);
        return moved;
    }

private:
    static void WriteDoubles(C_Buffer& buffer, std::initializer_list<double> values)
    {
        for (const double value : values)
            buffer.WriteDouble(value);
    }
    static void WriteNodes(C_Buffer& buffer, const std::vector<S_GraphNode>& nodes)
    {
        WriteInt32s(buffer, {0, 0}); // the invisible root node
        buffer.WriteBoolByte(false);
        WriteChildren(buffer, nodes);
    }
    static void WriteChildren(C_Buffer& buffer, const std::vector<S_GraphNode>& nodes)
    {
        buffer.WriteInt32(static_cast<int32_t>(nodes.size()));
        for (const S_GraphNode& node : nodes) {
            buffer.WriteInt32(node.id);
            buffer.WriteBoolByte(!node.isAsBefore);
            if (node.isAsBefore) {
                WriteChildren(buffer, node.children);
                continue;
            }
            WriteLooks(buffer, node);
            constexpr double kNoLower = INT32_MIN, kNoUpper = INT32_MAX;
            WriteDoubles(buffer,
                         {node.x, node.y, node.z, node.lowest, node.lowest, kNoLower, kNoUpper, kNoUpper, kNoUpper});
            WriteDoubles(
                buffer, {node.width, node.height, node.depth, 10, 10, kNoLower, kNoUpper, kNoUpper, kNoUpper, 0, 0, 0});
            buffer.WriteBoolByte(false);
            buffer.WriteBoolByte(node.isCollapsed);
            buffer.WriteBoolByte(node.isSelected);
            buffer.WriteInt8(node.children.empty() ? 1 : 2); // 2: a group comes to the front together with its children
            WriteChildren(buffer, node.children);
        }
    }
    // All six sides of the box look the same.
    static void WriteLooks(C_Buffer& buffer, const S_GraphNode& node)
    {
        const client::C_NestedLevel looks(buffer);
        for (int side = 0; side < 6; ++side) {
            WriteInt32s(buffer, {node.pictureId == kNone ? kEmptyBox : node.pictureId, kNone});
            constexpr int16_t kLook = 0x2054, kFrame = 0x200,
                              kFitsPanel = 0x4000; // the picture stretched, a text, a tip
            buffer.WriteInt16(static_cast<int16_t>(kLook | (node.pictureId == kNone ? kFrame : 0) |
                                                   (node.fitsPanel ? kFitsPanel : 0)));
            WriteInt32s(buffer, {0, 0});
            buffer.WriteInt8(0);
            WriteText(buffer, node.text);
            buffer.WriteInt16(node.font);
            buffer.WriteInt32(0);
            buffer.WriteBytes("\0\0", 3);
            buffer.WriteInt16(5000); // the text is centred, but at the top of nodes with children
            buffer.WriteInt16(node.children.empty() ? 5000 : 200);
            buffer.WriteInt8(node.children.empty() ? 1 : 2); // 2: a group comes to the front together with its children
            buffer.WriteStringU(Text(node.tip));
        }
        buffer.EndRecord();
    }

    std::vector<S_GraphNode> mNodes;
    Side mSide;
    bool mbFixed = false;
};

// A panel in a node. The graph must be added to the form first. The panel has the size of its node, unless fitsPanel is
// set.
class NodePanel : public ElementOf<NodePanel>
{
public:
    NodePanel(int32_t id, int32_t graph, int32_t node)
        : ElementOf(id, client::COM_CreateWindowlessPanel)
    {
        mParent = graph;
        mTag = node;
    }

    void WriteOwnFields(C_Buffer& buffer) const { WriteInt32s(buffer, {kNone, kNone, kNone, 0, 0}); }
};

} // namespace sample
