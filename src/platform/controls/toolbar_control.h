// Internal: a row of buttons.
#pragma once

#include "platform/controls/control.h"
#include "platform/controls/toolbar.h"

#include <vector>

namespace platform {

// The window's state behind the toolbar messages. Layout, mouse handling and painting share the
// buttons and the two indexes below, so a change to mButtons must keep rectangles and indexes in
// step.
class ToolBarControl : public Control
{
public:
    using Control::Control;

private:
    struct Button
    {
        // Its iString is kept null; the text is in the next field.
        TBBUTTON record;
        std::u16string text;
        // In client coordinates, as the last LayOut left it; empty while hidden.
        RECT rect;

        bool Is(BYTE state) const { return record.fsState & state; }
        bool IsSeparator() const { return record.fsStyle & TBSTYLE_SEP; }
        bool HasArrow() const { return record.fsStyle & TBSTYLE_DROPDOWN; }
    };

    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    LRESULT OnBarMessage(UINT message, WPARAM wParam, LPARAM lParam);
    BOOL Insert(int index, const TBBUTTON* buttons, int count);
    int IndexOf(int command) const;
    Button* At(int index);
    BOOL SetState(int command, BYTE mask, bool on);

    void LayOut();
    int HitTest(POINT point) const; // -1: no button
    void SetHot(int index);
    void OnPress(POINT point);
    void OnRelease(POINT point);
    void DropDown(int index);

    void Draw(HDC dc, const RECT& client) override;
    void DrawButton(HDC dc, const Button& button, bool hot, bool pressed) const;

    std::vector<Button> mButtons;
    // A minimum, which pictures and texts can exceed.
    SIZE mButtonSize = {23, 22};
    SIZE mImageSize = {16, 16};
    HIMAGELIST mImages = 0;
    HIMAGELIST mDisabledImages = 0;
    DWORD mExtendedStyle = 0;
    // Like mPressed, an index into mButtons, or -1 for none.
    int mHot = -1;
    int mPressed = -1;
};

} // namespace platform
