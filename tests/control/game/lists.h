// Values of several cells, with "|" after each.
#pragma once

#include "tests/control/game/kinds.h"

#include <string>
#include <vector>

namespace game {

using Cells = std::vector<std::string>;

inline Cells Split(const std::string& value)
{
    Cells cells;
    std::string cell;
    for (const char letter : value) {
        if (letter == '|')
            cells.push_back(std::exchange(cell, {}));
        else
            cell += letter;
    }
    return cells;
}

inline std::string Join(const Cells& cells)
{
    std::string value;
    for (const std::string& cell : cells)
        value += cell + '|';
    return value;
}

inline std::string ChooseCells(Dice& dice, const std::string& rows, std::span<const char* const> choices)
{
    Cells cells;
    for (int count = std::stoi(rows); count > 0; --count)
        cells.emplace_back(dice.Pick(choices));
    return Join(cells);
}

template <class Value> std::vector<Value> Convert(const std::string& value, Value (*convert)(const std::string&))
{
    std::vector<Value> values;
    for (const std::string& cell : Split(value))
        values.push_back(convert(cell));
    return values;
}

inline int ColumnWidth(int32_t id, int usual)
{
    Dice dice(static_cast<uint32_t>(id));
    return Pixels(usual, dice);
}

// What the user does with tables more often than elsewhere: clicks on captions, drags, and selections of several rows.
std::string ActOnTables(Dice& dice, std::span<const HWND> windows);
std::string ActOnNodes(Dice& dice, std::span<const HWND> windows);    // the same for trees
std::vector<POINT> FindColumnBorders(const C_Client__Element& table); // the column borders in the header

// True when the columns have the widths that the server got last. Columns that are hidden now or were hidden then don't
// count.
bool AreWidthsKnown(const std::vector<int32_t>& shown, const std::vector<int32_t>& heard);

} // namespace game
