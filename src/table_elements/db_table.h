// A table over the result of a query. It holds some of the records, and asks for others as the user scrolls.
#pragma once

#include "table/stamps.h"
#include "table_elements/column_element.h"
#include "table_elements/record_window.h"
#include "table_elements/table.h"

namespace client {

// The chosen records, of which some may not be loaded.
class C_RecordChoice : public C_TableChoice
{
public:
    C_RecordChoice(C_Feme_Tabelle& table, C_IntDifferenceArray& known, C_RecordSelection& records)
        : C_TableChoice(table, known)
        , mRecords(records)
    {
    }
    void FireSelectionEvents(int32_t column, int32_t row, const S_SelectionCause& cause) override;
    bool SendSelectionChanged(int32_t column, int32_t row, const S_SelectionCause& cause) override;

private:
    C_RecordSelection& mRecords;
};

class C_Feme_DBTabelle : public C_Feme_Tabelle, private C_Gui_TabScrollListener
{
public:
    C_Feme_DBTabelle(C_Buffer& reader, C_Client__Form* form);
    static const S_WidgetCommands kCommands;

    void ReadGroups(C_Buffer& reader, uint32_t groups) override;
    void OnCreated(bool uiChanged) override;
    void ApplyStyles(uint32_t oldAttributes) override;
    void ShowFilter(C_TableColumnElement& column, const C_StringU& text, const C_StringU& hint) override;

    // Shows this record at the top, as far as it is loaded, and requests what is missing.
    void ScrollToRecord(int32_t record);
    void SetScrollPosition(int32_t x, int32_t y);
    void QueryScrollPosition(C_Buffer& answer);
    C_StringA GetScrollStateString() const override; // describes the record at the top
    void RestoreScrollState(std::span<const int32_t> state) override;

protected:
    enum DatabaseGroup : uint32_t {
        kTotalGroup = 0x100000,
        kServerSelectionGroup = 0x400000,
        kStatementGroup = 0x800000,
        kWindowGroup = 0x4000000, // says which records have come
        kRowToShowGroup = 0x10000000,
    };

    bool SelectsRecords() const override { return true; }
    bool HasMoreRows() const override { return mRecords.HasMore(GetRowCount()); }
    void AdjustVerticalScroll(SCROLLINFO& info) const override;
    bool EnsureCellVisible(int32_t column, int32_t row) override;
    void ApplySort(int32_t, int32_t) override {} // the server sorts
    void OnHeaderClick(int32_t column, int32_t line, const CPoint& point, int32_t part) override;
    void OnHeaderChanged(const S_HeaderChange& change) override;
    void OnEditorCommand2(int32_t column, int32_t line, const C_StringU& text) override;
    void OnCurrentCellChanged(int32_t oldColumn, int32_t oldRow, int32_t column, int32_t row, bool byUser) override;
    void OnRowSelectionChanged(int32_t row, bool selected, bool wasSelected, int32_t extra) override;
    bool HasUnloadedSelection() const override;
    void OnSelectionCleared() override;
    void OnVerticalScroll(int32_t code, int32_t position, CWnd* bar) override;
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnSize(UINT type, int width, int height) override;
    bool RunShortcutAction(const S_ShortcutEntry& entry) override;

private:
    bool FetchData(int32_t record);
    void TakeWindow();
    void FillPage();
    void ShowTopRow(int32_t row, int32_t offset = 0);
    void ScrollByPixels(int32_t pixels);
    bool HasLastRecord() const { return mRecords.GetFirstRecord() + GetRowCount() >= mRecords.GetTotal(); }
    int32_t CountVisibleRows() const;
    void NoteCurrentRecord();
    void MarkSelection();
    void MarkOrder();
    void GoToRecord(int32_t record);
    void ShowAwaitedRecord();
    std::optional<int32_t> FindRecordByKey(UINT key) const; // empty: the grid finds the row among its own
    void CopyStatement() const;

    C_RecordWindow mRecords;
    C_RecordSelection mSelectedRecords;
    int32_t mCurrentRecord = -1; // the current record while it is not loaded
    int32_t mCurrentColumn = -1;
    std::optional<int32_t> mWantedTop; // the user scrolled on while an answer was on its way
    C_StringU mStatement;
    C_StringU mReportedLayout; // the layout of the header
    int32_t mRecordToShow = -1;
    int32_t mThumb = -1; // the place of the thumb while the user drags it
    bool mbMarking = false;
    bool mbNewWindow = false;
    bool mbNewTotal = false;
    bool mbNewOrder = false;
    bool mbAwaitsCurrent = false; // the current record comes into sight as soon as it is loaded
};

class C_Feme_DBSpalte : public C_TableColumnElement
{
public:
    using C_TableColumnElement::C_TableColumnElement;

    void Complete(C_Buffer& reader) override
    {
        C_TableColumnElement::Complete(reader);
        if (!GetTable())
            return;
        GetTable()->ShowFilter(*this, mUpperCaption, mLowerCaption);
        if (GetRowCount() > GetTable()->GetRowCount())
            GetTable()->SetRowCount(GetRowCount());
    }
    // The number of values says how many rows came.
    uint32_t ApplyServerUpdate(C_Buffer& reader) override
    {
        const uint32_t groups = C_TableColumnElement::ApplyServerUpdate(reader);
        if (groups & kFlagByteGroup && GetTable())
            GetTable()->SetRowCount(GetRowCount());
        return groups;
    }

protected:
    // Numbers that come as texts are ids of images here. Records cannot be edited.
    std::unique_ptr<C_Gui_TabStamp> MakeStamp(C_Gui_Table& table) const override
    {
        if (mKind->values == CellValues::NumbersInTexts)
            return std::make_unique<C_Gui_TabStampImage>(table);
        std::unique_ptr<C_Gui_TabStamp> stamp = C_TableColumnElement::MakeStamp(table);
        stamp->isReadOnly = true;
        return stamp;
    }
};

} // namespace client
