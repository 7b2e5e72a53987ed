// The stamps of the plain kinds of columns.
#pragma once

#include "table/stamp.h"

#include "gui/number_text.h"

namespace client {

class C_GDIImage;
class C_Gui_TabWgtCurrencyEditline;
class C_Gui_TabWgtNumEditline;
class C_ImageValueRepresentation;

// Texts that cannot be edited.
class C_Gui_TabStampLabel : public C_Gui_TabStamp
{
public:
    using C_Gui_TabStamp::C_Gui_TabStamp;

    // Kind and sort kind belong together: cells of kind Text are compared as Texts, as the number
    // and image stamps below pair Number with Numbers.
    C_Gui_TabField::Kind GetCellKind() const override { return C_Gui_TabField::Kind::Text; }
    SortKind GetSortKind() const override { return SortKind::Texts; }
    bool TakesTypeAhead() const override { return true; }
    C_StringU MakeText(C_Gui_TabField&) override { return {}; } // cells with texts show them as they are

protected:
    void PaintContent(const S_CellPaint& paint, C_Gui_TabField& cell) override;
};

// Texts, with a mask where the cell's format names one.
class C_Gui_TabStampMaskEdit : public C_Gui_TabStampLabel
{
public:
    using C_Gui_TabStampLabel::C_Gui_TabStampLabel;

    bool IsEditable() const override { return true; }
    // Turns off what the label allows, since these cells are edited in place and ShowEditor
    // receives the pressed key itself.
    bool TakesTypeAhead() const override { return false; }
    CWnd* ShowEditor(const CRect& rect, C_Gui_TabField& cell, UINT key, bool openList) override;
    void RefreshEditor() override;
    C_StringU GetEditorText() const override;

    // Public and off by default, so whoever sets up the column can switch it on after
    // construction.
    bool isFramed = false;

protected:
    void PaintContent(const S_CellPaint& paint, C_Gui_TabField& cell) override;
    void TakeEditorValue(bool& changed) override;
};

// What columns of numbers and of amounts of money have in common.
template <class Editor> class T_TabValueStamp : public C_Gui_TabStamp
{
public:
    using C_Gui_TabStamp::C_Gui_TabStamp;

    bool IsEditable() const override { return true; }
    // This and the three methods after it are written once against Editor; a derived class
    // supplies just the widget and the transfer of the format.
    CWnd* ShowEditor(const CRect& rect, C_Gui_TabField& cell, UINT key, bool openList) override;
    void RefreshEditor() override;
    C_StringU GetEditorText() const override;

protected:
    void TakeEditorValue(bool& changed) override;
    // Hands out a reference, so an implementation must have an editor to return whenever the
    // shared methods run; there is no way to report a missing one.
    virtual Editor& GetEditor() const = 0;
    virtual void TakeFormat(const C_Gui_TabField& cell) = 0; // into the editor

    double mEmptyStart = kNoNumber; // what the editor begins with in an empty cell
};

// Fills in the two hooks of the template, GetEditor and TakeFormat, and adds the text and painting
// of numbers. Showing, refreshing and reading the editor stay in the base.
class C_Gui_TabStampNumEdit : public T_TabValueStamp<C_Gui_TabWgtNumEditline>
{
public:
    using T_TabValueStamp::T_TabValueStamp;

    C_Gui_TabField::Kind GetCellKind() const override { return C_Gui_TabField::Kind::Number; }
    SortKind GetSortKind() const override { return SortKind::Numbers; }
    C_StringU MakeText(C_Gui_TabField& cell) override;

protected:
    void PaintContent(const S_CellPaint& paint, C_Gui_TabField& cell) override;
    C_Gui_TabWgtNumEditline& GetEditor() const override;
    void TakeFormat(const C_Gui_TabField& cell) override;
};

// Images by the ids that the cells hold. They shrink to fit, and never grow.
class C_Gui_TabStampImage : public C_Gui_TabStamp
{
public:
    // The flag comes before the size. A lone number, as in (table, 32), would convert to fixedSize
    // = true and leave the size at 16, so a size has to be passed together with the flag.
    explicit C_Gui_TabStampImage(C_Gui_Table& table, bool fixedSize = false, int32_t size = 16)
        : C_Gui_TabStamp(table)
        , mSize(size)
        , mbFixedSize(fixedSize)
    {
    }

