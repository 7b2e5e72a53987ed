#include "gui/type_ahead.h"

#include "platform/window/queue.h"

namespace client {

bool BeginsWithNoCase(std::u16string_view text, std::u16string_view beginning)
{
    if (text.size() < beginning.size())
        return false;
    for (size_t i = 0; i < beginning.size(); ++i) {
        if (text[i] != beginning[i] && ToUpperW(text[i]) != ToUpperW(beginning[i]))
            return false;
    }
    return true;
}

bool C_Gui_TypeAhead::Type(char16_t character)
{
    constexpr DWORD kPause = 2500; // milliseconds
    constexpr char16_t kBackspace = 8;
    const DWORD now = GetMessageTime();
    if (now - std::exchange(mLastTime, now) > kPause)
        Forget();
    if (character >= u' ') {
        mText.AppendChar(character);
        return true;
    }
    if (character == kBackspace)
        mText.Delete(mText.GetLength() - 1, 1);
    else
        Forget();
    return false;
}

} // namespace client
