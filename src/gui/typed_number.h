// What the user has typed of a number or an amount is its state: it is read anew after each key, as if it was pasted.
#pragma once

#include "gui/number_text.h"

namespace client {

template <class Text> class T_TypedNumber
{
public:
    // Where the user did not type the number from its beginning, and behind Backspace, each key acts alone.
    void Type(Text& text, char16_t key)
    {
        constexpr char16_t kBackspace = 8;
        if (!mKeys || !IsAsLeft(text))
            mKeys = text.IsNumberSelected() ? std::optional<std::u16string>(u"") : std::nullopt;
        Note(text);
        if (key != kBackspace) {
            const std::optional<std::u16string> number = mKeys ? text.Read(mKeys->append(1, key)) : std::nullopt;
            if (!number)
                mKeys.reset();
            if (number && !number->empty())
                text.Enter(*number);
            else
                text.Type(key);
        } else if (mKeys && (mKeys == u"-" || mKeys->ends_with(u',') || mKeys->ends_with(u'.'))) {
            mKeys->pop_back(); // costs no digit, also where the text always has a point
            text.Enter(text.Read(*mKeys).value_or(u""));
        } else {
            mKeys.reset();
            text.Backspace();
        }
        if (mKeys && text.GetText().IsEmpty() && (key == u'.' || key == u','))
            mKeys->pop_back(); // a point where no decimals are taken
        Note(text);
    }

private:
    void Note(const Text& text)
    {
        mText = text.GetText();
        mCaret = text.GetSelection();
    }
    bool IsAsLeft(const Text& text) const
    {
        const S_Selection caret = text.GetSelection();
        return text.GetText() == mText && caret.start == mCaret.start && caret.end == mCaret.end;
    }

    std::optional<std::u16string> mKeys; // none: the number was not typed from its beginning
    C_StringU mText;                     // what the last key has left
    S_Selection mCaret;
};

} // namespace client
