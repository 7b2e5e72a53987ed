#include "gui/type_ahead.h"

#include "platform/window/queue.h"

namespace client {

bool C_Gui_TypeAhead::Type(char16_t character)
{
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
