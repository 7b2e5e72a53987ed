// Scrolling by the middle mouse button: it leaves an anchor, and the view moves on as far as the mouse is away from
// that.
//
// A short click keeps the anchor until the next click, key or turn of the wheel; a drag ends with the button.
#pragma once

#include "base/client.h"

#include "platform/framework/wnd.h"

namespace client {

class C_Gui_ScrollView;

class C_Gui_MouseAnchor : public CWnd
{
public:
    explicit C_Gui_MouseAnchor(C_Gui_ScrollView& view)
        : mView(view)
    {
    }
    ~C_Gui_MouseAnchor() override;

    // At a point of the screen, for the directions in which the view can move.
    bool Start(const POINT& point);
    void End();
    // A key was pressed, in whatever window.
    static void EndRunning();

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void OnPaint() override;
    void OnTimer(UINT_PTR id) override;

private:
    C_Gui_ScrollView& mView;
    CPoint mStart;
};

} // namespace client
