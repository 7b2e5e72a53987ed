/*
 * Builds the forms for the users of plans as server commands, and finds out where a place is on
 * the screen and what it shows. Show lays out the elements with the numbers from PlanId, and the
 * other methods look them up by the same numbers through the controller, which they ask for anew
 * each time. Points for clicks are in screen coordinates. GetGroups repeats the order in which
 * Show adds the elements, so the two must be changed together.
 */
#include "tests/control/game/plan_desk.h"

#include "sample/elements/choices.h"
#include "sample/elements/label.h"
#include "sample/elements/list_box.h"
#include "sample/elements/mask_edit.h"
#include "sample/elements/menu_bar.h"
#include "sample/elements/push_button.h"
#include "sample/elements/tab_control.h"
#include "sample/elements/tab_page.h"
#include "sample/elements/table.h"

#include "forms/containers/tab_control.h"
#include "table_elements/column_element.h"
#include "table_elements/table.h"
#include "widgets/radio_button.h"

#include "platform/controls/list_box.h"
#include "platform/system/code_pages.h"
#include "platform/window/window.h"

namespace game::plan {

using namespace client;
using sample::Commands;
using sample::Element;
using sample::Form;
using sample::Key;
using sample::MaskEdit;

std::string Name(const S_Place& place)
{
    return std::to_string(place.element) + (place.IsCell() ? " in row " + std::to_string(place.row) : "");
}

// Places with empty texts are left out, so they look the same as places that are not in the map.
// The rest come in the order of element and row, such as: 111 in row 0: "a".
std::string Describe(const Texts& texts)
{
    std::string text;
    for (const auto& [place, value] : texts)
        if (!value.empty())
            text += Name(place) + ": \"" + value + "\"  ";
    return text;
}

static MaskEdit Field(int32_t id, int32_t x, int32_t y)
{
    return MaskEdit(id).At(x, y, 100, 20).Reports(MaskEdit::kLeaving);
}

// The lines get consecutive numbers from firstLine on. They are 20 high and 25 apart, so they
// start at 10, 35 and 60.
static Form FormWithLines(int32_t id, const char* caption, int32_t firstLine)
{
    Form form(id, caption);
    form.Size(200, 120);
    for (int32_t i = 0; i < kLines; ++i)
        form.Add(Field(firstLine + i, 10, 10 + 25 * i));
    return form;
}

Commands PlanDesk::Show()
{
    Form desk(kDesk, "Desk");
    desk.Size(400, 260).Shortcut(sample::Ctrl + Key::S).Shortcut(Key::F5);
    for (int32_t i = 0; i < kFields; ++i)
        desk.Add(Field(kFirstField + i, 10, 10 + 25 * i));
    // The entries have the order of kLetters, so that a position in the list is also a position in
    // kLetters. Find and GetShown depend on this: "n" is entry 2 in both.
    std::vector<std::string> entries;
    for (const char letter : kLetters)
        entries.emplace_back(1, letter);
    desk.Add(sample::ListBox(kEntries, entries).At(300, 10, 90, 215));
    desk.Add(sample::CheckBox(kBox, "Box").At(10, 115, 100, 20));
    // The tab key does not leave the table, which is why GetGroups gives the cells a group of
    // their own.
    desk.Add(sample::Table(kTable, kRows).At(120, 5, 170, 100).Without(sample::Table::kTabLeaves));
    // Each column starts with kRows empty texts, so all cells are there from the beginning.
    for (int32_t i = 0; i < kColumns; ++i)
        desk.Add(sample::EditColumn(kFirstColumn + i, "Text", 60, std::vector<std::string>(kRows)).In(kTable));
    desk.Add(sample::TabControl(kTabs, kFirstPage).At(120, 110, 170, 80));
    for (int32_t i = 0; i < kPages; ++i) {
        desk.Add(sample::TabPage(kFirstPage + i, "Page " + std::to_string(i)).In(kTabs));
        desk.Add(Field(kFirstPageField + i, 10, 10 + 20 * i).In(kFirstPage + i));
    }
    desk.Add(sample::PushButton(kSave, "Save").At(10, 200, 80, 24));
    desk.Add(sample::Label(kRemark, "").At(100, 200, 100, 20));
    desk.Add(sample::MenuBar(kMenu)
                 .At(10, 230, 100, 21)
                 .Menu({{"&Order", {{'a', "&All"}, {'b', "&Bill"}, {'c', "&Close"}}}}));
    return Commands().Show(desk).Show(FormWithLines(kLetter, "Letter", kFirstLine));
}

std::vector<std::vector<S_Place>> PlanDesk::GetGroups() const
{
    // Group 0 is the desk, group 1 the cells of the table and group 2 the letter. Each page then
    // adds a group with its single field, so with two pages there are five.
    std::vector<std::vector<S_Place>> groups(3);
    for (int32_t i = 0; i < kFields; ++i)
        groups[0].push_back({kFirstField + i});
    groups[0].push_back({kEntries});
    groups[0].push_back({kBox});
    // The key goes through a row before it enters the next one, so the row must be the outer loop:
    // columns 111 and 112 in row 0, then both in row 1.
    for (int32_t row = 0; row < kRows; ++row)
        for (int32_t column = 0; column < kColumns; ++column)
            groups[1].push_back({kFirstColumn + column, row});
    for (int32_t i = 0; i < kLines; ++i)
        groups[2].push_back({kFirstLine + i});
    for (int32_t i = 0; i < kPages; ++i)
        groups.push_back({{kFirstPageField + i}});
    return groups;
}

// Gives 0 for an element that does not exist, which Find takes as not visible.
HWND PlanDesk::GetWindow(int32_t id) const
{
    const C_Client__Element* element = mController().FindElement(id);
    return element ? element->GetHwnd() : 0;
}

// The column and the table must exist, as the element is used without a check.
RECT PlanDesk::GetCell(const S_Place& place) const
{
    const auto& column = dynamic_cast<const C_TableColumnElement&>(*mController().FindElement(place.element));
    // The table counts these columns from 1, so element 112 becomes 112 - 111 + 1 = 2, while rows
    // count from 0. The rectangle is relative to the table and has to be mapped to the screen.
    RECT rect = column.GetTable()->GetCellRect(place.element - kFirstColumn + 1, place.row);
    platform::MapWindowPoints(GetWindow(kTable), 0, &rect);
    return rect;
}

static POINT MiddleOf(const RECT& rect)
{
    return {(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
}

std::optional<POINT> PlanDesk::Find(const S_Place& place, char letter) const
{
    // A cell has no window that could be looked up by its number, so the window of the table
    // decides whether it is visible.
    const HWND window = GetWindow(place.IsCell() ? kTable : place.element);
    if (!window || !platform::IsWindowVisible(window))
        return {};
    RECT rect{};
    if (place.IsCell()) {
        rect = GetCell(place);
    } else if (place.element == kEntries) {
        // The list fills in a rectangle relative to itself, which is mapped to the screen;
        // GetWindowRect below needs no mapping. The letter matters only here, and it must be one
        // of kLetters.
        platform::SendMessage(window, platform::LB_GETITEMRECT, kLetters.find(letter), reinterpret_cast<LPARAM>(&rect));
        platform::MapWindowPoints(window, 0, &rect);
    } else {
        platform::GetWindowRect(window, &rect);
    }
    return MiddleOf(rect);
}

// The page is given by its element number, such as 141, and not by its position.
std::optional<POINT> PlanDesk::FindTab(int32_t page) const
{
    const auto& tabs = dynamic_cast<const C_Feme_Register&>(*mController().FindElement(kTabs));
    RECT rect = tabs.GetTabRect(dynamic_cast<const C_Feme_Registerseite&>(*mController().FindElement(page)));
    platform::MapWindowPoints(tabs.GetHwnd(), 0, &rect);
    return MiddleOf(rect);
}

std::optional<std::string> PlanDesk::GetShown(const S_Place& place) const
{
    const HWND window = GetWindow(place.element);
    if (!mController().FindElement(place.element))
        return {};
    if (place.element == kEntries) {
        // The list answers with a negative number when no entry is chosen, and this is shown as an
        // empty text. Otherwise the position leads back to the letter.
        const auto chosen = static_cast<int32_t>(platform::SendMessage(window, platform::LB_GETCURSEL, 0, 0));
        return chosen < 0 ? "" : std::string(1, kLetters[static_cast<size_t>(chosen)]);
    }
    if (place.element == kBox)
        return dynamic_cast<const C_Feme_RadioButton&>(*mController().FindElement(kBox)).IsChecked() ? "1" : "";
    if (!place.IsCell())
        return platform::Utf8FromWide(platform::WindowText(window));
    const auto& column = dynamic_cast<const C_TableColumnElement&>(*mController().FindElement(place.element));
    C_Gui_TabField* const cell = column.GetGridColumn()->GetField(column.GetTable()->RowToDisplay(place.row));
    // If the cell is being edited, the editor has its text.
    const HWND focus = platform::GetFocus();
    RECT editor{};
    platform::GetWindowRect(focus, &editor);
    const RECT rect = GetCell(place);
    // The editor belongs to this cell if the focus is inside the table and the middle of the
    // focused window is in the rectangle of the cell. Without this test, the text being typed
    // would be taken for that of every cell.
    const bool isEdited = platform::IsChild(GetWindow(kTable), focus) && platform::PtInRect(&rect, MiddleOf(editor));
    return isEdited ? platform::Utf8FromWide(platform::WindowText(focus))
           : cell   ? platform::Utf8FromWide(cell->GetText().GetView())
                    : "";
}

} // namespace game::plan
