// The order of a column's rows by their values.
#include "table/columns.h"
#include "table/grid.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace client {

namespace {

char16_t Folded(char16_t unit)
{
    return unit >= u'A' && unit <= u'Z' ? static_cast<char16_t>(unit + 0x20) : unit;
}

// Eight units of a text as one number, which settles most comparisons: those behind what all texts begin with. Beyond
// the first 255 characters all units are alike here.
uint64_t Beginning(std::u16string_view text, size_t common)
{
    uint64_t key = 0;
    bool isExact = true;
    for (size_t i = common; i < common + 8; ++i) {
        const char16_t unit = isExact && i < text.size() ? Folded(text[i]) : 0;
        isExact &= unit < 0xFF;
        key = key << 8 | std::min<char16_t>(unit, 0xFF);
    }
    return key;
}

size_t CountCommon(std::u16string_view first, std::u16string_view second, size_t most)
{
    most = std::min({most, first.size(), second.size()});
    size_t count = 0;
    while (count < most && Folded(first[count]) == Folded(second[count]))
        ++count;
    return count;
}

int CompareFolded(std::u16string_view first, std::u16string_view second)
{
    const size_t common = std::min(first.size(), second.size());
    for (size_t i = 0; i < common; ++i) {
        if (first[i] != second[i] && Folded(first[i]) != Folded(second[i]))
            return Folded(first[i]) < Folded(second[i]) ? -1 : 1;
    }
    return first.size() == second.size() ? 0 : first.size() < second.size() ? -1 : 1;
}

struct S_TextKey
{
    uint64_t beginning;
    std::u16string_view text;
    int32_t row;

    int Compare(const S_TextKey& other) const
    {
        if (beginning != other.beginning)
            return beginning < other.beginning ? -1 : 1;
        return CompareFolded(text, other.text);
    }
};

struct S_NumberKey
{
    double value; // an empty one becomes the smallest
    int32_t row;

    int Compare(const S_NumberKey& other) const { return value == other.value ? 0 : value < other.value ? -1 : 1; }
};

template <class Key> S_TabOrder Order(std::vector<Key>& keys, int32_t direction, const std::vector<int32_t>* tieBreak)
{
    const auto place = [&](int32_t row) { return tieBreak ? (*tieBreak)[static_cast<size_t>(row)] : row; };
    std::sort(keys.begin(), keys.end(), [&](const Key& first, const Key& second) {
        const int difference = first.Compare(second);
        return difference ? difference < 0 : place(first.row) < place(second.row);
    });
    if (direction != C_Gui_Table::kAscending)
        std::reverse(keys.begin(), keys.end());
    S_TabOrder order;
    order.displayOfRow.resize(keys.size());
    order.rowOfDisplay.resize(keys.size());
    for (size_t i = 0; i < keys.size(); ++i) {
        order.rowOfDisplay[i] = keys[i].row;
        order.displayOfRow[static_cast<size_t>(keys[i].row)] = static_cast<int32_t>(i);
    }
    return order;
}

double GetNumber(C_Gui_TabField* cell)
{
    double value = 0;
    if (const C_Gui_TabFieldNum* number = AsNumberCell(cell))
        value = number->GetValue();
    else if (const C_Gui_TabFieldCurrency* currency = AsCurrencyCell(cell))
        value = currency->GetValue();
    else if (const C_Gui_TabFieldDatum* date = AsDateCell(cell))
        value = date->GetSortKey();
    return std::isnan(value) ? -HUGE_VAL : value;
}

} // namespace

std::optional<S_TabOrder> C_Gui_TabColumn::SortPermutation(int32_t direction)
{
    using SortKind = C_Gui_TabStamp::SortKind;
    SortKind kind = mStamp->GetSortKind();
    if (!mbOwnsCells || kind == SortKind::None)
        return std::nullopt;
    const int32_t count = mTable.GetRowCount();
    const std::vector<int32_t>* tieBreak = mTable.GetTieBreak();
    if (tieBreak && tieBreak->size() != static_cast<size_t>(count))
        tieBreak = nullptr;

    // Texts in the place of numbers can only be compared with the texts of the other numbers.
    if (kind == SortKind::Numbers) {
        for (int32_t row = 0; row < count && kind == SortKind::Numbers; ++row) {
            const C_Gui_TabField* cell = GetField(row);
            if (cell && cell->Has(C_Gui_TabField::kExplicitText))
                kind = SortKind::ShownTexts;
        }
    }
    if (kind == SortKind::Texts || kind == SortKind::ShownTexts) {
        std::vector<S_TextKey> keys;
        keys.reserve(static_cast<size_t>(count));
        size_t common = SIZE_MAX;
        for (int32_t row = 0; row < count; ++row) {
            C_Gui_TabField* cell = GetField(row);
            keys.push_back({0, cell ? cell->GetText().GetView() : std::u16string_view(), row});
            common = CountCommon(keys.front().text, keys.back().text, common);
        }
        for (S_TextKey& key : keys)
            key.beginning = Beginning(key.text, common);
        return Order(keys, direction, kind == SortKind::Texts ? tieBreak : nullptr);
    }
    std::vector<S_NumberKey> keys;
    keys.reserve(static_cast<size_t>(count));
    for (int32_t row = 0; row < count; ++row)
        keys.push_back({GetNumber(GetField(row)), row});
    return Order(keys, direction, tieBreak);
}

bool C_Gui_Table::SortByColumn(int32_t column, int32_t direction, const std::vector<int32_t>* tieBreak)
{
    C_Gui_TabColumn* sorted = GetColumn(column);
    if (!sorted)
        return false;
    mTieBreak = tieBreak;
    std::optional<S_TabOrder> order = sorted->SortPermutation(direction);
    mTieBreak = nullptr;
    if (!order)
        return false;
    ReorderRows(order->rowOfDisplay);

    // The new order starts from the one on the screen; the element wants to know it from the server's.
    if (!mOrder.rowOfDisplay.empty()) {
        for (int32_t& row : order->rowOfDisplay)
            row = mOrder.rowOfDisplay[static_cast<size_t>(row)];
        for (size_t place = 0; place < order->rowOfDisplay.size(); ++place)
            order->displayOfRow[static_cast<size_t>(order->rowOfDisplay[place])] = static_cast<int32_t>(place);
    }
    mOrder = std::move(*order);
    return true;
}

} // namespace client
