// What the user has typed of a number or an amount is its state: it is read anew after each key, as if it was pasted.
#pragma once

#include "gui/number_text.h"

namespace client {

template <class Text> class T_TypedNumber
{
public:
    // Backspace is a key, too. Where the user did not type the number from its beginning, each key acts alone.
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
        } else if (!mKeys || mKeys->empty()) {
            text.Backspace();
        } else {
            do { // some keys have changed nothing, such as one decimal too many
                // Marks of thousands go first, so that "25.000" becomes 2.500 and not 25,00.
                const std::optional<std::u16string> number = text.Read(*mKeys);
                if (number && !number->empty() && number->find_first_not_of(u"-0123456789") == number->npos)
                    mKeys = number;
                mKeys->pop_back();
                text.Enter(text.Read(*mKeys).value_or(u""));
            } while (IsAsLeft(text) && !mKeys->empty());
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
