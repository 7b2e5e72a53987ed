// The edit line for amounts of money. After every key it shows a whole amount in the currency's notation.
#pragma once

#include "gui/currency_text.h"
#include "gui/edit_line.h"
#include "gui/edit_menu.h"

#include "graphics/drawing/shared_objects.h"

namespace client {

class C_CurrencyEdit : public C_Gui_EditLineBase
{
public:
    double GetValue() const { return mText.GetValue() + 0.0; } // turns -0, with which an amount may begin, into 0
    void SetValue(double value);
    const C_CurrencyFormat& GetFormat() const { return mText.GetFormat(); }
    void SetFormat(const C_CurrencyFormat& format);

    void InsertText(std::u16string_view text) override; // as C_Gui_CurrencyText::Insert does it
    // With Ctrl held the text goes in where it was dropped, else it becomes the value.
    void DropText(const C_StringU& text, const POINT& point);

    void Cut() override;
    void Clear() override; // the menu's "Delete"

    bool OffersUndo() const override { return true; }

    // The colours of the currency format. Derived classes may have their own.
    virtual COLORREF GetBackgroundColor() const;
    virtual COLORREF GetTextColor() const;

    void OnChar(UINT character, UINT repeat, UINT flags) override;
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;
    void OnLButtonDblClk(UINT flags, CPoint point) override; // selects everything

protected:
    void OnSysKeyDown(UINT key, UINT repeat, UINT flags) override; // Alt with Backspace takes the last step back
    C_Gui_WayBack::Way FindWayBack() override;
    void PlaceCaretBehindText() override { PlaceCaret(GetWindowTextLength()); }
    void AfterClick() override; // a click beside the number selects everything
    BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    int OnCreate(CREATESTRUCT* create) override;
    void OnKillFocus(CWnd* next) override;
    HBRUSH OnReflectedCtlColor(CDC* dc, UINT kind) override;

private:
    template <class Change> void Edit(Change change);
    void Show();

    C_Gui_CurrencyText mText;
    SharedBrush mBackground;
};

class C_Gui_CurrencyEditline : public WithEditMenu<C_CurrencyEdit>
{
};

} // namespace client
