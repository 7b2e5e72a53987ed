/*
 * Checks the records that are kept of drawing objects while hooking is on. The first test fills a
 * C_HookItemTree by hand to show its order, its search and the key made from stack lines. The
 * second creates real objects, reads the tree from GetHookedObjects and looks for them with
 * FindObject before and after they are deleted. Hooking concerns the whole process, so it is
 * stopped again at the end.
 */
#include "diagnostics/drawing_objects.h"

#include "platform/draw/bitmap.h"
#include "platform/draw/gdi.h"
#include "platform/system/threads.h"

#include <gmock/gmock.h>

#include <ctime>
#include <vector>

namespace client {

TEST(DrawingObjects, AreListedInOrderWithAKeyOfTheirPlace)
{
    C_HookItemTree tree;
    EXPECT_EQ(tree.FindFirst(), nullptr);
    // The order compares handles as signed numbers: 0x80000001 is negative and comes first, then
    // 0, 5 and 9.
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
    // The item need not be in the tree: the next one after 6 is 9, the one with a stack line.
    // Without stack lines the key is empty.
    EXPECT_EQ(tree.FindNext(unknown)->GetLocationKey(), "oebigofneg");
    EXPECT_TRUE(unknown.GetLocationKey().IsEmpty());
    tree.RemoveAll();
    EXPECT_EQ(tree.FindFirst(), nullptr);
}

// Returns the record of the object, or null when there is none.
C_QuarnHookItem* FindObject(C_HookItemTree& tree, HGDIOBJ handle, C_QuarnHookItem::Kind kind)
{
    // The result points into the tree, so it must not be used after the tree is changed or
    // replaced.
    C_QuarnHookItem* item = tree.FindFirst();
    while (item && (item->handle != static_cast<uint32_t>(handle) || item->kind != kind))
        item = tree.FindNext(*item);
    return item;
}

TEST(DrawingObjects, AreKnownWithTheirPlaceWhileTheyExist)
{
    using testing::HasSubstr;
    StartAPIHookingGDI();
    EXPECT_TRUE(IsAPIHookingGDI());
    const HBITMAP bitmap = CreateBitmap(2, 2, 1, 32, nullptr);
    const HDC context = CreateCompatibleDC(0);
    const HBRUSH brush = CreateSolidBrush(0x123456);
    const struct
    {
        HGDIOBJ handle;
        C_QuarnHookItem::Kind kind;
        const char* name;
    } cases[] = {{bitmap, C_QuarnHookItem::kBitmap, "Item      : Bitmap\nLocation  : "},
                 {context, C_QuarnHookItem::kContext, "Item      : DC\nLocation  : "},
                 {brush, C_QuarnHookItem::kBrush, "Item      : unknown\nLocation  : "}};
    // The tree shows the objects of this moment, so it is fetched again after the deletions below.
    C_HookItemTree tree = GetHookedObjects();
    for (const auto& [handle, kind, name] : cases) {
        C_QuarnHookItem* const item = FindObject(tree, handle, kind);
        ASSERT_TRUE(item) << name;
        EXPECT_EQ(item->thread, GetCurrentThreadId());
        EXPECT_LT(std::time(nullptr) - item->created, 1000);
        const std::string text = item->Describe().GetText();
        EXPECT_THAT(text, HasSubstr(name + std::string(item->GetLocationKey().GetText()) + "\nHandle    : 0x"));
        EXPECT_THAT(text, HasSubstr("AreKnownWithTheirPlaceWhileTheyExist"));
    }
    DeleteObject(bitmap);
    DeleteDC(context);
    tree = GetHookedObjects();
    EXPECT_FALSE(FindObject(tree, bitmap, C_QuarnHookItem::kBitmap));
    EXPECT_FALSE(FindObject(tree, context, C_QuarnHookItem::kContext));
    EXPECT_TRUE(FindObject(tree, brush, C_QuarnHookItem::kBrush));
    // Stopping also empties the list, though the brush still exists. It is deleted afterwards, so
    // that the check before finds it.
    StopAPIHookingGDI();
    EXPECT_FALSE(IsAPIHookingGDI());
    EXPECT_FALSE(GetHookedObjects().FindFirst());
    DeleteObject(brush);
}

} // namespace client
