// Rows of a list are found again after the server has changed it.
#include "gui/moved_rows.h"

#include "platform/system/code_pages.h"

#include <gtest/gtest.h>

#include <sstream>

namespace client {
namespace {

// Values stand behind each other, rows are separated by commas, and "-" is an empty value.
S_RowKeys Rows(const std::string& text, bool isIdentity = false)
{
    std::vector<std::vector<S_ValueKey>> keys;
    std::istringstream rows(text);
    for (std::string row; std::getline(rows, row, ',');) {
        std::istringstream values(row);
        keys.emplace_back();
        for (std::string value; values >> value;)
            keys.back().push_back(GetTextKey(value == "-" ? u"" : platform::WideFromUtf8(value)));
    }
    const auto keyOf = [keys](size_t column, int32_t row) { return keys[static_cast<size_t>(row)][column]; };
    return {static_cast<int32_t>(keys.size()), keys.front().size(), keyOf, isIdentity};
}

std::vector<int32_t> Find(const S_RowKeys& before, const S_RowKeys& now)
{
    return FindRowsAgain(S_NotedRows(before), now);
}

TEST(MovedRows, AreFoundByTheirValues)
{
    using Places = std::vector<int32_t>;
    const struct
    {
        const char* change;
        const char* before;
        const char* after;
        Places places; // -1: gone
    } cases[] = {
        {"nothing", "Tea 3, Milk 5", "Tea 3, Milk 5", {0, 1}},
        {"a row comes above", "Tea 3, Milk 5", "Beer 1, Tea 3, Milk 5", {1, 2}},
        {"a row goes", "Tea 3, Coffee 7, Milk 5", "Tea 3, Milk 5", {0, -1, 1}},
        {"rows are sorted", "Tea 3, Coffee 7, Milk 5", "Coffee 7, Milk 5, Tea 3", {2, 0, 1}},
        {"the oldest row goes, and a new one comes", "Tea 3, Coffee 7, Milk 5", "Coffee 7, Milk 5, Beer 1", {-1, 0, 1}},
        {"the same, and the rest of a row says nothing",
         "1 open Eva, 2 open Eva, 3 open Eva, 4 open Eva",
         "2 open Eva, 3 open Eva, 4 open Eva, 5 open Eva",
         {-1, 0, 1, 2}},
        {"the first row goes, and another one comes there",
         "10 Anna Ulm 12 - -, 20 Ben Bonn 47 - -, 30 Eva Ulm 56 - -",
         "10 Hans Halle 15 - -, 20 Ben Bonn 47 - -, 30 Eva Ulm 56 - -",
         {-1, 1, 2}},
        {"all of them go", "Tea 3, Milk 5", "- -", {-1, -1}},
        {"a value changes", "Tea 3, Coffee 7, Milk 5", "Tea 3, Coffee 8, Milk 5", {0, 1, 2}},
        {"a column changes", "Tea 3, Coffee 7, Milk 5", "Tea 4, Coffee 8, Milk 6", {0, 1, 2}},
        {"rows are sorted by a new value", "Tea 3, Coffee 7, Milk 5", "Coffee 1, Tea 3, Milk 5", {1, 0, 2}},
        {"a row comes above while another changes", "Tea 3, Milk 5", "Beer 1, Tea 4, Milk 5", {1, 2}},
        {"the only value of a row changes", "Tea, Coffee, Milk", "Tea, Cocoa, Milk", {0, 1, 2}},
        {"a row takes the place of another",
         "Tea a 3, Coffee b 7, Milk c 5",
         "Tea a 3, Wine r 9, Milk c 5",
         {0, -1, 2}},
        {"a row goes, and so does the first one",
         "Tea 1, Coffee 1, Milk 1, Beer 1",
         "Coffee 1, Beer 1",
         {-1, 0, -1, 1}},
        {"two rows take the place of one", "Tea, Coffee, Milk", "Tea, Wine, Beer, Milk", {0, -1, 3}},
        {"a row comes above equal ones", "Tea 3, Tea 3, Tea 3", "Beer 1, Tea 3, Tea 3, Tea 3", {1, 2, 3}},
        {"a row comes above a new one that is still empty", "Tea 3, - -", "Beer 1, Tea 3, - -", {1, 2}},
        {"a new row gets its first value", "Tea 3, - -", "Tea 3, Milk -", {0, 1}},
        {"a row comes, and those below get new numbers", "1 Tea 3, 2 Milk 5", "1 Beer 1, 2 Tea 3, 3 Milk 5", {1, 2}},
        {"a row goes, and those below get new numbers",
         "1 Tea 3, 2 Coffee 7, 3 Milk 5",
         "1 Coffee 7, 2 Milk 5",
         {-1, 0, 1}},
        {"the same, and little else tells them apart",
         "1 Tea 1, 2 Coffee 1, 3 Milk 1, 4 Tea 1",
         "1 Tea 1, 2 Coffee 1, 3 Tea 1",
         {0, 1, -1, 2}},
        {"the first of equal trains leaves while minutes pass",
         "2 U3, 4 S1, 7 U3, 9 U5, 12 U3",
         "2 S1, 5 U3, 7 U5, 10 U3",
         {-1, 0, 1, 2, 3}},
        {"ranks change", "1 Tea 9, 2 Coffee 7, 3 Milk 5", "1 Milk 8, 2 Tea 6, 3 Coffee 4", {1, 2, 0}},
        {"another row gets the last rank",
         "1 Tea 9, 2 Coffee 7, 3 Milk 5",
         "1 Beer 10, 2 Tea 9, 3 Coffee 7",
         {1, 2, -1}},
        {"a row gets the place of one with a value in common",
         "4010 Anna paid 20, 4011 Eva sent 30, 4012 Hans sent 40",
         "4010 Anna paid 20, 4013 Carl sent 50, 4012 Hans sent 40",
         {0, -1, 2}},
        {"a row takes the place of one with a single value",
         "Tea -, Milk -, Beer -",
         "Tea -, Wine 5, Beer -",
         {0, -1, 2}},
        {"a row with other values moves", "Tea 3 7, Coffee 7 5, Milk 5 3", "Milk 9 8, Tea 3 7, Coffee 7 5", {1, 2, 0}},
        {"equal rows are sorted", "Tea 3, Tea 3, Milk 5", "Milk 5, Tea 3, Tea 3", {2, 1, 0}},
        {"minutes pass", "3 Tea, 5 Milk, 8 Beer, 9 Juice", "2 Tea, 4 Milk, 7 Beer, 8 Juice", {0, 1, 2, 3}},
        {"minutes pass, and two rows have the same track",
         "3min 4 Tea, 5min 1 Milk, 8min 4 Tea",
         "2min 4 Tea, 4min 1 Milk, 7min 4 Tea",
         {0, 1, 2}},
        {"units are no names", "3min Tea, 5min Milk, 8min Beer", "5min Milk, 3min Beer, 2min Tea", {2, 0, 1}},
        {"a row comes, and those below get new positions",
         "10 Tea 3, 20 Milk 5, 30 Beer 2",
         "10 Wine 1, 20 Tea 3, 30 Milk 5, 40 Beer 2",
         {1, 2, 3}},
        {"a row comes into a numbered list", "1.Tea, 2.Milk, 3.Beer", "1.Wine, 2.Tea, 3.Milk, 4.Beer", {1, 2, 3}},
        {"one of two equal names changes", "Tea 3 7, Tea 3 8, Milk 5 9", "Wine 3 7, Tea 3 8, Milk 5 9", {0, 1, 2}},
        {"only the name changes", "Tea 030-17, Milk 030-25", "Tea 030-17, Cream 030-25", {0, 1}},
        {"only names have come so far",
         "Tea 3 7, Milk 5 9, Beer 2 8, - - -",
         "Wine 3 7, Tea 5 9, Milk 2 8, Beer - -",
         {1, 2, 3, -1}},
        {"only positions and names have come so far",
         "10 Tea 3, 20 Milk 5, 30 Beer 2, 40 - -",
         "10 Tea 3, 20 Wine 5, 30 Milk 2, 40 Beer -",
         {0, 2, 3, -1}},
        {"a row comes above an empty one", "Tea 3, - -, - -", "Beer 1, Tea 3, - -, - -", {1, 2, 3}},
        {"an empty row comes at the end while another changes",
         "Tea 3, Milk 5, - -",
         "Tea 4, Milk 5, - -, - -",
         {0, 1, 2}},
        {"a guest comes into a room, and another one goes",
         "1st Bonn free - -, 1st Bonn Anna tea 4, 1st Bonn free - -",
         "1st Bonn free - -, 1st Bonn Hans - 4, 1st Bonn free - -",
         {0, 1, 2}},
        {"another table comes", "Tea 3, Milk 5", "Nail 1, Screw 2", {-1, -1}},
        {"a column goes", "Tea 3, Milk 5", "Milk, Tea", {0, 1}},
    };
    for (const auto& [change, before, after, places] : cases)
        EXPECT_EQ(Find(Rows(before), Rows(after)), places) << change;
    std::string many;
    for (int i = 0; i < 6000; ++i)
        many += "row" + std::to_string(i) + ',';
    const S_NotedRows one(Rows(many), {4000});
    EXPECT_EQ(FindRowsAgain(one, Rows(many.substr(many.find(',') + 1)))[4000], 3999) << "in a long list, too";
    const S_NotedRows last(Rows("Tea 3, Milk 5, Tea 3"), {2});
    EXPECT_EQ(FindRowsAgain(last, Rows("Tea 3, Milk 5"))[2], -1) << "the place of an equal row is taken";
}

TEST(MovedRows, AreFoundByTheirKeys)
{
    const auto find = [](const char* before, const char* after) { return Find(Rows(before, true), Rows(after, true)); };
    EXPECT_EQ(find("1, 2, 3", "3, 4, 1"), (std::vector<int32_t>{2, -1, 0}));
    EXPECT_EQ(find("1, 2, 3", "1, 4, 3"), (std::vector<int32_t>{0, -1, 2})) << "another one, not a changed one";
}

} // namespace
} // namespace client
