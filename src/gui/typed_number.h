// What the user has typed of a number or an amount is read anew after each key, as if it was pasted.
#pragma once

#include "base/text/written_numbers.h"
#include "gui/number_text.h"

namespace client {

template <class Text> class T_TypedNumber
{
public:
    void Type(Text& text, char16_t key)
    {
        constexpr char16_t kBackspace = 8;
        if (!IsAsLeft(text)) {
            mbIsWhole = text.IsNumberSelected();
            // A bracket shows nothing yet. It opens the editor of a cell, which then shows the former value.
            if (!mbIsWhole || text.Read(mKeys) != u"")
                mKeys.clear();
        }
        const bool isBack = key == kBackspace;
        // A minus or a point typed by mistake costs no digit, also where the text always has a point.
        const bool isMark = mKeys == u"-" || mKeys.ends_with(u',') || mKeys.ends_with(u'.');
        if (!isBack)
            mKeys += key;
        else if (!mKeys.empty())
            mKeys.pop_back();
        const std::optional<std::u16string> number = text.Read(mKeys);
        const bool isThere = number && !number->empty();
        // Of "1.2345", Backspace leaves 1.234 again. Of "25.000" it leaves 2.500, and not "25.00".
        const bool isInteger = isThere && number->find_first_not_of(u"-0123456789") == number->npos;
        // Without decimals, the text is 1 until "1.25" is 1.250. What it does not show yet is taken back first.
        const std::u16string shown = text.Read(text.GetText().GetView()).value_or(u"");
        const bool isHidden = isThere && *number != shown && number->starts_with(shown) &&
                              mKeys.find((*number)[shown.size()]) == mKeys.npos;
        if (mbIsWhole && number && (isBack ? isMark || isHidden || (isInteger && !IsShown(text, *number)) : isThere)) {
            text.Enter(*number);
        } else {
            isBack ? text.Backspace() : text.Type(key);
            mbIsWhole = number && IsShown(text, *number);
        }
        if (text.GetText().IsEmpty() && (key == u'.' || key == u','))
            mKeys.clear(); // no decimals are taken
        mText = text.GetText();
        mCaret = text.GetSelection();
    }

private:
    bool IsAsLeft(const Text& text) const
    {
        const S_Selection caret = text.GetSelection();
        return text.GetText() == mText && caret.start == mCaret.start && caret.end == mCaret.end;
    }
    // The text may have further decimals.
    static bool IsShown(const Text& text, std::u16string_view number)
    {
        const std::u16string shown = text.Read(text.GetText().GetView()).value_or(u"");
        return shown.starts_with(number) && (shown.size() == number.size() || !IsLatinDigit(shown[number.size()]));
    }

    std::u16string mKeys;   // since the user began
    bool mbIsWhole = false; // the text is what they say; otherwise, each key acts alone
    C_StringU mText;        // what the last key has left
    S_Selection mCaret;
};

} // namespace client
