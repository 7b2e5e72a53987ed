// Trees, whose nodes the user can open, close and drag:
//
//     Tree(kFolders)
//     NodeColumn(kNames, "Name", 200, {{1, "Letters", {{2, "March"}, {3, "April"}}}, {4, "Bills"}}).In(kFolders)
//
// and tables whose rows have levels:
//
//     TableTree(kTowns, 3)
//     LevelColumn(kNames, "Name", 200, {{1, "Germany"}, {2, "Dresden"}, {1, "Monaco"}}).In(kTowns)
//     NumberColumn(kPeople, "People", 60, {83, 1, 4}).In(kTowns)
#pragma once

#include "sample/elements/table.h"
#include "sample/node_pictures.h"

namespace sample {

class Tree : public GridOf<Tree>
{
public:
    static constexpr EventFields kEvents = Table::kEvents;
    static constexpr Report<Tree> kDrops{0x2}; // the user can drag nodes to another place below the same parent

    explicit Tree(int32_t id)
        : GridOf(id, client::COM_CreateTreeTree)
    {
        constexpr Look<Tree> kWithoutLines{.style = 0x400000};
        Framed().With(kWithoutLines);
    }
    void WriteOwnFields(C_Buffer& buffer) const
    {
        Table(GetId(), 0).NodePictures(kClosedNode, kOpenNode).WriteOwnFields(buffer);
    }
};

struct S_Node
{
    int32_t key;
    std::string text;
    std::vector<S_Node> children{};
    std::optional<bool> isOpen{}; // without a value, a new node is open, and another one stays as it is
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

    S_Shared GetShared() const
    {
        auto sent = std::make_shared<std::vector<S_SentNode>>();
        C_Buffer unused;
        WriteTree(unused, mNodes, *sent);
        for (S_SentNode& node : *sent)
            node.place = 0; // new nodes are complete
        return {.nodes = std::move(sent)};
    }
    void WriteOwnFields(C_Buffer& buffer) const
    {
        std::vector<S_SentNode> unused;
        ColumnOf::WriteOwnFields(buffer);
        WriteTree(buffer, mNodes, unused);
    }

    // Every change of the column must end with its nodes. The client recognises them by their keys.
    static S_Change Nodes(std::vector<S_Node> nodes)
    {
        auto sent = std::make_shared<std::vector<S_SentNode>>();
        return {0, [nodes, sent](C_Buffer& buffer) { WriteTree(buffer, nodes, *sent); }, {.nodes = sent}};
    }
    // The row of a node, for Table::Selected, which takes rows and not keys.
    static int32_t FindRow(const std::vector<S_Node>& nodes, int32_t key)
    {
        const std::vector<int32_t> keys = KeysOf(nodes);
        const auto found = std::find(keys.begin(), keys.end(), key);
        return found == keys.end() ? kNone : static_cast<int32_t>(found - keys.begin());
    }

private:
    static constexpr int32_t kText = 0x1, kPicture = 0x2, kState = 0x8;
    static constexpr uint32_t kEditable = 0x80000000;

    static std::vector<int32_t> KeysOf(const std::vector<S_Node>& nodes)
    {
        std::vector<int32_t> keys;
        for (const S_Node& node : nodes) {
            keys.push_back(node.key);
            const std::vector<int32_t> below = KeysOf(node.children);
            keys.insert(keys.end(), below.begin(), below.end());
        }
        return keys;
    }
    static void WriteTree(C_Buffer& buffer, const std::vector<S_Node>& nodes, std::vector<S_SentNode>& sent)
    {
        sent.clear();
        WriteInt32s(buffer, {0, 0}); // no cells in other columns
        WriteInt32s(buffer, {kState, S_SentNode::kOpen});
        WriteChildren(buffer, nodes, sent);
    }
    static void WriteChildren(C_Buffer& buffer, const std::vector<S_Node>& nodes, std::vector<S_SentNode>& sent)
    {
        buffer.WriteInt32(static_cast<int32_t>(nodes.size()));
        for (const S_Node& node : nodes) {
            const uint32_t state = node.canBeRenamed ? kEditable : 0;
            WriteInt32s(buffer, {node.key, kText | kPicture | kState});
            WriteText(buffer, node.text);
            buffer.WriteInt32(node.pictureId);
            sent.push_back({node.key, node.isOpen, state, buffer.GetDataLength()});
            buffer.WriteInt32(static_cast<int32_t>(state | (node.isOpen.value_or(true) ? S_SentNode::kOpen : 0)));
            WriteChildren(buffer, node.children, sent);
        }
    }

    std::vector<S_Node> mNodes;
};

class TableTree : public GridOf<TableTree>
{
public:
    static constexpr uint32_t kWithoutLines = 0x400000;
    static constexpr EventFields kEvents = Table::kEvents;

    TableTree(int32_t id, int32_t rows)
        : GridOf(id, client::COM_CreateTableTree)
        , mRows(rows)
    {
        Framed().With({.style = kWithoutLines});
    }
    void WriteOwnFields(C_Buffer& buffer) const
    {
        Table(GetId(), mRows).NodePictures(kClosedNode, kOpenNode).WriteOwnFields(buffer);
    }

private:
    int32_t mRows;
};

struct S_LevelRow
{
    int32_t level; // 1: the top level
    std::string text;
    bool isOpen = false;
    bool asksServer = false; // the client asks the server before it opens or closes the node
    bool canBeRenamed = false;
};

class LevelColumn : public ColumnOf<LevelColumn>
{
public:
    static constexpr S_EventFields kEvents[] = {{client::COM_TAB_ContentChanged, "row:i t", Happening::Cell}};

    LevelColumn(int32_t id, std::string_view caption, int32_t width, const std::vector<S_LevelRow>& rows)
        : ColumnOf(id, 0x100002, caption, width, Cells(rows), 0)
    {
        constexpr Look<LevelColumn> kButtonsAtTheTop{0x4000000};
        With(kButtonsAtTheTop);
    }
    static S_Change Cells(const std::vector<S_LevelRow>& rows)
    {
        constexpr int32_t kLevel = 0x1000, kOpen = 0x4000000, kAsksServer = 0x20000000, kEditable = INT32_MIN;
        std::vector<int32_t> flags;
        std::vector<std::string> texts;
        for (const S_LevelRow& row : rows) {
            flags.push_back(row.level * kLevel | (row.isOpen ? kOpen : 0) | (row.asksServer ? kAsksServer : 0) |
                            (row.canBeRenamed ? kEditable : 0));
            texts.push_back(row.text);
        }
        return {0x1800000, [flags, texts](C_Buffer& buffer) {
                    WriteNumbers(buffer, flags);
                    WriteTexts(buffer, texts);
                }};
    }
};

} // namespace sample
