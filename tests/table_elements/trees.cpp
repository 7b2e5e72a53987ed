// Trees that are built from rows with levels, and from records that contain only the changes.

#include "sample/lists.h"
#include "table_elements/tree_drop.h"
#include "table_elements/tree_levels.h"

#include <gtest/gtest.h>

using namespace client;

namespace trees_test {

// ArrangeByLevel gives back one node per row plus one for each level that was skipped, with its
// row, the index of its parent, its level and a last mark. For the levels {1, 3} the gap is filled
// by a node with row -1 on level 2, and row 1 hangs below that node instead of below row 0. A row
// of level 0 is placed on level 1 with the last mark false, and still takes the row of level 2
// after it as its child.
TEST(Trees, RowsHaveTheirLevel)
{
    const struct
    {
        std::vector<int32_t> levels;
        std::vector<S_LevelNode> nodes;
    } cases[] = {
        {{1, 2, 2, 1}, {{0, -1, 1, true}, {1, 0, 2, true}, {2, 0, 2, true}, {3, -1, 1, true}}},
        {{1, 3}, {{0, -1, 1, true}, {-1, 0, 2, false}, {1, 1, 3, true}}},
        {{0, 2, 0}, {{0, -1, 1, false}, {1, 0, 2, true}, {2, 0, 2, false}}},
    };
    for (const auto& c : cases) {
        C_LongDifferenceArray flags;
        // The level sits above the lowest 12 bits of each value, so level 2 is stored as 0x2000.
        for (size_t i = 0; i < c.levels.size(); ++i)
            flags.SetAt(static_cast<int32_t>(i), c.levels[i] << 12);
        EXPECT_EQ(ArrangeByLevel(flags, static_cast<int32_t>(c.levels.size())), c.nodes);
    }
}

// Reads a root with leaves that have these keys.
bool ReadLeaves(C_Fe__TreeNode& root, std::initializer_list<int32_t> keys, bool cut = false)
{
    // This bit says that a state follows. The root has no key in the record: it starts with its
    // bits, its state and the number of its children. Each leaf then has its key, bits, state and
    // number of children.
    constexpr int32_t kState = 0x8;
    C_Buffer record;
    for (const int32_t value : {kState, 0, static_cast<int32_t>(keys.size())})
        record.WriteInt32(value);
    for (const int32_t key : keys) {
        for (const int32_t value : {key, kState, key * 100})
            record.WriteInt32(value);
        // Without these counts the fields slip: with {7, 8} the key 8 is read as the number of
        // children of leaf 7, and the record ends before the tree is complete.
        if (!cut)
            record.WriteInt32(0);
    }
    C_Buffer reader = record;
    C_Fe__TreeNode::S_Reading reading{reader, 1021, 0};
    return root.ReadFromServer(reading);
}

// Nodes are found again by their key, not by their position. The node with key 3 moves from index
// 2 to index 0 but must remain the same object, because the pointer taken before the second record
// is still used after it. Its state is 3 * 100, and the node with key 2 is gone.
TEST(Trees, NodesThatAreSentAgainKeepTheirState)
{
    C_Fe__TreeNode root(-1);
    ASSERT_TRUE(ReadLeaves(root, {1, 2, 3}));
    const C_Fe__TreeNode* third = &root.GetChild(2);
    ASSERT_TRUE(ReadLeaves(root, {3, 1}));
    EXPECT_EQ(root.GetChildCount(), 2);
    EXPECT_EQ(&root.GetChild(0), third);
    EXPECT_EQ(third->number, 0);
    EXPECT_EQ(third->state, 300u);
    EXPECT_FALSE(ReadLeaves(root, {7, 8}, true)) << "a record that ends in the middle";
}

// Cells beside a node say themselves what they hold.
TEST(Trees, NodesHaveCellsOfEachKind)
{
    using Kind = S_NodeCell::Kind;
    const auto number = [](double value) { return [value](C_Buffer& buffer) { buffer.WriteDouble(value); }; };
    // The inner function copies the value, since it is called long after the parameter has ended.
    const auto whole = [](int32_t value) { return [value](C_Buffer& buffer) { buffer.WriteInt32(value); }; };
    const auto shown = [](C_Buffer& buffer) {
        buffer.WriteDouble(0.5);
        sample::WriteText(buffer, "half");
    };
    const struct
    {
        Kind kind;
        // The protocol decides how wide a date is: 1021 reads a double with the time of day as
        // fraction, 221 a whole number of 32 bits.
        int32_t protocol;
        std::function<void(C_Buffer&)> write;
        double value;
        C_StringU text;
    } cases[] = {{Kind::kInteger, 1021, whole(7), 7, u""},
                 {Kind::kNumber, 1021, number(1.5), 1.5, u""},
                 {Kind::kDate, 1021, number(45000.25), 45000.25, u""},
                 {Kind::kDate, 221, whole(45000), 45000, u""},
                 {Kind::kShownNumber, 1021, shown, 0.5, u"half"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << "kind " << int{c.kind} << " of protocol " << c.protocol);
        C_Buffer record;
        record.WriteInt8(static_cast<int8_t>(c.kind));
        record.WriteInt32(0);  // not read-only
        record.WriteInt32(-1); // the extra value
        c.write(record);
        C_Buffer reader = record;
        S_NodeCell cell;
        cell.Read(reader, c.protocol);
        EXPECT_EQ(cell.value, c.value);
        EXPECT_EQ(cell.text, c.text);
        // A value that is read with the wrong width can look right by chance, but it leaves bytes
        // over or takes too many.
        EXPECT_TRUE(reader.IsRecordUsedUp());
    }
}

// The tag bit is set in both rounds, but only from protocol 863 on does a further number follow.
// If 862 read it too, the 7 would be taken for the tag and no value would be left. If 863 did not,
// the value would be 5.
TEST(Trees, CellsOfNewerServersHaveATag)
{
    constexpr int8_t kHasTag = 0x40;
    for (const int32_t protocol : {862, 863}) {
        C_Buffer record;
        record.WriteInt8(S_NodeCell::kInteger | kHasTag);
        sample::WriteInt32s(record, {0, -1});
        if (protocol == 863)
            record.WriteInt32(5);
        record.WriteInt32(7);
        C_Buffer reader = record;
        S_NodeCell cell;
        cell.Read(reader, protocol);
        EXPECT_EQ(cell.value, 7) << protocol;
        EXPECT_TRUE(reader.IsRecordUsedUp()) << protocol;
    }
}

TEST(Trees, DraggedNodesComeBetweenTheirSiblings)
{
    C_Fe__TreeNode root(-1);
    ASSERT_TRUE(ReadLeaves(root, {11, 12, 13}));
    const struct
    {
        // These refer to nodes inside the root, so the root must not be read again while the cases
        // are in use.
        const C_Fe__TreeNode& underMouse;
        // Current servers get the key of the sibling above the gap, 0 if there is none, and -1 if
        // nothing can be dropped. Old ones get an index that is counted without the dragged node:
        // between 12 and 13 the position is 12, and the place is 1 because 11 has been taken out.
        int32_t percent, position, place; // position is for current servers, place for old ones
    } cases[] = {
        {root, 60, 0, 0},
        {root, 40, -1, -1},
        {root.GetChild(0), 10, 0, 0},
        {root.GetChild(2), 20, 12, 1},
        {root.GetChild(2), 67, 13, 2},
        {root.GetChild(1), 50, -1, -1},
    };
    for (const auto& c : cases) {
        const std::vector<const C_Fe__TreeNode*> dragged{&root.GetChild(0)};
        EXPECT_EQ(FindDropPosition(root, dragged, c.underMouse, c.percent, 1021), c.position) << c.percent;
        EXPECT_EQ(FindDropPosition(root, dragged, c.underMouse, c.percent, 115), c.place) << c.percent;
    }
    // The dragged node 13 lies below the gap between 11 and 12, so taking it out moves nothing
    // there and the place is simply 1.
    EXPECT_EQ(FindDropPosition(root, {&root.GetChild(2)}, root.GetChild(1), 10, 115), 1) << "from further below";
}

} // namespace trees_test
