// A table that holds all that people enter into cells, and how they write it.
#pragma once

#include "sample/elements/table.h"

#include <string>
#include <vector>

namespace game::sheet {

inline constexpr int32_t kTable = 200; // the columns follow
enum Format : int32_t { kWhole = 11, kDecimals, kEuro, kDay, kMask };
enum Column : int32_t {
    kText = 1,
    kNumber,
    kPieces,
    kPrice,
    kDate,
    kSize,
    kWay,
    kCode,
    kCheck,
    kRate,
    kFee,
    kDue,
    kAny, // each cell says what it is
    kEnd
};

// Values are texts: of numbers and packed dates as std::to_string writes them, "" for none.
struct S_Column
{
    const char* caption;
    int32_t type, format;
    char value; // of the event
    std::string start;
    std::vector<std::string> entries{}; // of its list
    bool sorts = false;

    bool IsDate() const { return format == kDay; }
    bool IsListOnly() const { return type >= 0x10000; }
};
const S_Column& Describe(int32_t column);
int32_t GetKind(int32_t column, int32_t row); // the column that has only such cells
std::string NumberText(double number);
std::string PutInYear(const std::string& day, int32_t year);

sample::Element MakeColumn(int32_t column, const std::vector<std::string>& values);
sample::Look<sample::Element> GetLook(int32_t column, bool isVisible, bool isLocked);
sample::S_Change MakeCells(int32_t column, const std::vector<std::string>& values);

// What somebody types into a cell or copies elsewhere, and means.
struct S_Entry
{
    const char16_t* german;
    const char16_t* english;
    std::string value;
};
const std::vector<S_Entry>& GetTyped(int32_t column);
const std::vector<S_Entry>& GetCopied(int32_t column); // as Calc puts one cell or several on the clipboard

} // namespace game::sheet
