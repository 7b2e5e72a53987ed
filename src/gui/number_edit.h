// The edit line for numbers. After every key it shows the number in the format's notation.
#pragma once

#include "gui/edit_menu.h"
#include "gui/value_line.h"

namespace client {

class C_NumEditline : public T_Gui_ValueLine<C_Gui_NumberText>
{
public:
    void SetEmptyText(const C_StringU& text); // shown without a value

    // Places the caret behind so many digits of the integer part, or of the decimals.
    void SetCaretByDigits(int digits, bool afterDecimal);
    bool SelectAllText() { return SelectAll(); } // the number without its suffix

    void Clear() override;

    void OnKeyDown(UINT key, UINT repeat, UINT flags) override;

protected:
    bool SelectAll() override;
    int GetSelectableLength() const override
    {
        return HasOverrideText() ? GetWindowTextLength() : mText.GetNumberLength();
    }
    void AfterClick() override; // the suffix cannot be selected
};

class C_Gui_NumEditline : public WithEditMenu<C_NumEditline>
{
};

} // namespace client
