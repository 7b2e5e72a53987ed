// The edit line for amounts of money. After every key it shows a whole amount in the currency's notation.
#pragma once

#include "gui/currency_text.h"
#include "gui/edit_menu.h"
#include "gui/value_line.h"

#include "graphics/drawing/shared_objects.h"

namespace client {

class C_CurrencyEdit : public T_Gui_ValueLine<C_Gui_CurrencyText>
{
public:
    void Clear() override; // the menu's "Delete"

    bool OffersUndo() const override { return true; }

    // The colours of the currency format. Derived classes may have their own.
    virtual COLORREF GetBackgroundColor() const;
    virtual COLORREF GetTextColor() const;

    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;

protected:
    void OnSysKeyDown(UINT key, UINT repeat, UINT flags) override; // Alt with Backspace takes the last step back
    void AfterClick() override;                                    // a click beside the number selects everything
    BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    HBRUSH OnReflectedCtlColor(CDC* dc, UINT kind) override;

private:
    SharedBrush mBackground;
};

class C_Gui_CurrencyEditline : public WithEditMenu<C_CurrencyEdit>
{
};

} // namespace client
