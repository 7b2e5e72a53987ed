// Trees, whose nodes people open, close and drag:
//
//     Tree(kFolders)
//     NodeColumn(kNames, "Name", 200, {{1, "Letters", {{2, "March"}, {3, "April"}}}, {4, "Bills"}}).In(kFolders)
#pragma once

#include "sample/elements/table.h"

namespace sample {

class Tree : public ElementOf<Tree>
{
public:
    static constexpr EventFields kEvents = Table::kEvents;

    explicit Tree(int32_t id)
        : ElementOf(id, client::COM_CreateTreeTree)
    {
        Framed();
    }
    void WriteOwnFields(C_Buffer& buffer) const { Table(GetId(), 0).WriteOwnFields(buffer); }
};

struct S_Node
{
    int32_t key;
    std::string text;
    std::vector<S_Node> children{};
    bool isOpen = true;
    int32_t pictureId = kNone;
    bool canBeRenamed = false;
};

class NodeColumn : public ColumnOf<NodeColumn>
{
public:
    static constexpr S_EventFields kEvents[] = {{client::COM_TAB_ContentChanged, "row:i t", Happening::Cell}};

    NodeColumn(int32_t id, std::string_view caption, int32_t width, std::vector<S_Node> nodes)
        : ColumnOf(id, 0x100002, caption, width, {0, [](C_Buffer&) {}}, 0, client::COM_CreateTreeColumn)
        , mNodes(std::move(nodes))
    {
        constexpr Look<NodeColumn> kButtonsAtTheTop{0x4000000};
        With(kButtonsAtTheTop);
    }

    void WriteOwnFields(C_Buffer& buffer) const
    {
        ColumnOf::WriteOwnFields(buffer);
        WriteTree(buffer, mNodes);
    }

    // Every change of the column ends with its nodes; those whose keys were there before keep their state.
    static S_Change Nodes(std::vector<S_Node> nodes)
    {
        return {0, [nodes](C_Buffer& buffer) { WriteTree(buffer, nodes); }};
    }

private:
    static constexpr int32_t kText = 0x1, kPicture = 0x2, kState = 0x8, kOpen = 0x4000000, kEditable = INT32_MIN;

    static void WriteTree(C_Buffer& buffer, const std::vector<S_Node>& nodes)
    {
        WriteInt32s(buffer, {0, 0}); // no cells beside the nodes
        WriteInt32s(buffer, {kState, kOpen});
        WriteChildren(buffer, nodes);
    }
    static void WriteChildren(C_Buffer& buffer, const std::vector<S_Node>& nodes)
    {
        buffer.WriteInt32(static_cast<int32_t>(nodes.size()));
        for (const S_Node& node : nodes) {
            WriteInt32s(buffer, {node.key, kText | kPicture | kState});
            WriteText(buffer, node.text);
            WriteInt32s(buffer, {node.pictureId, (node.isOpen ? kOpen : 0) | (node.canBeRenamed ? kEditable : 0)});
            WriteChildren(buffer, node.children);
        }
    }

    std::vector<S_Node> mNodes;
};

} // namespace sample
