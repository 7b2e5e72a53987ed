// The kinds of columns. A server names one by its number, for a column or for single cells of a typeless one. All that
// differs from kind to kind stands in its row in column_kinds.cpp and in its stamp; no other file asks for a number.
#pragma once

#include "table/cells.h"

#include <memory>
#include <optional>

namespace client {

class C_Gui_TabStamp;

// Which of the values that a column keeps for each row its cells show.
enum class CellValues : uint8_t {
    None,
    Texts,
    TextsWithMarks, // "^n" begins a new line
    Checks,
    Numbers,       // also dates and amounts
    NumbersByName, // a text may be shown in place of each number
    NumbersInTexts,
    Images,
    ImagesWithHover, // another image may be shown under the mouse
    Nodes,
    OfEachCell, // in typeless columns, where each cell names its kind
};

// Which events the server gets: values that the user enters (Entries), and lines that the user chooses from a list
// (Choices).
enum class CellReports : uint8_t { None, Entries, Choices, Both };

struct S_ColumnKind
{
    // `attributes`: of the column; some bits are for one kind alone. Single cells have none.
    using MakeStamp = std::unique_ptr<C_Gui_TabStamp>(C_Gui_Table& table, uint32_t attributes);

    int32_t number;
    MakeStamp* makeStamp;
    CellValues values;
    CellReports reports;
    // What a single cell of a typeless column keeps. None: such a cell just shows a text.
    std::optional<C_Gui_TabField::Kind> cell;

    bool ReportsEntries() const { return reports == CellReports::Entries || reports == CellReports::Both; }
    bool ReportsChoices() const { return reports == CellReports::Choices || reports == CellReports::Both; }
};

const S_ColumnKind& FindColumnKind(int32_t number); // for unknown numbers: a kind that shows texts
std::unique_ptr<C_Gui_TabStamp> MakeStampForCell(C_Gui_Table& table, int32_t number); // for a cell in a typeless column

// Configuration boxes have other numbers for their kinds.
struct S_BoxColumnStyle
{
    bool folds = false;     // the box shows one row, and the others in a list
    bool hasArrows = false; // arrows change the dates, which have no calendar then
    int32_t symbolSize = 16;
};

struct S_BoxColumnKind
{
    using MakeStamp = std::unique_ptr<C_Gui_TabStamp>(C_Gui_Table& table, const S_BoxColumnStyle& style);
    enum class Store : uint8_t { None, Integers, Numbers, Texts };
    enum class Frame : uint8_t { None, ByAttribute, ByColour };

    int32_t number;
    MakeStamp* makeStamp;
    Store store;              // where the values of its cells are
    int32_t numbersSince = 0; // protocol version; older servers send whole numbers
    bool isSorted = true;
    Frame frame = Frame::None; // a frame around each cell
    bool isChoice = false;     // its marks say which row is chosen
    bool isDate = false;
};

const S_BoxColumnKind& FindBoxColumnKind(int32_t number);

} // namespace client
