// Forms that get another size while the user works in them.
#pragma once

#include "tests/dice.h"

#include "control/controller.h"
#include "forms/form.h"
#include "platform/system/system_values.h"

#include <string>
#include <vector>

// Makes an open form narrow, low or both, or gives it all the room of the screen again. Says what it did.
inline std::string ResizeSomeForm(const client::C_DeskFrontController& controller, Dice& dice)
{
    using namespace platform;
    std::vector<HWND> windows;
    for (const client::C_Client__Form* const form : controller.GetForms())
        if (const client::CWnd* const own = form->GetFormWindow(); own && IsWindow(own->m_hWnd))
            windows.push_back(GetAncestor(own->m_hWnd, GA_ROOT));
    if (windows.empty())
        return "finds no window to resize";
    const HWND window = dice.Pick(windows);
    RECT place{};
    GetWindowRect(window, &place);
    const int width = dice.OneIn(2) ? dice.UpTo(kTiny) : GetSystemMetrics(SM_CXSCREEN);
    const int height = dice.OneIn(2) ? dice.UpTo(kTiny) : GetSystemMetrics(SM_CYSCREEN);
    MoveWindow(window, place.left, place.top, width, height, TRUE);
    return "resizes a window to " + std::to_string(width) + " x " + std::to_string(height);
}
