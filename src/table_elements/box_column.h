// A column of a configuration box: its record, and its values by row.
#pragma once

#include "forms/panel_base.h"
#include "forms/table_queries.h"
#include "forms/unsent_choice.h"
#include "table/column_kinds.h"
#include "table/header.h"
#include "table_elements/box_data.h"

#include "base/records/archived_values.h"
#include "base/records/received_texts.h"

#include <map>
#include <optional>

namespace client {

class C_Fe__KBColumnData : public C_Client__Element, public I_ColumnPlace
{
public:
    enum ColumnGroup : uint32_t {
        kTitleGroup = 0x10000,
        kValueGroup = 0x20000,
        kEmptyTextGroup = 0x100000,
        kPinnedRowGroup = 0x400000,
        kSpinGroup = 0x800000,
    };

    C_Fe__KBColumnData(C_Buffer& reader, C_Client__Form* form);
    ~C_Fe__KBColumnData() override;

    void ReadRecord(C_Buffer& reader, uint32_t groups);
    uint32_t ApplyServerUpdate(C_Buffer& reader) override;
    void WriteElementInfo(C_Buffer& buffer) override; // also writes the width on the screen
    CWnd* GetWindow() const override { return GetParentElement() ? GetParentElement()->GetWindow() : nullptr; }
    bool IsOwnWindow(HWND window) const override;
    std::pair<int32_t, int32_t> GetColumnRange() const override;
    int32_t GetRowHeight() const override;
    int32_t CountRows() const;
    const C_StringU& GetTitle() const { return mTitle; }
    int32_t GetFormat(int32_t row) const { return mFormats.GetAt(row); }
    int32_t GetPinnedRow() const { return mPinnedRow; }
    int32_t GetSpinMinimum() const { return mSpinMinimum; }
    int32_t GetSpinMaximum() const { return mSpinMaximum; }
    // The colours of lines, and of the frames of check boxes.
    int32_t GetColourWord(int32_t index) const { return mColours[index]; }
    void SetColourWord(int32_t index, int32_t word) { mColours[index] = word; }
    int32_t GetCaptionAlignment() const;
    int32_t GetCellAlignment(int32_t vertical) const;
    bool SharesWidth() const { return mbSharesWidth; }
    bool IsResizable() const { return mbResizable; }
    // `isValue`: the user may enter the value of the box in this cell.
    void FillCell(C_Gui_TabField& cell, int32_t row, bool isValue) const;
    const S_BoxColumnKind& GetKind() const { return *mKind; }
    C_StringU GetDisplayText(int32_t row) const;
    double GetNumber(int32_t row) const;
    bool IsMarked(int32_t row) const { return GetDisplayText(row) == u"1"; }
    bool HasValue(int32_t row) const; // false: there is nothing to show
    // The rows by the values of this column, the pinned one before all others.
    std::vector<int32_t> BuildSortOrder(bool descending) const;
    // Sends what the user has entered: `text` for kinds that hold texts, `value` for all others.
    bool SendValueChanged(int32_t row, const C_StringU& text, double value);

    HWND SetFocus(bool quiet) override;
    void QueueRedraw() override;
    bool UpdateFont() override;
    void OnFormatIdChanged() override { RefreshTexts(); }
    void ApplyFormat() override { RefreshTexts(); }
    void ApplyFormat2() override { RefreshTexts(); }
    C_StringU GetCaption() const override { return mTitle; }
    void WriteXmlContent(C_XmlString& xml) const override;
    static const S_WidgetCommands kCommands;
    void SetTextFormat(int32_t format);

protected:
    void ApplyStyles(uint32_t oldAttributes) override;
    bool RunShortcutAction(const S_ShortcutEntry& entry) override;

    int32_t mKindNumber = 0;
    const S_BoxColumnKind* mKind = &FindBoxColumnKind(0);
    C_StringU mTitle;
    C_StringU mEmptyText;               // shown in place of a missing number
    std::optional<int32_t> mTextFormat; // the format of all cells, in place of what the attributes say
    int32_t mPinnedRow = -1;            // the row that comes first when sorted, and cannot be changed
    int32_t mSpinMinimum = 0;
    int32_t mSpinMaximum = 0x7FFF;
    bool mbSharesWidth = false; // the column takes the width that the other columns leave
    bool mbResizable = false;
    int32_t mColours[3] = {-1, -1, -1};
    C_LongDifferenceArray mIntegers;
    C_IntDifferenceArray mFormats;
    C_DoubleDifferenceArray mNumbers;
    C_ReceivedTexts mTexts;

    C_Fe__KBTableData* mBox = nullptr;

private:
    struct S_Entered
    {
        C_UnsentChoice choice;
        C_StringU text;
        double value = 0;
    };

    using Store = S_BoxColumnKind::Store;
    Store GetStore() const; // where the values of the column's kind are stored
    void ReadValues(C_Buffer& reader);
    void KeepValue(int32_t row, const C_StringU& text, double value);
    void RefreshTexts();
    std::map<int32_t, S_Entered> mEntered; // values by row that the user has entered and the server may not know yet
    bool mbRepeatsTyping = false;          // a replay enters a value that was recorded from an editor
    std::vector<C_Gui_DBSKonfigBoxTable*> GetGrids() const;
};

class C_Feme_DBSKonfigBoxColumn : public C_Fe__KBColumnData
{
public:
    using C_Fe__KBColumnData::C_Fe__KBColumnData;

    void Complete(C_Buffer& reader) override;
};

} // namespace client
