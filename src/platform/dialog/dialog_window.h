// Internal: the window of a dialog and its state.
#pragma once

#include "platform/controls/control.h"
#include "platform/dialog/dialog.h"

namespace platform {

// Returns the position nearest to `wanted` at which a window of this size is completely visible, on the monitor nearest
// to `around`.
POINT KeepOnScreen(POINT wanted, SIZE size, const RECT& around);

class DialogWindow : public Control
{
public:
    using Control::Control;
    ~DialogWindow() override;
    static DialogWindow* Of(HWND window) { return dynamic_cast<DialogWindow*>(Control::Of(window)); }

    void SetUnits(HFONT font); // the dialog owns the font
    RECT ToPixels(const RECT& units) const;
    HWND FirstControl() const { return GetNextDlgTabItem(mWindow, 0, FALSE); }
    static void GiveFocus(HWND control); // also selects the text of a text field

    DLGPROC procedure = nullptr;
    bool modal = false;
    bool ended = false;
    LONG_PTR result = 0;
    int defaultId = 0;

private:
    LRESULT OnMessage(UINT message, WPARAM wParam, LPARAM lParam) override;
    void Draw(HDC, const RECT&) override {}

    HFONT mDialogFont = 0;
    SIZE mUnit = {6, 13}; // average character width and line height, in pixels
};

} // namespace platform
