// The edit lines that a table lays over its cells. Each kind exists once in a table, and the stamp of the edited cell
// borrows it. They tell the table about keys that end an edit or lead to another cell, and about the loss of the focus.
#pragma once

#include "table/cell_editor.h"

#include "base/process/input_state.h"
#include "gui/currency_edit.h"
#include "gui/masked_edit.h"
#include "gui/number_edit.h"

#include "platform/exchange/clipboard.h"

namespace client {

template <class Control> class T_TabEditline : public T_CellEditor<Control>
{
public:
    using T_CellEditor<Control>::T_CellEditor;
    using T_CellEditor<Control>::IsInUse;

    // Called when an edit begins. The window is made at the first call.
    void Prepare(C_Gui_TabStamp& stamp, const C_Gui_TabField& cell, bool readOnly)
    {
        this->BeginUse(stamp, cell);
        if (!this->m_hWnd) {
            this->CreateEx(0, u"EDIT", u"", WS_CHILD | ES_AUTOHSCROLL, 0, 0, 0, 0, mTable.m_hWnd, 1);
            this->SetOwnCaret(true);
        }
        const bool isSunken = cell.Has(C_Gui_TabField::kSunken);
        this->ModifyStyleEx(WS_EX_CLIENTEDGE, isSunken ? WS_EX_CLIENTEDGE : 0, SWP_FRAMECHANGED);
        // The editor's text must stand where the cell's text stands.
        const int32_t alignment = stamp.GetEntry() ? stamp.GetEntry()->cellAlignment : 0;
        this->ModifyStyle(ES_CENTER | ES_RIGHT, static_cast<DWORD>(alignment) & (ES_CENTER | ES_RIGHT));
        this->SendMessage(EM_SETREADONLY, readOnly);
        const int32_t above = alignment & DT_VCENTER ? Control::kCentre : Control::kTop;
        this->SetVerticalPlacement(alignment & DT_BOTTOM ? Control::kBottom : above);
        this->SetFont(mTable.GetFont(mTable.GetEditFontId(cell)), FALSE);
    }

    // The editor opens empty, and the key that opened it begins a new value. Without a key, or if the editor refuses
    // the key, `showValue` shows the value of the cell.
    template <class ShowValue> void Show(const CRect& rect, UINT key, ShowValue showValue)
    {
        this->SetWindowPos(HWND_TOP, rect.left, rect.top, rect.Width(), rect.Height(), SWP_SHOWWINDOW);
        mTable.GetEdit().SetWindow(this); // must come before the focus, so that the table does not count as left
        this->ForgetFocus();              // the editor was last used in another cell
        this->SetFocus();
        const std::u16string without = this->GetWindowText();
        if (key >= VK_SPACE)
            TypeCharacter(key, 1, 0);
        if (this->GetWindowText() == without) {
            showValue();
            this->SelectAll();
        }
    }

    void CutAll() override
    {
        this->SelectAll();
        this->Cut();
        mStamp->MarkEditorInput();
    }

    void OnKeyDown(UINT key, UINT repeat, UINT flags) override
    {
        if (!IsInUse())
            return;
        if (GetList().HandleKey(key)) {
            mbKeyTaken = key == VK_RETURN || key == VK_ESCAPE; // the character that follows the key is dropped, too
            return;
        }
        if (key == VK_PRIOR || key == VK_NEXT || key == VK_UP || key == VK_DOWN) {
            platform::UseKey();
            if (End(EditEnd::Accepted))
                mTable.MoveByKey(key);
            return;
        }
        Control::OnKeyDown(key, repeat, flags);
        if (key == VK_DELETE || key == VK_BACK) {
            mStamp->MarkEditorInput();
            GetList().FollowTyping(this->GetWindowText());
        }
    }

    void OnChar(UINT character, UINT repeat, UINT flags) override
    {
        if (std::exchange(mbKeyTaken, false) || !IsInUse())
            return;
        if ((this->GetStyle() & ES_READONLY) && this->TypeIntoList(character))
            return;
        if (character == VK_TAB || character == VK_RETURN) // accepts the value that was proposed for an empty cell
            mStamp->MarkEditorInput();
        if (this->EndByCharacter(character))
            return;
        if (character == this->kUndo)
            TakeBack();
        else
            TypeCharacter(character, repeat, flags);
        GetList().FollowTyping(this->GetWindowText());
    }

    void OnContextMenu(CWnd* window, CPoint point) override
    {
        const CRect place = this->WindowRect();
        if (!place.PtInRect(point)) // a key opened the menu
            point = CPoint(place.left, place.bottom);
        CPoint inTable = point;
        mTable.ScreenToClient(&inTable);
        if (!mTable.OnEditorContextMenu(mStamp->GetColumnIndex(), *this, inTable))
            Control::OnContextMenu(window, point);
    }

protected:
    using T_CellEditor<Control>::mTable;

    // The row may be higher than the edit line. The rest is filled, so that the cell's content does not show there.
    void OnNcPaint() override
    {
        Control::OnNcPaint();
        CWindowDC dc(this);
        this->PaintInsets(dc, this->mBackColour);
    }
    // These ids belong to entries that the element has put into the menu.
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override
    {
        const UINT id = LOWORD(wParam);
        if (id < 0x4000 || id > 0x7FFF)
            return Control::OnCommand(wParam, lParam);
        mTable.OnEditorShortcut(mStamp->GetColumnIndex(), id);
        return TRUE;
    }

private:
    using T_CellEditor<Control>::End;
    using T_CellEditor<Control>::GetList;
    using T_CellEditor<Control>::mStamp;
    using T_CellEditor<Control>::mbKeyTaken;

    // Free texts and amounts know their last step. Without one, or when nothing is left, the cell's value comes back.
    void TakeBack()
    {
        const std::u16string before = this->GetWindowText();
        const auto place = this->GetPlace();
        this->Undo();
        if (const std::u16string left = this->GetWindowText(); !left.empty() && left != before)
            return;
        mTable.GetEdit().RefreshEditor();
        this->GoTo(place);
    }

    // A value that was proposed for an empty cell counts as entered once the user has typed something.
    void TypeCharacter(UINT character, UINT repeat, UINT flags)
    {
        const std::u16string before = this->GetWindowText();
        Control::OnChar(character, repeat, flags);
        if ((character >= u'0' && character <= u'9') || this->GetWindowText() != before)
            mStamp->MarkEditorInput();
    }
};

template <class Control> class T_TabValueEditline : public T_TabEditline<Control>
{
public:
    using T_TabEditline<Control>::T_TabEditline;

    void OnLButtonDown(UINT flags, CPoint point) override
    {
        CPoint inTable = point;
        this->ClientToScreen(&inTable);
        this->mTable.ScreenToClient(&inTable);
        if (this->mTable.GetMouse().IsSecondClick(inTable))
            this->OnLButtonDblClk(flags, point);
        else
            T_TabEditline<Control>::OnLButtonDown(flags, point);
    }
};

class C_Gui_TabWgtNumEditline : public T_TabValueEditline<C_Gui_NumEditline>
{
public:
    using T_TabValueEditline::T_TabValueEditline;
};

class C_Gui_TabWgtCurrencyEditline : public T_TabValueEditline<C_Gui_CurrencyEditline>
{
public:
    using T_TabValueEditline::T_TabValueEditline;
};

class C_Gui_TabWgtMaskEditline : public T_TabEditline<C_Gui_MaskEditline>
{
public:
    using T_TabEditline::T_TabEditline;

    std::optional<RECT> GetNonClientInsets() const override { return mInsets; }
    void SetLeftInset(int32_t left) { mInsets = left ? std::optional(RECT{left, 0, 0, 0}) : std::nullopt; }

    // Some texts change when they are shown: blanks at their end go, and a mask adds characters of its own. The shown
    // text is remembered, so that a user who only opens the editor changes nothing.
    void ShowText(const C_StringU& mask, const C_StringU& text)
    {
        SetFormat(mask);
        SetValueText(text);
        NoteKnown();
    }
    void BeginEmpty(const C_StringU& mask)
    {
        SetFormat(mask);
        SetValueText({});
        mKnown.reset();
    }
    // The text for the cell has no blanks at its end. The editor keeps them, because another word may follow.
    C_StringU GetCellText()
    {
        C_StringU text = BuildDisplayText(true);
        text.TrimRightSpaces();
        return text;
    }
    // True: the text is still the one that the cell gave or took last.
    bool IsUntouched() { return mKnown == GetCellText(); }
    void NoteKnown() { mKnown = GetCellText(); }

private:
    std::optional<RECT> mInsets;
    std::optional<C_StringU> mKnown;
};

} // namespace client
