// Internal: buttons of all kinds. `button.cpp` has their behaviour, `button_view.cpp` draws them.
#pragma once

#include "platform/controls/button.h"
#include "platform/controls/control.h"

#include <vector>

namespace platform {

class ButtonControl : public Control
{
public:
    using Control::Control;

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    DWORD Kind() const { return Style() & BS_TYPEMASK; }
    LRESULT DialogCode() const;
    void Press(bool pressed);
    void Click();
    void SetCheck(UINT check);
    std::vector<HWND> FindOtherChoices() const; // the other radio buttons of its group
    void SwitchOffOthers() const;
    void TakeTabStop() const;
    void WatchMouse();

    void Draw(HDC dc, const RECT& client) override;
    void DrawPushButton(HDC dc, RECT rect, DWORD style) const;
    void DrawBox(HDC dc, RECT rect, DWORD style) const;
    void DrawGroup(HDC dc, RECT rect) const;
    void DrawContent(HDC dc, RECT rect, DWORD style, UINT align) const;

    UINT mCheck = BST_UNCHECKED;
    bool mbPressed = false; // whether it looks pressed
    // The mouse button or Space is held since a press on this button; releasing it inside is a click.
    bool mbHolding = false;
    bool mbHot = false; // the mouse is over it
};

} // namespace platform
