#include "diagnostics/drawing_objects.h"

#include <gtest/gtest.h>

#include <vector>

namespace client {

TEST(DrawingObjects, AreListedInOrderWithAKeyOfTheirPlace)
{
    C_HookItemTree tree;
    EXPECT_EQ(tree.FindFirst(), nullptr);
    for (const uint32_t handle : {5u, 0x80000001u, 0u, 9u}) {
        C_QuarnHookItem item;
        item.handle = handle;
        if (handle == 9)
            item.stackLines.Add("abc");
        tree.Add(std::move(item));
    }
    std::vector<uint32_t> order;
    for (C_QuarnHookItem* item = tree.FindFirst(); item; item = tree.FindNext(*item))
        order.push_back(item->handle);
    EXPECT_EQ(order, (std::vector<uint32_t>{0x80000001u, 0, 5, 9}));

    C_QuarnHookItem unknown;
    unknown.handle = 6;
    EXPECT_EQ(tree.FindNext(unknown)->GetLocationKey(), "oebigofneg");
    EXPECT_TRUE(unknown.GetLocationKey().IsEmpty());
    tree.RemoveAll();
    EXPECT_EQ(tree.FindFirst(), nullptr);
}

} // namespace client
