// A table with all kinds of values that users enter into cells, and the ways in which they write them.
#pragma once

#include "sample/elements/table.h"

#include <string>
#include <vector>

namespace game::sheet {

inline constexpr int32_t kTable = 200; // the numbers of the columns follow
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
    kAny, // each cell has its own kind
    kEnd
};

// Values are texts: numbers and packed dates as std::to_string writes them, and "" for no value.
struct S_Column
{
    const char* caption;
    int32_t type, format;
    char value; // the type of value in its events
    std::string start;
    std::vector<std::string> entries{}; // the entries of its list
    bool sorts = false;

    bool IsDate() const { return format == kDay; }
    bool IsListOnly() const { return type >= 0x10000; }
};
const S_Column& Describe(int32_t column);
int32_t GetKind(int32_t column, int32_t row); // a column that only has cells of this one's kind
std::string NumberText(double number);
std::string PutInYear(const std::string& day, int32_t year);

sample::Element MakeColumn(int32_t column, const std::vector<std::string>& values);
sample::Look<sample::Element> GetLook(int32_t column, bool isVisible, bool isLocked);
sample::S_Change MakeCells(int32_t column, const std::vector<std::string>& values);

// A text that the user types or pastes into a cell, and the value that it means.
struct S_Entry
{
    const char16_t* german;
    const char16_t* english;
    std::string value;
};
const std::vector<S_Entry>& GetTyped(int32_t column);
// Texts as a spreadsheet program puts them on the clipboard, for one cell or several.
const std::vector<S_Entry>& GetCopied(int32_t column);

} // namespace game::sheet
