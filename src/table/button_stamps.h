// Columns whose cells have a button: it opens a list of values to choose from.
#pragma once

#include "table/stamps.h"

#include "base/text/string_list.h"
#include "gui/thread_resources.h"

#include <map>

namespace client {

// What the element sets for the buttons of its column. A typeless column hands all of it on, too.
struct S_ButtonSettings
{
    C_StringList entries;
    int32_t visibleRows = 7;
    COLORREF buttonColour = kUnsetColour; // unset: the system's colour
    COLORREF buttonTextColour = kUnsetColour;
};

// What the button adds to a stamp.
class C_Gui_TabStampWithButton : public S_ButtonSettings
{
public:
    virtual ~C_Gui_TabStampWithButton() = default;

    void SetEntries(const C_StringU& lines) { entries.SplitLinesU(lines); }
    // The entries as they are shown.
    virtual C_StringList GetListEntries(const C_Gui_TabField&) const { return entries; }
    virtual void OpenList(C_Gui_Table& table, C_Gui_TabField& cell, const C_StringU& editorText);
    // Puts the chosen entry into the editor. In list-only columns the element writes the choice into the cell itself.
    virtual void TakeChoice(int32_t /*index*/, const C_StringU& /*text*/) {}

    bool isListOnly = false;       // nothing can be typed: the list opens with every edit, and a choice ends it
    bool hasArrow = true;          // false: the button shows three dots
    bool alwaysShowsButton = true; // false: the button shows only in cells that can be changed

protected:
    static int32_t GetEditorRoom() { return ScaleWidgetSize(14); }

    int32_t DrawCellButton(const S_CellPaint& paint, const C_Gui_TabField& cell,
                           bool isLocked) const; // returns the room that the button takes
    virtual void CloseList(C_Gui_Table& table);
    static void FindEntry(C_Gui_Table& table, UINT letter); // finds an entry of the open list
};

template <class Stamp> class T_StampWithButton : public Stamp, public C_Gui_TabStampWithButton
{
public:
    explicit T_StampWithButton(C_Gui_Table& table, bool listOnly = false)
        : Stamp(table)
    {
        isListOnly = listOnly;
    }

    C_Gui_TabStampWithButton* AsButtonStamp() override { return this; }
    int32_t GetDrawTextMode() const override { return DT_SINGLELINE; }

    CWnd* ShowEditor(const CRect& rect, C_Gui_TabField& cell, UINT key, bool openList) override
    {
        // In a list-only cell a letter only leads to an entry of the list. The value stays until the user chooses one.
        CWnd* editor = Stamp::ShowEditor(WithoutButton(rect, cell), cell, isListOnly ? 0 : key, openList);
        if (editor && openList)
            OpenList(this->mTable, cell, isListOnly ? C_StringU() : this->GetEditorText());
        if (editor && isListOnly)
            FindEntry(this->mTable, key);
        return editor;
    }
    // In list-only columns the element writes the choice, so the editor has no value to apply.
    bool ApplyEditorValue() override { return isListOnly || Stamp::ApplyEditorValue(); }
    void MoveEditor(const CRect& rect) override
    {
        Stamp::MoveEditor(WithoutButton(rect, *this->mTable.GetEdit().GetCell()));
    }
    void EndEdit(bool applied, HWND focus) override
    {
        CloseList(this->mTable);
        Stamp::EndEdit(applied, focus);
    }

protected:
    int32_t PaintButton(const S_CellPaint& paint, const C_Gui_TabField& cell) override
    {
        return DrawCellButton(paint, cell, this->IsCellReadOnly(&cell));
    }
    bool IsEditorReadOnly() const override { return isListOnly || this->isReadOnly; }

private:
    static CRect WithoutButton(CRect rect, const C_Gui_TabField& cell)
    {
        if (cell.HasDatePart()) // times have no button
            rect.right = std::max<int>(rect.right - GetEditorRoom(), rect.left);
        return rect;
    }
};

// A cell may show a text in place of its number. Its editor then shows the text, too, and the number stays.
class C_Gui_TabStampNumCombo : public T_StampWithButton<C_Gui_TabStampNumEdit>
{
public:
    using T_StampWithButton::T_StampWithButton;
    CWnd* ShowEditor(const CRect& rect, C_Gui_TabField& cell, UINT key, bool openList) override;
    void RefreshEditor() override;
    void EndEdit(bool applied, HWND focus) override;
    void TakeChoice(int32_t index, const C_StringU& text) override;

protected:
    void TakeEditorValue(bool& changed) override;
};

class C_Gui_TabStampMaskCombo : public T_StampWithButton<C_Gui_TabStampMaskEdit>
{
public:
    using T_StampWithButton::T_StampWithButton;
    // Unlike other values, texts may have several lines.
    int32_t GetDrawTextMode() const override { return C_Gui_TabStampMaskEdit::GetDrawTextMode(); }
    void TakeChoice(int32_t index, const C_StringU& text) override;

protected:
    int32_t MeasureContent(C_Gui_TabField& cell, int32_t width, bool focused, bool selected) override
    {
        return C_Gui_TabStampMaskEdit::MeasureContent(cell, width - GetCellButtonWidth(), focused, selected);
    }
};

// The stamp of a column in which each cell has a type of its own (C_Gui_TabField::SetCellType,
// C_Gui_TabColumn::EnsureFieldType). The stamps for the types are made when the first cell needs one, and take over the
// settings of this one.
class C_Gui_TabStampTypeless : public C_Gui_TabStamp, public C_Gui_TabStampWithButton
{
public:
    using C_Gui_TabStamp::C_Gui_TabStamp;

    bool IsTypeless() const override { return true; }
    C_Gui_TabStampWithButton* AsButtonStamp() override { return this; } // this stamp has the entries of all its lists
    bool IsEditable() const override { return true; }
    int32_t GetDrawTextMode() const override { return DT_SINGLELINE; }
    bool HasVariableHeight() const override { return true; } // images are among its cells
    // Measures cells without a type.
    int32_t MeasureCell(C_Gui_TabField*, int32_t, bool, bool) override { return GetStandardHeight(); }
    C_StringU MakeText(C_Gui_TabField&) override { return {}; }
    C_Gui_TabStamp& GetStampForField(const C_Gui_TabField* cell) override;
    void SyncInnerStamps() override;

private:
    void CopySettingsTo(C_Gui_TabStamp& stamp) const;

    std::map<int32_t, std::unique_ptr<C_Gui_TabStamp>> mInner; // the stamps by type of cell
};

} // namespace client
