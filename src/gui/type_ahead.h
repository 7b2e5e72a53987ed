// Finds entries of a list by the letters that the user types one after the other.
#pragma once

#include "base/text/string_u.h"

namespace client {

class C_Gui_TypeAhead
{
public:
    static constexpr DWORD kPause = 2500; // milliseconds

    // After a pause the text begins anew. Backspace takes a letter back, other control characters all of them. True:
    // there is something to look for.
    bool Type(char16_t character);
    void Forget() { mText.Clear(); }
    const C_StringU& GetText() const { return mText; }

    // The next entry that begins with these letters, counted from the current one and around the end; -1: none. From
    // the second letter on, the current entry stays if it still fits.
    template <class TextOf> int32_t Find(int32_t count, int32_t current, TextOf textOf) const
    {
        const int32_t first = current + (mText.GetLength() > 1 && current >= 0 ? 0 : 1);
        for (int32_t i = 0; i < count; ++i) {
            const int32_t index = (first + i) % count;
            if (textOf(index).StartsWith(mText))
                return index;
        }
        return -1;
    }

private:
    C_StringU mText;
    DWORD mLastTime = 0; // when the last letter was typed, by GetMessageTime
};

} // namespace client
