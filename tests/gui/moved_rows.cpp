// Rows are their numbers, unless they have moved.
#include "gui/moved_rows.h"

#include <gtest/gtest.h>

namespace client {
namespace {

using Texts = std::vector<std::u16string>; // "|" stands between columns

// Follows the rows of a list from a former state to a new one and checks where each of them is
// found afterwards. FindEach turns both lists of texts into S_ListRows, hands the first to
// C_MovedRows, lets it follow the second and asks for every former row number. The result is
// indexed by the former row and holds the new one, or -1. The table below states the expected
// places for each kind of change.
std::vector<int32_t> FindEach(const Texts& former, const Texts& now, bool areNodes = false)
{
    const auto rowsOf = [=](const Texts& texts) {
        // Holds a reference to the texts, not a copy. That works because both lists belong to the
        // caller and live until FindEach returns.
        const auto keyOf = [&texts](int32_t row) {
            const std::u16string& text = texts.at(static_cast<size_t>(row));
            // Without a bar, find gives npos, which is cut to the size, so the second column is
            // empty. "Tea|open" becomes "Tea" and "|open".
            const size_t end = std::min(text.find(u'|'), text.size());
            return GetRowKey({text.substr(0, end).c_str(), text.substr(end).c_str()});
        };
        return S_ListRows{static_cast<int32_t>(texts.size()), keyOf, areNodes};
    };
    C_MovedRows rows(rowsOf(former));
    rows.Follow(rowsOf(now));
    std::vector<int32_t> places;
    // Find takes numbers of the former list, so the loop runs over its size even if the new list
    // is shorter.
    for (int32_t row = 0; row < std::ssize(former); ++row)
        places.push_back(rows.Find(row));
    return places;
}

TEST(MovedRows, AreTheNearestOnesWithTheSameWords)
{
    const struct
    {
        const char* change;
        Texts former, now;
        std::vector<int32_t> places; // -1: gone
    } cases[] = {
        {"nothing", {u"Tea", u"Milk"}, {u"Tea", u"Milk"}, {0, 1}},
        {"a row changes", {u"Tea", u"Milk", u"Beer"}, {u"Tea", u"Wine", u"Beer"}, {0, 1, 2}},
        {"the last row changes, and an empty one comes", {u"Tea", u""}, {u"Tea", u"Milk", u""}, {0, 1}},
        {"all numbers change", {u"Tea 3", u"Milk 5"}, {u"Tea 4", u"Milk 6"}, {0, 1}},
        {"the rest has no words", {u"Tea", u"2", u"3"}, {u"Tea", u"3", u"4"}, {0, -1, 1}},
        {"a row comes above", {u"Tea", u"Milk", u""}, {u"Beer", u"Tea", u"Milk", u""}, {1, 2, 3}},
        {"a row goes", {u"Tea", u"Milk", u"Beer"}, {u"Tea", u"Beer"}, {0, -1, 1}},
        {"the last row goes", {u"Tea", u"Milk", u"Beer"}, {u"Tea", u"Milk"}, {0, 1, -1}},
        {"rows are sorted", {u"Tea", u"Milk", u"Beer"}, {u"Milk", u"Beer", u"Tea"}, {2, 0, 1}},
        {"equal rows",
         {u"Tea", u"Milk", u"Beer", u"Milk"},
         {u"Milk", u"Tea", u"Cream", u"Oil", u"Milk"},
         {1, 0, -1, 4}},
        {"all rows get another state", {u"Tea|open", u"Milk|open"}, {u"Tea|paid", u"Milk|paid"}, {0, 1}},
        {"a mark goes on", {u"Tea|next", u"Milk|-", u"Beer|-"}, {u"Tea|-", u"Milk|next", u"Beer|-"}, {0, 1, 2}},
        {"a row goes, and another one comes",
         {u"Tea|open", u"Milk|paid", u"Beer|paid"},
         {u"Tea|open", u"Beer|paid", u"Wine|new"},
         {0, -1, 1}},
        {"two rows go, and two others come",
         {u"Tea|open", u"Milk|paid", u"Beer|new", u"Oil|paid"},
         {u"Tea|open", u"Oil|paid", u"Wine|new", u"Rum|new"},
         {0, -1, -1, 1}},
        {"one of those with the same words goes",
         {u"Tea 1", u"Tea 2", u"Tea 3", u"Tea 4"},
         {u"Tea 1", u"Tea 3", u"Tea 4"},
         {0, 1, 1, 2}},
        {"the last of them goes", {u"Tea 1", u"Tea 2", u"Tea 3"}, {u"Tea 1", u"Tea 2"}, {0, 1, -1}},
        {"their numbers change", {u"Tea 1", u"Tea 2"}, {u"Tea 2", u"Tea 3"}, {0, 1}},
        {"another list comes", {u"Tea", u"Milk"}, {u"Nail", u"Screw"}, {-1, -1}},
        {"all of them go", {u"Tea", u"Milk"}, {}, {-1, -1}},
    };
    // Among equal rows the nearest counts: Milk in rows 1 and 3 is found in 0 and 4. Two former
    // rows may lead to the same place, as "Tea 2" and "Tea 3" both do when one of them goes.
    for (const auto& [change, former, now, places] : cases)
        EXPECT_EQ(FindEach(former, now), places) << change;
    // In a plain list, a changed row between two unchanged ones keeps its place. With areNodes,
    // "2" is gone when "4" stands there.
    EXPECT_EQ(FindEach({u"1", u"2", u"3"}, {u"1", u"4", u"3"}, true), (std::vector<int32_t>{0, -1, 2}))
        << "another node, not a changed one";
}

} // namespace
} // namespace client
