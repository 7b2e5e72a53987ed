// What elements with a grid answer in the same way, whatever they show in it.
#pragma once

#include "forms/layout/changes.h"
#include "forms/tab_handling.h"
#include "forms/window_element.h"
#include "table/grid.h"

namespace client {

// Returns the value of the first condition that is true.
template <class Value> constexpr Value ChooseFirst(std::initializer_list<std::pair<bool, Value>> choices, Value other)
{
    for (const auto& [isTrue, value] : choices)
        if (isTrue)
            return value;
    return other;
}

constexpr int32_t GetTextMode(bool wordsWrap, bool lineFeedsBreak)
{
    return ChooseFirst({{wordsWrap, S_GridOptions::kWordWrap}, {lineFeedsBreak, S_GridOptions::kLineFeeds}},
                       S_GridOptions::kOwnMode);
}

template <class Table, COLORREF S_GridColours::*which> void SetGridColour(Table& table, COLORREF colour)
{
    table.colours.*which = colour;
    table.Invalidate();
}

// A grid that belongs to an element: it has the formats and the tip of the form, and rests while the server answers.
class C_ElementGrid : public C_Gui_Table
{
protected:
    virtual const C_Client__Element* GetGridElement() const = 0; // null while the grid belongs to none

    int32_t GetProtocolVersion() const override { return GetGridElement()->GetProtocol(); }
    C_Gui_ToolTip* GetToolTip() const override;
    C_StringU GetHeaderToolTipText() const override { return GetGridElement()->GetTooltipText(); }
    const C_LaenderCache_Eintrag& GetCountryEntry(uint16_t formatId) const override
    {
        return GetGridElement()->GetController()->GetCountryEntry(formatId);
    }
    C_Format MakeNumberFormat(int32_t formatRef, uint16_t formatId) const override
    {
        return GetGridElement()->GetController()->GetFormat(formatRef, formatId);
    }
    C_CurrencyFormat MakeCurrencyFormat(int32_t formatRef) const override
    {
        C_Client__Controller& controller = *GetGridElement()->GetController();
        return controller.GetFormatCache().GetCurrencyFormat(formatRef, controller);
    }
    C_StringU MakeDateFormat(int32_t formatRef, uint16_t) const override
    {
        return GetGridElement()->GetController()->GetFormatCache().GetFormatText(formatRef);
    }
    bool IsBusy() const override { return GetGridElement()->GetController()->GetConnection().IsWaiting(); }
    bool IsElementReadOnly() const override { return GetGridElement()->IsInsideReadOnly(); }
};

// True: Tab leaves the grid, because nothing can be edited or because the server wants it so.
bool LeavesGridWithTab(const C_Gui_Table& grid, const C_Client__Element& element);

// An element whose window is a grid.
template <class Grid> class T_GridElement : public T_WindowContainer<Grid>, public C_Fe__GetHandleTab
{
public:
    using T_WindowContainer<Grid>::T_WindowContainer;

    // It has none of the fields with which panels lay out what they hold.
    uint32_t ApplyServerUpdate(C_Buffer& reader) override
    {
        const uint32_t groups = C_Client__Element::ApplyServerUpdate(reader);
        if (groups & kOwnGroups)
            this->ReadGroups(reader, groups);
        return groups;
    }
    bool UpdateFont() override
    {
        this->SetHeaderFont(this->GetStyleId());
        return true;
    }
    bool IsOwnWindow(HWND window) const override
    {
        return window && (window == this->m_hWnd || C_Gui_Table::IsOwnWindow(window));
    }
    bool LeavesWithTab() const override { return LeavesGridWithTab(*this, *this); }
    void RecalcLayout(bool, bool) override {} // the columns are no windows
    using C_Gui_Table::RecalcLayout;

protected:
    void OnContentHeightChanged(int32_t) override { FollowContentNow(*this); }
};

// Writes the content of a column, for tests that compare it.
void WriteColumnContent(const C_Gui_Table& grid, int32_t gridColumn, int32_t columnType,
                        std::span<const int32_t> selectedRows, bool withSecondImages, C_XmlString& xml);

// Measures the size at which everything can be seen, up to a limit. `givenWidth` below 0: any width.
void MeasureGridContent(C_Gui_Table& grid, const C_Client__Element& element, int32_t givenWidth, int32_t& width,
                        int32_t& height);

// Finds the row of a recorded step by the texts of its cells, if the step has them. -1: there is none, and the test is
// told. In the column that the step changes, the new value matches, too.
int32_t FindRecordedRow(const C_Gui_Table& grid, const S_ShortcutEntry& entry, int32_t gridColumn);

inline constexpr uint32_t kTypedValue = 0x1; // flag of a recorded value: it came from an editor

// Enters a value as recorded steps hold it: texts as they are, everything else as a number.
void EnterRecordedValue(C_Gui_TabField& cell, const C_StringU& value, bool convertCarets = false);

} // namespace client
