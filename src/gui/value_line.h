// What the edit lines for numbers and for amounts of money have in common. `Text` knows the value, how it is written
// and what each key does to it. The line brings that into its window.
#pragma once

#include "gui/edit_line.h"
#include "gui/typed_number.h"

#include "base/process/input_state.h"

namespace client {

template <class Text> class T_Gui_ValueLine : public C_Gui_EditLineBase
{
public:
    double GetValue() const { return mText.GetValue() + 0.0; } // turns -0, with which an amount may begin, into 0
    // The same value changes nothing, as the user may be typing "-" or "12,", which must stay.
    void SetValue(double value)
    {
        if (EqualDoubleOrBothNaN(value, GetValue()))
            return;
        mText.SetValue(value);
        Show();
    }
    double Round(double value) const { return mText.Round(value); } // as RoundForDecimals

    const auto& GetFormat() const { return mText.GetFormat(); }
    void SetFormat(const auto& format)
    {
        if (format == GetFormat())
            return;
        mText.SetFormat(format);
        Show();
    }

    // Shows a text in place of all values until it is switched off. The user cannot type meanwhile.
    void SetOverrideText(bool on, const C_StringU& text)
    {
        mOverrideText = on ? std::optional(text) : std::nullopt;
        Show();
    }
    bool HasOverrideText() const { return mOverrideText.has_value(); }

    void InsertText(std::u16string_view text) override
    {
        Edit([text](Text& value) { value.Insert(text); });
    }
    // With Ctrl held the text goes in where it was dropped, else it becomes the value.
    void DropText(const C_StringU& dropped, const POINT& point)
    {
        if (IsLocked() || CountDigits(dropped.GetView()) == 0)
            return;
        C_StringU text = dropped;
        text.Trim();
        if (IsCtrlDown()) {
            const int place = CharFromPos(point); // outside the text: at the end
            if (place != 0 && text.GetView().starts_with(u'-'))
                text.Delete(0, 1); // there is no minus inside a number
            C_StringU whole = mText.GetText();
            whole.Insert(place, text);
            text = whole;
        }
        SetSel(0, -1);
        InsertText(text.GetView());
    }

    void Cut() override
    {
        C_Gui_EditLineBase::Copy(); // derived classes may do something else when the user copies
        if (!GetSelection().IsEmpty())
            Edit([](Text& text) { text.Delete(); });
    }

    void OnChar(UINT character, UINT, UINT) override
    {
        if (platform::GetFocus() != m_hWnd)
            SetFocus();
        if (!HandleControlCharacter(character) && character != VK_BACK) // its key has deleted already
            Edit([this, character](Text& text) { mTyped.Type(text, static_cast<char16_t>(character)); });
    }
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override
    {
        if (key == VK_BACK)
            Edit([this](Text& text) { mTyped.Type(text, VK_BACK); });
        else if (key == VK_DELETE && IsShiftDown())
            Cut();
        else if (key == VK_DELETE)
            Edit([](Text& text) { text.Delete(); });
        else if (key == VK_HOME || key == VK_END || key == VK_LEFT || key == VK_RIGHT)
            DefWindowProc(WM_KEYDOWN, key, static_cast<LPARAM>(repeat | flags << 16));
    }

    // "1,50" is one number, and not two words.
    void OnLButtonDblClk(UINT flags, CPoint point) override
    {
        C_Gui_EditLineBase::OnLButtonDblClk(flags, point);
        ReleaseCapture(); // else the smallest move of the mouse would select something else
        SelectAll();
    }

protected:
    template <class Change> void Edit(Change change)
    {
        if (IsLocked() || mOverrideText)
            return;
        mText.Select(GetSelection());
        change(mText);
        Show();
        if (!IsSame(mText.GetSelection(), GetSelection())) // else the caret stays at its end of the selection
            SetSel(mText.GetSelection().start, mText.GetSelection().end);
    }
    void Show()
    {
        const C_StringU text = mOverrideText ? *mOverrideText : mText.GetText();
        if (m_hWnd && GetWindowText() != text.GetView())
            SetWindowText(text.GetText());
    }

    double GetNumber() const override { return GetValue(); }
    bool TakesCharacter(char16_t typed) const override { return kNumberKeys.find(typed) != kNumberKeys.npos; }
    C_Gui_WayBack::Way FindWayBack() override
    {
        return [this, text = mText, typed = mTyped, selection = GetSelection()] {
            if (!EqualDoubleOrBothNaN(text.GetValue(), GetValue()))
                return;
            const auto format = GetFormat(); // it may have changed since
            mText = text;
            mTyped = typed;
            if (format != GetFormat())
                mText.SetFormat(format);
            Show();
            SetSel(selection.start, selection.end);
        };
    }
    int OnCreate(CREATESTRUCT* create) override
    {
        const int result = C_Gui_EditLineBase::OnCreate(create);
        Show();
        return result;
    }
    void OnKillFocus(CWnd* next) override
    {
        mText.Finish();
        mTyped = {}; // whoever comes back goes on with what he sees
        Show();
        C_Gui_EditLineBase::OnKillFocus(next);
    }

    Text mText;

private:
    static bool IsSame(const S_Selection& a, const S_Selection& b) { return a.start == b.start && a.end == b.end; }
    std::optional<C_StringU> mOverrideText;
    T_TypedNumber<Text> mTyped;
};

} // namespace client
