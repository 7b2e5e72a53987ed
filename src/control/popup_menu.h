// A menu that the server opens at the mouse pointer. The server waits for the user's choice.
#pragma once

#include "forms/context_menu.h"
#include "forms/menu_element.h"

#include <functional>

namespace client {

class C_Fe__PopupContextMenu : public C_Client__MenuElement, public C_Client__ContextMenu
{
public:
    static constexpr int32_t kNoChoice = -1;
    using Answer = std::function<void(int32_t item)>; // `item`: the number that the server gave it

    C_Fe__PopupContextMenu()
        : C_Client__ContextMenu(static_cast<C_Client__MenuElement&>(*this))
    {
    }

    // The menu opens when the frame window handles its next messages. Don't call this while it is open.
    void Show(C_Buffer& record, int32_t protocol, HWND frame, Answer answer);
    bool IsPopupMenuOpen() const { return static_cast<bool>(mAnswer); }

protected:
    void ShowTracked() override;
    void SkipTracked() override { EndWith(kNoChoice); }

private:
    void EndWith(int32_t item);

    HWND mFrame = 0;
    Answer mAnswer; // set while the server waits
};

} // namespace client
