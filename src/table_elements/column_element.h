// Columns as elements: children of their table, without a window of their own. They keep the values that the server
// sends for their cells, and the table takes from them what it shows.
#pragma once

#include "forms/panel_base.h"
#include "forms/table_queries.h"
#include "forms/unsent_choice.h"
#include "table/grid.h"
#include "table_elements/column_base.h"

#include <map>

namespace client {

class C_Feme_Tabelle;
class C_TableColumnElement;

// Gives the lines below or beside the cells of a column the server's colour, if it has set one.
void ColourLines(C_Gui_TabStamp& stamp, COLORREF S_StampSettings::*lines, int32_t colour);

// A column of any kind of table.
class C_TableColumnElement : public C_Client__PanelBase, public C_Feme_SpalteBase, public I_ColumnPlace
{
public:
    enum Attribute : uint32_t {
        kSharesWidth = 0x1000,  // the column shares the room that the others leave; its own width is the weight
        kVirtualCells = 0x2000, // the table holds the cells, not the column
        kSortable = 0x10000,
        kStaysLeft = 0x20000,
        kReportsEveryClick = 0x100000, // a click is reported even if the selection stays as it is
        kFixedWidth = 0x200000,        // the user cannot drag the border
        kFitsElements = 0x800000,      // rows are as high as the elements in the cells of this column
        kTopLevelLines = 0x4000000,
    };
    enum Style : uint32_t {
        kSunkenChecks = 0x8,
        kFlatChecks = 0x10,
        kGroupsValues = 0x2000,
        kLineFeedsBreak = 0x4000,
        kWordsWrap = 0x8000,
        kCaptionLeft = 0x10000,
        kCaptionRight = 0x20000,
        kSpanningCaption = 0x40000,
        kUnderPrevious = 0x1000000,  // the cells stand below those of the column before
        kBesidePrevious = 0x8000000, // the cells stand below, beside those of the column before
        kCheckPicturesToo = 0x100000,
        kOwnCheckPictures = 0x10000000,
        kCheckPictures = 0x20000000,
        kFreeImageSizes = 0x400000,
        kFitsContent = 0x2000000, // the width follows the content, between two bounds
        kOwnMargins = 0x4000000,
    };

    C_TableColumnElement(C_Buffer& reader, C_Client__Form* form);
    ~C_TableColumnElement() override;
    static const S_WidgetCommands kCommands;

    // Reads the fields of the column and puts it into its table.
    void Complete(C_Buffer& reader) override;
    uint32_t ApplyServerUpdate(C_Buffer& reader) override;

    bool isNew = true; // it has come in this exchange

    C_Feme_Tabelle* GetTable() const { return mTable; }
    bool ReportsEveryClick() const { return mAttributeWord & kReportsEveryClick; }
    C_Gui_TabColumn* GetGridColumn() const { return mColumn; }
    int32_t GetGridIndex() const { return mColumn ? mColumn->GetIndex() : -1; }
    std::pair<int32_t, int32_t> GetColumnRange() const override;
    int32_t GetRowHeight() const override;

    // The value of a cell, and what belongs to it.
    virtual void FillCell(C_Gui_TabField& cell, int32_t row) const;
    void RefreshCells(); // updates the cells that exist; nodes of trees are made anew
    // Null stands for all rows.
    void FillCells(const C_ChangeBits* rows = nullptr);
    void ShowCaptions(uint32_t groups) // must be called when the header shows captions in another way
    {
        if (mColumn)
            ApplyGroups(groups);
    }
    int32_t GetCellType(int32_t row) const { return mCellTypes.GetAt(row); } // the type of a cell in a typeless column
    S_CellLook GetLook(int32_t row) const;
    bool SendCellValue(int32_t place);    // sends a value that the user has entered
    void KeepValue(C_Gui_TabField& cell); // stores a value that the server has been sent
    bool HoldsSecrets() const;            // true if any cell holds a secret
    int32_t GetCaptionAlignment() const;
    bool HasNodes() const { return mKind->values == CellValues::Nodes; }
    bool IsTypeless() const { return mKind->values == CellValues::OfEachCell; }

    // --- An element without a window ---

    CWnd* GetWindow() const override;
    bool IsOwnWindow(HWND window) const override;
    HWND SetFocus(bool edit) override;
    void QueueRedraw() override;
    bool UpdateFont() override;
    void OnFormatIdChanged() override { RefreshTexts(); }
    void ApplyFormat() override { RefreshTexts(); }
    void ApplyFormat2() override { RefreshTexts(); }
    C_StringU GetCaption() const override { return mCaption; }
    void FitWidth(bool visibleRowsOnly);
    void ReportWidth(bool byUser); // reports the width with the next package, if the server does not know it
    void WriteElementInfo(C_Buffer& buffer) override;
    bool SendChangedValue(C_Client__Element* cause, ValueTime time) override;
    void WriteXmlContent(C_XmlString& xml) const override;

protected:
    virtual void BuildTree(); // builds the nodes of a tree column from the values of its rows
    virtual std::unique_ptr<C_Gui_TabStamp> MakeStamp(C_Gui_Table& table) const;
    void ApplyStyles(uint32_t oldAttributes) override;
    bool RunShortcutAction(const S_ShortcutEntry& entry) override;
    std::map<int32_t, C_StringU> GetUnsentValues();
    void EnterAgain(int32_t row, const C_StringU& value);

private:
    void InsertIntoTable(const S_CreationFields& fields);
    void SetUpHeader(const S_CreationFields& fields);
    bool FollowWidthAttributes();
    void SetUpStamp(const S_CreationFields& fields);
    void SetUpTree(C_Gui_TabStampTree& tree) const;
    void ApplyGroups(uint32_t groups);
    void FillValue(C_Gui_TabField& cell, int32_t row) const;
    void WriteCheckBox(C_Buffer& event, const C_StringU& text) const;
    void WriteCellValue(C_Buffer& event, C_Gui_TabField& cell) const;
    void RefreshTexts();
    void MeasureSpecialRows() const;

    C_Feme_Tabelle* mTable = nullptr;
    C_Gui_TabColumn* mColumn = nullptr;
    std::optional<int32_t> mReportedWidth; // the width that was reported last; none since the server has sent one
    bool mbRepeatsTyping = false;          // a replay enters a value that was recorded from an editor
    std::map<int32_t, C_UnsentChoice> mUnsentValues; // values that the server does not know yet, by its rows
};

class C_Feme_Spalte : public C_TableColumnElement
{
public:
    using C_TableColumnElement::C_TableColumnElement;
};

} // namespace client
