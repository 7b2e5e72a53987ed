// What a table shows: the fields of its record, its columns, and the looks of its cells.
#pragma once

#include "table_elements/grid_services.h"
#include "table_elements/hosted_elements.h"
#include "table_elements/style_data.h"

#include <vector>

namespace client {

class C_TableColumnElement;
struct S_CellLook;

// Words as the server sends them: -1 the usual colour, 0xFC000000 none, 0xFD...... one of the system.
struct S_SortRequest
{
    int32_t column = -1;
    int32_t direction = 0;
    int32_t secondColumn = -1;
    int32_t secondDirection = 0;
};

class C_Feme_TabelleBase : public T_GridElement<C_ElementGrid>
{
public:
    using T_GridElement::T_GridElement;

    enum Attribute : uint32_t {
        kRowLines = 0x1000,
        kColumnLines = 0x2000,
        kRowNumbers = 0x4000,
        kReportsEveryClick = 0x8000, // a click is reported even if the selection stays as it is
        kWordsWrap = 0x20000,
        kCaptionsWrap = 0x40000,
        kFilterLine = 0x80000, // database tables have a line for filters in the header
        kRemembersColumn = 0x4000000,
    };
    enum Style : uint32_t {
        kCellsAtTop = 0x2000,
        kCellsAtBottom = 0x4000,
        kWithoutMarks = 0x20000,
        kWithoutNodeButtons = 0x100000,
        kWithoutNodeLines = 0x400000,
        kScrollsRowsByPixels = 0x800000,
        kScrollsColumnsByPixels = 0x1000000,
    };
    enum ExStyle : uint32_t {
        kMovableColumns = 0x1000,
        kSharesKeys = 0x2000, // editors in its cells leave most keys to the shortcuts of the form
        kSecondHeaderFrame = 0x4000,
        kHeaderFrameLines = 0x8000,
        kLineFeedsBreak = 0x40000,
    };

    enum PendingWork : uint32_t {
        kSelectionArrived = 0x20000,
        kCaptionsChanged = 0x80000, // the header may need another line, or none
        kRowCountChanged = 0x2000000,
        kStylesArrived = 0x8000000,
    };

    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    void AddPending(uint32_t work) { mPending |= work; }
    int32_t GetTableOptions() const { return mTableOptions; }
    int32_t GetTreeIndent() const { return mTreeIndent; }

    // --- Columns; the server counts them in the order of this list ---

    const T_PtrArray<C_TableColumnElement>& GetColumnElements() const { return mColumnElements; }
    void AddColumn(C_TableColumnElement& column, int32_t position); // position -1: the last
    void ForgetColumn(C_TableColumnElement& column);
    C_TableColumnElement* GetColumnElement(int32_t gridColumn) const; // null for the column of the row numbers
    int32_t GetColumnNumber(int32_t gridColumn) const;                // -1 for the column of the row numbers
    bool AreColumnsMovable() const { return HasExStyle(kMovableColumns); }
    virtual bool HasNodeCells() const { return false; } // true: nodes bring the cells of the other columns
    // Keeps a value that the user has entered into the cell of a node. False: the columns hold the values.
    virtual bool KeepNodeValue(const C_TableColumnElement&, C_Gui_TabField&, int32_t /*row*/) { return false; }
    virtual void ShowFilter(C_TableColumnElement& /*column*/, const C_StringU& /*text*/, const C_StringU& /*hint*/) {}

    // --- Cells ---

    int32_t GetVerticalAlignment() const;
    uint32_t GetMarkFlags() const;
    void FillCell(C_Gui_TabField& cell) override;
    void MakeTypelessCell(const C_TableColumnElement& column, int32_t place);
    void MeasureRowsWith(int32_t elementId); // the rows in which this element can stand

    // --- The element ---

    void QueueRedraw() override;
    C_StringU GetTooltipText() const override;
    C_Client__Element* ElementFromPoint(const POINT& point) override;
    I_CellHost* GetCellHost() override { return &mHosted; }
    bool UsesGivenSize() const override { return HasStyleThatWraps(); }
    bool MeasureContentSize(const S_AskedSize& asked, int32_t& width, int32_t& height) override;
    C_StringA GetScrollStateString() const override;
    void RestoreScrollState(std::span<const int32_t> state) override;
    // Also finds the rows with these texts.
    C_StringU FindContextMenuItem(std::span<const C_StringU> path) const override;

protected:
    enum TableGroup : uint32_t {
        kSeveralRowsGroup = 0x10000,
        kSelectionGroup = 0x20000,
        kRowCountGroup = 0x40000,
        kSortGroup = 0x200000,
        kStyleDataGroup = 0x8000000,
        kFontGroup = 0x10000000,
        kColourSchemeGroup = 0x40000000,
        kColumnOrderGroup = 0x80000000,
    };

    // --- What the grid asks ---

    const C_Client__Element* GetGridElement() const override { return this; }
    I_HostedElements& GetHostedElements() override { return mHosted; }
    C_StringU GetFontDescription(uint16_t fontId) const override;
    C_ImageValueRepresentation* GetStateImage0(int32_t column, int32_t value) const override;
    C_ImageValueRepresentation* GetStateImage1(int32_t column, int32_t value) const override;
    uint16_t GetColumnFormatId(int32_t column) const override;
    bool IsColumnReadOnly(int32_t column) const override;
    bool IsRowMarked(int32_t row) const override;

    // --- Looks ---

    void ApplyStyles(uint32_t oldAttributes) override;
    WindowFrame GetWindowFrame() const override
    {
        return mAttributeWord & kColouredFrame ? WindowFrame::Border : WindowFrame::ClientEdge;
    }
    void ShowLines();
    void ApplyRowStyles();
    void ApplyCellStyle(C_Gui_TabField& cell, const C_TableColumnElement& column, int32_t row);
    virtual S_CellLook GetCellLook(const C_TableColumnElement& column, int32_t row) const;
    virtual int32_t GetStyleRow(int32_t row) const { return row; } // the number by which the styles know a row
    virtual int32_t FindStyledPlace(int32_t styleRow) const { return RowToDisplay(styleRow); }

    // --- Changes that wait for the end of an exchange ---

    void FollowColumnOrder();
    void ShowHeaderWhenNeeded();
    void DeleteColumns();

    C_HostedElements mHosted{*this};
    T_PtrArray<C_TableColumnElement> mColumnElements;
    int32_t mServerRowCount = 0;
    C_FLib__WSTI mStyles;
    C_IntDifferenceArray mSelection; // the selected rows of the server, as both sides know them
    S_SortRequest mSortRequest;
    std::vector<int32_t> mColumnOrder; // the ids of the columns in their new order, until the table follows it
    uint32_t mPending = 0;

private:
    bool HasStyleThatWraps() const { return mAttributeWord & kWordsWrap || HasExStyle(kLineFeedsBreak); }
    void ShowNodeLines();
    void ApplyColours(bool force); // force: also those that commands have set
    void ReadCreationFields(C_Buffer& reader, int32_t protocol);
    bool ReadColorUpdate(C_Buffer& reader, int32_t protocol); // false: the colours stay

    S_GridColours mColourWords;
    COLORREF mHeaderLineColour = kDefaultColour;
    int32_t mTableOptions = 0; // bit 0: texts are grey while the table is disabled
    int32_t mTreeIndent = -1;  // the width of a level in pixels; -1: the usual one
    C_TableColumnElement* mTreeElement = nullptr;
    std::optional<uint32_t> mShownLines; // the line attributes that were applied last
    bool mbHadStyles = false;
};

} // namespace client
