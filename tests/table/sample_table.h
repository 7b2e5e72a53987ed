// A table of orders in a window of its own.
#pragma once

#include "table/button_stamps.h"
#include "table/grid.h"

#include "platform/controls/controls.h"
#include "platform/framework/thread.h"
#include "platform/system/text.h"
#include "platform/testing/screen.h"

#include <string>

namespace client {

// Builds a table of orders with six columns of different kinds and, if wanted, opens it as a popup
// window. Cells get their contents from FillCell, computed from the server's row, so the same row
// has the same contents wherever sorting puts it. The overridden notifications append short
// entries to one log, which TakeLog hands out and empties, so a caller sees what happened since
// the last call.
class Orders : public C_Gui_Table
{
public:
    // The values are the places at which the constructor inserts the columns, so both must keep
    // the same order. They start at 1 because column 0 is that of the row numbers, and they no
    // longer fit once columns are moved or removed.
    enum Column { kNumber = 1, kCustomer, kAmount, kPaid, kCity, kNote };

    explicit Orders(int32_t rows = 40, int width = 600, int height = 300, bool visible = true)
    {
        RegisterControls();
        options.margins = {2, 1, 2, 1};
        SetRowNumbersShown(false);
        InsertColumn(u"Number", std::make_unique<C_Gui_TabStampLabel>(*this), 80);
        InsertColumn(u"Customer", std::make_unique<C_Gui_TabStampMaskEdit>(*this), 140);
        InsertColumn(u"Amount", std::make_unique<C_Gui_TabStampNumEdit>(*this), 70)->GetEntry().cellAlignment =
            DT_RIGHT;
        InsertColumn(u"Paid", std::make_unique<C_Gui_TabStampCheckBox>(*this), 50)->GetEntry().cellAlignment =
            DT_CENTER;
        InsertColumn(u"City", std::make_unique<C_Gui_TabStampMaskCombo>(*this), 100);
        InsertColumn(u"Note", std::make_unique<C_Gui_TabStampMaskEdit>(*this), 120);
        GetColumn(kCity)->GetStamp().AsButtonStamp()->SetEntries(u"Berlin\nHamburg\nKöln");
        SetRowCount(rows);
        if (visible)
            CreateEx(0, nullptr, u"Orders", WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, 0, 0, width, height, 0, 0);
    }

    void FillCell(C_Gui_TabField& cell) override
    {
        ++filled;
        const int32_t row = DisplayToRow(cell.GetRow());
        // Looks random but is the same in each run. As 10007 is prime, rows below it get different
        // numbers: row 1 gives 7919 and row 2 gives 15838 - 10007 = 5831.
        const int32_t shuffled = row * 7919 % 10007;
        static const char16_t* const cities[] = {u"Hamburg", u"Berlin", u"Köln"};
        C_StringU text;
        switch (cell.GetColumn()) {
        case kNumber: text.Format(u"A-%05d", row); break;
        case kCustomer: text.Format(u"Customer %d", shuffled); break;
        // Returns early because a number cell makes its text from the value, and setting a text as
        // well would mark it as explicit.
        case kAmount: static_cast<C_Gui_TabFieldNum&>(cell).SetValue(shuffled); return;
        case kPaid: text = row % 3 ? u"0" : u"1"; break;
        case kCity: text = cities[shuffled % 3]; break;
        case kNote: text = row % 4 ? u"" : u"by hand"; break;
        default: return;
        }
        cell.SetText(text);
    }

    std::string Text(int32_t column, int32_t row) const { return Utf8FromWide(GetCellText(column, row).GetView()); }
    POINT Middle(int32_t column, int32_t row) const { return GetCellRect(column, row).CenterPoint(); }

    // Returns and clears the list of notifications.
    std::string TakeLog() { return std::exchange(log, {}); }
    void OnCurrentCellChanged(int32_t, int32_t, int32_t column, int32_t row, bool) override
    {
        log += "cell " + std::to_string(column) + "," + std::to_string(row) + " ";
    }
    void OnSelectionChanged(bool send) override
    {
        // Changes that are not to be sent leave no entry in the log.
        if (!send)
            return;
        log += "rows";
        for (const int32_t row : GetSelection().GetRows())
            log += " " + std::to_string(row);
        log += " ";
    }
    void OnCellValueChanged(int32_t column, int32_t row) override
    {
        log += "value " + std::to_string(column) + "," + std::to_string(row) + "=" + Text(column, row) + " ";
    }
    void OnHeaderClick(int32_t column, int32_t, const CPoint&, int32_t) override
    {
        log += "header " + std::to_string(column) + " ";
    }

    std::string log;
    int32_t filled = 0;
};

} // namespace client