    C_Gui_TabField::Kind GetCellKind() const override { return C_Gui_TabField::Kind::Number; }
    SortKind GetSortKind() const override { return SortKind::Numbers; }
    bool IsImage() const override { return true; }
    // Rows need measuring by content just when the pictures keep their own sizes; with a fixed
    // size each row can take the standard height.
    bool HasVariableHeight() const override { return !mbFixedSize; }
    C_StringU MakeText(C_Gui_TabField& cell) override;
    int32_t GetContentWidth(C_Gui_TabField& cell) const override;
    int32_t GetStandardHeight() const override;

protected:
    int32_t MeasureContent(C_Gui_TabField& cell, int32_t width, bool focused, bool selected) override;
    void PaintContent(const S_CellPaint& paint, C_Gui_TabField& cell) override;

private:
    C_ImageValueRepresentation* GetShownImage(const C_Gui_TabField& cell) const;

    // Both are const and set by the constructor: a column that needs another size needs a new
    // stamp.
    const int32_t mSize;
    const bool mbFixedSize;
};

// The value is 0, 1, or 2 for neither. A click changes it at once.
class C_Gui_TabStampCheckBox : public C_Gui_TabStamp
{
public:
    using C_Gui_TabStamp::C_Gui_TabStamp;

    // The cell holds a number, yet sorting goes by the shown text, which MakeText derives from it.
    SortKind GetSortKind() const override { return SortKind::ShownTexts; }
    bool IsCheckBox() const override { return true; }
    bool IsEditable() const override { return true; }
    bool HasVariableHeight() const override { return false; }
    C_StringU MakeText(C_Gui_TabField& cell) override;
    int32_t GetContentWidth(C_Gui_TabField&) const override;
    int32_t GetStandardHeight() const override;
    // Static, so code that has a cell but no stamp can ask for the state as well.
    static int32_t GetState(C_Gui_TabField& cell);

    bool hasThirdState = false;

protected:
    int32_t MeasureContent(C_Gui_TabField& cell, int32_t width, bool focused, bool selected) override;
    void PaintContent(const S_CellPaint& paint, C_Gui_TabField& cell) override;
    // There is no ShowEditor here, unlike in the stamps for masks and numbers: the change comes
    // from the click, not from a widget laid over the cell.
    void TakeEditorValue(bool& changed) override;
    CRect PlaceIndicator(const CRect& content, const CSize& size) const;
    int32_t GetBoxHeight() const;
    // Null: the box is drawn without a picture.
    C_GDIImage* GetPicture(CheckLook look, int32_t state, bool enabled) const;
};

// Inherits state, measures and placing from the check box, and replaces the painting and the way a
// new value is taken.
class C_Gui_TabStampRadioButton : public C_Gui_TabStampCheckBox
{
public:
    using C_Gui_TabStampCheckBox::C_Gui_TabStampCheckBox;

    C_StringU MakeText(C_Gui_TabField&) override { return {}; }

protected:
    void PaintContent(const S_CellPaint& paint, C_Gui_TabField& cell) override;
    void TakeEditorValue(bool& changed) override;
};

// The row numbers in column 0.
class C_Gui_TabStampNumCol : public C_Gui_TabStamp
{
public:
    explicit C_Gui_TabStampNumCol(C_Gui_Table& table);

    bool HasVariableHeight() const override { return false; }
    C_StringU MakeText(C_Gui_TabField& cell) override;
    // Overrides the painting of the whole cell instead of PaintContent, and gets the cell as a
    // pointer where PaintContent gets a reference.
    void PaintCell(S_CellPaint& paint, C_Gui_TabField* cell) override;
};

} // namespace client
