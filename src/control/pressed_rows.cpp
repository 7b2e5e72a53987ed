/*
 * Keeps clicks that wait in the input queue attached to the rows the user saw. Note records the
 * row under each waiting click before an answer is carried out; Settle reads the rows again
 * afterwards and has the clicks moved or dropped. Both rely on GetVisibleRows, so places and texts
 * are comparable.
 */
#include "control/pressed_rows.h"

#include "forms/window_owners.h"
#include "table/inspection.h"
#include "table_elements/table.h"
#include "widgets/list_box.h"

#include "platform/window/typed_ahead.h"

#include <algorithm>
#include <map>

namespace client {

std::vector<C_PressedRows::S_Row> C_PressedRows::GetVisibleRows(HWND window)
{
    std::vector<S_Row> rows;
    // A window without an element gives an empty list, as both casts then yield null.
    C_Client__Element* const element = FindElementOfWindow(window);
    auto* const table = dynamic_cast<C_Feme_Tabelle*>(element);
    if (table)
        table->RecalcLayout();
    // Tree tables let clicks follow their rows themselves.
    const int32_t top = table && !table->GetTreeStamp() ? std::max(table->GetTopRow(), 0) : 0;
    // The end is exclusive: with top row 3 and last visible row 7 it is 8. For a tree table both
    // limits are 0 and the loop doesn't run.
    const int32_t end = table && !table->GetTreeStamp() ? table->GetLastVisibleRow() + 1 : 0;
    for (int32_t row = top; row < end; ++row) {
        const int32_t y = table->GetRowScreenPosition(row);
        if (y >= 0)
            rows.push_back({{0, y, table->GetDataRect().right, y + table->GetPositions().GetPitch(row)},
                            GetRowText(*table, row).ToStringU()});
    }
    if (const auto* const list = dynamic_cast<const C_Feme_Listbox*>(element)) {
        CRect place;
        const CRect window = list->ClientRect();
        for (int i = list->GetTopIndex();
             i < list->GetCount() && list->GetItemRect(i, place) >= 0 && place.top < window.bottom; ++i)
            rows.push_back({place, C_StringU(list->CListBox::GetText(i))});
    }
    return rows;
}

void C_PressedRows::Note()
{
    if (!mPressed.empty())
        return; // the answer comes in several packages, and this is not the first
    for (const platform::PressAhead& press : platform::GetPressesAhead()) {
        const std::vector<S_Row> rows = GetVisibleRows(press.window);
        const auto row =
            std::ranges::find_if(rows, [&](const S_Row& each) { return PtInRect(&each.place, press.point); });
        if (row != rows.end())
            mPressed.push_back({press.window, *row});
    }
}

// Whether another row stands there now. It is still the same row when at least half of its cells are unchanged.
bool C_PressedRows::IsChanged(const S_Row& row, const S_Row& former)
{
    C_StringList now, then;
    now.SplitAllU(row.text, u"|");
    then.SplitAllU(former.text, u"|");
    int32_t same = 0;
    for (int32_t i = 0; i < std::min(now.GetCount(), then.GetCount()); ++i)
        same += now[i] == then[i];
    // With four former cells, two equal ones give 4 < 4, so it is the same row; one gives 2 < 4,
    // so it is another.
    return 2 * same < then.GetCount();
}

void C_PressedRows::Settle()
{
    std::map<HWND, std::vector<platform::MovedPart>> moved;
    // The list is emptied here, so that the next answer is noted afresh.
    for (const auto& [window, former] : std::exchange(mPressed, {})) {
        const std::vector<S_Row> rows = GetVisibleRows(window);
        const auto there = std::ranges::find(rows, former.place.top, [](const S_Row& row) { return row.place.top; });
        const auto now = std::ranges::find(rows, former.text, &S_Row::text);
        // The click stays if the same text is still there, or if the text is nowhere in view and
        // the row was merely updated. If the text is found elsewhere, the click follows it,
        // however similar the row here is.
        if (there != rows.end() && (there->text == former.text || (now == rows.end() && !IsChanged(*there, former))))
            continue;
        const auto corner = now == rows.end() ? std::nullopt : std::optional(POINT{now->place.left, now->place.top});
        moved[window].push_back({former.place, corner});
    }
    // The moves of one window are handed over together, as two rows may have changed places.
    for (const auto& [window, parts] : moved)
        platform::MovePressesOn(window, parts);
}

} // namespace client
