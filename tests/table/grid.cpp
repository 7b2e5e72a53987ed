// Tables as a person uses them.
#include "tests/table/sample_table.h"

#include "platform/system/text.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace client {
namespace {

// Pictures for a look, where somebody wants them.
void Look(const char* name, HWND window = 0)
{
    if (const char* folder = std::getenv("PICTURES"))
        Screen().Picture(std::string(folder) + "/" + name + ".png", window);
}

TEST(Table, ShowsOnlyWhatFits)
{
    const TestStage stage;
    Orders orders(100000);
    Screen().Run();
    EXPECT_LT(orders.filled, 200) << "cells are made for one page";
    EXPECT_EQ(orders.Text(Orders::kAmount, 1), "7919");
    Look("table");
    Screen().Click(orders.Middle(Orders::kCustomer, 3));
    Look("edited");
}

} // namespace
} // namespace client
