// Scrolling with the middle mouse button. A press shows an anchor under the mouse; while the mouse is outside the
// anchor, the view keeps scrolling in its direction, faster with the distance.
//
// After a short click the anchor stays until the next click, key press or turn of the wheel; after a drag it goes when
// the button is released.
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

    // `point` is on the screen. False: the view can't scroll.
    bool Start(const POINT& point);
    void End();
    // Called when a key is pressed in any window.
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
