// A form with a table of many rows and six columns.
#pragma once

#include "bench/control/many_elements.h"

#include "sample/elements/table.h"

namespace client {

// Builds a form that a single table fills, with as many rows as wanted and contents that are the
// same in every run. The ids count on from the table's 200, so that the columns have 201 to 206.
// The columns refer to the table by its id, and ManyRows adds the table before them.
enum : int { kTable = 200, kNumber, kCustomer, kAmount, kPaid, kCity, kNote };
inline constexpr int kColumnsOfMany = 6;

// Steps through the values with a prime, so that neighbouring rows differ and the texts repeat
// only after a cycle. With 97 different values the rows begin with 0, 62 and 27. The 64-bit
// product matters from row 271,182 on, where 32 bits would overflow.
inline std::vector<std::string> ManyTexts(int rows, const char* begin, int different)
{
    std::vector<std::string> texts;
    for (int i = 0; i < rows; ++i)
        texts.push_back(begin + std::to_string(int64_t{i} * 7919 % different));
    return texts;
}

inline void AddManyColumns(sample::Form& form, int rows)
{
    std::vector<double> amounts;
    std::vector<bool> paid;
    for (int i = 0; i < rows; ++i) {
        amounts.push_back(static_cast<double>(int64_t{i} * 7919 % 10007));
        paid.push_back(i % 3 == 0);
    }
    form.Add(sample::TextColumn(kNumber, "Number", 90, ManyTexts(rows, "A-", rows)).In(kTable))
        .Add(sample::EditColumn(kCustomer, "Customer", 160, ManyTexts(rows, "Customer ", 100003)).In(kTable))
        .Add(sample::NumberColumn(kAmount, "Amount", 80, amounts).In(kTable))
        .Add(sample::CheckColumn(kPaid, "Paid", 50, paid).In(kTable))
        .Add(sample::TextColumn(kCity, "City", 120, ManyTexts(rows, "City ", 97)).In(kTable))
        .Add(sample::EditColumn(kNote, "Note", 120, ManyTexts(rows, "", 10)).In(kTable));
}

inline sample::Form ManyRows(int rows, SIZE size = {800, 600})
{
    sample::Form form(kManyForm, "Orders");
    form.Size(size.cx, size.cy).Add(sample::Table(kTable, rows).At(0, 0, size.cx, size.cy));
    AddManyColumns(form, rows);
    return form;
}

} // namespace client
