// What the edit lines for numbers and for amounts of money have in common. `Text` knows the value, how it is written
// and what each key does to it. The line brings that into its window.
#pragma once

#include "gui/edit_line.h"
#include "gui/number_text.h"

#include "base/process/input_state.h"
#include "base/text/written_numbers.h"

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
            Edit([this, character](Text& text) { Type(text, static_cast<char16_t>(character)); });
    }
    void OnKeyDown(UINT key, UINT repeat, UINT flags) override
    {
        if (key == VK_BACK)
            Edit([this](Text& text) { Type(text, VK_BACK); });
        else if (key == VK_DELETE && IsShiftDown())
            Cut();
        else if (key == VK_DELETE)
            Edit([](Text& text) { text.Delete(); });
        else if (key == VK_HOME || key == VK_END || key == VK_LEFT || key == VK_RIGHT)
            DefWindowProc(WM_KEYDOWN, key, static_cast<LPARAM>(repeat | flags << 16));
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
        return [this, text = mText, selection = GetSelection()] {
            if (!EqualDoubleOrBothNaN(text.GetValue(), GetValue()))
                return;
            const auto format = GetFormat(); // it may have changed since
            mText = text;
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
        Show();
        C_Gui_EditLineBase::OnKillFocus(next);
    }

    Text mText;

private:
    static bool IsSame(const S_Selection& a, const S_Selection& b) { return a.start == b.start && a.end == b.end; }
    // Numbers are also typed as they are printed. In "1.234,50" and "1.000.000" the second separator shows that the
    // first one stood between thousands, so what was typed until then is read as if it was pasted. So does the last
    // digit of "1,234" where there are only two decimals, unless the comma is the decimal character.
    void Type(Text& text, char16_t key)
    {
        const bool goesOn = text.GetText() == mTypedText && IsSame(text.GetSelection(), mTypedCaret);
        if (text.IsNumberSelected() && !(goesOn && mKeys == u" -"))
            mKeys = u" "; // the number begins
        else if (!goesOn)
            mKeys.clear();
        const bool isSecond = (key == u'.' || key == u',') && mKeys.find_first_of(u".,") != mKeys.npos;
        const bool isDecimal = isSecond && mKeys.find(key == u'.' ? u',' : u'.') != mKeys.npos;
        const std::u16string_view expected = isDecimal ? u"0" : u"000"; // the digits behind it
        std::u16string number;
        if (isSecond)
            number = FindWrittenNumber((mKeys + key).append(expected), u'|');
        mbIsThousand &= mKeys.size() > 1 && !isSecond && key != VK_BACK;
        if (key == VK_BACK) {
            text.Backspace();
        } else if (number.empty() || (number.find(u'|') != number.npos) != isDecimal) {
            const C_StringU former = text.GetText();
            text.Type(key);
            const char16_t point = text.GetPoint();
            const bool hadNoPlace = text.GetText() == former && former.GetView().find(point) != mKeys.npos;
            if (hadNoPlace && mKeys.find_first_of(u".,") != mKeys.npos) {
                number = FindWrittenNumber(mKeys + key, point);
                mbIsThousand |= !number.empty() && number.find(point) == number.npos;
            }
            if (mbIsThousand) {
                text.Select({0, INT_MAX});
                text.Insert(mKeys + key);
            }
        } else {
            text.Select({0, INT_MAX});
            text.Insert(std::u16string_view(number).substr(0, number.size() - expected.size() - isDecimal));
            if (isDecimal)
                text.TypeDecimalSeparator();
        }
        if (key == VK_BACK && mKeys.size() > 1 && mKeys.back() != u'.' && mKeys.back() != u',')
            mKeys.pop_back();
        else if (key == VK_BACK) // behind a separator, amounts lose a digit
            mKeys.clear();
        else if (!mKeys.empty())
            mKeys += key;
        mTypedText = text.GetText();
        mTypedCaret = text.GetSelection();
    }

    std::optional<C_StringU> mOverrideText;
    std::u16string mKeys;      // a blank, and the keys of this number; empty: it was not typed from its beginning
    bool mbIsThousand = false; // they have a separator of thousands, though no second separator says so
    C_StringU mTypedText;      // what the last key has left
    S_Selection mTypedCaret;
};

} // namespace client
