/*
 * Paints, measures and edits the cells of columns that hold texts, numbers, images, check boxes,
 * radio buttons or row numbers. The stamps hold no cell values: each method works on the cell
 * passed in, or on the one that the table's edit object names. For texts and numbers, ShowEditor
 * fills an editor that belongs to that edit object, RefreshEditor copies the cell into it again,
 * and TakeEditorValue writes a changed value back. Check boxes and radio buttons have no such
 * editor here, so their TakeEditorValue derives the new state from the cell itself. Number, check
 * box and radio button cells end a change with OnCellValueChanged.
 */
#include "table/stamps.h"

#include "table/display_texts.h"
#include "table/editors.h"

#include "base/text/number_texts.h"
#include "base/text/rounding.h"
#include "graphics/drawing/frames.h"
#include "graphics/values/image_value.h"
#include "gui/indicators.h"
#include "gui/thread_resources.h"

#include "platform/system/system_values.h"

#include <cmath>

namespace client {

namespace {

int32_t ToImageId(double value)
{
    // The range is tested before the cast because casting a double that does not fit into an
    // int32_t is undefined. The fraction is cut off: 7.9 gives 7, while -0.5 already gives -1.
    return value >= 0 && value <= INT32_MAX ? static_cast<int32_t>(value) : -1; // NaN also gives -1
}

int32_t ReadInteger(const C_StringU& text)
{
    // The result of the parse is ignored, so 0 is returned whenever ParseIntW writes nothing.
    int32_t value = 0;
    ParseIntW(text.GetText(), value);
    return value;
}

// The index is the state, so a state must be brought into 0 to 2 before it is used here.
const char16_t* const kStateTexts[] = {u"0", u"1", u"2"};

} // namespace

// --- Texts ----------------------------------------------------------------------------------------------------------

void C_Gui_TabStampLabel::PaintContent(const S_CellPaint& paint, C_Gui_TabField& cell)
{
    PaintText(paint, cell, static_cast<UINT>(GetDrawTextMode()));
}

void C_Gui_TabStampMaskEdit::PaintContent(const S_CellPaint& paint, C_Gui_TabField& cell)
{
    if (isFramed) {
        // The order matters: the white lines cover the top and left sides of the grey frame, so
        // that grey remains only at the right and at the bottom.
        DrawRectFrameFromRect(paint.dc, paint.rect, 0x808080);
        FillSolid(paint.dc, paint.rect.left, paint.rect.top, paint.rect.Width(), 1, 0xFFFFFF);
        FillSolid(paint.dc, paint.rect.left, paint.rect.top, 1, paint.rect.Height(), 0xFFFFFF);
    }
    // Framed text begins twice as far in, 4 instead of 2 before scaling, to keep clear of the
    // frame.
    PaintText(paint, cell, static_cast<UINT>(GetDrawTextMode()), (isFramed ? 2 : 1) * kTextInset);
}

CWnd* C_Gui_TabStampMaskEdit::ShowEditor(const CRect& rect, C_Gui_TabField& cell, UINT key, bool)
{
    const C_Gui_TabFieldMask* text = AsTextCell(&cell);
    if (!text)
        return nullptr;
    C_Gui_TabWgtMaskEditline& editor = mTable.GetEdit().GetMaskEditor();
    editor.SetLeftInset(0);
    editor.Prepare(*this, cell, IsEditorReadOnly());

    // The mask for an empty text serves as the reference: the lambda below compares it with the
    // mask found for the real text.
    const C_StringU mask = FindMaskFor(cell, {});
    editor.BeginEmpty(mask);
    // The lambda captures local variables by reference, so Show may call it only before it
    // returns.
    editor.Show(rect, key, [&] {
        // A text that does not fit the mask is edited without the mask, unless the cell requires one that fits.
        const C_StringU fitting = FindMaskFor(cell, text->GetRawText());
        // A required cell whose text does not fit leaves here, and the editor stays empty with its
        // mask instead of showing the text without one.
        if (fitting != mask && cell.Has(C_Gui_TabField::kRequired))
            return;
        editor.ShowText(fitting, text->GetRawText());
    });
    return &editor;
}

void C_Gui_TabStampMaskEdit::RefreshEditor()
{
    const C_Gui_TabFieldMask* cell = AsTextCell(mTable.GetEdit().GetCell());
    // The text is set only if it differs from what the editor holds. The mask is looked up again
    // because the new text may not fit the former one.
    if (cell && GetEditorText() != cell->GetRawText())
        mTable.GetEdit().GetMaskEditor().ShowText(FindMaskFor(*cell, cell->GetRawText()), cell->GetRawText());
}

C_StringU C_Gui_TabStampMaskEdit::GetEditorText() const
{
    return mTable.GetEdit().GetMaskEditor().GetCellText();
}

void C_Gui_TabStampMaskEdit::TakeEditorValue(bool& changed)
{
    C_Gui_TabFieldMask* cell = AsTextCell(mTable.GetEdit().GetCell());
    // Without an editor window there is nothing to take, and `changed` keeps the value that the
    // caller gave it.
    if (cell && mTable.GetEdit().GetMaskEditor().m_hWnd)
        TakeEditorText(*cell, changed);
}

// --- Numbers --------------------------------------------------------------------------------------------------------

C_StringU C_Gui_TabStampNumEdit::MakeText(C_Gui_TabField& cell)
{
    const C_Gui_TabFieldNum* number = AsNumberCell(&cell);
    // A cell without a number and a cell whose format reference is -1 both show an empty text, as
    // does NaN, which stands for an empty cell.
    if (!number || std::isnan(number->GetValue()) || cell.GetFormatRef() == -1)
        return {};
    const C_Format format = mTable.MakeNumberFormat(cell.GetFormatRef(), cell.GetFormatId());
    C_MultiString text;
    // The value is rounded to the decimals of the format first: with two decimals, 1.239 reaches
    // the format as 1.24. The cell keeps its full value.
    format.FormatValue(RoundForDecimals(format.GetDecimals(), number->GetValue()), text);
    return text.GetU();
}

void C_Gui_TabStampNumEdit::PaintContent(const S_CellPaint& paint, C_Gui_TabField& cell)
{
    PaintText(paint, cell, static_cast<UINT>(GetDrawTextMode()));
}

C_Gui_TabWgtNumEditline& C_Gui_TabStampNumEdit::GetEditor() const
{
    return mTable.GetEdit().GetNumberEditor();
}

void C_Gui_TabStampNumEdit::TakeFormat(const C_Gui_TabField& cell)
{
    // This is the same format that MakeText uses, so the number looks alike in the cell and in the
    // editor.
    GetEditor().SetFormat(mTable.MakeNumberFormat(cell.GetFormatRef(), cell.GetFormatId()));
}

template <class Editor>
CWnd* T_TabValueStamp<Editor>::ShowEditor(const CRect& rect, C_Gui_TabField& cell, UINT key, bool)
{
    const C_Gui_TabFieldValue* number = AsValueCell(&cell);
    if (!number)
        return nullptr;
    Editor& editor = GetEditor();
    editor.Prepare(*this, cell, IsEditorReadOnly());
    // The editor is used for one cell after another, so the format of this cell must replace the
    // former one before a value is set.
    TakeFormat(cell);
    // An empty cell offers mEmptyStart. The offer is not a value of the cell yet; TakeEditorValue
    // tells the two apart.
    const double start = std::isnan(number->GetValue()) ? mEmptyStart : number->GetValue();
    // This removes the number of the formerly edited cell. The start value follows in the lambda,
    // which uses locals by reference and must therefore run before Show returns.
    editor.SetValue(kNoNumber);
    editor.Show(rect, key, [&] { editor.SetValue(editor.Round(start)); });
    return &editor;
}

template <class Editor> void T_TabValueStamp<Editor>::RefreshEditor()
{
    if (const C_Gui_TabFieldValue* cell = AsValueCell(mTable.GetEdit().GetCell())) {
        // While the cell is empty and the user has typed nothing, the offered start value stays
        // visible. After any input the cell's own value is shown, even if it is NaN.
        const bool isOnlyOffered = std::isnan(cell->GetValue()) && !HasEditorInput();
        GetEditor().SetValue(isOnlyOffered ? mEmptyStart : GetEditor().Round(cell->GetValue()));
    }
}

template <class Editor> C_StringU T_TabValueStamp<Editor>::GetEditorText() const
{
    C_StringU text;
    // By the rules of printf, %G keeps six significant digits: 1234567 becomes 1.23457E+06.
    // TakeEditorValue therefore reads the number from the editor and not this text.
    text.Format(u"%G", GetEditor().GetValue());
    return text;
}

template <class Editor> void T_TabValueStamp<Editor>::TakeEditorValue(bool& changed)
{
    C_Gui_TabFieldValue* cell = AsValueCell(mTable.GetEdit().GetCell());
    const Editor& editor = GetEditor();
    if (!cell || !editor.m_hWnd)
        return;
    // Opening an empty cell and leaving it again must not fill it: with an mEmptyStart of 0, the
    // cell stays empty unless the user typed the 0.
    const bool isOnlyOffered = std::isnan(cell->GetValue()) && !HasEditorInput() && editor.GetValue() == mEmptyStart;
    // The cell's value is rounded before it is compared, so a mere visit does not cut its
    // decimals: 1.239, shown as 1.24, stays 1.239. Two NaN count as equal, which a plain == would
    // deny.
    if (isOnlyOffered || EqualDoubleOrBothNaN(editor.Round(cell->GetValue()), editor.GetValue()))
        return;
    changed = true;
    // The row is read before the value is set, so that nothing after SetValue needs the cell.
    const int32_t row = cell->GetRow();
    cell->SetValue(editor.GetValue());
    mTable.OnCellValueChanged(mColumn, row);
}

// The bodies of the template are in this source file, so each editor type that is used with it
// needs an instantiation here, or the linker will not find its methods.
template class T_TabValueStamp<C_Gui_TabWgtCurrencyEditline>;
template class T_TabValueStamp<C_Gui_TabWgtNumEditline>;

// --- Images ---------------------------------------------------------------------------------------------------------

C_StringU C_Gui_TabStampImage::MakeText(C_Gui_TabField& cell)
{
    C_StringU text;
    // The text of an image cell is its image number, -1 if the value is no valid one.
    if (const C_Gui_TabFieldNum* number = AsNumberCell(&cell))
        text.Format(u"%d", ToImageId(number->GetValue()));
    return text;
}

C_ImageValueRepresentation* C_Gui_TabStampImage::GetShownImage(const C_Gui_TabField& cell) const
{
    const S_GridPlace& hot = mTable.GetMouse().GetHotCell();
    const S_TabCellStyle* style = cell.GetStyle();
    // The hover image needs the mouse in the same row. It replaces the cell's own image only if
    // the mouse is also in this column, but a cell without an image (number 0 or less) shows it
    // for the whole row. The casts require a number cell, which PaintContent checks before the
    // call.
    if (style && style->hoverImageId > 0 && hot.row == cell.GetRow()) {
        C_ImageValueRepresentation* hover = mTable.GetImage(style->hoverImageId);
        const double own = static_cast<const C_Gui_TabFieldNum&>(cell).GetValue();
        if (hover && (hot.column == mColumn || ToImageId(own) <= 0))
            return hover;
    }
    return mTable.GetImage(ToImageId(static_cast<const C_Gui_TabFieldNum&>(cell).GetValue()));
}

int32_t C_Gui_TabStampImage::GetContentWidth(C_Gui_TabField& cell) const
{
    const C_Gui_TabFieldNum* number = AsNumberCell(&cell);
    // The cell's own image is measured, not the hover image, so the width does not depend on the
    // mouse.
    const C_ImageValueRepresentation* image = number ? mTable.GetImage(ToImageId(number->GetValue())) : nullptr;
    return image ? image->GetWidth() : 0;
}

int32_t C_Gui_TabStampImage::GetStandardHeight() const
{
    const S_CellMargins margins = GetMargins();
    return mbFixedSize ? margins.top + ScaleWidgetSize(mSize) + margins.bottom : C_Gui_TabStamp::GetStandardHeight();
}

int32_t C_Gui_TabStampImage::MeasureContent(C_Gui_TabField& cell, int32_t width, bool, bool)
{
    const C_Gui_TabFieldNum* number = AsNumberCell(&cell);
    const C_ImageValueRepresentation* image =
        number && !mbFixedSize ? mTable.GetImage(ToImageId(number->GetValue())) : nullptr;
    if (width <= 0)
        return 0;
    // With a fixed size `image` is null, so this line also returns the height of all fixed-size
    // cells.
    if (!image || image->GetWidth() <= 0)
        return ScaleWidgetSize(mSize);
    // A wide image shrinks in proportion: 200 by 100 in a width of 50 gives 100 * 50 / 200 = 25.
    // The product must come first, as 100 / 200 is 0 in integers.
    return width < image->GetWidth() ? image->GetHeight() * width / image->GetWidth() : image->GetHeight();
}

void C_Gui_TabStampImage::PaintContent(const S_CellPaint& paint, C_Gui_TabField& cell)
{
    C_ImageValueRepresentation* image = AsNumberCell(&cell) ? GetShownImage(cell) : nullptr;
    // Both sizes are divisors below, so neither may be zero.
    if (!image || image->GetWidth() <= 0 || image->GetHeight() <= 0)
        return;
    // Images of a smaller fixed size grow to this size if the row has room.
    const int32_t mostForSmall = ScaleWidgetSize(16);
    CSize box = paint.content.Size();
    if (mbFixedSize) {
        const int32_t room = paint.rect.Height() - 2;
        const int32_t own = ScaleWidgetSize(mSize);
        // At a scale of 1, a size of 12 in a room of 18 grows to 16, and in a room of 14 to 14. A
        // size of 24 stays 24 in any room, and is then limited by the content rectangle.
        const int32_t side = own < room ? std::max(std::min(room, mostForSmall), own) : own;
        box = CSize(std::min(side, box.cx), std::min(side, box.cy));
    }
    // The 1.0 keeps small images from being enlarged. An image of 32 by 16 in a box of 16 by 16
    // gets the scale 0.5 and is painted as 16 by 8.
    const double scale = std::min({1.0, double(box.cx) / image->GetWidth(), double(box.cy) / image->GetHeight()});
    const CSize size(static_cast<int>(image->GetWidth() * scale), static_cast<int>(image->GetHeight() * scale));
    if (size.cx <= 0 || size.cy <= 0)
        return;
    const int32_t alignment = GetAlignment();
    const int32_t room = paint.content.Width() - size.cx;
    const int32_t x = paint.content.left + HorizontalOffset(alignment, room, 0);
    const int32_t free = paint.content.Height() - size.cy;
    // Without a vertical alignment the image begins one pixel below the top, or at the top if it
    // fills the whole height.
    const int32_t y = paint.content.top + VerticalOffset(alignment, paint.content.Height(), size.cy, std::min(1, free));
    if (scale < 1)
        image->DrawStretched(paint.dc, x, y, size.cx, size.cy);
    else
        image->Draw(paint.dc, x, y);
}

// --- Check boxes and radio buttons ----------------------------------------------------------------------------------

C_StringU C_Gui_TabStampCheckBox::MakeText(C_Gui_TabField& cell)
{
    const C_Gui_TabFieldNum* number = AsNumberCell(&cell);
    if (!number)
        return {};
    const double value = std::trunc(number->GetValue());
    // After the truncation 0.7 counts as 0 and 1.9 as 1. Everything else, such as 2, -3 or NaN, is
    // the third state, so the cast below sees only 0 or 1.
    const bool isThirdState = value != 0 && value != 1;
    return kStateTexts[isThirdState ? 2 : static_cast<int32_t>(value)];
}

int32_t C_Gui_TabStampCheckBox::GetState(C_Gui_TabField& cell)
{
    // Reading the state from the text also serves cells that hold no number; TakeEditorValue
    // writes the state of those as text.
    return ReadInteger(cell.GetText());
}

int32_t C_Gui_TabStampCheckBox::GetContentWidth(C_Gui_TabField&) const
{
    // The enabled picture of state 1 stands for all cells. Without a picture, the 2 makes room for
    // the frame at both sides of the box.
    const C_GDIImage* picture = GetPicture(checkLook, 1, true);
    return picture ? picture->GetWidth() : GetBoxSize() + 2;
}

// All cells have the same height, whatever they hold.
int32_t C_Gui_TabStampCheckBox::GetBoxHeight() const
{
    int32_t height = GetBoxSize() + 2 + ScaleWidgetSize(2);
    // The look is tested in the loop condition, so only own pictures can raise the height. The
    // highest of the three states decides.
    for (int32_t state = 0; checkLook == CheckLook::OwnPictures && state <= 2; ++state) {
        if (const C_GDIImage* picture = GetPicture(checkLook, state, true))
            height = std::max(height, picture->GetHeight() + 2);
    }
    return height;
}

int32_t C_Gui_TabStampCheckBox::MeasureContent(C_Gui_TabField&, int32_t, bool, bool)
{
    return GetBoxHeight();
}

int32_t C_Gui_TabStampCheckBox::GetStandardHeight() const
{
    const S_CellMargins margins = GetMargins();
    return margins.top + GetBoxHeight() + margins.bottom;
}

CRect C_Gui_TabStampCheckBox::PlaceIndicator(const CRect& content, const CSize& size) const
{
    const int32_t alignment = GetAlignment();
    const int32_t room = content.Width() - size.cx;
    const int32_t x = HorizontalOffset(alignment, room, 1);
    int32_t y = VerticalOffset(alignment, content.Height(), size.cy, 1);
    // This leaves one pixel free below a box at the bottom.
    if (alignment & DT_BOTTOM)
        --y;
    return CRect(content.TopLeft() + CSize(x, y), size);
}

C_GDIImage* C_Gui_TabStampCheckBox::GetPicture(CheckLook look, int32_t state, bool enabled) const
{
    // The first index is the state, the second is `enabled`. The third state has the same picture
    // for both.
    static constexpr WidgetPicture kPictures[][2] = {{WidgetPicture::BoxDisabled, WidgetPicture::Box},
                                                     {WidgetPicture::BoxCheckedDisabled, WidgetPicture::BoxChecked},
                                                     {WidgetPicture::BoxNeither, WidgetPicture::BoxNeither}};
    if (look != CheckLook::Pictures && look != CheckLook::OwnPictures)
        return nullptr;
    if (look == CheckLook::OwnPictures) {
        C_GDIImage* own = enabled ? mTable.GetStateImage0(mColumn, state) : mTable.GetStateImage1(mColumn, state);
        // If the column has no picture of its own for this state, the standard one is used. If the
        // thread has no icons either, the result is null and PaintContent draws the box itself.
        if (own)
            return own;
    }
    C_Gui__ThreadIcons* icons = C_Gui__ThreadIcons::GetCurrent();
    return icons ? icons->GetPicture(kPictures[std::clamp(state, 0, 2)][enabled]) : nullptr;
}

void C_Gui_TabStampCheckBox::PaintContent(const S_CellPaint& paint, C_Gui_TabField& cell)
{
    const int32_t state = GetState(cell);
    const bool enabled = !IsCellReadOnly(&cell);
    CheckLook look = checkLook;
    // The automatic look is resolved for each painting, so a change of the table's look needs no
    // update here.
    if (look == CheckLook::Automatic)
        look = mTable.IsFlatLook() ? CheckLook::Flat : CheckLook::Sunken;
    if (C_GDIImage* picture = GetPicture(look, state, enabled)) {
        const CRect place = PlaceIndicator(paint.content, CSize(picture->GetWidth(), picture->GetHeight()));
        picture->Draw(paint.dc, place.left, place.top);
        return;
    }
    S_Indicator indicator;
    indicator.size = GetBoxSize(); // the size without the frame
    const CRect place = PlaceIndicator(paint.content, CSize(indicator.size + 2, indicator.size + 2));
    indicator.value = std::clamp(state, 0, 2);
    indicator.look = look == CheckLook::Sunken ? IndicatorLook::Plain : IndicatorLook::Framed;
    indicator.isEnabled = enabled;
    indicator.frame = gridColour;
    DrawCheckBox(paint.dc, place.left, place.top, indicator);
}

void C_Gui_TabStampCheckBox::TakeEditorValue(bool& changed)
{
    C_Gui_TabField* cell = mTable.GetEdit().GetCell();
    changed = true;
    const int32_t row = cell->GetRow();
    const int32_t state = GetState(*cell);
    // States outside 0 to 2 are left as they are, though the table is still notified.
    if (state >= 0 && state <= 2) {
        const int32_t last = hasThirdState ? 2 : 1;
        // The states go round: 0, 1, 0, or 0, 1, 2, 0 with a third state. Without one, a cell that
        // holds 2 goes to 0, as 2 is not below 1.
        const int32_t next = state < last ? state + 1 : 0;
        if (C_Gui_TabFieldNum* number = AsNumberCell(cell))
            number->SetValue(next);
        else
            cell->SetText(kStateTexts[next]);
    }
    mTable.OnCellValueChanged(mColumn, row);
}

void C_Gui_TabStampRadioButton::PaintContent(const S_CellPaint& paint, C_Gui_TabField& cell)
{
    const CRect place = PlaceIndicator(paint.content, CSize(GetRingSize(), GetRingSize()));
    S_Indicator indicator;
    indicator.size = place.Width();
    // Any state but 0 counts as chosen.
    indicator.value = GetState(cell) != 0;
    indicator.isEnabled = !IsCellReadOnly(&cell);
    DrawRadioRing(paint.dc, place.left, place.top, indicator);
}

// A click on the chosen button changes nothing: it stays chosen until the user chooses another one.
void C_Gui_TabStampRadioButton::TakeEditorValue(bool& changed)
{
    C_Gui_TabField* cell = mTable.GetEdit().GetCell();
    changed = GetState(*cell) == 0;
    if (!changed)
        return;
    const int32_t row = cell->GetRow();
    // Only this cell is set; the former choice is not cleared in this method.
    cell->SetText(kStateTexts[1]);
    mTable.OnCellValueChanged(mColumn, row);
}

// --- Row numbers ----------------------------------------------------------------------------------------------------

C_Gui_TabStampNumCol::C_Gui_TabStampNumCol(C_Gui_Table& table)
    : C_Gui_TabStamp(table)
{
    backColour = GetSysColor(COLOR_BTNFACE);
    markFlags = 0;
    isReadOnly = true;
}

C_StringU C_Gui_TabStampNumCol::MakeText(C_Gui_TabField& cell)
{
    C_StringU text;
    // A row that is missing or not shown has no number. With an offset of 1, the display number 4
    // appears as 5.
    if (const C_Gui_TabRow* row = mTable.GetRow(cell.GetRow()); row && row->IsShown())
        text.Format(u"%d", row->GetDisplayNumber() + mTable.options.rowNumberOffset);
    return text;
}

void C_Gui_TabStampNumCol::PaintCell(S_CellPaint& paint, C_Gui_TabField* cell)
{
    // This replaces the painting of the whole cell, not just of its content, so the background is
    // backColour in every row. It is painted even without a cell.
    FillSolid(paint.dc, paint.rect, backColour);
    FillSolid(paint.dc, paint.rect.left, paint.rect.top, paint.rect.Width(), 1, 0xFFFFFF);
    if (!cell)
        return;
    // Row numbers change with every row that is hidden, so no cell keeps its own.
    const C_StringU text = MakeText(*cell);
    CRect rect = paint.rect;
    const int32_t height = mTable.GetTextHeight(fontId);
    rect.top += VerticalOffset(GetAlignment(), rect.Height(), height);
    // The numbers end at the right with a small gap. Only the vertical part of the alignment is
    // used.
    rect.right -= ScaleWidgetSize(3);
    const HGDIOBJ former = SelectObject(paint.dc, mTable.GetFont(fontId));
    SetTextColor(paint.dc, textColour);
    SetBkMode(paint.dc, TRANSPARENT);
    DrawText(paint.dc, text.GetText(), text.GetLength(), &rect, DT_SINGLELINE | DT_RIGHT | DT_NOPREFIX);
    // The former font goes back into the device context, which belongs to the caller.
    SelectObject(paint.dc, former);
}

} // namespace client
