/*
 * Adds up and down buttons that step a number cell by one, in one of two ways. With
 * hasButtonsInCells, PaintButton draws them in the cells, and a press changes the cell at once
 * while the table hears of it at the release. Otherwise ShowEditor puts a spin control beside the
 * editor, OnEditorScrolled carries its position into the editor, and FollowEditor carries the
 * editor's value back. All paths limit numbers through Clamp, whose upper end comes from FindMost.
 */
#include "table/spin_stamp.h"

#include "table/editors.h"

#include "graphics/drawing/frames.h"
#include "gui/thread_resources.h"

#include "platform/system/system_values.h"

#include <cmath>

namespace client {

namespace {

constexpr WidgetLength kButtonWidth{19};

// As wide as the system's vertical scroll bar, asked at each call so that a changed setting takes
// effect.
int32_t GetControlWidth()
{
    return GetSystemMetrics(SM_CXVSCROLL);
}

} // namespace

// The largest number with the digits of the format, or the cell's value if the server has sent a larger one.
double C_Gui_TabStampNumEditSpin::FindMost(const C_Gui_TabFieldNum& cell) const
{
    const C_Format format = mTable.MakeNumberFormat(cell.GetFormatRef(), cell.GetFormatId());
    // Three digits give 999, unless maximum is lower. A format of another kind gives -1, which
    // leaves maximum as the limit. A cell that already holds 1500 raises 999 to 1500, so that
    // opening it does not cut its number.
    const int32_t digits = format.GetKind() == C_Format::kNumber ? format.GetIntegerDigits() : -1;
    const double most = digits > 1 ? std::min<double>(std::pow(10, digits) - 1, maximum) : maximum;
    return std::isnan(cell.GetValue()) ? most : std::max(most, std::min<double>(cell.GetValue(), maximum));
}

// --- Buttons in the cells -------------------------------------------------------------------------------------------

int32_t C_Gui_TabStampNumEditSpin::PaintButton(const S_CellPaint& paint, const C_Gui_TabField& cell)
{
    if (!hasButtonsInCells)
        return kButtonWidth; // numbers do not move when the editor opens
    const COLORREF colour = GetSysColor(IsCellReadOnly(&cell) ? COLOR_GRAYTEXT : COLOR_BTNTEXT);
    const int32_t middle = paint.rect.CenterPoint().y;
    for (const bool up : {true, false}) {
        const CRect button(paint.rect.right - kButtonWidth + 2, up ? paint.rect.top + 1 : middle, paint.rect.right - 1,
                           up ? middle : paint.rect.bottom - 1);
        FillSolid(paint.dc, button, GetSysColor(COLOR_BTNFACE));
        DrawRectFrameFromRect(paint.dc, button, 0xA0A0A0);
        const CPoint centre = button.CenterPoint();
        // Three bars of 1, 3 and 5 pixels form the arrow; the up arrow grows downwards, the down
        // arrow upwards.
        for (int32_t i = 0; i < 3; ++i)
            FillSolid(paint.dc, centre.x - i, centre.y + (up ? i - 1 : 1 - i), 2 * i + 1, 1, colour);
    }
    return kButtonWidth;
}

// Uses the same strip and middle line as PaintButton, so both must change together. False leaves
// the press to the caller. An empty cell counts from 0, so its first step gives 1 or -1 before the
// limits apply.
bool C_Gui_TabStampNumEditSpin::OnCellPressed(C_Gui_TabField& cell, const CRect& rect, const CPoint& point)
{
    C_Gui_TabFieldNum* number = AsNumberCell(&cell);
    if (!hasButtonsInCells || !number || point.x < rect.right - kButtonWidth)
        return false;
    const double step = point.y < rect.CenterPoint().y ? 1 : -1;
    number->SetValue(Clamp((std::isnan(number->GetValue()) ? 0 : number->GetValue()) + step, *number));
    return true;
}

// The element hears only of the number at which the user released the mouse button.
void C_Gui_TabStampNumEditSpin::OnCellReleased(C_Gui_TabField& cell)
{
    // The value itself is in the cell since the press; this is only the notice.
    mTable.OnCellValueChanged(mColumn, cell.GetRow());
}

// --- A control beside the editor ------------------------------------------------------------------------------------

void C_Gui_TabStampNumEditSpin::CreateSpinControl()
{
    constexpr int32_t kMost = 99'999'999;
    constexpr int kId = 2;
    mSpinControl = std::make_unique<CSpinButtonCtrl>();
    // Created without WS_VISIBLE: it stays hidden until PlaceSpinControl gives it a place.
    mSpinControl->Create(WS_CHILD | WS_CLIPSIBLINGS, {}, &mTable, kId);
    // The cap comes before the cast to int32_t, and the upper end never falls below minimum,
    // because a spin control with reversed ends counts the wrong way.
    const double most = std::min<double>(FindMost(*AsNumberCell(mTable.GetEdit().GetCell())), kMost);
    mSpinControl->SetRange32(minimum, std::max(static_cast<int32_t>(most), minimum));
}

// Takes the rectangle of the whole cell, not the narrowed one of the editor. An empty rectangle
// hides the control.
void C_Gui_TabStampNumEditSpin::PlaceSpinControl(const CRect& cell)
{
    if (mSpinControl)
        mSpinControl->SetWindowPos(HWND_TOP, cell.right - GetControlWidth(), cell.top - 1, GetControlWidth() + 1,
                                   cell.Height() + 2,
                                   (cell.IsRectEmpty() ? SWP_HIDEWINDOW : SWP_SHOWWINDOW) | SWP_NOACTIVATE);
}

// True: the bar is the stamp's own control, and the edit goes on.
bool C_Gui_TabStampNumEditSpin::OnEditorScrolled(UINT code, const CWnd& bar)
{
    if (mSpinControl.get() != &bar)
        return false;
    C_Gui_TabWgtNumEditline& editor = GetEditor();
    if (code == SB_THUMBPOSITION) {
        // The control knows whole numbers only, so the fraction is carried over: from 2.5 it
        // stands at 2, a step up gives 3, and 3 + 2.5 - 2 makes 3.5.
        const double former = std::isnan(editor.GetValue()) ? 0 : editor.GetValue();
        MarkEditorInput();
        editor.SetValue(
            Clamp(mSpinControl->GetPos32() + former - std::trunc(former), *AsNumberCell(mTable.GetEdit().GetCell())));
        editor.SelectAllText();
    } else if (code == SB_ENDSCROLL) {
        mTable.GetEdit().ApplyValue();
    }
    return true;
}

// --- Editing --------------------------------------------------------------------------------------------------------

CWnd* C_Gui_TabStampNumEditSpin::ShowEditor(const CRect& rect, C_Gui_TabField& cell, UINT key, bool openList)
{
    if (!AsNumberCell(&cell) || cell.GetFormatRef() == -1)
        return nullptr;
    CRect place = rect;
    // Leaves the strip of the buttons uncovered; in a very narrow cell the editor's width ends at
    // 0 instead of below it.
    place.right = std::max<int>(rect.right - (hasButtonsInCells ? kButtonWidth : GetControlWidth()), rect.left);
    CWnd* editor = C_Gui_TabStampNumEdit::ShowEditor(place, cell, key, openList);
    if (editor && !hasButtonsInCells) {
        // Only after the editor has opened, since the control's range is read from the cell being
        // edited.
        CreateSpinControl();
        PlaceSpinControl(rect);
        FollowEditor();
    }
    return editor;
}

void C_Gui_TabStampNumEditSpin::RefreshEditor()
{
    C_Gui_TabStampNumEdit::RefreshEditor();
    FollowEditor();
}

void C_Gui_TabStampNumEditSpin::FollowEditor()
{
    // An empty editor puts the control at minimum. The value is clamped before the cast, as a
    // double outside the range of int has no defined result.
    const double value = GetEditor().GetValue();
    if (mSpinControl) // the control keeps to its range
        mSpinControl->SetPos32(std::isnan(value) ? minimum
                                                 : static_cast<int>(std::clamp<double>(value, minimum, maximum)));
}

void C_Gui_TabStampNumEditSpin::MoveEditor(const CRect& rect)
{
    CRect place = rect;
    place.right = std::max<int>(rect.right - (hasButtonsInCells ? kButtonWidth : GetControlWidth()), rect.left);
    C_Gui_TabStampNumEdit::MoveEditor(place);
    PlaceSpinControl(rect);
}

void C_Gui_TabStampNumEditSpin::EndEdit(bool applied, HWND focus)
{
    C_Gui_TabStampNumEdit::EndEdit(applied, focus);
    mSpinControl.reset();
}

void C_Gui_TabStampNumEditSpin::TakeEditorValue(bool& changed)
{
    C_Gui_TabWgtNumEditline& editor = GetEditor();
    const C_Gui_TabFieldNum* cell = AsNumberCell(mTable.GetEdit().GetCell());
    // A typed number is limited before the base class takes it: 5000 becomes 999 in a three-digit
    // format. An empty editor stays empty.
    if (cell && !std::isnan(editor.GetValue()) && Clamp(editor.GetValue(), *cell) != editor.GetValue())
        editor.SetValue(Clamp(editor.GetValue(), *cell));
    C_Gui_TabStampNumEdit::TakeEditorValue(changed);
}

} // namespace client
