/*
 * Shows a menu from a server record and passes the choice to a callback, exactly once for each
 * Show.
 */
#include "control/popup_menu.h"

#include "platform/window/input.h"

#include <utility>

namespace client {

void C_Fe__PopupContextMenu::Show(C_Buffer& record, int32_t protocol, HWND frame, Answer answer)
{
    ReadItems(record, protocol);
    mFrame = frame;
    mAnswer = std::move(answer);
    Open();
}

void C_Fe__PopupContextMenu::ShowTracked()
{
    POINT cursor;
    GetCursorPos(&cursor);
    UINT command = 0;
    // Command 0 means that nothing was chosen; others are shifted back to the server's numbers.
    if (TrackPopup(mFrame, cursor, &command))
        EndWith(command ? static_cast<int32_t>(command) - kFirstMenuCommand : kNoChoice);
}

void C_Fe__PopupContextMenu::EndWith(int32_t item)
{
    // Emptied before the call, so the answer may open the next menu.
    if (const Answer answer = std::exchange(mAnswer, nullptr))
        answer(item);
}

} // namespace client
