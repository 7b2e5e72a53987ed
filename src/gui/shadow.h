// A soft shadow around a popup window. It follows the window by itself and goes with it.
#pragma once

#include "base/client.h"
#include "platform/window/messages.h"

#include <array>

namespace client {

class C_Gui__Shadow
{
public:
    // Without `always` the shadow is there only while the window is in the foreground.
    C_Gui__Shadow(HWND window, bool always);
    ~C_Gui__Shadow();
    C_Gui__Shadow(const C_Gui__Shadow&) = delete;
    C_Gui__Shadow& operator=(const C_Gui__Shadow&) = delete;

    void Update();

private:
    static LRESULT Procedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    bool IsWanted() const;
    void Release();

    HWND mWindow;
    const bool mbAlways;
    bool mbApplicationActive = true;
    WNDPROC mFormer;
    std::array<HWND, 4> mStrips{}; // left, top, right, bottom
    SIZE mDrawnSize{0, 0};
};

} // namespace client
