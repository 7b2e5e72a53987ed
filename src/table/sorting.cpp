// The order of a column's rows by their values.
#include "table/columns.h"
#include "table/grid.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <numeric>

namespace client {

namespace {

char16_t Folded(char16_t unit)
{
    return unit >= u'A' && unit <= u'Z' ? static_cast<char16_t>(unit + 0x20) : unit;
}

// Eight characters of a text as one number, which settles most comparisons. They begin behind the part that all texts
// have in common. Characters from 0xFF on count as equal, and nothing behind them is looked at.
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
    if (first.size() == second.size())
        return 0;
    return first.size() < second.size() ? -1 : 1;
}

// A row and a number that says where it belongs, as far as a number can.
struct S_SortKey
{
    uint64_t value;
    int32_t row;
};

// Sorts by value, byte by byte, and skips bytes that are the same in all values. Equal values keep their order.
void SortByValue(std::vector<S_SortKey>& keys)
{
    constexpr size_t kFew = 1000;
    constexpr size_t kBytes = sizeof(uint64_t);
    if (keys.size() < kFew) {
        std::ranges::stable_sort(keys, {}, &S_SortKey::value);
        return;
    }
    std::array<std::array<uint32_t, 256>, kBytes> counts{};
    for (const S_SortKey& key : keys) {
        for (size_t byte = 0; byte < kBytes; ++byte)
            ++counts[byte][key.value >> 8 * byte & 0xFF];
    }
    std::vector<S_SortKey> sorted(keys.size());
    for (size_t byte = 0; byte < kBytes; ++byte) {
        std::array<uint32_t, 256>& places = counts[byte];
        if (places[keys.front().value >> 8 * byte & 0xFF] == keys.size())
            continue;
        std::exclusive_scan(places.begin(), places.end(), places.begin(), 0U);
        for (const S_SortKey& key : keys)
            sorted[places[key.value >> 8 * byte & 0xFF]++] = key;
        std::swap(keys, sorted);
    }
}

// The keys come in the order of the rows. Ties go by the places in a former order, or by the rows. `isLess` settles
// what the values leave open.
template <class IsLess>
S_TabOrder Order(std::vector<S_SortKey> keys, int32_t direction, const std::vector<int32_t>* tieBreak, IsLess isLess)
{
    if (tieBreak) {
        const std::vector<S_SortKey> byRow = keys;
        for (const S_SortKey& key : byRow)
            keys[static_cast<size_t>((*tieBreak)[static_cast<size_t>(key.row)])] = key;
    }
    SortByValue(keys);
    for (auto first = keys.begin(); first != keys.end();) {
        const auto last =
            std::find_if(first + 1, keys.end(), [&](const S_SortKey& key) { return key.value != first->value; });
        if (last - first > 1)
            std::stable_sort(first, last, isLess);
        first = last;
    }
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

// These bits sort as the numbers do. The empty value comes first.
uint64_t ToSortValue(double number)
{
    constexpr uint64_t kSign = uint64_t{1} << 63;
    const auto bits = std::bit_cast<uint64_t>(number + 0.0); // makes -0 equal to 0
    return bits & kSign ? ~bits : bits | kSign;
}

double GetNumber(C_Gui_TabField* cell)
{
    double value = 0;
    if (const C_Gui_TabFieldDatum* date = AsDateCell(cell))
        value = date->GetSortKey();
    else if (const C_Gui_TabFieldValue* number = AsValueCell(cell))
        value = number->GetValue();
    return std::isnan(value) ? -HUGE_VAL : value;
}

} // namespace

// Once sorted, the cells lie anywhere in memory, so the next ones are fetched before they are needed.
void C_Gui_TabColumn::FetchAhead(int32_t row) const
{
    constexpr int32_t kCells = 24, kTexts = 12;
    if (const C_Gui_TabField* cell = FindField(row + kCells))
        __builtin_prefetch(cell);
    if (const C_Gui_TabField* cell = FindField(row + kTexts))
        cell->FetchText();
}

std::optional<S_TabOrder> C_Gui_TabColumn::SortPermutation(int32_t direction, const std::vector<int32_t>* tieBreak)
{
    using SortKind = C_Gui_TabStamp::SortKind;
    SortKind kind = mStamp->GetSortKind();
    if (!mbOwnsCells || kind == SortKind::None)
        return std::nullopt;
    const int32_t count = mTable.GetRowCount();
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
    std::vector<S_SortKey> keys(static_cast<size_t>(count));
    if (kind == SortKind::Texts || kind == SortKind::ShownTexts) {
        std::vector<std::u16string_view> texts(static_cast<size_t>(count));
        size_t common = SIZE_MAX;
        for (int32_t row = 0; row < count; ++row) {
            FetchAhead(row);
            C_Gui_TabField* cell = GetField(row);
            std::u16string_view& text = texts[static_cast<size_t>(row)];
            text = cell ? cell->GetText().GetView() : std::u16string_view();
            common = CountCommon(texts.front(), text, common);
        }
        for (int32_t row = 0; row < count; ++row) {
            constexpr int32_t kAhead = 12;
            if (row + kAhead < count)
                __builtin_prefetch(texts[static_cast<size_t>(row + kAhead)].data() + common);
            keys[static_cast<size_t>(row)] = {Beginning(texts[static_cast<size_t>(row)], common), row};
        }
        const auto isLess = [&](const S_SortKey& first, const S_SortKey& second) {
            return CompareFolded(texts[static_cast<size_t>(first.row)], texts[static_cast<size_t>(second.row)]) < 0;
        };
        return Order(std::move(keys), direction, kind == SortKind::Texts ? tieBreak : nullptr, isLess);
    }
    for (int32_t row = 0; row < count; ++row) {
        FetchAhead(row);
        keys[static_cast<size_t>(row)] = {ToSortValue(GetNumber(GetField(row))), row};
    }
    return Order(std::move(keys), direction, tieBreak, [](const auto&, const auto&) { return false; });
}

bool C_Gui_Table::SortByColumn(int32_t column, int32_t direction, const std::vector<int32_t>* tieBreak)
{
    C_Gui_TabColumn* sorted = GetColumn(column);
    if (!sorted)
        return false;
    std::optional<S_TabOrder> order = sorted->SortPermutation(direction, tieBreak);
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
