/*
 * Turns the numbers by which a server names kinds of columns into rows of two constant tables, one
 * for tables and one for configuration boxes. A row pairs a number with the function that makes
 * the stamp and with the facts that other code asks about that kind. The two Find functions search
 * their table and fall back to a row that makes labels, so a caller gets a usable kind for a
 * number that is not listed. Makers for one table share a signature, so that the rows can hold
 * them as function pointers, and leave unused what they do not need.
 */
#include "table/column_kinds.h"

#include "table/button_stamps.h"
#include "table/currency_stamps.h"
#include "table/date_stamps.h"
#include "table/grid.h"
#include "table/spin_stamp.h"
#include "table/tree_stamp.h"

#include <algorithm>

namespace client {

namespace {

using StampPtr = std::unique_ptr<C_Gui_TabStamp>;

// --- Columns of tables ----------------------------------------------------------------------------------------------

template <class Stamp> StampPtr Make(C_Gui_Table& table, uint32_t)
{
    return std::make_unique<Stamp>(table);
}

// Makes lists for cells into which nothing can be typed.
template <class Stamp> StampPtr MakeList(C_Gui_Table& table, uint32_t)
{
    return std::make_unique<Stamp>(table, true);
}

StampPtr MakeChecks(C_Gui_Table& table, uint32_t attributes)
{
    constexpr uint32_t kThirdState = 0x800000;
    auto stamp = std::make_unique<C_Gui_TabStampCheckBox>(table);
    // MakeStampForCell passes 0 as attributes, so a check box in a single cell of a typeless
    // column has no third state.
    stamp->hasThirdState = attributes & kThirdState;
    return stamp;
}

StampPtr MakeDates(C_Gui_Table& table, uint32_t attributes)
{
    constexpr uint32_t kArrows = 0x400000;
    // The arrows come from a bit of the column here, but from the style of the box in
    // MakeDatesInBox.
    return std::make_unique<C_Gui_TabStampDatum>(table, attributes & kArrows);
}

StampPtr MakeValues(C_Gui_Table& table, uint32_t)
{
    auto stamp = std::make_unique<C_Gui_TabStampNumEdit>(table);
    stamp->isReadOnly = true; // the server gets no events of such a column
    return stamp;
}

using Cell = C_Gui_TabField::Kind;
using Reports = CellReports;
using enum CellValues;

// The order of the rows is free, but each number may stand here only once, because the search
// stops at the first match. An empty last member means that a single cell cannot be of this kind:
// for number 8 a column gets an image stamp, but a cell of a typeless column gets a label and a
// text to keep.
constexpr S_ColumnKind kKinds[] = {
    {1, Make<C_Gui_TabStampLabel>, TextsWithMarks, Reports::None, Cell::Text},
    {2, MakeChecks, Checks, Reports::Entries, Cell::Number},
    {4, Make<C_Gui_TabStampImage>, ImagesWithHover, Reports::None, Cell::Number},
    {8, Make<C_Gui_TabStampImage>, None, Reports::None, {}},
    {16, Make<C_Gui_TabStampImage>, Images, Reports::None, Cell::Number},
    {32, Make<C_Gui_TabStampTypeless>, OfEachCell, Reports::None, {}},
    {257, Make<C_Gui_TabStampNumEdit>, Numbers, Reports::Entries, Cell::Number},
    {258, Make<C_Gui_TabStampMaskEdit>, Texts, Reports::Entries, Cell::Text},
    {260, MakeDates, Numbers, Reports::Entries, Cell::Date},
    {264, Make<C_Gui_TabStampCurrencyEdit>, Numbers, Reports::Entries, Cell::Currency},
    {0x1001, Make<C_Gui_TabStampNumCombo>, Numbers, Reports::Both, Cell::Number},
    {0x1002, Make<C_Gui_TabStampMaskCombo>, Texts, Reports::Both, Cell::Text},
    {0x1004, Make<C_Gui_TabStampDateCombo>, Numbers, Reports::Both, Cell::Date},
    {0x1008, Make<C_Gui_TabStampCurrencyCombo>, Numbers, Reports::Both, Cell::Currency},
    {0x1010, Make<C_Gui_TabStampMaskCombo>, Texts, Reports::Both, Cell::Text},
    {0x10001, MakeList<C_Gui_TabStampNumCombo>, NumbersByName, Reports::Choices, Cell::Number},
    {0x10002, MakeList<C_Gui_TabStampMaskCombo>, Texts, Reports::Choices, Cell::Text},
    {0x10004, MakeList<C_Gui_TabStampDateCombo>, Numbers, Reports::Choices, Cell::Date},
    {0x10008, MakeList<C_Gui_TabStampCurrencyCombo>, Numbers, Reports::Choices, Cell::Currency},
    {0x10010, MakeList<C_Gui_TabStampMaskCombo>, Texts, Reports::Choices, Cell::Text},
    {0x100002, Make<C_Gui_TabStampTree>, Nodes, Reports::Entries, {}},
    {0x1000004, MakeValues, NumbersInTexts, Reports::None, {}},
};
// Stands in for numbers that are not in the table and, in MakeStampForCell, for kinds without a
// cell. It shows plain Texts, so unlike kind 1 it does not ask for "^n" to be read as a new line.
constexpr S_ColumnKind kUnknown{0, Make<C_Gui_TabStampLabel>, Texts, Reports::None, {}};

// --- Columns of configuration boxes ---------------------------------------------------------------------------------

using BoxStyle = S_BoxColumnStyle;
using Store = S_BoxColumnKind::Store;
using Frame = S_BoxColumnKind::Frame;

template <class Stamp> StampPtr MakeInBox(C_Gui_Table& table, const BoxStyle&)
{
    return std::make_unique<Stamp>(table);
}

StampPtr MakeLabels(C_Gui_Table& table, const BoxStyle&)
{
    auto stamp = std::make_unique<C_Gui_TabStampLabel>(table);
    stamp->isReadOnly = true;
    return stamp;
}

// Only boxes that fold have lists. In others the cells are labels.
template <class Stamp, bool isListOnly> StampPtr MakeListInBox(C_Gui_Table& table, const BoxStyle& style)
{
    // MakeLabels returns a StampPtr, to which the other branch is converted. Only the stamp
    // depends on the style: kind 3 stays at Store::Numbers in its row even where its cells are
    // labels.
    return style.folds ? std::make_unique<Stamp>(table, isListOnly) : MakeLabels(table, style);
}

StampPtr MakeSymbols(C_Gui_Table& table, const BoxStyle& style)
{
    auto stamp = std::make_unique<C_Gui_TabStampImage>(table, true, style.symbolSize);
    stamp->isReadOnly = true;
    return stamp;
}

StampPtr MakeFramedTexts(C_Gui_Table& table, const BoxStyle& style)
{
    auto stamp = std::make_unique<C_Gui_TabStampMaskEdit>(table);
    // The frame is the reverse of folding: a box that shows all its rows has framed texts, one
    // that folds has none.
    stamp->isFramed = !style.folds;
    return stamp;
}

StampPtr MakeDatesInBox(C_Gui_Table& table, const BoxStyle& style)
{
    return std::make_unique<C_Gui_TabStampDatum>(table, style.hasArrows);
}

// Rows without member names follow the order of S_BoxColumnKind, so a member inserted in the
// middle would shift their values. In row 14, 212 is numbersSince, true is isSorted and ByColour
// is the frame. Rows that end early keep the defaults: kind 1 is sorted and has no frame.
constexpr S_BoxColumnKind kBoxKinds[] = {
    {1, MakeInBox<C_Gui_TabStampCheckBox>, Store::Texts},
    {2, MakeListInBox<C_Gui_TabStampMaskCombo, false>, Store::None},
    {3, MakeListInBox<C_Gui_TabStampNumCombo, false>, Store::Numbers, 0, false},
    {4, MakeListInBox<C_Gui_TabStampMaskCombo, true>, Store::None},
    {5, MakeListInBox<C_Gui_TabStampNumCombo, true>, Store::Numbers, 0, false},
    {.number = 6, .makeStamp = MakeDatesInBox, .store = Store::Numbers, .numbersSince = 222, .isDate = true},
    {7, MakeInBox<C_Gui_TabStampMaskEdit>, Store::Texts},
    {8, MakeInBox<C_Gui_TabStampMaskEdit>, Store::Texts},
    {9, MakeInBox<C_Gui_TabStampNumEdit>, Store::Numbers, 0, true, Frame::ByAttribute},
    {10, MakeSymbols, Store::Integers},
    {11, MakeLabels, Store::Texts},
    {12, MakeFramedTexts, Store::Texts, 0, false},
    {.number = 13, .makeStamp = MakeInBox<C_Gui_TabStampRadioButton>, .store = Store::Texts, .isChoice = true},
    {14, MakeInBox<C_Gui_TabStampNumEditSpin>, Store::Numbers, 212, true, Frame::ByColour},
    {17, MakeInBox<C_Gui_TabStampCurrencyEdit>, Store::Numbers},
};
// Store::None: for an unknown number there is no place from which values could be read.
constexpr S_BoxColumnKind kUnknownInBox{0, MakeLabels, Store::None};

// Returns a reference to a table row or to `unknown` itself, so `unknown` must outlive its use by
// the caller. Both callers pass constants that last as long as the program.
template <class Kinds, class Kind> const Kind& Find(const Kinds& kinds, int32_t number, const Kind& unknown)
{
    const auto found = std::ranges::find(kinds, number, &Kind::number);
    return found == std::end(kinds) ? unknown : *found;
}

} // namespace

const S_ColumnKind& FindColumnKind(int32_t number)
{
    return Find(kKinds, number, kUnknown);
}

std::unique_ptr<C_Gui_TabStamp> MakeStampForCell(C_Gui_Table& table, int32_t number)
{
    const S_ColumnKind& kind = FindColumnKind(number);
    // A kind that exists but has no cell is replaced as well. So 32, the typeless kind, gives a
    // label, and typeless columns cannot be nested; 2 has a cell and gives a check box.
    return (kind.cell ? kind : kUnknown).makeStamp(table, 0);
}

const S_BoxColumnKind& FindBoxColumnKind(int32_t number)
{
    return Find(kBoxKinds, number, kUnknownInBox);
}

} // namespace client
